/*
 * Checks how metadata objects turn into XML and back, and how views read an answer directly. The
 * first case fills a whole object tree through its type description, writes it and compares what
 * is read back. The others pin the exact text written and the treatment of incomplete input.
 * Expected strings depend on what the target element held before writing, so that content is part
 * of each case.
 */
#include <doctest/doctest.h>

#include "domain/services/faculty_records/metadata_model.h"
#include "platform/web/xml_element.h"
#include "test_house.h"

static QString Written(const Metadata& object, const QString& type, const QString& before = "<a/>") {
  // The object is written into an element that already exists, so its prefix and its former
  // children can influence the result.
  const XmlDocument document = XmlDocument::Parse(before);
  object.VytvorXML({ document.Root(), type });
  return document.Root().ToText();
}

// Gives every field a value of its own, and every list two items.
static void Fill(Metadata& object, const QString& type, int& next) {
  const MetadataType& description = DescribeMetadata(type);
  for (const MetadataProperty& property : description.Properties) {
    // Duvodvazby, for one, is not written out, as the case with a reason below shows, so it could
    // not come back equal.
    if (QStringList{ "DoplnujiciData", "Soubory", "Duvodvazby", "LStav" }.contains(property.Name)) continue;
    const bool number = property.How == MetadataProperty::Integer || property.How == MetadataProperty::Word;
    if (!property.Type.isEmpty()) {
      Fill(object[property.Name], property.Type, next);
    } else {
      // The text holds a non-ASCII letter, both quotes, an ampersand and the end mark of CDATA,
      // any of which would break a careless writer. The shared counter keeps values distinct, so
      // two swapped fields are noticed.
      object.Set(property.Name, (number ? "" : "ž<&]]>\"'") + QString::number(++next));
    }
  }
  for (int item = 0; item < 2 && !description.ItemType.isEmpty(); ++item)
    Fill(object.Add(), description.ItemType, next);
}

TEST_CASE("metadata: everything that is written comes back equal") {
  Metadata sent("TGetMetadataOutput");
  int fields = 0;
  Fill(sent, "TGetMetadataOutput", fields);
  for (const QString root : { "<a/>", "<v:a/>" }) {
    const XmlDocument answer = XmlDocument::Parse(Written(sent, "TGetMetadataOutput", root));
    Metadata read("TGetMetadataOutput");
    // The second reading must replace what the first one left. If it appended, the lists of two
    // items would hold four and the comparison would fail.
    for (int twice = 0; twice < 2; ++twice) read.NactiXML({ answer.Root(), "TGetMetadataOutput" });
    CHECK((read == sent));
  }
}

TEST_CASE("metadata: what is written, and in which order") {
  // A cleared object differs from a new one when written: the checks below expect empty child
  // elements from it, where a new TSpis writes nothing.
  const auto cleared = [](const char* type) {
    Metadata object(type);
    object.Clear();
    return object;
  };
  Metadata spis("TSpis");
  CHECK(Written(spis, "TSpis") == "<a/>");
  spis["Identifikator"].Add().Set("HodnotaID", "1");
  // Fields are set out of order but come out in the order of the type. Null leaves Popis out,
  // whereas an empty Nazev and a zero are written.
  spis.Set("PodaciDenikPoradi", -5).Set("SkartacniLhuta", 0).Set("Popis", NullString).Set("Nazev", "");
  CHECK(Written(spis, "TSpis", "<v:a><v:Identifikator/></v:a>") ==
        "<v:a><v:Nazev></v:Nazev><v:SkartacniLhuta>0</v:SkartacniLhuta><v:PodaciDenikPoradi>-5</v:PodaciDenikPoradi>"
        "<v:Identifikator><v:HodnotaID>1</v:HodnotaID><v:ZdrojID></v:ZdrojID></v:Identifikator></v:a>");
  // Null numbers count as not set, so the object still passes as empty.
  CHECK(Metadata("TSpis").Set("SkartacniLhuta", NullWord).Set("PodaciDenikPoradi", NullInteger).Empty());

  Metadata filed("TSpis");
  Metadata& inside = filed["VlozeneDokumenty"].Add();
  inside.Clear();
  inside["Dokument"].Set("DokumentGuid", "g").Set("Nazev", "n");
  CHECK(Written(filed, "TSpis") ==
        R"(<a><VlozeneDokumenty><v:VlozenyDokument><v:Dokument DokumentGuid="g"><v:Nazev>n</v:Nazev></v:Dokument>)"
        "</v:VlozenyDokument></VlozeneDokumenty></a>");

  Metadata related = cleared("TSouvisejiciSubjekt");
  // A reason makes the object non-empty although the writer leaves it out.
  related["Duvodvazby"].Add().Text = "důvod";
  CHECK_FALSE(related.Empty());
  CHECK(Written(related, "TSouvisejiciSubjekt") == "<a><Subjekt/></a>");
  CHECK(Written(cleared("TGetMetadataOutput"), "TGetMetadataOutput") ==
        "<a><Spis/><Dokument/><Status/><StavList/></a>");
  CHECK(Written(Metadata("TAdresaDS"), "TAdresaDS") ==
        "<a><IdDb></IdDb><OrgUnitNum>0</OrgUnitNum><OrgUnit></OrgUnit></a>");
  Metadata appended("TIdentifikatory");
  // Here the element already present is kept and the item goes after it.
  appended.Add().Clear();
  CHECK(Written(appended, "TIdentifikatory", "<a><Identifikator/></a>") == "<a><Identifikator/><Identifikator/></a>");
  // With one item in the list, position 2 is refused.
  CHECK_THROWS_AS(appended.Insert(2), Error);
}

TEST_CASE("metadata: reading forgives what is missing or malformed") {
  const XmlDocument answer = XmlDocument::Parse(QString(
      "<r><statuscode> 00000\n</statuscode><Identifikatory><x/>"
      "<v:Identifikator><v:HodnotaID>no</v:HodnotaID><v:ZdrojID>a.pid</v:ZdrojID></v:Identifikator>"
      "<v:Identifikator><v:HodnotaID>P1</v:HodnotaID><v:ZdrojID>.PID</v:ZdrojID></v:Identifikator></Identifikatory>"
      "<OrgUnitNum>x</OrgUnitNum></r>"));
  Metadata status("TSpslStatus");
  status.NactiXML({ answer.Root(), "TSpslStatus" });
  // The status code is found in spite of its lower-case tag and loses its white space. The
  // identifier comes from .PID, while the one under a.pid is passed over.
  CHECK(status.Get("StatusCode") + '|' + status.IDSpisu() + '|' + status.CJ() == "00000|P1|");
  CHECK(answer.Root().Child("StatusMessage"));  // reading has made it
  // A malformed number reads as 0, while SpisovyUzelId, which this answer does not have, throws.
  CHECK(MetadataView(answer.Root(), "TAdresaDS").GetInteger("OrgUnitNum") == 0);
  CHECK_THROWS_AS(MetadataView(answer.Root(), "TLokace").GetInteger("SpisovyUzelId"), Error);
  // The element x is no item: if it counted, there would be three and Item(2) would exist.
  CHECK_THROWS_AS(MetadataView(answer.Root(), "TSpslStatus")["Identifikatory"].Item(2), Error);
}
