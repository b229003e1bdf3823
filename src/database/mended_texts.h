// Ready conditions, field names and other texts of the seed that were mended after databases had been made with them.
// An upgrade renews these texts where the office has not changed them. It brings no rows but those of the codes that
// the system's lists, and of the fields that its catalogue, have gained since, each once.
#pragma once

// Asks a database for the text in a column of the row that meets the condition.
using AskText = std::function<QString(const QString& column, const QString& table, const QString& condition)>;

// The statements that renew the texts and add the codes, in the SQL that both engines know. `wanted`: a new database.
QStringList MendedTexts(const AskText& stored, const AskText& wanted);

int CountOfAddedCodes();         // that a new database has, and an upgraded one was offered
QByteArray MarkOfMendedTexts();  // another one whenever a text was mended, or a code added
