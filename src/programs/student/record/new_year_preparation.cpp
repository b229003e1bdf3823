#include "programs/student/record/new_year_preparation.h"

#include "common/feature_switches.h"
#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/calls/going_on.h"
#include "domain/rules/dead_people.h"
#include "domain/rules/interruption_days.h"
#include "domain/rules/state_exam_recomputation.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_history.h"
#include "domain/rules/study_length.h"
#include "domain/rules/study_state.h"
#include "domain/rules/visiting_students.h"
#include "domain/staff/web_logins.h"
#include "platform/house.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/record/study_post.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

static const TParamsF& RulesOf(Dataset& study) { return GetFacultyParams(study["SFAK"].Text()); }
static bool IsSecondRun(Dataset& study) { return study["SDRUH"].AsLetter() == 'D' && study["SBEH"].Text() == "2"; }

bool PreparesByFulfilment() { return NewYearPrepSettings.ByFulfilment.value_or(GetFacultyParams().pmPriprSplnil != 0); }

QDate StartOfNextYear(const QString& faculty, bool byCalendar) {
  const int year = GetFacultyParams(faculty).pmAktSkr + 1;
  if (const QDate set = NewYearPrepSettings.Start; !set.isNull() && !byCalendar) return set.addYears(year - set.year());
  const std::optional<QDate> start = GetCalendarDate(
      { .Column = "OD", .Event = "AKADSEM", .Year = year, .Faculty = faculty, .Condition = "SEM = '1'" });
  if (!start) throw Error("Nepodařilo se zjistit začátek akademického roku z harmonogramu.");
  return start->isNull() ? QDate(year, 10, 1) : *start;
}

// ---- the limits of the field of study

static MaxStudyLength LimitsOf(Dataset& study) {
  const MaxStudyLength limits = GetMaxStudyLength(study["SIDENT"].AsInt());
  if (limits.Failed) throw Error("nepodařilo se zjistit max. dobu studia");
  return limits;
}

// A student of the last year stays in it.
static int NextYearOfStudy(Dataset& study, const MaxStudyLength& limits, const QString& refusal) {
  const int present = study["SROC"].AsInt(), highest = limits.MaxYear.toInt();
  if (highest == 0) {
    throw LeftOut{ refusal + ". V parametrech oborů chybně MaxRoc: " + GetCodeName("DRUH", study["SDRUH"].Text()) +
                   ", " + GetCodeName("FST", study["SFST"].Text()) + ", obor: " + study["SOBOR"].Text() };
  }
  if (present > highest) throw LeftOut{ "už je v nejvyšším ročníku" };
  return std::min(present + 1, highest);
}

static QString CheckLength(const QDate& since, const MaxStudyLength& limits) {
  if (limits.End.isNull() || since <= limits.End) return {};
  const QString exceeds = "datum nového stavu " + DateToText(since) + " přesahuje max. dobu studia";
  const QDate latest = limits.End.addDays(ParPlusDny);
  if (since > latest) throw LeftOut{ exceeds + QString(" + %1 dní, tj. do ").arg(ParPlusDny) + DateToText(latest) };
  return exceeds + ". " + DateToText(limits.End) + "\r\nPro přípravu byly použity dny nutné na nabytí právní moci";
}

// ---- the preparation

static bool LacksYear(Dataset& study, const char* nextStates) {
  return IsOneOf(study["SNSTAV"].Text(), nextStates) && study["SNROC"].IsNull() &&
         study["SDNSTAV"].AsDay() > study["SDSTAV"].AsDay();
}
bool LacksNextYearOfStudy(Dataset& study) {
  return LacksYear(study, "PV") || (LacksYear(study, "SN") && !IsSecondRun(study) && IsAllowedDespiteFulfilment(study));
}

// He has passed, or the dean has let him go on all the same, and only his next state was typed. Whoever divides his
// year of study stays in it for the second half.
static bool IsToGoUp(Dataset& study) {
  const bool staysDivided = study["SSTAV"].Text() == "R" && study["SNSTAV"].Text() == "R";
  return LacksYear(study, "PVSNR") && !IsSecondRun(study) && !staysDivided &&
         (IsOneOf(study["SSPLNIL2"].Text(), "SD") || IsAllowedDespiteFulfilment(study));
}

// With the fulfilment and the next state of that moment. By hand, or for a list: the preparation leaves the stamp of
// the last edit.
static QueryRows LastChangeOf(Dataset& study, const QString& column) {
  const QString changes = QString(R"(
    select n.SSPLNIL2, n.SNSTAV, decode(n.SDT, b.SDT, 'N', 'A') ENTERED
      from ZZZL_STUDIUM n join ZZZL_STUDIUM b on b.SIDENT = n.SIDENT and b.NEXT_MASTER_ID = n.MASTER_ID
     where n.SIDENT = :STUDY and decode(n.%1, b.%1, 0, 1) = 1
     order by n.MASTER_ID desc)");
  return Rows(changes.arg(column), { { "STUDY", study["SIDENT"].Value() } },
              "Nepodařilo se zjistit, kdo vyplnil údaje nového akad. roku");
}

static std::optional<QString> FulfilmentWhenEntered(Dataset& study, const QString& column) {
  if (study[column].IsNull()) return {};
  QueryRows last = LastChangeOf(study, column);
  return !last.Empty() && last["ENTERED"].Text() == "A" ? std::optional(last["SSPLNIL2"].Text()) : std::nullopt;
}

static bool IsEnteredByOffice(Dataset& study, const QString& column) {
  return FulfilmentWhenEntered(study, column).has_value();
}

// An interruption, or a next state that is taken back, empties it by itself.
static bool IsEmptiedByOffice(Dataset& study, const QString& column) {
  QueryRows last = LastChangeOf(study, column);
  return !last.Empty() && last["ENTERED"].Text() == "A" && IsOneOf(last["SNSTAV"].Text(), "SDNORV");
}

// He might have gone on, but has asked to repeat the year, or the dean has set him a condition of another kind. The
// settings give all the same state, and have replaced the fulfilment.
static bool IsEnteredDespitePassing(Dataset& study) {
  const QString next = study["SNSTAV"].Text(), result = study["SSPLNIL2"].Text();
  if (!IsOneOf(next, "ON")) return false;
  const std::optional<QString> before = FulfilmentWhenEntered(study, "SNSTAV");
  if (!before) return false;
  if (!PreparesByFulfilment() && before->isEmpty()) return next == "O" || !study["SDONSTAV"].IsNull();
  const char* const passed = next == "O" || RulesOf(study).pmNastavStudStav ? "SD" : "S";
  return IsOneOf(result, passed) && IsOneOf(*before, passed);
}

// The next state itself is the one that the preparation would give.
bool HasNextYearOfItsOwn(Dataset& study) {
  const QString next = study["SNSTAV"].Text(), result = study["SSPLNIL2"].Text();
  const int present = study["SROC"].AsInt(), entered = study["SNROC"].AsInt();
  const bool repeats = next == "O", stays = repeats || IsSecondRun(study);
  const bool fits = repeats ? result == "O" : IsOneOf(next, "SD") && (IsOneOf(result, "SD") || !PreparesByFulfilment());
  if (!fits || entered == 0 || entered == (stays ? present : present + 1)) return false;
  const int highest = GetFdoparamColumnById("MAXROC", study["SFID"].Text()).toInt();
  return !(entered == present && present >= highest) && IsEnteredByOffice(study, "SNROC");
}

bool IsNextStateGranted(Dataset& study) {
  const QString next = study["SNSTAV"].Text();
  if (LacksNextYearOfStudy(study)) return false;
  if (IsOneOf(next, "PRV")) return next != study["SSTAV"].Text();
  return IsAllowedDespiteFulfilment(study) || IsEnteredDespitePassing(study) || HasNextYearOfItsOwn(study);
}

QString WhyNotPrepared(Dataset& study) {
  const QChar state = study["SSTAV"].AsLetter();
  if (study["SSKR"].AsInt() > RulesOf(study).pmAktSkr) return state.isNull() ? "nově přijat" : "už je postoupen";
  if (IsEnded(state)) return "nelze připravit, už skončil studium";
  if (IsOneOf(state, "NX")) return "nelze připravit, není studentem";
  if (state == 'P') return "nástup po přerušení v novém ak. roce lze zadat opravou";
  if (state == 'U') return "absolvování v novém ak. roce lze zadat opravou";
  if (!IsStudying(state)) return "připravit lze jen opravou";
  // The faculty's year was raised before the advance, or he was left behind: he would skip a year.
  if (const int year = study["SSKR"].AsInt(); year > 0 && year < RulesOf(study).pmAktSkr)
    return QString("má akad. rok %1, v akad. roce %2 není zapsán").arg(year).arg(RulesOf(study).pmAktSkr);
  if (!study["SNSTAV"].IsNull() && !NewYearPrepSettings.Overwrite && !LacksNextYearOfStudy(study) && !IsToGoUp(study)) {
    // Typed by hand, as a divided year: he would stay in his present one, which only the second run does.
    const bool lacksYear = study["SNROC"].IsNull() && IsOneOf(study["SNSTAV"].Text(), "SDNR") && !IsSecondRun(study);
    return lacksYear ? "má NStav bez ročníku, doplňte ho opravou" : kIsPrepared;
  }
  if (IsDead(study["SOIDENT"].AsInt())) return kPersonDied;
  return study["SROC"].Text().toInt() < 1 ? "chybný ročník" : "";
}

// 0 takes the state of the settings, 1 and 2 go by fulfilment; any other number leaves the next state undetermined.
static int WayOfPreparation(Dataset& study) {
  const std::optional<bool> chosen = NewYearPrepSettings.ByFulfilment;
  return chosen ? (*chosen ? 2 : 0) : RulesOf(study).pmPriprSplnil;
}

namespace {
struct NextState {
  QString State;
  bool Advances = true;
};
}  // namespace

// Somebody whose stay ends before the new year would go on with it there, or never end it.
static void RequireStayInNewYear(Dataset& study, const QDate& start) {
  const bool goesOnAbroad = study["SSTAV"].AsLetter() == 'V' && (StudyStateVExpired || IsSecondRun(study));
  const QDate until = study["SDOSTAV"].AsDay();
  if (until.isNull() || until > start || !(goesOnAbroad || IsVisiting(study))) return;
  throw LeftOut{ (goesOnAbroad ? "výjezd na stáž končí " : "stáž končí ") + DateToText(until) +
                 ", před novým akad. rokem; nejprve opravte studijní stav" };
}

static NextState FindNextState(Dataset& study, bool lastsIntoNewYear) {
  const QChar state = study["SSTAV"].AsLetter();
  if (state == 'R' && lastsIntoNewYear) return { "R", false };
  if (state == 'V' && (StudyStateVExpired || lastsIntoNewYear)) return { "V" };
  const int way = WayOfPreparation(study);
  if (way == 0) return { NewYearPrepSettings.NextState };
  if (way > 2) return { "N", false };
  if (lastsIntoNewYear && IsVisiting(study)) return { "S" };  // a trainee's own school judges him
  const QString result = study["SSPLNIL2"].Text();
  if (result.isEmpty()) return { IsBachelorOrMaster(study["SDRUH"].AsLetter()) ? "N" : "S" };
  if (result == "U") throw LeftOut{ "už splnil/a pro ukončení studia" };
  if (result == "D" && RulesOf(study).pmNastavStudStav) return { "S" };
  return { result, result != "O" };
}

static QString FindNextGroup(Dataset& study, int yearOfStudy) {
  const NextGroup way = NewYearPrepSettings.Group.value_or(NextGroup(RulesOf(study).pmPriprKruh));
  const QString group = study["SKRUH"].Text();
  if (way == NextGroup::Copied || IsSecondRun(study)) return group;
  if (way != NextGroup::Renumbered || !Settings().GroupRenumberFaculties.Contains(study["SFAK"].Text())) return {};
  return group.toInt() > 99 ? QString::number(yearOfStudy) + group.right(2) : group;
}

QString PrepareStudyForNewYear(Dataset& study) {
  if (const QString why = WhyNotPrepared(study); !why.isEmpty()) throw LeftOut{ why };
  const NewYearSettings& settings = NewYearPrepSettings;
  const bool secondRun = IsSecondRun(study), bySettings = WayOfPreparation(study) == 0;
  const QDate start = StartOfNextYear(study["SFAK"].Text(), secondRun);
  RequireStayInNewYear(study, start);
  const QDate stateEnd = study["SDOSTAV"].IsNull() ? start : study["SDOSTAV"].AsDay();
  const NextState next = FindNextState(study, stateEnd > start);
  const MaxStudyLength limits = LimitsOf(study);
  const bool planned = !study["SNSTAV"].IsNull() && (!settings.Overwrite || LacksNextYearOfStudy(study));
  const bool advances = next.Advances || (planned && IsToGoUp(study));
  const int yearOfStudy =
      advances && !secondRun ? NextYearOfStudy(study, limits, "nepřipraven/a") : study["SROC"].AsInt();
  QStringList warnings{ CheckLength(start, limits) };

  // By one semester he can hardly fulfil the year, and would stand as repeating it.
  if (!planned && !bySettings && next.State == "O") {
    if (const QString half = WhyNotWholeYear(study); !half.isEmpty()) warnings << half + ", ověřte opakování ročníku";
  }
  // An interruption or a stay abroad comes whatever he has fulfilled, and nobody calls him meanwhile.
  const QString comes = planned ? study["SNSTAV"].Text() : next.State, result = study["SSPLNIL2"].Text();
  if (!bySettings && IsOneOf(comes, "PV") && IsOneOf(result, "NO") && yearOfStudy > study["SROC"].AsInt())
    warnings << QString("s NStav %1 postoupí do %2. ročníku, plnění je ale %3; ověřte ročník")
                    .arg(Quoted(GetCodeName("NSTAV", comes)))
                    .arg(yearOfStudy)
                    .arg(Quoted(GetCodeName("SPLNIL", result)));
  BatchEdit edit(BatchEdit::None);
  GivenState state{ .State = next.State, .Since = start, .Until = bySettings ? settings.StateEnd : QDate() };
  if (secondRun) {
    state.State = study["SSTAV"].Text().left(1);
    state.Until = stateEnd > start ? stateEnd : QDate();
  } else if (IsOneOf(next.State, "VR")) {
    state.Until = stateEnd;
  }
  const QDate since = study["SDNSTAV"].AsDay(), until = study["SDONSTAV"].AsDay();
  const auto academicYear = [](const QDate& day) { return day.addMonths(-6).year(); };
  // Its days may have been put right, and its note is somebody's. Whoever was left behind has those of the former year.
  const QString before = study["SNSTAV"].Text();
  const bool sameState = before == state.State || (before == "N" && state.State == "D");  // by hand only "N" is entered
  if (sameState && academicYear(since) == academicYear(start)) {
    state.Note = study["SPONSTAV"].Text();
    if (IsEnteredByOffice(study, "SDNSTAV")) state.Since = since;
    if (IsEnteredByOffice(study, "SDONSTAV")) state.Until = until;
  }
  if (!planned) SetNextState(study, state);
  // The groups of the new year are distributed among those who are prepared for it, or come from a file before.
  const bool ofThisYear = study["SNROC"].IsNull() || study["SNROC"].AsInt() == yearOfStudy;
  const bool keepsGroup = ofThisYear && IsEnteredByOffice(study, "SNKRUH");
  study["SNROC"].Set(yearOfStudy);
  if (!keepsGroup) study["SNKRUH"].Set(FindNextGroup(study, yearOfStudy));
  if (bySettings) {
    study["SSPLNIL2"].Set(settings.Fulfilment2);
    study["SDSPLNIL2"].Set(settings.Fulfilment2Date);
  }
  if (settings.ClearCheckRequest) study["SSPLKONTROLA"].Set("N");
  const bool enrolled = study["SDNZAPIS"].AsDay() > Clock().date().addMonths(-6);  // else in a former year
  if (RulesOf(study).pmPriprDNZapis && !enrolled) study["SDNZAPIS"].Set(GetServerDateTime());
  edit.Post(false);
  return JoinFilled(warnings, "\r\n");
}

// ---- the advance

static void UpdateLogin(Dataset& study) {
  QStringList errors;
  UpdateStudentLoginValidity(study["SOIDENT"].Text(), study["SDSTAV"].AsDay(), &errors);
  if (!errors.isEmpty()) throw Error(errors.join("\r\n"));
}

// A return may be planned for a later year, and the faculty's year may have been raised before the advance. An academic
// year is prepared from July on; who is newly admitted may enrol before. After a late advance nothing may be lost that
// has happened since its day.
static void RequireNextStateInYear(Dataset& study, int year) {
  const QDate since = study["SDNSTAV"].AsDay(), present = study["SDSTAV"].AsDay();
  if (since.isValid() && since <= present)
    throw LeftOut{ QString("má NStav od %1, aktuální stav ale od %2").arg(DateToText(since), DateToText(present)) };
  const int own = study["SSTAV"].IsNull() ? study["SSKR"].AsInt() : since.addMonths(-6).year();
  if (own == 0 || own == year) return;
  throw LeftOut{ QString("má NStav od %1, ne do akad. roku %2").arg(DateToText(since)).arg(year) };
}

// A next state of the summer semester would hold in the winter, too, and the study has room for one only. The
// preparation also gives its next year of study.
static void RequireStateOfWinter(Dataset& study, int year) {
  const QString present = study["SSTAV"].Text(), next = study["SNSTAV"].Text();
  const QDate since = study["SDNSTAV"].AsDay();
  if (since < QDate(year + 1, 1, 1)) return;
  const QString planned = QString(" až od %1, ").arg(DateToText(since)),
                prepare = planned + "pro zimní semestr nejprve zrušte NStav a připravte ho";
  if (present == "P" && next != "P") throw LeftOut{ "z přerušení se vrátí" + planned + "nástup pak zadejte opravou" };
  if (!IsStudying(present)) return;
  if (next == "P") throw LeftOut{ "přeruší" + prepare };
  if (next == "V") throw LeftOut{ "na stáž vyjede" + prepare };
  if (present == "V") throw LeftOut{ "ze stáže se vrátí" + prepare };
  throw LeftOut{ "má NStav" + prepare };
}

// An interruption, a stay abroad or a divided year that was prolonged, or began, after the preparation would end with
// the advance. The academic year may begin some days before a stay ends.
static void RequireNoLongerAbsence(Dataset& study) {
  const QString state = study["SSTAV"].Text(), next = study["SNSTAV"].Text();
  const QDate since = study["SDNSTAV"].AsDay(), until = study["SDOSTAV"].AsDay();
  const bool goesOn = next == state || IsOneOf(next, "PV");
  if (!IsOneOf(state, "PVR") || goesOn || since.isNull() || until <= since.addMonths(1)) return;
  throw LeftOut{ QString("má aktuální stav %1 do %2, NStav ale od %3; nejprve opravte jedno z nich")
                     .arg(Quoted(GetCodeName("STAV", state)), DateToText(until), DateToText(since)) };
}

// The preparation passes over whoever has got his next state by hand, with the group and the enrolment that it gives
// all others.
static void CompleteTypedState(Dataset& study) {
  const bool enrols =
      IsOneOf(study["SNSTAV"].Text(), "SDNORV") && RulesOf(study).pmPriprDNZapis && study["SDNZAPIS"].IsNull();
  const int yearOfStudy = study[study["SNROC"].IsNull() ? "SROC" : "SNROC"].AsInt();
  const QString group = study["SNKRUH"].IsNull() ? FindNextGroup(study, yearOfStudy) : QString();
  if ((!enrols && group.isEmpty()) || !IsEnteredByOffice(study, "SNSTAV")) return;
  if (enrols && !IsEmptiedByOffice(study, "SDNZAPIS")) study["SDZAPIS"].Set(GetServerDateTime());
  if (!group.isEmpty() && !IsEmptiedByOffice(study, "SNKRUH")) study["SNKRUH"].Set(group);
}

// Where the number of a group begins with the year of study: he may have been told to repeat it since the preparation.
// All others keep what that gave them, which may be something else than the faculty's parameter says.
static void RenumberGroup(Dataset& study) {
  const int year = study["SNROC"].AsInt();
  const QString prepared = study["SNKRUH"].Text(), fitting = FindNextGroup(study, year);
  const bool otherYear = prepared != fitting && fitting.size() > 2 && fitting.startsWith(QString::number(year)) &&
                         prepared.mid(1) == fitting.mid(1);
  if (!otherYear || IsEnteredByOffice(study, "SNKRUH")) return;
  if (IsEnteredByOffice(study, "SNSTAV") || IsEnteredByOffice(study, "SNROC")) study["SNKRUH"].Set(fitting);
}

// An intern's stay goes on in the new year until its end, which may have been put off since the preparation, or brought
// forward to before that year.
static void KeepEndOfStay(Dataset& study) {
  if (!IsVisiting(study) || study["SSTAV"].Text() != "S" || study["SNSTAV"].Text() != "S") return;
  const QDate since = study["SDNSTAV"].AsDay(), end = study["SDOSTAV"].AsDay();
  if (study["SDONSTAV"].IsNull()) RequireStayInNewYear(study, since);
  if (end > std::max(since, study["SDONSTAV"].AsDay())) study["SDONSTAV"].Set(end);
}

bool AdvanceStudyToNewYear(Dataset& study) {
  if (study["SNSTAV"].IsNull()) return false;
  if (IsEnded(study["SSTAV"].AsLetter())) throw LeftOut{ "už skončil studium" };
  if (IsDead(study["SOIDENT"].AsInt())) throw LeftOut{ kPersonDied };
  const int year = RulesOf(study).pmAktSkr + 1;
  RequireNextStateInYear(study, year);
  RequireStateOfWinter(study, year);
  RequireNoLongerAbsence(study);
  DbTransaction together;
  BatchEdit edit(BatchEdit::Advance);
  study["SSKR"].Set(year);
  if (IsStudying(study["SSTAV"].AsLetter())) {
    if (IsToGoUp(study)) study["SNROC"].Set(NextYearOfStudy(study, LimitsOf(study), "nelze postoupit"));
    CompleteTypedState(study);
    if (!study["SNROC"].IsNull()) RenumberGroup(study);
  }
  KeepEndOfStay(study);
  TakeNextState(study);
  BeginAcademicYear(study);
  const bool movesDeadlines = MovesStateExamConditions(study);  // as an interruption does
  edit.Post();
  if (IsStudying(study["SSTAV"].AsLetter())) {
    CarryOverUnfinishedExams({ .Study = study["SIDENT"].AsInt(),
                               .AcademicYear = study["SSKR"].Text(),
                               .YearOfStudy = study["SROC"].Text(),
                               .Kind = study["SDRUH"].Text(),
                               .HasPlan = !study["SPLAN"].IsNull() });
  }
  if (movesDeadlines) RecalcStateExamConditions(study["SIDENT"].AsInt(), false);
  UpdateLogin(study);
  together.Commit();
  return true;
}

QString AdvanceDoctoralSecondRun(Dataset& study, const QDate& since) {
  if (study["SSKR"].AsInt() != RulesOf(study).pmAktSkr || !IsStudying(study["SSTAV"].AsLetter()) || !IsSecondRun(study))
    throw LeftOut{ "nevyhovuje podmínkám pro postup" };
  if (IsDead(study["SOIDENT"].AsInt())) throw LeftOut{ kPersonDied };
  if (study["SROC"].Text().toInt() < 1) throw LeftOut{ "chybný ročník" };
  const QDate present = study["SDSTAV"].AsDay();
  if (present.year() == Clock().date().year() || present >= since) throw LeftOut{ "zřejmě už postoupen" };
  if (const QDate until = study["SDOSTAV"].AsDay(); study["SSTAV"].Text() == "V" && !until.isNull() && until <= since)
    throw LeftOut{ "výjezd na stáž skončil " + DateToText(until) + ", nejprve opravte studijní stav" };
  const MaxStudyLength limits = LimitsOf(study);
  const int yearOfStudy = NextYearOfStudy(study, limits, "nelze postoupit");
  const QString warning = CheckLength(since, limits);

  DbTransaction together;
  BatchEdit edit(BatchEdit::Advance);
  study["SROC"].Set(yearOfStudy);
  if (!study["SNROC"].IsNull()) study["SNROC"].Set(yearOfStudy);  // the new academic year keeps it
  ContinueState(study, since);
  edit.Post();
  UpdateLogin(study);
  together.Commit();
  return warning;
}
