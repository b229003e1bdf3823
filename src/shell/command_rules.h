// What a role may see and use in a main window, written as a table: each row gives commands their state and the Tag by
// which the edit modes treat them (shell/form_edit_modes).
#pragma once
struct TComponent;
struct TControl;
struct TForm;

void SetShown(TComponent& component, bool shown);  // menu items and controls alike
void SetUsable(TComponent& component, bool enabled);
bool IsInside(const TComponent& component, const TComponent& box);

enum class Rule {
  Shown,          // visible, or hidden
  Usable,         // enabled or disabled, whatever the window does
  Command,        // enabled while browsing
  RecordCommand,  // on the details of the current record
  EditCommand,    // a button enabled only while editing
  Panel,          // unlocked while editing
  Picker,         // of a field: unlocked while editing
  TagOnly,        // whether it is enabled follows the current record
};

struct RightsRow {
  enum Rule How;
  std::vector<TComponent*> Who;
  bool When;
};
void ApplyRightsRows(const std::vector<RightsRow>& rows);
