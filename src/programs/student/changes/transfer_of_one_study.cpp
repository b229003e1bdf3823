#include "programs/student/changes/transfer_of_one_study.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/ceremonies/matriculation_dialog.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/fees/fee_context.h"
#include "domain/filters/filter_slots.h"
#include "domain/requests/study_requests.h"
#include "domain/rules/archive_names.h"
#include "domain/rules/carried_over.h"
#include "domain/rules/dated_values.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_field_rules.h"
#include "domain/rules/study_state.h"
#include "domain/theses/thesis_annotation.h"
#include "platform/house.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/changes/transfer_checks.h"
#include "programs/student/record/regular_scholarships.h"
#include "programs/student/record/study_post.h"
#include "programs/student/record/study_row_events.h"
#include "programs/student/record/study_withdrawal.h"
#include "programs/student/scholarships/current_scholarship_month.h"
#include "programs/student/theses/thesis_archiving.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

bool HasNumericKind(Dataset& study) {
  return AtInstallation(Settings().NumericKindInstallationCode) && IsOneOf(study["SDRUH"].AsLetter(), "59");
}

namespace {

constexpr const char* kCeremonyColumns[] = { "SDDIPL", "SIDDIPL", "SDIDDIPL", "SDIDDIPLMAIL" };

// Inserts each row anew with the changes that the function makes in its values.
void CopyRows(const QString& table, QueryRows rows, const std::function<void(QVariantMap& values)>& change,
              const QString& failure) {
  for (Dataset& row : rows) {
    QVariantMap values;
    for (const Field* field : row.Fields()) values[field->Name] = field->Value();
    change(values);
    const QStringList columns = values.keys();
    Change("insert into " + table + " (" + columns.join(", ") + ") values (:" + columns.join(", :") + ")", values,
           failure);
  }
}

class Transfer {
 public:
  Transfer(const StudyTransfer& asked, const QString& name)
      : asked_(asked),
        date_(asked.Date),
        name_(name),
        study_(ReloadListedStudy()),
        key_(study_["SIDENT"].AsInt()),
        before_(Rows("select * from STUDIUM where SIDENT = :STUDY", { { "STUDY", key_ } })),
        facultyChanges_(IsMultiFaculty && asked.To.Faculty != Was("SFAK")),
        leavesFullTime_(Was("SDRUH") == "D" && Was("SFST") == "D" && asked.To.Form != "D") {}
  TransferOutcome Run();

 private:
  QString Was(const char* column) { return before_[column].Text(); }
  QDate WasOn(const char* column) { return before_[column].AsDay(); }
  QVariantMap Keys() const { return { { "OLD_STUDY", key_ }, { "NEW_STUDY", newKey_ } }; }
  QueryRows OfOldStudy(const QString& sql) const { return Rows(sql, { { "STUDY", key_ } }); }

  void AskForTown();
  void AskScholarships();
  void StopScholarships();
  void SetNewStudyFields(Dataset& study, const QDate& since);
  void CompareScholarshipMonths();
  void NameFormerSources();
  void FollowNewField(Dataset& study);
  void FollowNewForm(Dataset& study);

  void Continue();
  void LeaveCeremonies();
  void MoveTeachers();
  QString CodeAtNewFaculty(const QString& teacher);
  void SetTeacher(const char* code, const char* department, const char* type, const QString& now);

  void EndOldStudy();
  void ForgetVerdictsOfFormerPlan(Dataset& study);
  void InsertNewStudy();
  void MoveHistory();
  void RepeatLastState();
  void WriteHistory(HistoryRow row, const QString& failure);
  void WriteCrossReferences();
  void Move(const QString& table, const QString& column, const QString& what);
  void TakeExams();
  void TakeFees();
  void HandOverOpenFees();
  void TakeWorks();
  void NameOpenRequest();
  void GoOnAsNewStudy();

  const StudyTransfer& asked_;
  const QDate date_;
  const QString name_;
  Dataset& study_;
  const int key_;
  QueryRows before_;  // the study as it was
  const bool facultyChanges_;
  const bool leavesFullTime_;  // a doctoral student, who has a scholarship only there
  QString town_, scholarshipsEnd_;
  int newKey_ = 0;
  QStringList notes_;
};

// ---- what both ways share

void Transfer::AskForTown() {
  const QString offered = asked_.Params.Town;
  town_ = Was("SVYOBEC");
  const bool changedLater = asked_.Continues && WasOn("SDVYOBEC") >= date_;
  if (!offered.isEmpty() && offered != town_ && !changedLater &&
      AskYesNo("Chcete změnit i obec výuky na " + GetCodeName("OBEC", offered), true))
    town_ = offered;
}

// Since: when the values that change begin to hold; null = with the study. The plan and the year of study follow them.
void Transfer::SetNewStudyFields(Dataset& study, const QDate& since) {
  const std::pair<const char*, QString> dated[] = {
    { "SOBOR", asked_.To.Field }, { "SFST", asked_.To.Form }, { "SVYJAZYK", LanguageOf(asked_) }, { "SVYOBEC", town_ }
  };
  for (const auto& [column, value] : dated) SetDatedValue(study, *FindDatedValue(column), value, since);
  const std::pair<const char*, QString> values[] = {
    { "SFID", asked_.To.Fid },
    { "SFAK", asked_.To.Faculty },
    { "SDRUH", asked_.To.Kind },
    { "SSTUPR", asked_.Codes.Programme },
    { "SSTUPR2", asked_.Codes.Programme2 },
    { "SNOBOR1", asked_.Codes.Field1 },
    { "SNOBOR2", asked_.Codes.Field2 },
    { "SCZV", asked_.Codes.Course },
    { "SFAK2", asked_.Params.SecondFaculty },
    { "SREF2", asked_.Params.SecondReferent },
    { "SSPEC", {} },
    { "SDIPLOBOR", {} },
  };
  for (const auto& [column, value] : values) study[column].Set(value);
  if (facultyChanges_) {
    study["SREF"].Set(asked_.Params.Referent);
    for (const char* column : { "SSREZ1", "SSREZ2", "SSREZ3", "SPOPSML" }) study[column].Clear();
    CompareScholarshipMonths();
    NameFormerSources();
  }
  FollowNewField(study);
}

// Each faculty pays its months out for itself. Those that only one of them has closed would be paid by nobody, or
// twice.
void Transfer::CompareScholarshipMonths() {
  const QString former = GetCurrentScholarshipMonth(Was("SFAK")),
                present = GetCurrentScholarshipMonth(asked_.To.Faculty);
  if (former.isEmpty() || present.isEmpty() || former == present) return;
  const int between =
      Value("select count(*) from STIP where SIDENT = :STUDY and ROKMES >= :FIRST and ROKMES < :NEXT",
            { { "STUDY", key_ }, { "FIRST", std::min(former, present) }, { "NEXT", std::max(former, present) } })
          .toInt();
  if (between == 0) return;
  notes_ << QString(
                "Aktuální měsíc pro stipendia má nová fakulta %1, původní %2. Zajistěte, aby student dostal stipendia"
                " za měsíce mezi nimi (%3×) právě jednou.")
                .arg(MonthText(present), MonthText(former))
                .arg(between);
}

// The months that are still to be paid would be paid from the former faculty's money.
void Transfer::NameFormerSources() {
  const int scholarships = Value(R"(
    select count(*) from STIP join FISKJ on KOD = ZDROJ
     where SIDENT = :STUDY and FISKJ.FAKULTA = :FORMER
       and ROKMES >= nvl((select ROKMES from STIP_MESIC m where m.FAKULTA = :PRESENT), ROKMES))",
                                 { { "STUDY", key_ }, { "FORMER", Was("SFAK") }, { "PRESENT", asked_.To.Faculty } })
                               .toInt();
  if (scholarships > 0)
    notes_
        << QString("Přiznaná stipendia (%1×) mají zdroj financování původní fakulty. Opravte jej.").arg(scholarships);
}

// What does not fit the new field is replaced, or named for the user to correct: the edit of the study refuses it.
void Transfer::FollowNewField(Dataset& study) {
  study["SPLAN"].Set(PlanOfField(study));
  notes_ << DescribePlanChange(Was("SPLAN"), study["SPLAN"].Text());
  const int highest = GetFdoparamColumnById("MAXROC", asked_.To.Fid).toInt();
  for (const char* column : { "SROC", "SNROC" }) {
    const int present = study[column].Text().toInt();
    if (highest == 0 || present <= highest) continue;
    study[column].Set(highest);
    notes_ << QString("Ročník %1 nový obor nemá, byl změněn na %2.").arg(present).arg(highest);
  }
  const int year = study["SSKR"].AsInt(), present = GetFacultyParams(asked_.To.Faculty).pmAktSkr;
  if (IsStudying(study["SSTAV"].Text()) && year > 0 && year < present)  // no advance takes him along any more
    notes_ << QString("Nová fakulta má akad. rok %1, studium %2. Zadejte ho opravou studia.").arg(present).arg(year);
  const QString contract = study["SSTAZSML"].Text(),
                ofFaculty = contract.isEmpty() ? contract : GetCodeListColumn("SMLOUVY", contract, "FAKULTA");
  if (!ofFaculty.isEmpty() && ofFaculty != asked_.To.Faculty) {
    study["SSTAZSML"].Clear();
    notes_ << "Smlouva ke stáži " + contract + " je původní fakulty a byla u studia zrušena. Vyberte jinou.";
  }
  if (const QString fault = FaultOfFinancing(Was("SFINANCE"), LanguageOf(asked_), asked_.To.Kind); !fault.isEmpty())
    notes_ << fault + " Opravte financování studia.";
  if (asked_.To.Form != Was("SFST")) FollowNewForm(study);
  notes_.removeDuplicates();
}

// The clerk is asked as when the form itself is edited.
void Transfer::AskScholarships() {
  if (leavesFullTime_ && HasScholarshipsSince(key_, date_))
    scholarshipsEnd_ = AskScholarshipEnd(ScholarshipsEndingOn(key_, date_)).value_or(QString());
}

void Transfer::StopScholarships() {
  if (!leavesFullTime_) return;
  const int study = asked_.Continues ? key_ : newKey_;
  if (!scholarshipsEnd_.isEmpty()) DeleteRegularScholarships(study, scholarshipsEnd_);
  notes_ << ScholarshipsPaidInVain(study, scholarshipsEnd_, date_);
}

void Transfer::FollowNewForm(Dataset& study) {
  if (Was("SSTAVPHDSTIP") == "1" && leavesFullTime_) {
    SetDatedValue(study, *FindDatedValue("SSTAVPHDSTIP"), "2", date_);
    notes_ << "Doktorské stipendium skončilo změnou formy studia.";
  }
  const QString financing = study["SFINANCEDOK"].Text();
  if (!financing.isEmpty() && GetCodeListColumn("FINANCEDOK", financing, "FST") != asked_.To.Form)
    notes_ << "Financování doktoranda neodpovídá nové formě studia. Opravte je.";
}

// ---- the study goes on

QString Transfer::CodeAtNewFaculty(const QString& teacher) {
  return Value(R"(
    select min(ZN.KOD) from ZAM ZO join ZAM ZN on ZN.OIDENT = ZO.OIDENT and ZN.FAKULTA = :FACULTY
     where ZO.KOD = :TEACHER)",
               { { "FACULTY", asked_.To.Faculty }, { "TEACHER", teacher } },
               "Nepodařilo se zjistit učitele na nové fakultě.")
      .toString();
}

// A teacher who is not employed at the new faculty loses the student.
void Transfer::SetTeacher(const char* code, const char* department, const char* type, const QString& now) {
  if (const QString before = Was(code); now.isEmpty() && !before.isEmpty())
    notes_ << "Učitel/školitel " + GetCodeName("ZAM", before) + " na nové fakultě není, u studia byl zrušen.";
  SetDatedValue(study_, *FindDatedValue(code), now, now.isEmpty() ? QDate() : date_);
  study_[department].Set(Value("select USTAV from ZAM where KOD = :TEACHER", { { "TEACHER", now } },
                               "Nepodařilo se zjistit ústav učitele."));
  if (now.isEmpty()) study_[type].Clear();
}

// Also those who are to end or to begin later do so at the new faculty.
void Transfer::MoveTeachers() {
  QueryRows links = Rows(R"(
    select ZS.TYP, ZS.UCTYP, ZS.DOD, ZS.DDO, ZN.KOD
      from ZAM2STUDIUM ZS join ZAM ZO on ZO.KOD = ZS.ZAMKOD join ZAM ZN on ZN.OIDENT = ZO.OIDENT and ZN.FAKULTA = :FACULTY
     where ZS.SIDENT = :STUDY and nvl(ZS.DDO, :SINCE) >= :SINCE order by ZS.ID)",
                         { { "FACULTY", asked_.To.Faculty }, { "STUDY", key_ }, { "SINCE", date_ } },
                         "Nepodařilo se otevřít dotaz na školitele a konzultanty.");
  const QString failure = "Nepodařilo se změnit data o školiteli a konzultantech.";
  const int notBegun = Change("delete from ZAM2STUDIUM where SIDENT = :STUDY and DOD >= :SINCE and JMENOVANI is null",
                              { { "SINCE", date_ }, { "STUDY", key_ } }, failure);
  const int listedBefore =
      notBegun +
      Change("update ZAM2STUDIUM set DDO = :LAST_DAY where SIDENT = :STUDY and (DDO is null or DDO > :LAST_DAY)",
             { { "LAST_DAY", date_.addDays(-1) }, { "STUDY", key_ } }, failure);
  QHash<QString, QString> listed;
  for (Dataset& link : links) {
    const QString role = link["TYP"].Text();
    const QDate since = std::max(link["DOD"].AsDay(), date_);
    Change(
        "insert into ZAM2STUDIUM (ID, SIDENT, ZAMKOD, TYP, UCTYP, DOD, DDO, KDO, KDY)"
        " values (0, :STUDY, :TEACHER, :TYP, :UCTYP, :SINCE, :UNTIL, :LOGIN, SYSDATE)",
        { { "STUDY", key_ },
          { "TEACHER", link["KOD"].Value() },
          { "TYP", role },
          { "UCTYP", link["UCTYP"].Value() },
          { "SINCE", since },
          { "UNTIL", link["DDO"].Value() },
          { "LOGIN", CurrentLogin } },
        "Nepodařilo se založit data o školiteli/konzultantovi na nové fakultě.");
    if (since == date_) listed[role] = link["KOD"].Text();
  }
  const bool listCounts = IsFeatureOn(Feature::DatedSupervisors) && listedBefore > 0;  // else nobody keeps it
  SetTeacher("SUCIT", "SUSTAV", "SUCTYP", listCounts ? listed["S"] : CodeAtNewFaculty(Was("SUCIT")));
  SetTeacher("SUCIT2", "SUSTAV2", "SUCTYP2", listCounts ? listed["K"] : CodeAtNewFaculty(Was("SUCIT2")));
}

// A term to come at which the new faculty does not take part.
void Transfer::LeaveCeremonies() {
  const auto isForeign = [this](const QString& term, const QDate& day) {
    return !term.isEmpty() && day >= date_ &&
           Value("select count(*) from PROMOCE_FAKULTA where FIDTERMIN = :TERM and FFAK = :FACULTY",
                 { { "TERM", term.toInt() }, { "FACULTY", asked_.To.Faculty } })
                   .toInt() == 0;
  };
  const Matriculated who{ key_ };
  const MatriculationData matriculation = LoadMatriculationData(who);
  if (const QDate day = matriculation.Date.date(); isForeign(matriculation.Term, day)) {
    SaveMatriculationTerm(who, {});
    notes_ << "Student byl odebrán z termínu: imatrikulace " + DateToText(day);
  }
  if (const QDate day = WasOn("SDDIPL"); isForeign(Was("SIDDIPL"), day)) {
    for (const char* column : kCeremonyColumns) study_[column].Clear();
    study_["SDDIPLPREDAN"].Clear();
    notes_ << "Student byl odebrán z termínu: promoce " + DateToText(day);
  }
}

void Transfer::Continue() {
  if (facultyChanges_) {
    const QString second = asked_.Params.SecondFaculty,
                  kept = "*" + asked_.To.Faculty + "*" + (second.isEmpty() ? QString() : second + "*");
    ArchiveStudyTheses({ .Study = key_, .Reason = 'P', .KeptFaculties = kept, .Date = date_, .Notes = &notes_ });
    if (ReleaseStudentFromTheses(key_, &notes_, kept) > 0)
      notes_ << "Přihlášení ke stud. práci původní fakulty bylo zrušeno.";
    notes_ << NameArchivedTheses(key_, 'P', asked_.To.Faculty);  // he comes back to it
    KeepDocumentIdentifiers('S', key_);
  }
  const QScopedValueRollback continuing(ContinuesExistingStudy, true);
  BatchEdit edit(BatchEdit::Changes);
  study_["SDNOVAAKR"].Set(date_);
  SetNewStudyFields(study_, date_);
  study_["SDOBOR"].Set(date_);
  ContinueState(study_, date_);
  if (facultyChanges_) {
    LeaveCeremonies();
    MoveTeachers();
  }
  edit.Post();
  if (!Was("SSPLNIL2").isEmpty() && study_["SSPLNIL2"].IsNull())
    notes_ << "Plnění studijních povinností bylo podle původního plánu, proto je vymazáno.";
}

// ---- the study ends, and a new one follows

void Transfer::EndOldStudy() {
  // A state that began on the day of the transfer or later is that of the new study, not the past of this one.
  BatchEdit edit(WasOn("SDSTAV") >= date_ ? BatchEdit::None : BatchEdit::Changes);
  study_["SDNOVAAKR"].Set(date_);
  SetPresentState(study_, { .State = "Z", .Since = date_, .Reason = asked_.Reason });
  EndWithStudy(study_);
  for (const char* column : kCeremonyColumns) study_[column].Clear();
  SetArchiveNames(study_);
  edit.Post();
}

// As when the plan of a study changes. Who is prepared for the next academic year keeps what that rests on.
void Transfer::ForgetVerdictsOfFormerPlan(Dataset& study) {
  if (Was("SPLAN").isEmpty() || study["SPLAN"].Text() == Was("SPLAN")) return;
  if (study["SSMIPOSLSZ"].AsFlag()) study["SSMIPOSLSZ"].Set("N");
  if (!Was("SNSTAV").isEmpty() || (Was("SSPLNIL1") + Was("SSPLNIL2")).isEmpty() || IsYearJudgedBefore(before_, date_))
    return;
  for (const char* column : { "SSPLNIL1", "SDSPLNIL1", "SSPLNIL2", "SDSPLNIL2" }) study[column].Clear();
  notes_ << "Plnění studijních povinností bylo podle původního plánu, nové studium ho nemá.";
}

void Transfer::InsertNewStudy() {
  QueryRows study = Rows("select * from STUDIUM where SIDENT = 0");
  study.Insert();
  const auto drop = qScopeGuard([&] { study.Cancel(); });
  for (const Field* field : before_.Fields()) study[field->Name].Set(field->Value());
  // Numbers and the file belong to one study only.
  for (const char* column : { "SCJ", "SSPIS", "SSPISJID", "SUZAVRENYSPIS", "SDIPL", "SDIPLM" }) study[column].Clear();
  study["SIDENT"].Set(0);
  const int year = std::max(GetFacultyParams().pmAktSkr, Was("SSKR").toInt());  // he may have advanced already
  for (const char* column : { "SSKR", "SROKP" }) study[column].Set(year);
  study["SDSTUPR"].Set(date_);
  study["SPOPRVE"].Set("N");
  SetNewStudyFields(study, {});
  for (const char* column : { "SDDRUHFST", "SDOBOR", "SDFINANCE", "SDVYOBEC" }) {
    if (study[column].AsDay() <= date_) study[column].Clear();
  }
  ForgetVerdictsOfFormerPlan(study);
  // Its former days are those of the old study.
  if (const QDate paidUntil = study["SDOSOCSTIP"].AsDay(); !paidUntil.isNull() && paidUntil <= date_) {
    for (const char* column : { "SDSOCSTIP", "SDOSOCSTIP", "SDZMSOCSTIP" }) study[column].Clear();
  } else if (study["SDSOCSTIP"].AsDay() < date_ && !study["SDSOCSTIP"].IsNull()) {
    study["SDSOCSTIP"].Set(date_);
    study["SDZMSOCSTIP"].Set(date_);
  }
  ContinueState(study, date_);
  QStringList errors;
  newKey_ = PostStudyRecord(study, true, &errors);
  if (newKey_ < 0) throw Error(errors.join("\r\n"));
}

void Transfer::WriteHistory(HistoryRow row, const QString& failure) {
  QStringList errors;
  row.Since = date_;
  row.Changed = asked_.Started;
  row.Errors = &errors;
  if (InsertHistoryRow(row) < 0) throw Error("nepodařil se zápis do historie" + failure + "\r\n" + errors.join("\r\n"));
}

// The new study begins in the state in which the old one was on the day of the transfer.
void Transfer::RepeatLastState() {
  const auto states = [this](int study, const QString& condition) {
    return Rows("select * from PLATNA_HISTORIE where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S' and " + condition +
                    " order by HDATUM desc, HID desc",
                { { "STUDY", study }, { "DAY", date_ } }, "nepodařil se select do HIST");
  };
  if (!states(newKey_, "HDATUM = :DAY").Empty()) return;
  QueryRows last = states(key_, "HDATUM < :DAY");
  if (last.Empty()) return;
  WriteHistory({ .Id = newKey_,
                 .Type = "S",
                 .Subtype = last["HPODTYP"].Text(),
                 .Year = last["HSKR"].Text(),
                 .YearOfStudy = last["HROC"].Text(),
                 .Info = last["HINFO"].Text(),
                 .Note = last["HPOZN"].Text() },
               ": stud. stav k datu převodu");
}

void Transfer::MoveHistory() {
  QVariantMap values = Keys();
  values["DAY"] = date_;
  Change(
      "update HIST set HIDENT = :NEW_STUDY where HIDENT = :OLD_STUDY and HTAB = 'S' and HDATUM >= :DAY and HTYP <> 'N'",
      values, "nepodařil se přesun průběhu studia");
  if (date_ < WasOn("SDSTAV")) RepeatLastState();
}

void Transfer::WriteCrossReferences() {
  const bool kindChanges = asked_.To.Kind != Was("SDRUH").left(1);
  const auto describe = [&](const QString& faculty, const QString& kind, const QString& programme) {
    return (facultyChanges_ ? "fak: " + faculty + " " : QString()) +
           (kindChanges ? GetCodeName("DRUH", kind) + " " : QString()) + "progr: " + programme;
  };
  WriteHistory({ .Id = key_,
                 .Type = "*",
                 .Info = QString::number(newKey_),
                 .Note = "Pokračuje " + describe(asked_.To.Faculty, asked_.To.Kind, asked_.Codes.Programme) +
                         " obor: " + asked_.To.Field },
               " k původnímu studiu: informace o pokračování studia");
  WriteHistory({ .Id = newKey_,
                 .Type = "*",
                 .Info = QString::number(key_),
                 .Note = "Převod z " + describe(Was("SFAK"), Was("SDRUH"), Was("SSTUPR")) + " oboru: " + Was("SOBOR") +
                         " zápis: " + Was("SDSTUPR") },
               ": informace o převodu");
}

void Transfer::Move(const QString& table, const QString& column, const QString& what) {
  Change(QString("update %1 set %2 = :NEW_STUDY where %2 = :OLD_STUDY").arg(table, column), Keys(),
         "nepodařil se přesun " + what);
}

void Transfer::TakeExams() {
  if (asked_.OfExams == StudyTransfer::LeaveExams) return;
  if (asked_.OfExams == StudyTransfer::MoveExams) {
    Move("ZKOUS", "ZIDENT", "zkoušek");
    Move("PZAPIS", "PZSIDENT", "předběžného zápisu");
    Move("ROZVST", "RSSTUDENT", "zápisu do rozvrhu");
    Move("ZKTRMST", "STUDENT", "termínů zkoušek");
    return;
  }
  const bool presentToo = asked_.OfExams == StudyTransfer::CopyPassedAndPresentExams;
  const auto recognise = [this](QVariantMap& exam) {
    exam["ZIDENT"] = newKey_;
    if (IsOneOf(exam["ZSPLSEM"].toString(), "SU")) exam["ZSPLSEM"] = "U";
    exam["ZZACOU"] = QVariant();
  };
  // A subject of two semesters goes whole, also when only one of them lies in the present year.
  const QString taken = R"(
    select * from ZKOUS
     where ZIDENT = :STUDY
       and (ZSPLCELK = 'S' or ZMARX in (select p.ZMARX from ZKOUS p where p.ZIDENT = :STUDY and p.ZSKR = :SKR))
     order by ZSKR, ZSEM, ZMARX)";
  const QString present = presentToo ? QString::number(GetFacultyParams().pmAktSkr) : QString();
  CopyRows("ZKOUS", Rows(taken, { { "STUDY", key_ }, { "SKR", present } }), recognise, "Nelze zkopírovat zkoušky");
}

void Transfer::TakeFees() {
  if (asked_.OfFees == StudyTransfer::LeaveFees) return;
  QVariantMap values = Keys();
  values["LOGIN"] = CurrentLogin;
  Change(QString("update POPLATKY set PIDENT = :NEW_STUDY, DKDO = :LOGIN, DDT = SYSDATE"
                 " where PIDENT = :OLD_STUDY and ") +
             kStudyFeeTypes + (asked_.OfFees == StudyTransfer::MoveOpenFees ? " and STAV in ('S', 'Z')" : ""),
         values, "nepodařil se přesun poplatků");
}

// Calls name the account of the fee's faculty, and the new one pairs what comes.
void Transfer::HandOverOpenFees() {
  if (!facultyChanges_) return;
  Change("update POPLATKY set FAKULTA = :FACULTY where PIDENT = :STUDY and STAV = 'S' and " + kStudyFeeTypes,
         { { "FACULTY", asked_.To.Faculty }, { "STUDY", asked_.Continues ? key_ : newKey_ } },
         "nepodařilo se předat poplatky nové fakultě");
}

void Transfer::TakeWorks() {
  const auto own = [this](const QString& prefix, const QString& study) {
    return [=, this](QVariantMap& row) {
      row[prefix + "ID"] = 0;
      row[study] = newKey_;
      row[prefix + "KDO"] = CurrentLogin;
      row[prefix + "DT"] = asked_.Started;
    };
  };
  if (asked_.CopyTheses) {
    const QString taken =
        "select * from DIPL where DIDENT = :STUDY and Nvl(DTYP, '-') not in ('P', 'R', 'Z') order by DID";
    CopyRows("DIPL", OfOldStudy(taken), own("D", "DIDENT"), "Nelze zkopírovat Studentské práce");
    QueryRows copies = Rows(taken, { { "STUDY", newKey_ } });
    for (Dataset& thesis : OfOldStudy(taken)) {
      StoreAnnotationParts(copies["DID"].AsInt(), LoadAnnotation(thesis["DID"].AsInt(), thesis["DANOTACE"].Text()));
      copies.Next();
    }
    QStringList errors;
    SyncThesisField(newKey_, { Was("SOBOR"), Was("SNOBOR1"), Was("SNOBOR2") },
                    { asked_.To.Field, asked_.Codes.Field1, asked_.Codes.Field2 }, errors);
    if (!errors.isEmpty()) throw Error(errors.join("\r\n"));
  }
  // An ended study has no open thesis.
  ArchiveStudyTheses({ .Study = key_, .Reason = 'P', .Date = date_, .Notes = &notes_ });
  ReleaseStudentFromTheses(key_, &notes_);
  if (asked_.CopyPublications) {
    CopyRows("PUBLIKACE", OfOldStudy("select * from PUBLIKACE where PUSIDENT = :STUDY order by PUID"),
             own("PU", "PUSIDENT"), "Nelze zkopírovat Publikace");
  }
  if (asked_.MoveAttachments &&
      !TransferAttachments({ .From = CarriedOver::FromStudy, .Owner = newKey_, .FormerOwner = key_ }))
    throw Error("nepodařil se přesun příloh");
}

// A request stays with the study for which it came, where nobody looks for it any more.
void Transfer::NameOpenRequest() {
  if (const QString open = WhyRequestComesFirst(key_, Treated::Failed); !open.isEmpty())
    notes_ << "U původního studia zůstává: " + open + '.';
}

void Transfer::GoOnAsNewStudy() {
  NameOpenRequest();
  EndOldStudy();
  InsertNewStudy();
  MoveHistory();
  WriteCrossReferences();
  TakeExams();
  Move("STIP", "SIDENT", "stipendií");
  Move("STIPARCH", "SIDENT", "archivu stipendií");
  Move("WSTIP", "WIDENT", "návrhů stipendií");
  TakeFees();
  TakeWorks();
  Change("update IMAT2USA set SIDENT = :NEW_STUDY where SIDENT = :OLD_STUDY and DATIMAT > sysdate", Keys(),
         "nepodařil se přesun termínu imatrikulace");
  notes_ << WithdrawEndingStudy({ .Study = key_, .End = date_ });
}

TransferOutcome Transfer::Run() {
  const int failures = MainSession().Failures();
  const QString why = WhyNotTransferred(asked_, before_, name_);
  if (MainSession().Failures() != failures) throw Error("nepodařilo se ověřit, zda lze studium převést");
  if (!why.isEmpty()) throw LeftOut{ why };
  AskForTown();
  AskScholarships();

  const auto ended = [this] {
    return EndedStudyDates{
      .Study = key_, .NewStudy = newKey_, .End = date_.startOfDay(), .Enrolled = before_["SDSTUPR"].AsDate()
    };
  };
  try {
    const QScopedValueRollback transferring(TransferInProgress, true);
    DbTransaction together;
    if (asked_.Continues) {
      Continue();
    } else {
      GoOnAsNewStudy();
      RestoreStudyValuesFromHistory(ended());
    }
    HandOverOpenFees();
    StopScholarships();
    together.Commit();
  } catch (const Error&) {
    Attempt([] { ReloadListedStudy(); });  // the row shows what was taken back
    throw;
  }
  CurrentFilters[tbHIST].Zmeneno = CurrentFilters[tbZKOUS].Zmeneno = true;

  notes_.removeAll(QString());
  TransferOutcome outcome{ .Notes = notes_ };
  Attempt([&] {
    if (!asked_.Continues) return CheckDatesAfterStudyEnd(ended());
    if (facultyChanges_) outcome.CopyAddress = GetCodeListColumn("REFERENT", study_["SREF"].Text(), "EMAIL");
    outcome.Mail = SendNewAccreditationMail({ .Study = study_, .Date = date_, .CopyAddress = outcome.CopyAddress });
  });
  return outcome;
}

}  // namespace

TransferOutcome TransferOneStudy(const StudyTransfer& transfer, const QString& name) {
  return Transfer(transfer, name).Run();
}
