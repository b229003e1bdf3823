// Rows with a cursor, states and hooks. Query and MemoryTable are datasets; windows and rules read and write
// the database through them.
#pragma once
#include "platform/data/field.h"

using Hook = std::function<void()>;  // one replaceable slot, not a list of listeners; may throw Abort

enum class DatasetState { Closed, Browse, Edit, Insert };

struct DatasetWatcher {  // what controls and data sources are told; for platform/ only
  virtual ~DatasetWatcher() = default;
  virtual void RowsChanged() {}            // opened, closed, refreshed, rows came or went
  virtual void RowChanged() {}             // the cursor stands elsewhere
  virtual void FieldChanged(Field&) {}     // a value of the active row changed
  virtual void StateChanged() {}
  virtual void StoreTypedText() {}         // text still in an editor goes into its field before a post
};

class Dataset {
 public:
  Hook BeforeOpen, AfterOpen, BeforeClose, AfterClose, BeforeEdit, AfterEdit, BeforeInsert, AfterInsert,
      BeforePost, AfterPost, BeforeCancel, AfterCancel, BeforeDelete, AfterDelete, AfterScroll, CalcFields;
  QString Name = {};  // of the component, for messages and error files

  Dataset() = default;
  Dataset(const Dataset&) = delete;
  virtual ~Dataset();

  void Open();
  void Close();    // loses an unposted edit
  void Refresh();  // reads again; the cursor keeps its row number, not its record
  void Edit();
  void Insert();
  void Post();     // a database error leaves the row in edit with all that was typed
  void Cancel();
  void Delete();
  DatasetState State() const { return state_; }
  bool Active() const { return state_ != DatasetState::Closed; }
  bool Editing() const { return state_ == DatasetState::Edit || state_ == DatasetState::Insert; }
  bool Modified() const;

  int Count() const;
  bool Empty() const { return Count() == 0; }
  int Row() const { return row_; }  // from 0; -1 without rows
  void GoTo(int row);               // leaving a row posts it
  void First();
  void Next();
  void Prior();
  void Last();
  bool Bof() const;
  bool Eof() const;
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

  void Watch(DatasetWatcher* watcher);
  void Unwatch(DatasetWatcher* watcher);

 protected:
  DatasetState state_ = DatasetState::Closed;
  int row_ = -1;
};
