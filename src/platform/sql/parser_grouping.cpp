// GROUP BY ROLLUP, CUBE and GROUPING SETS: the query once for each set of keys, joined by UNION ALL. Keys that a set
// leaves out read as NULL there, and GROUPING(key) tells so.
#include "platform/sql/ora_errors.h"
#include "platform/sql/parser_reader.h"

using KeySet = std::set<QString>;  // keys as Written gives them

// GROUPING SETS is expected as one name with an underscore, and a name with an owner in front does
// not count.
static bool IsSets(const Expr& key) {
  static const QStringList names = { "ROLLUP", "CUBE", "GROUPING_SETS" };
  return key.What == Expr::Call && key.Path.size() == 1 && names.contains(key.Path[0]);
}

// Gives expressions a text to compare them by. Offsets are left out, so a key in GROUP BY equals
// the same expression in the select list; A and T.A remain different.
static QString Written(const Expr& expr) {
  QString text = QString::number(expr.What) + expr.Path.join('.') + ':' + expr.Text + '(';
  for (const ExprPtr& part : expr.Args) text += Written(*part) + ',';
  return text + ')';
}

static KeySet KeysOf(const Expr& key) {  // a key, or several in parentheses
  if (key.What != Expr::RowValue) return { Written(key) };
  KeySet keys;
  for (const ExprPtr& part : key.Args) keys.insert(Written(*part));
  return keys;
}

static KeySet Both(KeySet a, const KeySet& b) {
  a.insert(b.begin(), b.end());
  return a;
}

// Lists the key sets that one entry of GROUP BY stands for; a plain key gives a single set.
// ROLLUP(A, B) gives {A, B}, {A}, {}, CUBE(A, B) adds {B} before the empty one, and GROUPING SETS
// strings together the sets of its parts.
static std::vector<KeySet> SetsOf(const Expr& key) {
  if (!IsSets(key)) return { KeysOf(key) };
  std::vector<KeySet> sets;
  const size_t count = key.Args.size();
  if (key.Path[0] == u"GROUPING_SETS") {
    for (const ExprPtr& part : key.Args) {
      for (KeySet& set : SetsOf(*part)) sets.push_back(std::move(set));
    }
  } else if (key.Path[0] == u"ROLLUP") {
    for (size_t length = count + 1; length-- > 0;) {
      KeySet& set = sets.emplace_back();
      for (size_t i = 0; i < length; ++i) set = Both(std::move(set), KeysOf(*key.Args[i]));
    }
  } else {
    if (count > 6) ThrowOra(3001, key.Offset, "CUBE");
    // Each bit of `chosen` stands for a key, the highest for the first. With two keys 3 is {A, B},
    // 2 is {A}, 1 is {B} and 0 is the empty set.
    for (size_t chosen = size_t(1) << count; chosen-- > 0;) {
      KeySet& set = sets.emplace_back();
      for (size_t i = 0; i < count; ++i) {
        if (chosen >> (count - 1 - i) & 1) set = Both(std::move(set), KeysOf(*key.Args[i]));
      }
    }
  }
  return sets;
}

// Flattens ROLLUP and its like and keys in parentheses into single keys, and keeps those of the
// set once each, even if GROUP BY names a key twice.
static void TakeKeys(ExprPtr key, const KeySet& set, std::vector<ExprPtr>& keys) {
  if (IsSets(*key) || key->What == Expr::RowValue) {
    for (ExprPtr& part : key->Args) TakeKeys(std::move(part), set, keys);
  } else if (set.contains(Written(*key)) && std::none_of(keys.begin(), keys.end(), [&](const ExprPtr& other) {
               return Written(*other) == Written(*key);
             })) {
    keys.push_back(std::move(key));
  }
}

// What stands outside of aggregates loses the keys that the set leaves out.
static void LeaveOut(Expr& expr, const KeySet& all, const KeySet& set) {
  static const QSet<QString> aggregates = { "SUM",     "COUNT",  "MIN",    "MAX",     "AVG",
                                            "LISTAGG", "MEDIAN", "STDDEV", "VARIANCE" };
  const QString written = Written(expr);
  // The whole expression is compared before its parts, so a key such as UPPER(A) is kept or
  // replaced as one piece.
  if (all.contains(written)) {
    if (set.contains(written)) return;
    expr.What = Expr::NullValue;
    expr.Args.clear();
    return;
  }
  if (expr.What == Expr::Call &&
      (expr.Path == QStringList{ "GROUPING" } || expr.Path == QStringList{ "GROUPING_ID" })) {
    // A key that is left out counts as 1, the first key as the highest bit. For the set {A},
    // GROUPING_ID(A, B) becomes 0 * 2 + 1 = 1.
    int bits = 0;
    for (const ExprPtr& key : expr.Args) bits = bits * 2 + !set.contains(Written(*key));
    expr.What = Expr::NumberValue;
    expr.Text = QString::number(bits);
    expr.Args.clear();
    return;
  }
  // An aggregate still works on the rows themselves, where the key has its value. One with OVER is
  // searched like any other call.
  if (expr.What == Expr::Call && !expr.Over && aggregates.contains(expr.Path.last())) return;
  for (ExprPtr& part : expr.Args) LeaveOut(*part, all, set);
}

// `first` was read from the token `start`; each further set reads it once more, for it needs a tree of its own.
void Reader::SpreadGroupingSets(SelectPtr& first, int start) {
  if (std::none_of(first->GroupBy.begin(), first->GroupBy.end(), [](const ExprPtr& key) { return IsSets(*key); }))
    return;
  // Starts with one empty set so that each entry can multiply what is there: A, ROLLUP(B, C) gives
  // {A, B, C}, {A, B}, {A}.
  std::vector<KeySet> sets = { {} };
  for (const ExprPtr& key : first->GroupBy) {
    std::vector<KeySet> more;
    for (const KeySet& set : sets) {
      for (const KeySet& other : SetsOf(*key)) more.push_back(Both(set, other));
    }
    sets = std::move(more);
    if (sets.size() > 64) ThrowOra(3001, key->Offset, "GROUP BY");
  }
  // Every key of any set. LeaveOut needs it to tell a key that is left out from an expression that
  // is no key.
  KeySet all;
  for (const KeySet& set : sets) all = Both(std::move(all), set);

  for (size_t i = 0; i < sets.size(); ++i) {
    SelectPtr again;
    if (i > 0) {
      // Counted over all calls on this reader, which also bounds grouping sets inside one another,
      // where each reading may cause more.
      if (++repeated_ > 1000) ThrowOra(3001, first->Offset, "GROUP BY");
      // Goes back to read the same tokens again, then returns to the end so that parsing continues
      // behind the query.
      const int end = std::exchange(at_, start);
      again = PlainCore();
      at_ = end;
    }
    Select& query = i > 0 ? *again : *first;
    for (ExprPtr& key : std::exchange(query.GroupBy, {})) TakeKeys(std::move(key), sets[i], query.GroupBy);
    for (SelectItem& item : query.Items) {
      // Must come before LeaveOut, which may turn the column into NULL; the alias keeps its name
      // for the result.
      if (item.Alias.isEmpty() && item.What->What == Expr::Name) item.Alias = item.What->Path.last();
      LeaveOut(*item.What, all, sets[i]);
    }
    if (query.Having) LeaveOut(*query.Having, all, sets[i]);
    // One group of all rows.
    if (query.GroupBy.empty()) query.GroupBy.push_back(Make(Expr::NumberValue, query.Offset, "1"));
    if (i > 0) first->Rest.push_back({ Select::Combined::UnionAll, std::move(again) });
  }
}
