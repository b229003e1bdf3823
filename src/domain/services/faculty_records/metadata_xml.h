// Typed access to the elements in which a faculty's records service describes files, documents, subjects and
// consignments. A view holds no data: it reads and changes the tree at once. Its types are rows of one table.
//
//   MetadataView spis(element, "TSpis");
//   spis.Set("Nazev", title);
//   spis["Identifikator"].Add().Set("HodnotaID", "101");
//
// Whatever is touched and missing is made, also by reading: behind the other children, with the prefix of its parent.
// So the children of a request stand in the order in which they were first touched.
#pragma once

class XmlElement;

struct MetadataProperty {
  enum Form {
    Text,
    Integer,        // reads as 0 when it is none
    StrictInteger,  // throws then
    Word,           // 0 to 65535
    Attribute,
    Nested,
    InlineList  // its items stand among the other children of the same element
  };
  QString Name = {};
  Form How = Text;
  QString Type = {};  // of what is nested, or of the list
};
struct MetadataType {
  std::vector<MetadataProperty> Properties = {};
  QString ItemTag = {}, ItemType = {};                          // of a list
  const MetadataProperty& Property(const QString& name) const;  // throws for a name that the type has not
};
const MetadataType& DescribeMetadata(const QString& type);

class MetadataView {
 public:
  MetadataView(XmlElement& element, const QString& type) : element_(&element), type_(&DescribeMetadata(type)) {}

  QString Get(const QString& name) const;
  int GetInteger(const QString& name) const;
  const MetadataView& Set(const QString& name, const QString& text) const;
  const MetadataView& Set(const QString& name, int number) const;
  MetadataView operator[](const QString& name) const;  // what is nested, or a list
  XmlElement& Element() const { return *element_; }    // an item of a list of texts has no more than its text

  // Of lists.
  int Count() const { return int(Items().size()); }
  MetadataView Item(int index) const;  // from 0; throws outside the list
  MetadataView Add() const;
  MetadataView Insert(int position) const;  // among all children of the element
  void RemoveItems() const;

 private:
  XmlElement& Child(const QString& name) const;
  QString Prefixed(const QString& name) const;
  std::vector<XmlElement*> Items() const;

  XmlElement* element_;
  const MetadataType* type_;
};
