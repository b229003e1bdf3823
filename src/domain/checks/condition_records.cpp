/*
 * Frames a recomputation of the rows a study has in SZZKOUS. Run writes the heading to the log,
 * calls the derived Recompute and turns an Error into texts of the result. Recompute passes its
 * writing to WriteTogether, which locks the study, loads records_ and runs the callback in one
 * transaction; Find, Insert, Update and Delete belong inside it. The writing methods do not change
 * records_, which keeps showing the rows as they were loaded.
 */
#include "domain/checks/condition_records.h"

#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "domain/checks/catalogue_reader.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

StateExamConditions ConditionRun::Run(const QString& title) {
  const QString heading =
      "%1 pro STUDIUM.SIDENT = %2%3 - Fakulta: %4 - Plán: %5 - Termín: %6 - Druh: %7 - Ak. rok: %8 - Kreditní: %9 - Omezen počet podm. zápisů: ";
  AppendLogLine(query_.LogFile,
                heading.arg(title, QString::number(query_.Study), query_.LogSuffix, query_.Faculty, query_.Plan,
                            query_.Term, query_.Kind, QString::number(query_.AcademicYear), query_.CreditFlag) +
                    ProgrammeRepeatRestricted);
  try {
    const CatalogueReader catalogue(&result_.Messages);
    // Ok is set after the verdict, so a Recompute that throws leaves both as they were.
    result_.Verdict = Recompute();
    result_.Ok = true;
  } catch (const Error& error) {
    Log(error.Text);
    result_.Messages << error.Text;
    result_.Error = Clock().toString("dd.MM.yyyy HH:mm:ss") + "   " + error.Text;
  }
  return result_;
}

void ConditionRun::Log(const QString& text) const { AppendLogLine(query_.LogFile, text + query_.LogSuffix); }

void ConditionRun::WriteTogether(const std::function<void()>& write) {
  const QStringList messages = result_.Messages, protocol = result_.Protocol;
  auto takeBack = qScopeGuard([&] {  // nothing may read as written that was not
    result_.Messages = messages;
    result_.Protocol = protocol;
  });
  DbTransaction transaction;
  const QVariantMap study{ { "STUDY", query_.Study } };
  // The result is not needed, only the lock on the row of the study. It also works for a study
  // that has no conditions yet, where there would be no row of SZZKOUS to lock, and keeps two runs
  // from both inserting the same one.
  Rows("select SIDENT from STUDIUM where SIDENT = :STUDY for update", study, "Chyba dotazu do SZZKOUS");
  for (Dataset& row :
       Rows("select * from SZZKOUS where SID = :STUDY order by POVINN, VZNIK", study, "Chyba dotazu do SZZKOUS")) {
    // Rows are appended without clearing, so a run may call WriteTogether only once.
    records_.push_back({ .Subject = row["POVINN"].Text(),
                         .FormerSubject = row["POVINNPUV"].Text(),
                         .Type = row["TYP"].Text(),
                         .Dates = { row["VZNIK"].AsDay(), row["TERMINOD"].AsDay(), row["TERMINDO"].AsDay() },
                         .DatesByHand = !row["VZNIKPUVODNI"].IsNull(),
                         .Passed = !row["SPLNIL"].IsNull() });
  }
  write();
  transaction.Commit();
  // Reached only after Commit, so a failure in loading, writing or committing restores messages
  // and protocol. Lines already in the log file stay.
  takeBack.dismiss();
}

// Gives the first match in the order of subject and date, or null. The pointer leads into records_
// and holds until that vector changes.
const ConditionRecord* ConditionRun::Find(const QString& type, QString ConditionRecord::*column,
                                          const QString& subject) const {
  const auto found = std::ranges::find_if(
      records_, [&](const ConditionRecord& record) { return record.Type == type && record.*column == subject; });
  return found == records_.end() ? nullptr : &*found;
}

static QVariantMap ValuesOf(int study, const ConditionRecord& record, const ConditionDates& dates) {
  const auto day = [](const QDate& date) { return date.isValid() ? QVariant(date) : QVariant(); };
  return { { "STUDY", study },        { "SUBJECT", record.Subject }, { "KIND", record.Type },   { "WHO", CurrentLogin },
           { "MET", day(dates.Met) }, { "SINCE", day(dates.From) },  { "UNTIL", day(dates.To) } };
}

// A computed condition has an empty type, which Oracle stores as null, and null equals nothing;
// nvl makes both sides '-'. The last condition spares a row whose dates were changed by hand after
// it was loaded.
constexpr char kUntouchedRecord[] =
    " where SID = :STUDY and POVINN = :SUBJECT and nvl(TYP, '-') = nvl(:KIND, '-') and VZNIKPUVODNI is null";

void ConditionRun::Insert(const ConditionRecord& record, const QDate& firstDeadline) const {
  QVariantMap values = ValuesOf(query_.Study, record, record.Dates);
  values["FIRST_DEADLINE"] = firstDeadline.isValid() ? QVariant(firstDeadline) : QVariant();
  Change(R"(
    insert into SZZKOUS (SID, POVINN, VZNIK, TERMINOD, TERMINDO, TERMINDOPUV, TYP, KDO, DT)
    values (:STUDY, :SUBJECT, :MET, :SINCE, :UNTIL, :FIRST_DEADLINE, :KIND, :WHO, sysdate))",
         values, "Chyba insertu do SZZKOUS");
}

// A row whose subject was changed by hand can still get new dates, while Delete leaves it alone.
void ConditionRun::Update(const ConditionRecord& record, const ConditionDates& dates) const {
  const QString sql = "update SZZKOUS set VZNIK = :MET, TERMINOD = :SINCE, TERMINDO = :UNTIL, KDO = :WHO, DT = sysdate";
  Change(sql + kUntouchedRecord, ValuesOf(query_.Study, record, dates), "Chyba update do SZZKOUS");
}

bool ConditionRun::Delete(const ConditionRecord& record, const QString& caption) const {
  if (record.WasChangedByHand()) return false;
  Change(QString("delete from SZZKOUS") + kUntouchedRecord + " and POVINNPUV is null",
         ValuesOf(query_.Study, record, {}), caption);
  return true;
}
