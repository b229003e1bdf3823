// Which types of documents an agenda offers.
#pragma once

// Widens a condition on the program of document types; it begins with " or " or is empty. Kind: the agenda's by
// default.
QString ProgramFilterExtra(QChar kind = {}, const QString& alias = {});
