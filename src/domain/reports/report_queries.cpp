/*
 * Turns a report layout into one statement over its agenda and, if it has detail items, a second
 * one that is opened anew for each master row. The columns of sorts, items and keys are merged
 * into one select list, and items keep the places of their columns in it; the fields of the opened
 * query follow the same order, so a place serves for both. The constructor gathers the columns
 * before it opens the main query, because one added later would not be read. Callers then go by
 * row number.
 */
#include "domain/reports/report_queries.h"

#include "common/sql/sql_conditions.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/filters/valid_rows.h"
#include "domain/subjects/plan_checks_window.h"
#include "platform/data/session.h"
#include "shell/rights.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

void ReportRunState::RefuseAfterFailure() const {
  if (FailuresBefore && *FailuresBefore != MainSession().Failures())
    throw Error("Některý z dotazů do databáze selhal, výstup byl zrušen.");
}

// The failures are checked first, so a failed statement ends the run with an Error even if the
// user interrupts it at the same record.
void ReportRunState::Step(int records) const {
  RefuseAfterFailure();
  if (Progress && !Progress(records)) throw RunEnded();
}

// ---- the columns

// One column may be written in small letters by a sort and in capitals by an item.
static QStringList ColumnsOf(const QString& sql) {
  QStringList columns = SplitColumns(sql);
  for (QString& column : columns) {
    // Capitals make sjmeno and SJMENO one column. Text with quotes stays as it is, since decode(x,
    // 'a', 1) would mean something else in capitals.
    if (!column.contains('"') && !column.contains('\'') && !column.contains('~')) column = column.toUpper();
  }
  return columns;
}

// With A and B in Select, adding b and c leaves A, B, C there and returns the places 1 and 2,
// counted from 0.
std::vector<int> ReportRows::Add(const QString& columns) {
  std::vector<int> places;
  for (const QString& column : ColumnsOf(columns)) {
    AddSelectColumns(column, Select);
    places.push_back(IndexOfColumnItem(Select, column));
  }
  return places;
}

void ReportRows::Collect(Section& section) {
  for (const LayoutItem& item : section) {
    if (IsDataItem(item.Type)) Add(GetLayoutItemSql(item.Line, Tables));
  }
  Join(section);
}

void ReportRows::Join(Section& section) const {
  for (LayoutItem& item : section) {
    if (!IsDataItem(item.Type)) continue;
    item.CodeList = GetLayoutItemCodeList(item.Line);
    item.Columns = ColumnsOf(GetLayoutItemSql(item.Line, Tables));
    // Cleared so that a section can be joined again without keeping its old places.
    item.Places.clear();
    for (const QString& column : item.Columns) item.Places.push_back(IndexOfColumnItem(Select, column));
  }
}

// ---- the statements

bool HasYearVariants(tCo agenda) {
  return agenda == tbPOVINN || agenda == tbPSKUP || agenda == tbPREQ || agenda == tbPAMELA;
}

static QString WhereClause(QStringList conditions, tCo agenda, int year) {
  if (agenda == tbPSKUP) {
    conditions << MakeValidityCondition(year, "PSOD", "PSDO");
  } else if (agenda == tbPREQ) {
    conditions << MakeValidityCondition(year, "REQOD", "REQDO");
  } else if (HasYearVariants(agenda)) {
    conditions << MakeValidityCondition(year);
  }
  return conditions.isEmpty() ? QString() : "where " + conditions.join("\n and ");
}

static QStringList Statement(const ReportRows& rows, bool distinct, const QString& source, const QString& order) {
  QStringList sql{ distinct ? "select distinct" : "select" };
  sql << rows.Select << "from " + source;
  if (!order.trimmed().isEmpty()) sql << "order by " + order;
  return PrepareSql(sql.join('\n')).split('\n');
}

static void Open(ReportRows& rows) {
  const QString caption = QString("Nelze otevřít dotaz na data ") + TableNames.at(rows.Agenda);
  if (!ExecQuery(rows.Data, { .Caption = caption })) throw Abort();
  rows.Fields = rows.Data.Fields();
}

static Section ItemsOf(const TReportBand* band) { return band ? ReadSection(band->HeaderLines) : Section(); }

ReportData::ReportData(const InformaceOSestavach& report, const ReportRunState& run) : Report(report), Run(run) {
  const AgendaPair& pair = report.Agenda;
  Master.Agenda = pair.Master;
  Master.Tables = CatalogueTables(pair.Master);
  Telo = ItemsOf(report.Band(BandKind::Detail));
  if (Telo.empty()) throw NothingToPrint("Není definován detail sestavy.");
  // Must come before other columns: a group level whose sort line yields no column takes the
  // select column of its own number as its key, so the leading places have to be those of the
  // report.
  Master.Add(report.Select.join(QString()));
  for (int level = 0; level < std::min<qsizetype>(Master.Select.size(), kGroupLevels); ++level) {
    if (!report.Band(BandKind::Group, level)) continue;
    // With bands at levels 0 and 2, the first adds key 0 and the second adds keys 1 and 2, so
    // groupKeys_[n] belongs to level n. Levels below the last band get no key.
    for (int above = int(groupKeys_.size()); above <= level; ++above) {  // levels without a band divide its groups, too
      const QString column = GetSortItemColumn(report.SortLines.value(above));
      groupKeys_.push_back(column.isEmpty() ? std::vector{ above } : Master.Add(column));
    }
  }
  Master.Collect(Telo);

  if (!pair.LinkColumn.isEmpty()) PodTelo = ItemsOf(report.Band(BandKind::SubDetail));
  if (!PodTelo.empty()) {
    // The keys must be in Select before the main query opens, as OpenSubReportQuery reads them
    // from the master row; key2_ stays -1 where one key is enough.
    key_ = Master.Add(pair.KeyColumn).at(0);
    if (!pair.KeyColumn2.isEmpty()) key2_ = Master.Add(pair.KeyColumn2).at(0);
    Details.Agenda = pair.Detail;
    Details.Tables = CatalogueTables(pair.Detail, pair.Through);
    Details.Add(report.PodSelect.join(QString()));
    Details.Collect(PodTelo);
    Details.Data.Sql = DetailStatement();
  }
  // The items may all be fixed texts, which select nothing, and a select without columns is not
  // valid.
  if (Master.Select.isEmpty()) throw NothingToPrint("Není definován detail sestavy.");
  OpenMaster();
}

// Without a sort of the user's these lists are printed as the windows that print them show them.
static QString OrderOfWindow(tCo agenda) {
  static const std::map<tCo, QString> orders{
    { tbNUCHA2TERMINY, "DATUM, MISTNOST, UPRIJMENI, UJMENO, UIDENT" },
    { tbZZPRAVY, "ZPOVINN, SPRIJMENI, SJMENO, SIDENT, ZMARX, ZNSEM" },
    { tbOSVED, "OPRIJMENI, OJMENO, OIDENT" },
    { tbNUCHSTAT, "FAK, STUPR, PISEMKA" },
    { tbNUCHPOCT, "FAK, DRUH, STUPR, OBOR" },
  };
  const auto found = orders.find(agenda);
  return found == orders.end() ? QString() : found->second;
}

// Several codes may have one name: in a sort by names the groups of each code stay together.
QString ReportData::OrderOfGroups() const {
  // Needs groupKeys_ filled. If codes 1 and 2 are both named Physics, a sort by the name alone may
  // mix their rows and start a new group at each change; name, code keeps them apart. The
  // constructor has put the code into Select, so the added sort is also valid with distinct.
  QStringList order = SplitColumns(Report.OrderBy);
  for (qsizetype level = 0; level < std::min<qsizetype>(order.size(), groupKeys_.size()); ++level) {
    const QString code = GetSortItemColumn(Report.SortLines.value(level));
    if (order[level].startsWith("(select ") && !code.isEmpty()) order[level] += ", " + code;
  }
  return order.join(", ");
}

void ReportData::OpenMaster() {
  const QString table = Master.Agenda == tbUCIT ? "ZAM" : TableNames.at(Master.Agenda);
  QStringList where = Report.Where;
  const QString valid = OnlyValidRows(table, (Master.Select + where).join('\n'));
  if (!valid.isEmpty()) where << valid;
  const QString source = table + '\n' + WhereClause(where, Master.Agenda, Run.Year);
  if (Master.Agenda == tbZZPRAVY) {
    Master.Year = Value(PrepareSql("select max(ZSKR) from " + source)).toString();
  } else if (HasYearVariants(Master.Agenda) && Run.Year > 0) {
    Master.Year = QString::number(Run.Year);
  }
  Details.Year = Master.Year;
  // A select distinct may be sorted only by what it selects, and the columns of a window's order
  // need not be there. A distinct run without the user's sort therefore gets no order at all.
  const bool sorted = Run.Distinct || !Report.OrderBy.trimmed().isEmpty();
  Master.Data.Sql = Statement(Master, Run.Distinct, source, sorted ? OrderOfGroups() : OrderOfWindow(Master.Agenda));
  if (!Report.ReportKey.isEmpty()) Master.Data.Params["REPORT_KEY"].Value = Report.ReportKey;
  Open(Master);
  if (Master.Data.Empty()) throw NothingToPrint("Není co tisknout! Zkuste změnit filtr ... ");
  if (Master.Agenda == tbSTUD) SetFieldGroupTags(Master.Data, tbSTUD);
}

QStringList ReportData::DetailStatement() const {
  const AgendaPair& pair = Report.Agenda;
  QString source = TableNames.at(pair.Detail);
  if (pair.Detail == tbZDRAVOMEZ) {
    const QString keys = pair.Master == tbNUCHA ? "null, :MASTER_KEY" : ":MASTER_KEY, null";
    source = "table(PKG_ZDRAVOMEZ.VRATZDRAVOMEZENI(:ASKING, null, null, :ASKING_ROLE, " + keys + ", null, null, null))";
  } else if (pair.Through != tbNic) {
    // The comma alone would pair every row with every other, so the condition that joins the two
    // tables has to come in PodWhere.
    source += QString(", ") + TableNames.at(pair.Through);
  }
  QStringList where = Report.PodWhere;
  const QString valid = OnlyValidRows(TableNames.at(pair.Detail), (Details.Select + where).join('\n'));
  if (!valid.isEmpty()) where << valid;
  source += '\n' + WhereClause(where, pair.Detail, Run.Year);
  return Statement(Details, Run.Distinct, source, Report.PodOrderBy);
}

bool ReportData::OpenSubReportQuery(int row) {
  if (PodTelo.empty()) return true;
  const Dataset::RowScope at(Master.Data, row);
  Query& query = Details.Data;
  query.Close();
  if (Details.Agenda == tbKONTROLY) {
    const QStringList select = PrepareSql(Details.Select.join('\n')).split('\n');
    if (!OpenPlanChecksQuery(query, Master.Fields[key_]->Text(), select)) throw Abort();
    Details.Fields = query.Fields();
  } else {
    query.Params["MASTER_KEY"].Value = Master.Fields[key_]->Value();
    if (key2_ >= 0) query.Params["MASTER_KEY2"].Value = Master.Fields[key2_]->Value();
    if (Details.Agenda == tbZDRAVOMEZ) {
      query.Params["ASKING"].Value = CurrentUserId;
      query.Params["ASKING_ROLE"].Value = RoleRowId;
    }
    Open(Details);
  }
  // The rights groups are found out at the first opening and later copied by position, since each
  // opening takes its fields from the query anew.
  if (Details.Agenda == tbSTUD && detailGroups_.empty()) {
    SetFieldGroupTags(query, tbSTUD);
    for (const Field* field : Details.Fields) detailGroups_.push_back(field->Group);
  }
  for (size_t i = 0; i < detailGroups_.size(); ++i) Details.Fields[i]->Group = detailGroups_[i];
  return !Run.OnlyWithDetails || !query.Empty();
}

// Compares the keys from the outermost level inwards and stops at the first difference: from (A,
// 1) to (A, 2) gives 1, from (A, 1) to (B, 1) gives 0, though the inner value is the same. With
// group keys the row must be at least 1, because the one before it is read.
int ReportData::FirstChangedLevel(int row) {
  const auto text = [this](int at, int place) {
    const Dataset::RowScope scope(Master.Data, at);
    return Master.Fields[place]->Text();
  };
  for (size_t level = 0; level < groupKeys_.size(); ++level) {
    for (const int place : groupKeys_[level]) {
      if (text(row, place) != text(row - 1, place)) return int(level);
    }
  }
  return kGroupLevels;
}

// Captions and the user's name are fitted to the width of the item here; date, time and titles are
// returned at their own length.
QString ReportData::SpecialText(const LayoutItem& item) const {
  switch (item.Type) {
    case itDate:
      return Run.RunDate;
    case itTime:
      return Run.RunTime;
    case itFilter:
      return PadOrCut(Report.FilterCaption, item.Width);
    case itSort:
      return PadOrCut(Report.SortCaption, item.Width);
    case itUser:
      return PadOrCut(CurrentUserName, item.Width);
    case itTitle:
      return Run.RunTitle.isEmpty() ? item.Text : Run.RunTitle;
    default:
      return item.Text;
  }
}
