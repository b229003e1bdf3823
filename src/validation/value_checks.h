// Checks of numbers, choices, characters and codes. Nearly every window that saves something uses them.
#pragma once
#include "common/row_helpers.h"
#include "validation/checked_item.h"

// Of the values of filter conditions, by the kind of their field: E stages, K departments, N digits, O fields of the
// register, P small groups, R years, S teachers, U institutes.
bool ValidateByFieldKind(TControl& control, QChar kind, const QString& parameter = {});

// Numbers
bool CheckDigits(const CheckedItem& item, bool allowMinus = false);
bool CheckIntRange(const CheckedItem& item, const QString& min, const QString& max, const QString& suffix = {});  // of any length
bool CheckIntValueRange(const CheckedItem& item, int min, int max);
bool CheckIntOrder(const CheckedItem& first, const CheckedItem& second, bool quoteLabels = false);  // the second is not smaller
bool CheckRealNumber(const CheckedItem& item);
struct RealLimits {
  double Min = 0, Max = 0;
  QString Suffix = {};
};
bool CheckRealRange(const CheckedItem& item, const RealLimits& limits);

// Questions; "Ne" leads to the control
bool ConfirmEditValue(TControl& edit, const QString& question);
bool ConfirmComboValue(TComboBox& combo, const QString& question);
bool ConfirmButtonAction(TControl& button, const QString& question);

// Choices and filled items
bool CheckComboSelected(TList& combo, const QString& label, bool showErrors = true);
bool CheckItemSelected(TList& list, const QString& value, const QString& label);
bool CheckRadioGroupSelected(TDBRadioGroup& group, const QString& label);
bool CheckFilled(TControl& control, const QString& label, bool showErrors = true);
bool CheckTextFilled(TControl& control, const QString& label);
bool CheckEmptyEdit(TControl& edit, const QString& label);

// Characters
struct Chars {
  enum { Ascii = 1,
         Digits = 2,
         Czech = 4,
         Separators = 8,  // - . and the blank
         Latin = 16,
         NameMarks = 32,
         AddressMarks = 64 };
};
bool CheckEditChars(const CheckedItem& item, int sets, const QString& extra = {});  // Chars::Ascii | Chars::Czech
QString FindWrongChars(const QString& text, int sets, const QString& extra = {});   // the last wrong one; "" = none
bool CheckChars(const QString& text, const QString& label, int sets, const QString& extra = {}, bool required = false);
bool CheckDigitChars(TControl& control, const QString& label);

// Uniqueness
struct UniqueCheck {
  QString Table = {}, Column = {};
  Where Condition = {};  // leaves out the record itself
};
bool CheckUniqueValue(const CheckedItem& item, const UniqueCheck& check);
bool CheckDiplomaNumberUnique(const QString& number, int expected, bool exact);  // expected: 1 when the study already has it

struct StatementStart {
  QString FirstLine = {};  // trimmed, in upper case
  QString Prefix = {};     // heads the message
  int LineCount = 1;
  bool MayBeUnfinished = false;  // the word SELECT alone will do, as in a new query
};
bool CheckSqlStatementStart(const StatementStart& statement);  // does a saved statement begin as a query?

// Codes
struct CodeSource {
  QString Table = {};              // code list
  QString Faculty = {};            // codes of this faculty and those of all; empty = any
  TControl* OtherFocus = nullptr;  // gets the focus when the edit is hidden
};
bool CheckCode(const CheckedItem& item, const CodeSource& source);
bool CheckCodeEdit(const CheckedItem& item, CodeSource source, TControl* facultyEdit);  // the faculty that this edit holds
bool CheckIcoCode(const CheckedItem& item);                                             // of schools; filled up to nine digits

struct SubjectExaminations {  // the code has a letter for each semester
  TControl* FacultyEdit = nullptr;
  TControl* Focus = nullptr;  // gets the focus when the code does not agree with the subject
  int Semesters = 1;
  bool SecondSemesterFilled = false;
  bool Combination = false;
};
bool CheckExaminationCode(const CheckedItem& item, const SubjectExaminations& subject);

// Subjects that the role may see; for the group letters see MakeSubjectCondition, "*" = also those it may not see.
bool CheckCourseCode(const CheckedItem& item, QChar group, int year);
bool CourseExists(const QString& code, QChar group, int year, bool required = true);
bool SubjectValidInYear(const QString& code, int year);
bool FeSkupinaExists(const QString& code);  // "12": a group of subjects
bool SzSkupExists(const QString& code);     // "-12": a group of the state examination
bool FeKredityExists(const QString& code);  // "=12": a group of credits with a language
