/*
 * Starts real servers and talks to them over HttpClient to check three things: that a certificate
 * makes the server answer only over https, that a key proof counts only for a host of this server,
 * and that a failed start names its cause. The tests write their certificates as PFX files into a
 * temporary folder and pass the paths in the server's settings. The client accepts a certificate
 * by comparing its hash with the expected one, because a self-signed certificate has no issuer to
 * vouch for it. The database lies in the same folder, which is deleted after the test.
 */
using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>A server that listens to other computers needs a certificate, and uses only https.</summary>
public sealed class HttpsTests : IDisposable
{
    /// <summary>
    /// xUnit makes a new instance of the class for every case, so the cases can all use names like
    /// "world.db" and "server.pfx" without meeting each other's files.
    /// </summary>
    private readonly string folder = Directory.CreateTempSubdirectory("toybox").FullName;

    /// <summary>
    /// Runs after the test method has ended, and so after "await using" has disposed the server
    /// that had its database in this folder.
    /// </summary>
    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public async Task A_server_with_a_certificate_answers_only_over_https()
    {
        // All addresses of this computer.
        using var certificate = NewCertificate(daysLeft: 1);
        // The export is locked with the same password that the settings below give to the server.
        File.WriteAllBytes(At("server.pfx"), certificate.Export(X509ContentType.Pfx, "open"));
        // Port 0 lets the system choose a free port. The one chosen is read from server.Address
        // afterwards.
        await using var server = await GameServer.Start(new()
        {
            Address = "0.0.0.0", Port = 0, Data = At("world.db"), Certificate = At("server.pfx"), CertificatePassword = "open", Inhabitants = 1,
        }, TestTables.All);
        using var http = ClientThatTrusts(certificate);
        string login = $"localhost:{server.Address.Port}/login";
        var reply = await http.PostAsync("https://" + login, new StringContent("""{"name":"旅人甲乙丙","secret":"x"}"""));
        Assert.Equal(HttpStatusCode.OK, reply.StatusCode);
        // PostAsync doesn't throw for an error status, so this demands that the http exchange
        // itself fails. A polite refusal with status 400 would not pass.
        await Assert.ThrowsAsync<HttpRequestException>(() => http.PostAsync("http://" + login, new StringContent("{}")));
    }

    /// <summary>Otherwise the server that the player has really visited could log in here in his place.</summary>
    /// <param name="webHost">Set if a web server passes the calls on.</param>
    /// <param name="host">The host that the client has signed. What follows a space was in the dishonest server's challenge.</param>
    [Theory]
    [InlineData(true, null, "localhost", true), InlineData(true, null, "elsewhere.example", false), InlineData(true, null, "", false)]
    [InlineData(false, null, "127.0.0.1", true), InlineData(false, null, "elsewhere.example", false)]
    [InlineData(false, null, "elsewhere.example ::1", false)]
    [InlineData(false, "game.example", "game.example", true), InlineData(false, "game.example", "elsewhere.example", false)]
    [InlineData(false, "game.example", "127.0.0.1", false)]
    // Other spellings of a host.
    [InlineData(false, "Game.Example.", "game.example", true), InlineData(false, "一二三四.example", "xn--4gqsa60bp8y.example", true)]
    [InlineData(false, "::1", "::1", true), InlineData(false, "[0:0::1]", "::1", true)]
    public async Task A_key_opens_an_account_only_if_the_client_has_signed_a_host_of_this_server(bool hasCertificate, string? webHost, string host,
        bool opens)
    {
        // Made even in the cases without https, because the client is built from it. Over http its
        // validation callback is not called.
        using var certificate = NewCertificate(daysLeft: 1);
        File.WriteAllBytes(At("server.pfx"), certificate.Export(X509ContentType.Pfx));
        await using var server = await GameServer.Start(new()
        {
            Port = 0, Data = At("world.db"), Certificate = hasCertificate ? At("server.pfx") : null, Host = webHost, Inhabitants = 1,
        }, TestTables.All);
        using var http = ClientThatTrusts(certificate);
        // The server's own address decides between http and https here, so the relative paths
        // below fit both kinds of case.
        http.BaseAddress = server.Address;
        const string Name = "旅人甲乙丙";
        using var pair = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        byte[] key = pair.ExportSubjectPublicKeyInfo();
        var reply = await http.PostAsync("challenge", new StringContent(Json.Write(new { name = Name, key })));
        string challenge = Json.Read<LoginChallenge>(await reply.Content.ReadAsStringAsync())!.challenge;
        // Host and challenge are signed together, and the same two values are sent in the proof.
        // The signature therefore matches in every case, and the cases differ only in the signed
        // host and the server's settings.
        byte[] signature = pair.SignData(KeyProof.TextOf(host, challenge), HashAlgorithmName.SHA256);
        var proof = new KeyProof(host, challenge, key, signature, oldKeys: []);
        var login = await http.PostAsync("login", new StringContent(Json.Write(new { name = Name, proof })));
        Assert.Equal(opens ? HttpStatusCode.OK : HttpStatusCode.Forbidden, login.StatusCode);
    }

    [Theory]
    [InlineData("0.0.0.0", "none.pfx", null, "There is no certificate")]
    [InlineData("0.0.0.0", "locked.pfx", null, "needs a password")]
    [InlineData("0.0.0.0", "locked.pfx", "a guess", "password of the certificate")]
    [InlineData("0.0.0.0", "text.pfx", null, "PFX format")]
    [InlineData("0.0.0.0", "keyless.pfx", null, "private key")]
    [InlineData("0.0.0.0", "old.pfx", null, "expired on")]
    [InlineData("0.0.0.0", null, null, "over https")]
    [InlineData("here", null, null, "\"here\" is no IP address")]
    [InlineData("192.0.2.1", "good.pfx", null, "doesn't have the address 192.0.2.1")]
    [InlineData("localhost", null, null, "is no host name", "https://game.example")]
    [InlineData("localhost", null, null, "is no host name", "game.example:7352")]
    [InlineData("localhost", null, null, "Another program uses port")]
    public async Task The_error_says_why_the_server_cannot_listen(string address, string? certificate, string? password, string expectedError,
        string? webHost = null)
    {
        // The certificates are needed only until their files are written. The server has to load
        // them from there.
        using (var good = NewCertificate(daysLeft: 1))
        using (var old = NewCertificate(daysLeft: -1))
        {
            File.WriteAllBytes(At("good.pfx"), good.Export(X509ContentType.Pfx));
            File.WriteAllBytes(At("locked.pfx"), good.Export(X509ContentType.Pfx, "open"));
            File.WriteAllBytes(At("old.pfx"), old.Export(X509ContentType.Pfx));
            // Exporting as Cert keeps only the public part, so the certificate loaded from it has
            // no private key to put into the PFX.
            File.WriteAllBytes(At("keyless.pfx"),
                X509CertificateLoader.LoadCertificate(good.Export(X509ContentType.Cert)).Export(X509ContentType.Pfx));
            File.WriteAllText(At("text.pfx"), good.ExportCertificatePem());
        }
        // The port is in use on "localhost", for the last case.
        using var otherProgram = new TcpListener(IPAddress.Loopback, port: 0);
        // Must come before the settings are built: only a started listener has a real port in
        // LocalEndpoint.
        otherProgram.Start();
        // All cases get the occupied port, but only the last expects a complaint about it. The
        // others must report their own cause instead. "none.pfx" is never written.
        var settings = new ServerSettings
        {
            Address = address, Port = ((IPEndPoint)otherProgram.LocalEndpoint).Port, Data = At("world.db"), Inhabitants = 0,
            Certificate = certificate == null ? null : At(certificate), CertificatePassword = password, Host = webHost,
        };
        // ThrowsAsync accepts exactly this type and no derived one, so an exception of another
        // type from the socket or the file system fails the test.
        var error = await Assert.ThrowsAsync<InvalidOperationException>(() => GameServer.Start(settings, TestTables.All));
        Assert.Contains(expectedError, error.Message);
    }

    private string At(string file) => Path.Combine(folder, file);

    /// <summary>The certificate is self-signed, so the client must be told to trust it.</summary>
    private static HttpClient ClientThatTrusts(X509Certificate2 certificate) => new(new SocketsHttpHandler
    {
        UseProxy = false,
        SslOptions = new() { RemoteCertificateValidationCallback = (_, received, _, _) => received!.GetCertHashString() == certificate.GetCertHashString() },
    });

    /// <summary>
    /// The validity begins nine days ago, so that it still begins before it ends when daysLeft is
    /// -1, which gives a certificate that expired yesterday. The result carries the private key and
    /// is used after the local key is disposed.
    /// </summary>
    private static X509Certificate2 NewCertificate(int daysLeft)
    {
        using var key = RSA.Create(keySizeInBits: 2048);
        var request = new CertificateRequest("CN=localhost", key, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1);
        return request.CreateSelfSigned(DateTimeOffset.UtcNow.AddDays(-9), DateTimeOffset.UtcNow.AddDays(daysLeft));
    }
}
