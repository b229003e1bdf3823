// Shows a text that a stranger wrote in HTML. It runs no script, follows no link and loads nothing, neither from the
// network nor from a disk.
#pragma once
#include "platform/ui/controls.h"

struct THtmlView : TControl {
  explicit THtmlView(const QString& name, TForm* owner = Building);
  QString Text() const override;               // as it is shown, without the markup
  void SetText(const QString& html) override;  // a text without markup keeps its lines
};
