// The window "SQL Vault - Úprava dotazu": name, text and description of a saved query, and for whom it is meant.
// Only the SQL Vault opens it.
#pragma once

struct VaultEdit {
  QString Query = {};   // SELECTY.SELID; empty = a new one, which nobody sees before it is confirmed
  QString CopyOf = {};  // the query that a new one begins as
  QString File = {};    // the file whose text a new one takes
};
std::optional<QString> EditVaultQuery(const VaultEdit& edit);  // the saved query; none = given up

// Does the text use all parameters that it defines? Else the user decides; a query for the web becomes one for the
// programs only.
bool ConfirmVaultParameters(const QStringList& query, QString& audience);
