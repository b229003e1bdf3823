/*
 * Tests composing a sort in the filter dialog by keyboard, reading the ORDER BY from
 * CurrentSortHolder while the dialog is still open. One handler in AtModal plays the user for both
 * windows: Enter in the list of sort items opens the options window, and the handler is entered
 * again for it.
 */
#include "domain/filters/sort_tree.h"

#include <doctest/doctest.h>

#include "domain/filters/filter_dialog.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_slots.h"
#include "shown_messages.h"
#include "test_house.h"
#include "user_hand.h"

TEST_CASE("sort items: a sort is composed, ordered and turned by keys; a predefined one takes its place") {
  TestHouse house;
  LoadCurrentFilters();
  ShownMessages said;
  const auto inForce = [] { return CurrentSortHolder.GetSQLOrderBy(tbSTUD).trimmed(); };
  const auto before = std::exchange(AtModal, [&](TForm& form) {
    ProcessMessages();
    if (auto* options = dynamic_cast<TFiltryNovePodmTrid*>(&form)) {
      CHECK(options->cbNazev.Enabled());
      // Together the three Alt keys turn SDRUH into its name from DRUH, descending, with nulls
      // last.
      Press("Alt+T");
      Press("Alt+B");
      Press("Alt+P");
      Press("Enter");
      return;
    }
    auto& dialog = dynamic_cast<TFiltryNove&>(form);
    Press("Alt+T");
    dialog.rbPracovni.SetChecked(true);
    dialog.FocusSortTree();
    for (const char* field : { "prijmeni", "rocnik", "druh" }) {
      Type(field);
      Press("Enter");
    }
    CHECK(inForce() == "SPRIJMENI, LPad(SROC, 2, '0'), SDRUH");
    dialog.lvTrideni.SetFocus();
    // SDRUH is third, so two moves bring it to the top; the third finds it there and changes
    // nothing.
    Press("Ctrl+Up");
    Press("Ctrl+Up");
    Press("Ctrl+Up");
    Press("Enter");
    CHECK(inForce() ==
          "(select max(nazev) from DRUH where kod = SDRUH) DESC NULLS LAST, SPRIJMENI, LPad(SROC, 2, '0')");
    Press("Down");
    Press("Delete");
    CHECK(inForce() == "(select max(nazev) from DRUH where kod = SDRUH) DESC NULLS LAST, LPad(SROC, 2, '0')");

    dialog.rbPreddefinovane.SetChecked(true);
    // Switching to predefined sorts drops the composed one at once, before another is chosen.
    CHECK(inForce() == "");
    dialog.FocusSortTree();
    Type("prijmeni a");
    Press("Enter");
    CHECK(inForce() == "SPRIJMENI, SJMENO, SRODC");
    dialog.NastavDefinovaneTrideni(15);
    CHECK(CurrentSortHolder.GetValue(tbSTUD).Cislo == "15");
    dialog.bVratZpatky.Click();
    dialog.Close();
  });
  FilterTable = tbSTUD;
  OpenFilterDialog();
  AtModal = before;
  CHECK(said.Take() == "");
}
