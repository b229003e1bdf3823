#include "domain/requests/appealed_decision.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/requests/review_request_rules.h"
#include "platform/one_of.h"

// On DORUCOVANI: the decision that the request appeals against, and its repetitions.
static void ChangeDecision(Dataset& request, const QString& column, const QVariant& value) {
  Change(QString(R"(
    update DORUCOVANI set %1 = :VALUE
     where SIDENT = :STUDY and %1 is not null
       and (ID = :ID or SPSLVYPRAVENIIDENT like 'PISEMNOST-%-' || to_char(:ID) || '-v%'))")
             .arg(column),
         { { "VALUE", value }, { "STUDY", request["IDENT"].AsInt() }, { "ID", request["IDPUVDOC"].AsInt() } });
}

// Refused, or withdrawn. While the rectorate has it, the faculty's refusal does not count.
static bool EndsInVain(Dataset& request, bool beforeEdit = false) {
  const auto value = [&](const char* column) {
    return beforeEdit ? request[column].OldText() : request[column].Text();
  };
  if (value("STAV") == kRequestCancelled) return true;
  const QString rectors = DefaultIfEmpty(value("VYSLEDEKR"), "X");
  if (rectors != "X") return rectors == "N";
  return !IsOneOf(value("STAV"), "345") && value("VYSLEDEKF") == "N";
}

// An appeal against the end of a study is one against the decision that ends it. By post it may come when that has been
// marked as in legal force, and so may the correction of a wrong refusal.
static void HoldBackDecision(Dataset& request) {
  if (request["TYP"].Text() != "F") return;
  if (request["IDPUVDOC"].IsNull()) {
    const QVariant decision =
        Value(QString(R"(
      select max(d.ID) from DORUCOVANI d
       where d.SIDENT = :STUDY and d.TYPSOUBORU = 'ROZUKS' and trunc(%1) <= :RECEIVED and %2 and )")
                      .arg(DayOfLeaving("d"), IsFirstDispatch("d")) +
                  NotCancelled("d"),
              { { "STUDY", request["IDENT"].AsInt() }, { "RECEIVED", request["OBDRZENO"].AsDay() } });
    if (!decision.isNull()) request["IDPUVDOC"].Set(decision);
  }
  const bool goesOn = EndsInVain(request, true) && !EndsInVain(request);
  if (request["IDPUVDOC"].Changed() || goesOn) ChangeDecision(request, "PRAVNIMOC", "N");
}

static bool IsAtRectorate(const QString& state, const QString& answer) {
  return IsOneOf(state, "345") || IsOneOf(answer, "MNV");
}

// An answer that came from a file is known as that to the request from here on, or it would come into force.
static void NameAnswerFromFile(Dataset& request) {
  if (!IsOneOf(request["VYSLEDEKF"].Text(), "MN")) return;
  const QVariant answer = AnswerFromFile(request["ID"].AsInt());
  if (answer.isNull()) return;
  Change(QString(R"(
    update DORUCOVANI set ID_SPREZKUMY = :ID, KLADNEROZH = :RESULT
     where (ID = :ANSWER or SPSLVYPRAVENIIDENT like 'PISEMNOST-%-' || to_char(:ANSWER) || '-v%')
       and not exists (select 1 from DORUCOVANI d where d.ID_SPREZKUMY = :ID and d.DATUMODESLANI is not null and %1))")
             .arg(NotCancelled("d")),
         { { "ID", request["ID"].Value() }, { "RESULT", request["VYSLEDEKF"].Text() }, { "ANSWER", answer } });
}

// The same for the answer to the request itself, which the student appeals against by letting it go on. Its legal force
// follows a day of the rectorate's refusal that is put right.
static void HoldBackAnswer(Dataset& request) {
  const QString ofFaculty = " where ID_SPREZKUMY = :ID and nvl(REKTORATNI, 'N') <> 'A' and PRAVNIMOC = 'A'";
  const QVariant id = request["ID"].Value();
  if (IsAtRectorate(request["STAV"].Text(), request["VYSLEDEKR"].Text()) &&
      !IsAtRectorate(request["STAV"].OldText(), request["VYSLEDEKR"].OldText())) {
    NameAnswerFromFile(request);
    Change("update DORUCOVANI set PRAVNIMOC = 'N'" + ofFaculty, { { "ID", id } });
  }
  const QDate former = request["DNABYTI"].Changed() ? request["DNABYTI"].OldValue().toDate() : QDate();
  if (former.isValid() && !request["DNABYTI"].IsNull())
    Change("update DORUCOVANI set DATUMPRAVNIMOCI = :DAY" + ofFaculty + " and trunc(DATUMPRAVNIMOCI) = :FORMER",
           { { "ID", id }, { "DAY", request["DNABYTI"].Value() }, { "FORMER", former } });
}

// The day on which the faculty's refusal came into force says nothing once the rectorate has the request.
static void ForgetDayOfFormerRefusal(Dataset& request) {
  const bool ofFaculty = EndsInVain(request, true) && DefaultIfEmpty(request["VYSLEDEKR"].OldText(), "X") == "X";
  const bool atRectorate = IsOneOf(request["STAV"].Text(), "345") || HasRectorateDecided(request);
  if (ofFaculty && atRectorate && !request["DNABYTI"].IsNull() && !request["DNABYTI"].Changed())
    request["DNABYTI"].Clear();
}

void UpdateAppealedDecision(Dataset& request) {
  ForgetDayOfFormerRefusal(request);
  HoldBackDecision(request);
  HoldBackAnswer(request);
  if (EndsInVain(request) && !request["DNABYTI"].IsNull())
    ChangeDecision(request, "DATUMPRAVNIMOCI", request["DNABYTI"].Value());
}

QString EndedByFormerAnswer(Dataset& request) {
  if (request["TYP"].Text() != "F") return {};
  const bool granted = IsGrantedInFull(request) && (request["VYSLEDEKF"].Changed() || request["VYSLEDEKR"].Changed());
  const QDate formerDay = request["DNABYTI"].Changed() ? request["DNABYTI"].OldValue().toDate() : QDate();
  if (!granted && !formerDay.isValid()) return {};
  QueryRows ended = Rows("select SDSTAV from STUDIUM where SIDENT = :STUDY and SSTAV = 'Z' and SZSTAV in ('1', 'M')",
                         { { "STUDY", request["IDENT"].AsInt() } });
  const QDate day = ended["SDSTAV"].AsDay();
  if (ended.Empty() || (!granted && day != formerDay)) return {};
  return "Studium zůstává ukončené ke dni " + DateToText(day) + ". Opravte ho v údajích o studiu.";
}

QString HoldsAfterReturn(Dataset& request) {
  const QString state = request["STAV"].Text();
  if (request["STAV"].OldText() != "5" || IsOneOf(state, "345") || state == kRequestCancelled ||
      HasRectorateDecided(request))
    return {};
  const QDate sent =
      Value(
          "select max(d.DATUMODESLANI) from DORUCOVANI d where d.ID_SPREZKUMY = :ID and d.KLADNEROZH in ('M', 'N')"
          " and nvl(d.REKTORATNI, 'N') <> 'A' and " +
              NotCancelled("d") + " and not " + GrantsMoreThan("d", "nvl(:RESULT, 'X')"),
          { { "ID", request["ID"].Value() }, { "RESULT", request["VYSLEDEKF"].Value() } })
          .toDate();
  return sent.isNull() ? QString()
                       : "Rozhodnutí odeslané " + DateToText(sent) +
                             ", které rektorát vrátil, dál platí. Má-li ho nahradit nové, stornujte ho.";
}
