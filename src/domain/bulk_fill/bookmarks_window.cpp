/*
 * Shows the bookmarks in a window of their own by moving the single panel that belongs to TFSkok,
 * not by making a second one. The panel is docked here when the window shows and goes back to
 * TFSkok when it closes. ShowBookmarks connects TFSkok to the list first, so both windows work on
 * the same data.
 */
#include "domain/bulk_fill/bookmarks_window.h"

#include "domain/filters/jump_window.h"
#include "platform/ui/pictures.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/window_list_window.h"

namespace {

struct TFZalozky : TVanteroForm {
  UI(TPanel, PZalozky)

  TFZalozky();
  static TFZalozky& The();  // made on first use

 private:
  static void PutInto(TControl& panel, bool alone);
};

TFZalozky::TFZalozky() : TVanteroForm("FZalozky", "Záložky") {
  Body({ Fill(In(PZalozky, {})) }, 480, 320);
  ClosesWithMainWindow = true;
  TFSkok::The().GZalozky.BZalozZmiz.OnClick = [this](TComponent*) { Close(); };
  OnShow = [this] { PutInto(PZalozky, true); };
  OnClose = [] { PutInto(TFSkok::The().PZalozky, false); };
  OnActivate = [] {
    TListBox& bookmarks = TFSkok::The().GZalozky.LBZalozky;
    bookmarks.SetFocus();
    if (bookmarks.Count() > 0 && bookmarks.ItemIndex() < 0) bookmarks.SetItemIndex(0);
  };
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code == keyF9) TFOkna::Ukaz(this);
  };
}

TFZalozky& TFZalozky::The() {
  // Held by a pointer, so no destructor runs for it when the program ends.
  static TFZalozky* const window = new TFZalozky;
  return *window;
}

// With alone true, the panel gets its closing button and BZalozka becomes the default one; false
// takes both back for the jump window.
void TFZalozky::PutInto(TControl& panel, bool alone) {
  TBookmarks& bookmarks = TFSkok::The().GZalozky;
  bookmarks.DockInto(panel);
  bookmarks.BZalozZmiz.SetVisible(alone);
  bookmarks.BZalozka.SetDefault(alone);
  bookmarks.Show();
}

// Asks FindForm rather than The(), which would make the window just to learn that it is not shown.
bool IsShown(const char* form) { return FindForm(form) && FindForm(form)->Visible(); }

}  // namespace

void ShowBookmarks(Dataset& list) {
  if (!MayJumpIn(list)) return;
  TFSkok::The().NapojNaData(list);
  TFZalozky::The().Show();
}

void AddBookmark(Dataset& list) {
  TFSkok::The().NapojNaData(list);
  TFSkok::The().BPridatZalozkuClick();
}

void CloseJumpWindows() {
  for (const char* form : { "FZalozky", "FSkok" }) {
    if (IsShown(form)) FindForm(form)->Close();
  }
}

// Both flags are read before the body closes the windows; afterwards they would always be false.
JumpWindowsBorrowed::JumpWindowsBorrowed() : jumpShown_(IsShown("FSkok")), bookmarksShown_(IsShown("FZalozky")) {
  CloseJumpWindows();
}

JumpWindowsBorrowed::~JumpWindowsBorrowed() {
  Dataset* list = HostMainWindow ? HostMainWindow->List() : nullptr;
  if (!list || !list->Active()) return;
  // An exception that leaves a destructor ends the program, so the windows are reopened within
  // Attempt.
  Attempt([&] {
    if (jumpShown_) ShowJumpWindow(*list);
    if (bookmarksShown_) ShowBookmarks(*list);
  });
}

static const Picture picture("FZalozky", [](const QString& key) {
  Picture::All().at("FSkok")(key);
  return &TFZalozky::The();
});
