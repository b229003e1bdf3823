// Replaces the stored document of a delivery row, and signs one after it was stored.
#pragma once
#include "domain/documents/delivery/stored_documents.h"

struct ReplacedDocument {
  QString FileName = {};
  int DeliveryId = 0;  // gets a DOCY row when it has none or shares it with another row
  DocumentSlot Slot = DocumentSlot::Main;
  int DocyId = 0;  // names the document when there is no delivery row
  bool ShowError = true;
};
bool ReplaceStoredDocument(const ReplacedDocument& replaced);

struct StoredSigning {
  int DeliveryId = 0;
  QString SignatureFile = {}, Password = {};
  bool English = false;  // the person studies in English
};
struct StoredSignature {
  bool Signed = false;
  bool AlreadySigned = false;  // it was left as it is
  bool Break = false;          // the user cancelled, and the run must stop
  QString Error = {};
};
StoredSignature SignStoredDeliveryDocument(const StoredSigning& signing);  // in the way that SigningMode says
