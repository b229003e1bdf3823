// What the tab "Podmínky SZ" does for one study, for all listed ones: the conditions of the state examination are
// computed anew, and the parts whose conditions are met are enrolled.
#include "common/sql/statements.h"
#include "common/text/text_file_output.h"
#include "domain/checks/check_settings.h"
#include "domain/checks/enrolment_subjects.h"
#include "domain/rules/exam_conditions.h"
#include "domain/rules/study_codes.h"
#include "platform/ui/screen.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/exams/exam_records.h"
#include "programs/student/exams/missed_semesters.h"
#include "programs/student/exams/state_exam_enrolment.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"

namespace {

// One batch as Run carries it out. Step is called once for each study the walk reaches and adds
// its lines to the common protocol. It has to be given: calling an empty std::function throws.
// MoreCounts may be left out, since its default adds nothing to the counts.
struct StateExamBatch {
  QString Caption = {};
  int ProtocolKind = 0;  // see TextFileOutput
  std::function<void(Dataset& listed, QStringList& protocol)> Step = {};
  std::function<QString()> MoreCounts = [] { return QString(); };
};

}  // namespace

static QString FullName(Dataset& listed) { return listed["SPRIJMENI"].Text() + " " + listed["SJMENO"].Text(); }

// The progress window keeps the outcome until the user has read it.
static void ShowOutcome(TFPokrok& progress, const QString& text) {
  progress.LCoDelam.SetText(text);
  progress.BCancel.SetEnabled(false);
  // The button has to be enabled before the loop below, which goes on only while the window is
  // visible and the button enabled; otherwise the outcome would vanish at once.
  progress.BZmiz.SetEnabled(true);
  progress.BZmiz.SetFocus();
  while (progress.Visible() && progress.BZmiz.Enabled()) WaitForMessages();
}

static void Run(const StateExamBatch& batch) {
  TFStudent& f = *FStudent;
  f.ShowListTab();
  // The walk moves the current study, so the user's own is remembered first and found again by the
  // refresh at the end.
  const int current = f.CurrentKey().toInt(), total = f.QStudVyber.Count();
  int done = 0;
  // It captures by reference, so each call shows the numbers of that moment.
  const auto counts = [&] {
    return QString("Studentů - ve výběru: %1, zpracováno: %2").arg(total).arg(done) + batch.MoreCounts();
  };
  const MainWindowLock lock;
  TFPokrok& progress = TFPokrok::The();
  if (!progress.WaitForStart(batch.Caption, counts(), OnListed("&Projít"))) return;
  // Set only after the start was confirmed; from here on the window is closed on every way out, an
  // exception included.
  const auto close = qScopeGuard([&] { progress.Close(); });

  QStringList protocol;
  // A fault in one study does not end the walk: it is collected and joins the protocol afterwards.
  // Closing the progress window counts as an interruption, just as the button does.
  const ListWalk walk{ .StopAtFault = false,
                       .InTransaction = false,
                       .Followed = true,
                       .Name = NameOfListedStudent,
                       .Interrupted = [&] { return !progress.Visible() || progress.Interrupted(); } };
  const WalkEnd end = WalkList(f.QStudVyber, walk, [&](Dataset& listed) {
    batch.Step(listed, protocol);
    // Counted after the step, so a study whose step throws is missing: 50 listed with 2 faults end
    // at 48.
    ++done;
    progress.LCoDelam.SetText(counts());
  });
  protocol += end.Faults;
  f.QStud1.Close();
  RefreshStudentList({ .Sident = current });
  if (!protocol.isEmpty()) SaveListToTextFile(protocol, { .Kind = batch.ProtocolKind, .Cut250 = true });
  ShowOutcome(progress, end.Why == WalkEnd::Finished ? QString("HOTOVO") : "PŘERUŠENO\r\n" + counts());
}

static bool MayTakeAllParts() {
  // It reads the current study, not the listed row, so it is right only while the walk keeps the
  // two together. An empty column means no.
  return Value("select SSMIPOSLSZ from STUDIUM where SIDENT = :STUDY", { { "STUDY", FStudent->CurrentKey().toInt() } })
             .toString() == "A";
}

// The dean may have allowed it to somebody whose conditions are not met: who loses it stands above the protocol.
static void RecomputeConditions(const QString& who, QStringList& protocol) {
  // The permission must be read before the recomputation, which may take it away. The protocol is
  // that of the whole batch, so a loser goes above all earlier studies, and the last one stands
  // first.
  const bool allowed = MayTakeAllParts();
  PrepocetPodminekSZ(&protocol, who + ": ");
  if (allowed && !MayTakeAllParts())
    protocol.prepend(who + ": už nesmí složit všechny (zbývající) části SZ. Povolení dané ručně je třeba zadat znovu.");
}

static void MHromStudPrepocetLhutSZClick(TComponent*) {
  if (!HasListedStudies("Není co počítat")) return;
  Run({ .Caption = "Přepočet podmínek splnění SZ...",
        .ProtocolKind = 3,
        .Step = [](Dataset& listed, QStringList& protocol) {
          RecomputeConditions(FullName(listed) + " [" + listed["SIDENT"].Text() + "]", protocol);
          // The empty line parts the studies from each other.
          protocol << QString();
        } });
}

// A teacher may have corrected a result on the web since they were computed.
static bool AreConditionsOutdated(int study) {
  // The minimum of no rows is null, so null means that nothing has changed since the conditions
  // were computed.
  return !Value("select min(ZPOVINN) from ZKOUS where ZIDENT = :STUDY and " +
                    LostAfter("(select max(DT) from SZZKOUS where SID = :STUDY)"),
                { { "STUDY", study } }, "Nepodařilo se zjistit, zda podmínky SZ ještě platí")
              .isNull();
}

static void MHromStudZapisSZClick(TComponent*) {
  if (!HasListedStudies("Není komu zapisovat!")) return;
  if (!AskYesNo(
          "Opravdu zapsat všem studentům ve filtru do zkoušek nezapsané SZ u existujících záznamů o splnění podmínek SZ",
          true))
    return;
  const int year = ExamCheckSettings.ROK;
  int semester = 0, enrolled = 0;
  // Any answer but 1 or 2 brings the question again, because the enrolment needs one definite
  // semester.
  while (semester != 1 && semester != 2) {
    semester = AskEnrolSemester({ .FirstLine = "Kam zapsat SZ,",
                                  .SecondLine = "které lze zapsat do zimy i do léta",
                                  .Proposed = DueSemester(year),
                                  .BothAllowed = false });
  }
  // It lives outside the step, so one object serves all studies of the batch.
  DeletedSubjects deleted;
  const auto enrol = [&](Dataset& listed, QStringList& protocol) {
    const QString who = FullName(listed) + ", " + listed["SOBOR"].Text() + " [" + listed["SIDENT"].Text() + "]";
    if (IsEnded(FStudent->QStud1["SSTAV"].AsLetter())) {
      protocol << who + ": zanechal nebo absolvoval";
      return;
    }
    Dataset& study = FStudent->QStud1;
    if (IsAwayAllYear(study["SSTAV"].Text(), study["SDSTAV"].AsDay(), study["SDOSTAV"].AsDay(), year)) {
      protocol << who + ": přerušené studium";
      return;
    }
    // This has to come before the enrolment, which goes by the computed conditions.
    if (AreConditionsOutdated(listed["SIDENT"].AsInt())) RecomputeConditions(who, protocol);
    QStringList written, problems;
    // The enrolment calls this with subjects, and those returned are left out. They are noted as
    // problems too, so the study gets into the protocol even if all else went well.
    const auto leaveOut = [&](const QStringList& subjects) {
      const QStringList stay = deleted.StayDeleted({ listed["SIDENT"].AsInt(), who, year }, subjects);
      if (!stay.isEmpty()) problems << "vyřazeno: předměty, které mu/jí byly smazány: " + stay.join(' ');
      return stay;
    };
    // The step to this study has set the faculty's year again, and the user may have chosen another one.
    ExamCheckSettings.ROK = year;
    ExamCheckSettings.Rocnik = YearOfNewExams(study, year);
    const bool worked =
        ZapisZkouskySZ({ .Semester = semester, .Written = &written, .Errors = &problems, .LeftOut = leaveOut });
    // Students are counted, not subjects: three parts written for one of them add 1.
    if (!written.isEmpty()) ++enrolled;
    // A study without trouble leaves no line. After a failure without a message at least the name
    // is there.
    if (!worked || !problems.isEmpty()) protocol << who << problems << QString();
  };
  // The text is made anew at each call, so the number enrolled grows during the walk; the year
  // 2026 is shown as 2026/2027.
  Run({ .Caption = "Zápis předmětů SZ...", .ProtocolKind = 1, .Step = enrol, .MoreCounts = [&] {
         return QString("\r\n něco zapsáno: %1\r\n do akad. roku %2/%3").arg(enrolled).arg(year).arg(year + 1);
       } });
}

static const StudentCommands commands([](TFStudent& f) {
  f.MHromStudPrepocetLhutSZ.OnClick = MHromStudPrepocetLhutSZClick;
  f.MHromStudZapisSZ.OnClick = MHromStudZapisSZClick;
});
