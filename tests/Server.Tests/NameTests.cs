/*
 * Lets two players ask for the same new name at once, in twenty rounds, and checks that exactly
 * one request per round is granted.
 */
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>Two players never have the same name.</summary>
public sealed class NameTests
{
    [Fact]
    public async Task If_two_players_choose_the_same_name_at_the_same_moment_only_one_gets_it()
    {
        using var server = new ServerFixture();
        using Caller first = server.Login("第一位旅人甲"), second = server.Login("第二位旅人乙");
        Caller[] both = [first, second];
        // A new name costs diamonds.
        foreach (var player in both) server.SetItem(player.Uid, E_ITEM_EASY.gem, 100_000);
        for (int round = 0; round < 20; round++)
        {
            // The round's number makes the name new, as the last one is already taken.
            var request = new { newName = "抢手" + round };
            // Task.Run puts both calls on pool threads, so they can overlap.
            var answers = await Task.WhenAll(both.Select(player => Task.Run(() => player.Ask<object>("user.UpdateDisplayName", request))));
            Assert.Single(answers, answer => answer.code == httpRes.Ok);
        }
    }
}
