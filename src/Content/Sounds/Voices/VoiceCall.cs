namespace Toybox.Content.Sounds;

/// <summary>A shout of a hero: a few syllables of one singer with an echo.</summary>
internal sealed class VoiceCall
{
    /// <summary>Added at the end, so that the echo can die away.</summary>
    private const double EchoSeconds = .45;

    private readonly Singer singer;
    private readonly (List<(double, Mouth)> Mouths, List<(double, double)> Tones, double Length) movement;

    public VoiceCall(NoteLine line, Dictionary<string, Singer> singers)
    {
        string[] words = line.Words;
        Name = line.Word;
        singer = singers.GetValueOrDefault(words[0]) ?? throw line.Wrong($"there is no singer \"{words[0]}\".");
        movement = singer.Read(line, words.Skip(1));
    }

    public string Name { get; }
    public double Seconds => movement.Length + EchoSeconds;

    public float[] Make()
    {
        var voice = singer.Call(movement.Mouths, movement.Tones, movement.Length);
        var call = new float[Basics.Frames(Seconds)];
        var echo = new float[call.Length];
        for (int i = 0; i < voice.Length; i++) (call[i], echo[i]) = (voice[i], voice[i] * (float)singer.Room);
        // Shouts have one channel, so the right side of the room isn't needed.
        Room.Add(echo, left: call, right: new float[call.Length], once: true);
        Basics.FadeEnd(call, seconds: .2);
        return call;
    }
}
