/*
 * Drives the request window with no user present: a scripted handler types values into the row
 * behind the window, presses OK and cancels a window that stays open, after which the tests read
 * messages and tables back. Office brings together the database, the collected messages and that
 * script, and its Record hands on what RecordRequest returns, which the tests expect to be the id
 * of the saved request, or 0. AtModal and AtDialog are shared globals, so whoever sets them
 * empties them again. Within a test, later steps build on the rows left by earlier ones, so their
 * order matters.
 */
#include "domain/requests/request_window.h"

#include "all_or_nothing.h"
#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "domain/applicants/file_registration.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/stored_pdfs.h"
#include "records_service_in_use.h"
#include "shell/faculty_parameters.h"
#include "shell/program_variant.h"
#include "shell/session_registration.h"
#include "shown_messages.h"

namespace {

// Application 3 has an appeal at the rectorate; 1 heads a request whose copy application 4 holds.
const QString kRequests = R"(
  update UZADOSTI set VYSLEDEKPR = 'X', PREZKUM = 'N', PREDANO = 'N';
  update UPREZKUM set UPCJ = 'UZ/P3-1/2026', UPDPRIJETI = date '2026-12-15';
  insert into UZADOSTI (ID, UIDENT, TYP, IDRODIC, VYSLEDEKZ, CJZ, DZADOST) values (21, 4, 'N', 2, 'X', 'UZ/P4-1/2026', sysdate);
  insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPTYPS, UPPNAZEVS, UPZADOST) values (91, 3, '2027', 'ODVROZ', 'pdf', 'odvolani', 1);
  insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPTYPS, UPPNAZEVS, UPZADOST) values (92, 3, '2027', 'ZIV', 'pdf', 'zivotopis', 1))";

using Typed = std::vector<std::pair<QString, QVariant>>;

// House comes first among the members, so the database with the rows of kRequests exists before
// the constructor body runs, and it is destroyed after Said.
struct Office {
  TestHouse House{ kRequests };
  ShownMessages Said;

  // The answers are what the script replies to questions of the program. One "Ano" is enough for
  // tests that confirm several questions in turn; a test that has to refuse first passes "Ne" and
  // then "Ano".
  explicit Office(const QStringList& answers = { "Ano" }) : Said(answers) {
    // The argument is an assignment: it sets the global RunningProgram to 'U' and passes that same
    // value on, so the two cannot differ.
    ChooseVariant(RunningProgram = 'U');
    LoadCodeListMetadata("TUCHAZEC");
  }
  // Sets 'S' outright and does not restore what was there before. Without it, later tests in the
  // same process would run with the 'U' variant.
  ~Office() { ChooseVariant(RunningProgram = 'S'); }

  // Fills the columns and presses &OK; a window that stays open after that is left by &Návrat.
  int Record(const RequestToRecord& request, const Typed& typed, const QString& scan = {}) {
    // With an empty scan the handler returns false and leaves the dialog without a chosen file.
    // The cast is unchecked, so a dialog shown during Record must really be a FileDialog.
    AtDialog = [scan](CommonDialog& dialog) {
      static_cast<FileDialog&>(dialog).FileName = scan;
      return !scan.isEmpty();
    };
    // Captures by reference, which holds because the handler runs while RecordRequest is still on
    // the stack and is emptied before Record returns.
    AtModal = [&](TForm& form) {
      // The row is reached through the data source of one known control, so values go straight
      // into the dataset and not through the edit fields. The names EditCJZ, btnOK, chkPripojitPDF
      // and btnPripojitPDF must therefore stay as they are in the form.
      Dataset& row = *dynamic_cast<TDBEdit*>(form.FindComponent("EditCJZ"))->Source()->Data();
      const auto press = [&](const char* button) { dynamic_cast<TButton*>(form.FindComponent(button))->Click(); };
      for (const auto& [column, value] : typed) row[column].Set(value);
      // The box is ticked before the button is pressed, and the file dialog that follows is
      // answered by AtDialog above.
      if (!scan.isEmpty()) {
        dynamic_cast<TCheckBox*>(form.FindComponent("chkPripojitPDF"))->SetChecked(true);
        press("btnPripojitPDF");
      }
      press("btnOK");
      // A result other than mrNone means that OK has closed the window. Left is then not touched
      // and still holds the text of an earlier call, so it is worth reading only after a refused
      // save.
      if (form.ModalResult != mrNone) return;
      // Read before the window is cancelled, while the row still holds what was typed.
      Left = row["ODUVODNENIZ"].Text();
      form.ModalResult = mrCancel;
    };
    const int id = RecordRequest(request);
    // Both handlers refer to this one call, the modal one even to its local variables, so they
    // must be gone before the function returns.
    AtModal = {};
    AtDialog = {};
    return id;
  }
  QString Left;  // the reasons that stood in the window when it was left
};

}  // namespace

TEST_CASE("a request is entered with its scan, and one that came earlier keeps its own number") {
  Office office;
  // No Id is given, which asks for a new request; the later calls with an Id change an existing
  // one.
  const int id =
      office.Record({ .Application = 1 }, { { "TYP", "U" }, { "CJZ", "UZ/9/2026" }, { "DZADOST", "20.12.2026" } },
                    FileWith(PdfSaying("žádost"), "zadost.pdf"));
  CHECK(office.Said.Take().starts_with("Žádost byla úspěšně založena."));
  // 21 is the highest id among the three requests of the fixture (1, 2 and 21), so a larger one
  // proves that a row was added.
  REQUIRE(id > 21);
  // Only TYP, CJZ and DZADOST were typed. The X, the two N and the user's id must come from the
  // save itself.
  CHECK(office.House.Rows("select UIDENT, TYP, CJZ, VYSLEDEKZ, PREZKUM, VADADUVODY, KDO from UZADOSTI where ID = " +
                          QString::number(id)) == QStringList{ "1|U|UZ/9/2026|X|N|N|" + CurrentUserId });
  // The case expression yields 1 when the attachment is its own parent, so "UPPZ|pdf||1" means a
  // PDF that heads its own chain and has an empty UPSTORNO.
  CHECK(office.House.Rows("select UPPAPLIKACE, UPPTYPS, UPSTORNO, case when UPPID = UPPARENT then 1 end from UPPRILOHA"
                          " where UPZADOST = " +
                          QString::number(id)) == QStringList{ "UPPZ|pdf||1" });

  // Request 2 of the same application gets a new number. The new request must keep UZ/9/2026, and
  // the copy 21 must keep UZ/P4-1/2026, since numbers are not passed on to copies.
  CHECK(office.Record({ .Application = 1, .Id = 2 }, { { "CJZ", "UZ/8/2026" } }) == 2);
  CHECK(office.House.Rows("select ID, CJZ from UZADOSTI where UIDENT = 1 order by ID") ==
        QStringList{ "2|UZ/8/2026", QString("%1|UZ/9/2026").arg(id) });
  CHECK(office.House.Value("select CJZ from UZADOSTI where ID = 21") == "UZ/P4-1/2026");
}

TEST_CASE("a request that lacks something stays in the window, and nothing is stored") {
  Office office;
  // A result is typed without its day, and the number and the day of receipt are missing too.
  // These three must be named, while the reasons, which were filled in, must not be.
  CHECK(office.Record({ .Application = 1 }, { { "TYP", "U" }, { "VYSLEDEKZ", "S" }, { "ODUVODNENIZ", "napsáno" } }) ==
        0);
  const QString said = QString::fromStdString(office.Said.Take());
  for (const char* item : { "Č.j. žádosti", "Žádost obdržena", "Datum výsledku žádosti" }) CHECK(said.contains(item));
  CHECK_FALSE(said.contains("Odůvodnění"));
  CHECK(office.Left == "napsáno");
  // Still the three requests of the fixture: the refused save has added none.
  CHECK(office.House.Value("select count(*) from UZADOSTI") == "3");
}

TEST_CASE("a premature appeal is refused, and the refusal can be taken back") {
  Office office;
  // Gives application 3 a day of appeal to lose, so that the empty value expected below is a
  // change and not the starting state.
  office.House.Run("update PRIHLASKA set UPDPRIJETI = date '2026-12-15' where UIDENT = 3");
  const QString state = "select VYSLEDEKZ, ODUVODNENIZ, DVYSLEDEKZ from UZADOSTI where ID = 1";
  // Only the premature mark is typed. The refusal, its reason and its day are filled in by the
  // save.
  CHECK(office.Record({ .Application = 3, .Id = 1 }, { { "VADAPREDODV", "A" } }) == 1);
  CHECK(office.House.Rows(state) == QStringList{ "Z|předčasné odvolání|2026-12-21 00:00:00" });
  const QString appealed = "select UPREZKUM, trunc(UPDPRIJETI) from PRIHLASKA order by UIDENT";
  // One entry for each application from 1 to 4, as mark and day. The third has lost its day, and
  // the others are unchanged.
  CHECK(office.House.Rows(appealed) == QStringList{ "N|", "N|", "N|", "N|" });
  CHECK(office.House.Value("select UPDPRIJETI from UPREZKUM") == "");
  // Attachment 91 is the appeal and gets V; 92 is a CV of the same application and must stay as it
  // was.
  CHECK(office.House.Rows("select UPSTORNO from UPPRILOHA where UPUIDENT = 3 order by UPPID") ==
        QStringList{ "V", "" });

  // Taking the mark back undoes all of it: the result returns to X, reason and day are emptied,
  // the application counts as appealed again and attachment 91 loses its V.
  CHECK(office.Record({ .Application = 3, .Id = 1 }, { { "VADAPREDODV", "N" } }) == 1);
  CHECK(office.House.Rows(state) == QStringList{ "X||" });
  // The expected day is read from the request itself, so the check does not depend on the date in
  // the fixture; trunc drops the time of day.
  const QString received = office.House.Value("select trunc(DZADOST) from UZADOSTI where ID = 1");
  CHECK(office.House.Rows(appealed) == QStringList{ "N|", "N|", "A|" + received, "N|" });
  CHECK(office.House.Rows("select UPSTORNO from UPPRILOHA where UPUIDENT = 3 order by UPPID") == QStringList{ "", "" });

  office.House.Run(R"(
    insert into UZADOSTI (ID, UIDENT, TYP, CJZ, DZADOST, VYSLEDEKZ)
    select 30, UIDENT, TYP, 'VQVESK/30', DZADOST, 'X' from UZADOSTI where ID = 1)");
  // The rectorate's own record is the same appeal; what the filing office brings mends the first one.
  for (const auto& [source, whilePremature] : { std::pair("null", QString("N|")), { "'P2'", "A|" + received } }) {
    office.House.Run(QString("update UZADOSTI set SPSLPODID = %1 where ID = 30").arg(source));
    // "A" goes first, so "N" has something to restore, and the 'P2' round starts with application
    // 3 marked as appealed.
    for (const auto& [premature, mark] : { std::pair("A", whilePremature), { "N", "A|" + received } }) {
      CHECK(office.Record({ .Application = 3, .Id = 30 }, { { "VADAPREDODV", premature } }) == 30);
      // Index 2 is application 3, as the rows are ordered by UIDENT from 1.
      CHECK(office.House.Rows(appealed)[2] == mark);
    }
  }
  office.House.Run("update PARAMS set PASPSLPOVOLZADOSTP = 'A'");
  // The parameters are held in memory, so a change in PARAMS takes effect only after loading them
  // again.
  LoadFacultyParams();
  const Typed early{ { "TYP", "P" }, { "CJZ", "UZ/31/2026" }, { "DZADOST", "20.12.2026" }, { "VADAPREDODV", "A" } };
  // A new appeal that is premature from the start gets an id above 30, the highest so far, and
  // must not mark application 2 as appealed at all.
  CHECK(office.Record({ .Application = 2 }, early, FileWith(PdfSaying("odvolání"), "odvolani.pdf")) > 30);
  CHECK(office.House.Rows(appealed)[1] == "N|");
}

TEST_CASE("an appeal that was withdrawn in the application stays withdrawn when its request gets its result") {
  Office office;
  // Application 3 has no appeal any more although its request 1 is one. Application 4 is marked,
  // to show that the save leaves other applications alone.
  office.House.Run(
      "update PRIHLASKA set UPREZKUM = 'N', UPDPRIJETI = null where UIDENT = 3;"
      "update PRIHLASKA set UPREZKUM = 'A' where UIDENT = 4; update PARAMS set PASPSLPOVOLZADOSTP = 'A'");
  LoadFacultyParams();
  const Typed withdrawn{ { "VYSLEDEKZ", "K" }, { "DVYSLEDEKZ", "20.12.2026" }, { "ODUVODNENIZ", "vzato zpět" } };
  CHECK(office.Record({ .Application = 3, .Id = 1 }, withdrawn) == 1);
  CHECK(office.House.Value("select VYSLEDEKZ from UZADOSTI where ID = 1") == "K");
  // Storing the result K must not bring the mark of application 3 back.
  CHECK(office.House.Rows("select UPREZKUM, UPDPRIJETI from PRIHLASKA order by UIDENT") ==
        QStringList{ "N|", "N|", "N|", "A|" });
}

TEST_CASE("the application follows when the day of an appeal that was entered by hand is put right") {
  Office office;
  // Both requests carry 10 November. Application 1 has 5 November as its day of appeal; the other
  // three have 10 November.
  office.House.Run(R"(
    update PARAMS set PASPSLPOVOLZADOSTP = 'A'; delete from UPREZKUM;
    update UZADOSTI set TYP = 'P', SPSLPODID = null, PREZKUM = 'A', DZADOST = date '2026-11-10', DPREZKUM = date '2026-11-10' where ID in (1, 2);
    update PRIHLASKA set UPREZKUM = 'A', UPDPRIJETI = decode(UIDENT, 1, date '2026-11-05', date '2026-11-10'))");
  LoadFacultyParams();
  // Application 3 held the same day as its request, so it moves to 10 December. Application 1 held
  // 5 November, which differs from the request's former day, so it stays. Applications 2 and 4
  // share the old day but not the request, and stay too.
  for (const auto& [application, request] : { std::pair(3, 1), { 1, 2 } })  // the other one has appealed before that
    CHECK(office.Record({ .Application = application, .Id = request }, { { "DZADOST", "10.12.2026" } }) == request);
  CHECK(office.House.Rows("select UIDENT, to_char(UPDPRIJETI, 'DD.MM.') from PRIHLASKA order by UIDENT") ==
        QStringList{ "1|05.11.", "2|10.11.", "3|10.12.", "4|10.11." });
  CHECK(office.House.Value("select to_char(DPREZKUM, 'DD.MM.') from UZADOSTI where ID = 1") == "10.12.");
}

TEST_CASE("an appeal is corrected with all that follows in the application, or not at all") {
  Office office;
  // Takes the place of the handler in Office::Record, because here the same edit is typed and
  // saved repeatedly within one open window.
  AtModal = [&](TForm& form) {
    auto& row = *dynamic_cast<Query*>(dynamic_cast<TDBEdit*>(form.FindComponent("EditCJZ"))->Source()->Data());
    // Starts from the stored row each time: Cancel drops what an earlier attempt left, Refresh
    // reads the row again and Edit opens it for the new value.
    const auto type = [&] {
      row.Cancel();
      row.Refresh();
      row.Edit();
      row["VADAPREDODV"].Set("A");
    };
    const auto save = [&] { dynamic_cast<TButton*>(form.FindComponent("btnOK"))->Click(); };
    // The lower bound guards against a check that passes because the save did hardly anything. The
    // handler sets no ModalResult itself, so the window is closed by a save that succeeds.
    CHECK(CheckAllOrNothing(office.House, { row, type, save }) > 5);
  };
  CHECK(RecordRequest({ .Application = 3, .Id = 1 }) == 1);
  AtModal = {};
  CHECK(office.House.Rows("select UPREZKUM from PRIHLASKA order by UIDENT") == QStringList{ "N", "N", "N", "N" });
}

TEST_CASE("copies of a request follow the original, and the original no copy") {
  Office office;
  const Typed granted{ { "VYSLEDEKZ", "S" }, { "DVYSLEDEKZ", "20.12.2026" }, { "ODUVODNENIZ", "doloženo" } };
  // Request 21 is the copy of request 2. A note written on the copy must not reach the original.
  CHECK(office.Record({ .Application = 4, .Id = 21 }, { { "POZNAMKAZ", "jen zde" } }) == 21);
  CHECK(office.House.Value("select POZNAMKAZ from UZADOSTI where ID = 2") == "");
  CHECK(office.Record({ .Application = 1, .Id = 2 }, granted) == 2);
  CAPTURE(office.Said.Take());
  // The result, its reason and even the original's empty note are passed on, so "jen zde" is gone
  // from 21. Each row keeps its own CJZ.
  CHECK(office.House.Rows(
            "select VYSLEDEKZ, VYSLEDEKN, ODUVODNENIZ, CJZ, POZNAMKAZ from UZADOSTI where ID in (2, 21) order by ID") ==
        QStringList{ "S|0|doloženo|UZ/P1-1/2026|", "S|0|doloženo|UZ/P4-1/2026|" });

  // The letter that was sent belongs to the copy alone; nothing is linked to request 2.
  office.House.Run(R"(
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, ID_ZADOSTI, KLADNEROZH, DATUMODESLANI) values (9, 4, 'ROZHNT', 21, 'A', sysdate);
    update UZADOSTI set IDPISEMNOSTZ = 9 where ID = 21)");
  CHECK(office.Record({ .Application = 1, .Id = 2 }, { { "VYSLEDEKZ", "K" } }) == 2);
  CHECK(office.Said.Take().starts_with("Rozhodnutí o žádosti už bylo odesláno."));  // that on the copy
  // "K9" is the new result joined to the id of the letter: the copy takes over the result but
  // keeps the link to its letter.
  CHECK(office.House.Value("select VYSLEDEKZ || IDPISEMNOSTZ from UZADOSTI where ID = 21") == "K9");
  CHECK(office.Record({ .Application = 1, .Id = 2 }, { { "TYP", "U" } }) == 2);
  CHECK(office.Said.Take() == "Rozhodnutí o žádosti už bylo odesláno. Opravdu chcete změnit její typ ?");
  // The copy can still be decided through its own application: S replaces the K that came from the
  // original.
  CHECK(office.Record({ .Application = 4, .Id = 21 }, granted) == 21);  // its own now
  CHECK(office.House.Value("select VYSLEDEKZ from UZADOSTI where ID = 21") == "S");
}

TEST_CASE("whoever grants a waiver of the fee hears that the admission stays stopped for it") {
  // Only the stop reason 'P' calls for the notice. With 'V' the application is stopped as well,
  // but the message must not end with the sentence about the fee.
  for (const char* reason : { "P", "V" }) {
    Office office;
    office.House.Run(QString("update UZADOSTI set TYP = 'R' where ID = 2;"
                             "update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A', UDUVODZASTAVENI = '%1' where UIDENT = 1")
                         .arg(reason));
    const Typed granted{ { "VYSLEDEKZ", "S" }, { "DVYSLEDEKZ", "20.12.2026" }, { "ODUVODNENIZ", "doloženo" } };
    CHECK(office.Record({ .Application = 1, .Id = 2 }, granted) == 2);
    // Comparing the two truth values lets one line demand the sentence for 'P' and forbid it for
    // 'V'.
    CHECK(office.Said.Take().ends_with("zastavené pro nezaplacený poplatek.") == (*reason == 'P'));
  }
}

TEST_CASE("whoever grants an appeal against a refused request hears that the request itself stays refused") {
  // The hint needs both conditions: another request of the application that was refused, and a
  // value in SPSLPODID. The second case has a granted request and the third has no such value, so
  // both stay silent.
  for (const auto& [refused, record, told] :
       { std::tuple("Z", "'POD1'", true), { "S", "'POD1'", false }, { "Z", "null", false } }) {
    Office office;
    office.House.Run(QString("update UZADOSTI set TYP = 'J', SPSLPODID = %1 where ID = 2;"
                             "insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (90, 1, 'U', '%2')")
                         .arg(record, refused));
    const Typed granted{ { "VYSLEDEKZ", "S" }, { "DVYSLEDEKZ", "20.12.2026" }, { "ODUVODNENIZ", "doloženo" } };
    CHECK(office.Record({ .Application = 1, .Id = 2 }, granted) == 2);
    CHECK((office.Said.Take().find("zůstává zamítnutá") != std::string::npos) == told);
  }
}

TEST_CASE("whoever takes a waived examination back hears that the others were invited meanwhile") {
  // The hint is due when somebody of the same field has an invitation and this applicant has none.
  // With "4" that holds; with "1, 4" the applicant is invited too; with "3" the only invited one
  // is in field BBIO.
  for (const char* invited : { "4", "1, 4", "3" }) {  // 3 applies for another field
    Office office;
    // Request 2 starts as a granted waiver, and all invitations are written afresh, so only the
    // listed applications have one.
    office.House.Run(
        QString("update UZADOSTI set TYP = 'U', VYSLEDEKZ = 'S', DVYSLEDEKZ = sysdate, ODUVODNENIZ = 'x'"
                " where ID = 2; delete from DORUCOVANI;"
                "update PRIHLASKA set UFAK = '90010', USKR = '2027', UOBOR = decode(UIDENT, 3, 'BBIO', 'BINF');"
                "insert into DORUCOVANI (UIDENT, TYPSOUBORU) select UIDENT, 'POZV' from PRIHLASKA"
                " where UIDENT in (%1)")
            .arg(invited));
    CHECK(office.Record({ .Application = 1, .Id = 2 }, { { "VYSLEDEKZ", "Z" } }) == 2);
    CHECK((office.Said.Take().find("nemá pozvánku") != std::string::npos) == (QString(invited) == "4"));
  }
}

TEST_CASE("a waiting letter that names the former day or type of a request is out of date") {
  Office office;
  // Letter 1 waits for request 2 and letter 2 for its copy. Letter 3 belongs to another request,
  // letter 4 has already been sent, and letter 5 is of another type.
  office.House.Run(R"(
    delete from DORUCOVANI; update UZADOSTI set DZADOST = date '2026-12-10' where ID = 2;
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, ID_ZADOSTI, KLADNEROZH) values (1, 1, 'ROZHNT', 2, 'N');
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, ID_ZADOSTI, KLADNEROZH) values (2, 4, 'ROZHNT', 21, 'N');
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, ID_ZADOSTI, KLADNEROZH) values (3, 3, 'ROZHNT', 1, 'N');
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, ID_ZADOSTI, KLADNEROZH, DATUMODESLANI) values (4, 1, 'ROZHNT', 2, 'N', sysdate);
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, ID_ZADOSTI, KLADNEROZH) values (5, 1, 'SDELPNR', 2, 'N'))");
  const QString letters = "select KLADNEROZH from DORUCOVANI order by ID";
  // A changed note alone must leave the letters as they are.
  CHECK(office.Record({ .Application = 1, .Id = 2 }, { { "POZNAMKAZ", "volal" } }) == 2);
  CHECK(office.House.Rows(letters) == QStringList{ "N", "N", "N", "N", "N" });
  CHECK(office.Record({ .Application = 1, .Id = 2 }, { { "DZADOST", "11.12.2026" } }) == 2);
  // X marks the waiting letters of request 2 and its copy. The letter of the other request and the
  // sent one keep their N.
  CHECK(office.House.Rows(letters) == QStringList{ "X", "X", "N", "N", "X" });

  // As ROZHUP the same letters are no longer outdated by a new day, only by a new type, which the
  // two saves below show in turn.
  office.House.Run("update DORUCOVANI set TYPSOUBORU = 'ROZHUP', KLADNEROZH = 'A'");
  CHECK(office.Record({ .Application = 1, .Id = 2 }, { { "DZADOST", "10.12.2026" } }) == 2);
  CHECK(office.House.Rows(letters) == QStringList{ "A", "A", "A", "A", "A" });
  CHECK(office.Record({ .Application = 1, .Id = 2 }, { { "TYP", "U" } }) == 2);
  CHECK(office.House.Rows(letters) == QStringList{ "X", "X", "A", "A", "X" });
}

TEST_CASE("a refusal that was marked as in legal force waits again when its request becomes an appeal") {
  Office office;
  // Letters 1 and 2 belong to the refused request and its copy. Letter 3 names no request but lies
  // in the same application, letter 4 names request 5, and letter 5 belongs to application 3.
  office.House.Run(R"(
    delete from DORUCOVANI;
    update UZADOSTI set VYSLEDEKZ = 'Z', VYSLEDEKN = '2', DVYSLEDEKZ = sysdate, ODUVODNENIZ = 'x' where ID in (2, 21);
    insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, ID_ZADOSTI, KLADNEROZH, PRAVNIMOC)
    values (1, 1, 'ROZHNT', 2, 'N', 'A'), (2, 4, 'ROZHNT', 21, 'N', 'A'), (3, 1, 'ROZHNT', null, null, 'A'),
           (4, 1, 'ROZHUP', 5, 'N', 'A'), (5, 3, 'ROZHNT', 1, 'N', 'A'))");
  const QString marks = "select PRAVNIMOC from DORUCOVANI order by ID";
  CHECK(office.Record({ .Application = 1, .Id = 2 }, { { "PREZKUM", "A" } }) == 2);
  // The refusal without a request number is reset along with the two linked ones; letters 4 and 5
  // keep their mark.
  CHECK(office.House.Rows(marks) == QStringList{ "N", "N", "N", "A", "A" });
  office.House.Run("update DORUCOVANI set PRAVNIMOC = 'A'");
  // PREZKUM is already A by now, so it is the change to an appeal that resets the marks, not every
  // save of one.
  CHECK(office.Record({ .Application = 1, .Id = 2 }, { { "POZNAMKAZ", "volal" } }) == 2);
  CHECK(office.House.Rows(marks) == QStringList{ "A", "A", "A", "A", "A" });
}

TEST_CASE("another result than the one that was sent is asked for") {
  // The value is pasted into the SQL as it stands, so "null" gives a sent letter without a link to
  // the request. It must lead to the same question.
  for (const QString request : { "2", "null" }) {  // the office has written it itself
    Office office({ "Ne", "Ano" });
    office.House.Run(R"(
      delete from DORUCOVANI where UIDENT = 1;
      update UZADOSTI set TYP = 'U', VYSLEDEKZ = 'Z', DVYSLEDEKZ = sysdate, ODUVODNENIZ = 'x' where ID = 2;
      insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, KDY, DATUMODESLANI, ID_ZADOSTI)
      values (1, 'ROZHUP', 'N', sysdate, sysdate, )" +
                     request + ")");
    const Typed granted{ { "VYSLEDEKZ", "S" } };
    // A note does not touch the result, so nothing is asked and the answer "Ne" is still there for
    // the next save.
    CHECK(office.Record({ .Application = 1, .Id = 2 }, { { "POZNAMKAZ", "x" } }) == 2);
    CHECK(office.Said.Take() == "");
    // "Ne" keeps the request from being saved, hence 0; the same values go through below once the
    // answer is "Ano".
    CHECK(office.Record({ .Application = 1, .Id = 2 }, granted) == 0);
    CHECK(QString::fromStdString(office.Said.Take()).contains("už bylo odesláno"));
    CHECK(office.Record({ .Application = 1, .Id = 2 }, granted) == 2);
    CHECK(office.House.Value("select VYSLEDEKZ from UZADOSTI where ID = 2") == "S");
  }

  // No letter is inserted here: for type Z the former approval alone is enough for the warning.
  Office office;
  office.House.Run(  // its approval goes by e-mail
      "update UZADOSTI set TYP = 'Z', VYSLEDEKZ = 'S', DVYSLEDEKZ = sysdate, ODUVODNENIZ = 'x' where ID = 2");
  CHECK(office.Record({ .Application = 1, .Id = 2 }, { { "VYSLEDEKZ", "Z" } }) == 2);
  CHECK(QString::fromStdString(office.Said.Take()).contains("už dostal e-mail o schválení"));
}

TEST_CASE("a request is not saved as what it was, nor for whom it was, before a colleague changed that") {
  Office office;
  // Differs from Office::Record in that it runs a statement between typing and OK, which puts a
  // colleague's change into the time the window is open.
  const auto save = [&](const RequestToRecord& request, const Typed& typed, const QString& meanwhile) {
    AtModal = [&](TForm& form) {
      Dataset& row = *dynamic_cast<TDBEdit*>(form.FindComponent("EditCJZ"))->Source()->Data();
      for (const auto& [column, value] : typed) row[column].Set(value);
      office.House.Run(meanwhile);
      dynamic_cast<TButton*>(form.FindComponent("btnOK"))->Click();
      // Cancels whatever OK did, so the 0 above does not prove a refusal by itself; the messages
      // and the table at the end do.
      form.ModalResult = mrCancel;
    };
    CHECK(RecordRequest(request) == 0);
    AtModal = {};
    return QString::fromStdString(office.Said.Take());
  };
  const Typed granted{ { "VYSLEDEKZ", "S" }, { "DVYSLEDEKZ", "20.12.2026" }, { "ODUVODNENIZ", "doloženo" } };
  // The type of the stored request changes while a result for the former type is being typed.
  CHECK(save({ .Application = 1, .Id = 2 }, granted, "update UZADOSTI set TYP = 'U' where ID = 2")
            .contains("změnil jiný uživatel"));
  const Typed appeal{ { "TYP", "P" }, { "CJZ", "UZ/9/2026" }, { "DZADOST", "20.12.2026" } };
  // Here the request is new and it is the application that changes: an appeal makes no sense for
  // an applicant who has been admitted meanwhile.
  CHECK(save({ .Application = 1 }, appeal, "update PRIHLASKA set UPRIJAT = 'A' where UIDENT = 1")
            .contains("uchazeč je přijat"));
  CHECK(office.House.Rows("select ID, VYSLEDEKZ from UZADOSTI order by ID") == QStringList{ "1|X", "2|X", "21|X" });
}

TEST_CASE("the records service numbers a new request, or the request is not there and the window keeps it") {
  Office office;
  RecordsServiceInUse service(office.House);
  RegisterDbSession();
  FeatureFlags.prepend("28007-0=A");
  // The applicant's file has to exist in the records service before a request can be entered into
  // it, so the test stops here if it cannot be created.
  REQUIRE_FALSE(
      CreateApplicantFile({ .Application = "1", .Person = "1000007", .StudyType = "B", .Year = "2027" }).isEmpty());
  service.Refuse("DokumentZalozeniRequest");
  // CJZ is left out on purpose, since the service is to supply it.
  const Typed typed{ { "TYP", "M" }, { "DZADOST", "20.12.2026" }, { "ODUVODNENIZ", "napsáno" } };
  const QString scan = FileWith(PdfSaying("žádost"), "zadost.pdf");
  CHECK(office.Record({ .Application = 1 }, typed, scan) == 0);
  CHECK(QString::fromStdString(office.Said.Take()).contains("nepodařilo se automaticky vyplnit"));
  CHECK(office.Left == "napsáno");
  CHECK(office.House.Value("select count(*) from UZADOSTI") == "3");

  // An empty second argument lifts the refusal set above, and the same request is tried again.
  service.Refuse("DokumentZalozeniRequest", {});
  const int id = office.Record({ .Application = 1 }, typed, scan);
  CAPTURE(office.Said.Take());
  REQUIRE(id > 0);
  const QString number = office.House.Value("select CJZ from UZADOSTI where ID = " + QString::number(id));
  CHECK(number == service.Document("ZADOST-90010-" + QString::number(id))["CisloJednaci"]);
  // The comparison above would also hold if both numbers were empty, so this has to be checked
  // separately.
  CHECK_FALSE(number.isEmpty());
}
