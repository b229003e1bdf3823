// Components and the plain controls. A control is a thin class over one widget; its own flags and single handler
// slots are what the windows count on, whatever the widget does.
#pragma once
#include "platform/drawing/canvas.h"
class QImage;
class QWidget;

struct TForm;
struct TComponent;
struct TPopupMenu;
using Event = std::function<void(TComponent* sender)>;

extern TForm* Building;  // the form whose members are being made

struct TComponent {
  const QString Name;
  TForm* const Owner;
  TComponent* Parent = nullptr;  // the named container that holds it, or the form
  int Tag = 0;                   // plain data
  explicit TComponent(const QString& name, TForm* owner = Building);
  TComponent(const TComponent&) = delete;
  virtual ~TComponent();
  std::weak_ptr<const void> Life();  // expired once it is gone: for what others remember of it

 private:
  std::shared_ptr<const void> life_;
};

// Letters and digits have their own character code: key.Code == 'D', key.Code == '5'.
// clang-format off
enum KeyCode {
  keyBackspace = 8, keyTab = 9, keyEnter = 13, keyShift = 16, keyCtrl = 17, keyAlt = 18, keyEscape = 27, keySpace = 32,
  keyPageUp = 33, keyPageDown = 34, keyEnd = 35, keyHome = 36, keyLeft = 37, keyUp = 38, keyRight = 39, keyDown = 40,
  keyInsert = 45, keyDelete = 46, keyF1 = 112,
  keyF2, keyF3, keyF4, keyF5, keyF6, keyF7, keyF8, keyF9, keyF10, keyF11, keyF12
};
// clang-format on

struct KeyStroke {  // Code = 0 swallows the key
  int Code = 0;
  bool Shift = false, Ctrl = false, Alt = false;
  bool Plain() const { return !Shift && !Ctrl && !Alt; }
};
using KeyEvent = std::function<void(TComponent* sender, KeyStroke& key)>;
// Ctrl+C, V, X are 3, 22, 24; set to 0 = swallowed.
using CharEvent = std::function<void(TComponent* sender, QChar& character)>;

struct MousePoint {
  QPoint At = {};  // in the control
  bool Left = false, Right = false, Shift = false, Ctrl = false;
};
using MouseEvent = std::function<void(TComponent* sender, const MousePoint& mouse)>;

struct TControl : TComponent {
  Event OnClick, OnDblClick, OnChange, OnEnter, OnExit;  // one slot each; may be saved, replaced and put back
  KeyEvent OnKeyDown, OnKeyUp;
  CharEvent OnKeyPress;
  MouseEvent OnMouseDown, OnMouseMove, OnMouseUp;
  QString Hint;  // plain data; shown as a tip while ShowHint
  bool ShowHint = false;
  TPopupMenu* PopupMenu = nullptr;  // opens by the right button
  using TComponent::TComponent;
  ~TControl() override;
  virtual QString Text() const;
  virtual void SetText(const QString& text);
  QString Caption() const { return Text(); }
  void SetCaption(const QString& caption) { SetText(caption); }
  void SetHint(const QString& text);  // sets Hint and shows it as a tip
  // What messages and screen readers call a field: the label before it, else its hint or the box around it.
  QString FieldLabel() const;
  void SetFieldLabel(const QString& text);  // for a field that has no label
  bool Visible() const;                     // the control's own flag, whatever its parents are
  virtual void SetVisible(bool visible);
  bool Enabled() const;  // its own flag, too
  virtual void SetEnabled(bool enabled);
  bool TabStop() const;
  void SetTabStop(bool stop);  // false: the tab key passes it by
  Color Ground() const { return ground_; }
  virtual void SetGround(Color color);
  Color Ink() const { return ink_; }
  virtual void SetInk(Color color);
  TextFont Font() const;  // size 8 is the ordinary text of windows
  void SetFont(const TextFont& font);
  void SetBold(bool bold = true);
  int TextWidth(const QString& text) const;  // pixels in the control's font
  int Left() const;
  int Top() const;
  int Width() const;
  int Height() const;
  void SetWidth(int width);  // fixed from now on; ScaleBy scales it
  int FixedWidth() const;    // as SetWidth gave it; 0 = as wide as it likes
  void SetHeight(int height);
  void SetMinWidth(int width);
  void SetMinHeight(int height);
  void SetBounds(const QRect& area);  // only inside Free(...)
  QRect ScreenArea() const;
  bool Focused() const;
  bool CanFocus() const;  // visible and enabled with all its parents
  void SetFocus();        // what an entry field holds is selected
  void BringIntoView();   // opens its tab and scrolls to it
  virtual void Click();   // runs OnClick and the modal result, also when disabled
  void Repaint();
  void PlaceAfter(TControl& neighbour);          // moves behind the neighbour in the neighbour's layout
  void PlaceInsteadOf(TControl& old);            // takes the place of old, which gets hidden
  TControl& operator()(const QString& caption);  // sets the caption inside a layout
  QWidget* Widget() const { return widget_; }    // for platform/ui only

 protected:
  void Attach(QWidget* widget);   // the control's one widget, made in its constructor
  virtual void Leaving() {}       // before OnExit; an exception keeps the focus
  virtual void Scaled(double) {}  // after ScaleBy, with its factor: sizes that the layer does not know of
  virtual QWidget* Inside() { return widget_; }  // what holds the content of a container
  QWidget* widget_ = nullptr;
  Color ground_ = clWindow, ink_ = clWindowText;
  std::function<void(bool byUser)> told_;  // the data side of bound controls: the value changed
  bool plainClick_ = false;                // the layer tells clicks; other controls run OnClick themselves
  bool plainDblClick_ = true;              // likewise OnDblClick
  bool holdsOthers_ = false;               // its ground is not that of the fields inside

 private:
  friend struct TForm;
  friend class Hub;
  friend class LayoutMaker;
  void ApplySizes();
  bool visible_ = true, enabled_ = true, placed_ = false;         // placed: its widget has a parent
  double width_ = 0, height_ = 0, minWidth_ = 0, minHeight_ = 0;  // at 100 %; 0 = as it likes
  std::optional<TextFont> font_;                                  // unset: that of the form
};

// clang-format off
enum class Align { Left, Right, Center };
enum { mrNone, mrOk, mrCancel, mrAbort, mrRetry, mrIgnore, mrYes, mrNo, mrAll, mrNoToAll, mrYesToAll };

enum class Letters { AsTyped, Upper, Lower };
// Small drawings for buttons, sharp at every zoom.
enum class Symbol {
  None, Pick, Search, Filter, Refresh, First, Prior, Next, Last, Up, Down, Add, Edit, Remove,
  Accept, Cancel, Print, Save, Open, Mail, Calendar, Settings, Help, Copy, Person, Document,
  Cut, Bookmark, Note, Windows, Speech, Receive, NextYear, CheckList, Results, EditRow, Signals, RecountSignals,
  ClearSignals, AddPerson, AddByNumber, AddChosen, AddFromBlock, AddAtOnce, AddFromPlan, AddDifference, AddForeign,
  AddFromClipboard,
  Question, Warning, Information, Failure, Done, Waiting  // coloured, for messages
};
// clang-format on

struct TLabel : TControl {
  explicit TLabel(const QString& name, TForm* owner = Building);
  void SetAlignment(Align align);
  void SetWordWrap(bool wrap);
  TControl* FocusControl() const { return focusControl_; }
  void SetFocusControl(TControl& control);  // the layout does it for a label before an entry field
  void SetAccelerator(bool on);             // false: "&" is an ordinary character, for texts from data
  void SetText(const QString& text) override;
  QString Text() const override { return text_; }

 private:
  QString text_;
  TControl* focusControl_ = nullptr;
  bool accelerator_ = true;
};

struct TEdit : TControl {
  explicit TEdit(const QString& name, TForm* owner = Building);
  void SetText(const QString& text) override;  // runs OnChange when the text differs
  int MaxLength() const { return maxLength_; }
  void SetMaxLength(int length);  // 0 = any; a short one also makes a short field
  void SetLetters(Letters letters);
  void SetPassword(bool hidden);
  void SetAlignment(Align align);
  void SetPrompt(const QString& text);  // grey while the field is empty
  virtual bool ReadOnly() const;
  virtual void SetReadOnly(bool readOnly);
  bool Modified() const;
  void SetModified(bool modified);
  void SelectAll();
  int Caret() const;  // before this character, from 0
  void SetCaret(int position);
  QString SelectedText() const;

 protected:
  void LimitTyping(int length);  // without another width

 private:
  int maxLength_ = 0, typedLimit_ = 0;
};

struct TMemo : TControl {
  explicit TMemo(const QString& name, TForm* owner = Building);
  QString Text() const override;  // lines end with CR LF unless the text that was set had LF
  void SetText(const QString& text) override;
  QStringList Lines() const;
  void SetLines(const QStringList& lines);
  void Append(const QString& line);
  int MaxLength() const;
  void SetMaxLength(int length);  // of what can be typed
  void SetWordWrap(bool wrap);
  virtual bool ReadOnly() const;
  virtual void SetReadOnly(bool readOnly);
  bool Modified() const;
  void SetModified(bool modified);
  int Caret() const;
  void SetCaret(int position);
  QString SelectedText() const;
  int TextHeight() const;  // of all lines as they are wrapped now
};

struct TButton : TControl {
  int ModalResult = mrNone;
  explicit TButton(const QString& name, TForm* owner = Building);
  QString Text() const override { return text_; }
  void SetText(const QString& text) override;
  void SetWordWrap(int width);  // a longer caption takes several lines; 0 = one line
  void Click() override;
  void SetDefault(bool isDefault);  // Enter presses it
  bool Default() const;
  // Esc presses it. The field with the focus is not checked first. Without a handler it closes the window.
  void SetCancel(bool isCancel);
  bool Cancel() const { return cancel_; }
  void SetSymbol(Symbol symbol);
  void SetPicture(const QImage& picture);

 protected:
  void Scaled(double factor) override;

 private:
  QString text_;
  int wrap_ = 0;
  bool cancel_ = false;
};

struct TBitBtn : TButton {
  using TButton::TButton;
};

struct TSpeedButton : TControl {  // a tab stop only with a caption, and outside of tool bars
  explicit TSpeedButton(const QString& name, TForm* owner = Building);
  void SetText(const QString& text) override;
  void SetSymbol(Symbol symbol);
  void SetPicture(const QImage& picture);
  void SetCheckable(bool checkable);  // stays down
  bool Down() const;
  void SetDown(bool down);

 private:
  bool ownPicture_ = false;
};

struct TToolButton : TSpeedButton {
  using TSpeedButton::TSpeedButton;
};

struct TCheckBox : TControl {
  explicit TCheckBox(const QString& name, TForm* owner = Building);
  bool Checked() const;
  void SetChecked(bool checked);  // a change runs OnClick
};

struct TRadioButton : TControl {  // one group per container
  explicit TRadioButton(const QString& name, TForm* owner = Building);
  bool Checked() const;
  void SetChecked(bool checked);  // a change runs OnClick
};

struct DrawnItem {
  int Index = 0;
  QRect Area = {};
  bool Selected = false, Enabled = true;
};
using DrawEvent = std::function<void(Canvas& canvas, const DrawnItem& item)>;

struct TList : TControl {  // what list boxes, combo boxes and radio groups share
  using TControl::TControl;
  virtual QStringList Items() const = 0;
  virtual void SetItems(const QStringList& items) = 0;  // afterwards nothing is selected
  virtual int ItemIndex() const = 0;                    // -1 = none
  virtual void SetItemIndex(int index) = 0;
  virtual int Count() const { return int(Items().size()); }
  QString SelectedItem() const { return Items().value(ItemIndex()); }
};

struct TListBox : TList {
  DrawEvent OnDrawItem;
  explicit TListBox(const QString& name, TForm* owner = Building);
  QStringList Items() const override;
  int Count() const override;
  void SetItems(const QStringList& items) override;
  int ItemIndex() const override;
  void SetItemIndex(int index) override;  // silent
  void Add(const QString& item, const QVariant& data = {});
  void SetItem(int index, const QString& item);
  void Remove(int index);
  QVariant Data(int index) const;  // what goes with an item
  void SetData(int index, const QVariant& data);
  void SetMultiSelect(bool several);
  bool Selected(int index) const;
  void SetSelected(int index, bool selected);
  void SetItemHeight(int pixels);
  void SetTabWidth(int pixels);           // tab characters in items jump to its multiples
  int ItemAt(const QPoint& point) const;  // -1 = none

 protected:
  void Scaled(double factor) override;
};

struct TCheckListBox : TListBox {
  Event OnClickCheck;
  explicit TCheckListBox(const QString& name, TForm* owner = Building);
  bool Checked(int index) const;
  void SetChecked(int index, bool checked);  // silent
};

struct TComboBox : TList {
  Event OnDropDown, OnCloseUp;
  DrawEvent OnDrawItem;
  explicit TComboBox(const QString& name, TForm* owner = Building);
  QString Text() const override;
  void SetText(const QString& text) override;
  QStringList Items() const override;
  int Count() const override;
  void SetItems(const QStringList& items) override;
  int ItemIndex() const override;
  void SetItemIndex(int index) override;  // silent
  void Add(const QString& item, const QVariant& data = {});
  QVariant Data(int index) const;
  void SetEditable(bool editable);
  void SetDropDownWidth(int pixels);  // 0 = as wide as its longest item
  void SetDropDownCount(int items);
  bool DroppedDown() const;
  void SetDroppedDown(bool open);
  int Characters() const { return characters_; }
  void SetCharacters(int characters);  // makes it just as wide as such texts

 protected:
  void Scaled(double factor) override;

 private:
  int characters_ = 0;
};

struct TRadioGroup : TList {
  explicit TRadioGroup(const QString& name, TForm* owner = Building);
  QString Text() const override;
  void SetText(const QString& text) override;
  QStringList Items() const override { return items_; }
  void SetItems(const QStringList& items) override;
  int ItemIndex() const override;
  void SetItemIndex(int index) override;  // a change runs OnClick
  void SetColumns(int columns);
  bool ItemEnabled(int index) const;
  void SetItemEnabled(int index, bool enabled);
  void SetItemHint(int index, const QString& hint);
  void SetWordWrap(int width);  // longer items take several lines; 0 = one line

 protected:
  void Scaled(double factor) override;

 private:
  void ShowItems();
  QStringList items_;
  int columns_ = 1, wrap_ = 0;
};
