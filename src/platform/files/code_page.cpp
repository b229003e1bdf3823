#include "platform/files/code_page.h"

#include <QStringDecoder>
#include <QStringEncoder>

static QByteArray NameOf(int codePage) {
  switch (codePage) {
    case 852:
      return "ibm852";
    case 28592:
      return "iso-8859-2";
    default:
      return "windows-" + QByteArray::number(codePage);
  }
}

QByteArray ToCodePage(const QString& text, int codePage) {
  if (codePage == 65001) return text.toUtf8();
  QStringEncoder encode(NameOf(codePage));
  if (!encode.isValid()) throw Error(QString("Neznámá kódová stránka %1").arg(codePage));
  QByteArray bytes = encode(text);
  return bytes.replace('\x1a', '?');
}

QString FromCodePage(QByteArrayView bytes, int codePage) {
  if (codePage == 65001) return QString::fromUtf8(bytes);
  QStringDecoder decode(NameOf(codePage));
  if (!decode.isValid()) throw Error(QString("Neznámá kódová stránka %1").arg(codePage));
  return decode(bytes);
}
