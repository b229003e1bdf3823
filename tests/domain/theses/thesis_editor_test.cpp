/*
 * Fills in the thesis dialog by keys, through its controls or straight into the columns of its
 * row, clicks or enters it to save, and compares the database and the shown messages with what is
 * expected. A ThesisHouse sets up the rows first, ShownMessages then collects messages and
 * supplies scripted answers, and the window opens last, because it loads the stored row. After a
 * save, Saved holds the thesis key, or 0 when the save was refused. Expected dates rest on a
 * present day of 21 December 2026, so a case with a fixed date turns on which side of that day it
 * falls.
 */
#include "all_or_nothing.h"
#include "domain/theses/theses.h"
#include "domain/theses/thesis_window.h"

TEST_CASE("thesis editor: a new thesis is offered by keys alone") {
  ThesisHouse house;
  ShownMessages said;
  TDiplEdit window({});
  window.Show();
  ProcessMessages();
  // Four fields are typed and the window must supply the rest. "26" is stored as the year 2026,
  // and the Czech title also becomes the main one because the language comes out as CZE.
  for (const auto& [field, text] : std::vector<std::pair<TControl*, QString>>{ { &window.eDTyp, "D" },
                                                                               { &window.eDSkR, "26" },
                                                                               { &window.eDCNazev, "Sítě//II" },
                                                                               { &window.eDUstav, "INF" } }) {
    // The limit of 40 keeps a field that Tab can't reach from hanging the test. The text then
    // lands in another control and the checks below fail.
    for (int steps = 0; steps < 40 && window.ActiveControl != field; ++steps) Press("Tab");
    Type(text);
  }
  Press("Enter");
  CHECK(said.Take() == "");
  // The title is stored whole with its slashes, while this line of it shows just the part behind
  // them.
  CHECK(window.editDNAZEV[2].Text() == "II");
  CHECK(house.Thesis(window.Saved, "DTYP, DSKR, DFAK, DNAZEV, DCNAZEV, DJAZYK, DIDENT, DZAMEK, DDVYPSANO, DKDO") ==
        "D|2026|90010|Sítě//II|Sítě//II|CZE|||2026-12-21 00:00:00|REFERENT");
}

TEST_CASE("thesis editor: what is refused stays in the window and changes nothing") {
  // Each case breaks a rule through the thesis's own data. 802 has no student, so it can't get a
  // day of assignment. 00021 already supervises 801, so as opponent he would be there twice. An
  // application on 11 October would follow the assignment of 10 October. A day typed without a
  // year is completed: on 804, "30.4." becomes 30.04.2026, which is past.
  const struct {
    int Thesis;
    QVariantMap Typed;
    // A part of the expected text; the window may say more around it.
    const char* Message;
  } cases[] = {
    { 802, { { "DDZADANO", "1.12.2026" } }, "práce nemá zatím řešitele" },
    { 801, { { "DOPONENT", "00021" } }, "(00021) je uvedena vícekrát" },
    { 801, { { "DOPONENT", "00013" } }, "Maximální počet prací k přiřazení (0) je již vyčerpán." },
    { 801, { { "DDPRIHLASEN", "11.10.2026" } }, "Datum přihlášení nesmí být větší než datum zadání" },
    { 801, { { "DDOBHAJOBA", "1.12.2026 10:00" }, { "DPOZVAT", "T" } }, "nemůže být menší než dnešní datum" },
    { 801, { { "DDODEVZDANI", "1.12.2026" }, { "DDUSPECH", "15.12.2026" } }, "Nesouhlasí lhůta" },
    { 801, { { "DDUSPECH", "15.12.2026" } }, "není povolena editace této položky" },
    { 801, { { "DDUSPECH", "15.6.2027" } }, "datum obhájení: zadali jste budoucí datum" },
    { 804, { { "DDTERMINODEVZDANI", "30.4." } }, "Odevzdat do: datum 30.04.2026 už dávno uplynulo." },
    { 804,
      { { "DDODEVZDANI", "20.12.2027" }, { "DDTERMINODEVZDANI", "30.4." } },
      "odevzdání tištěné podoby: zadali jste" },
    { 804,
      { { "DDODEVZDANI", "20.4.2026" }, { "DDTERMINODEVZDANI", "30.4." }, { "DOBHAJOBA", "N" } },
      "Odevzdat do: datum 30.04.2026" },
    { 804, { { "DDOBHAJOBA", "25.1. 9:00" } }, "Obhajoba: datum 25.01.2026 už dávno uplynulo." },
    { 804, { { "DDODEVZDANI", "20.12.2027" } }, "odevzdání tištěné podoby: zadali jste budoucí datum." },
    { 801, { { "DFST", "E" } }, "s formou studia studenta (D)" },
    { 801, { { "DTYP", "G" } }, "Charakteristiku obhajoby" },
    { 801, { { "DTYP", "I" }, { "DDOBHAJOBA", "1.3.2027" } }, "nejdříve za šest měsíců" },
  };
  // The house runs its key update again after these rows, so '804' in the note becomes the key of
  // that thesis and the note is emptied. 00013 may oppose no thesis at all, which makes him
  // refusable in one case. 804 was assigned in November 2025, so days in the spring of 2026 come
  // after its assignment and still lie in the past.
  ThesisHouse house(
      "update UCITNUM set UMAXPRACOPONENT = 0 where UKOD = '00013'; update PARAMS set PALHUTADOOBHAJOBY = 14;"
      "update DIPL set DDOBHAJOBA = date '2026-11-02' where DID = 801;"
      "insert into DIPL (DPOZNREFER, DIDENT, DZAMEK, DFAK, DTYP, DSKR, DUSTAV, DNAZEV, DJAZYK, DVEDOUCI, DDVYPSANO, DDPRIHLASEN, DDZADANO)"
      " values ('804', 902, 'A', '90010', 'B', '2026', 'INF', 'Lesy', 'CZE', '00021', date '2025-11-01', date '2025-11-01', date '2025-11-01')");
  // All theses are compared, not just the edited one, so a refused save that touched another row
  // would show as well.
  const QStringList before = house.Rows("select * from DIPL order by DID");
  for (const auto& [thesis, typed, message] : cases) {
    ShownMessages said;
    TDiplEdit window({ .Thesis = thesis });
    // A QVariantMap gives its keys in alphabetical order, whatever the order in the table:
    // DDODEVZDANI is set before DDTERMINODEVZDANI, and that before DOBHAJOBA. A new case can't
    // rely on the order in which it is written.
    for (const QString& column : typed.keys()) window.Q1Dipl[column].Set(typed[column]);
    window.BtnOK.Click();
    const std::string text = said.Take();
    CHECK_MESSAGE(text.find(message) != std::string::npos, message, ": ", text);
    // The refused value must still be waiting in the row, so that the user can correct it instead
    // of typing it again.
    CHECK(window.Q1Dipl[typed.firstKey()].Changed());
    CHECK(house.Rows("select * from DIPL order by DID") == before);
  }
  // A key without a row must fail on opening; an empty window could be mistaken for a new thesis.
  CHECK_THROWS_AS(TDiplEdit({ .Thesis = 899 }), Error);
}

TEST_CASE("thesis editor: the row and the parts of its annotation are saved whole, and never over a colleague's") {
  // The main title differs from the Czech one on purpose. Saving other fields must not bring the
  // two together, as the check for "Jiný|Sítě" shows.
  ThesisHouse house("update DIPL set DNAZEV = 'Jiný', DCNAZEV = 'Sítě', DJAZYK = 'CZE' where DID = 801");
  FeatureFlags.prepend("18550-0=A");
  ShownMessages said;
  TDiplEdit window({ .Thesis = 801 });
  // Opened before the first save, so this window keeps the old annotation and its own save comes
  // too late.
  TDiplEdit colleague({ .Thesis = 801 });
  // The stored annotation has five parts, a to e. Index 3 shows the last two together, as two
  // lines.
  window.RGanotace.SetItemIndex(3);
  CHECK(window.mAnotace.Lines() == QStringList{ "d", "e" });
  window.mAnotace.SetText("English");
  // Type cancels and reloads the row before typing, so no attempt starts from leftovers of an
  // earlier one. The annotation is typed once, beforehand, and has to outlast those reloads to be
  // stored as "English".
  CHECK(CheckAllOrNothing(house, { .Row = window.Q1Dipl,
                                   .Type =
                                       [&] {
                                         window.Q1Dipl.Cancel();
                                         window.Q1Dipl.Refresh();
                                         window.Q1Dipl["DMISTN"].Set("Aula");
                                       },
                                   .Save = [&] { window.BtnOK.Click(); } }) > 5);
  const QString parts = "select DATYP, DAJAZYK, DATEXT from DIPL_ANOTACE order by DATYP, DAJAZYK";
  // The single text a to e is now split into rows: a, b and c keep their own types in Czech, and
  // "English" takes the place of d and e. The thesis itself keeps just the mark ROZDELENO.
  const QStringList stored = { "ANO|CZE|a", "ANO|ENG|English", "LIT|CZE|c", "ZAS|CZE|b" };
  CHECK(house.Thesis(801, "DMISTN, DANOTACE, DNAZEV, DCNAZEV") == "Aula|ROZDELENO|Jiný|Sítě");
  CHECK(house.Rows(parts) == stored);

  // Take also empties the collected messages, so the next check sees what the colleague alone was
  // told.
  said.Take();
  colleague.mAnotace.SetText("moje");
  colleague.BtnOK.Click();
  CHECK(said.Take().ends_with("Anotaci mezitím změnil jiný uživatel."));
  CHECK(house.Rows(parts) == stored);
}

TEST_CASE("thesis editor: a title is replaced by who comes to it by keys and types, and Enter empties none") {
  ThesisHouse house("update DIPL set DCNAZEV = 'Grafy', DANAZEV = 'Graphs' where DID = 801");
  ShownMessages said;
  TDiplEdit window({ .Thesis = 801 });
  window.Show();
  ProcessMessages();
  for (int steps = 0; steps < 10 && window.ActiveControl != &window.eDCNazev; ++steps) Press("Tab");
  // Coming by Tab must select the old title, or the typed text would join "Grafy" instead of
  // replacing it. Tab and Enter afterwards go through the following fields without typing, and
  // "Graphs" must survive that.
  Type("Sítě");
  Press("Tab");
  Press("Enter");
  window.BtnOK.Click();
  CHECK(said.Take() == "");
  CHECK(house.Thesis(801, "DNAZEV, DCNAZEV, DANAZEV") == "Sítě|Sítě|Graphs");
}

TEST_CASE("thesis editor: the main title follows only the title in the language of the thesis") {
  ThesisHouse house("update DIPL set DNAZEV = 'Jiný', DCNAZEV = 'Sítě', DJAZYK = 'CZE' where DID = 801");
  ShownMessages said;
  TDiplEdit window({ .Thesis = 801 });
  // The thesis is in Czech, so an English title leaves the main one alone, while the Czech title
  // below overwrites it at once. After the language changes to ENG, the main title is saved as
  // "Networks".
  window.eDANazev.SetText("Networks");
  CHECK(window.eDNazev.Text() == "Jiný");
  window.eDCNazev.SetText("Sítě II");
  CHECK(window.eDNazev.Text() == "Sítě II");
  window.Q1Dipl["DJAZYK"].Set("ENG");
  window.BtnOK.Click();
  CHECK(house.Thesis(801, "DNAZEV, DCNAZEV, DANAZEV") == "Networks|Sítě II|Networks");
  CHECK(said.Take() == "");
}

TEST_CASE("thesis editor: each kind of copy takes its own share of the source") {
  // The supervisor after an interruption is whoever is valid today. 00013 ends today and still
  // counts; of the two rows for 00021, one starts tomorrow and the other ended yesterday. That
  // copy therefore gets 00013, although the source has 00021.
  ThesisHouse house(
      ThesisConfig("obor", "1") + ThesisConfig("nobor", "0") + ThesisConfig("rigorozni_formou_kopie", "PUVODNI") +
      "update DIPL set DTYP = 'D', DOPONENT = '00022', DKONZULT1 = '00013', DMISTN = 'Aula' where DID = 801;"
      // The first one has his last day.
      "delete from ZAM2STUDIUM;"
      "insert into ZAM2STUDIUM (ID, SIDENT, ZAMKOD, TYP, DDO) values (1, 901, '00013', 'S', trunc(sysdate));"
      "insert into ZAM2STUDIUM (ID, SIDENT, ZAMKOD, TYP, DOD) values (2, 901, '00021', 'S', trunc(sysdate) + 1);"
      "insert into ZAM2STUDIUM (ID, SIDENT, ZAMKOD, TYP, DDO) values (3, 901, '00021', 'S', trunc(sysdate) - 1);"
      "delete from DIPLZADOSTI; insert into DIPLZADOSTI (DID, DTYP, DSTAV) values (801, 'N', 'S')");
  const QString source = house.Thesis(801, "*");
  // The same student keeps supervisor and consultant but loses opponent and place. An offer also
  // drops the student, the lock and the consultant. After an interruption the supervisor and the
  // institute are new.
  const std::pair<ThesisCopy, QString> cases[] = {
    { ThesisCopy::SameStudent, "901|Z|D|00021||00013|INF||" },
    { ThesisCopy::Offer, "||D|00021|||INF||" },
    { ThesisCopy::AfterInterruption, "901|Z|D|00013|||MAT||" },
  };
  ShownMessages said({ "Ano" });
  for (const auto& [kind, expected] : cases) {
    TDiplEdit window({ .Thesis = 801, .Copy = kind, .Faculty = "90010" });
    window.BtnOK.Click();
    CHECK(house.Thesis(window.Saved,
                       "DIDENT, DZAMEK, DTYP, DVEDOUCI, DOPONENT, DKONZULT1, DUSTAV, DMISTN, DOBHAJOBA") == expected);
  }
  const std::string second =
      "Student má již přiřazenou závěrečnou nearchivovanou práci.\nChcete mu přesto přidělit další ?";
  const std::string requests = "Žádosti u původní práce (např. o neveřejnost) ke kopii nepřešly (1×).";
  // Two rounds of messages for three copies: the offer has no student, so it neither asks about a
  // second thesis nor mentions requests.
  CHECK(said.Take() == second + "\n" + requests + "\n" + second + "\n" + requests);
  CHECK(house.Thesis(801, "*") == source);

  // This copy goes to another study, 902, changes the type to G, keeps the opponent and refers to
  // its source in DKOPIEDID.
  TDiplEdit rigorous({ .Thesis = 801, .Copy = ThesisCopy::Rigorous, .Faculty = "90010", .Study = 902 });
  QStringList taken;
  for (const char* column : { "DIDENT", "DTYP", "DOBHAJOBA", "DZAVER", "DOPONENT", "DOBOR", "DKOPIEDID" })
    taken << rigorous.Q1Dipl[column].Text();
  CHECK(taken.join('|') == "902|G|U|D|00022|BINF|801");
  // Cleared only after the window is open, so that the save itself fails on copying the
  // attachments. No thesis may then remain for study 902.
  WebAppUrl.clear();
  rigorous.BtnOK.Click();
  CHECK(said.Take().starts_with("Kopírování příloh: V Parametrech"));
  CHECK(rigorous.Saved == 0);
  CHECK(house.Value("select count(*) from DIPL where DIDENT = 902") == "0");
}

TEST_CASE("thesis editor: the author of a file stays, and an archived thesis is only read") {
  // Supervisor 00021 is the author, 21, of the first file, so his field is locked. Opponent 00013
  // wrote none and stays editable. Author 22 of the second file has no role in the thesis and is
  // reported. Of the two checks, the one marked KNEPLATNY must not appear.
  ThesisHouse house(
      "update DIPL set DOPONENT = '00013' where DID = 801;"
      "insert into DIPL2DOC (DID, FID, FTYP, FNAZEV, FAUTOR, FSIZE) values (801, 1, 'V', 'posudek.pdf', 21, 2048);"
      "insert into DIPL2DOC (DID, FID, FTYP, FNAZEV, FAUTOR) values (801, 2, 'O', 'cizi.pdf', 22);"
      "insert into DIPLKONTROLY (DID, FID, KTYP, KNEPLATNY) values (801, 1, 'A', 'T');"
      "insert into DIPLKONTROLY (DID, FID, KTYP) values (801, 1, 'S')");
  {
    TDiplEdit window({ .Thesis = 801 });
    CHECK(window.eDVedouci.ReadOnly());
    CHECK_FALSE(window.eDOponent.ReadOnly());
    CHECK(window.mErrAutor.Text().trimmed() == "1. Autor souboru \"cizi.pdf\" není u práce uveden.");
    CHECK(window.qPrilohy["VELKOST"].Text() + ", " + window.qPrilohy["KONTROLA"].Text() == "2 kB, neveřejná kontrola");
    window.Show();
    // The locked supervisor field keeps its place in the tab order: the first Tab stops there, the
    // typed code is ignored, and the second Tab reaches the opponent. Were the field skipped, the
    // keys would slip by one and the code would land in the wrong person's field.
    window.eDANazev.SetFocus();
    Press("Tab");
    Type("00013");  // who types down a pile does not see that he stays
    Press("Tab");
    CHECK(window.ActiveControl == &window.eDOponent);
    CHECK(window.eDVedouci.Text() == "00021");
  }
  house.Run("update DIPL set DUZAVRENO = 'W', DEXPORT = 'N' where DID = 801");
  TDiplEdit archived({ .Thesis = 801 });
  CHECK(archived.pArchiv.Text() == "odevzdaná, ARCHIVOVANÁ");
  CHECK_FALSE(archived.BtnOK.Visible());
}

TEST_CASE("thesis editor: the same keys lead to the opponent in a thesis of any language") {
  for (const char* language : { "CZE", "SLO" }) {
    ThesisHouse house(QString("update DIPL set DJAZYK = '%1' where DID = 801").arg(language));
    TDiplEdit window({ .Thesis = 801 });
    window.Show();
    window.cbDJazyk.SetFocus();
    // The count of five must hold for both languages; a field that one of them added, hid or moved
    // would shift the focus away from the opponent.
    for (int field = 0; field < 5; ++field) Press("Tab");
    CHECK(window.ActiveControl == &window.eDOponent);
  }
}

TEST_CASE("thesis rules: the field on the diploma is one of the study's") {
  // Study 902 gets a second field, so an empty entry leaves a choice, which the scripted answer
  // settles. Study 901 has no such choice and gets 9001R001 in spite of that answer.
  ThesisHouse house(ThesisConfig("nobor", "1") + "update STUDIUM set SNOBOR2 = '9001T001' where SIDENT = 902");
  ShownMessages said({ "9001T001" });
  // Turns the result into text: no value means refused, and the suffix marks a field that is also
  // to be written to the study.
  const auto answer = [](int study, const QString& field) {
    const std::optional<DiplomaField> found = CheckThesisDiplomaField(ThesisStep::Assign, study, field);
    return found ? found->Code + (found->SetStudy ? " into the study" : "") : "refused";
  };
  CHECK(answer(901, "") == "9001R001");
  CHECK(answer(901, "9001T001") == "refused");
  CHECK(answer(901, "XXXXX") == "refused");
  CHECK(answer(902, "") == "9001T001 into the study");
}

TEST_CASE("thesis editor: the diploma shows the field of the thesis that the student writes, not of the failed one") {
  // Study 901 has two theses here: 801 failed with field 9001R001, and 802 is the later one, in
  // progress, with 9001T001.
  ThesisHouse house(ThesisConfig("nobor", "1") + R"(
    update STUDIUM set SNOBOR2 = '9001T001' where SIDENT = 901;
    update DIPL set DNOBOR = '9001R001', DOBHAJOBA = 'N', DDUSPECH = date '2026-12-01' where DID = 801;
    update DIPL set DNOBOR = '9001T001', DIDENT = 901, DZAMEK = 'Z', DDPRIHLASEN = date '2026-12-10',
                    DDZADANO = date '2026-12-10' where DID = 802)");
  ShownMessages said({ "Ano" });
  // Just the note changes, so the field on the study has to be worked out on an ordinary save, not
  // only when the field itself is edited.
  const auto fieldAfterNoteOn = [&](int thesis) {
    TDiplEdit window({ .Thesis = thesis });
    window.Q1Dipl["DPOZNREFER"].Set("Výtisk vrácen");
    window.BtnOK.Click();
    CHECK_MESSAGE(window.Saved == thesis, said.Take());
    return house.Value("select SDIPLOBOR from STUDIUM where SIDENT = 901");
  };
  CHECK(fieldAfterNoteOn(802) == "9001T001");
  // Saving the failed thesis last must not put its field back while 802 still belongs to the
  // student. Once 802 is released, the same save does.
  CHECK(fieldAfterNoteOn(801) == "9001T001");
  house.Run("update DIPL set DIDENT = null, DZAMEK = null where DID = 802");  // he reworks the failed one after all
  CHECK(fieldAfterNoteOn(801) == "9001R001");
}

TEST_CASE("thesis editor: a thesis is handed in again after a failed defence, not after a passed one") {
  // An empty day clears the hand-in. After a failed defence (N), both a new day and clearing pass;
  // after a passed one (O), both are refused.
  const struct {
    const char *Result, *HandedIn;
    bool Saves;
  } cases[] = { { "N", "15.12.2026", true }, { "N", "", true }, { "O", "15.12.2026", false }, { "O", "", false } };
  for (const auto& [result, day, saves] : cases) {
    ThesisHouse house(QString(R"(
      update DIPL set DDODEVZDANI = date '2026-11-20', DDODEVZDANIELEKTRONICKE = date '2026-11-20', DOBHAJOBA = '%1',
                      DDUSPECH = date '2026-12-01', DDOBHAJOBA = date '2026-12-01' where DID = 801)")
                          .arg(result));
    ShownMessages said({ "Ano" });
    TDiplEdit window({ .Thesis = 801 });
    for (const char* column : { "DDODEVZDANI", "DDODEVZDANIELEKTRONICKE" }) window.Q1Dipl[column].Set(day);
    window.BtnOK.Click();
    CHECK_MESSAGE(window.Saved == (saves ? 801 : 0), result, day, said.Take());
  }
}

TEST_CASE("thesis editor: a dissertation's defence that was put off gets a new day, a failed one in half a year") {
  // Result and Day go into the SQL as they stand, so they bring their own quotes and null works
  // too. For a defence on 14 January 2027, a failure on 20 May 2026 is over half a year back and
  // passes, while one on 15 December 2026 is 30 days back and is refused. Without a result no
  // waiting time applies.
  const struct {
    const char *Result, *Day;
    bool Saves;
  } cases[] = { { "null", "null", true }, { "'N'", "date '2026-05-20'", true }, { "'N'", "date '2026-12-15'", false } };
  for (const auto& [result, day, saves] : cases) {
    ThesisHouse house(QString(R"(
      update DIPL set DTYP = 'I', DDODEVZDANI = date '2026-10-20', DDODEVZDANIELEKTRONICKE = date '2026-10-20',
                      DDOBHAJOBA = date '2026-12-15', DOBHAJOBA = %1, DDUSPECH = %2 where DID = 801)")
                          .arg(result, day));
    ShownMessages said({ "Ano" });
    TDiplEdit window({ .Thesis = 801 });
    window.Q1Dipl["DDOBHAJOBA"].Set("14.1.2027 9:00");
    window.BtnOK.Click();
    CHECK_MESSAGE(window.Saved == (saves ? 801 : 0), QString(day), ": ", said.Take());
  }
}

TEST_CASE("thesis editor: the title of a thesis that was handed in too late can be put right, its days only in time") {
  // The period is 14 days, but the stored thesis was handed in on 1 December and defended on the
  // 10th, 9 days later. The note can still be saved. Moving the hand-in to the 2nd leaves 8 days
  // and moving the result to the 14th makes 13, so both are refused. The reworked thesis may be
  // handed in on the 12th, after its failed defence, but not defended on 20 November, before the
  // first hand-in.
  for (const auto& [column, text, reworked, saves] :
       { std::tuple("DPOZNREFER", "výjimka děkana", false, true), std::tuple("DDODEVZDANI", "2.12.2026", false, false),
         std::tuple("DDUSPECH", "14.12.2026", false, false), std::tuple("DDODEVZDANI", "12.12.2026", true, true),
         std::tuple("DDOBHAJOBA", "20.11.2026", true, false) }) {
    ThesisHouse house(R"(
      update PARAMS set PALHUTADOOBHAJOBY = 14;
      update DIPL set DOBHAJOBA = 'O', DDODEVZDANI = date '2026-12-01', DDODEVZDANIELEKTRONICKE = date '2026-12-01',
                      DDUSPECH = date '2026-12-10', DDOBHAJOBA = date '2026-12-10' where DID = 801)");
    if (reworked)
      house.Run("update DIPL set DOBHAJOBA = 'N', DDODEVZDANIELEKTRONICKE = date '2026-12-12' where DID = 801");
    ShownMessages said;
    TDiplEdit window({ .Thesis = 801 });
    window.Q1Dipl[column].Set(text);
    window.BtnOK.Click();
    CHECK(window.Saved == (saves ? 801 : 0));
  }
}

TEST_CASE("thesis editor: who corrects a title or language that was sent for the diploma hears of it") {
  ThesisHouse house(
      "update STUDIUM set SSTAV = 'A', SDKONTRTISKDIPL = date '2026-12-12' where SIDENT = 901;"
      "update DIPL set DANAZEV = 'Graph' where DID = 801");
  ShownMessages said;
  // All rounds share one thesis: the first saves it unchanged and must stay silent, and the
  // language round starts from the title already corrected.
  for (const char* const corrected : { "", "title", "language" }) {
    TDiplEdit window({ .Thesis = 801 });
    if (corrected == QLatin1String("title")) window.eDANazev.SetText("Graphs");
    if (corrected == QLatin1String("language")) window.Q1Dipl["DJAZYK"].Set("SLO");
    window.BtnOK.Click();
    CHECK(window.Saved == 801);
    // True for a non-empty name, so the message is expected in the last two rounds.
    CHECK((said.Take().find("odeslány už 12.12.2026") != std::string::npos) == (*corrected != 0));
  }
}

TEST_CASE("thesis editor: who corrects a confirmed thesis hears that its printed assignment is the former one") {
  // The first two cases change something the printed assignment states, the third does not. The
  // others take away one condition each: the lock Z, a thesis not yet handed in, or the assignment
  // file, which is moved to 803.
  const struct {
    const char *Rows, *Column, *Value;
    bool Told;
  } cases[] = {
    { "", "DVEDOUCI", "00022", true },
    { "", "DDTERMINODEVZDANI", "15.5.2027", true },
    { "", "DMISTN", "Aula", false },
    { "update DIPL set DZAMEK = 'A' where DID = 801", "DVEDOUCI", "00022", false },
    { "update DIPL set DDODEVZDANI = date '2026-12-01' where DID = 801", "DVEDOUCI", "00022", false },
    { "update DIPL2DOC set DID = 803", "DVEDOUCI", "00022", false },
  };
  for (const auto& [rows, column, value, told] : cases) {
    // The rows of the case run after the common ones, so they can override the lock or move the
    // file just inserted.
    ThesisHouse house(QString("update DIPL set DZAMEK = 'Z' where DID = 801; delete from DIPL2DOC;"
                              "insert into DIPL2DOC (DID, FID, FTYP, FNAZEV) values (801, 1, 'ZA', 'zadani.pdf');") +
                      rows);
    ShownMessages said;
    TDiplEdit window({ .Thesis = 801 });
    window.Q1Dipl[column].Set(value);
    window.BtnOK.Click();
    CHECK(window.Saved == 801);
    CHECK(said.Take().starts_with("Vytvořené zadání práce uvádí původní údaje.") == told);
  }
}

TEST_CASE(
    "thesis editor: a published invitation is mailed once for each time, and a reader sees when an opponent got his login") {
  // The second login belongs to thesis 8011, whose key begins with 801, and is a day later.
  // Matching by the beginning of the key would show tomorrow's time at the end of the test.
  ThesisHouse house(ThesisConfig("role_externi_oponent", "X") + ThesisConfig("mail_externi_oponent", "1") + R"(
      update PARAMS set PADIPLMAILPOZV = '1'; update OSOBA set OMAIL = 'eva@skola.test' where OIDENT = 911;
      update DIPL set DOPONENT = '00013', DMISTN = 'Aula', DDODEVZDANIELEKTRONICKE = sysdate where DID = 801;
      insert into XXWEBTEMP (XUCIT, XOMEZENI, XUCEL, XDT) values ('00013', '{"did": "801"}', 'dipl_oponent', sysdate);
      insert into XXWEBTEMP (XUCIT, XOMEZENI, XUCEL, XDT) values ('00013', '{"did":"8011"}', 'dipl_oponent', sysdate + 1))");
  ShownMessages said;
  // The number is the total of mails so far. Saving the same time again adds none, the move to 28
  // January adds one, and 10 December adds none because it has already passed.
  const std::pair<const char*, const char*> saves[] = {
    { "1.2.2027 10:30", "1" }, { "1.2.2027 10:30", "1" }, { "28.1.2027 9:00", "2" }, { "10.12.2026 9:00", "2" }
  };
  for (const auto& [defence, mails] : saves) {
    TDiplEdit window({ .Thesis = 801 });
    window.Q1Dipl["DDOBHAJOBA"].Set(defence);
    // Clearing the day of the invitation and publishing again makes the rounds alike, so that only
    // the time of the defence can decide about a mail.
    window.Q1Dipl["DDPOZVANKA"].Clear();
    window.Q1Dipl["DPOZVAT"].Set("T");
    window.BtnOK.Click();
    CHECK(window.Saved == 801);
    CHECK(house.Value("select count(*) from JOB_MAIL") == mails);
  }
  CHECK(said.Take() == "");
  // A window opened for reading must still offer the opponent's mail button and show when he got
  // his login.
  TDiplEdit reader({ .Thesis = 801, .Editable = false });
  CHECK(reader.btMailOponent.Enabled());
  CHECK_FALSE(reader.btMailOponent2.Enabled());
  CHECK(reader.LDMailOponent.Text() == "21.12.2026 10:00");
}
