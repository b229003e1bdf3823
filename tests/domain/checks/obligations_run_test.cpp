// The check of a study against its plan: protocol, verdict, what is stored, and what a failed statement leaves.
#include <QScopedValueRollback>

#include "common/feature_switches.h"
#include "domain/checks/check_definitions.h"
#include "domain/checks/check_results.h"
#include "domain/checks/credit_checks.h"
#include "domain/checks/plan_rows.h"
#include "domain/filters/filter_slots.h"
#include "domain/rules/state_exam_recomputation.h"
#include "failing_statement.h"
#include "shell/rights.h"
#include "shell/session_state.h"

// Runs the check of study 2 against PLAN in the year 2026 for the given term. The study is loaded
// inside the call, so the PlanHouse with its rows must exist first, and a change made by
// `house.Run` is seen by the next `Check`. A null `QDate` gives an invalid `QDateTime` from
// `startOfDay()`, and the cases without a date rely on that standing for no limit.
static Obligations Check(const QString& term, const QDate& until = {}) {
  return RunObligationsCheck(
      { .Study = LoadCheckedStudy(2), .Plan = "PLAN", .Term = term, .Year = 2026, .Until = until.startOfDay() });
}

// Builds SQL text for a state-exam subject: the subject itself with VTYP 1, and the POVINNSZ row
// that ties it to a check term of a plan. Without the second row nothing links the subject to the
// items of that term.
static QString StateExam(const QString& code, const QString& term, const QString& plan = "PLAN") {
  return Subjects(code, { { "VTYP", "1" } }) +
         RowOf("POVINNSZ", { { "POVINN", code }, { "TERMKONTR", term }, { "PLANKOD", plan } });
}

TEST_CASE("check of obligations: the protocol in both languages") {
  // A, C and D bring 15 credits. Just A lies in the block, so the split is 5 + 10, and HODN4
  // allows 20 % of the 15 in HODN1, which is 3. The effective 5 + 3 = 8 misses 15 but reaches the
  // 8 of HODN2. The negative limit of H counts subjects instead of credits: A is passed and B is
  // not, so 1 of 2. The VZDY item is checked in term 1 as well, while the item of term 2 must stay
  // out of the protocol.
  PlanHouse house(
      Passed("A C") + Failed("B") + Passed("D", "05.02.2026") + Block("A", "A B") + SmallGroup("H", -2, "A B") +
      RowOf("MV_SKUPINA", { { "ID", "7" }, { "LIMIT", "30" }, { "NAZEV", "Výběr" }, { "ANAZEV", "Choice" } }) +
      RowOf("MV_POVINN", { { "SKUPINA_CISLO", "7" }, { "POVINN", "H" } }) +
      PlanItem("B", "1", { { "HODN1", "15" }, { "HODN2", "8" }, { "HODN4", "20" } }) +
      PlanItem("N", "1", { { "POVINN", "7" }, { "HODN3", "-999" } }) + PlanItem("M", "VZDY", { { "POVINN", "A" } }) +
      PlanItem("M", "1", { { "POVINN", "GONE" } }) + PlanItem("X", "1", { { "POZN", "Nahoře" } }) +
      PlanItem("Y", "1", { { "POZN", "Dole" }, { "APOZN", "Below" } }) + PlanItem("M", "2", { { "POVINN", "B" } }) +
      "update STUDIUM set SFID = null where SIDENT = 2");
  const Obligations found = Check("1");
  // Group 7 has 0 of its 30 credits and is reported as failed, yet the total is O and not N,
  // because its item carries -999 in HODN3. The subject GONE, which is not found, is listed
  // without lowering the verdict.
  CHECK(found.Verdict == 'O');
  // The whole text is compared, so spacing and the length of the rules count too. The blank after
  // GONE is part of the expected output and stands in an ordinary literal, where trimming of line
  // ends cannot remove it.
  CHECK(Text(found.Lines.Czech) == R"(
ID studia: 2
Datum konce maximální doby studia: neuveden

=========================
2026/2027 Plán: PLAN Plán
=========================
Nahoře
==================
Kontrola 1. ročník
==================
Nenašly se tyto předměty zadané jako kontrola:
)"
                                   "GONE \n"
                                   R"(
-----------------------------------------------
Celkový počet získaných kreditů: 15 (P+PV: 5 V: 10)
Maximální povolený podíl V: 20% (= 3)
Efektivní počet zapsaných kreditů: 8 (= 5 + 3)
Požadovaný počet pro "Splnil/a": 15
Požadovaný počet pro "SPLNIL s alespoň minimálním počtem kreditů": 8
=================================================
Výsledek: "SPLNIL s alespoň minimálním počtem kreditů"

Splněno: A Předmět A 20.01.2026
NESPLNĚNO: #7 Výběr
     získáno: 0 (má mít 30) kreditů
     H Předmět H
         získáno: 1 (má mít 2) body
         S 5 A Předmět A
         N 5 B Předmět B

-------------------------------------------------
Výsledek kontroly: splnil/a pro opakování


Dole


===============================================
Celkový výsledek kontrol: splnil/a pro opakování)");
  // The English protocol is not a line-by-line translation: the remark of X has no APOZN and is
  // left out, while Y shows its own. The heading rules follow the length of the English titles,
  // and the line with the points of H is indented differently.
  CHECK(Text(found.Lines.English) == R"(
ID of study: 2
End date of maximum length of time of study: not yet available

=============================
2026/2027 Plan: PLAN The plan
============
Check year 1
============
The following subject entered as a check have not been found:
)"
                                     "GONE \n"
                                     R"(
-----------------------------------------------
Total number of achieved credits: 15 (M+E: 5 O: 10)
Maximum allowed percentage of optional subjects: 20% (= 3)
Effective number of registered credits: 8 (= 5 + 3)
Required number for the result "Fulfilled": 15
Required number for the result "FULFILLED at least with the minimum number of credits": 8
=================================================
Result: "FULFILLED at least with the minimum number of credits"

Fulfilled: A Course A 20.01.2026
FAILED: #7 Choice
     0  obtained (should have 30) credits
     H Course H
     1  obtained (should have 2) points
         S 5 A Course A
         N 5 B Course B

-------------------------------------------------
Check result: fulfilled for the repetition


Below


===============================================
Total check result: fulfilled for the repetition)");
}

TEST_CASE("check of obligations: verdicts") {
  // One item with three thresholds, on top of the 5 credits for A that the loop adds. Passing B, C
  // and D gives 20 and S; B and C give 15 and D; B alone gives 10 and O; nothing more leaves 5 and
  // N. HODN5 caps what may be enrolled for D: two failed enrolments of the subject D raise the
  // enrolled sum to 25, above 20, so the 15 obtained credits no longer help.
  const QString credits =
      PlanItem("B", "1", { { "HODN1", "20" }, { "HODN2", "15" }, { "HODN3", "10" }, { "HODN5", "20" } });
  const QString needsB = PlanItem("M", "1", { { "POVINN", "B" } });
  // A large group V whose members come from PATRIB: A and B belong to it, C does not. Passing A, B
  // and C therefore gives 10 points and breaks a maximum of 9, and passing A and C gives 5, one
  // short of a minimum of 6.
  const QString large = Subjects("V", { { "PSKUPINA", "V" } }) +
                        "insert into PATRIB (POVINN, FAKULTA, PATRTYP, PATROD, PATRDO) "
                        "select POVINN, '90010', 'JAZ', '2000', '9999' from POVINN where POVINN in ('V', 'A', 'B');";
  // A plan described by the MV_ tables: B is compulsory through group 7, SZ1 is its state exam,
  // and 5 credits are the norm for the second semester of year 2. With FPOVNASLUSEK set, the check
  // of year 2 also looks at compulsory subjects left over from before, so a failed B gives N
  // although A covers the credits.
  const QString sibling =
      "update PLANY set MORVIK = 'T', FPOVNASLUSEK = 'T' where KOD = 'PLAN';" + RowOf("MV_PLAN", { { "ID", "1" } }) +
      RowOf("MV_PLAN2PLANY", { { "MV_PLAN_ID", "1" }, { "PLANY_KOD", "PLAN" } }) +
      RowOf("MV_SKUPINA", { { "ID", "7" }, { "MV_PLAN_ID", "1" }, { "TYP", "P" } }) +
      RowOf("MV_POVINN", { { "SKUPINA_CISLO", "7" }, { "POVINN", "B" } }) + Subjects("SZ1") +
      RowOf("MV_SZZ", { { "POVINN", "SZ1" }, { "MV_PLAN_ID", "1" }, { "POSLEDNI", "T" } }) +
      RowOf("MV_KREDITY",
            { { "ID", "1" }, { "MV_PLAN_ID", "1" }, { "ROCNIK", "2" }, { "SEMESTR", "2" }, { "KREDITYNORM", "5" } });
  // Adds a choice inside the compulsory group: 5 credits from C or D. A failed C is held against
  // the student while D is missing, and is forgiven once D is passed.
  const QString choice =
      sibling + SmallGroup("G", 5, "C D") + RowOf("MV_POVINN", { { "SKUPINA_CISLO", "7" }, { "POVINN", "G" } });
  // B becomes an English subject worth 5 credits, while the plan asks for 6 in that language.
  // Passing B is thus one credit short, and the protocol lists it with its 5.
  const QString english =
      "update POVINN set PVYJAZYK = 'ENG' where POVINN = 'B';" +
      RowOf("MV_KREDITY", { { "ID", "2" }, { "PLANY_KOD", "PLAN" }, { "JAZYK_KOD", "ENG" }, { "KREDITYNORM", "6" } });
  // The subplan SUB applies to studies whose SDIPLOBOR is F1. It demands B, which is not passed,
  // so F1 gives N under SUB, while F2 is judged by PLAN alone and gives S.
  const QString ofField = SubPlanOf("SUB", { { "OBORSIMS", "F1" } }) +
                          PlanItem("M", "1", { { "POVINN", "B" } }, "SUB") +
                          "update PLKONTR set DIPLOMNI = 'D' where LKOD = 'SUB';";
  // HODN4 lets 34 % of 15, rounded to 5, come from optional subjects. A is compulsory and brings
  // 5; B and C are optional and their 10 are cut to 5, so 10 of 15 count. Each variant built on
  // this that expects S turns C into a compulsory subject in its own way, giving 10 + 5 = 15. The
  // chain from C over D to A does so too, but not when its second rule belongs to another plan.
  const QString fewOptional =
      PlanItem("B", "1", { { "HODN1", "15" }, { "HODN4", "34" } }) + Block("A", "A") + Passed("B C");
  // Recognises C for study 2 in group 7 of type PV. The recognition moves its credits from the
  // optional to the compulsory side.
  const QString recognisedInGroup =
      RowOf("MV_PLAN2PLANY", { { "MV_PLAN_ID", "1" }, { "PLANY_KOD", "PLAN" } }) +
      RowOf("MV_SKUPINA", { { "ID", "7" }, { "MV_PLAN_ID", "1" }, { "TYP", "PV" } }) +
      RowOf("XPOVINN", { { "ID", "1" }, { "SIDENT", "2" }, { "FS", "7" }, { "XPOVINN", "C" }, { "SKBODY", "5" } });
  // Two enrolments of B in different school years exhaust the subject. Whether that is fatal
  // depends on the case: a group that can still be filled by A or by C tolerates it, a group that
  // needs B does not.
  const QString usedUp = Failed("B") + Failed("B", { { "ZSKR", "2026" } });
  // Rows are added to a study that has passed A. `Line` needs to occur somewhere in the Czech
  // protocol, so it can name the reason for the verdict and not just the result. In the case that
  // expects 15 points from exams in C and D, C must stand for B, worth 10, and D for A, worth 5;
  // using C for A would leave B unfilled, since D has no rule for B.
  const struct {
    QString Rows, Term;
    QChar Verdict;
    const char* Line;
    // What the user is told outside the protocol. The empty default makes an unexpected message a
    // failure in the cases that do not name one; the subplan that contains itself is the case that
    // expects one.
    const char* Said = "";
  } cases[] = {
    { fewOptional, "1", 'N', "Efektivní počet zapsaných kreditů: 10 (= 5 + 5)" },
    { fewOptional + "update POVINN set PATRPRIDBODY = '2', VPLATIDO = '2025' where POVINN = 'C'", "1", 'S',
      "Celkový počet získaných kreditů: 15 (P+PV: 10 V: 5)" },
    { fewOptional + recognisedInGroup, "1", 'S', "Celkový počet získaných kreditů: 15 (P+PV: 10 V: 5)" },
    { fewOptional + Rule("A Z D") + Rule("D Z C"), "1", 'S', "Celkový počet získaných kreditů: 15 (P+PV: 10 V: 5)" },
    { fewOptional + Rule("A Z D") + Rule("D Z C", "OTHER"), "1", 'N',
      "Efektivní počet zapsaných kreditů: 10 (= 5 + 5)" },
    { credits + Passed("B C D"), "1", 'S', "Celkový počet získaných kreditů: 20" },
    { credits + Passed("B C"), "1", 'D', "Celkový výsledek kontrol: SPLNIL s alespoň minimálním počtem kreditů" },
    { credits + Passed("B"), "1", 'O', "Výsledek: \"SPLNIL/A PRO OPAKOVÁNÍ\"" },
    { credits, "1", 'N', "Celkový výsledek kontrol: nesplnil/a" },
    { credits + Passed("B C") + Failed("D D"), "1", 'N',
      "     zapsáno 25, pro \"SPLNIL s alespoň minimálním počtem kreditů\" lze zapsat max. 20" },
    { PlanItem("B", "1", {}), "1", 'N', "!!! V kontrole bodů nejsou zadány body pro splnění" },
    { credits + "delete from ZKOUS where ZIDENT = 2", "1", 'N', "Student nemá žádné splněné zkoušky" },
    { credits, "1Z", '-', "Neexistuje kontrola plnění povinností" },
    { "update STUDIUM set SDSTUPR = '01.09.2015', SROKP = '2015' where SIDENT = 2", "1", 'N',
      "Nesplněno: prekročil max.dobu studia" },
    { PlanItem("A", "1", { { "HODN1", "1" }, { "HODN3", "10" } }) + Passed("B", "01.02.2026", { { "ZROC", "2" } }), "1",
      'N', "NESPLNĚNO: získano za 1. ročník 5 (má mít 10)" },
    { PlanItem("R", "1", { { "HODN1", "2" } }), "1", 'N', "NESPLNĚNO: neabsolvoval 2. ročník" },
    { needsB + Rule("B Z A"), "1", 'S', "Splněno: B Předmět B 20.01.2026" },
    { needsB + Rule("B Z A") + "update PLANY set BEZZAMENN = 'T'", "1", 'N', "NESPLNĚNO: B Předmět B" },
    { PlanItem("L", "1", { { "POVINN", "B" } }) + Rule("B Z A"), "1", 'N', "NESPLNĚNO: B Předmět B" },
    { PlanItem("P", "1", { { "POVINN", "G" } }) + SmallGroup("G", 10, "B C") + Passed("B B"), "1", 'N',
      "     získáno: 5 (má mít 10) bodů" },
    { PlanItem("V", "1", { { "POVINN", "V" }, { "HODN2", "9" } }) + large + Passed("B C"), "1", 'N',
      "     moc bodů - získáné body: 10 (má mít: maximum = 9)" },
    { PlanItem("W", "1", { { "POVINN", "V" }, { "HODN1", "6" }, { "HODN3", "-999" } }) + large + Passed("C"), "1", 'O',
      "     málo bodů - získáné body: 5 (má mít: minimum = 6)" },
    { PlanItem("W", "1", { { "POVINN", "V" }, { "HODN1", "10" } }) + large + Passed("B C") +
          "update POVINN set VPLATIDO = '2025' where POVINN in ('A', 'C');"
          "update PATRIB set PATRDO = '2025' where POVINN = 'A'",
      "1", 'S', "     získáné body: 10 (má mít: minimum = 10)" },
    { PlanItem("W", "1", { { "POVINN", "V" }, { "HODN1", "15" } }) + large + "delete from ZKOUS where ZIDENT = 2;" +
          Passed("D") + Passed("C", "20.01.2026", { { "ZBODYCELK", "10" } }) + Rule("A Z C") + Rule("A Z D") +
          Rule("B Z C"),
      "1", 'S', "     získáné body: 15 (má mít: minimum = 15)" },  // no examination is left out for one that would do
    { PlanItem("B", "1", { { "HODN1", "5" } }) + Block("A", "B") +
          "update POVINN set PPAPIR = 'T' where POVINN = 'B'",  // of a later year
      "1", 'S', "Celkový výsledek kontrol: splnil/a" },
    { Block("A", "B") + usedUp, "1", 'N', "B Předmět B           ...už byl zapsán 2x" },
    { Block("A", "B") + usedUp + "update POVINN set PSMIVICLET = 'T'", "1", 'S', "B Předmět B - zapsáno 2x" },
    { Block("A", "G") + SmallGroup("G", 10, "A B") + usedUp, "1", 'N', "B Předmět B           ...už byl zapsán 2x" },
    { Block("A", "G") + SmallGroup("G", 10, "A B X") + Subjects("X", { { "PSKUPINA", "C" } }) + usedUp, "1", 'N',
      "B Předmět B           ...už byl zapsán 2x" },  // X is of another school, and of another student
    { Block("A", "G") + SmallGroup("G", 5, "A B") + usedUp, "1", 'S', "B Předmět B - zapsáno 2x" },  // A will do
    { Block("A", "G") + SmallGroup("G", 5, "B C") + usedUp, "1", 'S',
      "Celkový výsledek kontrol: splnil/a" },  // C is left
    { Block("A", "G") + SmallGroup("G", 5, "B C") + usedUp + Failed("C"), "1", 'S',
      "Celkový výsledek kontrol: splnil/a" },
    { Block("A", "G") + SmallGroup("G", 5, "B C") + usedUp + Failed("C") + Failed("C", { { "ZSKR", "2026" } }), "1",
      'N', "C Předmět C           ...už byl zapsán 2x" },
    { Failed("B", { { "ZTYP", "D" }, { "ZVT", "3" } }), "1", 'N', "B Předmět B, 2025-1" },
    { ofField + "update STUDIUM set SDIPLOBOR = 'F1'", "1", 'N', "2026/2027 Plán: SUB Dílčí" },
    { ofField + "update STUDIUM set SDIPLOBOR = 'F2'", "1", 'S', "2026/2027 Plán: PLAN Plán" },
    { SubPlanOf("SUB") + SubPlanOf("IN", {}, "SUB") + PlanItem({}, {}, { { "PLANKOD", "SUB" } }, "IN") +
          PlanItem("M", "1", { { "POVINN", "B" } }, "IN"),
      "1", 'N', "NESPLNĚNO: B Předmět B", "Plán SUB obsahuje sám sebe." },
    { PlanItem("B", "SZA", { { "HODN1", "9" }, { "HODN2", "5" } }), "SZA", 'N',
      "POZOR!!!! Není určen státnicový předmět" },
    { SubPlanOf("SUB", { { "SZVZDY", "T" } }) + PlanItem("M", "SZ", { { "POVINN", "B" } }, "SUB") +
          PlanItem("M", "SZA", { { "POVINN", "A" } }),
      kAllStateExamTerms, '-', "Kontrola státní zkoušky - Tato kontrola ovlivňuje všechny další kontroly" },
    { "", kAllStateExamTerms, '-', "Nejsou definovány kontroly pro složení částí SZ." },
    { sibling + Failed("B"), "2", 'N', "B, Předmět B, 1. ročník, zimní, 2025/2025" },
    { sibling + Passed("B"), "2", 'S', "Povinné předměty nesplněné v předchozích úsecích studia" },
    { sibling + Failed("D") + Rule("B Z D"), "2", 'N', "D, Předmět D, 1. ročník, zimní, 2025/2025" },
    { sibling + Failed("D") + Rule("B Z D") + Passed("B"), "2", 'S', "Celkový výsledek kontrol: splnil/a" },
    { sibling + Failed("D") + Rule("B Z D") + "update MV_POVINN set ROCNIK = '2'", "2", 'S',
      "Celkový výsledek kontrol: splnil/a" },  // B is due later
    { choice + Passed("B") + Failed("C"), "2", 'N', "C, Předmět C, 1. ročník, zimní, 2025/2025" },
    { choice + Passed("B D") + Failed("C"), "2", 'S', "Povinné předměty nesplněné v předchozích úsecích studia" },
    { sibling, "SZA", 'N', "     získáno: 0 (má mít 1) předmět" },
    { sibling + Passed("B"), kAllStateExamTerms, '+', "Státnicový předmět: SZ1 - Předmět SZ1" },
    { sibling + Passed("B") + english, "SZ", 'N', "   5 B Předmět B" },
    { sibling + Passed("B") + "update PARAMS set PAKREDITYZASEM = '30'", "SZ", 'N',
      "Požadovaný počet pro \"Splnil/a\": 180" },
    { sibling, "ABS", 'N', "NESPLNĚNO: SZ1 Předmět SZ1" },
  };
  for (const auto& test : cases) {
    // The passed A comes first, so that a case which deletes from ZKOUS removes it as well and
    // starts with no examination.
    PlanHouse house(Passed("A") + test.Rows);
    const Obligations found = Check(test.Term);
    // Recorded before the checks, so that a failing case shows its line, the full protocol and the
    // database failure.
    INFO(test.Line, Text(found.Lines.Czech), found.Failure);
    CHECK(found.Verdict == test.Verdict);
    CHECK(found.Lines.Czech.contains(test.Line));
    CHECK(house.Said.Take() == test.Said);
  }
}

TEST_CASE("check of obligations: a passed subject that waits for its requisite need not be enrolled again") {
  // The switch is global. The rollback restores it when the test ends, also when an assertion
  // leaves the test early.
  const QScopedValueRollback byRequisites(ParSplnDleReq, true);
  for (const bool passed : { true, false }) {
    // Both rounds enrol B in 2025 and in 2026, which uses it up, and in both the requisite C is
    // missing. The rounds differ just in the second result: a pass that waits for C leaves nothing
    // to enrol again and gives S, a second failure gives N.
    const Cells again{ { "ZSKR", "2026" } };
    const PlanHouse house(Passed("A") + Block("A", "B") + Failed("B") + Rule("B P C P") +
                          (passed ? Passed("B", "20.01.2027", again) : Failed("B", again)));
    CHECK(Check("1").Verdict == (passed ? 'S' : 'N'));
  }
}

TEST_CASE("check of obligations: what was carried over before does not go on everywhere") {
  for (const bool onlyOnce : { false, true }) {
    // ZSKR2 marks the failed B as already carried over into 2026. With PAZKMAXZAPISPBC at 1 it
    // cannot be enrolled again, so S depends on carrying it over once more, which PSMIVICLET
    // permits.
    const PlanHouse house(Passed("A") + Block("A", "B") + Failed("B", { { "ZSKR2", "2026" } }) +
                          "update POVINN set PSMIVICLET = 'T'; update PARAMS set PAZKMAXZAPISPBC = '1'");
    // For a faculty in this list a subject that was moved before cannot be moved again, which
    // turns the same rows from S to N. Faculty codes are written between asterisks.
    if (onlyOnce) SettingsForTests().UnmovedOnlyFaculties = { "*90010*" };
    CHECK(Check("2").Verdict == (onlyOnce ? 'N' : 'S'));
  }
}

TEST_CASE("check of obligations: who goes on weeks late still carries over his subjects") {
  // The study still stands in 2025 while the current school year is already 2026. The limit of one
  // enrolment rules out enrolling B again, so S shows that carrying over works despite that lag.
  const PlanHouse house(Passed("A") + Block("A", "B") + Failed("B") +
                        "update POVINN set PSMIVICLET = 'T'; update PARAMS set PAZKMAXZAPISPBC = '1';"
                        "update STUDIUM set SSKR = '2025'; update PARAMS set PAAKTSKR = '2026'");
  CHECK(Check("1").Verdict == 'S');
}

TEST_CASE("check of obligations: in January the compulsory subjects of the summer are still to come") {
  for (const QString semester : { "1", "2" }) {
    // B was failed in 2025 and is enrolled for the last time in 2026, in winter or in summer. The
    // item of 2Z needs 5 credits, which A brings, so the verdict turns on B alone.
    const PlanHouse house(Passed("A") + Block("A", "B") + Failed("B") +
                          Failed("B", { { "ZSKR", "2026" }, { "ZROC", "2" }, { "ZSEM", semester } }) +
                          PlanItem("B", "2Z", { { "HODN1", "5" } }));
    SettingsForTests().CompulsoryCheckFaculty = "90010";
    // In the winter check a second failure in semester 1 is final and gives N, while an enrolment
    // in semester 2 can still be passed and gives S. The check of the full year below makes no
    // such difference.
    CHECK(Check("2Z").Verdict == (semester == "1" ? 'N' : 'S'));
    CHECK(Check("2").Verdict == 'N');
  }
}

TEST_CASE("check of obligations: a date limit, the relief of a faculty, and a doctoral student") {
  // B is due in year 2 and was passed on 2 September 2027, A is due in year 1. The record of type
  // H holds the yearly grade and is used by the doctoral part at the end. The steps build on one
  // another, since later ones change this same house.
  PlanHouse house(Passed("A") + Passed("B", "02.09.2027") + PlanItem("M", "2", { { "POVINN", "B" } }) +
                  PlanItem("M", "1", { { "POVINN", "A" } }) +
                  Passed("C", "01.06.2027", { { "ZTYP", "H" }, { "ZSKR", "2026" }, { "ZVYSL", "C" } }));
  // The limit includes its own day: an examination of 2 September counts with a limit of 2
  // September and is ignored with one of 1 September.
  CHECK(Check("2", QDate(2027, 9, 2)).Verdict == 'S');
  const Obligations late = Check("2", QDate(2027, 9, 1));
  CHECK(late.Verdict == 'N');
  CHECK(late.Lines.Czech.contains("B Předmět B"));
  CHECK(late.Lines.English.contains("Check year 2 up to 01.09.2027"));

  // B was passed a year after this day, so an applied limit would give N. The day is dropped
  // instead, and the heading must not mention it either.
  const Obligations byFormerDay = Check("2", QDate(2026, 9, 1));  // on which the first year of study was decided
  CHECK(byFormerDay.Verdict == 'S');
  CHECK_FALSE(byFormerDay.Lines.English.contains("Check year 2 up to 01.09.2026"));

  SettingsForTests().ReliefFaculty = "90010";
  // With an earlier SROKP the study falls under the relief of its faculty, and the limit that gave
  // N above no longer holds against B.
  house.Run("update STUDIUM set SROKP = '2023' where SIDENT = 2");
  CHECK(Check("2", QDate(2027, 9, 1)).Verdict == 'S');

  // A study of kind D without a plan has nothing to compare with, so the protocol states the grade
  // of the H record for 2026 and the verdict is '-'.
  house.Run("update STUDIUM set SDRUH = 'D', SPLAN = null where SIDENT = 2");
  const StudyCheck doctoral = RunStudyCheck(LoadCheckedStudy(2), "Beata", { .KTermin = kCurrentTerm, .KRok = 2026 });
  CHECK(doctoral.Protocol.Caption == "Kontrola hodnocení doktoranda");
  CHECK(doctoral.Verdict == '-');
  // The first four lines, the heading, are skipped; what remains must be this one sentence.
  CHECK(Text(doctoral.Protocol.Lines.mid(4)) == "Student je za rok 2026 hodnocen klasifikací \"C\"\n");
}

// The student was in the first year of study in 2025 and has begun the next one. B is compulsory and was failed in
// 2025.
TEST_CASE("check of obligations: what comes after the year and the day of the question") {
  // A second enrolment of B in the next year, failed here and passed in the variant below.
  // Together with a failure in 2025 the failed one uses B up.
  const QString again = Failed("B", { { "ZSKR", "2026" }, { "ZROC", "2" } });
  const QString passedAgain = Passed("B", "20.12.2026", { { "ZSKR", "2026" }, { "ZROC", "2" } });
  const QString credits = PlanItem("B", "1", { { "HODN1", "10" } });
  const QString twoYears = PlanItem("B", "2", { { "HODN1", "10" } });
  // Turns on the look back at compulsory subjects of earlier terms. The item asks for 5 credits,
  // which A brings, so these cases are decided by B and not by the credits.
  const QString earlier = "update PLANY set FPOVNASLUSEK = 'T' where KOD = 'PLAN';" +
                          RowOf("MV_PLAN", { { "ID", "1" } }) +
                          RowOf("MV_PLAN2PLANY", { { "MV_PLAN_ID", "1" }, { "PLANY_KOD", "PLAN" } }) +
                          RowOf("MV_KREDITY", { { "MV_PLAN_ID", "1" }, { "ROCNIK", "2" }, { "SEMESTR", "2" } }) +
                          PlanItem("B", "2", { { "HODN1", "5" } });
  // Enrols B in 2026 alone, with the given attempt cells. With one enrolment the subject is not
  // used up, so an N comes from exhausted attempts: the third and fourth failures end it, while a
  // third of five tries at the course credit leaves it open.
  const auto thisYear = [](Cells attempts) {
    attempts.insert({ { "ZSKR", "2026" }, { "ZROC", "2" } });
    return Failed("B", attempts);
  };
  const QDateTime day = QDate(2026, 9, 1).startOfDay();
  // `Term` decides which results count and `Year` by which year's rules they are judged. With B
  // passed in 2026, term 1 sees just the 5 credits of A and gives N for both years, whereas term 2
  // sees 10 and gives S even by the rules of 2025. A failure in 2026 likewise hurts in term 2 and
  // not in term 1.
  const struct {
    const char* What;
    QString Rows, Term;
    int Year;
    QDateTime Until;
    QChar Verdict;
  } cases[] = {
    { "B may be enrolled again", Failed("B"), "1", 2025, {}, 'S' },
    { "and so it is", Failed("B") + again, "1", 2025, {}, 'S' },
    { "but not twice", Failed("B") + again, "2", 2026, {}, 'N' },
    { "unless it is carried over, even if it is enrolled anew",
      Failed("B") + again + Failed("B", { { "ZSKR", "2027" }, { "ZROC", "3" } }) + "update POVINN set PSMIVICLET = 'T'",
      "2",
      2026,
      {},
      'S' },
    { "credits of the next year", credits + Failed("B") + passedAgain, "1", 2025, {}, 'N' },
    { "the year before, by the rules of this one", credits + Failed("B") + passedAgain, "1", 2026, {}, 'N' },
    { "which may be repeated", Failed("B") + again, "1", 2026, {}, 'S' },
    { "this year, by the rules of an earlier one", twoYears + Failed("B") + passedAgain, "2", 2025, {}, 'S' },
    { "B was passed too late", Passed("B", "02.09.2026"), "1", 2025, day, 'S' },
    { "and is no longer open", Failed("B") + Passed("B", "02.09.2026"), "1", 2025, day, 'S' },
    { "an earlier compulsory subject", earlier + Failed("B"), "2", 2026, {}, 'N' },
    { "that was repeated", earlier + Failed("B") + passedAgain, "2", 2026, {}, 'S' },
    { "or replaced", earlier + Failed("B") + Passed("C") + Rule("B Z C"), "2", 2026, {}, 'S' },
    { "a passed subject, whose successor stands in the plan before it begins",
      Passed("C") + Rule("B Z C") + Rule("B N C N") + "update POVINN set VPLATIOD = '2026' where POVINN = 'B'",
      "1",
      2025,
      {},
      'S' },
    { "a third failure in this year", earlier + thisYear({ { "ZVT", "3" } }), "2", 2026, {}, 'N' },
    { "and a fourth one, at a granted attempt", earlier + thisYear({ { "ZVT", "4" } }), "2", 2026, {}, 'N' },
    { "the third of five at its course credit",
      earlier + thisYear({ { "ZTYP", "Z" }, { "ZZAPVT", "3" } }) + "update POVINN set VPOCZAPOCET = 5",
      "2",
      2026,
      {},
      'S' },
    { "a repeated subject counts once",
      Passed("B A B") + SmallGroup("G", 15, "A B") + PlanItem("P", "1", { { "POVINN", "G" } }),
      "1",
      2025,
      {},
      'N' },
  };
  for (const auto& test : cases) {
    // The block makes B compulsory beside the passed A. This addition also lets the last case
    // count subjects once: A and B are each passed twice, yet a group needing 15 credits receives
    // 10.
    PlanHouse house(Passed("A") + Block("A", "A B") + test.Rows);
    const Obligations found = RunObligationsCheck(
        { .Study = LoadCheckedStudy(2), .Plan = "PLAN", .Term = test.Term, .Year = test.Year, .Until = test.Until });
    INFO(test.What, "\n", Text(found.Lines.Czech), found.Failure);
    CHECK(found.Verdict == test.Verdict);
  }
}

TEST_CASE("check of obligations: relative terms") {
  PlanHouse house("");
  // A relative term means the last finished year: a student in year 3 is checked for year 2. In
  // year 1 nothing precedes, so asking for the previous term throws.
  CHECK(DescribeCheckTerm({ .YearOfStudy = 3 }, true).Code == "2");
  CHECK_THROWS_AS(RunStudyCheck({ .Id = 2, .YearOfStudy = 1 }, {}, { .KTermin = kPreviousTerm }), Error);
  // For these faculties the last digit of the stage is read as the semester, and the check is for
  // the one before it: semester 2 leads to 1Z, semester 3 to the full year 1, semester 4 to 2Z.
  // Semester 1 and a stage without such a digit give an empty code.
  SettingsForTests().SemesterTermFaculties = { "*90010*" };
  for (const auto& [stage, term] :
       { std::pair{ "21", "" }, { "22", "1Z" }, { "23", "1" }, { "24", "2Z" }, { "1C", "" } })
    CHECK(DescribeCheckTerm({ .Faculty = "90010", .Stage = stage }, true).Code == term);
  CHECK(CheckTermOf(3, 2) == "3");
  // A summer code of its own takes precedence over the plain year once it is in the list. The
  // metadata are loaded after the insert, so that the new code is among them.
  house.Run("insert into KTERMIN (KOD, NAZEV) values ('3L', 'léto')");
  LoadCodeListMetadata("TSTUDENT");
  CHECK(CheckTermOf(3, 2) == "3L");
}

TEST_CASE("check of obligations: the result is stored and logged, unless a statement failed") {
  // The study has a stored result, and so does another study, which must survive each step. A
  // fills both the 5 credits of G and those of item B, and the single failure of B can be
  // repeated, so the undisturbed verdict is S.
  PlanHouse house(Passed("A") + Block("A", "A B") + SmallGroup("G", 5, "A B") +
                  PlanItem("N", "2", { { "POVINN", "G" } }) + PlanItem("B", "2", { { "HODN1", "5" } }) + Failed("B") +
                  "insert into KONTRVYSL (SIDENT, TERMIN) values (2, 'old');"
                  "insert into KONTRVYSL (SIDENT, TERMIN) values (1, 'other')");
  // Naming a plan other than the study's own makes this a trial: the result is computed, but the
  // stored one must remain.
  ExamCheckSettings = { .KTermin = kCurrentTerm, .KPlan = "BINF2020", .KRok = 2026 };
  const CheckedStudy study = LoadCheckedStudy(2);
  const auto stored = [&] { return house.Rows("select TERMIN from KONTRVYSL order by SIDENT").join(' '); };
  CheckStudyObligations(study, "Beata");
  CHECK(stored() == "other old");  // by another plan

  // With the plan cleared, the study is checked by its own plan and the result may be stored. The
  // asterisk turns the log on for this study.
  ExamCheckSettings.KPlan.clear();
  SettingsForTests().CheckLogFaculties = { "*" };
  int withoutVerdict = 0;
  // Makes the first statement fail, then the second, and so on, until `n` exceeds the number of
  // statements the check runs. That last round is undisturbed, leaves by the break, and its stored
  // rows are what the checks after the loop read.
  for (int n = 1;; ++n) {
    // A round that got far enough leaves a result and log rows behind, so the starting state is
    // restored before the next one.
    house.Run(
        "update KONTRVYSL set TERMIN = 'old' where SIDENT = 2; delete from KONTRLOG; delete"
        " from KONTRPLLOG; delete from KONTRPLDLLOG");
    StudyCheck check;
    bool reached = false;
    {
      // The failing statement lives in a scope of its own: the queries below must run undisturbed.
      // Whether it was reached has to be asked before it goes.
      const FailingStatement failing(house, n);
      check = CheckStudyObligations(study, "Beata");
      reached = failing.Reached();
    }
    CAPTURE(n);
    if (!reached) break;
    // A failed statement may cost the verdict but must not produce a wrong one. A missing verdict
    // passes here and is examined further down.
    CHECK(check.Verdict.value_or('S') == 'S');
    // The log head and its plan part are written together or not at all; a head without its plan
    // would show as unequal counts.
    CHECK(house.Value("select count(*) from KONTRLOG") == house.Value("select count(*) from KONTRPLLOG"));
    if (check.Verdict) continue;
    ++withoutVerdict;
    // Without a verdict the former result stays in place and nothing is logged.
    CHECK(stored() == "other old");
    CHECK(house.Value("select count(*) from KONTRLOG") == "0");
  }
  // Guards the loop against passing without testing anything, for instance if the injected
  // failures stopped reaching the check.
  CHECK(withoutVerdict > 10);
  CHECK(stored() == "other 2");
  CHECK(house.Value("select VYSLEDEK from KONTRVYSL where SIDENT = 2").endsWith("Celkový výsledek kontrol: splnil/a"));
  // Joins the three levels of the log. The item B keeps its limit of 5 and the item N its group G,
  // both under PLAN with the total S.
  CHECK(house
            .Rows(R"(
    select r.VYSLEDEK, p.PODPLAN, d.TYP, d.POVINN, d.LIMITCELK, d.VYSLEDEK
      from KONTRLOG r join KONTRPLLOG p on p.KID = r.KID join KONTRPLDLLOG d on d.KPID = p.KPID
     where d.TYP in ('B', 'N') order by d.TYP)")
            .join(' ') == "S|PLAN|B||5|S S|PLAN|N|G||S");
}

TEST_CASE("credits: which records count") {
  // The amounts 5, 12, 100 and 1000 make each sum tell which records went into it: 17 is A and B,
  // 1005 is A and D, 1100 is C and D. B is recognised, C failed, and D has no usable year of
  // study.
  PlanHouse house(
      Passed("A") + Passed("B", "01.06.2026", { { "ZSEM", "2" }, { "ZSPLSEM", "U" }, { "ZBODY", "12" } }) +
      Failed("C", { { "ZSKR", "2026" }, { "ZROC", "2" }, { "ZBODY", "100" } }) +
      Passed("D", "01.12.2026", { { "ZSKR", "2026" }, { "ZROC", "?" }, { "ZTYP", "1" }, { "ZBODY", "1000" } }));
  // `Period` is read by its size: 1 is a year of study, 112 its second semester, 2026 a school
  // year, and 20251 the first semester of 2025. Count mode 2 takes in the failed C, and credit
  // mode 1 leaves out the recognised B, hence 117 against 105 for the same period.
  const struct {
    int CreditMode, Period, CountMode, Credits;
  } cases[] = { { 0, 0, 1, 0 },     { 1, 0, 1, 1005 }, { 2, 0, 1, 5 },    { 3, 0, 1, 17 },   { 4, 0, 1, 1017 },
                { 4, 1, 1, 17 },    { 4, 52, 2, 117 }, { 1, 52, 2, 105 }, { 4, 112, 1, 12 }, { 4, 2026, 2, 1100 },
                { 4, 20251, 1, 5 }, { 4, 0, 101, 17 }, { 1, 0, 3, 1017 }, { 1003, 0, 3, 17 } };
  for (const auto& [mode, period, count, credits] : cases) {
    INFO(mode, " ", period, " ", count);
    CHECK(SumObtainedCredits({ .Study = 2, .CreditMode = mode, .Period = period, .CountMode = count }).Credits ==
          credits);
  }
  // The date is that of the record with which the sum reaches the threshold: A brings 5 in
  // January, and B lifts it to 17 on 1 June.
  CHECK(SumObtainedCredits({ .Study = 2, .CreditMode = 4, .Threshold = 6 }).Reached.date() == QDate(2026, 6, 1));
  // A year as the count mode adds what is enrolled in that year to what is passed, so the failed C
  // of 2026 appears with its 100. Credit mode 1 keeps the recognised B out.
  CHECK(SumCreditsPerSubject({ .Study = 2, .CreditMode = 1, .CountMode = 2026 }).Lines ==
        CreditsOfSubjects{ { "A", 5 }, { "C", 100 }, { "D", 1000 } });
  SettingsForTests().OrgFac16 = "90010";
  CHECK(SumObtainedCredits({ .Study = 2, .CreditMode = 1003, .CountMode = 3 }).Credits == 15);

  house.Run(Passed("B", "20.01.2026", { { "ZIDENT", "1" } }));
  // The filter of the user contains an `or`, which must be kept in brackets when it is joined to
  // the condition on the study. Otherwise the B of study 1, inserted above, would raise the 17
  // made up of A and B.
  CurrentRights.UFiltr[tbZKOUS] = "ZPOVINN = \"A\" or ZPOVINN = \"B\"";
  CHECK(ObtainedCreditsText("2", 99) == "17");
}

TEST_CASE("credits: who repeats half a subject gets those of the other half once") {
  // One half of subject A. ZNSEM tells the halves apart and ZMARX holds the two of one enrolment
  // together. The cells in `more` are inserted last, after the defaults of a half.
  const auto half = [](const char* part, const char* pair, const char* year, const char* result,
                       const Cells& more = {}) {
    Cells cells{ { "ZNSEM", part }, { "ZMARX", pair }, { "ZSKR", year }, { "ZTYP", "ZK" }, { "ZSPLSEM", result } };
    cells.insert({ { "ZSPLCELK", "N" } });
    cells.insert(more);
    return Passed("A", "20.01.2026", cells);
  };
  const Cells takenOver{ { "ZSKR0", "2025" } };
  // In 2025 the first half was passed and the second was not. In 2026 the first is taken over,
  // with ZSKR0 pointing to 2025, and the second is tried again. The sum is 10: 5 for the first
  // half, counted once, and 5 for the recognised B.
  PlanHouse house(half("1", "00001", "2025", "S") + half("2", "00001", "2025", "N") +
                  half("1", "00002", "2026", "U", takenOver) + half("2", "00002", "2026", "N", takenOver) +
                  Passed("B", "20.01.2026", { { "ZSPLSEM", "U" } }));
  const auto credits = [](int period) {
    return SumObtainedCredits({ .Study = 2, .CreditMode = 4, .Period = period }).Credits;
  };
  CHECK(credits(0) == 10);
  // Passing the second half adds its 5 credits to the total, but to 2026: the sum for 2025 stays
  // at 10. Per subject, A then shows 10 from its two halves.
  house.Run("update ZKOUS set ZSPLSEM = 'S', ZSPLCELK = 'S' where ZMARX = '00002' and ZNSEM = '2' and ZIDENT = 2");
  CHECK(credits(0) == 15);
  CHECK(credits(2025) == 10);
  CHECK(SumCreditsPerSubject({ .Study = 2, .CreditMode = 4 }).Lines == CreditsOfSubjects{ { "A", 10 }, { "B", 5 } });

  // The repeated pair is now passed as a whole while the pair of 2025 is not. The total of 15 then
  // comes from the two halves of 2026 and B, including the taken-over half that was skipped
  // before.
  house.Run("update ZKOUS set ZSPLCELK = 'S' where ZMARX = '00002' and ZIDENT = 2");
  const QScopedValueRollback whole(ParBodyDleSplCelk,
                                   true);  // only whole subjects bring credits, here the repeated one
  CHECK(credits(0) == 15);
}

TEST_CASE("credits: who passes a subject again for a better grade gets them once, unless it counts every time") {
  // The repeated pass has a ZMARX of its own, so it is a separate enrolment of A and not another
  // half of the first one.
  const QString again = Passed("A", "01.12.2026", { { "ZMARX", "99999" }, { "ZSKR", "2026" }, { "ZROC", "2" } });
  PlanHouse house(Passed("A B", "20.01.2026", { { "ZVYSL", "3" } }) + again);
  const auto credits = [](int period) {
    return SumObtainedCredits({ .Study = 2, .CreditMode = 4, .Period = period }).Credits;
  };
  CHECK(credits(0) == 10);
  CHECK(credits(2025) == 10);
  CHECK(SumCreditsPerSubject({ .Study = 2, .CreditMode = 4 }).Lines == CreditsOfSubjects{ { "A", 5 }, { "B", 5 } });
  // All subjects become English and lie in the block, and the item J asks for 12 credits in that
  // language. The protocol must then show the same sum as the credit functions.
  house.Run("update POVINN set PVYJAZYK = 'ENG';" + Block("A", "A B") +
            PlanItem("J", "2", { { "HODN1", "ENG" }, { "HODN2", "12" } }));
  const auto inEnglish = [] {
    const std::string lines = Text(Check("2").Lines.Czech);
    // `substr` counts bytes. The expected text has 35 characters, five of which take two bytes in
    // UTF-8, so 40 bytes end right after the two-digit number. If the line were missing, `find`
    // would return `npos` and `substr` would throw, failing the test.
    return lines.substr(lines.find("Celkový počet získaných kreditů"), 40);
  };
  CHECK(inEnglish() == "Celkový počet získaných kreditů: 10");
  house.Run(SubPlanOf("FIELD") + "update BLOK set BPLAN = 'FIELD'");  // one of two
  CHECK(inEnglish() == "Celkový počet získaných kreditů: 10");
  house.Run("update ZKOUS set ZSPLSEM = 'U' where ZPOVINN = 'A' and ZSKR = '2025'");  // the grade came from elsewhere
  CHECK(credits(0) == 10);
  CHECK(SumObtainedCredits({ .Study = 2, .CreditMode = 1 }).Credits == 10);  // recognised ones bring none
  // ZSPLSEM is set back first, so that both passes of A are ordinary ones. With PLZEOPAKOVAT each
  // of them counts: 5 + 5, and 5 for B.
  house.Run("update ZKOUS set ZSPLSEM = 'S'; update POVINN set PLZEOPAKOVAT = 'T' where POVINN = 'A'");
  CHECK(credits(0) == 15);
  CHECK(inEnglish() == "Celkový počet získaných kreditů: 15");
  // ZSKR0 alone could suggest that the pass of 2027 was taken over from 2026. The record of 2026
  // is a failure, so the later pass keeps its own credits and the sum stays at 15.
  house.Run("update ZKOUS set ZSKR = '2027', ZSKR0 = '2026' where ZMARX = '99999';" +
            Failed("A", { { "ZSKR", "2026" } }));  // failed in between, and nothing was taken over
  CHECK(credits(0) == 15);
  house.Run("update POVINN set VPLATIDO = '2024' where POVINN = 'B'");  // the catalogue has ended it
  CHECK(credits(0) == 15);
  // A counts once again, but its earlier pass carries 0 credits. The later one must not be dropped
  // as a repetition: its 5 and those of B give 10.
  house.Run(
      "update POVINN set PLZEOPAKOVAT = null where POVINN = 'A';"
      "update ZKOUS set ZSIGN = 'R', ZBODY = 0 where ZPOVINN = 'A' and ZSKR = '2025'");
  CHECK(credits(0) == 10);  // a difference examination has brought none
}

TEST_CASE("attempts follow the examination records") {
  PlanHouse house(
      Passed("A", {},
             { { "ZTYP", "*" }, { "ZZVYSL1", "N" }, { "ZZVYSL2", "Z" }, { "ZKVYSL1", "4" }, { "ZKVYSL2", "2" } }) +
      Passed("B", {}, { { "ZTYP", "Z" }, { "ZZVYSL1", "Z" }, { "ZZDATUM1", "05.01.2026" } }) + Failed("C"));
  // The attempts are read right after the records are in place. For type * the examination is part
  // 1, with attempts 4 and then 2, and the course credit is part 2. B has just a course credit,
  // which becomes its part 1. A granted credit is numbered 0 and a refused one from 1, and C,
  // without results, yields no row.
  CHECK(house.Rows("select ZPOVINN, XNCAST, XPOKUS, XVYSL from ZPOKUSY where ZIDENT = 2 order by 1, 2, 3").join(' ') ==
        "A|1|1|4 A|1|2|2 A|2|0|Z A|2|1|N B|1|0|Z");
  // The date follows the result into its attempt, here from ZZDATUM1 of the course credit.
  CHECK(house.Value("select ZPOVINN from ZPOKUSY where ZIDENT = 2 and XDATUM = '05.01.2026'") == "B");
}

// SZ1 needs A and B, both passed, so its condition is met on the later date, 15 June 2026. SZ2
// needs C, which is missing until a test adds it.
static const QString kStateExams = Passed("A") + Passed("B", "15.06.2026") + StateExam("SZ1", "SZA") +
                                   StateExam("SZ2", "SZB") + PlanItem("M", "SZA", { { "POVINN", "A" } }) +
                                   PlanItem("M", "SZA", { { "POVINN", "B" } }) +
                                   PlanItem("M", "SZB", { { "POVINN", "C" } });

// A condition that study 2 already has. Its old date makes a rewritten record recognisable, and
// `cells` can replace a default, such as the study.
static QString Condition(const QString& subject, const Cells& cells = {}) {
  return RowOf("SZZKOUS", { { "SID", "2" }, { "POVINN", subject }, { "VZNIK", "01.01.2020" } }, cells);
}

// Puts the conditions of both studies and the flag SSMIPOSLSZ into one string, so that one
// comparison shows a lost, added or altered record. A missing end date leaves a bar with nothing
// after it.
static QString Conditions(TestHouse& house) {
  return house
             .Rows(R"(
    select SID, POVINN, to_char(VZNIK, 'DD.MM.YYYY'), to_char(TERMINDO, 'DD.MM.YYYY') from SZZKOUS order by 1, 2, TYP)")
             .join(' ') +
         " " + house.Value("select SSMIPOSLSZ from STUDIUM where SIDENT = 2");
}

TEST_CASE("state-exam conditions: records follow the checks, except those changed by hand") {
  // Three old records: the one for SZ2 of study 2 has to go, since C is missing; that of study 1
  // is none of this recalculation's business; and D is protected by VZNIKPUVODNI, which marks a
  // change by hand.
  PlanHouse house(kStateExams + Condition("SZ2") + Condition("SZ2", { { "SID", "1" } }) +
                  Condition("D", { { "VZNIKPUVODNI", "01.01.2019" } }) + Failed("SZ2", { { "ZTYP", "1" } }));
  const QString others = "1|SZ2|01.01.2020| 2|D|01.01.2020| ";
  const StateExamRecalculation first = RecalcStateExamConditions(2);
  // `Fulfilled` tells that the recalculation went through, not that the student meets the
  // conditions: it is true here although SZ2 is unmet and the flag is N.
  CHECK(first.Fulfilled);
  CHECK(first.Log.contains("Podmínky pro státnici SZ2 už nejsou splněné, student ji má dál zapsanou."));
  CHECK(Conditions(house) == others + "2|SZ1|15.06.2026| N");

  // Moving the date of B must update the existing record of SZ1, and passing C must create one for
  // SZ2. The log has to name both steps, and nothing beyond them and the result.
  house.Run(Passed("C", "01.07.2026") + "update ZKOUS set ZDATUM = '16.06.2026' where ZPOVINN = 'B'");
  CHECK(Text(RecalcStateExamConditions(2).Log) == R"(Upraveny podmínky pro splnění SZ SZ1
Zapsán záznam o splnění podmínek pro státnici SZ2
Výsledek kontroly splnění podmínek SZ: K)");
  CHECK(Conditions(house) == others + "2|SZ1|16.06.2026| 2|SZ2|01.07.2026| A");

  // SQL evaluates the right-hand sides on the old row, so VZNIKPUVODNI receives the computed date
  // and VZNIK the new one. From then on the record counts as changed by hand and keeps 2 February
  // 2022. Passing SZ1 gives its record an end date.
  house.Run(Passed("SZ1", "01.09.2026") +
            "update SZZKOUS set VZNIK = '02.02.2022', VZNIKPUVODNI = VZNIK where SID = 2 and POVINN = 'SZ2'");
  RecalcStateExamConditions(2);
  CHECK(Conditions(house) == others + "2|SZ1|16.06.2026|03.07.2028 2|SZ2|02.02.2022| A");

  // The office has put C in the place of SZ1. The recalculation must accept the record through
  // POVINNPUV and not write a second one for SZ1. C sorts before D, so `others` cannot be reused
  // in the expected text.
  house.Run("update SZZKOUS set POVINN = 'C', POVINNPUV = 'SZ1', TYP = 'RUC' where SID = 2 and POVINN = 'SZ1'");
  RecalcStateExamConditions(2);
  CHECK(Conditions(house) == "1|SZ2|01.01.2020| 2|C|16.06.2026|03.07.2028 2|D|01.01.2020| 2|SZ2|02.02.2022| A");

  // With no examinations left, no condition is met and the flag returns to N. The records of D and
  // SZ2 stay, although nothing supports them, because they were changed by hand.
  house.Run("delete from SZZKOUS where TYP = 'RUC'; delete from ZKOUS where ZIDENT = 2");
  RecalcStateExamConditions(2);
  CHECK(Conditions(house) == others + "2|SZ2|02.02.2022| N");

  // Only the office allows it to a doctoral student without a plan.
  for (const auto& [kind, left] : { std::pair("D", "A"), std::pair("N", "N") }) {
    // The flag is set to A in both rounds, and neither study has a plan. Kind D keeps it, kind N
    // loses it.
    house.Run(QString("update STUDIUM set SDRUH = '%1', SPLAN = null, SSMIPOSLSZ = 'A' where SIDENT = 2").arg(kind));
    RecalcStateExamConditions(2);
    CHECK(house.Value("select SSMIPOSLSZ from STUDIUM where SIDENT = 2") == left);
  }
}

TEST_CASE("state-exam conditions: of a list, a subject that the catalogue has ended is told by the protocol alone") {
  PlanHouse house(kStateExams + Condition("SZ2") + "update POVINN set VPLATIDO = '2020' where POVINN = 'SZ2'");
  // The second argument marks a run over a list. The ended subject then appears in the log, and no
  // message is raised that would halt the run for each study.
  CHECK(RecalcStateExamConditions(2, false).Log.contains("nenalezena SZ2"));
  CHECK(house.Said.Take() == "");
}

TEST_CASE("state-exam conditions: a failed statement deletes and sets nothing") {
  PlanHouse house(kStateExams + Condition("SZ2") + "update STUDIUM set SSMIPOSLSZ = 'A'");
  const QString before = Conditions(house);
  // Moves the failure one statement further each time until a run changes something. The condition
  // is evaluated after `failing` is gone, so its queries run undisturbed. A half-finished change
  // would also end the loop, and the comparison after it would then fail.
  for (int n = 1; Conditions(house) == before; ++n) {
    // Stops the test if no run ever gets through; the loop has no other bound.
    REQUIRE(n < 200);
    const FailingStatement failing(house, n);
    try {
      const bool fulfilled = RecalcStateExamConditions(2).Fulfilled;
      // A run reports success exactly when no statement failed in it. An error swallowed on the
      // way would show here as true on both sides.
      CHECK(fulfilled != failing.Reached());
    } catch (const DbError&) {  // the study itself was not read
    }
  }
  CHECK(Conditions(house) == "2|SZ1|15.06.2026| N");
}

TEST_CASE("state-exam conditions: by school year, and clausura papers") {
  // The study is not by credits, so the dates come from its progress through the years. HIST is
  // emptied first, which leaves the two inserted rows as its whole history.
  PlanHouse house(Subjects("SZ1", { { "VTYP", "1" } }) + Subjects("KLP", { { "VTYP", "L" } }) + Block("A", "SZ1 KLP") +
                  R"(
    update BLOK set BROC = '0';
    delete from HIST;
    insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HROC, HSKR, HDATUM) values (901, 2, 'S', 'S', 'S', '2', '2022', '20.09.2022');
    insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HROC, HSKR, HDATUM) values (902, 2, 'S', 'S', 'O', '2', '2023', '21.09.2023');
    update STUDIUM set SKREDITNI = 'N', SROC = '4', SSKR = '2025', SDSTAV = '22.09.2025' where SIDENT = 2)");
  SettingsForTests().OrgFac08 = "90010";
  const StateExamRecalculation result = RecalcStateExamConditions(2);
  INFO(Text(result.Log));
  CHECK(result.Fulfilled);
  // SZ1 takes 21 September 2023, the date of the later history row, and the clausura paper KLP
  // takes 22 September 2025, the date in SDSTAV, together with an end date. The flag stays empty.
  CHECK(Conditions(house) == "2|KLP|22.09.2025|01.11.2027 2|SZ1|21.09.2023| ");

  // The records without TYP are removed so that the dates have to be found anew. After the change
  // of SISP none can be determined for SZ1, and the log must open with that.
  house.Run("update STUDIUM set SISP = 'A' where SIDENT = 2; delete from SZZKOUS where TYP is null");
  CHECK(RecalcStateExamConditions(2).Log.first().startsWith("U státnice SZ1 nebylo možné zjistit datum"));
}
