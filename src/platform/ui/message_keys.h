// For messages and questions.
#pragma once
struct TForm;

// Who goes on with his work at the keyboard has not read the message: until he pauses, no key answers it.
void TakeNoHastyAnswer(TForm& message);
