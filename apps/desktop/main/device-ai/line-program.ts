// Talks with an engine that is a program of its own: one JSON object on each line, one request at a time. The program starts
// with the first request, and ends when nobody has asked it for a while.
import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import type { Command } from './engine/process/sandbox.ts';

/**
 * How long a program may take to answer a cancel before it is ended. The models it has loaded are
 * lost then.
 */
const CANCEL_MS = 5000;
/**
 * From SIGTERM to SIGKILL.
 */
const KILL_MS = 3000;
/**
 * From the request 'quit' to SIGKILL.
 */
const QUIT_MS = 5000;
const IDLE_MS = 120_000;
const MOST_MESSAGE = 80;

/**
 * Comes from another program, so all fields are `unknown`; the only thing checked is that the line
 * held a JSON object.
 */
export interface LineEvent {
  event?: unknown;
  id?: unknown;
  code?: unknown;
  [field: string]: unknown;
}

/**
 * Callers tell faults apart by `code`; the detail is only in the message. 'failed' with the detail
 * 'odd' has the message "failed: odd".
 */
export class LineProgramError extends Error {
  override name = 'LineProgramError';
  readonly code: string;
  constructor(code: string, detail = '') {
    super(detail ? `${code}: ${detail}` : code);
    this.code = code;
  }
}

type Timer = (act: () => void, ms: number) => NodeJS.Timeout;

export interface LineProgramOptions {
  /** In the log, as in "[lx-image]". */
  tag: string;
  command: () => Command;
  /**
   * With the default `spawn` this is the program's whole environment, not an addition to the app's
   * own.
   */
  environment: NodeJS.ProcessEnv;
  noun: 'picture' | 'request';
  /** What a request is called in the log, as in "picture 8x4". */
  named?: (op: string, body: object) => string;
  /** Faults that reach the caller by their own names; all others are "failed". */
  keptFaults: readonly string[];
  logger: { info(line: string): void; warn(line: string): void };
  idleMs?: number;
  spawn?: (command: Command, env: NodeJS.ProcessEnv) => ChildProcessWithoutNullStreams;
  /** Its timers don't keep the program alive. */
  setTimer?: Timer;
}

interface Running {
  id: string;
  resolve(event: LineEvent): void;
  reject(error: Error): void;
  onEvent?(event: LineEvent): void;
}

const startProcess: NonNullable<LineProgramOptions['spawn']> = ({ program, args }, env) =>
  spawn(program, args, { env, stdio: 'pipe', windowsHide: true });
const unheld: Timer = (act, ms) => setTimeout(act, ms).unref();

/**
 * Requests wait in a promise chain, so at most one is in `#current`. `#process` is the program
 * that new requests go to; it is set to null as soon as that program is given up, even if it takes
 * a while to end. Its late lines and its exit are then ignored, as they no longer come from
 * `#process`.
 */
export class LineProgram {
  readonly #options: LineProgramOptions;
  readonly #setTimer: Timer;
  #process: ChildProcessWithoutNullStreams | null = null;
  /**
   * Kept after the start has succeeded, so that later requests pass at once; cleared together with
   * `#process`.
   */
  #starting: Promise<void> | null = null;
  #current: Running | null = null;
  #queue: Promise<unknown> = Promise.resolve();
  #idle: NodeJS.Timeout | undefined;

  constructor(options: LineProgramOptions) {
    this.#options = options;
    this.#setTimer = options.setTimer ?? unheld;
  }

  get running(): boolean {
    return this.#process !== null;
  }

  /** Resolves with the event "done". */
  request(
    id: string,
    op: string,
    body: object,
    signal?: AbortSignal,
    onEvent?: (event: LineEvent) => void,
  ): Promise<LineEvent> {
    const asked = this.#queue.then(() => this.#run(id, op, body, signal, onEvent));
    // The chain swallows the fault so that the next request still runs; the caller gets it through
    // `asked`.
    this.#queue = asked.catch(() => {});
    return asked;
  }

  stop(): void {
    clearTimeout(this.#idle);
    this.#kill('cancelled');
  }

  async #run(
    id: string,
    op: string,
    body: object,
    signal?: AbortSignal,
    onEvent?: (event: LineEvent) => void,
  ): Promise<LineEvent> {
    const checkSignal = () => {
      if (signal?.aborted) throw new LineProgramError('cancelled');
    };
    checkSignal();
    // `#current` is still null while the program starts, so the idle timer wouldn't notice this
    // request and could send 'quit'.
    clearTimeout(this.#idle);
    await this.#start();
    const cancel = () => this.#cancel(id);
    const began = Date.now();
    try {
      // Checked again, as the start takes time and a listener added to an already aborted signal
      // isn't called. It stands inside the `try` so that a program just started still gets its
      // idle timer.
      checkSignal();
      return await new Promise<LineEvent>((resolve, reject) => {
        this.#current = { id, resolve, reject, onEvent };
        signal?.addEventListener('abort', cancel, { once: true });
        // `body` is spread last, so it must have no `op` or `id` of its own.
        if (!this.#send({ op, id, ...body })) reject(new LineProgramError('exited'));
      });
    } finally {
      this.#current = null;
      signal?.removeEventListener('abort', cancel);
      const { tag, logger, named } = this.#options;
      logger.info(`${tag} ${named?.(op, body) ?? op} in ${Date.now() - began} ms`);
      this.#armIdle();
    }
  }

  #start(): Promise<void> {
    this.#starting ??= this.#launch().catch((error) => {
      // One that couldn't start is of no use, also when it is still there.
      this.#kill('exited');
      throw error;
    });
    return this.#starting;
  }

  #launch(): Promise<void> {
    const { tag, logger, command, environment } = this.#options;
    const began = Date.now();
    return new Promise((resolve, reject) => {
      const process = (this.#options.spawn ?? startProcess)(command(), environment);
      this.#process = process;
      let isReady = false;
      // Writing to a program that has just ended raises an error here, which would be uncaught
      // without a listener. The exit handler reports the end.
      process.stdin.on('error', () => {});
      // Nobody reads stderr, but it has to be drained: a full pipe would block the program.
      process.stderr.resume();
      createInterface({ input: process.stdout }).on('line', (line) => {
        const event = eventIn(line);
        if (!event || this.#process !== process) return;
        if (isReady) this.#onEvent(event);
        else if (event.event === 'ready') {
          isReady = true;
          logger.info(`${tag} engine ready in ${Date.now() - began} ms`);
          resolve();
        } else if (event.event === 'error') {
          // Before 'ready' only a lack of models keeps its name. Any other code becomes
          // 'bad_config', with the engine's own code as detail.
          const code = String(event.code);
          reject(new LineProgramError(code === 'missing_models' ? code : 'bad_config', code));
        }
      });
      process.on('error', ({ message }) =>
        reject(new LineProgramError('exited', message.slice(0, MOST_MESSAGE))),
      );
      process.on('exit', (code, signal) => {
        // A program ended by a signal has no exit code, so this is either a number like 3 or a
        // name like 'SIGTERM'.
        const how = code ?? signal;
        const error = new LineProgramError('exited', `code ${how}`);
        reject(error);
        logger.info(`${tag} engine exited (${how})`);
        // After a newer one has started, this one's end says nothing.
        if (this.#process !== process) return;
        this.#process = null;
        this.#starting = null;
        this.#current?.reject(error);
      });
    });
  }

  #onEvent(event: LineEvent): void {
    const current = this.#current;
    // An event without an id counts for the current request; one with another id is a latecomer
    // and dropped.
    if (!current || (event.id !== undefined && event.id !== current.id)) return;
    if (event.event === 'done') current.resolve(event);
    else if (event.event === 'error') {
      const code = String(event.code);
      const { tag, logger, keptFaults, noun } = this.#options;
      logger.warn(`${tag} ${noun} failed (${code.slice(0, MOST_MESSAGE)})`);
      const isKept = code === 'cancelled' || keptFaults.includes(code);
      current.reject(isKept ? new LineProgramError(code) : new LineProgramError('failed', code));
    } else current.onEvent?.(event);
  }

  /** The program keeps its models; only one that doesn't listen is ended. */
  #cancel(id: string): void {
    if (this.#current?.id !== id) return;
    if (!this.#send({ op: 'cancel' })) {
      this.#kill('cancelled');
      return;
    }
    // The id tells whether the same request is still unanswered after the wait, so ids must not be
    // used twice in a row.
    this.#setTimer(() => {
      if (this.#current?.id === id) this.#kill('cancelled');
    }, CANCEL_MS);
  }

  #kill(code: string): void {
    const process = this.#process;
    // Cleared before the signal is sent, so that the exit of this program can't touch a newer one.
    this.#process = null;
    this.#starting = null;
    this.#current?.reject(new LineProgramError(code));
    if (!process || process.exitCode !== null) return;
    process.kill('SIGTERM');
    this.#endLater(process, KILL_MS);
  }

  #armIdle(): void {
    clearTimeout(this.#idle);
    this.#idle = this.#setTimer(() => {
      const process = this.#process;
      if (this.#current || !process) return;
      this.#options.logger.info(`${this.#options.tag} idle: engine exits`);
      // Sent first, because `#send` writes to whatever `#process` holds.
      this.#send({ op: 'quit' });
      // What is asked for from now on gets a program of its own.
      this.#process = null;
      this.#starting = null;
      this.#endLater(process, QUIT_MS);
    }, this.#options.idleMs ?? IDLE_MS);
  }

  #endLater(process: ChildProcessWithoutNullStreams, ms: number): void {
    this.#setTimer(() => {
      // Both are null only while the program runs; after an end by signal `exitCode` stays null.
      if (process.exitCode === null && process.signalCode === null) process.kill('SIGKILL');
    }, ms);
  }

  #send(request: object): boolean {
    const input = this.#process?.stdin;
    if (!input?.writable) return false;
    // `JSON.stringify` escapes line breaks within texts, so a request stays on one line.
    input.write(`${JSON.stringify(request)}\n`);
    return true;
  }
}

function eventIn(line: string): LineEvent | null {
  try {
    const event = JSON.parse(line) as LineEvent | null;
    return event && typeof event === 'object' ? event : null;
  } catch {
    return null;
  }
}

/** Runs an engine on macOS so that it reaches only the given places. */
export function sandboxed(
  profile: string | undefined,
  { program, args }: Command,
  places: Readonly<Record<string, string>>,
): Command {
  // Without a profile the command runs as it is, and the places are ignored.
  if (!profile) return { program, args };
  // Each place becomes a parameter that the profile reads by name, as in `-D OUT=/tmp/out`.
  const known = Object.entries(places).flatMap(([name, path]) => ['-D', `${name}=${path}`]);
  return { program: '/usr/bin/sandbox-exec', args: ['-f', profile, ...known, program, ...args] };
}
