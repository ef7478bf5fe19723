namespace Toybox.Tests;

public sealed class NameTests
{
    [Fact]
    public async Task Of_two_players_who_want_a_name_at_the_same_moment_one_gets_it()
    {
        using var server = new ServerFixture();
        using Caller first = server.Login("第一位旅人甲"), second = server.Login("第二位旅人乙");
        Caller[] both = [first, second];
        foreach (var player in both) server.SetItem(player.Uid, 2, 100_000);
        for (int round = 0; round < 20; round++)
        {
            var request = new { newName = "抢手" + round };
            var answers = await Task.WhenAll(both.Select(player => Task.Run(() => player.Ask<object>("user.UpdateDisplayName", request))));
            Assert.Single(answers, answer => answer.code == 200);
        }
    }
}
