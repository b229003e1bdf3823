/*
 * Two queries over the doctoral boards: one returns the chair of a field's board, the other builds
 * a condition on teacher codes whose strictness follows a faculty parameter.
 */
#include "domain/staff/committee_teachers.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "shell/faculty_parameters.h"

QString GetFieldBoardChair(const QString& field) {
  Query query;
  query.SetSql(
      R"(
        select UCIT
          from KOMISE, KOMISE_UCIT
         where KOMISE = KOD and TYP = 'RDSO' and OBOR = :FIELD and FUNKCE = 'P'
           and (PLATNOSTOD is null or PLATNOSTOD <= sysdate)
           and (PLATNOSTDO is null or PLATNOSTDO >= trunc(sysdate)))");
  query.Params["FIELD"].Value = field;
  // A failed query and a field without a chair give the same empty text.
  return OpenQuery(query) && !query.Empty() ? query["UCIT"].Text() : QString();
}

Where MakeCommitteeTeacherCondition(const QString& faculty, const QString& field, const QString& form) {
  const QString rule = GetFacultyParams(faculty).pmSkolitelPGS;
  if (rule == "U") return {};
  Where where(
      "KOD in (select U.UCIT from KOMISE_UCIT U, KOMISE K, TKOMISE T where U.KOMISE = K.KOD and K.TYP = T.KOD"
      " and T.OBLAST = 'I'"
      " and trunc(sysdate) between Nvl(U.PLATNOSTOD, trunc(sysdate)) and Nvl(U.PLATNOSTDO, trunc(sysdate))");
  // "I" accepts members of a board for any field, "F" demands the field and the form, and other
  // values demand the field alone.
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
