// The letters that close an admission: the decision, or the invitation to enrolment that takes its place while
// documents are missing. They are shown in one preview, or numbered, signed and stored one by one.
#pragma once

class Dataset;

// For the list's current application, or for all of them. It asks and tells everything itself, and returns how many
// applications got a stored letter.
int MakeDecisionLetters(Dataset& list, bool bulk);
