/*
 * Derives the values of a new row of STUDIUM from an application, the row selected for transfer
 * and the choices of the run, without writing anything itself. The constructor of the one class
 * does all the work: it lays down basic columns, and further steps add to the same map or
 * overwrite what earlier ones put there, so their order matters. Corrections made on the way are
 * collected as notes for the user. Failures in the checks end the derivation by an exception.
 */
#include "programs/student/changes/applicant_study_row.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/rules/credit_studies.h"
#include "domain/rules/state_register_codes.h"
#include "domain/rules/study_codes.h"
#include "domain/validation/study_record_checks.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

namespace {

class Derivation {
 public:
  Derivation(Dataset& selected, Dataset& application, const TransferRun& run);
  StudyOfApplicant Result;

 private:
  void CopyColumns();
  void SetProgramme();
  void SetFieldParameters();
  void SetEducation();
  void SetState();
  void SetFinancing();
  void SetFacultyRules();
  QDate FreeEnrolmentDay(QDate day);
  QString Of(const char* column) const { return application_[column].Text(); }
  // Whether the user chose to carry this column of the application over.
  bool Copies(const char* column) const { return choices_.Copied.contains(column); }
  bool AtFaculty(const QString& setting) const { return SameCode(setting, Of("UFAK")); }
  // As with any QMap, merely reading a column that is missing adds it to the map, and so to the
  // later insert.
  QVariant& operator[](const QString& column) { return Result.Columns[column]; }

  Dataset &selected_, &application_;
  const TransferChoices& choices_;
  // Members are initialised in the order of declaration: kind_, field_ and year_ need course_, and
  // course_ needs choices_ above it.
  const bool course_;
  const QString kind_, fid_, field_, year_;
};

Derivation::Derivation(Dataset& selected, Dataset& application, const TransferRun& run)
    : selected_(selected),
      application_(application),
      choices_(run.Choices),
      course_(choices_.Who == AdmittedSet::PreparatoryCourse),
      kind_(course_ ? "O" : Of("UDRUH").left(1)),
      fid_(selected["FID"].Text()),
      field_(course_ ? "#166" : selected["SOBOR"].Text()),
      year_(course_ ? QString::number(GetFacultyParams().pmAktSkr) : Of("USKR")) {
  // Kept apart from the SDRUH column, which is replaced at the end for studies by law.
  Result.Kind = kind_;
  const bool credits = IsCreditStudy({ .Faculty = Of("UFAK"),
                                       .Kind = kind_,
                                       .AdmissionYear = year_.toInt(),
                                       .OwnFlag = selected["KREDITNI"].AsFlag() });
  // Defaults and values that need no lookup. SSKR and SROKP both start with the same year; for the
  // preparatory course that is the faculty's current one, not the year of the application.
  Result.Columns = { { "SSKR", year_ },
                     { "SROKP", year_ },
                     { "SKREDITNI", credits ? "A" : "N" },
                     { "SFID", fid_ },
                     { "SDRUH", kind_ },
                     { "SFST", course_ ? "X" : Of("UFST").trimmed() },
                     { "SOBOR", field_ },
                     { "SCZV", course_ ? choices_.Course : Of("UCZV") },
                     { "SPOPRVE", IsOneOf(kind_, "BM") && Of("UODKUD") != "7" ? "A" : "N" },
                     { "SNAVAZ", kind_ == "N" ? "A" : "N" },
                     { "SSTAVPHDSTIP", kind_ == "D" ? "0" : "" },
                     { "SNEPOPLATKY", "N" },
                     { "SSPLKONTROLA", "N" },
                     { "SSZKONTROLA", "N" },
                     { "SPRUKZDARMA", "N" },
                     { "SKDO", CurrentLogin },
                     { "SDT", run.Started } };
  // The copies come first, because the field parameters may replace SREF and the faculty rules
  // SSTCISLO, SETAPA and SUSTAV. SetState needs the SSTUPR from SetProgramme to look for duplicate
  // programmes.
  CopyColumns();
  SetProgramme();
  SetFieldParameters();
  SetEducation();
  SetState();
  SetFinancing();
  SetFacultyRules();
  // Has to stay last: insert replaces keys that exist, and the programme may be blanked only after
  // SetState has used it for its check.
  if (choices_.Who == AdmittedSet::ByLaw)
    Result.Columns.insert({ { "SFST", "X" }, { "SDRUH", "7" }, { "SSTUPR", "" }, { "SSTUPR2", "" } });
}

void Derivation::CopyColumns() {
  // The names differ in the first letter alone, so "FAK" takes UFAK to SFAK. Values are copied
  // with their type, not as text.
  for (const QString item :
       { "OIDENT",    "FAK",       "SPEC",          "BEH",          "VPR",      "VPRDOPLNOVACI", "VPRPREZKUM",
         "STCISLO",   "VYJAZYK",   "UCIT",          "UCIT2",        "USTAV",    "ABSVS",         "ABSSTUPR",
         "ABSNOBOR1", "ABSNOBOR2", "ABSROK",        "ZVLASTNITXT",  "ZVLASTNI", "ZDRAVINAVRH",   "DATIMAT",
         "WEBID",     "KONECRIGO", "NEVEDOUCIRIGO", "TEVORJAZYKENG" })
    (*this)["S" + item] = application_["U" + item].Value();
  // A column that was not chosen is still written, as an empty one. UKOM goes to SNKRUH when the
  // study starts with its next state, otherwise to SKRUH.
  const std::pair<const char*, const char*> optional[] = {
    { "UREF", "SREF" },         { "USIGN", "SSIGN" },       { "USIGNR", "SSIGNR" },
    { "UREZTXT1", "SREZTXT1" }, { "UREZTXT3", "SREZTXT3" }, { "UUREZ1", "SSREZ1" },
    { "UUREZ2", "SSREZ2" },     { "UUREZ3", "SSREZ3" },     { "UKOM", choices_.AsNextState ? "SNKRUH" : "SKRUH" },
  };
  for (const auto& [from, to] : optional) (*this)[to] = Copies(from) ? Of(from) : QString();
}

void Derivation::SetProgramme() {
  SimsCodes codes{ Of("USTUPR"), Of("USTUPR2"), Of("UNOBOR1"), Of("UNOBOR2") };
  // When the field of the study is not the one applied for, the codes of the application have to
  // pass a check against the selected field and year before they are stored.
  if (Of("UOBOR") != field_) CheckSimsCodes(fid_, year_.toInt(), AccreditedFor::Existence, codes);
  // SDIPLOBOR gets the first field code if the second is longer than 8 characters, otherwise it
  // stays empty.
  Result.Columns.insert({ { "SSTUPR", codes.Programme },
                          { "SSTUPR2", codes.Programme2 },
                          { "SNOBOR1", codes.Field1 },
                          { "SNOBOR2", codes.Field2 },
                          { "SDIPLOBOR", codes.Field2.size() > 8 ? codes.Field1 : QString() } });
}

void Derivation::SetFieldParameters() {
  // Without parameters for the field, defaults are used and the transfer goes on.
  const FieldParams params = FindFieldParams({ .Fid = fid_ }, UsedFor::Students).value_or(FieldParams());
  // SMUS and STYPDIPL are taken over for degree studies whose parameters are not those for all
  // fields.
  const bool ownUnit = IsDegreeStudy(kind_) && !params.AllFields;
  Result.Columns.insert({ { "SMUS", ownUnit ? params.Mus : QString() },
                          { "STYPDIPL", ownUnit ? params.DiplomaType : QString() },
                          { "SVYOBEC", params.Town },
                          { "SFAK2", params.SecondFaculty },
                          { "SREF2", params.SecondReferent } });
  // Overrides the SREF copied from the application; an empty referent leaves that copy alone.
  if (!params.Referent.isEmpty()) (*this)["SREF"] = params.Referent;
}

void Derivation::SetEducation() {
  const QString stated = selected_["OVZDPR"].Text().left(1);
  QString education = stated;
  // An education that does not suit the kind of study is replaced: T for kind D, R for N, K for
  // all others. A study of kind N whose stated value fails the check thus gets R, and a note tells
  // the user of it.
  if (!CheckPreviousEducation(nullptr, GetCharAt(stated, 1), kind_, {}, false)) {
    education = kind_ == "D" ? "T" : kind_ == "N" ? "R" : "K";
    Result.Notes << "změna Předchozího vzdělání z " + DefaultIfEmpty(stated, "\"\"") + " na " + education +
                        ". Zkontrolujte Nejvyšší dosažené vzdělání v osob. údajích studenta.";
  }
  (*this)["SVZDPREDCH"] = education;
  (*this)["SSTATVZDPR"] = IsOneOf(kind_, "DNR") ? Of("UABSSTATVS") : DefaultIfEmpty(Of("USTATSS"), Of("UABSSTATVS"));
}

// The ministry's register tells two studies of one programme apart by the day of the enrolment.
QDate Derivation::FreeEnrolmentDay(QDate day) {
  // The loop below moves the day back until no study of the same person, programme and kind
  // collides with it. From a Monday it goes straight to the Friday before, so 3 days instead of 1;
  // a day that is free at once is returned as it came.
  const auto taken = [&] {
    QString found;
    const bool duplicate = CheckDuplicateProgramme({ .Faculty = Of("UFAK"),
                                                     .Programme = (*this)["SSTUPR"].toString(),
                                                     .Kind = kind_,
                                                     .Person = application_["UOIDENT"].AsInt(),
                                                     .Enrolled = day,
                                                     .Message = &found });
    // A duplicate without a message means that the check itself failed. Going on would take it for
    // an occupied day and keep moving back.
    if (duplicate && found.isEmpty()) throw Error("Chyba při kontrole duplicitního stud. programu");
    return duplicate;
  };
  while (taken()) day = day.addDays(day.dayOfWeek() == Qt::Monday ? -3 : -1);
  return day;
}

// Fills either the columns of the present state or those of the next one, and leaves the other set
// out of the row.
void Derivation::SetState() {
  const bool admitted = Of("UPRIJAT") == "A";
  const bool dated = !application_["UDSTAV"].IsNull();
  const bool enrolled = dated && admitted && !IsOneOf(Of("USTAV"), "XN");
  QString state = DefaultIfEmpty(Of("USTAV"), choices_.InitialState);
  // With the initial state X, an application in state S stays S if admitted but falls back to X if
  // not; state N becomes X in both cases.
  if (choices_.InitialState == "X" && (!admitted || state == "N")) state = "X";
  // Somebody enrolled cannot remain in X, so he moves on to S.
  if (enrolled && state == "X") state = "S";

  const QDate wanted = dated ? application_["UDSTAV"].AsDay() : choices_.StateDate;
  const QDate since = FreeEnrolmentDay(wanted);
  // The user is told, as the day stored differs from the one he or the application gave.
  if (since != wanted)
    Result.Notes << "posunutí Data zápisu do stud. programu z " + DateToText(wanted) + " na " + DateToText(since);

  const bool next = choices_.AsNextState;
  (*this)["SDSTUPR"] = since;
  (*this)[next ? "SNROC" : "SROC"] = DefaultIfEmpty(Of("UROC"), "1");
  (*this)[next ? "SNSTAV" : "SSTAV"] = state;
  (*this)[next ? "SDNSTAV" : "SDSTAV"] = since;
  (*this)[next ? "SDNZAPIS" : "SDZAPIS"] = enrolled ? since : QDate();
  (*this)[next ? "SDONSTAV" : "SDOSTAV"] = dated ? application_["UDOSTAV"].AsDay() : QDate();
}

void Derivation::SetFinancing() {
  QString financing;
  // This installation has one code for every kind of study. Elsewhere a degree study gets 6 if its
  // field has a language other than CZE, and 1 otherwise; an empty language counts as CZE. Kind D
  // at the university gets 1 whatever the language, and studies without a degree stay empty.
  if (AtInstallation(Settings().InstallationC)) {
    financing = "10";
  } else if (IsDegreeStudy(kind_)) {
    const QString language = GetCodeListColumn("OBOR", field_, "JAZYK");
    const bool paysHimself = !language.isEmpty() && language != "CZE" && !(kind_ == "D" && AtUniversity());
    financing = paysHimself ? "6" : "1";
  }
  (*this)["SFINANCE"] = financing;
}

void Derivation::SetFacultyRules() {
  const OrganisationSettings& settings = Settings();
  // The first rule that fits wins, and where none does, the number copied from the application
  // remains. For the year suffix, number 123 and year 2024 give "123-24".
  if (settings.ReferenceNumberFaculties.Contains(Of("UFAK"))) {
    (*this)["SSTCISLO"] = Of("UCJ");
  } else if (AtFaculty(settings.MedicalStudentNumberFaculty)) {
    (*this)["SSTCISLO"] = QString();
  } else if (AtFaculty(settings.YearSuffixFaculty) && !Of("USTCISLO").isEmpty()) {  // else all would share a number
    (*this)["SSTCISLO"] = QString(Of("USTCISLO") + "-" + Of("USKR").mid(2, 2));
  }
  if (AtFaculty(settings.FacultyCodeK)) (*this)["SETAPA"] = "0";
  if (AtFaculty(settings.DepartmentPairFaculty) && kind_ != "D") {
    // The field code consists of two department codes of this length. With a length of 3, "ABCDEF"
    // is looked up as "ABC" for SUSTAV and "DEF" for SUSTAV2.
    const int length = Value("select max(DELKASL) from TABULKY where TABULKA = 'KATEDRA' and SLOUPEC = 'KOD'").toInt();
    (*this)["SUSTAV"] = GetCodeListColumn("KATEDRA", field_.left(length), "USTAV");
    (*this)["SUSTAV2"] = GetCodeListColumn("KATEDRA", field_.mid(length, length), "USTAV");
  }
}

}  // namespace

StudyOfApplicant DeriveStudyOfApplicant(Dataset& selected, Dataset& application, const TransferRun& run) {
  return Derivation(selected, application, run).Result;
}
