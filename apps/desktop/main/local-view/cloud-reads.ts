// The few questions that the workspace on this computer puts to the service: designs to begin a page with, and the
// person's own account. Nothing else gets through, and nothing here ever throws.
import type { CloudAnswer, CloudReads } from '../local-api/routes/account.ts';
import { shortly } from './bound-identity.ts';

export interface CloudReadsOptions {
  /** The service's origin. */
  origin: string;
  /** The person's token for the service, or null. */
  credential: () => Promise<string | null> | string | null;
  /** What every request of the desktop program says about itself. */
  usageHeaders: () => Record<string, string>;
}

const DESIGNS_MS = 30_000;
/** The app asks who the person is when it starts, so it can't wait long. */
const WHO_MS = 4000;
const PROFILE_MS = 15_000;

export function createCloudReads({ origin, credential, usageHeaders }: CloudReadsOptions): CloudReads {
  async function ask(
    url: URL,
    {
      client,
      token,
      timeout,
      ...init
    }: RequestInit & { client: string; token: string | null; timeout: number },
  ): Promise<CloudAnswer> {
    const response = await fetch(url, {
      ...init,
      headers: {
        ...usageHeaders(),
        ...init.headers,
        'X-LX-Client': client,
        ...(token && { Authorization: `Bearer ${token}` }),
      },
      signal: AbortSignal.timeout(timeout),
    });
    return {
      status: response.status,
      contentType: response.headers.get('content-type') ?? '',
      body: await response.bytes(),
    };
  }

  async function held(): Promise<string | null> {
    try {
      return await credential();
    } catch {
      return null;
    }
  }

  return {
    async get(path) {
      const url = designAddress(origin, path);
      if (!url) return refusal();
      const started = performance.now();
      const place = url.pathname.split('/').slice(3, 5).join('/');
      try {
        const token = await held();
        const answer = await ask(url, { client: 'desktop/local-designs', token, timeout: DESIGNS_MS });
        if (!isSuccess(answer.status))
          console.warn(
            '[local-designs]',
            answer.status,
            `/${place}`,
            `ms=${Math.round(performance.now() - started)}`,
          );
        return answer;
      } catch (error) {
        console.warn('[local-designs] read failed', `/${place}:`, shortly(error));
        return json(502, { success: false, error: 'Templates are unavailable' });
      }
    },

    async account(method, path, body) {
      const asksWho = method === 'GET' && path === '/auth/me';
      if (!asksWho && path !== '/account/profile') return refusal();
      const token = await held();
      if (!token) return json(401, { statusCode: 401, message: 'Unauthorized' });
      const about = ['[local-profile]', method, path];
      try {
        const url = new URL(`/api/v1${path}`, origin);
        const answer = await ask(url, {
          client: 'desktop/local-profile',
          token,
          timeout: asksWho ? WHO_MS : PROFILE_MS,
          method,
          ...(body !== undefined && {
            headers: { 'Content-Type': 'application/json' },
            body: JSON.stringify(body),
          }),
        });
        if (!isSuccess(answer.status)) console.warn(...about, answer.status);
        return answer;
      } catch (error) {
        console.warn(...about, 'failed:', shortly(error));
        return json(502, { error: 'offline' });
      }
    },
  };
}

/** The path is a page's choice and goes out with the person's token: it must still name a design once it is resolved. */
function designAddress(origin: string, path: string): URL | null {
  if (!path.startsWith('/templates/') || /\\|%2f|%5c/i.test(path.split('?')[0]!)) return null;
  const url = new URL(`/api/v1${path}`, origin);
  return url.pathname.startsWith('/api/v1/templates/') ? url : null;
}

function isSuccess(status: number): boolean {
  return status >= 200 && status < 300;
}

function refusal(): CloudAnswer {
  return answer(403, 'text/plain', 'Not available in Private Mode');
}

function json(status: number, value: unknown): CloudAnswer {
  return answer(status, 'application/json', JSON.stringify(value));
}

function answer(status: number, contentType: string, text: string): CloudAnswer {
  return { status, contentType, body: new TextEncoder().encode(text) };
}
