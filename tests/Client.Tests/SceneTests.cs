using Toybox.Scenes;

namespace Toybox.Tests;

/// <summary>
/// Plays every gallery scene. The tests of one class run one after another, but different classes run at the same time: so the scenes are
/// divided among four classes.
/// </summary>
public static class SceneTests
{
    private const int ClassCount = 4;

    /// <summary>The names of the scenes that one of the classes plays.</summary>
    public static TheoryData<string> Share(int classIndex) =>
        [.. SceneBook.All.Where((_, index) => index % ClassCount == classIndex).Select(scene => scene.GetType().Name)];

    private static void Play(string name)
    {
        var scene = SceneBook.All.Single(scene => scene.GetType().Name == name);
        using var player = new ScenePlayer(scene);
        foreach (var step in scene.AllSteps) player.Play(step);
        // Missing styles and pictures are only found when the scene is drawn.
        player.Picture(scale: .25f).Dispose();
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
