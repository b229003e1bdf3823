/*
 * Writes lines to a text file, asking for the name when the caller gives none; without lines or a
 * name nothing is written.
 */
#include "common/text_file_output.h"

#include "common/text_functions.h"
#include "platform/files/text_writer.h"
#include "platform/ui/screen.h"
#include "shell/message_window.h"

void SaveListToTextFile(const QStringList& lines, const TextFileOutput& output) {
  static const std::pair<const char*, const char*> kinds[] = { { "", "" }, { "pro uložení chyb", "CHYBYGEN.txt" }, { "pro uložení výsledku kontroly", "KONTROLY.txt" }, { "pro uložení", "TEXTY.txt" } };
  // A kind outside 1 to 3 takes entry 0: no purpose in the texts and no proposed name.
  const auto& [purpose, proposed] = kinds[output.Kind >= 1 && output.Kind <= 3 ? output.Kind : 0];
  if (lines.isEmpty()) return;
  QString file = output.FileName;
  if (file.isEmpty()) {
    file = ChooseSaveFile({ .DefaultExt = "TXT", .Filter = "Textový (*.txt)|*.TXT", .Title = QString("Výběr souboru ") + purpose, .FileName = proposed }).value_or("");
  }
  if (file.isEmpty()) return;
  const Pointer before = ScreenPointer();
  SetScreenPointer(Pointer::Wait);
  const auto restore = qScopeGuard([=] { SetScreenPointer(before); });
  std::optional<TextWriter> writer;
  try {
    writer.emplace(file);
  } catch (const Error&) {
    // The guard has not run yet, so the message is given the earlier pointer instead of the
    // waiting one.
    ShowMsg(QString("Nelze otevřít soubor ") + purpose, { .Cursor = before });
    return;
  }
  for (const QString& line : lines) writer->WriteLine(output.Cut250 ? PadOrCut(line, 250) : line);
  // A failure here throws, unlike one at opening, and the guard still restores the pointer.
  if (!writer->Close()) throw Error("Soubor " + file + " se nepodařilo uložit");
}
