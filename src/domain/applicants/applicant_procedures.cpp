/*
 * Carries a decision on an application into the rows that depend on it: foreign education,
 * matriculation places, admission fees and registration mails. Two pairs of functions undo each
 * other through marks in those rows. FollowPublication turns PVYSL from X to S and
 * ResumeAssessment turns it back; CancelAdmissionFees turns STAV from S to X and
 * RestoreAdmissionFee turns it back. A changed condition in one half therefore needs a look at the
 * other. Only the transfer of an appeal result opens a transaction here.
 */
#include "domain/applicants/applicant_procedures.h"

#include <QScopedValueRollback>

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/applicants/admission_finality.h"
#include "domain/applicants/document_cancelling_and_checks.h"
#include "domain/applicants/exam_summary.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_symbols_and_dates.h"
#include "domain/fees/payment_records.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "domain/rules/letter_texts.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// ---- appeals

void ResumeAssessment(const QString& application) {
  // FollowPublication does not write PKDOVYSL when it sets S, so a stopped row with a value there
  // is left stopped. The application only leads to person, faculty and year: all assessments under
  // these three resume.
  Change(R"(
    update VZDELANIPRED set PVYSL = 'X'
     where PVYSL = 'S' and PKDOVYSL is null
       and (PUOIDENT, PUFAK, PUSKR) in (select UOIDENT, UFAK, USKR from PRIHLASKA where UIDENT = :ID))",
         { { "ID", application } }, "Nepodařilo se obnovit posouzení zahraničního vzdělání");
}

// The same three letters stand in the last condition of the statement in FollowPublication; keep
// both alike.
bool ShowsResult(const QString& published) { return IsOneOf(published, "AIV"); }

void FollowPublication(int application, bool published) {
  if (!published) return ResumeAssessment(QString::number(application));
  const QVariantMap key{ { "ID", application } };
  QueryRows row = Rows("select UOIDENT, UFAK, USKR, UVPR, UZASTAVENEPRIJRIZ from PRIHLASKA where UIDENT = :ID", key);
  // How much is to be published may be chosen long before there is a result.
  const QString result = row["UVPR"].Text();
  // No result, or 90, counts as still open unless the procedure was stopped. A stopped one with
  // result 90 goes on to the test for a refusal.
  const bool open = (result.isEmpty() || result == "90") && !row["UZASTAVENEPRIJRIZ"].AsFlag();
  if (open || !IsRefusingResult(result)) return;
  // The subquery sees every application of the person in this faculty and year, this one included,
  // and each "or" begins a branch of its own because "and" binds tighter. Only the last branch
  // leaves out :ID: another application that is neither stopped nor published blocks the stop.
  // With two refusals of which one is published, nothing changes until the second is published
  // too.
  Change(R"(
    update VZDELANIPRED set PVYSL = 'S'
     where PUOIDENT = :PERSON and PUFAK = :FAK and PUSKR = :SKR and PVYSL = 'X'
       and not exists (select 1 from PRIHLASKA
                        where UOIDENT = :PERSON and UFAK = :FAK and USKR = :SKR
                          and (UVPR in ('10', '40', '50', '71', '79', '89') or UVPRDOPLNOVACI = 'A'
                               or UVPRPREZKUM in ('R', 'D', 'P') or UPREZKUM = 'A' and nvl(UVPRPREZKUM, 'X') = 'X'
                               or UIDENT <> :ID and nvl(UZASTAVENEPRIJRIZ, 'N') <> 'A'
                                  and nvl(UVYSLVEREJNY, '-') not in ('A', 'I', 'V'))))",
         { { "ID", application },
           { "PERSON", row["UOIDENT"].Value() },
           { "FAK", row["UFAK"].Value() },
           { "SKR", row["USKR"].Value() } },
         "Chyba při stornování žádosti o nostrifikaci (2.)");
}

static bool WriteAppealResult(const QString& table, const AppealTransfer& appeal) {
  const QString row = " where UIDENT = :ID and USKR = :SKR";
  QVariantMap values{ { "ID", appeal.Application }, { "SKR", appeal.Year } };
  // The lock holds the row until the transaction ends, so the results read here are still true
  // when the flag derived from them is written.
  QueryRows application =
      Rows("select UVZDELANI, UPODKLADY, UVPR, UVPRDOPLNOVACI, UVPRPREZKUM from " + table + row + " for update", values,
           "Chyba při zápisu do přihlášky 1.");
  // No row is not yet an error: the caller goes on to the archive.
  if (application.Empty()) return false;
  // True although nothing is written, so that the caller neither tries the archive nor reports a
  // missing application.
  if (appeal.Result == "Z" && IsOneOf(application["UVPRPREZKUM"].Text(), "MP")) return true;  // it was decided anew
  // The review is the incoming one, not the stored one, so the tests below judge the application
  // as it will be after the update.
  const AdmissionResult result{ .Result = application["UVPR"].Text(),
                                .Supplementary = application["UVPRDOPLNOVACI"].Text(),
                                .Review = appeal.Result };
  const bool later = IsAdmittedLater(result.Supplementary, result.Review);
  // A refusal that was made keeps the flag at N unless the admission came later, by the
  // supplementary or the review result.
  const bool admitted = PodkladyDodany(result, application["UVZDELANI"].AsFlag(), application["UPODKLADY"].AsFlag()) &&
                        (later || !IsRefusalMade(appeal.Application));
  const QString flag = admitted ? "A" : "N";
  values.insert({ { "RESULT", appeal.Result }, { "DECIDED", appeal.Date }, { "FLAG", flag }, { "WHO", CurrentLogin } });
  Change("update " + table +
             " set UVPRPREZKUM = :RESULT, UDVPRPREZKUM = :DECIDED, UPRIJAT = :FLAG, UDT = sysdate, UKDO = :WHO" + row,
         values, "Chyba při zápisu do přihlášky 2.");
  if (!PodkladyDodany(result)) {  // his place at the matriculation is free for another one
    // The negative number takes the row out of use but keeps its old value. IDIMAT > 0 stops a
    // repeated transfer from turning it back: 12 becomes -12, and -12 no longer matches. Rows that
    // have a SIDENT are left alone.
    Change(R"(
      update IMAT2USA set IDIMAT = -IDIMAT, DATIMAT = null, DIDIMAT = sysdate, DMAIL = null, KDO = :WHO
       where UIDENT = :ID and SKR = :SKR and SIDENT is null and IDIMAT > 0)",
           { { "ID", appeal.Application }, { "SKR", appeal.Year }, { "WHO", CurrentUserId } },
           "Chyba při zápisu do přihlášky 3.");
  }
  SetDecisionMailFlag(flag, appeal.Application);
  if (later) ResumeAssessment(appeal.Application);
  HoldBackAppealed({ "d.UIDENT = :ID", { { "ID", appeal.Application } } });
  return true;
}

void TransferAppealResultToApplication(const AppealTransfer& appeal) {
  try {
    DbTransaction together;
    // The archive is tried only when PRIHLASKA has no row with this key and year.
    if (!WriteAppealResult("PRIHLASKA", appeal) && !WriteAppealResult("AUCHA", appeal))
      throw Error("Update neproveden, přihláška nenalezena");
    together.Commit();
  } catch (const Error& error) {
    // The error for a missing application is thrown inside the same try, so it gets this heading
    // as well.
    throw Error("Nepodařilo se přenést data do přihlášky: \r\n" + error.Text);
  }
}

// ---- fees

void InsertApplicantFee(Dataset& application, const ApplicantFee& fee) {
  // The due date counts from fee.Since, the validity from today. A fee since 1 March that is
  // entered on 10 March is due on 15 March and valid from 10 March.
  const QDate today = Clock().date(), due = fee.Since.addDays(14), applied = application["UDPRIHL"].AsDay();
  InsertFee({ .PIDENT = application["UIDENT"].AsInt(),
              .FAK = application["UFAK"].Text(),
              .TYP = fee.Type,
              .PODTYP = "U",
              .VYROZUMENI = "U",
              .MENA = fee.Currency,
              .ZALOZENA = Clock(),
              .VZNIK = applied.isValid() ? applied : today,
              .PLATNOSTOD = today,
              .PLATNOSTDO = today.addDays(365),
              .ASPLATNOST = due,
              .SP1SPLATNOST = due,
              .SP1SPLATNOSTR = due,
              .CASTKA = fee.Amount,
              .ACASTKA = fee.Amount,
              .SP1CASTKA = fee.Amount,
              .VARS = fee.VariableSymbol });
}

QDate LastDayToPayAdmission(int application) {
  // The order decides which fee counts: an admission fee comes before one for a course even when
  // only the latter is in force, then one in force before a cancelled one, then the highest ID.
  QueryRows fee = Rows(R"(
    select * from POPLATKY
     where PIDENT = :ID
       and STAV in ('S', 'X') and (TYP like 'UPRIZ%' or TYP = 'XCZVZ' and VYROZUMENI = 'U')
     order by decode(TYP, 'XCZVZ', 1, 0), decode(STAV, 'S', 0, 1), ID desc)",
                       { { "ID", application } }, "Nepodařilo se zjistit poplatek za PŘ");
  QueryRows row = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", application } });
  QueryRows field = Rows("select DRUH, DUPLATIDO from FDOPARAM where FID = :FID", { { "FID", row["UFID"].Value() } });
  const QDate due = OpenDueDateOf(fee), byField = DueByDeadline(field);
  // An unset QDate compares as earlier than a set one. Without a deadline of the field the fee's
  // date is returned, and without a fee's date the deadline goes on to the check below.
  if (!(byField > due)) return due;
  // LoadParamsOfApplication overwrites the shared parameters; the rollback restores them on
  // leaving, also after an exception.
  const QScopedValueRollback params(AdmissionParams);  // of the application in the window
  LoadParamsOfApplication(row);
  return LimitsHoldFor(row) ? byField : due;  // else the deadline is that of the next admission
}

// LastDayToPayAdmission spells out the same condition in its own statement, so a change here has
// to be made there too.
static const QString kOfCourse = "(TYP = 'XCZVZ' and VYROZUMENI = 'U')";

// NEPLATNA is cut to the whole day, so all course fees cancelled in one run carry an equal date.
// RestoreAdmissionFee relies on this to find them together.
void CancelAdmissionFees(int application) {
  Change(
      "update POPLATKY set STAV = 'X', NEPLATNA = trunc(sysdate) where PIDENT = :ID and STAV = 'S'"
      " and (TYP in ('UPRIZ', 'UPRIZP') or " +
          kOfCourse + ")",
      { { "ID", application } }, "Nepodařilo se upravit tabulku POPLATKY");
}

static bool PutInForce(int fee) {
  QueryRows before = LockedFee(fee);
  // Each due date is moved to at least fourteen days from today, and a later one stays. On 1 June
  // a stored 20 May becomes 15 June, while 30 June is kept. The nvl is needed because greatest
  // gives null as soon as one argument is null.
  const int restored =
      Change(R"(
    update POPLATKY
       set STAV = 'S', NEPLATNA = null, ASPLATNOST = greatest(nvl(ASPLATNOST, :DUE), :DUE),
           SP1SPLATNOST = greatest(nvl(SP1SPLATNOST, :DUE), :DUE),
           SP1SPLATNOSTR = greatest(nvl(SP1SPLATNOSTR, :DUE), :DUE)
     where STAV = 'X' and ID = :FEE)",
             { { "FEE", fee }, { "DUE", Clock().date().addDays(14) } }, "Nepodařilo se upravit tabulku POPLATKY");
  // A fee that is not cancelled matches no row; RestoreAdmissionFee counts on this to pass over
  // one that is in force.
  if (restored == 0) return false;
  QStringList notes;
  // The terms come from the row as it was read before the update. The notes are not passed on to
  // the caller.
  FollowTerms(fee, TermsOf(before), notes);
  return true;
}

// An application that was marked as paid meanwhile owes nothing. One with several admission fees gets that which the
// stop has cancelled, unless another is in force. A course may have several that are all owed.
void RestoreAdmissionFee(int application) {
  const QVariantMap key{ { "ID", application } };
  if (IsAdmissionFeePaid(Value("select UPLATBA from PRIHLASKA where UIDENT = :ID", key).toString())) return;
  const QString ofCourse = "from POPLATKY where PIDENT = :ID and " + kOfCourse;
  bool restored = false;
  // The first half picks a single fee, with cancelled ones last. If fee 5 is in force and fee 8
  // cancelled, it picks 5, PutInForce changes nothing and 8 stays cancelled. If both are
  // cancelled, the later NEPLATNA wins. The second half takes all course fees with the latest
  // cancellation date, but none while one is in force.
  for (Dataset& fee : Rows(R"(
         select ID from (select ID from POPLATKY
                          where PIDENT = :ID and TYP in ('UPRIZ', 'UPRIZP') and STAV in ('S', 'F', 'X')
                          order by decode(STAV, 'X', 1, 0), NEPLATNA desc nulls last, ID desc
                          fetch first row only)
          union all
         select ID )" + ofCourse +
                               " and STAV = 'X' and NEPLATNA = (select max(NEPLATNA) " + ofCourse + R"( and STAV = 'X')
                                and not exists (select 1 )" +
                               ofCourse + " and STAV = 'S')",
                           key, "Nepodařilo se zjistit poplatek za PŘ"))
    restored |= PutInForce(fee["ID"].AsInt());
  // Something may have been paid of it meanwhile.
  if (const QString state = restored ? AdmissionPaymentOf(application) : QString(); IsOneOf(state, "AC"))
    SetApplicationPaid(application, state, "UPLATBA in ('N', 'C')");
}

bool IsAdmissionFeePaid(const QString& paymentCode) {
  // Which codes count as paid is kept in the code list, not here.
  return GetCodeListColumn("ZPUSOBPLATBY", paymentCode, "ZAPLACENO") == "A";
}

// ---- the applicant

QString FindDuplicateApplication(const ProgrammeApplication& application) {
  if (application.Programme.isEmpty()) return {};
  // The minimum lets a rule for the whole school win: rows for both the school and the faculty
  // give 1, a row for the faculty alone gives 2. No row gives null, and then the programme has no
  // such limit.
  const QString scope = Value(R"(
    select min(decode(NSFAKULTA, :SCHOOL, '1', '2')) from NUCHA_STUPR
     where NSSKR = :SKR and NSSTUPR = :STUPR and NSFAKULTA in (:FAK, :SCHOOL))",
                              { { "SCHOOL", InstallationCode },
                                { "SKR", application.Year },
                                { "STUPR", application.Programme },
                                { "FAK", application.Faculty } },
                              "Chyba při kontrole duplicity přihlášky (2)")
                            .toString();
  if (scope.isEmpty()) return {};
  // For scope 1 the faculty is bound as null, which switches its condition off and counts
  // applications at all faculties. The own key keeps a stored application from being its own
  // duplicate.
  const int others = Value(R"(
    select count(*) from PRIHLASKA
     where UOIDENT = :PERSON and USKR = :SKR and USTUPR = :STUPR and UIDENT <> :OWN and (:FAK is null or UFAK = :FAK))",
                           { { "PERSON", application.Person },
                             { "SKR", application.Year },
                             { "STUPR", application.Programme },
                             { "OWN", application.Application },
                             { "FAK", scope == "2" ? application.Faculty : QString() } },
                           "Chyba při kontrole duplicity přihlášky (4)")
                         .toInt();
  if (others == 0) return {};
  return "Přihláška této osoby na stud. program " + application.Programme + " již na " +
         (scope == "1" ? "VŠ" : "fakultě") + " existuje.";
}

QString LinkRegistrationMails(int person, const QString& webId, const QString& email) {
  const QString failure = "Nepodařilo se uložit ID osoby k registračnímu e-mailu ";
  if (webId.isEmpty() && email.isEmpty()) return failure + "(neznámé ID webové přihlášky i registrační e-mail).";
  const QString concerned =
      "(upper(EMAIL) = upper(:MAIL) or ID in (select IDU from PRIHL2WUCHAMAIL where IDPRIHL = :WEB))";
  const QVariantMap values{ { "PERSON", person }, { "MAIL", email }, { "WEB", webId } };
  QStringList owners;
  // Addresses without a person do not show up here, since a comparison with null is not true. One
  // owner who differs is enough to leave all the addresses unchanged.
  for (Dataset& row :
       Rows("select distinct OIDENT from WUCHAMAIL where OIDENT <> :PERSON and " + concerned + " order by 1", values,
            failure + "(1.)"))
    owners << row["OIDENT"].Text();
  if (!owners.isEmpty()) {
    return QString("Neshoda osoby v přihlášce (%1) a v registračních e-mailech (%2)")
        .arg(person)
        .arg(owners.join(", "));
  }
  // Addresses that already belong to this person are skipped. Finding nothing to fill is no
  // failure.
  Change("update WUCHAMAIL set OIDENT = :PERSON where OIDENT is null and " + concerned, values, failure + "(2.)");
  return {};
}

// The id must consist of at most seven digits, as digitValue gives -1 for other characters. For
// 801 the padded form is 0000801, the sum is 5*8 + 2*1 = 42 and the check is 97 - 42 = 55, which
// makes 000080155.
QString ApplicantNumberFromId(const QString& id) {
  const QString digits = PadLeft(id.trimmed(), 7, '0');
  constexpr int weights[] = { 17, 13, 11, 7, 5, 3, 2 };
  int sum = 0;
  for (int i = 0; i < 7; ++i) sum += weights[i] * digits[i].digitValue();
  // The check runs from 01 to 97 and is never 00: a sum divisible by 97 gives 97.
  return digits + PadLeft(QString::number(97 - sum % 97), 2, '0');
}

QString GetEmployeeFullName(const QString& code) {
  if (code.isEmpty()) return {};
  const auto column = [&](const char* name) { return GetCodeListColumn("ZAM", code, name); };
  const QString surname = column("PRIJMENI");
  // Without a surname in the code list the name of the code stands in for both first name and
  // surname.
  return FormatNameWithTitles(surname.isEmpty() ? GetCodeName("ZAM", code) : column("JMENO") + " " + surname,
                              column("TITULPRED"), column("TITULZA"));
}
