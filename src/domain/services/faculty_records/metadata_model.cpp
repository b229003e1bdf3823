#include "domain/services/faculty_records/metadata_model.h"

// The types that are written in another order than their table has, or only in part.
static const QHash<QString, QString> kWriteOrder = {
  { "TSpis",
    "Nazev Popis CisloJednaci SpisovaZnacka PodaciDenikRok PodaciDenik DatumCasVytvoreni TypDokumentu SpisovyPlan "
    "SpisovyZnak SkartacniZnak Poznamka SkartacniLhuta PodaciDenikPoradi Zmocneni SouvisejiciSubjekty VlozeneDokumenty "
    "Identifikator" },
  { "TDokument",
    "Identifikator DokumentGuid Nazev Popis CisloJednaci SpisovaZnacka PodaciDenikRok PodaciDenik DatumCasVytvoreni "
    "TypDokumentu SpisovyPlan SpisovyZnak SkartacniZnak Poznamka CjOdesilatel PodaciDenikPoradi SkartacniLhuta Zmocneni "
    "SouvisejiciSubjekty Vypraveni Doruceni OdkazyNaSoubory Souvisejici" },
  { "TSubjekt",
    "TypSubjektu ObchodniNazev IC DatumNarozeni MistoNarozeni Jmeno Prijmeni Osloveni TitulPred TitulZa "
    "FunkceUtvarPopis FunkceUtvarIdentifikator Poznamka Adresy Identifikator" },
  { "TZasilkaInfo",
    "TextAdresy ZpusobManipulaceId ZpusobManipulaceText ZpusobZachazeniId ZpusobZachazeniText DruhZasilkyId "
    "DruhZasilkyText DatumVypraveni Vaha Poplatek PodaciCislo IdZasilky StavZasilky Poznamka dmID DatumDoruceni "
    "OdkazyNaSoubory" },
  { "TStavList", "" },
};
// These lists replace the items that the element has; the others add theirs behind them.
static const QStringList kReplacingLists = { "TIdentifikatorList", "TAdresaPostovniList", "TAdresaElektronickaList",
                                             "TVlozeneDokumenty" };
static const QStringList kWritingEmptyParts = { "TGetMetadataOutput", "TSouvisejiciSubjekt" };
static const QString kReasons = "TDuvodvazbyList";

static bool IsPart(const MetadataProperty& property) { return !property.Type.isEmpty(); }
static bool IsNumber(const MetadataProperty& property) {
  return property.How == MetadataProperty::Integer || property.How == MetadataProperty::Word;
}

std::vector<MetadataProperty> Metadata::Exchanged() const {
  const MetadataType& type = DescribeMetadata(type_);
  if (!kWriteOrder.contains(type_)) return type.Properties;
  std::vector<MetadataProperty> properties;
  for (const QString& name : kWriteOrder[type_].split(' ', Qt::SkipEmptyParts))
    properties.push_back(type.Property(name));
  return properties;
}

Metadata::Metadata(const QString& type) : type_(type) {
  for (const MetadataProperty& property : Exchanged()) {
    if (IsPart(property)) {
      parts_.emplace(property.Name, Metadata(property.Type));
    } else {
      values_[property.Name] = IsNumber(property) ? "0" : "";
    }
  }
  if (type == "TSpis") Clear();
}

void Metadata::Clear() {
  values_.clear();
  items_.clear();
  for (auto& [name, part] : parts_) part.Clear();
}

bool Metadata::Empty() const {
  const auto partEmpty = [](const auto& part) { return part.second.Empty(); };
  return items_.empty() && (values_.isEmpty() || type_ == "TStavList") && std::ranges::all_of(parts_, partEmpty);
}

void Metadata::NactiXML(const MetadataView& view) {
  if (type_ == kReasons) return;
  if (!DescribeMetadata(type_).ItemType.isEmpty()) {
    Clear();
    for (int index = 0, count = view.Count(); index < count; ++index) Add().NactiXML(view.Item(index));
  }
  for (const MetadataProperty& property : Exchanged()) {
    const QString& name = property.Name;
    if (IsPart(property)) {
      parts_.at(name).NactiXML(view[name]);
    } else if (IsNumber(property)) {
      Set(name, view.GetInteger(name));
    } else {
      Set(name, name == "StatusCode" ? view.Get(name).trimmed() : view.Get(name));
    }
  }
}

void Metadata::VytvorXML(const MetadataView& view) const {
  if (type_ == kReasons) return;
  if (kReplacingLists.contains(type_)) view.RemoveItems();
  for (const Metadata& item : items_) item.VytvorXML(view.Add());
  for (const MetadataProperty& property : Exchanged()) {
    const QString& name = property.Name;
    if (IsSet(name)) view.Set(name, values_[name]);
    if (IsPart(property) && (!parts_.at(name).Empty() || kWritingEmptyParts.contains(type_)))
      parts_.at(name).VytvorXML(view[name]);
  }
}

QString Metadata::Get(const QString& name) const { return values_.value(DescribeMetadata(type_).Property(name).Name); }

Metadata& Metadata::Set(const QString& name, const QString& text) {
  values_[DescribeMetadata(type_).Property(name).Name] = text;
  if (text == NullString) values_.remove(name);
  return *this;
}

Metadata& Metadata::Set(const QString& name, int number) {
  const bool word = DescribeMetadata(type_).Property(name).How == MetadataProperty::Word;
  return Set(name, number == (word ? NullWord : NullInteger) ? NullString : QString::number(number));
}

const Metadata& Metadata::operator[](const QString& name) const {
  const auto part = parts_.find(name);
  if (part == parts_.end()) throw Error("Metadata nemají část " + name + '.');
  return part->second;
}

Metadata& Metadata::operator[](const QString& name) { return const_cast<Metadata&>(std::as_const(*this)[name]); }

static void RequireIndex(int index, int last) {
  if (index < 0 || index > last) throw Error(QString("Seznam metadat nemá položku %1.").arg(index));
}

const Metadata& Metadata::Item(int index) const {
  RequireIndex(index, Count() - 1);
  return *std::next(items_.begin(), index);
}

Metadata& Metadata::Insert(int index) {
  RequireIndex(index, Count());
  return *items_.emplace(std::next(items_.begin(), index), DescribeMetadata(type_).ItemType);
}

QString Metadata::IdentifierEnding(const QString& ending) const {
  for (const Metadata& identifier : (*this)["Identifikatory"].items_) {
    if (identifier.Get("ZdrojID").endsWith(ending)) return identifier.Get("HodnotaID");
  }
  return {};
}
