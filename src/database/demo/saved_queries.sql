-- Saved queries of the demonstration university: the usual questions of study offices, with every kind of parameter.

INSERT INTO SELKLIC (KOD, NAZEV, ANAZEV, FAKULTA)
SELECT 100 * (f.ROWID) + k.column1, k.column2, k.column3, f.KOD
FROM FAK f, (VALUES (1, 'studium', 'study'), (2, 'zkoušky', 'examinations'), (3, 'poplatky', 'fees'), (4, 'statistika', 'statistics'), (5, 'kontakty', 'contacts')) k;

CREATE TEMP TABLE SAVED (ID INTEGER PRIMARY KEY, NAZEV, TYP, POCET, KLICE, POPIS, DOTAZ);
INSERT INTO SAVED VALUES
(1, 'Studenti oboru a ročníku', '1', 41, '1', 'Jmenný seznam studentů, kteří právě studují zvolený obor ve zvoleném ročníku.',
'SELECT SIDENT, SPRIJMENI, SJMENO, SOBOR, SROC, SDSTUPR
  FROM STUD
 WHERE SOBOR = :OBOR
   AND SROC = :ROC
   AND SSTUDUJE = ''A''
 ORDER BY SPRIJMENI, SJMENO
-- *OBOR*V*OBOR*Studijní obor*
-- *ROC*N**Ročník*1'),
(2, 'Studenti podle stavu studia', '1', 27, '1,4', 'Studia fakulty ve vybraných stavech. Stavů lze vybrat několik najednou.',
'SELECT SPRIJMENI, SJMENO, SOBOR, SROC, SSTAV, SDSTAV
  FROM STUD
 WHERE SFAK = :FAKULTA
   AND SSTAV IN (::STAVY)
 ORDER BY SSTAV, SPRIJMENI, SJMENO
-- *FAKULTA*S**Fakulta*#MOJEFAK
-- *STAVY*W1M*STAV*Stavy studia*''S'', ''P'''),
(3, 'Nezaplacené poplatky splatné do dne', '1', 18, '3', 'Poplatky za studium, které měly být zaplaceny do zvoleného dne a stále zaplaceny nejsou.',
'SELECT SPRIJMENI, SJMENO, VARS, ACASTKA, UHRAZENO, SPLATNE
  FROM DLUZNE_POPLATKY, STUD
 WHERE PIDENT = SIDENT
   AND SFAK = :FAKULTA
   AND SUBSTR(TYP, 1, 1) IN (''S'', ''W'', ''X'')
   AND TYP <> ''XNOSTRI''
   AND NVL(VYROZUMENI, ''S'') <> ''U''
   AND SPLATNE <= :DEN
 ORDER BY SPLATNE, SPRIJMENI, SJMENO
-- *FAKULTA*S**Fakulta*#MOJEFAK
-- *DEN*D**Splatné do*SELECT TO_CHAR(SYSDATE, ''DD.MM.YYYY'') FROM DUAL'),
(4, 'Výsledky zkoušek předmětu', '1', 12, '2', 'Kdo má předmět v akademickém roce zapsaný a s jakým výsledkem.',
'SELECT SPRIJMENI, SJMENO, SROC, ZVYSL, ZBODY, ZDATUM
  FROM ZKOUS, STUD
 WHERE ZIDENT = SIDENT
   AND ZPOVINN = :PREDMET
   AND ZSKR = :ROK
   AND ZSEM = :SEM
 ORDER BY SPRIJMENI, SJMENO
-- *PREDMET*W1*SELECT POVINN, PNAZEV FROM POVINN ORDER BY PNAZEV*Předmět*
-- *ROK***Akademický rok*SELECT MAX(ZSKR) FROM ZKOUS
-- *SEM*W2*SEMESTR*Semestr*1
-- SEMESTR BOL
-- 1*zimní
-- 2*letní
-- SEMESTR EOL'),
(5, 'Počty studentů v oborech a ročnících', '2', 33, '4', 'Kolik studentů studuje jednotlivé obory fakulty, rozdělené podle ročníku.',
'SELECT SOBOR, SROC, COUNT(*) POCET
  FROM STUD
 WHERE SSTUDUJE = ''A''
   AND SFAK = :FAKULTA
 GROUP BY SOBOR, SROC
 ORDER BY SOBOR, SROC
-- *FAKULTA*S**Fakulta*#MOJEFAK'),
(6, 'Učitelé a jejich ústavy', '2', 5, '5', 'Kontakty na učitele fakulty.',
'SELECT PRIJMENI, JMENO, USTAV, MAIL
  FROM ZAM
 WHERE FAKULTA = :FAKULTA
 ORDER BY PRIJMENI, JMENO
-- *FAKULTA***Fakulta*#MOJEFAK'),
(7, 'Přihlášení uživatelů', '0', 2, '', 'Kdo právě pracuje s databází. Jen pro správce.',
'SELECT *
  FROM ALT_PERS_SESSION');

INSERT INTO SELECTY (SELID, NAZEV, DOTAZ, TYP, KDO, KDY, FAKULTA, POPIS, ABAKUS)
SELECT ID, NAZEV, DOTAZ, TYP, 'SPRAVCE', (SELECT MAX(SSKR) FROM STUDIUM) || '-09-01 08:00:00', '90010', POPIS, POCET FROM SAVED;
INSERT INTO SELECTYFAK (SFID, SFAKULTA) SELECT ID, KOD FROM SAVED, FAK WHERE ID < 7 OR KOD = '90000';
INSERT INTO SELECTY2SELKLIC (SELID, SKID) SELECT ID, KOD FROM SAVED, SELKLIC WHERE FAKULTA = '90010' AND ',' || KLICE || ',' LIKE '%,' || (KOD % 100) || ',%';
INSERT INTO SELECTY2OSOBAUZIV (OUSELID, OUID) VALUES (1, 2), (3, 2);
DROP TABLE SAVED;
