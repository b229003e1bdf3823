-- Why DIPLARCHFIN refuses an action (E) or wants it confirmed (W). No control agent runs them.
INSERT INTO KOA_DEFINICE (ID, NAZEV, INFO, INFO_EN, STAV, TYP, PRISTARTU, ENTITA, IDENTIFIKATOR)
SELECT column1, column3, column3, column4, 'O', column2, 'N', 'DIPL', 'DID' FROM (VALUES
  (701, 'E', 'Práce je již archivována nebo finalizována.', 'The thesis is archived or finalised already.'),
  (702, 'E', 'Práce nemá řešitele.', 'The thesis has no student.'),
  (703, 'E', 'Obhájenou práci nelze archivovat, lze ji jen finalizovat.', 'A defended thesis can only be finalised.'),
  (704, 'E', 'Práce není archivována.', 'The thesis is not archived.'),
  (705, 'E', 'Práce není finalizována.', 'The thesis is not finalised.'),
  (711, 'W', 'Student již práci odevzdal.', 'The student has handed the thesis in.'),
  (712, 'W', 'U práce není zapsán výsledek obhajoby.', 'The thesis has no result of its defence.'),
  (713, 'W', 'U práce je neposouzená žádost.', 'A request about the thesis has not been decided.'),
  (714, 'W', 'Student má jinou nearchivovanou závěrečnou práci.', 'The student has another final thesis.'));
