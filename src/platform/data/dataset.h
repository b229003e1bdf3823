// Rows with a cursor, states and hooks. Query and MemoryTable are datasets; windows and rules read and write
// the database through them.
#pragma once
#include "platform/data/field.h"

using Hook = std::function<void()>;  // one replaceable slot, not a list of listeners; may throw Abort

enum class DatasetState { Closed, Browse, Edit, Insert };

struct DatasetWatcher {  // what controls and data sources are told; windows use the hooks
  virtual ~DatasetWatcher() = default;
  // Opened, closed, refreshed, rows came or went; the current row may be another one, too.
  virtual void RowsChanged() {}
  virtual void RowChanged() {}          // the cursor stands elsewhere, or its row was read again
  virtual void FieldChanged(Field&) {}  // a value of the active row changed
  virtual void StateChanged() {}
  virtual void StoreTypedText() {}  // text still in an editor goes into its field before a post
  virtual void Gone() {}            // what it watches is at its end: a window destroys its parts in any order
};

class Dataset {
 public:
  Hook BeforeOpen, AfterOpen, BeforeClose, AfterClose, BeforeEdit, AfterEdit, BeforeInsert, AfterInsert, BeforePost,
      AfterPost, BeforeCancel, AfterCancel, BeforeDelete, AfterDelete, AfterScroll, CalcFields;
  QString Name = {};  // of the component, for messages and error files
  // While set, whatever would move the cursor, read the rows again or close them throws: only Post and Cancel end an
  // edit. It keeps a record from being saved past its window's checks.
  bool Pinned = false;
  // Called when Close is about to drop typed values. That is a fault of the caller; tests fail on it.
  static std::function<void(const Dataset&)> AtLostEdit;

  Dataset() = default;
  Dataset(const Dataset&) = delete;
  virtual ~Dataset();

  void Open();
  void Close();    // an edit must have been posted or cancelled: see SettleEdit
  void Refresh();  // reads again; the cursor keeps its row number, not its record
  void Edit();
  void Insert();      // above the present row
  void InsertLast();  // below all rows
  void Post();        // a database error leaves the row in edit with all that was typed
  void Cancel();
  void Delete();
  void SettleEdit();      // posts a changed row and gives up an unchanged one, as leaving the row does
  void StoreTypedText();  // text still in a control goes into its field; throws when the field cannot hold it
  DatasetState State() const { return state_; }
  bool Active() const { return state_ != DatasetState::Closed; }
  bool Editing() const { return state_ == DatasetState::Edit || state_ == DatasetState::Insert; }
  bool Modified() const;
  virtual bool CanModify() const { return true; }  // else Edit, Insert and Delete throw

  int Count() const;
  bool Empty() const { return Count() == 0; }
  int Row() const { return row_; }  // the cursor, from 0; -1 without rows
  void GoTo(int row);               // leaving a row posts it
  void First();
  void Next();
  void Prior();
  void Last();
  bool Bof() const { return bof_; }  // the last move met the first row; true without rows
  bool Eof() const { return eof_; }  // the last move went past the last row; true without rows
  bool Locate(const QStringList& columns, const QStringList& texts);  // compared as text; false = the cursor stays

  Field& operator[](QAnyStringView column);  // throws Error for a column that is not there
  Field* FindField(QAnyStringView column);   // null when it is not there
  std::vector<Field*> Fields();
  void AddCalculated(const QString& name, DataType type, int size = 0);  // filled by CalcFields, kept for each row

  class RowScope {  // while it lives, fields read this row; nothing moves
   public:
    RowScope(Dataset& dataset, int row);
    ~RowScope();
    RowScope(const RowScope&) = delete;

   private:
    Dataset& dataset_;
    int before_;
  };
  class Hold {  // controls keep still and see one change at the end
   public:
    explicit Hold(Dataset& dataset);
    ~Hold();
    Hold(const Hold&) = delete;

   private:
    Dataset& dataset_;
  };

  using Cells = std::vector<QByteArray>;  // a row being edited; empty = NULL, else as in a RowSet
  class KeptEdit {  // the edit as it is now, with all that was typed: for saves that may be taken back
   public:
    explicit KeptEdit(Dataset& dataset);
    // After a post that was rolled back, or a cancelled edit; without hooks. Not once the rows were read again.
    void PutBack();
    KeptEdit(const KeptEdit&) = delete;

   private:
    Dataset& dataset_;
    const DatasetState state_;
    Cells edited_, before_;
    std::vector<int> order_;
    int row_, newerRow_;
    bool touched_;
  };

  void Watch(DatasetWatcher* watcher);
  void Unwatch(DatasetWatcher* watcher);

 protected:
  virtual std::shared_ptr<RowSet> Load() = 0;  // all rows, for Open and Refresh; null when there are none to be had
  // Else people may not edit the field; code may set it.
  virtual bool Writable(const ResultColumn&) const { return true; }
  virtual void Store() {}            // writes the edited row; may put into it what the database made of it
  virtual void Remove() {}           // removes the cursor's row for good
  virtual void RowEditBegins() {}    // after BeforeEdit, the row still unchanged; throws when it must not be edited
  virtual void RowEditEnds() {}      // posted, cancelled or closed
  virtual std::vector<int> Order();  // the rows of stored_ that are seen, as they follow each other
  // A row of stored_ was written anew at another place, without an edit; false = refused.
  virtual bool KeepsRow(int, int) { return false; }

  void TakeRows(std::shared_ptr<RowSet> rows);  // makes the fields and the order of the rows
  void MakeFields();                            // from the columns of the rows; a column that was there keeps its field
  void Opened();                                // state, cursor, hooks and controls after the rows have come
  void RowsMoved();                             // the order was changed by hand: the controls look again
  int StoredRow(int row) const { return order_[size_t(row)]; }
  // The edited row is stored otherwise by now. The edit goes on from those values; what was typed stays.
  void TakeNewerRow(const Cells& cells);
  bool AskAt(int stored, const std::function<bool()>& question);  // fields read this row of stored_ meanwhile

  std::shared_ptr<RowSet> stored_;  // what was read, and behind it what was written since
  std::vector<int> order_;          // for each row that is seen its place in stored_
  Cells edited_, before_;           // the row in edit or insert, now and at its begin
  DatasetState state_ = DatasetState::Closed;

 private:
  friend class Field;
  static constexpr int Inserted = -1, Nothing = -2, Cursor = -3;  // in place of a stored row
  int ActiveRow() const;
  bool ReadsEditedRow() const { return Editing() && ActiveRow() == order_[size_t(row_)]; }
  QByteArrayView CellOf(const Field& field) const;
  void SetCell(Field& field, const QByteArray& cell);
  void SetCellInScope(Field& field, const QByteArray& cell);
  Cells& Calculate(int row);
  void DropCalculated();
  void InsertAt(bool last);
  void BeginEdit(DatasetState state);
  void EndEdit();
  void RequireModifiable() const;
  void RequireUnpinned() const;
  void RestartFrom(int stored);
  void MoveTo(int row);
  void SetState(DatasetState state);
  int IndexOf(QAnyStringView column) const;
  void TellWatchers(const std::function<void(DatasetWatcher&)>& tell);
  void TellRows();

  int row_ = -1, active_ = Cursor;
  bool bof_ = true, eof_ = true;
  bool touched_ = false;    // a field was set since the edit began
  int newerRow_ = Nothing;  // in stored_: the last one that TakeNewerRow took
  int held_ = 0;
  DatasetState heldState_ = DatasetState::Closed;
  std::vector<std::unique_ptr<Field>> fields_;
  std::vector<int> places_;  // hash table of the field names
  std::unordered_map<int, Cells> calculated_;
  Cells* calculating_ = nullptr;  // of the row that CalcFields is filling
  int calculatedRow_ = Nothing;
  bool calculationFailed_ = false;
  std::vector<DatasetWatcher*> watchers_;
};
