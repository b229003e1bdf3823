// What the tabs say of the current application beside its fields: the state and the reason of the decision, the fee,
// the way into the web application and the term of matriculation. It follows the list by itself.
#pragma once

void ZobrazRozhodnuti();  // of the active tab
void ZobrazTerminImatrikulace();
