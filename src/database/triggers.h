// What the database keeps in step by itself: journals of changes, paid sums of fees, unique rules over empty columns.
// Made from the tables that a database has; database_image puts them into every new one.
#pragma once

struct sqlite3;

// Statements that create them. The seed and bulk data go in before: what they insert leaves no trace in journals.
QByteArray TriggerScript(sqlite3* database);
