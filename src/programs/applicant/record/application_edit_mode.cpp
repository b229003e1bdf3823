/*
 * Takes the application shown in the applicant window into editing and out again, and decides
 * which controls may be used meanwhile. EditApplication reads the row afresh, refuses what may not
 * be edited, switches the window and then opens the row; a failure after the switch leaves through
 * EndApplicationEdit, as cancelling does. ApplicationEdit holds the state of the running edit and
 * SavedRowValues the row's values from before it. Permissions travel in the Tag of a control:
 * 99999 is locked by the set-up, -1 allowed, 0 not allowed.
 */
#include "programs/applicant/record/application_edit_mode.h"

#include <QThread>

#include "common/sql/statements.h"
#include "domain/agenda/list_way.h"
#include "domain/appeals/appeal_record.h"
#include "domain/applicants/applicant_records.h"
#include "domain/rules/study_codes.h"
#include "platform/ui/screen.h"
#include "platform/ui/tab_stops.h"
#include "programs/applicant/admission/school_points.h"
#include "programs/applicant/record/application_checks.h"
#include "programs/applicant/record/application_save.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "shell/form_edit_modes.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/record_editor.h"
#include "shell/records_service_use.h"
#include "shell/role_reach.h"
#include "shell/safe_save.h"
#include "shell/saved_field_values.h"

static QString Typed(const QString& column) { return FUchazec->QUcha1[column].Text(); }

// ---- entries that depend on the application

// What the set-up has locked stays so.
static void Allow(std::initializer_list<TControl*> controls, bool allowed) {
  for (TControl* control : controls) {
    if (control->Tag == 99999) continue;
    // The permission is remembered even when no edit is running; LockDerivedPoints and
    // CommandsOfAnEdit read it later.
    control->Tag = allowed ? -1 : 0;
    // Permission alone does not open a field, the window must be in editing too. Text fields
    // become read-only instead of disabled, and an allowed check box stays enabled even outside an
    // edit.
    const bool open = allowed && FUchazec->Editing();
    if (auto* edit = dynamic_cast<TDBEdit*>(control)) {
      edit->SetReadOnly(!open);
      edit->SetGround(open ? clYellow : clWindow);
    } else {
      control->SetEnabled(dynamic_cast<TDBCheckBox*>(control) ? allowed : open);
    }
  }
}

void PovolDatumPrihlasky(bool editing) { Allow({ &FUchazec->EditUDPrihl }, editing); }

void PovolOpravuRegMailu(bool allowed) {
  TFUchazec& f = *FUchazec;
  if (f.TRegMail.Tag != 99999) f.TRegMail.SetEnabled(allowed && f.eRegMail.Text().contains('@'));
}

// The rectorate has the appeal and has not given it back with a result.
static bool AtRectorate(const QString& decision) {
  // A decision that begins with M, P or Z is a result, so the appeal is no longer locked away from
  // the faculty.
  return AtUniversity() && !IsOneOf(decision.left(1), "MPZ") && Typed("UPREZKUMPREDAN") == "A";
}

void PovolDatumRozhodnutiOdvolani(const QString& decision) {
  Allow({ &FUchazec->EditUDVPRPrezkum }, !AtRectorate(decision));
}

bool AppealStateAllowsPassing() {
  // X stands for an appeal without a result; with any other value there is nothing to hand over or
  // take back.
  if (Typed("UVPRPREZKUM") != "X") return false;
  if (Typed("UPREZKUMPREDAN") == "A") {  // it can be taken back until the rectorate has given it a number
    return ValidAppeal(Typed("UIDENT"))["UPCJ"].IsNull();
  }
  if (Typed("UPREZKUM") != "A" || Typed("UCJ").isEmpty() || Typed("UVPR").trimmed() == "90" ||
      Typed("UDROZH").isEmpty())
    return false;
  // The row's own columns were tested first, as these two tests need the database. max returns a
  // single null row when the dean has not admitted the applicant, and just then may the appeal be
  // passed.
  return !HasEndedAtFaculty(Typed("UIDENT")) &&
         Value("select max(UIDENT) from PRIHLASKA where UIDENT = :ID and " + AdmittedByDean(),
               { { "ID", Typed("UIDENT") } })
             .isNull();
}

bool CanChangeAppealPassed() {
  return AppealStateAllowsPassing() &&
         Value("select count(*) from SPREZKUMY where UIDENT = :ID", { { "ID", Typed("UIDENT") } }).toInt() == 0;
}

static void PovolOdvolani(bool editing) {
  TFUchazec& f = *FUchazec;
  const bool passes = CanChangeAppealPassed();
  Allow({ &f.chbUPrezkumPredan }, passes);
  f.chbUPrezkumPredan.ShowHint = !passes;
  EnableAllowed({ f.bTiskStanDekOd }, passes);
  // Whether the appeal may be passed is shown outside an edit as well; the entries below matter
  // just during one.
  if (!editing) return;
  const bool free = !AtRectorate(Typed("UVPRPREZKUM"));
  Allow({ &f.EditUVPRPrezkum, &f.cbUVPRPrezkum }, free);
  Allow({ &f.chbUPrezkum, &f.EditUPDPrijeti }, free && !IsSpslActive());  // else appeals come from the records service
  PovolDatumRozhodnutiOdvolani(Typed("UVPRPREZKUM"));
}

void AllowEntriesOfApplication(bool editing) {
  TFUchazec& f = *FUchazec;
  PovolOdvolani(editing);
  PovolOpravuRegMailu(!editing);
  // A field of study can be chosen while it is empty or while UOBORZAPISKDO is U; one entered
  // under another mark stays locked.
  Allow({ &f.EditUOborZapis, &f.btUOborZapis },
        editing && (Typed("UOBORZAPIS").isEmpty() || Typed("UOBORZAPISKDO") == "U"));
  Allow({ &f.EditUZmenaFST, &f.cbUZmenaFST, &f.EditUDZmenaFST },
        editing && !ApplicationEdit.Inserting && f.Listed("NABIDKAFST").toInt() > 0);
  // Two ways of proving foreign education are judged elsewhere.
  const bool byAttachments = GetFacultyParams().uchVzdelaniDlePriloh && IsOneOf(Typed("UDRUH").left(1), "BDMN");
  f.chbUVzdelani.SetReadOnly(
      editing && (byAttachments || Typed("UABSSS_ZAHRDOKLAD") == "25" || Typed("UABSVS_ZAHRDOKLAD") == "60"));
  KeepTabStop(f.chbUVzdelani);
  // What some applications lock keeps its place among the fields also before the first one that has it open.
  for (const TDBEdit* edit : { &f.EditUVPRPrezkum, &f.EditUDVPRPrezkum, &f.EditUPDPrijeti, &f.EditUOborZapis }) {
    if (edit->Tag != 99999) KeepTabStop(*edit);
  }
}

// ---- the window's edit mode

// The commands that work during an edit: those on the application's own tabs, and a few that touch no record.
static std::vector<TComponent*> CommandsOfAnEdit(TFUchazec& f) {
  std::vector<TComponent*> commands{ &f.MZamek,   &f.MAbout,       &f.mniZvtit1, &f.mniZmenit1,
                                     &f.MNotysek, &f.SpeedButton1, &f.MOkna,     &f.TOkna };
  for (TComponent* component : f.Components) {
    // Buttons with a negative Tag are those that Allow has permitted, so this list must be made
    // after the permissions have been set.
    if (dynamic_cast<TButton*>(component) && (IsInside(*component, f.PanelOkCanc) || component->Tag < 0))
      commands.push_back(component);
  }
  commands.insert(commands.end(), { &f.TSkolitel1, &f.TSkolitel2, &f.TUAgentura });
  return commands;
}

void LockDerivedPoints() {
  TFUchazec& f = *FUchazec;
  const QList<int> derived = DerivedParts(f.QUcha1);
  for (int part = 1; part <= kExamParts; ++part) {
    TDBEdit& points = f.EditUZk[part];
    // Fields that are not allowed anyway are left as they are. The others are opened or locked by
    // whether their points are derived, so this has to follow SetFormEditMode.
    if (points.Tag != -1) continue;
    const bool open = !derived.contains(part);
    points.SetReadOnly(!open);
    points.SetGround(open ? clYellow : clWindow);
  }
}

void SetApplicationEditMode(bool editing) {
  static auto& commandsOff = *new std::optional<CommandsOff>;  // never destroyed: the screen ends before statics do
  TFUchazec& f = *FUchazec;
  // The previous block on commands is given up before anything is set anew, so that two of them
  // never overlap.
  commandsOff.reset();
  f.PanelOkCanc.SetVisible(editing);
  f.PanelDole.SetVisible(!editing);
  f.QUchaVyber.Pinned = editing;
  // The date of an application can be typed just while a new one is being inserted.
  PovolDatumPrihlasky(editing && ApplicationEdit.Inserting);
  // The permissions depend on columns of the row, so without an open record there is nothing to
  // decide them by.
  if (f.QUcha1.Active()) AllowEntriesOfApplication(editing);
  SetFormEditMode(f, editing);
  if (editing) {
    LockDerivedPoints();
  } else {
    MarkRequired(f, {});
  }
  f.panelchbUTevorJazykEng.SetEnabled(editing);
  if (editing) commandsOff.emplace(f, CommandsOfAnEdit(f));
  NastavUNotes();
  // Told last, when the controls are already in their new state.
  ApplicationFollower::Tell(ApplicationEvent::EditMode);
}

void ReadRequestFlags(Dataset& row) {
  QStringList flags{ "UPRBEZPR", "UZVLASTNI", "UBONIFIKACE" };
  for (int part = 1; part <= kExamParts; ++part) flags << QString("UZK%1UZN").arg(part);
  for (const QString& column : flags) {
    const QString value = row[column].Text();
    // T becomes A, while F and empty become N; A and N stay as they are. Writing to the row
    // requires that it is already in editing.
    if (value.isEmpty() || value == "F" || value == "T") row[column].Set(value == "T" ? "A" : "N");
  }
}

static bool TryToEdit(Query& row) {
  try {
    row.Edit();
  } catch (const Error&) {  // somebody else has the row, or has changed it
    row.Cancel();
    return false;
  }
  // The values are saved before the flags are converted, so that they show what the database holds
  // and not A or N put in by the program.
  if (FUchazec->Editing()) SavedRowValues = SaveFieldValues(row);
  ReadRequestFlags(row);
  return true;
}

// After reading the row again when it cannot be edited at first. False = the user was told.
static bool ZacniEditovat() {
  TFUchazec& f = *FUchazec;
  if (f.QUcha1.Editing() || TryToEdit(f.QUcha1)) return true;
  Beep();
  if (SameCode(Settings().EditRetryFaculty, CurrentFaculty)) QThread::sleep(4);
  // The first failure may come from an outdated copy of the row. After the new reading it may also
  // be gone, which is why it is tested again before the second try.
  ReloadApplication();
  if (f.QUcha1.Active() && !f.QUcha1.Empty() && TryToEdit(f.QUcha1)) return true;
  ShowMsg("Uchazeče nyní nelze opravit ... ");
  return false;
}

void BeginTypingApplication() {
  TFUchazec& f = *FUchazec;
  MarkRequired(f, RequiredInApplication());
  // Taken after ReadRequestFlags, so the converted flags do not look like something the user has
  // typed.
  ApplicationEdit.Untouched = SaveFieldValues(f.QUcha1).Values;
  // For an existing application a field pointed to on this tab goes before the usual first field;
  // a new one has none to look for.
  const bool atStart =
      f.UNotes.ActivePage() == &f.TSSkola && (ApplicationEdit.Inserting || !GoToPointedField(f.TSSkola));
  if (atStart && f.EditURef.CanFocus()) return f.EditURef.SetFocus();
  BeginTypingOn(f.UNotes);
}

void EndApplicationEdit(const std::function<void()>& readAgain) {
  TFUchazec& f = *FUchazec;
  // The order matters: the row is released and the state cleared before the window is switched
  // back, and reading comes last. Should the reading fail, the window has already left the edit.
  f.QUcha1.Cancel();
  ApplicationEdit = {};
  FreeFieldValues(SavedRowValues);
  SetApplicationEditMode(false);
  Attempt(readAgain);
}

void EditApplication(TComponent* sender) {
  TFUchazec& f = *FUchazec;
  if (f.Editing()) return;
  ReloadApplication();  // what others have saved meanwhile is not to be taken for a change of this edit
  if (!f.HasRow() || !f.QUcha1.Active()) return void(ShowMsg("Není co opravovat"));
  if (f.QUcha1.Empty()) {
    ShowMsg("Přihlášku mezitím smazal jiný uživatel.");
    return RefreshApplicantSelection();
  }
  if (const QString why = WhyOutOfReach(f.QUcha1["UIDENT"].Value()); !why.isEmpty()) {
    RefreshApplicantSelection();
    return void(ShowMsg(why));
  }
  if (IsApplicantFileElsewhere(Typed("USPIS"))) {
    RefreshApplicantSelection();
    return void(ShowMsg("Přihlášku nelze opravit, její spis je uzavřen nebo předán."));
  }
  ReturnToPage();
  // A call without a sender opens the tab tsInfoVPR. A click keeps the current tab, except for the
  // list and the e-mails, which give way to TSSkola.
  if (!sender) {
    f.NastavActivePage(f.tsInfoVPR);
  } else if (f.UNotes.ActivePage() == &f.TSVyber || f.UNotes.ActivePage() == &f.tsEmaily) {
    f.NastavActivePage(f.TSSkola);
  }
  // Assigning the whole structure also resets Inserting, ListOutdated and whatever else a previous
  // edit left behind.
  ApplicationEdit = { .OldSSZahrDoklad = Typed("UABSSS_ZAHRDOKLAD"), .OldVSZahrDoklad = Typed("UABSVS_ZAHRDOKLAD") };
  try {
    SetApplicationEditMode(true);
    if (!ZacniEditovat()) return EndApplicationEdit(ReloadApplication);
  } catch (...) {  // a window that looks open, but edits nothing, would take what is typed
    // An error while cleaning up is kept inside Attempt, so that the first one, which explains the
    // failure, is the one thrown on.
    Attempt([] { EndApplicationEdit(ReloadApplication); });
    throw;
  }
  BeginTypingApplication();
}

bool CancelApplicationEdit() {
  TFUchazec& f = *FUchazec;
  // The box for English is compared with UTEVORJAZYKENG separately, since the comparison of the
  // row's values does not cover it.
  const bool typed = HasTypedChanges(f.QUcha1, ApplicationEdit.Untouched) ||
                     f.chbUTevorJazykEng.Checked() != (Typed("UTEVORJAZYKENG") == "T");
  // False tells the caller that the edit goes on.
  if (typed && !AskYesNo("Změny přihlášky nebyly uloženy. Opravdu je chcete zahodit", true)) return false;
  // Must be read now, because EndApplicationEdit clears ApplicationEdit before it calls the
  // function; hence the copy in the capture. After an insertion there may be no row to reload, so
  // the whole list is read.
  const bool wholeList = ApplicationEdit.Inserting || ApplicationEdit.ListOutdated;
  EndApplicationEdit([wholeList] { wholeList ? RefreshApplicantSelection() : ReloadApplication(); });
  return true;
}

static const ApplicantCommands commands([](TFUchazec& f) {
  // The menu item and the button pass themselves as sender, so a click never takes the path
  // without one.
  f.MStEdit.OnClick = f.TStEdit.OnClick = EditApplication;
  f.BUchaPostRefresh.OnClick = f.BUchaCancel.OnClick = BUchaEndEdit;
});
