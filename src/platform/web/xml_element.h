// XML as the records service and its relatives exchange it: elements under the names they are written with, in their
// order. What was read and not changed is written as it was, byte for byte.
#pragma once

class XmlElement {
 public:
  explicit XmlElement(const QString& name) : name_(name) {}
  XmlElement(const XmlElement&) = delete;
  const QString& Name() const { return name_; }  // "v:Spis"
  QString LocalName() const;                     // "Spis"
  QString Prefix() const;                        // "v"
  XmlElement* Parent() const { return parent_; }

  QString Text() const;                  // of this element, without its children's
  void SetText(const QString& text);     // in place of all that is inside
  void SetCData(const QString& text);    // likewise
  void AppendText(const QString& text);  // behind all that is inside

  QString Attribute(const QString& name) const;
  bool HasAttribute(const QString& name) const;
  void SetAttribute(const QString& name, const QString& value);

  std::vector<XmlElement*> Children() const;
  XmlElement* Child(const QString& name) const;  // the first; a name without prefix fits any. Null when there is none
  XmlElement* At(std::initializer_list<const char*> path) const;  // child of child
  XmlElement& Add(const QString& name);
  XmlElement& Insert(int index, const QString& name);  // before the child element with this number
  void Remove(XmlElement& child);
  QString ToText() const;

 private:
  friend class XmlDocument;
  struct WrittenAttribute {
    QString Before = {}, Name = {}, Value = {};  // " ", name, "=\"value\"" as it stands in the text
  };
  struct Node {  // a child element, or whatever stands between two of them
    std::unique_ptr<XmlElement> Element = {};
    QString Raw = {};
  };
  void SetRaw(const QString& raw);
  void WriteTo(QString& text) const;

  QString name_, tagEnd_ = "/>", closing_ = ">";
  std::vector<WrittenAttribute> attributes_;
  std::vector<Node> nodes_;
  XmlElement* parent_ = nullptr;
};

class XmlDocument {
 public:
  explicit XmlDocument(const QString& rootName) : root_(std::make_unique<XmlElement>(rootName)) {}
  // In the encoding they tell; Error with line and reason; own entities are refused.
  static XmlDocument Parse(const QByteArray& bytes);
  static XmlDocument Parse(const QString& text);
  XmlElement& Root() const { return *root_; }
  QString Prolog = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>";  // all that stands before the root
  QString ToText() const;

 private:
  std::unique_ptr<XmlElement> root_;
  QString tail_;
};

QString XmlText(const QString& text);       // as it stands between tags
QString XmlAttribute(const QString& text);  // as it stands between double quotes
