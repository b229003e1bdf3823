/*
 * Answers questions about one request, partly from the fields of an open dataset row and partly by
 * SQL, and carries out its deletion, the export of its file and its receipt mail. Several
 * functions return SQL text instead of a result: they take the alias of a row and are built into
 * larger queries, here and by callers. The rule that runs through them is that VYSLEDEKR, the
 * rectorate's result, goes before VYSLEDEKF, the faculty's. A letter keeps its own verdict in
 * KLADNEROZH, where X means that it has to be read from the request again. DeleteRequest depends
 * most on order: claim, checks, return to the filing office, then one transaction.
 */
#include "domain/requests/review_request_rules.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/locked_row.h"
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_character_filter.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/attachments/attachments.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/mail/templated_mail.h"
#include "domain/services/records_service/document_actions.h"
#include "platform/one_of.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Calendar days from OBDRZENO; only IsRequestOverdue counts with them, and only at the
// installations that do not go by LHUTA_DATUM.
static constexpr int kDaysToSettle = 30;

// Its state can be corrected first.
bool MayDeleteRequest(const QString& state) { return state != "6" && state != "13"; }

// Looks for the result among the letters given. A refusal by the rectorate is final: with
// VYSLEDEKR N and VYSLEDEKF V, a search for V fails, while with VYSLEDEKR X the faculty's V is
// found.
static bool WasAnswered(Dataset& request, const char* results) {
  const QString answer = request["VYSLEDEKR"].Text();
  return IsOneOf(answer, results) || (answer != "N" && IsOneOf(request["VYSLEDEKF"].Text(), results));
}

bool IsDecided(Dataset& request) { return WasAnswered(request, "MNV"); }
bool IsGrantedInFull(Dataset& request) { return WasAnswered(request, "V"); }
bool IsGrantedInPart(Dataset& request) { return WasAnswered(request, "VM"); }

// Unlike IsDecided, this does not look at the faculty's result, so it tells whose answer is in
// force.
bool HasRectorateDecided(Dataset& request) { return IsOneOf(request["VYSLEDEKR"].Text(), "MNV"); }

QString ResultOfReview(Dataset& request) {
  return request[HasRectorateDecided(request) ? "VYSLEDEKR" : "VYSLEDEKF"].Text();
}

// V becomes A, while N and M stay. The inner nvl turns an empty VYSLEDEKR into X, so both mean
// that the faculty's result counts: empty and V give A, M and V give M. Anything else gives null,
// which callers use as the test that there is no answer yet.
QString VerdictOn(const QString& request) {
  return QString(
             "decode(decode(nvl(%1.VYSLEDEKR, 'X'), 'X', %1.VYSLEDEKF, %1.VYSLEDEKR), 'V', 'A', 'N', 'N', 'M', 'M')")
      .arg(request);
}

// Only a letter marked X takes the present verdict of its request; the others keep what they said
// when they were written. The subquery names its row own, so the alias passed in must be a
// different one.
QString VerdictAnew(const QString& document) {
  return QString(
             "decode(%1.KLADNEROZH, 'X', (select %2 from SPREZKUMY own where own.ID = %1.ID_SPREZKUMY), %1.KLADNEROZH)")
      .arg(document, VerdictOn("own"));
}

AnsweredRequest RequestWithoutAnswer(const QString& study, const QString& documentType) {
  // The map is keyed by the stem, so the letter is searched for among the values: ROZPOP leads to
  // the stem C. A type that answers no request ends here without a query.
  const auto kind =
      std::ranges::find(kAnswersToRequests, documentType.toUpper(), &std::pair<const QString, QString>::second);
  if (kind == kAnswersToRequests.end()) return {};
  // The age is taken from DVYRIZENI, or from DSTAV where that is empty. A cancelled letter does
  // not count as an answer, so its request is offered again.
  QueryRows decided = Rows("select z.ID, " + VerdictOn("z") + R"( VERDICT
      from SPREZKUMY z join PRTYP t on t.KOD = z.TYP
     where z.IDENT = :STUDY and t.KMEN = :STEM and z.STAV = '2' and z.VYSLEDEKF in ('V', 'N', 'M')
       and nvl(z.DVYRIZENI, z.DSTAV) > add_months(sysdate, -3)
       and not exists (select 1 from DORUCOVANI d where d.ID_SPREZKUMY = z.ID and )" +
                               NotCancelled("d") + ")",
                           { { "STUDY", study }, { "STEM", kind->first } });
  // With two candidates nothing tells which one the letter answers, so the caller gets Id 0, as if
  // there were none.
  if (decided.Count() != 1) return {};
  return { decided["ID"].AsInt(), decided["VERDICT"].Text() };
}

// Only the university marks the rectorate's letters. Elsewhere the faculty's is the first one that has left, if it has
// decided.
static QString FollowsAnotherAnswer(const QString& document) {
  // Earlier means a lower ID that has been dispatched and not cancelled; a letter that still waits
  // does not make this one the second.
  return QString(R"(
    (%3
     and (exists (select 1 from SPREZKUMY own where own.ID = %1.ID_SPREZKUMY and nvl(own.VYSLEDEKF, 'X') = 'X')
          or exists (select 1 from DORUCOVANI first
                      where first.ID_SPREZKUMY = %1.ID_SPREZKUMY and first.ID < %1.ID and first.DATUMODESLANI is not null
                        and %2))))")
      .arg(document, NotCancelled("first"), IsFirstDispatch(document));
}

// Compares positions in order of favour: a letter with N stands at 1 and a result M at 2, so the
// result grants more; a letter with M against a result N gives 1 > 2, which is false. The result
// must be a raw V, N or M: the A of VerdictOn is not in the list and would count as 0.
QString GrantsMoreThan(const QString& document, const QString& result) {
  return QString("(%1.KLADNEROZH in ('M', 'N') and instr('NMV', %2) > instr('NM', %1.KLADNEROZH))")
      .arg(document, result);
}

// By granting the appeal itself, or when the rectorate has returned it: that is another decision, too.
static QString IsChangedByFaculty(const QString& document) {
  // Holds only while the rectorate has no result. A letter that said N stops standing once
  // VYSLEDEKF becomes M or V.
  return QString(R"(
    exists (select 1 from SPREZKUMY granted
             where granted.ID = %1.ID_SPREZKUMY and nvl(granted.VYSLEDEKR, 'X') = 'X' and %2))")
      .arg(document, GrantsMoreThan(document, "granted.VYSLEDEKF"));
}

// A student appeals against the faculty's answer when he has got it, and the rectorate's decision is another one.
QString BarsOtherAnswer(const QString& document) {
  const QString stands = "not " + IsChangedByFaculty(document);
  // Without a rectorate's letter to tell apart, the letter bars another one as long as the faculty
  // has not granted more.
  if (WorksForOneFaculty()) return stands;
  // Once the rectorate has decided, a faculty's letter no longer bars the next one, but the
  // rectorate's own does. The university relies on the mark REKTORATNI alone, so the guess by
  // order of dispatch is switched off there by a condition that is false.
  return QString(R"(
    (%3
     and (%1.REKTORATNI = 'A' or %2
          or not exists (select 1 from SPREZKUMY appealed
                          where appealed.ID = %1.ID_SPREZKUMY and appealed.VYSLEDEKR in ('M', 'N', 'V')))))")
      .arg(document, AtUniversity() ? "1 = 0" : FollowsAnotherAnswer(document), stands);
}

// Only the first character is compared, so the state 12 counts as open through its 1. States that
// begin with 2, 8 or 9 are never late.
bool IsRequestOverdue(Dataset& request) {
  const QString state = request["STAV"].Text();
  // The states 10 and 13 end a request, although they begin like the state 1.
  if (!IsOneOf(state.left(1), "0134567") || state == "10" || state == "13") return false;
  const QDateTime now = request["NYNI"].AsDate();
  // Here the deadline stored with the request decides alone; without one it is never late, however
  // old it is.
  if (AtUniversity() || AtInstallation(Settings().InstallationB))
    return !request["LHUTA_DATUM"].IsNull() && request["LHUTA_DATUM"].AsDate() < now;
  if (!AtInstallation(Settings().InstallationC) && !AtInstallation(Settings().InstallationD)) return false;
  const QDateTime received = request["OBDRZENO"].AsDate();
  // A new request is shown as late at once, whatever its age. Any other is late when more than 30
  // days have passed: received on 1 March at 10:00, it is late after 31 March at 10:00.
  return state == kRequestNew || (!received.isNull() && received.addDays(kDaysToSettle) < now);
}

// Document and Attachment are found independently and both may be set. A closed or empty dataset
// gives an empty result, which tests as false.
RequestFile FindRequestFile(Dataset& request) {
  if (!request.Active() || request.Empty()) return {};
  RequestFile file{ .Document = request["ZADOSTPDF"].AsInt() };
  if (request["ID_EXTERNI"].IsNull()) return file;
  // An attachment counts only if its content can be reached, in the row itself or by a complete
  // pair of storage type and key. Of several the lowest key is taken; min over no rows is null and
  // becomes 0.
  file.Attachment = Value(R"(
      select min(UPPID) from UPPRILOHA
       where UPPREZKUM = :ID and UPID_EXTERNI = :OUTSIDE
         and (UPPSOUBOR is not null or (UPULOZISTETYP is not null and UPULOZISTEID is not null)))",
                          { { "ID", request["ID"].AsInt() }, { "OUTSIDE", request["ID_EXTERNI"].Text() } })
                        .toInt();
  return file;
}

void SaveRequestFile(Dataset& request, const QString& surname) {
  const RequestFile file = FindRequestFile(request);
  if (!file) return;
  // The key at the end keeps the files of two requests of the same kind and surname apart.
  const QString name = GetCodeName("PRTYP", request["TYP"].Text()) + "_" + surname + "_" + request["ID"].Text();
  const std::optional<QString> target = ChooseSaveFile({ .DefaultExt = "pdf",
                                                         .Filter = "Soubor *.pdf|*.pdf|Libovolný (*.*)|*.*",
                                                         .Title = "Výběr souboru pro uložení PDF žádosti",
                                                         .FileName = FilterChars(name + ".pdf", 3, false) });
  if (target) SaveAttachmentFile(file.Document, *target, file.Attachment);
}

// Letters already dispatched keep their verdict, since they have said it. An empty KLADNEROZH
// stays empty; VerdictAnew then gives null for it and not the verdict of the request.
void OutdateAnswers(int request) {
  Change(
      "update DORUCOVANI set KLADNEROZH = 'X'"
      " where ID_SPREZKUMY = :ID and DATUMODESLANI is null and KLADNEROZH is not null",
      { { "ID", request } });
}

// The window may show the request as it was in the morning, and a colleague has granted and closed it since.
static void RefuseOtherState(Dataset& request) {
  QueryRows now = Rows("select STAV from SPREZKUMY where ID = :ID", { { "ID", request["ID"].AsInt() } });
  // A row that is gone passes as well; only a changed state is refused.
  if (now.Empty() || now["STAV"].Text() == request["STAV"].Text()) return;
  throw Error("Žádost nelze smazat.\r\nJejí stav mezitím změnil jiný uživatel, nyní je: " +
              GetCodeName("PRSTAV", now["STAV"].Text()));
}

// A filled XPOVINN marks a subject that has been transferred. Rows where it is empty are mere
// wishes, which DeleteRequest removes.
static bool GaveSubjects(int request) {
  return IsFeatureOn(Feature::CoursesFromRequests) &&
         Value("select count(*) from XPOVINN where ID_ZADOSTI = :ID and XPOVINN is not null", { { "ID", request } })
                 .toInt() > 0;
}

static void RefuseTransferredSubjects(int request) {
  if (GaveSubjects(request))
    throw Error("Žádost nelze smazat.\r\nZe žádosti byly již přeneseny předměty do zkouškových záznamů.");
}

// Else the letter on the scholarship would be that of somebody who has asked for none.
static void RefuseDecidedScholarship(int request) {
  // An aggregate returns a row even when nothing matches, so the test is for null.
  if (!Value("select max(ID) from DP_ROZHODNUTI where ID_ZADOSTI = :ID", { { "ID", request } }).isNull())
    throw Error(
        "Žádost nelze smazat.\r\nJe podle ní rozhodnuto o doktorském stipendiu, nejprve smažte toto rozhodnutí.");
}

static bool WasReviewDecisionSent(int request) {
  return Value("select count(*) from DORUCOVANI d where ID_SPREZKUMY = :ID and DATUMODESLANI is not null and " +
                   NotCancelled("d"),
               { { "ID", request } })
             .toInt() > 0;
}

QVariant AnswerFromFile(int request) {
  QueryRows asked =
      Rows("select z.IDENT, z.OBDRZENO, t.KMEN from SPREZKUMY z join PRTYP t on t.KOD = z.TYP where z.ID = :ID",
           { { "ID", request } });
  const auto letter = kAnswersToRequests.find(asked["KMEN"].Text());
  if (letter == kAnswersToRequests.end()) return {};
  // The letter must have left, name no request, and have a KDY no earlier than the receipt, so
  // that one recorded before this request came is not taken for its answer. Of several the highest
  // key wins.
  return Value(
      QString(R"(
    select max(d.ID) from DORUCOVANI d
     where d.SIDENT = :STUDY and d.TYPSOUBORU = :LETTER and d.ID_SPREZKUMY is null and d.DATUMODESLANI is not null
       and d.KDY >= :RECEIVED and %1 and %2)")
          .arg(IsFirstDispatch("d"), NotCancelled("d")),
      { { "STUDY", asked["IDENT"].Value() }, { "LETTER", letter->second }, { "RECEIVED", asked["OBDRZENO"].Value() } });
}

// Gives an empty string both when there is no such letter, since a comparison with null matches
// nothing, and when the request has no result yet.
static QString TypeOfAnswerFromFile(int request) {
  return Value("select d.TYPSOUBORU from DORUCOVANI d, SPREZKUMY z where d.ID = :ANSWER and z.ID = :ID and " +
                   VerdictOn("z") + " is not null",
               { { "ANSWER", AnswerFromFile(request) }, { "ID", request } })
      .toString();
}

// A change of the programme names the field that he asks for, which he may study in a new study. That of the form names
// the form.
QString WhatStaysInStudy(int request) {
  // The first branch that holds gives the only sentence, so for C an interruption already in force
  // goes before a planned one. An empty string also comes back when the request is not granted at
  // least in part.
  return Value(R"(
            select case when t.KMEN = 'C' and 'P' in (s.SSTAV, s.SNSTAV) then 'Studium je přerušené a zůstane tak.'
                        when t.KMEN = 'PZ' and 'Z' in (s.SSTAV, s.SNSTAV) then 'Studium je ukončené a zůstane tak.'
                        when t.KMEN = 'N' and 'O' in (s.SSTAV, s.SNSTAV) then 'Student už ročník opakuje a zůstane to tak.'
                        when t.KMEN = 'V' and s.SISP is not null and nvl(s.SDOISP, sysdate) >= trunc(sysdate)
                        then 'Student má dál individuální studijní plán.'
                        when t.KMEN = 'K' and s.SFST = trim(z.DATA) then 'Forma studia už je změněná a zůstane tak.'
                        when t.KMEN in ('C', 'PZ') and exists (select 1 from BUDSSTAV
                                                                where BSIDENT = s.SIDENT and BSTAVOD >= trunc(sysdate)
                                                                  and BSTAV = decode(t.KMEN, 'C', 'P', 'Z'))
                        then 'Ve studiu je zadaný budoucí stav a ten zůstane.'
                        when t.KMEN = 'SP' and exists (select 1 from STUDIUM own
                                                        where own.SOIDENT = s.SOIDENT and to_char(own.SFID) = trim(z.DATA))
                        then 'Student už je do požadovaného programu převedený a zůstane v něm.' end
              from SPREZKUMY z join PRTYP t on t.KOD = z.TYP join STUDIUM s on s.SIDENT = z.IDENT
             where z.ID = :ID and )" +
                   VerdictOn("z") + " in ('A', 'M')",
               { { "ID", request } })
      .toString();
}

// The decision that it names, the one that has ended the study, or the faculty's answer to the request itself.
QString WhyNothingIsContested(Dataset& request) {
  // The condition keeps %1 for the alias, because the query below uses it twice, for the cancelled
  // decision and for one that still stands.
  Where contested("%1.ID_SPREZKUMY = :ID and nvl(%1.REKTORATNI, 'N') <> 'A'", { { "ID", request["ID"].Value() } });
  if (!request["IDPUVDOC"].IsNull())
    contested = { "%1.ID = :ID", { { "ID", request["IDPUVDOC"].Value() } } };
  else if (request["TYP"].Text() == "F")
    contested = { "%1.TYPSOUBORU = 'ROZUKS' and trunc(%1.DATUMODESLANI) <= :RECEIVED",
                  { { "RECEIVED", request["OBDRZENO"].AsDay() } } };
  // Added only now, because the assignments above replace the values together with the text.
  contested.Values["STUDY"] = request["IDENT"].Value();
  // Gives a day only if every matching decision that was dispatched has been cancelled. If one was
  // cancelled and another sent in its place, the second still stands, the result is null and the
  // appeal has its object.
  const QDate cancelled =
      Value(QString(R"(
    select max(d.DATUMODESLANI) from DORUCOVANI d
     where d.SIDENT = :STUDY and d.DATUMODESLANI is not null and %1 and not %2
       and not exists (select 1 from DORUCOVANI other
                        where other.SIDENT = :STUDY and other.DATUMODESLANI is not null and %3 and %4))")
                .arg(contested.Text.arg("d"), NotCancelled("d"), contested.Text.arg("other"), NotCancelled("other")),
            contested.Values)
          .toDate();
  return cancelled.isNull() ? QString()
                            : "Rozhodnutí odeslané " + DateToText(cancelled) +
                                  ", proti kterému se student odvolal, fakulta stornovala.";
}

// Its letter and its months follow from that decision, not from the request.
static bool GaveScholarship(int request) {
  // Counts only while the request is granted in full, whereas RefuseDecidedScholarship stops a
  // deletion for any such decision.
  return !Value("select max(r.ID) from DP_ROZHODNUTI r join SPREZKUMY z on z.ID = r.ID_ZADOSTI where z.ID = :ID and " +
                    VerdictOn("z") + " = 'A'",
                { { "ID", request } })
              .isNull();
}

QString WhyReviewStands(int request) {
  // Collects every reason and not just the first, so that the clerk sees all at once. A letter
  // from a file is looked for only when no linked one was sent.
  QStringList why;
  if (WasReviewDecisionSent(request))
    why << "Rozhodnutí o žádosti už bylo odesláno.";
  else if (const QString answer = TypeOfAnswerFromFile(request); !answer.isEmpty())
    why << "Písemnost " + Quoted(GetCodeName("TPISEMNOSTI", answer)) + " už byla odeslána.";
  if (GaveSubjects(request)) why << "Předměty ze žádosti už byly přeneseny do zkouškových záznamů.";
  if (const QString stays = WhatStaysInStudy(request); !stays.isEmpty()) why << stays;
  if (GaveScholarship(request)) why << "Je podle ní rozhodnuto o doktorském stipendiu.";
  return why.join(' ');
}

// The document itself is not cancelled: it is the sender's, and a cancelled one could not be returned.
static void ReturnToFilingOffice(Dataset& request, const QString& personName) {
  // Most of the work depends on the record's key: a request without one, or a faculty where the
  // service is not active, needs no return and the deletion goes on.
  if (request["SPSLPODID"].IsNull() || !IsSpslActive(CurrentFaculty, true)) return;
  const SpslCase matter{ .Name = personName, .Ident = request["IDENT"].Text() };
  const SpslId record{ request["SPSLPODID"].Text(), request["SPSLPODZDROJ"].Text() };
  if (const SpslAnswer answer = ReturnSpslDocument(matter, record); !answer)
    throw Error("Nepodařilo se vrátit záznam zpět do podatelny. Akce bude přerušena.\r\n" + answer.ErrorText);
}

void DeleteRequest(Dataset& request, const QString& personName) {
  const int key = request["ID"].AsInt();
  const QVariantMap id{ { "ID", key } };
  // Claimed before the checks and kept until the function ends, so that they and the deletion
  // concern the same claimed row.
  const HeldRow claim("SPREZKUMY", key);
  claim.Require();
  RefuseOtherState(request);
  if (WasReviewDecisionSent(key)) throw Error("Žádost nelze smazat.\r\nRozhodnutí o ní už bylo odesláno.");
  RefuseTransferredSubjects(key);
  RefuseDecidedScholarship(key);
  // Follows the checks that may refuse, because a rollback would not take the return back. If it
  // throws, nothing has been deleted yet.
  ReturnToFilingOffice(request, personName);

  DbTransaction together;
  // Has to run while the request still exists, since the key of its document is read from that
  // row.
  Change("delete from DOCY where DOCTYP = 'PREZKUM' and DOCID = (select ZADOST from SPREZKUMY where ID = :ID)", id);
  // Asked again because subjects may have been transferred during the call to the filing office.
  // The next statement removes only untransferred ones, and a transferred row would be left naming
  // a deleted request.
  RefuseTransferredSubjects(key);
  Change("delete from XPOVINN where ID_ZADOSTI = :ID and XPOVINN is null", id);
  Change("delete from SPREZPRUCHOD where IDSPREZ = :ID", id);
  Change("delete from SPREZKUMY2REF where SPREZID = :ID", id);
  // Letters that wait are kept and marked, also those with an empty KLADNEROZH, which
  // OutdateAnswers leaves alone.
  Change("update DORUCOVANI set KLADNEROZH = 'X' where ID_SPREZKUMY = :ID and DATUMODESLANI is null", id);
  Change("delete from SPREZFORM_HODN where ZADOST = :ID", id);
  Change("delete from SPREZKUMY where ID = :ID", id);
  together.Commit();
}

void SendReceiptMail(Dataset& request, int person) {
  // Both parts are needed: a row with a UIDENT and a positive IDENT belongs to a student. The
  // choice decides the wording of the tags and whether the mail is tied to an application or to a
  // study.
  const bool applicant = !request["UIDENT"].IsNull() && request["IDENT"].AsInt() <= 0;
  const QString type = request["TYP"].Text();
  QStringList ignored;
  TemplatedMail mail{ .Application = "student",
                      .Template = "stud_prezkumy",
                      .Faculty = CurrentFaculty,
                      .Tags = { { "<typ>", applicant ? "odvolání" : GetCodeName("PRTYP", type) },
                                { "<typ_en>", applicant ? "appeal" : GetCodeNameEn("PRTYP", type) },
                                { "<obdrzeno>", DateToText(request["OBDRZENO"].AsDay()) } },
                      .Persons = { QString::number(person) },
                      .Errors = &ignored };
  if (applicant) {
    mail.Applications << request["UIDENT"].Text();
  } else {
    mail.Studies << request["IDENT"].Text();
  }
  SendMailNG(mail);
}
