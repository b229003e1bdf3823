// The delivery rows of outgoing documents and their stored PDFs.
#pragma once

// It may be made again after it was stored or sent.
bool IsMultiKodAllowed(QChar programKind, const QString& documentType);
