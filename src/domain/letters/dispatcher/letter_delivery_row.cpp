// The delivery row that a letter fills, its reference number, and its way into the records service.
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/applicants/file_verification.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/delivery/stored_documents.h"
#include "domain/letters/dispatcher/letter_run.h"
#include "domain/requests/review_request_rules.h"
#include "domain/services/records_service/document_registration.h"
#include "platform/files/file_bytes.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"

static QChar Agenda() { return WorksOnApplications() ? 'U' : 'S'; }

// %1 is the person's column, %2 that of the request.
static QString ForAgenda(const QString& sql) {
  return sql.arg(Agenda() + QString("IDENT"), Agenda() == 'U' ? "ID_ZADOSTI" : "ID_SPREZKUMY");
}

static QVariant Key(const QString& text) { return text.toInt() ? QVariant(text.toInt()) : QVariant(); }

static int FileRequirement(const LetterPerson& person) {
  return IsSpisRequired({ person["DRUH"], person["SKR"].toInt(), person["IDENT"] });
}

// One that answered another request bars nothing, nor does the end of a study that was followed by a new procedure.
bool MayCreateAgain(const Letter& letter) {
  if (IsMultiKodAllowed(Agenda(), letter.Code)) return true;
  const LetterCode& code = letter.Run.Code;
  const QVariant request = code.Has(kOncePerRequest | kOncePerReview) ? Key(letter.RequestId) : QVariant();
  const bool anyType = code.Has(kOncePerReview) && !request.isNull();
  return Value(ForAgenda(R"(
                 select 1 from DORUCOVANI d
                  where %1 = :IDENT and DATUMODESLANI is not null and TYPSOUBORU = nvl(:CODE, TYPSOUBORU)
                    and (:REQUEST is null or %2 = :REQUEST) and not )") +
                   OfFormerProcedure("d") + " and " + NotCancelled("d") + " and " + BarsOtherAnswer("d"),
               { { "IDENT", letter.Ident }, { "CODE", anyType ? QString() : letter.Code }, { "REQUEST", request } })
      .isNull();
}

static void Register(Letter& letter) {
  const RegisteredDocument registered = RegisterDocumentInSpsl(
      { .DocumentType = letter.Code,
        .Name = Agenda() + letter.Ident + " - " + letter.Run.Code.Word + ": " + GetCodeName("TPISEMNOSTI", letter.Code),
        .Ident = letter.Ident,
        .WebId = letter.Person["WEBID"],
        .DeliveryId = letter.RowId });
  if (registered.ReferenceNumber.isEmpty()) {
    const QString why = "- " + registered.ErrorText;
    const QString message = "Nepodařilo se vygenerovat písemnost pro studenta/uchazeče \r\n\r\n" + letter.Label() + why;
    if (registered.LineFailed) throw Error(message);
    throw LetterRefused{ why, message };
  }
  Change("update DORUCOVANI set CJ = :CJ, PID = nvl(:PID, PID) where ID = :ID",
         { { "CJ", registered.ReferenceNumber }, { "PID", registered.Pid }, { "ID", letter.RowId } });
  letter.ReferenceNumber = registered.ReferenceNumber;
}

// The letter (d) on another scholarship; one on anything else is on none. A merit scholarship that is granted month by
// month has a row for each, and one decision in an academic year.
static QString IsOnOtherScholarship(const Letter& letter) {
  if (IsDoctoralDecision(letter.Code))
    return QString("exists (select 1 from DP_ROZHODNUTI where ID_ROZHODNUTI = d.ID and ID <> %1)")
        .arg(letter.RecordId.toInt());
  return QString(R"(
    exists (select 1
              from STIP t
              join (select SIDENT, TYPSTIP, CASTKA, ROKMES, IDROZH from STIP
                    union all select SIDENT, TYPSTIP, CASTKA, ROKMES, IDROZH from STIPARCH) o on o.SIDENT = t.SIDENT
             where t.STIPID = %1 and o.IDROZH = d.ID
               and (o.TYPSTIP <> t.TYPSTIP or o.CASTKA <> t.CASTKA
                    or trunc((to_number(o.ROKMES) - 9) / 100) <> trunc((to_number(t.ROKMES) - 9) / 100))))")
      .arg(letter.RecordId.toInt());
}

// The letter about another request, fee or scholarship of the same person is never replaced, nor is a record of another
// day or a file that somebody has uploaded, unless it took the place of the letter itself. A reference number that was
// reserved for the letter is taken.
void FindLetterDeliveryRow(Letter& letter) {
  // A number that was reserved months ago and never got a file belongs to a letter on paper.
  QString changeable = OwnDocuments("d") + " and " + NotCancelled("d") + " and not " + OfFormerProcedure("d") +
                       " and not " + IsOnOtherScholarship(letter) + R"(
    and (nvl(DATUMREZCJ, sysdate) > add_months(sysdate, -3)
         or exists (select 1 from DOCY where DOCID = d.DOCYID and DOCUMENT is not null)))";
  if (letter.Run.Code.Has(kRecord)) changeable += " and (DOCYID is null or trunc(KDY) = trunc(sysdate))";
  QueryRows row = Rows(ForAgenda(R"(
    select ID, CJ from DORUCOVANI d
     where %1 = :IDENT and upper(TYPSOUBORU) = :CODE and DATUMODESLANI is null and ULOZISTEID is null
       and (:REQUEST is null or %2 is null or %2 = :REQUEST) and (:FEE is null or POPLATEKID is null or POPLATEKID = :FEE)
       and (POZNAMKA = :NOTE or %2 = :REQUEST or (:NOTE is null and (IMPORTFILENAME is null or not )" +
                                 CameAsFile("d") + R"())
            or (:TYPED = 1 and POZNAMKA is not null)
            or (POZNAMKA is null and DATUMREZCJ is not null
                and not exists (select 1 from DOCY where DOCID = d.DOCYID and DOCUMENT is not null)))
       and )" + changeable + R"(
     order by %2 nulls last, POPLATEKID nulls last, POZNAMKA nulls last, ID desc)"),
                       { { "IDENT", letter.Ident },
                         { "CODE", letter.Code },
                         { "REQUEST", Key(letter.RequestId) },
                         { "FEE", Key(letter.FeeId) },
                         { "NOTE", letter.Note },
                         { "TYPED", int(letter.Run.Code.Typed != nullptr) } });
  letter.RowId = row["ID"].AsInt();
  letter.Numbered =
      letter.Run.Code.Has(kRegistered) && IsSpslActive(letter.Person["FAK"]) && FileRequirement(letter.Person) > 0;
  if (!letter.Numbered) return;
  letter.ReferenceNumber = row["CJ"].Text();
  if (!letter.ReferenceNumber.isEmpty()) return;
  if (letter.Options.Action == LetterAction::WordProcessor)
    letter.ReferenceNumber = "  ";
  else if (letter.RowId)
    Register(letter);
  else
    letter.ReferenceNumber = letter.Run.Preview() ? "Bude generováno SPSL" : "Proveďte přegenerování písemnosti";
}

// Of what a person gets several times, a file may be about another matter, but a decision on a merit scholarship is one
// a year. An old file does not wait: it is a scan. That on a doctoral scholarship may have been put in as another type.
bool WaitsAsFile(const Letter& letter) {
  const QString onDoctoral = "exists (select 1 from DP_ROZHODNUTI r where r.ID_ROZHODNUTI = d.ID and r.ID = :DECISION)";
  const bool once = (letter.RecordId.isEmpty() || letter.Code == "ROZS04") && !letter.Run.Code.Has(kRecord);
  return !Value(ForAgenda(R"(
                  select 1 from DORUCOVANI d
                   where %1 = :IDENT and DATUMODESLANI is null
                     and (upper(TYPSOUBORU) = :CODE
                          and (ID = :ROW or :ONCE = 1 and KDY > add_months(sysdate, -3) and not )" +
                          IsOnOtherScholarship(letter) + ") or " + onDoctoral + R"()
                     and (:REQUEST is null or %2 is null or %2 = :REQUEST)
                     and (:FEE is null or POPLATEKID is null or POPLATEKID = :FEE) and )" +
                          CameAsFile("d") + " and " + NotCancelled("d")),
                { { "IDENT", letter.Ident },
                  { "CODE", letter.Code },
                  { "ROW", letter.RowId },
                  { "ONCE", int(once) },
                  { "DECISION", IsDoctoralDecision(letter.Code) ? Key(letter.RecordId) : QVariant() },
                  { "REQUEST", Key(letter.RequestId) },
                  { "FEE", Key(letter.FeeId) } })
              .isNull();
}

// What the letter tells the person about his request. The dispatch holds it against the request's result.
static QString Verdict(const Letter& letter) {
  static const QStringList decisions{ "ROZHUP", "ROZHNT", "ROZHMO" };
  if (Agenda() == 'S' && letter.Run.Code.Has(kOncePerReview)) {
    return Value("select " + VerdictOn("z") + " from SPREZKUMY z where ID = :ID", { { "ID", Key(letter.RequestId) } })
        .toString();
  }
  if (Agenda() != 'U' || !decisions.contains(letter.Code)) return {};
  return Value("select decode(VYSLEDEKZ, 'S', 'A', 'Z', 'N') from UZADOSTI where ID = :ID",
               { { "ID", Key(letter.RequestId) } })
      .toString();
}

static void Save(Letter& letter, DeliveryToSave delivery) {
  const SignatureChoice& signature = letter.Options.Signature;
  delivery.Prefix = Agenda();
  delivery.PersonRow = &letter.Person.Row();
  delivery.DocType = letter.Code;
  delivery.RowId = letter.RowId;
  delivery.ForceNew = letter.RowId == 0;
  delivery.Note = letter.Note;
  if (letter.Run.Code.FromTemplate() && !letter.Numbered) delivery.Cj = letter.ReferenceNumber;
  delivery.FeeId = letter.FeeId;
  delivery.RequestId = letter.RequestId;
  delivery.PositiveDecision = Verdict(letter);
  delivery.SignRef = signature.RefPersonId;
  delivery.SignDek = signature.DeanCode;
  delivery.SignZas = signature.ViceDeanCode;
  delivery.SendMail = "A";
  delivery.Combined = "N";
  delivery.ShowErrors = false;
  const SavedDelivery saved = SaveDeliveryRecord(delivery);
  if (!saved) throw Error("Pro studenta/uchazeče " + letter.Label() + "se nepodařilo uložit PDF " + saved.ErrorText);
  letter.RowId = saved.RowId;
}

void SaveLetterDeliveryRow(Letter& letter, const LetterFiles& files) {
  if (files.AsTheyAre) {
    const auto insert = [&](const QString& file) {
      return file.isEmpty() ? 0 : InsertStoredDocument(letter.Code, LoadFile(file));
    };
    DbTransaction together;
    Save(letter, { .StoredDocyId = insert(files.Main) });
    LinkDeliveryDocument(letter.RowId, DocumentSlot::Second, insert(files.Second));
    together.Commit();
  } else {
    Save(letter, { .PdfFile = files.Main });
    if (!files.Second.isEmpty()) Save(letter, { .PdfFile = files.Second, .Slot = DocumentSlot::Second });
  }
  letter.Saved = !files.Main.isEmpty();
}

// The service numbers a row, so that one is made first. It goes again when the service refuses the person, as with a
// closed file; when the service has not answered, the next attempt takes it.
void NumberNewLetter(Letter& letter) {
  SaveLetterDeliveryRow(letter, {});
  const int made = letter.RowId;
  try {
    FindLetterDeliveryRow(letter);
  } catch (const LetterRefused&) {
    DeleteDeliveryRow(made);
    throw;
  }
}

void HandLetterToRecordsService(const Letter& letter) {
  if (!letter.Numbered) return;
  const QString application = Value(Agenda() == 'U' ? R"(
                                      select UCJ from PRIHLASKA where UIDENT = :ID
                                      union all select UCJ from AUCHA where UIDENT = :ID)"
                                                    : "select UCJ from PRIHLASKA where USIDENT = :ID",
                                    { { "ID", letter.Ident } })
                                  .toString();
  QString error;
  if (!SendDocumentFileToSpsl({ .Ident = letter.Ident,
                                .Surname = letter.Person["PRIJMENI"],
                                .FirstName = letter.Person["JMENO"],
                                .DeliveryId = letter.RowId,
                                .DocumentType = letter.Code,
                                .Description = GetCodeName("TPISEMNOSTI", letter.Code),
                                .ReferenceNumber = application },
                              error))
    throw RunBroken(error);
}

void RequirePersonFile(const LetterPerson& person) {
  if (!IsSpslActive(person["FAK"])) return;
  if (Agenda() == 'U') {
    if (FileRequirement(person) == 1 && !VerifyApplicantFileExists(person["IDENT"]))
      throw Error("Pro vybraného uchazeče se nepodařilo načíst spis ze SPSL. Akce bude přerušena.");
    return;
  }
  if (RunningProgram != 'S' || (SameCode(Settings().FacultyCodeG, person["FAK"]) && person["FINANCE"] == "11")) return;
  if (FileRequirement(person) > 0 && !OverZalozSpisStudenta(person["IDENT"]))
    throw Error("Pro vybraného studenta se nepodařilo načíst spis ze SPSL. Akce bude přerušena.");
}
