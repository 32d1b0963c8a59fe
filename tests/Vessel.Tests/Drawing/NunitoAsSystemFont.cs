using Vessel.Drawing;

namespace Vessel.Tests.Drawing;

/// <summary>
/// Until it is disposed, texts are set in Fraunces, which has no Cyrillic letters, and Nunito, which has them, is the only font that the system has.
/// </summary>
sealed class NunitoAsSystemFont : IDisposable
{
    readonly (Font?, string[]) before = (Font.Standard, SystemFonts.Folders);

    public NunitoAsSystemFont()
    {
        Font.Standard = Content.Font("Fonts/Fraunces");
        Font.UsesSystem = true;
        SystemFonts.Folders = [Path.Combine(AppContext.BaseDirectory, "content", "Fonts", "Nunito")];
    }

    public void Dispose() => (Font.Standard, Font.UsesSystem, SystemFonts.Folders) = (before.Item1, false, before.Item2);
}
