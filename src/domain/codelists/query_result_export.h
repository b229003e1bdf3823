// The rows of a result as text files that other programs read. The result window of the SQL Vault saves them.
#pragma once

class Dataset;
class TextWriter;

void WriteSeparatedRows(Dataset& data, QChar separator, TextWriter& file);  // a line of column names, then one a row
void WriteTaggedRows(Dataset& data, TextWriter& file);  // "NAME:value" lines, an empty one between rows
