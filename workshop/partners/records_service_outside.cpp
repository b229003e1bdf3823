// What the stand-in for the records service does by itself in the database, and its place in the demonstration.
#include <condition_variable>

#include <QDir>

#include "platform/data/query.h"
#include "records_service.h"

namespace {

using Record = RecordsServiceStandIn::Record;

// A session beside the program's own.
class Outside {
 public:
  explicit Outside(const QString& database) { session_.AttachForTests(Connection::Open(database), "SPISOVKA"); }

  // Binds the values by name and copies the whole result into text records keyed by column name.
  // The rows are complete before the call returns, so callers can loop over them and run further
  // statements in the same session.
  std::vector<Record> Run(const QString& sql, const QVariantMap& values = {}) {
    ParamList params;
    for (auto value = values.begin(); value != values.end(); ++value) params[value.key()].Value = *value;
    const std::shared_ptr<RowSet> rows = session_.Run(sql, params).Rows;
    // Without a row set the list has no records, so the loop below doesn't reach the null pointer.
    std::vector<Record> records(rows ? rows->Count() : 0);
    for (int row = 0; row < int(records.size()); ++row) {
      for (int column = 0; column < int(rows->Columns.size()); ++column)
        records[row][rows->Columns[column].Name] = rows->Text(row, column);
    }
    return records;
  }

 private:
  Session session_;
};

// Ends in an open "where", so the caller must append a condition. DOCUMENT is the identifier under
// which the records know the letter: row 57 of faculty 90010 gives "PISEMNOST-90010-57", while the
// three VYZV types take their last part from POZNAMKA instead of the row number. The left joins
// keep rows that have no person, study or application.
const QString kDeliveries = R"(
  select d.ID, d.CJ, d.PID, d.DATUMODESLANI, d.DATUMDORUCENI, d.SPSLVYPRAVENI, d.SPSLVYPRAVENIIDENT, o.ODS,
         case when d.UIDENT is null then 'TEVORSTUDENT' else 'TEVORPRIHLASKA' end SOURCE,
         case when d.TYPSOUBORU in ('VYZVY', 'VYZVYZ', 'VYZVYP') then 'STUD2VYZVA-' else 'PISEMNOST-' end
           || case when d.REKTORATNI = 'A' then (select max(PITAG) from PARINST) else nvl(a.UFAK, s.SFAK) end || '-'
           || case when d.TYPSOUBORU in ('VYZVY', 'VYZVYZ', 'VYZVYP') then d.POZNAMKA else to_char(d.ID) end DOCUMENT
    from DORUCOVANI d
    left join OSOBA o on o.OIDENT = d.OIDENT
    left join STUDIUM s on s.SIDENT = d.SIDENT
    left join PRIHLASKA a on a.UIDENT = d.UIDENT
   where )";

// Complete without a condition, so it can be run as it is or with a "where" appended. BORN is text
// in the form in which the boxes keep biDate.
const QString kPersons = R"(
  select OIDENT, OJMENO, OPRIJMENI, ORMISTO, OMESTO, OULICE, OCPORI, OPSC, ODS, to_char(ODATNAR, 'YYYY-MM-DD') BORN
    from OSOBA)";

}  // namespace

// The condition also leaves out rows where SPSLVYPRAVENI is null, because a comparison with null
// isn't true in SQL. The update sets the mark to null, so a row is taken once unless it is marked
// again.
void RecordsServiceStandIn::TakeMarkedRows() {
  Outside outside(database_);
  for (const Record& row : outside.Run(kDeliveries + "d.SPSLVYPRAVENI <> 'X' order by d.ID")) {
    QString code = row["SPSLVYPRAVENI"];
    // Settles a code that leaves the way open. "A" or a two-letter code becomes "D" when the
    // person has a data box; without one, "A" becomes "P" and a code such as "KL" becomes "K".
    // Other codes stay as they are.
    if (code.size() == 2 || code == "A") code = !row["ODS"].isEmpty() ? "D" : code == "A" ? "P" : code.left(1);
    // An identifier already on the row is kept, otherwise the document's serves. DeliverDispatches
    // makes the same choice and must go on doing so to find the record written here.
    const QString id = row["SPSLVYPRAVENIIDENT"].isEmpty() ? row["DOCUMENT"] : row["SPSLVYPRAVENIIDENT"];
    outside.Run(R"(
      update DORUCOVANI
         set SPSLVYPRAVENI = null, SPSLSEND = null, SPSLVYPRAVENO = :CODE, SPSLVYPRAVENIIDENT = :DISPATCH,
             DATUMVYPRAVENI = sysdate, DATUMODESLANI = nvl(DATUMODESLANI, sysdate)
       where ID = :ID)",
                { { "CODE", code }, { "DISPATCH", id }, { "ID", row["ID"] } });
    // Locked after the update, so the records aren't blocked while the database works.
    const std::lock_guard lock(guard_);
    records_["dispatch " + id] = {
      { "Zpusob", code }, { "Stav", "vypraveno" }, { "Radek", row["ID"] }, { "Dokument", row["DOCUMENT"] }
    };
    Keep();
  }
}

// Carries on from TakeMarkedRows: what that left as "vypraveno" becomes "doruceno", both in the
// database and in the records.
void RecordsServiceStandIn::DeliverDispatches() {
  Outside outside(database_);
  const std::lock_guard lock(guard_);
  for (const Record& row :
       outside.Run(kDeliveries + "d.DATUMODESLANI is not null and d.DATUMDORUCENI is null and d.STORNO = 'N'"
                                 " and nvl(d.SPSLVYPRAVENO, d.SPSLPV) is not null")) {
    const QString id = row["SPSLVYPRAVENIIDENT"].isEmpty() ? row["DOCUMENT"] : row["SPSLVYPRAVENIIDENT"];
    // A dispatch without a record yields an empty state and is skipped. So is one that
    // AdoptDatabase entered as "odeslano", which keeps letters sent before the demonstration as
    // they were.
    if (!records_.value("dispatch " + id)["Stav"].endsWith("vypraveno")) continue;
    // The case has no else, so DATUMPRAVNIMOCI becomes null for types without PRAVNIMOC. For the
    // others, arrival on 1 March gives 31 March. Dates and codes wrapped in nvl keep a value they
    // already have.
    outside.Run(R"(
      update DORUCOVANI
         set DATUMDORUCENI = sysdate, DATUMPRECTENI = sysdate, DATUMVYPRAVENI = nvl(DATUMVYPRAVENI, sysdate),
             SPSLVYPRAVENO = nvl(SPSLVYPRAVENO, SPSLPV),
             DATUMPRAVNIMOCI = case when TYPSOUBORU in (select KOD from TPISEMNOSTI where PRAVNIMOC is not null)
                                    then sysdate + 30 end
       where ID = :ID)",
                { { "ID", row["ID"] } });
    records_["dispatch " + id]["Stav"] = "doruceno";
    // The check matters because the index operator would otherwise create an empty document.
    if (records_.contains("document " + row["DOCUMENT"])) records_["document " + row["DOCUMENT"]]["Doruceno"] = "A";
    Keep();
  }
}

// Looks up the boxes of each person with an open request, stores them with a link that says how
// well they match, and closes the request even when no box was found. The last step then gives
// confirmed boxes to their persons.
void RecordsServiceStandIn::AnswerDataBoxRequests() {
  Outside outside(database_);
  for (const Record& person : outside.Run(
           kPersons + " where OIDENT in (select OIDENT from OSOBA_KONTROLA_DS where DVERIFIKACEDS is not null)")) {
    // Held until this person is finished. The mutex isn't recursive, so BoxesOf must not lock it.
    const std::lock_guard lock(guard_);
    for (const Record& box : BoxesOf(person["OJMENO"], person["OPRIJMENI"], person["BORN"])) {
      // The search goes by name and date of birth, so the place of birth decides: the same place
      // gives "A", another gives "X", which the last step of this method doesn't accept as
      // confirmed.
      const QVariantMap link{ { "BOX", box["dbID"] },
                              { "PERSON", person["OIDENT"] },
                              { "LETTER", box["biCity"] == person["ORMISTO"] ? "A" : "X" } };
      // A box already in the table is left untouched, including its STATE and PLATNA.
      outside.Run(R"(
        insert into DATSCHR (KOD, STATE, TYP, FIRSTNAME, LASTNAME, BIDATE, BICITY, ADCITY, ADSTREET, ADNUMBERINMUNICIPALITY, PLATNA)
        select :BOX, :STATE, 'FO', :FIRSTNAME, :SURNAME, to_date(:BORN, 'YYYY-MM-DD'), :PLACE, :CITY, :STREET, :HOUSE, :VALID
          from DUAL
         where not exists (select 1 from DATSCHR where KOD = :BOX))",
                  { { "BOX", box["dbID"] },
                    { "STATE", box["dbState"].toInt() },
                    { "FIRSTNAME", box["pnFirstName"] },
                    { "SURNAME", box["pnLastName"] },
                    { "BORN", box["biDate"] },
                    { "PLACE", box["biCity"] },
                    { "CITY", box["adCity"] },
                    { "STREET", box["adStreet"] },
                    { "HOUSE", box["adNumberInMunicipality"] },
                    { "VALID", box["dbState"] == "1" ? "A" : "N" } });
      // An existing link keeps its letter, so an earlier "P" isn't replaced by what was worked out
      // above. The next statement renews the date on old and new links alike.
      outside.Run(R"(
        insert into DATSCHR2OSOBA (KOD, OIDENT, VERIFIKACE)
        select :BOX, to_number(:PERSON), :LETTER from DUAL
         where not exists (select 1 from DATSCHR2OSOBA where KOD = :BOX and OIDENT = :PERSON))",
                  link);
      outside.Run("update DATSCHR2OSOBA set DVERIFIKACE = sysdate where KOD = :BOX and OIDENT = :PERSON",
                  { { "BOX", box["dbID"] }, { "PERSON", person["OIDENT"] } });
    }
    outside.Run("update OSOBA_KONTROLA_DS set DVERIFIKACEDS = null, DPOSKONTROLADS = sysdate where OIDENT = :PERSON",
                { { "PERSON", person["OIDENT"] } });
  }
  // A confirmed box becomes the person's own, whoever confirmed it.
  for (const Record& link : outside.Run(R"(
         select l.OIDENT, l.KOD
           from DATSCHR2OSOBA l join DATSCHR d on d.KOD = l.KOD join OSOBA o on o.OIDENT = l.OIDENT
          where l.VERIFIKACE in ('A', 'P') and d.STATE = 1 and o.ODS is null)")) {
    // The query picks persons whose ODS is null, so a box they already had isn't replaced. It
    // covers everybody with a confirmed link, not just those whose requests were answered above.
    outside.Run("update OSOBA set ODS = :BOX where OIDENT = :PERSON",
                { { "BOX", link["KOD"] }, { "PERSON", link["OIDENT"] } });
  }
}

void RecordsServiceStandIn::FillFilingOffice() {
  struct Post {
    // From is a table name with its condition, placed as text into the query below. It must begin
    // with the table, as the choice of agenda depends on that.
    const char *Type, *Subject, *From;
  };
  constexpr Post kPost[] = {
    { "PR-OSTATNI", "Maturitní vysvědčení", "PRIHLASKA where UFAK = '90010' and USPIS = 'O' and UPODKLADY = 'N'" },
    { "PR-ZADOST", "Žádost o náhradní termín", "PRIHLASKA where UFAK = '90010' and USPIS = 'O' and UVPR = '90'" },
    { "TEVORODVOLANI", "Odvolání proti rozhodnutí",
      "PRIHLASKA where UFAK = '90010' and USPIS = 'O' and UVPR in ('20', '30') and UDROZH is not null and UPREZKUM = 'N'" },
    { "SZPS", "Žádost o přerušení studia", "STUDIUM where SFAK = '90010' and SDRUH = 'B' and SSTAV = 'S'" },
  };
  // The number grows even for a submission that is already known, so those after it keep their
  // identifiers when the demonstration starts again over the same rows and kept records.
  int number = 0;
  const auto receive = [&](Record profile) {
    const QString id = "POD" + QString::number(++number);
    if (!Document(id).isEmpty()) return;
    profile.insert({ { "TypSubjektu", "Fyzicka" },
                     { "Zeme", "CZ" },
                     { "DatumCasVytvoreni", QDateTime::currentDateTime().addDays(-1).toString(Qt::ISODate) } });
    Receive(id, { { "dmFileDescr", "podani.pdf" }, { "dmMimeType", "application/pdf" } },
            SamplePdf({ profile["Nazev"], profile["Jmeno"] + ' ' + profile["Prijmeni"] }), profile);
  };
  Outside outside(database_);
  for (const Post& post : kPost) {
    // The letter is the prefix of the column names: "S" makes SOIDENT and SIDENT, "U" makes
    // UOIDENT and UIDENT. It also decides below whether the number goes in as idStudia or
    // idPrihlasky.
    const QString agenda = QString(post.From).startsWith("STUDIUM") ? "S" : "U";
    for (const Record& sender : outside.Run(QString(R"(
           select o.OJMENO, o.OPRIJMENI, o.OULICE, o.OCPORI, o.OMESTO, o.OPSC, x.ID
             from (select %1OIDENT OIDENT, %1IDENT ID from %2) x join OSOBA o on o.OIDENT = x.OIDENT
            order by x.ID desc fetch first 3 rows only)")
                                                .arg(agenda, post.From))) {
      receive({ { "Nazev", post.Subject },
                { "TypDokumentu", post.Type },
                { "Jmeno", sender["OJMENO"] },
                { "Prijmeni", sender["OPRIJMENI"] },
                { "Ulice", sender["OULICE"] },
                { "CisloPopisne", sender["OCPORI"] },
                { "Mesto", sender["OMESTO"] },
                { "Psc", sender["OPSC"] },
                { agenda == "S" ? "idStudia" : "idPrihlasky", sender["ID"] } });
    }
  }
  // This one carries neither idPrihlasky nor idStudia, so nothing in its profile ties it to an
  // existing application or study.
  receive({ { "Nazev", "Přihláška ke studiu" },
            { "TypDokumentu", "TEVOR-PRIHLASKA" },
            { "Jmeno", "Viola" },
            { "Prijmeni", "Říhová" },
            { "Ulice", "Květná" },
            { "CisloPopisne", "12" },
            { "Mesto", "Zkušebov" },
            { "Psc", "90010" } });
}

void RecordsServiceStandIn::AdoptDatabase() {
  Outside outside(database_);
  // Every third person has a box, and the next one a namesake with one.
  for (const Record& person : outside.Run(kPersons)) {
    // Turn 0 gets a box with the person's own place of birth, turn 1 one with a different place,
    // turn 2 none. AnswerDataBoxRequests thus has a match, a doubtful case and an empty answer to
    // give. Someone who already has ODS counts as turn 0.
    const int turn = person["ODS"].isEmpty() ? person["OIDENT"].toInt() % 3 : 0;
    if (turn == 2) continue;
    // The made-up identifier is the person's number in base 36, filled up to five characters: 100
    // is "2s" and gives "dsxxx2s". It is the same in each run.
    AddDataBox({ { "dbID", person["ODS"].isEmpty()
                               ? "ds" + QString::number(person["OIDENT"].toInt(), 36).rightJustified(5, 'x')
                               : person["ODS"] },
                 { "pnFirstName", person["OJMENO"] },
                 { "pnLastName", person["OPRIJMENI"] },
                 { "biDate", person["BORN"] },
                 { "biCity", turn == 0 ? person["ORMISTO"] : "Jinačovice" },
                 { "adCity", turn == 0 ? person["OMESTO"] : "Jinačovice" },
                 { "adStreet", person["OULICE"] },
                 { "adNumberInMunicipality", person["OCPORI"] },
                 { "adZipCode", person["OPSC"] } });
  }
  for (const Record& lawyer : outside.Run("select distinct UPMDS, UPMJMENOZAST from UPREZKUM where UPMDS is not null"))
    AddDataBox({ { "dbID", lawyer["UPMDS"] }, { "pnLastName", lawyer["UPMJMENOZAST"] } });
  // From here the records are written directly. NewDocument is called under this lock and must not
  // take it again.
  const std::lock_guard lock(guard_);
  for (const Record& study : outside.Run(R"(
         select s.SIDENT, s.SSPIS, s.SUZAVRENYSPIS, nvl(r.SPISOIDOS, 'automat') OWNER
           from STUDIUM s left join REFERENT r on r.KOD = s.SREF
          where s.SSPIS is not null)")) {
    // A file known from an earlier run keeps the state it has reached since; the same holds for
    // the applications and letters below.
    if (records_.contains("file TS" + study["SIDENT"])) continue;
    records_["file TS" + study["SIDENT"]] = { { "HodnotaID", "TS" + study["SIDENT"] },
                                              { "SpisovaZnacka", study["SSPIS"] },
                                              { "VlastniKdo", study["OWNER"] },
                                              { "Stav", study["SUZAVRENYSPIS"].isEmpty() ? "otevren" : "uzavren" } };
  }
  // An application's file is begun by the application itself. Those from the web are still without one.
  outside.Run(R"(
    insert into FISPODAT (UIDENT, ZDROJ, CJ, SPSLCJ, SPSLSZ, SKR, FAKULTA, VERZE)
    select UIDENT, 'N', UCJ, UCJ, UCJ, USKR, UFAK, 2 from PRIHLASKA
     where UCJ is not null and UWEBID is null and UIDENT not in (select UIDENT from FISPODAT where ZDROJ = 'N'))");
  // Must follow the insert above, whose new rows it reads too. Application 41 with source "N"
  // becomes document "N41" in file "SPN41". For source "W" the number is matched with UWEBID, and
  // a row without an application counts as open.
  for (const Record& row : outside.Run(R"(
         select f.ZDROJ || f.UIDENT APPLICATION, f.SPSLSZ, f.CJ, case when a.USPIS = 'U' then 'uzavren' else 'otevren' end STATE
           from FISPODAT f left join PRIHLASKA a on f.UIDENT = case f.ZDROJ when 'W' then a.UWEBID else a.UIDENT end
          where f.VERZE = 2 and f.ZDROJ in ('N', 'W'))")) {
    const QString file = "SP" + row["APPLICATION"];
    if (records_.contains("file " + file)) continue;
    records_["file " + file] = { { "HodnotaID", file },
                                 { "ZdrojID", "TEVORPRIHLASKA" },
                                 { "SpisovaZnacka", row["SPSLSZ"] },
                                 { "CisloJednaci", row["CJ"] },
                                 { "Stav", row["STATE"] } };
    NewDocument(row["APPLICATION"], "TEVORPRIHLASKA")
        .insert({ { "CisloJednaci", row["CJ"] }, { "Nazev", "Přihláška" }, { "Spis", file }, { "Zalozil", file } });
  }
  for (const Record& row : outside.Run(kDeliveries + "d.CJ is not null")) {
    if (records_.contains("document " + row["DOCUMENT"])) continue;
    const bool delivered = !row["DATUMDORUCENI"].isEmpty();
    Record& document = NewDocument(row["DOCUMENT"], row["SOURCE"]);
    document.insert(
        { { "CisloJednaci", row["CJ"] }, { "Nazev", row["DOCUMENT"] }, { "Doruceno", delivered ? "A" : "N" } });
    if (!row["PID"].isEmpty()) document["BarCode"] = row["PID"];
    // An unsent letter gets no dispatch here; TakeMarkedRows creates it once the row is marked.
    if (!row["DATUMODESLANI"].isEmpty())
      records_["dispatch " + row["DOCUMENT"]] = { { "Stav", delivered ? "doruceno" : "odeslano" } };
  }
}

namespace {

// While it runs, all faculties use the service, and take over several documents at once.
class DemoService {
 public:
  // The records are filled before the thread starts, so the first round finds them complete. With
  // Waits there is no thread, and rounds come from calls of Round alone.
  explicit DemoService(const PartnerSetup& setup)
      : Service(setup.Database, setup.Folder + "/records-service"), database_(setup.Database) {
    Service.AdoptDatabase();
    Service.FillFilingOffice();
    Outside(database_).Run("update PARAMS set PAZALTYPSPIS = date '2018-01-01', PASPSLHROMPODAT = 'A'");
    if (!setup.Waits) rounds_ = std::jthread([this](const std::stop_token& stop) { GoRounds(stop); });
  }
  ~DemoService() {
    // Assigning an empty thread asks the old one to stop and joins it, so no background round is
    // running when the settings are put back.
    rounds_ = {};
    // An Error that escaped from a destructor would end the program.
    Try([this] { Outside(database_).Run("update PARAMS set PAZALTYPSPIS = null, PASPSLHROMPODAT = null"); });
  }
  // Marked rows and requests are taken.
  void Round() {
    // Both steps share one Try, so an error in the first puts off the second until the next round.
    Try([this] {
      Service.TakeMarkedRows();
      Service.AnswerDataBoxRequests();
    });
  }
  RecordsServiceStandIn Service;

 private:
  static void Try(const std::function<void()>& work) {
    try {
      work();
    } catch (const Error& error) {
      std::fprintf(stderr, "records service: %s\n", error.what());
    }
  }

  // The post comes once a minute.
  void GoRounds(const std::stop_token& stop) {
    // Guards no data; the wait below just needs a lock to work with.
    std::mutex idle;
    std::unique_lock lock(idle);
    std::condition_variable_any pause;
    // The wait returns false after three seconds, which starts a round, and true as soon as a stop
    // is requested, which ends the loop without waiting out the pause.
    for (int round = 1; !pause.wait_for(lock, stop, std::chrono::seconds(3), [&] { return stop.stop_requested(); });
         ++round) {
      // Twenty pauses of three seconds make the minute. Delivery precedes the round, so what this
      // round takes waits for a later post.
      if (round % 20 == 0) Try([this] { Service.DeliverDispatches(); });
      Round();
    }
  }

  const QString database_;
  // Declared last and therefore destroyed first, while the members its thread uses still exist.
  std::jthread rounds_;
};

}  // namespace

static const DemoPartner demo("records service", [](PartnerSetup& setup) -> std::shared_ptr<Partner> {
  QDir().mkpath(setup.Folder);
  const auto records = std::make_shared<DemoService>(setup);
  for (const char* base : { "SpslTestBase", "SpslProductionBase" })
    setup.Settings[base] = records->Service.Server.Address();
  // The copy of the pointer keeps the service alive for as long as this function is held.
  setup.Round = [records] { records->Round(); };
  setup.Settings["SpslDefaultUser"] = RecordsServiceStandIn::kUser;
  setup.Secrets["SpslDefaultPassword"] = RecordsServiceStandIn::kPassword;
  // The pointer leads to the Server but shares ownership of the whole DemoService, so the thread
  // and the settings last until its final holder lets go.
  return { records, &records->Service.Server };
});
