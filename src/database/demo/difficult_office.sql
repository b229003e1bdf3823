-- What is difficult about the people that difficult_office.cpp has copied. TODAY holds the day on which the data are made.

-- Nobody shares his birth date, numbers, names of accounts and reference numbers with the one he is a copy of.
update OSOBA set ODATNAR = date(ODATNAR, '+1 day') || ' 00:00:00' where OIDENT > 1900000;
update OSOBA set OIDOS = 10000000 + OIDENT * 7, OLOGIN = 'y' || OIDENT, OUMAIL = 'o' || OIDENT || '@posta.test',
       OMAIL = case when OMAIL is not null then 'o' || OIDENT || '@skola.test' end, OOP = null, OUCET = null, OBANKA = null,
       ORODC = (select printf('%09d%d', NINE, (11 - NINE * 10 % 11) % 11)
                  from (select (substr(strftime('%Y%m%d', ODATNAR), 3) + iif(OPOHL = '2', 5000, 0)) * 1000 + column1 NINE from (values (901), (902), (903)))
                 where NINE * 10 % 11 <> 1 limit 1)
 where OIDENT > 1900000;
update STUDIUM set SSTCISLO = substr(SSTCISLO, 1, 2) || printf('%06d', SIDENT), SCJ = 'UZ/' || SIDENT || '/' || SROKP,
       SDIPL = replace(SDIPL, '/0', '/9'), SNOTES = null, SSPIS = null, SSPISJID = null, SUZAVRENYSPIS = null
 where SIDENT > 9000;
update PRIHLASKA set UMAIL = 'o' || (UIDENT + 1910000) || '@posta.test' where UIDENT > 9000 and UMAIL is not null;
update PRIHLASKA set USTCISLO = substr(USTCISLO, 1, 2) || printf('%06d', UIDENT), UCJ = 'UZ/P' || UIDENT || '/' || substr(UDPRIHL, 1, 4)
 where UIDENT > 9000;
update DORUCOVANI set OIDENT = (select SOIDENT from STUDIUM where STUDIUM.SIDENT = DORUCOVANI.SIDENT), CJ = CJ || '-' || SIDENT where SIDENT > 9000;
update DORUCOVANI set OIDENT = (select UOIDENT from PRIHLASKA where PRIHLASKA.UIDENT = DORUCOVANI.UIDENT), CJ = CJ || '-' || UIDENT where UIDENT > 9000;
update UPPRILOHA set UPOIDENT = (select UOIDENT from PRIHLASKA where UIDENT = UPUIDENT),
       UPPARENT = (select min(f.UPPID) from UPPRILOHA f where f.UPUIDENT = UPPRILOHA.UPUIDENT and f.UPPAPLIKACE = 'PRIHL')
 where UPUIDENT > 9000;
update VZDELANIPRED set PUOIDENT = (select UOIDENT from PRIHLASKA where UIDENT = PUIDENT) where PUIDENT > 9000;
update UPREZKUM set UPCJ = UPCJ || '-' || UPUIDENT, UPSEKVROK = (select max(UPSEKVROK) from UPREZKUM) + UPUIDENT - 9000 where UPUIDENT > 9000;
update UZADOSTI set CJZ = CJZ || '-' || UIDENT where UIDENT > 9000;
update UZADOSTI set DZADOST = datetime(DZADOST, '-20 days'), VYSLEDEKZ = 'Z', DVYSLEDEKZ = datetime(DZADOST, '-13 days'), DT = datetime(DZADOST, '-13 days'),
       ODUVODNENIZ = 'Uchazeč uvedené důvody nedoložil.'
 where UIDENT > 9000 and TYP = 'R';  -- the fee should have been paid by now
update SPREZKUMY set CJFAK = CJFAK || '-' || IDENT where IDENT > 9000;
update POPLATKY set CISJED = CISJED || '-' || PIDENT, KONSOLIDACE_ID = null, IDPREZKUM = null, SPECSYMB =
       (select OIDOS from OSOBA where OIDENT = iif(TYP like 'U%', (select UOIDENT from PRIHLASKA where UIDENT = PIDENT), (select SOIDENT from STUDIUM where SIDENT = PIDENT)))
 where PIDENT > 9000;

-- What a save fills in is there already.
update OSOBA set OCHMAIL = coalesce(OCHMAIL, 'N'), OISIC = coalesce(OISIC, 'N'), OKOLCH = coalesce(OKOLCH, '0'), OMAILNE = coalesce(OMAILNE, 'N'),
       OPODEPSALISOUHLAS = coalesce(OPODEPSALISOUHLAS, 'N'), OSTATP = coalesce(OSTATP, '203'), OUJAKAADR = coalesce(OUJAKAADR, 'T'), OZEMREL = coalesce(OZEMREL, 'N')
 where OIDENT > 1900000;

-- One person, two records.
update STUDIUM set SOIDENT = 1909002 where SIDENT = 9003;
update STUDIUM set SOIDENT = 1909007 where SIDENT = 9008;
update PRIHLASKA set UOIDENT = 1919002 where UIDENT = 9003;
update PRIHLASKA set UOIDENT = 1909015, USPIS = 'P', USIDENT = 9015 where UIDENT = 9010;
update DORUCOVANI set OIDENT = coalesce((select SOIDENT from STUDIUM where STUDIUM.SIDENT = DORUCOVANI.SIDENT),
                                        (select UOIDENT from PRIHLASKA where PRIHLASKA.UIDENT = DORUCOVANI.UIDENT))
 where SIDENT > 9000 or UIDENT > 9000;
update UPPRILOHA set UPOIDENT = (select UOIDENT from PRIHLASKA where UIDENT = UPUIDENT) where UPUIDENT > 9000;
delete from OSOBA where OIDENT in (1909003, 1909008, 1919003, 1919010);

-- Two persons, one name and one birth date.
update OSOBA set (OPRIJMENI, OJMENO, OPOHL, ODATNAR) = (select OPRIJMENI, OJMENO, OPOHL, ODATNAR from OSOBA where OIDENT = 1909016),
       ORODC = (select substr(ORODC, 1, 6) || printf('%04d', 9500 + (11 - (substr(ORODC, 1, 6) * 10000 + 9500) % 11) % 11) from OSOBA where OIDENT = 1909016)
 where OIDENT = 1909017;
update OSOBA set (OPRIJMENI, OJMENO, OPOHL, ODATNAR) = (select OPRIJMENI, OJMENO, OPOHL, ODATNAR from OSOBA where OIDENT = 1919017),
       ORODC = (select substr(ORODC, 1, 6) || printf('%04d', 9500 + (11 - (substr(ORODC, 1, 6) * 10000 + 9500) % 11) % 11) from OSOBA where OIDENT = 1919017)
 where OIDENT = 1919018;

-- Nowhere to write to, and a data box only.
update OSOBA set OULICE = null, OCPORI = null, OMESTO = null, OPSC = null, OOBEC = null, OKROK = null, OSTAT = null, OUMAIL = null, OMAIL = null
 where OIDENT in (1909018, 1909019, 1919015, 1919016);
update OSOBA set ODS = 'q' || substr(OIDENT, 2), OJAKAADR = 'S' where OIDENT in (1909019, 1919016);

-- Open files and a closed one, and one who is prepared for the next year.
update STUDIUM set SSPIS = 'VQUZ/S/' || SIDENT, SSPISJID = 'ts7|' || SIDENT where SIDENT in (9008, 9016);
update STUDIUM set SSPIS = 'VQUZ/S/' || SIDENT, SSPISJID = 'ts7|' || SIDENT, SUZAVRENYSPIS = 'T' where SIDENT = 9004;
update STUDIUM set SNSTAV = 'S', SNROC = SROC + 1, SDNSTAV = (select (ROK + 1) || '-10-01 00:00:00' from TODAY) where SIDENT = 9009;

-- One who was admitted for the next year and transferred with a next state: he has no present one, and nothing behind him.
update STUDIUM set (SSTAV, SDSTAV, SROC, SKRUH, SDZAPIS, SDZAPIS2, SSPLNIL1, SSPLNIL2) = (null, null, null, null, null, null, null, null),
       (SNSTAV, SNROC) = ('S', '1'), (SSKR, SROKP, SDSTUPR, SDNSTAV) = (select ROK + 1, ROK + 1, (ROK + 1) || '-09-06 00:00:00', (ROK + 1) || '-09-06 00:00:00' from TODAY)
 where SIDENT = 9025;
delete from ZKOUS where ZIDENT = 9025;
delete from ROZVST where RSSTUDENT = 9025;
delete from DORUCOVANI where SIDENT = 9025;
delete from IMAT2USA where SIDENT = 9025;
delete from POPLATKY where PIDENT = 9025;

-- A doctoral student whose decision on the income waits for its letter.
update DP_ROZHODNUTI set ID_ZADOSTI = (select max(ID) from SPREZKUMY where IDENT = SIDENT and TYP = 'E') where SIDENT > 9000;
insert into DP_DOPLATEK (IDROZHODNUTI, ROKMESOD, CASTKA, VYPLATIT)
select ID, OBDOBIOD, 18880, 18880 from DP_ROZHODNUTI where SIDENT > 9000;

-- One who has passed everything and is still a student.
update STUDIUM set SSTAV = 'S', (SDSTAV, SDZAPIS, SSKR) = (select ROK || '-09-15 00:00:00', ROK || '-09-15 00:00:00', ROK from TODAY), SCVYSLSZ = null, SCVYSL = null,
       SDIPL = null, SDIPLM = null, SIDDIPL = null, SDDIPL = null, SDDIPLPREDAN = null, SARCPRIJMENI = null, SARCJMENO = null, SARCTITUL = null, SARCTITULZA = null, SARCPOHL = null
 where SIDENT = 9022;
update ZKOUS set ZDATUM = (select date(DEN, '-10 days') || ' 00:00:00' from TODAY), (ZSKR, ZSKR2) = (select ROK, ROK from TODAY)
 where ZIDENT = 9022 and ZTYP in ('1', 'D');
update DIPL set DDUSPECH = (select date(DEN, '-10 days') || ' 00:00:00' from TODAY) where DIDENT = 9022 and DDUSPECH is not null;

-- One who will get the diploma at the next ceremony.
update STUDIUM set SDIPL = null, SDIPLM = null, SDIDDIPL = (select DEN || ' 00:00:00' from TODAY),
       (SIDDIPL, SDDIPL, SDDIPLPREDAN) = (select TIDTERMIN, TOD, date(TOD) || ' 00:00:00' from PROMOCE_TERMIN
                                           where TTYP = 'P' and TSTAV = 'O' order by TOD, TIDTERMIN limit 1)
 where SIDENT = 9023;

-- Codes that two faculties and two years share.
insert into CZV (KOD, FAKULTA, SKR, NAZEV, ANAZEV, DRUH, OBOR, NEVEREJNY, DELKACIS, CPOVZD, MAXPOC)
select KOD, FAKULTA, SKR - 1, NAZEV || ' (loni)', ANAZEV, DRUH, OBOR, NEVEREJNY, DELKACIS, CPOVZD, 1 from CZV c
 where not exists (select 1 from CZV o where (o.KOD, o.FAKULTA, o.SKR) = (c.KOD, c.FAKULTA, c.SKR - 1));
insert into CZV (KOD, FAKULTA, SKR, NAZEV, ANAZEV, DRUH, OBOR, NEVEREJNY, DELKACIS, CPOVZD, MAXPOC)
select KOD, '90020', SKR, NAZEV || ' (jinde)', ANAZEV, DRUH, null, NEVEREJNY, DELKACIS, 'N', 1 from CZV c
 where FAKULTA = '90010' and not exists (select 1 from CZV o where (o.KOD, o.FAKULTA, o.SKR) = (c.KOD, '90020', c.SKR));
insert into ATRIB (KOD, FAKULTA, NAZEV, POCETZAPISU)
select KOD, '90020', NAZEV || ' (jinde)', 1 from ATRIB a where FAKULTA = '90010' and not exists (select 1 from ATRIB o where (o.KOD, o.FAKULTA) = (a.KOD, '90020'));
insert into NOBORFAK (KOD, FAKULTA, NAZEV)
select KOD, '90020', NAZEV || ' (jinde)' from NOBORFAK a where FAKULTA = '90010' and not exists (select 1 from NOBORFAK o where (o.KOD, o.FAKULTA) = (a.KOD, '90020'));

-- One kind of document in all its states: waiting, only a number reserved, sent, delivered, cancelled, and the rectorate's.
create temp table PAPER (KEY, FILED, SENT, DELIVERED, CANCELLED, RECTORATE);
insert into PAPER values (1, 1, 0, 0, 'N', 'N'), (2, 0, 0, 0, 'N', 'N'), (4, 1, 0, 0, 'N', 'N'), (5, 1, 5, 0, 'N', 'N'), (6, 1, 9, 4, 'N', 'N'),
                         (7, 1, 0, 0, 'A', 'N'), (8, 1, 0, 0, 'N', 'N'), (8, 1, 0, 0, 'N', 'A'), (9, 1, 0, 0, 'N', 'A'), (16, 1, 0, 0, 'N', 'N'),
                         (18, 1, 0, 0, 'N', 'N'), (19, 1, 0, 0, 'N', 'N');
insert into DOCY (DOCTYP, DOCUMENT, KDY) select 'INFOS', (select DOCUMENT from DOCY where DOCTYP = 'ROZS' limit 1), DEN || ' 00:00:00' from TODAY;
insert into DORUCOVANI (SIDENT, UIDENT, OIDENT, TYPSOUBORU, DOCYID, KDO, KDY, CJ, REKTORATNI, DATUMODESLANI, DATUMVYPRAVENI, DATUMDORUCENI, STORNO, STAV, KLADNEROZH)
select iif(OF = 'S', 9000 + KEY, null), iif(OF = 'U', 9000 + KEY, null),
       iif(OF = 'S', (select SOIDENT from STUDIUM where SIDENT = 9000 + KEY), (select UOIDENT from PRIHLASKA where UIDENT = 9000 + KEY)),
       'VYZVOP', iif(FILED, (select max(DOCID) from DOCY), null), 2, DEN || ' 08:00:00', 'VQUZ/' || OF || KEY || RECTORATE || '/' || ROK || '-9', RECTORATE,
       iif(SENT, date(DEN, -SENT || ' days') || ' 00:00:00', null), iif(SENT, date(DEN, -SENT || ' days') || ' 00:00:00', null),
       iif(DELIVERED, date(DEN, -DELIVERED || ' days') || ' 00:00:00', null), CANCELLED, iif(CANCELLED = 'A', 'S', null), 'N'
  from PAPER, (select column1 OF from (values ('S'), ('U'))), TODAY;
drop table PAPER;

-- Fees of one kind and price: open, paid, paid in part, paid twice, reduced by the rector, in instalments.
create temp table DUE (KEY, CHARGED, OWED, PAID, STATE, PARTS);
insert into DUE values (1, 1800, 1800, 0, 'S', 1), (2, 1800, 1800, 1800, 'F', 1), (4, 1800, 1800, 700, 'S', 1), (5, 1800, 1800, 1800, 'F', 1),
                       (16, 1800, 600, 0, 'S', 1), (20, 1800, 1800, 600, 'S', 3);
insert into POPLATKY (PIDENT, TYP, STAV, CASTKA, ACASTKA, SP1CASTKA, UHRAZENO, DUHRAZENO, MENA, VARS, SPECSYMB, FAKULTA, ROK, VYROZUMENI, CISJED, ZALOZENA, VZNIK,
                      ROZHODNUTI, ASPLATNOST, SP1SPLATNOST, SP1SPLATNOSTR, SP1STAV, SP1TYP, NASPLATKY, DKDO, DDT)
select SIDENT, 'XKURZ', STATE, CHARGED, OWED, OWED, PAID, iif(PAID, LATELY, null), 'CZK', '58', OIDOS, SFAK, SSKR, 'S', 'UZ/P' || SIDENT || '-K/' || ROK, SINCE, SINCE,
       SINCE, SOON, SOON, SOON, iif(STATE = 'F', 'Z', 'S'), 'A', iif(PARTS > 1, 'A', 'N'), 'REFERENT', SINCE
  from DUE join STUDIUM on SIDENT = 9000 + KEY join OSOBA on OIDENT = SOIDENT,
       (select ROK, DEN || ' 00:00:00' TODAY, date(DEN, '-5 days') || ' 00:00:00' LATELY, date(DEN, '-40 days') || ' 00:00:00' SINCE, date(DEN, '20 days') || ' 00:00:00' SOON from TODAY);
insert into POPSPLATKY (IDPOP, STAV, DSPLATNOSTI, CASTKA, UHRAZENO, DUHRAZENO, DSPLACENO, KDO)
select ID, case when PAID >= OWED * N / PARTS then 'F' when PAID > OWED * (N - 1) / PARTS then 'C' else 'S' end, datetime(ASPLATNOST, (N - 1) || ' months'), OWED / PARTS,
       max(0, min(OWED / PARTS, PAID - OWED * (N - 1) / PARTS)), iif(PAID > OWED * (N - 1) / PARTS, DUHRAZENO, null), iif(PAID >= OWED * N / PARTS, DUHRAZENO, null), 'REFERENT'
  from DUE join POPLATKY on PIDENT = 9000 + KEY and TYP = 'XKURZ' and VARS = '58' and CISJED like '%-K/%', (select column1 N from (values (1), (2), (3)))
 where N <= PARTS;
update POPLATKY set (POCETSPLATEK, MINDSPLATNOSTI_NEUHRSPLAT, MAXDSPLATNOSTI_SPLATEK) =
       (select count(*), min(case when STAV <> 'F' then DSPLATNOSTI end), max(DSPLATNOSTI) from POPSPLATKY where IDPOP = POPLATKY.ID)
 where PIDENT > 9000 and ID in (select IDPOP from POPSPLATKY);
insert into FISPRIJ (ID, FAKULTA, NAZEV_UCTU, CISLO_UCTU, VAR_SMB, SPEC_SMB, ZNAMENKO, CASTKA, CASTKA_MENA, PRIPSANO, APAROVAT, TEXT)
select 50000000000 + PIDENT * 10 + TIMES, FAKULTA, 'Plátce ' || PIDENT, PIDENT || '/9010', VARS, SPECSYMB, '+', UHRAZENO, 'CZK', DUHRAZENO, 'A', 'Kurz'
  from POPLATKY, (select column1 TIMES from (values (1), (2)))
 where PIDENT > 9000 and UHRAZENO > 0 and CISJED like '%-K/%' and (TIMES = 1 or PIDENT = 9005);
insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, DSPAROVANI, POUZITO, ZDROJ)
select 50000000001 + PIDENT * 10, FAKULTA, ID, DUHRAZENO, UHRAZENO, 'NAHRAVANI_PLATEB' from POPLATKY where PIDENT > 9000 and UHRAZENO > 0 and CISJED like '%-K/%';
drop table DUE;

-- Applicants who paid a part, and twice.
update POPLATKY set UHRAZENO = 300, STAV = 'S', SP1STAV = 'S', DUHRAZENO = SP1SPLATNOSTR where PIDENT = 9013 and TYP like 'U%';
update PRIHLASKA set UPLATBA = 'C' where UIDENT = 9013;
insert into FISPRIJ (ID, FAKULTA, NAZEV_UCTU, CISLO_UCTU, VAR_SMB, SPEC_SMB, ZNAMENKO, CASTKA, CASTKA_MENA, PRIPSANO, APAROVAT, TEXT)
select 60000000000 + PIDENT * 10 + TIMES, FAKULTA, 'Plátce ' || PIDENT, PIDENT || '/9010', VARS, SPECSYMB, '+', CASTKA, 'CZK', coalesce(DUHRAZENO, ZALOZENA), 'A', 'Přihláška'
  from POPLATKY, (select column1 TIMES from (values (1), (2))) where PIDENT = 9014 and TYP = 'UPRIZ';
insert into FISMEZI (ID_FIS, FAKULTA, ID_DLUH, DSPAROVANI, POUZITO, ZDROJ)
select 60000000001 + PIDENT * 10, FAKULTA, ID, coalesce(DUHRAZENO, ZALOZENA), CASTKA, 'NAHRAVANI_PLATEB' from POPLATKY where PIDENT = 9014 and TYP = 'UPRIZ';

update POPLATKY set PLATNOSTOD = coalesce(PLATNOSTOD, ROK || '-01-01 00:00:00'), PLATNOSTDO = coalesce(PLATNOSTDO, ROK || '-12-31 00:00:00') where PIDENT > 9000;
