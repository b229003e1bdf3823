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

  void RowsChanged() override { ShowField(true); }
  void RowChanged() override { ShowField(true); }
  void FieldChanged(Field& field) override;
  void StateChanged() override { ShowState(); }
  void StoreTypedText() override { Store(); }
  void Gone() override { source_ = nullptr; }

 protected:
  explicit BoundControl(const TControl& self) : self_(self) {}
  virtual void Show(const QString& text, bool anotherRow) = 0;  // field to control
  virtual QString Typed() const = 0;                            // what goes into the field
  virtual void ShowState() {}                                   // may it be typed into now?
  void ShowField(bool anotherRow);
  void Changed(bool byUser);  // the control shows something new; the user's change starts an edit or is taken back
  void Store();               // writes it, if there is anything new

 private:
  const TControl& self_;
  DataSource* source_ = nullptr;
  bool showing_ = false, dirty_ = false;
};

void BindFields(TComponent& box, DataSource& source);  // all bound controls inside that have no source yet

struct TDBEdit : TEdit, BoundControl {
  explicit TDBEdit(const QString& name, TForm* owner = Building);
  bool ReadOnly() const override { return readOnly_; }
  void SetReadOnly(bool readOnly) override;

 protected:
  void Show(const QString& text, bool anotherRow) override;
  QString Typed() const override { return Text(); }
  void ShowState() override;
  void Leaving() override { Store(); }

 private:
  bool readOnly_ = false;
};

struct TDBMemo : TMemo, BoundControl {
  explicit TDBMemo(const QString& name, TForm* owner = Building);
  bool ReadOnly() const override { return readOnly_; }
  void SetReadOnly(bool readOnly) override;

 protected:
  void Show(const QString& text, bool anotherRow) override;
  QString Typed() const override { return Text(); }
  void ShowState() override;
  void Leaving() override { Store(); }

 private:
  bool readOnly_ = false;
};

struct TDBText : TLabel, BoundControl {  // a label that shows a field
  explicit TDBText(const QString& name, TForm* owner = Building);

 protected:
  void Show(const QString& text, bool) override { SetText(text); }
  QString Typed() const override { return Text(); }
};

struct TDBCheckBox : TCheckBox, BoundControl {
  QString ValueChecked = "A", ValueUnchecked = "N";
  explicit TDBCheckBox(const QString& name, TForm* owner = Building);
  void SetReadOnly(bool readOnly);

 protected:
  void Show(const QString& text, bool) override { SetChecked(text == ValueChecked); }
  void ShowState() override;
  QString Typed() const override { return Checked() ? ValueChecked : ValueUnchecked; }

 private:
  bool readOnly_ = false;
};

struct TDBRadioGroup : TRadioGroup, BoundControl {
  QStringList Values;  // of the items; the items themselves unless set
  explicit TDBRadioGroup(const QString& name, TForm* owner = Building);

 protected:
  void Show(const QString& text, bool) override {
    SetItemIndex(int((Values.isEmpty() ? Items() : Values).indexOf(text)));
  }
  QString Typed() const override { return (Values.isEmpty() ? Items() : Values).value(ItemIndex()); }
};

struct TDBLookupComboBox : TComboBox, BoundControl {
  explicit TDBLookupComboBox(const QString& name, TForm* owner = Building);
  ~TDBLookupComboBox() override;
  // Read again whenever its rows change.
  void SetList(DataSource* list, const QString& keyField, const QString& listField);

 protected:
  void Show(const QString& text, bool) override;
  QString Typed() const override { return Data(ItemIndex()).toString(); }

 private:
  void Fill();
  struct ListWatcher;
  std::unique_ptr<ListWatcher> list_;
};
