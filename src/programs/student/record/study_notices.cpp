/*
 * Looks after the dates of a study that has ended and sends mails about changes of a study. The
 * first half goes through one table of date columns: CheckDatesAfterStudyEnd lists dates later
 * than the end, and RestoreStudyValuesFromHistory puts older values back when a new study takes
 * over. In the second half TagsOfStudy and MailToStudent build mails, Queue hands them over, and
 * the outcome is shown, collected in the caller's lines or returned.
 */
#include "programs/student/record/study_notices.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/checks/error_lines_window.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/mail/templated_mail.h"
#include "domain/letters/czech_wording.h"
#include "domain/rules/letter_texts.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// ---- dates after the end

namespace {

// Without Value a date is only reported. With it, Value names the column that the date belongs to
// and Subtype the kind of history record that holds its former value.
struct DateColumn {
  const char *Name, *Caption;
  const char *Subtype = nullptr, *Value = nullptr;  // of a date that a transfer restores from the history
};

constexpr DateColumn kStudyDateColumns[] = {
  { "SDDRUHFST", "Datum změny formy studia", "F", "SFST" },
  { "SDOBOR", "Datum změny oboru", "O", "SOBOR" },
  { "SDUCIT", "Datum od kdy je školitel 1" },
  { "SDFINANCE", "Datum změny způsobu financování ", "N", "SFINANCE" },
  { "SDVYOBEC", "Datum změny obce výuky", "M", "SVYOBEC" },
  { "SDVYJAZYK", "Datum změny jazyka výuky", "J", "SVYJAZYK" },
  { "SDSOCSTIP", "Datum od kdy soc. stipendium" },
  { "SDOSOCSTIP", "Datum do kdy soc. stipendium" },
  { "SDNSTAV", "Datum stud. stavu pro příští rok" },
};

}  // namespace

static QueryRows ReadStudy(int study) { return Rows("select * from STUDIUM where SIDENT = :ID", { { "ID", study } }); }

static bool IsAfter(const Field& date, const QDateTime& end) { return !date.IsNull() && date.AsDate() > end; }

void CheckDatesAfterStudyEnd(const EndedStudyDates& study) {
  QStringList report;
  Attempt([&] {
    QueryRows row = ReadStudy(study.Study);
    for (const DateColumn& column : kStudyDateColumns) {
      // In a transfer NewStudy is set and the dates with a Value are left to
      // RestoreStudyValuesFromHistory: SDOBOR is skipped, SDUCIT still reported.
      if (!IsAfter(row[column.Name], study.End) || (study.NewStudy && column.Value)) continue;
      report << PadOrCut(column.Caption, 35) + ": " + PadLeft(row[column.Name].Text(), 10);
    }
  });
  if (report.isEmpty()) return;
  const QStringList head{ "ID studia: " + QString::number(study.Study),
                          "Data vyšší než datum absolvování/ukončení studia: " + DateToText(study.End.date()),
                          QString(60, '-') };
  ShowMsg(
      "POZOR !!!\r\nByly nalezeny položky, které přesahují datum absolvování/ukončení studia.\r\nJe třeba je opravit ručně.");
  ShowErrorLines({ .Lines = head + report, .Caption = "Kontrola dat" });
}

static QueryRows HistoryBeforeEnd(const EndedStudyDates& study, const QString& type, const QString& subtype = {}) {
  // A null subtype matches every subtype. The newest change strictly before the end comes first,
  // with the higher HID deciding between equal dates, and the callers use only that first row.
  return Rows(R"(
    select HID, HDATUM, HINFO, HSKR, HROC from PLATNA_HISTORIE
     where HIDENT = :ID and HTAB = 'S' and HTYP = :TYP and (:PODTYP is null or HPODTYP = :PODTYP) and HDATUM < :KONEC
     order by HDATUM desc, HID desc)",
              { { "ID", study.Study }, { "TYP", type }, { "PODTYP", subtype }, { "KONEC", study.End } });
}

void RestoreStudyValuesFromHistory(const EndedStudyDates& study) {
  QueryRows row = ReadStudy(study.Study);
  for (const DateColumn& column : kStudyDateColumns) {
    if (!column.Value || !IsAfter(row[column.Name], study.End)) continue;
    QueryRows change = HistoryBeforeEnd(study, "M", column.Subtype);
    // With no change before the end there is nothing to go back to, and value and date stay as
    // they are.
    if (change.Empty()) continue;
    // A value held since the enrolment has no date of change, so its date column becomes empty
    // below.
    const QDateTime since = change["HDATUM"].AsDate();
    // With the end on 30 June 2023 and SDOBOR on 1 October 2023, a change of 1 February 2022 puts
    // its HINFO into SOBOR and that day into SDOBOR.
    Change(QString("update STUDIUM set %1 = :SINCE, %2 = :VALUE where SIDENT = :ID").arg(column.Name, column.Value),
           { { "SINCE", since == study.Enrolled ? QDateTime() : since },
             { "VALUE", change["HINFO"].Text() },
             { "ID", study.Study } });
    // The record just used passes to the new study, dated with the end of the old one, so NewStudy
    // has to hold its ID. It no longer counts in the history of the old study.
    Change("update HIST set HIDENT = :STUDY, HDATUM = :KONEC where HID = :ID",
           { { "STUDY", study.NewStudy }, { "KONEC", study.End }, { "ID", change["HID"].Value() } });
  }
  QueryRows state = HistoryBeforeEnd(study, "S");
  // Without a state before the end, the study falls back to SROKP and the first year.
  const QString year = state.Empty() ? row["SROKP"].Text() : state["HSKR"].Text();
  const QString yearOfStudy = state.Empty() ? "1" : state["HROC"].Text();
  if (year.isEmpty() || yearOfStudy.isEmpty()) return;
  Change("update STUDIUM set SSKR = :SKR, SROC = :ROC where SIDENT = :ID",
         { { "SKR", year }, { "ROC", yearOfStudy }, { "ID", study.Study } });
}

// ---- mails

static void AddNames(std::vector<MailTag>& tags, const QString& tag, const QString& table, const QString& code) {
  // A code X named Y reads "X - Y" for OBOR and plain "Y" for the other tables; both languages get
  // the prefix.
  const QString prefix = table == "OBOR" ? code + " - " : QString();
  tags.push_back({ "<" + tag + ">", prefix + GetCodeName(table, code) });
  tags.push_back({ "<" + tag + "_en>", prefix + GetCodeNameEn(table, code) });
}

static std::vector<MailTag> TagsOfStudy(Dataset& study) {
  std::vector<MailTag> tags;
  AddNames(tags, "fakulta", "FAK", study["SFAK"].Text());
  AddNames(tags, "druh", "DRUH", study["SDRUH"].Text());
  AddNames(tags, "fst", "FST", study["SFST"].Text());
  AddNames(tags, "obor", "OBOR", study["SOBOR"].Text());
  return tags;
}

static TemplatedMail MailToStudent(Dataset& study, const QString& name, const std::vector<MailTag>& tags) {
  return { .Application = "student",
           .Template = name,
           .Faculty = CurrentFaculty,
           .Tags = tags,
           .Persons = { study["SOIDENT"].Text() },
           .Studies = { study["SIDENT"].Text() } };
}

// The reports say whether a mail went, so the cause is not shown beside them.
static bool Queue(TemplatedMail mail, const QString& copyTo = {}) {
  QStringList causes;
  // The mail is a copy, so this pointer to a local list does not reach the caller's mail, which
  // can be queued again.
  mail.Errors = &causes;
  return copyTo.isEmpty() ? SendMailNG(mail) : SendMailNG_Kopie(mail, copyTo);
}

bool IsGraduationMailEnabled(const QString& faculty, const QString& kind, QStringList* lines) {
  const QString caption = "Zjišťování konfig. parametru \"exe_student_absol_obor\" (chyba)";
  // Only a program that works for one faculty narrows the search. Otherwise the null faculty lets
  // every row of the kind match, and the order by CFAK settles which comes first.
  const bool byFaculty = WorksForOneFaculty();
  try {
    return Value(R"(
      select CVALUE from WCONFIG
       where CMODUL = 'stev' and CNAME = 'exe_student_absol_obor' and CLEVEL1 = :KIND
         and (:FACULTY is null or CFAK = :FACULTY)
       order by CFAK)",
                 { { "KIND", kind }, { "FACULTY", byFaculty ? faculty : QString() } }, caption)
               .toInt() == 1;
  } catch (const Error& error) {
    TellOrCollect(lines ? caption : error.Text, lines);
    // A setting that could not be read counts as switched off.
    return false;
  }
}

void SendGraduationMail(Dataset& study, QStringList* lines) {
  const bool sent = Queue(MailToStudent(study, "stud_sstav_abs", TagsOfStudy(study)));
  TellOrCollect(sent ? "Odeslán e-mail o absolvování studia." : "Odeslání e-mailu o absolvování studia se nezdařilo.",
                lines);
}

void SendVisaObligationMail(const VisaNotice& notice) {
  const QStringList addresses = ShownLines(notice.Recipients).split('\n', Qt::SkipEmptyParts);
  QString report = "Vízová povinnost pro: " + notice.Name + " - " + notice.Citizenship + ".";
  if (!addresses.isEmpty()) {
    std::vector<MailTag> tags = TagsOfStudy(notice.Study);
    AddNames(tags, "sstav", "STAV", notice.Study["SSTAV"].Text());
    tags.insert(tags.end(), { { "<jmeno>", notice.Name },
                              { "<datum>", notice.Study["SDSTAV"].Text() },
                              { "<sident>", notice.Study["SIDENT"].Text() },
                              { "<obcanstvi>", notice.Citizenship } });
    const bool sent = Queue({ .Application = "student",
                              .Template = "vizova_povinnost",
                              .Faculty = CurrentFaculty,
                              .Tags = tags,
                              .Mails = addresses });
    report += notice.Lines ? "" : "\r\n";
    report += sent ? " E-mail o vízové povinnosti odeslán." : " E-mail o vízové povinnosti se nezdařilo odeslat.";
  }
  // Without recipients no message is shown, whereas a caller that collects lines still gets the
  // first sentence; at InstallationC such a caller gets nothing.
  const bool silent = notice.Lines ? AtInstallation(Settings().InstallationC) : addresses.isEmpty();
  if (!silent) TellOrCollect(report, notice.Lines);
}

void SendVisaMailOfCurrentStudy(const QString& recipients, QStringList* lines) {
  TFStudent& f = *FStudent;
  // The visible label is what marks the student as subject to the visa duty, so the window has to
  // show this study before the call.
  if (!f.LVizovaPovinnost.Visible() || f.QStud1["SDRUH"].AsLetter() == 'R') return;
  SendVisaObligationMail({ .Study = f.QStud1,
                           .Recipients = recipients,
                           .Name = f.LidCJmeno.Caption(),
                           .Citizenship = GetCodeListColumn("ZEM", f.QStudVyber["SOBC"].Text(), "NAZEV"),
                           .Lines = lines });
}

void SendInternshipTakeoverMail(Dataset& study, const QString& name, int request) {
  // The passed name stands in when the query yields no better one.
  QString student = name;
  Attempt([&] {
    student = Value("select fun_format_osoba_id(:ID, 'sident', 0) from DUAL", { { "ID", study["SIDENT"].Value() } },
                    "Příprava e-mailu (fun_format_osoba_id)")
                  .toString();
  });
  TemplatedMail mail =
      MailToStudent(study, "prevzeti_staze", { { "<id>", QString::number(request) }, { "<student>", student } });
  mail.Application = "staze_uc";
  QString report = "Odeslán e-mail o převzetí stáže studijním oddělením\r\n";
  report += Queue(mail) ? "studentovi a " : "studentovi (nezdařilo se) a ";

  const QString supervisor = study["SUCIT"].Text();
  // The same template and tags now go to the supervisor, so the student's mail has to be queued
  // before the recipients are replaced. Clearing Studies takes the student's study out of the
  // second mail.
  mail.Persons = { GetCodeListColumn("ZAM", supervisor, "OIDENT") };
  mail.Teachers = { supervisor };
  mail.Studies = {};
  ShowMsg(report + (Queue(mail) ? "školiteli." : "školiteli (nezdařilo se)."));
}

NoticesSent SendNewAccreditationMail(const AccreditationNotice& notice) {
  const int study = notice.Study["SIDENT"].AsInt();
  const QString faculty = notice.Study["SFAK"].Text();
  std::vector<MailTag> tags{ { "<sident>", QString::number(study) },
                             { "<fakulta>", GetFacultyNameInCase(faculty, { .Case = 2 }) },
                             { "<fakulta_en>", GetCodeNameEn("FAK", faculty) },
                             { "<datum>", DateToText(notice.Date) },
                             { "<popis_studia>", GetStudyDescription({ .Record = study }) },
                             { "<popis_studia2>", GetStudyDescription({ .Record = study, .Variant = 2 }) },
                             { "<popis_studia_en>", GetStudyDescription({ .Record = study, .English = true }) } };
  AddNames(tags, "program", "STUPR", notice.Study["SSTUPR"].Text());
  const TemplatedMail mail = MailToStudent(notice.Study, "prevod_nova_akreditace", tags);
  const bool sent = Queue(mail);
  // The copy is tried even when the first mail failed. An empty CopyAddress gives false for the
  // second result without a call.
  return { sent, !notice.CopyAddress.isEmpty() && Queue(mail, notice.CopyAddress) };
}
