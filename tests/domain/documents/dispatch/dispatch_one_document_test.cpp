/*
 * Runs dispatches against the test database, with the web application and the records service made
 * to answer or to fail, and compares the rows of DORUCOVANI, the messages shown and what the
 * service holds. DispatchDocument sends a document for the first time, RedispatchDocument again,
 * DispatchByPersonalHandover against a receipt, and ResolveDispatchType only settles the way.
 * ShownMessages supplies the user's answers, so it has to exist before the call that asks.
 * RunningProgram and CurrentRights are globals and must be set before the calls that depend on
 * them.
 */
#include "dispatch_office.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/documents/dispatch/personal_handover.h"
#include "domain/documents/dispatch/repeated_dispatch.h"
#include "domain/documents/pdf/pdf_pages.h"
#include "domain/documents/window/documents_window.h"
#include "domain/services/records_service/dispatch_types.h"
#include "domain/services/records_service/service_gate.h"
#include "shell/message_window.h"
#include "shell/rights.h"

// Call 7 of study 1. Its key differs from that of the delivery row, so a mix-up of the two cannot
// go unnoticed.
static const QString kCall =
    "delete from STUD2VYZVA; insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVSTAV) values (7, 1, 'VYZVY', 'A');";

// The file is captured by value because the handler runs long after this function has returned. It
// stays in the global AtDialog until another replaces it or the office is destroyed.
static void ChooseReceipt(const QByteArray& file) {
  AtDialog = [file](CommonDialog& dialog) {
    static_cast<FileDialog&>(dialog).FileName = FileWith(file);
    return true;
  };
}

TEST_CASE("without the records service a document goes through the web application or by hand") {
  DispatchOffice office;
  for (const int id : { 1, 2, 3 }) office.Add(id, "ROZUKS", 1);
  ShownMessages said({ "Ano" });
  // Each fault is armed for one request. Row 1 has to stay undispatched after all three, otherwise
  // the dispatch that follows the loop would be refused.
  for (const PartnerFault fault : { PartnerFault::ServerError, PartnerFault::ErrorPage, PartnerFault::Empty }) {
    office.Web.Server.Fail(fault, 1);
    CHECK(office.Dispatch(1, -1) == 0);
    CheckSays(said.Take(), "se v Tevoru nepodařilo zaznamenat");
  }
  CHECK(office.Ways() == "1|||| 2|||| 3||||");
  CHECK(office.Dispatch(1, 2) == 1);
  CHECK(said.Take() == "Skutečně si přejete podat žádost o doručení dokumentu?\nŽádost o doručení byla uložena");
  // Row 1 has just left, so a second first dispatch gives 0; sending again is the task of
  // RedispatchDocument.
  CHECK(office.Dispatch(1, -1) == 0);
  office.Web.Server.Fail(PartnerFault::HangUp, 1);  // the work is done all the same
  CHECK(office.Dispatch(2, -1) == 2);
  CHECK(office.House.Value("select count(*) from XPOMTAB where NAZEV like 'Ulozeni%'") == "0");

  // Only the ways that need the web application depend on its address: the automatic choice is
  // refused, while way 4 goes through. Row 3 then has no way recorded, but it counts as sent,
  // delivered and read at the same moment.
  WebAppUrl.clear();
  CHECK(office.Dispatch(3, -1) == 0);
  CheckSays(said.Take(), "není nadefinována cesta k webu Tevor");
  CHECK(office.Dispatch(3, 4) == 3);
  CHECK(office.Ways() == "1|||S|sent 2|||S|sent 3||||sent");
  CHECK(office.Row(3, "DATUMDORUCENI, DATUMPRECTENI") == "2026-12-21 10:00:00|2026-12-21 10:00:00");
}

TEST_CASE("the notice of a cancellation is dispatched, and the cancelled document keeps its record") {
  DispatchOffice office;
  office.Add(1, "ROZUKS", 1, "DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'P', STAV = 'S'");
  // POZNAMKA of a STORNO row holds the key of what it cancels, here row 1.
  office.Add(2, "STORNO", 1, "POZNAMKA = '1'");
  ShownMessages said({ "Ano" });
  // The call names the cancelled document and returns its key, but the row that gets a way and a
  // date is the notice, row 2. Row 1 keeps the P of its own dispatch.
  CHECK(office.Dispatch(1, 2) == 1);
  CHECK(office.Ways() == "1|||P|sent 2|||S|sent");
}

TEST_CASE("who cancels a letter to a representative learns that he does not get the notice") {
  DispatchOffice office(R"(
    delete from UPREZKUM; insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPMTYPOSOBY) values (3, 3, '2027', '2');)",
                        'U');
  office.Add(1, "ROZHOD", 3, "DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'D', STAV = 'S'");
  office.Add(2, "STORNO", 3, "POZNAMKA = '1'");
  ShownMessages said({ "Ano" });
  // The message is a notice and not a refusal: the dispatch still returns 1.
  CHECK(office.Dispatch(1, 2) == 1);
  CheckSays(said.Take(), "Storno dostane jen odvolatel");
}

TEST_CASE("what a colleague does while the user is asked decides whether a document leaves") {
  const QString sent = "DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'K'";
  const QString cancel = "update DORUCOVANI set STAV = 'S' where ID = 1";
  // Row is the state at the start and Meanwhile the colleague's statement, run while a message is
  // open. A case without a Refusal of its own expects the default one.
  const struct {
    QString Type, Row;
    int Way;
    QString Meanwhile;
    const char* Refusal = "je stornována";
  } cases[] = {
    { "ROZUKS", "", 2, "update DORUCOVANI set DATUMODESLANI = sysdate - 1", "odeslal někdo jiný" },
    { "ROZUKS", "", 4, cancel },
    { "ROZUKS", sent, 2, cancel },
    { "VYZVY", "POZNAMKA = '7'", 2, "update STUD2VYZVA set SVSTAV = 'S'" },
    { "STORNO", "POZNAMKA = '7'", 2, "update STUD2VYZVA set SVIDDORUCSTORNO = 1", "Výzva byla obnovena" },
  };
  for (const auto& each : cases) {
    DispatchOffice office(kCall);
    office.Add(1, each.Type, 1, each.Row);
    office.UseRecordsService();
    ChooseReceipt(PdfSaying("doručenka"));
    ShownMessages said({ "Ano" });
    // Wraps the handler in force, so ShownMessages must be created first. The colleague's change
    // is written before the answer is given, which puts it between the question and the dispatch.
    AtMessage = [&, answer = AtMessage](TForm& window, const QString& text) {
      office.House.Run(each.Meanwhile);
      answer(window, text);
    };
    // The row is read before the question, so it still shows the old state. Only a fresh look at
    // the database after the answer can find the colleague's change.
    QueryRows row = Rows("select * from DORUCOVANI");
    // The case with the sent state is a repeated dispatch; the others are first ones.
    CHECK((each.Row == sent ? RedispatchDocument({ 1, office.List, each.Way })
                            : DispatchDocument({ row, each.Way }).RowId) == 0);
    CheckSays(said.Take(), each.Refusal);
    // Covers both kinds of trace: a way requested on any row, and a second row left behind by the
    // repeated dispatch.
    CHECK(office.House.Value("select count(*) from DORUCOVANI where SPSLPV is not null or ID <> 1") == "0");
  }
}

TEST_CASE("the key of a call is never taken for that of a row") {
  // The keys cross on purpose. Row 1 is about call 7, call 1 belongs to row 2 of another study,
  // and row 7 is an unrelated INFOS. A lookup with the wrong key therefore hits an existing wrong
  // record instead of finding nothing.
  DispatchOffice office(kCall + "insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVSTAV) values (1, 2, 'VYZVY', 'A');");
  office.Add(1, "VYZVY", 1, "POZNAMKA = '7', SPSLSEND = 'A'");
  office.Add(2, "VYZVY", 2, "POZNAMKA = '1'");
  office.Add(7, "INFOS", 1);
  office.UseRecordsService();
  ChooseReceipt(PdfSaying("doručenka"));
  ShownMessages said({ "Ano" });
  CHECK(office.Dispatch(1, 2) == 1);
  CHECK(RedispatchDocument({ 1, office.List, 6 }));
  // Post left P and the courier K. Row 2, which carries call 1, has not been sent and would give
  // neither.
  CHECK(GetDispatchIdents("1", "VYZVY") == "K,P");
  CHECK(DispatchByPersonalHandover({ 1 }));
  // The service names the document by the call, so the receipt for row 1 belongs to the document
  // ending in 7, and the one ending in 1 must have no file.
  CHECK(office.Service->Document("STUD2VYZVA-90010-7")["Soubory"].startsWith("STUD2VYZVA-90010-1FILE DORUCENKA-"));
  CHECK(office.Service->Document("STUD2VYZVA-90010-1")["Soubory"] == "");
  // With PID emptied, stamping has to get the barcode again, and again by the call's key. The
  // parameters are reloaded because they were changed directly in the database.
  office.House.Run("update PARAMS set PASPSLJID = 'A'; update DORUCOVANI set PID = null where ID = 1");
  office.Service->ReloadParameters();
  QString date;
  StampBarcodeOnPdf({ .FileName = FileWith(PdfSaying("a")), .BarcodeText = "VQ/1/2026", .DeliveryId = 1 }, date);
  CHECK(office.Row(1, "PID") == office.Service->Document("STUD2VYZVA-90010-7")["BarCode"]);

  office.Add(900, "STORNO", 1, "POZNAMKA = '7'");
  office.House.Run("update STUD2VYZVA set SVSTAV = 'S', SVIDDORUCSTORNO = 900 where SVID = 7");
  // Call 7 is cancelled, but row 7 is no call. It must go out itself, by post, and notice 900 must
  // stay unsent: "P" followed by an empty date gives just "P".
  CHECK(office.Dispatch(7, 2) == 7);
  CHECK(office.Row(7, "SPSLVYPRAVENO") + office.Row(900, "DATUMODESLANI") == "P");
}

TEST_CASE("each way of the records service leaves its record") {
  DispatchOffice office("update OSOBA set ODS = 'abc1234' where OIDENT = 1000001;");
  // Each record lists the requested way, the way used, the delivery and the legal force. K, M and
  // Z leave the way used empty. U sets both dates fifteen days after the dispatch: 21 December
  // gives 5 January.
  const std::pair<const char*, const char*> ways[] = {
    { "A", "S|S||" },
    { "D", "D|D||" },
    { "P", "P|P||" },
    { "PD", "P|P||" },
    { "K", "K|||" },
    { "M", "M|||" },
    { "Z", "Z|||" },
    { "O", "O|O|2026-12-21 10:00:00|" },
    { "U", "U|U|2027-01-05 10:00:00|2027-01-05 10:00:00" },
  };
  for (int id = 1; id <= 9; ++id) office.Add(id, "ROZUKS", 1, "SPSLSEND = 'A'");
  office.Add(10, "ROZHPR", 1);
  office.Add(11, "ROZUKS", 2);
  office.UseRecordsService();
  ChooseReceipt(PdfSaying("doručenka"));
  ShownMessages said({ "Ano" });
  // The id keeps step with the table, so the first code uses row 1 and the ninth row 9. It is
  // raised in the last check of the body, and anything that needs the current row has to come
  // before that.
  for (int id = 1; const auto& [code, record] : ways) {
    // The GNU form of ?: keeps the number of the way unless it is 0, in which case -1 asks for the
    // automatic choice.
    const int done = office.Dispatch(id, FindTypVypraveni(code) ?: -1);
    INFO(std::string(code), said.Take());
    CHECK(done == id);
    CHECK(office.Row(id, "SPSLPV, SPSLVYPRAVENO, DATUMDORUCENI, DATUMPRAVNIMOCI") == record);
    CHECK(office.Row(id++, "SPSLSEND, DATUMODESLANI") == "|2026-12-21 10:00:00");
  }
  CHECK(office.Service->Dispatch("PISEMNOST-90010-2")["IdDb"] == "abc1234");
  CHECK(office.Service->Dispatch("PISEMNOST-90010-3")["Ulice"] == "Školní");
  CHECK(TextOfPdf(ReadDeliveryPdf({ 8, DeliveryPart::Receipt })) == "doručenka");

  CHECK(office.Dispatch(10, 1) == 0);
  CheckSays(said.Take(), "Selhalo vypravení do datové schránky - elektronicky nepodepsaný dokument");
  // When the service refuses the request, the row must keep neither the way nor the date, or the
  // document would look sent.
  office.Service->Refuse("VypraveniUprava");
  CHECK(office.Dispatch(11, 2) == 0);
  CheckSays(said.Take(), "Žádost o vypravení se v SPSL nepodařilo zaznamenat");
  CHECK(office.Row(11, "SPSLPV, DATUMODESLANI") == "|");
}

TEST_CASE("a repeated dispatch gets a row of its own, and a failed one leaves the original whole") {
  DispatchOffice office;
  office.Add(1, "ROZUKS", 1, "DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'P'");
  office.UseRecordsService();
  const QString courier = GetTypVypraveni(6, DispatchForm::Text);
  {
    // The first answer picks the courier in place of the post that was asked for, the second
    // confirms.
    ShownMessages said({ courier, "Ano" });  // the letter is still under way, so post is not taken
    office.Service->Refuse("VypraveniZalozeni");
    CHECK(RedispatchDocument({ 1, office.List, 2 }) == 0);
    // The row made for the repetition is gone again after the refusal, and the original keeps its
    // record and its PDF.
    CHECK(office.Ways() == "1|||P|sent");
    CHECK(TextOfPdf(StoredPdf(1)) == "dokument1");
  }
  office.Service->Refuse("VypraveniZalozeni", "");
  ShownMessages said({ "Ano" });
  const int second = RedispatchDocument({ 1, office.List, 6 });
  // The connection was lost when the service had taken it.
  office.House.Run(QString("update DORUCOVANI set DATUMODESLANI = null, SPSLPV = null where ID = %1").arg(second));
  // The row has neither date nor way, as if it had never been finished. Asking for the same way
  // again completes it instead of adding another, so its identifier stays at v2 and the next new
  // dispatch gets v3.
  CHECK(RedispatchDocument({ 1, office.List, 6 }) == second);
  const int third = RedispatchDocument({ 1, office.List, 10 });
  INFO(said.Take());
  CHECK(office.Row(second, "SPSLVYPRAVENIIDENT, SPSLPV") == "PISEMNOST-90010-1-v2|K");
  CHECK(office.Row(third, "SPSLVYPRAVENIIDENT, SPSLVYPRAVENO") == "PISEMNOST-90010-1-v3|U");
  CHECK(office.Service->Dispatch("PISEMNOST-90010-1-v2")["Zpusob"] == "Kuryr");
  CHECK(TextOfPdf(StoredPdf(second)) == "dokument1");
}

TEST_CASE("a letter that the web application did not take is posted, though the records service has its dispatch") {
  // Both turns end with a dispatch that the service knows and that has not left: once the web
  // application fails, once the row loses its date and way afterwards.
  for (const bool connectionLost : { false, true }) {
    DispatchOffice office;
    // The first letter is marked as undelivered, so post may be chosen for it again.
    office.Add(1, "ROZS", 1, "DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'P', DATUMNEDORUCENI = sysdate");
    office.UseRecordsService();
    ShownMessages said({ "Ano" });
    if (!connectionLost) office.Web.Server.Fail(PartnerFault::ServerError, 9);
    const int byWeb = RedispatchDocument({ 1, office.List, 3 });
    // Nine faults were armed, more than one dispatch need use up, so the rest are cleared before
    // the next attempt.
    office.Web.Server.Fail(PartnerFault::None, 0);
    // A failure of the web application gives 0, while in the other turn the dispatch first
    // succeeds and is only then undone by the update.
    CHECK((byWeb > 0) == connectionLost);
    if (connectionLost)
      office.House.Run(
          QString("update DORUCOVANI set DATUMODESLANI = null, SPSLVYPRAVENO = null where ID = %1").arg(byWeb));
    // The web attempt has already used v2 in the service. Since the way is now a different one,
    // the post gets v3 and does not take over the unfinished dispatch.
    CHECK(office.Row(RedispatchDocument({ 1, office.List, 2 }), "SPSLVYPRAVENIIDENT, SPSLVYPRAVENO") ==
          "PISEMNOST-90010-1-v3|P");
    CHECK(office.Service->Dispatch("PISEMNOST-90010-1-v3")["Zpusob"] == "Posta");
  }
}

TEST_CASE("an admission decision leaves only when it fits the applicant, and to the representative of an appellant") {
  DispatchOffice office(R"(
    delete from UPREZKUM;
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPMTYPOSOBY, UPMMESTO, UPMULICE, UPMJMENOZAST, UPMDS)
      values (1, 3, '2027', '2', 'Brno', 'Advokátní 1', 'JUDr. Zástupce', 'advokat'))",
                        'U');
  office.Add(1, "ROZH", 1, "KLADNEROZH = 'A'");
  for (const int id : { 3, 4, 5, 6, 7 }) office.Add(id, "ROZHOD", 3);
  // The appellant's own data box and e-mail differ from the representative's data, so the checks
  // below can tell whose were used.
  office.House.Run(R"(
    update OSOBA set ODS = 'vlastni' where OIDENT = (select UOIDENT from PRIHLASKA where UIDENT = 3);
    update PRIHLASKA set UCJ = 'VQUZ/30/2026', UMAIL = 'vlastni@posta.test' where UIDENT = 3;
    insert into FISPODAT (UIDENT, ZDROJ, CJ) values (3, 'N', 'VQUZ/30/2026'))");
  office.UseRecordsService();
  {
    ShownMessages said({ "Zrušit" });
    // Declining the warning about missing documents stops the dispatch. With "Ano" below, the same
    // row gets past it and fails on the next check, that a positive decision agrees with the state
    // of admission.
    CHECK(office.Dispatch(1, -1) == 0);
    CheckSays(said.Take(), "Daný uchazeč nemá ještě dodané podklady");
  }
  ShownMessages said({ "Ano" });
  CHECK(office.Dispatch(1, 2) == 0);
  CheckSays(said.Take(), "stav přijetí uchazeče neodpovídá typu dokumentu");
  CHECK(office.Dispatch(3, 2) == 0);  // written elsewhere, while nobody has entered the result
  CheckSays(said.Take(), "Odvolání nemá zadané datum rozhodnutí");
  office.House.Run("update UPREZKUM set UPDVYSLEDEK = date '2026-12-01'");
  CHECK(office.Dispatch(3, 2) == 3);
  CHECK(office.Service->Dispatch("PISEMNOST-90010-3")["Ulice"] == "Advokátní 1");
  CHECK(office.Dispatch(4, 1) == 4);
  CHECK(office.Service->Dispatch("PISEMNOST-90010-4")["IdDb"] == "advokat");
  // Without the representative's data box an explicit way 1 is refused, although the appellant has
  // one. The automatic choice goes to the representative's postal address instead.
  office.House.Run("update UPREZKUM set UPMDS = null");
  CHECK(office.Dispatch(5, 1) == 0);
  CheckSays(said.Take(), "Nepodařilo se najít datovou schránku zástupce");
  CHECK(office.Dispatch(5, -1) == 5);  // nor does the automatic choice take the appellant's own
  CHECK(office.Service->Dispatch("PISEMNOST-90010-5")["Ulice"] == "Advokátní 1");
  CHECK(office.Dispatch(6, 15) == 0);
  CheckSays(said.Take(), "Nenalezený e-mail zástupce");
  // With no representative left, the e-mail goes to the appellant's own address, which the refused
  // attempt just before did not use.
  office.House.Run("update UPREZKUM set UPMTYPOSOBY = '0'");
  CHECK(office.Dispatch(6, 15) == 6);
  CHECK(office.Service->LastRequest().contains("vlastni@posta.test"));
  Query row;
  OpenDeliveryList('U', "3", "7", row);
  CHECK(DispatchDocument({ .Row = row, .AppealsDataBox = true }));
  CHECK(office.Service->Dispatch("PISEMNOST-90010-7")["IdDb"] == "vlastni");
}

TEST_CASE("the way follows the default of the type, the user's choice and his role") {
  DispatchOffice office(R"(
    update TPISEMNOSTI set DEFVYPRAVENI = 'D' where KOD = 'ROZH';
    update TPISEMNOSTI set DEFVYPRAVENI = 'S' where KOD = 'POZV')",
                        'U');
  // In Way, 0 stops the dispatch and -1 leaves the way open. POZV has the default S, way 3, so
  // choosing 2 raises a question: "Ano" takes the default, "Ne" keeps 2 and "Přerušit" gives 0. A
  // repeated dispatch keeps 2 without asking.
  const struct {
    const char* Type;
    int Chosen;
    const char* Answer;
    int Way;
    bool Quiet = false, Repeated = false;
  } cases[] = { { "INFOR", -1, "", -1 },      { "POZV", -1, "", 3 },
                { "ROZH", -1, "", 0 },        { "ROZH", -1, "", 1, true },
                { "POZV", 2, "Ano", 3 },      { "POZV", 2, "Ne", 2 },
                { "POZV", 2, "Přerušit", 0 }, { "POZV", 2, "", 2, false, true } };
  for (const auto& each : cases) {
    ShownMessages said({ each.Answer });
    CHECK(ResolveDispatchType({ each.Chosen, office.List, each.Type, each.Quiet, true, each.Repeated }).Type ==
          each.Way);
  }

  office.UseRecordsService();
  // In this program, with these rights, the chosen 2 is not followed. INFOR gives 3 when there is
  // no representative, 1 when he has a data box and 0 when he has none.
  RunningProgram = 'O';
  CurrentRights.akOdvolani = 2;
  CurrentRights.akUchPrezk = 2;
  ShownMessages said;
  CHECK(ResolveDispatchType({ 2, office.List, "INFOR" }).Type == 3);
  office.House.Run(R"(
    delete from UPREZKUM;
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPMTYPOSOBY, UPMDS) values (1, 1, '2027', '2', 'advokat'))");
  CHECK(ResolveDispatchType({ 2, office.List, "INFOR" }).Type == 1);
  office.House.Run("update UPREZKUM set UPMDS = null");
  CHECK(ResolveDispatchType({ 2, office.List, "INFOR" }).Type == 0);
  CHECK(ResolveDispatchType({ 2, office.List, "POZV" }).Message.startsWith("Danou písemnost máte povolení"));
  CHECK((IsDispatchTypeForbidden("ROZH", "S") && !IsDispatchTypeForbidden("ROZH", "D") &&
         !IsDispatchTypeForbidden("INFOR", "S")));
}

TEST_CASE("where a data box is preferred by the usual way of a type, it is also by the automatic choice") {
  DispatchOffice office(R"(
    update TPISEMNOSTI set DEFVYPRAVENI = 'PD' where KOD = 'ROZUKS';
    update OSOBA set ODS = 'abc1234' where OIDENT = 1000001;)");
  // Only study 1 is given a data box, so the same PD default must end as D for the first and as P
  // for the second.
  for (const int study : { 1, 2 }) office.Add(study, "ROZUKS", study, {}, true);
  office.UseRecordsService();
  CurrentRights.akPisemnosti = true;
  const ShownMessages said({ "Ano" });
  for (const int study : { 1, 2 }) {
    // The right is set before the window is created, and the dispatch is started by its button, so
    // the path from the window to the way is covered too.
    TFPisemnosti window;
    window.SyncDorucovani(QString::number(study));
    window.btnDorucitPis.Click();
    CHECK(office.Row(study, "SPSLVYPRAVENO") == (study == 1 ? "D" : "P"));
  }
}

TEST_CASE("a doctoral document is mailed to the employee whom it concerns") {
  DispatchOffice office(R"(
    insert into TPISEMNOSTI (KOD, NAZEV, PROGRAM) values ('XDEKRET', 'Jmenování školitele', 'D');
    update OSOBAUZIV set OMAIL = 'skolitel@skola.test' where OIDENT in (select UOIDENT from UCITNUM where UKOD = '00021');
    insert into ZAM2STUDIUM (ID, SIDENT, ZAMKOD, JMENOVANI) values (900, 5, '00021', 1))");
  for (const int id : { 1, 2 }) office.Add(id, "XDEKRET", 5, "SPSLSEND = 'A'");
  office.UseRecordsService();
  ShownMessages said({ "Ano" });
  CHECK(office.Dispatch(1, 15) == 1);
  CHECK(office.Service->LastRequest().contains("skolitel@skola.test"));
  CHECK(office.Service->LastRequest().contains("Písemnost VQUZ/1/2026-1"));
  // Row 1 has gone to the one employee entered for the study. Row 2 finds no addressee, and must
  // not fall back to the student.
  CHECK(office.Dispatch(2, 15) == 0);
  CheckSays(said.Take(), "Nenalezený e-mail");
  CHECK(office.Dispatch(2, 2) == 0);  // nor by post to nobody
  CheckSays(said.Take(), "Nenalezený adresát");

  // Of a list neither the students' accounts nor their data boxes get it.
  office.House.Run("update DORUCOVANI set SIDENT = 4; update ZAM2STUDIUM set SIDENT = 4, JMENOVANI = 2");
  office.House.Run("update OSOBA set ODS = 'abc1234' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 4)");
  for (const int way : { 1, 7, -1 }) {
    ShownMessages bulk({ GetTypVypraveni(way, DispatchForm::Text), "Ano", "Ne" });
    office.Click(TMenuActions::HromadneDoruceni, "XDEKRET");
    INFO(bulk.Take());
    // Both columns are joined, so an empty result proves that the way was neither requested nor
    // used. Only the automatic choice reaches the employee, by M.
    CHECK(office.Row(2, "SPSLVYPRAVENI || SPSLVYPRAVENO") == (way == -1 ? "M" : ""));
  }
}

TEST_CASE("a returned letter that is handed over in person is a repeated dispatch with the receipt") {
  DispatchOffice office;
  office.Add(1, "ROZUKS", 1, "DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'P', DATUMNEDORUCENI = sysdate");
  office.UseRecordsService();
  ShownMessages said({ "Ano" });
  // The first 300 bytes are no complete PDF, so the handover fails. The two rows expected at the
  // end also show that this attempt left none behind.
  ChooseReceipt(PdfSaying("doručenka").left(300));
  CHECK_FALSE(DispatchByPersonalHandover({ 1 }));
  ChooseReceipt(PdfSaying("doručenka"));
  CHECK(DispatchByPersonalHandover({ 1 }));
  INFO(said.Take());
  CHECK(office.House
            .Rows("select SPSLVYPRAVENO, DATUMDORUCENI, nvl2(DORUCENKYID, 'receipt', null) from DORUCOVANI order by ID")
            .join(' ') == "P|| O|2026-12-21 10:00:00|receipt");

  office.Add(9, "INFOS", 1);  // he has it, also when the service has not taken the day
  // Row 9 was added after the service had adopted the database, so it is adopted again.
  office.Service->AdoptDatabase();
  office.Service->Refuse("VypraveniDoruceno");
  // The handover counts although the service refused its date: the call succeeds with a message,
  // and the row keeps both dates.
  CHECK(DispatchByPersonalHandover({ 9 }));
  CheckSays(said.Take(), "Nepodařilo se zaznamenat datum doručení do spisovky");
  CHECK(office.Row(9, "DATUMODESLANI, DATUMDORUCENI") == "2026-12-21 10:00:00|2026-12-21 10:00:00");
}
