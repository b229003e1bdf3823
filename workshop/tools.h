// The developers' tools that ./dev calls: one function each, listed in main.cpp. The answer is the exit code.
#pragma once

int SqlConsole(const QStringList& arguments);
int MakeDemo(const QStringList& arguments);
int Shot(const QStringList& arguments);
int MakeLetters(const QStringList& arguments);
int InspectWindows(const QStringList& only);
int RunCommands(const QStringList& only);
int PlayOffice(const QStringList& arguments);
int CheckConsistency(const QStringList& arguments);
int CompareEffects(const QStringList& arguments);
int RunWithPartners(const QStringList& arguments);
int ServerTool(const QStringList& arguments);
int Benchmarks(const QStringList& arguments);
int ServerBenchmarks(const QStringList& arguments);

int RunTool(const QString& name, const QStringList& arguments);  // 2 when there is none of that name
