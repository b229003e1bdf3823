/*
 * Saves one application in three stages: Check asks, completes and may refuse; Store writes inside
 * one transaction; Tell shows messages, sends mail and refreshes the list once the edit has ended.
 * Run hands the first two to SaveRecord, and when that answers false goes to Refused instead of
 * Tell. Check leaves post_, common_ and newest_ behind for Store, so their order cannot be
 * swapped. Store sets key_, by which the later writes and Tell find the row. What the user is to
 * read afterwards gathers in messages_ during Check and waits there until the save has succeeded.
 */
#include "programs/applicant/record/application_save.h"

#include "common/feature_switches.h"
#include "common/forms/form_entries.h"
#include "common/sql/locked_row.h"
#include "common/text/text_functions.h"
#include "domain/agenda/list_way.h"
#include "domain/agenda/listed_person.h"
#include "domain/appeals/appeal_record.h"
#include "domain/applicants/appeal_request_result.h"
#include "domain/applicants/applicant_procedures.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/other_applications.h"
#include "domain/ceremonies/matriculation_dialog.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/attachments/attachment_approval.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/fees/admission_fee.h"
#include "domain/fees/fee_balance.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "domain/services/filing_office/document_takeover.h"
#include "domain/services/records_service/registration_numbers.h"
#include "domain/services/records_service/service_gate.h"
#include "domain/validation/applicant_input_checks.h"
#include "domain/validation/checked_item.h"
#include "platform/house.h"
#include "programs/applicant/admission/common_exam_parts.h"
#include "programs/applicant/admission/decision_checks.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/record/application_checks.h"
#include "programs/applicant/record/application_field_editors.h"
#include "programs/applicant/record/course_and_attachment_checks.h"
#include "programs/applicant/record/edited_application.h"
#include "programs/applicant/record/new_application.h"
#include "programs/applicant/record/new_application_followups.h"
#include "programs/applicant/record/payment_notice.h"
#include "programs/applicant/record/web_application_take_over.h"
#include "programs/applicant/tests/exam_sittings.h"
#include "programs/applicant/window/application_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/record_editor.h"
#include "shell/role_reach.h"

namespace {
// The three steps of SaveRecord for an application, and the values that they share.
class ApplicationSave : EditedApplication {
 public:
  void Run();

 private:
  // Before
  void Tidy();
  void DoplnBakalarskeStudium();
  void FillDependentColumns();
  void MarkDocuments();
  QStringList ChangedColumns() const;
  bool ConcernsStudy() const;
  void NoteWhatToTell();
  void NoteFormerPercentiles();
  void NoteOtherPrice();
  void NoteFeeOfCourse();
  void NoteMovedExamination();
  void ComputeResult();
  // This and the three that follow answer true when the save may go on, also when there was
  // nothing to ask, and false to stop it.
  bool ConfirmDayOfDispatched();
  bool ConfirmAdmissionOfDispatched();
  bool ConfirmResultOfFormerYear();
  bool Check();
  // Inside the transaction. What fails throws, and nothing of the save remains
  void StoreNew(QStringList& notes);
  void TakeRecognitionsLeftBehind() const;
  void TakeAttachmentsAlong() const;
  void TakeSharedAttachments(QStringList& notes) const;
  void StoreChange();
  void NotePublication();
  void RequireNoOther() const;
  void FollowAppeal() const;
  void Store(QStringList& notes);
  // Afterwards
  void Tell();
  void Refused();

  // With no application at all, max gives null and so 0, which can still be compared with a later
  // answer.
  int NewestOfPerson() const {
    return Value("select max(UIDENT) from PRIHLASKA where UOIDENT = :PERSON", { { "PERSON", Row["UOIDENT"].Value() } })
        .toInt();
  }
  // Used only for an application that is already stored, since a new one has no key in the row
  // before it is posted.
  Matriculated Applicant() const { return { Row["UIDENT"].AsInt(), Now("USKR") }; }

  TFUchazec& f_ = Window;
  // Belongs to the result that stands in Row: whoever changes UVPR must prepare it again, because
  // Store compares the two before posting.
  PreparedPost post_;
  // Optional because it can be built only at the end of the checks, when the changed columns are
  // known.
  std::optional<CommonPartsCopy> common_;
  bool losesMatriculation_ = false, isGraduate_ = false;
  ApplicationFee notice_ = ApplicationFee::None;
  QStringList messages_;      // each by itself, at the end
  // key_ stays 0 until PostApplication returns it.
  int key_ = 0, newest_ = 0;  // newest_: the person's last application when this new one was checked
  QString person_;
  bool listOutdated_ = false;
};
}  // namespace

// ---- before

void ApplicationSave::Tidy() {
  // Goes first, so that the tests for empty values and for changes further down see trimmed text.
  TrimDataSetFields(Row);
  if (Now("UMAIL").isEmpty() && Flag("UCHMAIL")) Row["UCHMAIL"].Set("N");
  for (TDBEdit* prefix : { &f_.EditUPredMobil, &f_.EditUPredTelefon, &f_.EditUPredTelefon2 }) {
    // 00420 becomes +420: the two zeros are dropped and the plus is put before the rest. A
    // read-only editor is passed over, and its field stays as it was.
    if (!prefix->ReadOnly() && prefix->Text().startsWith("00")) prefix->BoundField()->Set("+" + prefix->Text().mid(2));
  }
  for (TDBEdit* number : { &f_.EditUMobil, &f_.EditUTelefon, &f_.EditUTelefon2 }) {
    // 123 456 789 is stored as 123456789.
    if (!number->ReadOnly()) number->BoundField()->Set(RemoveSpaces(number->Text()));
  }
}

// Takes the bachelor study from the person's own studies. Only the first row is used, the one with
// the earliest SDSTAV, or with the lowest SIDENT among equals. When there is no such study, the
// columns keep what was entered.
void ApplicationSave::DoplnBakalarskeStudium() {
  QueryRows study = Rows(R"(
    select SSTUPR, SDSTAV, SSTAV from STUDIUM
     where SOIDENT = :PERSON and SDRUH = 'B' and SSTAV in ('A', 'S', 'O', 'D', 'R', 'U', 'V', 'B', 'P')
     order by SDSTAV, SIDENT)",
                         { { "PERSON", Row["UOIDENT"].Value() } });
  if (study.Empty()) return;
  Row["UABSSTUPR"].Set(study["SSTUPR"].Value());
  Row["UABSSTUPR_TEXT"].Clear();
  // In state A the year comes from SDSTAV, so 30 June 2023 gives 2023. In the other states it is
  // the year of the application itself.
  Row["UABSROK"].Set(study["SSTAV"].Text() == "A" ? study["SDSTAV"].AsDay().toString("yyyy") : Now("USKR"));
}

void ApplicationSave::FillDependentColumns() {
  if (Now("UDOPLNOVACI").isEmpty()) Row["UDOPLNOVACI"].Set("N");  // an import has put him there
  // The building follows from the room for each term, the last one included. Clearing the room
  // clears the building too, so the two cannot disagree.
  for (int term = 1; term <= kExamTerms; ++term) {
    const TermColumns columns = GetTermColumns(term);
    const QString room = Now(columns.Room);
    Row[columns.Building].Set(room.isEmpty() ? room : GetCodeListColumn("MISTN", room, "BUDOVA"));
  }
  if (Kind() != "R") Row["UKONECRIGO"].Clear();
  // A number that is already there is kept. One is looked up only for an application that came
  // from the web, and only where SPSL is not active.
  if (Now("UCJ").isEmpty() && !Now("UWEBID").isEmpty() && !IsSpslActiveApplicant())
    Row["UCJ"].Set(ReadFispodatCj(Now("USKR"), Now("UWEBID"), "W").Cj);
  StampApplication(Row);
}

// The field or school that he had before may have asked for more than he has supplied.
void ApplicationSave::MarkDocuments() {
  if (IsNew || Flag("UPODKLADY") || !Rules().uchPovPril) return;
  if (!Changed("UFID") && !Changed("USTATSS") && !Changed("UABSSTATVS")) return;
  // The mark is set only when nothing is missing under the new values. UPODKLADY itself is not
  // written here.
  if (MissingAttachments(Row).isEmpty()) Row["UPODKLADYPREPOCITAT"].Set("A");
}

// In a new row a filled column counts as changed, but one that holds N does not. In an existing
// row a change to N counts like any other.
QStringList ApplicationSave::ChangedColumns() const {
  QStringList columns;
  for (const Field* field : Row.Fields()) {
    if (Changed(field->Name) && !(IsNew && field->Text() == "N")) columns << field->Name;
  }
  return columns;
}

// The study has taken these over once, and is enrolled, taught and written to by them.
bool ApplicationSave::ConcernsStudy() const {
  static const QStringList taken{ "UMAIL",     "UMOBIL", "UTELEFON", "UTELEFON2", "UULICEP2",   "UCPORIP2",
                                  "UMESTOP2",  "UPSCP2", "UUCIT",    "UUCIT2",    "UOBORZAPIS", "USPEC",
                                  "UUJAKAADR", "UCZV",   "USTAV",    "UDSTAV",    "UROC" };
  // Compared without spaces, so that a phone number which Tidy has merely closed up is not taken
  // for a change.
  const auto moved = [this](const QString& column) {
    return RemoveSpaces(Now(column)) != RemoveSpaces(Before(column));
  };
  // Asks for the step to the value, not for the value: an application that was stopped earlier and
  // is saved again does not count.
  const auto became = [this](const QString& column, const QString& value) {
    return Changed(column) && Now(column) == value;
  };
  return Changed("UFID") || (Before("UPRIJAT") == "A" && !Flag("UPRIJAT")) || became("UZAPIS", "N") ||
         became("UZASTAVENEPRIJRIZ", "A") || std::ranges::any_of(taken, moved);
}

QString NothingChangesInStudy(const QString& study) {
  return "Uchazeč už byl převeden do studia (ID studia " + study +
         "), kde se tím nic nemění. Dejte o tom vědět studijnímu oddělení.";
}

// Called at the end of Check, when the result and the dependent columns are settled, and while the
// table still holds the row as it was.
void ApplicationSave::NoteWhatToTell() {
  const QVariantMap keys{ { "PERSON", Row["UOIDENT"].Value() },
                          { "FAK", Now("UFAK") },
                          { "SKR", Now("USKR") },
                          { "ID", Row["UIDENT"].AsInt() } };
  // Years are compared as text, which works for four digits: 2023 is before 2024. An empty OVZDPR
  // also sorts before R, so a graduate with no education entered is reported as well.
  if (!Now("UABSROK").isEmpty() && Now("UABSROK") < Now("USKR"))
    isGraduate_ = Value("select OVZDPR from OSOBA where OIDENT = :PERSON", keys).toString() < "R";
  // What follows compares with the values before the edit, and a new application has none.
  if (IsNew) return;
  NoteFormerPercentiles();
  const QString others = KeptElsewhere(Row, [this](const QString& column) { return Before(column); });
  if (!others.isEmpty()) messages_ << others;
  if (const QString corrected = IsResumed() ? CorrectedElsewhere(Row) : QString(); !corrected.isEmpty())
    messages_ << corrected;
  NoteOtherPrice();
  NoteFeeOfCourse();
  NoteMovedExamination();
  if (Changed("UPLATBA") && Rules().uchZaplMail) {
    // Only noted here. The mail itself goes out in Tell, so a save that fails sends nothing.
    notice_ = DruhMailuPlatby(Now("UPLATBA"), false);
    // Said when the payment is not settled now, although the former state was one with a mail of
    // its own and he had an address at that time.
    if (!Before("UMAIL").isEmpty() && !IsAdmissionFeePaid(Now("UPLATBA")) &&
        DruhMailuPlatby(Before("UPLATBA"), false) != ApplicationFee::None)
      messages_ << kMustHearThatHeOwes;
  }
  if (Changed("UOBOR") && !IsSpslActiveApplicant()) {
    messages_
        << "Byl změněn kód oboru studia. Pokud má Uchazeč založený spis v ESS, je třeba mu v ESS u jeho spisu změnit položku \"Věc\"";
  }
  if (!Now("USIDENT").isEmpty() && ConcernsStudy()) {
    messages_ << NothingChangesInStudy(Now("USIDENT"));
  }
  const bool leavesCharged = (ApplicationEdit.OldSSZahrDoklad == "25" && Now("UABSSS_ZAHRDOKLAD") != "25") ||
                             (ApplicationEdit.OldVSZahrDoklad == "60" && Now("UABSVS_ZAHRDOKLAD") != "60");
  // Leaves out this application because its stored row still has the charged document. A count of
  // 0 means that no other application of his at this faculty and year has one.
  const char othersCharged[] = R"(
    select count(*) from PRIHLASKA
     where UOIDENT = :PERSON and UFAK = :FAK and USKR = :SKR and UIDENT <> :ID
       and (UABSSS_ZAHRDOKLAD = '25' or UABSVS_ZAHRDOKLAD = '60'))";
  if (leavesCharged && Value(othersCharged, keys).toInt() == 0) {
    messages_
        << "Změna posledního zpoplatněného dokladu na fakultě na nezpoplatněný. Zkontrolujte poplatek a pokud ještě nebyl uhrazen, tak mu nastavte \"Nebude vymáhán\" pomocí tlačítka v detailu poplatku!";
  }
}

// They are computed outside, of the points of all.
void ApplicationSave::NoteFormerPercentiles() {
  constexpr int kPercentiles = 4;
  if (!AdmissionParams.Percentile || AtInstallation(Settings().InstallationD)) return;
  for (int part = 1; part <= kPercentiles; ++part) {
    const QString number = QString::number(part), percentile = "UZK" + number;
    // If UBODY2 has changed and UZK2 has not, the second percentile is out of date. One that was
    // entered together with the points, or was never filled, needs no word.
    if (!Changed("UBODY" + number) || Changed(percentile) || Now(percentile).isEmpty()) continue;
    messages_ << "Body " + number + " se změnily, ale percentil, ze kterého se počítá výsledek, zůstal " +
                     Now(percentile) + ". Nechte ho znovu vypočítat.";
  }
}

// The fee was made for what was applied for at first. It may be paid, so the office decides what becomes of it.
QString OtherPriceOfAdmission(Dataset& application) {
  // Amount and currency are joined in one text, so that 500 CZK and 500 EUR count as different
  // prices.
  const auto text = [](Money amount, const QString& currency) { return MoneyText(amount) + " " + currency; };
  const auto asked = [&](bool beforeChanges) {
    const std::optional<FeePrice> price = PriceOfAdmission(application, beforeChanges);
    return price ? text(price->Amount, price->Currency) : QString();
  };
  const QString now = asked(false);
  // Only a price moved by this edit matters. If the list gave 500 before and 700 now, the fee is
  // looked at; if it gives 500 both times, nothing is said, even when the fee is another amount.
  if (now.isEmpty() || now == asked(true)) return {};
  // Fees in state N, X or O do not count, and an empty state counts as S. The sums always give one
  // row, so an application without a fee is compared as 0 CZK.
  QueryRows fee = Rows(R"(
    select nvl(sum(ACASTKA), 0) CASTKA, nvl(max(MENA), 'CZK') MENA from POPLATKY
     where PIDENT = :ID and TYP in ('UPRIZ', 'UPRIZP') and nvl(STAV, 'S') not in ('N', 'X', 'O'))",
                       { { "ID", application["UIDENT"].AsInt() } });
  const QString is = text(fee["CASTKA"].AsMoney(), fee["MENA"].Text());
  // The fee may already have been put right by hand: 700 charged for a price of 700 needs no
  // message.
  if (is == now) return {};
  return QString(
             "Poplatek za přijímací řízení je %1, pro opravenou přihlášku má podle ceníku být %2.\r\nZkontrolujte ho v detailu poplatku.")
      .arg(is, now);
}

void ApplicationSave::NoteOtherPrice() {
  static const QStringList priced{ "UFAK", "UDRUH", "UFST", "UOBOR", "USTUPR", "UVYJAZYK", "UCZV", "UAGENTURA" };
  if (!KeepsAdmissionFees(Now("UFAK")) || std::ranges::none_of(priced, [this](const QString& c) { return Changed(c); }))
    return;
  if (const QString other = OtherPriceOfAdmission(Row); !other.isEmpty()) messages_ << other;
}

// Returns an empty text when the live course fees add up to 0, so the callers need not ask first
// whether there is one. The doubt is the end of the sentence, after the amount.
static QString FeeOfCourse(int application, const QString& doubt) {
  QueryRows fee = Rows(R"(
    select nvl(sum(ACASTKA), 0) CASTKA, nvl(max(MENA), 'CZK') MENA from POPLATKY
     where PIDENT = :ID and TYP = 'XCZVZ' and VYROZUMENI = 'U' and nvl(STAV, 'S') not in ('N', 'X', 'O'))",
                       { { "ID", application } });
  if (fee["CASTKA"].AsMoney() == 0) return {};
  return QString("Uchazeč má poplatek za celoživotní vzdělávání %1 %2, %3.\r\nZkontrolujte ho v detailu poplatku.")
      .arg(MoneyText(fee["CASTKA"].AsMoney()), fee["MENA"].Text(), doubt);
}

QString FeeOfFormerCourse(int application) { return FeeOfCourse(application, "založený k předchozímu kurzu"); }
QString FeeOfStoppedCourse(int application) { return FeeOfCourse(application, "řízení je ale zastavené"); }

void ApplicationSave::NoteFeeOfCourse() {
  // Filling in a first course is not a move, and a stop with reason P is left out here. When the
  // course changes and the procedure stops in one save, only the stop is told.
  const bool moves = Changed("UCZV") && !Before("UCZV").isEmpty(),
             stops = Changed("UZASTAVENEPRIJRIZ") && Flag("UZASTAVENEPRIJRIZ") && Now("UDUVODZASTAVENI") != "P";
  if (!moves && !stops) return;
  const int key = Row["UIDENT"].AsInt();
  if (const QString fee = stops ? FeeOfStoppedCourse(key) : FeeOfFormerCourse(key); !fee.isEmpty()) messages_ << fee;
}

void ApplicationSave::NoteMovedExamination() {
  bool moved = false;
  for (int term = 1; term < kExamTerms; ++term) {  // the last one is that of the enrolment
    const TermColumns columns = GetTermColumns(term);
    // The first date or room of a term moves nothing. Only one that replaces another can
    // contradict a letter.
    const bool otherwise = (Changed(columns.Date) && !Before(columns.Date).isEmpty()) ||
                           (Changed(columns.Room) && !Before(columns.Room).isEmpty());
    // The new date decides: a correction to an examination that is already over would not help
    // him.
    moved = moved || (otherwise && Row[columns.Date].AsDate() > Clock());
  }
  if (moved &&
      Value("select " + LettersWithTerm(":ID") + " from DUAL", { { "ID", Row["UIDENT"].AsInt() } }).toInt() > 0)
    messages_ << "Uchazeči už odešla pozvánka nebo rozhodnutí s předchozím termínem zkoušky. Dejte mu o změně vědět.";
}

// The result of a decision that has been dispatched changes only when the user says so.
void ApplicationSave::ComputeResult() {
  const auto named = [](const QString& result) { return Quoted(result + " - " + GetCodeName("VPR", result)); };
  // Read before the post is prepared, because the preparation may put another result into UVPR.
  // The two are compared at the end.
  const QString typed = Changed("UVPR") ? Now("UVPR") : QString();
  post_ = PrepareApplicationPost(Row);
  // Where the field has no limit, the office admits by the order of the applicants, and may well have meant another
  // one.
  const bool byOrder = typed == "10" && Now("UVPR") == typed && LimitsHoldFor(Row);
  // byPoints differs from typed only when 10 was typed, was left standing and limits hold. In the
  // other cases the question is skipped, since the comparison comes first.
  if (const QString byPoints = byOrder ? ResultIfGiven(Row, typed) : typed;
      byPoints != typed && !AskYesNo("Podle bodů a parametrů oboru má být výsledek přijímacího řízení\r\n" +
                                         named(byPoints) + ".\r\n\r\nMá být uchazeč přesto přijat",
                                     true)) {
    Row["UVPR"].Set(byPoints);
    post_ = PrepareApplicationPost(Row);
  }
  // Whose decision was sent, or who studies already, is asked about below.
  if (!IsNew && !post_.Standing && HasPlaceOfFormerField(Row) &&
      (!WhyResultStands(Row).isEmpty() ||
       !AskYesNo("Uchazeč byl přijat do předchozího oboru. Do nového ho samotné body nepřijímají, místo v něm dostane "
                 "podle pořadí.\r\n\r\nMá být přesto přijat už teď",
                 true))) {
    Row["UVPR"].Set("90");
    post_ = PrepareApplicationPost(Row);
  }
  // This is a reference into post_, so what it holds must be read before post_ is prepared again,
  // as the branch with the question does.
  if (const auto& standing = post_.Standing; standing && standing->PointsChanged) {
    if (standing->Computed.isEmpty()) {
      messages_ << "Výsledek přijímacího řízení se nepřepočítal, " + standing->Why + ". Má-li být jiný, vyplňte ho.";
    } else if (IsAdmittingResult(standing->Computed) && StateOfResult(Row) == ResultState::Appealed) {
      messages_ << "Podle bodů a parametrů oboru by výsledek přijímacího řízení byl\r\n" + named(standing->Computed) +
                       ".\r\nBylo však podáno odvolání, uchazeče lze přijmout jen položkou " +
                       Quoted(f_.LUVPRPrezkum.Caption()) + ".";
      // Set to N here and where the user declines: in both cases the computed result has been seen
      // and put aside.
      Row["UVPRPREPOCITAT"].Set("N");
    } else if (AskYesNo((standing->Computed == typed
                             ? "Zadaný výsledek přijímacího řízení je\r\n"
                             : "Podle bodů a parametrů oboru má být výsledek přijímacího řízení\r\n") +
                            named(standing->Computed) + ",\r\nnyní je " + named(Now("UVPR")) + " a " + standing->Why +
                            ".\r\n\r\nMá se výsledek změnit",
                        true)) {
      // What the user typed goes before what the points give. Only here, after his consent, is the
      // post prepared with true.
      Row["UVPR"].Set(typed.isEmpty() ? standing->Computed : typed);
      post_ = PrepareApplicationPost(Row, true);
    } else {
      Row["UVPRPREPOCITAT"].Set("N");
    }
  }
  if (!IsNew && !post_.Standing && StaysAdmittedByOrder(Row)) {
    messages_
        << "Uchazeč byl přijat podle pořadí a má teď méně bodů. Přijatý zůstává. Má-li být výsledek přijímacího řízení jiný, vyplňte ho.";
  }
  if (!IsNew && !post_.Standing && ReachesAdmittedByOrder(Row)) {
    messages_
        << "Uchazeč nebyl přijat podle pořadí a má teď aspoň tolik bodů jako někdo z přijatých. Nepřijatý zůstává. Má-li být výsledek přijímacího řízení jiný, vyplňte ho.";
  }
  // The points do give what was typed, and it was not stored for another reason. Without this test
  // the message below would wrongly say that it does not fit them.
  const bool declined = post_.Standing && post_.Standing->Computed == typed;
  if (!typed.isEmpty() && typed != "90" && typed != Now("UVPR") && !declined) {
    messages_ << "Výsledek přijímacího řízení " + named(typed) +
                     " neodpovídá bodům a parametrům oboru.\r\nUložen byl výsledek " + named(Now("UVPR")) + ".";
  }
}

// Terms of appeals and later letters name the day that the applicant has read.
bool ApplicationSave::ConfirmDayOfDispatched() {
  // A first date contradicts no letter, so only the replacement of one is asked about.
  if (IsNew || !Changed("UDROZH") || Before("UDROZH").isEmpty()) return true;
  const bool dispatched = Value("select count(*) from PRIHLASKA where UIDENT = :ID and " + DecisionDispatched(":ID"),
                                { { "ID", Row["UIDENT"].AsInt() } })
                              .toInt() > 0;
  return !dispatched || Ask({ f_.EditUDRozh }, "Rozhodnutí děkana s datem " + Before("UDROZH") +
                                                   " už bylo odesláno.\r\nMá mít přesto jiné datum");
}

// He has read that he is admitted, or will be with his documents.
bool ApplicationSave::ConfirmAdmissionOfDispatched() {
  if (IsNew) return true;
  // One row for each later decision: its column, the former results that gave him a place, the new
  // ones that still do, its letter, its code list and its name for the question. UVPRPREZKUM from
  // D to R passes, since R is in DPR; from D to Z it asks if a letter has gone.
  const struct {
    const char *Column, *Before, *Now, *Letter, *Codes, *Decision;
    TControl& Field;
  } later[] = {
    { "UVPRPREZKUM", "DP", "DPR", "ROZH2", "VPRP", "Rozhodnutí o odvolání", f_.cbUVPRPrezkum },
    { "UVPRDOPLNOVACI", "A", "A", "ROZHD", "VDR", "Rozhodnutí v doplňovacím řízení", f_.cbUVPRDoplnovaci },
  };
  return std::ranges::all_of(later, [this](const auto& by) {
    if (!Changed(by.Column) || !IsOneOf(Before(by.Column), by.Before) || IsOneOf(Now(by.Column), by.Now)) return true;
    // The invitation is derived from the letter: ROZH2 gives POZVZAP2. As R sorts after P, max
    // prefers the decision when both were sent, and the question then names the decision.
    const QString sent = Value(
                             "select max(TYPSOUBORU) from DORUCOVANI d where UIDENT = :ID"
                             " and TYPSOUBORU in (:LETTER, :INVITATION) and DATUMODESLANI is not null and " +
                                 NotCancelled("d"),
                             { { "ID", Row["UIDENT"].AsInt() },
                               { "LETTER", by.Letter },
                               { "INVITATION", QString(by.Letter).replace("ROZH", "POZVZAP") } })
                             .toString();
    const QString result = " s výsledkem " + Quoted(GetCodeName(by.Codes, Before(by.Column)));
    return sent.isEmpty() || Ask({ by.Field }, (sent == by.Letter ? by.Decision + result + " už bylo odesláno."
                                                                  : "Pozvánka k zápisu už byla odeslána.") +
                                                   "\r\nMá se výsledek přesto změnit");
  });
}

// Its limits are gone, so that no result is computed to be asked about. Whoever has applied again is listed twice.
bool ApplicationSave::ConfirmResultOfFormerYear() {
  if (IsNew || !Changed("UVPR")) return true;
  LoadParamsOfApplication(Row);
  // While the limits hold, the question is left to ComputeResult, so that the user is not asked
  // twice about one change.
  const QString why = LimitsHoldFor(Row) ? QString() : WhyResultStands(Row);
  return why.isEmpty() || Ask({ f_.cbUVPR }, "Přihláška je z přijímacího řízení pro rok " + Now("USKR") + " a " + why +
                                                 ".\r\nMá se výsledek přesto změnit");
}

bool ApplicationSave::Check() {
  const QString gone = IsNew ? QString() : WhyOutOfReach(Row["UIDENT"].Value());
  if (!gone.isEmpty()) return !ShowMsg(gone);
  Tidy();
  // A box that differs from the column shows that the user has chosen the language himself. It
  // must be read before the next line makes the two agree.
  const bool english = f_.chbUTevorJazykEng.Checked(), chosen = english != (Now("UTEVORJAZYKENG") == "T");
  NastavAnglictinu(english);
  if (IsNew && AtInstallation(Settings().InstallationD) && Now("UDRUH") == "N") DoplnBakalarskeStudium();
  // Noted before the checks and their questions, so that an application which a colleague stores
  // while a question is open is noticed in RequireNoOther.
  if (IsNew) newest_ = NewestOfPerson();
  // Stops at the first refusal, so the later questions are not put to the user for a save that
  // cannot go on.
  if (!KontrolaPrihlasky() || !ConfirmDayOfDispatched() || !ConfirmAdmissionOfDispatched() ||
      !ConfirmResultOfFormerYear())
    return false;
  if (chosen) NastavAnglictinu(english);  // the user's choice holds over the language of the field
  FillDependentColumns();
  MarkDocuments();
  // While the dean had admitted him without it, the examination counted for his other applications only.
  const bool examinedAfterAll = IsGivenByHand(Before("UVPR")) && !IsGivenByHand(Now("UVPR"));
  // Columns taken from his other applications are remembered and later struck from the changed
  // ones. Otherwise they would go back as if the user had entered them here.
  QStringList taken = TakeCommonParts(Row, IsNew || Changed("UFID") || examinedAfterAll);
  if (IsNew && !Flag("UVZDELANI") && IsEducationProvenElsewhere(Row)) {
    Row["UVZDELANI"].Set("A");
    taken << "UVZDELANI";
  }
  ComputeResult();
  if (!KontrolaDoplnovacihoRizeni(*this)) return false;
  // Has to follow ComputeResult, which may still change the result on which the admission rests.
  if (Changed("UZAPIS") && IsOneOf(Now("UZAPIS"), "BPV") && !Flag("UPRIJAT"))
    return Refuse({ f_.cbUZapis }, "Zapsat lze jen přijatého uchazeče.");
  if (IsFeatureOn(Feature::MatriculationTerms) && !IsNew && Now("USIDENT").isEmpty() &&
      !LoadMatriculationData(Applicant()).Term.isEmpty()) {
    // Only noted here; the term is given up in StoreChange, together with the rest of the save.
    losesMatriculation_ = WarnAdmissionRevokedWithMatriculation(
        Before("UPRIJAT") == "A", IsAdmitted(Row, Rules().pmImatBezPodklad), f_.eUDatImat);
  }
  // Must come after the last step that fills columns, or CommonPartsCopy would not learn of their
  // changes.
  QStringList changed = ChangedColumns();
  changed.removeIf([&](const QString& column) { return taken.contains(column); });
  common_.emplace(Row, changed);
  if (const QStringList others = OtherwiseRecognised(Row); !others.isEmpty())
    messages_ << "Část zkoušky, jejíž uznání se změnilo, má uchazeč společnou s dalšími přihláškami:\r\n\r\n" +
                     others.join("\r\n") + "\r\n\r\nPlatí-li uznání i tam, opravte je.";
  if (const QStringList parts = IsNew ? RecognisedElsewhere(Row) : QStringList(); !parts.isEmpty())
    messages_
        << "Nová přihláška nemá uznanou část zkoušky, kterou má uchazeč společnou s dalšími přihláškami:\r\n\r\n" +
               parts.join("\r\n") + "\r\n\r\nPlatí-li uznání i tady, opravte je.";
  NoteWhatToTell();
  return true;
}

// ---- inside the transaction

void ApplicationSave::StoreNew(QStringList& notes) {
  if (!Now("UWEBID").isEmpty()) {
    TakeOverWebApplication(Row, notes);
    if (const QString corrected = CorrectedElsewhere(Row); !corrected.isEmpty()) notes << corrected;
    if (Rules().uchZk8 == 3) ChangeApplication(key_);  // its school points need the grades that it has only now
  }
  // While the application awaits its file, no fee is charged at this point.
  if (!AwaitsFile(Row)) ChargeAdmissionFee(Row, notes);
  TakeRecognitionsLeftBehind();
}

// An application of his was deleted before he applied anew. Nobody would charge the recognition of his foreign
// education.
void ApplicationSave::TakeRecognitionsLeftBehind() const {
  // A request counts as left behind when its application is in neither PRIHLASKA nor AUCHA. One
  // that still has its application stays with it.
  Change(R"(
    update VZDELANIPRED set PUIDENT = :ID, PKDO = :USER, PDT = sysdate
     where PUOIDENT = :PERSON and PUFAK = :FAK and PUSKR = :SKR
       and PUIDENT not in (select UIDENT from PRIHLASKA) and PUIDENT not in (select UIDENT from AUCHA))",
         { { "ID", key_ },
           { "USER", CurrentUserId },
           { "PERSON", Row["UOIDENT"].Value() },
           { "FAK", Now("UFAK") },
           { "SKR", Now("USKR") } },
         "Nepodařilo se převzít žádost o uznání vzdělání");
}

// With another course the application may go to another year, in which nobody would find them.
void ApplicationSave::TakeAttachmentsAlong() const {
  if (IsNew || !Changed("USKR")) return;
  // Only attachments of the former year move. When the application goes from 2024 to 2025, one
  // filed under 2023 stays there.
  Change("update UPPRILOHA set UPSKR = :YEAR where UPUIDENT = :ID and UPSKR = :FORMER",
         { { "YEAR", Now("USKR") }, { "ID", Row["UIDENT"].Value() }, { "FORMER", Before("USKR") } });
}

// Had it been there when they were approved, it would have them.
void ApplicationSave::TakeSharedAttachments(QStringList& notes) const {
  const TakenProofs taken =
      TakeApprovedAttachments(key_, Now("USKR"), { Row["UOIDENT"].AsInt(), Now("UFAK"), Now("UDRUH") });
  if (!taken.Any) return;
  // The row has been posted by now, so the change goes to the stored application by its key.
  ChangeApplication(key_, [&](Dataset& row) {
    if (taken.Education) row["UVZDELANI"].Set("A");
    if (Rules().uchPovPril) row["UPODKLADYPREPOCITAT"].Set("A");
  });
  const QString averages = taken.SchoolCertificate ? AveragesElsewhere(key_) : QString();
  if (!averages.isEmpty()) notes << averages;
}

void ApplicationSave::StoreChange() {
  const bool stoppedAsUnpaid = Flag("UZASTAVENEPRIJRIZ") && Now("UDUVODZASTAVENI") == "P";
  if (stoppedAsUnpaid && Now("UPLATBA") == "N") CancelAdmissionFees(key_);
  // The reason may also have been corrected: when the procedure goes on, it no longer tells of the fee.
  if (!stoppedAsUnpaid && Before("UDUVODZASTAVENI") == "P") RestoreAdmissionFee(key_);
  // The empty braces store a matriculation without a term, which frees the one he had.
  if (losesMatriculation_) SaveMatriculationTerm(Applicant(), {});
}

void ApplicationSave::NotePublication() {
  const bool is = ShowsResult(Now("UVYSLVEREJNY")), was = ShowsResult(Before("UVYSLVEREJNY"));
  // For an existing application something happens only when the result begins or ceases to show. A
  // new one is first entered as not shown, and then as shown if it is, so these two lines must
  // keep their order.
  if (IsNew || (was && !is)) FollowPublication(key_, false);
  if (is && !was) FollowPublication(key_, true);
}

// Two clerks may enter the same application at once, and both have found none when they checked.
void ApplicationSave::RequireNoOther() const {
  if (const auto& document = NewApplication.Source.FilingOffice; document && IsTakenOver(document->Document))
    throw Error("Dokument z podatelny mezitím převzal jiný uživatel.");
  // The lock comes before the look. A second clerk waits here until the first transaction ends,
  // and then finds the application it has stored.
  const LockedRow person("OSOBA", Row["UOIDENT"].Value());
  // If 120 was the last one at the check and 135 is now, somebody has been faster. The throw
  // undoes the whole save.
  if (NewestOfPerson() != newest_)
    throw Error("Této osobě mezitím založil přihlášku jiný uživatel. Zkontrolujte ji a uložte tuto znovu.");
}

void ApplicationSave::Store(QStringList& notes) {
  if (IsNew) RequireNoOther();
  // Claimed before anything is written for it, so that a claim which fails leaves no work to undo.
  if (IsNew && !Now("UWEBID").isEmpty()) ClaimWebApplication(Now("UWEBID"));
  // Must stand before the post: the questions were answered for the result in post_, and no other
  // may be stored under those answers.
  RequireSameResult(Row, post_);
  // Done while the stored row still names the former faculty, which the post overwrites.
  if (!IsNew && Changed("UFAK")) KeepDocumentIdentifiers('U', Row["UIDENT"].AsInt());
  TakeAttachmentsAlong();
  // Built before the post and followed after it, so the two calls must stay on either side of
  // PostApplication.
  const AppealsAtOwnAddress appeals(Row["UOIDENT"].Value());
  key_ = PostApplication(Row, post_);
  appeals.Follow();
  common_->Store(notes);
  // Both need key_, and a new application has one only since the post.
  IsNew ? StoreNew(notes) : StoreChange();
  if (!Now("UWEBID").isEmpty()) ClaimWebDocuments(Row);
  if (IsNew) TakeSharedAttachments(notes);
  NotePublication();
  FollowAppeal();
}

// What the rectorate has decided, the request has got from there. It is open again when the faculty's result is taken
// back; otherwise an undecided appeal leaves alone what was decided on the request itself.
void ApplicationSave::FollowAppeal() const {
  static const QHash<QString, QString> ofRequest{ { "D", "S" }, { "M", "Z" }, { "P", "S" }, { "S", "K" } };
  const QString result = Now("UVPRPREZKUM");
  // From D to Z the faculty's result is taken back and X is sent. From an undecided appeal to Z
  // nothing had been decided, so the code is empty. A change from D to M sends Z by the table.
  const bool takenBack = IsOneOf(result, "XZ") && ofRequest.contains(Before("UVPRPREZKUM"));
  SyncAppealRequestResult({ .Application = QString::number(key_),
                            .Date = Row["UDVPRPREZKUM"].AsDay(),
                            .Code = takenBack ? "X" : ofRequest.value(result) });
}

// ---- afterwards

void ApplicationSave::Tell() {
  if (IsNew) {
    NewApplication.Saved = key_;
    CompleteNewApplication();
    // CompleteNewApplication may clear Saved. The application is then no longer there, and a
    // warning about its graduate would make no sense.
    if (!NewApplication.Saved) isGraduate_ = false;
    EndApplicationEntry();
  } else if (notice_ != ApplicationFee::None) {
    // The save is already committed, so the mail is tried by itself.
    Attempt([&] { SendApplicationFeeMail(notice_, key_); });
  }
  for (const QString& message : messages_) ShowMsg(message);
  if (IsNew && NewApplication.Source.BulkImport) {
    ReloadApplication();  // the import reads the list once, at its end
  } else {
    // A new application or an outdated list needs the whole selection read again. Otherwise
    // refreshing the lines of this one person is enough.
    if (IsNew || listOutdated_) {
      const QString outside = IsNew && NewApplication.Saved ? "Nový uchazeč nepatří do nastaveného filtru" : "";
      RefreshApplicantSelection({ .Application = key_, .IfOutside = outside });
    } else {
      RefreshListedPerson(person_);
    }
    // The filter may have left the application out, and the page must not be turned for somebody
    // else who is shown instead.
    if (isGraduate_ && f_.CurrentKey().toInt() == key_) {
      KeepPage(f_.TSAbsVS);
      f_.NastavActivePage(f_.TSAbsVS);
    }
  }
  if (isGraduate_)
    ShowMsg(
        "Upozornění: Uchazeč je absolventem VŠ. Opravte \"Nejvyšší dosažené vzdělání\" v osobních údajích uchazeče.");
}

void ApplicationSave::Refused() {
  // Reached after any refusal, also one by Check. Only the fields that the user has not touched
  // are handed over, so what he has typed stays.
  if (!IsNew)  // one that met a colleague's save goes on from his row
    return TakeColleaguesValues(Row, UntouchedFields(Row), SavedRowValues);
  const QVariantMap web{ { "WEB", Row["UWEBID"].Value() } };
  // A new application normally stays open to be corrected. It is given up only when its web
  // application is already stored under another row.
  if (Now("UWEBID").isEmpty() || Value("select count(*) from PRIHLASKA where UWEBID = :WEB", web).toInt() == 0) return;
  EndApplicationEntry();  // a colleague was faster, and this one can never be saved
  EndApplicationEdit([] { RefreshApplicantSelection(); });
}

void ApplicationSave::Run() {
  // The field being edited is left first; if that is refused, nothing is saved.
  if (!LeaveFieldFor(f_.BUchaPostRefresh)) return;
  if (!f_.EditUZk_Poradi.ReadOnly()) return void(ShowMsg("Vypněte editaci UzkX polí. (tlačítko na záložce Zkoušky)"));
  NameFieldsByLabels(f_, Row);
  Row["USPIS"].Label = "Stav spisu";  // has no field of its own
  if (!SaveRecord(Row, { .Check = [this] { return Check(); }, .Store = [this](QStringList& notes) { Store(notes); } }))
    return Refused();
  // Set only after a successful save, so a refused entry does not become the preset.
  if (IsNew) LastApplicationPresets = { Now("UFID"), Now("UREF") };
  // Copied while the edit is still open, because Tell works when it has ended.
  person_ = Now("UOIDENT");
  listOutdated_ = ApplicationEdit.ListOutdated;
  EndApplicationEdit([this] { Tell(); });
}

void BUchaEndEdit(TComponent* sender) {
  if (!FUchazec->Editing()) return;
  // Only the cancel button discards; any other sender saves.
  if (sender != &FUchazec->BUchaCancel) return ApplicationSave().Run();
  // Read before the cancelling, which ends the state that it asks about.
  const bool wasNew = ApplicationEdit.Inserting;
  // If the cancelling is itself refused, the entry of the new application goes on.
  if (CancelApplicationEdit() && wasNew) EndApplicationEntry();
}

// Registers itself when the program starts, so no code has to call it by name.
static const ApplicantCommands commands([](TFUchazec& f) { GuardResultInputs(f.QUcha1); });
