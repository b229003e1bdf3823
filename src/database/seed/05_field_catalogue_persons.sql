-- The remaining columns of the person in the list of studies; 05_field_catalogue.sql explains the columns. The person
-- window takes its rights from these groups, too: a column without a row has the group of its kin, or group 0.
INSERT INTO FF (BCISLO, TYP, VSELE, CISLO, NAZEV, NADPIS, SQL, GRUPA, NUMNAME, DTYP, T, DELKA, HUSED, FUSED, RUSED,
  SHOWAL, IUSED, SHOWV, DBFNADPIS)
WITH FIELDS (BCISLO, SQL, NAZEV, GRUPA, NUMNAME, DTYP, DELKA) AS (VALUES
  (20800, '-', 'další údaje adres a účet', NULL, NULL, NULL, NULL),
  (20801, 'SCPORI', 'Číslo popisné a orientační', 4, NULL, NULL, 10),
  (20802, 'SBYT', 'Byt', 4, NULL, NULL, 15),
  (20803, 'SDADR', 'Trvalá adresa od', 4, NULL, 'D', 10),
  (20804, 'SCPORIP', 'Přechodná adresa - číslo', 4, NULL, NULL, 10),
  (20805, 'SBYTP', 'Přechodná adresa - byt', 4, NULL, NULL, 15),
  (20806, 'SOBECP', 'Přechodná adresa - kód obce', 4, 'OBEC', NULL, 10),
  (20807, 'SKOLPOKOJ', 'Pokoj na koleji', 4, NULL, NULL, 10),
  (20808, 'SJAKAADR', 'Kontaktní adresa', 4, NULL, NULL, 1),
  (20809, 'SBANKA', 'Banka', 1, 'BANKA', NULL, 10),
  (20810, 'SUCET', 'Účet', 1, NULL, NULL, 20))
SELECT BCISLO, 'P', 'STUD', BCISLO, NAZEV, NAZEV, SQL, GRUPA, NUMNAME, DTYP, DTYP, DELKA, 't', 'T', 'T',
  IIF(DTYP IS NULL, NULL, 'T'), IIF(SQL = '-', NULL, 'T'), IIF(SQL = '-', NULL, 'T'), NULLIF(SQL, '-')
FROM FIELDS;
