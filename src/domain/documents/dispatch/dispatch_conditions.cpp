/*
 * Answers, mostly from the database, whether a document may leave and by which rules.
 * ObstacleToDispatch is the main path: it reads the row anew, goes through its checks in order and
 * returns the first reason as a text for the user. The other functions are smaller questions that
 * a dispatch asks on its way. Nothing is remembered between calls, so an answer holds only for the
 * moment. One of the questions also writes: DecisionMatchesAdmission sets POSLATMAIL when the
 * decision fits.
 */
#include "domain/documents/dispatch/dispatch_conditions.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/appeals/appeal_record.h"
#include "domain/appeals/appeal_rules.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/code_list_texts.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/documents/dispatch/dispatch_ways.h"
#include "domain/documents/dispatch/outdated_letters.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "domain/letters/dispatcher/letter_conditions.h"
#include "platform/house.h"
#include "shell/organisation_settings.h"

// A decision from a file does not say what it decides. The annulment of the dean's is always written by hand.
static bool RefusesAppeal(const OutgoingDocument& decision) {
  // The mark on the document itself goes first, and there everything but A is a refusal. Without a
  // mark the result of the valid appeal decides, and where there is no such appeal the document
  // doesn't count as a refusal.
  if (!decision.Positive.isEmpty()) return decision.Positive != "A";
  QueryRows appeal = ValidAppeal(decision.To.Ident);
  return !appeal.Empty() && ResultOfAppeal(appeal) == "N";
}

bool DecisionMatchesAdmission(const QString& application, int deliveryId) {
  if (!WorksOnApplications() || application.isEmpty() || !AtUniversity()) return true;
  QueryRows row = Rows(R"(
      select TYPSOUBORU, KLADNEROZH from DORUCOVANI
       where ID = :ID and DATUMODESLANI is null and nvl(STAV, '-') <> 'S' and STORNO = 'N')",
                       { { "ID", deliveryId } });
  if (!IsAdmissionDecision(row["TYPSOUBORU"].Text())) return true;
  const Addressee to = ReadAddressee(application);
  const bool admitted = to.Admitted();
  // An unmarked ROZH passes. A later type fails only if the applicant isn't admitted and
  // PodkladyDodany answers true; for an archived applicant it is held to this in program O only.
  if (row["KLADNEROZH"].IsNull()) {  // the later decisions, which admit whom their result admits
    const bool later = row["TYPSOUBORU"].Text() != "ROZH" && (!to.Archived || RunningProgram == 'O');
    return !later || admitted || !PodkladyDodany(to.Admission);
  }
  // With a positive mark and an applicant who isn't admitted the answer is false and the row stays
  // untouched. POSLATMAIL is written only behind this test.
  if (admitted != row["KLADNEROZH"].AsFlag()) return false;
  UpdateDelivery(deliveryId, admitted ? "POSLATMAIL = 'A'" : "POSLATMAIL = 'N'");
  return true;
}

bool ApplicantPodkladyDodany(const QString& application, bool* hasSupplementaryResult) {
  QueryRows row =
      Rows("select UFAK, UVPR, UVPRDOPLNOVACI, UDVPRDOPLNOVACI, UVPRPREZKUM, UPRIJAT from PRIHLASKA where UIDENT = :ID",
           { { "ID", application } });
  // The date alone is not enough: a result of X counts as none. The caller may pass no pointer.
  if (hasSupplementaryResult)
    *hasSupplementaryResult = !row["UDVPRDOPLNOVACI"].IsNull() && row["UVPRDOPLNOVACI"].Text() != "X";
  return DocumentsMissingAfterDeadline({ row["UFAK"].Text(), row["UVPR"].Text(), row["UVPRDOPLNOVACI"].Text(),
                                         row["UVPRPREZKUM"].Text(), row["UPRIJAT"].Text(), application });
}

bool KeepsSpslFile(const QString& ident) {
  if (!IsSpslActive()) return false;
  const Addressee to = ReadAddressee(ident);
  return to.OwnScheme || to.FileRequirement() > 0;
}

bool HasLegalForceDocument(const QString& codes) {
  return std::ranges::any_of(DocumentCodes(codes), [](const QString& code) {
    return !GetCodeListColumn("TPISEMNOSTI", code, "PRAVNIMOC").isEmpty();
  });
}

bool IsSignedInRecordsService(const QString& documentType) {
  return QStringList{ "ROZHOD", "ROZHO2", "VYZVOP" }.contains(documentType);
}

// VYZVOP shows the difference: through the web it must be signed beforehand, into a data box it
// needn't be. Ways other than these two ask for no signature here.
bool MustBeSigned(const QString& documentType, int type) {
  return type == way::kWeb ? documentType == "VYZVOP"
                           : type == way::kDataBox && !IsSignedInRecordsService(documentType);
}

// Its cancellation was interrupted behind the notice. Calls are asked by their own state.
static bool AnnulsValidDocument(const OutgoingDocument& notice) {
  // The notice keeps the ID of the annulled document as text in POZNAMKA, hence the to_char. The
  // identical person is required too, so that a number in the note can't hit a document of someone
  // else.
  return !Value(QString(R"(
            select 1 from DORUCOVANI n join DORUCOVANI d on to_char(d.ID) = n.POZNAMKA and d.%1IDENT = n.%1IDENT
             where n.ID = :ID and not exists (select 1 from STUD2VYZVA where SVIDDORUCSTORNO = n.ID) and %2)")
                    .arg(AgendaLetter(), NotCancelled("d")),
                { { "ID", notice.Id } })
              .isNull();
}

QString ObstacleToDispatch(int deliveryId) {
  const OutgoingDocument document = ReadOutgoingDocument(deliveryId);
  if (document.Dispatched) return "Písemnost mezitím odeslal někdo jiný.";
  if (IsCancelled(deliveryId)) return "Písemnost je stornována, nelze ji odeslat.";
  // A null state must count as valid, which is why nvl replaces it before the comparison with S.
  const bool restored =
      document.Type == "STORNO" &&
      !Value("select 1 from STUD2VYZVA where SVSIDENT = :STUDY and SVIDDORUCSTORNO = :ID and nvl(SVSTAV, '-') <> 'S'",
             { { "STUDY", document.To.Ident }, { "ID", deliveryId } })
           .isNull();
  if (restored) return "Výzva byla obnovena, její storno nelze odeslat.";
  if (document.Type == "STORNO" && AnnulsValidDocument(document))
    return "Písemnost, jejíž storno se oznamuje, je stále platná. Storno nelze odeslat.";
  // An aggregate returns a row even when nothing matches, so a null maximum means that no valid
  // ROZHOD has been sent yet.
  const bool correctsNothing = document.Type == "ROZHO2" &&
                               Value(
                                   "select max(ID) from DORUCOVANI d where d.UIDENT = :ID and d.TYPSOUBORU = 'ROZHOD'"
                                   " and d.DATUMODESLANI is not null and " +
                                       NotCancelled("d"),
                                   { { "ID", document.To.Ident } })
                                   .isNull();
  if (correctsNothing) return "Rozhodnutí o odvolání, které písemnost opravuje, ještě nebylo odesláno.";
  // A repeated dispatch skips this block and the next one; it is still held to the checks before
  // and behind them.
  if (document.Type == "ROZHOD" && !document.Repeats()) {
    QueryRows appeal = ValidAppeal(document.To.Ident);
    const QString ended = appeal.Empty() ? QString() : WhyAppealHasEnded(appeal);
    if (!ended.isEmpty()) return ended + ", rozhodnutí nelze odeslat.";
    // What was written elsewhere does not say what it decides, and nobody would admit whose appeal it grants.
    if (!appeal.Empty() && appeal["UPDVYSLEDEK"].IsNull() && document.Positive.isEmpty())
      return "Odvolání nemá zadané datum rozhodnutí. Nejprve doplňte jeho výsledek.";
    if (const QString why = WhyPerhapsNotLate(document.To.Ident); !why.isEmpty()) return why;
  }
  if (document.Type == "ROZHOD" && !document.Repeats() && RefusesAppeal(document)) {
    // The last day itself still belongs to the appellant. If it is the 10th, a refusal is held
    // back through the 10th and may leave on the 11th.
    const auto& [last, may, might] = TimeOfAppellant(document.To.Ident);
    if (last.isValid() && last >= Clock().date())
      return "Odvolatel " + may + " do " + DateToText(last) + ", teprve potom lze zamítavé rozhodnutí odeslat.";
    // The time when the document was made goes into the question, since the answer depends on what
    // held then.
    const QVariant made = Value("select KDY from DORUCOVANI where ID = :ID", { { "ID", deliveryId } });
    QueryRows appeal = ValidAppeal(document.To.Ident);
    const QString nothing = appeal.Empty() ? QString() : WhyNothingIsContested(appeal, made.toDateTime());
    if (!nothing.isEmpty()) return nothing + ". Má-li být přesto zamítnuto, vygenerujte písemnost znovu.";
  }
  // This comparison stands last, so that the more precise reasons above reach the user first.
  const QString changed = WhyOutdated(document);
  if (changed.isEmpty()) return {};
  // Who makes these anew means them, whatever the student has passed.
  const bool mayBeOver = document.Type == "VYZVY" || document.Type == "ROZUKS";
  return "Písemnost už neodpovídá skutečnosti: " + changed +
         (mayBeOver ? ". Pokud už nemá platit, stornujte ji, jinak ji vygenerujte znovu." : ". Vygenerujte ji znovu.");
}
