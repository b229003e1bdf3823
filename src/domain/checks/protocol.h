// What a check writes, in Czech and in English side by side, and the letters in which it ends. Every check of
// obligations and of enrolment uses them.
#pragma once
#include "common/text/wording.h"

struct Protocol {
  QStringList Czech = {}, English = {};  // the two may differ in length

  void Add(const Wording& line = {});  // a line without an English text stands in Czech in both lists
  void Add(const Protocol& lines);
  void AddRule(QChar character, int length);
  void AddRule(QChar character, const Wording& heading);  // as long as the heading is in each language
};

// The letters of the code list SPLNIL, worst first: N not fulfilled, O fulfilled for repetition, D fulfilled with the
// least number of credits, S fulfilled, and "-" for nothing checked. Returns the worse one; an unknown letter is as bad
// as N.
QChar CombineCheckResult(QChar old, QChar fresh);

Wording CodeWording(const QString& table, const QString& code);  // the name of a code in both languages
Wording VerdictWording(QChar verdict, bool creditWording);       // creditWording: D reads as the least of credits
Wording RequiredCreditsLine(const Wording& verdict, int credits);
void AddVerdictBlock(Protocol& lines, QChar verdict, bool creditWording = false);  // closes the lines of one item

QString MomentText(const QDateTime& moment);      // the date, and the time unless it is midnight
QString FulfilmentText(const QDateTime& moment);  // the same, or question marks for a date that is not known
