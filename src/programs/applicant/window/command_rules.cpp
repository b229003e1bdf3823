/*
 * Decides which commands, panels and fields the user sees and can use. SetUpWindow gathers one
 * Situation, gives the fields their rights, applies the five tables of rules, and then sets what
 * depends on their outcome. It ends by leaving edit mode and telling the followers that the role
 * has changed. EnablePerApplicationCommands comes on top of that: it runs again for each followed
 * row and narrows the commands to what that application permits.
 */
#include "programs/applicant/window/command_rules.h"

#include "common/feature_switches.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/reports/layout_maintenance.h"
#include "domain/rules/form_field_rights.h"
#include "programs/applicant/record/application_code_lists.h"
#include "programs/applicant/record/application_edit_mode.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "shell/debug_window.h"
#include "shell/form_edit_modes.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// Of the groups of fields; the tenth is computed, and only read.
static constexpr int kReadGroups = 0x1FFF, kWriteGroups = 0x1BFF;

namespace {
// What the tables ask about, gathered once for each SetUpWindow so that they all judge by the same
// values. Members are initialised in the order they are declared, so Set has to stand before B, C
// and D, and View, B and Insert before Enters and Prints.
struct Situation {
  const TPrava& Rights = CurrentRights;
  const OrganisationSettings& Set = Settings();
  const bool View = IsFacultyView, Restricted = IsRestrictedMode, Files = IsSpslActive();
  const bool A = AtUniversity(), B = AtInstallation(Set.InstallationB), C = AtInstallation(Set.InstallationC),
             D = AtInstallation(Set.InstallationD);
  const bool Write = Rights.MayWrite(tbNUCHA), Insert = Rights.MayInsert(tbNUCHA), Special = Rights.akUchSpec;
  // Entering is also open at B without the faculty view; printing needs the view everywhere.
  const bool Enters = (View || B) && Insert, Prints = View && Insert;
  bool At(const QString& faculty) const { return SameCode(faculty, CurrentFaculty); }
  bool At(const CodeList& faculties) const { return faculties.Contains(CurrentFaculty); }
  bool UnitOfB() const { return At(Set.InstallationB) || At(Set.InstallationBUnits); }
};
}  // namespace

// A control may stand in several rows, each ruling one side of it. MSQLVault has a Shown row that
// asks where the user works and a Command row that asks for either SQL right, so both have to be
// changed with care for the other.
static std::vector<RightsRow> ToolRules(TFUchazec& f, const Situation& s) {
  const bool sql = s.Rights.akLibSelect || s.Rights.akCreaSelect;
  const bool developer = s.Set.DebugAccounts.Contains(CurrentLogin);
  return {
    { Rule::Shown, { &f.MZamek, &f.MHeslo }, !MainSession().Password.isEmpty() },
    { Rule::Usable, { &f.MRole }, UserRoleList.size() > 1 },
    { Rule::Shown, { &f.pSemaforU, &f.TObnovaSemaforU, &f.TZrusVyberSemaforU }, s.View },
    { Rule::Shown, { &f.NProSpravce }, s.Restricted || s.A || s.B || s.C || s.D },
    { Rule::Shown, { &f.MSQLVault }, s.Restricted || s.A || s.B || s.C },
    { Rule::Shown, { &f.MProSpravce }, s.Restricted || s.B || s.C || s.D },
    { Rule::Command, { &f.MSQLVault, &f.MProSpravce }, sql },
    { Rule::Shown, { &f.MUchEmail, &f.MSendEmail }, s.Rights.akemaily },
    { Rule::Shown,
      { &f.mNajitWebPrihl },
      s.View && (s.Restricted || s.D || s.At(s.Set.WebApplicationSearchFaculties)) },
    { Rule::Shown, { &f.MHledCTest }, s.View && s.At(s.Set.TestNumberFaculties) },
    { Rule::Command,
      { &f.MDuplCJ, &f.MSkok, &f.TSkok, &f.MZalozky, &f.TZalozky, &f.MPridatZalozku, &f.MHromPriloha, &f.MPodaciArch },
      true },
    { Rule::Shown, { &f.MDotazy }, s.Restricted && MayQueryFreely() },
    { Rule::Shown, { &f.MTabulkyZS, &f.LUFileWebId, &f.EditUFileWebId }, s.Restricted },
    { Rule::Shown, { &f.LUFID, &f.EditUFID, &f.btnReloadPARAMS }, developer },
    { Rule::Shown, { &f.bVyskaForm }, developer && s.Restricted },
    { Rule::Shown, { &f.btLadeni }, DebugWindow() != nullptr },
  };
}

static std::vector<RightsRow> ApplicationRules(TFUchazec& f, const Situation& s) {
  // Any level of akZdravOmez is enough here. ApplyFieldRights locks EditUZdraviNavrh under the
  // same condition, so the two have to change together.
  const bool needs = s.Rights.akZdravOmez != 0 || IsFeatureOn(Feature::SpecificNeeds);
  // Address, login and password of the service must all be filled in and the faculty listed; if
  // one fails, both the panel and its menu command are hidden.
  const bool auxiliary = !RecordsServiceUrl.isEmpty() && !RecordsServiceLogin.isEmpty() &&
                         !RecordsServicePassword.isEmpty() && s.At(s.Set.AuxiliaryFileFaculties);
  // Inserting or writing opens every file command below. A user who can only read may open and
  // download, but not upload or delete.
  const bool uploads = s.Insert || s.Write;
  return {
    { Rule::RecordCommand, { &f.MStEdit, &f.TStEdit }, s.Write },
    { Rule::Command, { &f.MStNovy, &f.MStWNovy, &f.TStNovy, &f.TStWNovy, &f.MHromNacteniWucha }, s.Enters },
    { Rule::Shown,
      { &f.MHromNacteniWucha },
      IsFeatureOn(Feature::WebApplicationMenu) || s.UnitOfB() || s.At(s.Set.InstallationC) },
    { Rule::Command,
      { &f.MStZrus, &f.MStArchZastavene, &f.MHromArchivZastavenePR, &f.MHromMazNezaplPrihl },
      s.Rights.MayDelete(tbNUCHA) },
    { Rule::Command,
      { &f.MStEditOsoba, &f.TRegMail, &f.TPristupPPR, &f.MHromadne1, &f.MDoplnNarozeni, &f.MHromNelzePr,
        &f.MZastaveniRizeni, &f.TUIdImat, &f.MHromTerminImatr, &f.MRezSystem, &f.MUchKupony, &f.mWebPrihlNahrada,
        &f.MPoradiUjop, &f.MZadosti, &f.MZadostHromVysl },
      s.Write },
    { Rule::Shown, { &f.MZadosti }, s.Write },
    { Rule::Shown, { &f.MUchKupony, &f.TUPlatba }, s.A },
    { Rule::Command, { &f.TUPlatba }, s.Rights.akUchZaplatil },
    { Rule::Shown,
      { &f.MGOsCis, &f.MImportDat, &f.MHromMazNezaplPrihl, &f.MStatistikaR, &f.MHromPrezkumPredan,
        &f.mWebPrihlNahrada },
      s.View },
    { Rule::Command, { &f.MHromPrilohy }, s.Write && s.Rights.akPrichoziDok },
    { Rule::Command, { &f.MPrezk, &f.MPrezUch }, s.Rights.akUchPrezk != 0 && s.A },
    { Rule::Command, { &f.MDupl, &f.MStuPrK }, s.Special },
    { Rule::Shown, { &f.TZdravOmez, &f.LZdravOmez }, needs },
    { Rule::Shown, { &f.bDohledatDleICODIC }, s.B },
    { Rule::EditCommand, { &f.bDohledatDleICODIC }, s.B },
    { Rule::Shown, { &f.gbPomSoubor, &f.MNacteniSouboruPR }, auxiliary },
    { Rule::Command, { &f.bNahrat, &f.bSmazat, &f.MNacteniSouboruPR }, uploads },
    { Rule::Command, { &f.bOtevrit, &f.bStahnout }, uploads || s.Rights.MayRead(tbNUCHA) },
    { Rule::Shown, { &f.pImatrikulace }, IsFeatureOn(Feature::MatriculationTerms) },
    { Rule::Shown, { &f.MImat, &f.LUDatImat, &f.EditUDatImat }, !IsFeatureOn(Feature::MatriculationTerms) },
    { Rule::Shown, { &f.MHromTerminImatr }, IsFeatureOn(Feature::MatriculationTerms) && s.View },
  };
}

static std::vector<RightsRow> ExamRules(TFUchazec& f, const Situation& s) {
  // Most rows ask for a kind of faculty and a right together. MPoradi is the opposite case: it is
  // hidden only at D from a user without the special right. MCistBody needs the view, and then a
  // listed faculty, B, or D with the special right.
  const bool tests = s.At(s.Set.FacultyCodeE), twoParts = s.At(s.Set.TwoPartFaculty);
  return {
    { Rule::Shown, { &f.MPoradi }, s.Special || !s.D },
    { Rule::Shown,
      { &f.MVymazTesty, &f.MCistTesty, &f.MTestyKontr, &f.MCistOKOdp, &f.MTestyDoZk, &f.TTestyZobraz, &f.MTiskTesty,
        &f.MTisk1Test, &f.MTiskOKOdp },
      s.View && (s.Restricted || tests) },
    { Rule::Shown, { &f.MZEZE }, tests },
    { Rule::EditCommand, { &f.btnEditaceUzkX }, tests && s.Write },
    { Rule::Shown, { &f.MTisk1Prot, &f.MTiskProt }, tests || twoParts },
    { Rule::Command, { &f.MTisk1Prot, &f.MTisk1Test, &f.MTisk1PrihlProt }, s.Enters },
    { Rule::Shown, { &f.MTisk1PrihlProt, &f.MHromTiskPrihlProt }, s.View && s.At(s.Set.CoverSheetFaculties) },
    { Rule::Shown, { &f.MPrumDoBody1 }, s.Special && s.D },
    { Rule::Shown, { &f.MVyber1, &f.MVyber2 }, s.At(s.Set.SecondRoundFaculties) },
    { Rule::Shown, { &f.MVyber3 }, twoParts },
    { Rule::Shown, { &f.MCistBody }, s.View && (s.At(s.Set.PointImportFaculties) || s.B || (s.D && s.Special)) },
    { Rule::Shown, { &f.MImportBodyProt, &f.MPrezencnilistiny }, s.View && ExamPartsAreCoded },
    { Rule::Shown, { &f.MSCIO, &f.MPrenosNSZUzk }, s.View && s.Special },
  };
}

// Files splits this table: with it the commands of the records service appear, without it
// MKontrolCJ and MDuplCJ do. MTisk1ZapisovehoListu is hidden only at A outside the faculty view.
// The controls of RecordCommand rows, here and in ApplicationRules, are also listed in
// EnablePerApplicationCommands, and a new one belongs in both places.
static std::vector<RightsRow> DocumentRules(TFUchazec& f, const Situation& s) {
  return {
    { Rule::Shown, { &f.MTiskRozh, &f.MTisk1Rozh }, s.View },
    { Rule::Shown, { &f.MTisk1ZapisovehoListu }, !s.A || s.View },
    { Rule::Shown, { &f.MTiskPozv, &f.MTisk1Pozv }, s.View && (s.Restricted || s.At(s.Set.InvitationFaculties)) },
    { Rule::RecordCommand,
      { &f.MTisk1Rozh, &f.MTisk1ZapisovehoListu, &f.MTisk1Pozv, &f.MPisemnosti, &f.MTisk1PoPrijStud },
      s.Prints },
    { Rule::Command, { &f.MTiskRozh, &f.MTiskPozv, &f.MHromTiskPrihlProt }, s.Prints },  // as for one application
    { Rule::Usable, { &f.bTiskStanDekOd }, s.Prints },
    { Rule::Shown, { &f.MSouborStitky }, s.View && (s.Restricted || s.At(s.Set.LabelFaculties)) },
    { Rule::Command, { &f.MSouborStitky, &f.MTINLIB, &f.MVESK, &f.MRUK, &f.MUIV, &f.MUIVloni }, s.View && s.Special },
    { Rule::Shown,
      { &f.MSpisovaSluzba, &f.NSpisovaSluzba, &f.mniZkontrolovatDS, &f.MZpracovaniSL, &f.NPodatelna,
        &f.MNezpracovanaPodatelna, &f.MOpakovaneDoruceni, &f.MRezervaceCJ, &f.MZaznamenaniDPM },
      s.Files },
    { Rule::Usable, { &f.mniZkontrolovatDS }, s.Write },
    { Rule::Shown, { &f.MKontrolCJ, &f.MDuplCJ }, !s.Files },
    { Rule::Shown, { &f.LUSpis, &f.LUSpisText }, s.Files || IsDebugSession },
    { Rule::RecordCommand,
      { &f.MOvereniExistSpis, &f.MOtevreniUzavrenehoSpisuU, &f.MZalozeniSpisu, &f.MZaraditPrilohyDoSpisu,
        &f.MZaraditPisemnostiDoSpisu, &f.MZnovuOdeslatPisemnost, &f.MZavritSpis1 },
      s.Insert },
    { Rule::Shown, { &f.mniHromDodatElPodpis }, GetFacultyParams().pmDodPodpis },
  };
}

static std::vector<RightsRow> FeeRules(TFUchazec& f, const Situation& s) {
  // The fee setting is taken from the faculty of the listed application, and from the user's own
  // only when the list has no row.
  const bool kept = GetFacultyParams(f.HasRow() ? f.Listed("UFAK") : CurrentFaculty).uchPoplatkyPR;
  // Reading fees makes MRefundaceFak visible, but using it takes restricted mode, or the payment
  // right at A.
  const bool reads = s.Rights.MayRead(tbPOPLATKY);
  return {
    { Rule::Shown, { &f.MPoplatkyPR }, kept },
    { Rule::Shown, { &f.MDoplnChybejiciPoplPR }, kept || s.At(s.Set.FacultyCodeA) },
    { Rule::Shown, { &f.MDoplnPoplNostri }, kept && s.A },
    { Rule::Command, { &f.MPoplatkyPR }, reads },
    { Rule::Command, { &f.MDoplnChybejiciPoplPR, &f.MDoplnPoplNostri }, s.Rights.MayInsert(tbPOPLATKY) },
    { Rule::Shown, { &f.MRefundaceFak }, reads },
    { Rule::Command, { &f.MRefundaceFak }, s.Restricted || (s.Rights.akUchZaplatil && s.A) },
    { Rule::Shown, { &f.bPopNew }, s.Restricted || s.C },
    { Rule::Shown, { &f.bOdstranitPop }, s.Restricted || s.B || s.C },
    { Rule::Shown, { &f.MHromGener }, s.Restricted || s.At(s.Set.BulkFeeFaculties) || s.B },
    { Rule::Command, { &f.MHromGener }, s.Rights.MayInsert(tbPOPLATKY) },
  };
}

// A field that is not to be changed here, whatever the rights on its group.
static void Lock(TDBEdit& edit, TControl* picker = nullptr) {
  edit.Tag = 99999;
  edit.SetReadOnly(true);
  // A field without a picker, such as a building, is done here.
  if (!picker) return;
  picker->Tag = 99999;
  picker->SetEnabled(false);
}

static void ApplyFieldRights(TFUchazec& f, const Situation& s) {
  // The locks further down depend on the role, and this function runs again when the role changes.
  // Clearing these tags first keeps the mark of an earlier lock from outliving its reason. It
  // stands before the return below, so it happens for a closed application too.
  for (TControl* decidedAnew :
       std::initializer_list<TControl*>{ &f.EditUPlatba, &f.cbUPlatba, &f.EditUCJ, &f.EditUZdraviNavrh,
                                         &f.cbUZdraviNavrh, &f.EditUZmenaFST, &f.cbUZmenaFST, &f.EditUDZmenaFST })
    decidedAnew->Tag = 0;
  if (!f.QUcha1.Active()) return;
  // The masks differ by 0x1FFF - 0x1BFF = 0x400, the single bit of the group that is read but not
  // written. The general rights come first because the locks after them must have the last word.
  ApplyFieldRightsToForm(f.QUcha1, f, kReadGroups, kWriteGroups);
  for (const auto& [field, picker] : PickersOfTheirOwn(f))
    SetCodeListControlRights({ .DataEdit = field, .Picker = picker }, kReadGroups, kWriteGroups);
  for (TControl* picker : std::initializer_list<TControl*>{ &f.btFID, &f.btUAbsSS_Zahr, &f.btUAbsVS_Zahr })
    picker->Tag = -1;  // their fields are filled only so
  for (TControl* computed : std::initializer_list<TControl*>{ &f.chbUPrijat, &f.chbUDoplnovaci }) {  // by every save
    computed->Tag = 99999;
    computed->SetEnabled(false);
  }
  Lock(f.EditUVyJazyk, &f.cbUVyJazyk);                  // of the field of study
  for (TDBEdit& building : f.EditUBud) Lock(building);  // of the room
  if (s.Files) Lock(f.EditUCJ);
  // At A the payment field is locked even for a user with the payment right; elsewhere that right
  // opens it. ApplicationRules shows the command TUPlatba only at A.
  if (s.A || !s.Rights.akUchZaplatil) Lock(f.EditUPlatba, &f.cbUPlatba);
  if (s.Rights.akZdravOmez != 0 || IsFeatureOn(Feature::SpecificNeeds)) Lock(f.EditUZdraviNavrh, &f.cbUZdraviNavrh);
  if (!s.Write) Lock(f.EditUZmenaFST, &f.cbUZmenaFST);
  // The tag is -1 only where C and the right to write meet; in the other cases Lock replaces it
  // with 99999.
  f.EditUDDo_Podklady.Tag = -1;
  if (!s.C || !s.Write) Lock(f.EditUDDo_Podklady);
}

// Stricter than showing the needs: the level must be exactly 2 and the feature on, while either a
// nonzero level or the feature is enough to see them.
bool MayEditApplicantNeeds() { return CurrentRights.akZdravOmez == 2 && IsFeatureOn(Feature::SpecificNeeds); }

void SetUpWindow() {
  TFUchazec& f = *FUchazec;
  const Situation s;
  f.Tag = 0;
  // Empty outside the faculty view, and at B and D even within it.
  f.DefaultFaculty = s.View && !s.B && !s.D ? CurrentFaculty : QString();
  ApplyFieldRights(f, s);
  for (const auto rules : { ToolRules, ApplicationRules, ExamRules, DocumentRules, FeeRules })
    ApplyRightsRows(rules(f, s));
  // Reads what the tables have just decided, so it has to stay after the loop. It vanishes when
  // none of the four print commands is visible.
  f.NTisk1.SetVisible(f.MTisk1Pozv.Visible() || f.MTisk1Rozh.Visible() || f.MTisk1Test.Visible() ||
                      f.MTisk1Prot.Visible());
  f.MDoruceni.SetCaption(s.Files ? "Hromadné vypravení" : "Hromadné doručení");
  f.MStazeniDorucene.SetCaption(s.Files ? "Hromadné stažení (vypravené)" : "Hromadné stažení (doručené)");
  f.MStazeniNedorucene.SetCaption(s.Files ? "Hromadné stažení (nevypravené)" : "Hromadné stažení (nedoručené)");
  f.pSemaforU.SetGround(LoadSemafor ? clBtnFace : clRed);
  f.PaintPanels();
  // Edit mode is reset only after rights and rules are in place, and the followers are told last,
  // so they find the window finished.
  SetApplicationEditMode(false);
  ApplicationFollower::Tell(ApplicationEvent::Role);
}

void EnablePerApplicationCommands() {
  TFUchazec& f = *FUchazec;
  // In an edit the commands stay as they are; NastavUNotes calls this again once the edit is over.
  if (f.Editing()) return;
  EnableAllowed(
      { f.MStEdit, f.TStEdit, f.MPisemnosti, f.MTisk1Pozv, f.MTisk1Rozh, f.MTisk1PoPrijStud, f.MZalozeniSpisu,
        f.MZaraditPrilohyDoSpisu, f.MZaraditPisemnostiDoSpisu, f.MZnovuOdeslatPisemnost, f.MZavritSpis1, f.TUPlatba },
      ApplicationIsOpen());
  EnableAllowed({ f.MTisk1ZapisovehoListu }, ApplicationIsOpen() && !f.Listed("UDRUH").isEmpty());
  // A row is enough for these, even when its file is elsewhere. For such a row ApplicationIsOpen
  // is false, so MStEdit goes off while MOtevreniUzavrenehoSpisuU is still offered.
  EnableAllowed(
      { f.MStZrus, f.MStArchZastavene, f.MHromArchivZastavenePR, f.MOvereniExistSpis, f.MOtevreniUzavrenehoSpisuU },
      f.HasRow());
  const QString& agencies = Settings().LanguagePreparationFaculty;
  // Depends on the row as well as on the user's faculty, so it is set here and not in a table;
  // ShowServices uses the same condition for its panel.
  f.MPoradiUjop.SetVisible(SameCode(agencies, f.Listed("UFAK")) || SameCode(agencies, CurrentFaculty));
}
