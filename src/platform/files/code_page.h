// Texts in the code pages of files that others read: 1250, 852, 895, 28592, 65001.
#pragma once

QByteArray ToCodePage(const QString& text, int codePage);  // what the page lacks becomes "?"
QString FromCodePage(QByteArrayView bytes, int codePage);
