/*
 * Answers separate small questions: some functions take texts apart, others read a value from the
 * database. The text on a fee goes from GetFeePaymentText through FeeText and, for a paid fee, on
 * to PaymentText. The admission check by applicant loads a row and passes it to the check by
 * values. Several lookups return an empty text both when nothing is found and when the query
 * fails, so a caller cannot tell the two apart.
 */
#include "common/small_lookups.h"

#include <QDir>

#include "common/row_helpers.h"
#include "common/separated_text.h"
#include "common/sql_dialect.h"
#include "common/sql_execution.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/post_login_setup.h"

QString GetPart(const QString& text, int number, QChar separator) { return TText::GetText(text, number, separator); }

int CountParts(const QString& text, QChar separator) {
  if (text.isEmpty()) return 0;
  // A final separator closes the last part and opens no new one: "A;B" and "A;B;" both count 2, in
  // step with GetPart.
  return int(text.count(separator)) + (text.endsWith(separator) ? 0 : 1);
}

int IndexOfPart(const QString& item, const QString& text, QChar separator) {
  // The split leaves an empty piece after a final separator, and the count cuts it off. The result
  // counts from 0, whereas GetPart counts from 1.
  const QStringList parts = text.split(separator).first(CountParts(text, separator));
  for (int i = 0; i < parts.size(); ++i) {
    if (parts[i].compare(item, Qt::CaseInsensitive) == 0) return i;
  }
  return -1;
}

// The stars around the item keep "1" from being found in "*10*40*". The list therefore has to
// begin and end with a star, or its outer items are missed.
bool IsInStarList(const QString& item, const QString& list) { return list.contains("*" + item + "*"); }

QString GetStudyStateGroup(QChar state, bool asLetter) {
  const QString group = state == 'A'                                           ? "k"
                        : state == 'Z'                                         ? "K"
                        : state == 'P'                                         ? "P"
                        : !state.isNull() && QString("DORSUV").contains(state) ? "S"
                                                                               : "?";
  if (asLetter) return group;
  // As letters k and K stay apart, for states A and Z; in words both are the same, hence the upper
  // case.
  if (group.toUpper() == "K") return "Skončil";
  return group == "P" ? "Přerušeno" : group == "S" ? "Studuje" : "Není student";
}

QChar GetSubstituteCodeLetter(const QString& installation) {
  const QString university = Settings().UniversityInstallation.left(2);
  // Only the first two characters count, so 1234 and 1299 belong together. The test for empty
  // keeps two empty beginnings from passing as equal.
  return !university.isEmpty() && installation.left(2) == university ? 'X' : 'A';
}

bool ForceDirectoryPath(const QString& path) {
  const QString native = QString(path).replace('\\', '/');  // as stored folders are written
  // "C:\data" has its colon in second place and is refused before anything is created. For other
  // paths mkpath also succeeds when the folder is already there.
  const bool ofAnotherSystem = native.mid(1, 1) == ":";
  return !ofAnotherSystem && QDir().mkpath(native);
}

// How the money of a paid fee came, as its links to incoming payments tell.
static QString PaymentText(const QString& fee, bool byCard, const QString& fisFaculty) {
  const bool ifis = GetFacultyParams().pmFIS == "IFIS";
  bool cheque = false, cash = false, transfer = false;
  Query links;
  links.SetSql(
      "select FISPRIJ.ID, upper(NAZEV_UCTU) as PAYER, CISLO_UCTU from FISMEZI, FISPRIJ"
      " where ID_DLUH = :FEE and ID_FIS = FISPRIJ.ID and FISMEZI.FAKULTA = FISPRIJ.FAKULTA");
  links.Params["FEE"].Value = fee;
  for (links.Open(); !links.Eof(); links.Next()) {
    // With IFIS the first letter of the payment's ID tells the way: K card, S cheque, H cash, P
    // transfer. Otherwise the payer and the account decide: a payer beginning with CESKA POSTA
    // means cheque, no account means cash, and any other account means transfer.
    const QString kind = links["ID"].Text().left(1);
    const bool post = links["PAYER"].Text().startsWith("CESKA POSTA"), account = !links["CISLO_UCTU"].IsNull();
    byCard |= ifis && kind == "K";
    cheque |= ifis ? kind == "S" : post;
    cash |= ifis ? kind == "H" : !account;
    transfer |= ifis ? kind == "P" : account && !post;
  }
  // A fee may have several links that set different flags, so the order of these tests decides:
  // one link by card and one by transfer read as card.
  if (byCard) return "uhrazeno kartou";
  if (cheque) return "uhrazeno složenkou";
  if (cash) return "uhrazeno hotově pokladnou";
  if (transfer) return "uhrazeno převodem";
  const Where used("ID_DLUH = :FEE and FAKULTA = :FAK and POUZITO <> 0", { { "FEE", fee }, { "FAK", fisFaculty } });
  // Reached when no payment joined above set a flag. A used row in FISMEZI still shows that money
  // was assigned to the fee; without a faculty this is not asked.
  if (!fisFaculty.isEmpty() && SelectValues("FISMEZI", "ID_DLUH", used) != "") return "uhrazeno (chybí data FISPRIJ)";
  return "úhrada zaznamenána ručně";
}

static QString FeeText(const FeePaymentQuery& asked) {
  Query fee;
  fee.Sql = { "select ID, PIDENT, TYP, STAV, IDPLATBY from POPLATKY where" };
  // The fee id goes before the person: the person is searched only when no fee is given, and in
  // program U only among types beginning with UPRIZ.
  if (asked.FeeId.isEmpty()) {
    fee.Sql << " PIDENT = :KEY";
    fee.Params["KEY"].Value = asked.PersonId;
    if (ProgramKind == 'U') fee.Sql << " and TYP like 'UPRIZ%'";
  } else {
    fee.Sql << " ID = :KEY";
    fee.Params["KEY"].Value = asked.FeeId;
  }
  if (!asked.Condition.isEmpty()) fee.Sql << PrepareSql(" and " + asked.Condition);
  fee.Open();
  if (fee.Empty()) return {};
  if (fee["STAV"].Text() == "F") return PaymentText(fee["ID"].Text(), !fee["IDPLATBY"].IsNull(), asked.FisFaculty);
  // F was paid and is settled above, S is still owed, and any other state gives no text.
  if (fee["STAV"].Text() != "S") return {};
  // An owed UPRIZ fee may be marked as paid in the application itself, so that is looked up before
  // the fee is called unpaid.
  const Where paid("UIDENT = :ID and UPLATBA = 'A'", { { "ID", fee["PIDENT"].Value() } });
  if (fee["TYP"].Text().startsWith("UPRIZ") && SelectValues("PRIHLASKA", "UIDENT", paid) != "")
    return "úhrada zaznamenána ručně v přihlášce";
  return "neuhrazeno";
}

// An empty result has several meanings: no key given, no such fee, a state other than F and S, or
// a failed query.
QString GetFeePaymentText(const FeePaymentQuery& query) {
  if (query.PersonId.isEmpty() && query.FeeId.isEmpty()) return {};
  try {
    return FeeText(query);
  } catch (const Error&) {
    return {};
  }
}

QString GetFieldBoardChair(const QString& field) {
  Query query;
  // The end is compared with trunc(sysdate) because sysdate carries the time: a validity that ends
  // today at midnight still holds all day.
  query.SetSql(
      "select UCIT from KOMISE, KOMISE_UCIT where KOMISE = KOD and TYP = 'RDSO' and OBOR = :FIELD and FUNKCE = 'P'"
      " and (PLATNOSTOD is null or PLATNOSTOD <= sysdate) and (PLATNOSTDO is null or PLATNOSTDO >= trunc(sysdate))");
  query.Params["FIELD"].Value = field;
  return OpenQuery(query) && !query.Empty() ? query["UCIT"].Text() : QString();
}

QString GetFieldCatalogueSql(int number) {
  return SelectValues("FF", "SQL", { "TYP = 'P' and CISLO = :N", { { "N", number } } });
}

QString GetFullCodeTableName(const QString& name) {
  // The name is compared with the first ten characters of the table name, so a longer one finds
  // nothing. Of several tables the order puts the alphabetically first in front.
  return SelectValues(
      "TABNUM", "TTABJMENO",
      { "substr(TTABJMENO, 1, 10) = :BEGINNING order by TTABJMENO", { { "BEGINNING", name.toUpper() } } });
}

DuplicityLevel GetDuplicityLevel(const QString& faculty, const QString& kind) {
  // These kinds have level 4 without a query, and Fixed tells the caller so.
  if (IsInStarList(kind, "*1*2*4*5*6*7*8*9*C*I*O*P*U*V*Z*")) return { .Level = 4, .Fixed = true };
  static QString cachedKey;
  static int cachedLevel = 4;
  // Only the last pair of kind and faculty is remembered. A failed read is remembered, too, as
  // level 4, so the query and its message do not come back until the pair changes.
  if (const QString key = kind + faculty; key != cachedKey) {
    Query query;
    query.SetSql("select DUPLICITA from UCHADUPLICITY where FAKULTA = :FACULTY and DRUH = :KIND");
    query.Params["FACULTY"].Value = faculty;
    query.Params["KIND"].Value = kind;
    const bool read = ExecQuery(query, { .Caption = "Nenalezen parametr pro hlídání dulicit" });
    cachedLevel = read && !query.Empty() && !query["DUPLICITA"].IsNull() ? query["DUPLICITA"].AsInt() : 4;
    cachedKey = key;
  }
  return { .Level = cachedLevel };
}

QString GetPersonOidos(const QString& key, PersonKey kind) {
  Query query;
  query.SetSql(kind == PersonKey::Ident ? "select OIDOS from OSOBA where OIDENT = :KEY"
                                        : "select OIDOS from OSOBAUZIV where OLOGIN = :KEY");
  query.Params["KEY"].Value = key;
  return ExecQuery(query, { .ShowError = false }) && !query.Empty() ? query["OIDOS"].Text().trimmed() : QString();
}

bool IsAdmissionFinal(const AdmissionResult& result, const QString& documentCode) {
  // The last character of the document code picks the decision that counts: D the supplementary
  // one, 2 the review, anything else the main result.
  if (documentCode.endsWith('D')) return result.Supplementary == "A";
  if (documentCode.endsWith('2')) return result.Review == "D";
  if (!IsInStarList(result.Result, "*10*40*50*71*79*89*")) return false;
  // For a listed result that is not an admission the date decides: with uchDPodklady on 10 June
  // the answer is true on 9 June and false from 10 June on.
  return result.Admitted == "A" || Clock().date() < GetFacultyParams(result.Faculty).uchDPodklady;
}

bool IsAdmissionFinal(const QString& applicant, const QString& documentCode) {
  if (applicant.isEmpty()) return false;
  // AUCHA is asked only when PRIHLASKA has no row for the applicant; the first row found decides.
  // A failed query ends the search with false.
  for (const char* table : { "PRIHLASKA", "AUCHA" }) {
    Query query;
    query.SetSql(
        QString("select UFAK, UVPR, UVPRDOPLNOVACI, UVPRPREZKUM, UPRIJAT from %1 where UIDENT = :ID").arg(table));
    query.Params["ID"].Value = applicant;
    if (!OpenQuery(query)) return false;
    if (query.Empty()) continue;
    const auto text = [&](const char* column) { return query[column].Text(); };
    // The values are assigned by position, so the columns must keep the order of the members of
    // AdmissionResult.
    return IsAdmissionFinal(
        AdmissionResult{ text("UFAK"), text("UVPR"), text("UVPRDOPLNOVACI"), text("UVPRPREZKUM"), text("UPRIJAT") },
        documentCode);
  }
  return false;
}

namespace {
struct MiniSqlWindow : TForm {
  UI(TEdit, ESql)
  UI(TButton, BOK, BStorno)
  MiniSqlWindow() : TForm("FMiniSql", "Mini SQL") {
    Body({ Row({ Label("SQL:"), Fill(ESql) }), Row({ Spring, BOK("&OK"), BStorno("&Storno") }) }, 500);
    // MiniSqlTool goes on only when ShowModal returns this result, so cancelling runs nothing.
    BOK.ModalResult = mrOk;
    BOK.SetDefault(true);
    BStorno.ModalResult = mrCancel;
    BStorno.SetCancel(true);
  }
};
}  // namespace

static const Picture picture("FMiniSql", [](const QString&) { return new MiniSqlWindow; });

static void ForgetFile(const QString& reference) {
  const Where application("UCJ = :CJ", { { "CJ", reference } }), file("SPSLCJ = :CJ", { { "CJ", reference } });
  // The order matters: the rows of FISPODAT are deleted only after the update has cleared the
  // reference in PRIHLASKA, and the message needs both to succeed.
  if (UpdateRows("PRIHLASKA", "UCJ = null", application) && DeleteRows("FISPODAT", file)) ShowMsg("Spis vymazan");
}

void MiniSqlTool() {
  if (!IsDebugSession) return;
  MiniSqlWindow window;
  if (window.ShowModal() != mrOk || window.ESql.Text().isEmpty()) return;
  const QString text = window.ESql.Text();
  // Such a text is a reference, not SQL: "#12/2024-1" loses its # and goes to ForgetFile as
  // 12/2024-1.
  if (text.startsWith('#') && text.contains("/20") && text.contains("-1")) return ForgetFile(text.mid(1));
  Query query;
  query.SetSql(PrepareSql(text));
  ShowMsg(ExecQuery(query, { .Execute = true, .Caption = "Nepodařilo se provést SQL příkaz" }) ? "OK" : "ERROR");
}
