/*
 * Computes a window's size and place from DesktopArea and moves it only when it would reach beyond
 * the desktop.
 */
#include "common/forms/form_fitting.h"

#include "platform/ui/data_grid.h"

void FitFormToGridColumns(TForm& form, DataGrid& grid, int minWidth) {
  int width = 75;
  for (const GridColumn* column : grid.Columns()) width += column->Visible() ? column->Width() : 0;
  const QRect desktop = DesktopArea();
  // Nine tenths of the desktop, rounded up, win even over minWidth: a desktop of 1001 gives 9018 /
  // 10 = 901.
  width = std::min(std::max(width, minWidth), (desktop.width() * 9 + 9) / 10);
  form.SetSize(width, form.Height());
  if (form.Left() + width > desktop.right()) form.SetPosition((desktop.width() - width) / 2, form.Top());
}

void FitFormToDesktop(TForm& form) {
  const QRect desktop = DesktopArea();
  int left = form.Left(), top = form.Top();
  if (left + form.Width() > desktop.right() + 1) left = std::max(desktop.right() + 1 - form.Width(), 0);
  // Free for the task bar.
  if (top + form.Height() > desktop.bottom() + 1) top = std::max(desktop.bottom() + 1 - form.Height() - 35, 0);
  // Comes last, so that a window larger than the desktop still shows its upper left corner.
  left = std::max(left, desktop.left());
  top = std::max(top, desktop.top());
  if (left != form.Left() || top != form.Top()) form.SetPosition(left, top);
}
