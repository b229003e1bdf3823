// The bodies of the messages that tell the records service how a document was dispatched, to whom, and what became of
// it. They are sent by SendSpslRequest.
#pragma once
#include "domain/services/records_service/soap_text.h"

struct SpslRequest;

// The values of a new or updated dispatch:
//    0-3  first name, surname, title before, title after
//    4-9  city, street, house number, flat, postcode, country
//   10-11 data box and nothing; for an e-mail its subject and text
//   12 e-mail address, 13 sheets, 14 the person's number, 15 the document, 16 date and time of the dispatch,
//   17 the service's type of the document, 18 study or application, 19 number of the dispatch type, 20 the addressee's
//   subject, 21 the delivery row, 22 the dispatch, 23 the source word of the document
inline constexpr int kDispatchValues = 24;

soap::Text NewDispatchBody(const SpslRequest& request);
soap::Text DispatchUpdateBody(const SpslRequest& request);
soap::Text DeliveryBody(const SpslRequest& request);
soap::Text DispatchCancellationBody(const SpslRequest& request);
soap::Text LegalForceBody(const SpslRequest& request);
soap::Text DocumentNoteBody(const SpslRequest& request);  // first asks the service for the document's name
