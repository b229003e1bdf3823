// The saved queries of the SQL Vault as the database keeps them: which ones a user sees, and how one is saved with
// everybody whom it is meant for. The vault's windows stand on it.
#pragma once
#include "common/sql/row_helpers.h"

struct VaultFilter {  // every part narrows the list
  QStringList Faculties = {};
  QStringList Keywords = {};  // keys; a query has all of them
  bool WithoutKeywords = false, Favourites = false;
  QString NameHolds = {};  // in any case
};
// Who may not create queries sees only those for the programs, and of these only those for his role or for all.
bool OpenVaultList(Query& list, const VaultFilter& filter);      // SELID, NAZEV, POPIS, TYP, OBLIBENY (1 = a favourite)
bool OpenVaultKeywords(Query& list, const VaultFilter& filter);  // KOD, NAZEV: further keywords of such queries
bool OpenMostUsedQueries(Query& list, const VaultFilter& filter);  // SELID, NAZEV: at most five
bool SetVaultFavourite(const QString& query, bool favourite);

struct SavedQuery {
  QString Id = {};  // empty = a new one
  QString Name = {}, Text = {}, Description = {};
  QString Audience = "1";  // 0 administrators, 1 the programs, 2 the web, too
  // Keys of those it is meant for; none = as they are. Without roles it is for every role.
  std::optional<QStringList> Faculties = {}, Keywords = {}, WebRoles = {}, Roles = {};
};
// As it is stored now, without those it is meant for. None: it is gone or cannot be read, and the latter was shown.
std::optional<SavedQuery> ReadQuery(const QString& id, const QString& failure);

// All or nothing; they throw Error. `read` is the query as the window has read it. What a colleague has saved since
// then refuses the save once and is shown; the next save writes over it.
QString SaveQuery(const SavedQuery& query, SavedQuery& read);  // the key
void SaveQueryText(SavedQuery& read, const QString& text, const QString& audience);
void DeleteQuery(const QString& id);  // with everything that refers to it
