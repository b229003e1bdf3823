-- A statistic such as study offices define for themselves.
INSERT INTO HLAHOV (HLID, NAZEV, FILTRSH) VALUES (1, 'Studující podle druhu studia', 'SSTAV in ("D", "O", "R", "S", "V")');
INSERT INTO HOVADINY (HLID, RADKA, ETAPA, TEXT, FILTRH, VYRAZ, FONTTEXT) VALUES
  (1, 10, NULL, '#TIT', NULL, NULL, 'Arial                            14B   '),
  (1, 20, 1, '  bakalářské studium', 'SDRUH = "B"', NULL, NULL),
  (1, 30, 1, '  magisterské a navazující studium', 'SDRUH in ("M", "N")', NULL, NULL),
  (1, 40, 1, '  doktorské studium', 'SDRUH = "D"', NULL, NULL),
  (1, 50, 2, 'Celkem', NULL, 'R20 + R30 + R40', 'Arial                            10B   '),
  (1, 60, 2, 'Podíl doktorandů v %', NULL, 'R40 * 100 / R50', NULL);
