/*
 * Runs one query into a read-only grid and shows the window if there are rows. OpenRows comes
 * before ShowRowsOrSay, which looks at its result.
 */
#include "common/forms/rows_window.h"

#include "common/sql/sql_execution.h"
#include "shell/message_window.h"

// Outlives the windows but not the program, so sizes are forgotten at its end.
static QHash<QString, QSize> lastSizes;  // by the name of the window

RowsWindow::RowsWindow(const QString& name, const QString& caption, const QString& gridName)
    : TVanteroForm(name, caption), Grid(gridName, this) {
  Shown.ReadOnly = true;
  Grid.SetDataSource(&Source);
  Grid.SetRowSelect(true);
  OnResize = [this] { resized_ = true; };
}

void RowsWindow::OpenRows(const QString& sql, const QVariantMap& values, const QString& failure) {
  Shown.Close();
  Shown.SetSql(sql, values);
  // Saved before the query runs, so a statement that fails leaves its file too.
  if (IsDebugAccount()) SaveDebugSql(Shown, Name, "txt");
  RunQuery(Shown, failure);
}

void RowsWindow::ShowRowsOrSay(const QString& whenEmpty) {
  if (Shown.Empty()) {
    ShowMsg(whenEmpty);
  } else {
    ShowModal();
  }
}

void RowsWindow::Showing() {
  TVanteroForm::Showing();
  if (const QSize size = lastSizes.value(Name); size.isValid()) SetSize(size.width(), size.height());
}

void RowsWindow::DoClose() {
  // Without a resize nothing is stored.
  if (resized_) lastSizes[Name] = { Width(), Height() };
  TVanteroForm::DoClose();
}
