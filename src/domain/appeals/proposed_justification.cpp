/*
 * Proposes the text that justifies a decision on an appeal and recognises a text that still waits
 * to be completed. ProposeJustification first asks UnusualText for a fixed text; without one it
 * builds an opening sentence and adds the texts of the chosen reasons.
 * ProposeCompleteJustification gives the whole wording through BuildCompleteJustification, from
 * the facts that CaseOf collects. The proposals carry marks such as "……" and "!!!", and
 * IsUnfinishedJustification looks for the same marks, so a change of wording on one side must be
 * repeated on the other.
 */
#include "domain/appeals/proposed_justification.h"

#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/appeals/appeal_reason_texts.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/prints/appeal_wording.h"
#include "domain/rules/admission_result_codes.h"
#include "platform/data/dataset.h"
#include "shell/program_variant.h"

static const QString kTooFewPoints = "potřebný minimální počet bodů nutný pro přijetí.";
static const QString kAskLawyer = "kontaktujte právníka";
// Contains the words of kAskLawyer, so the one test for those words finds both texts.
static const QString kWriteItself = "Rozhodnutí je nutné napsat individuálně, kontaktujte právníka.";

static AppealCase CaseOf(Dataset& appeal, Dataset& application) {
  // The contested reference is UCJROZHDEK, or UCJ when that is empty. OwnText takes the old value
  // of UIODUVOD, so what is being typed in the current edit does not count.
  return { .Unauthorised = appeal["UPIRNEOPR"].AsFlag(),
           .Late = appeal["UPIROPOZD"].AsFlag(),
           .NoGrounds = appeal["UPIRCHYBI"].AsFlag(),
           .Granted = appeal["UPVYSLEDEK"].AsFlag(),
           .Woman = application["UPOHL"].AsLetter() == '2',
           .Faculty = application["UFAK"].Text(),
           .ContestedReference =
               CutAtSecondDash(DefaultIfEmpty(application["UCJROZHDEK"].Text(), application["UCJ"].Text())),
           .ContestedDate = DateToText(application["UDROZH"].AsDay()),
           .OwnText = appeal["UIODUVOD"].OldValue().toString() };
}

static PartyGenders GendersOf(Dataset& appeal, Dataset& application) {
  const AppealCase facts = CaseOf(appeal, application);
  const DecisionSignatory officers = GetDecisionSignatory(facts);
  const auto letter = [](bool woman) { return QChar(woman ? '2' : '1'); };
  // The dean's gender comes either from the officers found for this case or from the faculty, as
  // the program variant says; the rector's always comes from the former.
  return { .Dean = Variant().Appeals.DeanOfDecisionDay ? letter(officers.DeanWoman) : GetDeanGender(facts.Faculty),
           .Head = letter(officers.RectorWoman),
           .Applicant = letter(facts.Woman) };
}

// Nothing for an appeal that was rejected on its merits.
static QString UnusualText(Dataset& appeal, Dataset& application) {
  const bool lawyer = Variant().Appeals.LawyerWritesUnusual;
  // The order is a ranking, and the first flag that is set decides. An appeal marked both late and
  // granted gets the text for a late one.
  if (application["UVPRDOPLNOVACI"].AsFlag()) return "!!! Přijat v doplňovacím řízení !!!";
  if (appeal["UPIRNENI"].AsFlag()) return "!!! Nejedná se o odvolání !!!";
  if (appeal["UPIRNEOPR"].AsFlag())
    return "Proti napadenému rozhodnutí podal … jméno, příjmení, bytem, (DOPLNIT ÚDAJE O OSOBĚ ODLIŠNÉ OD UCHAZEČE) … (dále jen „odvolatel”) v zákonné lhůtě odvolání.";
  if (appeal["UPZPETVZETI"].AsFlag()) return lawyer ? kAskLawyer : "!!! Zastaveno - zpětvzetí !!!";
  if (appeal["UPMAVADY"].AsFlag()) return "!!! Zastaveno - neodstraněné vady nebo chybí podpis !!!";
  if (appeal["UPZRUSENOVPR"].AsFlag()) return lawyer ? kWriteItself : "!!! Zrušeno rozhodnutí děkana !!!";
  if (appeal["UPIROPOZD"].AsFlag())
    return "Ze spisu vyplývá, že napadené rozhodnutí bylo uchazeči doručeno dne ……, a proto lhůta pro podání odvolání uplynula dne …….\r\n"
           "<B><I>Pro případ odvolání poslaného poštou:</I></B>\r\n"
           "Ze spisu dále vyplývá, že odvolání bylo doručeno na fakultu prostřednictvím držitele poštovní licence, přičemž podáno k přepravě bylo dne ……….\r\n"
           "<B><I>Pro případ odvolání podaného osobně:</I></B>\r\n"
           "Ze spisu dále vyplývá, že odvolání bylo na fakultu doručeno osobně dne …….";
  if (appeal["UPVYSLEDEK"].AsFlag())
    return lawyer ? kWriteItself
                  : "ve kterém uvádí …….\r" + kAppealTextMarker +
                        "\rV souladu s tímto ustanovením fakulta stanovila a zveřejnila další podmínky přijetí, ….";
  return {};
}

bool IsUnfinishedJustification(const AppealCase& appeal) {
  QString text = appeal.OwnText;
  // The marker belongs to the proposed text of a granted appeal and must not by itself make it
  // look unfinished.
  if (appeal.Granted) text.remove(kAppealTextMarker);
  // The sentence about too few points fits just these appeals; in others it is a remnant of an
  // earlier proposal.
  const bool rejectedOnMerits = !appeal.Granted && !appeal.Late && !appeal.Unauthorised;
  const auto holds = [&](const QString& part) { return text.contains(part); };
  // The last test catches a text that contradicts the result: a granted appeal must not say "není
  // důvodné", and one not granted must not say "je důvodné".
  return holds("……") || holds(", ….") || holds("!!!") || holds("(DOPLNIT ") || holds(kAskLawyer) ||
         (!rejectedOnMerits && holds(kTooFewPoints)) ||
         holds(appeal.Granted ? ", že odvolání není důvodné" : ", že odvolání je důvodné");
}

ProposedJustification ProposeJustification(Dataset& appeal, Dataset& application, Dataset& reasons, bool more) {
  // An unusual text is offered once. When more is asked for, the result is empty, so it is not
  // added a second time.
  if (const QString text = UnusualText(appeal, application); !text.isEmpty())
    return { more ? QStringList() : QStringList(text) };
  const PartyGenders genders = GendersOf(appeal, application);
  ProposedJustification proposed;
  // Who has passed was refused for his documents, and others did not come or failed another condition than the points.
  // It is to be written.
  const QString result = application["UVPR"].Text();
  const bool forAnotherReason = IsAdmittingResult(result) || QStringList{ "21", "31", "32", "91" }.contains(result);
  if (!more) {
    // The opening belongs to the first proposal alone. The result "31" gives "……." to be filled
    // in, while a result outside the list that does not admit gives the sentence about points,
    // with the ending for the applicant's gender.
    proposed.Paragraphs << "neboť ze spisu vyplývá, že " +
                               (forAnotherReason ? "……."
                                                 : "nezískal" + DeclinePersonWord({ .Gender = genders.Applicant }) +
                                                       " " + kTooFewPoints);
  }
  if (appeal["UPIRCHYBI"].AsFlag()) return proposed;  // new appeals do not have it filled
  for (int row = 0; row < reasons.Count(); ++row) {
    const Dataset::RowScope scope(reasons, row);
    // When adding to an existing text, reasons already marked as used are passed over; a first
    // proposal takes them again.
    if (more && reasons["UPDPOUZITO"].AsFlag()) continue;
    proposed.UsesReasons = true;
    proposed.Paragraphs << ExpandAppealReasonText(reasons["KOD"].Text(), genders);
  }
  // A reason may expand to nothing. Its empty paragraph is dropped here, yet UsesReasons stays
  // true.
  proposed.Paragraphs.removeAll({});
  return proposed;
}

QStringList ProposeCompleteJustification(Dataset& appeal, Dataset& application) {
  // Withdrawal is tested before the result, as in UnusualText, so a withdrawn appeal that is also
  // marked granted gets kAskLawyer. Late and unauthorised appeals go on to the built wording.
  if (Variant().Appeals.LawyerWritesUnusual) {
    if (appeal["UPZPETVZETI"].AsFlag()) return { kAskLawyer };
    if (appeal["UPVYSLEDEK"].AsFlag() || appeal["UPZRUSENOVPR"].AsFlag()) return { kWriteItself };
  }
  return BuildCompleteJustification(CaseOf(appeal, application));
}
