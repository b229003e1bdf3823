/*
 * Looks for known programs on the search path to decide which word processor can take an export,
 * and tells the user when none fits.
 */
#include "domain/letters/word_processor.h"

#include <QStandardPaths>

#include "shell/message_window.h"

static bool IsInstalled(const QStringList& programs) {
  return std::any_of(programs.begin(), programs.end(),
                     [](const QString& program) { return !QStandardPaths::findExecutable(program).isEmpty(); });
}

int CreateWordProcessor(int wanted) {
  // Word is tried first, so if any processor will do and both are installed, the answer is MsWord.
  if ((wanted == AnyWordProcessor || wanted == MsWord) && IsInstalled({ "winword" })) return MsWord;
  if ((wanted == AnyWordProcessor || wanted == OfficeWriter) && IsInstalled({ "lowriter", "libreoffice", "soffice" }))
    return OfficeWriter;
  ShowMsg(wanted == MsWord ? "V počítači se nenachází MS Word, export není možný."
          : wanted == OfficeWriter
              ? "V počítači se nenachází OpenOffice, export není možný."
              : "Export do DOC není možný. V počítači nebyl nalezen MS Word ani OpenOffice Writer.");
  return 0;
}
