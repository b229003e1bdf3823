#include "domain/rules/duplicate_studies.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/text/separated_text.h"
#include "domain/rules/study_codes.h"

DuplicityLevel GetDuplicityLevel(const QString& faculty, const QString& kind) {
  if (IsInStarList(kind, "*1*2*4*5*6*7*8*9*C*I*O*P*U*V*Z*")) return { .Level = 4, .Fixed = true };
  static QString cachedKey;
  static int cachedLevel = 4;
  if (const QString key = kind + faculty; key != cachedKey) {
    Query query;
    query.SetSql("select DUPLICITA from UCHADUPLICITY where FAKULTA = :FACULTY and DRUH = :KIND");
    query.Params["FACULTY"].Value = faculty;
    query.Params["KIND"].Value = kind;
    RunQuery(query, "Nenalezen parametr pro hlídání dulicit");  // a guess would let a second study in
    cachedLevel = !query.Empty() && !query["DUPLICITA"].IsNull() ? query["DUPLICITA"].AsInt() : 4;
    cachedKey = key;
  }
  return { .Level = cachedLevel };
}

QString ListDuplicateStudies(const DuplicateQuestion& study) {
  if (study.Level >= 5 || (study.Level < 3 && !IsDegreeStudy(study.Kind))) return {};
  Where same("SIDENT <> :STUDY and SOIDENT = :PERSON and Nvl(SSTAV, '*') not in ('A', 'Z')",
             { { "STUDY", study.Study }, { "PERSON", study.Person } });
  const auto equals = [&](const char* column, const QString& value) {
    AddCondition(same, { QString("%1 = :%1").arg(column), { { column, value } } });
  };
  equals("SFAK", study.Faculty);
  if (study.Level == 2) equals("SSTUPR", study.Programme);
  if (study.Level >= 3) equals("SDRUH", study.Kind);
  if (study.Level >= 3) equals("SOBOR", study.Field);
  if (study.Level == 4) equals("SFST", study.Form);
  Query others;
  others.SetSql("select SIDENT from STUDIUM where " + same.Text + " order by SIDENT");
  others.Bind(same.Values);
  RunQuery(others, "Chyba při kontrole duplicit");
  QStringList keys;
  for (; !others.Eof(); others.Next()) keys << others["SIDENT"].Text();
  return keys.join(", ");
}
