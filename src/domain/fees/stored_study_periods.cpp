/*
 * Stores the periods of a study in POPSIMSA for one fee, joining the register's rows from POPSIMS
 * with the study's own later history. StudyForArchive comes first, as it sets LastSimsDate, the
 * border between the two sources, and bySims, which picks the condition for the register.
 * ulozArchiv then collects both parts, sorts them by start, closes open periods and inserts them.
 * A period is a map from column name to value throughout.
 */
#include "domain/fees/stored_study_periods.h"

#include "common/sql/statements.h"
#include "domain/fees/obligation_rule.h"
#include "domain/rules/study_history.h"
#include "shell/organisation_settings.h"

static const QString kReadFailed = "selhal SELECT pro uložení dat do tabulky POPSIMSA";

QVariant LastCollectionId() { return Value("select max(ID) from POPSIMSLOG"); }

// The keys end up as the column names of the insert, so the aliases in the selects below must be
// columns of POPSIMSA.
static QVariantMap ValuesOf(Dataset& row) {
  QVariantMap values;
  for (const Field* column : row.Fields()) values[column->Name] = column->Value();
  return values;
}

static std::vector<QVariantMap> RegisterPeriods(const TStudP& study) {
  const Where counted = study.bySims ? PopsimsConditionsSims(study) : PopsimsConditions(study);
  std::vector<QVariantMap> periods;
  for (Dataset& row : Rows(R"(
         select DZAHVETA, DUKOVETA, STDOBSTUD, PO_STDOBSTUD, PRERUSENI, 'S' ODKUD, RODC, VSFAK, STUPR, DZAPIS, UKONSTUD,
                DUKONSTUD, FINANC, TYPSTUPR, PO_DUKONSTUD, PO_UKONSTUD, PO_TYPSTUPR, PO_DZAPIS, PO_VSFAK, PO_STUPR,
                PO_OBOR1, PO_OBOR2, PR_VSFAK, PR_STUPR, PR_DZAPIS, OBOR1, OBOR2
           from POPSIMS where )" +
                               counted.Text + " order by DZAHVETA, DUKOVETA",
                           counted.Values, kReadFailed)) {
    periods.push_back(ValuesOf(row));
  }
  return periods;
}

// What happened since the register's last word, described as the register would.
static void AddOwnPeriods(std::vector<QVariantMap>& periods, const TStudP& study) {
  QueryRows described = Rows(R"(
    select SRODC RODC, SFAK VSFAK, SSTUPR STUPR, SDSTUPR DZAPIS, substr(SDRUH, 1, 1) TYPSTUPR, SNOBOR1 OBOR1,
           SNOBOR2 OBOR2, SFAK PO_VSFAK, SSTUPR PO_STUPR, SDSTUPR PO_DZAPIS, substr(SDRUH, 1, 1) PO_TYPSTUPR,
           SNOBOR1 PO_OBOR1, SNOBOR2 PO_OBOR2
      from STUD where SIDENT = :STUDY)",
                             { { "STUDY", study.sid } }, kReadFailed);
  const QVariant length = study.sds ? QVariant(*study.sds) : QVariant();
  // Each period starts as a fresh copy of the same STUD row, so past periods also carry the
  // study's present faculty, field and type. No end is set here; ulozArchiv fills it in.
  const auto add = [&](const char* source, const QDate& start, const QString& state, const QString& financing) {
    periods.push_back(ValuesOf(described));
    periods.back().insert({ { "ODKUD", source },
                            { "DZAHVETA", start },
                            { "PRERUSENI", state },
                            { "FINANC", financing },
                            { "STDOBSTUD", length },
                            { "PO_STDOBSTUD", length } });
  };
  Query history;
  OpenStudyHistory(history, study.sid, { "HTYP = 'S' and HDATUM > :SINCE", { { "SINCE", study.LastSimsDate } } });
  for (; !history.Eof(); history.Next()) add("H", history["HDATUM"].AsDay(), history["HPODTYP"].Text(), {});
  // The current state may start on LastSimsDate itself, while history must be later. A state older
  // than that date is left to the register's rows.
  if (study.stavod >= study.LastSimsDate) add("A", study.stavod, study.stav, study.finance);
}

void ulozArchiv(const TStudP& study, int fee, const QDateTime& created) {
  if (study.LastSimsDate.isNull()) throw Error("není vyplněno poslední SIMSové datum odkdy se berou data z IS Tevor");
  std::vector<QVariantMap> periods = RegisterPeriods(study);
  AddOwnPeriods(periods, study);
  // Stable, so that of periods starting on the same day the register's stay before those from
  // history, and the current state comes last.
  std::ranges::stable_sort(periods, {}, [](const QVariantMap& period) { return period["DZAHVETA"].toDate(); });
  const QVariant collection = LastCollectionId();
  QVariant laterStart;  // an open period lasts until the next open one begins
  for (auto period = periods.rbegin(); period != periods.rend(); ++period) {
    // Walking backwards, each open period takes the start of the open one after it: with starts 1
    // September and 1 February, the later keeps a null end and the earlier ends on 1 February.
    // Closed periods keep their end and do not change laterStart.
    if (period->value("DUKOVETA").isNull()) (*period)["DUKOVETA"] = std::exchange(laterStart, (*period)["DZAHVETA"]);
    // insert replaces keys that exist, so the state is reduced to "P" or "S" here, whichever
    // source it came from.
    period->insert({ { "PRERUSENI", period->value("PRERUSENI").toString().startsWith('P') ? "P" : "S" },
                     { "POP_ID", fee },
                     { "ZALOZENA", created },
                     { "IDSBERU", collection } });
    InsertValues("POPSIMSA", *period, "nezdařil se zápis do tabulky POPSIMSA");
  }
}

TStudP StudyForArchive(int studyId) {
  TStudP study = LoadFeeStudyData(studyId);
  study.bySims = AtInstallation(Settings().InstallationB);
  const QVariant running =
      Value(R"(
    select max(DZAHVETA) from POPSIMS
     where RODC = :RODC and PO_DZAPIS = :DZAPIS and PO_UKONSTUD is null and PO_VSFAK = :FAK and PO_STUPR = :STUPR
       and DUKOVETA is null)",
            { { "RODC", study.rc }, { "DZAPIS", study.dzapis }, { "FAK", study.fak }, { "STUPR", study.stupr } });
  // Own history counts from the start of the newest open register period, or from the enrolment
  // when there is none. If that is null too, ulozArchiv throws.
  study.LastSimsDate = running.isNull() ? study.dzapis : running.toDate();
  return study;
}
