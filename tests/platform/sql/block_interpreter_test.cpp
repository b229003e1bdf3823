/*
 * Runs PL/SQL blocks against a database in memory and compares what they print, change and raise
 * with what Oracle gives. BlockDatabase holds a small fixed set of rows, and its Print folds
 * printed lines and a final error into one text, so a table of blocks and expected texts covers
 * most of the language. Two stored procedures written in C++ are declared as static objects, and
 * blocks can call them by name. The last cases look at binds, at transactions and at two long
 * blocks run on the full database image.
 */
#include "platform/sql/block_interpreter.h"

#include <doctest/doctest.h>

#include "database/database_image.h"
#include "platform/sql/stored_code.h"

// Joins the texts of a list; the block hands over its collections in one piece.
static const StoredProcedure joinTexts("TEST_PKG.JOIN_TEXTS",
                                       { { "P_TEXTS" },
                                         { "P_MARK", DataType::Text, ParamDirection::In, true },
                                         { "P_RESULT", DataType::Text, ParamDirection::Out },
                                         { "P_COUNT", DataType::Number, ParamDirection::Out, true } },
                                       [](Connection&, ParamList& params) {
                                         QStringList texts;
                                         // A collection arrives as a list inside one parameter
                                         // value, whatever type name the block used to build it.
                                         for (const QVariant& text : params["P_TEXTS"].Value.toList())
                                           texts << text.toString();
                                         // A call that leaves out P_MARK gives an empty mark, so
                                         // 'x' and 'y' join to xy.
                                         params["P_RESULT"].Value = texts.join(params["P_MARK"].Value.toString());
                                         params["P_COUNT"].Value = texts.size();
                                       });
static const StoredProcedure checked("TEST_PKG.CHECKED",
                                     { { "RESULT", DataType::Number, ParamDirection::Result },
                                       { "P_ID", DataType::Number },
                                       { "P_TEXT", DataType::Text, ParamDirection::Out } },
                                     [](Connection&, ParamList& params) {
                                       // A function's result is a parameter too, with its own
                                       // direction: checked(21, r) puts 42 here and the text into
                                       // r.
                                       params["RESULT"].Value = params["P_ID"].Value.toInt() * 2;
                                       params["P_TEXT"].Value = "checked";
                                     });

namespace {
// Owns one connection with two tables: S with three rows that the blocks query, and W, empty, for
// inserts. The rows include a missing date and a missing number. Nothing is reset between calls,
// so what one block leaves behind the next one sees.
class BlockDatabase {
 public:
  // The connection is already open here, because the member's initializer runs before this body.
  BlockDatabase() {
    for (const char* sql :
         { "CREATE TABLE S (ID NUMBER NOT NULL PRIMARY KEY, NAME VARCHAR2(10), BORN DATE, POINTS NUMBER(5,2))",
           "INSERT INTO S VALUES (1, 'Chán', '01.02.2000', 10.5)",
           "INSERT INTO S VALUES (2, 'Hora', '03.04.2001', NULL)", "INSERT INTO S VALUES (3, 'Čech', NULL, 0.25)",
           "CREATE TABLE W (ID NUMBER)" }) {
      Run(sql);
    }
  }
  SqlResult Run(const QString& sql) {
    ParamList none;
    return database_->Run(sql, none);
  }
  // What the block prints, or its error.
  std::string Print(const QString& block, ParamList params = {}) {
    // Lines of the previous block would otherwise be counted as output of this one.
    database_->OutputLines.clear();
    QString error;
    try {
      database_->Run(block, params);
    } catch (const Error& caught) {
      error = caught.Text;
    }
    // The list is a copy that the run has written to; keeping it lets a test read the out values,
    // also after an error.
    Params = params;
    // The error comes last, behind the lines printed before it, so a text such as "c|ORA-06592..."
    // shows both how far the block got and why it stopped.
    return (database_->OutputLines << QStringList(error.isEmpty() ? QStringList() : QStringList(error)))
        .join('|')
        .toStdString();
  }
  ParamList Params;

 private:
  std::unique_ptr<Connection> database_ = Connection::Open({});
};
}  // namespace

TEST_CASE("blocks: what they print") {
  // All cases share this database and run in order, so a block that changes S has to put it back:
  // the one that raises POINTS to 11.5 sets 10.5 again. The dynamic insert leaves a 7 in W, which
  // no later case here reads.
  BlockDatabase database;
  // Some expected texts pin down rules that are easy to break. Assigning 1.005 to a NUMBER(5,2)
  // gives 1.01, which needs decimal arithmetic, since the nearest binary double lies just below.
  // In "where ID = id" both names mean the column, so row 1 is found although the variable holds
  // 3. Names sort in Czech order, with Ch after H. A nested table refuses index 4 when it has
  // three elements, while the other list type grows by assignment.
  const std::pair<const char*, const char*> cases[] = {
    // variables and their types
    { "declare n number := 5; t varchar2(3) := 'ab'; d date := '01.02.2024'; begin n := n / 2 + 1; t := t"
      " || 'c'; d := d + 1; dbms_output.put_line(n || t || d); end;",
      "3.5abc02.02.2024" },
    { "declare t varchar2(3); begin t := 'abcd'; end;", "ORA-06502: PL/SQL: numeric or value error" },
    { "declare n pls_integer := 7 / 2; p S.POINTS%type := 1.005; m n%type := 2.5; begin dbms_output.put_line(n"
      " || ' ' || p || ' ' || m); end;",
      "4 1.01 3" },
    { "declare b boolean := 1 > 2; begin if not b and b is not null then dbms_output.put_line('no'); end if; b"
      " := null; if b then null; else dbms_output.put_line('null'); end if; end;",
      "no|null" },
    { "declare x xmltype; begin x := xmltype('<a/>'); dbms_output.put_line(x); end;", "<a/>" },
    // conditions and loops
    { "begin for i in reverse 1..3 loop if i = 2 then dbms_output.put_line('two'); elsif i > 2 then"
      " dbms_output.put_line('many'); else dbms_output.put_line('one'); end if; end loop; end;",
      "many|two|one" },
    { "declare n number := 0; begin while n < 10 loop n := n + 1; continue when mod(n, 2) = 0; exit"
      " when n > 6; dbms_output.put_line(n); end loop; end;",
      "1|3|5" },
    { "begin <<outer>> for i in 1..3 loop for j in 1..3 loop exit outer when i * j = 4; dbms_output.put_line(i"
      " || j); end loop; end loop; end;",
      "11|12|13|21" },
    { "declare x number := 3; begin case x when 1 then dbms_output.put_line('a');"
      " when 3 then dbms_output.put_line('c'); end case; case when x > 5 then null; end case; end;",
      "c|ORA-06592: CASE not found while executing CASE statement" },
    // statements
    { "declare v varchar2(10); n number; begin select NAME, count(*) over () into v, n from S"
      " where ID = 1; dbms_output.put_line(v || n || sql%rowcount); end;",
      "Chán11" },
    { "declare v number; begin select ID into v from S where ID = 9; end;", "ORA-01403: no data found" },
    { "declare v number; begin select ID into v from S; end;",
      "ORA-01422: exact fetch returns more than requested number of rows" },
    // Columns come before variables.
    { "declare id number := 3; v varchar2(10); begin select max(NAME) into v from S where ID = id"
      " and ID < 2; dbms_output.put_line(v); end;",
      "Chán" },
    { "declare r S%rowtype; begin select * into r from S"
      " where ID = 2; r.NAME := r.NAME || '!'; dbms_output.put_line(r.NAME || (r.BORN + 1)); end;",
      "Hora!04.04.2001" },
    { "declare x number; begin update S set POINTS = POINTS + 1"
      " where ID = 1 returning POINTS into x; dbms_output.put_line(x || ' ' || sql%rowcount); update S"
      " set POINTS = 10.5 where ID = 1; end;",
      "11.5 1" },
    { "declare d date := '28.02.2024'; n number; begin select d + 1, d - date '2024-02-01' into d, n"
      " from dual; dbms_output.put_line(d || ' ' || n); end;",
      "29.02.2024 27" },
    // cursors
    { "declare cursor c(p number, q varchar2 := 'a') is select ID, q X from S where ID >= p"
      " order by ID; r c%rowtype; begin open c(2); loop fetch c into r; exit when c%notfound;"
      " dbms_output.put_line(r.ID || r.X || c%rowcount); end loop; close c; "
      "for r in c(3, 'b') loop dbms_output.put_line(r.ID || r.X); end loop; fetch c into r; end;",
      "2a1|3a2|3b|ORA-01001: invalid cursor" },
    { "begin for r in (select NAME from S order by NAME) loop dbms_output.put_line(r.NAME); end loop; end;",
      "Čech|Hora|Chán" },
    // collections
    { "declare l t_string_exp; a test.t_list; n number; begin l := t_string_exp('x'); l.extend(2); l(3) := 'z';"
      " dbms_output.put_line(l.count || l(l.first) || l(l.last)); a(a.count + 1) := 'p'; a(a.count + 1) := 'q'; "
      "for i in 1..a.count loop dbms_output.put_line(a(i)); end loop; if l.exists(2)"
      " and l(2) is null then dbms_output.put_line('empty'); end if; l(4) := 'w'; end;",
      "3xz|p|q|empty|ORA-06533: Subscript beyond count" },
    // calls
    { "declare r varchar2(20); n number; begin test_pkg.join_texts(owner.t_list('a', 'b'), '-', r, "
      "n); dbms_output.put_line(r || n); test_pkg.join_texts(p_result => r, p_texts => t_list('x', "
      "'y')); dbms_output.put_line(r); n := test_pkg.checked(21, r); dbms_output.put_line(n || r); end;",
      "a-b2|xy|42checked" },
    { "begin nothing.here(1); end;",
      "ORA-06550: line 1, column 7:\nPLS-00201: identifier 'NOTHING.HERE' must be declared" },
    // dynamic statements
    { "declare n number; begin execute immediate 'insert into W"
      " values (:a + :b)' using 3, 4; execute immediate 'select ID from ' || 'W"
      " where ID > :1' into n using 5; dbms_output.put_line(n); execute immediate 'begin :x := :x * 2; end;'"
      " using in out n; dbms_output.put_line(n); end;",
      "7|14" },
    // errors
    { "declare e exception; begin begin raise e; exception when no_data_found then null; when e then"
      " dbms_output.put_line('e'); end; begin insert into S (ID) values (1); exception when dup_val_on_index"
      " or no_data_found then dbms_output.put_line(sqlcode); end; raise_application_error(-20001, 'own'); exception when others then dbms_output.put_line(sqlerrm); raise; end;",
      "e|-1|ORA-20001: own|ORA-20001: own" },
    { "declare full exception; pragma exception_init(full, -20005); begin raise_application_error(-20005, 'x'); exception when full then dbms_output.put_line('full'); end;",
      "full" },
    { "begin null end;", "ORA-06550: line 1, column 12:\nPLS-00103: Encountered the symbol \"end\"" },
  };
  for (const auto& [block, printed] : cases) {
    CAPTURE(std::string(block));
    // The text has to match as a whole, so a missing line, a changed order or another error number
    // fails. In the last but two, "ORA-20001: own" stands twice: the handler prints it once, and
    // the error raised again reaches Print.
    CHECK(database.Print(block) == printed);
  }
  // A hundred thousand nested blocks must be refused with a normal error before the parser's
  // recursion uses up the stack.
  CHECK(QString::fromStdString(database.Print(QString("begin ").repeated(100'000))).contains("PLS-00123"));
}

TEST_CASE("blocks: binds go in and out") {
  BlockDatabase database;
  // Only N and ID are given. T and D are first named in the block, and assigning to them adds them
  // to the list under upper-case names. Nothing is printed and nothing fails, hence the empty
  // text.
  CHECK(
      database.Print("begin :n := :n * 2; select NAME into :t from S where ID = :id; :d := to_date('01.02.2024'); end;",
                     { { "N", 4 }, { "ID", 2 } }) == "");
  CHECK(database.Params["N"].Value.toInt() == 8);
  CHECK(database.Params["T"].Value == "Hora");
  // The date comes back as a date and time at midnight, not as text.
  CHECK(database.Params["D"].Value.toDateTime() == QDateTime(QDate(2024, 2, 1), QTime(0, 0)));
}

TEST_CASE("blocks: a failed one leaves nothing, unless it committed") {
  BlockDatabase database;
  const auto count = [&] {
    return database.Run("select count(*) from W").Rows->Cell(0, 0).toByteArray().toStdString();
  };
  database.Print("begin insert into W values (1); raise no_data_found; end;");
  // The error undoes the insert made before it in the same block.
  CHECK(count() == "0");
  database.Print("begin insert into W values (1); commit; insert into W values (2); raise no_data_found; end;");
  // The commit protects row 1, and only what came after it, row 2, is undone.
  CHECK(count() == "1");
  // From here a transaction is already open when the block starts. Its inner commit must still
  // make row 5 permanent, and the failure may take back only row 6, so W then holds 1 and 5.
  database.Run("set transaction read write");
  database.Print("begin insert into W values (5); commit; insert into W values (6); raise no_data_found; end;");
  database.Run("commit");
  CHECK(count() == "2");
  database.Run("delete W where ID = 5");
  // The inner insert fails on a text that is no number, but the error is handled. Only that
  // statement is undone: row 2 stays, and with row 1 left after the delete the count is 2 again.
  database.Print(
      "begin insert into W values (2); begin insert into W values ('x'); exception when others then null; end; end;");
  CHECK(count() == "2");
}

TEST_CASE("blocks: numbers for all studies without one, filters of a deadline") {
  ParamList none;
  const auto database = Connection::Open({}, { .Image = DatabaseImage() });
  // Gives the first cell of the first row as text, enough for queries that return a single count.
  const auto ask = [&](const QString& sql) {
    return database->Run(sql, none).Rows->Cell(0, 0).toByteArray().toStdString();
  };
  // Every study loses its number, so the block below has to find one for each.
  database->Run("update STUDIUM set SSTCISLO = null", none);
  // The block draws random seven-digit numbers until one is divisible by 11 and used neither by an
  // application nor by another study. It fills the very column its cursor filters by, so rows stop
  // matching while the loop is still walking through them.
  database->Run(
      "declare v_ustcislo varchar2(10); v_repeat number; v_count number; begin for r in (select sident,"
      " sstcislo from studium where sstcislo IS NULL for update of sstcislo) loop "
      "v_repeat := 1; while v_repeat = 1 loop select round(dbms_random.value(1000000,9999999)) into v_ustcislo"
      " from dual; if mod(v_ustcislo, 11) = 0 then "
      "select count(*) into v_count from prihlaska where ustcislo = v_ustcislo; if v_count = 0 then select"
      " count(*) into v_count from studium where sstcislo = v_ustcislo; "
      "if v_count = 0 then update studium set sstcislo = v_ustcislo"
      " where sident = r.sident; v_repeat := 0; end if; end if; end if; end loop; end loop; end;",
      none);
  // The null test is needed besides the others, because mod and length of null are null and would
  // not count the row.
  CHECK(ask("select count(*) from STUDIUM where SSTCISLO is null or mod(SSTCISLO, 11) <> 0 or length(SSTCISLO) <> 7") ==
        "0");
  // Equal counts mean that no number was given twice; this holds only if each draw sees the
  // updates of earlier rounds.
  CHECK(ask("select count(*) - count(distinct SSTCISLO) from STUDIUM") == "0");

  // The deadline lies five days ahead, so the condition on DO in the block holds whenever the test
  // runs.
  database->Run(
      "insert into HAR (HARID, ENUM, SKR, SEM, FAK, DO) values (901, 'TZAPIS', '2025', '2', '90010', sysdate + 5)",
      none);
  // With the doubled quotes resolved, the stored filter reads SROC = '1'.
  database->Run("insert into HARFY (HARID, TABULKA, FILTR) values (901, 'STUD', 'SROC = ''1''')", none);
  // The cursor builds statements as text. For the row above it yields INSERT INTO harwid SELECT
  // sident FROM stud WHERE (SROC = '1') and (sfak = '90010'), and the loop executes it. The final
  // update then marks the faculty's studies A if they are in harwid and N if not. A keyword
  // directly after a closing quote, as in '2025'AND, has to be accepted too.
  database->Run(
      "BEGIN DECLARE CURSOR C IS SELECT 'INSERT INTO harwid SELECT sident FROM stud"
      " WHERE (' || Decode(filtr, Null, '', filtr || ') and (') || 'sfak = ''' || fak || ''')' SQL_STATEMENT "
      "FROM harfy, har WHERE harfy.harid = har.harid AND do + 1 > sysdate AND harfy.tabulka like 'STUD%'"
      " AND fak = '90010' AND enum = 'TZAPIS' AND skr = '2025'AND sem = '2'; "
      "BEGIN DELETE FROM harwid; FOR R IN C LOOP EXECUTE IMMEDIATE R.SQL_STATEMENT; END LOOP; "
      "EXECUTE IMMEDIATE 'UPDATE STUDIUM SET STERMOK = Decode( (Select Count(*) from harwid"
      " where sid = sident), 0, ''N'', ''A'')' || ' WHERE sfak = ''90010'' '; END; END;",
      none);
  // The left side counts in the whole table, so a study of another faculty marked by mistake would
  // show.
  CHECK(ask("select count(*) from STUDIUM where STERMOK = 'A'") ==
        ask("select count(*) from STUDIUM where SFAK = '90010' and SROC = '1'"));
  // A study without SROC fails the filter and gets N, but SROC <> '1' is not true for null, so it
  // is asked for separately.
  CHECK(ask("select count(*) from STUDIUM where STERMOK = 'N'") ==
        ask("select count(*) from STUDIUM where SFAK = '90010' and (SROC <> '1' or SROC is null)"));
}
