// The small decisions that all users of the records service share: whether it is in use, under which identifiers it
// knows documents and files, and whether a reference number or a delivery already belongs to it.
#pragma once
#include "shell/records_service_use.h"

class Dataset;

// IsSpslActive for the user's faculty, and only while the user works on students, or on applicants.
bool IsSpslActiveStudent(bool checkOutage = false);
bool IsSpslActiveApplicant(bool checkOutage = false);

// The service knows everything by a value (HodnotaID) and the word of its source (ZdrojID).
struct SpslId {
  QString Value = {}, Source = {};
};

// Kinds of sources. Further ones: 5 appeal, 6 invitation, 7 admission, 8 non-admission, 9 call, 11 applicant.
inline constexpr int kSourcePersonFile = 0, kSourceStoredFile = 1, kSourceAttachment = 2, kSourceDocument = 3,
                     kSourceService = 4;
QString GetZdrojTyp(int kind);                // its word; some depend on the agenda
int SourceKindFromName(const QString& word);  // the lowest kind with this word; -1 = none
QString SourceWordOf(const QString& source);  // a number is taken as a kind, anything else is the word already

// The service's type of a document: 0 application, 1 appeal, 3 admission, 4 non-admission, 6 request, 9 other; any
// other kind gives the type that is set up for the code.
QString GetDocSpslByKind(int kind, const QString& documentType);
QString GetDocSpsl(const QString& documentType);  // of a type of documents or of attachments

// A document of the programs is "table word-faculty-row number", and its PDF the same with "FILE" behind.
// "STUD2VYZVA" for a call, else `otherwise`. Without a type, that of the delivery row counts.
QString GetDocSourceTable(const QString& otherwise, const QString& documentType, const QString& deliveryId = {});
QString GetDeliverySourceId(const QString& deliveryId);  // the row number: that of the call for a call, else the id
// The formed identifier, unless the row came from the filing office. Without an id the row is the one that sourceId
// names.
SpslId DeliveryLinkFields(const QString& deliveryId, const QString& sourceId, int kind);
QString ApplicantFileId(const QString& application, const QString& webId);  // "SPW" + webId, else "SPN" + application

bool IsSpslReference(const QString& ident, const QString& cj);  // the document belongs under the service's numbers
// The number has the service's form. Unless forced, true also where there is nothing to check.
bool IsRecordsServiceCj(const QString& cj, bool force = false);
bool IsDispatchTypeForbidden(const QString& documentType, const QString& dispatchCode);
// The dispatch codes of the document's open dispatches, joined by ",". An empty type is read from the row.
QString GetDispatchIdents(const QString& deliveryId, const QString& documentType);

struct DispatchedRecord {
  QString Faculty = {};  // of the person; empty = that of Ident, or the user's
  QString Ident = {};
  QString Cj = {};  // empty = that of the row
};
// The row of a list of deliveries or calls went out by another way although the service was in use.
bool IsDispatchedWithoutSpsl(Dataset& row, const DispatchedRecord& record = {});

QString ApplicationTable(const QString& application);  // "NUCHA" while it is there, else the archive "AUCHA"
QString FacultyOfRecord(const QString& ident);         // of a study or application, as the agenda says; empty = unknown
QString ColumnText(Dataset* row, const QString& column);  // empty also without a row or without such a column
QString PersonNameOf(Dataset* row);                       // "surname first name" of a study's or an application's row
