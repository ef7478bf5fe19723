using System.Runtime.CompilerServices;

namespace Toybox.Engine;

/// <summary>Runs foreign callbacks so that a failing one is logged with its origin and stops nothing else.</summary>
public static class Guard
{
    public static bool Run(string origin, Action action)
    {
        try
        {
            action();
            return true;
        }
        catch (Exception e)
        {
            Log.Error(e, origin);
            return false;
        }
    }

    public static bool Run<T>(string origin, Action<T> action, T argument)
    {
        try
        {
            action(argument);
            return true;
        }
        catch (Exception e)
        {
            Log.Error(e, origin);
            return false;
        }
    }

    public static string NameOf(Delegate callback) =>
        $"{callback.Method.DeclaringType?.Name}.{callback.Method.Name}";

    /// <summary>Lets a task run on by itself. Its failure is logged with the place that started it.</summary>
    public static void Forget(this Task task,
        [CallerArgumentExpression(nameof(task))] string what = "",
        [CallerFilePath] string file = "", [CallerLineNumber] int line = 0) =>
        _ = Watch(task, what, file, line);

    // An async void method would keep a test runner waiting until the task is done.
    private static async Task Watch(Task task, string what, string file, int line)
    {
        try
        {
            await task;
        }
        catch (OperationCanceledException)
        {
        }
        catch (Exception e)
        {
            Log.Error(e, $"{what} ({Path.GetFileName(file)}:{line})");
        }
    }
}
