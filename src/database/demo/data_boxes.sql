-- Data boxes that wait for a clerk or were refused, the officers' numbers in the records service, and a closed file.
UPDATE REFERENT SET SPISOIDOS = '900000' || CASE KOD WHEN 'REFU' THEN '01' WHEN 'REFP' THEN '02' ELSE '03' END
 WHERE KOD IN ('REFU', 'REFP', 'REFH');
INSERT INTO REFERENT (KOD, NAZEV, FAKULTA, EMAIL, SPISOIDOS) VALUES
  ('REFP9', 'Zástupce referenta PřF', '90010', 'zastupce@prf.skola.test', '90000009');

UPDATE STUDIUM SET SSPIS = 'VQUZ/S/' || SIDENT, SSPISJID = 'ts7|' || SIDENT,
       SUZAVRENYSPIS = CASE WHEN SIDENT = 6 THEN 'T' END
 WHERE SIDENT IN (4, 6);

INSERT INTO DATSCHR (KOD, STATE, TYP, FIRSTNAME, LASTNAME, BIDATE, BICITY, ADCITY, ADSTREET, ADNUMBERINMUNICIPALITY, PLATNA)
  VALUES
  ('k7mq2xa', 1, 'FO', 'Beata', 'Příkladná', '2004-07-02 00:00:00', 'Zkušebov 2', 'Zkušebov', 'Školní', '12', 'A'),
  ('p3vd8rn', 1, 'FO', 'Beata', 'Příkladná', '2004-07-02 00:00:00', 'Jinačovice', 'Jinačovice', 'Polní', '7', 'A'),
  ('w5hz4ce', 1, 'FO', 'Dita Marie', 'Modelová', '2001-01-09 00:00:00', 'Zkušebov', 'Zkušebov', 'Školní', '14', 'A'),
  ('b9tj6su', 1, 'FO', 'Emil', 'Ukázkový', '1998-05-30 00:00:00', 'Jinačovice', 'Jinačovice', 'Lesní', '3', 'A'),
  ('e2gy7kf', 4, 'FO', 'Emil', 'Ukázkový', '1998-05-30 00:00:00', 'Zkušebov', 'Zkušebov', 'Školní', '15', 'N');
INSERT INTO DATSCHR2OSOBA (ID, KOD, OIDENT, VERIFIKACE, DVERIFIKACE, KDO)
SELECT column1, column2, column3, column4, (SELECT DEN FROM TODAY) || ' 00:00:00', 2
  FROM (VALUES (1, 'k7mq2xa', 1000002, 'X'), (2, 'p3vd8rn', 1000002, 'X'), (3, 'w5hz4ce', 1000004, 'X'),
               (4, 'b9tj6su', 1000005, 'Z'), (5, 'e2gy7kf', 1000005, 'A'));
