#include "domain/documents/delivery/decision_links.h"

#include "shell/not_built_yet.h"

void LinkScholarshipsToDecision(const QString&, const QString&, const QString&) { NotBuiltYet("Písemnosti"); }
void UnlinkDecisionFromRequests(const QString&, const Where&) { NotBuiltYet("Písemnosti"); }
QString NezpKindCode(const QString&) { NotBuiltYet("Písemnosti"); }
bool HasStudyState(const StudyStateQuestion&) { NotBuiltYet("Písemnosti"); }
bool OpenPersonRow(int, const QString&, Query&) { NotBuiltYet("Písemnosti"); }
QString PickTableHavingIdent(const QString&, const QString&, const QString&) { NotBuiltYet("Písemnosti"); }
QString ProgramFilterExtra(QChar, const QString&) { NotBuiltYet("Písemnosti"); }
QString ExtractStipId(const QString&) { NotBuiltYet("Písemnosti"); }
QString KeepDigitsAndBars(const QString&) { NotBuiltYet("Písemnosti"); }
