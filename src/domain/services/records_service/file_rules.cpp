// Which studies and applications keep a file in the records service. Declared in document_registration.h.
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/services/records_service/document_registration.h"
#include "domain/services/records_service/service_gate.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

namespace {

constexpr int kNoFile = 0, kKeepsFile = 1, kEnded = 2;
// The last start years that are too old for a file: a study of 2018 gets none by its year and one
// of 2019 does, while for courses with a file the limit lies one year earlier.
constexpr int kLastYearWithout = 2018, kLastYearWithoutForCourses = 2017;
constexpr int kShortestCourse = 50;  // hours

struct StudyFacts {
  QString State = {};
  bool Counted = false;  // short courses are not
  bool SelfPayerWithoutFile = false;
};

// A course may run in several years under one code: that of the study counts first.
StudyFacts ReadStudy(const QString& ident, bool course) {
  // Only the first row is read, so the order decides: a course of the study's own faculty comes
  // first, then one of the study's year, then the latest year.
  QueryRows study = Rows(R"(
    select s.SSTAV, s.SDRUH, s.SSPIS, s.SFINANCE, s.SFAK, c.DELKACIS
      from STUDIUM s
      left join CZV c on c.KOD = s.SCZV
     where s.SIDENT = :ID
     order by decode(c.FAKULTA, s.SFAK, 0, 1), decode(c.SKR, s.SROKP, 0, 1), c.SKR desc)",
                         { { "ID", ident } });
  const QString kind = study["SDRUH"].Text();
  const bool longCourse = kind == "I" || (kind == "P" && study["DELKACIS"].AsNumber() >= kShortestCourse);
  // The empty state also marks a course as not counted, so a long course without a state in its
  // row is treated like a short one.
  const QString state = !course || longCourse ? study["SSTAV"].Text().toUpper() : QString();
  return { .State = state,
           .Counted = !course || !state.isEmpty(),
           .SelfPayerWithoutFile = study["SSPIS"].IsNull() && study["SFINANCE"].Text() == "11" &&
                                   !Settings().SelfPayerSpisFaculties.Contains(study["SFAK"].Text()) };
}

// Each faculty says from which length on its courses of type C keep a file; 0 is never and 1 always.
bool CourseKeepsFile(const QString& faculty, const QString& ident) {
  const int least = Value("select SPIS_DS_MICROC from UCHADUPLICITY where FAKULTA = :FACULTY and DRUH = 'C'",
                          { { "FACULTY", faculty } })
                        .toInt();
  // 0 and 1 are switches, not hours, and a faculty without a row reads as 0. From 2 on the number
  // is a length: with 20, a course of 20 hours keeps a file and one of 19 does not.
  if (least == 0 || least == 1) return least == 1;
  const bool ofStudy = WorksOnStudies();
  // The same query serves both tables: %1 is the table, %2 the letter its columns begin with and
  // %3 its year column.
  const QString sql = QString(R"(
    select c.DELKACIS
      from %1 r
      join CZV c on c.KOD = r.%2CZV
     where r.%2IDENT = :ID and r.%2DRUH = 'C'
     order by decode(c.FAKULTA, r.%2FAK, 0, 1), decode(c.SKR, r.%3, 0, 1), c.SKR desc)")
                          .arg(ofStudy ? "STUDIUM" : "PRIHLASKA", ofStudy ? "S" : "U", ofStudy ? "SROKP" : "USKR");
  const double length = Value(sql, { { "ID", ident } }).toDouble();
  return length != 0 && length >= least;
}

}  // namespace

bool HasRectorateReference(const QString& ident) {
  // The agenda letter becomes part of a column name below, so anything but S and U must stop here,
  // as must an identifier that is not a number.
  if (ident.toInt() == 0 || !IsOneOf(AgendaLetter(), "SU")) return false;
  // The % signs of the pattern survive arg() because no digit follows them.
  return !Value(QString("select 1 from DORUCOVANI where %1IDENT = :ID and CJ like 'VQ%/%/%' and KDY > :SINCE")
                    .arg(AgendaLetter()),
                { { "ID", ident }, { "SINCE", QDate(kLastYearWithout, 1, 1) } })
              .isNull();
}

int IsSpisRequired(const FileQuestion& question, int* fromYear) {
  const QString& ident = question.Ident;
  const QString type = question.StudyType.toUpper();
  const bool student = WorksOnStudies();
  const bool applicant = WorksOnApplications();
  // Appeals come from all faculties, and each decides about its own records.
  const QString faculty = RunningProgram == 'O' && !ident.isEmpty() ? FacultyOfRecord(ident) : CurrentFaculty;
  const bool course = IsOneOf(type, student ? "89IOPU" : "89OPU");
  const bool courseWithFile = course && GetFacultyParams(faculty).pmSpisCZV;
  const bool typeKeepsFile = IsOneOf(type, "BCDMNR") || courseWithFile;
  const bool rectorate = HasRectorateReference(ident);

  // The early returns below leave the start year in place; once the general rule is reached, the
  // last year without a file replaces it.
  if (fromYear) *fromYear = question.StartYear;
  StudyFacts study;
  if (student && !ident.isEmpty()) {
    // A listed study keeps its file before anything else is asked, even if its student is a
    // self-payer or it has ended.
    if (Settings().AlwaysSpisStudyIdents.Contains(ident)) return kKeepsFile;
    study = ReadStudy(ident, course);
    if (study.Counted && study.SelfPayerWithoutFile) return kNoFile;
    // This comes before the checks of year and state, so an ended study from 2010 also answers
    // kEnded. With a rectorate reference it goes on to the general rule instead.
    if (IsOneOf(study.State, "AZ") && !rectorate && typeKeepsFile) return kEnded;
  }
  const bool counted = applicant || study.Counted;
  const int lastYearWithout = courseWithFile && counted ? kLastYearWithoutForCourses : kLastYearWithout;
  if (fromYear) *fromYear = lastYearWithout;

  // For type C that gets this far the hours alone decide; the start year and CheckState play no
  // part.
  if (IsOneOf(type, "C")) return CourseKeepsFile(faculty, ident) ? kKeepsFile : kNoFile;
  if (!counted || !question.CheckState || !(typeKeepsFile || rectorate)) return kNoFile;
  // With the limit 2018, a start in 2018 is too old and one in 2019 is not. Test databases,
  // restricted mode and a rectorate reference lift the limit, and so does state P or U in the next
  // line.
  const bool tooOld = question.StartYear <= lastYearWithout && !IsRestrictedMode && !IsTestDbHost && !rectorate;
  return !tooOld || IsOneOf(study.State, "PU") ? kKeepsFile : kNoFile;
}
