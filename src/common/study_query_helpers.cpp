/*
 * Answers single questions about studies, enrolments and people, and builds conditions for larger
 * queries. The functions that ask the database run their own query and turn the row into a plain
 * answer. The builders return text that relies on the table aliases of the query around it, and
 * MakeCommitteeTeacherCondition also returns the values to bind. Some answers depend on the
 * installation or on the faculty's settings.
 */
#include "common/study_query_helpers.h"

#include "common/program_kind.h"
#include "common/sql_execution.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// The column name starts with the program kind, so the record must come from the matching table.
// An empty language counts as Czech, and every other code than CZE as English.
QString GetInstructionLanguage(Dataset& record) {
  const QString language = record[GetProgramKind() + QString("VYJAZYK")].Text();
  return language.isEmpty() || language == "CZE" ? "CZE" : "ENG";
}

// One matching enrolment row is enough to lift the prerequisites; they apply when the query yields
// nothing.
bool PrerequisitesApply(const EnrolledSubject& enrolled) {
  const Where ignored(
      "PZSIDENT = :STUDY and PZPOVINN = :SUBJECT and PZSKR = :YEAR and PZSEMZAC = :SEMESTER and PZVERSE = '1'",
      { { "STUDY", enrolled.Study },
        { "SUBJECT", enrolled.Subject },
        { "YEAR", enrolled.Year },
        { "SEMESTER", enrolled.Semester } });
  return SelectValues("PZAPIS", "PZIGNORREQ", ignored).isEmpty();
}

bool GetStudentEmployment(const QString& personNumber, QString& where) {
  where.clear();
  if (personNumber.isEmpty()) return false;
  Query query;
  query.SetSql("select OUPOCET, OUKDE from OSUVAZKY where OUIDOS = :PERSON");
  query.Params["PERSON"].Value = personNumber;
  // After an error the answer is true with an empty place, so the caller must not rely on the
  // place being filled.
  if (!ExecQuery(query, { .Caption = "Chyba při zjišťování prac. úvazků studenta" })) return true;
  where = query["OUKDE"].Text();
  return query["OUPOCET"].AsInt() > 0;
}

bool GetActiveStudiesOfPerson(int person, QString& faculties) {
  faculties.clear();
  if (person < 0 || SameCode(Settings().InstallationC, InstallationCode)) return false;
  Query query;
  query.Sql = {
    "select distinct Nvl(F.NAZEV, '??? ' || S.SFAK) FACULTY from STUDIUM S left join FAK F on F.KOD = S.SFAK",
    " where S.SOIDENT = :PERSON and S.SSTAV in ('S', 'O', 'D', 'R', 'V', 'U') and substr(S.SDRUH, 1, 1) in ('B', 'M', 'N', 'D', 'R')",
    " order by 1"
  };
  query.Params["PERSON"].Value = person;
  if (!ExecQuery(query, { .Caption = "Chyba při zjišťování aktivních studií uchazeče" })) return false;
  QStringList names;
  for (query.First(); !query.Eof(); query.Next()) names << query["FACULTY"].Text();
  faculties = names.join(", ");
  return !names.isEmpty();
}

// Attempts are left, or the last one was no failure.
static QStringList AttemptsLeft(const QString& allowed, const QString& lastResult, const QString& used) {
  // The limit is taken from the second character of ZTYP when ZNSEM is 2, else from the first. The
  // aliases K, S and P must exist in the query.
  const QString most =
      allowed +
      "(case when K.ZNSEM = '2' then substr(K.ZTYP, 2, 1) else substr(K.ZTYP, 1, 1) end, S.SDRUH, P.PFAKULTA, P.VPOCZAPOCET)";
  // Three ways to pass, joined by "or" inside one bracket. With a limit of 3, two used attempts
  // pass; three pass only if the last result is not among the listed ones. A limit below 1 lets
  // everything pass.
  return { " and (" + most + " < 1", " or " + lastResult + " not in ('-', '=', '4', 'F', 'K', 'N')",
           " or Nvl(" + used + ", 0) < " + most + ")" };
}

QStringList BuildUnfinishedExamsWhere(const UnfinishedExams& exams) {
  const QString year = "'" + QString::number(exams.Year) + "'";
  // The last piece keeps only the latest enrolment of the subject: year and semester are joined,
  // so 2023 and 2 become 20232, which sorts after 20231. Every later piece starts with a blank and
  // "and", since the list is joined into one text.
  QStringList where = { "where S.SIDENT = K.ZIDENT",
                        " and K.ZPOVINN = P.POVINN and " + (exams.ByCurrentSubject ? year : "K.ZSKR") +
                            " between P.VPLATIOD and P.VPLATIDO",
                        " and K.ZSKR2 < '" + QString::number(exams.YearLimit) + "'",
                        " and K.ZSPLSEM = 'N' and Nvl(K.ZVYSL, '-') <> '='",
                        " and K.ZSKR || K.ZSEM = (select max(X.ZSKR || X.ZSEM) from ZKOUS X",
                        " where X.ZIDENT = K.ZIDENT and X.ZPOVINN = K.ZPOVINN and X.ZNSEM = K.ZNSEM)" };
  where << AttemptsLeft("FCE_VRAT_POCTY_ZKPOKUSU",
                        "coalesce(K.ZKVYSL5, K.ZKVYSL4, K.ZKVYSL3, K.ZKVYSL2, K.ZKVYSL1, '-')", "K.ZVT");
  where << AttemptsLeft("FCE_VRAT_POCTY_ZAPPOKUSU", "Nvl(K.ZZAPVYSL, '-')", "K.ZZAPVT");
  if (!exams.StateExamsOnly) return where;
  // In this installation subjects marked PSMIVICLET count too if ZSKR2 is the given year. The
  // limit on ZSKR2 above still holds, so this adds rows only when Year lies below YearLimit.
  const bool alsoMovable = SameCode(Settings().InstallationC, InstallationCode);
  where << " and (K.ZTYP in ('1', 'D', 'I', 'M', 'B')" +
               (alsoMovable ? " or K.ZSKR2 = " + year + " and P.PSMIVICLET = 'T'" : "") + ")";
  return where;
}

// The subquery refers to D.DID, so the outer query must use the alias D. Nvl makes a request
// without a state count; a bare null would fail the "not in" test.
QString GetDiplomaRequestCountSql() {
  return "(select count(*) from DIPLZADOSTI Z where Z.DID = D.DID and Nvl(Z.DSTAV, '-') not in ('N', 'Z')"
         " and Z.DTYP in ('A', 'B', 'C', 'D', 'E', 'F', 'G', 'L', 'N', 'O', 'P', 'R', 'S'))";
}

Where MakeCommitteeTeacherCondition(const QString& faculty, const QString& field, const QString& form) {
  const QString rule = GetFacultyParams(faculty).pmSkolitelPGS;
  if (rule == "U") return {};
  // A missing start or end of membership is replaced by today, which leaves that side open. The
  // subquery's bracket stays open until the optional conditions have been added.
  Where where(
      "KOD in (select U.UCIT from KOMISE_UCIT U, KOMISE K, TKOMISE T where U.KOMISE = K.KOD and K.TYP = T.KOD and T.OBLAST = 'I'"
      " and trunc(sysdate) between Nvl(U.PLATNOSTOD, trunc(sysdate)) and Nvl(U.PLATNOSTDO, trunc(sysdate))");
  if (rule != "I") {
    where.Text += " and K.OBOR = :COMMITTEE_FIELD";
    where.Values["COMMITTEE_FIELD"] = field;
  }
  if (rule == "F") {
    where.Text += " and K.FST = :COMMITTEE_FORM";
    where.Values["COMMITTEE_FORM"] = form;
  }
  where.Text += ")";
  return where;
}
