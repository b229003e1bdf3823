-- Mail templates. The programs fill the tags in angle brackets; each office may reword its own copy.

INSERT INTO WTEMPLATE_MAIL (APLIKACE, MAIL, FAKULTA, SUBJECT, TEXT) VALUES
  -- Applicants
  ('prijimacky', 'zmena_1', '90000', 'Přihláška byla zaregistrována',
   'Vaše přihláška č. <id_prihl> (<obor>) byla zaregistrována. Poplatek <castka> <mena> uhraďte na účet <ucet>/<banka>, variabilní symbol <varsymb>, specifický symbol <specsymb>. Pokud jste ho už zaplatil/a, znovu ho neplaťte.'),
  ('prijimacky', 'zmena_2', '90000', 'Přihláška byla zaplacena',
   'poplatek za Vaši přihlášku č. <id_prihl> (<obor>) jsme přijali.'),
  ('prijimacky', 'zmena_3', '90000', 'Poplatek za přihlášku byl uhrazen',
   'poplatek za Vaši přihlášku č. <id_prihl> (<obor>) jsme přijali dodatečně.'),
  ('prijimacky', 'zmena_4', '90000', 'Přihláška byla zaregistrována bez poplatku',
   'Vaše přihláška č. <id_prihl> (<obor>) byla zaregistrována. Poplatek se za ni neplatí.'),
  ('prijimacky', 'login_tevor', '90000', 'Přístup k přihlášce',
   'svou přihlášku najdete na adrese <pitevorurl>. Přihlaste se loginem <login>.'),
  ('prijimacky', 'login_ucha', '90000', 'Přístup k přihlášce',
   'svou přihlášku najdete na adrese <pitevorurl>. Přihlaste se e-mailem <email>.'),
  ('prijimacky', 'reg_ucha', '90000', 'Přístup k přihlášce',
   'svou přihlášku najdete na adrese <pitevorurl>. Zaregistrujte se tam e-mailem <email> a číslem osoby <oident>.'),
  ('prijimacky', 'nesoulad_osobnich_udaju', '90000', 'Osobní údaje v přihlášce č. <id_prihl>',
   've Vaší přihlášce (<popis_studia>) se od naší evidence liší tyto údaje: <os_udaje>. Pokud se změnily, doložte nám prosím změnu.

These details of your application (<popis_studia_en>) differ from our records: <os_udaje_en>. If they have changed, please send us a proof.'),
  ('prijimacky', 'odhlaseni_akce_ucha', '90000', 'Odhlášení z termínu',
   'byl/a jste odhlášen/a z termínu <trm_cas> akce <nazev_akce>. Vyberte si prosím jiný termín.'),
  ('prijimacky', 'zmena_akce_ucha', '90000', 'Změna termínu',
   'změnil se termín akce <nazev_akce>, na kterou jste přihlášen/a. Nový termín je <trm_cas>.'),
  ('uchazec', 'zmena_souhlasu_ucha', '90000', 'Změna souhlasu',
   'u souhlasu "<typ_souhlasu>" nyní evidujeme stav "<stav_novy>" (dříve "<stav_puvodni>").'),
  ('uchazec', 'chybna_DS_ucha', '90000', 'Chybná datová schránka v přihlášce č. <uwebid>',
   'datovou schránku <uds>, kterou jste uvedl/a v přihlášce (<fakulta>, <obor>), nemůžeme použít. Své údaje si zkontrolujte zde: <url>

We cannot use the data box <uds> given in your application (<fakulta_en>, <obor_en>). Please check your details: <url_en>'),
  ('uchazec', 'zamitnuta_povinna_priloha', '90000', 'Zamítnutá povinná příloha přihlášky č. <uwebid>',
   'povinnou přílohu "<typ>" (soubor <soubor>) jsme nemohli přijmout. Nahrajte ji prosím znovu.

We could not accept the compulsory attachment "<typ_en>" (file <soubor>). Please upload it again.'),
  ('uchazec', 'zamitnuta_priloha_ucha', '90000', 'Zamítnutá příloha',
   'přílohu "<typ_nazev>" Vaší přihlášky jsme nemohli přijmout. Nahrajte ji prosím znovu.'),
  ('uchazec', 'nedorucena_zasilka_ucha', '90000', 'Nedoručená zásilka',
   'nepodařilo se Vám doručit zásilku: <text>. Od <duloz> je uložena zde: <muloz>.'),
  ('uchazec', 'evidence_rodic_ucha', '90000', 'Uznaná doba rodičovství',
   'zaevidovali jsme Vaši uznanou dobu rodičovství od <od_kdy> do <do_kdy>.'),
  ('uchazec', 'pisemnost_zpracovani', '90000', 'Podání <cj> bylo zpracováno',
   'Vaše podání (<pisemnost>) jsme dne <datum> zpracovali pod číslem jednacím <cj>.'),
  ('uchazec', 'schvaleny_DZ_ucha', '90000', 'Žádost o distanční zápis byla schválena',
   'schválili jsme Vaši žádost o distanční zápis do studia (<ufak_nazev>, <uobor_nazev>).'),

  -- Students
  ('student', 'zmena_souhlasu_stud', '90000', 'Změna souhlasu',
   'u souhlasu "<typ_souhlasu>" nyní evidujeme stav "<stav_novy>" (dříve "<stav_puvodni>").'),
  ('student', 'zamitnuta_priloha_stud', '90000', 'Zamítnutá příloha',
   'Vaši přílohu "<typ_nazev>" jsme nemohli přijmout. Nahrajte ji prosím znovu.'),
  ('student', 'stud_sstav_abs', '90000', 'Absolvování studia',
   'úspěšně jste ukončil/a studium (<druh>, <fst>, <obor>). Blahopřejeme.

You have completed your studies (<druh_en>, <fst_en>, <obor_en>). Congratulations.'),
  ('student', 'stud_prezkumy', '90000', 'Vaše žádost byla přijata',
   'Vaši žádost (<typ>) jsme dne <obdrzeno> přijali k vyřízení.

Your request (<typ_en>) was received on <obdrzeno>.'),
  ('student', 'stud_sstav_postup', '90000', 'Kontrola pro postup do dalšího roku studia',
   'u Vašeho studia (<druh>, <fst>, <obor_kod> - <obor_nazev>) jsme provedli kontrolu pro postup do dalšího roku. Její výsledek najdete ve studijním systému.

We have checked whether you may advance to the next year of your studies (<obor_nazev_en>). You will find the result in the study system.'),
  ('student', 'prevod_nova_akreditace', '90000', 'Převod studia do nově akreditovaného programu',
   'ke dni <datum> bylo Vaše studium převedeno do nově akreditovaného programu <program> (<popis_studia>, ID studia <sident>).

On <datum> your studies were transferred to the newly accredited programme <program_en> (<popis_studia_en>).'),
  ('student', 'e_kontrola_sz', '90000', 'Kontrola před státní zkouškou',
   'při kontrole před státní zkouškou <predmet> <pnazev> jsme zjistili, že Vaše studium (<obor>) dosud nesplňuje všechny podmínky. Obraťte se prosím na nás.

Your studies (<obor_en>) do not yet meet all conditions of the state examination <predmet> <panazev>. Please contact us.'),
  ('student', 'stud_vyzva_uznani_rigo', '90000', 'Žádost o uznání práce',
   'v přihlášce jste uvedl/a: <typ_prace>. Podejte prosím žádost o uznání práce. <odkaz><popis_papir>'),
  ('student', 'stud_prace_verejna_pozv', '90000', 'Pozvánka na obhajobu byla zveřejněna',
   'zveřejnili jsme pozvánku na obhajobu Vaší práce <nazev> (<typ_prace>), která se koná <dat_obhaj>.'),
  ('student', 'nedorucena_zasilka_stud', '90000', 'Nedoručená zásilka',
   'nepodařilo se Vám doručit zásilku: <text>. Od <duloz> je uložena zde: <muloz>.'),
  ('student', 'evidence_rodic', '90000', 'Uznaná doba rodičovství',
   'zaevidovali jsme Vaši uznanou dobu rodičovství od <od_kdy> do <do_kdy>.'),
  ('student', 'pisemnost_zpracovani', '90000', 'Podání <cj> bylo zpracováno',
   'Vaše podání (<pisemnost>) jsme dne <datum> zpracovali pod číslem jednacím <cj>.'),
  ('term_st2', 'odhlaseni_akce', '90000', 'Odhlášení z termínu',
   'byl/a jste odhlášen/a z termínu <trm_cas> akce <nazev_akce>. Vyberte si prosím jiný termín.'),
  ('term_st2', 'zmena_akce', '90000', 'Změna termínu',
   'změnil se termín akce <nazev_akce>, na kterou jste přihlášen/a. Nový termín je <trm_cas>.'),
  ('zkous_st', 'zkous_kopie_uznanych', '90000', 'Uznané předměty',
   'do Vašeho studia <studium> jsme zapsali tyto uznané předměty:

<uznane_zkousky>'),
  ('staze_uc', 'prevzeti_staze', '90000', 'Převzetí stáže studijním oddělením',
   'převzali jsme návrh č. <id> na výjezd na stáž. Student: <student>.'),
  ('stev', 'zaslani_pisemnosti_spsl', '90000', 'Písemnost <cj>',
   'vydali jsme pro Vás písemnost "<typ>" pod číslem jednacím <cj>. Najdete ji v příloze.

We have issued the document "<typ_en>" for you. You will find it attached.'),
  ('stev', 'login_cas_novy', '90000', 'Nový login',
   'byl Vám přidělen nový login do studijního systému.'),

  -- Staff
  ('student', 'osobni_udaje', '90000', 'Změna osobních údajů: <prijmeni> <jmeno>',
   'dne <datum_zmeny> změnil/a <kdo> (<uzivatel>, <fakulta>) osobní údaje osoby <prijmeni> <jmeno> (ID osoby <id_osoby>, číslo osoby <centr_id_osoby>), jejíž studium nebo přihlášku vedete.

<zmeny>'),
  ('student', 'vizova_povinnost', '90000', 'Změna stavu studia cizince s vízovou povinností',
   'ke dni <datum> se změnil stav studia cizince s vízovou povinností.

Student: <jmeno>
Občanství: <obcanstvi>
Studium: <sident>, <fakulta>, <druh>, <fst>, <obor>
Nový stav: <sstav>'),
  ('ryn_uziv', 'role_neplatne_cas_heslo', '90000', 'Přihlášení do aplikace Tevor',
   'Vaše heslo v centrální autentizační službě není platné. Nastavte si prosím nové a pak se přihlaste na adrese <tevor_url> loginem <login> nebo číslem osoby <oidos>.');

INSERT INTO WMAIL (MID, MMODUL, MMAIL)
SELECT ROW_NUMBER() OVER (ORDER BY ROWID), APLIKACE, MAIL FROM WTEMPLATE_MAIL;

-- Every faculty gets its own copies, and every mail the greeting and the signature of its office.
INSERT INTO WTEMPLATE_MAIL (APLIKACE, MAIL, FAKULTA, SUBJECT, TEXT)
SELECT w.APLIKACE, w.MAIL, f.KOD, w.SUBJECT, w.TEXT FROM WTEMPLATE_MAIL w, FAK f WHERE f.KOD <> '90000';

UPDATE WTEMPLATE_MAIL SET TEXT = 'Dobrý den,

' || TEXT || '

Studijní oddělení
' || (SELECT NAZEV FROM FAK WHERE KOD = FAKULTA);

-- How a thesis is recognised where no request form on the web exists for it: the end of stud_vyzva_uznani_rigo.
INSERT INTO WLANG (LMODUL, LNAME, LFAK, LDEF_CS)
SELECT 'prezkumy_st', 'warn.sablona', KOD, 'Podává se písemně na studijním oddělení.' FROM FAK;
