/*
 * Asks the user for files, a folder, a colour or a font through Qt's dialogs. Execute() does what
 * all of them need and then hands over to AtDialog, if set, or to the Ask() of the concrete type.
 * The fields of the dialog object preset what is shown and take the answer; a cancelled dialog
 * leaves them as they were.
 */
#include "platform/ui/dialogs.h"

#include <QColorDialog>
#include <QDir>
#include <QFileDialog>
#include <QFontDialog>
#include <QHeaderView>
#include <QTreeView>

#include "platform/data/session.h"
#include "platform/sql/read_ahead.h"
#include "platform/ui/hub.h"

// The parent of the dialogs. Without a visible active form it is null and the dialog stands alone.
static QWidget* Above() {
  const TForm* form = Hub::The().Active;
  return form && form->Visible() ? form->Widget() : nullptr;
}

bool CommonDialog::Execute() {
  Hub::The();  // looks and texts, also before the first form
  if (MainSession().Connected()) ReadAhead::Forget(MainSession().Database());
  return AtDialog ? AtDialog(*this) : Ask();
}

// "Texty|*.txt;*.csv" becomes "Texty (*.txt *.TXT *.csv *.CSV)": files from elsewhere come in capitals.
static QStringList FiltersOf(const QString& filter) {
  const QStringList parts = filter.split('|');
  QStringList filters;
  // Names and masks come in pairs, so a last name without masks is dropped, and an empty filter
  // gives an empty list.
  for (int i = 0; i + 1 < parts.size(); i += 2) {
    QStringList masks;
    for (const QString& mask : parts[i + 1].split(';', Qt::SkipEmptyParts))
      masks << mask.trimmed().toLower() << mask.trimmed().toUpper();
    // Masks without letters, such as "*.*", are the same in small letters and capitals and would
    // stand there twice.
    masks.removeDuplicates();
    // Read as a wildcard, "*.*" asks for a dot and would hide files without an extension. It also
    // makes the other masks of its pair needless.
    if (masks.contains("*.*")) masks = QStringList{ "*" };
    // Qt takes the masks from the brackets, so the name itself must not contain any: "Vše (*.*)"
    // with the mask "*.*" becomes "Vše *.* (*)".
    filters << QString(parts[i]).remove('(').remove(')') + " (" + masks.join(' ') + ")";
  }
  return filters;
}

static bool AskForFile(FileDialog& asked, QFileDialog& dialog) {
  dialog.setWindowTitle(asked.Title);
  const QStringList filters = FiltersOf(asked.Filter);
  if (!filters.isEmpty()) {
    dialog.setOption(QFileDialog::HideNameFilterDetails);
    dialog.setNameFilters(filters);
    // FilterIndex counts from 1; an index outside the list gives an empty name instead of a
    // failure.
    dialog.selectNameFilter(dialog.nameFilters().value(asked.FilterIndex - 1));
  }
  if (!asked.InitialDir.isEmpty()) dialog.setDirectory(asked.InitialDir);
  if (!asked.FileName.isEmpty()) dialog.selectFile(asked.FileName);
  if (!asked.ConfirmButton.isEmpty()) dialog.setLabelText(QFileDialog::Accept, asked.ConfirmButton);
  dialog.resize(820, 520);
  if (auto* files = dialog.findChild<QTreeView*>()) {  // the widgets' own dialog, where the desktop has none
    // The first column takes the room that the others leave.
    for (int column = 0; column < files->header()->count(); ++column)
      files->header()->setSectionResizeMode(column, column ? QHeaderView::ResizeToContents : QHeaderView::Stretch);
  }
  dialog.setDefaultSuffix(QString(asked.DefaultExt).remove('.'));
  if (dialog.exec() != QDialog::Accepted || dialog.selectedFiles().isEmpty()) return false;
  asked.FileName = dialog.selectedFiles().first();
  // The way back to counting from 1; a filter that is not in the list gives 0.
  asked.FilterIndex = int(dialog.nameFilters().indexOf(dialog.selectedNameFilter())) + 1;
  return true;
}

bool TOpenDialog::Ask() {
  QFileDialog dialog(Above());
  dialog.setFileMode(Several ? QFileDialog::ExistingFiles : QFileDialog::ExistingFile);
  if (!AskForFile(*this, dialog)) return false;
  // FileName holds the first of these.
  Files = dialog.selectedFiles();
  return true;
}

bool TSaveDialog::Ask() {
  QFileDialog dialog(Above());
  dialog.setAcceptMode(QFileDialog::AcceptSave);
  // Qt's option is the opposite of the field, hence the negation.
  dialog.setOption(QFileDialog::DontConfirmOverwrite, !AskOverwrite);
  return AskForFile(*this, dialog);
}

bool FolderDialog::Ask() {
  const QString chosen = QFileDialog::getExistingDirectory(Above(), Title, Folder);
  if (chosen.isEmpty()) return false;
  // The path comes without a closing separator except for the root: "/home/a" becomes "/home/a/",
  // while "/" stays as it is.
  Folder = QDir(chosen).path() + (chosen == "/" ? "" : "/");
  return true;
}

bool TColorDialog::Ask() {
  const QColor chosen = QColorDialog::getColor(ScreenColor(Chosen), Above(), Title);
  // Qt reports a cancelled choice as an invalid colour.
  if (!chosen.isValid()) return false;
  Chosen = Color::Rgb(chosen.red(), chosen.green(), chosen.blue());
  return true;
}

bool TFontDialog::Ask() {
  // Size may be negative, while QFont wants a positive number of points: -10 is shown as 10.
  QFont before(Chosen.Family, std::abs(Chosen.Size), Chosen.Bold ? QFont::Bold : QFont::Normal, Chosen.Italic);
  before.setUnderline(Chosen.Underline);
  before.setStrikeOut(Chosen.StrikeOut);
  bool confirmed = false;
  const QFont font = QFontDialog::getFont(&confirmed, before, Above(), Title);
  if (confirmed)
    Chosen = { font.family(), font.pointSize(), font.bold(), font.italic(), font.underline(), font.strikeOut() };
  return confirmed;
}
