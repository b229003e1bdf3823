#include "domain/documents/delivery/stored_documents.h"

#include "shell/not_built_yet.h"

QString FileToBase64(const QString&) { NotBuiltYet("Písemnosti"); }
QByteArray Base64ToStream(const QString&) { NotBuiltYet("Písemnosti"); }
QByteArray ReadStoredDocument(int) { NotBuiltYet("Písemnosti"); }
int InsertStoredDocument(const QString&, const QByteArray&) { NotBuiltYet("Písemnosti"); }
int WriteDeliveryDocument(int, DocumentSlot, const QByteArray&) { NotBuiltYet("Písemnosti"); }
void DeleteUnusedDocument(int) { NotBuiltYet("Písemnosti"); }
void DeleteDeliveryRow(int) { NotBuiltYet("Písemnosti"); }
