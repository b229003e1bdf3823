// Reserves reference numbers for documents that do not exist yet: each gets an empty delivery row with its number.
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/documents/bulk/bulk_document_actions.h"
#include "domain/documents/bulk/document_list_walk.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/delivery_record_creation.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/import/document_import_dialog.h"
#include "domain/documents/output/external_generator.h"
#include "shell/message_window.h"

namespace {
// The state of one run for one document type. ReserveFor is called for a person at a time and adds
// to Done and Failures; for a list, AskAboutReserved fills Reserved beforehand.
struct Reservation {
  QString Code;
  // Numbers for each person; it has effect only when the type is repeatable.
  int Count = 1;
  int Done = 0;  // persons who got a number
  QStringList Failures = {};
  QSet<QString> Reserved = {};  // persons who keep the number that they have

  bool Repeatable() const { return IsMultiKodAllowed(AgendaLetter(), Code); }
  bool Exists(const Addressee& person) const;
  void AskAboutReserved(Dataset& list);
  void ReserveFor(const Addressee& person);
};
}  // namespace

// A cancelled row, one with a STAV or one of a former procedure does not count, so it does not
// block a new number.
bool Reservation::Exists(const Addressee& person) const {
  return !Value("select 1 from DORUCOVANI d where " + QString(AgendaLetter()) +
                    "IDENT = :IDENT and TYPSOUBORU = :KIND and STORNO = 'N' and STAV is null and not " +
                    OfFormerProcedure("d"),
                { { "IDENT", person.Ident }, { "KIND", Code } })
              .isNull();
}

// A list is taken again for those who are new in it. The letters of the others may be printed with their numbers, and
// come from a file into the row of the newest one. An older number belongs to a letter that left on paper.
void Reservation::AskAboutReserved(Dataset& list) {
  // For other types ReserveFor itself turns down a person who has the document.
  if (!Repeatable()) return;
  const QString ident = AgendaLetter() + QString("IDENT");
  const QStringList keys = ListFieldValues(list, ident);
  // Finds numbers reserved within the last month whose document was neither sent nor stored. The
  // left join keeps the rows that have no DOCY record at all.
  for (Dataset& row : Rows(QString(R"(
         select distinct d.%1 IDENT from DORUCOVANI d left join DOCY y on y.DOCID = d.DOCYID
          where d.TYPSOUBORU = :KIND and d.DATUMREZCJ > add_months(sysdate, -1) and d.DATUMODESLANI is null and d.ULOZISTEID is null
            and y.DOCUMENT is null and d.%1 is not null and %2)")
                               .arg(ident, NotCancelled("d")),
                           { { "KIND", Code } }))
    Reserved << row["IDENT"].Text();
  // The query covers everyone in the table, so this narrows it to the list before the persons are
  // counted in the question.
  Reserved.intersect(QSet<QString>(keys.begin(), keys.end()));
  // Yes empties the set, and everyone gets another number. No leaves it, and ReserveFor passes
  // over those persons.
  if (!Reserved.isEmpty() && AskYesNo("Počet osob, které už mají číslo jednací rezervované a písemnost ještě ne: " +
                                          QString::number(Reserved.size()) + "\r\nMá se rezervovat další i jim",
                                      true))
    Reserved.clear();
}

// The persons left out here get no line in Failures, so a run may end with neither a number nor a
// failure.
void Reservation::ReserveFor(const Addressee& person) {
  if (person.FileElsewhere || person.Person.isEmpty() || Reserved.contains(person.Ident)) return;
  const bool repeatable = Repeatable();
  if (!repeatable && Exists(person)) return Failures.append(person.Line() + " : písemnost již existuje");
  // In the agenda of applications, ROZHD gives SendByMail "N" for a person who was not admitted
  // and "A" for one who was. ROZHOD gives "N" for everybody.
  const bool byAdmission = WorksOnApplications() && (Code == "ROZHD" || Code == "ROZH2");
  const DeliveryRequest request{ .RecordPrefix = AgendaLetter(),
                                 .RecordKey = person.Ident,
                                 .PersonKey = person.Person,
                                 .WebId = person.WebId,
                                 .DocumentType = Code,
                                 .SendByMail = Code == "ROZHOD" || (byAdmission && !person.Admitted()) ? "N" : "A",
                                 .OnlyOne = !repeatable,
                                 .KeepReservationTime = true };
  // The first failure ends the work for this person. If the second of three numbers fails, the
  // person is counted in Done and has a failure line too.
  for (int number = 0; number < (repeatable ? Count : 1); ++number) {
    DeliveryRecord record;
    if (!CreateDeliveryRecord(request, record)) return Failures.append(person.Line() + " : " + record.ErrorText);
    // Adds 1 for the first number only, as Done counts persons.
    Done += number == 0;
  }
}

// The button's Hint holds the code and the count, as in "ROZH~3". A missing, zero or negative
// count becomes 1.
static void ReserveForOne(const TControl& button) {
  Reservation reservation{ button.Hint.section('~', 0, 0), std::max(button.Hint.section('~', 1, 1).toInt(), 1) };
  // In the agenda of applications a positive Tag is the key of the person; otherwise the current
  // row of the list decides.
  const bool named = WorksOnApplications() && button.Tag > 0;
  const Addressee person = ReadAddressee(named ? QString::number(button.Tag) : CurrentListKey(*DocumentActionList));
  // An existing document is reported here, before ReserveFor would put it among the failures, and
  // the user must agree to get one number instead of several.
  if (!reservation.Repeatable()) {
    if (reservation.Exists(person)) {
      ShowMsg("Rezervace čísla jednacího není možná, písemnost nemá povoleno vicenáslné vložení");
      return;
    }
    if (reservation.Count > 1 &&
        !AskYesNo("Písemnost nemá povoleno požadované vícenasobné vložení (" + QString::number(reservation.Count) +
                  "x), přejete si pokračovat v rezervaci aspoň jednoho čísla?"))
      return;
    reservation.Count = 1;
  }
  reservation.ReserveFor(person);
  // No walk took place, so the end is the default one, neither stopped nor with faults.
  ShowWalkReport(
      { .FailuresTitle = "Nepovedlo se vygenerovat ČJ",
        .Failures = reservation.Failures,
        .Done =
            reservation.Done == 0
                ? "Nebylo vygenerované nové ČJ pro danou písemnost. Pravděpodobně není povoleno její opakované založení."
            : reservation.Count > 1 ? "Generování čísel jednacích ukončeno"
                                    : "Generování čísla jednacího ukončeno" },
      {});
}

// A button reserves for one person, a menu item for the whole list. The button has to be handled
// first, because ClickedDocumentItem gives null for it.
void TMenuActions::HromadnaRezervaceCJ(TComponent* sender) {
  if (!DocumentActionList || DocumentActionList->Empty()) return;
  if (const auto* button = dynamic_cast<TControl*>(sender)) return ReserveForOne(*button);
  const TMenuItem* item = ClickedDocumentItem(sender);
  if (!item || !MayRunOver(*DocumentActionList, "Hromadná rezervace čísel jednacích", 100)) return;
  IsSpslActive(CurrentFaculty, true);
  const ImportEnd chosen = ShowDocumentImport({ .Mode = ImportMode::Reservation, .Code = item->Hint });
  if (chosen.Code.isEmpty()) return;
  // The code comes from the dialog and not from the menu item, which only proposes it.
  Reservation reservation{ chosen.Code, std::max(chosen.Count, 1) };
  reservation.AskAboutReserved(*DocumentActionList);
  const DocumentWalkEnd end = WalkDocumentList(*DocumentActionList, { "Hromadná rezervace čísel jednacích" },
                                               [&](const Addressee& person) { reservation.ReserveFor(person); });
  const QString none = "Nebylo vygenerované žádné nové ČJ";
  // With no number reserved, the title says so above the failures; without failures the same
  // sentence is the whole report.
  ShowWalkReport({ .FailuresTitle = (reservation.Done ? "" : none + "\r\n\r\n") + "Seznam neúspěšných generování ČJ :",
                   .Failures = reservation.Failures,
                   .Done = reservation.Done ? "Generování čísel jednacích ukončeno" : none },
                 end);
}
