using System.Net;
using System.Net.Sockets;
using System.Threading.RateLimiting;

namespace Toybox.Server;

/// <summary>
/// Keeps those who come over the network from guessing passwords and from making accounts without end. Each address is counted
/// by itself, so that nobody locks another one out. Players on this computer aren't counted.
/// </summary>
internal sealed class LoginLimits(bool countsThisComputer) : IDisposable
{
    private static readonly FixedWindowRateLimiterOptions
        wrongPasswords = new() { PermitLimit = 10, Window = TimeSpan.FromMinutes(10) },
        newAccounts = new() { PermitLimit = 300, Window = TimeSpan.FromHours(1) };

    /// <summary>Without a name it counts new accounts, else the wrong passwords for that account.</summary>
    private readonly PartitionedRateLimiter<(string From, string? Name)> counts = PartitionedRateLimiter.Create(
        static ((string From, string? Name) who) =>
            RateLimitPartition.GetFixedWindowLimiter(who, static who => who.Name == null ? newAccounts : wrongPasswords));

    /// <summary>Refuses right and wrong ones alike after too many wrong ones.</summary>
    public void Guess(IPAddress from, string name, bool isWrong) =>
        Refusal.If(!Allows(from, name, isWrong ? 1 : 0), "密码错误次数太多，请10分钟后再试");

    public void NewAccount(IPAddress from) => Refusal.If(!Allows(from, null, 1), "新建的账号太多，请1小时后再试");

    public void Dispose() => counts.Dispose();

    private bool Allows(IPAddress from, string? name, int count)
    {
        if (IPAddress.IsLoopback(from) && !countsThisComputer) return true;
        using var permit = counts.AttemptAcquire((Origin(from), name), count);
        return permit.IsAcquired;
    }

    /// <summary>Whoever has a long address has all that begin with the same half.</summary>
    private static string Origin(IPAddress address) => address.AddressFamily == AddressFamily.InterNetworkV6 && !address.IsIPv4MappedToIPv6
        ? Convert.ToHexString(address.GetAddressBytes(), 0, 8)
        : address.MapToIPv4().ToString();
}
