/*
 * Reopens the queries behind the tabs when they no longer match the listed study or their filter,
 * and leaves the others as they are. SynchronizeDetailDataset finds the dataset in the table that
 * Details builds, closes it and calls its Open function, which builds the statement first and then
 * runs it. Two datasets take their own way: the study record goes through ReloadCurrentStudy, and
 * the consolidated fees follow the current fee instead of the study. Opening the study record also
 * resets the shared ExamCheckSettings, so those choices start from the row just read.
 */
#include "programs/student/window/study_datasets.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/checks/check_settings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/mail/email_list.h"
#include "domain/filters/filter_slots.h"
#include "platform/house.h"
#include "platform/ui/screen.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/record/history_editor.h"
#include "programs/student/record/study_post.h"
#include "programs/student/record/study_row_events.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_header.h"
#include "programs/student/window/study_header_indicators.h"
#include "programs/student/window/study_tabs.h"
#include "programs/student/window/window_rights.h"
#include "shell/icon_message_windows.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/role_reach.h"

// ---- the study record

static int ListedStudy() {
  // Gives -1 when the list is closed or empty. ShownKey gives the same for a closed dataset, so
  // without a listed study a closed dataset does not count as showing another one.
  Dataset& list = FStudent->QStudVyber;
  return list.Active() && !list.Empty() ? list["SIDENT"].AsInt() : -1;
}

static void ShowEnrolmentYears(TFStudent& f) {
  const int year = StudyFacultyParams.pmAktSkr;
  const QString state = f.QStud1["SSTAV"].Text(), studied = f.QStud1["SSKR"].Text();
  // With pmAktSkr 2023 and SSKR 2024 the labels read "do 2024/2025" and "do 2025/2026"; with SSKR
  // 2023, or no state, they start at "do 2023/2024". A study further ahead still moves them by one
  // year only.
  const int first = !state.isEmpty() && studied.toInt() > year ? year + 1 : year;  // the study is ahead of its faculty
  const auto until = [](int from) { return QString("do %1/%2").arg(from).arg(from + 1); };
  f.LSDZapis.SetText(until(first));
  f.LSDNZapis.SetText(until(first + 1));
}

// Starts from SROC, or SNROC where that is empty, and compares the study's own academic year SSKR
// with the asked one. An earlier year gives one less, but at least 1; a later one gives SNROC if
// SROC is filled too, else one more. The distance in years does not count: two years back also
// subtracts just one. Texts that are not numbers fall back to the default of their branch.
int YearOfNewExams(Dataset& study, int academicYear) {
  const auto number = [](const QString& text, int otherwise) {
    bool ok = false;
    const int value = text.trimmed().toInt(&ok);
    return ok ? value : otherwise;
  };
  const QString now = study["SROC"].Text(), next = study["SNROC"].Text(), present = now.isEmpty() ? next : now;
  const int studied = number(study["SSKR"].Text(), StudyFacultyParams.pmAktSkr);
  if (studied == academicYear) return number(present, 1);
  if (academicYear < studied) return std::max(1, number(present, 2) - 1);
  if (now.isEmpty()) return number(next, 0) + 1;
  if (!next.isEmpty()) return number(next, 1);
  // With SROC 3, no SNROC and MAXROC 3, the sum 4 is cut to 3. An empty MAXROC converts to 0 and
  // means no upper limit.
  const int following = number(now, 0) + 1, highest = GetFdoparamColumnById("MAXROC", study["SFID"].Text()).toInt();
  return highest > 0 ? std::min(following, highest) : following;  // who studies longer stays in the last one
}

// Whoever enrols a pile into another year than the faculty's, or recognises it for another reason, is asked for them
// again: they would hold for the first study only.
static void SetUpNewExams(TFStudent& f) {
  // The exchange reads OnlyHere and clears it in one step, so Vim is dropped once and only if it
  // was meant for a single study. ROK has to be set before Rocnik, which is computed from it.
  if (std::exchange(ExamCheckSettings.OnlyHere, false)) ExamCheckSettings.Vim = false;
  ExamCheckSettings.ROK = StudyFacultyParams.pmNoveZkSkr;
  ExamCheckSettings.Rocnik = YearOfNewExams(f.QStud1, ExamCheckSettings.ROK);
  ExamCheckSettings.UDuvod = "V";
  ShowExamSettingsLabel({ ExamCheckSettings.ROK, ExamCheckSettings.Rocnik, ExamCheckSettings.ZadostiWQZ });
  f.LUDuvod.SetText(GetCodeName("UDUVOD", "V"));
}

void ShowExamSettingsLabel(const NewExamTarget& target) {
  const bool requests = target.RequestsOnly && AtInstallation(Settings().InstallationC);
  FStudent->LZkKam.SetText(QString("%1 ročník %2").arg(target.Year).arg(target.YearOfStudy) +
                           (requests ? " ŽÁDOSTI" : ""));
}

// The lines are cleared before the query runs, so a failure or a missing result leaves none
// instead of those of the previous study. The left join keeps a result whose TERMIN has no row in
// KTERMIN.
void LoadLastCheckResult(int sident) {
  Query& result = FStudent->qKontrVysl;
  result.Close();
  result.SetSql(
      "select K.*, T.NAZEV from KONTRVYSL K left join KTERMIN T on T.KOD = K.TERMIN where K.SIDENT = :SIDENT");
  result.Params["SIDENT"].Value = sident;
  LastCheckResultLines.clear();
  if (!ExecQuery(result) || result.Empty() || result["VYSLEDEK"].IsNull()) return;
  LastCheckResultLines = result["VYSLEDEK"].Text().remove('\r').split('\n');
}

// The order matters: the labels and the exam settings at the end are computed from the row read in
// the block. If the query fails, the function returns early and they keep their former values.
void OpenStudyRecord() {
  TFStudent& f = *FStudent;
  {
    const Dataset::Hold hold(f.QStud1);
    f.QStud1.Close();
    f.QStud1.SetSql("select * from STUDIUM");
    f.QStud1.Params.clear();
    AddIdWhere(tbSTUDIUM, f.QStud1, { ListedStudy() });
    if (!ExecQuery(f.QStud1)) return;
    ApplyFieldGroupTags(f.QStud1, f.StudyFieldGroups);
  }
  SetUpStudyFieldsOnce();
  ShowChangeDateEdits(false, false);
  LoadLastCheckResult(ListedStudy());
  ShowEnrolmentYears(f);
  SetUpNewExams(f);
}

void ReloadCurrentStudy() {
  OpenStudyRecord();
  // The errors are counted only while the fees tab is in front, which spares a query on other
  // tabs.
  if (FStudent->SNotes.ActivePage() == &FStudent->TSPoplatky) ShowFeeErrorIndicator();
  ShowStudyHeader();
}

// What a request leads to depends on its result, and one command goes through all of them.
static void ReadRequestsAgain(TFStudent& f) {
  if (f.SNotes.ActivePage() != &f.TSPrezkumy || !f.QSP.Active() || f.QSP.Empty()) return;
  // The ID is remembered because the refresh may leave the cursor on another row. If the request
  // is gone, the throw also ends ReadChangedStudy before it compares the study.
  const QString request = f.QSP["ID"].Text();
  {
    const Dataset::Hold hold(f.QSP);
    f.QSP.Refresh();
  }
  if (!f.QSP.Locate({ "ID" }, { request })) throw Error("Žádost mezitím smazal jiný uživatel.");
}

void ReadChangedStudy() {
  if (HostMainWindow != FStudent) return;
  Dataset& study = FStudent->QStud1;
  // A row being edited is left alone, since a refresh would interfere with the user's unsaved
  // input.
  if (!study.Active() || study.Empty() || study.Editing()) return;
  ReadRequestsAgain(*FStudent);
  QueryRows now = Rows("select * from STUDIUM where SIDENT = :STUDY", { { "STUDY", study["SIDENT"].Value() } });
  if (now.Empty() || !IsChanged(study, now)) return;
  // Must be computed from the old row, before the refresh. If Rocnik still equals it, the user has
  // kept the proposal and it may follow the new data: for SSKR equal to ROK, a proposed 2 becomes
  // 3 when SROC changes from 2 to 3, but a chosen 1 stays.
  const int yearBefore = YearOfNewExams(study, ExamCheckSettings.ROK);
  {
    const Dataset::Hold hold(study);
    study.Refresh();
  }
  ShowStudyHeader();
  ShowEnrolmentYears(*FStudent);
  if (ExamCheckSettings.Rocnik != yearBefore) return;  // else the user has chosen another one
  ExamCheckSettings.Rocnik = YearOfNewExams(study, ExamCheckSettings.ROK);
  ShowExamSettingsLabel({ ExamCheckSettings.ROK, ExamCheckSettings.Rocnik, ExamCheckSettings.ZadostiWQZ });
}

// ---- examinations, history

bool PostPendingExamEdit() {
  Dataset& exams = FStudent->QZkous;
  try {
    exams.Post();
    return true;
  } catch (const Error& error) {
    // Cancelling ends the refused edit, so the caller can go on and close the dataset.
    exams.Cancel();
    ShowMsg("Chyba: " + error.Text);
    return false;
  }
}

static void OpenExams(TFStudent& f) {
  // Without the right to read, the dataset stays closed and the labels and buttons below are not
  // touched.
  if (!CurrentRights.MayRead(tbZKOUS)) return;
  f.LBzkousky.SetItems({});
  OpenExamsQuery(QString::number(StudyFacultyParams.pmAktSkr));
  f.LzkousF.SetText(GetFilterCaptionWithRights(tbZKOUS));
  f.LzkousT.SetText(GetSortCaption(tbZKOUS));
  const bool any = f.QZkous.Active() && !f.QZkous.Empty();
  SetEnabled({ f.bTerminZk, f.bTerminZkHist, f.bZapisZkHist, f.bRLHist, f.bPov1, f.bZkPDFSylabus }, any);
}

void OpenHistoryQuery() {
  try {
    HistoryEditor().QHist.Open();
  } catch (const Error& error) {
    ShowMsg("Chyba při otevírání dotazu na průběh studia: " + error.Text);
  }
}

// After a save the cursor stands on the last row that it wrote, else on the first row of today.
static void GoToTodaysHistory(Dataset& history) {
  if (!history.Active()) return;
  // Taken and cleared at once, so a later call goes by the date again instead of returning to the
  // saved row.
  const int written = std::exchange(LastHistoryRow, 0);
  if (written > 0 && history.Locate({ "HID" }, { QString::number(written) })) return;
  const QDate today = Clock().date();
  for (int row = 0; row < history.Count(); ++row) {
    const Dataset::RowScope scope(history, row);
    // Takes the first row dated today or later: with rows of 1, 5 and 9 May, today being 4 May,
    // the cursor goes to 5 May. If all are earlier, the first row is taken.
    if (history["HDT"].AsDay() >= today) return history.GoTo(row);
  }
  history.First();
}

// ---- theses, publications, fees

bool CountPublications(int sident, int limit) {
  // A failed count is treated as 0. With a limit of 5, five publications give false and six give
  // true.
  return CountRows("PUBLIKACE", { "PUSIDENT = :STUDY and PUTISK = 'T'", { { "STUDY", sident } } }).value_or(0) > limit;
}

static void OpenPublications(TFStudent& f) {
  BuildPublicationsQuery();
  f.qPublik.Open();
  f.LPubTisk.SetVisible(CountPublications(ListedStudy(), StudyFacultyParams.pmPubTisk));
}

void ShowFeeErrorIndicator() {
  TFStudent& f = *FStudent;
  const std::optional<int> errors = CountRows("POPCHYBY", { "IDSTUD = :STUDY", { { "STUDY", ListedStudy() } } });
  // If the count fails, the panel keeps its colour, and the button below follows that earlier
  // finding.
  if (errors) f.PPoplatky.SetGround(*errors ? clRed : clBtnFace);
  const bool red = f.PPoplatky.Ground() == clRed;
  f.BError.SetVisible(red);
  if (red) f.BError.SetEnabled(true);
}

static void OpenConsolidatedFees(TFStudent& f) {
  // 0 stands for no current fee, so an empty fee list also has a key that can be remembered and
  // compared.
  const int fee = f.qPopS.Active() && !f.qPopS.Empty() ? f.qPopS["ID"].AsInt() : 0;
  if (f.ShownConsolidationFee == fee && f.orqryQPopSXKonsol.Active()) return;
  f.orqryQPopSXKonsol.Close();
  BuildConsolidatedFeesQuery();
  f.orqryQPopSXKonsol.Open();
  f.ShownConsolidationFee = fee;
}

static void OpenFees(TFStudent& f) {
  BuildFeesQuery();
  f.qPopS.Open();
  // Differs from the 0 of an empty fee list, so the consolidated fees are read again even when the
  // current fee has the same ID as before.
  f.ShownConsolidationFee = -1;
  OpenConsolidatedFees(f);
}

// ---- e-mails

static void ShowEmailFiles(TFStudent& f) { OpenEmailFiles(f.QEmailFiles, f.QEmaily); }

static void OpenEmails(TFStudent& f) {
  BuildEmailsQuery();
  try {
    f.QEmaily.Open();
  } catch (const DbError& error) {
    // The message quotes up to 100 characters of the statement from the place of the error; a
    // negative offset is quoted from the start.
    ShowError(error.Text + QString("Poblíž pozice %1 \"%2...\"")
                               .arg(error.Offset)
                               .arg(f.QEmaily.SqlText().mid(std::max(0, error.Offset), 100)));
  }
}

// ---- the register of students

void OpenSimsQuery() { ExecQuery(FStudent->QSIMS, { .Caption = "Chyba při otevírání dotazu na data SIMS" }); }

// ---- all of them

namespace {
// Open is a plain function pointer, so the lambdas in the table cannot capture anything and get
// the window as their argument.
struct Detail {
  Dataset& Data;
  tCo Filter;
  void (*Open)(TFStudent& f);
  bool Always = false;  // not only when another study or filter is due
};
}  // namespace

static std::vector<Detail> Details(TFStudent& f) {
  return {
    { f.QZkous, tbZKOUS, OpenExams },
    { HistoryEditor().QHist, tbHIST,
      [](TFStudent&) {
        BuildHistoryQuery();
        OpenHistoryQuery();
      } },
    { f.QDiplS, tbDIPL,
      [](TFStudent& window) {
        BuildThesesQuery();
        window.QDiplS.Open();
      } },
    { f.qPublik, tbPUBLIKACE, OpenPublications },
    { f.qPopS, tbPOPLATKY, OpenFees },
    { f.QSIMS, tbNic,
      [](TFStudent&) {
        BuildSimsQuery();
        OpenSimsQuery();
      },
      true },
    { f.QSP, tbSPREZKUMY,
      [](TFStudent& window) {
        BuildRequestsQuery();
        ExecQuery(window.QSP, { .Caption = "Nepovedlo se načíst žádosti" });
      } },
    { f.QTSZ, tbSZZKOUS,
      [](TFStudent& window) {
        BuildStateExamConditionsQuery();
        window.QTSZ.Open();
      },
      true },
    { f.QPriloha, tbUPPRILOHA, [](TFStudent&) { OpenAttachmentsQuery(ListedStudy()); } },
    { f.QEmaily, tbNic, OpenEmails },
  };
}

static int ShownKey(Dataset& dataset, const QString& keyField) {
  return dataset.Active() ? dataset[keyField].AsInt() : -1;
}

void SynchronizeDetailDataset(Dataset& dataset, const QString& keyField) {
  TFStudent& f = *FStudent;
  if (&dataset == &f.orqryQPopSXKonsol) return OpenConsolidatedFees(f);
  const bool another = ShownKey(dataset, keyField) != ListedStudy();
  if (&dataset == &f.QStud1 && dataset.Editing()) return;
  if (&dataset == &f.QStud1) return another || !dataset.Active() ? ReloadCurrentStudy() : ShowStudyHeader();
  for (const Detail& detail : Details(f)) {
    if (&detail.Data != &dataset) continue;
    // Points into CurrentFilters itself, so the flag can be cleared below. Tables outside the
    // filterable range have no flag and give null.
    bool* const filterChanged =
        detail.Filter < FilterableTables ? &CurrentFilters[size_t(detail.Filter)].Zmeneno : nullptr;
    if (detail.Always || another || (filterChanged && *filterChanged)) {
      // Has to come before Close, while the edit can still be saved. A refusal does not stop the
      // change of study.
      if (&dataset == &f.QZkous) PostPendingExamEdit();
      const Dataset::Hold hold(dataset);
      dataset.Close();
      // Cleared before opening. Should Open throw, the closed dataset still differs from the
      // listed study, and the next call tries again.
      if (filterChanged) *filterChanged = false;
      detail.Open(f);
    }
    // Runs even if nothing was reopened, so every call places the history cursor anew.
    if (&dataset == &HistoryEditor().QHist) GoToTodaysHistory(dataset);
  }
}

static const StudentCommands commands([](TFStudent& f) {
  f.SHist.Attach(&HistoryEditor().QHist);
  f.dsPriloha.OnDataChange = [](Field*) { EnableAttachmentButtons(); };
  f.SEmaily.OnDataChange = [&f](Field*) { ShowEmailFiles(f); };
});
