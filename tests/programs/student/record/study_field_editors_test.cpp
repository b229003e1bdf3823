/*
 * Plays a user moving through the study fields of the student window, with focus set and keys
 * pressed against a test database that holds study 901. The test case is one long sequence: a
 * block starts from the values the one before it left in QStud1, so the order of the blocks
 * matters. What is typed stays in the dataset, and the closing attempt to save is refused, so
 * SFINANCE in the table is still 1.
 */
#include "programs/student/record/study_field_editors.h"

#include <doctest/doctest.h>

#include "domain/filters/filter_loading.h"
#include "failing_statement.h"
#include "platform/ui/screen.h"
#include "programs/student/student_window.h"
#include "shown_messages.h"
#include "test_house.h"
#include "user_hand.h"

// In place of what the field holds, and on to the next one.
static std::string Enter(TDBEdit& edit, const QString& text) {
  edit.SetFocus();
  edit.SelectAll();
  Type(text);
  Press("Tab");
  return FStudent->ActiveControl->Name.toStdString();
}

TEST_CASE("fields of a study follow each other while the user types; a refused save leads to the fault") {
  TestHouse house(
      "delete from STUDIUM;"
      "insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, OOBC) values (911, 'Černá', 'Eva', '203');"
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SFID, SDRUH, SFST, SOBOR, SROKP, SDSTUPR, SBEH, SFINANCE,"
      " SVYJAZYK, SSTAV, SDSTAV, SSKR)"
      " values (901, 911, '90010', 1, 'B', 'D', 'BINF', 2025, date '2025-09-15', 1, '1', 'CZE', 'S', date"
      " '2026-09-14', 2026)");
  LoadCurrentFilters();
  StudentWindow window;
  window->Started = false;
  window->Show();
  ProcessMessages();
  ShownMessages said;
  window->MStEdit.Click();
  Dataset& study = window->QStud1;

  CHECK(Enter(window->EditSFINANCE, "11") == "EditSDFinance");  // since when?
  CHECK(window->CBSVyJazyk.Enabled());                          // a trainee's language is free
  window->CBSVyJazyk.SetFocus();
  // One step down from the row's CZE selects ENG; it is read from the dataset after Tab has left
  // the list.
  Press("Down");
  Press("Tab");
  CHECK(study["SVYJAZYK"].Text() == "ENG");
  CHECK(FStudent->ActiveControl == &window->EditSDVyJazyk);

  // Passing through this field without typing must not put the field's own language, CZE, over the
  // ENG picked by hand.
  window->editSObor.SetFocus();  // a click, to copy the code
  Press("Tab");
  CHECK(study["SVYJAZYK"].Text() == "ENG");

  window->NastavActivePage(window->TSStav);
  Enter(window->EditSSTAV, "Z");
  CHECK(study["SARCPRIJMENI"].Text() == "Černá");  // the name at the end of the study
  Enter(window->EditSSTAV, "S");
  CHECK(study["SARCPRIJMENI"].IsNull());

  {
    house.Run("update OBOR set JAZYK = JAZYK");  // no answer is kept from before
    const FailingStatement failing(house, 1);
    // The lookup has to fail before it writes: the error gets out and the dataset still holds ENG.
    CHECK_THROWS_AS(ZmenJazykVyuky(), Error);
    CHECK(study["SVYJAZYK"].Text() == "ENG");
  }

  window->NastavActivePage(window->TSSkola);
  CHECK(Enter(window->EditSFINANCE, "6") == "EditSDFinance");
  CHECK_FALSE(window->CBSVyJazyk.Enabled());
  CHECK(study["SVYJAZYK"].Text() == "CZE");  // that of the field
  // The row was inserted without these two values; once they are filled, the message about
  // financing and language is the only one.
  study["SVZDPREDCH"].Set("K");
  study["SROC"].Set("1");
  Press("Enter");
  CHECK(said.Take() == "Kombinace financování 6 a jazyk výuky \"čeština\" není povolena.");
  CHECK(FStudent->ActiveControl == &window->EditSFINANCE);
  CHECK(window->Editing());
  // The typed 6 survives the refusal in the dataset, so the user can correct it, while the table
  // keeps 1.
  CHECK(study["SFINANCE"].Text() == "6");
  CHECK(house.Value("select SFINANCE from STUDIUM where SIDENT = 901") == "1");
}
