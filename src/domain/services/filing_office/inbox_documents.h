// The documents that the records service keeps for the faculty's filing office until a program takes them over. They
// are read page by page and held as they came.
#pragma once
#include "domain/persons/person_host.h"
#include "domain/services/records_service/filing_office_files.h"

struct InboxDocument {
  SpslId Id = {};
  QString Barcode = {}, ReferenceNumber = {};
  QString RegistryOrder = {}, RegistryYear = {};
  QString Type = {};  // code, in capitals
  QString Name = {}, Description = {}, Note = {}, State = {};
  QDateTime Created = {};
  InboxPerson Sender = {};  // its country is the code that came, unless ZEM knows it
  QString Abroad = {};      // name of the sender's country, unless it is this one
  QString Business = {};    // the name of a sender who is no person
  bool NaturalPerson = false;
  QString PersonNumber = {};       // OSOBA.OIDOS of a sender who is known
  QString Processor = {};          // REFERENT.SPISOIDOS; empty = nobody yet
  int Application = 0, Study = 0;  // that the sender has named
  std::vector<FilingOfficeFile> Files = {};

  QString SenderName() const;
  QString SenderAddress() const;
  QStringList Given() const;  // for DocumentRegistration, and behind it the barcode
};

struct InboxPage {
  QString Processor = {};  // empty = the user; "-1" nobody's, "0" everybody's, "-" and a number: not this one's
  int Size = 50, Number = 1;
};
// Throws the service's error.
std::vector<InboxDocument> ReadInbox(const InboxPage& page = {});
