// The functions of Oracle's dialect as the engine sees them: the emitter writes these names, the connection
// registers them. All take NULL as Oracle does and answer errors as "ORA-nnnnn: text".
//
// An argument may be of any type: a text in the stored shape of a date ("YYYY-MM-DD HH:MM:SS") counts as a date, a
// text with a number as that number. An empty answer is NULL. [ ] = may be left out, NULL there counts as left out.
//
// clang-format off
//   texts        ora_upper(x) ora_lower(x) ora_initcap(x) ora_length(x) ora_ascii(x) ora_chr(n)
//                ora_concat(a, b, …)                        a || b: NULL adds nothing, a date becomes DD.MM.YYYY
//                ora_substr(x, start[, length])             also of a CLOB
//                ora_instr(x, what[, start[, occurrence]])
//                ora_replace(x, what[, with]) ora_translate(x, from, to)
//                ora_lpad(x, n[, fill]) ora_rpad(x, n[, fill])
//                ora_trim(x[, set]) ora_ltrim(x[, set]) ora_rtrim(x[, set])
//                x LIKE y [ESCAPE z]                        the engine's own, made exact; numbers and dates go through
//                                                           ora_to_char first
//                ora_convert(x, 'US7ASCII'[, from])         without accents
//                ora_nlssort(x[, 'NLS_SORT=xczech'])        bytes that sort as COLLATE CZECH does
//                ora_regexp_like(x, pattern[, flags])       1 or 0
//                ora_regexp_replace(x, pattern[, with[, start[, occurrence[, flags]]]])
//                ora_regexp_substr(x, pattern[, start[, occurrence[, flags[, group]]]])
//                ora_regexp_instr(x, pattern[, start[, occurrence[, after[, flags[, group]]]]])
//                ora_regexp_count(x, pattern[, start[, flags]])
//                ora_hash(x[, method])                      STANDARD_HASH, hexadecimal
//                ora_lob_substr(lob[, length[, start]])     DBMS_LOB.SUBSTR; DBMS_LOB.GETLENGTH is ora_length
//   numbers      ora_add(a, b, …) ora_subtract(a, b) ora_multiply(a, b) ora_divide(a, b) ora_negate(a)
//                                                           decimal results without binary remainders, 1/0 is ORA-01476
//                ora_abs ora_sign ora_ceil ora_floor ora_sqrt ora_exp ora_ln (x); ora_mod ora_power ora_log (x, y)
//                ora_random([low, high])                    DBMS_RANDOM.VALUE
//   both         ora_trunc(x[, digits or format]) ora_round(x[, digits or format])
//                ora_greatest(a, b, …) ora_least(a, b, …)
//   dates        ora_sysdate()                              one time for the whole statement
//                ora_today()                                TRUNC(SYSDATE); CURRENT_DATE is ora_sysdate
//                ora_date_add(d, days) ora_days(d1, d2)     d + n, d - n as ora_date_add(d, -(n)), d1 - d2
//                ora_add_months(d, n) ora_months_between(d1, d2) ora_last_day(d) ora_next_day(d, day)
//                ora_extract('YEAR', d)                     YEAR MONTH DAY HOUR MINUTE SECOND
//   conversion   ora_to_char(x[, format[, nls]]) ora_to_date(x[, format[, nls]]) ora_to_number(x[, format[, nls]])
//                ora_cast(x, 'VARCHAR2(20)')                the type as written
//   session      ora_user() ora_userenv(name) ora_sys_context(namespace, name)
//   sequences    ora_nextval('SEQ')                         the statement must run in a writing transaction
//                A generated key needs no function: the engine numbers a row whose key is NULL, so an INSERT
//                writes NULLIF(value, 0), and NULL where the database always gives a new one.
//   storing      ora_fit_text(x, size, column) ora_fit_number(x, precision, scale)   ORA-12899, ORA-01438
//   errors       ora_fail(1436)                             the error of that number
//   aggregates   (also OVER …) ora_sum(x) ora_avg(x) ora_median(x) ora_stddev(x) ora_variance(x)
//                ora_listagg(x, separator, order, key1, key2, …)
//                    order: one letter a key, a ascending, d descending, A ascending with NULLs first, D descending
//                    with NULLs last; "u" in front leaves out repeated texts
//   collation    CZECH                                      "ch" after "h", č ř š ž after c r s z, other accents second
// clang-format on
//
// Stored functions and TABLE(f(x)) are registered by stored_code.h under their own names.
#pragma once

struct sqlite3;

// What the functions know of the session. The connection owns it and keeps it as long as the engine handle.
struct FunctionContext {
  QByteArray Now = {};    // time of the running statement, "YYYY-MM-DD HH:MM:SS"; empty = the clock's
  QString User = {};      // upper case
  QString Database = {};  // its name
};

void RegisterEngineFunctions(sqlite3* engine, const FunctionContext* context = nullptr);
