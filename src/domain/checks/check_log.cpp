/*
 * Gathers what a check run finds and writes it to the log tables in one transaction. Details go to
 * the term begun last, and terms_ starts with one unnamed term, so they have a place even before
 * BeginTerm. With logging off, BeginTerm and Add store nothing and Write returns at once, so a
 * caller need not ask first.
 */
#include "domain/checks/check_log.h"

#include "common/feature_switches.h"
#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "domain/checks/catalogue_reader.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

CheckLog::CheckLog()
    : enabled_(RunningProgram != 'K' && Settings().CheckLogFaculties.Contains(CurrentFaculty) &&
               IsFeatureOn(Feature::CheckLog)) {}

void CheckLog::BeginTerm(const QString& subPlan) {
  if (enabled_) terms_.push_back({ .SubPlan = subPlan });
}

void CheckLog::EndTerm(QChar verdict) {
  // The sub-plan is that of the term begun last, so this must be called before the next BeginTerm.
  // If a sub-plan was begun twice, the later letter also replaces the one of its earlier entry.
  for (Term& term : terms_) {
    if (term.SubPlan == terms_.back().SubPlan) term.Verdict = verdict;
  }
}

void CheckLog::Add(const CheckDetail& detail) {
  if (enabled_) terms_.back().Details.push_back(detail);
}

static QVariant WriteTerm(const QVariant& run, const QString& subPlan, QChar verdict) {
  Query row;
  row.SetSql(
      "insert into KONTRPLLOG (KID, PODPLAN, VYSLEDEK) values (:RUN, :PLAN, :VERDICT) returning KPID into :KPID");
  row.Params["RUN"].Value = run;
  row.Params["PLAN"].Value = subPlan;
  row.Params["VERDICT"].Value = QString(verdict);
  // KPID is known only after the insert, which hands it back through this parameter; the details
  // of the term are then stored under it.
  row.Params["KPID"].Direction = ParamDirection::Out;
  row.Params["KPID"].Type = DataType::Number;
  row.Execute();
  return row.Params["KPID"].Value;
}

static void WriteDetail(const QVariant& term, const CheckDetail& detail) {
  // -1 becomes null, while 0 is a real number and is stored as 0.
  const auto number = [](int value) { return value == -1 ? QVariant() : QVariant(value); };
  Change(R"(
    insert into KONTRPLDLLOG (KPID, TYP, POVINN, LIMITCELK, KBCELK, KBKRACENE, POZNAMKA, VYSLEDEK, KBMIN)
    values (:KPID, :TYP, :POVINN, :LIMITCELK, :KBCELK, :KBKRACENE, :POZNAMKA, :VYSLEDEK, :KBMIN))",
         { { "KPID", term },
           { "TYP", QString(detail.Kind) },
           { "POVINN", detail.Subject },
           { "LIMITCELK", number(detail.Limit) },
           { "KBCELK", number(detail.Credits) },
           { "KBKRACENE", number(detail.CappedCredits) },
           { "POZNAMKA", detail.Note },
           { "VYSLEDEK", QString(detail.Verdict) },
           { "KBMIN", number(detail.Minimum) } });
}

void CheckLog::Write(const CheckRunEntry& run) const {
  if (!enabled_) return;
  try {
    const MayFail logging;  // a transaction of the caller goes on without the log
    DbTransaction transaction;
    // Fetched before the inserts because the rows of KONTRLOG and KONTRPLLOG both carry this
    // number.
    const QVariant id = Value("select KONTRLOG_GEN.nextval from DUAL");
    Change(R"(
        insert into KONTRLOG (KID, TERMIN, SIDENT, SPLAN, VYSLEDEK, KDO, KDY, SKR)
        values (:RUN, :TERM, :STUDY, :PLAN, :VERDICT, :WHO, sysdate, :YEAR))",
           { { "RUN", id },
             { "TERM", run.Term },
             { "STUDY", run.Study },
             { "PLAN", run.Plan },
             { "VERDICT", QString(run.Verdict) },
             { "WHO", CurrentUserId.toInt() },
             { "YEAR", run.Year } });
    for (const Term& term : terms_) {
      const QVariant key = term.SubPlan.isEmpty() ? QVariant(-1) : WriteTerm(id, term.SubPlan, term.Verdict);
      for (const CheckDetail& detail : term.Details) WriteDetail(key, detail);
    }
    // An Error on the way skips this line and ends in the catch, so the caller does not see it.
    transaction.Commit();
  } catch (const Error& error) {
    CatalogueReader().Notify("Kontrola nebyla zalogována!\n" + error.Text);
  }
}
