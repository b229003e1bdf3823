/*
 * Keeps the student window in step with the current row of the list of studies. A change of row
 * posts a pending exam edit, takes over the faculty, limits and letter language of that study,
 * moves QStud1 to it and brings only the active tab up to date; the other tabs catch up when
 * SNotesChange opens them. The refresh command reads again what the active tab shows. Each of the
 * three ends by telling StudyFollower, so windows kept in other files hear of it after the shared
 * values and datasets have changed.
 */
#include "programs/student/window/study_tabs.h"

#include "common/feature_switches.h"
#include "domain/agenda/agenda_list.h"
#include "domain/agenda/list_way.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filtered_list.h"
#include "domain/persons/person_facts.h"
#include "domain/persons/person_opening_modes.h"
#include "domain/persons/person_window_state.h"
#include "domain/persons/specific_needs_summary.h"
#include "domain/rules/programme_limits.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "programs/student/dialogs/control_agent_dialog.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/record/history_editor.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_header_indicators.h"
#include "shell/form_edit_modes.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

// ---- the active tab

namespace {
struct Tab {
  TTabSheet& Sheet;
  Color Strip;
  Dataset* Data = nullptr;  // what it shows of the study; null = the study record itself, or a window of its own
  // Column handed to SynchronizeDetailDataset together with Data; without Data it is not used.
  QString Key = {};
  TControl* Focus = nullptr;
  QString RowKey = {};  // tells its rows apart, where nothing else keeps the current one at a refresh
};
}  // namespace

// The table is indexed by the page number, so its rows must stand in the order of the pages of
// SNotes, and a new page needs a row at the same place. Page 5, for instance, gives TSZkousky with
// QZkous. With no active page the index -1 becomes 0, the tab TSVyber.
static Tab ActiveTab(TFStudent& f) {
  const Tab tabs[] = {
    { f.TSVyber, clYellow, nullptr, {}, &f.GStudVyber },
    { f.TSSkola, clPurple },
    { f.TSStav, clFuchsia },
    { f.TSStudium, clRed },
    { f.TSInfo, clAqua },
    { f.TSZkousky, clLime, &f.QZkous, "ZIDENT" },
    { f.TSPrubeh, clBlue, &HistoryEditor().QHist, "HIDENT", &f.GHist },
    { f.TSDipl, clGreen, &f.QDiplS, "DIDENT", &f.gDipl, "DID" },
    { f.TSPoplatky, clWhite, &f.qPopS, "PIDENT", &f.GPoplatky, "ID" },
    { f.tsSIMS, clBlack, &f.QSIMS, "RODC", nullptr, "DZAHVETA" },
    { f.TSPrezkumy, clTeal, &f.QSP, "IDENT", &f.GPrezkumy, "ID" },
    { f.tsLhutySZ, clMaroon, &f.QTSZ, "SID", nullptr, "POVINN" },
    { f.tsPriloha, clAqua, &f.QPriloha, "UPSIDENT" },
    { f.tsEMaily, clAqua, &f.QEmaily, "SIDENT", nullptr, "MAIL_ID" },
    { f.tsVyzva, clAqua },
    { f.tsPisemnosti, clAqua },
  };
  return tabs[std::max(0, f.SNotes.PageIndex())];
}

// Theses are synchronized before their publications, so an Error from the second call leaves the
// theses in place. An error from the first call goes on to the caller.
static void FollowInTab(TFStudent& f, const Tab& tab) {
  if (!tab.Data) return;
  SynchronizeDetailDataset(*tab.Data, tab.Key);
  if (&tab.Sheet != &f.TSDipl) return;
  try {
    SynchronizeDetailDataset(f.qPublik, "PUSIDENT");
  } catch (const Error&) {  // the theses are shown without the publications
  }
}

// ---- another study

static QString YearAndSemester(int year, int semester) {
  // Semester 0 means that no semester is written: 2023 and 2 give "2023-2", 2023 and 0 give
  // "2023".
  return QString::number(year) + (semester ? '-' + QString::number(semester) : QString());
}

static void TakeFaculty(TFStudent& f, const QString& faculty) {
  // Rows of the same faculty leave at once, so what follows may depend only on the faculty and
  // never on the single study.
  if (faculty == StudyFaculty) return;
  StudyFaculty = faculty;
  StudyFacultyParams = GetFacultyParams(faculty);
  const TParamsF& params = StudyFacultyParams;
  f.Enskr.SetText(QString::number(params.pmAktSkr + 1));
  f.Nskr.SetText(QString::number(params.pmAktSkr + 1));
  f.ESplnilSkr1.SetText(YearAndSemester(params.pmSplnilSkr1, params.pmSplnilSem1));
  f.ESplnilSkr2.SetText(YearAndSemester(params.pmSplnilSkr2, params.pmSplnilSem2));
  const OrganisationSettings& settings = Settings();
  f.TZkRozvSt.SetVisible(
      settings.TimetableFaculties.Contains(faculty) ||
      (AtInstallation(settings.InstallationC) && settings.TimetableTestAccounts.Contains(CurrentLogin)));
  f.TSCVysl.SetVisible(settings.InstallationDUnits.Contains(faculty));
  SetVisible({ f.TSVyznDo, f.LVyznDo }, settings.HonoursDateFaculties.Contains(faculty));
}

static void ShowFindings(TFStudent& f) {
  QStringList findings;
  // What counts here is the faculty the user works for, not that of the study. Elsewhere the empty
  // list still goes to the box and clears it.
  if (IsFeatureOn(Feature::ControlAgent) && Settings().ControlAgentFaculties.Contains(CurrentFaculty))
    findings = GetStudentFindingsSummary(f.CurrentKey());
  f.lbChybyKOA.SetItems(findings);
  f.bChybyKoa.SetInk(findings.isEmpty() ? clBlack : clRed);
}

static void ShowWarnings(TFStudent& f, Dataset& row) {
  Dataset& study = f.QStud1;
  // Needs QStud1 already moved to the row. Standing first in the conditions, it also keeps the
  // questions about fees, visa and conditions from being asked for an empty list.
  const bool any = !row.Empty() && study.Active() && !study.Empty();
  f.eSZdraviNavrh.SetText(any ? GetCodeName("ZDRAVI", study["SZDRAVINAVRH"].Text()) : QString());
  f.LZdravOmez.SetText(
      GetSpecificNeedsSummary({ .Kind = "S", .Id = row["SIDENT"].AsInt(), .Person = row["SOIDENT"].AsInt() }));
  f.LIDPoplatek.SetVisible(any && HasOverdueFees(row["SIDENT"].AsInt()));
  f.LVizovaPovinnost.SetVisible(any && HasVisaObligation(row["SOBC"].Text(), row["STRVCR"].AsFlag()));
  f.LidPodminka.SetVisible(any && HasActiveStudyCondition(row["SIDENT"].Text()));
  f.LDatSchr.SetVisible(!row["SDS"].IsNull());
  const bool taken = any && f.MayWrite("SDDIPLODEBRAN") && !study["SDDIPLODEBRAN"].IsNull();
  SetVisible({ f.LSDDiplOdebran, f.EditSDDiplOdebran }, taken);

  const QString kind = row["SDRUH"].Text().left(1);
  // The string lists the kinds without state exams: "N" is not in it, so the box shows, while "C"
  // hides it. An empty SDRUH hides it too, because contains() finds an empty string in any text.
  const bool stateExams = any && !QString("12456789CIOPRUVZ").contains(kind),
             allowed = any && study["SSMIPOSLSZ"].AsFlag();
  SetVisible({ f.gbSmiPoslSZ, f.bSmiPoslSZ }, stateExams);
  f.chbSmiPoslSZ.SetChecked(allowed);
  f.LidSmiPoslSZ.SetVisible(stateExams && allowed);
}

void TakeRulesOfListedStudy() {
  Dataset& row = FStudent->QStudVyber;
  const auto text = [&](const char* column) { return row[column].Text(); };
  TakeFaculty(*FStudent, row["SFAK"].IsNull() ? CurrentFaculty : text("SFAK"));
  StudyFaculty2 = text("SFAK2");
  // Must follow TakeFaculty, since it asks about the StudyFaculty set there.
  StudyLanguage = Settings().EnglishLetterFaculties.Contains(StudyFaculty) && text("SVYJAZYK") == "ENG" ? "ENG" : "";
  LoadProgrammeRepeatLimits(text("SFID"));
}

void SStudVyberDataChange() {
  TFStudent& f = *FStudent;
  Dataset& row = f.QStudVyber;
  // During an edit the window stays with the edited study, whatever row the list moves to.
  if (f.QStud1.Editing()) return;
  PostPendingExamEdit();  // while the window still shows the study that it belongs to
  if (!row.Active()) return f.QStud1.Close();
  const FollowedRow followed(row);
  TakeRulesOfListedStudy();
  const bool degree = IsBachelorOrMaster(row["SDRUH"].Text());
  f.TSCvyslSZ.SetVisible(Settings().StateExamResultFaculties.Contains(StudyFaculty) && degree &&
                         (!AtUniversity() || row["SKREDITNI"].AsFlag()));

  // The study record moves first, because ShowWarnings reads its fields.
  SynchronizeDetailDataset(f.QStud1, "SIDENT");
  FollowInTab(f, ActiveTab(f));
  ShowFindings(f);
  ShowSpecialNeedsText();
  ShowWarnings(f, row);
  ShowDoctoralPlanState();
  f.edOdmenaMaxDo.SetText("");
  const bool ended = IsEnded(row["SSTAV"].Text());
  for (TMenuItem* letter : f.mniPsemnosti1.Items()) {  // what was made for others leaves all the same
    if (letter->Hint == "ROZUKS") letter->SetEnabled(!ended);
  }
  StudyFollower::Tell(StudyEvent::Row);
}

// ---- another tab

static void FocusFirst(std::initializer_list<TControl*> controls) {
  for (TControl* control : controls) {
    if (!control->CanFocus()) continue;
    control->SetFocus();
    return;
  }
}

void SNotesChange(TComponent*) {
  TFStudent& f = *FStudent;
  static TTabSheet* before = nullptr;
  const Tab tab = ActiveTab(f);
  f.EBarva.SetGround(tab.Strip);
  f.pLegVyber.SetVisible(&tab.Sheet == &f.TSVyber);
  // Remembered before the test of visibility, so that a change made while the window is hidden
  // still counts as the tab left next time.
  TTabSheet* left = std::exchange(before, &tab.Sheet);
  if (!f.Visible()) return;
  FollowPage();
  // The exam edit is posted before FollowInTab can synchronize QZkous to another study.
  if (f.QZkous.Editing()) PostPendingExamEdit();
  if (left == &f.TSZkousky && !f.Editing()) ApplyTagRights(f, 1);
  if (&tab.Sheet == &f.TSZkousky) ApplyTagRights(f, 0);
  FollowInTab(f, tab);
  if (&tab.Sheet == &f.TSPoplatky) ShowFeeErrorIndicator();
  if (&tab.Sheet == &f.TSInfo) {
    ShowFindings(f);
    ShowSpecialNeedsText();
  }
  // Outside an edit these controls keep their state; during one they follow the kind in the edit
  // field, "R..." showing them.
  if (&tab.Sheet == &f.TSStudium && f.QStud1.Editing()) {
    const bool rigorous = f.EditSDRUH.Text().startsWith('R');
    SetVisible({ f.cbSKonecRigo, f.LSKonecRigo, f.chbSNeVedouciRigo }, rigorous);
  }
  if (tab.Focus) FocusFirst({ tab.Focus });
  if (&tab.Sheet == &f.TSZkousky) FocusExamGrid();
  if (&tab.Sheet == &f.TSSkola) FocusFirst({ &f.EditSROKP, &f.EditSDSTUPR, &f.EditSFINANCE });
  StudyFollower::Tell(StudyEvent::Tab);
  if (!f.QStud1.Editing()) RefreshCodeListCombos();
}

// ---- the refresh command

void MObnovaClick(TComponent*) {
  TFStudent& f = *FStudent;
  if (f.Editing()) return RefreshStudentList();  // which waits for the end of the edit
  const Tab tab = ActiveTab(f);
  const auto current = [](Dataset& rows, const char* key) {
    return rows.Active() && !rows.Empty() ? rows[key].AsInt() : 0;
  };
  // Tabs without a dataset read the study record and the list again. tsVyzva and tsPisemnosti
  // match no branch, so for them only the followers are told.
  if (!tab.Data && &tab.Sheet != &f.tsVyzva && &tab.Sheet != &f.tsPisemnosti) {
    f.QStud1.Close();
    RefreshStudentList();
    if (!PersonState.NewStudyPersonPending) CloseShownPerson();
  } else if (&tab.Sheet == &f.TSZkousky) {
    Dataset& exams = f.QZkous;
    const auto text = [&](const char* column) {
      return exams.Active() && !exams.Empty() ? exams[column].Text() : QString();
    };
    OpenExamsQuery(text("ZSKR"), text("ZSEM"), text("ZMARX"));
  } else if (&tab.Sheet == &f.TSPrubeh) {
    ShowStudyHistoryAt(current(HistoryEditor().QHist, "HID"));
  } else if (&tab.Sheet == &f.tsPriloha) {
    OpenAttachmentsQuery(f.CurrentKey().toInt(), current(f.QPriloha, "UPPID"));
  } else if (tab.Data) {
    // The place is taken before Close, while there is still a current row. Tabs that come here
    // need a RowKey; the three datasets without one have their own branches above.
    KeptPlace place(*tab.Data, tab.RowKey);
    tab.Data->Close();
    tab.Data->Open();
    place.Return();
  }
  StudyFollower::Tell(StudyEvent::Refresh);
}

static const StudentCommands commands([](TFStudent& f) {
  f.SStudVyber.OnDataChange = [](Field*) { SStudVyberDataChange(); };
  f.SNotes.OnChange = SNotesChange;
  f.MObnova.OnClick = f.TObnova.OnClick = MObnovaClick;
});
