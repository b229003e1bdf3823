// How the document codes of the appeals program differ from those of the student program.
#include "common/program_kind.h"
#include "domain/letters/admission/comment_call.h"
#include "domain/letters/dispatcher/document_codes.h"

LetterCodes AppealLetterCodes() {
  LetterCodes codes = StudentLetterCodes();
  for (const char* code : { "POZVPROM", "ROZP", "ZKPOTV" }) codes.erase(code);
  for (const char* code : { "VYZVOV", "VYZVPR" }) codes[code].Traits |= kWithoutPdfBand;
  if (!WorksOnApplications()) return codes;  // the letters below speak of an application
  codes["NABFOST"] = ApplicantLetterCodes()["NABFOST"];
  AddDefectNoticeCodes(codes);
  codes["VYZVOP"] = { .Kind = LetterKind::AppealComment,
                      .Traits = kRegistered | kWithoutPrinter,
                      .Title = "Výzva k vyjádření se k podkladům rozhodnutí",
                      .Layout = [](const Letter&, const LetterInputs& inputs) { GenerateVYZVOP(inputs); } };
  return codes;
}
