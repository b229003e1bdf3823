#include "common/text/conversions.h"

QString GetMimeTypeForFile(const QString& fileName) {
  static const QHash<QString, QString> types = {
    { "arj", "application/arj" },   { "bmp", "image/bmp" },  { "doc", "application/msword" },
    { "gif", "image/gif" },         { "jpg", "image/jpeg" }, { "jpeg", "image/jpeg" },
    { "pdf", "application/pdf" },   { "png", "image/png" },  { "txt", "text/plain" },
    { "xls", "application/excel" },
  };
  return types.value(fileName.contains('.') ? fileName.section('.', -1).toLower() : QString(),
                     "application/octet-stream");
}
