/*
 * Reads XML into a tree that keeps the source as it was written, so that an unchanged document
 * comes out with the same text. Parse first lets Check refuse bad input, then cuts the text into
 * elements, attributes and raw pieces without testing bounds again. Pieces stay escaped in the
 * nodes and are decoded only when Text or Attribute asks for them; the setters escape what they
 * store. WriteTo joins the stored parts again.
 */
#include "platform/web/xml_element.h"

#include <QRegularExpression>
#include <QStringDecoder>
#include <QXmlStreamReader>

// WriteTo and the destruction of the tree go one call deeper for each level, so this bounds their
// use of the stack.
static constexpr int kDeepest = 256;

// XML has no way to write most control characters, U+FFFE, U+FFFF and halves of a surrogate pair.
static QString Writable(const QString& text) {
  QString result;
  result.reserve(text.size());
  for (qsizetype i = 0; i < text.size(); ++i) {
    const char16_t code = text[i].unicode();
    // A whole pair is copied at once and i moves on to its second half. A half on its own fails
    // the test below and is dropped.
    if (text[i].isHighSurrogate() && i + 1 < text.size() && text[i + 1].isLowSurrogate()) {
      result += QStringView(text).mid(i++, 2);
    } else if (code >= ' ' ? code < 0xFFFE && !text[i].isSurrogate() : code == '\n' || code == '\r' || code == '\t') {
      result += text[i];
    }
  }
  return result;
}

static QString Escaped(const QString& text, bool attribute) {
  QString result;
  result.reserve(text.size());
  for (const QChar character : Writable(text)) {
    const char16_t code = character.unicode();
    if (code == '&') {
      result += "&amp;";
    } else if (code == '<') {
      result += "&lt;";
    } else if (code == '>') {
      // Keeps "]]>" out of plain text, where XML does not allow it.
      result += "&gt;";
    } else if (attribute && code == '"') {
      // SetAttribute writes its values in double quotes.
      result += "&quot;";
    } else if (attribute && (code == '\n' || code == '\r' || code == '\t')) {
      // Written as it is, a line end or tab would be read back as a space; a line feed therefore
      // becomes a reference to character 10.
      result += "&#" + QString::number(code) + ';';
    } else {
      result += character;
    }
  }
  return result;
}

QString XmlText(const QString& text) { return Escaped(text, false); }
QString XmlAttribute(const QString& text) { return Escaped(text, true); }

// Gets the name without & and ;. For "#x41" the digits start at 2 and are hexadecimal, for "#65"
// at 1 and decimal; both give A. Check has refused unknown names.
static QString EntityText(QStringView name) {
  if (name == u"amp") return "&";
  if (name == u"lt") return "<";
  if (name == u"gt") return ">";
  if (name == u"quot") return "\"";
  if (name == u"apos") return "'";
  const bool hexadecimal = name.startsWith(u"#x");
  const char32_t code = name.mid(hexadecimal ? 2 : 1).toUInt(nullptr, hexadecimal ? 16 : 10);
  return QString::fromUcs4(&code, 1);
}

// The characters that a piece of well-formed text stands for: without comments and instructions.
static QString Decoded(const QString& raw) {
  // The usual case: without these characters the raw text stands for itself.
  if (!raw.contains('&') && !raw.contains('<') && !raw.contains('\r')) return raw;
  QString result;
  for (qsizetype i = 0; i < raw.size();) {
    const QStringView rest = QStringView(raw).mid(i);
    // The length of the piece from i up to and including its end mark; from skips the opening
    // mark. The mark is there, since Check has read the text.
    const auto Until = [&](QStringView end, qsizetype from) { return rest.indexOf(end, from) + end.size(); };
    if (rest.startsWith(u"<![CDATA[")) {
      const qsizetype length = Until(u"]]>", 9);
      // 12 is the 9 characters of the opening mark and the 3 of the end mark: a section of length
      // 14 holds 2 characters. They are taken as they stand, without entities.
      result += rest.mid(9, length - 12);
      i += length;
    } else if (rest.startsWith(u"<!--")) {
      i += Until(u"-->", 4);
    } else if (rest.startsWith(u"<?")) {
      i += Until(u"?>", 2);
    } else if (rest.startsWith(u"&")) {
      const qsizetype length = Until(u";", 1);
      result += EntityText(rest.mid(1, length - 2));
      i += length;
    } else {
      // The CR of a CR LF is skipped and the LF follows in the next round; a CR alone becomes LF.
      if (!rest.startsWith(u"\r\n")) result += rest[0] == '\r' ? QChar('\n') : rest[0];
      ++i;
    }
  }
  return result;
}

// Without a colon indexOf gives -1, so mid(0) returns the whole name.
QString XmlElement::LocalName() const { return name_.mid(name_.indexOf(':') + 1); }
QString XmlElement::Prefix() const { return name_.left(std::max<qsizetype>(name_.indexOf(':'), 0)); }

// Joins the element's own pieces, also those between children, but not the texts inside the
// children.
QString XmlElement::Text() const {
  QString text;
  for (const Node& node : nodes_) {
    if (!node.Element) text += Decoded(node.Raw);
  }
  return text;
}

// Child elements go too, and pointers to them become invalid.
void XmlElement::SetRaw(const QString& raw) {
  nodes_.clear();
  nodes_.push_back({ .Raw = raw });
}

void XmlElement::SetText(const QString& text) { SetRaw(XmlText(text)); }
void XmlElement::SetCData(const QString& text) {
  // An end mark inside the text would close the section early, so it is split between two
  // sections; Decoded joins them again.
  SetRaw("<![CDATA[" + Writable(text).replace("]]>", "]]]]><![CDATA[>") + "]]>");
}
void XmlElement::AppendText(const QString& text) { nodes_.push_back({ .Raw = XmlText(text) }); }

QString XmlElement::Attribute(const QString& name) const {
  for (const WrittenAttribute& attribute : attributes_) {
    if (attribute.Name != name) continue;
    // The stored value starts with the equals sign and any spaces. Its last character is the
    // closing quote, so the first one of that kind is the opening quote.
    const qsizetype quote = attribute.Value.indexOf(attribute.Value.back());
    // Literal line ends and tabs count as spaces, as XML demands. This comes before decoding, so
    // that those written as references survive.
    return Decoded(
        attribute.Value.mid(quote + 1).chopped(1).replace("\r\n", " ").replace('\n', ' ').replace('\t', ' '));
  }
  return {};
}

bool XmlElement::HasAttribute(const QString& name) const {
  return std::any_of(attributes_.begin(), attributes_.end(),
                     [&](const WrittenAttribute& attribute) { return attribute.Name == name; });
}

void XmlElement::SetAttribute(const QString& name, const QString& value) {
  const QString written = "=\"" + XmlAttribute(value) + '"';
  // An attribute that exists keeps its place and the space before it; only its value changes.
  for (WrittenAttribute& attribute : attributes_) {
    if (attribute.Name != name) continue;
    attribute.Value = written;
    return;
  }
  attributes_.push_back({ " ", name, written });
}

// The element still owns them; they die when they are removed or when its text is set.
std::vector<XmlElement*> XmlElement::Children() const {
  std::vector<XmlElement*> children;
  for (const Node& node : nodes_) {
    if (node.Element) children.push_back(node.Element.get());
  }
  return children;
}

XmlElement* XmlElement::Child(const QString& name) const {
  // "Item" finds "a:Item" as well, but "a:Item" finds only that very name.
  const bool anyPrefix = !name.contains(':');
  for (const Node& node : nodes_) {
    if (node.Element && (node.Element->name_ == name || (anyPrefix && node.Element->LocalName() == name)))
      return node.Element.get();
  }
  return nullptr;
}

// Null as soon as one step is missing; an empty path gives the element itself.
XmlElement* XmlElement::At(std::initializer_list<const char*> path) const {
  auto element = const_cast<XmlElement*>(this);
  for (const char* name : path) {
    if (element) element = element->Child(name);
  }
  return element;
}

XmlElement& XmlElement::Add(const QString& name) {
  // The node holds the element by pointer, so the reference stays valid when nodes_ grows.
  XmlElement& child = *nodes_.emplace_back(Node{ .Element = std::make_unique<XmlElement>(name) }).Element;
  child.parent_ = this;
  return child;
}

// Adds at the end, then turns the new node into place. index counts child elements only: with a
// text, A, a text and B, index 1 puts it right before B. An index beyond the children leaves it at
// the end.
XmlElement& XmlElement::Insert(int index, const QString& name) {
  Add(name);
  const auto last = nodes_.end() - 1;
  auto at = nodes_.begin();
  for (int passed = 0; at != last; ++at) {
    if (at->Element && passed++ == index) break;
  }
  std::rotate(at, last, nodes_.end());
  return *at->Element;
}

// Destroys the child, so the reference is dead afterwards. An element that is no direct child
// changes nothing.
void XmlElement::Remove(XmlElement& child) {
  std::erase_if(nodes_, [&](const Node& node) { return node.Element.get() == &child; });
}

void XmlElement::WriteTo(QString& text) const {
  text += '<' + name_;
  for (const WrittenAttribute& attribute : attributes_) text += attribute.Before + attribute.Name + attribute.Value;
  // An element read as self-closing stays so while it is empty. Once it has content, its tag must
  // end with ">" to get an end tag.
  const bool empty = tagEnd_.endsWith("/>");
  if (empty && nodes_.empty()) {
    text += tagEnd_;
    return;
  }
  text += empty ? QString(">") : tagEnd_;
  for (const Node& node : nodes_) {
    if (node.Element) {
      node.Element->WriteTo(text);
    } else {
      text += node.Raw;
    }
  }
  text += "</" + name_ + closing_;
}

QString XmlElement::ToText() const {
  QString text;
  WriteTo(text);
  return text;
}

QString XmlDocument::ToText() const { return Prolog + root_->ToText() + tail_; }

// Refuses whatever is not well-formed, so that reading can trust the text.
static void Check(const QString& text) {
  if (!text.isValidUtf16()) throw Error("Text XML neodpovídá svému kódování.");
  QXmlStreamReader reader(text);
  reader.setNamespaceProcessing(false);  // partners leave prefixes undeclared
  int depth = 0;
  while (!reader.atEnd()) {
    const auto token = reader.readNext();
    // Without definitions only the five built-in names and character references can occur, which
    // are those that EntityText knows.
    if (token == QXmlStreamReader::DTD) throw Error("XML s vlastními definicemi se nečte.");
    // Depth 256 still passes, 257 is refused.
    if (token == QXmlStreamReader::StartElement && ++depth > kDeepest) throw Error("XML je příliš hluboko vnořené.");
    if (token == QXmlStreamReader::EndElement) --depth;
  }
  if (reader.hasError())
    throw Error(QString("Chybné XML na řádku %1: %2").arg(reader.lineNumber()).arg(reader.errorString()));
}

XmlDocument XmlDocument::Parse(const QString& text) {
  Check(text);
  XmlDocument document{ QString() };
  const auto Find = [&](const char* end, qsizetype from) {
    return text.indexOf(QLatin1String(end), from) + qsizetype(strlen(end));
  };
  // Needs no test for the end of the text: in checked XML one of these characters follows each
  // name.
  const auto EndOfName = [&](qsizetype at) {
    while (!text[at].isSpace() && !QStringView(u"=/>").contains(text[at])) ++at;
    return at;
  };
  // Comments, instructions and CDATA end at their own marks, a text at the next "<".
  const auto EndOfPiece = [&](qsizetype at) {
    // Without another "<" the piece reaches to the end of the text, as it does behind the root.
    if (text[at] != '<') return std::max(text.indexOf('<', at), text.indexOf('<', at) < 0 ? text.size() : 0);
    if (text[at + 1] == '?') return Find("?>", at + 2);
    return text[at + 2] == '[' ? Find("]]>", at + 9) : Find("-->", at + 4);
  };
  const auto IsPiece = [&](qsizetype at) { return text[at] != '<' || text[at + 1] == '?' || text[at + 1] == '!'; };

  qsizetype at = 0;
  while (IsPiece(at)) at = EndOfPiece(at);
  document.Prolog = text.left(at);
  // The innermost element whose end tag has not been read; null before the root and after it.
  XmlElement* open = nullptr;
  do {
    if (IsPiece(at)) {
      const qsizetype end = EndOfPiece(at);
      // Neighbouring texts, comments and CDATA share one node; a new one begins only at the start
      // or after a child.
      if (open->nodes_.empty() || open->nodes_.back().Element) open->nodes_.emplace_back();
      open->nodes_.back().Raw += text.mid(at, end - at);
      at = end;
    } else if (text[at + 1] == '/') {
      const qsizetype end = text.indexOf('>', at) + 1;
      // Keeps what stands behind the name in the end tag, such as a space before the ">".
      open->closing_ = text.mid(at + 2 + open->name_.size(), end - at - 2 - open->name_.size());
      open = open->parent_;
      at = end;
    } else {
      qsizetype end = EndOfName(at + 1);
      const QString name = text.mid(at + 1, end - at - 1);
      XmlElement& element = open ? open->Add(name) : *(document.root_ = std::make_unique<XmlElement>(name));
      while (true) {
        // at stays before the white space, so that it is stored with the attribute or with the end
        // of the tag.
        at = end;
        while (text[end].isSpace()) ++end;
        if (text[end] == '/' || text[end] == '>') break;
        const qsizetype nameEnd = EndOfName(end);
        qsizetype quote = nameEnd;
        while (text[quote] != '"' && text[quote] != '\'') ++quote;
        // Searches for the same kind of quote, so a ">" or the other quote inside the value does
        // no harm.
        const qsizetype close = text.indexOf(text[quote], quote + 1) + 1;
        element.attributes_.push_back(
            { text.mid(at, end - at), text.mid(end, nameEnd - end), text.mid(nameEnd, close - nameEnd) });
        end = close;
      }
      const qsizetype after = text.indexOf('>', end) + 1;
      element.tagEnd_ = text.mid(at, after - at);
      // After "/>" the parent stays open. For a self-closing root that is null, and the loop ends.
      if (text[end] == '>') open = &element;
      at = after;
    }
  } while (open);
  document.tail_ = text.mid(at);
  return document;
}

XmlDocument XmlDocument::Parse(const QByteArray& bytes) {
  // Recognises a byte order mark, or UTF-16 and UTF-32 by the way "<" is stored. The encoding
  // named in the declaration is then not looked at.
  const auto mark = QStringConverter::encodingForData(bytes, '<');
  if (mark) return Parse(QString(QStringDecoder(*mark)(bytes)));
  static const QRegularExpression encoding(R"(^<\?xml[^>]*\sencoding\s*=\s*["']([\w.-]+))");
  // The declaration is searched in the first 200 bytes, read as Latin-1, which can't fail. Without
  // a name UTF-8 applies.
  const QByteArray name = encoding.match(QString::fromLatin1(bytes.left(200))).captured(1).toLatin1();
  QStringDecoder decode(name.isEmpty() ? "UTF-8" : name.constData());
  if (!decode.isValid()) throw Error("Neznámé kódování XML " + QString::fromLatin1(name));
  const QString text = decode(bytes);
  if (decode.hasError()) throw Error("Text XML neodpovídá svému kódování.");
  return Parse(text);
}
