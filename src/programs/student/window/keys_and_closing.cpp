/*
 * Runs the life of the student window: its first and later activations, a change of role, its
 * closing and its keys. The first activation binds the code lists and opens the student list;
 * later ones carry out a request left in the window's Tag. A role change passes the same checks as
 * closing, but then reloads the data in the same window and keeps the bindings. The block at the
 * end connects these paths to the window's events.
 */
#include "programs/student/window/keys_and_closing.h"

#include "common/feature_switches.h"
#include "common/forms/form_entries.h"
#include "common/workstation_settings.h"
#include "domain/agenda/list_way.h"
#include "domain/checks/check_settings.h"
#include "domain/persons/field_history.h"
#include "domain/persons/person_opening_modes.h"
#include "domain/persons/photo_window.h"
#include "programs/start/login_window.h"
#include "programs/start/post_login_setup.h"
#include "programs/start/user_memo.h"
#include "programs/student/calls/study_calls_window.h"
#include "programs/student/record/new_year_preparation.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/record/study_post.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_tabs.h"
#include "programs/student/window/window_rights.h"
#include "shell/faculty_parameters.h"
#include "shell/form_edit_modes.h"
#include "shell/message_window.h"
#include "shell/notice_board.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// ---- code lists

std::vector<CodeListBinding> StudyCodeLists(TFStudent& f) {
  // There names of teachers and departments are typed in.
  const bool typeable = !AtUniversity();
  // One list serves both binding at the first activation and unbinding at closing, so a picker
  // added here gets both. Entries with FacultyEdit refer to the faculty field of the study.
  // NameTypeable is set for the second teacher and the two departments, but not for the ZAM entry
  // of EditSUpozorneni.
  return {
    { .Table = "ETAPA", .CodeEdit = &f.EditSETAPA, .NameEdit = &f.ESEtapa, .Picker = &f.BTSEtapa },
    { .Table = "ETAPA", .CodeEdit = &f.EditSETAPA2, .NameEdit = &f.ESEtapa2, .Picker = &f.BTSetapa2 },
    { .Table = "FINANCE", .CodeEdit = &f.EditSFINANCE, .NameEdit = &f.ESFinance, .Picker = &f.BTSFinance },
    { .Table = "FINANCEDOK", .CodeEdit = &f.editSFinanceDok, .NameEdit = &f.eSFinanceDok, .Picker = &f.btSFinanceDok },
    { .Table = "TYPOVERENI", .CodeEdit = &f.editUPOvereno, .Picker = &f.cbUPOvereno },
    { .Table = "ISP", .CodeEdit = &f.EditSISP, .Picker = &f.CBSisp },
    { .Table = "JAZYKST", .CodeEdit = &f.EditSVyJazyk, .Picker = &f.CBSVyJazyk, .Required = true },
    { .Table = "NSTAV", .CodeEdit = &f.EditSNSTAV, .Picker = &f.cbSNStav },
    { .Table = "OBEC", .CodeEdit = &f.EditSVYOBEC, .NameEdit = &f.ESVyObec, .Picker = &f.BTSVyobec, .Required = true },
    { .Table = "PSTAV", .CodeEdit = &f.EditSPSTAV, .Picker = &f.cbSPStav },
    { .Table = "PSTAV", .CodeEdit = &f.editSNPStav, .Picker = &f.cbSNPStav },
    { .Table = "REFERENT",
      .CodeEdit = &f.EditSREF,
      .NameEdit = &f.ESRef,
      .Picker = &f.BTSRef,
      .FacultyEdit = &f.EditSFAK,
      .Required = true },
    { .Table = "SMLOUVY",
      .CodeEdit = &f.EditSStazSml,
      .NameEdit = &f.ESStazSml,
      .Picker = &f.BTSStazSml,
      .FacultyEdit = &f.EditSFAK },
    { .Table = "STAZ", .CodeEdit = &f.EditSStaz, .Picker = &f.cbSStaz },
    { .Table = "ZEM", .CodeEdit = &f.EditSStazStat, .NameEdit = &f.ESStazStat, .Picker = &f.btSStazStat },
    { .Table = "SPLNIL", .CodeEdit = &f.EditSSPLNIL1, .Picker = &f.CBssplnil1 },
    { .Table = "SPLNIL", .CodeEdit = &f.EditSSPLNIL2, .Picker = &f.CBssplnil2 },
    { .Table = "SREZ1",
      .CodeEdit = &f.EditSSREZ1,
      .NameEdit = &f.ESSRez1,
      .Picker = &f.BTSSRez1,
      .FacultyEdit = &f.EditSFAK },
    { .Table = "SREZ2",
      .CodeEdit = &f.EditSSREZ2,
      .NameEdit = &f.ESSRez2,
      .Picker = &f.BTSSRez2,
      .FacultyEdit = &f.EditSFAK },
    { .Table = "SREZ3",
      .CodeEdit = &f.EditSSREZ3,
      .NameEdit = &f.ESSRez3,
      .Picker = &f.BTSSRez3,
      .FacultyEdit = &f.EditSFAK },
    { .Table = "STAV", .CodeEdit = &f.EditSSTAV, .Picker = &f.cbSStav },
    { .Table = "TDIPL", .CodeEdit = &f.editSTypDipl, .Picker = &f.cbSTypDipl },
    { .Table = "TUCIT", .CodeEdit = &f.EditSUCTYP, .Picker = &f.CBSUcTyp },
    { .Table = "TUCIT", .CodeEdit = &f.EditSUCTYP2, .Picker = &f.CBSUcTyp2 },
    { .Table = "ZAM",
      .CodeEdit = &f.EditSucit2,
      .NameEdit = &f.ESucit2,
      .Picker = &f.BTSUcit2,
      .FacultyEdit = &f.EditSFAK,
      .NameTypeable = typeable },
    { .Table = "POHL", .CodeEdit = &f.editSArcPohl, .Picker = &f.cbSArcPohl },
    { .Table = "USTAV",
      .CodeEdit = &f.EditSUSTAV,
      .NameEdit = &f.ESustav,
      .Picker = &f.BTsustav,
      .FacultyEdit = &f.EditSFAK,
      .NameTypeable = typeable },
    { .Table = "USTAV",
      .CodeEdit = &f.EditSUSTAV2,
      .NameEdit = &f.ESustav2,
      .Picker = &f.BTsustav2,
      .FacultyEdit = &f.EditSFAK,
      .NameTypeable = typeable },
    { .Table = "VPR", .CodeEdit = &f.EditSVPR, .Picker = &f.cbSVPR },
    { .Table = "ZSTAV", .CodeEdit = &f.EditSZSTAV, .Picker = &f.cbSZstav },
    { .Table = "ZSTAV", .CodeEdit = &f.editSNZStav, .Picker = &f.cbSNZStav },
    { .Table = "KONECRIGO", .CodeEdit = &f.EditSKONECRIGO, .Picker = &f.cbSKonecRigo },
    { .Table = "VYSKOLA_EXE", .CodeEdit = &f.EditSABSVS, .NameEdit = &f.ESAbsVS, .Picker = &f.BTSAbsVS },
    { .Table = "STUPR", .CodeEdit = &f.EditSABSSTUPR, .NameEdit = &f.ESAbsStupr, .Picker = &f.BTSAbsStuPr },
    { .Table = "NOBOR", .CodeEdit = &f.EditSABSNOBOR1, .NameEdit = &f.ESAbsNObor1, .Picker = &f.BTSAbsNObor1 },
    { .Table = "NOBOR", .CodeEdit = &f.EditSABSNOBOR2, .NameEdit = &f.ESAbsNObor2, .Picker = &f.BTSAbsNObor2 },
    { .Table = "VZDPR", .CodeEdit = &f.EditSVzdPredch, .Picker = &f.CBSVzdPredch },
    { .Table = "ZEM", .CodeEdit = &f.EditSStatVzdPr, .NameEdit = &f.ESStatVzdPr, .Picker = &f.btSStatVzdPr },
    { .Table = "VDR", .CodeEdit = &f.EditSVPRDOPLNOVACI, .Picker = &f.CBSVPRDop },
    { .Table = "VPRP", .CodeEdit = &f.EditSVPRPREZKUM, .Picker = &f.CBSVPRPrezk },
    { .Table = "ZAM",
      .CodeEdit = &f.EditSUpozorneni,
      .NameEdit = &f.ESUpozorneni,
      .Picker = &f.btSUpozorneni,
      .FacultyEdit = &f.EditSFAK },
  };
}

// ---- activation

static void LockPanels(TFStudent& f) {
  for (TPanel* panel : { &f.panelchbSTevorJazykEng, &f.PanelChbMUS, &f.panelSDiplRodnePrij }) panel->SetEnabled(false);
}

// Shared by the first activation and a change of role, so rights and tabs are set the same way in
// both.
static void SetUpForRole(TFStudent& f) {
  SetupStudentWindow();
  ShowChangeDateEdits(false, false);
  ApplyTagRights(f, 1);
  UpdateStudentTabs();
}

static void BeginExamCheckSettings() {
  const TParamsF& faculty = GetFacultyParams();
  ExamCheckSettings.Vim = false;
  ExamCheckSettings.KTermin = "0~!@#";
  ExamCheckSettings.KPlan.clear();
  ExamCheckSettings.KRok = faculty.pmAktSkr;
  ExamCheckSettings.RozvrhROK = faculty.pmNoveZkSkr;
  // When the new exam year is ahead of the current one, the timetable starts with its first
  // semester: current 2023 and new 2024 give year 2024, semester 1. With equal years the current
  // semester is used.
  ExamCheckSettings.RozvrhSEM = faculty.pmAktSkr < faculty.pmNoveZkSkr ? 1 : faculty.pmAktSem;
}

static void FirstActivation(TFStudent& f) {
  f.StudyFieldGroups = LoadFieldGroups(tbSTUD);
  // Drops a request left in Tag before the first activation. The list is opened here anyway, and
  // Activate then finds 0 and does no second refresh.
  f.Tag = 0;
  LockPanels(f);
  SetOpenQStudVyber();
  for (const CodeListBinding& binding : StudyCodeLists(f)) BindCodeList(binding);
  SetUpForRole(f);
  f.MRole.SetEnabled(UserRoleList.size() > 1);
  f.MRole.Tag = f.MRole.Enabled() ? 0 : 99999;
  const Event showHistory = [&f](TComponent* label) {
    // A study still being entered, or an empty list, has no record whose history could be looked
    // up.
    if (NewStudyMode || f.CurrentKey().isEmpty()) return;
    const Where study{ "SIDENT = :ID", { { "ID", f.CurrentKey().toInt() } } };
    ShowFieldHistory({ .Label = label, .JournalTable = "ZZZL_STUDIUM", .Record = study });
  };
  HookLabelHelp(f, showHistory, "ZZZL_STUDIUM");
  if (f.GStudVyber.CanFocus()) f.GStudVyber.SetFocus();
  if (f.TSPoplatky.TabVisible()) SynchronizeDetailDataset(f.qPopS, "PIDENT");
  BeginExamCheckSettings();
}

// The setting belongs to the current faculty, so it is read again on each activation and after a
// change of role.
static void ShowExtraAttempts(TFStudent& f) {
  const bool allowed =
      GetWConfigValue({ .Module = "zkous_uc2", .Name = "opravny_termin", .Faculty = CurrentFaculty }) == "1";
  f.bDalsiPokusZZ.SetVisible(allowed);
  f.bDalsiPokusZK.SetVisible(allowed);
}

static void Activate(TFStudent& f) {
  if (!f.Started) {
    // Set before the work starts, so an activation that arrives during the set-up, or after it has
    // thrown, does not run it again.
    f.Started = true;
    FirstActivation(f);
  }
  // Reads and clears the request in one step, so it is served once, and a new one set during the
  // work waits for the next activation. 8888 reloads the list, 9999 updates the tabs and follows
  // the search; other values ask for nothing.
  switch (std::exchange(f.Tag, 0)) {
    case 8888:
      RefreshStudentList();
      break;
    case 9999:
      UpdateStudentTabs();
      FollowSearch();
      break;
  }
  ShowExtraAttempts(f);
  f.GEmaily.PopupMenu = &f.popGEmaily;
}

// ---- another role

static void SetUpForNewRole(TFStudent& f) {
  f.NastavActivePage(f.TSVyber);
  SetFacultyFeatureSwitches(CurrentFaculty);
  // Closes the list and its detail queries, so that rows read under the former role do not remain.
  // Only the student list is opened again directly below.
  for (Query* query : std::initializer_list<Query*>{ &f.QStud1, &f.QZkous, &f.QDiplS, &f.qPublik, &f.qPopS, &f.QSIMS,
                                                     &f.QSP, &f.QTSZ, &f.QPriloha, &f.qDorucovani, &f.QStudVyber })
    query->Close();
  StudyFaculty.clear();  // the parameters were read anew, also those of the same faculty
  f.StudyFieldGroups = LoadFieldGroups(tbSTUD);
  SetOpenQStudVyber();
  SetUpForRole(f);
  f.PaintPanels();
  ArrangePersonWindow();
  // A red ground shows that loading is switched off; when it is on, the click further down
  // refreshes the panel at once.
  f.pSemafor.SetGround(LoadSemafor ? clBtnFace : clRed);
  SetVisible({ f.pSemafor, f.TObnovaSemafor, f.TZrusVyberSemafor }, IsFacultyView);
  if (LoadSemafor) f.TObnovaSemafor.Click();
  ShowExtraAttempts(f);
  f.ShowRecordsService();
}

static std::pair<int, int> PresentTerm() { return { GetFacultyParams().pmAktSkr, GetFacultyParams().pmAktSem }; }

// What the user has set for the studies of one faculty, or for a semester, does not hold for another.
static void ForgetSettings(const QString& faculty, const std::pair<int, int>& term) {
  // A move from semester 1 to 2 within one faculty resets the exam checks alone. Another faculty
  // also discards the defaults for new studies and the preparation of the new year.
  if (faculty != CurrentFaculty || term != PresentTerm()) BeginExamCheckSettings();
  if (faculty == CurrentFaculty) return;
  SavedNewStudyDefaults.reset();
  NewYearPrepSettings = {};
}

static void ChangeRole(TFStudent& f) {
  // Faculty and term are noted before the choice, because ForgetSettings compares them with the
  // values that hold after it.
  const QString faculty = CurrentFaculty;
  const std::pair<int, int> term = PresentTerm();
  f.SaveGridLayouts(true);
  // The choice is not offered while the window may not be left. Passing false keeps the code lists
  // bound, since SetUpForNewRole does not bind them again.
  if (!MayCloseStudentWindow(f, false) || !ChooseOtherRole()) return;
  ForgetSettings(faculty, term);
  SetUpForChosenRole(f, [&f] { SetUpForNewRole(f); });
  if (const QString notice = GetNoticeBoardText(Notices::OfProgram); !notice.isEmpty()) ShowMsg(notice);
}

// ---- closing

bool MayCloseStudentWindow(TFStudent& f, bool reallyCloses) {
  // Refusals that depend on an open edit come first, before anything is stored. A refusal by
  // CloseDependentWindows comes later, when the window bounds are already stored and
  // PostPendingExamEdit has run.
  if (ShowCouponInEdit()) return false;
  if (!MayCloseInMode(f.Editing())) return false;
  StoreWindowBoundsInUserState("FStudent", f);
  RegistryMainWindow = GetWindowBoundsText(f);
  PostPendingExamEdit();
  if (!CloseDependentWindows()) return false;
  SaveUserMemo();
  // The edits and pickers live on after a mere change of role, so they are released only when the
  // window really closes.
  if (reallyCloses) {
    for (const CodeListBinding& binding : StudyCodeLists(f)) UnbindCodeList(*binding.Picker);
  }
  return true;
}

// ---- keys

// The item is enabled when its menu opens. Left disabled by an earlier look into the menu, it misses its key.
static bool CorrectCallByKey(TFStudent& f) {
  TMenuItem* correction = f.MainMenu1.Find(f.mniPsemnosti1.Name + "_vyzvaoprava");
  // False passes the key on to the usual handling. That includes an item already enabled, which
  // must not be clicked here as well.
  if (!correction || correction->Enabled() || !f.mniPsemnosti1.Enabled() || f.Editing()) return false;
  // Clicking the parent stands in for opening the menu, which decides anew whether the item is
  // enabled. If it stays disabled, the command is not forced.
  f.mniPsemnosti1.Click();
  if (!correction->Enabled()) return false;
  correction->Click();
  return true;
}

// The numbers given to TakeKeys for reaching tabs by key: 10 to 14 and 20 to 29. A number must
// stay unique, as a map keeps one tab for each.
static std::map<int, TTabSheet*> TabNumbers(TFStudent& f) {
  return {
    { 10, &f.TSVyber },    { 11, &f.TSSkola },   { 12, &f.TSStav },    { 13, &f.TSStudium },  { 14, &f.TSInfo },
    { 20, &f.TSZkousky },  { 21, &f.TSPrubeh },  { 22, &f.TSDipl },    { 23, &f.TSPoplatky }, { 24, &f.tsSIMS },
    { 25, &f.TSPrezkumy }, { 26, &f.tsLhutySZ }, { 27, &f.tsPriloha }, { 28, &f.tsEMaily },   { 29, &f.tsPisemnosti },
  };
}

static const StudentCommands commands([](TFStudent& f) {
  f.OnActivate = [&f] { Activate(f); };
  f.OnCloseQuery = [&f] { return MayCloseStudentWindow(f, true); };
  f.TakeKeys({ .Tabs = f.SNotes, .Numbers = TabNumbers(f), .QuickSelection = f.MRychlyFiltr });
  // The handler in place so far is kept as shared and receives the keys not handled here; without
  // it they would be lost.
  f.OnKeyDown = [&f, shared = f.OnKeyDown](TComponent* sender, KeyStroke& key) {
    if (key.Ctrl && !key.Alt && !key.Shift && key.Code == 'Z' && CorrectCallByKey(f)) {
      // A zero code marks the stroke as used, so it does not trigger something else after the
      // correction has run.
      key.Code = 0;
      return;
    }
    // Ctrl+Alt keys go to the calls window while it exists and its tab is the active one. On other
    // tabs the same keys keep their shared meaning.
    const bool ofCalls = key.Ctrl && key.Alt && !key.Shift && f.FStud2Vyzva && f.SNotes.ActivePage() == &f.tsVyzva;
    ofCalls ? f.FStud2Vyzva->PressByKey(key) : shared(sender, key);
  };
  f.MRole.OnClick = [&f](TComponent*) { ChangeRole(f); };
});
