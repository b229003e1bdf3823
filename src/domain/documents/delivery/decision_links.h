// What hangs on a document: scholarships, requests, terms of examinations and a qualification. They follow it, and lose
// it when it is cancelled or gone.
#pragma once
#include "common/sql/row_helpers.h"

// The decision is named by its delivery row or, when that is empty, by its own key. A decision without a letter clears
// the links.
void LinkScholarshipsToDecision(const QString& study, const QString& deliveryId, const QString& decisionId);

struct DoctoralLetter {
  int Id = 0;  // DORUCOVANI.ID
  QString Study = {}, Decision = {}, Request = {}, ReferenceNumber = {};
};
void LinkDoctoralLetter(const DoctoralLetter& letter);

// A document that the office has written itself does not say which request, fee or scholarship it is about:
// it is the only one of the study that waits for a decision, or for which a call to pay is due.
void LinkMatterOfFile(int document);

// The letter of a doctoral decision is cancelled or gone. Proposals that are not paid yet go to the newest decision of
// the year that still has a letter, or with this one. Returns how many went.
struct LostDecision {
  QString Study = {}, Year = {};
  int Letter = 0;
};
int ReleaseProposals(const LostDecision& decision);
QString NameLostProposals(int proposals);  // tells the clerk how many went; empty when none

// A merit scholarship stays granted, and paid, when its decision (ROZS04) is cancelled.
bool StaysGranted(int letter);

// What hangs on a person's document goes on to another one, which takes its place: that is then about the same request,
// fee or scholarship.
void HandOverLinks(int former, int document);

// Requests no longer point to these delivery rows, when the type is that of a decision.
void UnlinkDecisionFromRequests(const QString& documentType, const Where& deliveries);

// The protocol of an examination is gone or cancelled: its term may get another one. Call it before the rows go.
void UnlinkProtocolFromTerm(const QString& documentType, const Where& deliveries);

// A certificate of a nurse's qualification is gone or cancelled. Another one of the study still proves it.
void TakeBackQualification(const QString& study);
