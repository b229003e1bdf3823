// The standard messages about wrong entries, the errors that ended an action, the log that stands in for messages in
// runs without a user, and the choice of a file to save to.
#include <QFileInfo>

#include "common/sql/sql_execution.h"
#include "platform/data/session.h"
#include "platform/files/text_writer.h"
#include "platform/house.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/screen.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// The numbers count from 1 and callers pass them as plain integers, so a new text belongs at the
// end: one put in between would shift all that follow. Number 10 is "Vyplňte položku", which
// ShowFieldMsg relies on.
QString StdMessage(int number) {
  static const char* const messages[] = {
    "Chybně vyplněné datum",
    "Chybně vyplněný akademický rok",
    "Datum \"od\" zadejte menší než \"do\"",
    "Vyplňte pouze číslice",
    "Neexistuje číselník",
    "Zadejte položku",
    "Vyberte",
    "zadaný kód není v číselníku",
    "Zadaný ústav není v číselníku",
    "Vyplňte položku",
    "Zadaná katedra není v číselníku",
    "Zadaná etapa není v číselníku",
    "Chybný výsledek zápočtu. Vyplňte pomlčku, K, Z nebo U",
    "Chybný výsledek. Vyplňte pomlčku, 1, 2, 3, 4, U nebo S",
    "Chybný výsledek. Vyplňte pomlčku, K, Z, 1, 2, 3, 4, U nebo S",
    "Chybně vyplněný čas",
    "Chybný výsledek. Vyplňte pomlčku, N, P, U nebo S",
    "Chybný výsledek. Vyplňte pomlčku, 1-4, A-F, U nebo S",
    "Chybný výsledek. Vyplňte pomlčku, K, Z, 1-4, A-F, U nebo S",
    "Chybný výsledek. Vyplňte pomlčku, A, B, C",
    "Nepřístupný číselník",
    "Chybný výsledek kolokvia. Vyplňte pomlčku, N, P nebo U",
    "Chybný výsledek. Vyplňte pomlčku, N, P, 1, 2, 3, 4, U nebo S",
    "Chybný výsledek. Vyplňte pomlčku, N, P, 1-4, A-F, U nebo S",
    "obsahuje chybný znak/-y.",
    "nesplňuje podmínku jedinečnosti",
    "Chybný výsledek. Doktorandům vyplňujte pomlčku, N, P nebo U",
    "Chybný výsledek. Doktorandům vyplňujte pomlčku, K, Z, N, P nebo U",
    "Chybný výsledek. Vyplňte pomlčku, 1, 2, 3 nebo 4",
    "Chybný výsledek. Vyplňte pomlčku, 1-4 nebo A-F",
    "Chybný výsledek. Doktorandům vyplňujte pomlčku, N nebo P",
    "Mezi datem \"od\" a \"do\" musí být odstup minimálně\r\ntolik dní, kolik je stanovená lhůta",
    "Chybně nebo nedostatečně vyplněné datum / čas",
    "Vyplňte pouze číslo nebo reálné číslo",
    "Položka nesmí být vyplněna",
    "Datum nemůže být větší než dnešní datum",
    "Příliš nízké datum",
    "Datum musí být větší než dnešní datum",
  };
  // This exception is not an Error, so Told reports it as a fault of the program.
  if (number < 1 || number > int(std::size(messages)))
    throw std::out_of_range("There is no standard message " + std::to_string(number));
  return messages[number - 1];
}

// The detail follows the message: number 10 with "Datum" gives "Vyplňte položku: Datum".
void ShowStdMsg(int number, const QString& detail) {
  ShowMsg(StdMessage(number) + (detail.isEmpty() ? QString() : ": " + detail));
}

// Here the item comes first, on a line of its own. The suffix appears only together with an item.
void ShowStdMsgEx(int number, const QString& item, const QString& suffix) {
  const QString message = StdMessage(number);
  ShowMsg(item.isEmpty() ? message : item + ": \r\n" + message + suffix);
}

// An empty value gets message 10 whatever number was given, since a wrong format cannot be meant
// when nothing was filled in.
void ShowFieldMsg(int number, const QString& item, const QString& value, const QString& suffix) {
  if (value.isEmpty()) {
    ShowStdMsg(10, item);
  } else {
    ShowStdMsgEx(number, item, suffix);
  }
}

// Only an Error carries a text meant for users; other exceptions are marked as faults of the
// program. A failed statement goes to the error file, which the message names only when saving it
// succeeded.
static QString Told(const std::exception& error) {
  const QString text = QString::fromUtf8(error.what());
  if (!dynamic_cast<const Error*>(&error)) return "Chyba programu: " + text;
  const auto* failed = dynamic_cast<const DbError*>(&error);
  return failed && !failed->Sql.isEmpty() && SaveErrorFile({ failed->Sql }, {})
             ? "Chyba\r\n(viz soubor " + ErrorFileName() + "): " + text
             : text;
}

// Fills the two hooks through which code without windows asks and reports. Until this has run,
// they do not lead to the messages here.
void ShowErrorsInMessages() {
  AskUser = [](const QString& question) { return AskYesNo(question); };
  ReportError = [](const std::exception& error) {
    const QString text = Told(error);
    static QStringList shown;  // what fails while painting or in a timer fails again and again
    if (shown.contains(text)) return;
    shown << text;
    const auto show = [text] {
      // The text is forgotten once its message is closed, so the same error is told again if it
      // returns later.
      const auto forget = qScopeGuard([&] { shown.removeOne(text); });
      ShowMsg(text);
    };
    // A window must not open in the middle of painting, nor keep a write transaction waiting for
    // the user. The message then comes later, which is why it holds a copy of the text and not the
    // exception.
    if (Painting() || MainSession().InWriteTransaction()) {
      Later(show);
    } else {
      show();
    }
  };
}

// Keeps a log entry on one line. Each character is replaced by itself, so "\r\n" leaves two
// spaces.
QString JoinLines(const QString& text) { return QString(text).replace('\r', ' ').replace('\n', ' '); }

// A blank file name means no log. An empty text writes a line of 82 dashes as a divider, even when
// text2 is given.
void AppendLogLine(const QString& fileName, const QString& text, const QString& text2) {
  if (fileName.trimmed().isEmpty()) return;
  QString line(82, '-');
  if (!text.isEmpty())
    line = Clock().toString("dd.MM.yyyy HH:mm:ss") + '\t' + JoinLines(text2.isEmpty() ? text : text + "; " + text2);
  try {
    TextWriter(fileName, { .Append = true }).WriteLine(line);
  } catch (const Error&) {  // a log that cannot be written stops nothing
  }
}

// Drops what is neither an ASCII letter or digit nor in the list: "Novák: 12/2024" becomes "Novák
// 122024".
QString KeepFileNameChars(const QString& text) {
  static const QString letters = "ěščřžýáíéůúďťľňüöëäĚŠČŘŽÝÁÍÉŮÚĎŤĽŇÜÖËÄ _-.";
  QString kept;
  for (const QChar c : text) {
    if ((c.unicode() < 128 && c.isLetterOrNumber()) || letters.contains(c)) kept += c;
  }
  return kept;
}

std::optional<QString> ChooseSaveFile(const FileChoice& choice) {
  TSaveDialog dialog;
  dialog.Title = choice.Title;
  dialog.Filter = choice.Filter;
  // The dialog counts its filters from 1, so an unset 0 becomes the first one.
  dialog.FilterIndex = std::max(1, choice.FilterIndex);
  dialog.DefaultExt = choice.DefaultExt;
  // Only the proposed name is cleaned; what the user types in the dialog is returned as it is.
  dialog.FileName = KeepFileNameChars(choice.FileName);
  dialog.InitialDir = LastSaveFolder.isEmpty() ? DocumentsDir : LastSaveFolder;
  if (!dialog.Execute()) return {};
  // Remembered only after a confirmed choice. SaveText in the message window starts in the same
  // folder.
  LastSaveFolder = QFileInfo(dialog.FileName).path() + '/';
  return dialog.FileName;
}
