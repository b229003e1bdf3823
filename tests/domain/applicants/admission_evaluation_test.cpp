/*
 * Checks how the points of an application and the limits of its field turn into a result code and
 * a total, and how a school average turns into points. Evaluated builds one application over the
 * limits of TwoParts, lets a Twist change either of them, and joins both outcomes into one string.
 * The rules also depend on shared settings, so a TestHouse is created before anything is
 * evaluated.
 */
#include "domain/applicants/admission_evaluation.h"

#include <doctest/doctest.h>

#include "programs/applicant/admission/school_points.h"
#include "shell/organisation_settings.h"
#include "test_house.h"

// Two parts with the minima 20 and 10; fifty points admit.
static TAdmissionParams TwoParts() {
  TAdmissionParams params{ .AnyMinimum = true, .CountedExams = 2, .MinAdmit = 50 };
  for (const int part : { 1, 2 }) {
    params.Counted.Set(part, true);
    params.Types.Set(part, part == 1 ? 'P' : 'U');
    // With weights of 1 the total is the plain sum of the points, so the expected totals can be
    // checked by eye.
    params.Weights.Set(part, 1);
    params.MinPoints.Set(part, 30 - 10 * part);
  }
  return params;
}

using Twist = std::function<void(EvaluatedApplication&, TAdmissionParams&)>;

// "result total". Points: "-" = none, "r" = recognised.
static QString Evaluated(const QString& before, const QString& points, const Twist& twist) {
  TAdmissionParams params = TwoParts();
  EvaluatedApplication application{
    .Faculty = "90010", .Kind = "B", .Form = "P", .Citizenship = "203", .Result = before
  };
  // Parts are numbered from 1. A "-" leaves the points unset, which differs from zero points, and
  // "r" sets only the recognition.
  for (int part = 1; const QString& each : points.split(' ')) {
    application.Recognised.Set(part, each == "r");
    if (each != "-" && each != "r") application.Points.Set(part, each.toDouble());
    ++part;
  }
  if (twist) twist(application, params);
  const AdmissionEvaluation evaluation = EvaluateAdmission(application, params);
  // A missing total is written as "-" and a total of zero as "0", so "90 -" and "90 0" are
  // different outcomes.
  return evaluation.Result + " " + (evaluation.Total ? QString::number(*evaluation.Total) : "-");
}

// Adds a third part with a minimum of 5. Types J and F are also entered in counters of their own,
// while another type such as 'A' raises neither; CountedExams stays at 2.
static void AddPart(TAdmissionParams& params, QChar type) {
  params.Counted.Set(3, true);
  params.Types.Set(3, type);
  params.Weights.Set(3, 1);
  params.MinPoints.Set(3, 5);
  if (type == 'J') params.CountJ = 1;
  if (type == 'F') params.CountF = 1;
}

TEST_CASE("admission: the result and the total follow from the points and the limits of the field") {
  TestHouse house;
  const Twist foreigner = [](auto& a, auto& p) { AddPart(p, 'J'), a.Citizenship = "276"; };
  const Twist firstRound = [](auto&, auto& p) {
    p.FirstRoundFlags.Set(1, true);
    p.CountOtherFirstRound = 1;
    p.MinPointsFirstRound = 25;
  };
  // A total of 50 just admits: 30 and 20 give 10, 30 and 19 give 30. Below a minimum the result is
  // 20 even with 59 points. A part of type F must reach its minimum but adds nothing to the total,
  // so 30 20 9 makes 50, while one of type A is added, so 30 12 8 makes 50 too. The weight 1.0 /
  // 41 * 37 turns 41 points into about 37, and rounding must not cost the admission at 37 + 13.
  // The last row changes the shared settings, so it has to stay last.
  const struct {
    const char *Before, *Points, *Expected;
    Twist With = {};
  } cases[] = {
    { "90", "- -", "90 -" },
    { "90", "- -", "91 -", [](auto& a, auto&) { a.Decided = true; } },
    { "90", "30 20", "10 50" },
    { "90", "30 19", "30 49" },
    { "10", "30 19", "30 49" },
    { "10", "30 19", "10 49", [](auto&, auto& p) { p.MinAdmit = 0; } },
    { "90", "19 40", "20 59" },
    { "90", "55 -", "21 55" },
    { "90", "r r", "30 0" },
    { "90", "25 15", "20 40", [](auto&, auto& p) { p.MinTalent = 41; } },
    { "90", "41 13", "10 50", [](auto&, auto& p) { p.Weights.Set(1, 1.0 / 41 * 37); } },
    { "71", "5 5", "71 -" },
    { "10", "60 40", "90 -", [](auto& a, auto&) { a.Stopped = a.Decided = true; } },
    { "90", "60 40", "21 -", [](auto& a, auto&) { a.CannotBeAdmitted = true; } },
    { "89", "60 40", "89 -", [](auto& a, auto&) { a.CannotBeAdmitted = true; } },
    { "90", "30 20 9", "10 50", [](auto&, auto& p) { AddPart(p, 'F'); } },
    { "90", "30 20 4", "20 50", [](auto&, auto& p) { AddPart(p, 'F'); } },
    { "90", "30 12 8", "10 50", [](auto&, auto& p) { AddPart(p, 'A'); } },
    { "90", "30 20 -", "10 50", [](auto&, auto& p) { AddPart(p, 'J'); } },
    { "90", "30 20 -", "21 50", foreigner },
    { "90", "30 20 5", "10 50", foreigner },
    { "90", "24 40", "20 64", firstRound },
    { "30", "- 40", "90 0", firstRound },
    { "90", "55 -", "21 -", [](auto&, auto&) { SettingsForTests().InstallationD = InstallationCode; } },
  };
  for (const auto& each : cases) {
    CAPTURE(&each - cases);
    CHECK(Evaluated(each.Before, each.Points, each.With) == each.Expected);
  }
}

TEST_CASE("admission: a faculty's own rule holds at that faculty") {
  // The member pointer names the setting that receives "90010", the faculty of the application
  // that Evaluated builds.
  const struct {
    QString OrganisationSettings::*Faculty;
    const char *Points, *Expected;
  } cases[] = {
    { &OrganisationSettings::TalentFaculty, "19 40", "10 59" },    // it has no minima
    { &OrganisationSettings::TwoPartFaculty, "60 40", "30 100" },  // it admits by hand
    { &OrganisationSettings::LowerThresholdFaculty, "25 20", "10 45" },
    { &OrganisationSettings::LowerThresholdFaculty, "55 -", "90 -" },
    { &OrganisationSettings::NoCompletenessFaculty, "55 -", "10 55" },
    { &OrganisationSettings::DocumentsFaculty, "19 40", "20 0" },
    { &OrganisationSettings::SevenPartFaculty, "- 40", "90 -" },
    { &OrganisationSettings::FacultyCodeE, "19 30", "20 49" },
    { &OrganisationSettings::FacultyCodeE, "20 11", "20 31" },
    { &OrganisationSettings::FacultyCodeE, "49 -", "30 49" },  // it admits by places
  };
  for (const auto& each : cases) {
    // Each case has its own house, since the assignment below changes shared settings and not only
    // the parameters of one evaluation.
    TestHouse house;
    SettingsForTests().*each.Faculty = "90010";
    CAPTURE(&each - cases);
    // MinAdmit2 is what admits 25 + 20 = 45 points at LowerThresholdFaculty, although MinAdmit is
    // still 50.
    CHECK(Evaluated("90", each.Points, [](auto&, auto& p) { p.MinTalent = 40, p.MinAdmit2 = 45; }) == each.Expected);
  }
}

TEST_CASE("admission: points for the average at school") {
  // The pairs fit two straight falls: 0.6 a step from 100 to 200, where 199 gives 40.6 and so 41,
  // and 0.8 a step up to 250, where 249 gives 0.8 and so 1. Below 100 and from 250 there are no
  // points.
  const std::pair<int, int> cases[] = { { 99, 0 },   { 100, 100 }, { 150, 70 }, { 199, 41 },
                                        { 200, 40 }, { 249, 1 },   { 250, 0 } };
  // The second argument multiplies the points: an average of 150 with 2 gives 140.
  for (const auto& [average, points] : cases) CHECK(GradeAverageToPoints(average, 2) == 2 * points);
}
