#pragma once

#include "base/Json.h"

#include <array>

namespace ORVO {

// The way to the people who help players. They see who writes, and how far the game has come.
namespace Support {

void Initialize();
void Login(); // once for each player
void LogOut();
void Reconnect();
void Close();

int UnreadMessageCount(); // as of the last answer
void UpdateUnreadMessageCount();

// Fields of the form, by name: a type ("n" number, "sl" line, "ml" lines, "b" yes or no, "dd" choice) and a
// text, like {"channel", {"dd", "Rating prompt"}}.
using IssueFields = OrderedMap<std::string, std::array<std::string, 2>>;
void OpenFAQ(IssueFields customIssueFields = {});
void OpenConversationScreen(IssueFields customIssueFields = {});

void StoreErrorMessage(const std::string& message); // the last five go into the form

// What is sent along with every request. Not the device's id: whoever has that can play in its name.
Json GetMetaData();
IssueFields GetCustomIssueFields(IssueFields customIssueFields = {});

}

}
