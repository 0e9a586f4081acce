// The portfolio program.

#include "portfolio/Words.h"

int main(int argc, char** argv)
{
    return start::run(argc, argv, portfolio::tupka);
}
