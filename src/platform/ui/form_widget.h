// The window behind a form, and the distances of its layouts, which grow with the zoom.
#pragma once
#include <QAbstractButton>
#include <QLayout>
#include <QPointer>

#include "platform/ui/hub.h"

class ContentArea;

class FormWidget : public QWidget {
 public:
  ContentArea* Content = nullptr;
  bool Typed = false;                      // by the user, since it was shown
  QPointer<QWidget> Clicked;               // the last field
  std::vector<QPointer<QWidget>> Pointed;  // fields clicked into for an edit, see tab_stops.h
  QPointer<QWidget> PointedNow;            // at the record that is shown, before anything is typed there
  bool TypedInVain = false;
  bool BeginsRun = false;  // see message_keys.h
  bool RefusesRun(bool enter);
  bool Main = false;
  bool Message = false;                                     // see message_keys.h
  QHash<QChar, QPointer<QAbstractButton>> PressedByLetter;  // with Alt
  QPointer<QWidget> LeftField;       // for a button, such as the one that ends an edit, or as it was switched off
  QPointer<QWidget> LedTo, LedFrom;  // by a message, see LeadUserTo
  bool Displaced = false;            // the focus: not by the user, but as its control was hidden or switched off

  explicit FormWidget(TForm& form) : form_(form) {}
  void Keep(QLayout& layout, const QMargins& margins, int spacing);  // at 100 %
  void KeepGrid(QGridLayout& layout, int across, int down);
  void ScaleDistances();
  void DropMargins();  // the box that holds a docked form has its own
  void FocusNext(bool forward) { focusNextPrevChild(forward); }
  void FocusFirst(const QWidget* page = nullptr);  // the first field, of the page or of the window
  bool FocusLeftField(const QWidget& page);        // false = it is elsewhere, or off
  void NoteClick(QWidget& field);
  void NoteTyping();
  void ScrollTo(QWidget& inside);

  QMargins Frame() const;
  QRect Desktop() const;           // of its screen, without task bars
  QSize Room() const;              // the most that the screen holds, without the frame
  void Resize(const QSize& size);  // to this size or the room, and back onto the screen
  QSize WantedSize() const;        // what it would have on a larger screen
  int SpareHeight() const;         // that its lists leave empty
  void KeepOnScreen();
  void BecomeDialog(const TForm* owner, bool fixedSize);

 protected:
  bool event(QEvent* event) override;
  bool focusNextPrevChild(bool next) override;
  void closeEvent(QCloseEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void changeEvent(QEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  struct Distances {
    QPointer<QLayout> Layout;
    QMargins Margins;
    int Across = 0, Down = 0;
  };
  void Apply(const Distances& distances) const;

  QWidget* NextEntry(QWidget* from, bool forward);
  std::vector<Distances> distances_;
  QSize wanted_, given_, laidOut_;
  TForm& form_;
};

inline FormWidget& WidgetOf(const TForm& form) { return *static_cast<FormWidget*>(form.Widget()); }
