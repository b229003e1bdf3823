// The printed results of a written multiple-choice test: the protocol of one applicant, and the sheet on which a person
// checks the marking. Both are Czech and go to the printer.
#pragma once

struct TestRows {  // three characters for each question
  QString Key = {}, Answers = {}, Marks = {};
};

struct PointsProtocol {
  QString Year = {};
  QChar Variant = 'M';  // A, B, E, M or P: the subjects of the test
  QChar Choice = {};    // in variant A: M mathematics, F physics
  QString Name = {}, Field = {}, Born = {};
  QString Street = {}, PostalCode = {}, Town = {};
  QString TestDate = {}, OralDate = {};
  std::array<QString, 4> Points = {};  // of the subjects; in M and P a rank may stand before them
  QString Further = {};                // the oral examination of A, the bonus of B
  QString Total = {}, SumOfRanks = {}, Rank = {};
  QString Result = {}, ResultName = {};
  QString TestNumber = {}, Online = {};  // " - online" or nothing
  TestRows Test = {};
  QString Signed = {}, Signatory = {}, Function = {};  // the day, and the two lines beside it
};
void PrintPointsProtocol(const PointsProtocol& protocol);

struct TestCheckBlock {
  QString TestNumber = {}, Online = {};
  QString Heading = {};
  TestRows Subject = {};
  bool Last = false;
};
void PrintTestCheckBlock(const TestCheckBlock& block, int& y);  // a y of 0 begins a page
