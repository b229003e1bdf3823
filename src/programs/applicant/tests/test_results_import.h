// "Načtení odpovědí ze souboru...": stores the answer sheets of written tests and writes their numbers into the
// applications of those who wrote them.
#pragma once
#include "common/text/data_lines.h"
#include "programs/applicant/tests/answer_key_import.h"

struct SheetImport {
  bool Overwrites = false;  // sheets that are stored already; else they are passed over
  std::function<QChar(const TestWithChoice& test)> AskChoice = AskPhysicsOrMathematics;
  QStringList* Notes = nullptr;  // takes from whom a sheet was taken away
};
// In one transaction. False: the sheet was passed over. Throws why the line cannot be taken.
bool TakeAnswerSheet(const DataLine& line, const SheetImport& import);
