/*
 * Lets the user type a date or pick it from a popup calendar. DateWidget keeps the accepted date
 * apart from the text in its line: typing goes through ReadDate() to Choose(), and a pick in the
 * calendar ends in Choose() too but also rewrites the line. While the typed text cannot be read,
 * the last accepted date stays. TDateTimePicker works on this state through Dates(), and its
 * Leaving() either refuses the text or writes the date out in full.
 */
#include <QAbstractItemView>
#include <QCalendarWidget>
#include <QCoreApplication>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QTextCharFormat>
#include <QToolButton>

#include "platform/typed_date.h"
#include "platform/ui/containers.h"
#include "platform/ui/form_widget.h"
#include "platform/ui/widgets.h"

// "3.9.2024", "03092024", "3.9." of the current year; null for anything else.
static QDate ReadDate(const QString& typed) {
  const QString text = typed.simplified().remove(' ');
  // The test for a dot is needed because "3.9.2024" has eight characters too.
  return text.size() == 8 && !text.contains('.') ? QDate::fromString(text, "ddMMyyyy") : ReadTypedDate(text);
}

namespace {
class DateWidget : public QWidget {
 public:
  explicit DateWidget(TDateTimePicker& picker) : Line(new EditWidget), picker_(picker) {
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(2);
    Line->SetCharacters(10);
    row->addWidget(Line);
    auto* open = new QToolButton;
    // Without focus of its own, the button does not take the cursor from the line when clicked.
    open->setFocusPolicy(Qt::NoFocus);
    open->setIcon(SymbolIcon(Symbol::Calendar));
    row->addWidget(open);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    setFocusPolicy(Qt::StrongFocus);
    setFocusProxy(Line);
    connect(open, &QToolButton::clicked, this, [this] { OpenCalendar(); });
    connect(Line, &QLineEdit::textEdited, this, [this] {
      NoteTyping(picker_);
      // An emptied line passes on a null date and so clears it. The line is not rewritten here, or
      // "3.9." would turn into a full date while the user is still typing.
      if (const QDate date = ReadDate(Line->text()); date.isValid() || Line->text().isEmpty()) Choose(date, false);
    });
  }
  EditWidget* const Line;
  QDate Date;

  void Choose(const QDate& date, bool write) {
    // Written before the comparison, so picking the date already held still replaces a short
    // "3.9." with the full form.
    if (write) Line->setText(date.toString("dd.MM.yyyy"));
    if (date == Date) return;
    // Stored before the event, so that OnChange reads the new date.
    Date = date;
    Fire(picker_.OnChange, &picker_);
  }

 private:
  void OpenCalendar() {
    picker_.SetFocus();
    if (picker_.Owner) WidgetOf(*RootForm(picker_.Owner)).NoteClick(*this);
    auto* popup = new QFrame(this, Qt::Popup);
    popup->setAttribute(Qt::WA_DeleteOnClose);
    popup->setFrameShape(QFrame::StyledPanel);
    auto* calendar = new QCalendarWidget;
    auto* around = new QVBoxLayout(popup);
    around->setContentsMargins(1, 1, 1, 1);
    around->addWidget(calendar);
    calendar->setLocale(QLocale(QLocale::Czech, QLocale::CzechRepublic));
    calendar->setFirstDayOfWeek(Qt::Monday);
    calendar->setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
    QTextCharFormat weekend;
    weekend.setForeground(HouseTints().Faint);
    calendar->setWeekdayTextFormat(Qt::Saturday, weekend);
    calendar->setWeekdayTextFormat(Qt::Sunday, weekend);
    if (auto* before = calendar->findChild<QToolButton*>("qt_calendar_prevmonth"))
      before->setIcon(SymbolIcon(Symbol::Prior));
    if (auto* next = calendar->findChild<QToolButton*>("qt_calendar_nextmonth"))
      next->setIcon(SymbolIcon(Symbol::Next));
    calendar->setSelectedDate(Date.isValid() ? Date : Clock().date());
    // The typing is noted before Choose() fires OnChange. Should both signals come for one pick,
    // the second finds the same date and fires nothing.
    const auto chosen = [this, popup](const QDate& date) {
      popup->close();
      NoteTyping(picker_);
      Choose(date, true);
    };
    connect(calendar, &QCalendarWidget::clicked, this, chosen);
    connect(calendar, &QCalendarWidget::activated, this, chosen);
    popup->move(mapToGlobal(QPoint(0, height() + 1)));
    popup->show();
    // The focus lies in the view of the days, so the keys arrive there and that view is the one to
    // filter.
    if (auto* days = calendar->findChild<QAbstractItemView*>()) {
      days->installEventFilter(this);
      days->setFocus();
    }
  }

  // Whoever types a date has it in the field: the calendar would make 12.12. of "1.2.".
  bool eventFilter(QObject* days, QEvent* event) override {
    const auto* key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event) : nullptr;
    if (!key || key->text().isEmpty() || !key->text()[0].isDigit()) return false;
    // The window of the day view is the popup, which deletes itself once closed.
    static_cast<QWidget*>(days)->window()->close();
    Line->setFocus();
    // The old date is selected so that the digit replaces it, and the key is sent on so that this
    // first digit is not lost.
    Line->selectAll();
    QCoreApplication::sendEvent(Line, event);
    return true;
  }
  TDateTimePicker& picker_;
};
}  // namespace

static DateWidget& Dates(const TControl& control) { return *static_cast<DateWidget*>(control.Widget()); }

TDateTimePicker::TDateTimePicker(const QString& name, TForm* owner) : TControl(name, owner) {
  Attach(new DateWidget(*this));
}
QString TDateTimePicker::Text() const { return Date().toString("dd.MM.yyyy"); }
// Text that is no date gives a null date, which empties the line.
void TDateTimePicker::SetText(const QString& text) { SetDate(ReadDate(text)); }
QDate TDateTimePicker::Date() const { return Dates(*this).Date; }

// Fires no OnChange: Choose() is bypassed, and setText() does not emit textEdited.
void TDateTimePicker::SetDate(const QDate& date) {
  Dates(*this).Date = date;
  Dates(*this).Line->setText(date.toString("dd.MM.yyyy"));
}

void TDateTimePicker::Leaving() {
  const QString typed = Dates(*this).Line->text();
  // An empty line is allowed and means no date.
  if (!typed.isEmpty() && !ReadDate(typed).isValid())
    throw Error("\"" + typed + "\" není datum. Napište je jako " + Clock().date().toString("dd.MM.yyyy") + ".");
  // Typing has already brought the date up to date; this only spells it out, "3.9." becoming
  // "03.09." and the year.
  SetDate(Date());
}
