// One column of a dataset. A field reads the dataset's active row: the cursor, or the row of a RowScope.
#pragma once
#include "platform/sql/row_set.h"

class Dataset;

class Field {
 public:
  QString Name;        // as the database gives it, upper case
  QString Label = {};  // title of its grid column; the name unless set
  DataType Type = DataType::Text;
  int Size = 0, Precision = 0, Scale = 0;
  int DisplayWidth = 0;  // characters
  bool Visible = true, ReadOnly = false, Calculated = false;
  int Group = 0;                              // field group for the rights masks
  int Tag = 0;                                // plain data for the windows
  std::function<void(Field&)> OnChange = {};  // after Set during an edit; one slot

  bool Editable() const;  // people may change it: neither the field nor its dataset is only for reading
  bool IsNull() const;
  QString Text() const;         // as shown: dd.mm.yyyy [hh:nn:ss], decimal point; "" for NULL
  QString DisplayText() const;  // the same for the screen: decimals in the user's locale, which Set takes back
  int AsInt() const;            // 0 for NULL
  qint64 AsLong() const;
  double AsNumber() const;
  qint64 AsMoney() const;    // whole hundredths, exact
  QDateTime AsDate() const;  // null for NULL
  QDate AsDay() const;       // the date without its time; null for NULL
  QChar AsLetter() const;    // the first character; a null character for NULL
  bool AsFlag() const;       // "A"
  QByteArray AsBytes() const;
  QVariant Value() const;           // of the field's type; invalid for NULL
  void Set(const QVariant& value);  // starts an edit unless one runs; text that the type cannot hold throws Error
  void SetMoney(qint64 hundredths);
  void Clear();
  QVariant OldValue() const;  // before the edit
  QString OldText() const;
  bool Changed() const;  // by the edit in progress
  Dataset& Owner() const { return *owner_; }
  int Index() const { return index_; }

 private:
  friend class Dataset;
  Dataset* owner_ = nullptr;
  int index_ = 0;
};

// As a RowSet keeps it; throws Error when the type cannot hold it.
QByteArray CellOfValue(const QVariant& value, const Field& field);
