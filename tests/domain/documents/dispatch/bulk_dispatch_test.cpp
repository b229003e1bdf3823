/*
 * Drives the bulk commands for documents from the menu or window down to the database and to the
 * test servers of the web application and the records service. A test builds a DispatchOffice,
 * adds letters, often calls UseRecordsService next, queues answers in ShownMessages, runs a
 * command and then compares Ways(), queried rows, the report from Take() or the requests received.
 * The answers are used up in the order of the questions, so a question added to a command shifts
 * those behind it. AtModal, AtDialog, AtMessage and the settings of the running program are
 * globals that the tests share.
 */
#include <QDir>

#include "colleague.h"
#include "dispatch_office.h"
#include "domain/appeals/appeals_list.h"
#include "domain/applicants/appeal_request_result.h"
#include "domain/applicants/document_cancelling_and_checks.h"
#include "domain/documents/bulk/bulk_download.h"
#include "domain/documents/bulk/document_deletion_and_export.h"
#include "domain/documents/bulk/document_menus.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/dispatch_request.h"
#include "domain/documents/dispatch/dispatch_ways.h"
#include "domain/documents/dispatch/personal_handover.h"
#include "domain/documents/dispatch/repeated_dispatch.h"
#include "domain/documents/window/document_cancellation.h"
#include "domain/documents/window/documents_window.h"
#include "domain/documents/window/legal_force_dialog.h"
#include "domain/services/data_boxes/data_box_register.h"
#include "domain/services/records_service/dispatch_types.h"
#include "own_settings.h"
#include "programs/student/student_window.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "user_hand.h"
#include "window_hand.h"

// Turns a code into the text that the question about the way expects as its answer. The ?: without
// a middle operand is the GNU extension: a result of 0 from FindTypVypraveni becomes -1 before
// GetTypVypraveni sees it.
static QString Way(const char* code) { return GetTypVypraveni(FindTypVypraveni(code) ?: -1, DispatchForm::Text); }

// The cast to a reference throws std::bad_cast when the component is of another type, where a cast
// to a pointer would hand a null on to the test.
template <class Control>
static Control& PartOf(TForm& form, const char* name) {
  return dynamic_cast<Control&>(*form.FindComponent(name));
}

TEST_CASE("a bulk dispatch through the web application names whom it left out and why") {
  DispatchOffice office;
  // Letters 1 and 2 both belong to study 1, and the answer "Poslední" lets only the newer one go.
  // 3 is the rectorate's, 4 belongs to study 5, which is not listed, and 5 is of a type that was
  // not asked for.
  office.Add(1, "ROZS", 1);
  office.Add(2, "ROZS", 1);
  office.Add(3, "ROZS", 2, "REKTORATNI = 'A'");
  office.Add(4, "ROZS", 5);
  office.Add(5, "ROZUKS", 4);
  office.List.GoTo(1);
  ShownMessages said({ "Ano", "Poslední" });
  office.Click(TMenuActions::HromadneDoruceni, "ROZS");
  CHECK(office.Ways() == "1|||| 2|||S|sent 3|||| 4|||| 5||||");
  // The numbers at the start of the report lines are studies, not letters: "2 - " is the owner of
  // letter 3, and "4 - " is a student who has no ROZS at all.
  const std::string report = said.Take();
  for (const char* line :
       { "Celkem provedeno 1 doručení", "1 - Vzorný Adam: nebyly vypraveny starší písemnosti",
         "2 - Příkladná Beata: nedostatečná oprávnění", "4 - Modelová Dita: neexistuje odpovídající typ" })
    CheckSays(report, line);
  // The command goes through the list and has to leave it on the row where GoTo(1) put it.
  CHECK(office.List["SIDENT"].Text() == "2");

  // An error page breaks the run off, and no further row may look sent afterwards, so Ways() has
  // to read exactly as before.
  office.Web.Server.Fail(PartnerFault::ErrorPage);
  ShownMessages again({ "Ano", "Všechny", "Ano" });
  office.Click(TMenuActions::HromadneDoruceni, "ROZS,ROZUKS");
  CheckSays(again.Take(), "Akce vypravení přerušena");
  CHECK(office.Ways() == "1|||| 2|||S|sent 3|||| 4|||| 5||||");
}

TEST_CASE("an outdated answer to one request keeps back no answer to another") {
  DispatchOffice office(R"(
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF) values (900, 1, 'C', '2', 'V');
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF) values (901, 1, 'C', '9', 'V'))");
  // Both answers are for study 1 but to different requests. 901 has STAV '9' and makes letter 2
  // outdated; letter 1 answers 900 and must leave all the same, and letter 3 names no request.
  office.Add(1, "ROZPOP", 1, "ID_SPREZKUMY = 900, KLADNEROZH = 'A'");
  office.Add(2, "ROZPOP", 1, "ID_SPREZKUMY = 901, KLADNEROZH = 'A'");
  office.Add(3, "ROZPOP", 2);
  ShownMessages said({ "Ano", "Všechny" });
  office.Click(TMenuActions::HromadneDoruceni, "ROZPOP");
  CHECK(office.Ways() == "1|||S|sent 2|||| 3|||S|sent");
  CheckSays(said.Take(), "1 - Vzorný Adam: Písemnost už neodpovídá skutečnosti");
}

TEST_CASE("a bulk dispatch keeps back what was made for somebody who has died since") {
  // The person is found through the study, since the mark stands in OSOBA while the letter is
  // added for a SIDENT.
  DispatchOffice office("update OSOBA set OZEMREL = 'A' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 1)");
  office.Add(1, "ROZS", 1);
  office.Add(2, "ROZS", 2);
  ShownMessages said({ "Ano" });
  office.Click(TMenuActions::HromadneDoruceni, "ROZS");
  CHECK(office.Ways() == "1|||| 2|||S|sent");
  CheckSays(said.Take(), "1 - Vzorný Adam: osoba zemřela");
}

// Every applicant gets a data box of his own here, 'v' and his OIDENT, so a decision that follows
// the applicant instead of his representative shows up. Appeal 1 has no contact of a
// representative, 3 has only a town and 4 a data box. The appeals have the same numbers as the
// applications.
static const QString kAppellants = R"(
    update OSOBA set ODS = 'v' || to_char(OIDENT) where OIDENT in (select UOIDENT from PRIHLASKA);
    update PRIHLASKA set USPIS = 'O'; delete from UPREZKUM;
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPMTYPOSOBY) values (1, 1, '2027', '0');
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPMTYPOSOBY, UPMESTO) values (3, 3, '2027', '1', 'Zkušebov');
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPMTYPOSOBY, UPMDS) values (4, 4, '2027', '2', 'advokat');
    update UPREZKUM set UPDVYSLEDEK = date '2026-12-01')";

TEST_CASE("decisions that leave with the applicant program's list of appeals go to a data box where there is one") {
  DispatchOffice office(kAppellants, 'U');
  for (const int id : { 1, 3, 4 }) office.Add(id, "ROZHOD", id, "KDY = date '2026-12-01', REKTORATNI = 'A'");
  office.UseRecordsService();
  CurrentRights.akUchPrezk = 3;
  // The decisions are marked as the rectorate's, so CurrentFaculty has to be the installation's
  // own code for them to count as the user's.
  CurrentFaculty = InstallationCode;
  ShownMessages said({ "Ano", "20.12.2026 8:30" });
  // The handler has to stand before ShowAppealsList opens the window, as it is what presses the
  // button there.
  const InWindow list("FPrezkum", [](TForm& form) { Click(form, "BVypraveni"); });
  ShowAppealsList();
  INFO(said.Take());
  CHECK(office.Ways() == "1|PD|PD||sent 3|P|PD||sent 4|PD|PD||sent");
  // 8:30 is 8.5 / 24 of a day in Oracle's date arithmetic, so the typed time is checked to the
  // minute and for all three decisions, whether posted or sent to a box.
  CHECK(office.House.Value("select count(*) from DORUCOVANI where DATUMODESLANI = date '2026-12-20' + 8.5 / 24") ==
        "3");
}

// The rounds run over the same three rows, and what has left stays as it was. D sends 1 and 4, the
// S and M rounds leave 3 with a reason of their own, and PD at last posts 3, because its
// representative has a postal address but no data box.
TEST_CASE("in the appeals program a represented appellant's decision never goes to his own data box or account") {
  DispatchOffice office(kAppellants, 'U');
  for (const int id : { 1, 3, 4 }) office.Add(id, "ROZHOD", id, "REKTORATNI = 'A'");
  office.UseRecordsService();
  RunningProgram = 'O';
  CurrentRights.akOdvolani = 2;
  CurrentFaculty = InstallationCode;
  ShownMessages said({ Way("D"), "Ano" });
  office.Click(TMenuActions::HromadneDoruceni, "ROZHOD");
  INFO(said.Take());
  CHECK(office.Ways() == "1|D|D||sent 3|||| 4|D|D||sent");
  for (const auto& [way, why] : { std::pair("S", "Odvolatele zastupuje někdo jiný"), { "M", "Nenalezený e-mail" } }) {
    ShownMessages again({ Way(way), "Ano" });
    office.Click(TMenuActions::HromadneDoruceni, "ROZHOD");
    CHECK(office.Ways() == "1|D|D||sent 3|||| 4|D|D||sent");
    CheckSays(again.Take(), why);
  }
  ShownMessages last({ Way("PD"), "Ano" });
  office.Click(TMenuActions::HromadneDoruceni, "ROZHOD");
  CHECK(office.Ways() == "1|D|D||sent 3|P|PD||sent 4|D|D||sent");
}

// Row 4, whose CJ is null, leaves by S whatever way was chosen. The others show the choice: D
// skips study 2 for want of a box, P skips study 1 because it has one, and PD sends 1 to the box
// and posts 2, so nobody is left behind.
TEST_CASE("a bulk dispatch through the records service marks, posts or leaves each row by its way") {
  // Study 1 has a data box and a signed decision, study 2 an unsigned one, and that of study 4 has no number.
  const std::tuple<const char*, const char*, const char*> cases[] = {
    { "A", "1||S|S|sent 2||S|S|sent 4||S|S|sent", "Celkem provedeno 3" },
    { "D", "1|D|D||sent 2|||| 4||S|S|sent",
      "2 - Příkladná Beata: se nepodařilo zaznamenat žádost o vypravení - nemá datovou" },
    { "P", "1|||| 2||P|P|sent 4||S|S|sent",
      "1 - Vzorný Adam: se nepodařilo zaznamenat žádost o vypravení nalezena datová" },
    { "PD", "1|PD|PD||sent 2|P|PD||sent 4||S|S|sent", "Celkem provedeno 3" },
    { "M", "1|M|M||sent 2|||| 4||S|S|sent", "2 - Příkladná Beata: Nenalezený e-mail" },
  };
  for (const auto& [code, ways, line] : cases) {
    // Each way gets a new office, since a row that has left in one round would not leave again in
    // the next.
    DispatchOffice office(
        "update OSOBA set ODS = 'abc1234', OMAIL = 'a@skola.test' where OIDENT = 1000001;"
        "update OSOBA set OMAIL = null where OIDENT = 1000002;");
    office.Add(1, "ROZHPR", 1, "SPSLSEND = 'A'", true);
    office.Add(2, "ROZHPR", 2, "SPSLSEND = 'A'");
    office.Add(4, "ROZHPR", 4, "CJ = null");
    office.UseRecordsService();
    ShownMessages said({ Way(code), "Ano" });
    office.Click(TMenuActions::HromadneDoruceni, "ROZHPR");
    CHECK(office.Ways() == ways);
    CheckSays(said.Take(), line);
    for (const int id : { 1, 2 }) {  // nothing leaves there without its present file
      if (!office.Row(id, "SPSLVYPRAVENO").isEmpty())
        CHECK(office.Service->Document("PISEMNOST-90010-" + QString::number(id))["Soubory"] != "");
    }
  }
}

TEST_CASE("a call to comment that nobody has signed does not leave through the web application") {
  DispatchOffice office;
  office.Add(1, "VYZVOP", 1, {}, true);
  office.Add(2, "VYZVOP", 2);
  office.Add(4, "ROZS", 4);
  office.UseRecordsService();
  ShownMessages said({ "Ano", Way("S"), "Ano", Way("S"), "Ano" });
  // The single dispatch takes the first "Ano" and returns 0 for the unsigned letter; the two bulk
  // runs then use a way and an "Ano" each.
  CHECK(office.Dispatch(2, way::kWeb) == 0);
  office.Click(TMenuActions::HromadneDoruceni, "VYZVOP");
  CheckSays(said.Take(), "2 - Příkladná Beata: se nepodařilo zaznamenat žádost o vypravení - elektronicky nepodepsaný");
  // The ROZS of study 4 is unsigned as well and still leaves by S, so the demand for a signature
  // depends on the type.
  office.Click(TMenuActions::HromadneDoruceni, "ROZS");
  CHECK(office.Ways() == "1||S|S|sent 2|||| 4||S|S|sent");
}

// The three rounds share one office. A refusal has to leave the rows untouched, with no mark that
// would keep them out of the last round, which sends both.
TEST_CASE("a letter that the records service or the web application refuses leaves by the next bulk dispatch") {
  DispatchOffice office;
  for (const int id : { 1, 2 }) office.Add(id, "ROZS", id);
  office.UseRecordsService();
  for (const char* fault : { "service", "web", "" }) {
    CAPTURE(QString(fault));
    // The empty code and the count of 0 take back the fault of the round before, so that one side
    // fails at a time.
    office.Service->Refuse("VypraveniUprava", fault == QString("service") ? "2000" : "");
    office.Web.Server.Fail(PartnerFault::ErrorPage, fault == QString("web") ? -1 : 0);
    ShownMessages said({ Way("A"), "Ano", "Ne", "Ne" });
    office.Click(TMenuActions::HromadneDoruceni, "ROZS");
    CheckSays(said.Take(), *fault ? "Celkem provedeno 0" : "Celkem provedeno 2");
    CHECK(office.Ways() == (*fault ? "1|||| 2||||" : "1||S|S|sent 2||S|S|sent"));
  }
  // The web application has taken the letter over, and the dispatch that the records service keeps
  // for it is expected to stay unsent.
  CHECK(office.Service->Dispatch("PISEMNOST-90010-2")["Stav"] == "nevypraveno");
}

TEST_CASE(
    "an answer that bears the number of the student's request goes through the web application, alone or in bulk") {
  DispatchOffice office;
  office.Add(1, "ROZUP", 1, "ID_SPREZKUMY = 900, PID = 'VQ1'");
  office.UseRecordsService();  // it does not know the others
  // These two are added after UseRecordsService, so the service knows letter 1 but neither of
  // them. The order of the two steps is what sets the case up.
  for (const int id : { 2, 4 }) office.Add(id, "ROZUP", id, "ID_SPREZKUMY = 900 + ID, SPSLSEND = 'A'");  // signed later
  ShownMessages said({ "Ano", Way("P"), "Ano" });
  // Both are asked for by post and leave by S: 4 alone here, 2 in the bulk run below, while 1,
  // which the service knows, is posted. Dispatch returns the number of the letter that has left.
  CHECK(office.Dispatch(4, way::kPost) == 4);
  office.Click(TMenuActions::HromadneDoruceni, "ROZUP");
  INFO(said.Take());
  CHECK(office.Ways() == "1||P|P|sent 2||S|S|sent 4|||S|sent");

  // Neither its deletion nor its handover asks the service, which does not know it.
  for (const int id : { 5, 6 }) office.Add(id, "ROZS", 2, "ID_SPREZKUMY = 900 + ID");
  // 5 is handed over first, so that the deletion finds 6 alone to remove. The empty report covers
  // the deletion, as its ShownMessages is created after the handover.
  CHECK(DispatchByPersonalHandover({ 5 }));
  ShownMessages deletion;
  bool done = false;
  CHECK(DeleteUndispatchedOfType("2", "ROZS", &office.List, done));
  CHECK(deletion.Take() == "");
  CHECK(office.House.Rows("select ID from DORUCOVANI where ID > 4").join(' ') == "5");
}

TEST_CASE("the notice of a cancelled call bears its number, and leaves through the web application in bulk, too") {
  // Whichever of the three ways is picked, the notice leaves by S.
  for (const char* way : { "A", "P", "PD" }) {
    CAPTURE(QString(way));
    DispatchOffice office;
    office.UseRecordsService();
    office.Add(2, "STORNO", 1,
               "POZNAMKA = '7', CJ = 'VQUZ/1/2026-1', PID = 'VQ1', SPSLSEND = 'A'");  // signed elsewhere
    // The call and its notice point to each other: POZNAMKA holds the SVID 7, and SVIDDORUCSTORNO
    // the number 2 of the notice. The table is emptied first, so no other call can match.
    office.House.Run(R"(
      delete from STUD2VYZVA;
      insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVSTAV, SVCJ, SVIDDORUCSTORNO)
      values (7, 1, 'VYZVY', 'S', 'VQUZ/1/2026-1', 2))");
    ShownMessages said({ Way(way), "Ano" });
    office.Click(TMenuActions::HromadneDoruceni, "STORNO");
    CheckSays(said.Take(), "Celkem provedeno 1");
    CHECK(office.Ways() == "2||S|S|sent");
  }
}

TEST_CASE("two clerks who dispatch the same letters at the same moment send each of them once") {
  const struct {
    const char *Way, *Before;
  } cases[] = { { "P", "update DORUCOVANI set SPSLPV" }, { nullptr, "update DORUCOVANI set SPSLVYPRAVENI" } };
  // The first clerk's dispatch is interrupted at the statement that begins with Before, and the
  // second clerk's runs there. He finds letter 1 taken and sends the other two, and the first then
  // sends only his one: 2 + 1 makes the three requests counted at the end.
  for (const auto& [way, before] : cases) {
    CAPTURE(QString(before));
    DispatchOffice office;
    for (const int id : { 1, 2, 4 }) office.Add(id, "ROZS", id);
    if (way) office.UseRecordsService();
    ShownMessages said(way ? QStringList{ Way(way), "Ano" } : QStringList{ "Ano" });
    const auto dispatch = [&] { office.Click(TMenuActions::HromadneDoruceni, "ROZS"); };
    // The comma operator runs the second dispatch and then returns its report, which Answer()
    // gives back. Take() inside the lambda also keeps the colleague's text out of the first
    // clerk's report.
    Colleague other(office.House, before, [&] { return dispatch(), said.Take(); });
    dispatch();
    CheckSays(other.Answer(), "Celkem provedeno 2");
    CheckSays(other.Answer(), "1 - Vzorný Adam: písemnost");
    CheckSays(said.Take(), "Celkem provedeno 1");
    // Both reports could read well while a letter went out twice, so the requests that reached the
    // server are counted: VypraveniUprava for the service, uloz_dorucovani for the web
    // application.
    const auto& requests = way ? office.Service->Server.Requests() : office.Web.Server.Requests();
    const auto sends = [&](const PartnerRequest& request) {
      return request.Body.contains("VypraveniUprava") || request.Target.contains("uloz_dorucovani");
    };
    CHECK(std::ranges::count_if(requests, sends) == 3);
  }
}

TEST_CASE("a repeated bulk dispatch keeps no row of a failure and passes over what is under way") {
  DispatchOffice office;
  // Letter 1 is on its way, with neither a delivery nor a return, and is passed over. Letter 2 has
  // come back and is the one to repeat.
  office.Add(1, "ROZS", 1, "DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'P'");
  office.Add(2, "ROZS", 2, "DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'P', DATUMNEDORUCENI = sysdate");
  office.UseRecordsService();
  for (const bool refused : { true, false }) {
    office.Service->Refuse("VypraveniZalozeni", refused ? "2000" : "");
    if (!refused) office.Service->Server.Fail(PartnerFault::TimeOut, 1);  // the work is done, and asked for once more
    ShownMessages said({ Way("P"), "Ano", "Ne" });
    office.Click(TMenuActions::OpakovaneHromadneDoruceni, "ROZS");
    CheckSays(said.Take(), "1 - Vzorný Adam: nebylo vypraveno z důvodu existence shodného");
    // A refused round must leave no row for the repetition; otherwise the next round could take it
    // for a repetition already made. The second round, with its time-out, must add exactly one,
    // the -v2.
    CHECK(office.House.Rows("select SPSLVYPRAVENIIDENT, SPSLVYPRAVENO from DORUCOVANI where ID > 2").join(' ') ==
          (refused ? "" : "PISEMNOST-90010-2-v2|P"));
  }
  CHECK(TextOfPdf(StoredPdf(2)) == "dokument2");
  // The connection was lost when the service had posted it.
  office.House.Run(
      "update DORUCOVANI set DATUMODESLANI = null, SPSLPV = null, SPSLVYPRAVENO = null where SPSLVYPRAVENIIDENT like '%-v2'");
  // With its dates cleared the -v2 row looks unsent, although the service has posted it. The run
  // has to complete this row and must not add another repetition.
  ShownMessages said({ Way("P"), "Ano", "Ne" });
  office.Click(TMenuActions::OpakovaneHromadneDoruceni, "ROZS");
  CHECK(office.House.Rows("select SPSLVYPRAVENIIDENT, SPSLVYPRAVENO from DORUCOVANI where ID > 2").join(' ') ==
        "PISEMNOST-90010-2-v2|P");
}

TEST_CASE(
    "applicants: one envelope for one person, and the choice for missing documents stays with those who owe them") {
  // The three applications are given the same UOIDENT, which is what lets their decisions share an
  // envelope. Application 1 then gets other results than the refused 3 and 4, and the choice
  // "Osobní předání" may take effect on it alone.
  DispatchOffice office(R"(
    update PRIHLASKA set UOIDENT = 1000007, UPRIJAT = 'N', UVPR = '21', UNELZEPR = 'A', USPIS = 'O'
     where UIDENT in (1, 3, 4);
    update PRIHLASKA set UVPR = '40', UNELZEPR = 'N' where UIDENT = 1;
    update PARAMS set PAUCHDPODKLADY = sysdate - 1)",
                        'U');
  office.Add(1, "ROZH", 1);
  office.Add(3, "ROZH", 3, "KLADNEROZH = 'N'");
  office.Add(4, "ROZH", 4, "KLADNEROZH = 'N'");
  office.UseRecordsService();
  ShownMessages said({ Way("A"), "Ano", "Osobní předání", "Ano" });
  // The handler that ShownMessages has installed is kept and called after the boxes are ticked, so
  // the queued answers still work. It has to be copied after said is created, or an older one
  // would be called.
  const auto answering = AtMessage;
  AtMessage = [&](TForm& window, const QString& text) {
    for (TComponent* component : window.Components) {
      if (auto* box = dynamic_cast<TCheckBox*>(component)) box->SetChecked(true);
    }
    answering(window, text);
  };
  office.Click(TMenuActions::HromadneDoruceni, "ROZH");
  INFO(said.Take());
  CHECK(office.Ways() == "1|O|O||sent 3||P|P|sent 4||P|P|sent");
  // SPOLECNA_OBALKA of letter 4 names letter 3, the one whose envelope it shares; in the service
  // this shows as "Hromadna obalka".
  CHECK(office.Row(4, "SPOLECNA_OBALKA, SPSLOVERDATUMPM, SIGN") == "3|A|A");
  CHECK(office.Service->Dispatch("PISEMNOST-90010-4")["Zpusob"] == "Hromadna obalka");
}

TEST_CASE("a list of decisions sent through the web application leaves out the refusals, which count only by post") {
  // Application 1 stays admitted and the others become refusals. 4 has its refusal in
  // UVPRDOPLNOVACI and a letter of the type ROZHD, so both types of decision are tried.
  DispatchOffice office(R"(
    update PRIHLASKA set USPIS = 'O', UVPR = '40', UPRIJAT = 'A', UVPRPREZKUM = 'X', UVPRDOPLNOVACI = 'X';
    update PRIHLASKA set UVPR = '21', UNELZEPR = 'A', UPRIJAT = 'N' where UIDENT <> 1;
    update PRIHLASKA set UVPRDOPLNOVACI = 'N' where UIDENT = 4)",
                        'U');
  office.Add(1, "ROZH", 1, "KLADNEROZH = 'A'");
  office.Add(3, "ROZH", 3, "KLADNEROZH = 'N'");
  office.Add(4, "ROZHD", 4);
  office.UseRecordsService();
  // One queue serves three clicks: a way and "Ano" for each of the two types by S, then P with
  // "Ano" and "Ne" for the last run.
  ShownMessages said({ Way("S"), "Ano", Way("S"), "Ano", Way("P"), "Ano", "Ne" });
  for (const char* code : { "ROZH", "ROZHD" }) {
    office.Click(TMenuActions::HromadneDoruceni, code);
    CheckSays(said.Take(), "rozhodnutí o nepřijetí nelze doručit pomocí Tevoru");
  }
  CHECK(office.Ways() == "1||S|S|sent 3|||| 4||||");
  // The same refusal that S left behind is posted with P. 4 stays because this run asks for ROZH
  // alone.
  office.Click(TMenuActions::HromadneDoruceni, "ROZH");
  INFO(said.Take());
  CHECK(office.Ways() == "1||S|S|sent 3||P|P|sent 4||||");
}

TEST_CASE("a decision and the invitation that follows it go together or not at all") {
  for (const bool served : { false, true }) {
    DispatchOffice office(R"(
      update PRIHLASKA set USPIS = 'O', UVPR = '40', UPRIJAT = 'A', UVPRPREZKUM = 'X', UVPRDOPLNOVACI = 'X';
      update PRIHLASKA set UVPR = '30', UPRIJAT = 'N' where UIDENT = 3)",
                          'U');
    for (const int id : { 1, 3 }) {
      // The invitation bears the number of its decision plus 10. Application 1 is in order, so 1
      // and 11 leave together. Application 3 has UPRIJAT = 'N', which does not go with KLADNEROZH
      // = 'A'; its decision stays, and 13 has to stay with it.
      office.Add(id, "ROZH", id, "KLADNEROZH = 'A', SPSLSEND = 'A'");
      office.Add(id + 10, "POZVZAP", id, "SPSLSEND = 'A'");
    }
    if (served) office.UseRecordsService();
    ShownMessages said(served ? QStringList{ Way("A"), "Ano", "Ne" } : QStringList{ "Ano", "Ne" });
    office.Click(TMenuActions::HromadneDoruceni, "ROZH,POZVZAP");
    INFO(said.Take());
    CHECK(office.House.Rows("select ID from DORUCOVANI where DATUMODESLANI is not null order by ID").join(' ') ==
          "1 11");
    for (const char* id : { "1", "11" }) {  // nothing is posted there without its present file
      if (served) CHECK(office.Service->Document(QString("PISEMNOST-90010-") + id)["Soubory"] != "");
    }
  }
}

TEST_CASE("a letter does not go to a data box that was typed by mistake and is somebody else's") {
  for (const char* way : { "D", "PD" }) {
    CAPTURE(QString(way));
    DispatchOffice office("update OSOBA set ODS = 'jeho' where OIDENT = 1000002");
    for (const int id : { 1, 2 }) office.Add(id, "ROZHPR", id, {}, true);
    office.UseRecordsService();
    // Person 1000002 had the box first, and 1000001 is given the same one only after
    // UseRecordsService. Letter 1 must not follow it, and must not be marked with a way either,
    // while letter 2 still leaves.
    office.House.Run("update OSOBA set ODS = 'jeho' where OIDENT = 1000001");
    ShownMessages said({ Way(way), "Ano" });
    office.Click(TMenuActions::HromadneDoruceni, "ROZHPR");
    INFO(said.Take());
    CHECK(office.Row(1, "nvl(SPSLVYPRAVENI, '-')") == "-");
    CHECK(office.Row(2, "nvl2(DATUMODESLANI, 'sent', null)") == "sent");
  }
}

TEST_CASE("a box that was rejected as somebody else's gets nothing, and the confirmed one takes its place") {
  for (const bool confirmed : { false, true }) {
    // Both people have 'cizi' as their box, but it is marked 'A' for 1000002 and 'X' for 1000001,
    // who also has 'jeho' on offer. The decision below concerns 1000001 alone, and the other must
    // keep his box.
    DispatchOffice office(R"(
      update OSOBA set ODS = 'cizi' where OIDENT in (1000001, 1000002);
      insert into DATSCHR (KOD, TYP, STATE, PLATNA) values ('cizi', 'FO', 1, 'A');
      insert into DATSCHR (KOD, TYP, STATE, PLATNA) values ('jeho', 'FO', 1, 'A');
      insert into DATSCHR2OSOBA (KOD, OIDENT, VERIFIKACE) values ('cizi', 1000001, 'X');
      insert into DATSCHR2OSOBA (KOD, OIDENT, VERIFIKACE) values ('cizi', 1000002, 'A');
      insert into DATSCHR2OSOBA (KOD, OIDENT, VERIFIKACE) values ('jeho', 1000001, 'X'))");
    for (const int id : { 1, 2 }) office.Add(id, "ROZHPR", id, {}, true);
    SetDataBoxVerification(confirmed ? DataBoxDecision{ "1000001", { "cizi", "jeho" }, 2, "P" }
                                     : DataBoxDecision{ "1000001", { "cizi" }, 1, "Z" });
    // A cleared ODS comes back as an empty text, hence the leading blank in " cizi".
    CHECK(office.House.Rows("select ODS from OSOBA where OIDENT in (1000001, 1000002) order by OIDENT").join(' ') ==
          (confirmed ? "jeho cizi" : " cizi"));
    office.House.Run("update OSOBA set ODS = 'cizi' where OIDENT = 1000001");  // it is typed again
    // Typing a rejected box once more must not revive it: the decision recorded before outweighs
    // what stands in ODS. In the confirmed round the dispatch has to put 'jeho' back there.
    CHECK(VerifyDataBox({}, 'S', "1").Box != "cizi");
    office.UseRecordsService();
    office.Service->AddDataBox({ { "dbID", "jeho" } });
    ShownMessages said({ Way("D"), "Ano" });
    office.Click(TMenuActions::HromadneDoruceni, "ROZHPR");
    INFO(said.Take());
    CHECK(office.Ways() == (confirmed ? "1|D|D||sent 2|D|D||sent" : "1|||| 2|D|D||sent"));
    if (confirmed) CHECK(office.House.Value("select ODS from OSOBA where OIDENT = 1000001") == "jeho");
  }
}

TEST_CASE("whoever has appealed keeps his data box when his application is archived, though no search has found it") {
  // The application is copied into AUCHA before it is deleted from PRIHLASKA. The box stands in
  // ODS, and no row is added to DATSCHR2OSOBA, where the neighbouring tests record what a search
  // has found.
  DispatchOffice office(R"(
    update OSOBA set ODS = 'jeho' where OIDENT = (select UOIDENT from PRIHLASKA where UIDENT = 3);
    insert into AUCHA (UIDENT, UOIDENT, UDS) select UIDENT, UOIDENT, UDS from NUCHA where UIDENT = 3;
    delete from PRIHLASKA where UIDENT = 3)",
                        'U');
  office.UseRecordsService();
  CHECK(VerifyDataBox({}, 'U', "3").Box == "jeho");
}

TEST_CASE(
    "letters go to a data box that only a search has found, to none that is closed, and wait for a doubtful one") {
  for (const char* way : { "P", "D", "PD" }) {
    CAPTURE(QString(way));
    // Three situations in one list: study 1 gets no ODS but a box marked 'A', study 2 the same box
    // marked 'X', and study 4 a box in ODS that is marked 'Z' and that the service reports with
    // dbState 4.
    DispatchOffice office(R"(
      insert into DATSCHR (KOD, TYP, STATE, PLATNA) values ('jeho', 'FO', 1, 'A');
      insert into DATSCHR (KOD, TYP, STATE, PLATNA) values ('zrusena', 'FO', 1, 'A');
      insert into DATSCHR2OSOBA (KOD, OIDENT, VERIFIKACE) values ('jeho', 1000001, 'A');
      insert into DATSCHR2OSOBA (KOD, OIDENT, VERIFIKACE) values ('jeho', 1000002, 'X');
      insert into DATSCHR2OSOBA (KOD, OIDENT, VERIFIKACE) values ('zrusena', 1000002, 'Z');
      update OSOBA set ODS = 'zrusena', OJAKAADR = 'S', OMESTOP = 'Ostrava'
       where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 4))");
    for (const int id : { 1, 2, 4 }) office.Add(id, "ROZHPR", id, {}, true);
    office.UseRecordsService();
    office.Service->AddDataBox({ { "dbID", "jeho" } });
    office.Service->AddDataBox({ { "dbID", "zrusena" }, { "dbState", "4" } });
    ShownMessages said({ Way(way), "Ano" });
    office.Click(TMenuActions::HromadneDoruceni, "ROZHPR");
    INFO(said.Take());
    // P posts only 4, since 1 has a box; D serves only 1; PD serves both, one by box and one by
    // post. Letter 2 waits in each round, because its box is neither confirmed nor ruled out.
    CHECK(office.Ways() == (QString(way) == "P"   ? "1|||| 2|||| 4||P|P|sent"
                            : QString(way) == "D" ? "1|D|D||sent 2|||| 4||||"
                                                  : "1|PD|PD||sent 2|||| 4|P|PD||sent"));
    // The requests are searched for the town from OMESTOP, which shows that the letter went to the
    // address that the student has chosen and not to the usual one.
    const auto toChosenAddress = [](const auto& request) { return request.Body.contains("Ostrava"); };
    if (QString(way) == "P") CHECK(std::ranges::any_of(office.Service->Server.Requests(), toChosenAddress));
    // The process of the records service looks there.
    CHECK(office.House.Value("select ODS from OSOBA where OIDENT = 1000001") == (QString(way) == "P" ? "" : "jeho"));
  }
}

TEST_CASE("while the register of data boxes fails, nothing is posted to whoever may have one") {
  const struct {
    const char *Way, *Refusal, *Ways;
  } cases[] = {
    { "P", "2000", "1|||| 3||P|P|sent" },
    { "A", "2000", "1|||| 3||P|P|sent" },
    { "A", "2011", "1||P|P|sent 3||P|P|sent" },  // the box does not exist
  };
  // Letter 3, whose owner has no box, is posted in each case. For letter 1 the code of the refusal
  // decides: 2000 leaves open whether there is a box, so it waits; 2011 is a definite answer, so
  // it is posted.
  for (const auto& [way, refusal, ways] : cases) {
    CAPTURE(way);
    DispatchOffice office(
        "update OSOBA set ODS = 'box' where OIDENT = (select UOIDENT from PRIHLASKA where UIDENT = 1)", 'U');
    for (const int id : { 1, 3 }) office.Add(id, "VYZVOV", id, "IMPORTFILENAME = 'vyzva.pdf'", true);
    office.UseRecordsService();
    office.Service->Refuse("findDataBox", refusal);
    ShownMessages said({ Way(way), "Ano", "Ne" });
    office.Click(TMenuActions::HromadneDoruceni, "VYZVOV");
    INFO(said.Take());
    CHECK(office.Ways() == ways);
    // The comparison goes through std::string because refusal is a const char*, and == on two of
    // those would compare addresses. The single dispatch has to hold the letter back like the bulk
    // one.
    if (refusal == std::string("2000")) CHECK(office.Dispatch(1, way::kAutomatic) == 0);
  }
}

TEST_CASE("a letter is posted once, also when its dispatch could not be written down, and never without an address") {
  DispatchOffice office("update OSOBA set OMESTO = null where OIDENT = 1000002");
  for (const int id : { 1, 2 }) office.Add(id, "ROZS", id);
  office.UseRecordsService();
  const auto posted = [&] {
    return std::ranges::count_if(office.Service->Server.Requests(),
                                 [](const auto& request) { return request.Body.contains("VypraveniUprava"); });
  };
  ShownMessages said({ "Ano", "Ne" });
  // The document is read once, before the first attempt, and the same copy goes into all three
  // requests. The later ones cannot learn from it that the letter has been posted and have to find
  // that out elsewhere.
  const OutgoingDocument document = ReadOutgoingDocument(1);
  office.Service->Server.Fail(PartnerFault::TimeOut, 2);  // both posts of the first attempt
  for (const bool accepted : { false, true, true })
    CHECK(RequestSpslDispatch({ document, way::kPost, GetContactData('S', "1", document.Type) }).Accepted == accepted);
  // Both posts belong to the first attempt, the request and its repetition after the time-out. The
  // second and third attempts are accepted without a further one.
  CHECK(posted() == 2);
  // Letter 1 has left by now and letter 2 has no town, so neither way may raise the count.
  for (const char* way : { "P", "PD" }) {
    ShownMessages again({ Way(way), "Ano", "Ne" });
    office.Click(TMenuActions::HromadneDoruceni, "ROZS");
    CheckSays(again.Take(), "Nenalezená poštovní adresa");
  }
  CHECK(posted() == 2);
  CHECK(office.Ways() == "1||P|P|sent 2||||");
}

TEST_CASE("a repeated bulk dispatch sends again what came back, and nothing to those who have it") {
  DispatchOffice office;
  const QString sent = "DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'K', ";
  // 1 came back and nothing followed. 2 has been delivered. 4 came back too, but 5 is its
  // repetition, by the -v2 identifier, and has been delivered. So 1 is the only one to send again.
  office.Add(1, "ROZS", 1, sent + "SPSLVYPRAVENIIDENT = 'PISEMNOST-90010-1', DATUMNEDORUCENI = sysdate");
  office.Add(2, "ROZS", 2, sent + "DATUMDORUCENI = sysdate - 3");
  office.Add(4, "ROZS", 4, sent + "DATUMNEDORUCENI = sysdate - 5");
  office.Add(5, "ROZS", 4, sent + "SPSLVYPRAVENIIDENT = 'PISEMNOST-90010-4-v2', DATUMDORUCENI = sysdate - 3");
  office.UseRecordsService();
  ShownMessages said({ Way("P"), "Ano", "Ne" });
  office.Click(TMenuActions::OpakovaneHromadneDoruceni, "ROZS");
  INFO(said.Take());
  CHECK(office.House.Rows("select SPSLVYPRAVENIIDENT from DORUCOVANI where ID > 5").join(' ') ==
        "PISEMNOST-90010-1-v2");
}

TEST_CASE("a decision that came back and reached the student when it was made anew is not sent again with a list") {
  DispatchOffice office;
  const QString sent = "DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'P', POPLATEKID = ";
  // Both students' decisions about fee 900 came back. For study 1 a later one about the same fee
  // was delivered, which settles it; for study 2 the delivered one concerns 901, so letter 2 is
  // repeated.
  for (const int id : { 1, 2 }) office.Add(id, "ROZP", id, sent + "900, DATUMNEDORUCENI = sysdate - 5");
  office.Add(3, "ROZP", 1, sent + "900, DATUMDORUCENI = sysdate - 2");
  office.Add(4, "ROZP", 2, sent + "901, DATUMDORUCENI = sysdate - 2");  // about another fee
  office.UseRecordsService();
  ShownMessages said({ Way("P"), "Ano", "Ne" });
  office.Click(TMenuActions::OpakovaneHromadneDoruceni, "ROZP");
  INFO(said.Take());
  CHECK(office.House.Rows("select SPSLVYPRAVENIIDENT from DORUCOVANI where ID > 4").join(' ') ==
        "PISEMNOST-90010-2-v2");
}

TEST_CASE("a call that came back and reached the student by its repetition is not sent a third time with a list") {
  DispatchOffice office(R"(
    insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVSTAV) select 900 + SIDENT, SIDENT, 'VYZVY', 'A' from STUDIUM where SIDENT in (1, 2))");
  for (const int study : { 1, 2 }) {
    // The calls get the numbers 901 and 902, and POZNAMKA ties a letter to its call. The
    // identifier is built from the call, as in STUD2VYZVA-90010-902, and not from the letter, and
    // by it letter 3 is recognised as the repetition of letter 2.
    const QString sent =
        QString("POZNAMKA = '%1', DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'P', ").arg(900 + study);
    office.Add(study, "VYZVY", study, sent + "DATUMNEDORUCENI = sysdate - 5");
    if (study == 2)
      office.Add(3, "VYZVY", study,
                 sent + "SPSLVYPRAVENIIDENT = 'STUD2VYZVA-90010-902-v2', DATUMDORUCENI = sysdate - 3");
  }
  office.UseRecordsService();
  ShownMessages said({ Way("P"), "Ano", "Ne" });
  office.Click(TMenuActions::OpakovaneHromadneDoruceni, "VYZVY");
  INFO(said.Take());
  CHECK(office.House.Rows("select SPSLVYPRAVENIIDENT from DORUCOVANI where ID > 3").join(' ') ==
        "STUD2VYZVA-90010-901-v2");
}

TEST_CASE("a list that is dispatched again another way asks about letters that are still with the post") {
  for (const bool all : { false, true }) {
    DispatchOffice office;
    // Only letter 1 raises the question: it left by P and has not come back. 2 left by S, 4 has
    // returned, and both are repeated after either answer, which explains the 2 and the 3 of the
    // last check.
    for (const auto& [study, state] : { std::pair(1, "SPSLVYPRAVENO = 'P'"),
                                        { 2, "SPSLVYPRAVENO = 'S'" },
                                        { 4, "SPSLVYPRAVENO = 'P', DATUMNEDORUCENI = sysdate" } })
      office.Add(study, "ROZS", study, QString("DATUMODESLANI = sysdate - 9, ") + state);
    office.UseRecordsService();
    ShownMessages said({ Way("R"), "Ano", all ? "Ano" : "Ne" });
    office.Click(TMenuActions::OpakovaneHromadneDoruceni, "ROZS");
    CheckSays(said.Take(), all ? "Celkem provedeno 3" : "1 - Vzorný Adam: předchozí vypravení ještě neskončilo");
    CHECK(office.House.Value("select count(*) from DORUCOVANI where SPSLVYPRAVENIIDENT like '%-v2'") ==
          (all ? "3" : "2"));
  }
}

TEST_CASE("an older letter that was kept back does not leave unasked with the next run for latecomers") {
  DispatchOffice office;
  for (const int id : { 1, 2 }) office.Add(id, "ROZS", 1);
  office.UseRecordsService();
  // The first round sends 2 and 3 and leaves 1 behind. In the second round 1 is the only unsent
  // letter of study 1, and a newer one has already gone, so it must be named again and not slip
  // out with latecomer 4.
  for (const int latecomer : { 3, 4 }) {
    office.Add(latecomer, "ROZS", latecomer == 3 ? 2 : 4);
    // The new row came after UseRecordsService, so the service has to take it over before the
    // dispatch.
    office.Service->AdoptDatabase();
    ShownMessages said({ Way("P"), "Ano", "Poslední" });
    office.Click(TMenuActions::HromadneDoruceni, "ROZS");
    CheckSays(said.Take(), "1 - Vzorný Adam: nebyly vypraveny starší písemnosti");
  }
  CHECK(office.House.Rows("select ID from DORUCOVANI where DATUMODESLANI is null") == QStringList("1"));
}

TEST_CASE("a letter that stayed unsent last year leaves with this year's list only after a question") {
  for (const bool all : { false, true }) {
    DispatchOffice office;
    // The two ages lie on either side of the limit: 360 days raise the question, 60 do not. "Ne"
    // must hold back letter 1 alone.
    for (const int id : { 1, 2 }) office.Add(id, "ROZS", id, id == 1 ? "KDY = sysdate - 360" : "KDY = sysdate - 60");
    office.UseRecordsService();
    ShownMessages said({ Way("P"), "Ano", all ? "Ano" : "Ne" });
    office.Click(TMenuActions::HromadneDoruceni, "ROZS");
    CheckSays(said.Take(), all ? "Celkem provedeno 2" : "1 - Vzorný Adam: nevypravená písemnost je ze dne ");
    CHECK(office.Row(1, "nvl2(DATUMODESLANI, 'sent', 'waits')") == (all ? "sent" : "waits"));
    CHECK(office.Row(2, "nvl2(DATUMODESLANI, 'sent', 'waits')") == "sent");
  }
}

// Whatever its day, into the file "vše.PDF".
static void DownloadAllTo(const QTemporaryDir& folder) {
  // The handlers are globals and outlast this function. This one holds the folder by reference, so
  // the folder has to live as long as a dialog may open.
  AtDialog = [&folder](CommonDialog& dialog) {
    // The name is given without an extension, and the tests read "vše.PDF", so the download has to
    // add it.
    if (auto* file = dynamic_cast<FileDialog*>(&dialog)) file->FileName = folder.filePath("vše");
    if (auto* place = dynamic_cast<FolderDialog*>(&dialog)) place->Folder = folder.path() + "/";
    return true;
  };
  AtModal = [](TForm& form) {
    PartOf<TRadioButton>(form, "rbBezOhledu").SetChecked(true);
    PartOf<TRadioButton>(form, "rbJedenSoubor").SetChecked(true);
    PartOf<TButton>(form, "btnOK").Click();
  };
}

TEST_CASE("at the other schools what last year's applicants got on paper does not leave with this year's decisions") {
  DispatchOffice office("update PRIHLASKA set USPIS = 'O', UVPR = '40', UPRIJAT = 'A'", 'U');
  const OwnSettings settings;
  SettingsForTests().UniversityInstallation = "1";
  office.Add(1, "ROZH", 1, "KLADNEROZH = 'N', KDY = sysdate - 360");  // his documents came later
  office.Add(3, "ROZH", 3, "KLADNEROZH = 'A'");
  office.Add(4, "ROZH", 4, "KLADNEROZH = 'N', KDY = sysdate - 260");  // admitted in autumn
  // KDY makes letters 1 and 4 look old, 360 and 260 days, but the decode moves only application 1
  // to last year. The year of the application therefore decides: 4 is still printed and sent, 1 is
  // not.
  office.House.Run("update PRIHLASKA set USKR = to_char(sysdate, 'YYYY') - decode(UIDENT, 1, 1, 0)");
  const QTemporaryDir folder;  // nor is it printed for the post again
  DownloadAllTo(folder);
  {
    // The block ends this queue of answers before the next one is set up for the dispatch.
    const ShownMessages originals({ "originály" });
    BulkDownloadDocuments(office.List, { "ROZH", DownloadOf::Undelivered });
  }
  CHECK(TextOfPdf(LoadFile(folder.filePath("vše.PDF"))) == "dokument3 dokument4");
  ShownMessages said({ "Ano" });
  office.Click(TMenuActions::HromadneDoruceni, "ROZH");
  CheckSays(said.Take(), "nevypravená písemnost je ze dne ");
  CHECK(office.Ways() == "1|||| 3|||S|sent 4|||S|sent");
}

TEST_CASE("at the other schools what is printed for the post counts as sent as soon as the office says so") {
  const struct {
    QChar Program;
    const char *Types, *Answer, *Sent;
    bool AtUniversity = false;
  } cases[] = {
    { 'S', "INFOS,SDELZS", "Ano", "1" },  // who has not left gets no notice of that
    { 'S', "INFOS,SDELZS", "Ne", "" },    { 'S', "INFOS,SDELZS", "Ano", "", true },
    { 'U', "INFOR,ROZH", "Ano", "1" },     // a decision is made anew when documents come
    { 'U', "INFOR,SMLOUVA", "Ano", "1" },  // and a contract is handed over when it is signed
  };
  // Two listed letters are printed, but one of them is of a type that must not count as sent on
  // paper. So one waits, and "Ano" gives it today's date. At the university nothing is counted or
  // marked, even after the same answer.
  for (const auto& [program, types, answer, sent, atUniversity] : cases) {
    CAPTURE(types);
    DispatchOffice office(R"(
      update PRIHLASKA set USPIS = 'O', UVPR = '40', UPRIJAT = 'A';
      update TPISEMNOSTI set DEFVYPRAVENI = 'O')",  // as where there is no web application
                          program);
    const OwnSettings settings;
    // With this setting the program behaves as at another school; the third case leaves it alone
    // and gets the behaviour of the university.
    if (!atUniversity) SettingsForTests().UniversityInstallation = "1";
    const QStringList codes = QString(types).split(',');
    office.Add(1, codes[0], 1);
    // The comparison counts as 1 or 0, so letter 2 belongs to study 2 in the program 'S' and to
    // application 3 in 'U'.
    office.Add(2, codes[1], 3 - (program == 'S'));
    office.Add(3, codes[0], 5);  // is not listed
    const QTemporaryDir folder;
    DownloadAllTo(folder);
    ShownMessages said({ "originály", answer });
    BulkDownloadDocuments(office.List, { types, DownloadOf::Undelivered });
    CHECK((said.Take().find("čekají na odeslání: 1\n") != std::string::npos) == !atUniversity);
    CHECK(office.House.Rows("select ID from DORUCOVANI where DATUMODESLANI = sysdate").join(' ') == sent);
  }
}

TEST_CASE("the answer to one request leaves with a list without a question when that to a later one has been sent") {
  DispatchOffice office(
      "insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF) select 900 + SIDENT, 1, 'C', '2', 'V' from STUDIUM where SIDENT in (1, 2)");
  // Letter 1 is the older of two for one student, which would otherwise raise the question about
  // older letters. Here the two answer different requests, 901 and 902, so the one already sent
  // does not replace it and it has to leave.
  office.Add(1, "ROZS", 1, "ID_SPREZKUMY = 901");  // was signed late
  office.Add(2, "ROZS", 1, "ID_SPREZKUMY = 902, DATUMODESLANI = sysdate");
  office.UseRecordsService();
  ShownMessages said({ Way("P"), "Ano", "Poslední" });
  office.Click(TMenuActions::HromadneDoruceni, "ROZS");
  INFO(said.Take());
  CHECK(office.Row(1, "nvl2(DATUMODESLANI, 'sent', 'waits')") == "sent");
}

TEST_CASE("a list that is dispatched again asks before it sends last year's letters to those who have this year's") {
  for (const bool all : { false, true }) {
    DispatchOffice office;
    // Letter 1 is last year's and unread, but the student has received letter 2 of the same type
    // since. Letter 3 is this year's and is repeated without a question; letter 2 has been
    // delivered and is not repeated after either answer.
    office.Add(1, "ROZS", 1, "DATUMODESLANI = sysdate - 370, SPSLVYPRAVENO = 'S'");  // he has never read it
    office.Add(2, "ROZS", 1, "DATUMODESLANI = sysdate - 20, SPSLVYPRAVENO = 'S', DATUMDORUCENI = sysdate - 15");
    office.Add(3, "ROZS", 2, "DATUMODESLANI = sysdate - 20, SPSLVYPRAVENO = 'S'");
    office.UseRecordsService();
    ShownMessages said({ Way("P"), "Ano", all ? "Ano" : "Ne" });
    office.Click(TMenuActions::OpakovaneHromadneDoruceni, "ROZS");
    CheckSays(said.Take(), all ? "Celkem provedeno 2" : "1 - Vzorný Adam: nedoručená písemnost je ze dne ");
    CHECK(office.House.Rows("select SPSLVYPRAVENIIDENT from DORUCOVANI where ID > 3").join(' ') ==
          (all ? "PISEMNOST-90010-1-v2 PISEMNOST-90010-3-v2" : "PISEMNOST-90010-3-v2"));
  }
}

TEST_CASE("of two returned letters about two fees the repeated bulk dispatch names the one that it leaves") {
  DispatchOffice office;
  const QString returned = "DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'P', DATUMNEDORUCENI = sysdate, POPLATEKID = ";
  // Letter 1 is about fee 900, 2 and 3 are about 901. The newest, 3, is repeated. 1 has to be
  // named, as it is about something else, and 2 need not be, as 3 covers it.
  for (const int id : { 1, 2, 3 }) office.Add(id, "ROZP", 1, returned + (id == 1 ? "900" : "901"));
  office.UseRecordsService();
  ShownMessages said({ Way("P"), "Ano", "Ne" });
  office.Click(TMenuActions::OpakovaneHromadneDoruceni, "ROZP");
  const std::string report = said.Take();
  CheckSays(report, "1 - Vzorný Adam: vrátila se i písemnost VQUZ/1/2026-1 v jiné věci");
  CHECK(report.find("VQUZ/2/2026-1") == std::string::npos);  // about the same fee as the newest
  CHECK(office.House.Rows("select SPSLVYPRAVENIIDENT from DORUCOVANI where ID > 3").join(' ') ==
        "PISEMNOST-90010-3-v2");
}

TEST_CASE("so it does when the newest is still under way, of decisions on two scholarships and of two files") {
  for (const char* type : { "ROZP", "ROZS04", "INFOS" }) {
    DispatchOffice office;
    office.Add(1, type, 1, "DATUMODESLANI = sysdate - 60, SPSLVYPRAVENO = 'P', DATUMNEDORUCENI = sysdate - 40");
    office.Add(2, type, 1, "DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'P'");
    // 900 + ID gives the two decisions different fees, and ID || '.pdf' gives the two letters
    // different files. For ROZS04 nothing is changed: there the two decisions count as two matters
    // already.
    if (type == QString("ROZP")) office.House.Run("update DORUCOVANI set POPLATEKID = 900 + ID");
    if (type == QString("INFOS")) office.House.Run("update DORUCOVANI set IMPORTFILENAME = ID || '.pdf'");
    office.UseRecordsService();
    ShownMessages said({ Way("P"), "Ano", "Ne" });
    office.Click(TMenuActions::OpakovaneHromadneDoruceni, type);
    CheckSays(said.Take(), "vrátila se i písemnost VQUZ/1/2026-1 v jiné věci");
  }
}

TEST_CASE("a hand-over is recorded neither before its document was made nor for a day to come") {
  // The first day lies before the letter was made, the second after the present day of the test's
  // clock, and both have to leave the row as it was. The third is accepted.
  for (const auto& [typed, ways] :
       { std::pair("1.1.2020", "1||||"), { "1.1.2036", "1||||" }, { "21.12.2026", "1|O|O||sent" } }) {
    DispatchOffice office;
    office.Add(1, "ROZS", 1);
    office.UseRecordsService();
    ShownMessages said({ Way("O"), "Ano", typed });
    office.Click(TMenuActions::HromadneDoruceni, "ROZS");
    INFO(said.Take());
    CHECK(office.Ways() == ways);
  }
}

TEST_CASE("a document that came back is handed over again on a day after it was made, also before the recording") {
  DispatchOffice office;
  office.Add(1, "ROZS", 1, "DATUMODESLANI = sysdate, SPSLVYPRAVENO = 'P', DATUMNEDORUCENI = sysdate");
  office.UseRecordsService();
  // The clock moves on after the letter was added, so the typed 23.12. is past when it is recorded
  // on 28.12. but later than the letter itself. The new row must bear the typed day, not that of
  // the recording.
  office.House.SetNow("2026-12-28 11:00:00");
  ShownMessages said({ Way("O"), "Ano", "23.12.2026" });
  office.Click(TMenuActions::OpakovaneHromadneDoruceni, "ROZS");
  INFO(said.Take());
  CHECK(office.House.Rows("select to_char(DATUMODESLANI, 'dd.mm.') from DORUCOVANI where ID > 1").join(' ') ==
        "23.12.");
}

TEST_CASE("the other department's and cancelled documents are out of every bulk command's reach") {
  DispatchOffice office("update PRIHLASKA set USPIS = 'O'; update TPISEMNOSTI set PRAVNIMOC = 'A' where KOD = 'ROZH'",
                        'U');
  const OwnSettings settings;
  // Letters 1 to 3 differ only in their owner and in STAV, and 1 alone is both the faculty's and
  // valid. 4 and 5 are unsent files, of which 5 is the faculty's. So each command below has one
  // row to touch and neighbours to spare.
  const QString sent = "DATUMODESLANI = sysdate - 40, DATUMPRAVNIMOCI = sysdate - 1, REKTORATNI = ";
  office.Add(1, "ROZH", 1, sent + "'N'");
  office.Add(2, "ROZH", 3, sent + "'A'");
  office.Add(3, "ROZH", 4, sent + "'N', STAV = 'S'");
  office.Add(4, "ROZH", 1, "IMPORTFILENAME = 'upravené.pdf', REKTORATNI = 'A'");
  office.Add(5, "ROZH", 3, "IMPORTFILENAME = 'upravené.pdf', REKTORATNI = 'N'");
  ShownMessages said({ "Ano" });
  office.Click(TMenuActions::HromadneZaznamenaniDPM, "ROZH");
  CHECK(office.House.Rows("select ID from DORUCOVANI where SPSLVYPRAVENI = 'X'").join(' ') == "1");
  // The handler is emptied after the command, or it would press Alt+O in whatever modal window
  // comes next.
  AtModal = [](TForm&) { Press("Alt+O"); };
  SetLegalForceOfList(office.List);
  AtModal = {};
  CHECK(office.House.Rows("select ID from DORUCOVANI where PRAVNIMOC = 'A'").join(' ') == "1");
  // What the web application dispatches for a colleague at this moment stays.
  office.House.Run("insert into XPOMTAB (NAZEV, PARAMETRY, KDY) values ('Ulozeni_dorucovani', '5', sysdate)");
  // In the first round XPOMTAB names letter 5 as being worked on, so the deletion leaves it and
  // writing to it throws. Once the entry is gone the second round deletes it. The report counts it
  // as an uploaded file in both.
  for (const char* left : { "1 2 3 4 5", "1 2 3 4" }) {
    said.Take();
    office.Click(TMenuActions::HromadneMazaniNedoruc, "ROZH");
    CHECK(said.Take().find("nahraných ze souboru: 1") != std::string::npos);
    CHECK(office.House.Rows("select ID from DORUCOVANI order by ID").join(' ') == left);
    if (left == QString("1 2 3 4 5"))
      CHECK_THROWS_AS(WriteDeliveryDocument(5, DocumentSlot::Main, PdfSaying("b")), Error);
    office.House.Run("delete from XPOMTAB");
  }
}

TEST_CASE("a protocol that is deleted in bulk or cancelled leaves its examination free for another one") {
  // Both applications refer to the protocols 1 to 3. The letters belong to application 3, so only
  // its columns may be cleared: the first by the deletion, the second by the cancellation. Letter
  // 3 is sent and valid, so its number stays.
  DispatchOffice office("update PRIHLASKA set USPIS = 'O', UPROT1 = 1, UPROT2 = 2, UPROT3 = 3 where UIDENT in (1, 3)",
                        'U');
  office.Add(1, "PROT", 3);
  office.Add(2, "PROT", 3, "DATUMODESLANI = sysdate");
  office.Add(3, "PROT", 3, "DATUMODESLANI = sysdate");
  ShownMessages said({ "Ano" });
  office.Click(TMenuActions::HromadneMazaniNedoruc, "PROT");
  CancelDocument(2);
  CHECK(office.House.Rows("select UPROT1, UPROT2, UPROT3 from PRIHLASKA where UIDENT in (1, 3) order by UIDENT") ==
        QStringList{ "1|2|3", "||3" });
}

// Runs the command for legal force over the list and confirms its window with the keyboard.
// AtModal is empty afterwards, so a handler that was set before the call is lost.
static void ConfirmLegalForce(DispatchOffice& office) {
  AtModal = [](TForm&) { Press("Alt+O"); };
  SetLegalForceOfList(office.List);
  AtModal = {};
}

TEST_CASE("a decision against which an appeal runs or has succeeded does not come into legal force") {
  // The results of the applications 1 and 3. An annulment leaves the supplementary decision 6 as it is.
  for (const auto& [first, third, inForce] : { std::tuple("X", "R", "4 5 8"), { "Z", "M", "4 5 6 7 8" } }) {
    // arg() puts the two results into the decode for the applications 1 and 3; the others get 'N'.
    DispatchOffice office(QString(R"(
    update PRIHLASKA set USPIS = 'O', UPREZKUM = 'A', UVPRPREZKUM = decode(UIDENT, 1, '%1', 3, '%2', 'N');
    update TPISEMNOSTI set PRAVNIMOC = 'A' where KOD = 'ROZH')")
                              .arg(first, third),
                          'U');
    // From 5 on the numbers of letters and applications differ: 5 and 7 concern application 1, 6
    // application 3 and 8 application 4. With X and R only 4, 5 and 8 come into force; with Z and
    // M all but the two appealed decisions 1 and 3.
    for (const int id : { 1, 3, 4 })
      office.Add(id, "ROZH", id, "DATUMODESLANI = sysdate - 40, DATUMPRAVNIMOCI = sysdate - 1");
    office.Add(5, "ROZHUP", 1, "DATUMODESLANI = sysdate - 40, DATUMPRAVNIMOCI = sysdate - 1");
    office.Add(6, "ROZHD", 3, "DATUMODESLANI = sysdate - 40, DATUMPRAVNIMOCI = sysdate - 1");
    for (const int id : { 7, 8 })  // that stopped an admission
      office.Add(id, "USNENP", id == 7 ? 1 : 4, "DATUMODESLANI = sysdate - 40, DATUMPRAVNIMOCI = sysdate - 1");
    ShownMessages said({ "Ano" });
    ConfirmLegalForce(office);
    CHECK(office.House.Rows("select ID from DORUCOVANI where PRAVNIMOC = 'A' order by ID").join(' ') == inForce);
    CheckSays(said.Take(), "(proti rozhodnutí bylo podáno odvolání)\n3 - ");
    // This command must keep to the same rule: of the ROZH letters it marks 4 and neither 1 nor 3.
    office.Click(TMenuActions::HromadneZaznamenaniDPM, "ROZH");
    CHECK(office.House.Rows("select ID from DORUCOVANI where SPSLVYPRAVENI = 'X'").join(' ') == "4");
  }
}

TEST_CASE("a decision comes into legal force with the delivery of the refusal of an appeal that came in time") {
  DispatchOffice office(R"(
    update PRIHLASKA set USPIS = 'O', UPREZKUM = 'A', UVPRPREZKUM = 'N';
    delete from UPREZKUM;
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPDPRIJETI, UPVYSLEDEK, UPZVEREJNIT, UPIROPOZD)
    select UIDENT, UIDENT, USKR, sysdate - 30, 'N', 'A', decode(UIDENT, 4, 'A', 'N') from PRIHLASKA)",
                        'U');
  for (const int id : { 1, 3, 4 }) {
    // Letter 10 + id is the rectorate's answer to the appeal of application id. Letter 4 belongs
    // to an appeal that UPIROPOZD marks as late, so it keeps its own date, 20 days back, and does
    // not wait for 14.
    office.Add(id, "ROZH", id, "DATUMODESLANI = sysdate - 40, DATUMPRAVNIMOCI = sysdate - 20");
    office.Add(10 + id, "ROZHOD", id, "DATUMODESLANI = sysdate - 9, REKTORATNI = 'A'");
  }
  const ShownMessages said({ "Ano" });
  // Applies a change, confirms, and returns the letters in force with the whole days since then;
  // "3|5" means five days ago. The steps build on one another, as the rows are not reset in
  // between.
  const auto confirmed = [&](const QString& change) {
    office.House.Run("update DORUCOVANI set " + change);
    ConfirmLegalForce(office);
    return office.House
        .Rows("select ID, trunc(sysdate) - trunc(DATUMPRAVNIMOCI) from DORUCOVANI where PRAVNIMOC = 'A' order by ID")
        .join(' ');
  };
  CHECK(confirmed("DATUMDORUCENI = sysdate - 5 where ID = 13") == "3|5 4|20");
  // Letter 3 is already in force, and still its date has to follow the corrected delivery of 13,
  // from 5 days back to 7.
  CHECK(confirmed("DATUMDORUCENI = sysdate - 7 where ID = 13") == "3|7 4|20");  // the service has corrected it
  CancelDocument(13);
  // KDY = KDY changes nothing and only gives the helper a statement to run. With 13 cancelled the
  // appeal counts as unanswered, and 3 has to lose its legal force.
  CHECK(confirmed("KDY = KDY") == "4|20");
  // The rectorate was faster than the time to appeal.
  CHECK(confirmed("DATUMPRAVNIMOCI = sysdate + 9, PRAVNIMOC = null, STAV = null, DATUMDORUCENI = sysdate - 5"
                  " where ID in (3, 4, 13)") == "3|5");
  // It came back, and he had appealed before it reached him.
  CHECK(confirmed("DATUMPRAVNIMOCI = sysdate - 1, PRAVNIMOC = null, DATUMODESLANI = sysdate - 20,"
                  " SPSLVYPRAVENIIDENT = 'PISEMNOST-90010-2-v2' where ID = 3") == "3|5");
  // Without a delivery of 13 the date of legal force of 13 itself is used, 4 days back.
  CHECK(confirmed("DATUMDORUCENI = null, DATUMPRAVNIMOCI = sysdate - 4 where ID = 13") ==
        "3|4");  // nobody has collected it
  // The flag is cleared by hand, so the last step shows whether 3 comes into force anew. An answer
  // that grants the appeal, KLADNEROZH = 'A', must keep it out.
  office.House.Run("update DORUCOVANI set PRAVNIMOC = null where ID = 3");
  CHECK(confirmed("KLADNEROZH = 'A' where ID = 13") ==
        "");  // it has granted the appeal, and the correction did not leave
}

TEST_CASE("the refusal of a student's request comes into legal force with the rectorate's on his appeal") {
  DispatchOffice office(R"(
    delete from SPREZKUMY;
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, VYSLEDEKR) values (1, 1, 'C', '8', 'N', 'N');
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, VYSLEDEKR) values (2, 2, 'C', '2', 'N', 'X'))");
  // Both refusals have their own date 9 days back. 2 takes it at once; 1 has been appealed against
  // and waits until letter 3, the rectorate's, is delivered, and then gets that day: "1|3" and not
  // "1|9".
  for (const int id : { 1, 2 })
    office.Add(
        id, "ROZPOP", id,
        QString("ID_SPREZKUMY = %1, KLADNEROZH = 'N', DATUMODESLANI = sysdate - 40, DATUMPRAVNIMOCI = sysdate - 9")
            .arg(id));
  office.Add(3, "ROZPOP", 1, "ID_SPREZKUMY = 1, KLADNEROZH = 'N', REKTORATNI = 'A', DATUMODESLANI = sysdate - 5");
  const ShownMessages said({ "Ano" });
  for (const auto& [change, days] : { std::pair("KDY = KDY", "2|9"), { "DATUMDORUCENI = sysdate - 3", "1|3 2|9" } }) {
    office.House.Run(QString("update DORUCOVANI set %1 where ID = 3").arg(change));
    ConfirmLegalForce(office);
    CHECK(
        office.House
            .Rows(
                "select ID, trunc(sysdate) - trunc(DATUMPRAVNIMOCI) from DORUCOVANI where PRAVNIMOC = 'A' order by ID")
            .join(' ') == days);
  }
}

TEST_CASE("a decision that was delivered on the notice board comes into legal force when the time to appeal is over") {
  DispatchOffice office("update STUDIUM set SSTAV = 'S'");
  // The letters get one day both as their delivery and as their stored date of legal force, as if
  // no time to appeal were counted. For SPSLVYPRAVENO = 'U' the confirmation has to count it.
  const auto add = [&](int id, const QString& type, int days, const QString& more) {
    const QString day = QString("sysdate - %1").arg(days);
    office.Add(id, type, 1,
               "DATUMODESLANI = sysdate - 50, DATUMDORUCENI = " + day + ", DATUMPRAVNIMOCI = " + day + more);
  };
  // 29 days are too few for a ROZUKS and 31 give "2|1", so legal force comes 30 days after the
  // delivery. For a ROZP 14 are too few and 16 give "4|1", so there it comes after 15.
  add(1, "ROZUKS", 29, ", SPSLVYPRAVENO = 'U'");
  add(2, "ROZUKS", 31, ", SPSLVYPRAVENO = 'U'");
  add(3, "ROZP", 14, ", SPSLVYPRAVENO = 'U'");
  add(4, "ROZP", 16, ", SPSLVYPRAVENO = 'U'");
  // This letter and the next have a DATUMVZDANI and come into force on the stored day, although 6
  // was delivered by 'U' like the first four.
  add(5, "ROZUKS", 1, ", SPSLVYPRAVENO = 'O', DATUMVZDANI = sysdate - 1");
  add(6, "ROZUP", 1, ", SPSLVYPRAVENO = 'U', REKTORATNI = 'N', DATUMVZDANI = sysdate - 1");
  const ShownMessages said({ "Ano" });
  ConfirmLegalForce(office);
  CHECK(
      office.House
          .Rows("select ID, trunc(sysdate) - trunc(DATUMPRAVNIMOCI) from DORUCOVANI where PRAVNIMOC = 'A' order by ID")
          .join(' ') == "2|1 4|1 5|1 6|1");
}

TEST_CASE("an appeal against the end of a study holds its decision back before anybody has opened it") {
  DispatchOffice office("update STUDIUM set SSTAV = 'S'");
  office.Add(1, "ROZUKS", 1, "DATUMODESLANI = sysdate - 40, DATUMPRAVNIMOCI = sysdate - 1");
  // The request has STAV '0' and came in 10 days ago, after the decision had left, so it holds the
  // decision back although nobody has dealt with it. Moved to 50 days ago it is older than the
  // decision, which left 40 days ago, and cannot be against it.
  office.House.Run("insert into SPREZKUMY (ID, IDENT, TYP, STAV, OBDRZENO) values (1, 1, 'F', '0', sysdate - 10)");
  const ShownMessages said({ "Ano" });
  ConfirmLegalForce(office);
  CHECK(office.House.Rows("select ID from DORUCOVANI where PRAVNIMOC = 'A'").empty());
  office.House.Run("update SPREZKUMY set OBDRZENO = sysdate - 50");  // against a former one
  ConfirmLegalForce(office);
  CHECK(office.House.Rows("select ID from DORUCOVANI where PRAVNIMOC = 'A'") == QStringList("1"));
}

TEST_CASE("a decision on a student does not come into legal force while a review of it runs or has succeeded") {
  DispatchOffice office("update STUDIUM set SSTAV = 'S'");
  // The texts are STAV, VYSLEDEKF and VYSLEDEKR as they go into the insert, and the flag says
  // whether the decision may come into force while DNABYTI is still null.
  const std::pair<QString, bool> reviews[] = {
    { "'1', 'X', 'X'", false }, { "'2', 'V', 'X'", false }, { "'2', 'N', 'X'", false }, { "'4', 'N', 'X'", false },
    { "'8', 'N', 'V'", false }, { "'8', 'N', 'N'", false }, { "'9', 'X', 'X'", true },  { "'13', 'V', 'X'", false },
    { "'13', 'X', 'X'", true }, { "'5', 'N', 'X'", false },
  };
  for (const auto& [review, inForce] : reviews) {
    CAPTURE(review);
    office.House.Run("delete from DORUCOVANI; delete from SPREZKUMY");
    for (const int id : { 1, 2, 3 })  // 2 is another decision on him, 3 the first one sent again
      office.Add(id, id == 2 ? "ROZP" : "ROZUKS", 1, "DATUMODESLANI = sysdate - 40, DATUMPRAVNIMOCI = sysdate - 1");
    office.House.Run("update DORUCOVANI set SPSLVYPRAVENIIDENT = 'PISEMNOST-90010-1-v2' where ID = 3");
    // The -v2 identifier makes 3 a repetition of 1. The review names only 1 in IDPUVDOC, and 3 has
    // to share its fate, while 2 is in force in every case.
    office.House.Run(
        "insert into SPREZKUMY (ID, IDENT, IDPUVDOC, TYP, STAV, VYSLEDEKF, VYSLEDEKR) values (1, 1, 1, 'SP', " +
        review + ")");
    const ShownMessages said({ "Ano" });
    const auto confirmed = [&] {
      ConfirmLegalForce(office);
      return office.House.Rows("select ID from DORUCOVANI where PRAVNIMOC = 'A' order by ID").join(' ');
    };
    CHECK(confirmed() == (inForce ? "1 2 3" : "2"));
    office.House.Run("update SPREZKUMY set DNABYTI = sysdate - 1");  // of its refusal
    // With a date in DNABYTI the two refusals '8', 'N', 'N' and '2', 'N', 'X' no longer hold the
    // decision back; the other reviews marked false still do. == binds tighter than ||, and both
    // tighter than ?:, so the three conditions choose the expected text together.
    CHECK(confirmed() == (inForce || review == "'8', 'N', 'N'" || review == "'2', 'N', 'X'" ? "1 2 3" : "2"));
  }
}

TEST_CASE("the refusal of an applicant's request does not come into legal force while he appeals against it") {
  // %1 is the result and %2 the age of the appeal in days. The letters left 40 days ago, so an
  // appeal 30 days old can be against them and one of 50 days cannot.
  const QString filed =
      "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, SPSLPODID, DZADOST) values (9, 1, 'J', '%1', '7', sysdate - %2)";
  const struct {
    QString Change;
    const char *Named, *FromFile;
  } appeals[] = {
    { "update UZADOSTI set PREZKUM = 'A', VYSLEDEKPR = 'X' where ID = 1", "2 3", "2 3" },
    { "update UZADOSTI set PREZKUM = 'A', VYSLEDEKPR = 'Z' where ID = 1", "1 2 3", "1 2 3" },
    { filed.arg("X").arg(30), "2 3", "2 3" },
    { filed.arg("Z").arg(30), "1 2 3", "1 2 3" },
    { filed.arg("X").arg(50), "1 2 3", "1 2 3" },                            // against an earlier answer
    { "update UZADOSTI set VYSLEDEKZ = 'S' where ID = 1", "2 3", "1 2 3" },  // the file may be the new answer
  };
  // The expected rows are given for two forms of the letter: one that names its request, and one
  // without ID_ZADOSTI and KLADNEROZH. They differ in the last case only, where the letter that
  // names the request no longer fits its result.
  for (const auto& [change, named, fromFile] : appeals) {
    CAPTURE(change);
    DispatchOffice office(
        "update PRIHLASKA set USPIS = 'O'; delete from UZADOSTI;"
        "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (1, 1, 'N', 'Z'), (2, 1, 'U', 'S'), (3, 3, 'N', 'Z');" +
            change,
        'U');
    for (const int id : { 1, 2, 3 })
      office.Add(
          id, id == 2 ? "ROZHUP" : "ROZHNT", id == 3 ? 3 : 1,
          QString("ID_ZADOSTI = %1, KLADNEROZH = '%2', DATUMODESLANI = sysdate - 40, DATUMPRAVNIMOCI = sysdate - 1")
              .arg(id)
              .arg(id == 2 ? 'A' : 'N'));
    for (const bool isFile : { false, true }) {
      // Both passes start with the letters out of legal force, so the second does not inherit what
      // the first has confirmed.
      office.House.Run(QString("update DORUCOVANI set PRAVNIMOC = null") +
                       (isFile ? ", ID_ZADOSTI = null, KLADNEROZH = null" : ""));
      ShownMessages said({ "Ano" });
      ConfirmLegalForce(office);
      CHECK(office.House.Rows("select ID from DORUCOVANI where PRAVNIMOC = 'A' order by ID").join(' ') ==
            (isFile ? fromFile : named));
    }
  }
}

TEST_CASE("the refusal of an applicant's request comes into legal force no sooner than his appeal was refused") {
  DispatchOffice office(R"(
    update PRIHLASKA set USPIS = 'O'; delete from UZADOSTI;
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, PREZKUM, VYSLEDEKPR, DVYSLEDEKPR)
    values (1, 1, 'N', 'Z', 'A', 'Z', trunc(sysdate) - 3), (3, 3, 'N', 'Z', 'A', 'K', trunc(sysdate) - 3),
           (4, 4, 'N', 'Z', 'A', 'Z', trunc(sysdate) - 30);
    insert into UZADOSTI (UIDENT, TYP, DZADOST, SPSLPODID, VYSLEDEKZ, DVYSLEDEKZ)
    values (3, 'J', sysdate - 20, '7', 'Z', trunc(sysdate) - 2))",
                        'U');
  // The latest day wins. Letter 1 has its own date 9 days back, but its appeal was refused 3 days
  // ago; 3 had a further appeal answered 2 days ago; for 4 the refusal is 30 days old, so its own
  // 9 days stand.
  for (const int id : { 1, 3, 4 })
    office.Add(id, "ROZHNT", id,
               QString("ID_ZADOSTI = %1, KLADNEROZH = 'N', DATUMODESLANI = sysdate - 40, DATUMPRAVNIMOCI = sysdate - 9")
                   .arg(id));
  const ShownMessages said({ "Ano" });
  ConfirmLegalForce(office);
  CHECK(
      office.House
          .Rows("select ID, trunc(sysdate) - trunc(DATUMPRAVNIMOCI) from DORUCOVANI where PRAVNIMOC = 'A' order by ID")
          .join(' ') == "1|3 3|2 4|9");
}

TEST_CASE("a request that the rectorate has, or to which more was granted since, keeps its answer out of legal force") {
  DispatchOffice office("update STUDIUM set SSTAV = 'S'");
  // Request holds STAV, VYSLEDEKF and VYSLEDEKR of request 1. Refusal and InPart stand for the
  // letters 1 and 3, which answer it with 'N' and 'M'; letter 2 answers request 2 and is in force
  // in each case. With '8', 'M', 'M', for example, 1 stays out and 3 comes in: "2 3".
  const struct {
    const char* Request;
    bool Refusal, InPart;  // comes into force
  } requests[] = {
    { "'13', 'N', 'X'", true, true },  { "'3', 'N', 'X'", false, false }, { "'4', 'N', null", false, false },
    { "'8', 'N', 'V'", false, false }, { "'8', 'N', 'N'", true, true },   { "'9', 'N', 'X'", true, true },
    { "'5', 'N', 'X'", false, false }, { "'5', 'N', 'N'", true, true },   { "'8', 'M', 'M'", false, true },
    { "'2', 'M', 'X'", false, true },  { "'2', 'V', 'X'", false, false },  // the faculty has changed it itself
  };
  for (const auto& [request, refusal, inPart] : requests) {
    CAPTURE(request);
    // The same numbers are used again in each case, so the rows of the case before have to go.
    office.House.Run("delete from DORUCOVANI; delete from SPREZKUMY");
    for (const auto& [id, verdict] : { std::pair(1, 'N'), { 2, 'A' }, { 3, 'M' } })  // 2 grants another request
      office.Add(
          id, "ROZPOP", 1,
          QString("ID_SPREZKUMY = %1, KLADNEROZH = '%2', DATUMODESLANI = sysdate - 40, DATUMPRAVNIMOCI = sysdate - 1")
              .arg(id == 2 ? 2 : 1)
              .arg(verdict));
    office.House.Run("insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, VYSLEDEKR, DNABYTI) values (1, 1, 'C', " +
                     QString(request) + ", sysdate - 1), (2, 1, 'C', '8', 'V', 'V', null)");
    ShownMessages said({ "Ano" });
    ConfirmLegalForce(office);
    CHECK(office.House.Rows("select ID from DORUCOVANI where PRAVNIMOC = 'A' order by ID").join(' ') ==
          QString(refusal ? "1 2" : "2") + (inPart ? " 3" : ""));
  }
}

TEST_CASE(
    "a decision on a fee does not come into legal force while its review runs, nor after one that lets the student off") {
  DispatchOffice office("delete from POPREZKUM");
  // Letter n is about fee 50 + n, as arg(id) puts the digit behind the 5. Number 6 is added below
  // as a ROZS that names fee 51, and the open review of that fee must not hold it back.
  for (const int id : { 1, 2, 3, 4, 5, 7, 8, 9 })
    office.Add(id, "ROZP", 1,
               QString("POPLATEKID = 5%1, DATUMODESLANI = sysdate - 40, DATUMPRAVNIMOCI = sysdate - 1").arg(id));
  office.Add(6, "ROZS", 1, "POPLATEKID = 51, DATUMODESLANI = sysdate - 40, DATUMPRAVNIMOCI = sysdate - 1");
  office.House.Run(R"(
    insert into POPREZKUM (ID, POPID) values (1, 51);
    insert into POPREZKUM (ID, POPID, DROZHODNUTI, ROZREKTORA) values (2, 52, sysdate, 'P');
    insert into POPREZKUM (ID, POPID, DROZHODNUTI, ROZREKTORA) values (3, 53, sysdate, 'X');
    insert into POPREZKUM (ID, POPID, NEOPRAVNENA) values (4, 53, 'A');
    insert into POPREZKUM (ID, POPID, DROZHODNUTI, ROZREKTORA) values (5, 54, sysdate, 'S');
    insert into POPREZKUM (ID, POPID, DPODATELNA, DROZHODNUTI, ROZREKTORA) values (7, 57, sysdate - 30, sysdate, 'X');
    insert into POPREZKUM (ID, POPID, DPODATELNA, DROZHODNUTI, ROZREKTORA, DDORUCENI)
    values (8, 58, sysdate - 30, sysdate, 'X', sysdate);
    insert into POPREZKUM (ID, POPID, DPODATELNA, DROZHODNUTI, ROZREKTORA) values (9, 59, sysdate, sysdate, 'X'))");
  ShownMessages said({ "Ano" });
  // Fee 51 has an open review and 52 one that ended with 'P', so 1 and 2 stay out. 8 differs from
  // 7 only in its DDORUCENI, and that is what lets it come into force.
  ConfirmLegalForce(office);  // the refusal of 7 is still on its way, 9 has asked too late
  CHECK(office.House.Rows("select ID from DORUCOVANI where PRAVNIMOC = 'A' order by ID").join(' ') == "3 4 5 6 8 9");
  CheckSays(said.Take(), "(proti rozhodnutí bylo podáno odvolání");
}

TEST_CASE("a student admitted on appeal keeps his refusal out of legal force after his application was archived") {
  // The applications are put into AUCHA, where USIDENT ties them to their students. 901 has the
  // result 'R' of an appeal and keeps letter 1 out of force; 902 had no appeal, and letter 2 comes
  // in.
  DispatchOffice office(R"(
    insert into AUCHA (UIDENT, USIDENT, UPREZKUM, UVPRPREZKUM) values (901, 1, 'A', 'R');
    insert into AUCHA (UIDENT, USIDENT, UPREZKUM, UVPRPREZKUM) values (902, 2, 'N', 'X'))");
  for (const int id : { 1, 2 })
    office.Add(id, "ROZH", id,
               QString("UIDENT = 90%1, DATUMODESLANI = sysdate - 40, DATUMPRAVNIMOCI = sysdate - 1").arg(id));
  ShownMessages said({ "Ano" });
  ConfirmLegalForce(office);
  CHECK(office.House.Rows("select ID from DORUCOVANI where PRAVNIMOC = 'A' order by ID").join(' ') == "2");
}

TEST_CASE("the storno of a letter stops all that still waits in the records service") {
  // Row is the state in which the letter starts and Way the way of its repetition, null for a
  // single one by K. Waiting is the dispatch that has to be stopped, and Cancelled says whether
  // the storno starts from the original or from the repetition.
  const struct {
    QString Row;
    const char *Way, *Waiting;
    int Cancelled = 1;
  } cases[] = {
    { "DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'P', DATUMNEDORUCENI = sysdate", "P", "PISEMNOST-90010-1-v2" },
    { "DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'P', DATUMNEDORUCENI = sysdate", "P", "PISEMNOST-90010-1-v2", 2 },
    { "", "S", "PISEMNOST-90010-1" },
    { "", "S", "PISEMNOST-90010-1", 2 },
    { "DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'P', DATUMNEDORUCENI = sysdate", nullptr, "PISEMNOST-90010-1-v2" },
  };
  for (const auto& [row, code, waiting, cancelled] : cases) {
    CAPTURE(QString(code));  // none: one by one, by courier
    DispatchOffice office;
    office.Add(1, "ROZS", 1, row);
    office.UseRecordsService();
    // An empty Row means a first dispatch that still waits in the service, so the letter has to be
    // posted here before it is repeated.
    if (row.isEmpty()) {
      ShownMessages posted({ "Ano" });
      REQUIRE(office.Dispatch(1, way::kPost) == 1);
    }
    ShownMessages said(code ? QStringList{ Way(code), "Ano" } : QStringList{ "Ano" });
    if (code)
      office.Click(TMenuActions::OpakovaneHromadneDoruceni, "ROZS");
    else
      RedispatchDocument({ 1, office.List, FindTypVypraveni("K") });
    CHECK(office.Service->Dispatch(waiting)["Stav"] == "nevypraveno");
    CHECK(office.House.Value("select count(*) from DORUCOVANI") == "2");
    // Letter 8 names letter 1 as its shared envelope, so the report must mention UZ/8 when the
    // dispatch of 1 itself is stopped. Where the -v2 is stopped, the first envelope has already
    // gone, and the report must not mention it.
    office.Add(8, "ROZS", 2, "CJ = 'UZ/8', SPOLECNA_OBALKA = '1', DATUMODESLANI = sysdate");
    // The counter gives a notice a number of its own and shows that the letter and its repetition
    // together get one.
    int notices = 0;
    CancelDocuments({ .DocumentType = "ROZS", .Idents = { "1" }, .DeliveryId = cancelled, .MakeNotice = [&](int id) {
                       StoreDelivery(9 + notices++, "STORNO", PdfSaying("storno"), QString("POZNAMKA = '%1'").arg(id));
                     } });
    const std::string report = said.Take();
    INFO(report);
    CHECK(notices == 1);
    CHECK(office.Service->Dispatch(waiting)["Stav"] == "zruseno");
    // Another letter was to leave in the envelope of the first dispatch.
    CHECK((report.find("UZ/8") != std::string::npos) == row.isEmpty());
  }
}

TEST_CASE("letters that the records service has not sent yet are withdrawn in bulk, too, and need no notice") {
  DispatchOffice office;
  for (const int id : { 1, 2, 4 }) office.Add(id, "ROZS", id);
  office.UseRecordsService();
  ShownMessages said({ "Ano" });
  for (const int id : { 1, 2, 4 }) REQUIRE(office.Dispatch(id, way::kPost) == id);
  // DATUMVYPRAVENI says that 2 has really left, so it needs a notice; 1 can still be withdrawn and
  // needs none. 4 shares the envelope of 1 but now belongs to another faculty, so it is out of the
  // user's reach and stays valid.
  office.House.Run(R"(
    update DORUCOVANI set DATUMVYPRAVENI = sysdate where ID = 2;
    update DORUCOVANI set SPOLECNA_OBALKA = '1', CJ = 'UZ/4' where ID = 4;
    update STUDIUM set SFAK = '90020' where SIDENT = 4)");  // he has gone there since the list was read
  QString noticed;
  CancelDocuments({ .DocumentType = "ROZS",
                    .Idents = { "1", "2", "4" },
                    .Dispatched = QDate(2026, 12, 21),
                    .MakeNotice = [&](int id) {
                      // Collects the letters for which a notice was asked; "2" means that neither
                      // the withdrawn 1 nor the refused 4 asked for one.
                      noticed += QString::number(id);
                      StoreDelivery(10 + id, "STORNO", PdfSaying("storno"),
                                    QString("SIDENT = %1, POZNAMKA = '%1'").arg(id));
                    } });
  const std::string report = said.Take();
  CheckSays(report, "už je mimo rozsah vaší role");
  CheckSays(report, "Ve společné obálce s ní měly odejít i písemnosti UZ/4.");
  CHECK(noticed == "2");
  CHECK(office.Service->Dispatch("PISEMNOST-90010-1")["Stav"] == "zruseno");
  CHECK(office.House.Rows("select ID, STAV from DORUCOVANI where TYPSOUBORU = 'ROZS' order by ID") ==
        QStringList{ "1|S", "2|S", "4|" });
}

TEST_CASE("the storno of a letter that the addressee has asks for its notice, whatever still waits in the service") {
  for (const bool repeated : { false, true }) {  // through the web application, or by a repetition that overtook it
    CAPTURE(repeated);
    DispatchOffice office;
    office.Add(1, "ROZUKS", 1);
    office.UseRecordsService();
    CurrentRights.akPisemnosti = true;
    ShownMessages said({ "Ano" });
    REQUIRE(office.Dispatch(1, repeated ? way::kPost : way::kWeb) == 1);
    // RedispatchDocument returns the number of the new row, and the storno then starts from that
    // one. In the first round the letter went through the web application and there is no
    // repetition.
    const int cancelled = repeated ? RedispatchDocument({ 1, office.List, way::kRegistered }) : 1;
    // The repetition gets its DATUMVYPRAVENI while the first dispatch still waits. The addressee
    // has the later one, so stopping the first is not enough.
    if (repeated) office.House.Run("update DORUCOVANI set DATUMVYPRAVENI = sysdate where ID <> 1");
    TFPisemnosti window;
    window.SyncDorucovani("1");
    window.qDorucovani.Locate({ "ID" }, { QString::number(cancelled) });
    QString opened;
    // The window that opens is closed with mrCancel, and its name tells that a notice was asked
    // for. Without the notice the letter must stay valid, which the empty STAV shows.
    AtModal = [&](TForm& form) {
      opened = form.Name;
      form.ModalResult = mrCancel;
    };
    window.btnStornoPis.Click();
    INFO(said.Take());
    CHECK(opened == "frmTiskVyzvy");
    CHECK(office.Row(cancelled, "STAV") == "");
  }
}

TEST_CASE("a letter that still waits, but was handed over meanwhile, is not cancelled without a notice") {
  DispatchOffice office;
  // Letter 1 still waits by K, but its repetition 2 has been handed over, so the storno needs the
  // notice that a letter already received calls for.
  office.Add(1, "ROZS", 1, "DATUMODESLANI = sysdate, SPSLVYPRAVENI = 'K', SPSLPV = 'K'");
  office.Add(2, "ROZS", 1, R"(
    DATUMODESLANI = sysdate, DATUMDORUCENI = sysdate, SPSLVYPRAVENO = 'O', SPSLVYPRAVENIIDENT = 'PISEMNOST-90010-1-v2')");
  int notices = 0;
  ShownMessages said;
  CancelDocuments({ .DocumentType = "ROZS", .Idents = { "1" }, .DeliveryId = 1, .MakeNotice = [&](int) {
                     StoreDelivery(9 + notices++, "STORNO", PdfSaying("storno"), "POZNAMKA = '1'");
                   } });
  INFO(said.Take());
  CHECK(notices == 1);
  // In Oracle a null adds nothing to a text, so "S" says both that the letter is cancelled and
  // that SPSLVYPRAVENI has been emptied.
  CHECK(office.Row(1, "STAV || SPSLVYPRAVENI") == "S");
}

TEST_CASE("the notice of an interrupted storno does not leave, and the next storno makes it anew") {
  DispatchOffice office;
  office.Add(1, "ROZUKS", 1, "DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'S'");
  // Letter 1 is still valid, so its notice 2 comes from a storno that did not finish and must not
  // go out. Notice 3 has the same '1' in POZNAMKA but means the call with SVID 1, which is
  // cancelled, and it leaves.
  office.Add(2, "STORNO", 1, "POZNAMKA = '1'");
  office.Add(3, "STORNO", 2, "POZNAMKA = '1'");  // of another student's call
  office.House.Run(R"(
    delete from STUD2VYZVA;
    insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVSTAV, SVIDDORUCSTORNO) values (1, 2, 'VYZVY', 'S', 3))");
  ShownMessages said({ "Ano" });
  office.Click(TMenuActions::HromadneDoruceni, "STORNO");
  CheckSays(said.Take(), "jejíž storno se oznamuje, je stále platná");
  CHECK(office.House.Rows("select ID from DORUCOVANI where TYPSOUBORU = 'STORNO' and DATUMODESLANI is not null") ==
        QStringList{ "3" });
  CancelDocuments({ .DocumentType = "ROZUKS", .Idents = { "1" }, .DeliveryId = 1, .MakeNotice = [&](int) {
                     StoreDelivery(9, "STORNO", PdfSaying("storno"), "POZNAMKA = '1'");
                   } });
  // The storno has removed the old notice 2 and made 9 in its place, so the letter does not end up
  // with two notices.
  CHECK(office.House.Rows("select ID, STAV from DORUCOVANI order by ID").join(' ') == "1|S 3| 9|");
  office.Click(TMenuActions::HromadneDoruceni, "STORNO");
  CHECK(office.Row(9, "nvl2(DATUMODESLANI, 'sent', '-')") == "sent");
}

TEST_CASE("who cancels what has ended a study, or stopped an appeal or an admission, hears that it stays so") {
  // The decode gives the ended or stopped state to 1 and another one to 3, so the sentence with
  // (1×) has to appear for 1 and must not appear for 3.
  const std::tuple<QChar, const char*, const char*, const char*> cases[] = {
    { 'S', "update STUDIUM set SSTAV = 'Z', SZSTAV = decode(SIDENT, 1, '1', '3')", "ROZUKS",  // the other has left
      "zůstávají ukončená (1×)" },
    { 'U', "update PRIHLASKA set UVPRPREZKUM = decode(UIDENT, 1, 'S', 'X')", "USNEZPO",
      "Odvolání zůstávají zastavená (1×)" },
    { 'U', "update PRIHLASKA set UZASTAVENEPRIJRIZ = decode(UIDENT, 1, 'A', 'N')", "USNENP",
      "řízení zůstávají zastavená (1×)" },
  };
  for (const auto& [program, rows, type, told] : cases) {
    DispatchOffice office(rows, program);
    for (const int ident : { 1, 3 }) {
      office.Add(ident, type, ident, "DATUMODESLANI = sysdate - 9, SPSLVYPRAVENO = 'P', DATUMDORUCENI = sysdate - 7");
      ShownMessages said;
      // In the program 'U' the notice belongs to an application, so SIDENT is set to null when
      // UIDENT is filled in.
      const QString owner = QString(program == 'S' ? "SIDENT = %1" : "SIDENT = null, UIDENT = %1").arg(ident);
      CancelDocuments(
          { .DocumentType = type, .Idents = { QString::number(ident) }, .DeliveryId = ident, .MakeNotice = [&](int id) {
             StoreDelivery(10 + ident, "STORNO", PdfSaying("storno"), owner + QString(", POZNAMKA = '%1'").arg(id));
           } });
      const std::string report = said.Take();
      CHECK_MESSAGE((report.find(told) != std::string::npos) == (ident == 1), report);
    }
  }
}

TEST_CASE("bulk hand-over, legal force and signing touch only the rows that are due") {
  DispatchOffice office;
  const OwnSettings settings;
  // 1 and 4 are unsent, and 4 is already signed; the legal force of 2 was due yesterday and that
  // of 3 is due tomorrow; 5 is of a student who is not listed. So signing may touch 1, legal force
  // 2, and the handover 1 and 4.
  office.Add(1, "ROZS", 1);
  office.Add(2, "ROZS", 1, "DATUMODESLANI = sysdate - 40, DATUMPRAVNIMOCI = sysdate - 1");
  office.Add(3, "ROZS", 2, "DATUMODESLANI = sysdate - 9, DATUMPRAVNIMOCI = sysdate + 1");
  office.Add(4, "ROZS", 4, {}, true);
  office.Add(5, "ROZS", 5);
  ShownMessages said({ "Ano" });
  // The handler fills the signing window through its controls, as a user would, and Enter confirms
  // it.
  AtModal = [](TForm& form) {
    ClickOn(PartOf<TCheckBox>(form, "chkElPodpis"));
    ClickOn(PartOf<TCheckBox>(form, "chkHesloPodpisu"));
    PartOf<TEdit>(form, "edtPodpis").SetText(TestKeyFile());
    PartOf<TEdit>(form, "edtHeslo").SetText("heslo");
    Press("Enter");
  };
  office.Click(TMenuActions::HromadneDodatPodepis, "ROZS");
  CheckSays(said.Take(), "podepsané písemnosti:\n4 - Modelová Dita");
  // The signature is checked in the stored file as well as in SPSLSEND, because the mark alone
  // would not prove that the file has been replaced.
  CHECK(IsValidlySigned(StoredPdf(1)));
  CHECK(office.House.Rows("select ID from DORUCOVANI where SPSLSEND = 'A'").join(' ') == "1");

  office.Click(TMenuActions::HromadneZaznamenaniDPM, "ROZS");
  office.Click([](TComponent* item) { TMenuActions::HromadnePredani(item); }, "ROZS");
  CheckSays(said.Take(), "Celkem byly uskutečněno 2 předání");
  CHECK(office.Ways() == "1|O|O||sent 2|X|||sent 3||||sent 4|O|O||sent 5||||");
}

TEST_CASE("deleting undispatched documents never takes a dispatched one along") {
  DispatchOffice office(
      "update PRIHLASKA set USPIS = 'O'; insert into UZADOSTI (ID, UIDENT, TYP, IDPISEMNOSTZ) values (900, 3, 'P', 3);"
      "insert into FISPODAT (SPSLID, UIDENT, ZDROJ, VERZE) select 900 + UIDENT, UIDENT, 'N', 2 from PRIHLASKA",
      'U');
  office.Add(1, "ROZH", 1, "DATUMODESLANI = sysdate");
  office.Add(3, "ROZH", 3);
  office.Add(2, "ROZH", 2);
  office.UseRecordsService();
  ShownMessages said({ "Ano" });
  bool done = false;
  // Four ways to delete the same thing: from the menu, by type, through the cancelling of an
  // unsent document, and row by row. In each round they meet a fresh unsent copy of the sent
  // letter 1.
  const std::function<void()> deletions[] = {
    [&] { office.Click(TMenuActions::HromadneMazaniNedoruc, "ROZH"); },
    [&] { CHECK(DeleteUndispatchedOfType("1", "ROZH", &office.List, done)); },
    [&] { CHECK(CancelUnsentDocument({ .DocType = "ROZH", .ApplicationId = "1" })); },
    [&] {
      // DeleteDeliveryDocument has to return false for the sent row 1 and true for the copy.
      for (Dataset& row : Rows("select * from DORUCOVANI where UIDENT = 1"))
        CHECK(DeleteDeliveryDocument(row, &office.List) == (row["ID"].AsInt() != 1));
    },
  };
  for (const auto& deletion : deletions) {
    // The copy is made anew because the round before has deleted it. It belongs to the same
    // applicant as letter 1, so a deletion that went by applicant and type alone would take the
    // sent letter too.
    CopyDeliveryRowForRepeat(1);
    deletion();
    CHECK(office.Ways() == "1||||sent 2||||");
    CHECK(office.House.Value("select count(*) from DOCY where DOCTYP = 'ROZH'") == "2");
  }
  office.Add(15, "ROZH", 3);
  office.Add(16, "ROZH", 4);
  // With a date of decision on all the applications the report has to count two for whom it stays,
  // the owners of the deleted 15 and 16.
  office.House.Run("update PRIHLASKA set UDROZH = sysdate");
  said.Take();
  deletions[0]();
  CheckSays(said.Take(), "zůstává datum rozhodnutí: 2.");  // the first has another one
  CHECK(office.Service->Document("PISEMNOST-90010-1")["StavDokumentu"] == "nevyřízen");
  CHECK(office.Service->Document("PISEMNOST-90010-3")["StavDokumentu"] == "stornován");
  // Letter 3 has been deleted, so the request that pointed to it through IDPISEMNOSTZ must no
  // longer do so, and the result is still written.
  SyncAppealRequestResult({ "3", QDate(2026, 12, 1), "Z" });
  CHECK(office.House.Rows("select IDPISEMNOSTZ, VYSLEDEKZ from UZADOSTI where ID = 900")[0] == "|Z");
}

TEST_CASE("at the other schools the bulk deletion counts the letters that may have left on paper") {
  DispatchOffice office("update PRIHLASKA set USPIS = 'O'", 'U');
  const OwnSettings settings;
  SettingsForTests().UniversityInstallation = "1";
  office.Add(1, "ROZH", 1, "KDY = sysdate - 15");
  office.Add(2, "ROZH", 2, "KDY = sysdate");
  office.Add(3, "ROZH", 3, "KDY = sysdate - 360");  // last year's stay
  // decode(UIDENT, 3, 1, 0) puts application 3 alone into last year, and its letter stays. Letter
  // 1, 15 days old, is deleted but counted as one that may have left on paper.
  office.House.Run("update PRIHLASKA set USKR = to_char(sysdate, 'YYYY') - decode(UIDENT, 3, 1, 0)");
  ShownMessages said({ "Ano" });
  office.Click(TMenuActions::HromadneMazaniNedoruc, "ROZH");
  CheckSays(said.Take(), "už mohly odejít v listinné podobě: 1");
  CHECK(office.Ways() == "2|||| 3||||");
}

TEST_CASE("documents are downloaded as originals or duplicates, and exported under names that find them again") {
  DispatchOffice office;
  const QString sent = "DATUMODESLANI = sysdate, ";
  // Each word stands for a page. 1 says that its original has 2 pages, and the rest is the
  // duplicate; 2 has the duplicate in the main slot and the original in the second; 3 gives no
  // number and is expected to part after the second of its five pages.
  StoreDelivery(1, "ROZS", PdfSaying("o1 o1 s1"), sent + "SDRUZENY = 'A', POCETSTRANO = 2");
  StoreDelivery(2, "ROZS", PdfSaying("s2"), "SIDENT = 2");
  WriteDeliveryDocument(2, DocumentSlot::Second, PdfSaying("o2"));
  // Only 1 and 2 exist yet, so this marks 2 as sent like 1. Run after the later letters are
  // stored, it would also mark 4, which has to stay unsent.
  office.House.Run("update DORUCOVANI set DATUMODESLANI = sysdate");
  StoreDelivery(3, "ROZS", PdfSaying("o3 o3 s3 s3 s3"), sent + "SIDENT = 4");
  StoreDelivery(4, "ROZS", PdfSaying("nový"), "SIDENT = 4");
  StoreDelivery(5, "ROZS", PdfSaying("cizí"), sent + "SIDENT = 5");
  // The main file of 6 is a web page and not a PDF, which the report has to name, while its
  // receipt is a PDF and has to be downloaded.
  StoreDelivery(6, "ROZS", {},
                sent + "SIDENT = 4, ULOZISTEID = '" + office.Web.Store("<html>") + "', DORUCENKYID = '" +
                    office.Web.Store(PdfSaying("doručenka")) + "'");
  StoreDelivery(7, "ROZS", PdfSaying("n7 n7"), sent + "SDRUZENY = 'N'");  // one letter of two pages
  const QTemporaryDir folder;
  DownloadAllTo(folder);
  // The texts come in the order of the studies: letters 1 and 7 belong to study 1, then comes 2,
  // then 3. 7 is given whole as original and as duplicate, as SDRUZENY = 'N' leaves nothing to
  // split.
  for (const auto& [what, answer, text] : { std::tuple(DownloadOf::Delivered, "originály", "o1 o1 n7 n7 o2 o3 o3"),
                                            { DownloadOf::Delivered, "stejnopisy", "s1 n7 n7 s2 s3 s3 s3" },
                                            { DownloadOf::Undelivered, "obojí", "nový" },
                                            { DownloadOf::Receipts, "", "doručenka" } }) {
    ShownMessages said({ answer });
    BulkDownloadDocuments(office.List, { "ROZS", what });
    CHECK(TextOfPdf(LoadFile(folder.filePath("vše.PDF"))) == text);
    if (what == DownloadOf::Delivered) CheckSays(said.Take(), "4 - Modelová Dita : dokument se nepodařilo stáhnout");
    QFile::remove(folder.filePath("vše.PDF"));
  }
  {
    StoreDelivery(8, "SDELZS", PdfSaying("omyl"));
    ShownMessages said({ "obojí" });
    BulkDownloadDocuments(office.List, { "SDELZS", DownloadOf::Undelivered });  // it is printed, and posted by hand
    CheckSays(said.Take(), "1 - Vzorný Adam : písemnost už neodpovídá skutečnosti, student studium nezanechal");
    QFile::remove(folder.filePath("vše.PDF"));
  }
  {
    // The clock is moved by a day between the letter and the change of address, as the check
    // depends on which of them came first.
    office.House.SetNow("2026-12-21 11:00:00");
    StoreDelivery(9, "INFOS", PdfSaying("záznam"));
    office.House.SetNow("2026-12-22 11:00:00");
    office.House.Run("update OSOBA set OMESTO = 'Jinde', OJAKAADR = 'T'");
    ShownMessages said({ "obojí" });
    BulkDownloadDocuments(office.List, { "INFOS", DownloadOf::Undelivered });
    CheckSays(said.Take(), "1 - Vzorný Adam : adresa se od vytvoření písemnosti změnila");
    QFile::remove(folder.filePath("vše.PDF"));
    office.House.Run("delete from DORUCOVANI where ID = 9");
    StoreDelivery(9, "INFOS", PdfSaying("domů"));
    office.House.SetNow("2026-12-22 12:00:00");
    office.House.Run("update OSOBA set OJAKAADR = 'P', OMESTOP = 'Na koleji'");  // he had named no other address before
    BulkDownloadDocuments(office.List, { "INFOS", DownloadOf::Undelivered });
    CheckSays(said.Take(), "1 - Vzorný Adam : adresa se od vytvoření písemnosti změnila");
    QFile::remove(folder.filePath("vše.PDF"));
    office.House.Run("delete from DORUCOVANI where ID = 9");
    // 360 days before 22.12.2026 is 27.12.2025, the day that the report has to name.
    StoreDelivery(9, "INFOS", PdfSaying("loni"), "KDY = sysdate - 360");
    BulkDownloadDocuments(office.List, { "INFOS", DownloadOf::Undelivered });
    CheckSays(said.Take(), "1 - Vzorný Adam : písemnost je ze dne 27.12.2025");
    // The file has to go, or it would be counted among the exported ones below.
    QFile::remove(folder.filePath("vše.PDF"));
  }

  StoreDelivery(10, "ROZS", PdfSaying("zrušené"), sent + "SIDENT = 4, STAV = 'S'");
  ShownMessages said;
  office.Click(TMenuActions::HromadnyExport, "ROZS");
  const QStringList exported = QDir(folder.path()).entryList(QDir::Files);
  // Five files fit the letters 1, 2, 3, 4 and 7: 5 is of a student who is not listed, 6 has no PDF
  // and 10 is cancelled. entryList sorts by name, so index 3 is letter 4.
  REQUIRE(exported.size() == 5);
  CHECK(exported[3] == "ROZS-4_D-" + office.Row(4, "DOCYID") + "_S-4_Modelova Dita.PDF");
  // The empty answer means that the exported name was enough to find the letter again.
  CHECK(ReplaceExportedDocument({ .FilePath = folder.filePath(exported[3]), .DocType = "ROZS" }) == "");
  said.Take();
  office.Click(TMenuActions::HromadnyExport, "INFOS");  // the same check as before the download
  CheckSays(said.Take(), "1 - Vzorný Adam : písemnost je ze dne 27.12.2025");
}

TEST_CASE("a reference number is reserved once for a type that is not repeatable") {
  DispatchOffice office;
  office.UseRecordsService();
  TButton button("Rezervace", nullptr);
  ShownMessages said({ "Ano" });
  // The hint holds the type and, after the ~, how many numbers to reserve. ROZUKS gets one
  // although 3 are asked for and the type comes twice; ROZS gets its 2.
  for (const char* hint : { "ROZUKS~3", "ROZUKS", "ROZS~2" }) {
    button.Hint = hint;
    TMenuActions::HromadnaRezervaceCJ(&button);
  }
  const auto numbered = [&] {
    return office.House.Rows("select TYPSOUBORU from DORUCOVANI where CJ is not null and SIDENT = 1 order by ID")
        .join(' ');
  };
  INFO(said.Take());
  CHECK(numbered() == "ROZUKS ROZS ROZS");
  // Oracle reads the old values on the right of the assignments, so KDY and DATUMODESLANI of the
  // ROZUKS both end up a year back. A decision sent last year does not stop a new number, and the
  // loop below checks that a second click adds none.
  office.House.Run(R"(
    update DORUCOVANI set KDY = add_months(KDY, -12), DATUMODESLANI = decode(TYPSOUBORU, 'ROZUKS', add_months(KDY, -12));
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, DATUMODESLANI) values (1, 'VYZVY', sysdate - 20))");
  button.Hint = "ROZUKS";
  for (int again = 0; again < 2; ++again) TMenuActions::HromadnaRezervaceCJ(&button);
  CHECK(numbered() == "ROZUKS ROZS ROZS ROZUKS");  // he has failed another year
}

TEST_CASE("numbers that are reserved for latecomers give the others another one only after a question") {
  for (const char* answer : { "Ne", "Ano" }) {
    DispatchOffice office(
        "insert into DORUCOVANI (SIDENT, TYPSOUBORU, DATUMREZCJ) values (4, 'ROZS', date '2025-12-05')");  // on paper
    office.UseRecordsService();
    const InWindow window("ImportPisemnotiTevor", [](TForm& form) { Click(form, "btnBtnOK"); });
    ShownMessages said({ answer });
    // The first list reserves for 1 and 2, the second adds 4. By then 1 and 2 have numbers without
    // documents, the two that the report counts. "Ne" then gives a number to 4 alone, "Ano" to all
    // three.
    for (const char* listed : { "1, 2", "1, 2, 4" }) {
      // The query is closed before its text changes and opened again to read the new rows.
      office.List.Close();
      office.List.SetSql(QString("select * from STUD where SIDENT in (%1) order by SIDENT").arg(listed));
      office.List.Open();
      office.Click(TMenuActions::HromadnaRezervaceCJ, "ROZS");
    }
    CheckSays(said.Take(), "písemnost ještě ne: 2");
    CHECK(office.House.Rows("select SIDENT from DORUCOVANI where CJ is not null order by ID").join(' ') ==
          (*answer == 'A' ? "1 2 1 2 4" : "1 2 4"));
  }
}

TEST_CASE("a document menu offers the valid types of its agenda that suit its action") {
  // A null HROMDORUC counts as allowed, and 'N' takes a type out of the bulk dispatch only, so
  // ROZS is still offered for signing. The validity of ROZP ended yesterday, and it must appear in
  // none of the three menus.
  DispatchOffice office(R"(
    update TPISEMNOSTI set HROMDORUC = 'N' where KOD = 'ROZS';
    update TPISEMNOSTI set DDO = sysdate - 1 where KOD = 'ROZP';
    update TPISEMNOSTI set HROMDORUC = null where KOD = 'ROZUKS')");
  const auto offered = [&](const char* name) {
    TMenuItem menu(name, nullptr);
    BuildDocumentMenus(menu, office.List);
    QStringList codes;
    for (const TMenuItem* group : menu.Items()) {
      for (const TMenuItem* item : group->Items()) {
        // Only five known types are collected, and they are sorted, so neither other types in the
        // database nor the order of the menu can change the result.
        if (QStringList{ "ROZS", "ROZP", "ROZUKS", "ROZH", "SDELZS" }.contains(item->Hint)) codes << item->Hint;
      }
    }
    codes.sort();
    return codes.join(' ');
  };
  CHECK(offered("mniHromadndoruen1") == "ROZUKS SDELZS");
  CHECK(offered("mniHromDodatElPodpis") == "ROZS ROZUKS SDELZS");
  CHECK(offered("MZaznamenaniDPMS") == "ROZS ROZUKS");
}

TEST_CASE("the student window dispatches from its menu and stays on its row") {
  DispatchOffice office;
  office.Add(1, "ROZS", 1);
  office.Add(2, "ROZS", 2);
  StudentWindow window;
  SetOpenQStudVyber();
  // The state is changed before RefreshList reads the row, so the window sees study 2 with the new
  // SSTAV. In the menu for one student ROZUKS is then disabled, while in the bulk menu below it
  // has to stay enabled.
  office.House.Run("update STUDIUM set SSTAV = 'A' where SIDENT = 2");
  window->RefreshList("2");
  for (const TMenuItem* letter : window->mniPsemnosti1.Items()) CHECK(letter->Enabled() == (letter->Hint != "ROZUKS"));
  ShownMessages said({ "Ano" });
  for (const TMenuItem* group : window->mniHromadndoruen1.Items()) {
    for (TMenuItem* item : group->Items()) {
      CHECK(item->Enabled());  // also the decisions to end a study, which are those of others
      if (item->Hint == "ROZS") item->Click();
    }
  }
  CheckSays(said.Take(), "Celkem provedeno 2 doručení");
  // The report counts two letters, so the run went beyond the current row, and yet the window has
  // to be back on study 2.
  CHECK(window->CurrentKey() == "2");
}
