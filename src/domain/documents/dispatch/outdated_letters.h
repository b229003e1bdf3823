// Whether a letter that waits for its dispatch is still true: what it states may have changed since it was made.
#pragma once

struct OutgoingDocument;

// What has changed, as a sentence; empty while the letter may leave. Each type of letter that states a result, a term
// or an amount has its rule here. A repeated dispatch is not asked: its document has been issued.
QString WhyOutdated(const OutgoingDocument& document);
