/*
 * Puts Czech words in the right case and gender into texts that hold placeholders such as
 * "#UCH2#". The text of a standard reason is fetched from the code list and goes through the same
 * replacement as a text handed in directly; the genders of the dean, the head and the applicant
 * decide the forms.
 */
#include "domain/appeals/appeal_reason_texts.h"

#include <QRegularExpression>

#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/czech_wording.h"
#include "platform/one_of.h"

QString ExpandPartyWords(const QString& text, const PartyGenders& genders) {
  // The family of words, and whose gender it follows. "DRI" has no word, and stays for the writer to replace.
  const QHash<QString, std::pair<int, QChar>> words{
    { "DEK", { 90, genders.Dean } },      { "JED", { 60, genders.Dean } },      { "JER", { 60, genders.Head } },
    { "REK", { 100, genders.Head } },     { "STU", { 10, genders.Applicant } }, { "ONB", { 50, genders.Applicant } },
    { "JEH", { 60, genders.Applicant } }, { "ONS", { 70, genders.Applicant } }, { "UCH", { 0, genders.Applicant } },
  };
  static const QRegularExpression placeholder("#(DEK|JED|JEH|JER|ONB|ONS|REK|STU|UCH)([0-8])#",
                                              QRegularExpression::CaseInsensitiveOption);
  QString expanded;
  qsizetype done = 0;
  for (const QRegularExpressionMatch& found : placeholder.globalMatch(text)) {
    const auto [family, gender] = words[found.captured(1).toUpper()];
    const int digit = found.captured(2).toInt();  // 0 and 8 are the endings of verbs, the others cases
    expanded += text.mid(done, found.capturedStart() - done);
    // "#DEK3#" asks for code 90 + 3 = 93, while "#DEK8#" asks for 8 alone, since verb endings do
    // not depend on the family; the family then supplies only the gender.
    expanded += DeclinePersonWord({ .Code = digit % 8 == 0 ? digit : family + digit,
                                    .Gender = gender,
                                    .KeepCapital = IsOneOf(found.captured(1), "DRU") });
    done = found.capturedEnd();
  }
  return expanded + text.mid(done);
}

QString ExpandAppealReasonText(const QString& reason, const PartyGenders& genders) {
  return ExpandPartyWords(GetCodeListColumn("UODVDUVODY", reason, "TEXT"), genders);
}
