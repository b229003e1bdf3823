// The last day of the longest time that a study may take: so many years after the enrolment into the programme as the
// field allows, later by every interruption. The list of studies asks for each of its rows.
#include "database/routines/answers.h"
#include "platform/house.h"

namespace {

struct Length {
  QDate Last = {};
  double Years = 0;
  QVariant LastYearOfStudy = {};
};

int InterruptedDays(Connection& database, const QVariant& study, const QDate& stateSince) {
  const SqlResult history = Ask(database, "SELECT HPODTYP, HDATUM FROM HIST WHERE HIDENT = :ID AND HTAB = 'S' AND HTYP = 'S' AND NVL(HTRIDA, '1') < '7' ORDER BY HDATUM, HID", { { "ID", study } });
  int days = 0;
  for (int row = 0; row < history.Rows->Count(); ++row) {
    if (history.Rows->Text(row, 0) != "P") continue;
    const QDate from = history.Rows->Value(row, 1).toDate(), to = row + 1 < history.Rows->Count() ? history.Rows->Value(row + 1, 1).toDate() : stateSince;
    if (from.isValid() && to > from) days += int(from.daysTo(to));
  }
  return days;
}

Length LongestStudy(Connection& database, const QVariant& study) {
  const QVariantList row = FirstRow(database,
                                    "SELECT s.SDSTUPR, s.SSTAV, s.SDSTAV, s.SDOSTAV, s.SDNYPOMAXDOBA, f.MAXDELKA, f.MAXROC, "
                                    "(SELECT COUNT(*) FROM HIST WHERE HIDENT = s.SIDENT AND HTYP = 'S' AND HPODTYP = 'P') "
                                    "FROM STUDIUM s JOIN FDOPARAM f ON f.FID = s.SFID WHERE s.SIDENT = :ID",
                                    { { "ID", study } });
  Length length;
  const QDate begun = row.value(0).toDate();
  const int tenths = row.value(5).toString().toInt();  // "050", "055"
  if (!begun.isValid() || tenths == 0) return length;
  length.Years = tenths / 10.0;
  length.LastYearOfStudy = row[6];
  int days = row[4].toInt() - 1;
  if (row[7].toInt() > 0) days += InterruptedDays(database, study, row[2].toDate());
  if (row[1].toString() == "P" && row[2].toDate().isValid()) {
    const QDate until = row[3].toDate().isValid() ? row[3].toDate() : Clock().date();
    days += std::max(0, int(row[2].toDate().daysTo(until)));
  }
  length.Last = begun.addMonths(tenths * 12 / 10).addDays(days);
  return length;
}

}  // namespace

static const StoredProcedure longest("FUN_MAX_DELKA_STUDIA", { { "P_SIDENT", DataType::Text }, { "RESULT", DataType::Date, ParamDirection::Result }, { "P_MAX_DELKA", DataType::Number, OutParam, true }, { "P_MAX_ROCNIK", DataType::Number, OutParam, true } },
                                     [](Connection& database, ParamList& params) {
                                       const Length length = LongestStudy(database, params["P_SIDENT"].Value.toLongLong());
                                       params["RESULT"].Value = length.Last.isValid() ? QVariant(length.Last) : QVariant();
                                       params["P_MAX_DELKA"].Value = length.Years;
                                       params["P_MAX_ROCNIK"].Value = length.LastYearOfStudy;
                                     });

static const StoredFunction lastDay("FUN_MAX_DELKA_STUDIA_DATUM", { { "P_SIDENT", DataType::Number } }, DataType::Date, [](Connection& database, const QVariantList& arguments) {
  const QDate last = LongestStudy(database, arguments[0]).Last;
  return last.isValid() ? QVariant(last) : QVariant();
});
