/** A page that thanks people for their answers. It is made beside the page with the form. */
import { decoded } from '#shared/text/decoded.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { h, tkIcon } from '../../core/tool-kit/tool-elements.ts';
import { tr, uiDir } from '../../core/tool-kit/tool-strings.ts';
import { docLang } from '../../editing/paragraphs/document-editor.ts';

/**
 * Holds plain text, not markup: thankYouPageHtml escapes each member itself, so text that was
 * escaped beforehand would show its entities to the visitor.
 */
export interface ThankYouPage {
  lang: string;
  dir: string;
  title: string;
  heading: string;
  body: string;
}

/** The workspace path of the page in this frame; null for one that lies in no folder. */
export function framePagePath(pathname = location.pathname): string | null {
  // An address that doesn't match leaves an empty string, which ends as null below.
  const rest = /\/api\/v1\/(?:files|preview)\/(.+)$/s.exec(pathname)?.[1] ?? '';
  // Leading slashes go before the folder test, so they can't pass for a folder.
  // '/api/v1/preview/Sales/form.html' gives 'Sales/form.html', while '/api/v1/files//form.html'
  // comes down to 'form.html' and gives null.
  const path = rest.split('/').map(decoded).join('/').replace(/^\/+/, '');
  return /\.html?$/i.test(path) && path.includes('/') ? path : null;
}

/** In the language of the page, with the words of the person's own. */
export function localThankYouPageHtml(): string {
  // The key is put together here: 'Title' asks for toolDialogs.landing.pageTitle. A search for the
  // full key won't find this use.
  const words = (name: string) => tr(`toolDialogs.landing.page${name}`);
  return thankYouPageHtml({
    lang: docLang(document.body) || 'en',
    dir: getComputedStyle(document.documentElement).direction || uiDir(),
    title: words('Title'),
    heading: words('Heading'),
    body: words('Body'),
  });
}

export function thankYouPageHtml(page: ThankYouPage): string {
  // Escaping runs over whatever members the object has, so a new one is covered without a change
  // here. The template must take its values from these constants and not from page. The cast
  // brings back the member names that Object.fromEntries loses.
  const { lang, dir, title, heading, body } = Object.fromEntries(
    Object.entries(page).map(([name, text]) => [name, escapeHtml(text)]),
  ) as unknown as ThankYouPage;
  // Style and icon stand in the markup itself, so the page needs no file beside it.
  return `<!DOCTYPE html>
<html lang="${lang}" dir="${dir}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title>
<style>
* { box-sizing: border-box; margin: 0 }
body { display: grid; place-items: center; min-height: 100vh; padding: 24px; background: #f6f6f5; color: #111113; font-family: "Inter", system-ui, -apple-system, "Segoe UI", Roboto, sans-serif }
main { width: 100%; max-width: 480px; padding: 48px 40px; border-radius: 28px; background: #fff; box-shadow: 0 1px 2px rgb(17 17 19 / 5%), 0 16px 48px rgb(17 17 19 / 8%); text-align: center }
.mark { display: inline-grid; place-items: center; width: 56px; height: 56px; margin-bottom: 20px; border-radius: 50%; background: #ecf6f4; color: #0f766e }
h1 { font-size: 28px; line-height: 1.2; letter-spacing: -0.02em }
p { margin-top: 12px; font-size: 16px; line-height: 1.6; color: #45454c }
</style>
</head>
<body>
<main>
<span class="mark"><svg width="28" height="28" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2.2" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"><path d="M5 12.5l4.5 4.5L19 7.5"/></svg></span>
<h1>${heading}</h1>
<p>${body}</p>
</main>
</body>
</html>
`;
}

/** Answers the name of the new file. Nothing is written when it can't be made. */
export async function createThankYouPage({
  pagePath,
  headers = {},
  html,
}: {
  pagePath: string;
  headers?: Record<string, string>;
  html: string;
}): Promise<string> {
  const folders = pagePath.split('/');
  // Splitting gives at least one part, so pop has something to return. 'Sales/form.html' leaves
  // the folder 'Sales' and the base 'form', hence 'thank-you-form.html'. A file called just
  // '.html' falls back to 'page'.
  const base = folders.pop()!.replace(/\.html?$/i, '') || 'page';
  // fetch rejects only when no response comes, so each caller has to look at ok itself.
  const send = (address: string, body: object) =>
    fetch(address, {
      method: 'POST',
      headers: { ...headers, 'Content-Type': 'application/json' },
      credentials: 'include',
      body: JSON.stringify(body),
    });

  const created = await send('/api/v1/files', {
    folderPath: folders.join('/'),
    fileName: `thank-you-${base}.html`,
    ensureUnique: true,
  });
  if (!created.ok) throw new Error(`create ${created.status}`);
  // A JSON null becomes an empty object, so it ends in the 'no path' error and not in a TypeError.
  const { filePath } = ((await created.json()) ?? {}) as { filePath?: string };
  if (!filePath) throw new Error('create: no path');
  // The path is encoded whole, its slashes too: 'Sales/a.html' becomes the single segment
  // 'Sales%2Fa.html'. It is the path from the answer, as the name may differ from the one asked
  // for.
  const written = await send(`/api/v1/files/${encodeURIComponent(filePath)}`, { content: html });
  if (!written.ok) throw new Error(`write ${written.status}`);
  return filePath.split('/').at(-1) || filePath;
}

/** The row of a dialog that says that the page is there. */
export function doneRow(text: string): HTMLElement {
  const row = h('div', 'lp-done');
  // As a status, the row can be read out by a screen reader without taking the focus.
  row.setAttribute('role', 'status');
  row.append(tkIcon('check', 18, 2.2), h('span', '', text));
  return row;
}
