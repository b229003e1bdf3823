/*
 * Builds titles, descriptions and reference numbers from the data of a person or from a row.
 * Several branches depend on which own service the current faculty has, which is found by
 * comparing its code with the settings. Title and description of a person come from one routine
 * and differ in the length allowed. References are composed from a number, looked up as a study,
 * read from what is stored, or cut out of an identifier.
 */
#include "domain/services/faculty_records/titles_and_references.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/rules/state_register_codes.h"
#include "domain/services/records_service/registration_numbers.h"
#include "domain/services/records_service/service_gate.h"
#include "shell/organisation_settings.h"

static constexpr int kLongestTitle = 100, kLongestDescription = 255;

bool AtFirstOwnService() { return SameCode(Settings().FacultyCodeP, CurrentFaculty); }
bool AtSecondOwnService() { return SameCode(Settings().FacultyCodeG, CurrentFaculty); }

// The name gives way at its end when the whole is too long.
static QString Around(const QString& head, const QString& name, const QString& tail, qsizetype longest) {
  // With 100 allowed, a head of 5 and a tail of 40 leave 55 characters for the name. The lower
  // bound of 0 matters because left() with a negative length returns the whole text. Head and tail
  // are not cut, so together they can still exceed the limit.
  return head + name.left(std::max<qsizetype>(0, longest - head.size() - tail.size())) + tail;
}

static QString FormatSpisText(const IfisPerson& person, int version, qsizetype longest) {
  if (version < 0 || version > 2) return {};
  const QString year = DefaultIfEmpty(person.AdmissionYear, person.Year);
  if (AtSecondOwnService()) {
    const QString tail =
        '_' + person.PersonNumber + '_' + person.StudyType + '_' + person.Field + (year.isEmpty() ? "" : '_' + year);
    // Here the version does not change the order of the names. Blanks become underscores one for
    // one, so the length stays as Around made it.
    return Around({}, person.Surname + '_' + person.FirstName, tail, longest).replace(' ', '_');
  }
  const QString name = version == 2 ? person.FirstName + ' ' + person.Surname : person.Surname + ' ' + person.FirstName;
  return Around(year + ' ', name, ' ' + person.StudyType + ' ' + person.Field + ' ' + person.Cj + '/' + person.Program,
                longest);
}

QString GetSpisNazev(const IfisPerson& person, int version) { return FormatSpisText(person, version, kLongestTitle); }

QString GetSpisPopis(const IfisPerson& person, int version) {
  return FormatSpisText(person, version, std::numeric_limits<int>::max());
}

static QString FirstFacultyReference(const IfisPerson& person) {
  const QString prefix = IsOneOf(person.StudyType, "IOPU") ? "VQPRF-6500-" : "VQPRF-6400-";
  const QString ending = '/' + person.Program.toUpper();
  if (person.Cj.contains('/')) return prefix + person.Cj.trimmed() + ' ' + ending;  // stored files have this blank
  bool isNumber = false;
  // The first two characters are skipped and leading zeros vanish: "AB00123" with the year "2024"
  // and the programme "s" gives "123/24/S" behind the prefix. When the rest is not a number, -1 is
  // written.
  const int number = person.Cj.mid(2).toInt(&isNumber);
  return prefix + QString::number(isNumber ? number : -1) + '/' + person.Year.mid(2, 2) + ending;
}

static QString StudyOf(const IfisPerson& person) {
  if (!person.Study.isEmpty()) return person.Study;
  QString sql = "select min(SIDENT) from STUDIUM where SFAK = :FACULTY and SROKP = :YEAR and SDRUH = :KIND";
  QVariantMap values{ { "FACULTY", CurrentFaculty }, { "YEAR", person.Year }, { "KIND", person.StudyType } };
  for (const auto& [column, value] :
       { std::pair<QString, QString>{ "SOBOR", person.Field }, { "SOIDENT", person.Person } }) {
    // An empty value leaves its condition out, which widens the search; of several studies the
    // lowest SIDENT is taken.
    if (value.isEmpty()) continue;
    sql += " and " + column + " = :" + column;
    values[column] = value;
  }
  return Value(sql, values).toString();
}

QString Spisova_Znacka(const IfisPerson& person, QString* errorReport) {
  if (IsSpslActiveApplicant()) return {};
  if (AtFirstOwnService()) return FirstFacultyReference(person);
  if (!AtSecondOwnService()) return {};
  if (person.Program == "U") return "UIDENT_" + person.WebId;
  if (const QString study = StudyOf(person); !study.isEmpty()) return "SIDENT_" + study;
  const QString missing = "Nebyl nalezen příslušný záznam v tabulce STUDIUM";
  if (!errorReport) throw Error(missing + ", akce bude přerušena.");
  *errorReport = missing;
  return {};
}

QString VratPopis(const QString& what, const QString& cj, Dataset& row) {
  const QString letter = AgendaLetter();
  const auto of = [&](const char* column) { return row[letter + column].Text(); };
  QString field = of("OBOR");
  QString fieldName;
  if (of("DRUH") == "D") {  // doctoral studies go by their programme
    field = DeriveSimsCodes(of("FID"), of("SKR").toInt(), { .ShowErrors = false }).Programme;
    fieldName = field.isEmpty() ? "???" : GetCodeName("STUPR", field);
  } else {
    fieldName = GetCodeName("OBOR", field);
  }
  if (what == "D") {
    return ("el. prihlaska c." + of("IDENT") + ": " + of("DRUH") + ' ' + of("SKR") + ' ' + fieldName + " (" + field +
            ')')
        .left(kLongestDescription);
  }
  // The name is shortened to fit here, while the text for "D" above is cut at its end.
  return Around(of("SKR") + ' ', of("PRIJMENI") + ' ' + of("JMENO"),
                ' ' + of("DRUH") + ' ' + field + ' ' + (cj.isEmpty() ? cj : cj + '/') + letter, kLongestDescription);
}

QString CJ_FispoDat(const FispodatRow& made) {
  const QString stored = ReadFispodatCj(made.Year, made.Application, made.Source).Cj;
  if (!stored.isEmpty()) return stored;
  if (!SaveFispodatCjPid(made)) throw Error("Číslo jednací " + made.Cj + " se nepodařilo uložit.");
  return made.Cj;
}

// Positions count from 0, and both ways take seven characters of a long enough identifier: from
// "ABCDEFGHIJKLMN" the second own service gets "CD" and "IJKLM", any other faculty "FGHIJKL".
QString ReferenceOfPid(const QString& pid) {
  return AtSecondOwnService() ? pid.mid(2, 2) + pid.mid(8, 5) : pid.mid(5, 7);
}
