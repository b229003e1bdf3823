// For messages and questions, and for dialogs that only some records open.
#pragma once
struct TForm;

// Who goes on with his work at the keyboard has not read the message: until he pauses, no key answers it. In a dialog
// with something to type or choose he goes on when he calls for the next record.
void TakeNoHastyAnswer(TForm& message);
