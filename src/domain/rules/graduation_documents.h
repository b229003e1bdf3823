// Diploma numbers, certificates of earlier graduations, and records of a study that are kept with others: requests for
// micro-credentials, contracts with foreign universities, attachments of e-mails in the file manager.
#pragma once

class Dataset;

// Of a graduate without a number: the new one; "0" nothing to do, "-2" none was given, "-1" failed, which was told.
QString FillDiplomaNumber(Dataset& study);

void GenerateGraduationCertificates(Dataset& list);  // of earlier studies of all in the list, as one PDF

enum class Microcredential {
  Revoke,
  Submit,
  Check
};  // before a graduation is cancelled: false = the user would rather not
bool ProcessMicrocredentialRequest(Microcredential action, Dataset& study);

// Of a study or application, as the program has it; a contract that the other one has, too, is only taken off this one.
// contract: only this one.
bool DeleteForeignContracts(int record, int contract = 0, bool byItself = false);

QString MoveMailAttachmentToFileManager(const QString& mail);  // what went wrong; empty = done
