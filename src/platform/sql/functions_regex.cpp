// The REGEXP functions. Patterns stand in table rows and are typed by users, so a match that would take too long
// ends with an error.
#define PCRE2_CODE_UNIT_WIDTH 16
#include <pcre2.h>

#include "platform/sql/function_call.h"
#include "platform/sql/ora_errors.h"

namespace {

// PCRE2 counts its internal matching steps against this and gives up with a negative code, which
// Match turns into an error.
constexpr uint32_t matchLimit = 2'000'000;

class Pattern {
 public:
  Pattern(const QString& pattern, const QString& flags) {
    // Texts are read as UTF-16 with Unicode properties, so \w and case also work for accented
    // letters. \C is forbidden because it could split a surrogate pair.
    uint32_t options = PCRE2_UTF | PCRE2_UCP | PCRE2_NEVER_BACKSLASH_C;
    // Flags apply in order, so of i and c the later one wins.
    for (const QChar flag : flags) {
      if (flag == 'i') {
        options |= PCRE2_CASELESS;
      } else if (flag == 'c') {
        options &= ~PCRE2_CASELESS;
      } else if (flag == 'n') {
        options |= PCRE2_DOTALL;
      } else if (flag == 'm') {
        options |= PCRE2_MULTILINE;
      } else if (flag == 'x') {
        options |= PCRE2_EXTENDED;
      } else {
        ThrowOra(1760);
      }
    }
    int error = 0;
    PCRE2_SIZE place = 0;
    code_.reset(pcre2_compile(reinterpret_cast<PCRE2_SPTR>(pattern.utf16()), PCRE2_SIZE(pattern.size()), options,
                              &error, &place, nullptr));
    if (!code_)
      ThrowOra(error == PCRE2_ERROR_MISSING_CLOSING_PARENTHESIS || error == PCRE2_ERROR_UNMATCHED_CLOSING_PARENTHESIS
                   ? 12725
               : error == PCRE2_ERROR_MISSING_SQUARE_BRACKET ? 12726
                                                             : 12733);
    // Sized for the pattern's own groups, so there is room for the places of all of them.
    data_.reset(pcre2_match_data_create_from_pattern(code_.get(), nullptr));
    limits_.reset(pcre2_match_context_create(nullptr));
    pcre2_set_match_limit(limits_.get(), matchLimit);
    pcre2_set_heap_limit(limits_.get(), 50'000);  // kB
  }

  // Start and end of the whole match and of its groups; empty when there is none.
  using Places = std::vector<std::pair<qsizetype, qsizetype>>;
  Places Match(const QString& text, qsizetype from) const {
    // PCRE2 reports an error for a start beyond the end. EachMatch gets there after an empty match
    // at the end of the text, and this makes it a plain "no match".
    if (from > text.size()) return {};
    const int count = pcre2_match(code_.get(), reinterpret_cast<PCRE2_SPTR>(text.utf16()), PCRE2_SIZE(text.size()),
                                  PCRE2_SIZE(from), 0, data_.get(), limits_.get());
    if (count == PCRE2_ERROR_NOMATCH) return {};
    if (count < 0) ThrowOra(12733);
    const PCRE2_SIZE* places = pcre2_get_ovector_pointer(data_.get());
    // The count from pcre2_match ends at the last group that took part, so the others keep -1: for
    // (a)|(b) on "a", group 2 stays unset.
    Places result(pcre2_get_ovector_count(data_.get()), { -1, -1 });
    for (int i = 0; i < count; ++i) {
      // With \K inside a lookahead the start can lie after the end; the maximum keeps the length
      // from going negative.
      if (places[2 * i] != PCRE2_UNSET)
        result[size_t(i)] = { qsizetype(places[2 * i]), qsizetype(std::max(places[2 * i], places[2 * i + 1])) };
    }
    return result;
  }

  // Keeps compiled patterns per thread, which matters because Match writes into the pattern's own
  // data_ even though it is const. A returned reference must not be held across another call of
  // Of, since clearing the map destroys it.
  static const Pattern& Of(const QString& pattern, const QString& flags) {
    static thread_local std::map<std::pair<QString, QString>, Pattern> known;
    if (known.size() > 100) known.clear();
    return known.try_emplace({ pattern, flags }, pattern, flags).first->second;
  }

 private:
  struct Free {
    void operator()(pcre2_code* code) const { pcre2_code_free(code); }
    void operator()(pcre2_match_data* data) const { pcre2_match_data_free(data); }
    void operator()(pcre2_match_context* context) const { pcre2_match_context_free(context); }
  };
  std::unique_ptr<pcre2_code, Free> code_;
  std::unique_ptr<pcre2_match_data, Free> data_;
  std::unique_ptr<pcre2_match_context, Free> limits_;
};

// An absent argument gives an empty text, which for flags means no extra options.
QString TextOf(FunctionCall& call, int i) {
  if (!call.Has(i)) return {};
  const std::string_view text = call.Text(i);
  return QString::fromUtf8(text.data(), qsizetype(text.size()));
}

qint64 NumberOf(FunctionCall& call, int i, qint64 otherwise, qint64 least) {
  const qint64 number = call.Has(i) ? call.Integer(i) : otherwise;
  if (number < least) ThrowOra(1428, -1, QString::number(number));
  return number;
}

// Calls `take` for each match from the given start; it answers whether to go on.
void EachMatch(const Pattern& pattern, const QString& text, qsizetype from,
               const std::function<bool(const Pattern::Places&)>& take) {
  while (true) {
    const Pattern::Places places = pattern.Match(text, from);
    if (places.empty() || !take(places)) return;
    from = places[0].second;
    // An empty match would be found again at the same place forever, so the search moves on by one
    // character, which is two units for a surrogate pair.
    if (places[0].first == places[0].second) from += from < text.size() && text[from].isHighSurrogate() ? 2 : 1;
  }
}

// startAt, occurrenceAt and flagsAt are argument positions, as Substr and Instr order theirs
// differently. The result is empty when there are fewer matches than asked for.
Pattern::Places Find(FunctionCall& call, const QString& text, int startAt, int occurrenceAt, int flagsAt) {
  const qint64 start = NumberOf(call, startAt, 1, 1);
  qint64 occurrence = NumberOf(call, occurrenceAt, 1, 1);
  Pattern::Places found;
  EachMatch(Pattern::Of(TextOf(call, 1), TextOf(call, flagsAt)), text, start - 1, [&](const Pattern::Places& places) {
    // Counts down to the wanted match: for occurrence 2 the first match leaves 1 and goes on, the
    // second leaves 0 and is kept.
    if (--occurrence > 0) return true;
    found = places;
    return false;
  });
  return found;
}

void Like(FunctionCall& call) {
  if (call.Has(1)) call.Answer(Pattern::Of(TextOf(call, 1), TextOf(call, 2)).Match(TextOf(call, 0), 0).empty() ? 0 : 1);
}

void Substr(FunctionCall& call) {
  if (!call.Has(1)) return;
  const QString text = TextOf(call, 0);
  const Pattern::Places found = Find(call, text, 2, 3, 4);
  const size_t group = size_t(NumberOf(call, 5, 0, 0));
  // A group that does not exist or took no part in the match leaves the call without an answer,
  // where Instr gives 0.
  if (group < found.size() && found[group].first >= 0)
    call.Answer(text.mid(found[group].first, found[group].second - found[group].first).toStdString());
}

void Instr(FunctionCall& call) {
  if (!call.Has(1)) return;
  const Pattern::Places found = Find(call, TextOf(call, 0), 2, 3, 5);
  const size_t group = size_t(NumberOf(call, 6, 0, 0));
  if (group >= found.size() || found[group].first < 0) return call.Answer(0);
  // Places count from 0 and the answer from 1. With a nonzero fifth argument it is the position
  // just after the match.
  call.Answer(qint64(call.Has(4) && call.Integer(4) ? found[group].second : found[group].first) + 1);
}

void Count(FunctionCall& call) {
  if (!call.Has(1)) return;
  qint64 count = 0;
  EachMatch(Pattern::Of(TextOf(call, 1), TextOf(call, 3)), TextOf(call, 0), NumberOf(call, 2, 1, 1) - 1,
            [&](const Pattern::Places&) { return ++count > 0; });
  call.Answer(count);
}

void Replace(FunctionCall& call) {
  const QString text = TextOf(call, 0), with = TextOf(call, 2);
  if (!call.Has(1)) return call.Answer(text.toStdString());
  const qint64 occurrence = NumberOf(call, 4, 0, 0);  // 0 = all
  QString result;
  qint64 number = 0;
  qsizetype copied = 0;
  EachMatch(Pattern::Of(TextOf(call, 1), TextOf(call, 5)), text, NumberOf(call, 3, 1, 1) - 1,
            [&](const Pattern::Places& places) {
              // With occurrence 0 this is never true and each match is replaced. With 3 the first
              // two are passed over, and their text is copied later because `copied` has not
              // moved.
              if (++number < occurrence) return true;
              result += QStringView(text).mid(copied, places[0].first - copied);
              for (qsizetype i = 0; i < with.size(); ++i) {
                // \1 to \9 insert a group, or nothing if it is unset, and a doubled backslash
                // gives one. Before other characters the backslash stays. With (a)-(b) and \2-\1,
                // "a-b" becomes "b-a".
                const bool isEscape = with[i] == '\\' && i + 1 < with.size();
                if (isEscape && with[i + 1] >= '1' && with[i + 1] <= '9') {
                  const size_t group = size_t(with[++i].digitValue());
                  if (group < places.size() && places[group].first >= 0)
                    result += QStringView(text).mid(places[group].first, places[group].second - places[group].first);
                } else {
                  if (isEscape && with[i + 1] == '\\') ++i;
                  result += with[i];
                }
              }
              copied = places[0].second;
              return occurrence == 0;
            });
  // Adds what follows the last replacement, which is the whole text when nothing was replaced.
  call.Answer(result.append(QStringView(text).mid(copied)).toStdString());
}

}  // namespace

static const EngineFunction functions[] = {
  { "ora_regexp_like", -1, Like },   { "ora_regexp_substr", -1, Substr },   { "ora_regexp_instr", -1, Instr },
  { "ora_regexp_count", -1, Count }, { "ora_regexp_replace", -1, Replace },
};

std::span<const EngineFunction> RegexFunctions() { return functions; }
