// The commands of the window of incoming documents that act on the request to which the current attachment belongs.
#include "common/sql/statements.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/letters/dispatcher/letters_dispatcher.h"
#include "domain/requests/incoming_documents.h"
#include "domain/requests/request_rules.h"
#include "domain/requests/request_window.h"

// A request that was not saved comes back as zero, and then neither the list nor the host is
// touched. Otherwise the list is read again at the lowest attachment key of that request, which
// need not be the row that was current before.
static void Record(TFDokumenty& f, const RequestToRecord& request) {
  const int saved = RecordRequest(request);
  if (!saved) return;
  f.Reopen(Value("select min(UPPID) from UPPRILOHA where UPZADOST = :ID", { { "ID", saved } }).toInt());
  f.RefreshHost();
}

static void CorrectRequest(TFDokumenty& f) {
  Record(f, { .Application = f.Column("ZUIDENT").toInt(),
              .Id = f.Column("UPZADOST").toInt(),
              .ReadOnly = IsRequestCopy(f.qPriloha),
              .Docked = !f.Host.OfAppeal });
}

// A request type without a decision letter arrives here as an empty code, as type R does, and then
// nothing happens. After a letter the list is read again without asking how the writing ended.
static void MakeLetter(TFDokumenty& f, const QString& code) {
  if (code.isEmpty()) return;
  // The list of a main window stands on the application already.
  HromadnePIS(
      { .Code = code, .List = f.Host.OfAppeal ? &f.Application() : nullptr, .RequestId = f.Column("UPZADOST") });
  f.Reopen();
}

static int NewestCall(TFDokumenty& f) {
  const QString request = f.Column("UPZADOST");
  if (request.isEmpty()) return 0;
  return Value("select max(ID) from DORUCOVANI where ID_ZADOSTI = :ID and TYPSOUBORU in ('VYZVOO', 'VYZVOPR')",
               { { "ID", request } })
      .toInt();
}

void TFDokumenty::ConnectRequests() {
  // Guards the commands that need a request. The column is read when the button is pressed, not
  // when it is connected, because the current row changes in between.
  const auto onRequest = [this](void (*action)(TFDokumenty&)) {
    return Command([this, action] {
      if (!Column("UPZADOST").isEmpty()) action(*this);
    });
  };
  btnFindZadost.OnClick =
      Command([this] { Record(*this, { .Application = ApplicationId(), .Docked = !Host.OfAppeal }); });
  btnOpravaZadosti.OnClick = onRequest(CorrectRequest);
  btnPDFZadost.OnClick = onRequest([](TFDokumenty& f) { MakeLetter(f, DecisionLetterOf(f.Column("TYPZADOSTI"))); });
  btnVyzva.OnClick =
      onRequest([](TFDokumenty& f) { MakeLetter(f, f.Column("TYPZADOSTI").startsWith('U') ? "VYZVOPR" : "VYZVOO"); });
  BtnVyzvoP.OnClick = Command([this] { MakeLetter(*this, "VYZVOP"); });

  btnVyzvaPopup.OnClick = [this](TComponent*) {
    // Both items need a call, and the search also needs a host that can show deliveries. Their own
    // handlers look the call up again, so the number found here is not kept beyond the opening of
    // the menu.
    const int call = NewestCall(*this);
    mniZobrazitVyzvu.SetEnabled(call != 0);
    mniVyhledatVyzvu.SetEnabled(call != 0 && Host.ShowDelivery);
    pmVyzva.Popup(btnVyzvaPopup.ScreenArea().bottomLeft());
  };
  mniZobrazitVyzvu.OnClick = Command([this] {
    if (const int call = NewestCall(*this)) SaveDeliveryFile(DeliveryFileMode::View, { call });
  });
  mniVyhledatVyzvu.OnClick = Command([this] {
    if (const int call = NewestCall(*this)) Host.ShowDelivery(call);
  });
}
