#pragma once

class Program;

/// The entries of the Favorites menu that choose, delete and show the user's favourite stocks.
void plugInFavorites(Program& program);
