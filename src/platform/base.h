// What every source file sees without including it: the value types of QtCore, the standard library and
// the errors that all layers throw. It is the precompiled header; nothing of the house's own belongs here.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <exception>
#include <functional>
#include <initializer_list>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <variant>
#include <vector>

#include <QAnyStringView>
#include <QByteArray>
#include <QDate>
#include <QDateTime>
#include <QHash>
#include <QLocale>
#include <QMap>
#include <QPoint>
#include <QRect>
#include <QScopeGuard>
#include <QSet>
#include <QSize>
#include <QString>
#include <QStringList>
#include <QStringView>
#include <QTime>
#include <QVariant>

struct Abort {};  // ends an action silently; not an Error

struct Error : std::exception {  // Text is shown to the user as it stands
  QString Text;
  explicit Error(const QString& text) : Text(text), utf8_(text.toUtf8()) {}
  const char* what() const noexcept override { return utf8_.constData(); }

 private:
  QByteArray utf8_;
};

enum class DbErrorKind { Other, KeyViolation, Locked, ConnectionLost };

struct DbError : Error {
  using Error::Error;
  int Ora = 0, Offset = -1;  // the number, and where in Sql the fault stands
  DbErrorKind Kind = DbErrorKind::Other;
  QString Sql = {}, Component = {};  // Component: name of the query that ran it
};
