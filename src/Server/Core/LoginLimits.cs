using System.Net;
using System.Net.Sockets;
using System.Threading.RateLimiting;

namespace Toybox.Server;

/// <summary>
/// Limits how many passwords a client can guess and how many accounts it can create. Each network address has its own counts, so that no
/// client can lock out another one.
/// </summary>
internal sealed class LoginLimits : IDisposable
{
    private const string TooManyWrongPasswords = "密码错误次数太多，请10分钟后再试";

    private static readonly FixedWindowRateLimiterOptions
        wrongPasswords = new() { PermitLimit = 10, Window = TimeSpan.FromMinutes(10) },
        newAccounts = new() { PermitLimit = 300, Window = TimeSpan.FromHours(1) };

    /// <summary>The wrong passwords by address and account name, and the new accounts by address, with null as the name.</summary>
    private readonly PartitionedRateLimiter<(string Address, string? Name)> counts = PartitionedRateLimiter.Create(
        static ((string Address, string? Name) key) =>
            RateLimitPartition.GetFixedWindowLimiter(key, static key => key.Name == null ? newAccounts : wrongPasswords));

    /// <summary>Refuses the login after too many wrong passwords, even if the password is right this time.</summary>
    public void CheckPasswordLimit(IPAddress client, string name) => Refusal.If(!TryCount(client, name, amount: 0), TooManyWrongPasswords);

    public void CountWrongPassword(IPAddress client, string name) => Refusal.If(!TryCount(client, name, amount: 1), TooManyWrongPasswords);

    /// <summary>
    /// Checking old keys takes long, so many requests at once would keep the server busy. They are counted apart, because the account may belong
    /// to somebody at the same address who has its password. No name begins with a line break.
    /// </summary>
    public void CountOldKeys(IPAddress client, string name) => Refusal.If(!TryCount(client, '\n' + name, amount: 1), TooManyWrongPasswords);

    public void CountNewAccount(IPAddress client) => Refusal.If(!TryCount(client, name: null, amount: 1), "新建的账号太多，请1小时后再试");

    public void Dispose() => counts.Dispose();

    /// <summary>False when the limit is reached. The amount 0 only checks that.</summary>
    private bool TryCount(IPAddress client, string? name, int amount)
    {
        using var permit = counts.AttemptAcquire((AddressKey(client), name), amount);
        return permit.IsAcquired;
    }

    /// <summary>
    /// For IPv6, only the first half of the address: a client can choose the second half freely, and could avoid the limits with it.
    /// </summary>
    private static string AddressKey(IPAddress address) => address.AddressFamily == AddressFamily.InterNetworkV6 && !address.IsIPv4MappedToIPv6
        ? Convert.ToHexString(address.GetAddressBytes(), 0, 8)
        : address.MapToIPv4().ToString();
}
