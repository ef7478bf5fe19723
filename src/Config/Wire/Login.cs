using System.Security.Cryptography;
using System.Text;

namespace Toybox.Config;

/// <summary>The server's answer to POST /challenge.</summary>
/// <param name="challenge">A text that the client signs, so that it can't use an old signature again.</param>
/// <param name="salt">Set if the client's key doesn't open the account. Then an <see cref="OldKey"/> may.</param>
/// <param name="rounds">Belongs to the salt.</param>
public sealed record LoginChallenge(string challenge, byte[]? salt, int rounds);

/// <summary>Proves that a client has the private half of a key.</summary>
/// <param name="host">The host name or address to which the client has connected.</param>
/// <param name="key">The public half.</param>
/// <param name="signature">Signs the <see cref="TextOf">text</see>.</param>
/// <param name="oldKeys">The keys that may be the account's <see cref="OldKey"/>, hidden and in one row.</param>
public sealed record KeyProof(string challenge, string host, byte[] key, byte[] signature, byte[] oldKeys)
{
    public static byte[] TextOf(string challenge, string host) => Encoding.UTF8.GetBytes($"{challenge} {host}");
}

/// <summary>
/// Until the end of 2026, each account without a password had a random key of its own. The server keeps its hash in the place of a password's.
/// The client proves that it has the key as with SCRAM (RFC 5802), which tells nothing to a server that doesn't have the account.
/// </summary>
public static class OldKey
{
    public const int Length = 32;

    /// <summary>The server tries no more than these, because each takes long.</summary>
    public const int MaxCount = 8;

    /// <summary>The hash of a password, or of an old key as a text.</summary>
    public static byte[] HashOf(string secret, byte[] salt, int rounds) =>
        Rfc2898DeriveBytes.Pbkdf2(secret, salt, rounds, HashAlgorithmName.SHA512, outputLength: 32);

    /// <summary>Hides a key. With the same hash and text, a second call shows it again.</summary>
    /// <param name="text">The one that the client signs, so that the hidden key is only valid for this login.</param>
    public static byte[] Hide(byte[] key, byte[] hash, byte[] text) =>
        [.. key.Zip(HMACSHA256.HashData(hash, text), static (part, mask) => (byte)(part ^ mask))];
}
