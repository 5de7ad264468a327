// The built application and the files that pages link, so that the service can be opened in a plain browser too.
import { join } from 'node:path';
import { SERVICE_PHONE_HOST } from '#shared/shell/local-hosts.ts';
import { readCall } from '../../desktop/main/local-api/api-call.ts';
import { staticFileRoutes } from '../../desktop/main/local-api/routes/static-files.ts';
import { appPage, withFrameAhead } from '../../desktop/main/served-pages/app-page.ts';
import { builtFileAnswer } from '../../desktop/main/served-pages/built-file.ts';

type FrameAhead = (request: Request) => Promise<string | null>;

/** `built` is the folder that `npm run build` writes. */
export function appFiles(built: string) {
  const staticRoot = join(built, 'static');
  const preloadPath = join(staticRoot, 'iframe-preload.js');
  const linked = staticFileRoutes({ build: () => null, preloadPath, staticRoot })['GET /static/*']!;

  /** `frameAhead` answers where the frame of a page can begin that the window opens on. */
  return async (request: Request, frameAhead?: FrameAhead): Promise<Response> => {
    const url = new URL(request.url);
    const path = url.pathname.slice(1);
    if (path.startsWith('static/')) {
      const call = readCall({ method: 'GET', url, headers: request.headers });
      const answer = await linked(call, path.slice('static/'.length)).catch(() => null);
      return answer ? new Response(answer.body, answer) : new Response(null, { status: 404 });
    }
    // Every other address is a place inside the app, which its index page shows.
    const isFile = /^(?:assets\/|showcase\/[\w-]+\/)?[\w-][\w.-]*\.[a-z\d]+$/i.test(path);
    if (isFile) return builtFile(path, (name) => request.headers.get(name));
    if (/^l\/[\w-]+$/.test(path)) return lonePage(await builtFile('photo-link.html', () => null));
    if (path === 'w3/drive-picker.html') return lonePage(await builtFile('drive-picker.html', () => null));
    const page = async () =>
      withFrameAhead(
        await withDrive(await builtFile('index.html', () => null)),
        (await frameAhead?.(request)) ?? null,
      );
    if (url.hostname !== SERVICE_PHONE_HOST) return appPage(request, page, OTHERS_SCRIPTS);
    if (path === '') return builtFile('scripted-phone.html', () => null);
    return appPage(request, async () => inScriptedPhone(await page()), OTHERS_SCRIPTS);
  };

  async function builtFile(name: string, header: (name: string) => string | null): Promise<Response> {
    const answer = await builtFileAnswer(join(built, 'app'), name, header);
    if (!answer) return new Response('Build the app first: npm run build', { status: 404 });
    return new Response(answer.body, answer);
  }
}

/** It lies beside the app, and shows what strangers send or a Drive holds: nothing in it can run, or ask elsewhere. */
function lonePage(page: Response): Response {
  const policy = {
    'default-src': "'none'",
    'script-src': "'self' 'wasm-unsafe-eval'",
    'style-src': "'self'",
    'connect-src': "'self'",
    'img-src': 'blob:',
    'media-src': 'blob:',
    'base-uri': "'none'",
    'form-action': "'none'",
    'frame-ancestors': "'none'",
  };
  const rules = Object.entries(policy).map((rule) => rule.join(' '));
  page.headers.set('Content-Security-Policy', rules.join('; '));
  page.headers.set('Referrer-Policy', 'no-referrer');
  return page;
}

/** Says to the app that there is a Drive to choose from: the sample one. */
async function withDrive(page: Response): Promise<Response> {
  if (!page.ok) return page;
  const told = `<meta name="lx-teammate" content='{"drive":true,"sample":true}'>`;
  return new Response((await page.text()).replace('<head>', `<head>${told}`), page);
}

/** The phone's program is there before the app. */
async function inScriptedPhone(page: Response): Promise<Response> {
  if (!page.ok) return page;
  const html = (await page.text()).replace('<head>', '<head><script src="/static/scripted-phone.js"></script>');
  return new Response(html, page);
}

/** The tag that the app was built with. The pixels and Google's own sign-in, which this service has none of, would follow. */
const OTHERS_SCRIPTS = process.env.VITE_ADS_TAG_ID ? ['https://www.googletagmanager.com'] : [];
