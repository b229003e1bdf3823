/*
 * Checks the SQL functions that are registered with an SQLite engine, and the Czech order and
 * number text beside them. A FunctionEngine opens a database in memory and registers the functions
 * with a fixed time and user; Check then puts SELECT before an expression and compares the answer
 * as text. Errors come back as text too, so an expected ORA message is an answer like others.
 * Several calls are often joined by ||, and their results then stand in the answer without a gap.
 */
#include "platform/sql/engine_functions.h"

#include <doctest/doctest.h>

#include "platform/sql/czech_order.h"
#include "platform/sql/engine_answers.h"
#include "platform/sql/number_text.h"

namespace {
// The functions alone, without the front end: each case is an expression of the engine and its answer.
class FunctionEngine {
 public:
  // The time stands still, so that answers which depend on today stay the same. The functions get
  // the address of context_, so the object must not be copied or moved; the destructor closes the
  // engine while context_ still exists.
  FunctionEngine() {
    sqlite3_open(":memory:", &engine_);
    context_.Now = "2024-03-31 13:05:09";
    context_.User = "REFERENT";
    RegisterEngineFunctions(engine_, &context_);
  }
  ~FunctionEngine() { sqlite3_close(engine_); }

  std::string Ask(const std::string& sql) { return EngineAnswer(engine_, sql); }

  // Since only SELECT is put in front, a case may go on with FROM, GROUP BY or OVER. CAPTURE names
  // the expression when its check fails.
  void Check(std::initializer_list<std::pair<std::string, std::string>> cases) {
    for (const auto& [expression, answer] : cases) {
      CAPTURE(expression);
      CHECK(Ask(std::string("SELECT ") + expression) == answer);
    }
  }

 private:
  sqlite3* engine_ = nullptr;
  FunctionContext context_;
};
}  // namespace

// Positions count characters, not bytes: 'kůň' has 3. An empty text is NULL, as argument and as
// result. In ora_substr the start 0 means 1 and a negative one counts from the end: in 'Příšera'
// -3 is the e, which gives "er", while -9 lies before the first letter and gives NULL.
TEST_CASE("engine functions: texts") {
  // In 'čačača' the text 'ča' stands at 1, 3 and 5, so the second from the end is 3. ora_translate
  // drops letters without a partner: Ř becomes R, C becomes *, and H vanishes. 'x*' matches the
  // empty places before a, before b and at the end, hence "-a-b-". The pattern '^(a+)+$' would try
  // an exponential number of ways, so it must stop with an error.
  FunctionEngine().Check({
      { "ora_upper('příliš žluťoučký ß')", "PŘÍLIŠ ŽLUŤOUČKÝ ß" },
      { "ora_lower('ŇADRA')", "ňadra" },
      { "ora_initcap('anna-marie ČERNÁ 2b')", "Anna-Marie Černá 2b" },
      { "ora_length('kůň')", "3" },
      { "ora_length('')", "NULL" },
      { "ora_substr('Příšera', 0, 3)", "Pří" },
      { "ora_substr('Příšera', -3, 2)", "er" },
      { "ora_substr('Příšera', -9)", "NULL" },
      { "ora_substr('Příšera', 8)", "NULL" },
      { "ora_substr(20241, 5)", "1" },
      { "ora_lob_substr('žluťoučký', 4, 2)", "luťo" },
      { "ora_instr('čačača', 'ča', 2)", "3" },
      { "ora_instr('čačača', 'ča', 1, 3)", "5" },
      { "ora_instr('čačača', 'ča', -1, 2)", "3" },
      { "ora_instr('čačača', 'x')", "0" },
      { "ora_replace('a--b', '-', 'ž')", "ažžb" },
      { "ora_replace('a--b', '-')", "ab" },
      { "ora_replace('a--b', NULL, 'x')", "a--b" },
      { "ora_translate('ŘEŘICHA', 'ŘCH', 'R*')", "RERI*A" },
      { "ora_lpad('7', 3, '0') || ora_lpad('1234', 3) || ora_rpad('a', 4, 'éx')", "007123aéxé" },
      { "ora_lpad('7', 0)", "NULL" },
      { "ora_trim('  a b ') || ora_ltrim('žžaž', 'ž') || ora_rtrim('a0.0', '0.')", "a baža" },
      { "ora_trim('   ')", "NULL" },
      { "ora_concat('a', NULL, 1.50, '2024-02-01 10:00:00', .5)", "a1.501.02.2024.5" },
      { "ora_concat(NULL, '')", "NULL" },
      { "ora_chr(65) || ora_ascii('ž')", "A382" },
      { "ora_convert('Ľuboš Łęcki – 5 €', 'US7ASCII')", "Lubos Lecki - 5 ?" },
      { "ora_hash('abc', 'MD5')", "900150983CD24FB0D6963F7D28E17F72" },
      { "'2024ZS' LIKE '2024__' AND NOT 'a' LIKE 'A' AND 'a%b' LIKE 'a\\%_' ESCAPE '\\'", "1" },
      { "ora_regexp_replace('SELECT  distinct sident from x, select', '( ){0,}select( ){0,}[distinct]*("
        " ){0,}sident', 'N', 1, 1, 'i')",
        "N from x, select" },
      { "ora_regexp_replace('Jan Žák', '(\\w+) (\\w+)', '\\2, \\1')", "Žák, Jan" },
      { "ora_regexp_replace('ab', 'x*', '-')", "-a-b-" },
      { "ora_regexp_substr('a12b345', '[0-9]+', 1, 2)", "345" },
      { "ora_regexp_instr('a12b345', '[0-9]+', 1, 2, 1)", "8" },
      { "ora_regexp_count('a12b345', '[[:alpha:]]')", "2" },
      { "ora_regexp_like('aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa!', '^(a+)+$')",
        "ORA-12733: regular expression is wrong or takes too long" },
      { "ora_regexp_like('a', '(')", "ORA-12725: unmatched parentheses in regular expression" },
  });
}

// Results are decimal, without the traces of binary fractions: 1.15 * 100 is slightly below 115 as
// a double, yet ora_trunc gives 115. Halves round away from zero, so -2.5 gives -3 and 1250 to
// hundreds gives 1300. The square of 4000000001 has 20 digits, more than an integer of 64 bits
// holds, and is refused instead of rounded. "-150" is -1, 5 and 0 joined: the remainder keeps the
// sign of the first number, and a divisor of 0 gives the number back.
TEST_CASE("engine functions: numbers") {
  // The first argument decides how ora_greatest and ora_least compare: 2 makes '10' a number,
  // which wins, while '2' makes 10 a text, which loses. A format keeps a place for the sign, so
  // 1234 in '999' gives four # and 1234.5 gets a leading blank; FM removes such padding. The
  // doubled quotes pass ', ' as one value: the comma is the decimal sign, the blank separates the
  // thousands.
  FunctionEngine().Check({
      { "ora_add(0.1, 0.2) = 0.3", "1" },
      { "ora_subtract(1000.1, 1000)", "0.1" },
      { "ora_add('5', 1)", "6" },
      { "ora_add('x', 1)", "ORA-01722: invalid number" },
      { "ora_multiply(1.1, 1.1) = 1.21", "1" },
      { "ora_multiply(4000000001, 4000000001)", "ORA-01426: numeric overflow" },
      { "ora_divide(5, 2)", "2.5" },
      { "ora_divide(0.3, 3) = 0.1", "1" },
      { "ora_multiply(ora_divide(1, 3), 3) = 1", "1" },
      { "ora_divide(1, 0)", "ORA-01476: divisor is equal to zero" },
      { "ora_mod(-7, 3) || ora_mod(5, 0) || ora_mod(1.3, 0.1)", "-150" },
      { "ora_round(2.675, 2) || ora_round(-2.5) || ora_round(1250, -2) || ora_trunc(-1.99, 1)", "2.68-31300-1.9" },
      { "ora_trunc(1.15 * 100)", "115" },
      { "ora_greatest(2, '10', 9)", "10" },
      { "ora_greatest('2', 10)", "2" },
      { "ora_least('2024-02-01 00:00:00', '31.12.2023')", "2023-12-31 00:00:00" },
      { "ora_greatest(1, NULL)", "NULL" },
      { "ora_cast(2.345, 'NUMBER(5,2)') || ora_cast('abcdef', 'varchar2(3 char)')", "2.35abc" },
      { "ora_cast(1000, 'NUMBER(3)')", "ORA-01438: value larger than specified precision allowed for this column" },
      { "ora_to_number(' 12.50 ')", "12.5" },
      { "ora_to_number('1 234,5', '9G999D9', 'NLS_NUMERIC_CHARACTERS='', ''')", "1234.5" },
      { "ora_to_number('1,5')", "ORA-01722: invalid number" },
      { "ora_to_number('nan')", "ORA-01722: invalid number" },
      { "ora_to_char(-0.5) || ' ' || ora_to_char(1e20)", "-.5 100000000000000000000" },
      { "ora_to_char(12345678901234567)", "12345678901234567" },
      { "ora_to_char(1234.5, '9,999.99')", " 1,234.50" },
      { "ora_to_char(-7, '000')", "-007" },
      { "ora_to_char(0.5, 'FM990.09')", "0.5" },
      { "ora_to_char(0, '99')", "  0" },
      { "ora_to_char(0.5, '99.9')", "   .5" },
      { "ora_to_char(1234, '999')", "####" },
      { "ora_to_char(-1234567.891, 'FM9G999G990D00', 'NLS_NUMERIC_CHARACTERS='', ''')", "-1 234 567,89" },
      { "ora_to_char(-5, 'FM99MI') || ora_to_char(5, 'FMS99') || ora_to_char(-5, 'FM99PR')", "5-+5<5>" },
  });
}

// The engine holds a date as text, year first and with the time; other texts are read by the
// default format. Parts that are not given come from the fixed time or are midnight: '5' with 'DD'
// is 5 March 2024. Month ends stay month ends, so 29.2.2024 plus 12 months is 28.2.2025, and from
// 29.2. to 31.3. is exactly 1. Otherwise the days count as parts of 31: from 1.1. to 15.3. is 2 +
// 14/31 = 2.4516.
TEST_CASE("engine functions: dates") {
  // 30.12.2024 lies in the first ISO week of 2025, hence "2025-01". 31.3.2024 is a Sunday, and
  // ora_next_day never gives the day itself, so 'neděle' leads to 7.4. Adding -1/1440 must land on
  // 23:59:00 exactly, although the fraction is not exact. The days since 1348 are counted in the
  // Gregorian calendar throughout, also for the time before it was introduced.
  FunctionEngine().Check({
      { "ora_sysdate() || ora_today()", "2024-03-31 13:05:092024-03-31 00:00:00" },
      { "ora_to_char('2024-02-01 08:05:09')", "01.02.2024" },
      { "ora_to_char('2024-02-01 15:05:09', 'yyyymmdd HH24:MI:SS HH12 D DDD IW Q \"den\" RM')",
        "20240201 15:05:09 03 4 032 05 1 den II  " },
      { "ora_to_char('2024-02-01 00:00:00', 'FMDD. MONTH yyyy, Day')", "1. ÚNOR 2024, Čtvrtek" },
      { "ora_to_char('2024-12-30 00:00:00', 'iyyy-iw Mon', 'NLS_DATE_LANGUAGE=AMERICAN')", "2025-01 Dec" },
      { "ora_to_char('2024-12-30 00:00:00', 'QQX')", "ORA-01821: date format not recognized" },
      { "ora_to_date('1.2.2024')", "2024-02-01 00:00:00" },
      { "ora_to_date('1.2.2024 8:05')", "2024-02-01 08:05:00" },
      { "ora_to_date('01.02.2024 08:30:00', 'DD.MM.YYYY HH24:MI:SS')", "2024-02-01 08:30:00" },
      { "ora_to_date('01.02.2024', 'DD.MM.YYYY HH24:MI:SS')", "2024-02-01 00:00:00" },
      { "ora_to_date('20240229', 'YYYYMMDD')", "2024-02-29 00:00:00" },
      { "ora_to_date('3. června 99', 'DD. MONTH RR')", "ORA-01843: not a valid month" },
      { "ora_to_date('3. červenec 99 12:10 am', 'DD. MONTH RR HH:MI AM')", "1999-07-03 00:10:00" },
      { "ora_to_date('5', 'DD')", "2024-03-05 00:00:00" },
      { "ora_to_date('30.02.2024')", "ORA-01839: date not valid for month specified" },
      { "ora_to_date('01.13.2024')", "ORA-01843: not a valid month" },
      { "ora_to_date('01.02.2024x', 'DD.MM.YYYY')",
        "ORA-01830: date format picture ends before converting entire input string" },
      { "ora_to_date('01.02', 'DD.MM.YYYY')", "ORA-01840: input value not long enough for date format" },
      { "ora_to_date('zítra')", "ORA-01858: a non-numeric character was found where a numeric was expected" },
      { "ora_date_add('2024-02-28 12:00:00', 1.5)", "2024-03-01 00:00:00" },
      { "ora_date_add('2024-03-01 00:00:00', ora_divide(-1, 1440))", "2024-02-29 23:59:00" },
      { "ora_date_add('9999-12-31 00:00:00', 1)",
        "ORA-01841: (full) year must be between -4713 and +9999, and not be 0" },
      { "ora_days('2024-03-01 12:00:00', '01.02.2024')", "29.5" },
      { "ora_days('1348-01-01 00:00:00', '2024-01-01 00:00:00')", "-246904" },
      { "ora_add_months('2024-02-29 10:00:00', 12) || ora_add_months('2024-01-31 00:00:00', -2)",
        "2025-02-28 10:00:002023-11-30 00:00:00" },
      { "ora_months_between('2024-03-31 00:00:00', '2024-02-29 00:00:00')", "1" },
      { "ora_round(ora_months_between('2024-03-15 00:00:00', '2024-01-01 00:00:00'), 4)", "2.4516" },
      { "ora_last_day('2023-02-10 08:00:00')", "2023-02-28 08:00:00" },
      { "ora_next_day('2024-03-31 00:00:00', 'neděle') || ora_next_day('2024-03-31 00:00:00', 'monday')",
        "2024-04-07 00:00:002024-04-01 00:00:00" },
      { "ora_trunc('2024-03-31 13:05:09') || ora_trunc('2024-03-31 13:05:09', 'iw')",
        "2024-03-31 00:00:002024-03-25 00:00:00" },
      { "ora_trunc('2024-08-31 13:05:09', 'Q') || ora_round('2024-08-16 13:05:09', 'YYYY')"
        " || ora_round('2024-08-16 13:30:00', 'HH24')",
        "2024-07-01 00:00:002025-01-01 00:00:002024-08-16 14:00:00" },
      { "ora_extract('YEAR', '2024-08-16 13:30:00') + ora_extract('MINUTE', '2024-08-16 13:30:00')", "2054" },
  });
}

TEST_CASE("engine functions: groups and windows") {
  FunctionEngine engine;
  engine.Ask("CREATE TABLE T (G, N, X)");
  // 0.1 + 0.2 - 0.3 must give a plain 0, where doubles leave a tiny rest. NULL in N and in X tests
  // that groups pass over it: the average of group 2 is 150.4 / 2 = 75.2.
  engine.Ask(
      "INSERT INTO T VALUES (1, 0.1, 'chata'), (1, 0.2, 'hora'), (1, -0.3, 'Čech'), (2, 100.1, 'cesta'), (2,"
      " 50.3, NULL), (2, NULL, 'cesta')");
  // In the window of two rows a value leaves the sum again, and must do so without a trace: 0.2 -
  // 0.3 = -0.1, then -0.3 + 100.1 = 99.8. ora_stddev divides by the count less one. Sorted by X,
  // ora_listagg follows the Czech order, with "chata" after "hora"; 'ud' names "cesta" once and
  // goes down by N.
  engine.Check({
      { "ora_sum(N) FROM T GROUP BY G", "0|150.4" },
      { "ora_avg(N) FROM T WHERE G = 2", "75.2" },
      { "ora_sum(N) FROM T WHERE G = 3", "NULL" },
      { "ora_sum(X) FROM T", "ORA-01722: invalid number" },
      { "ora_sum(N) OVER (ORDER BY ROWID ROWS 1 PRECEDING) FROM T", "0.1|0.3|-0.1|99.8|150.4|50.3" },
      { "ora_median(N) || ' ' || ora_stddev(N) FROM T WHERE N > 0 AND N < 60", "0.2 28.9541591715825" },
      { "ora_listagg(X, ', ', 'a', X) FROM T", "cesta, cesta, Čech, hora, chata" },
      { "ora_listagg(X, '; ', 'ud', N) FROM T", "cesta; hora; chata; Čech" },
      { "ora_listagg(X, '', 'A', N) OVER (PARTITION BY G) FROM T WHERE G = 1 LIMIT 1", "Čechchatahora" },
  });
}

TEST_CASE("engine functions: sequences give a number once") {
  FunctionEngine engine;
  engine.Ask("CREATE TABLE SEQUENCES (NAME PRIMARY KEY, LAST_NUMBER)");
  engine.Ask("INSERT INTO SEQUENCES VALUES ('A', 7), ('B', 1)");
  // The order of the cases matters, as the numbers go on from one statement to the next. A stands
  // at 7; the two rows of SEQUENCES call the function twice, for 8 and 9, and the next statement
  // gets 10.
  engine.Check({
      { "ora_nextval('A') FROM SEQUENCES", "8|9" },
      { "ora_nextval('A')", "10" },
      { "ora_nextval('X')", "ORA-02289: sequence does not exist" },
      { "ora_user() || ora_sys_context('userenv', 'session_user')", "REFERENTREFERENT" },
  });
}

TEST_CASE("czech order: comparison and sort key agree") {
  // Stands in ascending order. The accent of á counts only when the letters are equal, so "áb"
  // comes between "ab" and "ac". Č is a letter of its own after "cz", and "ch" follows "Hz", but
  // "c h" with a blank stays with c. Small letters come before capitals.
  const std::vector<std::string> sorted = { "",         " x",        "-",  "1",  "12",    "2",  "a",     "A",
                                            "á",        "Á",         "ab", "áb", "ac",    "b",  "c",     "c h",
                                            "cesta",    "cz",        "č",  "Č",  "čáp",   "d",  "ď",     "h",
                                            "Hz",       "ch",        "Ch", "CH", "chata", "i",  "Novák", "Novák Jan",
                                            "Nováková", "Novakovič", "r",  "rz", "ř",     "s",  "š",     "Šebek",
                                            "t",        "uz",        "ůz", "v",  "z",     "zz", "ž",     "жук" };
  // Collects the wrong pairs, so that a failure shows them together.
  std::string wrong;
  for (size_t i = 0; i < sorted.size(); ++i) {
    for (size_t j = 0; j < sorted.size(); ++j) {
      const QByteArray a = QByteArray::fromStdString(sorted[i]), b = QByteArray::fromStdString(sorted[j]);
      // A comparison may give any positive or negative number; only its sign counts.
      const auto sign = [](int order) { return (order > 0) - (order < 0); };
      // Compares each text with each, itself included. Only i == j may give 0, so two different
      // texts must never count as equal.
      const int expected = (i > j) - (i < j);
      // The keys are compared byte by byte and must give the same order as the direct comparison,
      // else sorting would depend on which of the two is used.
      if (sign(CompareCzech(a, b)) != expected || sign(CzechSortKey(a).compare(CzechSortKey(b))) != expected)
        wrong += sorted[i] + " and " + sorted[j] + "\n";
    }
  }
  CHECK(wrong == "");
}

TEST_CASE("number text") {
  // Numbers are written out without an exponent, and the trace of binary arithmetic in
  // 150.39999999999998 goes away. The zero before the point stays, unlike in ora_to_char, which
  // gives "-.5".
  const std::pair<double, const char*> cases[] = { { 0, "0" },
                                                   { -0.5, "-0.5" },
                                                   { 150.39999999999998, "150.4" },
                                                   { 1e20, "100000000000000000000" },
                                                   { 1.5e-7, "0.00000015" },
                                                   { 123456789.25, "123456789.25" },
                                                   { -1e15, "-1000000000000000" } };
  for (const auto& [number, text] : cases) CHECK(NumberText(number) == text);
}
