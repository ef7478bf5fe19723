using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Toybox.Client;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>How the game reaches its server: by a proxy or not, and with which certificates.</summary>
public sealed class AddressTests
{
    [Fact]
    public void Calls_to_this_computer_do_not_use_a_proxy()
    {
        using var server = new ServerFixture();
        using var proxy = new RecordingProxy();
        var usualProxy = HttpClient.DefaultProxy;
        HttpClient.DefaultProxy = proxy;
        try
        {
            int port = server.Server.Address.Port;
            foreach (string host in new[] { "127.0.0.1", "localhost", "127.9.8.7", "[::1]" })
            {
                using var client = ClientWithAddress(server, $"http://{host}:{port}");
                // The server doesn't listen on all of these addresses.
                if (host is "127.9.8.7" or "[::1]")
                {
                    Assert.Throws<ServerError>(() => client.Do(net => net.Login("旅人甲乙丙", "zhimakaimen")));
                    continue;
                }
                client.Do(net => net.Login("旅人甲乙丙", "zhimakaimen"));
                client.WaitForNotice(net => net.m_worldChannel != null, "the socket");
            }
            Assert.Empty(proxy.FirstLines);

            using var distantClient = ClientWithAddress(server, "https://toybox.invalid");
            Assert.Throws<ServerError>(() => distantClient.Do(net => net.Login("旅人甲乙丙", "zhimakaimen")));
            Assert.StartsWith("CONNECT toybox.invalid:443", proxy.FirstLines.First());
        }
        finally
        {
            HttpClient.DefaultProxy = usualProxy;
        }
    }

    /// <param name="validInDays">When the certificate becomes valid; negative if it is valid already.</param>
    [Theory]
    [InlineData("localhost", -1, "证书不受信任，请用服主最新的 host.crt")]
    [InlineData("elsewhere", -1, "服务器的证书不是给这个地址的")]
    [InlineData("localhost", 1, "证书已过期，请服主更换；也可能电脑时间不对")]
    public void The_message_about_a_refused_certificate_says_what_is_wrong_with_it(string issuedFor, int validInDays, string message)
    {
        string file = Path.GetTempFileName();
        try
        {
            using var key = RSA.Create(2048);
            var request = new CertificateRequest("CN=" + issuedFor, key, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1);
            using var certificate = request.CreateSelfSigned(DateTimeOffset.UtcNow.AddDays(validInDays), DateTimeOffset.UtcNow.AddDays(9));
            File.WriteAllBytes(file, certificate.Export(X509ContentType.Pfx));
            using var server = new ServerFixture(settings => settings with { Certificate = file });
            using var client = ClientWithAddress(server, $"https://localhost:{server.Server.Address.Port}");
            Assert.Equal(message, Assert.Throws<ServerError>(() => client.Do(net => net.Login("旅人甲乙丙"))).Message);
        }
        finally
        {
            File.Delete(file);
        }
    }

    private static ClientFixture ClientWithAddress(ServerFixture server, string address)
    {
        var client = new ClientFixture(server, login: false);
        client.Host.Run(() => GameContext.Current.Get<NetworkSettings>().Address = new(address));
        return client;
    }

    /// <summary>A proxy for all requests. It stores the first line of each request and closes the connection.</summary>
    private sealed class RecordingProxy : IWebProxy, IDisposable
    {
        private readonly TcpListener listener = new(IPAddress.Loopback, 0);

        public RecordingProxy()
        {
            listener.Start();
            _ = Listen();
        }

        public System.Collections.Concurrent.ConcurrentQueue<string> FirstLines { get; } = new();

        public ICredentials? Credentials { get; set; }
        public Uri GetProxy(Uri destination) => new($"http://{listener.LocalEndpoint}");
        public bool IsBypassed(Uri host) => false;
        public void Dispose() => listener.Dispose();

        private async Task Listen()
        {
            try
            {
                while (true)
                {
                    using var caller = await listener.AcceptTcpClientAsync();
                    using var reader = new StreamReader(caller.GetStream());
                    FirstLines.Enqueue(await reader.ReadLineAsync() ?? "");
                }
            }
            catch (Exception e) when (e is SocketException or IOException or ObjectDisposedException)
            {
                // The test is over.
            }
        }
    }
}
