/*
 * Provides labels, one-line fields and memos for forms, each as a control that drives a Qt widget.
 * The entry controls pass changes on through told_ and OnChange. Much of the code separates what
 * the user types from what the program sets: length limits and letter case bind the typing, while
 * longer or differently written data is shown whole. For this the ByCode flags are raised before
 * the program writes a text and lowered after it, and a line's limit is adapted before its text is
 * set.
 */
#include <QMimeData>
#include <QPainter>
#include <QPlainTextEdit>
#include <QValidator>

#include "platform/ui/appearance.h"
#include "platform/ui/hub.h"
#include "platform/ui/required_fields.h"
#include "platform/ui/screen.h"
#include "platform/ui/title_entry.h"
#include "platform/ui/widgets.h"

QSize EditWidget::sizeHint() const {
  QSize size = QLineEdit::sizeHint();
  // Codes have two widths, the short one for a known length of up to 3. Length 0 means not known
  // and gets the long one.
  if (code_)
    return { qRound((length_ && length_ <= 3 ? Space.ShortCode : Space.LongCode) * FontScale(*this)), size.height() };
  // With 10 characters, a digit 7 pixels wide and scale 1 this is 7 * 12.2 + 12 = 97.4, so 97
  // pixels.
  if (Characters)
    size.setWidth(qRound(fontMetrics().horizontalAdvance('0') * (Characters * 1.12 + 1) + 12 * FontScale(*this)));
  return size;
}

QSize EditWidget::minimumSizeHint() const {
  QSize size = sizeHint();
  // Only a field without a set width may shrink; the others keep their hint as the minimum.
  if (!Characters && !code_) size.setWidth(qRound(60 * FontScale(*this)));
  return size;
}

void LabelWidget::SetPatch(bool patch) {
  patch_ = patch;
  SetMargins();
}

void LabelWidget::SetRequired(bool required) {
  // Stores the new state and compares the old one with it, so a repeated call costs no new layout.
  if (std::exchange(required_, required) == required) return;
  SetMargins();
  TextChanged();
  update();
}

void LabelWidget::SetMargins() {
  const int side = patch_ ? 4 : 0, star = required_ ? fontMetrics().horizontalAdvance(" *") : 0;
  // The star gets its room in the right margin, which keeps the text out of it. Equal margins are
  // not set again, as that would have the layout worked out anew.
  if (const QMargins margins(side, 0, side + star, 0); contentsMargins() != margins) setContentsMargins(margins);
}

void SetRequired(const TControl& field, bool required) {
  const auto labels = field.Widget()->property(kFieldLabels).value<FieldLabels>();
  // The near label is preferred to that of the line. If there is none, or it is another kind of
  // widget, the cast gives null and nothing happens.
  auto* label = dynamic_cast<LabelWidget*>(labels.Near ? labels.Near.data() : labels.Line.data());
  if (label) label->SetRequired(required);
}

void LabelWidget::paintEvent(QPaintEvent* event) {
  if (patch_) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(palette().color(QPalette::Window));
    // The patch is at most one line of text high, even if the label is taller, and is centred in
    // it.
    QRect area(0, 0, width(), std::min(height(), fontMetrics().height() + 4));
    area.moveCenter(rect().center());
    painter.drawRoundedRect(area, 3, 3);
  }
  // Comes after the patch, which would otherwise cover the text. The painter above is gone by now,
  // as a widget takes only one at a time.
  QLabel::paintEvent(event);
  if (!required_) return;
  QPainter painter(this);
  painter.setPen(HousePalette().color(QPalette::BrightText));
  // Measured as shown, so that the "&" of an accelerator does not count.
  const int text = fontMetrics().size(Qt::TextShowMnemonic, this->text()).width();
  const QRect inner = contentsRect();
  // The star's rectangle runs from the end of the text to the right edge of the widget. With a
  // width of 100 and a text of 40 it starts at 40, and the star stands at its right end, in the
  // margin reserved for it.
  const int end = alignment() & Qt::AlignRight ? inner.right() : std::min(inner.left() + text, inner.right());
  painter.drawText(QRect(end, inner.top(), width() - end, inner.height()), Qt::AlignRight | Qt::AlignVCenter, "*");
}

void GapWidget::paintEvent(QPaintEvent*) {
  if (Line) QPainter(this).fillRect(QRect(width() / 2, 0, 1, height()), HouseTints().Line);
}

// Who does not look at the screen hears that the rest of his text has no room.
EditWidget::EditWidget() { connect(this, &QLineEdit::inputRejected, this, Beep); }

void EditWidget::SetCharacters(int characters) {
  Characters = characters;
  // A field with a number of characters or with a code keeps its width; any other takes the room
  // there is.
  setSizePolicy(characters || code_ ? QSizePolicy::Fixed : QSizePolicy::Expanding, QSizePolicy::Fixed);
}

void EditWidget::HoldCode() {
  code_ = true;
  // The number stays the same; the call is there to work out the size policy again with code_ set.
  SetCharacters(Characters);
}

TLabel::TLabel(const QString& name, TForm* owner) : TControl(name, owner) {
  auto* label = new LabelWidget;
  // Texts with "<" in them are shown as they are instead of being read as HTML.
  label->setTextFormat(Qt::PlainText);
  Attach(label);
  plainClick_ = true;
  ground_ = clBtnFace;
}

void TLabel::SetText(const QString& text) {
  // The text is kept as given, because the widget gets a changed form of it and the setters below
  // have to derive that anew.
  text_ = text;
  auto& label = *static_cast<LabelWidget*>(widget_);
  // Without a field to go to, a label would print its "&".
  if (focusControl_ && accelerator_) {
    label.setText(text);
  } else if (focusControl_) {
    // With a field to go to, Qt would take a single "&" for an accelerator; doubled, it is
    // printed.
    label.setText(QString(text).replace('&', "&&"));
  } else {
    // A double "&" is parked as character 1 while the single ones are removed, then comes back as
    // one: "R&&D &list" becomes "R&D list". In any other order the double one would be lost.
    label.setText(accelerator_ ? QString(text).replace("&&", QChar(1)).remove('&').replace(QChar(1), '&') : text);
  }
  label.TextChanged();
}

void TLabel::SetAlignment(Align align) {
  static_cast<QLabel*>(widget_)->setAlignment(Qt::AlignVCenter | (align == Align::Left    ? Qt::AlignLeft
                                                                  : align == Align::Right ? Qt::AlignRight
                                                                                          : Qt::AlignHCenter));
}

void TLabel::SetWordWrap(bool wrap) { static_cast<QLabel*>(widget_)->setWordWrap(wrap); }

void TLabel::SetFocusControl(TControl& control) {
  focusControl_ = &control;
  static_cast<QLabel*>(widget_)->setBuddy(control.Widget());
  // Whether "&" has to be doubled or removed depends on the field, so the text is written again.
  SetText(text_);
}

void TLabel::SetAccelerator(bool on) {
  accelerator_ = on;
  SetText(text_);
}

namespace {
// Changes the letters instead of refusing them: the answer is Acceptable for any text.
class LetterCase : public QValidator {
 public:
  LetterCase(QObject* parent, Letters letters) : QValidator(parent), letters_(letters) {}
  bool ByCode = false;

  State validate(QString& text, int&) const override {
    // The line also asks its validator about texts set by the program; with ByCode these keep
    // their letters.
    if (!ByCode) text = letters_ == Letters::Upper ? text.toUpper() : text.toLower();
    return Acceptable;
  }

 private:
  Letters letters_;
};
}  // namespace

static EditWidget& Line(const TControl& control) { return *static_cast<EditWidget*>(control.Widget()); }

TEdit::TEdit(const QString& name, TForm* owner) : TControl(name, owner) {
  auto* line = new EditWidget;
  // No number of characters yet, which makes the field expand.
  line->SetCharacters(0);
  Attach(line);
  plainClick_ = true;
  QObject::connect(line, &QLineEdit::textEdited, line, [this, line] {
    // What goes into a password field is not noted as typing, but told_ still hears of it.
    if (line->echoMode() == QLineEdit::Normal) NoteTyping(*this);
    if (told_) told_(true);
  });
  // Comes for typed and set texts alike, so OnChange fires for both, and after typing told_ hears
  // false as well as true.
  QObject::connect(line, &QLineEdit::textChanged, line, [this] {
    if (told_) told_(false);
    Fire(OnChange, this);
  });
}

// The length limits what is typed; a longer text from the data is shown whole.
void EditWidget::Limit(int length, const QString& shown) {
  // A length of 0 leaves length_ as it was. Only the width of a code depends on it, so only then
  // is the layout told.
  if (length && std::exchange(length_, length) != length && code_) updateGeometry();
  // With length 5 a text of 8 characters raises the limit to 8, since Qt would cut it; a text of 3
  // leaves it at 5. Length 0 means no limit of one's own.
  const int limit = length ? std::max(length, int(shown.size())) : 32767;
  if (limit == maxLength()) return;
  const bool modified = isModified();  // a new length would clear it
  setMaxLength(limit);
  setModified(modified);
}

void TEdit::SetText(const QString& text) {
  EditWidget& line = Line(*this);
  // Has to precede setText(), which would cut the new text at the limit of the old one.
  line.Limit(typedLimit_, text);
  auto* letters = dynamic_cast<LetterCase*>(const_cast<QValidator*>(line.validator()));
  // Data keeps its letters as stored; only typing is converted.
  if (letters) letters->ByCode = true;
  line.setText(text);
  if (letters) letters->ByCode = false;
  // A text longer than the field shows its beginning instead of its end.
  line.setCursorPosition(0);
}

void TEdit::SetMaxLength(int length) {
  maxLength_ = length;
  LimitTyping(length);
  // Up to 12 characters the field is as wide as its content; longer ones, and 0, let it expand.
  Line(*this).SetCharacters(length <= 12 ? length : 0);
}

// Changes only what may be typed; the width and maxLength_ stay as SetMaxLength() left them.
void TEdit::LimitTyping(int length) {
  typedLimit_ = length;
  Line(*this).Limit(length, Text());
}

void TEdit::SetLetters(Letters letters) {
  // A line edit does not own its validator, so the widget becomes its parent and frees it in the
  // end.
  Line(*this).setValidator(letters == Letters::AsTyped ? nullptr : new LetterCase(widget_, letters));
}
void TEdit::SetPassword(bool hidden) { Line(*this).setEchoMode(hidden ? QLineEdit::Password : QLineEdit::Normal); }
void TEdit::SetAlignment(Align align) {
  Line(*this).setAlignment(align == Align::Left    ? Qt::AlignLeft
                           : align == Align::Right ? Qt::AlignRight
                                                   : Qt::AlignHCenter);
}
void TEdit::SetPrompt(const QString& text) { Line(*this).setPlaceholderText(text); }
bool TEdit::ReadOnly() const { return Line(*this).isReadOnly(); }
void TEdit::SetReadOnly(bool readOnly) { Line(*this).setReadOnly(readOnly); }
bool TEdit::Modified() const { return Line(*this).isModified(); }
void TEdit::SetModified(bool modified) {
  Line(*this).setModified(modified);
  if (modified) NoteTyping(*this);  // the user picked the value
}
void TEdit::SelectAll() { Line(*this).selectAll(); }
int TEdit::Caret() const { return Line(*this).cursorPosition(); }
void TEdit::SetCaret(int position) {
  Line(*this).setCursorPosition(position);
  Line(*this).CaretPlaced = true;
}

QString TEdit::SelectedText() const { return Line(*this).selectedText(); }

namespace {
// Inside, Qt separates lines with a single "\n". Text() puts LineEnd in its place, and MaxLength
// counts that form, so a break as "\r\n" takes two characters.
class MemoWidget : public QPlainTextEdit {
 public:
  int MaxLength = 0;
  QString LineEnd = "\r\n";
  bool ByCode = false;

  QString Text() const { return toPlainText().replace('\n', LineEnd); }
  QSize sizeHint() const override { return { qRound(240 * FontScale(*this)), fontMetrics().lineSpacing() * 4 + 12 }; }
  QSize minimumSizeHint() const override {
    return { qRound(80 * FontScale(*this)), fontMetrics().lineSpacing() * 2 + 12 };
  }

 protected:
  void paintEvent(QPaintEvent* event) override {
    const QColor ground = palette().color(QPalette::Base);  // as the style draws the fields of one line
    const bool marked = ground == HouseTints().Entry;
    // Painted before the text. A page that may not be written in gets Plate even if it is marked;
    // grounds other than these two are left to Qt.
    if (marked || (isReadOnly() && ground == HouseTints().Surface))
      QPainter(viewport()).fillRect(event->rect(), isReadOnly() ? HouseTints().Plate : HouseTints().Entry);
    QPlainTextEdit::paintEvent(event);
  }
  void focusInEvent(QFocusEvent* event) override {
    QPlainTextEdit::focusInEvent(event);
    const Qt::FocusReason reason = event->reason();
    // Only arrival by keyboard selects the entry; a click keeps the caret where the user put it.
    const bool byKeys =
        reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason || reason == Qt::ShortcutFocusReason;
    if (byKeys) SelectEntry(*this);
  }
  void keyPressEvent(QKeyEvent* event) override {
    const QString typed = event->text();
    const bool breaks = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // Only keys that add text are held back when the memo is full. Backspace, arrows and Ctrl
    // combinations still get through, or nothing could be removed.
    const bool types =
        breaks || (!typed.isEmpty() && typed[0].isPrint() && !(event->modifiers() & Qt::ControlModifier));
    if (property(kOneValue).toBool() && breaks && textCursor().hasSelection())
      moveCursor(QTextCursor::End);  // Enter empties no title
    if (!types || Room() > 0) QPlainTextEdit::keyPressEvent(event);
  }
  void inputMethodEvent(QInputMethodEvent* event) override {
    // Composed text that does not fit is refused as a whole, whereas pasted text is cut to the
    // room left.
    if (event->commitString().size() <= Room()) QPlainTextEdit::inputMethodEvent(event);
  }
  void insertFromMimeData(const QMimeData* source) override;

 private:
  int Room() const {
    // Selected text counts as free because typing replaces it: with a limit of 10, a text of 10
    // and 3 selected, 3 characters fit. The result is negative when the data is longer than the
    // limit.
    return MaxLength ? MaxLength - int(Text().size()) + int(textCursor().selectedText().size()) : INT_MAX;
  }
};
}  // namespace

void MemoWidget::insertFromMimeData(const QMimeData* source) {
  // Breaks are unified before the cut, so none is split in two. The lower bound matters because
  // left() with a negative number returns the whole text.
  if (source->hasText() && !isReadOnly())
    insertPlainText(source->text().replace("\r\n", "\n").left(std::max(0, Room())));
}

static MemoWidget& Page(const TControl& control) { return *static_cast<MemoWidget*>(control.Widget()); }

void SelectOnEntry(TMemo& memo) { Page(memo).setProperty(kOneValue, true); }

TMemo::TMemo(const QString& name, TForm* owner) : TControl(name, owner) {
  auto* page = new MemoWidget;
  // Tab moves to the next field instead of going into the text.
  page->setTabChangesFocus(true);
  Attach(page);
  plainClick_ = true;
  QObject::connect(page, &QPlainTextEdit::textChanged, page, [this, page] {
    // Changes made by the program, or while the memo lacks the focus, are not the user's typing.
    if (!page->ByCode && !page->isReadOnly() && Focused()) NoteTyping(*this);
    if (told_) told_(!page->ByCode);
    Fire(OnChange, this);
  });
}

QString TMemo::Text() const { return Page(*this).Text(); }

void TMemo::SetText(const QString& text) {
  // The same text again would move the caret and fire OnChange for nothing.
  if (text == Text()) return;
  // Remembers how the lines end so that Text() gives them back alike: "a\nb" keeps "\n". Mixed
  // endings, and texts without a break, get "\r\n".
  Page(*this).LineEnd = text.contains('\n') && !text.contains("\r\n") ? "\n" : "\r\n";
  Page(*this).ByCode = true;
  // The change is reported while setPlainText() runs, so the flag has to stand until then; the
  // guard lowers it however the method is left.
  const auto set = qScopeGuard([this] { Page(*this).ByCode = false; });
  // The pairs go first: if "\r" were replaced before them, each "\r\n" would become two breaks.
  Page(*this).setPlainText(QString(text).replace("\r\n", "\n").replace('\r', '\n'));
}

QStringList TMemo::Lines() const {
  const QString text = Page(*this).toPlainText();
  // split() would make one empty line of an empty text, but an empty memo has none.
  return text.isEmpty() ? QStringList() : text.split('\n');
}

void TMemo::SetLines(const QStringList& lines) { SetText(lines.join("\r\n")); }
void TMemo::Append(const QString& line) { Page(*this).appendPlainText(line); }
int TMemo::MaxLength() const { return Page(*this).MaxLength; }
// Binds later typing and pasting only; a text already there is not cut.
void TMemo::SetMaxLength(int length) { Page(*this).MaxLength = length; }
void TMemo::SetWordWrap(bool wrap) {
  Page(*this).setLineWrapMode(wrap ? QPlainTextEdit::WidgetWidth : QPlainTextEdit::NoWrap);
}
bool TMemo::ReadOnly() const { return Page(*this).isReadOnly(); }

void TMemo::SetReadOnly(bool readOnly) {
  Page(*this).setReadOnly(readOnly);
  Page(*this).viewport()->update();  // its background shows whether one may write
}

bool TMemo::Modified() const { return Page(*this).document()->isModified(); }
void TMemo::SetModified(bool modified) { Page(*this).document()->setModified(modified); }
int TMemo::Caret() const { return Page(*this).textCursor().position(); }

void TMemo::SetCaret(int position) {
  QTextCursor cursor = Page(*this).textCursor();
  // Qt counts a closing separator too, so "abc" has 4 characters and its last position is 3. A
  // line break is one position here, even where Text() gives two characters for it.
  cursor.setPosition(std::clamp(position, 0, Page(*this).document()->characterCount() - 1));
  Page(*this).setTextCursor(cursor);
}

QString TMemo::SelectedText() const {
  // Qt marks breaks in a selection with a paragraph separator. They come out as "\n" here,
  // whatever LineEnd is.
  return Page(*this).textCursor().selectedText().replace(QChar::ParagraphSeparator, '\n');
}

int TMemo::TextHeight() const {  // a plain text's layout counts in lines
  const MemoWidget& page = Page(*this);
  // Three lines of 15 pixels with a margin of 4 give 3 * 15 + 2 * 4 = 53 pixels.
  return qRound(page.document()->size().height()) * page.fontMetrics().lineSpacing() +
         2 * qRound(page.document()->documentMargin());
}
