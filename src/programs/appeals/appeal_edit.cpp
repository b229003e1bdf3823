// The current appeal is shown on its two tabs and edited there; the rest of the window follows the edit.
#include "common/program_kind.h"
#include "domain/agenda/list_commands.h"
#include "domain/agenda/list_way.h"
#include "domain/agenda/listed_person.h"
#include "domain/appeals/appeal_record.h"
#include "domain/appeals/bulk_appeals.h"
#include "domain/appeals/decision_printing.h"
#include "domain/documents/bulk/bulk_download.h"
#include "domain/filters/filter_slots.h"
#include "domain/persons/person_host.h"
#include "programs/appeals/appeal_tabs.h"
#include "programs/appeals/appeals_window.h"
#include "shell/record_editor.h"
#include "shell/role_reach.h"

static bool ShowsAppeal(TFOdvolani& f) {
  return f.ONotes.ActivePage() == &f.TSzakladni || f.ONotes.ActivePage() == &f.TSioduvod;
}

static void EnterTab(TFOdvolani& f) {
  TControl& first =
      f.ONotes.ActivePage() == &f.TSioduvod ? static_cast<TControl&>(f.dbeUPDVYSLEDEK) : f.AtRectorate.Picker;
  if (first.CanFocus()) first.SetFocus();
}

// The appeal is read only while it is seen.
static const AppealFollower follower([](AgendaEvent event) {
  TFOdvolani& f = *FOdvolani;
  if (f.Editing() && event == AgendaEvent::Tab) EnterTab(f);
  if (f.Editing() || !WorksOnApplications()) return;
  if (event == AgendaEvent::Role) f.BindAppealCodes();
  if (ShowsAppeal(f)) f.ShowAppeal(f.CurrentKey());
});

void ReadChangedAppeal() {
  if (HostMainWindow != FOdvolani) return;
  TFOdvolani& f = *FOdvolani;
  if (f.Editing() || !WorksOnApplications() || !f.HasRow()) return;
  FollowCorrectedApplications();
  const QString application = f.CurrentKey();
  const QString file =
      Value("select USPIS from UCHA_ODVOLANI where UIDENT = :ID", { { "ID", application } }).toString();
  if (file != ListedValue("SPIS")) {
    f.RefreshList(application);  // it says what may still be done
    // The command was not meant for the row on which the list stands now.
    if (f.CurrentKey() != application) throw Error("Přihlášku mezitím změnil jiný uživatel, v seznamu už není.");
  }
  if (!ShowsAppeal(f)) return;
  QueryRows now = ValidAppeal(application);
  const bool fileChanged = f.QPrezkumy.Active() && !f.QPrezkumy.Empty() && f.QPrezkumy["USPIS"].Text() != file;
  if (now.Empty() == f.HasAppeal() || (f.HasAppeal() && (IsChanged(f.QUPrezkum, now) || fileChanged)))
    f.ShowAppeal(application);
}

static std::vector<TComponent*> CommandsOfAnEdit(TFOdvolani& f) {
  std::vector<TComponent*> commands{ &f.MZamek,   &f.MAbout,       &f.MLupaVic, &f.MLupaMene,
                                     &f.MNotysek, &f.SpeedButton1, &f.MOkna,    &f.TOkna };
  for (TComponent* component : f.Components) {
    if (IsInside(*component, f.PanelOkCanc) || IsInside(*component, f.TSzakladni) || IsInside(*component, f.TSioduvod))
      commands.push_back(component);
  }
  return commands;
}

static void FollowMode(TFOdvolani& f, bool editing) {
  static auto& commandsOff = *new std::optional<CommandsOff>;  // never destroyed: the screen ends before statics do
  commandsOff.reset();
  f.PanelOkCanc.SetVisible(editing);
  f.PanelDole.SetVisible(!editing);
  f.QOdvVyber.Pinned = editing;
  if (editing) commandsOff.emplace(f, CommandsOfAnEdit(f));
  if (!editing && f.RefreshOff) SetEnabled({ f.MObnova, f.TObnova }, false);
  NastavONotes();
  AppealFollower::Tell(AgendaEvent::EditMode);
}

static void FollowSave(TFOdvolani& f, SavedAppeal saved) {
  if (saved == SavedAppeal::Cancelled) f.ShowListTab();
  if (saved == SavedAppeal::Cancelled || saved == SavedAppeal::Returned) return RefreshAppealSelection();
  const QString application = f.CurrentKey();
  RefreshListedPerson(f.QOdvVyber["UOIDENT"].Text());  // the list shows and colours the decision
  if (saved != SavedAppeal::ResultChanged || f.CurrentKey() != application) return;
  KeepPage(f.TSzakladni);
  f.NastavActivePage(f.TSzakladni);
}

static void EditListed() {
  TFOdvolani& f = *FOdvolani;
  if (f.Editing()) return;
  ReturnToPage();
  ShowsAppeal(f) ? f.ShowAppeal(f.CurrentKey()) : f.NastavActivePage(f.TSzakladni);
  f.EditAppeal();
}

// ---- the decisions of the whole list

static void PreviewDecisions() {
  AppealDecisionPrint print;
  if (AskHowToPrint(FOdvolani->CurrentKey(), print)) PrintAppealDecisions(print);
}

static const AppealCommands commands([](TFOdvolani& f) {
  f.ConnectAppeal({ .Ok = f.BUchaPostRefresh,
                    .Cancel = f.BUchaCancel,
                    .ModeChanged = [&f](bool editing) { FollowMode(f, editing); },
                    .Saved = [&f](SavedAppeal saved) { FollowSave(f, saved); } });
  // The quick selection stays open beside an edit, and what it changes holds for the list once the edit is over.
  f.BUchaCancel.OnClick = [&f, cancel = f.BUchaCancel.OnClick](TComponent* button) {
    cancel(button);
    if (!f.Editing() && CurrentFilters[CurrentAgendaTable].Zmeneno) RefreshAppealSelection();
  };
  f.DocumentsChanged = [] { AppealFollower::Tell(AgendaEvent::Refresh); };
  f.MStEdit.OnClick = f.TStEdit.OnClick = WithListed(EditListed, {});
  f.MZpracovaniOdvolani.OnClick = f.btnMultiEdit.OnClick = RefreshingList(ShowBulkAppealProcessing);
  f.MTisk1Rozh.OnClick = WithListed([&f] {
    f.ShowAppeal(f.CurrentKey());  // away from its tabs it may be the one that was seen before
    f.btnPDF.Click();
  });
  f.mniHromadntisknhledu1.OnClick = WithListed(PreviewDecisions);
  f.mniOSinOnePDFHrom.OnClick = RefreshingList([&f] { StoreDecisionsOfList(f.QOdvVyber); });
  f.mniOSinTwoPDFHrom.OnClick = RefreshingList([&f] { StoreDecisionsOfList(f.QOdvVyber, true); });
  f.mniHromadnstaenPDF1.OnClick =
      WithListed([&f] { BulkDownloadDocuments(f.QOdvVyber, { .Codes = "ROZHOD", .Warn = false }); });
});
