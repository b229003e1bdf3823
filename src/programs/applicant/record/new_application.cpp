/*
 * Prepares a new application row and leaves it in edit. NovaPrihlaska resets the shared
 * NewApplication and runs an Entry, which for a web source first finds and claims the web
 * application, then has a person chosen, inserts the row and fills it in layers: defaults, then
 * web or paper values, then fee and documents. Later layers read or overwrite what earlier ones
 * set, so their order matters. When the preparation gives up or throws, EndApplicationEntry clears
 * the shared state; a bulk import goes straight on to ending the edit.
 */
#include "programs/applicant/record/new_application.h"

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/persons/application_comparison.h"
#include "domain/persons/person_opening_modes.h"
#include "domain/rules/letter_texts.h"
#include "domain/rules/study_codes.h"
#include "domain/services/records_service/registration_numbers.h"
#include "platform/house.h"
#include "platform/ui/screen.h"
#include "programs/applicant/record/application_edit_mode.h"
#include "programs/applicant/record/application_field_editors.h"
#include "programs/applicant/record/application_save.h"
#include "programs/applicant/record/course_and_attachment_checks.h"
#include "programs/applicant/record/course_substitutes.h"
#include "programs/applicant/record/web_applications.h"
#include "programs/applicant/record/web_number_dialog.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// The lock on the WUCHA row comes before both checks, so that they judge a settled state. With
// nowait, a row held by a colleague fails at once instead of blocking this window.
void ClaimWebApplication(const QString& webNumber) {
  const QVariantMap web{ { "WEB", webNumber } };
  QString state;
  try {
    state = Rows("select UPLATNA from WUCHA where UIDENT = :WEB for update nowait", web,
                 "Nepodařilo se zamknout záznam, přeskakuji ho.")["UPLATNA"]
                .Text();
  } catch (const DbError& error) {
    // Just a held lock is turned into the message about a colleague; other database errors go on
    // unchanged.
    if (error.Kind != DbErrorKind::Locked) throw;
    throw Error("Přihlášku ID " + webNumber + " právě stahuje někdo jiný, bude přeskočena.");
  }
  if (state == "S") throw Error("Webová přihláška ID " + webNumber + " byla mezitím stornována.");
  // A web application counts as converted once a PRIHLASKA row carries its number in UWEBID, the
  // column that FillFromWeb sets.
  const QString taken = Value("select UIDENT from PRIHLASKA where UWEBID = :WEB", web).toString();
  if (!taken.isEmpty())
    throw Error("Webová přihláška ID " + webNumber + " už je převedena (ID přihlášky " + taken + ").");
}

bool IsWebApplicationFree(const QString& webNumber) {
  try {
    ClaimWebApplication(webNumber);
    return true;
  } catch (const Error& error) {
    return !ShowMsg(error.Text);
  }
}

namespace {
class Entry {
 public:
  explicit Entry(const ApplicationSource& source) : source_(source) {}
  bool Run();

 private:
  bool FromWeb() const { return !source_.WebNumber.isEmpty(); }
  QString Now(const char* column) const { return row_[column].Text(); }
  bool FindWebApplication();
  void FillDefaults(const QString& person);
  void FillFromWeb(const QStringList& lines);
  void FillOnPaper(const QString& field);
  void FillFeeAndDocuments();
  void BeginEdit();

  // A reference, not a copy: the source must outlive the Entry, which NovaPrihlaska ensures by
  // using the Entry as a temporary.
  const ApplicationSource& source_;
  TFUchazec& f_ = *FUchazec;
  // Bound through f_, so it has to stay declared after it.
  Dataset& row_ = f_.QUcha1;
  // The school year of the current faculty parameters serves paper applications;
  // FindWebApplication replaces it with the year of the web application.
  QString year_ = QString::number(GetFacultyParams().uchSkR), referenceNumber_;
  bool receiptIsFixed_ = false;
};
}  // namespace

bool Entry::FindWebApplication() {
  // A referent may be limited to some applications. His condition joins the query, so an
  // application outside it looks the same as a missing one: the year comes back empty, and the
  // message names both reasons.
  const QString number = source_.WebNumber, own = GetReferentFilterCondition();
  year_ = Value("select USKR from WUCHA where UIDENT = :WEB" + (own.isEmpty() ? "" : " and " + Where(own).Sql()),
                { { "WEB", number } }, "Chyba při přípravě dat")
              .toString();
  if (year_.isEmpty())
    return !ShowMsg("Nenalezena přihláška ID " + number + (own.isEmpty() ? "" : " nebo k ní nemáte právo"));
  const bool served = IsSpslActiveApplicant(true);
  // Without this faculty option no reference number has to exist beforehand, and referenceNumber_
  // stays empty.
  if (!GetFacultyParams().pmWuchaJenCJ) return true;
  // The option demands a number that exists already, while here the number is filled in
  // automatically later, so the two cannot be combined and the user is asked to switch the option
  // off.
  if (served) {
    return !ShowMsg(
        "Kontrola spisu před založením přihlášky není možná. Číslo jednací bude automaticky doplněno. Zrušte předvolbu \"Převádět jen ty s č.j.\"");
  }
  referenceNumber_ = ReferenceNumberOfWebApplication(year_, number);
  return !referenceNumber_.isEmpty();
}

QString ReferenceNumberOfWebApplication(const QString& year, const QString& webNumber) {
  const QString number = ReadFispodatCj(year, webNumber, "W").Cj;
  // Both an empty answer and "-1" mean that there is no number yet.
  if (!number.isEmpty() && number != "-1") return number;
  ShowMsg("Tato webová přihláška ještě nemá přiděleno č.j. spisovou službou, a proto nemůže být stažena.");
  return {};
}

void Entry::FillDefaults(const QString& person) {
  static const QStringList unset = QString(R"(
    UVYSLVEREJNY UPRBEZPR UZVLASTNI UBONIFIKACE UZASTAVENEPRIJRIZ USTUDIUMC USTUDIUMA UVIZUM UEXPRESDOC UZAMEKUCHAK
    UPRIJAT UTERMINVEREJNY UNELZEPR UZK1UZN UZK2UZN UZK3UZN UZK4UZN UZK5UZN UZK6UZN UZK7UZN UZK8UZN UNT1 UNT2 UNT3 UNT4
    UNT5 UDOPLNOVACI UPREZKUM UPREZKUMPREDAN UPREDCHOZI_PHD UNEVEDOUCIRIGO UCHMAIL)")
                                       .simplified()
                                       .split(' ');
  // These flags start as an explicit "N" instead of null; the web items may overwrite them
  // afterwards.
  for (const QString& flag : unset) row_[flag].Set("N");
  const std::pair<const char*, QVariant> values[] = {
    { "UOIDENT", person },       { "UREF", RoleReferent },      { "UVPR", "90" },     { "USKR", year_ },
    { "UCJ", referenceNumber_ }, { "UDVZNIK", Clock().date() }, { "UUJAKAADR", "T" }, { "UVPRPREPOCITAT", "A" },
    { "UVPRDOPLNOVACI", "X" },   { "UVPRPREZKUM", "X" },
  };
  for (const auto& [column, value] : values) row_[column].Set(value);
}

void Entry::FillFromWeb(const QStringList& lines) {
  static const QStringList postal{ "UBYTP",   "UMESTOP", "UULICEP", "UCPORIP", "UOBECP",
                                   "UCOBECP", "UPSCP",   "USTATP",  "UKROKP" };
  QHash<QString, QString> items;
  // Each line has a fixed layout: the item name fills the first 30 characters, the value follows
  // from position 30. If a name comes twice, the later line wins.
  for (const QString& line : lines) items[line.left(30).trimmed()] = line.mid(30).trimmed();
  // Takes the item out of the hash, so that the loop below does not copy it into a column, and
  // keeps just the part before the first space, which drops a time of day.
  const auto day = [&](const char* item) { return DateOf(items.take(item).section(' ', 0, 0)); };
  const QDate changed = day("UDT"), sent = day("UDUZAVRENO");
  for (auto item = items.begin(); item != items.end(); ++item) {
    if (item.key().startsWith("UPRS") && item.value() == "0") continue;
    // Some items, such as the account for refunds, stay with the web application.
    if (Field* field = row_.FindField(postal.contains(item.key()) ? item.key() + "2" : item.key()))
      field->Set(item.value());
  }
  ReadRequestFlags(row_);
  row_["UWEBID"].Set(source_.WebNumber);
  // A town in the postal address switches UUJAKAADR from the default "T" to "2"; it must be tested
  // after the loop has filled UMESTOP2.
  if (!Now("UMESTOP2").isEmpty()) row_["UUJAKAADR"].Set("2");
  TakeSupervisor();
  // The faculty is known only after the loop. If it goes by the date of submission and that date
  // is valid, the date becomes the date of receipt and BeginEdit locks it; otherwise the date of
  // the last change is used and stays editable.
  receiptIsFixed_ = GetFacultyParams(Now("UFAK")).pmDPrijetiPrihlasky && sent.isValid();
  row_["UDPRIHL"].Set(receiptIsFixed_ ? sent : changed);
  // Replaces the reference number from FillDefaults: web number 12345 for the year 2024 gives
  // "12345/24".
  if (SameCode(Settings().WebNumberFaculty, Now("UFAK"))) row_["UCJ"].Set(source_.WebNumber + "/" + year_.mid(2, 2));
  if (!Now("UOBORZAPIS").isEmpty()) row_["UOBORZAPISKDO"].Set("W");
  // A referent set for the field of study takes precedence over the one from FillDefaults; without
  // one, UREF is left as it was.
  if (const QString referent = GetFdoparamColumnById("FDUREF", Now("UFID")); !referent.isEmpty())
    row_["UREF"].Set(referent.toUpper());
}

void Entry::FillOnPaper(const QString& field) {
  field.isEmpty() ? row_["UFAK"].Set(f_.DefaultFaculty) : TakeFieldParameters(field);
  const QDate received = source_.FilingOffice ? source_.FilingOffice->Received : QDate();
  row_["UDPRIHL"].Set(received.isValid() ? received : Clock().date());
  // The referent is sought in this order: the role of the user, already set by FillDefaults, then
  // the last paper application, then the parameters of the field.
  if (RoleReferent.isEmpty()) row_["UREF"].Set(LastApplicationPresets.Referent);
  if (Now("UREF").isEmpty() && !field.isEmpty()) row_["UREF"].Set(GetFdoparamColumnById("FDUREF", field));
  // The highest UIDENT comes first, so the values are those of the person's latest application.
  // The names in the select are also the target columns: a column added here is copied too.
  QueryRows newest =
      Rows("select UICO, URMAT, UODKUD, UVZD, UOBORSK from PRIHLASKA where UOIDENT = :ID order by UIDENT desc",
           { { "ID", row_["UOIDENT"].Value() } });
  for (const Field* copied : newest.Fields()) row_[copied->Name].Set(copied->Value());
  TakeHomeCountry("UICO", "USTATSS");
  // Runs after the copying, so that "2" fills in only where the earlier application gave no
  // origin.
  if (Now("UODKUD").isEmpty() && !Settings().KeepOriginEmptyFaculties.Contains(Now("UFAK"))) row_["UODKUD"].Set("2");
}

void Entry::FillFeeAndDocuments() {
  // The row may still lack a faculty; then the rules of the current one apply.
  const TParamsF& rules = GetFacultyParams(DefaultIfEmpty(Now("UFAK"), CurrentFaculty));
  // Such an application starts as unpaid whatever default the faculty has set for the payment
  // code.
  const bool unpaid =
      rules.uchPoplatkyPR || (source_.BulkImport && AtInstallation(Settings().UnpaidImportInstallation));
  row_["UPLATBA"].Set(unpaid ? "N" : DefaultIfEmpty(rules.uchZaplatil, "N"));
  if (AtUniversity()) {  // else the checks would refuse what the program itself has ticked
    // Judges the row as filled so far, which is why this method has to follow FillFromWeb or
    // FillOnPaper.
    row_["UPODKLADY"].Set(MissingAttachments(row_).isEmpty() ? "A" : "N");
  } else {
    row_["UPODKLADY"].Set(DefaultIfEmpty(rules.uchPodklady, "N"));
  }
  const bool needsNone = !IsDegreeStudy(Now("UDRUH")) && CourseColumn("CPOVZD").startsWith('N');
  row_["UVZDELANI"].Set(needsNone ? "A" : "N");
  NastavJazykVyukyPrihlasky();
}

void Entry::BeginEdit() {
  SetApplicationEditMode(true);
  PovolDatumPrihlasky(!receiptIsFixed_);
  ShowApplicationInEdit();
  RefreshCodeListCombos();
  f_.NastavActivePage(f_.TSSkola);
  BeginTypingApplication();
}

bool Entry::Run() {
  // The order counts: FindWebApplication checks the right and the reference number first, and the
  // web application is claimed only if that succeeds.
  if (FromWeb() && !(FindWebApplication() && IsWebApplicationFree(source_.WebNumber))) return false;
  const FilingOfficeApplication document = source_.FilingOffice.value_or(FilingOfficeApplication());
  if (source_.FilingOffice) referenceNumber_ = document.ReferenceNumber;
  if (!source_.BulkImport) PersonState.InternImportLevel = 3;
  const ChosenPerson person = UkazOsoba({ .Mode = FromWeb() ? PersonMode::WebApplication : PersonMode::NewStudy,
                                          .Id = source_.WebNumber,
                                          .FieldId = LastApplicationPresets.Fid,
                                          .BirthNumber = document.BirthNumber,
                                          .BulkImport = source_.BulkImport });
  f_.BringToFront();
  // Nothing has been inserted yet, so there is no edit to undo; NovaPrihlaska ends the entry.
  if (person.Id.isEmpty()) return false;

  ApplicationEdit = { .Inserting = true };
  try {
    row_.Insert();
    FillDefaults(person.Id);
    FromWeb() ? FillFromWeb(person.Transfer) : FillOnPaper(person.FieldId);
    FillFeeAndDocuments();
    BeginEdit();
  } catch (...) {
    // NovaPrihlaska does not get to its own clean-up when an exception passes through, so the
    // entry and the half-filled row are given up here.
    EndApplicationEntry();
    EndApplicationEdit(ReloadApplication);
    throw;
  }
  if (source_.BulkImport) BUchaEndEdit(&f_.BUchaPostRefresh);
  return true;
}

bool NovaPrihlaska(const ApplicationSource& source) {
  // An entry in progress still uses NewApplication and ItemsNotTakenOver, which are overwritten
  // below.
  if (FUchazec->Editing()) return !ShowMsg("Nejprve uložte nebo zrušte rozpracovanou přihlášku.");
  // Assigning the whole structure also sets Saved to 0 and FileFailed to false, so
  // WaitForNewApplication cannot return the key of an earlier application.
  NewApplication = { .Source = source };
  ItemsNotTakenOver.clear();
  const bool prepared = Entry(source).Run();
  if (!prepared) EndApplicationEntry();
  return prepared;
}

int WaitForNewApplication() {
  while (FUchazec->Editing()) WaitForMessages();
  return NewApplication.Saved;
}

void EndApplicationEntry() {
  { const DbTransaction release; }  // of the web application, which its applicant may have to confirm first
  // From here on PersonHost.Inbox offers no sender to the person window.
  NewApplication.Source.FilingOffice.reset();
  PersonState.EditDeferred = false;
  CloseShownPerson();
}

static void TakeFromWeb(const QString& preset) {
  if (const QString number = AskApplicationNumber(preset); !number.isEmpty()) NovaPrihlaska({ .WebNumber = number });
}

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MStNovy.OnClick = f.TStNovy.OnClick = [](TComponent*) { NovaPrihlaska(); };
  f.MStWNovy.OnClick = f.TStWNovy.OnClick = [](TComponent*) { TakeFromWeb({}); };
  f.mWebPrihlNahrada.OnClick = [](TComponent*) {
    if (const QString substitute = ShowCourseSubstitutes(CurrentFaculty); !substitute.isEmpty())
      TakeFromWeb(substitute);
  };
  f.mNajitWebPrihl.OnClick = [](TComponent*) { ShowWebApplicationCancellation(CurrentFaculty, false); };

  // The reference stays valid although NovaPrihlaska assigns NewApplication anew, because the
  // assignment changes the same global object in place.
  std::optional<FilingOfficeApplication>& document = NewApplication.Source.FilingOffice;
  PersonHost.Inbox = [&document] { return document ? document->Sender : std::nullopt; };
  PersonHost.ForgetInboxPerson = [&document] {
    if (document) document->Sender.reset();
  };
});
