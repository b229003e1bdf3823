// The texts that the programs propose for the justification of a decision on an appeal. The editor on the tab
// "Rozhodnutí" takes them; the printed decision composes the complete one by the same function.
//
// `appeal` is a row of UPREZKUM, `application` the same appeal's row of the view PREZKUMY.
#pragma once

class Dataset;

struct ProposedJustification {
  QStringList Paragraphs = {};
  bool UsesReasons = false;  // once it is saved, the appeal's reasons count as used
};
// From the flags and, for a rejected appeal, its reasons (KOD, UPDPOUZITO). With `more` the text goes on from an
// earlier one: only reasons that are not used yet are added.
ProposedJustification ProposeJustification(Dataset& appeal, Dataset& application, Dataset& reasons, bool more);

// Whether the text still holds what a proposal leaves to the official, or was proposed for another result.
struct AppealCase;
bool IsUnfinishedJustification(const AppealCase& appeal);

// With all its standard paragraphs, around the stored text.
QStringList ProposeCompleteJustification(Dataset& appeal, Dataset& application);
