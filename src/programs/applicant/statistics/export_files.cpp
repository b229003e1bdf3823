/*
 * Writes applications as lines of text: addresses under headings, bar code data, those not
 * admitted, and the ministry's statistics. The first three walk the source that the caller has put
 * into the ExportRun, in its order, and hand finished lines back to the run. The ministry file
 * instead runs its own query, lends it to the run as the source while it walks the rows, and fills
 * the run's table besides the text. Refusing a question at the start ends the export with Abort
 * before a line is written.
 */
#include "programs/applicant/statistics/export_files.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/applicants/admission_outcome.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/places.h"
#include "domain/reports/export_window.h"
#include "domain/rules/state_register_batches.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/admission/ministry_file_dialog.h"
#include "programs/applicant/statistics/applications_of_admission.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// The source must be set before this is called. Step comes before the write, so rows that a writer
// then leaves out are stepped over as well.
static void ForEachRow(ExportRun& run, const std::function<void(Dataset& row)>& write) {
  for (run.Source->First(); !run.Source->Eof(); run.Source->Next()) {
    run.Step();
    write(*run.Source);
  }
}

static QString PostCode(const QString& code, int firstWidth = 3) {
  const QString digits = QString(code).remove(' ');
  if (digits.size() > 5) return code;  // of another country
  // Spaces are dropped first, so 60200 and 602 00 both give 602 00. With a firstWidth of 5 the
  // first part is padded by two, which makes a full code 8 characters long.
  return PadOrCut(digits.left(3), firstWidth) + ' ' + digits.mid(3);
}

// A long name is cut, the number of the house stays.
static QString Street(const QString& street) {
  constexpr int kWidth = 30;
  const QString number = street.section(' ', -1);
  // The last word counts as a number only if it starts with 1 to 9 and has at most 15 characters;
  // otherwise the text is simply cut. A street of 35 characters ending in 12 keeps its first 27,
  // then a space and 12, which makes 30.
  if (street.size() <= kWidth || number.size() > kWidth / 2 || number.left(1).toInt() == 0) return street.left(kWidth);
  return street.left(kWidth - 1 - number.size()) + ' ' + number;
}

// ---- addresses

static constexpr int kAddressLine = 121;

static QString AddressHeading(Dataset& row, const QString& group, const QString& codeList) {
  const auto named = [&](const char* table, const char* column) {
    return GetCodeName(table, row[column].Text()).left(10);
  };
  // The whole heading is cut to the width of the line, so a long name of the group can push the
  // kind and the form of study out of it.
  return PadOrCut(QString(40, '*') + PadOrCut(row["UFAK"].Text(), 5).left(4) + ' ' + GetCodeName(codeList, group) +
                      ' ' + named("DRUH", "UDRUH") + ' ' + named("FST", "UFST"),
                  kAddressLine);
}

static QString AddressName(Dataset& row) {
  const QString title = row["UTITUL"].Text(), name = (row["UJMENO"].Text() + ' ' + row["UPRIJMENI"].Text()).trimmed();
  // With the space between them, title and name fill at most 40: 5 and 34 still fit. A title that
  // does not fit is dropped, so that it takes no room from the name.
  const bool titleFits = !title.isEmpty() && title.size() + name.size() < 40;
  return PadOrCut(titleFits ? title + ' ' + name : name, 40);
}

static QString AddressLine(Dataset& row) {
  const QString which = row["UUJAKAADR"].Text();
  // Without a choice in UUJAKAADR the P2 address is used if it has a town. With one, T takes the
  // columns without P2 and any other value those with it.
  const bool delivery = which.isEmpty() ? !row["UMESTOP2"].IsNull() : which != "T";
  const auto of = [&](const char* column) { return row[column + QString(delivery ? "P2" : "")].Text(); };
  const QString country = GetForeignCountryNameEn(of("USTAT"));
  QString town = PadOrCut(of("UMESTO"), 30) + PadOrCut(country, 60);
  // The country is already part of the text here, so town and country both go into capitals.
  if (!country.isEmpty()) town = town.toUpper();
  return AddressName(row) + PadOrCut(of("UBYT"), 50) + PadOrCut(Street(of("UULICE")), 30) +
         PadOrCut(PostCode(of("UPSC"), 5), 8) + town;  // a short or missing code shifts no town
}

void WriteAddressFile(ExportRun& run) {
  const bool byProgramme = SameCode(Settings().AddressGroupingByProgrammeFaculty, run.Faculty);
  const char* group = byProgramme ? "USTUPR" : "UOBOR";
  QStringList before;
  ForEachRow(run, [&](Dataset& row) {
    const QStringList key{ row["UFAK"].Text(), row["UDRUH"].Text(), row["UFST"].Text(), row[group].Text() };
    // The empty list differs from a key of four items, so the first row gets a heading too. Only
    // neighbouring rows are compared: a group that the source does not keep together gets its
    // heading again.
    if (before != key) {
      const QString blank(kAddressLine, ' ');
      for (const QString& line : { blank, blank, AddressHeading(row, key.last(), byProgramme ? "STUPR" : "OBOR") })
        run.WriteExportLine(line);
      before = key;
    }
    run.WriteExportLine(AddressLine(row));
  });
}

// ---- bar codes

void WriteBarcodeFile(ExportRun& run) {
  const bool extended = SameCode(Settings().BarcodeExtendedLineFaculty, run.Faculty);
  // The extended line wins if both settings name the faculty; then no person is left out.
  const bool oncePerPerson = !extended && SameCode(Settings().BarcodeOnePerPersonFaculty, run.Faculty);
  QSet<QString> written;
  ForEachRow(run, [&](Dataset& row) {
    const auto of = [&](const char* column) { return row[column].Text(); };
    // The first row of a person in the order of the source is the one written.
    if (oncePerPerson && written.contains(of("UOIDENT"))) return;
    written << of("UOIDENT");
    QStringList values{ of("UPRIJMENI"), of("UJMENO"), of("USTCISLO") };
    const QString room = of("UPMIS1");
    values << (extended && !room.isEmpty() ? GetCodeListColumn("MISTN", room, "ZKRATKA") : room) << of("UPDAT1");
    if (extended) values << of("UOBOR") << of("UFST");
    run.WriteExportLine(values.join(';') + ';');
  });
}

// ---- those who were not admitted

static QChar FormOfStudyLetter(const QString& form) {
  // An unknown form becomes X here, while the ministry file turns it into P.
  return form == "S" ? 'D' : form == "E" ? 'K' : form == "D" ? 'P' : 'X';
}

static QHash<QStringList, QString> NamesOfOpenFields() {
  QHash<QStringList, QString> names;
  // Insert replaces an earlier value, and FID descends, so of several open rows with the same key
  // the one with the lowest FID gives the name. The name in FDOPARAM goes before the one in OBOR.
  for (Dataset& field : Rows(R"(
        select f.DRUH, f.FST, f.OBOR, nvl(f.NAZEV, o.NAZEV) NAZEV
          from FDOPARAM f join OBOR o on o.KOD = f.OBOR
         where f.UPLATI = 'T'
         order by f.FID desc)"))
    names.insert({ field["DRUH"].Text(), field["FST"].Text(), field["OBOR"].Text() }, field["NAZEV"].Text());
  return names;
}

void WriteNotAdmittedFile(ExportRun& run) {
  if (!AskYesNo(
          "Doporučený filtr a třídění - nepřijatí uchazeči (dělali zk.) řazení shodně s přikládanou sestavou. Pokračovat",
          true))
    throw Abort();
  const QHash<QStringList, QString> names = NamesOfOpenFields();
  ForEachRow(run, [&](Dataset& row) {
    const auto of = [&](const char* column) { return row[column].Text(); };
    const QStringList field{ of("UDRUH"), of("UFST"), of("UOBOR") };
    // An appeal counts only as long as the applicant is not admitted.
    const bool appeals = row["UPREZKUM"].AsFlag() && !row["UPRIJAT"].AsFlag();
    const QStringList before{
      of("URODC"),          run.Faculty,          of("UPRIJMENI").left(20),      of("UJMENO").left(10),
      Street(of("UULICE")), PostCode(of("UPSC")), of("UMESTO").left(30),         of("UOBC"),
      of("USTAT"),          of("UDRUH"),          FormOfStudyLetter(of("UFST")), of("USTUPR")
    };
    run.WriteExportLine(before.join('|') + '|' + (names.contains(field) ? names[field] + '|' : QString(6, '|')) +
                        (appeals ? "1|" : "0|") + AdmissionOutcomeCode(AdmissionOutcomeOf(row)));
  });
}

// ---- the ministry's statistics

namespace {

// Turns one application at a time into a record with a text for each field of the run's table. The
// same record serves the table and the line of text, so the order of the table's fields is also
// the order in the text. Undecided grows over all rows and is read after the last one.
class MinistryFile {
 public:
  // The day the data are valid for: for the year 2020 it is 31 March 2020 in spring, otherwise 31
  // October 2020. It limits the applications in the query and the enrolments in SetOutcome.
  MinistryFile(ExportRun& run, bool spring)
      : run_(run), spring_(spring), until_(run.Year, spring ? 3 : 10, 31), record_(run.Table->Fields().size()) {}
  void Add(Dataset& row);
  QDate Until() const { return until_; }
  int Undecided = 0;

 private:
  struct Enrolment {
    QChar State = '0';  // 1 enrolled, 2 admitted and not enrolled
    QDate Since = {};
  };
  void Set(const char* field, const QString& text) { record_[run_.Table->FieldIndex(field)] = text; }
  void SetStudy(Dataset& row, QChar letter);
  Enrolment EnrolmentOf(Dataset& row) const;
  void SetOutcome(Dataset& row);

  ExportRun& run_;
  const bool spring_;
  const QDate until_;
  QStringList record_;
};

QString Day(const QDate& date) { return date.isValid() ? date.toString("ddMMyyyy") : QString(); }

// What the applicant applied for (U), or the study that came of it (S).
void MinistryFile::SetStudy(Dataset& row, QChar letter) {
  // The letter completes the name of the column: STUPR is read from USTUPR or SSTUPR. The query
  // must therefore select both sets.
  const auto of = [&](const char* column) { return row[letter + QString(column)].Text(); };
  const QString programme = of("STUPR"), form = of("FST");
  // Fields of study are given only with a programme code of up to 7 characters; with a longer one
  // both stay empty.
  const bool short_ = programme.size() <= 7;
  Set("RID", SimsSchoolCode(of("FAK")));
  Set("TYP_ST", of("DRUH"));
  Set("FORMA_ST", form == "S" ? "D" : form == "E" ? "K" : "P");
  Set("PROGRAM", programme);
  Set("OBOR1", short_ ? of("NOBOR1") : QString());
  Set("OBOR2", short_ ? of("NOBOR2") : QString());
}

MinistryFile::Enrolment MinistryFile::EnrolmentOf(Dataset& row) const {
  if (spring_ || !row["UPRIJAT"].AsFlag()) return {};
  // A joined study is the first proof of enrolment. Without it UZAPIS must be filled, other than N
  // or X, and UDSTAV must give the day; who is admitted but has neither gets 2 with the closing
  // day.
  if (!row["SDRUH"].IsNull()) return { '1', row["SDSTUPR"].AsDay() };
  const QString enrolled = row["UZAPIS"].Text();
  if (!enrolled.isEmpty() && !IsOneOf(enrolled, "NX") && !row["UDSTAV"].IsNull()) return { '1', row["UDSTAV"].AsDay() };
  return { '2', until_ };
}

void MinistryFile::SetOutcome(Dataset& row) {
  Enrolment enrolment = EnrolmentOf(row);
  // Who enrolled after the closing day had not yet done so on it: for 2020, an enrolment of 5
  // November becomes 2 with 31 October. An invalid date compares as earlier, so state 0 stays as
  // it is.
  if (enrolment.Since > until_) enrolment = { '2', until_ };
  QDate decided;
  // The first valid date of the three is taken, in this order.
  for (const char* column : { "UDROZH", "UPDAT1", "UDPRIHL" }) {
    if (!decided.isValid()) decided = row[column].AsDay();
  }
  // The decision may not be later than the enrolment: 10 July with an enrolment on 1 July is
  // written as 1 July.
  if (enrolment.Since.isValid() && decided > enrolment.Since) decided = enrolment.Since;
  AdmissionOutcome outcome = AdmissionOutcomeOf(row);
  // Must be set before the test for undecided ones and before the code is made, as both take the
  // outcome with its reason.
  outcome.StopReason = row["UDUVODZASTAVENI"].Text();
  if (outcome.Result == "90" && outcome.StopReason.isEmpty()) ++Undecided;
  Set("VYPR", AdmissionOutcomeCode(outcome));
  Set("DAT_VYPR", Day(decided));
  Set("ZAPS", enrolment.State);
  Set("DAT_ZAPS", Day(enrolment.Since));
}

void MinistryFile::Add(Dataset& row) {
  const auto of = [&](const char* column) { return row[column].Text(); };
  const QString kind = of("SDRUH");
  const bool studies = !spring_ && row["UPRIJAT"].AsFlag() && !kind.isEmpty();
  if (studies && !IsOneOf(kind, "BM")) return;  // another kind of study is no part of the statistics
  const bool atHome = of("USTAT") == "203", unknownSchool = of("UICO") == "999999999" && !row["USTATSS"].IsNull();
  // The record is reused for all rows. Clearing it keeps out values of the row before, and fields
  // not set below, such as DAT_VYPR in spring, stay empty.
  record_.fill({});
  Set("RDAT", until_.toString("yyyyMMdd"));
  Set("RODC", of("URODC"));
  Set("STATB", of("USTAT"));
  Set("OBECB", atHome ? of("UOBEC") : QString());
  Set("PSCB", atHome ? of("UPSC") : QString());
  Set("STAT", of("UOBC"));
  Set("ODHL", of("UODKUD"));
  // The country takes the place of the last three digits: with 703 in USTATSS the result is
  // 999999703.
  Set("IZOS", unknownSchool ? of("UICO").left(6) + of("USTATSS") : of("UICO"));
  Set("OBSS", of("UOBORSK"));
  Set("RMAT", of("URMAT"));
  Set("DAT_REG", Day(row["UDPRIHL"].AsDay()));
  SetStudy(row, studies && row["SDOBOR"].AsDay() <= until_ ? 'S' : 'U');  // he may have changed his field since
  if (spring_) {
    Set("VYPR", "--");
    Set("ZAPS", "0");
  } else {
    SetOutcome(row);
  }
  const int record = run_.Table->Append();
  // The table must get the record before the three Set calls below, which overwrite it for the
  // text only.
  for (int field = 0; field < record_.size(); ++field) run_.Table->SetText(record, field, record_[field]);
  // The text names the school, kind and programme of the application, whatever the study is.
  Set("RID", SimsSchoolCode(of("UFAK")));
  Set("TYP_ST", of("UDRUH"));
  Set("PROGRAM", of("USTUPR"));
  run_.WriteExportLine(record_.join('|') + '|');
}

}  // namespace

void WriteMinistryFile(ExportRun& run, bool lastYear) {
  const std::optional<bool> spring = lastYear ? false : AskSpringMinistryFile();
  // An empty answer of the dialog gives up the export. The file of last year asks nothing, and the
  // spring file needs no confirmation of results.
  if (!spring || !(lastYear || *spring || ConfirmOutdatedResultsOfYear())) throw Abort();
  MinistryFile file(run, *spring);
  const bool oneFaculty = IsMultiFaculty && run.Faculty != InstallationCode;
  // What Add and AdmissionOutcomeOf read of the application must be listed here; columns of the
  // study are named in the outer select.
  const QString columns = R"(
           UIDENT, UFAK, UDRUH, UFST, USTUPR, UNOBOR1, UNOBOR2, URODC, USTAT, UOBEC, UPSC, UODKUD, UICO, UOBORSK, URMAT,
           USTATSS, UVPR, UVPRDOPLNOVACI, UVPRPREZKUM, UPRIJAT, UDROZH, UDUVODNELZEPR, UZK6, UDPRIHL, UPDAT1, UZAPIS, UOBC,
           UDSTAV, UVZDELANI, UPODKLADY, UZASTAVENEPRIJRIZ, UDUVODZASTAVENI, USIDENT)";
  // The condition on SSTAV belongs to the join, not to the where: an application whose study has
  // the state X stays in the file, just without a study. Without a single faculty FAK is null and
  // nvl compares UFAK with itself.
  QueryRows rows = Rows("select a.*, SFAK, SDRUH, SFST, SSTUPR, SNOBOR1, SNOBOR2, SDSTUPR, SDOBOR from " +
                            ApplicationsOfAdmission(columns, run.Year) + R"( a
      left join STUDIUM on SIDENT = USIDENT and SSTAV <> 'X'
     where UDRUH in ('B', 'M') and UFAK = nvl(:FAK, UFAK) and UDPRIHL <= :UNTIL
       and (nvl(UZASTAVENEPRIJRIZ, 'N') <> 'A' or UDUVODZASTAVENI in ('P', 'Z'))
     order by URODC, UIDENT)",
                        { { "FAK", oneFaculty ? run.Faculty : QString() }, { "UNTIL", file.Until() } });
  run.Source = &rows;
  // The rows are local, so the run must not keep their address after the return, nor after an
  // exception.
  const auto forget = qScopeGuard([&run] { run.Source = nullptr; });
  ForEachRow(run, [&](Dataset& row) { file.Add(row); });
  if (file.Undecided > 0) {
    ShowMsg(
        QString("Do zpracování dat pro UIV byly zahrnuty přihlášky s výsledkem přijímacího řízení \"rozhodnutí nebylo "
                "vydáno\" (celkem %1). Před odevzdáním dat oveřte prosím jejich správnost.")
            .arg(file.Undecided));
  }
}
