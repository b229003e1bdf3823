// What one application of a person passes on to his others: the points and terms of the parts of the examination that
// several fields have in common, and the proof of his education.
#pragma once
#include "common/sql/row_helpers.h"

class Dataset;

class CommonPartsCopy {
 public:
  // Finds what the changed columns of this row of PRIHLASKA mean for the others. May ask the user; writes nothing.
  // `movesTerms` keeps the answer for the next applications of a run.
  CommonPartsCopy(Dataset& application, const QStringList& changedColumns, std::optional<bool>* movesTerms = nullptr);

  // Writes and recomputes the other applications; throws. Those that are closed for changes are named in the notes.
  void Store(QStringList& notes) const;

 private:
  void PlanCodedParts(Dataset& application, const QStringList& changed, std::optional<bool>& movesTerms);
  void PlanSharedExamination(Dataset& application, const QStringList& changed);
  void PlanEducation(Dataset& application);
  void Plan(Dataset& other, const QVariantMap& values);

  std::map<int, QVariantMap> values_;  // by application: column → value
  std::set<int> closed_;
  std::set<int> admitted_;  // by a decision that has left: they keep the proof of education, which is taken away here
};

// The same at once for a stored application; not inside a transaction that has written, since it may ask.
void UlozSpolPrij(int application, const QStringList& changedColumns, std::optional<bool>& movesTerms);

// What stays at the number of a part (points, a recognition, a term to come) though this row has got a field whose part
// there is another one; a line for each. Loads AdmissionParams of the new field.
QStringList PartsOfFormerField(Dataset& application);

// The protocols that are those of another examination, since the application got its field only after it: the numbers
// of these parts by application. The condition is on the PRIHLASKA "a".
std::map<int, QSet<int>> ProtocolsOfFormerField(const Where& applications);

// A part that the person has already taken for another application counts for this row, too, unless he has applied only
// after he was refused with it; the points of a certificate only where it is recognised. Not all: those of the
// parts whose recognition has changed in the present edit and is now the same as there. Returns the columns that it has
// filled.
QStringList TakeCommonParts(Dataset& application, bool all = true);

// True where the applications of a person share his previous education and another one of this year has its proof.
bool IsEducationProvenElsewhere(Dataset& application);

// Whose part is recognised for this application may sit it for another one. Not where both have the same points: then
// they are those of the examination, since the office had left them empty here.
bool SitsPartForAnother(int application, const QString& code);

// Only who has been decided about applies again for a new examination.
bool MaySitAnew(Dataset& application);
// Of the person's other applications with the common part of this code, those for which he sat it at another time: he
// applied again after a decision.
QSet<int> SitPartApart(Dataset& application, const QString& code);
// The same where the parts have no codes.
QSet<int> SitExaminationApart(Dataset& application);

// A certificate counts for one application only, since another field need not accept it. Where a part that the person
// sits once has been recognised for this row alone in the present edit, or is no longer: a line for each of his others.
QStringList OtherwiseRecognised(Dataset& application);
// The same for a new row: a line for each part that it lacks and that is recognised in one of his others.
QStringList RecognisedElsewhere(Dataset& application);
