using System.Security.Cryptography;
using System.Text;

namespace Toybox.Config;

/// <summary>The server's answer to POST /challenge.</summary>
/// <param name="challenge">A text that the client signs, so that it can't use an old signature again.</param>
/// <param name="salt">Set if the client's key doesn't open the account. Then an <see cref="OldKey"/> may.</param>
/// <param name="rounds">Belongs to the salt.</param>
public sealed record LoginChallenge(string challenge, byte[]? salt, int rounds);

/// <summary>Proves that a client has the private half of a key.</summary>
/// <param name="host">The <see cref="HostOf">host</see> to which the client has connected.</param>
/// <param name="key">The public half.</param>
/// <param name="signature">Signs the <see cref="TextOf">text</see>.</param>
/// <param name="oldKeys">The keys that may be the account's <see cref="OldKey"/>, hidden and in one row.</param>
public sealed record KeyProof(string host, string challenge, byte[] key, byte[] signature, byte[] oldKeys)
{
    /// <summary>The host of an address, in the one spelling that both sides use.</summary>
    public static string HostOf(Uri address) => address.IdnHost.TrimEnd('.');

    /// <summary>The host comes first, because a dishonest server chooses the challenge, and could put another host at its end.</summary>
    public static byte[] TextOf(string host, string challenge) => Encoding.UTF8.GetBytes($"{host} {challenge}");
}

/// <summary>How the server stores passwords.</summary>
public static class PasswordHash
{
    public static byte[] Of(string password, byte[] salt, int rounds) =>
        Rfc2898DeriveBytes.Pbkdf2(password, salt, rounds, HashAlgorithmName.SHA512, outputLength: 32);
}

/// <summary>
/// Until the end of 2026, each account without a password had a random key of its own. It was sent and stored like a password. Now the client
/// proves that it has the key as with SCRAM (RFC 5802), which tells nothing to a server that doesn't have the account.
/// </summary>
public static class OldKey
{
    public const int Length = 32;

    /// <summary>The server tries no more than these, because each takes long.</summary>
    public const int MaxCount = 8;

    /// <summary>Hides a key. With the same hash and text, a second call shows it again.</summary>
    /// <param name="hash">The <see cref="PasswordHash"/> of the key.</param>
    /// <param name="text">The one that the client signs, so that the hidden key is only valid for this login.</param>
    public static byte[] Hide(byte[] key, byte[] hash, byte[] text) =>
        [.. key.Zip(HMACSHA256.HashData(hash, text), static (part, mask) => (byte)(part ^ mask))];
}
