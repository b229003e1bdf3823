/*
 * Moves the unfinished examinations of one subject to a later year in two stages. The window only
 * gathers and checks the entries. After it has closed with OK, ShowBulkExamShift counts the
 * records, asks for consent and updates them, still reading the entries from the closed window.
 * The count and the update both take their condition from Unfinished, so the number shown in the
 * question is that of the records the update is aimed at. Each part of an examination is handled
 * on its own, because its target year can differ.
 */
#include "programs/student/exams/bulk_exam_shift.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/checks/exam_year_shift.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

namespace {

struct TFZkHromPosunP : TVanteroForm {
  UI(TEdit, eFak, eFakNazev, eRok1, eRok2, ePredmet, ePNazev)
  UI(TBitBtn, bPredmet)
  UI(TRadioGroup, rgSem)
  UI(TButton, BtnOK, BtnCancel)

  TFZkHromPosunP();
  int Found();
  bool IsConfirmed(int found);
  int Shift();  // the number of records

 private:
  bool CheckEntries();
  void bPredmetClick(TComponent*);
  int TargetOf(int part) const;
  Where Unfinished(int part);  // a condition on ZKOUS
  int ShiftPart(int part);

  const TParamsF& faculty_ = GetFacultyParams();
};

TFZkHromPosunP::TFZkHromPosunP() : TVanteroForm("FZkHromPosunP", "Hromadný posun zkoušky pro předmět") {
  Body({ Lines({ { Label("Fakulta"), Coded(eFak, eFakNazev) },
                 { Label("Akad. rok (O&DKUD)"), Row({ eRok1, Spring }) },
                 { Label("Akad. rok (&KAM)"), Row({ eRok2, Spring }) },
                 { Label("&Předmět"), Coded(ePredmet, ePNazev, bPredmet) } }),
         rgSem(" První semestr je "), Buttons({}, { BtnOK("&OK"), BtnCancel("&Návrat") }) },
       520);
  SetFixedSize(true);
  eFak.SetMaxLength(5);
  eFak.SetText(CurrentFaculty);
  eFakNazev.SetText(GetCodeName("FAK", CurrentFaculty));
  for (TEdit* shown : { &eFak, &eFakNazev, &ePNazev }) shown->SetReadOnly(true);
  for (TEdit* year : { &eRok1, &eRok2 }) year->SetMaxLength(4);
  eRok1.SetText(QString::number(faculty_.pmNoveZkSkr - 1));
  eRok2.SetText(QString::number(faculty_.pmNoveZkSkr));
  ePredmet.SetMaxLength(10);
  ePredmet.SetLetters(Letters::Upper);
  // CheckEntries insists on a choice here, because the index gives the semester for the search (0
  // becomes 1, 1 becomes 2) and the target year of the second part.
  rgSem.SetItems({ "zimní", "letní" });
  rgSem.SetColumns(2);
  // The picker offers the subjects valid in this year, so without a year it has nothing to go by.
  eRok1.OnChange = [this](TComponent*) { bPredmet.SetEnabled(!eRok1.Text().trimmed().isEmpty()); };
  ePredmet.OnChange = [this](TComponent*) { ePNazev.SetText(GetCodeName("PREDM", ePredmet.Text().trimmed())); };
  // Alt+Down opens the picker like the button does, and only while the button is enabled.
  ePredmet.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code == keyDown && key.Alt && bPredmet.Enabled()) bPredmet.Click();
  };
  ON(bPredmet, Click);
  BtnOK.OnClick = [this](TComponent*) {
    if (CheckEntries()) ModalResult = mrOk;
  };
}

void TFZkHromPosunP::bPredmetClick(TComponent*) {
  const Where valid("VPLATIOD <= :SKR and VPLATIDO >= :SKR", { { "SKR", eRok1.Text().trimmed() } });
  PickCodeIntoControls({ .Table = "PREDM", .Faculty = eFak.Text(), .Condition = valid },
                       { .CodeEdit = &ePredmet, .NameEdit = &ePNazev });
}

// The checks are chained, so the first refusal ends them. The source year must come first, since
// the range of the target year is computed from it. With 2024 as the current year, the source may
// be 2023 or 2024; source 2023 allows the targets 2024 and 2025, source 2024 only 2025.
bool TFZkHromPosunP::CheckEntries() {
  const int now = faculty_.pmAktSkr;
  return CheckAcademicYearRange({ eRok1, "Akad. rok (ODKUD)", true }, { now - 1, now }) &&
         CheckAcademicYearRange({ eRok2, "Akad. rok (KAM)", true }, { eRok1.Text().toInt() + 1, now + 1 }) &&
         CheckFilled(ePredmet, "Předmět") && CheckCode({ ePredmet, Quoted("Předmět") }, { "PREDM", eFak.Text() }) &&
         (rgSem.ItemIndex() >= 0 || Refuse({ rgSem }, "Vyberte položku " + Quoted(rgSem.Caption())));
}

// The second part of a subject that begins in the summer lies in the winter of the year after.
int TFZkHromPosunP::TargetOf(int part) const { return eRok2.Text().toInt() + (part == 2 && rgSem.ItemIndex() == 1); }

// With the target 2025 and a summer start, part 1 is sought for 2025 and part 2 for 2026. The
// three columns must stay in the order of the tuple that is compared with them below.
Where TFZkHromPosunP::Unfinished(int part) {
  Where unfinished = BuildExamShiftQuery({ .Faculty = faculty_,
                                           .Columns = "k.ZIDENT, k.ZMARX, k.ZNSEM",
                                           .Year = TargetOf(part),
                                           .Subject = ePredmet.Text(),
                                           .SubjectYear = eRok1.Text(),
                                           .SubjectSemester = QString::number(rgSem.ItemIndex() + 1) });
  // The query becomes a subquery, so that the same text can follow "where" in the count and in the
  // update. The part is tested outside it, and its value joins those the query brought along.
  unfinished.Text = "ZNSEM = :PART and (ZIDENT, ZMARX, ZNSEM) in (" + unfinished.Text + ")";
  unfinished.Values["PART"] = QString::number(part);
  return unfinished;
}

// Two counts are needed, since the year in the condition depends on the part.
int TFZkHromPosunP::Found() {
  int records = 0;
  for (const int part : { 1, 2 }) {
    const Where unfinished = Unfinished(part);
    records += Value("select count(*) from ZKOUS where " + unfinished.Text, unfinished.Values).toInt();
  }
  return records;
}

// A mistyped subject would go to another year for all its students, and no command brings it back.
bool TFZkHromPosunP::IsConfirmed(int found) {
  const QString question =
      "Předmět %1 %2\r\nse přesune do akad. roku %3 všem studentům fakulty, kteří ho nesplnili, i mimo filtr.\r\n"
      "Počet záznamů: %4\r\nSouhlasíte";
  return AskYesNo(question.arg(ePredmet.Text(), ePNazev.Text(), eRok2.Text(), QString::number(found)), true);
}

// Into the year of study that is prepared for him, else the following one; who studies longer stays in the last one.
int TFZkHromPosunP::ShiftPart(int part) {
  const Where unfinished = Unfinished(part);
  QVariantMap values = unfinished.Values;
  values.insert({ { "TARGET", QString::number(TargetOf(part)) }, { "LOGIN", CurrentLogin } });
  // A student in year 2 in 2024, with the target 2025, gets 3: either SNROC 3 - 1 + 1, or SROC 2 +
  // 1 where SNROC is empty. If SNROC is 2, he repeats and gets 2. When the study already stands in
  // the target year or later, the case yields null and SROC is used. MAXROC caps the result, or 99
  // where there is none.
  return Change(R"(
    update ZKOUS z
       set ZSKR2 = :TARGET, ZKDO = :LOGIN, ZDT = sysdate,
           ZROC2 = (select to_char(least(nvl(MAXROC, 99),
                                         coalesce(case when a.SSKR < :TARGET then to_number(a.SNROC) - 1 end,
                                                  to_number(a.SROC)) + to_number(:TARGET) - to_number(a.SSKR)))
                      from STUDIUM a left join FDOPARAM on FID = a.SFID
                     where a.SIDENT = z.ZIDENT)
     where )" + unfinished.Text,
                values);
}

// Both parts go into one transaction, and an exception in the second leaves before the commit, so
// an examination is not left with only its first part moved.
int TFZkHromPosunP::Shift() {
  DbTransaction together;
  const int moved = ShiftPart(1) + ShiftPart(2);
  together.Commit();
  return moved;
}

}  // namespace

// Without any record the question is skipped and only the message appears. A refusal of the
// question returns false with no message.
bool ShowBulkExamShift() {
  TFZkHromPosunP window;
  if (window.ShowModal() != mrOk) return false;
  const int found = window.Found();
  if (found > 0 && !window.IsConfirmed(found)) return false;
  const bool moved = found > 0 && window.Shift() > 0;
  ShowMsg(moved ? "Posun zkoušky " + window.ePredmet.Text() + " proběhl v pořádku."
                : "Nenalezen žádný záznam k posunutí");
  return moved;
}

static const Picture picture("FZkHromPosunP", [](const QString&) { return new TFZkHromPosunP; });
