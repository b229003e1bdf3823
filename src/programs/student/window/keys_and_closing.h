// The main window from its first activation to its end: code lists of the study's fields, change of the role, the keys
// of the window, and what has to be in order before it closes.
#pragma once
#include "domain/codelists/code_list_bindings.h"
struct TFStudent;

std::vector<CodeListBinding> StudyCodeLists(TFStudent& window);
// False while a study is edited; else what is open is put away.
bool MayCloseStudentWindow(TFStudent& window, bool reallyCloses);
