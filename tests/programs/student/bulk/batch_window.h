// The running student window for tests of its batches: the studies stand in the order of their keys.
#pragma once
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/record/new_year_preparation.h"
#include "programs/student/running_window.h"
#include "programs/student/window/list_refresh.h"
#include "shell/organisation_settings.h"
#include "window_hand.h"

// A further study like 901, of the second person.
inline QString AlsoStudy(int key, const QString& changes = "SROC = SROC") {
  // SETAPA, SDOSTAV, SDIPL and other columns not named here stay empty in the copy, so a test that
  // needs them sets them through changes.
  const QString columns =
      "SFAK, SFID, SDRUH, SFST, SOBOR, SROKP, SBEH, SSTUPR, SNOBOR1, SFINANCE, SVZDPREDCH, SSTATVZDPR, SVYOBEC, SVYJAZYK,"
      " SSTAV, SDSTAV, SSKR, SROC, SREF, SPLAN, SKREDITNI, SDZAPIS, SPLUSCSSZ";
  // The text begins with a semicolon and ends without one, so pieces can be chained. The first day
  // moves with the key: 903 begins one day after 901, 904 two days. The default change sets SROC
  // to itself and alters nothing.
  return QString(
             ";insert into STUDIUM (SIDENT, SOIDENT, SDSTUPR, %1) select %2, 912, SDSTUPR + %2 - 902, %1 from STUDIUM where SIDENT = 901;"
             "update STUDIUM set %3 where SIDENT = %2")
      .arg(columns, QString::number(key), changes);
}

struct BatchWindow {
  // House stands before Main because members are built in this order and the window needs the
  // database.
  TestHouse House;
  RunningWindow Main;
  const InWindow Unexpected{ {}, {} };  // is cancelled

  explicit BatchWindow(const QString& rows, const QStringList& answers = { "Ano" },
                       const QString& now = "2026-12-21 10:00:00")
      : House(kStudies + rows, now), Main(answers) {
    NewYearPrepSettings = {};
    // Repeated attempts at a locked or changed record then follow without waiting.
    AttemptPause = 0;
    List("1 = 1");
  }
  TFStudent* operator->() { return FStudent; }

  void List(const QString& condition) {  // as a quick selection does: the filter in force stays as it is
    Query& list = FStudent->QStudVyber;
    // Keeps the columns of the window's own query and replaces only what follows; the last "from
    // STUD" is sought so that subqueries among the columns stay whole.
    const QString columns = list.SqlText().left(list.SqlText().lastIndexOf("from STUD", -1, Qt::CaseInsensitive));
    list.Close();
    list.SetSql(columns + "from STUD where " + condition + " order by SIDENT");
    list.Open();
  }
  // What the user is told meanwhile.
  std::string Run(auto& command) {
    const std::string errors = ErrorsShown([&] { command.Click(); });
    ProcessMessages();
    return Main.Said.Take() + errors;
  }
  // For a batch window that stays open beside the main one.
  std::string Work(TMenuItem& command, const QString& name, const std::function<void(TForm&)>& choose) {
    command.Click();
    TForm* window = FindForm(name);
    REQUIRE(window);
    choose(*window);
    // Run also returns what was said while the window opened and choose filled it in. Messages
    // from the closing click come after it and wait for the next Take.
    const std::string said = Run(Named(*window, "BPracuj"));
    Click(*window, "BZmiz");
    return said;
  }
  std::string Studies(const QString& columns) {
    // Rows are joined by one blank in key order, so three studies of which only the first has a
    // value 7 read "7" and two blanks.
    return House.Rows("select " + columns + " from STUDIUM order by SIDENT").join(' ').toStdString();
  }
  std::string History(const QString& columns, const QString& condition = "1 = 1") {
    return House.Rows("select " + columns + " from HIST where " + condition + " order by HIDENT, HDATUM, HID")
        .join(' ')
        .toStdString();
  }
};

inline void Untick(TForm& form, const QStringList& boxes) {
  for (const QString& box : boxes) Named<TCheckBox>(form, box).SetChecked(false);
}
inline void Choose(TForm& form, const QString& list, int item) { Named<TList>(form, list).SetItemIndex(item); }

// The argument is often a whole run of a batch, so it is evaluated once into a variable. The loop
// makes the macro a single statement that can follow an if.
#define CHECK_SAYS(said, words)                               \
  do {                                                        \
    const std::string all = said;                             \
    CHECK_MESSAGE(all.find(words) != std::string::npos, all); \
  } while (false)
