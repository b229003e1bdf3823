/*
 * Moves studies to another field or faculty, or corrects their field, place of teaching and date
 * of enrolment, through the real dialogs, and compares the stored rows and messages afterwards.
 * Script fragments are joined to the basic studies, a handler is set up for the dialog, and then
 * the menu command is run. With the installation set to "other" a transfer ends the study and
 * creates a second one; otherwise the same row goes on under the new field. Many expectations
 * therefore show one row more or less depending on that setting, and study 902 often serves as the
 * bystander that must not change.
 */
#include "common/feature_switches.h"
#include "domain/rules/study_values_at_date.h"
#include "failing_statement.h"
#include "platform/ui/data_grid.h"
#include "programs/student/bulk/batch_window.h"

// Two more fields at the faculty: 8 is of the same programme as BINF, 9 is longer.
static const QString kFields = R"(;
  insert into OBOR (KOD, NAZEV, FAKULTA, STUPR, NOBOR1, JAZYK)
    select K, 'Data', '90010', '9001', '9001R001', 'CZE' from (select 'BDAT' K from DUAL union all select 'BDAT4' from DUAL);
  insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, DELKA, MAXDELKA, MAXROC, AFID, SPLATI, VYOBEC)
    select 8, '90010', 'B', 'D', 'BDAT', '30', '050', 3, 1, 'T', '900001' from DUAL
    union all select 9, '90010', 'B', 'D', 'BDAT4', '40', '060', 4, 1, 'T', '900001' from DUAL)";

// Černá (901) has interrupted her study since 1 December.
static const QString kBelongings = R"(;
  delete from ZKOUS; delete from POPLATKY; delete from DIPL; delete from STIP;
  delete from STUDIUM where SIDENT = 902;
  update STUDIUM set SSTAV = 'P', SDSTAV = date '2026-12-01';
  insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HSKR, HROC) values (1, 901, 'S', 'S', 'S', date '2026-09-14', 2026, 2);
  insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZSKR, ZSPLSEM, ZSPLCELK)
    select 901, 'INF101', 1, 1, '2025', 'S', 'S' from DUAL union all select 901, 'INF102', 2, 1, '2025', 'N', 'N' from DUAL;
  insert into POPLATKY (ID, PIDENT, TYP, STAV)
    select 1, 901, 'SDE', 'S' from DUAL union all select 2, 901, 'SDE', 'V' from DUAL union all select 3, 901, 'XNOSTRI', 'S' from DUAL;
  insert into DIPL (DID, DIDENT, DTYP, DZAMEK, DOBOR)
    select 1, 901, 'B', 'Z', 'BINF' from DUAL union all select 2, 901, 'P', 'Z', 'BINF' from DUAL)";

// The handler has to exist before the command runs, since the dialog is filled and confirmed
// inside that call. The choose callback comes after field and date and directly before OK, which
// also makes it the place to slip in a colleague's change or to arm a failing statement. Returns
// the messages of the whole command.
static std::string Transfer(BatchWindow& window, TMenuItem& command, const QString& field, const QString& date,
                            const std::function<void(TForm&)>& choose = {}) {
  const InWindow dialog("FObDat", [&](TForm& form) {
    Fill(form, "eFidKod", field);
    Fill(form, "eDatum", date);
    if (choose) choose(form);
    Click(form, "bOK");
  });
  return window.Run(command);
}

// With these choices the passed INF101 is copied but INF102 is not, one of the three fees moves,
// and the thesis of type B gets a copy.
static void ChooseCopies(TForm& form) {
  Choose(form, "rgZk", 1);
  Choose(form, "rgPoplatky", 1);
  Named<TCheckBox>(form, "chbDipl").SetChecked(true);
}

TEST_CASE("transfer: the study ends, and a new one takes over what lies after the date") {
  BatchWindow window(kBelongings + R"(;
    insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HTRIDA) values (901, 'S', 'S', 'D', date '2026-10-10', '7');
    delete from WSTIP; insert into WSTIP (WIDENT) select 901 from DUAL union all select 1 from DUAL;
    update STUDIUM set SDSOCSTIP = date '2026-10-01', SISP = 'A', SDISP = date '2026-02-01', SDOISP = date '2026-08-31';
    insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, OBDRZENO) values (60, 901, 'I', '1', 'X', date '2026-12-10');
    insert into SPREZKUMY (ID, IDENT, TYP, STAV) values (61, 901, 'E', '13');
    delete from DP_FINANCE; insert into DP_FINANCE (ID, SIDENT) select 0, 901 from DUAL union all select 0, 1 from DUAL;
    delete from DP_ROZHODNUTI; insert into DP_ROZHODNUTI (ID, SIDENT) select 0, 901 from DUAL union all select 0, 1 from DUAL;
    delete from ZDRAVOMEZ; insert into ZDRAVOMEZ (ZOID, ZOSIDENT) select 0, 901 from DUAL union all select 0, 1 from DUAL;
    insert into FDFORM (SIDENT) select 901 from DUAL union all select 1 from DUAL;
    insert into STIP (SIDENT) values (901);
    delete from DIPLZADOSTI; insert into DIPLZADOSTI (DID, DTYP, DSTAV) select DID, 'N', 'S' from DIPL;
    update DIPL set DANOTACE = 'ROZDELENO'; delete from DIPL_ANOTACE;
    insert into DIPL_ANOTACE (DID, DATYP, DAJAZYK, DATEXT) select DID, 'ZAS', 'CZE', DTYP || ' dle pokynů' from DIPL)");
  // Needed for a second study to arise; without it the transfer would rewrite row 901 itself.
  SettingsForTests().UniversityInstallation = "other";
  FeatureFlags.prepend("18550-0=A");
  const std::string said = Transfer(window, window->MStNStupr, "4", "1.11.2026", ChooseCopies);
  CHECK_SAYS(said, "Převod dokončen.");
  CHECK_SAYS(said, "U původního studia zůstává: žádost \"uznání předmětů\" ze dne 10.12.2026 ještě není vyřízená.");
  CHECK_SAYS(said, "Žádosti u původní práce (např. o neveřejnost) ke kopii nepřešly (1×).");
  // The number of the new study is not known beforehand, so the sign of the difference tells the
  // owner: 0 is the former study, 1 the new one with its higher number, and -1 the unrelated
  // number 1, whose rows must stay.
  const auto owners = [&](const QString& columns, const QString& table) {
    return window.House.Rows("select " + columns + " from " + table).join(' ');
  };
  // The former study ends on 1.11., the day of the transfer. The new one begins that day but keeps
  // 1.12. as the date of its state P, because the interruption started only after the transfer.
  CHECK(window.Studies("SSTAV, SZSTAV, to_char(SDSTAV, 'DD.MM.'), to_char(SDSTUPR, 'DD.MM.'), SFAK, SSTUPR, SROKP") ==
        "Z|L|01.11.|15.09.|90010|B9001|2025 P||01.12.|01.11.|90020|B9002|2026");
  CHECK(window.Studies("to_char(SDSOCSTIP, 'DD.MM.'), to_char(SDOSOCSTIP, 'DD.MM.')") == "01.10.|01.11. 01.11.|");
  CHECK(window.Studies("SISP, to_char(SDISP, 'DD.MM.'), to_char(SDOISP, 'DD.MM.')") == "A|01.02.|31.08. ||");
  // Because the interruption is later than the transfer, the new study needs a history row for the
  // month before it: state S from 1.11. The older rows of 14.9. and 10.10. stay with the former
  // study.
  CHECK(window.History("sign(HIDENT - 901), HTYP, HPODTYP, to_char(HDATUM, 'DD.MM.'), HPOZN") ==
        "0|S|S|14.09.| 0|S|D|10.10.| 0|*||01.11.|Pokračuje fak: 90020 progr: B9002 obor: BHIS "
        "1|S|S|01.11.| 1|*||01.11.|Převod z fak: 90010 progr: B9001 oboru: BINF zápis: 15.09.2025");
  // The fulfilled subject stays where it was and is copied with the mark U instead of S.
  CHECK(owners("sign(ZIDENT - 901), ZPOVINN, ZSPLSEM", "ZKOUS order by 1, 2") == "0|INF101|S 0|INF102|N 1|INF101|U");
  CHECK(owners("sign(PIDENT - 901)", "POPLATKY order by ID") == "1 0 0");
  CHECK(owners("sign(SIDENT - 901)", "STIP") + "|" + owners("sign(WIDENT - 901)", "WSTIP order by 1") == "1|-1 1");
  CHECK(owners("sign(IDENT - 901)", "SPREZKUMY where ID in (60, 61) order by ID") == "0 1");
  for (const char* table : { "DP_FINANCE order by 1", "DP_ROZHODNUTI order by 1", "FDFORM order by 1" })
    CHECK(owners("sign(SIDENT - 901)", table) == "-1 1");
  CHECK(owners("sign(ZOSIDENT - 901)", "ZDRAVOMEZ order by 1") == "-1 1");
  // The original of type B is closed with W while its copy takes the new field BHIS. The thesis of
  // type P is neither closed nor copied.
  CHECK(owners("sign(DIDENT - 901), DTYP, DUZAVRENO, DOBOR", "DIPL order by DID") == "0|B|W|BINF 0|P||BINF 1|B||BHIS");
  CHECK(owners("sign(DIDENT - 901), DATYP, DATEXT", "DIPL_ANOTACE a join DIPL d on d.DID = a.DID order by 1, 3") ==
        "0|ZAS|B dle pokynů 0|ZAS|P dle pokynů 1|ZAS|B dle pokynů");
}

// MAT101 has a first half in the summer of 2025, already fulfilled, and a second in the winter of
// 2026. Copying by the present year alone would tear them apart, so the first goes along as U and
// the second stays open as N.
TEST_CASE(
    "transfer: with the subjects of the present year both halves of one that began in the summer before go along") {
  BatchWindow window(kBelongings + R"(;
    insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZSKR, ZSEM, ZTYP, ZSPLSEM, ZSPLCELK, ZBODY, ZVYSL)
      select 901, 'MAT101', 3, 1, '2025', '2', 'ZK', 'S', 'N', 5, 'Z' from DUAL
      union all select 901, 'MAT101', 3, 2, '2026', '1', 'ZK', 'N', 'N', 5, '-' from DUAL;
    delete from ROZVST; insert into ROZVST (RSSTUDENT, RSSKR, RSSEM, RSZPOVINN)
      select 901, '2025', '2', 'MAT101' from DUAL union all select 901, '2026', '1', 'MAT101' from DUAL;
    delete from ZKTRMST; delete from ZKTERMIN; insert into ZKTERMIN (ZTID, ZTDATUM) values (1, date '2027-01-15');
    insert into ZKTRMST (STUDENT, TERMIN, ZTSTTYP, ZTSTZPOV, ZTSTSKR, ZTSTSEM) values (901, 1, 'K', 'MAT101', '2026', '1'))");
  SettingsForTests().UniversityInstallation = "other";
  CHECK_SAYS(Transfer(window, window->MStNStupr, "4", "1.11.2026", [](TForm& form) { Choose(form, "rgZk", 3); }),
             "Převod dokončen.");
  CHECK(window.House.Rows("select ZPOVINN, ZNSEM, ZSPLSEM from ZKOUS where ZIDENT > 901 order by 1, 2").join(' ') ==
        "INF101|1|U MAT101|1|U MAT101|2|N");
  // Only the timetable entry of 2026 moves; that of 2025 belongs to the time before the transfer.
  CHECK(window.House.Rows("select sign(RSSTUDENT - 901), RSSKR from ROZVST order by RSSKR").join(' ') ==
        "0|2025 1|2026");
  CHECK(window.House.Value("select sign(STUDENT - 901) from ZKTRMST") == "1");  // he comes to the examination
  // Who studies on is still one student of each.
  window.House.Run("update STUDIUM set SSTAV = 'S' where SIDENT > 901");
  // Both studies now hold rows of MAT101, yet the views must count one student with 5 credits, not
  // two with 10.
  CHECK(window.House.Rows("select SEMESTR, STUDENTU, KREDITU from VYTIZEN where PREDMET = 'MAT101'").join(' ') ==
        "1|1|5");
  CHECK(window.House.Rows("select PSKR, PSEM, PPOCET from POCET_ZKOUS where PPOVINN = 'MAT101'").join(' ') ==
        "2025|2|1");
  window.House.Run("update STUDIUM set SSTAV = 'P'");
  CHECK(window.House.Rows("select PREDMET from VYTIZEN where PREDMET = 'MAT101'").isEmpty());
}

TEST_CASE("transfer: a thesis that does not go along is told") {
  // An update reads the old values on its right side. The first thesis was already B and keeps its
  // lock Z; the second was P, so decode finds no match and yields null. Together with the defended
  // one inserted below that makes the three in the message, as no copy is chosen in the dialog.
  BatchWindow window(kBelongings +
                     R"(; update DIPL set DTYP = 'B', DZAMEK = decode(DTYP, 'B', 'Z');  -- the other: only signed up
      insert into DIPL (DIDENT, DTYP, DZAMEK, DOBHAJOBA, DUZAVRENO) values (901, 'B', 'Z', 'O', 'V'))");
  SettingsForTests().UniversityInstallation = "other";
  const std::string said = Transfer(window, window->MStNStupr, "4", "1.11.2026");
  CHECK_SAYS(said, "Studentské práce do nového studia nepřešly (3×).");
}

TEST_CASE("transfer: who corrects the end of the former study hears of the beginning of the new one") {
  BatchWindow window(kFields + kBelongings + "; update STUDIUM set SSTAV = 'S', SDSTAV = date '2026-10-01'");
  SettingsForTests().UniversityInstallation = "other";
  CHECK_SAYS(Transfer(window, window->MStNStupr, "9", "1.11.2026"), "Převod dokončen.");
  // The first round moves the end from 1.11. to 10.11. and must bring the hint. The second saves
  // without a change and stays silent, although the two dates still differ.
  for (const bool moved : { true, false }) {
    window->MStEdit.Click();
    REQUIRE(window->QStud1["SIDENT"].AsInt() == 901);
    if (moved) window->QStud1["SDSTAV"].Set("10.11.2026");
    const std::string said = window.Run(window->BStudPostRefresh);
    CAPTURE(said);
    REQUIRE_FALSE(window->Editing());
    CHECK((said.find("stále začíná 01.11.2026") != std::string::npos) == moved);
  }
  // The thesis closed by the transfer is dated by the end of the study, so it follows the
  // correction to 10.11.
  CHECK(window.House.Value("select DDNEDOKONCENIDUVOD from DIPL where DUZAVRENO = 'W'").startsWith("2026-11-10"));
}

TEST_CASE("transfer: what was judged by the former plan says nothing of the new study") {
  // The first member is pasted into the SQL, hence the quotes inside 'S' and none around null; one
  // arg fills both places. The former study keeps its judgement either way. The new one starts
  // without it, unless a next state is already entered: then N of 12.2. goes along.
  for (const auto& [next, judged] : { std::pair("null", "N|12.02.||A |||N"), { "'S'", "N|12.02.||A N|12.02.||N" } }) {
    BatchWindow window(kFields + kBelongings +
                       QString(R"(;
      update STUDIUM set SSTAV = 'S', SDSTAV = date '2026-10-01', SSPLNIL1 = 'N', SDSPLNIL1 = date '2026-02-12',
                         SSMIPOSLSZ = 'A', SNSTAV = %1, SDNSTAV = decode(%1, 'S', date '2027-10-01'))")
                           .arg(next));
    SettingsForTests().UniversityInstallation = "other";
    CHECK_SAYS(Transfer(window, window->MStNStupr, "4", "1.11.2026"), "Převod dokončen.");
    CHECK(window.Studies("SSPLNIL1, to_char(SDSPLNIL1, 'DD.MM.'), SSPLNIL2, SSMIPOSLSZ") == judged);
  }
}

TEST_CASE("transfer: a whole year that was judged before it stays so, as the next one is prepared by that") {
  // The clock stands at 5 September 2027 and the transfer is dated 1 September, after the year was
  // judged in July. The S in SSPLNIL2 must survive both on the one row and on the second study.
  for (const bool continues : { true, false }) {
    BatchWindow window(kFields + R"(;
      delete from STUDIUM where SIDENT = 902;
      update STUDIUM set SSPLNIL2 = 'S', SDSPLNIL2 = date '2027-07-05')",
                       { "Ano" }, "2027-09-05 10:00:00");
    if (!continues) SettingsForTests().UniversityInstallation = "other";
    CHECK_SAYS(Transfer(window, window->MStNStupr, "9", "1.9.2027"), "Převod dokončen.");
    CHECK(window.Studies("SSTAV, SOBOR, SPLAN, SSPLNIL2") ==
          (continues ? "S|BDAT4||S" : "Z|BINF|BINF2020|S S|BDAT4||S"));
  }
}

TEST_CASE("transfer: the diploma of a study of two fields goes along with the thesis") {
  // The choice is carried over by position, not by code. 9001R001 is the first field of the old
  // study and becomes 9002R001, the first of the new, even though the new field has 9001R001 as
  // its second. 9004R001 was second and becomes 9001R001. XXXXX is neither, so the choice is
  // dropped.
  for (const auto& [chosen, now] :
       { std::pair("9001R001", "9002R001"), { "9004R001", "9001R001" }, { "XXXXX", "" }, { "", "" } }) {
    BatchWindow window(kFields + QString(R"(;
      delete from STUDIUM where SIDENT = 902; update OBOR set STUPR = '9002', NOBOR1 = '9002R001', NOBOR2 = '9001R001' where KOD = 'BDAT4';
      update STUDIUM set SNOBOR1 = '9001R001', SNOBOR2 = '9004R001', SDIPLOBOR = '%1';
      delete from DIPL; insert into DIPL (DID, DIDENT, DTYP, DZAMEK, DNOBOR) values (1, 901, 'B', 'Z', '%1'))")
                                     .arg(chosen));
    CHECK_SAYS(Transfer(window, window->MStNStupr, "9", "1.11.2026"), "Převod dokončen.");
    CAPTURE(chosen);
    CHECK(window.Studies("SNOBOR1, SNOBOR2, SDIPLOBOR") == "9002R001|9001R001|" + std::string(now));
    // Where the choice was dropped, the field on the thesis is left out of the check.
    if (*now) CHECK(window.House.Value("select DNOBOR from DIPL") == now);
  }
}

TEST_CASE("transfer: the specialisation that ends with the former field is named") {
  // The specialisation belongs to the field named first. If that is the old field it ends and must
  // be named in a message; if it is already the new field BDAT4 it stays and nothing is said.
  for (const auto& [field, now] : { std::pair("BINF", ""), { "BDAT4", "SI" } }) {
    BatchWindow window(kFields + QString(R"(; delete from STUDIUM where SIDENT = 902; update STUDIUM set SSPEC = 'SI';
      insert into SPEC (KOD, NAZEV, SPOBOR, FAKULTA) values ('SI', 'Sítě', '%1', '90010'))")
                                     .arg(field));
    const std::string said = Transfer(window, window->MStNStupr, "9", "1.11.2026");
    CHECK_MESSAGE((said.find("Specializace SI (Sítě) skončila") != std::string::npos) == !*now, said);
    CHECK(window.Studies("SSPEC") == now);
  }
}

TEST_CASE("transfer: the diploma of partner universities follows the field") {
  // Of is the value at the former field, Before the student's own, Next that of the new field and
  // ForAll the column OBORVSE of J2. A student who agreed with his former field gets the value of
  // the next. One who had none although his field had JD stays without. With T in OBORVSE, having
  // none before as his field had none is not enough either.
  const struct {
    const char *Of, *Before, *Next, *ForAll, *Now;
  } cases[] = {
    { "JD", "JD", "", "", "|" },     { "JD", "JD", "J2", "", "J2|J" }, { "", "", "J2", "", "J2|J" },
    { "JD", "", "J2", "", "|" },     { "", "", "J2", "T", "|" },       { "JD", "JD", "J2", "T", "J2|J" },
    { "JD", "JD", "JD", "", "JD|" },
  };
  for (const auto& [of, before, next, forAll, now] : cases) {
    // The arguments go by the numbers in the script, not by the order of the members above: forAll
    // is %1, of %2, next %3 and before %4.
    BatchWindow window(kFields + QString(R"(; delete from STUDIUM where SIDENT = 902;
      delete from MUS; insert into MUS (KOD, NAZEV, TYPDIPL, OBORVSE) values ('J2', 'společný', 'J', '%1');
      insert into MUS (KOD, NAZEV) values ('JD', 'dvojí');
      update FDOPARAM set MUS = '%2' where FID = (select SFID from STUDIUM); update FDOPARAM set MUS = '%3' where FID = 9;
      update STUDIUM set SMUS = '%4')")
                                     .arg(forAll, of, next, before));
    CHECK_SAYS(Transfer(window, window->MStNStupr, "9", "1.11.2026"), "Převod dokončen.");
    INFO(of, " ", before, " ", next, " ", forAll);
    CHECK(window.Studies("SMUS, STYPDIPL") == now);
  }
}

TEST_CASE("transfer: another place of teaching since a later day stays so, and a foreign department is told") {
  // The move to 900002 is dated 10.12., after the transfer. The new study keeps it with its day,
  // while the former one, closed on 1.11., has to fall back to 900001, which the history holds for
  // the time before.
  BatchWindow window(R"(; delete from STUDIUM where SIDENT = 902;
    update STUDIUM set SVYOBEC = '900002', SDVYOBEC = date '2026-12-10', SUSTAV = 'INF';
    insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HINFO, HTRIDA)
      values (901, 'S', 'M', 'M', date '2025-09-15', '900001', '6'))");
  SettingsForTests().UniversityInstallation = "other";
  CHECK_SAYS(Transfer(window, window->MStNStupr, "4", "1.11.2026"), "nová fakulta nemá. Opravte jej u nového studia.");
  CHECK(window.Studies("SSTAV, SVYOBEC, to_char(SDVYOBEC, 'DD.MM.')") == "Z|900001| S|900002|10.12.");
}

TEST_CASE("transfer: who has advanced already goes on in that academic year") {
  // The study stands in 2027 already, so a transfer on 2 October 2027 is accepted and the new
  // study gets 2027 as its first year. A study still in 2026 is refused for such a date.
  BatchWindow window(
      "; delete from STUDIUM where SIDENT = 902; update STUDIUM set SSKR = 2027, SDSTAV = date '2027-10-01'");
  SettingsForTests().UniversityInstallation = "other";
  CHECK_SAYS(Transfer(window, window->MStNStupr, "4", "2.10.2027"), "Převod dokončen.");
  CHECK(window.Studies("SSTAV, SSKR, SROKP") == "Z|2027|2025 S|2027|2027");
}

TEST_CASE("transfer: the field that a colleague corrects meanwhile is not taken back") {
  BatchWindow window(kFields + kBelongings);
  // The colleague's update runs with the dialog open and already filled, just before OK. The
  // transfer must compare with what it had read, and leave field 8 and state P alone.
  const std::string said = Transfer(window, window->MStNStupr, "9", "2.12.2026",
                                    [&](TForm&) { window.House.Run("update STUDIUM set SFID = 8, SOBOR = 'BDAT'"); });
  CHECK_SAYS(said, "mezitím změnil jiný uživatel");
  CHECK(window.Studies("SFID, SOBOR, SSTAV") == "8|BDAT|P");
}

TEST_CASE("transfer: whatever fails, nothing of it remains") {
  BatchWindow window(kFields + kBelongings);
  SettingsForTests().UniversityInstallation = "other";
  int refused = 0;
  // Each round lets the n-th statement after OK fail, so that every point of the transfer is tried
  // in turn. The loop ends with the first n that is not reached any more.
  for (int n = 1;; ++n) {
    std::optional<FailingStatement> failing;
    Transfer(window, window->MStNStupr, "9", "1.11.2026", [&](TForm& form) {
      ChooseCopies(form);
      // Armed only now, so that the statements which open and fill the dialog are not counted.
      failing.emplace(window.House, n);
    });
    const bool reached = failing->Reached();
    // Taken away before the result is read, or the query of the test itself could be the one that
    // fails.
    failing.reset();
    const std::string stored =
        window.Studies("SSTAV, (select count(*) from HIST), (select count(*) from ZKOUS), (select count(*) from DIPL)");
    // One study in state P with 1 history row, 2 subjects and 2 theses is the untouched beginning.
    // Anything else must be the finished transfer, with two studies and 4, 3 and 3 rows; a mixture
    // of the two fails the test with its n.
    if (reached && stored == "P|1|2|2") {
      ++refused;
      continue;
    }
    REQUIRE_MESSAGE(stored == "Z|4|3|3 P|4|3|3", n);
    if (!reached) break;
    // The transfer went through although a statement failed, so the beginning is restored for the
    // next n. The rows of kFields are still there and would collide if inserted again.
    window.House.Run("delete from STUDIUM; delete from OSOBA where OIDENT in (911, 912);" + kStudies + kBelongings);
    window.List("1 = 1");
  }
  // Guards against a loop that proves nothing because hardly any failure fell inside the transfer.
  CHECK(refused > 30);
}

TEST_CASE("transfer: what is refused") {
  // The rows with SROC = 2 are refused for the field or the date that is typed, the others for
  // what the update has put into the study. A change dated on the very day of the transfer is
  // refused as well, as the cases with SDOBOR and SDNSTAV on 1.11. show.
  const struct {
    const char *Study, *Field, *Date, *Said;
  } cases[] = {
    { "SROC = 2", "1", "1.11.2026", "Zadejte nový obor studia" },
    { "SROC = 2", "3", "1.11.2026", "Druh studia B, M, N nelze měnit na doktoranda." },
    { "SROC = 2", "8", "1.11.2026", "Nemění se studijní program ani fakulta ani doba studia" },
    { "SROC = 2", "2", "1.11.2026", "nelze měnit druh studia" },
    { "SROC = 2", "9", "1.9.2026", "Studium má datum aktuálního studijního stavu po datu převodu" },
    { "SROC = 2", "9", "1.10.2027", "Datum převodu spadá do nového akad. roku." },
    { "SDOBOR = date '2026-11-01'", "9", "1.11.2026", "Studium má změnu oboru k/po datu převodu" },
    { "SDNSTAV = date '2026-11-01'", "9", "1.11.2026", "menší než datum NOVÉHO studijního stavu" },
    { "SFINANCE = '13'", "9", "1.11.2026", "Nelze měnit obor u financování 13" },
    { "SDRUH = 'C'", "9", "1.11.2026", "Změnu oboru zadejte v opravě studia" },
  };
  for (const auto& one : cases) {
    BatchWindow window(kFields + "; update STUDIUM set " + one.Study);
    CHECK_SAYS(Transfer(window, window->MStNStupr, one.Field, one.Date), one.Said);
    CHECK(window.Studies("SFID") == "1 1");
  }
}

TEST_CASE("transfer: at the university the listed studies go on, each once, until one is of another field") {
  BatchWindow window(kFields + AlsoStudy(903, "SSTAV = 'X'") + AlsoStudy(904, "SOBOR = 'NINF'"));
  // The window stands on 902, yet 901 before it is transferred too. 903 is passed over with a
  // message for its state X, and 904 is left out of this list because its other field would stop
  // the run.
  window.List("SIDENT < 904");
  LocateStudyInList(902);
  const std::string said = Transfer(window, window->MHromNStupr, "9", "1.11.2026");
  CHECK_SAYS(said, "Převod dokončen.");
  CHECK_SAYS(said, "(ID studia 903): stud. stav je X nebo není vyplněn");
  CHECK(window.Studies("SFID, to_char(SDOBOR, 'DD.MM.')") == "9|01.11. 9|01.11. 1| 1|");
  // One row for each of the two shows that neither was transferred twice.
  CHECK(window.History("HIDENT, HTYP") == "901|S 902|S");

  window.List("SIDENT > 902");
  CHECK_SAYS(Transfer(window, window->MHromNStupr, "9", "1.11.2026"),
             "Končím. Student má jiný druh, FST, obor studia nebo fakultu.");
}

// "Oprava studia" and "&OK" without a change.
static std::string SaveAsItIs(BatchWindow& window) {
  window->MStEdit.Click();
  const std::string said = window.Run(window->BStudPostRefresh);
  return window->Editing() ? said : "";
}

TEST_CASE("transfer: the past stays as it was, and the study can be saved") {
  // Ends in the middle of an update, which each case completes. Field 10 has a single year,
  // another form, another place and a plan of its own, so that one transfer changes all of them.
  const QString kShorter = kFields + R"(;
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, DELKA, MAXDELKA, MAXROC, AFID, SPLATI, VYOBEC)
      values (10, '90010', 'B', 'E', 'BDAT4', '20', '040', 1, 1, 'T', '900002');
    insert into PLANY (KOD, FAKULTA, DRUH, FST, OBOR, KREDITNI, LOD) values ('BDAT4E', '90010', 'B', 'E', 'BDAT4', 'T', '2020');
    insert into DIPL (DID, DIDENT, DTYP, DOBOR) values (901, 901, 'B', 'BINF');
    delete from STUDIUM where SIDENT = 902;
    update STUDIUM set )";
  // State D gets the day of the transfer as its beginning. Its end is dropped if it had passed by
  // 15.12., as with 30.11., and kept if it lies ahead, as with 31.1. State P keeps both of its
  // days.
  const struct {
    const char *Study, *State;  // afterwards, with its days
  } cases[] = {
    { "SSTAV = 'D', SDSTAV = date '2026-10-01', SDOSTAV = date '2026-11-30'", "D|15.12.26|" },
    { "SSTAV = 'D', SDSTAV = date '2026-10-01', SDOSTAV = date '2027-01-31'", "D|15.12.26|31.01.27" },
    { "SSTAV = 'P', SPSTAV = '1', SDSTAV = date '2026-10-01', SDOSTAV = date '2026-11-30'", "P|01.10.26|30.11.26" },
  };
  for (const auto& one : cases) {
    CAPTURE(one.Study);
    BatchWindow window(kShorter + one.Study);
    const std::string said = Transfer(window, window->MStNStupr, "10", "15.12.2026");
    CHECK_SAYS(said, "Studijní plán BINF2020 byl podle oboru nahrazen plánem BDAT4E.");
    CHECK_SAYS(said, "Ročník 2 nový obor nemá, byl změněn na 1.");
    CHECK(window.Studies("SSTAV, to_char(SDSTAV, 'DD.MM.YY'), to_char(SDOSTAV, 'DD.MM.YY')") == one.State);
    CHECK(window.Studies("SFST, SVYOBEC, SPLAN, to_char(SDDRUHFST, 'DD.MM.'), to_char(SDVYOBEC, 'DD.MM.')") ==
          "E|900002|BDAT4E|15.12.|15.12.");
    // The form is E from 15.12. on; for a day in March the history must still answer D.
    CHECK(GetStudyValueAtDate(901, StudyValue::Form, { 2026, 3, 1 }) == "D");
    CHECK(window.House.Value("select max(DOBOR) from DIPL where DIDENT = 901") == "BDAT4");
    CHECK(SaveAsItIs(window) == "");
  }
}

TEST_CASE("transfer: who returns on its day was interrupted until then") {
  BatchWindow window(kFields + "; delete from STUDIUM where SIDENT = 902");
  // A QVariantMap hands the columns over sorted by name, not in the order in which they are
  // written in the call.
  const auto edit = [&](const QVariantMap& typed) {
    window->MStEdit.Click();
    for (const auto& [column, value] : typed.asKeyValueRange()) window->QStud1[column].Set(value);
    const std::string said = window.Run(window->BStudPostRefresh);
    INFO(said);
    REQUIRE_FALSE(window->Editing());
  };
  edit({ { "SSTAV", "P" }, { "SPSTAV", "1" }, { "SDSTAV", "1.10.2026" }, { "SDOSTAV", "30.6.2027" } });
  CHECK_SAYS(Transfer(window, window->MStNStupr, "9", "15.12.2026"), "Převod dokončen.");
  edit({ { "SSTAV", "S" }, { "SPSTAV", "" }, { "SDSTAV", "15.12.2026" }, { "SDOSTAV", "" } });
  CHECK(window.Studies("SSTAV, to_char(SDSTAV, 'DD.MM.')") == "S|15.12.");
  // The return falls on the day of the transfer, so the history must show the interruption of
  // 1.10. and no further state in between.
  CHECK(window.History("HPODTYP, to_char(HDATUM, 'DD.MM.')", "HTYP = 'S' and HTRIDA < '7'") == "S|14.09. P|01.10.");
}

TEST_CASE(
    "transfer: at another faculty only a supervisor who works there stays, and no thesis is reserved at the old") {
  // A2 is the same person as 00021, but at the new faculty; 00013 has no such number there. So the
  // first supervisor goes on as A2 and the second is removed.
  BatchWindow window(kFields + R"(;
    insert into UCITNUM (UKOD, UOIDENT, UFAKULTA, UUSTAV)
      select 'A2', UOIDENT, '90020', 'HIS' from UCITNUM where UKOD = '00021';
    update STUDIUM set SUCIT = '00021', SDUCIT = date '2026-10-01', SUCIT2 = '00013', SDUCIT2 = date '2026-10-01';
    delete from ZAM2STUDIUM;
    insert into ZAM2STUDIUM (ID, SIDENT, ZAMKOD, TYP, DOD, DDO)
      select 1, 901, '00021', 'S', null, date '2027-06-30' from DUAL union all select 2, 901, '00013', 'K', null, null from DUAL
      union all select 3, 901, '00021', 'K2', date '2027-01-01', null from DUAL;
    delete from DIPL;
    insert into DIPL (DID, DIDENT, DTYP, DFAK, DOBOR)
      select 1, 901, 'B', '90010', 'BINF' from DUAL union all select 2, 902, 'B', '90010', 'BINF' from DUAL
      union all select 3, 901, 'B', '90020', 'BHIS' from DUAL)");
  const std::string said = Transfer(window, window->MStNStupr, "4", "1.11.2026");
  CHECK_SAYS(said, "na nové fakultě není, u studia byl zrušen.");
  CHECK_SAYS(said, "Přihlášení ke stud. práci původní fakulty bylo zrušeno.");
  // Thesis 1 is at the old faculty and loses its student. Thesis 2 belongs to another study, and
  // thesis 3 is at the new faculty already, so both stay.
  CHECK(window.House.Rows("select DIDENT from DIPL order by DID") == QStringList{ "", "902", "901" });
  CHECK(window.Studies("SFAK, SPLAN, SREF, SUCIT, SUSTAV, SUCIT2") ==
        "90020|BHIS2020|REFH|A2|HIS| 90010|BINF2020|REFP|00021||00013");
  // What was running on 1.11. ends the day before. That of 00021 goes on as A2 to its old end of
  // 30.6., that of 00013 has no successor, and the one that begins on 1.1. goes over to A2 as a
  // whole.
  CHECK(window.House
            .Rows("select ZAMKOD, to_char(DOD, 'DD.MM.'), to_char(DDO, 'DD.MM.') from ZAM2STUDIUM"
                  " order by ID")
            .join(' ') == "00021||31.10. 00013||31.10. A2|01.11.|30.06. A2|01.01.|");
  CHECK(window.Studies("to_char(SDUCIT, 'DD.MM.'), SDUCIT2") == "01.11.| 01.10.|2026-10-01 00:00:00");
  CHECK(window.History("HPODTYP, HINFO, to_char(HDATUM, 'DD.MM.')", "HTYP = 'U'") == "S|00021|01.10. K|00013|01.10.");
}

TEST_CASE("transfer: its day is put right as that of the field, and what it has dated follows") {
  // The first day is that of the transfer, any further ones are corrections made by hand
  // afterwards. Everything that carries a date from the transfer is joined into one string, so two
  // ways to the same day can be compared.
  const auto play = [](const QStringList& days) {
    BatchWindow window(R"(;
      insert into UCITNUM (UKOD, UOIDENT, UFAKULTA, UUSTAV)
        select 'A2', UOIDENT, '90020', 'HIS' from UCITNUM where UKOD = '00021';
      update STUDIUM set SUCIT = '00021', SDUCIT = date '2026-10-01';
      delete from ZAM2STUDIUM; delete from DIPL;
      insert into ZAM2STUDIUM (ID, SIDENT, ZAMKOD, TYP, DDO)
        select 1, 901, '00021', 'S', null from DUAL union all select 2, 901, '00013', 'K', date '2026-10-20' from DUAL
        union all select 3, 902, '00021', 'S', date '2026-10-31' from DUAL;
      insert into DIPL (DID, DIDENT, DTYP, DZAMEK, DFAK, DOBOR) select SIDENT, SIDENT, 'B', 'Z', '90010', 'BINF' from STUDIUM)");
    Transfer(window, window->MStNStupr, "4", days.first());
    CurrentRights.UFiltr[tbSTUD].clear();  // the role works for all faculties
    for (const QString& day : days.mid(1)) {
      window->MStEdit.Click();
      // Both columns carry the day of the transfer, so they are moved together.
      for (const char* column : { "SDOBOR", "SDSTAV" }) window->QStud1[column].Set(day);
      const std::string said = window.Run(window->BStudPostRefresh);
      INFO(said);
      REQUIRE_FALSE(window->Editing());
    }
    return window.Studies("SFAK, SDNOVAAKR, SDOBOR, SDUCIT") +
           window.House.Rows("select DDNEDOKONCENIDUVOD from DIPL order by DID").join(' ').toStdString() +
           window.House.Rows("select ZAMKOD, DOD, DDO from ZAM2STUDIUM order by ID").join(' ').toStdString();
  };
  // A corrected day must leave the same rows as if it had been typed at once, whether it moves
  // later or earlier. The row that ended on 20.10. and that of study 902, which ends on 31.10.
  // just like one closed by the transfer, must not be moved along.
  CHECK(play({ "1.11.2026", "5.12.2026" }) == play({ "5.12.2026" }));
  CHECK(play({ "5.12.2026", "1.11.2026" }) == play({ "1.11.2026" }));
}

TEST_CASE("transfer: at another faculty he keeps only the ceremonies in which it takes part") {
  // Left gives for each study the faculty, the graduation and the years of the two ceremonies. A
  // new study takes the ceremonies over and the former one is emptied; if the new faculty has no
  // part in them they vanish from both, while the fellow student keeps his.
  const struct {
    bool TakesPart, NewStudy;
    const char* Left;  // to his study, to a fellow student's and to the one that follows his
  } cases[] = { { true, false, "90020|92|27|2026 90010|92|27|2026" },
                { false, false, "90020||| 90010|92|27|2026" },
                { true, true, "90010||| 90010|92|27|2026 90020|92|27|2026" },
                { false, true, "90010||| 90010|92|27|2026 90020|||" } };
  for (const auto& [takesPart, newStudy, left] : cases) {
    CAPTURE(left);
    BatchWindow window(QString(R"(;
      delete from PROMOCE_FAKULTA; delete from PROMOCE_TERMIN; delete from IMAT2USA; delete from ZMENASP;
      insert into PROMOCE_TERMIN (TIDTERMIN, TTYP, TSTAV, TOD) values (91, 'I', 'O', date '2026-12-24');
      insert into PROMOCE_TERMIN (TIDTERMIN, TTYP, TSTAV, TOD) values (92, 'P', 'O', date '2027-06-20');
      insert into PROMOCE_FAKULTA (FIDTERMIN, FFAK) select TIDTERMIN, '%1' from PROMOCE_TERMIN;
      insert into IMAT2USA (SIDENT, IDIMAT, DATIMAT) select SIDENT, 91, date '2026-12-24' from STUDIUM;
      update STUDIUM set SIDDIPL = 92, SDDIPL = date '2027-06-20', SDDIPLPREDAN = date '2027-06-20')")
                           .arg(takesPart ? "90020" : "90010"));
    if (newStudy) SettingsForTests().UniversityInstallation = "other";
    const std::string said = Transfer(window, window->MStNStupr, "4", "1.11.2026");
    // The message is due exactly when the ceremony is lost. Passing from the former study to the
    // new one does not count as a removal.
    CHECK((said.find("odebrán z termínu: imatrikulace 24.12.2026") == std::string::npos) == takesPart);
    CHECK((said.find("odebrán z termínu: promoce 20.06.2027") == std::string::npos) == takesPart);
    CHECK(window.Studies("SFAK, SIDDIPL, to_char(SDDIPLPREDAN, 'YY'),"
                         " (select to_char(max(DATIMAT), 'YYYY') from IMAT2USA i where i.SIDENT = STUDIUM.SIDENT)") ==
          left);
  }
}

TEST_CASE("transfer: an agreement of the former faculty goes, and a financing that does not fit the language is told") {
  BatchWindow window(R"(;
    insert into SMLOUVY (KOD, NAZEV, FAKULTA, STAZSTAT, TYPSTAZE) values ('77', 'Graz', '90010', '276', 'E');
    update OBOR set JAZYK = 'ENG' where KOD = 'BHIS';
    delete from POPLATKY; insert into POPLATKY (PIDENT, TYP, STAV, FAKULTA) values (901, 'XSAMO', 'F', '90010');
    insert into POPLATKY (PIDENT, TYP, STAV, FAKULTA) values (901, 'XSAMO', 'S', '90010'), (901, 'XSAMO', 'K', '90010');
    delete from STIP; delete from STIP_MESIC;
    insert into STIP_MESIC values ('90010', '202612'); insert into STIP_MESIC values ('90020', '202701');
    insert into STIP (SIDENT, ROKMES) select 901, M from (select '202611' M from DUAL union select '202612' from DUAL
                                                          union select '202701' from DUAL);
    update STIP set ZDROJ = (select min(KOD) from FISKJ where FAKULTA = '90010');
    delete from WSTIP; delete from DP_MFVS;
    insert into DP_MFVS (FAKULTA, ROK, TYPSTIP)
      select '90010', '2026', 'PF6' from DUAL union all select '90020', '2026', 'FF6' from DUAL
      union all select '90010', '2027', 'PF7' from DUAL union all select '90020', '2027', 'FF7' from DUAL;
    insert into WSTIP (WID, WIDENT, TYPSTIP, ROKMES, WDP)
      select 1, 901, 'PF6', '202611', date '2026-11-20' from DUAL union all select 2, 901, 'PF6', '202612', null from DUAL
      union all select 3, 901, 'PF6', '202709', null from DUAL union all select 4, 901, 'PF7', '202710', null from DUAL
      union all select 5, 901, 'UCE', '202709', null from DUAL union all select 6, 902, 'PF6', '202709', null from DUAL;
    update PARAMS set PAAKTSKR = 2027 where PATAG = '90020';
    update STUDIUM set SSTAV = 'V', SDOSTAV = date '2027-06-30', SSTAZ = 'E', SSTAZSTAT = '276', SSTAZSML = '77')");
  const std::string said = Transfer(window, window->MStNStupr, "4", "1.11.2026");
  CHECK_SAYS(
      said,
      "má nová fakulta 2027/01, původní 2026/12. Zajistěte, aby student dostal stipendia za měsíce mezi nimi (2×)");
  // PF6 and PF7 are replaced by the types which the new faculty has for the same year in DP_MFVS,
  // FF6 and FF7. Row 1 has its WDP date already and stays, UCE has no counterpart there, and the
  // last row belongs to 902.
  CHECK(window.House.Rows("select TYPSTIP from WSTIP order by WID").join(' ') == "PF6 FF6 FF6 FF7 UCE PF6");
  CHECK_SAYS(said, "Přiznaná stipendia (1×) mají zdroj financování původní fakulty.");
  CHECK_SAYS(said, "Smlouva ke stáži 77 je původní fakulty a byla u studia zrušena.");
  CHECK_SAYS(said, "Nová fakulta má akad. rok 2027, studium 2026.");
  CHECK_SAYS(said, "Opravte financování studia.");
  CHECK(window.Studies("SFAK, SSTAV, SSTAZSML") == "90020|V| 90010|V|77");
  // Sorted by STAV the rows are F, K and S: the one with F stays with the old faculty, the other
  // two go over.
  CHECK(window.House.Rows("select FAKULTA from POPLATKY order by STAV").join(' ') == "90010 90020 90020");
  // Does by hand what the message on financing asks for, after which the study has to pass an
  // ordinary save.
  window.House.Run("update STUDIUM set SFINANCE = '6' where SIDENT = 901");
  CHECK(SaveAsItIs(window) == "");
}

TEST_CASE("transfer: a doctoral scholarship ends with the full-time form") {
  BatchWindow window(R"(;
    insert into FDOPARAM (FID, FAKULTA, DRUH, FST, OBOR, DELKA, MAXDELKA, MAXROC, AFID, SPLATI, VYOBEC)
      values (10, '90010', 'D', 'E', 'DINF', '50', '080', 5, 3, 'T', '900001');
    update STUDIUM set SDRUH = 'D', SFID = 3, SOBOR = 'DINF', SSTAVPHDSTIP = '1', SDSTAVPHDSTIP = SDSTUPR;
    delete from STIP; delete from WSTIP; delete from STIPARCH;
    insert into STIPARCH (SIDENT, TYPSTIP, CASTKA, ROKMES) values (901, 'DSP', 9000, '202610');
    insert into STIPARCH (SIDENT, TYPSTIP, CASTKA, ROKMES) values (901, 'DSP', 9000, '202611');
    insert into WSTIP (WIDENT, ROKMES) select SIDENT, '202701' from STUDIUM union all select 901, '202610' from DUAL)");
  // The transfer opens a second dialog on its way, which needs a handler of its own beside the one
  // in Transfer.
  const InWindow scholarships("FObdobi", [](TForm& form) { Click(form, "BOK"); });
  const std::string said = Transfer(window, window->MStNStupr, "10", "1.11.2026");
  // Of the prepared scholarships of 901 the one for 2027/01 goes, since it lies after 1.11., while
  // that for 2026/10 stays. Study 902 keeps its row for the same month of January.
  CHECK(window.House.Rows("select WIDENT, ROKMES from WSTIP order by 1").join(' ') == "901|202610 902|202701");
  CHECK_SAYS(said, "Doktorské stipendium skončilo");
  CHECK_SAYS(said, "uzavřené měsíce od 2026/11 (1×) zůstala zapsána");  // the transfer is entered in December
  // The state of the scholarship turns to 2 on the day of the transfer; the former state 1 is kept
  // in the history with its beginning of 15.9.
  CHECK(window.Studies("SFST, SSTAVPHDSTIP, to_char(SDSTAVPHDSTIP, 'DD.MM.')") == "E|2|01.11. D|1|15.09.");
  CHECK(window.History("HINFO, to_char(HDATUM, 'DD.MM.')", "HPODTYP = 'G'") == "1|15.09.");
}

TEST_CASE("another field brings another plan, and by that one the conditions of the state examination are not met") {
  // The same rule is tried on two commands, each with its own dialog: a transfer into field 9, and
  // a mere change of field to 8 within the programme.
  for (const bool transferred : { true, false }) {
    CAPTURE(transferred);
    BatchWindow window(kFields + R"(;
      update PARAMS set PABRISAKONTRSZ = 'A'; update STUDIUM set SSMIPOSLSZ = 'A'; delete from SZZKOUS;
      insert into SZZKOUS (SID, POVINN, VZNIK) select SIDENT, 'SZINF', date '2026-11-02' from STUDIUM)");
    // The change of field works on the whole list, so 902 is kept out of it and shows the
    // untouched state.
    window.List("SIDENT = 901");
    const InWindow dialog(transferred ? "FObDat" : "FObDatObor", [&](TForm& form) {
      Fill(form, "eFidKod", transferred ? "9" : "8");
      Fill(form, "eDatum", "1.11.2026");
      Click(form, "bOK");
    });
    window.Run(transferred ? window->MStNStupr : window->MHromObor);
    CHECK(window.Studies("SOBOR, SSMIPOSLSZ, (select count(*) from SZZKOUS where SID = SIDENT)") ==
          (transferred ? "BDAT4|N|0 BINF|A|1" : "BDAT|N|0 BINF|A|1"));
  }
}

TEST_CASE("without a plan there are no conditions of the state examination, and the next one brings them back") {
  for (const bool alone : { true, false }) {
    CAPTURE(alone);
    // The plan is moved to the field of the studies, and its one condition asks for INF101, which
    // everybody has passed. Only the missing plan keeps the row in SZZKOUS from arising, so giving
    // 901 the plan must create it at once.
    BatchWindow window(kFields + R"(;
      update PLANY set OBOR = 'BDAT'; delete from POVINNSZ; delete from ZKOUS; delete from SZZKOUS;
      insert into POVINNSZ (POVINN, PLANKOD, TERMKONTR) values ('SZINF', 'BINF2020', 'SZA');
      update KONTROLY set TYP = 'N', POVINN = 'INF101' where TERMIN = 'SZA';
      insert into ZKOUS (ZIDENT, ZPOVINN, ZMARX, ZNSEM, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM, ZSPLCELK, ZDATUM)
        select SIDENT, 'INF101', 1, 1, '2025', '2025', 1, 'K', '1', 'S', 'S', date '2026-01-20' from STUDIUM;
      update PARAMS set PABRISAKONTRSZ = 'A'; update STUDIUM set SOBOR = 'BDAT', SFID = 8, SPLAN = null)");
    window.List("SIDENT = 901");
    // One way is the edit of a single study, the other the command for the whole list; both have
    // to end with the same rows.
    if (alone) {
      LocateStudyInList(901);
      FStudent->MStEdit.Click();
      FStudent->QStud1["SPLAN"].Set("BINF2020");
      FStudent->BStudPostRefresh.Click();
    } else {
      const InWindow dialog("FHromPlan", [](TForm& form) { Click(form, "BPracuj"); });
      window.Run(window->MHromPlan);
    }
    CHECK(window.Studies("SPLAN, (select count(*) from SZZKOUS where SID = SIDENT)") == "BINF2020|1 |0");
  }
}

TEST_CASE("whoever goes from the common base into the field that he has chosen gets its specialisation and plan, too") {
  // The chosen field counts only if it is the one entered, and 8 is BDAT. Then the reserved SI
  // becomes the specialisation and brings the plan SITE. Otherwise ZA is dropped and the plan
  // without a specialisation, DAT, is taken.
  for (const auto& [chosen, now] : { std::pair("BDAT", "SI||"), { "BDAT4", "||" }, { "", "||" } }) {
    BatchWindow window(kFields + QString(R"(; delete from STUDIUM where SIDENT = 902;
      update STUDIUM set SSPEC = 'ZA', SOBORSPEC = '%1', SSPECPUL1 = decode('%1', '', '', 'SI');
      insert into PLANY (KOD, FAKULTA, DRUH, FST, OBOR, KREDITNI) values ('DAT', '90010', 'B', 'D', 'BDAT', 'T');
      insert into PLANY (KOD, FAKULTA, DRUH, FST, OBOR, SPEC, KREDITNI) values ('SITE', '90010', 'B', 'D', 'BDAT', 'SI', 'T');
      insert into SPEC (KOD, NAZEV, SPDRUH, SPOBOR, FAKULTA) values ('SI', 'Sítě', 'B', 'BDAT', '90010'))")
                                     .arg(chosen));
    const InWindow dialog("FObDatObor", [&](TForm& form) {
      Fill(form, "eFidKod", "8");
      Fill(form, "eDatum", "1.11.2026");
      Click(form, "bOK");
    });
    CHECK_SAYS(window.Run(window->MHromObor), "Specializace");
    CAPTURE(chosen);
    CHECK(window.Studies("SSPEC, SOBORSPEC, SSPECPUL1") == now);
    CHECK(window.Studies("SPLAN") == (QString(chosen) == "BDAT" ? "SITE" : "DAT"));

    // Who was changed before has both still.
    window.House.Run("update STUDIUM set SOBORSPEC = 'BDAT', SSPECPUL1 = 'SI'");
    // An ordinary save is enough to clear the two leftovers, and it must not turn them into a
    // specialisation that the study does not have.
    window->MStEdit.Click();
    window.Run(window->BStudPostRefresh);
    CHECK_FALSE(window->Editing());
    CHECK(window.Studies("SSPEC, SOBORSPEC, SSPECPUL1") == now);
  }
}

TEST_CASE("field and place of teaching change for all listed studies, with history and a note") {
  BatchWindow window(kFields + "; update STUDIUM set SDOBOR = date '2026-01-01' where SIDENT = 902");
  // Serves both commands, whose dialogs differ in name and in the edit for the value. Without a
  // date no note is written either.
  const auto change = [&](TMenuItem& command, const QString& name, const QString& edit, const QString& value,
                          const QString& date) {
    const InWindow dialog(name, [&](TForm& form) {
      Fill(form, edit, value);
      Fill(form, "eDatum", date);
      Fill(form, "e2Pozn", date.isEmpty() ? "" : "stěhování");
      Click(form, "bOK");
    });
    return window.Run(command);
  };
  window.House.Run(
      "update STUDIUM set SSTAV = 'A', SDSTAV = date '2026-12-01', SDKONTRTISKDIPL = date '2026-12-18', SAFID = 2"
      " where SIDENT = 901");
  const std::string said = change(window->MHromObor, "FObDatObor", "eFidKod", "8", "");
  // Without a date the field is corrected as a whole. 902 has a change of field dated 1.1.2026 and
  // is passed over.
  CHECK_SAYS(said, "(ID studia 902): už měl změnu oboru");
  CHECK_SAYS(said, "(ID studia 901): Podle opraveného oboru náleží absolventovi titul \"Bc.\"");
  CHECK_SAYS(said, "(ID studia 901): Údaje pro doklady o absolvování");
  CHECK(window.Studies("SOBOR, SAFID") == "BDAT|1 BINF|");
  CHECK(window->CurrentKey() == "901");  // not the last one, for whom the next command is not meant

  window.List("SIDENT = 902");
  CHECK_SAYS(change(window->MHromVyObec, "FObDatObec", "eObor", "900001", "1.11.2026"), "Nemění se obec výuky");
  CHECK_SAYS(change(window->MHromVyObec, "FObDatObec", "eObor", "900002", "1.11.2026"), "Změna obce výuky dokončena");
  // The history keeps the former value, BINF or 900001, not the new one. The refused run to the
  // same place has left neither a row nor a note.
  CHECK(window.History("HIDENT, HTYP, HPODTYP, HINFO, HPOZN") == "901|N|O|BINF| 902|M|M|900001| 902|*|||stěhování");

  // A wrong place is put right by another run with the same day.
  CHECK_SAYS(change(window->MHromVyObec, "FObDatObec", "eObor", "900001", "1.11.2026"), "Změna obce výuky dokončena");
  // The same day counts as a correction of that change: the place is 900001 again and the day
  // stays 1.11.
  CHECK(window.House.Rows("select SVYOBEC, to_char(SDVYOBEC, 'DD.MM.') from STUDIUM where SIDENT = 902") ==
        QStringList{ "900001|01.11." });
  // A day before the recorded 1.11. is refused, as it would put a change in front of a later one.
  CHECK_SAYS(change(window->MHromVyObec, "FObDatObec", "eObor", "900002", "1.10.2026"), "změněnou později");
}

TEST_CASE("the date of enrolment into the programme is corrected, but not to that of a twin") {
  BatchWindow window(AlsoStudy(903));
  LocateStudyInList(903);
  const InWindow dialog("FDruh_new", [&](TForm& form) {
    Fill(form, "editDStupr", "15.9.2025");
    CHECK_SAYS(window.Run(Named(form, "bOK")), "U osoby nalezeno shodné studium");
    Fill(form, "editDStupr", "20.9.2025");
    // Each round lets a later statement fail, until a save goes through and closes the dialog. The
    // limit of 100 keeps a dialog that refuses for another reason from looping for ever.
    for (int n = 1; n < 100 && form.ModalResult == mrNone; ++n) {  // a failed save leaves the dialog open
      const FailingStatement failing(window.House, n);
      window.Run(Named(form, "bOK"));
    }
  });
  window.Run(window->MStEditDruh);
  CHECK(window.Studies("to_char(SDSTUPR, 'DD.')") == "15. 15. 20.");
  // A single row with the old date 16.9. shows that the failed attempts left no history behind.
  CHECK(window.History("HIDENT, HPODTYP, HINFO") == "903|Z|16.09.2025");
}

TEST_CASE("the date of enrolment that a colleague has put right, or whose study he has ended meanwhile, stays") {
  BatchWindow window("");
  LocateStudyInList(901);
  // Both changes are made with the dialog open, the second one on top of the first. So 12.9. is
  // expected in both rounds: once as the colleague's date, then because the ended study must not
  // be changed.
  for (const QString change : { "SDSTUPR = date '2025-09-12'", "SSTAV = 'Z', SDSTAV = date '2026-12-01'" }) {
    const InWindow dialog("FDruh_new", [&](TForm& form) {
      Fill(form, "editDStupr", "10.9.2025");
      window.House.Run("update STUDIUM set " + change + " where SIDENT = 901");
      CHECK_SAYS(window.Run(Named(form, "bOK")), "mezitím změnil jiný uživatel");
    });
    window.Run(window->MStEditDruh);
    CHECK(window.Studies("to_char(SDSTUPR, 'DD.')") == "12. 15.");
  }
}

TEST_CASE("the date of enrolment: who is only admitted is so since then, and can be saved") {
  BatchWindow window("; update STUDIUM set SSTAV = 'X', SDSTAV = SDSTUPR, SDZAPIS = null");
  // The day is moved once back and once forward. The date of state X has to follow each time, or
  // the save without a change would be refused.
  for (const QString date : { "10.9.2025", "22.9.2025" }) {
    const InWindow dialog("FDruh_new", [&](TForm& form) {
      Fill(form, "editDStupr", date);
      Click(form, "bOK");
    });
    window.Run(window->MStEditDruh);
    CHECK(SaveAsItIs(window) == "");
  }
  CHECK(window.Studies("to_char(SDSTUPR, 'DD.'), to_char(SDSTAV, 'DD.')") == "22.|22. 15.|15.");
}

TEST_CASE("only fields that fit are offered: successors for a transfer, those of the programme for a change") {
  BatchWindow window(kFields + "; insert into ZMENASP values (1, 9)");
  // The picker opens from the button in the dialog, so both handlers must be in place before the
  // command runs. A result of -1 means that no picker with a grid came up.
  const auto offered = [&](TMenuItem& command, const QString& name) {
    int rows = -1;
    const InWindow picker("FNum", [&](TForm& form) {
      for (TComponent* component : form.Components) {
        if (const auto* grid = dynamic_cast<DataGrid*>(component)) rows = grid->Data()->Count();
      }
    });
    const InWindow dialog(name, [](TForm& form) { Click(form, "btFidObor"); });
    window.Run(command);
    return rows;
  };
  // The row (1, 9) in ZMENASP makes field 9 the one successor of field 1, so the transfer offers
  // nothing else.
  CHECK(offered(window->MStNStupr, "FObDat") == 1);
  CHECK(offered(window->MHromObor, "FObDatObor") == 3);
}
