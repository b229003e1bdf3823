-- The reports that come with the system: a plain list for every agenda. They are composed here from lists of items,
-- in the fixed columns that src/domain/reports/README.md draws.

-- The items of each list, in order. A list is named after its table, further ones "TABLE/name". An item is a field
-- (FLAG x = summed, k = the key of its master, which a list of details leaves out), or "=" and the letter of a special;
-- a font has its name, size and style in the next three columns.
-- The number of a field follows from its place, and stored reports name fields by their numbers: nothing is taken out or
-- put in between, further items stand behind all others.
CREATE TEMP TABLE LIST_ITEM (LIST, SQL, HEADING, WIDTH, DTYP, NUMNAME, FUNKCE, FLAG);
INSERT INTO LIST_ITEM VALUES
  ('STUD', 'SIDENT', 'ID', 7, 'I', '', '', ''), ('STUD', 'SPRIJMENI', 'Příjmení', 18, '', '', '', ''),
  ('STUD', 'SJMENO', 'Jméno', 13, '', '', '', ''), ('STUD', 'SOBOR', 'Obor', 28, '', 'OBOR', '', ''),
  ('STUD', 'SFST', 'Forma', 12, '', 'FST', '', ''), ('STUD', 'SROC', 'Roč.', 4, '', '', '', ''),
  ('STUD', 'SSTAV', 'Stav', 19, '', 'STAV', '', ''),
  ('STUD/adresy', '0', 'Poř.', 4, 'I', '', '4', ''),
  ('STUD/adresy', 'STITUL,SJMENO,SPRIJMENI,STITULZA', 'Jméno s tituly', 30, '', '', '1', ''),
  ('STUD/adresy', 'SULICE', 'Ulice', 36, '', '', '', ''), ('STUD/adresy', 'SPSC', 'PSČ', 7, '', '', '210', ''),
  ('STUD/adresy', 'SMESTO', 'Obec', 26, '', '', '', ''),
  ('STUD/hlava', '=N', '', 0, '', '', '', ''), ('STUD/hlava', '=F', 'Arial', 10, 'B', '', '', ''),
  ('STUD/hlava', 'SPRIJMENI,SJMENO', 'Příjmení a jméno', 32, '', '', '1', ''),
  ('STUD/hlava', '=F', 'Arial', 10, '', '', '', ''), ('STUD/hlava', 'SIDENT', 'ID', 7, 'I', '', '', ''),
  ('STUD/hlava', 'SOBOR', 'Obor', 36, '', 'OBOR', '', ''), ('STUD/hlava', 'SROC', 'Roč.', 4, '', '', '', ''),
  ('STUD/hlava', 'SSTAV', 'Stav', 19, '', 'STAV', '', ''),
  ('STUD/detail', 'SIDENT', 'ID', 7, 'I', '', '', ''), ('STUD/detail', 'SPRIJMENI', 'Příjmení', 22, '', '', '', ''),
  ('STUD/detail', 'SJMENO', 'Jméno', 16, '', '', '', ''), ('STUD/detail', 'SOBOR', 'Obor', 34, '', 'OBOR', '', ''),
  ('STUD/detail', 'SROC', 'Roč.', 4, '', '', '', ''),
  ('STUD/katalog', 'STITUL', 'Titul před jménem', 10, '', '', '', ''),
  ('STUD/katalog', 'STITULZA', 'Titul za jménem', 10, '', '', '', ''),
  ('STUD/katalog', 'SRODC', 'Rodné číslo s lomítkem', 12, '', '', '2', ''),
  ('STUD/katalog', 'SSKR', 'Akademický rok s lomítkem', 10, '', '', '212', ''),
  ('STUD/katalog', 'SIDENT', 'Studijní průměr', 6, 'I', '', '248', ''),
  ('STUD/katalog', 'SIDENT', 'Získané kredity', 6, 'I', '', '249', ''),
  ('STUD/katalog', '0', 'Součet řádky', 10, 'I', '', '5', ''),
  ('HIST', 'HIDENT', 'ID', 7, 'I', '', '', 'k'), ('HIST', 'HDATUM', 'Datum', 11, 'D', '', '', ''),
  ('HIST', 'HSKR', 'Rok', 5, '', '', '', ''), ('HIST', 'HROC', 'Roč.', 4, '', '', '', ''),
  ('HIST', 'HTYP,HPODTYP,HINFO', 'Změna', 40, '', '', '7', ''), ('HIST', 'HPOZN', 'Poznámka', 26, '', '', '', ''),
  ('ZKOUS', 'ZIDENT', 'ID studia', 9, 'I', '', '', 'k'), ('ZKOUS', 'ZSKR', 'Rok', 5, '', '', '', ''),
  ('ZKOUS', 'ZPOVINN', 'Kód', 11, '', '', '', ''), ('ZKOUS', 'ZSKR,ZPOVINN', 'Název předmětu', 38, '', '', '28', ''),
  ('ZKOUS', 'ZVYSL', 'Výsledek', 14, '', 'ZVYSL', '', ''), ('ZKOUS', 'ZDATUM', 'Datum', 11, 'D', '', '', ''),
  ('ZKOUS', 'ZBODY', 'Kredity', 7, 'I', '', '', 'x'),
  ('POVINN', 'POVINN', 'Kód', 11, '', '', '', ''), ('POVINN', 'PNAZEV', 'Název', 46, '', '', '', ''),
  ('POVINN', 'PGARANT', 'Garant', 30, '', 'USTAV', '', ''), ('POVINN', 'VBODY', 'Kredity', 7, 'I', '', '', ''),
  ('POVINN/hlava', '=N', '', 0, '', '', '', ''), ('POVINN/hlava', '=F', 'Arial', 10, 'B', '', '', ''),
  ('POVINN/hlava', 'POVINN', 'Kód', 11, '', '', '', ''), ('POVINN/hlava', 'PNAZEV', 'Název', 60, '', '', '', ''),
  ('BLOK', 'BPLAN', 'Plán', 12, '', '', '', ''), ('BLOK', 'BROC', 'Roč.', 4, '', '', '', ''),
  ('BLOK', 'BSEM', 'Sem.', 4, '', '', '', ''), ('BLOK', 'BBLOK', 'Blok', 12, '', '', '', ''),
  ('BLOK', 'BNAZEV', 'Název', 60, '', '', '', ''),
  ('DIPL', 'DID', 'ID práce', 8, 'I', '', '', ''), ('DIPL', 'DTYP', 'Typ', 22, '', 'PTYP', '', ''),
  ('DIPL', 'DVEDOUCI', 'Vedoucí', 22, '', 'ZAM', '', ''), ('DIPL', 'DDOBHAJOBA', 'Obhajoba', 11, 'D', '', '', ''),
  ('DIPL', 'DNAZEV', 'Název práce', 999, 'M', '', '', ''),
  ('VYTIZEN', 'USTAV', 'Ústav', 26, '', 'USTAV', '', ''),
  ('AKCE_TERMIN', 'ID', 'ID termínu', 10, 'I', '', '', ''), ('AKCE_TERMIN', 'DATUM', 'Datum', 11, 'D', '', '', ''),
  ('AKCE_TERMIN', 'NAZEV', 'Název', 50, '', '', '', ''), ('AKCE_TERMIN', 'FAK', 'Fakulta', 26, '', 'FAK', '', ''),
  ('AKCE_TERMIN/hlava', '=N', '', 0, '', '', '', ''), ('AKCE_TERMIN/hlava', '=F', 'Arial', 10, 'B', '', '', ''),
  ('AKCE_TERMIN/hlava', 'DATUM', 'Datum', 11, 'D', '', '', ''),
  ('AKCE_TERMIN/hlava', 'NAZEV', 'Název', 70, '', '', '', ''),
  ('AKCE_STUD', 'CAS', 'Čas', 6, '', '', '215', ''),
  ('AKCE_UCHA', 'CAS', 'Čas', 6, '', '', '215', ''),
  ('POPLATKY', 'PIDENT', 'Plátce', 7, 'I', '', '', 'k'), ('POPLATKY', 'ROK', 'Rok', 5, '', '', '', ''),
  ('POPLATKY', 'TYP', 'Typ', 30, '', 'POTYPX', '', ''), ('POPLATKY', 'VARS', 'Var. symbol', 12, '', '', '', ''),
  ('POPLATKY', 'ASPLATNOST', 'Splatnost', 11, 'D', '', '', ''), ('POPLATKY', 'MENA', 'Měna', 5, '', '', '', ''),
  ('POPLATKY', 'ACASTKA', 'Částka', 11, 'I', '', '', ''), ('POPLATKY', 'UHRAZENO', 'Uhrazeno', 11, 'I', '', '', ''),
  ('STIP', 'SIDENT', 'ID studia', 9, 'I', '', '', 'k'), ('STIP', 'ROKMES', 'Měsíc', 8, '', '', '', ''),
  ('STIP', 'TYPSTIP', 'Typ stipendia', 50, '', 'TSTIP', '', ''), ('STIP', 'CASTKA', 'Částka', 12, 'I', '', '', 'x'),
  ('KUPONY', 'KOIDENT', 'ID osoby', 8, 'I', '', '', 'k'), ('KUPONY', 'KSKR', 'Rok', 5, '', '', '', ''),
  ('KUPONY', 'KKUPON', 'Kupón', 16, '', '', '', ''), ('KUPONY', 'KAKCE', 'Akce', 6, '', '', '', ''),
  ('KUPONY', 'KDAKCE', 'Datum', 11, 'D', '', '', ''), ('KUPONY', 'KPLATNY', 'Platný', 6, '', '', '', ''),
  ('UCIT', 'KOD', 'Kód', 10, '', '', '', ''), ('UCIT', 'NAZEV', 'Jméno', 42, '', '', '', ''),
  ('UCIT', 'USTAV', 'Ústav', 44, '', 'USTAV', '', ''),
  ('UCIT/hlava', '=N', '', 0, '', '', '', ''), ('UCIT/hlava', '=F', 'Arial', 10, 'B', '', '', ''),
  ('UCIT/hlava', 'NAZEV', 'Jméno', 42, '', '', '', ''), ('UCIT/hlava', '=F', 'Arial', 10, '', '', '', ''),
  ('UCIT/hlava', 'USTAV', 'Ústav', 44, '', 'USTAV', '', ''),
  ('FDOPARAM', 'FAKULTA', 'Fakulta', 24, '', 'FAK', '', ''), ('FDOPARAM', 'DRUH', 'Druh', 22, '', 'DRUH', '', ''),
  ('FDOPARAM', 'FST', 'Forma', 12, '', 'FST', '', ''), ('FDOPARAM', 'OBOR', 'Obor', 32, '', 'OBOR', '', ''),
  ('FDOPARAM', 'DELKA', 'Délka', 6, '', '', '', ''),
  ('STIP_PHD_NAROK', 'SIDENT', 'ID studia', 9, 'I', '', '', ''),
  ('STIP_PHD_NAROK', 'ROKMES', 'Měsíc', 8, '', '', '', ''),
  ('STIP_PHD_NAROK', 'CASTKA', 'Částka', 12, 'I', '', '', 'x'),
  ('OSVED', 'OIDENT', 'ID studia', 9, 'I', '', '', ''),
  ('OSVED', 'OPRIJMENI,OJMENO', 'Příjmení a jméno', 30, '', '', '1', ''),
  ('OSVED', 'OOBOR', 'Obor', 28, '', 'OBOR', '', ''), ('OSVED', 'ODATUM', 'Datum', 11, 'D', '', '', ''),
  ('OSVED', 'OVYSL', 'Celkový výsledek', 22, '', '', '236', ''),
  ('OSVED/doklad', '=N', '', 0, '', '', '', ''), ('OSVED/doklad', '=N', '', 0, '', '', '', ''),
  ('OSVED/doklad', '=F', 'Arial', 18, 'B', '', '', ''), ('OSVED/doklad', '=O', '', 0, '', '', '', ''),
  ('OSVED/doklad', '=T', 'Osvědčení o státní závěrečné zkoušce', 0, '', '', '', ''),
  ('OSVED/doklad', '=N', '', 0, '', '', '', ''), ('OSVED/doklad', '=F', 'Arial', 12, '', '', '', ''),
  ('OSVED/doklad', '=N', '', 0, '', '', '', ''), ('OSVED/doklad', '=O', '', 0, '', '', '', ''),
  ('OSVED/doklad', 'OTITUL,OJMENO,OPRIJMENI,OTITULZA', 'Jméno s tituly', 60, '', '', '6', ''),
  ('OSVED/doklad', '=N', '', 0, '', '', '', ''), ('OSVED/doklad', '=N', '', 0, '', '', '', ''),
  ('OSVED/doklad', '=T', 'Fakulta:', 0, '', '', '', ''), ('OSVED/doklad', 'OFAK', 'Fakulta', 60, '', 'FAK', '', ''),
  ('OSVED/doklad', '=N', '', 0, '', '', '', ''), ('OSVED/doklad', '=T', 'Obor:', 0, '', '', '', ''),
  ('OSVED/doklad', 'OOBOR', 'Obor', 999, 'M', 'OBOR', '', ''), ('OSVED/doklad', '=F', 'Arial', 12, '', '', '', ''),
  ('OSVED/doklad', '=G', '', 0, '', '', '', ''), ('OSVED/doklad', 'OSKR1,OCISPR1', 'Zkouška 1', 62, '', '', '28', ''),
  ('OSVED/doklad', 'ODATUM1', 'Datum 1', 11, 'D', '', '', ''),
  ('OSVED/doklad', 'OVYSL1', 'Výsledek 1', 13, '', 'ZVYSL', '', ''), ('OSVED/doklad', '=N', '', 0, '', '', '', ''),
  ('OSVED/doklad', 'OSKR2,OCISPR2', 'Zkouška 2', 62, '', '', '28', ''),
  ('OSVED/doklad', 'ODATUM2', 'Datum 2', 11, 'D', '', '', ''),
  ('OSVED/doklad', 'OVYSL2', 'Výsledek 2', 13, '', 'ZVYSL', '', ''), ('OSVED/doklad', '=N', '', 0, '', '', '', ''),
  ('OSVED/doklad', 'OSKR3,OCISPR3', 'Zkouška 3', 62, '', '', '28', ''),
  ('OSVED/doklad', 'ODATUM3', 'Datum 3', 11, 'D', '', '', ''),
  ('OSVED/doklad', 'OVYSL3', 'Výsledek 3', 13, '', 'ZVYSL', '', ''), ('OSVED/doklad', '=N', '', 0, '', '', '', ''),
  ('OSVED/doklad', 'OSKR4,OCISPR4', 'Zkouška 4', 62, '', '', '28', ''),
  ('OSVED/doklad', 'ODATUM4', 'Datum 4', 11, 'D', '', '', ''),
  ('OSVED/doklad', 'OVYSL4', 'Výsledek 4', 13, '', 'ZVYSL', '', ''), ('OSVED/doklad', '=N', '', 0, '', '', '', ''),
  ('OSVED/doklad', '=T', 'Obhajoba práce:', 0, '', '', '', ''),
  ('OSVED/doklad', 'ODATUMD', 'Datum obhajoby', 11, 'D', '', '', ''),
  ('OSVED/doklad', 'OVYSLD', 'Výsledek obhajoby', 18, '', 'ZVYSL', '', ''),
  ('OSVED/doklad', 'ONAZEVD', 'Název práce', 999, 'M', '', '', ''), ('OSVED/doklad', '=G', '', 0, '', '', '', ''),
  ('OSVED/doklad', '=T', 'Celkový výsledek:', 0, '', '', '', ''),
  ('OSVED/doklad', 'OVYSL', 'Celkový výsledek', 26, '', '', '236', ''), ('OSVED/doklad', '=Q', '', 0, '', '', '', ''),
  ('OSVED/doklad', 'ODATUM', 'Datum', 11, 'D', '', '', ''), ('OSVED/doklad', '=N', '', 0, '', '', '', ''),
  ('OSVED/doklad', '=N', '', 0, '', '', '', ''),
  ('MATRIKA', 'MPOR', 'Pořadí', 8, 'I', '', '', ''), ('MATRIKA', 'SIDENT', 'ID studia', 9, 'I', '', '', ''),
  ('MATRIKA', 'MFAK', 'Fakulta', 40, '', 'FAK', '', ''),
  ('MCHYBY', 'MCHPOR', 'Pořadí', 8, 'I', '', '', 'k'), ('MCHYBY', 'SIDENT', 'ID studia', 9, 'I', '', '', ''),
  ('MCHYBY', 'KOD', 'Chyba', 74, '', 'MSEZNCH', '', ''),
  ('SOCKA', 'SIDENT', 'ID studia', 9, 'I', '', '', ''), ('SOCKA', 'ROKMES', 'Měsíc', 8, '', '', '', ''),
  ('ZZPRAVY', 'ZPOVINN', 'Předmět', 11, '', '', '', ''),
  ('ZZPRAVY', 'SPRIJMENI,SJMENO', 'Příjmení a jméno', 32, '', '', '1', ''),
  ('ZZPRAVY', 'SROC', 'Roč.', 4, '', '', '', ''), ('ZZPRAVY', 'SKRUH', 'Skupina', 8, '', '', '', ''),
  ('ZZPRAVY', '=C', '', 0, '', '', '', ''), ('ZZPRAVY', 'ZDATUM', 'Datum', 11, 'D', '', '', ''),
  ('ZZPRAVY', '=C', '', 0, '', '', '', ''), ('ZZPRAVY', 'ZVYSL', 'Výsledek', 16, '', 'ZVYSL', '', ''),
  ('ZZPRAVY', '=C', '', 0, '', '', '', ''), ('ZZPRAVY', '=G', '', 0, '', '', '', ''),
  ('ZZPRAVY/pokusy', 'ZPOVINN', 'Předmět', 11, '', '', '', ''),
  ('ZZPRAVY/pokusy', 'SPRIJMENI,SJMENO', 'Příjmení a jméno', 26, '', '', '1', ''),
  ('ZZPRAVY/pokusy', '=C', '', 0, '', '', '', ''), ('ZZPRAVY/pokusy', 'XDATUM1', '1. pokus', 11, 'D', '', '', ''),
  ('ZZPRAVY/pokusy', 'XVYSL1', '1.', 2, '', '', '', ''), ('ZZPRAVY/pokusy', '=C', '', 0, '', '', '', ''),
  ('ZZPRAVY/pokusy', 'XDATUM2', '2. pokus', 11, 'D', '', '', ''), ('ZZPRAVY/pokusy', 'XVYSL2', '2.', 2, '', '', '', ''),
  ('ZZPRAVY/pokusy', '=C', '', 0, '', '', '', ''), ('ZZPRAVY/pokusy', 'XDATUM3', '3. pokus', 11, 'D', '', '', ''),
  ('ZZPRAVY/pokusy', 'XVYSL3', '3.', 2, '', '', '', ''), ('ZZPRAVY/pokusy', '=C', '', 0, '', '', '', ''),
  ('ZZPRAVY/pokusy', '=G', '', 0, '', '', '', ''),
  ('SPREZKUMY', 'ID', 'ID', 7, 'I', '', '', ''), ('SPREZKUMY', 'IDENT', 'ID studia', 9, 'I', '', '', ''),
  ('SPREZKUMY', 'TYP', 'Typ', 30, '', 'PRTYP', '', ''), ('SPREZKUMY', 'STAV', 'Stav', 20, '', 'PRSTAV', '', ''),
  ('SPREZKUMY', 'OBDRZENO', 'Obdrženo', 11, 'D', '', '', ''),
  ('SPREZKUMY', 'CJFAK', 'Číslo jednací', 20, '', '', '', ''),
  ('POPREZKUM', 'POPID', 'Poplatek', 8, 'I', '', '', ''),
  ('POPREZKUM', 'CISJEDNACI', 'Číslo jednací', 24, '', '', '', ''),
  ('POPREZKUM', 'DPODATELNA', 'Přijato', 11, 'D', '', '', ''),
  ('POPREZKUM', 'DOPKOMISE', 'Doporučení', 30, '', 'ROZHOD', '', ''),
  ('POPREZKUM', 'DROZHODNUTI', 'Rozhodnuto', 11, 'D', '', '', ''),
  ('FISPRIJ', 'PRIPSANO', 'Připsáno', 11, 'D', '', '', ''), ('FISPRIJ', 'NAZEV_UCTU', 'Název účtu', 26, '', '', '', ''),
  ('FISPRIJ', 'CISLO_UCTU', 'Číslo účtu', 22, '', '', '', ''),
  ('FISPRIJ', 'VAR_SMB', 'Var. symbol', 12, '', '', '', ''),
  ('FISPRIJ', 'SPEC_SMB', 'Spec. symbol', 12, '', '', '', ''),
  ('FISPRIJ', 'decode(ZNAMENKO,''-'',-abs(CASTKA),CASTKA)', 'Částka', 12, 'I', '', '', ''),
  ('SZZKOUS', 'SID', 'ID studia', 9, 'I', '', '', 'k'), ('SZZKOUS', 'POVINN', 'Předmět', 46, '', 'POVINN', '', ''),
  ('SZZKOUS', 'SPLNIL', 'Splněno', 11, 'D', '', '', ''), ('SZZKOUS', 'TERMINOD', 'Termín od', 11, 'D', '', '', ''),
  ('SZZKOUS', 'TERMINDO', 'Termín do', 11, 'D', '', '', ''),
  ('PSKUP', 'PSPOVINN', 'Předmět', 12, '', '', '', 'k'), ('PSKUP', 'POVINN', 'Skupina', 56, '', 'POVINN', '', ''),
  ('PSKUP', 'PSOD', 'Od', 5, '', '', '', ''), ('PSKUP', 'PSDO', 'Do', 5, '', '', '', ''),
  ('PSKUP', 'PSBODY', 'Kredity', 7, 'I', '', '', ''),
  ('PREQ', 'REQTYP', 'Typ', 5, '', '', '', ''), ('PREQ', 'REQPOVINN', 'Předmět', 60, '', 'POVINN', '', ''),
  ('PREQ', 'REQOD', 'Od', 5, '', '', '', ''), ('PREQ', 'REQDO', 'Do', 5, '', '', '', ''),
  ('PLANY', 'KOD', 'Kód', 12, '', '', '', ''), ('PLANY', 'NAZEV', 'Název', 56, '', '', '', ''),
  ('PLANY', 'FAKULTA', 'Fakulta', 28, '', 'FAK', '', ''),
  ('PLANY/hlava', '=N', '', 0, '', '', '', ''), ('PLANY/hlava', '=F', 'Arial', 10, 'B', '', '', ''),
  ('PLANY/hlava', 'KOD', 'Kód', 12, '', '', '', ''), ('PLANY/hlava', 'NAZEV', 'Název', 70, '', '', '', ''),
  ('KONTROLY', 'TERMIN', 'Termín', 8, '', '', '', ''), ('KONTROLY', 'TYP', 'Typ', 5, '', '', '', ''),
  ('KONTROLY', 'POVINN', 'Předmět', 12, '', '', '', ''), ('KONTROLY', 'HODN1', 'Hodnota', 8, '', '', '', ''),
  ('KONTROLY', 'NAZEV', 'Název', 54, '', '', '', ''),
  ('HAR/hlava', 'SKR', 'Rok', 5, '', '', '', ''), ('HAR/hlava', 'ENUM', 'Událost', 24, '', '', '', ''),
  ('HAR/hlava', 'FAK', 'Fakulta', 30, '', 'FAK', '', ''), ('HAR/hlava', 'OD', 'Od', 11, 'D', '', '', ''),
  ('HAR/hlava', 'DDO', 'Do', 11, 'D', '', '', ''),
  ('HARFY', 'TABULKA', 'Tabulka', 16, '', '', '', ''), ('HARFY', 'FILTR', 'Filtr', 70, '', '', '', ''),
  ('SULOZENE', 'SIDENT', 'ID studia', 9, 'I', '', '', ''), ('SULOZENE', 'DULOZ', 'Uloženo', 11, 'D', '', '', ''),
  ('SULOZENE', 'MULOZ', 'Místo', 22, '', '', '', ''), ('SULOZENE', 'TEXT', 'Písemnost', 42, '', '', '', ''),
  ('SULOZENE', 'DDORUC', 'Doručeno', 11, 'D', '', '', ''),
  ('PUBLIKACE', 'PUSIDENT', 'ID studia', 9, 'I', '', '', 'k'), ('PUBLIKACE', 'PUROKV', 'Rok', 5, '', '', '', ''),
  ('PUBLIKACE', 'PUTYP', 'Typ', 30, '', 'PUTYP', '', ''), ('PUBLIKACE', 'PUNAZEVCAST', 'Název', 999, 'M', '', '', ''),
  ('STAZ2STUD', 'SIDENT', 'ID studia', 9, 'I', '', '', 'k'), ('STAZ2STUD', 'SSTAZ', 'Stáž', 30, '', 'STAZ', '', ''),
  ('STAZ2STUD', 'SSTAZSTAT', 'Stát', 26, '', 'ZEM', '', ''), ('STAZ2STUD', 'DVYJEZD', 'Výjezd', 11, 'D', '', '', ''),
  ('STAZ2STUD', 'DPRIJEZD', 'Příjezd', 11, 'D', '', '', ''),
  ('ZDRAVOMEZ', 'ZOZDRAVI', 'Potřeba', 50, '', 'ZDRAVI', '', ''),
  ('ZDRAVOMEZ', 'ZOSCHVALENO', 'Schváleno', 10, '', '', '', ''),
  ('ZDRAVOMEZ', 'ZODPREZKOUSENI', 'Přezkoušení', 11, 'D', '', '', ''),
  ('PISEMNOSTI', 'KDY', 'Datum', 11, 'D', '', '', ''), ('PISEMNOSTI', 'KOD', 'Kód', 12, '', '', '', ''),
  ('PISEMNOSTI', 'NAZEV', 'Písemnost', 64, '', '', '', ''),
  ('UPPRILOHA', 'UPPDVLOZENI', 'Vloženo', 11, 'D', '', '', ''),
  ('UPPRILOHA', 'UPPAPLIKACE', 'Typ', 36, '', 'TYPYPRILOH', '', ''),
  ('UPPRILOHA', 'UPPNAZEVS', 'Soubor', 40, '', '', '', ''),
  ('DORUCOVANI', 'TYPSOUBORU', 'Písemnost', 40, '', 'TPISEMNOSTI', '', ''),
  ('DORUCOVANI', 'CJ', 'Číslo jednací', 24, '', '', '', ''),
  ('DORUCOVANI', 'DATUMODESLANI', 'Odesláno', 11, 'D', '', '', ''),
  ('DORUCOVANI', 'DATUMDORUCENI', 'Doručeno', 11, 'D', '', '', ''),
  ('NUCHA', 'UIDENT', 'ID', 7, 'I', '', '', ''), ('NUCHA', 'UPRIJMENI', 'Příjmení', 20, '', '', '', ''),
  ('NUCHA', 'UJMENO', 'Jméno', 14, '', '', '', ''), ('NUCHA', 'UOBOR', 'Obor', 36, '', 'OBOR', '', ''),
  ('NUCHA', 'UFST', 'Forma', 12, '', 'FST', '', ''), ('NUCHA', 'USKR', 'Rok', 5, '', '', '', ''),
  ('NUCHA/hlava', '=N', '', 0, '', '', '', ''), ('NUCHA/hlava', '=F', 'Arial', 10, 'B', '', '', ''),
  ('NUCHA/hlava', 'UPRIJMENI,UJMENO', 'Příjmení a jméno', 32, '', '', '1', ''),
  ('NUCHA/hlava', '=F', 'Arial', 10, '', '', '', ''), ('NUCHA/hlava', 'UIDENT', 'ID', 7, 'I', '', '', ''),
  ('NUCHA/hlava', 'UOBOR', 'Obor', 44, '', 'OBOR', '', ''),
  ('NUCHA/detail', 'UPRIJMENI', 'Příjmení', 24, '', '', '', ''),
  ('NUCHA/detail', 'UJMENO', 'Jméno', 16, '', '', '', ''), ('NUCHA/detail', 'UOBOR', 'Obor', 44, '', 'OBOR', '', ''),
  ('NUCHA2TERMINY', '0', 'Poř.', 4, 'I', '', '4', ''), ('NUCHA2TERMINY', 'UPRIJMENI', 'Příjmení', 20, '', '', '', ''),
  ('NUCHA2TERMINY', 'UJMENO', 'Jméno', 14, '', '', '', ''), ('NUCHA2TERMINY', 'UOBOR', 'Obor', 30, '', 'OBOR', '', ''),
  ('NUCHA2TERMINY', 'TERMIN', 'Termín', 6, 'I', '', '', ''), ('NUCHA2TERMINY', '=C', '', 0, '', '', '', ''),
  ('NUCHA2TERMINY', '=G', '', 0, '', '', '', ''),
  ('NUCHSTAT', 'OBOR', 'Obor', 34, '', 'OBOR', '208', ''), ('NUCHSTAT', 'PISEMKA', 'Část', 12, '', '', '', ''),
  ('NUCHSTAT', 'PSALO', 'Psalo', 6, 'I', '', '', ''), ('NUCHSTAT', 'MINBODY', 'Nejméně', 8, 'I', '', '', ''),
  ('NUCHSTAT', 'MAXBODY', 'Nejvíce', 8, 'I', '', '', ''), ('NUCHSTAT', 'PRUMER', 'Průměr', 8, 'I', '', '', ''),
  ('NUCHSTAT', 'ODCHYLKA', 'Odchylka', 8, 'I', '', '', ''),
  ('NUCHPOCT', 'DRUH', 'Druh', 18, '', 'DRUH', '208', ''), ('NUCHPOCT', 'OBOR', 'Obor', 36, '', 'OBOR', '208', ''),
  ('NUCHPOCT', 'PRIHLCELKD', 'Přihl. prez.', 9, 'I', '', '', ''),
  ('NUCHPOCT', 'KONALD', 'Konalo prez.', 8, 'I', '', '', ''),
  ('NUCHPOCT', 'SPLNILD', 'Splnilo prez.', 8, 'I', '', '', ''),
  ('NUCHPOCT', 'PRIJCELKD', 'Přijato prez.', 8, 'I', '', '', ''),
  ('NUCHTEST', 'CTESTU', 'Číslo testu', 12, '', '', '', ''), ('NUCHTEST', 'UZJE', 'Zpracován', 10, '', '', '', ''),
  ('PREZKUMY', 'UPRIJMENI', 'Příjmení', 22, '', '', '', ''), ('PREZKUMY', 'UJMENO', 'Jméno', 14, '', '', '', ''),
  ('PREZKUMY', 'UFAK', 'Fakulta', 28, '', 'FAK', '', ''), ('PREZKUMY', 'UPCJ', 'Číslo jednací', 22, '', '', '', ''),
  ('PREZKUMY', 'UPSKR', 'Rok', 5, '', '', '', ''),
  ('ODVOSTUD', 'SIDENT', 'ID', 7, 'I', '', '', ''), ('ODVOSTUD', 'SPRIJMENI', 'Příjmení', 20, '', '', '', ''),
  ('ODVOSTUD', 'SJMENO', 'Jméno', 14, '', '', '', ''), ('ODVOSTUD', 'SFAK', 'Fakulta', 26, '', 'FAK', '', ''),
  ('ODVOSTUD', 'SOBOR', 'Obor', 30, '', 'OBOR', '', ''),
  ('ODVONUCHA', 'UIDENT', 'ID', 7, 'I', '', '', ''), ('ODVONUCHA', 'UPRIJMENI', 'Příjmení', 20, '', '', '', ''),
  ('ODVONUCHA', 'UJMENO', 'Jméno', 14, '', '', '', ''), ('ODVONUCHA', 'UFAK', 'Fakulta', 26, '', 'FAK', '', ''),
  ('ODVONUCHA', 'UOBOR', 'Obor', 30, '', 'OBOR', '', ''),
  ('VYTIZEN', 'PREDMET', 'Předmět', 11, '', '', '', ''), ('VYTIZEN', 'NAZEV', 'Název předmětu', 38, '', '', '', ''),
  ('VYTIZEN', 'SEMESTR', 'Sem.', 4, '', '', '', ''), ('VYTIZEN', 'STUDENTU', 'Studentů', 8, 'I', '', '', 'x'),
  ('VYTIZEN', 'KREDITU', 'Kreditů', 8, 'I', '', '', 'x');
INSERT INTO LIST_ITEM
SELECT t.column1, SQL, HEADING, WIDTH, DTYP, NUMNAME, FUNKCE, FLAG
FROM (VALUES ('STIPARCH', 'STIP'), ('WUCHA', 'NUCHA'), ('AUCHA', 'NUCHA')) t JOIN LIST_ITEM i ON LIST = t.column2
ORDER BY 1, i.rowid;

-- Each report names the list of its rows and that of their details.
CREATE TEMP TABLE LIST_REPORT (RID INTEGER PRIMARY KEY, VSELE, NAZEV, MASTER, DETAIL);
INSERT INTO LIST_REPORT VALUES
  (1, 'STUD', 'Seznam studentů', 'STUD', NULL), (2, 'STUD', 'Adresy studentů', 'STUD/adresy', NULL),
  (3, 'HIST', 'Průběh studia', 'HIST', NULL), (4, 'ZKOUS', 'Zkoušky', 'ZKOUS', NULL),
  (5, 'POVINN', 'Předměty', 'POVINN', NULL), (6, 'BLOK', 'Bloky předmětů', 'BLOK', NULL),
  (7, 'DIPL', 'Studentské práce', 'DIPL', NULL), (8, 'VYTIZEN', 'Výkaz vytíženosti', 'VYTIZEN', NULL),
  (9, 'AKCE_TERMIN', 'Termíny událostí', 'AKCE_TERMIN', NULL), (10, 'POPLATKY', 'Poplatky', 'POPLATKY/stav', NULL),
  (11, 'STIP', 'Přiznaná stipendia', 'STIP/vyplata', NULL), (12, 'STIPARCH', 'Vyplacená stipendia', 'STIPARCH/vyplata', NULL),
  (13, 'KUPONY', 'Kupóny', 'KUPONY', NULL), (14, 'UCIT', 'Učitelé', 'UCIT', NULL),
  (15, 'FDOPARAM', 'Parametry oborů', 'FDOPARAM', NULL),
  (16, 'STIP_PHD_NAROK', 'Nárok na doktorandské stipendium', 'STIP_PHD_NAROK', NULL),
  (17, 'OSVED', 'Kontrolní opis osvědčení', 'OSVED', NULL), (18, 'OSVED', 'Osvědčení o SZ', 'OSVED/casti/doklad', NULL),
  (19, 'ZZPRAVY', 'Zkušební zpráva', 'ZZPRAVY', NULL),
  (20, 'ZZPRAVY', 'Zkušební zpráva s pokusy', 'ZZPRAVY/pokusy', NULL), (21, 'MATRIKA', 'Matrika', 'MATRIKA', NULL),
  (22, 'MCHYBY', 'Chyby v matrice', 'MCHYBY', NULL), (23, 'SOCKA', 'Hlášení ČSSZ', 'SOCKA', NULL),
  (24, 'SPREZKUMY', 'Přezkumy studia', 'SPREZKUMY', NULL), (25, 'POPREZKUM', 'Přezkumy poplatků', 'POPREZKUM', NULL),
  (26, 'FISPRIJ', 'Přijaté platby', 'FISPRIJ', NULL), (27, 'SZZKOUS', 'Plnění podmínek SZ', 'SZZKOUS', NULL),
  (28, 'PSKUP', 'Skupiny předmětů', 'PSKUP', NULL), (29, 'PLANY', 'Studijní plány', 'PLANY', NULL),
  (30, 'SULOZENE', 'Nedoručená pošta', 'SULOZENE', NULL), (31, 'PUBLIKACE', 'Publikace', 'PUBLIKACE', NULL),
  (32, 'STAZ2STUD', 'Stáže studentů', 'STAZ2STUD', NULL), (33, 'NUCHA', 'Seznam uchazečů', 'NUCHA', NULL),
  (34, 'NUCHA2TERMINY', 'Prezenční listina', 'NUCHA2TERMINY/termin', NULL), (35, 'WUCHA', 'Přihlášky z webu', 'WUCHA/stav', NULL),
  (36, 'AUCHA', 'Uchazeči z archivu', 'AUCHA', NULL),
  (37, 'NUCHSTAT', 'Statistika písemných zkoušek', 'NUCHSTAT/programy', NULL),
  (38, 'NUCHPOCT', 'Počty uchazečů', 'NUCHPOCT/formy', NULL), (39, 'NUCHTEST', 'Odpovědi z testů', 'NUCHTEST', NULL),
  (40, 'PREZKUMY', 'Nová odvolání', 'PREZKUMY', NULL), (41, 'ODVOSTUD', 'Odvolání studentů', 'ODVOSTUD', NULL),
  (42, 'ODVONUCHA', 'Odvolání uchazečů', 'ODVONUCHA', NULL), (43, 'SH', 'Průběh studia', 'STUD/hlava', 'HIST'),
  (44, 'ST', 'Stáže studentů', 'STUD/hlava', 'STAZ2STUD'), (45, 'SZ', 'Výsledky zkoušek', 'STUD/hlava', 'ZKOUS'),
  (46, 'SE', 'Specifické potřeby', 'STUD/hlava', 'ZDRAVOMEZ'), (47, 'SD', 'Práce studentů', 'STUD/hlava', 'DIPL'),
  (48, 'SB', 'Publikace studentů', 'STUD/hlava', 'PUBLIKACE'), (49, 'SK', 'Kupóny studentů', 'STUD/hlava', 'KUPONY'),
  (50, 'SP', 'Přiznaná stipendia', 'STUD/hlava', 'STIP/vyplata'), (51, 'SS', 'Vyplacená stipendia', 'STUD/hlava', 'STIPARCH/vyplata'),
  (52, 'SL', 'Plnění podmínek SZ', 'STUD/hlava', 'SZZKOUS'),
  (53, 'SI', 'Písemnosti k doručení', 'STUD/hlava', 'PISEMNOSTI/stav'),
  (54, 'SF', 'Poplatky studentů', 'STUD/hlava', 'POPLATKY/stav'),
  (55, 'SA', 'Termíny událostí', 'STUD/hlava', 'AKCE_TERMIN'), (56, 'SR', 'Přílohy studií', 'STUD/hlava', 'UPPRILOHA'),
  (57, 'SU', 'Doručení písemností', 'STUD/hlava', 'DORUCOVANI'),
  (58, 'NE', 'Specifické potřeby', 'NUCHA/hlava', 'ZDRAVOMEZ'),
  (59, 'NR', 'Přílohy přihlášek', 'NUCHA/hlava', 'UPPRILOHA'),
  (60, 'NU', 'Doručení písemností', 'NUCHA/hlava', 'DORUCOVANI'),
  (61, 'NX', 'Poplatky uchazečů', 'NUCHA/hlava', 'POPLATKY/stav'), (62, 'NT', 'Odpovědi z testů', 'NUCHA/hlava', 'NUCHTEST'),
  (63, 'NS', 'Studia uchazečů', 'NUCHA/hlava', 'STUD/stav'),
  (64, 'NA', 'Termíny událostí', 'NUCHA/hlava', 'AKCE_TERMIN'), (65, 'MC', 'Chyby v matrice', 'MATRIKA', 'MCHYBY'),
  (66, 'ZS', 'Studenti školitelů', 'UCIT/hlava', 'STUD/stav'),
  (67, 'PK', 'Kontroly studijních plánů', 'PLANY/hlava', 'KONTROLY'),
  (68, 'HH', 'Filtry harmonogramu', 'HAR/hlava', 'HARFY'),
  (69, 'AS', 'Studenti na termínech', 'AKCE_TERMIN/hlava', 'STUD/stav'),
  (70, 'AU', 'Uchazeči na termínech', 'AKCE_TERMIN/hlava', 'NUCHA/detail'),
  (71, 'PS', 'Předměty a jejich skupiny', 'POVINN/hlava', 'PSKUP'),
  (72, 'PP', 'Rekvizity předmětů', 'POVINN/hlava', 'PREQ');

-- Code tables all look alike. Their reports may be deleted, so they have numbers from 100.
INSERT INTO LIST_REPORT
SELECT 99 + ROW_NUMBER() OVER (ORDER BY TTABJMENO), TTABJMENO, TTABNAZEV,
  CASE WHEN TTABJMENO LIKE '_REZ_' THEN SUBSTR(TTABJMENO, 1, 4) || '1' ELSE TTABJMENO END, NULL
FROM TABNUM
WHERE TTABJMENO IN (
    'OBOR', 'ICO', 'BANKA', 'DRUH', 'ETAPA', 'FAK', 'FST', 'KATEDRA', 'KOLEJ', 'KROK', 'REFERENT', 'ZEM', 'PTYP',
    'VZD', 'USTAV', 'SPEC', 'SREZ1', 'SREZ2', 'SREZ3', 'OREZ1', 'OREZ2', 'TYPYPOV', 'OBEC', 'COBEC', 'PSC', 'STUPR',
    'FINANCE', 'FINANCESIMS', 'MSEZNCH', 'TSTIP', 'TSTIPNAD', 'FISKJ', 'VYSKOLA');
INSERT INTO LIST_ITEM
SELECT MASTER, c.column2, c.column3, c.column4, c.column5, '', '', ''
FROM (SELECT DISTINCT MASTER FROM LIST_REPORT WHERE RID >= 100),
  (VALUES (1, 'KOD', 'Kód', 14, ''), (2, 'NAZEV', 'Název', 60, ''), (3, 'DOD', 'Platí od', 11, 'D'),
    (4, 'DDO', 'Platí do', 11, 'D')) c
ORDER BY MASTER, c.column1;

-- Behind all others, whose places become the numbers of fields.
INSERT INTO LIST_ITEM VALUES
  ('FISPRIJ', 'CASTKA_MENA', 'Měna', 5, '', '', '', ''),
  ('NUCHPOCT/katalog', 'PRIHLCELKE', 'Přihl. komb.', 9, 'I', '', '', ''),
  ('NUCHPOCT/katalog', 'KONALE', 'Konalo komb.', 8, 'I', '', '', ''),
  ('NUCHPOCT/katalog', 'SPLNILE', 'Splnilo komb.', 8, 'I', '', '', ''),
  ('NUCHPOCT/katalog', 'PRIJCELKE', 'Přijato komb.', 8, 'I', '', '', ''),
  ('NUCHPOCT/formy', 'FAK', 'Fak.', 5, '', '', '', ''), ('NUCHPOCT/formy', 'DRUH', 'Druh', 14, '', 'DRUH', '208', ''),
  ('NUCHPOCT/formy', 'STUPR', 'Program', 8, '', '', '208', ''),
  ('NUCHPOCT/formy', 'OBOR', 'Obor', 28, '', 'OBOR', '208', ''),
  ('NUCHPOCT/formy', 'PRIHLCELKD + PRIHLCELKE', 'Přihlášky', 9, 'I', '', '', ''),
  ('NUCHPOCT/formy', 'PRIHLCELKE', 'komb.', 6, 'I', '', '', ''),
  ('NUCHPOCT/formy', 'KONALD + KONALE', 'Konalo', 7, 'I', '', '', ''),
  ('NUCHPOCT/formy', 'SPLNILD + SPLNILE', 'Splnilo', 7, 'I', '', '', ''),
  ('NUCHPOCT/formy', 'PRIJCELKD + PRIJCELKE', 'Přijato', 7, 'I', '', '', ''),
  ('NUCHPOCT/formy', 'PRIJCELKE', 'komb.', 6, 'I', '', '', ''),
  ('PISEMNOSTI/stav', 'KDY', 'Datum', 11, 'D', '', '', ''), ('PISEMNOSTI/stav', 'NAZEV', 'Písemnost', 60, '', '', '', ''),
  ('PISEMNOSTI/stav', 'DATUMODESLANI', 'Odesláno', 11, 'D', '', '', ''),
  ('PISEMNOSTI/stav', 'DATUMDORUCENI', 'Doručeno', 11, 'D', '', '', ''),
  ('NUCHSTAT/programy', 'FAK', 'Fak.', 5, '', '', '', ''),
  ('NUCHSTAT/programy', 'STUPR', 'Program', 8, '', '', '208', ''),
  ('NUCHSTAT/programy', 'PISEMKA', 'Část', 20, '', '', '', ''),
  ('NUCHSTAT/programy', 'PSALO', 'Psalo', 6, 'I', '', '', ''),
  ('NUCHSTAT/programy', 'MINBODY', 'Nejméně', 8, 'I', '', '', ''),
  ('NUCHSTAT/programy', 'MAXBODY', 'Nejvíce', 8, 'I', '', '', ''),
  ('NUCHSTAT/programy', 'PRUMER', 'Průměr', 8, 'I', '', '', ''),
  ('NUCHSTAT/programy', 'ODCHYLKA', 'Odchylka', 8, 'I', '', '', ''),
  ('POPLATKY/stav', 'PIDENT', 'Plátce', 7, 'I', '', '', 'k'), ('POPLATKY/stav', 'ROK', 'Rok', 5, '', '', '', ''),
  ('POPLATKY/stav', 'TYP', 'Typ', 28, '', 'POTYPX', '', ''), ('POPLATKY/stav', 'VARS', 'Var. symbol', 11, '', '', '', ''),
  ('POPLATKY/stav', 'ASPLATNOST', 'Splatnost', 11, 'D', '', '', ''),
  ('POPLATKY/stav', 'MENA', 'Měna', 5, '', '', '', ''), ('POPLATKY/stav', 'ACASTKA', 'Částka', 9, 'I', '', '', ''),
  ('POPLATKY/stav', 'UHRAZENO', 'Uhrazeno', 9, 'I', '', '', ''),
  ('POPLATKY/stav', 'STAV', 'Stav', 14, '', 'POSTAV', '', ''),
  ('STIP/vyplata', 'SIDENT', 'ID studia', 9, 'I', '', '', 'k'), ('STIP/vyplata', 'ROKMES', 'Měsíc', 8, '', '', '', ''),
  ('STIP/vyplata', 'TYPSTIP', 'Typ stipendia', 42, '', 'TSTIP', '', ''),
  ('STIP/vyplata', 'CASTKA', 'Částka', 12, 'I', '', '', ''),
  ('STIP/vyplata', 'decode(VYPLATIT,''N'',0,CASTKA)', 'K výplatě', 12, 'I', '', '', 'x'),
  ('STUD/stav', 'SIDENT', 'ID', 7, 'I', '', '', ''), ('STUD/stav', 'SPRIJMENI', 'Příjmení', 20, '', '', '', ''),
  ('STUD/stav', 'SJMENO', 'Jméno', 14, '', '', '', ''), ('STUD/stav', 'SOBOR', 'Obor', 30, '', 'OBOR', '', ''),
  ('STUD/stav', 'SROC', 'Roč.', 4, '', '', '', ''), ('STUD/stav', 'SSTAV', 'Stav', 19, '', 'STAV', '', ''),
  ('NUCHA2TERMINY/termin', '0', 'Poř.', 4, 'I', '', '4', ''),
  ('NUCHA2TERMINY/termin', 'DATUM', 'Den', 11, 'D', '', '', ''),
  ('NUCHA2TERMINY/termin', 'DATUM', 'Čas', 6, '', '', '215', ''),
  ('NUCHA2TERMINY/termin', 'MISTNOST', 'Místnost', 16, '', 'MISTN', '', ''),
  ('NUCHA2TERMINY/termin', 'UPRIJMENI', 'Příjmení', 18, '', '', '', ''),
  ('NUCHA2TERMINY/termin', 'UJMENO', 'Jméno', 13, '', '', '', ''),
  ('NUCHA2TERMINY/termin', 'UOBOR', 'Obor', 24, '', 'OBOR', '', ''),
  ('NUCHA2TERMINY/termin', '=C', '', 0, '', '', '', ''), ('NUCHA2TERMINY/termin', '=G', '', 0, '', '', '', '');
INSERT INTO LIST_ITEM
SELECT 'STIPARCH/vyplata', SQL, REPLACE(HEADING, 'K výplatě', 'Vyplaceno'), WIDTH, DTYP, NUMNAME, FUNKCE, FLAG
FROM LIST_ITEM WHERE LIST = 'STIP/vyplata' ORDER BY rowid;
INSERT INTO LIST_ITEM SELECT 'WUCHA/stav', SQL, HEADING, WIDTH, DTYP, NUMNAME, FUNKCE, FLAG FROM LIST_ITEM WHERE LIST = 'WUCHA' ORDER BY rowid;
INSERT INTO LIST_ITEM VALUES ('WUCHA/stav', 'UPLATNA', 'Stav', 5, '', '', '', '');

-- The certificate names up to ten parts of the examination. They stand last: who has fewer gets no gap.
INSERT INTO LIST_ITEM
SELECT 'OSVED/casti/doklad', SQL, HEADING, WIDTH, DTYP, NUMNAME, FUNKCE, FLAG
FROM LIST_ITEM
WHERE LIST = 'OSVED/doklad' AND rowid < (SELECT rowid FROM LIST_ITEM WHERE SQL = 'OSKR1,OCISPR1') ORDER BY rowid;
INSERT INTO LIST_ITEM VALUES
  ('OSVED/casti/doklad', '=T', 'Celkový výsledek:', 0, '', '', '', ''),
  ('OSVED/casti/doklad', 'OVYSL', 'Celkový výsledek', 26, '', '', '236', ''),
  ('OSVED/casti/doklad', '=Q', '', 0, '', '', '', ''), ('OSVED/casti/doklad', 'ODATUM', 'Datum', 11, 'D', '', '', ''),
  ('OSVED/casti/doklad', '=N', '', 0, '', '', '', ''),
  ('OSVED/casti/doklad', '=T', 'Obhajoba práce:', 0, '', '', '', ''),
  ('OSVED/casti/doklad', 'ODATUMD', 'Datum obhajoby', 11, 'D', '', '', ''),
  ('OSVED/casti/doklad', 'OVYSLD', 'Výsledek obhajoby', 18, '', 'ZVYSL', '', ''),
  ('OSVED/casti/doklad', 'ONAZEVD', 'Název práce', 999, 'M', '', '', ''),
  ('OSVED/casti/doklad', '=G', '', 0, '', '', '', '');
INSERT INTO LIST_ITEM
SELECT 'OSVED/casti/doklad', REPLACE(i.column2, '#', n.column1), i.column3 || n.column1, i.column4, i.column5, i.column6, i.column7, ''
FROM (VALUES (1), (2), (3), (4), (5), (6), (7), (8), (9), (10)) n,
  (VALUES (1, 'OSKR#,OCISPR#', 'Zkouška ', 999, 'M', '', '28'), (2, 'ODATUM#', 'Datum ', 11, 'D', '', ''),
    (3, 'OVYSL#', 'Výsledek ', 13, '', 'ZVYSL', ''), (4, '=N', '', 0, '', '', '')) i
ORDER BY n.column1, i.column1;

-- The catalogue gets the fields that it lacks, for reports only. Fields of persons keep the rights group of names.
CREATE TEMP VIEW LIST_FIELD AS
SELECT rowid PLACE, SUBSTR(LIST, 1, INSTR(LIST || '/', '/') - 1) VSELE, * FROM LIST_ITEM;
INSERT INTO FF (BCISLO, TYP, VSELE, CISLO, NAZEV, SQL, RUSED)
VALUES (160000, 'P', 'STUD', '16000', 'pro tisk', '-', 'T'), (160001, 'P', 'NUCHA', '16001', 'pro tisk', '-', 'T');
INSERT INTO FF (BCISLO, TYP, VSELE, CISLO, NAZEV, NADPIS, SQL, DELKA, DTYP, NUMNAME, FUNKCE, DBFNADPIS, GRUPA, RUSED)
SELECT 160001 + MIN(PLACE), 'P', VSELE, 16001 + MIN(PLACE), HEADING, HEADING, SQL, WIDTH, NULLIF(DTYP, ''),
  NULLIF(NUMNAME, ''), NULLIF(FUNKCE, ''),
  CASE FUNKCE WHEN '1' THEN 'JMENO' WHEN '6' THEN 'JMENO' WHEN '4' THEN 'PORADI' WHEN '5' THEN 'SOUCET'
    WHEN '7' THEN 'ZMENA' WHEN '28' THEN 'PREDMET' WHEN '248' THEN 'PRUMER' WHEN '249' THEN 'KREDITY'
    ELSE IIF(SQL LIKE '%D + %', SUBSTR(SQL, 1, INSTR(SQL, 'D + ') - 1),  -- KONALD + KONALE: KONAL
      IIF(SQL LIKE 'decode(VYPLATIT%', 'VYPLACENO', SQL)) END,
  COALESCE((SELECT MAX(GRUPA) FROM FF WHERE TYP = 'P' AND VSELE = i.VSELE AND SQL = i.SQL),
    CASE WHEN VSELE <> 'STUD' OR SQL = '0' THEN 0 WHEN SQL = 'SULICE' THEN 4 ELSE 1 END), 'T'
FROM LIST_FIELD i
WHERE SQL NOT LIKE '=_' AND NOT EXISTS (
  SELECT 1 FROM FF
  WHERE TYP = 'P' AND RUSED = 'T' AND VSELE = i.VSELE AND SQL = i.SQL AND COALESCE(FUNKCE, '') = i.FUNKCE)
GROUP BY VSELE, SQL, FUNKCE;
UPDATE FF SET DELKA = CASE DTYP WHEN 'D' THEN 10 ELSE 8 END WHERE TYP = 'P' AND DTYP IN ('D', 'I') AND DELKA IS NULL;

-- The parts around every list: "page" its header, "foot" its footer, "end" and "sums" the end of the report.
INSERT INTO LIST_ITEM (LIST, SQL, HEADING, WIDTH, DTYP) VALUES
  ('page', '=F', 'Arial', 14, 'B'), ('page', '=U', '', 0, ''), ('page', '=F', 'Arial', 9, ''),
  ('page', '=Q', '', 0, ''), ('page', '=D', '', 0, ''), ('page', '=G', '', 0, ''),
  ('foot', '=G', '', 0, ''), ('foot', '=F', 'Arial', 8, ''), ('foot', '=K', '', 90, ''), ('foot', '=Q', '', 0, ''),
  ('foot', '=T', 'Str.', 0, ''), ('foot', '=S', '', 0, ''),
  ('end', '=G', '', 0, ''), ('end', '=T', 'Celkový počet:', 0, ''), ('end', '=A', '', 0, ''),
  ('sums', '=G', '', 0, ''), ('sums', '=B', '', 0, ''), ('sums', '=T', 'Celkový počet:', 0, ''),
  ('sums', '=A', '', 0, ''), ('headings', '=J', 'Arial', 9, 'B'), ('indent', '=W', '', 3, '');

CREATE TEMP TABLE LIST_TEXT AS
WITH CAPTION (LETTER, MARK, TEXT) AS (VALUES
  ('N', '-', 'Nová řádka'), ('G', '-', 'Vodorovná čára'), ('C', '-', 'Svislá čára'), ('T', '-', 'Text'),
  ('U', '-', 'Titulek'), ('W', '-', 'Prázdné znaky'), ('F', '-', 'Písmo'), ('J', '-', 'Písmo nadpisu'),
  ('O', '-', 'Centrovat'), ('Q', '-', 'Doprava'), ('S', '=', 'Číslo stránky'), ('D', '=', 'Datum vytvoření sestavy'),
  ('A', '=', 'Počet záznamů'), ('B', '=', 'Součtová řádka'), ('K', '=', 'Aktuální filtr')),
LINE (PLACE, LIST, TEXT) AS (
  SELECT PLACE, LIST, PRINTF('%.9c %!-30s%s', MARK, TEXT, LETTER) || CASE
      WHEN LETTER IN ('F', 'J') THEN PRINTF('%-33s%-2d%-4s', HEADING, WIDTH, DTYP)
      WHEN LETTER IN ('K', 'W') THEN PRINTF(' %-3d', WIDTH)
      WHEN LETTER IN ('O', 'Q') THEN ' 0  '
      WHEN LETTER = 'T' THEN PRINTF('%!-100s', HEADING)
      WHEN LETTER = 'U' THEN '<title>' ELSE '' END
  FROM LIST_FIELD JOIN CAPTION ON SQL = '=' || LETTER
  UNION ALL
  SELECT PLACE, LIST, PRINTF('%!-40.40s%s  %-3d%-1s%-10.10s%d%-3s%!-40s%-33s9 B   %-48s%-1s%-10.10s%-25s%-31s',
      f.NAZEV, IIF('M' IN (f.DTYP, i.DTYP), 'M', 'P'), WIDTH, NULLIF(FLAG, 'k'),
      IIF(LENGTH(f.NUMNAME) > 10, LOWER(f.NUMNAME), f.NUMNAME),
      f.NUMNAME IS NOT NULL AND i.NUMNAME <> '', f.FUNKCE, HEADING, 'Arial', f.SQL, IIF(i.DTYP = 'M', 'M', f.DTYP),
      IIF(f.NUMNAME IS NOT NULL AND i.NUMNAME = '', 'K', '') || f.DBFNADPIS, f.CISLO,
      IIF(f.NUMNAME IS NOT NULL AND i.NUMNAME = '', 'K', '') || f.DBFNADPIS)
  FROM LIST_FIELD i JOIN FF f ON f.BCISLO = (
    SELECT MIN(BCISLO) FROM FF
    WHERE TYP = 'P' AND RUSED = 'T' AND VSELE = i.VSELE AND SQL = i.SQL AND COALESCE(FUNKCE, '') = i.FUNKCE))
SELECT DISTINCT LIST, GROUP_CONCAT(TEXT || CHAR(13, 10), '') OVER (
  PARTITION BY LIST ORDER BY PLACE ROWS BETWEEN UNBOUNDED PRECEDING AND UNBOUNDED FOLLOWING) TEXT
FROM LINE;
CREATE INDEX LIST_TEXT_LIST ON LIST_TEXT (LIST);
CREATE INDEX LIST_ITEM_LIST ON LIST_ITEM (LIST);

INSERT INTO SESTAVA (RID, NAZEV, VSELE, TYPTISKU, SLOUPCU, POPIS)
SELECT RID, NAZEV, VSELE, 'G', 80, CHAR(13, 10) || REPLACE(
  CASE WHEN MASTER LIKE '%/doklad' THEN '' ELSE
    '*1 -1|$PATA |' || (SELECT TEXT FROM LIST_TEXT WHERE LIST =
      IIF(EXISTS (SELECT 1 FROM LIST_ITEM WHERE LIST = MASTER AND FLAG = 'x'), 'sums', 'end')) ||
    '*2 -1|$HLAVA|' || (SELECT REPLACE(TEXT, '<title>', PRINTF('%!-100s', NAZEV)) FROM LIST_TEXT WHERE LIST = 'page') ||
    '$PATA |' || (SELECT TEXT FROM LIST_TEXT WHERE LIST = 'foot') END ||
  '*4 -1|$HLAVA|' || headings.TEXT || (SELECT TEXT FROM LIST_TEXT WHERE LIST = MASTER) ||
  COALESCE('*5 -1|$HLAVA|' || headings.TEXT || indent.TEXT || (
    SELECT SUBSTR(TEXT, IIF(EXISTS (SELECT 1 FROM LIST_ITEM WHERE LIST = DETAIL AND FLAG = 'k'), 258, 1))
    FROM LIST_TEXT WHERE LIST = DETAIL), ''),
  '|', CHAR(13, 10))
FROM LIST_REPORT, LIST_TEXT headings, LIST_TEXT indent
WHERE headings.LIST = 'headings' AND indent.LIST = 'indent';

DROP VIEW LIST_FIELD;
DROP TABLE LIST_ITEM;
DROP TABLE LIST_REPORT;
DROP TABLE LIST_TEXT;

-- The buttons of the windows for certificates and examination reports print at once.
UPDATE PARAMS SET PARID06 = 17, PARID07 = 18, PARID08 = 19, PARID09 = 20;

-- The study officer may save reports and compute statistics; reports name an examination without a result, too.
INSERT OR IGNORE INTO ROLEPRAVA (PRID, PRNAZEV, PRHODNOTA) VALUES (2, 'AKTISKULOZ', '1'), (2, 'AKSTAT', '1');
INSERT OR IGNORE INTO ZVYSL (KOD, NAZEV, ANAZEV) VALUES ('-', 'bez výsledku', 'no result');

-- The window for hand-written queries describes the code tables.
INSERT INTO TABSREPL (TABULKA, POZNAMKA) SELECT TTABJMENO, TTABNAZEV FROM TABNUM;
