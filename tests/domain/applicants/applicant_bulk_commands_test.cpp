/*
 * Runs the menu commands that add, approve and count attachments for many applications, and stores
 * points filled in through the bulk-fill records. AttachmentDesk prepares the data and the window,
 * answers the choice of the attachment type, and returns what a command said; the tests then read
 * the tables. The counting command works in a progress window, so the click that starts it is
 * queued with Later before the command is run. Two tests let a colleague change the data in
 * between.
 */
#include "colleague.h"
#include "common/sql/statements.h"
#include "domain/bulk_fill/bulk_fill_row_checks.h"
#include "domain/bulk_fill/filled_records.h"
#include "programs/applicant/applicant_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"
#include "user_hand.h"
#include "window_hand.h"

namespace {

// The members are created in this order: the data must be there before the window opens on it.
// Type then enters POMPR whenever a command asks for the attachment type.
struct AttachmentDesk {
  TestHouse House{ kApplications + R"(;
    update PRIHLASKA set UPODKLADY = decode(UIDENT, 803, 'A', 'N');
    delete from FDOP2PRILOHY;
    insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) values (1, 'POMPR', '1'))" };
  ApplicantWindow Window{ { "Ano" } };
  const InWindow Type{ "FOknoVyberHodnot", [](TForm& form) {
                        Fill(form, "eKod", "POMPR");
                        Click(form, "bOK");
                      } };

  // Calls the handler directly and returns what was said since the last Take. Carriage returns are
  // removed so that the checks can compare lines joined by \n.
  QString Run(TMenuItem& command) {
    command.OnClick(&command);
    return QString::fromStdString(Window.Said.Take()).remove('\r');
  }
  QStringList Attachments() {
    return House.Rows("select UPUIDENT, UPSCHVALENO from UPPRILOHA where UPPAPLIKACE = 'POMPR' order by UPUIDENT");
  }
};

}  // namespace

TEST_CASE("attachments without a file go once to the open applications that the list shows") {
  AttachmentDesk desk;
  // A cancelled attachment (UPSTORNO 'T') does not count as one, so 801 gets a new one and is
  // listed twice at the end.
  desk.House.Run(
      "insert into UPPRILOHA (UPUIDENT, UPSKR, UPPAPLIKACE, UPSTORNO) select UIDENT, USKR, 'POMPR', 'T' "
      "from PRIHLASKA where UIDENT = 801");  // a wrong scan; now he has brought the paper
  QuickSelectionWhere = "UIDENT = 801 or UIDENT = 803";
  CHECK(desk.Run(FUchazec->MHromPrilBez).endsWith("Přidáno příloh: 1"));
  // The quick selection is global; without this the second run would still be limited to 801 and
  // 803.
  QuickSelectionWhere.clear();
  desk.House.Run("update PRIHLASKA set USIDENT = 905 where UIDENT = 802");  // the study office sees it, too
  CHECK(desk.Run(FUchazec->MHromPrilBez).endsWith("Přidáno příloh: 1"));
  CHECK(desk.Attachments() == QStringList{ "801|", "801|", "802|" });
  CHECK(desk.House.Rows("select UPUIDENT from UPPRILOHA where UPSIDENT = 905") == QStringList{ "802" });
}

TEST_CASE("undecided attachments are approved, and the mark of supplied documents follows them") {
  AttachmentDesk desk;
  // Without a default, decode gives null for the others, so only 802 has an attachment that is
  // already decided. It must keep its 'Z'.
  desk.House.Run(R"(
    insert into UPPRILOHA (UPUIDENT, UPSKR, UPPAPLIKACE, UPSCHVALENO)
    select UIDENT, USKR, 'POMPR', decode(UIDENT, 802, 'Z') from PRIHLASKA;
    update PRIHLASKA set UPODKLADY = 'A', UPODKLADYPREPOCITAT = 'A' where UIDENT = 802)");
  CHECK(desk.Run(FUchazec->MHromPrilSchval)
            .contains("filtru: 3\nCelkem schvalovaných přihlášek: 1\nCelkem schváleno příloh: 1"));
  CHECK(desk.Attachments() == QStringList{ "801|A", "802|Z", "803|", "804|" });
  const QString supplied = "select UPODKLADY, nvl(UPODKLADYPREPOCITAT, 'N') from PRIHLASKA order by UIDENT";
  CHECK(desk.House.Rows(supplied) == QStringList{ "A|N", "A|A", "A|N", "N|N" });  // only of whom something was approved
  CHECK(desk.Run(FUchazec->MHromPrilSchval).contains("Źádná přihláška nemá přílohu typu"));

  Later([] { TFPokrok::The().BPracuj.Click(); });
  CHECK(desk.Run(FUchazec->MHromPrilDodal).startsWith("Přepočet \"Dodal podklady\" dokončen"));
  // The recount takes the mark of supplied documents from 802, whose only attachment was not
  // approved, and clears its request for a recount.
  CHECK(desk.House.Rows(supplied) == QStringList{ "A|N", "N|N", "A|N", "N|N" });

  // Those whom an earlier admission took have supplied what it asked for.
  desk.House.Run(R"(
    insert into FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA) select FID, 'DSS', '1' from FDOPARAM;
    update PARAMS set PAUCHSKR = '2028')");
  Later([] { TFPokrok::The().BPracuj.Click(); });
  desk.Run(FUchazec->MHromPrilDodal);
  CHECK(desk.House.Value("select UPODKLADY from PRIHLASKA where UIDENT = 801") == "A");
  desk.House.Run(R"(
    update PARAMS set PAUCHSKR = '2027';
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, DATUMODESLANI) values (803, 'ROZH', sysdate))");
  Later([] { TFPokrok::The().BPracuj.Click(); });
  desk.Run(FUchazec->MHromPrilDodal);
  const QStringList admitted{ "N|N", "N|N", "A|N", "N|N" };  // 803 has read that he is admitted
  CHECK(desk.House.Rows(supplied) == admitted);
  SettingsForTests().UniversityInstallation = "1";  // where his decision has left on paper, and stays unsent
  desk.House.Run("update DORUCOVANI set DATUMODESLANI = null where UIDENT = 803");
  Later([] { TFPokrok::The().BPracuj.Click(); });
  desk.Run(FUchazec->MHromPrilDodal);
  CHECK(desk.House.Rows(supplied) == admitted);
}

TEST_CASE("an attachment that a colleague approves while the documents are counted is counted, too") {
  AttachmentDesk desk;
  // Both 801 and 802 start with an undecided attachment and a requested recount, so they differ at
  // the end only by what the colleague did.
  desk.House.Run(R"(
    insert into UPPRILOHA (UPUIDENT, UPSKR, UPPAPLIKACE) select UIDENT, USKR, 'POMPR' from PRIHLASKA where UIDENT < 803;
    update PRIHLASKA set UPODKLADYPREPOCITAT = 'A')");
  const auto approve = [] {
    Change("update UPPRILOHA set UPSCHVALENO = 'A' where UPUIDENT = 801");
    Change("update PRIHLASKA set UPODKLADY = 'A', UPODKLADYPREPOCITAT = 'N' where UIDENT = 801");
    return "approved";
  };
  constexpr int kBeforeItsWrite = 5;  // of 801; each application is read to be counted, and again to be written
  Colleague other(desk.House, "select * from PRIHLASKA where UIDENT = :ID", approve, kBeforeItsWrite);
  Later([] { TFPokrok::The().BPracuj.Click(); });
  desk.Run(FUchazec->MHromPrilDodal);
  // Shows that the colleague really stepped in during the run; otherwise the next check would
  // prove nothing about the overlap.
  CHECK(other.Answer() == "approved");
  CHECK(desk.House.Rows("select UPODKLADY from PRIHLASKA where UIDENT < 803 order by UIDENT") ==
        QStringList{ "A", "N" });
}

TEST_CASE("points that are filled in for many give the application its result, and no other one") {
  // All start with 10 and 20 points, no minima, and 50 points needed. Raising UZK1 to 40 gives 801
  // a total of 60 and the result 10, while the others keep 90 and an empty total.
  TestHouse house(kApplications + R"(;
    update FDOPARAM set MINPRIJAT = 50, MINB1 = 0, MINB2 = 0;
    update PRIHLASKA set UZK1 = 10, UZK2 = 20, UPODKLADY = 'A', UVZDELANI = 'A', UVPR = '90')");
  ApplicantWindow window;
  FilledRecords records(FillKind::Agenda, { { .Column = "UZK1", .Heading = "Body", .Editable = true } });
  records.Load();
  REQUIRE(records.Table.Locate({ "UIDENT" }, { "801" }));
  records.Table["UZK1"].Set(40);
  StoreFilledRow(records);
  ShareFilledApplications(records);
  // The values are already in the database; Cancel only ends the edit of the row in memory.
  records.Table.Cancel();
  CHECK(house.Rows("select UIDENT, UZK1, UZK, UVPR from PRIHLASKA order by UIDENT").join(' ') ==
        "801|40|60|10 802|10||90 803|10||90 804|10||90");

  REQUIRE(records.Table.Locate({ "UIDENT" }, { "802" }));
  // The colleague changes USPIS and not the points, so a comparison of the filled column alone
  // would not notice it. The store must refuse and leave the 10 points.
  house.Run("update PRIHLASKA set USPIS = 'K' where UIDENT = 802");  // by a colleague, since the list was read
  records.Table["UZK1"].Set(40);
  CHECK_THROWS_AS(StoreFilledRow(records), Error);
  records.Table.Cancel();
  CHECK(house.Value("select UZK1 from PRIHLASKA where UIDENT = 802") == "10");
}
