using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;

namespace Toybox.Tests;

/// <summary>The server executes a call, its reply is lost, and the game makes the same call again.</summary>
public sealed class RepeatedCallTests : IDisposable
{
    /// <summary>Opens a box that gives one hero and random items. So the number of heroes says how often the call was executed.</summary>
    private const string Draw = "rewardPool.Draw", Box = """{"id":3}""";

    // The sessions last longer than the day that passes in these tests.
    private readonly ServerFixture server = new(static settings => settings with { SessionLife = TimeSpan.FromDays(9) });
    private readonly UnreliableProxy proxy;
    private readonly ClientFixture client;
    private readonly int heroesAtStart;

    public RepeatedCallTests()
    {
        proxy = new(server.Server.Address.Port, seed: 1);
        client = new(server, login: false);
        client.Host.Run(() => GameContext.Current.Get<NetworkSettings>().Address = new($"http://127.0.0.1:{proxy.Port}"));
        client.Do(net => net.Login("旅人甲乙丙"));
        heroesAtStart = client.Net.m_httpRoleInfo!.Count;
    }

    /// <summary>How often the box was opened.</summary>
    private int Draws => server.World.ReadAccount(client.Uid)!.Heroes.Count - heroesAtStart;

    [Theory, InlineData(false), InlineData(true)]
    public void The_repeated_call_changes_nothing_more(bool restarts)
    {
        CallWithoutReply(Draw, Box);
        CallWithoutReply(Draw, Box);
        if (restarts)
        {
            server.Stop();
            server.StartAgain();
        }
        // A new day begins for the account, and the game reads and saves by itself: the player has done nothing.
        server.Advance(TimeSpan.FromDays(1));
        client.Host.Advance(10 * 60_000);
        client.Do(net => net.getRoleList(isCache: false));
        client.Do(net => net.GetAllFormation());
        client.Do(net => net.saveFormation(formID: 0, ["", "", "", "", client.Net.m_httpRoleInfo![0].id], (int)E_BATTLE_STAGE.Tower));
        // Still a repetition: the player has never seen the result.
        Call(Draw, Box);

        Assert.Equal(1, Draws);
        Assert.Equal(heroesAtStart + 1, client.Net.m_httpRoleInfo!.Count);

        // Now he has, so this is a new call.
        Call(Draw, Box);
        Assert.Equal(2, Draws);
    }

    [Fact]
    public void After_another_change_the_same_call_is_executed_again()
    {
        CallWithoutReply(Draw, Box);
        // Gives the player three books.
        Call("wallet.updateplayeritem", """{"213":3}""");
        Call(Draw, Box);
        Assert.Equal(2, Draws);
    }

    [Fact]
    public void The_repeated_call_gets_the_first_reply_where_a_second_claim_would_be_refused()
    {
        CallWithoutReply("hangon.WithdrawReward", "{}");
        Assert.NotEmpty(Json.Read<RPCInfo<HttpAfkReward>>(Call("hangon.WithdrawReward", "{}"))!.data!.rewards);
        Assert.Contains("还没有可以领取的收益", Call("hangon.WithdrawReward", "{}"));
    }

    /// <param name="syncs">Whether the line-up is saved by the call that can save it for several modes.</param>
    [Theory, InlineData(false), InlineData(true)]
    public void A_repeated_save_replaces_a_line_up_that_was_saved_in_between(bool syncs)
    {
        const E_BATTLE_STAGE Story = E_BATTLE_STAGE.Story;
        client.Do(net => net.GetAllFormation());
        string hero = client.Net.m_httpRoleInfo![0].id;
        string[] lineUp = ["", "", "", "", hero];
        Func<Client.NetworkMgr, Task<bool>> save =
            syncs ? net => net.SyncFormation(formID: 0, lineUp, [(int)Story]) : net => net.CommitFormation(formID: 0, lineUp, Story);
        proxy.LosesAnswers = true;
        Assert.False(client.Do(save));
        proxy.LosesAnswers = false;
        client.Do(net => net.saveFormation(formID: 0, [hero, "", "", "", ""], (int)Story));
        Assert.True(client.Do(save));
        Assert.Equal(lineUp, Server.Formations.Of(server.World.ReadAccount(client.Uid)!, Story).heros);
    }

    [Fact]
    public void A_repeated_read_returns_the_current_state()
    {
        CallWithoutReply("user.MyHeros", "{}");
        server.Change(client.Uid, player => player.AddHero(10001, 3));
        Assert.Equal(heroesAtStart + 1, Json.Read<RPCInfo<List<HttpRoleInfo>>>(Call("user.MyHeros", "{}"))!.data!.Count);
    }

    public void Dispose()
    {
        client.Dispose();
        proxy.Dispose();
        server.Dispose();
    }

    private string Call(string id, string payload) => client.Do(net => net.getClient().Rpc(id, payload)).Payload;

    private void CallWithoutReply(string id, string payload)
    {
        proxy.LosesAnswers = true;
        Assert.True(Assert.Throws<ServerError>(() => Call(id, payload)).IsUnanswered);
        proxy.LosesAnswers = false;
    }
}
