// Statements that give a test its subjects, rules, plan and examinations. The study is number 2 of the seed, a bachelor
// in his second year; kClean takes his examinations away and gives him the empty plan PLAN. Others keep theirs.
#pragma once
#include <doctest/doctest.h>

#include "domain/checks/check_settings.h"
#include "domain/codelists/code_list_metadata.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shown_messages.h"
#include "test_house.h"

using Cells = QMap<QString, QString>;

// Columns and values line up because a QMap gives keys() and values() in the same order, sorted by
// key. The changes go in last and replace a default of the same key. Values are pasted between
// quotes as they are, so none may hold an apostrophe, and an empty one becomes '' rather than
// null.
inline QString RowOf(const QString& table, Cells cells, const Cells& changes = {}) {
  cells.insert(changes);
  return "insert into " + table + " (" + cells.keys().join(", ") + ") values ('" + cells.values().join("', '") + "');";
}

// The counter is not set back between tests: the first number is 10001, and later ones depend on
// what ran before. Count on the numbers being different, not on their values.
inline QString NextNumber() {
  static int number = 10000;
  return QString::number(++number);
}

// Each has five credits and is called "Předmět X".
inline QString Subjects(const QString& codes, const Cells& changes = {}) {
  QString rows;
  for (const QString& code : codes.split(' ')) {
    Cells cells{ { "VID", NextNumber() },
                 { "POVINN", code },
                 { "VPLATIOD", "1348" },
                 { "VPLATIDO", "9999" },
                 { "PFAKULTA", "90010" },
                 { "VTYP", "K" },
                 { "VSEMZAC", "1" },
                 { "VSEMPOC", "1" },
                 { "PVYUCOVAN", "V" },
                 { "VEBODY", "5" },
                 { "PNAZEV", "Předmět " + code },
                 { "PANAZEV", "Course " + code } };
    rows += RowOf("POVINN", cells, changes);
  }
  return rows;
}

inline QString Members(const QString& group, const QString& codes) {
  QString rows;
  for (const QString& code : codes.split(' ')) {
    rows += RowOf("PSKUP", { { "POVINN", group },
                             { "PSPOVINN", code },
                             { "PSBODY", "5" },
                             { "PSMARX", NextNumber() },
                             { "PSOD", "1348" },
                             { "PSDO", "9999" } });
  }
  return rows;
}

// A group is itself a subject: G with the members A B gives one POVINN row and two PSKUP rows. The
// members need rows of their own; A to D come with PlanHouse.
inline QString SmallGroup(const QString& code, int limit, const QString& members) {
  return Subjects(code, { { "PSKUPINA", "M" }, { "VSMINLIMIT", QString::number(limit) } }) + Members(code, members);
}

// "B P A": B has the prerequisite A. A fourth word is the purpose. Only students of the plan have it; "*" = all.
inline QString Rule(const QString& text, const QString& plan = "*") {
  // Three words must be there; value(3) gives an empty purpose where the fourth is left out.
  const QStringList words = text.split(' ');
  return RowOf("PREQ", { { "POVINN", words[0] },
                         { "REQTYP", words[1] },
                         { "REQPOVINN", words[2] },
                         { "REQPROCO", words.value(3) },
                         { "REQOD", "1348" },
                         { "REQDO", "9999" },
                         { "REQPLAN", plan } });
}

inline QString Passed(const QString& codes, const QString& date = "20.01.2026", const Cells& changes = {}) {
  QString rows;
  for (const QString& code : codes.split(' ')) {
    // ZSKR2 follows a changed year: with ZSKR 2024 among the changes both cells hold 2024, unless
    // ZSKR2 is changed too.
    Cells cells{ { "ZIDENT", "2" },
                 { "ZMARX", NextNumber() },
                 { "ZNSEM", "1" },
                 { "ZPOVINN", code },
                 { "ZSKR", "2025" },
                 { "ZSEM", "1" },
                 { "ZROC", "1" },
                 { "ZTYP", "K" },
                 { "ZVYSL", "1" },
                 { "ZSPLSEM", "S" },
                 { "ZSPLCELK", "S" },
                 { "ZBODY", "5" },
                 { "ZDATUM", date },
                 { "ZBODYCELK", "5" },
                 { "ZDZAPIS", "01.10.2025" },
                 { "ZSPLVSESEM", "S" },
                 { "ZSKR2", changes.value("ZSKR", "2025") } };
    rows += RowOf("ZKOUS", cells, changes);
  }
  return rows;
}

inline QString Failed(const QString& codes, Cells changes = {}) {
  // These replace the caller's cells of the same keys. The date goes on empty, but a ZDATUM among
  // the changes still wins in Passed.
  changes.insert({ { "ZSPLSEM", "N" }, { "ZSPLCELK", "N" }, { "ZVYSL", "-" } });
  return Passed(codes, {}, changes);
}

inline QString PlanItem(const QString& kind, const QString& term, const Cells& cells, const QString& plan = "PLAN") {
  // Both rows need the same number, so it is taken once. The cells may replace TYP or TERMIN but
  // not ID, or KID would miss the item.
  const QString id = NextNumber();
  return RowOf("KONTROLY", { { "ID", id }, { "TYP", kind }, { "TERMIN", term } }, cells) +
         RowOf("PLKONTR", { { "LKOD", plan }, { "KID", id } });
}

// The parent reaches the subplan through an item without kind and term whose PLANKOD holds the
// code.
inline QString SubPlanOf(const QString& code, const Cells& cells = {}, const QString& parent = "PLAN") {
  return RowOf("PLANY", { { "KOD", code }, { "NAZEV", "Dílčí" }, { "PODPLAN", "T" } }, cells) +
         PlanItem({}, {}, { { "PLANKOD", code } }, parent);
}

inline QString Block(const QString& kind, const QString& codes) {
  QString memo;
  // Each code fills ten characters: "A B" gives 20, with B at the eleventh. A longer code is not
  // cut and would shift those after it.
  for (const QString& code : codes.split(' ')) memo += code.leftJustified(10);
  return RowOf("BLOK",
               { { "BID", NextNumber() }, { "BPLAN", "PLAN" }, { "BROC", "1" }, { "BBLOK", kind }, { "BMEMO", memo } });
}

inline const QString kClean = R"(
  delete from ZKOUS where ZIDENT = 2;
  insert into PLANY (KOD, NAZEV, ANAZEV, FAKULTA) values ('PLAN', 'Plán', 'The plan', '90010');
  update STUDIUM set SPLAN = 'PLAN' where SIDENT = 2;)";

struct PlanHouse : TestHouse {
  ShownMessages Said;
  // PLAN and the subjects A to D are written before the rows of the test, which may therefore
  // refer to them.
  explicit PlanHouse(const QString& rows, const QStringList& answers = {})
      : TestHouse(kClean + Subjects("A B C D") + rows), Said(answers) {
    LoadCodeListMetadata("TSTUDENT");
    const QString folder = WorkDir;
    LoadFacultyParams();
    WorkDir = folder;
  }
  ~PlanHouse() {
    // Both are global and outlive the house, so a value left here would reach the next test.
    ExamCheckSettings = {};
    HasEnrolmentCountAttributes = false;
  }
};

inline std::string Text(const QStringList& lines) { return lines.join('\n').toStdString(); }
