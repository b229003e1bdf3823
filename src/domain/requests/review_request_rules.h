// What holds for the requests of students and the appeals of applicants (SPREZKUMY), wherever they are shown: when one
// is late, where its file is, what goes when it is deleted, and the mail that confirms its receipt.
#pragma once
#include <QVariant>

class Dataset;

inline const QString kRequestNew = "0", kRequestReceived = "1", kRequestCancelled = "9", kRequestWaiting = "12";

// The letters that answer them, by the stem of their type.
inline const std::map<QString, QString> kAnswersToRequests = {
  { "C", "ROZPOP" }, { "E1", "ROZS" }, { "I", "ROZUP" }, { "N", "ROZOPR" }, { "SP", "ROZSP" }, { "V", "ROZPUP" }
};

bool MayDeleteRequest(const QString& state);
bool IsDecided(Dataset& request);
bool HasRectorateDecided(Dataset& request);
QString ResultOfReview(Dataset& request);   // V, N, M or X: the rectorate's, if it has decided
bool IsGrantedInFull(Dataset& request);     // by the rectorate, if it has answered
bool IsGrantedInPart(Dataset& request);     // at least
QString VerdictOn(const QString& request);  // what its answer says: A, N or M in part, as a value on a row of SPREZKUMY
// What another letter in the place of this one says: a request that was corrected since is answered anew. A value on a
// row of DORUCOVANI.
QString VerdictAnew(const QString& document);
// Of the request that the answer refuses, or grants in part only; a condition on a row of DORUCOVANI.
QString GrantsMoreThan(const QString& document, const QString& result);
QString BarsOtherAnswer(const QString& document);  // that has left; a condition on a row of DORUCOVANI
QString WhyReviewStands(int request);              // what has followed from its result; empty = nothing
QString WhatStaysInStudy(int request);             // of what it was granted for; empty = nothing
QString WhyNothingIsContested(Dataset& request);   // the faculty's decision was cancelled; empty = it stands
bool IsRequestOverdue(Dataset& request);           // reads STAV, OBDRZENO, LHUTA_DATUM and the time NYNI

// The request that a letter of this type answers when the office has written it itself: the only one of the study that
// the faculty has decided lately, and not answered yet.
struct AnsweredRequest {
  int Id = 0;            // 0 = none, or not one only
  QString Verdict = {};  // as by VerdictOn
};
AnsweredRequest RequestWithoutAnswer(const QString& study, const QString& documentType);
// The key of an answer from a file that names no request: it was put in before the result was entered. Null = none.
QVariant AnswerFromFile(int request);

struct RequestFile {  // the request as the person handed it in
  int Document = 0, Attachment = 0;
  explicit operator bool() const { return Document || Attachment; }
};
RequestFile FindRequestFile(Dataset& request);
void SaveRequestFile(Dataset& request, const QString& surname);  // asks where, and opens it

// What it asks for was corrected: the answers to it that wait for their dispatch name the former day, value or reasons.
void OutdateAnswers(int request);

// With its documents, steps and form, or not at all. A request that came through the filing office goes back there
// first, so this is called outside a transaction. Throws why it stays.
void DeleteRequest(Dataset& request, const QString& personName);

void SendReceiptMail(Dataset& request, int person);  // a failure is of no consequence and is not shown
