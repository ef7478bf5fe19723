using Toybox.Content.Scenes;
using Toybox.Engine;

namespace Toybox.Content.Tests;

/// <summary>The first scene of the program, which starts the game, and the one that starts the test bench.</summary>
public class SceneTests
{
    /// <summary>Takes the place of the client's component that starts the game.</summary>
    private sealed class Start : SceneComponent
    {
        public bool isTest;
        public bool HasQuit { get; private set; }
        protected override void OnStart() => Object.KeepAcrossScenes();
        protected override void OnQuit() => HasQuit = true;
    }

    [Theory]
    [InlineData(FirstScene.Key, false)]
    [InlineData(FirstScene.TestKey, true)]
    public void The_object_that_starts_the_game_stays_until_the_game_quits(string key, bool isTest)
    {
        Start start;
        using (var host = new HeadlessHost())
        {
            host.Run(() =>
            {
                GameContent.AddToGame();
                ComponentCatalog.Current.Add<Start>("LoadingStart");
                SceneWorld.Current.Load(key, additive: false);
            });
            host.Advance(100);
            start = host.Run(() => SceneWorld.Current.Find("Boot")?.Get<Start>())!;
            Assert.NotNull(start);
            Assert.Equal(isTest, start.isTest);
        }
        Assert.True(start.HasQuit);
    }
}
