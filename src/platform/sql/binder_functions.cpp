/*
 * Holds the table of Oracle's built-in functions and finds a row by the name in a statement.
 * BindCall takes the allowed number of arguments, the kind and the type of the result from the
 * row, and BindSpecial uses it to tell whether a name may be a call without parentheses. A name
 * without a row gives null, and the binder then turns to the stored functions. The list of names
 * feeds the suggestions for an unknown function. The table is constant, so pointers to its rows
 * stay valid as long as the program runs.
 */
#include "platform/sql/binder_functions.h"

// The upper bound for functions that take a list, such as COALESCE; a longer call is refused with
// ORA-00939.
static const int Many = 1000;

// The two numbers in a row are the fewest and the most arguments. The single letter before them is
// the result, read by the switch in BindCall: a letter unknown there falls into the branch for
// DECODE, which reads a third argument, so a new letter needs its own case. With result '1' the
// first letter of the arguments matters too: '1' follows the first argument alone, and 'c' lets a
// text literal that does not fit turn the result into Text. Names must be unique and in capitals,
// as they are compared exactly.
static const FunctionRule rules[] = {
  // Texts
  { "UPPER", "ora_upper", "t", 't', 1, 1 },
  { "LOWER", "ora_lower", "t", 't', 1, 1 },
  { "INITCAP", "ora_initcap", "t", 't', 1, 1 },
  { "NLS_UPPER", "ora_upper", "t", 't', 1, 2 },
  { "NLS_LOWER", "ora_lower", "t", 't', 1, 2 },
  { "NLS_INITCAP", "ora_initcap", "t", 't', 1, 2 },
  { "LENGTH", "ora_length", "t", 'n', 1, 1 },
  { "LENGTHC", "ora_length", "t", 'n', 1, 1 },
  { "ASCII", "ora_ascii", "t", 'n', 1, 1 },
  { "CHR", "ora_chr", "n", 't', 1, 1 },
  { "CONCAT", "ora_concat", "t", 't', 2, 2 },
  { "SUBSTR", "ora_substr", "tn", 't', 2, 3 },
  { "SUBSTRC", "ora_substr", "tn", 't', 2, 3 },
  { "INSTR", "ora_instr", "ttn", 'n', 2, 4 },
  { "REPLACE", "ora_replace", "t", 't', 2, 3 },
  { "TRANSLATE", "ora_translate", "t", 't', 3, 3 },
  { "LPAD", "ora_lpad", "tnt", 't', 2, 3 },
  { "RPAD", "ora_rpad", "tnt", 't', 2, 3 },
  { "TRIM", "ora_trim", "t", 't', 1, 2 },
  { "LTRIM", "ora_ltrim", "t", 't', 1, 2 },
  { "RTRIM", "ora_rtrim", "t", 't', 1, 2 },
  { "CONVERT", "ora_convert", "t", 't', 2, 3 },
  { "NLSSORT", "ora_nlssort", "t", 'b', 1, 2 },
  { "REGEXP_LIKE", "ora_regexp_like", "t", 'n', 2, 3 },
  { "REGEXP_REPLACE", "ora_regexp_replace", "tttnnt", 't', 2, 6 },
  { "REGEXP_SUBSTR", "ora_regexp_substr", "ttnntn", 't', 2, 6 },
  { "REGEXP_INSTR", "ora_regexp_instr", "ttnnntn", 'n', 2, 7 },
  { "REGEXP_COUNT", "ora_regexp_count", "ttnt", 'n', 2, 4 },
  { "STANDARD_HASH", "ora_hash", "t", 't', 1, 2 },
  { "DBMS_LOB.SUBSTR", "ora_lob_substr", "*n", 't', 1, 3 },
  { "DBMS_LOB.GETLENGTH", "ora_length", "*", 'n', 1, 1 },
  // Numbers
  { "ABS", "ora_abs", "n", 'n', 1, 1 },
  { "SIGN", "ora_sign", "n", 'n', 1, 1 },
  { "CEIL", "ora_ceil", "n", 'n', 1, 1 },
  { "FLOOR", "ora_floor", "n", 'n', 1, 1 },
  { "SQRT", "ora_sqrt", "n", 'n', 1, 1 },
  { "EXP", "ora_exp", "n", 'n', 1, 1 },
  { "LN", "ora_ln", "n", 'n', 1, 1 },
  { "MOD", "ora_mod", "n", 'n', 2, 2 },
  { "POWER", "ora_power", "n", 'n', 2, 2 },
  { "LOG", "ora_log", "n", 'n', 2, 2 },
  { "DBMS_RANDOM.VALUE", "ora_random", "n", 'n', 0, 2 },
  // Both
  { "TRUNC", "ora_trunc", "1*", '1', 1, 2 },
  { "ROUND", "ora_round", "1*", '1', 1, 2 },
  { "GREATEST", "ora_greatest", "c", '1', 1, Many },
  { "LEAST", "ora_least", "c", '1', 1, Many },
  // Dates
  { "ADD_MONTHS", "ora_add_months", "dn", 'd', 2, 2 },
  { "MONTHS_BETWEEN", "ora_months_between", "d", 'n', 2, 2 },
  { "LAST_DAY", "ora_last_day", "d", 'd', 1, 1 },
  { "NEXT_DAY", "ora_next_day", "dt", 'd', 2, 2 },
  { "EXTRACT", "ora_extract", "td", 'n', 2, 2 },
  { "SYSDATE", "ora_sysdate", "", 'd', 0, 0 },
  { "SYSTIMESTAMP", "ora_sysdate", "", 'd', 0, 0 },
  { "CURRENT_DATE", "ora_sysdate", "", 'd', 0, 0 },
  { "CURRENT_TIMESTAMP", "ora_sysdate", "", 'd', 0, 0 },
  { "LOCALTIMESTAMP", "ora_sysdate", "", 'd', 0, 0 },
  // Conversion
  { "TO_CHAR", "ora_to_char", "*t", 't', 1, 3 },
  { "TO_NCHAR", "ora_to_char", "*t", 't', 1, 3 },
  { "TO_CLOB", "ora_to_char", "*", 'm', 1, 1 },
  { "TO_DATE", "ora_to_date", "*t", 'd', 1, 3 },
  { "TO_TIMESTAMP", "ora_to_date", "*t", 'd', 1, 3 },
  { "TO_NUMBER", "ora_to_number", "*t", 'n', 1, 3 },
  // NULL and choice
  { "NVL", nullptr, "c", '1', 2, 2 },
  { "NVL2", nullptr, "*c", '2', 3, 3 },
  { "COALESCE", nullptr, "c", 'c', 2, Many },
  { "NULLIF", nullptr, "c", '1', 2, 2 },
  { "DECODE", nullptr, "*", '*', 3, Many },
  { "LNNVL", nullptr, "*", 'n', 1, 1 },
  { "EMPTY_CLOB", nullptr, "", 'm', 0, 0 },
  { "EMPTY_BLOB", nullptr, "", 'b', 0, 0 },
  // Session
  { "USER", "ora_user", "", 't', 0, 0 },
  { "USERENV", "ora_userenv", "t", 't', 1, 1 },
  { "SYS_CONTEXT", "ora_sys_context", "t", 't', 2, 3 },
  // Aggregates, also analytic
  { "COUNT", "COUNT", "*", 'n', 1, 1, FunctionRule::Aggregate },
  { "SUM", "ora_sum", "n", 'n', 1, 1, FunctionRule::Aggregate },
  { "AVG", "ora_avg", "n", 'n', 1, 1, FunctionRule::Aggregate },
  { "MIN", "MIN", "*", '1', 1, 1, FunctionRule::Aggregate },
  { "MAX", "MAX", "*", '1', 1, 1, FunctionRule::Aggregate },
  { "MEDIAN", "ora_median", "n", 'n', 1, 1, FunctionRule::Aggregate },
  { "STDDEV", "ora_stddev", "n", 'n', 1, 1, FunctionRule::Aggregate },
  { "VARIANCE", "ora_variance", "n", 'n', 1, 1, FunctionRule::Aggregate },
  { "LISTAGG", nullptr, "t", 't', 1, 2, FunctionRule::Aggregate },
  // Analytic only
  { "ROW_NUMBER", "ROW_NUMBER", "", 'n', 0, 0, FunctionRule::Analytic },
  { "RANK", "RANK", "", 'n', 0, 0, FunctionRule::Analytic },
  { "DENSE_RANK", "DENSE_RANK", "", 'n', 0, 0, FunctionRule::Analytic },
  { "PERCENT_RANK", "PERCENT_RANK", "", 'n', 0, 0, FunctionRule::Analytic },
  { "CUME_DIST", "CUME_DIST", "", 'n', 0, 0, FunctionRule::Analytic },
  { "NTILE", "NTILE", "n", 'n', 1, 1, FunctionRule::Analytic },
  { "LAG", "LAG", "*n1", '1', 1, 3, FunctionRule::Analytic },
  { "LEAD", "LEAD", "*n1", '1', 1, 3, FunctionRule::Analytic },
  { "FIRST_VALUE", "FIRST_VALUE", "*", '1', 1, 1, FunctionRule::Analytic },
  { "LAST_VALUE", "LAST_VALUE", "*", '1', 1, 1, FunctionRule::Analytic },
  { "RATIO_TO_REPORT", nullptr, "n", 'n', 1, 1, FunctionRule::Analytic },
  // Hierarchies
  { "SYS_CONNECT_BY_PATH", nullptr, "t", 't', 2, 2 },
};

// The path must have at least one part. Names of packages stand in the table with their dot, so
// DBMS_LOB.SUBSTR and SUBSTR are different rows.
const FunctionRule* FindFunction(const QStringList& path) {
  // Built once, on the first call. If two rows had the same name, the later would replace the
  // earlier.
  static const QHash<QString, const FunctionRule*> byName = [] {
    QHash<QString, const FunctionRule*> hash;
    for (const FunctionRule& rule : rules) hash.insert(rule.Name, &rule);
    return hash;
  }();
  if (path.size() == 1) return byName.value(path.first());
  // Drops one leading SYS or STANDARD: STANDARD.UPPER finds UPPER, and SYS.DBMS_RANDOM.VALUE finds
  // DBMS_RANDOM.VALUE. Any other qualifier stays in the name, so X.UPPER finds nothing here.
  const qsizetype from = path.first() == "SYS" || path.first() == "STANDARD" ? 1 : 0;
  return byName.value(path.mid(from).join('.'));
}

// Gives the names in the order of the table, those of packages with their prefix.
QStringList FunctionNames() {
  QStringList names;
  for (const FunctionRule& rule : rules) names.append(rule.Name);
  return names;
}
