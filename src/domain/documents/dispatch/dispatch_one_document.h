// Dispatches one document: through the records service, by hand or through the web application. It asks and reports
// itself; the documents window and the repeated dispatch call it.
#pragma once
class Dataset;

struct DocumentDispatch {
  Dataset& Row;                          // of OpenDeliveryList
  int Type = -1;                         // -1 automatic, 1 to 17
  QString LinkId = {}, LinkSource = {};  // the document in the records service; empty = they are found here
  bool Ask = true;                       // for a confirmation
  bool Nonstandard = false;              // the type is not the default of the document
  bool CheckRoute = true;                // the automatic type follows the rules for decisions and students
  bool AppealsDataBox = false;           // a decision on an appeal goes to the data box or by post
  QString RepeatIdent = {};              // SPSLVYPRAVENIIDENT of a repeated dispatch
};
struct DispatchEnd {
  int RowId = 0;                 // 0 = it was not dispatched
  QString Code = {}, Text = {};  // what the records service answered
  explicit operator bool() const { return RowId != 0; }
};
DispatchEnd DispatchDocument(const DocumentDispatch& dispatch);
