/*
 * Writes the rows of a dataset into a spreadsheet, and shows a DBF file in a window that can save
 * it the same way. The window copies the loaded file into its own memory table, which feeds both
 * the grid and the export, so the file is not read again for saving. Opening another file rebuilds
 * the columns and rows of that table. ShowDbfViewer is the way in, with a given file or with the
 * file dialog.
 */
#include "domain/reports/dbase_viewer.h"

#include "domain/reports/excel_writer.h"
#include "platform/data/memory_table.h"
#include "platform/files/dbf_table.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// ---- any dataset as a spreadsheet

static void WriteField(TFTiskXLS& sheet, SheetPlace place, const Field& field) {
  // The cell of a null or binary value stays untouched.
  if (field.IsNull() || field.Type == DataType::Blob) return;
  if (field.Type == DataType::Number) return sheet.WriteNumber(place, field.DisplayText());
  if (field.Type == DataType::Date) return sheet.WriteDate(place, field.AsDate(), field.Text());
  sheet.Vypis_Excel(place, field.Text());
}

bool ExportDatasetToExcel(Dataset& data, const ExcelExport& options) {
  // The dialog opens only without a given name, and an empty optional means that the user gave up;
  // nothing has been created by then.
  const std::optional<QString> path = options.FileName.isEmpty() ? ChooseExcelFile() : options.FileName;
  if (!path) return false;
  TFTiskXLS sheet;
  sheet.FileName = *path;
  // Must be set before the first cell is written, because the writer decides text or number cell
  // by cell.
  sheet.Apostrof = options.AllText;
  sheet.String_na_Cislo = options.NumbersFromText;
  sheet.WorkB.SetSheetName("Sestava");
  const std::vector<Field*> fields = data.Fields();
  for (const Field* field : fields) sheet.AddColumn(field->Label.isEmpty() ? field->Name : field->Label);
  for (int row = 0; row < data.Count(); ++row) {
    // The field pointers taken before the loop read whichever row is current, so this scope must
    // last until the row is written.
    const Dataset::RowScope at(data, row);
    // Rows and columns of the sheet count from 1 and the captions fill row 1: record 0 goes to row
    // 2, field 0 to column 1.
    for (size_t i = 0; i < fields.size(); ++i) WriteField(sheet, { row + 2, int(i) + 1 }, *fields[i]);
  }
  sheet.Done_excel(false);
  return true;
}

// ---- the viewer

namespace {
// The grid shows rows_ through source_. OpenDbfFile fills them, and BXLSsave stays disabled until
// a file has been loaded.
struct TFTiskDBF : TVanteroForm {
  UI(TDBGrid, DBGUkazka)
  UI(TLabel, Lpozor)
  UI(TCheckBox, cbApostrof)
  UI(TButton, BSoubor, BXLSsave, BitBtn1)
  TFTiskDBF();
  void OpenDbfFile(const QString& fileName);
  void BSouborClick(TComponent*);

 private:
  void BXLSsaveClick(TComponent*);
  MemoryTable rows_;
  DataSource source_{ &rows_ };
};
}  // namespace

TFTiskDBF::TFTiskDBF() : TVanteroForm("FTiskDBF", "Prohlížení DBF souborů") {
  Body({ Fill(DBGUkazka), Row({ cbApostrof("o&apostrofovat"), Spring, Lpozor(kSheetLimitWarning) }),
         Buttons({ BSoubor("&Soubor") }, { BXLSsave("Ulož do &XLS"), BitBtn1("&Zmiz") }) },
       860, 540);
  BSoubor.SetHint("Výběr nového souboru k zobrazení");
  DBGUkazka.SetText("Vyberte soubor k prohlížení.");
  AsksAtEscape = false;
  BXLSsave.SetEnabled(false);
  ON(BSoubor, Click);
  ON(BXLSsave, Click);
}

// Types that are not listed here are shown as text, and so are numeric columns that HoldsNumbers
// turns down.
static DataType TypeOf(const DbfField& field) {
  if (QByteArray("NFIBY").contains(field.Type)) return DataType::Number;
  return field.Type == 'D' || field.Type == 'T' ? DataType::Date : field.Type == 'M' ? DataType::Memo : DataType::Text;
}

// A foreign file may hold anything in a numeric field, asterisks for an overflow too: such a column is shown as text.
static bool HoldsNumbers(const DbfTable& table, int field) {
  // Stops at the first value that is not a number. Blank values do not count against the column,
  // so one with nothing but blanks remains numeric.
  bool isNumber = true;
  for (int record = 0; isNumber && record < table.Count(); ++record) {
    if (const QString text = table.Text(record, field); !text.isEmpty()) text.toDouble(&isNumber);
  }
  return isNumber;
}

// The file is loaded before anything is cleared: when Load throws, the window keeps the rows it
// showed before.
void TFTiskDBF::OpenDbfFile(const QString& fileName) {
  const DbfTable table = DbfTable::Load(fileName);
  DBGUkazka.SetText({});
  // The grid is detached while the table is rebuilt, so that it does not draw from fields that are
  // being removed; it is attached again after Open.
  DBGUkazka.SetDataSource(nullptr);
  rows_.Close();
  rows_.ClearFields();
  const int count = int(table.Fields().size());
  for (int i = 0; i < count; ++i) {
    const DbfField& field = table.Fields()[i];
    const DataType type = TypeOf(field) == DataType::Number && !HoldsNumbers(table, i) ? DataType::Text : TypeOf(field);
    Field& column = rows_.AddField(QString("POLE%1").arg(i + 1), type);  // a file may hold one name twice
    column.Label = field.Name;
    // Keeps narrow columns readable and wide ones from filling the grid: size 3 is shown as 11,
    // size 100 as 30.
    column.DisplayWidth = type == DataType::Memo ? 30 : std::clamp(field.Size, 11, 30);
  }
  for (int record = 0; record < table.Count(); ++record) {
    // The values must come in the order in which the fields were added above.
    QVariantList values;
    for (int i = 0; i < count; ++i) values << table.Text(record, i);
    rows_.Append(values);
  }
  rows_.Open();
  rows_.First();
  DBGUkazka.SetDataSource(&source_);
  BXLSsave.SetEnabled(true);
}

// Also called directly by ShowDbfViewer. A cancelled dialog leaves the window as it was.
void TFTiskDBF::BSouborClick(TComponent*) {
  TOpenDialog dialog;
  dialog.Title = "Otevření DBF souboru";
  dialog.Filter = "DBF soubor|*.DBF|Libovolný soubor|*.*";
  dialog.DefaultExt = "dbf";
  dialog.InitialDir = DocumentsDir;
  if (dialog.Execute()) OpenDbfFile(dialog.FileName);
}

void TFTiskDBF::BXLSsaveClick(TComponent*) {
  try {
    // NumbersFromText stays false, so text columns remain text even when the box is not ticked. A
    // cancelled file choice returns false and needs no message.
    ExportDatasetToExcel(rows_, { .AllText = cbApostrof.Checked() });
  } catch (const Error&) {  // the writer has shown the reason
    ShowMsg("Nezdařilo se ukládání dat do souboru Excelu!");
  }
}

// A file that cannot be opened is reported first, and the window then appears anyway, so the user
// can pick another.
void ShowDbfViewer(const QString& fileName) {
  TFTiskDBF window;
  try {
    fileName.isEmpty() ? window.BSouborClick(nullptr) : window.OpenDbfFile(fileName);
  } catch (const Error& error) {
    ShowMsg(error.Text);
  }
  window.ShowModal();
}

static const Picture picture("FTiskDBF", [](const QString& fileName) {
  auto* window = new TFTiskDBF;
  if (!fileName.isEmpty()) window->OpenDbfFile(fileName);
  return window;
});
