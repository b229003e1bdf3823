// The photograph that a trainee sent with the web application is to become the person's.
#include "database/routines/answers.h"

// Stored code cannot call NotBuiltYet, so it raises the same text.
static const StoredProcedure transfer("STDOWNER.PRENES_FOTO_STAZISTY",
                                      { TextIn("P_FOTO"), TextIn("P_KDO"), TextIn("P_OIDENT"), TextIn("P_RODC") },
                                      [](Connection&, ParamList&) {
                                        ThrowOra(20000, -1, "\"Přenos fotografie stážisty\" není k dispozici.");
                                      });
