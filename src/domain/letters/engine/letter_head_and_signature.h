// What all official letters begin and end with: the logo, sender, addressee and reference number; the signature and the
// time at which the letter was made.
#pragma once
#include "domain/letters/engine/letter_address.h"
#include "domain/letters/engine/letter_inputs.h"
#include "domain/letters/engine/letter_lines.h"

struct LetterHead {
  bool ReferenceLine = false;  // the letter's number, if it has one, and the place and date
  int AddressFontSize = 0;     // 0 = the base size
  int HeadShrink = 0;          // lowers the sizes of the heading
  QString ExtraLine = {};      // above the addressee's name
};
// From the top of the page. The document's code chooses whose head it is, and how the two addresses stand.
void PrintLetterHead(const LetterInputs& letter, int& y, const LetterHead& head = {});

enum class HeadColumn { Decision, Invitation };
int GetHeadColumnX(int shiftMillimetres, HeadColumn kind);  // of the addressee; a shift counts from the paper's edge
// The address under the given lines, from x to the right margin.
struct LetterAddressee {
  QStringList Lines = {};
  PostalAddress Address = {};
};
void PrintAddressee(const LetterAddressee& addressee, int x, int& y);
int WidthOfAddressee(const LetterAddressee& addressee);  // in the current font

struct LogoHeading {
  bool English = false;
  bool WriteName = false;  // of the university, beside the logo
};
bool DrawLetterLogo(const QImage& logo, int& y, const LogoHeading& heading);  // false: there is no logo
int DrawLogoScaled(const QImage& logo, const QRect& box);  // at the left, in the middle of the height; its right edge
void DrawLogoInBox(const QImage& logo, const QRect& box);  // the same in a box 50 lower and 50 higher

struct CertificateHeading {
  QString Faculty = {};
  QImage Logo = {};
  bool English = false;
  int Size = 0;  // of the text below it
};
// The university, the faculty and its address in the middle, the logo at their left.
void PrintCertificateHeading(const CertificateHeading& heading, int& y);

struct SignatureBlock {
  QString PrintDate = {};           // on which the dean is looked up; empty = today
  int AlignBase = 0;                // kNoBreak keeps the block on the page
  bool WithRepresentative = false;  // of the faculty's parameters; only applicants' letters have one
  int FeeDecisionCopy = 0;          // 1 or 2: the words of that copy of a fee decision
};
QString NameOfHandler(const QString& administeredBy);  // also of the signing key's holder
// Ends with the generation stamp. Abort: the dean could not be read, and a message has said so.
void PrintLetterSignature(const LetterInputs& letter, int& y, const SignatureBlock& block = {});
// At the foot of the page, unless the user's faculty has switched it off. An empty time is now.
void PrintGeneratedStamp(const QString& time = {}, const QString& label = "Vygenerováno:");
QString GenerationTime();  // now, as the stamp writes it
