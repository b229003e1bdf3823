/*
 * Runs the checks of study obligations and prerequisites from the main window, for the current
 * study or for the whole list, and sets where examinations go. The check handlers share one order:
 * make sure there is a study, store an examination still being typed, run the check, then reload
 * what it may have changed. The runs over the list go through WalkStudies, which reads the plans
 * once, shows the progress and reports the faults at the end. The commands are attached to menus
 * and buttons at the bottom.
 */
#include "programs/student/checks/check_commands.h"

#include "common/text/text_file_output.h"
#include "common/text/text_functions.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/checks/check_results.h"
#include "domain/checks/requisites.h"
#include "domain/codelists/code_list_metadata.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/exams/exam_tab_rules.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_tabs.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"

// Handlers ask this before they read a field of the list, which may be closed or have no rows.
static bool HasStudies() { return FStudent->QStudVyber.Active() && !FStudent->QStudVyber.Empty(); }
static QString NameOf(Dataset& study) { return study["SJMENO"].Text() + " " + study["SPRIJMENI"].Text(); }
static QString NameAndNumberOf(Dataset& study) { return NameOf(study) + " (" + study["SIDENT"].Text() + ")"; }

// Returns false when the dialog was not confirmed, and then label, plan and table stay as they
// were. The argument is passed on as Force.
bool KamZkousky(bool always) {
  TFStudent& f = *FStudent;
  SettingsRequest request{ .Force = always,
                           .BySemester = Settings().SemesterTermFaculties.Contains(StudyFaculty),
                           .ShowChecks = f.TKontrola.Enabled(),
                           .ShowTimetable = f.TZkRozvSt.Visible() || (f.MZapisRL.Visible() && f.MZapisRL.Enabled()) };
  // The year of study can be worked out only from a study, so without one the request goes without
  // this function.
  if (HasStudies()) request.YearOfStudy = [&f](int year) { return YearOfNewExams(f.QStud1, year); };
  if (!AskExamCheckSettings(request)) return false;
  ShowExamSettingsLabel({ ExamCheckSettings.ROK, ExamCheckSettings.Rocnik, ExamCheckSettings.ZadostiWQZ });
  f.LUDuvod.SetText(GetCodeName("UDUVOD", ExamCheckSettings.UDuvod));
  // The plan is remembered together with its kinds of obligations, so both must change together.
  // Without a study the plan is empty.
  f.LastExamPlan = HasStudies() ? f.QStudVyber["SPLAN"].Text() : QString();
  LoadPlanObligationKinds(f.LastExamPlan);
  f.GZkous.Repaint();
  return true;
}

// A check may have recomputed the fulfilment of examinations, and has stored its protocol.
static void ShowWhatChecksChanged() {
  // The last result is read anew for the current study, even after a run over the whole list; the
  // examinations only if their dataset is open.
  LoadLastCheckResult(FStudent->QStudVyber["SIDENT"].AsInt());
  if (FStudent->QZkous.Active()) SynchronizeDetailDataset(FStudent->QZkous, "ZIDENT");
}

// The checks read the database, so a result that is still being typed is stored first.
static bool SettleExams() { return !FStudent->QZkous.Editing() || PostPendingExamEdit(); }

static void MStKontrolaClick(TComponent*) {
  if (!HasStudies() || !SettleExams()) return;
  Dataset& study = FStudent->QStudVyber;
  const StudyCheck check = CheckStudyObligations(LoadCheckedStudy(study["SIDENT"].AsInt()), NameOf(study));
  ShowWhatChecksChanged();
  // Without a verdict the reason is shown first, and the protocol follows in either case.
  if (!check.Verdict) ShowMsg(check.Failure);
  ShowCheckProtocol(check.Protocol);
}

static void BKontrVyslClick(TComponent*) {
  if (!LastCheckResultLines.isEmpty()) ShowLastCheckResult(LastCheckResultLines);
}

// Runs the step for every study of the list, with the plans read once, and then says whom it left out.
static void WalkStudies(const QString& caption, bool stopAtFault, const WalkStep& step) {
  QStringList notices;
  WalkEnd end;
  {
    // The catalogue lives in this inner block, so it outlasts the walk and is gone before its
    // notices are read below. It writes them into the list declared outside.
    const CatalogueReader catalogue(&notices);
    // The walk opens no transaction around a step. The caller chooses whether the first fault ends
    // the run.
    const ListWalk walk{ .Key = "SIDENT", .StopAtFault = stopAtFault, .InTransaction = false, .Name = NameAndNumberOf };
    TFPokrok::The().StartAtOnce(caption);
    end = WalkInProgressWindow(FStudent->QStudVyber, walk, step);
  }
  ShowErrorLines({ .Lines = notices + end.Faults, .Caption = "Zjištěné chyby" });
}

static void MHromTiskKontrClick(TComponent*) {
  if (!HasStudies() || !SettleExams()) return;
  if (!AskYesNo("Opravdu chcete spustit kontrolu? Máte správně nastavený filtr a \"Kam zkoušky\"", true)) return;
  QStringList protocol;
  WalkStudies("Kontrola plnění povinností", false, [&](Dataset& study) {
    const StudyCheck check = CheckStudyObligations(LoadCheckedStudy(study["SIDENT"].AsInt()), NameOf(study));
    // Added before the fault is thrown, so the file also has the protocol of a study whose check
    // failed.
    protocol << check.Protocol.Lines << QString(50, '-') << QString();
    // Turns a missing verdict into a fault of the walk. As this run does not stop at faults, the
    // next study follows and the reason is listed at the end.
    if (!check.Verdict) throw Error(check.Failure);
  });
  ShowWhatChecksChanged();
  if (protocol.isEmpty()) return;
  const FileChoice choice{ .DefaultExt = "txt",
                           .Filter = "Textový (*.txt)|*.TXT",
                           .Title = "Výběr souboru",
                           .FileName = "hromadne_kontroly.txt" };
  // Brings each line to exactly 250 characters: shorter ones are padded, longer ones are cut.
  for (QString& line : protocol) line = PadOrCut(line, 250);
  // Ends when the file is written, by the return inside, or when the user cancels the choice. A
  // failed write only asks for another file.
  while (const std::optional<QString> file = ChooseSaveFile(choice)) {  // a long run is not lost to a wrong folder
    try {
      return WriteTextFile(*file, protocol);
    } catch (const Error&) {
      ShowMsg("Nelze otevřít soubor " + *file);
    }
  }
}

static void TZkSplCelkClick(TComponent*) {
  if (!HasStudies() || !SettleExams()) return;
  // Recomputes the stored fulfilment as well, hence the reload before anything is shown.
  const Protocol broken =
      CheckPrerequisites({ .Study = FStudent->QStudVyber["SIDENT"].AsInt(), .Recompute = true }).Broken;
  ShowWhatChecksChanged();
  if (broken.Czech.isEmpty()) ShowMsg("Hotovo");
  ShowErrorLines({ .Lines = broken.Czech, .Caption = "Nesplněné rekvizity" });
}

// The papers of who has ended say what he had fulfilled then. Returns whom the user leaves as they are.
static std::set<int> AskAboutEnded() {
  // Holds the studies to be skipped. Suppose 12 have ended: "yes" empties the set and all are
  // recomputed, "no" returns the 12 keys. If none has ended, no question is asked.
  std::set<int> ended;
  ReadListed("select SIDENT from STUDIUM where SIDENT in (%1) and SSTAV in ('A', 'Z')",
             [&](Dataset& study) { ended.insert(study["SIDENT"].AsInt()); });
  const QString question = "Počet studií ve filtru, která už skončila: %1\r\n\r\nMá se plnění přepočítat i u nich";
  if (!ended.empty() && AskYesNo(question.arg(ended.size()), true)) ended.clear();
  return ended;
}

static void MHromZkSplCelkClick(TComponent*) {
  if (!HasStudies()) {
    ShowMsg("Není co přepočítat");
    return;
  }
  if (!SettleExams()) return;
  if (!AskYesNo("Opravdu chcete přepočítat celkové plnění zkoušek u všech vyfiltrovaných studentů", true)) return;
  // Asked before the walk starts, so that the run itself need not wait for an answer.
  const std::set<int> left = AskAboutEnded();
  FStudent->ShowListTab();
  // Unlike the bulk check of obligations, this run stops at the first fault.
  WalkStudies("Přepočet celkového plnění zkoušek", true, [&](Dataset& study) {
    const int key = study["SIDENT"].AsInt();
    // Thrown without a reason, since the user has just decided this himself.
    if (left.contains(key)) throw LeftOut{};
    // The broken prerequisites are not listed here; the call serves only to recompute the
    // fulfilment.
    CheckPrerequisites({ .Study = key, .Recompute = true });
  });
  ShowWhatChecksChanged();
}

// A menu item and its button share one handler, so both behave alike.
static const StudentCommands commands([](TFStudent& window) {
  window.MZkKam.OnClick = window.TZkKam.OnClick = [](TComponent*) { KamZkousky(true); };
  window.MStKontrola.OnClick = window.TKontrola.OnClick = MStKontrolaClick;
  window.BKontrVysl.OnClick = BKontrVyslClick;
  window.MHromTiskKontr.OnClick = MHromTiskKontrClick;
  window.TZkSplCelk.OnClick = TZkSplCelkClick;
  window.MHromZkSplCelk.OnClick = MHromZkSplCelkClick;
});
