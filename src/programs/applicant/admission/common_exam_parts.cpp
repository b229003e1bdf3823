/*
 * Keeps examination points, terms and the proof of previous education in step between one person's
 * applications of the same year. Queries find the other applications, and SitsItAnew decides part
 * by part whether a result is shared or the part is sat again. With ExamPartsAreCoded parts are
 * matched by their code, otherwise by their number. Values travel two ways: CommonPartsCopy first
 * plans what goes to the others and Store then writes it in one transaction, while TakeCommonParts
 * fills empty fields of the application at hand. The last functions compare the parameters of a
 * former and a present field of study and report what is left of the former one.
 */
#include "programs/applicant/admission/common_exam_parts.h"

#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/exam_terms.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "programs/applicant/admission/school_points.h"
#include "programs/applicant/record/application_before_post.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// The person's other applications of the same year, each with the parameters of its field.
static QueryRows OthersOf(Dataset& application, const QString& condition, QVariantMap values, const QString& failure) {
  // These three keys are reserved: insert overwrites a caller's value of the same name. OWN also
  // serves the subquery for ODESLANOZDE below.
  values.insert({ { "PERSON", application["UOIDENT"].Value() },
                  { "OWN", application["UIDENT"].AsInt() },
                  { "YEAR", application["USKR"].Value() } });
  // The condition is joined by "and" without brackets, so a caller's "or" at its top level would
  // let in applications of other people. The columns of f.* come along in each row, which is why
  // an application found here can also be read as its own field parameters, as SitsItAnew does.
  // ODESLANO is the day of dispatch of the row's application, ODESLANOZDE that of the application
  // asked about.
  return Rows(R"(
    select a.UIDENT, a.UFAK, a.UDRUH, a.UFST, a.UOBOR, a.USPIS, a.UVPR, a.UPRIJAT, a.UREZTXT1,
           a.UZK1, a.UZK2, a.UZK3, a.UZK4, a.UZK5, a.UZK6, a.UZK7, a.UZK8,
           a.UBODY1, a.UBODY2, a.UBODY3, a.UBODY4, a.UREZC1, a.UREZC2, a.UREZC3, a.UREZC4, a.UZASTAVENEPRIJRIZ,
           a.UZK1UZN, a.UZK2UZN, a.UZK3UZN, a.UZK4UZN, a.UZK5UZN, a.UZK6UZN, a.UZK7UZN, a.UZK8UZN,
           a.UPDAT1, a.UPDAT2, a.UUDAT1, a.UUDAT2, a.UDAT5, a.UDPRIHL, a.UNT1, a.UNT2, a.UNT3, a.UNT4, a.UNT5, )" +
                  DayOfDispatch("a.UIDENT") + " ODESLANO, " + DayOfDispatch(":OWN") + R"( ODESLANOZDE, f.*
      from PRIHLASKA a left join FDOPARAM f on f.FID = a.UFID
     where a.UOIDENT = :PERSON and a.UIDENT <> :OWN and a.USKR = :YEAR and )" +
                  condition + " order by a.UIDENT",
              values, failure);
}

// Of those, the ones for which he sits the same examinations. Another round of the year has its own.
static QueryRows OthersExaminedWith(Dataset& application, const QString& condition, QVariantMap values,
                                    const QString& failure) {
  values.insert({ { "RUN", application["UBEH"].Text() }, { "FIELD", application["UOBOR"].Text() } });
  // The round is worked out by the same SQL expression on both sides, once from the columns of the
  // other application and once from the bound values of this one.
  return OthersOf(
      application,
      ExaminationRound("a.UBEH", "a.UOBOR") + " = " + ExaminationRound(":RUN", ":FIELD") + " and " + condition, values,
      failure);
}

static const QString kEducationFailure = "Nepodařila se aktualizace Vzdělání doloženo";

static QString Recognition(int part) { return QString("UZK%1UZN").arg(part); }

// A null result means no limit: the queries compare a.UFAK with nvl(:USERS, a.UFAK), which then
// compares the column with itself.
static QString UsersFaculty() { return IsMultiFaculty && IsFacultyView ? CurrentFaculty : QString(); }

// With PERCENTIL set, part 3 has its points in UBODY3 but part 5 in UZK5. Two applications may
// therefore keep the same part in different columns, so the name has to be worked out for each of
// them from its own field.
static QString PointsColumn(Dataset& field, int part) {
  return (field["PERCENTIL"].AsFlag() && part <= 4 ? "UBODY" : "UZK") + QString::number(part);
}

// A certificate counts for one application only, and so do its points. The examination that he sits for another field
// does not take their place, it only fills what the office has left empty. What it has filled goes with the
// examination's points, which somebody may have typed for the wrong person.
static bool KeepsOwnPoints(Dataset& application, const QString& points, int part, Dataset& other, const QString& there,
                           int place) {
  const Field& recognition = application[Recognition(part)];
  const bool recognised = recognition.AsFlag(), otherRecognised = other[Recognition(place)].AsFlag();
  // Both are recognised or both are not, and nothing has changed about it here, so the points are
  // simply shared.
  if (recognised == otherRecognised && recognised == (recognition.OldText() == "A")) return false;
  // The other application's points count as copied from here when they equal the former ones of
  // this application. If 40 is changed to 45 here, a 40 there follows and a 55 there stays. Where
  // the other has no UZK value there is nothing to keep, unless only this one is recognised.
  return (recognised && !otherRecognised) ||
         (!other["UZK" + QString::number(place)].IsNull() && other[there].OldText() != application[points].OldText());
}

// The order of the list matters: PlanCodedParts pairs the columns of two applications by their
// index. A part without a term gives an empty list.
static QStringList ColumnsOfTerm(Dataset& field, int part) {
  const TermColumns term = GetTermColumns(field["TERM" + QString::number(part)].AsInt());
  if (term.Date.isEmpty()) return {};
  return { term.Building, term.Room, term.Date, term.DistanceNote, term.Committee, term.Substitute };
}

namespace {
struct Sitting {  // of a common part, for one application
  Dataset& Application;
  int Part;
  TermColumns Term;
  QString Points;      // the column
  QDate Decided = {};  // when the decision left

  QString Result() const { return Application["UVPR"].OldText(); }
  QDate Applied() const { return Application["UDPRIHL"].AsDay(); }
  QDate Day() const {
    return Term.Date.isEmpty() || Application[Term.Date].IsNull() ? QDate() : Application[Term.Date].AsDay();
  }
  // A decision that left before the examination, or was made without it, also by a certificate, rests on no points.
  bool RestsOnPoints() const {
    // With a known day the decision must not be older than the examination: sat on 5 June and
    // decided on 10 June it rests on points, sat on 15 June it does not. Without a day, points
    // that were already stored decide.
    return !IsGivenByHand(Application["UVPR"].Text()) && !Application[Recognition(Part)].AsFlag() &&
           (Day().isValid() ? Day() <= Decided : !Application[Points].OldText().isEmpty());
  }
  // Whoever was refused and has applied since gets his term later.
  bool IsAfter(const Sitting& decided) const {
    if (decided.Decided.isNull() || Term.Date.isEmpty() || Application[Term.Substitute].AsFlag()) return false;
    // A null QDate is less than every valid one, so an application with no day to compare is not
    // after the decision.
    const QDate day = Day().isNull() && IsRefusingResult(decided.Result()) ? Applied() : Day();
    return day > decided.Decided;
  }
};
}  // namespace

// One installation makes no refusals here. Whoever applies once more after his examination has heard of his, or was
// absent.
static QDate HeardOfRefusal(const Sitting& refused, const Sitting& since) {
  // If the refused application has no examination day, the comparison may hold, but the day
  // returned is null, which callers treat the same as no decision.
  const bool heard =
      AtInstallation(Settings().InstallationC) && IsRefusingResult(refused.Result()) && since.Applied() > refused.Day();
  return heard ? refused.Day() : QDate();
}

// Whoever was refused may apply for another field in the same year and sit the part once more. The decision that has
// left rests on his former result, and what is put right in that one does not change the new one. Where it rests on
// none he sits the part for the other field, whichever is named, unless he has applied for that one only since.
static bool SitsItAnew(Dataset& application, Dataset& field, int part, Dataset& other, int place) {
  const auto sitting = [](Dataset& of, Dataset& parameters, int number) {
    return Sitting{ of, number, GetTermColumns(parameters["TERM" + QString::number(number)].AsInt()),
                    PointsColumn(parameters, number) };
  };
  // The row of the other application is passed twice, as the application and as its parameters,
  // because the query has joined both.
  Sitting here = sitting(application, field, part), there = sitting(other, other, place);
  const bool getsPoints = here.Result().isEmpty() || here.Result() == "90";  // only now, and has heard of nothing
  // The day of dispatch goes first, and a refusal that he must have heard of only stands in for a
  // missing one. HeardOfRefusal reads the results, terms and application days but not Decided, so
  // the two sittings can be completed one after the other.
  there.Decided = other["ODESLANO"].IsNull() ? HeardOfRefusal(there, here) : other["ODESLANO"].AsDay();
  if (!other["ODESLANOZDE"].IsNull())
    here.Decided = other["ODESLANOZDE"].AsDay();
  else if (!getsPoints)
    here.Decided = HeardOfRefusal(here, there);
  // Say the other decision left on 10 June and the part is sat here on 20 June. If the examination
  // there was on 5 June, that decision rests on points and the part is sat anew, even when he
  // applied here in March. If it was planned there for 15 June, the decision rests on none, and
  // only an application made here after 10 June counts as anew. The second half looks from the
  // other side, where this application's decision was first.
  return (here.IsAfter(there) && (here.Applied() > there.Decided || there.RestsOnPoints())) ||
         (there.IsAfter(here) && here.RestsOnPoints());
}

// Nor does he lose there the points that he brought along and that were taken away here, so that he sits the part anew.
static bool KeepsErased(Dataset& application, Dataset& other, int place) {
  const QString term = GetTermColumns(other["TERM" + QString::number(place)].AsInt()).Date;
  // With the examination there on 5 June and the application here on 12 June, points erased here
  // stay there, provided that the decision there has left. Callers ask this only when the points
  // here are empty.
  return !other["ODESLANO"].IsNull() && !term.isEmpty() && !other[term].IsNull() &&
         application["UDPRIHL"].AsDay() > other[term].AsDay();
}

static QString CodeOfPart(Dataset& field, int part) { return field["UZKCAST" + QString::number(part)].Text(); }

// The parts that are taken once for several applications of the person, each with its number in this and in the other.
using TakePart = std::function<void(Dataset& field, int part, Dataset& other, int place)>;
// Calls take for each pair of parts with the same code for which SitsItAnew gives the value of
// anew. By default that means the parts with a shared result, with true those that are sat again.
// The datasets belong to this function, so the callback must not keep references to them.
static void ForCommonParts(Dataset& application, const TakePart& take, bool anew = false) {
  // The nvl around UVPR is needed because in SQL a null is neither in nor not in a list, and
  // applications without a result would drop out.
  QueryRows others = OthersExaminedWith(
      application,
      "a.UFAK = :FAK and a.UFAK = nvl(:USERS, a.UFAK) and nvl(a.UVPR, '-') not in ('40', '50', '71', '79', '89')",
      { { "FAK", application["UFAK"].Value() }, { "USERS", UsersFaculty() } },
      "Nelze zjistit další přihlášky se společnou části přijímací zkoušky");
  if (others.Empty()) return;
  const QString failure = "Nelze zjistit společné části přijímací zkoušky";
  QueryRows field =
      Rows("select * from FDOPARAM where FID = :FID", { { "FID", application["UFID"].Value() } }, failure);
  QueryRows common = Rows("select KOD from UZKCASTI where SPOLECNA = 'A'", {}, failure);
  // At this faculty UREZTXT1 names the code of the one part that is taken. While it is empty,
  // every coded part counts.
  const bool bySubject = SameCode(Settings().ChosenSubjectFaculty, application["UFAK"].Text());
  for (int part = 1; part <= kExamParts; ++part) {
    const QString code = CodeOfPart(field, part);
    const auto takes = [&](Dataset& of) {
      return !bySubject || of["UREZTXT1"].IsNull() || of["UREZTXT1"].Text() == code;
    };
    if (code.isEmpty() || !common.Locate({ "KOD" }, { code }) || !takes(application)) continue;
    for (Dataset& other : others) {
      // The same code may stand under another number there, for example as part 2 here and part 1
      // in the other field. The first match is taken, and a place above kExamParts means that the
      // other field lacks the part.
      int place = 1;
      while (place <= kExamParts && CodeOfPart(other, place) != code) ++place;
      if (place <= kExamParts && takes(other) && SitsItAnew(application, field, part, other, place) == anew)
        take(field, part, other, place);
    }
  }
}

bool MaySitAnew(Dataset& application) {
  // Looks only at the application itself and runs no query on the others. Installation C is let
  // through even without UDROZH, because there HeardOfRefusal can take the place of a dispatched
  // decision.
  return !application["UDROZH"].IsNull() || AtInstallation(Settings().InstallationC);
}

QSet<int> SitPartApart(Dataset& application, const QString& code) {
  QSet<int> others;
  const auto note = [&](Dataset& field, int part, Dataset& other, int) {
    if (CodeOfPart(field, part) == code) others << other["UIDENT"].AsInt();
  };
  ForCommonParts(application, note, true);
  return others;
}

// Without codes a part is compared with the part of the same number. One part sat anew is enough
// to put the whole other application into the set.
QSet<int> SitExaminationApart(Dataset& application) {
  QSet<int> apart;
  const QString failure = "Nelze zjistit, které zkoušky uchazeč skládal znovu";
  QueryRows field =
      Rows("select * from FDOPARAM where FID = :FID", { { "FID", application["UFID"].Value() } }, failure);
  for (Dataset& other : OthersExaminedWith(application, "1 = 1", {}, failure)) {
    for (int part = 1; part <= kExamParts; ++part)
      if (SitsItAnew(application, field, part, other, part)) apart << other["UIDENT"].AsInt();
  }
  return apart;
}

void CommonPartsCopy::PlanCodedParts(Dataset& application, const QStringList& changed,
                                     std::optional<bool>& movesTerms) {
  ForCommonParts(application, [&](Dataset& field, int part, Dataset& other, int place) {
    const QString points = PointsColumn(field, part);
    const QStringList term = ColumnsOfTerm(field, part);
    const bool termChanged = std::ranges::any_of(term, [&](const QString& column) { return changed.contains(column); });
    // The user is asked at the first changed term only. The answer stays in the caller's variable
    // and holds for the remaining parts and applications, and for later calls that pass the same
    // variable.
    if (termChanged && !movesTerms)
      movesTerms =
          AskYesNo("Došlo ke změně údajů o termínu zkoušky, mají se změnit i u dalších přihášek uchazeče", true);
    QVariantMap values;
    const QString there = PointsColumn(other, place);
    // Three things must hold before points are copied: they were changed here, they are not an
    // erasure that the other application is spared, and the other does not keep its own.
    if (changed.contains(points) && !(application[points].IsNull() && KeepsErased(application, other, place)) &&
        !KeepsOwnPoints(application, points, part, other, there, place))
      values[SourceOfPoints(other, there)] = application[points].Value();
    const QStringList otherTerm = termChanged && *movesTerms ? ColumnsOfTerm(other, place) : QStringList();
    for (qsizetype i = 0; i < otherTerm.size(); ++i) {  // what was not entered here, as the room, may stand there
      // A column changed here is copied even when it is now empty, so that clearing it reaches the
      // other application. An unchanged one is copied only if it has a value, otherwise it would
      // wipe what stands there.
      if (changed.contains(term[i]) || !application[term[i]].IsNull())
        values[otherTerm[i]] = application[term[i]].Value();
    }
    Plan(other, values);
  });
}

// Where the parts have no codes, fields share the whole examination.
static QStringList SharedColumns(Dataset& application) {
  // The last character of each name must be the number of its part: TakeCommonParts reads it back
  // from there, so two-digit numbers would not work.
  QStringList shared;
  for (int part = 1; part <= kExamParts; ++part) shared << "UZK" + QString::number(part);
  if (SameCode(Settings().FacultyCodeE, application["UFAK"].Text()))
    shared += { "UREZC1", "UREZC2", "UREZC3", "UREZC4" };
  return shared;
}

static QueryRows OthersOfSharedExamination(Dataset& application) {
  // A field whose SPOLZPR is null shares with nobody, since in SQL null equals nothing. Unlike in
  // ForCommonParts, the faculty of the application itself is no condition, so without a limit from
  // UsersFaculty other faculties are found too.
  return OthersExaminedWith(
      application, "f.SPOLZPR = (select SPOLZPR from FDOPARAM where FID = :FID) and a.UFAK = nvl(:USERS, a.UFAK)",
      { { "FID", application["UFID"].Value() }, { "USERS", UsersFaculty() } },
      "Nepodařilo se zjištění parametru Společná přij. zk.");
}

void CommonPartsCopy::PlanSharedExamination(Dataset& application, const QStringList& changed) {
  QVariantMap values;
  for (const QString& column : SharedColumns(application)) {
    if (changed.contains(column)) values[column] = application[column].Value();
  }
  if (values.isEmpty()) return;
  QueryRows others = OthersOfSharedExamination(application);
  if (others.Empty()) return;
  QueryRows field = Rows("select * from FDOPARAM where FID = :FID", { { "FID", application["UFID"].Value() } });
  for (Dataset& other : others) {
    // Each application starts with a fresh copy, because the columns removed below differ from one
    // to the next. If UZK1 and UZK2 were changed and part 2 is sat anew there, only UZK1 is
    // planned.
    QVariantMap own = values;
    for (int part = 1; part <= kExamParts; ++part) {
      const QString number = QString::number(part), points = "UZK" + number;
      if (!SitsItAnew(application, field, part, other, part) &&
          !(application[points].IsNull() && KeepsErased(application, other, part)) &&
          !KeepsOwnPoints(application, points, part, other, points, part))
        continue;
      // UREZC goes out together with the points of its part. Removing a key that is not in the map
      // does nothing.
      for (const char* column : { "UZK", "UREZC" }) own.remove(column + number);
    }
    Plan(other, own);
  }
}

static QSet<int> ChangedRecognitions(Dataset& application) {
  QSet<int> changed;
  for (int part = 1; part <= kExamParts; ++part) {
    const Field& flag = application[Recognition(part)];
    if (flag.AsFlag() != (flag.OldText() == "A")) changed << part;
  }
  return changed;
}

// Only sets fields of the given dataset and returns their names, it stores nothing itself. With
// all set it looks at every part, otherwise only at those whose recognition has just been changed.
QStringList TakeCommonParts(Dataset& application, bool all) {
  QStringList taken;
  const QSet<int> changed = ChangedRecognitions(application);
  const auto take = [&](int part, const QString& column, Dataset& other, int place, const QString& there) {
    const bool recognised = application[Recognition(part)].AsFlag();
    const bool otherRecognised = other[Recognition(place)].AsFlag();
    // With all, a part is passed over only when it is recognised there and not here. Without it,
    // the two recognitions must agree after the change made here.
    const bool counts = all ? recognised || !otherRecognised : recognised == otherRecognised && changed.contains(part);
    // Only an empty field is filled. The others come in the order of UIDENT, so the first one that
    // has points wins and later ones find the field taken.
    if (!counts || !application[column].IsNull() || other[there].IsNull()) return;
    application[column].Set(other[there].Value());
    taken << column;
  };
  if (IsGivenByHand(application["UVPR"].Text()) || (!all && changed.isEmpty())) return taken;
  if (ExamPartsAreCoded) {
    ForCommonParts(application, [&](Dataset& field, int part, Dataset& other, int place) {
      take(part, PointsColumn(field, part), other, place, PointsColumn(other, place));
    });
  } else {
    const QSet<int> apart = SitExaminationApart(application);
    for (Dataset& other : OthersOfSharedExamination(application)) {
      // An application with a single part sat anew is left out as a whole here, whereas
      // PlanSharedExamination drops just the columns of that part.
      if (apart.contains(other["UIDENT"].AsInt())) continue;
      for (const QString& column : SharedColumns(application)) {
        const int part = column.last(1).toInt();
        take(part, column, other, part, column);
      }
    }
  }
  return taken;
}

bool SitsPartForAnother(int application, const QString& code) {
  QueryRows row = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", application } });
  bool sits = false, alike = false;
  if (row.Empty()) return sits;
  ForCommonParts(row, [&](Dataset& field, int part, Dataset& other, int place) {
    if (CodeOfPart(field, part) != code || other[Recognition(place)].AsFlag() || other["UZASTAVENEPRIJRIZ"].AsFlag())
      return;
    sits = true;
    const QString present = row[PointsColumn(field, part)].Text();
    // One application with the same points is enough to make the answer false. With 40 here and 40
    // there the part is not reported, with 55 there it is, and with no points here it is reported
    // whenever another sitting exists.
    alike = alike || (!present.isEmpty() && present == other[PointsColumn(other, place)].Text());
  });
  return sits && !alike;
}

// Gives both ways of sharing one form for the two reports below. With codes, parts sat anew are
// left out, without them every part of every sharing application is compared.
static void ForSharedParts(Dataset& application,
                           const std::function<void(int part, Dataset& other, int place)>& compare) {
  if (ExamPartsAreCoded) {
    ForCommonParts(application, [&](Dataset&, int part, Dataset& other, int place) { compare(part, other, place); });
    return;
  }
  for (Dataset& other : OthersOfSharedExamination(application))
    for (int part = 1; part <= kExamParts; ++part) compare(part, other, part);
}

QStringList OtherwiseRecognised(Dataset& application) {
  const QSet<int> changed = ChangedRecognitions(application);
  QStringList lines;
  if (changed.isEmpty()) return lines;
  ForSharedParts(application, [&](int part, Dataset& other, int place) {
    const bool recognised = application[Recognition(part)].AsFlag();
    // Reports a part only where it still has no points in the other application and the
    // recognition there is the opposite of the new one here.
    if (!changed.contains(part) || other[Recognition(place)].AsFlag() == recognised ||
        other["UZASTAVENEPRIJRIZ"].AsFlag() || !other["UZK" + QString::number(place)].IsNull())
      return;
    lines << QString("Zk. %1 v přihlášce %2 (%3)")
                 .arg(QString::number(place), other["UIDENT"].Text(), recognised ? "není uznaná" : "je uznaná");
  });
  return lines;
}

QStringList RecognisedElsewhere(Dataset& application) {
  QStringList lines;
  ForSharedParts(application, [&](int part, Dataset& other, int place) {
    const QString number = QString::number(part);
    if (other[Recognition(place)].AsFlag() && !application[Recognition(part)].AsFlag() &&
        application["UZK" + number].IsNull())
      lines << QString("Zk. %1 (v přihlášce %2 je uznaná)").arg(number, other["UIDENT"].Text());
  });
  return lines;
}

// Where the applications of a person share his previous education: a condition on those for which the same one counts.
// Foreign education that the faculty assesses (ways 25 and 60) is proved for each application by itself, and another
// faculty looks at the documents itself.
static QString SharesEducation(Dataset& application) {
  // An empty text means that nothing is shared, and callers must test for it before they join it
  // into a query. The result uses :FAK, which they have to bind.
  if (!GetFacultyParams(application["UFAK"].Text()).uchVzdSpol) return {};
  const QString kind = application["UDRUH"].Text().left(1);
  QString alike;
  // Kinds B and M share with each other, while D and N below share only within the same kind. The
  // nvl keeps applications whose way is not filled in.
  if (IsOneOf(kind, "BM") && application["UABSSS_ZAHRDOKLAD"].Text() != "25")
    alike = "a.UDRUH in ('B', 'M') and nvl(a.UABSSS_ZAHRDOKLAD, '-') <> '25'";
  if (IsOneOf(kind, "DN") && application["UABSVS_ZAHRDOKLAD"].Text() != "60")
    alike = "a.UDRUH = '" + kind + "' and nvl(a.UABSVS_ZAHRDOKLAD, '-') <> '60'";
  return alike.isEmpty() ? alike : "a.UFAK = :FAK and " + alike;
}

void CommonPartsCopy::PlanEducation(Dataset& application) {
  const QString alike = SharesEducation(application);
  if (alike.isEmpty()) return;
  const bool proven = application["UVZDELANI"].AsFlag();
  for (Dataset& other : OthersOf(application, alike + " and " + OpenFileCondition("a."),
                                 { { "FAK", application["UFAK"].Value() } }, kEducationFailure)) {
    const int key = other["UIDENT"].AsInt();
    // Taking the proof away does not reach an applicant who is admitted by a decision already
    // sent. His application is only remembered for a note. Setting the proof goes to all that were
    // found.
    if (!proven && other["UPRIJAT"].AsFlag() && !other["ODESLANO"].IsNull()) {
      admitted_.insert(key);
    } else {
      values_[key]["UVZDELANI"] = application["UVZDELANI"].Value();
    }
  }
}

bool IsEducationProvenElsewhere(Dataset& application) {
  const QString alike = SharesEducation(application);
  return !alike.isEmpty() && !OthersOf(application, alike + " and a.UVZDELANI = 'A'",
                                       { { "FAK", application["UFAK"].Value() } }, kEducationFailure)
                                  .Empty();
}

void CommonPartsCopy::Plan(Dataset& other, const QVariantMap& values) {
  if (values.isEmpty()) return;
  const int key = other["UIDENT"].AsInt();
  // Values planned for one application by several parts are merged, and a later value for the same
  // column replaces the earlier one. A closed file gets no values, only a note in Store. The casts
  // to void are there because both branches of the conditional need the same type.
  IsApplicantFileElsewhere(other["USPIS"].Text()) ? void(closed_.insert(key)) : values_[key].insert(values);
}

// Only plans. The values are read from the application now, so changes made to it afterwards do
// not reach Store. Without movesTerms the answer about terms lasts just for this one object.
CommonPartsCopy::CommonPartsCopy(Dataset& application, const QStringList& changed, std::optional<bool>* movesTerms) {
  if (changed.isEmpty()) return;
  std::optional<bool> once;
  ExamPartsAreCoded ? PlanCodedParts(application, changed, movesTerms ? *movesTerms : once)
                    : PlanSharedExamination(application, changed);
  if (changed.contains("UVZDELANI")) PlanEducation(application);
}

void CommonPartsCopy::Store(QStringList& notes) const {
  // An error in one application leaves the function before Commit, so the changes belong together
  // or not at all. The notes are added after it and speak only of a copy that went through.
  DbTransaction together;
  for (const auto& [key, values] : values_) {
    try {
      ChangeApplication(key, [&values](Dataset& other) {
        for (auto value = values.begin(); value != values.end(); ++value) other[value.key()].Set(value.value());
      });
    } catch (const Error& error) {
      throw Error("Nepodařila se aktualizace výsledků společené části přijímací zkoušky\r\n" + error.Text);
    }
  }
  together.Commit();
  for (const int key : closed_) {
    notes
        << QString(
               "ID přihlášky %1: přihláška je uzamčena pro úpravy, nelze zapsat výsledek společné části přijímací zkoušky")
               .arg(key);
  }
  for (const int key : admitted_) {
    notes
        << QString(
               "ID přihlášky %1: uchazeč je přijat odeslaným rozhodnutím, předchozí vzdělání tam zůstává doložené.\r\nNení-li doložené, opravte ho v té přihlášce.")
               .arg(key);
  }
}

void UlozSpolPrij(int application, const QStringList& changedColumns, std::optional<bool>& movesTerms) {
  // The row is read from the database, so the application must be stored before this call. A fresh
  // row does not show what was edited, hence the separate list of changed columns.
  QueryRows row = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", application } });
  QStringList notes;
  if (!row.Empty()) CommonPartsCopy(row, changedColumns, &movesTerms).Store(notes);
  if (!notes.isEmpty()) ShowMsg(notes.join("\r\n"));
}

// ---- another field of study

static QString NameOfPart(const TAdmissionParams& field, int part) {
  return field.Counted[part] ? DefaultIfEmpty(field.Names[part], field.ShortNames[part]) : QString();
}

static QStringList NamesInTerm(const TAdmissionParams& field, int term) {
  QStringList names;
  for (int part = 1; part <= kExamParts; ++part) {
    if (field.Terms[part] == term && field.Counted[part]) names << NameOfPart(field, part);
  }
  return names;
}

// By its name, whatever its number is.
static bool IsOtherPart(const TAdmissionParams& before, const TAdmissionParams& now, int part) {
  const QString name = NameOfPart(now, part);
  // A part that does not count now has an empty name and is not reported. One that counts only in
  // the new field differs from the empty former name and is.
  return !name.isEmpty() && name != NameOfPart(before, part);
}

std::map<int, QSet<int>> ProtocolsOfFormerField(const Where& applications) {
  // LoadAdmissionParams writes into the shared AdmissionParams. The rollback puts the former
  // content back on every way out, also when Abort is thrown.
  const QScopedValueRollback params(AdmissionParams);  // of the application in the window
  std::map<int, QSet<int>> parts;
  std::map<QString, TAdmissionParams> fields;
  // Loads the parameters of each field once and keeps a copy. The references it returns stay valid
  // while more fields are added, because std::map does not move its elements. The loop below
  // relies on that when it holds the former field and asks for the present one.
  const auto paramsOf = [&](const Field& field, const Field& faculty) -> const TAdmissionParams& {
    const auto known = fields.find(field.Text());
    if (known != fields.end()) return known->second;
    if (!LoadAdmissionParams(field.Text(), faculty.Text())) throw Abort();
    return fields[field.Text()] = AdmissionParams;
  };
  // Finds the journal record that was in force on the day of the protocol and named another field.
  // If it was valid from 1 May to 20 May, a protocol of 10 May is found and one of 25 May is not.
  for (Dataset& record : Rows(R"(
         select a.UIDENT, a.UFID, a.UFAK, z.UZKCIS, j.UFID PREDTIM, j.UFAK PREDTIMFAK
           from PRIHLASKA a
           join NUCHZKOUS z on z.UIDENT = a.UIDENT and z.USKR = a.USKR and z.ZKCAST = 0
           join ZZZL_PRIHLASKA j on j.UIDENT = a.UIDENT and j.UFID <> a.UFID
           join LMT_MASTER m on m.MASTER_ID = j.MASTER_ID
           join LMT_MASTER n on n.MASTER_ID = j.NEXT_MASTER_ID
          where m.CAS <= z.DATUM and n.CAS > z.DATUM and )" +
                                  applications.Sql(),
                              applications.Values, "Chyba při dotazu do protokolů")) {
    const TAdmissionParams& before = paramsOf(record["PREDTIM"], record["PREDTIMFAK"]);
    const int part = record["UZKCIS"].AsInt();
    if (IsOtherPart(before, paramsOf(record["UFID"], record["UFAK"]), part)) parts[record["UIDENT"].AsInt()] << part;
  }
  return parts;
}

QStringList PartsOfFormerField(Dataset& application) {
  if (!LoadAdmissionParams(application["UFID"].OldText(), application["UFAK"].OldText())) throw Abort();
  // This has to be a copy, as the next call overwrites AdmissionParams, to which now refers.
  // Nothing is put back here: afterwards AdmissionParams holds the parameters of the present
  // field.
  const TAdmissionParams before = AdmissionParams;
  LoadParamsOfApplication(application);
  const TAdmissionParams& now = AdmissionParams;
  // A value that is filled in and was not touched in this edit was entered under the former field.
  const auto stays = [&](const QString& column) {
    return !application[column].IsNull() && !application[column].Changed();
  };
  QStringList kept;
  const auto keep = [&](const QString& what, const QString& was, const QString& is) {
    kept << what + " - " + DefaultIfEmpty(was, "?") + ", nyní " + is;
  };
  for (int part = 1; part <= kExamParts; ++part) {
    if (!IsOtherPart(before, now, part)) continue;
    const QString exam = "UZK" + QString::number(part), was = NameOfPart(before, part), is = NameOfPart(now, part);
    if (stays(exam)) keep(QString("Zk. %1: %2").arg(part).arg(application[exam].Text()), was, is);
    if (stays(exam + "UZN") && application[exam + "UZN"].AsFlag()) keep(QString("Zk. %1 uznaná").arg(part), was, is);
  }
  for (int term = 1; term <= kExamTerms; ++term) {
    const QString column = GetTermColumns(term).Date;
    const QStringList was = NamesInTerm(before, term), is = NamesInTerm(now, term);
    // One common name is enough for the term to pass as the same. If Mathematics and Physics
    // become Physics and Chemistry, the date is not reported. Terms that are already over are not
    // reported either.
    const bool same = std::ranges::any_of(is, [&](const QString& name) { return was.contains(name); });
    if (!is.isEmpty() && !same && stays(column) && application[column].AsDate() > Clock())
      keep("Termín " + DateToText(application[column].AsDay()), was.join(", "), is.join(", "));
  }
  return kept;
}
