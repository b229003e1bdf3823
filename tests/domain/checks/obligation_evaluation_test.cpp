// Whether a subject or a group is fulfilled, since when, and what requisites take back.
#include "domain/checks/obligation_evaluation.h"

#include "domain/checks/plan_rows.h"
#include "domain/checks/requisites.h"
#include "domain/checks/small_groups.h"

// Group 7 of a study plan. The limits given may also replace its type, and each member gets a
// number of its own for the order; cells for the members apply to all of them alike.
static QString PlanGroup(const Cells& limits, const QString& members, const Cells& ofMembers = {}) {
  QString rows = RowOf("MV_SKUPINA", { { "ID", "7" }, { "TYP", "PV" } }, limits);
  for (const QString& code : members.split(' '))
    rows += RowOf("MV_POVINN", { { "SKUPINA_CISLO", "7" }, { "POVINN", code }, { "PORADI", NextNumber() } }, ofMembers);
  return rows;
}

// "S 5 20.01.2026": fulfilled or not, the points, the day.
static QString Outcome(ObligationQuery query) {
  // The query is a copy, so year and student can be set here and the rows below need to name only
  // what they test.
  query.Year = 2026;
  query.Study = 2;
  ExamLines lines = LoadExamRecordLines({ .Study = 2, .Mode = '*' });
  // Both calls work on the same lines, and the second has to agree with the first.
  const Obligation found = EvaluateSubjectOrGroup(query, lines);
  CHECK(EvaluateSubjectOrGroup(query, lines).Fulfilled == found.Fulfilled);  // the answer that was kept
  // Without a day the text is empty and the blank before it is trimmed, which gives "N 0". A
  // fulfilled group shows 0 points, an unfulfilled one what it has gathered so far.
  return QString("%1 %2 %3")
      .arg(found.Fulfilled ? "S" : "N")
      .arg(found.Points)
      .arg(found.Day().toString("dd.MM.yyyy"))
      .trimmed();
}

TEST_CASE("obligations: subjects and groups") {
  // The days are deliberately not in the order of the codes: B in January, C in February, A in
  // March. With 5 credits each, a limit of 10 is reached on 1 February by B and C, and a limit of
  // 16 is missed with 15.
  const QString three = Passed("A", "01.03.2026") + Passed("B", "01.01.2026") + Passed("C", "01.02.2026");
  // A subject of the student's own, added to group 7 with 2 credits. Where the group counts
  // subjects it is one like the others: B and C make 2, short of 3, but enough for 2 from 1
  // February.
  const QString own =
      RowOf("XPOVINN", { { "ID", "1" }, { "SIDENT", "2" }, { "FS", "7" }, { "XPOVINN", "C" }, { "SKBODY", "2" } });
  // The common ZMARX joins the halves into one line. It takes its points, 9, from the first half
  // and its day from the second.
  const QString twoParts =
      Passed("A", "10.01.2026", { { "ZTYP", "ZK" }, { "ZMARX", "00001" }, { "ZBODYCELK", "9" } }) +
      Passed("A", "10.06.2026", { { "ZTYP", "ZK" }, { "ZMARX", "00001" }, { "ZNSEM", "2" }, { "ZSEM", "2" } });
  const ObligationQuery a{ "A" }, g{ "G" }, seven{ "7" }, replaced{ .Code = "A", .UseInterchangeable = true };
  // The group query lets members be fulfilled by other subjects, and then one examination must not
  // bring credits twice. If C can replace A or B, and D just A, then D has to go to A and C to B;
  // giving C to A would leave B with nothing and the group at 5 of 10.
  const ObligationQuery anyOf{ .Code = "G", .UseInterchangeable = true };
  // The first holds the replacement in both directions, as a single rule works one way. The second
  // ends B in 2025, before the year evaluated, so B counts for those who passed it and is not
  // demanded of the rest.
  const QString each = Rule("A Z B") + Rule("B Z A"), ended = "update POVINN set VPLATIDO = '2025' where POVINN = 'B';";
  const QString repeatable = "update POVINN set PLZEOPAKOVAT = 'T' where POVINN = 'A';";
  const ObligationQuery enrolled{ .Code = "A", .EnrolledCounts = true };
  // 25 subjects that all replace one another, 600 rules in all, with A leading into them. None is
  // passed, so a search that followed each path through them would practically not end; the
  // subjects already visited have to be remembered.
  QStringList many;
  QString eachOfMany;
  for (int number = 10; number < 35; ++number) {
    const QString code = "M" + QString::number(number);
    for (const QString& other : many) eachOfMany += Rule(code + " Z " + other) + Rule(other + " Z " + code);
    many << code;
  }
  // Limits of small groups have two meanings: a positive one counts credits, a negative one
  // subjects, so -3 is fulfilled on the day of the third, 1 March. The earliest replacement cuts
  // the first statement off the common rows, so that A itself is not passed and B's day in January
  // wins over C's in February.
  const struct {
    const char* What;
    QString Rows;
    ObligationQuery Query;
    const char* Outcome;
    // Rows without a message have an empty text here, and the comparison below then demands that
    // nothing was said.
    const char* Said = "";
  } cases[] = {
    { "passed at the second enrolment", Failed("A") + Passed("A"), a, "S 5 20.01.2026" },
    { "only another student has it", Passed("A", "20.01.2026", { { "ZIDENT", "1" } }), a, "N 0" },
    { "two parts are one line", twoParts, a, "S 9 10.06.2026" },
    { "no examination counts from the enrolment", Passed("A", {}, { { "ZTYP", "-" } }), a, "S 5 01.10.2025" },
    { "enrolled in the year", Failed("A", { { "ZSKR", "2026" } }), enrolled, "S 0" },
    { "moved into the year", Failed("A", { { "ZSKR2", "2026" } }), enrolled, "S 0" },
    { "enrolled a year before", Failed("A"), enrolled, "N 0" },
    { "which may do", Failed("A"), { .Code = "A", .EnrolledCounts = true, .AcceptPreviousYear = true }, "S 0" },
    { "never enrolled is in no year", "", { .Code = "A", .EnrolledCounts = true, .AnyYear = true }, "N 0" },
    { "the earliest replacement", three.section(';', 1) + Rule("A Z C") + Rule("A Z B"), replaced, "S 5 01.01.2026" },
    { "a replacement of a replacement", Passed("C") + Rule("A Z B") + Rule("B Z C"), replaced, "S 5 20.01.2026" },
    { "no replacement unless asked for", Passed("B") + Rule("A Z B"), a, "N 0" },
    { "subjects that replace each other", Failed("A B") + Rule("A Z B") + Rule("B Z A"), replaced, "N 0" },
    { "many of them", Subjects(many.join(' ')) + eachOfMany + Rule("A Z M10"), replaced, "N 0" },
    { "the day on which credits reach the limit", three + SmallGroup("G", 10, "A B C D"), g, "S 0 01.02.2026" },
    { "too few credits", three + SmallGroup("G", 16, "A B C D"), g, "N 15" },
    { "a number of subjects", three + SmallGroup("G", -3, "A B C D"), g, "S 0 01.03.2026" },
    { "a subject passed twice is one", Passed("A A") + SmallGroup("G", -2, "A B"), g, "N 1" },
    { "and brings its credits once", Passed("A A") + SmallGroup("G", 10, "A B"), g, "N 5" },
    { "but twice where it may be repeated", Passed("A A") + SmallGroup("G", 10, "A B") + repeatable, g,
      "S 0 20.01.2026" },
    { "a group in a group", three + SmallGroup("H", -2, "A B") + SmallGroup("G", -2, "H C"), g, "S 0 01.03.2026" },
    { "no limit", SmallGroup("G", 0, "A"), g, "S 0" },
    { "all of a plan group", three + PlanGroup({ { "TYP", "P" } }, "A B C D"), seven, "N 3" },
    { "a member below its own limit", three + PlanGroup({ { "LIMIT", "5" } }, "A", { { "KREDITY", "10" } }), seven,
      "N 0" },
    { "an own subject is one, whatever credits it has", three + own + PlanGroup({ { "LIMITPREDMETY", "3" } }, "B D"),
      seven, "N 2" },
    { "since the day of the second one", three + own + PlanGroup({ { "LIMITPREDMETY", "2" } }, "B D"), seven,
      "S 0 01.02.2026" },
    { "one examination for two that replace each other", Passed("B") + each + SmallGroup("G", 10, "A B"), anyOf,
      "N 5" },
    { "one for two that it replaces", Passed("C") + Rule("A Z C") + Rule("B Z C") + SmallGroup("G", 10, "A B"), anyOf,
      "N 5" },
    { "it counts for the one that brings more",
      Passed("C") + Rule("A Z C") + Rule("B Z C") + SmallGroup("G", 10, "A B") +
          "update PSKUP set PSBODY = '10' where PSPOVINN = 'B';",
      anyOf, "S 0 20.01.2026" },
    { "which had the credits of both before it was split",
      Passed("C", "20.01.2026", { { "ZBODYCELK", "10" } }) + Rule("A Z C") + Rule("B Z C") + SmallGroup("G", 10, "A B"),
      anyOf, "S 0 20.01.2026" },
    { "each finds its own", Passed("C D") + Rule("A Z C") + Rule("A Z D") + Rule("B Z C") + SmallGroup("G", 10, "A B"),
      anyOf, "S 0 20.01.2026" },
    { "where both are asked for, one may replace the other", Passed("B") + each + SmallGroup("G", -2, "A B"), anyOf,
      "S 0 20.01.2026" },
    { "all that the catalogue still has", Passed("A C") + ended + PlanGroup({ { "TYP", "P" } }, "A B C"), seven,
      "S 0 20.01.2026" },
    { "what was passed before it ended", Passed("A B") + ended + PlanGroup({ { "LIMIT", "10" } }, "A B"), seven,
      "S 0 20.01.2026" },
    { "and nobody misses it who did not", Passed("A") + ended + PlanGroup({ { "LIMIT", "10" } }, "A B"), seven, "N 5" },
    { "a replacement that has ended", Passed("B") + ended + Rule("A Z B"), replaced, "S 5 20.01.2026" },
    { "a subject that has ended, by another one", Passed("A C") + ended + SmallGroup("G", -2, "B C") + each, anyOf,
      "S 0 20.01.2026" },
    { "also in a group of a plan",
      Passed("A C") + ended + PlanGroup({ { "LIMITPREDMETY", "2" } }, "B C") + each,
      { .Code = "7", .UseInterchangeable = true },
      "S 0 20.01.2026" },
    { "and had been replaced itself", Passed("C") + ended + Rule("A Z B") + Rule("B Z C"), replaced, "S 5 20.01.2026" },
    { "a group of the state examination",
      three + RowOf("SZSKUP", { { "ID", "3" }, { "MIN", "2" } }) +
          RowOf("SZPSKUP", { { "OBALKA", "3" }, { "POVINN", "A" } }),
      { "-3" },
      "N 1" },
    { "unknown", "", g, "N 0", "nenalezena G" },
    { "twice in the catalogue", Subjects("A", { { "VPLATIOD", "2000" } }), a, "N 0", "více než jedna A" },
    { "a large group", Subjects("G", { { "PSKUPINA", "V" } }), g, "N 0", "Velké skupiny se nevyhodnocují G" },
    { "groups that contain each other", three + SmallGroup("G", -2, "H A") + SmallGroup("H", -1, "G"), g, "N 1",
      "Skupina G obsahuje sama sebe." },
  };
  for (const auto& test : cases) {
    CAPTURE(test.What);
    PlanHouse house(test.Rows);
    CHECK(Outcome(test.Query) == test.Outcome);
    CHECK(house.Said.Take() == test.Said);
  }

  PlanHouse house(twoParts);
  // On 1 March the first half is passed but the second, of June, is not.
  CHECK(
      LoadExamRecordLines({ .Study = 2, .Until = QDate(2026, 3, 1).startOfDay() }).empty());  // half a subject is none
}

// CheckPrerequisites recomputes ZSPLCELK from the results and the rules. Taking one subject away
// can break the rule of another, so the rules have to be looked at again until nothing changes.
TEST_CASE("requisites: a withdrawn subject takes those along that need it") {
  const Cells stale{ { "ZSPLCELK", "N" } };
  // C falls because A is failed, B falls because it needs C, and E because D excludes it. F
  // depends on A too, but is recognised (ZSPLSEM = 'U') and stays; D keeps its place because its
  // rule bears the mark Z. D starts with an outdated N, to show that results are also given back.
  PlanHouse house(Failed("A") + Passed("B C") + Passed("D", "20.01.2026", stale) + Subjects("E F") + Passed("E") +
                  Passed("F", "20.01.2026", { { "ZSPLSEM", "U" } }) + Rule("C P A") + Rule("B K C") + Rule("E N D") +
                  Rule("F P A") + Rule("D P A Z") + Passed("C", "20.01.2026", { { "ZIDENT", "1" } }));
  const auto fulfilled = [&](int study) {
    return house.Rows(QString("select ZPOVINN from ZKOUS where ZIDENT = %1 and ZSPLCELK = 'S' order by 1").arg(study))
        .join(' ');
  };
  // With a day set, the stored results stay as they are, in spite of Recompute: D still has its
  // outdated N.
  CheckPrerequisites({ .Study = 2, .Recompute = true, .Until = QDate(2026, 12, 1).startOfDay() });
  CHECK(fulfilled(2) == "B C E F");

  const Prerequisites found = CheckPrerequisites({ .Study = 2, .Recompute = true });
  CHECK(fulfilled(2) == "D F");
  // Student 1 has C without A as well, but was not asked about and is left alone.
  CHECK(fulfilled(1) == "C");
  CHECK(found.Fulfilled.size() == 2);
  // B comes last, since its corequisite is broken only after C has been withdrawn.
  CHECK(Text(found.Broken.Czech) == R"(Předměty, které se nepovažují za splněné:
2025 - C Předmět C
   NESPLNĚNA prerekvizita: A Předmět A
2025 - E Předmět E
   SPLNĚNA neslučitelnost: D Předmět D - jako splněný bude započítán pouze jeden z těchto předmětů.
2025 - B Předmět B
   NESPLNĚNA korekvizita: C Předmět C)");

  // Counts the log of changes to examinations. A second run comes to the same findings and must
  // not write a single row, or each check would fill the log.
  const QString changes = house.Value("select count(*) from ZZZL_ZKOUS");
  CHECK(CheckPrerequisites({ .Study = 2, .Recompute = true }).Broken.Czech == found.Broken.Czech);
  CHECK(house.Value("select count(*) from ZZZL_ZKOUS") == changes);
  // One heading and two lines for each of the three subjects make 7. Without Recompute the
  // findings are the same, with nothing to be written.
  CHECK(CheckPrerequisites({ .Study = 2 }).Broken.Czech.size() == 7);  // also without a line to take away

  // Once A is passed, C returns and B after it. E does not, as D is still fulfilled.
  house.Run("update ZKOUS set ZSPLSEM = 'S' where ZIDENT = 2 and ZPOVINN = 'A'");
  CheckPrerequisites({ .Study = 2, .Recompute = true });
  CHECK(fulfilled(2) == "A B C D F");

  // A is failed again, but ended in 2024. A prerequisite that can no longer be taken is not held
  // against C, so C and B stay.
  house.Run(
      "update ZKOUS set ZSPLSEM = 'N' where ZIDENT = 2 and ZPOVINN = 'A';"
      "update POVINN set VPLATIDO = '2024' where POVINN = 'A'");  // nobody can take it any more
  CheckPrerequisites({ .Study = 2, .Recompute = true });
  CHECK(fulfilled(2) == "B C D F");
}

// Two records of the same subject are judged one by one: the recognised one keeps S, the ordinary
// one loses it to the unmet prerequisite A. Sorting by ZMARX puts the recognised record first.
TEST_CASE("requisites: what was recognised stays when the same subject, passed again, breaks a rule") {
  PlanHouse house(Failed("A") + Passed("C", "20.01.2025", { { "ZSPLSEM", "U" }, { "ZMARX", "00001" } }) + Passed("C") +
                  Rule("C P A"));
  CheckPrerequisites({ .Study = 2, .Recompute = true });
  CHECK(house.Rows("select ZSPLSEM, ZSPLCELK from ZKOUS where ZIDENT = 2 and ZPOVINN = 'C' order by ZMARX").join(' ') ==
        "U|S S|N");
}

TEST_CASE("small groups: expansion, report, and where a subject is used") {
  // G and H contain each other, and X is a member that is not in the catalogue. Only A is passed.
  PlanHouse house(SmallGroup("G", 15, "A H X") + SmallGroup("H", -1, "B G") + Passed("A") + Rule("C P A Z") +
                  Block("A", "AA A") +
                  PlanItem("N", "1", { { "POVINN", "A" }, { "NAZEV", "základ" }, { "FAKULTA", "90010" } }));
  QStringList lines{ "C@", "G", "D              2", "Y" };
  // Unknown subjects are returned and also taken out of the list: Y is reported here and no longer
  // in the next call, which reports X from inside the group instead.
  CHECK(ExpandAndValidateSubjects(lines, { .Year = 2026 }) == "Y ");
  CHECK(ExpandAndValidateSubjects(lines, { .Year = 2026, .ExpandSmallGroups = true }) == "X ");
  // The group is replaced by its members where it stood, those of H included. The sign behind C
  // and the semester of D are carried over unchanged.
  CHECK(lines.join('|') == "C@|A|B|D              2");
  CHECK(house.Said.Take() == "Skupina G obsahuje sama sebe.");

  // Breaks the circle, so that the report below comes without a message.
  house.Run("delete from PSKUP where PSPOVINN = 'G'");
  // The letter in front tells whether a line is fulfilled, and the indent shows how deep it lies.
  // H asks for one subject and has none, so the total is the 5 of A against a limit of 15.
  CHECK(Text(BuildSmallGroupReport("G", { .Year = 2026, .Study = 2, .Plan = "PLAN" })) ==
        "Neexistují předměty: X \n"
        R"(ID studia: 2   Plán: PLAN

N G            Limit = 15  Předmět G
S    A          5    Předmět A
N    H         5  Limit = -1  Předmět H
N       B          5    Předmět B

Součet interních bodů ze splněných předmětů skupiny: 5)");

  CHECK(Text(ListSubjectPlanGroups("90010", "A")) == R"(G          Malá skupina platná 1348-9999
C          Jako prerekvizita pro zápis platná 1348-9999
V kontrole: základ)");
  // The block is listed once it has a faculty; before that it did not appear in the list above.
  house.Run("update BLOK set BFAK = '90010', BSEM = '2', BNAZEV = 'blok' where BPLAN = 'PLAN'");
  CHECK(ListSubjectPlanGroups("90010", "A").value(2) == "V bloku P plán=PLAN R=1 sem=2: blok");

  // A is passed and could replace B as well, but the total stays at 5 and not 10: one examination
  // counts once.
  house.Run(SmallGroup("K", 10, "A B") + Rule("A Z B") + Rule("B Z A"));  // one examination for both
  CHECK(BuildSmallGroupReport("K", { .Year = 2026, .Study = 2 }).last().endsWith(": 5"));

  house.Run(SmallGroup("L", 5, "A X") + Subjects("X", { { "PSKUPINA", "C" } }));  // of another school
  // X is named both by the group and alone, and appears once in the result. It is in the catalogue
  // now, so nothing is reported.
  lines = { "L", "X" };
  CHECK(ExpandAndValidateSubjects(lines, { .Year = 2026, .ExpandSmallGroups = true }).isEmpty());
  CHECK(lines.join(' ') == "A X");
}
