// The page that the university's decision on admission and its notification of the result have in common, and what the
// print command tells all layouts of decisions. In LetterInputs the signer is named, and AdministeredBy handles the
// matter.
#pragma once
#include "domain/letters/admission/admission_letter_frame.h"

enum class DecisionKind { FirstInstance, Supplementary, Review };

struct DecisionPrint {
  DecisionKind Kind = DecisionKind::FirstInstance;
  PrintOut Copy = {};
  bool FitOnOnePage = false;
  QString Place = {}, Date = {};
  QString Attachments = {};
};

// The values of WordingFor, the words of PersonWordsOfDecision, and those that texts/admission_decision.txt lists.
LetterWording DecisionWording(const LetterInputs& letter, const QString& file);
QString AddresseeHeadOf(const LetterInputs& letter);  // the column that the faculty prints above the name, if any
QString EnrolmentAddressOf(const QString& faculty);   // on the web; only some faculties have one
// From the address column; a long address moves left. An empty line follows the head lines.
void PrintDecisionAddressee(const LetterInputs& letter, const QStringList& head, int& y);
// Draws the letter in that size, or in the largest one that leaves it one page. Returns its pages.
int LayOutDecision(const DecisionPrint& print, int size, const std::function<void(int size)>& layout);

class DecisionPage {
 public:
  // Begins the letter, and draws the copy mark and the heading.
  DecisionPage(const LetterInputs& letter, const DecisionPrint& print, int size);
  int Y = 0;

  void ReferenceRow(bool withNumber = true);
  void Paragraph(const QString& text, bool indent = true);
  void Skip(int lines = 1) { Y += lines * LineHeight(); }

  struct Ending {
    QString Heading = {};         // stays with the paragraphs
    QStringList Paragraphs = {};  // the last one stays with the signature
    bool LastIsMarked = false;
    QStringList Signature = {};
    QString Attachments = {};
  };
  void End(const Ending& ending);  // with the closing lines and the faculty's footer

 private:
  QStringList ClosingLines(const QString& attachments) const;

  const LetterInputs& letter_;
  const DecisionPrint& print_;
  const QString faculty_;
  const int size_;
  const LetterWording text_;
};
