// The extension program.

#include "extension/Application.h"

int main(int argc, char** argv)
{
    return start::run(argc, argv, extension::ostryn);
}
