using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Common;

/// <summary>The envelope of a response from the maker's services: status codes, and the data or the details of an error.</summary>
public class QuarroServiceResponse<TSuccess, TError>
{
    public int HttpCode { get; private set; }
    public int StatusCode { get; private set; }

    /// <summary>The data if <see cref="HttpCode"/> is a success, otherwise the error's data.</summary>
    public Either<TSuccess, TError>? Result { get; private set; }

    /// <summary>Reads an envelope. Returns null if there is none. A parser receives null if its member is missing.</summary>
    public static QuarroServiceResponse<TSuccess, TError>? Parse(JsonReader reader, Func<JsonReader?, TSuccess> parseData, Func<JsonReader?, TError> parseErrorData)
    {
        if (!reader.ReadObjectStart()) return null;

        var response = new QuarroServiceResponse<TSuccess, TError>();
        JsonReader? data = null, errorData = null;
        while (reader.ReadKey() is { } key)
        {
            switch (key.ToString())
            {
                case "success":
                    reader.IgnoreObject();
                    break;
                case "http_code":
                    response.HttpCode = reader.ReadInt() ?? 0;
                    break;
                case "status_code":
                    response.StatusCode = reader.ReadInt() ?? 0;
                    break;
                case "data":
                    data = new(reader);
                    reader.IgnoreObject();
                    break;
                case "error_data":
                    errorData = new(reader);
                    reader.IgnoreObject();
                    break;
                case var name:
                    reader.Drop(name, Log<ServiceUtilsLog>.Instance, "QuarroServiceResponse");
                    break;
            }
        }
        response.Result = response.HttpCode is >= 200 and <= 299 ? new(parseData(data)) : new(parseErrorData(errorData));
        return response;
    }
}
