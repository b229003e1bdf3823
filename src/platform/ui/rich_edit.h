// A text with fonts, colours and links: the justification of decisions, messages with a marked part, stored RTF
// documents. Positions count from 0, a paragraph's end is one character.
#pragma once
#include "platform/ui/forms.h"

struct RichEditParts;

struct TextStyle {
  TextFont Font = {};
  Color Ink = clWindowText;
  bool operator==(const TextStyle&) const = default;
};

struct StyledRun {
  QString Text = {};
  TextStyle Style = {};
};

struct StyledParagraph {
  std::vector<StyledRun> Runs = {};
  Align Side = Align::Left;
};

struct TRichEdit : TControl {
  Event OnSelectionChange;
  std::function<void(const QString& address)> OnLink;  // a link was clicked; unset: nothing happens

  explicit TRichEdit(const QString& name, TForm* owner = Building);

  QString Text() const override;
  void SetText(const QString& text) override;
  QStringList Lines() const;  // one for each paragraph
  void SetLines(const QStringList& lines);
  void AddLine(const QString& line);      // in the style of the end
  void ReplaceText(const QString& text);  // in the plain style, and Undo brings the old one back
  std::vector<StyledParagraph> Paragraphs() const;
  void SetParagraphs(const std::vector<StyledParagraph>& paragraphs);  // as a text that nobody has changed yet
  int Length() const;
  void Clear();

  int SelStart() const;
  int SelLength() const;
  void Select(int start, int length);
  void SelectAll() { Select(0, Length()); }
  QString SelText() const;
  void SetSelText(const QString& text);      // in place of the selection; the cursor stands behind it
  TextStyle SelStyle() const;                // of the selection's first character, or of what is typed next
  void SetSelStyle(const TextStyle& style);  // each of these changes the selection, or what is typed next
  void SetSelBold(bool bold);
  void SetSelItalic(bool italic);
  void SetSelUnderline(bool underline);
  void SetSelInk(Color ink);
  void SetSelFontSize(int size);
  TextStyle StyleAt(int position) const;
  void SetAlignment(Align align);  // of the selected paragraphs

  void Cut();
  void Copy();
  void Paste();
  void Undo();
  void Redo();
  bool ReadOnly() const;
  virtual void SetReadOnly(bool readOnly);
  bool Modified() const;
  void SetModified(bool modified);
  void SetWordWrap(bool wrap);
  void SetLinks(bool found);  // web and mail addresses in the text can be clicked
  void SetBorder(bool shown);
  void SetZoom(int percent);  // of the shown text only

  QByteArray Rtf() const;
  void LoadRtf(const QByteArray& rtf);  // throws Error when it is no RTF; unknown parts are skipped

 private:
  void Scaled(double factor) override;
  RichEditParts* parts_;  // the widget
};
