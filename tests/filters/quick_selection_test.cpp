/*
 * Opens the quick selection above a small window, types a value and checks which studies the
 * window's query then holds, in which order, and what its label says. ListWindow owns the query,
 * the columns and the label that ShowQuickSelection gets by pointer. The form itself is reached
 * through the global FiltryNoveRVyber, and each case makes its own window and form.
 */
#include "filters/quick_selection.h"

#include <doctest/doctest.h>

#include "failing_statement.h"
#include "filters/filter_loading.h"
#include "filters/filter_slots.h"
#include "shown_messages.h"
#include "user_hand.h"

namespace {
struct ListWindow : TForm {  // as a main window with its list of studies
  UI(TLabel, LFiltr)
  UI(TEdit, Other)
  Query Studies;
  const QStringList Columns{ " SIDENT", ",SPRIJMENI" };
  ListWindow() : TForm("FList", "") {
    Body({ LFiltr, Other });
    Show();
  }
  // The form was given pointers to members of this window, so it goes before they do; the null
  // keeps the global from dangling.
  ~ListWindow() override {
    delete FiltryNoveRVyber;
    FiltryNoveRVyber = nullptr;
  }
  void QuickSelection(const QString& mode = "STUD") {
    ShowQuickSelection({ .Mode = mode, .ListQuery = &Studies, .Columns = &Columns, .Host = this, .CaptionLabel = &LFiltr });
  }
  // A query that found nothing gives "", which differs from one that was not opened at all.
  std::string Keys() {
    if (!Studies.Active()) return "closed";
    QStringList keys;
    for (Studies.First(); !Studies.Eof(); Studies.Next()) keys << Studies["SIDENT"].Text();
    return keys.join(' ').toStdString();
  }
};

void Press(std::initializer_list<const char*> keys) {
  for (const char* key : keys) Press(QString(key));
}
}  // namespace

TEST_CASE("quick selection: a value of a field by the keyboard, within the role's rights and sorted as the table") {
  TestHouse house;
  LoadCurrentFilters();
  // Keys() lists the rows as they stand, so the expected "4 6" depends on this sort as well.
  CurrentSortHolder.SetValue(tbSTUD, FieldSort("1", tbSTUD));
  RefreshAllFilterStates();
  ShownMessages said;
  const struct {
    const char* Way;  // from the value on
    const char *Typed, *Keys, *Caption;
  } cases[] = {
    { "", "vzorn", "1", "Příjmení:~vzorn%" },
    { "", "MODELOVA", "4 6", "Příjmení:~MODELOVA%" },
    { "diacritics", "modelova", "", "Příjmení:~modelova%" },
    { "diacritics", "modelová", "4 6", "Příjmení:~modelová%" },
    { "studying", "model", "4", "Příjmení:~model% Jen studující" },
    { "first name", "model", "4 6", "Příjmení:~model%;Jméno:~di%" },
    { "", "O'@%\"~", "", "Příjmení:~O'@%\"~%" },
    { "SOBOR", "inf", "", "Obor:%inf" },
    { "SOBOR", "INF", "1 2 4 5 6", "Obor:%INF" },
  };
  for (const auto& each : cases) {
    CAPTURE(each.Typed);
    ListWindow window;
    window.QuickSelection();
    const QString way = each.Way;
    // Only a way with a capital S is a field to choose: startsWith minds the case, so "studying"
    // does not get in here.
    if (way.startsWith('S')) FiltryNoveRVyber->ChooseItem(way);
    Type(each.Typed);
    if (way == "first name") {
      Press({ "Tab" });
      Type("di");
    }
    if (way == "studying") FiltryNoveRVyber->chbStudujici.SetChecked(true);
    if (way == "diacritics") FiltryNoveRVyber->chbDiakritika.SetChecked(true);
    Press({ "Enter" });
    CHECK(said.Take() == "");
    CHECK(window.Keys() == each.Keys);
    // Section 1 is all that follows the first " || " of the caption.
    CHECK(window.LFiltr.Caption().section(" || ", 1) == QString(each.Caption));
    CHECK(window.LFiltr.Ink() == clRed);
    CHECK(window.Tag == 9999);
    CHECK(ActiveForm() == &window);
  }
}
