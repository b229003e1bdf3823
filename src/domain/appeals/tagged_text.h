// The justification of decisions on appeals as it is stored: text with the marks <B>, <I>, <U> and their ends. Any
// other "<" is ordinary text here, also in <NL> and <NP>, which the letters read.
#pragma once
#include "platform/ui/bound_controls.h"
#include "platform/ui/rich_edit.h"

std::vector<StyledParagraph> ReadTaggedText(const QString& text, const TextFont& font = {});
QString WriteTaggedText(const std::vector<StyledParagraph>& paragraphs);  // lines end with CR LF

struct TTaggedEdit : TRichEdit, BoundControl {  // shows and writes such a column
  explicit TTaggedEdit(const QString& name, TForm* owner = Building);
  void SetReadOnly(bool readOnly) override;  // in any case until the row is edited

 protected:
  void Show(const QString& text, bool anotherRow) override;
  QString Typed() const override { return WriteTaggedText(Paragraphs()); }
  void ShowState() override;
  void Leaving() override { Store(); }

 private:
  bool readOnly_ = false;
};
