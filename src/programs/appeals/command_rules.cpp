/*
 * Settles which commands the window shows and allows, in two stages. SetUpAppealsWindow serves the
 * role: it applies two tables of rules, sets the captions that depend on the agenda or the records
 * service, and has the tabs arranged. EnableRecordCommands then narrows the commands by the
 * current row; it runs at each followed row and whenever the tabs are set. Both stages rest on
 * akUchPrezk, where 1 lets a role work on appeals and 2 lets it decide.
 */
#include "programs/appeals/command_rules.h"

#include "common/program_kind.h"
#include "domain/documents/window/documents_window.h"
#include "domain/services/records_service/service_gate.h"
#include "programs/appeals/appeal_tabs.h"
#include "programs/appeals/appeals_window.h"
#include "shell/faculty_parameters.h"
#include "shell/form_edit_modes.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// What a role does with appeals, by akUchPrezk.
static bool Works() { return CurrentRights.akUchPrezk > 0; }
// The same limit as in NastavONotes, which shows the decision tab from 2 up; the two have to
// change together.
static bool Decides() { return CurrentRights.akUchPrezk > 1; }

// The conditions are worked out when the table is built, so a change of role takes effect only
// when the table is made and applied again.
static std::vector<RightsRow> ToolRules(TFOdvolani& f) {
  const OrganisationSettings& set = Settings();
  const TPrava& rights = CurrentRights;
  const bool b = AtInstallation(set.InstallationB), c = AtInstallation(set.InstallationC),
             d = AtInstallation(set.InstallationD);
  // The two overlap without being equal: the university alone gives the vault but not the tool,
  // installation D alone the tool but not the vault. NProSpravce is shown with either.
  const bool vault = IsRestrictedMode || AtUniversity() || b || c, tool = IsRestrictedMode || b || c || d;
  return {
    { Rule::Shown, { &f.MZamek }, !MainSession().Password.isEmpty() },
    { Rule::Usable, { &f.MRole }, UserRoleList.size() > 1 },
    { Rule::Shown, { &f.MSQLVault }, vault },
    { Rule::Shown, { &f.MProSpravce }, tool },
    { Rule::Shown, { &f.NProSpravce }, vault || tool },
    { Rule::Command, { &f.MSQLVault, &f.MProSpravce }, rights.akLibSelect || rights.akCreaSelect },
    { Rule::Shown, { &f.MUchEmail, &f.MSendEmail }, rights.akemaily },
    { Rule::Command,
      { &f.MSkok, &f.MZalozky, &f.MPridatZalozku, &f.MAbout, &f.MKonec, &f.TSkok, &f.TZalozky, &f.MSystem1,
        &f.MPomucky1 },
      true },
    { Rule::Shown, { &f.bVyskaForm }, IsRestrictedMode && set.DebugAccounts.Contains(CurrentLogin) },
  };
}

// The Shown rows follow the agenda, the records service and the faculty's parameters, the others
// the user's rights. One item can need both: MRezervaceCJ is shown with the records service and is
// a command only for a role that decides. The items of the RecordCommand rows are set again for
// each row by EnableRecordCommands.
static std::vector<RightsRow> AppealRules(TFOdvolani& f) {
  const bool ofApplicants = WorksOnApplications(), files = IsSpslActiveApplicant();
  return {
    { Rule::Command, { &f.MStudent1, &f.MHromadne1 }, true },
    { Rule::Command, { &f.MTisky1 }, Decides() },
    { Rule::Shown,
      { &f.MNeZasil, &f.MZpracovaniOdvolani, &f.mniHromadntisknhledu1, &f.mniHromadnexportdoPDF1,
        &f.mniHromadnstaenPDF1 },
      ofApplicants },
    { Rule::Shown,
      { &f.MSpisovaSluzba, &f.NSpisovaSluzba, &f.MZpracovaniSL, &f.NZpracovaniSL },
      ofApplicants && files },
    { Rule::Shown,
      { &f.MDoruceni, &f.MStazeniDorucene, &f.MStazeniNedorucene, &f.MStazeniDorucenky, &f.MMazaniNedorucene },
      true },
    { Rule::Shown, { &f.MOpakovaneDoruceni, &f.MRezervaceCJ, &f.MZaznamenaniDPM }, files },
    { Rule::Shown, { &f.mniHromDodatElPodpis }, GetFacultyParams().pmDodPodpis },
    { Rule::Command,
      { &f.MSpisovaSluzba, &f.MZpracovaniSL, &f.MRezervaceCJ, &f.MZaznamenaniDPM, &f.MStazeniDorucene,
        &f.MStazeniNedorucene, &f.MStazeniDorucenky, &f.MDoruceni, &f.MOpakovaneDoruceni, &f.MImportPisemnosti1,
        &f.MMazaniNedorucene, &f.mniHromadnexportdoPDF1 },
      Decides() },
    { Rule::Command, { &f.MPrilohaBezS }, Decides() && CurrentRights.akPrichoziDok },
    { Rule::RecordCommand, { &f.MTisk1Rozh }, Decides() },
    { Rule::RecordCommand, { &f.TStEdit, &f.btnMultiEdit, &f.MStEdit, &f.MZpracovaniOdvolani }, Works() },
    { Rule::Usable,
      { &f.mniZkontrolovatDS, &f.mniHromadnaKontrolaDS, &f.mniHromadnaVerifikaceDS, &f.MHromVlozSouhlasU },
      Works() },
  };
}

void SetUpAppealsWindow() {
  TFOdvolani& f = *FOdvolani;
  // Drops a request of another window to read or arrange anew, as the role is being set up from
  // the start anyway.
  f.Tag = 0;
  for (const auto rules : { ToolRules, AppealRules }) ApplyRightsRows(rules(f));
  const bool ofApplicants = WorksOnApplications(), files = IsSpslActiveApplicant();
  f.MUchEmail.SetCaption(ofApplicants ? "E-mail uchazeči" : "E-mail studentovi");
  f.MDoruceni.SetCaption(files ? "Hromadné vypravení" : "Hromadné doručení");
  f.MStazeniDorucene.SetCaption(files ? "Hromadné stažení (vypravené)" : "Hromadné stažení (doručené)");
  f.MStazeniNedorucene.SetCaption(files ? "Hromadné stažení (nevypravené)" : "Hromadné stažení (nedoručené)");
  f.PaintPanels();
  ApplyTagRights(f, 1);
  // Comes after the rules, because it calls EnableRecordCommands, which goes by the row within
  // what the role may do. The followers are told last and find tabs and commands in their new
  // state.
  NastavONotes();
  AppealFollower::Tell(AgendaEvent::Role);
}

void EnableRecordCommands() {
  TFOdvolani& f = *FOdvolani;
  // During an edit the commands stay as they are; the next call after its end works them out
  // again.
  if (f.Editing()) return;
  const bool works = f.HasRow() && Works(), open = works && AppealIsOpen();
  const auto flagged = [&](const char* column) {
    const Field* field = f.HasRow() ? f.QOdvVyber.FindField(column) : nullptr;
    // A column that the list does not have counts as not set, so a list without these two flags
    // does not block the editing.
    return field && field->AsFlag();
  };
  const bool atRectorate = !flagged("UPVRACENONAFAK") && !flagged("UPVRACENONAFAKST");
  // With no row the documents count as editable; with one it depends on where the applicant's file
  // is.
  DocumentsEditable = !f.HasRow() || AppealIsOpen();
  // An appeal with UPVRACENONAFAK set cannot be edited singly, yet the bulk processing below stays
  // enabled. That one needs only some row in the list and a role that works, since it is not tied
  // to the state of the current appeal.
  EnableAllowed({ f.TStEdit, f.MStEdit }, open && atRectorate && WorksOnApplications());
  EnableAllowed({ f.btnMultiEdit, f.MZpracovaniOdvolani }, works && WorksOnApplications());
  EnableAllowed({ f.MTisk1Rozh, f.MZaraditPrilohyDoSpisu, f.MZaraditPisemnostiDoSpisu }, open);
}
