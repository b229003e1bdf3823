/*
 * Cancels dispatched documents, one row or a whole list of persons, and exports or imports the
 * file of a cancellation notice. The button leads to Cancel, which takes back a mark, withdraws a
 * dispatch that still waits in the records service, makes a notice, or leaves a call to the host.
 * Runs with a notice go through CancelDocuments, which handles one person at a time and collects
 * failures instead of stopping at them. The database and the service are changed in separate
 * steps, so their order decides what holds after a failure. Consequences adds up what the
 * cancelled decisions leave behind, for the closing message.
 */
#include "domain/documents/window/document_cancellation.h"

#include <QDir>

#include "common/forms/zoom_and_forms.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/agenda/agenda_list.h"
#include "domain/documents/delivery/decision_links.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/delivery/stored_documents.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "domain/documents/import/document_import_dialog.h"
#include "domain/documents/signing/signing_token.h"
#include "domain/documents/window/documents_window.h"
#include "domain/letters/calls/call_records.h"
#include "domain/letters/calls/study_calls_run.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/options/print_dialog.h"
#include "platform/files/file_bytes.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"
#include "shell/role_reach.h"

// On DORUCOVANI D: dispatched and not cancelled. The type is bound as :TYP.
static QString WhereForStorno() {
  // Shared by the run and by the count in its question, so that both look at the same documents.
  return "D.TYPSOUBORU = :TYP and D.DATUMODESLANI is not null and " + OwnDocuments("D") + " and " + NotCancelled("D");
}

// The caller binds :DEN. trunc drops the time, so the whole day matches. Without sentAgain
// repetitions are left out.
QString LeftOnDay(const QString& alias, bool sentAgain) {
  return QString("trunc(%1.DATUMODESLANI) = :DEN").arg(alias) + (sentAgain ? "" : " and " + IsFirstDispatch(alias));
}

// ---- with a notice

// Its addressee may have got it another way, or gets it so, though the document itself still waits. What the service
// has taken for a courier, a conversion or an e-mail has no way yet in SPSLVYPRAVENO.
static bool WentOutAgain(int deliveryId) {
  // Repetitions carry the identifier of the document with "-v" and more behind it, which the
  // pattern looks for. A row counts when it has a way recorded, or when it is dated, no longer
  // marked and not cancelled. The nvl is needed because a null STAV compared with 'S' would not be
  // true and would drop the row.
  return !Value(
              "select 1 from DORUCOVANI where SPSLVYPRAVENIIDENT like :REPETITIONS and ID <> :ID"
              " and (SPSLVYPRAVENO is not null"
              "      or DATUMODESLANI is not null and SPSLVYPRAVENI is null and nvl(STAV, '-') <> 'S')",
              { { "REPETITIONS", DocumentSourceId(deliveryId) + "-v%" }, { "ID", deliveryId } })
              .isNull();
}

namespace {
// Tells a refusal by the records service from other errors. Callers use it to say where the
// cancellation failed, and a handler of Error still catches it.
struct NotInRecordsService : Error {
  using Error::Error;
};
}  // namespace

// Collects the dispatches of the document that still wait in the service: this row, the original
// and the repetitions. It stays empty for id 0 and for a document that has not gone out again. It
// has to be built before the document is cancelled, as the query reads the state of the rows.
WaitingDispatches::WaitingDispatches(int deliveryId) {
  if (deliveryId == 0) return;
  const QString dispatch =
      Value("select SPSLVYPRAVENIIDENT from DORUCOVANI where ID = :ID", { { "ID", deliveryId } }).toString();
  if (!IsRepetition(dispatch) && !WentOutAgain(deliveryId)) return;
  document_ = SpslDocumentOf(deliveryId);
  const QString own = DocumentSourceId(deliveryId);
  // The id of the original is the third part between dashes: PISEMNOST-A-50 gives 50. With an
  // identifier of another form the row itself is the original.
  const int original = own.startsWith("PISEMNOST-") ? own.section('-', 2, 2).toInt() : deliveryId;
  // Waiting means dated as sent, but without a mark, a dispatch, a receipt or a failed delivery. A
  // row with neither SPSLVYPRAVENO nor SPSLPV drops out as well, because null is not "not in" the
  // list.
  for (Dataset& row : Rows(R"(
         select ID, SPSLVYPRAVENIIDENT, SPSLPODID, SPSLPODZDROJ from DORUCOVANI
          where (ID in (:ID, :ORIGINAL) or SPSLVYPRAVENIIDENT like :REPETITIONS) and DATUMODESLANI is not null
            and nvl(SPSLVYPRAVENO, SPSLPV) not in ('S', 'O', 'U') and SPSLVYPRAVENI is null
            and DATUMVYPRAVENI is null and DATUMDORUCENI is null and DATUMNEDORUCENI is null
          order by ID)",
                           { { "ID", deliveryId }, { "ORIGINAL", original }, { "REPETITIONS", own + "-v%" } })) {
    Letters << row["ID"].Text();
    const QString repeated = row["SPSLVYPRAVENIIDENT"].Text();
    // A first dispatch has no identifier of its own and goes under that of the document.
    waiting_.push_back({ .Dispatch = { repeated.isEmpty() ? document_.Value : repeated, document_.Source },
                         .FilingRecord = { row["SPSLPODID"].Text(), row["SPSLPODZDROJ"].Text() } });
  }
}

// The first refusal ends the loop with an exception; dispatches withdrawn before it stay
// withdrawn.
void WaitingDispatches::Withdraw(DocumentPerson& person) const {
  if (waiting_.empty() || !person.ServiceActive()) return;
  for (const CancelledDispatch& left : waiting_) {
    const SpslAnswer withdrawn = CancelSpslDispatch(person.Case(), document_, left);
    if (!withdrawn) throw NotInRecordsService("další vypravení nebylo zrušeno " + withdrawn.ErrorText);
  }
}

namespace {

// A decision without which the record still says what it has decided.
struct Outlived {
  // Types, Owner, Key and State are pieces of SQL that IsOutlived puts into its query as they are,
  // so they must be constants. State has no alias, so its columns may exist in only one of the two
  // joined tables. Text takes the count as %1.
  const char *Types, *Owner, *Key, *State, *Text;
};
constexpr Outlived kOutlived[] = {
  { "'ROZUKS'", "STUDIUM", "SIDENT", "SSTAV = 'Z' and SZSTAV in ('1', 'M')",
    "Studia zůstávají ukončená (%1×). Nemají-li být, opravte je v údajích o studiu." },
  // The refusal would be in legal force, and nobody would hand the appeal over.
  { "'USNEZPO'", "PRIHLASKA", "UIDENT", "UVPRPREZKUM = 'S'",
    "Odvolání zůstávají zastavená (%1×). Má-li se o nich rozhodnout, opravte jejich výsledek." },
  { "'USNENP', 'USNEPP', 'USNEZP', 'USNEZR'", "PRIHLASKA", "UIDENT", "UZASTAVENEPRIJRIZ = 'A'",
    "Přijímací řízení zůstávají zastavená (%1×). Mají-li pokračovat, opravte to v přihláškách." },
};

// True when the record still has the state and no other dispatched document of these types holds.
// The inner query does not leave out the document itself, so it must be cancelled already. With
// two USNENP of one application, cancelling the first gives false and cancelling the second gives
// true.
bool IsOutlived(int deliveryId, const Outlived& decision) {
  return !Value(QString(R"(
            select 1 from DORUCOVANI d join %2 o on o.%3 = d.%3
             where d.ID = :ID and d.TYPSOUBORU in (%1) and %4
               and not exists (select 1 from DORUCOVANI other
                                where other.%3 = d.%3 and other.TYPSOUBORU in (%1)
                                  and other.DATUMODESLANI is not null and %5))")
                    .arg(decision.Types, decision.Owner, decision.Key, decision.State, NotCancelled("other")),
                { { "ID", deliveryId } })
              .isNull();
}

// What has followed from cancelled decisions.
struct Consequences {
  int Proposals = 0;  // of scholarships, which went along
  int Granted = 0;    // scholarships, which stay
  // Counts by the index of kOutlived, so a new row there is counted and reported without a change
  // here.
  std::array<int, std::size(kOutlived)> Outlived = {};

  // The order is fixed: StaysGranted is asked while the document still holds, IsOutlived after
  // CancelDocument, since before it the document would be found as its own replacement.
  void Cancel(int deliveryId) {
    Granted += StaysGranted(deliveryId);
    Proposals += CancelDocument(deliveryId);
    for (size_t i = 0; i < Outlived.size(); ++i) Outlived[i] += IsOutlived(deliveryId, kOutlived[i]);
  }
};

// What is only marked for the records service has not left, and nobody needs a notice of its cancellation. False: the
// service has taken it already, or it never was marked.
bool TakeBackMark(DocumentPerson& person, int deliveryId, Consequences& consequences) {
  // The row is locked by "for update", so its mark cannot change between the test and the
  // cancellation.
  DbTransaction together;
  QueryRows row = Rows("select CJ from DORUCOVANI d where ID = :ID and " + WaitsForRecordsService("d") + " for update",
                       { { "ID", deliveryId } });
  if (row.Empty() || WentOutAgain(deliveryId)) return false;
  consequences.Cancel(deliveryId);
  // Committed before the service is called. If that call fails, the document stays cancelled here,
  // and the exception reports only the service.
  together.Commit();
  if (row["CJ"].IsNull() || !person.ServiceActive()) return true;
  const SpslAnswer answer = CancelSpslDocument(person.Case(), SpslDocumentOf(deliveryId));
  if (!answer) throw NotInRecordsService(answer.ErrorText);
  return true;
}

// What has left needs a notice. The service answers for the document, whose first dispatch may wait behind a repetition
// that has left, and knows nothing of the web application.
bool WaitsInRecordsService(DocumentPerson& person, int deliveryId) {
  // The conditions in the database come first and the service is asked last. Any answer but
  // NEVYPRAVENO, an empty one too, gives false, and the document then needs a notice.
  QueryRows row = Rows(R"(
      select SPSLVYPRAVENIIDENT from PISEMNOSTI
       where ID = :ID and nvl(CJ, SVCJ) is not null and DATUMODESLANI is not null and DATUMVYPRAVENI is null
         and nvl(SPSLVYPRAVENO, '-') <> 'S')",
                       { { "ID", deliveryId } });
  if (row.Empty() || !IsSpslActive() || WasDelivered(deliveryId)) return false;
  if (!IsRepetition(row["SPSLVYPRAVENIIDENT"].Text()) && WentOutAgain(deliveryId)) return false;
  const ProfileQuestion state{ .Names = { "StavZasilky" },
                               .Path = { "ProfilDokumentuZadostResponse", "ProfilDokumentu", "Vypraveni",
                                         "ZasilkaInfo" } };
  return ReadSpslDocumentProfile(person.Case(), SpslDocumentOf(deliveryId), state).toUpper() == "NEVYPRAVENO";
}

// Nobody needs a notice of it either.
void Withdraw(DocumentPerson& person, int deliveryId, Consequences& consequences, const QString& call = {}) {
  // The service comes first: its refusal throws before anything is written. If the writing fails
  // afterwards, the dispatch is already cancelled there, and the text in unrecorded tells the user
  // so.
  const QVariantMap id = { { "ID", deliveryId } };
  const SpslId document = SpslDocumentOf(deliveryId);
  QueryRows row = Rows("select SPSLVYPRAVENIIDENT, SPSLPODID, SPSLPODZDROJ from DORUCOVANI where ID = :ID", id);
  const QString dispatch = row["SPSLVYPRAVENIIDENT"].Text();
  const SpslAnswer withdrawn =
      CancelSpslDispatch(person.Case(), document,
                         { .Dispatch = { dispatch.isEmpty() ? document.Value : dispatch, document.Source },
                           .FilingRecord = { row["SPSLPODID"].Text(), row["SPSLPODZDROJ"].Text() } });
  if (!withdrawn) throw NotInRecordsService(withdrawn.ErrorText);
  const QString unrecorded = "Vypravení bylo ve spisovce zrušeno, ale nepodařilo se to zapsat k písemnosti";
  DbTransaction together;
  if (!IsRepetition(dispatch)) consequences.Cancel(deliveryId);  // else it may be dispatched another way
  // SPSLVYPRAVENO must be cleared along with the state. WentOutAgain takes a filled one as proof
  // of a dispatch whatever STAV says, so a withdrawn repetition would still count as gone out.
  Change("update DORUCOVANI set STAV = 'S', SPSLVYPRAVENI = null, SPSLVYPRAVENO = null where ID = :ID", id, unrecorded);
  // Only the withdrawal of a single document passes a call. It is cancelled in the same
  // transaction as its document, and not when just a repetition was withdrawn.
  if (!call.isEmpty() && !IsRepetition(dispatch)) {
    Change("update STUD2VYZVA set SVSTAV = 'S' where SVID = :ID", { { "ID", call } }, unrecorded);
    FollowTermOfCall(call);
  }
  together.Commit();
}

// An earlier cancellation was interrupted behind its notice, and the document still holds.
void DropUntrueNotices(DocumentPerson& person, const QString& id) {
  // A notice keeps the id of its document in POZNAMKA. Those with a date of sending or tied to a
  // call are spared.
  for (Dataset& notice : Rows(QString(R"(
         select ID from DORUCOVANI n
          where TYPSOUBORU = 'STORNO' and POZNAMKA = :ID and %1IDENT = :IDENT and DATUMODESLANI is null
            and not exists (select 1 from STUD2VYZVA where SVIDDORUCSTORNO = n.ID))")
                                  .arg(person.Kind),
                              { { "ID", id }, { "IDENT", person.Ident } }))
    DeleteDeliveryRow(notice["ID"].AsInt());
}

void CancelOne(DocumentPerson& person, Dataset& document, const Cancellation& cancellation, Consequences& consequences,
               QStringList& withdrawn) {
  const QString id = document["ID"].Text();
  // MakeNotice returns nothing, so the highest id before and after it shows whether a notice was
  // made. Without a notice the value is 0; 0 and then 812 means success, the same number twice
  // means none.
  const auto newestNotice = [&] {
    return Value("select max(ID) from DORUCOVANI where TYPSOUBORU = 'STORNO' and POZNAMKA = :ID and " +
                     QString(person.Kind) + "IDENT = :IDENT",
                 { { "ID", id }, { "IDENT", person.Ident } })
        .toInt();
  };
  DropUntrueNotices(person, id);
  const int before = newestNotice();
  cancellation.MakeNotice(id.toInt());
  // The empty error ends the work on this person before the document is cancelled, and the message
  // then gives no reason.
  if (newestNotice() <= before) throw Error({});
  // These three values are taken before Cancel, which changes the rows that they are read from.
  const QString dispatch = document["SPSLVYPRAVENIIDENT"].Text();
  const WaitingDispatches waiting(id.toInt());
  const bool inService = ReadOutgoingDocument(id.toInt()).HasServiceNumber();
  consequences.Cancel(id.toInt());

  if (!inService || !person.ServiceActive()) return;
  SpslId known = SpslDocumentOf(id.toInt());
  // When the service knows the document only by the identifier made here, the one stored with its
  // dispatch is used instead.
  if (!dispatch.isEmpty() && known.Value == DocumentSourceId(id.toInt())) known.Value = dispatch;
  const SpslAnswer noted =
      MarkSpslDocumentCancelled(person.Case(), known, { "Písemnost byla stornována po vypravení", true });
  // The letters are noted before Withdraw, which may throw, so their envelopes are reported even
  // then. A failed mark is thrown only after the waiting dispatches were withdrawn, because they
  // must not leave in spite of it.
  withdrawn << waiting.Letters;
  waiting.Withdraw(person);
  if (!noted) throw NotInRecordsService(noted.ErrorText);
}

// Returns how many documents it has cancelled.
int CancelOfPerson(DocumentPerson& person, const Cancellation& cancellation, Consequences& consequences,
                   QStringList& withdrawn) {
  const bool bulk = cancellation.DeliveryId == 0;
  // The query has either :DEN or :ID, and the same test of bulk picks the text and the value that
  // belongs to it. The order by id puts an original before its later repetitions.
  QueryRows documents = Rows(
      "select D.ID, D.CJ, D.SPSLVYPRAVENIIDENT from DORUCOVANI D where " + WhereForStorno() + " and D." + person.Kind +
          "IDENT = :IDENT and " + (bulk ? LeftOnDay("D", cancellation.SentAgain) : "D.ID = :ID") + " order by D.ID",
      { { "TYP", cancellation.DocumentType },
        { "IDENT", person.Ident },
        { bulk ? "DEN" : "ID", bulk ? QVariant(cancellation.Dispatched) : QVariant(cancellation.DeliveryId) } });
  // An application locked elsewhere is not touched. A bulk run reports it only if it had something
  // to cancel; a single one ends with 0 and the message that nothing was cancelled.
  if (person.FileElsewhere()) {
    if (bulk && !documents.Empty()) throw Error("přihláška je uzamčena pro úpravy");
    return 0;
  }
  for (Dataset& document : documents) {
    const int id = document["ID"].AsInt();
    // Asked anew for each row, since an earlier turn of the loop may have changed it after the
    // query was read.
    if (IsCancelled(id)) continue;  // with the one that it repeats
    if (TakeBackMark(person, id, consequences)) continue;
    // For a single document Cancel has already asked the service, so only a bulk run asks here and
    // may withdraw without a notice.
    if (!bulk || !WaitsInRecordsService(person, id)) {
      CancelOne(person, document, cancellation, consequences, withdrawn);
      continue;
    }
    Withdraw(person, id, consequences);
    withdrawn << document["ID"].Text();
  }
  return documents.Count();
}

}  // namespace

// Each part begins with an empty line, so the result can be added to any message. It is empty when
// nothing has followed.
static QString FollowsFor(const Consequences& consequences) {
  QString text;
  if (consequences.Proposals > 0) text += "\r\n\r\n" + NameLostProposals(consequences.Proposals);
  if (consequences.Granted > 0) {
    text +=
        QString(
            "\r\n\r\nStipendia přiznaná stornovanými rozhodnutími zůstávají (%1×). Nemají-li studentům náležet, opravte je v jejich stipendiích.")
            .arg(consequences.Granted);
  }
  for (size_t i = 0; i < consequences.Outlived.size(); ++i) {
    if (consequences.Outlived[i] > 0) text += "\r\n\r\n" + QString(kOutlived[i].Text).arg(consequences.Outlived[i]);
  }
  return text;
}

// What was to leave in the envelopes of these documents, each the first one in its own.
static QString LeftInEnvelopes(const QStringList& withdrawn) {
  // SPOLECNA_OBALKA holds the id of the first document in the envelope. Those not yet dispatched
  // and not cancelled are named, because the withdrawal of the first one may have left them
  // without a dispatch.
  QStringList numbers;
  for (const QString& id : withdrawn) {
    for (Dataset& row : Rows("select CJ from DORUCOVANI d where SPOLECNA_OBALKA = :ID and DATUMVYPRAVENI is null and " +
                                 NotCancelled("d") + " order by ID",
                             { { "ID", id } }))
      numbers << row["CJ"].Text();
  }
  return numbers.isEmpty()
             ? QString()
             : "\r\n\r\nVe společné obálce s " + QString(withdrawn.size() == 1 ? "ní" : "nimi") +
                   " měly odejít i písemnosti " + numbers.join(", ") + ". Zkontrolujte ve spisovce jejich vypravení.";
}

// A DeliveryId of 0 makes the run a bulk one. The inner block ends the lock and the signing before
// a message waits for the user.
void CancelDocuments(const Cancellation& cancellation) {
  const bool bulk = cancellation.DeliveryId == 0;
  QStringList failures, withdrawn;
  QString single;
  Consequences consequences;
  {
    const MainWindowLock lock;
    KeepSigningOpen = bulk;  // the token signs all notices after one PIN
    // KeepSigningOpen is shared by the program, so the guard resets it on every way out, also when
    // an outage ends the run with an exception.
    const auto endSigning = qScopeGuard([] {
      KeepSigningOpen = false;
      Attempt(StopAutoPinThread);
    });
    for (const QString& ident : cancellation.Idents) {
      DocumentPerson person(ident);
      // Reasons to leave a person out are asked for in a bulk run only, and they are listed among
      // the failures.
      if (const QString why = bulk ? WhyLeftOut(ident) : QString(); !why.isEmpty()) {
        failures << ident + " - " + person.Name() + " : " + why;
        continue;
      }
      // It stands outside the try block, so an exception from it ends the loop instead of being
      // noted as the failure of one person.
      person.ServiceActive(true);  // an announced outage ends the run
      try {
        // Overwritten with each person and shown only for a single document, whose caller passes
        // one person.
        single = CancelOfPerson(person, cancellation, consequences, withdrawn) ? "Akce storna provedena"
                                                                               : "Žádná písemnost nebyla stornována.";
      } catch (const Error& error) {
        const QString why = error.Text.isEmpty() ? QString() : ": " + error.Text;
        failures << ident + " - " + person.Name() + " " + why;
        single = "Pro daného studenta/uchazeče se nepovedlo provést storno" +
                 QString(dynamic_cast<const NotInRecordsService*>(&error) ? " ve spisovce" : "") + why;
      }
    }
  }
  // Put together after failures too, because what was cancelled before them stays cancelled.
  const QString lost = LeftInEnvelopes(withdrawn) + FollowsFor(consequences);
  if (!bulk) {
    ShowMsg(single + lost);
  } else if (failures.isEmpty()) {
    ShowMsg("Hromadná akce storna provedena" + lost);
  } else {
    ShowMsg("Nepovedlo se provést hromadné storno pro následující studenty/uchazeče: \r\n\r\n" + failures.join("\r\n") +
                lost,
            { .AsMemo = true });
  }
}

// How many documents of the type a bulk run would cancel.
static QString InfoPocetStoren(const QString& type, const QDate& dispatched, bool sentAgain) {
  // Without a main window, or in program O, the question is asked without a number. Otherwise the
  // documents of persons in the list are counted: three found, two of them listed, gives 2. The
  // run may cancel fewer, as WhyLeftOut is not asked here.
  if (RunningProgram == 'O' || !HostMainWindow) return {};
  const QStringList idents = ListedIdents(*HostMainWindow->List());
  const QSet<QString> listed(idents.begin(), idents.end());
  int count = 0;
  for (Dataset& row : Rows("select D." + QString(AgendaLetter()) + "IDENT IDENT from DORUCOVANI D where " +
                               WhereForStorno() + " and " + LeftOnDay("D", sentAgain),
                           { { "TYP", type }, { "DEN", dispatched } }))
    count += listed.contains(row["IDENT"].Text());
  return FormatCzechPlural(count, { " Celkem bude stornován %d záznam.", " Celkem budou stornovány %d záznamy.",
                                    " Celkem bude stornováno %d záznamů." });
}

bool AskForCancellationNotice(const QString& ident, LetterOptions& options, bool ofRectorate) {
  return ShowLetterPrintDialog({ .Kind = LetterKind::Cancellation,
                                 .Code = "STORNO",
                                 .Caption = "Zadejte důvod storna odeslané písemnosti",
                                 .Ident = ident,
                                 .OfRectorate = ofRectorate },
                               options);
}

bool ConfirmBulkCancellation(const QString& type, const QString& dispatched, bool sentAgain) {
  return AskYesNo("Skutečně si přejete provést hromadné storno pro písemnosti " + type + " odeslané dne " + dispatched +
                  "?" + InfoPocetStoren(type, TextToDate(dispatched), sentAgain));
}

static void CancelWithNotice(TFPisemnosti& window) {
  const QString ident = window.Person->Ident;
  LetterOptions options;
  // The last reason is offered again. The dialog gets the options filled in and hands back the
  // user's changes in them.
  options.Reason.Czech = window.FLastDuvodPisemnosti;
  // Keeps what stands before the first space, that is the day without the time.
  options.DispatchDate = window.Column("DATUMODESLANI").section(' ', 0, 0);
  if (!AskForCancellationNotice(ident, options, IsDecisionOfRectorate(window.Column("ID").toInt()))) return;
  window.FLastDuvodPisemnosti = options.Reason.Czech;
  // Starts as the cancellation of the one row. MakeNotice holds options by reference, which is
  // enough because CancelDocuments ends before this function does.
  Cancellation cancellation{ .DocumentType = window.Column("TYPSOUBORU"),
                             .Idents = { ident },
                             .DeliveryId = window.Column("ID").toInt(),
                             .MakeNotice = [&](int row) { MakeCancellationNotice(row, options); } };
  // Clearing DeliveryId is what turns the run into a bulk one. The current row also decides
  // whether repetitions sent on that day are included. The list replaces the single person only
  // after the user has agreed.
  if (options.Bulk && HostMainWindow && !window.Host.OfAppeal) {
    cancellation.DeliveryId = 0;
    cancellation.Dispatched = TextToDate(options.DispatchDate);
    cancellation.SentAgain = IsRepetition(window.Column("SPSLVYPRAVENIIDENT"));
    if (!ConfirmBulkCancellation(cancellation.DocumentType, options.DispatchDate, cancellation.SentAgain)) return;
    cancellation.Idents = ListedIdents(*HostMainWindow->List());
    HostMainWindow->ShowListTab();
  }
  CancelDocuments(cancellation);
}

// ---- before the records service has sent it

static void WithdrawDispatch(TFPisemnosti& window) {
  if (!AskYesNo("Skutečně si přejete provést storno dané písemnosti?")) return;
  const QString id = window.Column("ID");
  Consequences consequences;
  // A refusal by the service means that nothing was written here, so the message can say plainly
  // that the cancellation failed. Other errors pass on to the command.
  try {
    Withdraw(*window.Person, id.toInt(), consequences, window.Column("SVID"));
  } catch (const NotInRecordsService& failure) {
    ShowMsg("Nepodařilo se stornovat dokument ve spisovce.\r\n" + failure.Text);
    return;
  }
  ShowMsg("Akce ukončena" + LeftInEnvelopes({ id }) + FollowsFor(consequences));
}

static void CancelMarked(TFPisemnosti& window) {
  if (!AskYesNo("Skutečně si přejete provést storno dané písemnosti?")) return;
  Consequences consequences;
  try {
    // False means that the state has changed since the window read the row, hence the advice to
    // try again.
    ShowMsg(TakeBackMark(*window.Person, window.Column("ID").toInt(), consequences)
                ? "Akce ukončena" + FollowsFor(consequences)
                : "Písemnost mezitím převzala spisová služba. Proveďte storno znovu.");
  } catch (const NotInRecordsService& failure) {
    // The cancellation was committed before the service refused, so its consequences are reported
    // here as well.
    ShowMsg("Písemnost je stornována, ale nepodařilo se stornovat dokument ve spisovce.\r\n" + failure.Text +
            FollowsFor(consequences));
  }
}

// The order of the tests chooses the mildest way that still fits. The reload at the end runs
// however the command ends.
static void Cancel(TFPisemnosti& window) {
  const auto reload = qScopeGuard([&] { Attempt([&] { window.MyRefreshQuery(); }); });
  const bool call = IsCallDocument(window.Column("TYPSOUBORU"));
  if (call && RunningProgram != 'S') return;
  const QString mark = window.Column("SPSLVYPRAVENI");
  const bool taken = !window.Column("DATUMVYPRAVENI").isEmpty() || !window.Column("SPSLVYPRAVENIIDENT").isEmpty();
  // A mark other than X that the service has not taken, without a repetition that went out, is
  // simply taken back. Calls never go this way.
  if (!call && !mark.isEmpty() && mark != "X" && !taken && !WentOutAgain(window.Column("ID").toInt()))
    return CancelMarked(window);
  IsSpslActive(CurrentFaculty, true);  // an announced outage ends it here
  // Asked before the split by call, so a waiting call is withdrawn here, and only one that has
  // left goes to the host.
  if (WaitsInRecordsService(*window.Person, window.Column("ID").toInt())) return WithdrawDispatch(window);
  if (!call) return CancelWithNotice(window);
  if (window.Host.CancelCall) window.Host.CancelCall();
}

// ---- the file of the notice

static QueryRows NoticeOf(Dataset& document) {
  return Rows("select DOCYID, DATUMODESLANI from DORUCOVANI where ID = :ID",
              { { "ID", document["SVIDDORUCSTORNO"].Text() } });
}

// False also for a document without a notice; a dated notice no longer waits.
bool IsNoticeWaiting(Dataset& document) {
  QueryRows notice = NoticeOf(document);
  return !notice.Empty() && notice["DATUMODESLANI"].IsNull();
}

void ExportCancellationNotice(DocumentPerson& person, Dataset& document) {
  const auto folder = ChooseFolder("Vyberte složku pro export storna:");
  if (!folder) return;
  const QString whose = person.Ident + " - " + person.Name() + " : ";
  // The file is read from the row of the notice, while the exported name carries the id of the
  // cancelled document.
  const QString stored = NoticeOf(document)["DOCYID"].Text();
  const QByteArray pdf = ReadStoredDocument(stored.toInt());
  if (pdf.isEmpty()) {
    ShowMsg(whose + "Nebyla nalezena písemnost STORNA pro export");
    return;
  }
  try {
    SaveFile(QDir(*folder).filePath(
                 ExportFileName({ "STORNO", document["ID"].Text(), stored, person.Ident, person.Name() })),
             pdf);
    ShowMsg("Export byl ukončen");
  } catch (const Error& error) {
    ShowMsg(whose + "Nepodařilo se vytvořit soubor\r\n" + error.Text);
  }
}

void TFPisemnosti::ConnectCancellation() {
  btnStornoPis.OnClick = Command([this](TComponent*) {
    if (HasRow()) Cancel(*this);
  });
  pmStorno.Add("mniExportovatstorno1", "Exportovat storno PDF",
               Command([this](TComponent*) { ExportCancellationNotice(*Person, qDorucovani); }));
  // The reference is kept for the handler below, which has to switch off this one item separately.
  TMenuItem& import = pmStorno.Add("mniImportovatstornoPDF1", "Importovat storno PDF", Command([this](TComponent*) {
                                     ShowDocumentImport({ .Mode = ImportMode::Cancellation, .Ident = Person->Ident });
                                     MyRefreshQuery();
                                   }));
  // Both items need a notice that has not been sent yet, and the import also needs an enabled
  // btnNahratPis. The states are set at each click, because the current row may have changed.
  btnStornoEI.OnClick = [this, &import](TComponent*) {
    const bool waiting = HasRow() && IsNoticeWaiting(qDorucovani);
    for (TMenuItem* item : pmStorno.Items()) item->SetEnabled(waiting);
    if (!btnNahratPis.Enabled()) import.SetEnabled(false);
    PopupUnder(pmStorno, btnViewStorno);
  };
}
