// The stand-in for the central records service: files, documents, stored files and dispatches with their states, and
// the register of data boxes. It also plays what runs outside the programs and what they wait for.
// Tests switch it on by RecordsServiceInUse (tests/records_service_in_use.h).
#pragma once
#include "partner.h"

class XmlElement;

class RecordsServiceStandIn {
 public:
  using Record = QMap<QString, QString>;  // named as the elements of the messages
  static constexpr const char* kUser = "tevor";
  static constexpr const char* kPassword = "Spis&heslo<1>";

  // `database` as for Connection::Open. With a file, the records last from one run to the next.
  explicit RecordsServiceStandIn(const QString& database, const QString& file = {});

  // What it knows under an identifier's value; empty when there is none. A document has StavDokumentu and Soubory, a
  // stored file Obsah and Verze, a dispatch Zpusob and Stav, a file Stav and VlastniKdo. That of a study is "TS" and
  // its key.
  Record Document(const QString& id) const { return Copy("document " + id); }
  Record StoredFile(const QString& id) const { return Copy("stored " + id); }
  Record Dispatch(const QString& id) const { return Copy("dispatch " + id); }
  Record File(const QString& id) const { return Copy("file " + id); }

  void AddDataBox(
      const Record& box);  // dbID, pnFirstName …; an active one of a natural person unless it says otherwise
  // A document with one file comes to the filing office. Both have the source "TmapEss"; the file is `id` and "F". The
  // profile may name the sender (Jmeno, Prijmeni, Ulice …), idPrihlasky, idStudia and TypDokumentu.
  void Receive(const QString& id, const Record& file, const QByteArray& content, const Record& profile = {});
  // From now on it refuses the request or event of this name, or all that this actor does; an empty code ends that.
  void Refuse(const QString& message, const QString& code = "2000");

  // What runs outside the programs.
  void TakeMarkedRows();         // dispatches the rows with SPSLVYPRAVENI
  void DeliverDispatches();      // those arrive; a decision comes into legal force 30 days later
  void AnswerDataBoxRequests();  // of OSOBA_KONTROLA_DS
  void AdoptDatabase();          // the files, documents and boxes of a demonstration become known
  void FillFilingOffice();       // and some of its people write

 private:
  class Message;
  Record Copy(const QString& key) const;
  PartnerAnswer Answer(const PartnerRequest& request);
  Record& NewDocument(const QString& id, const QString& source);
  std::vector<Record> BoxesOf(const QString& firstName, const QString& surname, const QString& born) const;
  void Keep() const;

  const QString database_, file_;
  mutable std::mutex guard_;
  QMap<QString, Record> records_;
  QMap<QString, QString> refusals_;

 public:
  Partner Server{ [this](const PartnerRequest& request) { return Answer(request); } };
};
