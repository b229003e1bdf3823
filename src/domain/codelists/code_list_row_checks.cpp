/*
 * Tests one row of a code table before it is saved, and a new code by itself, and gives back the
 * first fault found instead of a list. Missing columns and badly composed codes are settled by
 * small rules for single tables. A field of study goes through a chain: its codes must agree in
 * age, then the language must exist, and last the codes of new accreditations are looked up in
 * AKRFDOPARAM. Nothing here changes the row.
 */
#include "domain/codelists/code_list_row_checks.h"

#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "domain/codelists/code_list_metadata.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

static bool IsEmpty(Dataset& row, const char* column) { return row[column].Text().trimmed().isEmpty(); }

std::optional<RowFault> FindMissingColumn(const QString& table, Dataset& row) {
  // Either of the two columns is enough, and neither is asked for unless the faculty in the row
  // itself has pmStipPovDisp on.
  if (table == "TSTIP" && GetFacultyParams(row["FAKULTA"].Text()).pmStipPovDisp && IsEmpty(row, "DISPONENT") &&
      IsEmpty(row, "FISKJ_FILTR")) {
    return RowFault{ "Vyplňte buď položku DISPONENT nebo FISKJ_FILTR", "DISPONENT" };
  }
  static const QHash<QString, std::vector<const char*>> required = { { "ZAHRSKOLA", { "STAT", "MESTO" } },
                                                                     { "CZV", { "SKR" } } };
  // A table that is not listed gives an empty vector, so the loop does not run and the row passes.
  for (const char* column : required.value(table)) {
    if (IsEmpty(row, column)) return RowFault{ QString("Vyplňte položku ") + column, column };
  }
  return {};
}

// ---- fields of study

bool IsNewAccreditationCombination(const QString& stupr, const QString& nobor1, const QString& nobor2) {
  return stupr.size() > 5 && nobor1.size() > 9 && (nobor2.isEmpty() || nobor2.size() > 9);
}

static std::optional<RowFault> FindAccreditationFault(Dataset& row, const FieldOfStudyRules& rules) {
  const bool ofFaculty = WorksForOneFaculty();
  const auto value = [&](const char* column) { return row[column].Text().trimmed(); };
  Query matching;
  // Oracle holds an empty OBOR2 as null, which equals nothing, so both sides put '*' in its place.
  // The first character of the accredited STUPR is left out: "B0613" there matches "0613" in the
  // row.
  matching.SetSql(QString(
                      R"(
            select count(*) POCET
              from AKRFDOPARAM
             where OBOR1 = :FIELD1 and nvl(OBOR2, '*') = :FIELD2 and substr(STUPR, 2) = :PROGRAMME
               and JAZYK = :LANGUAGE)") +
                  (ofFaculty ? " and KOD_FAK = :FACULTY" : ""));
  matching.Params["FIELD1"].Value = value("NOBOR1");
  matching.Params["FIELD2"].Value = value("NOBOR2").isEmpty() ? "*" : value("NOBOR2");
  matching.Params["PROGRAMME"].Value = value("STUPR");
  matching.Params["LANGUAGE"].Value = value("JAZYK");
  if (ofFaculty) matching.Params["FACULTY"].Value = rules.Faculty;
  // A query that fails counts as a fault too, so a row that could not be checked is not saved.
  if (!ExecQuery(matching, { .Caption = "Nepodařila se kontrola v akreditacích" })) return RowFault{ "", "STUPR" };
  if (matching["POCET"].AsInt() > 0) return {};
  return RowFault{ "Zadaná kombinace STUPR, NOBOR1, NOBOR2, JAZYK neodpovídá žádné akreditaci" +
                       (ofFaculty ? " pro fakultu " + GetCodeName("FAK", rules.Faculty) : QString()),
                   "STUPR" };
}

std::optional<RowFault> FindFieldOfStudyFault(Dataset& row, const FieldOfStudyRules& rules) {
  struct Part {
    const char* Column;
    int NewLength;  // shorter codes are of old accreditations
    QString Code = {};
    // An empty code comes out as old, which is why the pairs below skip empty codes before they
    // compare.
    bool Old() const { return Code.size() < NewLength; }
  };
  Part parts[] = { { "STUPR", 5 }, { "NOBOR1", 9 }, { "NOBOR2", 9 } };
  for (Part& part : parts) part.Code = row[part.Column].Text().trimmed();
  // With a STUPR of 11 characters and a NOBOR1 of 8 the first is new and the second old, so the
  // row is refused.
  for (const auto& [one, other] : { std::pair(0, 1), std::pair(0, 2), std::pair(1, 2) }) {
    const Part &first = parts[one], &second = parts[other];
    if (first.Code.isEmpty() || second.Code.isEmpty() || first.Old() == second.Old()) continue;
    return RowFault{ QString("Oba kódy %1 a %2 musí být jen %3 akreditací")
                         .arg(first.Column, second.Column, rules.NewAccreditation ? "z nových" : "ze starých"),
                     "STUPR" };
  }
  // One new code makes the whole row new. STUPR and NOBOR1 must then both be filled, while NOBOR2
  // may stay empty.
  const bool isNew = std::any_of(std::begin(parts), std::end(parts), [](const Part& part) { return !part.Old(); });
  for (const char* column : { "STUPR", "NOBOR1" }) {
    if (isNew && IsEmpty(row, column)) return RowFault{ QString("Vyplňte položku ") + column, column };
  }
  if (!IsEmpty(row, "STUPR") || !IsEmpty(row, "NOBOR1")) {
    if (IsEmpty(row, "JAZYK")) return RowFault{ "Vyplňte položku JAZYK", "JAZYK" };
    if (!CodeExists({ .Table = "JAZYK", .Code = row["JAZYK"].Text().trimmed(), .ReportErrors = true }))
      return RowFault{ "Špatně vyplněná číselníková položka JAZYK", "JAZYK" };
  }
  return isNew ? FindAccreditationFault(row, rules) : std::nullopt;
}

// ---- codes

bool IsFixedFeeType(const QString& code) { return IsOneOf(code, "SUW"); }

static bool IsHalfField(const QString& code) {
  // An empty NEPLATNOST counts as 'N', so the row is passed over only when it is marked 'T' or
  // 't'.
  return CodeExists({ .Table = "KATEDRA",
                      .Code = code,
                      .Condition = "nvl(upper(NEPLATNOST), 'N') <> 'T'",
                      .Required = true,
                      .ReportErrors = true });
}

QString FindNewCodeFault(const CodeOfTable& code) {
  if (code.Table == "POTYPX") {
    if (IsFixedFeeType(code.Code)) return "Ručně není možné zadávat kódy začínající písmenem S, W a U.";
    if (!code.Code.startsWith('X'))
      return "Kód z číselníku \"Typy poplatků\", musí začínat písmenem S (poplatky za studium), U (uchazečské poplatky), X (ostatní poplatky) nebo W";
  }
  if (code.Table == "OBOR" && SameCode(Settings().OrgFac07, code.Faculty)) {
    // The first six characters are one half and the rest the other, both without padding: "AB
    // CD" gives "AB" and "CD". A code of six characters or fewer is a single half.
    constexpr int half = 6;
    const QString first = code.Code.left(half).trimmed(), second = code.Code.mid(half).trimmed();
    const bool two = code.Code.size() > half;
    if (!IsHalfField(first))
      return (two ? "První část kódu oboru \"" : "Zadaný kód oboru \"") + first + "\" není v číselníku Půlobor.";
    if (two && !IsHalfField(second)) return "Druhá část kódu oboru \"" + second + "\" není v číselníku Půlobor.";
  }
  return {};
}
