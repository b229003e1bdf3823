/*
 * Looks up the facts about an application that the letters quote: its dates, the last day to
 * apply, the decision in force and the delivered notice of defects. Each function runs one kind of
 * query and orders the rows so that the first is the one to use. Letters start with ApplicationOf,
 * whose Id is the key for LastDayToApply and DecisionInForce.
 */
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
  // The first table with a matching row wins, so the order matters only when both have one. The
  // appeals program looks in AUCHA first.
  if (applicant && RunningProgram == 'O') std::ranges::reverse(tables);
  for (const QString& table : tables) {
    // Applicants are matched by UIDENT, others by USIDENT, where several applications may match
    // and the highest UIDENT is taken. The last column takes the day of the review, else that of
    // the supplementary decision, else that of the decision itself.
    QueryRows found = Rows(QString(R"(
      select UIDENT, UDPRIHL, UDROZH, case when UVPRPREZKUM in ('D', 'P', 'R') then UDVPRPREZKUM
                                           when UVPRDOPLNOVACI = 'A' then UDVPRDOPLNOVACI else UDROZH end PRIJETI
        from %1 where %2 = :ID order by UIDENT desc)")
                               .arg(table, applicant ? "UIDENT" : "USIDENT"),
                           { { "ID", person["IDENT"] } });
    const auto day = [&found](const char* column) { return DateToText(found[column].AsDay()); };
    if (!found.Empty()) return { found["UIDENT"].Text(), day("UDPRIHL"), day("UDROZH"), day("PRIJETI") };
  }
  // Without an application all the fields are empty, and callers have to cope with that.
  return {};
}

QueryRows LastDayToApply(const QString& application) {
  // VLASTNI 1 returns the deadline, 0 only the flag PRISTI, and null neither. For the four listed
  // kinds the deadline must lie before 1 October of USKR, or five months later when UBEH is 2: for
  // 2026 that is 1 March 2027, and a deadline on that very day gives PRISTI. Other kinds skip this
  // test.
  return Rows(R"(
    select case when VLASTNI = 1 then DUPLATIDO end LHUTA, case when VLASTNI = 0 then 'A' end PRISTI
      from (select DUPLATIDO,
                   case when UDRUH not in ('B', 'D', 'M', 'N')
                             or DUPLATIDO < add_months(to_date(USKR || '-10-01', 'YYYY-MM-DD'), decode(UBEH, '2', 5, 0))
                        then 1 when DUPLATIDO is not null then 0 end VLASTNI
              from PRIHLASKA join FDOPARAM on FID = UFID where UIDENT = :ID))",
              { { "ID", application } });
}

// Whoever has got it has no other day of delivery when it is sent again.
QueryRows DecisionInForce(const QString& application, const QString& caption) {
  // The outer query finds the first dispatch, and the inner ones take the earliest days among it
  // and its repetitions. A decision sent on 1 November and again on 5 November counts as issued on
  // the 1st. The number falls back on UCHA_ODVOLANI when the dispatch has none.
  return Rows(QString(R"(
      select nvl(d.CJ, (select max(UCJ) from UCHA_ODVOLANI where UIDENT = :ID)) CJ,
             (select min(%1) from DORUCOVANI o where %2) VYDANO,
             (select min(o.DATUMDORUCENI) from DORUCOVANI o where %2) DATUMDORUCENI
        from DORUCOVANI d
       where d.UIDENT = :ID and d.TYPSOUBORU = 'ROZH' and nvl(d.STORNO, '-') <> 'A' and nvl(d.STAV, '-') <> 'S'
         and %3
       order by d.ID desc)")
                  .arg("nvl(o.DATUMVYPRAVENI, o.DATUMODESLANI)", "(o.ID = d.ID or " + IsRepetitionOf("o", "d") + ")",
                       IsFirstDispatch("d")),
              { { "ID", application } }, caption);
}

QueryRows DeliveredDefectNotice(const QString& ident) {
  // The note is returned as the defects only if it can be their text: not for a notice that came
  // as a file, not when it merely repeats the person's number, and not from 1000 characters up. In
  // these cases VADY is null, but the row with its number and days is still returned.
  return Rows(QString(R"(
    select ID, CJ, DATUMODESLANI, DATUMDORUCENI,
           case when %3 then null
                when POZNAMKA <> to_char(%1IDENT) and length(POZNAMKA) < 1000 then POZNAMKA end VADY
      from DORUCOVANI d
     where %1IDENT = :ID and TYPSOUBORU = 'VYZVOV' and DATUMDORUCENI is not null and %2 order by ID desc)")
                  .arg(AgendaLetter(), NotCancelled("d"), CameAsFile("d")),
              { { "ID", ident } });
}
