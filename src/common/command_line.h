// Words with which the program was started.
#pragma once

bool IsCommandLineSwitch(const QString& word);  // without regard to case
