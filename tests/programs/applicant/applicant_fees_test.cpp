/*
 * Sets up applications and fees by SQL, works the commands of the applicant window or the fee
 * procedures on them, and reads the tables back to see which fees were shown, added, paid,
 * cancelled or moved. Each case joins its statements into one text for a TestHouse and opens the
 * window, if it needs one, after that. Later changes through house.Run go past the window, so a
 * case refreshes the list or reloads the parameters where a command has to notice them. Commands
 * are repeated or made to fail because a fee must be written once and completely, or not at all.
 */
#include "applicant_window.h"
#include "colleague.h"
#include "common/feature_switches.h"
#include "domain/applicants/applicant_procedures.h"
#include "domain/documents/output/external_generator.h"
#include "domain/fees/fee_tab_cells.h"
#include "failing_statement.h"
#include "programs/applicant/window/application_tabs.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "window_hand.h"

namespace {

// PAPOPLATKYPR = 'A' is what lets the admission fee be added; a case below sets it to null and
// expects no new fee.
const QString kWithoutFees = kApplications + "; delete from POPLATKY; update PARAMS set PAPOPLATKYPR = 'A'";

// Begins with a semicolon so that it can be appended to other statements. Whatever the state, the
// fee is 700 with nothing paid and SP1STAV 'S', so a case that needs a paid one has to update it.
QString Fee(int id, int application, const char* type, const char* state = "S", const char* arose = "2026-11-20") {
  return QString(R"(;
    insert into POPLATKY (ID, PIDENT, TYP, STAV, SP1STAV, CASTKA, ACASTKA, UHRAZENO, VZNIK, ASPLATNOST)
    values (%1, %2, '%3', '%4', 'S', 700, 700, 0, date '%5', date '2026-12-01'))")
      .arg(id)
      .arg(application)
      .arg(type, state, arose);
}

// 805 is an earlier application of the person of 801; its procedure was stopped.
const QString kStopped = R"(;
  insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, UOBOR, USKR, UZASTAVENEPRIJRIZ)
  values (805, 811, '90010', 1, 'B', 'BMAT', '2027', 'A'))";

// Goes straight to the handler of the command and passes the command as its sender. The hand for
// the window must be there before the handler runs.
void Run(TMenuItem& command) {
  const InWindow protocol("", [](TForm&) {});  // closes it
  command.OnClick(&command);
}

}  // namespace

TEST_CASE("the tab of fees shows those of the application in the present admission") {
  // Of the ten fees only 1 may show: 2 has the state O, 3 is of another application, 4 and 8 are
  // of other types, 5 arose a year earlier, 6 and 7 belong to 805, and 9 and 10 to a study.
  TestHouse house(
      kWithoutFees + kStopped + Fee(1, 801, "UPRIZ") + Fee(2, 801, "UPRIZ", "O") + Fee(3, 802, "UPRIZ") +
      Fee(4, 801, "SDELSI") + Fee(5, 801, "UPRIZ", "F", "2025-12-01") + Fee(6, 805, "XNOSTRI") + Fee(7, 805, "UPRIZ") +
      Fee(8, 801, "XSAMO") + Fee(9, 801, "WPOJIST") + Fee(10, 801, "WKURZ") +
      "; update POPLATKY set VYROZUMENI = 'S', ROZHODNUTI = sysdate where ID > 8");  // of the study with this number
  FeatureFlags.prepend("15009-0=A");
  ApplicantWindow window;
  LocateApplication(801);
  window->NastavActivePage(window->TSPoplatky);
  CHECK(ListFieldValues(window->qPoplatky, "ID") == QStringList{ "1" });
  SettingsForTests().InstallationC = InstallationCode;  // only its list of students has sums of the payments
  CHECK_NOTHROW(CollectionColor(window->qPoplatky, "ACASTKA"));
  SettingsForTests().InstallationC.clear();
  // The switch takes effect with the refresh. The list then also has fee 6, which hangs on the
  // stopped application 805 of the same person, and names that application beside it.
  FeatureFlags.prepend("33792-0=A");
  window->MObnova.Click();
  CHECK(ListFieldValues(window->qPoplatky, "C_XNOSTRI") == QStringList{ "", "805: BMAT" });
  window->bInsertPop.Click();
  CHECK(window->qPoplatky["CTYP"].Text() == "přípravný kurz");  // of several rows the new one
  CHECK(window.Said.Take() == "");
  window->bInsertPop.Click();
  CHECK(window.Said.Take().find("Přihláška už poplatek za kurz má") != std::string::npos);
  // Fee 10 is a WKURZ as well, but with VYROZUMENI 'S'. It neither prevented the first insertion
  // nor is it counted here, so 1 means that the second click added nothing.
  CHECK(house.Value("select count(*) from POPLATKY where TYP = 'WKURZ' and VYROZUMENI = 'U'") == "1");
  // The new admission begins after fee 1 arose. The fee must stay in the list all the same.
  house.Run(R"(
    update PARAMS set PAUCHSKR = '2028';
    insert into HAR (HARID, ENUM, SKR, FAK, OD) values (9901, 'WPRIJRIZ', '2028', '90010', date '2026-12-01'))");
  // The program holds the year in this variable too, so the update of PARAMS alone would leave the
  // two different.
  ApplicationFacultyParams.uchSkR = 2028;
  window->MObnova.Click();
  CHECK(ListFieldValues(window->qPoplatky, "ID").contains("1"));  // of this admission, which is not over
  LocateApplication(803);
  CHECK(window->qPoplatky.Empty());
  CHECK_FALSE(window->bPopNew.Enabled());
  CHECK(window.Said.Take() == "");
  LocateApplication(802);
  // The window still stands on the deleted application, so the insertion itself has to find out.
  // The unchanged count below shows that no fee without an application was left behind.
  house.Run("delete from PRIHLASKA where UIDENT = 802");  // by a colleague
  window->bInsertPop.Click();
  CHECK(window.Said.Take().find("smazal jiný uživatel") != std::string::npos);
  CHECK(house.Value("select count(*) from POPLATKY where TYP = 'WKURZ' and VYROZUMENI = 'U'") == "1");
}

TEST_CASE("an application is marked as paid together with its one open fee, or not at all") {
  TestHouse house(kWithoutFees + Fee(1, 801, "UPRIZ") + Fee(2, 802, "UPRIZ") + Fee(3, 802, "UPRIZP"));
  ApplicantWindow window({ "Ano" });
  // Take also empties what was said, so each call returns the messages of its own click.
  const auto mark = [&](int application) {
    LocateApplication(application);
    window->TUPlatba.OnClick(nullptr);
    return QString::fromStdString(window.Said.Take());
  };
  const QString paid = "select UPLATBA, STAV, UHRAZENO from POPLATKY join PRIHLASKA on UIDENT = PIDENT order by ID";
  const QStringList unpaid = house.Rows(paid);
  // Application 802 has two open fees, UPRIZ and UPRIZP, and the command must not choose between
  // them.
  CHECK(mark(802).startsWith("V poplatcích bylo nalezeno více"));
  LocateApplication(801);
  // Each pass makes another of the first four statements fail, and each time all rows must be as
  // before. If marking comes to need more statements, the limit has to grow with them.
  for (int failing = 1; failing <= 4; ++failing) {
    {
      // The inner block ends the failure before the rows are read for comparison.
      const FailingStatement failure(house, failing);
      CHECK_FALSE(mark(801).contains("Hotovo"));
    }
    CHECK(house.Rows(paid) == unpaid);
  }
  CHECK(mark(801).endsWith("Hotovo"));
  CHECK(house.Rows(paid) == QStringList{ "A|F|700", unpaid[1], unpaid[2] });
  CHECK(mark(801) == "Přihláška už je zaplacena.");
  house.Run("update PRIHLASKA set UPLATBA = 'N', UZASTAVENEPRIJRIZ = 'A', UDUVODZASTAVENI = 'P' where UIDENT = 801");
  CHECK(mark(801).startsWith("Přijímací řízení je zastavené pro nezaplacený poplatek."));
}

TEST_CASE("the admission fee comes back with its procedure, unless the application was paid meanwhile") {
  // Fee 1 was paid in full before it was cancelled, so it returns as F and its application becomes
  // paid. Application 802 is marked as paid already, so its fee stays X.
  TestHouse house(kWithoutFees + Fee(1, 801, "UPRIZ", "X") + Fee(2, 802, "UPRIZ", "X") + R"(;
    update POPLATKY set UHRAZENO = 700, SP1STAV = 'Z' where ID = 1; update PRIHLASKA set UPLATBA = 'A' where UIDENT = 802)");
  for (const int application : { 801, 802 }) RestoreAdmissionFee(application);
  CHECK(house.Rows("select STAV, UPLATBA from POPLATKY join PRIHLASKA on UIDENT = PIDENT order by ID").join(' ') ==
        "F|A X|A");
}

TEST_CASE("of several admission fees the one that the stop has cancelled comes back") {
  // Fees 2 and 4 were invalid before the stop and must stay so, while 1 and 3 come back.
  // Application 803 had two open fees; as 5 is open again by the time of the restoring, 6 stays
  // cancelled.
  TestHouse house(kWithoutFees + Fee(1, 801, "UPRIZ") + Fee(2, 801, "UPRIZ", "N") + Fee(3, 802, "UPRIZ") +
                  Fee(4, 802, "UPRIZP", "X") + Fee(5, 803, "UPRIZ") + Fee(6, 803, "UPRIZ") +
                  "; update POPLATKY set NEPLATNA = '01.12.2026' where ID in (2, 4)");
  for (const int application : { 801, 802, 803 }) CancelAdmissionFees(application);
  house.Run("update POPLATKY set STAV = 'S' where ID = 5");  // a clerk has opened it meanwhile
  for (const int application : { 801, 802, 803 }) RestoreAdmissionFee(application);
  CHECK(house.Rows("select STAV from POPLATKY order by ID").join(' ') == "S N S X S X");
}

TEST_CASE("missing fees are added once, and not for what was paid before or cancelled") {
  TestHouse house(kWithoutFees + Fee(1, 802, "UPRIZ") + R"(;
    insert into VZDELANIPRED (PID, PUOIDENT, PUIDENT, PDOKLAD) values (1, 811, 801, '25');
    insert into VZDELANIPRED (PID, PUOIDENT, PUIDENT, PDOKLAD) values (2, 812, 802, '20');
    insert into VZDELANIPRED (PID, PUOIDENT, PUIDENT, PDOKLAD, PUHRADA, PVYSL)
    values (3, 812, 802, '25', 'A2', 'X'), (4, 812, 802, '25', 'N', 'S'), (5, 812, 802, '25', 'A1', 'A'))");
  ApplicantWindow window({ "Ano" });
  // The second pass must find everything in place and add nothing. Application 802 has its
  // admission fee from the start, and each of its documents of kind 25 has PUHRADA and PVYSL
  // filled, so it gets no XNOSTRI.
  for (int run = 0; run < 2; ++run) {
    Run(window->MDoplnChybejiciPoplPR);
    Run(window->MDoplnPoplNostri);
    CHECK(house.Rows("select PIDENT, substr(TYP, 1, 5) from POPLATKY where PIDENT > 800 order by 1, 2") ==
          QStringList{ "801|UPRIZ", "801|XNOST", "802|UPRIZ" });
  }
  CHECK(house.Value("select SPECSYMB from POPLATKY where TYP = 'XNOSTRI'") == "801");  // he has no person number yet
  // The fee was removed when the rectorate had let him off it.
  house.Run(R"(
    update POPLATKY set STAV = 'O' where PIDENT = 801 and TYP like 'UPRIZ%';
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ, PREZKUM, VYSLEDEKPR) values (99, 801, 'R', 'Z', 'A', 'S'))");
  // Counts the fee in state O as well, so 1 means that nothing was added and 2 that a new one was.
  const auto chargedForAdmission = [&] {
    Run(window->MDoplnChybejiciPoplPR);
    return house.Value("select count(*) from POPLATKY where PIDENT = 801 and TYP like 'UPRIZ%'");
  };
  CHECK(chargedForAdmission() == "1");
  // The request and the parameter each hold the fee back. With the request gone it is still not
  // added until PAPOPLATKYPR is 'A' again.
  house.Run("delete from UZADOSTI");
  house.Run("update PARAMS set PAPOPLATKYPR = null");
  ReloadFacultyParams();  // the list may hold several faculties
  CHECK(chargedForAdmission() == "1");
  house.Run("update PARAMS set PAPOPLATKYPR = 'A'");
  ReloadFacultyParams();
  CHECK(chargedForAdmission() == "2");
  // A clerk has let him off. That of a stopped procedure lets off no other application.
  house.Run("update POPLATKY set STAV = 'F', SP1STAV = 'X' where TYP = 'XNOSTRI'");
  const auto charged = [&] {
    Run(window->MDoplnPoplNostri);
    return house.Value("select count(*) from POPLATKY where TYP = 'XNOSTRI'");
  };
  CHECK(charged() == "1");
  // The fee that was let off and the document now both hang on the stopped application 805 of the
  // same person, so a second fee is due.
  house.Run(R"(
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UFID, UDRUH, UOBOR, USKR, UZASTAVENEPRIJRIZ)
      values (805, 811, '90010', 1, 'B', 'BMAT', '2027', 'A');
    update POPLATKY set PIDENT = 805 where TYP = 'XNOSTRI';
    update VZDELANIPRED set PUIDENT = 805 where PID = 1)");
  CHECK(charged() == "2");
}

TEST_CASE("fees for recognition are added at every faculty of the list, whatever was paid in an earlier year") {
  TestHouse house(kWithoutFees + kStopped + Fee(1, 805, "XNOSTRI", "F") + R"(;
    update PRIHLASKA set UZASTAVENEPRIJRIZ = 'N', USKR = '2026' where UIDENT = 805;
    insert into VZDELANIPRED (PID, PUOIDENT, PUIDENT, PDOKLAD) values (3, 811, 805, '25');
    update OSOBA set OIDOS = 50000 + OIDENT;
    insert into VZDELANIPRED (PID, PUOIDENT, PUIDENT, PDOKLAD) values (1, 811, 801, '25');
    insert into VZDELANIPRED (PID, PUOIDENT, PUIDENT, PDOKLAD) values (2, 812, 804, '25'))");
  // Both lines have to come before the window opens, so that its list is not limited to one
  // faculty.
  CurrentFaculty = InstallationCode;
  CurrentRights.UFiltr[tbNUCHA].clear();
  ApplicantWindow window({ "Ano" });
  Run(window->MDoplnPoplNostri);
  // The fee that 805 paid in 2026 does not free 801, though both are of one person, and 805 itself
  // gets no second one.
  CHECK(house.Rows("select PIDENT, TYP from POPLATKY order by 1") ==
        QStringList{ "801|XNOSTRI", "804|XNOSTRI", "805|XNOSTRI" });
}

TEST_CASE("the fee for recognition moves from a stopped procedure to a running one") {
  TestHouse house(kWithoutFees + kStopped + Fee(6, 805, "XNOSTRI") +
                  "; insert into VZDELANIPRED (PID, PUOIDENT, PUIDENT, PDOKLAD) values (1, 811, 805, '25')");
  ApplicantWindow window({ "Ano" });
  // There is no join condition, so one fee and one document give one row. A fee that was added
  // instead of moved would show as a second row.
  const QString owners = "select PIDENT, PUIDENT from POPLATKY, VZDELANIPRED where TYP = 'XNOSTRI' and PID = 1";
  house.Run("update PRIHLASKA set UPOZN = rpad('x', 240, 'x') where UIDENT = 801");  // the last step fails
  Run(window->MDoplnPoplNostri);
  // The fee and the document must go together: after the failure both are still with 805.
  CHECK(house.Rows(owners) == QStringList{ "805|805" });
  house.Run("update PRIHLASKA set UPOZN = null; update PRIHLASKA set USKR = '2026' where UIDENT = 805");
  Run(window->MDoplnPoplNostri);  // what an earlier year left unpaid is not this one's
  CHECK(house.Rows(owners) == QStringList{ "805|805" });
  house.Run("update PRIHLASKA set USKR = '2027' where UIDENT = 805");
  Run(window->MDoplnPoplNostri);
  CHECK(house.Rows(owners) == QStringList{ "801|801" });
  // The application that lost the fee keeps a note of where it went.
  CHECK(house.Value("select UPOZN from PRIHLASKA where UIDENT = 805").endsWith("uident=801"));
}

TEST_CASE("whose procedure is stopped or long over is not charged for recognition either") {
  // All three have a document of kind 25, so only the state of the procedure and the year can tell
  // them apart. Application 805 gets another person, which keeps it from being taken together with
  // 801.
  TestHouse house(kWithoutFees + kStopped + R"(;
    update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A' where UIDENT = 801;
    update PRIHLASKA set UZASTAVENEPRIJRIZ = 'N', USKR = '2026', UOIDENT = 813 where UIDENT = 805;
    insert into VZDELANIPRED (PID, PUOIDENT, PUIDENT, PDOKLAD)
    values (1, 811, 801, '25'), (2, 812, 802, '25'), (3, 813, 805, '25'))");
  ApplicantWindow window({ "Ano" });
  Run(window->MDoplnPoplNostri);
  CHECK(house.Rows("select PIDENT from POPLATKY where TYP = 'XNOSTRI'") == QStringList{ "802" });
}

TEST_CASE("missing fees are added once by two clerks at the same moment, and to nobody who has left since") {
  TestHouse house(kWithoutFees + R"(;
    update OSOBA set OIDOS = 50000 + OIDENT;
    insert into VZDELANIPRED (PID, PUOIDENT, PUIDENT, PDOKLAD) values (1, 811, 801, '25'))");
  ApplicantWindow window({ "Ano" });
  for (TMenuItem* command : { &window->MDoplnChybejiciPoplPR, &window->MDoplnPoplNostri }) {
    // The second clerk runs the same command when the first one comes to its insert into POPLATKY.
    // The comma makes the function return "done" after Run, so the answer below shows that this
    // run came to its end.
    Colleague other(house, "insert into POPLATKY", [&] { return Run(*command), "done"; });
    house.Run("update PRIHLASKA set USPIS = 'U' where UIDENT = 802");  // the list shows it as open
    Run(*command);
    CHECK(other.Answer() == "done");
    // Opens the application again, so that the second command starts from the same state as the
    // first.
    house.Run("update PRIHLASKA set USPIS = 'O' where UIDENT = 802");
  }
  CHECK(house.Rows("select PIDENT, substr(TYP, 1, 5) from POPLATKY order by 1, 2").join(' ') == "801|UPRIZ 801|XNOST");
}
