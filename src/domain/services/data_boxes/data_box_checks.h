// Makes sure that it is known who has a data box, for the current row of the main window's list or for all its rows:
// before a document is generated or imported, and on the user's command.
#pragma once

class Dataset;

struct DataBoxQuestion {
  QString DocumentType = {};
  bool AllRows = false;
  // Asks no service and shows nothing: it is false when somebody has a box or waits for its verification.
  bool Quiet = false;
  Dataset* List = nullptr;                    // in place of the main window's
  const QSet<QString>* Addressees = nullptr;  // of a quiet run: keys of the rows that get the document; null = all
  // Set: a run over all rows may be true although some boxes are not verified, and leaves these keys out.
  QSet<QString>* Unverified = nullptr;
};
inline const QString kDataBoxUnverified = "datová schránka není ověřena";
// True means that the document may be made. A quiet run names the persons with a box in `text`.
bool CheckDataBoxesForDocument(const DataBoxQuestion& question, QString* text = nullptr);
bool RunDataBoxCheck(const DataBoxQuestion& question, QString* text = nullptr);

// Asks the database's own process to look for the boxes; for a single person it waits for the outcome.
void CheckDataBoxesBulk(bool allRows);
// What the person's links say that were written since the request; none while there is no answer.
std::optional<QString> DescribeDataBoxState(const QString& person, const QDateTime& since);
