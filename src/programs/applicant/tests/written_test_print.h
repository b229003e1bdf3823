// A written test on paper, question by question beside its key: control sheets for a person who checks the marking, and
// the protocol of an applicant. Both are drawn on the open output.
#pragma once
#include "domain/letters/admission/points_protocol.h"

class Dataset;

struct PrintedTest {
  QString Number = {}, Online = {};  // " - online" or nothing
  QChar Layout = 'M';                // A, B, E, P, or any other letter for the masters' test
  QChar Choice = {};                 // F physics, M mathematics
  TestRows Rows = {};                // the numbers of the questions stand in place of the key
};
std::optional<PrintedTest> TestOfApplication(Dataset& application);  // a row of NUCHA; none: it has no test number
PrintedTest TestOfKey(const QString& keyNumber);                     // the key itself

void PrintTestSheets(const PrintedTest& test);  // from the top of the current page, a page for each subject

struct ProtocolSignature {
  QString Year = {};  // "2027/2028"
  QString Date = {}, Name = {}, Function = {};
};
void PrintTestProtocol(Dataset& application, const PrintedTest& test, const ProtocolSignature& signature);
