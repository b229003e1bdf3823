// What the fee rules know of one payer, a study or an application, and what they have computed for it. The price list,
// the obligation rule, the batches and the fee details hand it to each other.
#pragma once
#include "domain/fees/money.h"

class Dataset;
class LockedRow;
class QueryRows;

struct TStudP {
  // The payer: filled by LoadFeeStudyData.
  int sid = 0;  // SIDENT or UIDENT
  QString rc = {}, oident = {}, idos = {}, fak = {};
  QChar stav = {};  // first letter of the state of the study
  QDate dzapis = {}, stavod = {}, stavdo = {};
  QString fst = {}, druh = {}, obor = {}, ustav = {}, stupr = {};
  bool nextState = false;  // the study has no state yet: the three values of the state are those of its next one
  QString jazyk = {}, czv = {}, finance = {}, fid = {};
  QDate udvznik = {};    // when the application arose
  QChar vyrozumen = {};  // U applicant, P interrupted, S studying

  // The obligation: filled by ComputeFeeOrigin and ComputeFeeOriginSims.
  std::optional<int> sds = {};  // standard length in tenths of a year
  QDate vznik = {}, vznik_delsi = {}, platnostod = {};
  QDate OwesFrom = {};  // the origin, put off by the interruptions and parental leaves that are known to come
  QString typ = {}, typ306 = "N";
  bool abs = false, AbsJenBc = false, navaz = false;
  QString coAbs = {};  // programmes completed
  int dni = 0, delka = 0;
  QDate LastSimsDate = {};  // from this day on the study's own history counts, before it the state register
  bool bySims = false;      // the newer variant of the rule chose the periods of the register

  // The fee: filled by those who store it.
  int pid = -1;
  Money castka = 0;
  QString mena = "CZK", vars = {}, specsymb = {};
  int poradi = 1;
};

// The select list that a row for LoadFeeStudyData needs, with its "from": studies or applications, as the agenda says.
QString FeePayerSource();
TStudP LoadFeeStudyData(Dataset& payer);
TStudP LoadFeeStudyData(int payer);  // throws DbError; a payer that is not there has `sid` 0

// Conditions on POPLATKY. Studies and applications are numbered apart, so the type says whose PIDENT it is. Both pay
// services (W) and other fees (X): those that an application pays say so. Only former course fees of applications say
// "S" as well; they have no day of decision.
inline const QString kStudyFeeTypes =
    "(TYP like 'S%' or (TYP like 'X%' or TYP like 'W%') and TYP <> 'XNOSTRI' and nvl(VYROZUMENI, 'S') <> 'U')";
// Of them those that are paid for studying, and not for a course or a service.
inline const QString kFeesForStudying = "(TYP like 'S%' or TYP = 'XSAMO')";
inline const QString kApplicantFeeTypes =
    "(TYP like 'U%' or TYP like 'W%' and (nvl(VYROZUMENI, 'U') = 'U' or TYP = 'WKURZ' and ROZHODNUTI is null))";
inline const QStringList kOtherFeesOfApplications{ "XNOSTRI", "XCZVU", "XCZVZ", "XUPOSTA" };
QString OtherApplicantFeeTypes();         // the fees X of applications
bool MayStudyPay(const QString& type);    // no list of studies shows the fee for the recognition of an education
bool MayBePaidHere(const QString& type);  // by the studies or applications of the running program

QString PayerTable();                      // STUD or NUCHA
QString PayerColumn(const QString& name);  // "IDENT" gives SIDENT or UIDENT
QString FeeTypeTable();                    // the code list that offers the types of fees

// The study or application that a new fee is for, before it is stored. Throws RowIsGone when a colleague has deleted
// it: nobody would ever see the fee.
LockedRow LockedPayer(const QVariant& payer);

struct NewFee {
  int PIDENT = 0;
  QString FAK = {};
  QString TYP = {}, PODTYP = {}, TYP306 = "N", STAV = "S", VYROZUMENI = "S", MENA = "CZK", SP1STAV = "S", SP1TYP = "A";
  QDateTime ZALOZENA = {};
  QDate VZNIK = {}, PLATNOSTOD = {}, PLATNOSTDO = {}, ASPLATNOST = {}, SP1SPLATNOST = {}, SP1SPLATNOSTR = {};
  Money CASTKA = 0, ACASTKA = 0, SP1CASTKA = 0, UHRAZENO = 0;
  QString VARS = {}, ROK = {}, ROKPOPCENY = {};
};
int InsertFee(const NewFee& fee);  // its key; throws Error for a wrong value, and DbError

// These write one row, given as column → value, and throw DbError under the caption.
void InsertValues(const QString& table, const QVariantMap& values, const QString& caption = {});
int InsertWithKey(const QString& table, const QVariantMap& values, const QString& caption = {});  // gives its ID
void UpdateById(const QString& table, int key, QVariantMap values, const QString& caption = {});
void UpdateFee(int fee, QVariantMap values, const QString& caption = {});  // with the stamp of the change

// The fee as it is stored now; others wait for it until the transaction ends. Whoever moves money reads it so first,
// and the payments after it.
QueryRows LockedFee(int fee);
