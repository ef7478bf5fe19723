using System.Net;
using System.Text;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Server;

namespace Toybox.Tests;

public sealed class AccountTests
{
    [Fact]
    public void An_account_belongs_to_whoever_made_it()
    {
        using var server = new ServerFixture();
        using var owner = server.Login("白云", "her secret");
        Assert.Contains("密码错误", Assert.Throws<InvalidOperationException>(() => server.Login("白云", "a guess")).Message);
        Assert.Contains("密码错误", Assert.Throws<InvalidOperationException>(() => server.Login("~100001", "an invented one")).Message);
        using var other = server.Login("白云 ", "her secret");
        Assert.Equal(owner.Uid, other.Uid);
        using var stranger = server.Login("Baiyun", "x");
        using var sameLetters = server.Login("baiyun", "y");
        Assert.NotEqual(stranger.Uid, sameLetters.Uid);
    }

    [Theory, InlineData(true), InlineData(false)]
    public async Task Who_guesses_passwords_from_outside_is_soon_heard_no_more(bool isOutside)
    {
        using var server = new ServerFixture(settings => settings with { LimitsThisComputer = isOutside });
        server.Login("白云", "her secret").Dispose();
        server.Login("乌云", "his secret").Dispose();
        Task<string> Answer(string name, string secret) => Task.Run(() =>
        {
            try
            {
                server.Login(name, secret).Dispose();
                return "";
            }
            catch (InvalidOperationException e)
            {
                return e.Message;
            }
        });

        // All at once, so that none waits for the answer to another.
        string[] answers = await Task.WhenAll(Enumerable.Range(0, 40).Select(i => Answer("白云", $"guess {i}")));
        Assert.Equal(isOutside ? 10 : 40, answers.Count(answer => answer == "密码错误"));
        Assert.Equal(isOutside ? "密码错误次数太多，请10分钟后再试" : "", await Answer("白云", "her secret"));
        Assert.Equal("", await Answer("乌云", "his secret"));
    }

    [Fact]
    public void A_session_ends_with_the_next_login_and_with_time()
    {
        using var server = new ServerFixture();
        using var first = server.Login();
        using var second = server.Login();
        Assert.Equal(HttpStatusCode.Unauthorized, first.Post("call/wallet.MyItems", "{}").Status);
        second.Call("wallet.MyItems");

        // Calls keep the session alive, even across a restart; after a long pause it expires.
        for (int i = 0; i < 4; i++)
        {
            server.Advance(TimeSpan.FromHours(8));
            second.Call("wallet.MyItems");
            server.Stop();
            server.StartAgain();
            server.World.Clock.Advance(TimeSpan.FromHours(8 * (i + 1)));
        }
        server.Advance(TimeSpan.FromHours(13));
        Assert.Equal(HttpStatusCode.Unauthorized, second.Post("call/wallet.MyItems", "{}").Status);
        foreach (string token in new[] { "", "x", new string('0', 64), second.Token.ToUpperInvariant() })
        {
            using var thief = new Caller(server.Server.Address, token);
            Assert.Equal(HttpStatusCode.Unauthorized, thief.Post("call/wallet.MyItems", "{}").Status);
        }
    }

    [Fact]
    public void Neither_file_nor_log_gives_anything_away()
    {
        using var server = new ServerFixture();
        using var player = server.Login("某某某某某某", "correct horse battery");
        player.Call("wallet.updateplayeritem", new Dictionary<int, int> { [1] = 5 });
        player.Post("call/user.UpdateDisplayName", "{\"newName\":\"correct horse battery\"");
        server.Stop();
        string stored = string.Concat(Directory.GetFiles(Path.GetDirectoryName(server.File)!)
            .Select(file => Encoding.Latin1.GetString(File.ReadAllBytes(file))));
        string log = string.Join("\n", server.Log);
        Assert.DoesNotContain("correct horse", stored + log);
        Assert.DoesNotContain(player.Token, stored + log);
        Assert.DoesNotContain("某某某某某某", log);
        server.StartAgain();
    }

    [Fact]
    public void Grants_need_the_developer_right()
    {
        using var server = new ServerFixture(settings => settings with { Developers = ["开发者"] });
        using var player = server.Login("玩家");
        using var developer = server.Login("开发者");
        foreach (var (call, request) in new (string, object)[]
        {
            ("wallet.updateplayeritem", new Dictionary<int, int> { [2] = 1000 }), ("hero.createhero", new { heroId = 10001 }),
            ("hero.createequipment", new { equipmentId = 1001, count = 1 }),
        })
        {
            Assert.Equal("没有权限", player.Refusal(call, request));
            Assert.Equal("", developer.Refusal(call, request));
        }
        // For players who aren't developers, the number is a gift code: only some are valid, and each works once.
        Assert.Equal(("", "礼包码已经使用过", "礼包码不存在"),
            (player.Refusal("rewardPool.Draw", new { id = 1 }), player.Refusal("rewardPool.Draw", new { id = 1 }),
                player.Refusal("rewardPool.Draw", new { id = 3 })));
        Assert.Equal(10_100, player.Items(1));
        Assert.Equal("", developer.Refusal("rewardPool.Draw", new { id = 3 }));
    }

    [Fact]
    public void A_first_name_is_free_and_a_name_is_used_once()
    {
        using var server = new ServerFixture();
        using var one = server.Login("one");
        using var two = server.Login("two");
        string Name(Caller player, string newName) => player.Refusal("user.UpdateDisplayName", new { newName });
        Assert.Equal(["", "名字不能为空", "名字最多12个字", "这个名字已经有人用了", ""],
            [Name(one, "小木马"), Name(one, "  "), Name(one, new('马', 13)), Name(two, "小木马"), Name(one, "大木马")]);
        // A player doesn't pay for the name he already has, and can't copy another player's name with invisible characters.
        Assert.Equal(["", "名字里有不能使用的字符"], [Name(one, "大木马"), Name(two, "大\u200b木马")]);
        Assert.Equal((400, 500), (one.Items(2), two.Items(2)));
        one.Call("wallet.updateplayeritem", new Dictionary<int, int> { [2] = -301 });
        Assert.Equal("钻石不足", Name(one, "旧木马"));
        Assert.Equal("大木马", one.Call<ServerAccount>("user.Account").user.display_name);
        Assert.Equal("头像尚未解锁", one.Refusal("user.UpdateAvatarUrlRpc", new { newAvatarUrl = "3" }));
    }

    [Fact]
    public async Task Beyond_this_computer_there_is_no_plain_http()
    {
        string folder = Directory.CreateTempSubdirectory("toybox").FullName, file = Path.Combine(folder, "world.db");
        var error = await Assert.ThrowsAsync<InvalidOperationException>(() =>
            GameServer.Start(new() { Address = "0.0.0.0", Port = 0, Data = file, Inhabitants = 0 }, TestTables.All));
        Assert.Contains("certificate", error.Message);
        Directory.Delete(folder, true);
    }

    [Fact]
    public async Task A_file_of_another_or_a_newer_server_is_left_alone()
    {
        using var server = new ServerFixture();
        var second = await Assert.ThrowsAsync<WorldFileException>(() => GameServer.Start(new() { Port = 0, Data = server.File }, TestTables.All));
        Assert.Contains("Another server", second.Message);
        string link = server.File + ".link";
        File.CreateSymbolicLink(link, server.File);
        Assert.Equal(WorldFileProblem.InUse,
            (await Assert.ThrowsAsync<WorldFileException>(() => GameServer.Start(new() { Port = 0, Data = link }, TestTables.All))).Problem);
        server.Stop();
        using (var file = new Microsoft.Data.Sqlite.SqliteConnection($"Data Source={server.File};Pooling=False"))
        {
            file.Open();
            using var command = file.CreateCommand();
            command.CommandText = "PRAGMA user_version";
            long version = (long)command.ExecuteScalar()!;
            command.CommandText = "PRAGMA user_version = 999";
            command.ExecuteNonQuery();
            var error = await Assert.ThrowsAsync<WorldFileException>(() => GameServer.Start(new() { Port = 0, Data = server.File }, TestTables.All));
            Assert.Contains("newer version", error.Message);
            command.CommandText = $"PRAGMA user_version = {version}";
            command.ExecuteNonQuery();
        }
        server.StartAgain();
    }

    [Fact]
    public void A_world_and_all_beside_it_belong_to_their_owner_alone()
    {
        if (OperatingSystem.IsWindows()) return;
        const UnixFileMode ForAll = PrivateFile.Mode | UnixFileMode.GroupRead | UnixFileMode.OtherRead;
        using var server = new ServerFixture();
        string copy = server.File + ".old", another = Path.Combine(Path.GetDirectoryName(server.File)!, "other.txt");
        string[] Readable() => [.. Directory.EnumerateFiles(Path.GetDirectoryName(server.File)!)
            .Where(file => File.GetUnixFileMode(file) != PrivateFile.Mode).Select(file => Path.GetFileName(file)).Order()];
        Assert.Empty(Readable());

        // As an older version has left them.
        server.Stop();
        File.Copy(server.File, copy);
        File.WriteAllText(another, "");
        foreach (string file in (string[])[server.File, copy, another]) File.SetUnixFileMode(file, ForAll);
        server.StartAgain();
        Assert.Equal(["other.txt"], Readable());
    }

    [Fact]
    public async Task A_world_that_can_not_be_used_says_why_and_is_left_as_it_is()
    {
        string folder = Directory.CreateTempSubdirectory("toybox").FullName, file = Path.Combine(folder, "world.db");
        async Task<WorldFileProblem> Problem(string data) =>
            (await Assert.ThrowsAsync<WorldFileException>(() => GameServer.Start(new() { Port = 0, Data = data, Inhabitants = 0 },
                TestTables.All))).Problem;

        byte[] noise = [.. Enumerable.Range(0, 9000).Select(i => (byte)(i * 7))];
        File.WriteAllBytes(file, noise);
        Assert.Equal(WorldFileProblem.Damaged, await Problem(file));
        Assert.Equal(noise, File.ReadAllBytes(file));
        Assert.Equal(WorldFileProblem.NoAccess, await Problem(Path.Combine(folder, "none", "world.db")));
        Assert.Equal(WorldFileProblem.NoAccess, await Problem(folder));
        Directory.Delete(folder, true);
    }

    [Fact]
    public async Task A_damaged_record_is_named_and_never_blamed_on_the_request()
    {
        using var server = new ServerFixture();
        using var unlucky = server.Login("one");
        using var other = server.Login("two");
        using var file = new Microsoft.Data.Sqlite.SqliteConnection($"Data Source={server.File};Pooling=False");
        file.Open();
        void Damage(string record)
        {
            using var command = file.CreateCommand();
            command.CommandText = $"UPDATE part SET data = x'7b' WHERE account = {unlucky.Uid} AND name = '{record}'";
            Assert.Equal(1, command.ExecuteNonQuery());
        }

        server.Stop();
        Damage("days");
        server.StartAgain();
        const string Sentence = "服务器的存档里有一处坏了，读不出来";
        Assert.Equal(Sentence, Assert.Throws<InvalidOperationException>(() => server.Login("one")).Message);
        Assert.Equal(Sentence, unlucky.Refusal("user.MyHeros"));
        Assert.Contains($"days of account {unlucky.Uid}", server.Log[0]);
        Assert.NotEmpty(other.Call<List<HttpRoleInfo>>("user.MyHeros"));

        server.Stop();
        Damage("card");
        var failure = await Assert.ThrowsAsync<WorldFileException>(() => GameServer.Start(new() { Port = 0, Data = server.File }, TestTables.All));
        Assert.Equal(WorldFileProblem.Damaged, failure.Problem);
        Assert.Contains($"card of account {unlucky.Uid}", failure.Message);
    }
}
