// Statements and tables of the menu "Tisky" that are computed from many studies at once.
#pragma once
struct YearAndSemester;

// A row for each listed study: its result in each subject, and the credits that they brought.
QString ExamOverviewSql(const YearAndSemester& term, const QStringList& subjects);

// Languages studied and studies without a degree, as of 31 October of the year, for the ministry's form V 11-01.
QString StatementV11Sql(int year);

struct SelfPayersTable {
  int FirstYear = 0, LastYear = 0;  // 0 = the faculty has no such fee
  QStringList Lines = {};
};
// What each self-payer owes or has overpaid in each year. His payments go to his oldest fees first.
SelfPayersTable MakeSelfPayersTable(const QString& faculty);
