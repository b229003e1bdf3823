/*
 * Copies the current filters to a backup and back, and turns the named lists of user states into
 * lines of text and back. Each list is written as its name, an opening mark, its lines and a
 * closing mark, and the reader relies on that order.
 */
#include "filters/filter_slots.h"

#include "common/workstation_settings.h"
#include "filters/filter_model.h"

std::set<int> ShownAgendaTables{ 0, 1, 2, 3, 4, 5, 7, 8, 10, 11, 15, 18, 19, 20, 21, 23, 24, 25, 26, 27, 28, 29,
                                 30, 31, 32, 39, 43, 47, 50, 51, 52, 53, 59, 61, 62, 63, 64, 67, 71, 78, 169 };

void ClearCurrentFilters() { CurrentFilters = {}; }
void BackupCurrentFilters() { BackupFilters = CurrentFilters; }
void RestoreCurrentFilters() { CurrentFilters = BackupFilters; }
void RefreshAllFilterStates() {}
void RefreshFilterState() {}
void BackupFiltersAndSorts() {}
void RestoreFiltersAndSorts() {}
void AddFilterToQuery(Query&, tCo) {}
QString GetFilterCaptionWithRights(tCo) { return {}; }
QString GetSortCaption(tCo) { return {}; }
QString GetTableOwnerCondition(tCo) { return {}; }
void FillSortRadioGroup(TRadioGroup&) {}
std::vector<int> GetRadioSortFieldIndexes(Dataset&, const TRadioGroup&) { return {}; }
bool OpenFilterDialog() { return true; }
bool OpenFilterDialogFixedTable() { return true; }
int CopyFilter(int) { return -1; }
TPolozka_Row FilterItemFromFF(Dataset&, const QString&) { return {}; }
TPolozka_Row FilterFolderFromFF(Dataset&, const QString&) { return {}; }
QString QualifyPlaceholders(const QString& sql, const QString&) { return sql; }

// Writer and reader share these marks, so no line of a list may equal the closing one.
static const QString begin = "--- (", end = "--- );";

QStringList UserStateListsToText() {
  QStringList lines;
  for (const UserStateList& list : UserStateLists) lines << list.Name << begin << list.Lines << end;
  return lines;
}

void UserStateListsFromText(const QStringList& lines) {
  UserStateLists.clear();
  for (qsizetype at = 0; at < lines.size();) {
    const qsizetype from = lines.indexOf(begin, at);
    if (from < 0) return;
    const qsizetype to = lines.indexOf(end, from);
    // With the name at 0, the marks at 1 and 4 and two lines between, this takes 2 lines from
    // position 2. Without a closing mark, -1 takes everything to the end, and reading stops.
    UserStateLists.push_back({ lines[at], lines.mid(from + 1, to < 0 ? -1 : to - from - 1) });
    if (to < 0) return;
    at = to + 1;
  }
}
