// Entering and changing teachers, and their access to the web applications.
#include <doctest/doctest.h>

#include "domain/codelists/code_list_metadata.h"
#include "domain/staff/teacher_window.h"
#include "domain/staff/teachers_grid.h"
#include "domain/staff/web_access_dialog.h"
#include "failing_statement.h"
#include "platform/sql/secret_columns.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shown_messages.h"

// Role 901 is marked T in RUCIT and 902 is marked Z, which decides what a person who no longer
// teaches loses. Person 22 holds 901 too, as a control that must stay untouched. The last
// statement has no semicolon, so tests that append more begin with one.
static const QString kRoles = R"(
  insert into ROLEWEB (RID, RNAZEV, RFAKULTA, RUCIT) values (901, 'Učitel', '90010', 'T');
  insert into ROLEWEB (RID, RNAZEV, RFAKULTA, RUCIT) values (902, 'Sekretariát', '90010', 'Z');
  insert into XXWEB (XOIDENT, XRID, XFAKULTA) values (21, 901, '90010');
  insert into XXWEB (XOIDENT, XRID, XFAKULTA) values (21, 902, '90010');
  insert into XXWEB (XOIDENT, XRID, XFAKULTA) values (22, 901, '90010'))";

// HESLO is a secret column and is read through ReadSecrets, keyed by the person's number.
static QString WebPassword(const QString& person) {
  return ReadSecrets(MainSession().Database(), "OSOBALOGIN", person.toLongLong())["HESLO"];
}

// Opens the editor on the record 00021 of faculty 90010, which belongs to person 21.
static TeacherOpening Existing() { return { { "00021", "90010", true }, { "21" } }; }

TEST_CASE("teachers: a student who becomes a teacher is written only by OK, whole, after any failure") {
  TestHouse house("insert into OSOBA (OIDENT, OIDOS, OPRIJMENI, OJMENO) values (1000901, '77000001', 'Žlutá', 'Eva')");
  LoadCodeListMetadata("TSTUDENT");
  ShownMessages said({ "Ano" });
  // Gives no row until the person is in OSOBAUZIV. The left join would also show a person who was
  // written without the record in ZAM, so a half-finished save can't hide.
  const QString written = R"(
    select NAZEV, USTAV, AKTIVNI, o.OIDENT
      from OSOBAUZIV o left join ZAM z on z.OIDENT = o.OIDENT where OIDOS = '77000001')";
  int editors = 0;
  // Stands in for the user at each modal window, both the chooser and the editor. On every entry
  // it first makes sure that nothing has been written yet.
  AtModal = [&](TForm& form) {
    CHECK(house.Rows(written).isEmpty());
    if (auto* choice = dynamic_cast<TFUcitNew*>(&form)) {
      // The search text has neither the capital nor the accents of "Žlutá" and must find her all
      // the same.
      choice->ePrijmeni.SetText("zlut");
      choice->bHledej.Click();
      // The chosen person is used until the second editor has been opened; after that the chooser
      // is simply closed.
      if (editors < 2) choice->bPouzit.Click();
    } else if (++editors > 1) {  // the first editor is left without saving
      auto& editor = dynamic_cast<TUcitEdit&>(form);
      editor.QUcit["UUSTAV"].Set("INF");
      // Each round lets the statement with the next number fail and clicks OK again in the same
      // editor. The loop ends when the save succeeds, or when the save had fewer statements than
      // the number, so that nothing was made to fail.
      for (int number = 1; form.ModalResult != mrOk; ++number) {
        CHECK(house.Rows(written).isEmpty());
        const FailingStatement failing(house, number);
        // Drops the messages of the failed rounds, so that the INFO below shows what the last one
        // said.
        said.Take();
        editor.bOK.Click();
        if (!failing.Reached()) break;
      }
      INFO(said.Take());
      CHECK(form.ModalResult == mrOk);
    }
    // A window that nobody has answered is cancelled here; this also closes the first editor
    // without saving.
    if (form.ModalResult == mrNone) form.ModalResult = mrCancel;
  };
  const QString code = NewTeacher("90010").Code;
  // The handler refers to local variables of this test and must not outlive them.
  AtModal = nullptr;
  CHECK(code.size() == 5);
  // The number is read back and not taken from the OSOBA row, since the record of a user may have
  // got its own.
  const QString teacher = house.Value("select OIDENT from OSOBAUZIV where OIDOS = '77000001'");
  CHECK(house.Rows(written) == QStringList{ "Žlutá,E.|INF|T|" + teacher });
  CHECK(WebPassword(teacher) == "EQLV_CK");
}

// The list is searched for "učitel", then the teacher's name is changed so that it no longer fits.
// The grid must still stand on him.
TEST_CASE("teachers: the list stands on the one that was saved, also when he is no longer what was searched for") {
  TestHouse house;
  LoadCodeListMetadata("TSTUDENT");
  ShownMessages said({ "Ano" });
  QString current;
  AtModal = [&](TForm& form) {
    // The editor's branch returns early, so closing is left to a guard that runs on either way
    // out.
    const auto close = qScopeGuard([&form] {
      if (form.ModalResult == mrNone) form.ModalResult = mrCancel;
    });
    if (auto* editor = dynamic_cast<TUcitEdit*>(&form)) {
      editor->QOsoba["ONAZEV"].Set("Žlutý V.");
      editor->QOsoba["OPRIJMENI"].Set("Žlutý");
      editor->QOsoba["OPSC"].Set("11000");
      return editor->bOK.Click();
    }
    auto& grid = dynamic_cast<DataGrid&>(*form.FindComponent("GUcit"));
    dynamic_cast<TEdit&>(*form.FindComponent("eVNazvu")).SetText("učitel");
    // The click opens the editor while this handler is still running, so AtModal is entered a
    // second time. The next line therefore reads the grid after the save.
    dynamic_cast<TButton&>(*form.FindComponent("bOprava")).Click();
    current = (*grid.Data())["NAZEV"].Text();
  };
  CHECK(ShowTeachersGrid(true, "90010"));
  AtModal = nullptr;
  INFO(said.Take());
  CHECK(current == "Žlutý V.");
}

// Person 22 holds the login KOLEGA among the users, while "zluta" belongs to a person with another
// personal number. So the two logins are refused for different reasons.
TEST_CASE("teachers: entries that are refused") {
  TestHouse house(R"(
    update OSOBAUZIV set OLOGIN = 'KOLEGA' where OIDENT = 22;
    update OSOBAUZIV set OSTAT = null where OIDENT = 21;
    insert into OSOBA (OIDENT, OIDOS, OPRIJMENI, OLOGIN) values (1000901, '77000001', 'Žlutá', 'zluta'))");
  LoadCodeListMetadata("TSTUDENT");
  ShownMessages said({ "Ano" });
  // The last case shows the check of the birth code: 8001010006 begins with 80, 01, 01 and so
  // means 1 January 1980, which 2.1.1980 contradicts.
  const std::pair<QVariantMap, std::string> cases[] = {
    { { { "OIDOS", "1234567" } }, "přesně osmiciferné" },
    { { { "OLOGIN", "KOLEGA" } }, "Zadaný login již existuje." },
    { { { "OLOGIN", "ZLUTA" } }, "Neshoda osobních čísel!" },
    { { { "OJMENO", "Jiné" }, { "OPRIJMENI", "Jiný" } }, "jména a příjmení najednou" },
    { { { "ORODC", "8001010006" }, { "ODATNAR", "2.1.1980" } }, "neodpovídá rodnému číslu" },
  };
  for (const auto& [typed, fault] : cases) {
    // A new editor for each case, as the refused one would keep the values typed before and could
    // fail for the wrong reason.
    TUcitEdit editor(Existing());
    for (const auto& [column, value] : typed.asKeyValueRange()) editor.QOsoba[column].Set(value);
    CHECK_FALSE(SaveTeacher(editor));
    const std::string messages = said.Take();
    CHECK_MESSAGE(messages.find(fault) != std::string::npos, messages);
  }
}

TEST_CASE("teachers: web roles go with the save, and only the person's own") {
  TestHouse house(kRoles + "; update OSOBAUZIV set OSTAT = null where OIDENT = 21");
  LoadCodeListMetadata("TSTUDENT");
  ShownMessages said({ "Ano" });
  // The button for web access follows the right akULoginy, which is read when an editor is
  // created.
  for (const bool right : { false, true }) {
    CurrentRights.akULoginy = right;
    CHECK(TUcitEdit(Existing()).bWWW.Visible() == right);
  }
  const auto roles = [&] { return house.Rows("select XOIDENT, XRID from XXWEB where XRID > 900 order by 1, 2"); };
  // This editor is gone at the end of the statement without a save, so the unticked box must leave
  // the three roles in place.
  TUcitEdit(Existing()).chbAktivni.SetChecked(false);
  CHECK(roles().size() == 3);
  {
    TUcitEdit editor(Existing());
    // Ending the teaching takes role 901, marked T, from person 21 and leaves 902. Person 22 keeps
    // the same 901.
    editor.chbNeuci.SetChecked(true);
    CHECK_MESSAGE(SaveTeacher(editor), said.Take());
    CHECK(roles() == QStringList{ "21|902", "22|901" });
  }
  TUcitEdit editor(Existing());
  editor.chbAktivni.SetChecked(false);
  CHECK(SaveTeacher(editor));
  CHECK(roles() == QStringList{ "22|901" });
}

// Roles are bound to a teacher record by its code in XUCIT: 901 to 00021, 902 to 77771 and 903 to
// 77772, the last at another faculty. Person 21 thus has three records with one role each.
TEST_CASE("teachers: a record that ends takes its own roles, and a death ends all records and their roles") {
  TestHouse house(kRoles + R"(; update OSOBAUZIV set OSTAT = null where OIDENT = 21;
    insert into UCITNUM (UKOD, UOIDENT, UFAKULTA, UUSTAV, UAKTIVNI) values ('77771', 21, '90010', 'MAT', 'T');
    insert into UCITNUM (UKOD, UOIDENT, UFAKULTA, UUSTAV, UAKTIVNI) values ('77772', 21, '90020', 'INF', 'T');
    update XXWEB set XUCIT = '00021' where XOIDENT = 21 and XRID = 901;
    update XXWEB set XUCIT = '77771' where XOIDENT = 21 and XRID = 902;
    insert into XXWEB (XOIDENT, XRID, XFAKULTA, XUCIT) values (21, 903, '90020', '77772'))");
  LoadCodeListMetadata("TSTUDENT");
  SettingsForTests().UniversityInstallation = "other";
  ShownMessages said({ "Ano" });
  // Lists the roles that are left and then the codes of the active records, in one line, so that a
  // single comparison covers both.
  const auto left = [&] {
    return (house.Rows("select XRID from XXWEB where XOIDENT = 21 order by 1") +
            house.Rows("select UKOD from UCITNUM where UOIDENT = 21 and UAKTIVNI = 'T' order by 1"))
        .join(' ');
  };
  {
    TUcitEdit editor(Existing());
    // Ends 00021 alone: its role 901 goes, while the other two records and their roles remain.
    editor.chbAktivni.SetChecked(false);
    CHECK_MESSAGE(SaveTeacher(editor), said.Take());
    CHECK(left() == "902 903 77771 77772");
  }
  TUcitEdit editor(Existing());
  // A date of death reaches beyond the opened record, also to the one at faculty 90020. Person 22
  // must keep his role.
  editor.QOsoba["ODZEMREL"].Set(QDate(2026, 12, 20));
  CHECK_MESSAGE(SaveTeacher(editor), said.Take());
  CHECK(left() == "");
  CHECK(house.Value("select count(*) from XXWEB where XOIDENT = 22") == "1");
  // The records are set active again behind the editor's back while the date of death stays. UCIT
  // must still offer no valid teacher for this person.
  house.Run("update UCITNUM set UAKTIVNI = 'T' where UOIDENT = 21");  // a death that was recorded elsewhere
  CHECK(house.Value("select count(*) from UCIT where OIDENT = 21 and NEPLATNOST is null") == "0");
}

// Person 21 starts without roles and without a login record, so adding the role has to ask for a
// password and create both.
TEST_CASE("teachers: the first web role brings a password") {
  TestHouse house(kRoles + "; delete from XXWEB where XOIDENT = 21; delete from OSOBALOGIN where OIDENT = 21");
  LoadCodeListMetadata("TSTUDENT");
  ShownMessages said({ "Ano" });
  AtModal = [&](TForm& form) {
    const auto control = [&](const char* name) { return dynamic_cast<TControl*>(form.FindComponent(name)); };
    control("bPridat")->Click();
    dynamic_cast<TComboBox*>(control("cbRole"))->SetItemIndex(0);
    // The cases are tried one after another in the same window, which stays open after a refusal.
    // "Ucitel" differs from the login UCITEL only in case and is refused; "abcde" has just the
    // five characters required. An empty message stands for success.
    const std::tuple<const char*, const char*, std::string> cases[] = {
      { "abcd", "abcd", "Heslo je příliš krátké - min. počet znaků je 5" },
      { "Ucitel", "Ucitel", "Heslo nesmí být shodné s loginem" },
      { "abcde", "abcdf", "Hesla nejsou shodná" },
      { "abcde", "abcde", "" },
    };
    for (const auto& [first, second, message] : cases) {
      control("eHeslo")->SetText(first);
      control("eHeslo2")->SetText(second);
      control("bOK")->Click();
      CHECK(said.Take() == message);
    }
    // Cancelling after the last OK loses nothing: the role and the password were already written
    // by that click.
    form.ModalResult = mrCancel;
  };
  ShowWebAccess({ .Code = "00021", .PersonId = "21", .Login = "UCITEL", .Faculty = "90010", .Department = "INF" });
  AtModal = nullptr;
  // The department INF comes from the opening values, not from the role that was picked.
  CHECK(house.Rows("select XRID, XUSTAV from XXWEB where XOIDENT = 21") == QStringList{ "901|INF" });
  CHECK(WebPassword("21") == "8587D865");
}

// Starts from a valid login with two roles. Cancelling must end both, and the next role must make
// the same person's login valid again.
TEST_CASE("teachers: a cancelled web access is given back with the next role") {
  TestHouse house(kRoles + "; insert into OSOBALOGIN (OIDENT, HESLO) values (21, '8587D865')");
  LoadCodeListMetadata("TSTUDENT");
  SettingsForTests().UniversityInstallation = "other";
  ShownMessages said({ "Ano" });
  // Opens the window and runs the given steps in it with a lookup of controls by name. The window
  // is closed by mrCancel, so whatever is to be kept must be written by the steps themselves.
  const auto show = [](const std::function<void(const std::function<TControl*(const char*)>&)>& use) {
    AtModal = [&](TForm& form) {
      use([&](const char* name) { return dynamic_cast<TControl*>(form.FindComponent(name)); });
      form.ModalResult = mrCancel;
    };
    ShowWebAccess({ .Code = "00021", .PersonId = "21", .Login = "UCITEL", .Faculty = "90010", .Department = "INF" });
    AtModal = nullptr;
  };
  // Gives two counts, valid logins and roles, so "1|2" is one login with two roles. A login whose
  // end lies in the past isn't counted, although its record is still there.
  const auto access = [&] {
    return house.Value(R"(select count(*) || '|' || (select count(*) from XXWEB where XOIDENT = 21)
                            from OSOBALOGIN where OIDENT = 21 and (PLATNOSTDO is null or PLATNOSTDO > sysdate))");
  };
  CHECK(access() == "1|2");
  show([](const auto& control) { control("bZrusit")->Click(); });
  CHECK_MESSAGE(access() == "0|0", said.Take());
  show([](const auto& control) {
    control("bPridat")->Click();
    dynamic_cast<TComboBox*>(control("cbRole"))->SetItemIndex(0);
    for (const char* password : { "eHeslo", "eHeslo2" }) control(password)->SetText("abcde");
    control("bOK")->Click();
  });
  CHECK_MESSAGE(access() == "1|1", said.Take());
}
