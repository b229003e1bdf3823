// Answer sheets and keys of a written test for the demonstration's applicants to a master's study.
#pragma once

class TableWriter;

void AddWrittenTests(TableWriter& writer);
