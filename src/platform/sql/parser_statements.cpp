// The parser's statements that write, lock and end transactions, and the first word that tells them apart.
#include "platform/sql/ora_errors.h"
#include "platform/sql/parser_reader.h"

// Reads one statement, chosen by its first word, into a Statement. Whole covers the complete text
// and insists that it ends there, while Inner reads SELECT, INSERT, UPDATE or DELETE and leaves
// what follows to its caller. Blocks and CALL are not parsed here but passed on as text. The
// functions for single statements expect at_ on their first word, which the caller has only looked
// at, and step over it themselves. The writing statements share Target for the table and
// WhereAndReturning for their end.
Statement Reader::Whole() {
  const int first = at_;
  Statement statement;
  if (Sees(u"BEGIN") || Sees(u"DECLARE") || Sees(u"<<")) {
    statement.What = Statement::Block;
    statement.Text = tokens_.Sql();
    return statement;
  }
  if (Takes(u"CALL")) {  // CALL x(…) is BEGIN x(…); END;
    statement.What = Statement::Block;
    // Semicolons at the end are dropped, as one is added again: CALL p(1); becomes BEGIN p(1);
    // END;
    int last = tokens_.Count() - 1;
    while (last > at_ && tokens_[last - 1].Is(u";")) --last;
    statement.Text = "BEGIN " + tokens_.Between(at_, last) + "; END;";
    return statement;
  }
  // Empty for anything but a plain name, so a quoted "LOCK" does not begin a statement.
  const QStringView word = Now().What == Token::Name ? Now().Text : QStringView();
  if (word == u"LOCK") {
    statement = Lock();
  } else if (word == u"SET") {
    statement = SetTransaction();
  } else if (Takes(u"COMMIT")) {
    statement.What = Statement::Commit;
    Takes(u"WORK");
  } else if (Takes(u"ROLLBACK")) {
    statement.What = Statement::Rollback;
    Takes(u"WORK");
    if (Takes(u"TO")) {
      Takes(u"SAVEPOINT");
      statement.What = Statement::RollbackTo;
      // The name of a savepoint is kept in Table, here and for SAVEPOINT and RELEASE.
      statement.Table = QStringList{ NameOr(931) };
    }
  } else if (word == u"SAVEPOINT" || word == u"RELEASE") {
    statement.What = Takes(u"RELEASE") ? Statement::Release : Statement::Savepoint;
    Expect(u"SAVEPOINT", 905);
    statement.Table = QStringList{ NameOr(931) };
  } else if (word == u"ALTER" && Next().Is(u"USER")) {
    statement = AlterUser();
  } else if (word == u"CREATE" || word == u"ALTER" || word == u"DROP" || word == u"TRUNCATE" || word == u"COMMENT" ||
             word == u"GRANT" || word == u"REVOKE") {
    statement = Define();
  } else {
    statement = Inner();
  }
  // Taken before the semicolon, which is therefore not part of the text. One is allowed; anything
  // behind it is ORA-00933.
  const int last = at_;
  Takes(u";");
  if (Now().What != Token::End) Fail(933);
  // The text of ALTER USER contains the password and is not copied into the statement.
  if (statement.What != Statement::AlterUser) statement.Text = tokens_.Between(first, last);
  return statement;
}

Statement Reader::Inner() {
  const int first = at_;
  Statement statement;
  if (SeesSelect()) {
    // Only this query gets the permission for INTO. The SELECT of an INSERT is read without it.
    mayInto_ = true;
    statement.Offset = Now().Offset;
    statement.Select = Query();
    // The targets were gathered in the Reader while the query was read. Taking them out leaves it
    // empty for the next statement.
    statement.Into = std::exchange(into_, {});
    statement.BulkInto = std::exchange(bulkInto_, false);
  } else if (Sees(u"INSERT")) {
    statement = Insert();
  } else if (Sees(u"UPDATE")) {
    statement = Update();
  } else if (Sees(u"DELETE")) {
    statement = Delete();
  } else if (Sees(u"MERGE") || Sees(u"EXPLAIN")) {
    // Known statements that are not supported give ORA-03001, unlike an unknown first word, which
    // is ORA-00900.
    ThrowOra(3001, Now().Offset, Now().Text.toString());
  } else {
    Fail(900);
  }
  statement.Text = tokens_.Between(first, at_);
  return statement;
}

void Reader::Target(Statement& statement) {
  statement.Offset = Now().Offset;
  statement.Table = PathOr(903);
  // RETURNING and RETURN can pass for names; in DELETE FROM t RETURNING … they would become the
  // alias of t.
  if (SeesName() && !Sees(u"RETURNING") && !Sees(u"RETURN")) statement.Alias = NameOr(933);
}

void Reader::WhereAndReturning(Statement& statement) {
  if (Takes(u"WHERE")) {
    // Both words or none are taken, so a condition that merely begins with CURRENT is still read
    // from its start.
    if (TakesAll({ u"CURRENT", u"OF" })) {
      statement.CurrentOf = NameOr(936);
    } else {
      statement.Where = Condition();
    }
  }
  if (!Takes(u"RETURNING") && !Takes(u"RETURN")) return;
  statement.Returning = Values(936);
  statement.BulkInto = TakesAll({ u"BULK", u"COLLECT" });
  // RETURNING needs its targets, and there must be at least one.
  Expect(u"INTO", 925);
  statement.Into = Targets();
}

Statement Reader::Insert() {
  Statement statement;
  statement.What = Statement::Insert;
  ++at_;
  if (Sees(u"ALL") || Sees(u"FIRST")) ThrowOra(3001, Now().Offset, "INSERT " + Now().Text.toString());
  Expect(u"INTO", 925);
  Target(statement);
  // The parenthesis may open a column list or a query, as in INSERT INTO t (SELECT …); only the
  // first is read here.
  if (Sees(u"(") && !SeesSelect()) {
    ++at_;
    do {
      QStringList path = PathOr(1747);  // T.COLUMN is allowed
      // The qualifier is dropped, so T.A and A both give A.
      statement.Columns << path.last();
    } while (Takes(u","));
    Expect(u")", 907);
  }
  if (SeesSelect()) {
    statement.Select = Query();
  } else {
    Expect(u"VALUES", 926);
    // One row is read first, as it is stored in Values. If a comma and a parenthesis follow,
    // reading returns to this place and takes all rows as a query: VALUES (1, 2), (3, 4) ends with
    // Values empty and a Select of two members.
    const int first = at_;
    Expect(u"(", 906);
    do statement.Values.push_back(NewValue());
    while (Takes(u","));
    Expect(u")", 907);
    if (Sees(u",") && Next().Is(u"(")) {
      at_ = first;
      statement.Values.clear();
      statement.Select = RowsOfValues();
    }
  }
  WhereAndReturning(statement);
  return statement;
}

// (…), (…): several rows are SELECT … FROM DUAL UNION ALL SELECT … FROM DUAL
SelectPtr Reader::RowsOfValues() {
  SelectPtr rows;
  do {
    auto row = std::make_unique<Select>();
    row->Offset = Now().Offset;
    row->From.emplace_back().Path = QStringList{ "DUAL" };
    Expect(u"(", 906);
    for (ExprPtr& value : Values(936)) row->Items.emplace_back().What = std::move(value);
    Expect(u")", 907);
    if (rows) {
      // The first row is the head of the query, and each later one is added to its Rest. A single
      // list without nesting comes out, in the order written.
      rows->Rest.push_back({ Select::Combined::UnionAll, std::move(row) });
    } else {
      rows = std::move(row);
    }
  } while (Takes(u","));
  return rows;
}

// What is stored in a column: a value or DEFAULT.
ExprPtr Reader::NewValue() {
  if (!Sees(u"DEFAULT")) return Value();
  // DEFAULT travels as a name with this one-word path, by which it can be told from a value.
  auto standard = std::make_unique<Expr>(Expr::Name, Now().Offset);
  standard->Path = QStringList{ "DEFAULT" };
  ++at_;
  return standard;
}

Statement Reader::Update() {
  Statement statement;
  statement.What = Statement::Update;
  ++at_;
  Target(statement);
  Expect(u"SET", 971);
  do {
    Assignment& assignment = statement.Set.emplace_back();
    if (Sees(u"(")) {
      ++at_;
      // The columns in parentheses share a single assignment and a single value: SET (a, b) =
      // (SELECT x, y …) has two columns and one subquery.
      do assignment.Columns << PathOr(1747).last();
      while (Takes(u","));
      Expect(u")", 907);
      Expect(u"=", 927);
      // Only looks, and leaves the parenthesis for NewValue to read. A list of columns accepts
      // nothing but a query on its right.
      if (!Sees(u"(") || !SeesSelect(1)) Fail(1767);
    } else {
      assignment.Columns << PathOr(1747).last();
      Expect(u"=", 927);
    }
    assignment.Value = NewValue();
  } while (Takes(u","));
  WhereAndReturning(statement);
  return statement;
}

Statement Reader::Delete() {
  Statement statement;
  statement.What = Statement::Delete;
  ++at_;
  // The word is optional: DELETE t and DELETE FROM t are the same.
  Takes(u"FROM");
  Target(statement);
  WhereAndReturning(statement);
  return statement;
}

Statement Reader::Lock() {
  Statement statement;
  statement.What = Statement::LockTable;
  ++at_;
  Expect(u"TABLE", 905);
  statement.Offset = Now().Offset;
  statement.Table = PathOr(903);
  Expect(u"IN", 905);
  QStringList words;
  // Collects the words up to MODE and joins them with single blanks, so the spacing in the text
  // does not matter for the comparison. With no words at all the empty mode is not in the list and
  // gives ORA-01737.
  for (; Now().What == Token::Name && !Sees(u"MODE"); ++at_) words << Now().Text.toString();
  static const QStringList modes = { "ROW SHARE", "ROW EXCLUSIVE",       "SHARE UPDATE",
                                     "SHARE",     "SHARE ROW EXCLUSIVE", "EXCLUSIVE" };
  statement.LockMode = words.join(' ');
  if (!modes.contains(statement.LockMode)) Fail(1737);
  Expect(u"MODE", 905);
  statement.NoWait = Takes(u"NOWAIT");
  return statement;
}

Statement Reader::SetTransaction() {
  Statement statement;
  statement.What = Statement::SetTransaction;
  ++at_;
  Expect(u"TRANSACTION", 922);
  if (Takes(u"READ")) {
    // True for READ ONLY alone; READ WRITE and the isolation levels leave it as it is.
    statement.ReadOnly = Takes(u"ONLY");
    if (!statement.ReadOnly) Expect(u"WRITE", 905);
  } else {
    Expect(u"ISOLATION", 2000);
    Expect(u"LEVEL", 905);
    if (!Takes(u"SERIALIZABLE") && !TakesAll({ u"READ", u"COMMITTED" })) Fail(905);
  }
  return statement;
}

// The password keeps its letters as typed, with quotes or without.
Statement Reader::AlterUser() {
  Statement statement;
  statement.What = Statement::AlterUser;
  at_ += 2;
  statement.Offset = Now().Offset;
  statement.Table = QStringList{ NameOr(1935) };
  Expect(u"IDENTIFIED", 922);
  Expect(u"BY", 924);
  const Token& password = Now();
  // A password is a plain word, a quoted one or a bind. A number or another sign is ORA-00988.
  if (password.What != Token::Name && password.What != Token::QuotedName && password.What != Token::Bind) Fail(988);
  auto value = std::make_unique<Expr>(password.What == Token::Bind ? Expr::Bind : Expr::TextValue, password.Offset);
  // A plain word is cut from the source text, because the token's own text need not have the
  // letters as typed. For a bind this is its name, and the kind of the expression tells the two
  // apart.
  value->Text = password.What == Token::Name ? tokens_.Between(at_, at_ + 1) : password.Text.toString();
  statement.Values.push_back(std::move(value));
  ++at_;
  if (Takes(u"REPLACE")) ++at_;
  return statement;
}
