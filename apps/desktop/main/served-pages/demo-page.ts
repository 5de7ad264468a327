// The host of the teammate's demo. Nothing of the person's is there: a browser keeps it apart from the app, and what runs on
// it gets the files that were built, and no answer from anywhere else.
import { appPage } from './app-page.ts';

/** `shownIn` names whose pages may show it in a frame, and `built` gives a file of the build by its path. */
export async function demoPage(
  request: Request,
  shownIn: string,
  built: (path: string) => Promise<Response>,
): Promise<Response> {
  const { pathname } = new URL(request.url);
  const isOurs = request.method === 'GET' && !/^\/(?:api|socket\.io|teammate-files|w3)(?:\/|$)/.test(pathname);
  if (!isOurs) return new Response(null, { status: 404 });
  if (/^\/(?:assets|static)\/|\.[a-z\d]+$/i.test(pathname)) return built(pathname);
  const page = await appPage(request, () => startPage(built, new URL(request.url).origin), [], shownIn);
  // Beside the app's own policy, which it only narrows.
  page.headers.append('Content-Security-Policy', "connect-src 'self' data: blob:; form-action 'none'");
  // A busy demo can't freeze the window around it.
  page.headers.set('Origin-Agent-Cluster', '?1');
  return page;
}

/** A build from before this page was there starts from the app's own. */
async function startPage(built: (path: string) => Promise<Response>, origin: string): Promise<Response> {
  const page = await built('/demo.html');
  if (!page.ok) return built('/index.html');
  // Whoever shows a preview of the page wants to have the picture's whole address.
  const html = (await page.text()).replace(/(?<="og:image" content=")(?=\/)/, origin);
  return new Response(html, page);
}
