/*
 * Checks the rules for accounts and for the world file against a real server, mostly through
 * callers that send requests with a session token. The first login with an unused name creates the
 * account, so tests log in once with the right password before they try a wrong one. Refusals are
 * compared by their text: LoginError and Caller.Refusal give the message of a refused attempt, and
 * an empty string if it succeeds. Tests of the file stop the server, change what lies on the disk
 * and start it again, or give a path to FailToOpen, which expects a WorldFileException. The steps
 * of a test share one world, so names, items, log lines and the clock carry over from one to the
 * next.
 */
using System.Net;
using System.Security.Cryptography;
using System.Text;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>Logins, passwords, names and rights of accounts, and the file in which the server keeps them.</summary>
public sealed class AccountTests
{
    /// <summary>
    /// Compared only as the start of an error, so the server may add more text after it.
    /// </summary>
    private const string WrongPassword = "密码错误，或者账号名已被占用";

    [Fact]
    public void Only_the_password_that_created_an_account_opens_it()
    {
        using var server = new ServerFixture();
        using var owner = server.Login("白云", "her secret");
        Assert.StartsWith(WrongPassword, LoginError(server, "白云", "a guess"));
        // This name gets the plain answer that it is taken, without a word about a wrong password.
        // That is why the whole text is compared here, and not just its start.
        const string InhabitantLogin = "~100001";
        Assert.Equal("账号名已被占用", LoginError(server, InhabitantLogin, "a guess"));

        // Spaces around a name don't count, but capital letters do.
        using var ownerAgain = server.Login("白云 ", "her secret");
        Assert.Equal(owner.Uid, ownerAgain.Uid);
        using var capitalised = server.Login("Baiyun", "x");
        using var lowerCase = server.Login("baiyun", "y");
        Assert.NotEqual(capitalised.Uid, lowerCase.Uid);
    }

    /// <param name="typed">What an input method for Chinese makes of the keys for "woaini1314", "qwerty!" and "her_secret".</param>
    [Theory, InlineData("我爱你314"), InlineData("qwerty！"), InlineData("her——secret")]
    public void A_new_password_typed_with_an_input_method_is_refused_before_it_can_lock_anybody_out(string typed)
    {
        using var server = new ServerFixture();
        Assert.Contains("输入法", LoginError(server, "白云", typed));
        // The refused attempt must not have created the account. If it had, this different
        // password would now be the wrong one. It also shows that accents, spaces and signs such
        // as № and € are allowed.
        server.Login("白云", "motdepasse été № 5 €").Dispose();
    }

    [Fact]
    public async Task After_ten_wrong_passwords_an_account_stays_closed_to_their_address()
    {
        using var server = new ServerFixture();
        // Both accounts must exist before the guessing starts, because a guess at an unused name
        // would create the account instead of failing.
        server.Login("白云", "her secret").Dispose();
        server.Login("乌云", "his secret").Dispose();

        // All guesses at the same time, so that none is sent after the answer to another.
        string[] errors = await Task.WhenAll(Enumerable.Range(0, 40).Select(i => Task.Run(() => LoginError(server, "白云", $"guess {i}"))));
        // Of the 40 guesses, exactly 10 are told that the password is wrong. The other 30 must get
        // a different answer, even though they arrive together, so the server can't check a
        // password first and count it too late.
        Assert.Equal(10, errors.Count(error => error.StartsWith(WrongPassword, StringComparison.Ordinal)));
        // Now even the right password is refused, or a guesser could tell from the answer that he
        // has found it.
        Assert.Equal("密码错误次数太多，请10分钟后再试", LoginError(server, "白云", "her secret"));
        // The block holds for one account: another one still opens from the same address.
        Assert.Equal("", LoginError(server, "乌云", "his secret"));
    }

    /// <summary>Otherwise strangers could fill the disk with the log.</summary>
    [Fact]
    public void A_login_with_an_invalid_key_is_refused_without_a_line_in_the_log()
    {
        using var server = new ServerFixture();
        using var stranger = new Caller(server.Server.Address, token: "");
        const string Name = "旅人甲乙丙";
        using var pair = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        byte[] key = pair.ExportSubjectPublicKeyInfo();
        // Now the key names a curve that doesn't exist.
        key[20]++;
        // The challenge is requested with the altered key too, so the name and key are the same in
        // both steps and the login isn't refused for a mismatch between them.
        string challenge = Json.Read<LoginChallenge>(stranger.Post("challenge", Json.Write(new { name = Name, key })).Body)!.challenge;
        var proof = new KeyProof("127.0.0.1", challenge, key, signature: new byte[64], oldKeys: []);
        Assert.Equal(HttpStatusCode.Forbidden, stranger.Post("login", Json.Write(new { name = Name, proof })).Status);
        Assert.Empty(server.Log);
    }

    [Fact]
    public void A_session_ends_with_the_next_login_or_after_twelve_hours_without_a_call()
    {
        using var server = new ServerFixture();
        // Both logins open the same account, so the second one makes the token of the first
        // invalid.
        using var first = server.Login();
        using var second = server.Login();
        Assert.Equal(HttpStatusCode.Unauthorized, first.Post("call/wallet.MyItems", "{}").Status);
        second.Call("wallet.MyItems");

        // Calls keep the session alive, even across a restart.
        var pause = TimeSpan.FromHours(8);
        // Each pause of 8 hours is shorter than the limit of 12, but together they last 32 hours.
        // The session survives only if each call starts the 12 hours anew and the restarted server
        // still knows about it.
        for (int pauses = 1; pauses <= 4; pauses++)
        {
            server.Advance(pause);
            second.Call("wallet.MyItems");
            server.Stop();
            server.StartAgain();
            // The restart has set the clock back to the first start.
            server.World.Clock.Advance(pause * pauses);
        }
        // One hour more than the limit since the last call.
        server.Advance(TimeSpan.FromHours(13));
        Assert.Equal(HttpStatusCode.Unauthorized, second.Post("call/wallet.MyItems", "{}").Status);
        foreach (string token in new[] { "", "x", new string('0', 64), second.Token.ToUpperInvariant() })
        {
            using var thief = new Caller(server.Server.Address, token);
            Assert.Equal(HttpStatusCode.Unauthorized, thief.Post("call/wallet.MyItems", "{}").Status);
        }
    }

    [Fact]
    public void Neither_the_file_nor_the_log_contains_passwords_or_session_tokens()
    {
        using var server = new ServerFixture();
        using var player = server.Login("某某某某某某", "correct horse battery");
        player.Call("wallet.updateplayeritem", new Dictionary<int, int> { [E_ITEM_EASY.gold] = 5 });
        // Invalid, because the closing brace is missing. The server might log such a request.
        player.Post("call/user.UpdateDisplayName", "{\"newName\":\"correct horse battery\"");
        server.Stop();
        // Reads every file in the folder, not just the world file, because data may also lie in
        // files beside it. Latin-1 turns each byte into one character, so ASCII text can be found
        // in binary data without decoding errors.
        string stored = string.Concat(Directory.GetFiles(Path.GetDirectoryName(server.File)!)
            .Select(file => Encoding.Latin1.GetString(File.ReadAllBytes(file))));
        string log = string.Join("\n", server.Log);
        Assert.DoesNotContain("correct horse", stored + log);
        Assert.DoesNotContain(player.Token, stored + log);
        Assert.DoesNotContain("某某某某某某", log);
    }

    [Fact]
    public void Only_developers_can_give_themselves_items_heroes_and_gear()
    {
        using var server = new ServerFixture(settings => settings with { Developers = ["开发者"] });
        using var player = server.Login("玩家");
        using var developer = server.Login("开发者");
        // Each request is sent unchanged by both players, so only their rights can explain the
        // different answers.
        foreach (var (call, request) in new (string, object)[]
        {
            ("wallet.updateplayeritem", new Dictionary<int, int> { [E_ITEM_EASY.gem] = 1000 }), ("hero.createhero", new { heroId = 10001 }),
            ("hero.createequipment", new { equipmentId = 1001, count = 1 }),
        })
        {
            Assert.Equal("没有权限", player.Refusal(call, request));
            Assert.Equal("", developer.Refusal(call, request));
        }

        // The call opens a reward box. For players who aren't developers, the id is a gift code: only some are valid, and each works once.
        var giftCode = new { id = 1 };
        var ordinaryBox = new { id = 3 };
        // The order counts: the first draw uses the code up, so the second one is refused. Box 3
        // exists, as the developer's draw shows below, but it is no gift code.
        Assert.Equal("", player.Refusal("rewardPool.Draw", giftCode));
        Assert.Equal("礼包码已经使用过", player.Refusal("rewardPool.Draw", giftCode));
        Assert.Equal("礼包码不存在", player.Refusal("rewardPool.Draw", ordinaryBox));
        // In TestTables, a new player has 10,000 gold, and box 1 gives 100.
        Assert.Equal(10_000 + 100, player.Items(E_ITEM_EASY.gold));
        Assert.Equal("", developer.Refusal("rewardPool.Draw", ordinaryBox));
    }

    [Fact]
    public void The_first_name_is_free_and_no_two_players_have_the_same_name()
    {
        // From TestTables.
        const int StartingDiamonds = 500, RenamePrice = 100;
        using var server = new ServerFixture();
        using var first = server.Login("one");
        using var second = server.Login("two");
        Assert.Equal("", Rename(first, "小木马"));
        Assert.Equal("名字不能为空", Rename(first, "  "));
        // U+FE0F is a variation selector, which is invisible on its own. A name made only of such
        // characters and spaces counts as empty.
        Assert.Equal("名字不能为空", Rename(first, "\uFE0F"));
        Assert.Equal("名字不能为空", Rename(first, "\uFE0F \uFE0F"));
        Assert.Equal("名字最多12个字", Rename(first, new('马', 13)));
        Assert.Equal("这个名字已经有人用了", Rename(second, "小木马"));
        Assert.Equal("", Rename(first, "大木马"));
        // A player doesn't pay for the name he already has, and can't copy another player's name with invisible characters.
        Assert.Equal("", Rename(first, "大木马"));
        Assert.Equal("名字里有不能使用的字符", Rename(second, "大\u200b木马"));
        // An invisible character at the end is ignored in the comparison, and so is a space before
        // it. The zero-width space inside the name above is refused outright instead.
        Assert.Equal("这个名字已经有人用了", Rename(second, "大木马\uFE0F"));
        Assert.Equal("这个名字已经有人用了", Rename(second, "大木马 \uFE0F"));
        // Looks empty, though it counts as a letter.
        Assert.Equal("名字里有不能使用的字符", Rename(second, "\u3164"));
        // The first name was free, the second cost 100, and neither repeating it nor the refused
        // names cost anything: 500 - 100 = 400.
        Assert.Equal(StartingDiamonds - RenamePrice, first.Items(E_ITEM_EASY.gem));
        Assert.Equal(StartingDiamonds, second.Items(E_ITEM_EASY.gem));
        // An emoji is one letter, as in the field for the name.
        Assert.Equal("名字最多12个字", Rename(second, string.Concat(Enumerable.Repeat("🐱", 13))));
        // Each cat takes two chars in a C# string, so this name has a Length of 24. A limit that
        // counted chars would refuse it.
        Assert.Equal("", Rename(second, string.Concat(Enumerable.Repeat("🐱", 12))));

        // One diamond too few. The refused change must also leave the old name in place.
        server.SetItem(first.Uid, E_ITEM_EASY.gem, RenamePrice - 1);
        Assert.Equal("钻石不足", Rename(first, "旧木马"));
        Assert.Equal("大木马", first.Call<ServerAccount>("user.Account").user.display_name);

        static string Rename(Caller player, string newName) => player.Refusal("user.UpdateDisplayName", new { newName });
    }

    [Fact]
    public void A_locked_avatar_is_refused()
    {
        using var server = new ServerFixture();
        using var player = server.Login();
        // In TestTables, this avatar needs level 50.
        Assert.Equal("头像尚未解锁", player.Refusal("user.UpdateAvatarUrlRpc", new { newAvatarUrl = "3" }));
    }

    [Fact]
    public async Task Without_a_certificate_the_server_refuses_to_listen_to_other_computers()
    {
        string folder = Directory.CreateTempSubdirectory("toybox").FullName, file = Path.Combine(folder, "world.db");
        var error = await Assert.ThrowsAsync<InvalidOperationException>(() =>
            GameServer.Start(new() { Address = "0.0.0.0", Port = 0, Data = file, Inhabitants = 0 }, TestTables.All));
        Assert.Contains("certificate", error.Message);
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public async Task A_server_refuses_a_file_that_another_server_uses_or_a_newer_version_has_written()
    {
        using var server = new ServerFixture();
        var inUse = await FailToOpen(server.File);
        Assert.Contains("Another server", inUse.Message);
        // The same file under another path. The server must recognise the file itself as in use,
        // and not just compare names.
        string link = server.File + ".link";
        File.CreateSymbolicLink(link, server.File);
        Assert.Equal(WorldFileProblem.InUse, (await FailToOpen(link)).Problem);
        // Otherwise the next attempt would fail because the file is in use, and not because of its
        // version.
        server.Stop();
        // Without pooling, disposing of the connection really closes the file. A pooled connection
        // could keep it open while the server starts again.
        using (var file = new Microsoft.Data.Sqlite.SqliteConnection($"Data Source={server.File};Pooling=False"))
        {
            file.Open();
            using var command = file.CreateCommand();
            command.CommandText = "PRAGMA user_version";
            long version = (long)command.ExecuteScalar()!;
            command.CommandText = "PRAGMA user_version = 999";
            command.ExecuteNonQuery();
            Assert.Contains("newer version", (await FailToOpen(server.File)).Message);
            // Restores the number that was read above, so that the server accepts its file again.
            // The restart below then shows that the refusal has done no harm.
            command.CommandText = $"PRAGMA user_version = {version}";
            command.ExecuteNonQuery();
        }
        server.StartAgain();
    }

    [Fact]
    public void Only_their_owner_can_read_the_world_file_and_its_copies()
    {
        // Windows has no Unix file modes, and the calls that read and set them throw there.
        if (OperatingSystem.IsWindows()) return;
        const UnixFileMode ReadableByAll = PrivateFile.Mode | UnixFileMode.GroupRead | UnixFileMode.OtherRead;
        using var server = new ServerFixture();
        string folder = Path.GetDirectoryName(server.File)!;
        string copy = server.File + ".old", unrelated = Path.Combine(folder, "other.txt");
        Assert.Empty(FilesWithOtherRights());

        // As an older version has left them.
        server.Stop();
        File.Copy(server.File, copy);
        File.WriteAllText(unrelated, "");
        foreach (string file in (string[])[server.File, copy, unrelated]) File.SetUnixFileMode(file, ReadableByAll);
        server.StartAgain();
        // At its start, the server takes the extra rights from its world file and from the copy,
        // whose name begins with the name of that file. It leaves a file alone that merely lies in
        // the same folder.
        Assert.Equal([unrelated], FilesWithOtherRights());

        string[] FilesWithOtherRights() => [.. Directory.EnumerateFiles(folder).Where(file => File.GetUnixFileMode(file) != PrivateFile.Mode)];
    }

    [Fact]
    public async Task A_file_that_cannot_be_used_is_reported_and_not_changed()
    {
        string folder = Directory.CreateTempSubdirectory("toybox").FullName, file = Path.Combine(folder, "world.db");
        // A fixed pattern of bytes rather than random ones, so that each run tests the same file.
        // The cast keeps the lowest byte: i = 37 gives 259, which becomes 3.
        byte[] noDatabase = [.. Enumerable.Range(0, 9000).Select(i => (byte)(i * 7))];
        File.WriteAllBytes(file, noDatabase);
        Assert.Equal(WorldFileProblem.Damaged, (await FailToOpen(file)).Problem);
        Assert.Equal(noDatabase, File.ReadAllBytes(file));
        // A missing folder isn't created, and a folder in place of a file is reported in the same
        // way.
        Assert.Equal(WorldFileProblem.NoAccess, (await FailToOpen(Path.Combine(folder, "missing", "world.db"))).Problem);
        Assert.Equal(WorldFileProblem.NoAccess, (await FailToOpen(folder)).Problem);
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void A_damaged_record_is_reported_by_name_and_blocks_only_its_own_account()
    {
        using var server = new ServerFixture();
        using var damaged = server.Login("one");
        using var other = server.Login("two");
        using var file = new Microsoft.Data.Sqlite.SqliteConnection($"Data Source={server.File};Pooling=False");
        file.Open();

        // The record is damaged while the server is off, so that the restarted server must read it
        // from the file.
        server.Stop();
        Damage("days");
        server.StartAgain();
        const string DamagedFile = "服务器的存档里有一处坏了，读不出来";
        Assert.Equal(DamagedFile, LoginError(server, "one", "secret"));
        Assert.Equal(DamagedFile, damaged.Refusal("user.MyHeros"));
        Assert.Contains($"days of account {damaged.Uid}", server.Log[0]);
        Assert.NotEmpty(other.Call<List<HttpRoleInfo>>("user.MyHeros"));

        // The server reads the cards of all players when it starts.
        server.Stop();
        Damage("card");
        // Removes the lines about the days, so that the first line belongs to the new start. It is
        // checked before any call, which shows that the card was read at the start.
        server.Log.Clear();
        server.StartAgain();
        Assert.Contains($"card of account {damaged.Uid}", server.Log[0]);
        Assert.Equal(DamagedFile, LoginError(server, "one", "secret"));
        // The damaged account can't be opened, but other players still find it by its id.
        Assert.Equal(damaged.Uid, Assert.Single(other.Call<List<ServerUser>>("user.Users", new { ids = new[] { damaged.Uid } })).id);

        void Damage(string record)
        {
            using var command = file.CreateCommand();
            // The byte 7b is an opening brace, which is no complete JSON.
            command.CommandText = $"UPDATE part SET data = x'7b' WHERE account = {damaged.Uid} AND name = '{record}'";
            // Exactly one row must change. If the name of a record were misspelt, the update would
            // change nothing, and the test would go on with an intact file.
            Assert.Equal(1, command.ExecuteNonQuery());
        }
    }

    /// <summary>Why a login fails; empty if it succeeds.</summary>
    private static string LoginError(ServerFixture server, string name, string secret)
    {
        try
        {
            // Only the answer matters, so the caller is disposed of at once. A successful login
            // still leaves its traces: it creates an account for an unused name. An exception of
            // an unrelated type isn't caught and fails the test.
            server.Login(name, secret).Dispose();
            return "";
        }
        catch (InvalidOperationException e)
        {
            return e.Message;
        }
    }

    /// <summary>Starts a server with a file that it must refuse, and returns the error.</summary>
    private static Task<WorldFileException> FailToOpen(string file) => Assert.ThrowsAsync<WorldFileException>(() =>
        GameServer.Start(new() { Port = 0, Data = file, Inhabitants = 0 }, TestTables.All));
}
