#include "domain/requests/study_requests.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/requests/review_request_rules.h"
#include "domain/rules/interruption_days.h"
#include "platform/house.h"
#include "platform/one_of.h"

static constexpr int kMonthsToEnter = 3;  // an older one was entered, or is forgotten

// The rectorate's answer counts, and while it has the request there is none. When it returns a refused one without an
// answer, the faculty decides anew.
static QString ResultOf(const QString& request) {
  return QString(R"(
  case when nvl(%1.VYSLEDEKR, 'X') <> 'X' then %1.VYSLEDEKR
       when %1.STAV in ('3', '4') or %1.STAV = '5' and %1.VYSLEDEKF = 'N' then 'X' else nvl(%1.VYSLEDEKF, 'X') end)")
      .arg(request);
}

QString HasGrantedSubjects(const QString& study) {
  if (!IsFeatureOn(Feature::CoursesFromRequests)) return "1 = 0";
  return QString(R"(exists (select 1 from XPOVINN course join SPREZKUMY granted on granted.ID = course.ID_ZADOSTI
              where course.SIDENT = %1 and course.XPOVINN is null and course.PREVOD = 'A'
                and %4 in ('V', 'M') and granted.STAV not in ('%2', '%3')
                and nvl(nvl(granted.DVYRIZENI, granted.OBDRZENO), sysdate) >= add_months(sysdate, -12)))")
      .arg(study, kRequestNew, kRequestCancelled, ResultOf("granted"));
}

static bool Concerns(const QString& stem, Treated as) {
  static const QStringList others{ "E", "E1", "EZ", "Y", "VZ", "VD", "VJ" };
  if (as == Treated::MissedEnrolment || as == Treated::Charged) return stem == "C" || stem == "PZ";
  return !others.contains(stem) && !(as == Treated::NeverCame && stem == "PZ");
}

// The day on which it was settled, else the given one. What the faculty has settled goes on when he appeals. One from
// the web is received only when somebody opens it.
static QString DayOf(const QString& request, const QString& otherwise) {
  return QString(R"(
  case when %1.STAV in ('3', '4', '5', '8') and %1.DSTAV > nvl(%1.DVYRIZENI, %1.%2) then %1.DSTAV
       else coalesce(%1.DVYRIZENI, %1.%2, %1.DSTAV) end)")
      .arg(request, otherwise);
}

// It is often entered only when the decision has come into legal force. While he interrupts, a later request is one for
// a longer time. Who has interrupted since, or is to interrupt on another day, has it entered.
static bool IsInterruptionMissing(Dataset& request) {
  if (request["SSTAV"].Text() == "P") return request["OBDRZENO"].AsDay() > request["SDSTAV"].AsDay();
  if (request["SNSTAV"].Text() == "P") return false;
  QStringList errors;
  const int days = CountInterruptionDays({ .Study = request["IDENT"].AsInt(),
                                           .From = request["OBDRZENO"].AsDay(),
                                           .To = Clock().date(),
                                           .Errors = &errors });
  if (!errors.isEmpty()) throw Error(errors.join(' '));
  return days == 0;
}

// Of the other kinds nothing tells whether they have been entered.
static bool IsMissingInStudy(Dataset& request, Treated as) {
  const QString stem = request["KMEN"].Text();
  if (stem == "C") return IsInterruptionMissing(request);
  if (stem != "I") return stem == "PZ" || as == Treated::NeverCame;
  return !Value("select 1 from DUAL where " + HasGrantedSubjects(":STUDY"), { { "STUDY", request["IDENT"].Value() } })
              .isNull();
}

// Who is abroad brings his results later.
static QString WhyAbroad(int study) {
  const QDate since = Value(R"(
    select min(nvl(DVYJEZD, DOD)) from STAZ2STUD
     where SIDENT = :STUDY and ZADOST = 'S' and trunc(sysdate) between nvl(DVYJEZD, DOD) and nvl(DPRIJEZD, DDO))",
                            { { "STUDY", study } })
                          .toDate();
  return since.isValid() ? "schválená stáž v zahraničí od " + DateToText(since) + " ve studiu zatím není zadaná"
                         : QString();
}

// Whoever has asked by the web to enrol after his interruption still interrupts until a clerk enters it.
static QString WhyComesBack(int study, const QDateTime& since) {
  const QDate asked =
      Value(
          "select SDZADOSTPOPRER from STUDIUM where SIDENT = :STUDY and SSTAV in ('P', 'Z') and SDZADOSTPOPRER >= :SINCE",
          { { "STUDY", study }, { "SINCE", since } })
          .toDate();
  return asked.isValid() ? "dne " + DateToText(asked) + " požádal/a o zápis po přerušení studia" : QString();
}

static QString Described(Dataset& request) {
  return "žádost " + Quoted(GetCodeName("PRTYP", request["TYP"].Text())) + " ze dne " +
         DateToText(request["OBDRZENO"].AsDay());
}

// It may be entered days after it came or was granted, under its own days, and a refusal may be put right. A note on a
// request that waits says nothing.
static QString WasEnteredSince(const QString& request, const QString& moment) {
  return QString("(%1.DT >= %2 and (%1.DSTAV = trunc(%1.DSTAV) or %3 in ('V', 'M')))")
      .arg(request, moment, ResultOf(request));
}

QString WhyRequestComesFirst(int study, Treated as, const QDateTime& since) {
  // One that was granted in June begins with the academic year, and the calls to enrol come after that.
  constexpr int kMonthsToInterrupt = 6;
  const QDate today = Clock().date();
  static const QStringList settled{ "8", "10", "13" };
  for (Dataset& request : Rows(QString(R"(
         select z.IDENT, z.TYP, z.STAV, t.KMEN, nvl(z.OBDRZENO, z.DSTAV) OBDRZENO, %2 DNE, s.SSTAV, s.SDSTAV,
                s.SNSTAV, %1 VYSLEDEK
           from SPREZKUMY z join PRTYP t on t.KOD = z.TYP join STUDIUM s on s.SIDENT = z.IDENT
          where z.IDENT = :STUDY and z.STAV <> :CANCELLED and %2 >= :SINCE
            and (:CHANGED is null or nvl(z.DSTAV, z.OBDRZENO) >= :CHANGED or %3)
          order by z.ID desc)")
                                   .arg(ResultOf("z"), DayOf("z", "OBDRZENO"), WasEnteredSince("z", ":CHANGED")),
                               { { "STUDY", study },
                                 { "CHANGED", since.isValid() ? QVariant(since) : QVariant() },
                                 { "CANCELLED", kRequestCancelled },
                                 { "SINCE", today.addMonths(-kMonthsToInterrupt) } })) {
    if (!Concerns(request["KMEN"].Text(), as)) continue;
    const QString result = request["VYSLEDEK"].Text(), state = request["STAV"].Text();
    const bool toInterrupt = request["KMEN"].Text() == "C" && IsOneOf(result, "VM") && request["SSTAV"].Text() != "P";
    if (!toInterrupt && request["DNE"].AsDay() < today.addMonths(-kMonthsToEnter)) continue;
    const QString which = Described(request);
    if (result == "X" && !settled.contains(state)) return which + " ještě není vyřízená";
    if (IsOneOf(result, "VM") && state != kRequestNew && IsMissingInStudy(request, as))
      return which + " je schválená a ve studiu zatím není zadaná";
  }
  if (as != Treated::MissedEnrolment && as != Treated::Failed) return {};
  const QString back = WhyComesBack(study, since.isValid() ? since : today.addMonths(-kMonthsToInterrupt).startOfDay());
  return back.isEmpty() && as == Treated::Failed && !since.isValid() ? WhyAbroad(study) : back;
}

// Of the states that are planned for a day to come.
static QString WhyPlanned(int study, const QString& condition, const QVariant& value) {
  QueryRows planned =
      Rows("select BSTAV, BSTAVOD from BUDSSTAV where BSIDENT = :STUDY and BSTAVOD >= trunc(sysdate) and " + condition +
               " order by BSTAVOD, BID",
           { { "STUDY", study }, { "VALUE", value } });
  return planned.Empty() ? QString()
                         : "od " + DateToText(planned["BSTAVOD"].AsDay()) + " má budoucí stav " +
                               Quoted(GetCodeName("NSTAV", planned["BSTAV"].Text()));
}

QString WhyStopsBy(int study, const QDate& last) {
  return WhyPlanned(study, "BSTAV in ('A', 'P', 'Z') and BSTAVOD <= :VALUE", last);
}

QString WhyMayInterrupt(int study, const QDateTime& since) {
  return WhyPlanned(study, "BSTAV = 'P' and BDT >= :VALUE", since);
}

QString WhyGranted(int study, const QDateTime& since, Granted when) {
  static const QStringList recognised{ "C", "I", "PZ" };  // the study itself tells what has followed from these
  // Subjects that he enrols for late, another form or programme: many are granted such before each evaluation.
  static const QStringList ordinary{ "D", "K", "SP" };
  for (Dataset& request : Rows(
           QString(R"(
         select z.TYP, t.KMEN, z.OBDRZENO from SPREZKUMY z join PRTYP t on t.KOD = z.TYP
          where z.IDENT = :STUDY and z.STAV not in (:NEW, :CANCELLED) and %1 in ('V', 'M')
            and (trunc(%2) > trunc(:SINCE) or trunc(%2) = trunc(:SINCE) and z.DSTAV >= :SINCE
                 or trunc(%2) >= :ENTERED and %3)
          order by z.ID desc)")
               .arg(ResultOf("z"), DayOf("z", "DSTAV"), WasEnteredSince("z", ":SINCE")),
           { { "STUDY", study },
             { "NEW", kRequestNew },
             { "CANCELLED", kRequestCancelled },
             { "SINCE", since },
             { "ENTERED", when == Granted::OrEnteredSince ? since.date().addMonths(-kMonthsToEnter) : QVariant() } })) {
    const QString stem = request["KMEN"].Text();
    if (!Concerns(stem, Treated::Failed) || recognised.contains(stem)) continue;
    if (when != Granted::BeforeFailing || !ordinary.contains(stem)) return Described(request) + " je schválená";
  }
  return {};
}
