// A bulk command on documents asks for their type in a window; the items of its menu stay for whoever finds them.
#include "domain/documents/bulk/document_type_choice.h"

#include <doctest/doctest.h>

#include "test_house.h"
#include "user_hand.h"

// Each round opens the window from the menu, types a text and presses Enter; the chosen item
// records its own name, which shows that its original handler ran.
TEST_CASE("document types: the window offers what may be used, finds without accents, and presses the item") {
  TestHouse house;
  TForm owner("Owner", "");
  QStringList pressed;
  TMenuItem menu("MDoruceni", &owner);
  menu.SetCaption("&Hromadné vypravení");
  TMenuItem& group = menu.Add("PR", "přijímací řízení (PR)");
  const std::pair<const char*, const char*> types[] = { { "Pozvánka (POZV)", "POZV" },
                                                        { "Rozhodnutí o odvolání (ROZHOD)", "ROZHOD" },
                                                        { "Rozhodnutí (ROZH)", "ROZH" },
                                                        { "Výzva (VYZVOP)", "VYZVOP" },
                                                        { "Výzva && poučení (VYZVY)", "VYZVY" } };
  for (const auto& [name, code] : types)
    group.Add(name, name, [&](TComponent* item) { pressed << item->Name; }).Hint = code;
  // Index 3 is VYZVOP, so typing "vyzv" must pass over it and reach VYZVY.
  group.Items()[3]->SetEnabled(false);
  ChooseTypeInWindow(menu);

  // An empty text takes the first item. "rozhodnuti" matches two names and takes the earlier one,
  // but "rozh" equals the code of the third item, which therefore wins over ROZHOD.
  const std::pair<QString, QString> cases[] = { { "", "Pozvánka (POZV)" },
                                                { "rozhodnuti", "Rozhodnutí o odvolání (ROZHOD)" },
                                                { "rozh", "Rozhodnutí (ROZH)" },
                                                { "vyzv", "Výzva && poučení (VYZVY)" },
                                                { "xx", "" } };
  for (const auto& [typed, expected] : cases) {
    pressed.clear();
    AtModal = [&](TForm& window) {
      // The ampersand that marks the menu's access key is dropped from the title.
      CHECK(window.Caption() == "Hromadné vypravení");
      ProcessMessages();
      Type(typed);
      Press("Enter");
      // When nothing matches, Enter leaves the window open, and it has to be closed for Click to
      // return.
      if (!window.ModalResult) window.Close();
    };
    menu.Click();
    CHECK(pressed.join('|') == expected);
  }
}
