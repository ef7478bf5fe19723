using System.Net;
using System.Net.Security;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Toybox.Server;

namespace Toybox.Tests;

public sealed class HttpsTests
{
    [Fact]
    public async Task With_a_certificate_it_serves_everybody_and_only_over_https()
    {
        string folder = Directory.CreateTempSubdirectory("toybox").FullName, file = Path.Combine(folder, "server.pfx");
        using var key = RSA.Create(2048);
        var request = new CertificateRequest("CN=localhost", key, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1);
        using var certificate = request.CreateSelfSigned(DateTimeOffset.UtcNow.AddDays(-1), DateTimeOffset.UtcNow.AddDays(1));
        File.WriteAllBytes(file, certificate.Export(X509ContentType.Pfx, "open"));
        await using (var server = await GameServer.Start(new()
        {
            Address = "0.0.0.0", Port = 0, Data = Path.Combine(folder, "world.db"), Certificate = file, CertificatePassword = "open", Inhabitants = 1,
        }, TestTables.All))
        {
            // This client trusts just this one certificate.
            using var http = new HttpClient(new SocketsHttpHandler
            {
                UseProxy = false,
                SslOptions = new SslClientAuthenticationOptions { RemoteCertificateValidationCallback = (_, shown, _, _) => shown!.GetCertHashString() == certificate.GetCertHashString() },
            });
            string address = $"://localhost:{server.Address.Port}/login";
            var reply = await http.PostAsync("https" + address, new StringContent("""{"name":"旅人甲乙丙","secret":"x"}"""));
            Assert.Equal(HttpStatusCode.OK, reply.StatusCode);
            await Assert.ThrowsAsync<HttpRequestException>(() => http.PostAsync("http" + address, new StringContent("{}")));
        }
        Directory.Delete(folder, true);
    }
}
