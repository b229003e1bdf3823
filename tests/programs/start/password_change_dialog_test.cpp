/*
 * Plays the change of a database password through its dialog and then tries by separate Session
 * objects which password holds. ChangeDatabasePassword opens the form, the AtModal hook fills the
 * three fields and clicks BOK, and ShownMessages collects the refusals. The accepted changes build
 * on each other: the second must give the password set by the first as the old one.
 */
#include "programs/start/password_change_dialog.h"

#include <doctest/doctest.h>

#include "platform/ui/forms.h"
#include "programs/start/login_window.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("A changed password holds from the next login on, the old one no more") {
  TestHouse house;
  MainSession().Database().StoreAccount("REFERENT", DeriveDbPassword("referent"));
  MainSession().Password = DeriveDbPassword("referent");
  ShownMessages said;
  const auto restore = qScopeGuard([] { AtModal = nullptr; });
  const auto change = [](const QString& old, const QString& typed, const QString& again) {
    AtModal = [=](TForm& form) {
      const auto edit = [&](const char* name) { return static_cast<TEdit*>(form.FindComponent(name)); };
      edit("EStare")->SetText(old);
      edit("ENove1")->SetText(typed);
      edit("ENove2")->SetText(again);
      static_cast<TButton*>(form.FindComponent("BOK"))->Click();
      // A refusal leaves the form open with ModalResult at mrNone; cancelling it here lets
      // ChangeDatabasePassword return.
      if (form.ModalResult == mrNone) form.ModalResult = mrCancel;
    };
    return ChangeDatabasePassword();
  };
  struct Case {
    const char *Old, *New, *Again, *Says;
  };
  // The lengths lie just past the limits: "nov1" has 4 characters, the long one 27. That row
  // leaves the repeat empty and still expects the message on length, so length is judged before
  // the repeat.
  const Case refused[] = {
    { "jine", "nove1", "nove1", "Staré heslo nesouhlasí" },
    { "referent", "nov1", "nov1", "Heslo je příliš krátké (minimum = 5 znaků)" },
    { "referent", "a12345678901234567890123456", "", "Heslo je příliš dlouhé (maximum = 26 znaků)" },
    { "referent", "nové heslo", "nové heslo",
      "Chybné heslo, zadejte jiné. Heslo smí obsahovat písmena bez diakritiky, číslice a znaky # _ $" },
    { "referent", "Referent", "Referent", "Heslo nesmí být shodné s loginem" },
    { "referent", "nove1", "nove2", "Nová hesla nejsou shodná" },
  };
  for (const Case& test : refused) {
    CHECK_FALSE(change(test.Old, test.New, test.Again));
    CHECK(said.Take() == test.Says);
  }
  // The repeat may differ in case, the login may not: "nove_2" is refused below.
  CHECK(change("referent", "Nove_1", "nove_1"));
  CHECK(change("Nove_1", "Nove_2", "Nove_2"));
  CHECK(said.Take() == "");
  CHECK(house.Value("SELECT KDO FROM OSOBALOGIN WHERE OIDENT = 2") == "REFERENT");

  const auto connects = [&](const QString& typed) {
    Session session;
    session.Server = house.File();
    session.User = "REFERENT";
    session.Password = DeriveDbPassword(typed);
    try {
      session.Connect();
      return true;
    } catch (const DbError& error) {
      // Oracle reports a wrong name or password as 1017; another error must not pass for a refused
      // password.
      CHECK(error.Ora == 1017);
      return false;
    }
  };
  CHECK(connects("Nove_2"));
  for (const char* old : { "referent", "Nove_1", "nove_2" }) CHECK_FALSE(connects(old));
}
