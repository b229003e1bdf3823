#include "domain/documents/dispatch/bulk_dispatch_one_person.h"

#include "common/program_kind.h"
#include "common/sql/locked_row.h"
#include "common/sql/row_helpers.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/data_box_only.h"
#include "domain/documents/dispatch/dispatch_conditions.h"
#include "domain/documents/dispatch/dispatch_request.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/documents/dispatch/dispatch_ways.h"
#include "domain/documents/dispatch/personal_handover.h"
#include "domain/documents/pdf/pdf_a_and_signature_tests.h"
#include "domain/rules/dead_people.h"
#include "domain/services/data_boxes/data_box_register.h"
#include "domain/services/records_service/dispatch_types.h"
#include "domain/services/records_service/records_service_values.h"
#include "platform/house.h"
#include "shell/message_window.h"

namespace {
struct Failure {  // thrown for a document that is not dispatched
  QString Reason;
  bool Asks = true;  // whether to interrupt the run
  bool AtWeb = false;
};
struct Skipped {  // the same for one that is left out on purpose
  QString Reason;
};
struct Outdated : Skipped {};  // what it says is no longer true, which is nothing against the others of its type

struct PersonsType {  // one type of documents of one person
  const Addressee& Person;
  const QString& Code;
  BulkDispatchRun& Run;
  QVariantMap Values() const { return { { "IDENT", Person.Ident }, { "KIND", Code } }; }
};

class DocumentDispatcher {  // of one delivery row
 public:
  DocumentDispatcher(int id, int originalId, BulkDispatchRun& run)
      : document_(ReadOutgoingDocument(id)), to_(document_.To), originalId_(originalId), run_(run) {}
  void Dispatch();

 private:
  bool OwesPapers() const;
  void ChooseWithoutPapers();
  void SettleWay();
  void Mark();
  DispatchRequest Request() const;
  QString EnvelopeOf();
  void Post();
  void SendThroughWeb();
  void RecordSent(const QString& changes, QVariantMap values);

  const OutgoingDocument document_;
  const Addressee& to_;
  const int originalId_;  // of a repeated dispatch
  BulkDispatchRun& run_;
  int way_ = way::kAutomatic;
  bool registered_ = false;  // the records service knows the document
  ContactData contact_;
};
}  // namespace

bool DocumentDispatcher::OwesPapers() const {
  if (!IsAdmissionDecision(document_.Type) || to_.Admitted()) return false;
  return WorksOnStudies() || (DocumentsMissingAfterDeadline(to_.Admission) && document_.Positive != "N");
}

void DocumentDispatcher::ChooseWithoutPapers() {
  if (run_.Type == way::kPostWithReceipt || run_.Type == way::kRegistered) throw Skipped{ "nemá dodané podklady" };
  if (run_.Type != way::kAutomatic) return;
  std::optional<bool> handsOver = run_.HandsOverWithoutPapers;
  if (!handsOver) {
    const ListAnswer answer =
        ChooseFromList({ .Items = { "Osobní předání", "Přeskočit" },
                         .Title = "Zvolte typ " + run_.ActionWord + " pro uchazeče s nedodanými podklady",
                         .CheckCaption = "Aplikovat na všechny ostatní" });
    if (answer.Index < 0) throw Skipped{ "neurčen typ " + run_.ActionWord };
    handsOver = answer.Index == 0;
    if (answer.ForAll) run_.HandsOverWithoutPapers = handsOver;
  }
  if (!*handsOver) throw Skipped{ "přeskočen uživatelem" };
  way_ = way::kInPerson;
}

void DocumentDispatcher::SettleWay() {
  const bool served = IsSpslActive(to_.Faculty);
  if (served && document_.NumberedByRequest && run_.Type == way::kInPerson)
    throw Skipped{ "osobní předání zaznamenejte jednotlivě" };
  registered_ = served && document_.HasServiceNumber() && KeepsSpslFile(to_.Ident);
  way_ = registered_ ? run_.Type : served ? way::kWeb : way::kAutomatic;
  if (way_ != way::kInPerson && !DecisionMatchesAdmission(to_.Ident, document_.Id))
    throw Failure{ " " + kDecisionMismatch };
  if (!registered_) return;
  contact_ = GetContactData(AgendaLetter(), to_.Ident, document_.Type);
  if (OwesPapers()) {
    ChooseWithoutPapers();
  } else if (way_ == way::kAutomatic) {
    const ProposedDispatch proposed = ProposeDispatchType(document_.Id, contact_);
    way_ = proposed.Type;
    contact_.DataBox = DefaultIfEmpty(proposed.DataBox, contact_.DataBox);
    return;
  }
  if (run_.Repeated && run_.WasAutomatic && document_.Type == "ROZH2" && to_.AdmittedAfterAppeal()) way_ = way::kWeb;
  if (IsPostalWay(way_) && VerifyDataBox(contact_.DataBox, AgendaLetter(), to_.Ident, document_.Type))
    throw Failure{ " nalezena datová schránka", false };
}

void DocumentDispatcher::RecordSent(const QString& changes, QVariantMap values) {
  const bool dated = !run_.Date.isNull() && way_ == run_.Type;
  values["SENT"] = dated ? run_.Date : GetServerDateTime();
  values["ID"] = document_.Id;
  DbTransaction together;
  if (Change("update DORUCOVANI set DATUMODESLANI = :SENT, " + changes + " where ID = :ID and DATUMODESLANI is null",
             values, "Nepodařilo se upravit tabulku DORUCOVANI") == 0)
    throw Skipped{ "písemnost mezitím odeslal někdo jiný" };
  if (run_.InformReferent) AskToInformReferent(document_);
  if (IsPostalWay(way_)) CompleteReviewWorkflowStep(document_.Id);
  together.Commit();
  run_.Dispatched << to_.Ident;
  StoreDeliveryViaWeb(document_.Id);
}

// A process on the side of the records service takes the marked rows.
void DocumentDispatcher::Mark() {
  QString note;
  const bool toDataBox = way_ == way::kDataBox || BaseWay(way_) != way_;
  // What concerns a represented appellant never goes to his own box.
  const bool represented = RepresentativeOf(to_.Ident, document_.Type).Kind > 0;
  const bool fit =
      !toDataBox ||
      ((!represented || !contact_.DataBox.isEmpty()) &&
       (IsSignedInRecordsService(document_.Type) || FindUnsignedDocuments(document_.Type, document_.Id, note)));
  if (toDataBox) ReplaceRejectedDataBox(to_.Person);  // the service looks there
  if (toDataBox && run_.Type != way::kAutomatic) {
    const VerifiedDataBox box = VerifyDataBox(contact_.DataBox, AgendaLetter(), to_.Ident, document_.Type);
    if (box.OfAnother) throw Failure{ " - " + box.Message, false };
  }
  const bool hasBox = !contact_.DataBox.isEmpty() || (!represented && !to_.DataBox.isEmpty());
  if (way_ == way::kDataBox && !hasBox) throw Failure{ " - nemá datovou schránku", false };
  if (way_ == way::kDataBox && !fit) throw Failure{ note, false };
  if (IsPostalWay(BaseWay(way_)) && !(hasBox && fit) && contact_.City.trimmed().isEmpty())
    throw Failure{ " - Nenalezená poštovní adresa", false };
  DropWebRequests(document_.Id);
  RecordSent("SPSLVYPRAVENI = :ASKED, SPSLPV = :CHOSEN",
             { { "ASKED", GetTypVypraveni(fit ? way_ : BaseWay(way_)) }, { "CHOSEN", GetTypVypraveni(way_) } });
}

DispatchRequest DocumentDispatcher::Request() const {
  return { .Document = document_,
           .Type = way_,
           .Contact = contact_,
           .Date = way_ == way::kPostWithReceipt ? run_.Date : QDateTime(),
           .AsDecision = IsAdmissionDecision(document_.Type) };
}

// Letters to one person at one address from one referent may share an envelope. Empty: this one goes alone.
QString DocumentDispatcher::EnvelopeOf() {
  if (RunningProgram != 'U' || run_.Repeated || !IsAdmissionDecision(document_.Type)) return {};
  if (!run_.CommonEnvelopes)
    run_.CommonEnvelopes =
        AskYesNo("Přejete si pro vypravení pomocí české pošty aplikovat vypravení pomocí společné obalky?");
  if (!*run_.CommonEnvelopes) return {};
  const QString referent = GetSpslLoginValue({ .Kind = SpslLogin::Referent, .Ident = to_.Ident.toInt(), .Full = true });
  return QStringList{ to_.Person,    contact_.City,     contact_.Street,  contact_.HouseNumber,
                      contact_.Flat, contact_.Postcode, contact_.Country, referent }
      .join(';')
      .toUpper();
}

void DocumentDispatcher::Post() {
  const QString address = EnvelopeOf();
  BulkDispatchRun::Envelope envelope = run_.Envelopes.value(address);
  DispatchAnswer answer;
  if (envelope.DeliveryId) {
    DispatchRequest joining = Request();
    joining.EnvelopeKey = envelope.Application;
    joining.EnvelopeItemKind = envelope.Document.Source + ":" + envelope.Document.Value;
    answer = RequestSpslDispatch(joining);
    if (!answer.Accepted && !answer.Held) {
      if (AskYesNo(
              "Nepovedlo se vypravit do společné obálky. Přejete si přerušit vypravování? Pokud NE, bude program poračovat ve vypravování a tento dokument bude vypraven standardně českou poštou."))
        throw Abort();
      envelope = {};
    }
  }
  if (!answer.Accepted) answer = RequestSpslDispatch(Request());
  if (answer.Held) throw Skipped{ answer.Text };
  if (!answer.Accepted) throw Failure{ "\r\nERROR: " + answer.Text };
  try {
    RecordSent("SPSLVYPRAVENI = null, SPSLVYPRAVENO = :CODE, SPSLPV = :CODE, SPOLECNA_OBALKA = :ENVELOPE",
               { { "CODE", GetTypVypraveni(way_) },
                 { "ENVELOPE", envelope.DeliveryId ? QString::number(envelope.DeliveryId) : QString() } });
  } catch (const DbError& error) {
    if (!MainSession().Connected()) throw;
    throw Failure{ "\r\nSpisová služba ji přijala, ale nepodařilo se to zapsat k písemnosti: " + error.Text };
  }
  (envelope.DeliveryId ? run_.Enveloped : run_.Posted[way_]) << to_.Line();
  if (!address.isEmpty() && !run_.Envelopes.contains(address))
    run_.Envelopes[address] = { to_.Ident, document_.Id, document_.Link };
  if (originalId_) StoreSpslProfile(document_, originalId_);
}

void DocumentDispatcher::SendThroughWeb() {
  if (way_ == way::kWeb && IsAdmissionDecision(document_.Type) && to_.Admission.Admitted == "N" &&
      IsAdmissionFinal(to_.Admission, document_.Type))
    throw Failure{ " - nepovoleno přijetí přes Tevor" };
  if (QString note;
      registered_ && MustBeSigned(document_.Type, way_) && !FindUnsignedDocuments(document_.Type, document_.Id, note))
    throw Failure{ note, false };
  // What the service refuses can be dispatched again as long as it has not left. A repetition has a row of its own,
  // which stays once it has left.
  const bool first = registered_ && !originalId_;
  if (first) {
    const DispatchAnswer answer = RequestSpslDispatch(Request());
    if (answer.Held) throw Skipped{ answer.Text };
    if (!answer.Accepted) throw Failure{ "\r\nERROR: " + answer.Text };
  }
  const DispatchAnswer web = DispatchThroughWeb(document_);
  if (web.Held) throw Skipped{ web.Text };
  if (!web.Accepted) throw Failure{ .Reason = "\r\nERROR: " + web.Text, .AtWeb = true };
  run_.Dispatched << to_.Ident;
  if (way_ == way::kWeb) UpdateDelivery(document_.Id, "SPSLPV = 'S'");
  if (run_.InformReferent) AskToInformReferent(document_);
  if (!registered_ || first) return;
  const DispatchAnswer answer = RequestSpslDispatch(Request());
  if (!answer.Accepted)
    throw Failure{ " do spisové služby (pomocí Tevoru je písemnost odeslána)\r\nERROR: " + answer.Text };
  StoreSpslProfile(document_, originalId_);
}

void DocumentDispatcher::Dispatch() {
  if (document_.Dispatched) throw Skipped{ "písemnost mezitím odeslal někdo jiný" };
  if (const QString obstacle = ObstacleToDispatch(document_.Id); !obstacle.isEmpty()) throw Outdated{ { obstacle } };
  SettleWay();
  if (const QString obstacle = registered_ ? WhyNotThisWay(document_, way_) : QString(); !obstacle.isEmpty())
    throw Skipped{ obstacle };
  if (!run_.Date.isNull() && way_ == run_.Type && IsMadeAfter(document_.Id, run_.Date))
    throw Skipped{ "zadané datum předchází vyhotovení písemnosti" };
  if (way_ == way::kAutomatic || way_ == way::kWeb)
    SendThroughWeb();
  else if (IsPostalWay(way_))
    Post();
  else
    Mark();
}

// ---- which rows

static QString OfPersonAndType() { return AgendaLetter() + QString("IDENT = :IDENT and TYPSOUBORU = :KIND"); }

static const QString kMatter = "d.POPLATEKID || '-' || d.ID_ZADOSTI || '-' || d.ID_SPREZKUMY";

static QueryRows Candidates(const QVariantMap& values, bool repeated) {
  const QString statement = QString(R"(
      select d.ID, d.REKTORATNI, d.CJ, d.KDY, d.DATUMODESLANI, d.DATUMNEDORUCENI, %4 VEC
        from DORUCOVANI d left join DOCY y on y.DOCID = d.DOCYID
       where %1 and %2 and %3 and %5
       order by d.ID desc)")
                                .arg(OfPersonAndType(), CallInForce("d"), NotCancelled("d"), kMatter);
  const QString stored = "(y.DOCUMENT is not null or d.ULOZISTEID is not null)";
  if (repeated) {
    // Nobody gets again what he has received, be it by a repetition.
    return Rows(statement.arg(stored +
                              " and d.CJ is not null and d.DATUMODESLANI is not null and d.DATUMDORUCENI is null"
                              " and nvl(d.SPSLVYPRAVENIIDENT, '-') not like '%-%-%-v%'"
                              " and not exists (select 1 from DORUCOVANI r where r." +
                              AgendaLetter() + "IDENT = d." + AgendaLetter() +
                              "IDENT and r.DATUMDORUCENI is not null and " + IsRepetitionOf("r", "d") + ")"),
                values);
  }
  const QString open = " and d.DATUMODESLANI is null";
  const bool any = !Value(statement.arg(stored + open), values).isNull();
  return Rows(statement.arg((any ? stored : "d.SPSLVYPRAVENI = 'X'") + open), values);
}

static void UploadMissing(const QVariantMap& values, BulkDispatchRun& run) {
  for (Dataset& row : Rows(
           "select ID from DORUCOVANI where " + OfPersonAndType() + " and " + kAwaitsUpload + " order by ID", values)) {
    if (UploadToRecordsService(ReadOutgoingDocument(row["ID"].AsInt())).isEmpty()) continue;
    if (!run.SkipsFailedUploads) {
      const int answer = ShowMessageDlgCz(
          { .Caption = "Info",
            .Text =
                "Nepodařilo se doplnit PDF do spisovky.\rPřejete si akci přerušit, pokračovat dalším studentem/uchazečem, nebo pokračovat a přeskakovat tento dotaz a vše zobrazit až v závěrečném reportu?",
            .Buttons = { mrCancel, mrYes, mrYesToAll },
            .YesCaption = "Pokračovat",
            .YesToAllCaption = "Přeskakovat",
            .CancelCaption = "Přerušit" });
      if (answer == mrCancel) throw Abort();
      run.SkipsFailedUploads = answer == mrYesToAll;
    }
    throw Skipped{ "nepodařilo se doplnit PDF do spisovky" };
  }
}

static bool TakesOlderDocuments(const QString& code, BulkDispatchRun& run) {
  if (!run.AllDocuments) {
    run.AllDocuments = AskWithButtons(
        { .Text =
              QString(
                  "Přejete si %1vypravit všechny nevypravené dokumenty typu %2, nebo jen poslední vygenerovaný dokument?")
                  .arg(run.Repeated ? "opakovaně " : "", code),
          .YesCaption = "Všechny",
          .NoCaption = "Poslední" });
  }
  return *run.AllDocuments;
}

// The last one may have left by an earlier run, whose user kept this one back. A letter about another fee or
// request does not replace it.
static bool IsOlderThanSent(int id, const QString& matter, const QVariantMap& values) {
  return !Value("select max(ID) from DORUCOVANI d where " + OfPersonAndType() +
                    " and ID > :ROW and DATUMODESLANI is not null and nvl(SPSLVYPRAVENIIDENT, '-') not like '%-%-%-v%'"
                    " and " +
                    kMatter + " = :MATTER and " + OwnDocuments("d") + " and " + NotCancelled("d"),
                { { "IDENT", values["IDENT"] }, { "KIND", values["KIND"] }, { "ROW", id }, { "MATTER", matter } })
              .isNull();
}

// What a student was handed without a record, or never got, stays unsent, and the next year's list finds it.
static bool TakesForgotten(int id, const QDate& made, BulkDispatchRun& run) {
  if (!WorksOnStudies() || made >= Clock().date().addMonths(-3) || run.SendsForgotten.value_or(false) ||
      !ObstacleToDispatch(id).isEmpty())
    return true;
  if (!run.SendsForgotten)
    run.SendsForgotten =
        AskYesNo("Některé nevypravené písemnosti jsou starší než tři měsíce. Mají se vypravit i ty", true);
  return *run.SendsForgotten;
}

static QStringList OpenWays(int id, const QString& code) {
  return GetDispatchIdents(QString::number(id), code).split(',', Qt::SkipEmptyParts);
}

static bool HasOpenDispatch(int id, const QString& code, const BulkDispatchRun& run) {  // it is not repeated
  const QStringList open = OpenWays(id, code);
  return run.Type == way::kAutomatic ? !open.isEmpty() : open.contains(GetTypVypraveni(run.Type));
}

// Who has got this year's letter may never have read last year's, or it came back and was left at that.
static void AskAboutOld(const QDate& sent, BulkDispatchRun& run) {
  if (sent >= Clock().date().addMonths(-3) || run.RepeatsOld.value_or(false)) return;
  if (!run.RepeatsOld)
    run.RepeatsOld = AskYesNo(
        "Některé písemnosti, které nebyly doručeny, odešly už před více než třemi měsíci. Mají se opakovaně vypravit i ty",
        true);
  if (!*run.RepeatsOld) throw Skipped{ "nedoručená písemnost je ze dne " + DateToText(sent) };
}

// A list that is sent again for those whose letters came back may hold the others, too. Who has not read his in the web
// application gets it by post.
static void AskAboutOpen(int id, const QString& code, BulkDispatchRun& run) {
  if (run.Type == way::kAutomatic) return;
  QStringList open = OpenWays(id, code);
  const QStringList closed = WaysClosedToRole(code);
  open.removeIf([&](const QString& other) { return other == "S" || closed.contains(other); });
  if (open.isEmpty() || run.RepeatsOpen.value_or(false)) return;
  if (!run.RepeatsOpen)
    run.RepeatsOpen =
        AskYesNo("Některé písemnosti ještě nebyly doručeny, ani se nevrátily. Mají se opakovaně vypravit i ty", true);
  if (!*run.RepeatsOpen) throw Skipped{ "předchozí vypravení ještě neskončilo" };
}

static void DispatchAgain(int id, const QString& code, BulkDispatchRun& run) {
  const HeldRow claim("DORUCOVANI", id);  // a colleague may be repeating it, too
  if (!claim) throw Skipped{ "písemnost právě odesílá někdo jiný" };
  if (HasOpenDispatch(id, code, run))
    throw Skipped{ "nebylo vypraveno z důvodu existence shodného neukončeného předchozího vypravení" };
  const int begun = BegunRepetition(id);
  const int copy = begun ? begun : CopyDeliveryRowForRepeat(id).Id;
  try {
    DocumentDispatcher(copy, id, run).Dispatch();
  } catch (...) {
    if (!begun && !ReadOutgoingDocument(copy).Dispatched) DeleteDeliveryRow(copy);
    throw;
  }
}

// The user hears of what else came back lately. Each ROZS04 is about another scholarship.
static void ReportReturned(Dataset& row, const PersonsType& type, const QString& newestMatter) {
  const bool lately = row["DATUMNEDORUCENI"].AsDay() >= Clock().date().addMonths(-3);
  const bool sameMatter = row["VEC"].Text() == newestMatter && type.Code != "ROZS04";
  if (!lately || sameMatter || !OpenWays(row["ID"].AsInt(), type.Code).isEmpty()) return;
  type.Run.Errors << type.Person.Line() + ": vrátila se i písemnost " + row["CJ"].Text() +
                         " v jiné věci, opakovaně ji vypravte jednotlivě";
}

// Only the newest is sent again. Returns whether any is the user's own.
static bool RepeatNewest(QueryRows& rows, const PersonsType& type) {
  bool found = false;
  QString matter;
  std::optional<Skipped> skipped;
  for (Dataset& row : rows) {
    if (!IsOwnDocument(row)) continue;
    if (found) {
      ReportReturned(row, type, matter);
      continue;
    }
    found = true;
    matter = row["VEC"].Text();
    const int id = row["ID"].AsInt();
    if (!IsDecisionValidForDispatch(id)) {
      type.Run.Invalid << type.Person.Line();
      break;
    }
    try {
      if (!HasOpenDispatch(id, type.Code, type.Run)) {
        AskAboutOld(row["DATUMODESLANI"].AsDay(), type.Run);
        AskAboutOpen(id, type.Code, type.Run);
      }
      DispatchAgain(id, type.Code, type.Run);
    } catch (const Skipped& why) {
      skipped = why;
    }
  }
  if (skipped) throw Skipped(*skipped);
  return found;
}

// The first row that fails ends the work on this type, unless it is only out of date: an older one may answer another
// request. Returns whether any is the user's own.
static bool DispatchWaiting(QueryRows& rows, const PersonsType& type) {
  bool found = false;
  for (Dataset& row : rows) {
    const int id = row["ID"].AsInt();
    if (!IsOwnDocument(row)) continue;
    const bool older = std::exchange(found, true) || IsOlderThanSent(id, row["VEC"].Text(), type.Values());
    if (older && !TakesOlderDocuments(type.Code, type.Run))
      throw Skipped{ "nebyly vypraveny starší písemnosti dle volby užívatele" };
    if (!IsDecisionValidForDispatch(id)) {
      type.Run.Invalid << type.Person.Line();
      break;
    }
    if (const QDate made = row["KDY"].AsDay(); !TakesForgotten(id, made, type.Run)) {
      type.Run.Errors << type.Person.Line() + ": nevypravená písemnost je ze dne " + DateToText(made);
      continue;
    }
    try {
      DocumentDispatcher(id, 0, type.Run).Dispatch();
    } catch (const Outdated& outdated) {
      if (type.Run.Codes.size() > 1) throw;  // what was to go with it stays, too
      type.Run.Errors << type.Person.Line() + ": " + outdated.Reason;
    }
  }
  return found;
}

// Returns false when there was nothing to do or to report.
static bool DispatchType(const PersonsType& type) {
  const auto& [person, code, run] = type;
  if (run.UploadsMissing) UploadMissing(type.Values(), run);
  QueryRows rows = Candidates(type.Values(), run.Repeated);
  if (rows.Empty()) {
    if (run.Repeated)
      run.WithoutDocument << person.Line() + ": neexistuje odpovídající typ dokumentu k opakovanému vypravení";
    return run.Repeated;
  }
  if (code == "ROZH" && WorksOnApplications() && !IsSpslActive() && !person.Admitted())
    throw Skipped{ "uchazeč není přijat" };
  if (run.Dead.contains(person.Person)) throw Skipped{ kPersonDied };
  if (!(run.Repeated ? RepeatNewest : DispatchWaiting)(rows, type))
    throw Skipped{ "nedostatečná oprávnění pro vypravení" };
  return true;
}

// Documents that are dispatched together wait for each other.
static void RequireAll(const Addressee& person, BulkDispatchRun& run) {
  if (run.Codes.size() < 2 || run.Repeated) return;
  for (const QString& code : run.Codes) {
    for (Dataset& row : Candidates({ { "IDENT", person.Ident }, { "KIND", code } }, false)) {
      const QString obstacle = IsOwnDocument(row) ? ObstacleToDispatch(row["ID"].AsInt()) : QString();
      if (!obstacle.isEmpty()) throw Skipped{ code + " - " + obstacle };
    }
  }
  for (const QString& code : run.UploadsMissing ? run.Codes : QStringList())
    UploadMissing({ { "IDENT", person.Ident }, { "KIND", code } }, run);
}

static void Report(const Failure& failure, const Addressee& person, BulkDispatchRun& run) {
  const QString what =
      QString("se nepodařilo %1zaznamenat žádost o %2")
          .arg(failure.AtWeb ? "v Tevoru " : "", IsSpslActive(person.Faculty) ? "vypravení" : "doručení");
  run.Errors << person.Line() + ": " + what + failure.Reason;
  if (failure.Asks && AskYesNo(QString(WorksOnApplications() ? "Pro uchazeče " : "Pro studenta ") + person.Name() +
                               " " + what + ". Přejete si akci přerušit? " + failure.Reason))
    throw Abort();
}

void DispatchDocumentsOf(const Addressee& person, BulkDispatchRun& run) {
  bool accounted = false;  // he has got a document or a line of the report
  for (const QString& code : person.FileElsewhere ? QStringList() : run.Codes) {
    try {
      if (code == run.Codes.first()) RequireAll(person, run);
      accounted = DispatchType({ person, code, run }) || accounted;
      continue;
    } catch (const Skipped& skipped) {
      run.Errors << person.Line() + ": " + skipped.Reason;
    } catch (const Failure& failure) {
      Report(failure, person, run);
    } catch (const DbError& error) {
      if (!MainSession().Connected()) throw;
      Report({ "\r\nERROR: " + error.Text }, person, run);
    }
    accounted = true;
    break;  // what was to go with it stays, too
  }
  if (accounted) return;
  const bool hasRow = std::ranges::any_of(run.Codes, [&](const QString& code) {
    return !Value("select 1 from DORUCOVANI where " + OfPersonAndType() +
                      (person.FileElsewhere ? "" : " and DATUMODESLANI is not null"),
                  { { "IDENT", person.Ident }, { "KIND", code } })
                .isNull();
  });
  run.WithoutDocument << person.Line() + (!hasRow ? ": neexistuje odpovídající typ dokumentu k vypravení"
                                          : person.FileElsewhere
                                              ? ": spis uchazeče je uzavřený, nelze vypravit"
                                              : ": písemnost tohoto typu byla již předána do SPSL k vypravení");
}
