#include "domain/codelists/code_list_combos.h"

#include "common/feature_switches.h"
#include "common/forms/zoom_and_forms.h"
#include "domain/codelists/code_list_metadata.h"
#include "shell/session_state.h"

static const QString WholeUniversity = "Celá VŠ", Unknown = "??? ";

static QString AppendedItem(const QString& table, const QString& code) {
  return table.compare("FAK", Qt::CaseInsensitive) == 0 && code == InstallationCode ? WholeUniversity : Unknown + code;
}

void FillCodeListCombo(TComboBox& combo, const CodeListCombo& list) {
  combo.SetDropDownCount(IsDebugSession ? 20 : std::max(20, DesktopArea().height() / ZoomSize(21) - 4));
  QStringList items = GetCachedNames(list.Table);  // tells a missing table
  int selected = items.isEmpty() ? -1 : int(GetCachedCodes(list.Table).indexOf(list.Code));
  if (!list.Required) {
    items << QString();
    if (selected < 0 && list.Code.isEmpty()) selected = int(items.size()) - 1;
  }
  if (selected < 0 && !list.Code.isEmpty()) {
    items << AppendedItem(list.Table, list.Code);
    selected = int(items.size()) - 1;
  }
  combo.SetItems(items);
  combo.SetItemIndex(selected);
  FitComboDropDownWidth(combo);
}

QString GetComboCode(const QString& table, const TComboBox& combo) {
  const int index = combo.ItemIndex();
  if (index < 0) return {};
  const QStringList codes = GetCachedCodes(table);
  if (index < codes.size()) return codes[index];
  const QString item = combo.SelectedItem();
  if (item == WholeUniversity && table.compare("FAK", Qt::CaseInsensitive) == 0) return InstallationCode;
  return item.startsWith(Unknown) ? item.mid(Unknown.size()) : QString();
}

bool SelectComboCode(const QString& table, const QString& code, TComboBox& combo) {
  const QStringList codes = GetCachedCodes(table), items = combo.Items();
  int index = int(codes.indexOf(code));
  if (index < 0) {
    const QString wanted = code.isEmpty() ? QString() : AppendedItem(table, code);
    for (int i = int(codes.size()); i < items.size() && index < 0; ++i) {
      if (items[i] == wanted) index = i;
    }
  }
  combo.SetItemIndex(index);
  return index >= 0;
}

void FitComboDropDownWidth(TComboBox& combo) { combo.SetDropDownWidth(0); }
