-- Coupons of student cards, letters that wait at the post office, notebooks, agreements with partner schools and the
-- requests of trainees. TODAY holds the day and the academic year.
INSERT INTO KUPONY (KFAK, KOIDENT, KKUPON, KSKR, KDAKCE, KPLATNY, KKDO, KDT)
SELECT SFAK, SOIDENT, SUBSTR(ROK - column1, 3) || SUBSTR(SOIDENT, -4), ROK - column1, (ROK - column1) || '-10-05 00:00:00',
  CASE column1 WHEN 0 THEN 'T' END, 'REFERENT', (ROK - column1) || '-10-05 09:30:00'
FROM (SELECT SOIDENT, MIN(SFAK) SFAK FROM STUDIUM WHERE SSTAV = 'S' AND SROC > '1' GROUP BY SOIDENT ORDER BY SOIDENT LIMIT 40), TODAY, (VALUES (1), (0));

INSERT INTO SULOZ (SIDENT, DULOZ, MULOZ, TEXT, DDORUC, DWEB, KDO, DT)
SELECT SIDENT, DATE(DEN, '-20 days') || ' 00:00:00', 'Pošta 1', 'Výzva k zápisu', DATE(DEN, '-5 days') || ' 00:00:00',
  DATE(DEN, '+24 days') || ' 00:00:00', 'REFERENT', DEN || ' 00:00:00'
FROM STUDIUM, TODAY WHERE SIDENT IN (1, 23, 57);

INSERT INTO DOCY (DOCTYP, DOCUMENT, KDY)
SELECT 'SNOTES', 'Telefonicky se ptal na uznání zkoušek ze zahraničí. Doklady přinese v úředních hodinách.', DEN || ' 00:00:00' FROM TODAY;
UPDATE STUDIUM SET SNOTES = (SELECT MAX(DOCID) FROM DOCY WHERE DOCTYP = 'SNOTES') WHERE SIDENT = 1;

INSERT OR IGNORE INTO SMLOUVY (KOD, SMLKOD, FAKULTA, NAZEV, ANAZEV, STAZSTAT, TYPSTAZE, KVOTA, ZAHRSKOLA, ZAKO, ZAHRMAIL, SMLOD, SMLDO, DOD)
SELECT column1, column1, column2, 'Výměna studentů: ' || column4, 'Student exchange: ' || column4, column3, 'E', 4, column4, 'Anna Muster',
  'exchange@partner.test', (ROK - 2) || '-09-01 00:00:00', (ROK + 3) || '-08-31 00:00:00', (ROK - 2) || '-09-01 00:00:00'
FROM TODAY, (VALUES ('DE-1', '90010', '276', 'Hochschule Neustadt'), ('DE-2', '90020', '276', 'Universität Altdorf'),
                    ('SK-1', '90010', '703', 'Univerzita v Lehote'));
UPDATE STUDIUM SET SSTAZSML = CASE SFAK WHEN '90010' THEN 'DE-1' ELSE 'DE-2' END WHERE SSTAV = 'V' AND SSTAZSML IS NULL;

INSERT INTO WSTUD (STID, STSKR, STFAKULTA, STSMLOUVA, STJMENO, STPRIJMENI, STDATNAR, STPOHLAVI, STOD, STDO, STSTAV, STOBC, STSTAT, STMESTO, STULICE,
  STCPORI, STPSC, STEMAIL)
SELECT column1, ROK, '90010', 'DE-1', column2, column3, (ROK - 22) || column5, column4, (ROK + 1) || '-02-15 00:00:00',
  (ROK + 1) || '-06-30 00:00:00', '1', '276', '276', 'Neustadt', 'Hauptstraße', column1, '67433', LOWER(column3) || '@partner.test'
FROM TODAY, (VALUES (1, 'Lena', 'Fischer', '2', '-03-05 00:00:00'), (2, 'Jonas', 'Weber', '1', '-11-17 00:00:00'));
