// The window "Výběry dat, výpočty a statistické podklady z databáze": runs a query of the SQL Vault, shows its rows and
// saves them to a file.
#pragma once

void OpenSqlStatistics(const QStringList& query);  // with the values of the parameters that the vault shows
