// The window of saved filters and sorts in their folders: puts one of them into the filter dialog, deletes them, and is
// where the dialog saves its own. The filter dialog opens it.
#pragma once

// True: the dialog's filter or sort may be another one now, LoadedFilterId and LoadedSortId tell.
bool ShowSavedDefinitions(bool sorts, bool saveMode);
