// The buttons of the tab "Žádosti": which of them a request allows, and what a granted request leads to in the study.
#include "common/feature_switches.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/requests/review_request_editor.h"
#include "domain/requests/review_request_rules.h"
#include "domain/rules/study_codes.h"
#include "programs/student/changes/transfer_dialog.h"
#include "programs/student/exams/exams_from_requests.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/requests/request_elements.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_tabs.h"
#include "shell/form_edit_modes.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

namespace {
// EnableRequestButtons shows the button by Caption and enables it by Possible, so an action can be
// visible but grey.
struct FurtherAction {
  QString Caption = {};  // empty = the request has none
  bool Possible = false;
};
}  // namespace

static bool HasRequest(TFStudent& f) { return f.QSP.Active() && !f.QSP.Empty(); }

static QString StemOf(Dataset& request) { return GetCodeListColumn("PRTYP", request["TYP"].Text(), "KMEN"); }

static bool StudyRuns(TFStudent& f) { return !IsEnded(f.QStud1["SSTAV"].Text()); }

static QVariantMap KeysOf(Dataset& request) {
  return { { "STUDY", request["IDENT"].AsInt() }, { "ID", request["ID"].AsInt() } };
}

static bool HasCoursesToTransfer(Dataset& request) {
  const char sql[] =
      "select count(*) from XPOVINN where SIDENT = :STUDY and ID_ZADOSTI = :ID and XPOVINN is null and PREVOD = 'A'";
  return Value(sql, KeysOf(request)).toInt() > 0;
}

static FurtherAction FurtherActionOf(TFStudent& f, const QString& stem) {
  Dataset& request = f.QSP;
  const QString state = request["STAV"].Text();
  // A full grant is not enough: while the state is new or cancelled, the request does not count as
  // granted.
  const bool granted = IsGrantedInFull(request) && state != kRequestNew && state != kRequestCancelled;
  const QString asked = request["DATA"].Text().trimmed();
  // Gives an empty text when the study's dataset is closed, so that no field is read from it.
  const auto ofStudy = [&](const char* column) { return f.QStud1.Active() ? f.QStud1[column].Text() : QString(); };
  if (stem == "C") return { "Nastavit přerušení studia", granted };
  if (stem == "D") return { "Zapsat schválené předměty", false };
  // The switch and the result are tested first, so the count in XPOVINN runs only when they allow
  // the action. Less than a full grant will do if GrantsCourses accepts it.
  if (stem == "I")
    return { "Zapsat schválené předměty", IsFeatureOn(Feature::CoursesFromRequests) &&
                                              (granted || GrantsCourses(request)) && HasCoursesToTransfer(request) };
  if (stem == "K") return { "Změnit formu", asked.size() <= 2 && asked == ofStudy("SFST") };
  // No grant is required here, because RunFurtherAction asks for confirmation when the result is
  // not V. A request for the programme that the study already has leaves the button grey.
  if (stem == "SP") return { "Změnit stud. program", asked != ofStudy("SFID") };
  return {};
}

static bool WasDecisionDispatched(Dataset& request) {
  Query dispatched;
  // The literal ends with an open "and" that the text from BarsOtherAnswer completes; the alias d
  // must match the one passed to it.
  dispatched.SetSql(R"(
    select count(*) POCET from DORUCOVANI d
     where SIDENT = :STUDY and ID_SPREZKUMY = :ID and DATUMODESLANI is not null and STORNO = 'N' and STAV is null
       and )" + BarsOtherAnswer("d"),
                    KeysOf(request));
  // Saved before the query runs, so the text is at hand even when the statement fails.
  if (IsDebugAccount()) SaveDebugSql(dispatched, "Zadosti.vypraveno", "sql");
  RunQuery(dispatched);
  return dispatched["POCET"].AsInt() > 0;
}

static bool MayPrintDecision(Dataset& request, const QString& stem) {
  const QString type = request["TYP"].Text();
  const QString state = request["STAV"].Text();
  // Stem R has a test of its own: any result letter but X counts as decided, unless the state is
  // 13.
  const bool decided = stem == "R" ? request["VYSLEDEKF"].AsLetter() != 'X' && state != "13" : IsDecided(request);
  if (!decided || state == kRequestNew || state == kRequestCancelled || type == "E" || stem == "EZ") return false;
  // At this installation the types C and N need state 2 or a decision of the rectorate before they
  // can be printed.
  if (AtInstallation(Settings().InstallationC) && (type == "C" || type == "N") && state != "2" &&
      !HasRectorateDecided(request))
    return false;
  // This test comes last because it costs a statement. A decision already dispatched is not
  // offered for printing again.
  return !WasDecisionDispatched(request);
}

// Whatever needs a statement is switched off first, so that it stays off when the statement fails.
static void EnableRequestButtons(TFStudent& f) {
  const bool any = HasRequest(f);
  SetEnabled({ f.bSPdetail, f.bPrvek }, any);
  SetEnabled({ f.bStahnoutSoubor, f.bDalsiAkce, f.bSPTiskRozhodnuti }, false);
  const QString stem = any ? StemOf(f.QSP) : QString();
  const bool printedHere = !AtInstallation(Settings().InstallationB) ||
                           (any && QStringList{ "E1", "SP", "I" }.contains(f.QSP["TYP"].Text()));
  f.bSPTiskRozhodnuti.SetVisible(!stem.isEmpty() && printedHere);
  f.bDalsiAkce.SetVisible(false);
  if (!any) return;

  f.bStahnoutSoubor.SetEnabled(bool(FindRequestFile(f.QSP)));
  const FurtherAction action = FurtherActionOf(f, stem);
  f.bDalsiAkce.SetCaption(action.Caption);
  f.bDalsiAkce.SetVisible(!action.Caption.isEmpty());
  f.bDalsiAkce.SetEnabled(action.Possible);
  // For a hidden button MayPrintDecision need not be asked, which saves its statement.
  if (!f.bSPTiskRozhodnuti.Visible()) return;
  const QString caption = stem == "R" ? "Tisk Sdělení" : "Tisk rozhodnutí";
  const bool printable = MayPrintDecision(f.QSP, stem);
  // A debug account gets the button even when the decision may not be printed; the second line of
  // the caption marks that case.
  f.bSPTiskRozhodnuti.SetCaption(!printable && IsDebugAccount() ? caption + "\nJEN LADENI" : caption);
  EnableAllowed({ f.bSPTiskRozhodnuti }, printable || IsDebugAccount());
}

static void OpenRequest(TFStudent& f) {
  // The same window serves new, existing and deleted requests. ID 0 means that none is chosen, and
  // an ended study allows no new one.
  const int last = OpenSPrezkumy({ .Id = HasRequest(f) ? f.QSP["ID"].AsInt() : 0,
                                   .Study = RequireStudy(),
                                   .NewAllowed = StudyRuns(f),
                                   .Year = f.QStud1["SSKR"].Text() });
  // The list is closed and read again to show what the window has changed; the cursor then goes to
  // the request whose ID the window returned.
  f.QSP.Close();
  SynchronizeDetailDataset(f.QSP, "IDENT");
  if (f.QSP.Active()) f.QSP.Locate({ "ID" }, { QString::number(last) });
}

// The further actions change the study, so they need the right to its own command.
static void RequireCommand(const TMenuItem& command) {
  // Callers go straight on after this check, so they rely on RefuseCommand not returning.
  if (!command.Enabled()) RefuseCommand("K této změně studia nemáte právo.");
}

static void RunFurtherAction(TFStudent& f) {
  if (!HasRequest(f)) return;
  const QString stem = StemOf(f.QSP);
  if (stem == "C" || stem == "PZ") {
    RequireCommand(f.MStEdit);
    // Both flags are assigned each time, so neither keeps a value from an earlier request. They
    // have to be set before MStEditClick, which is given only the button.
    StudyEdit.RequestEditInterruption = stem == "C";
    StudyEdit.RequestEditLeaving = stem == "PZ";
    MStEditClick(&f.bDalsiAkce);
  } else if (stem == "D" || stem == "I") {
    if (!CurrentRights.MayInsert(tbZKOUS)) RefuseCommand("K zápisu zkoušek nemáte právo.");
    SPrezkum_ZapisPredm();
    // Once courses have been taken over there may be none left to transfer, so the buttons are
    // worked out again.
    EnableRequestButtons(f);
  } else if (stem == "SP") {
    RequireCommand(f.MStNStupr);
    if (f.QSP["STAV"].Text() == kRequestCancelled) throw Error("Žádost je zrušená.");
    const QString result = ResultOfReview(f.QSP);
    // Result V goes on at once; any other needs a yes from the user.
    if (result != "V" &&
        !AskYesNo("Výsledek žádosti: " + GetCodeName("PRVYSL", result) + ".\r\nOpravdu chcete změnit studijní program",
                  true))
      return;
    // DATA holds the programme asked for, the same value that FurtherActionOf compares with SFID.
    // The list is refreshed only when the transfer reports success.
    if (TransferToNewStudy({ .FollowUpId = f.QSP["DATA"].Text() })) RefreshIfListed({ "SOBOR" });
  } else {
    ShowMsg("Zatím není realizované, obraťte se, prosím, na VANTERO s.r.o.");
  }
}

// Its answer may have been cancelled on the tab of documents.
static const StudyFollower follower([](StudyEvent event) {
  TFStudent& f = *FStudent;
  if (event == StudyEvent::Tab && f.SNotes.ActivePage() == &f.TSPrezkumy) Attempt([&f] { EnableRequestButtons(f); });
});

static const StudentCommands commands([](TFStudent& f) {
  // Moving to another row fires this, so the buttons follow the chosen request. Anything slow
  // added to EnableRequestButtons would therefore delay scrolling through the list.
  f.dsSP.OnDataChange = [&f](Field*) { Attempt([&f] { EnableRequestButtons(f); }); };
  f.BOknoZadosti.OnClick = f.bSPNovy.OnClick = f.bSPSmazat.OnClick = [&f](TComponent*) { OpenRequest(f); };
  f.bSPdetail.OnClick = f.GPrezkumy.OnDblClick = [&f](TComponent*) {
    if (HasRequest(f)) OpenRequest(f);
  };
  f.bPrvek.OnClick = [&f](TComponent*) {
    if (HasRequest(f)) ShowRequestElements(f.QSP, StudyRuns(f) && CurrentRights.akSPrezkumy == 1);
  };
  // HasRequest is not asked here: EnableRequestButtons enables this button only when
  // FindRequestFile has found a file.
  f.bStahnoutSoubor.OnClick = [&f](TComponent*) { SaveRequestFile(f.QSP, f.QStudVyber["SPRIJMENI"].Text()); };
  f.bDalsiAkce.OnClick = [&f](TComponent*) { RunFurtherAction(f); };
});
