// What a graduation brings with it: education and titles of the person, the thesis, rewards and certificates. The
// graduation window and the save of a study whose state became "A" both call it.
#pragma once
class Dataset;

struct CompletedGraduation {
  Dataset& Study;
  int Thesis = 0;            // the one that was defended; 0 = none
  bool AssignTitle = false;  // the title that the programme gives
  QString TitleBefore = {}, TitleAfter = {}, OldTitleBefore = {}, OldTitleAfter = {};
  QDate OldDefenceDate = {};
  QDate SuccessDate = {};  // of the defence; null = the thesis keeps its own
};
// A part of the save: it asks nothing, notes what was refused, and throws when a statement fails. True means that the
// person's data changed.
bool CompleteGraduation(const CompletedGraduation& graduation, QStringList& notes);

// A part of the save, too, when the day of a graduation is put right: what had been written with the wrong one follows.
// True means that the person's data changed.
bool CorrectGraduationDay(Dataset& study, const QDate& before, QStringList& notes);

// A part of the save of a study that is no longer graduated: what the clerk has to look at afterwards.
QStringList TakeBackGraduation(Dataset& study);

// The graduate had another field than was entered: notes the title that it gives, unless the person has it.
void CompareTitleWithField(Dataset& study, QStringList& notes);

void MailGraduate(Dataset& study, QStringList& notes);  // after the commit, where the faculty wants it

struct GraduationTitle {
  QString Code = {}, Abbreviation = {};
  bool AfterName = false;
  QString Lower = {};                         // that a name no longer bears beside it
  bool IsAmong(const QString& titles) const;  // "Ing., Bc."
  QString AddedTo(const QString& titles) const;
};
// The title that the study gives. Why there is none goes to the notes, or is shown without them.
std::optional<GraduationTitle> FindGraduationTitle(Dataset& study, QStringList* notes = nullptr);
