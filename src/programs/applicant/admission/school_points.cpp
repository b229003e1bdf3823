/*
 * Fills those of the columns UZK1 to UZK8 that are computed from other data of an application, and
 * tells which parts they are and where their values come from. FillDerivedPoints lets
 * FillSchoolPoints set UZK8 by the way configured for the faculty, then sets UZK7, and copies the
 * parts of PartsFromTests last, so a part 8 listed there replaces the school result. DerivedParts
 * repeats the conditions of the filling without writing, so the two have to change together.
 */
#include "programs/applicant/admission/school_points.h"

#include "common/sql/statements.h"
#include "domain/rules/admission_parameters.h"
#include "platform/one_of.h"
#include "shell/organisation_settings.h"

// Points fall as the average rises: 100 gives 100 points, 199 gives 41, 200 gives 40 and 249 gives
// 1. An average outside 100 to 249 gives 0.
int GradeAverageToPoints(int average, int coefficient) {
  const int c = average % 10, d = average / 10;
  int points = 0;
  // The bracket spreads the 6 points lost per ten over the last digit. For 157, d is 15 and c is
  // 7: 160 - 90 - (3 + 1 + 0) = 66.
  if (average >= 100 && average <= 199) points = 160 - 6 * d - (3 * (c / 5) + c % 5 / 2 + c % 5 % 2);
  if (average >= 200 && average <= 249) points = 200 - 8 * d - (c - c / 8 - std::min(1, c / 3));
  int result = 0;
  if (__builtin_mul_overflow(points, coefficient, &result)) throw Error("Koeficient maturity je příliš velký.");
  return result;
}

// Of the values from `lowest` up; halves go to the even number.
static QVariant RoundedAverage(QList<double> values, double lowest, int factor) {
  // Values under the limit leave the divisor as well as the sum, so a missing grade does not
  // improve the average. With nothing left the result is null, not 0.
  values.removeIf([lowest](double value) { return value < lowest; });
  if (values.isEmpty()) return {};
  // The factor is applied before rounding: grades 1, 2, 2 with factor 100 give 166.67, hence 167.
  return std::nearbyint(std::accumulate(values.begin(), values.end(), 0.0) * factor / double(values.size()));
}

static QVariant AverageOfYears(Dataset& application) {
  QList<double> averages;
  for (int year = 1; year <= 5; ++year) averages << application["UPRS" + QString::number(year)].AsNumber();
  return RoundedAverage(averages, 100, 1);
}

static QVariant PointsBelowWorstAverage(Dataset& application) {
  const auto below = [&](const char* column, int worst) {
    const double average = application[column].AsNumber();
    // A grade average of 150 against a worst of 400 gives 250 points; one outside the range gives
    // null.
    return average >= 100 && average <= worst ? QVariant(worst - average) : QVariant();
  };
  if (application["UDRUH"].Text() != "B") return below("UBODY1", 400);
  const QString category =
      Value("select OOREZ1 from OSOBA where OIDENT = :ID", { { "ID", application["UOIDENT"].Value() } }).toString();
  return category.isEmpty() || IsOneOf(category, "NWX") ? QVariant() : below("UPRS6", 500);
}

static QVariant AverageOfProfileGrades(Dataset& application) {
  // The number of grade columns read per subject. All grades go into one list, so a subject with
  // more grades filled in weighs more.
  const int perSubject = AtInstallation(Settings().FourGradeInstallation) ? 4 : 5;
  QList<double> grades;
  for (Dataset& subject : Rows("select * from NUCHA_ZNAMKY where ZNIDENT = :ID and ZNPROFIL = 'T'",
                               { { "ID", application["UIDENT"].Value() } })) {
    for (int k = 1; k <= perSubject; ++k) grades << subject["ZNZNAMKA" + QString::number(k)].AsNumber();
  }
  // The smallest positive double as the limit drops zeros and keeps any real grade.
  return RoundedAverage(grades, std::numeric_limits<double>::min(), 100);
}

static double PointsOfChosenSubject(Dataset& application) {
  const QString chosen = application["UREZTXT1"].Text().toUpper();
  double sum = 0;
  for (int part = 1; part <= 7; ++part) {
    // With no subject chosen, all counted parts are added up. The chosen text is upper-cased but
    // the codes are not, so a code matches only if stored in capitals.
    if (AdmissionParams.Counted[part] && (chosen.isEmpty() || AdmissionParams.Codes[part] == chosen))
      sum += application["UZK" + QString::number(part)].AsNumber();
  }
  return sum;
}

static void FillSchoolPoints(Dataset& application, const QString& faculty) {
  const OrganisationSettings& settings = Settings();
  Field& points = application["UZK8"];
  // A way other than 1 to 4 leaves UZK8 as it is, whereas ways 1 and 2 write null when there is
  // nothing to compute.
  const int way = GetFacultyParams(faculty).uchZk8, coefficient = AdmissionParams.KfMaturita;
  if (way == 1) {
    points.Set(AtInstallation(settings.InstallationD) ? PointsBelowWorstAverage(application)
                                                      : AverageOfYears(application));
  } else if (way == 2) {
    const bool computed = coefficient > 0 && !AtInstallation(settings.InstallationD);
    points.Set(computed ? QVariant(GradeAverageToPoints(application["UPRS6"].AsInt(), coefficient)) : QVariant());
  } else if (way == 3 && application.State() != DatasetState::Insert) {  // the grades come after the row
    points.Set(AverageOfProfileGrades(application));
  } else if (way == 4 && SameCode(settings.ChosenSubjectFaculty, faculty)) {
    points.Set(PointsOfChosenSubject(application));
  }
}

// At the faculty with written tests: the parts that take their points from other columns.
static std::vector<std::pair<int, const char*>> PartsFromTests(Dataset& application) {
  const QString kind = application["UDRUH"].Text(), field = application["UOBOR"].Text();
  if (!SameCode(Settings().FacultyCodeE, application["UFAK"].Text()) || (kind != "B" && kind != "M")) return {};
  // For these fields the sources UREZC2 to UREZC4 move one part up, to 3, 4 and 5, and part 2
  // stays out of the list.
  const bool medicine = field.startsWith("AVSEOB") || field.startsWith("AZUBNI");
  std::vector<std::pair<int, const char*>> parts{ { 1, "UREZC1" } };
  if (application["UFST"].Text() != "E") {
    parts.insert(parts.end(), { { medicine ? 3 : 2, "UREZC2" },
                                { medicine ? 4 : 3, "UREZC3" },
                                medicine ? std::pair{ 5, "UREZC4" } : std::pair{ 8, "UBODY2" } });
  }
  if (kind == "M" && !medicine) parts.push_back({ 4, "UREZC4" });
  return parts;
}

QString SourceOfPoints(Dataset& application, const QString& column) {
  for (const auto& [part, source] : PartsFromTests(application))
    if (column == "UZK" + QString::number(part)) return source;
  return column;
}

static bool HasPracticeYears(const QString& faculty) { return SameCode(Settings().PracticeYearsFaculty, faculty); }

void FillDerivedPoints(Dataset& application) {
  const QString faculty = application["UFAK"].Text();
  FillSchoolPoints(application, faculty);
  if (HasPracticeYears(faculty)) {
    const bool counts = !application["UPRAXE"].IsNull() && application["UFST"].Text() == "E";
    // Years are capped at 30, so 45 gives 30. When they do not count, null clears an earlier
    // value.
    application["UZK7"].Set(counts ? QVariant(std::min(application["UPRAXE"].Text().toInt(), 30)) : QVariant());
  }
  for (const auto& [part, source] : PartsFromTests(application))
    application["UZK" + QString::number(part)].Set(application[source].Value());
}

QList<int> DerivedParts(Dataset& application) {
  const QString faculty = application["UFAK"].Text();
  const int school = GetFacultyParams(faculty).uchZk8;
  QList<int> parts;
  if ((school >= 1 && school <= 3) || (school == 4 && SameCode(Settings().ChosenSubjectFaculty, faculty))) parts << 8;
  if (HasPracticeYears(faculty)) parts << 7;
  for (const auto& [part, source] : PartsFromTests(application)) parts << part;
  return parts;
}
