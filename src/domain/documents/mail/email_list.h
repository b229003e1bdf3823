// What the tabs "E-maily" of the main windows share: the mails of the queue and of its archive, with the text and the
// attachments of the current one.
#pragma once

#include "shell/grid_classes.h"

struct EmailListControls {
  TCRDBGrid& Grid;
  DataSource& Mails;
  TDBGrid& FileGrid;
  DataSource& Files;
  TDBMemo& Text;
  TPopupMenu& Menu;
  TMenuItem &FilterBar, &SearchBar;
};
void SetUpEmailList(const EmailListControls& controls);

// The mails that meet one of the conditions on the queue M, newest first. `key` is one more column.
QString SelectEmails(const QStringList& recipients, const QString& key);
void OpenEmailFiles(Query& files, Dataset& mails);  // of the current mail

void PaintEmailCell(CellStyle& style, const TShape* swatch);  // null: the cell has no mark
