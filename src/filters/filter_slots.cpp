#include "filters/filter_slots.h"

#include "common/workstation_settings.h"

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
    UserStateLists.push_back({ lines[at], lines.mid(from + 1, to < 0 ? -1 : to - from - 1) });
    if (to < 0) return;
    at = to + 1;
  }
}
