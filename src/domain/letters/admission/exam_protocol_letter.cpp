/*
 * Draws the record of an entrance examination, partly filled in from the data and partly left as
 * dotted lines to be completed by hand. TopicsOf reads the topics first, and the parts found among
 * them decide which sections appear: A brings a written part, anything beside or instead of it an
 * oral one, and C splits the oral part in two. ProtocolForm then draws from top to bottom, each
 * section moving the shared height y_ on, so the order of the calls in Draw is the order on the
 * page.
 */
#include "domain/letters/admission/exam_protocol_letter.h"

#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/engine/letter_frame.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/persons/person_facts.h"
#include "domain/rules/letter_texts.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// An empty code gives empty names without asking the database, and the form then shows dots. The
// functions P and P2 go to the chairs and the others to the members, both in the order of UPORADI.
CommitteeNames LoadCommitteeMembers(const QString& faculty, const QString& committee) {
  if (committee.isEmpty()) return {};
  QStringList chairs, members;
  for (Dataset& row : Rows(R"(
      select u.FUNKCE, z.TITULPRED, z.JMENO, z.PRIJMENI, z.TITULZA
        from KOMUCHA k join KOMISE_UCIT u on u.KOMISE = k.KOD join ZAM z on z.KOD = u.UCIT
       where k.FAKULTA = :FACULTY and k.KOD = :CODE
       order by u.UPORADI, z.PRIJMENI, z.JMENO)",
                           { { "FACULTY", faculty }, { "CODE", committee } }, "Chyba při zjišťování členů komise")) {
    (row["FUNKCE"].Text() == "P" || row["FUNKCE"].Text() == "P2" ? chairs : members) << FormatNameWithTitles(
        row["JMENO"].Text() + " " + row["PRIJMENI"].Text(), row["TITULPRED"].Text(), row["TITULZA"].Text());
  }
  return { chairs.join(", "), members.join(", ") };
}

// By part: A written, B oral, C the second oral one. Topics of the kind of study come before those for every kind.
static std::map<QString, QStringList> TopicsOf(const LetterPerson& person) {
  std::map<QString, QStringList> own, common;
  for (Dataset& row :
       Rows("select * from KATEDRA_TEMA where OBOR = :FIELD and (DRUH = :KIND or DRUH is null) order by KOLO, PORADI",
            { { "FIELD", person["OBOR"] }, { "KIND", person["DRUH"] } }))
    (row["DRUH"].IsNull() ? common : own)[row["KOLO"].Text()] << row["PORADI"].Text() + ") " + row["TEXT"].Text();
  // All or nothing: a single topic of the person's own kind puts the common ones aside in every
  // part. With an own topic for A and common ones for A and B, only A is left and the form has no
  // oral part.
  return own.empty() ? common : own;
}

static QString Dots(int count) { return QString(". ").repeated(count); }

namespace {

class ProtocolForm {
 public:
  ProtocolForm(const LetterInputs& letter, const ExamProtocol& protocol) : letter_(letter), protocol_(protocol) {
    const TParamsF& faculty = GetFacultyParams(person_["FAK"]);
    // An empty type and U both leave oralType empty, so the wording gets a name only for a special
    // kind of oral part.
    const bool plain = protocol.OralType.isEmpty() || protocol.OralType == "U";
    text_.Add({ { "number", letter.ReferenceNumber },
                { "place", letter.English ? faculty.KdeTiskA : faculty.KdeTisk },
                { "date", protocol.Date },
                { "twoParts", written_ && oral_ },
                { "oralType", plain ? QString() : Name("TYPUZK", protocol.OralType) },
                { "writtenMaximum", protocol.WrittenMaximum == "0" ? QString() : protocol.WrittenMaximum },
                { "oralMaximum", protocol.OralMaximum == "0" ? QString() : protocol.OralMaximum } });
  }

  void Draw() {
    BeginLetter(
        { .LetterFontName = "Arial", .FooterInEnglish = letter_.English, .FooterText = text_("turnOver") + " " });
    Head();
    if (written_) WrittenPart();
    if (oral_) OralPart();
    Conclusion();
    Signatures();
  }

 private:
  static constexpr int kSize = 10;
  QString Name(const QString& list, const QString& code) const {
    return (letter_.English ? GetCodeNameEn : GetCodeName)(list, code);
  }
  // PrintLetterLine moves y_ on, so successive calls stack; the extra space is added before the
  // line.
  void Line(const QString& text, int above = 0, int code = kAtMargin) {
    y_ += above;
    PrintLetterLine(text, y_, { .Code = code });
  }
  void BoldLine(const QString& text, int above = 0, int code = kAtMargin) {
    SetLetterFont({ .Bold = true });
    Line(text, above, code);
    SetLetterFont({});
  }
  void Lines(const QString& name, int above = 0) {
    y_ += above;
    for (const QString& line : text_.Paragraphs(name)) Line(line);
  }
  // The label is printed without moving y_, so the points land on the same line at the right.
  // BoldLine also ends the bold type set here.
  void Sum(const QString& label, const QString& points, int above) {
    y_ += above;
    SetLetterFont({ .Bold = true });
    PrintLineBeside(label, y_);
    BoldLine(points + text_("points"), 0, kAtRight);
  }
  void Topics(const QString& part) {
    // A part without topics gets an empty entry here. The flags were worked out at construction
    // and do not change with it.
    for (const QString& topic : topics_[part]) {
      PrintFormattedParagraph(topic, y_, { .LineGap = 1, .Justify = false });
      // Oral topics get a line for points one by one, the written part only its total.
      if (part != "A") Line(Dots(74) + text_("points"), 90, kAtRight);
    }
  }

  void Head() {
    SetLetterFont({ .Size = 13 });
    if (letter_.English) Line("Translation", 0, kCentred);
    y_ += 100;
    SetLetterFont({ .Bold = true });
    const QString address = GetCodeListColumn("FAK", person_["FAK"], "ADRESATISK");
    for (const QString& line : text_.Paragraphs("school") + QStringList{ address }) PrintCentredFitted(line, y_);
    y_ += 150;
    SetLetterFont({ .Size = kSize, .Bold = true });
    PrintCentredFitted(text_("title"), y_);
    DrawHorizontalLine(0, PrintPageWidth(), y_ += 50);
    y_ += 25;
    const auto fact = [&](const QString& label, const QString& value, bool bold = false) {
      SetLetterFont({});
      PrintLineBeside(label, y_);
      SetLetterFont({ .Bold = bold });
      const int x = GetAlignedX({}, 5);
      // The value may run from x up to the right margin, hence the width that is left over.
      PrintTextFitted(value, y_, { x, PrintPageWidth() - PrintLeftMargin() - x });
    };
    const ProgrammeFieldNames names = NamesOfStudy(person_, letter_.English);
    fact(text_("name"), GetPersonNameWithTitles(person_.Row(), letter_.Code).Name, true);
    fact(text_("born"), text_("birthDate"));
    y_ += 50;
    fact(names.ProgrammeWord + ":", names.Programme);
    if (!names.Field.isEmpty()) fact(names.FieldWord + ":", names.Field);
    fact(text_("typeAndForm"), Name("DRUH", person_["DRUH"]) + ", " + Name("FST", person_["FST"]));
    DrawHorizontalLine(0, PrintPageWidth(), y_ += 25);
    BoldLine(text_("content"), 175);
    y_ += 50;
  }

  void Committee(const ExamSitting& sitting) {
    const CommitteeNames names = LoadCommitteeMembers(person_["FAK"], sitting.Committee);
    // Unknown names leave dots after the label; known ones follow below it, in type two sizes
    // smaller.
    const auto people = [&](const QString& label, const QString& who, int dots) {
      Line(text_(label) + " " + (who.isEmpty() ? Dots(dots) : QString()), 75);
      if (who.isEmpty()) return;
      SetLetterFont({ .Size = kSize - 2 });
      PrintFormattedParagraph(who, y_);
      SetLetterFont({ .Size = kSize });
    };
    people("chair", names.Chairs, 51);
    people("members", names.Members, letter_.English ? 48 : 61);
  }

  void TotalAndForm(const QString& label, const QString& points, ExamSitting::Way form) {
    // Taken before the boxes change the font, because the page break, the steps and the shift of
    // the box all count in lines of the normal size.
    const int line = LineHeight();
    // Keeps the total and both boxes together: unless seven lines are left, all of it goes to a
    // new page.
    if (y_ + 7 * line > PrintPageHeight() * LetterState.Layout.BodyLimit) BreakLetterPage(y_);
    Sum(text_(label), points.isEmpty() ? Dots(12) : points + " ", 100);
    DrawHorizontalLine(PrintLeftMargin(), PrintPageWidth() - PrintLeftMargin(), y_);
    Line(text_("tookPlace"), line / 2);
    for (const ExamSitting::Way way : { ExamSitting::InPerson, ExamSitting::Remotely }) {
      y_ += line * 2 / 3;
      SetLetterFont({ .Size = kSize + 6 });
      // Measured while the large font is set, since the text beside the box is printed in the
      // small one.
      const int indent = OutputCanvas().TextWidth("□ ");
      // Raises the large box against its small text by two thirds of the difference: with line
      // heights of 90 and 60, by 20.
      int top = y_ - (LineHeight() - line) * 2 / 3;
      // Without points neither box is crossed, whatever the form says, and Unset crosses none
      // either.
      if (!points.isEmpty() && form == way) DrawCrossMark(0, top, "□");
      PrintTextFitted("□", top, { .X = PrintLeftMargin() });
      SetLetterFont({ .Size = kSize });
      PrintWrappedText(text_(way == ExamSitting::InPerson ? "inPerson" : "remotely"), y_,
                       { .Indent = indent, .Code = kNoBreak });
    }
    y_ += line / 2;
  }

  void WrittenPart() {
    // A written part that stands alone is described by Sitting; it has FirstSitting only when an
    // oral part takes Sitting for itself.
    const ExamSitting& sitting = oral_ ? protocol_.FirstSitting : protocol_.Sitting;
    BoldLine(text_("written"));
    y_ += 10;
    Topics("A");
    Committee(sitting);
    TotalAndForm("writtenTotal", protocol_.WrittenPoints, sitting.Form);
  }

  // The first argument is the name printed, the second the key in topics_: subpart A shows the
  // topics of part B, and subpart B those of part C.
  void Subpart(const QString& letter, const QString& topics, int maximum) {
    const QVariantMap values = { { "subpart", letter }, { "maximum", maximum } };
    BoldLine(QString(10, ' ') + text_("subpart", values));
    Topics(topics);
    Sum(text_("subpartTotal", values), Dots(15), 110);
  }

  void OralPart() {
    if (written_) BoldLine(text_("oral"));
    y_ += 10;
    if (subparts_) {
      // Either way the two subparts add up to 50, as 30 + 20 for this field and as 40 + 10 for the
      // others.
      const bool psychology = person_["OBOR"] == "1PSY";
      Subpart("A", "B", psychology ? 30 : 40);
      BoldLine(text_("proceeds"), 110);
      SetLetterFont({ .Italic = true });
      Line(QString(64, ' ') + text_("crossOut"));
      y_ += 110;
      Subpart("B", "C", psychology ? 20 : 10);
    } else {
      Topics("B");
      Committee(protocol_.Sitting);
    }
    TotalAndForm("oralTotal", protocol_.OralPoints, protocol_.Sitting.Form);
  }

  void Conclusion() {
    const bool twoParts = written_ && oral_;
    if (doctoral_) {
      y_ += 300;
    } else {
      if (person_["OBOR"] != "PSY") Line(text_("specialisation") + "  " + Dots(44), 200);
      BoldLine(text_("conclusion"), 200);
      y_ += 45;
      for (const QString& choice : text_.Paragraphs("choices")) Line(QString(12, ' ') + choice);
      y_ += 200;
      // Room for the rest of the form, so that the closing lines and the signatures stay on one
      // page. With a line height of 50 it is 8 * 50 + 300 = 700, and two fields add 2 * 125, which
      // makes 950.
      const int rest = 8 * LineHeight() + 300 + (protocol_.TwoFields ? 2 * (2 * LineHeight() + 25) : 0);
      if (y_ + rest > PrintPageHeight() * LetterState.Layout.BodyLimit) BreakLetterPage(y_);
    }
    if (twoParts) BoldLine(text_("informed"));
    // This asks for the faculty at work, not for the one in the applicant's record.
    if (SameCode(Settings().FacultyCodeG, CurrentFaculty)) {
      if (twoParts && protocol_.TwoFields) Lines("secondField", 25);
      if (person_["ZK6"] == "98") Lines("conditionally", 25);
    }
    y_ += 70;
    // The dots for the applicant's signature share the line of the place and date, and their
    // caption goes on the next line in the same column.
    if (twoParts) PrintLineBeside(Dots(19), y_, { .Code = 4 });
    Line(text_("placeAndDate"));
    if (twoParts) Line(text_("applicantsSignature"), 0, kNoBreak + 4);
    if (!doctoral_) return;
    Line(text_("assessment"), LineHeight());
    for (int line = 0; line < 3; ++line) Line(Dots(77), 125);
    Line(text_("supervisor") + " " + (protocol_.Supervisor.isEmpty() ? Dots(60) : protocol_.Supervisor), 125);
    Line(text_("external"));
    Line(text_("otherSupervisor") + " " + Dots(letter_.English ? 29 : 36), 125);
    Line(text_("external"));
  }

  void Signatures() {
    // One dotted line serves all who sign, and the captions stand under it at one height:
    // PrintLineBeside leaves y_ alone and only the last call moves it. Subparts had no committee
    // named above, so each gets its own block here instead.
    if (!subparts_) {
      Line(Dots(91), 200);
      if (!doctoral_ && written_) PrintLineBeside(text_("writtenSignatures"), y_, { .Code = kNoBreak });
      if (!doctoral_ && written_ && oral_)
        PrintLineBeside(text_("oralSignatures"), y_, { .Code = kNoBreak + kAtRight });
      return Line(text_("signatures"), 0, kNoBreak + kCentred);
    }
    const int line = LineHeight();
    BoldLine(text_("writtenCommittee"), line);
    BoldLine(text_("oralCommittees"), 6 * line);
    for (const char* subpart : { "A", "B" }) {
      // The text holds three lines divided by carriage returns; value() gives an empty line where
      // there are fewer.
      const QStringList lines = text_("oralCommittee", { { "subpart", subpart } }).split('\r');
      Line(lines.value(0), (*subpart == 'A' ? 1 : 8) * line);
      Line(lines.value(1), line);
      Line(lines.value(2), 2 * line);
    }
  }

  // The order of these members matters: text_ and topics_ need the letter and the person, and the
  // flags need topics_. The references belong to the caller and must outlive the form.
  const LetterInputs& letter_;
  const ExamProtocol& protocol_;
  const LetterPerson& person_ = letter_.Person;
  LetterWording text_ = WordingFor(letter_, "exam_protocol");
  std::map<QString, QStringList> topics_ = TopicsOf(person_);
  // No topics at all give an oral form, A alone a written one, and A with B both parts.
  const bool written_ = topics_.contains("A"), oral_ = !written_ || topics_.size() > 1;
  const bool subparts_ = topics_.contains("C");
  const bool doctoral_ = person_["DRUH"].startsWith('D');
  int y_ = 50;
};

}  // namespace

void PrintExamProtocol(const LetterInputs& letter, const ExamProtocol& protocol) {
  ProtocolForm(letter, protocol).Draw();
}

// Empties KATEDRA_TEMA first, so that the letters in parts alone decide the form. The insert names
// no DRUH, which makes the topics common ones that suit whichever kind is set here.
static LetterSample::Setup WithTopics(const QString& parts, const QString& kind = "B") {
  QString rows = "delete from KATEDRA_TEMA; update PRIHLASKA set UDRUH = '" + kind + "' where UIDENT = :ID";
  for (const QChar part : parts) {
    rows += QString(R"(;
      insert into KATEDRA_TEMA (OBOR, KOLO, PORADI, TEXT)
      select UOBOR, '%1', 1, 'Orientace v oboru a v jeho základní literatuře, schopnost výkladu odborného textu'
        from PRIHLASKA where UIDENT = :ID)")
                .arg(part);
  }
  return { .Program = 'U', .On = LetterSample::Surface::FinePdf, .Rows = rows };
}
// The same data serve all four samples. With A and B the written part takes FirstSitting and
// crosses a box; with A alone it takes the unset Sitting and crosses none.
static void DrawSample(const LetterInputs& letter) {
  PrintExamProtocol(letter, { .Date = "14.06.2027",
                              .FirstSitting = { .Form = ExamSitting::InPerson },
                              .WrittenPoints = "38",
                              .WrittenMaximum = "50",
                              .OralMaximum = "50" });
}
static const LetterSample twoParts("PROT", WithTopics("AB"), DrawSample);
static const LetterSample written("PROT-written", WithTopics("A"), DrawSample);
static const LetterSample subparts("PROT-subparts", WithTopics("ABC"), DrawSample);
static const LetterSample doctoral("PROT-doctoral", WithTopics("B", "D"), DrawSample);
