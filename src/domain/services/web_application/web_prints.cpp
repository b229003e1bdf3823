#include "domain/services/web_application/web_prints.h"

#include "shell/not_built_yet.h"

bool PrintDocumentViaWeb(WebPrint& print) {
  TellNotBuiltYet("Tisk dokumentů z webové aplikace", print.Errors);
  return false;
}
