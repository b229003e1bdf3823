/*
 * Answers questions about applicants' requests in two ways: as pieces of SQL that are spliced into
 * larger statements, and as verdicts on one row or application. Many statements rest on
 * RequestInForce, which leaves out cancelled requests, and on ResultOf, which lets a review
 * replace the refusal. The later half works on the row being edited: AccessToRequest decides which
 * fields are open, DropUndecidedDates and MissingInRequest ask it again so that they agree with
 * it, and WhyNoSuchRequest looks for a request that bars this one. The database is only read here;
 * changes go to the row in hand.
 */
#include "domain/requests/request_rules.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_symbols_and_dates.h"
#include "domain/fees/payment_records.h"
#include "domain/letters/invitations/invitation.h"
#include "domain/services/records_service/service_gate.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

// One setting names the faculty that reviews requests of every type, the other a faculty that does
// so for type M alone. For any type but M the second setting is never looked at.
bool IsFacultyReviewingRequest(const QString& faculty, const QString& requestType) {
  return SameCode(Settings().FacultyReviewingAllRequests, faculty) ||
         (requestType == "M" && SameCode(Settings().FacultyReviewingTypeMRequests, faculty));
}

// A document without a file is not marked: it loses its owner. That may also be done because the scan has come, which
// then stands for the request in the list of documents. A bad scan is cancelled beside the main document of its type
// that replaces it.
QString RequestInForce(const QString& request) {
  // An attachment with none of these three keys has lost its owner. If the main document was
  // cancelled, only another main document with the same UPPAPLIKACE keeps the request in force; if
  // it merely lost its owner, any owned attachment of the request that is not cancelled will do. A
  // copy is judged by its original's documents too. A request without a main document stays in
  // force. The alias passed in must not be main, scan or sent, or the inner tables would hide it.
  const QString owner = "coalesce(%1.UPUIDENT, %1.UPSIDENT, %1.UPUWEBID)";
  return QString(R"((not exists (select 1 from UPPRILOHA main
              where main.UPZADOST in (%1.ID, nvl(%1.IDRODIC, %1.ID)) and main.UPPARENT = main.UPPID
                and (main.UPSTORNO = 'T' or %2 is null)
                and not exists (select 1 from UPPRILOHA scan
                                 where scan.UPZADOST = main.UPZADOST and %3 is not null
                                   and nvl(scan.UPSTORNO, '-') <> 'T'
                                   and (scan.UPPARENT = scan.UPPID and scan.UPPAPLIKACE = main.UPPAPLIKACE
                                        or nvl(main.UPSTORNO, '-') <> 'T')))
      or %4))")
      .arg(request, owner.arg("main"), owner.arg("scan"),
           DecisionSent(request + ".ID", "decode(" + request + ".TYP, 'U', 'ROZHUP', 'N', 'ROZHNT', 'M', 'ROZHMO')"));
}

QString FollowsOriginal(const QString& request) {
  // IDRODIC may hold the row's own key, and such a row is no copy, hence the comparison of the two
  // keys. The file that must be open is that of the original's application, not of the copy's.
  return QString(R"(exists (select 1 from UZADOSTI original join PRIHLASKA o on o.UIDENT = original.UIDENT
                             where original.ID = %1.IDRODIC and original.ID <> %1.ID and %2))")
      .arg(request, OpenFileCondition("o."));
}

// The faculty's, or that of the appeal against its refusal.
static QString ResultOf(const QString& request) {
  // A refused or stopped request under review counts as undecided until the review has its result:
  // VYSLEDEKZ 'Z' with PREZKUM 'A' and an empty VYSLEDEKPR gives 'X', and 'S' once the review
  // grants it. A request that the faculty granted stays 'S' whatever the review columns hold.
  return QString(R"(
  case when %1.PREZKUM = 'A' and %1.VYSLEDEKZ in ('Z', 'K') then nvl(%1.VYSLEDEKPR, 'X') else nvl(%1.VYSLEDEKZ, 'X') end)")
      .arg(request);
}

// The results come as a ready list of quoted codes, since they go into the statement as text. The
// application may be a column or a bind variable.
static QString HasRequest(const QString& application, const QString& type, const QString& results) {
  return QString(R"(exists (select 1 from UZADOSTI asked
              where asked.UIDENT = %1 and asked.TYP = '%2' and %4 in (%5) and %3))")
      .arg(application, type, RequestInForce("asked"), ResultOf("asked"), results);
}

// Whoever is refused still has time to pay, or to come himself. He cannot know of it before it is entered, which may be
// weeks after its day.
static QString IsOpenOrJustRefused(const QString& application, const QString& type) {
  // The days run from the later of the day of the result and the day of entry: refused on 1 March
  // but entered on 10 March, they start on 10 March. The day of a review takes the place of the
  // faculty's. The inner nvl is needed because greatest gives null as soon as one argument is
  // null. Only dates are compared, so a stopped request gets the same days as a refused one.
  const QString justRefused = R"(exists (select 1 from UZADOSTI refused
              where refused.UIDENT = %1 and refused.TYP = '%2'
                and trunc(greatest(nvl(refused.DVYSLEDEKPR, refused.DVYSLEDEKZ),
                                   nvl(refused.DT, refused.DVYSLEDEKZ))) + %3 >= trunc(sysdate) and %4))";
  // The outer brackets let callers put "and" or "not" around the condition. A granted request
  // counts as open here just as an undecided one does.
  return "(" + HasRequest(application, type, "'X', 'S'") + " or " +
         justRefused.arg(application, type).arg(kDaysToPay).arg(RequestInForce("refused")) + ")";
}

QString IsFeeWaiverOpen(const QString& application) { return IsOpenOrJustRefused(application, "R"); }

QString IsDistanceEnrolmentOpen(const QString& application) { return IsOpenOrJustRefused(application, "Z"); }

QString IsDistanceEnrolmentUngranted(const QString& application) {
  // The open condition includes granted requests, so these are taken out again. What remains is a
  // request still undecided or refused a few days ago, with no granted one beside it.
  return "(" + IsDistanceEnrolmentOpen(application) + " and not " + HasRequest(application, "Z", "'S'") + ")";
}

// Where the faculty keeps the fees, he has not been told what to pay: his may have lacked its price, or a clerk has
// cancelled it. The stop of an admission cancels it, too.
static QString HasNothingToPay(const QString& application) {
  // In the last line "and" binds before "or": VYROZUMENI is asked of type XCZVZ alone, while a fee
  // whose type begins with UPRIZ counts without it.
  return QString(R"(exists (
    select 1 from PRIHLASKA a
     where a.UIDENT = %1 and nvl(a.UZASTAVENEPRIJRIZ, 'N') <> 'A' and a.UFAK in %2
       and not exists (select 1 from POPLATKY
                        where PIDENT = a.UIDENT and STAV in ('S', 'F')
                          and (TYP like 'UPRIZ%' or TYP = 'XCZVZ' and VYROZUMENI = 'U'))))")
      .arg(application, FacultiesWithAdmissionFees());
}

QString WhyFeeIsNotOwed(int application) {
  // The conditions are tried in turn and the first that holds gives the reason, so a missing fee
  // is reported even if a waiver is open as well. Selecting from DUAL turns a condition on an
  // application into a question with one row or none.
  const QVariantMap values{ { "ID", application } };
  if (!Value("select 1 from DUAL where " + HasNothingToPay(":ID"), values).isNull())
    return "nemá platný poplatek za přijímací řízení. Má-li platit, doplňte mu ho";
  if (!Value("select 1 from DUAL where " + MayHavePaidAdmission(":ID"), values).isNull())
    return "předložil doklad o zaplacení, na spárování čeká platba, která může být za něj, nebo je poplatek už uhrazen";
  const QVariant open = Value("select 1 from DUAL where " + IsFeeWaiverOpen(":ID"), values);
  return open.isNull()
             ? QString()
             : QString("žádost typu %1 čeká na výsledek, bylo jí vyhověno, nebo od zamítnutí neuplynulo %2 dnů")
                   .arg(Quoted(GetCodeName("TZADOSTI", "R")))
                   .arg(kDaysToPay);
}

QString StaysStoppedAsUnpaid(int application) {
  const QVariant stopped =
      Value("select 1 from PRIHLASKA where UIDENT = :ID and UZASTAVENEPRIJRIZ = 'A' and UDUVODZASTAVENI = 'P'",
            { { "ID", application } });
  return stopped.isNull() ? QString() : "přijímací řízení zůstává zastavené pro nezaplacený poplatek";
}

QString StaysRefused(int application) {
  // If several requests are refused, max picks one to be named: of M and U it is U. A refusal that
  // is still under review, or was overturned by it, does not count, since ResultOf no longer gives
  // 'Z' for it.
  const QVariant type =
      Value("select max(z.TYP) from UZADOSTI z where z.UIDENT = :ID and z.TYP in ('M', 'N', 'R', 'U') and " +
                ResultOf("z") + " = 'Z' and " + RequestInForce("z"),
            { { "ID", application } });
  return type.isNull() ? QString()
                       : "žádost typu " + Quoted(GetCodeName("TZADOSTI", type.toString())) +
                             " zůstává zamítnutá. Týká-li se jí odvolání, opravte i její výsledek";
}

bool MissesInvitation(int application) {
  // Passing "%1" for itself keeps that place open, so the same text can be filled in twice below,
  // once for this application and once for the others. The others are those of the same faculty,
  // year and UOBOR; if none of them was invited, nothing is missed.
  const QString invited = QString(R"(exists (select 1 from DORUCOVANI d
                                      where d.UIDENT = %1.UIDENT and d.TYPSOUBORU in ('%2') and %3))")
                              .arg("%1", kExaminationInvitations.join("', '"), NotCancelled("d"));
  return !Value("select 1 from PRIHLASKA own where own.UIDENT = :ID and not " + invited.arg("own") + R"(
             and exists (select 1 from PRIHLASKA other
                          where other.UFAK = own.UFAK and other.USKR = own.USKR and other.UOBOR = own.UOBOR and )" +
                    invited.arg("other") + ")",
                { { "ID", application } })
              .isNull();
}

QDate LastHandedInSince(const QString& application, const QDateTime& since) {
  // The attachments are reached through all applications of the person at the same faculty in the
  // same year, and through the study of each. If nothing was handed in, max gives null and the
  // date returned is invalid.
  return Value(R"(
    select max(UPPDVLOZENI)
      from PRIHLASKA own
      join PRIHLASKA a on a.UOIDENT = own.UOIDENT and a.UFAK = own.UFAK and a.USKR = own.USKR
      join UPPRILOHA on UPUIDENT = a.UIDENT or UPSIDENT = a.USIDENT
     where own.UIDENT = :ID and UPPDVLOZENI >= :SINCE and nvl(UPSCHVALENO, 'N') <> 'Z' and UPSTORNO is null)",
               { { "ID", application }, { "SINCE", since } })
      .toDate();
}

QString DecisionLetterOf(const QString& requestType) {
  static const QMap<QString, QString> letters{
    { "U", "ROZHUP" }, { "M", "ROZHMO" }, { "N", "ROZHNT" }, { "P", "SDELPNR" }
  };
  // Only the first letter of the type decides. A type outside the table gives an empty code, which
  // callers take as "no letter".
  return letters.value(requestType.left(1));
}

bool AnswersRequest(const QString& letterCode, const QString& requestType) {
  // The two calls are bound to types directly, other letters through the decision letter of the
  // type. The test for an empty code matters: type R has no decision letter, so an empty code
  // would otherwise match it.
  if (letterCode == "VYZVOO") return IsOneOf(requestType, "PR");
  if (letterCode == "VYZVOPR") return IsOneOf(requestType, "U");
  return !letterCode.isEmpty() && letterCode == DecisionLetterOf(requestType);
}

static bool WasGranted(const QString& application, const QString& type, const QDateTime& since) {
  // An invalid time is bound as null, which switches the time condition off. Otherwise either the
  // entry or the result must be later: granted on 1 May and entered on 10 May, a request counts
  // for a time of 5 May. As max gives one row even when nothing fits, the value is tested for
  // null.
  return !Value(
              R"(
            select max(ID) from UZADOSTI z
             where UIDENT = :ID and TYP = :TYPE
               and (:SINCE is null or DT > :SINCE or nvl(DVYSLEDEKPR, DVYSLEDEKZ) > :SINCE) and )" +
                  ResultOf("z") + " = 'S' and " + RequestInForce("z"),
              { { "ID", application }, { "TYPE", type }, { "SINCE", since.isValid() ? QVariant(since) : QVariant() } })
              .isNull();
}

bool IsExaminationWaived(const QString& application, const QDateTime& since) {
  return WasGranted(application, "U", since);
}

bool IsSubstituteTermGranted(const QString& application, const QDateTime& since) {
  return WasGranted(application, "N", since);
}

bool IsFeeWaived(const QString& application) { return WasGranted(application, "R", {}); }

static bool IsAwaited(const QString& application, const QString& type) {
  // A refused request whose review has no result yet is awaited again, because ResultOf turns it
  // back to 'X'.
  return !Value("select max(ID) from UZADOSTI z where UIDENT = :ID and TYP = :TYPE and " + ResultOf("z") +
                    " = 'X' and " + RequestInForce("z"),
                { { "ID", application }, { "TYPE", type } })
              .isNull();
}

bool IsSubstituteTermAwaited(const QString& application) { return IsAwaited(application, "N"); }

bool IsExaminationWaiverAwaited(const QString& application) { return IsAwaited(application, "U"); }

QString DecisionSent(const QString& request, const QString& letter) {
  // Both arguments are pieces of SQL, not values: a column, a bind variable or a decode. A letter
  // that was written but has no day of sending does not count.
  return QString(R"(
    exists (select 1 from DORUCOVANI sent
             where sent.ID_ZADOSTI = %1 and sent.TYPSOUBORU = %2 and sent.DATUMODESLANI is not null and %3))")
      .arg(request, letter, NotCancelled("sent"));
}

// As the programs have no refusal of a waiver, it is that of another request which was refused or stopped by then.
QString AnsweredFromFile(const QString& request, const QString& letter) {
  // A letter without a request is credited to this one if it is not older than the request and no
  // other request of the same type could claim it. Say another was refused on 3 May and has no
  // sent letter of its own: a letter of 5 May may belong to that one, so it proves nothing here.
  // Once the other has its own letter, it no longer stands in the way. The alias passed in must
  // not be own, other or sent.
  return QString(R"(
    exists (select 1 from DORUCOVANI own
             where own.UIDENT = %1.UIDENT and own.TYPSOUBORU = %2 and own.ID_ZADOSTI is null
               and own.DATUMODESLANI is not null and own.KDY >= %1.DZADOST and %3
               and not exists (select 1 from UZADOSTI other
                                where other.UIDENT = %1.UIDENT and other.TYP = %1.TYP and other.ID <> %1.ID
                                  and other.VYSLEDEKZ in ('Z', 'K') and other.DVYSLEDEKZ <= own.KDY and not %4)))")
      .arg(request, letter, NotCancelled("own"), DecisionSent("other.ID", letter));
}

static bool WasAnswerSent(Dataset& request, const QString& requests) {
  // The letter follows the type as it was stored, not one just chosen in the window and not yet
  // saved. The condition passed in must use the alias z and the variable :ID.
  return !Value("select max(z.ID) from UZADOSTI z where " + requests + " and (" + DecisionSent("z.ID", ":CODE") +
                    " or " + AnsweredFromFile("z", ":CODE") + ")",
                { { "ID", request["ID"].Value() }, { "CODE", DecisionLetterOf(request["TYP"].OldText()) } })
              .isNull();
}

bool WasDecisionSent(Dataset& request) { return WasAnswerSent(request, "z.ID = :ID"); }

bool WasResultSent(Dataset& request) { return WasAnswerSent(request, "(z.ID = :ID or z.IDRODIC = :ID)"); }

// ---- what may be changed

static bool FromFilingOffice(Dataset& request) { return !request["SPSLPODID"].IsNull(); }

static bool IsReviewed(Dataset& request) {
  return DefaultIfEmpty(request["VYSLEDEKPR"].Text(), kUndecided) != kUndecided;
}

// As long as this holds, the review has left nothing that would be lost when a flag is taken back.
// POZNAMKAPR and DPREZKUM are not looked at here; the appeal flag asks for them separately.
static bool ReviewUntouched(Dataset& request) {
  return !IsReviewed(request) && request["CJPR"].IsNull() && request["ODUVODNENIPR"].IsNull() &&
         request["DVYSLEDEKPR"].IsNull();
}

static bool IsDecidedWhole(Dataset& request) {
  static const char* const needed[] = { "CJZ", "TYP", "ODUVODNENIZ", "DZADOST", "DVYSLEDEKZ" };
  return request["VYSLEDEKZ"].Text() != kUndecided &&
         std::ranges::none_of(needed, [&](const char* column) { return request[column].IsNull(); });
}

// While the records service is in use, appeals come from there.
static bool MayChooseType(Dataset& request) {
  // Types other than J and P may be chosen freely, except R, which is fixed. J and P are free
  // while the service is not in use; when it is, J is closed, and P stays open only where all the
  // conditions of the last line hold.
  const QString type = request["TYP"].Text();
  if (type == "R") return false;
  if (!IsOneOf(type, "JP") || !IsSpslActive()) return true;
  return type == "P" && AtUniversity() && IsOneOf(AgendaLetter(), "SU") &&
         GetFacultyParams(CurrentFaculty).pmSPSLPovolZADOSTP && !FromFilingOffice(request);
}

RequestAccess AccessToRequest(Dataset& request, const RequestFacts& facts) {
  // A window that only shows the request gets the default, in which every field is closed.
  if (facts.ReadOnly) return {};
  const QString type = request["TYP"].Text(), result = request["VYSLEDEKZ"].Text();
  const bool passed = request["PREDANO"].AsFlag(), reviewed = request["PREZKUM"].AsFlag();
  const bool appealed = reviewed || (type == "P" && passed);  // the rectorate decides on such an appeal
  const bool facultyDecides = type == "J" && !passed;         // until it hands the request over
  RequestAccess may;
  may.Reference = !reviewed && !facts.Numbered;
  may.Type = !appealed && MayChooseType(request);
  may.Need = !reviewed;
  // The application takes the day of an appeal that was entered by hand from here, and nowhere else can it be put
  // right.
  may.Received = !reviewed || (type == "P" && !passed && !FromFilingOffice(request) && ReviewUntouched(request));
  const bool follows = type == "P" && facts.AppealDecided;
  may.Result = !appealed && !follows && type != "F";
  // Undecided requests have no date of result, except type J before it is handed over: there the
  // date may be filled in while the result is still 'X'. DropUndecidedDates relies on this line to
  // know which dates to keep.
  may.ResultDate = facultyDecides || (!appealed && !follows && result != kUndecided);
  may.Reasons = !appealed || facultyDecides;
  // The flag can be set once the faculty's decision is complete. It can be taken back only with
  // the right to write, before the request is passed on and while no column of the review is
  // filled.
  may.AppealFlag = appealed ? CurrentRights.MayWrite(tbNUCHA) && !passed && ReviewUntouched(request) &&
                                  request["POZNAMKAPR"].IsNull() && request["DPREZKUM"].IsNull()
                            : IsDecidedWhole(request);
  may.PassedFlag = reviewed && ReviewUntouched(request) && !(AtUniversity() && passed && IsOneOf(type, "JP"));
  may.Defects = true;
  // The stored values are asked, so what is changed in the window does not open or close this
  // field before a save.
  may.Premature = request["PREDANO"].OldValue() != "A" && request["VYSLEDEKZ"].OldText() != kGranted &&
                  (facts.IsNew ? facts.Docked : type == "P" && facts.NewestAppeal);
  // This has to stay last, since it overrides what was worked out above. For type P facultyDecides
  // is false, so an appeal from the filing office has its reasons, result and date closed; type J
  // keeps them open until it is handed over.
  if (FromFilingOffice(request) && IsOneOf(type, "JP")) {
    may.Type = may.Reference = may.AppealFlag = may.Received = false;
    may.Reasons = may.Result = may.ResultDate = facultyDecides;
    may.PassedFlag = may.PassedFlag && facultyDecides;
  }
  return may;
}

static void Clear(Dataset& request, std::initializer_list<const char*> columns) {
  for (const char* column : columns) {
    if (!request[column].IsNull()) request[column].Clear();
  }
}

void DropUndecidedDates(Dataset& request, const RequestFacts& facts) {
  // With result 'X', type M loses its date, as AccessToRequest closes the field, while a type J
  // that is not yet passed keeps it.
  if (request["VYSLEDEKZ"].Text() == kUndecided && !AccessToRequest(request, facts).ResultDate)
    Clear(request, { "DVYSLEDEKZ" });
  if (!IsReviewed(request)) Clear(request, { "DVYSLEDEKPR" });
}

void DropReview(Dataset& request, const RequestFacts& facts) {
  // A review is kept while PREZKUM is set, with one exception: the request is not passed on, this
  // workplace works for all faculties, and the faculty reviews such requests itself. Then the
  // columns are emptied although the flag stands.
  const bool ofFaculty = !request["PREDANO"].AsFlag() && WorksForAllFaculties() &&
                         IsFacultyReviewingRequest(facts.Faculty, request["TYP"].Text());
  if (request["PREZKUM"].AsFlag() && !ofFaculty) return;
  Clear(request, { "CJPR", "DPREZKUM", "DVYSLEDEKPR", "ODUVODNENIPR", "POZNAMKAPR" });
  // The result goes back to undecided instead of being emptied, unlike the other columns of the
  // review.
  if (IsReviewed(request)) request["VYSLEDEKPR"].Set(kUndecided);
}

// ---- the detail of a substitute date

SubstituteDetail DetailOf(Dataset& request) {
  SubstituteDetail detail;
  const QString stored = request["VYSLEDEKN"].Text(), date = DateToText(request["DVYSLEDEKN"].AsDay());
  const bool noObjection = IsOneOf(request["VYSLEDEKZ"].Text(), "SX");
  // The stored number is the position in SubstituteDetail::Choice, so the order of that
  // enumeration must not change. Without a stored number a granted or undecided request gets
  // NoObjection, others AfterRegularDate.
  detail.Chosen = !stored.isEmpty() ? stored.toInt()
                  : noObjection     ? SubstituteDetail::NoObjection
                                    : SubstituteDetail::AfterRegularDate;
  // There is one date column for two fields, and the choice tells which of them it fills. With a
  // stored 3 it is SubstituteDate; with 2 neither is filled.
  if (detail.Chosen == SubstituteDetail::AfterRegularDate) detail.RegularDate = date;
  if (detail.Chosen == SubstituteDetail::AfterSubstituteDate) detail.SubstituteDate = date;
  return detail;
}

void FollowResult(SubstituteDetail& detail, const QString& result, bool isNew) {
  if (isNew) detail = {};
  // The typed dates survive a change away from refused. When the result returns to refused, they
  // decide the choice: a filled SubstituteDate brings back AfterSubstituteDate, otherwise it is
  // AfterRegularDate. WeakReasons holds only while the result stays refused.
  if (result != kRefused) {
    detail.Chosen = SubstituteDetail::NoObjection;
  } else if (detail.Chosen == SubstituteDetail::NoObjection) {
    detail.Chosen =
        detail.SubstituteDate.isEmpty() ? SubstituteDetail::AfterRegularDate : SubstituteDetail::AfterSubstituteDate;
  }
}

// ---- before a save

QStringList MissingInRequest(Dataset& request, const RequestFacts& facts, const SubstituteDetail& detail) {
  QStringList missing;
  const auto require = [&](const char* column, const char* caption) {
    // A text of blanks alone counts as missing.
    if (request[column].Text().trimmed().isEmpty()) missing << caption;
  };
  if (!facts.Numbered) require("CJZ", "Č.j. žádosti");
  require("TYP", "Typ žádosti");
  require("DZADOST", "Žádost obdržena");
  require("VYSLEDEKZ", "Výsledek žádosti");
  const QString result = request["VYSLEDEKZ"].Text();
  // An undecided request without a date needs neither date nor reasons. Once it has a date,
  // reasons are required as well, but only where AccessToRequest lets them be filled in; otherwise
  // the user could never save.
  if (!result.isEmpty() && !(result == kUndecided && request["DVYSLEDEKZ"].IsNull())) {
    require("DVYSLEDEKZ", "Datum výsledku žádosti");
    if (AccessToRequest(request, facts).Reasons) require("ODUVODNENIZ", "Odůvodnění k výsledku žádosti");
  }
  QDate date;
  // The date is still text as it was typed, so an empty one and an unreadable one end in the same
  // message.
  if (request["TYP"].Text() == "N" && detail.NamesDate() && !TryTextToDate(detail.DateOfChoice(), date)) {
    missing << "Nevyplněné, nebo špatně vyplněné: Datum řádného termínu PZ / Datum povolení náhradního termínu PZ";
  }
  return missing;
}

RequestOwner OwnerOfRequest(Dataset& application) {
  return { .Application = application["UIDENT"].AsInt(),
           .Person = application["UOIDENT"].AsInt(),
           .Faculty = application["UFAK"].Text(),
           .Year = application["USKR"].Text(),
           .Admitted = application["UPRIJAT"].AsFlag() };
}

QString WhyNoSuchRequest(Dataset& request, const RequestOwner& owner, bool isNew) {
  const QString type = request["TYP"].Text(), name = Quoted(GetCodeName("TZADOSTI", type));
  // The filing office brings an appeal that mends a faulty one: both must be corrected as before.
  if (!isNew && type == request["TYP"].OldText()) return {};
  if (isNew && type == "P" && owner.Admitted) return "Žádost typu " + name + " nelze uložit, uchazeč je přijat.";
  const bool oncePerFaculty = GetCodeListColumn("TZADOSTI", type, "FAK_1X") == "T";
  // Two kinds of type go on to the search: those that the code list allows once per faculty, and
  // appeals. Others may be repeated freely.
  if (!oncePerFaculty && type != "P") return {};
  // The first kind is sought in all the person's applications at the faculty in that year, an
  // appeal in this application alone and without those marked in VADAPREDODV. The request's own
  // key is left out so that it does not bar itself; a new one passes 0. The nvl is there because a
  // sum over no rows is null.
  QueryRows others = Rows(QString(R"(
    select count(*) POCET, nvl(sum(case when UIDENT = :ID then 1 else 0 end), 0) POCPRI
      from UZADOSTI z
     where TYP = :TYP and ID <> :OWN and %1 and %2)")
                              .arg(oncePerFaculty ? R"(UIDENT in (select UIDENT from PRIHLASKA
                                    where UOIDENT = :PERSON and USKR = :SKR and UFAK = :FAK))"
                                                  : "UIDENT = :ID and nvl(VADAPREDODV, 'N') <> 'A'",
                                   RequestInForce("z")),
                          { { "ID", owner.Application },
                            { "TYP", type },
                            { "OWN", isNew ? 0 : request["ID"].AsInt() },
                            { "PERSON", owner.Person },
                            { "SKR", owner.Year },
                            { "FAK", owner.Faculty } },
                          "Kontrola žádosti");
  const QString refusal = "Nelze uložit. Uchazeč má žádost typu " + name;
  // This application is named first, even if another has such a request too. The last message can
  // come only for types allowed once per faculty, since for other appeals both counts are the
  // same.
  if (others["POCPRI"].AsInt() > 0) return refusal + " u této přihlášky již evidovánu";
  if (others["POCET"].AsInt() == 0) return {};
  return refusal + " již evidovánu u jiné přihlášky na " + GetCodeName("FAK", owner.Faculty);
}
