// The program that players start.
using System.Runtime.InteropServices;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.Game;

GameOptions options;
try
{
    options = GameOptions.Read(args);
}
catch (FormatException e)
{
    Console.Error.WriteLine(e.Message);
    Console.Error.WriteLine(GameOptions.Usage);
    return 2;
}

try
{
    using var program = new GameProgram(options, GameWindow.Open("玩具万神殿"));
    program.Logged += entry =>
    {
        if (options.Developer || entry.Level == LogLevel.Error) Console.Error.WriteLine(entry);
    };
    // The terminal ends the game like the player does.
    using var interrupt = PosixSignalRegistration.Create(PosixSignal.SIGINT, Leave);
    using var terminate = PosixSignalRegistration.Create(PosixSignal.SIGTERM, Leave);
    program.Run();
    return 0;

    void Leave(PosixSignalContext signal)
    {
        signal.Cancel = true;
        program.Leave();
    }
}
catch (NoWindowException e)
{
    Console.Error.WriteLine(e.Message);
    return 1;
}
