// Compares the personal data of a web application with those of the registered person. Where they differ in a way that
// needs a decision, a window lets the user choose group by group which side is kept.
#pragma once
#include "domain/persons/person_window_state.h"

struct ChosenItems {
  QStringList Items = {};  // to be copied from the application, see application_items.h
  QString PassportColumn = "OCPAS1";
};
struct ItemNotTakenOver {
  QString Name = {}, EnglishName = {}, Applied = {};  // Applied: what the application says
  bool Provable = true;                               // by a document; what he agrees to is not
};
inline std::vector<ItemNotTakenOver> ItemsNotTakenOver;  // of the last comparison: the person keeps other values

// None: the user gave the takeover up. The basic data of employees and active students are never chosen.
std::optional<ChosenItems> CompareApplicationWithPerson(Dataset& person, Dataset& application,
                                                        const PersonFacts& facts);
