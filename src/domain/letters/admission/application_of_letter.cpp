#include "domain/letters/admission/application_of_letter.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/letters/engine/letter_inputs.h"
#include "shell/session_state.h"

LetterApplication ApplicationOf(const LetterPerson& person) {
  const bool applicant = WorksOnApplications();
  QStringList tables = { "PRIHLASKA", "AUCHA" };
  if (applicant && RunningProgram == 'O') std::ranges::reverse(tables);
  for (const QString& table : tables) {
    QueryRows found = Rows(QString(R"(
      select UIDENT, UDPRIHL, UDROZH, case when UVPRPREZKUM in ('D', 'P', 'R') then UDVPRPREZKUM
                                           when UVPRDOPLNOVACI = 'A' then UDVPRDOPLNOVACI else UDROZH end PRIJETI
        from %1 where %2 = :ID order by UIDENT desc)")
                               .arg(table, applicant ? "UIDENT" : "USIDENT"),
                           { { "ID", person["IDENT"] } });
    const auto day = [&found](const char* column) { return DateToText(found[column].AsDay()); };
    if (!found.Empty()) return { found["UIDENT"].Text(), day("UDPRIHL"), day("UDROZH"), day("PRIJETI") };
  }
  return {};
}

QueryRows LastDayToApply(const QString& application) {
  return Rows(R"(
    select case when VLASTNI = 1 then DUPLATIDO end LHUTA, case when VLASTNI = 0 then 'A' end PRISTI
      from (select DUPLATIDO,
                   case when UDRUH not in ('B', 'D', 'M', 'N')
                             or DUPLATIDO < add_months(to_date(USKR || '-10-01', 'YYYY-MM-DD'), decode(UBEH, '2', 5, 0))
                        then 1 when DUPLATIDO is not null then 0 end VLASTNI
              from PRIHLASKA join FDOPARAM on FID = UFID where UIDENT = :ID))",
              { { "ID", application } });
}

QueryRows DecisionInForce(const QString& application, const QString& caption) {
  return Rows(R"(
      select nvl(CJ, (select max(UCJ) from UCHA_ODVOLANI where UIDENT = :ID)) CJ,
             nvl(DATUMVYPRAVENI, DATUMODESLANI) VYDANO, DATUMDORUCENI
        from DORUCOVANI
       where UIDENT = :ID and TYPSOUBORU = 'ROZH' and nvl(STORNO, '-') <> 'A' and nvl(STAV, '-') <> 'S'
       order by ID desc)",
              { { "ID", application } }, caption);
}

QueryRows DeliveredDefectNotice(const QString& ident) {
  return Rows(QString(R"(
    select ID, CJ, DATUMODESLANI, DATUMDORUCENI,
           case when %3 then null
                when POZNAMKA <> to_char(%1IDENT) and length(POZNAMKA) < 1000 then POZNAMKA end VADY
      from DORUCOVANI d
     where %1IDENT = :ID and TYPSOUBORU = 'VYZVOV' and DATUMDORUCENI is not null and %2 order by ID desc)")
                  .arg(AgendaLetter(), NotCancelled("d"), CameAsFile("d")),
              { { "ID", ident } });
}
