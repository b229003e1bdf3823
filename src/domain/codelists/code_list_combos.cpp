/*
 * Fills a combo box from the names and codes held in memory for a table, and keeps the code beside
 * each name as item data. Reading and selecting therefore go by that data, not by positions in the
 * held lists.
 */
#include "domain/codelists/code_list_combos.h"

#include "common/feature_switches.h"
#include "common/forms/zoom_and_forms.h"
#include "domain/codelists/code_list_metadata.h"
#include "shell/session_state.h"

static const QString WholeUniversity = "Celá VŠ", Unknown = "??? ";

static QString AppendedItem(const QString& table, const QString& code) {
  return table.compare("FAK", Qt::CaseInsensitive) == 0 && code == InstallationCode ? WholeUniversity : Unknown + code;
}

// Each item carries its code: the held table may be edited and read again while the combo still lists it.
void FillCodeListCombo(TComboBox& combo, const CodeListCombo& list) {
  // A desktop height of 1050 with rows of 21 gives 50 - 4 = 46 lines.
  combo.SetDropDownCount(IsDebugSession ? 20 : std::max(20, DesktopArea().height() / ZoomSize(21) - 4));
  const bool known = CodeExists({ .Table = list.Table, .Code = list.Code });  // first: it may read the table again
  const QStringList names = GetCachedNames(list.Table);                       // tells a missing table
  const QStringList codes = names.isEmpty() ? names : GetCachedCodes(list.Table);
  combo.SetItems({});
  for (qsizetype i = 0; i < names.size(); ++i) {
    // The current code stays listed even when Offers rejects it, or a valid old choice could not
    // be shown.
    if (!list.Offers || list.Offers(codes[i]) || codes[i] == list.Code) combo.Add(names[i], codes[i]);
  }
  if (!list.Required) combo.Add({}, QString());
  // An unacceptable code the table does have may be listed twice, so the appended item is selected
  // by position; a search would stop at the first.
  if (!list.Code.isEmpty() && (!list.Acceptable || !known)) {
    combo.Add(AppendedItem(list.Table, list.Code), list.Code);
    combo.SetItemIndex(combo.Count() - 1);
  } else {
    SelectComboCode(list.Table, list.Code, combo);
  }
  FitComboDropDownWidth(combo);
}

QString GetComboCode(const QString&, const TComboBox& combo) { return combo.Data(combo.ItemIndex()).toString(); }

bool SelectComboCode(const QString&, const QString& code, TComboBox& combo) {
  int index = 0;
  while (index < combo.Count() && combo.Data(index).toString() != code) ++index;
  const bool found = index < combo.Count();
  combo.SetItemIndex(found ? index : -1);
  return found;
}

void FitComboDropDownWidth(TComboBox& combo) { combo.SetDropDownWidth(0); }
