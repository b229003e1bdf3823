// Points and averages that come from elsewhere: national tests, an earlier bachelor's study, and the grades of the
// secondary school.
#include "programs/applicant/tests/points_and_grades.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/exam_terms.h"
#include "domain/applicants/other_applications.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/study_averages.h"
#include "platform/ui/hourglass.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/admission/school_points.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/tests/school_grades.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_list.h"
#include "programs/applicant/window/application_tabs.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"
#include "shell/rights.h"

// ---- national tests

namespace {

// The test that supplies the points of one exam part and the factor its score is multiplied by.
// The default, an empty code with factor 1, is what a part keeps when no test is found for it.
struct TestOfPart {
  QString Code = {};  // of SCIOTESTNUM; empty = the part takes no test
  double Coefficient = 1;
};
using TestsOfParts = std::array<TestOfPart, kExamParts>;

// Remembers the tests of each field or faculty, so that a walk through a long list reads the
// parameters once for each of them. The reference that Of returns stays valid while further
// entries are added, because std::map does not move its elements. Changed parameters are seen only
// by a new object.
class NationalTests {
 public:
  const TestsOfParts& Of(Dataset& application);

 private:
  std::map<QString, TestsOfParts> known_;  // by field, or by faculty
};

}  // namespace

// Both names are patterns in which %1 becomes the part, so one function serves the columns of
// FDOPARAM and of PARAMS. A factor of 0 counts as not filled in and becomes 1, as it would
// otherwise wipe out the score; others are rounded to two decimals, 0.333 to 0.33.
static TestsOfParts TakeTests(Dataset& row, const QString& code, const QString& coefficient) {
  TestsOfParts tests;
  for (int part = 1; part <= kExamParts; ++part) {
    const double factor = row[coefficient.arg(part)].AsNumber();
    tests[size_t(part - 1)] = { row[code.arg(part)].Text().trimmed(),
                                factor == 0 ? 1 : std::round(factor * 100) / 100 };
  }
  return tests;
}

// Here the field names only a code for each part, and the test and factor belong to the code.
// Codes without a test are not selected, so Locate fails for them and the part keeps its empty
// default.
static TestsOfParts TestsOfCodedParts(Dataset& field) {
  TestsOfParts tests;
  QueryRows codes = Rows("select KOD, SCIO, SCIOKOEF from UZKCASTI where SCIO is not null");
  for (int part = 1; part <= kExamParts; ++part) {
    const QString code = field["UZKCAST" + QString::number(part)].Text();
    if (code.isEmpty() || !codes.Locate({ "KOD" }, { code })) continue;
    const double factor = codes["SCIOKOEF"].AsNumber();
    tests[size_t(part - 1)] = { codes["SCIO"].Text().trimmed(), factor == 0 ? 1 : std::round(factor * 100) / 100 };
  }
  return tests;
}

const TestsOfParts& NationalTests::Of(Dataset& application) {
  const QString faculty = application["UFAK"].Text(), field = application["UFID"].Text();
  // Coded parts belong to fields, so they force the lookup by field whatever the faculty's
  // setting. That setting can differ between faculties, so the map may hold both kinds of key in
  // one run; those of fields start with "F".
  const bool byField = ExamPartsAreCoded || GetFacultyParams(faculty).uchJakZk == 2;
  const QString key = byField ? "F" + field : faculty;
  const auto known = known_.find(key);
  if (known != known_.end()) return known->second;
  QueryRows row = byField ? Rows("select * from FDOPARAM where FID = :FID", { { "FID", field } })
                          : Rows("select * from PARAMS where PATAG = :FAK", { { "FAK", faculty } });
  // Thrown before anything is remembered, so each further application of such a field runs the
  // query again and is reported in its own right.
  if (row.Empty()) throw LeftOut{ "pro obor nejsou zadány parametry přijímacího řízení" };
  return known_[key] = ExamPartsAreCoded ? TestsOfCodedParts(row)
                       : byField         ? TakeTests(row, "UZK%1SCIO", "SCIOKOEF%1")
                                         : TakeTests(row, "PAUZK%1SCIO", "PASCIOKOEF%1");
}

// None when the person has no such score: a missing one never counts.
static std::optional<double> PointsFromTest(Dataset& scores, const TestOfPart& test) {
  // For "OSP" a score under VSP counts as well, and the better one wins. A code without a column
  // in SCIOTEST is skipped like an empty score. The product is rounded to one decimal: 63.46 with
  // factor 1.2 is 76.152 and gives 76.2. A score of 0 is a result and differs from none.
  std::optional<double> best;
  for (const QString& code : test.Code == "OSP" ? QStringList{ "VSP", "OSP" } : QStringList{ test.Code }) {
    const Field* score = scores.FindField("SC" + code);
    if (!score || score->IsNull()) continue;
    const double points = RoundHalfAway(score->AsNumber() * test.Coefficient * 10) / 10.0;
    best = std::max(best.value_or(points), points);
  }
  return best;
}

// By the column of the examination, as far as the application has not got them yet.
static QVariantMap NewPointsFromTests(Dataset& listed, NationalTests& tests) {
  QVariantMap points;
  QueryRows scores = Rows("select * from SCIOTEST where SCOIDENT = :PERSON and SCSKR = :YEAR",
                          { { "PERSON", listed["UOIDENT"].Value() }, { "YEAR", listed["USKR"].Value() } });
  // Leaves before the parameters are looked up, so somebody without any scores is not reported for
  // a field that lacks them.
  if (scores.Empty()) return points;
  const TestsOfParts& parts = tests.Of(listed);
  for (int part = 1; part <= kExamParts; ++part) {
    const QString column = "UZK" + QString::number(part);
    if (parts[size_t(part - 1)].Code.isEmpty()) continue;
    const std::optional<double> won = PointsFromTest(scores, parts[size_t(part - 1)]);
    // The test for NULL stands apart so that a won 0 still gets into an empty part. Equal points
    // are left out, and an application with nothing new is therefore not saved at all.
    if (won && (listed[column].IsNull() || listed[column].AsNumber() != *won)) points[column] = *won;
  }
  return points;
}

// A faculty may examine in the same part itself. Who did better in a later national test than in the former one gets
// those points anyway.
static bool HasMore(const Field& points, const QVariant& fromTests) { return points.AsNumber() > fromTests.toDouble(); }

// The returned function carries its own NationalTests, which is why the lambda is mutable. Keep
// one function for a whole run: each copy remembers only what it has looked up from then on,
// besides what it was copied with. LeftOut from a field without parameters passes through to the
// caller.
std::function<QVariantMap(Dataset& application)> MorePointsFromTests() {
  return [tests = NationalTests()](Dataset& application) mutable {
    QVariantMap points = NewPointsFromTests(application, tests);
    points.removeIf([&](const auto& point) { return HasMore(application[point.key()], point.value()); });
    return points;
  };
}

// A trial run of the transfer that writes nothing. An application counts once, however many of its
// parts have more points than the tests give. The parameters it looks up stay in tests for the
// transfer itself.
static int CountHavingMore(Dataset& list, NationalTests& tests) {
  const Hourglass busy;
  int examined = 0;
  for (int row = 0; row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    try {
      const QVariantMap points = NewPointsFromTests(list, tests);
      examined += std::ranges::any_of(points.asKeyValueRange(),
                                      [&](const auto& point) { return HasMore(list[point.first], point.second); });
    } catch (const LeftOut&) {  // the transfer will name him
    }
  }
  return examined;
}

// With nobody affected there is nothing to ask, and true changes nothing. A No protects only the
// parts that have more points; empty and lower ones are filled either way.
static bool AskWhetherTestsReplace(int examined) {
  return examined == 0 ||
         AskYesNo(
             QString(
                 "Počet přihlášek, které už ze zkoušky mají víc bodů: %1\r\nPo odpovědi Ne jim zůstanou. Chcete je přepsat výsledky ze SCIO testů")
                 .arg(examined),
             true);
}

static void TransferNationalTests(TFUchazec& f) {
  if (!CurrentRights.MayWrite(tbNUCHA) ||
      !AskYesNo("Opravdu chcete všem vašim uchazečům doplnit dle nastavení do Zkoušek 1-8 výsledky ze SCIO testů",
                true))
    return;
  RefreshApplicantSelection();  // the points of the list decide what is written
  NationalTests tests;
  // The question is asked before the progress window starts, and its answer holds for the whole
  // list. The count rests on the points in the list, hence the refresh before it.
  const bool replaces = AskWhetherTestsReplace(CountHavingMore(f.QUchaVyber, tests));
  TFPokrok::The().StartAtOnce("Přenos NSZ -> Uzk");
  // With StopAtFault off, one application that cannot be filled does not keep the rest of the list
  // from its points.
  const ListWalk walk{ .Key = "UIDENT", .StopAtFault = false, .InTransaction = false, .Name = NameOfListedApplicant };
  const WalkEnd end = WalkInProgressWindow(f.QUchaVyber, walk, [&](Dataset& listed) {
    QVariantMap points = NewPointsFromTests(listed, tests);
    if (!replaces) points.removeIf([&](const auto& point) { return HasMore(listed[point.key()], point.value()); });
    QStringList derived;  // every save would take them from other columns again
    // remove tells whether the part was among the new points, so only parts for which a test
    // result is really lost are named.
    for (const int part : DerivedParts(listed))
      if (points.remove("UZK" + QString::number(part))) derived << QString("Zk.%1").arg(part);
    if (!points.isEmpty()) {
      ChangeListedApplication(listed, [&](Dataset& application) {
        for (const auto& [column, value] : points.asKeyValueRange()) application[column].Set(value);
      });
    }
    // Thrown last on purpose of order: the remaining parts are stored by now, and the applicant
    // still appears among the faults. Thrown earlier, it would cost him the points that can be
    // written.
    if (!derived.isEmpty())
      throw LeftOut{ derived.join(", ") + " se počítá z jiných údajů přihlášky, body z testu se nezapsaly" };
  });
  ShowWalkFaults(end);
}

// ---- the best average of a bachelor's study

static int BestBachelorAverage(Dataset& applicant) {
  // A lower average is better, so the smallest one wins. Results of 0 or less and from 1000 up are
  // ignored: of 0, 180 and 150 the answer is 150. The flag studied separates two cases that both
  // end without an average, no finished study here and one without usable examinations, so that
  // each gets its own message.
  constexpr int kImpossible = 1000;
  std::optional<int> best;
  bool studied = false;
  for (Dataset& study : Rows(R"(
      select SIDENT, SFAK from STUDIUM
       where SOIDENT = :PERSON and SDRUH = 'B' and SSTAV = 'A' order by SIDENT)",
                             { { "PERSON", applicant["UOIDENT"].Value() } }, "Nepovedlo se vyhledat studium")) {
    studied = true;
    const int average = ComputeStudyAverage({ .Study = study["SIDENT"].AsInt(), .Faculty = study["SFAK"].Text() });
    if (average > 0 && average < kImpossible) best = std::min(best.value_or(average), average);
  }
  if (!studied) throw LeftOut{ "zde neabsolvoval(a) bakalářské studium, Body 1 zůstaly beze změny" };
  // Of older studies the system may hold no examinations, and an average of 0 would be the best of all.
  if (!best) throw LeftOut{ "bakalářské studium nemá zkoušky k výpočtu průměru, Body 1 zůstaly beze změny" };
  return *best;
}

// He may have finished another bachelor's study elsewhere, whose average the office has typed. Asks once in a run.
static void KeepBetterAverage(Dataset& listed, int average, std::optional<bool>& replaces) {
  // The value is read from the table, not from the list. NULL becomes 0 and counts as nothing
  // typed. With a computed 150, a typed 160 is replaced without a word, while a typed 140 leads to
  // the question. Refusal is an exception, because the caller would otherwise go on to store the
  // average.
  const double typed =
      Value("select UBODY1 from PRIHLASKA where UIDENT = :ID", { { "ID", listed["UIDENT"].Value() } }).toDouble();
  if (typed <= 0 || typed >= average) return;
  if (!replaces)
    replaces =
        AskYesNo(listed["UPRIJMENI"].Text() + " " + listed["UJMENO"].Text() + " má v Bodech 1 lepší průměr (" +
                     QString::number(typed) + "), než jaký má zdejší bakalářské studium (" + QString::number(average) +
                     ").\r\nPo odpovědi Ne zůstane. Chcete lepší průměry přepsat, i u ostatních",
                 true);
  if (!*replaces) throw LeftOut{ "má lepší průměr, Body 1 zůstaly beze změny" };
}

static void FillBachelorAverages(TFUchazec& f) {
  // Lives outside the walk's function, so that one answer serves the remaining applicants, too.
  std::optional<bool> replaces;
  TFPokrok::The().StartAtOnce("Nejlepší průměr z Bc. pro Nav. (PA)");
  // Before lets through only rows with UDRUH 'N'; the others do not reach the computation and so
  // are not reported as lacking a bachelor's study.
  const ListWalk walk{ .Key = "UIDENT",
                       .InTransaction = false,
                       .Name = NameOfListedApplicant,
                       .Before = [](Dataset& row) { return row["UDRUH"].Text() == "N"; } };
  const WalkEnd end = WalkInProgressWindow(f.QUchaVyber, walk, [&](Dataset& listed) {
    const int average = BestBachelorAverage(listed);
    KeepBetterAverage(listed, average, replaces);
    ChangeListedApplication(listed, [&](Dataset& application) { application["UBODY1"].Set(average); });
  });
  ShowWalkFaults(end);
}

// ---- secondary school

static bool ComputesSchoolAverages(const QString& faculty) {
  // Outside the university the setting is not even read. Within it only the exact value "pocitej"
  // turns the computation on.
  return AtUniversity() &&
         GetWConfigValue({ .Module = "prijimacky",
                           .Name = "prumerznamek",
                           .Faculty = faculty,
                           .ErrorCaption = "Chyba při zjišťování konfigu pro přepočet průměru za SŠ" }) == "pocitej";
}

// Fills the averages of the single years and the overall one from the grades of this application
// and its year. The caller has to store the row. Columns without grades are set to NULL, so an
// average left from deleted grades disappears.
static void FillSchoolAverages(Dataset& application, int precision) {
  constexpr int kYears = 4;
  static const char* const kTargets[] = { "UPRS1", "UPRS2", "UPRS3", "UPRS4", "UPRS6" };
  QStringList sums;
  for (int year = 1; year <= kYears + 1; ++year) {
    // Grades of 0 or less are no grades: the case without an else gives NULL, which sum and count
    // pass over. Without a group by the query yields one row even when there are no grades, so
    // reading it below needs no check.
    sums << QString(
                "sum(case when ZNZNAMKA%1 > 0 then ZNZNAMKA%1 end) S%1, count(case when ZNZNAMKA%1 > 0 then 1 end) C%1")
                .arg(year);
  }
  QueryRows grades = Rows("select " + sums.join(", ") + " from NUCHA_ZNAMKY where ZNIDENT = :ID and ZNSKR = :YEAR",
                          { { "ID", application["UIDENT"].Value() }, { "YEAR", application["USKR"].Value() } },
                          "Chyba při výpočtu průměru");
  double total = 0;
  int count = 0;
  for (int year = 1; year <= kYears + 1; ++year) {
    const double sum = grades["S" + QString::number(year)].AsNumber();
    const int graded = grades["C" + QString::number(year)].AsInt();
    // Yearly averages are stored as whole hundredths: grades 1, 2 and 2 give 500 / 3, rounded to
    // 167. The fifth set of grades goes to UPRS6, not UPRS5.
    application[kTargets[year - 1]].Set(graded > 0 ? QVariant(RoundHalfAway(100 * sum / graded)) : QVariant());
    // The fifth set has its own average but stays out of the overall one.
    if (year > kYears) continue;
    total += sum;
    count += graded;
  }
  // Each grade weighs the same, whichever year it is from; this is not the mean of the yearly
  // averages. A sum of 13 over 6 grades with precision 2 is 216.67, rounded to 217 and stored as
  // 2.17.
  const double unit = std::pow(10, precision);
  application["UCPRS"].Set(count > 0 ? QVariant(RoundHalfAway(unit * total / count) / unit) : QVariant());
}

static void EnterSchoolGrades(TFUchazec& f) {
  const int application = f.QUcha1["UIDENT"].AsInt();
  const QString faculty = f.QUcha1["UFAK"].Text();
  // Has to come before the window opens, which takes the profiles from AdmissionParams; the
  // faculty's own are used only when those are empty.
  LoadParamsOfApplication(f.QUcha1);
  const GradeChanges changes =
      ShowSchoolGrades({ .Application = application,
                         .Year = f.QUcha1["USKR"].Text(),
                         .Profiles = DefaultIfEmpty(AdmissionParams.Profiles, GetFacultyParams(faculty).uchProfil),
                         .MayEdit = CurrentRights.MayWrite(tbNUCHA) && ApplicationIsOpen() });
  if (!changes.Any) return;
  // Reports a failure instead of passing it on, so the comparison at the end still takes place. An
  // empty change is a save for its own sake: saving computes the derived parts anew, which is all
  // that two of the branches below need.
  const auto store = [&](const QString& what, const std::function<void(Dataset&)>& change) {
    try {
      if (!ChangeApplication(application, change)) ShowMsg("Nemohu aktualizovat " + what + ".");
    } catch (const Error& error) {
      ShowMsg("Nepodařilo se aktualizovat " + what + ": " + error.Text);
    }
  };
  // The order of the branches matters. The question is part of the second condition, so a No goes
  // on to the third, where the eighth part is still brought up to date. After a Yes the save of
  // the averages does that as well.
  if (changes.OfProfile && AtInstallation(Settings().ProfileSubjectsInstallation)) {
    store("zkoušky uchazeče", {});
  } else if (ComputesSchoolAverages(faculty) &&
             AskYesNo("Přejete si přepočítat průměry za SŠ (celkový + za jednotlivé ročníky)", true)) {
    bool isNumber = false;  // 0 is one: a whole average
    const int precision =
        GetWConfigValue({ .Module = "prijimacky",
                          .Name = "prumer_presnost",
                          .Faculty = faculty,
                          .Default = "2",
                          .ErrorCaption = "Chyba při zjišťování parametrů pro přepočet průměru za SŠ" })
            .toInt(&isNumber);
    // A setting that is negative or no number falls back to 2 decimals.
    const int decimals = isNumber && precision >= 0 ? precision : 2;
    store("průměry za SŠ", [decimals](Dataset& row) { FillSchoolAverages(row, decimals); });
  } else if (changes.OfProfile && GetFacultyParams(faculty).uchZk8 == 3) {
    store("zkoušky uchazeče", {});  // the eighth part is their average
  }
  // Read anew after the saves, to be compared with the values that the window's record gives.
  QueryRows now = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", application } });
  const QString others = KeptElsewhere(now, [&f](const QString& column) { return f.QUcha1[column].Text(); });
  if (!others.isEmpty()) ShowMsg(others);
}

// Constructing this object hands over the function that ties the menu items and the button to
// their work. The three handlers are static, so this is the one place that leads to them.
static const ApplicantCommands commands([](TFUchazec& f) {
  f.MPrenosNSZUzk.OnClick = Refreshing(TransferNationalTests, {});
  f.MPrumDoBody1.OnClick = Refreshing(FillBachelorAverages, "Není komu ... ");
  f.TZnamkySS.OnClick = Refreshing(EnterSchoolGrades);
});
