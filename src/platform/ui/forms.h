// Forms: the one header that windows include. Neither it nor what it includes brings a widget header.
#pragma once
#include "platform/ui/bound_controls.h"
#include "platform/ui/containers.h"
#include "platform/ui/controls.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/layout.h"
#include "platform/ui/menus.h"
#include "platform/ui/screen.h"

// SetVisible({ BNovy, LNovy, MNovy }, allowed): controls and menu items alike.
using ComponentList = std::vector<std::reference_wrapper<TComponent>>;
void SetVisible(const ComponentList& components, bool visible);
void SetEnabled(const ComponentList& components, bool enabled);

// What belongs to the creation of a window stands behind Body in its constructor, what belongs to its end in
// the destructor.
struct TForm : TComponent {
  // In order of declaration; what the form still holds at its end is freed with it.
  std::vector<TComponent*> Components;
  int ModalResult = mrNone;           // setting it ends ShowModal
  TControl* ActiveControl = nullptr;  // the one with the focus, also while another window is in front
  bool ClosesWithMainWindow = false;  // for a window that stays open beside the main window
  // Esc asks before a button without a handler discards what was typed. Buttons() turns it on for a window with a
  // main action; a window whose fields only search turns it off.
  bool AsksAtEscape = false;
  std::function<void()> OnShow, OnActivate, OnDeactivate, OnClose, OnResize;
  std::function<bool()> OnCloseQuery;  // false keeps the window open
  KeyEvent OnKeyDown, OnKeyUp;         // see keys before the focused control; not while a combo is dropped down
  CharEvent OnKeyPress;
  TForm(const QString& name, const QString& caption);
  ~TForm() override;
  QString Caption() const;
  void SetCaption(const QString& caption);
  bool Visible() const;
  void Show();       // also brings it to the front
  void Hide();       // without OnCloseQuery and OnClose
  bool Close();      // hides it; false = refused
  void FreeLater();  // for windows that free themselves: after the present event
  int ShowModal();   // blocks the windows that are visible now
  void BringToFront() { Show(); }
  void Minimize();
  void Maximize();
  void Restore();
  bool Minimized() const;
  void SetInputLocked(bool locked);  // takes no input but does not go grey: during long runs
  bool InputLocked() const { return inputLocked_; }
  void SetFrozen(bool frozen);  // also stays as it is painted
  bool Enabled() const;
  void SetEnabled(bool enabled);
  static void SetEnabled(const ComponentList& components, bool enabled) { ::SetEnabled(components, enabled); }
  bool MayDiscardTyping();  // for a cancelling handler: asks if the user has typed into a field since Show
  void ForgetTyping();      // what was typed so far has been saved
  int Left() const;
  int Top() const;
  int Width() const;
  int Height() const;
  void SetPosition(int left, int top);  // else it opens in the middle
  void SetSize(int width, int height);  // never more than the screen holds: the content scrolls then
  void SizeAsMainWindow();              // it first opens at 90 % of the screen
  void FitHeight();                     // as high as its visible parts need
  void DockInto(TControl& box);         // from now on it is the content of a panel or tab of another form
  void SetFixedSize(bool fixed);
  void SetStayOnTop(bool stay);
  void SetBorder(bool shown);  // false: neither a title nor a frame
  void SetGround(Color color);
  Color Ground() const { return ground_; }
  TComponent* FindComponent(const QString& name) const;  // without regard to case; null = none
  void SelectNext(bool forward = true);                  // focus to the next control in tab order
  void ScaleBy(int numerator, int denominator);          // zoom: fonts, fixed sizes and the window
  double Scale() const { return scale_; }
  void SavePicture(const QString& file);
  QWidget* Widget() const { return widget_; }  // for platform/ui only

 protected:
  void Body(Items items, int width = 0, int height = 0);  // lays out the components and ends the making
  virtual void Built() {}                                 // all components exist: saved layouts and the like
  virtual void Showing();                                 // runs OnShow, before the window gets its size and place
  virtual void DoClose();                                 // runs OnClose; what every window of a family does at closing
  virtual void Activated();                               // runs OnActivate
  virtual bool Minimizing() { return false; }             // true: the minimising was dealt with otherwise
  virtual void Restored() {}                              // it was minimised until now

 private:
  friend class Hub;
  friend class LayoutMaker;
  friend class FormWidget;
  void PlaceWindow();
  QSize NaturalSize() const;
  QWidget* widget_;
  TForm* const outer_;
  double scale_ = 1;
  Color ground_ = clBtnFace;
  QSize asked_;  // by Body, at 100 %; settled when the window first appears, with all properties set
  bool sized_ = false, visible_ = false, positioned_ = false, fixedSize_ = false, inputLocked_ = false;
};

inline std::function<void(TForm&)> AtModal;         // tests: the user's hand in a modal window
void Fire(const Event& event, TComponent* sender);  // runs a handler; Abort is silent, other exceptions are shown

// Numbered<TEdit, 33> Edit{"Edit"} makes Edit1 to Edit33; Edit[7] is the seventh. Digits = 2 gives b01, b02, ...
template <class Type, int Count, int Digits = 1>
class Numbered {
 public:
  explicit Numbered(const QString& name) : Numbered(name, std::make_integer_sequence<int, Count>()) {}
  Type& operator[](int number) { return all_.at(number - 1); }
  auto begin() { return all_.begin(); }
  auto end() { return all_.end(); }

 private:
  template <int... Index>
  Numbered(const QString& name, std::integer_sequence<int, Index...>)
      : all_{ Type(name + QString::number(Index + 1).rightJustified(Digits, '0'))... } {}
  std::array<Type, Count> all_;
};

// clang-format off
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
// clang-format on

// ON(BOK, Click) binds BOK.OnClick to the form's method BOKClick; DO(m) is a handler that calls the method m.
#define DO(method) [this](TComponent* sender) { method(sender); }
#define ON(control, event) control.On##event = DO(control##event)
