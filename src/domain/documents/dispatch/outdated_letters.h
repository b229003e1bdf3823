// Whether a letter that waits for its dispatch is still true: what it states may have changed since it was made.
#pragma once

struct OutgoingDocument;

// What has changed, as a sentence; empty while the letter may leave. Each type of letter that states a result, a term
// or an amount has its rule here. What came back is sent again as it was, unless it would call for or refuse what has
// come since. What stood in a record when the letter was made is read from the journals, so a letter that is older than
// they are may leave.
QString WhyOutdated(const OutgoingDocument& document);
// The person has another address since. The dispatch sends it to the right one; whoever posts it by hand reads the
// address from the letter.
bool NamesFormerAddress(const OutgoingDocument& document);
