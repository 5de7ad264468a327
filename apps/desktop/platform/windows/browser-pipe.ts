// Starts a browser and speaks its debugging protocol over a pair of pipes: nobody else on this computer can join in.
// The browser ends by itself when the pipes break, so it never outlives this program.
import { type ChildProcess, spawn } from 'node:child_process';
import type { Readable, Writable } from 'node:stream';
import { Hearers } from '../hearers.ts';
import type { Off } from '../host.ts';

/** An answer or event of the protocol. Its fields are named where they are read. */
// biome-ignore lint/suspicious/noExplicitAny: the protocol has hundreds of shapes
export type Told = any;

export class BrowserPipe {
  readonly process: ChildProcess;
  /** Resolves when the browser has ended, however it came to it. */
  readonly ended: Promise<void>;
  #out: Writable;
  #lastId = 0;
  #asked = new Map<number, { method: string; done(result: Told): void; fail(error: Error): void }>();
  #hearers = new Map<string, Hearers<[params: Told, sessionId: string | undefined]>>();
  #hasEnded = false;

  constructor(program: string, args: string[]) {
    // A group of its own: Ctrl+C in the terminal must not end the browser before its pages have saved.
    this.process = spawn(program, ['--remote-debugging-pipe', ...args], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      detached: process.platform !== 'win32',
    });
    this.#out = this.process.stdio[3] as Writable;
    const incoming = this.process.stdio[4] as Readable;
    this.ended = new Promise((resolve) => {
      const end = () => {
        this.#hasEnded = true;
        for (const { method, fail } of this.#asked.values())
          fail(new Error(`${method}: the browser has ended`));
        this.#asked.clear();
        resolve();
      };
      this.process.on('exit', end);
      this.process.on('error', end);
    });
    this.#out.on('error', () => {});
    incoming.on('error', () => {});
    readMessages(incoming, (message) => this.#hear(message));
  }

  send(method: string, params: object = {}, sessionId?: string): Promise<Told> {
    if (this.#hasEnded) return Promise.reject(new Error(`${method}: the browser has ended`));
    const id = ++this.#lastId;
    return new Promise((done, fail) => {
      this.#asked.set(id, { method, done, fail });
      this.#out.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  /** Hears an event of the browser (no session) or of one of its pages. */
  on(event: string, hear: (params: Told, sessionId: string | undefined) => void): Off {
    if (!this.#hearers.has(event)) this.#hearers.set(event, new Hearers());
    return this.#hearers.get(event)!.add(hear);
  }

  #hear(message: Told): void {
    if (message.id === undefined) {
      this.#hearers.get(message.method)?.tell(message.params, message.sessionId);
      return;
    }
    const asked = this.#asked.get(message.id);
    this.#asked.delete(message.id);
    if (message.error) asked?.fail(new Error(`${asked.method}: ${message.error.message}`));
    else asked?.done(message.result);
  }
}

/** Messages end with a zero byte, and a large one comes in many pieces. */
function readMessages(incoming: Readable, hear: (message: Told) => void): void {
  let pieces: Buffer[] = [];
  incoming.on('data', (data: Buffer) => {
    let from = 0;
    for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, from)) {
      pieces.push(data.subarray(from, end));
      const text = Buffer.concat(pieces).toString();
      pieces = [];
      from = end + 1;
      hear(JSON.parse(text));
    }
    if (from < data.length) pieces.push(data.subarray(from));
  });
}
