/*
 * Works the filter dialog by key presses alone, then checks the filter text that comes out and the
 * rows that it selects. WithFilterDialog hooks AtModal, so every form shown meanwhile is handed to
 * a callback: the dialog to one, the condition editors to a list, in the order of their opening.
 * The result is read from CurrentFilters[tbSTUD], which AddFilterToQuery then applies to a real
 * query.
 */
#include "filters/filter_item_tree.h"

#include <doctest/doctest.h>

#include "codelists/code_list_metadata.h"
#include "filters/condition_editor.h"
#include "filters/filter_dialog.h"
#include "filters/filter_loading.h"
#include "filters/filter_slots.h"
#include "shown_messages.h"
#include "test_house.h"
#include "user_hand.h"

// The user's hand in the dialog and in the condition editors that it opens, one after another.
static void WithFilterDialog(const std::function<void(TFiltryNove&)>& inDialog, const std::vector<std::function<void(TFiltryNovePodm&)>>& inEditors = {}) {
  size_t next = 0;
  // An editor opens while inDialog is still running, so this handler is entered again inside
  // itself and tells the forms by type. One editor more than foreseen makes at() throw; one fewer
  // fails the count at the end.
  const auto before = std::exchange(AtModal, [&](TForm& form) {
    ProcessMessages();  // it has the focus
    if (auto* editor = dynamic_cast<TFiltryNovePodm*>(&form)) return inEditors.at(next++)(*editor);
    inDialog(dynamic_cast<TFiltryNove&>(form));
  });
  const auto restore = qScopeGuard([&] { AtModal = before; });
  FilterTable = tbSTUD;
  OpenFilterDialog();
  CHECK(next == inEditors.size());
}

TEST_CASE("filter items: linked conditions, an interval, a code from its list and a negation are composed by keys alone") {
  TestHouse house(
      "insert into OSOBA (OIDENT, OPRIJMENI) values (900, 'Nováková');"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SROC) values (901, 900, '90010', 'S', '2');"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SROC) values (902, 900, '90010', 'P', '2');"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SROC) values (903, 900, '90010', 'S', '4');"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SROC) values (904, 900, '90010', 'S', '1');"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SROC) values (905, 900, '90010', 'S', '3');"
      "insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR) select SIDENT, '00001', '1', case SIDENT when 904 then 'FYZ1' else 'MAT1' end, 2026 from STUDIUM where SIDENT > 900;");
  LoadCodeListMetadata("TSTUDENT");
  LoadCurrentFilters();
  ShownMessages said;
  WithFilterDialog(
      [&](TFiltryNove&) {
        for (const char* item : { "stav st", "ročník", "predmet" }) {
          Type(item);
          Press("Enter");
        }
        Press("Alt+A");
        Press("Esc");
      },
      {
          [](TFiltryNovePodm&) {
            Press("Alt+S");
            Type("prer");
            Press("Enter");
            Press("Alt+G");
            Press("Alt+O");
          },
          [](TFiltryNovePodm&) {
            // The lower bound is typed first, the upper one two Tabs further on: <1..3>.
            Press("Alt+I");
            Type("1");
            Press("Tab");
            Press("Tab");
            Type("3");
            Press("Enter");
            Press("Alt+O");
          },
          [](TFiltryNovePodm&) {
            Type("mat");
            Press("Enter");
            Press("Alt+O");
          },
      });
  CHECK(said.Take() == "");
  CHECK(CurrentFilters[tbSTUD].AktualniTextFiltr == "Stav studia:Ne(P);Ročník:<1..3>;Předmět:~mat%");
  Query found;
  found.SetSql("select SIDENT from STUD where SIDENT > 900");
  AddFilterToQuery(found, tbSTUD);
  found.Open();
  // 901 and 905 remain: 902 has the state P, 903 is in year 4, and 904 has FYZ1 as its subject.
  CHECK(found.Count() == 2);
}
