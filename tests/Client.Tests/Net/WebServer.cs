using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Toybox.Tests;

/// <summary>Another program where the game expects its server. It gives every request the same answer.</summary>
internal sealed class WebServer : IDisposable
{
    private readonly TcpListener listener = new(IPAddress.Loopback, port: 0);
    private readonly byte[] answer;

    public WebServer(string status, string body)
    {
        answer = Encoding.ASCII.GetBytes($"HTTP/1.1 {status}\r\nContent-Length: {body.Length}\r\nConnection: close\r\n\r\n{body}");
        listener.Start();
        _ = Task.Run(AnswerAll);
    }

    public Uri Address => new($"http://{listener.LocalEndpoint}");

    public void Dispose() => listener.Stop();

    private async Task AnswerAll()
    {
        while (true)
            try
            {
                using var connection = await listener.AcceptSocketAsync();
                byte[] buffer = new byte[4096];
                int length;
                // The request ends with a JSON object.
                do length = await connection.ReceiveAsync(buffer);
                while (length > 0 && buffer[length - 1] != '}');
                await connection.SendAsync(answer);
            }
            catch (SocketException)
            {
                // The client has cut the connection.
            }
            catch (InvalidOperationException)
            {
                // The listener was stopped.
                return;
            }
    }
}
