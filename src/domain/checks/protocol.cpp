/*
 * Builds the two language lists of a protocol and the wordings that go into them, and ranks the
 * verdict letters. Lines go to both lists together, while rules under a heading are measured in
 * each language separately.
 */
#include "domain/checks/protocol.h"

#include "domain/codelists/code_list_metadata.h"

void Protocol::Add(const Wording& line) {
  Czech << line.Czech;
  English << line.In(Language::English);
}

void Protocol::Add(const Protocol& lines) {
  Czech += lines.Czech;
  English += lines.English;
}

void Protocol::AddRule(QChar character, int length) { Add(Wording{ QString(length, character) }); }

void Protocol::AddRule(QChar character, const Wording& heading) {
  Czech << QString(heading.Czech.size(), character);
  English << QString(heading.In(Language::English).size(), character);
}

QChar CombineCheckResult(QChar old, QChar fresh) {
  // The place in the string is the rank: N 0, O 1, D 2, S 3, "-" 4. S with D gives D, and "-" with
  // S gives S. An unknown letter is found at -1 and raised to 0; it is returned as it is, not as
  // N. On a tie the old letter stays.
  const auto rank = [](QChar letter) { return std::max<qsizetype>(0, QStringView(u"NODS-").indexOf(letter)); };
  return rank(fresh) < rank(old) ? fresh : old;
}

Wording CodeWording(const QString& table, const QString& code) {
  return { GetCodeName(table, code), GetCodeNameEn(table, code) };
}

Wording VerdictWording(QChar verdict, bool creditWording) {
  if (verdict != 'D' || !creditWording) return CodeWording("SPLNIL", verdict);
  return { "SPLNIL s alespoň minimálním počtem kreditů", "FULFILLED at least with the minimum number of credits" };
}

Wording RequiredCreditsLine(const Wording& verdict, int credits) {
  return Wording{ "Požadovaný počet pro \"%1\": %2", "Required number for the result \"%1\": %2" }.Arg(verdict,
                                                                                                       credits);
}

void AddVerdictBlock(Protocol& lines, QChar verdict, bool creditWording) {
  Wording name = VerdictWording(verdict, creditWording);
  // The credit wording keeps its own mix of capitals and small letters; all other names are put in
  // capitals.
  if (verdict != 'D' || !creditWording) name = { name.Czech.toUpper(), name.English.toUpper() };
  lines.AddRule('=', 49);
  lines.Add(Wording{ "Výsledek: \"%1\"", "Result: \"%1\"" }.Arg(name));
  lines.Add();
}

QString MomentText(const QDateTime& moment) {
  return moment.toString(moment.time() == QTime(0, 0) ? u"dd.MM.yyyy" : u"dd.MM.yyyy HH:mm:ss");
}

QString FulfilmentText(const QDateTime& moment) { return moment.isValid() ? MomentText(moment) : "??.??.????"; }
