#include "domain/documents/delivery/ended_study.h"

#include "common/sql/statements.h"

QString NezpKindCode(const QString& documentType) {
  return documentType == "NEZP01" ? "2" : documentType == "NEZP02" ? "P" : "M";
}

bool HasStudyState(const StudyStateQuestion& asked) {
  if (asked.Study.isEmpty() || (!asked.KnownState.isEmpty() && !asked.KnownSubState.isEmpty()))
    return asked.KnownState == asked.State && asked.KnownSubState == asked.SubState;
  return !Value("select 1 from STUD where SIDENT = :ID and SSTAV = :STATE and SZSTAV = :SUBSTATE",
                { { "ID", asked.Study }, { "STATE", asked.State }, { "SUBSTATE", asked.SubState } })
              .isNull();
}
