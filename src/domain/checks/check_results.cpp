/*
 * Turns the user's settings into one check of a study and makes its protocol.
 * CheckStudyObligations passes the shared ExamCheckSettings to RunStudyCheck, which chooses term
 * and plan, runs the check and gathers the lines. Only afterwards is the result stored, so a
 * database error at that point leaves the verdict as it is.
 */
#include "domain/checks/check_results.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/checks/check_definitions.h"
#include "domain/checks/requisites.h"
#include "domain/codelists/code_list_metadata.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

RelativeTerm DescribeCheckTerm(const CheckedStudy& study, bool previous) {
  const QString suffix = previous ? " - 1" : "";
  if (!Settings().SemesterTermFaculties.Contains(study.Faculty)) {
    const int year = study.YearOfStudy - previous;
    return { year < 1 ? QString() : CheckTermOf(year, 0), "ročník" + suffix };
  }
  // Stage "25" gives semester 5, passed on as (3, 1), so "3Z". With previous it is 4, passed on as
  // (2, 0), so the whole-year term "2". Stage "21" with previous gives 0, which is out of range
  // and leaves the code empty, as does a Stage that is no number.
  const int semester = study.Stage.toInt() - 20 - previous;  // counted from the beginning of the study
  const bool known = semester >= 1 && semester <= 22;
  return { known ? CheckTermOf((semester + 1) / 2, semester % 2) : QString(), "semestr" + suffix };
}

// Sets the term and returns the caption of its check.
static QString ChooseTerm(const CheckedStudy& study, const QString& wanted, QString& chosen) {
  // The marks for the present term and the one before are replaced by a real code further down;
  // the mark for all state-exam checks stays in chosen as it is.
  chosen = wanted;
  if (wanted == kAllStateExamTerms) return "Všechny kontroly SZ";
  if (wanted != kCurrentTerm && wanted != kPreviousTerm) return "Kontrola: " + GetCodeName("KTERMIN", wanted);
  const RelativeTerm term = DescribeCheckTerm(study, wanted == kPreviousTerm);
  if (term.Code.isEmpty()) throw Error("Nelze kontrolovat aktuální " + term.Text);
  chosen = term.Code;
  return "Kontrola: \"aktuální " + term.Text + "\"";
}

StudyCheck RunStudyCheck(const CheckedStudy& study, const QString& studentName, const TZkouskaKAM& settings) {
  QString caption = "Kontrola hodnocení doktoranda", term = QString::number(study.YearOfStudy), plan;
  // A doctoral student at the university who has no plan is checked by the year of study with an
  // empty plan; KTermin and KPlan are not looked at then.
  if (!study.IsDoctoralAtUniversity() || !study.Plan.isEmpty()) {
    caption = ChooseTerm(study, settings.KTermin, term);
    caption += settings.KPlan.isEmpty() ? " podle plánu studenta" : " podle plánu: " + settings.KPlan;
    plan = settings.KPlan.isEmpty() ? study.Plan : settings.KPlan;
  }
  const ObligationsQuery query = QueryOfCheck(study, plan, term, settings.KRok);

  const QString gap(10, ' ');
  QStringList lines{ studentName + gap + MomentText(Clock()) };
  if (!study.DiplomaField.isEmpty())
    lines[0] += gap + "Diplomní obor: " + (study.DiplomaField == "XXXXX" ? "společný základ" : study.DiplomaField);
  const Obligations found = RunObligationsCheck(query);
  lines << found.Lines.Czech;
  if (!found.Verdict) lines << QString() << ("!!! " + found.Failure).split('\n');
  const SmallGroupReport groups{
    .Year = query.Year, .Study = study.Id, .Plan = query.Plan, .Fulfilled = found.Fulfilled
  };
  return { { lines, caption, found.CheckedSubjects, groups }, query.Term, found.Verdict, found.Failure };
}

StudyCheck CheckStudyObligations(const CheckedStudy& study, const QString& studentName) {
  StudyCheck check = RunStudyCheck(study, studentName, ExamCheckSettings);
  // KPlan may have led to a check by another plan. Its result must not replace the stored one, so
  // the plan that was really checked is compared with the study's own.
  if (!check.Verdict || study.Plan.isEmpty() || check.Protocol.Groups.Plan != study.Plan) return check;
  try {
    StoreLastCheckResult({ study.Id, check.Term, study.Plan, check.Protocol.Lines });
  } catch (const DbError& error) {
    CatalogueReader().Notify(error.Text);
  }
  return check;
}

bool StoreLastCheckResult(const LastCheckResult& result) {
  if (!IsFeatureOn(Feature::StoredObligations) || !MayStoreCheckResults()) return false;
  const QString caption = "Výsledek kontroly se nepodařilo uložit.";
  const QVariantMap values{ { "STUDY", result.Study },
                            { "TERM", result.Term },
                            { "TEXT", result.Lines.join("\r\n") },
                            { "WHO", CurrentLogin },
                            { "PLAN", result.Plan } };
  // The update comes first and the insert follows only when it changed no row, so a repeated check
  // overwrites the study's earlier result and does not add another.
  const QString update = R"(
    update KONTRVYSL set VYSLEDEK = :TEXT, TERMIN = :TERM, KDY = sysdate, KDO = :WHO, KODPLANU = :PLAN
     where SIDENT = :STUDY)";
  const QString insert = R"(
    insert into KONTRVYSL (SIDENT, TERMIN, VYSLEDEK, KDY, KDO, KODPLANU)
    values (:STUDY, :TERM, :TEXT, sysdate, :WHO, :PLAN))";
  // Of two users who store a study's first result at once, the key refuses the second.
  if (Change(update, values, caption) == 0) Change(insert, values, caption);
  return true;
}
