// The program behind ./dev. Each command has its own file.
using Toybox.Studio;

// Hands the words after the first to the command that the first names, and ends the process with
// the number it returns. An unlisted word, in capitals too, or none at all leads to Unknown and 2.
return args switch
{
    ["bench", ..] => Bench.Run(args[1..]),
    ["power", ..] => Power.Run(args[1..]),
    ["data", ..] => Data.Run(args[1..]),
    ["sheets", ..] => WorldSheets.Run(args[1..]),
    ["play", ..] => Play.Run(args[1..]),
    ["fight", ..] => Fights.Run(args[1..]),
    ["film", ..] => Film.Run(args[1..]),
    ["gallery", ..] => Gallery.Run(args[1..]),
    ["shots", ..] => Shots.Run(args[1..]),
    ["sounds", ..] => Sounds.Run(args[1..]),
    [var word, ..] => Unknown(word),
    _ => Unknown(""),
};

static int Unknown(string word)
{
    Console.WriteLine($"\"{word}\" is not a word of ./dev. Call ./dev without words for a list.");
    return 2;
}
