// The way of a doctor's and of a master's student from the topic of the thesis to the diploma. Each gets another
// supervisor, goes abroad, interrupts the study, and fails at the first defence. Every step is taken in the windows in
// which the office takes it, and asks the study's state.
#include "database/consistency.h"
#include "domain/documents/stored_pdfs.h"
#include "domain/reports/window_scripts.h"
#include "domain/theses/theses_grid.h"
#include "own_settings.h"
#include "programs/student/exams/exam_results_window.h"
#include "programs/student/running_window.h"
#include "shell/rights.h"
#include "window_hand.h"

namespace {

// Kind, Field and ThesisType fill the placeholders %1 to %6 of kOffice; the other values are typed
// into windows or expected in checks.
struct Student {
  // Field holds four values split at '|', and their order counts. "P9001|9001V001|3|DINF" sets
  // SSTUPR to P9001, SNOBOR1 to 9001V001, SFID to 3 and SOBOR to DINF. The third goes into the SQL
  // without quotes, so it must be a number.
  QString Kind, Field;  // columns of the study
  // Failed and Passed are results as they are typed: letters for the doctor's student, marks for
  // the master's. Passed serves for both subjects and again at the graduation.
  QString ThesisType, Failed, Passed;
  // Expected from OTITUL and OTITULZA joined, so the test need not say which of the two columns
  // holds the title.
  QString Title;
};

// Adam (902) and everything of his must stay as it is.
const QString kOffice = kStudies + R"(;
  insert into KVIRREAL (KVIR_ID, KROK, STAV) values (17109, 0, 'A');
  delete from ZKOUS; delete from DIPL; delete from DIPLOBOR; delete from ZAM2STUDIUM; delete from STAZ2STUD;
  delete from DORUCOVANI; delete from ODMENA; delete from ODMENAPODIL; delete from PROMOCE_TERMIN;
  delete from PROMOCE_FAKULTA; delete from PROMOCE_KAPACITY;
  update OSOBA set OVZDPR = 'T', OPOHL = '2' where OIDENT in (911, 912);
  update STUDIUM set SSTUPR = '%2', SNOBOR1 = '%3', SDRUH = '%1', SFID = %4, SOBOR = '%5', SPLAN = null, SVZDPREDCH = 'T', SUCIT = '00021',
                     SDUCIT = date '2025-09-15', SKREDITNI = 'N'
   where SIDENT = 901;
  insert into ZAM2STUDIUM (ID, SIDENT, ZAMKOD, TYP, DOD) select 0, SIDENT, '00021', 'S', date '2025-09-15' from STUDIUM;
  insert into DIPL (DFAK, DTYP, DSKR, DUSTAV, DNAZEV, DANAZEV, DJAZYK, DVEDOUCI, DDVYPSANO)
    select '90010', '%6', '2026', 'INF', NAZEV, NAZEV, 'CZE', null, date '2026-09-01'
      from (select 'Grafy' NAZEV from DUAL union all select 'Toky' from DUAL) order by NAZEV;
  insert into DIPL (DIDENT, DFAK, DTYP, DNAZEV, DZAMEK) values (902, '90010', 'B', 'Stromy', 'Z');
  insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZROC, ZTYP, ZVYSL, ZSPLSEM, ZSPLCELK, ZBODY)
    select 901, '0000' || N, '1', P, '2026', '2026', '2', 2, T, '-', 'N', 'N', 0
      from (select 1 N, 'SZOBH' P, 'D' T from DUAL union all select 2, 'SZINF', '1' from DUAL);
  insert into PROMOCE_TERMIN (TIDTERMIN, TTYP, TSTAV, TUCEBNA, TOD)
    values (1, 'P', 'O', 'A', to_date('05.11.2027 10:00', 'DD.MM.YYYY HH24:MI'));
  insert into PROMOCE_FAKULTA (FIDTERMIN, FFAK) values (1, '90010');
  insert into PROMOCE_KAPACITY (KUCEBNA, KTYP, KSKR, KMAXSTUDENTU) values ('A', 'P', '2027', 1))";

// The members are built in the order of their declaration. The house comes first because the rest
// works on its database, and the window is gone again before the house is.
struct Office {
  // Only a reference: the student must outlive the office.
  const Student& Who;
  TestHouse House;
  const OwnSettings Kept;
  WindowScripts In;
  RunningWindow Korvel{ { "Ano" } };
  // Taken by Rest() during construction, so it must stay below House. The test calls Rest() again
  // at its end and compares the two texts.
  const QString Other = Rest();

  explicit Office(const Student& who, const QString& rows) : Who(who), House(rows) {}

  // Whole rows are read, so a change in any column of these tables shows. A query without rows
  // adds nothing to the text.
  QString Rest() {
    QStringList rows;
    for (const char* query :
         { "* from STUDIUM where SIDENT = 902", "* from OSOBA where OIDENT = 912", "* from DIPL where DIDENT = 902",
           "* from ZAM2STUDIUM where SIDENT = 902", "* from HIST where HIDENT = 902" })
      rows << House.Rows(QString("select ") + query);
    return rows.join('\n');
  }
  // The columns go into the statement as they stand, so an expression with || brings several of
  // them back as one value.
  std::string Study(const QString& columns) {
    return House.Value("select " + columns + " from STUDIUM where SIDENT = 901").toStdString();
  }
  // Lists only the topics assigned to 901, in the order of DID. Each item is the title, DOBHAJOBA
  // and the day, as in "GrafyN 01.09."; a topic without a day ends after what it has.
  std::string Theses() {
    return House
        .Rows("select DNAZEV || DOBHAJOBA || to_char(DDUSPECH, ' DD.MM.') from DIPL where DIDENT = 901 order by DID")
        .join(", ")
        .toStdString();
  }
  // Sets the clock to ten o'clock of the day and looks the study up again, so that the steps that
  // follow work on 901.
  void On(const QString& day) {
    House.SetNow(day + " 10:00:00");
    REQUIRE(Korvel->LocateRecord("901"));
  }
  // The messages are taken before the REQUIRE, so that a refused save shows its reason in the
  // failure. A record still in editing means that it was not saved.
  void SaveEdit() {
    Korvel->BStudPostRefresh.Click();
    const std::string said = Korvel.Said.Take();
    INFO(said);
    REQUIRE_FALSE(Korvel->Editing());
  }
  void Edit(const QVariantMap& typed) {
    Korvel->MStEdit.Click();
    // QVariantMap is sorted by key, so the columns are set in alphabetical order and not as the
    // caller wrote them: SDOSTAV, SDSTAV, SPSTAV, SSTAV.
    for (const auto& [column, value] : typed.asKeyValueRange()) Korvel->QStud1[column].Set(value);
    SaveEdit();
  }
  void TakeTopic(const QString& title) {
    // The handler must be in place before BDiplNovy is clicked, because the window opens and
    // closes within that click.
    In["DiplGrid"] = [title](Window window) {
      auto& topics = static_cast<TDiplGrid&>(window.Form);
      REQUIRE(topics.QDipl.Locate({ "DNAZEV" }, { title }));
      topics.BPridelit.Click();
      // A refused assignment would leave the window open. Cancelling lets the test go on to the
      // check of Theses(), which then lacks the title.
      if (!topics.Assigned) window.Form.ModalResult = mrCancel;
    };
    Korvel->NastavActivePage(Korvel->TSDipl);
    Korvel->BDiplNovy.Click();
  }
  void Defend(const QString& subject, const QString& result, const QString& day, const QString& attempt = "1") {
    In["FHromZk2"] = [=](Window window) {
      auto& results = static_cast<TFHromZk2&>(window.Form);
      // The subject must be one of those that kOffice put into ZKOUS.
      REQUIRE(results.qZk.Locate({ "ZPOVINN" }, { subject }));
      for (const auto& [column, text] : { std::pair{ "ZKVYSL", result }, { "ZKDATUM", day } }) {
        // The result has one column for all attempts, the day has one for each: a second attempt
        // writes ZKVYSL and ZKDATUM2. The pairs are told apart by comparing the text with the day,
        // so a result must not read like the day.
        results.GZk.SetCurrentColumn(*results.GZk.FindColumn(column + (text == day ? attempt : QString())));
        Type(text);
        results.GZk.StoreTypedText();
      }
      results.qZk.Post();
      window.Click("BZmiz");
    };
    Korvel->NastavActivePage(Korvel->TSZkousky);
    Korvel->MZkVyplnovani.Click();
    INFO(Korvel.Said.Take());
  }
};

// Agreed in December, from January.
void ChangeSupervisor(Office& office) {
  // First the existing link gets its last day, then the new one starts on the day after, so that
  // no day has two supervisors or none.
  office.In["FKonzultanti"] = [](Window list) {
    list.Click("bOprava");
    list.TypeInto("EditDDO", "31.12.2026");
    list.Click("bOK");
    list.Click("bNovy");
    list.TypeInto("EditZAMKOD", "00013");
    // Set through the bound field instead of a click. "S" is also the type of the link that
    // kOffice creates.
    list.Get<TDBRadioGroup>("rgTyp").BoundField()->Set("S");
    list.TypeInto("EditDOD", "1.1.2027");
    list.Click("bOK");
    list.Click("bZmiz");
  };
  office.Korvel->BKonzultanti.Click();
  INFO(office.Korvel.Said.Take());
  // The clock still shows December, so the study keeps the old supervisor. The test looks for
  // 00013 after the move to January.
  CHECK(office.Study("SUCIT") == "00021");
}

void GoAbroad(Office& office, const QString& from, const QString& to) {
  office.In["FVyjezdNaStazEdit"] = [=](Window stay) {
    for (const auto& [field, text] : { std::pair<QString, QString>{ "EditSSTAZ", "E" },
                                       { "EditSSTAZSTAT", "703" },
                                       { "EditDOD", from },
                                       { "EditDDO", to } })
      stay.TypeInto(field, text);
    stay.Click("bPrenes");
  };
  office.Korvel->TStazNavrh.Click();
  // The list of stays is no modal window: it is found by name after the click, and it stays open
  // until it is closed here.
  TForm& stays = *FindForm("FVyjezdNaStaz");
  Click(stays, "bNovy");
  // The stay taken over only puts the study into editing; SaveEdit() is what stores it.
  REQUIRE(office.Korvel->Editing());
  office.SaveEdit();
  stays.Close();
  ProcessMessages();
  // FM drops the leading zeros, so the date must be passed as "28.2.2027" for the texts to agree
  // on "VE28.2.2027".
  CHECK(office.Study("SSTAV || SSTAZ || to_char(SDOSTAV, 'FMDD.MM.YYYY')") == "VE" + to.toStdString());
}

void Graduate(Office& office) {
  office.In["FEAbs"] = [&](Window graduation) {
    graduation.TypeInto("EditSDStav", "20.9.2027");
    graduation.TypeInto("EditSCVyslSZ", office.Who.Passed);
    graduation.Click("BtnOK");
    INFO(office.Korvel.Said.Take());
    CHECK(graduation.Form.ModalResult == mrOk);
    // After a refusal the window would wait on; cancelling ends it once the check has failed.
    if (graduation.Form.ModalResult != mrOk) graduation.Form.ModalResult = mrCancel;
  };
  office.Korvel->MStAbsolv.Click();
  CHECK(office.Study("SSTAV || ' ' || (select OTITUL || OTITULZA from OSOBA where OIDENT = SOIDENT)") ==
        ("A " + office.Who.Title).toStdString());
}

// The batches of the list: the other student has not graduated, and gets nothing.
void GiveDiploma(Office& office) {
  // These windows are not modal, so each is looked up by name once its command has opened it.
  const auto work = [&](TMenuItem& command, const QString& name, const QStringList& buttons) {
    command.Click();
    for (const QString& button : buttons) Click(*FindForm(name), button);
  };
  office.In["FPromoce"] = [](Window terms) { terms.Click("bVybrat"); };
  work(office.Korvel->MHromSDipl, "FDiplCisVQ", { "BPracuj", "BZmiz" });
  work(office.Korvel->MHromTerminPromoce, "FPromoceHrom", { "BVyber", "BPracuj", "BZmiz" });
  office.In["frmTiskVyzvy"] = [](Window letter) { letter.Click("btnPDF"); };
  office.Korvel->MTiskPozvProm.Click();
  INFO(office.Korvel.Said.Take());
  CHECK(office.Study("SDIPL || to_char(SDDIPLPREDAN, ' DD.MM.')") != "");
  // kOffice emptied DORUCOVANI, so one row in all means one letter in this run and none for a
  // second study. The part after '|' is the ID under which the PDF is stored.
  const QStringList invited = office.House.Rows("select SIDENT, ID from DORUCOVANI where TYPSOUBORU = 'POZVPROM'");
  REQUIRE(invited.size() == 1);
  CHECK(TextOfPdf(StoredPdf(invited[0].section('|', 1).toInt())).contains("5.11.2027"));
}

}  // namespace

// The steps build on each other and follow the calendar: each On() moves the clock forward, and
// the checks of the history at the end count on every save before them.
TEST_CASE("from topic to diploma: another supervisor, a stay abroad, an interruption, and a failed defence") {
  const Student students[] = {
    { "D", "P9001|9001V001|3|DINF", "I", "N", "P", "Ph.D." },
    { "N", "N9001|9001T001|2|NINF", "D", "4", "1", "Mgr." },
  };
  for (const Student& student : students) {
    CAPTURE(student.Kind);
    const QStringList field = student.Field.split('|');
    Office office(student, kOffice.arg(student.Kind, field[0], field[1], field[2], field[3], student.ThesisType));
    // The rows of the house may contradict each other from the start. Only a difference from this
    // list fails at the end.
    const QStringList contradicted = Contradictions(MainSession().Database());

    office.On("2026-12-21");
    office.TakeTopic("Grafy");
    ChangeSupervisor(office);
    office.On("2027-01-11");
    GoAbroad(office, "10.1.2027", "28.2.2027");
    CHECK(office.Study("SUCIT || to_char(SDUCIT, ' DD.MM.')") == "00013 01.01.");
    // The change of supervisor reaches the topic of the doctor's student only; the topic of the
    // master's student stays without one.
    CHECK(office.House.Value("select DVEDOUCI from DIPL where DIDENT = 901") == (student.Kind == "D" ? "00013" : ""));
    office.On("2027-02-27");
    // Entered while the first stay still runs. It starts on the day after the first one ends, so
    // the two join without a gap.
    GoAbroad(office, "1.3.2027", "20.3.2027");
    office.On("2027-03-21");
    office.Edit({ { "SSTAV", "S" }, { "SDSTAV", "21.3.2027" }, { "SDOSTAV", "" } });
    CHECK(office.House.Value("select to_char(min(HDATUM), 'DD.MM.') from HIST where HIDENT = 901 and HPODTYP = 'V'") ==
          "10.01.");  // both stays
    office.On("2027-04-01");
    office.Edit({ { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "1.4.2027" }, { "SDOSTAV", "30.6.2027" } });
    office.On("2027-07-01");
    office.Edit({ { "SSTAV", "S" }, { "SPSTAV", "" }, { "SDSTAV", "1.7.2027" }, { "SDOSTAV", "" } });

    office.On("2027-09-01");
    office.Defend("SZOBH", student.Failed, "1.9.2027");
    CHECK(office.Theses() == "GrafyN 01.09.");
    office.TakeTopic("Toky");
    office.On("2027-09-20");
    // The second attempt at SZOBH, hence ZKDATUM2, while SZINF is taken for the first time. The
    // failed topic must keep its own result and day.
    office.Defend("SZOBH", student.Passed, "20.9.2027", "2");
    office.Defend("SZINF", student.Passed, "20.9.2027");
    CHECK(office.Theses() == "GrafyN 01.09., TokyO 20.09.");
    Graduate(office);
    office.On("2027-10-05");
    GiveDiploma(office);

    // One letter for each state in time: study, both stays as a single V, study, interruption,
    // study. The graduation adds no row of this type.
    CHECK(office.House.Rows("select HPODTYP from HIST where HIDENT = 901 and HTYP = 'S' order by HDATUM").join("") ==
          "SVSPS");
    // The reward goes to the supervisor of the doctor's student, once and to the new one, although
    // 00021 led the study first.
    CHECK(office.House.Rows("select OPIDENT from ODMENAPODIL").join(' ') == (student.Kind == "D" ? "00013" : ""));
    CHECK(office.Rest().toStdString() == office.Other.toStdString());
    CHECK(Contradictions(MainSession().Database()).join('\n').toStdString() == contradicted.join('\n').toStdString());
  }
}
