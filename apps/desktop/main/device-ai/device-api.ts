// How tasks of this computer's own model take steps at the API of the person's workspace: at the hosted service in the person's
// name, or in the workspace on this computer, whose steps never leave it.
import { isLocalPath } from '#shared/files/local-key.ts';
import type { LocalApi } from '../local-api/local-api.ts';

export interface DeviceApi {
  /** Gives the answer's JSON, or null when it has none. `path` lies below "/api/v1". A refusal is a `DeviceApiError`. */
  post(path: string, body?: object, signal?: AbortSignal): Promise<unknown>;
}

export class DeviceApiError extends Error {
  override name = 'DeviceApiError';
  readonly status: number;
  readonly code: string;
  /** In the answering side's own words. */
  readonly reason: string;

  constructor(status: number, code: string, reason = '') {
    super(`device api ${status} ${code}`);
    this.status = status;
    this.code = code;
    this.reason = reason;
  }
}

export function createDeviceApi(options: {
  fetch: typeof fetch;
  /** The person's; null when nobody is signed in. */
  credential: () => string | null | Promise<string | null>;
  apiOrigin: string;
  /** Told to the service as the caller's name. */
  client: string;
}): DeviceApi {
  return {
    async post(path, body = {}, signal) {
      checkPath(path);
      const credential = await options.credential();
      if (!credential) throw new DeviceApiError(401, 'signed_out');
      const answer = await options.fetch(`${options.apiOrigin}/api/v1${path}`, {
        method: 'POST',
        headers: {
          'Content-Type': 'application/json',
          Authorization: `Bearer ${credential}`,
          'X-LX-Private': '1',
          'X-LX-Client': options.client,
        },
        body: JSON.stringify(body),
        signal,
      });
      return answerOf(answer.status, await answer.text(), answer.ok);
    },
  };
}

const STEPS = ['/chat/device/', '/ai/page-edit-inline/device/', '/ai/element-create/device/'];

/** Only the steps of tasks and the workspace's own files can be reached. */
export function createLocalDeviceApi(
  localApi: () => Pick<LocalApi, 'handle'> | null,
  serviceOrigin: string,
): DeviceApi {
  return {
    async post(path, body = {}) {
      checkPath(path);
      const isOwn = STEPS.some((step) => path.startsWith(step)) || isLocalPath(fileKeyOf(path));
      const api = localApi();
      if (!api || !isOwn) throw new DeviceApiError(403, 'private_mode');
      const answer = await api.handle({
        method: 'POST',
        url: new URL(`${serviceOrigin}/api/v1${path}`),
        body: Buffer.from(JSON.stringify(body)),
        origin: 'device',
      });
      return answerOf(answer.status, await new Response(answer.body).text(), answer.status < 400);
    },
  };
}

/** Addresses take "%2e" for a dot, too. */
function checkPath(path: string): void {
  const leadsUp = path.includes('..') || /(?:^|\/)(?:\.|%2e){1,2}(?:[/?#]|$)/i.test(path);
  if (!path.startsWith('/') || leadsUp) throw new DeviceApiError(400, 'bad_path');
}

/** Empty when the path names no file. */
function fileKeyOf(path: string): string {
  const [, encoded = ''] = /^\/files\/([^?#]*)/.exec(path) ?? [];
  try {
    return decodeURIComponent(encoded);
  } catch {
    return '';
  }
}

function answerOf(status: number, text: string, isOk: boolean): unknown {
  let answer: unknown = null;
  try {
    answer = JSON.parse(text);
  } catch {
    // An empty answer, or none that can be read.
  }
  if (isOk) return answer;
  const { code, error, message } = (answer ?? {}) as Record<string, unknown>;
  throw new DeviceApiError(
    status,
    String(code ?? error ?? 'http'),
    typeof message === 'string' ? message.slice(0, 200) : '',
  );
}
