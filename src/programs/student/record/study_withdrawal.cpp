/*
 * Removes what a student has signed up for beyond the end of his study and words a message about
 * it. BeginsSooner and GetEndInEdit compare the edited row with its saved values to find the day
 * of the end. From such a day WithdrawEndingStudy works out the last year studied, deletes
 * timetable rows, enrolments, exam terms and waiting lists, then clears ceremonies and counts fees
 * paid in vain. The year and the semester dates come from the faculty of the listed study, so the
 * study passed in must belong to it.
 */
#include "programs/student/record/study_withdrawal.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "domain/ceremonies/matriculation_dialog.h"
#include "domain/fees/fee_context.h"
#include "domain/rules/exam_terms.h"
#include "domain/rules/study_history.h"
#include "programs/student/window/study_tabs.h"
#include "shell/saved_field_values.h"

// A state newly entered counts whatever its day. If Z was saved with 30 June, a change to 15 June
// gives true, one to 15 July false.
bool BeginsSooner(Dataset& study, QChar state, StateOf when) {
  const bool now = when == StateOf::Now;
  const char *column = now ? "SSTAV" : "SNSTAV", *since = now ? "SDSTAV" : "SDNSTAV";
  if (!study[column].Text().startsWith(state)) return false;
  return !GetSavedFieldValue(column).startsWith(state) || study[since].AsDay() < study[since].OldValue().toDate();
}

QDate GetEndInEdit(Dataset& study) {
  if (!SavedRowValues) return {};
  const auto ends = [&](StateOf when) { return BeginsSooner(study, 'A', when) || BeginsSooner(study, 'Z', when); };
  if (!ends(StateOf::Now) && !ends(StateOf::NextYear)) return {};
  const QString state = study["SSTAV"].Text().left(1);
  // The present state goes first: the day of the next year's state is used only when the present
  // one is neither A nor Z.
  return study[state == "A" || state == "Z" ? "SDSTAV" : "SDNSTAV"].AsDay();
}

bool DeleteWaitlists(int study, bool showErrors) {
  // The order matters: the first statement finds its rows through ROZVST_CEKARNA, which the second
  // one empties for this study.
  const QString conditions[] = {
    "ROZVST_RL_CEKA where RRRCID in (select RCID from ROZVST_CEKARNA where RCSIDENT = :STUDY)",
    "ROZVST_CEKARNA where RCSIDENT = :STUDY",
    "ZKTRMHLIDACAS where ZTHCSTUDENT = :STUDY",
    "ZKTRMHLIDA where ZTHSTUDENT = :STUDY",
  };
  bool done = true;
  int number = 0;
  for (const QString& condition : conditions) {
    Query remove;
    remove.SetSql("delete from " + condition);
    remove.Params["STUDY"].Value = study;
    // The &= does not short-circuit, so the later deletes run even after one has returned false.
    // The number in the caption tells which of them failed.
    done &= ExecQuery(
        remove,
        { .Execute = true, .ShowError = showErrors, .Caption = "Nepodařil se výmaz " + QString::number(++number) });
  }
  return done;
}

static int Remove(const QString& table, const Where& where) {
  Query remove;
  remove.SetSql("delete from " + table + " where " + where.Text);
  remove.Bind(where.Values);
  remove.Execute();
  return remove.RowsAffected();
}

// The first day of a semester at the faculty of the listed study.
static QDate SemesterStart(int year, const char* semester) {
  // Without a calendar entry the result is a null date. Qt sorts it before every valid day, so an
  // end then counts as lying after the start of the semester.
  return GetCalendarDate({ .Column = "OD",
                           .Event = "AKADSEM",
                           .Year = year,
                           .Faculty = StudyFaculty,
                           .Condition = { "SEM = :SEMESTER", { { "SEMESTER", semester } } } })
      .value_or(QDate());
}

// The academic year in which he studied last. An end of September is often entered when the faculty has raised its
// year, or has advanced him with all others.
static int LastYearOf(const EndingStudy& study) {
  const int present = StudyFacultyParams.pmAktSkr,
            own = Value("select SSKR from STUDIUM where SIDENT = :STUDY", { { "STUDY", study.Study } }).toInt();
  // If the study has 2025 and the faculty 2024, 2024 is taken. A study without a year of its own
  // (0) takes that of the faculty.
  const int year = own > 0 ? std::min(own, present) : present;
  // With year 2025 and a first semester from 22 September, an end on 15 September belongs to 2024.
  return study.End < SemesterStart(year, "1") ? year - 1 : year;
}

// Nobody else gets a place that the student still holds at a ceremony to come. A graduate keeps his graduation, but not
// one that took place before he passed: he got no diploma there and waits for the next.
static QString LeaveCeremonies(const EndingStudy& study) {
  QStringList left;
  const Matriculated who{ study.Study };
  const MatriculationData matriculation = LoadMatriculationData(who);
  if (const QDate day = matriculation.Date.date(); !matriculation.Term.isEmpty() && day > study.End) {
    SaveMatriculationTerm(who, {});
    left << "imatrikulace " + DateToText(day);
  }
  const QVariantMap values{ { "STUDY", study.Study } };
  // Select and update share this condition, so the day reported is the one cleared. It reads the
  // states from the table, so the end must be written there first. Z in either state clears any
  // graduation day; A clears only one before the day of the state, not one on that day.
  const QString leaves =
      " where SIDENT = :STUDY and SDDIPL is not null"
      " and ('Z' in (SSTAV, SNSTAV) or (SSTAV = 'A' and SDDIPL < trunc(SDSTAV)))";
  if (const QDate graduation = Value("select SDDIPL from STUDIUM" + leaves, values).toDate(); !graduation.isNull()) {
    Change(
        "update STUDIUM set SIDDIPL = null, SDDIPL = null, SDIDDIPL = null, SDIDDIPLMAIL = null, SDDIPLPREDAN = null" +
            leaves,
        values);
    left << "promoce " + DateToText(graduation);
  }
  return left.isEmpty() ? QString() : "Student byl odebrán z termínu: " + left.join(", ");
}

// The fee of the next academic year is often charged in summer.
QString NamePaidInVain(int study, const TimeNotOwed& time) {
  // The whole period must lie inside: with Since 1 July, a fee for 1 June to 31 August is left
  // out. Fees is inserted as text, so it must be a complete SQL condition.
  const int fees = Value(
                       "select count(*) from POPLATKY where PIDENT = :STUDY and PLATNOSTOD >= :SINCE"
                       " and (:UNTIL is null or PLATNOSTDO <= :UNTIL) and UHRAZENO > 0 and STAV in ('S', 'F')"
                       " and VRCASTKA is null and " +
                           time.Fees,
                       { { "STUDY", study }, { "SINCE", time.Since }, { "UNTIL", time.Until } })
                       .toInt();
  return fees ? QString("Na dobu %1 má zaplacené poplatky (%2×). Zkontrolujte, zda se nemají vrátit.")
                    .arg(time.What)
                    .arg(fees)
              : QString();
}

QString WithdrawEndingStudy(const EndingStudy& study) {
  const int last = LastYearOf(study);
  const bool afterSummerStart = study.End >= SemesterStart(last, "2");
  const QVariantMap values{ { "STUDY", study.Study }, { "YEAR", QString::number(last) } };
  // An end before the summer semester also clears the summer of the last year. With last = 2024
  // and an end on 10 January 2025, semester 2 of 2024 goes as well as everything from 2025 on.
  const QString summer = afterSummerStart ? "" : " or %1SKR = :YEAR and %2 = '2'";

  // In the rest of the last year a lesson goes only when ZKOUS has no row for the same course,
  // year and semester.
  const int lessons = Remove(
      "ROZVST", { "RSSTUDENT = :STUDY and (RSSKR > :YEAR" + (afterSummerStart ? QString() : summer.arg("RS", "RSSEM")) +
                      " or RSSKR = :YEAR and not exists (select 1 from ZKOUS where ZIDENT = RSSTUDENT and ZSKR = RSSKR"
                      " and ZSEM = RSSEM and ZPOVINN = RSZPOVINN))",
                  values });
  const int enrolments = Remove("PZAPIS", { "PZSIDENT = :STUDY and (PZSKR > :YEAR" +
                                                (afterSummerStart ? QString() : summer.arg("PZ", "PZSEMZAC")) +
                                                " or PZSKR = :YEAR and PZVERSE = '1')",
                                            values });
  DeleteFutureExamTerms({ .Study = study.Study, .After = study.End.addDays(1) });
  DeleteWaitlists(study.Study);

  QStringList removed;
  if (lessons > 0) removed << QString("z rozvrhu (%1x)").arg(lessons);
  if (enrolments > 0) removed << QString("z předběžného zápisu (%1x)").arg(enrolments);
  const QString others = JoinFilled(
      { LeaveCeremonies(study), NamePaidInVain(study.Study, { "po konci studia", study.End.addDays(1) }) }, "\r\n");
  if (removed.isEmpty()) return others;
  // With last = 2024 the message says "roku 2025/2026" for an end after the start of summer, and
  // "léta 2024/2025" for an earlier one.
  const int year = last + int(afterSummerStart);
  return JoinFilled({ QString("U nezapsaných předmětů + od %1 %2/%3 student odhlášen ")
                              .arg(afterSummerStart ? "roku" : "léta")
                              .arg(year)
                              .arg(year + 1) +
                          removed.join(", "),
                      others },
                    "\r\n");
}
