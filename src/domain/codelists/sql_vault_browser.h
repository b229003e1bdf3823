// The window "SQL Vault": the library of saved queries, in which users find one, fill in its parameters and run it.
// The main windows open it from their menus.
#pragma once

void OpenSqlVault();
