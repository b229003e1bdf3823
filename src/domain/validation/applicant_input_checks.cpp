/*
 * Judges single entries and small groups of entries of an application and refuses those that may
 * not be saved. Codes are looked up in their tables through IsCodeOf, while dates and years go to
 * the shared date checks. A refusal ends in Refuse, which leads to the control, tells the user and
 * gives false. The checks keep no state of their own, but some write the entry back in its
 * standard form, so a later check reads what an earlier one left in the control.
 */
#include "domain/validation/applicant_input_checks.h"

#include "common/text/test_numbers_and_number_words.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/study_codes.h"
#include "domain/validation/date_year_checks.h"
#include "shell/message_window.h"

static constexpr int kUnknownCode = 8, kWrongTime = 16;  // standard messages

static bool IsCodeOf(const char* table, const QString& code, bool required) {
  return CodeExists({ .Table = table, .Code = code, .Required = required, .ReportErrors = true });
}

// Tries three forms and writes back the full one: "8:5" becomes "08:05:00" and "8" becomes
// "08:00:00". Text that fits none of them, such as "25:00", stays in the control.
bool CheckTimeEdit(const CheckedItem& item) {
  const QString text = TrimEntry(item.Control);
  if (text.isEmpty() && !item.Required) return true;
  for (const char* format : { "H:m:s", "H:m", "H" }) {
    if (const QTime time = QTime::fromString(text, format); time.isValid()) {
      WriteEntry(item.Control, time.toString("HH:mm:ss"));
      return true;
    }
  }
  return Refuse(item, FaultText(kWrongTime, item));
}

bool CheckOdkudCode(TControl& combo, const CheckedItem& code) {
  // The entry is read from the code's own control, but a refusal leads to the combo.
  return IsCodeOf("ODKUD", TrimEntry(code.Control), code.Required) || Refuse({ combo }, FaultText(kUnknownCode, code));
}

bool CheckOnlyOneFilled(TControl& first, TControl& second, const QString& items) {
  return EnteredText(first).isEmpty() || EnteredText(second).isEmpty() ||
         Refuse({ first }, "Může být vyplněna pouze jedna z těchto položek:\r\n" + items);
}

bool CheckAdmissionResultCode(TControl& edit, TControl& combo, const QString& kindOfStudy) {
  const QString code = TrimEntry(edit);
  const bool ofCourses = IsResultOfCourses(code);
  // The code must pass the lookup in VPR and, for a degree study, must not be a result of courses.
  // Settle takes away the Modified mark only when both hold.
  if (Settle(edit, IsCodeOf("VPR", code, false) && !(ofCourses && IsDegreeStudy(kindOfStudy)))) return true;
  return Refuse({ edit.Visible() ? edit : combo },
                ofCourses ? "Výsledek přijímacího řízení\r\n" + Quoted(GetCodeName("VPR", code)) +
                                "\r\nnelze použít u uchazečů o matriční studium."
                          : FaultText(kUnknownCode, { edit, "výsledek přijímacího řízení" }));
}

bool CheckTestNumberEdit(TControl& edit, QChar kind, QChar variant) {
  const QString number = TrimEntry(edit);
  return IsValidTestNumber(number, kind, variant) ||
         Refuse({ edit }, number.isEmpty() ? "Vyplňte číslo testu" : "Chybně vyplněné číslo testu: " + number);
}

bool CheckPreviousStudyYears(const PreviousStudyYears& years) {
  const QString started = "Rok zahájení", ended = "Rok ukončení";
  const auto admission = [&](int later) {
    return QString("Rok přijímacího řízení%1 (%2)").arg(later ? " + 1" : "").arg(years.AdmissionYear + later);
  };
  const YearLimits life{ .Min = years.BirthYear,
                         .Max = years.AdmissionYear,
                         .MinText = QString("Rok narození osoby (%1)").arg(years.BirthYear),
                         .MaxText = admission(0) };
  YearLimits start = life, end = life;
  // When both years are filled, they limit each other. For a birth in 1990, an admission in 2024
  // and round 2, a study from 2010 to 2025 passes: the start lies between 1990 and 2025, the end
  // between 2010 and 2025.
  if (const int year = EnteredText(years.End).toInt()) {
    start.Max = year;
    start.MaxText = ended;
  }
  if (!CheckAcademicYearRange({ years.Start, started }, start)) return false;
  // Read only after the start has passed, because its check writes a two-digit year back in full:
  // "98" is 1998 by now and can serve as the lower limit.
  if (const int year = EnteredText(years.Start).toInt()) {
    end.Min = year;
    end.MinText = started;
  }
  if (years.Round == 2) {
    ++end.Max;
    end.MaxText = admission(1);
  }
  return CheckAcademicYearRange({ years.End, ended }, end);
}

bool CheckStopEntry(const StopEntry& entry) {
  if (!entry.Stop) {
    return (EnteredText(entry.Date).isEmpty() && entry.Reason.isEmpty()) ||
           Refuse(
               { entry.Box },
               "Pokud přijímací řízení není zastavené, vymažte všechny položky týkající se zastavení. V opačném případě zaškrtněte položku \"Usnesení o zastavení řízení\".");
  }
  // The first failure ends the checks, so the user is told of one fault at a time. The defaults
  // "90" and "N" in StopEntry pass the tests of result and payment.
  if (entry.Result != "90") {
    return Refuse(
        { entry.Box },
        "Zastavit přij. řízení lze pouze, pokud je\r\n\"Rozhodnutí děkana v 1. stupni\" ve stavu\r\n\"rozhodnutí nebylo vydáno\".");
  }
  if (entry.AdmittedLater)
    return Refuse({ entry.Box }, "Přijímací řízení nelze zastavit, uchazeč je přijat v doplňovacím řízení.");
  if (!CheckDateEdit({ entry.Date, entry.DateLabel, true })) return false;
  if (!IsCodeOf("TZASTAVENEPR", entry.Reason, true))
    return Refuse({ entry.ReasonControl }, "Vyplňte " + entry.ReasonLabel);
  return entry.Reason != "P" || entry.Payment == "N" ||
         Refuse({ entry.ReasonControl }, "Nelze zadat důvod zastavení přij. řízení " +
                                             Quoted(GetCodeName("TZASTAVENEPR", "P")) +
                                             ". Přihláška je vedena jako zaplacená.");
}

bool WarnAdmissionRevokedWithMatriculation(bool wasAdmitted, bool isAdmitted, TControl& term) {
  if (!wasAdmitted || isAdmitted) return false;
  LeadTo(term);
  return ShowMsg(
      "U uchazeče došlo ke změně stavu z \"Přijat\" na \"Nepřijat\".\r\nTím dojde k odebrání uchazeče z termínu imatrikulace.\r\nJelikož byl uchazeč při přiřazení k termínu imatrikulace\r\no svém přiřazení informován e-mailovou zprávou,\r\ndoporučujeme uchazeče o nyní provedené změně\r\nopět informovat.");
}
