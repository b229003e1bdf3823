// The window for lines that the user is to read: the errors and remarks that checks and batches leave, the protocol of
// a check of obligations, the findings of an enrolment, and the check of a numbered column.
#pragma once
#include "domain/checks/small_groups.h"

struct ErrorLines {
  QStringList Lines = {};
  QString Caption = {};
};
void ShowErrorLines(const ErrorLines& list);  // nothing for an empty one
void ShowLastCheckResult(const QStringList& lines);

struct CheckProtocol {
  QStringList Lines = {};
  QString Caption = {};
  QStringList CheckedSubjects = {};  // among which the user may have a small group shown
  SmallGroupReport Groups = {};
};
void ShowCheckProtocol(const CheckProtocol& protocol);

enum class EnrolmentAnswer { WithErrors, WithoutErrors, Correct, None };
struct EnrolmentQuestion {
  QStringList Errors = {}, Remarks = {};
  bool OfferWithoutErrors = false;
};
EnrolmentAnswer AskEnrolWithErrors(const EnrolmentQuestion& question);

struct NumberedColumn {  // all three are written by the program
  QString Table = {}, Column = {};
  QString Condition = {};  // prepared SQL; empty = all rows
};
void ShowNumberRangeCheck(const NumberedColumn& column);  // which numbers of a range are missing or repeated
