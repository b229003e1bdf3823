/*
 * Lays out the rector's decision on an appeal from one row of a query. The row is first turned
 * into the facts of the case, from which the shared wording makes the statement, verdict and
 * justification. A missing day or justification, or an attachment, puts large warnings in place of
 * the whole text. Head and footer are printed either way, and the footer's place is measured early
 * because the signature depends on it. The samples at the end run the same layout with made-up
 * outcomes.
 */
#include "domain/letters/prints/appeal_decision.h"
#include "domain/letters/admission/admission_letter_frame.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/engine/letter_frame.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/letters/print_graphics.h"
#include "domain/letters/prints/appeal_wording.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

static constexpr int kSize = 12, kFooterSize = 8;

QString CheckDecisionInputs(Dataset& appeal) {
  return QString(appeal["DVYS"].IsNull() ? "!!! DOPLŇTE DATUM ROZHODNUTÍ !!!\n" : "") +
         (ColumnText(appeal, "UPREFERENT").isEmpty() ? "!!! DOPLŇTE REFERENTA !!!\n" : "");
}

// The first line is measured in the caller's small footer font, the rest in 22 points. When the
// head is to be printed, the logo gets a box about as wide as the head is high; otherwise the logo
// is the head and its box runs across the page, down to 4.5 lines.
static int PrintHead(const QString& decided) {
  int y = LineHeight();
  SetLetterFont({ .Size = 22, .Bold = true });
  const int line = LineHeight();
  if (GetFacultyParams(InstallationCode).uchHlavaTisk) {
    y += line / 2;
    PrintTitle(GetFacultyNameInCase(InstallationCode, {}), y, { .Code = kCentred, .LinesBelow = 0 });
    y += line / 2;
  } else {
    y = 4 * line + line / 2;
  }
  const int corner = PrintLeftMargin() / 2;
  const int width = GetFacultyParams(InstallationCode).uchHlavaTisk ? y : PrintPageWidth() - PrintLeftMargin();
  DrawLogoInBox(LoadReportPicture({ .Faculty = InstallationCode, .Type = "L", .Date = decided }),
                { corner, corner, width, y - corner });
  return y;
}

static void PrintHeading(const QString& heading, int& y) {
  PrintLineRepeated(1, y);
  PrintTitle(heading, y, { .Code = kCentred });
}

static void PrintWarnings(const QStringList& warnings, int& y) {
  PrintLineRepeated(4, y);
  for (const QString& warning : warnings) PrintTitle(warning, y, { .Code = kCentred, .Size = 20 });
}

// Without a deputy, two more blank lines leave room for the rector's own signature. With one, the
// room is left above the deputy's lines instead.
static void PrintSignature(Dataset& appeal, int& y, double limit) {
  QStringList lines = { "", "", ColumnText(appeal, "REK"), ColumnText(appeal, "RKT") };
  if (const QString deputy = ColumnText(appeal, "PRR"); deputy.isEmpty())
    lines = QStringList{ "", "" } + lines;
  else
    lines += { "", "", "", "v zastoupení", deputy, ColumnText(appeal, "PRT") };
  for (const QString& line : lines)
    PrintLetterLine(
        line, y,
        { .Code = WordProcessorInUse() ? kAtMargin : 9, .Fraction = limit, .ParaAlign = ParagraphAlignment::Right });
}

static void PrintDecisionText(Dataset& appeal, const AppealCase& facts, int& y) {
  const AppealVerdict words = BuildAppealVerdict(facts, appeal);
  PrintWrappedText(words.Statement, y);
  PrintHeading("t a k t o :", y);
  PrintWrappedText(words.Verdict, y);
  PrintHeading("Odůvodnění:", y);
  // The official's text may be the whole justification; otherwise it is one of the values handed
  // to the composed paragraphs.
  for (const QString& paragraph :
       appeal["IOA"].AsFlag() ? QStringList(facts.OwnText.trimmed()) : BuildCompleteJustification(facts)) {
    PrintWrappedText(paragraph, y);
    if (LetterState.WordProcessor) PrintLineRepeated(1, y);
  }
}

int PrintAppealDecision(Dataset& appeal, const AppealDecision& decision) {
  const AppealCase facts = AppealCaseOf(appeal, decision.AgainstRector);
  const QString dots = QString(". ").repeated(20).trimmed();
  const QString decided = DateToText(appeal["DVYS"].AsDay());
  // An appeal against the rector gets dots to be filled in by hand, a draft without a day gets the
  // XX form. In other cases a missing day stays empty and raises the warning below.
  const QString day = decision.AgainstRector ? dots : decided.isEmpty() && decision.Draft ? "XX.XX.XXXX" : decided;
  const QString referent =
      decision.PrintReferentName ? GetCodeName("ZAM", ColumnText(appeal, "UPREFERENT")) : QString();
  const QString place = GetFacultyParams(InstallationCode).KdeTisk;
  const QStringList footer = StudyDepartmentFooter(InstallationCode, GetFacultyParams(InstallationCode));
  QStringList warnings;
  if (appeal["POC"].AsInt() > 0) warnings << "!!! VIZ PŘÍLOHA !!!";
  if (day.isEmpty()) warnings << "!!! DOPLŇTE DATUM !!!";
  if (!decision.AgainstRector && facts.OwnText.trimmed().isEmpty()) warnings << "!!! DOPLŇTE ODŮVODNĚNÍ !!!";

  BeginLetter({ .BodyLimit = 0.95,
                .FooterText = (decision.Exemplar == 1 ? "Originál, " : "Stejnopis, ") + QString("stránka č. ") });
  // The footer font must be set before LineHeight is asked: four footer lines and the three below
  // them put footerTop seven small lines above the edge.
  SetLetterFont({ .Size = kFooterSize });
  constexpr int kBelowFooter = 3;  // lines, for the page number and the stamp
  const int footerTop = PrintPageHeight() - int(footer.size() + kBelowFooter) * LineHeight();
  int y = PrintHead(decision.AgainstRector ? QString() : decided);
  SetLetterFont({ .Size = 10 });
  PrintLineRepeated(2, y);
  PrintLineBeside("Č.j.: " + (decision.AgainstRector ? dots : decision.Reference), y);
  if (!referent.isEmpty()) PrintLineBeside("Vyřizuje: " + referent, y, { .Code = kCentred });
  PrintLetterLine((place.isEmpty() ? "Dne " : place + " dne ") + day, y, { .Code = kAtRight });
  SetLetterFont({ .Size = kSize });
  PrintLineRepeated(1, y);
  PrintTitle("Rozhodnutí", y, { .Code = kCentred, .Size = 14, .LinesBelow = 2 });
  if (warnings.isEmpty()) {
    PrintDecisionText(appeal, facts, y);
    const QString advice = LetterWording("appeal_decision", false)("final");
    // Advice and signature form one block, so that the signature does not end up alone on a new
    // page.
    KeepOnOnePage(y, [&](int& top) {
      top += 2 * LineHeight();
      PrintTitle("Poučení:", top, { .Code = kCentred, .LinesBelow = 0 });
      PrintWrappedText(advice, top);
      // The limit is a fraction of the page: with footerTop 6600, lines of 60 and a height of 7016
      // it is about 0.92. Without the cast, whole-number division would make it 0.
      PrintSignature(appeal, top, double(footerTop - 2 * LineHeight()) / PrintPageHeight());
    });
  } else {
    PrintWarnings(warnings, y);
  }

  SetLetterFont({ .Size = kFooterSize });
  y = footerTop;
  for (const QString& line : footer) PrintTextFitted(line, y, { PrintLeftMargin(), PrintLineWidth(), true });
  PrintPageFooter();
  if (!LetterState.WordProcessor) PrintGeneratedStamp(decision.Stamp);
  return PrintMetrics.CurrentPage;
}

// The flags are SQL for the columns in which the samples differ: VYS, IRP and IOD. The other marks
// of the case are constants here.
static void DrawSample(const LetterInputs& letter, const QString& flags, bool againstRector = false) {
  QueryRows appeal = Rows(
      R"(
      select NUCHA.*, )" +
          flags +
          R"(, 'N' IRN, 'N' IRC, 'N' IRO, 'N' IOA, 0 POC, trunc(sysdate) DVYS, 'UZ/R/5120/2026' CJ, null UPREFERENT,
             (select TEXT6 from FAK where KOD = UFAK) FAK6, USKR SKR, UDRUH DRU, UFST FST, UPOHL POHL, UULICE ULICET,
             UBYT BYTT, UPSC PSCT, UMESTO MESTOT, USTAT STATT, f.DEKAN REK, f.DEKANTITUL RKT, f.PRODEKAN PRR, f.PRODEKANTITUL PRT
        from NUCHA, FAK f
       where UIDENT = :ID and f.KOD = :SCHOOL)",
      { { "ID", letter.Person["IDENT"] }, { "SCHOOL", InstallationCode } });
  PrintAppealDecision(appeal, { .AgainstRector = againstRector, .Reference = appeal["CJ"].Text() });
}

// Gives the application a dean's decision of 60 days ago, for the appeal to contest.
static const LetterSample::Setup refused = {
  .Program = 'O',
  .On = LetterSample::Surface::FinePdf,
  .Rows = "update PRIHLASKA set UDROZH = trunc(sysdate) - 60 where UIDENT = :ID"
};
static const LetterSample rejected("ROZHOD", refused, [](const LetterInputs& letter) {
  DrawSample(letter, "'N' VYS, 'N' IRP, 'neboť v přijímací zkoušce nebylo dosaženo stanovených <B>50 bodů</B>.' IOD");
});
// The late mark skips the review of the merits, so the opening is followed by the paragraphs on
// lateness.
static const LetterSample late("ROZHOD-late", refused, [](const LetterInputs& letter) {
  DrawSample(
      letter,
      "'N' VYS, 'A' IRP, 'Rozhodnutí bylo doručeno dne 2. 11. 2026, odvolání bylo podáno až dne 30. 11. 2026.' IOD");
});
// The null text raises no warning, as an appeal against the rector needs none.
static const LetterSample inadmissible("ROZHOD-inadmissible", refused, [](const LetterInputs& letter) {
  DrawSample(letter, "'N' VYS, 'N' IRP, null IOD", true);
});
