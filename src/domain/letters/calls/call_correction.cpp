#include "domain/letters/calls/call_correction.h"

#include "domain/documents/delivery/document_person.h"
#include "domain/letters/calls/call_records.h"
#include "shell/message_window.h"

// What is corrected in the call of one student, those of the others in the list mostly said, too. One that says
// something else may also still say what had been corrected in the first one before, so it is named; but a reason that
// nobody shares is his own.
void CallCorrection::Apply(DocumentPerson& student, QString callId) {
  StudentCall call = ReadStudentCall(callId);
  bool changes = false, differs = false, hasOwnReason = false;
  for (QString StudentCall::*const text :
       { &StudentCall::Reason, &StudentCall::ReasonEn, &StudentCall::Days, &StudentCall::EnrolmentDate,
         &StudentCall::ClosingDate, &StudentCall::HoursFrom, &StudentCall::HoursTo, &StudentCall::Text,
         &StudentCall::Note, &StudentCall::Measure, &StudentCall::Place, &StudentCall::PlaceEn }) {
    const QString &before = before_.*text, &now = now_.*text;
    if (call.*text == now) continue;
    if (now == before) {
      (text == &StudentCall::Reason || text == &StudentCall::ReasonEn ? hasOwnReason : differs) = true;
      continue;
    }
    if (call.*text != before) throw Error("výzva uvádí jiné údaje, zůstává beze změny");
    call.*text = now;
    changes = true;
  }
  if (changes && !SaveStud2Vyzva(call, callId)) throw Error("výzvu se nepodařilo uložit");
  if (differs)
    different_ << PersonLabel(student);
  else if (hasOwnReason)
    reasons_[call.Reason + call.ReasonEn] << PersonLabel(student);
}

void CallCorrection::ShowDifferent() const {
  QStringList different = different_;
  for (const auto& [reason, students] : reasons_)
    if (students.size() > 1) different << students;
  if (different.isEmpty()) return;
  ShowMsg(
      "Od vybrané výzvy se liší výzvy těchto studentů, například jiným dnem. Tyto údaje se v nich nezměnily:\r\n\r\n" +
          different.join("\r\n"),
      { .Alignment = Align::Left, .AsMemo = true });
}
