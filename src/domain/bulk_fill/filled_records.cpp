/*
 * Reads the rows of a bulk filling into a table in memory with a single query. The constructor
 * reduces the template's columns to what the user's rights allow. Load then completes Items,
 * builds the select list from them, the key columns and the sort, and copies the result row by
 * row. The first fields of Table stand in the order of Items, so Items must not change once Load
 * has begun to select.
 */
#include "domain/bulk_fill/filled_records.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/fees/fee_context.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filtered_list.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"

constexpr int kSortLevels = 4, kExamParts = 8;
// Read for every row whatever the template holds, so that Key finds its field even when the user
// has not chosen that column.
constexpr char kStudyKeys[] =
    "SIDENT SOIDENT SFAK SDRUH SFST SPRIJMENI SJMENO SRODC SDATNAR SSKR SREF SSTAV SDSTAV SOBOR SSPEC SROC SKRUH SNSTAV SDNSTAV SNROC SNKRUH SETAPA SFINANCE SPLAN SSPLNIL2";
constexpr char kApplicationKeys[] = "UIDENT UOIDENT UFAK UDRUH UFST UPRIJMENI UJMENO URODC UDATNAR USKR UREF UOBOR";

tCo TemplateTable(FillKind kind) {
  return kind == FillKind::Fees ? tbPOPLATKY : kind == FillKind::ReviewRequests ? tbPOPREZKUM : CurrentAgendaTable;
}

// A column that the catalogue gives no type is a code, if it has a code list, and else any text.
FillItem FillItemOf(Dataset& row) {
  const QString codeList = row["NUMNAME"].Text().trimmed().toUpper();
  return { .Column = row["SQL"].Text().trimmed().toUpper(),
           .Heading = DefaultIfEmpty(row["NADPIS"].Text(), row["NAZEV"].Text()).trimmed(),
           .CodeList = codeList,
           .Type = DefaultIfEmpty(row["T"].Text(), codeList.isEmpty() ? "A" : "F").front(),
           .Width = row["DELKA"].AsInt(),
           .Group = row["GRUPA"].AsInt() };
}

FilledRecords::FilledRecords(FillKind kind, const std::vector<FillItem>& items) : Kind(kind) {
  // Group rights apply only to studies of the main list. A column that may not be read is dropped;
  // one that may be read but not written stays, only shown.
  const bool byRights = kind == FillKind::Agenda && OfStudies;
  for (FillItem item : items) {
    if (byRights && !CurrentRights.MayReadGroup(item.Group)) {
      hidden_ += item.Heading + " ";
      continue;
    }
    if (byRights && item.Editable && !CurrentRights.MayWriteGroup(item.Group)) {
      locked_ += item.Heading + " ";
      item.Editable = false;
    }
    // The first of two equal columns wins, with its Editable. A second one would get no field of
    // its own in Load, and ItemOf would then give later fields the wrong item.
    if (std::ranges::find(Items, item.Column, &FillItem::Column) == Items.end()) Items.push_back(item);
  }
}

QString FilledRecords::MissingRights() const {
  return (hidden_.isEmpty() ? "" : "Nemáte právo vidět: " + hidden_ + ". ") +
         (locked_.isEmpty() ? "" : "Nemáte právo opravit: " + locked_ + ". ");
}

const FillItem* FilledRecords::ItemOf(const Field& field) const {
  // Fields behind the items, such as keys, sort columns and totals, have no item and give nullptr.
  return size_t(field.Index()) < Items.size() ? &Items[size_t(field.Index())] : nullptr;
}

// A request is shown behind the fee that it is about.
void FilledRecords::AddFeeInformation() {
  std::vector<FillItem> ofFee;
  for (Dataset& row : Rows(R"(
      select * from FF
       where TYP = 'P' and VSELE = 'POPLATKY' and upper(SQL) in ('TYP', 'CASTKA', 'PLATNOSTOD', 'PLATNOSTDO')
       order by BCISLO)"))
    ofFee.push_back(FillItemOf(row));
  Items.insert(Items.begin(), ofFee.begin(), ofFee.end());
}

void FilledRecords::MarkPersonColumns() {
  // The condition is never true: the query brings only the column names. What the table of studies
  // or applications does not have itself is taken as the person's.
  QueryRows own = Rows(QString("select * from %1 where 1 = 0").arg(OfStudies ? "STUDIUM" : "PRIHLASKA"));
  for (FillItem& item : Items) item.OfPerson = !own.FindField(item.Column);
}

QString FilledRecords::SourceAndOrder() const {
  QString sql = QString(" from ") + TableNames[CurrentAgendaTable];
  QString order = OfStudies ? "SIDENT" : "UIDENT";
  if (Kind == FillKind::Agenda) {
    // A condition that always holds, so that the others can be appended with their leading "and".
    sql += " where 1 = 1";
  } else {
    const tCo table = TemplateTable(Kind);
    sql += Kind == FillKind::Fees ? ", POPLATKY where" : ", POPLATKY, POPREZKUM where POPLATKY.ID = POPID and";
    // Without nvl a fee whose STAV is null would drop out, as a comparison with null is not true.
    sql += " SIDENT = PIDENT and " + kStudyFeeTypes + " and nvl(POPLATKY.STAV, '-') <> 'O'" + AndListConditions(table);
    const QString sort = PrepareSql(CurrentFilters.at(size_t(table)).AktualniSQLTrideni).trimmed();
    // The ID comes last, so that rows equal in the chosen sort still have a fixed order.
    order = (sort.isEmpty() ? "" : sort + ", ") + TableNames[table] + ".ID";
  }
  sql += AndListConditions(CurrentAgendaTable);
  if (CurrentAgendaTable == tbNUCHA) sql += " and " + OpenFileCondition();
  return sql + OrderOfList(CurrentAgendaTable, order);
}

void FilledRecords::AddTotals() {
  const bool points =
      std::ranges::count_if(Items, [](const FillItem& item) { return item.Column.startsWith("UZK"); }) > 1;
  const bool school = SameCode(Settings().LeavingExamColumnFaculty, CurrentFaculty) && Table.FindField("UPRS6") &&
                      FillingOfApplications.PointsOfSchoolAverage;
  if (points) Table.AddCalculated("CALCUZK", DataType::Number);
  if (school) Table.AddCalculated("CALCBODY", DataType::Number);
  if (!points && !school) return;
  // With 20 points for the school average, 15 in UZK1 and 10 in UZK2, CALCBODY is 20 and CALCUZK
  // 45. Parts that Table does not have are passed over.
  Table.CalcFields = [=, this] {
    double sum = school ? FillingOfApplications.PointsOfSchoolAverage(Table["UPRS6"].AsInt()) : 0;
    if (school) Table["CALCBODY"].Set(sum);
    for (int part = 1; part <= kExamParts; ++part) {
      if (const Field* field = Table.FindField("UZK" + QString::number(part))) sum += field->AsNumber();
    }
    if (points) Table["CALCUZK"].Set(sum);
  };
}

void FilledRecords::Load() {
  if (Kind == FillKind::ReviewRequests) AddFeeInformation();
  if (Kind == FillKind::Agenda) MarkPersonColumns();
  QStringList names, selected;  // a field of the sort may be an expression, so all are named here
  // The alias is the position in names: items SSTAV and SROC become C0 and C1, the key SIDENT C2.
  // A name that is there already, as the key SSTAV, is not read twice.
  const auto select = [&](const QString& name, const QString& expression) {
    if (names.contains(name)) return;
    selected << expression + " C" + QString::number(names.size());
    names << name;
  };
  // ID must name its table, as POPLATKY and POPREZKUM both have one.
  for (const FillItem& item : Items) select(item.Column, item.Column == "ID" ? "POPLATKY.ID" : item.Column);
  if (Kind == FillKind::Fees) select("ID", "POPLATKY.ID");
  if (Kind == FillKind::ReviewRequests) select("PRPID", "POPREZKUM.ID");
  for (const QString& key : QString(OfStudies ? kStudyKeys : kApplicationKeys).split(' ')) select(key, key);
  for (const QString& line : CurrentFilters[CurrentAgendaTable].AktualniPolozkyTrideni.mid(0, kSortLevels)) {
    const QString expression = StripSortKeywords(CopyFrom(line, 55)).trimmed();
    // In upper case, so that a sort by a plain column finds the field already selected under that
    // name.
    SortColumns << expression.toUpper();
    select(SortColumns.last(), PrepareSql(expression));
  }

  QueryRows rows = Rows("select " + selected.join(", ") + SourceAndOrder());
  if (IsDebugAccount()) SaveDebugSql(rows, "HromVypln.Priprava", "txt");
  const std::vector<Field*> fields = rows.Fields();
  // All fields begin read-only; after the rows are filled in, only editable items are opened. Keys
  // and sort columns stay closed.
  for (const Field* field : fields) Table.AddField(names[field->Index()], field->Type, field->Size).ReadOnly = true;
  // Calculated fields need the columns above, and are added before the table opens.
  AddTotals();
  Table.Open();
  QVariantList values(names.size());
  for (int row = 0; row < rows.Count(); ++row) {
    const Dataset::RowScope scope(rows, row);
    for (const Field* field : fields) values[field->Index()] = field->Value();
    Table.Append(values);
  }
  for (const FillItem& item : Items) Table[item.Column].ReadOnly = !item.Editable;
  if (OfStudies) SetFieldGroupTags(Table, tbSTUD);
  Table.First();
}
