-- Blocks outside the plans, subjects of other schools, and a practice with its stages.

INSERT INTO BLOK (BFAK, BNAZEV, BDRUH, BFST, BROC, BOBOR, BMEMO, BKDO, BDT)
SELECT b.BFAK, o.NAZEV || ', ' || b.BROC || '. ročník, ' || IIF(b.BSEM = '1', 'zima', 'léto'), l.DRUH, 'D', b.BROC, l.OBOR, b.BMEMO,
  'REFERENT', (SELECT DEN || ' 00:00:00' FROM TODAY)
FROM BLOK b JOIN PLANY l ON l.KOD = b.BPLAN JOIN OBOR o ON o.KOD = l.OBOR
WHERE b.BBLOK = 'A' AND b.BROC = '1' AND l.DRUH = 'B'
GROUP BY b.BID;

INSERT INTO POVINN (POVINN, VPLATIOD, VPLATIDO, PFAKULTA, PNAZEV, PANAZEV, PSKUPINA, PVYJAZYK, VTYP, VSEMZAC, VSEMPOC, PVYUCOVAN,
  VBODY, VEBODY, V1BODY, V1EBODY, VROZSAHPR1, VROZSAHCV1, PSTAT, PPROFAK, PATRPRIDBODY, PLZEOPAKOVAT, VPLATNA, PKDO, PDT)
SELECT 'X9000000' || column1, '1348', '9999', '90000', column2, column3, 'C', 'ENG', 'K', '3', '1', 'V', 5, 5, 5, 5, '2', '2', column4, column5,
  'N', 'T', 'T', 'REFERENT', DEN || ' 00:00:00'
FROM TODAY, (VALUES (1, 'Distribuované systémy', 'Distributed Systems', '276', 'Technische Hochschule Altenbrück'),
  (2, 'Dějiny střední Evropy', 'History of Central Europe', '703', 'Univerzita v Hornom Brode'));

INSERT INTO POVINN (POVINN, VPLATIOD, VPLATIDO, PFAKULTA, PNAZEV, PANAZEV, PVYJAZYK, VTYP, VSEMZAC, VSEMPOC, PVYUCOVAN, VBODY, VEBODY,
  V1BODY, V1EBODY, PSTAT, PGARANT, VMAPRAXI, VPLATNA)
VALUES ('PRAXE1', '1348', '9999', '90010', 'Odborná praxe', 'Practical Training', 'CZE', 'Z', '2', '1', 'V', 4, 4, 4, 4, '203', 'BIO', 'T', 'T');
INSERT INTO PXETAPA (KOD, NAZEV, ANAZEV, PEGARANT) VALUES
  ('2', 'práce v laboratoři', 'laboratory work', 'BIO'), ('3', 'terénní výzkum', 'field research', 'BIO'),
  ('4', 'závěrečná zpráva', 'final report', 'BIO');
INSERT INTO PXEPOV (PPPOVINN, PPPLATIOD, PPETAPA) VALUES ('PRAXE1', '2020', '1'), ('PRAXE1', '2020', '2');
