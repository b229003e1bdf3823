// The delivery rows of outgoing documents and their stored PDFs.
#pragma once

bool IsMultiKodAllowed(QChar programKind, const QString& documentType);  // it may be made again after it was stored or sent
