// What the bulk actions on documents share: the warning about a long list, the walk over its persons, and the report.
#pragma once
#include "domain/documents/dispatch/outgoing_document.h"

class Dataset;
struct TComponent;
struct TMenuItem;

TMenuItem* ClickedDocumentItem(TComponent* sender);  // null when it is no menu item or the list has no rows
QString CurrentListKey(Dataset& list);
QString PersonsWord();  // "studentů", "uchazečů"

// Above the limit it asks whether to go on. The action is named as the subject of a sentence.
bool MayRunOver(const Dataset& list, const QString& action, int limit = 500);

struct DocumentWalk {
  QString Caption = {};  // of the progress window
  bool Reopens = false;  // the list is read again at the end
};
struct DocumentWalkEnd {
  bool Stopped = false;     // by the user, or by a step that threw Abort
  QStringList Faults = {};  // a line for each person whose step threw
};
// Goes through all rows, outside any transaction, and puts the list back on its row.
DocumentWalkEnd WalkDocumentList(Dataset& list, const DocumentWalk& walk,
                                 const std::function<void(const Addressee& person)>& step);

struct WalkReport {
  QString Nothing = {};  // set: nothing was found to act on
  QString FailuresTitle = {};
  QStringList Failures = {};
  QString Done = {};
};
void ShowWalkReport(const WalkReport& report, const DocumentWalkEnd& end);
