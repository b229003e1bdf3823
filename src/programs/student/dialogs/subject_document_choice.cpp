/*
 * Asks for the kind of document, its language and the year it is to follow, and returns them
 * together, or nothing unless the window was left with OK. The position chosen in rgTyp is the
 * index into the table of kinds, so the two lists must keep the same order and length.
 */
#include "programs/student/dialogs/subject_document_choice.h"

#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"

namespace {

struct TFTiskSylab : TVanteroForm {
  UI(TRadioGroup, rgTyp, rgRok)
  UI(TCheckBox, chbAnglicky)
  UI(TButton, BOk, BNavrat)

  explicit TFTiskSylab(int currentYear) : TVanteroForm("FTiskSylab", "Parametry pro tisk dokumentu k předmětu") {
    Body({ rgTyp(" Typ dokumentu "), rgRok(" Akademický rok "), chbAnglicky("v &anglickém jazyce"),
           Buttons({}, { BOk("&OK"), BNavrat("&Návrat") }) },
         380);
    SetFixedSize(true);
    rgTyp.SetItems({ "charakteristika stud. předmětu", "uznání předmětu", "výpis sylabu" });
    rgRok.SetItems({ QString("aktuální (%1)").arg(currentYear), "ve kterém byl předmět zapsán" });
    rgRok.SetItemIndex(0);
    BOk.OnClick = [this](TComponent*) {
      // No kind is chosen beforehand. Until one is, ItemIndex is negative and could not serve as
      // the index into the table of kinds, so OK leaves the window open.
      if (rgTyp.ItemIndex() < 0) {
        ShowMsgAndFocus(rgTyp, "Vyberte typ dokumentu");
      } else {
        ModalResult = mrOk;
      }
    };
  }
};

}  // namespace

std::optional<SubjectDocument> AskSubjectDocumentPrint(int currentYear) {
  static const SubjectDocument kinds[] = { { "charpr", "_char" }, { "uznani", "_uznani" }, { "sylabus", "_sylabus" } };
  TFTiskSylab window(currentYear);
  if (window.ShowModal() != mrOk) return {};
  // A copy, so the answers below do not change the shared table. The second choice, index 1, gives
  // "uznani" with "_uznani".
  SubjectDocument document = kinds[window.rgTyp.ItemIndex()];
  document.English = window.chbAnglicky.Checked();
  document.OfEnrolmentYear = window.rgRok.ItemIndex() == 1;
  return document;
}

static const Picture picture("FTiskSylab", [](const QString&) { return new TFTiskSylab(2026); });
