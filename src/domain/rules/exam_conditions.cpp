/*
 * Builds pieces of Oracle SQL over the records of enrolled subjects, and answers yes or no from
 * some of them. StoodAt looks into the journal for PassedAfter and LostAfter. AttemptsLeftOfRecord
 * serves both CanBeFinishedIn and BuildUnfinishedExamsWhere, and needs the aliases K, S and P in
 * the query around it. The pieces are joined as text, so their brackets and leading "and" must fit
 * together.
 */
#include "domain/rules/exam_conditions.h"

#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "database/routines/study_averages.h"
#include "shell/organisation_settings.h"

bool PrerequisitesApply(const EnrolledSubject& enrolled) {
  const Where ignored(
      "PZSIDENT = :STUDY and PZPOVINN = :SUBJECT and PZSKR = :YEAR and PZSEMZAC = :SEMESTER and PZVERSE = '1'",
      { { "STUDY", enrolled.Study },
        { "SUBJECT", enrolled.Subject },
        { "YEAR", enrolled.Year },
        { "SEMESTER", enrolled.Semester } });
  // Any text in PZIGNORREQ lifts the prerequisites; no row or an empty value leaves them in force.
  return SelectValues("PZAPIS", "PZIGNORREQ", ignored).isEmpty();
}

// Condition on ZKOUS: at that moment this held for its snapshot `p`, and it has changed since.
static QString StoodAt(const QString& moment, const QString& condition) {
  // A snapshot holds from its own journal time up to, but not including, that of its successor.
  // One written at 9:00 and replaced at 11:00 stood at 10:00, but no longer at 11:00. The inner
  // join on NEXT_MASTER_ID leaves out a snapshot that has no successor.
  return QString(R"(
    exists (select 1 from ZZZL_ZKOUS p
              join LMT_MASTER b on b.MASTER_ID = p.MASTER_ID
              join LMT_MASTER m on m.MASTER_ID = p.NEXT_MASTER_ID
             where p.ZIDENT = ZKOUS.ZIDENT and p.ZMARX = ZKOUS.ZMARX and p.ZNSEM = ZKOUS.ZNSEM and %2
               and b.CAS <= %1 and m.CAS > %1))")
      .arg(moment, condition);
}

QString PassedAfter(const QString& day) {
  // The first journal entry that shows the day in either column gives the hour of the evaluation.
  const QString evaluated = QString(R"(
    (select min(m.CAS) from ZZZL_STUDIUM j join LMT_MASTER m on m.MASTER_ID = j.MASTER_ID
      where j.SIDENT = ZIDENT and %1 in (j.SDSPLNIL1, j.SDSPLNIL2)))")
                                .arg(day);
  // A change on a later day counts at once; one on the day itself only once that day is over, and
  // only if it came after the hour of evaluation. With an evaluation on the 10th at 14:00, a
  // change at 15:00 counts from the 11th on, one at 13:00 does not. The text ends in "and not",
  // which the next piece completes.
  return QString(R"(
    (ZSPLSEM = 'U' or ZSPLSEM = 'S' and ZVYSL <> '-') and trunc(ZDT) >= %1
    and (trunc(ZDT) > %1 or %1 < trunc(sysdate) and ZDT > %2)
    and not )")
             .arg(day, evaluated) +
         GradeTakenOver("e.ZSPLSEM in ('S', 'U')") + " and not " + kAfterDecisiveDay + " and not " +
         StoodAt(evaluated, "p.ZSPLSEM in ('S', 'U')");
}

QString LostAfter(const QString& moment) {
  // The day only narrows the choice; StoodAt then checks the exact moment. Another record of the
  // subject that is still fulfilled means that nothing was lost.
  return QString(R"(
    (ZSPLCELK = 'N' and ZDT >= trunc(%1) and ZTYP not in ('1', '2', '3', 'D', 'I', 'M', 'P', 'R')
     and not exists (select 1 from ZKOUS o
                      where o.ZIDENT = ZKOUS.ZIDENT and o.ZPOVINN = ZKOUS.ZPOVINN and o.ZSPLCELK = 'S')
     and )")
             .arg(moment) +
         StoodAt(moment, "p.ZSPLCELK = 'S'") + ")";
}

QString ShowsOnlyTakenOver(const QString& record) {
  // One half is taken over ('U') and the other has no attempt: the credit with ZVT at 0, or the
  // examination with ZZAPVT at 0.
  return QString(R"(
    (%1.ZSKR0 is not null and %1.ZSPLSEM = 'N'
     and (%1.ZZAPSPLSEM = 'U' and nvl(%1.ZVT, 0) = 0 or %1.ZZKSPLSEM = 'U' and nvl(%1.ZZAPVT, 0) = 0)))")
      .arg(record);
}

// Attempts are left, also one that was granted to him, or the last one was no failure.
static QStringList AttemptsLeft(const QString& allowed, const QString& lastResult, const QString& used,
                                const QString& granted) {
  const QString most =
      allowed +
      "(case when K.ZNSEM = '2' then substr(K.ZTYP, 2, 1) else substr(K.ZTYP, 1, 1) end, S.SDRUH, P.PFAKULTA, "
      "P.VPOCZAPOCET)";
  // A granted attempt raises the limit by 1, a granted '0' by 9. With a limit of 3 and 3 used, 3 <
  // 3 fails, but 3 < 4 holds after a grant. A limit below 1 makes the whole condition true.
  return { " and (" + most + " < 1", " or " + lastResult + " not in ('-', '=', '4', 'F', 'K', 'N')",
           " or Nvl(" + used + ", 0) < " + most + " + decode(" + granted + ", null, 0, '0', 9, 1))" };
}

// Of a record K: at its examination and its course credit.
static QString AttemptsLeftOfRecord() {
  // The coalesce starts at the fifth result, so it finds the last one filled in. With no result it
  // gives '-', which is in the list of failures, and the number of attempts decides.
  return (AttemptsLeft("FCE_VRAT_POCTY_ZKPOKUSU",
                       "coalesce(K.ZKVYSL5, K.ZKVYSL4, K.ZKVYSL3, K.ZKVYSL2, K.ZKVYSL1, '-')", "K.ZVT", "K.ZREPAK") +
          AttemptsLeft("FCE_VRAT_POCTY_ZAPPOKUSU", "Nvl(K.ZZAPVYSL, '-')", "K.ZZAPVT", "K.ZREPAZ"))
      .join(' ');
}

bool CanBeFinishedIn(int year, int study, const QString& pair) {
  // Counts the records that can no longer be fulfilled; none at all also means yes. The "1 = 1" is
  // there because each following piece begins with "and", and the "))" added below closes both
  // brackets.
  const QString lost = R"(
    select count(*)
      from ZKOUS K
      join STUDIUM S on S.SIDENT = K.ZIDENT
      join POVINN P on P.POVINN = K.ZPOVINN and K.ZSKR between P.VPLATIOD and P.VPLATIDO
     where K.ZIDENT = :STUDY and K.ZMARX = :PAIR and K.ZSPLSEM = 'N'
       and (K.ZSKR2 < :YEAR or K.ZVYSL = '=' or not (1 = 1)";
  return Value(lost + AttemptsLeftOfRecord() + "))",
               { { "STUDY", study }, { "PAIR", pair }, { "YEAR", QString::number(year) } })
             .toInt() == 0;
}

QStringList BuildUnfinishedExamsWhere(const UnfinishedExams& exams) {
  const QString year = "'" + QString::number(exams.Year) + "'", limit = QString::number(exams.YearLimit);
  // Only the latest enrolment of a subject is looked at. With EvenIfEnrolledAgain, enrolments from
  // the limit on do not hide an earlier one: with limit 2023, a record of 2021 shows although the
  // subject was enrolled again in 2023.
  QStringList where = { "where S.SIDENT = K.ZIDENT",
                        " and K.ZPOVINN = P.POVINN and " + (exams.ByCurrentSubject ? year : "K.ZSKR") +
                            " between P.VPLATIOD and P.VPLATIDO",
                        " and K.ZSKR2 < '" + limit + "'",
                        " and K.ZSPLSEM = 'N' and Nvl(K.ZVYSL, '-') <> '='",
                        " and K.ZSKR || K.ZSEM = (select max(X.ZSKR || X.ZSEM) from ZKOUS X",
                        " where X.ZIDENT = K.ZIDENT and X.ZPOVINN = K.ZPOVINN and X.ZNSEM = K.ZNSEM" +
                            (exams.EvenIfEnrolledAgain ? " and X.ZSKR < '" + limit + "')" : ")") };
  // Used twice: as it is for K, and below in a copy where every "K." becomes "O.". A name that
  // ends in K before a dot would be changed there too.
  const QString left = AttemptsLeftOfRecord();
  where << left;
  // Whoever has failed the other half for good enrols the whole subject again, which one that goes on would prevent.
  where << " and not exists (select 1 from ZKOUS O where O.ZIDENT = K.ZIDENT and O.ZMARX = K.ZMARX"
           " and O.ZNSEM <> K.ZNSEM and O.ZSPLSEM = 'N' and (O.ZVYSL = '=' or not (1 = 1" +
               QString(left).replace("K.", "O.") + ")))";
  if (!exams.StateExamsOnly) return where;
  // At this installation, subjects of Year itself whose PSMIVICLET is 'T' are let in beside the
  // listed types.
  const bool alsoMovable = AtInstallation(Settings().InstallationC);
  where << " and (K.ZTYP in ('1', 'D', 'I', 'M', 'B')" +
               (alsoMovable ? " or K.ZSKR2 = " + year + " and P.PSMIVICLET = 'T'" : "") + ")";
  return where;
}
