// Ready conditions, field names and other texts of the seed that were mended after databases had been made with them.
// An upgrade brings no rows, but it renews these texts where the office has not changed them.
#pragma once

// Asks a database for the text in a column of the row that meets the condition.
using AskText = std::function<QString(const QString& column, const QString& table, const QString& condition)>;

// The statements that renew the texts, in the SQL that both engines know. `wanted`: a new database.
QStringList MendedTexts(const AskText& stored, const AskText& wanted);

QByteArray MarkOfMendedTexts();  // another one whenever a text was mended
