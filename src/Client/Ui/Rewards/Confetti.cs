namespace Main;

/// <summary>Coloured paper that bursts from the centre whenever this element appears on the stage, and then falls down.</summary>
public partial class Confetti
{
    private const int Count = 50, Colors = 5;
    private const float Seconds = 2, BurstSeconds = .5f, FadeSeconds = .4f;

    /// <param name="Thrown">How far the burst throws the piece, in pixels.</param>
    /// <param name="Fall">How far it has fallen at the end, in pixels.</param>
    /// <param name="Spin">Degrees per second.</param>
    /// <param name="Flutter">The speed at which it seems to turn over and sways from side to side.</param>
    private readonly record struct Piece(UiFrame Paper, Vector2 Thrown, float Fall, float Spin, float Flutter);

    private readonly List<Piece> pieces = [];
    private Tween? flight;

    public override void onStart()
    {
        // With a fixed seed, the confetti looks the same every time.
        var dice = new Dice(1);
        for (int i = 0; i < Count; i++)
        {
            var paper = new UiFrame { Style = $"confetti.{i % Colors + 1}", Size = new(22, 12), pivot = new(.5f, .5f), visible = false };
            AddChild(paper);
            Vector2 thrown = new(dice.Range(-350, 350), dice.Range(-380, 40));
            pieces.Add(new(paper, thrown, Fall: dice.Range(380, 760), Spin: dice.Range(-400, 400), Flutter: dice.Range(7, 14)));
        }
        EnteredStage.Add(Throw);
        LeftStage.Add(() => flight?.Kill());
    }

    private void Throw() => flight = Tween.Run(0, Seconds, Seconds, ShowAt).With(Ease.Linear).Unscaled();

    private void ShowAt(float time)
    {
        Vector2 origin = new(width / 2, height / 2 - 150);
        float burst = (float)Eases.At(Ease.QuadOut, Math.Min(1, time / BurstSeconds));
        float fallShare = MathF.Pow(time / Seconds, 2);
        // The pieces shrink to nothing at the end.
        float size = Math.Min(1, (Seconds - time) / FadeSeconds);
        foreach (var (paper, thrown, fall, spin, flutter) in pieces)
        {
            paper.visible = time < Seconds;
            paper.Position = origin + thrown * burst + new Vector2(14 * MathF.Sin(time * flutter / 2), fall * fallShare);
            // The pieces are already turned differently at the start.
            paper.Rotation = spin * (time + 1);
            paper.SetScale(size, size * (.65f + .35f * MathF.Cos(time * flutter)));
        }
    }
}
