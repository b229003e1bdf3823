#include "programs/applicant/record/application_removal.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/fees/fee_balance.h"
#include "domain/persons/foreign_contracts.h"
#include "domain/persons/specific_needs_summary.h"
#include "domain/rules/application_result.h"
#include "domain/services/records_service/applicant_file_creation.h"
#include "programs/applicant/record/archive_copy.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {
class Remover {
 public:
  Remover(int application, Removal removal) : key_(application), removal_(removal) {}
  std::optional<RemovedFile> Run();

 private:
  QString Of(const char* column) { return row_[column].Text(); }
  void Write(const QString& statement, const QString& failure);
  void CancelFees(const QString& types, const QString& failure, const QString& failureOfLinks);
  void PassOnRecognitionFee();
  void SettleDocuments();
  void LeaveToWebApplication();
  void ReleaseWebApplication();
  void RemoveDependants();
  RemovedFile FileOfRow();

  const int key_;
  const Removal removal_;
  DbTransaction together_;
  QueryRows row_ = Rows("select * from PRIHLASKA where UIDENT = :ID for update", { { "ID", key_ } });
};
}  // namespace

void Remover::Write(const QString& statement, const QString& failure) {
  Change(statement, { { "ID", key_ }, { "SKR", Of("USKR") }, { "WEB", row_["UWEBID"].Value() } }, failure);
}

void Remover::CancelFees(const QString& types, const QString& failure, const QString& failureOfLinks) {
  const QString fees = " where PIDENT = :ID and " + types;
  Write("update POPLATKY set STAV = 'O'" + fees, failure);
  Write("delete from FISMEZI where ID_DLUH in (select ID from POPLATKY" + fees + ")", failureOfLinks);
}

void Remover::PassOnRecognitionFee() {
  const QVariant other = HeirOfRecognitionFee(key_);
  if (other.isNull()) return;
  const QString failure = "Nepodařilo se převést poplatek za nostrifikaci";
  const QVariantMap values{ { "ID", key_ }, { "OTHER", other }, { "WHO", CurrentLogin }, { "USER", CurrentUserId } };
  Change(R"(
    update POPLATKY set PIDENT = :OTHER, DKDO = :WHO, DDT = sysdate
     where PIDENT = :ID and TYP = 'XNOSTRI' and STAV not in ('O', 'N'))",
         values, failure);
  // Also one that nobody has charged yet: without an application nobody would.
  Change("update VZDELANIPRED set PUIDENT = :OTHER, PKDO = :USER, PDT = sysdate where PUIDENT = :ID", values, failure);
}

// What an applicant with a verified identity has sent or got on the web stays with his web application. The attachments
// of another one do, too: it may be taken over again. Those of the office are cancelled.
void Remover::SettleDocuments() {
  const QString attachments = "Nepodařilo se smazat přílohy";
  if (removal_ == Removal::Undo || (!Of("UWEBID").isEmpty() && WebApplicationFileExists(Of("UWEBID"), false))) {
    Write("update UPPRILOHA set UPUIDENT = null where UPUWEBID = :WEB", attachments);
    Write("update DORUCOVANI set UIDENT = null where UWEBID = :WEB", "Nepodařilo se upravit tabulku DORUCOVANI");
  }
  Write("update UPPRILOHA set UPSTORNO = 'T' where UPUIDENT = :ID and UPUWEBID is null", attachments);
}

// Whoever pays too late comes back with what he has brought to the office or asked for, and its answers. A resolution
// that stopped the former admission would stop the new one, too.
void Remover::LeaveToWebApplication() {
  Write("update UPPRILOHA set UPUWEBID = :WEB where UPUIDENT = :ID and UPUWEBID is null",
        "Nepodařilo se ponechat přílohy webové přihlášce");
  Write("update UZADOSTI set UWEBID = :WEB where UIDENT = :ID and UWEBID is null",
        "Nepodařilo se ponechat žádosti webové přihlášce");
  Write("update ZDRAVOMEZ set ZOUWEBID = :WEB where ZOUIDENT = :ID and ZOUWEBID is null",
        "Nepodařilo se ponechat specifické potřeby webové přihlášce");
  Write("update DORUCOVANI set UWEBID = :WEB, UIDENT = null where UIDENT = :ID and ID_ZADOSTI is not null",
        "Nepodařilo se ponechat písemnosti webové přihlášce");
}

// The person may have been the wrong one. What came from the web gets its owner from whoever the web application is
// taken over for next; the registration stays his where another application of his leads to it.
void Remover::ReleaseWebApplication() {
  const QVariantMap values{ { "ID", key_ }, { "WEB", row_["UWEBID"].Value() }, { "PERSON", row_["UOIDENT"].Value() } };
  Change(R"(
    update UPPRILOHA set UPOIDENT = null, UPPKDOVLOZIL = decode(UPPKDOVLOZIL, :PERSON, null, UPPKDOVLOZIL)
     where UPUWEBID = :WEB and UPOIDENT = :PERSON)",
         values, "Nepodařilo se smazat přílohy");
  Change("update DORUCOVANI set OIDENT = null where UWEBID = :WEB and OIDENT = :PERSON and UIDENT is null", values,
         "Nepodařilo se upravit tabulku DORUCOVANI");
  Change(R"(
    update WUCHAMAIL m set OIDENT = null
     where OIDENT = :PERSON and ID in (select IDU from PRIHL2WUCHAMAIL where IDPRIHL = :WEB)
       and not exists (select 1 from PRIHLASKA
                        where UOIDENT = :PERSON and UIDENT <> :ID
                          and (upper(UMAIL) = upper(m.EMAIL)
                               or UWEBID in (select IDPRIHL from PRIHL2WUCHAMAIL where IDU = m.ID))))",
         values, "Nepodařilo se uvolnit registrační e-mail");
}

void Remover::RemoveDependants() {
  Write("delete from NUCHA_ZNAMKY where ZNIDENT = :ID and ZNSKR = :SKR",
        "Nepodařilo se smazat známky ze střední školy");
  Write("delete from NUCHA_TESTY where TIDENT = :ID and TSKR = :SKR", "Nepodařilo se smazat testy");
  const OrganisationSettings& settings = Settings();
  if (KeepsAdmissionFees(Of("UFAK")))
    CancelFees("TYP like 'U%'", "Nepodařilo se smazat poplatky za PŘ",
               "Nepodařilo se smazat propojení platby a poplatku za PŘ");
  // Studies have fees of these types too, and their numbers may be the same. No list would show a fee without its
  // payer, and its payment would look used.
  const bool all = removal_ == Removal::Undo || SameCode(settings.LanguagePreparationFaculty, Of("UFAK"));
  CancelFees(QString("(TYP like 'X%' and VYROZUMENI = 'U' or TYP like 'W%' and ") +
                 (all ? "nvl(VYROZUMENI, 'U')" : "VYROZUMENI") + " = 'U')",
             "Nepodařilo se smazat poplatky", "Nepodařilo se smazat propojení platby a poplatku");
  Write("update UPPRILOHA set UPUIDENT = null, UPSPSLCJ = null where UPUIDENT = :ID and UPSKR = :SKR",
        "Nepodařilo se smazat přílohy");
  // What still waits for dispatch does not leave any more.
  Write("update DORUCOVANI set STAV = 'S', SPSLVYPRAVENI = null where UIDENT = :ID",
        "Nepodařilo se upravit tabulku DORUCOVANI");
  Write("update UZADOSTI set UIDENT = null where UIDENT = :ID", "Nepodařilo se smazat žádosti");
  Write("update ODPOVEDI set OIDENT = null, UIDENT = null where UIDENT = :ID",
        "Nepodařilo se smazat odpovědi (textové dotatky)");
  if (IsFeatureOn(Feature::SpecificNeeds) && removal_ != Removal::Undo && !DeleteSpecificNeeds('U', key_))
    throw Abort();  // it has said why
  if (!DeleteForeignContracts(key_)) throw Abort();
}

RemovedFile Remover::FileOfRow() {
  QueryRows owner = Rows(R"(
    select UPRIJMENI || ' ' || UJMENO JMENO,
           nvl((select max(to_char(SPISOIDOS)) from REFERENT where KOD = UREF), 'automat') SPISOIDOS
      from NUCHA
     where UIDENT = :ID)",
                         { { "ID", key_ } });
  return { .Matter = { .Name = owner["JMENO"].Text(), .Ident = Of("UIDENT"), .WebId = Of("UWEBID") },
           .Actor = owner["SPISOIDOS"].Text(),
           .ReferenceNumber = Of("UCJ") };
}

QVariant HeirOfRecognitionFee(int application) {
  return Value(R"(
    select min(other.UIDENT)
      from PRIHLASKA own
      join PRIHLASKA other on other.UOIDENT = own.UOIDENT and other.UFAK = own.UFAK and other.USKR = own.USKR
                          and other.UIDENT <> own.UIDENT
     where own.UIDENT = :ID and nvl(other.UZASTAVENEPRIJRIZ, 'N') <> 'A'
       and not exists (select 1 from POPLATKY where PIDENT = other.UIDENT and TYP = 'XNOSTRI' and STAV not in ('O', 'N')))",
               { { "ID", application } });
}

QString WhyNotDeleted(Dataset& application) {
  const QString refusal = "Odstranit přihlášku není možné, ", study = application["USIDENT"].Text();
  if (!study.isEmpty()) return refusal + "je již převedena do Studenta (ID studia: " + study + ").";
  if (application["UPREZKUMPREDAN"].AsFlag()) return refusal + "její odvolání je předané rektorátu.";
  if (const QString why = WhyResultStands(application); !why.isEmpty()) return refusal + why + ".";
  return application["UPREZKUM"].AsFlag() ? refusal + "bylo k ní podáno odvolání." : QString();  // against the stop
}

std::optional<RemovedFile> Remover::Run() {
  if (row_.Empty()) throw Error("Neznámé číslo přihlášky");
  std::optional<RemovedFile> file;
  if (removal_ == Removal::Archive) {
    if (CopyApplicationsToArchive({ .Faculty = Of("UFAK"), .Stopped = Of("UIDENT") }) != 1)
      throw Error("Nelze zaarchivovat přihlášku s běžícím přijímacím řízením.");
  } else if (const QString refusal = removal_ == Removal::Undo ? QString() : WhyNotDeleted(row_); !refusal.isEmpty()) {
    throw Error(refusal);
  } else if (IsSpslActive(Of("UFAK"))) {
    file = FileOfRow();
  }
  // Those of an archived application go on belonging to it.
  if (removal_ == Removal::Delete || removal_ == Removal::Undo) SettleDocuments();
  if (removal_ != Removal::Undo) PassOnRecognitionFee();
  // A copy is decided with its original. Without it, it is a request of its own.
  Write("update UZADOSTI set IDRODIC = null where IDRODIC in (select ID from UZADOSTI where UIDENT = :ID)",
        "Nepodařilo se oddělit kopie žádostí");
  if (removal_ != Removal::Archive) {
    if (!Of("UWEBID").isEmpty()) {
      if (removal_ == Removal::DeleteUnpaid) LeaveToWebApplication();
      ReleaseWebApplication();
    }
    RemoveDependants();
  }
  Write("delete from PRIHLASKA where UIDENT = :ID", "Nepodařilo se smazat přihlášku");
  const QString matriculation = " where UIDENT = :ID and SKR = :SKR",
                failure = "Nepodařilo se smazat imatrikulační data";
  Write("delete from IMAT2USA" + matriculation + " and SIDENT is null", failure);
  Write("update IMAT2USA set UIDENT = null, SKR = null" + matriculation, failure);  // it stays the study's
  if (removal_ != Removal::Undo) {
    Write(QString(removal_ == Removal::Archive ? "delete from WUCHA" : "update WUCHA set UZRUSENO = 'A'") +
              " where UIDENT = :WEB",
          "Nepodařilo se označit webovou přihlášku za smazanou");
  }
  together_.Commit();
  return file;
}

std::optional<RemovedFile> VymazPrihlasku(int application, Removal removal) {
  return Remover(application, removal).Run();
}

// Its registration goes also when the service keeps the file: a web application that is taken over again would take the
// file for an open one.
bool CancelRemovedFile(const RemovedFile& removed, QStringList& errors) {
  const SpslCase& file = removed.Matter;
  const bool ofWeb = !file.WebId.isEmpty();
  QString error;
  try {
    const SpslAnswer answer = CancelApplicantFile(file, removed.Actor);
    error = answer.ErrorText;
    Change("delete from FISPODAT where VERZE = 2 and ZDROJ = :ZDROJ and UIDENT = :ID or CJ = :CJ and SIDENT is null",
           { { "ZDROJ", ofWeb ? "W" : "N" },
             { "ID", ofWeb ? file.WebId : file.Ident },
             { "CJ", removed.ReferenceNumber } },
           "Nepodařilo se smazat záznam o spisu");
    if (answer) return true;
  } catch (const Error& failure) {
    error = failure.Text;
  }
  errors << file.Ident + " - " + file.Name + ": spis se nepodařilo zrušit. " + error.simplified();
  return false;
}
