/*
 * Runs one query that returns the attachments of a single application as a flat list, each row
 * joined to its request, code list names and the people who handled it. The statement is assembled
 * from a template: a shared subselect supplies person names, one window clause serves two analytic
 * functions, and the current user's rights may add a restriction. The rows end up in the query
 * object that the caller passes in.
 */
#include "domain/requests/attachment_list.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/sql_execution.h"
#include "domain/requests/request_rules.h"
#include "shell/rights.h"

// The argument is a column of the row aliased P, so the text works only inside a statement with
// that alias. The min gives exactly one value, null when no person matches.
static QString NameOf(const char* person) {
  return QString(
             "(select min(nvl(ONAZEV, OPRIJMENI || ',' || substr(OJMENO, 1, 1) || '.')) from OSOBAWEB"
             " where OIDENT = P.%1)")
      .arg(person);
}

void OpenAttachmentList(int application, const QString& applicant, Query& list) {
  // The template closes this bracket, once after an added order by and once directly. An
  // attachment without a parent forms its own family under its negated number: 7 becomes -7, which
  // cannot meet the family of parent 7.
  const QString family = "over (partition by nvl(P.UPPARENT, -P.UPPID)";
  const QString ofRole = PrepareSql(CurrentRights.UFiltr[tbUPPRILOHA]);
  // The inner join to U drops attachments whose application is in neither table. The rights filter
  // sits in its own subselect, so its bare column names cannot clash with the joined tables. A
  // parent points to itself, which is why the decode sorts it first in its family.
  list.SetSql(
      QString(R"(
    select P.UPPID, P.UPPAPLIKACE, nvl(Y.NAZEV, '??? ' || P.UPPAPLIKACE) NAZEV, Y.PARENT RODIC, P.UPPARENT,
           P.UPPTYPS, P.UPPNAZEVS, case when P.UPPSOUBOR is null then 0 else 1 end UPPSOUBORI,
           round(dbms_lob.getlength(P.UPPSOUBOR) / 1048576, 2) MB, P.UPULOZISTEID, P.UPSKR, P.UPSTORNO,
           nvl(P.UPSCHVALENO, 'N') UPSCHVALENO, decode(P.UPSCHVALENO, 'A', 'ano', 'Z', 'NE') SCHVALENO,
           %1 UPKDOSCHVALIL2, P.UPDPLATIDO, nvl(P.UPOVERENO, 'N') UPOVERENO,
           case when nvl(P.UPOVERENO, 'N') = 'N' then 'NE' else O.NAZEV end OVERENO, %2 UPKDOOVERIL2, P.UPPOZNAMKA,
           P.UPPDVLOZENI, case when P.UPPKDOVLOZIL = :UCHAZEC then 'uchazeč' else %3 end UPPKDOVLOZIL2,
           P.UPZADOST, P.UPSPSLCJ, P.UPSPSLVEC, P.UPSPSLNAZEVS,
           case when P.UPSPSLCJ is not null and P.UPSPSLSEND is null then 'A' else 'N' end ODESLANO,
           P.UPSPSLPODID SPSLPODIDP, P.UPSPSLPODZDROJ SPSLPODZDROJP,
           Z.ID, Z.UIDENT ZUIDENT, case when %7 then Z.IDRODIC end IDRODIC, Z.TYP TYPZADOSTI, T.NAZEV UNAZAEV, T.ODVOLANI ZODVOLANI, Z.CJZ, Z.CJPR,
           nvl(Z.CJPR, Z.CJZ) CISLO, Z.DZADOST, Z.PREDANO, Z.PREZKUM, Z.VYSLEDEKZ VYSLEDEKZAD,
           case when Z.CJPR is null then V.NAZEV else VP.NAZEV end VYSLEDEK, Z.DVYSLEDEKZ, Z.ODUVODNENIZ,
           Z.VADADUVODY, Z.VADAPLNAMOC, Z.VADAPODPIS, Z.VADAPREDODV, Z.VADADUPLICITA,
           Z.SPSLPODID, Z.SPSLPODZDROJ,
           row_number() %4 order by decode(P.UPPARENT, P.UPPID, 0, 1), P.UPPID) MYPORADI, count(*) %4) MYPOCET
      from UPPRILOHA P
      join %5 U on U.UIDENT = P.UPUIDENT and U.USKR = P.UPSKR
      left join TYPYPRILOH Y on Y.KOD = P.UPPAPLIKACE
      left join TYPOVERENI O on O.KOD = P.UPOVERENO
      left join UZADOSTI Z on Z.ID = P.UPZADOST
      left join TZADOSTI T on T.KOD = Z.TYP
      left join VYSLZADOSTI V on V.KOD = Z.VYSLEDEKZ
      left join VYSLPRZADOSTI VP on VP.KOD = Z.VYSLEDEKPR
     where P.UPUIDENT = :ID%6
     order by case when P.UPPARENT = (select max(F.UPPID) from UPPRILOHA F
                                       where F.UPUIDENT = :ID and F.UPPAPLIKACE = 'PRIHL' and F.UPPARENT = F.UPPID)
                   then 0 else 1 end,
              nvl(P.UPPARENT, 1E15), decode(P.UPPARENT, P.UPPID, 0, 1), P.UPPID)")
          .arg(NameOf("UPKDOSCHVALIL"), NameOf("UPKDOOVERIL"), NameOf("UPPKDOVLOZIL"), family,
               "(select UIDENT, USKR from PRIHLASKA union all select UIDENT, USKR from AUCHA)",
               ofRole.isEmpty() ? QString() : " and P.UPPID in (select UPPID from UPPRILOHA where " + ofRole + ")",
               FollowsOriginal("Z")),
      { { "ID", application }, { "UCHAZEC", applicant } });
  list.ReadOnly = true;
  RunQuery(list, "Přílohy nelze otevřít");
}
