// The study is changed only between "Oprava studia" or "Nový student" and "&OK" or "&Návrat"; these run the edit and
// save it.
#pragma once
#include "shell/saved_field_values.h"
struct TComponent;

inline bool NewStudyMode = false;               // the study being entered does not exist yet
inline SavedFieldValues SavedNewStudyDefaults;  // values of a saved new study, offered for the next ones

void MStEditClick(TComponent* sender);
void BStudEndEdit(TComponent* sender);  // BStudPostRefresh saves, BStudCancel does not
