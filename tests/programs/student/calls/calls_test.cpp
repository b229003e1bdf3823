/*
 * Drives the commands that issue, correct, cancel, restore, print and deliver calls against a test
 * database, and puts some questions straight to the deciding functions, such as WhyNotCalled,
 * where no window is needed. A typical test builds a CallsOffice from SQL, starts the student
 * window, scripts the dialog that a command will open, runs the command, and compares the message
 * said with the rows of STUD2VYZVA and DORUCOVANI and the text of the stored PDF. A script has to
 * be in place before its command runs and serves later commands until it is replaced. The tests
 * share the global FStudent, the settings and the rights, and many steps build on the data that
 * earlier steps of the same test have left. Unless a test sets another time, the day is 21
 * December 2026, and many expected reasons turn on that date.
 */
#include "colleague.h"
#include "domain/documents/window/documents_window.h"
#include "domain/letters/calls/call_records.h"
#include "domain/letters/calls/who_is_called.h"
#include "domain/letters/dispatcher/letter_desk.h"
#include "domain/services/records_service/document_registration.h"
#include "programs/student/calls/study_calls_window.h"
#include "programs/student/running_window.h"
#include "records_service_in_use.h"
#include "shell/rights.h"
#include "test_files.h"

namespace {

// The order of the members counts: Main is declared last, so it is destroyed first, while the
// window scripts, the kept settings and the database of the base class still exist.
struct CallsOffice : TestHouse {
  const OwnSettings Kept;
  // Maps the name of a window to the function that operates it when it opens. Assigning to the
  // same name replaces the former script, so one test can answer the same dialog in different
  // ways.
  WindowScripts Windows;
  // Optional, so that a test can prepare rows and settings before the window comes to exist.
  std::optional<RunningWindow> Main;

  // The rows of a test come last, so they can change or refer to the studies that kStudies has
  // inserted. kNoDeliveries is joined without a separator and has to end its own last statement,
  // whereas kStudies gets its semicolon here. The rows may therefore begin with a statement at
  // once.
  explicit CallsOffice(const QString& rows = {})
      : TestHouse(kNoDeliveries + "delete from STUD2VYZVA;" + kStudies + ";" + rows) {}
  // Makes 901 the current study and opens its documents, so commands without a list act on 901.
  // The answers are the replies to the questions that the window will ask. A missing 901 ends the
  // test here, since every later step would act on some other study.
  void Start(const QStringList& answers = {}) {
    Main.reset();
    Main.emplace(answers);
    REQUIRE(FStudent->LocateRecord("901"));
    FStudent->NastavActivePage(FStudent->tsPisemnosti);
  }
  // Prepares a dialog without opening it. The steps are separated by "|": "edtCJ=UZ/5" fills a
  // field, a bare name such as "chkHromadne" or "btnPDF" operates that control, and they run from
  // left to right, so the confirming button comes last. A kind below zero leaves the type of the
  // call as the dialog offers it.
  void Hand(const QString& window, const QString& steps, int kind = -1) {
    Windows[window] = [steps, kind](Window dialog) {
      if (kind >= 0) {
        dialog.Get<TComboBox>("cbbTypVyzvy").SetItemIndex(kind);
        // The handler is called here so that whatever the dialog does on a change of the type has
        // happened before the steps fill its fields.
        dialog.Get<TComboBox>("cbbTypVyzvy").OnChange(nullptr);
      }
      Operate(dialog, steps);
      // A dialog that the steps did not finish, for instance because it refused the input, is
      // cancelled, so that the command returns and its message can be checked.
      if (dialog.Form.ModalResult == mrNone) dialog.Form.ModalResult = mrCancel;
    };
  }
  // Takes the message away as well, so an empty result means that nothing has been said since the
  // last reading. Menu and Click end with it and leave nothing behind for the next check.
  QString Said() { return QString::fromStdString(Main->Said.Take()); }
  // Runs a command of the documents menu by the end of its component name. A disabled command is
  // recorded as a failure and the click still follows, so one run shows both the wrong state and
  // its consequence.
  QString Menu(const QString& item) {
    auto& command = dynamic_cast<TMenuItem&>(*FStudent->FindComponent("mniPsemnosti1_" + item));
    CHECK(command.Enabled());
    command.Click();
    return Said();
  }
  // The button is given as a pointer to a member, so a renamed button fails to compile instead of
  // failing at run time. The page is activated and read again with the wanted call first, because
  // the buttons act on the current row.
  QString Click(TButton TFPisemnosti::*button, int call) {
    FStudent->NastavActivePage(FStudent->tsPisemnosti);
    FStudent->FPisemnosti->RefreshData(call);
    Window{ *FStudent->FPisemnosti }.Click((*FStudent->FPisemnosti.*button).Name);
    return Said();
  }
  // Columns are joined by "|" and rows by a space, sorted by student and then by call: two calls
  // asked for SVSIDENT give "901 902". An empty column keeps its place, so "902|" stands for a row
  // without a value.
  QString Calls(const QString& columns) {
    return Rows("select " + columns + " from STUD2VYZVA order by SVSIDENT, SVID").join(' ');
  }
  // Reads the newest letter that meets the condition, by the highest ID. The white space is
  // simplified, as the line breaks of the PDF would otherwise split the phrases that the tests
  // look for.
  QString Letter(const QString& condition) {
    return TextOfPdf(StoredPdf(Value("select max(ID) from DORUCOVANI where " + condition).toInt())).simplified();
  }
};

// Ends with a separator so that further steps can be appended, whereas kEnrolAgain ends with its
// button and is complete.
const QString kComment = "edtDnyVyjadreni=15|mmoDuvodVyzvy=nesplnění zkoušky|";
const QString kEnrolAgain =
    "edtDatumZapisuP=10.1.2027|edtDatumZapisuPDo=12.1.2027|edtCJP=UZ/6|edtUredniODP=9|edtUredniDOP=12|"
    "editTerminPOd=1.12.2026|editTerminPDo=|chkHromadne|btnPDF";
// Of each study: a call that has not left, one that left on 1 December, and one that is cancelled.
const QString kCalls = R"(
    insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVSTAV, SVCJ, SVDUVOD, SVDNYVYJADRENI, SVKDO, SVDT)
    select (SIDENT - 900) * 10 + N, SIDENT, 'VYZVY', decode(N, 3, 'S', 'A'), 'UZ/' || N, 'původní', 5, 1, date '2026-11-30'
      from STUDIUM, (select 1 N from DUAL union all select 2 from DUAL union all select 3 from DUAL);
    insert into DORUCOVANI (SIDENT, TYPSOUBORU, POZNAMKA, KDY, DATUMODESLANI, REKTORATNI)
    select SVSIDENT, SVKOD, to_char(SVID), SVDT, decode(SVCJ, 'UZ/2', date '2026-12-01'), 'N' from STUD2VYZVA;)";

}  // namespace

// Only 902 is interrupted here, so the bulk runs for enrolling again have one student who may be
// called and one, 901, who is refused in each of them.
TEST_CASE("at the university the print dialog issues a call, corrects it, and issues calls for the whole list") {
  CallsOffice office("update STUDIUM set SSTAV = 'P' where SIDENT = 902");
  office.Start();
  FStudent->NastavActivePage(FStudent->TSZkousky);  // which enables the commands by their Tags
  FStudent->NastavActivePage(FStudent->tsPisemnosti);
  bool previewed = false;
  office.Windows["FTiskImg"] = [&](Window preview) {
    // Stays false unless the preview found no stored call, which proves that looking at the letter
    // does not issue it yet.
    previewed = office.Calls("SVID").isEmpty() && preview.Form.Close();
  };
  // The order matters: the preview comes first, then the English text is switched on, and the last
  // button stores the call and its letter.
  office.Hand("frmTiskVyzvy", kComment + "edtCJ=UZ/5|btnTisk|chkAnglictina|btnPDF");
  CHECK(office.Menu("NEW_VYZVY") == "PDF bylo úspěšně uloženo.");
  CHECK(previewed);
  const QString both = office.Letter("1 = 1");
  // Without the first condition a missing English part would pass, as indexOf would give -1, which
  // is less than the position of the Czech text.
  CHECK((both.contains("Ref. No.: UZ/5") && both.indexOf("Ref. No.") < both.indexOf("ve lhůtě 15 dnů")));
  CHECK(FStudent->FPisemnosti->Column("SVID") == office.Calls("SVID"));

  FStudent->ShowListTab();
  FStudent->mniPsemnosti1.Click();  // seen from here the correction is disabled
  FStudent->NastavActivePage(FStudent->tsPisemnosti);
  office.Hand("frmTiskVyzvy", "edtDnyVyjadreni=8|btnPDF");
  // The shortcut has to work even though the menu was last opened on the list, where the
  // correction was disabled. It must not depend on that stale state.
  Press("Ctrl+Z");
  CHECK(office.Said() == "PDF bylo úspěšně uloženo.");
  CHECK(office.Calls("SVSIDENT, SVCJ, SVDNYVYJADRENI") == "901|UZ/5|8");
  // There is still one letter with the same number and the same call in POZNAMKA: a correction
  // replaces the letter that has not left and does not add a second one.
  CHECK(office.Rows("select CJ, POZNAMKA from DORUCOVANI").join(' ') == "UZ/5|" + office.Calls("SVID"));
  CHECK(office.Letter("1 = 1").contains("ve lhůtě 8 dnů"));

  // The window still shows the call as waiting, so the refusal that follows has to come from the
  // database. Otherwise the student would hold a letter saying 8 days while the records said 3.
  office.Run("update DORUCOVANI set DATUMODESLANI = sysdate");  // by another user
  office.Hand("frmTiskVyzvy", "edtDnyVyjadreni=3|btnPDF");
  CHECK(office.Menu("vyzvaoprava").startsWith("Výzva byla mezitím odeslána"));
  CHECK(office.Calls("SVDNYVYJADRENI") == "8");

  office.Hand("frmTiskVyzvy", "btnPDF");
  office.Menu("maxdobastud");
  CHECK(FStudent->FPisemnosti->qDorucovani.Count() == 2);  // another letter is seen at once, too

  // A copy is changed, since replace works in place. It turns 10.1.2027 and 12.1.2027 into
  // 10.12.2026 and 12.12.2026, a last day that is already over on 21 December. The 1.12.2026 of
  // the missed term does not contain the pattern and stays.
  office.Hand("frmTiskVyzvy", QString(kEnrolAgain).replace(".1.2027", ".12.2026"));
  CHECK(office.Menu("NEW_VYZVYP").contains("náhradní termín zápisu už uplynul 12.12.2026"));
  // Here the missed term itself is moved to 5 January 2027. A student cannot have missed a term
  // that is yet to come, so nobody is called.
  office.Hand("frmTiskVyzvy", QString(kEnrolAgain).replace("1.12.2026", "5.1.2027"));
  CHECK(office.Menu("NEW_VYZVYP").contains("opětovného zápisu ještě neuplynul, je 05.01.2027"));
  // The refused runs have stored nothing: the only call is still the first one, of 901.
  CHECK(office.Calls("SVSIDENT") == "901");
  office.Hand("frmTiskVyzvy", kEnrolAgain);
  // From here each change removes the previous obstacle of 902 and sets up the next one, while the
  // dialog script stays the same. The steps cannot be reordered without preparing the data anew.
  office.Run(
      "insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, OBDRZENO) values (9902, 902, 'C', '2', 'V', date '2026-12-18')");
  CHECK(office.Menu("NEW_VYZVYP")
            .contains("902 - Adam Petr: žádost \"přerušení studia\" ze dne 18.12.2026 je schválená"));
  office.Run("update SPREZKUMY set VYSLEDEKF = 'N' where ID = 9902");
  office.Run("update STUDIUM set SNSTAV = 'S', SDNZAPIS = date '2026-12-18' where SIDENT = 902");
  CHECK(office.Menu("NEW_VYZVYP").contains("902 - Adam Petr: je zapsán/a"));
  office.Run("update STUDIUM set SDRUH = 'C' where SIDENT = 902");
  CHECK(office.Menu("NEW_VYZVYP").contains("902 - Adam Petr: tento druh studia nekončí rozhodnutím"));
  // A last day of 21 December still bars the call on 21 December itself. Set to the 20th below, it
  // is over and 902 is called.
  office.Run(
      "update STUDIUM set SDRUH = 'B', SNSTAV = null, SDNZAPIS = null, SDNTPRER = date '2026-12-21' where SIDENT = 902");
  CHECK(office.Menu("NEW_VYZVYP").contains("902 - Adam Petr: má se po přerušení zapsat do 21.12.2026"));
  office.Run("update STUDIUM set SDNTPRER = date '2026-12-20' where SIDENT = 902");
  CHECK(office.Menu("NEW_VYZVYP").endsWith("Nesprávny stav studia\n\n901 - Černá Eva: nemá přerušené studium"));
  // The note "na 01.12.2026" comes from the field for the missed term, while the next check finds
  // the last day entered, 12 January, in SDNTPRER of 902. 901 was refused and keeps an empty term.
  CHECK(office.Calls("SVSIDENT, SVKOD, SVPOZNAMKA") == "901|VYZVY| 902|VYZVYP|na 01.12.2026");
  CHECK(office.Rows("select SIDENT, to_char(SDNTPRER, 'dd.mm.') from STUDIUM order by 1").join(' ') ==
        "901| 902|12.01.");
  // Each letter of a bulk run is made for its own student and must not carry the name of another
  // one from the list.
  CHECK(!office.Letter("SIDENT = 902").contains("Černá"));
  CHECK(office.Menu("NEW_VYZVYP").contains("902 - Adam Petr: má už výzvu ze dne 21.12.2026"));
  {
    office.Run("update STUDIUM set SDOSTAV = date '2027-09-30', SDNTPRER = null where SIDENT = 902");
    // A new DocumentPerson is made after each change of the study, so that nothing an earlier one
    // has read is judged. The existing call names 12 January 2027 as its last day: it does not
    // count for an interruption until 30 September, and it does for one until 15 March.
    DocumentPerson longer("902");
    CHECK(WhyCalledAlready(longer, "VYZVYP") == "");  // he has asked for it since, and misses another enrolment
    office.Run("update STUDIUM set SDOSTAV = date '2027-03-15' where SIDENT = 902");
    DocumentPerson early("902");
    CHECK(WhyCalledAlready(early, "VYZVYP") != "");  // to the one that comes long before his semester
    office.Run("update STUDIUM set SDOSTAV = null where SIDENT = 902");
  }
  std::vector<int> offered;
  office.Windows["frmTiskVyzvy"] = [&](Window dialog) {
    auto& decision = dialog.Get<TComboBox>("cbbTypRozhVyzvyP");
    offered.push_back(decision.ItemIndex());
    // The comparison gives 1 at the first opening and 0 at later ones. What the second opening
    // offers, 1, is thus what was chosen in the first.
    decision.SetItemIndex(offered.size() == 1);
    Operate(dialog, kEnrolAgain);
  };
  office.Menu("NEW_VYZVYP");
  office.Menu("NEW_VYZVYP");
  CHECK((offered.size() == 2 && offered.back() == 1));  // latecomers are told of the same decision
  // Neither a waiting call nor one that has left lets the run create another for the same
  // interruption, so the count stays at one.
  office.Run("update DORUCOVANI set DATUMODESLANI = sysdate");
  office.Menu("NEW_VYZVYP");
  CHECK(office.Value("select count(*) from STUD2VYZVA where SVSIDENT = 902") == "1");

  FStudent->ShowListTab();
  CHECK(office.Menu("vyzvaoprava").contains("neznáme ID výzvy"));
  // While a record is being edited, Ctrl+Z must not start a correction. The empty message shows
  // that no command ran.
  FStudent->MStEdit.Click();
  REQUIRE(FStudent->Editing());
  Press("Ctrl+Z");  // then it belongs to the field that is typed into
  CHECK(office.Said() == "");
}

// A bulk correction starts from the current call and extends to those with the same contents
// before it. Both calls begin with 12.1.2027 as the last day and move to 14.1. together. Once 902
// has 20.1., the change to 15.1. reaches 901 alone and 902 is named as different.
TEST_CASE("calls: what is corrected in one of them for the whole list holds for all that said the same") {
  CallsOffice office("update STUDIUM set SSTAV = 'P'");
  office.Start();
  office.Hand("frmTiskVyzvy", kEnrolAgain);
  office.Menu("NEW_VYZVYP");
  const auto correct = [&](const QString& lastDay) {
    office.Hand("frmTiskVyzvy", "edtDatumZapisuPDo=" + lastDay + "|chkHromadne|btnPDF");
    return office.Menu("vyzvaoprava");
  };
  CHECK(correct("14.1.2027") == "Hromadná akce generování PDF ukončena");
  CHECK(office.Calls("SVDZAPISUDO") == "14.1.2027 14.1.2027");
  CHECK(office.Letter("SIDENT = 902").contains("do 14.1.2027"));
  office.Run("update STUD2VYZVA set SVDZAPISUDO = '20.1.2027' where SVSIDENT = 902");  // he was given a later one
  CHECK(correct("15.1.2027").endsWith("902 - Adam Petr: výzva uvádí jiné údaje, zůstává beze změny"));
  CHECK(office.Calls("SVDZAPISUDO") == "15.1.2027 20.1.2027");
  // The same day entered again changes nothing in 901, and 902 differs anyway, so the message
  // tells that nothing has changed for those it names.
  CHECK(correct("15.1.2027").endsWith("se v nich nezměnily:\n\n902 - Adam Petr"));  // nothing is changed any more
  // Both calls say 15.1. again, but the letter of 901 has left. The page is read anew so that it
  // knows this, and the correction to 16.1. then changes only the call of 902.
  office.Run(R"(
    update STUD2VYZVA set SVDZAPISUDO = '15.1.2027';
    update DORUCOVANI set DATUMODESLANI = sysdate where SIDENT = 901)");            // that in front has left
  FStudent->FPisemnosti->MyRefreshQuery();
  correct("16.1.2027");
  CHECK(office.Calls("SVDZAPISUDO") == "15.1.2027 16.1.2027");
}

// Runs once for each kind of installation. The setting UniversityInstallation = "1" selects the
// one outside the university, where the call is entered in FormDetailVyzvy instead of
// frmTiskVyzvy. It is set before Start here and in the other tests that use both.
TEST_CASE("calls: a student's own reason outlives a correction for the whole list, and is not told as a difference") {
  for (const bool university : { true, false }) {
    CallsOffice office("update STUDIUM set SSTCISLO = 'SP/1'");
    if (!university) SettingsForTests().UniversityInstallation = "1";
    office.Start();
    // Both dialogs get a script, so the same helper serves both installations. The one that is not
    // opened has no effect.
    const auto enter = [&](const QString& values, const QString& command) {
      office.Hand("frmTiskVyzvy", values + "chkHromadne|btnPDF");
      office.Hand("FormDetailVyzvy", values + "chkHromadne|btnBtnOK");
      return office.Menu(command);
    };
    enter(kComment + (university ? "edtCJ=UZ/5|" : ""), university ? "NEW_VYZVY" : "vyzvanova");
    // Only the days are corrected, and they reach both calls, although the reasons differ. A field
    // that the user did not touch is not copied to the others, so 902 keeps his own reason, and
    // the message ends without naming anyone.
    office.Run("update STUD2VYZVA set SVDUVOD = 'jeho důvod' where SVSIDENT = 902");
    FStudent->NastavActivePage(FStudent->tsPisemnosti);
    FStudent->FPisemnosti->RefreshData(office.Value("select min(SVID) from STUD2VYZVA").toInt());
    CHECK(enter("edtDnyVyjadreni=10|", "vyzvaoprava").endsWith("ukončena"));
    CHECK(office.Calls("SVDNYVYJADRENI, SVDUVOD") == "10|nesplnění zkoušky 10|jeho důvod");
  }
}

// A cancelled call may mean two things. If the whole list was cancelled, a new run starts afresh
// and says nothing of it. If 901 still has a valid call and only that of 902 is cancelled, the run
// is one for latecomers, and 902 is named so that the user decides about him.
TEST_CASE("calls: a run for latecomers names whose call was cancelled since the first one") {
  for (const bool university : { true, false }) {
    CallsOffice office("update STUDIUM set SSTCISLO = 'SP/1'");
    if (!university) SettingsForTests().UniversityInstallation = "1";
    office.Start();
    const auto call = [&] {
      office.Hand("frmTiskVyzvy", kComment + "edtCJ=UZ/5|chkHromadne|btnPDF");
      office.Hand("FormDetailVyzvy", kComment + "chkHromadne|btnBtnOK");
      return office.Menu(university ? "NEW_VYZVY" : "vyzvanova");
    };
    call();
    office.Run("update STUD2VYZVA set SVSTAV = 'S'");  // the whole list, as its reason was wrong
    CHECK_FALSE(call().contains("stornujte ji"));
    office.Run("update STUD2VYZVA set SVSTAV = 'S' where SVSIDENT = 902");
    CHECK(call().endsWith("stornujte ji:\n\n902 - Adam Petr"));
  }
}

// The script only reads the offered reason and cancels the dialog. First it sees the existing call
// with its changed reason, then a new one, which has to offer what was last entered when issuing.
// Opening a call for correction must not overwrite that memory.
TEST_CASE("calls: what a single one says is not offered for new ones because somebody has looked at it") {
  CallsOffice office;
  office.Start();
  office.Hand("frmTiskVyzvy", kComment + "edtCJ=UZ/5|btnPDF");
  office.Menu("NEW_VYZVY");
  office.Run("update STUD2VYZVA set SVDUVOD = 'jeho důvod'");
  QStringList offered;
  office.Windows["frmTiskVyzvy"] = [&](Window dialog) {
    offered << dialog.Get<TMemo>("mmoDuvodVyzvy").Text();
    dialog.Form.ModalResult = mrCancel;
  };
  office.Menu("vyzvaoprava");
  office.Menu("NEW_VYZVY");
  CHECK(offered.join('|') == "jeho důvod|nesplnění zkoušky");
}

// Unlike the test before, the correction is really saved here, without the check box for the whole
// list. A reason given to one student still must not become the one that the next run for the list
// offers.
TEST_CASE("calls: the reason that one student was given after a run for a list is not offered for latecomers") {
  for (const bool university : { true, false }) {
    CallsOffice office("update STUDIUM set SSTCISLO = 'SP/1'");
    if (!university) SettingsForTests().UniversityInstallation = "1";
    office.Start();
    const QString window = university ? "frmTiskVyzvy" : "FormDetailVyzvy", ok = university ? "btnPDF" : "btnBtnOK";
    const QString issue = university ? "NEW_VYZVY" : "vyzvanova";
    office.Hand(window, kComment + (university ? "edtCJ=UZ/5|" : "") + "chkHromadne|" + ok);
    office.Menu(issue);
    FStudent->NastavActivePage(FStudent->tsPisemnosti);
    FStudent->FPisemnosti->RefreshData(office.Value("select min(SVID) from STUD2VYZVA").toInt());
    office.Hand(window, "mmoDuvodVyzvy=jeho důvod|" + ok);
    office.Menu("vyzvaoprava");
    CHECK(office.Calls("SVDUVOD").contains("jeho důvod"));
    QString offered;
    office.Windows[window] = [&](Window dialog) {
      offered = dialog.Get<TMemo>("mmoDuvodVyzvy").Text();
      dialog.Form.ModalResult = mrCancel;
    };
    office.Menu(issue);
    CHECK(offered == "nesplnění zkoušky");
  }
}

// Kind 1 is the call to enrol. The second and third openings only read the place: "Aula" for the
// first faculty and nothing after 901 has moved to 90020, which joined gives "Aula|". A remembered
// place of another faculty would send the student to the wrong building.
TEST_CASE("calls: what was entered for one faculty is not offered for students of another one") {
  CallsOffice office;
  SettingsForTests().UniversityInstallation = "1";
  office.Start();
  office.Hand(
      "FormDetailVyzvy",
      "edtCJ=UZ/5|edtOpatreni=7/2026|edtDatumZapisu=12.1.2027|edtUredniOD=9|edtUredniDO=12|edtMisto=Aula|btnBtnOK", 1);
  office.Menu("vyzvanova");
  QStringList offered;
  office.Windows["FormDetailVyzvy"] = [&](Window dialog) {
    offered << dialog.Get<TEdit>("edtMisto").Text();
    dialog.Form.ModalResult = mrCancel;
  };
  office.Menu("vyzvanova");
  CurrentRights.UFiltr[tbSTUD].clear();  // his other role
  office.Run("update STUDIUM set SFAK = '90020' where SIDENT = 901");
  office.Menu("vyzvanova");
  CHECK(offered.join('|') == "Aula|");
}

TEST_CASE("calls: a cancelled one is not corrected, which would leave a letter that never goes") {
  for (const bool university : { true, false }) {
    CallsOffice office(kCalls);
    if (!university) SettingsForTests().UniversityInstallation = "1";
    office.Start();
    // Call 13 is the cancelled one of 901. The script would set 8 days if the dialog opened, so
    // the unchanged 5 shows that the refusal comes before anything is written.
    FStudent->FPisemnosti->RefreshData(13);
    office.Hand("frmTiskVyzvy", "edtDnyVyjadreni=8|btnPDF");
    CHECK(office.Menu("vyzvaoprava") == "Odeslanou nebo stornovanou výzvu nelze opravit.");
    CHECK(office.Value("select SVDNYVYJADRENI from STUD2VYZVA where SVID = 13") == "5");
  }
}

// The colleague's run is tied to the insert into STUD2VYZVA by the first clerk, so both runs are
// under way at once. Each clerk finds one of the two students taken: the first is told of 902 and
// the other of 901. Together they leave one call for each student. The colleague has to be
// prepared before the first command.
TEST_CASE("two clerks who issue calls for the same list at the same moment call nobody twice") {
  CallsOffice office("update STUDIUM set SSTAV = 'P'");
  office.Start();
  office.Hand("frmTiskVyzvy", kEnrolAgain);
  Colleague other(office, "insert into STUD2VYZVA", [&] { return office.Menu("NEW_VYZVYP").toStdString(); });
  CHECK(office.Menu("NEW_VYZVYP").contains("902 - Adam Petr: má už výzvu"));
  CHECK(other.Answer().find("901 - Černá Eva") != std::string::npos);
  CHECK(office.Calls("SVSIDENT") == "901 902");
}

// The first run fails at signing for lack of a password, yet the calls are already stored. The
// second one, without a signature, makes the missing letters for those calls instead of issuing
// new ones, and a third finds both students called. A filled DOCYID tells that a letter is stored.
TEST_CASE("whose call could not be signed gets its letter from the next run, and no second call") {
  CallsOffice office;
  office.Start();
  const QString all = kComment + "edtCJ=UZ/5|chkHromadne|";
  office.Hand("frmTiskVyzvy", all + "chbElPodpis|eElPodpis=" + TestFile("platform/security/key.pfx") + "|btnPDF");
  CHECK(office.Menu("NEW_VYZVY").contains("901 - Černá Eva: Nepodařilo se připravit certifikát"));  // no password
  office.Hand("frmTiskVyzvy", all + "btnPDF");
  CHECK(office.Menu("NEW_VYZVY") == "Hromadná akce generování PDF ukončena");
  CHECK(office.Rows("select SIDENT from DORUCOVANI where DOCYID is not null order by 1").join(' ') == "901 902");
  CHECK(office.Calls("SVSIDENT") == "901 902");
  CHECK(office.Menu("NEW_VYZVY").contains("901 - Černá Eva: má už výzvu"));
}

TEST_CASE("the records service numbers a call; only a new one is deleted when it does not") {
  CallsOffice office(kCalls + "update STUD2VYZVA set SVCJ = '...' where SVID = 11; update STUDIUM set SSPIS = 'S/1'");
  RecordsServiceInUse service(office);
  office.Start();
  // Remembers which calls exist, so that after both failures the comparison shows two things: the
  // new call without a number is gone again, and call 11, which was there before, has not been
  // deleted with it.
  const QString before = office.Calls("SVID");
  AtRecordsService = [](const DocumentRegistration&) { return RegisteredDocument{ .ErrorText = "mimo provoz" }; };
  office.Hand("frmTiskVyzvy", kComment + "btnPDF");
  CHECK(office.Menu("NEW_VYZVY").endsWith("zjisti ČJ výzvy mimo provoz"));
  FStudent->FPisemnosti->RefreshData(11);
  CHECK(office.Menu("vyzvaoprava").endsWith("zjisti ČJ výzvy mimo provoz"));
  CHECK(office.Calls("SVID") == before);

  // An empty handler ends the simulated outage, and the correction of call 11 can now be repeated.
  // The number must be longer than the "..." it started with and must appear in the letter, so it
  // has to be obtained before the PDF is made.
  AtRecordsService = {};
  CHECK(office.Menu("vyzvaoprava").endsWith("PDF bylo úspěšně uloženo."));
  const QString number = office.Value("select SVCJ from STUD2VYZVA where SVID = 11");
  CHECK((number.size() > 5 && office.Letter("POZNAMKA = '11'").contains(number)));
  CHECK(service.LastRequest().contains("STUD2VYZVA-" + CurrentFaculty + "-11<"));

  office.Hand("frmTiskVyzvy", kComment + "chkHromadne|btnPDF");
  CHECK(office.Menu("NEW_VYZVY").contains("902 - Adam Petr: má už výzvu"));  // which waits for its dispatch
  office.Run("update DORUCOVANI set DATUMODESLANI = sysdate");
  CHECK(office.Menu("NEW_VYZVY").contains("902 - Adam Petr: má už výzvu"));  // a run for latecomers
  // Calls that are six months old no longer bar a new one. Without this step the following runs
  // would stop at "má už výzvu" and never reach the reasons that lie in the study.
  office.Run("update STUD2VYZVA set SVDT = add_months(sysdate, -6)");        // another procedure
  // The first element is spelled as std::pair so that the bare braces after it are read as the
  // same type. The other loops over cases rely on this as well.
  for (const auto& [state, why] :
       { std::pair("P", "studium je přerušeno do"), { "V", "je na stáži v zahraničí do" } }) {
    office.Run(QString("update STUDIUM set SSTAV = '%1', SDOSTAV = date '2027-09-30'").arg(state));
    CHECK(office.Menu("NEW_VYZVY").contains(QString("902 - Adam Petr: %1 30.09.2027").arg(why)));
  }
  for (const auto& [study, why] : { std::pair("SFINANCE = '11'", "je na stáži ze zahraničí"),
                                    { "SFINANCE = null, SDRUH = 'C'", "tento druh studia nekončí rozhodnutím" } }) {
    office.Run(QString("update STUDIUM set SSTAV = 'S', ") + study);
    CHECK(office.Menu("NEW_VYZVY").contains(QString("902 - Adam Petr: ") + why));
  }
  // The interruption lasted from 5 October to 10 December, the date of the present state, which is
  // about nine weeks and bars the call. Later its start moves to 20 November, which leaves under
  // three weeks and no longer does.
  office.Run(R"(
    update STUDIUM set SDRUH = 'B', SDSTAV = date '2026-12-10', SDOSTAV = null;
    insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM) select SIDENT, 'S', 'S', 'P', date '2026-10-05' from STUDIUM)");
  CHECK(office.Menu("NEW_VYZVY").contains("902 - Adam Petr: v akad. roce 2026/2027 měl/a přerušené studium"));
  office.Run(R"(
    update HIST set HPODTYP = 'V' where HPODTYP = 'P';
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM, ZDT)
    select SIDENT, '00099', '1', 'ANG11', '2026', '2026', '1', 'Z', 'Z', 'U', date '2026-10-12' from STUDIUM)");
  CHECK(office.Menu("NEW_VYZVY").contains("byl/a na stáži v zahraničí a nemá uznané předměty"));
  // Each of the next changes hides the reason before it: first a start of study in December, then
  // an individual plan until May. The plan is then shortened to 20 October, and with the short
  // interruption nothing is left against 902.
  office.Run("update STUDIUM set SDSTUPR = date '2026-12-10' where SIDENT = 902");
  CHECK(office.Menu("NEW_VYZVY").contains("902 - Adam Petr: studuje až od 10.12.2026"));
  office.Run(
      "update STUDIUM set SDSTUPR = date '2026-09-10', SISP = 'R', SDOISP = date '2027-05-31' where SIDENT = 902");
  CHECK(office.Menu("NEW_VYZVY").contains("902 - Adam Petr: má individuální plán kvůli rodičovství"));
  office.Run("update STUDIUM set SDOISP = date '2026-10-20' where SIDENT = 902");
  office.Run("update HIST set HPODTYP = 'P', HDATUM = date '2026-11-20'");  // some weeks are no reason
  CHECK(office.Menu("NEW_VYZVY").endsWith("Hromadná akce generování PDF ukončena"));
  CHECK(office.Rows("select SIDENT from DORUCOVANI where SPSLSEND = 'A' and CJ like '%/%' order by 1").join(' ') ==
        "901 902");

  // Two updates are needed, as the result of 902 has to change from "N" to "S", while that of 901
  // is "S" from the start. Only a student who failed and has passed since is left out for it.
  office.Run("update STUDIUM set SSPLNIL1 = decode(SIDENT, 901, 'S', 'N'), SDSPLNIL1 = date '2026-12-18'");
  office.Run("update STUDIUM set SSPLNIL1 = 'S'");  // the list is older than this evaluation
  const QString left = office.Menu("NEW_VYZVY");
  CHECK(left.contains("902 - Adam Petr: plnění vyhodnocené dne 18.12.2026 je \"splnil/a\""));
  CHECK(!left.contains("901 - Černá Eva: plnění"));  // never failed, and is on it for another reason
}

// The clock is set before each update, since the change of state has to bear that day. 902 is
// ended from 15 October to 10 December and is left out. 901 is ended and put back on the same day,
// twice, which is a mere mistake and must not count as an ended study.
TEST_CASE("calls: whose study had ended until he won his appeal is not called by a list for that year") {
  CallsOffice office("update STUDIUM set SSKR = '2026', SDSTUPR = date '2024-09-10'");
  for (const auto& [day, state] : { std::pair("2026-10-15", "Z"), { "2026-12-10", "S" } }) {
    office.SetNow(QString(day) + " 10:00:00");
    for (const char* mistaken : { "Z", "S" })
      office.Run(QString("update STUDIUM set SSTAV = '%1' where SIDENT = 901").arg(mistaken));
    office.Run(QString("update STUDIUM set SSTAV = '%1' where SIDENT = 902").arg(state));
  }
  office.SetNow("2026-12-21 10:00:00");
  office.Start();
  office.Hand("frmTiskVyzvy", kComment + "edtCJ=UZ/1|chkHromadne|btnPDF");
  CHECK(office.Menu("NEW_VYZVY").contains("902 - Adam Petr: v akad. roce 2026/2027 měl/a ukončené studium"));
  CHECK(office.Calls("SVSIDENT") == "901");
}

// Study 902 began on 5 December, but the HIST row of type "*" names study 800 as the one it
// continues, and that began in 2024. Nothing is clicked, so a plain TestHouse is enough, and
// WhyNotCalled is asked as for a list, which its last argument says.
TEST_CASE("calls: whose study a transfer has begun anew is called by a list as if he had gone on with the former one") {
  TestHouse house(kStudies + R"(;
    update STUDIUM set SSTAV = 'S', SSKR = '2026', SDZAPIS = null, SDSTAV = date '2026-12-05',
                       SDSTUPR = date '2026-12-05' where SIDENT = 902;
    insert into STUDIUM (SIDENT, SOIDENT, SDRUH, SFAK, SSTAV, SDSTAV, SDSTUPR)
      select 800, SOIDENT, SDRUH, SFAK, 'Z', SDSTAV, date '2024-09-10' from STUDIUM where SIDENT = 902;
    insert into HIST (HTAB, HTYP, HIDENT, HDATUM, HINFO, HPOZN)
      values ('S', '*', 902, date '2026-12-05', '800', 'Převod z progr: B');
    delete from HAR where ENUM = 'TZAPIS';
    insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, "DO")
      values (9904, 'TZAPIS', '2026', '1', '90010', date '2026-09-14', date '2026-12-11'))",
                  "2026-12-21 10:00:00");
  const auto why = [](const char* kind) {
    DocumentPerson student("902");
    return WhyNotCalled(student, kind, true);
  };
  CHECK(why("VYZVY") == "");
  CHECK(why("VYZVYZ") == "");
  // The interruption is recorded for the former study, yet it bars the call in the new one: the
  // history of both is judged as one.
  house.Run("insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (800, 'S', 'S', 'P', date '2026-10-01')");
  CHECK(why("VYZVY") == "v akad. roce 2026/2027 měl/a přerušené studium");
  house.Run("update HIST set HPODTYP = 'V' where HIDENT = 800");
  house.SetNow("2027-02-15 10:00:00");
  CHECK(why("VYZVY") == "v akad. roce 2026/2027 byl/a na stáži v zahraničí a nemá uznané předměty");
  house.SetNow("2026-12-21 10:00:00");
  // The return on 14 December comes after the enrolment dates ended on 11 December, so the student
  // could not have enrolled in time. The former study does not help here, as the interruption is
  // in the new one.
  house.Run(R"(
    insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (902, 'S', 'S', 'P', date '2026-12-05');
    update STUDIUM set SDSTAV = date '2026-12-14' where SIDENT = 902)");
  CHECK(why("VYZVYZ") == "vrátil/a se z přerušení");
  // Without the link to the former study the same data read differently: now 902 has studied only
  // since 5 December, and both kinds of call are barred.
  house.Run("delete from HIST where HTYP = '*'");
  CHECK(why("VYZVY") == "studuje až od 05.12.2026");
  CHECK(why("VYZVYZ") == "studuje až od 05.12.2026");
}

TEST_CASE("calls: who could not study the whole year, or has passed since, is not called after the advance, either") {
  // Ends with an open condition, to which the number of the study is appended: 901 for the one who
  // passes in time, 902 for the one who passes too late for the evaluation.
  const QString passes = "update ZKOUS set ZSPLSEM = 'S', ZVYSL = '1', ZDT = sysdate where ZIDENT = ";
  // Before is in the data from the beginning. Judged runs on 25 September, between the last
  // evaluation and the advance into the new year. Why is what the run must say of 902. One of the
  // two statements is empty where the case does not need it.
  const struct {
    const char* Before;
    QString Judged;  // what happens after that
    const char* Why;
  } cases[] = {
    { "update STUDIUM set SDSTUPR = date '2027-02-10' where SIDENT = 902", "", "studuje až od 10.02.2027" },
    { "insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (902, 'S', 'S', 'P', date '2026-10-05'),"
      " (902, 'S', 'S', 'S', date '2027-02-13')",
      "", "v akad. roce 2026/2027 měl/a přerušené studium" },
    { "update STUDIUM set SSTAV = 'R' where SIDENT = 902", "", "v akad. roce 2026/2027 má stav" },
    { "", passes + "902", "mezitím má splněný předmět A" },
    { "", "update STUDIUM set SISP = 'A' where SIDENT = 902", "má nově individuální plán" },
    { "", "update ZKOUS set ZTYP = 'D', ZSPLCELK = 'S' where ZIDENT = 902", "má splněnou státní zkoušku" },
  };
  for (const auto& [half, judged, why] : cases) {
    CallsOffice office(half + QString(R"(;
      delete from ZKOUS;
      insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM)
        select SIDENT, '1', '1', 'A', '2026', '2026', '1', 'K', '-', 'N' from STUDIUM)"));
    const auto at = [&](const char* day, const QString& change) {
      office.SetNow(QString("2027-09-%1 10:00:00").arg(day));
      office.Run(change);
    };
    // The year is judged twice, on the 13th and the 20th. 901 passes his exam on the 15th, before
    // the second evaluation, which fails him all the same, so he is called. The same exam passed
    // by 902 on the 25th comes after it and counts as passed meanwhile. On the 28th both advance
    // and their results are cleared, so the run has to find all this in the past.
    const QString fail = "update STUDIUM set SSPLNIL2 = 'N', SDSPLNIL2 = trunc(sysdate)";
    at("13", fail);
    at("15", passes + "901");  // and fails all the same
    at("20", fail);
    at("25", judged);
    at("28",
       "update STUDIUM set SSKR = '2027', SSTAV = 'D', SDSTAV = trunc(sysdate), SDOSTAV = trunc(sysdate) + 1,"
       " SNSTAV = null, SSPLNIL2 = null, SDSPLNIL2 = null");
    office.SetNow("2027-10-06 10:00:00");
    office.Start();
    // The second run in December must give the same reason for 902 and must not call 901 again,
    // hence one call of 901 after both days.
    for (const QString day : { "2027-10-06", "2027-12-10" }) {  // again for latecomers
      office.SetNow(day + " 10:00:00");
      office.Hand("frmTiskVyzvy", kComment + "edtCJ=UZ/1|chkHromadne|btnPDF");
      const QString said = office.Menu("NEW_VYZVY");
      CHECK_MESSAGE(said.contains(QString("902 - Adam Petr: ") + why), said);
      CHECK(office.Calls("SVSIDENT") == "901");
    }
  }
}

// The decision 9950 left on 1 October and was sent once more on 20 October as its second version.
// The reason has to give the first date. An open appeal ("X") and a lost one ("N") leave the
// decision standing, and only a won one ("V") lets the list call 902 again.
TEST_CASE("calls: whose end has been decided is not called a second time by a list, unless he has won his appeal") {
  for (const QString result : { "X", "N", "V" }) {
    CallsOffice office(QString(R"(
      delete from SPREZKUMY;
      insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, DATUMODESLANI, SPSLVYPRAVENIIDENT) values
        (9950, 902, 'ROZUKS', date '2026-10-01', null),
        (9951, 902, 'ROZUKS', date '2026-10-20', 'PISEMNOST-90010-9950-v2');
      insert into SPREZKUMY (ID, IDENT, TYP, STAV, IDPUVDOC, VYSLEDEKR, OBDRZENO) values
        (950, 902, 'E', '4', 9950, '%1', date '2026-10-10'))")
                           .arg(result));
    office.Start();
    office.Hand("frmTiskVyzvy", kComment + "edtCJ=UZ/1|chkHromadne|btnPDF");
    const bool decided =
        office.Menu("NEW_VYZVY").contains("má odeslané rozhodnutí o ukončení studia ze dne 01.10.2026");
    CHECK(decided == (result != "V"));
    CHECK(office.Calls("SVSIDENT") == (decided ? "901" : "901 902"));
  }
}

// The states change in turn, and the term is set anew after each change. Without call 3 the last
// day is that of call 2, 15.1.; with it, 22.1.; cancelling call 2 changes nothing; without both
// the term is empty, as call 1, with its last day in February 2026, is not taken; call 2 restored
// brings back 15.1. The term of 902, who has none of these calls, stays.
TEST_CASE("calls: of two calls to enrol after an interruption, the newest in force names the last day") {
  CallsOffice office(R"(
    update STUDIUM set SSTAV = 'P', SDSTAV = date '2026-02-01', SDOSTAV = date '2026-12-18', SDNTPRER = date '2027-01-22';
    insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVSTAV, SVDZAPISUDO, SVDT) values
      (1, 901, 'VYZVYP', 'A', '10.2.2026', date '2026-02-02'), (2, 901, 'VYZVYP', 'A', '15.1.2027', date '2026-12-19'),
      (3, 901, 'VYZVYP', 'A', '22.1.2027', date '2026-12-20'))");
  QStringList days;
  for (const auto& [call, state] : { std::pair("3", "S"), { "3", "A" }, { "2", "S" }, { "3", "S" }, { "2", "A" } }) {
    office.Run(QString("update STUD2VYZVA set SVSTAV = '%2' where SVID = %1").arg(call, state));
    FollowTermOfCall(call);
    days << office.Rows("select to_char(SDNTPRER, 'dd.mm.') from STUDIUM where SIDENT = 901");
  }
  CHECK(days.join(' ') == "15.01. 22.01. 22.01.  15.01.");
  CHECK(office.Rows("select to_char(SDNTPRER, 'dd.mm.') from STUDIUM where SIDENT = 902").join(' ') == "22.01.");
}

TEST_CASE("calls: a new student who misses the condition of his enrolment is called in autumn") {
  CallsOffice office("update STUDIUM set SSKR = '2026', SSTAV = 'D', SDSTUPR = date '2026-09-15'");
  office.SetNow("2026-11-06 10:00:00");
  office.Start();
  office.Hand("frmTiskVyzvy", kComment + "edtCJ=UZ/1|chkHromadne|btnPDF");
  office.Menu("NEW_VYZVY");
  CHECK(office.Calls("SVSIDENT") == "901 902");
}

// Both students have passed the only part of the state examination. A list leaves them out, while
// a call for a single student is left to the clerk and meets no obstacle.
TEST_CASE("calls: a list does not call to enrol who has passed the state examination and awaits his graduation") {
  CallsOffice office(R"(
    delete from ZKOUS; delete from SZZKOUS;
    update STUDIUM set SSTAV = 'S', SDZAPIS = null, SNSTAV = null, SSMIPOSLSZ = 'A';
    insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZTYP, ZSPLCELK) select SIDENT, 'OB', '1', '1', 'D', 'S' from STUDIUM;
    insert into SZZKOUS (SID, POVINN, VZNIK) select SIDENT, 'OB', date '2026-05-01' from STUDIUM)");
  const auto why = [](bool bulk) {
    DocumentPerson student("901");
    return WhyNotCalled(student, "VYZVYZ", bulk);
  };
  CHECK(why(true) == "má splněnou státní zkoušku, zadejte absolvování");
  // The changes build on one another: the first adds a part that has not been passed, the second
  // deletes the parts and fails the exam, and the third passes it again but withdraws the mark in
  // SSMIPOSLSZ. In each case the student is not finished yet and may be called.
  CHECK(why(false) == "");
  for (const char* open :
       { "insert into SZZKOUS (SID, POVINN, VZNIK) values (901, 'SZ', date '2026-05-01')",
         "delete from SZZKOUS; update ZKOUS set ZSPLCELK = 'N' where ZIDENT = 901",
         "update ZKOUS set ZSPLCELK = 'S'; update STUDIUM set SSMIPOSLSZ = 'N' where SIDENT = 901" }) {
    office.Run(open);
    CHECK(why(true) == "");
  }
}

TEST_CASE("calls: a list does not call to enrol who has nothing to enrol for, or may not") {
  CallsOffice office("delete from SPREZKUMY; delete from ZKOUS; update STUDIUM set SDZAPIS = null, SSPLNIL2 = null");
  office.Start();
  const auto why = [](const QString& kind, const QString& study = "901") {
    DocumentPerson student(study);
    return WhyNotCalled(student, kind, true);
  };
  // Both kinds of call to enrol must give the same reasons, so the loop only changes the state of
  // the study. Each change also clears the one before it: a study begun on 10 September 2015 may
  // last until 9 September 2020, and one begun in 2025 has no obstacle left.
  for (const QString kind : { "VYZVYZ", "VYZVYP" }) {
    office.Run(
        QString("update STUDIUM set SSTAV = '%1', SDSTAV = date '2026-02-01'").arg(kind == "VYZVYP" ? "P" : "S"));
    for (const auto& [change, reason] :
         { std::pair("SNSTAV = 'U', SDNSTAV = date '2027-01-05'", "od 05.01.2027 má NStav \"uzavřené studium\""),
           { "SNSTAV = null, SDNSTAV = null, SDSTUPR = date '2015-09-10'", "maximální doba studia je do 09.09.2020" },
           { "SDSTUPR = date '2025-09-15'", "" } }) {
      office.Run(QString("update STUDIUM set %1 where SIDENT = 901").arg(change));
      CHECK(why(kind) == reason);
    }
  }
  // The decode has no default, so 902 gets an empty result. 901 has met the conditions for ending
  // and has nothing to enrol for, but a call of the other kind is still open to him.
  office.Run("update STUDIUM set SSTAV = 'S', SSPLNIL2 = decode(SIDENT, 901, 'U')");
  CHECK(why("VYZVYZ") == "splnil/a pro ukončení studia");
  CHECK(why("VYZVY") == "");  // he may have failed the state examination for good
  const QString undecided = "ještě není rozhodnuto, zda smí ve studiu pokračovat";
  // A failed year bars the call while the next state is "N" and no longer does once it is "S". In
  // the third case the advance has cleared the result and the conditional state ended on 19
  // December, yet the matter still counts as undecided.
  for (const auto& [year, reason] :
       { std::pair("SSPLNIL2 = 'N', SDSPLNIL2 = date '2026-12-20', SNSTAV = 'N'", undecided),  // as he was prepared
         { "SSPLNIL2 = 'N', SNSTAV = 'S'", "" },                                               // with all others
         { "SSPLNIL2 = null, SDSPLNIL2 = null, SNSTAV = null, SSTAV = 'D', SDSTAV = date '2026-12-18',"
           " SDOSTAV = date '2026-12-19', SSKR = '2026'",
           undecided } }) {  // as he has advanced
    office.Run(QString("update STUDIUM set %1 where SIDENT = 902").arg(year));
    CHECK(why("VYZVYZ", "902") == reason);
  }
}

// The filters in HARFY give each year of study its own dates: 901 had until 10 December, which is
// over, and 902 has until 21 December, which is today and still counts as his term. With the first
// term deleted the second still ends today, but it is no longer held against the list.
TEST_CASE("calls: a list calls nobody to enrol before his own term is over") {
  CallsOffice office(R"(
    update STUDIUM set SDZAPIS2 = null, SROC = decode(SIDENT, 901, '2', '3');
    delete from HAR where ENUM = 'TZAPIS';
    insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, "DO") values
      (9901, 'TZAPIS', '2026', '2', '90010', date '2026-12-01', date '2026-12-10'),
      (9902, 'TZAPIS', '2026', '2', '90010', date '2026-12-15', date '2026-12-21');
    insert into HARFY (HARID, TABULKA, FILTR) values (9901, 'STUD', 'SROC="2"'), (9902, 'STUD', 'SROC="3"'))");
  const auto why = [](const QString& study) {
    DocumentPerson student(study);
    return WhyNotCalled(student, "VYZVYZ", true);
  };
  CHECK(why("901") == "");
  CHECK(why("902") == "má termín zápisu do 21.12.2026");
  office.Run("delete from HAR where HARID = 9901");  // where all have one term, the office knows why it calls
  CHECK(why("902") == "");
}

// Both enrolled on 15 September, and the dates for the second semester began on 1 December. The
// bachelor has to enrol again and may be called. The doctor's enrolment holds for the year.
// Without any enrolment the doctor is still left out of the list, for a different reason.
TEST_CASE("calls: a list does not call doctors to enrol, who do so once a year and on days of their own") {
  CallsOffice office(R"(
    update STUDIUM set SDRUH = decode(SIDENT, 901, 'D', 'B'), SDZAPIS = date '2026-09-15', SDZAPIS2 = null;
    delete from HAR where ENUM = 'TZAPIS';
    insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, "DO") values
      (9901, 'TZAPIS', '2026', '2', '90010', date '2026-12-01', date '2026-12-10'))");
  const auto why = [](const QString& study) {
    DocumentPerson student(study);
    return WhyNotCalled(student, "VYZVYZ", true);
  };
  CHECK(why("901") == "je zapsán/a");
  CHECK(why("902") == "");
  office.Run("update STUDIUM set SDZAPIS = null");
  CHECK(why("901") == "doktorandi mají vlastní termíny zápisu, vyzvěte ho/ji jednotlivě");
  CHECK(why("902") == "");
}

// The decision of 20 July is under an appeal that is still open. It bars the call with a failed
// year and without one, so the reason must come from the decision and not from the result. Only
// the won appeal ("V") removes it.
TEST_CASE("calls: a list does not call to enrol who appeals against the end of his study, whether he failed or not") {
  CallsOffice office(R"(
    delete from ZKOUS;
    update STUDIUM set SSTAV = 'S', SDZAPIS = null, SNSTAV = null, SSPLNIL2 = 'N', SDSPLNIL2 = date '2026-12-20';
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, DATUMODESLANI) values (9900, 901, 'ROZUKS', date '2026-07-20');
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, VYSLEDEKR, OBDRZENO, IDPUVDOC)
    values (9900, 901, 'IP', '3', 'N', 'X', date '2026-08-03', 9900))");
  const auto why = [] {
    DocumentPerson student("901");
    return WhyNotCalled(student, "VYZVYZ", true);
  };
  CHECK(why() == "má odeslané rozhodnutí o ukončení studia ze dne 20.07.2026");
  office.Run("update STUDIUM set SSPLNIL2 = null");  // he had not enrolled
  CHECK(why() == "má odeslané rozhodnutí o ukončení studia ze dne 20.07.2026");
  office.Run("update SPREZKUMY set VYSLEDEKR = 'V' where ID = 9900");
  CHECK(why() == "");
}

TEST_CASE("who was called, went on conditionally and misses that, too, is called again by a list") {
  CallsOffice office;
  office.Run(
      "update STUDIUM set SSTAV = 'S', SSPLNIL1 = decode(SIDENT, 901, 'S', 'N'), SDSPLNIL1 = date '2026-12-20';"
      "update ZKOUS set ZDT = null");
  office.Start();
  office.Hand("frmTiskVyzvy", kComment + "edtCJ=UZ/5|chkHromadne|btnPDF");
  office.Menu("NEW_VYZVY");
  CHECK(office.Calls("SVSIDENT") == "901 902");
  office.SetNow("2026-12-23 10:00:00");
  office.Run(R"(
    update STUDIUM set SSTAV = 'D', SDSTAV = date '2026-12-23', SDOSTAV = date '2027-01-10', SSPLNIL1 = null, SDSPLNIL1 = null
     where SIDENT = 902;
    update STUDIUM set SDSPLNIL1 = date '2026-12-23' where SIDENT = 901)");  // called for another reason
  // 902 was let on until 10 January. On the 8th the old call still bars a new one, on the 12th
  // that day is over and he gets his second. 901, whose case has not changed in this way, is
  // refused on both days.
  for (const auto& [now, calls] : { std::pair("2027-01-08", "901 902"), { "2027-01-12", "901 902 902" } }) {
    office.SetNow(QString(now) + " 10:00:00");
    CHECK(office.Menu("NEW_VYZVY").contains("901 - Černá Eva: má už výzvu"));
    CHECK(office.Calls("SVSIDENT") == calls);
  }
}

// One long story in which each step needs the data left by the one before. Calls 11 and 21 wait,
// 12 and 22 have left, 13 and 23 are cancelled, and call 9 is from the year before. Only 901 has a
// case number. Call 13 gets the number a/7/2024 for the generator tried much later.
TEST_CASE(
    "elsewhere calls are entered in their own dialog, and a bulk run leaves dispatched and cancelled ones alone") {
  CallsOffice office(
      kCalls +
      "update STUD2VYZVA set SVCJ = 'a/7/2024' where SVID = 13; update STUDIUM set SSTCISLO = decode(SIDENT, 901, 'SP/1');"
      "insert into STUD2VYZVA (SVID, SVSIDENT, SVKOD, SVSTAV, SVCJ, SVDUVOD, SVDNYVYJADRENI, SVKDO, SVDT)"
      " values (9, 901, 'VYZVY', 'A', 'UZ/0', 'loňský', 5, 1, date '2025-09-20')");  // and he went on
  SettingsForTests().UniversityInstallation = "1";
  office.Start();
  office.Hand("FormDetailVyzvy", "mmoDuvodVyzvy=opravený|chkHromadne|btnBtnOK");
  FStudent->FPisemnosti->RefreshData(12);
  CHECK(office.Menu("vyzvaoprava") == "Odeslanou nebo stornovanou výzvu nelze opravit.");
  FStudent->FPisemnosti->RefreshData(11);
  CHECK(office.Menu("vyzvaoprava") == "Hromadná akce zpracování výzev ukončena");
  // Starting from call 11, the bulk correction also reaches 21, which said the same and waits.
  // Call 9 waits too, by its records, but belongs to an earlier year and keeps its text.
  CHECK(office.Rows("select SVID, SVCJ from STUD2VYZVA where SVDUVOD = 'opravený' order by 1").join(' ') ==
        "11|UZ/1 21|UZ/1");
  CHECK(office.Calls("SVSTAV") == "A A A S A A S");

  office.Hand("frmTiskVyzvy", "chkHromadne|btnPDF");
  CHECK(office.Click(&TFPisemnosti::btnTiskPis, 11) == "Hromadná akce generování PDF ukončena");
  CHECK(office.Rows("select POZNAMKA from DORUCOVANI where DOCYID is not null order by 1").join(' ') == "11 21");
  office.Run("update STUD2VYZVA set SVDT = date '2026-12-08' where SVID = 21");  // and posted then
  office.Hand("FormDetailVyzvy", "mmoDuvodVyzvy=znovu|chkHromadne|btnBtnOK");
  FStudent->FPisemnosti->RefreshData(11);
  CHECK(
      office.Menu("vyzvaoprava")
          .endsWith("902 - Adam Petr: NEPROVEDENO, výzva ze dne 08.12.2026 je starší než opravená a mohla už odejít"));
  // The letter of call 11 is gone after the correction, as it would still say the old text. Call
  // 21 was not corrected and keeps its letter.
  CHECK(office.Rows("select POZNAMKA from DORUCOVANI where DOCYID is not null order by 1").join(' ') == "21");

  const QString enrol = "edtDatumZapisu=5.1.|edtUredniOD=9|edtUredniDO=12|chkHromadne|";
  office.Run("update STUDIUM set SDZAPIS = decode(SIDENT, 901, null, date '2026-09-10'), STERMOK = 'A'");
  office.Hand("FormDetailVyzvy", enrol + "edtOpatreni=7/2026|btnBtnOK", 1);  // 901 was offered a date, and did not come
  CHECK(office.Menu("vyzvanova").endsWith("studenty: \n\n902 - Adam Petr: NEPROVEDENO, je zapsán/a"));
  office.SetNow("2027-02-16 10:00:00");
  office.Hand("FormDetailVyzvy", enrol + "btnBtnOK", 1);
  CHECK(office.Menu("vyzvanova").endsWith("je zapsán/a, zápis do letního semestru nezačal, nebo v harmonogramu chybí"));
  office.SetNow("2026-12-21 10:00:00");
  office.Run(R"(
    update STUDIUM set SSKR = '2025', SDZAPIS = date '2025-09-10' where SIDENT = 902;
    insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, "DO")
    values (9900, 'TZAPIS', '2025', '2', '90010', date '2026-03-01', date '2026-03-10'))");  // all of last year
  // The missing case number of 902 comes up when no reason in his study stands in the way. Here
  // and in several steps below it therefore shows that the study itself allowed the call, while no
  // call is stored yet.
  office.Hand("FormDetailVyzvy", enrol + "btnBtnOK", 1);
  CHECK(office.Menu("vyzvanova").endsWith("902 - Adam Petr: NEPROVEDENO, PRÁZDNÉ ČÍSLO SPISU"));
  // The clock goes back for one update, so that the change of the academic year bears the date of
  // 1 October, and then returns to 21 December.
  office.SetNow("2026-10-01 10:00:00");
  office.Run("update STUDIUM set SSKR = '2026'");
  office.SetNow("2026-12-21 10:00:00");
  office.Run(R"(
    insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, "DO")
    values (9904, 'TZAPIS', '2026', '1', '90010', date '2026-09-14', date '2026-09-25'))");
  // Ends with a semicolon, as an update of STUDIUM follows it. The loop appends the condition on
  // 902 to the end of the text, so the last statement of each case has to be the one that still
  // lacks it.
  const QString interrupted =
      "insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (902, 'S', 'S', 'P', date '2026-01-10');";
  // The enrolment dates were 14 to 25 September. Each case asks whether 902 was a running student
  // then: begun on 1 September he is left out, begun a year before he is not, and a return from an
  // interruption bars the call even when his state has changed since.
  for (const auto& [change, why] :
       { std::pair(QString("update STUDIUM set SDZAPIS = null, SDSTUPR = date '2026-09-01'"),
                   "studuje až od 01.09.2026"),
         { "update STUDIUM set SDSTUPR = date '2025-09-10', SDSTAV = date '2026-09-01'", "PRÁZDNÉ ČÍSLO SPISU" },
         { interrupted + "update STUDIUM set SDZAPIS = null", "vrátil/a se z přerušení" },
         { "insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM) values (902, 'S', 'S', 'S', date '2026-09-01');"
           "update STUDIUM set SDSTAV = date '2026-10-01'",  // and has advanced since
           "vrátil/a se z přerušení" } }) {
    office.Run(change + " where SIDENT = 902");
    office.Hand("FormDetailVyzvy", enrol + "btnBtnOK", 1);
    CHECK(office.Menu("vyzvanova").endsWith(QString("902 - Adam Petr: NEPROVEDENO, ") + why));
  }
  office.Run("delete from HIST where HIDENT = 902");
  office.Run(R"(
    insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, "DO")
    values (9901, 'TZAPIS', '2026', '2', '90010', date '2026-12-20', date '2027-02-14');
    update STUDIUM set SDSTAV = date '2026-09-21' where SIDENT = 902;
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, OBDRZENO) values (9902, 902, 'C', '2', 'V', date '2026-12-18'))");
  office.Hand("FormDetailVyzvy", enrol + "btnBtnOK", 1);
  CHECK(
      office.Menu("vyzvanova")
          .endsWith(
              "902 - Adam Petr: NEPROVEDENO, žádost \"přerušení studia\" ze dne 18.12.2026 je schválená a ve studiu zatím není zadaná"));
  // The history is deleted and written anew in each round, so the interruption of January is there
  // once and no older case shows through. Only the last case reads as a return, as his present
  // state then began after it, on 20 December.
  for (const auto& [change, why] :
       { std::pair("SDRUH = 'C'", "tento druh studia nekončí rozhodnutím"),
         { "SDRUH = 'V'", "je na stáži ze zahraničí" },
         { "SDRUH = 'B', SDSTUPR = date '2026-12-20'", "studuje až od 20.12.2026" },
         { "SDSTUPR = date '2025-09-10', SDSTAV = date '2026-12-20'", "vrátil/a se z přerušení" } }) {
    office.Run(QString("delete from HIST where HIDENT = 902; insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM)"
                       " values (902, 'S', 'S', 'P', date '2026-01-10'); update STUDIUM set %1 where SIDENT = 902")
                   .arg(change));
    office.Hand("FormDetailVyzvy", enrol + "btnBtnOK", 1);
    CHECK(office.Menu("vyzvanova").endsWith(QString("902 - Adam Petr: NEPROVEDENO, ") + why));
  }
  // The approved request now dates from before the present state of 21 September and is no longer
  // named, so the next state from 15 February can be. The semester is inserted only if it is
  // missing, as the standard data may already have it.
  office.Run(R"(
    delete from HIST where HIDENT = 902;
    update STUDIUM set SDSTAV = date '2026-09-21' where SIDENT = 902;
    update SPREZKUMY set OBDRZENO = date '2026-09-10' where ID = 9902;
    insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, "DO")
    select 9902, 'AKADSEM', '2026', '2', '90010', date '2027-02-15', date '2027-09-30' from DUAL
     where not exists (select 1 from HAR where ENUM = 'AKADSEM' and SKR = '2026' and SEM = '2' and FAK = '90010');
    update STUDIUM set SNSTAV = 'P', SDNSTAV = date '2027-02-15' where SIDENT = 902)");
  office.Hand("FormDetailVyzvy", enrol + "btnBtnOK", 1);
  CHECK(office.Menu("vyzvanova").endsWith("902 - Adam Petr: NEPROVEDENO, od 15.02.2027 má NStav \"přeruší studium\""));
  // Now the interruption to come is entered as a future state instead of a next state and bars the
  // call in the same way. The row of 901 began on 1 December and is past.
  office.Run(R"(
    update STUDIUM set SNSTAV = null where SIDENT = 902;
    insert into BUDSSTAV (BID, BSIDENT, BSTAV, BSTAVOD) values (1, 902, 'P', date '2027-02-15');
    insert into BUDSSTAV (BID, BSIDENT, BSTAV, BSTAVOD) values (2, 901, 'P', date '2026-12-01'))");  // long since
  office.Hand("FormDetailVyzvy", enrol + "btnBtnOK", 1);
  CHECK(office.Menu("vyzvanova")
            .endsWith("902 - Adam Petr: NEPROVEDENO, od 15.02.2027 má budoucí stav \"přeruší studium\""));
  office.Run("delete from BUDSSTAV");
  // 902 has failed, and call 22 is part of the proceedings on ending his study. It bars the call
  // to enrol without a date of dispatch, with one, and after he has advanced into the next year.
  // These three steps differ only in that.
  office.Run(
      "update STUDIUM set SNSTAV = null, SSPLNIL1 = 'N', SDSPLNIL1 = date '2026-12-18' where SIDENT = 902;"
      "update DORUCOVANI set DATUMODESLANI = null where POZNAMKA = '22'");  // it left on paper
  office.Hand("FormDetailVyzvy", enrol + "btnBtnOK", 1);
  CHECK(office.Menu("vyzvanova").endsWith("902 - Adam Petr: NEPROVEDENO, má výzvu v řízení o ukončení studia"));
  office.Run("update DORUCOVANI set DATUMODESLANI = date '2026-12-01' where POZNAMKA = '22'");
  office.Hand("FormDetailVyzvy", enrol + "btnBtnOK", 1);
  CHECK(office.Menu("vyzvanova").endsWith("902 - Adam Petr: NEPROVEDENO, má výzvu v řízení o ukončení studia"));
  office.Run(
      "update STUDIUM set SSKR = SSKR + 1, SSTAV = 'D', SDSTAV = date '2026-12-20', SDOSTAV = date '2026-12-21',"
      " SSPLNIL1 = null, SDSPLNIL1 = null, SDZAPIS = null where SIDENT = 902");  // advanced since
  CHECK(office.Menu("vyzvanova").endsWith("902 - Adam Petr: NEPROVEDENO, má výzvu v řízení o ukončení studia"));
  // He has passed, so the call to comment no longer counts. The interruption planned for 1 October
  // 2027 lies beyond this academic year and does not bar the call either, which leaves the empty
  // case number.
  office.Run(
      "update STUDIUM set SSKR = SSKR - 1, SSTAV = 'S', SDSTAV = date '2026-09-21', SDOSTAV = null, SNSTAV = 'P',"
      " SSPLNIL1 = 'S' where SIDENT = 902");  // who has passed since
  office.Run("update STUDIUM set SDNSTAV = date '2027-10-01' where SIDENT = 902");
  office.Hand("FormDetailVyzvy", enrol + "btnBtnOK", 1);
  CHECK(office.Menu("vyzvanova").endsWith("902 - Adam Petr: NEPROVEDENO, PRÁZDNÉ ČÍSLO SPISU"));
  office.Run("update OSOBA set OZEMREL = 'A' where OIDENT = (select SOIDENT from STUDIUM where SIDENT = 902)");
  office.Hand("FormDetailVyzvy", enrol + "btnBtnOK", 1);
  CHECK(office.Menu("vyzvanova").endsWith("902 - Adam Petr: NEPROVEDENO, osoba zemřela"));
  office.Run("update OSOBA set OZEMREL = null");
  // The generator makes a number for 902, who has no case number. A/7/2024 equals the a/7/2024 of
  // call 13 apart from the case of the letter, so the check moves on to A/8/2024. The measure
  // 7/2026 is not entered here: the dialog offers it from before.
  office.Hand("FormDetailVyzvy",
              "chkHromadne|chkGenerator|edtPrefix=A/|edtCislo=7|edtSufix=/2024|chkKontrolaGen|btnBtnOK", 1);
  office.Menu("vyzvanova");
  CHECK(office.Rows("select SVCJ, SVTEXT, SVOPATRENI from STUD2VYZVA where SVKOD = 'VYZVYZ' order by SVSIDENT")
            .join(' ') == "SP/1|2026|7/2026 A/8/2024|2026|7/2026");
  // A bulk run passes through other studies and has to return to the one that the user was looking
  // at.
  CHECK(FStudent->CurrentKey() == "901");

  office.Run(R"(
    insert into HAR (HARID, ENUM, SKR, SEM, FAK, OD, "DO")
    values (9903, 'TZAPIS', '2026', '2', '90010', date '2026-12-22', date '2027-02-14'))");  // of others
  office.SetNow("2026-12-28 10:00:00");
  office.Hand("FormDetailVyzvy", enrol + "btnBtnOK", 1);
  CHECK(office.Menu("vyzvanova").contains("902 - Adam Petr: NEPROVEDENO, má už výzvu ze dne 21.12.2026"));
}

// The same button cancels and restores, depending on the state of the call, which the loop shows
// as "S" and then "A". The call has no row in DORUCOVANI until it is printed, so both have to work
// without one.
TEST_CASE("elsewhere a new call, which has no letter yet, is cancelled, restored and printed among the documents") {
  CallsOffice office("update STUDIUM set SSTCISLO = 'SP/1'");
  SettingsForTests().UniversityInstallation = "1";
  office.Start({ "Vybranou" });
  office.Hand("FormDetailVyzvy", kComment + "btnBtnOK", 0);
  office.Menu("vyzvanova");
  const int call = office.Value("select SVID from STUD2VYZVA").toInt();
  for (const char* state : { "S", "A" }) {
    office.Click(&TFPisemnosti::btnStornoPis, call);
    CHECK(office.Calls("SVSTAV") == state);
  }
  office.Hand("frmTiskVyzvy", "btnPDF");
  CHECK(office.Click(&TFPisemnosti::btnTiskPis, call) == "PDF bylo úspěšně uloženo.");
  CHECK(office.Letter("SIDENT = 901").contains("nesplnění zkoušky"));
}

TEST_CASE("calls are cancelled and restored; a dispatched one gets its notice or stays in force") {
  CallsOffice office(kCalls);
  // Puts the state of the call and that of its letter together: "SS" means that both are
  // cancelled, and a single "S" that only the call is, as kCalls leaves 13 and 23. A call with two
  // letters appears twice.
  const auto states = [&] {
    return office.Rows("select SVSTAV || STAV from PISEMNOSTI where SIDENT > 900 order by SVID").join(' ');
  };
  office.Start({ "Vybranou", "Hromadně", "Ano" });
  office.Click(&TFPisemnosti::btnStornoPis, 11);
  CHECK(states() == "SS A S A A S");
  CHECK(office.Click(&TFPisemnosti::btnStornoPis, 11).endsWith("Hromadná akce obnovy ukončena"));
  CHECK(states() == "A A A A A A");

  const QString reason = "mmoStorno=Zasláno omylem|";
  // The wrong password stops the notice, and a dispatched call must not be cancelled without one,
  // so all states stay as they were.
  office.Hand("frmTiskVyzvy", reason + "chbElPodpis|eElPodpis=" + TestKeyFile() + "|edtHeslo=jiné|btnPDF");
  CHECK(!office.Click(&TFPisemnosti::btnStornoPis, 12).isEmpty());
  CHECK(states() == "A A A A A A");

  // Call 21 left on 2 December, a day after 12 and 22, and a further row of 1 December is added as
  // its second version. The bulk run cancels those that left together with call 12, which are 12
  // and 22. Call 21 stays, and its two rows make seven states out of six calls.
  office.Run("update DORUCOVANI set DATUMODESLANI = date '2026-12-02' where POZNAMKA = '21'");
  office.Run(
      "insert into DORUCOVANI (SIDENT, TYPSOUBORU, POZNAMKA, KDY, DATUMODESLANI, REKTORATNI, SPSLVYPRAVENIIDENT)"
      " values (902, 'VYZVY', '21', sysdate, date '2026-12-01', 'N', 'STUD2VYZVA-90010-21-v2')");
  // The reason is not entered again, yet the notice below contains it: the dialog has kept it from
  // the attempt that failed at the signature.
  office.Hand("frmTiskVyzvy", "chkHromadne|btnPDF");
  CHECK(office.Click(&TFPisemnosti::btnStornoPis, 12).endsWith("stornovány 2 záznamy.\nHromadná akce storna ukončena"));
  CHECK(states() == "A SS A A A SS A");
  // Every cancelled call refers to a notice of its own, for its own student.
  CHECK(
      office
          .Rows(
              "select SVID, POZNAMKA, SIDENT, SVKDO from STUD2VYZVA join DORUCOVANI on ID = SVIDDORUCSTORNO order by 1")
          .join(' ') == "12|12|901|1 22|22|902|1");
  const QString notice = office.Letter("TYPSOUBORU = 'STORNO' and SIDENT = 902");
  CHECK((notice.contains("Zasláno omylem") && notice.contains("30.11.2026") && !notice.contains("Černá")));
}

// The first answer cancels in bulk, the second restores in bulk, and the last refuses the calls
// cancelled on other days. Call 11 therefore returns, while 13 and 23 stay cancelled. Call 21 has
// been mailed (state "O") and is left alone by both runs.
TEST_CASE(
    "calls that were cancelled on another day come back in bulk only when the user wants them, and mailed ones stay") {
  CallsOffice office(kCalls + "update STUD2VYZVA set SVSTAV = 'O', SVDODESLANI = SVDT where SVID = 21");
  office.Start({ "Hromadně", "Hromadně", "Ne" });
  const auto states = [&] {
    return office.Rows("select SVSTAV from STUD2VYZVA where SVSIDENT > 900 order by SVID").join(' ');
  };
  office.Click(&TFPisemnosti::btnStornoPis, 11);
  CHECK(states() == "S A S O A S");
  const QString said = office.Click(&TFPisemnosti::btnStornoPis, 11);
  CAPTURE(said);
  CHECK(states() == "A A S O A S");
}

// Only the calls of 901 are moved back by twelve months, to 30 November 2025. He gets a new one,
// and 902 is refused for his call of this year, so one call is dated after 1 December.
TEST_CASE("elsewhere last year's call to comment, which left on paper, bars no new one for a list") {
  CallsOffice office(kCalls + "update STUD2VYZVA set SVDT = add_months(SVDT, decode(SVSIDENT, 901, -12, 0))");
  SettingsForTests().UniversityInstallation = "1";
  office.Start();
  office.Hand("FormDetailVyzvy", kComment + "chkHromadne|chkGenerator|edtCislo=7|btnBtnOK", 0);
  CHECK(office.Menu("vyzvanova").endsWith("\n902 - Adam Petr: NEPROVEDENO, má už výzvu ze dne 30.11.2026"));
  CHECK(office.Value("select count(*) from STUD2VYZVA where SVDT > date '2026-12-01'") == "1");
}

// Outside the university a call on paper may have left without a record of it. Those of 902 from
// 12 November are older than the chosen call 11 of 30 November, so the run names him instead of
// cancelling them.
TEST_CASE("elsewhere calls are cancelled in bulk without older ones, which may have left on paper") {
  CallsOffice office(kCalls + "update STUD2VYZVA set SVDT = date '2026-11-12' where SVSIDENT = 902");
  SettingsForTests().UniversityInstallation = "1";
  office.Start({ "Hromadně" });
  CHECK(office.Click(&TFPisemnosti::btnStornoPis, 11)
            .endsWith("902 - Adam Petr: výzva ze dne 12.11.2026 je starší než vybraná a mohla už odejít"));
  CHECK(office.Calls("SVSTAV") == "S A S A A S");
}

// The letters bear a date of dispatch, but the records service has not taken them yet. Cancelling
// call 11 clears that date and the mark and makes no notice, as the student has received nothing.
// After the restoring the letter is unsent again and can leave. Letter 21, which was not chosen,
// keeps both throughout.
TEST_CASE("a call that was cancelled before the records service took it has not left, and leaves once it is restored") {
  CallsOffice office(kCalls + "update STUDIUM set SSPIS = 'S/1'");
  RecordsServiceInUse service(office);
  office.Run(
      "update DORUCOVANI set CJ = 'VQUZ/' || POZNAMKA || '/2026-1', DATUMODESLANI = sysdate, SPSLVYPRAVENI = 'K',"
      " SPSLPV = 'K' where POZNAMKA in ('11', '21')");
  office.Start({ "Ano", "Hromadně", "Ano" });
  const auto calls = [&] {
    return office
        .Rows(
            "select POZNAMKA, STAV, SPSLVYPRAVENI, nvl2(DATUMODESLANI, 'sent', null) from DORUCOVANI"
            " where POZNAMKA in ('11', '21') order by 1")
        .join(' ');
  };
  CHECK(office.Click(&TFPisemnosti::btnStornoPis, 11) == "Skutečně si přejete provést storno dané písemnosti?");
  CHECK(calls() == "11|S|| 21||K|sent");
  CHECK(office.Value("select count(*) from DORUCOVANI where TYPSOUBORU = 'STORNO'") == "0");
  CHECK(office.Click(&TFPisemnosti::btnStornoPis, 11).endsWith("Hromadná akce obnovy ukončena"));
  CHECK(calls() == "11||| 21||K|sent");
}

// The dispatch changes what cancelling requires: a letter that has left needs a notice. The
// command must stop and ask to be repeated, with the call still in force, instead of cancelling it
// silently.
TEST_CASE("a call that a colleague has dispatched since the window was read is not cancelled without its notice") {
  CallsOffice office(kCalls);
  office.Start({ "Vybranou" });
  FStudent->NastavActivePage(FStudent->tsPisemnosti);
  office.Run("update DORUCOVANI set DATUMODESLANI = sysdate, DATUMVYPRAVENI = sysdate where POZNAMKA = '11'");
  CHECK(ErrorsShown([&] { office.Click(&TFPisemnosti::btnStornoPis, 11); }).ends_with("Proveďte storno znovu."));
  CHECK(office.Value("select SVSTAV from STUD2VYZVA where SVID = 11") == "A");
}

// Call 21 is older than the corrected call 11, dated today, and is corrected all the same, since
// dispatches are recorded here. The calls 12 and 22 have left and keep their text. The correction
// starts from the window of calls, which opens FormDetailVyzvy also at the university.
TEST_CASE("at the university a correction for the list reaches older calls, too, as it is known what has left") {
  CallsOffice office(kCalls + "update STUD2VYZVA set SVDT = sysdate where SVID = 11");
  office.Start();
  FStudent->NastavActivePage(FStudent->tsVyzva);
  FStudent->FStud2Vyzva->MyRefreshQuery("11");
  office.Hand("FormDetailVyzvy", "mmoDuvodVyzvy=opravený|chkHromadne|btnBtnOK");
  FStudent->FStud2Vyzva->btnUpdate.Click();
  CHECK(office.Said() == "Hromadná akce zpracování výzev ukončena");
  CHECK(office.Rows("select SVID from STUD2VYZVA where SVDUVOD = 'opravený' order by 1").join(' ') == "11 21");
}

TEST_CASE("the window of calls follows the study, and its buttons the call") {
  CallsOffice office(kCalls + "update OSOBA set OMAIL = 'eva@skola.test'");
  const WebApplicationStandIn web(office.File());
  office.Start({ "Vybranou", "Ano" });
  FStudent->NastavActivePage(FStudent->tsVyzva);
  TFStud2Vyzva& window = *FStudent->FStud2Vyzva;
  // Lists the captions of the enabled buttons for one call, without the "&" that marks the access
  // key. The caption is compared and not the name, because one button serves as both "Storno" and
  // "Obnovit".
  const auto offered = [&](const QString& call) {
    window.MyRefreshQuery(call);
    QStringList captions;
    for (TButton* button : { &window.btnStorno, &window.btnTisk, &window.btnUpdate, &window.btnDorucit })
      if (button->Enabled()) captions << button->Text().remove('&');
    return captions.join(' ');
  };
  // A dispatched call can only be cancelled and a cancelled one only restored. Restored, call 13
  // may be printed and corrected, and delivery is offered once a letter exists. After the mail it
  // has the state "O", and printing and correcting are no longer offered.
  CHECK(offered("12") == "Storno");
  CHECK(offered("13") == "Obnovit");
  Press("Ctrl+Alt+Z");
  CHECK(offered("13") == "Storno Tisk Opravit");
  office.Hand("frmTiskVyzvy", "btnPDF");
  Press("Ctrl+Alt+T");
  CHECK(offered("13") == "Storno Tisk Opravit Doručení");
  ParSmtp = "smtp.skola.test";
  office.Windows["FEmail"] = [](Window email) {
    Operate(email, "eFrom=studijni@skola.test|msg=V příloze.|bOdeslat");
    // If sending leaves the form open, it is closed here, so that the test goes on to the checks.
    if (email.Form.ModalResult == mrNone) email.Form.Close();
  };
  Press("Ctrl+Alt+E");
  CHECK(office.Rows("select SVSTAV, to_char(SVDDORUCENI, 'dd.mm.') from STUD2VYZVA where SVID = 13").join(' ') ==
        "O|22.12.");
  CHECK(offered("13") == "Storno Doručení");
  offered("11");
  Press("Ctrl+Alt+T");
  window.btnDorucit.Click();
  INFO(office.Said());
  // count skips empty values, so 1 means that the letter of call 11 has got its date of dispatch.
  CHECK(office.Value("select count(DATUMODESLANI) from DORUCOVANI where POZNAMKA = '11'") == "1");
  // Without the right to write, printing is what remains for a waiting call. The window has also
  // followed the move to study 902, whose call 21 is now shown.
  CurrentRights.StudPolozkyPsat = 0;
  REQUIRE(FStudent->LocateRecord("902"));
  CHECK(offered("21") == "Tisk");
}
