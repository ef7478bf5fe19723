using System.Net;
using Shop;
using SkiaSharp;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Engine;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>
/// The panel that tests the account service of a platform: first on a desktop, which has no such service, and then with a simulated platform.
/// </summary>
public sealed class AccountPanelScene : GalleryScene<ATestHuiZong>
{
    /// <summary>Credentials, which the panel must never show or log.</summary>
    private const string Secret = "secret-of-the-test", Token = "token-of-the-test", Signature = "signature-of-the-test";

    private readonly SimulatedPlatform platform = new();
    private readonly SimulatedWebService service = new();

    private AcctGameTest Panel => Screen.m_account;

    public override void Prepare() => OfflineGame.Prepare(stage: 1, ReferenceTeam.Starters);

    protected override void Steps()
    {
        Step("open", () => Open().m_c1.SelectedPage = "account");
        Step("a desktop refuses the login", () =>
        {
            Press(Panel.m_loginBtn);
            Assert.Equal("登录: -1 这里没有平台账号", Panel.m_resultTxt.text);
        });
        Step("a platform logs in, and the token is checked", () =>
        {
            GameContext.Current.Set<PlatformAccounts>(platform);
            GameContext.Current.Set(new AccountWeb(service));
            GameContext.Current.Set(new AccountServiceSettings { AppId = "123456", Secret = Secret, VerifyUrl = "https://accounts.test/verify" });
            // The simulated service answers with the request. The panel logs the answer without the credentials.
            Assert.Contains("verifySign: app_id=123456&access_token=***", Press(Panel.m_loginBtn));
            Assert.Matches($@"^app_id=123456&access_token={Token}&ts=\d{{10}}&sign={Signature}$", service.Form);
            Assert.Equal("云中客", Panel.m_nick1.text);
            Assert.NotNull(Panel.m_icon1.Texture);
        });
        Step("the player's real name was verified before", () => Assert.Contains("\"isVerified\":true", Press(Panel.m_nameVerifyBtn)));
        Step("an avatar without https isn't loaded, and a refused check logs no answer", () =>
        {
            platform.Avatar = "http://accounts.test/avatar";
            service.Status = HttpStatusCode.Forbidden;
            Assert.DoesNotContain("verifySign: ", Press(Panel.m_switchLoginBtn));
            Assert.Null(Panel.m_icon1.Texture);
        });
        Step("the status is shown without a check", () =>
        {
            Assert.DoesNotContain("serverData: ", Press(Panel.m_loadBtn));
            Assert.Contains("\"isLogin\":true", Panel.m_infoTxt.text);
        });
        Step("log out", () =>
        {
            Press(Panel.m_logoutBtn);
            Assert.Null(Panel.userInfo);
        });
    }

    /// <summary>
    /// Presses a button and returns what was logged. The log is cleared, because the panel logs its normal messages as errors, and a scene with errors
    /// in its log fails.
    /// </summary>
    private string Press(UiObject button)
    {
        var log = GameContext.Current.Get<GameLog>();
        Tap(button);
        Wait(500);
        Assert.DoesNotContain(log.Recent, static entry => entry.Exception != null);
        string written = string.Join('\n', log.Recent);
        foreach (string credential in (string[])[Secret, Token, Signature]) Assert.DoesNotContain(credential, written + Panel.m_errTxt.text);
        log.Clear();
        return written;
    }

    private sealed class SimulatedPlatform : PlatformAccounts
    {
        public string Avatar = "https://accounts.test/avatar";

        public override bool IsInited => true;
        public override bool IsLoggedIn => true;

        public override void Login(object? activity, PlatformCallback callback) => Answer(callback.success, new(0, "ok", new()
        {
            userId = "u42",
            accessToken = Token,
            extra = new() { id = 42, nickname = "云中客", avatarUrl = Avatar },
        }));

        public override void SwitchLogin(object? activity, PlatformCallback callback) => Login(activity, callback);
        public override void Logout(object? activity, PlatformCallback callback) => Answer(callback.success, result: null);

        public override void VerifyName(object? activity, int kind, PlatformCallback callback)
        {
            const int AlreadyVerified = -1202;
            Answer(callback.failure, new(AlreadyVerified, "已认证"));
        }

        /// <summary>The fields are the app's id, the token and the time.</summary>
        public override string Sign(IReadOnlyDictionary<string, string> fields, string secret) =>
            secret == Secret && fields.Count == 3 ? Signature : "wrong";

        /// <summary>Calls back on a thread without a game context, as a real platform does.</summary>
        private static void Answer(Action<PlatformResult?>? callback, PlatformResult? result)
        {
            var thread = new Thread(() => callback?.Invoke(result));
            thread.UnsafeStart();
            thread.Join();
        }
    }

    /// <summary>Answers a form with its content, and any other request with a picture.</summary>
    private sealed class SimulatedWebService : HttpMessageHandler
    {
        public HttpStatusCode Status = HttpStatusCode.OK;

        /// <summary>The content of the last form.</summary>
        public string Form = "";

        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
        {
            if (request.Content != null)
            {
                Form = await request.Content.ReadAsStringAsync(cancel);
                return new(Status) { Content = new StringContent(Form) };
            }
            using var avatar = new SKBitmap(8, 8);
            avatar.Erase(SKColors.Coral);
            return new() { Content = new ByteArrayContent(avatar.Encode(SKEncodedImageFormat.Png, quality: 100).ToArray()) };
        }
    }
}
