/*
 * Texts are passed through XmlDocument, XmlElement and JsonWriter and the output is compared
 * literally. For XML, parsing must keep enough of the source to write untouched parts back
 * unchanged, while damaged input ends with Error. JSON is only written, through chained calls, and
 * elements built by hand show how unfit characters are dropped.
 */
#include <doctest/doctest.h>

#include "platform/files/code_page.h"
#include "platform/web/json_writer.h"
#include "platform/web/xml_element.h"

TEST_CASE("What was read is written as it was, and only what was changed differs") {
  // Gathers what a parser tends to tidy up: both kinds of quotes, doubled spaces, mixed line ends,
  // a space in an end tag, a prefix that is not declared, and comments outside the root.
  const QString text =
      "<?xml version='1.0'?>\r\n<!-- a --><s:Envelope  xmlns:s=\"u\" ns4:x='a\"b' >\r\n\t<s:Body><a/><b></b >"
      "<ess:Spis zn = \"&lt;1&#x10D;\"\n/>"
      "text &amp; <![CDATA[<i>]]><!-- <k> -->\r\n</s:Body></s:Envelope>\n<!-- z -->";
  const XmlDocument document = XmlDocument::Parse(text);
  CHECK(document.ToText() == text);
  // A name without a prefix finds "s:Body"; a name with one is accepted as well, as "ess:Spis"
  // below.
  XmlElement& body = *document.Root().Child("Body");
  // Reading joins plain text with CDATA, skips the comment and turns "\r\n" into "\n", though the
  // source form is kept for writing.
  CHECK(body.Text() == "text & <i>\n");
  CHECK(body.Child("ess:Spis")->Attribute("zn") == "<1č");
  CHECK(document.Root().Attribute("ns4:x") == "a\"b");
  // A step missing on the way gives null, not an exception.
  CHECK(document.Root().At({ "Body", "jiny", "Spis" }) == nullptr);
  body.Child("a")->SetText("1 < 2\x01");
  // The line break in the attribute has to be written as "&#10;", since a parser reads a raw one
  // as a space.
  body.Insert(1, "v:c").SetAttribute("n", "\"\n");
  body.Remove(*body.Child("b"));
  QString expected = text;
  expected.replace("<a/><b></b >", "<a>1 &lt; 2</a><v:c n=\"&quot;&#10;\"/>");
  CHECK(document.ToText() == expected);
  CHECK(XmlDocument::Parse(ToCodePage("<?xml version=\"1.0\" encoding='windows-1250'?><a>Č</a>", 1250)).Root().Text() ==
        "Č");
}

TEST_CASE("Damaged and hostile XML ends with an error") {
  // 100,000 open elements must end as an error and not exhaust the stack.
  QByteArray deep;
  for (int i = 0; i < 100000; ++i) deep += "<a>";
  for (const QByteArray& text : std::initializer_list<QByteArray>{
           "", "a", "<a>", "<a></b>", "<a>&x;</a>", "<a b=1/>", "<a/><b/>", "<a b='<'/>", "<a>\xFF</a>", "<a>]]></a>",
           "<a><![CDATA[</a>", "<a", "<!--", deep, "<?xml version=\"1.0\" encoding=\"neznámé\"?><a/>",
           "<!DOCTYPE a [<!ENTITY b \"bbbb\"><!ENTITY c \"&b;&b;&b;\">]><a>&c;</a>",
           "<!DOCTYPE a [<!ENTITY b SYSTEM \"file:///etc/passwd\">]><a>&b;</a>" }) {
    // Shortened, or the deep input would flood the report.
    CAPTURE(text.left(60).toStdString());
    CHECK_THROWS_AS(XmlDocument::Parse(text), Error);
  }
}

TEST_CASE("JSON keeps the order and is plain ASCII") {
  JsonWriter json;
  json.BeginObject()
      .Member("z", "Č\"\\\n\x01")
      .Member("a", 1.5)
      .Name("pole")
      .BeginArray()
      .Value(1)
      .Value(true)
      .BeginObject()
      .EndObject()
      .Null()
      .EndArray();
  json.Name("prázdné").BeginArray().EndArray().EndObject();
  CHECK(json.Text() == R"({"z":"\u010c\"\\\n\u0001","a":1.5,"pole":[1,true,{},null],"pr\u00e1zdn\u00e9":[]})");
}

TEST_CASE("Characters that XML cannot hold are left out wherever a text goes in") {
  // The emoji is a pair of surrogates and must survive, while the single surrogate 0xD800 must go.
  const QString text = QString("a\x01😀") + QChar(0xFFFE) + QChar(0xFFFF) + QChar(0xD800) + "b";
  XmlElement root("r");
  root.SetAttribute("a", text);
  root.Add("t").SetText(text);
  root.Add("c").SetCData(text);
  CHECK(root.ToText() == "<r a=\"a😀b\"><t>a😀b</t><c><![CDATA[a😀b]]></c></r>");
}
