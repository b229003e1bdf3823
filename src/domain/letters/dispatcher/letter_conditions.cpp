#include "domain/letters/dispatcher/letter_conditions.h"

#include <QRegularExpression>

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/document_person.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/delivery/ended_study.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "domain/fees/fee_letters.h"
#include "domain/letters/calls/call_records.h"
#include "domain/letters/calls/going_on.h"
#include "domain/letters/calls/who_is_called.h"
#include "domain/letters/dispatcher/admission_conditions.h"
#include "domain/letters/dispatcher/applicant_conditions.h"
#include "domain/letters/dispatcher/letter_run.h"
#include "domain/letters/student/student_confirmations.h"
#include "domain/letters/student/withdrawal_notices.h"
#include "domain/requests/review_request_rules.h"
#include "domain/requests/study_requests.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/records_service_use.h"

QString OfEitherOffice() {
  // Joined by "or" they would read the whole table for each person of a list.
  return QString("d.ID in (select ID from DORUCOVANI where %1IDENT = :ID union all select ID from DORUCOVANI where %2)")
      .arg(AgendaLetter(), WorksOnApplications() ? "SIDENT in (select USIDENT from PRIHLASKA where UIDENT = :ID)"
                                                 : "UIDENT in (select UIDENT from PRIHLASKA where USIDENT = :ID"
                                                   " union all select UIDENT from AUCHA where USIDENT = :ID)");
}

void Refuse(bool refused, const QString& why) {
  if (refused) throw LetterRefused{ "- " + why };
}

void Impossible(bool refused, const QString& why) {
  if (refused) throw LetterRefused{ "není možné vygenerovat - " + why };
}

void RequireElapsed(const QDate& lastDay, const QString& period) {
  Impossible(lastDay.isValid() && Clock().date() <= lastDay, period + " ještě běží, do " + DateToText(lastDay));
}

QDate LastDayOf(const QDate& begins, int days) { return NextWorkingDay(begins.addDays(days)); }

void StudyHasNotEnded(const Letter& letter) {
  Refuse(WorksOnStudies() && IsEnded(letter.Person["STAV"]), "nemá odpovidající stav studia");
}

// Whoever has left may want his contract again, but no run for a list makes it for him.
void MayStillStudy(const Letter& letter) {
  if (letter.Options.Bulk) StudyHasNotEnded(letter);
}

namespace {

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

// The list of those who have left may hold whole courses, which end without a declaration of anybody.
void HasDeclaredToLeave(const Letter& letter) {
  Refuse(letter.Options.Bulk && !IsDegreeStudy(letter.Person["DRUH"]), "tento druh studia nekončí prohlášením");
  Refuse(!HasEndedBy(kLeftByDeclaration, letter), "nesprávný stav, nebo důvod zanechání studia");
  const QDate left = DateOf(letter.Person["DSTAV"]);  // when the declaration came
  Refuse(!left.isValid(), "nemá datum zanechání studia");
  Refuse(left > Clock().date(), "studia zanechá až " + DateToText(left));
}

// The days of a call run from its delivery, or from its return. Without the records service only its dispatch is known,
// and only what was posted is on the way.
QDate LastDayOfCall(Dataset& call, int days) {
  if (!call["KNOWN"].IsNull()) return LastDayOf(call["KNOWN"].AsDay(), days);
  const QDate sent = call["SENT"].AsDay();
  const bool posted = IsSpslActive() || !call["DATUMVYPRAVENI"].IsNull();
  return LastDayOf(posted ? LastDayOf(sent, kDaysOnTheWay) : sent, days);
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
    select nvl(d.DATUMDORUCENI, d.DATUMNEDORUCENI) KNOWN, nvl(d.DATUMVYPRAVENI, d.DATUMODESLANI) SENT, v.SVDNYVYJADRENI,
           d.DATUMVYPRAVENI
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
     where SIDENT = :ID and TYPSOUBORU = 'VYZVY' and )" +
                   IsFirstDispatch("d") + " and " + NotCancelled("d"),
               { { "ID", study } })
      .toDateTime();
}

void IsStillToBeEnded(const Letter& letter) {
  const QString why = WhyEvaluateAgain(letter.Ident);
  Refuse(!why.isEmpty(), why);
  const QString goesOn = WhyGoesOn(letter.Ident.toInt(), TimeOfCall(letter.Ident)),
                asked = WhyRequestComesFirst(letter.Ident.toInt(), Treated::Failed);
  if (!letter.Options.Bulk) {  // he may have to leave for another reason
    const QString doubt = DefaultIfEmpty(goesOn, asked);
    Refuse(!doubt.isEmpty() && !letter.Run.Preview() &&
               !AskYesNo(letter.Label() + "- " + doubt + ".\r\nOpravdu má být jeho studium ukončeno", true),
           doubt);
    return;
  }
  Refuse(letter.Person["STAV"] == "P", "má přerušené studium");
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

// The office takes a decision back when the dean lets somebody go on. It may also have cancelled all for a mistake.
void IsNotTakenBack(const Letter& letter) {
  if (!letter.Options.Bulk) return;
  const QDate made = Value(R"(
    select max(d.KDY) from DORUCOVANI d
     where d.SIDENT = :ID and d.TYPSOUBORU = 'ROZUKS' and d.KDY >= :CALLED and not )" +
                               NotCancelled("d") + R"(
       and not exists (select 1 from DORUCOVANI n
                        where n.SIDENT = d.SIDENT and n.TYPSOUBORU = d.TYPSOUBORU and n.ID > d.ID))",
                           { { "ID", letter.Ident }, { "CALLED", TimeOfCall(letter.Ident) } })
                         .toDate();
  if (!made.isValid()) return;
  const QString why = "rozhodnutí o ukončení studia ze dne " + DateToText(made) + " bylo stornováno";
  std::optional<bool>& again = letter.Run.DecidesAgain;
  if (!again)
    again = AskYesNo(letter.Label() + "- " + why + ".\r\nMají být studia takových studentů přesto ukončena", true);
  Refuse(!*again, why);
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
  QueryRows request = Rows("select * from SPREZKUMY where ID = :ID", { { "ID", letter.RequestId } });
  Refuse(request["VYSLEDEKF"].Text() == "X" && !IsDecided(request), "žádost není rozhodnutá");
  Refuse(request["STAV"].Text() == kRequestCancelled, "žádost je zrušená");
}

void OwesFee(const Letter& letter) {
  QueryRows fee = Rows("select * from POPLATKY where ID = :ID", { { "ID", letter.FeeId } });
  if (const QString why = WhyNoFeeCall(fee); !why.isEmpty()) throw LetterRefused{ "- " + why, why };
}

LetterConditions StudyLetterConditions() {
  const std::vector<Condition> answersStudent{ StudentsRequestIsDecided };
  return {
    // the end of a study
    { "NEZP01", { HasLeft, AskedForNothingElse } },
    { "NEZP02", { HasLeft, AskedForNothingElse } },
    { "PREK01", { HasLeft, PeriodHasElapsed } },
    { "SDELZS", { HasDeclaredToLeave } },
    { "ROZUKS", { StudyHasNotEnded, HasBeenCalled, IsStillToBeEnded, IsNotTakenBack } },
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
}

// A letter without a condition may be made for anybody. Those about a record of the person (a fee, a scholarship, an
// examination, a form of study on offer) look it up in their own code, and refuse who has none.
const LetterConditions& Conditions() {
  static const LetterConditions all = [] {
    LetterConditions conditions = StudyLetterConditions();
    conditions.merge(AdmissionLetterConditions());
    return conditions;
  }();
  return all;
}

}  // namespace

void RequireTrue(const Letter& letter) {
  const auto found = Conditions().find(letter.Run.Request.Code);
  if (found == Conditions().end())
    throw Error("Pro písemnost " + letter.Run.Request.Code + " není určeno, komu patří.");
  for (const Condition condition : found->second) condition(letter);
}

static QDate LastDayToComment(const QString& application) {
  constexpr int kDaysToComment = 5;  // as the call says
  QueryRows call = Rows(R"(
    select nvl(DATUMDORUCENI, DATUMNEDORUCENI) KNOWN, nvl(DATUMVYPRAVENI, DATUMODESLANI) SENT, DATUMVYPRAVENI
      from DORUCOVANI d
     where UIDENT = :ID and TYPSOUBORU = 'VYZVOP' and )" +
                            GivesDays() + " order by ID desc",
                        { { "ID", application } });
  return call.Empty() ? QDate() : LastDayOfCall(call, kDaysToComment);
}

AppellantsTime TimeOfAppellant(const QString& application) {
  const AppellantsTime comment{ LastDayToComment(application), "se může k podkladům rozhodnutí vyjádřit",
                                "se odvolatel mohl k podkladům vyjádřit" },
      mending{ LastDayToMendAppeal(application), "může odvolání doplnit", "odvolatel mohl odvolání doplnit" };
  return mending.Last > comment.Last ? mending : comment;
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
