// Turns filters and sorts into SQL, in the notation of common/sql_dialect, and into the captions that the user reads.
// Values stand in the text as quoted literals, whatever was typed; only numbers go without quotes.
#pragma once
#include "domain/filters/filter_model.h"

struct TEdit;

// Codes of TPodm_Row::Relace
struct MatchHow {
  char Where = 'R';  // R equal, Z begins, O contains, K ends
  bool AccentSensitive = false, CaseSensitive = false;
};
QString MatchCode(const MatchHow& how);
QString RangeCode(bool lowerIncluded, bool upperIncluded);
QString ListCode(const QString& value1, const QString& value2);
QString FullMatchCode(const QString& code);  // of three letters, also for older ones

// Texts such as "1" to "12", which are compared as numbers: "10" neither stands between "1" and "5", nor is it meant by
// whoever types "1".
bool HoldsNumbersOfGroups(const QString& column);
bool HoldsNumbersInText(const QString& column);  // those of applicants and diplomas, too

// The condition as it stands in a filter. The item tells the column and its kind of data; for variants its SQLDotaz
// must be the SQL of the variant.
QString BuildConditionSql(const TPodm_Row& condition, const TPolozka_Row& item);
QString BuildItemSql(const TPolozka_Row& item);  // from the SQL of its conditions; lines, each with its line break

// In brackets, with the conditions on linked tables inside their counts; "((1=1)…)" without active items. ZAVINAC still
// stands for "@".
QString BuildFilterWhere(const std::vector<TPolozka_Row>& items, const std::vector<TPolozka_Row>& linkItems, tCo table);

// The names of the active items whose field, variant or way to a linked table no longer exists. With one of them a
// filter selects nothing, whether it is negated or not: nobody gets a letter by accident.
QStringList LostItems(const std::vector<TPolozka_Row>& items, const std::vector<TPolozka_Row>& linkItems);

QString BuildSortOrderBy(const std::vector<TTrideniPol_Row>& items, tCo table);
QString BuildSortSingleItems(const std::vector<TTrideniPol_Row>& items);
QStringList BuildSortItemList(const std::vector<TTrideniPol_Row>& items);
QString BuildSortCaption(const std::vector<TTrideniPol_Row>& items);

// extra: added to each.
QString BuildFilterCaption(const std::vector<TPolozka_Row>& items, const TPolozka_Row* extra = nullptr);
QString ItemCaption(const TPolozka_Row& item);
QString ConditionsText(const TPolozka_Row& item);                                    // of its conditions and flags
QString ConditionText(const TPodm_Row& condition, const QString& variantName = {});  // kinds 3 to 7

// Does the text suit the item's DPodTyp? Puts it into its usual form, else tells why not and focuses the field.
bool ValidateConditionValue(TEdit& edit, bool required, const TPolozka_Row& item);
