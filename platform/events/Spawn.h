#pragma once
// Starts an outside program, which may outlive this one. Not by QProcess: that ends its child with us, or else can't
// tell how it ended.

#include <string>
#include <vector>

namespace events {

/// This process's variables, each as NAME=value.
std::vector<std::string> ownEnvironment();

/// Starts the command in a session of its own and without our open files. It stays our child, so that its process
/// number goes to no other process before the caller has collected its end with `waitpid`. A program without a folder
/// is looked for in the PATH. Returns the child's number, or 0 when it didn't start.
int spawn(std::vector<std::string> command, std::vector<std::string> environment = ownEnvironment());

}
