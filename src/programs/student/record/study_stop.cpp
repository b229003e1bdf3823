/*
 * Works out what would go on in vain once an edited study stops, asks the clerk about it and later
 * carries out the answers. Ask must run before Store: it compares the edited row with the saved
 * values and leaves its results in scholarshipsEnd_, scholarshipsStopped_, interruption_ and
 * away_. A result left empty or null switches off the matching part of Store, which deletes rows
 * and adds notes for the clerk. Subjects are merely named in the notes, not deleted.
 * SubjectsInVain uses none of this state and works from a study row alone.
 */
#include "programs/student/record/study_stop.h"

#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/calendar/open_terms.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/exam_conditions.h"
#include "domain/rules/exam_terms.h"
#include "domain/rules/history_rows.h"
#include "domain/rules/study_codes.h"
#include "programs/student/exams/missed_semesters.h"
#include "programs/student/record/regular_scholarships.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/record/study_withdrawal.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

static QString Before(const char* column) { return GetSavedFieldValue(column); }

// The student leaves during an interruption, or left earlier than was entered. What the clerk has let go on then stops,
// and what is archived since has been paid in vain.
bool StudyStop::StopsSooner() {
  // A change among the three states counts whatever its day, while the same state counts only with
  // an earlier day. P since 10 March moved to 1 March gives true, moved to 20 March false, and P
  // changed to Z true.
  const StudyStateValues before = ReadStateBeforeEdit(study_), now = ReadStudyState(study_);
  const bool stopped = IsOneOf(before.State, "APZ") && IsOneOf(now.State, "APZ");
  return stopped && (before.State != now.State || now.Since < before.Since);
}

bool StudyStop::IsToStopSooner() {
  // Unlike in StopsSooner, another planned state is not enough: the day must move back. The search
  // for scholarships stands last, so that it runs only when the rest holds.
  const QDate since = study_["SDNSTAV"].AsDay();
  return IsOneOf(Before("SNSTAV"), "APZ") && IsOneOf(Now("SNSTAV"), "APZ") &&
         since < study_["SDNSTAV"].OldValue().toDate() && HasScholarshipsSince(study_["SIDENT"].AsInt(), since);
}

// Only full-time doctors have a scholarship. The change of form may have been entered with a later day.
bool StudyStop::EndsFullTimeSooner() {
  // D changed to E counts at once. E that was there before counts only when SDDRUHFST moved to an
  // earlier day.
  return Now("SDRUH").startsWith('D') && Now("SFST") == "E" &&
         (Before("SFST") == "D" ||
          (Before("SFST") == "E" && study_["SDDRUHFST"].AsDay() < study_["SDDRUHFST"].OldValue().toDate()));
}

void StudyStop::AskScholarships() {
  const auto ends = [&](const char* column) { return !IsOneOf(Before(column), "APZ") && IsOneOf(Now(column), "APZ"); };
  const bool otherForm = EndsFullTimeSooner();
  const bool sooner = StopsSooner();
  // Leaving here keeps both scholarship members empty, so Store does nothing about scholarships.
  if (!otherForm && !ends("SSTAV") && !ends("SNSTAV") && !sooner && !IsToStopSooner()) return;
  // The change of form goes first and falls back on SDSTAV when it has no day of its own. The
  // current state goes before the plan, so SDNSTAV is used only if nothing but the planned state
  // stops the study.
  const char* since = otherForm && !study_["SDDRUHFST"].IsNull() ? "SDDRUHFST"
                      : otherForm || ends("SSTAV") || sooner     ? "SDSTAV"
                                                                 : "SDNSTAV";
  scholarshipsStopped_ = study_[since].AsDay();
  const int key = study_["SIDENT"].AsInt();
  const QString offered = ScholarshipsEndingOn(key, scholarshipsStopped_);
  // Here the study had stopped, or the form was E, before this edit too. The question then comes
  // up only if there are scholarships since the new day.
  const bool moved = sooner || (otherForm && Before("SFST") == "E");
  // This return keeps scholarshipsStopped_, so Store still looks for what was paid in vain. An
  // empty answer below clears it, and Store then skips that as well.
  if (offered.isEmpty() || (moved && !HasScholarshipsSince(key, scholarshipsStopped_))) return;
  scholarshipsEnd_ = AskScholarshipEnd(offered).value_or(QString());
  if (scholarshipsEnd_.isEmpty()) scholarshipsStopped_ = {};
}

void StudyStop::AskInterruption() {
  const QChar rule = StudyFacultyParams.pmZrusTermZkP;
  // With A only the current state can lead to the question, with O the planned one can too. Other
  // values turn the question off.
  if (rule != 'A' && rule != 'O') return;
  QDate date;
  if (BeginsSooner(study_, 'P')) {
    date = study_["SDSTAV"].AsDay();
  } else if (rule == 'O' && BeginsSooner(study_, 'P', StateOf::NextYear)) {
    date = study_["SDNSTAV"].AsDay();
  }
  if (date.isNull()) return;
  // The second part between asterisks is a year of four digits and one digit of the semester:
  // 20231 is split into 2023 and 1. Text of another length means no usable term, and nothing is
  // asked.
  const QString term = GetOpenTermsAt(Now("SFAK"), "AKADSEM", date).section('*', 1, 1);
  if (term.size() != 5) return;
  const QString year = term.left(4), semester = term.mid(4);
  // Only a yes fills interruption_. After a no its Year stays empty, which StoreInterruption takes
  // as nothing to delete.
  if (AskYesNo("Chcete smazat zápisy do rozvrhu, přihlášení na termíny\r\na předběžné zápisy od " + year + " semestr " +
                   GetCodeName("ZSEM", semester) + " (včetně)",
               true))
    interruption_ = { year, semester, date };
}

void StudyStop::Ask() {
  AskScholarships();
  AskInterruption();
  // P that stays P counts as well when its end moves to a later day, since more lessons are then
  // missed.
  const auto interrupts = [&](const char* state, const char* until, StateOf when) {
    const bool prolonged =
        Before(state).startsWith('P') && Now(state).startsWith('P') && study_[until].AsDay() > DateOf(Before(until));
    return prolonged || BeginsSooner(study_, 'P', when);
  };
  // The current state is tried first, and the plan only if that gives nothing. No question is
  // asked, as away_ serves just for a note.
  if (interrupts("SSTAV", "SDOSTAV", StateOf::Now)) {
    away_ = { study_["SDSTAV"].AsDay(), study_["SDOSTAV"].AsDay() };
  } else if (interrupts("SNSTAV", "SDONSTAV", StateOf::NextYear)) {
    away_ = { study_["SDNSTAV"].AsDay(), study_["SDONSTAV"].AsDay() };
  }
}

// ---- inside the transaction

// The student leaves lessons, terms and preliminary enrolments of the time when he does not study.
void StudyStop::StoreInterruption(QStringList& notes) {
  if (interruption_.Year.isEmpty()) return;
  const int study = study_["SIDENT"].AsInt();
  const QVariantMap from{ { "STUDY", study }, { "YEAR", interruption_.Year }, { "SEMESTER", interruption_.Semester } };
  // The outer brackets keep the "or" from reaching beyond this student. From 2023 and semester 2
  // on, the condition leaves 2023/1 alone and matches 2023/2 and 2024/1.
  const auto since = [](const QString& year, const QString& semester) {
    return " = :STUDY and (" + year + " = :YEAR and " + semester + " >= :SEMESTER or " + year + " > :YEAR)";
  };
  if (!DeleteWaitlists(study)) throw Error("Nepodařil se výmaz ze \"čekačky\"");
  notes << "Proběhl výmaz ze \"čekačky\"";
  Change("delete from ROZVST where RSSTUDENT" + since("RSSKR", "RSSEM"), from,
         "Nepodařil se výmaz ze zápisu do rozvrhu");
  notes << "Proběhl výmaz ze zápisu do rozvrhu";
  // Terms of state exams are only counted, so that the note can say they stay. A missing count is
  // taken as zero.
  const std::optional<int> stateExams = CountRows(
      "ZKTRMST s, ZKTERMIN t",
      { "t.ZTID = s.TERMIN and t.ZTATR in ('1', '2', '3', 'S') and s.STUDENT" + since("s.ZTSTSKR", "s.ZTSTSEM"), from },
      "Nepodařilo se zjistit, zda existují termíny státních zkoušek");
  if (stateExams.value_or(0) > 0) notes << "Student má nějaké terminy státnic. Státnicové termíny se nemažou";
  // This deletion goes by the day on which the interruption begins, while the ones around it go by
  // year and semester.
  DeleteFutureExamTerms({ .Study = study, .After = interruption_.Begins });
  Change("delete from PZAPIS where PZVERSE = '1' and PZSIDENT" + since("PZSKR", "PZSEMZAC"), from,
         "Nepodařil se výmaz z předběžných zápisů");
  notes << "Proběhl výmaz z předběžných zápisů";
}

// Subjects are enrolled for the whole year. Those that he cannot attend would be his first enrolment in them.
void StudyStop::NameSubjectsMeanwhile(QStringList& notes) {
  if (away_.Since.isNull()) return;
  QStringList subjects;
  for (Dataset& exam : Rows(R"(
         select ZPOVINN, ZSKR, ZSEM from ZKOUS
          where ZIDENT = :STUDY and ZNSEM = '1' and (ZVYSL = '-' and ZSPLSEM = 'N' or )" +
                                ShowsOnlyTakenOver() + ") order by ZMARX",
                            { { "STUDY", study_["SIDENT"].Value() } }, "Nepodařilo se zjistit zapsané předměty")) {
    // The query does not limit the academic year, so this test alone picks the semesters that fall
    // into the absence.
    if (MissesEndOfSemester(away_.Since, away_.Until, exam["ZSKR"].AsInt(), exam["ZSEM"].AsInt()))
      subjects << exam["ZPOVINN"].Text();
  }
  if (!subjects.isEmpty())
    notes << "Na dobu přerušení má zapsané předměty " + subjects.join(", ") + ". Nemá-li je plnit, vymažte je.";
}

QString SubjectsInVain(Dataset& study) {
  // For P, AWAY = 1 lifts the conditions on the year of study and on earlier enrolments, and the
  // loop below checks the dates instead. For O they apply: with SROC 2, a subject of year 3 is
  // named unless he had it in an earlier academic year too. Other states give an empty text.
  const bool away = study["SSTAV"].Text() == "P";
  if (!away && study["SSTAV"].Text() != "O") return {};
  QStringList subjects;
  for (Dataset& exam : Rows(R"(
         select ZPOVINN, ZSEM from ZKOUS z
          where ZIDENT = :STUDY and ZSKR = :SKR and ZNSEM = '1' and (ZVYSL = '-' and ZSPLSEM = 'N' or )" +
                                ShowsOnlyTakenOver("z") + R"()
            and (:AWAY = 1 or ZROC <> '?' and ZROC > :YEAR
                 and not exists (select 1 from ZKOUS o
                                  where o.ZIDENT = z.ZIDENT and o.ZPOVINN = z.ZPOVINN and o.ZSKR < z.ZSKR))
          order by ZMARX)",
                            { { "STUDY", study["SIDENT"].Value() },
                              { "SKR", study["SSKR"].Text() },
                              { "YEAR", study["SROC"].Text() },
                              { "AWAY", int(away) } })) {
    if (!away || MissesEndOfSemester(study["SDSTAV"].AsDay(), study["SDOSTAV"].AsDay(), study["SSKR"].AsInt(),
                                     exam["ZSEM"].AsInt()))
      subjects << exam["ZPOVINN"].Text();
  }
  return subjects.join(' ');
}

// Whoever was enrolled conditionally in the next year and has not met the condition goes back to the former one.
void StudyStop::NameSubjectsOfLaterYear(QStringList& notes) {
  // Holds only when SROC went down, as from 3 to 2, and the state is O. An empty former year ends
  // here too, because no text is smaller.
  if (Now("SSTAV") != "O" || Now("SROC") >= Before("SROC")) return;
  const QString subjects = SubjectsInVain(study_);
  if (!subjects.isEmpty())
    notes << "Z vyššího ročníku má zapsané předměty " + subjects + ". Nemá-li je plnit, vymažte je.";
}

void StudyStop::Store(QStringList& notes) {
  const int study = study_["SIDENT"].AsInt();
  // The month and the day are tested apart, because AskScholarships may leave a day without a
  // month. Nothing is deleted then, but payments in vain are still reported.
  if (!scholarshipsEnd_.isEmpty()) DeleteRegularScholarships(study, scholarshipsEnd_);
  if (!scholarshipsStopped_.isNull()) {
    const QString paid = ScholarshipsPaidInVain(study, scholarshipsEnd_, scholarshipsStopped_);
    if (!paid.isEmpty()) notes << paid;
  }
  StoreInterruption(notes);
  NameSubjectsMeanwhile(notes);
  NameSubjectsOfLaterYear(notes);
}
