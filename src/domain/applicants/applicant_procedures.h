// Small procedures on applications that the applicant and appeals programs share. All throw what fails.
#pragma once
#include "domain/fees/money.h"
class Dataset;

struct AppealTransfer {
  QString Application = {}, Year = {};
  QString Result = {};  // code of VPRP
  QDate Date = {};
};
// Into the application, or into its copy in the archive. It is an Error when there is neither.
void TransferAppealResultToApplication(const AppealTransfer& appeal);
// A published refusal has stopped the assessment of the applicant's foreign education. It goes on when he is admitted
// after all, unless somebody has stopped it by hand.
void ResumeAssessment(const QString& application);
bool ShowsResult(const QString& published);  // UVYSLVEREJNY
// Once a refusal is published, and no other application admits him or is still open, nobody need assess his foreign
// education, until the publication is taken back.
void FollowPublication(int application, bool published);

struct ApplicantFee {
  QString Type = {};
  Money Amount = 0;
  QString Currency = {};
  QDate Since = {};  // it is due in fourteen days
  QString VariableSymbol = {};
};
void InsertApplicantFee(Dataset& application, const ApplicantFee& fee);  // for a stored row of PRIHLASKA
// The last day to pay for the admission, also when the deadline for applications was prolonged since, or no fee has
// been entered yet; null when nothing tells it. A fee that was cancelled with the procedure does, too.
// Who owes no such fee, but a course of lifelong learning, has the days of that.
QDate LastDayToPayAdmission(int application);
void CancelAdmissionFees(int application);  // of a procedure that was stopped because they are not paid
// When it goes on: the newest one is owed again, for at least fourteen days.
void RestoreAdmissionFee(int application);
bool IsAdmissionFeePaid(const QString& paymentCode);  // UPLATBA

struct ProgrammeApplication {
  int Person = 0, Application = 0;  // Application 0 = a new one
  QString Programme = {}, Faculty = {}, Year = {};
};
// Some programmes take one application of a person. Returns why this one is refused; empty = it is not.
QString FindDuplicateApplication(const ProgrammeApplication& application);

// Gives the registration addresses of a web application, and this address, their person. Returns why it would not.
QString LinkRegistrationMails(int person, const QString& webId, const QString& email = {});

QString ApplicantNumberFromId(const QString& id);  // seven digits and two that check them
QString GetEmployeeFullName(const QString& code);  // with titles
