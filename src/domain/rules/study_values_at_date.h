// What held for a study on some day of its past: its state, year, form, financing and the like, from the history of its
// changes. Also the deadlines of the supervised written paper of the state examination, which interruptions extend.
#pragma once

enum class StudyValue {
  Form,
  Financing,
  Step,
  State,
  Stay,
  Kind,
  IndividualPlan,
  YearOfStudy,
  SameYearAsYearBefore
};                                                                           // "1" or "0"; an interrupted study is "0"
QString GetStudyValueAtDate(int study, StudyValue what, const QDate& date);  // "" when there was none; throws DbError

enum class YearOfStudyFact {
  TwoYearsPlain,  // "D": took two academic years or more, neither repeated nor spread
                  // "Is" now, "Ih" in the past; a text with "Chyba:" when the year's limits are not known.
  IndividualPlan,
  Repeated,  // the last academic year in which it was repeated
  Spread
};                                                                             // "R"
QString GetYearOfStudyInfo(int study, YearOfStudyFact what, int yearOfStudy);  // "" = no; throws DbError

bool WasStudyActiveInMonth(int study, int month, int year);  // by its present state
// Those of the months, "202612", at whose end the study had not begun, or was, is or will be interrupted or over.
// Throws DbError.
QStringList MonthsWithoutStudy(int study, const QStringList& months);

// Of the year after, moved by a month; null with an error.
QDate GetAcademicYearEnd(const QString& faculty, int year, QString& error);
QDate ShiftOneMonth(const QDate& date);  // the end of September moves to the end of October

// The deadline later by the days since periodFrom on which the study was, is or will be interrupted. Throws DbError.
QDate ExtendByInterruptions(int study, const QDate& periodFrom, const QDate& deadline);

struct FourthYearEntry {
  int Year = 0;  // academic year; 0 = not yet
  QDate Date = {};
  QString Error = {};
};
FourthYearEntry GetFourthYearEntry(int study);
