// "Nastavení společné hodnoty": writes one value into one column of many rows of a grid. Each row is posted, so it is
// checked and stored by the dataset's own BeforePost.
#pragma once

class Dataset;

struct CommonValue {
  Dataset& Rows;
  QString Column = {}, Caption = {};
  QString Preset = {}, CodeList = {};
  std::function<QString(Dataset& row)> Name = {};  // how messages name a row; unset = its key
  bool AsksFirst = false;
  bool AsksToReplace = false;  // only when some have another value; a flag that is not set is none
  // What else the rows from `first` on lose by the value: a line of the question, which is then asked in any case.
  std::function<QString(const QString& value, int first)> AlsoLost = {};
  // For the last two, Rows is a MemoryTable whose BeforePost shows nothing: a run is one transaction.
  enum {
    EachRow,
    EachRun,
    // Nothing is stored before "Potvrď", and "Vrať" brings the former values back. A run only tries its writes, so
    // that nobody waits for locks while the user decides.
    WhenConfirmed
  } Stores = EachRow;
  bool OffersStop = false;  // at a change of the sort in force; Rows has its columns
};
bool SetCommonValue(const CommonValue& value);  // false: what it had set was taken back

// While the dialog is open. An Error of BeforePost is then shown by the dialog, an Abort only stops it, and whom a
// LeftOut keeps out is named at the end.
inline bool CommonValueRunning = false;
