#define PCRE2_CODE_UNIT_WIDTH 16
#include "platform/files/regular_expression.h"

#include <pcre2.h>

#include "platform/freed.h"

static constexpr uint32_t kMatchLimit = 2'000'000, kHeapLimit = 50'000;  // steps; kilobytes

struct RegexCode {  // declared in the header
  std::unique_ptr<pcre2_code, Freed<pcre2_code_free>> Code;
};

static PCRE2_SPTR Units(const QString& text) { return reinterpret_cast<PCRE2_SPTR>(text.utf16()); }

static QString Reason(int code) {
  char16_t text[200];
  const int length = pcre2_get_error_message(code, reinterpret_cast<PCRE2_UCHAR*>(text), std::size(text));
  return QString(reinterpret_cast<const QChar*>(text), std::max(length, 0));
}

RegularExpression::RegularExpression(const QString& pattern, const QString& options) {
  uint32_t flags = PCRE2_UTF | PCRE2_UCP | PCRE2_NEVER_BACKSLASH_C;
  for (const QChar option : options.toLower()) {
    if (option == 'i') flags |= PCRE2_CASELESS;
    if (option == 'c') flags &= ~PCRE2_CASELESS;
    if (option == 'm') flags |= PCRE2_MULTILINE;
    if (option == 'n') flags |= PCRE2_DOTALL;
    if (option == 'x') flags |= PCRE2_EXTENDED;
  }
  int error = 0;
  PCRE2_SIZE place = 0;
  auto code = std::make_shared<RegexCode>();
  code->Code.reset(
      pcre2_compile(Units(pattern), static_cast<PCRE2_SIZE>(pattern.size()), flags, &error, &place, nullptr));
  if (!code->Code) throw Error(QString("Chybný regulární výraz na místě %1: %2").arg(place + 1).arg(Reason(error)));
  code_ = std::move(code);
}

// `checked`: the same text was matched before, so its characters need no second look.
static std::optional<RegexMatch> Match(const pcre2_code* code, const QString& text, int from, bool checked) {
  if (from < 0 || from > text.size()) return {};
  const std::unique_ptr<pcre2_match_data, Freed<pcre2_match_data_free>> data(
      pcre2_match_data_create_from_pattern(code, nullptr));
  const std::unique_ptr<pcre2_match_context, Freed<pcre2_match_context_free>> limits(
      pcre2_match_context_create(nullptr));
  pcre2_set_match_limit(limits.get(), kMatchLimit);
  pcre2_set_heap_limit(limits.get(), kHeapLimit);
  const int count = pcre2_match(code, Units(text), static_cast<PCRE2_SIZE>(text.size()), static_cast<PCRE2_SIZE>(from),
                                checked ? PCRE2_NO_UTF_CHECK : 0, data.get(), limits.get());
  if (count == PCRE2_ERROR_NOMATCH) return {};
  if (count < 0) throw Error("Text nelze porovnat s regulárním výrazem: " + Reason(count));
  const PCRE2_SIZE* places = pcre2_get_ovector_pointer(data.get());
  RegexMatch match;
  for (uint32_t i = 0; i < pcre2_get_ovector_count(data.get()); ++i) {
    const bool part = static_cast<int>(i) < count && places[2 * i] != PCRE2_UNSET;
    const auto start = static_cast<qsizetype>(places[2 * i]), end = static_cast<qsizetype>(places[2 * i + 1]);
    match.Groups << (part ? text.mid(start, std::max<qsizetype>(end - start, 0)) : QString());
    if (i == 0) match.Start = static_cast<int>(start), match.Length = static_cast<int>(match.Groups[0].size());
  }
  return match;
}

std::optional<RegexMatch> RegularExpression::Find(const QString& text, int from) const {
  return Match(code_->Code.get(), text, from, false);
}

bool RegularExpression::Matches(const QString& text) const { return Find(text).has_value(); }

std::vector<RegexMatch> RegularExpression::FindAll(const QString& text) const {
  std::vector<RegexMatch> found;
  int from = 0;
  while (auto match = Match(code_->Code.get(), text, from, from > 0)) {
    from = match->Start + match->Length;
    if (match->Length == 0) from += from < text.size() && text[from].isHighSurrogate() ? 2 : 1;
    found.push_back(std::move(*match));
  }
  return found;
}

QString RegularExpression::Group(const RegexMatch& match, const QString& name) const {
  const int number = pcre2_substring_number_from_name(code_->Code.get(), Units(name));
  return match.Groups.value(number);
}

QString RegularExpression::Replace(const QString& text, const QString& with) const {
  static const RegularExpression references(R"(\$(?:(\$)|(\d{1,2})|\{(\w+)\}))");
  const std::vector<RegexMatch> inserts = references.FindAll(with);
  QString result;
  int done = 0;
  for (const RegexMatch& match : FindAll(text)) {
    result += QStringView(text).mid(done, match.Start - done);
    int copied = 0;
    for (const RegexMatch& insert : inserts) {
      result += QStringView(with).mid(copied, insert.Start - copied);
      const bool byNumber = !insert.Groups[2].isNull();
      result += !insert.Groups[1].isNull() ? QString("$")
                : byNumber                 ? match.Groups.value(insert.Groups[2].toInt())
                                           : Group(match, insert.Groups[3]);
      copied = insert.Start + insert.Length;
    }
    result += QStringView(with).mid(copied);
    done = match.Start + match.Length;
  }
  return result += QStringView(text).mid(done);
}
