/*
 * Reads and writes two rows per user and code table: the window with its grid layout in
 * TABSPARAMGRID and the last filter in FILTRCISELNIK. Both savers describe their row as a KeptRow
 * and leave the choice between insert, update and nothing to Keep. The layout travels as three
 * parallel star-separated texts, which GetGridLayoutStrings builds from the grid and
 * GetFieldLayoutWidths and ApplyFieldOrder take apart again. The n-th entry of each text belongs
 * to the same column, so the three must be changed together.
 */
#include "domain/codelists/picker_settings.h"

#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

namespace {
struct KeptRow {
  QString Table = {};
  // Key finds the row, Values are compared with the stored ones, and Stamps are written along with
  // them. A column belongs in one map only.
  QVariantMap Key = {}, Values = {}, Stamps = {};  // by column; a change of the stamps alone is none
  QString PrepareCaption = {}, SaveCaption = {};
};
}  // namespace

// Writes only what is different: this happens at every closing of the picker.
static void Keep(const KeptRow& row) {
  QStringList condition, changes;
  for (const QString& column : row.Key.keys()) condition << column + " = :" + column;
  QVariantMap all = row.Values;
  all.insert(row.Stamps);
  // Built before the key joins the map, so the update does not set the key columns, while their
  // values are still bound for its condition.
  for (const QString& column : all.keys()) changes << column + " = :" + column;
  all.insert(row.Key);
  const QString where = " where " + condition.join(" and ");
  Attempt([&] {
    QueryRows saved =
        Rows("select " + row.Values.keys().join(", ") + " from " + row.Table + where, row.Key, row.PrepareCaption);
    // Compared as texts, so that a number column can be held against an int: 640 matches "640".
    const auto unchanged = [&](const QString& column) { return saved[column].Text() == row.Values[column].toString(); };
    if (saved.Empty()) {
      // The column names serve as parameter names too: for A and B this gives "(A, B) values (:A,
      // :B)".
      Change("insert into " + row.Table + " (" + all.keys().join(", ") + ") values (:" + all.keys().join(", :") + ")",
             all, row.SaveCaption);
    } else if (!std::all_of(row.Values.keyBegin(), row.Values.keyEnd(), unchanged)) {
      Change("update " + row.Table + " set " + changes.join(", ") + where, all, row.SaveCaption);
    }
  });
}

// ---- size, place and columns

std::optional<PickerLayout> LoadCodeListWindowSettings(TForm& form, const QString& table, QSize designedSize) {
  Query saved;
  saved.SetSql(R"(
    select FORMW, FORMH, FORMT, FORML, PORADI, SIRKA, SIRKAGRID from TABSPARAMGRID
     where TABULKA = :NAME and OIDENT = :USER_ID)",
               { { "NAME", table }, { "USER_ID", CurrentUserId.toInt() } });
  if (!ExecQuery(saved, { .Caption = "Chyba při načítání nastavení tabulky číselníku" })) return {};
  if (saved.Empty()) return {};
  const QRect desktop = DesktopArea();
  QSize size(saved["FORMW"].AsInt(), saved["FORMH"].AsInt());
  QPoint place(saved["FORML"].AsInt(), saved["FORMT"].AsInt());
  // The window must not be larger than the desktop, and its corner must keep more than 40 pixels
  // from the far edge: on a width of 1920 a left of 1879 passes and 1880 does not.
  const bool fits = size.width() <= desktop.width() && size.height() <= desktop.height() &&
                    std::abs(place.x()) < desktop.width() - 40 && std::abs(place.y()) < desktop.height() - 40;
  if (!fits) {  // saved on a larger screen
    size = designedSize;
    // Centres the designed size: on a desktop of 1920 x 1080 from 0, 0 the centre is 959, 539, so
    // a window of 800 x 600 starts at 559, 239. The saved columns are still used.
    place = QRect(desktop.center() - QPoint(size.width(), size.height()) / 2, size).topLeft();
  }
  form.SetSize(size.width(), size.height());
  form.SetPosition(place.x(), place.y());
  return PickerLayout{ saved["PORADI"].Text(), saved["SIRKA"].Text(), saved["SIRKAGRID"].Text() };
}

void SaveCodeListWindowSettings(const TForm& form, const QString& table, const PickerLayout& layout) {
  Keep({ .Table = "TABSPARAMGRID",
         .Key = { { "TABULKA", table }, { "OIDENT", CurrentUserId.toInt() } },
         .Values = { { "FORMW", form.Width() },
                     { "FORMH", form.Height() },
                     { "FORMT", form.Top() },
                     { "FORML", form.Left() },
                     { "PORADI", layout.FieldOrder },
                     { "SIRKA", layout.DisplayWidths },
                     { "SIRKAGRID", layout.ColumnWidths } },
         .PrepareCaption = "Chyba při přípravě ukládání nastavení tabulky číselníku",
         .SaveCaption = "Chyba při ukládání nastavení tabulky číselníku" });
}

void GetGridLayoutStrings(DataGrid& grid, PickerLayout& layout) {
  const std::vector<GridColumn*> columns = grid.Columns();
  // Leaves the layout untouched when there is nothing to read, so what was loaded earlier is not
  // replaced by empty texts.
  if (columns.empty() || !grid.Data() || !grid.Data()->Active()) return;
  // The leading star puts every name between two stars, which the search in GetFieldLayoutWidths
  // relies on.
  layout = { "*", "*", "*" };
  for (const GridColumn* column : columns) {
    const Field* field = column->Data();
    layout.FieldOrder += column->FieldName.toUpper() + "*";
    layout.DisplayWidths += QString::number(field ? field->DisplayWidth : 0) + "*";
    // Divided by the scale of the window, so that the width fits any zoom later: 120 at 1.5 is
    // kept as 80.
    layout.ColumnWidths += QString::number(qRound(column->Width() / (grid.Owner ? grid.Owner->Scale() : 1))) + "*";
  }
}

FieldWidths GetFieldLayoutWidths(const QString& field, const PickerLayout& layout) {
  // The stars keep NAZEV from being found inside ANAZEV. In "*KOD*NAZEV*" the name NAZEV is found
  // at 4, one star stands before it, the ordinal is 2, and section 2 of "*10*50*" is 50. A missing
  // or unreadable width becomes 0.
  const int place = int(layout.FieldOrder.indexOf("*" + field.toUpper() + "*"));
  if (place < 0) return {};
  const int ordinal = int(layout.FieldOrder.left(place).count('*')) + 1;
  return { layout.DisplayWidths.section('*', ordinal, ordinal).toInt(),
           layout.ColumnWidths.section('*', ordinal, ordinal).toInt() };
}

void ApplyFieldOrder(DataGrid& grid, const PickerLayout& layout) {
  int place = 0;
  // Columns are placed from the left, so a later move does not disturb those already placed. The
  // first name without a column ends the ordering, and the rest stay where they are.
  for (const QString& field : layout.FieldOrder.split('*', Qt::SkipEmptyParts)) {
    GridColumn* column = grid.FindColumn(field);
    if (!column) return;
    column->SetIndex(place++);
  }
}

// ---- the filter

static QVariantMap FilterKey(const QString& table) {
  // Shared by loading and saving, so both mean the same row: the filter is kept apart for each
  // user, role row, agenda and code table.
  return { { "FOIDENT", CurrentUserId.toInt() },
           { "FIDXX", RoleRowId },
           { "APLIKACE", QString(AgendaLetter()) },
           { "CISELNIK", table } };
}

std::optional<PickerFilter> LoadPickerFilter(const QString& table) {
  Query saved;
  saved.SetSql(R"(
    select * from FILTRCISELNIK
     where FOIDENT = :FOIDENT and FIDXX = :FIDXX and APLIKACE = :APLIKACE and CISELNIK = :CISELNIK)",
               FilterKey(table));
  if (!OpenQuery(saved) || saved.Empty()) return {};
  // Filled by position, so the order has to follow the members of PickerFilter.
  return PickerFilter{
    saved["AKTIVNI"].AsFlag(),         saved["KOD"].Text(),           saved["NAZEV"].Text(),
    saved["POLOZKA3"].Text(),          saved["PRESNASHODA"].AsFlag(), saved["NEPLATNEZAZNAMY"].AsFlag(),
    saved["NEJPOUZIVANEJSI"].AsFlag(), saved["VSECHNY"].AsFlag()
  };
}

void SavePickerFilter(const QString& table, const PickerFilter& given) {
  // A filter that is not to be remembered is stored as a blank one: the code "12" with Active off
  // leaves AKTIVNI "N" and an empty KOD. The row stays, and PrepareFilters can tell it from no row
  // at all.
  const PickerFilter filter = given.Active ? given : PickerFilter();
  const auto flag = [](bool on) { return QString(on ? "A" : "N"); };
  Keep({ .Table = "FILTRCISELNIK",
         .Key = FilterKey(table),
         .Values = { { "AKTIVNI", flag(filter.Active) },
                     { "KOD", filter.Code },
                     { "NAZEV", filter.Name },
                     { "POLOZKA3", filter.Third },
                     { "FAKULTA", QString() },
                     { "PRESNASHODA", flag(filter.ExactMatch) },
                     { "NEPLATNEZAZNAMY", flag(filter.AlsoInvalid) },
                     { "NEJPOUZIVANEJSI", flag(filter.MostUsed) },
                     { "VSECHNY", flag(filter.AllRows) } },
         .Stamps = { { "XDT", Clock() }, { "XKDO", CurrentDbUser } } });
}
