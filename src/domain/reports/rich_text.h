// The small markup of printed values, as titles of theses and publications hold it: <sub>, <sup>, <i> and the Greek
// letters by their names (&alpha;). Long texts are broken into lines here, too.
#pragma once
#include "domain/reports/report_pages.h"

struct RichPiece {
  enum Script { Normal, Low, High };
  QString Text = {};
  Script Place = Normal;
  bool Bold = false, Italic = false;
};
using RichText = std::vector<RichPiece>;

RichText ReadRichText(const QString& text);  // a tag that is never closed holds to the end
// At blanks and at CR LF; a word that is wider than a line has one of its own.
std::vector<RichText> WrapRichText(const QString& text, ReportPages& pages, const TextFont& font, int width);
void DrawRichText(ReportPages& pages, QPoint topLeft, const TextFont& font, const RichText& text);
