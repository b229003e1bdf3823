// The examinations of the current study as the tab "Zkoušky" lists them. Every command that changed examinations opens
// them anew here.
#pragma once

void OpenExamsQuery(const QString& year = {}, const QString& semester = {}, const QString& pair = {});  // with the cursor on that one; no year = on the last
