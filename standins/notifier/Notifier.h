#pragma once
// The cards on the screen and the notices that wait for a place. Every notice comes through fire/Call.txt, so a later
// start has nothing to say to the one that runs: it adds its line, finds that it isn't the first, and ends.

#include <deque>
#include <vector>

#include "standins/notifier/frmCard.h"

class Notifier
{
public:
    explicit Notifier(Suite& suite) : m_suite(suite) {}
    Notifier(const Notifier&) = delete;

    /// One start of the program, until its last card is gone.
    Task<void> run(std::string command);

private:
    Task<void> showAll();
    void takeCalls();
    void enqueue(Notice notice);
    void arrange();
    std::string callFile() const;

    Suite& m_suite;
    std::deque<Notice> m_waiting;
    std::vector<desktop::WindowRef<frmCard>> m_cards; // from the bottom up
    bool m_fileFailed = false;
};
