#include "domain/letters/dispatcher/applicant_conditions.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/appeals/appeal_record.h"
#include "domain/appeals/appeal_rules.h"
#include "domain/applicants/applicant_procedures.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/stored_result.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/letters/admission/appeal_letters.h"
#include "domain/letters/admission/application_of_letter.h"
#include "domain/letters/admission/comment_call.h"
#include "domain/letters/dispatcher/admission_conditions.h"
#include "domain/letters/dispatcher/letter_conditions.h"
#include "domain/requests/request_rules.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/organisation_settings.h"

namespace {

// Who was called once more has the days of the newer call. A repeated dispatch of the delivered one is no other call.
void RequireNewestCall(Dataset& delivered, int days) {
  const QVariant underWay =
      Value(R"(
    select max(n.ID) from DORUCOVANI n
      join DORUCOVANI d on d.TYPSOUBORU = n.TYPSOUBORU and (d.UIDENT = n.UIDENT or d.SIDENT = n.SIDENT)
                       and nvl(d.ID_ZADOSTI, 0) = nvl(n.ID_ZADOSTI, 0)
     where d.ID = :ID and n.ID > d.ID and trunc(n.DATUMODESLANI) >= :SINCE and n.DATUMDORUCENI is null
       and n.DATUMNEDORUCENI is null and )" +
                IsFirstDispatch("n") + " and " + NotCancelled("n"),
            { { "ID", delivered["ID"].Value() }, { "SINCE", Clock().date().addDays(-kDaysOnTheWay - days) } });
  Impossible(!underWay.isNull(), "novější výzva ještě není doručená");
}

// ---- the admission; a student's letter speaks of the application from which his study came

QueryRows Application(const Letter& letter) {
  const QString id = ApplicationOf(letter.Person).Id;
  Impossible(id.isEmpty(), "studium nemá přihlášku");
  return Rows("select a.*, case when " + DecisionDispatched("a.UIDENT") + " then 'A' end ODESLANO, " +
                  DayOfDispatch("a.UIDENT") + " VYDANO from PRIHLASKA a where UIDENT = :ID",
              { { "ID", id } });
}

// Elsewhere than at the university refusals leave on paper. One installation does not make them here: there the first
// admission to the field says that its results are out. Before, points may only be missing.
bool WasRefusedOnPaper(Dataset& application) {
  if (AtUniversity() || IsUndecided(application)) return false;
  if (!IsRefusingResult(application["UVPR"].Text())) return IsRefusalMade(application["UIDENT"].Text());
  if (!AtInstallation(Settings().InstallationC)) return !application["VYDANO"].IsNull();
  return !Value(R"(
            select max(d.ID) from DORUCOVANI d join PRIHLASKA a on a.UIDENT = d.UIDENT
             where d.TYPSOUBORU = 'ROZH' and a.UFID = :FID and a.USKR = :SKR and nvl(a.UBEH, '1') = :ROUND and )" +
                    NotCancelled("d"),
                { { "FID", application["UFID"].Value() },
                  { "SKR", application["USKR"].Value() },
                  { "ROUND", DefaultIfEmpty(application["UBEH"].Text(), "1") } })
              .isNull();
}

// What has been decided can neither be stopped nor does it wait for anything. After an annulled decision it goes on.
void AdmissionGoesOn(const Letter& letter) {
  QueryRows application = Application(letter);
  Impossible(application.Empty(), "přijímací řízení už skončilo, přihláška je v archivu");
  if (application["UVPRPREZKUM"].Text() == "Z") return;
  const QString why = WorksOnApplications() ? WhyResultStands(application) : QString();
  Impossible(!why.isEmpty(), why);
  const bool older = WorksOnStudies() && application["ODESLANO"].AsFlag();  // than the study
  Impossible(older, "rozhodnutí děkana už bylo odesláno");
  Impossible(WorksOnApplications() && WasRefusedOnPaper(application), "uchazeč není přijat");
}

// A study may be founded before the decision, and its documents asked for. But nobody stops the admission of a student.
void IsNotEnrolled(const Letter& letter) {
  Impossible(WorksOnStudies() && !IsOneOf(letter.Person["STAV"], "NX"), "student už je zapsán do studia");
}

void AdmissionIsNotStopped(const Letter& letter) {
  QueryRows application = Application(letter);
  Impossible(application["UZASTAVENEPRIJRIZ"].AsFlag(), "přijímací řízení je zastavené");
  const QString resolution = WhyStoppedByResolution(application);
  Impossible(!resolution.isEmpty(), resolution);
}

// An office may have reasons of its own for the other resolutions.
void IsStoppedForThis(const Letter& letter) {
  QueryRows application = Application(letter);
  const QString reason = application["UDUVODZASTAVENI"].Text(), code = letter.Run.Request.Code;
  const bool unpaid = reason == "P", withdrawn = reason == "Z", notMended = reason == "V";
  const bool other = unpaid ? code != "USNENP"
                            : code == "USNENP" || (withdrawn && code == "USNEZR") || (notMended && code == "USNEZP");
  Impossible(application["UZASTAVENEPRIJRIZ"].AsFlag() && !reason.isEmpty() && other,
             "řízení je zastavené z jiného důvodu: " + GetCodeName("TZASTAVENEPR", reason));
}

void OwesAdmissionFee(const Letter& letter) {
  QueryRows application = Application(letter);
  Impossible(IsAdmissionFeePaid(application["UPLATBA"].Text()), "má již zaplaceno");
  const int key = application["UIDENT"].AsInt();
  RequireElapsed(LastDayToPayAdmission(key), "lhůta k zaplacení");
  const QVariant onlyCourse = Value(R"(
    select 1 from DUAL
     where exists (select 1 from POPLATKY where PIDENT = :ID and TYP = 'XCZVZ' and VYROZUMENI = 'U'
                      and STAV in ('S', 'X'))
       and not exists (select 1 from POPLATKY where PIDENT = :ID and TYP like 'UPRIZ%' and STAV in ('S', 'X')))",
                                    { { "ID", key } });
  Impossible(!onlyCourse.isNull(), "dluží jen poplatek za celoživotní vzdělávání");
  const QString waived = WhyFeeIsNotOwed(key);
  Impossible(!waived.isEmpty(), waived);
  // The letter says that he had to pay some days after the last one for applications. By post one may come later.
  const QDate lastDay = LastDayToApply(application["UIDENT"].Text())["LHUTA"].AsDay();
  Impossible(lastDay.isValid() && application["UDPRIHL"].AsDay() > lastDay.addDays(kDaysOnTheWay),
             "přihláška byla podána až po lhůtě pro podávání přihlášek, která je u oboru do " + DateToText(lastDay));
}

// The day of posting is asked for in the dialog; the other installations rest on that of the application.
void AppliedLate(const Letter& letter) {
  const LetterApplication application = ApplicationOf(letter.Person);
  const QDate deadline = LastDayToApply(application.Id)["LHUTA"].AsDay();
  const QDate applied = DateOf(AtUniversity() ? letter.Options.Fee.Posted : application.Filed);
  Impossible(deadline.isValid() && applied.isValid() && applied <= deadline,
             "přihláška byla podána včas, lhůta skončila " + DateToText(deadline));
}

// What the study office has approved since is counted by the admission office some day.
void LacksDocuments(const Letter& letter) {
  QueryRows application = Application(letter);
  const bool supplied = application["UPODKLADYPREPOCITAT"].AsFlag()
                            ? std::ranges::all_of(CompulsoryAttachments(application), &CompulsoryAttachment::Approved)
                            : application["UPODKLADY"].AsFlag();
  Impossible(application["UVZDELANI"].AsFlag() && supplied, "má již dodáno");
}

constexpr int kDaysToMend = 7;  // as the call says, unless it gives others

// The newest one that has left. `left`: the column or expression that says when.
QueryRows NewestCall(const QString& which, const QVariant& id, const QString& left = "d.DATUMODESLANI") {
  return Rows(QString(R"(
    select TYPSOUBORU, %2 DATUMODESLANI, DATUMDORUCENI, DATUMNEDORUCENI, DNYVYJADRENI, POZNAMKA from DORUCOVANI d
     where %1 and %2 is not null and %3 order by ID desc)")
                  .arg(which, left, NotCancelled("d")),
              { { "ID", id } });
}

QueryRows CallToMend(const QString& ident, const QString& codes, const QString& left = "d.DATUMODESLANI") {
  return NewestCall(OfEitherOffice() + " and TYPSOUBORU in (" + codes + ")", ident, left);
}

// He has his days, or until the day that the call named.
QDate LastDayOfMending(Dataset& call) {
  if (!call["DATUMNEDORUCENI"].IsNull()) return {};
  const bool delivered = !call["DATUMDORUCENI"].IsNull();
  const QDate since = call[delivered ? "DATUMDORUCENI" : "DATUMODESLANI"].AsDay();
  const int days = call["DNYVYJADRENI"].IsNull() ? kDaysToMend : call["DNYVYJADRENI"].AsInt();
  const QDate until = LastDayOf(since, days + (delivered ? 0 : kDaysOnTheWay));
  return call["TYPSOUBORU"].Text() == "VYZVPR" ? std::max(until, DateOf(call["POZNAMKA"].Text())) : until;
}

// A list grows, and who was called with it before need not be called again. For a single one the user knows what else
// he lacks.
void IsNotBeingCalled(const Letter& letter) {
  if (!letter.Options.Bulk) return;
  QueryRows last = CallToMend(letter.Ident, "'" + letter.Code + "'");
  Refuse(!last.Empty() && LastDayOfMending(last) >= Clock().date(),
         "výzvu už má, odeslána " + DateToText(last["DATUMODESLANI"].AsDay()));
}

QString AnswerToCall(const QString& application, Dataset& call) {
  const QDate answered =
      LastHandedInSince(application, call[call["DATUMODESLANI"].IsNull() ? "DATUMDORUCENI" : "DATUMODESLANI"].AsDate());
  return answered.isValid() ? "po výzvě předložil přílohu, " + DateToText(answered) : QString();
}

// In a list of those who were called some have mended them, also before the post had brought the call, or in another
// application or the study. Of a single one the user knows it.
void LeftDefects(const Letter& letter) {
  QueryRows call = DeliveredDefectNotice(letter.Ident);
  Impossible(call.Empty(), "nemá doručenou výzvu k odstranění vad");
  RequireNewestCall(call, kDaysToMend);
  RequireElapsed(LastDayOf(call["DATUMDORUCENI"].AsDay(), kDaysToMend), "lhůta z výzvy");
  if (!letter.Options.Bulk) return;
  const QString answer = AnswerToCall(ApplicationOf(letter.Person).Id, call);
  Refuse(!answer.isEmpty(), answer);
}

// Who has passed is admitted, also before his documents are in, unless he was refused for them.
bool WasAdmittedByDean(const LetterPerson& applicant) {
  return IsAdmittingResult(applicant["VPR"]) && (applicant["PRIJAT"] == "A" || !IsRefusalMade(applicant["IDENT"]));
}

bool WasAdmitted(const LetterPerson& applicant) {
  if (applicant["ZASTAVENEPRIJRIZ"] == "A") return false;
  if (IsAdmittedLater(applicant["VPRDOPLNOVACI"], applicant["VPRPREZKUM"])) return true;
  return WasAdmittedByDean(applicant);
}

void IsAdmitted(const Letter& letter) {  // as everybody is who has a study
  Refuse(WorksOnApplications() && !WasAdmitted(letter.Person), "nemá rozhodnutí o přijetí");
}

// Last year's applicants may still be listed. A new letter would also take the place of the one that they have got.
void IsOfThisAdmission(const Letter& letter) {
  if (!WorksOnApplications() || !letter.Options.Bulk) return;
  const QVariant former = Value("select max(ID) from DORUCOVANI d where UIDENT = :ID and TYPSOUBORU = 'ROZH' and " +
                                    NotCancelled("d") + " and " + PostedInFormerYear("d"),
                                { { "ID", letter.Ident } });
  Refuse(!former.isNull(), "přihláška je z dřívějšího přijímacího řízení");
}

void IsAdmittedWithVisa(const Letter& letter) {
  if (WorksOnStudies()) return;
  if (WasAdmitted(letter.Person) && GetCodeListColumn("ZEM", letter.Person["OBC"], "VIZOVAPOV") == "A") return;
  throw LetterRefused{ "- nesplňuje parametry pro generování",
                       "Uchazeč nesplňuje parametry pro generování dané písemnosti. Akce bude přerušena" };
}

void ResultIsComputed(const Letter& letter) {
  Refuse(WorksOnApplications() && AwaitsItsResult(letter.Ident),
         "výsledek přijímacího řízení nebo podklady je nutno přepočítat");
}

// ---- requests and appeals of applicants

QueryRows Request(const Letter& letter) {
  Refuse(letter.RequestId.isEmpty(), "nemá žádost");
  return Rows("select * from UZADOSTI where ID = :ID", { { "ID", letter.RequestId } });
}

void RefuseRequest(const Letter& letter, bool refused, const QString& why) {
  Refuse(refused, why + " (ID žádosti: " + letter.RequestId + ")");
}

void RequestIsDecided(const Letter& letter) {
  if (!WorksOnApplications()) return;
  QueryRows request = Request(letter);
  const QString result = request["VYSLEDEKZ"].Text();
  RefuseRequest(letter, result.isEmpty(), "nemá žádost");
  RefuseRequest(letter, result == kStopped, "zastavené řízení");
  RefuseRequest(letter, result != kGranted && result != kRefused, "žádost není rozhodnutá");
  RefuseRequest(letter, result == kRefused && letter.Run.Request.Code == "ROZHUP", "žádosti nebylo vyhověno");
}

void RequestIsOpen(const Letter& letter) {
  const QString result = Request(letter)["VYSLEDEKZ"].Text();
  RefuseRequest(letter, !result.isEmpty() && result != kUndecided, "žádost je už vyřízená");
}

void RequestIsValid(const Letter& letter) {
  if (!WorksOnApplications()) return;
  const bool cancelled =
      !Value("select 1 from UZADOSTI z where ID = :ID and not " + RequestInForce("z"), { { "ID", letter.RequestId } })
           .isNull();
  RefuseRequest(letter, cancelled, "žádost je zrušená");
}

void RequestWaitsForAnswer(const Letter& letter) {  // a single letter may be made again where its type allows that
  if (!letter.Options.Bulk) return;
  QueryRows request = Request(letter);
  RefuseRequest(letter, WasDecisionSent(request), "už bylo vypraveno");
}

// The rectorate decides, or the faculty itself grants or stops it: a refusal of the faculty only sends it on. Of an
// appeal that was stopped only a resolution tells.
void AppealIsOpen(const Letter& letter) {
  const QString application = ApplicationOf(letter.Person).Id;
  QueryRows appeal = ValidAppeal(application);
  QueryRows request = Rows(R"(
    select VYSLEDEKZ from UZADOSTI
     where UIDENT = :ID and TYP = 'P' and nvl(VADAPREDODV, 'N') <> 'A' order by ID desc)",
                           { { "ID", application } });
  const QString byFaculty = request["VYSLEDEKZ"].Text();
  const bool byRectorate = !appeal.Empty() && !appeal["UPDVYSLEDEK"].IsNull();
  const bool stopped = byFaculty == kStopped || (byRectorate && ResultOfAppeal(appeal) == "S");
  Impossible((byRectorate || byFaculty == kGranted || byFaculty == kStopped) &&
                 !(stopped && letter.Run.Request.Code == "USNEZPO"),
             "o odvolání už bylo rozhodnuto");
}

void HasAppealed(const Letter& letter) {
  Refuse(WorksOnApplications() && letter.Person["PREZKUM"] != "A", "nepodal odvolání");
}

// Nobody is told of an appeal that goes on that it is none. The rectorate does not see the mark.
void AppealIsPremature(const Letter& letter) {
  if (RunningProgram != 'U') return;
  RefuseRequest(letter, !Request(letter)["VADAPREDODV"].AsFlag(), "odvolání není označené jako předčasné");
  RefuseRequest(letter, IsAppealAgainstStop(ApplicationOf(letter.Person).Id),
                "odvolání směřuje proti usnesení o zastavení přijímacího řízení");
  RefuseRequest(letter, WasAdmittedByDean(letter.Person), "uchazeč je přijatý, sdělení mluví o jeho nepřijetí");
}

// A premature appeal and a duplicate one have nothing to be mended.
void WaitsForMending(const Letter& letter) {
  QueryRows request = Request(letter);
  const bool defective =
      request["VADAPLNAMOC"].AsFlag() || request["VADADUVODY"].AsFlag() || request["VADAPODPIS"].AsFlag();
  RefuseRequest(letter, !defective, "není označeno, co má být doplněno");
  request["TYP"].Text() == "P" ? AppealIsOpen(letter) : RequestIsOpen(letter);
}

void LeftDefectsOfAppeal(const Letter& letter) {
  QueryRows call = DeliveredAppealCall(ApplicationOf(letter.Person).Id);
  Impossible(call.Empty(), "nemá doručenou výzvu k odstranění vad odvolání");
  const int days = call["DNYVYJADRENI"].AsInt();
  RequireNewestCall(call, days);
  RequireElapsed(LastDayOf(call["DATUMDORUCENI"].AsDay(), days), "lhůta z výzvy");
}

void WasNotAskedToComment(const Letter& letter) {
  const QString why = "Nelze vygenerovat, již bylo odesláno";
  if (WasCommentCallSent(letter.Ident)) throw LetterRefused{ "- " + why, why };
}

}  // namespace

static QString WhyNotLeft(const QString& application, Dataset& call) {
  if (call.Empty()) return {};
  const QDate until = LastDayOfMending(call);
  return until >= Clock().date() ? "lhůta z výzvy ještě běží, do " + DateToText(until)
                                 : AnswerToCall(application, call);
}

QString WhyDefectsAreNotLeft(const QString& application) {
  QueryRows call = CallToMend(application, "'VYZVOV', 'VYZVPR'", DayOfLeaving("d"));
  return WhyNotLeft(application, call);
}

QString WhyAppealIsMended(const QString& application) {
  QueryRows call = CallToMend(application, "'VYZVOO'", DayOfLeaving("d"));
  return call.Empty() ? QString() : AnswerToCall(application, call);
}

static QueryRows CallOfRequest(Dataset& request) {
  return NewestCall("ID_ZADOSTI = :ID and TYPSOUBORU in ('VYZVOPR', 'VYZVOO')", request["ID"].Value(),
                    DayOfLeaving("d"));
}

QString WhyDefectsAreNotLeft(Dataset& request) {
  QueryRows call = CallOfRequest(request);
  return WhyNotLeft(request["UIDENT"].Text(), call);
}

QDate LastDayToMend(Dataset& request) {
  QueryRows call = CallOfRequest(request);
  const bool waits = !call.Empty() && AnswerToCall(request["UIDENT"].Text(), call).isEmpty();
  return waits ? LastDayOfMending(call) : QDate();
}

// Nobody waits for what a late appeal lacks.
QDate LastDayToMendAppeal(const QString& application) {
  QueryRows request = Rows(R"(
    select z.ID, z.UIDENT from UZADOSTI z
     where z.UIDENT = :ID and z.TYP = 'P' and 'A' in (z.VADAPODPIS, z.VADADUVODY, z.VADAPLNAMOC)
       and nvl(z.VADAPREDODV, 'N') <> 'A'
       and not exists (select 1 from UPREZKUM where UPUIDENT = z.UIDENT and UPNEPLATNY <> 'A' and UPIROPOZD = 'A')
       and not )" + MendedByAnother("z") +
                               " and " + RequestInForce("z") + " order by z.ID desc",
                           { { "ID", application } });
  return request.Empty() ? QDate() : LastDayToMend(request);
}

LetterConditions AdmissionLetterConditions() {
  return {
    // resolutions and calls in an admission
    { "USNENP", { AdmissionGoesOn, IsNotEnrolled, IsStoppedForThis, OwesAdmissionFee } },
    { "USNEPP", { AdmissionGoesOn, IsNotEnrolled, IsStoppedForThis, AppliedLate } },
    { "USNEZP", { AdmissionGoesOn, IsNotEnrolled, IsStoppedForThis } },
    { "USNEZR", { AdmissionGoesOn, IsNotEnrolled, IsStoppedForThis, LeftDefects } },
    { "VYZVOV", { AdmissionGoesOn, AdmissionIsNotStopped, StudyHasNotEnded, IsNotBeingCalled } },
    { "VYZVPR", { AdmissionGoesOn, AdmissionIsNotStopped, StudyHasNotEnded, LacksDocuments, IsNotBeingCalled } },
    { "VYZVPL", {} },
    { "NABFOST", { AdmissionIsNotStopped } },
    { "PROT", {} },
    // for those who were admitted
    { "SMLOUVA", { IsAdmitted, IsOfThisAdmission, ResultIsComputed, MayStillStudy } },
    { "STUDPOTV", { IsAdmittedWithVisa, IsOfThisAdmission, ResultIsComputed } },
    // answers to applicants, and appeals
    { "ROZHUP", { RequestIsDecided, RequestIsValid, RequestWaitsForAnswer } },
    { "ROZHNT", { RequestIsDecided, RequestIsValid } },
    { "ROZHMO", { RequestIsDecided, RequestIsValid, RequestWaitsForAnswer } },
    { "VYZVOPR", { RequestIsOpen, RequestIsValid } },
    { "VYZVOO", { WaitsForMending } },
    { "VYZVOP", { WasNotAskedToComment, AppealIsOpen } },
    { "USNEZPO", { LeftDefectsOfAppeal, AppealIsOpen } },
    { "SDELPNR", { AppealIsPremature } },
    { "STANDEKOD", { HasAppealed } },
  };
}
