#include "common/text/text_file_output.h"

#include "common/files_and_mime_types.h"
#include "common/text/text_functions.h"
#include "platform/desktop/open_file.h"
#include "platform/ui/forms.h"
#include "platform/ui/hourglass.h"
#include "shell/message_window.h"

void SaveListToTextFile(const QStringList& lines, const TextFileOutput& output) {
  static const std::pair<const char*, const char*> kinds[] = { { "", "" },
                                                               { "pro uložení chyb", "CHYBYGEN.txt" },
                                                               { "pro uložení výsledku kontroly", "KONTROLY.txt" },
                                                               { "pro uložení", "TEXTY.txt" } };
  const auto& [purpose, proposed] = kinds[output.Kind >= 1 && output.Kind <= 3 ? output.Kind : 0];
  TextFileWriteFailed = false;
  if (lines.isEmpty()) return;
  QString file = output.FileName;
  if (file.isEmpty()) {
    file = ChooseSaveFile({ .DefaultExt = "TXT",
                            .Filter = "Textový (*.txt)|*.TXT",
                            .Title = QString("Výběr souboru ") + purpose,
                            .FileName = proposed })
               .value_or("");
  }
  if (file.isEmpty()) return;
  {
    const Hourglass busy;
    std::optional<TextWriter> writer;
    try {
      writer.emplace(file);
    } catch (const Error&) {
      TextFileWriteFailed = true;
      ShowMsg(QString("Nelze otevřít soubor ") + purpose, { .Cursor = busy.Before });
      return;
    }
    for (const QString& line : lines) WriteTextLine(*writer, output.Cut250 ? PadOrCut(line, 250) : line);
    if (!writer->Close() && !TextFileWriteFailed) {
      TextFileWriteFailed = true;
      ShowMsg("Nelze zapisovat do vytvářeného souboru", { .Cursor = busy.Before });
    }
  }
  if (!TextFileWriteFailed) OpenWithShell(file);
}

void WriteTextFile(const QString& fileName, const QStringList& lines) {
  TextWriter file(fileName);
  for (const QString& line : lines) file.WriteLine(line);
  if (!file.Close()) throw Error("Soubor " + fileName + " se nepodařilo uložit.");
}

bool SetEditText(TControl& edit, const QString& text) {
  auto* bound = dynamic_cast<BoundControl*>(&edit);
  if (Field* field = bound ? bound->BoundField() : nullptr) {
    field->Set(text);
  } else {
    edit.SetText(text);
  }
  return true;
}

void OpenWithShell(const QString& fileOrAddress) {
  try {
    if (fileOrAddress.startsWith("mailto:", Qt::CaseInsensitive)) {
      OpenMail(fileOrAddress.mid(7));
    } else if (fileOrAddress.contains("://") || fileOrAddress.startsWith("www.", Qt::CaseInsensitive)) {
      OpenAddress(fileOrAddress);
    } else {
      OpenDocument(fileOrAddress);
    }
  } catch (const Error& error) {
    ShowMsg(error.Text);
  }
}
