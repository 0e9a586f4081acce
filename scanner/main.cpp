// The scanner program.

#include "scanner/Words.h"

int main(int argc, char** argv)
{
    return start::run(argc, argv, scanner::zorv);
}
