// The charting feed.

#include "chartfeed/Program.h"

int main(int argc, char** argv)
{
    return start::run(argc, argv, chartfeed::fennick);
}
