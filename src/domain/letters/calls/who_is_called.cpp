#include "domain/letters/calls/who_is_called.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/document_person.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "domain/letters/calls/going_on.h"
#include "domain/letters/student_calls.h"
#include "domain/requests/review_request_rules.h"
#include "domain/requests/study_requests.h"
#include "domain/rules/exam_conditions.h"
#include "domain/rules/interruption_days.h"
#include "domain/rules/letter_texts.h"
#include "domain/rules/person_studies.h"
#include "domain/rules/state_exam_result.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_length.h"
#include "domain/rules/study_state.h"
#include "domain/rules/study_values_at_date.h"
#include "domain/rules/visiting_students.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {
struct Enrolment {
  int Year = 0, Semester = 1;
  QDate Opened = {};
};
}  // namespace

// The newest enrolment that the faculty's calendar has opened. It may have a term for each year of study or programme,
// and opens with the first of them. Where this autumn's is missing, that of last winter is not the present one, and
// whoever has enrolled for the academic year has done so.
static Enrolment NewestEnrolment(const QString& faculty) {
  const char sql[] = R"(
    select SKR, SEM, min(OD) OPENED
      from HAR
     where ENUM = 'TZAPIS' and FAK = :FACULTY and OD between add_months(sysdate, -6) and sysdate
     group by SKR, SEM
     order by SKR desc, SEM desc)";
  QueryRows term = Rows(sql, { { "FACULTY", faculty } });
  if (!term.Empty()) return { term["SKR"].AsInt(), term["SEM"].AsInt(), term["OPENED"].AsDay() };
  const int year = Clock().date().addMonths(-6).year();
  return { .Year = year, .Opened = QDate(year, 7, 1) };
}

// Each call threatens with the procedure that ends a study by decision. Neither stays nor courses end so, and the list
// may hold anybody who has not enrolled.
static QString WhyNotEndedByDecision(DocumentPerson& student) {
  const QString kind = student.Text("DRUH");
  if (IsVisiting(kind, student.Text("FINANCE"))) return "je na stáži ze zahraničí";
  return IsDegreeStudy(kind) ? "" : "tento druh studia nekončí rozhodnutím";
}

// Years of study and programmes may have terms of their own, and those of others are over before his.
static QString WhyHasOwnTerm(Dataset& study, const Enrolment& term) {
  const char sql[] = R"(
    select DDO, FILTR
      from HAR join HARFY on HARFY.HARID = HAR.HARID
     where ENUM = 'TZAPIS' and FAK = :FACULTY and SKR = :YEAR and SEM = :SEMESTER
       and TABULKA like 'STUD%' and FILTR is not null
       and exists (select 1 from HAR o where o.ENUM = HAR.ENUM and o.FAK = HAR.FAK and o.SKR = HAR.SKR and o.SEM = HAR.SEM
                                         and o.DDO < trunc(sysdate))
     order by DDO desc)";
  for (Dataset& event : Rows(sql, { { "FACULTY", study["SFAK"].Text() },
                                    { "YEAR", QString::number(term.Year) },
                                    { "SEMESTER", QString::number(term.Semester) } })) {
    const QDate last = event["DDO"].AsDay();
    if (last < Clock().date()) break;
    const QString his = "select 1 from STUD where SIDENT = :STUDY and (" + PrepareSql(event["FILTR"].Text()) + "\n)";
    if (!Value(his, { { "STUDY", study["SIDENT"].Value() } }).isNull())
      return "má termín zápisu do " + DateToText(last);
  }
  return {};
}

// Whoever has begun to study for this term, or has come back, enrolled with that, often before the others, and may have
// no day of it. Doctors enrol once a year, mostly weeks later than the others or without a day, which nothing here
// tells.
static QString WhyIsEnrolled(DocumentPerson& student) {
  Dataset& study = student.Row;
  const Enrolment term = NewestEnrolment(study["SFAK"].Text());
  const int ofStudy = study["SSKR"].AsInt();
  const bool doctor = study["SDRUH"].Text() == "D", summer = term.Semester == 2 && term.Year == ofStudy && !doctor;
  if (!study[term.Year > ofStudy ? "SDNZAPIS" : summer ? "SDZAPIS2" : "SDZAPIS"].IsNull()) {
    const bool lacksSummer = term.Semester == 1 && Clock().date().month() < 6;
    return lacksSummer ? "je zapsán/a, zápis do letního semestru nezačal, nebo v harmonogramu chybí" : "je zapsán/a";
  }
  if (doctor) return "doktorandi mají vlastní termíny zápisu, vyzvěte ho/ji jednotlivě";
  const QDate first = std::min(term.Opened, summer ? QDate(term.Year + 1, 1, 1) : QDate(term.Year, 6, 1));
  const int key = student.Ident.toInt();
  const QDate begun = StudyWithFormerOnes(key)["SDSTUPR"].AsDay();
  if (begun >= first) return "studuje až od " + DateToText(begun);
  const QDate then = std::max(first.addDays(-1), study["SDSTUPR"].AsDay());  // a transfer may have begun it since
  const QString before = GetStudyValueAtDate(key, StudyValue::State, then);
  return before == "P" ? "vrátil/a se z přerušení" : WhyHasOwnTerm(study, term);
}

// Whose interruption ends by then should enrol again: the term of enrolment comes before its semester.
static QDate EnrollingUntil(Dataset& study) {
  const char sql[] = R"(
      select max(semester.OD)
        from HAR term
        join HAR semester on semester.ENUM = 'AKADSEM' and semester.FAK = term.FAK and semester.SKR = term.SKR
                         and semester.SEM = term.SEM
       where term.ENUM = 'TZAPIS' and term.FAK = :FACULTY and term.OD <= sysdate)";
  return std::max(Clock().date(), Value(sql, { { "FACULTY", study["SFAK"].Text() } }).toDate());
}

// An interruption or an end may be planned for about the beginning of the semester that he should enrol for, as his
// next state or for a day of this academic year, or was asked for. Who has only the state examination left enrols for
// nothing, and whose longest time of study is over may not.
static QString WhyNotEnrolling(DocumentPerson& student) {
  const QDate begins = EnrollingUntil(student.Row), until = begins.addMonths(1);
  const QDate longest = GetMaxStudyDate(student.Ident.toInt());
  if (longest.isValid() && longest.addDays(ParPlusDny) < begins)
    return "maximální doba studia je do " + DateToText(longest);
  const QString next = student.Text("NSTAV");
  const QDate since = student.Row["SDNSTAV"].AsDay();
  if (IsOneOf(next, "APUZ") && since.isValid() && since <= until)
    return "od " + DateToText(since) + " má NStav " + Quoted(GetCodeName("NSTAV", next));
  const QString planned = WhyStopsBy(student.Ident.toInt(), until);
  return planned.isEmpty() ? WhyRequestComesFirst(student.Ident.toInt(), Treated::MissedEnrolment) : planned;
}

static QString WhyHasNoNextUnit(DocumentPerson& student) {  // nor does the preparation take him
  return student.Text("SPLNIL2") == "U" ? "splnil/a pro ukončení studia" : "";
}

static QString WhyGraduates(DocumentPerson& student) {
  return AwaitsGraduation(student.Ident.toInt()) ? "má splněnou státní zkoušku, zadejte absolvování" : "";
}

// He may appeal for months, until the next enrolment, and studies and fails meanwhile. Another call would begin a
// second procedure. When he wins, or his study had ended and came back, it may. No appeal names a repeated dispatch.
static QString WhyDecided(DocumentPerson& student) {
  const QString decision = QString(R"(
    select max(%1) from DORUCOVANI d
     where d.SIDENT = :STUDY and d.TYPSOUBORU = 'ROZUKS' and %1 >= add_months(sysdate, -6) and %2 and %4
       and not exists (select 1 from SPREZKUMY review
                        where review.IDPUVDOC = d.ID and review.STAV <> '9' and %3 in ('A', 'M'))
       and not exists (select 1 from ZZZL_STUDIUM j
                        where j.SIDENT = d.SIDENT and j.SSTAV = 'Z' and j.SDSTAV >= trunc(%1)))")
                               .arg(DayOfLeaving("d"), NotCancelled("d"), VerdictOn("review"), IsFirstDispatch("d"));
  const QDate sent = Value(decision, { { "STUDY", student.Ident.toInt() } }).toDate();
  return sent.isValid() ? "má odeslané rozhodnutí o ukončení studia ze dne " + DateToText(sent) : QString();
}

// When he was last judged to fail, by the semester or the whole year.
constexpr char kJudgedToFail[] = R"(
    (select max(JUDGED) JUDGED
       from (select SDSPLNIL1 JUDGED from STUDIUM where SIDENT = :STUDY and SSPLNIL1 = 'N'
             union all
             select SDSPLNIL2 from STUDIUM where SIDENT = :STUDY and SSPLNIL2 = 'N')))";

// He may have been called after the winter semester, or in autumn, and gone on. The verdict may be newer than the call:
// it is evaluated again for whoever has passed something since. The advance clears it.
static QDate BeginningOfProcedure(int study) {
  constexpr int kMonths = 4;
  QueryRows procedure = Rows(QString(R"(
    select JUDGED, SSTAV, SDSTAV, SDOSTAV, SSKR, SDSPLNIL1, SDSPLNIL2,
           (select max(m.CAS) from ZZZL_STUDIUM j join LMT_MASTER m on m.MASTER_ID = j.NEXT_MASTER_ID
             where j.SIDENT = s.SIDENT and j.SSKR < s.SSKR) ADVANCED
      from STUDIUM s, )") + kJudgedToFail +
                                 " where s.SIDENT = :STUDY",
                             { { "STUDY", study } }, "Nepodařilo se zjistit plnění");
  const QDate judged = procedure["JUDGED"].AsDay(), advanced = procedure["ADVANCED"].AsDay();
  QDate since = Clock().date().addYears(-1);
  if (IsJudgedByFormerYear(procedure))
    since = std::max(since, advanced.addMonths(-kMonths));
  else if (judged.isValid())
    since = std::max({ since, judged.addMonths(-kMonths), advanced });
  return since;
}

bool WasCalledToComment(int study) { return HasDispatchedDocument("VYZVY", study, BeginningOfProcedure(study)); }

bool WasCalledByPost(int study) {
  if (AtUniversity()) return false;
  QueryRows letter = Rows(R"(
    select ID from DORUCOVANI d
     where SIDENT = :STUDY and TYPSOUBORU = 'VYZVY' and DATUMODESLANI is null and DOCYID is not null and KDY >= :SINCE
       and )" + CallInForce("d") +
                              " and " + NotCancelled("d") + " order by ID desc",
                          { { "STUDY", study }, { "SINCE", BeginningOfProcedure(study) } });
  return !letter.Empty() && ConfirmPosting(letter["ID"].AsInt(), true);
}

// Elsewhere than at the university the call may have left by post or e-mail, and its letter stays unsent here.
static bool IsCalledToComment(int study) {
  const bool sent = WasCalledToComment(study);
  if (sent || AtUniversity()) return sent;
  return !Value(
              "select max(SVID) from STUD2VYZVA where SVSIDENT = :STUDY and SVKOD = 'VYZVY' and nvl(SVSTAV, '-') <> 'S'"
              " and SVDT >= :SINCE",
              { { "STUDY", study }, { "SINCE", BeginningOfProcedure(study) } })
              .isNull();
}

// Whose study is to end, as he has failed and was called to comment on that, is not called to go on with it. Nor may he
// enrol before it is decided whether he goes on, where the fulfilment of the whole year says that.
static QString WhyToBeEnded(DocumentPerson& student) {
  const int study = student.Ident.toInt();
  const QString year = student.Text("SPLNIL2");
  const bool leftBehind = IsJudgedByFormerYear(student.Row);
  if (DefaultIfEmpty(year, student.Text("SPLNIL1")) != "N" && !leftBehind) return {};
  const bool decides = student.Text("NSTAV") == "N" || GetFacultyParams(student.Text("FAK")).pmPriprSplnil != 0;
  QString why = IsCalledToComment(study) ? "má výzvu v řízení o ukončení studia" : "";
  if (why.isEmpty() && (leftBehind || (year == "N" && decides)))
    why = DefaultIfEmpty(WhyEvaluateAgain(student.Ident), "ještě není rozhodnuto, zda smí ve studiu pokračovat");
  return why.isEmpty() || !WhyGoesOnSinceFailing(study).isEmpty() ? QString() : why;
}

static QString WhyAway(DocumentPerson& student) {
  const QDate until = student.Row["SDOSTAV"].AsDay();
  const bool abroad = student.Text("STAV") == "V";
  if (!abroad && student.Text("STAV") != "P") return {};
  return (abroad ? "je na stáži v zahraničí" : "studium je přerušeno") +
         (until.isValid() ? " do " + DateToText(until) : QString());
}

static QString WhyNotBackYet(DocumentPerson& student) {
  if (IsStudying(student.Text("NSTAV")) && !student.Row["SDNZAPIS"].IsNull()) return "je zapsán/a";  // and comes back
  return student.Row["SDOSTAV"].AsDay() > EnrollingUntil(student.Row) ? WhyAway(student) : "";
}

// Whom a list leaves out of a call of this kind, by the first reason that holds. Whoever could not study, or brings his
// results from abroad later, fails each check of a whole list.
static QString WhyNotListed(DocumentPerson& student, const QString& kind) {
  using Reasons = std::vector<QString (*)(DocumentPerson&)>;
  static const std::map<QString, Reasons> reasons = {
    { "VYZVY",
      { WhyAway, WhyNotEndedByDecision, WhyGraduates, WhyDecided,
        [](DocumentPerson& failed) { return WhyRequestComesFirst(failed.Ident.toInt(), Treated::Failed); },
        [](DocumentPerson& failed) { return WhyNotWholeYear(failed.Row); },
        [](DocumentPerson& failed) { return WhyEvaluateAgain(failed.Ident); },
        [](DocumentPerson& failed) { return WhyGoesOnSinceFailing(failed.Ident.toInt()); } } },
    { "VYZVYZ",
      { WhyNotEndedByDecision, WhyIsEnrolled, WhyDecided, WhyToBeEnded, WhyHasNoNextUnit, WhyGraduates,
        WhyNotEnrolling } },
    { "VYZVYP", { WhyNotEndedByDecision, WhyNotBackYet, WhyNotEnrolling } }
  };
  for (const auto reason : reasons.at(kind))
    if (const QString why = reason(student); !why.isEmpty()) return why;
  return {};
}

QString WhyNotCalled(DocumentPerson& student, const QString& kind, bool bulk) {
  const QString state = student.Text("STAV");
  if (IsEnded(state)) return "studium už skončilo";
  if (kind == "VYZVYP" && state != "P") return "nemá přerušené studium";
  if (kind == "VYZVYZ" && !IsStudying(state)) return "nestuduje";
  return bulk ? WhyNotListed(student, kind) : "";
}

QString WhyNotCalledNow(const StudentCall& call) {
  const bool again = call.Note.startsWith("od ") || call.Note.startsWith("na ");  // "od 1.9.2026 do 5.9.2026"
  const QDate missed = again ? DateOf(call.Note.section(' ', -1)) : QDate();
  if (missed.isValid() && missed >= Clock().date())
    return "termín opětovného zápisu ještě neuplynul, je " + DateToText(missed);
  const QDate last = DateOf(DefaultIfEmpty(call.ClosingDate, call.EnrolmentDate));
  return last.isValid() && last < Clock().date() ? "náhradní termín zápisu už uplynul " + DateToText(last) : QString();
}

QString WhyCalledAlready(DocumentPerson& student, const QString& kind) {
  constexpr int kMonthsOfProcedure = 4;  // from the call to comment to the decision
  QDate since;                           // when that began, or the enrolment that he has missed
  if (kind == "VYZVY") since = Clock().date().addMonths(-kMonthsOfProcedure);
  // Whom a call has led to ask for a longer interruption misses another enrolment later. Some are held in July.
  if (kind == "VYZVYP") since = std::max(student.Row["SDSTAV"].AsDay(), student.Row["SDOSTAV"].AsDay().addMonths(-3));
  if (kind == "VYZVYZ") since = NewestEnrolment(student.Text("FAK")).Opened;
  const QDateTime called = Value(R"(
    select max(SVDT) from STUD2VYZVA
     where SVSIDENT = :STUDY and SVKOD = :KIND and nvl(SVSTAV, '-') <> 'S' and SVDT >= :SINCE)",
                                 { { "STUDY", student.Ident }, { "KIND", kind }, { "SINCE", since } })
                               .toDateTime();
  // Somebody may have been given a later day than the others.
  const QDate ownTerm = kind == "VYZVYP" ? student.Row["SDNTPRER"].AsDay() : QDate();
  if (!called.isValid() && ownTerm >= Clock().date()) return "má se po přerušení zapsat do " + DateToText(ownTerm);
  if (!called.isValid() || (kind == "VYZVY" && FailsAgain(student.Ident.toInt(), called))) return {};
  return "má už výzvu ze dne " + DateToText(called.date());
}

constexpr int kMonthsOfFulfilment = 3;  // an older one belongs to a procedure that is over

QString WhyEvaluateAgain(const QString& study, const QDateTime& since) {
  QueryRows passed = Rows(QString("select max(JUDGED) JUDGED, min(ZPOVINN) SUBJECT from ") + kJudgedToFail +
                              " join ZKOUS on ZIDENT = :STUDY and " + PassedAfter("JUDGED") +
                              " and (:MADE is null or ZDT >= :MADE) where JUDGED >= :SINCE",
                          { { "STUDY", study.toInt() },
                            { "MADE", since.isValid() ? QVariant(since) : QVariant() },
                            { "SINCE", Clock().date().addMonths(-kMonthsOfFulfilment) } },
                          "Nepodařilo se zjistit, zda plnění ještě platí");
  const QString subject = passed["SUBJECT"].Text();
  return subject.isEmpty() ? QString()
                           : "po vyhodnocení plnění dne " + DateToText(passed["JUDGED"].AsDay()) +
                                 " je splněn předmět " + subject + ", vyhodnoťte plnění znovu";
}
