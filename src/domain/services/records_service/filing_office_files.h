// Files that came through the filing office of the records service: they are fetched from there, and become
// attachments of an application, the scan of a request, or the one PDF of a review.
#pragma once
#include "domain/services/records_service/service_gate.h"

struct FilingOfficeFile {
  SpslId Id = {};
  QString Name = {};  // as the user sees it
  QString Path = {};  // set: it was fetched before
};
// From the lists "source-id~source-id" and "name~name".
std::vector<FilingOfficeFile> FilingOfficeFilesOf(const QString& ids, const QString& names);

struct FetchedFile {
  QString Path = {};  // in a private folder that is emptied when the program ends; empty = it failed
  QString ErrorText = {};
};
FetchedFile ExtractFilingOfficeFile(const SpslId& file, bool showErrors = false);

struct FilingOfficeDelivery {
  std::vector<FilingOfficeFile> Files = {};
  QString Cj = {}, Application = {}, Year = {};
  QString Type = {};       // of attachments; empty = the user is asked
  QString RequestId = {};  // as InsertAttachment takes it
  bool ScanAttached = false, AllowCancel = false;
};
struct AttachedFiles {
  bool Ok = true;
  QStringList NewIds = {};
  QString Errors = {};
};
AttachedFiles AttachFilingOfficeFiles(const FilingOfficeDelivery& delivery);
// Nothing is stored when one of the files is missing.
bool MergeFilingOfficeScans(const std::vector<FilingOfficeFile>& files, const QString& reviewId, QString& errors);

struct ProcessedAttachments {
  QStringList Ids = {};
  QString Application = {}, Study = {};
  QString Date = {}, Cj = {}, Faculty = {};
};
void SendAttachmentProcessedMail(const ProcessedAttachments& attachments);
