/*
 * Wraps a QTextEdit as an editor of styled text. Styles and paragraphs pass through StyleOf,
 * FormatOf, ParagraphsOf and InsertParagraphs, which translate between Qt's formats and the
 * house's own types; pasted HTML and RTF take the same way, so both are reduced to what those
 * types can hold. RichEditParts is the widget: it handles zoom, links and pasting and reports to
 * its TRichEdit. Link colours and zoom touch only the display, never the stored styles.
 */
#include "platform/ui/rich_edit.h"

#include <QAbstractTextDocumentLayout>
#include <QImage>
#include <QMimeData>
#include <QMouseEvent>
#include <QRegularExpression>
#include <QSyntaxHighlighter>
#include <QTextBlock>
#include <QTextDocumentFragment>
#include <QTextEdit>

#include "platform/ui/rtf.h"
#include "platform/ui/widget_support.h"

namespace {
// Painting and clicking share this pattern, so what is coloured is what can be clicked. The last
// character of a web address may not be punctuation: a full stop or bracket that closes the
// sentence stays outside. Unicode properties let \w match accented letters.
const QRegularExpression& Addresses() {
  static const QRegularExpression pattern(
      R"((?:(?:https?|ftp)://|www\.|mailto:)[^\s<>"]*[^\s<>".,;:!?)]|[\w.+-]+@[\w-]+(?:\.[\w-]+)+)",
      QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
  return pattern;
}

class LinkPainter : public QSyntaxHighlighter {  // colours addresses without touching the text's own styles
 public:
  using QSyntaxHighlighter::QSyntaxHighlighter;
  void highlightBlock(const QString& text) override {
    QTextCharFormat link;
    link.setForeground(HouseTints().Accent);
    link.setFontUnderline(true);
    // Each paragraph is searched by itself, as in AddressAt. The formats set here belong to the
    // layout, so ParagraphsOf does not see them.
    for (auto found = Addresses().globalMatch(text); found.hasNext();) {
      const QRegularExpressionMatch match = found.next();
      setFormat(int(match.capturedStart()), int(match.capturedLength()), link);
    }
  }
};

// A property that the format does not carry comes from the usual font. Sizes are rounded to whole
// points (10.5 becomes 11), and weights above Medium count as bold, so DemiBold does too.
TextStyle StyleOf(const QTextCharFormat& format, const TextFont& usual) {
  TextStyle style;
  const QStringList families = format.fontFamilies().toStringList();
  style.Font = { families.isEmpty() ? usual.Family : families.first(),
                 format.fontPointSize() > 0 ? qRound(format.fontPointSize()) : usual.Size,
                 format.hasProperty(QTextFormat::FontWeight) ? format.fontWeight() > QFont::Medium : usual.Bold,
                 format.hasProperty(QTextFormat::FontItalic) ? format.fontItalic() : usual.Italic,
                 format.hasProperty(QTextFormat::TextUnderlineStyle) ? format.fontUnderline() : usual.Underline };
  if (format.hasProperty(QTextFormat::ForegroundBrush)) {
    const QColor ink = format.foreground().color();
    style.Ink = Color::Rgb(ink.red(), ink.green(), ink.blue());
  }
  return style;
}

QTextCharFormat FormatOf(const TextStyle& style) {
  QTextCharFormat format;
  format.setFontFamilies({ style.Font.Family });
  format.setFontPointSize(std::abs(style.Font.Size));
  format.setFontWeight(style.Font.Bold ? QFont::Bold : QFont::Normal);
  format.setFontItalic(style.Font.Italic);
  format.setFontUnderline(style.Font.Underline);
  // Without a foreground the text follows the palette, and StyleOf reads it back as clWindowText.
  if (style.Ink != clWindowText) format.setForeground(ScreenColor(style.Ink));
  return format;
}

Qt::Alignment SideOf(Align align) {
  return align == Align::Right ? Qt::AlignRight : align == Align::Center ? Qt::AlignHCenter : Qt::AlignLeft;
}

std::vector<StyledParagraph> ParagraphsOf(const QTextDocument& document, const TextFont& usual) {
  std::vector<StyledParagraph> paragraphs;
  // An empty block gives a paragraph without runs, so blank lines survive. Blocks in table cells
  // are visited too, which turns a table into plain paragraphs.
  for (QTextBlock block = document.begin(); block.isValid(); block = block.next()) {
    const Qt::Alignment side = block.blockFormat().alignment();
    paragraphs.push_back({ {},
                           side & Qt::AlignRight     ? Align::Right
                           : side & Qt::AlignHCenter ? Align::Center
                                                     : Align::Left });
    for (auto part = block.begin(); !part.atEnd(); ++part) {
      // This character stands for a picture; a fragment that held nothing else is dropped.
      const QString text = part.fragment().text().remove(QChar::ObjectReplacementCharacter);
      if (!text.isEmpty()) paragraphs.back().Runs.push_back({ text, StyleOf(part.fragment().charFormat(), usual) });
    }
  }
  return paragraphs;
}

void InsertParagraphs(QTextCursor cursor, const std::vector<StyledParagraph>& paragraphs) {
  // The edit block makes the whole insertion one step for Undo.
  cursor.beginEditBlock();
  for (size_t i = 0; i < paragraphs.size(); ++i) {
    if (i > 0) cursor.insertBlock();
    QTextBlockFormat side;
    side.setAlignment(SideOf(paragraphs[i].Side));
    // A new block inherits the alignment of the one before it, so Left is set explicitly as well:
    // after a right-aligned paragraph the next would otherwise stay right. A single paragraph
    // brings no alignment and takes that of the place where it lands.
    if (paragraphs.size() > 1) cursor.mergeBlockFormat(side);
    for (const auto& [text, style] : paragraphs[i].Runs) cursor.insertText(text, FormatOf(style));
  }
  cursor.endEditBlock();
}
}  // namespace

struct RichEditParts : QTextEdit {  // declared in the header
  TRichEdit& Owner;
  LinkPainter* Links = nullptr;
  int Zoom = 100;

  explicit RichEditParts(TRichEdit& owner) : Owner(owner) {
    setTabChangesFocus(true);
    // Without tracking, moves arrive only while a button is held, and the pointer could not change
    // over a link.
    viewport()->setMouseTracking(true);
    connect(this, &QTextEdit::selectionChanged, this, [this] { Fire(Owner.OnSelectionChange, &Owner); });
    connect(this, &QTextEdit::cursorPositionChanged, this, [this] {
      // A bare cursor move is no change of selection for Qt, yet it can change SelStyle. With a
      // selection, the signal above reports.
      if (!textCursor().hasSelection()) Fire(Owner.OnSelectionChange, &Owner);
    });
  }

  // Sizes stay in points whatever the zoom is; the text is laid out for a finer screen.
  void Resize() {
    // Dots per inch, then divided by 0.0254 m for dots per metre. If resolution and scale give 96,
    // a zoom of 150 makes 144, which is 5669 dots per metre.
    const double resolution = ScreenResolution * ScaleOf(Owner) * Zoom / 100;
    screen_.setDotsPerMeterX(qRound(resolution / 0.0254));
    screen_.setDotsPerMeterY(qRound(resolution / 0.0254));
    document()->documentLayout()->setPaintDevice(&screen_);
    QFont font = ScreenFont(Owner.Font());
    // In points, so that text without a size of its own grows with the same paint device.
    font.setPointSize(std::abs(Owner.Font().Size));
    document()->setDefaultFont(font);
    document()->markContentsDirty(0, document()->characterCount());
  }

  void changeEvent(QEvent* event) override {
    QTextEdit::changeEvent(event);
    // The base class has just put the widget's font into the document, so this must follow it.
    if (event->type() == QEvent::FontChange) Resize();
  }

  QString AddressAt(const QPoint& point) const {
    if (!Links) return {};
    const QTextCursor cursor = cursorForPosition(point);
    for (auto found = Addresses().globalMatch(cursor.block().text()); found.hasNext();) {
      const QRegularExpressionMatch match = found.next();
      // The end is exclusive: for an address at 5 to 20, position 19 hits and 20 does not. A click
      // in the empty space behind a line yields its end position and so opens nothing.
      if (cursor.positionInBlock() >= match.capturedStart() && cursor.positionInBlock() < match.capturedEnd())
        return match.captured();
    }
    return {};
  }

  void mouseMoveEvent(QMouseEvent* event) override {
    QTextEdit::mouseMoveEvent(event);
    viewport()->setCursor(AddressAt(event->pos()).isEmpty() ? Qt::IBeamCursor : Qt::PointingHandCursor);
  }

  void mouseReleaseEvent(QMouseEvent* event) override {
    QTextEdit::mouseReleaseEvent(event);
    // Dragging over an address to mark it is no click. The base class runs first, so the selection
    // is up to date.
    if (event->button() != Qt::LeftButton || textCursor().hasSelection()) return;
    if (const QString address = AddressAt(event->pos()); !address.isEmpty()) Guarded(Owner.OnLink, address);
  }

  // Of a foreign text only what the house can keep comes in: no tables, no pictures.
  void insertFromMimeData(const QMimeData* source) override {
    if (source->hasHtml()) {
      QTextDocument foreign;
      foreign.setHtml(source->html());
      InsertParagraphs(textCursor(), ParagraphsOf(foreign, Owner.Font()));
      ensureCursorVisible();
    } else if (source->hasText()) {
      // Plain text takes the style at the cursor.
      textCursor().insertText(source->text());
    }
  }

 private:
  // Never drawn on; it only carries the resolution for the layout.
  QImage screen_{ 1, 1, QImage::Format_RGB32 };
};

TRichEdit::TRichEdit(const QString& name, TForm* owner) : TControl(name, owner), parts_(new RichEditParts(*this)) {
  Attach(parts_);
  parts_->Resize();
  QObject::connect(parts_, &QTextEdit::textChanged, parts_, [this] {
    // Changes made by code while the focus is elsewhere are not typing, though OnChange fires for
    // them as well.
    if (!ReadOnly() && Focused()) NoteTyping(*this);
    if (told_) told_(false);
    Fire(OnChange, this);
  });
}

void TRichEdit::Scaled(double) { parts_->Resize(); }

QString TRichEdit::Text() const { return parts_->toPlainText(); }
void TRichEdit::SetText(const QString& text) {
  // This drops the selection first, or the next line would restyle the marked text instead of only
  // the cursor.
  parts_->setTextCursor(QTextCursor(parts_->document()));
  parts_->setCurrentCharFormat({});  // else the text takes the style that stood at the cursor
  parts_->setPlainText(text);
}
// Splitting an empty text would give one empty line instead of none.
QStringList TRichEdit::Lines() const { return Length() == 0 ? QStringList() : Text().split('\n'); }
void TRichEdit::SetLines(const QStringList& lines) { SetText(lines.join('\n')); }

void TRichEdit::AddLine(const QString& line) {
  // A separate cursor leaves the user's selection alone.
  QTextCursor end(parts_->document());
  end.movePosition(QTextCursor::End);
  // The first line goes into the paragraph that even an empty document has; otherwise the text
  // would begin with a blank one.
  if (end.position() > 0) end.insertBlock();
  end.insertText(line);
}

// The edit goes through a cursor because setPlainText would discard the undo history.
void TRichEdit::ReplaceText(const QString& text) {
  QTextCursor all(parts_->document());
  all.select(QTextCursor::Document);
  all.insertText(text, FormatOf({ Font() }));
}

// Qt also counts the final paragraph end, so an empty document has a count of 1.
int TRichEdit::Length() const { return parts_->document()->characterCount() - 1; }
void TRichEdit::Clear() { parts_->clear(); }

// ---- selection

int TRichEdit::SelStart() const { return parts_->textCursor().selectionStart(); }
int TRichEdit::SelLength() const { return parts_->textCursor().selectionEnd() - SelStart(); }

// Both ends are limited separately: in a text of 10, Select(8, 5) marks 8 to 10. A negative length
// marks backwards and leaves the cursor at the front.
void TRichEdit::Select(int start, int length) {
  QTextCursor cursor = parts_->textCursor();
  cursor.setPosition(std::clamp(start, 0, Length()));
  cursor.setPosition(std::clamp(start + length, 0, Length()), QTextCursor::KeepAnchor);
  parts_->setTextCursor(cursor);
}

// The way through the fragment yields '\n' between paragraphs, where selectedText() would give
// Unicode separators.
QString TRichEdit::SelText() const { return parts_->textCursor().selection().toPlainText(); }
void TRichEdit::SetSelText(const QString& text) { parts_->textCursor().insertText(text, parts_->currentCharFormat()); }

TextStyle TRichEdit::SelStyle() const {
  return SelLength() > 0 ? StyleAt(SelStart()) : StyleOf(parts_->currentCharFormat(), Font());
}
void TRichEdit::SetSelStyle(const TextStyle& style) { parts_->setCurrentCharFormat(FormatOf(style)); }
void TRichEdit::SetSelBold(bool bold) { parts_->setFontWeight(bold ? QFont::Bold : QFont::Normal); }
void TRichEdit::SetSelItalic(bool italic) { parts_->setFontItalic(italic); }
void TRichEdit::SetSelUnderline(bool underline) { parts_->setFontUnderline(underline); }
void TRichEdit::SetSelInk(Color ink) { parts_->setTextColor(ScreenColor(ink)); }
void TRichEdit::SetSelFontSize(int size) { parts_->setFontPointSize(size); }

TextStyle TRichEdit::StyleAt(int position) const {
  QTextCursor cursor(parts_->document());
  // A cursor reports the format of the character before it, so character 0 is read from position
  // 1. Positions past the end are held at the last one.
  cursor.setPosition(std::clamp(position + 1, 0, Length()));
  return StyleOf(cursor.charFormat(), Font());
}

void TRichEdit::SetAlignment(Align align) { parts_->setAlignment(SideOf(align)); }

// ---- commands and options

void TRichEdit::Cut() { parts_->cut(); }
void TRichEdit::Copy() { parts_->copy(); }
void TRichEdit::Paste() { parts_->paste(); }
void TRichEdit::Undo() { parts_->undo(); }
void TRichEdit::Redo() { parts_->redo(); }
bool TRichEdit::ReadOnly() const { return parts_->isReadOnly(); }
void TRichEdit::SetReadOnly(bool readOnly) {
  parts_->setReadOnly(readOnly);
  // Qt's read-only mode leaves only the mouse for selecting; this brings the keyboard back.
  if (readOnly) parts_->setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
}
bool TRichEdit::Modified() const { return parts_->document()->isModified(); }
void TRichEdit::SetModified(bool modified) { parts_->document()->setModified(modified); }
void TRichEdit::SetWordWrap(bool wrap) { parts_->setLineWrapMode(wrap ? QTextEdit::WidgetWidth : QTextEdit::NoWrap); }

void TRichEdit::SetBorder(bool shown) { parts_->setFrameShape(shown ? QFrame::StyledPanel : QFrame::NoFrame); }

void TRichEdit::SetLinks(bool found) {
  // A second call with the same value must not put another painter on the document.
  if (found == (parts_->Links != nullptr)) return;
  if (found) {
    parts_->Links = new LinkPainter(parts_->document());
  } else {
    // Deleting the painter removes its colours, and the null pointer tells AddressAt that links
    // are off.
    delete std::exchange(parts_->Links, nullptr);
  }
}

void TRichEdit::SetZoom(int percent) {
  parts_->Zoom = std::clamp(percent, 25, 500);
  parts_->Resize();
}

std::vector<StyledParagraph> TRichEdit::Paragraphs() const { return ParagraphsOf(*parts_->document(), Font()); }

void TRichEdit::SetParagraphs(const std::vector<StyledParagraph>& paragraphs) {
  // The order matters: inserting moves the cursor, records undo steps and marks the text as
  // modified, so all three are reset afterwards.
  Clear();
  InsertParagraphs(QTextCursor(parts_->document()), paragraphs);
  Select(0, 0);
  parts_->document()->clearUndoRedoStacks();
  SetModified(false);
}

QByteArray TRichEdit::Rtf() const { return WriteRtf(Paragraphs()); }
// ReadRtf finishes before anything is cleared, so the old text stays when it throws.
void TRichEdit::LoadRtf(const QByteArray& rtf) { SetParagraphs(ReadRtf(rtf)); }
