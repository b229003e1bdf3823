/*
 * Creates the UPREZKUM row of an appeal, keeps its address up to date, and answers from requests
 * and dispatched letters whether the appeal has ended or its result must stand. Several functions
 * return SQL conditions as text, which others here build into their own statements. One list of
 * address columns serves comparing, updating and creating alike. Creating appeals locks the table
 * inside a transaction, whereas the updates of letters and addresses open none of their own.
 */
#include "domain/appeals/appeal_record.h"

#include "common/program_kind.h"
#include "common/sql/transactions.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/requests/request_rules.h"
#include "domain/services/records_service/service_gate.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// A null UPNEPLATNY would fail the comparison with 'A' and hide the row, so CreateAppealRecords()
// writes 'N' there. The year comes from UCHA_ODVOLANI: an application missing there has no valid
// appeal.
static const char kValidAppeal[] = R"(
    select * from UPREZKUM
     where UPUIDENT = :ID and UPNEPLATNY <> 'A' and UPSKR = (select USKR from UCHA_ODVOLANI where UIDENT = :ID))";

QueryRows ValidAppeal(const QString& application) { return Rows(kValidAppeal, { { "ID", application } }); }

void OpenValidAppeal(Query& appeal, const QString& application) {
  appeal.Close();
  appeal.SetSql(kValidAppeal, { { "ID", application } });
  appeal.Open();
}

bool IsLetterOnAppeal(const QString& documentType) {
  return RunningProgram == 'O' || QStringList{ "ROZHOD", "ROZHO2" }.contains(documentType);
}

// Both tests are needed: a representative entered without a town falls back to the address in the
// "UP" columns.
QString AppealAddressColumns(Dataset& appeal) {
  return appeal["UPMTYPOSOBY"].Text().toInt() > 0 && !appeal["UPMMESTO"].IsNull() ? "UPM" : "UP";
}

// One that stopped a former appeal says nothing of the newest.
static QString StoppedByResolution(const QString& application) {
  // A resolution that left on 5 March stops an appeal of 1 March but not one of 10 March. Without
  // any dated appeal, nvl compares the day with itself, so the resolution counts.
  return QString(R"(exists (select 1 from DORUCOVANI d
                  where d.UIDENT = %1 and d.TYPSOUBORU = 'USNEZPO' and %2
                    and %4 and %3 >= nvl((select max(DZADOST) from UZADOSTI where UIDENT = %1 and TYP = 'P'), %3)))")
      .arg(application, NotCancelled("d"), DayOfLeaving("d"), IsFirstDispatch("d"));
}

QString WhyAppealStands(const QString& application) {
  const auto any = [&](const QString& sql) { return !Value(sql, { { "ID", application } }).isNull(); };
  // The excluded codes are the six by which AdmittedByDean() knows an admission by the dean.
  // Whoever has one of them is not counted as studying because of the appeal, so both lists belong
  // together.
  const bool studies = any(R"(
    select max(USIDENT) from UCHA_ODVOLANI
     where UIDENT = :ID and UVPRPREZKUM in ('D', 'P', 'R') and nvl(UVPRDOPLNOVACI, '-') <> 'A'
       and nvl(UVPR, '-') not in ('10', '40', '50', '71', '79', '89'))");
  // Elsewhere than at the university the faculty writes to whoever was admitted by the rectorate.
  if (any("select max(ID) from DORUCOVANI d where UIDENT = :ID and DATUMODESLANI is not null"
          " and (TYPSOUBORU in ('ROZHOD', 'ROZHO2') or TYPSOUBORU in ('ROZH2', 'POZVZAP2')"
          " and exists (select 1 from UCHA_ODVOLANI where UIDENT = :ID and UVPRPREZKUM = 'R')) and " +
          NotCancelled("d")) ||
      any("select 1 from DUAL where " + StoppedByResolution(":ID")))
    return QString("Rozhodnutí o odvolání už bylo odesláno") +
           (studies ? " a uchazeč podle něj převeden do studia" : "");
  if (studies) return "Uchazeč už byl na základě odvolání převeden do studia";
  if (any("select max(UIDENT) from UCHA_ODVOLANI where UIDENT = :ID and UVPRPREZKUM in ('M', 'P')"))
    return "Po zrušení rozhodnutí děkana už bylo vydáno nové";
  return {};
}

// Beside a former appeal only the filing office brings another one. Any other request is the rectorate's own record of
// the same appeal.
QDate FirstAppealed(const QString& application) {
  // A request drops out when a newer one in force replaces it, and the earliest day of the rest is
  // the result. Say one is of 3 March and the filing office brings another, not premature, on 9
  // March: the result is 3 March, but 9 March if the first has VYSLEDEKZ 'K'.
  return Value(R"(
    select min(nvl(z.DZADOST, z.DT)) from UZADOSTI z
     where z.UIDENT = :ID and z.TYP = 'P' and nvl(z.VADAPREDODV, 'N') <> 'A'
       and not exists (select 1 from UZADOSTI newer
                        where newer.UIDENT = z.UIDENT and newer.TYP = 'P' and newer.ID > z.ID
                          and (newer.SPSLPODID is null
                               or nvl(newer.VADAPREDODV, 'N') <> 'A'
                                  and (z.VYSLEDEKZ = 'K'
                                       or exists (select 1 from DORUCOVANI d
                                                   where d.UIDENT = z.UIDENT and d.TYPSOUBORU = 'USNEZPO' and )" +
                   NotCancelled("d") + R"(
                                                     and d.DATUMODESLANI between trunc(z.DZADOST) and newer.DZADOST)))
                          and )" +
                   RequestInForce("newer") + ") and " + RequestInForce("z"),
               { { "ID", application } })
      .toDate();
}

// By the filing office: the rectorate's own record of an appeal is a request, too.
QString MendedByAnother(const QString& request) {
  // The argument is the alias of the former request in the caller's statement. It must differ from
  // "mended", or the row would be compared with itself and the condition could not hold.
  return QString(R"(exists (select 1 from UZADOSTI mended
             where mended.UIDENT = %1.UIDENT and mended.TYP = 'P' and mended.ID > %1.ID
               and mended.SPSLPODID is not null and nvl(mended.VADAPREDODV, 'N') <> 'A'
               and nvl(mended.VADADUPLICITA, 'N') <> 'A' and %2))")
      .arg(request, RequestInForce("mended"));
}

QString EndedAtFaculty(const QString& application) {
  // Hand in ":ID" or a column with its alias. A bare UIDENT would be taken for the column of
  // UZADOSTI or DORUCOVANI inside the subqueries and match regardless of the application.
  return QString(R"((exists (select 1 from UZADOSTI
              where ID = (select max(ID) from UZADOSTI where UIDENT = %1 and TYP = 'P') and VYSLEDEKZ in ('K', 'S'))
      or %2))")
      .arg(application, StoppedByResolution(application));
}

bool HasEndedAtFaculty(const QString& application) {
  return Value("select count(*) from DUAL where " + EndedAtFaculty(":ID"), { { "ID", application } }).toInt() > 0;
}

// The case turns an unknown result into 0. With the three flags 'A' and UVPR null, a bare
// condition would be null, and "not" before it null again, so the row would be lost both ways;
// here the negation is true.
QString AdmittedByDean() {
  return R"((case when UPRIJAT = 'A' and UVZDELANI = 'A' and UPODKLADY = 'A'
                   and UVPR in ('10', '40', '50', '71', '79', '89') then 1 else 0 end = 1))";
}

// One that is only ticked at the application has no request.
QString AppealsAgainstStop(const QString& application) {
  // trunc() lets a resolution that left at 14:00 count for an appeal dated the same day at
  // midnight.
  return QString(R"((exists (select 1 from DORUCOVANI d
              where d.UIDENT = %1 and d.TYPSOUBORU in ('USNENP', 'USNEPP', 'USNEZP', 'USNEZR')
                and trunc(%3) <= nvl((select max(z.DZADOST) from UZADOSTI z where z.UIDENT = %1 and z.TYP = 'P'), sysdate)
                and %2)))")
      .arg(application, NotCancelled("d"), DayOfLeaving("d"));
}

bool IsAppealAgainstStop(const QString& application) {
  return Value("select count(*) from DUAL where " + AppealsAgainstStop(":ID"), { { "ID", application } }).toInt() > 0;
}

void OutdateAppealLetter(const QString& application) {
  Change(R"(
    update DORUCOVANI set KLADNEROZH = 'X'
     where UIDENT = :ID and TYPSOUBORU = 'ROZHOD' and DATUMODESLANI is null and KLADNEROZH is not null)",
         { { "ID", application } });
}

void OutdateAllAppealLetters(const QString& application) {
  Change(R"(
    update DORUCOVANI set KLADNEROZH = 'X'
     where UIDENT = :ID and TYPSOUBORU in ('ROZHOD', 'ROZHO2') and DATUMODESLANI is null)",
         { { "ID", application } });
}

// The columns of the address for the decision, and what the application `a` says of them.
static const std::vector<std::pair<QString, QString>>& OwnAddress() {
  static const std::vector<std::pair<QString, QString>> address = [] {
    std::vector<std::pair<QString, QString>> all{ { "UPTRVADR", "decode(a.UUJAKAADR, '2', 'N', 'A')" } };
    for (const QString part : { "ULICE", "BYT", "PSC", "MESTO", "STAT" })
      all.emplace_back("UP" + part, QString("decode(a.UUJAKAADR, '2', a.U%1P2, a.U%1)").arg(part));
    return all;
  }();
  return address;
}

// nvl on both sides lets two empty columns count as equal. Otherwise a null could make the whole
// condition unknown, and the "not" in TakeOwnAddress() would miss a changed address.
static QString IsOwnAddress(const QString& appeal) {
  QStringList same;
  for (const auto& [column, own] : OwnAddress())
    same << QString("nvl(%1.%2, '-') = nvl(%3, '-')").arg(appeal, column, own);
  return '(' + same.join(" and ") + ')';
}

// The comparison needs the old address: after the change is stored, the appeals that should move
// with it would no longer match.
AppealsAtOwnAddress::AppealsAtOwnAddress(const QVariant& person) {
  for (Dataset& appeal : Rows(R"(
    select p.UPID from UPREZKUM p
      join NUCHA a on a.UIDENT = p.UPUIDENT and a.USKR = p.UPSKR
     where a.UOIDENT = :PERSON and p.UPNEPLATNY <> 'A' and )" +
                                  IsOwnAddress("p") + " order by p.UPID",
                              { { "PERSON", person } }))
    appeals_ << appeal["UPID"].Text();
}

// The decision that waits for its dispatch names the former one.
static void TakeOwnAddress(const QString& condition) {
  // The letters come first, because after the update the addresses are equal and this query would
  // find no difference. An appeal whose address already agrees keeps its letter.
  for (Dataset& appeal :
       Rows("select UPUIDENT from UPREZKUM where " + condition +
            " and exists (select 1 from NUCHA a where a.UIDENT = UPUIDENT and not " + IsOwnAddress("UPREZKUM") + ")"))
    OutdateAppealLetter(appeal["UPUIDENT"].Text());
  QStringList columns, contents;
  for (const auto& [column, own] : OwnAddress()) {
    columns << column;
    contents << own;
  }
  // Columns and contents match by position. The condition must admit only appeals with a row in
  // NUCHA, since for others the subquery is empty and the update would set the whole address to
  // null.
  Change(QString("update UPREZKUM set (%1) = (select %2 from NUCHA a where a.UIDENT = UPUIDENT) where ")
             .arg(columns.join(", "), contents.join(", ")) +
         condition);
}

void AppealsAtOwnAddress::Follow() const {
  if (!appeals_.isEmpty()) TakeOwnAddress("UPID in (" + appeals_.join(", ") + ")");
}

void FollowCorrectedApplications() {
  const MayFail optional;
  // An Error in the first change also skips the second, and neither reaches the caller, who
  // carries on with the data as they are.
  try {
    // What the appeal repeats was valid until after its last save, so nobody has entered it for the appeal alone.
    TakeOwnAddress(R"(UPNEPLATNY <> 'A' and exists (
      select 1 from NUCHA a
        join ZZZL_OSOBA z on z.OIDENT = a.UOIDENT
        join LMT_MASTER ended on ended.MASTER_ID = z.NEXT_MASTER_ID and ended.CAS > UPDT
       where a.UIDENT = UPUIDENT and a.USKR = UPSKR and nvl(a.UUJAKAADR, '-') <> '2' and a.UMESTO is not null
         and UPMESTO || ',' || UPPSC || ',' || UPULICE
             = z.OMESTO || ',' || z.OPSC || ',' || trim(z.OULICE || ' ' || z.OCPORI)
         and UPMESTO || ',' || UPPSC || ',' || UPULICE <> a.UMESTO || ',' || a.UPSC || ',' || a.UULICE))");
    // A later day may be that of another request for the same appeal.
    Change(R"(
      update UPREZKUM set UPDPRIJETI = (select a.UPDPRIJETI from PRIHLASKA a where a.UIDENT = UPUIDENT)
       where UPNEPLATNY <> 'A' and exists (
         select 1 from PRIHLASKA a
           join ZZZL_PRIHLASKA z on z.UIDENT = a.UIDENT and z.UPDPRIJETI > a.UPDPRIJETI
           join LMT_MASTER ended on ended.MASTER_ID = z.NEXT_MASTER_ID and ended.CAS > UPDT
          where a.UIDENT = UPUIDENT and a.USKR = UPSKR and z.UPDPRIJETI = UPREZKUM.UPDPRIJETI))");
  } catch (const Error&) {
  }
}

// An appeal that went back to the faculty and comes again keeps the appellant's representative, and the address that
// was given with him.
static QString OfRepresentative(const QString& column, const QString& own) {
  // r is the newest earlier record of the same year, joined from the left: without one,
  // UPMTYPOSOBY is null and the own value is taken.
  return QString("case when r.UPMTYPOSOBY in ('1', '2') then r.%1 else %2 end").arg(column, own);
}

int CreateAppealRecords(const QString& table, const QString& condition, const QVariantMap& values) {
  static const QStringList flags = QString(R"(
    UPVYRAZEN UPDUVZDRAV UPDUVSOC UPDUVMOTIV UPDUVPRIPR UPDUVPRUBEH UPDUVHODN UPDUVOSTAT UPDUVZADNY UPVYSLEDEK
    UPZVEREJNIT UPZKZMENA UPDUVZAKON UPDUVVQ UPDUVFAK UPDUVDALSI UIOTISK UPDUVJINE UPNEPLATNY)")
                                       .simplified()
                                       .split(' ');
  // The number of the newest request for a review, else that of the newest attached appeal.
  const QString number = !AtUniversity() ? "null" : R"(
    nvl((select CJZ from UZADOSTI
          where ID = (select max(ID) from UZADOSTI where UIDENT = a.UIDENT and TYP = 'P')),
        (select UPSPSLCJ from UPPRILOHA
          where UPPID = (select max(UPPID) from UPPRILOHA where UPUIDENT = a.UIDENT and UPPAPLIKACE = 'ODVROZ'))))";
  QStringList columns = flags, contents(flags.size(), "'N'");
  const auto add = [&](const QString& column, const QString& own) {
    columns << column;
    contents << OfRepresentative(column, own);
  };
  for (const auto& [column, own] : OwnAddress()) add(column, own);
  add("UPMTYPOSOBY", "'0'");
  for (const char* column : { "UPMJMENOZAST", "UPMDATNAREVIDC", "UPMDS", "UPMULICE", "UPMMESTO", "UPMSTAT", "UPMPSC" })
    add(column, "null");
  QVariantMap all = values;
  all["WHO"] = CurrentLogin;
  // The brackets keep an "or" in the caller's condition from bypassing the test for a valid
  // appeal.
  const QString without = QString(R"((%1)
       and not exists (select 1 from UPREZKUM p
                        where p.UPUIDENT = a.UIDENT and p.UPSKR = a.USKR and p.UPNEPLATNY <> 'A'))")
                              .arg(condition);
  DbTransaction together;
  // Others can still read the table, but nobody can add an appeal between the test for a valid one
  // and the insert.
  Change("lock table UPREZKUM in share row exclusive mode");
  // Must run before the insert: afterwards these applications have a valid appeal, and the
  // condition would pick none of them.
  HoldBackAppealed({ QString("d.UIDENT in (select a.UIDENT from %1 a where %2)").arg(table, without), values });
  const int created = Change(QString(R"(
    insert into UPREZKUM (UPID, UPKDO, UPDT, UPUIDENT, UPSKR, UPDPRIJETI, UPSPISOVYZNAK, UPCJ, %1)
    select 0, :WHO, sysdate, a.UIDENT, a.USKR, a.UPDPRIJETI, 'D II/2', %2, %3
      from %4 a
      left join UPREZKUM r on r.UPID = (select max(UPID) from UPREZKUM where UPUIDENT = a.UIDENT and UPSKR = a.USKR)
     where %5)")
                                 .arg(columns.join(", "), number, contents.join(", "), table, without),
                             all, "Selhalo přidání nového odvolání");
  together.Commit();
  return created;
}

// No row created means either that a valid appeal exists or that the application is missing; the
// second check tells the two apart, and only the latter throws here.
void CreateAppealRecord(int application) {
  const QString id = QString::number(application);
  if (CreateAppealRecords(ApplicationTable(id), "a.UIDENT = :ID", { { "ID", application } }) == 0 &&
      ValidAppeal(id).Empty())
    throw Error("Selhalo přidání nového odvolání: přihláška " + id + " neexistuje.");
}
