// What the programs keep on this computer for its user: folders, the last login, the place of the main window. The
// start-up window reads it at the start and writes it at the end.
#pragma once

struct TForm;

inline const QString RegistryBaseKey = "Software\\Vantero\\";  // a program's own key is this and Variant().SettingsKey
inline QString RegistrySmtpServer, RegistryMainWindow;  // RegistryTemporary and RegistryDocuments: shell/session_state
inline int CardPrinterIndex = -2;                       // -2 not read yet, -10 none
inline QString UnicodeSetting;  // "1" the database's characters are Unicode, "0" not, "" never connected

// The user's own values; empty folders, mail server and Unicode come from the machine's. The developers' workstation
// (DebugWorkstation) does without the machine's, and only there a failing write shows a message.
void ReadRegistrySettings(const QString& key);
void WriteRegistrySettings(const QString& key);
void ReadRegistryUnicode(const QString& baseKey);
void WriteRegistryUnicode(const QString& baseKey);

// Where a window stands, as a text of 24 characters: left, top, width, height; its size without the user's zoom, which
// it takes anew when it is made.
QString GetWindowBoundsText(const TForm& form);
void ApplyWindowBounds(TForm& form, const QString& text);  // what is missing in the text stays as it is

// Named lists that windows keep for the user from one login to the next; programs/start/user_memo stores them.
struct UserStateList {
  QString Name = {};  // in capitals
  QStringList Lines = {};
};
inline std::vector<UserStateList> UserStateLists;
QStringList& OpenUserStateList(const QString& name);                        // emptied, to be written anew
void StoreWindowBoundsInUserState(const QString& name, const TForm& form);  // as "TL-RD=" and the bounds

QString GetMyDocumentsDir();  // ends with a separator

// Stored folders as they are used here: placeholders expanded, with a separator at the end.
QString ExpandWorkDir(const QString& stored);       // "%TEMP%\Student\"
QString ExpandDocumentsDir(const QString& stored);  // "%DOCUMENTS%\" is the user's documents folder, whatever follows
