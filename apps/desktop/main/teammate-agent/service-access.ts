// How a request for bytes goes to the service, from the program's own thread or from another.

export interface ServiceAccess {
  /** Where browsers find the service. */
  origin: string;
  /** Who asks, as of now. */
  headers(): Promise<Record<string, string>>;
  /** The service doesn't know the person any more. */
  onSignedOut(): void;
}

/** A path below "/api/v1". Any status is an answer. */
export type FetchBytes = (path: string, init?: RequestInit) => Promise<Response>;

export function fetchWith({ origin, headers, onSignedOut }: ServiceAccess): FetchBytes {
  return async (path, init = {}) => {
    const all = new Headers(init.headers);
    for (const [name, value] of Object.entries(await headers())) all.set(name, value);
    const answer = await fetch(`${origin}/api/v1${path}`, {
      redirect: 'error',
      ...init,
      ...(init.body instanceof Uint8Array && { body: uncopied(init.body), duplex: 'half' }),
      headers: all,
    });
    if (answer.status === 401) onSignedOut();
    return answer;
  };
}

/** Requests and answers keep a copy of bytes, but read a stream as it is. */
function uncopied(bytes: Uint8Array): ReadableStream {
  return new ReadableStream({
    start(controller) {
      controller.enqueue(bytes);
      controller.close();
    },
  });
}
