// The fields of a dataset: how they are found by name, read the active row and keep calculated values.
#include "platform/data/dataset.h"
#include "platform/house.h"

// Hashes without regard to case, as IndexOf compares. ASCII code units are the same numbers in
// Latin-1, UTF-8 and UTF-16, so a name finds its slot whichever way the caller spells it.
static size_t HashName(QAnyStringView name) {
  size_t hash = 5381;
  name.visit([&](auto text) {
    for (qsizetype i = 0; i < text.size(); ++i) {
      const auto c = [&] {
        if constexpr (std::is_same_v<decltype(text), QStringView>)
          return uint(text[i].unicode());
        else
          return uint(uchar(QLatin1StringView(reinterpret_cast<const char*>(text.data()), text.size())[i].toLatin1()));
      }();
      if (c >= 0x80) {  // letters beyond ASCII are spelt differently in each encoding
        // All such names share the start value; IndexOf tells them apart by comparing.
        hash = 5381;
        return;
      }
      // The bit 0x20 folds case: "ID" and "id" both give 177678, then 5863474.
      hash = hash * 33 + (c | 0x20);
    }
  });
  return hash;
}

int Dataset::IndexOf(QAnyStringView column) const {
  // Before the first MakeFields there is no slot to probe, and size() - 1 would wrap around.
  if (places_.empty()) return -1;
  // Linear probing: the mask works because the size is a power of two, and the walk ends at a free
  // slot (-1). Of two columns with one name the first is found, as MakeFields enters them in
  // order.
  for (size_t i = HashName(column) & (places_.size() - 1); places_[i] >= 0; i = (i + 1) & (places_.size() - 1)) {
    if (QAnyStringView::compare(fields_[size_t(places_[i])]->Name, column, Qt::CaseInsensitive) == 0) return places_[i];
  }
  return -1;
}

// Needs stored_. A field with the same name and type is reused, so pointers to it, its label,
// width and OnChange survive a reload; stored fields that match no column are destroyed, and
// pointers to them dangle. Stored columns come first, so their position in fields_ is also their
// column number.
void Dataset::MakeFields() {
  std::vector<std::unique_ptr<Field>> old = std::exchange(fields_, {});
  const auto take = [&](const ResultColumn& column) {
    for (std::unique_ptr<Field>& field : old) {
      if (field && !field->Calculated && field->Name == column.Name && field->Type == column.Type)
        return std::move(field);
    }
    auto made = std::make_unique<Field>();
    made->Name = made->Label = column.Name;
    made->Type = column.Type;
    made->ReadOnly = !Writable(column);
    return made;
  };
  for (const ResultColumn& column : stored_->Columns) {
    std::unique_ptr<Field> field = take(column);
    field->Size = column.Size;
    field->Precision = column.Precision;
    field->Scale = column.Scale;
    if (field->DisplayWidth == 0)
      field->DisplayWidth = column.Type == DataType::Date ? 10 : column.Size > 0 ? column.Size : 10;
    field->owner_ = this;
    field->index_ = int(fields_.size());
    fields_.push_back(std::move(field));
  }
  // Calculated fields count from 0 again, because their index points into a row of calculated
  // cells. With 3 columns and 2 calculated fields, the last one stands at fields_[4] but has index
  // 1.
  int calculated = 0;
  for (std::unique_ptr<Field>& field : old) {
    if (!field || !field->Calculated) continue;
    field->index_ = calculated++;
    fields_.push_back(std::move(field));
  }
  // Less than half full, so a free slot is left to end a search: 3 fields give 7, rounded up to 8
  // slots.
  places_.assign(std::bit_ceil(fields_.size() * 2 + 1), -1);
  for (size_t n = 0; n < fields_.size(); ++n) {
    size_t i = HashName(fields_[n]->Name) & (places_.size() - 1);
    while (places_[i] >= 0) i = (i + 1) & (places_.size() - 1);
    places_[i] = int(n);
  }
}

Field* Dataset::FindField(QAnyStringView column) {
  const int index = IndexOf(column);
  return index < 0 ? nullptr : fields_[size_t(index)].get();
}

Field& Dataset::operator[](QAnyStringView column) {
  if (Field* field = FindField(column)) return *field;
  throw Error(QString("Sloupec %1 v seznamu %2 není.").arg(column.toString(), Name));
}

std::vector<Field*> Dataset::Fields() {
  std::vector<Field*> fields;
  for (const std::unique_ptr<Field>& field : fields_) fields.push_back(field.get());
  return fields;
}

void Dataset::AddCalculated(const QString& name, DataType type, int size) {
  if (FindField(name)) return;
  auto field = std::make_unique<Field>();
  field->Name = field->Label = name.toUpper();
  field->Type = type;
  field->Size = field->DisplayWidth = size;
  field->Calculated = field->ReadOnly = true;
  field->owner_ = this;
  fields_.push_back(std::move(field));
  if (!stored_) stored_ = std::make_shared<RowSet>();
  MakeFields();
  // Cells kept so far were made for fewer calculated fields; the new index would run past their
  // end.
  DropCalculated();
}

// Gives a row number in stored_, not a position in the list: with order_ {4, 7} and row_ 1 it is
// 7.
int Dataset::ActiveRow() const { return active_ != Cursor ? active_ : row_ >= 0 ? order_[size_t(row_)] : Nothing; }

QByteArrayView Dataset::CellOf(const Field& field) const {
  const int row = ActiveRow();
  // A scope may outlive the rows it was made for.
  if (row == Nothing || !Active() || row >= stored_->Count()) return {};
  if (field.Calculated) {
    // While CalcFields runs, a calculated field reads the cells being filled, so one may build on
    // another set before it without starting the calculation again.
    if (calculating_ && row == calculatedRow_) return (*calculating_)[size_t(field.index_)];
    const auto found = calculated_.find(row);
    return found != calculated_.end() ? found->second[size_t(field.index_)]
                                      : const_cast<Dataset*>(this)->Calculate(row)[size_t(field.index_)];
  }
  if (ReadsEditedRow()) return edited_[size_t(field.index_)];
  return stored_->Cell(row, field.index_);
}

void Dataset::SetCell(Field& field, const QByteArray& cell) {
  if (field.Calculated) {
    if (!calculating_) throw Error("Vypočtený sloupec " + field.Name + " nelze měnit.");
    (*calculating_)[size_t(field.index_)] = cell;
    return;
  }
  if (calculating_) throw Error("Při výpočtu sloupců nelze měnit sloupec " + field.Name + ".");
  // A scope on the cursor's own row goes on to the normal edit below; one on another row changes
  // that row directly.
  if (active_ != Cursor && !(row_ >= 0 && active_ == order_[size_t(row_)])) return SetCellInScope(field, cell);
  if (!Editing()) Edit();
  if (!Editing()) throw Abort();
  QByteArray& old = edited_[size_t(field.index_)];
  if (old == cell) return;
  old = cell;
  touched_ = true;
  // Dropped before anyone is told, so that watchers and OnChange read freshly calculated values.
  calculated_.erase(order_[size_t(row_)]);
  TellWatchers([&](DatasetWatcher& watcher) { watcher.FieldChanged(field); });
  if (field.OnChange) field.OnChange(field);
}

// Rows in memory may be changed where they stand, without an edit and its hooks.
void Dataset::SetCellInScope(Field& field, const QByteArray& cell) {
  if (active_ == Nothing) throw Error("Měnit lze jen řádek, který je v seznamu.");
  for (int i = 0; i < int(stored_->Columns.size()); ++i)
    stored_->AddCell(i == field.index_ ? QByteArrayView(cell)
                                       : QByteArrayView(stored_->Cell(active_, i).toByteArray()));
  stored_->EndRow();
  const int made = stored_->Count() - 1;
  if (!KeepsRow(active_, made)) throw Error("Měnit lze jen aktuální řádek.");
  // The changed copy stands at the end of stored_ and takes over the old row's place: with 5 rows,
  // changing row 2 turns order_ {0, 1, 2} into {0, 1, 5}. The scope follows, so its next Set
  // builds on this copy.
  std::replace(order_.begin(), order_.end(), active_, made);
  calculated_.erase(active_);
  active_ = made;
}

Dataset::Cells& Dataset::Calculate(int row) {
  Cells cells(
      size_t(std::count_if(fields_.begin(), fields_.end(), [](const auto& field) { return field->Calculated; })));
  {
    // Calculations can nest when CalcFields reads a calculated field of another row, so the outer
    // state is put back even after an exception.
    const auto back = qScopeGuard([this, active = active_, calculating = calculating_, before = calculatedRow_] {
      active_ = active;
      calculating_ = calculating;
      calculatedRow_ = before;
    });
    active_ = calculatedRow_ = row;
    calculating_ = &cells;
    try {
      if (CalcFields) CalcFields();
    } catch (const Abort&) {
    } catch (const std::exception& error) {  // told once; painting goes on with empty cells
      if (!std::exchange(calculationFailed_, true)) ReportError(error);
    }
  }
  // Kept after a failure too, so the hook is not run again at each read of this row.
  return calculated_[row] = std::move(cells);
}

void Dataset::DropCalculated() { calculated_.clear(); }
