/*
 * Runs the fees of a student through the main window: computing, adding and removing them, pairing
 * them with payments, and printing calls and decisions. FeeHouse supplies fees, payments and
 * parameters, and the results are read from the list on the page, from its tables or from the text
 * of the produced PDF. Windows that open on the way are played by WindowScripts, which maps the
 * name of a form to the clicks made in it; a script must be in place before the click that opens
 * its form. Scripts may nest, as when the detail of a fee opens the pairing window.
 */
#include <QScopedValueRollback>
#include <QTemporaryDir>

#include "../workshop/partners/web_application.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/stored_pdfs.h"
#include "domain/fees/client_fee_window.h"
#include "domain/fees/fee_house.h"
#include "domain/fees/pairing_window.h"
#include "domain/letters/engine/letter_output.h"
#include "domain/reports/window_scripts.h"
#include "own_settings.h"
#include "platform/files/file_bytes.h"
#include "platform/printing/printer.h"
#include "programs/student/running_window.h"
#include "shell/rights.h"

TEST_CASE("the office hears in advance that the computation of fees would take the prices of the year before") {
  FeeHouse house(kNoDeliveries + kStudies);
  RunningWindow main({ "Ne", "Ne" });
  main->MSpustit1.Click();
  CHECK(main.Said.Take().find("ceny roku") == std::string::npos);
  // Without prices of type S from 2026 on, the computation has only those of 2025 to fall back on.
  // The run before this shows that the notice does not appear when the prices are there.
  house.Run("delete from POPCENY where SKROK >= '2026' and TYP like 'S%'");
  main->MSpustit1.Click();
  CHECK(main.Said.Take().c_str() == doctest::Contains("pro rok 2026, použijí se ceny roku 2025."));
}

TEST_CASE("fees in the main window: after one is removed the next is marked, and a new one once it is saved") {
  FeeHouse house(kNoDeliveries + kStudies + "; delete from POPLATKY");
  for (const int fee : { 10, 11, 12 }) house.AddFee(fee, 901, "XKURZ", "100");
  RunningWindow main({ "Ano" });
  REQUIRE(main->LocateRecord("901"));
  main->NastavActivePage(main->TSPoplatky);
  Dataset& fees = main->qPopS;
  fees.Last();
  // The ID of the last fee is noted first, then the middle one is removed; the cursor must land on
  // the noted one and not at the start of the list.
  const QString last = fees["ID"].Text();
  fees.GoTo(1);
  main->MObnovaClick();
  main->bOdstranit.Click();
  CHECK(fees["ID"].Text() == last);
  main->bOdstranit.Click();
  CHECK(fees.Count() == 1);

  WindowScripts windows;
  // The new fee is saved by bOKbasic, and only then can the list stand on it.
  windows["FPopEditVQ"] = [](Window detail) {
    static_cast<TFPopEditVQ&>(detail.Form).QPop["TYP"].Set("XROZLOZ");
    detail.Click("bXDejCastku");
    detail.Click("bOKbasic");
  };
  main->BPopNew.Click();
  CHECK_MESSAGE(fees["TYP"].Text() == "XROZLOZ", main.Said.Take());
}

TEST_CASE("fees in the main window: what was paired beside it is paid when the user comes back") {
  FeeHouse house(kNoDeliveries + kStudies + "; delete from POPLATKY; delete from FISPRIJ; delete from FISMEZI");
  house.SetParameters("PAFILTRPAROVPOPL = 'A'");
  house.AddFee(10, 901, "XKURZ", "100");
  house.AddPayment(1, "100");
  RunningWindow main;
  REQUIRE(main->LocateRecord("901"));
  main->NastavActivePage(main->TSPoplatky);
  // The pairing window stays open beside the main one, so the case goes on and finds it by name.
  main->MRucPar.Click();
  auto& pairing = static_cast<TFParovaniVQ&>(*FindForm("FParovaniVQ"));
  pairing.bSparuj.Click();
  // Nothing is pressed in the main window. Its return to the front, once the messages are
  // processed, is what has to show the fee as F.
  main->BringToFront();
  ProcessMessages();
  CHECK_MESSAGE(main->qPopS["STAV"].Text() == "F", main.Said.Take());
  pairing.Close();
}

TEST_CASE("fees in the main window: computed once, called for, decided on, and paid") {
  FeeHouse house(kNoDeliveries + kStudies + R"(;
    delete from POPLATKY;
    update OSOBA set OPOHL = '2', ODATNAR = '02.07.2004', OIDOS = '90001911',
                     ORODC = '0457029221', OULICE = 'Dlouhá 1', OMESTO = 'Zkušebov', OPSC = '90010', OSTAT = '203'
     where OIDENT = 911;
    update STUDIUM set SDSTUPR = '15.09.2022', SDSTAV = '15.09.2022' where SIDENT = 901)");
  const OwnSettings settings;
  WebApplicationStandIn web(house.File());
  RunningWindow main({ "Ano", "Ano" });
  WindowScripts windows;
  windows["frmTiskVyzvy"] = [](Window dialog) { dialog.Click("btnPDF"); };
  REQUIRE(main->LocateRecord("901"));
  main->NastavActivePage(main->TSPoplatky);
  // Two runs in a row must leave a single fee of 12000, so the second may not charge the study
  // again.
  for (int run = 0; run < 2; ++run) main->MSpustit1.Click();
  CHECK(QString::fromStdString(main.Said.Take()).count("Výpočet dokončen") == 2);
  REQUIRE(house.All("select PIDENT, TYP, ACASTKA from POPLATKY") == "901|SDE|12000");
  REQUIRE(main->qPopS.Count() == 1);
  const int fee = main->qPopS["ID"].AsInt();

  // The full rights are kept and put back by hand, because the steps that follow change the fee.
  const int rights = std::exchange(CurrentRights.URec[tbPOPLATKY], 1);  // only to read
  main->Bna2splatky.Click();
  CHECK(main.Said.Take() == "Nemáte dostatečná práva!!");
  CurrentRights.URec[tbPOPLATKY] = rights;

  house.Run("update POPLATKY set ASPLATNOST = '30.11.2026', SP1SPLATNOSTR = '30.11.2026', CISJED = 'UZ/1'");
  // The payment equals the computed fee, so pairing settles it in full.
  house.AddPayment(1, "12000");
  windows["FParovaniVQ"] = [](Window pairing) {
    pairing.Click("bSparuj");
    pairing.Form.Close();
  };
  // The call is printed first, while the fee is still unpaid. The click on bParovani then opens
  // the window played by the script above, which closes itself so that the detail can go on to
  // bOKbasic.
  windows["FPopEditVQ"] = [](Window detail) {
    detail.Click("btnTiskVyzva");
    detail.Click("bParovani");
    detail.Click("bOKbasic");
  };
  main->Bdetail.Click();
  CHECK(main.Said.Take() == "PDF bylo úspěšně uloženo.\nPárování bylo úspěšné.");
  CHECK(house.Fee(fee) == "F|Z|12000");
  CHECK(main->qPopS["STAV"].Text() == "F");

  house.AddFee(50, 901, "XSAMO", "1500");
  main->MObnovaClick();
  main->qPopS.Refresh();
  // Fee 50 was added past the window, so the list is refreshed before it can be found.
  REQUIRE(main->qPopS.Locate({ "ID" }, { "50" }));
  main->btnTiskPoplatku.Click();
  CHECK(main.Said.Take().ends_with("PDF bylo úspěšně uloženo."));  // asked first, as the price list has another price
  CHECK(house.All("select SIDENT, TYPSOUBORU, POPLATEKID from DORUCOVANI order by ID") ==
        QString("901|VYZVP1|%1; 901|ROZP|50").arg(fee));

  // After a transfer the fee is another study's, and its decision stays where it was.
  house.Run(
      "update DORUCOVANI set DATUMODESLANI = sysdate; update POPLATKY set PIDENT = 902 where ID = 50;"
      "update STUDIUM set SOIDENT = 911 where SIDENT = 902");
  REQUIRE(main->LocateRecord("902"));
  REQUIRE(main->qPopS.Locate({ "ID" }, { "50" }));
  main->btnTiskPoplatku.Click();
  const std::string said = main.Said.Take();
  // The decision is stored under study 901 while the fee now belongs to 902. It has to be found by
  // the fee, or a second one would be printed.
  CHECK_MESSAGE(said.find("již bylo odesláno") != std::string::npos, said);

  // Gives both fees the same day, so the final check can tell them apart: only the one whose sent
  // decision was cancelled and printed again moves to 21.12.
  house.Run("update POPLATKY set ROZHODNUTI = date '2026-10-05'");
  CancelDocument(house.Value("select max(ID) from DORUCOVANI where TYPSOUBORU = 'ROZP'").toInt());
  main->btnTiskPoplatku.Click();  // decided anew
  CHECK(house.All("select to_char(ROZHODNUTI, 'DD.MM.') from POPLATKY order by ID") == "05.10.; 21.12.");
}

TEST_CASE(
    "fees in the main window: a call for payment names the due date of the open instalment, or that by the decision") {
  FeeHouse house(kNoDeliveries + kStudies + R"(;
    delete from POPLATKY;
    update PARAMS set PAPOPUCET = '77', PAPOPBANKA = '9010';
    update OSOBA set OPOHL = '2', OULICE = 'Dlouhá 1', OMESTO = 'Zkušebov', OPSC = '90010', OSTAT = '203' where OIDENT = 911)");
  house.Switch(15010, 1);
  house.AddFee(50, 901, "XKOPIE", "900");
  // Of 900, the instalment of 300 is paid and the one of 600 is open, so the call must ask for 600
  // by 15.12. and not for the whole fee.
  house.Run(R"(
    update POPLATKY set ROZHODNUTI = '01.10.2026' where ID = 50;
    insert into POPSPLATKY (IDPOP, STAV, DSPLATNOSTI, CASTKA, UHRAZENO) values (50, 'F', '30.11.2026', 300, 300);
    insert into POPSPLATKY (IDPOP, STAV, DSPLATNOSTI, CASTKA, UHRAZENO) values (50, 'S', '15.12.2026', 600, 0))");
  RunningWindow main({ "Ano" });
  WindowScripts windows;
  windows["frmTiskVyzvy"] = [](Window dialog) { dialog.Click("btnPDF"); };
  windows["FPopEditVQ"] = [](Window detail) {
    detail.Click("btnTiskVyzva");
    detail.Click("bOKbasic");
  };
  REQUIRE(main->LocateRecord("901"));
  main->NastavActivePage(main->TSPoplatky);
  main->Bdetail.Click();
  INFO(main.Said.Take());
  // Takes the newest call, so it must be asked again after each print.
  const auto call = [&] {
    return TextOfPdf(StoredPdf(house.Value("select max(ID) from DORUCOVANI where TYPSOUBORU = 'VYZVP1'").toInt()));
  };
  CHECK_MESSAGE(call().contains("částka ve výši 600 CZK"), call());
  CHECK_MESSAGE(call().contains("Termín splatnosti byl stanoven na 15.12.2026"), call());

  // Once a delivered decision exists, it sets the date: delivery on 20.11. gives 20.12., in place
  // of the 15.12. of the instalment.
  house.Run(R"(
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, POPLATEKID, DATUMODESLANI, DATUMDORUCENI)
    values (901, 'ROZP', 50, date '2026-11-16', date '2026-11-20'))");
  main->Bdetail.Click();
  INFO(main.Said.Take());
  CHECK_MESSAGE(call().contains("Termín splatnosti byl stanoven na 20.12.2026"), call());

  // Nobody has typed the day of its dispatch at the fee.
  house.Run("update DORUCOVANI set DATUMODESLANI = date '2026-12-20'");
  const QTemporaryDir folder;
  // Accepts the printer without asking, and the former question returns at the end of the case.
  const QScopedValueRollback<std::function<bool(Printer&)>> chosen(AskForPrinter, [](Printer&) { return true; });
  LetterPrinter().SetFile(folder.filePath("sheet.pdf"));
  windows["FPopEditVQ"] = [](Window detail) {
    detail.Click("bTiskFormulare");
    detail.Click("bOKbasic");
  };
  main->Bdetail.Click();
  // Turns the printer away from the file, whose folder is deleted when the case ends.
  LetterPrinter().SetIndex(-1);
  const QString sheet = TextOfPdf(LoadFile(folder.filePath("sheet.pdf")));
  CHECK_MESSAGE(sheet.contains("Výzva: ANO (20.12.2026)"), sheet);
}
