// How the document codes of the applicant program differ from those of the student program.
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "domain/appeals/appeal_record.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/admission/acceptance_certificate.h"
#include "domain/letters/admission/application_of_letter.h"
#include "domain/letters/admission/defect_notices.h"
#include "domain/letters/admission/exam_request_letters.h"
#include "domain/letters/admission/protocol_check.h"
#include "domain/letters/dispatcher/document_codes.h"
#include "domain/letters/engine/letter_address.h"
#include "domain/letters/options/print_templates.h"
#include "domain/requests/request_rules.h"
#include "domain/rules/study_labels.h"
#include "platform/one_of.h"
#include "shell/session_state.h"

// Builds the applicant program's table of letter codes from the student one: some codes are
// dropped, two defect notices are added, and others get their own steps. A Prepare step reads the
// request or person into the options of the run, a Check step refuses a single letter by throwing
// LetterRefused, a Layout step hands the data to the printing function, and a Stored step writes
// back to the database. What Prepare puts into the options is what Layout later prints, so the two
// must be changed together.
static QStringList Keys(const QString& sql, const LetterPerson& person) {
  QStringList keys;
  for (Dataset& row : Rows(sql, { { "ID", person["IDENT"] } })) keys << row["ID"].Text();
  return keys;
}

// Serves both ROZHUP and ROZHNT. A run over the whole list passes without a request of its own;
// any other needs one that exists.
static void PrepareRequestDecision(LetterRun& run) {
  QueryRows request =
      Rows("select VYSLEDEKZ, VYSLEDEKN, DVYSLEDEKN from UZADOSTI where ID = :ID", { { "ID", run.Request.RequestId } });
  RequireCaller(run, !request.Empty() || run.Request.WholeList, "příchozích dokumentů");
  const bool granted = request["VYSLEDEKZ"].Text() == "S";
  const int objection = request["VYSLEDEKN"].AsInt();  // 0 = none, as an undecided request has it
  // A granted request gives 0 whatever VYSLEDEKN holds. Otherwise VYSLEDEKN counts, with 2
  // standing in for 0, so that a refusal never shares the 0 of a granted request.
  const int result = granted ? 0 : objection == 0 ? 2 : objection;
  // Only odd results carry a date: with VYSLEDEKN 3 the day of DVYSLEDEKN is passed on, with 2 the
  // text stays empty.
  run.Options.Request = { .Granted = granted,
                          .Result = result,
                          .Date = result % 2 ? DateToText(request["DVYSLEDEKN"].AsDay()) : QString() };
  run.Dialog.AllowEnglish = run.Request.Code == "ROZHUP";
}

static QDate DayOfRequest(const Letter& letter) {
  return Rows("select DZADOST from UZADOSTI where ID = :ID", { { "ID", letter.RequestId } })["DZADOST"].AsDay();
}

// The code decides between the two letters, as both share this layout. The settlement reads the
// result and date that PrepareRequestDecision left in the options; the day of the request is read
// afresh from the database.
static void LayOutRequestDecision(const Letter& letter, const LetterInputs& inputs) {
  const auto& request = letter.Options.Request;
  const RequestLetter copy = { letter.Copy == 1, letter.Options.CopyHeading, request.HandledBy };
  if (letter.Code == "ROZHUP") return PrintExamWaiverDecision(inputs, copy);
  PrintExamDateRequestSettlement(
      inputs, copy,
      { DateToText(DayOfRequest(letter)), request.Result, request.Date, request.Reasons, request.ReviewHandledBy });
}

// The newest granted waiver whose decision has not left, else the newest one, of which the run says why it gets no
// other.
static QStringList GrantedWaiver(const LetterPerson& person) {
  // Sorting by the case puts undispatched waivers first, then the higher ID. With 5 undispatched
  // and 8 dispatched the result is 5; with both dispatched it is 8. Taking mid(0, 1) leaves an
  // empty list empty.
  return Keys("select u.ID from UZADOSTI u where u.UIDENT = :ID and u.TYP = 'U' and u.VYSLEDEKZ = 'S' and " +
                  RequestInForce("u") + " order by case when " + DecisionSent("u.ID", "'ROZHUP'") +
                  " then 1 else 0 end, u.ID desc",
              person)
      .mid(0, 1);
}

// A list that already brings the count in NABIDKAFST spares the query. Otherwise a row of FDOPARAM
// must match the faculty and DRUH of the application, differ from it in FST and have UPLATI
// filled.
static bool HasOtherForm(const Letter& letter) {
  if (const Field* counted = letter.Run.List.FindField("NABIDKAFST")) return counted->AsInt() > 0;
  return !Value(R"(
    select 1 from NUCHA u, FDOPARAM f, OBOR o
     where u.UIDENT = :ID and u.UDRUH = 'D' and o.KOD = f.OBOR and 'P' || o.STUPR = u.USTUPR and f.FAKULTA = u.UFAK
       and f.DRUH = u.UDRUH and f.FST <> u.UFST and f.UPLATI is not null)",
                { { "ID", letter.Ident } })
              .isNull();
}

static void CheckOffer(Letter& letter) {
  const LetterPerson& person = letter.Person;
  const QString answer = person["ZMENAFST"];
  // An answer of X is what the Stored step of NABFOST writes after an offer, so the offer can be
  // made again. Any other answer, or a filled DZMENAFST, rules it out.
  if (!HasOtherForm(letter) || !(answer.isEmpty() || answer == "X") || !person["DZMENAFST"].isEmpty())
    throw LetterRefused{ "- nelze nabídnout změnu FST", "Nelze nabídnout změnu FST" };
  const PrintTemplate found = LoadPrintTemplate({ .Record = letter.Run.List,
                                                  .Code = letter.Code,
                                                  .Language = GetInstructionLanguage(letter.Run.List),
                                                  .ShowMessages = false });
  // The run has one template, while the filters may choose another for this person. Such a person
  // is refused and not given a text meant for others.
  if (found.Id != letter.Run.TemplateId) {
    const QString why =
        QString(R"(nevyhovuje filtru textové šablony č. %1 (viz "Parametry" - "Filtry pro e-maily, dotazník, RS"))")
            .arg(letter.Run.TemplateId);
    throw LetterRefused{ why, "Osoba " + why };
  }
  if (HasDispatchedDecision(person))
    throw LetterRefused{ "má už vypravené rozhodnutí", "Osoba už má vypravené rozhodnutí" };
}

// Asked twice: PrepareAdmission sets by it whether the run offers a scholarship, and the Check of
// STUDPOTV applies it to the person of each letter.
static bool MayGetScholarship(const LetterPerson& person) {
  return person["FST"] == "D" && !IsOneOf(person["DRUH"], "BMN");
}

static void PrepareAdmission(LetterRun& run) {
  const LetterPerson person = run.Person();
  if (WorksForWholeInstallation()) run.Options.Faculty = person["FAK"];
  run.Options.Admission.OffersScholarship = MayGetScholarship(person);
}

static QString PlaceAndDate(const LetterOptions& options, bool english) {
  return JoinFilled({ english ? options.Place.English : options.Place.Czech, options.Date }, " ");
}

static void LayOutAdmission(const Letter& letter, const LetterInputs& inputs) {
  const auto& admission = letter.Options.Admission;
  // The place is always the Czech one here, whatever the language of the inputs.
  PrintAcceptanceCertificate(inputs, { PlaceAndDate(letter.Options, false), admission.StayFrom, admission.StayTo,
                                       admission.Enrolment, admission.Scholarship });
}

static void CheckProtocol(Letter& letter) {
  // Set before the early return, so a letter made singly has the note too; record 12 gives
  // UPROT12. Only a bulk run tests the preconditions here.
  letter.Note = "UPROT" + letter.RecordId;
  if (!letter.Options.Bulk) return;
  const ProtocolVerdict verdict = CheckProtocolPreconditions(letter.Run.List, letter.RecordId.toInt(), true);
  if (!verdict) throw LetterRefused{ "- " + verdict.Reason };
}

static void PrepareDefectNotice(LetterRun& run) {
  QueryRows request = Rows("select * from UZADOSTI where ID = :ID", { { "ID", run.Request.RequestId } });
  RequireCaller(run, !request.Empty(), "příchozích dokumentů");
  LetterOptions& options = run.Options;
  options.Defects.PowerOfAttorney.Present = request["VADAPLNAMOC"].AsFlag();
  options.Defects.Reasons.Present = request["VADADUVODY"].AsFlag();
  options.Defects.Signature.Present = request["VADAPODPIS"].AsFlag();
  // A request without its own period gets 7 days.
  options.Days = request["DNYVYJADRENI"].IsNull() ? "7" : request["DNYVYJADRENI"].Text();
  // VYZVOO in the appeals program, or with an appeal open, keeps the faculty already in the
  // options. In the other cases it comes from the person. OpenAppeal may be unset, hence the test
  // before the call.
  const bool ofAppeal = run.Request.Code == "VYZVOO" && (RunningProgram == 'O' || (OpenAppeal && OpenAppeal()));
  if (!ofAppeal) options.Faculty = run.Person()["FAK"];
}

// In the appeals program a named person signs for the dean; elsewhere the deputy signs for the head of the university.
static void ChooseSigners(const LetterOptions& options, AppealDefectNotice& notice) {
  // The chosen signer is the holder unless a case below changes it. In the appeals program a named
  // signer moves to deputy and the represented person becomes holder; in the other case the dean
  // stays holder and only a deputy is added.
  notice.Holder = options.Signer;
  if (RunningProgram == 'O' && options.Signer.Kind == SignerKind::Named) {
    notice.Holder = options.Represented;
    notice.Deputy = options.Signer;
  } else if (RunningProgram != 'O' && options.Signer.Kind == SignerKind::Dean && WorksForWholeInstallation() &&
             !UsesSignatoryTable) {  // from the officers' register a deputy is only chosen by name
    const TUdaje deputy = ViceRector(options.Date);
    notice.Deputy = { SignerKind::Named, deputy.Jmeno, deputy.Fce, deputy.FceA };
  }
}

static void LayOutAppealDefects(const Letter& letter, const LetterInputs& inputs) {
  const LetterOptions& options = letter.Options;
  const Field* received = letter.Person.Find("PDPRIJETI");
  const QDate own = DayOfRequest(letter), first = FirstAppealed(letter.Ident);
  // If the first appeal is of 5 May and this request of 20 May, PDPRIJETI belongs to the first, so
  // the notice names 20 May. Without a valid first day PDPRIJETI is used when filled, else the day
  // of the request.
  const bool mendsAnother = first.isValid() && first < own;  // the application has the day of the first one
  AppealDefectNotice notice = { .Appealed = DateToText(
                                    received && !received->IsNull() && !mendsAnother ? received->AsDay() : own),
                                .Decided = ApplicationOf(letter.Person).Decided,
                                .Decision = DecisionInForce(letter.Ident)["CJ"].Text(),
                                .Days = options.Days,
                                .PlaceAndDate = PlaceAndDate(options, inputs.English),
                                .PowerOfAttorney = options.Defects.PowerOfAttorney,
                                .Reasons = options.Defects.Reasons,
                                .Signature = options.Defects.Signature };
  ChooseSigners(options, notice);
  PrintAppealDefectNotice(inputs, notice);
}

// Both codes start from one definition and share its Prepare step. VYZVOPR then gets another kind
// and layout, and only VYZVOO stores the days in the delivery row.
void AddDefectNoticeCodes(LetterCodes& codes) {
  codes["VYZVOO"] = codes["VYZVOPR"] = { .Kind = LetterKind::AppealDefects,
                                         .Traits = kRegistered,
                                         .Handler = HandlerRule::Parameter,
                                         .Word = "Výzva",
                                         .Prepare = PrepareDefectNotice,
                                         .Layout = LayOutAppealDefects };
  codes["VYZVOO"].Stored = [](const Letter& letter) {
    Change("update DORUCOVANI set DNYVYJADRENI = :DAYS where ID = :ID",
           { { "DAYS", letter.Options.Days.toInt() }, { "ID", letter.RowId } });
  };
  codes["VYZVOPR"].Kind = LetterKind::Waiver;
  codes["VYZVOPR"].Layout = [](const Letter& letter, const LetterInputs& inputs) {
    PrintWaiverDefectNotice(inputs, letter.Options.Reason);
  };
}

LetterCodes ApplicantLetterCodes() {
  LetterCodes codes = StudentLetterCodes();
  for (const char* code : { "POZVPROM", "ROZP", "ZKPOTV" }) codes.erase(code);
  AddDefectNoticeCodes(codes);

  codes["ROZHUP"].Prepare = PrepareRequestDecision;
  codes["ROZHUP"].Layout = LayOutRequestDecision;
  // The order matters: the copy must come after the shared Prepare and Layout are set, and before
  // ROZHUP gets GrantedWaiver, which looks only for requests of type U.
  codes["ROZHNT"] = codes["ROZHUP"];
  codes["ROZHNT"].Traits = kRegistered | kOncePerRequest;
  codes["ROZHUP"].Requests = GrantedWaiver;
  codes["ROZHMO"].Requests = [](const LetterPerson& person) {
    return Keys("select ID from UZADOSTI where UIDENT = :ID and TYP = 'M' order by ID", person);
  };
  codes["NABFOST"].Check = CheckOffer;
  codes["NABFOST"].Stored = [](const Letter& letter) {
    // Only an empty answer is overwritten, so one the applicant has already given is kept.
    Change("update PRIHLASKA set UZMENAFST = 'X' where UZMENAFST is null and UIDENT = :ID", { { "ID", letter.Ident } });
  };
  codes["STUDPOTV"].Prepare = PrepareAdmission;
  // Someone not entitled still gets the certificate, only without the scholarship.
  codes["STUDPOTV"].Check = [](Letter& letter) {
    if (!MayGetScholarship(letter.Person)) letter.Options.Admission.Scholarship.clear();
  };
  codes["STUDPOTV"].Layout = LayOutAdmission;
  codes["STUDPOTV"].Typed = [](const LetterOptions& options) {
    const auto& admission = options.Admission;
    QStringList typed{ admission.StayFrom, admission.StayTo, admission.Enrolment, admission.Scholarship };
    // Blank entries go before joining, so a stay from 1.9. with only a scholarship of 5000 gives
    // "1.9.; 5000" without empty separators. The text is cut at 1000 characters.
    typed.removeAll(QString());
    return typed.join("; ").simplified().left(1000);
  };
  codes["PROT"].Prepare = [](LetterRun& run) {
    // An empty or non-numeric ID converts to 0 and so fails this test as well.
    RequireCaller(run, run.Request.RecordId.toInt() > 0, "přijímací zkoušky");
  };
  codes["PROT"].Check = CheckProtocol;
  return codes;
}
