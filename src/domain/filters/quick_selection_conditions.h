// What a quick selection asks for, as items of a filter: a typed value, a code, keys from a list. The window of
// domain/filters/quick_selection composes its selection from them.
#pragma once
#include "domain/filters/filter_model.h"
#include "domain/filters/filter_sql_builder.h"

class Dataset;

// Each answers the item in use, with these as its only conditions.
TPolozka_Row WithValue(TPolozka_Row item, const QString& typed, const MatchHow& how);
TPolozka_Row WithCode(TPolozka_Row item, const QString& code);
TPolozka_Row WithKeys(TPolozka_Row item, const QStringList& keys);
TPolozka_Row InUse(TPolozka_Row item);  // a ready condition

// Items of the field catalogue; they throw when it cannot be read.
std::vector<TPolozka_Row> ReadCatalogueItems(const QString& condition, const QVariantMap& values = {});
TPolozka_Row StudyingItem();  // "Jen studující"

struct IdList {
  QString Problem = {};  // why it is none; for the user
  QStringList Keys = {};
};
inline constexpr int LongestIdList = 2000;
IdList ParseIdList(const QString& typed);  // numbers with commas between them
