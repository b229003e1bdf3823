/*
 * Collects the keys of a list and starts the generator with the agenda, user, role, keys and an
 * extra argument. A key list too long for the command line is swapped for a word and put on the
 * clipboard.
 */
#include "domain/documents/output/external_generator.h"

#include "common/program_kind.h"
#include "platform/data/dataset.h"
#include "platform/desktop/processes.h"
#include "shell/icon_message_windows.h"
#include "shell/session_state.h"

static constexpr int kLongestCommandLine = 32767;

QStringList ListFieldValues(Dataset& list, const QString& column) {
  QStringList values;
  for (int row = 0; row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    values << list[column].Text();
  }
  return values;
}

bool RunExternalGenerator(const QString& program, const QString& idents, const QString& extra) {
  static const QMap<QChar, QString> modules{ { 'P', "PARA" }, { 'S', "STUD" }, { 'T', "TAJE" }, { 'U', "UCHA" } };
  // An agenda letter that is not in the map is passed on as it is.
  QStringList arguments{ modules.value(AgendaLetter(), AgendaLetter()), CurrentUserId, QString::number(CurrentRoleId),
                         idents, extra };
  if (program.size() + arguments.join(' ').size() + 5 > kLongestCommandLine) {
    // Index 3 is the place of the keys. The clipboard is filled before the start, so the program
    // finds them there.
    arguments[3] = "clip";
    // UTF-16 with its closing zero: "12,13" has 5 characters and takes 12 bytes.
    SetClipboardData(idents, "Vantero IDENT list",
                     QByteArray(reinterpret_cast<const char*>(idents.utf16()), 2 * (idents.size() + 1)));
  }
  try {
    StartProgram(program, arguments);
    return true;
  } catch (const Error& error) {
    ShowError("Při spouštění externího generátoru \"" + program + "\" došlo k chybě: " + error.Text);
    return false;
  }
}
