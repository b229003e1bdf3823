#include "domain/services/records_service/document_registration.h"

#include "shell/not_built_yet.h"

RegisteredDocument RegisterDocumentInSpsl(const DocumentRegistration& document) {
  if (AtRecordsService) return AtRecordsService(document);
  return { .ErrorText = NotBuiltYetText("Spisová služba") };
}
