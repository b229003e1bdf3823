// Whose a document is, whether it is in force, and under which identifier the records service knows it. Windows,
// dispatch, bulk commands and imports ask here before they change a delivery row: by a rule for one row, or by the
// same rule as a condition on a row of DORUCOVANI under an alias.
#pragma once
#include "common/sql/row_helpers.h"
#include "domain/services/records_service/service_gate.h"

class Dataset;

// Where there are faculties, each of them and the rectorate change only their own documents.
bool IsOwnDocument(Dataset& row);  // it has the column REKTORATNI
QString OwnDocuments(const QString& alias);
// The rector has signed it: his decision on an applicant's appeal or on a student's, in whichever program it is shown.
bool IsDecisionOfRectorate(int deliveryId);

// The view PLATNE_PISEMNOSTI tells what that means.
QString NotCancelled(const QString& alias);
bool IsCancelled(int deliveryId);
// A bulk dispatch has only marked it, and the records service has not taken it yet: it has not left, whatever its day
// of dispatch says.
QString WaitsForRecordsService(const QString& alias);
// When it left. Elsewhere than at the university one that was posted may stay unsent here: then the day on which it was
// made counts.
QString DayOfLeaving(const QString& alias);
// What former years' applicants, who may still be listed, have got by post. Whoever was decided about in autumn for the
// next one is none of them: his letter is made again when his documents come.
QString PostedInFormerYear(const QString& alias);
// A decision comes into legal force by itself or, when it came back undelivered, by its repetition.
QString InLegalForce(const QString& alias);
// The day on which a decision comes into legal force if nobody appeals.
QString DayOfLegalForce(const QString& alias);
// It came into force with the refusal of an appeal, whose delivery has got another day since.
QString IsDayOutdated(const QString& alias);
// No appeal against it runs, nor was one granted.
QString NotAppealed(const QString& alias);
// The review of a fee's decision came in time, and the rector's answer has not been delivered yet.
QString AwaitsAnswerOfRector(const QString& alias);
// Nor was one refused by a decision that is not in force yet: its day is then also that of the first decision. A
// student's is typed at his appeal.
QString MayComeIntoForce(const QString& alias);
// An appeal, or the correction of its result, may be entered when the decision has been marked as in legal force: that
// waits again. `documents` is a condition on DORUCOVANI d.
void HoldBackAppealed(const Where& documents);
// A decision to end a study whose student was called to comment once more since then, mostly a year later. It neither
// bars the new decision nor gives it its number, its day or its legal force.
QString OfFormerProcedure(const QString& alias);
// Its file was edited or signed elsewhere and came back: the programs name those that they make after person and type.
QString CameAsFile(const QString& alias);
// The office has written it itself. One that the program made keeps the name of its export when it comes back signed.
QString WrittenByOffice(const QString& alias);
bool WasDelivered(int deliveryId);    // the document, or one of its repetitions
QDate DayOfDocument(int deliveryId);  // that it bears, also when it was sent again later
// What still waits for the records service then does not leave, the decision is no longer in force, and no request
// points to it. Returns how many proposals of scholarships went with it.
int CancelDocument(int deliveryId);

// A repeated dispatch is named after its document: "PISEMNOST-90010-51-v2". The service names any other one, too.
bool IsRepetition(const QString& dispatchIdent);
QString IsFirstDispatch(const QString& alias);  // the condition that a row of DORUCOVANI is none
// On two rows of DORUCOVANI of one person. That of a call is named after the call.
QString IsRepetitionOf(const QString& repetition, const QString& original);

// "PISEMNOST-90010-51", as it was registered; a repetition has that of its original, and a call the key of the call.
QString DocumentSourceId(int deliveryId);
SpslId SpslDocumentOf(int deliveryId);  // the same with its source, or the record of the filing office
// The identifiers hold the faculty, so a study or application (S, U) that goes to another one keeps them with its
// documents. Call it before the change, in the same transaction.
void KeepDocumentIdentifiers(QChar owner, int ident);
