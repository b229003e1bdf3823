/*
 * Builds the appeals window and answers the calls of its MainWindow interface. The constructor
 * lays out the bars and pages, binds the header to its data and connects the commands once the
 * controls are in place. The interface's methods mostly pass on to the list query, whose rows are
 * told apart by KeyColumn. MakeAppealsWindow has to run before other code uses FOdvolani.
 */
#include "programs/appeals/appeals_window.h"

#include "common/test_mode.h"
#include "common/version_check.h"
#include "common/workstation_settings.h"
#include "domain/agenda/agenda_fields.h"
#include "domain/agenda/beside_list.h"
#include "domain/agenda/list_way.h"
#include "programs/appeals/appeal_tabs.h"
#include "shell/program_pictures.h"
#include "shell/role_reach.h"

TFOdvolani::TFOdvolani() : TVanteroForm("FOdvolani", "Odvolání") {
  Body({ ToolBar(), Header(),
         Fill(In(ONotes, { ListPage(), BasicPage(), DecisionPage(),
                           tsPrilohy("Příchozí dokumenty"),
                           tsPisemnosti("Odchozí dokumenty"), EmailsPage() })),
         BottomBars() });
  SizeAsMainWindow();
  QOdv1.ReadOnly = true;
  // The name comes from the row of the list, while the panel is bound to QOdv1 through SOdv.
  DBTextCJmeno.SetDataSource(&SOdvVyber);
  BindFields(PanelID, SOdv);
  ArrangeSmallButtons(*this, ONotes);
  if (IsTestMode()) ColorFormForTest(*this, kTestGround);
  EBarva.SetGround(clAqua);
  SetFormCaptionWithVersion(*this, "Odvolání");
  ApplyWindowBounds(*this, RegistryMainWindow);
  BUchaPostRefresh.SetDefault(true);
  BUchaCancel.SetCancel(true);
  AppealCommands::Connect(*this);
  FollowColleagues = ReadChangedAppeal;
  KeepCommandsOnList(*this);
}

void TFOdvolani::PaintPanels() {
  for (TPanel* panel : { &PanelID, &PanelDole }) panel->SetGround(RoleGround());
}

QString TFOdvolani::CurrentKey() { return HasRow() ? QOdvVyber[KeyColumn()].Text() : QString(); }

void TFOdvolani::RefreshList(const QString& key) {
  // An empty key is passed as -1, because toInt would turn it into 0.
  RefreshAppealSelection({ .Application = key.isEmpty() ? -1 : key.toInt() });
}

void TFOdvolani::RefreshTabs() { NastavONotes(); }
bool TFOdvolani::LocateRecord(const QString& key) { return LocateInList(QOdvVyber, KeyColumn(), key.toInt()); }

bool TFOdvolani::NextRecord() { return StepInList(true); }
bool TFOdvolani::PriorRecord() { return StepInList(false); }

void MakeAppealsWindow() {
  // A repeated call keeps the first window, and HostMainWindow points to the same object.
  if (!FOdvolani) HostMainWindow = FOdvolani = new TFOdvolani;
}

static const PictureIn picture('O', "FOdvolani", [](const QString& key) {
  MakeAppealsWindow();
  FOdvolani->Show();
  // The list is first opened by the window's activation, so waiting messages are worked off before
  // the key is looked for.
  ProcessMessages();
  if (!key.isEmpty()) FOdvolani->LocateRecord(key);
  return FOdvolani;
});
