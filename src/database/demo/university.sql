-- What the demonstration university has beside the seed: places, schools, departments, teachers, fields and subjects.

-- Towns with their municipality, post code and district.
CREATE TEMP TABLE TOWN (OBEC, NAZEV, PSC, KROK, OKRES);
INSERT INTO TOWN VALUES
  ('554782', 'Praha', '11000', '3100', 'Praha'), ('582786', 'Brno', '60200', '3702', 'Brno-město'),
  ('554821', 'Ostrava', '70200', '3807', 'Ostrava-město'), ('554791', 'Plzeň', '30100', '3405', 'Plzeň-město'),
  ('563889', 'Liberec', '46001', '3505', 'Liberec'), ('500496', 'Olomouc', '77900', '3805', 'Olomouc'),
  ('544256', 'České Budějovice', '37001', '3301', 'České Budějovice'), ('569810', 'Hradec Králové', '50002', '3602', 'Hradec Králové'),
  ('554804', 'Ústí nad Labem', '40001', '3510', 'Ústí nad Labem'), ('555134', 'Pardubice', '53002', '3606', 'Pardubice'),
  ('585068', 'Zlín', '76001', '3705', 'Zlín'), ('586846', 'Jihlava', '58601', '3707', 'Jihlava'),
  ('554961', 'Karlovy Vary', '36001', '3403', 'Karlovy Vary'), ('532053', 'Kladno', '27201', '3203', 'Kladno'),
  ('505927', 'Opava', '74601', '3806', 'Opava'), ('511382', 'Přerov', '75002', '3808', 'Přerov'),
  ('535419', 'Mladá Boleslav', '29301', '3207', 'Mladá Boleslav'), ('589250', 'Prostějov', '79601', '3709', 'Prostějov'),
  ('590266', 'Třebíč', '67401', '3710', 'Třebíč'), ('552046', 'Tábor', '39001', '3308', 'Tábor'),
  ('593711', 'Znojmo', '66902', '3713', 'Znojmo'), ('539911', 'Příbram', '26101', '3211', 'Příbram'),
  ('533165', 'Kolín', '28002', '3204', 'Kolín'), ('579025', 'Trutnov', '54101', '3610', 'Trutnov'),
  ('549240', 'Písek', '39701', '3305', 'Písek'), ('588296', 'Kroměříž', '76701', '3708', 'Kroměříž'),
  ('523704', 'Šumperk', '78701', '3809', 'Šumperk'), ('592005', 'Uherské Hradiště', '68601', '3711', 'Uherské Hradiště'),
  ('584291', 'Břeclav', '69002', '3704', 'Břeclav'), ('586021', 'Hodonín', '69501', '3706', 'Hodonín'),
  ('568414', 'Havlíčkův Brod', '58001', '3601', 'Havlíčkův Brod'), ('571164', 'Chrudim', '53701', '3603', 'Chrudim'),
  ('555771', 'Klatovy', '33901', '3404', 'Klatovy'), ('573868', 'Náchod', '54701', '3605', 'Náchod'),
  ('595209', 'Žďár nad Sázavou', '59101', '3714', 'Žďár nad Sázavou'), ('533955', 'Kutná Hora', '28401', '3205', 'Kutná Hora');
INSERT INTO KROK (KOD, NAZEV, ANAZEV) SELECT KROK, OKRES, OKRES FROM TOWN;
INSERT INTO OBEC (KOD, NAZEV, ANAZEV, KROK, PSC) SELECT OBEC, NAZEV, NAZEV, KROK, PSC FROM TOWN;
INSERT INTO PSC (KOD, NAZEV, ANAZEV, KROK) SELECT PSC, NAZEV, NAZEV, KROK FROM TOWN;
INSERT INTO ICO (KOD, NAZEV, ANAZEV, MISTO) SELECT '9' || OBEC || '10', 'Gymnázium, ' || NAZEV, 'Grammar School, ' || NAZEV, NAZEV FROM TOWN;
INSERT INTO ICO (KOD, NAZEV, ANAZEV, MISTO) SELECT '9' || OBEC || '20', 'Střední průmyslová škola, ' || NAZEV, 'Technical School, ' || NAZEV, NAZEV FROM TOWN WHERE PSC > '50000';
DROP TABLE TOWN;

INSERT INTO SEKCE (KOD, NAZEV, ANAZEV) VALUES ('B', 'biologie', 'biology'), ('F', 'filologie a psychologie', 'philology and psychology');
INSERT INTO USTAV (KOD, NAZEV, ANAZEV, FAKULTA, ZKRATKA, SEKCE, VEDOUCI) VALUES
  ('BIO', 'Ústav biologie', 'Institute of Biology', '90010', 'ÚB', 'B', 'Hronová L.'),
  ('CES', 'Ústav české literatury a jazyka', 'Institute of Czech Language and Literature', '90020', 'ÚČL', 'F', 'Drozd M.'),
  ('PSY', 'Ústav psychologie', 'Institute of Psychology', '90020', 'ÚP', 'F', 'Jelínková I.');

-- Teachers: person, name, titles, sex, department.
CREATE TEMP TABLE TEACHER (ID, PRIJMENI, JMENO, TITUL, TITULZA, POHL, USTAV);
INSERT INTO TEACHER VALUES
  (31, 'Vondráček', 'Petr', 'doc. RNDr.', 'Ph.D.', '1', 'INF'), (32, 'Slabá', 'Martina', 'Mgr.', 'Ph.D.', '2', 'INF'),
  (33, 'Kubeš', 'Ondřej', 'Ing.', 'Ph.D.', '1', 'INF'), (34, 'Havránek', 'Jiří', 'prof. RNDr.', 'DrSc.', '1', 'MAT'),
  (35, 'Tesařová', 'Lenka', 'RNDr.', 'Ph.D.', '2', 'MAT'), (36, 'Macháň', 'Tomáš', 'Mgr.', 'Ph.D.', '1', 'MAT'),
  (37, 'Hronová', 'Ludmila', 'doc. RNDr.', 'CSc.', '2', 'BIO'), (38, 'Bárta', 'Michal', 'Mgr.', 'Ph.D.', '1', 'BIO'),
  (39, 'Kratochvíl', 'Josef', 'RNDr.', 'Ph.D.', '1', 'BIO'), (40, 'Vlasák', 'Radek', 'doc. PhDr.', 'Ph.D.', '1', 'HIS'),
  (41, 'Zemanová', 'Alena', 'Mgr.', 'Ph.D.', '2', 'HIS'), (42, 'Drozd', 'Marek', 'prof. PhDr.', 'CSc.', '1', 'CES'),
  (43, 'Říhová', 'Simona', 'Mgr.', 'Ph.D.', '2', 'CES'), (44, 'Jelínková', 'Ivana', 'doc. PhDr.', 'Ph.D.', '2', 'PSY'),
  (45, 'Kolman', 'Vít', 'Mgr.', 'Ph.D.', '1', 'PSY'), (46, 'Peterková', 'Hana', 'PhDr.', 'Ph.D.', '2', 'PSY');
INSERT INTO OSOBAUZIV (OIDENT, OIDOS, OPRIJMENI, OJMENO, OTITUL, OTITULZA, OMAIL, ONAZEV, OPOHL, OOBC, OSTAT, OAPLUZIV)
SELECT ID, 90000000 + ID, PRIJMENI, JMENO, TITUL, TITULZA, 'ucitel' || ID || '@skola.test', PRIJMENI || ' ' || SUBSTR(JMENO, 1, 1) || '.', POHL, '203', '203', 'F' FROM TEACHER;
INSERT INTO UCITNUM (UKOD, UOIDENT, UFAKULTA, UUSTAV, UAKTIVNI, UMAXPRACVEDOUCI, UMAXPRACOPONENT, UMAIL)
SELECT PRINTF('%05d', t.ID), t.ID, u.FAKULTA, t.USTAV, 'T', 10, 10, 'ucitel' || t.ID || '@skola.test' FROM TEACHER t JOIN USTAV u ON u.KOD = t.USTAV;
DROP TABLE TEACHER;
UPDATE OSOBAUZIV SET OSTAT = NULL WHERE OPSC IS NULL; -- a Czech address could not be saved without its post code
INSERT INTO ROLEWEB (RID, RNAZEV, RFAKULTA, RUCIT, RPOPIS) VALUES
  (1, 'Učitel', '90010', 'T', 'Termíny zkoušek, výsledky a vedení prací'), (2, 'Sekretariát', '90010', 'Z', 'Práce za celý ústav'),
  (3, 'Učitel', '90020', 'T', 'Termíny zkoušek, výsledky a vedení prací'), (4, 'Sekretariát', '90020', 'Z', 'Práce za celý ústav');
INSERT INTO XXWEB (XOIDENT, XRID, XUCIT, XUSTAV, XFAKULTA, XSEKCE, XPRAVO, XHODNOTA)
SELECT UOIDENT, RID, UKOD, UUSTAV, UFAKULTA, '---', '---', '---' FROM UCITNUM JOIN ROLEWEB ON RFAKULTA = UFAKULTA AND RUCIT = 'T';
INSERT INTO KOMISE (KOD, NAZEV, TYP, FAKULTA, ZKRATKA)
SELECT 10 + ROWID, 'Komise pro státní zkoušky - ' || NAZEV, 'SZ', FAKULTA, 'SZ ' || KOD FROM USTAV;
INSERT INTO KOMISE_UCIT (KOMISE, UCIT, FUNKCE, PLATNOSTOD, UPORADI)
SELECT k.KOD, MIN(u.UKOD), 'P', '2020-01-01 00:00:00', 1 FROM KOMISE k JOIN UCITNUM u ON k.ZKRATKA = 'SZ ' || u.UUSTAV GROUP BY k.KOD;

-- Fields: number of the programme, kind and form of study, years, department.
CREATE TEMP TABLE FIELD (ID INTEGER PRIMARY KEY, OBOR, CISLO, DRUH, FST, ROKY, USTAV, NAZEV, ANAZEV);
INSERT INTO FIELD VALUES
  (11, 'BMAT', '9004', 'B', 'D', 3, 'MAT', 'Matematika', 'Mathematics'),
  (12, 'NMAT', '9004', 'N', 'D', 2, 'MAT', 'Matematické modelování', 'Mathematical Modelling'),
  (13, 'BBIO', '9005', 'B', 'D', 3, 'BIO', 'Biologie', 'Biology'),
  (14, 'NBIO', '9005', 'N', 'D', 2, 'BIO', 'Ekologie a evoluční biologie', 'Ecology and Evolutionary Biology'),
  (15, 'BCES', '9006', 'B', 'D', 3, 'CES', 'Český jazyk a literatura', 'Czech Language and Literature'),
  (16, 'NCES', '9006', 'N', 'D', 2, 'CES', 'Literární věda', 'Literary Studies'),
  (17, 'BPSY', '9007', 'B', 'D', 3, 'PSY', 'Psychologie', 'Psychology'),
  (18, 'NPSY', '9007', 'N', 'D', 2, 'PSY', 'Klinická psychologie', 'Clinical Psychology'),
  (19, 'DHIS', '9002', 'D', 'D', 4, 'HIS', 'České dějiny', 'Czech History'),
  (20, 'BHISK', '9002', 'B', 'E', 3, 'HIS', 'Obecné dějiny (kombinované studium)', 'General History (combined study)');
CREATE TEMP VIEW CODED AS
SELECT f.*, u.FAKULTA, CASE DRUH WHEN 'D' THEN 'P' ELSE DRUH END || CISLO STUPR,
  CISLO || CASE DRUH WHEN 'B' THEN 'R' WHEN 'N' THEN 'T' ELSE 'V' END || CASE FST WHEN 'E' THEN '002' ELSE '001' END NOBOR
FROM FIELD f JOIN USTAV u ON u.KOD = f.USTAV;
INSERT OR IGNORE INTO STUPR (KOD, NAZEV, ANAZEV) SELECT STUPR, NAZEV, ANAZEV FROM CODED;
INSERT INTO NOBOR (KOD, NAZEV, ANAZEV) SELECT NOBOR, NAZEV, ANAZEV FROM CODED;
INSERT INTO NOBORFAK (KOD, NAZEV, ANAZEV, FAKULTA) SELECT NOBOR, NAZEV, ANAZEV, FAKULTA FROM CODED;
INSERT INTO OBOR (KOD, NAZEV, ANAZEV, FAKULTA, STUPR, NOBOR1, JAZYK, OBOR) SELECT OBOR, NAZEV, ANAZEV, FAKULTA, CISLO, NOBOR, 'CZE', NAZEV FROM CODED;
INSERT INTO AKRFDOPARAM (AFID, KOD_FAK, DRUH, STUPR, OBOR1, FORMA, JAZYK, NAZEV, ANAZEV, STAVAKR, OD_KDY_AKRED, DO_KDY_AKRED, TITUL, DELKASEM, PLATIOD, ID)
SELECT ID, FAKULTA, DRUH, STUPR, NOBOR, FST, 'CZE', NAZEV, ANAZEV, '1', '2020-01-01 00:00:00', '2039-12-31 00:00:00',
  CASE DRUH WHEN 'B' THEN 'Bc.' WHEN 'N' THEN 'Mgr.' ELSE 'Ph.D.' END, 2 * ROKY, '2020-01-01 00:00:00', ID FROM CODED;
INSERT INTO FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, DELKA, MAXDELKA, MAXROC, AFID, SPLATI, UPLATI, VYOBEC, FDSREF, FDUREF, MAXB,
  MINPRIJAT, MAXUCH, PRIJUCHBODY, DVOUOBOR, UCHAZKOUS, UZKCAST1, UZK1NAZ, UZK1ANAZ, TYP1, TERM1, MAXB1, MINB1, UZKCAST2, UZK2NAZ,
  UZK2ANAZ, TYP2, TERM2, MAXB2, MINB2, KREDITNI)
SELECT c.ID, c.FAKULTA, c.DRUH, c.FST, c.OBOR, ROKY || '0', '0' || (ROKY + CASE c.DRUH WHEN 'D' THEN 4 ELSE 2 END) || '0', ROKY, c.ID, 'T', 'T', '900001',
  p.FDSREF, p.FDUREF, 100, 50, '60', 'T', '1', p.UCHAZKOUS, p.UZKCAST1, p.UZK1NAZ, p.UZK1ANAZ, 'P', 1, 60, 20, 'POH', 'Ústní pohovor', 'Interview', 'U', 3, 40, 10, 'A'
FROM CODED c JOIN FDOPARAM p ON p.FID = CASE c.FAKULTA WHEN '90010' THEN 1 ELSE 4 END;
INSERT INTO FDOP2PRILOHY (FPID, FPTYP, FPPOVINNA)
SELECT f.ID, p.FPTYP, p.FPPOVINNA FROM FIELD f JOIN FDOP2PRILOHY p ON p.FPID = CASE f.DRUH WHEN 'B' THEN 1 ELSE 2 END;
INSERT INTO PLANY (KOD, NAZEV, ANAZEV, FAKULTA, DRUH, FST, OBOR, KREDITNI, LOD, LDO)
SELECT OBOR || '2020', NAZEV, ANAZEV, FAKULTA, DRUH, FST, OBOR, 'T', '2020', '9999' FROM CODED WHERE DRUH <> 'D'
UNION ALL SELECT 'NHIS2020', 'Archivnictví, magisterský plán', 'Archival Studies, master plan', '90020', 'N', 'D', 'NHIS', 'T', '2020', '9999';
DROP VIEW CODED;
DROP TABLE FIELD;

-- Subjects of the plans: field, year of study and semester, code, kind of examination, credits.
CREATE TEMP TABLE SUBJECT (OBOR, ROC, SEM, KOD, TYP, BODY, NAZEV, ANAZEV);
INSERT INTO SUBJECT VALUES
  ('BINF', 1, 1, 'INF101', 'K', 6, '', ''), ('BINF', 1, 1, 'MAT101', 'ZK', 10, '', ''),
  ('BINF', 1, 1, 'INF111', '*', 6, 'Architektura počítačů', 'Computer Architecture'), ('BINF', 1, 1, 'INF113', 'Z', 3, 'Základy typografie', 'Basics of Typography'),
  ('BINF', 1, 2, 'INF102', 'K', 6, '', ''), ('BINF', 1, 2, 'MAT112', '*', 6, 'Lineární algebra', 'Linear Algebra'),
  ('BINF', 1, 2, 'INF114', 'F', 4, 'Skriptovací jazyky', 'Scripting Languages'), ('BINF', 2, 1, 'INF201', 'K', 5, '', ''),
  ('BINF', 2, 1, 'INF211', '*', 7, 'Operační systémy', 'Operating Systems'), ('BINF', 2, 1, 'MAT211', '*', 7, 'Diskrétní matematika', 'Discrete Mathematics'),
  ('BINF', 2, 1, 'INF213', 'F', 5, 'Objektové programování', 'Object-Oriented Programming'), ('BINF', 2, 2, 'INF212', '*', 7, 'Počítačové sítě', 'Computer Networks'),
  ('BINF', 2, 2, 'INF214', 'K', 6, 'Automaty a gramatiky', 'Automata and Grammars'), ('BINF', 2, 2, 'MAT212', 'K', 6, 'Pravděpodobnost a statistika', 'Probability and Statistics'),
  ('BINF', 2, 2, 'INF216', 'Z', 5, 'Týmový projekt', 'Team Project'), ('BINF', 3, 1, 'INF311', '*', 7, 'Softwarové inženýrství', 'Software Engineering'),
  ('BINF', 3, 1, 'INF313', 'K', 6, 'Bezpečnost informačních systémů', 'Security of Information Systems'), ('BINF', 3, 1, 'INF315', 'K', 6, 'Počítačová grafika', 'Computer Graphics'),
  ('BINF', 3, 1, 'INF317', 'Z', 5, 'Bakalářský seminář 1', 'Bachelor Seminar 1'), ('BINF', 3, 2, 'INF312', 'K', 6, 'Umělá inteligence', 'Artificial Intelligence'),
  ('BINF', 3, 2, 'INF318', 'Z', 10, 'Bakalářský seminář 2', 'Bachelor Seminar 2'), ('BINF', 3, 2, 'INF314', 'F', 6, 'Vývoj webových aplikací', 'Web Application Development'),
  ('NINF', 1, 1, 'INF501', '*', 8, 'Pokročilé algoritmy', 'Advanced Algorithms'), ('NINF', 1, 1, 'INF503', 'K', 8, 'Distribuované systémy', 'Distributed Systems'),
  ('NINF', 1, 1, 'INF505', '*', 8, 'Překladače', 'Compilers'), ('NINF', 1, 2, 'INF502', 'K', 8, 'Analýza dat', 'Data Analysis'),
  ('NINF', 1, 2, 'INF504', '*', 8, 'Architektura softwaru', 'Software Architecture'), ('NINF', 1, 2, 'INF506', 'Z', 8, 'Výzkumný projekt', 'Research Project'),
  ('NINF', 2, 1, 'INF601', 'K', 8, 'Strojové učení', 'Machine Learning'), ('NINF', 2, 1, 'INF603', 'K', 8, 'Řízení projektů', 'Project Management'),
  ('NINF', 2, 1, 'INF605', 'Z', 10, 'Diplomový seminář 1', 'Thesis Seminar 1'), ('NINF', 2, 2, 'INF606', 'Z', 20, 'Diplomový seminář 2', 'Thesis Seminar 2'),
  ('BMAT', 1, 1, 'MAT121', '*', 9, 'Matematická analýza 1', 'Mathematical Analysis 1'), ('BMAT', 1, 1, 'MAT123', '*', 9, 'Algebra 1', 'Algebra 1'),
  ('BMAT', 1, 1, 'MAT125', 'Z', 6, 'Proseminář z matematiky', 'Proseminar in Mathematics'), ('BMAT', 1, 2, 'MAT122', '*', 9, 'Matematická analýza 2', 'Mathematical Analysis 2'),
  ('BMAT', 1, 2, 'MAT124', '*', 9, 'Algebra 2', 'Algebra 2'), ('BMAT', 1, 2, 'MAT126', 'F', 6, 'Programování pro matematiky', 'Programming for Mathematicians'),
  ('BMAT', 2, 1, 'MAT221', '*', 8, 'Teorie míry', 'Measure Theory'), ('BMAT', 2, 1, 'MAT223', '*', 8, 'Geometrie', 'Geometry'),
  ('BMAT', 2, 1, 'MAT225', 'K', 8, 'Numerické metody', 'Numerical Methods'), ('BMAT', 2, 2, 'MAT222', '*', 8, 'Diferenciální rovnice', 'Differential Equations'),
  ('BMAT', 2, 2, 'MAT224', '*', 8, 'Teorie pravděpodobnosti', 'Probability Theory'), ('BMAT', 2, 2, 'MAT226', 'Z', 8, 'Matematický software', 'Mathematical Software'),
  ('BMAT', 3, 1, 'MAT321', '*', 8, 'Funkcionální analýza', 'Functional Analysis'), ('BMAT', 3, 1, 'MAT323', 'K', 8, 'Matematická statistika', 'Mathematical Statistics'),
  ('BMAT', 3, 1, 'MAT325', 'Z', 8, 'Bakalářský seminář z matematiky 1', 'Bachelor Seminar in Mathematics 1'),
  ('BMAT', 3, 2, 'MAT322', 'K', 8, 'Optimalizace', 'Optimisation'), ('BMAT', 3, 2, 'MAT326', 'Z', 14, 'Bakalářský seminář z matematiky 2', 'Bachelor Seminar in Mathematics 2'),
  ('NMAT', 1, 1, 'MAT501', '*', 12, 'Parciální diferenciální rovnice', 'Partial Differential Equations'), ('NMAT', 1, 1, 'MAT503', 'K', 12, 'Stochastické procesy', 'Stochastic Processes'),
  ('NMAT', 1, 2, 'MAT502', '*', 12, 'Metoda konečných prvků', 'Finite Element Method'), ('NMAT', 1, 2, 'MAT504', 'F', 12, 'Simulace a modely', 'Simulation and Models'),
  ('NMAT', 2, 1, 'MAT601', 'K', 10, 'Časové řady', 'Time Series'), ('NMAT', 2, 1, 'MAT603', 'Z', 14, 'Diplomový seminář z matematiky 1', 'Thesis Seminar in Mathematics 1'),
  ('NMAT', 2, 2, 'MAT604', 'Z', 24, 'Diplomový seminář z matematiky 2', 'Thesis Seminar in Mathematics 2'),
  ('BBIO', 1, 1, 'BIO101', '*', 8, 'Buněčná biologie', 'Cell Biology'), ('BBIO', 1, 1, 'BIO103', '*', 8, 'Obecná chemie', 'General Chemistry'),
  ('BBIO', 1, 1, 'BIO105', 'K', 8, 'Systém a evoluce rostlin', 'Plant Systematics and Evolution'), ('BBIO', 1, 2, 'BIO102', '*', 8, 'Zoologie bezobratlých', 'Invertebrate Zoology'),
  ('BBIO', 1, 2, 'BIO104', 'K', 8, 'Organická chemie', 'Organic Chemistry'), ('BBIO', 1, 2, 'BIO106', 'Z', 8, 'Terénní cvičení', 'Field Course'),
  ('BBIO', 2, 1, 'BIO201', '*', 8, 'Genetika', 'Genetics'), ('BBIO', 2, 1, 'BIO203', 'K', 8, 'Biochemie', 'Biochemistry'),
  ('BBIO', 2, 1, 'BIO205', '*', 8, 'Zoologie obratlovců', 'Vertebrate Zoology'), ('BBIO', 2, 2, 'BIO202', '*', 8, 'Fyziologie rostlin', 'Plant Physiology'),
  ('BBIO', 2, 2, 'BIO204', 'K', 8, 'Fyziologie živočichů', 'Animal Physiology'), ('BBIO', 2, 2, 'BIO206', 'F', 8, 'Biostatistika', 'Biostatistics'),
  ('BBIO', 3, 1, 'BIO301', 'K', 8, 'Ekologie', 'Ecology'), ('BBIO', 3, 1, 'BIO303', '*', 8, 'Molekulární biologie', 'Molecular Biology'),
  ('BBIO', 3, 1, 'BIO305', 'Z', 8, 'Bakalářský seminář z biologie 1', 'Bachelor Seminar in Biology 1'), ('BBIO', 3, 2, 'BIO302', 'K', 8, 'Evoluční biologie', 'Evolutionary Biology'),
  ('BBIO', 3, 2, 'BIO306', 'Z', 14, 'Bakalářský seminář z biologie 2', 'Bachelor Seminar in Biology 2'),
  ('NBIO', 1, 1, 'BIO501', '*', 12, 'Populační ekologie', 'Population Ecology'), ('NBIO', 1, 1, 'BIO503', 'K', 12, 'Ochrana přírody', 'Nature Conservation'),
  ('NBIO', 1, 2, 'BIO502', '*', 12, 'Ekologie společenstev', 'Community Ecology'), ('NBIO', 1, 2, 'BIO504', 'F', 12, 'Geografické informační systémy', 'Geographic Information Systems'),
  ('NBIO', 2, 1, 'BIO601', 'K', 10, 'Molekulární ekologie', 'Molecular Ecology'), ('NBIO', 2, 1, 'BIO603', 'Z', 14, 'Diplomový seminář z biologie 1', 'Thesis Seminar in Biology 1'),
  ('NBIO', 2, 2, 'BIO604', 'Z', 24, 'Diplomový seminář z biologie 2', 'Thesis Seminar in Biology 2'),
  ('BHIS', 1, 1, 'HIS101', 'K', 5, '', ''), ('BHIS', 1, 1, 'HIS111', '*', 8, 'Úvod do studia historie', 'Introduction to Historical Studies'),
  ('BHIS', 1, 1, 'HIS113', 'Z', 8, 'Latina 1', 'Latin 1'), ('BHIS', 1, 2, 'HIS102', 'K', 5, '', ''), ('BHIS', 1, 2, 'HIS112', '*', 8, 'Pomocné vědy historické', 'Auxiliary Sciences of History'),
  ('BHIS', 1, 2, 'HIS114', '*', 8, 'Latina 2', 'Latin 2'), ('BHIS', 2, 1, 'HIS201', '*', 8, 'České dějiny středověku', 'Medieval Czech History'),
  ('BHIS', 2, 1, 'HIS203', 'K', 8, 'Dějiny raného novověku', 'Early Modern History'), ('BHIS', 2, 1, 'HIS205', 'Z', 8, 'Čtení pramenů', 'Reading of Sources'),
  ('BHIS', 2, 2, 'HIS202', '*', 8, 'České dějiny novověku', 'Modern Czech History'), ('BHIS', 2, 2, 'HIS204', 'K', 8, 'Dějiny 19. století', 'History of the 19th Century'),
  ('BHIS', 2, 2, 'HIS206', 'F', 8, 'Hospodářské a sociální dějiny', 'Economic and Social History'), ('BHIS', 3, 1, 'HIS301', 'K', 8, 'Dějiny 20. století', 'History of the 20th Century'),
  ('BHIS', 3, 1, 'HIS303', 'K', 8, 'Dějiny dějepisectví', 'History of Historiography'), ('BHIS', 3, 1, 'HIS305', 'Z', 8, 'Bakalářský seminář z historie 1', 'Bachelor Seminar in History 1'),
  ('BHIS', 3, 2, 'HIS302', 'K', 8, 'Soudobé dějiny', 'Contemporary History'), ('BHIS', 3, 2, 'HIS306', 'Z', 14, 'Bakalářský seminář z historie 2', 'Bachelor Seminar in History 2'),
  ('NHIS', 1, 1, 'HIS501', '*', 12, 'Archivní teorie', 'Archival Theory'), ('NHIS', 1, 1, 'HIS503', '*', 12, 'Paleografie', 'Palaeography'),
  ('NHIS', 1, 2, 'HIS502', '*', 12, 'Diplomatika', 'Diplomatics'), ('NHIS', 1, 2, 'HIS504', 'K', 12, 'Dějiny správy', 'History of Administration'),
  ('NHIS', 2, 1, 'HIS601', 'K', 10, 'Digitální archivy', 'Digital Archives'), ('NHIS', 2, 1, 'HIS603', 'Z', 14, 'Diplomový seminář z historie 1', 'Thesis Seminar in History 1'),
  ('NHIS', 2, 2, 'HIS604', 'Z', 24, 'Diplomový seminář z historie 2', 'Thesis Seminar in History 2'),
  ('BCES', 1, 1, 'CES101', '*', 8, 'Úvod do studia jazyka', 'Introduction to Linguistics'), ('BCES', 1, 1, 'CES103', 'K', 8, 'Starší česká literatura', 'Old Czech Literature'),
  ('BCES', 1, 1, 'CES105', 'Z', 8, 'Fonetika a fonologie', 'Phonetics and Phonology'), ('BCES', 1, 2, 'CES102', '*', 8, 'Tvarosloví', 'Morphology'),
  ('BCES', 1, 2, 'CES104', 'K', 8, 'Literatura národního obrození', 'Literature of the National Revival'), ('BCES', 1, 2, 'CES106', 'F', 8, 'Teorie literatury', 'Theory of Literature'),
  ('BCES', 2, 1, 'CES201', '*', 8, 'Skladba', 'Syntax'), ('BCES', 2, 1, 'CES203', 'K', 8, 'Česká literatura 19. století', 'Czech Literature of the 19th Century'),
  ('BCES', 2, 1, 'CES205', 'Z', 8, 'Versologie', 'Versification'), ('BCES', 2, 2, 'CES202', '*', 8, 'Stylistika', 'Stylistics'),
  ('BCES', 2, 2, 'CES204', 'K', 8, 'Česká literatura 1900-1945', 'Czech Literature 1900-1945'), ('BCES', 2, 2, 'CES206', 'F', 8, 'Dialektologie', 'Dialectology'),
  ('BCES', 3, 1, 'CES301', 'K', 8, 'Česká literatura po roce 1945', 'Czech Literature after 1945'), ('BCES', 3, 1, 'CES303', 'K', 8, 'Vývoj jazyka', 'History of the Language'),
  ('BCES', 3, 1, 'CES305', 'Z', 8, 'Bakalářský seminář z bohemistiky 1', 'Bachelor Seminar in Czech 1'), ('BCES', 3, 2, 'CES302', 'K', 8, 'Současná próza', 'Contemporary Prose'),
  ('BCES', 3, 2, 'CES306', 'Z', 14, 'Bakalářský seminář z bohemistiky 2', 'Bachelor Seminar in Czech 2'),
  ('NCES', 1, 1, 'CES501', '*', 12, 'Naratologie', 'Narratology'), ('NCES', 1, 1, 'CES503', 'K', 12, 'Světová literatura', 'World Literature'),
  ('NCES', 1, 2, 'CES502', '*', 12, 'Textologie', 'Textual Criticism'), ('NCES', 1, 2, 'CES504', 'F', 12, 'Literární kritika', 'Literary Criticism'),
  ('NCES', 2, 1, 'CES601', 'K', 10, 'Dějiny estetiky', 'History of Aesthetics'), ('NCES', 2, 1, 'CES603', 'Z', 14, 'Diplomový seminář z bohemistiky 1', 'Thesis Seminar in Czech 1'),
  ('NCES', 2, 2, 'CES604', 'Z', 24, 'Diplomový seminář z bohemistiky 2', 'Thesis Seminar in Czech 2'),
  ('BPSY', 1, 1, 'PSY101', '*', 8, 'Obecná psychologie 1', 'General Psychology 1'), ('BPSY', 1, 1, 'PSY103', 'K', 8, 'Biologické základy psychiky', 'Biological Foundations of the Mind'),
  ('BPSY', 1, 1, 'PSY105', 'Z', 8, 'Úvod do metodologie', 'Introduction to Methodology'), ('BPSY', 1, 2, 'PSY102', '*', 8, 'Obecná psychologie 2', 'General Psychology 2'),
  ('BPSY', 1, 2, 'PSY104', 'K', 8, 'Dějiny psychologie', 'History of Psychology'), ('BPSY', 1, 2, 'PSY106', 'F', 8, 'Statistika v psychologii', 'Statistics in Psychology'),
  ('BPSY', 2, 1, 'PSY201', '*', 8, 'Vývojová psychologie', 'Developmental Psychology'), ('BPSY', 2, 1, 'PSY203', 'K', 8, 'Psychologie osobnosti', 'Psychology of Personality'),
  ('BPSY', 2, 1, 'PSY205', 'Z', 8, 'Vedení rozhovoru', 'Interviewing'), ('BPSY', 2, 2, 'PSY202', '*', 8, 'Sociální psychologie', 'Social Psychology'),
  ('BPSY', 2, 2, 'PSY204', 'K', 8, 'Psychodiagnostika', 'Psychological Assessment'), ('BPSY', 2, 2, 'PSY206', 'F', 8, 'Kvalitativní výzkum', 'Qualitative Research'),
  ('BPSY', 3, 1, 'PSY301', 'K', 8, 'Pedagogická psychologie', 'Educational Psychology'), ('BPSY', 3, 1, 'PSY303', 'K', 8, 'Psychopatologie', 'Psychopathology'),
  ('BPSY', 3, 1, 'PSY305', 'Z', 8, 'Bakalářský seminář z psychologie 1', 'Bachelor Seminar in Psychology 1'), ('BPSY', 3, 2, 'PSY302', 'K', 8, 'Psychologie práce', 'Work Psychology'),
  ('BPSY', 3, 2, 'PSY306', 'Z', 14, 'Bakalářský seminář z psychologie 2', 'Bachelor Seminar in Psychology 2'),
  ('NPSY', 1, 1, 'PSY501', '*', 12, 'Klinická psychologie 1', 'Clinical Psychology 1'), ('NPSY', 1, 1, 'PSY503', 'K', 12, 'Neuropsychologie', 'Neuropsychology'),
  ('NPSY', 1, 2, 'PSY502', '*', 12, 'Klinická psychologie 2', 'Clinical Psychology 2'), ('NPSY', 1, 2, 'PSY504', 'F', 12, 'Poradenství', 'Counselling'),
  ('NPSY', 2, 1, 'PSY601', 'K', 10, 'Psychoterapie', 'Psychotherapy'), ('NPSY', 2, 1, 'PSY603', 'Z', 14, 'Diplomový seminář z psychologie 1', 'Thesis Seminar in Psychology 1'),
  ('NPSY', 2, 2, 'PSY604', 'Z', 24, 'Diplomový seminář z psychologie 2', 'Thesis Seminar in Psychology 2');
-- The combined study of history has the subjects of the full-time one.
INSERT INTO SUBJECT SELECT 'BHISK', ROC, SEM, KOD, TYP, BODY, NAZEV, ANAZEV FROM SUBJECT WHERE OBOR = 'BHIS';

INSERT OR IGNORE INTO POVINN (POVINN, VPLATIOD, VPLATIDO, PFAKULTA, PNAZEV, PANAZEV, PVYJAZYK, VTYP, VSEMZAC, VSEMPOC, PVYUCOVAN,
  VBODY, VEBODY, V1BODY, V1EBODY, PSTAT, PGARANT, PATRPRIDBODY, VROZSAHPR1, VROZSAHCV1, VVCEM, VPLATNA)
SELECT s.KOD, '1348', '9999', u.FAKULTA, s.NAZEV, s.ANAZEV, 'CZE', TYP, SEM, '1', 'V', BODY, BODY, BODY, BODY, '203', u.KOD, '1',
  CASE TYP WHEN 'Z' THEN '0' ELSE '2' END, '2', 'HT', 'T' FROM SUBJECT s JOIN USTAV u ON u.KOD = SUBSTR(s.KOD, 1, 3);
-- Optional subjects of each faculty, and the state examination of each department.
INSERT INTO POVINN (POVINN, VPLATIOD, VPLATIDO, PFAKULTA, PNAZEV, PANAZEV, PVYJAZYK, VTYP, VSEMZAC, VSEMPOC, PVYUCOVAN, VBODY, VEBODY,
  V1BODY, V1EBODY, PSTAT, PGARANT, PATRPRIDBODY, VROZSAHPR1, VROZSAHCV1, VVCEM, VPLATNA, PLZEOPAKOVAT)
SELECT o.column1 || SUBSTR(f.KOD, 4, 1), '1348', '9999', f.KOD, o.column2, o.column3, 'CZE', o.column4, '3', '1', 'V', 3, 3, 3, 3, '203',
  CASE f.KOD WHEN '90010' THEN 'INF' ELSE 'CES' END, '3', '0', '2', 'HT', 'T', o.column5
FROM FAK f, (VALUES
  ('ANG1', 'Angličtina 1', 'English 1', 'Z', NULL), ('ANG2', 'Angličtina 2', 'English 2', 'K', NULL), ('NEM1', 'Němčina 1', 'German 1', 'Z', NULL),
  ('FIL1', 'Úvod do filozofie', 'Introduction to Philosophy', 'K', NULL), ('PRE1', 'Prezentační dovednosti', 'Presentation Skills', 'Z', NULL),
  ('PRA1', 'Základy práva', 'Basics of Law', 'K', NULL), ('TV1', 'Tělesná výchova', 'Physical Education', 'Z', 'T')) o
WHERE f.KOD IN ('90010', '90020');
INSERT INTO PATRIB (POVINN, FAKULTA, PATRTYP, PATROD, PATRDO) VALUES ('TV11', '90010', 'TV', '2020', '9999'), ('ANG11', '90010', 'JAZ', '2020', '9999'), ('ANG21', '90010', 'JAZ', '2020', '9999');
INSERT INTO POVINN (POVINN, VPLATIOD, VPLATIDO, PFAKULTA, PNAZEV, PANAZEV, PVYJAZYK, VTYP, VSEMZAC, VSEMPOC, PVYUCOVAN, VBODY, VEBODY,
  V1BODY, V1EBODY, PSTAT, PGARANT, PATRPRIDBODY, VVCEM, VPLATNA)
SELECT t.column1 || KOD, '1348', '9999', FAKULTA, t.column2 || NAZEV, t.column3 || ANAZEV, 'CZE', t.column4, '2', '1', 'V', 0, 0, 0, 0, '203', KOD, '1', 'HT', 'T'
FROM USTAV, (VALUES ('SZ', 'Státní zkouška - ', 'State Examination - ', '1'), ('OB', 'Obhajoba práce - ', 'Thesis Defence - ', 'D')) t
WHERE t.column1 || KOD <> 'SZINF';
INSERT INTO PREQ (POVINN, REQPOVINN, REQTYP, REQOD, REQDO, REQPLAN) VALUES
  ('INF312', 'MAT212', 'P', '1348', '9999', '*'), ('MAT122', 'MAT121', 'P', '1348', '9999', '*'), ('PSY102', 'PSY101', 'P', '1348', '9999', '*'),
  ('HIS114', 'HIS113', 'P', '1348', '9999', '*'), ('INF318', 'INF317', 'P', '1348', '9999', '*'), ('ANG21', 'ANG11', 'P', '1348', '9999', '*');

DELETE FROM BLOK;
DELETE FROM PRUCHODY;
INSERT INTO BLOK (BFAK, BPLAN, BROC, BSEM, BBLOK, BMEMO, BOBOR, BNAZEV, BDRUH, BFST, BVYJAZYK)
SELECT p.FAKULTA, p.KOD, s.ROC, s.SEM, 'A', GROUP_CONCAT(PRINTF('%-10s', s.KOD), ''), p.OBOR, s.ROC || '. ročník, ' || CASE s.SEM WHEN 1 THEN 'zimní' ELSE 'letní' END || ' semestr', p.DRUH, p.FST, 'CZE'
FROM (SELECT * FROM SUBJECT ORDER BY OBOR, ROC, SEM, KOD) s JOIN PLANY p ON p.OBOR = s.OBOR GROUP BY p.KOD, s.ROC, s.SEM;
INSERT INTO BLOK (BFAK, BPLAN, BROC, BSEM, BBLOK, BMEMO, BOBOR, BNAZEV, BDRUH, BFST, BVYJAZYK)
SELECT p.FAKULTA, p.KOD, '0', '1', 'C', (SELECT GROUP_CONCAT(PRINTF('%-10s', POVINN), '') FROM POVINN WHERE PATRPRIDBODY = '3' AND PFAKULTA = p.FAKULTA), p.OBOR, 'Volitelné předměty', p.DRUH, p.FST, 'CZE' FROM PLANY p;
INSERT INTO PRUCHODY (PRPOVINN, PRTYP, PRPLAN, PRROC, PRSEM) SELECT s.KOD, 'P', p.KOD, s.ROC, s.SEM FROM SUBJECT s JOIN PLANY p ON p.OBOR = s.OBOR;
DROP TABLE SUBJECT;

-- Windows look as in an office: a database for tests only paints them green.
UPDATE PARINST SET PIJENTEST = 'N';
