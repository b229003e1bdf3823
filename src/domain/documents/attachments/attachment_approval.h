// Approval and verification of attachments, and the mail about a rejected one. Among applicants some types are shared
// by all applications of a person at one faculty in one kind of study: the approval of one approves all, and whoever
// has none gets a copy. But a file is rejected only where it was handed in, or copied; a bad copy is rejected alone
// while a better one is approved, and two in one application are decided each for itself. The education that it proves
// counts for every application for which one ticked by hand would.
#pragma once
#include "common/sql/row_helpers.h"

struct SharingApplications {  // matters only among applicants
  int Person = 0;
  QString Faculty = {}, StudyKind = {};
};

bool IsProvenByAnother(int attachment, const QString& type, int application);  // approved, of the same type

struct ApprovalChange {
  int Attachment = 0;
  QString NewValue = {};  // A approved, Z rejected, N undecided
  int Application = 0;
  SharingApplications Sharing = {};
  // What came of it:
  bool OthersChanged = false;          // attachments of other applications were changed or added
  bool EducationChanged = false;       // "Předchozí vzdělání řádně doloženo" was settled anew
  Where Applications = {};             // for which; a condition on UIDENT
  QStringList ApprovedElsewhere = {};  // applications that keep a shared one approved under its former type
  QStringList LostElsewhere = {};      // other applications in which it is no longer approved either
};
// Asks until when a document of limited validity holds, then writes all or nothing.
bool SetAttachmentApproved(ApprovalChange& change);
void WriteAttachmentRejected(ApprovalChange& change);  // in the caller's transaction; throws
// The same, around the change of an approved attachment's type: it proves other things than before, here only.
void RetypeApproved(ApprovalChange& change, const std::function<void()>& retype);

// A new application gets the shared ones that are approved in the person's others, unless it has brought its own. In
// the caller's transaction; throws.
struct TakenProofs {
  bool Any = false, Education = false, SchoolCertificate = false;
};
TakenProofs TakeApprovedAttachments(int application, const QString& year, const SharingApplications& sharing);

bool SetAttachmentVerified(int attachment, const QString& newValue, const SharingApplications& sharing = {});

// The record is the study's or the application's row. Tells the user whether the mail is queued.
void SendAttachmentRejectedMail(Dataset& record, const QString& attachmentType);
