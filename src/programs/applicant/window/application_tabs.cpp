/*
 * Keeps the window on the application of the list's current row. A data change of the list runs
 * FollowRow, which settles the faculty, has Synchronizuj open QUcha1 under the row's key, redraws
 * header and details, and tells the followers last. The drawing functions read QUcha1 through
 * Shown and the list through Listed. While QUcha1 is in an edit, FollowRow, Synchronizuj and both
 * rereading functions return before touching it. NastavUNotes settles which tabs are visible, and
 * UNotesChange answers to the chosen one.
 */
#include "programs/applicant/window/application_tabs.h"

#include "common/feature_switches.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/agenda/agenda_list.h"
#include "domain/agenda/list_way.h"
#include "domain/applicants/appeal_request_result.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/person_opening_modes.h"
#include "domain/persons/specific_needs_summary.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_labels.h"
#include "programs/applicant/admission/decision_state.h"
#include "programs/applicant/record/application_edit_mode.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/command_rules.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/role_reach.h"
#include "shell/safe_save.h"
#include "shell/session_state.h"

bool ApplicationIsOpen() { return FUchazec->HasRow() && !IsApplicantFileElsewhere(FUchazec->Listed("USPIS")); }

// Empty text stands for a closed or empty QUcha1, so the callers need no check of their own. An
// edit counts as a row even while the dataset is still empty, as with a first new record.
static QString Shown(const QString& column) {
  Dataset& application = FUchazec->QUcha1;
  return application.Active() && (application.Editing() || !application.Empty()) ? application[column].Text()
                                                                                 : QString();
}

// ---- labels

static QString CodeAndName(const char* table, const QString& code) {
  return code.isEmpty() ? code : code + ' ' + GetCodeName(table, code);
}

void ZobrazStudijniProgram() {
  TFUchazec& f = *FUchazec;
  const SpecializationLabel field = GetSpecializationLabel(Shown("USTUPR"), Shown("UNOBOR1"), Shown("UDRUH"));
  f.LNObor.SetText(field.Label);
  SetVisible({ f.LNObor, f.LNObor1, f.LNObor2 }, !field.NoSpecialisation);
  f.DBTUStuPr.SetHint(GetCodeName("STUPR", Shown("USTUPR")));
  f.DBTUStuPr2.SetHint(GetCodeName("STUPR", Shown("USTUPR2")));
  f.LidStupr.SetVisible(!Shown("USTUPR").isEmpty());
  f.LStuprLom.SetVisible(!Shown("USTUPR2").isEmpty());
  const std::tuple<TLabel&, const char*, const char*> labels[] = { { f.LStupr, "STUPR", "USTUPR" },
                                                                   { f.LStupr2, "STUPR", "USTUPR2" },
                                                                   { f.LNObor1, "NOBOR", "UNOBOR1" },
                                                                   { f.LNObor2, "NOBOR", "UNOBOR2" } };
  for (const auto& [label, table, column] : labels) {
    label.SetText(CodeAndName(table, Shown(column)));
    label.SetHint(label.Text());
  }
}

void ZobrazFakultu2() {
  const QString faculty = Shown("UFAK2");
  FUchazec->LUFak2.SetText(faculty.isEmpty() ? "" : "Fakulta 2");
  FUchazec->LUFak2Kod.SetText(faculty.isEmpty() ? QString() : GetCodeName("FAK", faculty));
}

QString KdoVyplnilText(const QString& code) {
  return code == "R" ? "referent" : code == "U" ? "uchazeč" : code == "W" ? "z web. přihlášky" : "";
}

// Name and birth date come from the list's row, the rest from QUcha1. For an application not yet
// in the list ShowApplicationInEdit therefore writes those two labels again after this call.
void ShowApplicantHeader() {
  TFUchazec& f = *FUchazec;
  const auto name = [&](const char* table, const char* column) { return GetCodeName(table, Shown(column)).trimmed(); };
  const bool any = !Shown("UFAK").isEmpty();
  f.LidCJmeno.SetText(f.Listed("CJMENO"));
  f.LidDatNar.SetText(f.Listed("CDATUMNAR").isEmpty() ? QString() : "* " + f.Listed("CDATUMNAR"));
  f.LidFST.SetText(!any ? QString()
                        : QString("%1 - %2 %3, obor: %4 - %5")
                              .arg(name("FAK", "UFAK"), name("DRUH", "UDRUH"), name("FST", "UFST"), Shown("UOBOR"),
                                   name("OBOR", "UOBOR")));
  ZobrazFakultu2();
  ZobrazStudijniProgram();
  // Only the first letter of UDRUH counts: M enables TSmlouva but not TTema, D enables both.
  // Without the right to read, both stay off.
  const bool reads = CurrentRights.MayRead(tbNUCHA);
  f.TTema.SetEnabled(reads && IsOneOf(Shown("UDRUH").left(1), "D"));
  f.TSmlouva.SetEnabled(reads && IsOneOf(Shown("UDRUH").left(1), "BDMN"));
  f.LUSpisText.SetText(GetFileStateText(Shown("USPIS")));
}

void LoadApplicationExamParams() {
  TFUchazec& f = *FUchazec;
  // Names of the parts hardly change, and nobody waits for them from one row to the next.
  const QString field = Shown("UFID");
  // Parameters already loaded for this field are used again. Loading needs ApplicationFaculty,
  // which FollowRow sets before it calls Synchronizuj. With no field, or when loading fails, the
  // defaults below stand.
  const bool known =
      !field.isEmpty() && (AdmissionParams.LoadedFid == field || LoadAdmissionParams(field, ApplicationFaculty));
  // Parts count from 1. Part 3 without a short name is labelled "Zk. 3"; term 2 gives "T2", and
  // term 0 leaves its label blank.
  for (int part = 1; part <= kExamParts; ++part) {
    const QString shortName = known ? AdmissionParams.ShortNames[part] : QString();
    const int term = known ? AdmissionParams.Terms[part] : 0;
    f.LUZk[part].SetText(shortName.isEmpty() ? QString("Zk. %1").arg(part) : shortName);
    f.LUZk[part].SetHint(known ? AdmissionParams.Names[part] : QString());
    f.LZkTerm[part].SetText(term > 0 ? QString("T%1").arg(term) : QString());
  }
}

// Each character is a code of its own: for "AB" the names of A and of B are looked up and joined
// by a semicolon.
static QString ZdrojInfoText(const QString& codes) {
  QStringList names;
  for (const QChar code : codes) names << GetCodeName("ZDROJINFO", code);
  return names.join("; ");
}

static void ShowDetails(TFUchazec& f) {
  f.LZdrojInfo.SetText("Zdroj info o VŠ:  " + ZdrojInfoText(Shown("UOTAZKA")));
  f.LZdrojInfo.SetVisible(!Shown("UOTAZKA").isEmpty());
  for (TDBEdit& note : f.EditUPoznDist) note.SetHint(note.Text());
  f.LUPlatceF.SetHint(Shown("UPLATCEF"));
  f.tUOborZapisKdo.SetText(KdoVyplnilText(Shown("UOBORZAPISKDO")));
  f.LOborZapisKdo.SetVisible(!f.tUOborZapisKdo.Text().isEmpty());
  f.chbUTevorJazykEng.SetChecked(Shown("UTEVORJAZYKENG") == "T");
  f.pRigo.SetVisible(Shown("UDRUH").startsWith('R'));
  SetVisible({ f.LZbyva01, f.LZbyva02 }, false);
  // ApplicationRules decides whether this label shows. Where it is hidden the summary is not
  // fetched, so whatever must run for each row belongs above this line.
  if (!f.LZdravOmez.Visible()) return;
  const NeedsQuestion needs{ .Kind = "U", .Id = Shown("UIDENT").toInt(), .Person = Shown("UOIDENT").toInt() };
  f.LZdravOmez.SetText(f.HasRow() ? GetSpecificNeedsSummary(needs) : QString());
}

// ---- another application

void Synchronizuj() {
  TFUchazec& f = *FUchazec;
  if (f.QUcha1.Editing()) return;
  // An open QUcha1 with the same key stays as it is, and only the header and exam labels are drawn
  // again. ReloadApplication relies on this test when it closes the dataset to force a reading.
  if (!f.QUcha1.Active() || Shown("UIDENT") != f.CurrentKey()) {
    const Dataset::Hold hold(f.QUcha1);
    f.QUcha1.Close();
    // Without a row the parameter is null; converting an empty key would pass the number 0
    // instead.
    f.QUcha1.Params["ID"].Value = f.HasRow() ? QVariant(f.CurrentKey().toLongLong()) : QVariant();
    if (OpenQuery(f.QUcha1)) ApplyFieldGroupTags(f.QUcha1, f.FieldGroups);
  }
  ShowApplicantHeader();
  LoadApplicationExamParams();
}

static void ShowServices(TFUchazec& f) {
  const QString& preparing = Settings().LanguagePreparationFaculty;
  f.gbSluzby.SetVisible(SameCode(preparing, f.Listed("UFAK")) || SameCode(preparing, CurrentFaculty));
}

void ShowApplicationInEdit() {
  TFUchazec& f = *FUchazec;
  ShowApplicantHeader();
  LoadApplicationExamParams();
  ShowDetails(f);
  // The list's row may belong to another applicant, so the person is read by UOIDENT. This has to
  // follow ShowApplicantHeader, which fills the same two labels from the list.
  QueryRows person =
      Rows("select OPRIJMENI, OJMENO, ODATNAR from OSOBA where OIDENT = :ID", { { "ID", Shown("UOIDENT") } });
  f.LidCJmeno.SetText(person["OPRIJMENI"].Text() + ' ' + person["OJMENO"].Text());
  f.LidDatNar.SetText(person["ODATNAR"].IsNull() ? QString() : "* " + person["ODATNAR"].Text());
}

static void FollowRow() {
  TFUchazec& f = *FUchazec;
  if (f.QUcha1.Editing()) return;
  if (!f.QUchaVyber.Active()) return f.QUcha1.Close();
  const FollowedRow followed(f.QUchaVyber);
  // Set before Synchronizuj, which loads the exam parameters for this faculty. A row without a
  // faculty counts as one of the user's own.
  ApplicationFaculty = f.Listed("UFAK").isEmpty() ? CurrentFaculty : f.Listed("UFAK");
  ApplicationFacultyParams = GetFacultyParams(ApplicationFaculty);
  Synchronizuj();
  FollowListedPerson();
  ShowServices(f);
  ShowDetails(f);
  if (f.QUcha1.Active()) AllowEntriesOfApplication(false);
  EnablePerApplicationCommands();
  ApplicationFollower::Tell(ApplicationEvent::Row);
}

void ReloadApplication() {
  // The check has to precede the closing: FollowRow makes the same one, but by then the edit would
  // already be closed.
  if (FUchazec->QUcha1.Editing()) return;
  FUchazec->QUcha1.Close();
  FollowRow();
}

void ReadChangedApplication() {
  if (HostMainWindow != FUchazec) return;
  TFUchazec& f = *FUchazec;
  if (!f.QUcha1.Active() || f.QUcha1.Empty() || f.QUcha1.Editing()) return;
  // The open record is compared with a fresh copy from PRIHLASKA; if there is none, or it is
  // equal, the window stays untouched. Otherwise Refresh keeps the dataset open, so Synchronizuj
  // finds the same key and redraws without opening it anew.
  QueryRows now = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", f.QUcha1["UIDENT"].Value() } });
  if (now.Empty() || !IsChanged(f.QUcha1, now)) return;
  {
    const Dataset::Hold hold(f.QUcha1);
    f.QUcha1.Refresh();
  }
  Synchronizuj();
  ShowDetails(f);
  AllowEntriesOfApplication(false);
  ZobrazRozhodnuti();
}

// ---- the tabs

static bool ShowsFees() {
  const OrganisationSettings& settings = Settings();
  return IsRestrictedMode || IsFeatureOn(Feature::FeeAdministration) ||
         SameCode(settings.FeePanelFaculty, CurrentFaculty) || AtInstallation(settings.InstallationB) ||
         AtInstallation(settings.InstallationC);
}

void NastavUNotes() {
  TFUchazec& f = *FUchazec;
  const bool editing = f.Editing(), row = f.HasRow();
  // The list tab returns before any other is hidden, and for an edit it goes only after others
  // have been shown, so a visible page remains throughout.
  if (!editing) {
    f.TSVyber.SetTabVisible(true);
    EnablePerApplicationCommands();
    if (!row) ShowEmptyList();
  }
  for (TTabSheet* tab : { &f.TSSkola, &f.TSAbsVS, &f.TSInfo, &f.TSZkousky, &f.tsPrilohy, &f.tsPisemnosti })
    tab->SetTabVisible(editing || row);
  f.TSPoplatky.SetTabVisible((editing || row) && ShowsFees());
  f.tsInfoVPR.SetTabVisible(row);
  f.tsEmaily.SetTabVisible(row && !editing);
  f.TSVyber.SetTabVisible(!editing);
  ShowServices(f);
  if (editing) SetVisible({ f.LZbyva01, f.LZbyva02 }, Shown("UNELZEPR") == "A");
}

static void UNotesChange(TFUchazec& f) {
  static const Color strips[] = {
    clYellow, clPurple, clPurple, clAqua, clRed, clRed, clAqua, clWhite, clWhite, clWhite
  };
  // The colours go by the position of the page, one for each of ten, so a further page needs a
  // further colour. A negative index, as with no active page, is raised to 0.
  f.eBarva.SetGround(strips[std::max(0, f.UNotes.PageIndex())]);
  SetShown(*f.FindComponent("pLegVyber"), f.UNotes.ActivePage() == &f.TSVyber);
  // In a window not yet visible only the strip and the panel are set; focus, followers and code
  // lists are left alone.
  if (!f.Visible()) return;
  FollowPage();
  const TTabSheet* page = f.UNotes.ActivePage();
  if (page == &f.TSVyber && f.GUchaVyber.CanFocus()) f.GUchaVyber.SetFocus();
  if (page == &f.TSSkola && f.EditURef.CanFocus()) f.EditURef.SetFocus();
  if (page == &f.TSInfo) f.pRigo.SetVisible(Shown("UDRUH").startsWith('R'));
  ApplicationFollower::Tell(ApplicationEvent::Tab);
  if (!f.QUcha1.Editing()) RefreshCodeListCombos();
}

static const ApplicantCommands commands([](TFUchazec& f) {
  f.SUchaVyber.OnDataChange = [](Field*) { FollowRow(); };
  f.UNotes.OnChange = [&f](TComponent*) { UNotesChange(f); };
  f.TakeKeys({ .Tabs = f.UNotes,
               .Numbers = { { 10, &f.TSVyber },
                            { 11, &f.TSSkola },
                            { 12, &f.TSAbsVS },
                            { 13, &f.TSInfo },
                            { 20, &f.TSZkousky },
                            { 21, &f.tsInfoVPR },
                            { 22, &f.TSPoplatky },
                            { 23, &f.tsPrilohy },
                            { 24, &f.tsPisemnosti },
                            { 25, &f.tsEmaily } },
               .QuickSelection = f.MRychlyFiltr });
});
