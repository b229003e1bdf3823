// What the two halves of a decision's justification share: the facts, their wording and what follows from them. For
// decision_statements and exam_statements only.
#pragma once
#include "domain/letters/admission/decision_statements.h"
#include "domain/letters/engine/letter_wording.h"

struct TParamsF;

struct StatementWords {
  StatementWords(const DecisionFacts& facts, bool english);

  const DecisionFacts Facts;
  const bool English;
  const TParamsF& Faculty;
  LetterWording Text;

  bool At(const QString& facultySetting) const;
  bool ResultIs(const QStringList& codes) const { return codes.contains(Facts.Result); }
  QString In(const Wording& text) const { return text.In(English ? Language::English : Language::Czech); }
  QString Points(const QString& number) const;  // with their word; empty stays empty
  QString RankedSubjects() const;               // of the faculty that adds up ranks; else empty
  bool HasSeveralPercentiles() const;
};

// The sentences on the conditions of the examination and on the applicant's results, without their last full stops.
QStringList ExamStatements(const StatementWords& words);
