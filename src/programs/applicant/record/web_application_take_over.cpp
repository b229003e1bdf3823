/*
 * Carries over what a web application has stored to the application made of it.
 * TakeOverWebApplication goes through all the steps for a new application, while ClaimWebDocuments
 * only fills in missing keys on deliveries and attachments. The statements share the values that
 * KeysOf reads from the row, so that row must already have its own number, web number and person.
 * A failed change throws and so ends the sequence, but a correction or a refused link of
 * registrations only adds a note for the user.
 */
#include "programs/applicant/record/web_application_take_over.h"

#include "common/sql/statements.h"
#include "domain/applicants/applicant_procedures.h"
#include "domain/applicants/other_applications.h"
#include "domain/rules/carried_over.h"
#include "platform/house.h"

// The names are those used as bind variables in the statements below; renaming one here means
// renaming it there.
static QVariantMap KeysOf(Dataset& application) {
  return { { "ID", application["UIDENT"].Value() },
           { "WEB", application["UWEBID"].Value() },
           { "PERSON", application["UOIDENT"].Value() },
           { "STUDY", application["USIDENT"].Value() },
           { "SKR", application["USKR"].Value() } };
}

static void CopyGradesAndTests(const QVariantMap& keys) {
  Change(R"(
    insert into NUCHA_ZNAMKY (ZNIDENT, ZNRADEK, ZNSKR, ZNNAZEV, ZNZNAMKA1, ZNZNAMKA2, ZNZNAMKA3, ZNZNAMKA4, ZNZNAMKA5,
                              ZNPROFIL)
    select :ID, ZNRADEK, :SKR, ZNNAZEV, ZNZNAMKA1, ZNZNAMKA2, ZNZNAMKA3, ZNZNAMKA4, ZNZNAMKA5, ZNPROFIL
      from WUCHA_ZNAMKY
     where ZNIDENT = :WEB)",
         keys, "Přenos známek ze SŠ z webové přihlášky se nezdařil");
  Change(R"(
    insert into NUCHA_TESTY (TIDENT, TTEST, TSKR, TDATUM, TBODY)
    select :ID, WTTEST, :SKR, WTDATUM, WTBODY from WUCHA_TESTY where WTIDENT = :WEB)",
         keys, "Přenos testů z webové přihlášky se nezdařil");
}

static void ZalozPoplatkyZWebu(Dataset& application) {
  constexpr std::pair<const char*, const char*> services[] = {
    { "UUBYTCASTKA", "WUBYTZAL" },   { "UZDRAVPOJCASTKA", "WPOJIST" }, { "UEXPRESDOCCASTKA", "WPOSTA" },
    { "USLUZBYCASTKA", "WOSTATNI" }, { "UKURZCASTKA", "WKURZ" },
  };
  // Only a web application in state 'A' gives fees.
  QueryRows ordered = Rows("select * from WUCHA where UIDENT = :WEB and UPLATNA = 'A'", KeysOf(application),
                           "Příprava založení poplatku/-ů z webové přihlášky se nezdařila");
  // Each amount above zero becomes a fee of its own type. With USLUZBYCASTKA 50 and UKURZCASTKA 0,
  // a single fee WOSTATNI of 50 EUR dated today is made.
  for (const auto& [column, type] : services) {
    if (const Money amount = ordered[column].AsMoney(); amount > 0)
      InsertApplicantFee(application, { .Type = type, .Amount = amount, .Currency = "EUR", .Since = Clock().date() });
  }
}

// Fills the value only where it is still null, so one already entered stays. A row of DIPL without
// DFST fits any UFST. The max keeps the subquery to one value and gives null when nothing fits.
static void NaplnFinancovaniDoktoranda(const QVariantMap& keys) {
  Change(R"(
    update PRIHLASKA
       set UFINANCEDOK = (select max(DFINANCEDOK) from DIPL, FINANCEDOK f
                           where DID = UDIPL and f.KOD = DFINANCEDOK and f.FST = UFST and nvl(DFST, UFST) = UFST)
     where UIDENT = :ID and UFINANCEDOK is null and UDRUH = 'D' and UDIPL is not null)",
         keys, "Naplnění financování (doktorand) se nezdařilo");
}

void GatherAttachmentsUnderForm(int application) {
  // Nulls sort last in Oracle, so a form that already has a parent is preferred, then the lowest
  // number.
  const QVariant form =
      Value("select UPPID from UPPRILOHA where UPUIDENT = :ID and UPPAPLIKACE = 'PRIHL' order by UPPARENT, UPPID",
            { { "ID", application } });
  if (form.isNull()) return;
  // The form is among the rows without a parent and becomes its own. With form 40 and attachments
  // 41 and 42, all three get parent 40. On a later call form 40 sorts before a newer one without a
  // parent, so the newer one also goes under 40. Rows that belong to a request (UPZADOST) are left
  // alone.
  Change("update UPPRILOHA set UPPARENT = :FORM where UPUIDENT = :ID and UPPARENT is null and UPZADOST is null",
         { { "FORM", form }, { "ID", application } }, "Nepodařilo se upravit tabulku UPPRILOHA");
}

void TakeOverWebApplication(Dataset& application, QStringList& notes) {
  const QVariantMap keys = KeysOf(application);
  const int key = application["UIDENT"].AsInt(), person = application["UOIDENT"].AsInt();
  Change("update WUCHA set UZRUSENO = 'N' where UIDENT = :WEB and UZRUSENO = 'A'", keys,  // with a former application
         "Nepodařilo se upravit tabulku WUCHA");
  if (const QString corrected = CorrectedBeforeDeletion(application); !corrected.isEmpty()) notes << corrected;
  CopyGradesAndTests(keys);
  // The attachments change from the web number to the new application number, with the person
  // recorded as the one who inserted them.
  if (!TransferAttachments({ .From = CarriedOver::FromWebApplication,
                             .Owner = key,
                             .FormerOwner = application["UWEBID"].AsInt(),
                             .Year = application["USKR"].Text(),
                             .InsertedBy = QString::number(person) }))
    throw Abort();  // it has said why
  Change("update UZADOSTI set UIDENT = :ID where UWEBID = :WEB", keys,
         "Nepodařil se přenos žádostí uchazeče z webové přihlášky");
  Change("update ODPOVEDI set OIDENT = :PERSON, UIDENT = :ID where UWEBID = :WEB and SKR = :SKR", keys,
         "Nepodařil se přenos odpovědí uchazeče z webové přihlášky");
  // Has to follow the transfer of attachments, because it finds them by the new application
  // number.
  GatherAttachmentsUnderForm(key);
  ZalozPoplatkyZWebu(application);
  NaplnFinancovaniDoktoranda(keys);
  // A refusal does not undo the application; the user reads it among the notes.
  if (const QString refusal = LinkRegistrationMails(person, application["UWEBID"].Text()); !refusal.isEmpty())
    notes << refusal;
}

void ClaimWebDocuments(Dataset& application) {
  const QVariantMap keys = KeysOf(application);
  // The nvl keeps what a row already knows: with UIDENT null and OIDENT 17, only UIDENT is filled.
  // Rows that know both are not touched, so a repeated call changes nothing more.
  Change(R"(
    update DORUCOVANI set UIDENT = nvl(UIDENT, :ID), OIDENT = nvl(OIDENT, :PERSON)
     where UWEBID = :WEB and (UIDENT is null or OIDENT is null))",
         keys, "Nepodařilo se upravit tabulku DORUCOVANI");
  // The study number is filled in along with a missing application or person number and does not
  // by itself select a row.
  Change(R"(
    update UPPRILOHA
       set UPUIDENT = nvl(UPUIDENT, :ID), UPOIDENT = nvl(UPOIDENT, :PERSON), UPSIDENT = nvl(UPSIDENT, :STUDY)
     where UPUWEBID = :WEB and (UPUIDENT is null or UPOIDENT is null))",
         keys, "Nepodařilo se upravit tabulku UPPRILOHA");
}
