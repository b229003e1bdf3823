// Controls that hold others, and the ones that only show something: pictures, legends, progress, dates.
#pragma once
#include "platform/ui/controls.h"

struct TPanel : TControl {
  explicit TPanel(const QString& name, TForm* owner = Building);
  QString Text() const override { return text_; }
  void SetText(const QString& text) override;  // written in the middle
  void SetGround(Color color) override;

 private:
  QString text_;
};

struct TGroupBox : TControl {
  explicit TGroupBox(const QString& name, TForm* owner = Building);
  QString Text() const override;
  void SetText(const QString& text) override;
};

struct TScrollBox : TControl {
  explicit TScrollBox(const QString& name, TForm* owner = Building);
  int Position() const;  // pixels from the top
  void SetPosition(int pixels);
  int Range() const;  // height of the whole content
  void ScrollTo(TControl& control);

 protected:
  QWidget* Inside() override;
};

struct TTabSheet;

struct TPageControl : TControl {
  std::function<bool()> OnChanging;  // before the user's change; false refuses it
  std::function<void(Canvas& canvas, const DrawnItem& tab)> OnDrawTab;
  explicit TPageControl(const QString& name, TForm* owner = Building);  // OnChange: by the user only
  const std::vector<TTabSheet*>& Pages() const { return pages_; }
  int PageIndex() const;  // hidden tabs count, too; -1 = none
  void SetPageIndex(int index);
  TTabSheet* ActivePage() const;
  void SetActivePage(TTabSheet& page);
  void SetTabsVisible(bool visible);  // without tabs the window turns the pages itself
  void SelectNext(bool forward);      // the next visible page, as the user would
  void SelectPage(TTabSheet& page);   // as the user would: OnChanging may refuse, OnChange runs
  void AddPage(TTabSheet& page);      // the layout does it

 private:
  friend struct TTabSheet;
  std::vector<TTabSheet*> pages_;
  bool tabsVisible_ = true;
};

struct TTabSheet : TControl {
  Event OnShow;  // its page comes to the front
  explicit TTabSheet(const QString& name, TForm* owner = Building);
  QString Text() const override { return text_; }
  void SetText(const QString& text) override;
  void SetGround(Color color) override;
  bool TabVisible() const { return tabVisible_; }
  void SetTabVisible(bool visible);  // PageIndex of the others stays
  void SetTabColor(Color color);     // a narrow stripe on the tab
  int PageIndex() const;
  TPageControl* PageControl() const { return pages_; }

 private:
  friend struct TPageControl;
  TPageControl* pages_ = nullptr;
  QString text_;
  bool tabVisible_ = true;
  std::optional<Color> stripe_;
};

struct TToolBar : TControl {
  explicit TToolBar(const QString& name, TForm* owner = Building);
  std::vector<TSpeedButton*> Buttons() const;  // in order
};

struct TSplitter : TControl {  // stands between two items of a Row or Col; the user moves it
  explicit TSplitter(const QString& name, TForm* owner = Building);
};

// clang-format off
enum class ShapeKind { Rectangle, RoundRectangle, Ellipse };
// clang-format on

struct TShape : TControl {  // its fill colour is Ground()
  explicit TShape(const QString& name, TForm* owner = Building);
  void SetKind(ShapeKind kind);
  void SetGround(Color color) override;
  void SetFrame(Color color);
};

struct TImage : TControl {
  explicit TImage(const QString& name, TForm* owner = Building);
  void SetPicture(const QImage& picture);
  QImage Picture() const;
  void SetSymbol(Symbol symbol);                                  // as large as the control
  void LoadFile(const QString& path);                             // also animated GIF; throws Error
  void SetStretch(bool stretch);                                  // scaled to fit, keeping its proportions
  void Draw(const std::function<void(Canvas& canvas)>& drawing);  // onto the picture; makes one of the control's size
};

struct TPaintBox : TControl {  // painted by code whenever it is shown
  std::function<void(Canvas& canvas, const QRect& area)> OnPaint;
  explicit TPaintBox(const QString& name, TForm* owner = Building);
};

struct TProgressBar : TControl {
  explicit TProgressBar(const QString& name, TForm* owner = Building);
  int Position() const;
  void SetPosition(int position);
  int Max() const;
  void SetMax(int max);
  void SetBarColor(Color color);
};

struct TStatusBar : TControl {
  explicit TStatusBar(const QString& name, TForm* owner = Building);
  QString Text() const override;
  void SetText(const QString& text) override;
  void SetPanels(const QStringList& texts, const QList<int>& widths = {});  // width 0 = takes the rest
  QString PanelText(int index) const;
  void SetPanelText(int index, const QString& text);
};

struct TDateTimePicker : TControl {
  explicit TDateTimePicker(const QString& name, TForm* owner = Building);
  QString Text() const override;  // dd.mm.yyyy; "" for none
  void SetText(const QString& text) override;
  QDate Date() const;               // null = none
  void SetDate(const QDate& date);  // silent

 protected:
  void Leaving() override;
};

struct TTimer : TComponent {
  Event OnTimer;
  explicit TTimer(const QString& name, TForm* owner = Building);
  ~TTimer() override;
  bool Enabled() const;
  void SetEnabled(bool enabled);
  int Interval() const;
  void SetInterval(int milliseconds);  // 1000 unless set
  void Restart();                      // the whole interval again

 private:
  struct Clockwork;
  std::unique_ptr<Clockwork> work_;
};
