// Sends what the main window asks on to the hosted service. The app knows the service by its own origin, so the
// browser needs no leave to ask another one, and the person's credential goes along where a page can't add it.
import { UNREACHABLE_HEADER } from '#shared/shell/unreachable-service.ts';
import type { DesktopHost, Forward, RequestType } from '../../platform/host.ts';
import { withDesktopUsageHeader } from '../sign-in/usage-header.ts';

export interface ServiceForwarderOptions {
  serviceOrigin: string;
  credential: () => string | null;
  isCloudWindowShown: () => boolean;
}

export interface ServiceForwarder {
  /** Where the request goes on, sockets too. */
  forward(request: Request): Forward;
  /** Asks the service in the person's name, and gives its answer ready to hand on. */
  ask(path: string, init?: RequestInit): Promise<Response>;
}

/**
 * What the service answers stands below the app's own host. Opened by itself it would run as the app, were it not shut off
 * like this. PDFs run nothing there, and their viewer would be shut, too.
 */
function shutOff(answer: Headers): void {
  // Of several types the browser takes the last one.
  if (/^application\/pdf *(?:;[^,]*)?$/i.test(answer.get('content-type') ?? '')) return;
  answer.append('content-security-policy', 'sandbox allow-scripts');
}

/**
 * The same for what is sent on as it comes. On a document's host that is a file beside the document: opened, a drawing with
 * scripts would run as the document. Nothing of it stays there either, as the document comes back to that host.
 */
export function shutOffAnswers(host: Pick<DesktopHost, 'filterRequests'>, appOrigin: string): void {
  host.filterRequests('cloud', {
    received({ url, type, headers }) {
      const isApps = new URL(url).origin === appOrigin;
      if (isApps || OPENED.has(type)) shutOff(headers);
      if (!isApps) headers.set('cache-control', 'no-store');
    },
  });
}

const OPENED: ReadonlySet<RequestType> = new Set(['page', 'frame', 'object']);

export function createServiceForwarder(options: ServiceForwarderOptions): ServiceForwarder {
  const { serviceOrigin, credential, isCloudWindowShown } = options;

  function withPerson(sent: Headers): Headers {
    const headers = withDesktopUsageHeader(new Headers(sent), isCloudWindowShown);
    const held = credential();
    if (held && !headers.has('authorization')) headers.set('authorization', `Bearer ${held}`);
    return headers;
  }

  return {
    forward(request) {
      const { pathname, search } = new URL(request.url);
      const sent = new Headers();
      const authorization = request.headers.get('authorization');
      if (authorization) sent.set('authorization', authorization);
      const headers = withPerson(sent);
      // To the service its own page asks.
      if (request.headers.has('origin')) headers.set('origin', serviceOrigin);
      headers.set('referer', `${serviceOrigin}/`);
      return { forwardTo: serviceOrigin + pathname + search, headers };
    },

    async ask(path, init = {}) {
      try {
        const answer = await fetch(serviceOrigin + path, {
          ...init,
          headers: withPerson(new Headers(init.headers)),
        });
        const headers = new Headers(answer.headers);
        // The body comes unpacked.
        for (const name of ['content-encoding', 'content-length', 'transfer-encoding', 'set-cookie'])
          headers.delete(name);
        shutOff(headers);
        return new Response(answer.body, { status: answer.status, headers });
      } catch {
        return Response.json(
          { statusCode: 502, message: "The service can't be reached" },
          { status: 502, headers: { [UNREACHABLE_HEADER]: '1' } },
        );
      }
    },
  };
}
