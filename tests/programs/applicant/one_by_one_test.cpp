// Bulk filling ends in the same applications as the save of each single one.
#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "programs/applicant/record/open_applications.h"
#include "programs/one_by_one.h"
#include "programs/student/running_window.h"

// Beside ordinary ones: paid, admitted, refused, enrolled, stopped, a second one of a person, closed, another
// faculty's.
static const QString kDifficult = kOpenApplications + R"(;
  insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, OOBC, ORSTAT) select 820 + N, 'Osoba' || N, 'Jana', '203', '203'
    from (select 1 N from DUAL union all select 2 from DUAL union all select 3 from DUAL union all select 4 from DUAL
          union all select 5 from DUAL union all select 6 from DUAL);
  insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USPIS, UFID, UDRUH, UFST, UOBOR, USTUPR, UNOBOR1, UVYJAZYK, USKR, UBEH, UREF,
                         UPLATBA, UDPRIHL, UVPR, UPRIJAT, UVPRDOPLNOVACI, UVPRPREZKUM, UPREZKUM, UPREZKUMPREDAN,
                         UODKUD, URMAT, UICO, USTATSS, UUJAKAADR, UVZDELANI, UPODKLADY)
  select UOIDENT0, UOIDENT0, UFAK, USPIS, UFID, UDRUH, UFST, UOBOR, USTUPR, UNOBOR1, UVYJAZYK, USKR, UBEH, UREF,
         UPLATBA, UDPRIHL, UVPR, UPRIJAT, UVPRDOPLNOVACI, UVPRPREZKUM, UPREZKUM, UPREZKUMPREDAN,
         UODKUD, URMAT, UICO, USTATSS, UUJAKAADR, UVZDELANI, UPODKLADY
    from PRIHLASKA, (select OIDENT UOIDENT0 from OSOBA where OIDENT between 821 and 826) where UIDENT = 801;
  update PRIHLASKA set UPLATBA = 'A', UZK1 = 35, UZK2 = 20, UZK = 55, UVPR = '10', UPRIJAT = 'A' where UIDENT = 821;
  update PRIHLASKA set UZK1 = 10, UZK2 = 10, UZK = 20, UVPR = '30', UDROZH = date '2026-12-10' where UIDENT = 822;
  update PRIHLASKA set UZK1 = 35, UZK2 = 20, UZK = 55, UVPR = '10', UPRIJAT = 'A', UDROZH = date '2026-12-10', UZAPIS = 'B' where UIDENT = 823;
  update PRIHLASKA set UPDAT1 = date '2027-01-20' where UIDENT = 825;
  update PRIHLASKA set UDPRIHL = date '2026-11-20', UREF = 'REFP', UNOBOR1 = decode(UFID, 1, '9001R001', '9001T001'), UVYJAZYK = 'CZE', UPRIJAT = nvl(UPRIJAT, 'N'), UBONIFIKACE = 'N', UDOPLNOVACI = 'N',
    UPRBEZPR = 'N', UZVLASTNI = 'N', UZK1UZN = 'N', UZK2UZN = 'N', UZK3UZN = 'N', UZK4UZN = 'N', UZK5UZN = 'N', UZK6UZN = 'N',
    UZK7UZN = 'N', UZK8UZN = 'N', UZK1KOLO = nvl(UZK1KOLO, '0'), UVPRPREPOCITAT = 'N';
  update PRIHLASKA set UZASTAVENEPRIJRIZ = 'A', UDUVODZASTAVENI = 'P', UDZASTAVENEPRIJRIZ = date '2026-12-10', UZK1KOLO = null where UIDENT = 824)";

// Each case runs the same change twice on its own fresh data, once through the edit and save of
// each application and once through FillForAll, and then compares what the two runs changed. The
// single saves are the yardstick, so a new rule in the save has to hold for the bulk filling too.
TEST_CASE("bulk filling ends in the same rows as the saves of the single applications" * doctest::skip(OnServer())) {
  const struct {
    // Value is the text that the bulk filling gets, Typed the same value as the edit of a single
    // application takes it. An empty text goes with a null QVariant, so these cases clear the
    // column, and "18.12.2026" goes with a QDate.
    const char *Column, *Value;
    QVariant Typed;
  } cases[] = {
    { "UREF", "REFH", "REFH" },
    { "UPLATBA", "A", "A" },
    { "UREF", "", {} },
    { "UDPRIHL", "", {} },
    { "UVPR", "10", "10" },
    { "UVPR", "40", "40" },
    { "UVPR", "50", "50" },  // only for courses
    { "UDROZH", "18.12.2026", QDate(2026, 12, 18) },
    { "UPDAT1", "20.1.2027", QDate(2027, 1, 20) },
    { "UVZDELANI", "N", "N" },
  };
  for (const auto& one : cases) {
    CAPTURE(std::string(one.Column) + " = " + one.Value);
    std::string said;
    // House and window are built anew for each call, so the second run can't see rows the first
    // one changed. The messages are taken while the window still exists, and the Changes object
    // outlives both.
    const auto changes = [&](const std::function<void(TestHouse&, ApplicantWindow&)>& work) {
      TestHouse house(kDifficult);
      ApplicantWindow window({ "Ano" });
      const Changes made([&] { work(house, window); });
      said += window.Said.Take() + "\n--\n";
      return made;
    };
    const Changes single = changes([&](TestHouse& house, ApplicantWindow& window) {
      // The keys are read once, before the first save, so a save that changes the rows doesn't
      // disturb the loop. Closed applications and those of another faculty stay out of it; if the
      // bulk filling touched them, the first check below would fail.
      for (const QString& key :
           house.Rows("select UIDENT from PRIHLASKA where USPIS = 'O' and UFAK = '90010' order by UIDENT")) {
        LocateApplication(key.toInt());
        // An application that already has the value isn't edited at all: with UPLATBA = A this
        // skips 821, which the data above has set to A.
        if (FUchazec->QUcha1[one.Column].Value() == one.Typed) continue;
        window.Edit(key.toInt(), { { one.Column, one.Typed } });
        Save(window);
        said += key.toStdString() + ": " + window.Said.Take() + "\n";
        // A save can leave the window in editing. The edit has to be ended before the next key, or
        // the following application would be located with this one still open.
        if (window->Editing()) EndApplicationEdit([] { RefreshApplicantSelection(); });
      }
    });
    const Changes bulk = changes([&](TestHouse&, ApplicantWindow&) { FillForAll("NUCHA", one.Column, one.Value); });
    INFO(said);
    // The first check finds what only the bulk filling changed, the second what only the single
    // saves changed. Both together mean equality; for UDROZH the second is dropped, because a list
    // may change less, but still nothing else.
    CHECK(bulk.Without(single) == "");
    // The QString makes this a comparison of texts; two const char pointers would be compared by
    // address.
    if (one.Column != QString("UDROZH")) CHECK(single.Without(bulk) == "");  // a list leaves some out, see below
  }
}

TEST_CASE("publishing the results of a list changes none, and ends the assessment of a refused one's education") {
  // Results and points disagree on purpose: 822 stands at 30 and 825 at 90, though both have 55
  // points with MINPRIJAT at 40. A filling that worked the results out again on its way would show
  // in the comparison of the rows before and after.
  TestHouse house(kDifficult + R"(;
    update FDOPARAM set MINPRIJAT = 40;
    update PRIHLASKA set UZK1 = 35, UZK2 = 20, UZK = 55, UVPR = decode(UIDENT, 822, '30', 825, '90', UVPR);
    insert into VZDELANIPRED (PID, PUOIDENT, PUFAK, PUSKR, PVYSL)
    select UIDENT, UOIDENT, UFAK, USKR, 'X' from PRIHLASKA where UIDENT in (822, 825))");
  ApplicantWindow window({ "Ano" });
  const QString results = "select UIDENT, UVPR, UPRIJAT, UZK from PRIHLASKA order by UIDENT";
  const QStringList before = house.Rows(results);
  FillForAll("NUCHA", "UVYSLVEREJNY", "a");
  FillForAll("NUCHA", "UTERMINVEREJNY", "A");
  ProcessMessages();
  CHECK(house.Rows(results) == before);
  // The small "a" is stored as A. Only 822, the refused one, goes from X to S; 825 at 90 has the
  // same publication but keeps X.
  CHECK(
      house.Rows(
          "select UVYSLVEREJNY, UTERMINVEREJNY, PVYSL from PRIHLASKA join VZDELANIPRED on PID = UIDENT order by PID") ==
      QStringList{ "A|A|S", "A|A|X" });
  // Taking the publication back also takes back the S of 822, and publishing again sets it again,
  // so PVYSL follows the filling in both directions.
  FillForAll("NUCHA", "UVYSLVEREJNY", "N");
  CHECK(house.Rows("select PVYSL from VZDELANIPRED") == QStringList{ "X", "X" });
  FillForAll("NUCHA", "UVYSLVEREJNY", "a");
  CHECK(house.Rows("select PVYSL from VZDELANIPRED order by PID") == QStringList{ "S", "X" });
  house.Run("update PRIHLASKA set UVPR = '20', UZK1 = 5, UZK2 = 5, UZK = 10 where UIDENT = 822");
  FillForAll("NUCHA", "UVPR", "10");  // but his points refuse him
  // The filled 10 isn't taken over: with 10 points the application keeps 20, and since it is still
  // refused, PVYSL stays S.
  CHECK(house.Rows("select UVPR, PVYSL from PRIHLASKA join VZDELANIPRED on PID = UIDENT where UIDENT = 822") ==
        QStringList{ "20|S" });
  FillForAll("NUCHA", "UVPR", "40");  // the dean takes the refused ones after all
  INFO(window.Said.Take());
  // Unlike 10, the result 40 is accepted against the points. Nobody is refused any more, so 822
  // returns from S to X although the results are still public.
  CHECK(house.Rows("select UVPR, PVYSL from PRIHLASKA join VZDELANIPRED on PID = UIDENT order by PID") ==
        QStringList{ "40|X", "40|X" });
}

TEST_CASE("a day of decision that a list gets makes nobody absent from an examination that is still ahead") {
  // Both stand at 90 without points and differ only in the day of the examination: 20 January 2027
  // for 825, 5 December 2026 for 826. The day of decision, 18 December, lies between the two.
  TestHouse house(kDifficult + R"(;
    update FDOPARAM set TERM1 = 1, TYP1 = 'P';
    update PRIHLASKA set UVPR = '90', UZK1 = null, UZK2 = null, UZK = null,
                         UPDAT1 = decode(UIDENT, 825, date '2027-01-20', date '2026-12-05') where UIDENT in (825, 826))");
  ApplicantWindow window({ "Ano" });
  FillForAll("NUCHA", "UDROZH", "18.12.2026");
  ProcessMessages();
  CHECK(window.Said.Take().c_str() ==
        doctest::Contains("(825): Datum rozhodnutí - nelze hromadně vyplnit, přijímací zkouška"));
  // 826 missed an examination that is over, so the decision turns 90 into 91. 825 is named in the
  // message and keeps both its 90 and an empty day of decision. 821 has its result already and
  // gets just the day.
  CHECK(
      house.Rows(
          "select UIDENT, UVPR, to_char(UDROZH, 'DD.MM.') from PRIHLASKA where UIDENT in (821, 825, 826) order by UIDENT") ==
      QStringList{ "821|10|18.12.", "825|90|", "826|91|18.12." });
}

TEST_CASE("a term that is filled in for a list leaves the day of the examination to those who have their decision") {
  // 823 is the one with a decision that has been sent, by the ROZH row in DORUCOVANI. 821 and 825
  // have none there, so their terms may move.
  TestHouse house(kDifficult + R"(;
    update PRIHLASKA set UPDAT1 = decode(UIDENT, 825, date '2027-01-20', date '2026-12-05') where UIDENT in (821, 823, 825);
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI) values (823, 'ROZH', 'N', sysdate))");
  ApplicantWindow window({ "Ano" });
  // The second round clears the term, which must spare 823 just as a new day does. It starts from
  // the rows the first round left.
  for (const char* term : { "20.3.2027", "" }) {
    FillForAll("NUCHA", "UPDAT1", term);
    CHECK(window.Said.Take().c_str() ==
          doctest::Contains("(823): Termín písemné zkoušky - nelze změnit, rozhodnutí děkana"));
    // An empty term begins with the terminating zero, so *term picks the expected rows: 20.03. for
    // 821 and 825 in the first round, nothing in the second, and 05.12. for 823 in both.
    CHECK(house.Rows("select to_char(UPDAT1, 'DD.MM.') from PRIHLASKA where UIDENT in (821, 823, 825) order by UIDENT")
              .join('|') == (*term ? "20.03.|05.12.|20.03." : "|05.12.|"));
  }
}

TEST_CASE("a list that is marked as not enrolled leaves out who is to enrol on a later day, unless he will not come") {
  // The decode has no default, so UZAPISU is N for 826 and null for the other two. 826 shares the
  // later day, 20 January, with 821, which leaves UZAPISU as the only reason to treat them
  // differently.
  TestHouse house(kDifficult + R"(;
    update PRIHLASKA set UPRIJAT = 'A', UZAPIS = null, UZAPISU = decode(UIDENT, 826, 'N'),
                         UDAT5 = decode(UIDENT, 823, date '2026-12-05', date '2027-01-20')
     where UIDENT in (821, 823, 826))");
  ApplicantWindow window({ "Ano" });
  FillForAll("NUCHA", "UZAPIS", "N");
  CHECK(window.Said.Take().c_str() == doctest::Contains("(821): Zápis - uchazeč má termín zápisu až 20.01.2027"));
  // 821 is left out because of the later day, 823 is marked since its day was 5 December, and 826
  // is marked in spite of the later day because of its N.
  CHECK(house.Rows("select UIDENT, UZAPIS from PRIHLASKA where UIDENT in (821, 823, 826) order by UIDENT") ==
        QStringList{ "821|", "823|N", "826|N" });
}

TEST_CASE("a day of decision that a list gets right after its points brings the results along") {
  // The later updates override the first one: 824 loses its points and is no longer stopped, 825
  // loses its points and gets a later examination, and only 826 keeps 55 points. All three start
  // at 90 with UVPRPREPOCITAT = A, so the results are still to be worked out.
  TestHouse house(kDifficult + R"(;
    update FDOPARAM set TERM1 = 1, TYP1 = 'P';
    update PRIHLASKA set UVPR = '90', UZK1 = 35, UZK2 = 20, UZK = 55, UVPRPREPOCITAT = 'A', UPDAT1 = date '2026-12-05'
     where UIDENT in (824, 825, 826);
    update PRIHLASKA set UZASTAVENEPRIJRIZ = 'N', UZK1 = null, UZK2 = null, UZK = null where UIDENT = 824;
    update PRIHLASKA set UZK1 = null, UZK2 = null, UZK = null, UPDAT1 = date '2027-01-20' where UIDENT = 825)");
  ApplicantWindow window({ "Ano" });
  FillForAll("NUCHA", "UDROZH", "18.12.2026");
  ProcessMessages();
  INFO(window.Said.Take());
  // The filling settles the results itself: 826 goes from 90 to 10 by its points, 824 to 91 as
  // absent, and 825 is left alone until its examination.
  CHECK(
      house.Rows("select UIDENT, UVPR, to_char(UDROZH, 'DD.MM.') from PRIHLASKA where UIDENT >= 824 order by UIDENT") ==
      QStringList{ "824|91|18.12.", "825|90|", "826|10|18.12." });
}

TEST_CASE("points that are filled in stand in the total, also when the result has been decided") {
  TestHouse house(kDifficult + R"(;
    update FDOPARAM set MAXB1 = 60;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI) values (823, 'ROZH', 'N', sysdate))");
  ApplicantWindow window({ "Ano" });
  FillForAll("NUCHA", "UZK1", "25");
  FillForAll("NUCHA", "UZK1", "65");  // more than anybody can get
  ProcessMessages();
  CHECK(window.Said.Take().c_str() == doctest::Contains("(823): zůstává 10"));
  // The total is 25 + 20 = 45 for both, and the 65 above MAXB1 = 60 has left no trace. 821 gets a
  // new result, 30, while 823, whose decision was sent, keeps 10 and is marked with UVPRPREPOCITAT
  // = A instead.
  CHECK(
      house.Rows("select UZK1, UZK, UVPR, UVPRPREPOCITAT from PRIHLASKA where UIDENT in (821, 823) order by UIDENT") ==
      QStringList{ "25|45|30|N", "25|45|10|A" });
}

TEST_CASE("a term that is filled in for many goes to all their other applications by one answer") {
  TestHouse house(kDifficult + R"(;
    update PRIHLASKA set UOIDENT = 812 where UIDENT = 821;
    delete from UZKCASTI; insert into UZKCASTI (KOD, NAZEV, ZKRATKA, SPOLECNA) values ('MAT', 'Matematika', 'M', 'A');
    update FDOPARAM set UZKCAST1 = 'MAT', TERM1 = 1 where FID in (1, 2))");
  ApplicantWindow window({ "Ano", "Ano", "Ne" });  // the filling, the others' terms; nothing more is asked
  // The switch is global; the rollback restores its former value at the end of the test, also when
  // the test is left by an exception.
  const QScopedValueRollback coded(ExamPartsAreCoded, true);
  CurrentFilters[tbNUCHA].AktualniSQLFiltr = QStringList("UIDENT in (801, 802)");
  // The selection is opened again after the filter is set, so that the filling works on 801 and
  // 802 alone.
  SetOpenQUchaVyber();
  FillForAll("NUCHA", "UPDAT1", "20.1.2027");
  // 805 and 821 lie outside the filter and get the term as further applications of the same
  // people. 825 proves nothing about the filling: the common data gave it this very day.
  CHECK(house.Rows("select UIDENT from PRIHLASKA where UPDAT1 = date '2027-01-20' order by 1").join(' ') ==
        "801 802 805 821 825");
}

TEST_CASE("bulk filling: whoever is marked as not enrolled, but studies already or need not come, is named") {
  TestHouse house(kStudies + ";" + kOpenApplications + R"(
    update PRIHLASKA set USIDENT = 901 where UIDENT = 801; update PRIHLASKA set USIDENT = 902 where UIDENT = 802;
    update STUDIUM set SSTAV = 'Z' where SIDENT = 902; delete from UZADOSTI;
    insert into UZADOSTI (ID, UIDENT, TYP, VYSLEDEKZ) values (71, 801, 'Z', 'Z'), (72, 802, 'Z', 'S'))");
  ApplicantWindow window({ "Ano" });
  FillForAll("NUCHA", "UZAPIS", "N");
  const std::string said = window.Said.Take();
  INFO(said);
  // The blank line before the name is part of the expected text, so 801 has to come first under
  // its heading. The check of the ending likewise makes 802 the only one in the last list, though
  // it has a study too, 902 in state Z.
  CHECK(said.find("studijnímu oddělení:\n\nČerná Eva (ID studia 901)") != std::string::npos);
  CHECK(said.ends_with("Zkontrolujte je:\n\nAdam Petr (802)"));
  FillForAll("NUCHA", "UZAPIS", "B");
  // Marking the same applications as enrolled must not bring the warning about existing studies.
  CHECK(window.Said.Take().find("ID studia") == std::string::npos);

  // Nor does who has declined enrol with the others.
  house.Run("update PRIHLASKA set UPRIJAT = 'A', UZAPIS = null, UZAPISU = decode(UIDENT, 802, 'N', 'A')");
  SetOpenQUchaVyber();
  FillForAll("NUCHA", "UZAPIS", "B");
  CHECK(window.Said.Take().c_str() == doctest::Contains("Adam Petr (802): Zápis - uchazeč nemá o zápis zájem"));
  // The null of 802 is read as an empty string: the one who declined stays unmarked, while 801
  // gets its B in the same filling.
  CHECK(house.Rows("select UZAPIS from PRIHLASKA where UIDENT in (801, 802) order by UIDENT") ==
        QStringList{ "B", "" });
}
