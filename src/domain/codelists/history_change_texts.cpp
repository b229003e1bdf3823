/*
 * Turns one change in the study history into a Czech phrase. DescribeHistoryChange first picks by
 * kind: kinds whose wording needs logic are answered in its switch, with StateText for the states,
 * and residence changes by two conditions after it. What is left goes to FromTable, which looks
 * the pair of letters up in ChangeTexts and fills the value into a pattern. Nothing is kept
 * between calls; names of codes come from GetCodeName.
 */
#include "domain/codelists/history_change_texts.h"

#include "domain/codelists/code_list_metadata.h"

namespace {
// Changes whose text holds the value once: "@" stands for it, "%" for its name in the code list.
struct ChangeText {
  char Kind, SubKind;
  const char* Text;
  // Stays empty for patterns without "%", as only that sign leads to a lookup.
  const char* Table = "";
};
}  // namespace

// Each pair of letters stands here once, because FromTable stops at the first match. A row whose
// kind has its own case in DescribeHistoryChange would not be reached. QString reads these
// literals as UTF-8, so the file has to stay in that encoding.
static constexpr ChangeText ChangeTexts[] = {
  { 'E', '+', "@ Nová zkouška " },
  { 'E', '-', "@ Vymazána zkouška " },
  { 'E', '3', "zápis splněné zkoušky z: @" },
  { 'E', 'B', "@ Změna bodů " },
  { 'E', 'U', "@ Změna uznání " },
  { 'E', 'Z', "@ Změna-původní výsledek " },
  { 'M', 'F', "FST: %", "FST" },
  { 'M', 'G', "DSP: @" },
  { 'M', 'J', "jazyk výuky: %", "JAZYKST" },
  { 'M', 'K', "fakulta: %", "FAK" },
  { 'M', 'M', "místo výuky: %", "OBEC" },
  { 'M', 'N', "financ.: %", "FINANCE" },
  { 'M', 'O', "obor: @" },
  { 'M', 'P', "stud.program: @" },
  { 'M', 'Q', "kval.obč.: %", "OBCQ" },
  { 'M', 'S', "stát: @-%", "ZEM" },
  { 'N', 'D', "bývalý druh studia: %", "DRUH" },
  { 'N', 'F', "bývalá FST: %", "FST" },
  { 'N', 'G', "DSP: @" },
  { 'N', 'J', "bývalý jazyk výuky: %", "JAZYKST" },
  { 'N', 'K', "bývalá fakulta: %", "FAK" },
  { 'N', 'M', "bývalé místo výuky: %", "OBEC" },
  { 'N', 'N', "bývalé financ.: %", "FINANCE" },
  { 'N', 'O', "bývalý obor: @" },
  { 'N', 'P', "bývalý stud.program: @" },
  { 'N', 'Q', "bývalý kval.obč.: %", "OBCQ" },
  { 'N', 'R', "bývalé rodné číslo: @" },
  { 'N', 'S', "bývalý stát: @-%", "ZEM" },
  { 'N', 'X', "bývalé rodné číslo: @" },
  { 'N', 'Z', "bývalý zápis do st.programu: @" },
  { 'U', 'K', "bývalý konzultant: %", "ZAM" },
  { 'U', 'S', "bývalý školitel: %", "ZAM" },
  { 'Z', 'K', "změna okresu z: @ (%)", "KROK" },
  { 'Z', 'R', "změna referenta z: @ (%)", "REFERENT" },
  { 'Z', 'U', "změna banky z: @ (%)", "BANKA" },
};

// Goes through the pattern, not through the result, so an "@" or "%" inside the value is copied as
// it is. With 'Z', 'K' and the value 3702 the text is "změna okresu z: 3702 (", the name of 3702
// in KROK, and ")".
static QString FromTable(QChar kind, QChar subKind, const QString& value) {
  for (const ChangeText& change : ChangeTexts) {
    if (kind != change.Kind || subKind != change.SubKind) continue;
    QString text;
    for (const QChar c : QString(change.Text))
      text += c == '@' ? value : c == '%' ? GetCodeName(change.Table, value) : QString(c);
    return text;
  }
  return {};
}

static QString StateText(QChar state, const QString& stateCode, const QString& value) {
  const QString name = "STAV: " + GetCodeName("STAV", stateCode);
  switch (state.unicode()) {
    case 'A':
      return name + " " + GetCodeName("CVYSL", value);
    case 'P':
      return value.isEmpty() ? name : name + " - " + GetCodeName("PSTAV", value);
    case 'V': {
      // The value is a code and a country divided by a star: "12*CZE" gives star = 2, the code
      // "12" for STAZ and the country "CZE". Without a star no country is added.
      const int star = int(value.indexOf('*'));
      const QString country = star < 0 ? QString() : value.mid(star + 1, 3);
      return name + " " + GetCodeName("STAZ", value.left(std::max(star, 0))) +
             (country.isEmpty() ? "" : ", stát: " + country);
    }
    case 'Z':
      return name + " " + GetCodeName("ZSTAV", value);
    default:
      return value.isEmpty() ? name : name + " do: " + value;
  }
}

QString DescribeHistoryChange(QChar kind, QChar subKind, const QString& value) {
  // A null QChar would make a string of one character, so it is turned into an empty one here; the
  // 'P' case tests it with isEmpty.
  const QString code = subKind.isNull() ? QString() : QString(subKind);
  switch (kind.unicode()) {
    case '*':
      return "poznámka";
    case 'A':
      return "stř.škola, přij.řízení";
    case 'D':
      return subKind == 'L' || subKind == '2' ? "datum zápisu letní semestr" : "datum zápisu";
    case 'I':
      return "bylo ISP " + GetCodeName("ISP", code) + (value.isEmpty() ? "" : " do: " + value);
    case 'J':
      return "pojištění:  " + code + "  " + value;
    case 'K':
      // The sign only chooses the words and stays in the text: "-500" becomes "platba (povinnost):
      // -500".
      return (value.startsWith('-') ? "platba (povinnost): " : "platba (zaplaceno): ") + value;
    case 'P':
      return (value.isEmpty() ? "" : "průměr: " + value + " ") +
             (code.isEmpty() ? "" : GetCodeName("SPLNIL", code) + "   ");
    case 'R':
      return "Odebráno: " + GetCodeName("PTYP", code).left(15) + " " + value;
    case 'S':
      return StateText(subKind, code, value);
  }
  // Kinds 'M' and 'N' have no case above and arrive here. Sub-kind 'T' needs a whole sentence
  // chosen by the value, which a pattern in ChangeTexts cannot do.
  if (subKind == 'T' && kind == 'M') return value == "A" ? "měl trvalý pobyt v ČR" : "neměl trvalý pobyt v ČR";
  if (subKind == 'T' && kind == 'N')
    return value == "A" ? "bylo: měl trvalý pobyt v ČR" : "bylo: neměl trvalý pobyt v ČR";
  return FromTable(kind, subKind, value);
}
