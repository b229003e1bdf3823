/*
 * Does nothing when called, so nothing changes for the caller.
 */
#include "codelists/sql_vault_browser.h"

void OpenSqlVault() {}
