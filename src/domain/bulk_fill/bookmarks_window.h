// "Záložky": the bookmarks of the jump window in a small window of their own.
#pragma once

class Dataset;

void ShowBookmarks(Dataset& list);  // for studies only when the user may read surnames
void AddBookmark(Dataset& list);    // its current record

// A modal window with a list of its own borrows the jump window and the bookmarks: made before it opens, this puts both
// away, so that they are not blocked behind it, and gives them back to the main window's list at its end.
class JumpWindowsBorrowed {
 public:
  JumpWindowsBorrowed();
  ~JumpWindowsBorrowed();
  JumpWindowsBorrowed(const JumpWindowsBorrowed&) = delete;

 private:
  const bool jumpShown_, bookmarksShown_;
};
void CloseJumpWindows();
