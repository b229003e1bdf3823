/*
 * Counts the pages of a run but draws only those in the wanted range; the earlier ones share the
 * first sheet, which stays blank meanwhile and serves for measuring.
 */
#include "domain/reports/report_pages.h"

#include "domain/reports/report_queries.h"

ReportPages::ReportPages(const PageDevice& device, int firstPage, int lastPage)
    : device_(device), firstPage_(firstPage), lastPage_(lastPage), sheet_(&device.NextSheet()) {}

void ReportPages::NextPage() {
  if (page_ >= lastPage_) throw RunEnded();
  // With firstPage_ 3, leaving pages 1 and 2 takes no sheet, so page 3 is drawn on the first.
  if (page_++ >= firstPage_) sheet_ = &device_.NextSheet();
}

const Canvas& ReportPages::In(const TextFont& font) {
  if (sheet_->Font() != font) sheet_->SetFont(font);
  return *sheet_;
}

void ReportPages::DrawText(const QPoint& topLeft, const TextFont& font, const QString& text) {
  if (page_ < firstPage_ || text.isEmpty()) return;
  In(font);
  sheet_->DrawText(device_.Area.topLeft() + topLeft, text);
}

void ReportPages::DrawLine(const QPoint& from, const QPoint& to) {
  if (page_ >= firstPage_) sheet_->DrawLine(device_.Area.topLeft() + from, device_.Area.topLeft() + to);
}
