/*
 * Stores a call for one student or for each student of a list. StoreCall saves over an existing
 * record or makes a new one; ProcessCallsInBulk settles the first number and lets the walk hand
 * each student to BulkCalls, which issues or corrects. Both ways to a new call meet in Insert,
 * which takes either a ready number or a pending one that registration is to replace. Refusals
 * travel as thrown errors, and an empty key means that nothing was stored.
 */
#include "programs/student/calls/call_issuing.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/documents/delivery/document_person.h"
#include "domain/letters/calls/call_correction.h"
#include "domain/letters/calls/call_records.h"
#include "domain/letters/calls/who_is_called.h"
#include "domain/rules/dead_people.h"
#include "domain/services/records_service/document_registration.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

static bool IsNumberedByService(DocumentPerson& student) {
  return IsSpslActiveStudent(true) && !student.SelfPaying() && student.FileRequired();
}

// Returns the key of the call, or nothing after a message.
static QString Insert(DocumentPerson& student, StudentCall call, const QString& number, bool registers) {
  // `call` is a copy, so in a bulk run the values shared by all students stay as they were
  // entered.
  call.StudyKey = student.Ident;
  call.ReferenceNumber = registers ? kNumberPending : number;
  QString id;
  if (!SaveStud2Vyzva(call, id)) return {};
  // Registration needs the key that saving has just filled in, so it cannot come first.
  if (const QString fault = registers ? RegisterCall(student, id, call.Kind, true) : QString(); !fault.isEmpty())
    throw Error(fault);
  return id;
}

QString StoreCall(const CallDetail& detail) {
  if (QString id = detail.Id; !id.isEmpty()) return SaveStud2Vyzva(detail.Call, id) ? id : QString();
  DocumentPerson student(detail.Call.StudyKey);
  const bool registers = IsNumberedByService(student);
  if (registers) {
    // Checked before anything is inserted, so a refusal here leaves no call behind.
    if (const StudentFileCheck file = OverZalozSpisStudenta(student.Ident); !file)
      throw Error("Nepodařilo se ve spisovce ověřit spis sudenta: " + file.ErrorText);
  }
  // A number entered in the dialog goes before the study's STCISLO. Insert ignores both when the
  // call is registered.
  return Insert(student, detail.Call, DefaultIfEmpty(detail.Call.ReferenceNumber, student.Text("STCISLO")), registers);
}

namespace {

class BulkCalls {
 public:
  BulkCalls(const CallDetail& detail, std::optional<int> number) : detail_(detail), number_(number) {}
  void ForStudent(DocumentPerson& student) {
    const QString& kind = detail_.Call.Kind;
    if (detail_.Id.isEmpty()) {
      if (IsDead(student.Text("OIDENT").toInt())) throw Error("NEPROVEDENO, " + kPersonDied);
      QString why = WhyNotCalled(student, kind, true);
      if (why.isEmpty()) {
        // Only this reason is counted in `again_`; a student refused by WhyNotCalled does not get
        // this far.
        why = WhyCalledAlready(student, kind);
        if (!why.isEmpty()) again_.AddOther();
      }
      if (!why.isEmpty()) throw Error("NEPROVEDENO, " + why);
    }
    if (!detail_.Id.isEmpty()) return Correct(student);
    if (!Issue(student)) throw Error("NEPOVEDLO SE ZAZNAMENAT/OPRAVIT VÝZVU");
    again_.Add(student, kind);
  }
  void ShowOthers() const {
    correction_.ShowDifferent();
    again_.Show();
  }

 private:
  QString NextNumber() {
    const auto taken = [](const QString& number) {
      return !Value("select 1 from STUD2VYZVA where upper(SVCJ) = upper(:CJ)", { { "CJ", number } }).isNull();
    };
    // The counter rises for taken candidates too, so none is tried twice. With prefix "A/", number
    // 7 and suffix "/B", a taken A/7/B leads to A/8/B and leaves 9 for the next student. Without a
    // starting number the loop is skipped and the student is refused.
    while (number_) {
      const QString candidate = detail_.Numbers.Prefix + QString::number((*number_)++) + detail_.Numbers.Suffix;
      if (!detail_.CheckDuplicates || !taken(candidate)) return candidate;
    }
    throw Error("NEPROVEDENO, PRÁZDNÉ ČÍSLO SPISU");
  }

  bool Issue(DocumentPerson& student) {
    const bool registers = IsNumberedByService(student) && OverZalozSpisStudenta(student.Ident);
    const QString own = student.Text("STCISLO");
    // NextNumber runs only for a call that is not registered and whose study has no number of its
    // own; otherwise numbers would be used up for nothing.
    return !Insert(student, detail_.Call, registers || !own.isEmpty() ? own : NextNumber(), registers).isEmpty();
  }

  // Elsewhere than at the university an older call than the corrected one may have left on paper, which nobody records.
  void Correct(DocumentPerson& student) {
    QStringList ids;
    QDate older;
    for (Dataset& row : Rows(R"(
        select p.SVID, max(v.SVDT) SVDT
          from PISEMNOSTI p
          join STUD2VYZVA v on v.SVID = p.SVID
         where p.SIDENT = :STUDY and p.KOD = :KIND and nvl(p.SVSTAV, '-') <> 'S' and )" +
                                 kCallIsRecent + R"(
         group by p.SVID
        having max(p.DATUMODESLANI) is null)",
                             { { "STUDY", student.Ident }, { "KIND", detail_.Call.Kind } })) {
      const QDate made = row["SVDT"].AsDay();
      if (!AtUniversity() && made.isValid() && made < corrected_)
        older = made;
      else
        ids << row["SVID"].Text();
    }
    // If the corrected call is of 10 May, a student whose only open one is of 3 May is refused.
    // With another of 12 May, that one is corrected and the older one is left alone. A student
    // with no open call passes without an error.
    if (ids.isEmpty() && older.isValid())
      throw Error("NEPROVEDENO, výzva ze dne " + DateToText(older) + " je starší než opravená a mohla už odejít");
    for (const QString& id : ids) correction_.Apply(student, id);
  }

  const CallDetail& detail_;
  // Reads `detail_`, so it must stay declared after it: members are initialised in the order of
  // declaration.
  const QDate corrected_ =
      Value("select SVDT from STUD2VYZVA where SVID = :ID", { { "ID", detail_.Id.toInt() } }).toDate();
  std::optional<int> number_;  // the next one; none = nothing is generated
  CallCorrection correction_{ ReadStudentCall(detail_.Id), detail_.Call };
  CallsAfterCancellation again_;
};

}  // namespace

void ProcessCallsInBulk(const CallDetail& detail, Dataset& studies) {
  if (!MayMakeCallsFor(studies)) return;
  std::optional<int> number;
  if (const QString first = detail.Numbers.Number.trimmed(); !first.isEmpty() && !IsSpslActiveStudent()) {
    bool whole = false;
    number = first.toInt(&whole);
    // Thrown before the walk begins, so no student has been touched yet.
    if (!whole) throw Error("Špatný formát čísla pro generovaní čísla spisu, akce zpracování výzev bude přerušena");
  }
  BulkCalls calls(detail, number);
  ShowCallsReport(
      WalkStudents(studies, "Zpracování výzev", [&](DocumentPerson& student) { calls.ForStudent(student); }),
      "Nepovedlo se provést hromadné zpracování výzev", "Hromadná akce zpracování výzev ukončena");
  calls.ShowOthers();
}
