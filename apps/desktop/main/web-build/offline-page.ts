// What the main window shows when the service can't be reached: a page that needs no server of its own.
import { escapeHtml } from '#shared/text/escape-html.ts';
import { mainString } from '../words.ts';

/** Where the page's links lead. The program takes them; they are never loaded. */
export const OFFLINE_RETRY = 'lumivex://offline/retry';
/**
 * Leads to the page only when `offerLocal` is set, unlike the retry link, which is there in either
 * case.
 */
export const OFFLINE_LOCAL = 'lumivex://offline/local-workspace';

export interface OfflinePageOptions {
  brand: string;
  /** Whether the workspace on this computer can be opened instead. */
  offerLocal: boolean;
  /**
   * Picks the dictionary for the texts and also becomes the page's `lang`.
   */
  locale: string;
  /**
   * Stands in for `process.platform` when given, so the wording for another system can be had on
   * this one.
   */
  platform?: string;
}

/** A `data:` address. */
export function offlinePageUrl({ brand, offerLocal, locale, platform }: OfflinePageOptions): string {
  // The brand goes in before escaping, so a name such as "A & B" comes out as "A &amp; B" and
  // can't add markup. It is given as a function because a plain replacement string would have
  // patterns such as "$&" expanded.
  const say = (key: string) => escapeHtml(mainString(locale, key).replaceAll('{brand}', () => brand));
  // Chooses the last part of the dictionary key: on darwin the link reads
  // `localWorkspace.name.mac`, on win32 `localWorkspace.name.pc`, and on linux, which has no
  // entry, `localWorkspace.name.computer`.
  const computer = { darwin: 'mac', win32: 'pc' }[platform ?? process.platform] ?? 'computer';
  const local = `<a class="quiet" href="${OFFLINE_LOCAL}" data-testid="shell-offline-local">${LAPTOP}${say(`localWorkspace.name.${computer}`)}</a>`;
  const html = `<!doctype html>
<html lang="${escapeHtml(locale)}" dir="auto">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${escapeHtml(brand)}</title>
<style>${STYLE}</style>
<body data-testid="shell-offline">
<main>
<h1>${say('boot.unreachableTitle')}</h1>
<p>${say('boot.unreachableBody')}</p>
<nav>
<a href="${OFFLINE_RETRY}" data-testid="shell-offline-retry">${say('common.retry')}</a>
${offerLocal ? local : ''}
</nav>
</main>
</body>
</html>
`;
  // Without the encoding, the first "#" of a colour in the style would start the address's
  // fragment and cut the page off there.
  return `data:text/html;charset=utf-8,${encodeURIComponent(html)}`;
}

/**
 * Hidden from screen readers, as the link's text says enough. Its lines take the link's colour
 * through `currentColor` in the style.
 */
const LAPTOP =
  '<svg viewBox="0 0 24 24" aria-hidden="true"><rect x="4" y="5" width="16" height="11" rx="2"/><path d="M2 19h20"/></svg>';

/** The app's own colours: no stylesheet can be reached from here. */
const STYLE = `
:root { color-scheme: light dark; --paper: light-dark(#fff, #1e2221); --ink: light-dark(#1c2321, #eceae4);
  --accent: light-dark(#0c716b, #5cc9bd); --control: 32px; }
@media (pointer: coarse) { :root { --control: 44px; } }
body { margin: 0; min-height: 100vh; display: grid; place-items: center; background: light-dark(#f5f4f0, #161918);
  color: var(--ink); font: 15px/1.5 system-ui, -apple-system, "Segoe UI", Roboto, "Noto Sans", sans-serif; }
main { max-width: 420px; padding: 32px 24px; text-align: center; }
h1 { margin: 0 0 8px; font-size: 26px; font-weight: 600; line-height: 1.25; text-wrap: balance; }
p { margin: 0 0 24px; color: light-dark(#46504c, #c2c6c0); text-wrap: pretty; }
nav { display: flex; flex-wrap: wrap; gap: 8px; justify-content: center; }
a { display: inline-flex; align-items: center; gap: 8px; height: var(--control); padding: 0 16px; border-radius: 10px;
  background: var(--accent); color: light-dark(#fff, #0f2422); text-decoration: none; font-weight: 500;
  transition: background 120ms; }
a:hover { background: light-dark(#095a55, #86dbd1); }
a.quiet { background: none; color: var(--ink); }
a.quiet:hover { background: light-dark(#1c23210d, #eceae412); }
a:focus-visible { outline: 2px solid var(--accent); outline-offset: 2px; }
svg { width: 16px; height: 16px; fill: none; stroke: currentColor; stroke-width: 1.75; stroke-linecap: round; }
@media (prefers-reduced-motion: reduce) { a { transition: none; } }
`;
