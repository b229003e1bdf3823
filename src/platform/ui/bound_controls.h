// Controls that show and write a column of a dataset. Typing starts an edit unless the data source says no;
// the text goes into the field when the control is left and before every post.
#pragma once
#include "platform/data/data_source.h"
#include "platform/ui/controls.h"

class BoundControl : public DatasetWatcher {  // the data side of a control; dynamic_cast tells whether one has it
 public:
  QString DataField;  // empty: the name without its leading "Edit" or "Memo"
  ~BoundControl() override;
  DataSource* Source() const { return source_; }
  void SetDataSource(DataSource* source);
  Field* BoundField() const;   // null without an open dataset or such a column
  bool FieldEditable() const;  // typing would be taken

  void RowsChanged() override { Show(); }
  void RowChanged() override { Show(); }
  void FieldChanged(Field& field) override;
  void StateChanged() override {}
  void StoreTypedText() override { Store(); }

 protected:
  explicit BoundControl(const TControl& self) : self_(self) {}
  virtual void Show() = 0;  // field to control
  virtual void Store() {}   // control to field
  bool BeginEdit();         // before the first typed character; false = not allowed
  bool showing_ = false;

 private:
  const TControl& self_;
  DataSource* source_ = nullptr;
};

void BindFields(TComponent& box, DataSource& source);  // all bound controls inside that have no source yet

struct TDBEdit : TEdit, BoundControl {
  explicit TDBEdit(const QString& name, TForm* owner = Building);
  void SetReadOnly(bool readOnly) override;

 private:
  void Show() override;
  void Store() override;
  bool readOnly_ = false;
};

struct TDBMemo : TMemo, BoundControl {
  explicit TDBMemo(const QString& name, TForm* owner = Building);

 private:
  void Show() override;
  void Store() override;
};

struct TDBText : TLabel, BoundControl {
  explicit TDBText(const QString& name, TForm* owner = Building);

 private:
  void Show() override;
};

struct TDBCheckBox : TCheckBox, BoundControl {
  QString ValueChecked = "A", ValueUnchecked = "N";
  explicit TDBCheckBox(const QString& name, TForm* owner = Building);

 private:
  void Show() override;
  void Store() override;
};

struct TDBRadioGroup : TRadioGroup, BoundControl {
  QStringList Values;  // of the items; the items themselves unless set
  explicit TDBRadioGroup(const QString& name, TForm* owner = Building);

 private:
  void Show() override;
  void Store() override;
};

struct TDBLookupComboBox : TComboBox, BoundControl {
  explicit TDBLookupComboBox(const QString& name, TForm* owner = Building);
  void SetList(DataSource* list, const QString& keyField, const QString& listField);

 private:
  void Show() override;
  void Store() override;
  struct ListWatcher;
  std::shared_ptr<ListWatcher> list_;
};
