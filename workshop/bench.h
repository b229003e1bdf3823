// The measurements of ./dev bench: each row measures something of ours against its rival in the same run. A source
// file of the workshop adds its rows by static objects.
#pragma once
class Session;

struct Within {
  double Milliseconds;
};

struct Bench {
  const char* What;
  double Bound;                       // how many times longer than the rival ours may take
  std::function<void()> Ours, Rival;  // run several times, the best counts
  const char* File;                   // the rows of a file share a process, and with it their windows and database
  double Limit = 0;
  Bench(const char* what, double bound, std::function<void()> ours, std::function<void()> rival,
        const char* file = __builtin_FILE());
  // The limit stands in place of a rival.
  Bench(const char* what, Within limit, std::function<void()> ours, const char* file = __builtin_FILE());
};

constexpr int BenchRows = 100'000;
const QString& BenchFile();  // a database with the table BENCH: BenchRows rows of 20 columns, key ID from 1
Session& BenchSession();     // on that file

double Milliseconds(const std::function<void()>& action);
