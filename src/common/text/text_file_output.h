// Lists of lines written to a text file that the user chooses, and opened: protocols, results of checks, printed lists.
#pragma once

struct TControl;

struct TextFileOutput {
  QString FileName = {};  // empty: the user chooses it
  int Kind = 0;           // 1 errors, 2 results of a check, 3 other texts: what the dialog says and proposes
  bool Cut250 = false;    // every line has exactly 250 characters
};
// Sets TextFileWriteFailed when the file could not be written.
void SaveListToTextFile(const QStringList& lines, const TextFileOutput& output = {});

bool SetEditText(TControl& edit, const QString& text);  // into its field, when it is bound to one; always true
// Opens it in the program that the desktop has for it, and shows a message when there is none.
void OpenWithShell(const QString& fileOrAddress);
// Writes in the code page of Windows, and throws an Error when the file is not written whole.
void WriteTextFile(const QString& fileName, const QStringList& lines);
