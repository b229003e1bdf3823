/*
 * Writes decisions on attachments to UPPRILOHA and carries them over to the person's other
 * applications. An Attachment is read from its row; WriteApproval then settles whether the
 * decision is shared, updates the flags, adds copies where an application lacks one and finally
 * settles UVZDELANI in PRIHLASKA. That last step reads the flags just written, so the order
 * matters. ApprovalChange brings the request in and takes the outcome back. Retyping and new
 * applications reuse parts of this path, while verification shares only the flag update.
 */
#include "domain/documents/attachments/attachment_approval.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/applicants/applicant_records.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/mail/templated_mail.h"
#include "domain/persons/change_date_dialog.h"
#include "domain/rules/application_result.h"
#include "domain/rules/letter_texts.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

// The attachment asked about is left out, so the answer tells whether the proof would stand
// without it. A null UPSTORNO counts as not cancelled, like any value other than 'T'.
bool IsProvenByAnother(int attachment, const QString& type, int application) {
  return Value(R"(
          select count(*) from UPPRILOHA P join NUCHA N on N.UIDENT = P.UPUIDENT and N.USKR = P.UPSKR
           where N.UIDENT = :ID and P.UPPAPLIKACE = :TYP and P.UPSCHVALENO = 'A' and nvl(P.UPSTORNO, '-') <> 'T'
             and P.UPPID <> :THIS)",
               { { "ID", application }, { "TYP", type }, { "THIS", attachment } },
               "Chyba při zjišťování počtu schválených příloh (" + type +
                   ") pro nastavení položky \"Předchozí vzdělání řádně doloženo\"")
             .toInt() > 0;
}

namespace {

// Needs the alias N for NUCHA and four bound values. SharedBy supplies them, except in
// TakeApprovedAttachments, which has no attachment yet and binds them itself.
const char kOfPerson[] = "N.UOIDENT = :OSOBA and N.UFAK = :FAKULTA and N.UDRUH = :DRUH and N.USKR = :ROK";
// Of one admission year. A closed file keeps what was decided on.
QString Sharing() { return kOfPerson + (" and " + OpenFileCondition("N.")); }
// The attachments of the type that count in those applications.
QString SharedOnes() {
  return " from UPPRILOHA P join NUCHA N on N.UIDENT = P.UPUIDENT and N.USKR = P.UPSKR where " + Sharing() +
         " and P.UPPAPLIKACE = :TYP and nvl(P.UPSTORNO, '-') <> 'T'";
}

struct Attachment {
  int Id;
  QString Type, Year;
  int Application = 0;
  bool Approved = false, Shared = false;
  int Days = 0;  // for which it is valid; below 1 = for ever
  QDate Inserted, ValidTo;

  explicit Attachment(int id) : Id(id) {
    // The left join keeps an attachment whose type is not in TYPYPRILOH, so that it is not
    // reported as gone.
    QueryRows row = Rows(R"(
        select P.UPPAPLIKACE, P.UPUIDENT, P.UPSCHVALENO, P.UPSKR, P.UPPDVLOZENI, P.UPDPLATIDO, T.DOBAPLATNOSTI, T.SPOLFAKDRUH
          from UPPRILOHA P left join TYPYPRILOH T on T.KOD = P.UPPAPLIKACE
         where P.UPPID = :ID)",
                         { { "ID", id } });
    if (row.Empty()) throw Error("Příloha již neexistuje.");
    Type = row["UPPAPLIKACE"].Text();
    Application = row["UPUIDENT"].AsInt();
    Approved = row["UPSCHVALENO"].Text() == "A";
    Year = row["UPSKR"].Text();
    Shared = WorksOnApplications() && row["SPOLFAKDRUH"].Text() == "T";
    Days = row["DOBAPLATNOSTI"].AsInt();
    Inserted = row["UPPDVLOZENI"].IsNull() ? Clock().date() : row["UPPDVLOZENI"].AsDay();
    // Read only for types of limited validity. For the others it stays null, and WriteApproval
    // then writes a null UPDPLATIDO.
    if (Days > 0) ValidTo = row["UPDPLATIDO"].AsDay();
  }

  // Binds what Sharing and SharedOnes need. The year and the type come from the attachment's own
  // row, the rest from the caller.
  QVariantMap SharedBy(const SharingApplications& sharing, QVariantMap more = {}) const {
    more.insert({ { "OSOBA", sharing.Person },
                  { "FAKULTA", sharing.Faculty },
                  { "DRUH", sharing.StudyKind },
                  { "ROK", Year },
                  { "TYP", Type } });
    return more;
  }

  // Those that a decision on this one decides, too. A bad file says nothing of another one, handed in elsewhere, and
  // one that was rejected there stays so. An appeal that was granted on condition of the documents keeps them.
  QString Followers(const QVariant& decision) const {
    // Name and type are compared as one text, such as "diplom" and "pdf" as diplom.pdf. Null joins
    // as nothing in Oracle, so two rows without a file both give a lone dot and count as the same.
    const QString same = QString(R"(
        P.UPPNAZEVS || '.' || P.UPPTYPS = (select UPPNAZEVS || '.' || UPPTYPS from UPPRILOHA where UPPID = %1))")
                             .arg(Id);
    const QString unbound = " and not (nvl(N.UVPRPREZKUM, 'X') = 'D' and nvl(N.UPODKLADY, 'N') = 'A')";
    // With A, the shared ones that are not rejected follow, and a rejected one does if it is the
    // same file. N works alike but passes over the appeals described above. With Z only the same
    // file follows, again without those appeals.
    return SharedOnes() + (decision == "A" ? "" : unbound) + " and (" +
           (decision == "Z" ? "" : "nvl(P.UPSCHVALENO, '-') <> 'Z' or ") + same + ")";
  }

  // Sets a flag and more columns here and, where the flag differs, in the other sharing applications. Counts the
  // latter. A second one in the same application is another document.
  int SetFlag(const QString& flag, const Where& more, const SharingApplications& sharing,
              const QString& caption) const {
    // The flag is spliced in as a column name, and the new value must come in more.Values under
    // HODNOTA, which both updates bind.
    const QString update = "update UPPRILOHA set " + flag + " = :HODNOTA, " + more.Text;
    QVariantMap values = more.Values;
    values["ID"] = Id;
    Change(update + " where UPPID = :ID", values, caption);
    if (!Shared) return 0;
    values["OWN"] = Application;
    // Rows that already have the value are passed over, so they keep their own approver and date
    // and are not counted. The nvl on both sides makes a null flag comparable. For approval the
    // decision limits who follows; other flags go to all the shared ones, whatever their file.
    return Change(update + " where UPUIDENT <> :OWN and nvl(" + flag +
                      ", '-') <> nvl(:HODNOTA, '-') and UPPID in (select P.UPPID" +
                      (flag == "UPSCHVALENO" ? Followers(values["HODNOTA"]) : SharedOnes()) + ")",
                  SharedBy(sharing, values), caption);
  }
};

// Returns the number of rows added. A null ONLY matches every sharing application. One that
// already has an attachment of the type gets no copy, unless what it has is rejected or cancelled;
// this also keeps the source's own application from receiving a second one. The copy takes over
// the approval, its date and its approver, and the approver also stands as the one who uploaded it
// if there is a file name or type.
int CopyIntoSharingApplications(const Attachment& attachment, const SharingApplications& sharing,
                                const QVariant& only = {}) {
  return Change(R"(
      insert into UPPRILOHA (UPUIDENT, UPSIDENT, UPSKR, UPPAPLIKACE, UPPTYPS, UPPNAZEVS, UPPSOUBOR, UPULOZISTEID,
                             UPULOZISTETYP, UPSCHVALENO, UPDPLATIDO, UPKDOSCHVALIL, UPPKDOVLOZIL, UPPDVLOZENI)
      select N.UIDENT, N.USIDENT, N.USKR, S.UPPAPLIKACE, S.UPPTYPS, S.UPPNAZEVS, S.UPPSOUBOR, S.UPULOZISTEID,
             S.UPULOZISTETYP, S.UPSCHVALENO, S.UPDPLATIDO, S.UPKDOSCHVALIL,
             case when S.UPPSOUBOR is not null or S.UPPTYPS is not null then S.UPKDOSCHVALIL end,
             case when S.UPPSOUBOR is not null or S.UPPTYPS is not null then sysdate end
        from NUCHA N, UPPRILOHA S
       where S.UPPID = :ID and N.UIDENT = nvl(:ONLY, N.UIDENT) and )" +
                    Sharing() + R"(
         and not exists (select 1 from UPPRILOHA P
                          where P.UPUIDENT = N.UIDENT and P.UPSKR = N.USKR and P.UPPAPLIKACE = :TYP
                            and nvl(P.UPSCHVALENO, '-') <> 'Z' and nvl(P.UPSTORNO, '-') <> 'T'))",
                attachment.SharedBy(sharing, { { "ID", attachment.Id }, { "ONLY", only } }),
                "Chyba - od/schválení ostatních společných příloh (2b)");
}

// The first letter of the kind of study decides which type counts: DSS for B and M, DVS for D and
// N. So DSS in an application of kind N proves nothing here. Outside the applicants' program only
// an approval tied to an application passes, so taking an approval back there leaves the education
// as it is.
bool ProvesEducation(const Attachment& attachment, const ApprovalChange& change) {
  const QString kind = change.Sharing.StudyKind.left(1);
  const bool fits =
      (attachment.Type == "DSS" && IsOneOf(kind, "BM")) || (attachment.Type == "DVS" && IsOneOf(kind, "DN"));
  // The study office only brings what an admission still lacks.
  const bool mayDecide = WorksOnApplications() || (change.Application > 0 && change.NewValue == "A");
  return mayDecide && fits && GetFacultyParams().uchVzdelaniDlePriloh &&
         GetForeignDocumentState(change.Application).Kind == 0;
}

// The others for which the same education counts, as when it is ticked by hand, also where they are of another kind of
// study than those that share attachments. Who was admitted by a decision that has left keeps his proof.
QString SharingEducation() {
  // In SQL "and" binds tighter than "or": the kind must be the same, or the type is DSS and the
  // other kind is B or M. A DSS from a B application thus reaches an M one, while DVS from D stays
  // within D.
  return R"(
  select o.UIDENT, case when o.UPRIJAT = 'A' and )" +
         DecisionDispatched("o.UIDENT") + R"( then 'A' end PRIJAT
    from PRIHLASKA a
    join PRIHLASKA o on o.UOIDENT = a.UOIDENT and o.USKR = a.USKR and o.UFAK = a.UFAK and o.UIDENT <> a.UIDENT
                    and (o.UDRUH = a.UDRUH or :TYP = 'DSS' and o.UDRUH in ('B', 'M'))
   where a.UIDENT = :ID order by o.UIDENT)";
}

// Must run after the flags are written, because IsProvenByAnother reads them from the table.
// Taking an approval back leaves the education proven if another approved attachment of the type
// remains in the application.
void SettleEducation(const Attachment& attachment, ApprovalChange& change) {
  const bool proven = change.NewValue == "A" || IsProvenByAnother(attachment.Id, attachment.Type, change.Application);
  QStringList applications = { QString::number(change.Application) };
  if (attachment.Shared) {
    for (Dataset& row : Rows("select distinct N.UIDENT" + attachment.Followers(change.NewValue),
                             attachment.SharedBy(change.Sharing))) {
      // An application that still has its own proof is left out when the proof is withdrawn. The
      // same number may enter the list twice, which does no harm inside "in".
      if (proven || !IsProvenByAnother(attachment.Id, attachment.Type, row["UIDENT"].AsInt()))
        applications << row["UIDENT"].Text();
    }
  }
  if (GetFacultyParams().uchVzdSpol) {
    for (Dataset& row : Rows(SharingEducation(), { { "ID", change.Application }, { "TYP", attachment.Type } })) {
      // PRIJAT protects only against losing the proof; when the education is proven, the
      // application is included anyway.
      const bool keeps =
          row["PRIJAT"].AsFlag() || IsProvenByAnother(attachment.Id, attachment.Type, row["UIDENT"].AsInt());
      if (proven || !keeps) applications << row["UIDENT"].Text();
    }
  }
  // Where the faculty assesses foreign education, its decision counts, as for the application at hand.
  change.Applications = "UIDENT in (" + applications.join(", ") +
                        ") and nvl(UABSVS_ZAHRDOKLAD, '-') <> '60' and nvl(UABSSS_ZAHRDOKLAD, '-') <> '25'";
  // Only rows with a different value are touched, so UKDO and UDT keep telling who last really
  // changed something. Closed files are skipped here, but the condition handed back in
  // Applications does not exclude them.
  Change(
      "update PRIHLASKA set UVZDELANI = :DOLOZENO, UVPRPREPOCITAT = 'A', UKDO = :KDO, UDT = sysdate"
      " where nvl(UVZDELANI, '-') <> :DOLOZENO and " +
          OpenFileCondition() + " and " + change.Applications.Text,
      { { "DOLOZENO", proven ? "A" : "N" }, { "KDO", CurrentLogin } },
      "Položku \"Předchozí vzdělání řádně doloženo\" se nepodařilo změnit");
  change.EducationChanged = true;
}

// Beside an approved one, what is not approved is a bad copy: the others are not.
bool IsDecidedAlone(const Attachment& attachment, const ApprovalChange& change) {
  if (change.NewValue == "A") return false;
  // For an approved attachment only a second approved one in the same application makes the
  // decision a lone one. For one not yet approved, an approved one in any of the sharing
  // applications is enough: rejecting an undecided scan then leaves the good one elsewhere
  // untouched.
  if (attachment.Approved) return IsProvenByAnother(attachment.Id, attachment.Type, change.Application);
  return !Rows("select P.UPPID" + SharedOnes() + " and P.UPSCHVALENO = 'A'", attachment.SharedBy(change.Sharing))
              .Empty();
}

// Expects a fragment that starts with "from" and ends inside its "where", as SharedOnes and
// Followers build it. The application at hand is dropped from the result, since callers report on
// the others.
QStringList ApprovedIn(const QString& ones, const Attachment& attachment, const ApprovalChange& change) {
  QStringList applications;
  for (Dataset& row : Rows("select distinct N.UIDENT" + ones + " and P.UPSCHVALENO = 'A' order by 1",
                           attachment.SharedBy(change.Sharing)))
    applications << row["UIDENT"].Text();
  applications.removeAll(QString::number(change.Application));
  return applications;
}

// Takes the attachment by value because Shared is switched off below for a decision that concerns
// this one alone; the later steps then leave out the sharing applications. The caller must have a
// transaction open, which holds the lock and keeps the writes together.
void WriteApproval(Attachment attachment, ApprovalChange& change) {
  if (attachment.Shared) {
    // Before the first write: two users who have both changed a row would wait for each other.
    Change("lock table UPPRILOHA in share row exclusive mode");
    attachment.Shared = !IsDecidedAlone(attachment, change);
  }
  // Has to be asked before SetFlag: afterwards these rows are no longer approved and could not be
  // found.
  if (attachment.Shared && change.NewValue != "A")
    change.LostElsewhere = ApprovedIn(attachment.Followers(change.NewValue), attachment, change);
  const Where columns("UPDPLATIDO = :PLATIDO, UPKDOSCHVALIL = :KDO",
                      { { "HODNOTA", change.NewValue },
                        { "PLATIDO", attachment.ValidTo.isNull() ? QVariant() : attachment.ValidTo.startOfDay() },
                        { "KDO", CurrentUserId } });
  int others = attachment.SetFlag("UPSCHVALENO", columns, change.Sharing, "Příznak \"Schváleno\" se nepodařilo změnit");
  // A copy of a wrong one would take the place of the right one that comes later.
  if (attachment.Shared && change.NewValue == "A") others += CopyIntoSharingApplications(attachment, change.Sharing);
  change.OthersChanged = others > 0;
  // Asked after the write on purpose: what is still approved now is a different file that the
  // rejection did not reach.
  if (attachment.Shared && attachment.Approved && change.NewValue == "Z")
    change.ApprovedElsewhere = ApprovedIn(SharedOnes(), attachment, change);
  if (ProvesEducation(attachment, change)) SettleEducation(attachment, change);
}

}  // namespace

bool SetAttachmentApproved(ApprovalChange& change) {
  // Copies only the four fields of the request, so results left from an earlier call are cleared.
  // The same copy is put back after an error, so that the caller is not told of changes that were
  // not kept.
  const ApprovalChange asked{ change.Attachment, change.NewValue, change.Application, change.Sharing };
  change = asked;
  try {
    Attachment attachment(change.Attachment);
    if (attachment.Days > 0 && change.NewValue == "A") {
      // A stored date is offered again; without one, the days of validity are counted from the
      // insertion, so 30 days offer the thirtieth day after it. The question comes before the
      // transaction, so no lock is held while the user thinks. Cancelling writes nothing.
      const QDate offered =
          attachment.ValidTo.isNull() ? attachment.Inserted.addDays(attachment.Days) : attachment.ValidTo;
      const auto answer =
          AskDate({ .Label = "Do kdy je dokument platný", .Date = offered.startOfDay(), .After = Future::Allowed });
      if (!answer) return false;
      attachment.ValidTo = answer->date();
    }
    DbTransaction together;
    WriteApproval(attachment, change);
    together.Commit();
    return true;
  } catch (const Error& error) {
    change = asked;
    return !ShowMsg(error.Text);
  }
}

// Does not clear earlier results as SetAttachmentApproved does, so the caller should pass a fresh
// change.
void WriteAttachmentRejected(ApprovalChange& change) {
  change.NewValue = "Z";
  WriteApproval(Attachment(change.Attachment), change);
}

// Takes the highest UPPID of each shared type. The source may lie in a closed file, because
// kOfPerson is used without the condition on open ones; the receiving application must be open, as
// the copying checks that.
TakenProofs TakeApprovedAttachments(int application, const QString& year, const SharingApplications& sharing) {
  TakenProofs taken;
  for (Dataset& approved : Rows(QString(R"(
         select max(P.UPPID) ID
           from UPPRILOHA P join NUCHA N on N.UIDENT = P.UPUIDENT and N.USKR = P.UPSKR
           join TYPYPRILOH T on T.KOD = P.UPPAPLIKACE and T.SPOLFAKDRUH = 'T'
          where %1 and N.UIDENT <> :ID and P.UPSCHVALENO = 'A' and nvl(P.UPSTORNO, '-') <> 'T'
          group by P.UPPAPLIKACE order by 1)")
                                    .arg(kOfPerson),
                                { { "OSOBA", sharing.Person },
                                  { "FAKULTA", sharing.Faculty },
                                  { "DRUH", sharing.StudyKind },
                                  { "ROK", year },
                                  { "ID", application } },
                                "Nepodařilo se zjistit schválené společné přílohy")) {
    const Attachment attachment(approved["ID"].AsInt());
    // No row was added, for instance because the application has its own, so this type must not be
    // reported as taken.
    if (CopyIntoSharingApplications(attachment, sharing, application) == 0) continue;
    taken.Any = true;
    if (attachment.Type == "DSS") taken.SchoolCertificate = true;
    // Only reports that the education is proven; writing it to the application is left to the
    // caller.
    if (ProvesEducation(attachment, { .Application = application, .Sharing = sharing })) taken.Education = true;
  }
  return taken;
}

// The row is read before and after retype, since both types are needed to compare what the
// attachment proved and what it proves now.
void RetypeApproved(ApprovalChange& change, const std::function<void()>& retype) {
  Attachment former(change.Attachment);
  retype();
  Attachment now(change.Attachment);
  if (former.Shared && former.Type != now.Type) change.ApprovedElsewhere = ApprovedIn(SharedOnes(), former, change);
  // Keeps SettleEducation away from the sharing applications, whose copies still have the former
  // type.
  former.Shared = now.Shared = false;
  // The former type is settled as no longer approved, the new one as approved. A kind of study
  // accepts only one of DSS and DVS, so at most one round settles anything: changing DSS to DVS in
  // a B application withdraws the proof unless another DSS stands.
  for (const auto& [attachment, value] : { std::pair(&former, "N"), { &now, "A" } }) {
    change.NewValue = value;
    if (former.Type != now.Type && ProvesEducation(*attachment, change)) SettleEducation(*attachment, change);
  }
}

bool SetAttachmentVerified(int attachment, const QString& newValue, const SharingApplications& sharing) {
  try {
    DbTransaction together;
    Attachment(attachment)
        .SetFlag("UPOVERENO", { "UPKDOOVERIL = :KDO", { { "HODNOTA", newValue }, { "KDO", CurrentUserId } } }, sharing,
                 "Příznak \"Ověřeno\" se nepodařilo změnit");
    together.Commit();
    return true;
  } catch (const Error& error) {
    return !ShowMsg(error.Text);
  }
}

// The letter of the agenda serves three times: it selects the template, prefixes the record's
// columns and prefixes the tags. With S the column is SIDENT and the tag <sident>. Other letters
// have no template here and end with a message.
void SendAttachmentRejectedMail(Dataset& record, const QString& attachmentType) {
  const QString kind = AgendaLetter();
  const QString about = "o zamítnutí přílohy (" + GetCodeName("TYPYPRILOH", attachmentType) + ")";
  if (!IsOneOf(kind, "SU")) {
    ShowMsg("Nelze odeslat e-mail " + about + ".\r\nNedostatečná data (modul)");
    return;
  }
  const bool student = kind == "S";
  const auto column = [&](const char* name) { return record[kind + name].Text(); };
  const QString tag = "<" + kind.toLower();
  TemplatedMail mail{ .Application = student ? "student" : "uchazec",
                      .Template = student ? "zamitnuta_priloha_stud" : "zamitnuta_priloha_ucha",
                      .Faculty = CurrentFaculty,
                      .Tags = { { tag + "ident>", column("IDENT") },
                                { tag + "oident>", column("OIDENT") },
                                { "<typ_nazev>", GetCodeName("TYPYPRILOH", attachmentType) },
                                { "<typ_anazev>", GetCodeNameEn("TYPYPRILOH", attachmentType) } },
                      .Persons = { column("OIDENT") } };
  (student ? mail.Studies : mail.Applications) << column("IDENT");
  // Each code gives a Czech and an English tag, such as <sfak_nazev> and <sfak_anazev>. For OBOR
  // the code is put before the name.
  for (const char* table : { "FAK", "FST", "DRUH", "OBOR" }) {
    const QString code = column(table);
    const QString before = QString(table) == "OBOR" ? code + " - " : QString();
    mail.Tags.push_back({ tag + QString(table).toLower() + "_nazev>", before + GetCodeName(table, code) });
    mail.Tags.push_back({ tag + QString(table).toLower() + "_anazev>", before + GetCodeNameEn(table, code) });
  }
  const QString whom = student ? "Studentovi" : "Uchazeči";
  ShowMsg(SendMailNG(mail) ? whom + " byl odeslán e-mail " + about + "."
                           : "Odeslání e-mailu " + whom.toLower() + " " + about + " se nezdařilo.");
}
