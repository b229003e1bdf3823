// A house in which letters are laid out on a proof.
#pragma once
#include <doctest/doctest.h>

#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/letters/engine/letter_inputs.h"
#include "letter_proof.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

struct LetterHouse : TestHouse {
  ShownMessages Said;
  LetterProof Proof;
  explicit LetterHouse(const QString& rows = {}, const QSize& page = { 2100, 2970 }) : TestHouse(rows), Proof(page) {
    LoadCodeListMetadata("TSTUDENT");
  }

  // A clean sheet, and the inputs for a study or, in the applicants' agenda, for an application.
  LetterInputs For(int record, const QString& code, bool english = false) {
    Proof.Wipe();
    row_.reset(new QueryRows(
        RunningProgram == 'S' ? "select * from STUD where SIDENT = :ID" : "select * from NUCHA where UIDENT = :ID",
        { { "ID", record } }, {}));
    return { .Person = *row_, .Code = code, .English = english, .ReferenceNumber = "UZ/77/2026" };
  }

  // The letter holds all the passages, in this order. One that begins with "!" must be nowhere in it.
  void Expect(const QStringList& passages) const { ExpectIn(Proof.Words(), passages); }
  static void ExpectIn(const QString& words, const QStringList& passages) {
    qsizetype from = 0;
    for (const QString& passage : passages) {
      const bool wanted = !passage.startsWith('!');
      const qsizetype at = wanted ? words.indexOf(passage, from) : words.indexOf(passage.mid(1));
      CHECK_MESSAGE((at >= 0) == wanted, passage.toStdString(), " in: ", words.toStdString());
      from = wanted ? std::max(from, at) : from;
    }
  }

 private:
  std::unique_ptr<QueryRows> row_;
};
