namespace Toybox.Content.Sounds;

/// <summary>
/// All sounds of the game by key. A sound's definition is read when it is first requested, and its samples are calculated when it is
/// played.
/// </summary>
public static class SoundCatalog
{
    /// <summary>The loudness of short sounds in decibels, to which the value in their recipe is added.</summary>
    private const double EffectLoudness = -15;

    public static void AddTo(AssetCatalog assets)
    {
        foreach (var (key, make) in Makers()) assets.AddSound(key, make);
    }

    public static IEnumerable<SoundClip> All() => Makers().Select(maker => maker.Make());

    /// <summary>A function for each sound that reads its definition.</summary>
    private static IEnumerable<(string Key, Func<SoundClip> Make)> Makers()
    {
        // The first line of a block names the sound: "piece main_bgm", "sound sfx_heal loud -4".
        foreach (var block in Notes.MusicBlocks) yield return (block[0].Rest, () => Clip(Notes.Read(block)));
        foreach (var block in Notes.EffectBlocks) yield return (block[0].Words[0], () => Clip(Recipe.Read(block)));
        // In the file, each singer is defined before the calls.
        var singers = new Dictionary<string, Singer>();
        foreach (var line in Notes.Voices)
            if (line.Word == "singer") singers[line.Words[0]] = new(line);
            else yield return (line.Word, () => Clip(new VoiceCall(line, singers)));
    }

    private static SoundClip Clip(Score score) =>
        new(score.Name, channels: 2, Orchestra.Frames(score), () => Orchestra.Record(score));

    private static SoundClip Clip(Recipe recipe) =>
        new(recipe.Name, channels: 1, Basics.Frames(recipe.Seconds), () => Finish(recipe.Make(), recipe.ExtraDecibels));

    private static SoundClip Clip(VoiceCall call) =>
        new(call.Name, channels: 1, Basics.Frames(call.Seconds), () => Finish(call.Make(), extraDecibels: 0));

    private static short[] Finish(float[] sound, double extraDecibels)
    {
        Master.Level(sound, Basics.FactorOf(EffectLoudness + extraDecibels - Loudness.OfLoudestPart(sound, channels: 1)));
        return Master.ToSamples(sound);
    }
}
