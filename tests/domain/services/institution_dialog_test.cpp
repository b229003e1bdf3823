/*
 * Drives the institution dialog by keys and clicks and then checks the database rows it leaves. A
 * fixture holds the database, a business register answering locally, and a hook that runs the
 * test's steps once the modal window opens. The steps must therefore be handed over before the
 * editing function is called, as that call returns after the window has closed. The cases cover an
 * institution taken from a request, one entered by hand, and the refusals.
 */
#include "domain/services/institution_dialog.h"

#include "../../../workshop/partners/registers.h"
#include "domain/codelists/code_list_metadata.h"
#include "platform/ui/data_grid.h"
#include "records_service_in_use.h"
#include "shown_messages.h"
#include "user_hand.h"

namespace {

// Members are built before the constructor's body runs, so the database is there for the code
// lists and the register already has an address for the settings.
struct Institutions {
  Institutions() {
    LoadCodeListMetadata("TSTUDENT");
    SettingsForTests().BusinessRegisterHost = Register.Address();
  }
  // The hook captures this, so it has to be dropped before the fixture is gone.
  ~Institutions() { AtModal = {}; }
  void InDialog(const std::function<void()>& hand) {
    // The hook also serves windows opened from within the steps. Anything but the main dialog is
    // treated as the picker, which gets faculty 90010 and is confirmed at once, so the steps need
    // not deal with it.
    AtModal = [this, hand](TForm& window) {
      if (window.Name != "FZadostInstituce") {  // the picker of faculties
        static_cast<DataGrid*>(window.FindComponent("gFNUM"))->Data()->Locate({ "KOD" }, { "90010" });
        return static_cast<TButton*>(window.FindComponent("BOk"))->Click();
      }
      // Set before the steps run, because operator[] looks controls up through this pointer.
      // Outside a running dialog the operator must not be used.
      Dialog = &window;
      hand();
    };
  }
  TControl& operator[](const char* name) const { return *static_cast<TControl*>(Dialog->FindComponent(name)); }
  // Columns are joined by a bar. No row gives an empty string, and several rows would run together
  // and fail the comparison.
  QString Stored(const QString& code) {
    return House.Rows("select NAZEV, ICO, ZEM, ADRMISTO, TYP from INSTITUCE where KOD = '" + code + "'").join("");
  }

  // Elements 1 and 2 share the suffix __2, and the second holds the company number with stray
  // spaces. Element 3 and request 8 are there to reveal a write that reaches too far.
  TestHouse House{ R"(
    update VYSKOLA set ICO = '90000001', ADRESA = 'Školní 2, Zkušebov' where KOD in ('90000', '90010');
    insert into INSTITUCE (KOD, TYP) values ('OLD', 'E');
    insert into SPREZFORM_PRVKY (ID, SABLONA, KOD) values (1, 7, 'vyberInstituci__2');
    insert into SPREZFORM_PRVKY (ID, SABLONA, KOD) values (2, 7, 'text8__2');
    insert into SPREZFORM_PRVKY (ID, SABLONA, KOD) values (3, 7, 'vyberInstituci');
    insert into SPREZFORM_HODN (PRVEK, ZADOST, HODNOTA) values (1, 7, 'SKH');
    insert into SPREZFORM_HODN (PRVEK, ZADOST, HODNOTA) values (1, 8, 'jiná');
    insert into SPREZFORM_HODN (PRVEK, ZADOST, HODNOTA) values (2, 7, ' 9000 0044');
    insert into SPREZFORM_HODN (PRVEK, ZADOST, HODNOTA) values (3, 7, 'první'))" };
  Partner Register{ AnswerAsBusinessRegister };
  PatientPartners Patience;
  ShownMessages Said{ { "Ano" } };
  TForm* Dialog = nullptr;
};

}  // namespace

TEST_CASE("institution of a request: entered from the register, and stored in that element alone") {
  Institutions f;
  f.InDialog([&] {
    CHECK(f["EANazev"].Text() == "Strojírny \"Kolo & Hřídel\", a.s.");
    // Nothing can be confirmed until an institution has been chosen or entered.
    CHECK_FALSE(f["bOK"].Enabled());
    f["btnNovaInstituce"].Click();
    // Esc abandons the entry and hides its panel. With the panel open again, closing the whole
    // dialog is refused with a message.
    Press("Esc");
    CHECK_FALSE(f["panInstituce"].Visible());
    f["btnNovaInstituce"].Click();
    CHECK_FALSE(f.Dialog->Close());
    CHECK(f.Said.Take() == "Nejprve dokončete opravu instituce");
    for (int twice = 0; twice < 2; ++twice) Press("Alt+P");
    Press("Enter");
    // The code is Z followed by the company number, 90000044.
    CHECK(f["EZNKod"].Text() == "Z90000044");
    Press("Enter");
  });
  CHECK(EditRequestInstitution(7, "vyberInstituci__2"));
  CHECK(f.Stored("Z90000044") == "Strojírny \"Kolo & Hřídel\", a.s.|90000044|203|21000207|E");
  // Of the three values stored for request 7 and the one for request 8, a single one is changed.
  CHECK(f.House.Rows("select PRVEK, ZADOST, HODNOTAUPR from SPREZFORM_HODN where HODNOTAUPR is not null") ==
        QStringList{ "1|7|Z90000044" });
  // The address place stored with the institution must exist together with its municipality, or
  // the institution would point at nothing.
  CHECK(f.House.Rows("select AOBEC, ACOBEC, ATYPSO, ACDOM from ADRMISTO where AKOD = '21000207'") ==
        QStringList{ "900001||P|7" });
  CHECK(f.House.Value("select KROK from OBEC where KOD = '900001'") == "9001");
}

TEST_CASE("new institution: a faculty by keys, with its address from the suggestions") {
  Institutions f;
  f.InDialog([&] {
    Type("9000 0001");
    Press("Tab");
    Type("203");
    // Schools 90000 and 90010 share the company number 90000001. The entry first proposes the
    // university, S90000, and the faculty button then narrows it to S90010 with an address of its
    // own.
    CHECK(f["EIKod"].Text() == "S90000");
    f["btnIFakulta"].Click();
    CHECK(f["EIKod"].Text() + ' ' + f["EIAdresa"].Text() == "S90010 21000002");
    f["EIAdresaText"].SetFocus();
    Type("Ústavní");
    // Typing a new address drops the place chosen before, so that an old place cannot be stored
    // with a new text.
    CHECK(f["EIAdresa"].Text() == "");
    Press("Down");
    // The last line of the list is a note that 15 more suggestions were left out.
    CHECK(static_cast<TListBox&>(f["CIAdresaText"]).Items().back() == "(a dalších 15)");
    Press("Down");
    Press("Enter");
    CHECK(f["EIAdresaText"].Text() == "Ústavní 2, 90010 Zkušebov");
    Press("Enter");
  });
  QString code;
  CHECK(EditInstitution(code));
  CHECK(f.Stored(code) == "Univerzita ve Zkušebově, Přírodovědecká fakulta|90000001|203|21000102|E");
  // Two messages report a difference from the register, yet the institution is stored.
  CHECK(QString::fromStdString(f.Said.Take()).count("neodpovídá údajům v ARES") == 2);
}

TEST_CASE("new institution: what is refused") {
  Institutions f;
  // One dialog serves all rows, so a refusal has to leave it open. The code old is refused because
  // of OLD, so case does not matter; ABCDEFGHIJK has 11 characters, one above the limit; a name of
  // one space counts as empty.
  const std::array<QString, 6> cases[] = {
    // country, company number, name, address, code
    { "", "", "", "", "", "Stát musí být vyplněn" },
    { "998", "", "", "", "", "Kód státu není v číselníku" },
    { "999", "90000044", "", "", "", "IČO vyplňte pouze u českých institucí" },
    { "203", "", "", "", "", "U české instituce je potřeba vyplnit IČO" },
    { "203", "12345678", "", "", "", "IČO nebylo nalezeno v rejstříku (ARES)" },
    { "203", "90000036", "", "", "", "Instituce s tímto IČO již existuje, vyberte ji z číselníku" },
    { "203", "90000052", "Výzkumný ústav zkušební, v. v. i.", "x", "",
      "Pro instituce v ČR musí být vyplněno adresní místo, vyberte adresu z našeptávače" },
    { "999", "", " ", "", "", "Název musí být vyplněn" },
    { "999", "", "N", "", "", "Adresa musí být vyplněna" },
    { "999", "", "N", "A", "i1", "Kód už je použit pro instituci jiného typu, zadejte jiný" },
    { "999", "", "N", "A", "old", "Instituce s tímto kódem již existuje, vyberte ji z číselníku" },
    { "999", "", "N", "A", "AB-12", "Kód smí obsahovat pouze písmena a číslice" },
    { "999", "", "N", "A", "ABCDEFGHIJK", "Kód může mít nejvýše 10 znaků" },
    { "999", "", "N", "A", "", "Kód nemůže být prázdný" },
  };
  f.InDialog([&] {
    for (const auto& typed : cases) {
      size_t next = 0;
      // The order of the edits must match the columns of the table, whose sixth column is the
      // expected message.
      for (const char* edit : { "EIStat", "EIIco", "EINazev", "EIAdresaText", "EIKod" }) f[edit].SetText(typed[next++]);
      f["bOK"].Click();
      CHECK(f.Said.Take() == typed[5].toStdString());
    }
    f["bCancel"].Click();
  });
  QString code;
  CHECK_FALSE(EditInstitution(code));
  // OLD and the one institution that the house starts with; no refused row was stored.
  CHECK(f.House.Value("select count(*) from INSTITUCE") == "2");
}
