// Invitations to the entrance examination: printed, previewed, or numbered, signed and stored.
#pragma once

class Dataset;

// For the list's current application, or as stored PDFs for all of them. It asks and tells everything itself, and
// returns how many were stored.
int MakeExamInvitations(Dataset& list, bool bulk);
