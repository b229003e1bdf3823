/*
 * Calls the package procedure that enters a student's slips in the timetable, and counts or
 * deletes the ROZVST rows that belong to one exam record. Counting and deleting take their
 * condition from one helper, so they reach the same rows.
 */
#include "domain/calendar/timetable_entries.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "shell/message_window.h"

int EnrolTimetableSlips(int study, const QString& year, const QString& semester) {
  // A study of 0 is answered without a call, with the same -1 that a failed call gives.
  if (!study) return -1;
  ParamList params{ { "P_SIDENT", study },
                    { "P_SKR", year },
                    { "P_SEM", semester },
                    { "RESULT", {}, ParamDirection::Result, DataType::Number } };
  try {
    MainSession().Call("STDOWNER.PKG_STUD2RL.ZAPISLISTKY", params);
    return params["RESULT"].Value.toInt();
  } catch (const Error& error) {
    ShowMsg("Chyba volání procedury ZapisListky: " + error.Text);
    return -1;
  }
}

// The dataset must stand on the wanted row, since its key fields are read here.
static Where EntriesOf(Dataset& exam) {
  return { "RSSTUDENT = :STUDY and RSZPOVINN = :SUBJECT and RSSKR = :SKR and RSSEM = :SEM",
           { { "STUDY", exam["ZIDENT"].Value() },
             { "SUBJECT", exam["ZPOVINN"].Value() },
             { "SKR", exam["ZSKR"].Value() },
             { "SEM", exam["ZSEM"].Value() } } };
}

int CountTimetableEntries(Dataset& exam) {
  return CountRows("ROZVST", EntriesOf(exam), "Nepodařilo se zjistit, zda je student zapsán do rozvrhu").value_or(-1);
}

bool DeleteTimetableEntries(Dataset& exam) {
  const Where entries = EntriesOf(exam);
  Query query;
  query.SetSql("delete from ROZVST where " + entries.Text);
  query.Bind(entries.Values);
  return ExecQuery(query, { .Execute = true, .Caption = "Nepodařil se výmaz předmětu z rozvrhu." });
}
