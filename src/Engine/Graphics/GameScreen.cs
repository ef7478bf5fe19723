namespace Toybox.Engine;

/// <summary>The size of the game's canvas. All "screen pixels" are pixels of this canvas, whatever the window's size.</summary>
public sealed class GameScreen
{
    public static GameScreen Current => GameContext.Current.Get<GameScreen>();

    public float Width { get; private set; } = 720;
    public float Height { get; private set; } = 1280;

    public event Action? Resized;

    public void Resize(float width, float height)
    {
        if (width == Width && height == Height) return;
        (Width, Height) = (width, height);
        Resized?.Invoke();
    }
}
