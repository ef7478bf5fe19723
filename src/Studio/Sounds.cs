using SkiaSharp;
using Toybox.Content.Sounds;
using Toybox.Engine;
using Toybox.UiKit.Drawing;

namespace Toybox.Studio;

/// <summary>
/// ./dev sounds: lists sounds with their measured values. With --out, it also writes them as WAV files and as pictures: time from left to
/// right, pitch from bottom to top, and the waveform below.
/// </summary>
internal static class Sounds
{
    /// <summary>The size of a sound's picture in pixels. Its name is above, and its waveform below.</summary>
    private const int Width = 620, Height = 190, NameHeight = 20, WaveformHeight = 46;

    /// <summary>Between the pictures on a sheet.</summary>
    private const int Gap = 8;

    public static int Run(string[] words)
    {
        string? folder = null, wanted = null;
        for (int i = 0; i < words.Length; i++)
            if (words[i] == "--out" && i + 1 < words.Length) folder = words[++i];
            else wanted = words[i];
        var clips = SoundCatalog.All().Where(clip => wanted == null || clip.Name.Contains(wanted, StringComparison.OrdinalIgnoreCase)).ToArray();
        // Sounds are calculated from formulas, which takes a while.
        Parallel.ForEach(clips, clip => clip.Render());
        foreach (var clip in clips) Console.WriteLine(SoundCheck.Describe(clip));
        // Drawing text needs the fonts of a game.
        using var host = new HeadlessHost();
        using var entered = host.Enter();
        if (folder != null) Write(clips, Directory.CreateDirectory(folder).FullName);
        return clips.Length == 0 ? 1 : 0;
    }

    /// <summary>The milliseconds until the loading screen's music can be played, with nothing loaded before.</summary>
    internal static double FirstMusic() => Bench.Time(() => SoundCatalog.All().First(clip => clip.Name == "login_bgm").Render());

    private static void Write(SoundClip[] clips, string folder)
    {
        const int ClipsPerSheet = 36;
        foreach (var clip in clips) WriteWavFile(clip, Path.Combine(folder, clip.Name + ".wav"));
        foreach (var (index, clipsOfSheet) in clips.Chunk(ClipsPerSheet).Index())
        {
            // The fewer sounds there are, the wider their pictures.
            var (columns, width) = clipsOfSheet.Length switch { > 12 => (4, Width / 2), > 4 => (2, Width), _ => (1, Width * 2) };
            int rows = (clipsOfSheet.Length + columns - 1) / columns;
            using var bitmap = new SKBitmap(columns * (width + Gap), rows * (Height + Gap));
            using var canvas = new SKCanvas(bitmap);
            canvas.Clear(new SKColor(0x20, 0x1C, 0x2A));
            for (int i = 0; i < clipsOfSheet.Length; i++)
            {
                canvas.Save();
                canvas.Translate(i % columns * (width + Gap), i / columns * (Height + Gap));
                Draw(canvas, clipsOfSheet[i], width);
                canvas.Restore();
            }
            using var file = File.Create(Path.Combine(folder, $"sheet-{index + 1}.png"));
            bitmap.Encode(file, SKEncodedImageFormat.Png, quality: 90);
        }
        Console.WriteLine("Written to " + folder);
    }

    private static void Draw(SKCanvas canvas, SoundClip clip, int width)
    {
        TextBlock.Make($"{clip.Name}  {clip.Length:0.00} s", new TextStyle { Size = 15, Color = SKColors.White }).Draw(canvas, x: 4, y: 0);
        using var spectrogram = Spectrogram(clip, width, Height - WaveformHeight - NameHeight);
        canvas.DrawBitmap(spectrogram, x: 0, y: NameHeight, SKSamplingOptions.Default);
        DrawWaveform(canvas, clip, width);
    }

    /// <summary>How loud each pitch is at each time: black is silence, then violet, blue, green and yellow.</summary>
    private static SKBitmap Spectrogram(SoundClip clip, int width, int height)
    {
        // The number of samples around a time from which its pitches are calculated; a power of two.
        const int Size = 4096;
        const double LowestPitchHz = 55, Octaves = 8;
        var samples = clip.Samples!;
        var picture = new SKBitmap(width, height);
        // Fades the samples in and out. Otherwise their sudden beginning and end would look like sounds.
        var fade = new FftSharp.Windows.Hanning().Create(Size);
        for (int x = 0; x < width; x++)
        {
            var part = new System.Numerics.Complex[Size];
            int from = (int)((x + .5) / width * clip.Frames) - Size / 2;
            // Only the left channel, which comes first in each frame.
            for (int i = 0; i < Size; i++)
                if (from + i >= 0 && from + i < clip.Frames) part[i] = samples[(from + i) * clip.Channels] / 32768.0 * fade[i];
            // Replaces each sample by the strength of a frequency.
            FftSharp.FFT.Forward(part);
            for (int y = 0; y < height; y++)
            {
                // The frequencies that belong to this row of pixels.
                double low = LowestPitchHz * Math.Pow(2, Octaves * (height - 1 - y) / height);
                double high = LowestPitchHz * Math.Pow(2, Octaves * (height - y) / height);
                int first = (int)(low * Size / SoundClip.Rate), end = Math.Max(first + 1, (int)(high * Size / SoundClip.Rate));
                double strength = 0;
                for (int k = first; k < end && k < Size / 2; k++) strength = Math.Max(strength, part[k].Magnitude);
                // A tone of full volume has the strength Size / 4, which is 0 dB. The tiny number avoids the logarithm of 0.
                double decibels = 20 * Math.Log10(strength * 4 / Size + 1e-9);
                // From -85 dB, which is black, to -10 dB.
                double brightness = Math.Clamp((decibels + 85) / 75, 0, 1);
                picture.SetPixel(x, y, SKColor.FromHsv((float)(280 - 240 * brightness), 80, (float)(100 * Math.Pow(brightness, .8))));
            }
        }
        return picture;
    }

    /// <summary>For each column of pixels, a line from the lowest to the highest sample of that time.</summary>
    private static void DrawWaveform(SKCanvas canvas, SoundClip clip, int width)
    {
        var samples = clip.Samples!;
        int channels = clip.Channels;
        using var paint = new SKPaint { Color = new SKColor(0x7F, 0xD8, 0xFF) };
        for (int x = 0; x < width; x++)
        {
            int from = (int)((long)x * clip.Frames / width) * channels, to = (int)((long)(x + 1) * clip.Frames / width) * channels;
            short low = 0, high = 0;
            for (int i = from; i < to; i++) (low, high) = (Math.Min(low, samples[i]), Math.Max(high, samples[i]));
            float middle = Height - WaveformHeight / 2f;
            // Half a pixel more at both ends, so that silence is a line, too.
            canvas.DrawLine(x, middle - high / 32768f * WaveformHeight / 2 - .5f, x, middle - low / 32768f * WaveformHeight / 2 + .5f, paint);
        }
    }

    private static void WriteWavFile(SoundClip clip, string path)
    {
        const int BytesPerSample = 2, HeaderBytes = 36, FormatBytes = 16;
        const short Uncompressed = 1;
        using var file = new BinaryWriter(File.Create(path));
        int bytes = clip.Samples!.Length * BytesPerSample;
        file.Write("RIFF"u8);
        file.Write(HeaderBytes + bytes); // what follows
        file.Write("WAVEfmt "u8);
        file.Write(FormatBytes);
        file.Write(Uncompressed);
        file.Write((short)clip.Channels);
        file.Write(SoundClip.Rate);
        file.Write(SoundClip.Rate * clip.Channels * BytesPerSample);
        file.Write((short)(clip.Channels * BytesPerSample));
        file.Write((short)(BytesPerSample * 8));
        file.Write("data"u8);
        file.Write(bytes);
        file.Write(System.Runtime.InteropServices.MemoryMarshal.AsBytes(clip.Samples.AsSpan()));
    }
}
