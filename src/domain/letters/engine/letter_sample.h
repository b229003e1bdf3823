// How ./dev letter makes a letter on the demonstration data. Each letter's .cpp says it beside the generator:
//   static const LetterSample sample("INFOS", {}, [](const LetterInputs& letter) { GenerateINFOS(letter, { … }); });
#pragma once
#include "domain/letters/engine/letter_inputs.h"

struct LetterSample {
  enum class Surface {
    Pdf,
    FinePdf,
    Printer,  // the print opens and ends the printer's job itself; the tool's printer writes the file
  };
  struct Setup {
    QChar Program = 'S';     // S studies, U applications, O appeals of applicants
    QString Condition = {};  // on STUD or NUCHA: the first such record gets the letter
    Surface On = Surface::Pdf;
    QString
        Rows = {};  // statements that prepare the tool's copy of the data, with ";" between; :ID is the record's key
  };
  using Draw = std::function<void(const LetterInputs& letter)>;

  // The document's code is the name up to a "-": "ROZH-rejected" is one more sample of ROZH.
  LetterSample(const QString& name, const Setup& setup, Draw draw);
  static std::map<QString, std::pair<Setup, Draw>>& All();
};
