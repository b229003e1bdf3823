-- Rules that always hold. Each query returns the rows that contradict themselves, beginning with the column that names
-- them; the line above it gives the rule's name and says what is wrong. `workshop consistency DATABASE` runs them, and so
-- do the tests after the programs' work. Oracle's SQL, for both engines.
--
-- Rules that the programs still break are left out of the tests and of ./dev office. Whoever mends the fault strikes its
-- line.

-- ---- studies: the present state

-- state-without-day: A study has a state, but not the day from which it holds.
select SIDENT, SSTAV
  from STUDIUM
 where SSTAV is not null and SDSTAV is null;

-- state-ends-before-it-begins: The state of a study ends before it begins.
select SIDENT, SSTAV, SDSTAV, SDOSTAV
  from STUDIUM
 where SDOSTAV < SDSTAV;

-- state-reason: An interrupted study lacks its reason, or another one has it; likewise the reason why a study ended.
select SIDENT, SSTAV, SPSTAV, SZSTAV
  from STUDIUM
 where decode(SSTAV, 'P', 1, 0) <> nvl2(SPSTAV, 1, 0) or decode(SSTAV, 'Z', 1, 0) <> nvl2(SZSTAV, 1, 0);

-- interruption-without-end: An interruption or a stay abroad has no end.
select SIDENT, SSTAV, SDSTAV
  from STUDIUM
 where SSTAV in ('P', 'V') and SDOSTAV is null;

-- state-year: The academic year of a running study is over before its state begins.
select SIDENT, SSTAV, SDSTAV, SSKR
  from STUDIUM
 where SSTAV in ('S', 'O', 'R', 'D', 'V', 'P') and SSKR < to_char(SDSTAV - 243, 'YYYY');

-- ended-study-goes-on: A study has ended, and its state still has an end or a state that follows.
select SIDENT, SSTAV, SDOSTAV, SNSTAV, SDNSTAV
  from STUDIUM
 where SSTAV in ('A', 'Z') and (SDOSTAV is not null or SNSTAV is not null or SDNSTAV is not null);

-- ended-without-name: A study has ended, and the student's name of that day was not kept.
select SIDENT, SSTAV, SDSTAV
  from STUDIUM
 where SSTAV in ('A', 'Z') and SARCPRIJMENI is null;

-- stay-without-stay: A study names a kind of stay abroad, but nobody is or goes on one.
select SIDENT, SSTAV, SSTAZ, SFINANCE
  from STUDIUM
 where SSTAZ is not null and SSTAV <> 'V' and nvl(SNSTAV, '-') <> 'V' and nvl(SFINANCE, '-') <> '11';

-- enrolled-while-interrupted: A study is interrupted, and the student enrolled later. For the next year he may.
select SIDENT, SDSTAV, SDOSTAV, SDZAPIS, SDZAPIS2
  from STUDIUM
 where SSTAV = 'P' and (SDZAPIS > SDSTAV or SDZAPIS2 > SDSTAV);

-- graduate-marks: A study has a diploma or another mark of a graduate, and the student has not graduated.
select SIDENT, SSTAV, SCVYSL, SDIPL, SDIPLM, SDDIPLPREDAN, SABSPRUM, SARCPRIJMENI
  from STUDIUM
 where nvl(SSTAV, '-') <> 'A'
   and (SCVYSL is not null or (SDIPL is not null and SCVYSLSZ is null) or SDIPLM is not null or SDDIPLPREDAN <= sysdate
        or SABSPRUM is not null or (SARCPRIJMENI is not null and nvl(SSTAV, '-') <> 'Z'));

-- graduate-without-result: A graduate has no result of the state examination, or a failed one.
select SIDENT, SCVYSLSZ, SCVYSL
  from STUDIUM
 where SSTAV = 'A' and (SCVYSLSZ is null or SCVYSLSZ in ('4', 'F', '-', '='));

-- graduate-without-examination: A graduate of a degree has passed no state examination.
select SIDENT, SDRUH
  from STUDIUM
 where SSTAV = 'A' and SDRUH in ('B', 'M', 'N', 'D')
   and not exists (select 1 from ZKOUS
                    where ZIDENT = SIDENT and ZSPLSEM in ('S', 'U')
                      and substr(ZTYP, 1, 1) in ('1', '2', '3', '4', '5', 'S'));

-- graduate-without-thesis: A graduate of a degree has defended no thesis.
select SIDENT, SDRUH
  from STUDIUM
 where SSTAV = 'A' and SDRUH in ('B', 'M', 'N', 'D')
   and not exists (select 1 from DIPL where DIDENT = SIDENT and (DDUSPECH is not null or DDOBHAJOBA is not null));

-- diploma-number-twice: Two studies have one number of a diploma.
select min(SIDENT) SIDENT, max(SIDENT) OTHER, SDIPL
  from STUDIUM
 where SDIPL is not null
 group by SDIPL
having count(*) > 1;

-- ---- studies: the next state

-- next-state-does-not-follow: The next state of a study has no day, or does not follow the present one.
select SIDENT, SSTAV, SDSTAV, SNSTAV, SDNSTAV
  from STUDIUM
 where SNSTAV is not null
   and (SDNSTAV is null or SDNSTAV <= SDSTAV);

-- next-state-remains: A study has no next state, but remains of one.
select SIDENT, SDNSTAV, SDONSTAV, SNROC, SNPSTAV, SNZSTAV, SNKRUH, SPONSTAV
  from STUDIUM
 where SNSTAV is null
   and (SDNSTAV is not null or SDONSTAV is not null or SNROC is not null or SNPSTAV is not null
        or SNZSTAV is not null or SNKRUH is not null or SPONSTAV is not null);

-- next-state-reason: The next state of a study lacks its reason, or has one that does not belong to it.
select SIDENT, SNSTAV, SNPSTAV, SNZSTAV
  from STUDIUM
 where decode(SNSTAV, 'P', 1, 0) <> nvl2(SNPSTAV, 1, 0) or decode(SNSTAV, 'Z', 1, 0) <> nvl2(SNZSTAV, 1, 0);

-- planned-state: A planned state belongs to an ended study, or lies before the present state.
select BSIDENT, BSTAV, BSTAVOD, SSTAV, SDSTAV
  from BUDSSTAV join STUDIUM on SIDENT = BSIDENT
 where BSTAVOD > sysdate and (SSTAV in ('A', 'Z') or BSTAVOD <= SDSTAV or BSTAVKONTR <> SSTAV);

-- ---- studies: the history

-- history-after-present: A former state of a study begins on the day of the present one, or later.
select HIDENT, HID, HPODTYP, HDATUM, SSTAV, SDSTAV
  from HIST join STUDIUM on SIDENT = HIDENT
 where HTAB = 'S' and HTYP = 'S' and nvl(HTRIDA, '0') < '7' and HDATUM >= SDSTAV;

-- history-day-twice: Two former states of a study begin on one day.
select HIDENT, HDATUM, min(HID) HID, max(HID) OTHER
  from HIST
 where HTAB = 'S' and HTYP = 'S' and nvl(HTRIDA, '0') < '7'
 group by HIDENT, HDATUM
having count(*) > 1;

-- history-before-enrolment: A former state of a study begins before the enrolment into the programme.
select HIDENT, HID, HPODTYP, HDATUM, SDSTUPR
  from HIST join STUDIUM on SIDENT = HIDENT
 where HTAB = 'S' and HTYP = 'S' and nvl(HTRIDA, '0') < '7' and HDATUM < SDSTUPR;

-- history-years-go-back: The academic years of a study go back while its history goes on.
select a.HIDENT, a.HID, a.HDATUM, a.HSKR, b.HID OTHER, b.HDATUM SINCE, b.HSKR YEAR
  from HIST a join HIST b on b.HIDENT = a.HIDENT and b.HDATUM > a.HDATUM and b.HSKR < a.HSKR
 where a.HTAB = 'S' and a.HTYP = 'S' and nvl(a.HTRIDA, '0') < '7'
   and b.HTAB = 'S' and b.HTYP = 'S' and nvl(b.HTRIDA, '0') < '7';

-- history-beyond-present: A former state of a study has a later academic year or year of study than the present one.
select HIDENT, HID, HSKR, HROC, SSKR, SROC
  from HIST join STUDIUM on SIDENT = HIDENT
 where HTAB = 'S' and HTYP = 'S' and nvl(HTRIDA, '0') < '7'
   and (HSKR > SSKR or lpad(HROC, 2, '0') > lpad(SROC, 2, '0'));

-- history-ended-twice: A study ended more than once.
select HIDENT, count(*) ENDS
  from HIST
 where HTAB = 'S' and HTYP = 'S' and nvl(HTRIDA, '0') < '7' and HPODTYP in ('A', 'Z')
 group by HIDENT
having count(*) > 1;

-- former-value-after-present: A former field, form, place, language or financing holds since the day of the present one,
-- or later.
select HIDENT, HID, HPODTYP, HDATUM
  from HIST join STUDIUM on SIDENT = HIDENT
 where HTAB = 'S' and HTYP = 'M' and nvl(HTRIDA, '0') < '7'
   and HDATUM >= decode(HPODTYP, 'O', SDOBOR, 'F', SDDRUHFST, 'N', SDFINANCE, 'J', SDVYJAZYK, 'M', SDVYOBEC);

-- former-value-without-present: A study had another field, form, place, language or financing, and the present one has
-- no day.
select HIDENT, HID, HPODTYP, HDATUM
  from HIST join STUDIUM on SIDENT = HIDENT
 where HTAB = 'S' and HTYP = 'M' and nvl(HTRIDA, '0') < '7' and HPODTYP in ('O', 'F', 'N', 'J', 'M')
   and decode(HPODTYP, 'O', SDOBOR, 'F', SDDRUHFST, 'N', SDFINANCE, 'J', SDVYJAZYK, SDVYOBEC) is null;

-- ---- studies: what they belong to

-- study-field: Faculty, kind, form or field of a study are not those of its field of study.
select SIDENT, SFID, SFAK, SDRUH, SFST, SOBOR, FAKULTA, DRUH, FST, OBOR
  from STUDIUM join FDOPARAM on FID = SFID
 where SFAK <> FAKULTA or substr(SDRUH, 1, 1) <> substr(DRUH, 1, 1) or SFST <> FST or SOBOR <> OBOR;

-- study-plan-faculty: The study plan of a study is another faculty's.
select SIDENT, SFAK, SPLAN, FAKULTA
  from STUDIUM join PLANY on KOD = SPLAN
 where FAKULTA <> SFAK;

-- study-plan-field: The study plan of a running study is made for another field, kind or form.
select SIDENT, SPLAN, SDRUH, SFST, SOBOR, DRUH, FST, OBOR
  from STUDIUM join PLANY on KOD = SPLAN
 where SSTAV in ('S', 'O', 'R', 'D', 'V', 'U', 'P') and (OBOR <> SOBOR or DRUH <> SDRUH or FST <> SFST);

-- study-officer-faculty: The study officer of a study is another faculty's.
select SIDENT, SFAK, SREF, FAKULTA
  from STUDIUM join REFERENT on KOD = SREF
 where FAKULTA <> SFAK;

-- study-supervisor: The supervisor of a study is not the one in its list of supervisors.
select s.SIDENT, s.SUCIT, z.ZAMKOD
  from STUDIUM s join ZAM2STUDIUM z on z.SIDENT = s.SIDENT
 where z.TYP = 'S' and nvl(z.DOD, sysdate) <= sysdate and z.DDO is null and nvl(s.SUCIT, '-') <> z.ZAMKOD;

-- row-without-study: A row belongs to a study that does not exist.
select 'ZKOUS' KIND, ZIDENT SIDENT from ZKOUS where ZIDENT not in (select SIDENT from STUDIUM)
union all select 'HIST', HIDENT from HIST where HTAB = 'S' and HIDENT not in (select SIDENT from STUDIUM)
union all select 'STIP', SIDENT from STIP where SIDENT not in (select SIDENT from STUDIUM)
union all select 'PZAPIS', PZSIDENT from PZAPIS where PZSIDENT not in (select SIDENT from STUDIUM)
union all select 'ROZVST', RSSTUDENT from ROZVST where RSSTUDENT not in (select SIDENT from STUDIUM)
union all select 'ZKTRMST', STUDENT from ZKTRMST where STUDENT not in (select SIDENT from STUDIUM)
union all select 'DIPL', DIDENT from DIPL where DIDENT not in (select SIDENT from STUDIUM)
union all select 'BUDSSTAV', BSIDENT from BUDSSTAV where BSIDENT not in (select SIDENT from STUDIUM);

-- ended-study-signed-up: A study has ended, and the student is still signed up for a term, lessons or subjects.
select SIDENT, SSTAV, SDSTAV, 'ZKTRMST' KIND
  from STUDIUM join ZKTRMST on STUDENT = SIDENT join ZKTERMIN on ZTID = TERMIN
 where SSTAV in ('A', 'Z') and ZTDATUM > SDSTAV + 1 and nvl(ZTSTVERSE, '1') = '1'
union all select SIDENT, SSTAV, SDSTAV, 'ROZVST'
  from STUDIUM join ROZVST on RSSTUDENT = SIDENT
 where SSTAV in ('A', 'Z') and RSSKR > SSKR
union all select SIDENT, SSTAV, SDSTAV, 'PZAPIS'
  from STUDIUM join PZAPIS on PZSIDENT = SIDENT
 where SSTAV in ('A', 'Z') and PZVERSE = '1'
union all select SIDENT, SSTAV, SDSTAV, 'ROZVST_CEKARNA'
  from STUDIUM join ROZVST_CEKARNA on RCSIDENT = SIDENT
 where SSTAV in ('A', 'Z')
union all select SIDENT, SSTAV, SDSTAV, 'ZKTRMHLIDA'
  from STUDIUM join ZKTRMHLIDA on ZTHSTUDENT = SIDENT
 where SSTAV in ('A', 'Z');

-- ---- examinations

-- examination-fulfilment: A passed examination has a failing result, or one that is not passed has a good one.
select ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZVYSL, ZSPLSEM
  from ZKOUS
 where (ZSPLSEM = 'S' and ZVYSL in ('4', 'F', 'N', '-', '=', 'K'))
    or (nvl(ZSPLSEM, 'N') = 'N' and nvl(ZZAPSPLSEM, 'S') <> 'N'
        and not (ZZAPSPLSEM is null and ZZKSPLSEM = 'U')  -- taken over, and the course credit is still to come
        and ZVYSL in ('1', '2', '3', 'A', 'B', 'C', 'D', 'E', 'S', 'P'));

-- examination-attempt: The result of an examination is not that of the attempt in force.
select ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZVYSL, ZVT, ZKVYSL1, ZKVYSL2, ZKVYSL3
  from ZKOUS
 where ZZKVYSL is null
   and nvl(ZVYSL, '-') <> decode(ZVT, '1', ZKVYSL1, '2', ZKVYSL2, '3', ZKVYSL3, '4', ZKVYSL4, '5', ZKVYSL5);

-- examination-attempts: The number of attempts used is not that of the attempts with a result.
select ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZPOKUS, ZKVYSL1, ZKVYSL2, ZKVYSL3
  from ZKOUS
 where ZVT is not null and ZKVYSL1 is not null
   and ZPOKUS <> to_char(nvl2(replace(ZKVYSL1, '-'), 1, 0) + nvl2(replace(ZKVYSL2, '-'), 1, 0)
                         + nvl2(replace(ZKVYSL3, '-'), 1, 0) + nvl2(replace(ZKVYSL4, '-'), 1, 0)
                         + nvl2(replace(ZKVYSL5, '-'), 1, 0));

-- examination-parts: A whole subject is passed, and one of its parts is not.
select ZIDENT, ZMARX, min(ZSPLSEM) FIRST_PART, max(ZSPLSEM) LAST_PART, min(ZSPLCELK) WHOLE
  from ZKOUS
 group by ZIDENT, ZMARX
having min(decode(ZSPLCELK, 'S', 1, 'U', 1, 0)) <> max(decode(ZSPLCELK, 'S', 1, 'U', 1, 0))
    or max(decode(ZSPLCELK, 'S', 1, 'U', 1, 0)) > min(decode(ZSPLSEM, 'S', 1, 'U', 1, 0));

-- examination-credits: The credits of a whole subject are not the sum of its parts.
select ZIDENT, ZMARX, sum(ZBODY) PARTS, max(ZBODYCELK) WHOLE
  from ZKOUS
 group by ZIDENT, ZMARX
having max(ZBODYCELK) <> sum(nvl(ZBODY, 0));

-- examination-twice: A subject is enrolled twice in one semester.
select ZIDENT, ZPOVINN, ZSKR, ZSEM, min(ZMARX) ZMARX, max(ZMARX) OTHER
  from ZKOUS
 group by ZIDENT, ZPOVINN, ZSKR, ZSEM, ZNSEM
having count(*) > 1;

-- examination-passed-twice: A subject that may not be repeated is passed twice.
select ZIDENT, ZPOVINN, count(*) TIMES
  from ZKOUS
 where ZSPLCELK in ('S', 'U') and ZNSEM = '1'
   and ZPOVINN not in (select POVINN from POVINN where PLZEOPAKOVAT = 'T')
 group by ZIDENT, ZPOVINN
having count(*) > 1;

-- examination-year: An examination was moved into a year before its enrolment, or far beyond the study's year.
select ZIDENT, ZMARX, ZPOVINN, ZSKR, ZSKR2, SSKR
  from ZKOUS join STUDIUM on SIDENT = ZIDENT
 where ZSKR2 < ZSKR or ZSKR2 > to_char(SSKR + 1);

-- examination-day: A passed examination has no day, or the day of an examination lies in the future.
select ZIDENT, ZMARX, ZPOVINN, ZVYSL, ZSPLSEM, ZDATUM
  from ZKOUS
 where (ZSPLSEM = 'S' and ZDATUM is null) or ZDATUM > sysdate;

-- examination-while-absent: An examination was passed during an interruption or after the end of the study.
select ZIDENT, ZMARX, ZPOVINN, ZDATUM, SSTAV, SDSTAV
  from ZKOUS join STUDIUM on SIDENT = ZIDENT
 where ZSPLSEM = 'S'
   and ((SSTAV = 'P' and ZDATUM >= SDSTAV) or (SSTAV = 'Z' and ZDATUM > SDSTAV)
        -- The day of a state examination is put right before that of the graduation.
        or (SSTAV = 'A' and ZDATUM > SDSTAV and ZTYP not in ('1', 'D', 'I', 'M', 'P', 'R'))
        or exists (select 1 from HIST h
                    where h.HIDENT = SIDENT and h.HTAB = 'S' and h.HTYP = 'S' and h.HPODTYP = 'P'
                      and nvl(h.HTRIDA, '0') < '7' and ZDATUM >= h.HDATUM
                      and ZDATUM < nvl((select min(n.HDATUM) from HIST n
                                         where n.HIDENT = h.HIDENT and n.HTAB = 'S' and n.HTYP = 'S'
                                           and nvl(n.HTRIDA, '0') < '7' and n.HDATUM > h.HDATUM), SDSTAV)));

-- recognition-reason: An examination has a reason for its recognition and is not recognised.
select ZIDENT, ZMARX, ZPOVINN, ZSPLSEM, ZZACOU
  from ZKOUS
 where ZZACOU is not null and nvl(ZSPLSEM, '-') <> 'U';

-- preliminary-enrolment: A preliminary enrolment waits although the subject is enrolled.
select PZSIDENT, PZPOVINN, PZSKR
  from PZAPIS join ZKOUS on ZIDENT = PZSIDENT and ZPOVINN = PZPOVINN and ZSKR = PZSKR
 where PZVERSE = '1';

-- ---- theses

-- thesis-open-after-end: A student has left, and his thesis is still open.
select DID, DIDENT, DUZAVRENO, SDSTAV
  from DIPL join STUDIUM on SIDENT = DIDENT
 where SSTAV = 'Z' and nvl(DUZAVRENO, '*') not in ('V', 'W', 'X', 'Z', 'P') and DDUSPECH is null;

-- thesis-closed-while-running: A thesis is closed as that of a student who left, and the student has never left. Who came
-- back may write another one.
select DID, DIDENT, DUZAVRENO, DDNEDOKONCENIDUVOD, SSTAV
  from DIPL join STUDIUM on SIDENT = DIDENT
 where SSTAV in ('S', 'O', 'R', 'D', 'V', 'U', 'P') and DUZAVRENO in ('V', 'W', 'X') and DNEDOKONCENIDUVOD = 'Z'
   and not exists (select 1 from HIST
                    where HIDENT = SIDENT and HTAB = 'S' and HTYP = 'S' and HPODTYP = 'Z' and nvl(HTRIDA, '0') < '7');

-- thesis-field: An open thesis has stayed in the field that its study left, or a dissertation is of another field.
-- Others may be taken from the offer of any field.
select DID, DIDENT, DOBOR, SOBOR
  from DIPL join STUDIUM on SIDENT = DIDENT
 where SSTAV in ('S', 'O', 'R', 'D', 'V', 'U', 'P') and nvl(DUZAVRENO, '*') not in ('V', 'W', 'X')
   and DDUSPECH is null and DOBOR <> SOBOR
   and (DTYP = 'I' and SDRUH = 'D'
        or exists (select 1 from HIST
                    where HIDENT = SIDENT and HTAB = 'S' and HPODTYP = 'O' and HINFO = DOBOR and nvl(HTRIDA, '0') < '7'));

-- thesis-free: Nobody has a thesis, and it keeps marks of a student.
select DID, DZAMEK, DOBHAJOBA, DUZAVRENO
  from DIPL
 where DIDENT is null
   and coalesce(DZAMEK, DOBHAJOBA, DUZAVRENO, to_char(coalesce(DDPRIHLASEN, DDZADANO, DDPOTVRZENO, DDUSPECH))) is not null;

-- thesis-confirmation: A thesis is confirmed without a day, or has a day and is not confirmed.
select DID, DIDENT, DZAMEK, DDPOTVRZENO
  from DIPL
 where DIDENT is not null and decode(DZAMEK, 'Z', 1, 0) <> nvl2(DDPOTVRZENO, 1, 0);

-- thesis-without-defence: A thesis is defended, and no defence was passed on that day.
select DID, DIDENT, DDUSPECH
  from DIPL
 where DOBHAJOBA = 'O' and DIDENT is not null
   and not exists (select 1 from ZKOUS
                    where ZIDENT = DIDENT and ZTYP in ('D', 'I') and ZSPLSEM in ('S', 'U')
                      and trunc(ZDATUM) = trunc(DDUSPECH));

-- defence-without-thesis: A defence was passed, and no thesis of the study is defended.
select ZIDENT, ZMARX, ZPOVINN, ZDATUM
  from ZKOUS
 where ZTYP in ('D', 'I') and ZSPLSEM = 'S'
   and not exists (select 1 from DIPL where DIDENT = ZIDENT and DOBHAJOBA = 'O');

-- ---- scholarships

-- scholarship-after-end: A scholarship is for a month after the end or interruption of the study.
select s.SIDENT, s.SSTAV, s.SDSTAV, t.STIPID, t.ROKMES
  from STUDIUM s join STIP t on t.SIDENT = s.SIDENT
 where s.SSTAV in ('A', 'Z', 'P') and t.ROKMES > to_char(s.SDSTAV, 'YYYYMM')
   and t.ROKMES >= nvl((select m.ROKMES from STIP_MESIC m where m.FAKULTA = s.SFAK), t.ROKMES);  -- the others are paid

-- scholarship-proposal-after-end: A scholarship is proposed for a month after the end or interruption of the study.
select s.SIDENT, s.SSTAV, s.SDSTAV, w.WID, w.ROKMESOD
  from STUDIUM s join WSTIP w on w.WIDENT = s.SIDENT
 where s.SSTAV in ('A', 'Z', 'P') and w.WDP is null and nvl(w.ROKMESOD, w.ROKMES) > to_char(s.SDSTAV, 'YYYYMM')
   and (s.SSTAV <> 'P' or s.SDOSTAV is null or nvl(w.ROKMESOD, w.ROKMES) < to_char(s.SDOSTAV, 'YYYYMM'));

-- social-scholarship-after-end: A study has ended, and the social scholarship goes on.
select SIDENT, SSTAV, SDSTAV, SDSOCSTIP, SDOSOCSTIP
  from STUDIUM
 where SSTAV in ('A', 'Z') and SDSOCSTIP is not null and (SDOSOCSTIP is null or SDOSOCSTIP > SDSTAV);

-- doctoral-scholarship-after-end: A study has ended or is interrupted, and the doctoral scholarship goes on.
select SIDENT, SSTAV, SSTAVPHDSTIP
  from STUDIUM
 where SSTAV in ('A', 'Z', 'P') and SSTAVPHDSTIP = '1';

-- scholarship-proposal: A doctoral scholarship that waits for its payment has another amount than its decision.
select WID, WIDENT, w.ROKMESOD, CASTKA, VYPLATIT
  from WSTIP w
  join (select ID_ROZHODNUTI, d.ROKMESOD, VYPLATIT
          from DP_ROZHODNUTI r join DP_DOPLATEK d on d.IDROZHODNUTI = r.ID) m
    on m.ID_ROZHODNUTI = w.IDROZH and m.ROKMESOD = w.ROKMESOD
 where WDP is null and CASTKA <> VYPLATIT;

-- ---- fees and payments

-- fee-paid-and-open: A fee is open although all of it is paid.
select ID, PIDENT, TYP, ACASTKA, UHRAZENO
  from POPLATKY
 where (ACASTKA > 0 or CASTKA > 0)  -- an empty consolidation fee waits for its parts
   and STAV = 'S' and nvl(UHRAZENO, 0) >= ACASTKA;

-- fee-settled-and-owed: A fee is settled although not all of it is paid.
select ID, PIDENT, TYP, ACASTKA, UHRAZENO
  from POPLATKY
 where nvl(SP1STAV, 'S') in ('S', 'Z')  -- the others are not collected
   and STAV = 'F' and nvl(UHRAZENO, 0) < ACASTKA;

-- fee-negative: The amount of a fee is negative, or less than nothing was paid.
select ID, PIDENT, TYP, CASTKA, ACASTKA, UHRAZENO
  from POPLATKY
 where CASTKA < 0 or ACASTKA < 0 or UHRAZENO < 0;

-- fee-paid-sum: Less is paid of a fee than the payments that are paired with it.
select ID, PIDENT, TYP, UHRAZENO, PAIRED
  from POPLATKY
  join (select ID_DLUH, sum(POUZITO) PAIRED, min(CASTKA_MENA) CURRENCY, max(CASTKA_MENA) OTHER
          from FISMEZI m join FISPRIJ p on p.ID = m.ID_FIS and p.FAKULTA = m.FAKULTA
         group by ID_DLUH) on ID_DLUH = ID
 where CURRENCY = OTHER and CURRENCY = MENA and nvl(UHRAZENO, 0) < PAIRED;

-- fee-instalments: The instalments of a fee do not add up to its amount.
select ID, PIDENT, TYP, ACASTKA, INSTALMENTS
  from POPLATKY
  join (select IDPOP, sum(CASTKA) INSTALMENTS from POPSPLATKY group by IDPOP) on IDPOP = ID
 where STAV in ('S', 'F') and INSTALMENTS <> ACASTKA;

-- fee-instalments-paid: What is paid of a fee is not what is paid of its instalments.
select ID, PIDENT, TYP, UHRAZENO, PAID
  from POPLATKY
  join (select IDPOP, sum(nvl(UHRAZENO, 0)) PAID from POPSPLATKY group by IDPOP) on IDPOP = ID
 where STAV in ('S', 'F') and nvl(UHRAZENO, 0) <> PAID;

-- instalment-state: The state of an instalment does not follow from what is paid of it.
select ID, IDPOP, STAV, CASTKA, UHRAZENO
  from POPSPLATKY
 where CASTKA > 0
   and STAV <> case when nvl(UHRAZENO, 0) >= CASTKA then 'F' when STAV = 'C' and UHRAZENO > 0 then 'C' else 'S' end;

-- instalment-due: The first open due date that is kept with a fee is not that of its instalments.
select ID, PIDENT, TYP, MINDSPLATNOSTI_NEUHRSPLAT, FIRST_OPEN
  from POPLATKY
  join (select IDPOP, min(case when nvl(STAV, '-') <> 'F' then DSPLATNOSTI end) FIRST_OPEN
          from POPSPLATKY group by IDPOP) on IDPOP = ID
 where POCETSPLATEK is not null
   and nvl(MINDSPLATNOSTI_NEUHRSPLAT, date '1900-01-01') <> nvl(FIRST_OPEN, date '1900-01-01');

-- payment-used-twice: More of a payment is used than came.
select ID, FAKULTA, CASTKA, USED
  from FISPRIJ
  join (select ID_FIS, FAKULTA PAID_AT, sum(POUZITO) USED from FISMEZI group by ID_FIS, FAKULTA)
    on ID_FIS = ID and PAID_AT = FAKULTA
 where nvl(ZNAMENKO, '+') <> '-' and USED > CASTKA;

-- payment-of-no-fee: A payment is paired with a fee that was removed.
select m.ID_FIS, m.FAKULTA, m.ID_DLUH, p.STAV
  from FISMEZI m left join POPLATKY p on p.ID = m.ID_DLUH
 where p.ID is null or p.STAV = 'O';

-- payment-of-no-fee-paired: A payment that is marked as none for a fee is paired with one.
select ID_FIS, FAKULTA, ID_DLUH
  from FISMEZI join FISNEPAROVAT on FNID = ID_FIS and FNFAKULTA = FAKULTA
 where FNTYP = 'Z';

-- fee-charged-twice: A study is charged twice for one day.
select a.ID, b.ID OTHER, a.PIDENT, a.TYP, a.PLATNOSTOD, a.PLATNOSTDO, b.PLATNOSTOD SINCE
  from POPLATKY a join POPLATKY b on b.PIDENT = a.PIDENT and b.TYP = a.TYP and b.ID > a.ID
 where a.TYP = 'SDE' and a.STAV in ('S', 'F') and b.STAV in ('S', 'F')
   and a.PLATNOSTOD <= b.PLATNOSTDO and b.PLATNOSTOD <= a.PLATNOSTDO;

-- fee-joined-with-none: A fee is joined with others, and the fee that replaces them does not exist.
select ID, PIDENT, TYP, KONSOLIDACE_ID
  from POPLATKY
 where STAV = 'K' and (KONSOLIDACE_ID is null or KONSOLIDACE_ID not in (select ID from POPLATKY));

-- refund-too-high: More of a fee is to be returned than was paid.
select ID, PIDENT, TYP, UHRAZENO, VRCASTKA
  from POPLATKY
 where VRCASTKA > nvl(UHRAZENO, 0);

-- application-paid: An application counts as paid while its admission fee is open, or as unpaid while it is settled.
select UIDENT, UPLATBA, ID, STAV, ACASTKA, UHRAZENO
  from PRIHLASKA join POPLATKY on PIDENT = UIDENT
 where TYP in ('UPRIZ', 'UPRIZP')
   and ((STAV = 'F' and nvl(UPLATBA, 'N') in ('N', 'C')
         and not exists (select 1 from POPLATKY f where f.PIDENT = UIDENT and f.TYP = 'XCZVZ' and f.VYROZUMENI = 'U' and f.STAV in ('S', 'X')))
        or (STAV = 'S' and UPLATBA = 'A'
            and not exists (select 1 from POPLATKY f
                             where f.PIDENT = UIDENT and f.TYP in ('UPRIZ', 'UPRIZP') and f.STAV = 'F')));

-- application-charged-twice: An application has two admission fees of one kind.
select PIDENT, TYP, min(ID) ID, max(ID) OTHER
  from POPLATKY
 where TYP in ('UPRIZ', 'UPRIZP') and STAV in ('S', 'F')
 group by PIDENT, TYP
having count(*) > 1;

-- ---- applications: the result

-- admitted-without-result: An applicant is admitted without a result that admits him, or without his documents.
select UIDENT, UVPR, UVPRDOPLNOVACI, UVPRPREZKUM, UVZDELANI, UPODKLADY
  from PRIHLASKA
 where UPRIJAT = 'A'
   and (not (nvl(UVPR, '-') in ('10', '40', '50', '71', '79', '89') or nvl(UVPRDOPLNOVACI, '-') = 'A'
             or nvl(UVPRPREZKUM, '-') in ('D', 'P', 'R'))
        or nvl(UVZDELANI, 'N') <> 'A' or nvl(UPODKLADY, 'N') <> 'A');

-- result-without-admission: An applicant has the result and the documents, and is not admitted.
select UIDENT, UVPR, UVPRDOPLNOVACI, UVPRPREZKUM, UPRIJAT
  from PRIHLASKA
 where nvl(UPRIJAT, 'N') <> 'A' and UVZDELANI = 'A' and UPODKLADY = 'A' and nvl(UZASTAVENEPRIJRIZ, 'N') <> 'A'
   and (nvl(UVPR, '-') in ('10', '40', '50', '71', '79', '89') or nvl(UVPRDOPLNOVACI, '-') = 'A'
        or nvl(UVPRPREZKUM, '-') in ('D', 'P', 'R'))
   and not exists (select 1 from DORUCOVANI d  -- refused for documents that came later
                    where d.UIDENT = PRIHLASKA.UIDENT and d.TYPSOUBORU = 'ROZH' and d.KLADNEROZH = 'N'
                      and d.DATUMODESLANI is not null and nvl(d.STAV, '-') <> 'S' and nvl(d.STORNO, 'N') <> 'A');

-- admitted-though-stopped: An applicant is admitted although the procedure was stopped.
select UIDENT, UVPR, UDZASTAVENEPRIJRIZ
  from PRIHLASKA
 where UZASTAVENEPRIJRIZ = 'A' and UPRIJAT = 'A';

-- stopped-day: The procedure of an application was stopped without a day, or has that day and was not stopped.
select UIDENT, UZASTAVENEPRIJRIZ, UDZASTAVENEPRIJRIZ, UDUVODZASTAVENI
  from PRIHLASKA
 where nvl(UZASTAVENEPRIJRIZ, 'N') <> nvl2(UDZASTAVENEPRIJRIZ, 'A', 'N');

-- decision-against-result: The dispatched decision on an application says the opposite of its result.
select p.UIDENT, p.UVPR, p.UPRIJAT, d.ID, d.KLADNEROZH
  from PRIHLASKA p join DORUCOVANI d on d.UIDENT = p.UIDENT
 where d.TYPSOUBORU = 'ROZH' and d.DATUMODESLANI is not null and nvl(d.STAV, '-') <> 'S' and nvl(d.STORNO, 'N') <> 'A'
   and d.KLADNEROZH <> case when p.UVPR in ('10', '40', '50', '71', '79', '89') then 'A' else 'N' end;

-- application-twice: A person has applied twice for one field in one round.
select min(UIDENT) UIDENT, max(UIDENT) OTHER, UOIDENT, USKR, UFID
  from PRIHLASKA
 where UFID is not null
 group by UOIDENT, USKR, UFID, nvl(UBEH, '1')
having count(*) > 1;

-- application-field: Faculty, kind, form or field of an application are not those of its field of study.
select UIDENT, UFID, UFAK, UDRUH, UFST, UOBOR, FAKULTA, DRUH, FST, OBOR
  from PRIHLASKA join FDOPARAM on FID = UFID
 where UFAK <> FAKULTA or UDRUH <> DRUH or UFST <> FST or UOBOR <> OBOR;

-- web-application-twice: An application from the web was taken over twice.
select min(UIDENT) UIDENT, max(UIDENT) OTHER, UWEBID
  from PRIHLASKA
 where UWEBID is not null
 group by UWEBID
having count(*) > 1;

-- application-archived-and-running: An application stands in the archive and among the running ones.
select UIDENT
  from PRIHLASKA
 where UIDENT in (select UIDENT from AUCHA);

-- row-without-application: A row belongs to a person or an application that does not exist.
select 'PRIHLASKA' KIND, UIDENT from PRIHLASKA where UOIDENT not in (select OIDENT from OSOBA)
union all select 'DORUCOVANI', ID from DORUCOVANI
 where UIDENT not in (select UIDENT from PRIHLASKA) and UIDENT not in (select UIDENT from AUCHA)
   and nvl(STAV, '-') <> 'S'  -- cancelled ones stay
union all select 'UPREZKUM', UPID from UPREZKUM
 where UPUIDENT not in (select UIDENT from PRIHLASKA) and UPUIDENT not in (select UIDENT from AUCHA)
union all select 'UPPRILOHA', UPPID from UPPRILOHA
 where UPUIDENT not in (select UIDENT from PRIHLASKA) and UPUIDENT not in (select UIDENT from AUCHA)
union all select 'ZDRAVOMEZ', ZOID from ZDRAVOMEZ
 where ZOUIDENT not in (select UIDENT from PRIHLASKA) and ZOUIDENT not in (select UIDENT from AUCHA);

-- ---- applications: the transfer to studies

-- transfer-other-person: The study that came of an application does not exist, or is another person's.
select UIDENT, UOIDENT, USIDENT, SOIDENT
  from PRIHLASKA left join STUDIUM on SIDENT = USIDENT
 where USIDENT is not null and (SIDENT is null or SOIDENT <> UOIDENT);

-- transfer-twice: Two applications lead to one study. Studies merged into a double field keep both.
select min(UIDENT) UIDENT, max(UIDENT) OTHER, USIDENT
  from PRIHLASKA join STUDIUM on SIDENT = USIDENT
 where length(SOBOR) <= 6
 group by USIDENT
having count(*) > 1;

-- transfer-without-admission: A study came of an application that no result admits. Documents may be brought later;
-- whoever enrols under § 60 ("F") needs no admission.
select UIDENT, USIDENT, UVPR, UVPRDOPLNOVACI, UVPRPREZKUM
  from PRIHLASKA
 where USIDENT is not null and nvl(UZAPIS, '-') <> 'F' and nvl(UVPRDOPLNOVACI, '-') <> 'A'
   and nvl(UVPR, '-') not in ('10', '40', '50', '71', '79', '89') and nvl(UVPRPREZKUM, '-') not in ('D', 'P', 'R');

-- transfer-file: The file of an application is with a study that does not exist, or still open though there is one.
select UIDENT, USPIS, USIDENT
  from PRIHLASKA
 where (USPIS = 'P' and USIDENT is null and USIDENTCZV is null) or (USIDENT is not null and USPIS in ('O', 'R'));

-- ---- appeals and requests

-- appeal-twice: An application has two valid appeals in one year.
select UPUIDENT, UPSKR, min(UPID) UPID, max(UPID) OTHER
  from UPREZKUM
 where nvl(UPNEPLATNY, 'N') <> 'A'
 group by UPUIDENT, UPSKR
having count(*) > 1;

-- appeal-unknown: The application of a valid appeal knows of none, or did not hand it over.
select UPID, UPUIDENT, UPREZKUM, UPREZKUMPREDAN
  from UPREZKUM join PRIHLASKA on UIDENT = UPUIDENT and USKR = UPSKR
 where nvl(UPNEPLATNY, 'N') <> 'A' and (nvl(UPREZKUM, 'N') <> 'A' or nvl(UPREZKUMPREDAN, 'N') <> 'A');

-- appeal-result: The result of an appeal is not that of its application.
select UIDENT, UVPRPREZKUM, UDVPRPREZKUM, UPID, UPZVEREJNIT, UPVYSLEDEK, UPDVYSLEDEK
  from PRIHLASKA left join UPREZKUM on UPUIDENT = UIDENT and UPSKR = USKR and nvl(UPNEPLATNY, 'N') <> 'A'
 where (UPZVEREJNIT = 'A'
        and (nvl(UVPRPREZKUM, 'X') = 'X' or (UPVYSLEDEK = 'A' and nvl(UVPRPREZKUM, 'X') not in ('R', 'P'))
             or (trunc(UPDVYSLEDEK) <> trunc(UDVPRPREZKUM) and UVPRPREZKUM not in ('M', 'P'))))
    or (nvl(UVPRPREZKUM, 'X') not in ('X', 'D', 'P', 'S') and nvl(UPZVEREJNIT, 'N') <> 'A');  -- a faculty may stop it

-- appeal-decision: The dispatched decision on an appeal belongs to no valid appeal, or to one without a decision.
select d.ID, d.UIDENT, u.UPID, u.UPDVYSLEDEK
  from DORUCOVANI d left join UPREZKUM u on u.UPUIDENT = d.UIDENT and nvl(u.UPNEPLATNY, 'N') <> 'A'
 where d.TYPSOUBORU = 'ROZHOD' and d.DATUMODESLANI is not null and nvl(d.STAV, '-') <> 'S'
   and nvl(d.STORNO, 'N') <> 'A' and u.UPDVYSLEDEK is null;

-- appeal-number-twice: Two valid appeals have one reference number.
select min(UPID) UPID, max(UPID) OTHER, UPCJ
  from UPREZKUM
 where UPCJ is not null and nvl(UPNEPLATNY, 'N') <> 'A'
 group by UPCJ
having count(*) > 1;

-- request-result: The result of a request for a review is not that of the application.
select z.ID, z.UIDENT, z.VYSLEDEKZ, p.UVPRPREZKUM
  from UZADOSTI z join PRIHLASKA p on p.UIDENT = z.UIDENT
 where z.TYP = 'P' and z.ID = (select max(y.ID) from UZADOSTI y where y.UIDENT = z.UIDENT and y.TYP = 'P')
   and ((z.VYSLEDEKZ = 'S' and nvl(p.UVPRPREZKUM, 'X') in ('N', 'I', 'Z', 'S'))
        or (z.VYSLEDEKZ = 'Z' and nvl(p.UVPRPREZKUM, 'X') in ('D', 'P', 'R')));

-- request-document: The decision on a request does not exist, or is another applicant's.
select z.ID, z.UIDENT, z.IDPISEMNOSTZ, d.UIDENT OTHER
  from UZADOSTI z left join DORUCOVANI d on d.ID = z.IDPISEMNOSTZ
 where z.IDPISEMNOSTZ is not null and (d.ID is null or d.UIDENT <> z.UIDENT);

-- request-copy: A copy of an applicant's request has another result than its original.
select c.ID, c.UIDENT, c.VYSLEDEKZ, c.DVYSLEDEKZ, o.VYSLEDEKZ OTHER
  from UZADOSTI c join UZADOSTI o on o.ID = c.IDRODIC and o.ID <> c.ID
 where c.TYP = 'N' and decode(c.VYSLEDEKZ, o.VYSLEDEKZ, 0, 1) + decode(c.DVYSLEDEKZ, o.DVYSLEDEKZ, 0, 1) > 0;

-- request-refusal-in-force: The refusal of a student's request is in legal force while the rectorate has his appeal.
select d.ID, d.SIDENT, d.TYPSOUBORU, z.ID REQUEST, z.STAV
  from DORUCOVANI d join SPREZKUMY z on z.ID = d.ID_SPREZKUMY
 where z.STAV in ('3', '4') and d.KLADNEROZH in ('M', 'N') and d.PRAVNIMOC = 'A' and nvl(d.REKTORATNI, 'N') <> 'A';

-- ---- documents

-- document-person: The person of a document is not that of its application or study.
select d.ID, d.TYPSOUBORU, d.OIDENT, p.UOIDENT OTHER
  from DORUCOVANI d join PRIHLASKA p on p.UIDENT = d.UIDENT
 where d.OIDENT <> p.UOIDENT
union all select d.ID, d.TYPSOUBORU, d.OIDENT, s.SOIDENT
  from DORUCOVANI d join STUDIUM s on s.SIDENT = d.SIDENT
 where d.OIDENT <> s.SOIDENT;

-- document-cancelled-after-delivery: A delivered document of a study or application is cancelled, and nobody was told.
select d.ID, d.TYPSOUBORU, d.UIDENT, d.SIDENT, d.DATUMDORUCENI
  from DORUCOVANI d
 where d.DATUMDORUCENI is not null and (d.STAV = 'S' or d.STORNO = 'A')
   and (d.UIDENT is null or d.UIDENT in (select UIDENT from PRIHLASKA))
   and not exists (select 1
                     from DORUCOVANI n join DORUCOVANI c on to_char(c.ID) = n.POZNAMKA
                    where n.TYPSOUBORU = 'STORNO' and (c.ID = d.ID or (c.CJ = d.CJ and c.DOCYID = d.DOCYID)));

-- document-without-file: A document was dispatched, and its file is missing.
select ID, TYPSOUBORU, UIDENT, SIDENT
  from DORUCOVANI
 where DATUMODESLANI is not null and ULOZISTEID is null and DOCYID not in (select DOCID from DOCY);

-- document-number-twice: Two documents that do not belong together have one reference number.
select min(ID) ID, max(ID) OTHER, CJ
  from DORUCOVANI
 where CJ is not null and SPSLVYPRAVENIIDENT is null and nvl(STORNO, 'N') <> 'A'
 group by CJ
having count(*) > 1;

-- document-sent-twice: A document was sent to one applicant twice.
select min(ID) ID, max(ID) OTHER, UIDENT, TYPSOUBORU
  from DORUCOVANI
 where UIDENT is not null and DOCYID is not null and DATUMODESLANI is not null and SPSLVYPRAVENIIDENT is null
   and nvl(STAV, '-') <> 'S'
 group by UIDENT, TYPSOUBORU, DOCYID
having count(*) > 1;

-- document-days: A document is dispatched, delivered and in legal force in the wrong order, or lacks one of the days.
select ID, TYPSOUBORU, UIDENT, SIDENT, DATUMODESLANI, DATUMDORUCENI, DATUMPRAVNIMOCI, PRAVNIMOC
  from DORUCOVANI
 where DATUMDORUCENI < trunc(DATUMODESLANI) or (DATUMDORUCENI is not null and DATUMODESLANI is null)
    or (DATUMPRAVNIMOCI < trunc(DATUMDORUCENI) and DATUMVZDANI is null)
    or (PRAVNIMOC = 'A' and DATUMPRAVNIMOCI is null) or (DATUMPRAVNIMOCI is not null and DATUMODESLANI is null);

-- document-cancelled-in-force: A cancelled document is in legal force.
select ID, TYPSOUBORU, UIDENT, SIDENT
  from DORUCOVANI
 where PRAVNIMOC = 'A' and (STAV = 'S' or STORNO = 'A');

-- attachment-person: An attachment lies in the file of another person.
select UPPID, UPUIDENT, UPOIDENT, UOIDENT OTHER
  from UPPRILOHA join PRIHLASKA on UIDENT = UPUIDENT
 where UPOIDENT <> UOIDENT
union all select UPPID, UPUIDENT, UPSIDENT, UOIDENT
  from UPPRILOHA join PRIHLASKA on UIDENT = UPUIDENT join STUDIUM on SIDENT = UPSIDENT
 where SOIDENT <> UOIDENT;

-- attachment-request: An attachment belongs to another applicant's request.
select UPPID, UPUIDENT, UPZADOST, z.UIDENT OTHER
  from UPPRILOHA join UZADOSTI z on z.ID = UPZADOST
 where UPUIDENT <> z.UIDENT;

-- ---- lists that an administrator keeps

-- subject-valid-twice: Two rows of a subject hold in the same academic year, so its credits count twice.
select a.POVINN, a.VPLATIOD, a.VPLATIDO, b.VPLATIOD OTHER
  from POVINN a join POVINN b on b.POVINN = a.POVINN and b.VID > a.VID
 where a.VPLATIOD <= b.VPLATIDO and b.VPLATIOD <= a.VPLATIDO;

-- subject-credits: The credits of a subject are not the sum of those of its semesters, by which students get them.
select POVINN, VPLATIOD, VBODY, V1BODY, V2BODY, VEBODY, V1EBODY, V2EBODY
  from POVINN
 where PSKUPINA is null and (nvl(VBODY, 0) <> nvl(V1BODY, 0) + nvl(V2BODY, 0)
                             or nvl(VEBODY, 0) <> nvl(V1EBODY, 0) + nvl(V2EBODY, 0));

-- subject-semester: A study plan has a subject in one semester, and by its own row the subject begins in the other, so it
-- is enrolled there.
select BPLAN, BROC, BSEM, POVINN, VSEMZAC
  from (select BPLAN, BROC, BSEM, trim(substr(BMEMO, 10 * N - 9, 10)) SUBJECT
          from BLOK cross join (select level N from DUAL connect by level <= 30) where BBLOK in ('A', 'B', 'C'))
  join POVINN on POVINN = SUBJECT
 where PSKUPINA is null and VPLATIDO = '9999' and BSEM <> nvl(VSEMZAC, '1') and nvl(VSEMZAC, '1') <> '3';

-- plan-subject-ended: A study plan, check or group names a subject that does not hold in this academic year or the next
-- one. Checks leave it out, so that whoever has not passed it fulfils them. A group still demands as much as with it.
select distinct KIND, ID, SUBJECT
  from (select 'KONTROLY' KIND, ID, POVINN SUBJECT from KONTROLY where substr(POVINN, 1, 1) not in ('-', '=')
        union all
        select 'BLOK', BID, trim(substr(BMEMO, 10 * N - 9, 10))
          from BLOK cross join (select level N from DUAL connect by level <= 30) where BBLOK in ('A', 'B', 'C')
        union all
        select 'PSKUP', null, PSPOVINN from PSKUP where PSDO = '9999')
 cross join (select max(PAAKTSKR) SKR from PARAMS union all select to_char(max(PAAKTSKR) + 1) from PARAMS)
 where SUBJECT is not null
   and not exists (select 1 from POVINN where POVINN = SUBJECT and SKR between VPLATIOD and VPLATIDO);

-- requisite-subject-ended: A subject requires another one that does not hold in this academic year or the next one.
-- Enrolments and checks no longer ask for that one.
select distinct POVINN, REQPOVINN, REQTYP
  from PREQ r
 cross join (select max(PAAKTSKR) SKR from PARAMS union all select to_char(max(PAAKTSKR) + 1) from PARAMS)
 where REQTYP in ('P', 'K') and nvl(REQPROCO, 'P') = 'P' and SKR between REQOD and REQDO
   and exists (select 1 from POVINN p where p.POVINN = r.POVINN and SKR between VPLATIOD and VPLATIDO)
   and not exists (select 1 from POVINN p where p.POVINN = r.REQPOVINN and SKR between VPLATIOD and VPLATIDO);

-- group-member-twice: Two rows of a member of a group hold in the same academic year, so its credits count twice there.
select a.POVINN, a.PSPOVINN, a.PSOD, a.PSDO
  from PSKUP a join PSKUP b on b.POVINN = a.POVINN and b.PSPOVINN = a.PSPOVINN
 where a.PSOD <= b.PSDO and b.PSOD <= a.PSDO
 group by a.POVINN, a.PSPOVINN, a.PSOD, a.PSDO
having count(*) > 1;

-- catalogue-without-year: A subject, a requisite or a member of a group has no first or last academic year (9999 for ever),
-- so it never holds.
select POVINN, cast(null as varchar2(10)) OTHER, VPLATIOD SINCE, VPLATIDO TILL
  from POVINN
 where VPLATIOD is null or VPLATIDO is null
union all select POVINN, REQPOVINN, REQOD, REQDO from PREQ where REQOD is null or REQDO is null
union all select POVINN, PSPOVINN, PSOD, PSDO from PSKUP where PSOD is null or PSDO is null;

-- price-twice: A fee has two prices for the same studies and academic year, and the older one is asked.
select min(ID) ID, SKROK, TYP, min(CENA) CENA, max(CENA) OTHER
  from POPCENY
 group by FAK, SKROK, TYP, STUPR, DRUH, FST, OBOR, USTAV, JAZYK, nvl(CID, '-'), MENA
having count(*) > 1;

-- price-for-nobody: A price does not say for which studies it holds (`-` for all), so another one is asked.
select ID, FAK, SKROK, TYP, CENA
  from POPCENY
 where STUPR is null or DRUH is null or FST is null or OBOR is null or USTAV is null or JAZYK is null;
