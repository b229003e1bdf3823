// "Studentův notýsek": the free texts of a study or an application. A study has a notebook and proposals for special
// conditions; an application has a curriculum vitae, such proposals, interests and the answers of its web form. The
// window stays open beside the main window and follows its list.
#pragma once

struct NotesOpening {
  int Record = 0;             // SIDENT or UIDENT
  bool SpecialNeeds = false;  // it opens on the proposals
  bool Editable = true;       // the appeals program never edits
};
void OpenNotesWindow(const NotesOpening& opening);
void LoadNotesTexts(int record);  // the list stands on another row; a window that is not shown reads nothing

inline std::function<void()> NotesSaved;  // the main window shows what has changed
