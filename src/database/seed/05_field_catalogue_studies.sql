-- The fields of the tables that the student and applicant windows list and link to; 05_field_catalogue.sql explains the columns.
-- CISLO is what saved filters, sorts and reports hold: it never changes.

CREATE TEMP TABLE NEW_FIELDS (BCISLO, VSELE, SQL, NAZEV, GRUPA, NUMNAME, DTYP, T, DELKA, HUSED);

-- Studies: what the tabs of the student window show beyond the basic fields.
INSERT INTO NEW_FIELDS VALUES
  (1047, 'STUD', '-', 'další údaje osoby', NULL, NULL, NULL, NULL, NULL, 'T'),
  (1048, 'STUD', 'STITUL', 'Titul před jménem', 1, NULL, NULL, NULL, 30, 't'),
  (1049, 'STUD', 'STITULZA', 'Titul za jménem', 1, NULL, NULL, NULL, 30, 't'),
  (1050, 'STUD', 'SSTREDJMENO', 'Střední jméno', 1, NULL, NULL, NULL, 30, 't'),
  (1051, 'STUD', 'SROZEN', 'Rodné příjmení', 1, NULL, NULL, NULL, 30, 't'),
  (1052, 'STUD', 'SRMISTO', 'Místo narození', 1, NULL, NULL, NULL, 30, 't'),
  (1053, 'STUD', 'SIDOS', 'Číslo osoby', 1, NULL, NULL, NULL, 10, 't'),
  (1054, 'STUD', 'SOBCQ', 'Kvalifikátor občanství', 1, 'OBCQ', NULL, NULL, 1, 't'),
  (1055, 'STUD', 'STRVCR', 'Trvalý pobyt v ČR', 1, NULL, NULL, NULL, 1, 't'),
  (1056, 'STUD', 'SDS', 'Datová schránka', 1, NULL, NULL, NULL, 20, 't'),
  (1057, 'STUD', 'SARCJMENO', 'Jméno při ukončení', 1, NULL, NULL, NULL, 30, 't'),
  (1058, 'STUD', 'SARCTITUL', 'Titul při ukončení', 1, NULL, NULL, NULL, 30, 't'),
  (1059, 'STUD', '-', 'další adresy', NULL, NULL, NULL, NULL, NULL, 'T'),
  (1060, 'STUD', 'SULICE', 'Ulice', 4, NULL, NULL, NULL, 30, 't'),
  (1061, 'STUD', 'SOBEC', 'Obec', 4, 'OBEC', NULL, NULL, 10, 't'),
  (1062, 'STUD', 'SKROK', 'Okres', 4, 'KROK', NULL, NULL, 4, 't'),
  (1063, 'STUD', 'SULICEP', 'Přechodná adresa - ulice', 4, NULL, NULL, NULL, 30, 't'),
  (1064, 'STUD', 'SMESTOP', 'Přechodná adresa - město', 4, NULL, NULL, NULL, 30, 't'),
  (1065, 'STUD', 'SPSCP', 'Přechodná adresa - PSČ', 4, NULL, NULL, NULL, 10, 't'),
  (1066, 'STUD', 'SSTATP', 'Přechodná adresa - stát', 4, 'ZEM', NULL, NULL, 3, 't'),
  (1067, 'STUD', 'SKOLEJ', 'Kolej', 4, 'KOLEJ', NULL, NULL, 10, 't'),
  (1068, 'STUD', '-', 'škola a zápis', NULL, NULL, NULL, NULL, NULL, 'T'),
  (1069, 'STUD', 'SFAK2', 'Druhá fakulta', 2, 'FAK', NULL, NULL, 5, 't'),
  (1070, 'STUD', 'SREF2', 'Referent druhé fakulty', 2, 'REFERENT', NULL, NULL, 10, 'T'),
  (1071, 'STUD', 'SSTUPR2', 'Druhý studijní program', 2, 'STUPR', NULL, NULL, 20, 't'),
  (1072, 'STUD', 'SNOBOR1', 'Obor v matrice', 2, 'NOBOR', NULL, NULL, 20, 't'),
  (1073, 'STUD', 'SNOBOR2', 'Druhý obor v matrice', 2, 'NOBOR', NULL, NULL, 20, 't'),
  (1074, 'STUD', 'SOBORSPEC', 'Specializace', 2, 'OBOR', NULL, NULL, 20, 't'),
  (1075, 'STUD', 'SSPEC', 'Zaměření', 2, 'SPEC', NULL, NULL, 10, 't'),
  (1076, 'STUD', 'SMUS', 'Meziuniverzitní studium', 2, 'MUS', NULL, NULL, 10, 't'),
  (1077, 'STUD', 'SCZV', 'Kurz CŽV', 2, 'CZV', NULL, NULL, 10, 't'),
  (1078, 'STUD', 'SKREDITNI', 'Kreditní studium', 2, NULL, NULL, NULL, 1, 't'),
  (1079, 'STUD', 'SPLANKONTR', 'Plán pro kontroly', 2, 'PLANY', NULL, NULL, 15, 'T'),
  (1080, 'STUD', 'SETAPA', 'Etapa', 2, 'ETAPA', NULL, NULL, 10, 'T'),
  (1081, 'STUD', 'SSTCISLO', 'Číslo studenta', 2, NULL, NULL, NULL, 10, 't'),
  (1082, 'STUD', 'SBEH', 'Běh přijímacího řízení', 2, NULL, NULL, NULL, 1, 't'),
  (1083, 'STUD', 'SVYOBEC', 'Místo výuky', 2, 'OBEC', NULL, NULL, 10, 't'),
  (1084, 'STUD', 'SDZAPIS', 'Datum zápisu do ročníku', 2, NULL, 'D', 'D', 10, 'T'),
  (1085, 'STUD', 'SDZAPIS2', 'Datum zápisu do letního semestru', 2, NULL, 'D', 'D', 10, 'T'),
  (1086, 'STUD', 'STERMOK', 'Má vypsaný termín zápisu', 2, NULL, NULL, NULL, 1, 'T'),
  (1087, 'STUD', 'SDATIMAT', 'Datum imatrikulace', 2, NULL, 'D', 'D', 10, 'T'),
  (1088, 'STUD', 'SUCIT2', 'Konzultant', 2, 'ZAM', NULL, NULL, 10, 't'),
  (1089, 'STUD', 'SUSTAV2', 'Druhý ústav', 2, 'USTAV', NULL, NULL, 10, 'T'),
  (1090, 'STUD', 'SFINANCEDOK', 'Financování doktoranda', 2, 'FINANCEDOK', NULL, NULL, 10, 't'),
  (1091, 'STUD', 'SSTAVPHDSTIP', 'Stav doktorského stipendia', 2, NULL, NULL, NULL, 1, 't'),
  (1092, 'STUD', 'SNAVAZ', 'Navazující studium', 2, NULL, NULL, NULL, 1, 't'),
  (1093, 'STUD', 'SPOPRVE', 'První studium', 2, NULL, NULL, NULL, 1, 't'),
  (1094, 'STUD', 'SNEPOPLATKY', 'Neplatí poplatky', 2, NULL, NULL, NULL, 1, 't'),
  (1095, 'STUD', 'SDKCOD', 'Platí za studium od', 2, NULL, 'D', 'D', 10, 't'),
  (1096, 'STUD', 'SPLUSCSSZ', 'Hlášen/a ČSSZ', 2, NULL, NULL, NULL, 1, 't'),
  (1097, 'STUD', 'SDNYPOMAXDOBA', 'Prodloužení max. doby (dny)', 2, NULL, 'I', 'i', 8, 't'),
  (1098, 'STUD', 'SCJ', 'Číslo jednací', 2, NULL, NULL, NULL, 30, 't'),
  (1099, 'STUD', 'SSPIS', 'Název spisu', 2, NULL, NULL, NULL, 30, 't'),
  (1100, 'STUD', '-', 'přerušení a příští rok', NULL, NULL, NULL, NULL, NULL, 'T'),
  (1101, 'STUD', 'SPSTAV', 'Důvod přerušení', 3, 'PSTAV', NULL, NULL, 10, 't'),
  (1102, 'STUD', 'SPOSTAV', 'Poznámka ke stavu', 3, NULL, NULL, NULL, 30, 't'),
  (1103, 'STUD', 'SDZADOSTPOPRER', 'Žádost o zápis po přerušení', 3, NULL, 'D', 'D', 10, 't'),
  (1104, 'STUD', 'SDISP', 'Individuální plán od', 3, NULL, 'D', 'D', 10, 't'),
  (1105, 'STUD', 'SSPLNIL1', 'Splnil/a zimní semestr', 3, 'SPLNIL', NULL, NULL, 1, 't'),
  (1106, 'STUD', 'SSPLNIL2', 'Splnil/a letní semestr', 3, 'SPLNIL', NULL, NULL, 1, 't'),
  (1107, 'STUD', 'SNROC', 'Příští ročník', 3, NULL, 'I', 'i', 2, 'T'),
  (1108, 'STUD', 'SNKRUH', 'Příští studijní skupina', 3, NULL, NULL, NULL, 10, 'T'),
  (1109, 'STUD', 'SDONSTAV', 'Další stav do', 3, NULL, 'D', 'D', 10, 't'),
  (1110, 'STUD', 'SNPSTAV', 'Další stav - důvod přerušení', 3, 'PSTAV', NULL, NULL, 10, 't'),
  (1111, 'STUD', 'SNZSTAV', 'Další stav - důvod ukončení', 3, 'ZSTAV', NULL, NULL, 10, 't'),
  (1112, 'STUD', 'SDNZAPIS', 'Datum zápisu do dalšího ročníku', 3, NULL, 'D', 'D', 10, 'T'),
  (1113, 'STUD', 'SSIGNR', 'Značka referenta', 3, NULL, NULL, NULL, 1, 'T'),
  (1114, 'STUD', 'SUCITINFO', 'Informace pro učitele', 3, NULL, NULL, NULL, 30, 'T'),
  (1115, 'STUD', '-', 'stáž', NULL, NULL, NULL, NULL, NULL, 'T'),
  (1116, 'STUD', 'SSTAZ', 'Typ stáže', 3, 'STAZ', NULL, NULL, 10, 't'),
  (1117, 'STUD', 'SSTAZSTAT', 'Stát stáže', 3, 'ZEM', NULL, NULL, 3, 't'),
  (1118, 'STUD', 'SSTAZSML', 'Smlouva o stáži', 3, 'SMLOUVY', NULL, NULL, 30, 't'),
  (1119, 'STUD', 'SPOSTAZ', 'Poznámka ke stáži', 3, NULL, NULL, NULL, 30, 't'),
  (1120, 'STUD', 'SJESTAZ', 'Právě na stáži', 3, NULL, NULL, NULL, 1, 't'),
  (1121, 'STUD', 'SVYJEZD', 'Výjezd na stáž', 3, NULL, 'D', 'D', 10, 't'),
  (1122, 'STUD', 'SPRIJEZD', 'Návrat ze stáže', 3, NULL, 'D', 'D', 10, 't'),
  (1123, 'STUD', '-', 'absolvování', NULL, NULL, NULL, NULL, NULL, 'T'),
  (1124, 'STUD', 'SSMIPOSLSZ', 'Smí k poslední části SZ', 3, NULL, NULL, NULL, 1, 't'),
  (1125, 'STUD', 'SCVYSLSZ', 'Celkový výsledek SZ', 3, NULL, NULL, NULL, 1, 't'),
  (1126, 'STUD', 'SCVYSL', 'Celkový výsledek studia', 3, 'CVYSL', NULL, NULL, 1, 't'),
  (1127, 'STUD', 'SDIPL', 'Číslo diplomu', 3, NULL, NULL, NULL, 20, 't'),
  (1128, 'STUD', 'SDIPLM', 'Číslo v matrice diplomů', 3, NULL, NULL, NULL, 20, 't'),
  (1129, 'STUD', 'STYPDIPL', 'Typ diplomu', 3, 'TDIPL', NULL, NULL, 10, 't'),
  (1130, 'STUD', 'SDIPLOBOR', 'Obor na diplomu', 3, NULL, NULL, NULL, 20, 't'),
  (1131, 'STUD', 'SPROTOKOLABS', 'Číslo protokolu', 3, NULL, NULL, NULL, 10, 't'),
  (1132, 'STUD', 'SDDIPL', 'Datum promoce', 3, NULL, 'D', 'C', 16, 't'),
  (1133, 'STUD', 'SDIPLNE', 'Nezúčastní se promoce', 3, NULL, NULL, NULL, 1, 'T'),
  (1134, 'STUD', 'SDDIPLPREDAN', 'Diplom předán dne', 3, NULL, 'D', 'D', 10, 'T'),
  (1135, 'STUD', 'SDKONTRTISKDIPL', 'Údaje na diplom zkontrolovány', 3, NULL, 'D', 'D', 10, 't'),
  (1136, 'STUD', 'SKONECRIGO', 'Konec rigorózního řízení', 3, 'KONECRIGO', NULL, NULL, 10, 't'),
  (1137, 'STUD', '-', 'přijetí a předchozí vzdělání', NULL, NULL, NULL, NULL, NULL, 'T'),
  (1138, 'STUD', 'SVPR', 'Výsledek přijímacího řízení', 2, 'VPR', NULL, NULL, 2, 't'),
  (1139, 'STUD', 'SVZDPREDCH', 'Předchozí vzdělání', 2, 'VZDPR', NULL, NULL, 1, 't'),
  (1140, 'STUD', 'SSTATVZDPR', 'Stát předchozího vzdělání', 2, 'ZEM', NULL, NULL, 3, 't'),
  (1141, 'STUD', 'SABSVS', 'Absolvovaná vysoká škola', 2, 'VYSKOLA', NULL, NULL, 5, 't'),
  (1142, 'STUD', 'SABSROK', 'Rok absolvování', 2, NULL, NULL, 'R', 4, 't'),
  (1143, 'STUD', '-', 'rezervy a poslední změna', NULL, NULL, NULL, NULL, NULL, 'T'),
  (1144, 'STUD', 'SSREZ1', 'Rezerva 1', 3, 'SREZ1', NULL, NULL, 10, 'T'),
  (1145, 'STUD', 'SSREZ2', 'Rezerva 2', 3, 'SREZ2', NULL, NULL, 10, 'T'),
  (1146, 'STUD', 'SSREZ3', 'Rezerva 3', 3, 'SREZ3', NULL, NULL, 10, 'T'),
  (1147, 'STUD', 'SKDO', 'Změnil', 3, NULL, NULL, NULL, 30, 't'),
  (1148, 'STUD', 'SDT', 'Změněno', 3, NULL, 'D', 'C', 16, 't');

-- What the computations for all listed studies store, and who is granted a merit scholarship.
INSERT INTO NEW_FIELDS VALUES
  (1149, 'STUD', '-', 'vypočtené hodnoty', NULL, NULL, NULL, NULL, NULL, 'T'),
  (1150, 'STUD', 'SREZC1', 'Číslo 1', 0, NULL, 'I', 'f', 8, 't'),
  (1151, 'STUD', 'SREZC2', 'Číslo 2', 0, NULL, 'I', 'f', 8, 't'),
  (1152, 'STUD', 'SREZC3', 'Číslo 3', 0, NULL, 'I', 'f', 8, 't'),
  (1153, 'STUD', 'SREZC4', 'Číslo 4', 0, NULL, 'I', 'f', 8, 't'),
  (1154, 'STUD', 'SREZC5', 'Číslo 5', 0, NULL, 'I', 'f', 8, 't'),
  (1155, 'STUD', 'SREZC6', 'Číslo 6', 0, NULL, 'I', 'f', 8, 't'),
  (1156, 'STUD', 'SREZC7', 'Číslo 7', 0, NULL, 'I', 'f', 8, 't'),
  (1157, 'STUD', 'SREZC8', 'Číslo 8', 0, NULL, 'I', 'f', 8, 't'),
  (1158, 'STUD', 'SABSPRUM', 'Průměr při absolvování', 0, NULL, 'I', 'i', 8, 't'),
  (1159, 'STUD', '-', 'stipendia', NULL, NULL, NULL, NULL, NULL, 'T'),
  (1160, 'STUD', 'SSTIPB', 'Průměr nebo body pro stipendium', 2, NULL, 'I', 'i', 8, 't'),
  (1161, 'STUD', 'SSTIP', 'Nárok na prospěchové stipendium', 2, NULL, NULL, NULL, 1, 'T'),
  (1162, 'STUD', 'SSTIP1', 'Součet stipendií 1', 2, NULL, 'I', 'f', 10, 't'),
  (1163, 'STUD', 'SSTIP2', 'Součet stipendií 2', 2, NULL, 'I', 'f', 10, 't'),
  (1164, 'STUD', 'SSTIP3', 'Součet stipendií 3', 2, NULL, 'I', 'f', 10, 't'),
  (1165, 'STUD', 'SSTIP4', 'Součet stipendií 4', 2, NULL, 'I', 'f', 10, 't'),
  (1166, 'STUD', 'SSTIP5', 'Součet stipendií 5', 2, NULL, 'I', 'f', 10, 't'),
  (1167, 'STUD', 'SSTIP6', 'Součet stipendií 6', 2, NULL, 'I', 'f', 10, 't'),
  (1168, 'STUD', 'SSTIP7', 'Součet stipendií 7', 2, NULL, 'I', 'f', 10, 't'),
  (1169, 'STUD', 'SSTIP8', 'Součet stipendií 8', 2, NULL, 'I', 'f', 10, 't'),
  (1170, 'STUD', 'SSTIP9', 'Součet stipendií 9', 2, NULL, 'I', 'f', 10, 't'),
  (1171, 'STUD', 'SSTIP10', 'Součet stipendií 10', 2, NULL, 'I', 'f', 10, 't'),
  (1172, 'STUD', 'SDSOCSTIP', 'Sociální stipendium od', 0, NULL, 'D', 'D', 10, 't'),
  (1173, 'STUD', 'SDOSOCSTIP', 'Sociální stipendium do', 0, NULL, 'D', 'D', 10, 't'),
  (1174, 'STUD', '-', 'spis a výzvy', NULL, NULL, NULL, NULL, NULL, 'T'),
  (1175, 'STUD', 'SUZAVRENYSPIS', 'Uzavřený spis', 0, NULL, NULL, NULL, 1, 't'),
  (1176, 'STUD', 'SDNTPRER', 'Náhradní zápis po přerušení do', 0, NULL, 'D', 'D', 10, 't');

-- Applications: what they are ranked by, and what the tabs of the applicant window show beyond the basic fields. The
-- groups are those that the windows gave these columns without a row here. A room is not filled in without its building.
INSERT INTO NEW_FIELDS VALUES
  (2033, 'NUCHA', '-', 'body a pořadí', NULL, NULL, NULL, NULL, NULL, 'T'),
  (2034, 'NUCHA', 'UPORADI', 'Pořadí', 0, NULL, 'I', 'i', 8, 't'),
  (2035, 'NUCHA', 'UZK_PORADI', 'Součet pořadí', 0, NULL, 'I', 'f', 8, 't'),
  (2036, 'NUCHA', 'UZK1KOLO', 'Body 1. kola', 0, NULL, 'I', 'f', 8, 't'),
  (2037, 'NUCHA', 'UZK1', 'Zk. 1', 0, NULL, 'I', 'f', 8, 'T'),
  (2038, 'NUCHA', 'UZK2', 'Zk. 2', 0, NULL, 'I', 'f', 8, 'T'),
  (2039, 'NUCHA', 'UZK3', 'Zk. 3', 0, NULL, 'I', 'f', 8, 'T'),
  (2040, 'NUCHA', 'UZK4', 'Zk. 4', 0, NULL, 'I', 'f', 8, 'T'),
  (2041, 'NUCHA', 'UZK5', 'Zk. 5', 0, NULL, 'I', 'f', 8, 'T'),
  (2042, 'NUCHA', 'UZK6', 'Zk. 6', 0, NULL, 'I', 'f', 8, 'T'),
  (2043, 'NUCHA', 'UZK7', 'Zk. 7', 0, NULL, 'I', 'f', 8, 'T'),
  (2044, 'NUCHA', 'UZK8', 'Zk. 8', 0, NULL, 'I', 'f', 8, 'T'),
  (2045, 'NUCHA', 'UCPRS', 'SŠ průměr', 0, NULL, 'I', 'f', 8, 't'),
  (2046, 'NUCHA', 'UBODY1', 'Body 1', 0, NULL, 'I', 'f', 8, 'T'),
  (2047, 'NUCHA', 'UBODY2', 'Body 2', 0, NULL, 'I', 'f', 8, 'T'),
  (2048, 'NUCHA', 'UBODY3', 'Body 3', 0, NULL, 'I', 'f', 8, 'T'),
  (2049, 'NUCHA', 'UBODY4', 'Body 4', 0, NULL, 'I', 'f', 8, 'T'),
  (2050, 'NUCHA', 'UREZC1', 'Číslo 1', 0, NULL, 'I', 'f', 8, 'T'),
  (2051, 'NUCHA', 'UREZC2', 'Číslo 2', 0, NULL, 'I', 'f', 8, 'T'),
  (2052, 'NUCHA', 'UREZC3', 'Číslo 3', 0, NULL, 'I', 'f', 8, 'T'),
  (2053, 'NUCHA', 'UREZC4', 'Číslo 4', 0, NULL, 'I', 'f', 8, 'T'),
  (2054, 'NUCHA', '-', 'další údaje přihlášky', NULL, NULL, NULL, NULL, NULL, 'T'),
  (2055, 'NUCHA', 'UCJ', 'Číslo jednací', 0, NULL, NULL, NULL, 30, 't'),
  (2056, 'NUCHA', 'UBEH', 'Běh přijímacího řízení', 0, NULL, NULL, NULL, 1, 't'),
  (2057, 'NUCHA', 'UVYJAZYK', 'Jazyk výuky', 0, 'JAZYKST', NULL, NULL, 3, 't'),
  (2058, 'NUCHA', 'USPEC', 'Zaměření', 0, 'SPEC', NULL, NULL, 10, 't'),
  (2059, 'NUCHA', 'UUSTAV', 'Ústav', 0, 'USTAV', NULL, NULL, 10, 't'),
  (2060, 'NUCHA', 'UCZV', 'Kurz CŽV', 0, 'CZV', NULL, NULL, 10, 't'),
  (2061, 'NUCHA', 'UDVZNIK', 'Založena dne', 0, NULL, 'D', 'D', 10, 't'),
  (2062, 'NUCHA', 'UZASTAVENEPRIJRIZ', 'Zastavené řízení', 0, NULL, NULL, NULL, 1, 't'),
  (2063, 'NUCHA', 'UDUVODZASTAVENI', 'Důvod zastavení', 0, 'TZASTAVENEPR', NULL, NULL, 10, 't'),
  (2064, 'NUCHA', '-', 'adresa a spojení', NULL, NULL, NULL, NULL, NULL, 'T'),
  (2065, 'NUCHA', 'UTITUL', 'Titul před jménem', 1, NULL, NULL, NULL, 30, 't'),
  (2066, 'NUCHA', 'UTITULZA', 'Titul za jménem', 1, NULL, NULL, NULL, 30, 't'),
  (2067, 'NUCHA', 'UIDOS', 'Číslo osoby', 0, NULL, NULL, NULL, 10, 't'),
  (2068, 'NUCHA', 'UULICE', 'Ulice', 1, NULL, NULL, NULL, 30, 't'),
  (2069, 'NUCHA', 'UCPORI', 'Číslo popisné a orientační', 1, NULL, NULL, NULL, 10, 't'),
  (2070, 'NUCHA', 'UPSC', 'PSČ', 1, NULL, NULL, NULL, 10, 't'),
  (2071, 'NUCHA', 'UMESTO', 'Město', 1, NULL, NULL, NULL, 30, 't'),
  (2072, 'NUCHA', 'USTAT', 'Stát', 1, 'ZEM', NULL, NULL, 3, 't'),
  (2073, 'NUCHA', 'UMOBIL', 'Mobil', 1, NULL, NULL, NULL, 20, 't'),
  (2074, 'NUCHA', 'UDS', 'Datová schránka', 1, NULL, NULL, NULL, 20, 't'),
  (2075, 'NUCHA', '-', 'podklady a odvolání', NULL, NULL, NULL, NULL, NULL, 'T'),
  (2076, 'NUCHA', 'UPODKLADY', 'Dodal podklady', 0, NULL, NULL, NULL, 1, 't'),
  (2077, 'NUCHA', 'UPODKLADYPOZN', 'Poznámka k podkladům', 0, NULL, NULL, NULL, 30, 't'),
  (2078, 'NUCHA', 'UVZDELANI', 'Předchozí vzdělání doloženo', 0, NULL, NULL, NULL, 1, 'T'),
  (2079, 'NUCHA', 'UNELZEPR', 'Nesplnil podmínku přijetí', 0, NULL, NULL, NULL, 1, 't'),
  (2080, 'NUCHA', 'UDUVODNELZEPR', 'Důvod nepřijetí', 0, NULL, NULL, NULL, 30, 't'),
  (2081, 'NUCHA', 'UPREZKUM', 'Podáno odvolání', 0, NULL, NULL, NULL, 1, 't'),
  (2082, 'NUCHA', 'UPDPRIJETI', 'Odvolání přijato na fakultu', 0, NULL, 'D', 'D', 10, 't'),
  (2083, 'NUCHA', 'UPREZKUMPREDAN', 'Odvolání předáno rektorátu', 0, NULL, NULL, NULL, 1, 't'),
  (2084, 'NUCHA', 'UDVPRPREZKUM', 'Datum rozhodnutí po odvolání', 0, NULL, 'D', 'D', 10, 't'),
  (2085, 'NUCHA', 'UVPRDOPLNOVACI', 'Výsledek doplňovacího přijetí', 0, 'VDR', NULL, NULL, 1, 't'),
  (2086, 'NUCHA', 'UDVPRDOPLNOVACI', 'Datum doplňovacího přijetí', 0, NULL, 'D', 'D', 10, 't'),
  (2087, 'NUCHA', '-', 'skupiny a termíny zkoušek', NULL, NULL, NULL, NULL, NULL, 'T'),
  (2088, 'NUCHA', 'UKOM', 'Skupina', 0, NULL, NULL, NULL, 10, 'T'),
  (2089, 'NUCHA', 'UDOD', 'Dodatečné zkoušky', 0, 'DOD', NULL, NULL, 10, 'T'),
  (2090, 'NUCHA', 'UPDAT2', 'Termín 2. písemné zkoušky', 0, NULL, 'D', 'C', 16, 'T'),
  (2091, 'NUCHA', 'UUDAT1', 'Termín ústní zkoušky', 0, NULL, 'D', 'C', 16, 'T'),
  (2092, 'NUCHA', 'UUDAT2', 'Termín 2. ústní zkoušky', 0, NULL, 'D', 'C', 16, 'T'),
  (2093, 'NUCHA', 'UDAT5', 'Termín další zkoušky', 0, NULL, 'D', 'C', 16, 'T'),
  (2094, 'NUCHA', 'UPMIS1', 'Místnost písemné zkoušky', 0, 'MISTN', NULL, NULL, 10, 't'),
  (2095, 'NUCHA', 'UPMIS2', 'Místnost 2. písemné zkoušky', 0, 'MISTN', NULL, NULL, 10, 't'),
  (2096, 'NUCHA', 'UUMIS1', 'Místnost ústní zkoušky', 0, 'MISTN', NULL, NULL, 10, 't'),
  (2097, 'NUCHA', 'UUMIS2', 'Místnost 2. ústní zkoušky', 0, 'MISTN', NULL, NULL, 10, 't'),
  (2098, 'NUCHA', 'UMIS5', 'Místnost další zkoušky', 0, 'MISTN', NULL, NULL, 10, 't'),
  (2099, 'NUCHA', 'UKOMISE3', 'Komise ústní zkoušky', 0, 'KOMUCHA', NULL, NULL, 10, 't'),
  (2100, 'NUCHA', '-', 'střední škola, školitel a rezervy', NULL, NULL, NULL, NULL, NULL, 'T'),
  (2101, 'NUCHA', 'UICO', 'Střední škola', 0, 'ICO', NULL, NULL, 9, 't'),
  (2102, 'NUCHA', 'URMAT', 'Rok maturity', 0, NULL, NULL, 'R', 4, 't'),
  (2103, 'NUCHA', 'UPRS6', 'Průměr maturity', 0, NULL, 'I', 'p', 8, 'T'),
  (2104, 'NUCHA', 'UUCIT', 'Školitel', 0, 'ZAM', NULL, NULL, 10, 't'),
  (2105, 'NUCHA', 'UUREZ1', 'Rezerva 1', 0, 'UREZ1', NULL, NULL, 10, 'T'),
  (2106, 'NUCHA', 'UUREZ2', 'Rezerva 2', 0, 'UREZ2', NULL, NULL, 10, 'T'),
  (2107, 'NUCHA', 'UUREZ3', 'Rezerva 3', 0, 'UREZ3', NULL, NULL, 10, 'T'),
  (2108, 'NUCHA', 'UUREZ4', 'Rezerva 4', 0, 'UREZ4', NULL, NULL, 10, 'T'),
  (2109, 'NUCHA', 'UUREZ5', 'Rezerva 5', 0, 'UREZ5', NULL, NULL, 10, 't'),
  (2110, 'NUCHA', 'UREZTXT1', 'Text 1', 0, NULL, NULL, NULL, 30, 'T'),
  (2111, 'NUCHA', 'UREZTXT2', 'Text 2', 0, NULL, NULL, NULL, 30, 't'),
  (2112, 'NUCHA', 'UREZTXT3', 'Text 3', 0, NULL, NULL, NULL, 30, 'T'),
  (2113, 'NUCHA', '-', 'zápis a poslední změna', NULL, NULL, NULL, NULL, NULL, 'T'),
  (2114, 'NUCHA', 'UPOZN', 'Poznámka', 0, NULL, NULL, NULL, 30, 'T'),
  (2115, 'NUCHA', 'USIGNR', 'Značka referenta', 0, NULL, NULL, NULL, 1, 'T'),
  (2116, 'NUCHA', 'UZAPISU', 'Zájem o zápis', 0, 'ZAPISU', NULL, NULL, 1, 't'),
  (2117, 'NUCHA', 'UZMENAFST', 'Nabídka změny formy studia', 0, 'ZMENAFST', NULL, NULL, 1, 't'),
  (2118, 'NUCHA', 'UDATIMAT', 'Imatrikulace', 0, NULL, 'D', 'C', 16, 't'),
  (2119, 'NUCHA', 'USIDENT', 'ID studia', 0, NULL, 'I', 'i', 8, 't'),
  (2120, 'NUCHA', 'UKDO', 'Změnil', 0, NULL, NULL, NULL, 30, 't'),
  (2121, 'NUCHA', 'UDT', 'Změněno', 0, NULL, 'D', 'C', 16, 't'),
  (2122, 'NUCHA', '-', 'spis', NULL, NULL, NULL, NULL, NULL, 'T'),
  (2123, 'NUCHA', 'USPIS', 'Stav spisu', 0, NULL, NULL, NULL, 1, 't'),
  (2124, 'NUCHA', 'UTISKPRIHL', 'Vytištěná košilka', 0, NULL, NULL, NULL, 1, 't');

-- Appeals: what the rectorate notes on them beyond the basic fields.
INSERT INTO NEW_FIELDS VALUES
  (3028, 'ODVONUCHA', 'UFST', 'Forma studia', 0, 'FST', NULL, NULL, 2, NULL),
  (3029, 'ODVONUCHA', 'UPMAVADY', 'Má vady', 0, NULL, NULL, NULL, 1, NULL),
  (3030, 'ODVONUCHA', 'UPZPETVZETI', 'Zpětvzetí', 0, NULL, NULL, NULL, 1, NULL),
  (3031, 'ODVONUCHA', 'UPIROPOZD', 'Opožděné', 0, NULL, NULL, NULL, 1, NULL),
  (3032, 'ODVONUCHA', 'UPIRNEOPR', 'Nedodání plné moci', 0, NULL, NULL, NULL, 1, NULL),
  (3033, 'ODVONUCHA', 'UPZRUSENOVPR', 'Zrušení rozhodnutí děkana', 0, NULL, NULL, NULL, 1, NULL),
  (3034, 'ODVONUCHA', 'UPPOZNAMKA', 'Poznámka k odvolání', 0, NULL, NULL, NULL, 30, NULL);

-- Examinations.
INSERT INTO NEW_FIELDS VALUES
  (3108, 'ZKOUS', 'ZTYP', 'Typ zkoušky', 0, NULL, NULL, NULL, 2, NULL),
  (3109, 'ZKOUS', 'ZBODY', 'Kredity', 0, NULL, 'I', 'f', 6, NULL),
  (3110, 'ZKOUS', 'ZBODYCELK', 'Kredity celkem', 0, NULL, 'I', 'f', 6, NULL),
  (3111, 'ZKOUS', 'ZPOKUS', 'Počet pokusů', 0, NULL, NULL, NULL, 1, NULL),
  (3112, 'ZKOUS', 'ZVT', 'Platný termín', 0, NULL, NULL, NULL, 1, NULL),
  (3113, 'ZKOUS', 'ZSPLCELK', 'Splněno celkem', 0, 'SPLNIL', NULL, NULL, 1, NULL),
  (3114, 'ZKOUS', 'ZZAPVYSL', 'Zápočet', 0, NULL, NULL, NULL, 1, NULL),
  (3115, 'ZKOUS', 'ZVYSLB', 'Body výsledku', 0, NULL, 'I', 'f', 6, NULL),
  (3116, 'ZKOUS', 'ZVYSLECTS', 'Výsledek ECTS', 0, NULL, NULL, NULL, 1, NULL),
  (3117, 'ZKOUS', 'ZDZAPIS', 'Datum zápisu', 0, NULL, 'D', 'D', 10, NULL),
  (3118, 'ZKOUS', 'ZNSEM', 'Část předmětu', 0, NULL, NULL, NULL, 1, NULL),
  (3119, 'ZKOUS', 'ZMARX', 'Číslo záznamu', 0, NULL, NULL, NULL, 5, NULL),
  (3120, 'ZKOUS', 'ZSIGN', 'Značka', 0, NULL, NULL, NULL, 1, NULL),
  (3121, 'ZKOUS', 'ZSIGNR', 'Opakovaný zápis', 0, NULL, NULL, NULL, 1, NULL),
  (3122, 'ZKOUS', 'ZZACOU', 'Důvod uznání', 0, 'UDUVOD', NULL, NULL, 10, NULL),
  (3123, 'ZKOUS', 'ZPUVDATUM', 'Původní datum uznané zkoušky', 0, NULL, 'D', 'D', 10, NULL),
  (3124, 'ZKOUS', 'ZSKR2', 'Přesunuto do roku', 0, NULL, NULL, 'R', 4, NULL),
  (3125, 'ZKOUS', 'ZKDO', 'Změnil', 0, NULL, NULL, NULL, 30, NULL),
  (3126, 'ZKOUS', 'ZDT', 'Změněno', 0, NULL, 'D', 'C', 16, NULL);

-- Subjects.
INSERT INTO NEW_FIELDS VALUES
  (3207, 'POVINN', 'VPLATIDO', 'Platí do', 0, NULL, NULL, 'R', 4, NULL),
  (3208, 'POVINN', 'PANAZEV', 'Anglický název', 0, NULL, NULL, NULL, 30, NULL),
  (3209, 'POVINN', 'VTYP', 'Způsob zakončení', 0, NULL, NULL, NULL, 2, NULL),
  (3210, 'POVINN', 'VBODY', 'Počet kreditů', 0, NULL, 'I', 'f', 6, NULL),
  (3211, 'POVINN', 'VEBODY', 'Kredity ECTS', 0, NULL, 'I', 'f', 6, NULL),
  (3212, 'POVINN', 'VSEMZAC', 'Začíná v semestru', 0, NULL, NULL, NULL, 1, NULL),
  (3213, 'POVINN', 'VSEMPOC', 'Počet semestrů', 0, NULL, NULL, NULL, 1, NULL),
  (3214, 'POVINN', 'PVYJAZYK', 'Jazyk výuky', 0, 'JAZYK', NULL, NULL, 3, NULL);

-- History of studies and persons.
INSERT INTO NEW_FIELDS VALUES
  (3305, 'HIST', 'HINFO', 'Původní hodnota', 0, NULL, NULL, NULL, 30, NULL),
  (3306, 'HIST', 'HPOZN', 'Poznámka', 0, NULL, NULL, NULL, 30, NULL),
  (3307, 'HIST', 'HROC', 'Ročník', 0, NULL, 'I', 'i', 2, NULL),
  (3308, 'HIST', 'HTRIDA', 'Třída záznamu', 0, NULL, NULL, NULL, 1, NULL),
  (3309, 'HIST', 'HTAB', 'Záznam studia (S) či osoby (O)', 0, NULL, NULL, NULL, 1, NULL),
  (3310, 'HIST', 'HKDO', 'Zapsal', 0, NULL, NULL, NULL, 30, NULL),
  (3311, 'HIST', 'HDT', 'Zapsáno', 0, NULL, 'D', 'C', 16, NULL);

-- Theses.
INSERT INTO NEW_FIELDS VALUES
  (3408, 'DIPL', 'DID', 'ID práce', 0, NULL, 'I', 'i', 8, NULL),
  (3409, 'DIPL', 'DANAZEV', 'Anglický název', 0, NULL, NULL, NULL, 30, NULL),
  (3410, 'DIPL', 'DJAZYK', 'Jazyk práce', 0, 'JAZYK', NULL, NULL, 3, NULL),
  (3411, 'DIPL', 'DOBOR', 'Obor', 0, 'OBOR', NULL, NULL, 20, NULL),
  (3412, 'DIPL', 'DZAMEK', 'Stav zadání', 0, NULL, NULL, NULL, 1, NULL),
  (3413, 'DIPL', 'DUZAVRENO', 'Uzavřeno', 0, NULL, NULL, NULL, 1, NULL),
  (3414, 'DIPL', 'DOBHAJOBA', 'Výsledek obhajoby', 0, NULL, NULL, NULL, 1, NULL),
  (3415, 'DIPL', 'DDPRIHLASEN', 'Datum přihlášení', 0, NULL, 'D', 'D', 10, NULL),
  (3416, 'DIPL', 'DDZADANO', 'Datum zadání', 0, NULL, 'D', 'D', 10, NULL),
  (3417, 'DIPL', 'DDODEVZDANI', 'Datum odevzdání', 0, NULL, 'D', 'D', 10, NULL),
  (3418, 'DIPL', 'DKONZULT1', 'Konzultant', 0, 'ZAM', NULL, NULL, 10, NULL),
  (3419, 'DIPL', 'DKONZULT2', 'Druhý konzultant', 0, 'ZAM', NULL, NULL, 10, NULL),
  (3420, 'DIPL', 'DOPONENT', 'Oponent', 0, 'ZAM', NULL, NULL, 10, NULL),
  (3421, 'DIPL', 'DOPONENT2', 'Druhý oponent', 0, 'ZAM', NULL, NULL, 10, NULL),
  (3422, 'DIPL', 'DEXPORT', 'Archivováno', 0, NULL, NULL, NULL, 1, NULL),
  (3423, 'DIPL', 'DNEDOKONCENIDUVOD', 'Důvod archivace', 0, 'DIPLNEDOK', NULL, NULL, 10, NULL);

-- Fees.
INSERT INTO NEW_FIELDS VALUES
  (3508, 'POPLATKY', 'ID', 'ID poplatku', 0, NULL, 'I', 'i', 8, 't'),
  (3509, 'POPLATKY', 'CASTKA', 'Vyměřená částka', 0, NULL, 'I', 'f', 12, 't'),
  (3510, 'POPLATKY', 'UHRAZENO', 'Uhrazeno', 0, NULL, 'I', 'f', 12, 't'),
  (3511, 'POPLATKY', 'MENA', 'Měna', 0, NULL, NULL, NULL, 3, 't'),
  (3512, 'POPLATKY', 'DUHRAZENO', 'Datum úhrady', 0, NULL, 'D', 'D', 10, 't'),
  (3513, 'POPLATKY', 'SPECSYMB', 'Specifický symbol', 0, NULL, NULL, NULL, 20, 't'),
  (3514, 'POPLATKY', 'CISJED', 'Číslo jednací', 0, NULL, NULL, NULL, 30, 't'),
  (3515, 'POPLATKY', 'ZALOZENA', 'Založeno', 0, NULL, 'D', 'D', 10, 't'),
  (3516, 'POPLATKY', 'VZNIK', 'Datum vzniku', 0, NULL, 'D', 'D', 10, 't'),
  (3517, 'POPLATKY', 'ROZHODNUTI', 'Datum rozhodnutí', 0, NULL, 'D', 'D', 10, 't'),
  (3518, 'POPLATKY', 'DNABYTIPRAVNIMOCI', 'Nabytí právní moci', 0, NULL, 'D', 'D', 10, 'T'),
  (3519, 'POPLATKY', 'PLATNOSTOD', 'Platnost od', 0, NULL, 'D', 'D', 10, 't'),
  (3520, 'POPLATKY', 'PLATNOSTDO', 'Platnost do', 0, NULL, 'D', 'D', 10, 't'),
  (3521, 'POPLATKY', 'SEMESTR', 'Semestr', 0, NULL, NULL, NULL, 1, 't'),
  (3522, 'POPLATKY', 'NASPLATKY', 'Na splátky', 0, NULL, NULL, NULL, 1, 't'),
  (3523, 'POPLATKY', 'PREDANOPRAVNIKUM', 'Předáno právníkům', 0, NULL, NULL, NULL, 1, 'T'),
  (3524, 'POPLATKY', 'POZNAMKA', 'Poznámka', 0, NULL, NULL, NULL, 30, 'T'),
  (3525, 'POPLATKY', 'SP1STAV', 'Stav úhrady', 0, 'SPSTAV', NULL, NULL, 10, 't'),
  (3526, 'POPLATKY', 'SP1VYZVAODES', 'Výzva odeslána', 0, NULL, 'D', 'D', 10, 't'),
  (3527, 'POPLATKY', 'SP1VYZVADORU', 'Výzva doručena', 0, NULL, 'D', 'D', 10, 't'),
  (3528, 'POPLATKY', 'ODPIS', 'Odepsaná pohledávka', 0, NULL, NULL, NULL, 1, 't'),
  (3529, 'POPLATKY', 'NEPLATNA', 'Zrušeno nebo zneplatněno', 0, NULL, 'D', 'D', 10, 't'),
  (3530, 'POPLATKY', 'VRCASTKA', 'Vratka', 0, NULL, 'I', 'f', 12, 't'),
  (3531, 'POPLATKY', 'VRVRACENO', 'Vratka vyplacena', 0, NULL, 'D', 'D', 10, 't'),
  (3605, 'POPREZKUM', 'ROZREKTORA', 'Rozhodnutí', 0, 'ROZHOD', NULL, NULL, 10, 't'),
  (3606, 'POPREZKUM', 'DKSNIZENO', 'Navrhovaná snížená částka', 0, NULL, 'I', 'f', 12, 'T'),
  (3607, 'POPREZKUM', 'DKODLOZENO', 'Navrhované datum splatnosti', 0, NULL, 'D', 'D', 10, 'T'),
  (3608, 'POPREZKUM', 'DKDUVZRUS', 'Navrhovaný důvod zrušení', 0, 'DZRUS', NULL, NULL, 10, 'T');

-- Documents that were delivered.
INSERT INTO NEW_FIELDS VALUES
  (3705, 'DORUCOVANI', 'KDY', 'Vytvořeno', 0, NULL, 'D', 'C', 16, NULL),
  (3706, 'DORUCOVANI', 'DATUMVYPRAVENI', 'Vypraveno', 0, NULL, 'D', 'D', 10, NULL),
  (3707, 'DORUCOVANI', 'DATUMPRECTENI', 'Přečteno', 0, NULL, 'D', 'D', 10, NULL),
  (3708, 'DORUCOVANI', 'DATUMNEDORUCENI', 'Nedoručeno', 0, NULL, 'D', 'D', 10, NULL),
  (3709, 'DORUCOVANI', 'PRAVNIMOC', 'V právní moci', 0, NULL, NULL, NULL, 1, NULL),
  (3710, 'DORUCOVANI', 'DATUMPRAVNIMOCI', 'Datum právní moci', 0, NULL, 'D', 'D', 10, NULL),
  (3711, 'DORUCOVANI', 'DATUMVZDANI', 'Vzdání se odvolání', 0, NULL, 'D', 'D', 10, NULL),
  (3712, 'DORUCOVANI', 'STORNO', 'Stornováno', 0, NULL, NULL, NULL, 1, NULL),
  (3713, 'DORUCOVANI', 'REKTORATNI', 'Písemnost rektorátu', 0, NULL, NULL, NULL, 1, NULL);

-- Attachments.
INSERT INTO NEW_FIELDS VALUES
  (3804, 'UPPRILOHA', 'UPPNAZEVS', 'Název souboru', 0, NULL, NULL, NULL, 30, NULL),
  (3805, 'UPPRILOHA', 'UPPTYPS', 'Typ souboru', 0, NULL, NULL, NULL, 20, NULL),
  (3806, 'UPPRILOHA', 'UPSKR', 'Akademický rok', 0, NULL, NULL, 'R', 4, NULL),
  (3807, 'UPPRILOHA', 'UPDPLATIDO', 'Platí do', 0, NULL, 'D', 'D', 10, NULL),
  (3808, 'UPPRILOHA', 'UPOVERENO', 'Ověření', 0, 'TYPOVERENI', NULL, NULL, 10, NULL),
  (3809, 'UPPRILOHA', 'UPSTORNO', 'Stornováno', 0, NULL, NULL, NULL, 1, NULL),
  (3810, 'UPPRILOHA', 'UPSPSLCJ', 'Číslo jednací', 0, NULL, NULL, NULL, 30, NULL),
  (3811, 'UPPRILOHA', 'UPPOZNAMKA', 'Poznámka', 0, NULL, NULL, NULL, 30, NULL);

-- Requests of students.
INSERT INTO NEW_FIELDS VALUES
  (6001, 'SPREZKUMY', 'ID', 'ID žádosti', 0, NULL, 'I', 'i', 8, NULL),
  (6002, 'SPREZKUMY', 'TYP', 'Typ žádosti', 0, 'PRTYP', NULL, NULL, 10, NULL),
  (6003, 'SPREZKUMY', 'STAV', 'Stav žádosti', 0, 'PRSTAV', NULL, NULL, 2, NULL),
  (6004, 'SPREZKUMY', 'DSTAV', 'Datum stavu', 0, NULL, 'D', 'D', 10, NULL),
  (6005, 'SPREZKUMY', 'OBDRZENO', 'Obdrženo', 0, NULL, 'D', 'D', 10, NULL),
  (6006, 'SPREZKUMY', 'DVYRIZENI', 'Datum vyřízení', 0, NULL, 'D', 'D', 10, NULL),
  (6007, 'SPREZKUMY', 'DNABYTI', 'Nabytí právní moci', 0, NULL, 'D', 'D', 10, NULL),
  (6008, 'SPREZKUMY', 'VYSLEDEKF', 'Výsledek fakulty', 0, 'PRVYSL', NULL, NULL, 1, NULL),
  (6009, 'SPREZKUMY', 'VYSLEDEKR', 'Výsledek rektorátu', 0, 'PRVYSL', NULL, NULL, 1, NULL),
  (6010, 'SPREZKUMY', 'CJFAK', 'Číslo jednací fakulty', 0, NULL, NULL, NULL, 30, NULL),
  (6011, 'SPREZKUMY', 'CJREK', 'Číslo jednací rektorátu', 0, NULL, NULL, NULL, 30, NULL),
  (6012, 'SPREZKUMY', 'SKR', 'Akademický rok', 0, NULL, NULL, 'R', 4, NULL);

-- Conditions of the state examination.
INSERT INTO NEW_FIELDS VALUES
  (6101, 'SZZKOUS', 'POVINN', 'Předmět', 0, NULL, NULL, NULL, 10, NULL),
  (6102, 'SZZKOUS', 'SPLNIL', 'Splněno dne', 0, NULL, 'D', 'D', 10, NULL),
  (6103, 'SZZKOUS', 'TERMINOD', 'Lhůta od', 0, NULL, 'D', 'D', 10, NULL),
  (6104, 'SZZKOUS', 'TERMINDO', 'Lhůta do', 0, NULL, 'D', 'D', 10, NULL),
  (6105, 'SZZKOUS', 'TERMINDOPUV', 'Původní lhůta do', 0, NULL, 'D', 'D', 10, NULL),
  (6106, 'SZZKOUS', 'TYP', 'Způsob vzniku', 0, NULL, NULL, NULL, 10, NULL),
  (6107, 'SZZKOUS', 'VZNIK', 'Datum vzniku', 0, NULL, 'D', 'D', 10, NULL),
  (6108, 'SZZKOUS', 'KDO', 'Změnil', 0, NULL, NULL, NULL, 30, NULL),
  (6109, 'SZZKOUS', 'DT', 'Změněno', 0, NULL, 'D', 'C', 16, NULL);

-- Publications.
INSERT INTO NEW_FIELDS VALUES
  (6201, 'PUBLIKACE', 'PUNAZEVCAST', 'Název publikace', 0, NULL, NULL, NULL, 30, NULL),
  (6202, 'PUBLIKACE', 'PUTYP', 'Typ publikace', 0, 'PUTYP', NULL, NULL, 10, NULL),
  (6203, 'PUBLIKACE', 'PUROKV', 'Rok vydání', 0, NULL, NULL, 'R', 4, NULL),
  (6204, 'PUBLIKACE', 'PUTISK', 'Tisk na dodatek k diplomu', 0, NULL, NULL, NULL, 1, NULL),
  (6205, 'PUBLIKACE', 'PUIDOBD', 'ID v evidenci publikací', 0, NULL, NULL, NULL, 30, NULL),
  (6206, 'PUBLIKACE', 'PUPOR', 'Pořadí', 0, NULL, 'I', 'i', 8, NULL),
  (6207, 'PUBLIKACE', 'PUVYZNAMNEPORADI', 'Pořadí podle významu', 0, NULL, 'I', 'i', 8, NULL);

-- Specific needs. Filters reach them only through the link, which asks for the right to read them.
INSERT INTO NEW_FIELDS VALUES
  (6301, 'ZDRAVOMEZ', 'ZOZDRAVI', 'Druh specifické potřeby', 0, 'ZDRAVI', NULL, NULL, 10, NULL),
  (6302, 'ZDRAVOMEZ', 'ZOSCHVALENO', 'Schváleno', 0, NULL, NULL, NULL, 1, NULL),
  (6303, 'ZDRAVOMEZ', 'ZODPREZKOUSENI', 'Datum přezkoušení', 0, NULL, 'D', 'D', 10, NULL);

-- Preliminary enrolments.
INSERT INTO NEW_FIELDS VALUES
  (6401, 'PZAPIS', 'PZPOVINN', 'Předmět', 0, NULL, NULL, NULL, 10, NULL),
  (6402, 'PZAPIS', 'PZSKR', 'Akademický rok', 0, NULL, NULL, 'R', 4, NULL),
  (6403, 'PZAPIS', 'PZSEMZAC', 'Semestr', 0, 'ZSEM', NULL, NULL, 1, NULL),
  (6404, 'PZAPIS', 'PZVERSE', 'Čeká (1), zpracováno (2)', 0, NULL, NULL, NULL, 1, NULL),
  (6405, 'PZAPIS', 'PZKDO', 'Zapsal', 0, NULL, NULL, NULL, 30, NULL),
  (6406, 'PZAPIS', 'PZDT', 'Zapsáno', 0, NULL, 'D', 'C', 16, NULL);

-- Stays abroad.
INSERT INTO NEW_FIELDS VALUES
  (6501, 'STAZ2STUD', 'SSTAZ', 'Typ stáže', 0, 'STAZ', NULL, NULL, 10, NULL),
  (6502, 'STAZ2STUD', 'SSTAZSTAT', 'Stát stáže', 0, 'ZEM', NULL, NULL, 3, NULL),
  (6503, 'STAZ2STUD', 'ZAHRVS', 'Zahraniční škola', 0, 'ZAHRVS', NULL, NULL, 10, NULL),
  (6504, 'STAZ2STUD', 'ZADOST', 'Stav žádosti', 0, 'ZASTAZ', NULL, NULL, 1, NULL),
  (6505, 'STAZ2STUD', 'DVYJEZD', 'Výjezd', 0, NULL, 'D', 'D', 10, NULL),
  (6506, 'STAZ2STUD', 'DPRIJEZD', 'Návrat', 0, NULL, 'D', 'D', 10, NULL);

-- Fields of study.
INSERT INTO NEW_FIELDS VALUES
  (6601, 'OBOR', 'KOD', 'Kód oboru', 0, NULL, NULL, NULL, 12, NULL),
  (6602, 'OBOR', 'NAZEV', 'Název', 0, NULL, NULL, NULL, 30, NULL),
  (6603, 'OBOR', 'ANAZEV', 'Anglický název', 0, NULL, NULL, NULL, 30, NULL),
  (6604, 'OBOR', 'FAKULTA', 'Fakulta', 0, 'FAK', NULL, NULL, 5, NULL),
  (6605, 'OBOR', 'STUPR', 'Studijní program', 0, NULL, NULL, NULL, 20, NULL),
  (6606, 'OBOR', 'NOBOR1', 'Obor v matrice', 0, NULL, NULL, NULL, 20, NULL),
  (6607, 'OBOR', 'JAZYK', 'Jazyk výuky', 0, NULL, NULL, NULL, 3, NULL),
  (6608, 'OBOR', 'NEPLATNOST', 'Neplatný', 0, NULL, NULL, NULL, 1, NULL);

-- Parameters of fields.
INSERT INTO NEW_FIELDS VALUES
  (6701, 'FDOPARAM', 'FAKULTA', 'Fakulta', 0, 'FAK', NULL, NULL, 5, NULL),
  (6702, 'FDOPARAM', 'DRUH', 'Druh studia', 0, 'DRUH', NULL, NULL, 2, NULL),
  (6703, 'FDOPARAM', 'FST', 'Forma studia', 0, 'FST', NULL, NULL, 2, NULL),
  (6704, 'FDOPARAM', 'OBOR', 'Obor', 0, 'OBOR', NULL, NULL, 20, NULL),
  (6705, 'FDOPARAM', 'SPLATI', 'Platí pro studenty', 0, NULL, NULL, NULL, 1, NULL),
  (6706, 'FDOPARAM', 'UPLATI', 'Platí pro uchazeče', 0, NULL, NULL, NULL, 1, NULL),
  (6707, 'FDOPARAM', 'DELKA', 'Standardní doba (desetiny roku)', 0, NULL, NULL, NULL, 2, NULL),
  (6708, 'FDOPARAM', 'MAXDELKA', 'Maximální doba (desetiny roku)', 0, NULL, NULL, NULL, 3, NULL),
  (6709, 'FDOPARAM', 'MAXROC', 'Poslední ročník', 0, NULL, 'I', 'i', 8, NULL);

-- Received payments.
INSERT INTO NEW_FIELDS VALUES
  (6801, 'FISPRIJ', 'FAKULTA', 'Fakulta', 0, 'FAK', NULL, NULL, 5, NULL),
  (6802, 'FISPRIJ', 'PRIPSANO', 'Připsáno', 0, NULL, 'D', 'D', 10, NULL),
  (6803, 'FISPRIJ', 'decode(ZNAMENKO,''-'',-abs(CASTKA),CASTKA)', 'Částka', 0, NULL, 'I', 'f', 12, NULL),
  (6804, 'FISPRIJ', 'VAR_SMB', 'Variabilní symbol', 0, NULL, NULL, NULL, 10, NULL),
  (6805, 'FISPRIJ', 'SPEC_SMB', 'Specifický symbol', 0, NULL, NULL, NULL, 10, NULL),
  (6806, 'FISPRIJ', 'NAZEV_UCTU', 'Plátce', 0, NULL, NULL, NULL, 30, NULL),
  (6807, 'FISPRIJ', 'CISLO_UCTU', 'Účet plátce', 0, NULL, NULL, NULL, 30, NULL),
  (6808, 'FISPRIJ', 'CASTKA_MENA', 'Měna', 0, NULL, NULL, NULL, 3, NULL);

-- The state register.
INSERT INTO NEW_FIELDS VALUES
  (6901, 'MATRIKA', 'SIDENT', 'ID studia', 0, NULL, 'I', 'i', 8, NULL),
  (6902, 'MATRIKA', 'MFAK', 'Fakulta', 0, 'FAK', NULL, NULL, 5, NULL);

INSERT INTO FF (BCISLO, TYP, VSELE, CISLO, NAZEV, NADPIS, SQL, GRUPA, NUMNAME, DTYP, T, DELKA, HUSED, FUSED, RUSED,
  SHOWAL, IUSED, SHOWV, DBFNADPIS)
SELECT BCISLO, 'P', VSELE, 10000 + BCISLO, NAZEV, NAZEV, SQL, GRUPA, NUMNAME, DTYP, T, DELKA, HUSED, 'T', 'T',
  IIF(T IS NULL, NULL, 'T'), IIF(SQL = '-', NULL, 'T'), IIF(SQL = '-', NULL, 'T'),
  IIF(SQL LIKE 'decode(%', 'CASTKA', NULLIF(SQL, '-'))
FROM NEW_FIELDS;
DROP TABLE NEW_FIELDS;

-- Studies with a request for review have the fields of all studies. An expression that names STUD does not fit there.
INSERT INTO FF (BCISLO, TYP, VSELE, CISLO, NAZEV, NADPIS, SQL, GRUPA, NUMNAME, DTYP, T, DELKA, FUSED, RUSED, SHOWAL,
  IUSED, SHOWV, DBFNADPIS, TRANSLIT)
SELECT 6000 + BCISLO, TYP, 'ODVOSTUD', CISLO, NAZEV, NADPIS, SQL, GRUPA, NUMNAME, DTYP, T, DELKA, FUSED, RUSED, SHOWAL,
  IUSED, SHOWV, DBFNADPIS, TRANSLIT
FROM FF WHERE VSELE = 'STUD' AND BCISLO BETWEEN 1001 AND 1999 AND SQL NOT LIKE '%STUD.%';

INSERT INTO FF (BCISLO, TYP, VSELE, CISLO, NAZEV, DBFNADPIS, DTYP, T, FUSED, SQL) VALUES
  (5015, 'P', 'STUD', '9515', 'Žádosti - počet záznamů', 'SPREZKUMY', 'V', 'i', 'T',
   'select count(*) from SPREZKUMY where SPREZKUMY.IDENT = SIDENT and SPREZKUMY.STAV is not null and "@SPREZKUMY"'),
  (5016, 'P', 'STUD', '9516', 'Podmínky SZ - počet záznamů', 'SZZKOUS', 'V', 'i', 'T',
   'select count(*) from SZZKOUS where SZZKOUS.SID = SIDENT and "@SZZKOUS"'),
  (5017, 'P', 'STUD', '9517', 'Publikace - počet záznamů', 'PUBLIKACE', 'V', 'i', 'T',
   'select count(*) from PUBLIKACE where PUBLIKACE.PUSIDENT = SIDENT and "@PUBLIKACE"'),
  (5018, 'P', 'STUD', '9518', 'Specifické potřeby - počet záznamů', 'ZDRAVOMEZ', 'V', 'i', 'T',
   'select count(*) from ZDRAVOMEZ where ZDRAVOMEZ.ZOSIDENT = SIDENT and "@ZDRAVOMEZ"'),
  (5019, 'P', 'STUD', '9519', 'Předběžné zápisy - počet záznamů', 'PZAPIS', 'V', 'i', 'T',
   'select count(*) from PZAPIS where PZAPIS.PZSIDENT = SIDENT and "@PZAPIS"'),
  (5020, 'P', 'STUD', '9530', 'Stáže - počet záznamů', 'STAZ2STUD', 'V', 'i', 'T',
   'select count(*) from STAZ2STUD where STAZ2STUD.SIDENT = STUD.SIDENT and "@STAZ2STUD"');

INSERT INTO FF (BCISLO, TYP, VSELE, CISLO, NAZEV, SQL, KODY) VALUES
  (310, 'I', 'STUD', '10310', 'ročník, příjmení', '-', '7;2;95'),
  (311, 'I', 'STUD', '10311', 'druh, forma, ročník, příjmení', '-', '99;4;7;2;95'),
  (312, 'I', 'STUD', '10312', 'studijní program, ročník, příjmení', '-', '16;7;2;95'),
  (313, 'I', 'STUD', '10313', 'ročník, studijní skupina, příjmení', '-', '7;17;2;95'),
  (314, 'I', 'STUD', '10314', 'stav, příjmení', '-', '21;2;95'),
  (315, 'I', 'STUD', '10315', 'referent, příjmení', '-', '101;2;95'),
  (316, 'I', 'STUD', '10316', 'rodné číslo', '-', '3'),
  (317, 'I', 'ODVOSTUD', '10317', 'příjmení a jméno', '-', '2;95;3'),
  (318, 'I', 'ZKOUS', '10318', 'rok, semestr, předmět', '-', '2;3;1'),
  (319, 'I', 'ZKOUS', '10319', 'předmět, rok', '-', '1;2;3'),
  (320, 'I', 'ZKOUS', '10320', 'datum', '-', '5;1'),
  (321, 'I', 'HIST', '10321', 'datum', '-', '3;1'),
  (322, 'I', 'DIPL', '10322', 'rok, název', '-', '7;1'),
  (323, 'I', 'POPLATKY', '10323', 'splatnost', '-', '4;1'),
  (324, 'I', 'SPREZKUMY', '10324', 'datum obdržení', '-', '16005;16001'),
  (325, 'I', 'SZZKOUS', '10325', 'lhůta, předmět', '-', '16104;16101'),
  (326, 'I', 'PUBLIKACE', '10326', 'rok, název', '-', '16203;16201'),
  (327, 'I', 'UPPRILOHA', '10327', 'typ, datum vložení', '-', '1;2'),
  (328, 'I', 'NUCHA', '10328', 'obor, pořadí', '-', '13;12034;2;381'),
  (329, 'I', 'NUCHA', '10329', 'obor, příjmení', '-', '13;2;381'),
  (330, 'I', 'NUCHA', '10330', 'termín písemné zkoušky, příjmení', '-', '27;2;381');
UPDATE FF SET NADPIS = NAZEV WHERE BCISLO BETWEEN 310 AND 349 OR BCISLO BETWEEN 5015 AND 5029;
