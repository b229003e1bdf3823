// What hangs on a decision (scholarships, requests), and small answers about documents and the records behind them.
// Letters, the documents window and dispatch share them.
#pragma once
#include "common/sql/row_helpers.h"

// The decision is named by its delivery row or, when that is empty, by its own key. A decision without a letter clears
// the links.
void LinkScholarshipsToDecision(const QString& study, const QString& deliveryId, const QString& decisionId);
// The letter of a doctoral decision is cancelled or gone. Proposals that are not paid yet go to the newest decision of
// the year that still has a letter, or with this one. Returns how many went.
struct LostDecision {
  QString Study = {}, Year = {};
  int Letter = 0;
};
int ReleaseProposals(const LostDecision& decision);
// Requests no longer point to these delivery rows, when the type is that of a decision.
void UnlinkDecisionFromRequests(const QString& documentType, const Where& deliveries);

QString NezpKindCode(const QString& documentType);
struct StudyStateQuestion {
  QString Study = {}, State = {}, SubState = {};
  QString KnownState = {}, KnownSubState = {};  // with both, or without a study, the database is not asked
};
bool HasStudyState(const StudyStateQuestion& question);
bool OpenPersonRow(int ident, const QString& table, Query& row);  // false after a message
QString PickTableHavingIdent(const QString& first, const QString& second, const QString& ident);
// Widens a condition on the program of document types; it begins with " or " or is empty. Kind: the agenda's by
// default.
QString ProgramFilterExtra(QChar kind = {}, const QString& alias = {});
QString ExtractStipId(const QString& text);  // the digits behind "STIPID"
QString KeepDigitsAndBars(const QString& text);
