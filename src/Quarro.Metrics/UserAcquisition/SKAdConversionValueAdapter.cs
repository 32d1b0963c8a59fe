/*
 * Asks the experiment service for the settings of the conversion value and for the value itself.
 * Each of the two public methods reads the system version, sends it through Ask with the name of
 * one experiment, and has the answer translated by ReadConfiguration or ReadValue. An answer that
 * cannot be used gives null for the configuration, but for the value a result whose status is not
 * Success. The adapter keeps no state between calls except the service.
 */
using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Varo;

namespace Quarro.Metrics.UserAcquisition
{
    /// <summary>Provides the conversion value of a player, a number that shows Apple's ad network what the player has done so far. Only used on iOS.</summary>
    public abstract class SKAdConversionValueAdapterBase
    {
        public enum ConversionRequestResult { Success, NotAvailable, ServiceError, InternalError, OtherError }

        /// <summary>Returns the configuration, or null if it is not available.</summary>
        public abstract Task<ConversionConfiguration?> GetConfigurationAsync();

        /// <summary>Returns the value, or null if it is not available.</summary>
        public abstract Task<ConversionResult?> GetConversionValueAsync();

        /// <summary>
        /// A new result says NotAvailable with the value -1, and ReadValue relies on these
        /// defaults. The value counts only if Status is Success.
        /// </summary>
        public sealed class ConversionResult
        {
            public ConversionRequestResult Status { get; set; } = ConversionRequestResult.NotAvailable;
            public int ConversionValue { get; set; } = -1;
        }

        /// <summary>
        /// Settings that the service leaves out keep the defaults of their types: false, zero time
        /// and 0.
        /// </summary>
        public sealed class ConversionConfiguration
        {
            public bool UseQuarroCv { get; set; }
            public TimeSpan MaxCvUpdateTimeSec { get; set; }
            public TimeSpan CvPollIntervalSec { get; set; }
            public int ReservedErrorValue { get; set; }
        }
    }
}

namespace Quarro.Metrics.UserAcquisition.Varo.Vessel
{
    /// <summary>Reads the configuration and the values from the experiment service.</summary>
    public sealed class SKAdConversionValueAdapter : SKAdConversionValueAdapterBase
    {
        const int MAX_ERROR_MSG_LENGTH = 600;
        const string requestConfiguration = "all_games_ios_cv_initialize";
        const string requestConversionValue = "all_games_ios_cv_poll";
        const string MAX_CV_UPDATE_TIME_SEC = "max_cv_update_time_sec";
        const string USE_QUARRO_CV = "use_quarro_cv";
        const string CV_POLL_INTERVAL_SEC = "cv_poll_interval_sec";
        const string RESERVED_ERROR_VALUE = "reserved_error_value";
        const string CONVERSION_VALUE = "conversion_value";
        const string ERROR_CODE = "code";

        static readonly Dictionary<string, ConversionRequestResult> codes = new()
        {
            ["CONDITION_EVALUATION_ERROR_FROM_SEGMENTS_SERVICE"] = ConversionRequestResult.ServiceError,
            ["INTERNAL_ERROR"] = ConversionRequestResult.InternalError,
        };

        /// <summary>
        /// Stays null if the constructor's check fails. Ask then returns null, which both read
        /// methods treat as a missing answer.
        /// </summary>
        readonly VaroServiceBase? varoService;

        public SKAdConversionValueAdapter(VaroServiceBase? varoService)
        {
            if (Preconditions.NotNull(varoService, "varoService")) this.varoService = varoService;
        }

        public override async Task<ConversionConfiguration?> GetConfigurationAsync()
        {
            // Without a system version the request cannot be made, so the service is not asked at
            // all.
            if (SystemVersion() is not { } version) return null;
            Trace("SKAdConversionValueAdapter GetConfigurationAsync");
            return ReadConfiguration(await Ask(requestConfiguration, version));
        }

        public override async Task<ConversionResult?> GetConversionValueAsync()
        {
            Trace("SKAdConversionValueAdapter GetConversionValueAsync");
            // Null comes back only if the system version is unknown. ReadValue turns everything
            // else, even a missing answer, into a result with a status.
            return SystemVersion() is { } version ? ReadValue(await Ask(requestConversionValue, version)) : null;
        }

        static Version? SystemVersion()
        {
            var version = DeviceInfo.OperatingSystemVersion;
            if (version is null) Error("Invalid iOS version");
            return version;
        }

        /// <summary>
        /// Sends only the major version, with two decimals: 17.4 becomes "17.00". The invariant
        /// culture keeps the decimal point on devices whose language writes a comma.
        /// </summary>
        async Task<AssignmentsResult?> Ask(string experiment, Version version) => varoService is null ? null : await varoService.Assignments(
            [experiment], new() { ["request.client.os_major_version"] = version.Major.ToString("F2", CultureInfo.InvariantCulture) }, null,
            VaroEnvironment.Production, false, null);

        /// <summary>
        /// Checks from the outside in: the answer, its assignments, the entry of this experiment,
        /// then its variables. Each failed check logs its own message and returns null.
        /// </summary>
        static ConversionConfiguration? ReadConfiguration(AssignmentsResult? answer)
        {
            const string who = "VaroResultToConfiguration";
            if (answer is null) return Fail(who + " received null response");
            if (!answer.IsSuccessful || answer.Assignments is not { } assignments) return Fail($"{who} {Shorten(answer.ErrorInfo)}");
            if (assignments.GetValueOrDefault(requestConfiguration) is not { } entry) return Fail(who + " request unexpected null results response");
            if (!entry.IsSuccessful) return Fail($"{who}:{Shorten(entry.ErrorInfo)}");
            Trace(who + " result returned");
            if (entry.Variables is not { } variables) return Fail(who + " no values returned");

            var configuration = new ConversionConfiguration();
            // The chain stops at the first setting with unreadable text, and the half-filled
            // configuration is dropped. With "3600" as the longest time, "true" for the use and
            // "abc" as the interval, the first two are stored, the third fails, the reserved value
            // is not read, and the result is null.
            var isSound = Read(MAX_CV_UPDATE_TIME_SEC, text => TryReadSeconds(text, out var time) && Take(() => configuration.MaxCvUpdateTimeSec = time))
                && Read(USE_QUARRO_CV, text => bool.TryParse(text, out var use) && Take(() => configuration.UseQuarroCv = use))
                && Read(CV_POLL_INTERVAL_SEC, text => TryReadSeconds(text, out var time) && Take(() => configuration.CvPollIntervalSec = time))
                && Read(RESERVED_ERROR_VALUE, text => TryRead(text, out var value) && Take(() => configuration.ReservedErrorValue = value));
            return isSound ? configuration : null;

            // An absent setting passes and keeps its default; only text that is present but cannot
            // be parsed fails.
            bool Read(string name, Func<string, bool> take)
            {
                if (!variables.TryGetValue(name, out var text) || take(text)) return true;
                Trace($"{who} invalid {name}");
                return false;
            }

            // Lets an assignment stand at the end of a condition. It runs only after the parsing
            // before the && has succeeded, so no failed parse is stored.
            static bool Take(Action set)
            {
                set();
                return true;
            }

            static ConversionConfiguration? Fail(string message)
            {
                Error(message);
                return null;
            }
        }

        static ConversionResult ReadValue(AssignmentsResult? answer)
        {
            const string who = "VaroResultToConversionValue";
            if (answer is null) return Fail(who + " received null response");
            if (!answer.IsSuccessful || answer.Assignments is not { } assignments) return Fail($"{who} {Shorten(answer.ErrorInfo)}");
            // Kept apart from the null check below so that the log shows whether the experiment
            // was missing or came back empty.
            if (!assignments.TryGetValue(requestConversionValue, out var entry)) return Fail(who + " missing experiment");
            if (entry is null) return Fail(who + " unexpected null response");
            // The one failure that is passed on as NotAvailable; the others take the default of
            // Fail, OtherError.
            if (!entry.IsSuccessful) return Fail($"{who} {Shorten(entry.ErrorInfo)}", ConversionRequestResult.NotAvailable);
            Trace(who + " result returned");
            if (entry.Variables is not { } variables) return Fail(who + " no values returned");

            // A conversion value takes precedence over an error code. The text "12" gives Success
            // with 12, while "abc" gives the defaults, NotAvailable with -1.
            if (variables.TryGetValue(CONVERSION_VALUE, out var text))
                return TryRead(text, out var value) ? new() { Status = ConversionRequestResult.Success, ConversionValue = value } : new();

            Trace(who + " receives no conversion value");
            if (!variables.TryGetValue(ERROR_CODE, out var code)) return new() { Status = ConversionRequestResult.OtherError };
            Trace($"{who} receives code {code}");
            // Only the codes in the table have a status of their own; another code gives
            // OtherError, as does a missing one above.
            return new() { Status = codes.GetValueOrDefault(code, ConversionRequestResult.OtherError) };

            static ConversionResult Fail(string message, ConversionRequestResult status = ConversionRequestResult.OtherError)
            {
                Error(message);
                return new() { Status = status };
            }
        }

        static bool TryReadSeconds(string text, out TimeSpan time)
        {
            // The limit comes before the conversion because TimeSpan.FromSeconds throws on numbers
            // that do not fit. "1.5" gives one and a half seconds, "1e300" is rejected, and so is
            // NaN, for which the comparison is false. Negative numbers within the limit are
            // accepted.
            var isNumber = double.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var seconds) && Math.Abs(seconds) < TimeSpan.MaxValue.TotalSeconds;
            time = isNumber ? TimeSpan.FromSeconds(seconds) : default;
            return isNumber;
        }

        /// <summary>
        /// Accepts a sign and surrounding spaces but no decimal point: "-1" is read, "1.0" is not.
        /// </summary>
        static bool TryRead(string text, out int value) => int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out value);

        /// <summary>
        /// Limits what a long service error adds to the log: of 700 characters the first 600
        /// remain. A null error gives an empty text.
        /// </summary>
        static string Shorten(object? error) => error?.ToString() is { Length: > MAX_ERROR_MSG_LENGTH } text ? text[..MAX_ERROR_MSG_LENGTH] : error?.ToString() ?? "";

        /// <summary>
        /// Passes the message as an argument, not as the format, because service errors and codes
        /// in it may contain braces that would be taken for placeholders.
        /// </summary>
        static void Trace(string message) => Log<SKAdConversionValueAdapter>.Trace("{0}", message);

        static void Error(string message) => Log<SKAdConversionValueAdapter>.Error("{0}", message);
    }
}
