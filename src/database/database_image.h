// Makes databases: schema, seed, triggers and accounts, as one ready file image. Tests, the demonstration data
// and the tools copy it; the first use in a process makes it, every further database is only written out.
#pragma once

struct sqlite3;

const QByteArray& DatabaseImage();  // the bytes of a database file with the one-university seed

// Writes a new database to `path`, whole or not at all. Throws Error when the file exists or cannot be written.
void MakeDatabase(const QString& path);
void MakeInstallation(const QString& path);  // the same for an office, without the seed's few people

// Builds an empty database: schema, seed, then the triggers. `fill` takes the place of the seed's few people.
void BuildDatabase(sqlite3* database, const std::function<void()>& fill = {});
