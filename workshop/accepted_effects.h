// What the commands of a program change, as it stands in tests/workshop/effects: a command with its caption, and below
// it a line for each kind of row. Of two versions that git has joined both are read; an accepted run leaves the true
// one.
#pragma once

struct CommandEffects {
  QString Caption = {};
  QStringList Lines = {};  // " -- " and a reason behind a marked one
};
using EffectsOfCommands = QMap<QString, CommandEffects>;  // by the command's name

QByteArray TextOf(const EffectsOfCommands& effects);

struct EffectsToCompare {
  QString File = {};
  EffectsOfCommands Found = {};
  QStringList Only = {};  // these commands; empty = all
  bool Accept = false;    // renews the file
};
bool DiffersFromAccepted(const EffectsToCompare& effects);  // and prints the difference
