// The service's own few pages: a heading, and a list of links or a few words.
import { escapeHtml } from '#shared/text/escape-html.ts';

/**
 * Takes plain text, not HTML: the words, addresses and labels are escaped here, the title in
 * `servicePage`.
 */
export function choicePage(title: string, text: string, choices: { href: string; label: string }[]): Response {
  // The link has to stay the only element in its `li`, because the style `li > a:only-child` is
  // what draws it as a box.
  const links = choices.map(
    ({ href, label }) => `<li><a href="${escapeHtml(href)}">${escapeHtml(label)}</a></li>`,
  );
  return servicePage(title, `<p>${escapeHtml(text)}</p><ul>${links.join('')}</ul>`);
}

/** `body` is HTML. */
export function servicePage(title: string, body: string): Response {
  // `body` goes in as it is, so whoever builds it escapes the values in it first, as `choicePage`
  // does.
  const html = `<!doctype html><html lang="en"><meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)}</title>
<style>
:root { color-scheme: light dark; font: 15px/1.5 system-ui, sans-serif }
body { max-width: 32rem; margin: 12vh auto; padding: 0 1rem; overflow-wrap: anywhere }
h1 { font-size: 1.25rem }
h2 { margin-top: 2rem; font-size: 1rem }
ul { padding: 0; list-style: none; display: grid; gap: 8px }
li > a:only-child, .message { display: block; padding: 12px 16px; border: 1px solid light-dark(#d8d4cc, #45423d);
  border-radius: 8px }
li > a:only-child { color: inherit; text-decoration: none }
li > a:hover, li > a:focus-visible { border-color: currentColor }
.message p { margin: 0 }
b { font: 600 1.25rem ui-monospace, monospace; letter-spacing: .1em }
</style>
<h1>${escapeHtml(title)}</h1>${body}`;
  // `askedFirst` takes these headers over into its own 403, so a change here reaches that answer
  // too.
  return new Response(html, {
    headers: { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store' },
  });
}
