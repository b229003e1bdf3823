/*
 * Returns the query it was given and leaves the edit unchanged, Pending included.
 */
#include "codelists/sql_vault_editor.h"

QString EditVaultQuery(VaultEdit& edit) { return edit.Query; }
