// The window "SQL Vault - Úprava dotazu": name, text and description of a saved query, and for whom it is meant.
// Only the SQL Vault opens it.
#pragma once

enum class VaultFill { None,
                       FromFile,
                       New,
                       Copy };

struct VaultEdit {
  QString Query = {};     // SELECTY.SELID
  QString Previous = {};  // the current one before a new one was made; a copy begins as this one
  VaultFill Fill = VaultFill::None;
  QString File = {};     // for FromFile
  bool Pending = false;  // in: the query was just made, "Návrat" deletes it; out: it still is
};
QString EditVaultQuery(VaultEdit& edit);  // the query to go on with
