#include "domain/letters/dispatcher/letter_conditions.h"

#include <QRegularExpression>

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
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/document_person.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/delivery/ended_study.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "domain/fees/fee_letters.h"
#include "domain/letters/admission/appeal_letters.h"
#include "domain/letters/admission/application_of_letter.h"
#include "domain/letters/admission/comment_call.h"
#include "domain/letters/calls/call_records.h"
#include "domain/letters/calls/going_on.h"
#include "domain/letters/dispatcher/admission_conditions.h"
#include "domain/letters/dispatcher/letter_run.h"
#include "domain/letters/student/student_confirmations.h"
#include "domain/letters/student/withdrawal_notices.h"
#include "domain/requests/request_rules.h"
#include "domain/requests/review_request_rules.h"
#include "domain/requests/study_requests.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"

QString OfEitherOffice() {
  // Joined by "or" they would read the whole table for each person of a list.
  return QString("d.ID in (select ID from DORUCOVANI where %1IDENT = :ID union all select ID from DORUCOVANI where %2)")
      .arg(AgendaLetter(), WorksOnApplications() ? "SIDENT in (select USIDENT from PRIHLASKA where UIDENT = :ID)"
                                                 : "UIDENT in (select UIDENT from PRIHLASKA where USIDENT = :ID"
                                                   " union all select UIDENT from AUCHA where USIDENT = :ID)");
}

namespace {

using Condition = void (*)(const Letter& letter);  // throws LetterRefused

void Refuse(bool refused, const QString& why) {
  if (refused) throw LetterRefused{ "- " + why };
}

void Impossible(bool refused, const QString& why) {
  if (refused) throw LetterRefused{ "není možné vygenerovat - " + why };
}

void RequireElapsed(const QDate& lastDay, const QString& period) {
  Impossible(lastDay.isValid() && Clock().date() <= lastDay, period + " ještě běží, do " + DateToText(lastDay));
}

// What ends on a day off goes on until the next working day.
QDate LastDayOf(const QDate& begins, int days) { return NextWorkingDay(begins.addDays(days)); }

// Nobody knows when a call on its way arrives. By then the post has brought it or sends it back.
constexpr int kDaysOnTheWay = 15;

// Who was called once more has the days of the newer call. A repeated dispatch of the delivered one is no other call.
void RequireNewestCall(Dataset& delivered, int days) {
  const QVariant underWay =
      Value(R"(
    select max(n.ID) from DORUCOVANI n
      join DORUCOVANI d on d.TYPSOUBORU = n.TYPSOUBORU and (d.UIDENT = n.UIDENT or d.SIDENT = n.SIDENT)
                       and nvl(d.ID_ZADOSTI, 0) = nvl(n.ID_ZADOSTI, 0)
     where d.ID = :ID and n.ID > d.ID and trunc(n.DATUMODESLANI) >= :SINCE and n.DATUMDORUCENI is null
       and n.DATUMNEDORUCENI is null and nvl(n.SPSLVYPRAVENIIDENT, '-') not like '%-%-%-v%' and )" +
                NotCancelled("n"),
            { { "ID", delivered["ID"].Value() }, { "SINCE", Clock().date().addDays(-kDaysOnTheWay - days) } });
  Impossible(!underWay.isNull(), "novější výzva ještě není doručená");
}

// ---- applications; a student's letter speaks of the one from which his study came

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
  const bool unpaid = reason == "P", withdrawn = reason == "Z";
  const bool other = unpaid ? code != "USNENP" : code == "USNENP" || (withdrawn && code == "USNEZR");
  Impossible(application["UZASTAVENEPRIJRIZ"].AsFlag() && !reason.isEmpty() && other,
             "řízení je zastavené z jiného důvodu: " + GetCodeName("TZASTAVENEPR", reason));
}

QDate LastDayToApply(const Letter& letter) {
  return Rows("select DUPLATIDO from FDOPARAM where FID = :ID", { { "ID", letter.Person["FID"] } })["DUPLATIDO"]
      .AsDay();
}

void OwesAdmissionFee(const Letter& letter) {
  QueryRows application = Application(letter);
  Impossible(IsAdmissionFeePaid(application["UPLATBA"].Text()), "má již zaplaceno");
  const int key = application["UIDENT"].AsInt();
  RequireElapsed(LastDayToPayAdmission(key), "lhůta k zaplacení");
  const QVariant onlyCourse = Value(R"(
    select 1 from DUAL
     where exists (select 1 from POPLATKY where PIDENT = :ID and TYP = 'XCZVZ' and VYROZUMENI = 'U' and STAV = 'S')
       and not exists (select 1 from POPLATKY where PIDENT = :ID and TYP like 'UPRIZ%' and STAV in ('S', 'X')))",
                                    { { "ID", key } });
  Impossible(!onlyCourse.isNull(), "dluží jen poplatek za celoživotní vzdělávání");
  const QString waived = WhyFeeIsNotOwed(key);
  Impossible(!waived.isEmpty(), waived);
  // The letter says that he had to pay some days after the last one for applications. By post one may come later.
  const QDate lastDay = LastDayToApply(letter);
  Impossible(lastDay.isValid() && application["UDPRIHL"].AsDay() > lastDay.addDays(kDaysOnTheWay),
             "přihláška byla podána až po lhůtě pro podávání přihlášek, která je u oboru do " + DateToText(lastDay));
}

// The day of posting is asked for in the dialog; the other installations rest on that of the application.
void AppliedLate(const Letter& letter) {
  const QDate deadline = LastDayToApply(letter);
  const LetterApplication application = ApplicationOf(letter.Person);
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

constexpr int kDaysToMend = 7;  // as the call says

// A list grows, and who was called with it before still has his days, or until the day that the call named. For a
// single one the user knows what else he lacks.
void IsNotBeingCalled(const Letter& letter) {
  if (!letter.Options.Bulk) return;
  QueryRows last = Rows(QString(R"(
    select DATUMODESLANI, DATUMDORUCENI, DATUMNEDORUCENI, POZNAMKA from DORUCOVANI d
     where %1 and TYPSOUBORU = :CODE and DATUMODESLANI is not null and %2 order by ID desc)")
                            .arg(OfEitherOffice(), NotCancelled("d")),
                        { { "ID", letter.Ident }, { "CODE", letter.Code } });
  if (last.Empty() || !last["DATUMNEDORUCENI"].IsNull()) return;
  const bool delivered = !last["DATUMDORUCENI"].IsNull();
  const QDate since = last[delivered ? "DATUMDORUCENI" : "DATUMODESLANI"].AsDay();
  const QDate until = since.addDays(kDaysToMend + (delivered ? 0 : kDaysOnTheWay));
  const QDate named = letter.Code == "VYZVPR" ? DateOf(last["POZNAMKA"].Text()) : QDate();
  Refuse(std::max(until, named) >= Clock().date(),
         "výzvu už má, odeslána " + DateToText(last["DATUMODESLANI"].AsDay()));
}

// In a list of those who were called some have mended them, also before the post had brought the call, or in another
// application or the study. Of a single one the user knows it.
void LeftDefects(const Letter& letter) {
  QueryRows call = DeliveredDefectNotice(letter.Ident);
  Impossible(call.Empty(), "nemá doručenou výzvu k odstranění vad");
  RequireNewestCall(call, kDaysToMend);
  RequireElapsed(LastDayOf(call["DATUMDORUCENI"].AsDay(), kDaysToMend), "lhůta z výzvy");
  if (!letter.Options.Bulk) return;
  const QDate answered =
      LastHandedInSince(ApplicationOf(letter.Person).Id,
                        call[call["DATUMODESLANI"].IsNull() ? "DATUMDORUCENI" : "DATUMODESLANI"].AsDate());
  Refuse(answered.isValid(), "po výzvě předložil přílohu, " + DateToText(answered));
}

// Who has passed is admitted, also before his documents are in, unless he was refused for them.
bool WasAdmittedByDean(const LetterPerson& applicant) {
  return IsAdmittingResult(applicant["VPR"]) && (applicant["PRIJAT"] == "A" || !IsRefusalMade(applicant["IDENT"]));
}

bool WasAdmitted(const LetterPerson& applicant) {
  if (applicant["ZASTAVENEPRIJRIZ"] == "A") return false;
  if (applicant["VPRDOPLNOVACI"] == "A" || IsOneOf(applicant["VPRPREZKUM"], "DPR")) return true;
  return WasAdmittedByDean(applicant);
}

void IsAdmitted(const Letter& letter) {  // as everybody is who has a study
  Refuse(WorksOnApplications() && !WasAdmitted(letter.Person), "nemá rozhodnutí o přijetí");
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
  const QString byFile = "select 1 from UZADOSTI z where z.ID = :ID and " + AnsweredFromFile("z", ":CODE");
  const bool answered = !Value(byFile, { { "ID", letter.RequestId }, { "CODE", letter.Code } }).isNull();
  RefuseRequest(letter, answered || WasDecisionSent(request), "už bylo vypraveno");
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

// ---- studies

bool HasEndedBy(const QString& reason, const Letter& letter) {
  return HasStudyState({ letter.Ident, "Z", reason, letter.Person["STAV"], letter.Person["ZSTAV"] });
}

void HasLeft(const Letter& letter) {  // for the reason that the letter names
  const QString reason = NezpKindCode(letter.Code);
  Impossible(!HasEndedBy(reason, letter),
             "neodpovidající stav studia/důvod zanechani, má být " + Quoted(GetCodeName("ZSTAV", reason)));
}

// A list of those who did not enrol may hold one whose study was ended although he had asked to interrupt it, or to
// leave.
void AskedForNothingElse(const Letter& letter) {
  if (!letter.Options.Bulk) return;
  const QString asked = WhyRequestComesFirst(letter.Ident.toInt(), Treated::MissedEnrolment);
  Refuse(!asked.isEmpty(), asked);
}

void PeriodHasElapsed(const Letter& letter) {
  const QDate last = DateOf(LastDayOfStudy(letter.Person));
  Impossible(last.isValid() && last >= Clock().date(), "maximální doba studia skončí až " + DateToText(last));
}

void HasDeclaredToLeave(const Letter& letter) {
  Refuse(!HasEndedBy(kLeftByDeclaration, letter), "nesprávný stav, nebo důvod zanechání studia");
  const QDate left = DateOf(letter.Person["DSTAV"]);  // when the declaration came
  Refuse(!left.isValid(), "nemá datum zanechání studia");
  Refuse(left > Clock().date(), "studia zanechá až " + DateToText(left));
}

void StudyHasNotEnded(const Letter& letter) {
  Refuse(WorksOnStudies() && IsEnded(letter.Person["STAV"]), "nemá odpovidající stav studia");
}

// The days of a call run from its delivery, or from its return. Without the records service only its dispatch is known.
QDate LastDayOfCall(Dataset& call, int days) {
  if (!call["KNOWN"].IsNull()) return LastDayOf(call["KNOWN"].AsDay(), days);
  const QDate sent = call["SENT"].AsDay();
  return LastDayOf(IsSpslActive() ? LastDayOf(sent, kDaysOnTheWay) : sent, days);
}

// Who has got the call has no more days of it when it is sent again.
QString GivesDays() {
  return QString(R"(
    (nvl(d.DATUMVYPRAVENI, d.DATUMODESLANI) is not null and %2
     and not exists (select 1 from DORUCOVANI o
                      where o.%1IDENT = d.%1IDENT and o.TYPSOUBORU = d.TYPSOUBORU and o.DATUMDORUCENI is not null
                        and %3)))")
      .arg(AgendaLetter(), NotCancelled("d"), IsRepetitionOf("d", "o"));
}

void HasBeenCalled(const Letter& letter) {
  QueryRows last = Rows(R"(
    select nvl(d.DATUMDORUCENI, d.DATUMNEDORUCENI) KNOWN, nvl(d.DATUMVYPRAVENI, d.DATUMODESLANI) SENT, v.SVDNYVYJADRENI
      from DORUCOVANI d left join STUD2VYZVA v on to_char(v.SVID) = d.POZNAMKA and v.SVSIDENT = d.SIDENT
     where d.SIDENT = :ID and d.TYPSOUBORU = 'VYZVY' and )" +
                            GivesDays() + " order by d.ID desc",
                        { { "ID", letter.Ident } });
  Refuse(last.Empty() || !WasCalledToComment(letter.Ident.toInt()), "nemá vypravenou výzvu v řízení o ukončení studia");
  RequireElapsed(LastDayOfCall(last, last["SVDNYVYJADRENI"].AsInt()),
                 last["KNOWN"].IsNull() ? "výzva ještě není doručená a lhůta z ní" : "lhůta z výzvy");
}

// Of the call in this procedure, which may have waited to leave, or was sent again.
QDateTime TimeOfCall(const QString& study) {
  return Value(R"(
    select max(case when KDY < nvl(DATUMVYPRAVENI, DATUMODESLANI) then KDY else nvl(DATUMVYPRAVENI, DATUMODESLANI) end)
      from DORUCOVANI d
     where SIDENT = :ID and TYPSOUBORU = 'VYZVY' and nvl(SPSLVYPRAVENIIDENT, '-') not like '%-%-%-v%' and )" +
                   NotCancelled("d"),
               { { "ID", study } })
      .toDateTime();
}

void IsStillToBeEnded(const Letter& letter) {
  const QString why = WhyEvaluateAgain(letter.Ident);
  Refuse(!why.isEmpty(), why);
  const QString goesOn = WhyGoesOn(letter.Ident.toInt(), TimeOfCall(letter.Ident));
  if (!letter.Options.Bulk) {  // he may have to leave for another reason
    Refuse(!goesOn.isEmpty() && !letter.Run.Preview() &&
               !AskYesNo(letter.Label() + "- " + goesOn + ".\r\nOpravdu má být jeho studium ukončeno", true),
           goesOn);
    return;
  }
  Refuse(letter.Person["STAV"] == "P", "má přerušené studium");
  const QString asked = WhyRequestComesFirst(letter.Ident.toInt(), Treated::Failed);
  Refuse(!asked.isEmpty(), asked);
  const bool forAnotherReason =
      !goesOn.isEmpty() && WhyGoesOnWithoutFailing(letter.Ident.toInt(), TimeOfCall(letter.Ident)).isEmpty();
  std::optional<bool>& ends = letter.Run.EndsWithoutFailing;
  if (forAnotherReason && !ends) {
    ends = AskYesNo(letter.Label() + "- " + goesOn +
                        ".\r\nPovinnosti akad. roku podle vyhodnocení plnil/a, výzvu tedy má z jiného důvodu.\r\n"
                        "Mají být studia takových studentů ukončena",
                    true);
  }
  Refuse(!goesOn.isEmpty() && !(forAnotherReason && *ends), goesOn);
}

// Whoever has left may want his contract again, but no run for a list makes it for him.
void MayStillStudy(const Letter& letter) {
  if (letter.Options.Bulk) StudyHasNotEnded(letter);
}

// The list may hold anybody, and the term of one who left or does not come may still stand at his study.
void IsInvitedToGraduation(const Letter& letter) {
  QueryRows study =
      Rows("select SSTAV, SDRUH, SDDIPL, SDIPLNE from STUDIUM where SIDENT = :ID", { { "ID", letter.Ident } });
  Refuse(study["SSTAV"].Text() != "A", "neabsolvoval");
  Refuse(!IsDegreeOrRigorous(study["SDRUH"].Text()), "tento druh studia promoci nemá");
  Refuse(study["SDIPLNE"].AsFlag(), "nezúčastní se promoce");
  const QDate ceremony = study["SDDIPL"].AsDay();
  Refuse(ceremony.isNull(), "nemá termín promoce");
  Refuse(ceremony < Clock().date(), "promoce už byla " + DateToText(ceremony));
}

// Another study may hold the subject, too. The qualification is one of the person.
void QualifiesAsNurse(const Letter& letter) {
  const LetterPerson& student = letter.Person;
  Refuse(!MayQualifyAsNurse(student["FAK"], student["DRUH"], student["ROC"].toInt()),
         "tuto způsobilost jeho studium nedává");
  Refuse(!Value("select 1 from KVALIFIKACE where QTYP = 'PRSE' and QOIDENT = :PERSON and QSIDENT <> :STUDY",
                { { "PERSON", student["OIDENT"] }, { "STUDY", letter.Ident } })
              .isNull(),
         "způsobilost už získal v jiném studiu");
}

void StudentsRequestIsDecided(const Letter& letter) {
  if (!WorksOnStudies()) return;
  QueryRows request = Rows("select VYSLEDEKF, STAV from SPREZKUMY where ID = :ID", { { "ID", letter.RequestId } });
  Refuse(request["VYSLEDEKF"].Text() == "X", "žádost není rozhodnutá");
  Refuse(request["STAV"].Text() == kRequestCancelled, "žádost je zrušená");
}

void OwesFee(const Letter& letter) {
  QueryRows fee = Rows("select * from POPLATKY where ID = :ID", { { "ID", letter.FeeId } });
  if (const QString why = WhyNoFeeCall(fee); !why.isEmpty()) throw LetterRefused{ "- " + why, why };
}

// A letter without a condition may be made for anybody. Those about a record of the person (a fee, a scholarship, an
// examination, a form of study on offer) look it up in their own code, and refuse who has none.
const std::map<QString, std::vector<Condition>>& Conditions() {
  static const std::vector<Condition> answersStudent{ StudentsRequestIsDecided };
  static const std::map<QString, std::vector<Condition>> all = {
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
    { "SMLOUVA", { IsAdmitted, ResultIsComputed, MayStillStudy } },
    { "STUDPOTV", { IsAdmittedWithVisa, ResultIsComputed } },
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
    // the end of a study
    { "NEZP01", { HasLeft, AskedForNothingElse } },
    { "NEZP02", { HasLeft, AskedForNothingElse } },
    { "PREK01", { HasLeft, PeriodHasElapsed } },
    { "SDELZS", { HasDeclaredToLeave } },
    { "ROZUKS", { StudyHasNotEnded, HasBeenCalled, IsStillToBeEnded } },
    { "POZVPROM", { IsInvitedToGraduation } },
    // answers to students
    { "ROZS", answersStudent },
    { "ROZSP", answersStudent },
    { "ROZPUP", answersStudent },
    { "ROZPOP", answersStudent },
    { "ROZOPR", answersStudent },
    { "ROZUP", answersStudent },
    { "USNEIS", answersStudent },
    { "SDELSZ", answersStudent },
    { "SDELZZ", answersStudent },
    // confirmations and records
    { "PRODLVIZ", { StudyHasNotEnded } },
    { "PRSE", { QualifiesAsNurse } },
    { "ZKPOTV", {} },
    { "INFOS", {} },
    { "VYZVRL", {} },
    { "2_SLPO", {} },
    // money
    { "VYZVP1", { OwesFee } },
    { "VYZVP2", { OwesFee } },
    { "ROZP", {} },
    { "ROZS04", { StudyHasNotEnded } },
    { "ROZS12", {} },
    { "ROZS12Z", {} },
    { "ROZSPHD", {} },
    { "ROZSPHDZ", {} },
  };
  return all;
}

}  // namespace

void RequireTrue(const Letter& letter) {
  const auto found = Conditions().find(letter.Run.Request.Code);
  if (found == Conditions().end())
    throw Error("Pro písemnost " + letter.Run.Request.Code + " není určeno, komu patří.");
  for (const Condition condition : found->second) condition(letter);
}

QDate LastDayToComment(const QString& application) {
  constexpr int kDaysToComment = 5;  // as the call says
  QueryRows call = Rows(R"(
    select nvl(DATUMDORUCENI, DATUMNEDORUCENI) KNOWN, nvl(DATUMVYPRAVENI, DATUMODESLANI) SENT from DORUCOVANI d
     where UIDENT = :ID and TYPSOUBORU = 'VYZVOP' and )" +
                            GivesDays() + " order by ID desc",
                        { { "ID", application } });
  return call.Empty() ? QDate() : LastDayOfCall(call, kDaysToComment);
}

// What the others tell follows from a request, a fee or a result, or the letter itself may have changed the study. For
// them domain/documents/dispatch/outdated_letters compares.
static bool HoldsUntilDispatch(const QString& code) {
  static const QStringList codes{ "USNENP", "USNEPP",  "USNEZP",  "USNEZR",   "USNEZPO",  "SDELPNR", "VYZVOV",
                                  "VYZVPR", "NABFOST", "SMLOUVA", "STUDPOTV", "POZVPROM", "PRODLVIZ" };
  return codes.contains(code);
}

QString WhyNoLongerTrue(const OutgoingDocument& document) {
  const bool applicant = WorksOnApplications();
  const QString table = applicant ? document.To.Archived ? "AUCHA" : "NUCHA" : "STUD";
  QueryRows row =
      Rows("select * from " + table + " where " + AgendaLetter() + "IDENT = :ID", { { "ID", document.To.Ident } });
  if (row.Empty()) return {};
  if (applicant && !document.To.Archived) {
    const QString why = WhyUntrue({ document.Type, row, InvitedParts::OfCode(document.Type) });
    if (!why.isEmpty()) return why;
  }
  QueryRows made =
      Rows("select KDY, IMPORTFILENAME, ID_ZADOSTI from DORUCOVANI where ID = :ID", { { "ID", document.Id } });
  // Of one whose study has ended it is evaluated no more, and he asks for nothing. Who asks for something while his
  // letter waits is treated as in a run for a list. Made again for him alone, it leaves.
  const bool restsOnFulfilment = document.Type == "VYZVY" || document.Type == "ROZUKS";
  if ((restsOnFulfilment || IsCallDocument(document.Type)) && !IsEnded(row["SSTAV"].Text())) {
    // A call may be made in spite of a passed subject, a decision may not.
    const QDateTime since = document.Type == "VYZVY" ? made["KDY"].AsDate() : QDateTime();
    QString why = restsOnFulfilment ? WhyEvaluateAgain(document.To.Ident, since) : QString();
    if (why.isEmpty() && !made["KDY"].IsNull()) {
      why = WhyRequestComesFirst(document.To.Ident.toInt(),
                                 restsOnFulfilment ? Treated::Failed : Treated::MissedEnrolment, made["KDY"].AsDate());
    }
    if (!why.isEmpty()) return why;
  }
  if (IsCallDocument(document.Type)) {
    DocumentPerson student(document.To.Ident);
    const QString call = Value("select POZNAMKA from DORUCOVANI where ID = :ID", { { "ID", document.Id } }).toString();
    return DefaultIfEmpty(WhyNotCalled(student, document.Type, false), WhyNotCalledNow(ReadStudentCall(call)));
  }
  if (!made["IMPORTFILENAME"].IsNull() || !HoldsUntilDispatch(document.Type)) return {};
  const LetterRequest request{ .Code = document.Type, .RequestId = made["ID_ZADOSTI"].Text() };
  LetterRun run{ request, row, {} };
  try {
    RequireTrue({ run });
  } catch (const LetterRefused& refused) {
    return QString(refused.Why).remove("není možné vygenerovat").remove(QRegularExpression("^[- ]+"));
  }
  return {};
}
