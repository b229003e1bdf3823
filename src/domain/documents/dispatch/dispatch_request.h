// Tells the records service that a document is dispatched, and what it needs to know for that. Shows nothing.
#pragma once
#include "domain/documents/dispatch/contact_data.h"
#include "domain/documents/dispatch/outgoing_document.h"

struct DispatchRequest {
  const OutgoingDocument& Document;
  int Type = 0;
  ContactData Contact = {};
  QDateTime Date = {};                              // of a letter with a receipt
  bool AsDecision = Document.Type == "ROZH";        // the service files it as an admission or a non-admission
  QString EnvelopeKey = {}, EnvelopeItemKind = {};  // of the common envelope that it joins
};
// A repeated dispatch is made anew there, a first one changes the one prepared with the document. A hand-over in person
// and a posting on the notice board are recorded as delivered, too.
DispatchAnswer RequestSpslDispatch(const DispatchRequest& request);

QString WhyNotThisWay(const OutgoingDocument& document, int type);  // it would not reach its addressee; empty = it does

// Reads the reference number and the bar code of a repeated dispatch from the service into its row. Returns the number.
QString StoreSpslProfile(const OutgoingDocument& repeated, int originalId);

int GetDeliveryPageCount(int deliveryId);  // 0 without a readable document
