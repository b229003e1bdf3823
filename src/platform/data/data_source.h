// Joins controls to a dataset; it may be pointed to another one at any time.
#pragma once
#include "platform/data/dataset.h"

class DataSource : public DatasetWatcher {
 public:
  bool AutoEdit = true;                            // typing starts an edit
  bool Enabled = true;                             // false: controls show nothing
  std::function<void(Field* field)> OnDataChange;  // null: another row
  std::function<void()> OnStateChange;

  explicit DataSource(Dataset* dataset = nullptr);
  ~DataSource() override;
  void Attach(Dataset* dataset);
  Dataset* Data() const { return dataset_; }
  void Watch(DatasetWatcher* watcher);  // the controls
  void Unwatch(DatasetWatcher* watcher);

  void RowsChanged() override;
  void RowChanged() override;
  void FieldChanged(Field& field) override;
  void StateChanged() override;
  void StoreTypedText() override;
  void Gone() override;

 private:
  template <class Tell>
  void TellWatchers(const Tell& tell);
  Dataset* dataset_ = nullptr;
  std::vector<DatasetWatcher*> watchers_;
};
