// Makes the rows of an outgoing document before it is generated: its content, still empty, and its delivery, with the
// reference number that the records service gives. Letters, calls and imports begin with it.
#pragma once
#include "domain/persons/person_facts.h"

struct DeliveryRequest {
  QChar RecordPrefix = 'S';  // S: the record is a study, U: an application
  QString RecordKey = {}, PersonKey = {}, WebId = {};
  QString DocumentType = {};  // TPISEMNOSTI.KOD
  QString SendByMail = "N";   // A, N
  QString DescriptionWord = "PISEMNOST";
  int ServiceKind = -1;              // its type in the records service; -1 = as the document type is set up
  bool LookupExisting = false;       // goes on with rows that an earlier attempt left unfinished
  bool OnlyLookup = false;           // and makes none
  bool OnlyOne = false;              // refused when the record has such a document in force, be it unfinished
  bool KeepReservationTime = false;  // of the reference number, in the delivery
};

struct DeliveryRecord {
  QString Id = {}, DocyId = {}, ReferenceNumber = {}, Pid = {};
  QString ErrorText = {};  // why it was refused
};
// False when the document may not be made. Call it outside a transaction; an announced outage of the records service
// ends the caller's action.
bool CreateDeliveryRecord(const DeliveryRequest& request, DeliveryRecord& record);
// The value of REKTORATNI that the user's documents get. The appeals program changes only those of the rectorate, also
// where no university-wide office exists.
QString SideOfWriter();
