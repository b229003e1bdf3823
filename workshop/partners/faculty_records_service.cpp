/*
 * Answers SOAP calls about documents and files from a list in memory. Answer checks the path and
 * the account, takes the lock and hands the operation to Work, which finds a file by means of Find
 * and changes the list. What Work refuses comes back as a status inside an ordinary answer. The
 * server's thread and the thread of a test share the list and the refused operation, so Files and
 * Refuse take the same lock.
 */
#include "faculty_records_service.h"

#include "soap_answers.h"

namespace {

// Work and its helpers throw this for a refusal that belongs in the answer's status. Answer
// catches it there; an Error passes that catch.
struct Refusal {
  QString Code, Text;
};

// The values of an element's identifiers by their kinds.
QMap<QString, QString> IdentifiersOf(const XmlElement& holder) {
  QMap<QString, QString> values;
  for (const XmlElement* child : holder.Children()) {
    if (child->LocalName() != "Identifikator") continue;
    const QString source = TextAt(child, { "v:ZdrojID" });
    if (child->Prefix() != "v" || !source.startsWith("BBM.SPS."))
      throw Refusal{ "20001", "Neznámý zdroj identifikátoru." };
    // The key is what follows the last dot, so the source "BBM.SPS.P.PID" stores its value under
    // "PID".
    values[source.section('.', -1)] = TextAt(child, { "v:HodnotaID" });
  }
  if (values["SSUIDNO"].isEmpty() || values["OSB_ID"].isEmpty()) throw Refusal{ "20002", "Chybí uzel nebo osoba." };
  return values;
}

// The text is escaped here, but `more` is appended as it is and so has to be finished markup.
QString Status(const QString& code, const QString& text, const QString& more = {}) {
  return Tagged("StatusCode", code) + Tagged("StatusMessage", XmlText(text)) + more;
}

QString Identifier(const QString& kind, const QString& value) {
  return Tagged("v:Identifikator", Tagged("v:HodnotaID", value) + Tagged("v:ZdrojID", "BBM.SPS.P." + kind));
}

}  // namespace

// One matching identifier is enough, and the first such file wins. Empty values are passed over,
// or a file without a number would match a request that has none either.
std::vector<XmlDocument>::iterator FacultyRecordsStandIn::Find(const XmlElement& identifiers) {
  const QMap<QString, QString> asked = IdentifiersOf(identifiers);
  return std::ranges::find_if(files_, [&](const XmlDocument& file) {
    const auto fits = [&](const char* kind, const char* element) {
      return !asked[kind].isEmpty() && asked[kind] == TextAt(&file.Root(), { element });
    };
    return fits("NAZEV", "Nazev") || fits("SPZNACKA", "SpisovaZnacka") || fits("SSCSIDNO", "PodaciDenikPoradi") ||
           fits("PID", "CisloJednaci");
  });
}

QString FacultyRecordsStandIn::Work(const XmlElement& operation) {
  const QString name = operation.LocalName();
  const QString done = Status("00000", "OK");
  if (operation.Prefix() != "ess" || operation.Children().size() != 1)
    throw Error("Neznámá operace " + operation.Name());
  if (name == refused_) throw Refusal{ "20009", "Požadavek byl odmítnut." };
  const XmlElement& content = *operation.Children()[0];
  if (name == "vlozDokument") {
    if (content.Name() != "Dokument") throw Error("Neznámý prvek " + content.Name());
    // Called for its checks alone: it throws if the node or the person is missing.
    IdentifiersOf(content);
    // The first document gets 00001, and with it the identifiers UZ26XPR00001 and 00001/26.
    const QString number = QString::number(++documents_).rightJustified(5, '0');
    return done +
           Tagged("Identifikatory", Identifier("PID", "UZ26XPR" + number) + Identifier("JCNASE", number + "/26"));
  }
  if (name == "vlozSpis") {
    IdentifiersOf(content);
    const QString reference = TextAt(&content, { "v:SpisovaZnacka" });
    for (const XmlDocument& file : files_) {
      if (TextAt(&file.Root(), { "SpisovaZnacka" }) == reference)
        throw Refusal{ "20003", "Spisová značka již existuje." };
    }
    // The element is parsed anew from its text, so the file owns its tree and outlives the
    // request. The size already counts the new file: the first one becomes 1 and SPIS1.
    XmlElement& file = files_.emplace_back(XmlDocument::Parse(content.ToText())).Root();
    file.Add("v:PodaciDenikPoradi").SetText(QString::number(files_.size()));
    file.Add("v:CisloJednaci").SetText("SPIS" + QString::number(files_.size()));
    return done;
  }
  const auto file = Find(content);
  if (file == files_.end()) throw Refusal{ "20004", "Spis nebyl nalezen." };
  if (name == "dejSpisH") return file->Root().ToText() + Tagged("Status", done);
  if (name == "zrusSpis") return files_.erase(file), done;
  if (name != "upravSpis") throw Error("Neznámá operace " + name);
  for (const XmlElement* value : content.Children()) {
    // Identifiers only say which file is meant. The other values replace an element of the same
    // local name, or are added under their full name.
    if (value->LocalName() == "Identifikator") continue;
    XmlElement* stored = file->Root().Child(value->LocalName());
    (stored ? *stored : file->Root().Add(value->Name())).SetText(value->Text());
  }
  return done;
}

PartnerAnswer FacultyRecordsStandIn::Answer(const PartnerRequest& request) {
  if (!request.Path().endsWith("/BbmEssWsPort")) throw Refused(404, "Rozhraní neexistuje.");
  return AnswerSoap(request, [&](const SoapCall& call) {
    const QStringList accounts = QString(kAccounts).split(';');
    // The accounts lie in one list as name, password, name, password. The first name selects the
    // pair at 0, and any other name is held against the pair at 2.
    const int first = TextAt(call.Header, { "Security", "UsernameToken", "Username" }) == accounts[0] ? 0 : 2;
    call.RequireAccount(accounts[first], accounts[first + 1]);
    const std::lock_guard lock(guard_);
    const QString name = call.Operation.LocalName();
    QString result;
    try {
      result = Work(call.Operation);
    } catch (const Refusal& refusal) {
      result = Status(refusal.Code, "ORA-" + refusal.Code + ": " + refusal.Text);
      // A found file is answered with its status in an element beside it, so a refusal of this
      // operation wraps its status alike.
      if (name == "dejSpisH") result = Tagged("Status", result);
    }
    return Tagged("ess:" + name + "Response", Tagged("result", result));
  });
}

QStringList FacultyRecordsStandIn::Files() const {
  const std::lock_guard lock(guard_);
  QStringList files;
  for (const XmlDocument& file : files_)
    files << TextAt(&file.Root(), { "Nazev" }) + '|' + TextAt(&file.Root(), { "SpisovaZnacka" });
  return files;
}

void FacultyRecordsStandIn::Refuse(const QString& operation) {
  const std::lock_guard lock(guard_);
  refused_ = operation;
}

// It is reached once the settings name a faculty as FacultyCodeP or FacultyCodeG.
static const DemoPartner demo("faculty's records service", [](PartnerSetup& setup) -> std::shared_ptr<Partner> {
  const auto service = std::make_shared<FacultyRecordsStandIn>();
  for (const char* name : { "FacultyRecordsAddressP", "FacultyRecordsAddressG", "FacultyRecordsTestAddressG" })
    setup.Settings[name] = service->Server.Address("/essws/BbmEssWsPort");
  setup.Settings["FacultyRecordsPrefixes"] = FacultyRecordsStandIn::kPrefixes;
  for (const char* name : { "SpslAccountsFacultyP", "SpslAccountsFacultyG" })
    setup.Secrets[name] = FacultyRecordsStandIn::kAccounts;
  return { service, &service->Server };
});
