// The appeal of an application at the rectorate: the row of UPREZKUM for the application's year that has not been
// cancelled. A unique index allows one. Whoever needs an appeal's data reads it here.
#pragma once
#include "common/sql/statements.h"

// Of a current or archived application. Empty when it has no valid appeal.
QueryRows ValidAppeal(const QString& application);
void OpenValidAppeal(Query& appeal, const QString& application);  // the same row, to be edited

// Applicants' letters on an appeal are addressed as its record says: all that the appeals program sends, and the
// decision on the appeal from whichever program the rectorate dispatches it.
bool IsLetterOnAppeal(const QString& documentType);

// With these letters begin the columns of the address for letters on the appeal: "UPM" is the representative's own.
QString AppealAddressColumns(Dataset& appeal);

// Whoever moves after the hand-over gets the decision at his new address. These are the appeals of a person's
// applications that have the address which the application gives; what was entered for the decision alone stays.
class AppealsAtOwnAddress {
 public:
  explicit AppealsAtOwnAddress(const QVariant& person);  // before the person or the application is stored
  void Follow() const;                                   // after it, in the same transaction

 private:
  QStringList appeals_;
};

// The same for addresses told on the web, and for an earlier day of receipt that the faculty has put right.
void FollowCorrectedApplications();

// Why its result is not taken back: the rectorate's decision has left the house, the applicant studies only because of
// it, or the faculty has decided anew after an annulment. Empty = it may change.
QString WhyAppealStands(const QString& application);

// When the applicant first appealed. A faulty appeal and the one that was to mend it are two requests: he has appealed
// as long as one of them is left. One that was stopped before he appealed again is over. Null = all were premature or
// cancelled.
QDate FirstAppealed(const QString& application);

// Who is called to mend his appeal may simply send another one, which then runs in its place. A condition on the former
// one, a row of UZADOSTI.
QString MendedByAnother(const QString& request);

// The faculty has stopped the appeal or granted it, as its newest request or a resolution that was sent since says, so
// the rectorate does not get it. A condition on the key of an application, as the statement names it.
QString EndedAtFaculty(const QString& application);
bool HasEndedAtFaculty(const QString& application);

// Whoever appealed before the dean decided may have been admitted: nobody decides on such an appeal. A condition on the
// application's row.
QString AdmittedByDean();

// The newest appeal came after a resolution that stopped the admission, which advises it. There is no decision of the
// dean then, and the rectorate gets the papers outside the program.
QString AppealsAgainstStop(const QString& application);
bool IsAppealAgainstStop(const QString& application);

// The rector's decision that is stored and has not left is not that of the appeal any more. It is not dispatched until
// it has been made anew.
void OutdateAppealLetter(const QString& application);
// The same for an appeal that ends: also a decision that came as a file, or corrects another one.
void OutdateAllAppealLetters(const QString& application);

// Unless there is a valid one already. An application that does not exist is an Error.
void CreateAppealRecord(int application);

// Creates appeals for all applications of NUCHA or AUCHA that meet the condition and have none. Returns their number.
int CreateAppealRecords(const QString& table, const QString& condition, const QVariantMap& values);
