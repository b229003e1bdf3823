/*
 * Writes one JSON object from the values of a letter. All helpers write to the same writer, so the
 * order of calls is the order in the text, and each opened object or array must be closed before
 * the next name. The identification and signatory come first and need a faculty; the lists of
 * values follow, as objects or arrays depending on their first filled line.
 */
#include "domain/documents/output/template_values_json.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "platform/web/json_writer.h"

static QStringList Filled(QStringList lines) {
  lines.removeIf([](const QString& line) { return line.trimmed().isEmpty(); });
  return lines;
}

static QString NameOf(const QString& line) {
  return line.contains(':') ? line.section(':', 0, 0).trimmed() : QString();
}
// Takes everything after the first colon, so later colons survive: "cas:10:30" gives "10:30".
static QString ValueOf(const QString& line) { return line.section(':', 1).trimmed(); }
// The first line that is not blank decides for the whole list.
static bool HasNames(const QStringList& lines) { return !NameOf(Filled(lines).value(0)).isEmpty(); }

static void WritePairs(JsonWriter& json, const QStringList& lines) {
  for (const QString& line : lines) {
    if (!NameOf(line).isEmpty()) json.Member(NameOf(line), ValueOf(line));
  }
}

static void WriteList(JsonWriter& json, const QString& name, const QStringList& lines) {
  json.Name(name);
  // An empty list becomes an empty object, not an array. "a:1", "b" gives an object with a alone,
  // as the nameless line is dropped; "x", "y:1" gives an array of both lines.
  if (HasNames(lines) || Filled(lines).isEmpty()) {
    WritePairs(json.BeginObject(), lines);
    json.EndObject();
    return;
  }
  json.BeginArray();
  for (const QString& line : Filled(lines)) json.Value(line);
  json.EndArray();
}

static void WriteChoices(JsonWriter& json, const TemplateValues& values) {
  json.Name("arr").BeginObject();
  if (HasNames(values.Choices)) WritePairs(json, values.Choices);
  // Lists without names add nothing here. A line "obory:1; 2;;3" becomes the array "1", "2", "3"
  // under "obory": blank items go and the rest are trimmed.
  for (const QString& line : HasNames(values.MultiChoices) ? values.MultiChoices : QStringList()) {
    if (NameOf(line).isEmpty()) continue;
    json.Name(NameOf(line)).BeginArray();
    for (const QString& item : Filled(ValueOf(line).split(';'))) json.Value(item.trimmed());
    json.EndArray();
  }
  json.EndObject();
}

static void WriteIdentification(JsonWriter& json, const TemplateLetterValues& letter) {
  static const QSet<int> typesOfRequests = { 3, 4, 6, 7, 8, 9, 11, 12, 13, 16, 17, 18, 20, 25, 26, 27, 44, 45 };
  // Without a signatory an empty one stands in, so "suda" and "inp_podpisTyp" are written in any
  // case.
  const TemplateSignatory signatory = letter.Signatory.value_or(TemplateSignatory());
  json.Member("fakulta", letter.Faculty).Member("jazyk", letter.Language);
  // The name depends on the agenda: the letter U gives "uident".
  json.Member(AgendaLetter().toLower() + QString("ident"), letter.Ident);
  json.Member("typ", letter.Type).Member("orig", letter.Original);
  json.Member("suda", signatory.EvenPages).Member("inp_podpisTyp", signatory.SignatureType);
  if (letter.NoSeal) json.Member("pecetit", false);
  if (IsDebugSession) json.Member("debug", "1");
  if (IsDebugSession || letter.Colours) json.Member("colors", "1");
  const bool ofRequest = typesOfRequests.contains(letter.Type.toInt());
  if (ofRequest) json.Member(WorksOnApplications() ? "id_uzadosti" : "id_zadosti", letter.RequestId);
  // A request type sends the record only when it has one. Of the other types only 24 sends it,
  // even when empty.
  if (ofRequest ? !letter.RecordId.isEmpty() : letter.Type.toInt() == 24) json.Member("id_zaznamu", letter.RecordId);
}

static void WriteSignatory(JsonWriter& json, const TemplateSignatory& signatory) {
  json.Member("inp_vyrizuje", signatory.HandledBy);
  // An empty text is sent; only a missing value leaves the member out.
  if (signatory.Responsible) json.Member("inp_zaspravnost", *signatory.Responsible);
  if (!signatory.Name.isEmpty()) json.Member("inp_podpisJmeno", signatory.Name);
  if (!signatory.Function.isEmpty()) json.Member("inp_podpisFunkce", signatory.Function);
  if (!signatory.FunctionEn.isEmpty()) json.Member("inp_podpisFunkceAj", signatory.FunctionEn);
  json.Member("inp_cj", signatory.ReferenceNumber).Member("inp_autor", signatory.Author);
}

QString BuildTemplatePrintJson(const TemplateLetterValues& letter) {
  JsonWriter json;
  json.BeginObject();
  if (!letter.Faculty.isEmpty()) {
    WriteIdentification(json, letter);
    if (letter.Signatory) WriteSignatory(json, *letter.Signatory);
  }
  const TemplateValues& values = letter.Values;
  // Written even when empty, unlike the lists after it.
  WriteList(json, "hodnoty", values.Texts);
  if (!values.Areas.isEmpty()) WriteList(json, "area", values.Areas);
  if (!values.Codes.isEmpty()) WriteList(json, "inum", values.Codes);
  if (!values.Choices.isEmpty() || !values.MultiChoices.isEmpty()) WriteChoices(json, values);
  return json.EndObject().Text();
}
