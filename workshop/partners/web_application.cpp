/*
 * Plays the web application that the desktop program hands work to through rows of XPOMTAB. A
 * request brings a key; Call::Admit finds the row with that key and takes its parameters, and then
 * Answer sends the request to the file storage, a letter, or a print. Files lie in a folder under
 * numeric ids, and their ids are written to the database, which is how the program finds them
 * again. The object also replaces the global WebAppUrl while it lives.
 */
#include "web_application.h"

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include "platform/data/session.h"
#include "platform/files/file_bytes.h"
#include "shell/session_state.h"

// One request, with a session of its own.
struct WebApplicationStandIn::Call {  // declared in the header
  // A reference, so the call must not outlive the request it was made for.
  const PartnerRequest& Request;
  Session Database = {};
  QString RowId = {}, Name = {}, Parameters = {};  // of the hand-over row

  SqlResult Run(const QString& sql, const QVariantMap& values) {
    // The keys are the names of the bind variables without the colon.
    ParamList params;
    for (auto value = values.begin(); value != values.end(); ++value) params[value.key()].Value = *value;
    return Database.Run(sql, params);
  }

  // The cells of the first row; there must be one.
  QByteArrayList Row(const QString& sql, const QVariantMap& values) {
    const std::shared_ptr<RowSet> rows = Run(sql, values).Rows;
    // Since a missing row is refused, Row also serves as a check that a record exists.
    if (rows->Count() == 0) throw Refused(404, "Záznam nebyl nalezen.");
    QByteArrayList cells;
    for (int column = 0; column < int(rows->Columns.size()); ++column) cells << rows->Cell(0, column).toByteArray();
    return cells;
  }

  QString Insert(const QString& sql, const QString& key, const QVariantMap& values) {
    // The new key comes back through the output parameter NEW, so the values must not use that
    // name themselves.
    ParamList params{ { .Name = "NEW", .Direction = ParamDirection::Out } };
    for (auto value = values.begin(); value != values.end(); ++value) params[value.key()].Value = *value;
    Database.Run(sql + " returning " + key + " into :NEW", params);
    return params["NEW"].Value.toString();
  }

  // An empty name stands for any.
  void Admit(const QString& key, const QString& name) {
    // Oracle takes an empty text for null, so nvl then compares NAZEV with itself and any name
    // fits. Where several rows share a key, the one with the highest ID is used.
    const auto rows = Run("select ID, NAZEV, PARAMETRY from XPOMTAB where HODNOTA = :KLIC"
                          " and upper(NAZEV) = upper(nvl(:NAZEV, NAZEV)) order by ID desc",
                          { { "KLIC", key }, { "NAZEV", name } })
                          .Rows;
    if (rows->Count() == 0) throw Refused(403, "Neplatný klíč.");
    // Later steps depend on these three: WriteBack needs RowId, and Print chooses by Name, which
    // is the text from the row and not the one asked for.
    RowId = QString::fromUtf8(rows->Cell(0, 0));
    Name = QString::fromUtf8(rows->Cell(0, 1));
    Parameters = QString::fromUtf8(rows->Cell(0, 2));
  }

  void WriteBack(const QString& text) {
    // Works only after Admit, which sets RowId. The text replaces the parameters that were handed
    // over.
    Run("update XPOMTAB set PARAMETRY = :TEXT where ID = :ID", { { "TEXT", text }, { "ID", RowId } });
  }
};

// The name of the hand-over row that each redirect asks for.
static const QHash<QString, QString> kRequestNames = {
  { "stahni_dorucovani", "Stazeni_dorucovani" },
  { "stahni_dorucenku", "Stazeni_dorucenky" },
  { "stahni_storno", "Stazeni_storna" },
  { "stahni_uppriloha", "Stazeni_uppriloha" },
  { "uloz_dorucovani", "Ulozeni_dorucovani" },
  { "uloz_dorucovani_samostatne", "Ulozeni_dorucovani_samostatne" },
  { "storage_store", "Storage_store" },
  { "storage_info", "Storage_info" },
  { "storage_download", "Storage_download" },
  { "storage_delete", "Storage_delete" },
  { "spisovka_log", "Spisovka_log" },
  { "mail_externi_oponent", "Mail_Externi_Oponent" },
  { "zadani_spsl", "Tisk_Zadani_Spsl" },
  { "zadani_soubor", "Tisk_Zadani_Soubor" },
};

static const PartnerAnswer kDone{ .Body = "OK" };

static PartnerAnswer File(const QByteArray& bytes) {
  // The type is judged by the first bytes, as the storage keeps no type with a file.
  return { .Body = bytes, .ContentType = bytes.startsWith("%PDF") ? "application/pdf" : "application/octet-stream" };
}

static PartnerAnswer TemplateLetter(const QString& json) {
  const QJsonObject values = QJsonDocument::fromJson(json.toUtf8()).object();
  // Broken JSON parses to an empty object, so this one test refuses it together with valid JSON
  // that lacks the key.
  if (!values.contains("hodnoty")) throw Refused(400, "Hodnoty šablony nejsou platný JSON.");
  QStringList lines = { "Dokument ze šablony" };
  // The indented JSON is split at line ends, so the letter shows its values on separate lines.
  for (const QString& line : QString::fromUtf8(QJsonDocument(values).toJson()).split('\n')) lines << line;
  return File(SamplePdf(lines));
}

// A confirmation reads like one, so that whoever tries it sees a letter; other prints only name themselves.
QStringList WebApplicationStandIn::PageOf(Call& call, const QString& whose) {
  // The lookup is exact, including upper and lower case, although Admit compares names without
  // regard to case.
  static const QHash<QString, QString> titles = {
    { "Omne_Potvrzeni_O_Studiu", "Potvrzení o studiu" },
    { "Omne_Potvrzeni_O_Prubehu_Studia", "Potvrzení o průběhu studia" },
    { "Omne_Potvrzeni_O_Preruseni", "Potvrzení o přerušení studia" },
    { "Omne_Potvrzeni_O_Absolvovani", "Potvrzení o absolvování studia" },
    { "Omne_Potvrzeni_O_Ucasti_Na_Studiu", "Potvrzení o účasti na studiu" },
  };
  const QString title = titles.value(call.Name);
  if (title.isEmpty() || call.Request.Parameter("sident").isEmpty()) return { call.Name, whose };
  // The order of the columns fixes the numbers given to cell below. The code tables are joined
  // from the left, so an unknown code leaves a gap in the letter; without the study or its person
  // the request ends with 404.
  const QByteArrayList study = call.Row(R"(
      select f.NAZEV, OTITUL || ' ' || OJMENO || ' ' || OPRIJMENI, to_char(ODATNAR, 'dd.mm.yyyy'), o.NAZEV, p.NAZEV,
             SROC, SSKR, to_char(SDSTUPR, 'dd.mm.yyyy'), t.NAZEV, to_char(sysdate, 'dd.mm.yyyy')
        from STUDIUM join OSOBA on OIDENT = SOIDENT left join FAK f on f.KOD = SFAK left join OBOR o on o.KOD = SOBOR
             left join STUPR p on p.KOD = SSTUPR left join STAV t on t.KOD = SSTAV
       where SIDENT = :ID)",
                                        { { "ID", call.Request.Parameter("sident") } });
  // The trim removes, among others, the blank that starts the name of a person without a title.
  const auto cell = [&](int column) { return QString::fromUtf8(study[column]).trimmed(); };
  // A year in the request goes before the one in the study (column 6). For 2025 the letter says
  // 2025/2026.
  const QString year = call.Request.Parameter("rok").isEmpty() ? cell(6) : call.Request.Parameter("rok");
  return { cell(0),
           "",
           "",
           title,
           "",
           "Jméno a příjmení:  " + cell(1),
           "Datum narození:  " + cell(2),
           "Studijní program:  " + cell(4),
           "Obor:  " + cell(3),
           "Ročník:  " + cell(5) + ",  akademický rok " + year + "/" + QString::number(year.toInt() + 1),
           "Zápis do studia:  " + cell(7),
           "Stav studia:  " + cell(8),
           "",
           "Vydáno dne " + cell(9),
           "",
           "",
           "Zkušební doklad náhradního webu, nemá platnost úřední listiny." };
}

WebApplicationStandIn::WebApplicationStandIn(const QString& database, const QString& folder)
    : database_(database), folder_(folder.isEmpty() ? ownFolder_.path() : folder) {
  QDir().mkpath(folder_);
  // The former address is kept for the destructor. If two such objects live at once, the later
  // must end first, or WebAppUrl is left with the address of one that is gone.
  addressBefore_ = std::exchange(WebAppUrl, Server.Address());
}

WebApplicationStandIn::~WebApplicationStandIn() { WebAppUrl = addressBefore_; }

QString WebApplicationStandIn::Store(const QByteArray& file) {
  // An empty folder gives 7001 as the first id; with files 7001 and 7005 the next is 7006.
  int last = 7000;
  for (const QString& name : QDir(folder_).entryList(QDir::Files)) last = std::max(last, name.toInt());
  const QString id = QString::number(last + 1);
  SaveFile(folder_ + '/' + id, file);
  return id;
}

QByteArray WebApplicationStandIn::Stored(const QString& id) const {
  // Turning the id into a number and back keeps other characters out of the path. Text that is not
  // a number becomes 0, an id that Store does not give out.
  const QString path = folder_ + '/' + QString::number(id.toInt());
  if (!QFile::exists(path)) throw Refused(404, "Soubor v úložišti neexistuje.");
  return LoadFile(path);
}

PartnerAnswer WebApplicationStandIn::Answer(const PartnerRequest& request) {
  Call call{ request };
  call.Database.AttachForTests(Connection::Open(database_), "TEVOR");
  const QString module = request.Path().section('/', 1, 1);
  // Takes the rest of the path, so "/stev/redir.php" fits, while a deeper path ending in redir.php
  // is refused below.
  const QString page = request.Path().section('/', 2);
  if (module == "stev" && page == "mail_attach.php") return TakeMailFiles(call);
  if (page != "redir.php") throw Refused(404, "Stránka neexistuje.");
  if (module == "texty_adm") {
    // The name is fixed here, so a key handed over for another purpose is not accepted.
    call.Admit(request.Parameter("key"), "Tisk_Z_Exe");
    return TemplateLetter(call.Parameters);
  }
  if (module == "prezkumy_st") {
    // The name comes from the request; left empty, it admits a row of any name.
    call.Admit(request.Parameter("hodnota"), request.Parameter("nazev"));
    return File(SamplePdf({ "Rozhodnutí č. j. " + request.Parameter("cisjed") }));
  }
  // Any other module is taken for a print, without a check of its name.
  if (module != "stev" && module != "dipl_uc") return Print(call);
  const QString name = kRequestNames.value(request.Parameter("redir"));
  if (name.isEmpty()) throw Refused(404, "Neznámý požadavek.");
  // The row must bear the name that belongs to the redirect: storage_info needs a row named
  // Storage_info.
  call.Admit(request.Parameter("key"), name);
  // For dipl_uc the admitted key is all that is checked; nothing is stored or printed.
  return module == "stev" ? Storage(call) : kDone;
}

PartnerAnswer WebApplicationStandIn::Storage(Call& call) {
  const QString redirect = call.Request.Parameter("redir");
  // The first field of the parameters: "7003|x" gives 7003. For the storage_ redirects it is the
  // id of a file, for the others the ID of a database record.
  const QString id = call.Parameters.section('|', 0, 0);
  // Goes from the record to the file: the query yields the storage id, under which the file is
  // then loaded.
  const auto named = [&](const QString& sql) { return File(Stored(call.Row(sql, { { "ID", id } })[0])); };
  if (redirect == "stahni_dorucovani" || redirect == "stahni_storno") {
    return named(call.Request.Parameter("doc") == "2" ? "select ULOZISTEID2 from DORUCOVANI where ID = :ID"
                                                      : "select ULOZISTEID from DORUCOVANI where ID = :ID");
  }
  if (redirect == "stahni_dorucenku") return named("select DORUCENKYID from DORUCOVANI where ID = :ID");
  if (redirect == "stahni_uppriloha") return named("select UPULOZISTEID from UPPRILOHA where UPPID = :ID");
  // The client learns the new id from the text after the colon, such as "OK:7001".
  if (redirect == "storage_store") return { .Body = "OK:" + Store(call.Request.Upload()).toUtf8() };
  if (redirect == "storage_download") return File(Stored(id));
  if (redirect == "storage_info") return { .Body = "velikost:" + QByteArray::number(Stored(id).size()) };
  if (redirect == "storage_delete") {
    // Called for its refusal: a missing file gives 404 here, before the removal could pass over it
    // in silence.
    Stored(id);
    QFile::remove(folder_ + '/' + QString::number(id.toInt()));
  } else if (redirect == "spisovka_log") {
    // DOCUMENT holds base64, so it is decoded before it is stored. The new id is not reported
    // back.
    Store(QByteArray::fromBase64(call.Row("select DOCUMENT from DOCY where DOCID = :ID", { { "ID", id } })[0]));
  } else {
    StoreDelivery(call, id);
    // The separate variant, uloz_dorucovani_samostatne, stores the files too but leaves the date
    // alone. A date already set is kept by nvl.
    if (redirect == "uloz_dorucovani")
      call.Run("update DORUCOVANI set DATUMODESLANI = nvl(DATUMODESLANI, sysdate) where ID = :ID", { { "ID", id } });
  }
  return kDone;
}

void WebApplicationStandIn::StoreDelivery(Call& call, const QString& id) {
  const QByteArrayList row = call.Row(R"(
      select A.DOCUMENT, B.DOCUMENT, D.ULOZISTEID
        from DORUCOVANI D left join DOCY A on A.DOCID = D.DOCYID left join DOCY B on B.DOCID = D.DOCYID2
       where D.ID = :ID)",
                                      { { "ID", id } });
  // Joins all three cells, so a delivery that already has a ULOZISTEID passes even with no
  // document; the loop then stores nothing.
  if (row.join().isEmpty()) throw Refused(400, "Písemnost nemá dokument.");
  for (const int copy : { 0, 1 }) {
    if (row[copy].isEmpty()) continue;
    // The suffix goes into both column names: the first copy fills ULOZISTEID and ULOZISTETYP, the
    // second ULOZISTEID2 and ULOZISTETYP2.
    call.Run(QString("update DORUCOVANI set ULOZISTEID%1 = :SOUBOR, ULOZISTETYP%1 = 'SM' where ID = :ID")
                 .arg(copy ? "2" : ""),
             { { "SOUBOR", Store(QByteArray::fromBase64(row[copy])) }, { "ID", id } });
  }
}

PartnerAnswer WebApplicationStandIn::TakeMailFiles(Call& call) {
  const QVariantMap mail = { { "MAIL", call.Request.Parameter("mail") } };
  // Read first, so that a mail with no waiting attachment is refused before anything is stored.
  // PRILOHA is stored as raw bytes, unlike the base64 in DOCY.
  const QByteArrayList file = call.Row("select NAZEV, PRILOHA from JOB_MAIL_ATTACH where MAIL = :MAIL", mail);
  call.Run("insert into JOB_MAIL_FILES (MAIL, FFSID, FNAME) values (:MAIL, :SOUBOR, :NAZEV)",
           { { "MAIL", mail["MAIL"] }, { "SOUBOR", Store(file[1]) }, { "NAZEV", QString::fromUtf8(file[0]) } });
  call.Run("delete from JOB_MAIL_ATTACH where MAIL = :MAIL", mail);
  return kDone;
}

// The key of a print is the user's personal session.
PartnerAnswer WebApplicationStandIn::Print(Call& call) {
  const PartnerRequest& request = call.Request;
  call.Admit(request.Parameter("key"), {});
  // The result is dropped; the query is there to refuse a key whose session is not active.
  call.Row("select 1 from ALT_PERS_SESSION where PERS_SESSION_ID = :ID and STAV = '1ACT'",
           { { "ID", request.Parameter("key") } });
  // Whichever of the three parameters are sent are joined; the text appears on plain prints and is
  // part of the key in sheets_.
  const QString whose = request.Parameter("sident") + request.Parameter("uident") + request.Parameter("uident[]");
  PartnerAnswer answer = File(SamplePdf(PageOf(call, whose)));
  // The outcome goes back through the row: an empty text after success, otherwise the error. The
  // PDF is returned in both cases.
  call.WriteBack(PrintError);
  // A successful decree also creates a delivery for the student of the appointment zsid and links
  // the two. Its id then replaces the empty text in the row, so this must follow the first
  // WriteBack.
  if (call.Name == "dekret" && PrintError.isEmpty()) {
    const QVariantMap appointment = { { "ID", request.Parameter("zsid") } };
    const QString letter = call.Insert(
        "insert into DORUCOVANI (SIDENT, OIDENT, TYPSOUBORU, KDY) values (:SIDENT,"
        " (select SOIDENT from STUDIUM where SIDENT = :SIDENT), 'DEKRET', sysdate)",
        "ID",
        { { "SIDENT", QString::fromUtf8(call.Row("select SIDENT from ZAM2STUDIUM where ID = :ID", appointment)[0]) } });
    call.Run("update ZAM2STUDIUM set JMENOVANI = :LETTER where ID = :ID",
             { { "LETTER", letter }, { "ID", request.Parameter("zsid") } });
    call.WriteBack(letter);
  }
  // The print goes to the storage and the client gets the id of the sealing record in place of the
  // PDF, such as "PECETENI:12". Seals sets the state the record starts with.
  if (request.Parameter("cert") == "1") {
    const QString seal = call.Insert("insert into PECETENI (PSTAV, PHOTOVOFSID) values (:STAV, :SOUBOR)", "PID",
                                     { { "STAV", Seals ? "D" : "N" }, { "SOUBOR", Store(answer.Body) } });
    return { .Body = "PECETENI:" + seal.toUtf8(), .ContentType = "text/html; charset=utf-8" };
  }
  // Worked out before the sheet is added below, otherwise the first request would count as a
  // repeat. The same Omne_ZapList name for the same person is "generovano" at first and "uloziste"
  // afterwards; other prints stay "generovano".
  const bool kept = call.Name.startsWith("Omne_ZapList") && sheets_.contains(call.Name + whose);
  sheets_ << call.Name + whose;
  answer.Headers = { { "x-puvod", kept ? "uloziste" : "generovano" } };
  return answer;
}

static const DemoPartner demo("web application", [](PartnerSetup& setup) -> std::shared_ptr<Partner> {
  const auto web = std::make_shared<WebApplicationStandIn>(setup.Database, setup.Folder + "/storage");
  setup.Installation["PITEVORURL"] = web->Server.Address();
  // The pointer to the server owns the whole object, so WebAppUrl is put back once the last holder
  // lets go of it.
  return { web, &web->Server };
});
