// The queue from which the accounting system takes its messages.
#include "database/routines/answers.h"

static void Enqueue(Connection& database, ParamList& params) {
  ParamList values = { { "QUEUE_NAME", params["P_QUEUE"].Value }, { "MESSAGE", params["P_MESSAGE"].Value } };
  values["ID"].Direction = ParamDirection::Out;
  values["ID"].Type = DataType::Number;
  database.Run(
      "INSERT INTO FISFRONTA (FRONTA, ZPRAVA, DT) VALUES (:QUEUE_NAME, :MESSAGE, SYSDATE) RETURNING ID INTO :ID",
      values);
  params["PX_OUT"].Value = values["ID"].Value.toString();
}

// The three options between the queue and the receipt ask for an answer; none is awaited.
static const StoredProcedure send("SendAQxml",
                                  { { "P_MESSAGE", DataType::Memo },
                                    TextIn("P_QUEUE"),
                                    MaybeText("P_WAIT"),
                                    MaybeText("P_ANSWER_QUEUE"),
                                    MaybeText("P_TIMEOUT"),
                                    TextOut("PX_OUT") },
                                  Enqueue);
