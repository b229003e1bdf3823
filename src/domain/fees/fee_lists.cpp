/*
 * Conditions for lists of fees and payments are gathered here piece by piece in a Where, partly
 * from the filters in force and partly from what the user typed. OpenList then joins them with a
 * select and a sort order and runs the query. Typed text that cannot be read ends in an Error, so
 * a search has to collect its conditions before it touches the list. The colour rules work on the
 * codes, amounts and due day of a row, and the first test that fits decides.
 */
#include "domain/fees/fee_lists.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "domain/fees/fee_balance.h"
#include "domain/fees/fee_context.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filtered_list.h"
#include "domain/validation/checked_item.h"
#include "platform/house.h"
#include "platform/typed_date.h"

tCo PayerAgenda() { return WorksOnApplications() ? tbNUCHA : tbSTUD; }

// Each of the four is tested by itself, not necessarily on one row.
Where FeeTypesFor(Dataset& payer) {
  // A row of POTYPX_OMEZ with '-' in a column admits every payer as far as that column goes. A
  // type without any row there is open to all.
  QStringList allowed;
  for (const QString column : { "PROGRAM", "DRUH", "FST", "FINANCE" })
    allowed << QString("KOD in (select KOD from POTYPX_OMEZ where %1 in (:%1, '-'))").arg(column);
  return { "(" + allowed.join(" and ") + " or not exists (select 1 from POTYPX_OMEZ o where o.KOD = POTYPX.KOD))",
           { { "PROGRAM", QString(AgendaLetter()) },
             { "DRUH", payer["SDRUH"].Text() },
             { "FST", payer["SFST"].Text() },
             { "FINANCE", payer["SFINANCE"].Text() } } };
}

Where ListedBy(std::initializer_list<tCo> tables) {
  Where all;
  for (const tCo table : tables) {
    // The brackets keep an OR inside one condition from reaching into the next. The line break
    // lets the closing bracket count even after a condition that ends in a -- comment.
    for (const QString& condition : ShownConditions(table)) AddCondition(all, "(" + condition + "\n)");
  }
  return all;
}

// The first table given sorts first, the later ones only order what it leaves equal.
QString SortOf(std::initializer_list<tCo> tables) {
  QStringList sorts;
  for (const tCo table : tables) sorts << CurrentFilters.at(size_t(table)).AktualniSQLTrideni.trimmed();
  return JoinFilled(sorts);
}

// The select must stop before its WHERE, and the order must not be empty, because "order by" is
// added in any case.
bool OpenList(Query& list, const QString& select, const Where& where, const QString& order, const QString& caption) {
  const Dataset::Hold still(list);
  list.Close();
  const QString condition = where.Text.isEmpty() ? QString() : "\nwhere " + where.Text;
  list.SetSql(PrepareSql(select + condition + "\norder by " + order), where.Values);
  return ExecQuery(list, { .Caption = caption });
}

bool HasRow(const Dataset& list) { return list.Active() && !list.Empty(); }

// The place is noted by ID before the list closes, and is sought again only if the query
// succeeded. A list that was never given its SQL is left alone.
void RefreshP(Query& list) {
  if (list.Sql.isEmpty()) return;
  KeptPlace place(list, "ID");
  const Dataset::Hold still(list);
  list.Close();
  if (ExecQuery(list)) place.Return();
}

void SetListColumns(DataGrid& grid, const std::vector<ListColumn>& columns) {
  grid.ClearColumns();
  for (const ListColumn& column : columns) {
    if (column.Shown) grid.AddColumn(column.Field, column.Title, 12 + 6 * column.Characters);
  }
}

[[noreturn]] static void RefuseTyped(TControl& edit, const char* what) {
  LeadTo(edit);
  throw Error(QString("%1: \"%2\" není %3.").arg(edit.FieldLabel(), edit.Text().trimmed(), what));
}

// No value means an empty field, since other text that is not an amount throws.
std::optional<Money> TypedAmount(TControl& edit) {
  const std::optional<Money> amount = ReadMoney(edit.Text());
  if (!amount && !edit.Text().trimmed().isEmpty()) RefuseTyped(edit, "částka");
  return amount;
}

std::optional<QDate> TypedDay(TControl& edit) {
  if (edit.Text().trimmed().isEmpty()) return {};
  const QDate day = ReadTypedDate(edit.Text());
  if (day.isNull()) RefuseTyped(edit, "datum");
  return day;
}

void AddPaymentDay(Where& where, TControl& edit) {
  std::optional<QDate> day = TypedDay(edit);
  if (!day) return;
  const QString text = edit.Text().trimmed();
  // On 10 January 2025 a typed "15.12." that was read as 15.12.2025 is tried again as "15.12.2024"
  // and taken as that, because a payment cannot be credited in the future. A full "15.12.2025"
  // becomes "15.12.2025.2024", which is no date.
  const QDate before = ReadTypedDate(QString("%1%2%3").arg(text, text.endsWith('.') ? "" : ".").arg(day->year() - 1));
  if (*day > Clock().date() && before.isValid()) day = before;  // else the year was typed
  edit.SetText(DateToText(*day));
  AddEqual(where, "trunc(PRIPSANO)", *day);
}

QString InList(const QString& column, const QStringList& codes) {
  QStringList literals;
  for (QString code : codes) literals << SqlLiteral(code.remove('"').remove('\'').trimmed());
  // SQL has no empty IN list, and with no code chosen nothing may match.
  if (literals.isEmpty()) return "1 = 0";
  return column + " in (" + literals.join(", ") + ")";
}

// The expression goes into the SQL as it stands, only the value is bound. A value without text,
// such as an invalid date, adds no condition.
void AddEqual(Where& where, const QString& expression, const QVariant& value) {
  if (!value.toString().isEmpty()) AddCondition(where, { expression + " = :TYPED", { { "TYPED", value } } });
}

void AddAmount(Where& where, const QString& column, TControl& edit) {
  if (const std::optional<Money> amount = TypedAmount(edit)) AddEqual(where, column, SqlMoney(*amount));
}

QString PayerAccount() { return PayerColumn("UCET") + " || '/' || " + PayerColumn("BANKA"); }

// A rate that was not found is remembered too, so it is looked up once per currency, purpose and
// day. Without a positive rate the field keeps what it had. For payments the rate is rounded to
// four places first: 24.56789 counts as 24.5679.
void CrownRates::Fill(Field& crowns, Money amount, const QString& currency, RateFor purpose, const QDate& day) {
  const auto [entry, isNew] = known_.try_emplace({ currency, purpose, day });
  if (isNew) entry->second = GetCurrencyRate(currency, purpose, day);
  const double rate = entry->second.value_or(0);
  if (rate > 0) crowns.SetMoney(Converted(amount, purpose == RateFor::Payment ? std::round(rate * 1e4) / 1e4 : rate));
}

std::optional<Color> ReminderColor(const QString& reminderState) {
  if (reminderState == "Y") return clYellow;
  if (reminderState == "O") return kNotDeliveredColor;
  if (reminderState == "R") return clRed;
  if (reminderState == "B") return clBlack;
  return {};
}

std::optional<Color> PaymentStateColor(const QString& paymentState) {
  if (paymentState == "Z") return kPaidColor;
  if (paymentState == "X") return kNotCollectedColor;
  if (paymentState == "N") return kInvalidColor;
  return {};
}

// The due day itself is still in time: with 10 March the colour starts on 11 March. A written-off
// debt hides the state of its reminders.
std::optional<Color> DebtColor(Dataset& fee) {
  const QDate due = OpenDueDateOf(fee);
  if (due.isNull() || Clock().date() <= due || fee["SP1STAV"].Text() == "Z") return {};
  return fee["ODPIS"].AsFlag() ? kWrittenOffColor : ReminderColor(fee["SP1STAVPOV"].Text());
}

// The order matters: a fee in state F stays in the paid colour even if SP1STAV is X. With 300 paid
// of 1000 it is partly paid, with 1000 of 1000 only the state can colour it.
std::optional<Color> AmountColor(Dataset& fee, Money paid) {
  if (fee["ACASTKA"].IsNull()) return {};
  if (fee["STAV"].Text() == "F") return kPaidColor;
  if (fee["SP1STAV"].Text() == "X") return kNotCollectedColor;
  if (fee["STAV"].Text() == "N") return kInvalidColor;
  if (paid > 0 && paid < fee["ACASTKA"].AsMoney()) return kPartlyPaidColor;
  return {};
}

bool IsPartlyPaid(Dataset& fee) {
  const Money paid = fee["UHRAZENO"].AsMoney();
  return paid > 0 && paid < fee["ACASTKA"].AsMoney();
}

bool AwaitsRefund(Dataset& fee) { return !fee["VRCASTKA"].IsNull() && fee["VRVRACENO"].IsNull(); }

// Keep the entries in step with the colour functions above, and the array's size with their
// number.
const std::array<FeeLegendEntry, 12> kFeeLegend = { {
    { kPaidColor, "zaplacena" },
    { kPartlyPaidColor, "částečně uhrazená" },
    { kNotCollectedColor, "nebude vymáhána" },
    { kInvalidColor, "neplatná" },
    { clYellow, "Výchozí stav, datum reálné splatnosti nastalo, výzva nebyla zaslána" },
    { kNotDeliveredColor, "Výchozí stav, datum reálné splatnosti nastalo, výzva byla zaslána, ale nebyla doručena" },
    { clRed, "Výchozí stav, datum reálné splatnosti nastalo, výzva byla zaslána a doručena před méně než 10 dny" },
    { clBlack, "Výchozí stav, datum reálné splatnosti nastalo, výzva byla zaslána a doručena před 15 a více dny" },
    { kWrittenOffColor, "Odepsaná pohledávka" },
    { clGray, "Předáno právníkům" },
    { clAqua, "vytišten Návrh na přerušení" },
    { kConsolidationColor, "konsolidační" },
} };

void ReopenKeepingTyped(Query& row, bool edits) {
  std::vector<std::pair<QString, QVariant>> typed;
  // Text still in a control must reach the row first, or its column would not count as changed and
  // would be lost.
  if (row.Editing()) row.StoreTypedText();
  for (const Field* column : row.Fields()) {
    if (row.Editing() && column->Changed()) typed.emplace_back(column->Name, column->Value());
  }
  row.Params["ID"].Value = row["ID"].Value();
  const Dataset::Hold still(row);
  if (row.Editing()) row.Cancel();
  row.Close();
  RunQuery(row);
  if (edits) row.Edit();
  // What was typed wins over the value just read, while untouched columns show what is stored now.
  for (const auto& [column, value] : typed) row[column].Set(value);
}
