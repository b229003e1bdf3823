// How requests of studies look in a grid: on the tab "Žádosti" and in the overview of all listed studies.
#pragma once
class Dataset;
struct DataGrid;
struct TShape;

// Adds the columns, the names of their codes, and the colour of the shape for requests that are late.
void SetUpRequestGrid(DataGrid& grid, Dataset& requests, TShape& late);
