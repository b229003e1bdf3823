#include "platform/sql/block_interpreter.h"

void RunBlock(Connection&, const QString&, ParamList&) { throw DbError("ORA-03001: unimplemented feature"); }
