/*
 * Opens the examinations of the current study anew with the tab's filter, then moves the cursor to
 * the wanted one or to the last. A failed or empty query returns before any move.
 */
#include "student/exams/exam_query.h"

#include "common/sql_conditions.h"
#include "common/sql_execution.h"
#include "filters/filter_slots.h"
#include "student/window/main_window.h"

void OpenExamsQuery(const QString& year, const QString& semester, const QString& pair) {
  TFStudent& f = *FStudent;
  const Dataset::Hold hold(f.QZkous);
  f.QZkous.Close();
  f.QZkous.SetSql("select z.* from ZKOUS z");
  f.QZkous.Params.clear();
  // With no current study the key is -1; toInt on the empty string would give 0 instead.
  AddIdWhere(tbZKOUS, f.QZkous, { f.CurrentKey().isEmpty() ? -1 : f.CurrentKey().toInt() });
  AddFilterToQuery(f.QZkous, tbZKOUS);
  if (!ExecQuery(f.QZkous) || f.QZkous.Empty()) return;
  if (year.isEmpty()) return f.QZkous.Last();
  f.QZkous.Locate({ "ZSKR", "ZSEM", "ZMARX" }, { year, semester, pair });
}
