/*
 * Keeps unpaid scholarship claims in WSTIP in step with doctoral decisions and finds the months
 * already paid with another amount. A claim counts as paid once WDP is set: the updates and
 * deletes here require it to be null, while the search for paid months requires the opposite. A
 * changed amount goes through ResetStipendApproval, so an old approval cannot cover it. The paid
 * amounts come from SQL fragments that are built on each other.
 */
#include "domain/fees/scholarship_claims.h"

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/fees/money.h"
#include "shell/faculty_parameters.h"

// "2024" and "12" become "2025" and "01", "2024" and "9" become "2024" and "10". The padding to
// two digits keeps the joined "YYYYMM" in calendar order when months are compared.
QString NextYearMonth(QString& year, QString& month) {
  const bool december = month.toInt() == 12;
  if (december) year = QString::number((year.toInt() ? year.toInt() : 1348) + 1);
  month = QString::number(december ? 1 : month.toInt() + 1).rightJustified(2, '0');
  return year + month;
}

// The month only ever moves forward: with 202405 a claim for 202403 goes to 202405 and one for
// 202406 stays. An empty YearMonth is null to Oracle, the comparison then fails and the month is
// kept. Whether the claim waits with "P" or with an empty state depends on the faculty's
// parameter.
void ResetStipendApproval(const ChangedClaim& claim) {
  Change(R"(
    update WSTIP
       set WSCHVALENO = :APPROVAL, WKDOSCHVALIL = null, WKDYSCHVALIL = null,
           ROKMES = case when ROKMES < :MONTH then :MONTH else ROKMES end
     where WID = :ID and WDP is null)",
         { { "APPROVAL", GetFacultyParams(claim.Faculty).pmWStipSchval ? "P" : "" },
           { "MONTH", claim.YearMonth },
           { "ID", claim.Id } },
         "Nepodařilo se změnit stav stipendia pro web");
}

int FollowDoctoralDecisions(int study) {
  int changed = 0;
  DbTransaction together;
  // GRANTED is null when no surcharge fits, for instance after a cancelled letter. The surcharge
  // is looked up by ROKMESOD and by ROKMES only where that is null, so a claim whose payment was
  // moved to a later month still finds the month it was granted for.
  const QString unpaid = QString(R"(
         select WID, WIDENT, CASTKA, SFAK,
                (select max(m.VYPLATIT)
                   from DP_ROZHODNUTI r
                   join DP_DOPLATEK m on m.IDROZHODNUTI = r.ID
                   join DORUCOVANI d on d.ID = r.ID_ROZHODNUTI
                  where r.ID_ROZHODNUTI = IDROZH and r.SIDENT = WIDENT
                    and m.ROKMESOD = nvl(WSTIP.ROKMESOD, WSTIP.ROKMES)
                    and m.ROKMESOD >= nvl(r.OBDOBIOD, m.ROKMESOD) and %1) GRANTED
           from WSTIP join STUDIUM on SIDENT = WIDENT
          where WIDENT = :STUDY and WDP is null and TYPSTIP in (select TYPSTIP from DP_MFVS)
            and IDROZH in (select ID_ROZHODNUTI from DP_ROZHODNUTI where SIDENT = :STUDY))")
                             .arg(NotCancelled("d"));
  for (Dataset& claim : Rows(unpaid, { { "STUDY", study } })) {
    const Money granted = claim["GRANTED"].AsMoney();
    if (granted == claim["CASTKA"].AsMoney()) continue;
    ++changed;
    const QVariantMap key{ { "ID", claim["WID"].Value() } };
    if (granted <= 0) {
      Change("delete from WSTIP where WID = :ID and WDP is null", key);
      continue;
    }
    Change("update WSTIP set CASTKA = :AMOUNT where WID = :ID and WDP is null",
           { { "AMOUNT", SqlMoney(granted) }, { "ID", claim["WID"].Value() } });
    // YearMonth is left empty, so the claim loses its approval but keeps its month.
    ResetStipendApproval({ .Id = claim["WID"].Text(), .Faculty = claim["SFAK"].Text() });
  }
  // Reached only after the last claim; an exception on the way leaves without committing the
  // changes made so far.
  together.Commit();
  return changed;
}

// Must stay above kPaidMonths, which copies this text during static initialisation. The additions
// are archive rows without STIPID but with KDO: a proposal of 10000 with an addition of -2000
// counts as 8000. A null VYPLATIT counts as paid.
const QString kPaidOfProposal = R"(
  (w.CASTKA + nvl((select round(sum(a.CASTKA), 2) from STIPARCH a
                    where a.SIDENT = w.WIDENT and a.ROKMES = nvl(w.ROKMESOD, w.ROKMES) and a.STIPID is null
                      and a.KDO is not null and nvl(a.VYPLATIT, 'A') <> 'N' and a.TYPSTIP in (select TYPSTIP from DP_MFVS)), 0)))";

// A month that was closed before the decision came has no proposal: the office has added it by hand.
static const QString kPaidMonths = R"(
  (select nvl(ROKMESOD, ROKMES) ROKMES, )" +
                                   kPaidOfProposal + R"( CASTKA, IDROZH, WDP DAY
     from WSTIP w
    where WIDENT = (select SIDENT from DP_ROZHODNUTI where ID = :ID) and WDP is not null
      and TYPSTIP in (select TYPSTIP from DP_MFVS)
   union all
   select ROKMES, round(sum(CASTKA), 2), 0, max(KDY)
     from (select SIDENT, TYPSTIP, ROKMES, CASTKA, VYPLATIT, KDY from STIP
           union all select SIDENT, TYPSTIP, ROKMES, CASTKA, VYPLATIT, KDY from STIPARCH) s
    where SIDENT = (select SIDENT from DP_ROZHODNUTI where ID = :ID) and nvl(VYPLATIT, 'A') <> 'N'
      and TYPSTIP in (select TYPSTIP from DP_MFVS)
      and not exists (select 1 from WSTIP w where w.WIDENT = s.SIDENT and s.ROKMES in (w.ROKMESOD, w.ROKMES)
                                              and w.WDP is not null and w.TYPSTIP in (select TYPSTIP from DP_MFVS))
    group by ROKMES))";

QString NamePaidOtherwise(int decision, PaidMonths months) {
  QStringList paidOtherwise;
  // A paid month belongs to the decision by its letter, or from OBDOBIOD on if the decision has no
  // letter yet or the month was paid without a proposal (IDROZH 0). The left join keeps months
  // without a surcharge, which compare as 0, so a month paid with 5000 and no longer granted is
  // named. trunc lets payments made earlier on the day of KDY count too; without KDY all months
  // do.
  for (Dataset& claim : Rows(R"(
         select substr(p.ROKMES, 1, 4) || '/' || substr(p.ROKMES, 5) MONTH
           from DP_ROZHODNUTI r
           join )" + kPaidMonths +
                                 R"( p on p.IDROZH = r.ID_ROZHODNUTI
                   or p.ROKMES >= r.OBDOBIOD and (r.ID_ROZHODNUTI is null or p.IDROZH = 0)
           left join DP_DOPLATEK m on m.IDROZHODNUTI = r.ID and m.ROKMESOD = p.ROKMES
                                  and m.ROKMESOD >= nvl(r.OBDOBIOD, m.ROKMESOD)
          where r.ID = :ID and nvl(m.VYPLATIT, 0) <> p.CASTKA
            and (:ALL_MONTHS = 1 or p.DAY >= trunc(nvl(r.KDY, p.DAY)))
          order by MONTH)",
                             { { "ID", decision }, { "ALL_MONTHS", int(months == PaidMonths::All) } }))
    paidOtherwise << claim["MONTH"].Text();
  return paidOtherwise.isEmpty() ? QString()
                                 : "Za " + paidOtherwise.join(", ") +
                                       " už byla vyplacena jiná částka. Rozdíl vyřiďte ve stipendiích studenta.";
}
