/*
 * Builds the student window and answers the shared main-window interface for it. The constructor
 * lays out the pages, binds fields to QStud1 through SStud, sets up the controls and then has the
 * registered commands connected. From then on two datasets work side by side: QStudVyber is the
 * list, which gives the current key and is searched and stepped through, and QStud1 is the study
 * being shown or edited. Rights to a column are asked through its field group. MakeStudentWindow
 * creates the one instance, and the picture at the end opens it on a given study.
 */
#include "programs/student/window/main_window.h"

#include "common/feature_switches.h"
#include "common/forms/zoom_and_forms.h"
#include "common/test_mode.h"
#include "common/text/text_functions.h"
#include "common/version_check.h"
#include "common/workstation_settings.h"
#include "domain/agenda/agenda_fields.h"
#include "domain/agenda/beside_list.h"
#include "domain/agenda/list_way.h"
#include "platform/ui/pictures.h"
#include "programs/student/record/new_study.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/record/study_post.h"
#include "programs/student/window/keys_and_closing.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_tabs.h"
#include "shell/debug_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"
#include "shell/rights.h"
#include "shell/role_reach.h"
#include "shell/session_state.h"

// As long as what the columns hold; names and notes take the rest of their line.
static void SizeFields(TFStudent& f) {
  // The fixed widths come after the general sizing, so that they have the last word.
  SizeBoundFields(f, f.QStud1);
  f.Enskr.SetWidth(44);
  for (TEdit* year : { &f.ESplnilSkr1, &f.ESplnilSkr2 }) year->SetWidth(58);
  for (TEdit* date : { &f.edOdmenaMaxDo, &f.eSDatImat }) date->SetWidth(86);
}

TFStudent::TFStudent() : TVanteroForm("FStudent", "Student") {
  // No study has the number -1, so QStud1 gets its columns without a row.
  QStud1.SetSql("select * from STUDIUM where SIDENT = -1");
  QStud1.UpdatedTable = "STUDIUM";
  // Typing into a bound field does not start an edit by itself; a command has to begin it.
  SStud.AutoEdit = false;
  Body({ ToolBar(), Header(), EBarva,
         Fill(In(scrlbxForm,
                 { Fill(In(SNotes,
                           { ListPage(), SchoolPage(), StatePage(), StudyPage(), InformationPage(), ExamsPage(),
                             HistoryPage(), ThesesPage(), FeesPage(), RegisterPage(), RequestsPage(),
                                                                      StateExamConditionsPage(), AttachmentsPage(),
                                                                          EmailsPage(), CallsPage(),
                                                                              LettersPage() })) })),
         BottomBar(bKOA, bChybyKoa), EditBar() });
  SizeAsMainWindow();
  // Only fields inside these five containers are bound here; a field of STUDIUM placed on another
  // tab needs its own binding.
  for (TComponent* box : std::initializer_list<TComponent*>{ &PanelID, &TSSkola, &TSStav, &TSStudium, &TSInfo })
    BindFields(*box, SStud);
  SizeFields(*this);
  ArrangeSmallButtons(*this, SNotes);
  SetUpControls();
  // The connectors run on a window that is laid out and set up, so they can reach any of its
  // controls.
  StudentCommands::Connect(*this);
  FollowColleagues = ReadChangedStudy;
  // StudyFaculty is read when the hook is called, not now, so the parameters follow the faculty of
  // that moment.
  RenewParamsOfRecord = [] { StudyFacultyParams = GetFacultyParams(StudyFaculty); };
  KeepCommandsOnList(*this);
}

// ---- what the installation, its switches and the user's faculty decide once

static void ShowByInstallation(TFStudent& f) {
  const bool university = AtUniversity(), terms = IsFeatureOn(Feature::MatriculationTerms);
  const bool password = !MainSession().Password.isEmpty();
  // Every component gets its state from its rule, shown or hidden. It should stand in one rule
  // only, because in two the later would win. The controls under terms and Panel6 exclude each
  // other: with MatriculationTerms on, the seven are shown and Panel6 is hidden.
  const struct {
    std::vector<TComponent*> Who;
    bool Shown;
  } rules[] = {
    { { &f.MZamek, &f.MHeslo }, password },
    { { &f.MZkNovaPasteVysl, &f.MZkKopieFak, &f.mniHromadnaKontrolaDS }, false },
    { { &f.pSemafor, &f.TObnovaSemafor, &f.TZrusVyberSemafor }, IsFacultyView },
    { { &f.TZkSplCelk, &f.MHromZkSplCelk }, ParSplnDleReq },
    { { &f.MHromSMS, &f.bKontrAbs, &f.mKontrAbs, &f.lblSpisESS, &f.dbedtSPisESS }, university },
    { { &f.pSDPosPop }, AtInstallation(Settings().InstallationD) },
    { { &f.eSDatImat, &f.stSDMail, &f.TSIdImat, &f.LSIdImatKde, &f.LSIdImatKdy, &f.LSDMail, &f.MHromTerminImat },
      terms },
    { { &f.Panel6 }, !terms },
    { { &f.BKonzultanti, &f.LKonzultanti }, IsFeatureOn(Feature::DatedSupervisors) },
    { { &f.btLadeni }, DebugWindow() != nullptr },
    { { &f.bVyskaForm }, IsRestrictedMode && Settings().DebugAccounts.Contains(CurrentLogin) },
    { { &f.editSFID }, Settings().DebugAccounts.Contains(CurrentLogin) },
    { { &f.pStazePryc }, true },
  };
  for (const auto& rule : rules) {
    for (TComponent* component : rule.Who) SetShown(*component, rule.Shown);
  }
}

void TFStudent::ShowRecordsService() {
  const bool active = IsSpslActive();
  for (TMenuItem* item : { &Spisovsluba1, &NSpisovaSluzba, &mniZkontrolovatDS, &mniHromadnaVerifikaceDS,
                           &mniZobrazitblacklistdatovchschrnek, &mniHromadnzpracovnspisovsluby1,
                           &mniHromadnrezervaceslajednacho1, &MZaznamenaniDPMS, &MOpakovaneDoruceniS }) {
    item->SetVisible(active);
  }
  // The items of the two submenus that stay visible. A new item in either submenu is hidden until
  // it is added here.
  const std::initializer_list<TMenuItem*> offered = { &Ovenexistencespisu1,        &mniOtevrenUzavrenehoSpisu,
                                                      &mniSoloZmenaReferenta,      &mniOvenexistencespisu2,
                                                      &mniOtevrenUzavrenehoSpisuH, &mniHromZmenaReferenta };
  // This loop does not ask for active, because the loop above hides both submenus as a whole when
  // the service is not in use.
  for (TMenuItem* menu : { &Spisovsluba1, &mniHromadnzpracovnspisovsluby1 }) {
    for (TMenuItem* item : menu->Items())
      item->SetVisible(std::find(offered.begin(), offered.end(), item) != offered.end());
  }
  for (TMenuItem* item : { &Ovenexistencespisu1, &mniOvenexistencespisu2 }) item->SetCaption("Ověření/Založení spisu");
  // The captions are set for both states, so a repeated call can switch the wording either way:
  // dispatched while the service is active, delivered otherwise.
  mniHromadnstaendoruen1.SetCaption(active ? "Hromadné stažení (vypravené)" : "Hromadné stažení (doručené)");
  mniHromadnstaennedoruen1.SetCaption(active ? "Hromadné stažení (nevypravené)" : "Hromadné stažení (nedoručené)");
  mniHromadndoruen1.SetCaption(active ? "Hromadné vypravení" : "Hromadné doručení");
}

static void SetHints(TFStudent& f) {
  const QString kontrola = "Datum a čas výpočtu, akad. rok a semestr, pro který\r\nbyla kontrola zápisu ";
  // The texts are put together once. The hint of bOver quotes the caption LUPOvereno has now, and
  // a later change of that caption does not reach it.
  const struct {
    TControl& Control;
    QString Text;
  } hints[] = {
    { f.TSplnilPov,
      "Označí nesplněné zkoušky, které byly splněny\r\nv jiném semestru / akad. roce nebo jiným předmětem" },
    { f.bZkPDFSylabus, "Tisk PDF označených předmětů (sylaby, akreditace...)" },
    { f.bZamekZapis, "Odemkne předběžný zápis pro uvedené období" },
    { f.TZkUznat, "Změna \"Uznáno\" na \"Splnil\" a obráceně" },
    { f.LPhDStavISP, "Aktuální stav ISP" },
    { f.LPhDStavRH, "Stav ročního hodnocení" },
    { f.LPhdRokRH, "Rok posledního ročního hodnocení" },
    { f.LPhdVyslRH, "Výsledek posledního ročního hodnocení" },
    { f.LPhdCisloRH, "Měsíc dílčího ročního hodnocení\r\n(pokud není vyplněno, jedná se o řádné roční hodnocení)" },
    { f.TDExInstitut,
      "Výběr spolupracujících institucí, které se podílely na výuce studenta.\r\nTisknou se v dodatku k diplomu." },
    { f.LKontrZapis, kontrola + "V ŘÁDNÉM termínu provedena." },
    { f.LNahrTermin, kontrola + "V NÁHRADNÍM termínu provedena." },
    { f.LSDNTPrer, "Datum, do kdy se student musí po přerušení\r\nznovu zapsat do studia." },
    { f.LSDZadostPoPrer, "Datum, kdy student elektronicky požádal o zápis do studia po přerušení." },
    { f.chbSTevorJazykEng, "STEVORJAZYKENG" },
    { f.LSTevorJazykEng,
      "Je-li zaškrtnuto, e-mailová komunikace\r\nse studentem probíhá v angličtině\r\nPLATÍ JEN PRO E-MAILY AUTOMATICKY GENEROVÁNÉ SYSTÉMEM." },
    { f.TAkce, "Akce, na které je student přihlášen\r\nv rezervačním systému pro studenty." },
    { f.btFID,
      "Výběr z číselníku \"Parametry oborů\".\r\nPodle vybraného kódu se nastaví fakulta, druh, forma studia a obor." },
    { f.TZdravOmez, "Specifické potřeby, které jsou evidovány k danému studiu." },
    { f.bOver, "Nastaví na hodnotu vybranou v položce \"" + f.LUPOvereno.Caption() + "\"" },
    { f.LidPodminka, "Podmíněné vyloučení ze studia" },
    { f.LDatSchr, "Student má datovou schránku" },
    { f.chbStudDefault, "Další studia se budou zakládat s údaji z tohoto studia." },
    { f.Bprior, "Předchozí student (Ctrl+Nahoru)" },
    { f.Bnext, "Další student (Ctrl+Dolů)" },
    { f.BZobrazFT, "Zobrazení filtrů a třídění" },
    { f.TPodpora, "Zákaznická podpora" },
    { f.bbPlatby, "Zobrazení přijatých plateb" },
    { f.bTiskDohodaSpl, "Tisk dohody o splátkách (splátkového kalendáře)" },
    { f.TDPlusCSSZ, "Zadání data změny pojištění pro ČSSZ" },
    { f.TDKc, "Výpočet od kdy má student platit" },
    { f.TRef2, "Zadání referenta 2 " },
    { f.TSStazSml, "Detail smlouvy" },
    { f.TMusSkol, "Partnerské VŠ MUS" },
    { f.TSmlouva, "Smlouvy s partnerskými VŠ" },
    { f.TSDZapis, "Vyplnění data zápisu" },
    { f.TSDZapis2, "Vyplnění data zápisu" },
    { f.TSDNZapis, "Vyplnění data zápisu" },
    { f.TRozpadStud, "Přehled odstudovaných dob" },
    { f.TZobrPlan, "Seznam kontrol plánu" },
    { f.TSkolitel1, "Zobrazení údajů o učiteli 1" },
    { f.TSkolitel2, "Zobrazení údajů o učiteli 2" },
    { f.TOborRada, "Zobrazení oborové rady" },
    { f.BKonzultanti, "Zobrazení / úprava školitelů / konzultantů" },
    { f.btnDopoctiCIndexu, "Doplnění vypočítavaného čísla indexu" },
    { f.TSIdDipl, "Výběr z termínů promocí" },
    { f.TSIdImat, "Výběr z termínů imatrikulací" },
    { f.TChybiANazev, "U kterých zkoušek není v předmětech vyplněn anglický název" },
  };
  for (const auto& hint : hints) {
    hint.Control.SetHint(hint.Text);
  }
  for (TSpeedButton* tool : f.PanelTools.Buttons()) {  // their commands stand in the menu, too
    // The menu item is found by name, with the first letter of the tool's name replaced by M: a
    // tool TStEdit looks for MStEdit. SpeedButton1 does not fit the pattern and is paired with
    // MNotysek directly. A tool without such an item, or whose item has no shortcut, keeps its
    // hint.
    const auto* command =
        tool == &f.SpeedButton1 ? &f.MNotysek : dynamic_cast<TMenuItem*>(f.FindComponent("M" + tool->Name.mid(1)));
    // The shortcut is appended to the hint already there, so a second run on the same window would
    // add it twice.
    if (command && !command->ShortCut().isEmpty()) tool->Hint = tool->Hint.trimmed() + " (" + command->ShortCut() + ")";
  }
  const std::pair<TLabel*, TCheckBox*> histories[] = { { &f.LSPoprve, &f.chbSPoprve },
                                                       { &f.LSNavaz, &f.chbSNavaz },
                                                       { &f.LSPrukZdarma, &f.chbPrukZdarma },
                                                       { &f.LSKreditni, &f.chbSKreditni },
                                                       { &f.LSSplKontrola, &f.chbSSplKontrola },
                                                       { &f.LSSZKontrola, &f.chbSSZKontrola },
                                                       { &f.LSDiplNe, &f.chbSDiplNe } };
  // The hint quotes the caption of the box, which therefore has to be set before this runs.
  for (const auto& [label, box] : histories) {
    label->SetFocusControl(*box);
    label->SetHint("Historie položky \"" + box->Caption() + "\"");
  }
}

// When the register's data of the students were collected.
static void ShowRegisterDates(TFStudent& f) {
  // This runs inside the constructor; an Error let through would keep the window from being made.
  try {
    Query dates;
    // The condition on PUVOD stands in both queries: the inner one finds the newest date among
    // rows of 'S', the outer one keeps out rows of other origin with the same date. Without rows
    // of 'S' the maximum is null, nothing matches and the labels keep their text.
    dates.SetSql(
        R"(
          select PORIZENI, PLATNOST
            from POPSIMSLOG
           where PUVOD = 'S' and PLATNOST = (select max(PLATNOST) from POPSIMSLOG where PUVOD = 'S'))");
    dates.Open();
    if (dates.Empty()) return;
    f.LSIMSsber.SetText("Datum sběru: " + dates["PLATNOST"].Text());
    f.LSIMSaktualizace.SetText("Poslední aktualizace: " + dates["PORIZENI"].Text());
  } catch (const Error&) {  // the labels say that they are not known
  }
}

void TFStudent::SetUpControls() {
  // The state of the edit and the kept values start empty, so nothing from before this window
  // reaches its first study.
  StudyEdit = {};
  SavedRowValues.reset();
  SavedNewStudyDefaults.reset();
  for (TEdit* edit : std::initializer_list<TEdit*>{ &ESUcit, &ESPlan, &eSSpec, &ESSpecPul1, &ESCZV, &eSOborSpec, &eSFak,
                                                    &eSDruh, &eSFst, &editSObor, &eSZdraviNavrh, &Enskr, &ESplnilSkr1,
                                                    &ESplnilSkr2, &edOdmenaMaxDo, &eSDatImat })
    LockDisplay(*edit);
  for (TControl* hidden :
       std::initializer_list<TControl*>{ &PanelSkr, &PanelNSkr, &LidSJeStaz, &LidSJeStazData, &LStuprLom, &LPhDStavISP,
                                         &LPhDStavRH, &LPhdRokRH, &LPhdCisloRH, &LPhdVyslRH, &LidPodminka,
                                         &LidSmiPoslSZ, &LIDPoplatek, &LVizovaPovinnost, &LDatSchr, &gbSmiPoslSZ }) {
    hidden->SetVisible(false);  // until a study is shown that has it
  }
  // UpdateStudentTabs does not name this tab, so its refreshes leave it hidden.
  tsVyzva.SetTabVisible(false);
  ShowByInstallation(*this);
  ShowRecordsService();
  SetHints(*this);
  ShowRegisterDates(*this);
  // The form is coloured first; the grounds of EBarva, pSemafor and the panels are set afterwards
  // and would otherwise be lost under the test colour.
  if (IsTestMode() || IsRestrictedMode) ColorFormForTest(*this, kTestGround);
  EBarva.SetGround(clYellow);
  if (!LoadSemafor) pSemafor.SetGround(clRed);
  PaintPanels();

  SetFormCaptionWithVersion(*this, "Student");
  ApplyWindowBounds(*this, RegistryMainWindow);

  BStudPostRefresh.SetDefault(true);
  ON(bStudDefault, Click);
}

void TFStudent::PaintPanels() {
  const Color ground = RoleGround();
  for (TPanel* panel : { &PanelID, &PanelObor, &PanelDole, &PanelLeft, &PanelRight, &PanelSkr, &PanelNSkr })
    panel->SetGround(ground);
  // Red goes before the test ground: a faculty listed in PaidStudyFaculties shows red in test
  // mode, too. CurrentFaculty is read at the call, so the panel follows another faculty only when
  // PaintPanels runs again.
  PanelFTpopl.SetGround(Settings().PaidStudyFaculties.Contains(CurrentFaculty) ? clRed
                        : IsTestMode()                                         ? kTestGround
                                                                               : ground);
}

// A line holds the group number in its first three characters, then one separator, then the column
// without its first letter. For SFAK the line " 12 FAK" matches, as FAK equals FAK, and gives 12.
// When several lines match, the last one counts; without a match, or with a number that cannot be
// read, the group is 0.
static int GroupOf(const QStringList& groups, const QString& column) {
  int group = 0;
  for (const QString& line : groups) {
    if (QStringView(line).mid(4) == QStringView(column).mid(1)) group = line.left(3).trimmed().toInt();
  }
  return group;
}

// Columns of one group are readable or writable together. A column that no line names is asked for
// as group 0, and CurrentRights decides what that allows.
bool TFStudent::MayRead(const QString& column) const {
  return CurrentRights.MayReadGroup(GroupOf(StudyFieldGroups, column));
}
bool TFStudent::MayWrite(const QString& column) const {
  return CurrentRights.MayWriteGroup(GroupOf(StudyFieldGroups, column));
}

// ---- the current study

void TFStudent::NastavActivePage(TTabSheet& page) {
  if (SNotes.ActivePage() == &page) return;
  SNotes.SetActivePage(page);
  // Called by hand after the switch, so that the handler finds the new page active. The test at
  // the top keeps its work from being repeated for a page already shown.
  SNotesChange(&SNotes);
}

// Fixed widths keep the two parts apart: without them, AB with 1 and A with B1 would both give
// AB1. Whoever compares with this key has to pad in the same way.
QString TFStudent::klic() { return PadOrCut(QZkous["ZPOVINN"].Text(), 10) + PadOrCut(QZkous["ZMARX"].Text(), 5); }
// Empty when the list is closed or has no rows, which callers have to expect. The key comes from
// the list, so while a new study is being typed into QStud1 it still names the row under the
// cursor.
QString TFStudent::CurrentKey() {
  return QStudVyber.Active() && !QStudVyber.Empty() ? QStudVyber["SIDENT"].Text() : QString();
}
// An empty key becomes -1, which means staying on the current study; "1234" is sought as 1234.
// Reopen keeps its default, so the list is read again even with an unchanged filter, unless an
// edit postpones it.
void TFStudent::RefreshList(const QString& key) { RefreshStudentList({ .Sident = key.isEmpty() ? -1 : key.toInt() }); }
void TFStudent::RefreshTabs() {
  UpdateStudentTabs(Editing());
  if (SNotes.ActivePage() == &tsPisemnosti) StudyFollower::Tell(StudyEvent::Refresh);  // a letter may have come
}
// Moves within the rows already read; unlike RefreshList it does not read the list again.
bool TFStudent::LocateRecord(const QString& key) { return LocateStudyInList(key.toInt()); }

bool TFStudent::NextRecord() { return StepInList(true); }
bool TFStudent::PriorRecord() { return StepInList(false); }

// A new study begins anew, without the values of the one saved before.
void TFStudent::bStudDefaultClick(TComponent*) {
  // Read before Cancel, which throws away the row these values stand in.
  const QString person = QStud1["SOIDENT"].Text(), faculty = QStud1["SFAK"].Text(), field = QStud1["SFID"].Text();
  QStud1.Cancel();
  QStud1.Insert();
  SetNewStudyDefaults(person);
  // The faculty goes in after the general defaults, so that they cannot replace it, and before
  // those of the field of study, which are applied last.
  QStud1["SFAK"].Set(faculty);
  ApplyFieldOfStudyDefaults(field, true);
  NastavActivePage(TSSkola);
  bStudDefault.SetVisible(false);
  BeginTyping();
}

void MakeStudentWindow() {
  if (FStudent) return;
  // FStudent is still null while the constructor runs. Code called from there has to use the
  // window it is given; UpdateStudentTabs or RefreshStudentList would reach through the null
  // pointer. Once it is set, further calls return at the top, so the start of the program and the
  // picture may both call this.
  FStudent = new TFStudent;
  HostMainWindow = FStudent;
}

// The key of the picture is that of a study.
static const Picture picture("FStudent", [](const QString& key) {
  // Has to come first, even for an empty key, since both the search and the returned value use
  // FStudent.
  MakeStudentWindow();
  if (!key.isEmpty()) {
    FStudent->Show();
    // Lets the messages caused by Show be handled before the study is sought in the list.
    ProcessMessages();
    // The result is not used: the window is returned even when the study is not in the list.
    LocateStudyInList(key.toInt());
  }
  return FStudent;
});
