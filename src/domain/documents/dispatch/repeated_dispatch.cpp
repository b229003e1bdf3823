#include "domain/documents/dispatch/repeated_dispatch.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/dispatch/dispatch_one_document.h"
#include "domain/documents/dispatch/dispatch_request.h"
#include "domain/documents/dispatch/dispatch_ways.h"
#include "domain/documents/dispatch/personal_handover.h"
#include "domain/services/records_service/dispatch_types.h"
#include "domain/services/records_service/document_actions.h"
#include "shell/message_window.h"

// Returns 0 after a message.
static int WayOfRepetition(const OutgoingDocument& original, int preferred) {
  const QStringList open =
      GetDispatchIdents(QString::number(original.Id), original.Type).split(',', Qt::SkipEmptyParts);
  if (preferred != kAskDispatchType && (open.isEmpty() || (preferred > 0 && IsWayFree(preferred, original.Type, open))))
    return preferred;
  QList<int> offered;
  if (open.isEmpty() && !HasForbiddenWays(original.Type)) offered << way::kAutomatic;
  for (const char* code :
       { "D", "K", "O", "P", "R", "S", "KD", "PD", "RD", "U", "V", "L", "C", "CD", "M", "Z", "ZD" }) {
    const int type = FindTypVypraveni(code);
    if (IsWayFree(type, original.Type, open) && (type != way::kInPerson || WorksOnApplications())) offered << type;
  }
  const int chosen = offered.isEmpty() ? 0 : ChooseWay("Zvolte typ opakovaného vypravení", offered);
  if (chosen == 0)
    ShowMsg(offered.isEmpty() ? "Nebylo nalezeno žádné povolené opakované vypravení."
                              : "Opakované vypravení bylo přerušeno.");
  return chosen;
}

// Its number is not given to another one.
static void Cancel(const OutgoingDocument& repeated) {
  UpdateDelivery(repeated.Id, "STORNO = 'A', STAV = 'S', DATUMODESLANI = sysdate");
  MarkSpslDocumentCancelled({ repeated.To.Name(), repeated.To.Ident, repeated.To.WebId },
                            { repeated.RepeatIdent, GetZdrojTyp(kSourcePersonFile) },
                            { "Písemnost byla automaticky stornována nepovedlo se provést vypravení", true });
}

// After an error nobody knows how far the dispatch got. One that the service has numbered stays, as a cancelled one.
static void GiveUp(int id, int originalId) {
  const OutgoingDocument repeated = ReadOutgoingDocument(id);
  if (repeated.Dispatched) return;
  const QString cj = StoreSpslProfile(repeated, originalId);
  if (cj.isEmpty() ||
      !Value("select 1 from DORUCOVANI where CJ = :CJ and ID <> :ID", { { "CJ", cj }, { "ID", id } }).isNull())
    return DeleteDeliveryRow(id);
  Cancel(repeated);
}

// The service has taken one for the web application, which then failed. By any other way it would answer that it has it
// already, and nothing would leave.
static bool WaitsForWeb(int id) {
  return !Value("select SPSLPV from DORUCOVANI where ID = :ID", { { "ID", id } }).isNull();
}

static bool DispatchRepetition(int id, const OutgoingDocument& original, int type) {
  // The user's filter of documents must not hide the new row, so it is not taken from his list.
  QueryRows row = Rows("select * from DORUCOVANI where ID = :ID", { { "ID", id } });
  if (!DispatchDocument({ .Row = row, .Type = type, .CheckRoute = IsSpslActive(CurrentFaculty, true) })) return false;
  if (IsSpslActive(original.To.Faculty)) StoreSpslProfile(ReadOutgoingDocument(id), original.Id);
  return true;
}

int RedispatchDocument(const Redispatch& repeat) {
  const OutgoingDocument original = ReadOutgoingDocument(repeat.DeliveryId);
  const int type = WayOfRepetition(original, repeat.PreferredType);
  if (type == 0) return 0;
  const int begun = repeat.ExistingNewId ? 0 : BegunRepetition(original.Id);
  const int id = repeat.ExistingNewId ? repeat.ExistingNewId : begun ? begun : CopyDeliveryRowForRepeat(original.Id).Id;
  if (id == 0) {
    ShowMsg("Nepovedlo se založit nový záznam do doručování, akce bude přerušena.");
    return 0;
  }
  try {
    if (DispatchRepetition(id, original, type)) return id;
  } catch (...) {
    Attempt([&] { GiveUp(id, original.Id); });
    throw;
  }
  const OutgoingDocument repeated = ReadOutgoingDocument(id);
  if (begun || repeated.Dispatched) return 0;  // a colleague may have begun it, and be at work on it
  if (WaitsForWeb(id))
    Cancel(repeated);
  else
    DeleteDeliveryRow(id);
  return 0;
}
