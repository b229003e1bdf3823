// The coded fields of an application and the code lists behind them.
#pragma once
#include "domain/codelists/code_list_bindings.h"
struct TFUchazec;

std::vector<CodeListBinding> ApplicationCodeLists(TFUchazec& window);
// Those whose choice depends on other fields; record/application_pickers opens it.
std::vector<std::pair<TEdit*, TControl*>> PickersOfTheirOwn(TFUchazec& window);
