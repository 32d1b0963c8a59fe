/*
 * Checks how SKAdConversionValueAdapter turns the variables of an experiment into a conversion
 * value or a configuration. Each case writes the variables as name=value pairs, which the
 * Experiments fake hands back for each experiment the adapter asks about. The culture and the
 * device info are set in the constructor and put back in Dispose, because both outlive a single
 * test.
 */
using System.Globalization;
using Quarro.Core.Platform;
using Quarro.Metrics.UserAcquisition.Varo.Vessel;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Varo;
using Status = Quarro.Metrics.UserAcquisition.SKAdConversionValueAdapterBase.ConversionRequestResult;

namespace Quarro.Services.Tests.Metrics;

public sealed class ConversionValueTests : EngineTest
{
    readonly CultureInfo culture = CultureInfo.CurrentCulture;
    readonly Experiments experiments = new();

    public ConversionValueTests()
    {
        // With this culture a parse that forgets the invariant culture reads "0.5" as 5, because
        // the dot separates groups of digits in German. An OS version formatted the same way would
        // be sent as "14,00".
        CultureInfo.CurrentCulture = new("de-DE");   // writes 0,5
        DeviceInfo.InitializeWithCustomImplementation(new Phone());
    }

    public override void Dispose()
    {
        CultureInfo.CurrentCulture = culture;
        DeviceInfo.Reset();
        base.Dispose();
    }

    /// <summary>
    /// A value of -1 goes with every status but Success. The last case leaves the dictionary
    /// without entries, so neither conversion_value nor code is found and the result is OtherError.
    /// </summary>
    [Theory]
    [InlineData("conversion_value=17", Status.Success, 17)]
    [InlineData("conversion_value=abc", Status.NotAvailable, -1)]
    [InlineData("code=INTERNAL_ERROR", Status.InternalError, -1)]
    [InlineData("code=CONDITION_EVALUATION_ERROR_FROM_SEGMENTS_SERVICE", Status.ServiceError, -1)]
    [InlineData("code=x", Status.OtherError, -1)]
    [InlineData("", Status.OtherError, -1)]
    public void The_conversion_value_is_read_from_the_variables_of_an_experiment(string variables, Status status, int value)
    {
        experiments.Answer(variables);
        var result = Await(new SKAdConversionValueAdapter(experiments).GetConversionValueAsync())!;
        // The phone runs 14.2, but only the major version is sent, with two decimals and a dot.
        Assert.Equal((status, value, "14.00"), (result.Status, result.ConversionValue, experiments.AskedFor));
    }

    /// <summary>
    /// One bad value voids the whole configuration: "yes" is no boolean, so the valid 0.5 beside it
    /// is lost too. NaN does parse as a double but cannot become a TimeSpan.
    /// </summary>
    [Theory]
    [InlineData("max_cv_update_time_sec=0.5 use_quarro_cv=true reserved_error_value=3", 0.5)]
    [InlineData("max_cv_update_time_sec=0.5 use_quarro_cv=yes", null)]
    [InlineData("max_cv_update_time_sec=NaN", null)]
    public void A_configuration_with_an_invalid_value_is_read_as_null(string variables, double? seconds)
    {
        experiments.Answer(variables);
        Assert.Equal(seconds, Await(new SKAdConversionValueAdapter(experiments).GetConfigurationAsync())?.MaxCvUpdateTimeSec.TotalSeconds);
    }

    sealed class Phone : DeviceInfoBase
    {
        public override string DeviceUniqueIdentifier => "phone";
        public override Version OperatingSystemVersion => new(14, 2);
    }

    sealed class Experiments : VaroServiceBase
    {
        Dictionary<string, string> variables = [];

        public string? AskedFor { get; private set; }

        /// <summary>
        /// Names must be unique and each pair needs its "=", otherwise this throws.
        /// </summary>
        public void Answer(string pairs) =>
            variables = pairs.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(static pair => pair.Split('=')).ToDictionary(static pair => pair[0], static pair => pair[1]);

        public override Task<AssignmentsResult> Assignments(
            IEnumerable<string> experiments, Dictionary<string, string>? attributes, Qid? user, VaroEnvironment environment, bool includeGamewideExperiments, string? clientIp)
        {
            AskedFor = attributes!["request.client.os_major_version"];
            return Task.FromResult(new AssignmentsResult(experiments.ToDictionary(static name => name, name => new VaroAssignmentResult(name, "a", variables, null))));
        }

        /// <summary>
        /// Forwards to the longer overload, so AskedFor is set whichever one the adapter calls.
        /// </summary>
        public override Task<AssignmentsResult> Assignments(IEnumerable<string> experiments, Dictionary<string, string>? attributes, Qid? user = null, string? clientIp = null) =>
            Assignments(experiments, attributes, user, VaroEnvironment.Production, true, clientIp);

        public override Task<LogEventsResult> LogEvents(IEnumerable<VaroEvent> events, Qid? user = null, string? clientIp = null) => throw new NotSupportedException();
        public override Task<LogEventsResult> LogEvents(IEnumerable<VaroEvent> events, Qid? user, VaroEnvironment environment, string? clientIp) => throw new NotSupportedException();
    }
}
