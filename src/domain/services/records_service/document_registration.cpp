#include "domain/services/records_service/document_registration.h"

RegisteredDocument RegisterDocumentInSpsl(const DocumentRegistration& document) {
  if (AtRecordsService) return AtRecordsService(document);
  return { .ErrorText = "Spisová služba není k dispozici." };
}
