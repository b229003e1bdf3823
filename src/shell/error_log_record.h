// What the writers of the log table WLOG share: the items of its record of details, which the web application reads
// in the serialisation of PHP, and the digest by which it groups equal messages.
#pragma once

enum class ItemKind { Text, Number };
QString SerializeValue(ItemKind kind, const QString& text);
QString SerializeItem(const char* key, ItemKind kind, const QString& value);  // key and value, each ended by ";"

QString LogDigest(const QString& text);
