// A clerk who presses one command after the other: she answers questions by "Ano", fills in what a window needs, and
// presses the main button of whatever opens. What she types where the defaults do not do stands in office_entries.cpp.
#pragma once
#include <QRegularExpression>
#include <QTimer>

#include "workshop/window_commands.h"

struct OfficeEntry {
  const char* Command;  // only in what this command of the main window opens; "" = always
  const char* Window;   // "" = in the main window before the command
  // "EDatum=1.10.2026; RGod=1; chbVse=A; BPrevezmi": a text, the number or a part of an item, A or N of a tick, or a
  // button that is pressed. "{folder}" is the clerk's. Before the main button; behind "->" after it.
  const char* Typed;
};
const std::vector<OfficeEntry>& OfficeEntries();

struct OfficeFile {  // that she opens while the command runs; it also lies in the folder that she chooses
  const char *Command, *Name;
  const char* Text;  // of a PDF its one line; a photograph needs none
};
const std::vector<OfficeFile>& OfficeFiles();

int RecordFor(const QString& command);  // whom it needs, where the first of the difficult office does not do; else 0

class OfficeHand {
 public:
  explicit OfficeHand(const QString& folder);  // files that she saves come into it
  ~OfficeHand();
  OfficeHand(const OfficeHand&) = delete;
  void Run(TForm& main, TComponent& command);  // with all that opens, until the main window stands alone again
  QStringList Said;                            // what the programs told her, and the windows that she worked in

  QMap<QString, QString> Entries;  // by window, in the place of those of office_entries
  QRegularExpression Doubts;       // questions that are answered by "Ne"
  // Beside what an OfficeEntry may hold: a component is also found by the column that it shows, or as
  // "FPisemnosti.gDoruceni" in a window that is docked into this one. A tab comes to the front; "GHist=7" goes to a
  // row, counted around, and "GHist!" clicks it twice; "GZk.ZKVYSL=1" types into its cell.
  void Type(TForm& window, const QString& entries);

 private:
  void Work(TForm& window);    // in a window that has opened, until it is closed
  void FillIn(TForm& window);  // the entries and the main button
  void Answer(TForm& question, const QString& text);
  void Look();  // at what waits for her without being modal
  bool Choose(struct CommonDialog& dialog);
  QString Files() const { return folder_ + "files/"; }  // that she opens
  QStringList MakeFiles() const;
  bool IsOpen(const TForm* window) const;

  const QString folder_;
  QString command_;
  TForm* main_ = nullptr;
  int depth_ = 0;
  QHash<QString, int> seen_;  // windows and questions by name: one that comes again and again is left by Esc
  QTimer eyes_;
  int idle_ = 0;  // looks since the program has worked
  std::clock_t worked_ = 0;
};
