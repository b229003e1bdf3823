// Small services on files: the ending for a downloaded attachment, names that any tool can open, free names for
// temporary files, and runs of text files in which a failing disk is reported once.
#pragma once
#include "platform/files/code_page.h"
#include "platform/files/text_writer.h"

QString GetMimeExtension(const QString& mimeType);  // without the dot; "" for an unknown type

// Copies the file into the working folder under a plain name. Returns the same path when that fails.
QString MakeSafeWorkCopy(const QString& path);
QString GetUniqueTempFileName(const QString& fileName, bool deleteExisting = false);  // a path that no file has
QString ExtractFileBaseName(const QString& path);
QString ExtractFileExtNoDot(const QString& path);

inline QString AnsiBytesToString(QByteArrayView bytes) { return FromCodePage(bytes, 1250); }
inline QByteArray ToAnsiCodePage(const QString& text, int codePage) { return ToCodePage(text, codePage); }

// A run that writes text files clears the flag first and ends its loops as soon as it is set: by a failed write, by the
// user's interruption, by a file that cannot be opened.
inline bool TextFileWriteFailed = false;
void WriteTextLine(TextWriter& file, const QString& text, bool newLine = true);
void WriteStreamLine(TextWriter& writer, const QString& text);  // for a single file; ask writer.Failed() afterwards

bool ForceDirectoryPath(const QString& path);  // makes all missing folders
