/*
 * Drives the filing-office inbox window by its own buttons and then looks in the database, in the
 * messages shown and in the records service for what came of it. Most tests build an Inbox and
 * follow one path: Receive puts a document into the service, Press picks its row and clicks a
 * button, Waits asks whether the document still lies there unprocessed. Failures come in between:
 * a service request refused by name, a statement that fails, a server fault, or a colleague who
 * acts in the middle. Messages pile up until somebody takes them, so what Press returns depends on
 * what was taken before.
 */
#include <QTimer>

#include "colleague.h"
#include "common/feature_switches.h"
#include "domain/persons/person_window.h"
#include "domain/requests/incoming_documents.h"
#include "domain/services/filing_office/inbox_documents.h"
#include "domain/services/filing_office/person_picker.h"
#include "domain/services/records_service/document_actions.h"
#include "failing_statement.h"
#include "programs/applicant/applicant_window.h"
#include "programs/applicant/record/new_application.h"
#include "records_service_in_use.h"
#include "shell/rights.h"
#include "shell/session_registration.h"
#include "user_hand.h"
#include "window_hand.h"

namespace {

// Černá Eva (801) has a file in the service.
struct Inbox {
  // Service works on House by reference, so House stands first: it is built before the service and
  // destroyed after it. Both applications start with an empty USPIS and the result 30; a test that
  // needs another result sets it itself.
  TestHouse House{ kApplications + "; update PRIHLASKA set USPIS = null, UVPR = '30' where UIDENT in (801, 802)" };
  RecordsServiceInUse Service{ House };
  ApplicantWindow Window{ { "Ano" } };

  // The order counts. The session, the clerk's SPISOIDOS and the feature switch are in place
  // before the menu command founds the file, and that command works on the application that
  // LocateApplication has made the current one.
  Inbox() {
    RegisterDbSession();
    // The same number is expected later as VlastniKdo of an attachment that was taken over.
    House.Run("update REFERENT set SPISOIDOS = '90000002' where KOD = 'REFP'");
    FeatureFlags.prepend("28007-0=A");
    LocateApplication(801);
    FUchazec->MZalozeniSpisu.OnClick(&FUchazec->MZalozeniSpisu);
    // Empties the messages of the founding, so that the first Press returns only its own.
    Window.Said.Take();
  }
  // Press opens the inbox window and leaves it open. The body of a destructor runs before the
  // members are destroyed, so the window goes while the database and the service it works with
  // still exist.
  ~Inbox() { delete FindForm("FormSPSLPodatelna"); }
  // The type decides what a takeover makes of the document: attachment, request, appeal or new
  // application. The sender's fields point to application 801. The time of creation comes back in
  // the tests as the request's 2026-12-18 09:30:00 and, cut to its day, as the day of the appeal.
  void Receive(const QString& id, const QString& type) {
    Service.Receive(id, { { "dmFileDescr", "podani.pdf" }, { "dmMimeType", "application/pdf" } }, SamplePdf({ id }),
                    { { "TypDokumentu", type },
                      { "TypSubjektu", "Fyzicka" },
                      { "Prijmeni", "Černá" },
                      { "Jmeno", "Eva" },
                      { "Zeme", "CZ" },
                      { "idPrihlasky", "801" },
                      { "DatumCasVytvoreni", "2026-12-18T09:30:00" } });
  }
  // Opens the inbox by its menu command on every call and finds the row by its ID; a document that
  // is not listed ends the test at once. The carriage returns are removed so that messages can be
  // compared as a whole.
  QString Press(const QString& id, const QString& button) {
    FUchazec->MNezpracovanaPodatelna.OnClick(nullptr);
    TForm& inbox = *FindForm("FormSPSLPodatelna");
    REQUIRE(Named<DataGrid>(inbox, "strngrdPodatelna").Data()->Locate({ "ID" }, { id }));
    // Stands ready before the click, because the person picker comes up while the click is still
    // running. It takes the person who is offered and lapses when Press returns.
    const InWindow person("FSPSLPodatelnaFiltrUS", [](TForm& form) { Click(form, "btnOK"); });
    Click(inbox, button);
    return QString::fromStdString(Window.Said.Take()).remove('\r');
  }
  // Reads the inbox anew instead of looking into the grid, so the answer does not depend on when
  // the window was last refreshed.
  bool Waits(const QString& id) {
    const std::vector<InboxDocument> documents = ReadInbox({ .Processor = "0" });
    return std::any_of(documents.begin(), documents.end(), [&](const InboxDocument& d) { return d.Id.Value == id; });
  }
};

// Answers the window that asks for the type of an attachment. DSS is also what the tests look for
// afterwards in UPPAPLIKACE.
void ChooseCertificate(TForm& types) {
  Named(types, "eKod").SetText("DSS");
  Click(types, "bOK");
}

}  // namespace

TEST_CASE("filing office: an appeal becomes a request with its file, and a second one stays where it is") {
  Inbox office;
  office.Receive("P1", "TEVORODVOLANI");
  office.Receive("P2", "TEVORODVOLANI");
  // Gives the rows 71 to 73: a ROZH and a ROZHUP of 801 and a ROZHUP of 802. The first appeal
  // takes the legal force from 71 only, the UPZ_ODVOLANI further down from 72 only, and 73 keeps
  // it throughout because it belongs to another applicant.
  office.House.Run(R"(
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, PRAVNIMOC, DATUMODESLANI, KLADNEROZH)
    select 70 + level, decode(level, 3, 802, 801), decode(level, 1, 'ROZH', 'ROZHUP'), 'A', date '2026-11-10', 'N'
      from DUAL connect by level <= 3)");
  const QString marks = "select PRAVNIMOC from DORUCOVANI where ID in (71, 72, 73) order by ID";  // of legal force
  const QString said = office.Press("P1", "btnPrevzit");
  CHECK(said.startsWith("P1 - Byla automaticky založena žádost typu"));
  CHECK(office.House.Rows("select TYP, DZADOST, SPSLPODID from UZADOSTI where UIDENT = 801").join('/') ==
        "P|2026-12-18 09:30:00|P1");
  CHECK(
      office.House.Rows("select UPPAPLIKACE, UPSPSLPODID from UPPRILOHA where UPUIDENT = 801 and UPZADOST is not null")
          .join('/') == "ODVROZ|P1");
  CHECK(office.House.Rows("select UPREZKUM, UPDPRIJETI from PRIHLASKA where UIDENT = 801").join('/') ==
        "A|2026-12-18 00:00:00");
  CHECK_FALSE(office.Waits("P1"));
  // The request made from P1 still stands, so the second appeal is turned away and nothing of it
  // is entered.
  CHECK(office.Press("P2", "btnPrevzit").contains("P2 - Žádost není možné převzít"));
  CHECK(office.Waits("P2"));
  CHECK(office.House.Rows(marks) == QStringList{ "N", "A", "A" });
  office.Receive("P3", "UPZ_ODVOLANI");
  office.Press("P3", "btnPrevzit");
  CHECK(office.House.Rows(marks) == QStringList{ "N", "N", "A" });

  // A colleague's is still being registered; one that he could not finish bars nothing for long.
  office.House.Run("delete from UPPRILOHA where UPUIDENT = 801");
  for (const char* day : { "sysdate", "sysdate - 1" }) {
    office.House.Run(QString("update UZADOSTI set DT = %1 where UIDENT = 801").arg(day));
    // One comparison covers both rounds: with DT at sysdate the refusal must come, with DT a day
    // back it must not. P2 is still in the inbox for the second round because the first one
    // refused it.
    CHECK(office.Press("P2", "btnPrevzit").contains("není možné převzít") == (day == QString("sysdate")));
  }
}

TEST_CASE(
    "filing office: beside a faulty appeal the one that mends it changes neither its day nor, going back, its mark") {
  Inbox office;
  office.Receive("P1", "TEVORODVOLANI");
  office.Press("P1", "btnPrevzit");
  // Makes the first appeal the faulty one and moves it to 7 December. P2 was created on the 18th,
  // so a takeover that overwrote the day would show.
  office.House.Run(R"(
    update UZADOSTI set VADAPODPIS = 'A', DZADOST = date '2026-12-07'; update UPPRILOHA set UPSTORNO = 'V' where UPUIDENT = 801;
    update PRIHLASKA set UPDPRIJETI = date '2026-12-07' where UIDENT = 801)");
  office.Receive("P2", "TEVORODVOLANI");
  CHECK(office.Press("P2", "btnPrevzit").startsWith("P2 - Byla automaticky založena žádost typu"));
  const QString appealed = "select UPREZKUM, trunc(UPDPRIJETI) from PRIHLASKA where UIDENT = 801";
  CHECK(office.House.Rows(appealed).join('/') == "A|2026-12-07 00:00:00");

  TFDokumenty& documents = *FUchazec->FDokumenty;
  const char* const faulty = "A|2026-12-07 00:00:00";
  // Three rounds. P2 goes back, and mark and day of the faulty appeal stand. P2 is then taken over
  // again as an appeal of its own, which moves the day to the 18th, and its return brings back the
  // 7th. P1 goes back last and leaves neither mark nor day.
  for (const auto& [document, state] : { std::pair("P2", faulty), { "P2", faulty }, { "P1", "N|" } }) {
    if (office.Waits(document)) {  // again, after the faulty one was stopped: now it is an appeal of its own
      // The resolution is sent on the 16th, after the faulty appeal of the 7th and before the new
      // one of the 18th, so it ends the former and leaves the latter open.
      office.House.Run(R"(
        insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI) values (801, 'USNEZPO', date '2026-12-16');
        update PRIHLASKA set UVPRPREZKUM = 'S' where UIDENT = 801)");
      CHECK(
          office.Press(document, "btnPrevzit").contains("zůstává výsledek předchozího odvolání \"řízení zastaveno\""));
      CHECK(office.House.Rows(appealed).join('/') == "A|2026-12-18 00:00:00");
      // Undoes the stopping before P2 goes back, so that the faulty appeal counts again and the
      // expected day is the 7th.
      office.House.Run("delete from DORUCOVANI where TYPSOUBORU = 'USNEZPO'; update PRIHLASKA set UVPRPREZKUM = 'X'");
    }
    documents.Reopen();
    REQUIRE(documents.qPriloha.Locate({ "SPSLPODIDP" }, { document }));
    documents.btnVratitNaPodat.Click();
    CAPTURE(office.Window.Said.Take());
    CHECK(office.Waits(document));
    CHECK(office.House.Rows(appealed).join('/') == state);
  }
}

TEST_CASE("filing office: who has passed but was refused for missing documents may appeal, who was admitted may not") {
  Inbox office;
  office.House.Run("update PARAMS set PAUCHDPODKLADY = date '2026-11-30'");
  // Has the program read PARAMS again, which was changed behind its back one line above.
  RecordsServiceInUse::ReloadParameters();
  office.Receive("P1", "TEVORODVOLANI");
  // The admitted case must come first. It is refused and so leaves P1 in the inbox, where the
  // second round has to find it; the other way round P1 would be gone.
  for (const char* admitted : { "A", "N" }) {
    office.House.Run(
        QString(
            "update PRIHLASKA set UVPR = '10', UVZDELANI = 'A', UPODKLADY = '%1', UPRIJAT = '%1' where UIDENT = 801")
            .arg(admitted));
    CHECK(office.Press("P1", "btnPrevzit").contains("V případě kladného rozhodnutí") == (*admitted == 'A'));
  }
  CHECK(office.House.Value("select UPREZKUM from PRIHLASKA where UIDENT = 801") == "A");
}

TEST_CASE("filing office: what the rectorate has decided about a former appeal is not to be changed for a new one") {
  Inbox office;
  // A former appeal that was handed over and has a row in UPREZKUM which is published and not
  // invalid, so the decision on it is no longer the faculty's to touch.
  office.House.Run(R"(
    delete from UPREZKUM; update PRIHLASKA set UVPRPREZKUM = 'M', UPREZKUMPREDAN = 'A' where UIDENT = 801;
    insert into UPREZKUM (UPID, UPUIDENT, UPSKR, UPNEPLATNY, UPZRUSENOVPR, UPZVEREJNIT) values (7, 801, '2027', 'N', 'A', 'A'))");
  office.Receive("P1", "TEVORODVOLANI");
  const QString said = office.Press("P1", "btnPrevzit");
  CHECK(said.contains("O novém odvolání kontaktujte VESK."));
  // The clerk is sent to somebody else and must not be told to set a result himself.
  CHECK_FALSE(said.contains("nastavte"));
}

TEST_CASE("filing office: an appeal whose takeover was interrupted is finished by the next one") {
  Inbox office;
  office.Receive("P1", "TEVORODVOLANI");
  // Handing over is refused although everything before it succeeds, so the request and its
  // attachment are stored while P1 still waits in the inbox.
  office.Service.Refuse("DokumentPostoupeniZadostRequest");
  office.Press("P1", "btnPrevzit");
  // Two places at which a takeover can break off: the request has neither number nor attachment,
  // or the attachment is there without its link to the document. The handover stays refused in
  // both rounds, so P1 can be pressed again each time.
  for (const char* interrupted : { "delete from UPPRILOHA where UPUIDENT = 801; update UZADOSTI set CJZ = null",
                                   "update UPPRILOHA set UPSPSLPODID = null where UPUIDENT = 801" }) {
    CAPTURE(QString(interrupted));
    office.House.Run("update PRIHLASKA set UPREZKUM = 'N', UPDPRIJETI = null where UIDENT = 801;" +
                     QString(interrupted));
    CHECK(office.Press("P1", "btnPrevzit").contains("nepodařilo předat"));
    // The number itself is not fixed, hence nvl2 only tells that there is one. The join gives a
    // row for each attachment, so a file that was added twice would appear as a second group after
    // the slash and fail the comparison.
    CHECK(office.House
              .Rows("select TYP, nvl2(CJZ, 'numbered', null), UPPAPLIKACE, UPSPSLPODID, UPREZKUM, UPDPRIJETI"
                    " from PRIHLASKA a join UZADOSTI z on z.UIDENT = a.UIDENT join UPPRILOHA on UPZADOST = z.ID")
              .join('/') == "P|numbered|ODVROZ|P1|A|2026-12-18 00:00:00");
  }
}

TEST_CASE("filing office: two clerks who finish an interrupted takeover together give it its file once") {
  Inbox office;
  office.Receive("P1", "TEVORODVOLANI");
  office.Service.Refuse("DokumentPostoupeniZadostRequest");
  office.Press("P1", "btnPrevzit");
  office.House.Run("delete from UPPRILOHA where UPUIDENT = 801");
  // The colleague's press is tied to the insert of the attachment, the point where two clerks
  // could each add a file. He has to be told that the record is open elsewhere, and one row has to
  // remain.
  Colleague other(office.House, "insert into UPPRILOHA",
                  [&] { return office.Press("P1", "btnPrevzit").toStdString(); });
  office.Press("P1", "btnPrevzit");
  CHECK(other.Answer().c_str() == doctest::Contains("P1 - Záznam má právě otevřený jiný uživatel"));
  CHECK(office.House.Value("select count(*) from UPPRILOHA where UPUIDENT = 801") == "1");
}

TEST_CASE("filing office: an appeal that a colleague is just taking over gets its file once") {
  Inbox office;
  // Unlike in the test above nothing has been begun before, so the record must be held from the
  // very first takeover, not just while an old one is being finished.
  office.Receive("P1", "TEVORODVOLANI");
  Colleague other(office.House, "insert into UPPRILOHA",
                  [&] { return office.Press("P1", "btnPrevzit").toStdString(); });
  office.Press("P1", "btnPrevzit");
  CHECK(other.Answer().c_str() == doctest::Contains("P1 - Záznam má právě otevřený jiný uživatel"));
  CHECK(office.House.Value("select count(*) from UPPRILOHA where UPUIDENT = 801") == "1");
}

TEST_CASE("filing office: what the service refuses leaves no request behind") {
  Inbox office;
  office.Receive("P1", "TEVORODVOLANI");
  // The document does not get into the file, so the request is taken back and P1 waits as if
  // untouched. A refused handover is treated otherwise: there the request stays and is finished
  // later.
  office.Service.Refuse("DokumentVlozeniDoSpisu");
  office.Press("P1", "btnPrevzit");
  CHECK(office.House.Value("select count(*) from UZADOSTI where UIDENT = 801") == "0");
  CHECK(office.Waits("P1"));
}

TEST_CASE("filing office: without its file a request is not begun, and an appeal marks its application all the same") {
  Inbox office;
  office.Receive("P1", "PR-ZADOST");
  office.Receive("P2", "TEVORODVOLANI");
  office.Service.Refuse("SouborZadostRequest");
  // Does nothing but count. The request window must not open for a document whose file could not
  // be fetched, since the clerk would fill it in for nothing.
  const InWindow request("FormZadosti", [](TForm&) {});
  CHECK(office.Press("P1", "btnPrevzit").startsWith("P1 - Nepodařilo se zpracovat přílohy"));
  CHECK(request.Shown == 0);
  CHECK(office.Press("P2", "btnPrevzit").startsWith("P2 - Nepodařilo se zpracovat přílohy"));
  // An appeal needs no window and may not be lost, so its request and the mark on the application
  // are entered without the file. P2 waits on, and its attachment can still be completed by
  // another takeover.
  CHECK(office.House.Rows("select TYP, SPSLPODID from UZADOSTI where UIDENT = 801").join('/') == "P|P2");
  CHECK(office.House.Value("select UPREZKUM from PRIHLASKA where UIDENT = 801") == "A");
  CHECK(office.Waits("P1"));
  CHECK(office.Waits("P2"));
}

TEST_CASE("filing office: a document that is taken over already is only handed over") {
  Inbox office;
  office.Receive("P1", "PR-OSTATNI");
  const InWindow type("FOknoVyberHodnot", ChooseCertificate);
  {
    // For the length of this block the inner handler answers the window instead of the outer one,
    // so its showing is not counted in type.
    const InWindow meanwhile("FOknoVyberHodnot", [&](TForm& form) {  // a colleague is faster
      // The colleague's row appears while the type is being chosen, after the inbox has let the
      // document through. The takeover therefore has to look once more before it stores anything.
      office.House.Run(
          "insert into UPPRILOHA (UPPID, UPUIDENT, UPPAPLIKACE, UPSPSLPODID, UPSPSLPODZDROJ)"
          " values (77, 802, 'ZIV', 'P1', 'TmapEss')");
      ChooseCertificate(form);
    });
    CHECK(office.Press("P1", "btnPrevzit").contains("mezitím převzal jiný uživatel"));
    CHECK(office.House.Value("select count(*) from UPPRILOHA where UPPAPLIKACE = 'DSS' and UPUIDENT = 801") == "0");
    office.House.Run("delete from UPPRILOHA where UPPID = 77");
  }
  office.Service.Refuse("DokumentPostoupeniZadostRequest");
  CHECK(office.Press("P1", "btnPrevzit").contains("nepodařilo předat"));
  CHECK(office.Waits("P1"));
  // An empty answer lifts the refusal.
  office.Service.Refuse("DokumentPostoupeniZadostRequest", {});
  CHECK(office.Press("P1", "btnPrevzit").contains("už byl převzat"));
  CHECK_FALSE(office.Waits("P1"));
  // The dialog came up for the takeover whose handover failed, and not for the next press, which
  // found the attachment already there and only handed the document over.
  CHECK(type.Shown == 1);
  CHECK(office.House.Value("select count(*) from UPPRILOHA where UPSPSLPODID = 'P1'") == "1");

  TFDokumenty& documents = *FUchazec->FDokumenty;
  REQUIRE(documents.qPriloha.Locate({ "SPSLPODIDP" }, { "P1" }));
  documents.btnVratitNaPodat.Click();  // from there it can be taken over again
  CHECK(office.Waits("P1"));
  office.Window.Said.Take();
  CHECK(office.Press("P1", "btnPrevzit") == "P1 - Převzetí záznamu ukončeno.");
  CHECK(type.Shown == 2);
}

TEST_CASE("filing office: an interrupted takeover of an attachment adds it once") {
  Inbox office;
  const InWindow type("FOknoVyberHodnot", ChooseCertificate);
  int attempts = 0;
  // Each round fails another statement of the takeover. The range is tied to how many statements
  // run before and during the storing, so a change to those moves it, and the count of attempts at
  // the end tells when it has moved away.
  for (int n = 38; n < 47; ++n) {  // from its row to its link
    const QString id = "P" + QString::number(n);
    office.Receive(id, "PR-OSTATNI");
    {
      // The failure ends with this block, so the second press below runs undisturbed.
      const FailingStatement failing(office.House, n);
      office.Press(id, "btnPrevzit");
    }
    // The takeover was completed in spite of the failed statement, and there is nothing to repeat.
    if (!office.Waits(id)) continue;
    ++attempts;
    office.Press(id, "btnPrevzit");
    CAPTURE(n);
    // Each document so far must have left exactly one row: 1 after n = 38, 9 after n = 46. A
    // repeated takeover that added its file again would make it one more.
    CHECK(office.House.Value("select count(*) from UPPRILOHA where UPUIDENT = 801") == QString::number(n - 37));
  }
  // At least five of the nine rounds must really have been interrupted, otherwise the test would
  // pass without having tried anything.
  CHECK(attempts > 4);
}

TEST_CASE("filing office: an approved document that goes back there proves nothing any more") {
  Inbox office;
  // Makes 802 another application of the same person and DSS the one required attachment of 801.
  // Approving it therefore settles both columns at once, the supplied documents and the proof of
  // schooling.
  office.House.Run(R"(
    update PARAMS set PAUCHVZDELANIDLEPRILOH = 'A'; update TYPYPRILOH set SPOLFAKDRUH = 'T' where KOD = 'DSS';
    update PRIHLASKA set UDRUH = 'B', UOIDENT = (select UOIDENT from PRIHLASKA where UIDENT = 801) where UIDENT < 803;
    delete from FDOP2PRILOHY; insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) select UFID, 'DSS', '1' from PRIHLASKA where UIDENT = 801)");
  RecordsServiceInUse::ReloadParameters();
  office.Receive("P1", "PR-OSTATNI");
  const InWindow type("FOknoVyberHodnot", ChooseCertificate);
  office.Press("P1", "btnPrevzit");
  TFDokumenty& documents = *FUchazec->FDokumenty;
  const QString proven = "select UPODKLADY, UVZDELANI from PRIHLASKA where UIDENT = 801";
  documents.bSchval.Click();
  CHECK(office.House.Rows(proven).join("") == "A|A");
  office.House.Run("update PRIHLASKA set UVPRPREZKUM = 'D' where UIDENT = 801");  // it was granted on this condition
  documents.Reopen();
  // With D the return is refused: both columns stay A and P1 does not appear in the inbox. With X
  // it goes through, both fall to N and P1 waits again.
  for (const char* result : { "D", "X" }) {
    CAPTURE(QString(result));
    REQUIRE(documents.qPriloha.Locate({ "SPSLPODIDP" }, { "P1" }));
    documents.btnVratitNaPodat.Click();
    CHECK(office.House.Rows(proven).join("") == (*result == 'D' ? "A|A" : "N|N"));
    CHECK(office.Waits("P1") == (*result == 'X'));
    // Lifts the condition for the next round, in which the same document must be allowed to go.
    office.House.Run("update PRIHLASKA set UVPRPREZKUM = 'X' where UIDENT = 801");
    documents.Reopen();
  }
  // As with its cancellation, the copy in his other application is rejected.
  CHECK(office.House.Rows("select UPUIDENT, UPSCHVALENO from UPPRILOHA where UPPAPLIKACE = 'DSS'").join(' ') ==
        "802|Z");
}

TEST_CASE("filing office: a document that was cancelled by mistake is the same one afterwards") {
  Inbox office;
  office.Receive("P1", "PR-OSTATNI");
  const InWindow type("FOknoVyberHodnot", ChooseCertificate);
  office.Press("P1", "btnPrevzit");
  // The key and the service's number show that it is the same row and not a new one with the same
  // content.
  const QString stored = "select UPPID, UPSPSLCJ, UPSTORNO from UPPRILOHA where UPSPSLPODID = 'P1'";
  const QStringList before = office.House.Rows(stored);
  TFDokumenty& documents = *FUchazec->FDokumenty;
  REQUIRE(documents.qPriloha.Locate({ "SPSLPODIDP" }, { "P1" }));
  documents.bZrus.Click();
  // Without this the last check would also hold if neither click had done anything.
  CHECK(office.House.Rows(stored) != before);
  documents.bZrus.Click();
  CHECK(office.House.Rows(stored) == before);
}

TEST_CASE("filing office: a document that goes back there is not cancelled when the service fails meanwhile") {
  Inbox office;
  office.Receive("P1", "TEVORODVOLANI");
  office.Press("P1", "btnPrevzit");
  TFDokumenty& documents = *FUchazec->FDokumenty;
  // Sends P1 back while the service misbehaves. Whatever fails, the document must end up unsettled
  // in the service. The fault is lifted at the end so that it does not reach the step that
  // follows.
  const auto goBack = [&](PartnerFault fault, int count, int spared) {
    office.Service.Server.Fail(fault, count, spared);
    documents.Reopen();
    REQUIRE(documents.qPriloha.Locate({ "SPSLPODIDP" }, { "P1" }));
    documents.btnVratitNaPodat.Click();
    office.Service.Server.Fail(PartnerFault::None);
    INFO(office.Window.Said.Take());
    CHECK(office.Service.Document("P1")["StavDokumentu"] == "nevyřízen");
  };
  goBack(PartnerFault::ServerError, 2, 0);  // nobody knows whether it is settled
  // Settles the document once more, so that the next attempt has a settlement to revoke.
  REQUIRE(SettleSpslDocument({ "Černá Eva", "801" }, { "P1", "TmapEss" }));
  goBack(PartnerFault::TimeOut, 1, 1);  // the settlement is revoked, and nobody hears of it
  CHECK_FALSE(office.Waits("P1"));
  goBack(PartnerFault::TimeOut, 1, 1);  // it leaves the file, and the service refuses to take it out once more
  CHECK(office.Waits("P1"));

  for (const char* state : { "", "Nevyrizen" }) {  // untold, or told in another way
    office.Service.Receive("P2", {}, "sken", { { "StavDokumentu", state } });
    // A document without a state is not taken for an unsettled one and the call reports failure;
    // the spelling without accents is accepted. In neither case is the state rewritten.
    CHECK(RevokeSpslSettlement({ "Černá Eva", "801" }, { "P2", "TmapEss" }).Ok == (*state != '\0'));
    CHECK(office.Service.Document("P2")["StavDokumentu"] == state);
  }
}

TEST_CASE("filing office: rows of an earlier answer do not stay when the service or the database fails") {
  Inbox office;
  office.Receive("P1", "PR-OSTATNI");
  FUchazec->MNezpracovanaPodatelna.OnClick(nullptr);
  TForm& inbox = *FindForm("FormSPSLPodatelna");
  Dataset& rows = *Named<DataGrid>(inbox, "strngrdPodatelna").Data();
  const auto refresh = [&] { return ErrorsShown([&] { Click(inbox, "btnObnovit"); }); };
  CHECK(rows.Count() == 1);
  // Without this table the query of the list fails. The row that was read before has to disappear,
  // or a clerk would work with an outdated list.
  office.House.Run("alter table REFERENT rename to AWAY");
  CHECK(refresh() != "");
  CHECK(rows.Empty());
  office.House.Run("alter table AWAY rename to REFERENT");
  CHECK(refresh() == "");
  // The list has recovered and holds a row again, which the refused service request below must
  // clear in its turn.
  CHECK(rows.Count() == 1);
  office.Service.Refuse("PrideleneSeznamRequest");
  CHECK(refresh().starts_with("Seznam nezpracované podatelny se nepodařilo"));
  CHECK(rows.Empty());
}

TEST_CASE("filing office: nothing is entered that the role may not enter") {
  Inbox office;
  CurrentRights.akPrichoziDok = false;
  CurrentRights.akUchPrezk = 0;
  CurrentRights.URec[tbNUCHA] = 1;
  // The four kinds take different ways through the takeover, and each has to stop at the rights.
  // The type serves as the ID, too, so the documents stay apart.
  for (const QString type : { "PR-ZADOST", "PR-OSTATNI", "TEVORODVOLANI", "TEVOR-PRIHLASKA" }) {
    CAPTURE(type);
    office.Receive(type, type);
    CHECK(office.Press(type, "btnPrevzit").contains("Nemáte právo převzít"));
    CHECK(office.Waits(type));
  }
  CHECK(office.House.Value("select count(*) from UZADOSTI where UIDENT = 801") == "0");
}

TEST_CASE("filing office: of the sender's applications the newest stands first, for an appeal the one decided about") {
  // The sender now has two applications, of which only 801 carries a day of decision.
  TestHouse house(kApplications + R"(; update PRIHLASKA set UOIDENT = 811 where UIDENT = 802;
                                     update PRIHLASKA set UDROZH = date '2026-12-01' where UIDENT = 801)");
  const ApplicantWindow window;
  const InWindow person("FSPSLPodatelnaFiltrUS", [](TForm& form) { Click(form, "btnOK"); });
  // The picker is confirmed as it opens, so the record is the one that stood first: the newer 802
  // for an ordinary document, 801 for an appeal because a decision was made about it.
  CHECK(PickInboxPerson({ .Sender = { .Surname = "Černá" } })->Record == 802);
  CHECK(PickInboxPerson({ .Type = "TEVORODVOLANI", .Sender = { .Surname = "Černá" } })->Record == 801);
}

TEST_CASE("filing office: OK right after a name was typed searches for it and does not take who stood there") {
  TestHouse house(kApplications);
  const ApplicantWindow window;
  const InWindow person("FSPSLPodatelnaFiltrUS", [](TForm& form) {
    Named<TEdit>(form, "edtPrijmeni").SetFocus();
    Press("Ctrl+A");
    Type("Čern");
    // The first OK only searches for the name typed and keeps the window open, hence mrNone; the
    // second takes the person found. Had the first one closed it, the applicant of 803, who stood
    // there before, would have been returned instead of 801.
    for (const int result : { mrNone, mrOk }) {
      Click(form, "btnOK");
      CHECK(form.ModalResult == result);
    }
  });
  CHECK(PickInboxPerson({ .Sender = { .Surname = "Zelený" }, .Application = 803 })->Record == 801);
}

TEST_CASE("filing office: documents go back, or out") {
  Inbox office;
  for (const char* id : { "P1", "P2" }) office.Receive(id, "PR-OSTATNI");
  office.Press("P1", "btnVratit");
  CHECK(office.Service.Document("P1")["VlastniKdo"] == "-1");
  office.Press("P2", "btnVyradit");
  CHECK(office.Service.Document("P2")["TypDokumentu"] == "NP_OUT");
  // A returned document keeps its place in this inbox although its owner has changed, while one
  // that was put out no longer appears.
  CHECK(office.Waits("P1"));
  CHECK_FALSE(office.Waits("P2"));
}

TEST_CASE("filing office: several documents become attachments and a request, each under its own application") {
  Inbox office;
  office.Receive("P1", "PR-OSTATNI");
  office.Receive("P2", "PR-ZADOST");
  const InWindow type("FOknoVyberHodnot", ChooseCertificate);
  CHECK(office.Press("P1", "btnPrevzit") == "P1 - Převzetí záznamu ukončeno.");
  CHECK(office.House
            .Rows("select UPPAPLIKACE, UPSPSLPODID from UPPRILOHA where UPUIDENT = 801 and UPSPSLPODID is not null")
            .join('/') == "DSS|P1");

  const InWindow request("FormZadosti", [](TForm& form) {
    Fill(form, "EditTYP", "N");
    Click(form, "btnOK");
  });
  office.House.Run(
      "update PRIHLASKA set USPIS = 'U' where UIDENT = 801");  // what comes to a closed file is entered, too
  // The head of a family is its own parent, so the condition leaves it out and counts the files
  // under it.
  const QString files = "select count(*) from UPPRILOHA where UPSPSLPODID = 'P2' and UPPID <> UPPARENT";
  office.Service.Refuse("DokumentPostoupeniZadostRequest");
  // The handover fails after the file was stored. The row is then removed by hand, and the next
  // press has to notice the gap, fill it and say so, without opening a second request.
  CHECK(office.Press("P2", "btnPrevzit").contains("nepodařilo předat"));
  CHECK(office.House.Value(files) == "1");
  office.House.Run("delete from UPPRILOHA where UPSPSLPODID = 'P2' and UPPID <> UPPARENT");  // as if interrupted
  office.Service.Refuse("DokumentPostoupeniZadostRequest", {});
  CHECK(office.Press("P2", "btnPrevzit") == "P2 - Doplněny přílohy. Převzetí záznamu ukončeno.");
  CHECK(office.House.Value(files) == "1");
  CHECK(office.House.Rows("select TYP, SPSLPODID from UZADOSTI where UIDENT = 801").join('/') == "N|P2");
  // The attachment has passed to the clerk whose number was set up in the fixture, whereas the
  // document of the request has no owner left.
  CHECK(office.Service.Document("P1")["VlastniKdo"] == "90000002");
  CHECK(office.Service.Document("P2")["VlastniKdo"].isEmpty());
}

TEST_CASE("filing office: a request that goes back there leaves the better scan that the office has added") {
  Inbox office;
  office.Receive("P1", "PR-ZADOST");
  const InWindow request("FormZadosti", [](TForm& form) {
    Fill(form, "EditTYP", "N");
    Click(form, "btnOK");
  });
  office.Press("P1", "btnPrevzit");
  // Adds a scan to the request that did not come from the filing office and heads a family of its
  // own, and a copy of the request under 802 that points to it by IDRODIC.
  office.House.Run(R"(
    insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPNAZEVS, UPPTYPS, UPZADOST, UPPARENT)
    select 7000, 801, '2027', 'NTPZ', 'lepsi', 'pdf', ID, 7000 from UZADOSTI where UIDENT = 801;
    insert into UZADOSTI (ID, UIDENT, TYP, IDRODIC) select 7000, 802, 'N', ID from UZADOSTI where UIDENT = 801)");
  TFDokumenty& documents = *FUchazec->FDokumenty;
  // While the added scan is valid, the scan, the request and the link of the copy must remain. In
  // the second round it is cancelled, nothing holds the request any more, and all three are gone.
  for (const char* cancelled : { "", "T" }) {
    office.House.Run(QString("update UPPRILOHA set UPSTORNO = '%1' where UPPID = 7000").arg(cancelled));
    documents.Reopen();
    REQUIRE(documents.qPriloha.Locate({ "SPSLPODIDP" }, { "P1" }));
    documents.btnVratitNaPodat.Click();
    CAPTURE(office.Window.Said.Take());
    const QString left = *cancelled ? "0" : "1";
    CHECK(office.House.Value("select count(*) from UPPRILOHA where UPPID = 7000") == left);
    CHECK(office.House.Value("select count(*) from UZADOSTI where UIDENT = 801") == left);
    // Counts the links and not the rows, because count passes over null.
    CHECK(office.House.Value("select count(IDRODIC) from UZADOSTI where UIDENT = 802") == left);  // a copy
  }
}

TEST_CASE("filing office: an application begins a new one, which gets its file and the document") {
  Inbox office;
  office.Receive("P1", "TEVOR-PRIHLASKA");
  const InWindow number("FRC", [](TForm& form) {
    Fill(form, "eRC", "0553150004");
    Click(form, "BOK");
  });
  const InWindow person("FStudos", [](TForm& form) {
    for (const auto& [column, value] : std::map<QString, QString>{ { "OULICE", "Nová" },
                                                                   { "OCPORI", "1" },
                                                                   { "OMESTO", "Zkušebov" },
                                                                   { "OPSC", "90010" },
                                                                   { "OKROK", "9001" },
                                                                   { "OOBEC", "900001" },
                                                                   { "ORSTAT", "203" } })
      FStudos->QOsoba[column].Set(value);
    Click(form, "BOK");
  });
  QTimer user;
  // Press does not return before the new application is finished, so the input comes from a timer
  // that fires in between. It waits until the application is being edited.
  QObject::connect(&user, &QTimer::timeout, [&] {
    if (!FUchazec->Editing()) return;
    // Stops first, so that events handled while saving cannot start the same input again.
    user.stop();
    FUchazec->QUcha1["UICO"].Set("900000010");
    FUchazec->QUcha1["URMAT"].Set("2027");
    office.House.Run(  // a colleague was faster, and gives it back
        "insert into UPPRILOHA (UPPID, UPUIDENT, UPSPSLPODID, UPSPSLPODZDROJ) values (7000, 802, 'P1', 'TmapEss')");
    // The first save is refused because the document now belongs to 802, and the edit must survive
    // it with what was typed. After the colleague's row is gone the same click succeeds.
    FUchazec->BUchaPostRefresh.Click();
    CHECK(FUchazec->Editing());
    office.House.Run("delete from UPPRILOHA where UPPID = 7000");
    FUchazec->BUchaPostRefresh.Click();
  });
  user.start(50);
  // Global presets for the new application, emptied again below so that later tests do not inherit
  // them.
  LastApplicationPresets = { .Fid = "1" };
  const QString said = office.Press("P1", "btnPrevzit");
  CHECK(said.contains("mezitím převzal jiný uživatel"));
  CHECK(said.endsWith("P1 - Převzetí záznamu ukončeno."));
  LastApplicationPresets = {};
  // The test data end with 804, so a higher number is the application just made. Its day 1812 is
  // that of the document, and it has its number, its file and the PRIHL attachment linked to P1.
  CHECK(office.House
            .Rows(R"(select OPRIJMENI, OJMENO, USPIS, UPSPSLPODID, UPPAPLIKACE, to_char(UDPRIHL, 'DDMM')
                       from PRIHLASKA, OSOBA, UPPRILOHA
                      where UIDENT > 804 and UCJ is not null and OIDENT = UOIDENT and UPUIDENT = UIDENT)")
            .join('/') == "Černá|Eva|O|P1|PRIHL|1812");  // received three days ago
  CHECK_FALSE(office.Waits("P1"));
}
