// Forms and controls. Includes no widget header; the precompiled platform/base.h brings QString and
// the standard library.
#pragma once
#include "platform/drawing/canvas.h"
class QWidget;

struct TForm;
struct TComponent;
using Event = std::function<void(TComponent* sender)>;

extern TForm* Building;                                // the form whose members are being made

struct TComponent {
  const QString Name;
  TForm* const Owner;
  int Tag = 0;
  TComponent(const QString& name, TForm* owner);
  TComponent(const TComponent&) = delete;
  virtual ~TComponent() = default;
};

struct TControl : TComponent {
  Event OnClick, OnDblClick, OnChange, OnEnter, OnExit;   // one slot each; may be saved, replaced and put back
  QString Hint;                                        // plain data; shown as a tip while ShowHint
  using TComponent::TComponent;
  QString Text() const;
  void SetText(const QString& text);
  QString Caption() const { return Text(); }
  void SetCaption(const QString& caption) { SetText(caption); }
  bool Visible() const;                                // the control's own flag, whatever its parents are
  void SetVisible(bool visible);
  bool Enabled() const;
  void SetEnabled(bool enabled);
  Color Ground() const { return ground_; }
  void SetGround(Color color);
  void SetInk(Color color);
  void SetFont(const TextFont& font);
  int Width() const;
  void SetWidth(int width);
  int Height() const;
  void SetHeight(int height);
  bool Focused() const;
  bool CanFocus() const;
  void SetFocus();
  void Click();                                        // runs OnClick and the modal result, also when disabled
  TControl& operator()(const QString& caption);        // sets the caption inside a layout
  QWidget* Widget() const { return widget_; }          // for platform/ui only

 protected:
  void Attach(QWidget* widget);
  QWidget* widget_ = nullptr;
  Color ground_ = clWindow;
};

enum class Align { Left, Right, Center };
enum { mrNone, mrOk, mrCancel, mrAbort, mrRetry, mrIgnore, mrYes, mrNo };

struct TLabel : TControl {
  explicit TLabel(const QString& name, TForm* owner = Building);
  void SetAlignment(Align align);
  void SetWordWrap(bool wrap);
  void SetFocusControl(TControl& control);
};

struct TEdit : TControl {
  explicit TEdit(const QString& name, TForm* owner = Building);
  void SetMaxLength(int length);
  void SetPassword(bool hidden);
  bool ReadOnly() const;
  void SetReadOnly(bool readOnly);
  bool Modified() const;
  void SetModified(bool modified);
};

struct TDBEdit : TEdit {
  QString DataField;                                   // EditSROKP shows the column SROKP unless told otherwise
  explicit TDBEdit(const QString& name, TForm* owner = Building);
};

struct TButton : TControl {
  int ModalResult = mrNone;
  explicit TButton(const QString& name, TForm* owner = Building);
  void SetDefault(bool isDefault);
  void SetCancel(bool isCancel);
};

struct TSpeedButton : TControl {                       // takes no focus
  explicit TSpeedButton(const QString& name, TForm* owner = Building);
};

struct TCheckBox : TControl {
  explicit TCheckBox(const QString& name, TForm* owner = Building);
  bool Checked() const;
  void SetChecked(bool checked);
};

struct TList : TControl {                              // what list box, combo box and radio group share
  using TControl::TControl;
  QStringList Items() const;
  void SetItems(const QStringList& items);
  int ItemIndex() const;
  void SetItemIndex(int index);
};

struct DrawnItem {
  int Index = 0;
  QRect Area = {};
  bool Selected = false;
};

struct TListBox : TList {
  std::function<void(Canvas& canvas, const DrawnItem& item)> OnDrawItem;
  explicit TListBox(const QString& name, TForm* owner = Building);
};

struct TComboBox : TList {
  explicit TComboBox(const QString& name, TForm* owner = Building);
};

struct TRadioGroup : TList {
  explicit TRadioGroup(const QString& name, TForm* owner = Building);
  void SetColumns(int columns);
};

struct TPanel : TControl {
  explicit TPanel(const QString& name, TForm* owner = Building);
};

struct TScrollBox : TControl {
  explicit TScrollBox(const QString& name, TForm* owner = Building);
};

struct TTabSheet : TControl {
  explicit TTabSheet(const QString& name, TForm* owner = Building);
};

struct TPageControl : TControl {
  explicit TPageControl(const QString& name, TForm* owner = Building);
  int PageIndex() const;
  void SetPageIndex(int index);
};

struct Item {                                          // one node of a layout
  enum Kind { Control, Text, RowKind, ColumnKind, GridKind, LinesKind, GapKind, SpringKind, BoxKind };
  Kind What;
  TControl* Member = nullptr;
  int Number = 0;                                      // columns of a grid, pixels of a gap
  std::vector<Item> Inside = {};
  bool Grows = false;
  QString Caption = {};
  Item(TControl& control) : What(Control), Member(&control) {}
  Item(Kind what, int number = 0, std::vector<Item> inside = {})
      : What(what), Number(number), Inside(std::move(inside)) {}
};
using Items = std::initializer_list<Item>;

inline Item Row(Items items) { return {Item::RowKind, 0, items}; }               // side by side
inline Item Col(Items items) { return {Item::ColumnKind, 0, items}; }            // one below another
inline Item Grid(int columns, Items items) { return {Item::GridKind, columns, items}; }
inline Item Gap(int pixels) { return {Item::GapKind, pixels}; }
inline const Item Spring{Item::SpringKind};

inline Item In(TControl& box, Items items) {           // a box and its content, one below another
  Item item{Item::BoxKind, 0, items};
  item.Member = &box;
  return item;
}

inline Item Label(const QString& text) {               // a text that nobody needs by name
  Item item{Item::Text};
  item.Caption = text;
  return item;
}

inline Item Fill(Item item) {                          // takes the rest
  item.Grows = true;
  return item;
}

// Lines({{label, edit, name, picker, label, edit}, ...}): aligned lines; every label starts a new column.
inline Item Lines(std::initializer_list<Items> lines) {
  Item all{Item::LinesKind};
  for (const Items& line : lines) all.Inside.push_back(Row(line));
  return all;
}

struct TForm : TComponent {
  std::vector<TComponent*> Components;                 // in order of declaration
  int ModalResult = mrNone;
  TControl* ActiveControl = nullptr;
  std::function<void()> OnShow, OnActivate, OnClose;
  std::function<bool()> OnCloseQuery;
  TForm(const QString& name, const QString& caption);
  ~TForm() override;
  QString Caption() const;
  void SetCaption(const QString& caption);
  bool Visible() const;
  void Show();
  void Close();
  int ShowModal();
  TComponent* FindComponent(const QString& name) const;   // without regard to case
  void ScaleBy(int numerator, int denominator);        // zoom: fonts, fixed sizes and the window
  void SavePicture(const QString& file);
  QWidget* Widget() const { return widget_; }          // for platform/ui only

 protected:
  void Body(Items items, int width = 0, int height = 0);   // lays out the components and ends the making
  virtual void Built() {}                              // all components exist: zoom, fit to the screen, saved layouts

 private:
  QWidget* widget_;
  TForm* const outer_;
};

inline std::function<void(TForm&)> AtModal;            // tests: the user's hand in a modal window
void Fire(const Event& event, TComponent* sender);     // runs a handler; Abort is silent, other exceptions are shown

// UI(TEdit, Elogin, EHeslo) declares the members and gives them their names.
#define UI(Type, ...) UI_X(UI_1(Type, __VA_ARGS__))
#define UI_1(Type, name, ...) Type name{#name}; __VA_OPT__(UI_AGAIN UI_P (Type, __VA_ARGS__))
#define UI_AGAIN() UI_1
#define UI_P ()
#define UI_X(...) UI_X4(UI_X4(UI_X4(UI_X4(__VA_ARGS__))))
#define UI_X4(...) UI_X3(UI_X3(UI_X3(UI_X3(__VA_ARGS__))))
#define UI_X3(...) UI_X2(UI_X2(UI_X2(UI_X2(__VA_ARGS__))))
#define UI_X2(...) UI_X1(UI_X1(UI_X1(UI_X1(__VA_ARGS__))))
#define UI_X1(...) __VA_ARGS__

// ON(BOK, Click) binds BOK.OnClick to the form's method BOKClick; DO(m) is a handler that calls the method m.
#define DO(method) [this](TComponent* sender) { method(sender); }
#define ON(control, event) control.On##event = DO(control##event)
