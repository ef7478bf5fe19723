using System.Security.Cryptography;
using System.Text;

namespace Toybox.Client;

/// <summary>
/// The key pair of this computer. In shared worlds it opens the accounts without a password, as with SSH: the server stores the public half, and
/// the private half never leaves the computer. So it doesn't matter who answers at a world's address, or where a world has moved. The key's file
/// is written once, and never changed.
/// </summary>
/// <param name="folder">If null, the key exists only while the game runs.</param>
public sealed class ComputerKey(string? folder) : IDisposable
{
    public const string FileName = "login.key";

    private ECDsa? pair;

    public ComputerKey() : this(folder: null) { }

    /// <summary>The public half; null if the key's file can't be used.</summary>
    public byte[]? PublicHalf
    {
        get
        {
            try
            {
                pair ??= folder == null ? NewPair() : Open(Path.Combine(folder, FileName));
                return pair.ExportSubjectPublicKeyInfo();
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException or CryptographicException or ArgumentException)
            {
                Log.Warning($"{FileName} can't be used: {e.Message}");
                return null;
            }
        }
    }

    public byte[] Sign(byte[] text) => pair!.SignData(text, HashAlgorithmName.SHA256);

    public void Dispose() => pair?.Dispose();

    private static ECDsa NewPair() => ECDsa.Create(ECCurve.NamedCurves.nistP256);

    private static ECDsa Open(string file)
    {
        var pair = NewPair();
        if (!File.Exists(file))
        {
            // The file gets its name when it is complete. If another game has created one meanwhile, this fails, and the player tries again.
            string draft = file + ".new";
            using (var stream = PrivateFile.Create(draft))
            {
                stream.Write(Encoding.ASCII.GetBytes(pair.ExportPkcs8PrivateKeyPem()));
                stream.Flush(flushToDisk: true);
            }
            File.Move(draft, file);
        }
        // When the player has copied the folder from another computer, other users may be able to read the file.
        PrivateFile.Secure(file);
        pair.ImportFromPem(File.ReadAllText(file));
        return pair;
    }
}
