// The list of the document types that may be imported, under the headings of their groups.
#pragma once
#include "domain/documents/import/document_import_dialog.h"
#include "platform/ui/controls.h"

struct DocumentTypesCombo : TComboBox {
  std::function<void()> OnType;  // another one has been chosen; never a heading
  explicit DocumentTypesCombo(const QString& name);
  void FillDocumentTypes(ImportMode mode);  // and chooses the first
  bool Choose(const QString& code);         // false: it is not offered
  QString Code() const { return Data(ItemIndex()).toString(); }
  bool Multi() const { return multi_.contains(Code()); }  // a person may have several of the type

 private:
  QSet<QString> multi_;
  int chosen_ = 0;
};
