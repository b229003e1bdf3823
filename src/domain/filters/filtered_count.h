// How many records the filter or quick selection in force leaves. The main windows answer it for their list.
#pragma once

QString CountRecordsInFilter(bool showResult);  // of CurrentAgendaTable; "" = it failed, which was told
