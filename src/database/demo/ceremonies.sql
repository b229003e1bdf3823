-- Terms of matriculations and graduation ceremonies with their rooms, and what follows a graduation. TODAY holds the
-- day and the academic year.

INSERT INTO WLANG (LMODUL, LNAME, LFAK, LDEF_CS) VALUES
  ('promoce', 'promocni_mistnost_AULA', '90000', 'Velká aula (hlavní budova, 1. patro)'),
  ('promoce', 'promocni_mistnost_MALA', '90000', 'Malá aula');
INSERT INTO PROMOCE_KAPACITY (KUCEBNA, KTYP, KSKR, KMAXSTUDENTU)
SELECT room.column1, kind.column1, ROK + later.column1, room.column2
FROM TODAY, (VALUES ('AULA', 40), ('MALA', 12)) room, (VALUES ('I'), ('P')) kind, (VALUES (0), (1)) later;

INSERT INTO PROMOCE_TERMIN (TIDTERMIN, TTYP, TSTAV, TUCEBNA, TOD, TDO)
SELECT column1, column2, column3, column4, DATE(DEN, column5) || ' ' || column6 || ':00:00', DATE(DEN, column5) || ' ' || column6 || ':50:00'
FROM TODAY, (VALUES (1, 'I', 'O', 'MALA', '+14 days', '10'), (2, 'I', 'O', 'AULA', '+14 days', '13'), (3, 'I', 'Y', 'AULA', '+15 days', '10'),
                    (4, 'P', 'O', 'MALA', '+40 days', '10'), (5, 'P', 'O', 'AULA', '+41 days', '11'), (6, 'P', 'U', 'AULA', '-60 days', '11'));
INSERT INTO PROMOCE_FAKULTA (FIDTERMIN, FFAK) SELECT TIDTERMIN, column1 FROM PROMOCE_TERMIN, (VALUES ('90010'), ('90020'));

INSERT INTO IMAT2USA (SIDENT, IDIMAT, DATIMAT, DIDIMAT)
SELECT SIDENT, TIDTERMIN, TOD, DEN || ' 00:00:00' FROM TODAY JOIN STUDIUM ON SROKP = ROK JOIN PROMOCE_TERMIN ON TIDTERMIN = 1
WHERE SSTAV = 'S' AND SDRUH = 'B' ORDER BY SIDENT LIMIT 8;

INSERT INTO ODMENA (ID, ODELKA, OSUMA)
SELECT SIDENT, CAST(JULIANDAY(SDSTAV) - JULIANDAY(SDSTUPR) AS INTEGER), 30000 FROM STUDIUM WHERE SDRUH = 'D' AND SSTAV IN ('A', 'Z') AND SUCIT IS NOT NULL;
INSERT INTO ODMENAPODIL (OPID, OPIDENT, OPFAK, OPVZTAH, OPDATUM, OPCASTKA)
SELECT SIDENT, SUCIT, SFAK, 'I', SDSTAV, 100 FROM STUDIUM JOIN ODMENA ON ID = SIDENT;
