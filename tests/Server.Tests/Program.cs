using Toybox.Server;
using Toybox.Tests;

// A server that a test starts as a process of its own, to kill it: FILE is the argument, the address the answer.
await using var server = await GameServer.Start(new() { Port = 0, Data = args[0], Developers = ["*"], SecretRounds = 10, Inhabitants = 3 },
    TestTables.All);
Console.WriteLine(server.Address);
await Task.Delay(Timeout.Infinite);
