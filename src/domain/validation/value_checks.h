// Checks of numbers, choices, characters and codes. Nearly every window that saves something uses them.
#pragma once
#include "common/sql/row_helpers.h"
#include "domain/validation/checked_item.h"

// Of a value in a condition of a filter, by the kind of its field: E stages, K departments, N digits, O fields of the
// register, P small groups (valid in the parameter's year), R years, S teachers, U institutes; others pass.
bool ValidateByFieldKind(TControl& control, QChar kind, const QString& parameter = {});

// Numbers
bool CheckDigits(const CheckedItem& item, bool allowMinus = false);
bool CheckIntRange(const CheckedItem& item, int min, int max, const QString& suffix = {});  // digits only
bool CheckIntValueRange(const CheckedItem& item, int min, int max);                         // also below zero
// The second is not smaller.
bool CheckIntOrder(const CheckedItem& first, const CheckedItem& second, bool quoteLabels = false);
bool CheckRealNumber(const CheckedItem& item);
struct RealLimits {
  double Min = 0, Max = 0;
  QString Suffix = {};
};
bool CheckRealRange(const CheckedItem& item, const RealLimits& limits);

// Questions about a value; "Ne" leads to the control
bool ConfirmEditValue(TControl& edit, const QString& question);
inline bool ConfirmComboValue(TControl& combo, const QString& question) { return Ask({ combo }, question); }
inline bool ConfirmButtonAction(TControl& button, const QString& question) { return Ask({ button }, question); }

// Choices and filled items
bool CheckComboSelected(TList& combo, const QString& label, bool showErrors = true);
bool CheckItemSelected(TList& list, const QString& value, const QString& label);
inline bool CheckRadioGroupSelected(TList& group, const QString& label) { return CheckComboSelected(group, label); }
bool CheckFilled(TControl& control, const QString& label, bool showErrors = true);
inline bool CheckTextFilled(TControl& control, const QString& label) { return CheckFilled(control, label); }
bool CheckEmptyEdit(TControl& edit, const QString& label);

// Characters
struct Chars {
  enum {
    Ascii = 1,
    Digits = 2,
    Czech = 4,
    Separators = 8,  // - . and the blank
    Latin = 16,      // of other languages
    NameMarks = 32,
    AddressMarks = 64
  };
};
bool CheckEditChars(const CheckedItem& item, int allowed, const QString& extra = {});  // Chars::Ascii | Chars::Czech
bool CheckChars(const QString& text, bool required, const QString& label, int allowed, const QString& extra = {});
bool CheckDigitChars(TControl& control, const QString& label);

// Uniqueness
struct UniqueValue {
  QString Table = {}, Column = {};
  Where Others = {};  // leaves out the record itself
};
bool CheckUniqueValue(const CheckedItem& item, const UniqueValue& value);
// expected: 1 when the study has it already.
bool CheckDiplomaNumberUnique(const QString& number, int expected, bool exact);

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
// The faculty that this edit holds.
bool CheckCodeEdit(const CheckedItem& item, CodeSource source, TControl* facultyEdit);
bool CheckIcoCode(const CheckedItem& item);  // of schools; filled up to nine digits

struct SubjectExaminations {  // a letter for each semester
  TControl* FacultyEdit = nullptr;
  TControl* Focus = nullptr;  // when the letters do not agree with the subject
  int Semesters = 1;
  bool SecondSemesterFilled = false;
  bool Combination = false;
};
bool CheckExaminationCode(const CheckedItem& item, const SubjectExaminations& subject);

// Subjects that the role may see; groups as in MakeSubjectCondition, "*" = also those that it may not see. A failed
// statement ends the action.
bool CheckCourseCode(const CheckedItem& item, QChar group, int year);
bool CourseExists(const QString& code, QChar group, int year, bool required = true);
bool SubjectValidInYear(const QString& code, int year);
// Groups written in place of a subject.
bool FeSkupinaExists(const QString& code);  // "12": of subjects
bool SzSkupExists(const QString& code);     // "-12": of the state examination
bool FeKredityExists(const QString& code);  // "=12": of credits, with a language
