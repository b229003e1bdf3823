-- How bulk filling checks the columns for which "a code, or nothing" does not say enough (bulk_fill_row_checks.h).

UPDATE FF SET T = t.column2, HUSED = 'T'
FROM (VALUES ('SFINANCE', 'G'), ('SPLAN', 'P'), ('SSPEC', 'S'), ('SVYOBEC', 'F'), ('SOBC', 'G'), ('SOBCQ', 'F'), ('STRVCR', 'H'),
  ('SKRUH', 'I'), ('SNKRUH', 'I'), ('SSTIP', 'L'), ('UVZDELANI', 'J')) t
WHERE TYP = 'P' AND VSELE IN ('STUD', 'NUCHA') AND SQL = t.column1;
