// Which commands the window of incoming documents offers to a role, and which of them the current row allows.
#pragma once
class Dataset;

struct IncomingCommands {
  bool Add = false, ChangeType = false, Cancel = false, Download = false, Note = false, Approve = false, Verify = false,
       Photo = false;
  bool NewRequest = false, CorrectRequest = false, CallDefects = false, CallComment = false, Decision = false,
       ReturnToOffice = false;
};

struct IncomingFacts {
  bool OfAppeal = false;  // the window belongs to one appeal, not to a main window
  bool FileHere = true;   // the application's file is kept by this workplace
  QString Faculty = {};   // of the application
};

IncomingCommands OfferedCommands(const IncomingFacts& facts);
IncomingCommands AllowedCommands(Dataset& row, const IncomingFacts& facts);  // of OpenAttachmentList; it may be empty

// Of the same list. A copied request is answered in the application that it came from, and only read here.
bool IsRequestCopy(Dataset& row);
bool HasRequestDefect(Dataset& row);  // of an appeal; any row with the five columns VADA…

// The role that may change attachments and requests of type R where others may not.
bool HasPrivilegedAttachmentRole();
