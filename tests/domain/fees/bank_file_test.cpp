/*
 * Checks how payments from a bank file are read, matched with fees, stored and recognised again,
 * and how a DBF file of payments is imported. Some tests call the reader and the matching
 * directly; the others work in the real windows, where ChosenFile answers the file dialog,
 * ShownMessages collects what is said and the clicks follow a clerk's order: load, choose, save.
 * The outcome is read from the tables, mainly FISPRIJ for payments, FISMEZI for their links to
 * fees and FISNEPAROVAT for those set aside. Amounts in code are whole hundredths, while the
 * tables hold crowns or euros.
 */
#include <QTemporaryDir>

#include "domain/fees/bank_file_window.h"
#include "domain/fees/bank_payments.h"
#include "domain/fees/instalments.h"
#include "domain/fees/payment_import.h"
#include "failing_statement.h"
#include "fee_house.h"
#include "platform/files/code_page.h"
#include "platform/files/dbf_table.h"
#include "platform/files/file_bytes.h"
#include "shell/rights.h"

// Builds one record of the crown format: the day is its third field, the amount its ninth and the
// variable symbol its fourteenth. The name has two spaces, which the reader must reduce to one.
// One arg call with three values fills the places in a single pass, so a value is not searched for
// further places.
static QString CrownLine(const char* day, const char* amount, const char* symbol) {
  return QString(R"("","","%1","Žák  Jan","","","12/0100","","%2","","školné","","7","%3","","","","zima")")
             .arg(day, amount, symbol) +
         "\r\n";
}

// The euro format differs in its separator, its two-digit year and its encoding, Windows-1250,
// which the tests apply. It has no field for the variable symbol, which must be picked out of
// "/VS26001/SS/KS".
static const QString kEuroFile =
    "head\r\n"
    R"("";"01.09.26";"";"";"Přípis";"";"";"/VS26001/SS/KS";"";"";"";"Müller";"";"";"100,00";"EUR")"
    "\r\n";

namespace {
// Keep one of these alive at a time: AtDialog is shared, a newer object takes it over, and the
// destructor empties it whoever has set it. Folder is declared before Path because Path is made
// from it, and the file goes away with Folder.
struct ChosenFile {  // the answer to every file dialog
  const QTemporaryDir Folder;
  const QString Path = Folder.filePath("chosen");
  explicit ChosenFile(const QByteArray& bytes) {
    SaveFile(Path, bytes);
    // The assignment puts the path into the dialog, and as the path is not empty, the result is
    // true, as if the user had confirmed. The cast is unchecked, so no dialog but a file dialog
    // may open meanwhile.
    AtDialog = [this](CommonDialog& dialog) { return !(static_cast<FileDialog&>(dialog).FileName = Path).isEmpty(); };
  }
  ~ChosenFile() { AtDialog = {}; }
};
}  // namespace

TEST_CASE("bank file: numbers count every line of a day, and fields are found") {
  const QString text = "head\r\n" + CrownLine("01.12.2026", "1\u00a0500,50", "26001") +
                       CrownLine("01.12.2026", "-20", "1") + "\r\n" + CrownLine("01.12.2026", "7", "") +
                       CrownLine("02.12.2026", "8", "123456789012");
  // The byte order mark in front must not spoil the reading. The amount has a no-break space
  // between thousands and gives 150050 hundredths.
  const BankFile file = ReadBankFile("\xEF\xBB\xBF" + text.toUtf8(), false);
  QStringList read;
  for (const BankPayment& p : file.Credits)
    read << QString("%1 %2 %3 %4").arg(p.Id).arg(p.Amount).arg(p.VariableSymbol, p.Text);
  // A number is the day and a count from 000 within it. The debit of -20 uses up 001 although it
  // is no credit, the blank line uses up nothing, and so the payment of 7 has 002; the next day
  // begins at 000. The symbol of twelve digits is not taken for a variable symbol but is kept at
  // the head of the text.
  CHECK(read.join('|') ==
        "20261201000 150050 26001 školné;zima|20261201002 700  školné;zima|20261202000 800  123456789012;školné;zima");
  CHECK(file.Credits[0].AccountName == "Žák Jan");
  // Numbers of the euro file have four digits after the day and begin at 9000, so they cannot meet
  // those of the crown file, which have three here.
  const BankPayment euro = ReadBankFile(ToCodePage(kEuroFile, 1250), true).Credits.at(0);
  CHECK(QStringList{ euro.Id, euro.VariableSymbol, euro.AccountName, euro.Currency }.join(' ') ==
        "202609019000 26001 Müller EUR");
}

TEST_CASE("bank file: cut anywhere or in another encoding, it is refused whole") {
  const QString line = CrownLine("01.12.2026", "1500", "26001");
  const QByteArray whole = ("head\r\n" + line + line).toUtf8();
  // A cut of one or two bytes would take just the line end and leave the record whole, and a cut
  // of a full line would leave a shorter but complete file. What lies between must be refused. The
  // cuts are in bytes, so they also fall inside the letters of two bytes in the name.
  for (qsizetype cut = 3; cut < line.toUtf8().size(); ++cut) {
    CHECK_MESSAGE(Refusal([&] { ReadBankFile(whole.chopped(cut), false); }).endsWith("Nic se nenačetlo."), cut);
  }
  CHECK(Refusal([&] {
          ReadBankFile(ToCodePage("head\n" + line, 1250), false);
        }).startsWith("Soubor není v kódování UTF-8"));
  CHECK(Refusal([&] { ReadBankFile(kEuroFile.toUtf8(), true); }).startsWith("Soubor není v kódování Windows-1250"));
  // The encoding is right for the crown reader here, so the refusal comes from the format of the
  // file.
  CHECK(Refusal([&] { ReadBankFile(kEuroFile.toUtf8(), false); }).contains("není z korunového účtu"));
}

TEST_CASE("bank file: loaded twice and beside a payment entered by hand, each payment is stored once") {
  FeeHouse house;
  ShownMessages said;
  house.AddFee(10, 1, "XSAMO", "1000");
  house.AddFee(11, 2, "XSAMO", "1000");
  house.AddFee(12, 2, "SDE", "1000");
  // The payment by hand takes number 20261201001, the same that the second line of the file will
  // have.
  RecordPaymentByHand(QDate(2026, 12, 1), 50'00, "26004");
  const ChosenFile file(("head\n" + CrownLine("01.12.2026", "1000", "26001") +
                         CrownLine("01.12.2026", "1500", "0457029210") + CrownLine("01.12.2026", "30", ""))
                            .toUtf8());
  WorkInWindow(ShowBankFilePairing, [&](TForm& window) {
    Part(window, "bNacti").Click();
    CHECK(said.Take() ==
          "ID platby 20261201001 už má jiná platba, tato se uloží pod volným číslem.\n"
          "Platba 20261201002 nemá variabilní symbol, lze ji spárovat jen ručně.");
    Part(window, "bUlozSparovane").Click();
    // Just the first payment has a proposal: 26001 belongs to student 1 and 1000 is exactly what
    // fee 10 costs. The other two stay in the window unsaved.
    CHECK(house.Links() == "20261201000|10|1000");
    CHECK(said.Take() == "Načítání dokončeno.\nNeuloženo zůstává: 2 platby.");
    Part<TCheckBox>(window, "cbBezCastky").SetChecked(true);
    Part<DataGrid>(window, "sgPlatby").Data()->GoTo(1);
    Part(window, "bZmen").Click();  // not the first fee
    Part<DataGrid>(window, "dbgPoplatky").Data()->Next();
    Part(window, "bZmen").Click();  // but the second
    Part(window, "bUlozVse").Click();
    said.Take();
    // The same file again. The payment of 1500 is now stored as 003 while the file numbers it 001,
    // so it cannot be recognised by its number alone.
    Part(window, "bNacti").Click();
    CHECK(QString::fromStdString(said.Take()).count("již bylo nahráno") == 3);
    CHECK(Column(Part<DataGrid>(window, "sgPlatby"), "ID") == "");
  });
  // 001 belongs to the payment by hand and 002 to another line of the file, so the 1500 moves to
  // 003.
  CHECK(house.All("select ID, CASTKA from FISPRIJ order by ID") ==
        "20261201000|1000; 20261201001|50; 20261201002|30; 20261201003|1500");
  // The 1500 is divided: fee 12 gets its full 1000 and fee 11 the remaining 500.
  CHECK(house.Links() == "20261201000|10|1000; 20261201003|11|500; 20261201003|12|1000");
  CHECK(house.Fee(12) == "F|Z|1000");
}

TEST_CASE(
    "bank file: of several fees of a student the one is paid that the payment settles, or that the clerk chooses") {
  // Both buttons must lead to the same links, one by pairing at once and the other by changing the
  // choice that is saved later.
  for (const char* button : { "bSparujTed", "bZmen" }) {
    FeeHouse house;
    ShownMessages said;
    for (const int student : { 1, 2 }) {
      house.AddFee(10 * student, student, "SDE", "12000");
      house.AddFee(10 * student + 1, student, "XKURZ", "1500");
    }
    const ChosenFile file(("head\n" + CrownLine("01.12.2026", "1500", "26001") +
                           CrownLine("01.12.2026", "700", "26002") + CrownLine("01.12.2026", "12000", "26001"))
                              .toUtf8());
    WorkInWindow(ShowBankFilePairing, [button](TForm& window) {
      Part(window, "bNacti").Click();
      Dataset& payments = *Part<DataGrid>(window, "sgPlatby").Data();
      // The 12000 would match fee 10 exactly, and the click takes that proposal back. The links
      // below therefore have nothing for fee 10.
      payments.GoTo(2);
      Part(window, "bZmen").Click();  // that one is for something else
      Part<TCheckBox>(window, "cbBezCastky").SetChecked(true);
      payments.GoTo(1);
      // 700 equals neither fee of student 2, so the clerk's choice decides, here the second fee,
      // 21. The 1500 finds fee 11 by its amount without help.
      Part<DataGrid>(window, "dbgPoplatky").Data()->Next();
      Part(window, button).Click();
      Part(window, "bUlozSparovane").Click();
    });
    CHECK(house.Links() == "20261201000|11|1500; 20261201001|21|700");
  }
}

TEST_CASE("bank file: a day that is exported again has its payments once, and a returned one pays nothing") {
  FeeHouse house;
  ShownMessages said;
  house.AddFee(10, 1, "XSAMO", "1000");
  house.AddFee(11, 1, "SDE", "1000");
  house.AddFee(12, 2, "XSAMO", "700");
  const QString paid = CrownLine("01.12.2026", "1000", "26001");
  const QString others = CrownLine("01.12.2026", "70", "26004") + paid + CrownLine("01.12.2026", "700", "26002") +
                         CrownLine("02.12.2026", "-700", "26002") + CrownLine("02.12.2026", "-1000", "26001") +
                         CrownLine("02.12.2026", "-5000", "123");
  const QString unknown = CrownLine("01.12.2026", "55", "26005"), back = CrownLine("02.12.2026", "-55", "26005");
  // The second export has the payment of 1000 on another line than the first, so its number
  // changes from 000 to 001, and it must not be stored twice. The payment of 55 is missing there,
  // but its return is present.
  for (const QString& lines : { paid + unknown, others + back }) {
    const ChosenFile file(("head\n" + lines).toUtf8());
    WorkInWindow(ShowBankFilePairing, [&](TForm& window) {
      Part(window, "bNacti").Click();
      Part(window, "bUlozVse").Click();
    });
  }
  const std::string notes = said.Take();
  // The 700 came and went back within one file. It is stored, but set aside in FISNEPAROVAT, so
  // fee 12 stays unpaid.
  CHECK(notes.find("Platbu 20261201002 (700 CZK, VS 26002) banka vrátila") != std::string::npos);
  // A payment that is already linked to a fee is just reported; its link stays for the clerk to
  // decide.
  CHECK(notes.find("Banka vrátila platbu 20261201000 (1000 CZK, VS 26001), která už je uložena a spárována.") !=
        std::string::npos);
  // The debit of 5000 answers no known payment and is passed over in silence.
  CHECK(notes.find("5000") == std::string::npos);
  CHECK(house.All("select CASTKA from FISPRIJ order by 1") == "55; 70; 700; 1000");
  CHECK(house.Links() == "20261201000|10|1000");
  CHECK(house.All("select FNTYP, CASTKA from FISNEPAROVAT join FISPRIJ on ID = FNID order by 2") == "N|55; N|700");
  // Once the fee is void, the same debit may be the refund of it, and the message then advises to
  // keep the pairing.
  house.Run("update POPLATKY set STAV = 'N' where ID = 10");  // then the office itself sends it back
  const ChosenFile refund(("head\n" + CrownLine("02.12.2026", "-1000", "26001")).toUtf8());
  WorkInWindow(ShowBankFilePairing, [](TForm& window) { Part(window, "bNacti").Click(); });
  CHECK(said.Take().find("Je-li to jeho vratka, párování nerušte") != std::string::npos);
}

TEST_CASE("bank file: of two payments alike the one that stays is not taken out when the day is exported again") {
  FeeHouse house;
  ShownMessages said;
  const QString twice = CrownLine("01.12.2026", "1000", "26001") + CrownLine("01.12.2026", "1000", "26001");
  const ChosenFile file(("head\n" + twice + CrownLine("02.12.2026", "-1000", "26001")).toUtf8());
  // In the first round one of the two payments is set aside for the debit. In the second the debit
  // finds that one set aside already and must not take 20261201001 too, but the message names it
  // as an equal payment.
  for (const bool again : { false, true }) {
    WorkInWindow(ShowBankFilePairing, [](TForm& window) {
      Part(window, "bNacti").Click();
      Part(window, "bUlozVse").Click();
    });
    CHECK(house.All("select FNID from FISNEPAROVAT") == "20261201000");
    CHECK((said.Take().find("i stejnou platbu 20261201001") != std::string::npos) == again);
  }
}

TEST_CASE(
    "bank file: payers of the same sum, whose accounts the euro file does not tell, are told apart by their names") {
  FeeHouse house;
  ShownMessages said;
  // Section 1 leaves out the heading and keeps the record with its line end, so the two records
  // can simply be joined.
  const QString first = kEuroFile.section("\r\n", 1), second = QString(first).replace("Müller", "Weiss");
  for (const QString& lines : { first, second + first }) {  // the newest first
    const ChosenFile file(ToCodePage("head\r\n" + lines, 1250));
    WorkInWindow(ShowBankFilePairing, [](TForm& window) {
      Part<TCheckBox>(window, "cbEuro").SetChecked(true);
      Part(window, "bNacti").Click();
      Part(window, "bUlozVse").Click();
    });
  }
  // In the second file Weiss stands first and would have 9000, which the stored Müller holds. 9001
  // is the place of Müller's line in that file, so Weiss gets 9002. Without the comparison of
  // names Weiss would pass for the payment stored before.
  CHECK(house.All("select ID, NAZEV_UCTU from FISPRIJ order by ID") == "202609019000|Müller; 202609019002|Weiss");
}

TEST_CASE("bank file: of payments alike each is stored, whichever is saved first") {
  for (const int first : { 1, 2 }) {
    FeeHouse house;
    ShownMessages said;
    house.AddFee(10, 1, "XSAMO", "1000");
    const QString paid = CrownLine("01.12.2026", "1000", "26001");
    const ChosenFile file(("head\n" + paid + paid + paid).toUtf8());
    // Pairing one of three equal payments stores it before the others. Saving the rest must not
    // take them for the one just stored, so three rows are expected and no message about a payment
    // loaded before.
    WorkInWindow(ShowBankFilePairing, [first](TForm& window) {
      Part(window, "bNacti").Click();
      Part<DataGrid>(window, "sgPlatby").Data()->GoTo(first);
      Part(window, "bSparujTed").Click();
      Part(window, "bUlozVse").Click();
    });
    CHECK(house.All("select ID from FISPRIJ order by ID") == "20261201000; 20261201001; 20261201002");
    CHECK(said.Take() == "Načítání dokončeno.");
  }
}

TEST_CASE("bank file: euros that go back are not taken for as many crowns of the same payer") {
  // Payment 1 came as 100 EUR and is stored as 2500 CZK with the euros in AKCE_TEXT; payment 2 is
  // 100 CZK. A return of 100 must be compared with the amount in its own currency.
  const FeeHouse house(R"(
    insert into FISPRIJ (ID, FAKULTA, CASTKA, CASTKA_MENA, VAR_SMB, PRIPSANO, AKCE_TEXT)
      select 1, '90010', 2500, 'CZK', '26001', to_date('01.12.2026'), '100 EUR' from DUAL
      union all select 2, '90010', 100, 'CZK', '26001', to_date('02.12.2026'), null from DUAL)");
  BankPayment debit{ .Credited = QDate(2026, 12, 3), .Amount = -100'00, .Currency = "CZK", .VariableSymbol = "26001" };
  CHECK(FindReturnedPayment(debit) == 2);
  debit.Currency = "EUR";
  debit.FromEuroAccount = true;
  CHECK(FindReturnedPayment(debit) == 1);
}

TEST_CASE("bank file: the refund of a void fee is not taken for the return of a later payment of the same amount") {
  FeeHouse house;
  for (const int fee : { 10, 11 }) house.AddFee(fee, 1, "XSAMO", "1000");
  for (const int payment : { 1, 2, 3 }) house.AddPayment(payment, "1000");  // the third one is to pay yet
  // ID + 9 links payment 1 with fee 10 and payment 2 with fee 11; payment 3 stays free. Then fee
  // 10 becomes void.
  house.Run(R"(
    insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, POUZITO, DSPAROVANI)
    select ID, FAKULTA, ID + 9, 1000, sysdate from FISPRIJ where ID < 3;
    update POPLATKY set STAV = 'N' where ID = 10)");
  const BankPayment refund{ .Credited = QDate(2026, 12, 5), .Amount = -1000'00, .VariableSymbol = "54" };
  // The payment of the void fee is expected to go back first. When VRVRACENO says that it has
  // gone, the free payment 3 is the next candidate, and not payment 2, whose fee holds.
  CHECK(FindReturnedPayment(refund) == 1);
  house.Run("update POPLATKY set VRVRACENO = date '2026-10-05' where ID = 10");  // it went back long ago
  CHECK(FindReturnedPayment(refund) == 3);
}

TEST_CASE("bank file: a payment that was perhaps entered by hand before is named, and pays no second fee by itself") {
  FeeHouse house;
  ShownMessages said;
  house.AddFee(10, 1, "XSAMO", "1000");
  house.AddFee(11, 2, "XSAMO", "1000");
  WorkInWindow(ShowBankFilePairing, [&](TForm& window) {
    Part<TPageControl>(window, "pgHlavni").SetActivePage(Part<TTabSheet>(window, "tsRucne"));
    // The window names the payer of a symbol it knows and warns about one it does not.
    for (const auto& [symbol, payer] : { std::pair("26001", "Plátce: Vzorný Adam"), { "2600", "není číslem" } }) {
      Part<TEdit>(window, "eCastka").SetText("1000");
      Part<TEdit>(window, "ePripsano").SetText("1.12.2026");
      Part<TEdit>(window, "eVS").SetText(symbol);
      Part(window, "bZapis").Click();
      CHECK(said.Take().find(payer) != std::string::npos);
    }
  });
  house.AddFee(12, 7, "UPRIZ", "800");  // of an applicant, who is paired in the other program
  house.Run("update POPLATKY set VARS = '26001', SPECSYMB = null where ID = 10");
  const ChosenFile file(("head\n" + CrownLine("01.12.2026", "1000", "26002") + CrownLine("01.12.2026", "800", "54") +
                         CrownLine("01.12.2026", "1000", "26001"))
                            .toUtf8());
  WorkInWindow(ShowBankFilePairing, [&](TForm& window) {
    Part(window, "bNacti").Click();
    CHECK(said.Take().find("(1000 CZK, VS 26001) se shoduje s platbou 20261201001, která byla zapsána ručně") !=
          std::string::npos);
    // The first two payments answer unpaid fees, 11 and 12, so setting them aside brings a warning
    // and does not happen. The third resembles the payment by hand and is set aside without a
    // word.
    for (int owed = 0; owed < 2; ++owed) {
      Part(window, "bVyrad").Click();  // beside "Spáruj 1 teď"
      CHECK(said.Take().starts_with("Platbě odpovídá neuhrazený poplatek."));
      Part<DataGrid>(window, "sgPlatby").Data()->Next();
    }
    Part(window, "bVyrad").Click();
    CHECK(said.Take() == "");
    Part(window, "bUlozSparovane").Click();
  });
  CHECK(house.Links() == "20261201000|11|1000");
  // The fifth character tells the symbols apart: 26001 gives 1, while 26002 would give 2.
  CHECK(house.All("select substr(VAR_SMB, 5) from FISPRIJ join FISNEPAROVAT on FNID = ID") == "1");
}

TEST_CASE("bank file: a payment is stored with its pairing or not at all, and never proposed for one of two persons") {
  // Symbol 26001 now leads to student 1 and, through SWEBID, to student 2 as well, so Propose must
  // return 0 for want of a single payer.
  FeeHouse house("update STUDIUM set SWEBID = 26001 where SIDENT = 2");
  house.AddFee(10, 1, "XSAMO", "100");
  house.AddFee(11, 2, "XSAMO", "100");
  house.Run("update POPLATKY set MENA = 'EUR'");
  const BankPayment payment = ReadBankFile(ToCodePage(kEuroFile, 1250), true).Credits.at(0);
  const FeeCandidates candidates;
  CHECK(candidates.Propose(payment) == 0);
  // Lets the first statement fail, then the second and so on, until a run meets no failure.
  // Reached makes sure that a refusal came from the planned failure, and after it neither a
  // payment nor a link may remain.
  for (int n = 1;; ++n) {
    const FailingStatement failing(house, n);
    if (Refusal([&] { SaveBankPayment(payment, { &candidates, { 11 } }); }).isEmpty()) break;
    REQUIRE(failing.Reached());
    CHECK(house.All("select ID from FISPRIJ") + house.Links() == "");
  }
  // The payment is kept in crowns, 2500 for 100 EUR, but the link counts euros as the fee does.
  // Its 100 must therefore use up the whole payment, not leave 2400.
  CHECK(house.All("select CASTKA, CASTKA_MENA, AKCE_TEXT from FISPRIJ") == "2500|CZK|100 EUR");
  CHECK(house.Links() == "202609019000|11|100");                 // in euro, as it was sent
  CHECK(LockedPayment({ 202609019000, "90010" })->Rest() == 0);  // none of its crowns are left for another fee
  CHECK(GetPairedSum(11) == 100'00);
  // Saving again is recognised and changes nothing.
  CHECK(SaveBankPayment(payment) == Saved::Before);
  CancelAllLinks(11);
  CHECK(house.Fee(11) == "S|S|0");
}

TEST_CASE("bank file: wherever saving all fails, whole payments stay, and a second try stores the others") {
  FeeHouse house;
  ShownMessages said;
  const ChosenFile file(
      ("head\n" + CrownLine("01.12.2026", "100", "26001") + CrownLine("01.12.2026", "200", "26002")).toUtf8());
  QSet<QString> kept;
  bool failed = true;
  for (int n = 1; failed; ++n) {
    CAPTURE(n);
    house.Run("delete from FISMEZI; delete from FISPRIJ; delete from POPLATKY");
    house.AddFee(10, 1, "XSAMO", "100");
    house.AddFee(11, 2, "XSAMO", "200");
    WorkInWindow(ShowBankFilePairing, [&](TForm& window) {
      Part(window, "bNacti").Click();
      {
        // The failure ends with this block, so the second click below runs undisturbed and has to
        // finish the work.
        const FailingStatement failing(house, n);
        Part(window, "bUlozSparovane").Click();
        failed = failing.Reached();
      }
      // With no payment stored the sum is null and reads as an empty string, as does the sum of
      // what the fees have been paid.
      const QString stored = house.Value("select sum(CASTKA) from FISPRIJ");
      CHECK(house.Value("select sum(UHRAZENO) from POPLATKY") == stored);
      CHECK(QString::fromStdString(said.Take()).contains("Načítání dokončeno.") == (stored == "300"));
      kept << stored;
      Part(window, "bUlozSparovane").Click();
      CHECK(said.Take() == "Načítání dokončeno.");
    });
    REQUIRE(house.Links() == "20261201000|10|100; 20261201001|11|200");
  }
  // Stops between whole payments do occur, but 200 alone does not, as the payments are saved in
  // order.
  CHECK(kept == QSet<QString>{ "", "100", "300" });
}

TEST_CASE("payments import: a second run replaces the first one's rows and nobody else's") {
  FeeHouse house("insert into HIST (HIDENT, HTAB, HTYP, HDATUM, HINFO) values (2, 'S', 'K', '01.12.2026', '9')");
  ShownMessages said;
  const ChosenFile file("");
  DbfTable table({ { "IDENT" }, { "KC" }, { "DATUM" } });
  // Student 2 exists, but lies outside this filter, so the import must report that student as
  // unknown.
  CurrentRights.UFiltr[tbSTUD] = "SIDENT = 1";
  for (const QString row :
       { "1 500 01.12.2026", "1 70 01.12.2026", "x 1 01.12.2026", "1 12,50 01.12.2026", "2 5 01.12.2026" }) {
    const int record = table.Append();
    for (int field = 0; field < 3; ++field) table.SetText(record, field, row.section(' ', field, field));
  }
  // The empty file made above just provides the path that the dialog answers with; the table is
  // written over it.
  table.Save(file.Path);
  WorkInWindow(OpenPaymentsImport, [&](TForm& window) {
    Part(window, "BPracuj").Click();
    CHECK(said.Take() ==
          "Chybná identifikace studenta: x. Nezapsalo se\nVzorný Adam (ID=1) - chybná částka 12,50. Nezapsalo se\n"
          "Student s identifikací 2 neexistuje. Nezapsalo se");
    // The clock has moved on before the second run, and still the rows of the first are replaced:
    // 500 and 70 stay single, and the row with 9 of student 2 is untouched.
    house.SetNow("2026-12-22 10:00:00");
    house.Run("update STUDIUM set SSTAV = 'Z' where SIDENT = 1");
    Part(window, "BPracuj").Click();
    CHECK(QString::fromStdString(said.Take()).contains("Ověřte jejich čísla: Vzorný Adam (ID=1)"));
  });
  CHECK(house.All("select HIDENT, HINFO from HIST where HTYP = 'K' order by HID") == "2|9; 1|500; 1|70");
}
