/*
 * Tests that CheckAllFilled names the empty fields together in one message and puts the focus on
 * the first of them, even when a later one had it.
 */
#include "domain/validation/required_items.h"

#include <doctest/doctest.h>

#include "entry_form.h"
#include "shown_messages.h"

TEST_CASE("checks: all that is missing is named at once, and what cannot be filled now is left out") {
  EntryForm form;
  const std::vector<CheckedItem> items{ { form.First, "ročník" }, { form.Second, "rok" } };
  const auto check = [&] {
    ShownMessages said;
    const bool passed = CheckAllFilled(items);
    const std::string text = said.Take();
    CHECK(passed == text.empty());
    return text;
  };
  form.Second.SetFocus();
  CHECK(check() == "Vyplňte:\nročník\nrok");
  CHECK(form.First.Focused());
  form.First.SetText("1");
  CHECK(check() == "Vyplňte položku: rok");
  CHECK(form.Second.Focused());
  // The user cannot fill a read-only field, so it no longer counts as missing although it is
  // empty.
  form.Second.SetReadOnly(true);
  CHECK(check() == "");
}
