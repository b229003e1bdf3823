// When the standard and the longest length of a study end. Saves of studies, graduation, rewards, scholarships and the
// checks of obligations ask here.
#pragma once

class Dataset;

struct StandardLengthQuery {
  bool AddYear = false;                   // one year more is allowed
  QString Length = {};                    // "35" = three and a half years; empty = that of the study's field
  QString OldState = {}, OldReason = {};  // while the row is being edited: as they are stored
  QStringList* Errors = nullptr;          // takes the messages; null = they are shown
};
struct StandardLength {
  bool Known = false;
  QString Length = {};
  QDate End = {};  // when the length is not known: the day that it would be counted from
};
StandardLength ComputeStandardLengthEnd(Dataset& study, const StandardLengthQuery& query = {});
void AdjustStandardLengthEnd(const QString& kind, int& day, int& month);  // of studies that began before 2017

// Does it end after the day? False when it is not known.
bool IsWithinStandardLength(Dataset& study, const QDate& date, const StandardLengthQuery& query = {});
bool IsWithinStandardLength(int study, const QDate& date, const StandardLengthQuery& query = {});

struct FieldLengths {  // as the parameters of the field keep them
  QString MaxYear = {}, Length = {}, MaxLength = {};
};
struct FieldKeys {
  QString Faculty = {}, Kind = {}, Form = {}, Field = {};
};
std::optional<FieldLengths> ReadFieldLengthParams(int fieldParams);               // none also after an error
std::optional<FieldLengths> ReadFieldLengthParamsByKeys(const FieldKeys& field);  // throws DbError
std::optional<int> GetFieldMaxLength(int fieldParams);  // standard length in tenths of a year; -1 = not filled in

struct MaxStudyLength {
  QDate End = {};  // null: the field has no longest length, or the study no beginning
  QString MaxYear = {}, Length = {};
  bool Failed = false;  // the user has been told
};
MaxStudyLength GetMaxStudyLength(int study);
QDate GetMaxStudyDate(int study);

struct MaxLengthCheck {
  int Study = 0;
  QDate AtDate = {};  // null = today
  QDate StateEnd = {};
  QStringList* Errors = nullptr;  // takes the message; null = it is shown
};
bool CheckMaxStudyLength(const MaxLengthCheck& check);  // false: it is or will be exceeded, or could not be read
