// The window "Vyberte osobu": registered persons who might be the one being entered, each compared with the
// application.
#pragma once
class Dataset;

// candidates: see OpenMatchingPersons. forCode: the row for nobody of them makes a birth code instead of a new person.
// The answer is the chosen person, "*" and a number for one of the registry, empty for nobody; none: the user left.
std::optional<QString> ChoosePerson(Dataset& candidates, Dataset* application, bool forCode);
