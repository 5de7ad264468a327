// Asks the service where the pieces of a model lie. The addresses are for this person and run out.
import type { DeviceModelEntry } from '#shared/device-ai/model-choice.ts';

export type DownloadFault =
  'cancelled' | 'signed-out' | 'network' | 'limit' | 'corrupt' | 'unavailable' | 'space' | 'failed';

export class ModelDownloadError extends Error {
  override name = 'ModelDownloadError';
  readonly code: DownloadFault;
  constructor(code: DownloadFault, detail = '') {
    super(detail ? `${code}: ${detail}` : code);
    this.code = code;
  }
}

/** Both ends belong to it. */
export interface PieceRange {
  start: number;
  end: number;
}

export interface PackLinks {
  /** What the service signs its pieces with. */
  key: Buffer;
  links: (PieceRange & { url: string })[];
}

export interface PackService {
  /** Asked each time: the program knows it only once its window stands. */
  origin: () => string;
  credential: () => Promise<string | null> | string | null;
  /** Told to the service as the caller's name. */
  client: string;
}

const WAIT_MS = 20_000;
const KEY_BYTES = 32;
const SAFE_ADDRESS = /^(?:https:\/\/|http:\/\/(?:localhost|127\.0\.0\.1)(?::\d+)?\/)/;

/** Null where the service offers no models. */
export async function fetchLinks(
  { id }: Pick<DeviceModelEntry, 'id'>,
  ranges: readonly PieceRange[],
  { origin, credential, client }: PackService,
  signal?: AbortSignal,
): Promise<PackLinks | null> {
  const token = await credential();
  if (!token) throw new ModelDownloadError('signed-out');
  const timeout = AbortSignal.timeout(WAIT_MS);
  let answer: Response;
  try {
    answer = await fetch(`${origin()}/api/v1/device-ai/models/${encodeURIComponent(id)}/links`, {
      method: 'POST',
      headers: {
        Authorization: `Bearer ${token}`,
        'X-LX-Client': client,
        'Content-Type': 'application/json',
      },
      body: JSON.stringify({ ranges }),
      redirect: 'error',
      signal: signal ? AbortSignal.any([signal, timeout]) : timeout,
    });
  } catch {
    throw new ModelDownloadError(signal?.aborted ? 'cancelled' : 'network', 'links');
  }
  const { status } = answer;
  if ([404, 405, 501].includes(status)) return null;
  if (status === 401 || status === 403) throw new ModelDownloadError('signed-out', String(status));
  if (status === 429) throw new ModelDownloadError('limit');
  if (!answer.ok) throw new ModelDownloadError('network', `links ${status}`);
  const { key, links } = ((await answer.json().catch(() => null)) ?? {}) as { key?: unknown; links?: unknown };
  const secret = Buffer.from(typeof key === 'string' ? key : '', 'base64');
  if (secret.length !== KEY_BYTES || !Array.isArray(links)) return null;
  return { key: secret, links: links.filter(isLink) };
}

function isLink(link: PackLinks['links'][number] | null): boolean {
  return (
    Number.isSafeInteger(link?.start) &&
    Number.isSafeInteger(link?.end) &&
    typeof link?.url === 'string' &&
    SAFE_ADDRESS.test(link.url)
  );
}
