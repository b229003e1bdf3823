/*
 * One shared form lists the windows that are visible at the moment and brings the chosen one
 * forward. Open rebuilds shown_ and the list box together, so a row number in one is the index in
 * the other, and Choose depends on that. The form closes on a choice, on Escape and when it loses
 * activation.
 */
#include "shell/window_list_window.h"

#include "platform/ui/pictures.h"

TFOkna::TFOkna() : TVanteroForm("FOkna", "Seznam oken") {
  Body({ Fill(LBOken) }, 300, 260);
  LBOken.OnDblClick = DO(Choose);
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code == keyEnter || key.Code == keySpace) {
      key.Code = 0;
      Choose(this);
    } else if (key.Code == keyEscape) {
      Close();
    }
  };
  OnDeactivate = [this] { Close(); };
}

TFOkna& TFOkna::The() {
  static TFOkna* const window = new TFOkna;
  return *window;
}

void TFOkna::Ukaz(TForm* sender) { The().Open(sender); }

void TFOkna::Open(TForm* sender) {
  shown_.clear();
  LBOken.SetItems({});
  for (const Entry& entry : LBMoznosti) {
    TForm* window = entry.Window ? entry.Window() : nullptr;
    // A skipped window gets neither a pointer nor a row, which keeps the two lists in step.
    if (!window || !window->Visible()) continue;
    shown_.push_back(window);
    LBOken.Add(entry.Caption.left(44));
  }
  const auto found = std::find(shown_.begin(), shown_.end(), sender);
  // A sender that is not listed selects the first row; an empty list selects -1, which Choose
  // ignores.
  LBOken.SetItemIndex(shown_.empty() ? -1 : found == shown_.end() ? 0 : int(found - shown_.begin()));
  // The height allows for 4 to 18 rows: at scale 1, two windows give 34 + 21 * 4 = 118 pixels and
  // thirty give 34 + 21 * 18 = 412.
  SetSize(qRound(300 * Scale()), qRound((34 + 21 * std::clamp(int(shown_.size()), 4, 18)) * Scale()));
  ActiveControl = &LBOken;
  Show();
}

void TFOkna::Choose(TComponent*) {
  const int index = LBOken.ItemIndex();
  if (index < 0) return;
  TForm* window = shown_[size_t(index)];
  Close();
  // The window may have been destroyed since the list was filled, so its pointer is only compared
  // with those in Forms() before it is used.
  if (std::count(Forms().begin(), Forms().end(), window)) window->Show();
}

static const Picture picture("FOkna", [](const QString&) {
  TFOkna& window = TFOkna::The();
  window.LBOken.SetItems({ "Student", "Evidence", "Skok", "Notýsek", "Filtry a třídění" });
  window.LBOken.SetItemIndex(0);
  return &window;
});
