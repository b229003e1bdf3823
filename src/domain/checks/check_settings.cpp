/*
 * Lets the user set the academic year, term, plan and other values for entering exams and checking
 * plans. AskExamCheckSettings opens the window when it has to, and the constructor fills the
 * fields from the settings. BOkClick checks them and ends the window with mrOk; only then does
 * Take write them back. ExamCheckSettings is shared with the checks of studies, so what is
 * confirmed here steers the next check.
 */
#include "domain/checks/check_settings.h"

#include "common/sql/statements.h"
#include "domain/checks/check_definitions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/study_record_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

namespace {

constexpr int kFirstYear = 1980, kLastYear = 2100;

// The request may hide PanelKontroly and PanelZkRozvrh. Their fields are filled all the same, but
// BOkClick does not check them and Take leaves their settings alone.
struct TFZkKam : TVanteroForm {
  UI(TGroupBox, PanelKam, PanelUznani, PanelKontroly, PanelZkRozvrh)
  UI(TLabel, LSKR, LRoc, LUDuvod, LTermin, LKSkr, LPlan, LRozvrhROK)
  UI(TEdit, ESKR, Eroc, EditUDuvod, EKSkr, EPlan, ENazevPlan, ERozvrhROK)
  UI(TComboBox, cbUDuvod, CBTermin)
  UI(TCheckBox, CBZadostiWQZ)
  UI(TSpeedButton, BTPlan)
  UI(TRadioGroup, RGRozvrhSem)
  UI(TButton, BOk, BZmiz)

  TFZkKam(const SettingsRequest& request, const TZkouskaKAM& settings);
  void ListTerms(bool bySemester, const QString& chosen);
  void BOkClick(TComponent*);
  void Take(TZkouskaKAM& settings) const;
};

TFZkKam::TFZkKam(const SettingsRequest& request, const TZkouskaKAM& settings) : TVanteroForm("FZkKam", "Nastavení") {
  const Item exams = Lines({ { LSKR("Akademický rok"), ESKR }, { LRoc("Ročník"), Eroc } });
  const Item checks =
      Lines({ { LTermin("Kontrola"), Fill(CBTermin) },
                              { LKSkr("Podle kontrol pro akademický rok"), EKSkr },
                              { LPlan("Plán (vyplňte, chcete-li jiný než má student)"),
                                Coded(EPlan, ENazevPlan, BTPlan) } });
  const Item timetable = Lines({ { LRozvrhROK("Akademický rok"), ERozvrhROK } });
  Body({ In(PanelKam("Nastavení pro zápis nových zkoušek"),
            { exams, CBZadostiWQZ("Z webu nabizet pouze žádosti o převod kurzu") }),
         In(PanelUznani("Nastavení pro uznávání zkoušek"),
            { Lines({ { LUDuvod("Důvod uznání"), Fill(cbUDuvod), EditUDuvod } }) }),
         In(PanelKontroly("Nastavení pro kontroly plnění"), { checks }),
         In(PanelZkRozvrh("Nastavení pro zápis do rozvrhu"), { timetable, RGRozvrhSem(" Semestr ") }),
         Buttons({}, { BOk("&OK"), BZmiz("&Návrat") }) },
       720);
  SetFixedSize(true);
  ClosesWithMainWindow = true;
  for (TEdit* year : { &ESKR, &EKSkr, &ERozvrhROK }) year->SetMaxLength(4);
  Eroc.SetMaxLength(2);
  EPlan.SetMaxLength(15);
  for (TEdit* code : { &Eroc, &EPlan }) code->SetLetters(Letters::Upper);
  EditUDuvod.SetVisible(false);
  CBZadostiWQZ.SetVisible(AtInstallation(Settings().InstallationC));
  PanelKontroly.SetVisible(request.ShowChecks);
  PanelZkRozvrh.SetVisible(request.ShowTimetable);
  RGRozvrhSem.SetColumns(2);
  RGRozvrhSem.SetItems({ "Zimní", "Letní" });
  ON(BOk, Click);

  // 0 stands for a number that is not set and is shown as an empty field, which toInt in Take
  // turns back into 0.
  const auto number = [](int value) { return value ? QString::number(value) : QString(); };
  ESKR.SetText(number(settings.ROK));
  Eroc.SetText(number(settings.Rocnik));
  CBZadostiWQZ.SetChecked(settings.ZadostiWQZ);
  EditUDuvod.SetText(settings.UDuvod);
  ListTerms(request.BySemester, settings.KTermin);
  EKSkr.SetText(number(settings.KRok));
  EPlan.SetText(settings.KPlan);
  ERozvrhROK.SetText(number(settings.RozvrhROK));
  RGRozvrhSem.SetItemIndex(settings.RozvrhSEM == 2 ? 1 : 0);
  BindCodeListEdit({ .Table = "UDUVOD", .CodeEdit = &EditUDuvod, .Picker = &cbUDuvod });
  BindCodeListEdit({ .Table = "PLANY", .CodeEdit = &EPlan, .NameEdit = &ENazevPlan, .Picker = &BTPlan });
  // The handler comes after the fields are filled, so that filling ESKR does not set it off.
  // Without a function for the year of study there is nothing to propose.
  if (!request.YearOfStudy) return;
  // In another academic year the student is in another year of study, unless the user has chosen one himself.
  ESKR.OnChange = [this, yearOf = request.YearOfStudy, proposed = request.YearOfStudy(settings.ROK)](auto) mutable {
    const int year = ESKR.Text().toInt();
    // A half-typed "202" is out of range and is passed over. If 2 was proposed and Eroc still
    // shows 2, it follows the new academic year; if the user has typed 5, it stays 5.
    if (year < kFirstYear || year > kLastYear || Eroc.Text().toInt() != proposed) return;
    proposed = yearOf(year);
    Eroc.SetText(QString::number(proposed));
  };
}

void TFZkKam::ListTerms(bool bySemester, const QString& chosen) {
  const QString current = bySemester ? "aktuální semestr" : "aktuální ročník";
  CBTermin.Add(current, kCurrentTerm);
  CBTermin.Add(current + " - 1", kPreviousTerm);
  CBTermin.Add("všechny SZ", kAllStateExamTerms);
  for (Dataset& row : Rows("select NAZEV, KOD from KTERMIN order by NAZEV, KOD"))
    CBTermin.Add(row["NAZEV"].Text(), row["KOD"].Text());
  CBTermin.SetDropDownCount(20);
  // The first entry remains selected when the wanted code is not in the list, so that Take finds a
  // selected entry to read.
  CBTermin.SetItemIndex(0);
  for (int index = 0; index < CBTermin.Count(); ++index) {
    if (CBTermin.Data(index) == chosen) CBTermin.SetItemIndex(index);
  }
}

bool CheckYear(TEdit& edit, const QString& label) {
  const CheckedItem year{ .Control = edit, .Label = label, .Required = true };
  return CheckAcademicYear(year) && CheckIntRange(year, kFirstYear, kLastYear);
}

void TFZkKam::BOkClick(TComponent*) {
  if (!CheckYear(ESKR, "akademický rok") || !CheckStudyYear({ .Control = Eroc, .Required = true }, {})) return;
  if (!CheckCodeListBinding(cbUDuvod, "Důvod uznání zkoušky")) return;
  if (PanelZkRozvrh.Visible() && !CheckYear(ERozvrhROK, "akademický rok pro zápis do rozvrhu")) return;
  // The plan is not marked as required, unlike the years, because an empty KPlan makes
  // RunStudyCheck take the student's own plan.
  if (PanelKontroly.Visible() &&
      !(CheckCode({ EPlan, "Plán" }, { .Table = "PLANY" }) && CheckYear(EKSkr, "akademický rok pro kontroly")))
    return;
  // Set only after the checks above have passed; a failed one returns earlier and the window stays
  // open.
  ModalResult = mrOk;
}

void TFZkKam::Take(TZkouskaKAM& settings) const {
  const int year = ESKR.Text().toInt();
  const QString reason = GetComboCode("UDUVOD", cbUDuvod);
  // Must come before ROK and UDuvod are overwritten, as it compares them with the new values.
  // Changing 2023 to 2024 sets the mark, and confirming again without a change keeps it.
  settings.OnlyHere = settings.OnlyHere || year != settings.ROK || reason != settings.UDuvod;
  settings.ROK = year;
  settings.Rocnik = Eroc.Text().toInt();
  settings.ZadostiWQZ = CBZadostiWQZ.Checked();
  settings.UDuvod = reason;
  if (PanelKontroly.Visible()) {
    settings.KTermin = CBTermin.Data(CBTermin.ItemIndex()).toString();
    settings.KPlan = EPlan.Text();
    settings.KRok = EKSkr.Text().toInt();
  }
  if (PanelZkRozvrh.Visible()) {
    settings.RozvrhROK = ERozvrhROK.Text().toInt();
    // The index 0 or 1 becomes semester 1 or 2, the reverse of what the constructor does.
    settings.RozvrhSEM = RGRozvrhSem.ItemIndex() + 1;
  }
}

}  // namespace

bool AskExamCheckSettings(const SettingsRequest& request) {
  // Without Force the window is skipped once Vim is set and ROK is at least 1980. A ROK of 0 opens
  // it again, even when Vim is set.
  if (!request.Force && ExamCheckSettings.Vim && ExamCheckSettings.ROK >= kFirstYear) return true;
  TFZkKam window(request, ExamCheckSettings);
  const bool confirmed = window.ShowModal() == mrOk;
  if (confirmed) window.Take(ExamCheckSettings);
  // Set after a cancelled window too: this call returns false, but the next one without Force
  // returns true with the old values if their ROK is high enough.
  ExamCheckSettings.Vim = true;
  return confirmed;
}

static const Picture picture("FZkKam", [](const QString&) {
  const int year = GetFacultyParams().pmAktSkr;
  // The empty request carries no function for the year of study, so the constructor returns before
  // it sets the handler of ESKR.
  return new TFZkKam({},
                     { .ROK = year, .Rocnik = 2, .UDuvod = "V", .KPlan = "BINF2020", .KRok = year, .RozvrhROK = year });
});
