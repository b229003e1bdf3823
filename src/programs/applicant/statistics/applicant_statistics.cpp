// The commands that turn the listed applications, or those of the faculty, into files for other offices and into the
// rectorate's statistics.
#include "common/feature_switches.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/exam_terms.h"
#include "domain/filters/filtered_list.h"
#include "domain/reports/ad_hoc_sql.h"
#include "domain/reports/export_window.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/statistics/applications_of_admission.h"
#include "programs/applicant/statistics/export_files.h"
#include "programs/applicant/statistics/label_export_choice.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// ---- files about the listed applications

namespace {
// Pieces of SQL that ExportListed puts into its query. The defaults read UPMIS1 and UPDAT1 just as
// they are stored.
struct TermExpressions {
  QString Room = "UPMIS1", Date = "UPDAT1";
  QString Part = {};  // bound as :PART when the term is that of a part; then Date may be empty, and the row is left out
};
}  // namespace

// Builds SQL that finds the term separately for each row. The subquery looks for the part in the
// UZKCAST columns of the application's FDOPARAM row and gives the number in the TERM column of the
// same index, which then picks the room and the date. If the part stands in UZKCAST2 and TERM2 is
// 1, the row gets the columns of GetTermColumns(1).
static TermExpressions TermOfPart(const QString& part) {
  QString term = "(select case :PART", rooms = " when", dates = " when";
  for (int number = 1; number <= kExamParts; ++number) term += QString(" when UZKCAST%1 then TERM%1").arg(number);
  term += " end from FDOPARAM where FID = UFID)";
  rooms = dates = "case " + term;
  // Stops before the last term, which the else branches below take.
  for (int number = 1; number < kExamTerms; ++number) {
    const TermColumns columns = GetTermColumns(number);
    rooms += QString(" when %1 then %2").arg(number).arg(columns.Room);
    dates += QString(" when %1 then %2").arg(number).arg(columns.Date);
  }
  const TermColumns last = GetTermColumns(kExamTerms);
  // The else branch of Room also catches a part without a term, so the room cannot show that there
  // is none. Date can: its outer case leaves it null, and ExportListed drops such rows.
  return { .Room = rooms + " else " + last.Room + " end",
           .Date = "case when " + term + " is not null then " + dates + " else " + last.Date + " end end",
           .Part = part };
}

// None: the user chose nothing.
static std::optional<TermExpressions> ChooseTerm() {
  const std::optional<LabelExportItem> item = AskLabelExportItem();
  if (!item) return {};
  // Term 0 marks an item that stands for a part of the exam. With another number the columns are
  // the same for all rows, and Part stays empty.
  if (item->Term == 0) return TermOfPart(item->Part);
  const TermColumns columns = GetTermColumns(item->Term);
  return TermExpressions{ .Room = columns.Room, .Date = columns.Date };
}

// Queries the applications of the shown list, in the order of that list, and passes them on to
// PrepareExportFile with the kind of export. The writer may be null, as it is for the post sheet.
static void ExportListed(ExportKind kind, void (*write)(ExportRun& run)) {
  TermExpressions term;
  // Only barcode labels ask for a term, and only where ExamPartsAreCoded holds; other exports keep
  // the defaults.
  if (kind == ExportKind::BarcodeLabels && ExamPartsAreCoded) {
    const std::optional<TermExpressions> chosen = ChooseTerm();
    if (!chosen) return void(ShowMsg("Nebyla vybrána položka pro export."));
    term = *chosen;
  }
  const QString table = TableNames[CurrentAgendaTable];
  // The chosen expressions are renamed to UPMIS1 and UPDAT1, so a writer finds room and date under
  // the same names whichever term was chosen. With a part, :PART occurs five times in the text,
  // once in Room and twice in each of the two uses of Date, and the one entry of the map serves
  // them all. Without a part the text has no :PART, so the map must be empty.
  QueryRows rows =
      Rows(R"(
    select UIDENT, UOIDENT, URODC, UOBC, UPRIJMENI, UJMENO, UTITUL, USTCISLO, UFAK, UDRUH, UFST, USTUPR, UOBOR,
           UUJAKAADR, UBYT, UULICE, UMESTO, UPSC, USTAT, UBYTP2, UULICEP2, UMESTOP2, UPSCP2, USTATP2,
           UVPR, UVPRDOPLNOVACI, UVPRPREZKUM, UPRIJAT, UPREZKUM, UVZDELANI, UPODKLADY, UDUVODNELZEPR, UZK6,
           UZASTAVENEPRIJRIZ, UDUVODZASTAVENI, )" +
               term.Room + " UPMIS1, " + term.Date + " UPDAT1 from " + table + " where " + ShownListCondition() +
               (term.Part.isEmpty() ? QString() : " and " + term.Date + " is not null") +
               OrderOfList(CurrentAgendaTable, "UPRIJMENI, UJMENO, UIDENT"),
           term.Part.isEmpty() ? QVariantMap() : QVariantMap{ { "PART", term.Part } },
           "Dotaz na tabulku " + table + " nelze otevřít.");
  if (rows.Empty()) return void(ShowMsg("Nebyl vybrán žádný záznam z tabulky " + table + "."));
  // Source points to the local rows, so it holds good only until this function returns.
  PrepareExportFile({ .Kind = kind, .Source = &rows, .Write = write });
}

// Kind and writer both follow lastYear, while Year is uchSkR in either case; the step back to last
// year is not made here.
static void ExportForMinistry(bool lastYear) {
  PrepareExportFile({ .Kind = lastYear ? ExportKind::StatisticsOfLastYear : ExportKind::Statistics,
                      .Year = GetFacultyParams().uchSkR,
                      .Write = [lastYear](ExportRun& run) { WriteMinistryFile(run, lastYear); } });
}

// ---- the rectorate's statistics

static QStringList RectorateStatistics() {
  // The planned numbers are those of the field in the language; an applicant counts once, however many plans there are.
  // So he does in the total when the committee has admitted him and the dean once more, after a refusal for documents.
  QString sql = R"(select d.NAZEV druh_studia, f.NAZEV forma_studia, s.NAZEV studijni_program,
       o.NAZEV || decode(UVYJAZYK, 'CZE', null, ' (výuka v ' || UVYJAZYK || ')') studijni_obor,
       count(*) pocet_prihlasek, round(avg(k.MINPRIJAT), 2) min_PPP, round(avg(k.MAXPRIJAT), 2) max_PPP,
       sum(V_KOMISI) V_komisi, sum(AUTOREMED_A) autoremed_a, sum(AUTOREMED_B) autoremed_b, sum(AUTOREMED_C) autoremed_c,
       sum(greatest(V_KOMISI, AUTOREMED_A, AUTOREMED_B, AUTOREMED_C)) celkem,
       decode(sum(DOPLN), 0, 'Ne', 'Ano') dopln_prij_rizeni, [sum(DOPLN) dopln_prij_rizeni_pocet,]
       decode(sum(BEZ_PZ), 0, 'Ne', 'Ano') prijeti_bez_pz, [sum(BEZ_PZ) prijeti_bez_pz_pocet,]
       sum(PREZKUM) zadosti_o_prezkum
  from (select UFAK, UDRUH, UFST, USTUPR, UOBOR, UNOBOR1, UNOBOR2, nvl(UVYJAZYK, 'CZE') UVYJAZYK,
               case when UVPR in ('10', '40', '50', '71', '79', '89') then 1 else 0 end V_KOMISI,
               case when UVPRPREZKUM = 'D' and UVPRDOPLNOVACI = 'X' then 1 else 0 end AUTOREMED_A,
               case when UVPRDOPLNOVACI = 'A' then 1 else 0 end AUTOREMED_B,
               case when UVPRPREZKUM = 'D' and UVPRDOPLNOVACI <> 'X' then 1 else 0 end AUTOREMED_C,
               case when UVPRDOPLNOVACI <> 'X' then 1 else 0 end DOPLN,
               case when UVPR in ('40', '50', '71', '79', '89') then 1 else 0 end BEZ_PZ,
               case when UPREZKUM = 'A' then 1 else 0 end PREZKUM
          from [APPLICATIONS]
         where UFAK = [FACULTY]) a
  left join DRUH d on d.KOD = UDRUH
  left join FST f on f.KOD = UFST
  left join STUPR s on s.KOD = USTUPR
  left join OBOR o on o.KOD = UOBOR
  left join (select p.SKR, i.FAKULTA, p.DRUH, p.FST, p.OBOR1, nvl(p.OBOR2, '-') OBOR2, p.JAZYK,
                    avg(p.MINPRIJAT) MINPRIJAT, avg(p.MAXPRIJAT) MAXPRIJAT
               from IPR_PRG_OBORY p join IPR_FAKULTA i on i.ID = p.IPR_FAKULTA_ID
              where p.STAV = 'A' and i.STAV = 'A'
              group by p.SKR, i.FAKULTA, p.DRUH, p.FST, p.OBOR1, nvl(p.OBOR2, '-'), p.JAZYK) k
    on k.SKR = [YEAR] and k.FAKULTA = UFAK and k.DRUH = UDRUH and k.FST = UFST and k.OBOR1 = UNOBOR1
   and k.OBOR2 = nvl(UNOBOR2, '-') and k.JAZYK = UVYJAZYK
 group by UDRUH, d.NAZEV, UFST, f.NAZEV, USTUPR, s.NAZEV, UOBOR, o.NAZEV, UVYJAZYK
 order by d.NAZEV, f.NAZEV, s.NAZEV, o.NAZEV, UVYJAZYK, UDRUH, UFST, USTUPR, UOBOR)";
  // The faculty named in NoCountColumnsFaculty gets only the Ano/Ne columns, without the two
  // numbers beside them.
  const bool counts = !SameCode(Settings().NoCountColumnsFaculty, CurrentFaculty);
  // Each text must match its place in the statement to the letter. Keeping a column strips only
  // the brackets: "[sum(DOPLN) dopln_prij_rizeni_pocet,]" becomes "sum(DOPLN)
  // dopln_prij_rizeni_pocet,". The comma lies inside the brackets, so the select list stays valid
  // when the column goes.
  for (const QString column : { "[sum(DOPLN) dopln_prij_rizeni_pocet,]", "[sum(BEZ_PZ) prijeti_bez_pz_pocet,]" })
    sql.replace(column, counts ? column.mid(1, column.size() - 2) : QString());
  // The list must name each column that the inner select reads, as nothing else comes out of the
  // subquery. For 2024 it holds the rows with USKR 2024, or 2023 where UBEH is '2'.
  sql.replace("[APPLICATIONS]",
              ApplicationsOfAdmission("UFAK, UDRUH, UFST, USTUPR, UOBOR, UNOBOR1, UNOBOR2, UVYJAZYK, UVPR,"
                                      " UVPRPREZKUM, UVPRDOPLNOVACI, UPREZKUM",
                                      GetFacultyParams().uchSkR));
  // Year and faculty go in as literals because ShowSQLStat is given only the lines of the
  // statement, with no values to bind.
  sql.replace("[YEAR]", SqlLiteral(QString::number(GetFacultyParams().uchSkR)));
  return sql.replace("[FACULTY]", SqlLiteral(CurrentFaculty)).split('\n');
}

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MRUK.OnClick = [](TComponent*) { ExportListed(ExportKind::Addresses, WriteAddressFile); };
  f.MVESK.OnClick = [](TComponent*) { ExportListed(ExportKind::NotAdmitted, WriteNotAdmittedFile); };
  f.MSouborStitky.OnClick = [](TComponent*) { ExportListed(ExportKind::BarcodeLabels, WriteBarcodeFile); };
  f.MPodaciArch.OnClick = [](TComponent*) { ExportListed(ExportKind::PostSheet, nullptr); };
  f.MUIV.OnClick = [](TComponent*) { ExportForMinistry(false); };
  f.MUIVloni.OnClick = [](TComponent*) { ExportForMinistry(true); };
  f.MStatistikaR.OnClick = [](TComponent*) {
    // The statistics are neither built nor shown unless the confirmation returns true.
    if (ConfirmOutdatedResultsOfYear()) ShowSQLStat(RectorateStatistics());
  };
});
