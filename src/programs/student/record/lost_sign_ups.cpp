/*
 * Finds what a change of state took from the student by comparing journal tables with the live
 * ones. Each kind of sign-up is a row of SQL fragments from which the loop builds one counting
 * query, and a matriculation term has a query of its own. The queries share one set of bound
 * values. With a later day given, further conditions leave out what the later stop would have
 * taken anyway.
 */
#include "programs/student/record/lost_sign_ups.h"

#include "common/sql/statements.h"
#include "domain/calendar/open_terms.h"

namespace {
// The fragments are pasted into the query, where the journal table goes by the name of the live
// one. In Same, ROZVST.RSSEM is therefore the journal row and t.RSSEM the row he has now.
struct SignUps {
  const char *Name, *Table, *Study;
  const char* Same;  // as one that he has now, which is `t`
  // What an end and an interruption that begin on the day :UNTIL, in the semester :TERM, leave him.
  const char *LeftByEnd, *LeftByInterruption;
};
}  // namespace

QStringList NameLostSignUps(const LostWithState& lost) {
  static const SignUps all[] = {
    { "rozvrh", "ROZVST", "RSSTUDENT",
      "t.RSZPOVINN = ROZVST.RSZPOVINN and t.RSSKR = ROZVST.RSSKR and t.RSSEM = ROZVST.RSSEM",
      "RSSKR || RSSEM <= :TERM and exists (select 1 from ZKOUS where ZIDENT = RSSTUDENT and ZSKR = RSSKR and ZSEM = RSSEM"
      " and ZPOVINN = RSZPOVINN)",
      "RSSKR || RSSEM < :TERM" },
    { "předběžné zápisy", "PZAPIS", "PZSIDENT", "t.PZPOVINN = PZAPIS.PZPOVINN and t.PZSKR = PZAPIS.PZSKR",
      "PZSKR || PZSEMZAC <= :TERM and PZVERSE <> '1'", "PZSKR || PZSEMZAC < :TERM" },
    { "přihlášky na termíny zkoušek", "ZKTRMST", "STUDENT", "t.TERMIN = ZKTRMST.TERMIN",
      "exists (select 1 from ZKTERMIN where ZTID = TERMIN and trunc(ZTDATUM) <= :UNTIL)",
      "exists (select 1 from ZKTERMIN"
      " where ZTID = TERMIN and (trunc(ZTDATUM) < :UNTIL or ZTATR in ('1', '2', '3', 'S')))" },
  };
  QVariantMap values{ { "STUDY", lost.Study }, { "CHANGE", lost.Change } };
  const bool later = !lost.Until.isNull();
  // UNTIL and TERM are bound only here, since the conditions that use them are added only for a
  // later day.
  if (later) {
    values["UNTIL"] = lost.Until;
    // The term is the second part between asterisks. It is compared with year and semester joined,
    // so '2024' and '1' make '20241'. An end leaves the sign-ups up to and including that term, an
    // interruption only those before it.
    values["TERM"] = GetOpenTermsAt(lost.Faculty, "AKADSEM", lost.Until).section('*', 1, 1);
  }
  QStringList names;
  const auto count = [&](const QString& query) {
    return Value(query, values, "Nepodařilo se zjistit, z čeho byl student odhlášen.").toInt();
  };
  // A journal row counts when it came after a save of this study, at most one minute later, and
  // that save is the change of state or a later one. With a save at 10:00:00, a row of 10:00:40
  // counts and one of 10:05:00 does not. Sign-ups that he has again are left out.
  for (const SignUps& one : all) {
    // What went with a save of the study, not what a clerk has deleted by hand.
    QString lostRows = QString(R"(
      select count(*)
        from ZZZL_%1 %1 join LMT_MASTER m on m.MASTER_ID = %1.MASTER_ID
       where %1.%2 = :STUDY and %1.MASTER_ID = %1.NEXT_MASTER_ID and %1.MASTER_ID > :CHANGE
         and not exists (select 1 from %1 t where t.%2 = :STUDY and %3)
         and exists (select 1 from ZZZL_STUDIUM u join LMT_MASTER c on c.MASTER_ID = u.MASTER_ID
                      where u.SIDENT = :STUDY and u.MASTER_ID >= :CHANGE and u.MASTER_ID < m.MASTER_ID
                        and m.CAS <= c.CAS + interval '1' minute))")
                           .arg(one.Table, one.Study, one.Same);
    if (later) lostRows += QString(" and ") + (lost.Ends ? one.LeftByEnd : one.LeftByInterruption);
    if (const int times = count(lostRows)) names << QString("%1 (%2×)").arg(one.Name).arg(times);
  }
  // A negative IDIMAT is the number of the term with its sign turned, as the condition below
  // shows. The row must be dated between midnight of the day of the change and one minute after
  // it.
  QString matriculation = R"(
    select count(*)
      from IMAT2USA join LMT_MASTER c on c.MASTER_ID = :CHANGE
     where SIDENT = :STUDY and IDIMAT < 0 and DIDIMAT between trunc(c.CAS) and c.CAS + interval '1' minute)";
  // Only a later end narrows this, to terms held by that day. For a later interruption the count
  // stays as it is.
  if (later && lost.Ends)
    matriculation += " and exists (select 1 from PROMOCE_TERMIN where TIDTERMIN = -IDIMAT and trunc(TOD) <= :UNTIL)";
  if (count(matriculation) > 0) names << "termín imatrikulace";
  return names;
}
