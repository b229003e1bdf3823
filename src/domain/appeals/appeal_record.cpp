#include "domain/appeals/appeal_record.h"

#include "common/sql/transactions.h"
#include "domain/services/records_service/service_gate.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static const char kValidAppeal[] = R"(
    select * from UPREZKUM
     where UPUIDENT = :ID and UPNEPLATNY <> 'A' and UPSKR = (select USKR from UCHA_ODVOLANI where UIDENT = :ID))";

QueryRows ValidAppeal(const QString& application) { return Rows(kValidAppeal, { { "ID", application } }); }

void OpenValidAppeal(Query& appeal, const QString& application) {
  appeal.Close();
  appeal.SetSql(kValidAppeal, { { "ID", application } });
  appeal.Open();
}

QString AppealAddressColumns(Dataset& appeal) {
  return appeal["UPMTYPOSOBY"].Text().toInt() > 0 && !appeal["UPMMESTO"].IsNull() ? "UPM" : "UP";
}

QString WhyAppealStands(const QString& application) {
  const auto any = [&](const char* sql) { return !Value(sql, { { "ID", application } }).isNull(); };
  if (any(R"(
    select max(ID) from DORUCOVANI
     where UIDENT = :ID and TYPSOUBORU in ('ROZHOD', 'ROZHO2', 'USNEZPO') and DATUMODESLANI is not null
       and nvl(STORNO, 'N') <> 'A' and nvl(STAV, '-') <> 'S')"))
    return "Rozhodnutí o odvolání už bylo odesláno";
  if (any(R"(
    select max(USIDENT) from UCHA_ODVOLANI
     where UIDENT = :ID and UVPRPREZKUM in ('D', 'P', 'R') and nvl(UVPRDOPLNOVACI, '-') <> 'A'
       and nvl(UVPR, '-') not in ('10', '40', '50', '71', '79', '89'))"))
    return "Uchazeč už byl na základě odvolání převeden do studia";
  if (any("select max(UIDENT) from UCHA_ODVOLANI where UIDENT = :ID and UVPRPREZKUM in ('M', 'P')"))
    return "Po zrušení rozhodnutí děkana už bylo vydáno nové";
  return {};
}

void OutdateAppealLetter(const QString& application) {
  Change(R"(
    update DORUCOVANI set KLADNEROZH = 'X'
     where UIDENT = :ID and TYPSOUBORU = 'ROZHOD' and DATUMODESLANI is null and KLADNEROZH is not null)",
         { { "ID", application } });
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
  QVariantMap all = values;
  all["WHO"] = CurrentLogin;
  DbTransaction together;
  Change("lock table UPREZKUM in share row exclusive mode");
  const int created =
      Change(QString(R"(
    insert into UPREZKUM (UPID, UPKDO, UPDT, UPUIDENT, UPSKR, UPDPRIJETI, UPTRVADR, UPULICE, UPBYT, UPPSC, UPMESTO,
                          UPSTAT, UPMTYPOSOBY, UPSPISOVYZNAK, UPCJ, %1)
    select 0, :WHO, sysdate, a.UIDENT, a.USKR, a.UPDPRIJETI, decode(a.UUJAKAADR, '2', 'N', 'A'),
           decode(a.UUJAKAADR, '2', a.UULICEP2, a.UULICE), decode(a.UUJAKAADR, '2', a.UBYTP2, a.UBYT),
           decode(a.UUJAKAADR, '2', a.UPSCP2, a.UPSC), decode(a.UUJAKAADR, '2', a.UMESTOP2, a.UMESTO),
           decode(a.UUJAKAADR, '2', a.USTATP2, a.USTAT), '0', 'D II/2', %2, %3
      from %4 a
     where (%5)
       and not exists (select 1 from UPREZKUM p
                        where p.UPUIDENT = a.UIDENT and p.UPSKR = a.USKR and p.UPNEPLATNY <> 'A'))")
                 .arg(flags.join(", "), number, QStringList(flags.size(), "'N'").join(", "), table, condition),
             all, "Selhalo přidání nového odvolání");
  together.Commit();
  return created;
}

void CreateAppealRecord(int application) {
  const QString id = QString::number(application);
  if (CreateAppealRecords(ApplicationTable(id), "a.UIDENT = :ID", { { "ID", application } }) == 0 &&
      ValidAppeal(id).Empty())
    throw Error("Selhalo přidání nového odvolání: přihláška " + id + " neexistuje.");
}
