// An exact sum of decimal numbers: money and credits never get the remainders of binary arithmetic. SUM, AVG and
// the operators + and - use it.
#pragma once

class DecimalSum {
 public:
  // Sign -1 takes out a number that was added before, as when a row leaves a window. To subtract, add the negative.
  void Add(qint64 number, int sign = 1) { sum_ += __int128(number) * scale * sign; }
  void Add(double number, int sign = 1);
  double Value() const;  // to 15 digits where it cannot be exact

 private:
  static constexpr qint64 scale = 1'000'000;
  __int128 sum_ = 0;      // millionths
  long double rest_ = 0;  // numbers with more decimals
  qint64 restCount_ = 0;
  double largest_ = 0;  // of these
};
