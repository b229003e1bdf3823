// Saves round trips to a server: queries that do not depend on each other are sent together, and each finds its answer
// waiting when it is run as usual. A wrong guess costs the server a little work and changes nothing. With a database
// file all this does nothing.
//
//   const ReadAhead ahead(MainSession().Database(), statements);
//
//   static ReadingHabit habit;  // whatever is asked about one row will be asked about the next
//   const ReadAhead ahead(MainSession().Database(), habit, valuesOfTheRow);
#pragma once

class Connection;
struct ExpectedAnswers;

struct ReadingHabit {
  ReadingHabit();
  ~ReadingHabit();
  struct Queries;
  const std::unique_ptr<Queries> Known;
};

// An answer waits while this lives, for some seconds at most, and only until the connection writes, locks or begins a
// transaction, or the user is asked something.
class ReadAhead {
 public:
  ReadAhead(Connection& database, const QStringList& queries);  // without binds
  // Sends what was asked the last few times, with the values of this row where those of the earlier rows stood.
  ReadAhead(Connection& database, ReadingHabit& habit, const QStringList& row);
  // Sends what was asked the last time, in an earlier run of the program too: the file keeps the queries, never
  // answers.
  struct KeptIn {
    QString File;
  };
  ReadAhead(Connection& database, const KeptIn& memory);
  ~ReadAhead();
  ReadAhead(const ReadAhead&) = delete;
  static void Forget(Connection& database);  // from now on every query is asked anew

 private:
  std::shared_ptr<ExpectedAnswers> expected_;
  ReadingHabit* habit_ = nullptr;
  QByteArrayList row_;
  QString file_;
};
