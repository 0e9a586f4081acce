// The bar-chart program.

#include "barchart/Program.h"

int main(int argc, char** argv)
{
    return start::run(argc, argv, barchart::wendle);
}
