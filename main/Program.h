#pragma once
// What lives as long as the main program, made in order by main(). Windows come and go: updating the data files opens a
// new main window on the same objects.

class Alerts;
class Scripts;
class Suite;
namespace programs {
class Programs;
class Topic;
}

struct Program {
    Suite& suite;
    programs::Programs& siblings;
    programs::Topic& commands; // of the suite's other programs, and of later starts of this one
    Scripts& scripts;
    Alerts& alerts;
    int minutes = 0; // that the program has been running
};
