// The parser's queries: WITH, select lists, sources and joins, set operators, order and locks.
#include "platform/sql/ora_errors.h"
#include "platform/sql/parser_reader.h"

// Reads a query from the token list into a Select tree. Query takes the WITH list and the first
// Term, and SetOperators and Ending then add set members, order, row limits and locks to that same
// Select. Term reads either a plain SELECT, clause by clause in the order of PlainCore, or a query
// in parentheses, which leads back to Query. All functions advance the shared position at_ and
// fail with an ORA number at the first token that does not fit. The flag mayInto_ travels down
// with the calls, so that INTO is read only in the outermost select.
static ExprPtr One(int offset) { return Make(Expr::NumberValue, offset, "1"); }

// The condition 1 = 1, for an OUTER APPLY, which is kept as a left join but has no ON of its own.
static ExprPtr AlwaysTrue(int offset) {
  ExprPtr same = Make(Expr::Binary, offset, "=");
  same->Args.push_back(One(offset));
  same->Args.push_back(One(offset));
  return same;
}

// Whether the query can stand as a member of a set operation as it is. Here Rest counts too: in A
// MINUS (B UNION C) the parentheses must hold, or C would be added to the result of A MINUS B.
static bool IsPlain(const Select& query) {
  return query.With.empty() && query.Rest.empty() && query.OrderBy.empty() && !query.FetchFirst && !query.SkipFirst &&
         query.Lock == Select::None;
}

// SELECT * FROM (query)
static SelectPtr Wrapped(SelectPtr query) {
  auto outer = std::make_unique<Select>();
  outer->Offset = query->Offset;
  outer->Items.emplace_back().What = std::make_unique<Expr>(Expr::Star, query->Offset);
  TableSource& source = outer->From.emplace_back();
  source.What = TableSource::Subquery;
  source.Offset = query->Offset;
  // Moved last, since the lines above still read the offset from it.
  source.Query = std::move(query);
  return outer;
}

SelectPtr Reader::Query() {
  const Nesting level(*this);
  // The looser rules for expressions in a block do not reach into a query; they return when it has
  // been read.
  const bool loose = std::exchange(loose_, false);
  // Members of WITH may not have INTO, so the permission is set aside until the first term is
  // read.
  const bool outermost = std::exchange(mayInto_, false);
  auto head = std::make_unique<Select>();
  if (Takes(u"WITH")) With(*head);
  mayInto_ = outermost;
  SelectPtr query = Term();
  mayInto_ = false;
  const auto follows = [this] {
    return Sees(u"UNION") || Sees(u"MINUS") || Sees(u"EXCEPT") || Sees(u"INTERSECT") || Sees(u"ORDER") ||
           Sees(u"FETCH") || Sees(u"OFFSET") || Sees(u"FOR");
  };
  // Only a query in parentheses can come back with these already filled. Rest is left out on
  // purpose of this test: (A UNION B) MINUS C is read from left to right anyway, so C can simply
  // join the list.
  const bool open = query->With.empty() && query->OrderBy.empty() && !query->FetchFirst && !query->SkipFirst &&
                    query->Lock == Select::None;
  // In (SELECT … ORDER BY a) ORDER BY b the inner order is taken, so the outer one needs a Select
  // of its own around it. The same goes for two WITH lists, one outside and one inside the
  // parentheses.
  if (!open && (follows() || !head->With.empty())) query = Wrapped(std::move(query));
  if (query->With.empty()) query->With = std::move(head->With);
  SetOperators(query);
  Ending(query);
  loose_ = loose;
  return query;
}

void Reader::With(Select& query) {
  do {
    WithMember& member = query.With.emplace_back();
    member.Name = NameOr(903);
    if (Sees(u"(")) member.Columns = NamesInParentheses(904);
    Expect(u"AS", 905);
    Expect(u"(", 906);
    // Checked before Query, so that an empty or foreign text in the parentheses gives ORA-00928.
    if (!SeesSelect()) Fail(928);
    member.Query = Query();
    Expect(u")", 907);
  } while (Takes(u","));
  if (!SeesSelect()) Fail(928);
}

// SELECT must be the first word or stand in parentheses. A WITH is accepted only inside them,
// where Query reads it; without them it ends in ORA-00928.
SelectPtr Reader::Term() {
  if (Sees(u"SELECT")) return Core();
  if (!SeesSelect()) Fail(928);
  const bool into = std::exchange(mayInto_, false);
  Expect(u"(", 928);
  SelectPtr query = Query();
  Expect(u")", 907);
  mayInto_ = into;
  return query;
}

// Members go into Rest in the order written, with no precedence among the operators: A UNION B
// INTERSECT C becomes A with Rest [Union B, Intersect C].
void Reader::SetOperators(SelectPtr& first) {
  for (;;) {
    Select::Combined next{};
    if (Takes(u"UNION")) {
      next.How = Takes(u"ALL") ? Select::Combined::UnionAll : Select::Combined::Union;
    } else if (Takes(u"MINUS") || Takes(u"EXCEPT")) {
      next.How = Select::Combined::Minus;
    } else if (Takes(u"INTERSECT")) {
      next.How = Select::Combined::Intersect;
    } else {
      return;
    }
    next.Query = Term();
    // A member with its own order, limit or set operators becomes SELECT * FROM (member), which
    // keeps them apart from those of the whole.
    if (!IsPlain(*next.Query)) next.Query = Wrapped(std::move(next.Query));
    first->Rest.push_back(std::move(next));
  }
}

// Takes the closing clauses in whatever order they come and stops at the first word that begins
// none. A second ORDER BY is not taken, as OrderBy is filled by then, and is left to the caller.
void Reader::Ending(SelectPtr& query) {
  for (;;) {
    if (query->OrderBy.empty() && Takes(u"ORDER")) {
      query->Siblings = Takes(u"SIBLINGS");
      Expect(u"BY", 924);
      query->OrderBy = SortKeys();
    } else if (Takes(u"OFFSET")) {
      query->SkipFirst = Sum();
      if (!Takes(u"ROWS")) Expect(u"ROW", 905);
    } else if (Takes(u"FETCH")) {
      if (!Takes(u"FIRST")) Expect(u"NEXT", 905);
      // FETCH FIRST ROW ONLY has no count and means one row. With FETCH FIRST 5 PERCENT ROWS WITH
      // TIES the count is 5 and both flags are set.
      query->FetchFirst = Sees(u"ROW") || Sees(u"ROWS") ? One(Now().Offset) : Sum();
      query->FetchPercent = Takes(u"PERCENT");
      if (!Takes(u"ROWS")) Expect(u"ROW", 905);
      query->FetchTies = TakesAll({ u"WITH", u"TIES" });
      if (!query->FetchTies) Expect(u"ONLY", 905);
    } else if (query->Lock == Select::None && Sees(u"FOR") && Next().Is(u"UPDATE")) {
      at_ += 2;
      query->Lock = Select::Update;
      if (Takes(u"OF")) query->LockOf = Values(936);
      if (Takes(u"NOWAIT")) {
        query->Lock = Select::NoWait;
      } else if (Takes(u"WAIT")) {
        // WAIT n keeps the lock kind Update; only the number tells it from a plain FOR UPDATE.
        query->LockWait = Integer();
      } else if (Takes(u"SKIP")) {
        Expect(u"LOCKED", 905);
        query->Lock = Select::SkipLocked;
      }
    } else {
      return;
    }
  }
}

SelectPtr Reader::Core() {
  // Remembered because grouping sets are spread by reading the same tokens again from here.
  const int start = at_;
  SelectPtr query = PlainCore();
  SpreadGroupingSets(query, start);
  return query;
}

SelectPtr Reader::PlainCore() {
  auto query = std::make_unique<Select>();
  query->Offset = Now().Offset;
  Expect(u"SELECT", 928);
  // Cleared before the select list, or a subquery in it could take INTO for itself.
  const bool into = std::exchange(mayInto_, false);
  query->Distinct = Takes(u"DISTINCT") || Takes(u"UNIQUE");
  if (!query->Distinct) Takes(u"ALL");
  Items(*query);
  if (into) IntoTargets();
  Expect(u"FROM", 923);
  query->From = Sources();
  if (Takes(u"WHERE")) query->Where = Condition();
  Hierarchy(*query);
  Grouping(*query);
  return query;
}

void Reader::Items(Select& query) {
  do {
    SelectItem& item = query.Items.emplace_back();
    const int first = at_;
    item.Offset = Now().Offset;
    if (Takes(u"*")) {
      item.What = std::make_unique<Expr>(Expr::Star, item.Offset);
    } else {
      // Looks ahead without moving at_. For S.T.* it steps from S to T to the star; for T.C + 1 it
      // halts at C, which is no star, and Value starts again from T.
      int star = at_;  // T.* or S.T.*
      while ((tokens_[star].What == Token::Name || tokens_[star].What == Token::QuotedName) &&
             tokens_[star + 1].Is(u"."))
        star += 2;
      if (star > at_ && tokens_[star].Is(u"*")) {
        item.What = std::make_unique<Expr>(Expr::Star, item.Offset);
        // Steps over a name and its dot at a time, so S.T.* leaves the path S, T; the star itself
        // is passed below.
        for (; at_ < star; at_ += 2) item.What->Path << Now().Text.toString();
        ++at_;
      } else {
        item.What = Value();
      }
    }
    // Measured before the alias is read, so the span covers the expression alone: for A + 1 AS B
    // it is that of A + 1.
    item.Length = tokens_[at_ - 1].Finish - tokens_[first].Offset;
    // A star takes no alias. In this kind of loop continue still goes through the test for a
    // comma.
    if (item.What->What == Expr::Star) continue;
    if (Takes(u"AS")) {
      item.Alias = NameOr(923);
    } else if (SeesName() && !(Sees(u"BULK") && Next().Is(u"COLLECT"))) {
      item.Alias = NameOr(923);
    }
  } while (Takes(u","));
}

// SELECT … [BULK COLLECT] INTO a, r.b, :c
void Reader::IntoTargets() {
  if (TakesAll({ u"BULK", u"COLLECT" })) {
    // This flag and into_ belong to the Reader, not to the Select; Inner picks them up after the
    // query.
    bulkInto_ = true;
    if (!Sees(u"INTO")) Fail(925);
  }
  if (Takes(u"INTO")) into_ = Targets();
}

// Targets are kept as text: a, r.b, :c gives "a", "r.b" and ":c", where the colon marks a bind.
QStringList Reader::Targets() {
  QStringList targets;
  do {
    if (Now().What == Token::Bind) {
      targets << ":" + Now().Text.toString();
      ++at_;
    } else {
      targets << PathOr(936).join('.');
    }
  } while (Takes(u","));
  return targets;
}

// START WITH and CONNECT BY may come in either order, so the check that the first has the second
// waits until both could have been read.
void Reader::Hierarchy(Select& query) {
  while (Sees(u"START") || Sees(u"CONNECT")) {
    const bool start = Takes(u"START");
    if (start) {
      Expect(u"WITH", 905);
      query.StartWith = Condition();
    } else {
      ++at_;
      Expect(u"BY", 924);
      query.NoCycle = Takes(u"NOCYCLE");
      query.ConnectBy = Condition();
    }
  }
  if (query.StartWith && !query.ConnectBy) Fail(1788);
}

// HAVING may stand before GROUP BY or behind it.
void Reader::Grouping(Select& query) {
  while (Sees(u"GROUP") || Sees(u"HAVING")) {
    if (Takes(u"HAVING")) {
      query.Having = Condition();
      continue;
    }
    ++at_;
    Expect(u"BY", 924);
    do {
      if (Sees(u"GROUPING") && Next().Is(u"SETS")) {
        // Kept as a call named GROUPING_SETS with one argument for each set: GROUPING SETS ((a,
        // b), a, ()) has three. GROUPING without SETS is an ordinary expression.
        auto sets = std::make_unique<Expr>(Expr::Call, Now().Offset);
        sets->Path = QStringList{ "GROUPING_SETS" };
        at_ += 2;
        Expect(u"(", 906);
        do {
          sets->Args.push_back(GroupKey());
        } while (Takes(u","));
        Expect(u")", 907);
        query.GroupBy.push_back(std::move(sets));
      } else {
        query.GroupBy.push_back(GroupKey());
      }
    } while (Takes(u","));
  }
}

// () is the group of all rows.
ExprPtr Reader::GroupKey() {
  // Only the empty pair is handled here and becomes a row value without members; (a, b) is left to
  // Value.
  if (!Sees(u"(") || !Next().Is(u")")) return Value();
  auto group = std::make_unique<Expr>(Expr::RowValue, Now().Offset);
  at_ += 2;
  return group;
}

std::vector<SortKey> Reader::SortKeys() {
  std::vector<SortKey> keys;
  do {
    SortKey& key = keys.emplace_back();
    key.What = Value();
    key.Descending = Takes(u"DESC");
    if (!key.Descending) Takes(u"ASC");
    if (Takes(u"NULLS")) {
      // Without NULLS the field keeps its default. A word other than FIRST or LAST fails on the
      // next line.
      key.Nulls = Sees(u"FIRST") ? SortKey::First : SortKey::Last;
      if (!Takes(u"FIRST")) Expect(u"LAST", 905);
    }
  } while (Takes(u","));
  return keys;
}

std::vector<TableSource> Reader::Sources() {
  std::vector<TableSource> sources;
  do {
    std::vector<TableSource> group;
    Joined(group);
    // What stands before the comma takes no part in a join behind it. That matters only for these two.
    const bool apart = !sources.empty() && std::any_of(group.begin(), group.end(), [](const TableSource& source) {
      return source.Join == TableSource::Right || source.Join == TableSource::Full;
    });
    if (apart) {
      // In a, b RIGHT JOIN c the group b, c becomes one source with both inside it. Laid flat as
      // a, b, c, the join would have a on its left side too.
      TableSource& together = sources.emplace_back();
      together.Offset = group.front().Offset;
      together.Inside = std::move(group);
    } else {
      std::move(group.begin(), group.end(), std::back_inserter(sources));
    }
  } while (Takes(u","));
  return sources;
}

void Reader::Joined(std::vector<TableSource>& sources) {
  const Nesting level(*this);
  sources.push_back(Source());
  for (;;) {
    // Tells the end of the joins from a broken one: with no word taken the list is over, while
    // NATURAL or LEFT without JOIN is ORA-00905.
    const int start = at_;
    const bool natural = Takes(u"NATURAL");
    auto join = TableSource::Inner;
    bool apply = false;
    if (Takes(u"CROSS")) {
      join = TableSource::Cross;
      apply = Takes(u"APPLY");
    } else if (Sees(u"OUTER") && Next().Is(u"APPLY")) {
      at_ += 2;
      // OUTER APPLY is a lateral left join and CROSS APPLY a lateral cross join, so no further
      // kinds are needed.
      join = TableSource::Left;
      apply = true;
    } else if (Sees(u"LEFT") || Sees(u"RIGHT") || Sees(u"FULL")) {
      join = Sees(u"LEFT") ? TableSource::Left : Sees(u"RIGHT") ? TableSource::Right : TableSource::Full;
      ++at_;
      Takes(u"OUTER");
    } else {
      Takes(u"INNER");
    }
    if (!apply && !Takes(u"JOIN")) {
      if (at_ != start) Fail(905);
      return;
    }
    TableSource source = Source();
    source.Join = join;
    source.Natural = natural;
    // Added to what Source found, since the source may have its own LATERAL.
    source.Lateral |= apply;
    if (apply) {
      if (join == TableSource::Left) source.On = AlwaysTrue(source.Offset);
    } else if (Takes(u"ON")) {
      source.On = Condition();
    } else if (Takes(u"USING")) {
      source.Using = NamesInParentheses(904);
    } else if (!natural && join != TableSource::Cross) {
      Fail(905);
    }
    sources.push_back(std::move(source));
  }
}

TableSource Reader::Source() {
  TableSource source;
  source.Offset = Now().Offset;
  source.Lateral = Takes(u"LATERAL");
  if (Sees(u"(")) {
    // Looks behind the parenthesis: a query there is a subquery, anything else a group of joined
    // tables such as (a JOIN b ON …), which may nest.
    if (SeesSelect(1)) {
      ++at_;
      source.What = TableSource::Subquery;
      source.Query = Query();
    } else {
      ++at_;
      Joined(source.Inside);
    }
    Expect(u")", 907);
  } else if (Sees(u"TABLE") && Next().Is(u"(")) {
    at_ += 2;
    source.What = TableSource::Function;
    source.Call = Value();
    Expect(u")", 907);
    Takes(u"(+)");
  } else {
    source.Path = PathOr(903);
    if (Sees(u"@")) ThrowOra(3001, Now().Offset, "database links");
  }
  SourceAlias(source);
  return source;
}

void Reader::SourceAlias(TableSource& source) {
  // These words can pass for names, but behind a source they begin what follows. Without the list,
  // a LEFT JOIN b would give a the alias LEFT. In quotes they are aliases.
  static const QSet<QStringView> joins = { u"JOIN",   u"INNER",     u"LEFT",   u"RIGHT", u"FULL",
                                           u"CROSS",  u"NATURAL",   u"OUTER",  u"USING", u"FETCH",
                                           u"OFFSET", u"RETURNING", u"RETURN", u"SKIP",  u"LOG" };
  if (!SeesName() || (Now().What == Token::Name && joins.contains(Now().Text))) return;
  // A group of joined tables in parentheses takes no alias.
  if (!source.Inside.empty()) Fail(933);
  source.Alias = NameOr(933);
}
