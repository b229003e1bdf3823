/*
 * Decides whether the application open in the window may be saved. KontrolaPrihlasky builds one
 * ApplicationChecks over the edited row, and its Run goes through a chain that ends at the first
 * check that returns false. The checks share the row, the window and the register codes that
 * CheckField obtains, so duplicates, the course and the writing of those codes come after it. The
 * chain also writes: it clears values that lost their basis, sets year and round, takes missing
 * supervisors from the thesis and, near the end, stores the register codes. Some findings refuse
 * the save, others are put to the user as a question.
 */
#include "programs/applicant/record/application_checks.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_procedures.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/stored_result.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/requests/request_rules.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "domain/rules/duplicate_studies.h"
#include "domain/rules/state_register_codes.h"
#include "domain/validation/applicant_input_checks.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/study_record_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "programs/applicant/admission/common_exam_parts.h"
#include "programs/applicant/admission/decision_checks.h"
#include "programs/applicant/record/address_and_payer_checks.h"
#include "programs/applicant/record/application_field_editors.h"
#include "programs/applicant/record/course_and_attachment_checks.h"
#include "programs/applicant/record/edited_application.h"
#include "programs/applicant/record/education_checks.h"
#include "programs/applicant/window/application_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Lifts the limit on future days and leaves the other settings of DateRule at their defaults.
static constexpr DateRule kAnyDay{ .After = Future::Allowed };

// The list depends on the values in the row at the moment of the call, so it has to be built anew
// after a change. Without the need of a leaving exam it holds the date of receipt alone.
std::vector<CheckedItem> RequiredInApplication() {
  const EditedApplication application;
  TFUchazec& f = application.Window;
  std::vector<CheckedItem> items{ { f.EditUDPrihl, "datum přijetí přihlášky" } };
  if (!NeedsLeavingExam(application)) return items;
  items.push_back({ f.cbUOdkud, "odkud" });
  items.push_back({ f.EditURMat, "rok maturity" });
  // The school code is demanded from whoever leaves school in the year applied for: with USKR 2024
  // a URMAT of 2024 needs it, 2019 does not. With URMAT empty it is listed too, under a label that
  // names the condition. Faculties in NoSchoolCodeFaculties are exempt.
  const QString leaves = application.Now("URMAT");
  if (!Settings().NoSchoolCodeFaculties.Contains(application.Now("UFAK")) &&
      (leaves.isEmpty() || leaves == application.Now("USKR")))
    items.push_back({ f.EditUICO, leaves.isEmpty() ? "IZO střední školy (maturuje-li letos)" : "IZO střední školy" });
  return items;
}

namespace {
// A check returns true to let the chain go on. One that returns false ends Run, and what was
// written to the row before it stays there: nothing here puts it back.
class ApplicationChecks : EditedApplication {
 public:
  bool Run();

 private:
  void ClearWhatNoLongerHolds();
  bool CheckYearAndRound();
  bool CheckField();
  bool MayHaveBecomeDuplicate() const;
  bool CheckDuplicates();
  bool CheckDuplicateStudy();
  bool ConfirmStopAsUnpaid();
  bool CheckDayToCome(const char* column, const CheckedItem& item) const;
  bool CheckReceipt();
  bool CheckReserves();
  bool CheckEnrolment();
  bool CheckSupervisors();
  bool CheckAgainstThesis();
  bool CheckFormerExams() const;
  bool CheckPoints() const;
  bool CheckExams();
  bool CheckServices();
  void WriteRegisterCodes();
  void WarnOfEnrolmentCode() const;

  TFUchazec& f_ = Window;
  // Filled by CheckField, even when the field is unchanged. Whatever reads it must run later.
  SimsCodes codes_;
};
}  // namespace

// Runs before the checks, so that they judge the row without these leftovers. The value X counts
// as no answer to UZMENAFST, here as in CheckReceipt, which demands the date only for another
// value.
void ApplicationChecks::ClearWhatNoLongerHolds() {
  if (Now("UZMENAFST").isEmpty() || Now("UZMENAFST") == "X") Row["UDZMENAFST"].Clear();
  if (!IsNew && Changed("UAGENTURA")) Row["UAGPORADI"].Clear();
  if (Now("UKROKF").isEmpty()) TakePostcode(ApplicationAddress::Payer);
}

// ---- what is applied for

bool ApplicationChecks::CheckYearAndRound() {
  // The faculty has moved on to the next admission. This one still has its appeals, enrolments and corrections.
  if (!IsNew && !Changed("UFID") && !Changed("UOBOR") && !Changed("USKR") && !Changed("UBEH")) return true;
  // The field of study dictates the round through BEH of its code list; a field without one
  // belongs to round 1.
  const QString round = DefaultIfEmpty(GetCodeListColumn("OBOR", Now("UOBOR"), "BEH").toUpper(), "1");
  LoadParamsOfApplication(Row);  // the faculty may have moved on since the login; 0 = there is no field yet
  const int now = round == "2" ? AdmissionParams.SecondRoundYear : AdmissionParams.Year;
  // A year of 0 in the loaded parameters falls back to the year in Rules() for the same round. The
  // parameters must be loaded before this, or the year would be that of another application.
  QString year = QString::number(now ? now : round == "2" ? Rules().uchSkR2 : Rules().uchSkR);
  // Only a new application without UWEBID gets its round and year filled in. Any other must
  // already agree with what is computed here.
  const bool byHand = IsNew && Now("UWEBID").isEmpty();
  if (round != "2" && IsCourse() && !Now("UCZV").isEmpty()) {
    // Of the application's own year, else of the newest run. One of the running year may still take participants when
    // the faculty has moved on; a former one tells nothing.
    const QString run = CourseColumn("SKR");
    // With pmAktSkr 2024, a run of 2024 typed by hand gives the year 2024 even if admission has
    // moved on to 2025; a run of 2023 is passed over. An application not typed by hand takes the
    // year of the run only if its own USKR is the same. The installations in
    // CourseYearInstallations take it regardless.
    const bool takes = run.toInt() >= Rules().pmAktSkr && (byHand || run == Now("USKR"));
    if (takes || Settings().CourseYearInstallations.Contains(InstallationCode)) year = run;
  }
  // Set before the comparison below, which is therefore there for stored applications and for
  // those with UWEBID. An empty UBEH is read there as round 1.
  if (byHand) {
    Row["UBEH"].Set(round);
    Row["USKR"].Set(year);
  }
  return (DefaultIfEmpty(Now("UBEH"), "1") == round && Now("USKR") == year) ||
         Refuse({ f_.btFID }, "Ke zvolenému oboru studia nelze zpracovávat přihlášku za rok " + Now("USKR") +
                                  (round == "2" ? " a beh 2." : "."));
}

// A programme that takes no more applicants still has the appeals and enrolments of those who have applied for it.
bool ApplicationChecks::CheckField() {
  const bool applies = IsNew || Changed("UFID") || Changed("UOBOR");
  const ProgrammeKey study{ .Faculty = Now("UFAK"), .Kind = Now("UDRUH"), .Form = Now("UFST"), .Field = Now("UOBOR") };
  // CheckSimsCodes stands last because it needs a valid field, and it runs for an untouched one
  // too: later steps read codes_. For such a field it is enough that the accreditation exists,
  // while a new or changed one is also held to its expiry.
  if (!CheckFieldOfStudy({ f_.EditUObor, "obor studia", true }, study,
                         applies ? UsedFor::Applicants : UsedFor::Anything) ||
      !CheckSpecialization({ f_.EditUSpec }, study) ||
      !CheckSimsCodes(Now("UFID"), Row["USKR"].AsInt(), applies ? AccreditedFor::Expiry : AccreditedFor::Existence,
                      codes_))
    return false;
  NastavJazykVyukyPrihlasky();
  return true;
}

// Else the stored row would be taken for its own duplicate.
bool ApplicationChecks::MayHaveBecomeDuplicate() const {
  if (IsNew || IsResumed()) return true;
  // The level says which changes count. At 1 it is the faculty alone; at 2 also the kind and the
  // programme; at 3 the faculty, kind and field; above 3 the form as well. With byCourse, the
  // course counts from level 3 on and the form does not.
  const auto [level, byCourse] = GetDuplicityLevel(Now("UFAK"), Kind());
  if (level == 0) return false;
  if (Changed("UFAK") || (level > 1 && Changed("UDRUH"))) return true;
  // The programme is compared with codes_ and not asked through Changed, because the row gets its
  // new USTUPR only in WriteRegisterCodes, after this check.
  if (level <= 2) return level == 2 && Before("USTUPR") != codes_.Programme;
  return Changed("UOBOR") || (byCourse ? Changed("UCZV") : level > 3 && Changed("UFST"));
}

// Two searches with different triggers: the first follows the duplicity level, the second looks
// for another application of the same person, year, faculty and programme. The second gets the key
// of this application, and is left out for a stored one in which none of year, faculty and
// programme has changed.
bool ApplicationChecks::CheckDuplicates() {
  const int person = Row["UOIDENT"].AsInt();
  if (MayHaveBecomeDuplicate() && IsDuplicateStudy({ .OfApplicant = true,
                                                     .Person = person,
                                                     .Year = Row["USKR"].AsInt(),
                                                     .Faculty = Now("UFAK"),
                                                     .Programme = codes_.Programme,
                                                     .Kind = Now("UDRUH"),
                                                     .Form = Now("UFST"),
                                                     .Field = Now("UOBOR"),
                                                     .Course = Now("UCZV"),
                                                     .Focus = IsResumed() ? nullptr : &f_.btFID }))
    return false;
  if (!IsNew && !Changed("USKR") && !Changed("UFAK") && Before("USTUPR") == codes_.Programme) return true;
  const QString refusal = FindDuplicateApplication({ .Person = person,
                                                     .Application = Row["UIDENT"].AsInt(),
                                                     .Programme = codes_.Programme,
                                                     .Faculty = Now("UFAK"),
                                                     .Year = Now("USKR") });
  return refusal.isEmpty() ? CheckDuplicateStudy() : Refuse({ f_.btFID }, refusal);
}

// Concerns only new applications typed by hand, and only where uchElimPrihl is on.
bool ApplicationChecks::CheckDuplicateStudy() {
  if (!IsNew || !Now("UWEBID").isEmpty() || !Rules().uchElimPrihl) return true;
  // Counts studies of the same field that had begun by the day of receipt and had not ended before
  // it. With receipt on 1 September, a study in state A or Z since 15 September counts, one since
  // 31 August does not. The nvl is needed because a null state would make "not in" unknown and
  // drop a study that has no state yet.
  const int studies = Value(R"(
    select count(*) from STUDIUM
     where SOIDENT = :PERSON and SFID = :FID and SDSTUPR <= :RECEIVED
       and (nvl(SSTAV, '*') not in ('A', 'Z') or SDSTAV >= :RECEIVED))",
                            { { "PERSON", Row["UOIDENT"].Value() },
                              { "FID", Row["UFID"].Value() },
                              { "RECEIVED", Row["UDPRIHL"].AsDate() } },
                            "Chyba při zjišťování duplicitního studia")
                          .toInt();
  return studies == 0 ||
         Refuse({ f_.btFID },
                "Přihlášku nelze založit. Ke dni přijetí přihlášky " + Now("UDPRIHL") +
                    "\r\nje u této osoby evidované shodné studium\r\nna stejnou fakultu, druh studia, FST a obor.");
}

// Nobody has failed to pay before the last day on which he may, nor while his payment waits to be paired.
bool ApplicationChecks::ConfirmStopAsUnpaid() {
  // Asks only when the reason P has just been chosen, so a stop stored earlier does not bring the
  // question back at each save.
  if (!Flag("UZASTAVENEPRIJRIZ") || Now("UDUVODZASTAVENI") != "P" || !Changed("UDUVODZASTAVENI")) return true;
  const int application = Row["UIDENT"].AsInt();
  const QDate due = LastDayToPayAdmission(application);
  // The last day itself still belongs to the applicant: with 10 May as the last day, the running
  // term is the objection up to and including 10 May. From 11 May WhyFeeIsNotOwed decides, and its
  // empty answer means that there is nothing to ask.
  QString why =
      due < Clock().date() ? WhyFeeIsNotOwed(application) : "lhůta k zaplacení ještě běží, do " + DateToText(due);
  if (why.isEmpty()) return true;
  why[0] = why[0].toUpper();
  return AskYesNo(why + ". Opravdu chcete přijímací řízení zastavit pro nezaplacení", true);
}

// Typed in autumn without its year, a day of the coming spring would be long over.
bool ApplicationChecks::CheckDayToCome(const char* column, const CheckedItem& item) const {
  // The date is checked first, so that AsDay reads a valid one. Only a changed column is put to
  // AcceptsDeadline; a stored day that has passed meanwhile does not hold up the save.
  return CheckDateEdit(item, kAnyDay) && (!Changed(column) || AcceptsDeadline(item, Row[column].AsDay()));
}

bool ApplicationChecks::CheckReceipt() {
  // Makes the date of the change compulsory. A disabled list demands nothing, since the user could
  // not alter the answer.
  const bool answered = f_.cbUZmenaFST.Enabled() && !Now("UZMENAFST").isEmpty() && Now("UZMENAFST") != "X";
  // The day for UDDO_PODKLADY is compulsory only when all three hold: the installation, the field
  // of study and the mark of admission in the row.
  const bool needsContract = AtInstallation(Settings().ContractDeadlineInstallation) &&
                             SameCode(Settings().ContractDeadlineField, Now("UOBOR")) && Flag("UPRIJAT");
  // The date of receipt of a stored application is held to the looser kAnyDay. An undecided
  // application enters the check of the stop with the result 90, whatever UVPR holds.
  // ConfirmStopAsUnpaid comes after that check, so the user is asked only about a stop whose entry
  // has passed.
  return CheckDateEdit({ f_.EditUDPrihl, "datum přijetí přihlášky", true }, IsNew ? DateRule() : kAnyDay) &&
         CheckOdkudCode(f_.cbUOdkud, { f_.EditUOdkud, "odkud", NeedsLeavingExam(*this) }) &&
         CheckIntRange({ f_.EditUPraxe, "délka praxe" }, 0, 99) &&
         (IsNew || CheckStopEntry({ .Box = f_.chbUZastavenePrijRiz,
                                    .Date = f_.EditUDZastavenePrijRiz,
                                    .ReasonControl = f_.cbUDuvodZastaveni,
                                    .Stop = Flag("UZASTAVENEPRIJRIZ"),
                                    .Reason = Now("UDUVODZASTAVENI"),
                                    .DateLabel = "Datum zastavení",
                                    .ReasonLabel = "Důvod zastavení",
                                    .Result = IsUndecided(Row) ? "90" : Now("UVPR"),
                                    .Payment = Now("UPLATBA"),
                                    .AdmittedLater = Flag("UVPRDOPLNOVACI") &&
                                                     (Changed("UVPRDOPLNOVACI") || Changed("UZASTAVENEPRIJRIZ")) })) &&
         ConfirmStopAsUnpaid() && CheckDateEdit({ f_.EditUDZmenaFST, f_.LUDZmenaFST.Caption(), answered }, kAnyDay) &&
         CheckCompulsoryAttachments() &&
         CheckDayToCome("UDDO_PODKLADY", { f_.EditUDDo_Podklady, f_.LUDDo_Podklady.Caption(), needsContract });
}

bool ApplicationChecks::CheckReserves() {
  if (!CheckCodeListBinding(f_.btURef, "referent")) return false;
  for (int k = 1; k <= 5; ++k) {  // the checks of schools and written tests leave marks that no list has
    if ((IsNew || Changed("UUREZ" + QString::number(k))) &&
        !CheckCodeListBinding(f_.btUURez[k], QString("rezervní údaj %1").arg(k)))
      return false;
  }
  // The number begins with the year in which the test was written, so a stored one is right whatever year it is now.
  const bool typed = IsNew || Changed("UREZTXT2");
  if (!typed || !SameCode(Settings().ExamNumberFaculty, Now("UFAK")) || Now("UREZTXT2").isEmpty()) return true;
  const QString field = Now("UOBOR");
  // The expected letter follows kind, field and form. A field beginning with VSESES gives P for
  // kind B in form D, Y for kind B in another form, and X for another kind. AVSEOB and AZUBNI give
  // A for any kind.
  const bool nursing = Kind() == "B" && (field.startsWith("VSESES") || field.startsWith("PORAS"));
  const bool english = field.startsWith("AVSEOB") || field.startsWith("AZUBNI");
  return CheckTestNumberEdit(f_.EditURezTxt[2], nursing ? (Now("UFST") == "D" ? 'P' : 'Y') : english ? 'A' : 'X', '5');
}

// ---- the study to come

bool ApplicationChecks::CheckEnrolment() {
  const QString label = f_.LUOborZapis.Caption(), chooser = Before("UOBORZAPISKDO");
  // The question is for the office's first entry or its change of the applicant's own choice. With
  // U stored as the chooser, a changed UOBORZAPIS asks; with R stored, the office alters its own
  // choice and is not asked.
  const bool byOffice =
      IsNew ? Now("UOBORZAPISKDO") == "R" : Changed("UOBORZAPIS") && (chooser.isEmpty() || chooser == "U");
  const QString question = QString("UPOZORNĚNÍ!\r\n%1 jste položku %2.\r\nJe to v pořádku")
                               .arg(chooser.isEmpty() ? "Vyplnili" : "Změnili", Quoted(label));
  // The second question catches the opposite case: UOBOR was changed and UOBORZAPIS was left at a
  // different field. It is skipped when both were changed, when UOBORZAPIS is empty or when the
  // two now agree.
  return CheckDayToCome("UZAMEKCV", { f_.EditUZamekCV, "povolit editaci životopisu do" }) &&
         CheckDateEdit({ f_.EditUDPosta, "datum pro podací arch" }, kAnyDay) &&
         CheckCodeListBinding(f_.cbUZapis, "zápis uchazeče") && (!byOffice || Ask({ f_.EditUOborZapis }, question)) &&
         CheckCode({ f_.EditUOborZapis, label }, { .Table = "OBOR" }) &&
         (IsNew || !Changed("UOBOR") || Changed("UOBORZAPIS") || Now("UOBORZAPIS").isEmpty() ||
          Now("UOBORZAPIS") == Now("UOBOR") ||
          Ask({ f_.EditUOborZapis }, "Položka " + Quoted(label) + " (" + Now("UOBORZAPIS") +
                                         ") byla zvolena k předchozímu oboru. Má se uchazeč přesto zapsat tam")) &&
         CheckFieldOfStudy({ f_.EditUOborZapis, label },
                           { .Faculty = Now("UFAK"), .Kind = Now("UDRUH"), .Form = Now("UFST") }, UsedFor::Students) &&
         CheckCodeListBinding(f_.cbUStav, "budoucí studijní stav uchazeče") &&
         CheckDayToCome("UDSTAV", { f_.EditUDStav, "budoucí studijní stav OD" }) &&
         CheckDayToCome("UDOSTAV", { f_.EditUDoStav, "budoucí studijní stav DO" }) &&
         CheckIntRange({ f_.EditURoc, "ročník budoucího studijního stavu uchazeče" }, 1, 7) &&
         CheckCodeListBinding(f_.cbUKonecRigo, f_.LUKonecRigo.Caption());
}

bool ApplicationChecks::CheckAgainstThesis() {
  // Applies to a stored application of kind D with an assigned thesis; the rest pass without a
  // query.
  if (Now("UDIPL").isEmpty() || Kind() != "D" || IsNew || !IsFeatureOn(Feature::DatedSupervisors)) return true;
  QueryRows thesis = Rows("select DVEDOUCI, DKONZULT1 from DIPL where DID = :ID", { { "ID", Row["UDIPL"].Value() } },
                          "Nepodařilo se zjistit informace o přidělené práci.");
  if (thesis.Empty())
    return ShowMsg("Přidělená práce v databázi nenalezena. Nelze zkontrolovat školitele/konzultanta.");
  const QString supervisor = thesis["DVEDOUCI"].Text(), consultant = thesis["DKONZULT1"].Text();
  const auto named = [](const QString& code) { return GetCodeName("ZAM", code) + " (" + code + ")"; };
  const QString completed =
      "POZOR!\r\nU přihlášky není evidován %1, i když přiřazená disertační práce má %2 %3.\r\n%4 z dis. práce doplněn do položky\r\n%5.";
  // The missing person is filled in and the save is refused all the same, so that the user sees
  // the entry before it is stored. The code filled in has not gone through CheckCode, which
  // CheckSupervisors calls earlier; the next run does that. If both are missing, the consultant's
  // turn comes only then.
  if (Now("UUCIT").isEmpty() && !supervisor.isEmpty()) {
    Row["UUCIT"].Set(supervisor);
    return Refuse({ f_.EditUUcit },
                  completed.arg("školitel", "vedoucího", named(supervisor), "Vedoucí", Quoted(f_.LUUcit.Caption())));
  }
  if (Now("UUCIT2").isEmpty() && !consultant.isEmpty()) {
    Row["UUCIT2"].Set(consultant);
    return Refuse({ f_.EditUUcit2 }, completed.arg("konzultant", "konzultanta", named(consultant), "Konzultant",
                                                   Quoted(f_.LUUcit2.Caption())));
  }
  // Both must agree exactly, empty values included: an application with a consultant is refused
  // when the thesis has none. The focus goes to the supervisor if he differs, else to the
  // consultant.
  return (Now("UUCIT") == supervisor && Now("UUCIT2") == consultant) ||
         Refuse(
             { Now("UUCIT") != supervisor ? f_.EditUUcit : f_.EditUUcit2 },
             "POZOR!\r\nŠkolitel / konzultant evidovaný u přihlášky se neshoduje\r\ns osobou u přidělené disertační práce (vedoucí: " +
                 named(supervisor) + ", konzultant: " + named(consultant) + ").");
}

bool ApplicationChecks::CheckSupervisors() {
  // The list of teachers is narrowed to the faculty only at a university; elsewhere the empty
  // faculty sets no limit of its own.
  const CodeSource teachers{ .Table = "ZAM", .Faculty = AtUniversity() ? Now("UFAK") : QString() };
  if (!CheckCode({ f_.EditUUcit, Quoted(f_.LUUcit.Caption()) }, teachers) ||
      !CheckCode({ f_.EditUUcit2, Quoted(f_.LUUcit2.Caption()) }, teachers) ||
      !CheckCodeListBinding(f_.btUUstav, "ústav - katedra") || !CheckAgainstThesis())
    return false;
  // Compared only when both are filled. A different department is put as a question, not refused;
  // a teacher without a department in the list counts as different too.
  if (Now("UUCIT").isEmpty() || Now("UUSTAV").isEmpty()) return true;
  const QString department = GetCodeListColumn("ZAM", Now("UUCIT"), "USTAV");
  return department == Now("UUSTAV") ||
         Ask({ f_.EditUUstav }, Quoted(f_.LUUstav.Caption()) + " se neshoduje s ústavem\r\nškolitele " +
                                    Quoted(f_.LUUcit.Caption()) + "\r\n(" + Now("UUSTAV") + " / " + department +
                                    ")\r\n\r\nJe to v pořádku");
}

// ---- the examination and the rest

bool ApplicationChecks::CheckFormerExams() const {
  // One question covers all the parts left over from the former field. It precedes CheckPoints,
  // which looks at changed points only and would pass over those that were simply kept.
  if (IsNew || !Changed("UFID")) return true;
  const QStringList kept = PartsOfFormerField(Row);
  return kept.isEmpty() ||
         Ask({ f_.EditUZk[1] },
             "Údaje o přijímací zkoušce zůstaly z předchozího oboru, ale nový obor má jiné části:\r\n\r\n" +
                 kept.join("\r\n") + "\r\n\r\nMá se podle nich počítat výsledek");
}

// Too many points are a question, not a refusal, asked separately for each part whose points have
// changed.
bool ApplicationChecks::CheckPoints() const {
  for (int part = 1; part <= kExamParts; ++part) {
    const QString column = "UZK" + QString::number(part);
    const QString why = Changed(column) ? WhyTooManyPoints(Row, part, Row[column].AsNumber()) : QString();
    if (!why.isEmpty() && !Ask({ f_.EditUZk[part] }, f_.LUZk[part].Caption() + ": " + why + ". Je to v pořádku"))
      return false;
  }
  return true;
}

bool ApplicationChecks::CheckExams() {
  if (!CheckFormerExams() || !CheckPoints()) return false;
  for (int term = 1; term <= kExamTerms; ++term) {
    const QString number = QString::number(term);
    // A committee that no longer examines applicants may stay where it was.
    const char* committees = Changed(GetTermColumns(term).Committee) ? "KOMUCHA" : "KOMISE";
    // Place, date and committee are checked for unchanged terms too. The deadline below is asked
    // only for a changed date, and only after the date has been found valid, because it is read as
    // a day.
    if (!CheckCodeListBinding(f_.btUMis[term], "místnost zkoušky " + number) ||
        !CheckDateEdit({ f_.EditUDat[term], "datum a čas zkoušky " + number },
                       { .Parts = DateParts::DateTime, .After = Future::Allowed }) ||
        !CheckCode({ f_.EditUKomise[term], "zkušební komise " + number },
                   { .Table = committees, .Faculty = Now("UFAK") }))
      return false;
    const QString date = GetTermColumns(term).Date;
    if (Changed(date) && !AcceptsDeadline({ f_.EditUDat[term], "Zkouška " + number }, Row[date].AsDay())) return false;
  }
  // An empty average is accepted. Otherwise the bounds belong to the range: 1 and 5 pass, 0.9 and
  // 5.1 are refused. CheckRealNumber must come first, as the comparison reads the value as a
  // number.
  const Field& average = Row["UCPRS"];
  return CheckRealNumber({ f_.EditUCPrS, "průměr ze SŠ" }) &&
         (average.IsNull() || (average.AsNumber() >= 1 && average.AsNumber() <= 5) ||
          Refuse({ f_.EditUCPrS }, "Průměr ze SŠ musí být mezi 1 a 5")) &&
         CheckDateEdit({ f_.EditUPDPrijeti, f_.LUPDPrijeti.Caption() + "(" + f_.LPrezkumRizeni.Caption() + ")" },
                       kAnyDay) &&
         CheckCodeListBinding(f_.cbUDod, "dodatečné zkoušky");
}

bool ApplicationChecks::CheckServices() {
  return CheckCodeListBinding(f_.cbUDruhBudouci, f_.LUDruhBudouci.Caption()) &&
         CheckCodeListBinding(f_.btUUbytStr, f_.LUUbytStr.Caption()) &&
         CheckCodeListBinding(f_.btUSluzbyStr, f_.LUSluzbyStr.Caption()) &&
         CheckCodeListBinding(f_.cbUZdravPoj, f_.LUZdravPoj.Caption()) &&
         CheckCodeListBinding(f_.btUAgentura, f_.LUAgentura.Caption());
}

// Brings the row into line with the codes that CheckField obtained for the present field,
// overwriting what was stored.
void ApplicationChecks::WriteRegisterCodes() {
  Row["USTUPR"].Set(codes_.Programme);
  Row["USTUPR2"].Set(codes_.Programme2);
  Row["UNOBOR1"].Set(codes_.Field1);
  Row["UNOBOR2"].Set(codes_.Field2);
  // If no parameters are found for the field, UFAK2 keeps its former value; the display is
  // refreshed in either case.
  if (!IsMultiFaculty) return;
  if (const auto field = FindFieldParams({ .Fid = Now("UFID") }, UsedFor::Anything))
    Row["UFAK2"].Set(field->SecondFaculty);
  ZobrazFakultu2();
}

// A message only; it does not stop the save. Admission counts whether it came by the result itself
// or later, by the supplementary or review result.
void ApplicationChecks::WarnOfEnrolmentCode() const {
  const bool admitted = IsAdmittingResult(Now("UVPR")) || IsAdmittedLater(Now("UVPRDOPLNOVACI"), Now("UVPRPREZKUM"));
  if (admitted && Now("UZAPIS") == "F")
    ShowMsg("Pozor! Hodnota " + Quoted(GetCodeName("ZAPIS", "F")) +
            " v položce \"Zápis\" je určena jen pro nepřijaté uchazeče.");
}

// The order matters. Clearing comes first, then the compulsory entries, then year and field, on
// which the later checks build. Because the chain is joined by &&, a refusal spares the user the
// questions of the checks behind it.
bool ApplicationChecks::Run() {
  ClearWhatNoLongerHolds();
  const bool passed = CheckAllFilled(RequiredInApplication()) && CheckYearAndRound() && CheckField() &&
                      CheckDuplicates() && CheckReceipt() && CheckPreviousEducationOfApplicant() && CheckReserves() &&
                      CheckEnrolment() && CheckSupervisors() && CheckApplicantContacts() && CheckExams() &&
                      CheckDecisions() && CheckServices() && CheckPayer() &&
                      CheckCodeListBinding(f_.cbUVyJazyk, "jazyk výuky");
  if (!passed) return false;
  WriteRegisterCodes();
  // The course is judged after the register codes are in the row. A refusal here leaves them
  // written, which does no harm to a repeated try: they are derived again from the field and
  // overwritten.
  if (!CheckCourse(codes_.Course) || !CheckCourseCapacity(true)) return false;
  WarnOfEnrolmentCode();
  return true;
}

// A new object for each call, so no register codes are carried over from an earlier try.
bool KontrolaPrihlasky() { return ApplicationChecks().Run(); }
