using SkiaSharp;

namespace Toybox.Client;

/// <summary>
/// The game's settings for the platform's account service. The program reads them from environment variables; none are built in.
/// </summary>
public sealed class AccountServiceSettings
{
    public string AppId { get; init; } = "";

    /// <summary>Never shown or logged.</summary>
    public string Secret { get; init; } = "";

    /// <summary>Where the service checks a token.</summary>
    public string VerifyUrl { get; init; } = "";

    public static AccountServiceSettings From(Func<string, string?> variable) => new()
    {
        AppId = variable("TOYBOX_ACCOUNT_APP_ID") ?? "",
        Secret = variable("TOYBOX_ACCOUNT_SECRET") ?? "",
        VerifyUrl = variable("TOYBOX_ACCOUNT_VERIFY_URL") ?? "",
    };
}

/// <summary>Calls the account service over https. Every failure is an <see cref="HttpRequestException"/>.</summary>
public sealed class AccountWeb(HttpMessageHandler handler) : IDisposable
{
    private const int MaxReplyBytes = 2 * 1024 * 1024, MaxPictureSize = 2048;

    private readonly HttpClient http = new(handler) { MaxResponseContentBufferSize = MaxReplyBytes, Timeout = Timeout.InfiniteTimeSpan };

    public AccountWeb() : this(new SocketsHttpHandler { Proxy = OutsideProxy.Instance }) { }

    public static AccountWeb Current => GameContext.Current.Get<AccountWeb>();

    public async Task<string> PostForm(string url, IEnumerable<KeyValuePair<string, string>> fields) =>
        System.Text.Encoding.UTF8.GetString(await Send(HttpMethod.Post, url, new FormUrlEncodedContent(fields)));

    public async Task<SKImage> GetImage(string url)
    {
        // Reads only the header here, because a small file can contain a huge picture.
        var image = SKImage.FromEncodedData(await Send(HttpMethod.Get, url, content: null));
        if (image is { Width: <= MaxPictureSize, Height: <= MaxPictureSize }) return image;
        image?.Dispose();
        throw new HttpRequestException("The reply isn't a picture, or the picture is too large.");
    }

    public void Dispose() => http.Dispose();

    private async Task<byte[]> Send(HttpMethod method, string url, HttpContent? content)
    {
        if (!Uri.TryCreate(url, UriKind.Absolute, out var address) || address.Scheme != Uri.UriSchemeHttps)
            throw new HttpRequestException("The address is missing, or doesn't begin with https.");
        using var request = new HttpRequestMessage(method, address) { Content = content };
        // Ends the call when it takes too long, in place of the client's own timeout.
        using var limit = new CallLimit(GameContext.Current.Get<NetworkSettings>().CallLimit);
        // In tests, the game's clock stands still during the call.
        using var work = ExternalWork.Current.Begin("the account service");
        try
        {
            using var response = await http.SendAsync(request, limit.Token);
            return await response.EnsureSuccessStatusCode().Content.ReadAsByteArrayAsync(limit.Token);
        }
        catch (Exception e) when (e is IOException or OperationCanceledException)
        {
            throw new HttpRequestException("The account service does not answer.", e);
        }
    }
}
