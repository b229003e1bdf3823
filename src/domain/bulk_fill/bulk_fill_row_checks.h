// Checks and stores the edited row of a bulk filling. The two show nothing and throw an Error with the text for the
// user, so they may run inside the transaction of a common value.
#pragma once

class FilledRecords;

// Every editable column, changed or not, by its type: D date, E date of an intern's state, F N code, G M required code,
// I integer, J K L flags, P plan, R year, S specialisation, U capitals, f i numbers, p average; A B C H Q Z pass.
// Values are put right in the row. Returns a line for each column whose type it does not know.
QStringList CheckFilledRow(FilledRecords& records);

// The changed columns of the record and of its person, with their history: all or nothing. A study is changed as by its
// edit, see FillingOfStudies.
void StoreFilledRow(FilledRecords& records);
// What follows for stored applications. It may ask the user and shows its failures, so no transaction may be open.
void ShareFilledApplications(FilledRecords& records);
