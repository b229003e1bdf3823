// The letters that the fee windows issue.
#pragma once

#include <QDateTime>

class Dataset;

// The decisions ROZP: of one fee, or of all these. Returns when they are made or the user has given up.
void IssueFeeDecisions(const std::vector<int>& fees, bool wholeList);
// The call for payment VYZVP1 or VYZVP2, of a row of POPLATKY.
void IssueFeeCall(const QString& code, Dataset& fee);
QString WhyNoFeeCall(Dataset& fee);  // empty = something of it is owed
// What is owed may yet be lowered, deferred or cancelled: its review is open, or has let the student off, which is
// entered at the fee by hand. Empty = it is not; `since`, when a call was made: only what was stored after that moment
// counts, also a refusal that has put off the day in the call.
QString WhyReviewComesFirst(int fee, const QDateTime& since = {});
// Money that is perhaps for this fee waits to be paired. Empty = there is none; `since`: only what was credited on that
// day or later counts.
QString WhyPaymentComesFirst(Dataset& fee, const QDate& since = {});
// An appeal in time puts off the legal force of the decision on the fee until the rector's decision is delivered. For
// whoever has stored one of these days: a decision that was confirmed in spite of the appeal stays so.
void PutOffLegalForce(int fee, const QDate& appealed, const QDate& delivered);
// Whether one of the conditions below holds for a fee of a study.
bool HoldsOfFee(int fee, const QString& condition);
// How the study stands to the period of its fee, as a sentence without its full stop. Empty = the condition does not
// hold.
QString StudyBesideFee(int fee, const QString& condition);
// A condition: the study r is not enrolled for the academic year that is typed at fees X, p. After a return in the
// middle of a year only the results may tell that he studied.
inline const QString kNotEnrolledForFee = R"((
  p.TYP like 'X%'
  and (r.SSKR < p.ROK and r.SDNZAPIS is null or r.SSKR = p.ROK and r.SDZAPIS is null and r.SDZAPIS2 is null)
  and not exists (select 1 from ZKOUS e
                   where e.ZIDENT = r.SIDENT and e.ZSKR = p.ROK and coalesce(e.ZDATUM, e.ZZDATUM1) is not null)))";
// A condition: the study r goes on, and is not enrolled for the year of its fee p although most others of its faculty
// and kind are. Not every office enters these days, and who is taken over as studying has none in his first year.
inline const QString kMissedEnrolment =
    "(r.SSTAV in ('D', 'O', 'R', 'S') and r.SROKP < p.ROK and " + kNotEnrolledForFee + R"(
  and (select avg(decode(o.SSKR, p.ROK, nvl2(o.SDZAPIS, 1, 0), 0)) from STUDIUM o
        where o.SFAK = r.SFAK and o.SDRUH = r.SDRUH and o.SSTAV in ('D', 'O', 'R', 'S') and o.SROKP < p.ROK) > 0.5))";
// A condition: the study r was a self-payer's, and no longer is before the period of its fee p is over. A correction
// has no day.
inline const QString kNoLongerSelfPayer = R"((
  p.TYP = 'XSAMO' and r.SFINANCE <> '6' and nvl(r.SDFINANCE, p.PLATNOSTDO) <= p.PLATNOSTDO
  and exists (select 1 from PLATNA_HISTORIE h
               where h.HIDENT = r.SIDENT and h.HTAB = 'S' and h.HTYP in ('M', 'N') and h.HPODTYP = 'N' and h.HINFO = '6')))";
// A condition: the study r had been interrupted for all of the period of its fee p, and goes on since.
inline const QString kInterruptedBeforeReturn = R"((
  r.SSTAV not in ('A', 'P', 'Z') and r.SDSTAV > p.PLATNOSTDO
  and exists (select 1 from PLATNA_HISTORIE h
               where h.HIDENT = r.SIDENT and h.HTAB = 'S' and h.HTYP = 'S' and h.HPODTYP = 'P' and h.HDATUM <= p.PLATNOSTOD
                 and not exists (select 1 from PLATNA_HISTORIE n
                                  where n.HIDENT = h.HIDENT and n.HTAB = 'S' and n.HTYP = 'S' and n.HPODTYP <> 'P'
                                    and n.HDATUM >= h.HDATUM and n.HDATUM <= p.PLATNOSTDO))))";
// A condition: the study r ended before the period of its fee p, or is or was interrupted for all of it, or ended
// without an enrolment for it. Services are paid for afterwards, too, and so are consolidated debts.
inline const QString kStoppedBeforeFee = R"((
  p.TYP not like 'W%' and p.TYP <> 'XKONSOL'
  and (r.SSTAV in ('A', 'Z') and r.SDSTAV < p.PLATNOSTOD
       or r.SSTAV = 'P' and r.SDSTAV <= p.PLATNOSTOD and nvl(r.SDOSTAV, p.PLATNOSTDO) >= p.PLATNOSTDO
       or )" + kInterruptedBeforeReturn + R"(
       or r.SSTAV = 'Z' and )" + kNotEnrolledForFee +
                                         "))";
