/*
 * Enrols a student in the subjects of his state examination records in SZZKOUS and recomputes
 * whether their conditions are met. ZapisZkouskySZ handles all open records at once, while the
 * button for one record takes only the selected row of QTSZ. The functions work on the current
 * study of the student window and on the academic year in ExamCheckSettings. Where a caller passes
 * a list, messages are collected in it for a run over several studies.
 */
#include "programs/student/exams/state_exam_enrolment.h"

#include "common/sql/statements.h"
#include "domain/checks/check_settings.h"
#include "domain/checks/enrolment_subjects.h"
#include "domain/checks/exam_lines.h"
#include "domain/checks/small_groups.h"
#include "domain/checks/state_exam_terms.h"
#include "domain/rules/state_exam_recomputation.h"
#include "domain/rules/study_codes.h"
#include "domain/subjects/subject_names.h"
#include "programs/student/checks/check_commands.h"
#include "programs/student/exams/new_exams.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "shell/message_window.h"
#include "shell/text_list_window.h"

// The list is handed over to be changed in place, so the caller must test afterwards whether
// anything is left. Missing subjects are shown in any case, and also collected when there is a
// list.
static void DropUnknownSubjects(QStringList& lines, QStringList* errors) {
  const QString missing =
      ExpandAndValidateSubjects(lines, { .Year = ExamCheckSettings.ROK, .ExpandSmallGroups = true });
  if (missing.isEmpty()) return;
  ShowMsg("Nenalezené předměty: " + missing);
  if (errors) *errors << "Nenalezené předměty: " + missing;
}

static int SemesterOf(Dataset& subject) {
  // A text that is not a number gives 0, so it leads to the question just as any value other than
  // 1 and 2 does.
  const int begins = subject["VSEMZAC"].Text().toInt();
  if (begins == 1 || begins == 2) return begins;
  return AskEnrolSemester({ .FirstLine = "Kam zapsat předmět " + subject["POVINN"].Text() + ",",
                            .SecondLine = "které lze zapsat do zimy i do léta",
                            .Proposed = DueSemester(ExamCheckSettings.ROK),
                            .BothAllowed = false });
}

bool ZapisZkouskySZ(const StateExamEnrolment& enrolment) {
  // Takes subjects valid in the chosen year whose record is not fulfilled yet. An examination in
  // any year, not just this one, keeps a subject out.
  const QString sql = R"(
    select distinct p.POVINN, p.VSEMZAC
      from SZZKOUS s join POVINN p on p.POVINN = s.POVINN and :SKR between p.VPLATIOD and p.VPLATIDO
     where s.SID = :STUDY and s.SPLNIL is null
       and not exists (select 1 from ZKOUS where ZIDENT = s.SID and ZPOVINN = s.POVINN)
     order by p.POVINN)";
  const int study = FStudent->CurrentKey().toInt();
  const QVariantMap values{ { "STUDY", study }, { "SKR", QString::number(ExamCheckSettings.ROK) } };
  QStringList lines, subjects;
  QueryRows open = Rows(sql, values, "Chyba dotazu na terminy SZ: ");
  for (Dataset& subject : open) subjects << subject["POVINN"].Text();
  if (!subjects.isEmpty()) {
    for (const QString& other : StateExamSubjectsNotChosen(study, ExamCheckSettings.ROK, true))
      subjects.removeAll(other);
  }
  // The caller's function sees what is left by now and returns the codes to drop; without one
  // nothing more is removed.
  for (const QString& deleted : enrolment.LeftOut ? enrolment.LeftOut(subjects) : QStringList())
    subjects.removeAll(deleted);
  // A second pass over the same rows, as VSEMZAC is needed for the semester. Only subjects that
  // survived both removals get a line, so the user is not asked about the others.
  for (Dataset& subject : open) {
    if (!subjects.contains(subject["POVINN"].Text())) continue;
    // 0 means that each subject decides for itself, with a question where it can begin in either
    // semester.
    const int semester = enrolment.Semester != 0 ? enrolment.Semester : SemesterOf(subject);
    lines << WriteSelectionLine({ .Subject = subject["POVINN"].Text(), .Semester = semester });
  }
  DropUnknownSubjects(lines, enrolment.Errors);
  SynchronizeDetailDataset(FStudent->QZkous, "ZIDENT");
  if (!lines.isEmpty()) {
    return NaplnAPridejPredmety({ .Subjects = lines, .Written = enrolment.Written, .Findings = enrolment.Errors });
  }
  // Having nothing to enrol is no failure. The message appears only when the caller has not fixed
  // a semester.
  if (enrolment.Semester == 0) ShowMsg("Nenalezeny předměty splňující podmínky pro zápis.");
  return true;
}

static bool HasEnded() {
  // Reads the state from the database, not from the open list, which may be older.
  const QVariantMap study{ { "STUDY", FStudent->CurrentKey().toInt() } };
  return IsEnded(Value("select SSTAV from STUDIUM where SIDENT = :STUDY", study).toString());
}

// Without `lines` it asks first and shows the log in a window; with them it asks nothing and adds
// message and log to the list. A study that has ended and an answer of no both give false.
bool PrepocetPodminekSZ(QStringList* lines, const QString& prefix) {
  if (FStudent->CurrentKey().isEmpty()) return false;
  if (HasEnded()) {
    TellOrCollect(prefix + kStudyHasEnded, lines);
    return false;
  }
  if (!lines && !AskYesNo("Opravdu chcete studentovi překontrolovat všechny záznamy o splnění podmínek SZ", true))
    return false;
  const StateExamRecalculation result = RecalcStateExamConditions(FStudent->CurrentKey().toInt(), !lines);
  TellOrCollect(prefix + (result.Fulfilled ? "Přepočet úspěšný..." : "Přepočet neúspěšný: " + result.Message), lines);
  if (lines) {
    *lines << result.Log;
  } else {
    const QString caption = result.Fulfilled ? "Přepočet SZ/KLP" : "Chyby přepočtu SZ/KLP";
    ShowTextList({ .Lines = result.Log, .Caption = caption, .Width = 600, .Height = 400, .CloseMode = true });
  }
  return result.Fulfilled;
}

static bool MayEnrol(const QString& question) {
  Dataset& records = FStudent->QTSZ;
  if (HasEnded()) throw Error(kStudyHasEnded);
  // The order counts: the question comes only when there are records, and KamZkousky is called
  // only after a yes.
  return records.Active() && !records.Empty() && AskYesNo(question, true) && KamZkousky(false);
}

static void bZapsatSZClick(TComponent*) {
  if (!MayEnrol("Opravdu chcete zapsat studentovi zkoušky příslušející zvolené státnici")) return;
  QStringList subjects{ FStudent->QTSZ["POVINN"].Text() };
  const QVariantMap record{ { "STUDY", FStudent->QTSZ["SID"].Value() }, { "SUBJECT", subjects.first() } };
  // The row on the screen may be older than the table, so the record is looked up again before
  // anything is enrolled.
  if (Value("select count(*) from SZZKOUS where SID = :STUDY and POVINN = :SUBJECT", record).toInt() == 0)
    throw Error("Záznam o splnění podmínek mezitím smazal jiný uživatel.");
  SynchronizeDetailDataset(FStudent->QZkous, "ZIDENT");
  DropUnknownSubjects(subjects, nullptr);
  PridejZkouskyZeSeznamu(subjects);
}

static void bZapsatVseSZClick(TComponent*) {
  if (!MayEnrol(
          "Opravdu chcete studentovi zapsat VŠECHNY doposud nezapsané zkoušky u státnic, kde má záznam o splněných podmínkách SZ"))
    return;
  QStringList written;
  ZapisZkouskySZ({ .Written = &written });
  // The list of what was written decides, not the returned value, which is also true when there
  // was nothing to enrol.
  if (written.isEmpty()) return;
  // Sorted while the list still holds bare codes; the names are added afterwards.
  written.sort();
  for (QString& code : written) code += " - " + GetSubjectName(code, {}, ExamCheckSettings.ROK);
  ShowTextList({ .Lines = written, .Caption = "Zapsané předměty SZ", .Width = 500, .Height = 250, .CloseMode = true });
}

static const StudentCommands commands([](TFStudent& f) {
  f.bZapsatSZ.OnClick = bZapsatSZClick;
  f.bZapsatVseSZ.OnClick = bZapsatVseSZClick;
  // The data are reloaded whatever the recomputation returns, also after the user has said no.
  f.bPrepocetSZ.OnClick = [&f](TComponent*) {
    PrepocetPodminekSZ();
    f.QStud1.Close();
    RefreshStudentList();
  };
});
