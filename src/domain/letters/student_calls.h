// Calls: formal letters that ask students to do something by a date. The windows and the letters of the calls save
// them here, which also keeps the state of their deliveries.
#pragma once

struct StudentCall {
  QString Kind = {};  // VYZVY: to comment; VYZVYZ: to enrol; VYZVYP: to enrol after an interruption
  QString StudyKey = {}, State = {}, ReferenceNumber = "-1";  // -1 = none yet; only that of a single call is changed
  QString Reason = {}, ReasonEn = {};
  QString Days = {};  // VYZVY: to answer in
  QString EnrolmentDate = {}, ClosingDate = {}, HoursFrom = {}, HoursTo = {}, Text = {}, Note = {};  // VYZVYZ, VYZVYP
  QString Measure = {}, Place = {}, PlaceEn = {};                                                    // VYZVYZ
  QString Pid = {};  // of the document in the records service; a new call keeps it
  bool KeepAuthorWhenSent = false;
};
// All or nothing. callId: empty = a new call, whose key it takes; a key; or "IN (5,7)" for several calls.
bool SaveStud2Vyzva(const StudentCall& call, QString& callId);

bool SetDeliveryStateOfCalls(const QString& ids, const QString& state, const QString& kind);  // ids: "5,7"
