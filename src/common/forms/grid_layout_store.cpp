/*
 * Keeps what a user changed in windows as rows of ROLEDATA, one text for each user and key.
 * MakeKey chooses the key, Stored reads and UlozRoleData writes. The layout of a grid travels as
 * XML: GridLayoutToXml writes it without zoom, ReadLayout parses it into SavedLayout, and
 * ApplyGridLayoutXml puts it on the grid at the present zoom. Apart from that, SLOUPCEGRIDU holds
 * widths for a named window, and the tags of fields hold widths for the time the fields exist.
 */
#include "common/forms/grid_layout_store.h"

#include <QFile>
#include <QXmlStreamReader>

#include "common/program_kind.h"
#include "common/sql/code_table_columns.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "platform/house.h"
#include "shell/base_window.h"
#include "shell/icon_message_windows.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"
#include "shell/session_state.h"

// ---- values of the user

// Errors stay silent: a window that reports one asks for values itself.
static std::optional<QString> Stored(const QString& key) {
  // No user, no connection, no row and an error all give nothing, whereas a stored empty text is a
  // value. MakeKey needs that difference to tell whether this computer has a row.
  if (CurrentUserId.toInt() == 0 || !MainSession().Connected()) return {};
  try {
    Query query;
    query.SetSql("select CDATA from ROLEDATA where IDXX = :ID and TYP = :TYP");
    query.Params["ID"].Value = CurrentUserId.toInt();
    query.Params["TYP"].Value = key;
    query.Open();
    if (!query.Empty()) return query["CDATA"].Text();
  } catch (const Error&) {
  }
  return {};
}

// In the appeals program the role decides which appeals the user works on, so each role has its own values.
static QString MakeKey(const QString& names, KeyFor use) {
  QString key = "OIDENT_" + CurrentFaculty + "_" + names.toUpper() + "_" + AgendaLetter();
  if (RunningProgram == 'O') key += "_" + QString::number(CurrentRoleId);
  // The computer's name goes in front of the shared key, so both differ only in that prefix.
  const QString own = GetComputerNameText().toUpper() + "_" + key;
  // For writing, the test ends at once without a query. For reading, each key costs one query
  // before the value itself is read.
  return use == KeyFor::Writing || Stored(own) ? own : key;
}

QString MakeRoleDataKey(const QString& name, KeyFor use) { return MakeKey(name, use); }
QString MakeGridRoleDataKey(const TControl& grid, KeyFor use) {
  // The parent's name keeps apart grids of the same name in different windows. A grid without a
  // parent has no key.
  return grid.Parent ? MakeKey(grid.Parent->Name + "_" + grid.Name, use) : QString();
}
QString LoadRoleData(const QString& key) { return Stored(key).value_or(QString()); }

void UlozRoleData(const QString& value, const QString& key) {
  if (CurrentDbUser != CurrentLogin || CurrentUserId.toInt() == 0 || RunningProgram == 'Q') return;
  static bool failing = false;  // told once: the message is a window, too, which stores its own values when it closes
  try {
    Query query;
    query.SetSql("select IDXX, TYP, CDATA, KDY, KDO from ROLEDATA where IDXX = :ID and TYP = :TYP");
    query.Params["ID"].Value = CurrentUserId.toInt();
    query.Params["TYP"].Value = key;
    query.Open();
    // An unchanged value is not written, so KDY and KDO keep telling of the last real change.
    if (!query.Empty() && query["CDATA"].Text() == value) return;
    query.Empty() ? query.Insert() : query.Edit();
    query["IDXX"].Set(CurrentUserId.toInt());
    query["TYP"].Set(key);
    query["CDATA"].Set(value);
    query["KDY"].Set(Clock());
    query["KDO"].Set(CurrentDbUser);
    query.Post();
    // After a success the next failure is reported again.
    failing = false;
  } catch (const Error& error) {
    const auto* refused = dynamic_cast<const DbError*>(&error);
    if (refused && refused->Ora == 1) return;  // another program of the same user has just stored its own
    // The flag is set before ShowError opens its window, so that a failure while that window
    // stores its values stays silent. Nothing is shown either when the connection was already
    // known to be lost.
    const bool known = std::exchange(failing, true) || IsConnectionLost;
    IsConnectionLostError(error.Text);
    if (!known) ShowError("Chyba UlozRoleData " + error.Text);
  }
}

// ---- layouts of grids

// Widths are kept as they are without zoom.
static int PlainWidth(const DataGrid& grid, int width) { return qRound(width / GridZoomRatio(grid)); }
// The reverse of PlainWidth: at a ratio of 1.5 a width of 150 is saved as 100 and comes back as
// 150. Rounding may shift other widths by a pixel.
static int ZoomedWidth(const DataGrid& grid, int width) { return qRound(width * GridZoomRatio(grid)); }

// Hidden only until the faculty begins to use the records service.
static bool HiddenForNow(const DataGrid& grid, const QString& field, bool checkOutage = false) {
  // Concerns this one column of this one grid; saving and applying both skip it, so its place and
  // width are left alone meanwhile.
  return field == "DATUMVYPRAVENI" && grid.Name.compare("GDORUCENI", Qt::CaseInsensitive) == 0 &&
         !IsSpslActive(CurrentFaculty, checkOutage);
}

// Returns an empty name for a column without field and title: nothing tells it from another such column.
static QString NameOf(const GridColumn& column) {
  // A column with only a title goes by "#" and that title, so a changed title no longer matches
  // what was saved.
  return column.FieldName.isEmpty() && !column.Title().isEmpty() ? "#" + column.Title() : column.FieldName;
}

QString GridLayoutToXml(TDBGrid& grid, const GridSort& sort) {
  QString document;
  QXmlStreamWriter xml(&document);
  xml.writeStartDocument();
  xml.writeStartElement("DBgridCols");
  // ReadLayout does not look at this attribute or the next; of the root it reads only the two
  // about sorting.
  xml.writeAttribute("kde", "parovani_poplatku");
  xml.writeAttribute("co", "poplatky");
  xml.writeAttribute("nastaveno_trideni", sort.Text);
  // Without a sort text the index is written as -1, the same value that ReadLayout gives for a
  // missing number.
  xml.writeAttribute("nastaveno_trideni_idx", QString::number(sort.Text.isEmpty() ? -1 : sort.Index));
  for (const GridColumn* column : grid.Columns()) {
    if (NameOf(*column).isEmpty() || HiddenForNow(grid, column->FieldName, true)) continue;
    xml.writeStartElement("sloupec");
    xml.writeAttribute("nazev", NameOf(*column));
    xml.writeTextElement("poradi", QString::number(column->Index()));
    xml.writeTextElement("sirka", QString::number(PlainWidth(grid, column->Width())));
    xml.writeEndElement();
  }
  // Also closes the root element, which is still open here.
  xml.writeEndDocument();
  return document;
}

namespace {
struct SavedLayout {
  struct Column {
    QString Name = {};
    int Position = -1, Width = -1;
  };
  GridSort Sort = {};
  std::vector<Column> Columns = {};
  QStringList Unknown = {};  // elements that this program does not know
};
}  // namespace

static SavedLayout ReadLayout(const QString& document) {
  const auto number = [](const QString& text) {
    bool valid = false;
    const int value = text.toInt(&valid);
    // -1 stands for missing or unreadable; ApplyGridLayoutXml then leaves that position or width
    // unchanged.
    return valid ? value : -1;
  };
  SavedLayout layout;
  QXmlStreamReader xml(document);
  xml.readNextStartElement();
  const QXmlStreamAttributes root = xml.attributes();
  layout.Sort = { root.value("nastaveno_trideni").toString(), number(root.value("nastaveno_trideni_idx").toString()) };
  while (xml.readNextStartElement()) {
    SavedLayout::Column& column = layout.Columns.emplace_back();
    column.Name = xml.attributes().value("nazev").toString();
    while (xml.readNextStartElement()) {
      // Reads to the end of this element, so the inner loop can go on with the next one beside it.
      const QString name = xml.name().toString(), text = xml.readElementText(QXmlStreamReader::SkipChildElements);
      if (name == "poradi") {
        column.Position = number(text);
      } else if (name == "sirka") {
        column.Width = number(text);
      } else if (name != "trideni") {
        layout.Unknown << name;
      } else if (!text.isEmpty()) {
        // A sort text inside a column replaces the one from the root; the last that is not empty
        // wins.
        layout.Sort.Text = text;
      }
    }
  }
  return xml.hasError() ? SavedLayout() : layout;  // as if nothing were saved
}

static GridColumn* FindSaved(DataGrid& grid, const QString& name) {
  const std::vector<GridColumn*> columns = grid.Columns();
  const auto found = std::find_if(columns.begin(), columns.end(), [&](const GridColumn* column) {
    // Without the first test, an empty saved name would match the first column that has neither
    // field nor title.
    return !name.isEmpty() && NameOf(*column).compare(name, Qt::CaseInsensitive) == 0;
  });
  return found == columns.end() ? nullptr : *found;
}

static void ExportForDebugging(const QString& document, const QString& key) {
  // Writes only for a debug account with a folder set, and only for keys with one of the two names
  // below.
  if (!IsDebugAccount() || Settings().DebugFolder.isEmpty()) return;
  if (!key.contains("GSTAZ") && !key.contains("GUPPRILOHA")) return;
  QFile file(Settings().DebugFolder + "NactiFormatDBgridu_" + KeepFileNameChars(key) + ".xml");
  if (file.open(QIODevice::WriteOnly)) file.write(document.toUtf8());
}

GridSort ApplyGridLayoutXml(TDBGrid& grid, const QString& document, const QString& key) {
  if (document.isEmpty()) return {};
  const SavedLayout layout = ReadLayout(document);
  ExportForDebugging(document, key);
  const int last = int(grid.Columns().size()) - 1;
  const bool keepsHidden =
      !dynamic_cast<TCRDBGrid*>(&grid);  // there a column without width is one that the design hides
  for (const SavedLayout::Column& saved : layout.Columns) {
    GridColumn* column = FindSaved(grid, saved.Name);
    // A position beyond the last column drops the saved width as well. So do names that the grid
    // no longer has.
    if (!column || saved.Position > last || HiddenForNow(grid, saved.Name)) continue;
    // Where hidden columns are kept, one whose width is 0 does not get a saved width, as that
    // would bring it back.
    if (saved.Width >= 0 && (column->Width() > 0 || !keepsHidden)) column->SetWidth(ZoomedWidth(grid, saved.Width));
    if (saved.Position >= 0) column->SetIndex(saved.Position);
  }
  // Runs after all widths are set, so it also hides a column whose saved width is 0.
  for (GridColumn* column : grid.Columns()) {
    if (keepsHidden && column->Width() == 0) column->SetVisible(false);
  }
  // The messages come when the layout is already in place; unknown elements do not stop it.
  for (const QString& name : layout.Unknown)
    ShowMsg("Neznámý XML prvek \"" + name + "\" v \"" + key + "\" nebude zpracován.");
  return layout.Sort;
}

bool LayoutCovers(const QString& document, const QStringList& fields) {
  QStringList known;
  const SavedLayout layout = ReadLayout(document);
  for (const SavedLayout::Column& column : layout.Columns) {
    if (column.Width >= 0) known << column.Name;
  }
  // A document that is empty or damaged has no columns after ReadLayout and counts as covering.
  // Otherwise each field needs a saved width of 0 or more; a column saved without a readable one
  // is not known.
  return layout.Columns.empty() || std::all_of(fields.begin(), fields.end(), [&](const QString& field) {
           return known.contains(field, Qt::CaseInsensitive);
         });
}

// ---- widths of one window

static void SetOwner(Query& query, const QString& formName, const DataGrid& grid) {
  // Form and grid are in capitals both when saving and when loading, so the case of the names does
  // not matter.
  query.Params["ID"].Value = CurrentUserId.toInt();
  query.Params["FORM"].Value = formName.toUpper();
  query.Params["GRID"].Value = grid.Name.toUpper();
}

void SaveGridColumnsToDb(const QString& formName, DataGrid& grid) {
  // The old rows are deleted and new ones inserted in one transaction; Commit comes only after the
  // last column.
  DbTransaction together;
  Query query;
  query.SetSql("delete from SLOUPCEGRIDU where OIDENT = :ID and FORMULAR = :FORM and GRID = :GRID");
  SetOwner(query, formName, grid);
  query.Execute();
  query.SetSql(
      R"(
        insert into SLOUPCEGRIDU (OIDENT, FORMULAR, GRID, POLE, SIRKA, PORADI)
        values (:ID, :FORM, :GRID, :POLE, :SIRKA, :PORADI))");
  // ID, FORM and GRID keep the values set for the delete; only the other three change with each
  // column.
  for (const GridColumn* column : grid.Columns()) {
    query.Params["POLE"].Value = column->FieldName.toUpper();
    query.Params["SIRKA"].Value = PlainWidth(grid, column->Width());
    query.Params["PORADI"].Value = column->Index();
    query.Execute();
  }
  together.Commit();
}

void LoadGridColumnsFromDb(const QString& formName, DataGrid& grid) {
  Query query;
  query.SetSql(
      "select POLE, SIRKA from SLOUPCEGRIDU where OIDENT = :ID and FORMULAR = :FORM and GRID = :GRID order by PORADI");
  SetOwner(query, formName, grid);
  // A failure is not shown, and the grid keeps the widths it has.
  if (!ExecQuery(query, { .ShowError = false })) return;
  for (; !query.Eof(); query.Next()) {
    // Only widths are restored; PORADI orders the rows but moves no column. Saved fields without a
    // column are passed over.
    if (GridColumn* column = grid.FindColumn(query["POLE"].Text()))
      column->SetWidth(ZoomedWidth(grid, query["SIRKA"].AsInt()));
  }
}

void SaveColumnWidthsToTags(DataGrid& grid) {
  for (GridColumn* column : grid.Columns()) {
    // This is the width as shown, zoom included, unlike in the database. It has to be stored
    // before other widths are loaded, or the design's are lost.
    if (Field* field = column->Data()) field->Tag = column->Width();
  }
}

void RestoreColumnWidthsFromTags(DataGrid& grid) {
  for (GridColumn* column : grid.Columns()) {
    // A tag of 0 counts as nothing saved, so that column keeps its width.
    if (const Field* field = column->Data(); field && field->Tag > 0) column->SetWidth(field->Tag);
  }
}
