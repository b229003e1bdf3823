// "Hromadné vyplňování" changes a study as its edit does: the columns that were filled pass the same rules, a value
// that holds since a day holds since today, and the post writes the history.
#include "common/feature_switches.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/bulk_fill/filled_records.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/dated_values.h"
#include "domain/rules/state_exam_deadline.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_state.h"
#include "domain/validation/study_record_checks.h"
#include "domain/validation/study_state_checks.h"
#include "platform/house.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/record/new_year_preparation.h"
#include "programs/student/record/regular_scholarships.h"
#include "programs/student/record/study_editability.h"
#include "programs/student/record/study_field_editors.h"
#include "programs/student/record/study_post.h"
#include "programs/student/record/study_validation_rules.h"
#include "programs/student/window/keys_and_closing.h"
#include "programs/student/window/main_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {

// Applies the filled columns to one study in memory and throws at the first rule they break;
// posting is left to the caller. It keeps references to the study and to the map, so both must
// outlive it.
class FilledStudy {
 public:
  FilledStudy(Dataset& study, const QVariantMap& filled) : study_(study), filled_(filled) {}
  void Fill();

 private:
  void FillDated(const DatedValue& column);
  void FillNextState();
  void FillIndividualPlan();
  QString FaultOfState();
  QString FaultOfYear();
  QString FaultOfEnrolment();
  QString FaultOfFilledFinancing();
  QString FaultOfCodes();

  bool Fills(const char* column) const { return filled_.contains(column); }
  // Now and DateNow read the study as it stands at that moment, including what Fill has already
  // set. Before reads the values saved ahead of the change, so comparing the two shows what the
  // filling altered.
  QString Now(const char* column) { return study_[column].Text(); }
  QDate DateNow(const char* column) { return study_[column].AsDay(); }
  static QString Before(const char* column) { return GetSavedFieldValue(column); }

  Dataset& study_;
  const QVariantMap& filled_;
};

const QString kOnlyEdited = " lze změnit jen v \"Oprava studia\"";
const QString kStudyHasEnded = "Studium už skončilo, tuto hodnotu" + kOnlyEdited + ".";

// Where there was no value, the new one holds from the beginning.
void FilledStudy::FillDated(const DatedValue& column) {
  const QVariant& value = filled_[column.Column];
  const QDate today = Clock().date(), since = DateNow(column.Since);
  // A study without a state, or in state X, is treated like one without a former value, so neither
  // of the two refusals below applies to it.
  const bool first = Before(column.Column).isEmpty() || IsOneOf(Now("SSTAV"), "X") || Now("SSTAV").isEmpty();
  if (!first && IsEnded(Now("SSTAV"))) throw Error(kStudyHasEnded);
  // If the former value holds from 1 October and today is 10 September, a new one from today would
  // begin before the value it replaces.
  if (!first && since > today)
    throw Error("Nahrazovaná hodnota platí až od " + DateToText(since) + ", proto ji" + kOnlyEdited + ".");
  // An emptied value is passed without a day too, as is a first one.
  SetDatedValue(study_, column, value, first || value.toString().isEmpty() ? QDate() : today);
}

// Another state brings nothing of the former one with it, and begins with the academic year unless its day is filled. A
// list whose state is emptied is prepared anew, and who has enrolled for the next year stays enrolled.
void FilledStudy::FillNextState() {
  // By now the plain columns are already set, so an empty state here was either filled as empty or
  // was never there. A day without a state is refused, while a day filled as empty passes.
  if (Now("SNSTAV").isEmpty()) {
    if (Fills("SDNSTAV") && !study_["SDNSTAV"].IsNull()) throw Error(StdMessage(10) + ": NOVÝ studijní stav");
    return ClearNextStateFields(study_);
  }
  // Where just the day was filled, Fill has already set it and the planned state stays as it is.
  if (!Fills("SNSTAV")) return;
  // A day that was filled as empty is passed on empty and is not replaced by the start of the
  // year.
  const QDate since =
      Fills("SDNSTAV") || !study_["SDNSTAV"].IsNull() ? DateNow("SDNSTAV") : StartOfNextYear(Now("SFAK"));
  SetNextState(study_, { .State = Now("SNSTAV"), .Since = since });
  EnrolWhoBegins(study_, false);
}

void FilledStudy::FillIndividualPlan() {
  // An ended study may still have its plan removed, because the refusal needs a reason that is
  // filled.
  if (IsEnded(Now("SSTAV")) && !Now("SISP").isEmpty()) throw Error(kStudyHasEnded);
  const QDate formerEnd = DateOf(Before("SDOISP"));
  // The last day of a plan still belongs to it, so it is over from the day after.
  const bool over = !formerEnd.isNull() && formerEnd < Clock().date();
  if (Before("SISP") == "R" && !over)  // granted to him alone, with days of its own
    throw Error("Individuální plán z důvodu rodičovství" + kOnlyEdited);
  if (Now("SISP").isEmpty()) {
    if (Fills("SDOISP") && !study_["SDOISP"].IsNull())
      throw Error("Není-li vyplněn důvod ISP, nelze vyplnit datum od kdy do kdy platí");
    study_["SDISP"].Clear();
    study_["SDOISP"].Clear();
  } else if (study_["SDISP"].IsNull()) {
    study_["SDISP"].Set(Clock().date());
  } else if (Fills("SISP") && over) {
    if (!Fills("SDISP")) study_["SDISP"].Set(Clock().date());  // the days are those of the former plan
    if (!Fills("SDOISP")) study_["SDOISP"].Clear();
  }
  const QDate end = DateNow("SDOISP");
  if (Now("SISP") == "R" && end.isNull()) throw Error(StdMessage(10) + ": konec ISP");
  if (!end.isNull() && end < DateNow("SDISP"))
    throw Error("Konec ISP musí být >= než začátek ISP, tj. " + DateToText(DateNow("SDISP")));
}

// Returns the text of the first fault, or an empty one. The part on the end of the present state
// runs when SDOSTAV is filled, and the rest when the next state or its day is.
QString FilledStudy::FaultOfState() {
  const QString state = Now("SSTAV").left(1), next = Now("SNSTAV").left(1);
  const QDate since = DateNow("SDSTAV"), until = DateNow("SDOSTAV");
  if (Fills("SDOSTAV")) {
    if (IsEnded(state) && !until.isNull())
      return "U stud. stavu Absolvoval nebo Zanechal se \"Datum do kdy platí stud. stav\" nevyplňuje.";
    if (StudyStateVExpired && state == "V") return "Konec stáže v zahraničí mění jen žádost o stáž";
    if (IsOneOf(state, "PV") && until.isNull()) return "Vyplňte datum do kdy platí studijní stav";
    if (!until.isNull() && until <= since) return StdMessage(3);
    // Checked after the order of the two days, so the parenthood record is examined for a period
    // that is known to be valid. An Id of 0 means that it did not fit, and the message says why.
    if (IsParenthoodInterruption(state, Now("SPSTAV"))) {
      const ParenthoodRecord record =
          CheckParenthoodRecord({ .Person = study_["SOIDENT"].AsInt(),
                                  .Start = since,
                                  .End = until,
                                  .Entered = "studijní stav \"Přerušeno z důvodu rodičovství\"" });
      if (record.Id == 0) return record.Message;
    }
  }
  if (!Fills("SNSTAV") && !Fills("SDNSTAV")) return {};
  // What is planned for the summer semester would begin with the winter of all others.
  const bool changed = next != Before("SNSTAV") || DateNow("SDNSTAV").year() != DateOf(Before("SDNSTAV")).year();
  const QString granted = Before("SNSTAV");  // to him alone, unless the preparation lets a present stay go on
  // A next state R or V that equals the former present one is taken for the work of the
  // preparation, so emptying it is allowed; replacing it by another state is not.
  const bool prepared = IsOneOf(granted, "RV") && granted == Before("SSTAV");
  const bool onCondition = granted == "N" && !Before("SDONSTAV").isEmpty();
  if ((IsOneOf(granted, "PRV") || onCondition) && changed && !(prepared && next.isEmpty()))
    return "Nový stav " + Quoted(GetCodeName("NSTAV", granted)) + kOnlyEdited;
  // The next state may be emptied if a present one remains, as otherwise the study would have no
  // state at all. Everything below may then rely on a next state being there.
  if (next.isEmpty()) return state.isEmpty() ? "Jediný stav studia" + kOnlyEdited : QString();
  if (next == "X" && DateNow("SDNSTAV") != DateNow("SDSTUPR"))
    return "Datum stavu " + Quoted(GetCodeName("NSTAV", next)) +
           " musí být stejné jako datum zápisu do studijního programu";
  if (const QString fault = FaultOfNextState(state, next); !fault.isEmpty()) return fault;
  const bool hasMore = IsOneOf(next, "PV") || Now("SFINANCE") == "11";  // a reason, an end or a stay
  if (Fills("SNSTAV") && hasMore) return "Nový stav " + Quoted(GetCodeName("NSTAV", next)) + kOnlyEdited;
  if (DateNow("SDNSTAV").isNull()) return StdMessage(10) + ": od kdy platí NOVÝ studijní stav";
  if (state == "P" && until > DateNow("SDNSTAV"))  // the whole list is not to return when most of it goes on
    return "Návrat před koncem přerušení " + DateToText(until) + kOnlyEdited;
  // The scholarships are looked up just when the same final state is moved to an earlier day,
  // since that is when payments could fall after the new end.
  const QDate planned = DateOf(Before("SDNSTAV"));
  if (IsOneOf(next, "APZ") && Before("SNSTAV") == next && DateNow("SDNSTAV") < planned &&
      HasScholarshipsSince(study_["SIDENT"].AsInt(), DateNow("SDNSTAV")))  // the edit asks from when they stop
    return "Student má stipendia, dřívější datum stavu " + Quoted(GetCodeName("NSTAV", next)) + kOnlyEdited;
  if (DateNow("SDNSTAV") <= since)
    return "Datum od kdy platí NOVÝ studijní stav musí být větší než datum aktuálního stavu " + DateToText(since);
  // SDONSTAV, where it is filled, must come after the beginning of the next state; equal days are
  // refused.
  return study_["SDONSTAV"].IsNull() || DateNow("SDNSTAV") < DateNow("SDONSTAV") ? QString() : StdMessage(3);
}

QString FilledStudy::FaultOfYear() {
  for (const char* column : { "SROC", "SSKR", "SDOSTAV" }) {
    if (Fills(column) && !study_[column].IsNull() && Now("SSTAV").isEmpty())
      return "Studium ještě nemá aktuální studijní stav";
  }
  for (const char* column : { "SROC", "SNROC" }) {
    // The next year of study may be emptied, but the present one may not: an empty SROC reads as 0
    // and fails the range below.
    if (!Fills(column) || (column == QLatin1String("SNROC") && study_[column].IsNull())) continue;
    // The highest year comes from the parameter of the study's field, and 20 serves where that is
    // missing or zero.
    const int highest = GetFdoparamColumnById("MAXROC", Now("SFID")).toInt(), last = highest > 0 ? highest : 20;
    const int year = Now(column).toInt();
    if (year < 1 || year > last) return QString("Ročník zadejte v rozsahu 1 až %1").arg(last);
  }
  if (!Fills("SSKR")) return {};
  const int current = GetFacultyParams(Now("SFAK")).pmAktSkr, before = Before("SSKR").toInt(),
            year = Now("SSKR").toInt();
  if (IsStudying(Now("SSTAV")) && before == current) return "Akademický rok běžícího studia mění jen postup do nového";
  // A running study may move to a later year if its state holds from 1 July of that year or later.
  // For 2024, a state since 1 October 2023 is refused and one since 1 October 2024 passes.
  if (IsStudying(Now("SSTAV")) && year > before && DateNow("SDSTAV") < QDate(year, 7, 1))  // the edit asks for its day
    return "Akademický rok běžícího studia" + kOnlyEdited;
  // A study that was already ahead of the current year may stay one year ahead: with 2025 as the
  // current year, 2026 is accepted if the former year was above 2025.
  const int latest = current + int(before > current);
  return year >= 1930 && year <= latest ? QString()
                                        : QString("Akademický rok zadejte v rozsahu 1930 až %1").arg(latest);
}

// The edit asks. A list of a field also holds those who have graduated or left since the last enrolment.
QString FilledStudy::FaultOfEnrolment() {
  const QDate since = DateNow("SDSTAV");
  for (const char* column : { "SDZAPIS", "SDZAPIS2", "SDNZAPIS", "SDATIMAT" }) {
    // Days up to the end of the study pass, so older dates can still be completed. An emptied date
    // passes as well, as a null compares as the earliest.
    if (Fills(column) && IsEnded(Now("SSTAV")) && DateNow(column) > since) return kStudyHasEnded;
  }
  for (const char* column : { "SDZAPIS", "SDZAPIS2" }) {
    if (Fills(column) && Now("SSTAV") == "P" && DateNow(column) > since)
      return "Studium je od " + DateToText(since) + " přerušeno, pozdější datum zápisu" + kOnlyEdited + ".";
  }
  return {};
}

QString FilledStudy::FaultOfFilledFinancing() {
  const QString financing = Now("SFINANCE"), kind = Now("SDRUH").left(1);
  if (!Fills("SFINANCE")) return {};
  if (financing == "11" || Before("SFINANCE") == "11") return "Financování přijíždějícího stážisty" + kOnlyEdited;
  if (financing == "10" && AtUniversity()) return "Student nemůže mít financování 10 (školné na soukromých VŠ)";
  if (financing == "12" && !AllowsFinancing12(Now("SROKP").toInt(), kind, Now("SSTUPR")))
    return "Student nemůže mít financování 12 - neodpovídá rok přijetí, druh studia nebo stud. program";
  const bool is13 = financing == "13";
  // One comparison covers both directions: financing 13 where it is not required, and another one
  // where it is.
  if (RequiresFinancing13(Now("SFAK"), Now("SOBOR"), DateNow("SDSTUPR")) != is13)
    return is13 ? "Student nesmí mít financování 13" : "Student musí mít financování 13";
  return FaultOfFinancing(financing, Now("SVYJAZYK"), kind);
}

// The code lists of the window say which codes a study may have.
QString FilledStudy::FaultOfCodes() {
  for (const CodeListBinding& list : StudyCodeLists(*FStudent)) {
    // A list is skipped when its edit is not bound to a field or the field was not filled, so old
    // codes in untouched columns do not stop the filling. The code is read through the window's
    // field, so the filled study has to be the one behind that window.
    const auto* edit = dynamic_cast<const TDBEdit*>(list.CodeEdit);
    const Field* field = edit ? edit->BoundField() : nullptr;
    if (!field || !filled_.contains(field->Name)) continue;
    // The faculty is passed for lists that have a faculty edit; for the others it stays empty.
    if (CodeExists({ .Table = list.Table,
                     .Code = field->Text(),
                     .Faculty = list.FacultyEdit ? Now("SFAK") : QString(),
                     .Required = list.Required }))
      continue;
    return field->IsNull() ? StdMessage(10) : field->Text() + ": " + StdMessage(8) + " fakulty studia";
  }
  if ((Fills("SUCIT") || Fills("SUCIT2")) && IsFeatureOn(Feature::DatedSupervisors))
    return "Školitele a konzultanty" + kOnlyEdited;
  if (Fills("SUCIT") && AtUniversity() && !CodeExists({ .Table = "ZAM", .Code = Now("SUCIT"), .Faculty = Now("SFAK") }))
    return Now("SUCIT") + ": školitel není z fakulty studia";
  if (Fills("SUSTAV") && DepartmentFollowsSupervisor(study_)) return "Ústav doktorského studia určuje školitel";
  if (Fills("SDIPLNE") && Before("SDIPLNE") == "A" && Now("SDIPLNE") != "A" && !study_["SIDDIPL"].IsNull())
    return kComesByTerm;
  if (Fills("SPLAN") && !CodeExists({ .Table = "PLANY", .Code = Now("SPLAN"), .Faculty = Now("SFAK") }))
    return "Studijní plán " + Now("SPLAN") + " nepatří k fakultě studia";
  return {};
}

void FilledStudy::Fill() {
  // Plain columns go first, because the later steps read the state, the days and the faculty as
  // they will be. Dated columns are left for the second loop, since setting them here would bypass
  // their day of validity.
  for (const auto& [column, value] : filled_.asKeyValueRange()) {
    if (!FindDatedValue(column)) study_[column].Set(value);
  }
  for (const QString& column : filled_.keys()) {
    if (const DatedValue* dated = FindDatedValue(column)) FillDated(*dated);
  }
  if (Fills("SNSTAV") || Fills("SDNSTAV")) FillNextState();
  // A next year that is already there is fitted to the new state or year, unless it was filled
  // itself. This follows FillNextState, which may have changed the planned state.
  if ((Fills("SNSTAV") || Fills("SROC")) && !study_["SNROC"].IsNull() && !Fills("SNROC"))
    study_["SNROC"].Set(FittingNextYear(study_, { Before("SNSTAV"), Before("SROC").toInt() }));
  if (Fills("SISP") || Fills("SDOISP")) FillIndividualPlan();
  if (Fills("SDOSTAV")) ClearDaysOfReturn(study_);
  // The list is built before the loop starts, so all five checks run even when the first finds a
  // fault, and each must cope with a study that another would refuse. The error carries the first
  // fault in this order.
  for (const QString& fault :
       { FaultOfState(), FaultOfYear(), FaultOfEnrolment(), FaultOfFilledFinancing(), FaultOfCodes() }) {
    if (!fault.isEmpty()) throw Error(fault);
  }
  // Comes after the checks, so an academic year is begun just for a study that passed them.
  if (BeginsAcademicYear(ReadStateBeforeEdit(study_), ReadStudyState(study_))) BeginAcademicYear(study_);
}

}  // namespace

static QVariantMap StoreFilledStudy(int id, const QVariantMap& filled) {
  Dataset& study = ReadStudy(id);
  // The ids were collected earlier, so the study may be gone by the time its turn comes.
  if (study.Empty()) throw Error("Studium mezitím někdo smazal.");
  // Saved before anything is filled: the rules compare against the former values, and the result
  // below is found by the same comparison.
  const QStringList before = SaveFieldValues(study).Values;
  BatchEdit edit(BatchEdit::Changes);
  // Fill throws before Post is reached, so a study with a fault is not posted.
  FilledStudy(study, filled).Fill();
  edit.Post();
  QVariantMap changed;
  // All fields are compared after the post, so the result also holds the columns that the rules
  // set as a consequence, while a filled value equal to the former one is left out.
  for (const Field* field : study.Fields()) {
    if (field->Text() != before[field->Index()]) changed[field->Name] = field->Value();
  }
  return changed;
}

// Gives the bulk filling its way of storing a study; the window itself is not needed for that.
static const StudentCommands commands([](TFStudent&) { FillingOfStudies = StoreFilledStudy; });
