// The app's own page as browsers get it, from the desktop program and from a service alike. Whatever a document, a reply
// or another server manages to put into it: only the scripts that were built run there.
import { createHash } from 'node:crypto';
import { RUNNING_PAGE_PATH } from '#shared/shell/running-page.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';

/** People's files lie below other paths of the same host. */
const BUILT_SCRIPTS = ['assets/', 'static/', 'sw.js'];

/**
 * Answers for a place inside the app. `built` gives its index page, whole; `scriptsFrom` names whose scripts a service has
 * set up for it besides, such as a sign-in's, and `shownIn` which pages may have it in a frame.
 */
export async function appPage(
  request: Request,
  built: () => Promise<Response>,
  scriptsFrom: readonly string[] = [],
  shownIn = "'self'",
): Promise<Response> {
  const { host, pathname } = new URL(request.url);
  if (pathname === RUNNING_PAGE_PATH) return runningPage();
  const answer = await built();
  if (!answer.ok) return answer;
  const html = await answer.text();
  const headers = new Headers(answer.headers);
  // A browser that asked whether its copy still holds would go on with the old policy.
  for (const name of ['ETag', 'Accept-Ranges', 'Content-Length']) headers.delete(name);
  headers.set('Content-Security-Policy', policyFor(html, host, scriptsFrom, shownIn));
  return new Response(html, { headers });
}

/** Tells the start page where the frame of its page can begin. */
export async function withFrameAhead(page: Response, frame: string | null): Promise<Response> {
  if (!page.ok || !frame) return page;
  const told = `<meta name="lx-frame" content="${escapeHtml(frame)}">`;
  return new Response(
    (await page.text()).replace('<head>', () => `<head>${told}`),
    page,
  );
}

/**
 * It says nothing about pictures, films, frames and bases: pages that are shown without their scripts stand under it, too.
 * WebAssembly opens private copies.
 */
function policyFor(html: string, host: string, scriptsFrom: readonly string[], shownIn: string): string {
  const built = BUILT_SCRIPTS.map((path) => `${host}/${path}`);
  const scripts = [...built, ...hashesOf(html), "'wasm-unsafe-eval'", ...scriptsFrom];
  // Documents share the site with the app: one that could frame it would lay its own words over a button that sends a file.
  return `script-src ${scripts.join(' ')}; object-src 'none'; frame-ancestors ${shownIn}`;
}

/** Of the scripts that stand in the page itself. */
function hashesOf(html: string): string[] {
  const inline = html.matchAll(/<script\b(?![^>]*\ssrc\b)[^>]*>(.*?)<\/script\s*>/gis);
  return Array.from(inline, ([, code]) => {
    const read = code!.replace(/\r\n?/g, '\n');
    return `'sha256-${createHash('sha256').update(read).digest('base64')}'`;
  });
}

/** Each frame says by its own `sandbox` how much less it may. */
function runningPage(): Response {
  const takeIn = `addEventListener('message', ({ source, data }) => {
  if (source !== parent) return;
  document.open();
  document.write(data);
  document.close();
});`;
  return new Response(`<!doctype html><meta charset="utf-8"><script>${takeIn}</script>`, {
    headers: {
      'Content-Type': 'text/html; charset=utf-8',
      'Cache-Control': 'max-age=3600',
      'Referrer-Policy': 'no-referrer',
      'Content-Security-Policy': 'sandbox allow-scripts allow-popups allow-popups-to-escape-sandbox',
    },
  });
}
