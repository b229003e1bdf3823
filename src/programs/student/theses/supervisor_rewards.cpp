/*
 * Keeps the reward for supervising a study in step with the study: one row of ODMENA under the
 * study's key and a row of ODMENAPODIL for each supervisor's share. The whole chain locks the
 * study, makes a missing reward, enters the supervisor, divides the percentages and, once a sum is
 * set, turns them into amounts. Later corrections change the length or the supervisor and leave
 * notes for the office instead of touching a sum that is already set. The row lock on STUDIUM is
 * the shared guard, so these steps belong inside a transaction.
 */
#include "programs/student/theses/supervisor_rewards.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/money.h"
#include "domain/rules/day_ranges.h"
#include "domain/rules/study_length.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// The steps run in the order of the table and the first failure returns false before the Commit,
// so the remark in ODMENAKOM is not committed without both deletions.
bool SmazOdmenySkolitelum(int study) {
  const std::pair<const char*, const char*> steps[] = {
    { "delete from ODMENA where ID = :STUDY", "chyba mazani ODMENA" },
    { "delete from ODMENAPODIL where OPID = :STUDY", "chyba mazani ODMENAPODIL" },
    { "insert into ODMENAKOM (OKORG, OKID, OKDATUM, OKTEXT, OKOIDENT)"
      " values (:ORG, :STUDY, sysdate, 'odmeny smazany, studentovi bylo zruseno absolvovani', :KDO)",
      "chyba vkladani ODMENAKOM" },
  };
  DbTransaction together;
  for (const auto& [sql, caption] : steps) {
    Query step;
    step.SetSql(sql);
    step.Params["STUDY"].Value = study;
    // The deletions have no ORG or KDO in their text, so these parameters are set for the insert
    // alone.
    if (step.Sql[0].contains(":KDO")) {
      step.Params["ORG"].Value = WorksForWholeInstallation() ? "S" : "F";
      step.Params["KDO"].Value = CurrentUserId;
    }
    if (!ExecQuery(step, { .Execute = true, .Caption = caption })) return false;
  }
  together.Commit();
  return true;
}

// The amount stays empty: the office types it.
static void VlozitOdmenu(Dataset& study) {
  // A missing value counts as -1, so this stops both on none and on a negative one, before
  // anything is written.
  if (GetFieldMaxLength(study["SFID"].AsInt()).value_or(-1) < 0) throw Error("Nenalezena SDS");
  const int key = study["SIDENT"].AsInt();
  const int days = CountStudyDaysOfStudies(study);
  // Back to the first row after the count, because OdmenySkolitelum goes on reading SUCIT and SFAK
  // from it.
  study.First();
  Change("insert into ODMENA (ID, ODELKA) values (:ID, :DELKA)", { { "ID", key }, { "DELKA", days } },
         "Chyba insertu do ODMENA");
}

// Tries the update first and inserts when it changed no row, so a repeated call gives no second
// share. The percentage is not touched here: a renewed share keeps its own and a new one waits for
// DivideEqually.
void VlozSkolitele(int reward, const QString& teacher) {
  const QString failure = "Chyba VlozSkolitele: ";
  // A teacher may have a row in several faculties; the order makes the first by FAKULTA the one
  // that is used below.
  QueryRows staff =
      Rows("select FAKULTA, EXTERNI from ZAM where KOD = :KOD order by FAKULTA", { { "KOD", teacher } }, failure);
  if (staff.Empty()) throw Error(failure + "školitel " + teacher + " není v číselníku zaměstnanců.");
  const QVariantMap share{ { "ID", reward },
                           { "KOD", teacher },
                           { "FAK", staff["FAKULTA"].Text() },
                           { "VZTAH", staff["EXTERNI"].Text() == "T" ? "E" : "I" },
                           { "KDO", CurrentUserId } };
  if (Change(R"(
      update ODMENAPODIL set OPFAK = :FAK, OPVZTAH = :VZTAH, OPOIDENT = :KDO, OPDATUM = sysdate
       where OPID = :ID and OPIDENT = :KOD)",
             share, failure) > 0)
    return;
  Change(R"(
      insert into ODMENAPODIL (OPID, OPIDENT, OPFAK, OPVZTAH, OPOIDENT, OPDATUM)
      values (:ID, :KOD, :FAK, :VZTAH, :KDO, sysdate))",
         share, failure);
}

// Needs at least one share, or the division is by zero; the caller enters the supervisor just
// before. The division is whole: two shares get 50 each, three get 33. Percentages set earlier are
// overwritten.
static void DivideEqually(int reward) {
  const QVariantMap key{ { "ID", reward } };
  const int percent = 100 / Value("select count(*) from ODMENAPODIL where OPID = :ID", key).toInt();
  Change("update ODMENAPODIL set OPCASTKA = :PODIL where OPID = :ID", { { "ID", reward }, { "PODIL", percent } });
}

// A faculty may raise or lower the amounts of its internal supervisors.
void ComputeRewardAmounts(int reward, const QString& faculty) {
  const QString coefficient =
      GetWConfigValue({ .Module = "odmeny", .Name = "konf", .Faculty = faculty, .ShowError = false });
  // The coefficient applies to shares with the relation I; without a configured value it is 1.
  // With a sum of 20000, a percentage of 50 and a coefficient of 1.2, an internal supervisor gets
  // 12000 and an external one 10000.
  Change(R"(
      update ODMENAPODIL
         set OPCASTKAREF = Round(OPCASTKA * (select OSUMA from ODMENA where ID = :ID) / 100
                                 * case when OPVZTAH = 'I' then :KOEFICIENT else 1 end, 2)
       where OPID = :ID)",
         { { "ID", reward }, { "KOEFICIENT", coefficient.isEmpty() ? 1 : StrToFloatSafe(coefficient) } });
}

// The lock lasts until the surrounding transaction ends. Two users who work on the same study thus
// come one after the other, and what RewardExists says after the lock still holds at the insert.
static QueryRows LockStudy(int study) {
  return Rows("select SIDENT, SSTAV, SDRUH, SUCIT, SFAK, SFID from STUDIUM where SIDENT = :ID for update",
              { { "ID", study } });
}

void CorrectRewardedLength(int study, QStringList& notes) {
  QueryRows reward = Rows("select ODELKA, OSUMA from ODMENA where ID = :ID", { { "ID", study } });
  if (reward.Empty()) return;
  QueryRows row = LockStudy(study);
  const int days = CountStudyDaysOfStudies(row);
  if (days == reward["ODELKA"].AsInt()) return;
  Change("update ODMENA set ODELKA = :DELKA where ID = :ID", { { "DELKA", days }, { "ID", study } });
  // The length is corrected in any case, but the office is told only when it has already set a sum
  // that may rest on the old length.
  if (MoneyOf(reward["OSUMA"].Value()) > 0) {
    notes << QString("Délka studia pro odměnu školitelů se změnila z %1 na %2 dní. Zkontrolujte výši odměny.")
                 .arg(reward["ODELKA"].Text())
                 .arg(days);
  }
}

void CorrectRewardedSupervisor(int study, const QString& former, QStringList& notes) {
  const QString teacher = LockStudy(study)["SUCIT"].Text();
  const QVariantMap share{ { "ID", study }, { "FORMER", former }, { "KOD", teacher } };
  const auto has = [&](const char* whose) {
    return !Value(QString("select OPID from ODMENAPODIL where OPID = :ID and OPIDENT = ") + whose, share).isNull();
  };
  if (!has(":FORMER")) return;
  const bool proposed = MoneyOf(Value("select OSUMA from ODMENA where ID = :ID", { { "ID", study } })) == 0;
  // The share stays with the former supervisor when a sum is set, when the study now has no
  // supervisor, or when the new one has a share already, as renaming would then give him two.
  if (!proposed || teacher.isEmpty() || has(":KOD")) {
    notes << "Zkontrolujte podíl na odměně školitelů, dál jej má " + GetCodeName("ZAM", former);
    return;
  }
  // Renaming keeps the row and its percentage; VlozSkolitele then finds it by the new code and
  // renews the faculty and relation.
  Change("update ODMENAPODIL set OPIDENT = :KOD where OPID = :ID and OPIDENT = :FORMER", share);
  VlozSkolitele(study, teacher);
  notes << "Podíl na odměně školitelů nově má " + GetCodeName("ZAM", teacher);
}

static bool RewardExists(int study) {
  return !Value("select ID from ODMENA where ID = :ID", { { "ID", study } }).isNull();
}

void EnsureReward(int study) {
  QueryRows row = LockStudy(study);
  if (!RewardExists(study)) VlozitOdmenu(row);
}

bool OdmenySkolitelum(int study, QStringList* errors) {
  try {
    DbTransaction together;
    QueryRows row = LockStudy(study);
    // For another kind of study, or one without a supervisor, nothing is written and the result is
    // still true.
    if (row["SDRUH"].Text() == "D" && !row["SUCIT"].IsNull()) {
      if (!RewardExists(study)) VlozitOdmenu(row);
      VlozSkolitele(study, row["SUCIT"].Text());
      DivideEqually(study);
      if (Value("select OSUMA from ODMENA where ID = :ID", { { "ID", study } }).toDouble() > 0)
        ComputeRewardAmounts(study, row["SFAK"].Text());
    }
    together.Commit();
    return true;
  } catch (const Error& error) {
    TellOrCollect(error.Text, errors);
    return false;
  }
}
