/*
 * Presses the buttons of the state-exam conditions tab on study 2 and compares the SZZKOUS rows
 * that result, or the refusal shown. ConditionsTab fills the database, opens the window on the
 * study and turns to the tab; after that Click selects a record and presses, and Stored reads the
 * table itself instead of the grid. Texts and rows are compared as whole strings, so a changed
 * column or message shows up at once.
 */
#include "domain/checks/plan_rows.h"
#include "domain/reports/window_scripts.h"
#include "platform/ui/list_view.h"
#include "programs/student/running_window.h"

static QString Record(const QString& subject, const Cells& changes = {}) {
  return RowOf("SZZKOUS",
               { { "SID", "2" },
                 { "POVINN", subject },
                 { "VZNIK", "15.01.2026" },
                 { "TERMINOD", "01.02.2026" },
                 { "TERMINDO", "01.02.2028" } },
               changes);
}

namespace {

// Not at the university, where no deadlines run any more. The study 1 has the same subjects.
struct ConditionsTab {
  PlanHouse House;
  RunningWindow Main;
  explicit ConditionsTab(const QString& rows, const QStringList& answers = { "Ano" })
      : House("delete from SZZKOUS; delete from PZAPISK;" + Subjects("S1 S2 S3", { { "VTYP", "1" } }) +
              Record("S1", { { "SID", "1" } }) + rows),
        Main(answers) {
    SettingsForTests().UniversityInstallation = "other";
    REQUIRE(Main->LocateRecord("2"));
    Main->NastavActivePage(Main->tsLhutySZ);
  }
  // Study 1 has S1 too, so a button that wrote by subject without asking for the study would be
  // caught here, at the end of each test.
  ~ConditionsTab() { CHECK(Stored(1) == "S1||15.01.26||01.02.26|01.02.28"); }
  // The record is selected first because the buttons work on the current row of QTSZ. An empty
  // result means that no error was shown.
  std::string Click(const QString& subject, TButton& button) {
    Main->QTSZ.Locate({ "POVINN" }, { subject });
    return QString::fromStdString(ErrorsShown([&] { button.Click(); })).trimmed().toStdString();
  }
  // One record reads as subject, former subject, start, original start, and both deadlines, with
  // bars between; an empty column leaves two bars side by side. The order by subject keeps the
  // joined text stable.
  QString Stored(int study = 2) {
    const QString sql =
        "select POVINN, POVINNPUV, to_char(VZNIK, %1), to_char(VZNIKPUVODNI, %1), to_char(TERMINOD, %1), "
        "to_char(TERMINDO, %1) from SZZKOUS where SID = %2 order by POVINN";
    // The first arg fills all four %1 with the date format, the second fills %2 with the study.
    return House.Rows(sql.arg("'DD.MM.YY'").arg(study)).join(' ');
  }
};

}  // namespace

TEST_CASE("state-exam conditions: a moved date keeps the computed one, and its return asks for a new check") {
  ConditionsTab tab(Record("S1") + Record("S2", { { "TERMINOD", "" }, { "TERMINDO", "" } }) +
                    Record("S3", { { "SPLNIL", "01.06.2026" } }));
  // Two moves in a row: after 10.04. and 10.05. the original start must still be 15.01.26, not the
  // 10.04. in between. The deadlines follow the last date, to 01.06.26 and 01.06.28, while S2,
  // which has none, gets none.
  for (const char* date : { "10.04.2026", "10.05.2026" }) {
    tab.Main->eDatumVzniku.SetText(date);
    for (const char* subject : { "S1", "S2" }) CHECK(tab.Click(subject, tab.Main->bZmenVznik) == "");
  }
  CHECK(tab.Click("S3", tab.Main->bZmenVznik) == "Nelze! Student má danou SZ už splněnou.");
  CHECK(tab.Stored() ==
        "S1||10.05.26|15.01.26|01.06.26|01.06.28 S2||10.05.26|15.01.26|| S3||15.01.26||01.02.26|01.02.28");
  for (const char* subject : { "S1", "S2" }) CHECK(tab.Click(subject, tab.Main->bPuvodniDatumVzniku) == "");
  CHECK(tab.Stored() == "S1||15.01.26||01.02.26|01.02.28 S2||15.01.26||| S3||15.01.26||01.02.26|01.02.28");
  // PZAPISK was emptied at the start, and two subjects were returned, yet only one row may stand
  // there for the study.
  CHECK(tab.House.Rows("select PKSIDENT, PKTYP, PKSTAV from PZAPISK").join(' ') == "2|S|Z");
}

TEST_CASE("state-exam conditions: each clausura paper keeps its own first date when all get a new deadline") {
  ConditionsTab tab(Record("S1") + Record("S2", { { "TYP", "KLP" } }) +
                    Record("S3", { { "TYP", "KLP" }, { "VZNIK", "03.03.2026" } }));
  tab.Main->leLhutaOd.SetText("1.9.2026");
  tab.Main->leLhutaDo.SetText("1.12.2026");
  CHECK(tab.Click("S1", tab.Main->bZmenaKLP) == "Vybraná položka není klauzurní práce.");
  // S1 stays selected and is no clausura paper, but with the box ticked the button takes S2 and S3
  // and leaves S1 alone.
  tab.Main->chbVsechnyKLP.SetChecked(true);
  CHECK(tab.Click("S1", tab.Main->bZmenaKLP) == "");
  CHECK(
      tab.Stored() ==
      "S1||15.01.26||01.02.26|01.02.28 S2||01.09.26|15.01.26|01.09.26|01.12.26 S3||01.09.26|03.03.26|01.09.26|01.12.26");
}

TEST_CASE("state-exam conditions: the subject is exchanged, mailed and put back; an ended study keeps everything") {
  ConditionsTab tab(Record("S1"));
  tab.Main->chbTSZEmailZmena.SetChecked(true);
  // The order matters: two refusals, then S1 becomes S2 and S2 becomes S3. The former subject must
  // stay S1, and only the two accepted exchanges send a mail.
  const std::pair<const char*, const char*> cases[] = {
    { "", "Vyberte předmět!" }, { "A", "A není státnicový předmět pro rok 2026" }, { "S2", "" }, { "S3", "" }
  };
  for (const auto& [subject, refusal] : cases) {
    tab.Main->eTSZpovinn.SetText(subject);
    CHECK(tab.Click({}, tab.Main->bZmenSZ) == refusal);
  }
  CHECK(tab.Stored().startsWith("S3|S1|"));
  CHECK(tab.House.Value("select count(*) from JOB_MAIL_TEXT where SUBJECT like 'Upraven předmět%'") == "2");
  CHECK(tab.Main->bPuvodniPredmet.CanFocus());
  CHECK(tab.Click({}, tab.Main->bPuvodniPredmet) == "");
  CHECK(tab.Stored().startsWith("S1||"));

  tab.House.Run("update STUDIUM set SSTAV = 'Z' where SIDENT = 2");
  // The state was changed by SQL behind the window, which still holds the old row until it is
  // refreshed.
  tab.Main->QStud1.Refresh();
  for (TButton* button :
       { &tab.Main->bLhutaNova, &tab.Main->bZmenVznik, &tab.Main->bSmiPoslSZ, &tab.Main->bZapsatVseSZ }) {
    CHECK(tab.Click({}, *button) == "Nelze! Student absolvoval či zanechal studia.");
  }
  tab.House.Run("update SZZKOUS set SPLNIL = date '2026-06-01' where SID = 2");  // by a colleague
  // The first press is refused because the row differs from the one shown, and the record stays.
  // The second press deletes it.
  CHECK(tab.Click({}, tab.Main->bLhutaPryc).starts_with("Záznam mezitím změnil jiný uživatel"));
  CHECK(tab.Stored().startsWith("S1||"));
  CHECK(tab.Click({}, tab.Main->bLhutaPryc) == "");
  CHECK(tab.Stored() == "");
}

TEST_CASE("state-exam conditions: nobody is enrolled by a record that a colleague has deleted") {
  ConditionsTab tab(Record("S1"));
  WindowScripts windows;
  windows["FZkKam"] = [](Window where) { where.Click("BOk"); };
  tab.House.Run("delete from SZZKOUS where SID = 2");
  CHECK(tab.Click("S1", tab.Main->bZapsatSZ) == "Záznam o splnění podmínek mezitím smazal jiný uživatel.");
  CHECK(tab.House.Value("select count(*) from ZKOUS where ZIDENT = 2 and ZPOVINN = 'S1'") == "0");
}

TEST_CASE("state-exam conditions: records are added by hand, one for each subject") {
  QString plan;
  for (const char* subject : { "S1", "S2", "S3" })
    plan += RowOf("POVINNSZ", { { "POVINN", subject }, { "TERMKONTR", "SZ" }, { "PLANKOD", "PLAN" } });
  ConditionsTab tab(plan);
  WindowScripts windows;
  // The script serves both rounds: the first adds S1, the second is refused as S1 has its record
  // already. A refused dialog stays open and has to be left by BtnNavrat.
  windows["LhutaSZ"] = [&](Window dialog) {
    dialog.Get<TEdit>("EditPOVINN").SetText("S1");
    dialog.Get<TEdit>("EditVZNIK").SetText("15.1.2026");
    const std::string refusal = ErrorsShown([&] { dialog.Click("BtnOK"); });
    CHECK(refusal.empty() == (dialog.Form.ModalResult == mrOk));
    if (!refusal.empty()) dialog.Click("BtnNavrat");
  };
  for (int round = 0; round < 2; ++round) tab.Main->bLhutaNova.Click();
  windows["FLhutaSZDopln"] = [&](Window dialog) {
    auto& missing = dialog.Get<TListView>("lvTyden");
    REQUIRE(missing.Count() == 2);
    // S2 and S3 are missing. With S2 unticked only S3 is added, and the list then offers S2 again,
    // ticked.
    missing[0].SetChecked(false);
    dialog.Click("bOK");
    CHECK((missing.Count() == 1 && missing[0].Caption() == "S2" && missing[0].Checked()));
    dialog.Click("bNavrat");
  };
  tab.Main->bLhutaDopln.Click();
  CHECK(tab.Stored() == "S1||15.01.26||01.02.26|01.02.28 S3||21.12.26|||");
  CHECK(tab.Main->QTSZ.Count() == 2);
}
