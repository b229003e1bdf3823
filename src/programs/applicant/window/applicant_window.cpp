/*
 * Builds the main window, ties its fields to the current application and answers the common
 * interface of main windows. The list QUchaVyber supplies the key, through Listed and CurrentKey,
 * while QUcha1 reads the whole record by that key and feeds the bound fields through SUcha. The
 * constructor first lays out the pages, then binds the fields, and connects the commands of the
 * other files after that. Moving in the list and refreshing it are passed on to the functions that
 * work on the list.
 */
#include "programs/applicant/window/applicant_window.h"

#include "common/forms/zoom_and_forms.h"
#include "common/test_mode.h"
#include "common/version_check.h"
#include "common/workstation_settings.h"
#include "domain/agenda/agenda_fields.h"
#include "domain/agenda/agenda_list.h"
#include "domain/agenda/beside_list.h"
#include "domain/agenda/list_way.h"
#include "platform/ui/screen.h"
#include "programs/applicant/window/application_tabs.h"
#include "shell/program_pictures.h"
#include "shell/role_reach.h"

TFUchazec::TFUchazec() : TVanteroForm("FUchazec", "Uchazeč") {
  Body({ ToolBar(), Header(),
         Fill(In(UNotes, { ListPage(), SchoolPage(), EducationPage(), InformationPage(), ExamsPage(), DecisionPage(),
                           FeesPage(), tsPrilohy("Příchozí dokumenty"),
                           tsPisemnosti("Odchozí dokumenty"), EmailsPage() })),
         BottomBars() });
  SizeAsMainWindow();
  BindApplication();
  ArrangeSmallButtons(*this, UNotes);
  if (IsTestMode()) ColorFormForTest(*this, kTestGround);
  eBarva.SetGround(clYellow);
  SetFormCaptionWithVersion(*this, "Uchazeč");
  ApplyWindowBounds(*this, RegistryMainWindow);
  BUchaPostRefresh.SetDefault(true);
  BUchaCancel.SetCancel(true);

  // Runs the connecting functions that files register by their static ApplicantCommands objects.
  // C++ does not fix the order of static objects between files, so none of these functions may
  // count on another having run before it.
  ApplicantCommands::Connect(*this);
  FollowColleagues = ReadChangedApplication;
  RenewParamsOfRecord = [] { ApplicationFacultyParams = GetFacultyParams(ApplicationFaculty); };
  KeepCommandsOnList(*this);
}

void TFUchazec::BindApplication() {
  QUcha1.SetSql("select * from PRIHLASKA where UIDENT = :ID");
  // With a null key the condition is not true for any row, so the query stays empty until a real
  // UIDENT is set.
  QUcha1.Params["ID"].Value = QVariant();
  QUcha1.UpdatedTable = "PRIHLASKA";
  // Typing into a bound field must not start an edit by itself; editing has to be begun
  // explicitly.
  SUcha.AutoEdit = false;
  for (TComponent* box :
       std::initializer_list<TComponent*>{ &PanelID, &TSSkola, &TSAbsVS, &TSInfo, &TSZkousky, &tsInfoVPR })
    BindFields(*box, SUcha);
  // Controls that still have no field after BindFields take it from their own name: "chbX" is
  // bound to column X, and so is "rgX". Renaming such a control therefore changes the column it
  // writes to.
  for (TComponent* component : Components) {
    auto* bound = dynamic_cast<BoundControl*>(component);
    if (!bound || bound->Source() != &SUcha || !bound->DataField.isEmpty()) continue;
    if (component->Name.startsWith("chb")) bound->DataField = component->Name.mid(3);
    if (component->Name.startsWith("rg")) bound->DataField = component->Name.mid(2);
  }
  EditUDatImat.SetWidth(128);
  eUDatImat.SetWidth(128);
  for (TDBEdit* wide : { &EditUCJ, &EditUAbsTitul, &EditUAbsRok_Ukonc, &EditUIdMat }) wide->SetWidth(220);
  for (TDBEdit* phone : { &EditUMobil, &EditUTelefon, &EditUTelefon2 }) phone->SetWidth(100);
  SizeBoundFields(*this, QUcha1);

  for (TDBEdit* code : { &EditUObor, &EditUSpec, &EditUOborSK, &EditUStatSS, &EditUAbsStatVS, &EditUUstav })
    code->SetLetters(Letters::Upper);
  for (TDBEdit& reserve : EditUURez) reserve.SetLetters(Letters::Upper);
  for (TEdit* shown : std::initializer_list<TEdit*>{ &EditUFak,       &EditUDruh,    &EditUFst,        &EditUObor,
                                                     &EditUIdent,     &EditUWebId,   &EditUSIdent,     &EditUSkr,
                                                     &EditUDVznik,    &EditURokSS,   &EditUAbsSS_Zahr, &EditUAbsVS_Zahr,
                                                     &EditUZkCelkem,  &EditUZk1Kolo, &EditUZk_Poradi,  &EditUFileName,
                                                     &EditUFileWebId, &eRegMail,     &eUDatImat,       &eUPoradi })
    LockDisplay(*shown);
  for (TDBEdit& rank : EditUZkPoradi) LockDisplay(rank);
  // The test is case-sensitive, so it takes "eU..." but not "EditU...". Any new edit box with this
  // prefix becomes locked as well.
  for (TComponent* component : Components) {  // the names of codes
    auto* name = dynamic_cast<TEdit*>(component);
    if (name && name->Name.startsWith("eU")) LockDisplay(*name);
  }
}

void TFUchazec::PaintPanels() {
  for (TPanel* panel : { &PanelID, &PanelDole }) panel->SetGround(RoleGround());
}

QString TFUchazec::Listed(const QString& column) { return HasRow() ? QUchaVyber[column].Text() : QString(); }

void TFUchazec::RefreshList(const QString& key) {
  // An empty key is passed as -1, not as the 0 that toInt() would make of it.
  RefreshApplicantSelection({ .Application = key.isEmpty() ? -1 : key.toInt() });
}

void TFUchazec::RefreshTabs() { NastavUNotes(); }
bool TFUchazec::LocateRecord(const QString& key) { return LocateApplication(key.toInt()); }

bool TFUchazec::NextRecord() { return StepInList(true); }
bool TFUchazec::PriorRecord() { return StepInList(false); }

void MakeApplicantWindow() {
  // Repeated calls do nothing. FUchazec is set only when the constructor has finished, so code
  // that runs within it, such as the connecting of commands, must use the reference it is given.
  if (!FUchazec) HostMainWindow = FUchazec = new TFUchazec;
}

ApplicantPicture::ApplicantPicture(const QString& window, const std::function<TForm*(TFUchazec& main)>& open) {
  PictureIn('U', window, [open](const QString& key) {
    MakeApplicantWindow();
    FUchazec->Show();
    // Showing the window leads to its first activation, which opens the list. Waiting messages are
    // handled here so that this can happen before the key is looked up.
    ProcessMessages();
    if (!key.isEmpty()) LocateApplication(key.toInt());
    return open(*FUchazec);
  });
}

static const ApplicantPicture picture("FUchazec", [](TFUchazec& main) { return &main; });
