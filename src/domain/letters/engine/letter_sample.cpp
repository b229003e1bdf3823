/*
 * Keeps letter samples by name in a map built on first use, so static samples elsewhere can
 * register during start-up.
 */
#include "domain/letters/engine/letter_sample.h"

LetterSample::LetterSample(const QString& name, const Setup& setup, Draw draw) {
  All().emplace(name, std::pair(setup, std::move(draw)));
}

std::map<QString, std::pair<LetterSample::Setup, LetterSample::Draw>>& LetterSample::All() {
  static std::map<QString, std::pair<Setup, Draw>> all;
  return all;
}
