// A bulk command is many single ones: ten people on whom the rules differ end in the same rows, whether each is edited
// or all are changed at once. Whoever the edit refuses is left out.
#include "programs/one_by_one.h"
#include "domain/filters/filter_slots.h"
#include "domain/rules/archive_names.h"
#include "domain/rules/dated_values.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_state.h"
#include "platform/one_of.h"
#include "programs/student/bulk/batch_window.h"

// SQL that adds studies 903 to 912 to the 901 and 902 that every window here starts with, one for
// each state or date on which the rules differ. The two comparing tests build People from it twice
// for each case, once to change study after study and once to run the bulk command, and want the
// same changes from both. The tests between them set up small windows of their own and check exact
// rows instead. AlsoStudy leaves its statement open, so the text that follows has to begin with a
// semicolon.
static const QString kPeople =
    AlsoStudy(903,
              "SSTAV = 'A', SDSTAV = date '2026-11-02', SCVYSLSZ = '1', SARCPRIJMENI = 'Adam', SARCJMENO = 'Petr'") +
    AlsoStudy(904, "SSTAV = 'Z', SZSTAV = '3', SDSTAV = date '2026-11-02', SARCPRIJMENI = 'Adam', SARCJMENO = 'Petr'") +
    AlsoStudy(905, "SSTAV = 'P', SPSTAV = '1', SDOSTAV = date '2027-09-30'") + AlsoStudy(906, "SSTAV = 'O', SROC = 1") +
    AlsoStudy(907, "SNSTAV = 'S', SNROC = 3, SDNSTAV = date '2027-10-01'") +
    AlsoStudy(908, "SFINANCE = '7', SDFINANCE = date '2026-10-01', SVYOBEC = '900002', SDVYOBEC = date '2026-10-01'") +
    AlsoStudy(909, "SDFINANCE = date '2027-02-01', SDVYOBEC = date '2027-02-01'") +
    AlsoStudy(910, "SSTAV = 'X', SDSTAV = SDSTUPR, SDZAPIS = null") +
    AlsoStudy(
        911,
        "SSTAV = null, SDSTAV = null, SNSTAV = 'X', SDNSTAV = date '2027-10-01', SDSTUPR = date '2027-10-01', SROKP = 2027, SDZAPIS = null, SSKR = 2027, SROC = null") +
    AlsoStudy(912, "SISP = 'R', SDISP = date '2026-10-01', SDOISP = date '2027-01-31'") + R"(;
    update REFERENT set FAKULTA = null where KOD = 'REFH';
    update PARAMS set PABRISAKONTRSZ = 'A';
    insert into SZZKOUS (SID, POVINN, SPLNIL, VZNIK) values (901, 'SZINF', date '2026-06-01', date '2026-06-01');
    insert into SZZKOUS (SID, POVINN, VZNIK) values (906, 'SZINF', date '2026-06-01');
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM, ZSPLCELK, ZDATUM)
    values (903, '00099', '1', 'SZINF', '2026', '2026', '1', 'P', '1', 'S', 'S', date '2026-11-02'))";

namespace {

// The window with all twelve studies, plus the two ways to change a single one: Edit types into
// columns, Give sets a whole state. Both work through the buttons of the student form, so the
// rules of a normal edit decide what is saved.
struct People : BatchWindow {
  People() : BatchWindow(kPeople) {
    // The filter matches no row. If a bulk command looked at exams through it, studies 901, 903
    // and 906 would seem to have none and the comparison would fail.
    CurrentFilters[tbSZZKOUS].AktualniSQLFiltr = { "1 = 0" };  // what a tab shows decides nothing
  }
  // The filters are global and outlive the window, so the next test would otherwise inherit the
  // one set above.
  ~People() { ClearCurrentFilters(); }

  // Types the values into one study and saves them. The column under test is always set; the
  // others, such as the day that goes with it, are left out for a dated column when the study has
  // no state or state X. The map is walked in key order, so SDFINANCE is set before SFINANCE.
  void Edit(int study, const QString& column, const QVariantMap& typed) {
    LocateStudyInList(study);
    Dataset& row = FStudent->QStud1;
    // A study that already has the value is not touched, or its day would move: 908 has SFINANCE 7
    // since 1.10.2026 and must keep that day.
    if (row[column].Text() == typed[column].toString()) return;
    FStudent->MStEdit.Click();
    for (const auto& [name, value] : typed.asKeyValueRange()) {
      // Who has not begun has no past.
      if (name == column || !FindDatedValue(column) || !(row["SSTAV"].IsNull() || row["SSTAV"].Text() == "X"))
        row[name].Set(value);
    }
    FStudent->BStudPostRefresh.Click();
    // A row still being edited after the save was refused. Cancelling drops the typed values, so
    // the study counts as left out and the next one can be located.
    if (FStudent->Editing()) FStudent->BStudCancel.Click();
  }
  // A state that is given as a whole, as the commands of one study do.
  void Give(int study, const GivenState& state) {
    LocateStudyInList(study);
    FStudent->MStEdit.Click();
    SetPresentState(FStudent->QStud1, state);
    // Must come before the save, so that the archive names go into the same row as the ended
    // state.
    if (IsEnded(state.State)) SetArchiveNames(FStudent->QStud1);
    FStudent->BStudPostRefresh.Click();
    if (FStudent->Editing()) FStudent->BStudCancel.Click();
  }
};

}  // namespace

TEST_CASE("bulk filling ends in the same rows as the edits of the single studies" * doctest::skip(OnServer())) {
  // The day on which the windows run: bulk filling itself puts in 21.12.2026, as the test of the
  // individual plan shows.
  const QDate today(2026, 12, 21);
  const struct {
    // Value is the text given to the bulk command; Typed is what a person would enter for the same
    // result, including the day that the bulk command adds by itself.
    const char *Column, *Value;
    QVariantMap Typed;
  } cases[] = {
    { "SFINANCE", "7", { { "SFINANCE", "7" }, { "SDFINANCE", today } } },
    { "SVYOBEC", "900002", { { "SVYOBEC", "900002" }, { "SDVYOBEC", today } } },
    { "SREF", "REFH", { { "SREF", "REFH" } } },
    { "SPLAN", "NINF2020", { { "SPLAN", "NINF2020" } } },
    { "SROC", "3", { { "SROC", "3" } } },
    { "SNROC", "4", { { "SNROC", "4" } } },
    { "SSKR", "2027", { { "SSKR", "2027" } } },
    { "SDOSTAV", "30.6.2027", { { "SDOSTAV", QDate(2027, 6, 30) } } },
    { "SNSTAV", "S", { { "SNSTAV", "S" }, { "SDNSTAV", QDate(2027, 10, 1) } } },
    { "SISP", "R", { { "SISP", "R" }, { "SDISP", today } } },
    { "SUSTAV", "101", { { "SUSTAV", "101" } } },
    { "SUCIT", "00021", { { "SUCIT", "00021" } } },
    { "SDPOSTA", "30.6.2027", { { "SDPOSTA", QDate(2027, 6, 30) } } },
    { "SREZTXT1", "volat", { { "SREZTXT1", "volat" } } },
  };
  for (const auto& one : cases) {
    CAPTURE(std::string(one.Column) + " = " + one.Value);
    std::string said;
    // Builds a new window for each run, so the second does not start from the rows the first has
    // changed. The messages are taken while the window still exists and are shown only if a check
    // fails.
    const auto changes = [&](const std::function<void(People&)>& work) {
      People people;
      // Recording starts once the window is ready, so the setting up of the studies is not among
      // the changes.
      const Changes made([&] { work(people); });
      said += people.Main.Said.Take() + "\n--\n";
      return made;
    };
    const Changes single = changes([&](People& people) {
      for (int study = 901; study <= 912; ++study) people.Edit(study, one.Column, one.Typed);
    });
    const Changes bulk = changes([&](People&) { FillForAll("STUD", one.Column, one.Value); });
    INFO(said);
    // Both directions are needed: this one finds what only the bulk command changed, the next what
    // only the edits changed.
    CHECK(bulk.Without(single) == "");
    CHECK(single.Without(bulk) == "");
  }
}

TEST_CASE("bulk filling lets nobody return before the end of his interruption, nor stay after that of his stay") {
  // The planned state S begins on 1.10.2027. Study 903 is interrupted until 30.9.2028 and the stay
  // of 904 ends on 12.2.2027, so both are left out and the result ends in two empty values.
  BatchWindow window(AlsoStudy(903, "SSTAV = 'P', SPSTAV = '1', SDOSTAV = date '2028-09-30'") +
                     AlsoStudy(904, "SFINANCE = '11', SDOSTAV = date '2027-02-12'"));
  FillForAll("STUD", "SNSTAV", "S");
  CHECK(window.Studies("SNSTAV") == "S S  ");
}

TEST_CASE(
    "an individual plan that is filled in takes over no days of one that has ended, nor the place of a parent's") {
  // On 21.12.2026 the plan of 901 has ended and that of 902 still runs, while 903 has plan R. So
  // 901 gets B from today with no end, 902 gets B but keeps its days, and 903 keeps everything.
  BatchWindow window(AlsoStudy(903) + R"(;
    update STUDIUM set SISP = case when SIDENT = 903 then 'R' else 'A' end, SDISP = date '2025-10-01',
                       SDOISP = case when SIDENT = 901 then date '2026-09-30' else date '2027-09-30' end)");
  FillForAll("STUD", "SISP", "B");
  CHECK(window.Studies("SISP, to_char(SDISP, 'DD.MM.YYYY'), to_char(SDOISP, 'DD.MM.YYYY')") ==
        "B|21.12.2026| B|01.10.2025|30.09.2027 R|01.10.2025|30.09.2027");
  // The end is moved for 901 and 902, which now have plan B; 903 with R keeps 30.09.
  FillForAll("STUD", "SDOISP", "30.6.2027");
  CHECK(window.Studies("to_char(SDOISP, 'DD.MM.')") == "30.06. 30.06. 30.09.");
}

TEST_CASE("bulk filling leaves who is admitted for the next year his only state, and its day") {
  // Studies 901 and 902 have a present state and a planned one, and 902 is also enrolled for the
  // next year. Study 903 has only the planned state X, so neither its day nor the state itself may
  // be changed.
  BatchWindow window(
      AlsoStudy(
          903,
          "SSTAV = null, SDSTAV = null, SNSTAV = 'X', SDNSTAV = date '2027-10-01', SDSTUPR = date '2027-10-01', SROKP = 2027, SDZAPIS = null, SSKR = 2027, SROC = null") +
      "; update STUDIUM set SNSTAV = 'S', SNROC = 2, SDNSTAV = date '2027-10-01' where SSTAV is not null;"
      "update STUDIUM set SDNZAPIS = date '2026-12-20' where SIDENT = 902");
  FillForAll("STUD", "SDNSTAV", "15.9.2027");
  CHECK(window.Studies("to_char(SDNSTAV, 'DD.MM.')") == "15.09. 15.09. 01.10.");
  FillForAll("STUD", "SNSTAV", "");
  // The values read: nothing for 901, 20.12. for 902, whose planned state is gone but whose
  // enrolment day remains, and X for 903.
  CHECK(window.Studies("SNSTAV || to_char(SDNZAPIS, 'DD.MM.')") == " 20.12. X");  // who has enrolled stays enrolled
}

TEST_CASE("bulk filling moves no planned interruption into months for which a scholarship is granted") {
  // Study 902 has a scholarship for March 2027. An interruption moved from 1.10.2027 to 1.2.2027
  // would cover that month, so only 901 is moved. Other scholarships are deleted first so that
  // they cannot interfere.
  BatchWindow window(R"(;
    delete from STIP; delete from WSTIP; insert into STIP (SIDENT, TYPSTIP, ROKMES, CASTKA) values (902, 'PRO', '202703', 100);
    update STUDIUM set SNSTAV = 'P', SNPSTAV = '1', SNROC = 2, SDNSTAV = date '2027-10-01', SDONSTAV = date '2028-09-30')");
  FillForAll("STUD", "SDNSTAV", "1.2.2027");
  CHECK(window.Studies("to_char(SDNSTAV, 'DD.MM.')") == "01.02. 01.10.");
}

TEST_CASE("bulk filling enrols nobody into a year for which he is interrupted") {
  // The interruption of 903 runs from 20.9.2026 to 30.9.2027. Both 1.10.2026 and 15.2.2027 fall
  // inside it, so 903 keeps its 14.09. and gets no second enrolment; 16.9.2026 lies before it and
  // is accepted for all three.
  BatchWindow window(
      AlsoStudy(903, "SSTAV = 'P', SPSTAV = '1', SDSTAV = date '2026-09-20', SDOSTAV = date '2027-09-30'"));
  FillForAll("STUD", "SDZAPIS", "1.10.2026");
  FillForAll("STUD", "SDZAPIS2", "15.2.2027");
  CHECK(window.Studies("to_char(SDZAPIS, 'DD.MM.'), to_char(SDZAPIS2, 'DD.MM.')") ==
        "01.10.|15.02. 01.10.|15.02. 14.09.|");
  FillForAll("STUD", "SDZAPIS", "16.9.2026");  // before the interruption
  CHECK(window.Studies("to_char(SDZAPIS, 'DD.MM.')") == "16.09. 16.09. 16.09.");
}

TEST_CASE("other bulk commands end in the same rows as their single siblings" * doctest::skip(OnServer())) {
  const QDate since(2026, 11, 1), today(2026, 12, 21);
  const struct {
    // Rows is SQL that prepares the studies before either run. Single is called once for each
    // study and has to choose for itself whom the command concerns; Bulk runs the command once.
    const char *Name, *Rows;
    std::function<void(People&, int study)> Single;
    std::function<void(People&)> Bulk;
  } commands[] = {
    { "place of teaching", "delete from STUDIUM where nvl(SSTAV, 'X') = 'X'",  // the edit may leave the day out
      [&](People& people, int study) {
        people.Edit(study, "SVYOBEC", { { "SVYOBEC", "900002" }, { "SDVYOBEC", since } });
      },
      [&](People& people) {
        // The answer to the dialog has to be in place before Run opens it, and must live until Run
        // returns.
        const InWindow dialog("FObDatObec", [](TForm& form) {
          Fill(form, "eObor", "900002");
          Fill(form, "eDatum", "1.11.2026");
          Click(form, "bOK");
        });
        people.Run(people->MHromVyObec);
      } },
    { "next academic year", "delete from STUDIUM where nvl(SSTAV, 'X') = 'X'",
      [](People& people, int study) {
        LocateStudyInList(study);
        people.Run(people->MStPriprava);
      },
      [](People& people) {
        people.Work(people->MHromPriprava, "FPripr2", [](TForm& form) { Untick(form, { "ChB1", "ChBNelze" }); });
      } },
    { "conditional enrolment", "",
      [&](People& people, int study) {
        LocateStudyInList(study);
        // Only states S, O, R and V pass into D; the others stay as they are.
        if (IsOneOf(people->QStud1["SSTAV"].AsLetter(), "SORV")) people.Give(study, { .State = "D", .Since = today });
      },
      [&](People& people) {
        // The window is confirmed with the date it offers, which must therefore be the same day
        // that the single change uses.
        const InWindow date("FPjNDatum", [](TForm& form) { form.ModalResult = mrOk; });
        people.Run(people->MHromSnaD);
      } },
    { "end of stays",
      "update STUDIUM set SFINANCE = '11', SSTAZ = 'E', SSTAZSTAT = '703', SDOSTAV = date '2026-12-18' where SSTAV = 'S'",
      [&](People& people, int study) {
        LocateStudyInList(study);
        // The stay lasts to 18.12.2026, so the ended state begins the day after. The bulk dialog
        // is given only that day; the reason U has to come from the command.
        if (people->QStud1["SFINANCE"].Text() == "11")
          people.Give(study, { .State = "Z", .Since = QDate(2026, 12, 19), .Reason = "U" });
      },
      [&](People& people) {
        people.Work(people->mHromKonecStaz, "FHromAbsCZV", [](TForm& form) { Fill(form, "eSDStav", "19.12.2026"); });
      } },
    { "leaving a course", "update STUDIUM set SDRUH = 'C', SCZV = 'CZVINF' where SSTAV = 'S'",
      [&](People& people, int study) {
        LocateStudyInList(study);
        if (people->QStud1["SDRUH"].Text() == "C")
          people.Give(study, { .State = "Z", .Since = QDate(2026, 12, 18), .Reason = "3" });
      },
      [&](People& people) {
        // The same form as for the end of stays, but here the reason is typed in, and it must
        // match the one in the single change.
        people.Work(people->mHromAbsCZV, "FHromAbsCZV", [](TForm& form) {
          Choose(form, "rgJak", 1);
          Fill(form, "eSzStav", "3");
          Fill(form, "eSDStav", "18.12.2026");
        });
      } },
    { "beginning of the study", "",
      [&](People& people, int study) {
        LocateStudyInList(study);
        // Study 911 has no present state at all, only a planned X, so it is not begun here.
        if (people->QStud1["SSTAV"].Text() == "X") people.Edit(study, "SSTAV", { { "SSTAV", "S" } });
      },
      [&](People& people) {
        const InWindow dialog("FHromStavX", [](TForm& form) {
          Named<TCheckBox>(form, "chbStav").SetChecked(true);
          form.ModalResult = mrOk;
        });
        people.Run(people->MHromXnaS);
      } },
    { "study plan", "update STUDIUM set SPLAN = decode(mod(SIDENT, 2), 0, 'NINF2020'), SSPLNIL2 = 'S'",
      [&](People& people, int study) {
        // Even study numbers start with plan NINF2020 and odd ones with none, so the ticked box is
        // tried on both: existing plans must be replaced as well as empty ones filled. Ended
        // studies keep what they have.
        LocateStudyInList(study);
        if (!IsEnded(people->QStud1["SSTAV"].Text())) people.Edit(study, "SPLAN", { { "SPLAN", "BINF2020" } });
      },
      [&](People& people) {
        const InWindow dialog("FHromPlan", [](TForm& form) {
          Named<TCheckBox>(form, "chbPrepsat").SetChecked(true);
          Click(form, "BPracuj");
        });
        people.Run(people->MHromPlan);
      } },
  };
  for (const auto& command : commands) {
    CAPTURE(std::string(command.Name));
    std::string said;
    const auto changes = [&](const std::function<void(People&)>& work) {
      People people;
      // The prepared rows are written straight to the database, so the list is read again
      // afterwards and placed on 901, which no preparation deletes.
      people.House.Run(command.Rows);
      people.List("1 = 1");
      LocateStudyInList(901);
      const Changes made([&] { work(people); });
      said += people.Main.Said.Take() + "\n--\n";
      return made;
    };
    const Changes single = changes([&](People& people) {
      // The numbers are read from the table, since some preparations delete 910 and 911.
      for (const QString& study : people.House.Rows("select SIDENT from STUDIUM order by SIDENT"))
        command.Single(people, study.toInt());
    });
    const Changes bulk = changes(command.Bulk);
    INFO(said);
    CHECK(bulk.Without(single) == "");
    CHECK(single.Without(bulk) == "");
  }
}
