#include "domain/services/web_application/web_prints.h"

#include "shell/message_window.h"

bool PrintDocumentViaWeb(WebPrint& print) {
  const QString text = "Tisk dokumentů z webové aplikace není k dispozici.";
  if (print.Errors) {
    *print.Errors << text;
  } else if (print.ShowMessages) {
    ShowMsg(text);
  }
  return false;
}
