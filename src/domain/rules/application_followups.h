// What follows a person from the application into the study: the e-mail about the fee, attachments, specific needs, and
// entries in the timetable. Payments, transfers of applicants, the person window and batches of examinations call it.
#pragma once

class Dataset;

enum class ApplicationFee {
  None,  // nothing is sent
  Registered,
  Paid,  // when it is registered
  PaidLater,
  Free
};
bool SendApplicationFeeMail(ApplicationFee change, int application);

enum class CarriedOver { FromWebApplication = 1, FromApplication, FromStudy };
struct AttachmentTransfer {
  CarriedOver From = CarriedOver::FromApplication;
  int Owner = 0, FormerOwner = 0;
  QString Year = {};        // of the attachments; of a study's always that of new examinations
  QString InsertedBy = {};  // from the web only
};
bool TransferAttachments(const AttachmentTransfer& transfer);

bool DeleteSpecificNeeds(QChar kind, int id);  // S of a study, U of an application
bool LinkSpecificNeeds(CarriedOver from, int person);
struct NeedsQuestion {
  QString Kind = {};  // S of a study, U of an application, PU of a web application, any other of the person
  int Id = 0;         // of the study or application
  int Person = 0, WebApplication = 0;
};
// "Specifické potřeby (2/1) ": approved and not; without numbers for who may not see them.
QString GetSpecificNeedsSummary(const NeedsQuestion& question);
int CountSpecificNeeds(const NeedsQuestion& question);

int EnrolTimetableSlips(int study, const QString& year, const QString& semester);  // how many; -1 = failed
int CountTimetableEntries(Dataset& exam);  // of the row's subject and semester; -1 = failed
bool DeleteTimetableEntries(Dataset& exam);
