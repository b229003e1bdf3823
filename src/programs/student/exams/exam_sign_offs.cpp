#include "programs/student/exams/exam_sign_offs.h"

#include "common/sql/statements.h"

std::vector<TermSignUp> LoadTermSignUps(Dataset& exam) {
  const QString sql = R"(
    select TERMIN, ZTSTTYP, ZTSTSKR from ZKTRMST
     where STUDENT = :STUDY and ZTSTZPOV = :SUBJECT and ZTSTSEM = :SEM and ZTSTSKR between :SKR and nvl(:SKR2, :SKR)
     order by TERMIN)";
  const TimetableEntry of = TimetableEntryOf(exam);
  const QVariantMap values{ { "STUDY", of.Study },
                            { "SUBJECT", of.Subject },
                            { "SEM", of.Semester },
                            { "SKR", of.Year },
                            { "SKR2", exam["ZSKR2"].Text() } };
  std::vector<TermSignUp> signUps;
  for (Dataset& row : Rows(sql, values, "Nelze smazat zkoušku")) {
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

bool DeleteExam(Dataset& exam, const QString& failure) {
  const QVariantMap key{ { "STUDY", exam["ZIDENT"].Value() },
                         { "SUBJECT", exam["ZPOVINN"].Value() },
                         { "MARX", exam["ZMARX"].Value() } };
  return Change("delete from ZKOUS where ZIDENT = :STUDY and ZPOVINN = :SUBJECT and ZMARX = :MARX", key, failure) > 0;
}
