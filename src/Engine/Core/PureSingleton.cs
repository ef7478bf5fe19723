namespace Toybox.Engine;

/// <summary>Base of services that have one instance for each game.</summary>
public abstract class PureSingleton<T> where T : class, new()
{
    public static T instance => GameContext.Current.Get<T>();
}
