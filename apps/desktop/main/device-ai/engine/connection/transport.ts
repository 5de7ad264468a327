// Carries requests to the engine, over its socket or the port that only this computer reaches.
import { Agent, type IncomingMessage, request } from 'node:http';
import { readSse } from './read-sse.ts';

export interface EngineConnection {
  /** Goes before the port. */
  socketPath?: string;
  port?: number;
  /** The engine answers nobody without it. */
  apiKey: string;
}

export interface EngineTransport {
  /** Gives the answer's JSON; an answer that isn't a success is an `EngineRefusal`. */
  ask(path: string, body?: object, signal?: AbortSignal): Promise<unknown>;
  /** Gives each event of a streamed answer. */
  stream(path: string, body: object, signal?: AbortSignal): AsyncIterable<unknown>;
  close(): void;
}

/** The message is the engine's own and can hold parts of the request: log the status only. */
export class EngineRefusal extends Error {
  override name = 'EngineRefusal';
  readonly status: number;
  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}

export function engineTransport({ socketPath, port, apiKey }: EngineConnection): EngineTransport {
  const agent = new Agent({ keepAlive: true });
  const place = socketPath ? { socketPath } : { host: '127.0.0.1', port };

  const open = (path: string, body?: object, signal?: AbortSignal): Promise<IncomingMessage> =>
    new Promise((answered, failed) => {
      const content = body && JSON.stringify(body);
      const asked = request(
        {
          ...place,
          agent,
          path,
          signal,
          method: content ? 'POST' : 'GET',
          headers: {
            authorization: `Bearer ${apiKey}`,
            ...(content && {
              'content-type': 'application/json',
              'content-length': Buffer.byteLength(content),
            }),
          },
        },
        answered,
      );
      asked.on('error', failed);
      asked.end(content);
    });

  const refused = async (answer: IncomingMessage) => {
    const text = await textOf(answer);
    let message = text;
    try {
      message = JSON.parse(text).error?.message ?? text;
    } catch {}
    return new EngineRefusal(answer.statusCode ?? 0, message);
  };

  return {
    async ask(path, body, signal) {
      const answer = await open(path, body, signal);
      if (answer.statusCode !== 200) throw await refused(answer);
      return JSON.parse(await textOf(answer));
    },
    async *stream(path, body, signal) {
      const answer = await open(path, body, signal);
      if (answer.statusCode !== 200) throw await refused(answer);
      yield* readSse(answer);
    },
    close: () => agent.destroy(),
  };
}

async function textOf(answer: IncomingMessage): Promise<string> {
  const pieces: Buffer[] = [];
  for await (const piece of answer) pieces.push(piece as Buffer);
  return Buffer.concat(pieces).toString();
}
