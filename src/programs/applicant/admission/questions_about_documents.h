// What the office is asked before a list is refused: documents may have come, and nobody has judged them yet.
#pragma once
class Dataset;

// Before decisions: compulsory documents and requests to recognise foreign education that came before the deadline, and
// on which nobody has decided. `invites`: who has passed and lacks them is invited to enrol, and not refused.
bool ConfirmUnjudgedDocuments(Dataset& list, bool invites);
// Before refusals for documents: those whose invitation to enrol, which asks for them, was made and has never left.
bool ConfirmUnsentInvitations(Dataset& list);
// Before the list gets one reason of non-admission: those of whom nobody knows yet whether they lack documents.
bool ConfirmReasonWithUnjudged(Dataset& list);
