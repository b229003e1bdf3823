// The thirty kinds of messages of the central records service, and what stands in the body of each. This is a format
// of the wire: every name, fixed value and order is what the service expects, also where it looks odd.
#pragma once
#include "domain/services/records_service/soap_exchange.h"
#include "domain/services/records_service/soap_text.h"

struct MessageKind {
  const char* Name;  // of its log files and its rows in WLOG
  int LeastValues;
  soap::Text (*Body)(const SpslRequest& request);
  soap::Prefixes Prefixes = soap::Prefixes::General;  // the other ones go to the students' interface
};
const MessageKind& DescribeKind(SpslKind kind);

inline const QString kTooFewValues = "Zpráva nemá všechny potřebné údaje.";

// While applicants' documents are imported, the list of assigned documents takes in refusals, too.
