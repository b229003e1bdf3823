/*
 * Draws an invitation, mostly of centred lines, from the fields of the study and the place
 * settings. A missing date throws before anything is drawn. Hall, place and time are then settled
 * and handed to the wording, and the blocks are printed down the page through one running y. The
 * sample at the end fills in a date of its own, so that it gets past the check.
 */
#include "domain/letters/student/graduation_invitation.h"

#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "domain/ceremonies/ceremony_terms.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/engine/letter_frame.h"
#include "domain/letters/engine/letter_sample.h"
#include "platform/one_of.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

void GeneratePOZVPROM(const LetterInputs& letter) {
  const bool english = letter.English;
  const Field* diploma = letter.Person.Find("DDIPL");
  if (!diploma || diploma->IsNull()) throw Error("Není vyplněno datum promoce.");
  const QDateTime when = diploma->AsDate();
  const QString kind = letter.Person["DRUH"].left(1);
  // The setting is parted by semicolons: the Czech hall, the English hall, then the rest of the
  // place, which both languages share. Other kinds of study get an empty place, so only the room
  // of the ceremony can fill the line.
  const QString place = kind == "B"             ? Settings().GraduationPlaceBachelor
                        : IsOneOf(kind, "DMNR") ? Settings().GraduationPlaceOther
                                                : QString();
  // The usual hall of this kind of study, unless his ceremony is elsewhere.
  const QString term = letter.Person["IDDIPL"], room = RoomOfCeremony(term, false).section('(', 0, 0).trimmed();
  // The Czech room, cut before its bracket, is sought in the Czech hall whatever the language of
  // the letter. A ceremony without a room counts as usual.
  const bool usual = room.isEmpty() || place.section(';', 0, 0).contains(room, Qt::CaseInsensitive);
  // The bool serves as the index: 0 takes the Czech hall, 1 the English one. Elsewhere the hall
  // stays empty, for the wording too.
  const QString hall = usual ? place.section(';', english, english).trimmed() : QString();
  const QString where = usual ? JoinFilled({ hall, place.section(';', 2).trimmed() }) : RoomOfCeremony(term, english);
  // Midnight stands for a date without a time, so the English wording then gives the day alone.
  const QString dayAndTime = when.time() == QTime(0, 0) ? "MMMM d, yyyy" : "MMMM d, yyyy 'at' hh:mm AP";
  LetterWording text = WordingFor(letter, "graduation_invitation");
  text.Add({ { "rigorous", kind == "R" },
             { "doctoral", kind == "D" },
             { "hall", hall },
             { "when", english ? FormatDateTimeLang(true, dayAndTime, when)
                               : when.toString("d.M.yyyy") + FormatTimeOfDay(when.toString("H:mm")) } });

  BeginLetter({ .FooterInEnglish = english });
  int y = 0;
  PrintLetterHead(letter, y, { .ReferenceLine = true, .AddressFontSize = LetterBaseSize() - 1, .HeadShrink = 1 });
  y += 2 * LineHeight();
  const auto block = [&](const LetterFont& font, const QStringList& lines) {
    SetLetterFont(font);
    for (const QString& line : lines) PrintCentredFitted(line, y);
  };
  const QStringList gap = { QString() };
  const int large = english ? 15 : 17;
  block({ .Size = 14, .Bold = true }, { GetFacultyNameInCase(InstallationCode, { .English = english }),
                                        GetFacultyNameInCase(letter.Person["FAK"], { .English = english }) });
  block({ .Size = 13 }, gap + text.Paragraphs("invites") + gap);
  block({ .Size = large, .Bold = true, .Italic = true }, text.Paragraphs("ceremony"));
  block({ .Size = 14 }, { "", where, "" });
  block({ .Size = large, .Bold = true }, text.Paragraphs("date"));
  block({ .Size = english ? 11 : 13 }, gap + text.Paragraphs("arrival"));
  block({ .Size = 9 }, gap + text.Paragraphs("guests") + gap + text.Paragraphs("requests"));
  // This also leaves size 8 set for the paragraph about photographs, which sets no font itself.
  block({ .Size = 8 }, gap);
  PrintFormattedParagraph(text("photographs"), y, { .Fraction = 0.95 });
  PrintGeneratedStamp();
}

// 14 / 24 of a day after midnight gives 14:00, thirty days from today.
static const LetterSample sample(
    "POZVPROM",
    { .Condition = "SSTAV = 'A'",
      .Rows = "update STUDIUM set SDDIPL = trunc(sysdate) + 30 + 14 / 24 where SIDENT = :ID" },
    GeneratePOZVPROM);
