using SkiaSharp;
using Toybox.Content.Sounds;
using Toybox.Engine;
using Toybox.UiKit.Drawing;

namespace Toybox.Studio;

/// <summary>
/// Lists sounds with their measured values. With --out, it also writes them as WAV files and as pictures: time from left to right, pitch
/// from bottom to top, and the waveform below.
/// </summary>
internal static class Sounds
{
    private const int Width = 620, Height = 190, Wave = 46, Name = 20;

    public static int Run(string[] words)
    {
        string? folder = null, wanted = null;
        for (int i = 0; i < words.Length; i++)
            if (words[i] == "--out" && i + 1 < words.Length) folder = words[++i];
            else wanted = words[i];
        var clips = SoundCatalog.All().Where(clip => wanted == null || clip.Name.Contains(wanted, StringComparison.OrdinalIgnoreCase)).ToArray();
        Parallel.ForEach(clips, clip => clip.Render());
        foreach (var clip in clips) Console.WriteLine(SoundCheck.Describe(clip));
        using var host = new HeadlessHost();
        using var entered = host.Enter();
        if (folder != null) Write(clips, Directory.CreateDirectory(folder).FullName);
        return clips.Length == 0 ? 1 : 0;
    }

    /// <summary>The time until the loading screen's music can be played, with nothing loaded before.</summary>
    internal static double FirstMusic() => Bench.Time(() => SoundCatalog.All().First(clip => clip.Name == "login_bgm").Render());

    private static void Write(SoundClip[] clips, string folder)
    {
        foreach (var clip in clips) WriteWave(clip, Path.Combine(folder, clip.Name + ".wav"));
        foreach (var (sheet, page) in clips.Chunk(36).Select((sheet, page) => (sheet, page)))
        {
            int columns = sheet.Length > 12 ? 4 : sheet.Length > 4 ? 2 : 1, rows = (sheet.Length + columns - 1) / columns;
            int width = columns == 4 ? Width / 2 : columns == 1 ? Width * 2 : Width;
            using var bitmap = new SKBitmap(columns * (width + 8), rows * (Height + 8));
            using var canvas = new SKCanvas(bitmap);
            canvas.Clear(new SKColor(0x20, 0x1C, 0x2A));
            for (int i = 0; i < sheet.Length; i++)
            {
                canvas.Save();
                canvas.Translate(i % columns * (width + 8), i / columns * (Height + 8));
                Draw(canvas, sheet[i], width);
                canvas.Restore();
            }
            using var file = File.Create(Path.Combine(folder, $"sheet-{page + 1}.png"));
            bitmap.Encode(file, SKEncodedImageFormat.Png, 90);
        }
        Console.WriteLine("Written to " + folder);
    }

    private static void Draw(SKCanvas canvas, SoundClip clip, int width)
    {
        var samples = clip.Samples!;
        int height = Height - Wave - Name, channels = clip.Channels;
        TextBlock.Make($"{clip.Name}  {clip.Length:0.00} s", new TextStyle { Size = 15, Color = SKColors.White }).Draw(canvas, 4, 0);

        const int Size = 4096;
        using var picture = new SKBitmap(width, height);
        var window = new FftSharp.Windows.Hanning().Create(Size);
        for (int x = 0; x < width; x++)
        {
            var part = new System.Numerics.Complex[Size];
            int from = (int)((x + .5) / width * clip.Frames) - Size / 2;
            for (int i = 0; i < Size; i++)
                if (from + i >= 0 && from + i < clip.Frames) part[i] = samples[(from + i) * channels] / 32768.0 * window[i];
            FftSharp.FFT.Forward(part);
            for (int y = 0; y < height; y++)
            {
                // Eight octaves from 55 Hz.
                double low = 55 * Math.Pow(2, 8.0 * (height - 1 - y) / height), high = 55 * Math.Pow(2, 8.0 * (height - y) / height);
                int a = (int)(low * Size / SoundClip.Rate), b = Math.Max(a + 1, (int)(high * Size / SoundClip.Rate));
                double power = 0;
                for (int k = a; k < b && k < Size / 2; k++) power = Math.Max(power, part[k].Magnitude);
                double light = Math.Clamp((20 * Math.Log10(power * 4 / Size + 1e-9) + 85) / 75, 0, 1);
                picture.SetPixel(x, y, SKColor.FromHsv((float)(280 - 240 * light), 80, (float)(100 * Math.Pow(light, .8))));
            }
        }
        canvas.DrawBitmap(picture, 0, Name, SKSamplingOptions.Default);

        using var line = new SKPaint { Color = new SKColor(0x7F, 0xD8, 0xFF) };
        for (int x = 0; x < width; x++)
        {
            int from = (int)((long)x * clip.Frames / width) * channels, to = (int)((long)(x + 1) * clip.Frames / width) * channels;
            short low = 0, high = 0;
            for (int i = from; i < to; i++) (low, high) = (Math.Min(low, samples[i]), Math.Max(high, samples[i]));
            float middle = Height - Wave / 2f;
            canvas.DrawLine(x, middle - high / 32768f * Wave / 2 - .5f, x, middle - low / 32768f * Wave / 2 + .5f, line);
        }
    }

    private static void WriteWave(SoundClip clip, string path)
    {
        using var file = new BinaryWriter(File.Create(path));
        int bytes = clip.Samples!.Length * 2;
        file.Write("RIFF"u8);
        file.Write(36 + bytes);
        file.Write("WAVEfmt "u8);
        file.Write(16);
        file.Write((short)1);
        file.Write((short)clip.Channels);
        file.Write(SoundClip.Rate);
        file.Write(SoundClip.Rate * clip.Channels * 2);
        file.Write((short)(clip.Channels * 2));
        file.Write((short)16);
        file.Write("data"u8);
        file.Write(bytes);
        file.Write(System.Runtime.InteropServices.MemoryMarshal.AsBytes(clip.Samples.AsSpan()));
    }
}
