// XML as the records service and its relatives exchange it: elements under the names they are written with, in their
// order. What was read and not changed is written as it was, byte for byte.
#pragma once

class XmlElement {
 public:
  explicit XmlElement(const QString& name) : name_(name) {}
  const QString& Name() const { return name_; }  // "v:Spis"
  QString LocalName() const;                     // "Spis"
  QString Prefix() const;                        // "v"
  XmlElement* Parent() const { return parent_; }

  QString Text() const;               // of this element, without its children's
  void SetText(const QString& text);  // replaces all that is inside
  void SetCData(const QString& text);

  QString Attribute(const QString& name) const;
  bool HasAttribute(const QString& name) const;
  void SetAttribute(const QString& name, const QString& value);

  std::vector<XmlElement*> Children() const;
  XmlElement* Child(const QString& name) const;               // the first; without a prefix: of any. Null when there is none
  XmlElement* At(std::initializer_list<QString> path) const;  // child of child
  XmlElement& Add(const QString& name);
  XmlElement& Insert(int index, const QString& name);  // before the child element with this number
  void Remove(XmlElement& child);
  QString ToText() const;

 private:
  friend class XmlDocument;
  struct Written {  // an attribute, or a piece between the children, as it stands in the text
    QString Name = {}, Text = {};
  };
  struct Node {
    std::unique_ptr<XmlElement> Element = {};
    QString Raw = {};
  };
  void WriteTo(QString& text) const;

  QString name_, tagEnd_ = {}, closing_ = {};
  std::vector<Written> attributes_;
  std::vector<Node> nodes_;
  XmlElement* parent_ = nullptr;
};

class XmlDocument {
 public:
  explicit XmlDocument(const QString& rootName);
  static XmlDocument Parse(const QByteArray& bytes);  // Error with line and reason; definitions of entities are refused
  static XmlDocument Parse(const QString& text);
  XmlElement& Root() const { return *root_; }
  QString Declaration = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>";  // and whatever stands before the root
  QString ToText() const;

 private:
  std::unique_ptr<XmlElement> root_;
  QString tail_;
};

QString XmlEscaped(const QString& text);  // for text and attributes
