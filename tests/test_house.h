// A fresh database for one test: the one-university seed and the rows that the test brings, REFERENT signed in to
// MainSession() without a window, the clock standing. At its end all shared values are as before.
#pragma once
#include <ostream>

#include "platform/data/session.h"

// In failed checks.
inline std::ostream& operator<<(std::ostream& out, const QString& text) {
  return out << '"' << text.toStdString() << '"';
}

class TestHouse {
 public:
  // Statements with semicolons between them. `now`: "YYYY-MM-DD HH:MM:SS".
  explicit TestHouse(const QString& rows = {}, const QString& now = "2026-12-21 10:00:00");
  ~TestHouse();
  TestHouse(const TestHouse&) = delete;
  TestHouse& operator=(const TestHouse&) = delete;

  void Run(const QString& statements);
  QString Value(const QString& query);     // first cell as the database keeps it; "" for NULL and for no row
  QStringList Rows(const QString& query);  // each row's cells joined by "|"
  void SetNow(const QString& now);
  QString File() const;  // the database file, for a second session

 private:
  struct Inside;
  std::unique_ptr<Inside> inside_;
};

// What a group of shared values needs at the begin and end of every house. Its tests or a helper of them add it once:
// static const HouseStep session([] { CurrentLogin = "REFERENT"; }, [] { CurrentLogin.clear(); });
struct HouseStep {
  HouseStep(std::function<void()> begin, std::function<void()> end);
};
