#include "domain/checks/error_lines_window.h"

#include "shell/message_window.h"

void ShowErrorLines(const ErrorLines& list) {
  if (!list.Lines.isEmpty())
    ShowMsg(list.Caption + "\r\n\r\n" + list.Lines.join("\r\n"), { .Alignment = Align::Left, .AsMemo = true });
}
