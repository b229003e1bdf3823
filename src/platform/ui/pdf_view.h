// Shows all pages of a PDF document, as wide as the control; the keys and the wheel scroll it.
#pragma once
#include "platform/ui/controls.h"

struct TPdfView : TControl {
  explicit TPdfView(const QString& name, TForm* owner = Building);
  void Load(const QByteArray& file);  // Error when it is no PDF
  void Clear();
};
