// Texts in the code pages of files that others read: 1250, 852, 895, 28592, 65001.
#pragma once

QByteArray ToCodePage(const QString& text, int codePage);  // what the page lacks becomes "?"
// For files with names and addresses: a Latin letter that the page lacks loses its accent, "Muñoz" becomes "Munoz".
QByteArray ToReadableCodePage(const QString& text, int codePage);
QString FromCodePage(QByteArrayView bytes, int codePage);
