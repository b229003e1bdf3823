/*
 * Enters graduations through the dialog FEAbs and checks the study, the person and what follows
 * from them: titles, theses, diplomas, ceremonies and rewards. Most cases set up a TestHouse from
 * kGraduate, find study 901 in the list of a RunningWindow, register with InWindow what is to be
 * done in the dialog, and then open it by clicking MStAbsolv. The handler has to be registered
 * before that click, since it acts while the dialog is open. Study 902 has nearly the same data
 * and often serves to show that a neighbour was not changed. Some cases call functions directly,
 * without a window.
 */
#include "programs/student/changes/graduation_window.h"

#include "all_or_nothing.h"
#include "common/sql/statements.h"
#include "domain/ceremonies/ceremony_terms.h"
#include "domain/ceremonies/matriculation_dialog.h"
#include "programs/student/changes/graduation_data_check.h"
#include "programs/student/changes/graduation_followups.h"
#include "programs/student/record/study_post.h"
#include "programs/student/running_window.h"
#include "programs/student/tabs/study_ceremony.h"
#include "programs/student/theses/supervisor_rewards.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/study_datasets.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "user_hand.h"
#include "window_hand.h"

// Černá (901) passed her state examination on 15 December, and has a social scholarship without an end.
static const QString kGraduate = kStudies + R"(;
  update OSOBA set OVZDPR = 'K', OID_OSOBA = OIDENT, OPOHL = '2' where OIDENT in (911, 912);
  update STUDIUM set SDSOCSTIP = date '2026-10-01', SNSTAV = 'S', SDNSTAV = date '2027-10-01';
  delete from ZKOUS; delete from STIP; delete from DIPL;
  insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZSKR, ZSEM, ZROC, ZTYP, ZVYSL, ZSPLCELK, ZDATUM)
    select 901, min(POVINN), 1, 1, '2026', '1', 2, '1', '2', 'S', date '2026-12-15' from POVINN;
  insert into DIPL (DIDENT, DTYP, DZAMEK, DNAZEV) select SIDENT, 'B', 'Z', 'Práce' from STUDIUM;
  insert into ROZVST (RSSTUDENT, RSZPOVINN, RSSKR, RSSEM) select SIDENT, 'X', '2027', '1' from STUDIUM)";

// Term 1 is a graduation on 1 February 2027 at 10:00, since 10 / 24 of a day is added, and its
// room takes one student. Terms 2 and 3 are matriculations on both sides of the new academic year.
// Capacities exist for 2026 alone, so term 3, on 1 October, has none.
static const QString kTerms = R"(;
  insert into WLANG (LMODUL, LNAME, LFAK, LDEF_CS) values ('promoce', 'promocni_mistnost_A', '90000', 'Aula (vzadu)');
  insert into PROMOCE_TERMIN (TIDTERMIN, TTYP, TSTAV, TUCEBNA, TOD)
    select 1, 'P', 'O', 'A', date '2027-02-01' + 10 / 24 from DUAL union all select 2, 'I', 'O', 'A', date '2027-09-30' from DUAL
    union all select 3, 'I', 'O', 'A', date '2027-10-01' from DUAL;
  insert into PROMOCE_FAKULTA (FIDTERMIN, FFAK) select TIDTERMIN, '90010' from PROMOCE_TERMIN;
  insert into PROMOCE_KAPACITY (KUCEBNA, KTYP, KSKR, KMAXSTUDENTU)
    select 'A', 'P', '2026', 1 from DUAL union all select 'A', 'I', '2026', 100 from DUAL)";

// The day of the state must equal that of the last state examination in kGraduate, 15 December, or
// the dialog refuses it. Nothing is confirmed here, so a case can still change single fields
// before it clicks BtnOK.
static void TypeGraduation(TForm& form) {
  Fill(form, "eDDUspech", "14.12.2026");
  Fill(form, "EditSDStav", "15.12.2026");
  Fill(form, "EditSCVyslSZ", "2");
}

TEST_CASE("graduation: the state, its history and all that follows") {
  TestHouse house(kGraduate +
                  "; insert into WCONFIG (CMODUL, CNAME, CLEVEL1, CFAK, CVALUE)"
                  " values ('stev', 'exe_student_absol_obor', 'B', '90010', '1');"
                  "update OSOBA set OMAIL = 'eva@posta.test' where OIDENT = 911");
  // The case runs from its beginning once for each of the two branches, with a new house each
  // time. Both have to end with the same results.
  SUBCASE("of a person whom the registry knows") {}
  SUBCASE("without the registry") { house.Run("update OSOBA set OID_OSOBA = null"); }
  RunningWindow window({ "Ano" });
  LocateStudyInList(901);
  {
    // This handler lives to the end of the block, and the second one for the same dialog takes its
    // place afterwards. The day typed is one later than the examination of 15 December, so the
    // state must remain S.
    const InWindow refused("FEAbs", [&](TForm& form) {
      TypeGraduation(form);
      Fill(form, "EditSDStav", "16.12.2026");
      Click(form, "BtnOK");
      CHECK(window.Said.Take().find("není shodné s datem plnění poslední části SZ") != std::string::npos);
    });
    window->MStAbsolv.Click();
    CHECK(window->QStud1["SSTAV"].Text() == "S");
  }
  const InWindow dialog("FEAbs", [&](TForm& form) {
    TypeGraduation(form);
    Click(form, "BtnOK");
    const std::string said = window.Said.Take();
    INFO(said);
    CHECK(form.ModalResult == mrOk);
  });
  window->MStAbsolv.Click();
  // 901 becomes A, loses its planned next state, and its social scholarship without an end gets
  // the day of graduation as its end. The education of the person rises from K to R. The row of
  // 902 is what it was before.
  CHECK(house.Rows("select SSTAV, SNSTAV, SARCPRIJMENI, to_char(SDOSOCSTIP, 'DD.MM.'), OVZDPR, OTITUL"
                   " from STUDIUM, OSOBA where OIDENT = SOIDENT order by SIDENT") ==
        QStringList{ "A||Černá|15.12.|R|Bc.", "S|S|||K|" });
  CHECK(house.Rows("select DIDENT, to_char(DDUSPECH, 'DD.MM.') from DIPL order by DIDENT") ==
        QStringList{ "901|14.12.", "902|" });
  // The history keeps S, the state that was left.
  CHECK(house.Rows("select HIDENT, HPODTYP from HIST where HTYP = 'S'") == QStringList{ "901|S" });
  // The timetable of 2027 is removed for the graduate alone.
  CHECK(house.Rows("select RSSTUDENT from ROZVST") == QStringList{ "902" });
  CHECK(house.Value("select count(*) from JOB_MAIL_TEXT") == "1");
  CHECK(window.Said.Take().find("Studentovi se zapsal titul \"Bc.\"") != std::string::npos);

  // The study is in state A now, which is not among those from which one can graduate, so a second
  // attempt ends with a message.
  window->MStAbsolv.Click();
  CHECK(window.Said.Take() == "Student nemůže absolvovat, nemá stav S, O, D, R, V, U, nebo P");
}

TEST_CASE("graduation: where the user sees the titles, one that the person holds is not put before it again") {
  for (const char* held : { "", "Bc." }) {
    TestHouse house(kGraduate + "; update OSOBA set OTITUL = '" + held + "' where OIDENT = 911");
    SettingsForTests().UniversityInstallation = "";
    RunningWindow window({ "Ano" });
    LocateStudyInList(901);
    const InWindow dialog("FEAbs", [&](TForm& form) {
      TypeGraduation(form);
      // The title is worked out when the field with the day is left, so that event is fired by
      // hand after filling it in. Putting the new title before a held one without a check would
      // show Bc. Bc. in the second round.
      Fire(Named<TDBEdit>(form, "EditSDStav").OnExit, &form);
      CHECK(Named<TEdit>(form, "eAbsTitul").Text() == "Bc.");
    });
    window->MStAbsolv.Click();
  }
}

TEST_CASE("graduation: without a thesis the day of its defence is not taken for the number of the diploma") {
  // The first round keeps the thesis of 901, the second deletes all of them. The same keys must
  // reach the same fields in both.
  for (const char* theses : { "901", "0" }) {
    TestHouse house(kGraduate + "; delete from DIPL where DIDENT <> " + theses);
    RunningWindow window({ "Ano" });
    LocateStudyInList(901);
    const InWindow dialog("FEAbs", [&](TForm& form) {
      // The form is shown and its messages are handled first, because focus and key presses need a
      // visible window.
      form.Show();
      ProcessMessages();
      Named<TDBEdit>(form, "EditSPOSTAV").SetFocus();
      // The first Tab leads to the day of the defence and the second to the number of the diploma.
      // If the first field were skipped without a thesis, the day would land in the number.
      Press("Tab");
      Type("14.12.2026");
      Press("Tab");
      Type("2026/1");
      CHECK(Named<TDBEdit>(form, "EditSDipl").Text() == "2026/1");
    });
    window->MStAbsolv.Click();
  }
}

TEST_CASE("graduation: a surname that holds since a later day stands on the diploma only when the user says so") {
  // The surname holds since the day of graduation in one round, which needs no question, and since
  // the day after in the other.
  for (const auto& [since, asked] : { std::pair("2026-12-15", false), std::pair("2026-12-16", true) }) {
    TestHouse house(kGraduate + "; update OSOBA set ODPRIJMENI = date '" + since + "' where OIDENT = 911");
    RunningWindow window({ "Ano" });
    LocateStudyInList(901);
    const InWindow dialog("FEAbs", [&](TForm& form) {
      TypeGraduation(form);
      {
        // Collects the messages of this one click and answers them apart from the window. In the
        // round with the question the answer is Ne, so the dialog stays open for the correction.
        ShownMessages said({ asked ? "Ne" : "Ano" });
        Click(form, "BtnOK");
        CHECK((said.Take().find("Příjmení Černá platí až od 16.12.2026") != std::string::npos) == asked);
      }
      // Without a question the first click has already saved the graduation, and the dialog needs
      // nothing more.
      if (!asked) return;
      Fill(form, "EditSArcPrijmeni", "Bílá");
      Click(form, "BtnOK");
    });
    window->MStAbsolv.Click();
    CHECK(house.Value("select SARCPRIJMENI from STUDIUM where SIDENT = 901") == (asked ? "Bílá" : "Černá"));
  }
}

TEST_CASE("graduation: entered after a later one of the same person, it asks about the title that this has given") {
  // Each row has the day of the other graduation, the titles archived with it, and whether a
  // question is due. On 16 December without a title, Bc. may come from that later graduation. With
  // Ing. Bc. archived there, the person had it before. A graduation on 14 December is not a later
  // one.
  for (const auto& [later, before, asked] :
       { std::tuple("2026-12-16", "", true), { "2026-12-16", "Ing. Bc.", false }, { "2026-12-14", "", false } }) {
    // 902 is given to the person of 901, so that one person has two studies, the other of them
    // finished.
    TestHouse house(kGraduate + "; update OSOBA set OTITUL = 'Bc.' where OIDENT = 911;" +
                    QString("update STUDIUM set SOIDENT = 911, SSTAV = 'A', SDSTAV = date '%1', SARCPRIJMENI = 'Černá',"
                            " SARCTITUL = '%2' where SIDENT = 902")
                        .arg(later, before));
    RunningWindow window({ "Ano" });
    LocateStudyInList(901);
    const InWindow dialog("FEAbs", [&](TForm& form) {
      TypeGraduation(form);
      {
        ShownMessages said({ asked ? "Ne" : "Ano" });
        Click(form, "BtnOK");
        CHECK((said.Take().find("Titul Bc. nebyl uveden ani při pozdějším absolvování") != std::string::npos) == asked);
      }
      if (!asked) return;
      // After Ne the title is emptied and saved so. In the other rounds the title held before is
      // archived, hence ABc.
      Fill(form, "EditSArcTitul", "");
      Click(form, "BtnOK");
    });
    window->MStAbsolv.Click();
    CHECK(house.Value("select SSTAV || SARCTITUL from STUDIUM where SIDENT = 901") == (asked ? "A" : "ABc."));
  }
}

TEST_CASE("graduation: names and titles that a colleague enters meanwhile are shown before they are archived") {
  // The dialog has read the old names by the time the colleague changes them, and comparing them
  // at BtnOK brings the difference to light.
  TestHouse house(kGraduate + "; update OSOBA set OID_OSOBA = null");
  bool titlesShown = false;
  SUBCASE("at the university") {}
  SUBCASE("where the user sees the titles") {
    SettingsForTests().UniversityInstallation = "";
    titlesShown = true;
  }
  RunningWindow window({ "Ano" });
  LocateStudyInList(901);
  const InWindow dialog("FEAbs", [&](TForm& form) {
    TypeGraduation(form);
    house.Run("update OSOBA set OPRIJMENI = 'Bílá', OTITUL = 'Ing.' where OIDENT = 911");
    Click(form, "BtnOK");
    CHECK(window.Said.Take().find("mezitím změnil jiný uživatel") != std::string::npos);
    // The first click must not save: the dialog stays open and shows the new names. The second
    // click then archives what the user has seen.
    CHECK(form.ModalResult == mrNone);
    CHECK(Named<TDBEdit>(form, "EditSArcPrijmeni").Text() == "Bílá");
    if (titlesShown) CHECK(Named<TEdit>(form, "eAbsTitul").Text() == "Bc. Ing.");
    Click(form, "BtnOK");
  });
  window->MStAbsolv.Click();
  INFO(window.Said.Take());
  // SARCTITUL takes the title held before graduation, Ing., and OTITUL the new one put in front of
  // it.
  CHECK(house.Rows("select SSTAV, SARCPRIJMENI, SARCTITUL, OTITUL from STUDIUM join OSOBA on OIDENT = SOIDENT"
                   " order by SIDENT") == QStringList{ "A|Bílá|Ing.|Bc. Ing.", "S|||" });
}

TEST_CASE("graduation: a rigorous procedure gives the title of its field, also to the first who gets it") {
  // The field may state its title as an abbreviation or as the code of a TITUL row. Subtracting
  // 900 gives study 901 the field R1, with the abbreviation, and 902 the field R2, with the code
  // 77; both must lead to RNDr.
  TestHouse house(kStudies + R"(;
    insert into TITUL (KOD, ZKRATKA, DRUH) values (77, 'RNDr.', 'P');
    insert into OBOR (KOD, RIGOTITUL) select 'R1', 'RNDr.' from DUAL union all select 'R2', '77' from DUAL;
    update STUDIUM set SDRUH = 'R', SOBOR = 'R' || (SIDENT - 900))");
  for (Dataset& study : Rows("select * from STUDIUM order by SIDENT")) {
    const std::optional<GraduationTitle> title = FindGraduationTitle(study);
    // A missing title becomes an empty string, so that the comparison fails with both values
    // printed instead of reading an empty optional.
    CHECK((title ? title->Abbreviation : QString()) == "RNDr.");
  }
}

TEST_CASE("graduation: who graduates again has neither the title nor the day of the one that was taken back") {
  for (const char* held : { "", "MUDr." }) {
    TestHouse house(kGraduate + "; update OSOBA set OID_OSOBA = null, OTITUL = '" + held + "' where OIDENT = 911");
    RunningWindow window({ "Ano" });
    // The same study graduates twice in one house. Between the rounds its state is taken back in
    // the database, but the title stays with the person, so the second round shows whether it is
    // added or archived again.
    for (const char* day : { "15.12.2026", "16.12.2026" }) {
      LocateStudyInList(901);
      const InWindow dialog("FEAbs", [&](TForm& form) {
        TypeGraduation(form);
        Fill(form, "EditSDStav", day);
        Click(form, "BtnOK");
      });
      window->MStAbsolv.Click();
      const std::string said = window.Said.Take();
      INFO(said);
      // With MUDr. held, the first day gives Bc. MUDr., then A, then the archived MUDr. and 15.12.
      // trimmed removes the space that is left when no title was held.
      CHECK(house.Value("select OTITUL || SSTAV || SARCTITUL || to_char(ODVZDPR, ' DD.MM.') from STUDIUM, OSOBA"
                        " where OIDENT = SOIDENT and SIDENT = 901") ==
            QString("Bc. %1").arg(held).trimmed() + "A" + held + " " + QString(day).left(6));
      // The examination is moved to 16 December as well, because the next round graduates on that
      // day and the dialog compares the two.
      house.Run(R"(
        update STUDIUM set SSTAV = 'S', SDSTAV = SDSTUPR, SARCTITUL = null where SIDENT = 901;
        update ZKOUS set ZDATUM = date '2026-12-16' where ZIDENT = 901)");
      // Reads the list again, since the update went past the window and it would still show state
      // A.
      window->MObnovaClick();
    }
  }
}

TEST_CASE("graduation: the lower title that it has hidden is named when it is taken back") {
  TestHouse house(kGraduate + R"(;
    update STUDIUM set SDRUH = 'N' where SIDENT = 901;
    insert into OSOBAUZIVTITUL (ID_OSOBA, ID_TITUL, HODNOTA, DRUH, PORADI, VEREJNY)
      select OIDENT, 24, 'Bc.', 'P', 1, 0 from OSOBA where OIDENT in (911, 912))");
  const ShownMessages said;
  // Both persons have a Bc. that is not public, but 901 alone is of kind N, whose graduation can
  // have hidden it. 902 must not be told so.
  for (Dataset& study : Rows("select * from STUDIUM order by SIDENT")) {
    CHECK(TakeBackGraduation(study).join(' ').contains("Titul \"Bc.\" je od absolvování neveřejný") ==
          (study["SDRUH"].Text() == "N"));
  }
}

TEST_CASE("graduation: the lower title leaves nothing behind that joined it with others") {
  // The lower title goes out together with the et or the comma that tied it to others, and the new
  // one is put in front. Ing., Bc. becomes Mgr. Ing. without the comma; Bc. et Bc. leaves nothing
  // but Mgr.
  const GraduationTitle master{ .Abbreviation = "Mgr.", .Lower = "Bc." };
  for (const auto& [held, now] : { std::pair("", "Mgr."),
                                   { "Bc. et Bc.", "Mgr." },
                                   { "Ing., Bc.", "Mgr. Ing." },
                                   { "Bc. et Ing.", "Mgr. Ing." } })
    CHECK(master.AddedTo(held) == now);
}

TEST_CASE("graduation: without the registry, too, a master is no longer called a bachelor") {
  TestHouse house(kGraduate + R"(;
    update STUDIUM set SDRUH = 'N' where SIDENT = 901; update DIPL set DTYP = 'D';
    update AKRFDOPARAM set DRUH = 'N', TITUL = 'Mgr.';
    update OSOBA set OID_OSOBA = null, OTITUL = 'Ing. Bc.' where OIDENT in (911, 912))");
  RunningWindow window({ "Ano" });
  LocateStudyInList(901);
  const InWindow dialog("FEAbs", [&](TForm& form) {
    TypeGraduation(form);
    Click(form, "BtnOK");
  });
  window->MStAbsolv.Click();
  INFO(window.Said.Take());
  // Bc. is dropped and Mgr. goes to the front. The other person, with the same titles, keeps both
  // in their order.
  CHECK(house.Rows("select OTITUL from OSOBA where OIDENT in (911, 912) order by OIDENT") ==
        QStringList{ "Mgr. Ing.", "Ing. Bc." });
  // The study is opened for editing before the graduation is taken back on its record. The person
  // has no registry entry, so the text speaks of a title that was replaced and not of one that was
  // hidden.
  window->MStEdit.Click();
  CHECK(TakeBackGraduation(window->QStud1).join(' ').contains("Titul \"Bc.\" při absolvování nahradil vyšší"));
}

TEST_CASE("graduation: who has advanced already and passed before the new year is not its graduate unasked") {
  // The study is already in the year 2027, while 15 December 2026 lies in the year before, so the
  // day and the year do not fit together.
  TestHouse house(kGraduate + "; update STUDIUM set SSKR = '2027', SDSTAV = date '2027-10-01'");
  RunningWindow window({ "Ne" });
  LocateStudyInList(901);
  const InWindow dialog("FEAbs", [&](TForm& form) {
    TypeGraduation(form);
    Named<TEdit>(form, "EditSDStav").SetModified(true);  // as typing does
    Click(form, "BtnOK");
    CHECK(window.Said.Take().find("(15.12.2026) neodpovídá zadanému akademickému roku") != std::string::npos);
    CHECK(form.ModalResult == mrNone);
  });
  window->MStAbsolv.Click();
  // The checks above stand inside the handler and would be skipped without notice if the dialog
  // had not opened.
  CHECK(dialog.Shown == 1);
}

TEST_CASE("graduation: a ceremony that was before it gave no diploma, a later one awaits the graduate") {
  // The ceremony was either one day before the graduation or on its very day. In the first round
  // the term and the handing over are removed; in the second both stay.
  for (const auto& [day, kept] : { std::pair("2026-12-14", "901||"), std::pair("2026-12-15", "901|1|15.12.") }) {
    TestHouse house(kGraduate + "; update STUDIUM set SIDDIPL = 1, SDDIPL = date '" + day +
                    "' + 10 / 24, SDDIPLPREDAN = date '" + day + "'");
    RunningWindow window({ "Ano" });
    LocateStudyInList(901);
    const InWindow dialog("FEAbs", [&](TForm& form) {
      TypeGraduation(form);
      Click(form, "BtnOK");
    });
    window->MStAbsolv.Click();
    CHECK(house.Rows("select SIDENT, SIDDIPL, to_char(SDDIPLPREDAN, 'DD.MM.') from STUDIUM where SSTAV = 'A'") ==
          QStringList{ kept });
    // 902 has the same ceremony but does not graduate, so its term must remain.
    CHECK(house.Value("select SIDDIPL from STUDIUM where SIDENT = 902") == "1");
  }
}

TEST_CASE("graduation: when its day is put right, the education and the rewarded length that it has given follow") {
  TestHouse house(kGraduate + R"(;
    delete from ODMENA;
    update STUDIUM set SSTAV = 'A', SDSTAV = date '2026-12-11', SNSTAV = null, SDNSTAV = null, SCVYSLSZ = '2',
                       SARCPRIJMENI = 'A', SARCJMENO = 'B';
    update OSOBA set OVZDPR = 'R', ODVZDPR = date '2026-12-11', ODOBORVZDELANI = date '2026-12-11'
     where OIDENT in (911, 912);
    insert into ODMENA (ID, ODELKA, OSUMA) select SIDENT, 7, 5000 from STUDIUM)");
  // Moves the day from 11 to 15 December by editing the study and not through the dialog.
  // REQUIRE_FALSE shows that the record was saved, as a refused one would stay open for editing.
  const auto edit = [](RunningWindow& window) {
    LocateStudyInList(901);
    window->MStEdit.Click();
    window->QStud1["SDSTAV"].Set("15.12.2026");
    window->BStudPostRefresh.Click();
    const std::string said = window.Said.Take();
    INFO(said);
    REQUIRE_FALSE(window->Editing());
    CHECK(said.find("změnila z 7 na ") != std::string::npos);
  };
  // The new length of study is not compared as a number: decode gives former while it is still 7
  // and nothing once it has changed.
  const QString record = R"(
    select OVZDPR, to_char(ODVZDPR, 'DD.MM.'), to_char(ODOBORVZDELANI, 'DD.MM.'), decode(ODELKA, 7, 'former')
      from STUDIUM join OSOBA on OIDENT = SOIDENT join ODMENA on ID = SIDENT order by SIDENT)";
  const QString other = "R|11.12.|11.12.|former";
  SUBCASE("his highest one") {
    RunningWindow window({ "Ano" });
    edit(window);
    // The education R came from this graduation, so both of its days follow.
    CHECK(house.Rows(record) == QStringList{ "R|15.12.|15.12.|", other });
  }
  SUBCASE("a higher one from elsewhere stays") {
    // The highest education is now T and not from this study, so its days stay at 11 December. The
    // length for the reward still changes, as it depends on the study itself.
    house.Run("update OSOBA set OVZDPR = 'T' where OIDENT = 911");
    RunningWindow window({ "Ano" });
    edit(window);
    CHECK(house.Rows(record) == QStringList{ "T|11.12.|11.12.|", other });
  }
}

TEST_CASE("graduation: the reward passes to the supervisor who was put right, until the office has set its amount") {
  // Without an amount in OSUMA the share passes to 00013; with 5000 it stays with 00021. The user
  // is told about the share in either round.
  for (const auto& [amount, owner] : { std::pair("null", "00013"), std::pair("5000", "00021") }) {
    TestHouse house(kGraduate + R"(;
      delete from ODMENA; delete from ODMENAPODIL;
      update STUDIUM set SSTAV = 'A', SDSTAV = date '2026-12-15', SNSTAV = null, SDNSTAV = null, SCVYSLSZ = '2',
                         SARCPRIJMENI = 'A', SARCJMENO = 'B', SUCIT = '00021', SDUCIT = SDSTUPR;
      insert into ODMENAPODIL (OPID, OPIDENT, OPCASTKA) select SIDENT, '00021', 100 from STUDIUM;
      insert into ODMENA (ID, ODELKA, OSUMA) select SIDENT, 7, )" +
                    QString(amount) + " from STUDIUM");
    RunningWindow window({ "Ano" });
    LocateStudyInList(901);
    window->MStEdit.Click();
    window->QStud1["SUCIT"].Set("00013");
    window->BStudPostRefresh.Click();
    const std::string said = window.Said.Take();
    INFO(said);
    REQUIRE_FALSE(window->Editing());
    CHECK(said.find("odíl na odměně školitelů") != std::string::npos);
    // The second row belongs to 902, whose supervisor was not changed.
    CHECK(house.Rows("select OPIDENT, OPCASTKA from ODMENAPODIL order by OPID") ==
          QStringList{ QString(owner) + "|100", "00021|100" });
  }
}

TEST_CASE("graduation: a diploma does not get the number of another one by hand") {
  TestHouse house(kGraduate + "; update STUDIUM set SDIPL = '2026/00007' where SIDENT = 902");
  RunningWindow window({ "Ano" });
  LocateStudyInList(901);
  const InWindow dialog("FEAbs", [&](TForm& form) {
    TypeGraduation(form);
    // The first number belongs to 902, the second differs from it by a space alone, and the third
    // is free.
    for (const char* number : { "2026/00007", "2026/ 00007", "2026/00008" }) {
      // Checked at the start of each turn, so it proves that the numbers before were refused.
      // After the third click the state is looked at outside the dialog.
      CHECK(house.Value("select SSTAV from STUDIUM where SIDENT = 901") == "S");
      Fill(form, "EditSDipl", number);
      Click(form, "BtnOK");
    }
  });
  window->MStAbsolv.Click();
  CHECK(window.Said.Take().find("Číslo diplomu 2026/00007 již existuje.") != std::string::npos);
  CHECK(house.Value("select SDIPL || SSTAV from STUDIUM where SIDENT = 901") == "2026/00008A");
  window->MStEdit.Click();
  window->QStud1["SDIPL"].Set("2026/00007");
  window->BStudPostRefresh.Click();
  // The same rule holds when a finished graduate is edited: the save is refused, the record stays
  // open and has to be cancelled before the next steps.
  CHECK(window->Editing());
  CHECK(window.Said.Take().find("již existuje") != std::string::npos);
  window->BStudCancel.Click();

  house.Run("update STUDIUM set SDKONTRTISKDIPL = date '2026-12-18' where SIDENT = 901");
  // Once the data have been sent, these three columns can still be changed. The value is saved
  // each time, and the user learns that the former one has gone out already.
  for (const auto& [column, value] :
       { std::pair("SDIPL", "2026/00009"), std::pair("SCVYSLSZ", "3"), std::pair("STYPDIPL", "M") }) {
    window->MStEdit.Click();
    window->QStud1[column].Set(value);
    window->BStudPostRefresh.Click();
    CHECK(house.Value(QString("select %1 from STUDIUM where SIDENT = 901").arg(column)) == value);
    CHECK(window.Said.Take().find("byly odeslány už 18.12.2026") != std::string::npos);  // with the former one
  }
}

TEST_CASE("graduation: a field that is put right names the title that it gives, unless the graduate has it") {
  for (const char* held : { "", "Bc." }) {
    TestHouse house(kGraduate + R"(;
      insert into OBOR (KOD, NAZEV, FAKULTA, STUPR, NOBOR1, JAZYK)
        values ('BDAT', 'Data', '90010', '9001', '9001R001', 'CZE');
      insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, DELKA, MAXDELKA, MAXROC, AFID, SPLATI, VYOBEC)
        values (8, '90010', 'B', 'D', 'BDAT', '30', '050', 3, 1, 'T', '900001');
      update STUDIUM set SSTAV = 'A', SDSTAV = date '2026-12-15', SNSTAV = null, SDNSTAV = null, SCVYSLSZ = '2',
                         SARCPRIJMENI = 'A', SARCJMENO = 'B';
      update OSOBA set OTITUL = ')" +
                    QString(held) + "' where OIDENT = 911");
    RunningWindow window({ "Ano" });
    LocateStudyInList(901);
    window->MStEdit.Click();
    window->QStud1["SOBOR"].Set("BDAT");
    window->BStudPostRefresh.Click();
    const std::string said = window.Said.Take();
    INFO(said);
    CHECK(house.Value("select SOBOR from STUDIUM where SIDENT = 901") == "BDAT");
    // The message about the title is due when the graduate holds none; *held == 0 is true for the
    // empty string.
    CHECK((said.find("náleží absolventovi titul \"Bc.\"") != std::string::npos) == (*held == 0));
  }
}

TEST_CASE("graduation: the average counts what a colleague has entered meanwhile, and a typed one stays") {
  // The number is put in twice, as ZMARX and as ZVYSL, so one argument makes a consistent
  // examination.
  const QString passed = R"(
    insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZSKR, ZSEM, ZROC, ZTYP, ZVYSL, ZSPLSEM, ZSPLCELK, ZBODY, ZDATUM)
    select 901, max(POVINN), %1, 1, '2026', '1', 2, 'K', '%1', 'S', 'S', 5, date '2026-12-01' from POVINN)";
  // The average is stored a hundredfold. One mark of 2 gives 200, and the 3 that is added while
  // the dialog is open gives (2 + 3) / 2 = 2.5, thus 250. A typed 111 must not be replaced by it.
  for (const auto& [typed, average] : { std::pair("", "250"), std::pair("111", "111") }) {
    TestHouse house(kGraduate + ";" + passed.arg(2));
    RunningWindow window({ "Ano" });
    LocateStudyInList(901);
    const InWindow dialog("FEAbs", [&](TForm& form) {
      // The 1 from the state examination in kGraduate is not counted, or the value would be below
      // 200.
      CHECK(window->QStud1["SABSPRUM"].Text() == "200");
      TypeGraduation(form);
      if (*typed) Fill(form, "editSAbsPrum", typed);
      house.Run(passed.arg(3));
      Click(form, "BtnOK");
    });
    window->MStAbsolv.Click();
    CHECK(house.Value("select SABSPRUM from STUDIUM where SIDENT = 901") == average);
  }
}

TEST_CASE("graduation: it is saved whole or not at all") {
  TestHouse house(kGraduate);
  RunningWindow window({ "Ano" });
  LocateStudyInList(901);
  const InWindow dialog("FEAbs", [&](TForm& form) {
    Dataset& study = window->QStud1;
    TypeGraduation(form);
    // Made after TypeGraduation, so that it keeps the typed values. They are put back before
    // saving is tried again, because an attempt that failed may have left the record without them.
    Dataset::KeptEdit typed(study);
    CHECK(CheckAllOrNothing(
              house, { .Row = study, .Type = [&] { typed.PutBack(); }, .Save = [&] { Click(form, "BtnOK"); } }) > 10);
  });
  window->MStAbsolv.Click();
}

TEST_CASE("graduation data: they are confirmed only with the titles of the thesis") {
  TestHouse house(kGraduate + R"(;
    update STUDIUM set SSTAV = 'A', SDSTAV = date '2026-12-15', SARCJMENO = 'Eva', SARCPRIJMENI = 'Černá' where SIDENT = 901;
    update DIPL set DOBHAJOBA = 'O', DJAZYK = 'CZE' where DIDENT = 901)");
  RunningWindow window;
  CurrentRights.akKontrolaDiplom = true;
  // 902 has not graduated, so the button is not even visible. For 901 it is visible but disabled
  // as long as the thesis lacks its other title, DANAZEV.
  LocateStudyInList(902);
  FillGraduationDataCheck();
  TForm& form = *FindForm("FKontrAbs");
  CHECK_FALSE(Named(form, "bPotvrd").Visible());
  LocateStudyInList(901);
  CHECK(Named(form, "stJmenoAbs").Text() == "Eva Černá");
  CHECK_FALSE(Named(form, "bPotvrd").Enabled());
  house.Run("update DIPL set DANAZEV = 'Title'");
  // The title was entered past the form, which has to read the data again before it enables the
  // button.
  FollowGraduationDataCheck();
  REQUIRE(Named(form, "bPotvrd").Enabled());
  // One change each to the thesis, the study and an examination. Each must stop the confirmation,
  // because the user would confirm what he has not seen. The error also brings the form up to
  // date: the last click succeeds without any other refresh.
  for (const char* colleague :
       { "update DIPL set DNAZEV = 'Jiná práce' where DIDENT = 901",
         "update STUDIUM set SCVYSL = '1' where SIDENT = 901", "update ZKOUS set ZVYSL = '1' where ZIDENT = 901" }) {
    house.Run(colleague);
    CHECK(ErrorsShown([&] { Click(form, "bPotvrd"); }).starts_with("Údaje absolventa se mezitím změnily."));
  }
  Click(form, "bPotvrd");
  // Confirming gives the first free number of the year and records who did it; 902 gets neither.
  CHECK(house.Rows("select SDIPL, SKDOKONTRTISKDIPL from STUDIUM order by SIDENT") ==
        QStringList{ "2026/00001|REFERENT", "|" });
  form.Close();
}

TEST_CASE("ceremonies: a term takes as many as its room holds, and a closed one keeps its graduates") {
  TestHouse house(kStudies + kTerms);
  RunningWindow window;
  QString meanwhile;
  bool comes = true;
  // Chooses or drops a term for one study and returns the term with the day and hour of handing
  // over. The SQL in meanwhile runs after the picker has opened and before its button is clicked,
  // just as a colleague would come in between.
  const auto choose = [&](int study, const char* button) {
    LocateStudyInList(study);
    const InWindow picker("FPromoce", [&](TForm& form) {
      house.Run(meanwhile);
      Named<TCheckBox>(form, "chbNeucast").SetChecked(!comes);
      Click(form, button);
    });
    window->TSIdDipl.Click();
    return house.Value("select SIDDIPL || to_char(SDDIPLPREDAN, ' DD.MM. HH24') from STUDIUM where SIDENT = " +
                       QString::number(study));
  };
  // The term begins at 10:00, but the day of handing over is stored without a time, hence the hour
  // 00. This takes the single place in the room, so 902 is refused next.
  CHECK(choose(901, "bVybrat") == "1 01.02. 00");
  CHECK(choose(902, "bVybrat") == "");
  CHECK(window.Said.Take() == "Tento termín je již obsazen. Vyberte jiný.");
  house.Run("update PROMOCE_TERMIN set TSTAV = 'U'");
  // While the term is closed, even giving it up changes nothing; once it is open again, the same
  // button empties both columns.
  CHECK(choose(901, "bNic") == "1 01.02. 00");
  house.Run("update PROMOCE_TERMIN set TSTAV = 'O'");
  CHECK(choose(901, "bNic") == "");
  // Who has come for his diploma himself gives up the ceremony.
  house.Run(
      "update STUDIUM set SIDDIPL = 1, SDDIPL = date '2027-02-01', SDDIPLPREDAN = date '2026-12-15',"
      " SSTAV = 'A' where SIDENT = 901");
  // The diploma was handed over on 15 December and not on the day of the ceremony, so that day
  // stays when the term is given up.
  CHECK(choose(901, "bNic") == " 15.12. 00");
  house.Run("update STUDIUM set SDDIPLPREDAN = null, SSTAV = 'S'");
  window->MObnovaClick();
  window.Said.Take();
  meanwhile = "update STUDIUM set SIDDIPL = 1 where SIDENT = 902";
  // The place was free when the picker opened and is taken by 902 before the click, so the
  // capacity has to be counted again at the choice.
  CHECK(choose(901, "bVybrat") == "");
  CHECK(window.Said.Take() == "Tento termín je již obsazen. Vyberte jiný.");

  // An edit may stay open for hours between the choice and the save.
  for (const auto& [change, why] :
       { std::pair(QString("update PROMOCE_TERMIN set TSTAV = 'U'"), "mezitím někdo uzavřel"),
         { meanwhile, "mezitím obsadil někdo jiný" } }) {
    house.Run("update STUDIUM set SIDDIPL = null; update PROMOCE_TERMIN set TSTAV = 'O'");
    LocateStudyInList(901);
    // The term is put into an open record while it is still available; the change comes
    // afterwards. The check at saving must find it, return a negative number and give the reason
    // in errors.
    FStudent->QStud1.Edit();
    SetCeremonyTerm(FStudent->QStud1, { .Id = "1", .Time = QDate(2027, 2, 1).startOfDay() });
    house.Run(change);
    QStringList errors;
    CHECK(PostStudyRecord(FStudent->QStud1, true, &errors) < 0);
    CHECK(errors.value(0).contains(why));
    FStudent->QStud1.Cancel();
  }

  // Who does not come leaves his place, and gets no diploma there. When he comes after all, he needs one again.
  meanwhile.clear();
  comes = false;
  // Without taking part, the term is recorded but no day of handing over. Doing so twice gives the
  // same result, and the place stays free, as 901 gets it right after.
  for (int twice = 0; twice < 2; ++twice) CHECK(choose(902, "bVybrat") == "1");
  comes = true;
  CHECK(choose(901, "bVybrat") == "1 01.02. 00");
  window.Said.Take();
  // 902 now wants to come, but the single place is taken. The refusal leaves the record as it was,
  // with the term and without a day.
  CHECK(choose(902, "bVybrat") == "1");
  CHECK(window.Said.Take() == "Tento termín je již obsazen. Vyberte jiný.");
}

TEST_CASE("matriculation: the term is shared with the application, and one that is taken away stays as its negative") {
  TestHouse house(kStudies + kTerms + "; update PRIHLASKA set USIDENT = 901, USKR = '2025' where UIDENT = 1");
  const std::optional<ChosenTerm> term = FindNextCeremonyTerm(Ceremony::Matriculation, QDate(2027, 1, 1).startOfDay());
  REQUIRE(term);
  // The part of the room's name in brackets is dropped: Aula (vzadu) becomes Aula.
  CHECK((term->Id + " " + term->Room) == "2 Aula");
  CHECK_FALSE(FindNextCeremonyTerm(Ceremony::Matriculation, term->Time));  // October has no capacity yet
  const QString row = "select SIDENT, UIDENT, IDIMAT, to_char(DATIMAT, 'DD.MM.') from IMAT2USA";
  SaveMatriculationTerm({ 901, "2025" }, *term);
  CHECK(house.Rows(row) == QStringList{ "901|1|2|30.09." });
  // The first removal turns 2 into -2 and empties the day. The second must leave -2 alone; a mere
  // change of sign would bring the term back.
  for (int twice = 0; twice < 2; ++twice) SaveMatriculationTerm({ 901, "2025" }, {});
  CHECK(house.Rows(row) == QStringList{ "901|1|-2|" });
  // A day without a term is stored with the number 0 in place of a term.
  SaveMatriculationDate({ 901, "2025" }, QDate(2027, 10, 5).startOfDay());
  CHECK(house.Rows(row) == QStringList{ "901|1|0|05.10." });
  // With neither term nor day the whole row goes.
  SaveMatriculationDate({ 901, "2025" }, {});
  CHECK(house.Rows(row).isEmpty());

  house.SetNow("2026-12-10 09:00:00");
  const InWindow typed("FDatumImatrikulace", [](TForm& form) {
    Named(form, "eDatum").SetText("20.2. 10:00");  // of last spring
    Click(form, "bOK");
  });
  // The day typed has no year. The dialog is confirmed, yet the function returns false, and no row
  // is made.
  CHECK_FALSE(EnterMatriculationDate({ 901, "2025" }));
  CHECK(house.Rows(row).isEmpty());
}

TEST_CASE("rewards of supervisors: the sum is divided by shares that make at most the whole") {
  TestHouse house(kStudies +
                  "; update STUDIUM set SDRUH = 'D', SFID = 3, SSTAV = 'A';"
                  "insert into WCONFIG (CMODUL, CNAME, CFAK, CVALUE) values ('odmeny', 'konf', '90010', '0.5')");
  // Sorted by KOD, so that the first teacher also comes first when the amounts are read by
  // OPIDENT. The loop below uses the first two.
  const QStringList teachers = house.Rows("select KOD from ZAM where nvl(EXTERNI, 'F') <> 'T' order by KOD");
  RunningWindow window;
  const InWindow dialog("FOdmeny", [&](TForm& form) {
    // The first share of 60 is saved. The second would make 120 % and is refused, so the form is
    // still open when it is corrected to 40, which makes exactly the whole.
    for (int i = 0; i < 2; ++i) {
      Click(form, "bNovy");
      Fill(form, "eSuma", "1000");
      Fill(form, "EditOPIDENT", teachers[i]);
      Fill(form, "EditOPCASTKA", "60");
      Click(form, "bOK");
    }
    CHECK(window.Said.Take().ends_with("Součet podílů nesmí být větší než 100 %."));
    Fill(form, "EditOPCASTKA", "40");
    Click(form, "bOK");
    Click(form, "bOprava");
    Fill(form, "eSuma", "2000");
    house.Run("update ODMENA set OSUMA = 3000");  // by a colleague
    // The colleague's sum differs from the one the form was opened with, so the first click just
    // warns and the database keeps 3000. The next one overwrites it with 1000.
    Click(form, "bOK");
    CHECK(window.Said.Take().ends_with("nyní je 3000 Kč. Dalším stiskem \"OK\" ji přepíšete."));
    CHECK(house.Value("select OSUMA from ODMENA").toInt() == 3000);
    Fill(form, "eSuma", "1000");
    Click(form, "bOK");
  });
  window->mOdmenyS.Click();
  const char amounts[] = "select round(OPCASTKAREF) from ODMENAPODIL order by OPIDENT";
  // 1000 times the coefficient 0.5 is 500, of which 60 % are 300 and 40 % are 200.
  CHECK(house.Rows(amounts) == QStringList{ "300", "200" });
  house.Run("delete from WCONFIG");  // a faculty without a coefficient
  // Without a coefficient the full sum is divided, so the amounts double to 600 and 400. The
  // shares themselves have not changed.
  ComputeRewardAmounts(house.Value("select ID from ODMENA").toInt(), "90010");
  CHECK(house.Rows(amounts) == QStringList{ "600", "400" });
}
