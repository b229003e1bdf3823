// The blocks of which the eleven layouts of the invitation are put together. For this folder only.
#pragma once
#include <set>

#include "domain/letters/engine/letter_frame.h"
#include "domain/letters/invitations/invitation.h"

bool PrintInvitationWrittenOral(const Invitation& invitation);  // with a second letter for a talent examination
bool PrintInvitationHealthDeclaration(const Invitation& invitation);
bool PrintInvitationTwoRounds(const Invitation& invitation);
bool PrintInvitationDoctoralInterview(const Invitation& invitation);
bool PrintInvitationRegistration(const Invitation& invitation);
bool PrintInvitationExamParts(const Invitation& invitation);
bool PrintInvitationGroupedTerms(const Invitation& invitation);
bool PrintInvitationScoredInterview(const Invitation& invitation);
bool PrintInvitationCommittee(const Invitation& invitation);
bool PrintInvitationScoringSheetId(const Invitation& invitation);
bool PrintInvitationIdentityDocument(const Invitation& invitation);

bool IsAt(const Invitation& invitation, const QString& facultySetting);
QString ReferentColumn(const Invitation& invitation, const QString& column);  // empty without a referent

inline constexpr int kRightHalf = 11, kRightPart = 4;  // alignment codes of signatures

struct InvitationSetup {
  QString Texts = {};  // the layout's file
  bool Arial = true;
  int BodySize = 10;
  int FooterLines = 0;          // that are reserved; 0 = the layout has no footer
  int FooterSize = 9;           // in which they are measured
  bool LowerCaseWords = false;  // for programme and field
};

struct InvitationHead {
  bool LargeLogo = false;  // at the edge of the paper, and the faculty stands lower
  bool EnglishInCapitals = false;
  int FacultySize = 14;
  QString Office = {};      // behind the faculty's name
  QString OfficeLine = {};  // or below it
  int AddressSize = 9;      // the address and the lines below it
  QStringList Below = {};
  QString Barcode = {};
  int Gap = 280;
};

struct InvitationSignature {
  QString Suffix = {};  // " v. r."
  int Code = kRightHalf;
  int FunctionSize = -1;  // against the body's
  bool Picture = true;
};

class InvitationPage {
 public:
  InvitationPage(const Invitation& invitation, const InvitationSetup& setup);
  const Invitation& In;
  LetterWording Text;
  int Y = 350;
  bool Complete = true;

  void Font(LetterFont font = {}, int larger = 0) const;  // without a size: the body's, and so much larger
  void Blank(int lines = 1);
  void Line(const QString& text,
            int code = kAtMargin);  // a long one is wrapped, or shrunk when it is not at the margin
  void Marked(const QString& text, int indent = 0);
  void Paragraph(const QString& text);
  void Bullet(const QString& text);
  void MarkedLines(const QString& name);  // the paragraphs of a text, without empty lines between them
  void Numbered(const QString& name);     // the same, each behind its number

  // The parts that have a term, up to the first one whose term has no date; the letter is then not complete.
  std::vector<InvitedExam> DatedExams(const QString& onlyCode = {});
  std::set<int> DatedSlots();
  // Adds date, time, at (" ve 14:00 hodin"), room, numbered (the room is a number), building and note to the texts.
  void Take(const ExamTerm& term, bool cest = false);
  QString TimeText(const QDateTime& when) const;

  void Head(const InvitationHead& head);
  QString ContactLine() const;                 // telephone and e-mail
  void AtAddress(const QString& text);         // a line in the column of the addressee
  void Addressee(const QString& name);         // ends at the top of the country's line
  void RaiseForFlat();                         // the block is then as low as without one
  void ReferenceAndAddressee(bool withBirth);  // the number above the bold address
  void ReferenceAndDate(const QString& reference);
  void NumberForScanner(bool withBox);  // the reference at the right, and the application's number at the left

  // What ends the letter stays together: it begins a new page unless it fits with the footer. It runs twice.
  void Closing(const std::function<void()>& block);
  void Signatory(const InvitationSignature& signature = {});  // the picture takes its room below the function
  void Responsible(const QString& label);                     // the referent and his e-mail
  bool ReferentPicture(const QString& label);                 // false: he has none
  void Supervisor(const QString& heading);
  void PlaceAndDate(int code = kAtMargin);
  void GoToFooter();
  bool Footer();  // returns Complete

 private:
  const InvitationSetup setup_;
  FooterLimit footer_;
  const QString referentEmail_ = ReferentColumn(In, "EMAIL");
  std::optional<QImage> referentPicture_;
};
