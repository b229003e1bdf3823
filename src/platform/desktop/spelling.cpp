#include "platform/desktop/spelling.h"

#include "platform/desktop/processes.h"
#include "platform/files/regular_expression.h"

// Words are sent one a line, each once: so an answer belongs to its word without any counting of places.
std::vector<Misspelling> CheckSpelling(const QString& text, const QString& dictionary) {
  // Without marks such as <NL> and </B>, and without numbers with letters.
  static const RegularExpression words(R"((?<![\p{L}\p{N}<])(?<!</)\p{L}+(?![\p{L}\p{N}]))");
  const std::vector<RegexMatch> found = words.FindAll(text);
  QStringList asked;
  for (const RegexMatch& match : found) asked << match.Groups[0];
  asked.removeDuplicates();
  if (asked.isEmpty()) return {};

  const ProgramResult result = RunProgram({ .Program = "hunspell",
                                            .Arguments = { "-a", "-i", "UTF-8", "-d", dictionary },
                                            .Input = ('^' + asked.join("\n^") + '\n').toUtf8() });
  if (result.ExitCode != 0) throw Error("Slovník " + dictionary + " pro kontrolu pravopisu není nainstalovaný.");
  // An answer: "*" and the like for a known word, "& word count place: suggestion, suggestion", "# word place"; then an
  // empty line.
  const QStringList answers = QString::fromUtf8(result.Output).section('\n', 1).split("\n\n");
  QHash<QString, QStringList> wrong;
  for (qsizetype i = 0; i < asked.size() && i < answers.size(); ++i) {
    const QString answer = answers[i].trimmed();
    if (answer.startsWith('&')) wrong[asked[i]] = answer.section(": ", 1).split(", ");
    if (answer.startsWith('#')) wrong[asked[i]] = {};
  }
  std::vector<Misspelling> misspellings;
  for (const RegexMatch& match : found) {
    const auto entry = wrong.constFind(match.Groups[0]);
    if (entry != wrong.constEnd()) misspellings.push_back({ match.Start, match.Length, match.Groups[0], *entry });
  }
  return misspellings;
}
