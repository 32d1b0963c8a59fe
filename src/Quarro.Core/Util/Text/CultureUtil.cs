using System.Globalization;

namespace Quarro.Core.Util;

public static class CultureUtil
{
    /// <summary>The conventions of a language such as "en-US". Fails for one that the machine does not know.</summary>
    public static CultureInfo GetCultureInfo(string languageCode) => CultureInfo.GetCultureInfo(languageCode, predefinedOnly: true);
}
