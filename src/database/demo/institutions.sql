-- The university as the business register knows it, and a request whose form names an institution that is new.
UPDATE VYSKOLA SET ICO = '90000001', ADRESA = 'Školní ' || CASE KOD WHEN '90000' THEN 1 WHEN '90010' THEN 2 ELSE 3 END || ', Zkušebov'
 WHERE KOD IN ('90000', '90010', '90020');
UPDATE INSTITUCE SET TYP = 'I' WHERE KOD = 'I1';

CREATE TEMP TABLE INSTITUTION_FORM AS
SELECT column1 N, column2 KOD, column3 HODNOTA, (SELECT MIN(ID) FROM SPREZKUMY WHERE IDENT > 0) ZADOST
  FROM (VALUES (901, 'vyberInstituci', 'VÚZ'), (902, 'text8', '90000052'), (903, 'text200', 'Výzkumný ústav zkušební'),
               (904, 'textarea', 'Ústavní 12, Zkušebov'));
INSERT INTO SPREZFORM_PRVKY (ID, SABLONA, KOD) SELECT N, ZADOST, KOD FROM INSTITUTION_FORM;
INSERT INTO SPREZFORM_HODN (PRVEK, ZADOST, HODNOTA) SELECT N, ZADOST, HODNOTA FROM INSTITUTION_FORM;
