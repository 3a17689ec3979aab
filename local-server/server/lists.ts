/** The two lists for developers: the outbox and the error reports. Programs can request them as JSON. */
import { html } from "hono/html";

const STYLE =
  "body { font: 15px/1.5 system-ui; max-width: 50em; margin: 2em auto; padding: 0 1em; color-scheme: light dark } pre { white-space: pre-wrap; overflow-wrap: anywhere }";

export interface ListEntry {
  /** Unix time in milliseconds */
  time: number;
  title: string;
  text: string;
}

/** A list as a simple page. All content is untrusted, and shown as text. */
export async function listPage(title: string, entries: ListEntry[]): Promise<Response> {
  const sections = entries.map(
    ({ time, title: heading, text }) => html`<section>
      <h2>${heading}</h2>
      <time>${new Date(time).toISOString()}</time>
      <pre>${text}</pre>
    </section>`,
  );
  const page = await html`<!doctype html>
    <html lang="en">
      <meta charset="utf-8">
      <title>${title}</title>
      <style>${STYLE}</style>
      <h1>${title}</h1>
      ${sections.length ? sections : "Nothing yet."}
    </html>`;
  return new Response(String(page), {
    headers: {
      "Content-Type": "text/html; charset=utf-8",
      "Content-Security-Policy": "default-src 'none'; style-src 'unsafe-inline'",
    },
  });
}
