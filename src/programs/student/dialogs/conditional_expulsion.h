// "Podmíněné vyloučení ze studia": the periods in which a student is expelled if he breaks the conditions. The main
// window opens it from the tab "Stav".
#pragma once

bool ShowConditionalExpulsion(const QString& sident, bool mayEdit);  // always true
