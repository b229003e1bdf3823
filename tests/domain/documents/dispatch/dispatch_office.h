// An office that dispatches documents: the web application, a list of persons, and on request the records service.
#pragma once
#include "../workshop/partners/web_application.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/bulk/bulk_document_actions.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/dispatch/dispatch_one_document.h"
#include "domain/documents/stored_pdfs.h"
#include "platform/ui/forms.h"
#include "records_service_in_use.h"

// Fixture for the dispatch tests. Web and Service work on House, so House must stay declared
// first: members are built in this order and destroyed in the reverse. Service is empty until
// UseRecordsService is called.
struct DispatchOffice {
  TestHouse House;
  WebApplicationStandIn Web{ House.File() };
  std::optional<RecordsServiceInUse> Service;
  Query List;

  // The list holds the studies 1, 2 and 4, or the applications 1, 3 and 4.
  explicit DispatchOffice(const QString& rows = {}, QChar program = 'S')
      : House(kNoDeliveries + "update STUDIUM set SSPIS = 'S/' || SIDENT;" + rows) {
    RunningProgram = program;
    LoadCodeListMetadata("TSTUDENT");
    List.SetSql(program == 'S' ? "select * from STUD where SIDENT in (1, 2, 4) order by SIDENT"
                               : "select * from NUCHA where UIDENT in (1, 3, 4) order by UIDENT");
    List.Open();
    DocumentActionList = &List;
  }
  // DocumentActionList points into this object and the dialog handlers belong to the finished
  // test, so they must not outlive it.
  ~DispatchOffice() {
    DocumentActionList = nullptr;
    AtDialog = {};
    AtModal = {};
  }

  // An undispatched document with a reference number, which says its own key.
  void Add(int id, const QString& type, int record, const QString& changes = {}, bool withSignature = false) {
    const QString owner = RunningProgram == 'S' ? "SIDENT = %1" : "SIDENT = null, UIDENT = %1";
    // The two %1 are filled separately, one with the owner's key and one with the row's: row 3 of
    // study 1 gets SIDENT = 1 and CJ = VQUZ/3/2026-1. The changes run afterwards and can override
    // both.
    StoreDelivery(id, type, PdfSaying("dokument" + QString::number(id), withSignature),
                  owner.arg(record) + QString(", CJ = 'VQUZ/%1/2026-1'").arg(id));
    if (!changes.isEmpty()) House.Run(QString("update DORUCOVANI set %1 where ID = %2").arg(changes).arg(id));
  }
  void UseRecordsService() {
    Service.emplace(House);
    Service->AdoptDatabase();
  }

  // Returns the key of the dispatched document, or 0 when it was refused; type -1 leaves the way
  // to the automatic choice. The owner is read from the row, so a test passes only the row's key.
  int Dispatch(int id, int type) {
    Query rows;
    const bool student = RunningProgram == 'S';
    OpenDeliveryList(student ? 'S' : 'U', Row(id, student ? "SIDENT" : "UIDENT"), QString::number(id), rows);
    return DispatchDocument({ rows, type }).RowId;
  }
  // The action takes the document codes from the Hint of its sender, so a temporary menu item is
  // enough.
  static void Click(const Event& action, const QString& codes) {
    TMenuItem item("Polozka", nullptr);
    item.Hint = codes;
    action(&item);
  }

  // Nulls come out as empty fields between bars, whereas "none" means that there is no such row.
  QString Row(int id, const QString& columns) {
    return House.Rows(QString("select %1 from DORUCOVANI where ID = %2").arg(columns).arg(id)).value(0, "none");
  }
  QString Ways() {  // of all rows: asked, chosen, used, and whether it has left
    return House
        .Rows(
            "select ID, SPSLVYPRAVENI, SPSLPV, SPSLVYPRAVENO, nvl2(DATUMODESLANI, 'sent', null) from DORUCOVANI order by ID")
        .join(' ');
  }
};

inline void CheckSays(const std::string& said, const char* part) {
  CAPTURE(said);
  CHECK(said.find(part) != std::string::npos);
}
