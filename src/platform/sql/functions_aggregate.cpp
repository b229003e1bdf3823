// SUM, AVG and their relatives, exact for decimal numbers, and LISTAGG with an order of its own. All work as window
// functions too: rows enter and leave.
#include "platform/sql/czech_order.h"
#include "platform/sql/decimal_sum.h"
#include "platform/sql/engine_call.h"
#include "platform/sql/number_text.h"

namespace {

// The engine keeps a pointer to the state of a group; `Of` makes it with the first row.
template <class State>
State* Of(sqlite3_context* context, bool make) {
  // SQLite hands out zeroed memory at the first request of a group and the same memory later; a
  // size of 0 only asks for what is there. Only a pointer is kept in it, since SQLite frees that
  // memory without running destructors.
  auto** kept = static_cast<State**>(sqlite3_aggregate_context(context, make ? sizeof(State*) : 0));
  if (kept && !*kept && make) *kept = new State;
  return kept ? *kept : nullptr;
}

template <class State>
void Step(sqlite3_context* context, int count, sqlite3_value** values, void (State::*enter)(FunctionCall&)) {
  EngineCall call(context, count, values);
  // A row with NULL is passed over both on entering and on leaving, so the two stay balanced.
  if (call.Has(0)) call.Run([&] { (Of<State>(context, true)->*enter)(call); });
}

template <class State>
void Answer(sqlite3_context* context) {
  const State* state = Of<State>(context, false);
  // Without a state no row has counted, and a function that sets no result answers NULL.
  if (!state) return;
  EngineCall call(context, 0, nullptr);
  call.Run([&] { state->Answer(call); });
}

template <class State>
void Register(sqlite3* engine, const char* name, int arguments) {
  sqlite3_create_window_function(
      engine, name, arguments, SQLITE_UTF8 | SQLITE_INNOCUOUS, nullptr,
      [](sqlite3_context* context, int count, sqlite3_value** values) {
        Step<State>(context, count, values, &State::Add);
      },
      [](sqlite3_context* context) {
        Answer<State>(context);
        // The group ends here, so the state is freed. The plain Answer below gives the value of a
        // window that goes on and must leave the state alone.
        delete Of<State>(context, false);
      },
      Answer<State>,
      [](sqlite3_context* context, int count, sqlite3_value** values) {
        Step<State>(context, count, values, &State::Remove);
      },
      nullptr);
}

struct Sum {
  DecimalSum Total;
  qint64 Count = 0;

  void Change(const FunctionCall& call, int sign) {
    // Integers go in as they are, because a double would lose digits beyond 2^53.
    if (call.IsInteger(0)) {
      Total.Add(call.Integer(0), sign);
    } else {
      Total.Add(call.Number(0), sign);
    }
    Count += sign;
  }
  void Add(FunctionCall& call) { Change(call, 1); }
  void Remove(FunctionCall& call) { Change(call, -1); }
  void Answer(FunctionCall& call) const {
    // Count tells a window without rows, which gives NULL, from one whose numbers add up to 0.
    if (Count) call.Answer(Total.Value());
  }
};

// Add and Remove come from Sum. Register takes Answer from the type it is given, so hiding the
// inherited one is enough and nothing is virtual.
struct Average : Sum {
  void Answer(FunctionCall& call) const {
    if (Count) call.Answer(RoundToDecimal(Total.Value() / double(Count)));
  }
};

struct Median {
  std::multiset<double> Numbers;

  void Add(FunctionCall& call) { Numbers.insert(call.Number(0)); }
  // Erasing by position takes out one number; erasing by value would take all its duplicates.
  void Remove(FunctionCall& call) { Numbers.erase(Numbers.find(call.Number(0))); }
  void Answer(FunctionCall& call) const {
    if (Numbers.empty()) return;
    // With an odd count both point to the middle: 5 numbers give position 2 twice. With 4 they
    // give 1 and 2, so 1, 2, 4, 9 has the median 3.
    const auto low = std::next(Numbers.begin(), qsizetype(Numbers.size() - 1) / 2),
               high = std::next(Numbers.begin(), qsizetype(Numbers.size()) / 2);
    call.Answer(RoundToDecimal((*low + *high) / 2));
  }
};

// Of a sample; a single row varies by 0.
struct Variance {
  Sum Numbers;
  long double Squares = 0;

  void Add(FunctionCall& call) { Change(call, 1); }
  void Remove(FunctionCall& call) { Change(call, -1); }
  void Change(FunctionCall& call, int sign) {
    Numbers.Change(call, sign);
    Squares += sign * static_cast<long double>(call.Number(0)) * call.Number(0);
  }
  double Value() const {
    if (Numbers.Count < 2) return 0;
    const long double total = Numbers.Total.Value(), count = Numbers.Count;
    // For 2, 4, 6 the squares add up to 56 and the total is 12, so (56 - 144 / 3) / 2 = 4.
    // Rounding can push the difference slightly below 0, where the root in Deviation would be NaN.
    return double(std::max<long double>(0, (Squares - total * total / count) / (count - 1)));
  }
  void Answer(FunctionCall& call) const {
    if (Numbers.Count) call.Answer(RoundToDecimal(Value()));
  }
};

struct Deviation : Variance {
  void Answer(FunctionCall& call) const {
    if (Numbers.Count) call.Answer(RoundToDecimal(std::sqrt(Value())));
  }
};

// ora_listagg(x, separator, order, key…)
struct List {
  // One sorting value of a row. Text holds a finished sort key, so comparing two rows needs no
  // further language rules.
  struct Key {
    bool IsNull = true, IsNumber = false;
    double Number = 0;
    QByteArray Text = {};  // as it sorts
    bool operator==(const Key&) const = default;
  };
  struct Row {
    std::string Text;
    std::vector<Key> Keys;
    bool operator==(const Row&) const = default;
  };
  std::vector<Row> Rows;
  std::string Separator, Order;

  static Row RowOf(FunctionCall& call) {
    Row row{ std::string(call.Text(0)), {} };
    for (int i = 3; i < call.Count(); ++i) {
      Key key;
      key.IsNull = call.IsNull(i);
      key.IsNumber = call.IsNumber(i);
      if (key.IsNumber) {
        key.Number = call.Number(i);
      } else if (!key.IsNull) {
        const std::string_view text = call.Raw(i);
        key.Text = CzechSortKey(QByteArrayView(text.data(), qsizetype(text.size())));
      }
      row.Keys.push_back(std::move(key));
    }
    return row;
  }
  void Add(FunctionCall& call) {
    // Separator and order are taken from the first row and apply to the whole group; a window that
    // has become empty reads them again.
    if (Rows.empty()) {
      Separator = call.Has(1) ? call.Text(1) : std::string_view();
      Order = call.Has(2) ? call.Text(2) : std::string_view();
    }
    Rows.push_back(RowOf(call));
  }
  // Builds the leaving row as Add did and takes out the first equal one. It relies on that row
  // having entered before.
  void Remove(FunctionCall& call) { Rows.erase(std::find(Rows.begin(), Rows.end(), RowOf(call))); }

  void Answer(FunctionCall& call) const {
    // Order is an optional 'u' for distinct texts, then one letter per key: "uad" sorts the first
    // key ascending with NULLs last and the second descending with NULLs first. 'A' is ascending
    // with NULLs first; another letter is descending with NULLs last.
    const bool unique = Order.starts_with('u');
    const std::string_view directions = std::string_view(Order).substr(unique ? 1 : 0);
    std::vector<const Row*> sorted;
    for (const Row& row : Rows) sorted.push_back(&row);
    std::stable_sort(sorted.begin(), sorted.end(), [&](const Row* a, const Row* b) {
      for (size_t i = 0; i < a->Keys.size() && i < directions.size(); ++i) {
        const Key &x = a->Keys[i], &y = b->Keys[i];
        const char direction = directions[i];
        if (x.IsNull != y.IsNull) return x.IsNull == (direction == 'd' || direction == 'A');
        // Two NULLs compare equal through their empty Texts, and the next key decides.
        const int order =
            x.IsNumber && y.IsNumber ? (x.Number > y.Number) - (x.Number < y.Number) : x.Text.compare(y.Text);
        if (order) return (order < 0) == (direction == 'a' || direction == 'A');
      }
      // Rows with equal keys keep the order in which they entered, thanks to the stable sort.
      return false;
    });
    std::string text;
    std::set<std::string_view> seen;
    for (const Row* row : sorted) {
      if (unique && !seen.insert(row->Text).second) continue;
      // The first sorted row is never skipped as a duplicate, so each later one that is kept needs
      // a separator before it.
      if (row != sorted.front()) text += Separator;
      text += row->Text;
    }
    call.Answer(text);
  }
};

}  // namespace

void RegisterAggregates(sqlite3* engine) {
  Register<Sum>(engine, "ora_sum", 1);
  Register<Average>(engine, "ora_avg", 1);
  Register<Median>(engine, "ora_median", 1);
  Register<Variance>(engine, "ora_variance", 1);
  Register<Deviation>(engine, "ora_stddev", 1);
  // -1 allows any number of arguments, as the keys are open-ended.
  Register<List>(engine, "ora_listagg", -1);
}
