// Brings a database file that earlier programs made to the schema of these. No program may have it open meanwhile.
#pragma once

// Adds missing tables, columns, indexes and sequences, widens texts, and renews views, triggers and those texts of the
// seed that were mended (mended_texts); whole or not at all. It drops and changes nothing else and brings no rows but
// the codes added there. What it cannot do, it refuses by name with an Error. Answers the path of the copy that it made
// first.
QString UpgradeDatabase(const QString& path);

QString AsidePath(const QString& path);  // a free name beside a database, for what it was until now
