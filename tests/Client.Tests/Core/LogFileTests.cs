/*
 * Checks what the log file contains, how large it grows and what happens if it can't be opened.
 * Each test works in a temporary folder of its own, which Dispose deletes. The first test runs the
 * whole program twice against a real server, the others write to LogFile directly. The file is
 * read only after its writer has been disposed.
 */
using Toybox.Client;
using Toybox.Config;
using Toybox.Content;
using Toybox.Engine;
using Toybox.Game;

namespace Toybox.Tests;

/// <summary>The log file, which players send after an error.</summary>
public sealed class LogFileTests : IDisposable
{
    private readonly string folder = Directory.CreateTempSubdirectory("toybox-log").FullName;

    /// <summary>
    /// This name hides System.IO.File within the class, which is why the tests write that one in
    /// full.
    /// </summary>
    private string File => Path.Combine(folder, "log.txt");

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void After_an_error_the_log_describes_it_and_contains_no_secrets()
    {
        const string Name = "云中的旅人甲", Password = "zhimakaimen", WrongPassword = "zhimaguanmen";
        using var server = new ServerFixture(tables: TableSet.Load(GameTables.Text));
        string token;
        using (var program = new GameProgram(new() { Folder = folder, Server = server.Server.Address }))
        {
            var game = (HeadlessHost)program.Host;
            game.Wait(static () => NetworkMgr.inst.Login(Name, Password));
            token = game.Run(static () => NetworkMgr.inst.client!.Session!.AuthToken);
            // The exception has to end inside Guard.Run and become a log entry; if it came
            // through, the test would stop here.
            game.Run(static () => Guard.Run("a part of the game", static () => throw new InvalidOperationException("It is broken.")));
        }
        // The second run uses the same folder. The entries of the first must survive it, because
        // they are looked for below.
        using (var program = new GameProgram(new() { Folder = folder, Server = server.Server.Address }))
            Assert.Throws<ServerError>(() => ((HeadlessHost)program.Host).Wait(static () => NetworkMgr.inst.Login(Name, WrongPassword)));
        string text = System.IO.File.ReadAllText(File);
        Assert.Contains("event login_suc", text);
        Assert.Contains("It is broken.", text);
        Assert.All(new[] { Name, Password, WrongPassword, token }, secret => Assert.DoesNotContain(secret, text));
    }

    [Fact]
    public void The_log_stays_small_keeps_the_newest_entries_and_can_be_read_only_by_its_owner()
    {
        // Four runs write more than the file may contain, which is one megabyte.
        for (int run = 0; run < 4; run++)
        {
            using var log = new LogFile(folder);
            // Fewer than the maximum number of waiting entries, so that none is dropped.
            for (int i = 0; i < 900; i++) log.Write(new(LogLevel.Warning, $"{run}/{i} {new string('坏', 200)}"));
        }
        // In UTF-8 the 200 characters take 600 bytes, so a run writes over 540,000 bytes and four
        // write over 2 million. The lower bound shows that shrinking the file keeps a good part of
        // it.
        Assert.InRange(new FileInfo(File).Length, 400_000, 1_100_000);
        Assert.Contains("3/899", System.IO.File.ReadLines(File).Last());
        // Windows has no Unix file modes, and the call throws there.
        if (!OperatingSystem.IsWindows()) Assert.Equal(PrivateFile.Mode, System.IO.File.GetUnixFileMode(File));
    }

    [Fact]
    public void If_the_log_can_not_be_written_nothing_else_fails()
    {
        // A folder with the name of the file can't be opened as a file.
        Directory.CreateDirectory(File);
        // There is nothing to assert: the test passes if creating, writing and disposing the log
        // throw nothing.
        using var log = new LogFile(folder);
        log.Write(new(LogLevel.Error, "lost"));
    }
}
