using Toybox.Game;
using Toybox.Server;
using Toybox.Tests;

// A server in its own process, so that DurabilityTests can kill it. The argument is the world's file, and the output is the address.
var end = new TaskCompletionSource();
using var signals = new EndSignals(() => end.TrySetResult());
// With few rounds of the password hash, logins are fast.
await using var server = await GameServer.Start(new() { Port = 0, Data = args[0], Developers = ["*"], SecretRounds = 10, Inhabitants = 3 },
    TestTables.All);
Console.WriteLine(server.Address);
await end.Task;
