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
  int Shift();  // the number of records

 private:
  bool CheckEntries();
  void bPredmetClick(TComponent*);
  int ShiftPart(int part, int target);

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
  rgSem.SetItems({ "zimní", "letní" });
  rgSem.SetColumns(2);
  eRok1.OnChange = [this](TComponent*) { bPredmet.SetEnabled(!eRok1.Text().trimmed().isEmpty()); };
  ePredmet.OnChange = [this](TComponent*) { ePNazev.SetText(GetCodeName("PREDM", ePredmet.Text().trimmed())); };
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

bool TFZkHromPosunP::CheckEntries() {
  const int now = faculty_.pmAktSkr;
  return CheckAcademicYearRange({ eRok1, "Akad. rok (ODKUD)", true }, { now - 1, now }) &&
         CheckAcademicYearRange({ eRok2, "Akad. rok (KAM)", true }, { eRok1.Text().toInt() + 1, now + 1 }) &&
         CheckFilled(ePredmet, "Předmět") && CheckCode({ ePredmet, Quoted("Předmět") }, { "PREDM", eFak.Text() }) &&
         (rgSem.ItemIndex() >= 0 || Refuse({ rgSem }, "Vyberte položku " + Quoted(rgSem.Caption())));
}

int TFZkHromPosunP::ShiftPart(int part, int target) {
  const Where unfinished = BuildExamShiftQuery({ .Faculty = faculty_,
                                                 .Columns = "k.ZIDENT, k.ZMARX, k.ZNSEM",
                                                 .Year = target,
                                                 .Subject = ePredmet.Text(),
                                                 .SubjectYear = eRok1.Text(),
                                                 .SubjectSemester = QString::number(rgSem.ItemIndex() + 1) });
  QVariantMap values = unfinished.Values;
  values.insert(
      { { "TARGET", QString::number(target) }, { "PART", QString::number(part) }, { "LOGIN", CurrentLogin } });
  return Change(R"(
    update ZKOUS z
       set ZSKR2 = :TARGET, ZKDO = :LOGIN, ZDT = sysdate,
           ZROC2 = (select to_char(to_number(a.SROC) + to_number(:TARGET) - to_number(a.SSKR))
                      from STUDIUM a where a.SIDENT = z.ZIDENT)
     where ZNSEM = :PART and (ZIDENT, ZMARX, ZNSEM) in ()" +
                    unfinished.Text + ")",
                values);
}

// The second part of a subject that begins in the summer lies in the winter of the year after.
int TFZkHromPosunP::Shift() {
  const int target = eRok2.Text().toInt();
  DbTransaction together;
  const int moved = ShiftPart(1, target) + ShiftPart(2, target + (rgSem.ItemIndex() == 1));
  together.Commit();
  return moved;
}

}  // namespace

bool ShowBulkExamShift() {
  TFZkHromPosunP window;
  if (window.ShowModal() != mrOk) return false;
  const bool moved = window.Shift() > 0;
  ShowMsg(moved ? "Posun zkoušky " + window.ePredmet.Text() + " proběhl v pořádku."
                : "Nenalezen žádný záznam k posunutí");
  return moved;
}

static const Picture picture("FZkHromPosunP", [](const QString&) { return new TFZkHromPosunP; });
