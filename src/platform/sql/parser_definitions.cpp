// The parser's CREATE, ALTER, DROP and TRUNCATE, and the types of columns. The catalogue reads the database's own
// schema through it.
#include "platform/sql/ora_errors.h"
#include "platform/sql/parser_reader.h"

// VARCHAR2(20 CHAR), NUMBER(10,2), DOUBLE PRECISION, T.C%TYPE, PKG.T_LIST
SqlType Reader::Type() {
  SqlType type;
  if (Now().What != Token::Name && Now().What != Token::QuotedName) Fail(902);
  const int first = at_;
  QString name = Now().Text.toString();
  ++at_;
  while (Sees(u".") && Next().What == Token::Name) {
    name += "." + Next().Text.toString();
    at_ += 2;
  }
  // What %TYPE stands for cannot be told from the text, so the reference is handed back by name
  // with Known false for the caller to resolve.
  if (Sees(u"%") && (Next().Is(u"TYPE") || Next().Is(u"ROWTYPE"))) {
    type.Text = name + "%" + Next().Text.toString();
    type.Known = false;
    at_ += 2;
    return type;
  }
  if (name == u"DOUBLE") Takes(u"PRECISION");
  // Must come before the lookup: LONG alone is in the table as a Memo, and RAW would be left
  // behind as a stray word.
  if (name == u"LONG" && Takes(u"RAW")) name = "BLOB";
  if (name == u"CHARACTER" || name == u"CHAR" || name == u"NCHAR") {
    // The new name also keeps CHAR VARYING(20) clear of the length check for CHAR further down.
    if (Takes(u"VARYING")) name = "VARCHAR2";
  }
  static const QHash<QStringView, DataType> known = { { u"VARCHAR2", DataType::Text },
                                                      { u"NVARCHAR2", DataType::Text },
                                                      { u"VARCHAR", DataType::Text },
                                                      { u"CHAR", DataType::Text },
                                                      { u"NCHAR", DataType::Text },
                                                      { u"CHARACTER", DataType::Text },
                                                      { u"TEXT", DataType::Text },
                                                      { u"ROWID", DataType::Text },
                                                      { u"UROWID", DataType::Text },
                                                      { u"NUMBER", DataType::Number },
                                                      { u"NUMERIC", DataType::Number },
                                                      { u"DECIMAL", DataType::Number },
                                                      { u"DEC", DataType::Number },
                                                      { u"INTEGER", DataType::Number },
                                                      { u"INT", DataType::Number },
                                                      { u"SMALLINT", DataType::Number },
                                                      { u"FLOAT", DataType::Number },
                                                      { u"REAL", DataType::Number },
                                                      { u"DOUBLE", DataType::Number },
                                                      { u"NUM", DataType::Number },
                                                      { u"BINARY_FLOAT", DataType::Number },
                                                      { u"BINARY_DOUBLE", DataType::Number },
                                                      { u"PLS_INTEGER", DataType::Number },
                                                      { u"BINARY_INTEGER", DataType::Number },
                                                      { u"SIMPLE_INTEGER", DataType::Number },
                                                      { u"NATURAL", DataType::Number },
                                                      { u"POSITIVE", DataType::Number },
                                                      { u"DATE", DataType::Date },
                                                      { u"TIMESTAMP", DataType::Date },
                                                      { u"CLOB", DataType::Memo },
                                                      { u"NCLOB", DataType::Memo },
                                                      { u"LONG", DataType::Memo },
                                                      { u"BLOB", DataType::Blob },
                                                      { u"RAW", DataType::Blob } };
  const auto found = known.find(name);
  type.Known = found != known.end();
  // An unknown name is no error here. Text keeps the tokens read so far in upper case, and a
  // parenthesis behind them stays unread.
  if (!type.Known) {
    type.Text = tokens_.Between(first, at_).toUpper();
    return type;
  }
  type.Type = *found;
  type.Text = name;
  if (Takes(u"(")) {
    // A star counts as size 0 but is written as 38 when a scale follows: NUMBER(*,2) gets the text
    // NUMBER(38,2), Precision 0 and Scale 2.
    const int size = Takes(u"*") ? 0 : Integer();
    if (!Takes(u"CHAR")) Takes(u"BYTE");
    int scale = 0;
    if (Takes(u",")) {
      // The sign is a token of its own, so it is taken before Integer: NUMBER(10,-2) gives Scale
      // -2.
      const bool minus = Takes(u"-");
      scale = minus ? -Integer() : Integer();
      type.Text += QString("(%1,%2)").arg(size ? size : 38).arg(scale);
    } else {
      type.Text += QString("(%1)").arg(size);
    }
    Expect(u")", 907);
    if (type.Type == DataType::Number) {
      type.Precision = size;
      type.Scale = scale;
    } else if (type.Type == DataType::Text) {
      // CHAR(1) passes because one character leaves little to pad; from 2 on the missing blanks
      // would show in comparisons and lengths.
      if (size > 1 && (name == u"CHARACTER" || name == u"CHAR" || name == u"NCHAR"))
        Fail(3001, "CHAR is not padded; use VARCHAR2");
      type.Size = size;
    }
  }
  // The time zone words are read and dropped; the type stays a Date with the text it has by now.
  if (name == u"TIMESTAMP" && Takes(u"WITH")) {
    Takes(u"LOCAL");
    Expect(u"TIME", 905);
    Expect(u"ZONE", 905);
  }
  return type;
}

// Takes the deed, its options, the kind of object and its name in this order, then hands the rest
// to the method for that kind. It must be called on one of the words tested here, since any other
// word would count as TRUNCATE.
Statement Reader::Define() {
  Statement statement;
  statement.What = Statement::Definition;
  statement.Define = std::make_unique<Definition>();
  Definition& define = *statement.Define;
  const Token& deed = tokens_[at_++];
  // These are accepted without effect: the rest is skipped and the Definition stays as it was
  // made, with no table named.
  if (deed.Is(u"COMMENT") || deed.Is(u"GRANT") || deed.Is(u"REVOKE")) {
    SkipRest();
    return statement;
  }
  define.What = deed.Is(u"CREATE")  ? Definition::Create
                : deed.Is(u"ALTER") ? Definition::Alter
                : deed.Is(u"DROP")  ? Definition::Drop
                                    : Definition::Truncate;
  const bool create = define.What == Definition::Create;
  if (create) {
    define.OrReplace = TakesAll({ u"OR", u"REPLACE" });
    if (!Takes(u"FORCE")) TakesAll({ u"NO", u"FORCE" });
    define.Temporary = TakesAll({ u"GLOBAL", u"TEMPORARY" }) || TakesAll({ u"PRIVATE", u"TEMPORARY" }) ||
                       Takes(u"TEMPORARY") || Takes(u"TEMP");
    define.Unique = Takes(u"UNIQUE");
  }
  // The kind picks the branch that reads the rest. TRUNCATE goes with TABLE alone, so the other
  // kinds are closed to it and end in the error for its deed.
  if (Takes(u"TABLE")) {
    define.Of = Definition::Table;
  } else if (define.What != Definition::Truncate && Takes(u"VIEW")) {
    define.Of = Definition::View;
  } else if (define.What != Definition::Truncate && Takes(u"SEQUENCE")) {
    define.Of = Definition::Sequence;
  } else if (define.What != Definition::Truncate && Takes(u"INDEX")) {
    define.Of = Definition::Index;
  } else if (deed.Is(u"ALTER") && Sees(u"SESSION")) {
    ThrowOra(3001, Now().Offset, "ALTER SESSION");
  } else {
    Fail(create ? 901 : deed.Is(u"TRUNCATE") ? 3290 : deed.Is(u"DROP") ? 950 : 940);
  }
  statement.Offset = Now().Offset;
  statement.Table = PathOr(903);
  if (define.What == Definition::Drop || define.What == Definition::Truncate) {
    // These closing words are read so that they do not count as leftovers; nothing of them is
    // kept.
    if (define.Of == Definition::Table) {
      TakesAll({ u"CASCADE", u"CONSTRAINTS" });
      Takes(u"PURGE");
      if (define.What == Definition::Truncate && (Takes(u"REUSE") || Takes(u"DROP"))) Expect(u"STORAGE", 905);
    }
    return statement;
  }
  switch (define.Of) {
    case Definition::Table:
      create ? CreateTable(define) : AlterTable(define);
      break;
    case Definition::View:
      // ALTER VIEW and ALTER INDEX keep the name and skip what follows. For a sequence the same
      // options are read after CREATE and after ALTER.
      create ? CreateView(define) : SkipRest();
      break;
    case Definition::Index:
      create ? CreateIndex(define) : SkipRest();
      break;
    case Definition::Sequence:
      SequenceOptions(define);
      break;
    case Definition::Something:
      break;
  }
  return statement;
}

// stored_ has to be set before CreateTable, because DefinedBy and ColumnItem look at it. The name
// is stepped over as a single token and is not part of the result.
Definition Reader::StoredTable() {
  stored_ = true;
  Expect(u"CREATE", 900);
  Expect(u"TABLE", 901);
  ++at_;
  Definition table;
  CreateTable(table);
  return table;
}

// An expression in parentheses that opened already, or a default without them.
ExprPtr Reader::DefinedBy(bool condition) {
  if (!stored_) return condition ? Condition() : Value();
  // In a stored table the expression is skipped, not read, and the answer is null. For A > (B +
  // 1)) `open` goes to 1 and back to 0; the last parenthesis meets 0 and stops the loop, and it
  // stays unread for the caller's Expect.
  for (int open = 0; Now().What != Token::End; ++at_) {
    if (Sees(u"(")) ++open;
    if (Sees(u")") && open-- == 0) return nullptr;
  }
  return nullptr;
}

void Reader::CreateTable(Definition& table) {
  // The list may be absent, as in CREATE TABLE T AS SELECT.
  if (Takes(u"(")) {
    do TableItem(table);
    while (Takes(u","));
    Expect(u")", 907);
    // Keys declared on a column join those declared for the table once all items are read. ALTER
    // TABLE does not pass here, so there they remain flags of the column.
    for (const ColumnDefinition& column : table.Columns) {
      if (column.PrimaryKey) table.PrimaryKey << column.Name;
      if (column.Unique) table.UniqueKeys.push_back({ column.Name });
    }
  }
  while (Now().What != Token::End && !Sees(u";") && !Sees(u"AS")) ++at_;  // storage, ON COMMIT …
  if (Takes(u"AS")) {
    if (!SeesSelect()) Fail(928);
    table.Query = Query();
  } else if (table.Columns.empty()) {
    Fail(906);
  }
}

void Reader::TableItem(Definition& table) {
  // The second step passes over the constraint's name, which is not kept.
  if (Takes(u"CONSTRAINT")) ++at_;
  if (TakesAll({ u"PRIMARY", u"KEY" })) {
    if (!table.PrimaryKey.isEmpty()) Fail(2260);
    table.PrimaryKey = NamesInParentheses(904);
  } else if (Sees(u"UNIQUE") && Next().Is(u"(")) {
    ++at_;
    table.UniqueKeys.push_back(NamesInParentheses(904));
  } else if (TakesAll({ u"FOREIGN", u"KEY" })) {
    table.ForeignKeys.push_back(References(NamesInParentheses(904)));
  } else if (Sees(u"CHECK") && Next().Is(u"(")) {
    // Steps over CHECK and its parenthesis, since DefinedBy counts from inside an open one.
    at_ += 2;
    table.Checks.push_back(DefinedBy(true));
    Expect(u")", 907);
  } else {
    ColumnItem(table);
    return;
  }
  if (TakesAll({ u"USING", u"INDEX" })) {
    while (Now().What != Token::End && !Sees(u",") && !Sees(u")")) ++at_;
  }
  Takes(u"ENABLE");
}

// Serves FOREIGN KEY of a table and REFERENCES on a column; the caller gives the columns on this
// side. TheirColumns stays empty when the text names none.
ForeignKey Reader::References(const QStringList& columns) {
  ForeignKey key;
  key.Columns = columns;
  Expect(u"REFERENCES", 905);
  key.Table = PathOr(903);
  if (Sees(u"(")) key.TheirColumns = NamesInParentheses(904);
  if (TakesAll({ u"ON", u"DELETE" })) {
    key.Cascade = Takes(u"CASCADE");
    if (!key.Cascade && !TakesAll({ u"SET", u"NULL" })) Fail(905);
  }
  return key;
}

void Reader::ColumnItem(Definition& table) {
  ColumnDefinition column;
  if (Now().What != Token::Name && Now().What != Token::QuotedName) Fail(904);
  column.Name = Now().Text.toString();
  ++at_;
  // A column may lack a type only if its item ends right after the name, as in (A, B). A NOT NULL
  // without a type fails with 902 in the branch below.
  if (Now().What == Token::Name && !Sees(u"DEFAULT") && !Sees(u"NOT") && !Sees(u"PRIMARY")) {
    const int offset = Now().Offset;
    column.Type = Type();
    if (!column.Type.Known) ThrowOra(902, offset);
  } else if (!Sees(u",") && !Sees(u")")) {
    Fail(902);
  }
  // Column clauses may come in any order. The loop ends at the first token that begins none of
  // them, normally the comma or the closing parenthesis.
  for (;;) {
    if (Takes(u"CONSTRAINT")) {
      ++at_;
    } else if (Takes(u"DEFAULT")) {
      TakesAll({ u"ON", u"NULL" });
      // In a stored table a default in parentheses is skipped and Default stays null; one without
      // them is read as a value. Elsewhere the parentheses are simply part of the value.
      const bool inside = stored_ && Takes(u"(");
      column.Default = inside ? DefinedBy(false) : Value();
      if (inside) Expect(u")", 907);
    } else if (TakesAll({ u"NOT", u"NULL" })) {
      column.NotNull = true;
    } else if (TakesAll({ u"PRIMARY", u"KEY" })) {
      column.PrimaryKey = true;
    } else if (Takes(u"UNIQUE")) {
      column.Unique = true;
    } else if (TakesAll({ u"GENERATED", u"ALWAYS", u"AS", u"(" }) || TakesAll({ u"AS", u"(" })) {
      // The flag is needed beside Computed, which is null for a stored table.
      column.IsComputed = true;
      column.Computed = DefinedBy(false);
      Expect(u")", 907);
      Takes(u"VIRTUAL");
    } else if (TakesAll({ u"CHECK", u"(" })) {
      column.Check = DefinedBy(true);
      Expect(u")", 907);
    } else if (Sees(u"REFERENCES")) {
      // Becomes a foreign key of the table with this one column, so both spellings end in the same
      // list.
      table.ForeignKeys.push_back(References({ column.Name }));
    } else if (!Takes(u"NULL") && !Takes(u"ENABLE") && !Takes(u"AUTOINCREMENT")) {
      break;
    }
  }
  table.Columns.push_back(std::move(column));
}

// Names stays empty when the view lists none.
void Reader::CreateView(Definition& view) {
  if (Sees(u"(")) view.Names = NamesInParentheses(904);
  Expect(u"AS", 905);
  if (!SeesSelect()) Fail(928);
  view.Query = Query();
  if (Takes(u"WITH")) SkipRest();  // READ ONLY, CHECK OPTION
}

// Define has put the index's own name in the statement's Table; the table it belongs to goes to
// IndexTable. Whatever follows the keys is dropped.
void Reader::CreateIndex(Definition& index) {
  Expect(u"ON", 969);
  index.IndexTable = PathOr(903);
  Expect(u"(", 906);
  index.IndexBy = SortKeys();
  Expect(u")", 907);
  SkipRest();
}

void Reader::SequenceOptions(Definition& sequence) {
  // Takes the minus sign apart from the digits, so INCREMENT BY -1 gives -1.
  const auto number = [this] {
    const bool minus = Takes(u"-");
    return minus ? -Integer() : Integer();
  };
  // Options may come in any order. The loop ends at the first token that is no plain word, such as
  // a semicolon; an unknown word fails with 933.
  while (Now().What == Token::Name) {
    if (Takes(u"START")) {
      Expect(u"WITH", 905);
      sequence.StartWith = number();
    } else if (Takes(u"INCREMENT")) {
      Expect(u"BY", 924);
      sequence.IncrementBy = number();
    } else if (Takes(u"MINVALUE") || Takes(u"MAXVALUE") || Takes(u"CACHE")) {
      Takes(u"-");
      if (Now().What == Token::Number) ++at_;
    } else if (!Takes(u"NOCACHE") && !Takes(u"NOCYCLE") && !Takes(u"NOMAXVALUE") && !Takes(u"NOMINVALUE") &&
               !Takes(u"ORDER") && !Takes(u"NOORDER")) {
      Fail(933);
    }
  }
}

// ADD goes through TableItem and so takes columns as well as constraints. Only the form in
// parentheses may hold several: ADD (A NUMBER, B DATE).
void Reader::AlterTable(Definition& change) {
  if (Takes(u"ADD")) {
    const bool several = Takes(u"(");
    do TableItem(change);
    while (several && Takes(u","));
    if (several) Expect(u")", 907);
  } else if (Takes(u"DROP")) {
    if (Takes(u"COLUMN")) {
      change.DropColumns << NameOr(904);
    } else {
      change.DropColumns = NamesInParentheses(904);
    }
  } else if (Takes(u"RENAME")) {
    // RenameFrom is set for a column alone; left empty, it tells that RenameTo is a new name for
    // the table.
    if (Takes(u"COLUMN")) change.RenameFrom = NameOr(904);
    Expect(u"TO", 905);
    change.RenameTo = NameOr(904);
  } else {
    ThrowOra(3001, Now().Offset, "ALTER TABLE " + Now().Text.toString());
  }
}

void Reader::SkipRest() {
  while (Now().What != Token::End && !Sees(u";")) ++at_;
}
