// The metadata of a faculty's records service as plain objects, copied out of an answer and into a request. An object
// has the properties of its type in metadata_xml, except the supplementary data and the contents of files.
//
// A field is set or not: what is not set is not written, while an empty text and 0 are. A new object has all its
// fields set to those, and only a new "TSpis" has none set.
#pragma once
#include <list>

#include "domain/services/faculty_records/metadata_xml.h"

// Setting one of these is the same as clearing the field.
inline const QString NullString(1, QChar(0));
inline constexpr int NullInteger = std::numeric_limits<int>::min(), NullWord = 65535;

class Metadata {
 public:
  explicit Metadata(const QString& type);
  bool operator==(const Metadata& other) const = default;

  void Clear();
  bool Empty() const;  // a list is empty without items, whatever they hold
  void NactiXML(const MetadataView& view);
  void VytvorXML(const MetadataView& view) const;

  QString Get(const QString& name) const;  // empty also when it is not set
  int GetInteger(const QString& name) const { return Get(name).toInt(); }
  bool IsSet(const QString& name) const { return values_.contains(name); }
  Metadata& Set(const QString& name, const QString& text);
  Metadata& Set(const QString& name, int number);
  Metadata& operator[](const QString& name);  // what is nested, or a list
  const Metadata& operator[](const QString& name) const;

  // Of lists. An item stays where it is until the list is cleared or read again; a wrong index throws.
  int Count() const { return int(items_.size()); }
  const Metadata& Item(int index) const;
  Metadata& Add() { return Insert(Count()); }
  Metadata& Insert(int index);
  QString Text = {};  // of an item in the reasons of a relation, which are never exchanged

  // Of a "TSpslStatus": the values of its identifiers whose sources end with ".PID" and ".JCNASE".
  QString IDSpisu() const { return IdentifierEnding(".PID"); }
  QString CJ() const { return IdentifierEnding(".JCNASE"); }

 private:
  QString IdentifierEnding(const QString& ending) const;
  std::vector<MetadataProperty> Exchanged() const;

  QString type_;
  QMap<QString, QString> values_;
  std::map<QString, Metadata> parts_;
  std::list<Metadata> items_;
};
