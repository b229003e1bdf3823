/*
 * Works the filter dialog as a user would, by keys, marks and context menus, and checks the
 * resulting filter, the states of the tree nodes and the stored favourites. The tests pass their
 * steps to WithFilterDialog, which runs them while the dialog is open and gives each condition
 * editor that opens the next prepared script. Marking an item opens an editor if it needs a
 * condition; the result then shows in the tree and the grid.
 */
#include "domain/filters/filter_item_tree.h"

#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/condition_editor.h"
#include "domain/filters/filter_dialog.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_slots.h"
#include "failing_statement.h"
#include "shown_messages.h"
#include "test_house.h"
#include "user_hand.h"

// The user's hand in the dialog and in the condition editors that it opens, one after another.
static void WithFilterDialog(const std::function<void(TFiltryNove&)>& inDialog,
                             const std::vector<std::function<void(TFiltryNovePodm&)>>& inEditors = {}) {
  // Index of the next script: at() throws if more editors open than were prepared, and the check
  // at the end finds it if fewer do.
  size_t next = 0;
  const auto before = std::exchange(AtModal, [&](TForm& form) {
    ProcessMessages();  // it has the focus
    if (auto* editor = dynamic_cast<TFiltryNovePodm*>(&form)) return inEditors.at(next++)(*editor);
    inDialog(dynamic_cast<TFiltryNove&>(form));
  });
  // Restores the hook even when a step throws, since the lambda refers to local variables that are
  // gone afterwards.
  const auto restore = qScopeGuard([&] { AtModal = before; });
  FilterTable = tbSTUD;
  OpenFilterDialog();
  CHECK(next == inEditors.size());
}

TEST_CASE(
    "filter items: linked conditions, an interval, a code from its list and a negation are composed by keys alone") {
  // Only 901 and 905 meet all three conditions: 902 has state P, 903 is in year 4, and 904 has
  // FYZ1 instead of MAT1.
  TestHouse house(
      "insert into OSOBA (OIDENT, OPRIJMENI) values (900, 'Nováková');"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SROC) values (901, 900, '90010', 'S', '2');"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SROC) values (902, 900, '90010', 'P', '2');"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SROC) values (903, 900, '90010', 'S', '4');"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SROC) values (904, 900, '90010', 'S', '1');"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV, SROC) values (905, 900, '90010', 'S', '3');"
      "insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR) select SIDENT, '00001', '1', case SIDENT when"
      " 904 then 'FYZ1' else 'MAT1' end, 2026 from STUDIUM where SIDENT > 900;");
  LoadCodeListMetadata("TSTUDENT");
  LoadCurrentFilters();
  ShownMessages said;
  WithFilterDialog(
      [&](TFiltryNove& dialog) {
        // Part of a name is enough, and predmet finds Předmět without its accents. Enter opens the
        // editor of the item found, so this order must match that of the scripts below.
        for (const char* item : { "stav st", "ročník", "predmet" }) {
          Type(item);
          Press("Enter");
        }
        CHECK(dialog.sgPolozky.Cell(2, 1) == "Ne(P\u00A0–\u00A0přerušil/a studium)");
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
            // Two Tabs lead from the lower bound to the upper; the values become <1..3>.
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
            Press("Alt+O");  // adds it, too
          },
      });
  CHECK(said.Take() == "");
  CHECK(CurrentFilters[tbSTUD].AktualniTextFiltr == "Stav studia:Ne(P);Ročník:<1..3>;Předmět:~mat%");
  Query found;
  found.SetSql("select SIDENT from STUD where SIDENT > 900");
  AddFilterToQuery(found, tbSTUD);
  found.Open();
  CHECK(found.Count() == 2);
}

// Throws when nothing is found, so callers can use the reference directly. A text that occurs
// twice, such as Ročník, does not identify its item.
static TreeNode& Node(TTreeView& tree, const char* text) {
  TreeNode* node = tree.Find([&](TreeNode& each) { return each.Text() == text; });
  if (!node) throw Error(QString("no node ") + text);
  return *node;
}

TEST_CASE(
    "filter items: what is taken out keeps its conditions, a template does not; linked items are told apart by their way") {
  TestHouse house;
  LoadCurrentFilters();
  ShownMessages said;
  const auto add = [](TFiltryNovePodm&) {
    Type("2");
    Press("Enter");
    Press("Alt+O");
  };
  WithFilterDialog(
      [&](TFiltryNove& dialog) {
        // The linked Ročník is reached as the neighbour of another item of its group, because a
        // search by text gives the study's own one.
        TreeNode &own = Node(dialog.tvFiltr, "Ročník"), &linked = *Node(dialog.tvFiltr, "Splněno v semestru").Next();
        REQUIRE(linked.Text() == "Ročník");  // of examinations
        TreeNode &town = Node(dialog.tvFiltr, "Město"), &ready = Node(dialog.tvFiltr, "konec ISP v minulosti");
        // These three use up the three scripts, and the last script makes town a template without
        // a value; ready needs no condition and opens no editor.
        for (TreeNode* node : { &own, &linked, &town }) dialog.tvFiltr.OnMarkClick(*node);
        dialog.tvFiltr.OnMarkClick(ready);
        const auto states = [&] {
          return QString("%1%2%3%4")
              .arg(own.State())
              .arg(linked.State())
              .arg(town.State())
              .arg(ready.State())
              .toStdString();
        };
        CHECK(states() == "2222");
        CHECK(CurrentFilterHolder.GetFilterCaption(tbSTUD) == "Ročník:2;Ročník:2;Město:;konec ISP v minulosti");
        dialog.bNastavFiltryTrideni.Click();
        CHECK(said.Take() == "Nejdřív vyplňte (případně odstraňte) šablony (červené položky) z vybraných položek.");

        Press("Alt+K");
        // Goes from the bottom up, so that a deletion does not shift the rows still to come.
        // Afterwards linked has state 3, taken out with its conditions kept, while the template
        // and the item without conditions fall back to 1.
        for (int row : { 4, 3, 2 }) {  // all but the first
          dialog.sgPolozky.Select(0, row);
          Press("Delete");
        }
        CHECK(states() == "2311");
        CHECK(CurrentFilterHolder.GetFilterCaption(tbSTUD) == "Ročník:2;");
        // No script is left, so an editor opening here would throw; the kept condition simply
        // comes back, from state 3 to 2.
        dialog.tvFiltr.OnMarkClick(linked);  // without a question
        CHECK(states() == "2211");
        // With SROC gone from the SQL, it is the study's own year that was taken out, not the
        // linked item of the same name.
        dialog.tvFiltr.OnMarkClick(own);
        CHECK_FALSE(CurrentFilterHolder.GetSQLWhere(tbSTUD).contains("SROC"));
        dialog.btnOdstranVsechnyPol.Click();
        CHECK(CurrentFilterHolder.GetFilterCaption(tbSTUD) == "");
        CHECK_FALSE(dialog.HasSelectedItems());
        // The references taken above belong to the old tree and must not be used after this.
        dialog.bVratZpatky.Click();
        CHECK(Node(dialog.tvFiltr, "Ročník").State() != 2);  // the tree is a new one
        dialog.Close();
      },
      { add, add, [](TFiltryNovePodm& editor) {
         editor.chbSablona.SetChecked(true);
         editor.BOK.Click();
       } });
}

TEST_CASE("filter items: favourites are kept and go back to their place; the funnel lists what holds a text") {
  TestHouse house;
  LoadCurrentFilters();
  ShownMessages said;
  const auto choose = [](TTreeView& tree, TreeNode& node, const char* caption) {
    tree.Select(&node);
    // Has to be set before Popup, which runs it. An entry that is missing or disabled raises an
    // error, so a step cannot be skipped unnoticed.
    AtPopup = [&](TPopupMenu& menu) {
      for (TMenuItem* item : menu.Items()) {
        if (item->Caption() == caption && item->Enabled()) return item->Click();
      }
      throw Error(QString("not offered: ") + caption);
    };
    tree.PopupMenu->Popup({});
    AtPopup = nullptr;
  };
  // The node must have a sibling on both sides, as neither pointer is checked.
  const auto neighbours = [](const TreeNode& node) {
    return (node.Prior()->Text() + '<' + node.Next()->Text()).toStdString();
  };
  WithFilterDialog([&](TFiltryNove& dialog) {
    TreeNode& item = Node(dialog.tvFiltr, "Semestr");
    const std::string home = neighbours(item);
    // In another program.
    house.Run(
        "insert into FILTRYPOLOZKYOBL (FOIDENT, TABULKA, TYP, CISLO, VAZBA) values (2, 'STUD', 'P', '3', 'ZKOUS')");
    // The row is already stored, though the tree was filled without it. The first and then the
    // second statement of the move is made to fail; each time the item has to be back in its place
    // and the one row still there.
    for (const int statement : { 1, 2 }) {
      {
        // Its scope ends before the checks, so their own queries run undisturbed.
        const FailingStatement failing(house, statement);
        choose(dialog.tvFiltr, item, "Přesunout do oblíbených");
        CHECK(failing.Reached());
      }
      ProcessMessages();
      CHECK_FALSE(said.Take().empty());
      CHECK(neighbours(item) == home);
      CHECK(house.Value("select count(*) from FILTRYPOLOZKYOBL") == "1");
    }
    choose(dialog.tvFiltr, item, "Přesunout do oblíbených");
    CHECK(house.Rows("select TYP, CISLO, VAZBA from FILTRYPOLOZKYOBL where FOIDENT = 2 and TABULKA = 'STUD'") ==
          QStringList("P|3|ZKOUS"));
    // Filling builds new nodes, so the favourite is looked up again, now with its group in front
    // of its name.
    dialog.FillFilterTree(tbSTUD);
    TreeNode& favourite = Node(dialog.tvFiltr, "Zkoušky.Semestr");
    CHECK(favourite.Parent()->Text() == "Oblíbené položky");
    choose(dialog.tvFiltr, favourite, "Přesunout pryč z oblíbených");
    CHECK(neighbours(favourite) == home);
    CHECK(house.Value("select count(*) from FILTRYPOLOZKYOBL") == "0");

    // A stored favourite whose item does not exist is reported by its number when the tree is
    // filled.
    house.Run("insert into FILTRYPOLOZKYOBL (FOIDENT, TABULKA, TYP, CISLO) values (2, 'STUD', 'P', '99999')");
    dialog.FillFilterTree(tbSTUD);
    CHECK(said.Take() == "Oblíbená položka č. 99999 už se ve filtrech nenabízí.");

    Press("Alt+V");
    Type("v semestru");
    // Both items of that name are listed, and the linked one is told apart by the group in front.
    dialog.FilterSearch.Funnel.Click();
    REQUIRE(dialog.FilterSearch.List.Count() == 2);
    CHECK(dialog.FilterSearch.List[1].Caption() == "Zkoušky.Splněno v semestru");
    Press("Alt+V");
    Type("xyz");
    Press("Enter");
    CHECK(dialog.FilterSearch.Text.Text() == "Neodpovídá žádnemu záznamu !");
    Type("a");  // what was typed comes back and is marked
    CHECK(dialog.FilterSearch.Text.Text() == "a");
    dialog.Close();
  });
}
