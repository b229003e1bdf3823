// The stored documents of the demonstration: a page for each delivery row, and documents that wait for their dispatch.
#pragma once

class TableWriter;

void AddDocuments(TableWriter& writer);
