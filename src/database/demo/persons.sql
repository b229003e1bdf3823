-- What the person window needs beyond the people themselves. TODAY holds the day and the academic year.

-- Changes of personal data are recorded with their document and date; foreign education is recognised.
DELETE FROM KVIRREAL WHERE KVIR_ID IN (15253, 28216);
INSERT INTO KVIRREAL (KVIR_ID, KROK, STAV) VALUES (15253, 0, 'A'), (28216, 0, 'A');

-- Short stays, for which a foreigner is entered by the date of birth.
INSERT INTO OBOR (KOD, NAZEV, ANAZEV, FAKULTA, JAZYK, OBOR) VALUES
  ('POBYT', 'Krátkodobý studijní pobyt', 'Short-term study stay', '90010', 'CZE', 'Krátkodobý studijní pobyt');
INSERT INTO FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, DELKA, MAXDELKA, MAXROC, SPLATI, VYOBEC, FDSREF)
SELECT MAX(FID) + 1, '90010', 'V', 'P', 'POBYT', '10', '020', 1, 'T', '900001', 'REFP' FROM FDOPARAM;
INSERT INTO CZV (KOD, FAKULTA, SKR, NAZEV, ANAZEV, DRUH, OBOR, NEVEREJNY, DELKACIS)
SELECT 'POBYT', '90010', ROK, 'Semestrální pobyt', 'Stay of one semester', 'V', 'POBYT', 'P', 10 FROM TODAY;

UPDATE OSOBA SET ODPODEPSALISOUHLAS = (SELECT DEN || ' 00:00:00' FROM TODAY) WHERE OPODEPSALISOUHLAS = 'A';

-- People from the countries of the known foreign schools wait for the recognition of their school, or have got it.
INSERT INTO VZDELANIPRED (PUOIDENT, PUFAK, PUSKR, PVYSL, PDOKLAD, PZAHRSKOLA, PSTUPENVZD, PSTATS, PROKOD, PROKDO,
  PDOKLADNAZEVORIG, PUHRADA, PFAKVYSL, PDVYSL)
SELECT OIDENT, FAK, SUBSTR(DEN, 1, 4), CASE OIDENT % 2 WHEN 0 THEN 'X' ELSE 'A' END, 'UZN', z.KOD, 'S', z.STAT, ORMAT - 4, ORMAT,
  CASE z.STAT WHEN '276' THEN 'Abiturzeugnis' ELSE 'Vysvedčenie o maturitnej skúške' END, 'N',
  CASE OIDENT % 2 WHEN 1 THEN FAK END, CASE OIDENT % 2 WHEN 1 THEN DEN || ' 00:00:00' END
FROM OSOBA JOIN ZAHRSKOLA z ON z.STAT = OOBC JOIN TODAY
JOIN (SELECT ID, MIN(FAK) FAK FROM (SELECT UOIDENT ID, UFAK FAK FROM PRIHLASKA UNION SELECT SOIDENT, SFAK FROM STUDIUM) GROUP BY ID) ON ID = OIDENT
WHERE NOT EXISTS (SELECT 1 FROM VZDELANIPRED WHERE PUOIDENT = OIDENT);
