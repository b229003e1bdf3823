/*
 * Brings the dependent columns of a study row into line after its field, plan or specialisation
 * has changed, and finds the plans and specialisations that fit. Most of it works on the row while
 * it is edited, so the new values must be set and the row not yet posted. FollowSpecialisation
 * belongs before PlanOfField, which searches by the present SSPEC, and DropResultsOfFormerPlan
 * comes after both, since it acts once SPLAN has changed.
 */
#include "domain/rules/study_field_rules.h"

#include "common/feature_switches.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/visiting_students.h"
#include "platform/house.h"
#include "shell/session_state.h"

// State 'A' is judged by the day it began and any other by today: an 'A' since 30 September 2018
// stays under the old rules for good, unless the feature is on.
bool UsesRewardRules2018(QChar state, const QDate& stateDate) {
  const QDate begin(2018, 10, 1);
  return IsFeatureOn(Feature::NewerRewards) || (state == 'A' ? stateDate : Clock().date()) >= begin;
}

bool ShowFieldChangeDate(const ChangeDateOfField& field) {
  return !field.Empty && (field.Editing ? field.FieldVisible && !field.Suppressed : field.Readable);
}

QString PlanOfField(Dataset& study, const QString& otherwise) {
  if (study["SPLAN"].IsNull() && IsVisiting(study)) return {};
  // FITTING holds plans without a specialisation and those of the study's own. If there are any of
  // the latter, max(SPEC) finds them and the general ones fall out. The last branch brings back
  // the present plan when it names no field and contradicts nothing. That plan sorts first, so the
  // first row tells whether it still fits.
  QueryRows plans = Rows(R"(
    with FITTING as (
      select KOD, SPEC from PLANY
       where FAKULTA = :FACULTY and DRUH = :KIND and FST = :FORM and OBOR = :FIELD and (SPEC is null or SPEC = :SPEC)
         and (KOD = :PLAN or :YEAR between nvl(LOD, '1348') and nvl(LDO, '9999'))
         and decode(KREDITNI, 'T', 'A', 'N') = nvl(:CREDITS, 'N'))
    select KOD from PLANY
     where KOD in (select KOD from FITTING where nvl(SPEC, '-') = (select nvl(max(SPEC), '-') from FITTING))
        or KOD = :PLAN and OBOR is null and nvl(FAKULTA, :FACULTY) = :FACULTY and nvl(DRUH, :KIND) = :KIND
           and nvl(FST, :FORM) = :FORM
     order by decode(KOD, :PLAN, 1, 2), KOD)",
                         { { "FACULTY", study["SFAK"].Value() },
                           { "KIND", study["SDRUH"].Value() },
                           { "FORM", study["SFST"].Value() },
                           { "FIELD", study["SOBOR"].Value() },
                           { "SPEC", study["SSPEC"].Value() },
                           { "YEAR", study["SROKP"].Value() },
                           { "CREDITS", study["SKREDITNI"].Value() },
                           { "PLAN", study["SPLAN"].Value() } },
                         "Chyba v hledání nového studijního plánu");
  if (plans.Empty()) return otherwise;
  const QString first = plans["KOD"].Text();
  // With P1 in the study, rows P1 and P2 give P1, a single row P2 gives P2, and rows P2 and P3
  // give an empty text.
  return first == study["SPLAN"].Text() || plans.Count() == 1 ? first : QString();
}

QString DescribePlanChange(const QString& before, const QString& now) {
  if (before == now) return {};
  if (now.isEmpty()) return "Studijní plán " + before + " k oboru a formě studia nepatří a byl zrušen. Vyberte jiný.";
  return before.isEmpty() ? "Podle oboru byl doplněn studijní plán " + now + "."
                          : "Studijní plán " + before + " byl podle oboru nahrazen plánem " + now + ".";
}

// For SSKR 2023 the evaluation must date from 1 May 2024 or later, but not from after `since`: 10
// June 2024 counts for a field from 1 July, 15 February doesn't.
bool IsYearJudgedBefore(Dataset& study, const QDate& since) {
  const QDate judged = study["SDSPLNIL2"].AsDay();
  return judged.isValid() && judged <= since && judged >= QDate(study["SSKR"].AsInt() + 1, 5, 1);
}

static bool GoesByPlan(Dataset& study) {
  // The old texts tell what is stored, so a plan that this edit adds has no former results to
  // drop.
  return !study["SPLAN"].OldText().isEmpty() && study["SNSTAV"].OldText().isEmpty();
}

bool IsJudgedByPlan(Dataset& study) { return GoesByPlan(study) && !study["SSPLNIL2"].OldText().isEmpty(); }

void DropResultsOfFormerPlan(Dataset& study) {
  if (!study["SPLAN"].Changed() || !GoesByPlan(study)) return;
  for (const char* since : { "SDOBOR", "SDDRUHFST" })
    if (study[since].Changed() && IsYearJudgedBefore(study, study[since].AsDay())) return;
  // No date is read for a change of specialisation, so today stands for it.
  if (study["SSPEC"].Changed() && IsYearJudgedBefore(study, Clock().date())) return;
  for (const auto& [result, date] : { std::pair{ "SSPLNIL1", "SDSPLNIL1" }, { "SSPLNIL2", "SDSPLNIL2" } }) {
    // A pair stays or goes as a whole: a result entered in this edit keeps its date too, while an
    // untouched second pair is emptied.
    if (study[result].Changed() || study[date].Changed()) continue;
    study[result].Clear();
    study[date].Clear();
  }
}

// Ends in "and", so it is no statement until a condition follows. It asks for a plan and an empty
// SNSTAV like GoesByPlan, but looks at no dates.
const char* const kDropResultsOfFormerPlans =
    "update STUDIUM set SSPLNIL1 = null, SDSPLNIL1 = null, SSPLNIL2 = null, SDSPLNIL2 = null"
    " where SPLAN is not null and SNSTAV is null and ";

// Whether an edit of the study would accept it there.
static bool HasSpecialisation(Dataset& study, const QString& code) {
  Where fitting = BuildSpecializationCondition(study["SDRUH"].Text(), study["SOBOR"].Text());
  AddCondition(fitting, { "KOD = :SPEC and nvl(FAKULTA, :FACULTY) = :FACULTY",
                          { { "SPEC", code }, { "FACULTY", study["SFAK"].Text() } } });
  return !SelectValues("SPEC", "KOD", fitting).isEmpty();
}

QString FollowSpecialisation(Dataset& study) {
  const QString field = study["SOBOR"].Text(), former = study["SSPEC"].Text(), chosen = study["SOBORSPEC"].Text();
  // A choice made for another field is void. Both columns must be read before the next loop, which
  // clears them in either case.
  const QString now = chosen == field ? study["SSPECPUL1"].Text() : QString();
  for (const char* choice : { "SOBORSPEC", "SSPECPUL1" }) study[choice].Clear();

  const auto named = [](const QString& code) { return code + " (" + GetCodeName("SPEC", code) + ")"; };
  QStringList notes;
  if (!now.isEmpty()) {
    study["SSPEC"].Set(now);
    notes << "Specializace " + named(now) + " byla doplněna podle volby studenta.";
  } else if (!former.isEmpty() && !HasSpecialisation(study, former)) {  // nothing else remembers who had which
    study["SSPEC"].Clear();
    notes << "Specializace " + named(former) + " skončila s původním oborem. Má-li ji i nový, vyberte ji.";
  }
  if (!chosen.isEmpty() && chosen != field)
    notes << "Student si zvolil specializaci oboru " + chosen + ", volba byla zrušena.";
  return notes.join(' ');
}

QString FollowPartnerUniversities(Dataset& study, const QString& formerFid) {
  const auto ofField = [](const QString& fid) { return GetFdoparamColumnById("MUS", fid); };
  const QString former = study["SMUS"].Text();
  QString now = IsDegreeStudy(study["SDRUH"].Text()) ? ofField(study["SFID"].Text()) : QString();
  if (former.isEmpty() && (!ofField(formerFid).isEmpty() || GetCodeListColumn("MUS", now, "OBORVSE") == "T")) return {};
  if (now == former) return {};
  study["SMUS"].Set(now);
  const QString diploma = GetCodeListColumn("MUS", now, "TYPDIPL");
  // A MUS value without TYPDIPL leaves the present diploma type as it is; when MUS is lost, the
  // type is overwritten in any case.
  if (now.isEmpty() || !diploma.isEmpty()) study["STYPDIPL"].Set(diploma);
  return now.isEmpty() ? "Meziuniverzitní studium " + former + " nový obor nemá, bylo zrušeno i s typem diplomu."
                       : "Podle nového oboru má meziuniverzitní studium " + now + ". Zkontrolujte typ diplomu.";
}

Where BuildSpecializationCondition(const QString& kind, const QString& field) {
  Where ofField("Nvl(SPDRUH, :SPEC_KIND) = :SPEC_KIND and SPOBOR = :SPEC_FIELD",
                { { "SPEC_KIND", kind }, { "SPEC_FIELD", field } });
  // The first test is needed because contains() is true for an empty text. For these four kinds a
  // row without SPOBOR fits whatever the field is, and the outer brackets hold the "or" together
  // when more conditions are added.
  if (!kind.isEmpty() && QString("IOPU").contains(kind))
    ofField.Text = "((" + ofField.Text + ") or (SPDRUH = :SPEC_KIND and SPOBOR is null))";
  return ofField;
}
