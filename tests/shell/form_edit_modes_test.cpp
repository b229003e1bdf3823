// The Tags of a window's components decide what may be used while browsing and while editing.
#include "shell/form_edit_modes.h"

#include <doctest/doctest.h>

namespace {
struct TaggedWindow : TForm {
  UI(TDBEdit, EditROC)
  UI(TEdit, EPoznamka)
  UI(TDBLookupComboBox, CStav)
  UI(TBitBtn, BOprava, BUloz, BTisk, BVolny)
  UI(TSpeedButton, TObnova, TPred)
  UI(TMenuItem, MTisk)
  TaggedWindow() : TForm("FTagged", "") {
    Body({ EditROC, EPoznamka, CStav, BOprava, BUloz, BTisk, BVolny, TObnova, TPred });
  }
};
}  // namespace

TEST_CASE("edit modes: entry fields open and turn yellow, buttons change places") {
  TaggedWindow window;
  // The Tags below stand for the kinds of behaviour: -1 opens for editing, 100 is enabled while
  // browsing, -100 while editing, 110 is disabled by editing and not enabled again, 999 is left
  // alone.
  for (TComponent* entry : std::initializer_list<TComponent*>{ &window.EditROC, &window.EPoznamka, &window.CStav })
    entry->Tag = -1;
  window.BOprava.Tag = 100;
  window.BUloz.Tag = -100;
  window.BTisk.Tag = 110;
  window.BVolny.Tag = 999;
  window.EPoznamka.SetReadOnly(true);

  SetFormEditMode(window, true);
  CHECK_FALSE(window.EditROC.ReadOnly());
  CHECK(window.EditROC.Ground() == clYellow);
  // It was read-only before the editing began, so it does not turn yellow although its Tag is -1
  // too.
  CHECK(window.EPoznamka.Ground() == clWindow);
  CHECK(window.CStav.Enabled());
  CHECK_FALSE(window.BOprava.Enabled());
  CHECK(window.BUloz.Enabled());
  CHECK_FALSE(window.BTisk.Enabled());
  CHECK(window.BVolny.Enabled());

  SetFormEditMode(window, false);
  CHECK(window.EditROC.ReadOnly());
  CHECK(window.EditROC.Ground() == clWindow);
  CHECK_FALSE(window.CStav.Enabled());
  CHECK(window.BOprava.Enabled());
  CHECK_FALSE(window.BUloz.Enabled());
  CHECK_FALSE(window.BTisk.Enabled());  // whoever ended the editing decides
}

TEST_CASE("edit modes: a digit of the Tag enables menu items and tool buttons") {
  TaggedWindow window;
  struct Case {
    int Tag, Level;
    bool Item, Button;  // both enabled before
  };
  // The level picks the digit of the Tag: tens at 1, hundreds at 2, thousands at 3. A 0 leaves
  // both enabled, 1 disables both, 2 only the menu item. So 110 disables at level 2 but not at
  // level 3. A Tag of -1 disables only the menu item, and only at level 0.
  for (const Case& expected : { Case{ 10, 1, false, false },
                                { 20, 1, false, true },
                                { 5, 1, true, true },
                                { 20000, 1, true, true },
                                { -1, 1, true, true },
                                { -1, 0, false, true },
                                { 110, 2, false, false },
                                { 110, 3, true, true },
                                { 1000, 3, false, false } }) {
    CAPTURE(expected.Tag);
    CAPTURE(expected.Level);
    window.MTisk.Tag = window.TObnova.Tag = expected.Tag;
    // Enabled again for each case, or a 5 after a 20 would find the menu item still disabled.
    window.MTisk.SetEnabled(true);
    window.TObnova.SetEnabled(true);
    ApplyTagRights(window, expected.Level);
    CHECK(window.MTisk.Enabled() == expected.Item);
    CHECK(window.TObnova.Enabled() == expected.Button);
  }
}
