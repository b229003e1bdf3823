// A fresh database for one test: the one-university seed and the rows that the test brings, REFERENT signed in
// without a window, the clock standing. At its end all shared values are as before.
#pragma once

class TestHouse {
 public:
  // Statements as in a script: each ends with ";" at the end of a line, the last one may go without.
  explicit TestHouse(const QString& rows = {}, const QString& now = "2026-12-21 10:00:00");
  ~TestHouse();
  TestHouse(const TestHouse&) = delete;
  TestHouse& operator=(const TestHouse&) = delete;

  void Run(const QString& statements);
  QString Value(const QString& query);     // first cell as text; "" for NULL and for no row
  QStringList Rows(const QString& query);  // each row's cells joined by "|"
  void SetNow(const QString& now);         // "YYYY-MM-DD HH:MM:SS"
  QString File() const;                    // the database file, for a second session

 private:
  struct Inside;
  std::unique_ptr<Inside> inside_;
};

// What a group of shared values needs at the begin and end of every house. A test file or helper adds its own:
// static const HouseStep session([] { sign in… }, [] { put back… });
struct HouseStep {
  HouseStep(std::function<void()> begin, std::function<void()> end);
};
