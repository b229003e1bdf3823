/*
 * Passes the notices of a dataset on to the watchers registered here, and changes of data or state
 * also to the hooks. It watches the dataset itself, so Attach and the destructor sign it off
 * before they let go of the pointer. When the dataset ends first, Gone clears the pointer and
 * nothing is left to sign off.
 */
#include "platform/data/data_source.h"

DataSource::DataSource(Dataset* dataset) { Attach(dataset); }

DataSource::~DataSource() {
  if (dataset_) dataset_->Unwatch(this);
  // The list is emptied first, so a watcher that calls Unwatch from Gone does not disturb the
  // loop.
  for (DatasetWatcher* watcher : std::exchange(watchers_, {})) watcher->Gone();
}

void DataSource::Gone() {
  // No Unwatch is needed: the dataset has emptied its own list before it calls this.
  dataset_ = nullptr;
  TellWatchers([](DatasetWatcher& watcher) { watcher.RowsChanged(); });
}

void DataSource::Attach(Dataset* dataset) {
  if (dataset_) dataset_->Unwatch(this);
  dataset_ = dataset;
  if (dataset_) dataset_->Watch(this);
  StateChanged();
  RowsChanged();
}

void DataSource::Watch(DatasetWatcher* watcher) { watchers_.push_back(watcher); }
void DataSource::Unwatch(DatasetWatcher* watcher) { std::erase(watchers_, watcher); }

template <class Tell>
void DataSource::TellWatchers(const Tell& tell) {
  const std::vector<DatasetWatcher*> watchers = watchers_;  // a control may come or go meanwhile
  for (DatasetWatcher* watcher : watchers) {
    // The copy may still hold a watcher that an earlier one removed, and its pointer may be dead.
    // One added meanwhile is not told this time.
    if (std::find(watchers_.begin(), watchers_.end(), watcher) != watchers_.end()) tell(*watcher);
  }
}

void DataSource::RowsChanged() {
  TellWatchers([](DatasetWatcher& watcher) { watcher.RowsChanged(); });
  if (OnDataChange) OnDataChange(nullptr);
}

void DataSource::RowChanged() {
  TellWatchers([](DatasetWatcher& watcher) { watcher.RowChanged(); });
  if (OnDataChange) OnDataChange(nullptr);
}

void DataSource::FieldChanged(Field& field) {
  TellWatchers([&](DatasetWatcher& watcher) { watcher.FieldChanged(field); });
  if (OnDataChange) OnDataChange(&field);
}

void DataSource::StateChanged() {
  TellWatchers([](DatasetWatcher& watcher) { watcher.StateChanged(); });
  if (OnStateChange) OnStateChange();
}

void DataSource::StoreTypedText() {
  TellWatchers([](DatasetWatcher& watcher) { watcher.StoreTypedText(); });
}
