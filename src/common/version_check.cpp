#include "common/version_check.h"

#include <QCoreApplication>

#include "platform/ui/forms.h"
#include "shell/session_state.h"

QString GetExeVersion() { return QCoreApplication::applicationVersion(); }

void SetFormCaptionWithVersion(TForm& form, const QString& text) {
  form.SetCaption(text + "   " + ExeVersion + (ParProstredi.isEmpty() ? QString() : "   (" + ParProstredi + ")"));
}

bool CheckMinimumVersion(Query*, TTimer*) { return true; }
