/*
 * Checks the static DeviceInfo facade: which values it keeps, how it replaces bad ones, and what
 * it reports on a desktop computer. The constructor puts a Fake behind the facade, and Fake notes
 * some of its reads, so a test can tell a kept value from a fresh one. The desktop test calls
 * Reset to get rid of the Fake and read the real machine. DeviceInfo and Preferences.Current are
 * static, so each test must put back what it changes.
 */
using Quarro.Core.Platform;
using Quarro.Core.Tests;
using Vessel;
using Vessel.Tests;

namespace Quarro.Services.Tests.Device;

/// <summary>
/// Classes of one xUnit collection do not run in parallel, which matters here because the tests
/// swap static state.
/// </summary>
[Collection(nameof(SceneCollection))]
public sealed class DeviceInfoTests : IDisposable
{
    readonly Fake fake = new();

    /// <summary>
    /// xUnit creates a new instance for each test case, so every case begins with a fresh Fake.
    /// </summary>
    public DeviceInfoTests() => DeviceInfo.InitializeWithCustomImplementation(fake);

    public void Dispose()
    {
        // The override is static and would otherwise decide the form factor in later tests.
        DeviceInfo.OverrideIsTablet = null;
        DeviceInfo.Reset();
    }

    [Fact]
    public void Values_that_cannot_change_are_read_once()
    {
        Assert.Equal(["candles", "candles"], [DeviceInfo.Manufacturer, DeviceInfo.Manufacturer]);
        Assert.Equal(["en", "en"], [DeviceInfo.LocaleCode, DeviceInfo.LocaleCode]);
        // A width of 0 is not kept: both first reads reach the Fake. The assignment in the middle
        // yields 640 itself, and the read after it is the first to see a positive width.
        Assert.Equal([0, 0, 640, 640], [DeviceInfo.ScreenWidth, DeviceInfo.ScreenWidth, fake.Width = 640, DeviceInfo.ScreenWidth]);
        fake.Width = 800;
        // The 640 is now kept, so the change to 800 goes unnoticed.
        Assert.Equal(640, DeviceInfo.ScreenWidth);
        // Manufacturer was asked for once, LocaleCode both times, and ScreenWidth three times out
        // of four, since the last read did not reach the Fake.
        Assert.Equal(["Manufacturer", "LocaleCode", "LocaleCode", "ScreenWidth", "ScreenWidth", "ScreenWidth"], fake.ReadProperties);
    }

    [Fact]
    public void Invalid_values_and_exceptions_are_logged_and_replaced_by_a_default()
    {
        using var log = new CapturedLog();
        fake.Width = -5;
        Assert.Equal(0, DeviceInfo.ScreenWidth);
        Assert.Equal(ClientId.Unknown, DeviceInfo.ClientId);
        Assert.Equal("Unknown", DeviceInfo.CarrierName);
        Assert.Equal("Unknown", DeviceInfo.DeviceUniqueIdentifier);
        // Unlike the strings above, a missing version stays null, but it is still logged.
        Assert.Null(DeviceInfo.OperatingSystemVersion);

        // The messages name the type of the implementation, and they come in the order of the
        // reads above.
        var provider = typeof(Fake).FullName;
        Assert.Equal(
        [
            provider + ".ScreenWidth returned negative value.",
            provider + ".ClientId returned no value.",
            provider + ".CarrierName failed.",
            provider + ".DeviceUniqueIdentifier returned null or empty value.",
            provider + ".OperatingSystemVersion returned null.",
        ], log.Messages);
    }

    [Fact]
    public void A_device_has_an_id_even_if_it_cannot_be_saved()
    {
        using var log = new CapturedLog();
        var preferences = Preferences.Current;
        Preferences.Current = new(Path.Combine(Environment.ProcessPath!, "preferences.json"), static _ => { });   // cannot be written, since the program is no folder
        try { Assert.True(Guid.TryParse(new DeviceInfoVesselEditor().DeviceUniqueIdentifier, out _)); }
        finally { Preferences.Current = preferences; }
        Assert.StartsWith("Caught exception", Assert.Single(log.Messages));
    }

    [Theory]
    [InlineData(null, FormFactor.Phone, ClientId.AndroidPhone)]
    [InlineData(true, FormFactor.Tablet, ClientId.AndroidTablet)]
    [InlineData(false, FormFactor.Phone, ClientId.AndroidPhone)]
    public void A_desktop_computer_is_reported_as_an_Android_device(bool? isTablet, FormFactor formFactor, ClientId clientId)
    {
        var preferences = Preferences.Current;
        Preferences.Current = new();
        try
        {
            // Drops the Fake from the constructor, whose ClientId would give Unknown.
            DeviceInfo.Reset();
            DeviceInfo.OverrideIsTablet = isTablet;
            Assert.Equal((formFactor, clientId, Platform.Android), (DeviceInfo.FormFactor, DeviceInfo.ClientId, DeviceInfo.Platform));
            Assert.Equal(("Unknown", TriState.False), (DeviceInfo.GoogleAdvertisingId, DeviceInfo.IsAdTrackingEnabled));
            Assert.Equal(TimeZoneInfo.Local.Id, DeviceInfo.TimeZone);
            Assert.True(DeviceInfo.DeviceMemoryMB > 0);

            var id = DeviceInfo.DeviceUniqueIdentifier;
            // Reset makes DeviceInfo ask again while the same Preferences.Current stays in place,
            // so an equal id shows that it is not made up anew for each read.
            DeviceInfo.Reset();
            Assert.Equal(id, DeviceInfo.DeviceUniqueIdentifier);
        }
        finally { Preferences.Current = preferences; }
    }

    sealed class Fake : DeviceInfoBase
    {
        /// <summary>
        /// Names of the properties read through Answer, in order and with repeats. The other
        /// overrides leave no trace here.
        /// </summary>
        public List<string> ReadProperties { get; } = [];
        public int Width { get; set; }

        public override string? DeviceUniqueIdentifier => "";
        public override string? Manufacturer => Answer("candles", nameof(Manufacturer));
        public override string? LocaleCode => Answer("en", nameof(LocaleCode));
        public override int ScreenWidth => Answer(Width, nameof(ScreenWidth));
        public override ClientId ClientId => ClientId.NoValue;
        public override string? CarrierName => throw new InvalidOperationException("no carrier");

        T Answer<T>(T value, string name)
        {
            ReadProperties.Add(name);
            return value;
        }
    }
}
