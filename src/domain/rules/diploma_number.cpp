/*
 * Has the database number a graduate's diploma, checks a number typed by hand and warns when the
 * data for printing are already out. The three functions do not call each other and read the study
 * from the given row or from STUDIUM.
 */
#include "domain/rules/diploma_number.h"

#include "common/feature_switches.h"
#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/rules/study_codes.h"
#include "domain/validation/checked_item.h"
#include "domain/validation/value_checks.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

QString FillDiplomaNumber(Dataset& study) {
  const QString kind = study["SDRUH"].Text().left(1);
  // The comparison of days is strict, so a state dated 1.1.2014 itself is not due.
  const bool due = study["SDIPL"].IsNull() && study["SSTAV"].Text() == "A" && IsDegreeOrRigorous(kind) &&
                   study["SDSTAV"].AsDay() > QDate(2014, 1, 1);
  if (!due) return "0";
  const QString id = study["SIDENT"].Text();
  try {
    Query block;
    block.SetSql(QString("BEGIN STDOWNER.PROC_DOPLN_CISLO_DIPLOMU(:SIDENT, :LOGIN, :ROK%1); END;")
                     .arg(IsFeatureOn(Feature::DiplomaNumberMode) ? ", 'A'" : ""));
    block.Params = { { "SIDENT", id },
                     { "LOGIN", CurrentLogin },
                     { "ROK", QString::number(GetServerDateTime().date().year()) } };
    block.Execute();
    // The block hands nothing back, so the number is read from the table. The given row is left as
    // it was, with SDIPL still empty.
    const QString number = SelectValues("STUDIUM", "SDIPL", { "SIDENT = :ID", { { "ID", id } } });
    return number.isEmpty() ? "-2" : number;
  } catch (const Error& error) {
    ShowMsg("SIDENT: " + id + "\r\nChyba při generování čísla diplomu: " + error.Text);
    return "-1";
  }
}

bool CheckTypedDiplomaNumber(Dataset& study, TControl& edit) {
  // Spaces and case do not make a new number: "ab 12" and "AB12" are equal, so such an edit passes
  // without a search.
  const auto plain = [](QString number) { return number.remove(' ').toUpper(); };
  const QString number = plain(study["SDIPL"].Text()), former = plain(study["SDIPL"].OldText());
  if (number == former || AtInstallation(Settings().DiplomaNumbersMayRepeatInstallation) ||
      CheckDiplomaNumberUnique(number, 0, false))
    return true;
  LeadTo(edit);
  return false;
}

QString DiplomaDataSent(int study) {
  // A study in another state than 'A' finds no row and comes out like one whose data were not
  // sent.
  const QDate sent = Value("select SDKONTRTISKDIPL from STUDIUM where SIDENT = :ID and SSTAV = 'A'",
                           { { "ID", study } }, "Nepodařilo se zjistit, zda byly odeslány údaje pro diplom.")
                         .toDate();
  return sent.isNull()
             ? QString()
             : QString(
                   "Údaje pro doklady o absolvování (ID studia %1) byly odeslány už %2. Zkontrolujte a odešlete je znovu.")
                   .arg(study)
                   .arg(DateToText(sent));
}
