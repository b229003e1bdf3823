/*
 * Works out the two report tables from the applications of the admission year: statistics of
 * points per written part, and numbers of applicants on four levels of summing. StoreResults and
 * StoreCounts share one pattern: read the applications, call the step for each, gather in a sorted
 * map, then insert the rows at once through NewRows. An exception on the way therefore comes
 * before anything is written. Storing only adds rows, so Clear has to run first. Gaps that still
 * allow a result go to Remarks, while missing codes needed as keys throw an Error.
 */
#include "programs/applicant/statistics/rectorate_report_rows.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/applicants/exam_terms.h"
#include "domain/codelists/code_list_metadata.h"
#include "programs/applicant/statistics/applications_of_admission.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// Stands in for an empty part name, and StoreResults recognises it again to write a remark. It has
// to stay within the 20 characters that AddResults keeps of a name.
static const QString kUnnamed = "Nevyplněno";

// The kinds are put into the SQL text as they are, so they must be a quoted list written in the
// code. The filter and the order use UFAK, UDRUH, UFST, USTUPR and UOBOR, which both callers name
// among the columns.
static QueryRows ApplicationsOfYear(const QString& columns, const QString& kinds) {
  return Rows("select * from " + ApplicationsOfAdmission(columns, GetFacultyParams().uchSkR) + " where UDRUH in (" +
                  kinds + ") order by UFAK, UDRUH, UFST, USTUPR, UOBOR",
              {}, "Nelze otevřít dotaz na uchazeče");
}

// Rows of one of the tables, stored together.
namespace {
// Values are kept by column, and the n-th values of the columns form the n-th row. Each column
// must therefore be added once for every row.
class NewRows {
 public:
  void Add(const QString& column, const QVariant& value) { values_[column].append(value); }
  void Store(const QString& table, const QString& failure) {
    // Without rows there is no first column to take the row count from, and nothing to insert.
    if (values_.isEmpty()) return;
    // The login is repeated for each row. The count comes from the first column by name, BUDOVA or
    // DRUH in the two tables, which sorts before KDO itself.
    values_["KDO"].fill(CurrentLogin, values_.first().size());
    QVariantMap bound;
    for (const auto& [column, values] : values_.asKeyValueRange()) bound[column] = values;
    DbTransaction together;
    // Columns A and B give "(A, B, KDO) values (:A, :B, :KDO)". Each name is bound to its whole
    // list, so one statement inserts the rows.
    Change("insert into " + table + " (" + bound.keys().join(", ") + ") values (:" + bound.keys().join(", :") + ")",
           bound, failure);
    together.Commit();
  }

 private:
  QMap<QString, QVariantList> values_;
};
}  // namespace

// Deletes just the rows of the current login, and commits after both tables are done.
void RectorateReport::Clear() {
  DbTransaction together;
  for (const auto& [table, failure] : { std::pair("NUCHSTAT", "Nelze smazat staré záznamy pro zprávu"),
                                        std::pair("NUCHPOCT", "Nelze smazat staré záznamy pro počty uchazečů") })
    Change("delete from " + QString(table) + " where KDO = :LOGIN", { { "LOGIN", CurrentLogin } }, failure);
  together.Commit();
}

// The field: faculty, programme or kind, form and field of study. The same remark comes once.
void RectorateReport::Remark(const QStringList& field, const QString& text) {
  // The heading comes with the first remark, so an empty list still means that nothing was found.
  if (Remarks.isEmpty())
    Remarks = { "Fakulta    St.progr. Forma studia   Obor      Text",
                "---------- --------- -------------- --------- ----------" };
  // Remarks on a whole programme have no form of study and pass "-", which is not a code to look
  // up.
  const QString form = field[2] == "-" ? field[2] : GetCodeName("FST", field[2]);
  // The widths 10, 9, 14 and 9 follow the dashes of the heading; change them together.
  const QString line = PadOrCut(GetCodeName("FAK", field[0]), 10) + ' ' + PadOrCut(field[1], 9) + ' ' +
                       PadOrCut(form, 14) + ' ' + PadOrCut(field[3], 9) + ' ' + text;
  // The finished line is compared, after cutting. A field without parameters gives one line,
  // however many applications it has.
  if (remarked_.contains(line)) return;
  remarked_ << line;
  Remarks << line;
}

// ---- points

namespace {

// What the parameters of a field say about its exam. Parts are numbered from 1 in the columns and
// from 0 in this array.
struct ExamOfField {
  struct Part {
    bool Written = false;
    double Most = 0;
    QString Name = {};
  };
  std::array<Part, kExamParts> Parts = {};
};
using Exams = QHash<QStringList, ExamOfField>;  // by faculty, kind, form and field

struct PartType {
  QString Name = {}, Type = {};
};

// Coded parts take name and type from UZKCASTI through UZKCASTn; the others take the name from
// UCHAZKOUS and the type from TYPn. Outside the university parts are coded without asking for the
// switch.
bool PartsAreCoded(const QString& faculty) { return !AtUniversity() || IsFeatureOn(Feature::CodedExamParts, faculty); }

// How the part is called in the faculty of the application.
QString NameOfPart(const QString& faculty, int part, const QStringList& ofField) {
  // Only the setting 2 uses the names given with the field. Otherwise they come from the faculty's
  // parameters or, with a single faculty, from the labels of the applicant window, which must then
  // exist.
  const TParamsF& rules = GetFacultyParams(IsMultiFaculty ? faculty : CurrentFaculty);
  if (rules.uchJakZk != 2) return IsMultiFaculty ? rules.uchNZk[part] : FUchazec->LUZk[part].Text();
  // A part beyond the end of the list gives an empty name, and so does "-"; both end up as
  // kUnnamed.
  const QString name = ofField.value(part - 1);
  return name == "-" ? QString() : name;
}

Exams ReadExams() {
  QHash<QString, PartType> types;
  for (Dataset& part : Rows("select KOD, ZKRATKA, TYP from UZKCASTI"))
    types[part["KOD"].Text()] = { part["ZKRATKA"].Text(), part["TYP"].Text() };
  Exams exams;
  for (Dataset& row : Rows("select * from FDOPARAM order by FID", {}, "Nelze najít záznam v parametrech oborů")) {
    const QString faculty = row["FAKULTA"].Text();
    const QStringList key{ faculty, row["DRUH"].Text(), row["FST"].Text(), row["OBOR"].Text() };
    // Of several records with the same key the one with the lowest FID counts.
    if (exams.contains(key)) continue;
    const bool coded = PartsAreCoded(faculty);
    QStringList names = row["UCHAZKOUS"].Text().split('*');
    ExamOfField& exam = exams[key];
    for (int part = 1; part <= kExamParts; ++part) {
      const auto of = [&](const char* column) -> Field& { return row[QString(column).arg(part)]; };
      // A code not found in UZKCASTI gives an empty type, so the part does not count as written
      // and AddResults skips it.
      const PartType type =
          coded ? types.value(of("UZKCAST%1").Text()) : PartType{ names.value(part - 1), of("TYP%1").Text() };
      // UCHAZKOUS may hold fewer names than there are parts, so the list is lengthened before the
      // short name of the code is put in its place.
      if (coded) names.resize(std::max<qsizetype>(names.size(), part)), names[part - 1] = type.Name;
      exam.Parts[size_t(part - 1)] = { .Written = type.Type == "P",
                                       .Most = of("MAXB%1").AsNumber(),
                                       .Name = NameOfPart(faculty, part, names) };
    }
  }
  return exams;
}

struct Results {  // of one part in one programme
  std::vector<double> Points = {};
  int Admitted = 0;
  double Most = 0;
};
using ResultsByPart = std::map<std::array<QString, 3>, Results>;  // by faculty, programme and name of the part

// Adds one application to the group of each written part it has points for, and once more to the
// group for the total. An admitted applicant counts as admitted in each of these groups.
void AddResults(Dataset& row, const ExamOfField& exam, ResultsByPart& results) {
  const QString faculty = row["UFAK"].Text(), subject = row["UUREZ2"].Text(), chosen = row["UUREZ5"].Text().trimmed();
  // UUREZ5 lists the digits of the chosen parts: "13" lets in parts 1 and 3. An empty list sets no
  // limit.
  const bool choosesParts = SameCode(Settings().ChosenPartsFaculty, faculty) && !chosen.isEmpty();
  const bool choosesSubject = SameCode(Settings().SubjectFromApplicantFaculty, faculty) && !subject.isEmpty();
  const auto add = [&](const QString& name, double points, double most) {
    // Names that agree in their first 20 characters fall into one group.
    Results& part = results[{ faculty, row["USTUPR"].Text(), DefaultIfEmpty(name, kUnnamed).left(20) }];
    // The maximum comes from the first result in the group; later ones do not change it.
    if (part.Points.empty()) part.Most = most;
    part.Points.push_back(std::round(points * 10000) / 10000);
    part.Admitted += row["UPRIJAT"].AsFlag();
  };
  double all = 0, mostOfAll = 0;
  bool any = false;
  for (int number = 1; number <= kExamParts; ++number) {
    const ExamOfField::Part& part = exam.Parts[size_t(number - 1)];
    if (!part.Written) continue;
    // Added before the test for points, so the total is set against all written parts. With parts
    // of 60 and 40 and only 45 points in the first, the total is 45 out of 100.
    mostOfAll += part.Most;
    const Field& points = row["UZK" + QString::number(number)];
    if (points.IsNull() || (choosesParts && !chosen.contains(QString::number(number)))) continue;
    // Tells a total of zero points from no written result at all; the latter adds nothing to the
    // total group.
    any = true;
    all += points.AsNumber();
    // With the applicant's own subject the group is named after it instead of the part. "X" gives
    // an empty name, hence kUnnamed.
    const QString ofApplicant = subject == "X" ? QString() : GetCodeName("UREZ2", subject);
    add(choosesSubject ? ofApplicant : part.Name, points.AsNumber(), part.Most);
  }
  if (any) add("Ze všech pís. částí", all, mostOfAll);
}

}  // namespace

// The points must be sorted and not empty. The place (count + 1) * tenth / 10 counts from 1, and
// its remainder weighs the two neighbours. For 10, 20, 30, 40 the fifth decile has place 2 and
// rest 0.5, which gives 25; the first has place 0 and gives 10, the ninth place 4 and gives 40.
// The two border cases also keep the indexes in range.
std::array<double, 9> Deciles(const std::vector<double>& points) {
  std::array<double, 9> deciles{};
  const size_t count = points.size();
  for (size_t tenth = 1; tenth <= deciles.size(); ++tenth) {
    const size_t place = (count + 1) * tenth / 10;
    const double rest = double((count + 1) * tenth % 10) / 10;
    deciles[tenth - 1] = place == 0       ? points.front()
                         : place >= count ? points.back()
                                          : points[place - 1] * (1 - rest) + points[place] * rest;
  }
  return deciles;
}

void RectorateReport::StoreResults() {
  const Exams exams = ReadExams();
  ResultsByPart results;
  QueryRows applications = ApplicationsOfYear(
      "UFAK, UDRUH, UFST, USTUPR, UOBOR, UUREZ2, UUREZ5, UPRIJAT, UZK1, UZK2, UZK3, UZK4, UZK5, UZK6, UZK7, UZK8",
      "'B', 'M', 'N'");
  for (Dataset& row : applications) {
    step_();
    const auto of = [&](const char* column) { return row[column].Text(); };
    // Without a faculty the whole table is given up, whereas an application without exam
    // parameters is left out with a remark.
    if (of("UFAK").isEmpty()) throw Error("Nevyplněná položka: Fakulta");
    // Must have the order of the key built in ReadExams: faculty, kind, form, field.
    const QStringList field{ of("UFAK"), of("UDRUH"), of("UFST"), of("UOBOR") };
    const auto exam = exams.constFind(field);
    if (exam == exams.constEnd())
      Remark(field, "neexistuje záznam v parametrech oborů");
    else
      AddResults(row, *exam, results);
  }

  NewRows rows;
  // Rows here sum up over terms, so KDY gets 1 January of the admission year as a filler.
  const QDate day(CurrentAdmissionYear.toInt(), 1, 1);
  const auto rounded = [](double value) { return std::round(value * 10000) / 10000; };
  for (auto& [key, part] : results) {
    const auto& [faculty, programme, name] = key;
    if (programme.isEmpty()) throw Error("Nevyplněná položka: Studijní program (" + GetCodeName("FAK", faculty) + ")");
    if (name == kUnnamed) Remark({ faculty, programme, "-", "---" }, "nevyplněný název zkoušky");
    if (part.Most == 0) Remark({ faculty, programme, "-", "---" }, "nevyplněný maximální zisk");
    // Needed by Deciles, and by MINBODY and MAXBODY, which take the first and the last of the
    // points.
    std::sort(part.Points.begin(), part.Points.end());
    // At least 1, since a group arises only when a result is added. As a double it also keeps the
    // divisions below from cutting off decimals.
    const double count = double(part.Points.size());
    double sum = 0, squares = 0;
    for (const double points : part.Points) {
      sum += points;
      squares += points * points;
    }
    const double average = sum / count;
    // The deviation is the root of the mean square less the squared average: 10 and 20 give 250 -
    // 225 = 25, so 5. With equal points rounding can bring the difference just below zero, hence
    // the abs. A maximum of zero is stored as 99999.
    const std::pair<const char*, QVariant> values[] = {
      { "FAK", faculty },
      { "PISEMKA", name },
      { "MAXZISK", part.Most == 0 ? 99999 : part.Most },
      { "KDY", day },
      { "BUDOVA", "." },
      { "MISTNOST", "." },
      { "STUPR", programme },
      { "OBOR", "---" },
      { "FST", "-" },
      { "PRUMER", rounded(average) },
      { "ODCHYLKA", rounded(std::sqrt(std::abs(squares / count - average * average))) },
      { "USPESNOST", rounded(100 * part.Admitted / count) },
      { "PSALO", int(part.Points.size()) },
      { "MINBODY", part.Points.front() },
      { "MAXBODY", part.Points.back() },
    };
    for (const auto& [column, value] : values) rows.Add(column, value);
    const std::array<double, 9> deciles = Deciles(part.Points);
    for (size_t tenth = 0; tenth < deciles.size(); ++tenth)
      rows.Add("DECI" + QString::number(tenth + 1), rounded(deciles[tenth]));
  }
  rows.Store("NUCHSTAT", "Nelze přidat záznam do tabulky pro tisk zprávy");
}

// ---- numbers of applicants

namespace {

// The order is shared with kColumns, and kCounters gives the size of both arrays. Add a new
// counter before it, and its column at the same place.
enum Counter {
  kApplied,
  kWomen,
  kForeigners,
  kExamined,
  kAdmitted,
  kWithoutExam,
  kAdmittedWomen,
  kAdmittedForeigners,
  kAtOnce,  // not only after an appeal
  kFulfilled,
  kNotFulfilled,
  kCounters
};
const char* const kColumns[kCounters] = { "PRIHLCELK", "PRIHLZENY", "PRIHLCIZI", "KONAL",  "PRIJCELK", "PRIJBPZ",
                                          "PRIJZENY",  "PRIJCIZI",  "PRIJHNED",  "SPLNIL", "NESPLNIL" };

// The numbers in Of count applications, the sets count people. Someone with two applications adds
// 2 to kApplied but one entry to Persons.
struct Counts {
  std::array<std::array<int, kCounters>, 2> Of = {};  // full-time and distance study
  QSet<QString> Persons = {}, AdmittedPersons = {};
};
// By faculty, kind, programme and field. Codes of Z stand for all, and follow the others.
using CountsByField = std::map<std::array<QString, 4>, Counts>;

// Returns the counters that one application raises by one. It does not depend on the level, so
// StoreCounts asks once and uses the list four times.
std::vector<Counter> CountersOf(Dataset& row) {
  // Results from either list do not count as examined; those of the first make an admitted
  // applicant one without an exam.
  static const QStringList noExam{ "40", "50", "71", "79", "89" }, absent{ "90", "91" };
  const QString result = row["UVPR"].Text();
  const bool woman = row["UPOHL"].Text() == "2", foreigner = row["UOBC"].Text() != "203";
  std::vector<Counter> counters{ kApplied };
  const auto count = [&](Counter counter, bool counts) {
    if (counts) counters.push_back(counter);
  };
  count(kWomen, woman);
  count(kForeigners, foreigner);
  count(kExamined, !noExam.contains(result) && !absent.contains(result));
  if (row["UPRIJAT"].AsFlag()) {
    // An admitted applicant has fulfilled the conditions whatever the result code says, and
    // returns before the codes are sorted below.
    counters.insert(counters.end(), { kAdmitted, kFulfilled });
    count(kWithoutExam, noExam.contains(result));
    count(kAdmittedWomen, woman);
    count(kAdmittedForeigners, foreigner);
    count(kAtOnce, row["UVPRPREZKUM"].Text() != "R");
    return counters;
  }
  // The codes are compared as text. Passing without being admitted counts as fulfilled elsewhere,
  // but as not fulfilled at the university.
  const bool passed = IsOneOf(result, "3") && result <= "32", failed = result == "20" || result == "21";
  count(kFulfilled, passed && !AtUniversity());
  count(kNotFulfilled, failed || (passed && AtUniversity()));
  return counters;
}

// Stops the table at the first application that lacks a part of its key, as it could not be placed
// on the levels. The message names the faculty, so that the user can find the gap.
void RequireCodes(Dataset& row) {
  const QString faculty = row["UFAK"].Text(), of = " (" + GetCodeName("FAK", faculty) + ")";
  if (faculty.isEmpty()) throw Error("Nevyplněná položka: Fakulta");
  if (row["UDRUH"].IsNull()) throw Error("Nevyplněná položka: Druh studia" + of);
  if (row["UOBOR"].IsNull()) throw Error("Nevyplněná položka: Obor studia" + of);
  if (row["USTUPR"].IsNull()) throw Error("Nevyplněná položka: Studijní program" + of);
}

}  // namespace

void RectorateReport::StoreCounts() {
  CountsByField all;
  // CLOVEK identifies the person across applications: URODC or, where that is null, UOIDENT behind
  // a "#", which marks it as the other kind of number.
  QueryRows applications = ApplicationsOfYear(
      "UFAK, UDRUH, UFST, USTUPR, UOBOR, UPOHL, UOBC, UVPR, UPRIJAT, UVPRPREZKUM,"
      " nvl(URODC, '#' || UOIDENT) CLOVEK",
      "'B', 'M', 'N', 'D'");
  for (Dataset& row : applications) {
    step_();
    RequireCodes(row);
    const QString faculty = row["UFAK"].Text(), kind = row["UDRUH"].Text(), programme = row["USTUPR"].Text(),
                  every = "ZZZZZ", person = row["CLOVEK"].Text();
    const std::vector<Counter> counters = CountersOf(row);
    // Gives the index into Of: 1 for forms of study starting with E, otherwise 0.
    const size_t distance = row["UFST"].Text().startsWith('E');
    // Each application counts on four levels: its field, its programme, its kind and its faculty.
    // The upper ones cannot be summed from the lower, because a person with two fields must count
    // once in the programme.
    for (const std::array<QString, 4>& level :
         std::initializer_list<std::array<QString, 4>>{ { faculty, kind, programme, row["UOBOR"].Text() },
                                                        { faculty, kind, programme, every },
                                                        { faculty, kind, every, every },
                                                        { faculty, "ZZ", every, every } }) {
      Counts& counts = all[level];
      for (const Counter counter : counters) ++counts.Of[distance][counter];
      counts.Persons << person;
      if (row["UPRIJAT"].AsFlag()) counts.AdmittedPersons << person;
    }
  }

  NewRows rows;
  for (const auto& [level, counts] : all) {
    // The names follow the order of the codes in the level.
    const char* const keys[] = { "FAK", "DRUH", "STUPR", "OBOR" };
    for (size_t key = 0; key < level.size(); ++key) rows.Add(keys[key], level[key]);
    for (size_t counter = 0; counter < kCounters; ++counter) {
      // The suffix gives the form of study: PRIHLCELK becomes PRIHLCELKD for full-time and
      // PRIHLCELKE for distance study.
      rows.Add(kColumns[counter] + QString('D'), counts.Of[0][counter]);
      rows.Add(kColumns[counter] + QString('E'), counts.Of[1][counter]);
    }
    // Here the last letter does not mean the form of study: PRIHLLIDID takes all persons who
    // applied, PRIHLLIDIE those admitted.
    rows.Add("PRIHLLIDID", int(counts.Persons.size()));
    rows.Add("PRIHLLIDIE", int(counts.AdmittedPersons.size()));
  }
  rows.Store("NUCHPOCT", "Nelze přidat záznam do tabulky pro tisk počtů uchazečů");
}
