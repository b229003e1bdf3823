// "Doručení" of the documents window and its menu: they choose the way, and documents/dispatch does the rest.
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_character_filter.h"
#include "domain/applicants/admission_finality.h"
#include "domain/applicants/applicant_records.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/dispatch_one_document.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/documents/dispatch/dispatch_ways.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "domain/documents/dispatch/personal_handover.h"
#include "domain/documents/dispatch/repeated_dispatch.h"
#include "domain/documents/pdf/pdf_a_and_signature_tests.h"
#include "domain/documents/window/documents_window.h"
#include "domain/documents/window/documents_window_rules.h"
#include "domain/services/data_boxes/data_box_register.h"
#include "domain/services/records_service/dispatch_types.h"
#include "platform/one_of.h"
#include "shell/message_window.h"
#include "shell/rights.h"

namespace {

using namespace way;

// Each row becomes one item of the menu in this order, with Type as its Tag, which is what
// ByChoice and EnableWays work with. Type 0 marks the separator, so no real way may use 0.
const struct {
  const char *Name, *Caption;
  int Type;
} kWays[] = {
  { "pmAutomatickevypraveni", "A - automatická volba typu vypravení", kAutomatic },
  { "pmDatovaSchranka", "D - datová schránka", kDataBox },
  { "pmKuryr", "K - kurýr", 6 },
  { "pmOsobnipredani", "O - osobní předání", kInPerson },
  { "mnipmCeskaPosta", "P - česká pošta do vlastních rukou", kPost },
  { "pmCeskaPostaDodejka", "R - česká pošta doporučeně s dodejkou", kPostWithReceipt },
  { "pmTevorem", "S - pomocí Tevoru", kWeb },
  { "pmUredniDeska", "U - na úřední desku", kNoticeBoard },
  { "mnipmCeskaPostaNevracet", "V - česká pošta do vlastních rukou (nevracet)", 11 },
  { "mnipmCeskaPosta10dni", "L - česká pošta do vlastních rukou (nevracet; uložit jen 10 dní)", 12 },
  { "pmCeskaPostaDoporucene", "C - česká pošta doporučeně", kRegistered },
  { "pmMailemESS", "M - mailem pomocí ESS", kMail },
  { "Zeskpotaskonverz1", "Z - česká pošta s konverzí", kConversion },
  { "mniN1", "-", 0 },
  { "pmKDvypraveni", "KD - vypravení kurýrem, datová schránka má přednost", 8 },
  { "pmPDvypraveni", "PD - vypravení poštou, datová schránka má přednost", kPostOrDataBox },
  { "pmRDvypraveni", "RD - vypravení poštou s dodejkou, datová schránka má přednost", 9 },
  { "pmCDVypraveni", "CD - vypravení poštou doporučeně, datová schránka má přednost", 14 },
  { "pmZDVypraveni", "ZD - vypravení poštou s konverzí, datová schránka má přednost", 17 },
};

// True for a combined way, one that BaseWay reduces to another type. ProvedVypraveni then looks
// for a data box first and switches to it if the document may go there.
bool PrefersDataBox(int type) { return BaseWay(type) != type; }
// With this right a click on the button goes straight to the data box when a document still has
// ways open, and ByDataBox asks before it uses another way.
bool OnlyByDataBox() { return RunningProgram == 'O' && CurrentRights.akUchPrezk == 2; }

// One command on the current row. The window reads its person anew with the rows, so no part of him is kept here.
class RowDispatch {
 public:
  explicit RowDispatch(TFPisemnosti& window) : window_(window) {}

  // False: the user has to choose the way from the menu.
  bool Automatically(bool fromMenu) {
    // The order of the tests matters: ConfirmPosting asks the user, so it is reached only when the
    // receipt cannot be recorded at once and the row may have been posted.
    if (MayRecordReceipt(window_.qDorucovani) ||
        (MayHaveBeenPosted(window_.qDorucovani) && ConfirmPosting(id_.toInt()))) {
      RecordReceipt();
      return true;
    }
    // A required file that is not there ends the command as done, so the menu does not open after
    // it.
    if (RunningProgram == 'S' && IsSpslActiveStudent(true) && Person().FileRequired() && !HasFile()) return true;
    // Only personal handover is offered here. A refusal also counts as done, because the menu
    // would let the user choose the ways that this test is to keep closed.
    if (DecisionNeedsDocuments(window_.qDorucovani)) {
      if (AskYesNo("Daný uchazeč ještě nemá dodané podklady, přejete si zvolit osobní předání dokumentu", true))
        ProvedVypraveni(kInPerson, false, true);
      return true;
    }
    // A click on the button must not guess a way for a document that may go out again, so false
    // opens the menu. The item "A" of the menu passes this test, since the user has already chosen
    // there.
    if (!fromMenu && !OpenWays().isEmpty()) {
      if (OnlyByDataBox()) ByChoice(kDataBox, false);
      return OnlyByDataBox();
    }
    QueryRows type = TypeRow();
    const bool byMail = type["PROGRAM"].Text() == "D";
    // A type with forbidden ways is left to the user's choice. PROGRAM "D" is exempt, because its
    // automatic way becomes e-mail below.
    if (IsSpslActive() && !type["ZAKAZVYPR"].IsNull() && !byMail)
      return !ShowMsg(
          "Daná písemnost ma zakázaná určitá vypravení a proto nejde provést automatické vypravení. Zvolte typ vypravení.");
    const int way = Resolve(kAutomatic, false).Type;
    // Way 0 means that nothing is to be sent. For PROGRAM "D" a result of kAutomatic or kWeb turns
    // into kMail, while another result, such as kDataBox, is kept.
    if (way != 0) ProvedVypraveni(byMail && (way == kAutomatic || way == kWeb) ? kMail : way, false, true);
    return true;
  }

  // Runs a way picked in the menu. The file and the data box are checked before Resolve, so a user
  // who stops there gets no further questions. Resolve may return another way than the chosen one,
  // or 0 for none, and once it has changed the way, the later steps are told not to ask.
  void ByChoice(int chosen, bool repeated) {
    if (!HasFile() || WouldRatherUseDataBox(chosen)) return;
    const ResolvedDispatch resolved = Resolve(chosen, repeated);
    const int way = resolved.Type;
    const bool ask = !resolved.Changed;
    if (way == 0) return;
    if (chosen == kDataBox) return ByDataBox(way, ask);
    // Personal handover has its own path only while Resolve leaves it as it is. When another way
    // comes back, it goes out as a standard dispatch.
    if (chosen == kInPerson) return way == kInPerson ? InPerson(ask) : ProvedVypraveni(way, false, ask);
    // A plain choice counts as nonstandard whatever Resolve returns. A combined one does so only
    // when it is kept: 9 that stays 9 gives true, 9 turned into another way gives false.
    ProvedVypraveni(way, !PrefersDataBox(chosen) || way == chosen, ask);
  }

  // Runs each time the menu opens, so the items follow the current row. OpenWays is read once
  // before the loop, and the separator with Tag 0 is skipped. The automatic way needs an enabled
  // button, no open ways and no forbidden ones; OnlyHandover then leaves nothing but kInPerson.
  void EnableWays() {
    const QStringList open = OpenWays();
    for (TMenuItem* item : window_.pmDoruceni.Items()) {
      const int way = item->Tag;
      if (way == 0) continue;
      const bool allowed = way == kAutomatic ? window_.btnDorucitPis.Enabled() && open.isEmpty() &&
                                                   !(IsSpslActive() && HasForbiddenWays(type_))
                                             : IsWayFree(way, type_, open);
      item->SetEnabled(allowed && (way != kWeb || MayGoByWeb()) && (!window_.OnlyHandover || way == kInPerson));
    }
  }

 private:
  DocumentPerson& Person() const { return *window_.Person; }
  QueryRows TypeRow() const {
    return Rows("select ZAKAZVYPR, PROGRAM from TPISEMNOSTI where KOD = :KOD", { { "KOD", type_ } });
  }
  // EnsureStudentFile is called only when SPIS is empty, and its answer decides.
  bool HasFile() const { return !Person().Text("SPIS").isEmpty() || window_.EnsureStudentFile(); }

  // Empty for a row that may not be dispatched again, which callers read as a first dispatch.
  // Otherwise the identifiers come in upper case and without empty parts: "d,,k" gives D and K.
  QStringList OpenWays() const {
    if (!window_.Redispatchable()) return {};
    return GetDispatchIdents(id_, type_).toUpper().split(',', Qt::SkipEmptyParts);
  }

  ResolvedDispatch Resolve(int way, bool repeated) const {
    return ResolveDispatchType({ .Current = way, .Row = Person().Row, .DocType = type_, .Repeated = repeated });
  }

  // Of decisions on admission only a final one in favour may go through the web application.
  bool MayGoByWeb() const {
    // The limit concerns three document types in program U. KLADNEROZH "A" with a DRUH beginning
    // with I, O, P or U passes without the test of finality, "N" is refused, and the rest, an
    // empty value included, needs IsAdmissionFinal.
    if (RunningProgram != 'U' || !QStringList{ "ROZH", "ROZHD", "ROZH2" }.contains(type_)) return true;
    const QString positive = window_.Column("KLADNEROZH");
    if (positive == "A" && IsOneOf(Person().Text("DRUH").left(1), "IOPU")) return true;
    return positive != "N" && IsAdmissionFinal(Person().Ident, type_);
  }

  // True stops ByChoice with nothing sent; it does not switch to the data box by itself. The
  // question comes only for postal ways and conversion while the service is active. An unanswered
  // check also asks, since nobody knows then whether the addressee has a box, and a box of "0"
  // counts as none.
  bool WouldRatherUseDataBox(int way) const {
    if (!(IsPostalWay(way) || way == kConversion) || !Person().ServiceActive()) return false;
    const VerifiedDataBox box = VerifyDataBox(Person().Text("DS"), Person().Kind, Person().Ident, type_);
    if (box.Unanswered) {
      return AskYesNo("Datovou schránku adresáta nelze ověřit: " + box.Message +
                          "\r\nKdo ji má, tomu se poštou nedoručí. Přerušit vypravení",
                      true);
    }
    return box && !box.Box.isEmpty() && box.Box != "0" &&
           AskWithMemo(
               "Pro daného studenta/uchazeče byla nalezena datová schránka. DOPORUČENÉ vypravení je pomocí této schránky. Přejete se přerušit stávající vypravení?");
  }

  // A box alone is not enough. Three types may go there at once, others only when
  // FindUnsignedDocuments returns true for the row.
  bool MayGoTo(const VerifiedDataBox& box) const {
    QString note;
    return box && !box.Box.isEmpty() &&
           (QStringList{ "ROZHOD", "ROZHO2", "VYZVOP" }.contains(type_) ||
            FindUnsignedDocuments(type_, id_.toInt(), note));
  }

  void ByDataBox(int way, bool ask) {
    // Resolve has replaced the data box by another way. A user limited to data boxes must agree to
    // it, others go on without a question.
    if (way != kDataBox) {
      if (!OnlyByDataBox() ||
          AskYesNo("Pro daného uchazeče je povolené pouze vypravení \r\n" + GetTypVypraveni(way, DispatchForm::Text) +
                   "\r\nPřejete si pokračovat v tomto vypravení?"))
        ProvedVypraveni(way, false, ask);
      return;
    }
    // The box is looked up before the dispatch, so that its absence ends in one of the messages
    // below. They tell apart what the check itself says, a successful check without an active box,
    // and a failed check.
    const VerifiedDataBox box = VerifyDataBox({}, Person().Kind, Person().Ident, type_);
    if (box && !box.Box.isEmpty()) return ProvedVypraveni(kDataBox, true, ask);
    ShowMsg(!box.Message.isEmpty() ? box.Message + " Akce byla přerušena."
            : box                  ? "Nepodařilo se najít aktivní datovou schránku, akce byla přerušena."
                                   : "Nepodařilo se ověřit datovou schránku, akce byla přerušena.");
  }

  void RecordReceipt() {
    // The guard reloads the row on every way out, also after a refusal or an exception. It runs in
    // a destructor, which an exception must not leave, hence Attempt.
    const auto reload = qScopeGuard([this] { Attempt([this] { window_.MyRefreshQuery(id_); }); });
    const QDate known = window_.qDorucovani["DATUMDORUCENI"].AsDay();
    if (known.isValid() &&
        !AskYesNo("Písemnost už má datum doručení " + DateToText(known) + ". Chcete ho opravit", true))
      return;
    const std::optional<QDateTime> delivered = AskDispatchTime("Zadejte datum doručení");
    if (!delivered) return;
    // Only days are compared, so a receipt on the day of sending passes. A null DATUMODESLANI
    // gives an invalid date, which is lower than a valid one, and passes too.
    const QDate sent = Value("select DATUMODESLANI from DORUCOVANI where ID = :ID", { { "ID", id_ } }).toDate();
    if (delivered->date() < sent) return void(ShowMsg("Datum doručení předchází odeslání písemnosti."));
    UpdateDelivery(id_.toInt(), "DATUMDORUCENI = :DELIVERED", { { "DELIVERED", *delivered } });
  }

  void InPerson(bool ask) {
    const auto reload = qScopeGuard([this] { Attempt([this] { window_.MyRefreshQuery(id_); }); });
    // A document of the rectorate is handed over under the faculty of the program, others under
    // the faculty of the person.
    const QString faculty = window_.Column("REKTORATNI") == "A" ? CurrentFaculty : Person().Text("FAK");
    if (!DispatchByPersonalHandover(
            { .RowId = id_.toInt(), .ListRow = &Person().Row, .Ask = ask, .Nonstandard = true, .Faculty = faculty }))
      return;
    ShowMsg("Osobní předání bylo zaznamenáno");
    CloseFileAfterAppeal();
    if (RunningProgram == 'O') SetReviewStepDone({ .DeliveryId = id_.toInt(), .Ask = true });
  }

  // The decision on the appeal is the last paper of the applicant's file.
  void CloseFileAfterAppeal() {
    // Applies to an applicant whose SPIS is "R" and to the type ROZHOD alone; other calls do
    // nothing. The records service is asked only when active, but the state "U" is stored either
    // way.
    if (Person().Kind != 'U' || Person().Text("SPIS") != "R" || type_ != "ROZHOD") return;
    if (Person().ServiceActive()) CloseApplicantSpis(Person().Case(), Person().Text("REF"));
    SetApplicantFileState(Person().Ident.toInt(), Person().Text("WEBID").toInt(), "U");
    if (window_.Host.FileChanged) window_.Host.FileChanged();
  }

  // The column is put into the SQL text, so it must be a constant of the code; it may be an
  // expression such as upper(SPSLVYPRAVENO). The value comes from the database, because the row of
  // the window may be older than the dispatch.
  static QString OfRow(int row, const QString& column) {
    return Value("select " + column + " from DORUCOVANI where ID = :ID", { { "ID", row } }).toString();
  }

  // What went to a data box or by e-mail is not settled in the records service until it has been delivered.
  void ReturnRecordsDocument(int row, SpslId document, bool repeated, bool force) {
    // Without force only a row whose SPSLVYPRAVENO is D is returned. A repetition is returned
    // under its own identifier if it has one; document is a copy, so the caller's value stays.
    if (!force && OfRow(row, "upper(SPSLVYPRAVENO)") != "D") return;
    const QString dispatch = repeated ? OfRow(row, "SPSLVYPRAVENIIDENT") : QString();
    if (!dispatch.isEmpty()) document.Value = dispatch;
    ReturnSpslDocument(Person().Case(true), document);
  }

  // Returns the id of the new row, or 0 when there is none, and then nothing is returned in the
  // records service.
  int Repeat(int way, const SpslId& document) {
    const int row = RedispatchDocument({ .DeliveryId = id_.toInt(), .PersonRow = Person().Row, .PreferredType = way });
    if (row) ReturnRecordsDocument(row, document, true, false);
    return row;
  }

  // The common end of all ways but personal handover. It settles the data box, then either repeats
  // the dispatch or makes the first one, and finally does what follows from the result.
  void ProvedVypraveni(int way, bool nonstandard, bool ask) {
    if (PrefersDataBox(way)) {
      const VerifiedDataBox box = VerifyDataBox({}, Person().Kind, Person().Ident, type_);
      // Without an answer nobody can tell whether the data box should take precedence, so nothing
      // is sent.
      if (box.Unanswered) return void(ShowMsg(box.Message + " Akce byla přerušena."));
      if (MayGoTo(box)) way = kDataBox;
    }
    // Declared before the guard, which holds it by reference and so sees the id that is set later.
    // After the reload it moves the list to that row.
    int row = 0;
    // A cancellation notice has no row of its own in the list.
    const auto reload = qScopeGuard([&] {
      Attempt([&] {
        window_.MyRefreshQuery(id_);
        if (row && window_.HasRow()) window_.qDorucovani.Locate({ "ID" }, { QString::number(row) });
      });
    });
    const SpslId document = SpslDocumentOf(id_.toInt());
    // A repetition ends here and skips the test of validity and the follow-up of a first dispatch.
    if (window_.Redispatchable()) {
      row = Repeat(way, document);
      return;
    }
    if (!IsDecisionValidForDispatch(id_.toInt())) {
      ShowMsg(
          "Kvůli neplatnosti rozhodnutí (nebyl proveden přepočet, nebo datum přepočtu je vyšší, než datum vygenerování rozhodnutí) nelze provést jeho vypravení.");
      return;
    }
    const bool service = IsSpslActive(CurrentFaculty, true);
    const DispatchEnd end =
        DispatchDocument({ .Row = window_.qDorucovani,
                           .Type = way,
                           .LinkId = document.Value,
                           .LinkSource = document.Source,
                           .Ask = ask,
                           .Nonstandard = nonstandard,
                           .CheckRoute = service,
                           .AppealsDataBox = window_.Host.OfAppeal || (RunningProgram == 'O' && type_ == "ROZHOD") });
    row = end.RowId;
    if (end) {
      if (type_ != "VYZVP1" && type_ != "VYZVP2")
        SettleRequestSource(window_.qDorucovani, Person().Case(), Person().Text("FAK"));
      StoreDeliveryViaWeb(row);
      // An e-mail sent while the service is active is returned without regard to SPSLVYPRAVENO.
      ReturnRecordsDocument(row, document, false, way == kMail && service);
    } else if (end.Code == "1001" && ToAscii(end.Text).toUpper().contains("VYPRAVENI JIZ EXISTUJE") &&
               AskYesNo("Přejete si provést opakované vypravení písemnosti", true)) {
      // The service says that a dispatch exists already. The code and the text must both match,
      // and ToAscii makes the comparison independent of Czech accents. The way is then asked for
      // anew.
      row = Repeat(kAskDispatchType, document);
    }
    if (row && OfRow(row, "SPSLVYPRAVENO") == "O") CloseFileAfterAppeal();
  }

  TFPisemnosti& window_;
  // Both values are read from the current row when the object is built and stay the same through
  // later reloads. window_ must be declared before them, because members are initialized in the
  // order of declaration.
  const QString id_ = window_.Column("ID");
  const QString type_ = window_.Column("TYPSOUBORU");
};

}  // namespace

void TFPisemnosti::ConnectDispatch() {
  // The menu opens when the command has ended, because its items are commands themselves.
  const Event automatically = [this](TComponent* sender) {
    // Stays true when the command does not get as far as setting it, so the menu opens only after
    // a clear false from Automatically.
    bool done = true;
    Command([&](TComponent*) {
      done = !btnDorucitPis.Enabled() || RowDispatch(*this).Automatically(sender != &btnDorucitPis);
      if (Host.FileChanged) Host.FileChanged();
    })(sender);
    if (!done) PopupUnder(pmDoruceni, btnDorucitPis);
  };
  const Event byChoice = Command([this](TComponent* item) {
    if (HasRow()) RowDispatch(*this).ByChoice(item->Tag, Redispatchable());
  });
  // The item of the automatic way shares the handler of the button. The sender tells the two
  // apart, and that is how Automatically learns that it was called from the menu.
  for (const auto& way : kWays) {
    const bool ofApplicants = way.Type == kWeb && RunningProgram == 'U';
    pmDoruceni
        .Add(way.Name, ofApplicants ? "S - pomocí RAZa" : way.Caption,
             way.Type == kAutomatic ? automatically : byChoice)
        .Tag = way.Type;
  }
  btnDorucitPis.OnClick = automatically;
  btnDoruceniVyber.OnClick = [this](TComponent*) { PopupUnder(pmDoruceni, btnDorucitPis); };
  // Without a person there is no row to judge by, and the items stay as they were.
  pmDoruceni.OnPopup = [this](TComponent*) {
    if (Person) RowDispatch(*this).EnableWays();
  };
}
