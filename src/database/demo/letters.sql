-- Text templates that ask for values, also in English.

UPDATE TISKSABLONA SET POPISEK = 'text_urad:Pro úřad
area_poznamka:Doplňující sdělení
inum_ZEM__zeme:Země pobytu
arr_ucel:[V|prodloužení víza|extension of a visa;P|povolení k pobytu|residence permit] Účel
arrm_prilohy:[Z|výpis známek|transcript;U|potvrzení o ubytování|accommodation;S|potvrzení o stipendiu|scholarship] Přílohy'
 WHERE TYP = '14';

UPDATE TISKSABLONA SET POPISEK = 'area_oduvodneni:Odůvodnění' WHERE TYP IN ('11', '12', '13', '15', '17');

INSERT INTO TISKSABLONA (ID, TYP, FAKULTA, JAZYK, VEREJNA, TEXT, POPISEK)
SELECT 100 + s.ID, s.TYP, s.FAKULTA, 'ENG', 'A', '<p>' || t.ANAZEV || '</p>', s.POPISEK
  FROM TISKSABLONA s, TISKTYP t WHERE t.KOD = s.TYP AND s.JAZYK = 'CZE';
