/*
 * Keeps the accreditations in memory as two lists and sets the repeat limits of a programme. The
 * same index in both lists belongs to one row of AKRFDOPARAM, so they must be replaced together.
 * LoadProgrammeCaches has to run first, because until it has set the time of reading the later
 * refresh does nothing.
 */
#include "domain/rules/programme_limits.h"

#include "common/feature_switches.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// Days as the lists count them: from 30 December 1899.
static QString DayNumber(const Field& date) {
  // No date gives 0; 1 January 1900 gives 2.
  return PadOrCut(QString::number(date.IsNull() ? 0 : QDate(1899, 12, 30).daysTo(date.AsDay())), 10);
}

static QDateTime readAt;

static void ReadAccreditations() {
  Query query;
  query.SetSql(
      R"(
        select KOD_FAK, STUPR, STUPR2, FORMA, OBOR1, OBOR2, STAVAKR, RESISE, OD_KDY_AKRED, DO_KDY_AKRED
          from AKRFDOPARAM
         order by KOD_FAK, STUPR, STUPR2, FORMA, OBOR1, OBOR2)");
  query.Open();
  QStringList keys, values;
  const auto cell = [&](const char* column, int length) { return PadOrCut(query[column].Text(), length); };
  for (; !query.Eof(); query.Next()) {
    keys << cell("KOD_FAK", 5) + cell("STUPR", 20) + cell("STUPR2", 20) + cell("FORMA", 2) + cell("OBOR1", 20) +
                cell("OBOR2", 20);
    values << cell("STAVAKR", 1) + cell("RESISE", 1) + DayNumber(query["OD_KDY_AKRED"]) +
                  DayNumber(query["DO_KDY_AKRED"]);
  }
  // Assigned only after the last row, so an error while reading leaves the former lists whole.
  AccreditationKeys = keys;
  AccreditationValues = values;
}

void LoadProgrammeCaches() {
  for (QStringList* list : { &AccreditationKeys, &AccreditationValues }) list->clear();
  readAt = Clock();
  if (IsFeatureOn(Feature::Accreditations)) ReadAccreditations();
}

void FollowAccreditations() {
  constexpr int kSeconds = 15 * 60;
  // The absolute value also renews the lists after the clock was set back. The time is noted
  // before reading, so a failed attempt is repeated only after another quarter of an hour.
  if (std::abs(readAt.secsTo(Clock())) <= kSeconds) return;
  readAt = Clock();
  Attempt([] { ReadAccreditations(); });  // else those known so far hold
}

void LoadProgrammeRepeatLimits(const QString& programme) {
  ProgrammeMaxRepeats = GetFacultyParams(GetCodeListColumn("FDOP", programme, "FAKULTA")).pmZkMaxZapis;
  const QStringList own = GetFdoparamColumnById("MAXOPZAP || ';' || OPZAPOMEZEN", programme).split(';');
  // "3;A" sets the limit 3 and the restriction; an empty or zero limit leaves that of the faculty.
  if (const int limit = own[0].toInt(); limit > 0) ProgrammeMaxRepeats = limit;
  ProgrammeRepeatRestricted = own.value(1) == "A" ? 'A' : 'N';
}
