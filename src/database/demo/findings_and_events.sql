-- What the control agent found last night, and the dates of the reservation system with those who signed on.

INSERT INTO KOA_DEFINICE (ID, NAZEV, INFO, STAV, TYP, PRISTARTU, SQLDOTAZ, ENTITA, IDENTIFIKATOR) VALUES
  (2, 'studující bez studijního plánu', 'Bez plánu nelze kontrolovat studijní povinnosti. Doplňte jej na záložce Studium.', 'A', 'E', 'N',
   'select SIDENT from STUD where SPLAN is null and SSTAV = "S"', 'STUD', 'SIDENT'),
  (3, 'první ročník bez studijní skupiny', 'Skupinu lze nastavit hromadným vyplňováním.', 'A', 'E', 'N',
   'select SIDENT from STUD where SKRUH is null and SSTAV = "S" and SROC = "1"', 'STUD', 'SIDENT'),
  (4, 'přerušená studia', 'Před koncem přerušení je třeba studenty vyzvat k zápisu.', 'A', 'I', 'N',
   'select SIDENT from STUD where SSTAV = "P"', 'STUD', 'SIDENT');
INSERT INTO KOAN (KOD, NAZEV) SELECT ID, NAZEV FROM KOA_DEFINICE WHERE ID BETWEEN 2 AND 4;
INSERT INTO KOA_SPUSTENI (ID, DID, STAV, SDT) SELECT ID, ID, 'P', DEN || ' 02:00:00' FROM KOA_DEFINICE, TODAY WHERE ID BETWEEN 2 AND 4;
INSERT INTO KOA_ZAZNAMY (SPID, STAV, IDENTIFIKATOR, REKLAMACE)
SELECT 2, 'P', SIDENT, 'N' FROM STUDIUM WHERE SPLAN IS NULL AND SSTAV = 'S'
UNION ALL SELECT 3, 'P', SIDENT, 'N' FROM STUDIUM WHERE SKRUH IS NULL AND SSTAV = 'S' AND SROC = '1'
UNION ALL SELECT 4, 'P', SIDENT, 'N' FROM STUDIUM WHERE SSTAV = 'P';

INSERT INTO AKCE_TERMIN (FAK, PROGRAM, NAZEV, ANAZEV, DATUM)
SELECT f.column1, t.column1, t.column2, t.column3, DATETIME(DEN, t.column4 || ' days', '9 hours')
FROM TODAY, (VALUES ('90010'), ('90020')) f, (VALUES ('S', 'Výdej průkazů', 'Collecting student cards', 12),
  ('S', 'Školení o bezpečnosti práce', 'Safety training', 19), ('U', 'Den otevřených dveří', 'Open day', 30)) t;
INSERT INTO AKCE_STUD (TEID, STUDENT, CAS)
SELECT ID, SIDENT, DATETIME(DATUM, (SIDENT % 12 * 10) || ' minutes')
FROM AKCE_TERMIN JOIN STUDIUM ON SFAK = FAK AND SSTAV = 'S' AND SROC = '1' AND (SIDENT + ID) % 4 = 0 WHERE PROGRAM = 'S';
INSERT INTO AKCE_UCHA (TEID, UIDENT, CAS)
SELECT ID, UIDENT, DATUM FROM AKCE_TERMIN JOIN PRIHLASKA ON UFAK = FAK AND UIDENT % 7 = 0 WHERE PROGRAM = 'U';
