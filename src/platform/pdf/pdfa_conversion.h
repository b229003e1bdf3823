// PDF/A: which level a file declares, and the conversion of files from outside. Documents for the records
// service must be PDF/A-3b.
#pragma once

QString PdfALevel(const QByteArray& file);  // "PDF/A-3B", "PDF/A-2", ...; "Standardní PDF" without a part
bool ConvertToPdfA(const QString& path);    // in place; false leaves the file as it was, also a signed one
