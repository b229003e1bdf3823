// Whole files as bytes. A file is saved under its name only when all of it stands on the disk: until then an older
// one keeps its place.
#pragma once

QByteArray LoadFile(const QString& path, qint64 limit = 1 << 30);
void SaveFile(const QString& path, const QByteArray& bytes);
