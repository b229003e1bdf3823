// The applicant window from its first activation to its end: the set-up for a role, what the person window needs of it,
// and what has to be in order before it closes.
#include "common/forms/form_entries.h"
#include "common/program_kind.h"
#include "common/text/text_functions.h"
#include "common/workstation_settings.h"
#include "domain/agenda/agenda_tools.h"
#include "domain/agenda/list_way.h"
#include "domain/appeals/appeal_transfer.h"
#include "domain/persons/field_history.h"
#include "domain/persons/person_host.h"
#include "domain/persons/person_opening_modes.h"
#include "domain/persons/specific_needs.h"
#include "programs/applicant/record/application_code_lists.h"
#include "programs/applicant/record/application_edit_mode.h"
#include "programs/applicant/record/new_application.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "programs/applicant/window/command_rules.h"
#include "programs/start/login_window.h"
#include "programs/start/password_change_dialog.h"
#include "programs/start/post_login_setup.h"
#include "programs/start/user_memo.h"
#include "shell/form_edit_modes.h"
#include "shell/message_window.h"
#include "shell/notice_board.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// An installation names the fields that are its own in the field catalogue.
static void LoadGroupsAndCaptions(TFUchazec& f) {
  // Columns whose labels may get their text from the field catalogue. The numbered ones are added
  // below, counted from 1: the first label of LURezC stands under "UREZC1".
  std::map<QString, TLabel*> labels{ { "UZK", &f.LUZkCelkem }, { "UPRS1", &f.LPrumery } };
  const auto add = [&](const char* column, auto& numbered) {
    int number = 0;
    for (TLabel& label : numbered) labels[column + QString::number(++number)] = &label;
  };
  add("UREZC", f.LURezC);
  add("UREZTXT", f.LURezTxt);
  add("UUREZ", f.LUURez);
  add("UBODY", f.LUBody);
  QStringList captions;
  // Each line starts with the column's name padded to 20 characters. After LoadFieldGroups the
  // caption is read from position 20 on, so both places must keep the same width.
  for (const auto& [column, label] : labels) captions << PadOrCut(column, 20);
  f.FieldGroups = LoadFieldGroups(tbNUCHA, &captions);
  for (const QString& line : captions) {
    const QString column = line.left(20).trimmed();
    // The caption of UPRS1 is cut before its first digit 1, so "Průměr 1" becomes "Průměr". An
    // empty caption leaves the label's own text.
    const QString caption = (column == "UPRS1" ? line.mid(20).section('1', 0, 0) : line.mid(20)).trimmed();
    // at() throws for a column that is not in the map, so the lines may carry only names taken
    // from labels.
    if (!caption.isEmpty()) labels.at(column)->SetText(caption);
  }
}

// Both the first activation and a change of role call this after SetOpenQUchaVyber, so the
// application is reloaded from the list of the role in force.
static void SetUpForRole() {
  SetUpWindow();
  ReloadApplication();
  ArrangePersonWindow();
}

static void FirstActivation(TFUchazec& f) {
  // Has to come before the list is opened, because ShowColumns then uses the FieldGroups loaded
  // here.
  LoadGroupsAndCaptions(f);
  SetOpenQUchaVyber();
  for (const CodeListBinding& binding : ApplicationCodeLists(f)) BindCodeList(binding);
  SetUpForRole();
  const Event showHistory = [&f](TComponent* label) {
    // A new application that is not saved yet has no key to look up in the journal, and neither
    // has an empty list.
    if (ApplicationEdit.Inserting || !f.HasRow()) return;
    const Where application{ "UIDENT = :ID", { { "ID", f.CurrentKey().toInt() } } };
    ShowFieldHistory({ .Label = label, .JournalTable = "ZZZL_PRIHLASKA", .Record = application });
  };
  HookLabelHelp(f, showHistory, "ZZZL_PRIHLASKA");
  if (f.GUchaVyber.CanFocus()) f.GUchaVyber.SetFocus();
  if (WorksForWholeInstallation()) Later([] { TransferAppeals(CurrentRights.akUchPrezk == 0); });
}

static void Activate(TFUchazec& f) {
  // Started is set before the set-up runs, so another activation that comes during it does not
  // start the set-up again.
  if (!std::exchange(f.Started, true)) FirstActivation(f);
  // Reading the tag also clears it, so one request is served once. 8888 refreshes the list, 9999
  // only renews the tabs and follows the search, and other values do nothing.
  const int asked = std::exchange(f.Tag, 0);  // by a window that changed the selection meanwhile
  if (asked == 8888) RefreshApplicantSelection();
  if (asked != 9999) return;
  NastavUNotes();
  FollowSearch();
}

// Serves both closing and changing the role. The steps go from the one most likely to keep the
// window open: an unfinished edit, then the dependent windows. The memo is saved only when neither
// has refused.
static bool PutAway(TFUchazec& f) {
  if (!MayCloseInMode(f.Editing())) return false;
  RegistryMainWindow = GetWindowBoundsText(f);
  if (!CloseDependentWindows()) return false;
  SaveUserMemo();
  return true;
}

static void ChangeRole(TFUchazec& f) {
  // Kept beforehand, because choosing another role may change CurrentFaculty.
  const QString faculty = CurrentFaculty;
  f.SaveGridLayouts(true);
  // The choice of a role is offered only when the window could be put away; a refusal or a
  // cancelled choice leaves the present role set up.
  if (!PutAway(f) || !ChooseOtherRole()) return;
  if (faculty != CurrentFaculty) LastApplicationPresets = {};  // its fields and referents are not offered here
  SetUpForChosenRole(f, [&f] {
    f.ShowListTab();
    // Must precede the opening of the list, whose statement depends on whether the feature
    // PreviousEducation is on.
    SetFacultyFeatureSwitches(CurrentFaculty);
    f.QUchaVyber.Close();  // the grid takes the layout of the new role when it opens
    SetOpenQUchaVyber();
    SetUpForRole();
  });
  if (LoadSemafor) CountApplicantChecks();
  if (const QString notice = GetNoticeBoardText(Notices::OfProgram); !notice.isEmpty()) ShowMsg(notice);
}

static void ShowPerson(TFUchazec& f, PersonMode mode) {
  if (f.Listed("UOIDENT").isEmpty()) return void(ShowMsg("Není co ..."));
  ShowListedPerson(mode);
}

static void EditSpecificNeeds(TFUchazec& f) {
  if (CurrentRights.akZdravOmez == 0) return void(ShowMsg("Nemáte nastavené právo \"Specifické potřeby\""));
  if (!f.HasRow() || ApplicationEdit.Inserting) return;
  // The right tested above is enough to look. MayEdit additionally needs MayEditApplicantNeeds and
  // an open application.
  ShowSpecificNeeds({ .Record = f.Detail(),
                      .Kind = 'U',
                      .RecordId = f.CurrentKey(),
                      .PersonId = f.Listed("UOIDENT"),
                      .MayEdit = MayEditApplicantNeeds() && ApplicationIsOpen() });
  ReloadApplication();
  CloseShownPerson();
}

static const ApplicantCommands commands([](TFUchazec& f) {
  ConnectAgendaTools(f, { .ChangePassword = ChangeDatabasePassword,
                          .Reauthenticate = Reauthenticate,
                          .PaintPanels = [&f] { f.PaintPanels(); } });
  f.OnActivate = [&f] { Activate(f); };
  f.OnCloseQuery = [&f] { return PutAway(f); };
  f.MRole.OnClick = [&f](TComponent*) { ChangeRole(f); };
  f.btnReloadPARAMS.OnClick = [](TComponent*) { LoadFacultyParams(); };

  f.MStOsoba.OnClick = [&f](TComponent*) { ShowPerson(f, PersonMode::Show); };
  f.MStEditOsoba.OnClick = [&f](TComponent*) { ShowPerson(f, PersonMode::Edit); };
  f.TZdravOmez.OnClick = [&f](TComponent*) { EditSpecificNeeds(f); };
  // The person window reaches this one only through these callbacks. The quick selection goes by
  // the menu item's click, so it runs whatever handler application_list.cpp has connected to it.
  PersonHost.QuickSelection = [] { FUchazec->MRychlyFiltr.Click(); };
  PersonHost.RefreshData = [] { RefreshApplicantSelection(); };
  PersonHost.SpecificNeedsChanged = ReloadApplication;
});
