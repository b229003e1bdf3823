/*
 * Prints the dean's decision in its three kinds on the common DecisionPage. PrintAdmissionDecision
 * first settles whether the decision changes an earlier one and whether it admits, since the
 * wording, the reasons, the doctoral details and the advice all depend on that. All texts are
 * gathered before the drawing starts, because the layout may be drawn more than once to find a
 * size that fits. The reasons come from BuildDecisionStatements for a plain decision, and from the
 * wording file for a changed one.
 */
#include "domain/letters/admission/decision_letter.h"

#include "common/sql/statements.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/places.h"
#include "domain/letters/admission/application_of_letter.h"
#include "domain/letters/czech_wording.h"
#include "domain/persons/person_facts.h"
#include "domain/rules/letter_texts.h"
#include "domain/rules/study_codes.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// The postal code and the town are joined first, with two blanks, so that they stand as one item
// among the parts of the address.
static QString ResidenceOf(const LetterInputs& letter) {
  const PostalAddress home = AddressOf(letter.Person);
  return JoinFilled({ home.Street, home.Flat,
                      JoinFilled({ FormatPostalCode(home.PostalCode, home.Country), home.Town }, "  "),
                      (letter.English ? GetForeignCountryNameEn : GetForeignCountryName)(home.Country) });
}

static QVariantMap EarlierDecision(const LetterPerson& person) {
  return { { "earlierDate", ApplicationOf(person).Decided },
           { "earlier", CutAtSecondDash(DecisionInForce(person["IDENT"])["CJ"].Text()) } };
}

// No query is made without a code. The trim matters when no teacher is found: the blank between
// two empty names would otherwise count as a name.
static QString SupervisorOf(const LetterPerson& person) {
  if (person["UCIT"].isEmpty()) return {};
  QueryRows teacher = Rows("select * from ZAM where KOD = :CODE", { { "CODE", person["UCIT"] } });
  return FormatNameWithTitles((teacher["JMENO"].Text() + " " + teacher["PRIJMENI"].Text()).trimmed(),
                              teacher["TITULPRED"].Text(), teacher["TITULZA"].Text());
}

// Gives up to two sentences, for the training and for the topic. Each item needs both the
// faculty's switch and a value in the person's row, so the list may be empty, and the caller then
// leaves out the gap above it.
static QStringList DoctoralDetails(const LetterInputs& letter, const LetterWording& text) {
  const LetterPerson& person = letter.Person;
  const TParamsF& faculty = GetFacultyParams(person["FAK"]);
  const QString unit = faculty.uchPGSUstav && !person["USTAV"].isEmpty()
                           ? (letter.English ? GetCodeNameEn : GetCodeName)("USTAV", person["USTAV"])
                           : QString();
  const QString supervisor = faculty.uchPGSUcit ? SupervisorOf(person) : QString();
  QString topic;
  if (faculty.uchPGSDipl && !person["DIPL"].isEmpty()) {
    // Where topics are offered first, the thesis has no title before it is assigned to a student.
    QueryRows thesis = Rows("select nvl(DNAZEV, DTEMA) CZECH, nvl(DANAZEV, DATEMA) ENGLISH from DIPL where DID = :ID",
                            { { "ID", person["DIPL"] } });
    const Wording named{ thesis["CZECH"].Text(), thesis["ENGLISH"].Text() };
    // A title may carry "//" inside. "Alpha // Beta" becomes "Alpha", three blanks and "Beta", and
    // simplified() then leaves a single blank.
    topic = named.In(letter.English ? Language::English : Language::Czech).replace("//", " ").simplified();
  }
  QStringList details;
  if (!unit.isEmpty() || !supervisor.isEmpty())
    details << text("training", { { "unit", unit }, { "supervisor", supervisor } });
  if (!topic.isEmpty()) details << text("topic", { { "topic", topic } });
  // A topic may already end with a full stop; it gets no second one.
  for (QString& detail : details) detail += detail.endsWith('.') ? "" : ".";
  return details;
}

// DecisionPage::End reserves room by the number of these lines, so the empty ones belong to the
// list and are not drawn apart.
static QStringList SignatureLines(const LetterInputs& letter, const PrintOut& copy, const LetterWording& text) {
  const TParamsF& faculty = GetFacultyParams(letter.Person["FAK"]);
  const bool doctoral = letter.Person["DRUH"] == "D";
  // Goes behind the name of whoever signs by hand: the signer, or the representative if the
  // faculty has one. The signer's name is then printed without it.
  const QString own = copy.IsConformedCopy() ? " " + text("ownHand") : QString();
  const QString function = letter.English ? letter.Signer.FunctionEn : letter.Signer.Function;
  const QString representative = doctoral ? faculty.uchZastupujePGS : faculty.uchZastupuje;
  if (representative.isEmpty()) return { letter.Signer.Name + own, function };
  const Wording office = doctoral ? Wording{ faculty.uchZastupujeFcePGS, faculty.uchAZastupujeFcePGS }
                                  : Wording{ faculty.uchZastupujeFce, faculty.uchAZastupujeFce };
  // With a representative the block has ten lines, two for the signer, five empty and three for
  // the representative. On a conformed copy three are empty, which makes eight.
  return QStringList{ letter.Signer.Name, function } + QStringList(own.isEmpty() ? 5 : 3, QString()) +
         QStringList{ text("onBehalf"), representative + own, letter.English ? office.English : office.Czech };
}

// Further advice goes to admitted applicants of certain faculties only, and is numbered III after
// the paragraphs of the wording file. That file must give at least one paragraph, as last() needs
// a list that is not empty.
static QStringList Advice(const QString& faculty, bool admitted, const LetterWording& text) {
  QStringList advice = text.Paragraphs("advice");
  const auto at = [&](const QString& setting) { return admitted && SameCode(setting, faculty); };
  const QVariantMap address = { { "web", EnrolmentAddressOf(faculty) } };
  const bool published = !EnrolmentAddressOf(faculty).isEmpty();
  if (at(Settings().FacultyCodeP) && published) advice << "<B>III. " + text("enrolmentBooking", address) + "</B>";
  if (at(Settings().FacultyCodeS) && published) advice << "III. " + text("enrolmentDetails", address);
  if (at(Settings().FacultyCodeT)) advice << "III. " + text("chooseOne", address);
  // Must follow the additions, so that the blanks land on whichever paragraph ends up last. That
  // one is printed with its leading blanks kept, since the caller sets LastIsMarked.
  advice.last().prepend(QString(11, ' '));
  return advice;
}

PrintedDecision PrintAdmissionDecision(const LetterInputs& letter, const DecisionPrint& print,
                                       const DecisionFacts& facts) {
  const LetterPerson& person = letter.Person;
  const bool lifelong = IsLifelongKind(facts.Kind.left(1));
  // The kind of the print and the mark in the person's row must agree. A first decision printed
  // again after new proceedings therefore keeps its own wording, although the row already says
  // 'A'.
  const bool anew = print.Kind != DecisionKind::FirstInstance && person["VPRDOPLNOVACI"] == "A";
  const bool onAppeal = print.Kind == DecisionKind::Review && person["VPRPREZKUM"].startsWith('D');
  const bool changed = anew || onAppeal;
  // A changed decision admits whatever the result in facts says, as that may still be the refusal
  // it replaces.
  const bool admitted = changed || facts.Admits();
  const bool doctor = admitted && facts.Kind == "D";

  LetterWording text = DecisionWording(letter, "admission_decision");
  text.Add({ { "fullName", GetPersonNameWithTitles(person.Row(), letter.Code).Name },
             { "residence", ResidenceOf(letter) },
             { "facultyAddress", GetCodeListColumn("FAK", facts.Faculty, "ADRESATISK") },
             { "additional", person["DOD"] == "5" && !lifelong },
             { "anew", anew },
             { "onAppeal", onAppeal },
             { "changed", changed },
             { "admitted", admitted } });
  // Must come before the reasons are read, since their paragraphs may quote the earlier decision.
  // The queries are spared for a decision that changes nothing.
  if (changed) text.Add(EarlierDecision(person));
  const QStringList reasons =
      changed ? text.Paragraphs("changeReasons") : BuildDecisionStatements(facts, letter.English);
  const QStringList details = doctor ? DoctoralDetails(letter, text) : QStringList();
  // Lifelong education has no heading and no advice, so its reasons themselves close the letter
  // and stay with the signature. For the other kinds the reasons are printed in the body, and the
  // advice takes this place.
  DecisionPage::Ending ending = { .Paragraphs = reasons, .Signature = SignatureLines(letter, print.Copy, text) };
  if (!lifelong) {
    ending.Heading = text("common.advice");
    ending.Paragraphs = Advice(facts.Faculty, admitted, text);
    ending.LastIsMarked = true;
  }
  if (GetFacultyParams(facts.Faculty).uchPriloha && !(doctor && SameCode(Settings().FacultyCodeG, facts.Faculty)))
    ending.Attachments = text("attachments", { { "attachments", print.Attachments } });

  // May run several times with different sizes, so each run builds a new page and changes nothing
  // outside it. The size given is the one to draw in, which need not be the 10 asked for.
  const int pages = LayOutDecision(print, 10, [&](int size) {
    DecisionPage page(letter, print, size);
    PrintDecisionAddressee(letter, { AddresseeHeadOf(letter) }, page.Y);
    page.ReferenceRow();
    page.Skip(2);
    if (!lifelong) PrintTitle(text("title"), page.Y, { .Code = kCentred, .Size = 14 });
    page.Paragraph(text("introduction"));
    page.Skip();
    if (changed)
      page.Paragraph(text("changedSubject"));
    else
      PrintLetterLine(text("subject"), page.Y, { .Code = kCentred });
    page.Skip();
    PrintTitle(text("verdict"), page.Y, { .Code = kCentred });
    page.Paragraph(text("programme"), false);
    if (!details.isEmpty()) page.Skip();
    for (const QString& detail : details) page.Paragraph(detail, false);
    page.Skip();
    if (!lifelong) {
      PrintTitle(text("reasons"), page.Y, { .Code = kCentred, .Size = size + 1 });
      for (const QString& reason : reasons) page.Paragraph(reason);
    }
    page.End(ending);
  });
  return { pages, admitted };
}
