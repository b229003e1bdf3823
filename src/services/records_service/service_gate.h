// Whether documents go to the records service now, and the notices that say when it is out of order.
#pragma once
#include "shell/session_state.h"

// checkOutage: an announced outage ends the action with its message.
bool IsSpslActive(const QString& faculty = CurrentFaculty, bool checkOutage = false);
bool IsCommandLineSwitch(const QString& word);  // without regard to case
bool IsDocumentDebugMode();

enum class Notices { OfProgram, OfRecordsService };
QString GetNoticeBoardText(Notices which);  // "" = none; lines end with CR LF
