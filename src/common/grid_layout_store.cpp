/*
 * Keeps values of a user as text in ROLEDATA and turns the column layout of a grid into XML and
 * back. A key from MakeGridRoleDataKey leads both ways: GridLayoutToXml gives the document that
 * UlozRoleData stores, and LoadRoleData returns it for ApplyGridLayoutXml. Stored widths lose the
 * zoom on the way out and regain it on the way in, so a layout saved at one zoom fits another. Two
 * further ways stand beside this: rows of SLOUPCEGRIDU for one window, and the tags of the fields.
 */
#include "common/grid_layout_store.h"

#include <QSysInfo>
#include <QXmlStreamReader>

#include "common/row_helpers.h"
#include "common/sql_execution.h"
#include "platform/house.h"
#include "services/records_service/service_gate.h"
#include "shell/base_window.h"
#include "shell/icon_message_windows.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// ---- values of the user

// Errors stay silent: a window that reports one asks for values itself.
static std::optional<QString> Stored(const QString& key) {
  // An id that is empty or no number becomes 0 through toInt and so counts as nobody signed in.
  if (CurrentUserId.toInt() == 0 || !MainSession().Connected()) return {};
  try {
    Query query;
    query.SetSql("select CDATA from ROLEDATA where IDXX = :ID and TYP = :TYP");
    query.Params["ID"].Value = CurrentUserId.toInt();
    query.Params["TYP"].Value = key;
    query.Open();
    // A row with an empty text still gives a value, and MakeKey takes that as proof that this
    // computer has an entry. Only a missing row, a missing user or connection, or an error gives
    // none.
    if (!query.Empty()) return query["CDATA"].Text();
  } catch (const Error&) {
  }
  return {};
}

// In the appeals program the role decides which appeals the user works on, so each role has its own values.
static QString MakeKey(const QString& names, KeyFor use) {
  // For the name "zoom", faculty F1 and program S the shared key is OIDENT_F1_ZOOM_S, and on
  // computer PC7 its own is PC7_OIDENT_F1_ZOOM_S. Stored rows are found by this text alone, so a
  // change of its form loses them.
  QString key = "OIDENT_" + CurrentFaculty + "_" + names.toUpper() + "_" + ProgramKind;
  if (ProgramKind == 'O') key += "_" + QString::number(CurrentRoleId);
  const QString own = QSysInfo::machineHostName().toUpper() + "_" + key;
  // Writing needs no query. Reading costs one, and after the first save under the own key it no
  // longer reaches the shared value.
  return use == KeyFor::Writing || Stored(own) ? own : key;
}

QString MakeRoleDataKey(const QString& name, KeyFor use) { return MakeKey(name, use); }
// The name of the parent is part of the key, so renaming either control cuts the grid off from its
// saved layouts.
QString MakeGridRoleDataKey(const TControl& grid, KeyFor use) { return grid.Parent ? MakeKey(grid.Parent->Name + "_" + grid.Name, use) : QString(); }
QString LoadRoleData(const QString& key) { return Stored(key).value_or(QString()); }

void UlozRoleData(const QString& value, const QString& key) {
  if (CurrentDbUser != CurrentLogin || CurrentUserId.toInt() == 0 || ProgramKind == 'Q') return;
  static bool failing = false;  // told once: the message is a window, too, which stores its own values when it closes
  try {
    Query query;
    query.SetSql("select IDXX, TYP, CDATA, KDY, KDO from ROLEDATA where IDXX = :ID and TYP = :TYP");
    query.Params["ID"].Value = CurrentUserId.toInt();
    query.Params["TYP"].Value = key;
    query.Open();
    // An unchanged value is not written again, so KDY and KDO go on telling of the last real
    // change.
    if (!query.Empty() && query["CDATA"].Text() == value) return;
    query.Empty() ? query.Insert() : query.Edit();
    query["IDXX"].Set(CurrentUserId.toInt());
    query["TYP"].Set(key);
    query["CDATA"].Set(value);
    query["KDY"].Set(Clock());
    query["KDO"].Set(CurrentDbUser);
    query.Post();
    failing = false;
  } catch (const Error& error) {
    // The exchange stands left of the || so that it runs in either case. It sets the flag before
    // ShowError opens its window, and the save made when that window closes then stays quiet. A
    // successful post arms the message again.
    const bool known = std::exchange(failing, true) || IsConnectionLost;
    IsConnectionLostError(error.Text);
    if (!known) ShowError("Chyba UlozRoleData " + error.Text);
  }
}

// ---- layouts of grids

// Widths are kept as they are without zoom.
static int PlainWidth(const DataGrid& grid, int width) { return qRound(width / GridZoomRatio(grid)); }
// At a ratio of 1.5 a stored 101 is shown as 152, and PlainWidth turns 152 back into 101.
static int ZoomedWidth(const DataGrid& grid, int width) { return qRound(width * GridZoomRatio(grid)); }

// Hidden only until the faculty begins to use the records service.
static bool HiddenForNow(const DataGrid& grid, const QString& field) {
  // Saving leaves this column out and applying passes over it, so a layout neither records it nor
  // changes it while it is hidden.
  return field == "DATUMVYPRAVENI" && grid.Name.compare("GDORUCENI", Qt::CaseInsensitive) == 0 && !IsSpslActive(CurrentFaculty);
}

QString GridLayoutToXml(TDBGrid& grid, const GridSort& sort) {
  QString document;
  QXmlStreamWriter xml(&document);
  xml.writeStartDocument();
  xml.writeStartElement("DBgridCols");
  xml.writeAttribute("kde", "parovani_poplatku");
  xml.writeAttribute("co", "poplatky");
  xml.writeAttribute("nastaveno_trideni", sort.Text);
  // Without a sort text the index is written as -1, whatever the caller passed.
  xml.writeAttribute("nastaveno_trideni_idx", QString::number(sort.Text.isEmpty() ? -1 : sort.Index));
  for (const GridColumn* column : grid.Columns()) {
    if (HiddenForNow(grid, column->FieldName)) continue;
    xml.writeStartElement("sloupec");
    // A column without a field goes by its title with "#" before it, the form that FindSaved looks
    // for. One with neither gets no name and is not matched on reading.
    if (const QString name = !column->FieldName.isEmpty() ? column->FieldName : column->Title().isEmpty() ? QString()
                                                                                                          : "#" + column->Title();
        !name.isEmpty()) xml.writeAttribute("nazev", name);
    xml.writeTextElement("poradi", QString::number(column->Index()));
    xml.writeTextElement("sirka", QString::number(PlainWidth(grid, column->Width())));
    xml.writeEndElement();
  }
  xml.writeEndDocument();
  return document;
}

// A -1 stands for a value that the document lacks or that is no number; ApplyGridLayoutXml then
// leaves that side of the column as it is.
struct SavedColumn {
  QString Name = {};
  int Position = -1, Width = -1;
};

static std::vector<SavedColumn> ReadLayout(const QString& document, const QString& key, GridSort& sort) {
  QXmlStreamReader xml(document);
  std::vector<SavedColumn> columns;
  QStringList unknown;
  xml.readNextStartElement();
  const QXmlStreamAttributes root = xml.attributes();
  sort = { root.value("nastaveno_trideni").toString(), root.value("nastaveno_trideni_idx").toInt() };
  while (xml.readNextStartElement()) {
    SavedColumn& column = columns.emplace_back();
    column.Name = xml.attributes().value("nazev").toString();
    while (xml.readNextStartElement()) {
      // This leaves the reader on the closing tag, so the inner loop goes on with the next element
      // of the same column.
      const QString name = xml.name().toString(), text = xml.readElementText(QXmlStreamReader::SkipChildElements);
      bool number = false;
      const int value = text.toInt(&number);
      if (name == "poradi") {
        column.Position = number ? value : -1;
      } else if (name == "sirka") {
        column.Width = number ? value : -1;
      } else if (name != "trideni") {
        unknown << name;
      } else if (!text.isEmpty()) {
        // A sort text inside a column replaces the one of the root, and the last such column wins.
        // The index stays that of the root.
        sort.Text = text;
      }
    }
  }
  if (xml.hasError()) {  // as if nothing were saved
    sort = {};
    return {};
  }
  for (const QString& name : unknown) ShowMsg("Neznámý XML prvek \"" + name + "\" v \"" + key + "\" nebude zpracován.");
  return columns;
}

static GridColumn* FindSaved(DataGrid& grid, const QString& name) {
  if (name.isEmpty()) return nullptr;
  for (GridColumn* column : grid.Columns()) {
    // Must build the name just as GridLayoutToXml does: "#Note" finds the column without a field
    // whose title is Note. Case matters here.
    if (name == (column->FieldName.isEmpty() ? "#" + column->Title() : column->FieldName)) return column;
  }
  return nullptr;
}

GridSort ApplyGridLayoutXml(TDBGrid& grid, const QString& document, const QString& key) {
  GridSort sort;
  if (document.isEmpty()) return sort;
  // Positions count from 0. With five columns the last is 4, and an entry saved at 5 in a wider
  // grid is skipped as a whole, its width included.
  const int last = int(grid.Columns().size()) - 1;
  for (const SavedColumn& saved : ReadLayout(document, key, sort)) {
    GridColumn* column = FindSaved(grid, saved.Name);
    if (!column || saved.Position > last || HiddenForNow(grid, saved.Name)) continue;
    if (saved.Width >= 0 && column->Width() > 0) column->SetWidth(ZoomedWidth(grid, saved.Width));  // what the design hides stays hidden
    if (saved.Position >= 0) column->SetIndex(saved.Position);
  }
  // Comes after the widths, so a saved width of 0 hides its column just as a designed one does.
  for (GridColumn* column : grid.Columns()) {
    if (column->Width() == 0) column->SetVisible(false);
  }
  return sort;
}

bool LayoutCovers(const QString& document, const QStringList& fields) {
  GridSort sort;
  const std::vector<SavedColumn> columns = ReadLayout(document, {}, sort);
  // An empty or unreadable document covers everything, since nothing saved means that no field is
  // missing from it. Otherwise each field needs an entry with a width, and case does not matter.
  return columns.empty() || std::all_of(fields.begin(), fields.end(), [&](const QString& field) {
           return std::any_of(columns.begin(), columns.end(), [&](const SavedColumn& column) { return column.Width >= 0 && column.Name.compare(field, Qt::CaseInsensitive) == 0; });
         });
}

// ---- widths of one window

static const char* const ownColumns = "OIDENT = :ID and FORMULAR = :FORM and GRID = :GRID";

// The keys of the map are the parameter names in ownColumns, so a new condition there needs an
// entry here. Upper case on saving and loading makes the rows match.
static QVariantMap OwnerOf(const QString& formName, const DataGrid& grid) {
  return { { "ID", CurrentUserId.toInt() }, { "FORM", formName.toUpper() }, { "GRID", grid.Name.toUpper() } };
}

void SaveGridColumnsToDb(const QString& formName, DataGrid& grid) {
  // Commit is reached only when the deletion and each insertion succeeded. The early returns pass
  // it by, so this function does not commit a half-written set.
  DbTransaction together;
  if (!DeleteRows("SLOUPCEGRIDU", { ownColumns, OwnerOf(formName, grid) }, false)) return;
  for (const GridColumn* column : grid.Columns()) {
    const QVariantMap row = { { "OIDENT", CurrentUserId.toInt() }, { "FORMULAR", formName.toUpper() }, { "GRID", grid.Name.toUpper() }, { "POLE", column->FieldName.toUpper() }, { "SIRKA", PlainWidth(grid, column->Width()) }, { "PORADI", column->Index() } };
    if (!InsertRow({ .Table = "SLOUPCEGRIDU", .Values = row })) return;
  }
  together.Commit();
}

void LoadGridColumnsFromDb(const QString& formName, DataGrid& grid) {
  Query query;
  query.SetSql(QString("select POLE, SIRKA from SLOUPCEGRIDU where ") + ownColumns + " order by PORADI");
  const QVariantMap values = OwnerOf(formName, grid);
  for (auto value = values.begin(); value != values.end(); ++value) query.Params[value.key()].Value = value.value();
  if (!ExecQuery(query, { .ShowError = false })) return;
  for (; !query.Eof(); query.Next()) {
    // Only the widths come back; PORADI merely orders the rows. A row whose column is gone is
    // passed over.
    if (GridColumn* column = grid.FindColumn(query["POLE"].Text())) column->SetWidth(ZoomedWidth(grid, query["SIRKA"].AsInt()));
  }
}

void SaveColumnWidthsToTags(DataGrid& grid) {
  for (GridColumn* column : grid.Columns()) {
    // Tags take the width as shown, without the conversion of the stored layouts, so saving and
    // restoring belong to the same zoom.
    if (Field* field = column->Data()) field->Tag = column->Width();
  }
}

void RestoreColumnWidthsFromTags(DataGrid& grid) {
  for (GridColumn* column : grid.Columns()) {
    // A tag of 0 counts as nothing saved, and the column keeps its present width.
    if (const Field* field = column->Data(); field && field->Tag > 0) column->SetWidth(field->Tag);
  }
}
