// "Mazání neplněné zkoušky": takes one subject that was enrolled in the year of new examinations, and never attempted,
// away from all listed studies, with its sign-ups for terms and, if the user wants, its entries in the timetable.
#include <QScopedValueRollback>

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/filters/batch_dialog.h"
#include "domain/filters/filter_slots.h"
#include "domain/subjects/subject_names.h"
#include "domain/validation/value_checks.h"
#include "platform/data/memory_table.h"
#include "platform/ui/pictures.h"
#include "programs/student/exams/exam_sign_offs.h"
#include "programs/student/window/main_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/role_reach.h"

namespace {

// 2024 becomes "2024/2025".
QString YearText(int year) { return QString("%1/%2").arg(year).arg(year + 1); }

// CheckEntries puts the questions, Begin resets the count, and Step handles one study. Step only
// notes in deletedOne_ whether it deleted; the count itself grows in the Stored function that
// Begin sets.
struct TFZkMazat : BatchDialog {
  UI(TEdit, EPovinn)
  UI(TLabel, LNazev, LPocet, LTextST)
  UI(TRadioGroup, RGco)
  UI(TCheckBox, chbPosunP)

  TFZkMazat();

 private:
  void ListStudiesFromCurrent();
  QVariantMap Chosen() const;
  bool Confirm();
  bool CheckEntries() override;
  void Begin(ListWalk& walk) override;
  void Step(Dataset& study) override;
  void End(const WalkEnd& end) override;

  const int year_ = GetFacultyParams().pmNoveZkSkr;
  MemoryTable studies_;
  QString subjectFaculty_;
  bool alsoTimetable_ = false, deletedOne_ = false;
  int deleted_ = 0;
};

TFZkMazat::TFZkMazat()
    : BatchDialog("FZkMazat", "Mazání neplněné zkoušky - akad. rok " + YearText(GetFacultyParams().pmNoveZkSkr)) {
  Body({ Row({ Label("&Kód předmětu"), EPovinn, Fill(LNazev) }), RGco(" První semestr zkoušky je "),
         chbPosunP("&včetně předmětů s posunutým plněním"), Row({ Label("Počet smazaných zkoušek"), LPocet("0"), Spring }),
         LTextST, Spring, Progress(), BatchButtons() },
       500);
  // The choice of the starting point is hidden, because CheckEntries sets it itself before each
  // run.
  SetVisible({ RGod, RGzmena }, false);
  EPovinn.SetMaxLength(10);
  EPovinn.SetLetters(Letters::Upper);
  // These labels show names from the data, in which "&" must appear as a character and not mark a
  // shortcut.
  for (TLabel* text : { &LNazev, &LTextST }) text->SetAccelerator(false);
  RGco.SetItems({ "nic", "zimní", "letní" });
  RGco.SetColumns(3);
  // Index 0 means that nothing is chosen and is refused by CheckEntries. The other two indexes
  // equal the semester numbers 1 and 2 that the queries use.
  RGco.SetItemIndex(0);
  EPovinn.OnChange = [this](TComponent*) { RGco.SetItemIndex(0); };  // the semester is chosen after the subject
  EPovinn.OnExit = [this](TComponent*) { LNazev.SetText(GetSubjectName(EPovinn.Text().trimmed(), {}, year_)); };
  // The copy is filled before Prepare receives it.
  ListStudiesFromCurrent();
  Prepare(&studies_);
}

// To the end of the main window's list, and then from its first row.
void TFZkMazat::ListStudiesFromCurrent() {
  // With five rows and the current one at index 3, the order is 3, 4, 0, 1, 2. The current row is
  // read anew in each step, so this relies on the scope putting the list back at the end of the
  // step. The copy has just the three columns that the run reads; one needed later must be added
  // in both places.
  Dataset& list = FStudent->QStudVyber;
  for (const char* column : { "SIDENT", "SPRIJMENI", "SFAK2" }) studies_.AddField(column, DataType::Text, 100);
  for (int step = 0; step < list.Count(); ++step) {
    const Dataset::RowScope scope(list, (list.Row() + step) % list.Count());
    studies_.Append({ list["SIDENT"].Text(), list["SPRIJMENI"].Text(), list["SFAK2"].Text() });
  }
}

QVariantMap TFZkMazat::Chosen() const {
  return { { "SUBJECT", EPovinn.Text() },
           { "SKR", QString::number(year_) },
           { "SEM", QString::number(RGco.ItemIndex()) } };
}

// The second question appears only if the timetable has entries for the subject in this year and
// semester. Its answer is kept for Step, while a refusal of the first question stops everything.
bool TFZkMazat::Confirm() {
  const QString question =
      "Opravdu chcete vyfiltrovaným studentům smazat\r\nv akademickém roce %1\r\ndosud neplněnou zkoušku %2%3\r\na odhlásit je z odpovídajících termínů zkoušek";
  const QString moved = chbPosunP.Checked() ? "\r\n(včetně předmětů s posunutým plněním)" : "";
  if (!AskYesNo(question.arg(YearText(year_), EPovinn.Text(), moved), true)) return false;
  const QString entries = "select count(*) from ROZVST where RSZPOVINN = :SUBJECT and RSSKR = :SKR and RSSEM = :SEM";
  alsoTimetable_ = Value(entries, Chosen()).toInt() > 0 &&
                   AskYesNo("Chcete odhlásit vyfiltrované studenty i z rozvrhu zadaného předmětu", true);
  return true;
}

// The entries are checked before the questions, so the user is asked to confirm only a subject
// that exists and a semester that is chosen.
bool TFZkMazat::CheckEntries() {
  const QString subject = TrimEntry(EPovinn);
  if (subject.isEmpty()) return Refuse({ EPovinn }, "Zadejte kód předmětu");
  if (!CourseExists(subject, 'P', year_)) return Refuse({ EPovinn }, "Zadaný předmět neexistuje");
  if (RGco.ItemIndex() == 0) return Refuse({ RGco }, "Vyplňte, ve kterém semestru začíná zkouška, kterou chcete mazat");
  RGod.SetItemIndex(0);  // every run takes all studies
  return Confirm();
}

void TFZkMazat::Begin(ListWalk& walk) {
  // Looked up once for the run, as the subject is the same for every study.
  subjectFaculty_ = GetSubjectColumn("PFAKULTA", EPovinn.Text(), year_);
  deleted_ = 0;
  LPocet.SetText("0");
  walk.OnlyFiltered = true;
  walk.Name = [](Dataset& study) { return "Student: " + study["SPRIJMENI"].Text(); };
  walk.Stored = [this](Dataset& study) {
    // Adds 1 or 0, depending on what Step left for this study.
    deleted_ += deletedOne_;
    LPocet.SetText(QString::number(deleted_));
    LTextST.SetText(study["SPRIJMENI"].Text());
  };
}

void TFZkMazat::Step(Dataset& study) {
  // The first such examination, with both its parts; none of them may have been attempted, forfeited or recognised.
  const QString unattended = R"(
    select * from ZKOUS
     where ZIDENT = :STUDY
       and ZMARX = (select min(z.ZMARX) from ZKOUS z
                     where z.ZIDENT = :STUDY and z.ZPOVINN = :SUBJECT and z.ZNSEM = '1' and z.ZSEM = :SEM
                       and (z.ZSKR = :SKR or :MOVED = 1 and z.ZSKR2 = :SKR) and z.ZVYSL = '-' and z.ZPOKUS = z.ZVT)
       and ZVYSL = '-' and ZPOKUS = ZVT and nvl(ZZAPVT, '0') = '0' and ZSPLSEM <> 'U'
     order by ZNSEM
       for update)";
  // Reset before anything can throw or return, or a skipped study would carry the result of the
  // one before.
  deletedOne_ = false;
  if (const QString why = WhyLeftOut(study["SIDENT"].Value()); !why.isEmpty()) throw LeftOut{ why };
  // Applies only to users with the right akRef2, who may delete only where the subject belongs to
  // the student's second faculty.
  if (CurrentRights.akRef2 && study["SFAK2"].Text() != subjectFaculty_)
    throw Error("Předmět je z jiné fakulty, než je 2. fakulta studenta. Končím.");
  QVariantMap values = Chosen();
  values.insert({ { "STUDY", study["SIDENT"].Text().toInt() }, { "MOVED", int(chbPosunP.Checked()) } });
  // The rows come back locked, so another user cannot enter a result between this test and the
  // deletion while the transaction lasts.
  QueryRows parts = Rows(unattended, values, "Nepodařilo se zjistit, zda má zapsanou zkoušku");
  // The length of ZTYP is the number of parts: two characters require two rows. If one part has
  // been attempted, the query returns only the other one, and then neither is deleted.
  if (parts.Empty() || parts.Count() < parts["ZTYP"].Text().size()) return;
  for (Dataset& part : parts) {
    SignOffTerms(LoadTermSignUps(part), study["SPRIJMENI"].Text());
    TimetableEntry entry = TimetableEntryOf(part);
    // With shifted subjects included, the examination may have been found by ZSKR2 while its ZSKR
    // is another year. The timetable entry of the first part is therefore set to the year of the
    // run; the second part keeps its own.
    if (part["ZNSEM"].Text() == "1") entry.Year = QString::number(year_);
    if (alsoTimetable_) DeleteFromTimetable(entry, "Nepodařilo se smazat (ROZVST)");
  }
  const QString locked =
      Value("select SZAMSKRSEM from STUDIUM where SIDENT = :STUDY", { { "STUDY", parts["ZIDENT"].Value() } })
          .toString();
  QStringList notes;
  // While DeleteExam runs, PostErrorList points to the local list. The former pointer returns on
  // every way out, also after an exception, and before the list itself is gone, because the list
  // is declared first.
  const QScopedValueRollback collected(PostErrorList, &notes);
  // The loop above has moved through the rows, so they are set back to the first part for
  // DeleteExam.
  parts.First();
  deletedOne_ = DeleteExam(parts, locked, "Nepodařilo se smazat zkoušku");
}

void TFZkMazat::End(const WalkEnd& end) {
  // The examinations are marked as changed only if something was really deleted.
  if (deleted_ > 0) CurrentFilters[tbZKOUS].Zmeneno = true;
  ShowWalkFaults(end);
  EPovinn.SetFocus();
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.MHromMazatZk.OnClick = [&f](TComponent*) {
    // Checked before the window is made, since its constructor already copies the list of studies.
    if (f.CurrentKey().isEmpty()) throw Error("Není komu mazat zkoušky");
    TFZkMazat().ShowModal();
  };
});

static const Picture picture("FZkMazat", [](const QString&) {
  // The main window must exist first, because the constructor reads its list through FStudent.
  Picture::All().at("FStudent")("1");
  return new TFZkMazat;
});
