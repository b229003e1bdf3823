// Makes databases: schema, seed, triggers and accounts, as one ready file image. Tests, the demonstration data
// and the tools copy it; the first use in a process makes it, every further database is only written out.
#pragma once

const QByteArray& DatabaseImage();  // the bytes of a database file with the one-university seed

// Writes a new database to `path`, whole or not at all. Throws Error when the file exists or cannot be written.
void MakeDatabase(const QString& path);
