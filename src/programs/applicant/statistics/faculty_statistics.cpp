/*
 * Counts and lists how the applicants of the current faculty combine its fields of study.
 * ApplicationsOfFaculty loads the applications once for each statistic, sorted by name, and the
 * grouping is then done in memory by the person's key. Every statistic first gives the table its
 * columns, after which it appends rows, with sums at the end of the counts and at the top of the
 * lists. A list that finds nobody leaves the table with columns but no rows, which the caller can
 * test.
 */
#include "programs/applicant/statistics/faculty_statistics.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/rules/admission_result_codes.h"
#include "programs/applicant/statistics/applications_of_admission.h"
#include "shell/faculty_parameters.h"
#include "shell/session_state.h"

std::vector<OpenField> FieldsForStatistics() {
  std::vector<OpenField> fields;
  // Codes beginning with A and names containing "ang" are left out. The nvl keeps fields without a
  // name, as a comparison with null would drop them.
  for (Dataset& row : Rows(R"(
        select FST, DRUH, OBOR, NAZEV
          from FDOPARAM
         where FAKULTA = :FAK and UPLATI = 'T' and DRUH in ('B', 'M', 'N')
           and upper(OBOR) not like 'A%' and nvl(lower(NAZEV), '-') not like '%ang%'
         order by FST desc, OBOR, DRUH, FID)",
                           { { "FAK", CurrentFaculty } }))
    fields.push_back({ row["FST"].Text(), row["DRUH"].Text(), row["OBOR"].Text(), row["NAZEV"].Text() });
  return fields;
}

// ---- the applications

namespace {

struct Application {
  QString Person = {}, BirthNumber = {}, Surname = {}, Name = {}, Form = {}, Kind = {}, Field = {}, Result = {};
  QString FieldName = {};   // in the parameters, which may leave it to the field of study; null without them
  bool HasReserve = false;  // UUREZ1
  bool Later = false;       // admitted in the supplementary admission or on appeal
  bool Czech = false;

  // Code, form and kind must all agree, since one code can be open in several forms and kinds.
  bool At(const OpenField& field) const { return Field == field.Code && Form == field.Form && Kind == field.Kind; }
  bool Exempt() const { return Result == "71"; }
  // An application without a result counts as not having come, though Remark leaves it blank.
  bool Came() const { return !Result.isEmpty() && !QStringList{ "71", "79", "90", "91" }.contains(Result); }
  QString Remark() const { return Result == "90" || Result == "91" ? "nedostavil se" : Exempt() ? "bezPR" : ""; }
};

std::vector<Application> ApplicationsOfFaculty() {
  std::vector<Application> all;
  // ApplicationsOfAdmission gets the columns by name, so a column added to the select below must
  // be added here too.
  const QString applications = ApplicationsOfAdmission(
      "UIDENT, UOIDENT, URODC, UPRIJMENI, UJMENO, UFAK, UFID, UFST, UDRUH, UOBOR, UVPR, UUREZ1, UVYJAZYK,"
      " UVPRDOPLNOVACI, UVPRPREZKUM",
      GetFacultyParams().uchSkR);
  // CLOVEK is the birth number or, without one, UOIDENT after a #. The order by name is kept by
  // the lists of persons; the left join keeps applications whose UFID has no parameters.
  for (Dataset& row : Rows(R"(
        select nvl(URODC, '#' || UOIDENT) CLOVEK, URODC, UPRIJMENI, UJMENO, UFST, UDRUH, UOBOR, UVPR, UUREZ1,
               nvl(UVYJAZYK, 'CZE') UVYJAZYK,
               UVPRDOPLNOVACI, UVPRPREZKUM, NAZEV
          from )" + applications +
                               R"( left join FDOP on KOD = UFID
         where UFAK = :FAK
         order by UPRIJMENI, UJMENO, CLOVEK, UIDENT)",
                           { { "FAK", CurrentFaculty } })) {
    const auto of = [&](const char* column) { return row[column].Text(); };
    all.push_back({ .Person = of("CLOVEK"),
                    .BirthNumber = of("URODC"),
                    .Surname = of("UPRIJMENI"),
                    .Name = of("UJMENO"),
                    .Form = of("UFST"),
                    .Kind = of("UDRUH"),
                    .Field = of("UOBOR"),
                    .Result = of("UVPR"),
                    .FieldName = of("NAZEV"),
                    .HasReserve = !row["UUREZ1"].IsNull(),
                    .Later = IsAdmittedLater(of("UVPRDOPLNOVACI"), of("UVPRPREZKUM")),
                    .Czech = of("UVYJAZYK") == "CZE" });
  }
  return all;
}

// In the order of the columns CELKEM_PRIHLASEK to PRIJATO_PZ.
using Flags = std::array<bool, 5>;
Flags FlagsOf(const Application& a) {
  // Result 71 sets the first and third flag, but not the fourth; result 10 sets the first, fourth
  // and fifth. The second depends on the reserve alone.
  return { true, a.HasReserve, QStringList{ "40", "50", "71", "79", "89" }.contains(a.Result), a.Came(),
           a.Result == "10" || a.Later };
}

using Counts = std::array<int, 5>;
void Add(Counts& counts, const Flags& flags) {
  for (size_t i = 0; i < flags.size(); ++i) counts[i] += flags[i];
}

}  // namespace

static void AddTexts(MemoryTable& table, const QStringList& names) {
  table.ClearFields();
  for (const QString& name : names) table.AddField(name, DataType::Text, 250);
}

// ---- numbers

void CountApplications(MemoryTable& table) {
  const std::vector<Application> all = ApplicationsOfFaculty();
  // Decides what enters the totals and which fields get a row: a kind of exactly one letter, a
  // code not beginning with A, and Czech as the language.
  const auto included = [](const Application& a) {
    return IsOneOf(a.Kind, "BNM") && a.Kind.size() == 1 && !a.Field.startsWith('A') && a.Czech;
  };
  std::map<std::array<QString, 3>, Counts> ofField;  // by form, field and name
  std::set<std::array<QString, 3>> shown;
  Counts applications{}, twice{}, persons{};
  std::map<QString, Counts> ofPerson, ofMaster;
  for (const Application& a : all) {
    const std::array<QString, 3> field{ a.Form, a.Field, a.FieldName };
    const Flags flags = FlagsOf(a);
    // Counted before the filter, so the row of a field also covers applications that are refused
    // below. The rows therefore need not add up to the total.
    Add(ofField[field], flags);
    if (!included(a)) continue;
    if (!a.FieldName.isNull()) shown.insert(field);
    Add(applications, flags);
    Add(ofPerson[a.Person], flags);
    if (a.Kind == "M") Add(ofMaster[a.Person], flags);
  }
  for (size_t i = 0; i < persons.size(); ++i) {
    // A person counts once in a column, however many of his applications have the flag.
    for (const auto& [person, counts] : ofPerson) persons[i] += counts[i] > 0;
    // Looks at each column by itself and wants exactly two. Someone with three applications of
    // kind M who came to two of them adds nothing to CELKEM_PRIHLASEK but one to DOSTAVILO_SE.
    for (const auto& [person, counts] : ofMaster) twice[i] += counts[i] == 2;
  }

  AddTexts(table, { "NAZEV", "OBOR", "FST" });
  for (const char* name : { "CELKEM_PRIHLASEK", "CELKEM_FVZ", "BEZ_PZ", "DOSTAVILO_SE", "PRIJATO_PZ" })
    table.AddField(name, DataType::Number);
  const auto append = [&](const QString& name, const QString& field, const QString& form, const Counts& counts) {
    QVariantList values{ name, field, form };
    for (const int count : counts) values << count;
    table.Append(values);
  };
  std::vector<std::array<QString, 3>> fields(shown.begin(), shown.end());
  // The set is already sorted by form, field and name. The stable sort turns round only the forms
  // and keeps the fields ascending within each.
  std::stable_sort(fields.begin(), fields.end(), [](const auto& a, const auto& b) { return a[0] > b[0]; });
  for (const auto& field : fields) append(field[2], field[1], field[0], ofField[field]);
  append("duplicitnich prihlasek", {}, "-", twice);
  append("celkem prihlasek", {}, "-", applications);
  append("celkem uchazecu", {}, "-", persons);
}

void CountCombinations(MemoryTable& table) {
  QSet<QString> open;
  for (const OpenField& field : FieldsForStatistics()) open << field.Code;
  std::map<QString, std::set<QString>> fieldsOf;  // by person
  // The set drops a second application for the same field and sorts the codes, so the order of
  // applying does not matter: B then A and A then B both become A+B.
  for (const Application& a : ApplicationsOfFaculty()) fieldsOf[a.Person].insert(a.Field);
  std::map<QString, int> combinations;
  for (const auto& [person, fields] : fieldsOf) {
    // One field that is not open leaves out the whole person, not just that field.
    if (fields.size() < 2 ||
        !std::all_of(fields.begin(), fields.end(), [&](const QString& f) { return open.contains(f); }))
      continue;
    ++combinations[QStringList(fields.begin(), fields.end()).join('+')];
  }
  AddTexts(table, { "KOMBINACE" });
  table.AddField("POCET", DataType::Number);
  for (const auto& [fields, count] : combinations) table.Append({ fields, count });
}

// ---- lists of persons

static QString ColumnOf(const OpenField& field) { return field.Code + '_' + field.Form + '_' + field.Kind; }

void ListSeveralApplications(MemoryTable& table, const std::vector<OpenField>& fields, bool withoutExempt) {
  std::map<QString, std::vector<Application>> ofPerson;
  // The map is sorted by the person's key, so the order by name has to be kept apart.
  QStringList order;  // by name
  for (const Application& a : ApplicationsOfFaculty()) {
    if (!ofPerson.contains(a.Person)) order << a.Person;
    ofPerson[a.Person].push_back(a);
  }
  QStringList columns{ "PRIJMENI", "JMENO", "RC" };
  for (const OpenField& field : fields) columns << ColumnOf(field);
  AddTexts(table, columns);

  int counted = 0;
  std::vector<int> exempt(fields.size()), came(fields.size());
  std::vector<QVariantList> persons;
  for (const QString& person : order) {
    const std::vector<Application>& applications = ofPerson[person];
    // Together with the search below this demands exactly the chosen fields: as many applications
    // as fields, and one found for each. A further application elsewhere rules the person out.
    if (applications.size() != fields.size()) continue;
    QVariantList row{ applications[0].Surname, applications[0].Name, applications[0].BirthNumber };
    std::vector<const Application*> found;
    for (const OpenField& field : fields) {
      const auto at =
          std::find_if(applications.begin(), applications.end(), [&](const auto& a) { return a.At(field); });
      if (at != applications.end()) found.push_back(&*at);
    }
    if (found.size() != fields.size()) continue;
    // How many of the person's applications are not left out. Who has none is not listed, yet his
    // flags still enter the sums for the fields.
    int shown = 0;
    for (size_t i = 0; i < found.size(); ++i) {
      const bool leftOut = withoutExempt && found[i]->Exempt();
      row << (leftOut ? QString() : found[i]->Remark());
      shown += !leftOut;
      exempt[i] += found[i]->Exempt();
      came[i] += found[i]->Came();
    }
    counted += shown;
    if (shown > 0) persons.push_back(row);
  }
  // Also protects the division below: without chosen fields nobody gets this far.
  if (persons.empty()) return;
  const auto summary = [&](const QString& name, const QString& third, const std::vector<int>* counts) {
    QVariantList row{ name, QString(), third };
    for (size_t i = 0; i < fields.size(); ++i) row << (counts ? QString::number((*counts)[i]) : QString());
    table.Append(row);
  };
  // Applications shown per field: two persons with both of two fields and a third with one left
  // out make 5 / 2 = 2.5.
  summary("0Celkem", FormatDecimal(-2, false, double(counted) / double(fields.size())), nullptr);
  summary("0Celkem bez PR", {}, withoutExempt ? nullptr : &exempt);
  summary("0Dostavilo se", {}, &came);
  for (const QVariantList& row : persons) table.Append(row);
}

void ListNamesakes(MemoryTable& table, const std::vector<OpenField>& fields, bool withoutExempt) {
  QStringList codes;
  for (const OpenField& field : fields) codes << field.Code;
  // The same code may be chosen in several forms or kinds, but gets one pair of columns.
  codes.removeDuplicates();
  codes.sort();
  // By name, then by person.
  std::map<std::pair<QString, QString>, std::map<QString, std::vector<Application>>> byName;
  std::vector<std::pair<QString, QString>> order;
  for (const Application& a : ApplicationsOfFaculty()) {
    // Filtered before the grouping, so a namesake who applied only for other fields does not
    // count.
    if (!codes.contains(a.Field) || (withoutExempt && a.Exempt())) continue;
    const std::pair name(a.Surname, a.Name);
    if (!byName.contains(name)) order.push_back(name);
    byName[name][a.Person].push_back(a);
  }
  // Inner maps are keyed by person, so several applications of one person do not make him his own
  // namesake.
  std::erase_if(order, [&](const auto& name) { return byName[name].size() < 2; });

  QStringList columns{ "PRIJMENI", "JMENO", "CISLOVANI", "RC" };
  for (const QString& code : codes) columns << code << code + "_VYSLEDEK";
  AddTexts(table, columns);
  if (order.empty()) return;
  // The number of names that are shared, not of the persons who share them. The resize fills the
  // rest of the row with empty cells.
  QVariantList summary{ "0Celkem", QString(), QString::number(order.size()) };
  summary.resize(columns.size());
  table.Append(summary);
  for (const auto& name : order) {
    int number = 0;
    for (const auto& [person, applications] : byName[name]) {
      QVariantList row{ name.first, name.second, QString::number(++number), applications[0].BirthNumber };
      for (const QString& code : codes) {
        // Only the code is compared; with several forms or kinds of it the first application found
        // gives the remark.
        const auto at =
            std::find_if(applications.begin(), applications.end(), [&](const auto& a) { return a.Field == code; });
        const bool there = at != applications.end();
        row << (there ? code : QString()) << (there ? at->Remark() : QString());
      }
      table.Append(row);
    }
  }
}
