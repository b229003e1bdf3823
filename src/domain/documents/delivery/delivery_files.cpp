#include "domain/documents/delivery/delivery_files.h"

#include "shell/not_built_yet.h"

QByteArray ReadDeliveryPdf(const DeliveryPdf&) { NotBuiltYet("Písemnosti"); }
QString SaveDeliveryFile(DeliveryFileMode, const DeliveryPdf&) { NotBuiltYet("Písemnosti"); }
void ViewPdfFile(const QString&) { NotBuiltYet("Písemnosti"); }
void OpenDeliveryList(QChar, const QString&, const QString&, Query&) { NotBuiltYet("Písemnosti"); }
QString ReplaceExportedDocument(const ExportedDocument&) { NotBuiltYet("Písemnosti"); }
