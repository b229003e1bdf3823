-- The fields of blocks, certificates, examination reports and the workload statement, by which their windows filter
-- and sort; 05_field_catalogue.sql explains the columns.
INSERT INTO FF (BCISLO, TYP, VSELE, CISLO, NAZEV, NADPIS, SQL, GRUPA, NUMNAME, DTYP, T, DELKA, FUSED, RUSED, SHOWAL, IUSED,
  SHOWV, DBFNADPIS)
SELECT column1, 'P', column2, column1, column4, column4, column3, 0, column5, column6, column7, column8, 'T', 'T',
  IIF(column7 IS NULL, NULL, 'T'), 'T', 'T', column3
FROM (VALUES
  (31501, 'BLOK', 'BNAZEV', 'Název', NULL, NULL, NULL, 60),
  (31502, 'BLOK', 'BDRUH', 'Druh studia', 'DRUH', NULL, NULL, 2),
  (31503, 'BLOK', 'BFST', 'Forma studia', 'FST', NULL, NULL, 2),
  (31504, 'BLOK', 'BOBOR', 'Obor', 'OBOR', NULL, NULL, 20),
  (31505, 'BLOK', 'BMEMO', 'Kódy předmětů', NULL, NULL, NULL, 60),
  (31511, 'OSVED', 'OPRIJMENI', 'Příjmení', NULL, NULL, NULL, 30),
  (31512, 'OSVED', 'OOBOR', 'Obor', 'OBOR', NULL, NULL, 20),
  (31513, 'OSVED', 'OVYSL', 'Celkový výsledek', 'ZVYSL', NULL, NULL, 1),
  (31514, 'OSVED', 'ODATUM', 'Datum poslední části', NULL, 'D', NULL, 10),
  (31515, 'OSVED', 'OCHYBA', 'Chyby (0000 = žádné)', NULL, NULL, NULL, 4),
  (31521, 'ZZPRAVY', 'SPRIJMENI', 'Příjmení', NULL, NULL, NULL, 30),
  (31522, 'ZZPRAVY', 'ZPOVINN', 'Předmět', NULL, NULL, NULL, 10),
  (31523, 'ZZPRAVY', 'ZSKR', 'Akademický rok', NULL, NULL, 'R', 4),
  (31524, 'ZZPRAVY', 'ZSEM', 'Semestr', 'ZSEM', NULL, NULL, 1),
  (31525, 'ZZPRAVY', 'PGARANT', 'Garant', 'USTAV', NULL, NULL, 10),
  (31526, 'ZZPRAVY', 'ZZKRUH', 'Kruh pro třídění', NULL, NULL, NULL, 10),
  (31527, 'ZZPRAVY', 'ZZHOTOVO', 'Splněno (T)', NULL, NULL, NULL, 1),
  (31531, 'VYTIZEN', 'FAKULTA', 'Fakulta', 'FAK', NULL, NULL, 5),
  (31532, 'VYTIZEN', 'USTAV', 'Ústav', 'USTAV', NULL, NULL, 10),
  (31533, 'VYTIZEN', 'PREDMET', 'Předmět', NULL, NULL, NULL, 10),
  (31534, 'VYTIZEN', 'NAZEV', 'Název předmětu', NULL, NULL, NULL, 38),
  (31535, 'VYTIZEN', 'SEMESTR', 'Semestr', 'ZSEM', NULL, NULL, 1),
  (31536, 'VYTIZEN', 'STUDENTU', 'Studentů', NULL, 'I', 'f', 8),
  (31537, 'VYTIZEN', 'KREDITU', 'Kreditů', NULL, 'I', 'f', 8));
