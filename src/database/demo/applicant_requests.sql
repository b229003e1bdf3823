-- Requests of applicants of every type, open and decided, with what they handed in, and attachments in every state.

-- An application from each faculty's round that is still open and has asked for nothing yet.
CREATE TEMP TABLE ASKING AS
SELECT ROW_NUMBER() OVER (PARTITION BY UFAK ORDER BY UIDENT) N, UIDENT, UFAK, UDPRIHL
  FROM PRIHLASKA p
 WHERE UVPR = '90' AND USPIS = 'O' AND UZASTAVENEPRIJRIZ = 'N' AND UIDENT NOT IN (SELECT UIDENT FROM UZADOSTI);
CREATE TEMP TABLE REQUEST_TYPE AS
SELECT column1 N, column2 TYP, column3 PRILOHA, column4 TEXT
  FROM (VALUES (1, 'U', 'UPPZ', 'Žádám o upuštění od přijímací zkoušky.'), (2, 'N', 'NTPZ', 'Žádám o náhradní termín.'),
               (3, 'M', 'MOD', 'Žádám o prodloužení času zkoušky.'), (4, 'F', 'NOSTR', 'Žádám o uznání vzdělání.'),
               (5, 'R', 'PROSKOL', 'Žádám o prominutí poplatku.'), (6, 'S', 'DFPZ', 'Žádám o zkoušku na dálku.'),
               (7, 'Z', 'DFZA', 'Žádám o distanční zápis.'), (8, 'O', 'JIPU', 'Žádám o jinou podporu.'),
               (9, 'J', 'OBZ', 'Žádám o nahlédnutí do testu.'), (0, 'P', 'ODVROZ', NULL));

-- Nine types in a row: undecided, granted, refused, stopped.
INSERT INTO UZADOSTI (UIDENT, TYP, STAV, CJZ, DZADOST, VYSLEDEKZ, DVYSLEDEKZ, ODUVODNENIZ, TEXTZ, ZDRAVI, VYSLEDEKN, DVYSLEDEKN)
SELECT UIDENT, TYP, '0', 'UZ/Z' || UIDENT || '/' || SUBSTR(DEN, 1, 4), DATETIME(DEN, '-9 days'), RESULT,
       IIF(RESULT = 'X', NULL, DATETIME(DEN, '-2 days')),
       CASE RESULT WHEN 'S' THEN 'Uchazeč doložil uvedené důvody.' WHEN 'Z' THEN 'Uchazeč uvedené důvody nedoložil.'
                   WHEN 'K' THEN 'Uchazeč vzal žádost zpět.' END,
       TEXT, IIF(TYP = 'M', (SELECT MIN(KOD) FROM ZDRAVI), NULL), IIF(TYP = 'N', IIF(RESULT = 'Z', '1', '0'), NULL),
       IIF(TYP = 'N' AND RESULT = 'Z', DATETIME(DEN, '+80 days'), NULL)
  FROM (SELECT a.*, t.*, SUBSTR('XSZK', (a.N - 1) / 9 + 1, 1) RESULT FROM ASKING a JOIN REQUEST_TYPE t ON t.N = (a.N - 1) % 9 + 1 WHERE a.N <= 36), TODAY;
UPDATE UZADOSTI SET VYSLEDEKPR = 'X', PREZKUM = COALESCE(PREZKUM, 'N'), PREDANO = COALESCE(PREDANO, 'N'), VADADUVODY = 'N',
  VADAPLNAMOC = 'N', VADAPODPIS = 'N', VADAPREDODV = 'N', VADADUPLICITA = 'N', DNYVYJADRENI = 7, KDO = 2, DT = DZADOST;
UPDATE UZADOSTI SET VADAPODPIS = 'A' WHERE TYP = 'P' AND PREDANO = 'N' AND ID % 3 = 0;
UPDATE UZADOSTI SET VADADUVODY = 'A' WHERE TYP = 'P' AND PREDANO = 'N' AND ID % 7 = 0;
UPDATE UZADOSTI SET VADADUVODY = 'A' WHERE TYP = 'P' AND UIDENT IN (SELECT UPUIDENT FROM UPREZKUM WHERE UPNEPLATNY = 'N' AND UPVYZVADUV = 'A');
UPDATE DORUCOVANI SET ID_ZADOSTI = (SELECT MAX(ID) FROM UZADOSTI z WHERE z.UIDENT = DORUCOVANI.UIDENT AND TYP = 'P') WHERE TYPSOUBORU = 'VYZVOO';

-- The request for a substitute date that one application copies from another one.
INSERT INTO UZADOSTI (UIDENT, TYP, STAV, CJZ, DZADOST, VYSLEDEKZ, VYSLEDEKPR, PREZKUM, PREDANO, VADADUVODY, VADAPLNAMOC, VADAPODPIS,
  VADAPREDODV, VADADUPLICITA, DNYVYJADRENI, IDRODIC, TEXTZ, KDO, DT)
SELECT a.UIDENT, z.TYP, z.STAV, 'UZ/Z' || a.UIDENT || '/' || SUBSTR(DEN, 1, 4), z.DZADOST, z.VYSLEDEKZ, 'X', 'N', 'N', 'N', 'N', 'N',
       'N', 'N', 7, z.ID, z.TEXTZ, 2, z.DZADOST
  FROM ASKING a JOIN ASKING b ON b.UFAK = a.UFAK AND b.N = 2 JOIN UZADOSTI z ON z.UIDENT = b.UIDENT, TODAY
 WHERE a.N = 37;

INSERT INTO UPPRILOHA (UPPAPLIKACE, UPUIDENT, UPSKR, UPSCHVALENO, UPOVERENO, UPPDVLOZENI, UPPKDOVLOZIL, UPPNAZEVS, UPPTYPS, UPPSOUBOR, UPZADOST, UPSTORNO)
SELECT PRILOHA, z.UIDENT, p.USKR, 'N', 'N', z.DZADOST, UOIDENT, 'zadost_' || z.TYP || '_' || z.UIDENT, 'txt', z.TEXTZ, z.ID,
       IIF(z.VADAPODPIS = 'A' OR z.VADADUVODY = 'A', 'V', NULL)
  FROM UZADOSTI z JOIN REQUEST_TYPE t ON t.TYP = z.TYP 
  JOIN (SELECT UIDENT, USKR, UOIDENT FROM PRIHLASKA UNION ALL SELECT UIDENT, USKR, UOIDENT FROM AUCHA) p ON p.UIDENT = z.UIDENT;
UPDATE UPPRILOHA SET UPPARENT = UPPID WHERE UPZADOST IS NOT NULL;

-- What belongs to the requests, and further attachments: valid for a time, rejected, cancelled, without a file.
INSERT INTO UPPRILOHA (UPPAPLIKACE, UPUIDENT, UPSKR, UPSCHVALENO, UPKDOSCHVALIL, UPOVERENO, UPPDVLOZENI, UPPKDOVLOZIL, UPPNAZEVS,
  UPPTYPS, UPPSOUBOR, UPZADOST, UPPARENT, UPSTORNO, UPDPLATIDO, UPPOZNAMKA)
SELECT column1, z.UPUIDENT, z.UPSKR, column2, IIF(column2 = 'N', NULL, 2), 'N', DATETIME(z.UPPDVLOZENI, '+1 day'), z.UPPKDOVLOZIL, column3,
       column4, IIF(column4 IS NULL, NULL, 'Ukázková příloha žádosti.'), IIF(column1 IN ('SLPO', 'ZIV'), z.UPZADOST, NULL),
       IIF(column1 IN ('SLPO', 'ZIV'), z.UPPID, NULL), column5, IIF(column1 = 'SLPO', DATETIME(DEN, '+200 days'), NULL), column6
  FROM UPPRILOHA z,
       (VALUES ('SLPO', 'A', 'lékařský posudek', 'txt', NULL, NULL), ('ZIV', 'N', 'životopis', 'txt', NULL, NULL),
               ('ZAPL', 'Z', 'doklad o zaplacení', 'txt', NULL, 'Na dokladu chybí variabilní symbol.'),
               ('ZAPL', 'N', 'bez souboru', NULL, NULL, NULL), ('ZIV', 'N', 'starý životopis', 'txt', 'T', 'Nahrazen novým.')), TODAY
 WHERE z.UPPAPLIKACE IN ('UPPZ', 'MOD') AND z.UPZADOST IS NOT NULL;

-- All others stand below the application form.
UPDATE UPPRILOHA SET UPPARENT = (SELECT MIN(f.UPPID) FROM UPPRILOHA f WHERE f.UPUIDENT = UPPRILOHA.UPUIDENT AND f.UPPAPLIKACE = 'PRIHL')
 WHERE UPUIDENT IS NOT NULL AND UPZADOST IS NULL AND UPPAPLIKACE <> 'PRIHL';
-- One applicant of each faculty has sent nothing.
DELETE FROM UPPRILOHA
 WHERE UPUIDENT IN (SELECT MAX(UIDENT) FROM PRIHLASKA WHERE UPODKLADY = 'N' AND UIDENT NOT IN (SELECT UIDENT FROM UZADOSTI) GROUP BY UFAK);
DROP TABLE ASKING;
DROP TABLE REQUEST_TYPE;

-- The applications of appellants have their files in the records service; a web application's is known by its number there.
INSERT INTO FISPODAT (UIDENT, ZDROJ, SKR, FAKULTA, CJ, PID, SPSLSZ, DENIKPORADI, DENIKROK, VERZE)
SELECT COALESCE(UWEBID, UIDENT), IIF(UWEBID IS NULL, 'N', 'W'), USKR, UFAK, UCJ, 'uzapl' || UIDENT, UCJ, UPID, ROK, 2
  FROM (SELECT UIDENT, UWEBID, USKR, UFAK, UCJ FROM PRIHLASKA UNION ALL
        SELECT UIDENT, UWEBID, USKR, UFAK, UCJ FROM AUCHA WHERE UIDENT NOT IN (SELECT UIDENT FROM PRIHLASKA))
  JOIN UPREZKUM ON UPUIDENT = UIDENT AND UPNEPLATNY = 'N', TODAY;
