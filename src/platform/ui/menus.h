// Menus: items are components, so that rights, saved data and the windows find them by name.
#pragma once
#include "platform/ui/controls.h"
class QAction;
class QFont;
class QMenu;
class QMenuBar;

struct TMenuItem : TComponent {
  Event OnClick;
  QString Hint;
  DrawEvent OnDrawItem;  // in place of the ordinary drawing
  explicit TMenuItem(const QString& name, TForm* owner = Building);
  ~TMenuItem() override;
  QString Caption() const { return caption_; }
  void SetCaption(const QString& caption);  // "-" is a separator
  bool Checked() const;
  void SetChecked(bool checked);
  bool Enabled() const;  // its own flag
  void SetEnabled(bool enabled);
  bool Visible() const;
  void SetVisible(bool visible);
  QString ShortCut() const;  // "Ctrl+P", "F7"
  void SetShortCut(const QString& keys);
  void Click();                                                    // runs OnClick, also when disabled
  const std::vector<TMenuItem*>& Items() const { return items_; }  // of its submenu
  void Add(TMenuItem& item);
  // Made at run time, owned by this item.
  TMenuItem& Add(const QString& name, const QString& caption, Event onClick = {});
  void Clear();                                // removes all items below and frees those made at run time
  QAction* Action() const { return action_; }  // for platform/ui only

  TMenuItem& operator()(const QString& caption, const QString& shortCut = {});
  TMenuItem& operator()(const QString& caption, std::initializer_list<std::reference_wrapper<TMenuItem>> items);

 private:
  friend struct TMenuRoot;
  friend struct MainMenu;
  friend struct TPopupMenu;
  void Leave(TMenuItem& item);
  void ApplyFont(const QFont& font);
  QMenu& Menu();
  QString caption_;
  bool checked_ = false, enabled_ = true, visible_ = true;
  QAction* action_;
  QMenu* menu_ = nullptr;
  QMenuBar* bar_ = nullptr;  // of the topmost item
  TMenuItem* above_ = nullptr;
  TForm* form_;  // of the items made here
  std::vector<TMenuItem*> items_;
  std::vector<std::unique_ptr<TMenuItem>> made_;
};

struct MenuRow {  // long menus are tables: depth 0 is the menu bar
  int Depth = 0;
  QString Name = {}, Caption = {}, ShortCut = {}, Hint = {};
  int Tag = 0;
};

struct TMenuRoot : TComponent {  // what menu bars and popup menus share
  using TComponent::TComponent;
  const std::vector<TMenuItem*>& Items() const { return top_->Items(); }
  void Add(TMenuItem& item) { top_->Add(item); }
  TMenuItem& Add(const QString& name, const QString& caption, Event onClick = {}) {
    return top_->Add(name, caption, std::move(onClick));
  }
  void Clear() { top_->Clear(); }
  void Load(const std::vector<MenuRow>& rows);  // makes items, or takes the form's own ones with these names
  TMenuItem* Find(const QString& name) const;   // at any depth, without regard to case
  void ForEach(const std::function<void(TMenuItem&)>& visit) const;
  TextFont Font() const { return font_; }
  virtual void SetFont(const TextFont& font);  // of all items

 protected:
  std::unique_ptr<TMenuItem> top_;
  TextFont font_;
};

struct MainMenu : TMenuRoot {  // stands above the content of its form
  explicit MainMenu(const QString& name, TForm* owner = Building);
  ~MainMenu() override;
  void SetFont(const TextFont& font) override;
  void SetNote(const QString& text);      // at the right end of the bar
  QMenuBar* Bar() const { return bar_; }  // for platform/ui only

 private:
  QMenuBar* bar_;
};

struct TPopupMenu : TMenuRoot {
  TControl* PopupFor = nullptr;  // where it opened
  Event OnPopup;                 // before it opens
  explicit TPopupMenu(const QString& name, TForm* owner = Building);
  void Popup(const QPoint& screen);  // returns when it is closed
};

inline std::function<void(TPopupMenu&)> AtPopup;  // tests: chooses in place of the user
