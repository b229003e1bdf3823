/*
 * Zooms a window before it shows and stores the arrangement of its grids when it closes. Data
 * grids keep their own layout, while string grids have their widths saved here as role data.
 * Minimising and restoring pass from one window to the others.
 */
#include "shell/base_window.h"

#include "common/forms/grid_layout_store.h"
#include "common/forms/zoom_and_forms.h"
#include "shell/message_window.h"

// A grid without an owner counts as not zoomed.
double GridZoomRatio(const TControl& grid) { return grid.Owner ? grid.Owner->Scale() : 1; }

// This window also keeps its size and the titles of its string grids.
static bool IsRecordsInbox(const TForm& form) {
  return form.Name.compare("FormSPSLPodatelna", Qt::CaseInsensitive) == 0;
}

void TVanteroForm::Built() {
  if (!IsRecordsInbox(*this)) return;
  const QStringList size = LoadRoleData(MakeRoleDataKey(Name)).split(';');
  // A part that is zero or not a number keeps the present width or height.
  if (size.size() == 2) SetSize(size[0].toInt() ?: Width(), size[1].toInt() ?: Height());
}

void TVanteroForm::Showing() {
  ZoomForm(*this, ZoomLevel());
  TForm::Showing();
}

void TVanteroForm::DoClose() {
  SaveGridLayouts();
  TForm::DoClose();
}

void TVanteroForm::SaveGridLayouts(bool resetApplied) {
  for (TComponent* component : Components) {
    if (auto* grid = dynamic_cast<TDBGrid*>(component)) {
      // Without an active dataset the layout is not kept, so the stored one stays.
      if (grid->Data() && grid->Data()->Active()) Attempt([&] { grid->KeepLayout(); });
      if (resetApplied && !IsLayoutExcludedGrid(*grid)) {
        grid->settled_ = false;
        grid->XMLColumn.reset();
      }
    } else if (auto* texts = dynamic_cast<TStringGrid*>(component); texts && !texts->ZrusilRoleDataDB) {
      QStringList widths;
      for (int column = 0; column < texts->ColumnCount(); ++column)
        widths << QString::number(qRound(texts->ColumnWidth(column) / Scale()));
      // Widths are divided by the scale: 150 pixels at scale 1.5 are saved as 100, which fits any
      // later zoom.
      UlozRoleData(widths.join(';'), MakeRoleDataKey(texts->Name, KeyFor::Writing));
      if (IsRecordsInbox(*this))
        UlozRoleData(texts->RowTexts(0).join(';'), MakeRoleDataKey(texts->Name + "CN", KeyFor::Writing));
    }
  }
  if (IsRecordsInbox(*this))
    UlozRoleData(QString("%1;%2").arg(qRound(Width() / Scale())).arg(qRound(Height() / Scale())),
                 MakeRoleDataKey(Name, KeyFor::Writing));
}

// Minimising any window minimises the program, and restoring one brings all of them back.
bool TVanteroForm::Minimizing() {
  for (TForm* form : Forms()) {
    // Only visible windows without a parent are minimised; those already minimised are passed
    // over.
    if (form->Visible() && !form->Parent && !form->Minimized()) form->Minimize();
  }
  return false;
}

void TVanteroForm::Restored() {
  for (TForm* form : Forms()) {
    if (form->Visible() && form->Minimized()) form->Restore();
  }
}
