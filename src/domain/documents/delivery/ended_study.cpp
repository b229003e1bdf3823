/*
 * Judges whether a letter still fits its study, either at once from the study's state or by a
 * condition on later calls that goes into a larger query.
 */
#include "domain/documents/delivery/ended_study.h"

#include "common/sql/statements.h"
#include "domain/documents/delivery/document_state.h"

QString NezpKindCode(const QString& documentType) {
  return documentType == "NEZP01" ? "2" : documentType == "NEZP02" ? "P" : "M";
}

bool HasStudyState(const StudyStateQuestion& asked) {
  // If only one of the two known values is filled, it is ignored and the row of STUD decides.
  if (asked.Study.isEmpty() || (!asked.KnownState.isEmpty() && !asked.KnownSubState.isEmpty()))
    return asked.KnownState == asked.State && asked.KnownSubState == asked.SubState;
  return !Value("select 1 from STUD where SIDENT = :ID and SSTAV = :STATE and SZSTAV = :SUBSTATE",
                { { "ID", asked.Study }, { "STATE", asked.State }, { "SUBSTATE", asked.SubState } })
              .isNull();
}

QString CalledAnewSince(const QString& notice, const QString& call) {
  // POZNAMKA holds the call's SVID as text, hence to_char. A call without a day of leaving makes
  // the comparison null and does not count.
  return QString(R"(
    exists (select 1 from STUD2VYZVA newer join DORUCOVANI sent on sent.POZNAMKA = to_char(newer.SVID)
             where newer.SVSIDENT = %2.SVSIDENT and newer.SVKOD = %2.SVKOD and newer.SVID > %2.SVID
               and sent.SIDENT = newer.SVSIDENT and sent.TYPSOUBORU = newer.SVKOD and %4 > %1.KDY and %3))")
      .arg(notice, call, NotCancelled("sent"), DayOfLeaving("sent"));
}
