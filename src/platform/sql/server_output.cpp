// DBMS_OUTPUT: what blocks and stored code print; Session::OutputLines reads it.
#include "platform/sql/stored_code.h"

// Each call appends one entry to the connection's OutputLines, where the text waits until somebody
// takes it.
static const StoredProcedure putLine("DBMS_OUTPUT.PUT_LINE", { { "A" } }, [](Connection& database, ParamList& params) {
  database.OutputLines << params["A"].Value.toString();
});

// Does nothing, since PUT_LINE collects lines whether or not this was called. It is registered so
// that blocks calling it find it.
static const StoredProcedure enable("DBMS_OUTPUT.ENABLE",
                                    { { "BUFFER_SIZE", DataType::Number, ParamDirection::In, true } },
                                    [](Connection&, ParamList&) {});

static const StoredProcedure getLines("DBMS_OUTPUT.GET_LINES",
                                      { { "LINES", DataType::Text, ParamDirection::Out },
                                        { "NUMLINES", DataType::Number, ParamDirection::InOut } },
                                      [](Connection& database, ParamList& params) {
                                        // Takes all lines and leaves the list empty, so a second
                                        // call in a row returns none. After three PUT_LINE calls
                                        // NUMLINES comes back as 3.
                                        const QStringList lines = std::exchange(database.OutputLines, {});
                                        params["LINES"].Value = QVariant(lines).toList();
                                        params["NUMLINES"].Value = lines.size();
                                      });
