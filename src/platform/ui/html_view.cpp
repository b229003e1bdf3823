/*
 * Wraps a read-only text box whose page answers each resource request itself, with a blank pixel
 * for images and a space otherwise.
 */
#include "platform/ui/html_view.h"

#include <QImage>
#include <QTextEdit>

namespace {

struct SealedPage : QTextEdit {
  // An answer that is not null keeps the document from looking for the resource itself.
  QVariant loadResource(int type, const QUrl&) override {
    if (type != QTextDocument::ImageResource) return QString(" ");
    QImage blank(1, 1, QImage::Format_ARGB32);
    blank.fill(Qt::transparent);
    return blank;
  }
};

}  // namespace

THtmlView::THtmlView(const QString& name, TForm* owner) : TControl(name, owner) {
  auto* page = new SealedPage;
  page->setReadOnly(true);
  page->setTabChangesFocus(true);
  // Must follow setReadOnly, which resets these flags and would drop selection by keyboard.
  page->setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
  Attach(page);
}

QString THtmlView::Text() const { return static_cast<QTextEdit*>(widget_)->toPlainText(); }

// setText guesses the format: what looks like markup is rendered, the rest stays plain.
void THtmlView::SetText(const QString& html) { static_cast<QTextEdit*>(widget_)->setText(html); }
