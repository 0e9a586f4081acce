#include "shared/launch/SuitePrograms.h"

namespace {

using enum EndedBy::What;

struct SuiteProgram {
    const char* name; // of its file
    int endedBy;
};

constexpr SuiteProgram suitePrograms[] = {
    {"Brackmoor", setup},
    {"wendle", closing | upgrade | setup},
    {"ostryn", closing | upgrade | chartTable}, // not by the setup, which it runs
    {"zorv", closing | upgrade | setup | chartTable},
    {"quenby", closing | upgrade | setup | chartTable},
    {"tupka", closing | upgrade},
    {"fennick", upgrade}, // The main program ends it alone, after the others.
    {"pelmar", closing | upgrade | setup},
    {"quistel", closing | upgrade | setup | chartTable},
    {"harnock", closing | upgrade | setup},
    {"hollet", setup},
    {"cobrin", chartTable},
    {"oxa", closing | upgrade | setup | chartTable},
};

}

std::vector<std::string> programsEndedBy(EndedBy::What what)
{
    std::vector<std::string> names;
    for (const SuiteProgram& program : suitePrograms) {
        if (program.endedBy & what)
            names.emplace_back(program.name);
    }
    return names;
}
