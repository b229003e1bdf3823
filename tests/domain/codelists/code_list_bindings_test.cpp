/*
 * Drives a small window over two study records to test how a code, its name and its picker are
 * kept in step. Each test fills a house with rows, loads the code lists and then opens the window,
 * since the bindings made in its constructor need both. Codes are typed or chosen as a user would
 * do it, and the checks read the field of the record, the shown name and the messages. Some tests
 * change the database behind the window to see which answers are read afresh.
 */
#include "domain/codelists/code_list_bindings.h"

#include <doctest/doctest.h>

#include <QDeadlineTimer>

#include "common/feature_switches.h"
#include "domain/codelists/code_list_metadata.h"
#include "platform/data/query.h"
#include "records_service_in_use.h"
#include "shell/record_editor.h"
#include "shown_messages.h"
#include "test_house.h"
#include "user_hand.h"

namespace {

// Has the kinds of binding side by side: code, name and button for finance and town, a combo box
// for the state, and a bank whose code is in a plain edit and belongs to no field of the record.
struct StudyForm : TForm {
  UI(TDBEdit, EditSFINANCE, EditSSTAV, EditSVYOBEC)
  UI(TEdit, EFinance, EObec, EBank, EBankName)
  UI(TSpeedButton, BFinance, BObec)
  UI(TButton, BBank, BOK)
  UI(TComboBox, CBStav)
  Query Study;
  // Points to Study, which must stay declared before it, so that it is built earlier and destroyed
  // later.
  DataSource Source{ &Study };

  StudyForm() : TForm("StudyForm", "Studium") {
    Body({ Lines({ { Label("Financování"), EditSFINANCE, EFinance, BFinance }, { Label("Stav"), EditSSTAV, CBStav },
                   { Label("Obec"), EditSVYOBEC, EObec, BObec }, { Label("Banka"), EBank, EBankName, BBank } }),
           BOK("&OK") });
    BindFields(*this, Source);
    // The condition keeps out the other studies of the house; the order makes 901 the first record
    // and 902 the one after Next().
    Study.SetSql("select * from STUDIUM where SIDENT > 900 order by SIDENT");
    Study.Open();
    BindCodeListEdit({ .Table = "FINANCE", .CodeEdit = &EditSFINANCE, .NameEdit = &EFinance, .Picker = &BFinance });
    BindCodeListEdit({ .Table = "STAV", .CodeEdit = &EditSSTAV, .Picker = &CBStav, .Required = true });
    BindCodeListEdit({ .Table = "OBEC", .CodeEdit = &EditSVYOBEC, .NameEdit = &EObec, .Picker = &BObec });
    BindCodeListEdit({ .Table = "BANKA", .CodeEdit = &EBank, .NameEdit = &EBankName, .Picker = &BBank });
    Show();
  }

  // Types over what the edit holds and goes on.
  void Enter(TEdit& edit, const QString& text) {
    // Selecting all makes the typed text replace the old code. The move to BBank at the end
    // matters as much: a code is judged when the focus leaves its edit.
    edit.SetFocus();
    edit.SelectAll();
    Type(text);
    BBank.SetFocus();
  }
};

}  // namespace

// B has ended, D and bank 1 are invalid, and the state '?' of 902 is in no list. Study 902 also
// has no town. The last statement has no semicolon, so whoever adds another must begin with one.
static const char* const Studies =
    "insert into FINANCE (KOD, NAZEV, DDO) values ('B', 'Stará', date '2026-12-20');"
    "insert into FINANCE (KOD, NAZEV, NEPLATNOST) values ('D', 'Neplatná', 'A');"
    "insert into BANKA (KOD, NAZEV, NEPLATNOST) values ('1', 'Banka', 'A');"
    "insert into OBEC (KOD, NAZEV) values ('11', 'Horní Lhota');"
    "insert into OBEC (KOD, NAZEV) values ('12', 'Dolní Lhota');"
    "insert into STUDIUM (SIDENT, SFINANCE, SSTAV, SVYOBEC) values (901, '1', 'S', '11');"
    "insert into STUDIUM (SIDENT, SFINANCE, SSTAV) values (902, '6', '?')";

TEST_CASE("code list bindings: names follow the code, ended and invalid codes are told") {
  TestHouse house(Studies);
  LoadCodeListMetadata("TSTUDENT");
  StudyForm form;
  CHECK(form.EFinance.Text() == "hrazené ze státního rozpočtu");
  CHECK(form.CBStav.SelectedItem() == "studuje");
  CHECK(form.EObec.Text() == "Horní Lhota");
  form.Study.Next();
  CHECK(form.EFinance.Text() == "samoplátce");
  CHECK(form.CBStav.SelectedItem() == "??? ?");
  CHECK(form.EObec.Text() == "");
  form.Study.First();

  const std::string question = "Vyplnili jste expirovanou položku číselníku. Chcete ji přesto použít ?";
  {
    // The answers are used in order: the first B is refused and the field goes back to 1, the
    // second B is accepted and stays.
    ShownMessages said({ "Ne", "Ano" });
    form.Enter(form.EditSFINANCE, "B");
    CHECK(said.Take() == question);
    CHECK(form.Study["SFINANCE"].Text() == "1");
    form.Enter(form.EditSFINANCE, "B");
    CHECK(said.Take() == question);
    CHECK(form.Study["SFINANCE"].Text() == "B");
    form.EditSFINANCE.SetFocus();  // only passing by
    form.BBank.SetFocus();
    CHECK(said.Take() == "");
    form.Study.Next();
    form.Enter(form.EditSFINANCE, "B");
    CHECK(said.Take() == question);  // the answer was for the other record
    form.Study.Cancel();
    form.Study.First();
    // An invalid code is refused without a question, and the accepted B comes back together with
    // its name.
    form.Enter(form.EditSFINANCE, "D");
    CHECK(said.Take() == "Vyplnili jste neplatnou položku číselníku");
    CHECK(form.EFinance.Text() == "Stará");
    // The list in memory still holds 6 as valid, so the refusal shows that the validity of a typed
    // code is read from the database.
    house.Run("update FINANCE set NEPLATNOST = 'A' where KOD = '6'");  // by a colleague, since the login
    form.Enter(form.EditSFINANCE, "6");
    CHECK(said.Take() == "Vyplnili jste neplatnou položku číselníku");
    CHECK(form.Study["SFINANCE"].Text() == "B");

    form.EBank.SetText("1");  // set by the program: not the user's fault
    form.EBank.SetFocus();
    form.BBank.SetFocus();
    CHECK(said.Take() == "");
    // Passes when the two sides differ. The town is 11 here, so IsNull() is false and the check
    // has to return true.
    CHECK_FALSE(CheckCodeListBinding(form.BObec, "Obec") == form.Study["SVYOBEC"].IsNull());
    // Leaving the edit with an unknown code says nothing yet; the message comes from the check,
    // with the given label in front.
    form.Enter(form.EditSVYOBEC, "99");
    CHECK(form.EObec.Text() == "??? 99");
    CHECK_FALSE(CheckCodeListBinding(form.BObec, "Obec"));
    CHECK(said.Take() == "Obec: \nzadaný kód není v číselníku");
  }
}

TEST_CASE("code list bindings: a combo box writes what was chosen, and nothing else") {
  TestHouse house(Studies);
  LoadCodeListMetadata("TSTUDENT");
  StudyForm form;
  // Sets the text while the combo box has the focus and then leaves it, which is when the choice
  // is written. The result is what the record holds afterwards.
  const auto choose = [&](const char* name) {
    form.CBStav.SetFocus();
    form.CBStav.SetText(name);
    form.BBank.SetFocus();
    return form.Study["SSTAV"].Text();
  };
  CHECK(choose("opakuje ročník") == "S");  // the row is not being edited
  CHECK(form.CBStav.SelectedItem() == "studuje");
  form.Study.Edit();
  CHECK(choose("opakuje ročník") == "O");
  // The new name sorts to the front and moves the other items by one. A choice tied to the
  // position of an item would now write the wrong code.
  house.Run("insert into STAV (KOD, NAZEV) values ('0', 'abecedně první')");
  ReloadCachedCodeList("STAV");
  CHECK(choose("opakuje ročník") == "O");
  CHECK(choose("abecedně první") == "0");
  QString saved;
  // Reads the field inside the click, so it proves that the choice was written before the handler
  // ran and not after it.
  form.BOK.OnClick = [&](TComponent*) { saved = form.Study["SSTAV"].Text(); };
  form.CBStav.SetFocus();
  form.CBStav.SetText("opakuje ročník");
  Press("Alt+O");  // a save by a key, with the focus still in the combo box
  CHECK(saved == "O");
  form.Study.Cancel();
  // The list is not reloaded, so the combo box still offers O; the choice is refused when it is
  // made, and S stays.
  house.Run("update STAV set NEPLATNOST = 'A' where KOD = 'O'");
  form.Study.Edit();
  ShownMessages said;
  CHECK(choose("opakuje ročník") == "S");
  CHECK(said.Take() == "Vybrali jste neplatnou položku číselníku");
  form.Study.Cancel();

  form.Study.Next();
  form.Study.Edit();
  form.CBStav.SetFocus();
  form.BBank.SetFocus();
  CHECK(form.Study["SSTAV"].Text() == "?");  // a code without a name stays
  StudyStateVExpired = true;
  // The switch is global and has to be put back however the test ends.
  const auto back = qScopeGuard([] { StudyStateVExpired = false; });
  CHECK(choose("na stáži") == "?");
  CHECK(said.Take() == "Položku číselníku není možné ručně vybrat");
  CHECK(form.CBStav.SelectedItem() == "??? ?");
}

TEST_CASE("code list bindings: a choice that was given up stays with nobody, also where the next record has no code") {
  // Both records lose their state, so a choice carried over from 901 to 902 would show as a value
  // in an empty field.
  TestHouse house(QString(Studies) + "; update STUDIUM set SSTAV = null where SIDENT > 900");
  LoadCodeListMetadata("TSTUDENT");
  StudyForm form;
  form.Study.Edit();
  form.CBStav.SetFocus();
  Press("Down");
  CHECK(form.CBStav.SelectedItem() != "");
  form.Study.Cancel();  // as Esc does, with the focus still in the combo box
  CHECK(form.CBStav.SelectedItem() == "");
  form.Study.Next();
  form.Study.Edit();
  // The focus never left the combo box, so this is the first moment at which a choice left over
  // from 901 could be written.
  Press("Tab");
  CHECK(form.Study["SSTAV"].IsNull());
}

TEST_CASE("code list bindings: a combo box takes no code that its list does not have, and keeps the record's own") {
  TestHouse house(Studies);
  LoadCodeListMetadata("TSTUDENT");
  StudyForm form;
  form.Study.Edit();
  ShownMessages said;
  form.EditSSTAV.SetFocus();
  form.EditSSTAV.SelectAll();
  Type("Y");
  // Y is in the edit but in no item, so nothing is selected even before the edit is left.
  CHECK(form.CBStav.ItemIndex() == -1);  // the checks of a save ask for a choice
  bool saved = false;
  form.BOK.OnClick = [&](TComponent*) { saved = LeaveFieldFor(form.BOK); };
  Press("Alt+O");
  CHECK(said.Take() == "Stav: \nzadaný kód není v číselníku: Y");
  // The inner brackets are needed: doctest cannot take apart an expression with && in it.
  CHECK((!saved && form.EditSSTAV.Focused()));
  CHECK(form.Study["SSTAV"].Text() == "S");
  CHECK(form.CBStav.SelectedItem() == "studuje");
  form.Study.Cancel();
  form.Study.Next();
  CHECK(form.CBStav.SelectedItem() == "??? ?");
  form.Study.First();
  CHECK_FALSE(form.CBStav.Items().contains("??? ?"));  // it was the other record's
}

TEST_CASE("code list bindings: an appeal that comes through the records service is not typed by hand") {
  TestHouse house("update PARAMS set PASPSLPOVOLZADOSTP = null");
  LoadCodeListMetadata("TSTUDENT");
  const RecordsServiceInUse service(house);
  StudyForm form;
  // EBank and its button already serve the list BANKA; that binding has to end before they get
  // another.
  UnbindCodeList(form.BBank);
  BindCodeListEdit(
      { .Table = "TZADOSTI", .CodeEdit = &form.EBank, .NameEdit = &form.EBankName, .Picker = &form.BBank });
  ShownMessages said;
  form.Enter(form.EBank, "U");
  CHECK(said.Take() == "");
  form.Enter(form.EBank, "P");
  CHECK(said.Take() == "Položku číselníku není možné ručně vybrat");
  house.Run("update PARAMS set PASPSLPOVOLZADOSTP = 'A'");
  // The parameters are held in memory, so the update above counts from here on.
  RecordsServiceInUse::ReloadParameters();
  form.Enter(form.EBank, "P");
  // Checks two things at once: the sum is "P" if there was no message and the code stayed in the
  // edit.
  CHECK(said.Take() + form.EBank.Text().toStdString() == "P");
}

TEST_CASE("code list bindings: a code that is not acceptable shows as unknown and stays") {
  TestHouse house("update POSTAV set NEPLATNOST = 'A' where KOD = (select min(KOD) from POSTAV)");
  LoadCodeListMetadata("TSTUDENT");
  StudyForm form;
  const QString code = house.Value("select min(KOD) from POSTAV");
  UnbindCodeList(form.CBStav);
  UnbindCodeList(form.BBank);
  // Set before the binding is made, so the binding meets a code that it would not accept from a
  // user.
  form.EBank.SetText(code);
  BindCodeListEdit({ .Table = "POSTAV", .CodeEdit = &form.EBank, .Picker = &form.CBStav });
  CHECK(form.CBStav.SelectedItem() == "??? " + code);
  CHECK(GetComboCode("POSTAV", form.CBStav) == code);
}

TEST_CASE("code list bindings: the choice opens by keys; a binding ends with its window") {
  TestHouse house(Studies);
  LoadCodeListMetadata("TSTUDENT");
  {
    StudyForm form;
    // Runs when the choice opens as a modal window, because Press does not return until that is
    // closed. The name is found although it is typed without accents.
    const auto before = std::exchange(AtModal, [](TForm&) {
      Type("dolni");
      Press("Enter");  // at once: the list was not narrowed yet
    });
    const auto back = qScopeGuard([&] { AtModal = before; });
    form.EditSVYOBEC.SetFocus();
    Press("Alt+Down");
    CHECK(form.Study["SVYOBEC"].Text() == "12");
    CHECK(form.EObec.Text() == "Dolní Lhota");

    UnbindCodeList(form.BObec);
    BindCodeList({ .Table = "OBEC",
                   .CodeEdit = &form.EditSVYOBEC,
                   .NameEdit = &form.EObec,
                   .Picker = &form.BObec,
                   .NameTypeable = true });
    AtModal = [](TForm&) {
      ProcessMessages();  // it has come to the front
      Press("Enter");
    };
    form.EObec.SetFocus();
    form.EObec.SelectAll();
    Type("horni");
    // The choice opens some time after the typing, so messages are handled until the code changes.
    // After five seconds the loop gives up and the check below fails instead of the test hanging.
    for (QDeadlineTimer patience(5000); form.Study["SVYOBEC"].Text() == "12" && !patience.hasExpired();)
      ProcessMessages();
    CHECK(form.Study["SVYOBEC"].Text() == "11");
    CHECK(form.EObec.Text() == "Horní Lhota");

    // Without its binding the name no longer follows: the code is now 6, the name is still that of
    // 1.
    UnbindCodeList(form.BFinance);
    form.EditSFINANCE.SetText("6");
    CHECK(form.EFinance.Text() == "hrazené ze státního rozpočtu");
  }
  // The first window is gone by now; its combo boxes must have left the list of those to refresh.
  RefreshCodeListCombos();
  StudyForm again;  // may stand where the first one stood
  CHECK(again.CBStav.SelectedItem() == "studuje");
  again.EditSFINANCE.SetText("6");
  CHECK(again.EFinance.Text() == "samoplátce");

  // The rights go by the group of the field under the code edit, and they reach the button and the
  // name that are bound to it.
  again.Study["SFINANCE"].Group = 33;
  again.Study["SVYOBEC"].Group = 2;
  ApplyCodeListRights(again.Study, 0b010, 0b010);
  CHECK(again.BFinance.Visible());
  CHECK(again.BFinance.Tag == -1);
  CHECK_FALSE(again.EObec.Visible());
}
