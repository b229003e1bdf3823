/*
 * Enters new studies through the running student window and checks what the window shows and which
 * rows reach the database. The house starts with studies 901 and 902, so the first one saved gets
 * 903. The usual path is EnterNewStudy, which opens a prefilled record, then Set, which fills the
 * dataset QStud1, and then Enter or the refresh button, which saves it. Defaults from the last
 * saved study and the trainee state are globals that outlive a single entry, so tests that depend
 * on them set or clear them first. The last test calls ResolvePersonalNumberClash directly and
 * needs no window.
 */
#include "programs/student/record/new_study.h"

#include <QScopedValueRollback>

#include "failing_statement.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/record/study_post.h"
#include "programs/student/running_window.h"
#include "shell/organisation_settings.h"

// A QVariantMap is sorted by key, so SDSTAV is set before SREF whatever order the braces show. A
// value that must come after another one needs a second call.
static void Set(const QVariantMap& values) {
  for (auto value = values.begin(); value != values.end(); ++value) FStudent->QStud1[value.key()].Set(value.value());
}

// Dates stand as a user types them; the window shows 1.10.2026 as 01.10.2026. SOBOR and SOIDENT
// are absent because they follow from the field and person given to EnterNewStudy.
static const QVariantMap kTyped{ { "SREF", "REFP" },         { "SKREDITNI", "A" },      { "SROKP", "2026" },
                                 { "SDSTUPR", "1.10.2026" }, { "SVZDPREDCH", "R" },     { "SSTATVZDPR", "203" },
                                 { "SSTAV", "S" },           { "SDSTAV", "1.10.2026" }, { "SROC", "1" },
                                 { "SPLAN", "NINF2020" } };

TEST_CASE("new study: it is saved without a history, and the next one can begin like it") {
  TestHouse house(kStudies);
  RunningWindow window({ "Ano" });
  EnterNewStudy({ .Id = "912", .FieldId = "2" });
  CHECK(Focus() == "EditSROKP");
  CHECK_FALSE(window->bStudDefault.Visible());
  Set(kTyped);
  Set({ { "SDZAPIS", "15.9.2026" }, { "SPOSTAV", "přestup z Brna" }, { "SNEPOPLATKY", "A" } });
  Press("Enter");
  CHECK(
      window.Said.Take() ==
      "Informace o provedených změnách při změně dat o studiu\n\nNově založené studium je duplicitní k ID studia 902.");
  CHECK(house.Rows(
            "select SOIDENT, SDRUH, SOBOR, SSTUPR, SDZAPIS, SBEH, SVYOBEC, SKDO from STUDIUM where SIDENT = 903") ==
        QStringList{ "912|N|NINF|N9001|2026-09-15 00:00:00|1|900001|REFERENT" });
  CHECK(house.Value("select count(*) from HIST") == "0");
  CHECK(window->QStudVyber["SIDENT"].AsInt() == 903);
  CHECK(window->PanelID.Visible());

  // The second entry begins with values of the study just saved. SVZDPREDCH and SPOSTAV stay empty
  // for the new person, and SNEPOPLATKY is back at N although A was saved.
  EnterNewStudy({ .Id = "911", .FieldId = "1" });
  CHECK(window->QStud1["SREF"].Text() == "REFP");
  CHECK(window->QStud1["SDSTUPR"].Text() == "01.10.2026");
  CHECK(window->QStud1["SOBOR"].Text() == "BINF");  // the field is the chosen one
  CHECK(window->QStud1["SNAVAZ"].Text() == "N");
  CHECK(window->QStud1["SOIDENT"].Text() == "911");
  for (const char* ofOtherPerson : { "SVZDPREDCH", "SPOSTAV" }) CHECK(window->QStud1[ofOtherPerson].Text() == "");
  CHECK(window->QStud1["SSTATVZDPR"].Text() == "203");  // no check misses it
  CHECK(window->QStud1["SNEPOPLATKY"].Text() == "N");
  // The button drops the copied values but must leave the person, without whom the record would
  // belong to nobody.
  window->bStudDefault.Click();
  CHECK(window->QStud1["SREF"].IsNull());
  CHECK(window->QStud1["SOIDENT"].Text() == "911");
  // Empties the messages so far, so that the check after Esc sees a question only if Esc itself
  // asked one. Prefilled values must not count as typed.
  window.Said.Take();
  Press("Esc");
  CHECK(window.Said.Take() == "");  // nothing was typed
  CHECK_FALSE(window->Editing());
  CHECK(house.Value("select count(*) from STUDIUM") == "3");
  CHECK(window->QStudVyber["SIDENT"].AsInt() == 903);
}

TEST_CASE("new study: whatever statement fails, there is a whole study or none, and what was typed stays") {
  TestHouse house(kStudies);
  RunningWindow window;
  bool reached = true;
  // Pass n lets statement n fail. The loop ends with the first n that the save no longer reaches,
  // so a statement added to the save is covered without a change here.
  for (int number = 1, refused = 0; reached; ++number) {
    CAPTURE(number);
    // Each pass must start with the same two studies and without defaults from the pass before, or
    // the statements and the prefilled values would differ between passes.
    house.Run("delete from STUDIUM where SIDENT > 902");
    SavedNewStudyDefaults.reset();
    EnterNewStudy({ .Id = "912", .FieldId = "2" });
    Set(kTyped);
    {
      const FailingStatement failing(house, number);
      ErrorsShown([&] { window->BStudPostRefresh.Click(); });
      reached = failing.Reached();
    }
    // Still editing means the save was refused: nothing may be stored, the record is still an
    // insert, and a second click, now without a failure, must succeed. If the failure came too
    // late to refuse the save, the window has left editing and the checks below expect the whole
    // study.
    if (window->Editing()) {
      ++refused;
      CHECK(house.Value("select count(*) from STUDIUM") == "2");
      CHECK(window->QStud1.State() == DatasetState::Insert);
      CHECK(window->QStud1["SPLAN"].Text() == "NINF2020");
      window->BStudPostRefresh.Click();
    }
    REQUIRE_FALSE(window->Editing());
    CHECK(house.Rows("select SOIDENT, SOBOR, SPLAN, SDZAPIS from STUDIUM where SIDENT > 902") ==
          QStringList{ "912|NINF|NINF2020|2026-10-01 00:00:00" });
    // Guards against a loop that ends early: more than ten of the failures must really have
    // refused the save.
    if (!reached) CHECK(refused > 10);
    ProcessMessages();
    window.Said.Take();
  }
}

TEST_CASE("new study: a trainee brings an address and a contract along") {
  TestHouse house(
      kStudies +
      ";insert into WSTAZU (UIDENT) values (77); insert into SMLOUVY (KOD, NAZEV, TYPSTAZE, STAZSTAT)"
      " values ('SM1', 'smlouva', 'E', '276')"
      ";update OSOBA set OMAIL = 'stary@skola.test', OTELEF1 = '123', OCPORIP = '7' where OIDENT = 912; update STUDIUM"
      " set SSTAV = 'Z' where SIDENT = 902; update STUDIUM set SDIPLRODNEPRIJ = 'A', SCVYSL = '1'");
  RunningWindow window({ "Ano" });
  TraineeNewStudy = true;
  TraineePersonChanges.clear();
  const QString street = "Dlouhá\", OSTATSS = \"x' 5";  // as typed on the web
  QStringList transfer;
  const QStringList items{ "SKR",    "2026",    "SMLOUVA",    "SM1",         "IDENT",
                           "77",     "TELEFON", "999",        "MAIL",        "novy@skola.test",
                           "ULICEP", street,    "MESTOP",     "Ulm",         "OBOR",
                           "XXX",    "DOSTAV",  "30.06.2027", "PREDTELEFON", "+49",
                           "MOBIL",  "777",     "PREDMOBIL",  "+43" };
  // A transfer line is a name padded to 30 characters, then the value: U and SKR are followed by
  // 26 blanks, and 2026 starts at index 30.
  for (int i = 0; i < items.size(); i += 2) transfer << "U" + items[i].leftJustified(29) + items[i + 1];
  EnterNewStudy({ .Id = "912", .FieldId = "2", .Transfer = transfer });
  CHECK_FALSE(window->chbCVysl.Checked());  // which whoever was shown before has
  CHECK(window->QStud1["SFINANCE"].Text() == "11");
  CHECK(window->QStud1["SDSTAV"].Text() == "21.12.2026");
  CHECK(window->QStud1["SDOSTAV"].Text() == "30.06.2027");  // as the request says
  CHECK(window->QStud1["SSTAZSTAT"].Text() == "276");
  CHECK(window->QStud1["SVZDPREDCH"].Text() == "R");
  Set(kTyped);
  // A request linked to an existing study, 901, refuses the save and keeps the record open. Number
  // 900 matches no study, so the next Enter goes through; with one refused try before it, the
  // study gets 904 and not 903.
  house.Run("update WSTAZU set USIDENT = 901");
  Press("Enter");
  CHECK(window.Said.Take().find("mezitím převedl někdo jiný") != std::string::npos);
  CHECK(window->Editing());
  house.Run("update WSTAZU set USIDENT = 900");  // a study that was deleted
  Press("Enter");
  INFO(window.Said.Take());
  // The street holds quotes and a piece that looks like another assignment; it must be stored
  // literally, with OSTATSS still empty. The known telephone 123 wins over 999, while the mail is
  // replaced.
  CHECK(house.Rows("select OULICEP, OMESTOP, OTELEF1, OMAIL, OSTATSS from OSOBA where OIDENT = 912").join(' ') ==
        street + "|Ulm|123|novy@skola.test|");
  CHECK(house.Rows("select OPREDTELEF1, OPREDMOBIL, OMOBIL, OCPORIP from OSOBA where OIDENT = 912") ==
        QStringList{ "|+43|777|" });  // neither the known telephone nor the new address is mixed with the other one
  CHECK(house.Value("select USIDENT from WSTAZU") == "904");
  // The student who was shown before has chosen it, not this one.
  CHECK(house.Value("select SDIPLRODNEPRIJ from STUDIUM where SIDENT = 904") == "");
  TraineeNewStudy = false;

  EnterNewStudy({ .Id = "911", .FieldId = "1" });  // who comes next is no trainee
  CHECK(window->QStud1["SFINANCE"].Text() == "1");
  CHECK(window->QStud1["SSTAZSML"].IsNull());
}

TEST_CASE("new study: a trainee keeps the e-mail that he has told since his request") {
  TestHouse house(kStudies +
                  ";insert into WSTAZU (UIDENT, UDUZAVRENO) values (77, date '2026-12-22')"
                  ";update STUDIUM set SSTAV = 'Z'; update OSOBA set OMAIL = 'prvni@skola.test'");
  const QScopedValueRollback trainee(TraineeNewStudy, true);
  // The clock moves on before the next update, so the mail of 912 changes after the request was
  // closed on 2026-12-22, whereas that of 911 was set earlier.
  house.SetNow("2027-01-15 08:00:00");
  RunningWindow window({ "Ano" });
  house.Run("update OSOBA set OMAIL = 'novy@skola.test' where OIDENT = 912");
  // Tells whether entering the study would overwrite the person's mail with the one from the
  // request. The answer is known before saving, so the entry is cancelled and can be repeated for
  // the same person.
  const auto takes = [&](const char* person) {
    TraineePersonChanges.clear();
    EnterNewStudy({ .Id = person,
                    .FieldId = "2",
                    .Transfer = { QString("UIDENT").leftJustified(30) + "77",
                                  QString("UMAIL").leftJustified(30) + "stary@skola.test" } });
    window->BStudCancel.Click();
    return TraineePersonChanges.contains("OMAIL");
  };
  CHECK(takes("911"));
  CHECK_FALSE(takes("912"));
  house.Run("insert into WSTAZU (UIDENT, UMAIL) values (76, 'novy@skola.test')");  // it came with an earlier request
  CHECK(takes("912"));
}

TEST_CASE("new study: a personal number that another student has is given up") {
  TestHouse house(kStudies +
                  ";update OSOBA set OOSCISLO = '12345' where OIDENT = 911; update OSOBA set OOSCISLO = 'AB1X2345'"
                  " where OIDENT = 912");
  // The clash is resolved only for the faculty in this setting: the call with 90020 changes
  // nothing. The two numbers differ as text but share the digits 12345.
  SettingsForTests().OrgFac15 = "90010";
  const auto back = qScopeGuard([] { SettingsForTests().OrgFac15.clear(); });
  const auto number = [&](int person) {
    return house.Value(QString("select OOSCISLO from OSOBA where OIDENT = %1").arg(person));
  };
  CHECK(ResolvePersonalNumberClash("90020", 902));
  CHECK(number(912) == "AB1X2345");
  // A second running study keeps the number of 912 in place. Once that study has state Z, the same
  // call clears it, and 911 keeps his.
  house.Run("insert into STUDIUM (SIDENT, SOIDENT, SFAK, SSTAV) values (903, 912, '90010', 'S')");
  CHECK(ResolvePersonalNumberClash("90010", 902));
  CHECK(number(912) == "AB1X2345");  // he studies twice
  house.Run("update STUDIUM set SSTAV = 'Z' where SIDENT = 903");
  CHECK(ResolvePersonalNumberClash("90010", 902));
  CHECK(number(912) == "");
  CHECK(number(911) == "12345");
}
