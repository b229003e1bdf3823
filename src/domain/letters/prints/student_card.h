// A student's identity card, printed on the card printer from the window of photographs.
#pragma once
#include <QImage>

struct StudentCard {
  QImage Photo = {};
  QString CardCode = {}, BirthNumber = {};
  QString IssueSign = {};  // the letter of the issue, and S for a Czech citizen or R
  QString FirstName = {}, Surname = {}, ThirdLine = {};
};
// The first card makes the current printer the card printer, so the caller lets the user choose it while
// CardPrinterIndex is negative. Throws Error without a photograph, and when the printer fails.
void PrintStudentCard(const StudentCard& card);
void DrawStudentCard(const StudentCard& card);  // on the open page, whatever its size
