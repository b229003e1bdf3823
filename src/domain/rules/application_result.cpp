#include "domain/rules/application_result.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/organisation_settings.h"

bool IsGivenByHand(const QString& result) { return QStringList{ "40", "50", "71", "79", "89" }.contains(result); }

// Empty as long as nobody has considered him: the day of the decision and his points. The ranking of a whole list gives
// a place to everybody, also where there is nothing to rank.
static const QStringList kSetWhenConsidered = {
  "UDROZH", "UZK1", "UZK2", "UZK3", "UZK4", "UZK5", "UZK6", "UZK7", "UZK8"
};

QString AwaitsTheOffice(const QString& table) {
  if (AtUniversity()) return "1 = 0";
  return "(" + table + "UVPR = '30' and " + table + kSetWhenConsidered.join(" is null and " + table) + " is null)";
}

// The same of a row that is being edited, whose unsaved values count.
static bool AwaitsTheOffice(Dataset& application) {
  return !AtUniversity() && application["UVPR"].Text() == "30" &&
         std::ranges::all_of(kSetWhenConsidered, [&](const QString& column) { return application[column].IsNull(); });
}

bool IsUndecided(Dataset& application) {
  const QString result = application["UVPR"].Text();
  return result == "90" || AwaitsTheOffice(application) ||
         (result == "21" && application["UDROZH"].IsNull() && !application["UNELZEPR"].AsFlag());
}

bool StaysAway(Dataset& application) {
  return DefaultIfEmpty(application["UZAPIS"].Text(), application["UZAPISU"].Text()) == "N";
}

static QString ValidDecisions(const QString& application) {
  return " from DORUCOVANI sent where sent.UIDENT = " + application + R"(
               and sent.TYPSOUBORU = 'ROZH' and nvl(sent.STORNO, 'N') <> 'A' and nvl(sent.STAV, '-') <> 'S')";
}

static QString DispatchedDecisions(const QString& application) {
  return ValidDecisions(application) + " and sent.DATUMODESLANI is not null";
}

QString DecisionDispatched(const QString& application) {
  return "exists (select 1" + DispatchedDecisions(application) + ")";
}

// Elsewhere than at the university most decisions leave on paper and stay unsent here. One that is made again keeps its
// day.
QString DayOfDispatch(const QString& application) {
  if (AtUniversity()) return "(select min(sent.DATUMODESLANI)" + DispatchedDecisions(application) + ")";
  return "(select min(nvl((select UDROZH from PRIHLASKA where UIDENT = sent.UIDENT), sent.KDY))" +
         ValidDecisions(application) + ")";
}

// Once the faculty has entered the deadline of its next admission, his own is taken to have been on the same day of his
// year. That of a second round, in winter, says nothing of it: then the decisions of the summer awaited documents, and
// those of the autumn refused. Courses are applied for all year round, also when the deadline is over.
QString DeadlineForDocuments(const QString& application) {
  const QString last = R"(case when own.USKR < PAUCHSKR and own.USKR < to_char(PAUCHDPODKLADY, 'YYYY')
                                and nvl(own.UBEH, '1') <> '2'
                               then case when to_char(PAUCHDPODKLADY, 'MM') < '05'
                                         then to_date(own.USKR || '-09-01', 'YYYY-MM-DD')
                                         else add_months(PAUCHDPODKLADY, 12 * (to_number(own.USKR) -
                                                to_number(to_char(PAUCHDPODKLADY, 'YYYY')))) end
                               else PAUCHDPODKLADY end)";
  return QString(R"((select max(case when own.UDRUH in ('B', 'D', 'M', 'N') or own.UDPRIHL is null
                                          or own.UDPRIHL <= %1 then %1 end)
               from PARAMS, PRIHLASKA own where PATAG = own.UFAK and own.UIDENT = %2))")
      .arg(last, application);
}

// Elsewhere a first decision that still awaits his documents is no positive one, either. From their deadline on it
// refuses him, but at the installation that refuses nobody for them.
static QString Refuses(const QString& decisions) {
  if (AtInstallation(Settings().InstallationC)) return "1 = 0";
  return "exists (select 1" + decisions +
         " and sent.KLADNEROZH = 'N' and sent.KDY >= " + DeadlineForDocuments("sent.UIDENT") + ")";
}

QString RefusalDispatched(const QString& application) {
  if (AtUniversity()) return "nvl((select min(sent.KLADNEROZH)" + DispatchedDecisions(application) + "), '-') = 'N'";
  return Refuses(DispatchedDecisions(application));
}

QString RefusalMade(const QString& application) {
  return AtUniversity() ? RefusalDispatched(application) : Refuses(ValidDecisions(application));
}

bool IsRefusalSent(const QString& application) {
  return !Value("select 1 from DUAL where " + RefusalDispatched(":ID"), { { "ID", application } }).isNull();
}

bool IsRefusalMade(const QString& application) {
  return !Value("select 1 from DUAL where " + RefusalMade(":ID"), { { "ID", application } }).isNull();
}

void AdmitWithoutRefusal(const QString& application) {
  if (IsRefusalSent(application)) return;
  Change(R"(
    update PRIHLASKA set UPRIJAT = 'A'
     where UIDENT = :ID and UPRIJAT = 'N' and UVZDELANI = 'A' and UPODKLADY = 'A'
       and UVPR in ('10', '40', '50', '71', '79', '89'))",
         { { "ID", application } });
}

ResultState StateOfResult(Dataset& application) {
  const auto stored = [&](const char* column) { return application[column].OldText(); };
  const QString key = stored("UIDENT"), result = stored("UVPR"), onAppeal = stored("UVPRPREZKUM");
  const Field* supplementary = application.FindField("UVPRDOPLNOVACI");  // may be taken back just now
  if (result.isEmpty() || result == "90") {                              // nothing has been decided in the first round
    const bool admitted = supplementary && supplementary->OldText() == "A" && supplementary->AsFlag();
    return admitted ? ResultState::Admitted : ResultState::Computed;
  }
  const bool filed = stored("UPREZKUM") == "A" || application["UPREZKUM"].AsFlag();  // it may be marked just now
  if (filed || !(onAppeal.isEmpty() || onAppeal == "X")) return ResultState::Appealed;
  if (!key.isEmpty()) {  // a colleague may have taken him over into studies while the row is being edited
    // Last year's decisions have left, on paper, too.
    QueryRows settled = Rows("select USIDENT, UVPRDOPLNOVACI, case when exists (select 1" + ValidDecisions(":ID") +
                                 " and (sent.DATUMODESLANI is not null or " + PostedInFormerYear("sent") +
                                 ")) then 'A' end ODESLANO from PRIHLASKA where UIDENT = :ID",
                             { { "ID", key } });
    if (!settled["USIDENT"].IsNull()) return ResultState::Studying;
    if (settled["ODESLANO"].AsFlag()) return ResultState::Decided;
    if (settled["UVPRDOPLNOVACI"].AsFlag() && (!supplementary || supplementary->AsFlag())) return ResultState::Admitted;
  }
  return IsGivenByHand(result) ? ResultState::ByHand : ResultState::Computed;
}

QString WhyResultStands(Dataset& application) {
  switch (StateOfResult(application)) {
    case ResultState::Studying:
      return "uchazeč už byl převeden do studia";
    case ResultState::Decided:
      return "rozhodnutí děkana už bylo odesláno";
    case ResultState::Admitted:
      return "uchazeč už byl přijat v doplňovacím řízení";
    case ResultState::Appealed:
      return "proti rozhodnutí děkana bylo podáno odvolání";
    default:
      return {};
  }
}

// Courses have years of their own.
bool LimitsHoldFor(Dataset& application) {
  if (!application["UCZV"].IsNull() && Settings().CourseYearInstallations.Contains(InstallationCode)) return true;
  const int year = application["UBEH"].Text() == "2" ? AdmissionParams.SecondRoundYear : AdmissionParams.Year;
  return application["USKR"].IsNull() || application["USKR"].AsInt() >= year;
}

bool DocumentsAreAwaited(Dataset& application) {
  const QDate today = Clock().date();
  if (!IsDegreeStudy(application["UDRUH"].AsLetter())) {
    const QDate own =
        Value("select " + DeadlineForDocuments(":ID") + " from DUAL", { { "ID", application["UIDENT"].Value() } })
            .toDate();
    return !own.isValid() || today < own;
  }
  const QDate deadline = GetFacultyParams(application["UFAK"].Text()).uchDPodklady;
  return !deadline.isValid() ||
         (today < deadline && (LimitsHoldFor(application) || deadline.year() == application["USKR"].AsInt()));
}
