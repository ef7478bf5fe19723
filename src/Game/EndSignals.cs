using System.Runtime.InteropServices;

namespace Toybox.Game;

/// <summary>
/// Ctrl+C, SIGTERM and a closed terminal end the program in order, so that its world is complete in one file. It must be disposed after the
/// world: a second signal must not kill the program while it stores everything.
/// </summary>
public sealed class EndSignals : IDisposable
{
    private readonly TaskCompletionSource stored = new();
    private readonly PosixSignalRegistration[] signals;

    /// <param name="end">Called on any thread, for each signal.</param>
    public EndSignals(Action end)
    {
        PosixSignal[] all = [PosixSignal.SIGINT, PosixSignal.SIGTERM, PosixSignal.SIGHUP];
        signals = Array.ConvertAll(all, signal => PosixSignalRegistration.Create(signal, End));

        void End(PosixSignalContext signal)
        {
            signal.Cancel = true;
            // On another thread, because this one may have to wait for all that follows.
            Task.Run(end);
            // When the terminal's window is closed, Windows kills the process as soon as this method returns.
            if (OperatingSystem.IsWindows()) stored.Task.Wait();
        }
    }

    public void Dispose()
    {
        stored.SetResult();
        foreach (var signal in signals) signal.Dispose();
    }
}
