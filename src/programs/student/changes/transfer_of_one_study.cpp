/*
 * Carries one transfer from the check to the commit, either within the same study or into a new
 * one. Run first checks and asks the clerk, then changes the data in one transaction; mail and the
 * check of dates follow the commit and can no longer undo it. The steps share the request in
 * asked_, the former values in before_, the day in date_ and the notes_ that the caller gets with
 * the outcome. SetNewStudyFields writes the target into the row it is given, and FollowNewField
 * then replaces or names what does not fit. A refused study leaves as LeftOut, a failure as Error.
 */
#include "programs/student/changes/transfer_of_one_study.h"

#include "common/text/dates_and_holidays.h"
#include "domain/ceremonies/matriculation_dialog.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/fee_context.h"
#include "domain/filters/filter_slots.h"
#include "domain/rules/dated_values.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_field_rules.h"
#include "programs/student/changes/one_transfer.h"
#include "programs/student/changes/transfer_checks.h"
#include "programs/student/record/regular_scholarships.h"
#include "programs/student/record/study_row_events.h"
#include "programs/student/scholarships/current_scholarship_month.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// The letters 5 and 9 count only at the installation named in the settings; elsewhere the answer
// is false for them too.
bool HasNumericKind(Dataset& study) {
  return AtInstallation(Settings().NumericKindInstallationCode) && IsOneOf(study["SDRUH"].AsLetter(), "59");
}

// Keeps the present town unless the clerk agrees to another. There is no question when the town
// has already been changed on the day of the transfer or later, since that newer value should
// stand. SetNewStudyFields writes town_ in any case, so this must come first.
void OneTransfer::AskForTown() {
  const QString offered = asked_.Params.Town;
  town_ = Was("SVYOBEC");
  const bool changedLater = WasOn("SDVYOBEC") >= date_;
  if (!offered.isEmpty() && offered != town_ && !changedLater &&
      AskYesNo("Chcete změnit i obec výuky na " + GetCodeName("OBEC", offered), true))
    town_ = offered;
}

// Of a study of two fields. The open theses take the field that stands in the place of theirs, and so does the diploma.
static QString FieldOnDiploma(Dataset& before, const SimsCodes& now) {
  // With former fields A and B and B on the diploma, the result is the new second field. It is
  // empty if the new study has only one field or if the diploma names neither A nor B.
  const QString chosen = before["SDIPLOBOR"].Text();
  if (chosen.isEmpty() || now.Field2.isEmpty()) return {};
  return chosen == before["SNOBOR1"].Text() ? now.Field1 : chosen == before["SNOBOR2"].Text() ? now.Field2 : QString();
}

// Since: when the values that change begin to hold; null = with the study. The plan and the year of study follow them.
void OneTransfer::SetNewStudyFields(Dataset& study, const QDate& since) {
  // These columns carry a date of change, so they go through SetDatedValue. The result of
  // FindDatedValue is used unchecked: a column added here must be known there.
  const std::pair<const char*, QString> dated[] = {
    { "SOBOR", asked_.To.Field }, { "SFST", asked_.To.Form }, { "SVYJAZYK", LanguageOf(asked_) }, { "SVYOBEC", town_ }
  };
  for (const auto& [column, value] : dated) SetDatedValue(study, *FindDatedValue(column), value, since);
  // Empty values are written as well, so that a former second programme, field or faculty does not
  // outlive the transfer.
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
    { "SDIPLOBOR", facultyChanges_ ? QString() : FieldOnDiploma(before_, asked_.Codes) },
  };
  for (const auto& [column, value] : values) study[column].Set(value);
  if (facultyChanges_) {
    study["SREF"].Set(asked_.Params.Referent);
    for (const char* column : { "SSREZ1", "SSREZ2", "SSREZ3", "SPOPSML" }) study[column].Clear();
    CompareScholarshipMonths();
    NameFormerSources();
  }
  // Comes last, because the plan is looked up from the codes that the row now holds.
  FollowNewField(study);
}

// Each faculty pays its months out for itself. Those that only one of them has closed would be paid by nobody, or
// twice.
void OneTransfer::CompareScholarshipMonths() {
  // Months are texts of the form YYYYMM, so their order as text is their order in time. With
  // 202403 and 202405 the months 202403 and 202404 are counted and 202405 is not, whichever
  // faculty is ahead. The query asks for the old key, so it must run before the scholarships move
  // to the new study.
  const QString former = GetCurrentScholarshipMonth(Was("SFAK")),
                present = GetCurrentScholarshipMonth(asked_.To.Faculty);
  if (former.isEmpty() || present.isEmpty() || former == present) return;
  const int between =
      Value(R"(
    select count(*)
      from (select ROKMES from STIP where SIDENT = :STUDY union all
            select nvl(ROKMESOD, ROKMES) from WSTIP where WIDENT = :STUDY and WDP is null)
     where ROKMES >= :FIRST and ROKMES < :NEXT)",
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
void OneTransfer::NameFormerSources() {
  // If the new faculty has no current month, nvl compares ROKMES with itself and every scholarship
  // from a source of the former faculty counts. This too reads under the old key, before the move.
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
void OneTransfer::FollowNewField(Dataset& study) {
  notes_ << FollowSpecialisation(study) << FollowPartnerUniversities(study, Was("SFID"));
  study["SPLAN"].Set(PlanOfField(study));
  notes_ << DescribePlanChange(Was("SPLAN"), study["SPLAN"].Text());
  // A field without MAXROC gives 0, which means no limit. With a highest year of 3, a year of
  // study 5 becomes 3 and a note says so.
  const int highest = GetFdoparamColumnById("MAXROC", asked_.To.Fid).toInt();
  for (const char* column : { "SROC", "SNROC" }) {
    const int present = study[column].Text().toInt();
    if (highest == 0 || present <= highest) continue;
    study[column].Set(highest);
    notes_ << QString("Ročník %1 nový obor nemá, byl změněn na %2.").arg(present).arg(highest);
  }
  // When a new study is made, InsertNewStudy has already set SSKR in the row, so it is that year
  // which is compared here, not the former one.
  const int year = study["SSKR"].AsInt(), present = GetFacultyParams(asked_.To.Faculty).pmAktSkr;
  if (IsStudying(study["SSTAV"].Text()) && year > 0 && year < present)  // no advance takes him along any more
    notes_ << QString("Nová fakulta má akad. rok %1, studium %2. Zadejte ho opravou studia.").arg(present).arg(year);
  // A contract for which the code list names no faculty is left alone.
  const QString contract = study["SSTAZSML"].Text(),
                ofFaculty = contract.isEmpty() ? contract : GetCodeListColumn("SMLOUVY", contract, "FAKULTA");
  if (!ofFaculty.isEmpty() && ofFaculty != asked_.To.Faculty) {
    study["SSTAZSML"].Clear();
    notes_ << "Smlouva ke stáži " + contract + " je původní fakulty a byla u studia zrušena. Vyberte jinou.";
  }
  if (const QString fault = FaultOfFinancing(Was("SFINANCE"), LanguageOf(asked_), asked_.To.Kind); !fault.isEmpty())
    notes_ << fault + " Opravte financování studia.";
  if (asked_.To.Form != Was("SFST")) FollowNewForm(study);
  // SROC and SNROC can yield the same sentence, for instance when both are 4 and the field has
  // only 3 years.
  notes_.removeDuplicates();
}

// A term to come at which the new faculty does not take part.
void OneTransfer::LeaveCeremonies(Dataset& study) {
  // A term counts only from the day of the transfer on; an earlier ceremony has been held and
  // stays recorded. Without a term there is nothing to leave.
  const auto isForeign = [this](const QString& term, const QDate& day) {
    return !term.isEmpty() && day >= date_ &&
           Value("select count(*) from PROMOCE_FAKULTA where FIDTERMIN = :TERM and FFAK = :FACULTY",
                 { { "TERM", term.toInt() }, { "FACULTY", asked_.To.Faculty } })
                   .toInt() == 0;
  };
  // The matriculation is kept under the key of the study, not in its row, and at this point still
  // under the old key. It is therefore removed there, while the graduation below is cleared in the
  // row that was passed in.
  const Matriculated who{ key_ };
  const MatriculationData matriculation = LoadMatriculationData(who);
  if (const QDate day = matriculation.Date.date(); isForeign(matriculation.Term, day)) {
    SaveMatriculationTerm(who, {});
    notes_ << "Student byl odebrán z termínu: imatrikulace " + DateToText(day);
  }
  if (const QDate day = WasOn("SDDIPL"); isForeign(Was("SIDDIPL"), day)) {
    for (const char* column : kCeremonyColumns) study[column].Clear();
    notes_ << "Student byl odebrán z termínu: promoce " + DateToText(day);
  }
}

// Calls name the account of the fee's faculty, and the new one pairs what comes. A consolidated one may be owed by
// itself again.
void OneTransfer::HandOverOpenFees() {
  if (!facultyChanges_) return;
  // Runs after the fees have found their owner: under the old key if the study continues,
  // otherwise only those that TakeFees has moved.
  Change("update POPLATKY set FAKULTA = :FACULTY where PIDENT = :STUDY and STAV in ('S', 'K') and " + kStudyFeeTypes,
         { { "FACULTY", asked_.To.Faculty }, { "STUDY", asked_.Continues ? key_ : newKey_ } },
         "nepodařilo se předat poplatky nové fakultě");
}

// A faculty has its own type of doctoral scholarship for each academic year, and with it the source that pays.
void OneTransfer::HandOverDoctoralProposals() {
  if (!facultyChanges_) return;
  // The subtraction of nine months turns a month into its academic year: 202409 gives December
  // 2023 and thus 2023, 202410 gives January 2024 and thus 2024. The type of the former faculty is
  // paired with that of the new one for the same year; where no pair exists, nvl keeps the present
  // type.
  Change(
      R"(
    update WSTIP
       set TYPSTIP = nvl((select present.TYPSTIP
                            from DP_MFVS former join DP_MFVS present on present.ROK = former.ROK
                           where former.FAKULTA = :FORMER and present.FAKULTA = :PRESENT
                             and former.TYPSTIP = WSTIP.TYPSTIP
                             and former.ROK = to_char(add_months(to_date(nvl(ROKMESOD, ROKMES), 'YYYYMM'), -9), 'YYYY')),
                         TYPSTIP)
     where WIDENT = :STUDY and WDP is null)",
      { { "FORMER", Was("SFAK") }, { "PRESENT", asked_.To.Faculty }, { "STUDY", asked_.Continues ? key_ : newKey_ } },
      "nepodařilo se předat návrhy doktorského stipendia nové fakultě");
}

// The clerk is asked as when the form itself is edited.
void OneTransfer::AskScholarships() {
  // If the clerk declines, scholarshipsEnd_ stays empty, and StopScholarships then deletes nothing
  // but still reports what is paid in vain.
  if (leavesFullTime_ && HasScholarshipsSince(key_, date_))
    scholarshipsEnd_ = AskScholarshipEnd(ScholarshipsEndingOn(key_, date_)).value_or(QString());
}

void OneTransfer::StopScholarships() {
  if (!leavesFullTime_) return;
  // The question was asked for the old key, but by now the scholarships have moved to the new
  // study if there is one.
  const int study = asked_.Continues ? key_ : newKey_;
  if (!scholarshipsEnd_.isEmpty()) DeleteRegularScholarships(study, scholarshipsEnd_);
  notes_ << ScholarshipsPaidInVain(study, scholarshipsEnd_, date_);
}

void OneTransfer::FollowNewForm(Dataset& study) {
  if (Was("SSTAVPHDSTIP") == "1" && leavesFullTime_) {
    // Dated with the day of the transfer even in a new study, whose other values hold from its
    // beginning.
    SetDatedValue(study, *FindDatedValue("SSTAVPHDSTIP"), "2", date_);
    notes_ << "Doktorské stipendium skončilo změnou formy studia.";
  }
  const QString financing = study["SFINANCEDOK"].Text();
  if (!financing.isEmpty() && GetCodeListColumn("FINANCEDOK", financing, "FST") != asked_.To.Form)
    notes_ << "Financování doktoranda neodpovídá nové formě studia. Opravte je.";
}

TransferOutcome OneTransfer::Run() {
  // An empty reason could also come from a query that failed. Only if the count of failures has
  // not changed does it mean that nothing prevents the transfer.
  const int failures = MainSession().Failures();
  const QString why = WhyNotTransferred(asked_, before_, name_);
  if (MainSession().Failures() != failures) throw Error("nepodařilo se ověřit, zda lze studium převést");
  if (!why.isEmpty()) throw LeftOut{ why };
  // Both questions come before the transaction, so that it does not stay open while the clerk
  // thinks.
  AskForTown();
  AskScholarships();

  // A function, not a value, because newKey_ is known only after GoOnAsNewStudy has inserted the
  // study.
  const auto ended = [this] {
    return EndedStudyDates{
      .Study = key_, .NewStudy = newKey_, .End = date_.startOfDay(), .Enrolled = before_["SDSTUPR"].AsDate()
    };
  };
  try {
    // Declared before the transaction and so destroyed after it: the flag still holds while an
    // uncommitted transaction is being undone.
    const QScopedValueRollback transferring(TransferInProgress, true);
    DbTransaction together;
    if (asked_.Continues) {
      Continue();
    } else {
      GoOnAsNewStudy();
      RestoreStudyValuesFromHistory(ended());
    }
    // These three look for rows under the key that owns them after the transfer, so they follow
    // both branches, yet precede the commit to succeed or fail with the rest.
    HandOverOpenFees();
    HandOverDoctoralProposals();
    StopScholarships();
    together.Commit();
  } catch (const Error&) {
    Attempt([] { ReloadListedStudy(); });  // the row shows what was taken back
    throw;
  }
  CurrentFilters[tbHIST].Zmeneno = CurrentFilters[tbZKOUS].Zmeneno = true;

  // Helpers with nothing to report return an empty text, which is added to the notes unchecked and
  // dropped here.
  notes_.removeAll(QString());
  TransferOutcome outcome{ .Notes = notes_ };
  Attempt([&] {
    // A new study gets only the check of dates; the mail is for a study that continues. Its copy
    // goes to the referent now in the row, and only if the faculty has changed.
    if (!asked_.Continues) return CheckDatesAfterStudyEnd(ended());
    if (facultyChanges_) outcome.CopyAddress = GetCodeListColumn("REFERENT", study_["SREF"].Text(), "EMAIL");
    outcome.Mail = SendNewAccreditationMail({ .Study = study_, .Date = date_, .CopyAddress = outcome.CopyAddress });
  });
  return outcome;
}

TransferOutcome TransferOneStudy(const StudyTransfer& transfer, const QString& name) {
  return OneTransfer(transfer, name).Run();
}
