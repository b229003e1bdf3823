// The window of the academic titles of a person or a user.
#pragma once

// id: OID_OSOBA for the table OSOBA, OIDENT for OSOBAUZIV. True: the titles before or after the name have changed.
bool ShowTitles(const QString& id, const QString& table);
