#include "domain/documents/output/letter_finishing.h"

#include "shell/not_built_yet.h"

LetterEnd ImportDecisionPdfs(MyInfoPDF&, const FinishedLetter&, LetterRunAnswers&) { NotBuiltYet("Písemnosti"); }
int FindUnsentStoredDocument(const QString&, const QString&) { NotBuiltYet("Písemnosti"); }
bool IsDocumentAlreadySent(const FinishedLetter&, bool&) { NotBuiltYet("Písemnosti"); }
