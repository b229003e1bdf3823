// Names and validity of codes. Nearly every window shows coded values through GetCodeName.
#pragma once

void LoadCodeListMetadata(const QString& programColumn);         // of TABNUM; once per login
QString GetCodeName(const QString& table, const QString& code);  // "??? " and the code when there is none
QString GetCodeNameEn(const QString& table, const QString& code);
QString GetCodeListColumn(const QString& table, const QString& code, const QString& column);
QChar GetCodeValidity(const QString& table, const QString& code);  // '0' valid, '1' expired, '2' invalid, '9' not found
