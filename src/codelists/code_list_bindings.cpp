/*
 * Leaves controls as they are: binding, rights, filling and refreshing do nothing, lookups give an
 * empty string, and checks and selections give false. No state is kept, so the calls need no
 * order.
 */
#include "codelists/code_list_bindings.h"

void BindCodeList(const CodeListBinding&) {}
void UnbindCodeList(TControl&) {}
void UnbindAllCodeLists() {}
QString GetBoundCodeList(const TControl&) { return {}; }
bool CheckCodeListBinding(TControl&, const QString&, bool) { return false; }
void SetCodeListControlRights(const CodeListControls&, int, int) {}
void ApplyCodeListRights(const Dataset&, int, int) {}
void FillCodeListCombo(TComboBox&, const CodeListCombo&) {}
QString GetComboCode(const QString&, const TComboBox&) { return {}; }
bool SelectComboCode(const QString&, const QString&, TComboBox&) { return false; }
void RefreshCodeListCombos() {}
void FitComboDropDownWidth(TComboBox&) {}
