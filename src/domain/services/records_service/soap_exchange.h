// One message to the records service and its answer. The call waits while the windows keep painting, posts once more
// when no usable answer came, and logs both sides. Never call it inside a transaction: the wait may take minutes.
//
//   const SpslAnswer answer = SendSpslRequest({ .Kind = SpslKind::Settlement, .PersonName = name, .Params = { … } });
//   if (!answer) ShowMsg(answer.ErrorText);
#pragma once
#include "domain/services/records_service/answer_status_and_log.h"

// Each kind takes its values in the order of its comment; "id" is a value and its source word, and "ident" the study or
// application whose referent acts. document_actions.h has a function for most of them.
enum class SpslKind {
  AssignedList = 0,        // page size, actor, organisation, page
  DocumentProfile = 1,     // id, ident
  DocumentIntoFile = 2,    // source kind, document, -, file, ident
  StoredFile = 3,          // id
  Forwarding = 4,          // id
  CodeList = 5,            // two numbers
  Settlement = 6,          // id, manner, ident
  Processor = 7,           // id, organisation, new processor or "-1", reason
  CancelFile = 8,          // id, ident, actor
  CancelDocument = 9,      // id, ident
  ReturnDocument = 10,     // id; or seven values, the last being the ident
  UpdateDispatch = 11,     // the 24 values of a dispatch, see dispatch_messages.h
  DocumentNote = 12,       // id, ident, note, "1" when the dispatch came back
  GetTypedFile = 13,       // organisation, person, study, processor, template, applications …
  DeleteTypedFile = 14,    // organisation, person, study, processor
  CloseTypedFile = 15,     // the same
  Delivery = 16,           // id, state, date, time, "1", ident, dispatch
  DocumentOutOfFile = 17,  // id of the file, id of the document
  FindDataBox = 18,        // type, box; without a box also first name, surname, birth date
  LegalForce = 19,         // -, date and time, -, organisation, type, document, source kind, ident; optionally source
  OpenTypedFile = 20,      // as DeleteTypedFile
  OpenFile = 21,           // id, ident, "U" for the referent of an application; optionally actor
  NewDispatch = 22,        // as UpdateDispatch
  AssignedImport = 23,     // page size, actor, -, person, study, application
  CloseFile = 24,          // id, ident, actor
  DocumentType = 25,       // id, type, actor
  CancelDispatch = 26,     // id, ident, dispatch, its default source, its given source, record of the filing office
  SubjectType = 27,        // id, study, actor
  FileProfile = 28,        // source, value
  TypedFileOwner = 29      // person, study, old processor, new processor, template
};

struct SpslRequest {
  SpslKind Kind = SpslKind::DocumentProfile;
  QString PersonName = {};  // only names the log files
  QStringList Params = {};
  bool AcceptAlternative = false;  // "1000" is a success, too
  // Of a dispatch that shares an envelope with others: the envelope's key, and the kind of postal item.
  QString EnvelopeKey = {}, EnvelopeItemKind = {};
};
// Throws nothing. A failure of the line is also shown; every failure that was sent leaves a row in WLOG.
SpslAnswer SendSpslRequest(const SpslRequest& request);

// For messages that are no numbered kind.
struct SpslPost {
  QString Request = {};  // the whole envelope
  int Interface = 1;
  QString LogName = {}, PersonName = {};  // "soap_spis"
  QString DefaultCode = {};
  bool LogsAnswer = true;  // else the second log holds the request again
  int PauseBefore = 0;     // milliseconds
};
// Logs, posts, reads the status. Ok says only that an answer came; a service without an address is an Error.
SpslAnswer PostSpslRequest(const SpslPost& post);
// Settles Ok: the answer came, and it is a success or `accepted`. Anything else is recorded in WLOG under the method.
struct SpslVerdict {
  QString Method = {}, Request = {};
  bool Accepted = false;
};
SpslAnswer JudgeSpslAnswer(SpslAnswer answer, const SpslVerdict& verdict);
// Runs the composing and sending of a message; whatever it throws becomes "Chyba zpracování <name>: …".
SpslAnswer ProcessSpslMessage(const QString& name, const std::function<SpslAnswer()>& work);

// Posts a request once, and waits. Throws when the address is not set, and HttpError when no whole answer came.
struct HttpAnswer;
struct SpslAddress;
HttpAnswer PostToRecordsService(const SpslAddress& address, const QString& request);
void RequireSpslAddress(const SpslAddress& address);  // the Error names the setting
