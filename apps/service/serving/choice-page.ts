// The service's own few pages: a heading and a list of links.
import { escapeHtml } from '#shared/text/escape-html.ts';

export function choicePage(title: string, text: string, choices: { href: string; label: string }[]): Response {
  const links = choices.map(
    ({ href, label }) => `<li><a href="${escapeHtml(href)}">${escapeHtml(label)}</a></li>`,
  );
  const html = `<!doctype html><html lang="en"><meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)}</title>
<style>
:root { color-scheme: light dark; font: 15px/1.5 system-ui, sans-serif }
body { max-width: 24rem; margin: 18vh auto; padding: 0 1rem }
h1 { font-size: 1.25rem }
ul { padding: 0; list-style: none; display: grid; gap: 8px }
a { display: block; padding: 12px 16px; border: 1px solid light-dark(#d8d4cc, #45423d); border-radius: 8px;
  color: inherit; text-decoration: none }
a:hover, a:focus-visible { border-color: currentColor }
</style>
<h1>${escapeHtml(title)}</h1><p>${escapeHtml(text)}</p><ul>${links.join('')}</ul>`;
  return new Response(html, {
    headers: { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store' },
  });
}
