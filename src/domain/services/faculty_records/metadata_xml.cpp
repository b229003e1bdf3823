/*
 * Reads and changes XML elements by property names that are checked against a table of types. The
 * table is text, parsed at the first lookup into descriptions that stay in memory, and a view
 * joins an element with one of them. Access by name goes first through the type's Property, so an
 * unknown name throws before the tree is touched, and then to an attribute or to a child that is
 * made when missing. Indexing a view leads one level down, and lists find their items among the
 * children by tag.
 */
#include "domain/services/faculty_records/metadata_xml.h"

#include <QRegularExpression>

#include "domain/services/records_service/answer_status_and_log.h"
#include "platform/web/xml_element.h"

// Each type ends with a semicolon. A property is a text, or: name# an integer, name! a strict one, name% a word, name@
// an attribute, name:Type nested, name*Type an inline list. "=tag:Type" makes the type a list of such items.
static const char* const kTypes = R"(
TGetMetadataOutput Spis:TSpis Dokument:TDokument Status:TSpslStatus StavList:TStavList;
TSpis Identifikator*TIdentifikatorList Nazev Popis CisloJednaci SpisovaZnacka PodaciDenikPoradi# PodaciDenikRok
  PodaciDenik DatumCasVytvoreni TypDokumentu SpisovyPlan SpisovyZnak SkartacniZnak SkartacniLhuta% Poznamka
  Zmocneni:TZmocneni SouvisejiciSubjekty:TSouvisejiciSubjekty DoplnujiciData:TDoplnujiciData
  VlozeneDokumenty:TVlozeneDokumenty;
TDokument DokumentGuid@ Identifikator*TIdentifikatorList Nazev Popis CisloJednaci SpisovaZnacka PodaciDenikPoradi#
  PodaciDenikRok PodaciDenik DatumCasVytvoreni TypDokumentu SpisovyPlan SpisovyZnak SkartacniZnak SkartacniLhuta%
  Poznamka Zmocneni:TZmocneni SouvisejiciSubjekty:TSouvisejiciSubjekty DoplnujiciData:TDoplnujiciData CjOdesilatel
  Vypraveni*TZasilkaList Doruceni:TZasilka Soubory:TFilesArray OdkazyNaSoubory:TFileLinksArray
  Souvisejici*TSouvisejiciDokumentList;
TIdentifikator HodnotaID ZdrojID;
TIdentifikatorList =Identifikator:TIdentifikator;
TIdentifikatory =Identifikator:TIdentifikator;
TZmocneni LegalTitleLaw# LegalTitleYear# LegalTitleSect LegalTitlePar LegalTitlePoint;
TVlozeneDokumenty =v:VlozenyDokument:TVlozenyDokument;
TVlozenyDokument Dokument:TDokument PoradiVeSpisu# StavZarazeniDoSpisu;
TFilesArray;
TFileLinksArray =FileLink:TFileLink;
TFileLink dmFileMetaType@ dmFileGuid@ dmUpFileGuid@ dmFileDescr@;
TSouvisejiciDokument DokumentGuid DuvodId DuvodText;
TSouvisejiciDokumentList =Souvisejici:TSouvisejiciDokument;
TSpslStatus StatusCode StatusMessage PID Identifikatory:TIdentifikatory;
TStavList LStav@ =Stav:TStav;
TStav kod zprava id;

TSouvisejiciSubjekty =SouvisejiciSubjekt:TSouvisejiciSubjekt;
TSouvisejiciSubjekt Subjekt:TSubjekt Duvodvazby*TDuvodvazbyList;
TDuvodvazbyList =Duvodvazby:Text;
Text;
TSubjekt Identifikator*TIdentifikatorList TypSubjektu ObchodniNazev IC DatumNarozeni MistoNarozeni Jmeno Prijmeni
  Osloveni TitulPred TitulZa FunkceUtvarPopis FunkceUtvarIdentifikator Poznamka Adresy:TAdresy
  DoplnujiciData:TDoplnujiciData;
TAdresy AdresaPostovni*TAdresaPostovniList AdresaDS:TAdresaDS AdresaElektronicka*TAdresaElektronickaList;
TAdresaPostovniList =AdresaPostovni:TAdresaPostovni;
TAdresaElektronickaList =AdresaElektronicka:TAdresaElektronicka;
TAdresaPostovni Identifikator:TIdentifikator Obec CastObce MestskaCast Ulice EvidencniCislo OrientacniCislo
  PopisneCislo Psc Zeme RuianVazba Poznamka POBOX TypAdresy DodaciPosta Okres;
TAdresaDS IdDb OrgUnitNum# OrgUnit;
TAdresaElektronicka Identifikator:TIdentifikator Typ Kontakt;
TZasilka Odesilatel:TAdresat Adresat:TAdresat ZasilkaInfo:TZasilkaInfo;
TZasilkaList =Vypraveni:TZasilka;
TAdresat Subjekt:TSubjekt Adresa:TAdresa;
TAdresa AdresaPostovni:TAdresaPostovni AdresaDS:TAdresaDS AdresaElektronicka:TAdresaElektronicka;
TZasilkaInfo TextAdresy:TTextAdresy ZpusobManipulaceId ZpusobManipulaceText ZpusobZachazeniId ZpusobZachazeniText
  DruhZasilkyId DruhZasilkyText DatumVypraveni Vaha Poplatek PodaciCislo IdZasilky StavZasilky Poznamka DatumDoruceni
  Soubory:TFilesArray OdkazyNaSoubory:TFileLinksArray dmID;
TTextAdresy AdresaRadek1 AdresaRadek2 AdresaRadek3 AdresaRadek4 AdresaRadek5 AdresaRadek6 AdresaRadek7 AdresaRadek8;

TDoplnujiciData DoplnujiciDataSPSL:TDoplnujiciDataSPSL;
TDoplnujiciDataSPSL PID Stav SenderType Vyrizeni:TVyrizeni ZpusobDoruceni:TZpusobDoruceni TypDokumentu:TTypDokumentu
  PravniVaha:TPravniVaha PripojeneDoklady:TPripojeneDoklady Lokace:TLokace GenerujCJ Nazev DatumVypraveni
  DatumDoruceni;
TVyrizeni DatVyrPozad ZodpOsobaId# ZodpOsobaText Vyrizeno:TVyrizeno;
TVyrizeno DatVyrSkut ZpusobVyrId# ZpusobVyrText;
TZpusobDoruceni ZpusobDoruceniId# ZpusobDoruceniText DorucovaciCesta#;
TTypDokumentu TypDokumentuId# TypDokumentuText FormaDokumentu;
TPravniVaha PravniVahaId PravniVahaText;
TPripojeneDoklady =PripojenyDoklad:TPripojenyDoklad;
TPripojenyDoklad EkjId# UlohaId DokladId# DokladIdExt;
TLokace SpisovyUzelId! SpisovyUzelText)";

// The mark behind the name picks the form by its place in the list of marks, plus one, since Text
// comes first in the enum. So "PodaciDenikPoradi#" finds "#" at 0 and becomes Integer (1), and
// "Identifikator*TIdentifikatorList" finds "*" at 5 and becomes InlineList (6) with that list
// type. A new form needs its mark at the matching place.
static MetadataType ReadType(const QStringList& words) {
  static const QRegularExpression property(R"((\w+)([#!%@:*]?)(\w*))");
  const QString marks = "#!%@:*";  // in the order of the forms behind Text
  MetadataType type;
  for (const QString& word : words) {
    if (word.startsWith('=')) {
      // The last part is the type and what stands before it is the tag, which may have a prefix:
      // "=v:VlozenyDokument:TVlozenyDokument" gives the tag "v:VlozenyDokument" and the type
      // "TVlozenyDokument".
      type.ItemTag = word.mid(1).section(':', 0, -2);
      type.ItemType = word.section(':', -1);
      continue;
    }
    const QRegularExpressionMatch parts = property.match(word);
    // A word without a mark has to be tested first: searching for an empty text gives 0, which
    // would make it an Integer.
    const auto form = MetadataProperty::Form(parts.captured(2).isEmpty() ? 0 : marks.indexOf(parts.captured(2)) + 1);
    type.Properties.push_back({ parts.captured(1), form, parts.captured(3) });
  }
  return type;
}

const MetadataType& DescribeMetadata(const QString& type) {
  static const std::map<QString, MetadataType> types = [] {
    std::map<QString, MetadataType> all;
    for (const QString& row : QString(kTypes).split(';')) {
      const QStringList words = row.simplified().split(' ');
      all[words[0]] = ReadType(words.mid(1));
    }
    return all;
  }();
  const auto found = types.find(type);
  if (found == types.end()) throw Error("Neznámý typ metadat " + type + '.');
  return found->second;
}

const MetadataProperty& MetadataType::Property(const QString& name) const {
  const auto found = std::ranges::find(Properties, name, &MetadataProperty::Name);
  if (found == Properties.end()) throw Error("Metadata nemají položku " + name + '.');
  return *found;
}

// ---- properties

QString MetadataView::Prefixed(const QString& name) const {
  // The prefix of the parent replaces one from the table: under a parent with the prefix "s",
  // "v:VlozenyDokument" becomes "s:VlozenyDokument". A parent without a prefix leaves the name as
  // it is, with its "v:".
  return element_->Prefix().isEmpty() ? name : element_->Prefix() + ':' + name.section(':', -1);
}

XmlElement& MetadataView::Child(const QString& name) const {
  XmlElement* child = FindChildNode(element_, name);
  return child ? *child : element_->Add(Prefixed(name));
}

QString MetadataView::Get(const QString& name) const {
  if (type_->Property(name).How != MetadataProperty::Attribute) return Child(name).Text();
  if (!element_->HasAttribute(name)) element_->SetAttribute(name, {});
  return element_->Attribute(name);
}

// A missing element is made by Get and then reads as no number, which gives 0 for an Integer or a
// Word and an exception for a StrictInteger. A Word keeps the lowest 16 bits, so 65541 reads as 5
// and -1 as 65535.
int MetadataView::GetInteger(const QString& name) const {
  const MetadataProperty::Form form = type_->Property(name).How;
  const QString text = Get(name);
  bool isNumber = false;
  const int number = text.toInt(&isNumber);
  if (!isNumber && form == MetadataProperty::StrictInteger) throw Error(name + ": '" + text + "' není celé číslo.");
  return form == MetadataProperty::Word ? quint16(number) : number;
}

const MetadataView& MetadataView::Set(const QString& name, const QString& text) const {
  type_->Property(name).How == MetadataProperty::Attribute ? element_->SetAttribute(name, text)
                                                           : Child(name).SetText(text);
  return *this;
}

const MetadataView& MetadataView::Set(const QString& name, int number) const {
  return Set(name, QString::number(number));
}

MetadataView MetadataView::operator[](const QString& name) const {
  const MetadataProperty& property = type_->Property(name);
  // An inline list is a view of the same element under the list's type, without an element of its
  // own; what is nested gets a child. On a "TSpis" the items of "Identifikator" thus stand
  // directly beside "Nazev".
  return { property.How == MetadataProperty::InlineList ? *element_ : Child(name), property.Type };
}

// ---- lists

std::vector<XmlElement*> MetadataView::Items() const {
  // The prefix is dropped from the tag and case is ignored, so items written with another prefix
  // or in other case are found too. Children with other names are passed over, which is what lets
  // an inline list share its element with properties.
  const QString tag = type_->ItemTag.section(':', -1);
  std::vector<XmlElement*> items = element_->Children();
  std::erase_if(items,
                [&](const XmlElement* child) { return child->LocalName().compare(tag, Qt::CaseInsensitive) != 0; });
  return items;
}

MetadataView MetadataView::Item(int index) const {
  const std::vector<XmlElement*> items = Items();
  if (index < 0 || index >= int(items.size())) throw Error(QString("Seznam metadat nemá položku %1.").arg(index));
  return { *items[index], type_->ItemType };
}

// Children of every kind are counted, not just the items, so the new one goes behind all that the
// element has.
MetadataView MetadataView::Add() const { return Insert(int(element_->Children().size())); }

MetadataView MetadataView::Insert(int position) const {
  return { element_->Insert(position, Prefixed(type_->ItemTag)), type_->ItemType };
}

void MetadataView::RemoveItems() const {
  // Items gives a list of its own, so removing from the element does not disturb the loop.
  // Children that are not items stay.
  for (XmlElement* item : Items()) element_->Remove(*item);
}
