// The program that players start, and hosts with the word "server".
using System.Diagnostics;
using System.Globalization;
using Toybox.Client;
using Toybox.Desktop;
using Toybox.Engine;
using Toybox.Game;

if (args is ["server", .. var words]) return ServerAlone.Run(words);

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
    Directory.CreateDirectory(options.Folder);
}
catch (Exception e) when (e is IOException or UnauthorizedAccessException)
{
    Console.Error.WriteLine($"The game can't keep its data in {options.Folder}: {e.Message}");
    return 1;
}

try
{
    var program = GameProgram.Open(options, "玩具万神殿");
    using var signals = new EndSignals(program.Leave);
    // In this order, the game is disposed before the signals.
    using var opened = program;
    // First what was logged while the window opened.
    foreach (var entry in program.Host.Log.Recent) Tell(entry);
    program.Logged += Tell;
    if (options.TimesStart)
    {
        // The conditions are checked between two frames, so the screens have been drawn when they are true.
        program.Until(() => program.IsSeen && LoadingManager.inst.loadingUI != null, 60_000, "the loading screen");
        TellTime();
        program.Until(() => UIMgr.Ins.isOpen<Main.LoginUI>(), 60_000, "the login screen");
        TellTime();
    }
    else program.Run();
    return 0;

    static void TellTime()
    {
        var now = DateTime.Now;
        Console.WriteLine((now - Process.GetCurrentProcess().StartTime).TotalMilliseconds.ToString("0", CultureInfo.InvariantCulture));
    }

    void Tell(LogEntry entry)
    {
        if (options.Developer || entry.Level == LogLevel.Error) Terminal.Tell(entry.ToString());
    }
}
catch (NoWindowException e)
{
    Console.Error.WriteLine(e.Message);
    return 1;
}
