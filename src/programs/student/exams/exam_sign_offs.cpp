/*
 * Removes examination records together with the sign-ups, timetable entries and references that
 * depend on them. Sign-ups are loaded as a list and then signed off one by one; the timetable and
 * the record itself are deleted by separate calls. Nothing here begins or ends a transaction, so
 * if a later step throws, undoing the earlier ones is up to the caller.
 */
#include "programs/student/exams/exam_sign_offs.h"

#include "common/sql/statements.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/exams/exam_records.h"

std::vector<TermSignUp> LoadTermSignUps(Dataset& exam) {
  const QString sql = R"(
    select TERMIN, ZTSTTYP, ZTSTSKR from ZKTRMST
     where STUDENT = :STUDY and ZTSTZPOV = :SUBJECT and ZTSTSEM = :SEM and ZTSTSKR between :SKR and nvl(:SKR2, :SKR)
     order by TERMIN)";
  const TimetableEntry of = TimetableEntryOf(exam);
  // An empty ZSKR2 narrows the range to the year of enrolment, since Oracle takes an empty text
  // for null. With 2023 and 2024 the sign-ups of both years are found.
  const QVariantMap values{ { "STUDY", of.Study },
                            { "SUBJECT", of.Subject },
                            { "SEM", of.Semester },
                            { "SKR", of.Year },
                            { "SKR2", exam["ZSKR2"].Text() } };
  std::vector<TermSignUp> signUps;
  for (Dataset& row : Rows(sql, values, "Nelze smazat zkoušku")) {
    // The year is that of the sign-up, not of the examination, because the two differ once the
    // examination was moved.
    signUps.push_back(
        { of.Study, row["TERMIN"].AsInt(), row["ZTSTTYP"].Text(), of.Subject, of.Semester, row["ZTSTSKR"].Text() });
  }
  return signUps;
}

void SignOffTerms(const std::vector<TermSignUp>& signUps, const QString& student) {
  enum { Done = 1, AssignedToCommittee = 6, NeededByLaterPart = 7 };
  const QString who = student.isEmpty() ? "Student" : "Student " + student;
  const QString head = student.isEmpty() ? QString() : who + ": ";
  for (const TermSignUp& signUp : signUps) {
    const int answer = MoveExamTerm(signUp);
    if (answer == AssignedToCommittee)
      throw Error(who + " je již přiřazen ke komisi a není povoleno odhlašování z komise nebo je komise zamčená.");
    if (answer == NeededByLaterPart) throw Error(head + "Nelze smazat zkoušku, na kterou navazuje jiná její část.");
    // A code without a text of its own is reported by its number. Sign-ups before the refused one
    // have been signed off already.
    if (answer != Done) throw Error(head + QString("Nelze smazat zkoušku (chyba č. %1)").arg(answer));
  }
}

TimetableEntry TimetableEntryOf(Dataset& exam) {
  return { exam["ZIDENT"].AsInt(), exam["ZPOVINN"].Text(), exam["ZSKR"].Text(), exam["ZSEM"].Text() };
}

void DeleteFromTimetable(const TimetableEntry& entry, const QString& failure) {
  Change("delete from ROZVST where RSSTUDENT = :STUDY and RSZPOVINN = :SUBJECT and RSSKR = :SKR and RSSEM = :SEM",
         { { "STUDY", entry.Study }, { "SUBJECT", entry.Subject }, { "SKR", entry.Year }, { "SEM", entry.Semester } },
         failure);
}

// Describes the result from the row still held in memory, as the stored one is deleted by now.
// Points are added for a fulfilled subject if they are not 0.
static void KeepHistoryOf(Dataset& part, const QString& lockedPeriod) {
  const ExamResultChange former = ResultBeforeChange(part, lockedPeriod);
  QString description = DescribeFormerResult(former);
  if (part["ZSPLCELK"].Text() == "S" && part["ZBODY"].AsInt() != 0) description += " body: " + part["ZBODY"].Text();
  if (part["ZSPLSEM"].Text() == "U") description += " Uznáno";
  InsertExamHistoryRow({ .Study = former.Study,
                         .Subkind = "-",
                         .Description = description,
                         .Info = former.Year + "/" + former.Semester,
                         .YearOfStudy = former.YearOfStudy });
}

bool DeleteExam(Dataset& parts, const QString& lockedPeriod, const QString& failure) {
  const int study = parts["ZIDENT"].AsInt();
  const QVariantMap key{ { "STUDY", study }, { "MARX", parts["ZMARX"].Value() } };
  // No deleted row means that the record was gone already, so nothing else is touched and no
  // history is written.
  if (Change("delete from ZKOUS where ZIDENT = :STUDY and ZMARX = :MARX", key, failure) == 0) return false;
  Change("delete from ZKOUS_DIST where ZIDENT = :STUDY and ZMARX = :MARX", key, failure);
  // ZMARX is unique within a study only, so the inner select limits the change to the plans of
  // this one.
  Change(R"(
    update PHD_PAR set ZMARX = null
     where ZMARX = :MARX
       and POVID in (select o.POVID from PHD_POV o join PHD_PLAN l on l.PLANID = o.PLANID where l.SIDENT = :STUDY))",
         key, failure);
  for (parts.First(); !parts.Eof(); parts.Next()) {
    // The year that the examination was moved to decides. With "20261" a part in 2025/2 leaves a
    // trace and one in 2026/2 does not.
    if (IsOnOrAfterYearSemester(lockedPeriod, parts["ZSKR2"].Text(), parts["ZSEM"].Text()))
      KeepHistoryOf(parts, lockedPeriod);
  }
  // Last, so that the requisites are judged without the deleted examination.
  FollowRequisites(study);
  return true;
}
