/*
 * Checks that the amount, due date, state and payments of a fee agree whichever way they are
 * changed: by a review decision, in the detail window, by instalments, by pairing, in bulk or by
 * filling in a list. FeeHouse gives each test its own data, Detail and WorkInReview drive the real
 * windows, and the tables are read afterwards. Several tests repeat the same steps with
 * instalments off and on, through switch 15010. The tests of applicants also follow UPLATBA, the
 * payment flag of the application, which has to agree with its fees. The current faculty, the
 * program and the clock are shared settings that decide what the windows allow.
 */
#include "domain/fees/fee_balance.h"

#include <QScopedValueRollback>
#include <random>

#include "common/sql/statements.h"
#include "domain/fees/bulk_fee_actions.h"
#include "domain/fees/bulk_fee_window.h"
#include "domain/fees/client_fee_window.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/fee_tab_cells.h"
#include "domain/fees/fees_overview.h"
#include "domain/fees/generic_pairing.h"
#include "domain/fees/instalments.h"
#include "domain/fees/reminder_states.h"
#include "domain/fees/review_request.h"
#include "fee_house.h"

namespace {

// The detail window of a fee, opened at once and driven like a user would. The destructor drops
// unfinished typing and cancels a window that was not accepted, so the next one in the same test
// starts clean. Blocks in the tests serve to end one before the data are changed elsewhere.
struct Detail : TFPopEditVQ {
  explicit Detail(int fee) : TFPopEditVQ({ .Fee = fee, .Editable = true }) { Show(); }
  ~Detail() override {
    ForgetTyping();
    if (Visible()) bCancelBasic.Click();
  }
  // Types as a person does, so the handlers of the field run: the field must be visible to take
  // the focus, and Tab leaves it and thereby commits the text. Assigning to QPop directly goes
  // round this.
  void Enter(TControl& edit, const QString& text) {
    edit.BringIntoView();
    REQUIRE(edit.CanFocus());
    edit.SetFocus();
    text.isEmpty() ? Press("Delete") : ::Type(text);
    Press("Tab");
  }
  // The window closes itself when saving succeeds, so one that is still open means that the fee
  // was refused or a question not confirmed.
  bool Accepted() {
    bOKbasic.Click();
    return !Visible();
  }
};

// Opens a review request of the fee, a new one when request is 0, lets work fill it in and
// confirms. It runs under InstallationCode as the current faculty and puts the former faculty back
// at the end. The data set is reached through a field bound to it.
void WorkInReview(int fee, int request, const std::function<void(Dataset&)>& work) {
  const QString faculty = std::exchange(CurrentFaculty, InstallationCode);
  WorkInWindow([&] { OtevriPoprezkum({ .Fee = fee, .Payer = 1, .Request = request, .Editable = true }); },
               [&](TForm& window) {
                 work(*Part<TDBEdit>(window, "EditULICE").Source()->Data());
                 Part(window, "bOK").Click();
               });
  CurrentFaculty = faculty;
}

// Enters a new request that is complete at once, with the date of the decision, so it acts on the
// fee as soon as it is saved. An empty amount or due date leaves that part of the decision blank.
void Decide(int fee, const char* kind, const char* amount, const char* due) {
  WorkInReview(fee, 0, [&](Dataset& request) {
    for (const char* date : { "DPODATELNA", "DROZHODNUTI" }) request[date].Set("20.12.2026");
    request["ROZREKTORA"].Set(kind);
    request["RRSNIZENO"].Set(amount);
    request["RRODLOZENO"].Set(due);
    request["RRDUVZRUS"].Set("1");
  });
}

}  // namespace

TEST_CASE("fee balance: a decision outlives every later save, and an older one never takes it back") {
  // Six runs: with and without an instalment calendar for three types of fee. With a calendar, the
  // sum of the instalments must follow the decided amount too.
  for (const char* instalments : { "N", "A" }) {
    for (const char* type : { "XKOPIE", "XSAMO", "SDE" }) {
      CAPTURE(instalments);
      CAPTURE(type);
      FeeHouse house;
      ShownMessages said;
      house.Switch(15010, 1, instalments);
      house.AddFee(10, 1, type, "5000");
      if (*instalments == 'A') BeginInstalmentCalendar(10);
      Decide(10, "2", "3000", "31.1.2027");
      Decide(10, "2", "2000", "30.6.2027");
      const QString columns =
          "ACASTKA, to_char(ASPLATNOST, 'DD.MM.'), (select sum(CASTKA) from POPSPLATKY where IDPOP = 10)";
      // The second decision, 2000 by 30 June, is the one in force. Later saves of the first
      // request, even with a new amount of 4000, must leave this as it is.
      const QString decided = QString("2000|30.06.|") + (*instalments == 'A' ? "2000" : "");
      CHECK(house.Fee(10, columns) == decided);
      const int first = house.Value("select min(ID) from POPREZKUM where POPID = 10").toInt();
      WorkInReview(10, first, [](Dataset& request) { request["DDORUCENI"].Set("21.12.2026"); });
      WorkInReview(10, first, [](Dataset& request) { request["RRSNIZENO"].Set("4000"); });
      CHECK(house.Fee(10, columns) == decided);
      Detail window(10);
      window.Enter(window.mPoznamka1, "note");
      CHECK(window.Accepted());
      CHECK(house.Fee(10, columns) == decided);

      // The detail of the fee names no kind of its decision, and may have put the due date off again.
      house.Run("update POPREZKUM set ROZREKTORA = null where ID > " + QString::number(first) +
                ";update POPLATKY set ASPLATNOST = date '2027-07-31' where ID = 10");
      WorkInReview(10, first, [](Dataset& request) { request["RRSNIZENO"].Set("3500"); });
      // The second decision has lost its kind and now gets a date one day before the first.
      // Neither save may bring back 3500 or undo the due date of 31 July.
      WorkInReview(10, first + 1, [](Dataset& request) { request["DROZHODNUTI"].Set("19.12.2026"); });
      CHECK(house.Fee(10, "ACASTKA, to_char(ASPLATNOST, 'DD.MM.')") == "2000|31.07.");
    }
  }
}

TEST_CASE("fee balance: a decision may defer the whole fee to the day of its second half") {
  FeeHouse house;
  ShownMessages said;
  house.AddFee(10, 1, "SDE", "5000");
  house.Run(R"(
    update POPLATKY set SP1CASTKA = 2500, SP2CASTKA = 2500, SP1STAV = 'S', SP2STAV = 'S', ASPLATNOST = date '2026-12-31',
           SP1SPLATNOSTR = date '2026-12-31', SP2SPLATNOSTR = date '2027-03-31' where ID = 10)");
  // The new due date equals that of the second half, 31 March. It must still be taken as a
  // deferral of the whole fee, whose date was 31 December.
  Decide(10, "O", "", "31.3.2027");
  CHECK(house.Fee(10, "to_char(ASPLATNOST, 'DD.MM.')") == "31.03.");
}

TEST_CASE("fee balance: a decision settles the fee, opens it again, and says what is left to the clerk") {
  // The fee starts at 500. Lowered to 300 with 300 paid it is settled; at 200 it is settled too
  // and 100 is reported as overpaid; at 400 it stays open with 300 paid. Lowered to 0 it is
  // settled without a payment. Kind P changes nothing by itself and leaves the rest to the clerk,
  // which the message says.
  const struct {
    const char *Kind, *Amount, *Paid, *Fee, *Said;
  } cases[] = {
    { "S", "300", "300", "F|Z|300", "" },
    { "S", "0", "", "F|Z|0", "" },
    { "S", "200", "300", "F|Z|300",
      "Na poplatek bylo uhrazeno o 100 CZK více, než je jeho výše. Přeplatek je třeba vrátit." },
    { "S", "400", "300", "S|S|300", "" },
    { "P", "", "", "S|S|0",
      "Prominutí ani zrušení samo poplatek nezmění. Nastavte jeho výši nebo stav v detailu poplatku." },
    { "P", "", "500", "F|Z|500",
      "Prominutí ani zrušení samo poplatek nezmění. Nastavte jeho výši nebo stav v detailu poplatku." },
  };
  for (const char* instalments : { "N", "A" }) {
    for (const auto& each : cases) {
      CAPTURE(instalments);
      CAPTURE(each.Amount);
      FeeHouse house;
      ShownMessages said;
      house.Switch(15010, 1, instalments);
      house.AddFee(10, 1, "SDE", "500");
      if (*instalments == 'A') BeginInstalmentCalendar(10);
      if (*each.Paid) {
        house.AddPayment(1, each.Paid);
        QueryRows fee = LockedFee(10);
        PairPayments({ ListedFeeOf(fee), { { { 1, "90010" }, *ReadMoney(each.Paid), "CZK" } } });
      }
      // Clears what the pairing has said, so the check below sees the messages of the decision
      // alone.
      said.Take();
      Decide(10, each.Kind, each.Amount, "20.12.2026");
      CHECK(house.Fee(10, "STAV, SP1STAV, nvl(UHRAZENO, 0)") == each.Fee);
      CHECK(said.Take() == each.Said);
    }
  }
}

TEST_CASE("fee balance: a decision without its date does not act yet, and says so") {
  FeeHouse house;
  ShownMessages said;
  house.AddFee(10, 1, "SDE", "5000");
  // The date of the decision is left out. The request is saved, but the fee keeps its 5000 until
  // the date is added below, and then falls to 2000.
  WorkInReview(10, 0, [](Dataset& request) {
    request["DPODATELNA"].Set("20.12.2026");
    request["ROZREKTORA"].Set("S");
    request["RRSNIZENO"].Set("2000");
  });
  CHECK(house.Fee(10, "ACASTKA") == "5000");
  CHECK(said.Take() == "Rozhodnutí nemá datum, a proto se poplatek nezměnil.");
  const int request = house.Value("select max(ID) from POPREZKUM").toInt();
  WorkInReview(10, request, [](Dataset& request) { request["DROZHODNUTI"].Set("21.12.2026"); });
  CHECK(house.Fee(10, "ACASTKA") == "2000");
}

TEST_CASE("fee balance: a corrected decision names what the former one has left in the fee") {
  // The former decision set 3000 and 31 January. Kind X replaces neither, so both are named as
  // left behind; S still sets the amount, so just the due date is named; 2 covers both and says
  // nothing.
  const struct {
    const char *Kind, *Said;
  } cases[] = {
    { "X", "výši 3000 a splatnost 31.01.2027 podle původního rozhodnutí" },
    { "S", "Poplatek má dál splatnost 31.01.2027 podle původního" },
    { "2", "" },
  };
  for (const auto& each : cases) {
    CAPTURE(each.Kind);
    FeeHouse house;
    ShownMessages said;
    house.AddFee(10, 1, "SDE", "5000");
    Decide(10, "2", "3000", "31.1.2027");
    said.Take();
    WorkInReview(10, house.Value("select max(ID) from POPREZKUM").toInt(),
                 [&](Dataset& request) { request["ROZREKTORA"].Set(each.Kind); });
    const std::string told = said.Take();
    CHECK_MESSAGE((*each.Said ? told.find(each.Said) != std::string::npos : told.empty()), told);
  }
}

TEST_CASE("fee balance: what a clerk has set or entered by hand can be taken back") {
  FeeHouse house;
  ShownMessages said;
  house.Switch(15010, 1);
  house.AddFee(10, 1, "XKOPIE", "400");
  BeginInstalmentCalendar(10);
  {
    Detail window(10);
    // This button closes the fee without payment, as F with X. The block after it sets the state
    // back to S under InstallationCode, and SP1STAV has to return with it.
    window.bNebudeVymahan.Click();
    CHECK(window.Accepted());
    CHECK(house.Fee(10, "STAV, SP1STAV") == "F|X");
  }
  {
    CurrentFaculty = InstallationCode;
    Detail window(10);
    window.QPop["STAV"].Set("S");
    CHECK(window.Accepted());
    CHECK(house.Fee(10, "STAV, SP1STAV, NEPLATNA") == "S|S|");
    CurrentFaculty = "90010";
  }
  Detail window(10);
  window.pgHlavni.SelectPage(window.tsSplatky);
  window.bSplUpravit.Click();
  // An instalment with nothing paid cannot be marked F; the state has to agree with the amount.
  window.QSplatky["STAV"].Set("F");
  window.btnSplOK.Click();
  CHECK(said.Take() == "Stav splátky neodpovídá tomu, kolik je z ní uhrazeno.");
  window.QSplatky["STAV"].Set("S");
  window.Enter(window.dbSplUhrazeno, "400");
  for (TDBEdit* day : { &window.dbSplDUhrazeno, &window.dbSplSplaceno }) window.Enter(*day, "20.12.2026");
  window.btnSplOK.Click();
  CHECK(house.Fee(10) == "F|Z|400");
  window.bSplUpravit.Click();
  // Taking the paid amount back to 0 is enough to open both the instalment and the fee again.
  window.Enter(window.dbSplUhrazeno, "0");
  window.btnSplOK.Click();
  CHECK(house.Fee(10) + " " + house.Instalments(10) == "S|S|0 400|0|S");

  house.AddPayment(1, "400");
  QueryRows fee = LockedFee(10);
  PairPayments({ ListedFeeOf(fee), { { { 1, "90010" }, 400'00, "CZK" } } });
  CHECK(house.Fee(10) == "F|Z|400");
  Detail paid(10);
  // The same 400 now comes from a paired payment and not from typing, and the instalment can no
  // longer be edited.
  CHECK(ErrorsShown([&] { paid.bSplUpravit.Click(); }) == "Splátka je uhrazena, nejde už upravovat.");
}

TEST_CASE(
    "fee balance: days of autumn that are typed in January without their year are no days of payment, and begin no period") {
  FeeHouse house;
  ShownMessages said;
  house.SetNow("2027-01-05 08:00:00");
  house.AddFee(10, 1, "XKOPIE", "400");
  {
    Detail window(10);
    // The clock stands at 5 January 2027, so a day without its year becomes 28.12.2027, which
    // cannot be a day of payment yet. In the same way the period would run from 1.10.2027 to
    // 30.9.2027 and end before it begins.
    for (TDBEdit* day : { &window.DBaSplaceno, &window.dbDUhrazeno }) window.Enter(*day, "28.12.");
    window.Enter(window.DBxPlatnostod, "1.10.");
    window.Enter(window.DBxPlatnostdo, "30.9.");
    CHECK_FALSE(window.Accepted());
    for (TDBEdit* day : { &window.DBaSplaceno, &window.dbDUhrazeno }) window.Enter(*day, "28.12.2026");
    window.Enter(window.DBxPlatnostod, "1.10.2026");
    CHECK(window.Accepted());
  }
  CHECK(said.Take() ==
        "Datum posl. platby: datum nemůže být v budoucnosti\nSplaceno: datum nemůže být v budoucnosti\n"
        "Období poplatku končí dříve, než začíná");
  // A payment date in the future that is already stored must not stop later saves of other fields,
  // as the last save of this block shows.
  house.Run("update POPLATKY set SP1SPLACENO = '31.01.2027' where ID = 10");  // paid in bulk, on its due date
  {
    Detail window(10);
    window.Enter(window.dbedtDPODATELNA, "28.12.");
    // For the day of a request, and below for that of a decision, a future date is merely a
    // question. It is not confirmed here, so the window stays open.
    CHECK_FALSE(window.Accepted());
    CHECK(said.Take() == "datum podání žádosti: zadali jste budoucí datum. Je to v pořádku ?");
    window.Enter(window.dbedtDPODATELNA, "28.12.2026");
    window.QPop["ROZHODNUTI"].Set("28.12.");
    CHECK_FALSE(window.Accepted());
    CHECK(said.Take() == "Datum rozhodnutí: zadali jste budoucí datum. Je to v pořádku ?");
    window.QPop["ROZHODNUTI"].Set("28.12.2026");
    window.QPop["POZNAMKA"].Set("a note");
    CHECK(window.Accepted());
  }
  house.Switch(15010, 1);
  house.AddFee(11, 1, "XKOPIE", "400");
  BeginInstalmentCalendar(11);
  Detail window(11);
  window.pgHlavni.SelectPage(window.tsSplatky);
  window.bSplUpravit.Click();
  window.Enter(window.dbSplUhrazeno, "400");
  for (TDBEdit* day : { &window.dbSplDUhrazeno, &window.dbSplSplaceno }) window.Enter(*day, "28.12.");
  window.btnSplOK.Click();
  // The dates of an instalment follow the same rule as those of the fee, and once the year is
  // given the fee is settled.
  CHECK(said.Take() == "Datum poslední úhrady nemůže být v budoucnosti.");
  for (TDBEdit* day : { &window.dbSplDUhrazeno, &window.dbSplSplaceno }) window.Enter(*day, "28.12.2026");
  window.btnSplOK.Click();
  CHECK(house.Fee(11) == "F|Z|400");
}

TEST_CASE("fee balance: a due date or a period of spring that is typed in autumn without its year is asked about") {
  FeeHouse house;
  house.SetNow("2026-12-21 08:00:00");
  // Questions are answered with No, so a doubtful date must change nothing. On 21 December 2026,
  // "15.1." becomes 15.01.2026, eleven months back, where the coming January was probably meant.
  ShownMessages said({ "Ne" });
  house.Switch(15010, 1);
  for (const int fee : { 10, 11 }) house.AddFee(fee, 1, "XKOPIE", "400");
  BeginInstalmentCalendar(11);
  const QString due = house.Fee(10, "ASPLATNOST");
  {
    Detail window(10);
    window.Enter(window.DBaSplatnostr1, "15.1.");
    CHECK_FALSE(window.Accepted());
    CHECK(said.Take() == "Splatnost: datum 15.01.2026 už dávno uplynulo. Je to v pořádku ?");
  }
  {
    Detail window(10);
    // Both ends become days of 2026, and the question comes once, for the end of the period.
    window.Enter(window.DBxPlatnostod, "1.2.");
    window.Enter(window.DBxPlatnostdo, "30.6.");
    CHECK_FALSE(window.Accepted());
    CHECK(said.Take() == "Poplatek na období do: datum 30.06.2026 už dávno uplynulo. Je to v pořádku ?");
  }
  Decide(10, "O", "", "31.1.");
  CHECK(said.Take().starts_with("Nová splatnost: datum 31.01.2026 už dávno uplynulo."));
  // The refused date must not reach the fee, although the decision was entered through the review
  // window.
  CHECK(house.Fee(10, "ASPLATNOST") == due);
  Detail window(11);
  window.pgHlavni.SelectPage(window.tsSplatky);
  window.Enter(window.eRozdelitNa, "2");
  window.Enter(window.eDPrvniSpl, "15.1.");
  window.bSplRozdelit.Click();
  CHECK(said.Take().starts_with("Datum první splátky: datum 15.01.2026"));
  window.bSplUpravit.Click();
  window.Enter(window.dbSplSplatnost, "15.1.");
  window.btnSplOK.Click();
  CHECK(said.Take().starts_with("Datum splatnosti: datum 15.01.2026"));
  // One instalment with its first date: neither the division in two nor the edit of the date has
  // gone through.
  CHECK(house.All("select to_char(DSPLATNOSTI, 'DD.MM.YYYY') from POPSPLATKY") == "30.11.2026");
}

TEST_CASE("fee balance: the only instalment follows its fee, and several that do not add up are asked about") {
  FeeHouse house;
  ShownMessages said({ "Ne" });
  house.Switch(15010, 1);
  house.AddFee(10, 1, "XKOPIE", "400");
  BeginInstalmentCalendar(10);
  const QString due =
      "select CASTKA, to_char(DSPLATNOSTI, 'DD.MM.') from POPSPLATKY where IDPOP = 10 order by DSPLATNOSTI";
  {
    Detail window(10);
    window.Enter(window.DBaSplatnostr1, "31.1.2027");
    window.Enter(window.dbACastka, "300");
    CHECK(window.Accepted());
    // With one instalment there is nothing to divide, so it takes over the new amount and due date
    // of the fee by itself.
    CHECK(house.All(due) == "300|31.01.");
  }
  Detail window(10);
  window.pgHlavni.SelectPage(window.tsSplatky);
  window.bSplUpravit.Click();
  // The instalment becomes 500 while the fee is 300, hence the difference of -200. The change is
  // already confirmed by btnSplOK, so closing the window with Cancel asks as well.
  window.Enter(window.dbSplCastka, "500");
  window.btnSplOK.Click();
  said.Take();
  window.bCancelBasic.Click();
  CHECK(window.Visible());
  CHECK(said.Take().starts_with("Součet splátek není roven celkové částce! Rozdíl je -200."));
  // From here on questions are answered with Yes, and the same button now closes the window.
  ShownMessages leaves({ "Ano" });
  window.bCancelBasic.Click();
  CHECK_FALSE(window.Visible());
}

TEST_CASE("fee balance: undoing one pairing keeps what was paid by hand, and no entry falls below the pairings") {
  FeeHouse house;
  ShownMessages said;
  house.Switch(15010, 1, "N");
  house.AddFee(10, 1, "SDE", "800");
  // 500 of the 800 is entered by hand and 300 comes from a pairing, which together settle the fee.
  house.Run("update POPLATKY set UHRAZENO = 500, DUHRAZENO = '01.12.2026' where ID = 10");
  house.AddPayment(1, "300");
  QueryRows fee = LockedFee(10);
  PairPayments({ ListedFeeOf(fee), { { { 1, "90010" }, 300'00, "CZK" } } });
  CHECK(house.Fee(10) == "F|Z|800");
  {
    Detail window(10);
    // The total cannot be typed lower than the 300 that is paired, since the links would then
    // claim more than was paid.
    window.Enter(window.dbUhrazeno, "200");
    said.Take();
    CHECK_FALSE(window.Accepted());
    CHECK(said.Take().starts_with("S poplatkem jsou spárovány platby ve výši 300."));
  }
  // A link is identified by the payment and the time of pairing, so the time is read back from
  // FISMEZI. Cancelling it takes off 300, keeps the 500 and clears the date on which the fee was
  // settled.
  CancelLinks(10, { { { 1, "90010" }, Rows("select * from FISMEZI")["DSPAROVANI"].AsDate() } });
  CHECK(house.Fee(10, "STAV, SP1STAV, UHRAZENO, SP1SPLACENO") == "S|S|500|");
}

TEST_CASE("fee balance: an invalid fee returns what was paid, and removed fees set their payments free") {
  FeeHouse house;
  house.AddFee(10, 1, "SDE", "12000");
  house.AddFee(11, 1, "XKOPIE", "500");
  house.AddFee(12, 2, "SDE", "700");
  house.AddFee(13, 2, "XKOPIE", "600");
  house.AddFee(14, 2, "XKOPIE", "600");
  house.Run(R"(
    update POPLATKY set ACASTKA = 2000, UHRAZENO = 2000, SP1SPLACENO = '01.12.2026', SP1STAV = 'Z', STAV = 'N' where ID = 10;
    update POPLATKY set UHRAZENO = 100 where ID in (11, 14);
    update POPLATKY set STAV = 'N' where ID = 12;
    insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, DSPAROVANI, POUZITO) values (1, '90010', 11, sysdate, 100);
    insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, DSPAROVANI, POUZITO) values (2, '90010', 12, sysdate, 100);
    insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, DSPAROVANI, POUZITO) values (3, '90010', 14, sysdate, 100))");
  CancelFee(13);
  // Fee 13 was removed just before, and a bulk change must not bring it back as N.
  SetFeeStates({ 11, 13 }, "N", "N");
  CHECK(house.Fee(13, "STAV") == "O");  // a colleague has removed it since it was listed
  CheckRefunds();
  // The refund follows what was paid: 2000 for fee 10 and 100 for fee 11. Fee 12 is void too, but
  // has no paid amount, and fee 14 is paid but not void.
  CHECK(house.All("select ID, VRCASTKA from POPLATKY where VRCASTKA is not null order by ID") == "10|2000; 11|100");
  RemoveFees({ 12, 14 });
  // The link of fee 14 is gone and its payment free. Fee 12, of type SDE, keeps its link because
  // the removal leaves it out.
  CHECK(house.Links() == "1|11|100; 2|12|100");  // study fees are spared
}

TEST_CASE("fee balance: nothing is returned of a payment that is free again, or of a fee that holds again") {
  for (const char* instalments : { "N", "A" }) {
    for (const bool holdsAgain : { false, true }) {
      CAPTURE(instalments);
      CAPTURE(holdsAgain);
      FeeHouse house;
      ShownMessages said;
      house.Switch(15010, 1, instalments);
      house.AddFee(10, 1, "SDE", "800");
      house.AddPayment(1, "800");
      // Returns the refusal as text, empty when the pairing succeeds. The fee is read anew at each
      // call, so the pairing sees its present state.
      const auto pair = [] {
        QueryRows fee = LockedFee(10);
        return Refusal([&] { PairPayments({ ListedFeeOf(fee), { { { 1, "90010" }, 800'00, "CZK" } } }); });
      };
      CHECK(pair() == "");
      house.Run("update POPLATKY set STAV = 'N', NEPLATNA = sysdate where ID = 10");
      // Records the 800 of the void fee as the sum to return. Both branches below have to clear it
      // again.
      CheckRefunds();
      REQUIRE(house.Fee(10, "STAV, VRCASTKA") == "N|800");
      if (holdsAgain) {
        // The state is changed under InstallationCode as the current faculty, and the former
        // faculty comes back when the block ends, even by an exception.
        const QScopedValueRollback rectorate(CurrentFaculty, InstallationCode);
        Detail window(10);
        window.QPop["STAV"].Set("S");
        CHECK(window.Accepted());
      } else {
        CancelAllLinks(10);
        CHECK(pair().startsWith("Nespárováno"));  // it is still invalid
      }
      // A fee that holds again is set to S, but as its 800 is still there, it ends as F. Without
      // its links the void fee has 0 paid, and there is nothing to return.
      CHECK(house.Fee(10, "STAV, UHRAZENO, VRCASTKA, VRZALOZENA") == (holdsAgain ? "F|800||" : "N|0||"));
    }
  }
}

TEST_CASE("fee balance: an application is paid by any of its admission fees") {
  FeeHouse house("update PRIHLASKA set UPLATBA = 'N'; update POPLATKY set PLATNOSTOD = VZNIK, PLATNOSTDO = VZNIK");
  ShownMessages said;
  RunningProgram = 'U';
  house.SetParameters("PAPOPLATKYPR = 'A'");
  house.Switch(15010, 1, "N");
  const auto flags = [&] { return house.All("select UPLATBA from PRIHLASKA where UIDENT <= 2 order by UIDENT"); };
  for (const int payment : { 1, 2 }) house.AddPayment(payment, payment == 1 ? "500" : "300");
  for (const int payment : { 1, 2 }) {
    QueryRows fee = LockedFee(2);
    PairPayments({ ListedFeeOf(fee), { { { payment, "90010" }, (payment == 1 ? 500 : 300) * 100, "CZK" } } });
    // 500 of 800 gives C, a part, and the further 300 gives A. The second application stays N
    // throughout.
    CHECK(flags() == (payment == 1 ? "C; N" : "A; N"));
  }
  const int duplicate = 50;
  // A second, unpaid admission fee must not lower the flag, whether it is open or cancelled, since
  // the first one is paid.
  house.AddFee(duplicate, 1, "UPRIZP", "800");
  for (const char* state : { "S", "X" }) {
    Detail window(duplicate);
    window.QPop["POZNAMKA"].Set("a second one");
    window.QPop["STAV"].Set(state);
    window.QPop["NEPLATNA"].Set("20.12.2026");
    CHECK(window.Accepted());
    CHECK(flags() == "A; N");
  }
  CancelLinks(2, { { { 1, "90010" }, Rows("select * from FISMEZI where ID_FIS = 1")["DSPAROVANI"].AsDate() } });
  // Without the 500, fee 2 has just 300 left, so the flag goes back from A to C.
  CHECK(flags() == "C; N");
  house.AddFee(51, 1, "UPRIZP", "800");
  Detail waived(51);
  waived.QPop["SP1STAV"].Set("X");  // as the button does
  CHECK(waived.Accepted());
  // The two results are joined without a separator: F|X for the waived fee, then the flags.
  // Waiving it does not make the application paid while fee 2 is open with a part paid.
  CHECK(house.Fee(51, "STAV, SP1STAV") + flags() == "F|XC; N");
  // B is set by hand, and saving a fee of the application must not replace it with a computed
  // value.
  house.Run("update PRIHLASKA set UPLATBA = 'B'");  // the clerk knows that it came by another way
  Detail window(2);
  window.QPop["ASPLATNOST"].Set("31.01.2027");
  CHECK(window.Accepted());
  CHECK(flags() == "B; B");
}

TEST_CASE("fee balance: an application whose paid fee was removed is unpaid, as its payment is free") {
  FeeHouse house("update PRIHLASKA set UPLATBA = 'N'; update POPLATKY set PLATNOSTOD = VZNIK, PLATNOSTDO = VZNIK");
  ShownMessages said({ "Ano" });
  RunningProgram = 'U';
  house.SetParameters("PAPOPLATKYPR = 'A'");
  house.AddPayment(1, "800");
  QueryRows fee = LockedFee(2);
  PairPayments({ ListedFeeOf(fee), { { { 1, "90010" }, 800'00, "CZK" } } });
  const QString flag = "select UPLATBA from PRIHLASKA where UIDENT = 1";
  REQUIRE(house.Value(flag) == "A");
  Detail window(2);
  window.QPop["STAV"].Set("O");
  CHECK(window.Accepted());
  // The result is N with nothing before it, so the link is gone and the flag follows. The Yes
  // above answers a question of the window, if one comes.
  CHECK(house.Links() + house.Value(flag) == "N");
}

TEST_CASE(
    "fee balance: an application that was charged for lifelong learning is paid again with that fee, or without") {
  FeeHouse house(
      "update PRIHLASKA set UPLATBA = 'A'; update POPLATKY set STAV = 'F', SP1STAV = 'Z', UHRAZENO = ACASTKA");
  ShownMessages said({ "Ano" });
  RunningProgram = 'U';
  // The study with number 1 has a fee of the same type as the application with number 1 will get.
  // The number alone does not tell them apart.
  house.AddFee(50, 1, "XCZVZ", "900");  // of the study with the same number
  house.SetParameters("PAPOPLATKYPR = 'A'");
  const auto flags = [&] { return house.All("select UPLATBA from PRIHLASKA where UIDENT <= 2 order by UIDENT"); };
  // Charges the lifelong learning fee through the bulk window. The new fee is open, so the first
  // application turns from A to N, although its admission fee is paid.
  WorkInWindow(OpenBulkFees, [&](TForm& window) {
    for (const auto& [edit, text] :
         { std::pair("ETypText", "XCZVZ"), { "EMenaText", "CZK" }, { "ECena", "700" }, { "EditRok", "2026" } })
      Part(window, edit).SetText(text);
    Part(window, "bVsechnaData").Click();
    for (const char* symbol : { "cbVSdlePopceny", "cbSSdlePopceny" }) Part<TCheckBox>(window, symbol).SetChecked(false);
    for (const char* symbol : { "EVars", "eSS" }) Part(window, symbol).SetText("51");
    Part(window, "BGener").Click();
  });
  REQUIRE(flags() == "N; A");
  // VYROZUMENI with U picks the fee of the application; without it fee 50 of the study could be
  // found.
  const int charged =
      house.Value("select ID from POPLATKY where TYP = 'XCZVZ' and PIDENT = 1 and VYROZUMENI = 'U'").toInt();
  house.AddPayment(1, "700");
  QueryRows fee = LockedFee(charged);
  PairPayments({ ListedFeeOf(fee), { { { 1, "90010" }, 700'00, "CZK" } } });
  CHECK(flags() == "A; A");
  CancelAllLinks(charged);
  CHECK(flags() == "N; A");
  RunningProgram = 'S';
  // Removing the fee of the study, in the program for students, must not touch the application
  // with the same number.
  CancelFee(50);
  CHECK(flags() == "N; A");
  RunningProgram = 'U';
  // The test runs anew from its start for each subcase, so every way out begins with the charged
  // fee open and unpaid. When that fee no longer asks for money, the application must be A again.
  SUBCASE("removed") { CancelFee(charged); }
  SUBCASE("no longer valid") { SetFeeStates({ charged, 2 }, "N", "N"); }
  SUBCASE("no longer collected, when a part is paid") {
    house.AddPayment(2, "300");
    QueryRows open = LockedFee(charged);
    PairPayments({ ListedFeeOf(open), { { { 2, "90010" }, 300'00, "CZK" } } });
    REQUIRE(flags() == "C; A");
    // 300 of 700 makes the flag C first. Closing the fee as F with X then counts as settled, so
    // the flag may not stay at C.
    SetFeeStates({ charged }, "F", "X");
  }
  SUBCASE("the admission was free") {
    // No admission fee is left here, so A cannot come from a paid one.
    house.Run("update POPLATKY set STAV = 'O' where ID <> " + QString::number(charged));
    SetFeeStates({ charged }, "X", "X");
  }
  SUBCASE("cancelled in its detail, when the admission was free") {
    house.Run("update POPLATKY set STAV = 'O' where ID <> " + QString::number(charged));
    Detail window(charged);
    window.QPop["STAV"].Set("X");
    window.QPop["NEPLATNA"].Set("20.12.2026");
    CHECK(window.Accepted());
  }
  CHECK(flags() == "A; A");
}

TEST_CASE("fee balance: a void study fee returns beside the one that was charged instead of it only when confirmed") {
  FeeHouse house("update POPLATKY set STAV = 'O'");
  ShownMessages said({ "Ne", "Ano" });
  for (const int fee : { 10, 11, 12 }) house.AddFee(fee, fee < 12 ? 1 : 2, "SDE", "12000");
  house.Run("update POPLATKY set STAV = 'N', NEPLATNA = sysdate where ID in (10, 12)");
  // Opens the fee and tries to set it back to S, and tells whether the window accepted it.
  const auto reopened = [&](int fee) {
    Detail window(fee);
    window.QPop["STAV"].Set("S");
    return window.Accepted();
  };
  // Fee 11 holds for the same student and period, so the return of fee 10 is asked about and the
  // first answer is No.
  CHECK_FALSE(reopened(10));
  CHECK(said.Take().find("už má platný poplatek za studium na období 01.10.2026 až 30.09.2027") != std::string::npos);
  // Student 2 has no other valid study fee, so this raises no question, and the Yes remains for
  // the next try with fee 10.
  CHECK(reopened(12));
  CHECK(reopened(10));
  CHECK(house.All("select STAV from POPLATKY where ID in (10, 11, 12) order by ID") == "S; S; S");
  // Filling in for a list has no clerk to ask, so the same conflict is refused with a text. Fee 11
  // is given with N as the state it had before.
  const QString faults = Refusal([] { FollowFilledFee(11, "N", {}); });
  CHECK(faults == "Stav - student už má platný poplatek za studium na období 01.10.2026 až 30.09.2027");
}

TEST_CASE("fee balance: the flag of an application agrees with its fees after every step of a random day") {
  FeeHouse house("update PRIHLASKA set UPLATBA = 'N'; update POPLATKY set STAV = 'O'");
  ShownMessages said({ "Ano" });
  RunningProgram = 'U';
  house.SetParameters("PAPOPLATKYPR = 'A'");
  // The seed is fixed, so a failure can be repeated. The remainder is used because the standard
  // fixes the output of mt19937 but not that of its distributions. A further call of below would
  // change every later step.
  std::mt19937 dice(34);
  const auto below = [&](int limit) { return int(dice() % unsigned(limit)); };
  for (const int fee : { 10, 11, 12 }) house.AddFee(fee, 1, fee == 11 ? "UPRIZP" : "UPRIZ", "800");
  // Payments 3, 6, 9 and 12 are of 800 and settle a fee of 800 alone; the others, of 300, leave it
  // partly paid.
  for (int payment = 1; payment <= 12; ++payment) house.AddPayment(payment, payment % 3 ? "300" : "800");
  for (int step = 0; step < 150; ++step) {
    // Instalments are off for steps 0 to 49, on up to 99 and off again.
    if (step % 50 == 0) house.Switch(15010, 1, step % 100 ? "A" : "N");
    const int id = 10 + below(3);
    if (below(3) == 0) {
      Detail window(id);
      window.QPop["POZNAMKA"].Set(QString::number(step));
      window.QPop["NEPLATNA"].Set("20.12.2026");
      if (below(2)) window.QPop["STAV"].Set(below(3) ? "S" : "X");
      // Saves without the button, and the destructor then closes the window. A refused save is as
      // good a step as a successful one.
      window.Save();
    } else if (below(3) == 0) {
      Refusal([&] { CancelAllLinks(id); });
    } else {
      QueryRows fee = LockedFee(id);
      const PaymentKey payment{ 1 + below(12), "90010" };
      const Money rest = LockedPayment(payment)->Rest();
      // A used-up payment or a void fee may be refused. The refusal is swallowed, since what
      // matters is the flag after the step.
      Refusal([&] { PairPayments({ ListedFeeOf(fee), { { payment, rest, "CZK" } } }); });
    }
    CAPTURE(step);
    CAPTURE(house.All("select ID, STAV, UHRAZENO from POPLATKY where ID >= 10 order by ID"));
    // Returns the application when its flag disagrees. F sorts before S, so min gives F as soon as
    // one fee is settled, and then A is right; otherwise a paid sum above 0 makes C, and nothing
    // paid makes N. Without an open or settled fee nothing is checked.
    REQUIRE(house.All(R"(
      select UIDENT, UPLATBA from PRIHLASKA a
       where UIDENT = 1 and exists (select 1 from POPLATKY where PIDENT = UIDENT and STAV in ('S', 'F'))
         and UPLATBA <> (select case when min(STAV) = 'F' then 'A' when sum(UHRAZENO) > 0 then 'C' else 'N' end
                           from POPLATKY where PIDENT = UIDENT and STAV in ('S', 'F')))") == "");
  }
  // Makes sure that the steps have really paired something, as a day of refusals would pass the
  // check above too.
  CHECK(house.Value("select count(*) from FISMEZI").toInt() > 0);
}

TEST_CASE("fees overview of applicants: nothing is settled or removed there, and a file elsewhere is only shown") {
  FeeHouse house;
  RunningProgram = 'U';
  // With O the detail can be confirmed; with K it opens without its OK button, so it can merely be
  // looked at.
  for (const char* file : { "O", "K" }) {
    house.Run(QString("update PRIHLASKA set USPIS = '%1'").arg(file));
    WorkInWindow(OpenFeesOverview, [&](TForm& window) {
      for (const char* button : { "BDelPov", "bSplaceno", "BTiskRozhodnuti", "Bnadve", "bHromVypln" })
        CHECK_FALSE(Part(window, button).Visible());
      WorkInWindow([&] { Part(window, "BPopOprava").Click(); },
                   [&](TForm& detail) { CHECK(Part(detail, "bOKbasic").Visible() == (*file == 'O')); });
    });
  }
}

TEST_CASE("fee balance: who keeps to his instalments owes nothing yet") {
  FeeHouse house("delete from POPLATKY");
  house.Switch(15010, 1);
  house.AddFee(10, 1, "SDE", "12000");
  InsertInstalment(10, QDate(2026, 11, 30), 6000'00);
  InsertInstalment(10, QDate(2027, 2, 28), 6000'00);
  const QString overdue = "select count(*) from POPLATKY where " + OverdueFees();
  CheckInstalments();
  // State and count are joined: Y for the overdue first instalment and 1 overdue fee. Once 6000 is
  // paid, both are gone, although the other 6000 of the fee is still unpaid.
  CHECK(house.Fee(10, "SP1STAVPOV") + house.Value(overdue) == "Y1");
  ApplyPaymentToInstalments(10, QDate(2026, 11, 29), 6000'00);
  CheckInstalments();
  CHECK(house.Fee(10, "SP1STAVPOV") + house.Value(overdue) == "0");
  QueryRows fee = LockedFee(10);
  CHECK_FALSE(DebtColor(fee));
  // The call for the first instalment is none for the second.
  house.Run("update POPLATKY set SP1VYZVAODES = '01.12.2026', SP1VYZVADORU = '05.12.2026' where ID = 10");
  house.SetNow("2027-03-05 10:00:00");
  CheckInstalments();
  // The second instalment was due on 28 February, and the call at the fee dates from December. It
  // belongs to the first instalment, so the state is Y and not O; the call of 4 March below does
  // count.
  CHECK(house.Fee(10, "SP1STAVPOV") == "Y");
  house.Run("update POPLATKY set SP1VYZVAODES = '04.03.2027' where ID = 10");
  CheckInstalments();
  CHECK(house.Fee(10, "SP1STAVPOV") == "O");
  // The changes add up on one letter: sent gives O, delivered gives R, and cancelling it returns
  // to Y. The call typed at the fee is set back to December first, so that the letter alone
  // decides.
  const std::pair<const char*, const char*> ofLetter[] = { { "DATUMODESLANI = date '2027-03-01'", "O" },
                                                           { "DATUMDORUCENI = date '2027-03-03'", "R" },
                                                           { "STORNO = 'A'", "Y" } };
  house.Run(
      "update POPLATKY set SP1VYZVAODES = '01.12.2026' where ID = 10;"  // only the first call was typed at the fee
      "insert into DORUCOVANI (SIDENT, TYPSOUBORU, POPLATEKID) values (1, 'VYZVP1', 10)");
  for (const auto& [change, state] : ofLetter) {
    house.Run(QString("update DORUCOVANI set ") + change);
    CheckInstalments();
    CHECK(house.Fee(10, "SP1STAVPOV") == state);
  }
  // A request settled on 4 March counts as a call that was sent.
  house.Run(
      "insert into SPREZKUMY (ID, IDENT, TYP, POPLATKY_ID, DVYRIZENI) values (1, 1, 'VZ', 10, date '2027-03-04')");
  CheckInstalments();
  CHECK(house.Fee(10, "SP1STAVPOV") == "O");
  house.Run(
      "delete from SPREZKUMY; update POPSPLATKY set DODESLANIVYZVY = date '2027-03-02', DDORUCENIVYZVY = date '2027-03-03'"
      " where IDPOP = 10 and STAV <> 'F'");
  CheckInstalments();
  // The dates of a call kept at the open instalment itself are enough for R, once the request is
  // deleted.
  CHECK(house.Fee(10, "SP1STAVPOV") == "R");
}

TEST_CASE("fee balance: a due date filled in for a list puts off the reminders of the open half, too") {
  for (const bool university : { true, false }) {
    CAPTURE(university);
    FeeHouse house("delete from POPLATKY");
    if (!university) InstallationCode = Settings().InstallationB;
    // Fee 10 has no second half, fee 11 has its first half paid, and fee 12 has both halves open.
    for (const int fee : { 10, 11, 12 })
      house.AddFee(fee, fee == 12 ? 1 : fee - 9, fee == 12 ? "XSAMO" : "SDE", "12000");
    house.Run(R"(
      update POPLATKY set SP1CASTKA = 6000, SP2CASTKA = 6000, SP2STAV = 'S', SP2SPLATNOSTR = '10.12.2026' where ID > 10;
      update POPLATKY set SP1STAV = 'Z', SP1SPLACENO = '20.11.2026', UHRAZENO = 6000 where ID = 11;
      update POPLATKY set ASPLATNOST = '28.02.2027')");
    // The fees already have 28 February as their due date; the call gets the state, amount and
    // date from before, so it can see what has changed and carry it over.
    for (const int fee : { 10, 11, 12 }) FollowFilledFee(fee, "S", { 12000'00, QDate(2026, 11, 30) });
    CheckInstalments();
    const QString dates = "to_char(SP1SPLATNOSTR, 'DD.MM.'), to_char(SP2SPLATNOSTR, 'DD.MM.'), SP1STAVPOV";
    // At the university the date of the first half stays at 30 November, while the other
    // installation moves it. In both cases no reminder is left.
    CHECK(house.Fee(10, dates) == (university ? "30.11.||" : "28.02.||"));
    if (university) continue;
    // The paid half keeps its date, and just the open one moves to 28 February.
    CHECK(house.Fee(11, dates + ", SP2STAVPOV") == "30.11.|28.02.||");
    // With both halves open, both move.
    CHECK(house.Fee(12, dates + ", SP2STAVPOV") == "28.02.|28.02.||");
  }
}

TEST_CASE("generic pairing: the halves of a fee settle it in any order") {
  for (const bool secondFirst : { false, true }) {
    FeeHouse house("delete from POPLATKY");
    ShownMessages said({ "Ano" });
    InstallationCode = Settings().InstallationD;
    house.AddFee(10, 2, "SDE", "500");
    house.Run("update POPLATKY set SP1CASTKA = 250, SP2CASTKA = 250, SP2STAV = 'S', SP2TYP = 'A' where ID = 10");
    house.AddPayment(1, "250");
    house.AddPayment(2, "250");
    OpenManualPairing();
    TForm& window = *FindForm("FParovani");
    // The first pass pairs the half that secondFirst names, and the second pass the other. The
    // value also serves as the index in rgCil, where 1 stands for the second half.
    for (const bool second : { secondFirst, !secondFirst }) {
      Part<TList>(window, "rgCil").SetItemIndex(second);
      Part(window, "bSparuj").Click();
      // The comparison is true in the first pass alone: then the fee is still open, and 250 of 500
      // is owed. After the second pass it is F and nothing is owed, in either order.
      CHECK(house.Fee(10, "STAV") == (second == secondFirst ? "S" : "F"));
      TOraQuery tab;
      AddFeeTabColumns(tab);
      tab.SetSql("select * from POPLATKY where ID = 10");
      tab.Open();
      CHECK(tab["CVYSEDLUHU"].Text() == (second == secondFirst ? "250,00" : "0,00"));
    }
    window.Close();
    // Runs the waiting messages so that closing is finished before the next round looks for a
    // window of the same name.
    ProcessMessages();
  }
}
