/*
 * Works the buttons, menus and pickers of the student window's study details on study 901 and
 * compares what is stored and what is said. ShownStudy opens the window on a prepared database; a
 * test then registers scripts for the dialogs it expects, presses a button, and reads the result
 * by SQL. A script has to be registered before the click that opens its dialog, because modal
 * dialogs are worked through inside that click. Changes made in edit mode reach STUDIUM only with
 * BStudPostRefresh, so several tests look at the database both before and after it.
 */
#include "all_or_nothing.h"
#include "common/feature_switches.h"
#include "domain/codelists/picker_window.h"
#include "domain/reports/window_scripts.h"
#include "failing_statement.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/running_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_list.h"
#include "statement_tap.h"

namespace {

// It begins with a semicolon because it is appended to the statements of kStudies; further
// statements after it need their own semicolon in the same way.
const QString kDoctoral =
    ";update STUDIUM set SDRUH = 'D', SFID = 3, SOBOR = 'DINF', SPLAN = null, SSTUPR = 'P9001',"
    " SNOBOR1 = '9001V001' where SIDENT = 901";

// The study 901 is shown; the other one must stay as it is.
struct ShownStudy {
  TestHouse House;
  RunningWindow Main;
  WindowScripts Windows;
  // Members are initialised in the order of declaration, so this copy is taken after the test's
  // own rows are in the database and before any button is pressed. A test may therefore prepare
  // 902 through rows, but must not change it in STUDIUM later.
  const QStringList Other = House.Rows("select * from STUDIUM where SIDENT = 902");
  explicit ShownStudy(const QString& rows = {}, const QStringList& answers = { "Ano" })
      : House(kStudies + rows), Main(answers) {
    REQUIRE(Main->LocateRecord("901"));
  }
  ~ShownStudy() { CHECK(House.Rows("select * from STUDIUM where SIDENT = 902") == Other); }
  // The columns go into the select as they are, so expressions work too. Only the first row is
  // returned, with bars between its columns, and an empty string if there is none.
  QString Stored(const QString& columns) {
    return House.Rows("select " + columns + " from STUDIUM where SIDENT = 901").value(0);
  }
  // Reading takes the messages away, so the next call returns only what was said since.
  QString Said() { return QString::fromStdString(Main.Said.Take()); }
  // Answers the picker FNum: a code that is in the list is chosen, any other leaves by BNavrat, so
  // an empty code serves to read the list only. The codes are appended to offered, which must
  // outlive the opening of the picker; without it the loop ends at once.
  void Picks(const QString& code, QStringList* offered = nullptr) {
    Windows["FNum"] = [code, offered](Window window) {
      Dataset& rows = dynamic_cast<TFNum&>(window.Form).Rows();
      for (rows.First(); offered && !rows.Eof(); rows.Next()) *offered << rows["KOD"].Text();
      window.Click(rows.Locate({ "KOD" }, { code }) ? "BOk" : "BNavrat");
    };
  }
};

}  // namespace

TEST_CASE("study buttons: what only computes says its result, or why it cannot") {
  // Change is put into the update of study 901, Button is looked up by its component name, and
  // Said is a part of the expected message.
  const struct {
    QString Change, Button, Said;
  } cases[] = {
    { "SROC = 2", "TMaxDoKdy", "Maximální doba studia do " },
    { "SSTAV = 'Z'", "TMaxDoKdy", "Student už skončil studium" },
    { "SROC = 2", "btnOdmenaMaxDo", "Jen pro aktivní doktorandské studium." },
    { "SROC = 2", "TSVyznDo", "(délka studia: 3,0)." },
    { "SDSTUPR = date '2022-09-15', SROKP = 2022", "TSVyznDo", "Toto datum bylo překročeno!" },
    { "SKREDITNI = 'N'", "TSVyznDo", "jen kreditní studia." },
    { "SROC = 2", "TSCVysl", "Není co" },
    { "SROC = 2", "bMailSStav", "e-mail o provedení kontroly" },
    { "SSTCISLO = '7'", "btnDopoctiCIndexu", "Číslo indexu je již vyplněno." },
    { "SSKR = 2025", "TSDZapis", "student nemá aktuální akademický rok" },
    { "SROC = 2", "TSDNZapis", "nejsou vyplněny údaje NOVÉHO studijního stavu" },
    { "SROC = 2", "TMusSkol", "Není zadán kód meziuniverzitního studia" },
    { "SROC = 2", "TOborRada", "Oborová rada nenalezena." },
    { "SROC = 2", "mSDDiplOdebran", "Student nemá studijní stav \"A\"" },
    { "SSTAV = 'A'", "mSDDiplOdebran", "Student nemá diplom" },
  };
  for (const auto& one : cases) {
    ShownStudy study(";update STUDIUM set " + one.Change + " where SIDENT = 901");
    const QString before = study.Stored("*");
    TComponent* command = study.Main->FindComponent(one.Button);
    // The names belong to menu items as well as to controls, and the two have no common Click
    // here, so the cast decides which is pressed. Each name must exist in the window.
    auto* item = dynamic_cast<TMenuItem*>(command);
    item ? item->Click() : static_cast<TControl*>(command)->Click();
    const QString said = study.Said();
    CHECK_MESSAGE(said.contains(one.Said), one.Button, said);
    // The whole row is compared: a button that only computes must not save anything, not even
    // beside a correct message.
    CHECK(study.Stored("*") == before);
  }
}

TEST_CASE("study buttons: a graduate's distinction that is computed anew is to be sent for the diploma again") {
  // Both studies get the same result and date, so a computation that reached beyond the shown
  // study would fail the comparison of 902 at the end.
  ShownStudy study(
      ";update STUDIUM set SSTAV = 'A', SCVYSL = '1', SDKONTRTISKDIPL = date '2026-12-18' where SIDENT in (901, 902)");
  study.Main->TSCVysl.Click();
  CHECK(study.Stored("SCVYSL") == "");
  CHECK(study.Said().contains("(ID studia 901) byly odeslány už 18.12.2026."));
}

TEST_CASE("study buttons: supervisors are rewarded for the standard length and one year") {
  ShownStudy study(kDoctoral + ";update STUDIUM set SDSTAV = SDSTUPR where SIDENT = 901");
  study.Main->btnOdmenaMaxDo.Click();
  // The length is counted in days, 5 × 365 = 1825, and the first day belongs to it, hence one
  // less. From 15.09.2025 this gives 13.09.2030, as 2028 has a day more; adding calendar years
  // would give another date.
  CHECK(study.Main->edOdmenaMaxDo.Text() == QDate(2025, 9, 15).addDays(1825 - 1).toString("dd.MM.yyyy"));
}

static void EnrolOnFirstOfOctober(Window dialog) {
  TRadioGroup& choices = dialog.Get<TRadioGroup>("RGDatum");
  // Tries the choices one after another until one opens the field for a date of one's own, so the
  // script does not depend on the position of that choice. If the field is open from the start,
  // the choice is left as it is.
  for (int item = 0; item < choices.Count() && !dialog.Get<TEdit>("EDatum").Enabled(); ++item)
    choices.SetItemIndex(item);
  dialog.Get<TEdit>("EDatum").SetText("1.10.2026");
  dialog.Click("BOK");
}

TEST_CASE("study buttons: the date of enrolment makes an admitted student a studying one") {
  ShownStudy study(";update STUDIUM set SSTAV = 'X', SDZAPIS = null, SROKP = 2026, SROC = 1 where SIDENT = 901");
  study.Windows["FZapis"] = EnrolOnFirstOfOctober;
  study.Main->TSDZapis.Click();
  CHECK(study.Stored("SSTAV, to_char(SDSTAV, 'DD.MM.'), to_char(SDSTUPR, 'DD.MM.'), to_char(SDZAPIS, 'DD.MM.')") ==
        "S|01.10.|01.10.|01.10.");
}

TEST_CASE("study buttons: who enrols for the next year studies there, unless the dean has set him a condition") {
  // The value goes into the statement without quotes, so that it can be null as well as a date.
  // Without a last day the planned state N becomes S; with 31.12.2027 it stays N, and the date of
  // enrolment is stored in both cases.
  for (const auto& [lastDay, state] : { std::pair("null", "S"), { "date '2027-12-31'", "N" } }) {
    ShownStudy study(QString(";update STUDIUM set SNSTAV = 'N', SDONSTAV = %1 where SIDENT = 901").arg(lastDay));
    study.Windows["FZapis"] = EnrolOnFirstOfOctober;
    study.Main->TSDNZapis.Click();
    CHECK(study.Stored("SNSTAV || to_char(SDNZAPIS, 'DD.MM.')") == state + QString("01.10."));
  }
}

TEST_CASE("study menu: the change to a credit study takes the points away only together with the study's save") {
  ShownStudy study(
      ";update STUDIUM set SKREDITNI = 'N'; delete from ZKOUS;"
      "insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZBODY, ZBODYCELK) select SIDENT, '00001', '1', 5, 5 from STUDIUM");
  // The study and the points of both studies in one text: from \"N|BINF2020 5 5\" it may only go
  // to \"A| 0 5\", where the plan is empty, 901 has lost its points and 902 has kept them.
  const auto state = [&] {
    return study.Stored("SKREDITNI, SPLAN") + " " +
           study.House.Rows("select ZBODY from ZKOUS order by ZIDENT").join(' ');
  };
  // In each round a later statement fails. The state is read again before the next click, so
  // whatever a failed save left behind in part stops the test; the loop ends with the first round
  // that gets through. The fault lives only inside the round and does not hit the select that
  // reads the state.
  for (int failing = 1; state() != "A| 0 5"; ++failing) {
    REQUIRE(state() == "N|BINF2020 5 5");
    // Ends the loop if the change never succeeds.
    REQUIRE(failing < 200);
    const FailingStatement fault(study.House, failing);
    ErrorsShown([&] { study.Main->MStKreditni.Click(); });
  }
  CHECK(
      study.Said().contains("Zruším body za splnění u všech zkoušek studenta. Údaj Studijní plán se vymaže. Opravdu"));
  // With points in place again, a second change would show by taking them. It must be refused, as
  // the study is a credit one by now, and both sixes stay.
  study.House.Run("update ZKOUS set ZBODY = 6");
  // The refusal may come as an error or as a message, so both texts are searched.
  const std::string refused = ErrorsShown([&] { study.Main->MStKreditni.Click(); });
  CHECK_MESSAGE((refused + study.Said().toStdString()).find("Student už je kreditni") != std::string::npos, refused);
  CHECK(state() == "A| 6 6");
}

TEST_CASE("study pickers: only what fits the study is offered") {
  // BINFBODY differs from BINF2026 in having no KREDITNI, and that alone must keep it out of the
  // list for this credit study.
  ShownStudy study(
      ";insert into PLANY (KOD, NAZEV, FAKULTA, DRUH, FST, OBOR, KREDITNI)"
      " select 'BINF2026', 'nový', '90010', 'B', 'D', 'BINF', 'T' from DUAL union all"
      " select 'BINFBODY', 'bodový', '90010', 'B', 'D', 'BINF', null from DUAL");
  study.Main->MStEdit.Click();
  QStringList plans, fields, specialisations;
  study.Picks("BINF2026", &plans);
  study.Main->NastavActivePage(study.Main->TSStudium);
  study.Main->EditSPlan.SetFocus();
  Press("Alt+Down");
  // The order in the picker is not what is tested here.
  plans.sort();
  CHECK(plans == QStringList{ "BINF2020", "BINF2026" });
  study.Picks({}, &fields);
  study.Main->btFID.Click();
  CHECK(fields == QStringList{ "1" });
  study.Picks({}, &specialisations);
  // These three only have to open and close without a message; what they offer is collected but
  // not compared.
  for (TButton* picker : { &study.Main->btSOborSpec, &study.Main->btSSpec, &study.Main->BTSCzv }) picker->Click();
  CHECK(study.Said() == "");
  study.Main->BStudPostRefresh.Click();
  CHECK(study.Stored("SPLAN") == "BINF2026");
}

TEST_CASE("study pickers: the partner schools go only with the save that ends the inter-university study") {
  ShownStudy study(
      ";update STUDIUM set SMUS = 'JD', STYPDIPL = 'J' where SIDENT = 901;"
      "insert into STUDIUM2ZAHRVS select SIDENT, '1' from STUDIUM");
  // Ticks the box off by keyboard, as a user does, and ends the editing with the given button. The
  // result is SMUS and the studies that still have partner schools.
  const auto untick = [&](TButton& end) {
    study.Main->MStEdit.Click();
    study.Main->NastavActivePage(study.Main->TSSkola);
    study.Main->chbMus.SetFocus();
    Press("Space");
    end.Click();
    return study.Stored("SMUS") + " " + study.House.Rows("select SIDENT from STUDIUM2ZAHRVS order by SIDENT").join(' ');
  };
  // Cancelling keeps both links. After the save SMUS is empty, which leaves the space at the
  // front, and only the link of 902 remains.
  CHECK(untick(study.Main->BStudCancel) == "JD 901 902");
  CHECK(untick(study.Main->BStudPostRefresh) == " 902");
}

TEST_CASE("study pickers: two studies merge into the double field, in whichever order its code has them") {
  // Study 901 has the field BINF and the added 903 has BMAT, while the double field is stored as
  // BMAT before BINF. The merge finds it only if it also tries the other study's field first.
  ShownStudy study(
      R"(; insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SFST, SOBOR, SSTAV) values (903, 911, '90010', 'B', 'D', 'BMAT', 'X');
    insert into OBOR (KOD, NAZEV, FAKULTA, STUPR, NOBOR1)
      select 'BMAT  BINF', 'dvouobor', FAKULTA, STUPR, NOBOR1 from OBOR where KOD = 'BINF';
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, SPLATI, VYOBEC)
      select 99, '90010', 'B', 'D', 'BMAT  BINF', 'T', SVYOBEC from STUDIUM where SIDENT = 901;
    insert into PLANY (KOD, FAKULTA, DRUH, FST, OBOR, KREDITNI)
      select 'DVOU', '90010', 'B', 'D', 'BMAT  BINF', decode(SKREDITNI, 'A', 'T') from STUDIUM where SIDENT = 901;
    update STUDIUM set SPLAN = 'BINF2020' where SIDENT = 901)");
  study.Windows["FDuplStud"] = [](Window studies) { studies.Click("BOK"); };
  study.Main->MStEdit.Click();
  study.Main->BtnSlucovaniStudii.Click();
  // The merged field stands in the window's dataset before any save, and the plan changes from
  // BINF2020 to DVOU along with it.
  CHECK(study.Main->QStud1["SFID"].Text() + " " + study.Main->QStud1["SOBOR"].Text() == "99 BMAT  BINF");
  CHECK(StudyEdit.MergeSourceStudyId == "903");
  study.Main->BStudPostRefresh.Click();
  CHECK(study.Stored("SPLAN") == "DVOU");
}

TEST_CASE("study links: an institution is added once, and removed from this study alone") {
  // Study 902 has the same institution already, so a removal by institution alone would take its
  // link too.
  ShownStudy study(";insert into STUDIUM2EXT_INST values (902, '1')");
  study.Picks("1");
  const QString linked = "select SIDENT from STUDIUM2EXT_INST order by SIDENT";
  study.Windows["FExInstituce"] = [&](Window links) {
    links.Click("bPridat");
    // The script of the picker is still in force and chooses the same institution again; the list
    // must not grow.
    links.Click("bPridat");
    CHECK(study.Said() == "Tato položka už je vybrána.");
    CHECK(study.House.Rows(linked) == QStringList{ "901", "902" });
    links.Click("bOdebrat");
    links.Click("BZmiz");
  };
  study.Main->TDExInstitut.Click();
  CHECK(study.House.Rows(linked) == QStringList{ "902" });

  // They stand on the supplement to the diploma.
  study.House.Run("update STUDIUM set SSTAV = 'A', SDKONTRTISKDIPL = date '2026-12-18' where SIDENT = 901");
  // Opening and closing the window says nothing about the data already sent; only a link that is
  // really added does.
  for (const bool adds : { false, true }) {
    study.Windows["FExInstituce"] = [&](Window links) {
      if (adds) links.Click("bPridat");
      links.Click("BZmiz");
    };
    study.Main->TDExInstitut.Click();
    CHECK(study.Said().contains("(ID studia 901) byly odeslány už 18.12.2026.") == adds);
  }
}

TEST_CASE("supervisors: periods do not overlap, and today's supervisor is saved with the study or not at all") {
  // The supervisor 00021 is entered until 30.11.2026. The WCONFIG row lets the study take its
  // department from the supervisor, which is why 00013 gets 102 here and SUSTAV is read at the
  // end.
  ShownStudy study(
      kDoctoral + ";update STUDIUM set SUCIT = '00021' where SIDENT = 901; delete from ZAM2STUDIUM;" +
      "insert into ZAM2STUDIUM (SIDENT, ZAMKOD, TYP, DOD, DDO) values (901, '00021', 'S', date '2025-09-15', date '2026-11-30');"
      "insert into WCONFIG (CMODUL, CNAME, CFAK, CVALUE) values ('dipl_uc', 'ustav_ze_skolitele', '90010', '1');"
      "update UCITNUM set UUSTAV = '102' where UKOD = '00013'");
  study.Windows["FKonzultanti"] = [&](Window window) {
    Dataset& rows = *window.Get<TDBEdit>("EditDOD").Source()->Data();
    const auto enter = [&](const char* since) {
      rows.Refresh();
      window.Get<TButton>("bNovy").Click();
      rows["ZAMKOD"].Set("00013");
      rows["TYP"].Set("S");
      rows["DOD"].Set(since);
    };
    // The last day of a period still belongs to it, so a successor from 30.11. overlaps by one
    // day, while one from 1.12. does not.
    enter("30.11.2026");
    window.Click("bOK");
    CHECK(study.Said().startsWith("V zadaném období už má tuto funkci"));
    rows["ZAMKOD"].Set("00022");  // of another faculty: the study could not be saved any more
    window.Click("bOK");
    CHECK(study.Said().contains("není v číselníku"));
    window.Click("bNavrat");
    study.House.Run(
        "insert into DORUCOVANI (ID, SIDENT, DOCYID) values (7, 901, 7); update ZAM2STUDIUM set JMENOVANI = 7");
    // The decree was linked by SQL, so the row has to be read again before it is corrected.
    rows.Refresh();
    window.Click("bOprava");
    rows["ZAMKOD"].Set("00013");  // the decree names the other
    window.Click("bOK");
    CHECK(study.Said().contains("vydán jmenovací dekret"));
    // Once the decree is cancelled, the same correction goes through, and the link to the decree
    // is emptied with it.
    study.House.Run("update DORUCOVANI set STORNO = 'A'");  // he was entered by mistake
    window.Click("bOK");
    CHECK(study.House.Rows("select ZAMKOD, JMENOVANI from ZAM2STUDIUM") == QStringList{ "00013|" });
    window.Click("bOprava");
    rows["DDO"].Set("31.1.");  // of the coming year
    window.Click("bOK");
    CHECK(study.Said().contains("Do: datum 31.01.2026 už dávno uplynulo."));
    // The save writes the list and the study together, and a failure on the way must leave neither
    // changed. The successor starts on 1.12., the day after the former period ends.
    CheckAllOrNothing(
        study.House,
        { .Row = rows, .Type = [&] { enter("1.12.2026"); }, .Save = [&] { window.Get<TButton>("bOK").Click(); } });
    window.Click("bZmiz");
  };
  study.Main->BKonzultanti.Click();
  // SUCIT, its first day and the department must all come from the row saved last.
  CHECK(study.Stored("SUCIT, to_char(SDUCIT, 'DD.MM.YYYY'), SUSTAV") == "00013|01.12.2026|102");
}

TEST_CASE("supervisors: the consultants of an open dissertation follow the list, also when one is taken back") {
  // Study 902 has 00021 as two of its consultants, so that a change written to the wrong
  // dissertation, or by the teacher's code, would be seen.
  ShownStudy study(kDoctoral + R"(;
    delete from ZAM2STUDIUM; delete from DIPL;
    insert into DIPL (DIDENT, DTYP, DZAMEK, DVEDOUCI) values (901, 'I', 'Z', '00021');
    insert into DIPL (DIDENT, DTYP, DZAMEK, DKONZULT1, DKONZULT2) values (902, 'I', 'Z', '00021', '00021'))");
  const auto consultants = [&] {
    return study.House.Rows("select DVEDOUCI, DKONZULT1, DKONZULT2, DKONZULT3 from DIPL order by DIDENT");
  };
  const QString other = "|00021|00021|";
  study.Windows["FKonzultanti"] = [&](Window window) {
    Dataset& rows = *window.Get<TDBEdit>("EditDOD").Source()->Data();
    // Each function has its own column: K fills DKONZULT1, K2 DKONZULT2 and K3 DKONZULT3. After
    // the row is deleted the column must be empty again, which is also where the next function
    // starts from.
    const std::pair<const char*, const char*> functions[] = { { "K", "00021|00013||" },
                                                              { "K2", "00021||00013|" },
                                                              { "K3", "00021|||00013" } };
    for (const auto& [function, thesis] : functions) {
      window.Click("bNovy");
      rows["ZAMKOD"].Set("00013");
      rows["TYP"].Set(function);
      window.Click("bOK");
      CHECK(consultants() == QStringList{ thesis, other });
      window.Click("bSmazat");
      CHECK(consultants() == QStringList{ "00021|||", other });
    }
    // Who is on a dissertation already.
    study.House.Run("update DIPL set DOPONENT = '00021' where DIDENT = 901");
    const std::tuple<const char*, const char*, const char*> twice[] = { { "00021", "K", "oponent disertační práce" },
                                                                        { "00021", "K2", "konzultant" },
                                                                        { "00013", "K3", "" } };
    // Throws away what the first loop said, so that the cases below see their own messages only.
    study.Said();
    // Here other is the role the message has to name, and it hides the row of study 902 above. An
    // empty one means that nothing may be said, as for 00013, who has no role yet.
    for (const auto& [teacher, function, other] : twice) {
      window.Click("bNovy");
      rows["ZAMKOD"].Set(teacher);
      rows["TYP"].Set(function);
      window.Click("bOK");
      const QString said = study.Said();
      CHECK_MESSAGE((*other ? said.contains(QString("už je u studenta ") + other) : said.isEmpty()),
                    said.toStdString());
    }
    window.Click("bZmiz");
  };
  study.Main->BKonzultanti.Click();
}

TEST_CASE(
    "supervisors: a dissertation that was handed in has the one of that day, also when he is entered late, and a new one after a failure") {
  const QString failed = "update DIPL set DOBHAJOBA = 'N', DDUSPECH = date '2026-12-03'";
  // The dissertation was handed in on 1.12. under 00021. A successor from that same day is named
  // on it, one from 2.12. is not. After the failure of 3.12. the one from 2.12. is named, but once
  // it is handed in again on 4.12., one from 5.12. comes too late. Before runs on the finished
  // database; its default changes nothing.
  const struct {
    const char *Since, *Supervisor;
    QString Before = "select 1 from DUAL";
  } cases[] = {
    { "1.12.2026", "00013" },
    { "2.12.2026", "00021" },
    { "2.12.2026", "00013", failed },
    { "5.12.2026", "00021", failed + ", DDODEVZDANI = date '2026-12-04'" },  // again, since the failure
  };
  for (const auto& [since, supervisor, before] : cases) {
    ShownStudy study(kDoctoral + R"(;
      update STUDIUM set SUCIT = '00021' where SIDENT = 901; delete from ZAM2STUDIUM; delete from DIPL;
      insert into DIPL (DIDENT, DTYP, DZAMEK, DVEDOUCI, DDODEVZDANI) values (901, 'I', 'Z', '00021', date '2026-12-01');
      insert into DIPL (DIDENT, DTYP, DZAMEK, DVEDOUCI, DDODEVZDANI) values (902, 'I', 'Z', '00021', date '2026-12-01'))");
    study.House.Run(before);
    study.Windows["FKonzultanti"] = [&, since = since](Window window) {
      Dataset& rows = *window.Get<TDBEdit>("EditDOD").Source()->Data();
      window.Click("bNovy");
      for (const auto& [column, value] : { std::pair{ "ZAMKOD", "00013" }, { "TYP", "S" }, { "DOD", since } })
        rows[column].Set(value);
      window.Click("bOK");
      window.Click("bZmiz");
    };
    study.Main->BKonzultanti.Click();
    // The study names the new supervisor in all four cases; only the dissertation depends on the
    // day it was handed in.
    CHECK(study.Stored("SUCIT") == "00013");
    CHECK(study.House.Rows("select DVEDOUCI from DIPL order by DIDENT") == QStringList{ supervisor, "00021" });
  }
}

TEST_CASE("supervisors: who is entered for a later day takes nothing from the study before") {
  // The list is empty although the study has a supervisor, so whoever computed him from the list
  // would find nobody for today and erase 00021.
  ShownStudy study(kDoctoral + ";update STUDIUM set SUCIT = '00021' where SIDENT = 901; delete from ZAM2STUDIUM");
  study.Windows["FKonzultanti"] = [&](Window window) {
    Dataset& rows = *window.Get<TDBEdit>("EditDOD").Source()->Data();
    window.Click("bNovy");
    for (const auto& [column, value] : { std::pair{ "ZAMKOD", "00013" }, { "TYP", "S" }, { "DOD", "1.2.2027" } })
      rows[column].Set(value);
    window.Click("bOK");
    CHECK(study.Stored("SUCIT") == "00021");
    // Deleting the future row must not empty the supervisor either.
    window.Click("bSmazat");
    window.Click("bZmiz");
  };
  study.Main->BKonzultanti.Click();
  CHECK(study.Stored("SUCIT") == "00021");
  CHECK(study.House.Rows("select ID from ZAM2STUDIUM").isEmpty());
}

TEST_CASE(
    "supervisors: whose first day has come is named by the study and the dissertation from the day's first list") {
  // Each doctoral study has 00021 until 31.01.2027 and 00013 from the next day. 901 and 903 are of
  // the faculty 90010, 904 is of 90020, and 903 has ended.
  ShownStudy study(kDoctoral + R"(;
    insert into KVIRREAL (KVIR_ID, KROK, STAV) values (17109, 0, 'A');
    update STUDIUM set SUCIT = '00021' where SIDENT = 901; delete from ZAM2STUDIUM; delete from DIPL;
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV, SDSTAV, SUCIT)
      values (903, 912, '90010', 'D', 'A', date '2026-11-30', '00021');
    insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV, SDSTAV, SUCIT)
      values (904, 912, '90020', 'D', 'S', date '2025-10-01', '00021');
    insert into ZAM2STUDIUM (SIDENT, ZAMKOD, TYP, DDO) select SIDENT, '00021', 'S', date '2027-01-31' from STUDIUM where SDRUH = 'D';
    insert into ZAM2STUDIUM (SIDENT, ZAMKOD, TYP, DOD) select SIDENT, '00013', 'S', date '2027-02-01' from STUDIUM where SDRUH = 'D';
    insert into DIPL (DIDENT, DTYP, DZAMEK, DFAK, DVEDOUCI) select SIDENT, 'I', 'Z', SFAK, SUCIT from STUDIUM where SDRUH = 'D')");
  // Refreshes the list of studies and returns supervisor and dissertation for 901, 903 and 904, in
  // this order. Both halves of a pair must change together.
  const auto named = [&] {
    study.Main->MObnovaClick();
    return study.House.Rows("select SUCIT, DVEDOUCI from STUDIUM join DIPL on DIDENT = SIDENT order by SIDENT")
        .join(' ');
  };
  CurrentRights.UFiltr[tbSTUD] = "SFAK = '90010'";
  study.House.SetNow("2027-01-31 08:00:00");
  CHECK(named() == "00021|00021 00021|00021 00021|00021");
  study.House.SetNow("2027-02-01 08:00:00");
  CHECK(named() == "00013|00013 00021|00021 00021|00021");  // the graduate keeps his; the last is another faculty's
  CurrentRights.UFiltr[tbSTUD] = "SFAK = '90020'";          // another role in the same program
  // The run for the first faculty on the same day must not count for this one, so 904 is still
  // brought up to date.
  CHECK(named() == "00013|00013 00021|00021 00013|00013");
  CHECK(study.Stored("to_char(SDUCIT, 'DD.MM.YYYY')") == "01.02.2027");

  // Of two the study names the last: nobody's morning waits for the other one day after day.
  study.House.Run("insert into ZAM2STUDIUM (SIDENT, ZAMKOD, TYP, DOD) values (901, '00021', 'S', date '2027-02-02')");
  CurrentRights.UFiltr[tbSTUD] = "SFAK = '90010'";
  // Counts how often a study is read for locking. The first morning needs one lock for 901; the
  // second finds the right name in place and must add none, so the count stays 1 in both rounds.
  int locked = 0;
  const StatementTap tap([&](const QString& sql) { locked += sql.contains("from STUDIUM where SIDENT = :KEY for"); });
  for (const char* morning : { "2027-02-02 08:00:00", "2027-02-03 08:00:00" }) {
    study.House.SetNow(morning);
    CHECK(named() == "00021|00021 00021|00021 00013|00013");
    CHECK(locked == 1);
  }
  CHECK(study.Said() == "");
}

TEST_CASE("stays abroad: a request is checked, carried into the study, and goes on once the study is saved") {
  ShownStudy study(";delete from STAZ2STUD; update STUDIUM set SSTAV = 'O'",  // repeats the year, and so after the stay
                   { "Ne", "Ano" });
  // The dialog is refused three times in a row and stays open: for the school's country, for a
  // period that ends on the day it begins, and for dates without a year that fall into the spring
  // of 2026.
  study.Windows["FVyjezdNaStazEdit"] = [&](Window dialog) {
    dialog.TypeInto("EditSSTAZ", "E");
    dialog.TypeInto("EditSSTAZSTAT", "703");
    dialog.TypeInto("EditZAHRVS", "1");
    dialog.TypeInto("EditDOD", "1.12.2026");
    dialog.TypeInto("EditDDO", "1.12.2026");
    dialog.Click("bOK");
    CHECK(study.Said() == "Stát stáže a stát školy se neshoduje");
    dialog.TypeInto("EditZAHRVS", "2");
    dialog.Click("bOK");
    CHECK(study.Said().contains("datum DO"));
    dialog.TypeInto("EditDOD", "1.2.");  // of the coming spring
    dialog.TypeInto("EditDDO", "30.6.");
    dialog.Click("bOK");
    CHECK(study.Said().startsWith("Stáž: období od 01.02.2026 do 30.06.2026 už dávno uplynulo."));
    dialog.TypeInto("EditDOD", "1.12.2026");
    dialog.TypeInto("EditDDO", "1.3.2027");
    // Only an approved request can be carried over, so the button has to close with Up and open
    // again with Down. Tab leaves the box, which completes the choice.
    for (const auto& [key, approved] : { std::pair("Up", false), { "Down", true } }) {  // a new one, and approved again
      dialog.Get<TComboBox>("cbStav").SetFocus();
      Press(key);
      Press("Tab");
      CHECK(dialog.Get<TButton>("bPrenes").Enabled() == approved);
    }
    dialog.Click("bPrenes");
  };
  study.Main->TStazNavrh.Click();
  // The list of stays remains open after the click, beside the main window, and is therefore
  // looked up and worked directly instead of by a script.
  TForm& stays = *FindForm("FVyjezdNaStaz");
  Window{ stays }.Click("bNovy");
  const QString request = "select ZADOST, VYSLEDEK, to_char(DVYJEZD, 'DD.MM.') from STAZ2STUD";
  // Carried over but not saved: the request still has S, and it becomes U only with the save of
  // the study.
  CHECK(study.House.Rows(request) == QStringList{ "S|P|01.12." });
  REQUIRE(study.Main->Editing());
  study.Main->BStudPostRefresh.Click();
  INFO(study.Said());
  CHECK(study.Stored("SSTAV, SSTAZ, SSTAZSTAT, to_char(SDOSTAV, 'DD.MM.YYYY')") == "V|E|703|01.03.2027");
  CHECK(study.House.Rows(request) == QStringList{ "U|P|01.12." });
  const QString abroad = "select SIDENT from STUD where SJESTAZ = 'A'";
  CHECK(study.House.Value(abroad) == "901");

  StudyStateVExpired = true;  // only the request can end it now
  study.Windows["FVyjezdNaStazEdit"] = [](Window dialog) {
    dialog.TypeInto("EditDPRIJEZD", "19.12.2026");
    dialog.Click("bUkoncit");
  };
  Window{ stays }.Click("bDetail");
  REQUIRE(study.Main->Editing());
  study.Main->BStudPostRefresh.Click();
  INFO(study.Said());
  // With the return on 19.12. the study goes back to O from the following day, and the stay and
  // its last day are emptied.
  CHECK(study.Stored("SSTAV, SSTAZ, to_char(SDSTAV, 'DD.MM.YYYY'), SDOSTAV") == "O||20.12.2026|");
  CHECK(study.House.Value(abroad) == "");
  study.Main->LocateRecord("902");
  // The open list follows the main window to another study, which has no stays.
  CHECK(Window{ stays }.Get<DataGrid>("GStaze").Data()->Empty());
  stays.Close();
  // Lets the messages left by the closing run while the window and its database still exist.
  ProcessMessages();
}

TEST_CASE("stays abroad: after a request is deleted the next one is marked, and not the first") {
  // The number goes into both the ID and the month: 0 gives 90 from October, 1 gives 91 from
  // November and 2 gives 92 from December.
  const QString request =
      "insert into STAZ2STUD (ID, SIDENT, SSTAZ, SSTAZSTAT, ZADOST, DOD)"
      " values (9%1, 901, 'E', '703', 'N', date '2026-1%1-01');";
  ShownStudy study(";delete from STAZ2STUD;" + request.arg(0) + request.arg(1) + request.arg(2), { "Ano" });
  study.Main->TStazNavrh.Click();
  TForm& stays = *FindForm("FVyjezdNaStaz");
  Dataset& shown = *Window{ stays }.Get<DataGrid>("GStaze").Data();
  REQUIRE(shown.Locate({ "ID" }, { "91" }));
  Window{ stays }.Click("bSmazat");
  // The latest stands first, so after 91 comes 90; a list that jumped back to its start would mark
  // 92.
  CHECK(shown["ID"].Text() == "90");
  CHECK(study.House.Rows("select ID from STAZ2STUD order by ID") == QStringList{ "90", "92" });
  stays.Close();
  ProcessMessages();
}

TEST_CASE("stays abroad: the former one cannot be ended any more when the student is on another") {
  const QString request =
      "insert into STAZ2STUD (ID, SIDENT, SSTAZ, SSTAZSTAT, ZADOST, DOD, DDO)"
      " values (%1, 901, 'E', '703', 'U', date '%2', date '%3');";
  // The student has been away since 1.12.2026, which is the stay 92. The stay 91 ended on 20.11.
  // and must not end the present state; 93 is still to come.
  ShownStudy study(";delete from STAZ2STUD; update STUDIUM set SSTAV = 'V', SDSTAV = date '2026-12-01';" +
                   request.arg("91", "2026-09-01", "2026-11-20") + request.arg("92", "2026-12-01", "2027-02-10") +
                   request.arg("93", "2027-10-01", "2028-02-10"));
  StudyStateVExpired = true;
  study.Main->TStazNavrh.Click();
  TForm& stays = *FindForm("FVyjezdNaStaz");
  for (const auto& [id, present] : { std::pair("91", false), { "92", true } }) {
    CAPTURE(id);
    // The copy named ends is taken for each round, as the script runs only later, in the click on
    // bDetail.
    study.Windows["FVyjezdNaStazEdit"] = [&, ends = present](Window dialog) {
      CHECK(dialog.Get<TButton>("bUkoncit").Enabled() == ends);
      dialog.Click("bNavrat");
    };
    REQUIRE(Window{ stays }.Get<DataGrid>("GStaze").Data()->Locate({ "ID" }, { id }));
    Window{ stays }.Click("bDetail");
  }
  stays.Close();
  ProcessMessages();
}

TEST_CASE("stays abroad: one of the next academic year is planned, and begins for who has advanced into it") {
  // The state and the planned state are read as one text. A stay from 1.9.2027 leaves S in force
  // and plans V with both dates, hence SV. In a study already in the year 2027 the stay is the
  // present state at once, and nothing is left planned.
  const struct {
    QString Study, From, Stored;
  } cases[] = {
    { "SNSTAV = null", "1.9.2027", "SV|01.09.2027|31.01.2028" },
    { "SNSTAV = null, SSKR = 2027, SDSTAV = date '2027-10-01'", "15.10.2027", "V||" },
  };
  for (const auto& one : cases) {
    INFO(one.Study);
    ShownStudy study(";delete from STAZ2STUD; update STUDIUM set " + one.Study + " where SIDENT = 901");
    study.Windows["FVyjezdNaStazEdit"] = [&](Window dialog) {
      dialog.TypeInto("EditSSTAZ", "E");
      dialog.TypeInto("EditSSTAZSTAT", "703");
      dialog.TypeInto("EditDOD", one.From);
      dialog.TypeInto("EditDDO", "31.1.2028");
      dialog.Click("bPrenes");
    };
    study.Main->TStazNavrh.Click();
    TForm& stays = *FindForm("FVyjezdNaStaz");
    Window{ stays }.Click("bNovy");
    REQUIRE(study.Main->Editing());
    study.Main->BStudPostRefresh.Click();
    INFO(study.Said());
    CHECK(study.Stored("SSTAV || SNSTAV, to_char(SDNSTAV, 'DD.MM.YYYY'), to_char(SDONSTAV, 'DD.MM.YYYY')") ==
          one.Stored);
    // In both cases the request is settled by the save, also when the stay is only planned.
    CHECK(study.House.Value("select ZADOST from STAZ2STUD") == "U");
    stays.Close();
    ProcessMessages();
  }
}
