/*
 * Moves the workstation's settings between global variables and the settings store, and turns
 * window bounds and folders from their stored form into the one in use. The write functions store
 * what the globals hold at that moment, so the read functions have to run first, or defaults
 * replace the stored values. Window bounds travel as one text of fixed fields, which
 * GetWindowBoundsText makes and ApplyWindowBounds takes apart.
 */
#include "common/workstation_settings.h"

#include <QDir>
#include <QStandardPaths>

#include "common/forms/zoom_and_forms.h"
#include "common/sql/sql_dialect.h"
#include "common/text/text_functions.h"
#include "platform/desktop/processes.h"
#include "platform/desktop/settings_store.h"
#include "platform/ui/forms.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static bool DevelopersComputer() { return SameCode(Settings().DebugWorkstation, ComputerName().toUpper()); }

static QString ReadShared(const SettingsStore& store, const QString& name) {
  return (DevelopersComputer() ? store.ReadOwn(name) : store.Read(name)).trimmed();
}

void ReadRegistrySettings(const QString& key) {
  const SettingsStore store(key);
  RegistryTemporary = ReadShared(store, "Temporary");
  RegistrySmtpServer = ReadShared(store, "SMTPserver");
  RegistryDocuments = ReadShared(store, "Documents");
  CurrentLogin = store.ReadOwn("LastLogin").trimmed();
  RegistryMainWindow = store.ReadOwn("MainWindow").trimmed();
  bool number = false;
  CardPrinterIndex = store.ReadOwn("PrukPRN").trimmed().toInt(&number);
  // Nothing stored, or no number, means no printer; -2 would still say that the setting was not
  // read.
  if (!number) CardPrinterIndex = -10;
  // Elsewhere every start begins with the checks.
  if (DevelopersComputer()) LoadSemafor = store.ReadOwn("NacistSemafor").trimmed() != "N";
}

// The programs end just then: the next start has the old values.
static void Write(const QString& key, const QList<std::pair<QString, QString>>& values) {
  // The loop stands inside the try: the first value that fails also ends the writing of those
  // after it.
  try {
    SettingsStore store(key);
    for (const auto& [name, value] : values) store.Write(name, value);
  } catch (const Error& error) {
    if (DevelopersComputer()) ShowMsg("Chyba (" + key + "): " + error.Text);
  }
}

void WriteRegistrySettings(const QString& key) {
  // The names have to match those in ReadRegistrySettings, or a value is lost at the next start.
  Write(key, { { "Temporary", RegistryTemporary },
               { "Documents", RegistryDocuments },
               { "SMTPserver", RegistrySmtpServer },
               { "LastLogin", CurrentLogin },
               { "MainWindow", RegistryMainWindow },
               { "PrukPRN", QString::number(CardPrinterIndex) },
               { "NacistSemafor", LoadSemafor ? "A" : "N" } });
}

void ReadRegistryUnicode(const QString& baseKey) { UnicodeSetting = ReadShared(SettingsStore(baseKey), "Unicode"); }
void WriteRegistryUnicode(const QString& baseKey) { Write(baseKey, { { "Unicode", UnicodeSetting } }); }

// ---- windows

constexpr int kField = 6;

// Width and height are divided by the scale: 1200 by 900 at scale 1.5 is stored as 800 and 600.
// Each number fills six characters, so one with more digits would be cut.
QString GetWindowBoundsText(const TForm& form) {
  QString text;
  for (const int number :
       { form.Left(), form.Top(), qRound(form.Width() / form.Scale()), qRound(form.Height() / form.Scale()) }) {
    text += PadOrCut(QString::number(number), kField);
  }
  return text;
}

void ApplyWindowBounds(TForm& form, const QString& text) {
  if (text.isEmpty()) return;
  // Field 1 is read from characters 6 to 11. A text that ends earlier, or holds no number there,
  // gives the other value.
  const auto field = [&](int index, int otherwise) {
    bool number = false;
    const int value = text.mid(index * kField, kField).trimmed().toInt(&number);
    return number ? value : otherwise;
  };
  // The sizes below use Scale() as it stands after this call, so it has to come first.
  ZoomForm(form, ZoomLevel());  // the size is stored without the zoom
  form.SetPosition(field(0, form.Left()), field(1, form.Top()));
  // The way back: a stored 800 at scale 1.5 becomes 1200. A size that is missing, zero or negative
  // leaves the present one.
  const auto zoomed = [&](int index, int otherwise) {
    const int size = field(index, 0);
    return size > 0 ? qRound(size * form.Scale()) : otherwise;
  };
  form.SetSize(zoomed(2, form.Width()), zoomed(3, form.Height()));
}

// Finds the list by its name in capitals, or adds one. The reference points into the vector
// UserStateLists: a later call that adds a list may move the elements, so use it at once and do
// not keep it.
QStringList& OpenUserStateList(const QString& name) {
  const QString key = name.toUpper();
  for (UserStateList& list : UserStateLists) {
    if (list.Name != key) continue;
    list.Lines.clear();
    return list.Lines;
  }
  return UserStateLists.emplace_back(UserStateList{ key }).Lines;
}

// Opening empties the list, so the bounds become its only line; lines for the same name have to be
// added afterwards.
void StoreWindowBoundsInUserState(const QString& name, const TForm& form) {
  OpenUserStateList(name) << "TL-RD=" + GetWindowBoundsText(form);
}

QString GetMyDocumentsDir() {
  const QString folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
  if (folder.isEmpty()) throw Error("Nenalezen adresář Moje dokumenty");
  const QString usable = QDir(folder).exists() ? folder : QDir::homePath();  // not every account has the folder
  return usable.endsWith('/') ? usable : usable + "/";
}

// An empty path stays empty: a separator added to it would name the root folder.
static QString AsFolder(const QString& path) {
  const QString folder = QString(path).replace('\\', '/');
  return folder.isEmpty() || folder.endsWith('/') ? folder : folder + "/";
}

// Temporary files hold personal data: they stand in a folder of the user's own, not in the one that all share.
static QString TemporaryFolder() {
  return qEnvironmentVariable("TEMP",
                              QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation) + "/vantero");
}

QString ExpandWorkDir(const QString& stored) {
  // Six characters, "%TEMP%", are cut off and the backslash stays as the joint: with /tmp/u as the
  // folder, "%TEMP%\Student\" becomes "/tmp/u/Student/".
  return AsFolder(stored.startsWith("%TEMP%\\", Qt::CaseInsensitive) ? TemporaryFolder() + stored.mid(6) : stored);
}

QString ExpandDocumentsDir(const QString& stored) {
  return stored.startsWith("%DOCUMENTS%\\", Qt::CaseInsensitive) ? GetMyDocumentsDir() : AsFolder(stored);
}
