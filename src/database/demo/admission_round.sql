-- The admission round: how the faculties run it, and what waits on the web to be taken over.

-- Parts of the examination come from their code list.
INSERT INTO KVIRREAL (KVIR_ID, KROK, STAV) VALUES (22429, 0, 'A'), (22429, 1, 'A'), (22429, 2, 'A'), (22429, 19, 'A');
-- Admitted is who has an admitting decision of any instance, and all his documents.
UPDATE PRIHLASKA SET UPRIJAT = IIF(UPODKLADY = 'A' AND (UVPR IN ('10', '71') OR UVPRDOPLNOVACI = 'A' OR UVPRPREZKUM IN ('D', 'R')), 'A', 'N');

-- The files of those who did not come are closed. No flag is empty, as in applications that the program has made.
UPDATE PRIHLASKA SET USPIS = 'U' WHERE UVPR = '91';
UPDATE PRIHLASKA SET UPRBEZPR = 'N', UZVLASTNI = 'N', UBONIFIKACE = 'N', UZK1UZN = 'N', UZK2UZN = 'N', UZK3UZN = 'N', UZK4UZN = 'N',
  UZK5UZN = 'N', UZK6UZN = 'N', UZK7UZN = 'N', UZK8UZN = 'N';

-- The last day for applications, which the resolutions state.
UPDATE FDOPARAM SET DUPLATIDO = (SELECT DATETIME(MAX(UDPRIHL), 'start of day', '+3 days') FROM PRIHLASKA) WHERE UPLATI IS NOT NULL;

-- Who is to be examined is invited to each part that has a term.
UPDATE FDOPARAM SET TISKPOZV1 = IIF(TERM1 > 0, 'A', NULL), TISKPOZV2 = IIF(TERM2 > 0, 'A', NULL);

-- Rooms and committees for the examinations of both faculties.
INSERT INTO MISTN (KOD, NAZEV, ANAZEV, ZKRATKA, BUDOVA, FAKULTA) VALUES
  ('M3', 'Posluchárna P2', 'Lecture Room P2', 'P2', 'B2', '90010'),
  ('M4', 'Učebna U12', 'Classroom U12', 'U12', 'B1', '90020');
INSERT INTO RN_MISTNOST (KOD, ZKRATKA, ANAZEVMISTN, FAKULTA)
SELECT KOD, ZKRATKA, ANAZEV, FAKULTA FROM MISTN WHERE KOD IN ('M3', 'M4');
INSERT INTO KOMISE (KOD, NAZEV, TYP, FAKULTA, ZKRATKA) VALUES
  ('5', 'Druhá přijímací komise PřF', 'PZ', '90010', 'PK2'),
  ('6', 'Přijímací komise FF', 'PZ', '90020', 'PKF');

-- A course of lifelong learning with two places.
INSERT INTO OBOR (KOD, NAZEV, ANAZEV, FAKULTA, JAZYK, OBOR) VALUES
  ('KURZY', 'Kurzy pro veřejnost', 'Courses for the Public', '90010', 'CZE', 'Kurzy pro veřejnost');
INSERT INTO FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, DELKA, MAXDELKA, MAXROC, SPLATI, UPLATI, VYOBEC, FDSREF, FDUREF)
SELECT MAX(FID) + 1, '90010', 'C', 'D', 'KURZY', '10', '020', 1, 'T', 'T', '900001', 'REFP', 'REFP' FROM FDOPARAM;
INSERT INTO CZV (KOD, FAKULTA, SKR, NAZEV, ANAZEV, DRUH, OBOR, DELKACIS, CPOVZD, MAXPOC)
SELECT 'HVEZDY', '90010', ROK + 1, 'Pozorování noční oblohy', 'Watching the Night Sky', 'C', 'KURZY', 10, 'N', 2 FROM TODAY;

-- Graduates attend a course of lifelong learning, and foreigners are here for a semester: both are ended in bulk.
INSERT INTO STUDIUM (SIDENT, SOIDENT, SFAK, SFID, SDRUH, SFST, SOBOR, SCZV, SFINANCE, SSTAZ, SSTAZSTAT, SROKP, SSKR, SROC, SBEH, SSTAV, SDSTAV, SDOSTAV,
  SDSTUPR, SDZAPIS, SREF, SKREDITNI, SVYJAZYK, SVYOBEC, SVZDPREDCH, SSTATVZDPR, SKDO, SDT)
SELECT (SELECT MAX(SIDENT) FROM STUDIUM) + ROW_NUMBER() OVER (ORDER BY FID DESC, OIDENT), OIDENT, FAKULTA, FID, DRUH, FST, OBOR,
  CASE DRUH WHEN 'C' THEN 'CZVINF' ELSE 'POBYT' END, CASE DRUH WHEN 'V' THEN '11' END, CASE DRUH WHEN 'V' THEN 'E' END, CASE DRUH WHEN 'V' THEN OOBC END,
  ROK, ROK, '1', 1, 'S', ROK || '-10-01 00:00:00', CASE DRUH WHEN 'V' THEN (ROK + 1) || '-02-12 00:00:00' END,
  ROK || '-10-01 00:00:00', ROK || '-10-01 00:00:00', FDSREF, 'N', 'CZE', VYOBEC, 'K', OOBC, 'REFERENT', ROK || '-10-01 00:00:00'
FROM (SELECT OIDENT, OOBC, ROW_NUMBER() OVER (PARTITION BY OOBC = '203' ORDER BY OIDENT) N FROM OSOBA
       WHERE OIDENT IN (SELECT SOIDENT FROM STUDIUM GROUP BY SOIDENT HAVING MIN(SSTAV) = 'A' AND MAX(SSTAV) = 'A'))
JOIN FDOPARAM ON DRUH = CASE OOBC WHEN '203' THEN 'C' ELSE 'V' END AND FAKULTA = '90010', TODAY WHERE N <= 3;

-- How many studies each person has, and how many of them run.
CREATE TEMP TABLE COUNTED AS SELECT SOIDENT ID, COUNT(*) ALL_STUDIES, SUM(SSTAV IN ('S', 'O', 'D', 'R', 'V', 'U')) RUNNING FROM STUDIUM GROUP BY SOIDENT;
CREATE UNIQUE INDEX temp.COUNTED_ID ON COUNTED (ID);
UPDATE OSOBA SET OSDUPL = c.ALL_STUDIES, OSDUPLS = c.RUNNING FROM COUNTED c WHERE c.ID = OIDENT;
DROP TABLE COUNTED;

-- Web number, state (A sent, F substitute, S cancelled, none = still being filled in), field, name, sex, street, mailbox.
CREATE TEMP TABLE WAITING (ID, STAV, OBOR, PRIJMENI, JMENO, POHL, ULICE, MAIL);
INSERT INTO WAITING VALUES
  (7001, 'A', 'BINF', 'Adamcová', 'Klára', '2', 'Lipová', 'klara.adamcova'),
  (7002, 'A', 'BINF', 'Bartoň', 'Matěj', '1', 'Nádražní', 'matej.barton'),
  (7003, 'A', 'BINF', 'Cibulková', 'Nela', '2', 'Polní', 'nela.cibulkova'),
  (7004, 'A', 'BINF', 'Doležel', 'Šimon', '1', 'Krátká', 'simon.dolezel'),
  (7005, 'A', 'NINF', 'Fialková', 'Tereza', '2', 'Zahradní', 'tereza.fialkova'),
  (7006, 'A', 'NINF', 'Hanzlík', 'Vojtěch', '1', 'Luční', 'vojtech.hanzlik'),
  (7007, 'A', 'BHIS', 'Chalupová', 'Amálie', '2', 'Sadová', 'amalie.chalupova'),
  (7008, 'A', 'BHIS', 'Janota', 'Kryštof', '1', 'Lesní', 'krystof.janota'),
  (7009, 'A', 'NHIS', 'Kalinová', 'Rozálie', '2', 'Horní', 'rozalie.kalinova'),
  (7010, 'A', 'KURZY', 'Lukeš', 'Radim', '1', 'Příčná', 'radim.lukes'),
  (7011, 'A', 'KURZY', 'Mrázková', 'Dana', '2', 'Nová', 'dana.mrazkova'),
  (7012, 'F', 'KURZY', 'Nedvěd', 'Ivo', '1', 'Mlýnská', 'ivo.nedved'),
  (7013, 'F', 'KURZY', 'Olivová', 'Blanka', '2', 'Jabloňová', 'blanka.olivova'),
  (7014, NULL, 'BINF', 'Pešek', 'Albert', '1', 'Dlouhá', 'albert.pesek'),
  (7015, 'S', 'BINF', 'Rybová', 'Stela', '2', 'Květná', 'stela.rybova');

-- A birth number is the next multiple of eleven after the day of birth and a serial number that nobody else has.
CREATE TEMP VIEW BORN AS
SELECT w.*, FID, FAKULTA, DRUH, FST, ROK + 1 SKR, DATETIME(DEN, (ID - 7020) || ' days', '19 hours') SENT,
       ROK - IIF(DRUH = 'B', 18, 21) BIRTH,
       ((ROK - IIF(DRUH = 'B', 18, 21)) % 100 * 10000 + (ID % 8 + 1 + IIF(POHL = '2', 50, 0)) * 100 + ID % 27 + 1) * 10000 + 9980 SERIAL
  FROM WAITING w JOIN FDOPARAM f ON f.OBOR = w.OBOR AND f.FST = 'D', TODAY;
INSERT INTO WUCHA (UIDENT, USKR, UPLATNA, UZRUSENO, UFAK, UFID, UDRUH, UFST, UOBOR, UBEH, UCZV, UVYJAZYK, URODC, UPOHL, UOBC,
  UPRIJMENI, UJMENO, URMISTO, URKROK, URSTAT, UTRVCR, UULICE, UCPORI, UMESTO, UPSC, UKROK, UOBEC, USTAT, UMAIL, UPREDMOBIL, UMOBIL,
  UODKUD, URMAT, UICO, USTATSS, UPRS1, UPRS2, UPRS3, UABSVS, UABSSTATVS, UDT, UDUZAVRENO)
SELECT ID, SKR, STAV, 'N', FAKULTA, FID, DRUH, FST, OBOR, '1', IIF(DRUH = 'C', 'HVEZDY', NULL), 'CZE',
  PRINTF('%010d', (SERIAL / 11 + 1) * 11), POHL, '203', PRIJMENI, JMENO, 'Zkušebov', '9001', '203', 'A', ULICE, ID % 40 + 1, 'Zkušebov',
  '90010', '9001', '900001', '203', MAIL || '@posta.test', '+420', '70090' || ID, IIF(DRUH = 'B', '2', '7'), BIRTH + 19, '900000010', '203',
  100 + ID % 7 * 15, 110 + ID % 5 * 20, 105 + ID % 6 * 12, IIF(DRUH = 'N', FAKULTA, NULL), IIF(DRUH = 'N', '203', NULL), SENT,
  IIF(STAV IS NULL, NULL, SENT)
FROM BORN;
INSERT INTO WUCHA_ZNAMKY (ZNIDENT, ZNRADEK, ZNNAZEV, ZNZNAMKA1, ZNZNAMKA2, ZNZNAMKA3)
SELECT ID, column1, column2, (ID + column1) % 3 + 1, (ID + column1) % 2 + 1, ID % 3 + 1
  FROM BORN, (VALUES (1, 'Český jazyk'), (2, 'Matematika'), (3, 'Anglický jazyk')) WHERE DRUH = 'B';
-- Most have paid the fee that arises when their application is taken over.
INSERT INTO FISPRIJ (ID, FAKULTA, NAZEV_UCTU, CISLO_UCTU, VAR_SMB, SPEC_SMB, ZNAMENKO, CASTKA, CASTKA_MENA, PRIPSANO, APAROVAT, TEXT)
SELECT 50000000000 + ID, FAKULTA, PRIJMENI || ' ' || JMENO, ID || '/9010', '41', ID, '+', 800, 'CZK', DATE(SENT, '+2 days') || ' 00:00:00', 'A', 'Přihláška'
  FROM BORN WHERE STAV = 'A' AND DRUH <> 'C' AND ID % 4 <> 0;
INSERT INTO WUCHAMAIL (ID, EMAIL) SELECT ID, MAIL || '@posta.test' FROM WAITING;
INSERT INTO PRIHL2WUCHAMAIL (IDU, IDPRIHL) SELECT ID, ID FROM WAITING;
INSERT INTO UPPRILOHA (UPPAPLIKACE, UPUWEBID, UPSKR, UPSCHVALENO, UPPDVLOZENI, UPOVERENO, UPPNAZEVS, UPPTYPS, UPPSOUBOR)
SELECT IIF(DRUH = 'B', 'DSS', 'DVS'), ID, SKR, 'N', SENT, 'N', 'doklad', 'txt', 'Ukázková příloha webové přihlášky.'
  FROM BORN WHERE STAV = 'A' AND DRUH <> 'C';
INSERT INTO JOB_MAIL_TEXT (MAIL, SUBJECT, TEXT)
SELECT MAX(MAIL) + 1, 'Přihláška byla odeslána', 'Vaši přihlášku jsme přijali. O jejím zaregistrování Vás vyrozumíme.' FROM JOB_MAIL_TEXT;
UPDATE SEQUENCES SET LAST_NUMBER = (SELECT MAX(MAIL) FROM JOB_MAIL_TEXT) WHERE NAME = 'JOB_MAIL_GEN';
INSERT INTO JOB_MAIL (MAIL, OD, OD_OIDENT, KOMU, KOMU_UWEBID, DTPRIJATO, DTPOSLANO, POSLANO)
SELECT (SELECT MAX(MAIL) FROM JOB_MAIL_TEXT), 'studijni@skola.test', -FAKULTA, MAIL || '@posta.test', ID, SENT, SENT, 'T'
  FROM BORN WHERE STAV IS NOT NULL;
DROP VIEW BORN;
DROP TABLE WAITING;

-- Every registered application was confirmed by mail.
INSERT INTO JOB_MAIL_TEXT (MAIL, SUBJECT, TEXT)
SELECT MAX(MAIL) + 1, 'Přihláška byla zaregistrována', 'Dobrý den, Vaši přihlášku jsme zaregistrovali. O termínu přijímací zkoušky Vás vyrozumíme.'
  FROM JOB_MAIL_TEXT;
UPDATE SEQUENCES SET LAST_NUMBER = (SELECT MAX(MAIL) FROM JOB_MAIL_TEXT) WHERE NAME = 'JOB_MAIL_GEN';
INSERT INTO JOB_MAIL (MAIL, OD, OD_OIDENT, KOMU, KOMU_OIDENT, KOMU_UIDENT, DTPRIJATO, DTPOSLANO, POSLANO)
SELECT (SELECT MAX(MAIL) FROM JOB_MAIL_TEXT), 'studijni@example.org', -UFAK, OUMAIL, UOIDENT, UIDENT, UDPRIHL, UDPRIHL, 'T'
  FROM (SELECT UIDENT, UOIDENT, UFAK, UDPRIHL FROM PRIHLASKA UNION ALL SELECT NULL, UOIDENT, UFAK, UDPRIHL FROM AUCHA)
  JOIN OSOBA ON OIDENT = UOIDENT WHERE OUMAIL IS NOT NULL;

-- Applicants are invited to both parts of the examination.
UPDATE FDOPARAM SET TISKPOZV1 = 'A', TISKPOZV2 = 'A' WHERE TYP1 IS NOT NULL;

-- Some examined applicants still wait for their decision. Who did not come is refused after the faculty's last examination.
UPDATE PRIHLASKA SET UDROZH = NULL, UROZHPODPIS = NULL, UZAPISU = NULL
 WHERE UDROZH IS NOT NULL AND UPREZKUM <> 'A' AND UVPR <> '91' AND (UIDENT % 3 = 1 OR UVPR IN ('20', '30'));
DELETE FROM DORUCOVANI WHERE TYPSOUBORU = 'ROZH' AND UIDENT IN (SELECT UIDENT FROM PRIHLASKA WHERE UDROZH IS NULL);
UPDATE PARAMS SET PAUCHBODY = 'D', PAUCHPORADI = 'A', PAUCHDTISKROZH = (SELECT DEN || ' 00:00:00' FROM TODAY),
  PAUCHDTISKPOZV = (SELECT DEN || ' 00:00:00' FROM TODAY),
  PAUCHD90 = (SELECT DATE(MAX(UUDAT1), '+1 day') || ' 00:00:00' FROM PRIHLASKA WHERE UFAK = PATAG);

-- The interview has its committee, except for a few applicants, and the written part its partial exams.
UPDATE PRIHLASKA SET UKOMISE3 = UKOMISE1 WHERE UUDAT1 IS NOT NULL AND UIDENT % 9 <> 0;
INSERT INTO UZKCASTIDZK (UZKKOD, NAZEV, PORADI)
SELECT KOD, column2, column1 FROM UZKCASTI, (VALUES (1, 'Teoretická část'), (2, 'Praktická část')) WHERE TYP = 'P';

UPDATE PARAMS SET PAUCHDTISKPROT = (SELECT DEN || ' 00:00:00' FROM TODAY) WHERE PAUCHDTISKPROT IS NULL;
INSERT INTO NUCHA_ZNAMKY (ZNIDENT, ZNSKR, ZNRADEK, ZNNAZEV, ZNZNAMKA1, ZNZNAMKA2, ZNZNAMKA3, ZNZNAMKA4, ZNZNAMKA5)
SELECT UIDENT, USKR, column1, column2, (UIDENT + column1) % 3 + 1, (UIDENT + column1) % 2 + 1, UIDENT % 3 + 1, column1 % 2 + 1, UIDENT % 2 + 1
  FROM PRIHLASKA, (VALUES (1, 'Český jazyk'), (2, 'Matematika'), (3, 'Anglický jazyk')) WHERE UDRUH = 'B' AND UIDENT % 4 <> 0;

-- Two fields have their protocols of the written part, one of them with points of its first partial exam.
CREATE TEMP VIEW EXAMINED AS
SELECT UIDENT, USKR, UFAK, UPDAT1, UZK1, UKOMISE1, UZKCAST1, p.UOBOR FROM PRIHLASKA p JOIN FDOPARAM ON FID = UFID
 WHERE p.UOBOR IN ('BINF', 'BHIS') AND UPDAT1 IS NOT NULL;
INSERT INTO NUCHZKOUS (UIDENT, USKR, UZKCIS, ZKCAST, ZAMEK, DATUM, BODY, KOMISE, TERMIN, FAKULTA)
SELECT UIDENT, USKR, '1', 0, '0', UPDAT1, UZK1, UKOMISE1, '1', UFAK FROM EXAMINED
 UNION ALL
SELECT UIDENT, USKR, '1', ID, '0', UPDAT1, IIF(UOBOR = 'BHIS' AND PORADI = 1, ROUND(UZK1 / 2), NULL), UKOMISE1, '1', UFAK
  FROM EXAMINED JOIN UZKCASTIDZK ON UZKKOD = UZKCAST1;
DROP VIEW EXAMINED;

INSERT INTO TESTTYP (KOD, NAZEV, ANAZEV, DRUHTEST, PORADI) VALUES
  ('ANJB2', 'Zkouška z angličtiny B2', 'English Examination B2', 'J', 3), ('ANJC1', 'Zkouška z angličtiny C1', 'English Examination C1', 'J', 4),
  ('NEJB2', 'Zkouška z němčiny B2', 'German Examination B2', 'J', 5), ('STUD', 'Test studijních předpokladů', 'Aptitude Test', 'M', 6);
INSERT INTO NUCHA_TESTY (TIDENT, TTEST, TSKR, TDATUM, TBODY)
SELECT UIDENT, column1, USKR, DATE(UDPRIHL, '-' || (UIDENT % 90 + 20) || ' days') || ' 00:00:00', 60 + UIDENT % 38
  FROM PRIHLASKA, (VALUES ('ANJB2', 3), ('NEJB2', 7), ('STUD', 5)) WHERE UIDENT % column2 = 1;
