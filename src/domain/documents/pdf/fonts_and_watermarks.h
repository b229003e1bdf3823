// Fonts and watermarks of printed and PDF pages, shared by letters, reports and imported documents.
#pragma once
#include "domain/letters/print_page_state.h"

Canvas& OutputCanvas();  // the page that is being drawn; it is another one after a page break

// On the output canvas. Sizes are points of a letter page: on PDF pages they follow the page's width in pixels.
void SetCanvasFont(const PrintFont& font);
void FitTextFontToWidth(int width, const QString& text);  // the largest one in which the text still fits

struct WatermarkPlace {
  int Angle = -1, X = -1, Y = -1;  // degrees counter-clockwise; -1: along the diagonal of the page
};
void DrawDiagonalWatermark(Canvas& canvas, const QString& text, const WatermarkPlace& place = {});
