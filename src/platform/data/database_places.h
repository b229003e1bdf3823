// Where the settings say that the database of an alias is. The session asks before it connects.
#pragma once

// From the section of that name in databases.conf in the settings folder: the address of a server for the keys Host,
// Port, Database and RootCertificate, or the path under the key File. Empty when the alias has no section.
QString PlaceOfAlias(const QString& alias);

QString DataFolder();  // of the user, for database files and logs: VANTERO_DATA, else the data folder / "vantero"
