// The chart-table program.

#include "charttable/Words.h"

int main(int argc, char** argv)
{
    return start::run(argc, argv, charttable::oxa);
}
