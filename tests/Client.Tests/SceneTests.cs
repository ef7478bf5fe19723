using Toybox.Scenes;

namespace Toybox.Tests;

/// <summary>Plays every gallery scene. The tests of one class run one after another, so the scenes are divided among four classes.</summary>
public static class SceneTests
{
    private const int Shares = 4;

    public static TheoryData<string> Share(int share) =>
        [.. SceneBook.All.Where((_, index) => index % Shares == share).Select(scene => scene.GetType().Name)];

    private static void Play(string name)
    {
        var scene = SceneBook.All.Single(scene => scene.GetType().Name == name);
        using var player = new ScenePlayer(scene);
        foreach (var step in scene.All) player.Play(step);
        // Drawing it finds missing styles and pictures.
        player.Picture(.25f).Dispose();
        player.Check("drawing");
    }

    public sealed class First
    {
        [Theory, MemberData(nameof(Share), 0, MemberType = typeof(SceneTests))]
        public void Plays(string scene) => Play(scene);
    }

    public sealed class Second
    {
        [Theory, MemberData(nameof(Share), 1, MemberType = typeof(SceneTests))]
        public void Plays(string scene) => Play(scene);
    }

    public sealed class Third
    {
        [Theory, MemberData(nameof(Share), 2, MemberType = typeof(SceneTests))]
        public void Plays(string scene) => Play(scene);
    }

    public sealed class Fourth
    {
        [Theory, MemberData(nameof(Share), 3, MemberType = typeof(SceneTests))]
        public void Plays(string scene) => Play(scene);
    }
}
