/*
 * Builds the column names of the examination terms and the SQL expressions that callers put into
 * their own statements.
 */
#include "domain/applicants/exam_terms.h"

TermColumns GetTermColumns(int term) {
  if (term < 1 || term > kExamTerms) return {};
  const QString number = QString::number(term);
  const QString place = term <= 2 ? "UP%1" + number : term <= 4 ? "UU%1" + QString::number(term - 2) : "U%1" + number;
  // This uses replace because a digit follows the mark directly: arg would read U%15 as place 15.
  // Term 5 gives UDAT5, term 3 UUDAT1.
  const auto column = [&](const char* what) { return QString(place).replace("%1", what); };
  return { .Committee = "UKOMISE" + number,
           .Building = column("BUD"),
           .Substitute = "UNT" + number,
           .DistanceNote = "UPOZNDIST" + number,
           .Date = column("DAT"),
           .Room = column("MIS"),
           .Protocol = "UPROT" + number };
}

QString ExaminationRound(const QString& run, const QString& field) {
  return QString("(nvl(%1, '1') || nvl2((select MATKA from OBOR where KOD = %2), 'D', ''))").arg(run, field);
}

QString PointsInProtocol(const QString& application, const QString& year, const QString& part) {
  // Partial records with 20 and 30 points give 50. While the second has none, the counts are 2 and
  // 1, and the points of the record with ZKCAST 0 are taken instead.
  return QString(
             R"((select case when max(rec.ZKCAST) > 0 and count(decode(rec.ZKCAST, 0, null, 1)) = count(decode(rec.ZKCAST, 0, null, rec.BODY))
                           then sum(decode(rec.ZKCAST, 0, null, rec.BODY)) else max(decode(rec.ZKCAST, 0, rec.BODY)) end
                     from NUCHZKOUS rec where rec.UIDENT = %1 and rec.USKR = %2 and rec.UZKCIS = %3))")
      .arg(application, year, part);
}
