/*
 * Counts a person's studies by group, lists what he still has open and follows a study back
 * through its transfers. The counting turns the group letter into a condition on STUDIUM and, for
 * two groups, falls back to PRIHLASKA. The last two functions share one subquery that names :STUDY
 * twice, so whoever builds a query on it has to bind that name.
 */
#include "domain/rules/person_studies.h"

#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"

PersonStudies CountPersonStudies(int person, QChar group, int excludedStudy) {
  static const QString running = "SSTAV in ('S', 'O', 'D', 'R', 'V', 'P', 'U')", degrees = " in ('B', 'M', 'N', 'D')";
  // Running studies count whatever their date, finished ones (A, Z) only when SDSTAV lies after
  // the given day.
  static const auto runningOrEndedAfter = [](const QString& day) {
    return "SDRUH" + degrees + " and (" + running + " or (SSTAV in ('A', 'Z') and SDSTAV > " + day + "))";
  };
  static const std::map<QChar, QString> conditions = { { 'C', "SDRUH in ('I', 'P')" },
                                                       { 'M', runningOrEndedAfter("DATE '1998-12-31'") },
                                                       { 'N', "SDRUH" + degrees },
                                                       { 'O', runningOrEndedAfter("DATE '1998-12-31'") },
                                                       { 'P', runningOrEndedAfter("Trunc(SYSDATE) - 180") },
                                                       { 'S', running },
                                                       { 'Z', "" } };
  const auto condition = conditions.find(group);
  if (condition == conditions.end() && CurrentAgendaTable != tbNUCHA) return { .Any = true };
  if (!person) return {};
  Where studies("SOIDENT = :PERSON", { { "PERSON", person } });
  if (condition != conditions.end()) AddCondition(studies, condition->second);
  // The state is looked at only together with an excluded study. Nvl keeps studies without a
  // state, which "not in" alone would drop.
  if (group == 'Z' && excludedStudy)
    AddCondition(studies, { "SIDENT <> :STUDY and Nvl(SSTAV, '*') not in ('A', 'Z')", { { "STUDY", excludedStudy } } });
  const std::optional<int> count = CountRows("STUDIUM", studies, "Zjišťování studií");
  if (!count) return {};
  // For N and O, no study is not yet the answer: applications are counted too. They can set Any,
  // but Count stays 0; if that second count fails, it is -1 again.
  if (*count || (group != 'N' && group != 'O')) return { *count > 0, *count };
  const std::optional<int> applications = CountRows(
      "PRIHLASKA", { "UOIDENT = :PERSON and UDRUH" + degrees, { { "PERSON", person } } }, "Zjišťování studií");
  return applications ? PersonStudies{ *applications > 0, 0 } : PersonStudies();
}

QStringList WhatStillRuns(int person) {
  QStringList lines;
  for (Dataset& record : Rows(R"(
         select SFAK FAK, 'studium' CO, SIDENT IDENT, SOBOR OBOR
           from STUDIUM where SOIDENT = :PERSON and nvl(SSTAV, SNSTAV) not in ('A', 'Z', 'N')
         union all
         select UFAK, 'přihláška', UIDENT, UOBOR
           from PRIHLASKA where UOIDENT = :PERSON and USIDENT is null and USPIS = 'O'
          order by 1, 2 desc, 3)",
                              { { "PERSON", person } })) {
    lines << QString("%1: %2 %3, %4")
                 .arg(record["FAK"].Text(), record["CO"].Text(), record["IDENT"].Text(), record["OBOR"].Text());
  }
  return lines;
}

QString StudyAndItsFormerOnes() {
  const QString transfer = "HTAB = 'S' and HTYP = '*' and HPOZN like 'Převod z %' and nvl(HTRIDA, '0') < '7'";
  // A text that is not all digits gives null instead of a failing to_number. If 30 was transferred
  // from 20 and 20 from 10, the walk yields 30, 20 and 10; nocycle ends a circle of transfers.
  const QString former = "case when regexp_like(HINFO, '^[0-9]+$') then to_number(HINFO) end";
  return QString(R"((select :STUDY from DUAL
                   union all
                   select FORMER from (select %2 FORMER from HIST
                                        start with HIDENT = :STUDY and %1
                                        connect by nocycle HIDENT = prior %2 and %1)))")
      .arg(transfer, former);
}

QueryRows StudyWithFormerOnes(int study) {
  return Rows(
      "select SIDENT, SDRUH, SDSTUPR from STUDIUM where SIDENT in " + StudyAndItsFormerOnes() + " order by SDSTUPR",
      { { "STUDY", study } });
}
