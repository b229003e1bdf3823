// One line for one statement, for the developers in a debug session.
#pragma once

void MiniSqlTool();  // in a debug session only
