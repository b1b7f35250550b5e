using System.Net;

namespace Morvane.World;

/// <summary>Renders the HTML that all web pages of the server share.</summary>
internal static class PageRenderer
{
    /// <param name="title">Title as plain text.</param>
    /// <param name="html">Content of the page. Inserted without escaping.</param>
    public static string RenderPage(string language, string title, string html) => $$"""
        <!doctype html>
        <html lang="{{EncodeHtml(language)}}">
        <meta charset="utf-8">
        <meta name="viewport" content="width=device-width">
        <title>{{EncodeHtml(title)}} · Morvane</title>
        <style>
        html { min-height: 100%; background: linear-gradient(#a9dcf0, #e9f6ee 60%, #bfe3c0) fixed }
        body { max-width: 34em; margin: 8vh auto; padding: 0 1em; color: #473a63; font: 1.1em/1.6 Roboto, "Segoe UI", "Noto Sans", sans-serif }
        main { padding: 1.6em 2em 1.2em; background: #fffaf0; border-radius: 1.6em; box-shadow: 0 .5em 0 #c08a50 }
        header { text-align: center; font-size: .9em; letter-spacing: .3em; font-weight: 900; color: #6b4fb0; margin-bottom: 1em }
        h1 { margin: 0 0 .4em; font-size: 1.7em; line-height: 1.2 }
        h1, p, li { overflow-wrap: anywhere }
        table { border-spacing: 0 .3em } th, td { vertical-align: top } td { overflow-wrap: anywhere; white-space: pre-line }
        th { text-align: start; padding-right: 1.5em; font-weight: 500; opacity: .75; min-width: 11em }
        @media (max-width: 34em) {
          main { padding: 1.4em 1.2em 1em }
          h1 { font-size: 1.35em }
          th, td { display: block }
        }
        button { font: inherit; font-weight: 700; color: #fff; background: #d9534a; border: 0; border-radius: 2em; padding: .6em 1.6em; cursor: pointer }
        </style>
        <header>MORVANE</header>
        <main><h1>{{EncodeHtml(title)}}</h1>
        {{html}}</main>
        </html>
        """;

    public static string RenderParagraph(string text) => text.Length == 0 ? "" : $"<p>{EncodeHtml(text)}</p>\n";
    public static string EncodeHtml(string text) => WebUtility.HtmlEncode(text);
}
