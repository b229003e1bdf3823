// Asks for the number of a web application.
#pragma once

// Digits, also when they were typed on the Czech keyboard without Shift; empty = the user left. A preset number, that
// of a course's substitute, is only shown.
QString AskApplicationNumber(const QString& preset = {});
