// Serves the main window: the app from this computer, everything it asks of the API from the service, and each page
// that it opens from a host of its own.
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { CLOUD_APP_HOST, isDemoHost, isDocumentHost, localFamilyOf } from '#shared/shell/local-hosts.ts';
import { WINDOW_CHANNELS } from '#shared/shell/window-channels.ts';
import type { DesktopHost } from '../../platform/host.ts';
import { ownKey } from '../../platform/user-data.ts';
import { appPage, withFrameAhead } from '../served-pages/app-page.ts';
import { builtFileAnswer } from '../served-pages/built-file.ts';
import { demoPage } from '../served-pages/demo-page.ts';
import { createDocumentHosts } from '../served-pages/document-hosts.ts';
import { FrameCapabilities } from '../served-pages/frame-capabilities.ts';
import { buildOf, LastingHosts } from '../served-pages/lasting-hosts.ts';
import { accountOfCredential } from '../sign-in/api-session.ts';
import type { InstalledAgent } from '../teammate-agent/install-agent.ts';
import { cloudDocuments } from './cloud-documents.ts';
import type { ServiceForwarder } from './service-forwarder.ts';

export interface MainWindowHosts {
  origin: string;
  /** At sign-out, what was opened is closed to its scripts too. */
  capabilities: FrameCapabilities;
}

export interface MainWindowNeeds {
  port: number;
  service: ServiceForwarder;
  serviceOrigin: string;
  /** The person's for the service; null before the app has said who they are, and while nobody is signed in. */
  credential: () => string | null;
  teammate?: Pick<InstalledAgent, 'answerFile'>;
}

/**
 * Registers three kinds of host on the one `cloud` partition: the app, the documents that it
 * opens, and the demos. The app's handler opens documents and the second host answers for them, so
 * both have to use the same `documents` object. The returned `capabilities` is the object that was
 * given to `documents`, not a copy, so what the caller does to it holds there too.
 */
export function serveMainWindow(host: DesktopHost, needs: MainWindowNeeds): MainWindowHosts {
  const { port, service, serviceOrigin, credential, teammate } = needs;
  const { resources, userData } = host.app;
  const origin = `http://${CLOUD_APP_HOST}:${port}`;
  const capabilities = new FrameCapabilities('lxcloud');
  const app = join(resources, 'app');
  const tokenKey = ownKey(userData, 'token-key.json').toString('hex');
  const staticFile = (request: Request) => builtFile(resources, new URL(request.url).pathname, request);
  const lasting = new LastingHosts({
    file: join(userData, 'service-page-hosts.json'),
    // The credential is read anew at each call, so the holder follows a sign-in or sign-out.
    // Without a build or a person the result is falsy; otherwise another service, person or build
    // gives another string.
    async holder() {
      const build = await buildOf(join(resources, 'static', 'iframe-preload.js'));
      const person = personOf(credential());
      return build && person && [serviceOrigin, person, build].join('\n');
    },
  });
  const source = cloudDocuments(service, staticFile);
  const documents = createDocumentHosts({ capabilities, lasting, source });

  host.serveHost(
    {
      is: (name) => name === CLOUD_APP_HOST,
      windowsOnly: true,
      partition: 'cloud',
      channels: WINDOW_CHANNELS.cloud,
      bridge: async () => ({
        script: (
          await Promise.all(['main-window', 'cloud-view', ...(teammate ? ['teammate'] : [])].map(bridge))
        ).join('\n'),
        facts: { webOrigin: origin, platform: process.platform, tokenKey },
      }),
    },
    async (request, about) => {
      const { pathname, search } = new URL(request.url);
      if (pathname.startsWith('/static/')) return staticFile(request);
      // Stands before the API and the app's own files, so a file of the teammate wins over both.
      // Without a teammate `file` is undefined and the request goes on.
      const file = await teammate?.answerFile(request);
      if (file) return file;
      if (/^\/(?:api|socket\.io)\//.test(pathname)) {
        // `documents.open` gets a function, not an answer, so the service is asked only if that
        // function is called. When `open` gives nothing, the request itself is forwarded.
        const ask = () => service.ask(pathname + search);
        return (await documents.open(request, about, ask)) ?? service.forward(request);
      }
      // Paths below `/app/` get the page even when they end like a file: `/app/Plan.html` is a
      // place in the app, while `/logo.svg` is looked up in the build.
      const isFile = /\.[a-z\d]+$/i.test(pathname) && !pathname.startsWith('/app/');
      if (isFile) return builtFile(app, pathname, request);
      return appPage(request, async () =>
        withFrameAhead(await builtFile(app, '/index.html'), await documents.frameAhead(request)),
      );
    },
  );
  host.serveHost(
    {
      is: (name) => isDocumentHost(name) && localFamilyOf(name) === 'lxcloud',
      windowsOnly: false,
      partition: 'cloud',
    },
    (request, about) => documents.answer(request, about),
  );
  host.serveHost(
    {
      is: (name) => isDemoHost(name) && localFamilyOf(name) === 'lxcloud',
      windowsOnly: false,
      partition: 'cloud',
    },
    (request) =>
      demoPage(request, origin, (path) =>
        path.startsWith('/static/') ? staticFile(request) : builtFile(app, path, request),
      ),
  );

  function bridge(name: string): Promise<string> {
    return readFile(join(resources, 'bridges', `${name}.js`), 'utf8');
  }
  return { origin, capabilities };
}

/** Whose pages are opened. A credential that names no account stands for its person, and stays unreadable. */
function personOf(credential: string | null): string | null {
  // The hash is used only when the credential names no account. It is the same for one credential,
  // but a renewed one then counts as another person. Null and an empty string come back as they
  // are.
  return (
    credential && (accountOfCredential(credential) ?? createHash('sha256').update(credential).digest('hex'))
  );
}

/**
 * Without a `request` every header reads as null, so the index page that is changed afterwards
 * doesn't depend on what the browser sent.
 */
async function builtFile(folder: string, pathname: string, request?: Request): Promise<Response> {
  const segments = pathname.slice(1).split('/');
  // The path is checked as it stands, not decoded. `/assets/a.js` passes, while `/`, `/.env` and
  // `/a%2Fb` give 404 before any file is looked for, because of an empty name, a leading dot and a
  // percent sign.
  if (segments.some((segment) => !/^[\w-][\w.-]*$/.test(segment))) return new Response(null, { status: 404 });
  const answer = await builtFileAnswer(
    folder,
    segments.join('/'),
    (name) => request?.headers.get(name) ?? null,
  );
  return answer ? new Response(answer.body, answer) : new Response(null, { status: 404 });
}
