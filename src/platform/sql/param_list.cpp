// The parameters of a statement by their names.
#include "platform/sql/connection.h"

Param* ParamList::Find(const QString& name) {
  for (Param& param : *this) {
    if (QStringView(param.Name).compare(name, Qt::CaseInsensitive) == 0) return &param;
  }
  return nullptr;
}

Param& ParamList::operator[](const QString& name) {
  if (Param* found = Find(name)) return *found;
  push_back({ name });
  return back();
}
