// The base of windows that only show the rows of one query: histories, overviews. A window adds the columns, lays out
// Grid and BZmiz("&Zmiz"), and opens the rows. It comes back in the size in which the user last left it.
#pragma once
#include "shell/base_window.h"

struct RowsWindow : TVanteroForm {
  TOraQuery Shown;
  DataSource Source{ &Shown };
  TDBGrid Grid;
  UI(TButton, BZmiz)

  RowsWindow(const QString& name, const QString& caption, const QString& gridName);
  // Throws the failure under its caption. Debug accounts get the statement as a file named after the window.
  void OpenRows(const QString& sql, const QVariantMap& values, const QString& failure = {});
  void ShowRowsOrSay(const QString& whenEmpty);  // modally

 protected:
  void Showing() override;
  void DoClose() override;

 private:
  bool resized_ = false;  // by the user
};
