/*
 * Converts between stored text with marks for bold, italic and underline and the styled paragraphs
 * of a rich editor, and binds such an editor to a database column. Show reads the marks into the
 * editor and Typed writes them back from its paragraphs, so a stored text and an edited one are
 * compared in the marked form.
 */
#include "domain/appeals/tagged_text.h"

#include <QRegularExpression>
#include <ranges>

// In the order in which they are opened.
static constexpr std::pair<char, bool TextFont::*> kTags[] = { { 'B', &TextFont::Bold },
                                                               { 'I', &TextFont::Italic },
                                                               { 'U', &TextFont::Underline } };

// Each mark switches its own flag from its place on, also across line breaks, so marks need no
// nesting. "a<b>b", a break and "c</B>" give a plain "a" and a bold "b", then a second paragraph
// with a bold "c". Empty text gives one empty paragraph.
std::vector<StyledParagraph> ReadTaggedText(const QString& text, const TextFont& font) {
  static const QRegularExpression tag("<(/?)([BIU])>", QRegularExpression::CaseInsensitiveOption);
  const QString plain = QString(text).replace("\r\n", "\n").replace('\r', '\n');
  std::vector<StyledParagraph> paragraphs(1);
  TextStyle style{ font };
  const auto add = [&](const QString& part) {
    const QStringList lines = part.split('\n');
    for (qsizetype i = 0; i < lines.size(); ++i) {
      // The first piece continues the current paragraph, as a mark may stand in the middle of a
      // line.
      if (i > 0) paragraphs.emplace_back();
      if (!lines[i].isEmpty()) paragraphs.back().Runs.push_back({ lines[i], style });
    }
  };
  qsizetype done = 0;
  for (const QRegularExpressionMatch& found : tag.globalMatch(plain)) {
    add(plain.mid(done, found.capturedStart() - done));
    done = found.capturedEnd();
    for (const auto& [letter, flag] : kTags) {
      if (found.captured(2).toUpper() == letter) style.Font.*flag = found.captured(1).isEmpty();
    }
  }
  add(plain.mid(done));
  return paragraphs;
}

// A line break stands outside the marks of a style that ends or begins at it.
QString WriteTaggedText(const std::vector<StyledParagraph>& paragraphs) {
  QString text, breaks;
  TextFont now;
  // A style can end while one opened after it goes on, which gives <B><I>x</B>y</I>; the reader
  // accepts such overlaps.
  const auto change = [&](const TextFont& next) {
    for (const auto& [letter, flag] : std::views::reverse(kTags)) {
      if (now.*flag && !(next.*flag)) text += QString("</%1>").arg(letter);
    }
    text += std::exchange(breaks, {});
    for (const auto& [letter, flag] : kTags) {
      if (!(now.*flag) && next.*flag) text += QString("<%1>").arg(letter);
    }
    now = next;
  };
  for (const StyledParagraph& paragraph : paragraphs) {
    // Breaks are held back until the next run shows which styles end there.
    if (&paragraph != &paragraphs.front()) breaks += "\r\n";
    for (const StyledRun& run : paragraph.Runs) {
      change(run.Style.Font);
      text += QString(run.Text).replace(QChar::LineSeparator, "\r\n");
    }
  }
  // Closes what is still open and writes the breaks of empty paragraphs at the end.
  change({});
  return text;
}

TTaggedEdit::TTaggedEdit(const QString& name, TForm* owner)
    : TRichEdit(name, owner), BoundControl(static_cast<TControl&>(*this)) {
  told_ = [this](bool byUser) { Changed(byUser); };
}

// Putting the same text in again would lose the cursor and the steps back.
void TTaggedEdit::Show(const QString& text, bool) {
  const Field* field = BoundField();
  if (field && field->Owner().Editing() && text == Typed()) return;
  SetParagraphs(ReadTaggedText(text, Font()));
}

void TTaggedEdit::SetReadOnly(bool readOnly) {
  // The caller's wish is kept apart, because ShowState works out the real state anew from it and
  // the row.
  readOnly_ = readOnly;
  ShowState();
}

void TTaggedEdit::ShowState() {
  const Field* field = BoundField();
  TRichEdit::SetReadOnly(readOnly_ || !field || !field->Owner().Editing() || !field->Editable());
}
