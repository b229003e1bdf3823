/*
 * Parses SQL text and compares a bracketed print of the resulting tree with an expected literal.
 * The Show overloads call one another, since an expression can hold a query and a query holds
 * expressions, so one recursive printer covers the whole tree. Lone expressions go through
 * ShowAnything, whole statements through ParseSql. Rejected input is judged by the number and the
 * offset in the DbError that is thrown, and very long or deeply nested input must end in a tree or
 * in that same error.
 */
#include "platform/sql/parser.h"

#include <doctest/doctest.h>

// The tree in brackets, one pair for each node, so that a case shows what belongs to what.
static QString Show(const Select& query);
// Declared ahead because the expression printer below prints sort keys, whose printer in turn
// prints expressions.
static QString Show(const std::vector<SortKey>& keys);

// Children are printed first, Args in order and then the subquery; the switch only decides how to
// wrap them. Leaves return their own text. Call is the one listed case that leaves the switch,
// because its modifiers and OVER clause still have to be added.
static QString Show(const Expr& expr) {
  QStringList parts;
  for (const ExprPtr& part : expr.Args) parts << Show(*part);
  if (expr.Query) parts << Show(*expr.Query);
  // Negation goes into the name of the node: "x not between 1 and 2" gives (not-between X 1 2). A
  // NOT in front of a comparison is a Unary node of its own instead, as in (NOT (= A 1)).
  const auto node = [&](const QString& name) {
    return "(" + QString(expr.Negated ? "not-" : "") + name + " " + parts.join(' ') + ")";
  };
  switch (expr.What) {
    case Expr::TextValue:
      return "'" + expr.Text + "'";
    case Expr::NumberValue:
      return expr.Text;
    case Expr::DateValue:
      return "date'" + expr.Text + "'";
    case Expr::IntervalValue:
      // Path holds the units here, not a name: "interval '1' day(2) to second" prints as
      // interval'1'DAY-SECOND. The precision is not printed, so a case cannot check it.
      return "interval'" + expr.Text + "'" + expr.Path.join('-');
    case Expr::NullValue:
      return "null";
    case Expr::Bind:
      return ":" + expr.Text;
    case Expr::Name:
      return expr.Path.join('.') + (expr.OuterMark ? "(+)" : "");
    case Expr::Star:
      // With an empty Path the join leaves a bare "*"; with a qualifier, a.* prints as A.*.
      return (expr.Path + QStringList{ "*" }).join('.');
    case Expr::Unary:
    case Expr::Binary:
      return node(expr.Text);
    case Expr::NamedArgument:
      // Takes the first child without asking, so a named argument must carry its value in Args.
      return expr.Text + "=>" + parts[0];
    case Expr::Case:
      // All children stand in one flat list, so the labels tell which of them are special: "-of"
      // means that the first is the operand, "-else" that the last is the fallback. "case a when 1
      // then 2 when 3 then 4 end" is (case-of A 1 2 3 4).
      return node(QString("case") + (expr.HasOperand ? "-of" : "") + (expr.HasElse ? "-else" : ""));
    case Expr::Cast:
      // Text is the type after the parser has put it in one form: number(*,2) shows as
      // NUMBER(38,2), varchar2 (20 char) as VARCHAR2(20).
      return node(expr.Text);
    case Expr::In:
      return node("in");
    case Expr::Between:
      return node("between");
    case Expr::Like:
      return node("like");
    case Expr::IsNull:
      return node("null?");
    case Expr::Exists:
      return node("exists");
    case Expr::Subquery:
      // Marks a query used as a single value; under IN or EXISTS the query hangs directly on that
      // node without this wrapper.
      return node("value");
    case Expr::RowValue:
      return node("row");
    case Expr::Quantified:
      // SOME is read as ANY, so "a = some (1, 2)" shows (ANY 1 2).
      return node(expr.Text);
    case Expr::Member:
      // The leading dot tells a member of a call's result from an ordinary call: pkg.f(1).count
      // becomes .(COUNT PKG.F(1)).
      return "." + node(expr.Text);
    case Expr::Attribute:
      return expr.Path.join('.') + "%" + expr.Text;
    case Expr::Call:
      break;
  }
  // From here the order of the pieces is part of the expected text: DISTINCT comes before the
  // arguments, everything else behind them, as in LISTAGG(distinct A ', ' within[B^]).
  if (expr.Distinct) parts.prepend("distinct");
  if (expr.IgnoreNulls) parts << "ignore-nulls";
  if (!expr.WithinGroup.empty()) parts << "within" + Show(expr.WithinGroup);
  if (!expr.Keep.empty()) parts << (expr.KeepLast ? "last" : "first") + Show(expr.Keep);
  if (expr.Over) {
    QStringList over;
    for (const ExprPtr& by : expr.Over->PartitionBy) over << "by " + Show(*by);
    if (!expr.Over->OrderBy.empty()) over << Show(expr.Over->OrderBy);
    if (!expr.Over->Frame.isEmpty()) over << expr.Over->Frame;
    parts << "over{" + over.join(' ') + "}";
  }
  return expr.Path.join('.') + "(" + parts.join(' ') + ")";
}

// Suffixes stand for what was written: "-" for descending, "^" for nulls first, "_" for nulls
// last. "1 desc nulls last" prints [1-_], and a key without a nulls clause gets no mark.
static QString Show(const std::vector<SortKey>& keys) {
  QStringList parts;
  for (const SortKey& key : keys)
    parts << Show(*key.What) + (key.Descending ? "-" : "") +
                 (key.Nulls == SortKey::First  ? "^"
                  : key.Nulls == SortKey::Last ? "_"
                                               : "");
  return "[" + parts.join(' ') + "]";
}

static QString Show(const std::vector<TableSource>& sources) {
  // Indexed by the source's Join value, so the order must follow that enumeration.
  static const char* const joins[] = { ",", "join", "left", "right", "full", "cross" };
  QString text;
  for (const TableSource& source : sources) {
    // The first source is told by its address, as the loop has no index; its Join has nothing on
    // the left to refer to and is left out.
    if (&source != &sources.front()) text += QString(" ") + joins[source.Join] + " ";
    // Tests the forms in turn: subquery, table function, bracketed group, and a plain name if none
    // of them is set. The group also shows how comma and JOIN bind: "a, b right join c" is A , (B
    // right C ...).
    text += source.Query             ? "(" + Show(*source.Query) + ")"
            : source.Call            ? "table " + Show(*source.Call)
            : !source.Inside.empty() ? "(" + Show(source.Inside) + ")"
                                     : source.Path.join('.');
    if (!source.Alias.isEmpty()) text += ":" + source.Alias;
    if (source.On) text += " on " + Show(*source.On);
    if (!source.Using.isEmpty()) text += " using " + source.Using.join(',');
  }
  return text;
}

static QString Show(const Select& query) {
  QStringList text;
  // The brackets for the column list are printed even when it is empty, so a member without one
  // shows as N()=(...).
  for (const WithMember& member : query.With)
    text << "with " + member.Name + "(" + member.Columns.join(',') + ")=(" + Show(*member.Query) + ")";
  QStringList items;
  for (const SelectItem& item : query.Items) items << Show(*item.What) + (item.Alias.isEmpty() ? "" : ":" + item.Alias);
  text << QString(query.Distinct ? "distinct " : "") + items.join(", ") << "from " + Show(query.From);
  if (query.Where) text << "where " + Show(*query.Where);
  if (query.StartWith) text << "start " + Show(*query.StartWith);
  if (query.ConnectBy) text << QString(query.NoCycle ? "nocycle " : "connect ") + Show(*query.ConnectBy);
  for (const ExprPtr& group : query.GroupBy) text << "by " + Show(*group);
  if (query.Having) text << "having " + Show(*query.Having);
  // Indexed by How, so it must keep the order of that enumeration.
  static const char* const sets[] = { "union ", "union-all ", "minus ", "intersect " };
  // Combined queries come out in a flat row, left to right. ORDER BY follows them because it
  // belongs to the whole combination and not to the last query.
  for (const Select::Combined& next : query.Rest) text << sets[next.How] + Show(*next.Query);
  if (!query.OrderBy.empty()) text << "order" + Show(query.OrderBy);
  if (query.SkipFirst) text << "skip " + Show(*query.SkipFirst);
  if (query.FetchFirst) text << "first " + Show(*query.FetchFirst);
  static const char* const locks[] = { "", "lock", "lock-nowait", "lock-skip" };
  // A zero Lock means none, so the empty first entry of the table only keeps the indexes right.
  if (query.Lock) text << locks[query.Lock];
  return text.join(" ");
}

// Parsing moves position behind the expression. The check for End catches a parser that stops
// early, which a correct looking tree for the first half would otherwise hide.
static QString ShowAnything(const QString& sql) {
  const TokenList tokens(sql);
  int position = 0;
  const QString text = Show(*ParseExpression(tokens, position));
  CHECK(tokens[position].What == Token::End);
  return text;
}

namespace {
struct Case {
  const char *Sql, *Tree;
};
}  // namespace

// Expected trees show precedence by nesting, so || and + on one level group from the left.
// Unquoted names are upper-cased, quoted ones keep their letters, and spellings of one operator
// meet in one form: "^=" and "< >" both become "<>".
TEST_CASE("sql: expressions") {
  static const Case cases[] = {
    { "a + b * -c || 'x' - 1", "(- (|| (+ A (* B (- C))) 'x') 1)" },
    { "not a = 1 and b <> 2 or c is not null", "(OR (AND (NOT (= A 1)) (<> B 2)) (not-null? C))" },
    { "x not between 1 and 2 and y ^= 3", "(AND (not-between X 1 2) (<> Y 3))" },
    { "(zident, zsem) in (select a, b from t)", "(in (row ZIDENT ZSEM) A, B from T)" },
    { "(a, b) not in ((1, 2), (3, 4))", "(not-in (row A B) (row 1 2) (row 3 4))" },
    { "a like '50!%%' escape '!'", "(like A '50!%%' '!')" },
    { "not exists (select 1 from dual)", "(not-exists 1 from DUAL)" },
    { "a >= all (select b from t) or a = some (1, 2)", "(OR (>= A (ALL B from T)) (= A (ANY 1 2)))" },
    { "((select max(a) from t) + 1) * 2", "(* (+ (value MAX(A) from T) 1) 2)" },
    { "a < = 1 and b < > 2", "(AND (<= A 1) (<> B 2))" },
    { "'it''s' || q'[it's]' || N'č' || ''", "(|| (|| (|| 'it's' 'it's') 'č') '')" },
    { "\"Přezdívka\".\"a b\" || příjmení.x$y#1", "(|| Přezdívka.a b PŘÍJMENÍ.X$Y#1)" },
    { "1.5e-3 + .5 + 2. + 1f /* note */ -- end", "(+ (+ (+ 1.5E-3 .5) 2.) 1)" },
    { "case when a = 1 then 'x' else 'y' end", "(case-else (= A 1) 'x' 'y')" },
    { "case a when 1 then 2 when 3 then 4 end", "(case-of A 1 2 3 4)" },
    { "decode(a, null, :1, :\"Jméno\")", "DECODE(A null :1 :Jméno)" },
    { "do.id (+) = harfy.harid", "(= DO.ID(+) HARFY.HARID)" },
    { "cast(a as varchar2 (20 char)) || cast(b as number(*,2))", "(|| (VARCHAR2(20) A) (NUMBER(38,2) B))" },
    { "date '2024-02-29' + interval '1' day(2) to second", "(+ date'2024-02-29 00:00:00' interval'1'DAY-SECOND)" },
    { "extract(year from d) + trim(leading '0' from a) + trim(b)", "(+ (+ EXTRACT('YEAR' D) LTRIM(A '0')) TRIM(B))" },
    { "count(*) over (partition by a order by b desc rows between 1 preceding and current row)",
      "COUNT(* over{by A [B-] ROWS BETWEEN 1 PRECEDING AND CURRENT ROW})" },
    { "listagg(distinct a, ', ') within group (order by b nulls first)", "LISTAGG(distinct A ', ' within[B^])" },
    { "max(a) keep (dense_rank last order by b)", "MAX(A last[B])" },
    { "pkg.f(1, p_x => 'a').count", ".(COUNT PKG.F(1 P_X=>'a'))" },
    { "c%notfound or list(list.count + 1) > 1", "(OR C%NOTFOUND (> LIST((+ LIST.COUNT 1)) 1))" },
  };
  for (const Case& test : cases) CHECK(ShowAnything(test.Sql) == test.Tree);
}

// A bracketed operand that is itself combined, ordered or limited turns into "* from (...)". That
// keeps its ORDER BY and FETCH away from the outer query, as in "* from (A from T order[A] first
// 2) union B from U".
TEST_CASE("sql: queries") {
  static const Case cases[] = {
    { "select a.*, b x, c \"Počet\", rownum as r from stud a, oborc where x = 1",
      "A.*, B:X, C:Počet, ROWNUM:R from STUD:A , OBORC where (= X 1)" },
    { "select 1 from a left outer join b on a.x = b.x, c do join (d cross join e) using (y)",
      "1 from A left B on (= A.X B.X) , C:DO join (D cross E) using Y" },
    { "select 1 from a, b right join c on b.x = c.x", "1 from A , (B right C on (= B.X C.X))" },
    { "select * from ((select 1 x from dual) a join t on a.x = t.x)",
      "* from ((1:X from DUAL):A join T on (= A.X T.X))" },
    { "select * from ((select 1 from a) union select 2 from b) x", "* from (1 from A union 2 from B):X" },
    { "select a from t minus (select b from u union all select c from v) order by 1 desc nulls last",
      "A from T minus * from (B from U union-all C from V) order[1-_]" },
    { "(select a from t order by a fetch first 2 rows only) union select b from u",
      "* from (A from T order[A] first 2) union B from U" },
    { "with m (k) as (select 1 from dual), n as (select k from m) select * from n",
      "with M(K)=(1 from DUAL) with N()=(K from M) * from N" },
    { "select distinct p from k where a = 1 start with l = 'x' connect by nocycle prior p = l order siblings by p",
      "distinct P from K where (= A 1) start (= L 'x') nocycle (= (PRIOR P) L) order[P]" },
    { "select a, count(*) from t group by a having count(*) > 1", "A, COUNT(*) from T by A having (> COUNT(*) 1)" },
    { "select p from table(pckg.plan(:P, s.r)) t, (select 1 from dual)",
      "P from table PCKG.PLAN(:P S.R):T , (1 from DUAL)" },
    { "select a from t order by b offset 5 rows fetch next 10 rows with ties", "A from T order[B] skip 5 first 10" },
    { "select a from t for update of a skip locked", "A from T lock-skip" },
  };
  for (const Case& test : cases) CHECK(Show(*ParseSql(test.Sql).Select) == test.Tree);
}

TEST_CASE("sql: statements that write") {
  Statement insert =
      ParseSql("insert into stdowner.docy t (docid, t.kdy) values (default, sysdate) returning docid into :ID;");
  CHECK(insert.Table == QStringList{ "STDOWNER", "DOCY" });
  CHECK(insert.Columns == QStringList{ "DOCID", "KDY" });
  CHECK(Show(*insert.Values[0]) == "DEFAULT");
  // The colon stays in Into, while a Bind expression holds its name without it and the printer
  // adds it.
  CHECK(insert.Into == QStringList{ ":ID" });
  CHECK(Show(*ParseSql("insert into poplatky (select * from poplatky where id = 1)").Select) ==
        "* from POPLATKY where (= ID 1)");

  // Several rows of values become a UNION ALL of selects from DUAL, so they are found in Select
  // and not in Values.
  CHECK(Show(*ParseSql("insert into t values (1, 'a'), (2, null)").Select) ==
        "1, 'a' from DUAL union-all 2, null from DUAL");

  // The alias in front of a column of SET is dropped, and both forms fill the same list: one
  // column for a plain assignment, several for a bracketed one.
  Statement update = ParseSql("update stud s set s.a = a + 1, (b, c) = (select 1, 2 from dual) where current of k");
  CHECK(update.Alias == "S");
  CHECK(update.Set[0].Columns == QStringList{ "A" });
  CHECK(update.Set[1].Columns == QStringList{ "B", "C" });
  CHECK(update.CurrentOf == "K");

  CHECK(ParseSql("delete poplatky where id = 1").Table == QStringList{ "POPLATKY" });
  CHECK(ParseSql("lock table har in share row exclusive mode nowait").LockMode == "SHARE ROW EXCLUSIVE");
  CHECK(ParseSql("begin x; end;").What == Statement::Block);

  const Statement password = ParseSql("Alter user referent identified by NoveHeslo1");
  // The password keeps its capitals although it is not quoted; upper-casing it like a name would
  // set another password.
  CHECK(password.Values[0]->Text == "NoveHeslo1");
  CHECK(password.Text.isEmpty());  // it may be logged
}

// Tokens 0 and 1 are "exit" and "when", so parsing starts at 2. It must stop at the first token
// that cannot continue the expression and leave position there for the caller.
TEST_CASE("sql: an expression from the middle of a block") {
  const TokenList tokens("exit when c%notfound; end loop;");
  int position = 2;
  CHECK(Show(*ParseExpression(tokens, position)) == "C%NOTFOUND");
  CHECK(tokens[position].Is(u";"));
}

// Offsets count characters from 0 and point to the start of the token that does not fit: 10 is the
// "f" of from in "select 1, from dual". When the text ends too soon the offset is its length, and
// for an open quote or comment it is where that began.
TEST_CASE("sql: faults have Oracle's numbers and their place") {
  struct Fault {
    const char* Sql;
    int Ora, Offset;
  };
  static const Fault faults[] = {
    { "selec 1 from dual", 900, 0 },
    { "select from dual", 936, 7 },
    { "select 1, from dual", 936, 10 },
    { "select a b c from t", 923, 11 },
    { "select 1", 923, 8 },
    { "select a = 1 from t", 923, 9 },
    { "select (a = 1) from t", 907, 7 },
    { "select 1 from", 903, 13 },
    { "select 1 from t where a", 920, 23 },
    { "select 1 from t where a = 1 and (b)", 920, 35 },
    { "select 1 from t where a = ", 936, 26 },
    { "select nvl(a, 1 from t", 907, 16 },
    { "select 1 from t where a in ()", 936, 28 },
    { "select 1 from t where a is nul", 908, 27 },
    { "select 1 from a join b where 1 = 1", 905, 23 },
    { "select 1 from t order a", 924, 22 },
    { "select 1 from t)", 933, 15 },
    { "select 1 from t; select 2 from t", 933, 17 },
    { "select 1 from t union delete t", 928, 22 },
    { "select 'abc from t", 1756, 7 },
    { "select \"abc from t", 1740, 7 },
    { "select 1 /* from t", 1742, 9 },
    { "select 1 ? from t", 911, 9 },
    { "insert t values (1)", 925, 7 },
    { "insert into t (a) valeus (1)", 926, 18 },
    { "update t set a 1", 927, 15 },
    { "update t where a = 1", 971, 9 },
    { "select cast(a as varchar3(5)) from t", 902, 17 },
  };
  for (const Fault& fault : faults) {
    CAPTURE(std::string(fault.Sql));
    try {
      ParseSql(fault.Sql);
      // Notes the failure without ending the test, so the remaining texts are still tried.
      FAIL_CHECK("accepted");
    } catch (const DbError& error) {
      CHECK(error.Ora == fault.Ora);
      CHECK(error.Offset == fault.Offset);
    }
  }
}

TEST_CASE("sql: long conditions parse, endless nesting is refused") {
  const QString many = QString(" or a = 1").repeated(20'000);
  // The Statement is a temporary, so the chain of 20,001 conditions is also freed here; both
  // parsing and freeing must fit in the stack.
  CHECK(ParseSql("select 1 from t where a = 0" + many).Select->Where);
  // Each opening leads into another recursive path of the parser. A limit missing on one of them
  // would end the test program by stack overflow instead of a DbError.
  for (const QString opening :
       { "(", "f(", "not ", "- ", "case when a = ", "(select ", "a in (", "((select 1 from dual) + " }) {
    CAPTURE(opening);
    CHECK_THROWS_AS(ParseSql("select 1 from t where " + opening.repeated(100'000)), DbError);
    CHECK_THROWS_AS(ParseSql("select " + opening.repeated(100'000)), DbError);
  }
  // Brackets after FROM are nested table sources, a path that the expressions above do not take.
  CHECK_THROWS_AS(ParseSql("select 1 from " + QString("(").repeated(100'000)), DbError);
}
