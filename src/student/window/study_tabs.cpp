/*
 * Passes a study event to the registered followers in turn. Abort from one is dropped and another
 * exception reported, and the next follower still runs.
 */
#include "student/window/study_tabs.h"

#include "platform/house.h"

std::vector<StudyFollower::Follow>& StudyFollower::All() {
  // Made at the first call, so followers can register even while static objects of other files are
  // being built.
  static std::vector<Follow> all;
  return all;
}

void StudyFollower::Tell(StudyEvent event) {
  for (const Follow follow : All()) {
    try {
      follow(event);
    } catch (const Abort&) {
    } catch (const std::exception& error) {
      ReportError(error);
    }
  }
}

void SStudVyberDataChange() {}
void SNotesChange(TComponent*) {}
void MObnovaClick(TComponent*) {}
