// The last day of the longest time that a study may take: so many years after the enrolment into the programme as the
// field allows, later by the interruptions that do not count towards it. The list of studies asks for each of its rows.
#include "database/routines/answers.h"
#include "database/routines/interruptions.h"
#include "platform/house.h"

namespace {

struct Length {
  QDate Last = {};
  double Years = 0;
  QVariant LastYearOfStudy = {};
};

constexpr char studyQuery[] =
    R"(
    select s.SDSTUPR, s.SSTAV, s.SDSTAV, s.SDOSTAV, s.SDNYPOMAXDOBA, f.MAXDELKA, f.MAXROC,
           (select count(*) from HIST where HIDENT = s.SIDENT and HTYP = 'S' and HPODTYP = 'P'), s.SPSTAV
      from STUDIUM s
      join FDOPARAM f on f.FID = s.SFID
     where s.SIDENT = :ID)";

// Parenthood and the other serious reasons, known by the first character of their code.
bool ProlongsStudy(const QString& reason) { return !reason.isEmpty() && QStringLiteral("2MSUZ").contains(reason[0]); }

int InterruptedDays(Connection& database, const QVariant& study, const QDate& stateSince) {
  int days = 0;
  for (const Interruption& one : FormerInterruptions(database, study, stateSince)) {
    if (ProlongsStudy(one.Reason)) days += int(one.From.daysTo(one.Until));
  }
  return days;
}

Length LongestStudy(Connection& database, const QVariant& study) {
  const QVariantList row = FirstRow(database, studyQuery, { { "ID", study } });
  Length length;
  const QDate begun = row.value(0).toDate(), since = row.value(2).toDate(), until = row.value(3).toDate();
  const int tenths = row.value(5).toString().toInt();  // "050", "055"
  if (!begun.isValid() || tenths == 0) return length;
  length.Years = tenths / 10.0;
  length.LastYearOfStudy = row[6];
  int days = row[4].toInt() - 1;
  if (row[7].toInt() > 0) days += InterruptedDays(database, study, since);
  if (row[1].toString() == "P" && since.isValid() && ProlongsStudy(row[8].toString())) {
    days += std::max(0, int(since.daysTo(until.isValid() ? until : Clock().date())) + 1);  // with its last day
  }
  length.Last = begun.addMonths(tenths * 12 / 10).addDays(days);
  return length;
}

}  // namespace

static QVariant LastDay(const Length& length) { return length.Last.isValid() ? QVariant(length.Last) : QVariant(); }

static void Longest(Connection& database, ParamList& params) {
  const Length length = LongestStudy(database, params["P_SIDENT"].Value.toLongLong());
  params["RESULT"].Value = LastDay(length);
  params["P_MAX_DELKA"].Value = length.Years;
  params["P_MAX_ROCNIK"].Value = length.LastYearOfStudy;
}

static QVariant LastDayOf(Connection& database, const QVariantList& arguments) {
  return LastDay(LongestStudy(database, arguments[0]));
}

static const StoredProcedure longest("FUN_MAX_DELKA_STUDIA",
                                     { TextIn("P_SIDENT"), ResultOf(DataType::Date), NumberOut("P_MAX_DELKA"),
                                       NumberOut("P_MAX_ROCNIK") },
                                     Longest);
static const StoredFunction lastDay("FUN_MAX_DELKA_STUDIA_DATUM", { NumberIn("P_SIDENT") }, DataType::Date, LastDayOf);
