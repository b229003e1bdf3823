/*
 * Feeds answer keys and answer sheets of tests to the import functions and compares what then
 * stands in NUCHTEST and in the applications of PRIHLASKA. The cases build a desk with a database
 * of their own, import lines into it and read the rows back as one string. A sheet makes a row of
 * NUCHTEST, and UREZTXT2 of an application holds the number of its sheet. The last case goes the
 * same way through the window FUchTest. Faculty, rights and settings are global, so a case sets
 * what it needs before it imports.
 */
#include <QScopedValueRollback>

#include "failing_statement.h"
#include "programs/applicant/tests/answer_key_import.h"
#include "programs/applicant/tests/test_results_import.h"
#include "shell/rights.h"
#include "test_desk.h"

static QString KeysOf(TestDesk& desk) {
  return desk.House.Rows("select CTESTU, UZJE, T01, T02, T03 from NUCHTEST order by CTESTU").join(' ');
}

// The fields of a line are variant, question, a value for the record with k, the answer, and a
// text for the record with m. So 1;1;7;4 puts 4 into T01 of 2701XXXX and 7 into T01 of 2701XXXXk;
// the text loses its comma. The answer 0, as in 1;3;9;0, leaves T03 empty in all three records.
TEST_CASE("answer keys: each format gives the same three records, and a faulty line none") {
  const QString keys =
      "2701XXXX|X|4|1| 2701XXXXk|X|7|8| 2701XXXXm|X|buňka a|| 2702XXXX|X|||5 2702XXXXk|X|||9 2702XXXXm|X|||cor";
  struct Case {
    const char* What;
    bool Csv;
    QStringList Lines;
    QString Stored, Fault = {};
  };
  // In the first file the two heads are passed over, the later line for question 1 replaces the 3
  // by a 4, and variant 0, question 81 and a third field of 0 leave no trace. The format with
  // semicolons has no head, so there a head is a fault.
  const Case cases[] = {
    { "blanks between the fields",
      false,
      { "head", "head", "1 1 7 3", "1  1 7 4 buňka, a", "1 2 8 1", "1 3 9 0 none", "2 3 9 5 cor", "0 1 1 1", "1 81 1 1",
        "1 1 0 2" },
      keys },
    { "semicolons", true, { "1;1;7;4;\"buňka, a\"", "1;2;8;1;", "1;3;9;0;none", "2;3;9;5;cor" }, keys },
    { "its head is no data", true, { "varianta;otázka;a;b;c", "1;1;7;4;x" }, "", "není celé číslo" },
    { "variant 6", true, { "1;1;7;4;x", "6;1;7;4;x" }, "", "mimo rozsah" },
    { "cut", true, { "1;1;7;4;x", "1;2" }, "", "Chybí některý údaj" },
    { "empty", false, {}, "" },
  };
  for (const Case& some : cases) {
    CAPTURE(some.What);
    TestDesk desk;
    const QString file = desk.Write("keys.txt", some.Lines);
    QString fault;
    try {
      for (int i = 0; i < 2; ++i) ImportAnswerKeys({ file, 'X', some.Csv });  // the second run changes nothing
    } catch (const Error& error) {
      fault = error.Text;
    }
    // In two of the faulty files a valid line comes first; an empty table shows that it was not
    // kept either.
    CHECK(KeysOf(desk) == some.Stored);
    CHECK(fault.contains(some.Fault));
    // Every string contains the empty one, so the check above passes where no fault is expected.
    // This one catches a fault that came all the same.
    CHECK(fault.isEmpty() == some.Fault.isEmpty());
  }
}

TEST_CASE("answer keys: a correction withdraws one question and leaves the others") {
  TestDesk desk;
  const auto import = [&](const QStringList& lines) {
    return ImportAnswerKeys({ desk.Write("keys.txt", lines), 'X', true });
  };
  import({ "1;1;7;4;x", "1;2;8;5;y", "1;3;9;1;z", "2;1;7;3;x" });
  // The 0 empties question 1, and of the two lines for question 2 the last wins with 5. Questions
  // 4 and 6 are new, so up to 6 only 1 and 5 have no answer; 3 has that of the first import and is
  // not named.
  const QStringList doubts = import({ "1;1;7;0;x", "1;2;8;3;y", "1;2;8;5;y", "1;4;8;5;y", "1;6;8;5;y" });
  REQUIRE(doubts.size() == 2);
  CHECK(doubts[0].endsWith("platí poslední řádek: 2"));
  CHECK(doubts[1].endsWith("nikomu se nepočítají: 1, 5"));
  CHECK(KeysOf(desk) ==
        "2701XXXX|X||5|1 2701XXXXk|X||8|9 2701XXXXm|X||y|z 2702XXXX|X|3|| 2702XXXXk|X|7|| 2702XXXXm|X|x||");
}

// 801 and 805 are one person's, with the examination in common; 803 is closed.
static const QString kNumbered = R"(
  update PRIHLASKA set USTCISLO = UIDENT;
  insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USPIS, UFID, UDRUH, UFST, UOBOR, USKR, UVPR, USTCISLO)
  values (806, 811, '90010', 'O', 1, 'B', 'D', 'BINF', '2026', '90', '806');
  insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USPIS, UFID, UDRUH, UFST, UOBOR, USKR, UVPR, USTCISLO)
  select 806 + N, 810 + N, '90010', 'O', 99, 'B', 'D', 'BINF', '2027', '90', '777' from (select 1 N from DUAL union all select 2 from DUAL);
  insert into OBOR (KOD, MATKA) values ('BINFX', 'BINF');
  insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USPIS, UFID, UDRUH, UFST, UOBOR, USKR, UVPR, USTCISLO)
  values (809, 811, '90010', 'O', 1, 'B', 'D', 'BINFX', '2027', '90', '809'))";

static QString TestsOf(TestDesk& desk) {
  return desk.House.Rows("select UIDENT, UREZTXT2 from PRIHLASKA where UREZTXT2 is not null order by UIDENT").join(' ');
}

// The default answers bring their own semicolons and so fill four fields, T01 to T04, the third of
// them empty.
static QString Line(const QString& number, const QString& application, const QString& kind = "X",
                    const QString& choice = {}, const QString& answers = "1;0;;4") {
  return QStringList{ number, application, kind, choice, answers }.join(';');
}

TEST_CASE("answer sheets: a line is stored whole with its link, or not at all") {
  const QString first = SheetNumber(1), both = "801|" + first + " 805|" + first;
  struct Case {
    QString Line, Linked, Fault = {};
  };
  // An application that is not found, is another faculty's or last year's is no fault: the sheet
  // is stored without a link. A number that two people have is one. The limit is 105 answers: 104
  // times "1;" and a last 1 just fit, while 105 times "1;" ends in an empty 106th field.
  const Case cases[] = {
    { Line(first, "801"), both },
    { Line(first, "802"), "802|" + first },
    { Line(first, "999"), "" },
    { Line(first, "777"), "", "má více uchazečů" },
    { Line(first, "804"), "" },  // another faculty's
    { Line(first, "806"), "" },  // last year's
    { Line(first, "803"), "", "přihláška je uzamčena pro úpravy" },
    { Line("26010001", "801"), "", "Chybně vyplněné číslo testu: 26010001" },
    { Line(first, "801", "Q"), "", "Chybně vyplněné číslo testu" },
    { Line(first, "801", "X", "", QString("1;").repeated(104) + "1"), both },
    { Line(first, "801", "X", "", QString("1;").repeated(105)), "", "Počet výsledků testu převyšuje" },
  };
  for (const Case& some : cases) {
    CAPTURE(some.Line.toStdString());
    TestDesk desk(kNumbered);
    CurrentFaculty = "90010";
    QString fault;
    try {
      CHECK(TakeAnswerSheet(DataLine(some.Line), {}));
    } catch (const Error& error) {
      fault = error.Text;
    }
    CHECK(TestsOf(desk) == some.Linked);
    CHECK(fault.contains(some.Fault));
    // A fault must leave no row at all, and a sheet without a link must still leave one.
    CHECK(desk.House.Value("select count(*) from NUCHTEST") == (fault.isEmpty() ? "1" : "0"));
  }
}

TEST_CASE(
    "answer sheets: stored ones change only when they are to be overwritten, and never while an application is closed") {
  TestDesk desk(kNumbered);
  const QString number = SheetNumber(1);
  const auto answers = [&] { return desk.House.Rows("select T01, T02, T03, T04 from NUCHTEST").join(' '); };
  CHECK(TakeAnswerSheet(DataLine(Line(number, "801")), {}));
  CHECK(answers() == "1|0||4");
  desk.House.Run("update PRIHLASKA set UREZC1 = 12 where UIDENT = 801");
  QStringList notes;
  // The same sheet for the same application is no change: the answer is false, and there is
  // nothing to note. For another application the answer is false, too, but with a note.
  CHECK_FALSE(TakeAnswerSheet(DataLine(Line(number, "801")), { .Notes = &notes }));
  CHECK(notes.isEmpty());
  CHECK_FALSE(TakeAnswerSheet(DataLine(Line(number, "802", "X", "", "5")), { .Notes = &notes }));
  CHECK(notes.join(' ').contains("nepatří k přihlášce číslo 802"));  // whose answers are missing
  CHECK(answers() == "1|0||4");
  // The sheet moves to 802 and its answers are replaced as a whole: the new line has one answer,
  // so T02 to T04 become empty and do not keep the 0 and the 4.
  CHECK(TakeAnswerSheet(DataLine(Line(number, "802", "X", "", "5")), { .Overwrites = true, .Notes = &notes }));
  CHECK(notes.join(' ').contains("přihlášce 801"));
  CHECK(answers() == "5|||");
  CHECK(TestsOf(desk) == "802|" + number);  // 801 has lost it, with its points
  CHECK(desk.House.Value("select UREZC1 from PRIHLASKA where UIDENT = 801") == "");
  desk.House.Run("update PRIHLASKA set USPIS = 'U' where UIDENT = 802");
  CHECK_THROWS_AS(TakeAnswerSheet(DataLine(Line(number, "802")), { .Overwrites = true }), Error);
  CHECK(answers() == "5|||");

  desk.House.Run("update PRIHLASKA set USPIS = 'O' where UIDENT = 802");
  const QString linked = TestsOf(desk);
  // Lets the first statement of the import fail, then the second, and so on, until a run ends
  // before its failing statement is reached. After each failure the one former sheet and its link
  // must be as before; the last run succeeds and gives 802 the sheet 2.
  for (int n = 1;; ++n) {
    const FailingStatement failing(desk.House, n);
    try {
      TakeAnswerSheet(DataLine(Line(SheetNumber(2), "802")), {});
    } catch (const Error&) {
    }
    if (!failing.Reached()) break;
    CHECK(desk.House.Value("select count(*) from NUCHTEST") == "1");
    CHECK(TestsOf(desk) == linked);
  }
  CHECK(TestsOf(desk).contains("802|" + SheetNumber(2)));
  CHECK(TakeAnswerSheet(DataLine(Line(SheetNumber(5), "802")), { .Notes = &notes }));  // 801's, perhaps
  CHECK(notes.last().contains("přihláška číslo 802 už měla test číslo " + SheetNumber(2)));
  CHECK(TakeAnswerSheet(DataLine(Line(SheetNumber(3), "999")), { .Notes = &notes }));
  CHECK(notes.last().contains("přihláška číslo 999 nebyla nalezena"));
  const QString before = TestsOf(desk);
  // With 802 outside the role the sheet is refused whole, unlike that for the unknown 999, which
  // was stored without a link.
  const QScopedValueRollback role(CurrentRights.UFiltr[tbNUCHA], QString("UIDENT <> 802"));
  CHECK_FALSE(TakeAnswerSheet(DataLine(Line(SheetNumber(4), "802")), { .Notes = &notes }));
  CHECK(notes.last().contains("přihláška číslo 802 už je mimo rozsah vaší role"));
  CHECK(TestsOf(desk) == before);
  CHECK(desk.House.Value("select count(*) from NUCHTEST where CTESTU = '" + SheetNumber(4) + "'") == "0");
}

TEST_CASE("answer sheets: who applied again after a decision keeps the sheet that it rests on") {
  const QScopedValueRollback settings(SettingsForTests());
  for (const char* sent : { "date '2026-12-01'", "null" }) {  // at the other schools it left on paper
    TestDesk desk(kNumbered);
    if (QString(sent) == "null") SettingsForTests().UniversityInstallation = "1";
    // Without a decision the sheet goes to both 801 and 805. Once 805 has its decision, sheet 2
    // for 801 leaves it alone, and sheet 3 for 805 leaves 801 alone.
    TakeAnswerSheet(DataLine(Line(SheetNumber(1), "805")), {});
    desk.House.Run(QString("insert into DORUCOVANI (ID, UIDENT, TYPSOUBORU, KDY, DATUMODESLANI)"
                           " values (951, 805, 'ROZH', date '2026-12-01', %1)")
                       .arg(sent));
    TakeAnswerSheet(DataLine(Line(SheetNumber(2), "801")), {});
    CHECK(TestsOf(desk) == "801|" + SheetNumber(2) + " 805|" + SheetNumber(1));
    TakeAnswerSheet(DataLine(Line(SheetNumber(3), "805")), {});  // his former one was somebody else's
    CHECK(TestsOf(desk) == "801|" + SheetNumber(2) + " 805|" + SheetNumber(3));
  }
}

TEST_CASE("answer sheets: an English test says by its answers which part counts, and else the user does") {
  TestDesk desk(kNumbered);
  SettingsForTests().FacultyCodeE = CurrentFaculty;
  // Builds 70 answers: 50 common ones, 10 of physics and 10 of mathematics. The question to the
  // user gets no choice if physics begins with 0, so 7001 can get its M only from the answers,
  // where 0 counts as none. In 7004 neither part is answered, and without a choice the import
  // throws.
  const auto chosen = [&](int serial, const QString& physics, const QString& mathematics, const QString& inFile = {}) {
    const QString answers = QString("1;").repeated(50) + QString(physics + ";").repeated(10) +
                            QString(mathematics + ";").repeated(9) + mathematics;
    const SheetImport import{ .AskChoice = [](const TestWithChoice& test) {
      return test.Physics.first() == "0" ? QChar() : QChar('M');
    } };
    TakeAnswerSheet(DataLine(Line(SheetNumber(serial), "801", "A", inFile, answers)), import);
    return desk.House.Value("select MATFYZ from NUCHTEST where CTESTU = '" + SheetNumber(serial) + "'");
  };
  CHECK(chosen(7000, "2", "") == "F");
  CHECK(chosen(7001, "0", "3") == "M");
  CHECK(chosen(7002, "2", "3", "F") == "F");
  CHECK(chosen(7003, "2", "3") == "M");
  CHECK_THROWS_AS(chosen(7004, "0", ""), Error);
}

TEST_CASE("answer sheets: the window counts the lines, and the first faulty one ends the run") {
  TestDesk desk(kNumbered);
  DocumentsDir = desk.Folder.path() + "/";
  const QString file = desk.Write("NUCHTEST.csv", { Line(SheetNumber(1), "801"), Line(SheetNumber(1), "802"),
                                                    Line(SheetNumber(2), "802"), "cut", Line(SheetNumber(3), "802") });
  AtDialog = [&](CommonDialog& dialog) {
    static_cast<FileDialog&>(dialog).FileName = file;
    return true;
  };
  const InWindow window("FUchTest", [](TForm& form) {
    Click(form, "bPracuj");
    CHECK(Named(form, "LPocetAno").Text() == "2");
    CHECK(Named(form, "LPocetNe").Text() == "2");
  });
  FUchazec->MCistTesty.OnClick(nullptr);
  // The function holds references to this case's variables and must not outlive them.
  AtDialog = nullptr;
  // The checks on the counts run inside the window; without this one they could be missed
  // unnoticed if it did not open.
  CHECK(window.Shown == 1);
  CHECK(desk.House.Value("select count(*) from NUCHTEST") == "2");
  CHECK(desk.Window.Said.Take().find("Chybný záznam v souboru: cut") != std::string::npos);
}
