#pragma once

// Lessons, parties, pages and presents that were seen, where several places ask. A slip brings one twice.
namespace ORVO::LessonTags {

inline constexpr const char *GuestCheckIn = "guestbook_first_checkin",
                            *GuestCheckOut = "guestbook_first_checkout",
                            *GuestWinLevels = "guestbook_win_levels",
                            *GuestSecondCheckIn = "guestbook_second_checkin",
                            *GuestThirdCheckIn = "guestbook_third_checkin";
inline constexpr const char* Shuffle = "shuffle_skill";
inline constexpr const char* ChapterPresent = "present of ";  // and the chapter: it has been opened
inline constexpr const char* LastPage = "last page after ";   // and the chapter: it has been seen
inline constexpr const char* StoryEnded = "ended in hour ";   // since 1970
inline constexpr const char* AllLevels = "all levels up to "; // there were: that they are won was celebrated
inline constexpr const char* Letters = "letters";             // the game has offered to write some
// A scene that was won has its name behind these: it plays at once, or when the player comes home.
inline constexpr const char *SceneWon = "won ", *SceneCame = "came ";
inline constexpr const char* GuestRooms = "guest rooms up to "; // so many: the player has seen them open
inline constexpr const char* Wait = "wait for "; // and the task: the player knows that it takes its time

}
