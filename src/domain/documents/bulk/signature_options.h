// Asks how the documents of one type are to be signed in bulk.
#pragma once

struct KeyFileChoice {
  QString SignatureFile = {}, Password = {};  // empty for the token and the seal
};
std::optional<KeyFileChoice> ShowBulkSignatureDialog(
    const QString& documentType);  // sets SigningMode; none = cancelled
