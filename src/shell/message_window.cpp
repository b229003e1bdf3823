#include "shell/message_window.h"

bool ShowMsg(const QString& text, const MsgOptions&) {
  std::fprintf(stderr, "%s\n", qUtf8Printable(text));
  return true;
}

bool AskYesNo(const QString&, bool) { return false; }
