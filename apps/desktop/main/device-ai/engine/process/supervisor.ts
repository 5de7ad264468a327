// Keeps the text engine running: starts it, waits until it answers, starts it again after a crash, and sees to it that it ends
// with the program.
import type { ChildProcess } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { access, mkdir, readdir } from 'node:fs/promises';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as sleep } from 'node:timers/promises';
import { deviceAiLog } from '#shared/device-ai/device-log.ts';
import { codeOf } from '../../../files/atomic-write.ts';
import type { EngineCost } from '../../scheduling/memory-admission.ts';
import { engineClient } from '../connection/client.ts';
import type { EngineInfo, LxInferClient } from '../connection/engine-client.ts';
import { type EngineConnection, type EngineTransport, engineTransport } from '../connection/transport.ts';
import { AllocationLog, allocationMetadata } from '../engine-cost.ts';
import { readEngineInfo } from '../engine-info.ts';
import { modelSha256 } from '../model-hash.ts';
import { engineFolder, slotFolder } from '../paths.ts';
import { type EngineCapacity, engineArgs } from './arguments.ts';
import {
  END_WITHIN_MS,
  type EngineLog,
  removeFile,
  removeRecord,
  removeStaleEngine,
  writePidRecord,
} from './pid-record.ts';
import { type ProcessRuntime, processRuntime } from './process-runtime.ts';

/** "error": it ended by itself and won't come back before the next `start`. */
export type EngineState = 'stopped' | 'starting' | 'ready' | 'stopping' | 'error';
/**
 * The two "missing" faults and "unsealed" are found before a launch. "engine-failed" covers an
 * engine that got ready with neither cache form, one that crashed too often, and one that ran but
 * couldn't be asked about itself.
 */
export type EngineFault = 'engine-missing' | 'model-missing' | 'engine-failed' | 'unsealed';

/** Why there is no engine, in a word for the program's status. */
export class EngineFailure extends Error {
  override name = 'EngineFailure';
  readonly code: EngineFault;
  /**
   * The code is also the message; the error that led to it is kept as `cause`.
   */
  constructor(code: EngineFault, cause?: unknown) {
    super(code, { cause });
    this.code = code;
  }
}

export interface EngineSupervisorOptions {
  userDataPath: string;
  binaryPath: string;
  engine: EngineCapacity;
  /** A file with the question that shows how the model's template begins an answer. */
  probePromptPath?: string;
  /**
   * When set, the engine is reached through a socket file in its folder; otherwise through a port
   * on this machine.
   */
  sandboxProfilePath?: string;
  /** Where the engine has to be kept off the network by the system. */
  seal?: { check(): Promise<boolean>; setUp(): Promise<boolean> };
}

export interface EngineSupervisorNeeds {
  logger?: EngineLog;
  runtime?: ProcessRuntime;
  transport?: (connection: EngineConnection) => EngineTransport;
  /** Hears each line in which the engine tells of its memory. */
  allocationLine?: (line: string) => void;
}

/** What the program offers to those who have to end before it does. */
interface QuittingProgram {
  beforeQuit(task: () => Promise<void>): () => void;
}

/**
 * Counted anew for each launch, from the moment the waiting begins.
 */
const READY_WITHIN_MS = 5 * 60_000;
/**
 * Crashes older than this no longer count. Up to `MOST_CRASHES` within the window lead to a
 * restart; one more ends the trying.
 */
const CRASHES_WITHIN_MS = 10 * 60_000;
const MOST_CRASHES = 3;

/**
 * `start` sets off `#keepRunning`, which calls `#runOnce` for each engine process in turn until it
 * is stopped or gives up. `#runOnce` prepares the folder, launches, waits through `#whenReady`,
 * and returns once the process has ended and its traces are cleared. `stop` aborts a signal that
 * all three watch and waits for the end of that chain.
 */
export class EngineSupervisor {
  /**
   * One client serves all runs: it asks for the transport of the engine that is ready now, so
   * callers can keep it across restarts.
   */
  readonly client: LxInferClient;
  readonly #options: EngineSupervisorOptions;
  readonly #log: EngineLog;
  readonly #runtime: ProcessRuntime;
  readonly #needs: EngineSupervisorNeeds;
  readonly #allocations: AllocationLog;
  readonly #stateListeners = new Set<(state: EngineState) => void>();
  readonly #exitListeners = new Set<(code?: number) => void>();
  #state: EngineState = 'stopped';
  #transport: EngineTransport | undefined;
  /**
   * Survives a crash, so that callers can still read it during the restart; `stop` clears it.
   */
  #info: EngineInfo | undefined;
  #pid: number | undefined;
  /**
   * Callers of `start` share this promise until `stop` clears it, so a second call launches no
   * second engine.
   */
  #started: Promise<LxInferClient> | undefined;
  #run: { ended: Promise<void>; stop: AbortController } | undefined;

  constructor(options: EngineSupervisorOptions, needs: EngineSupervisorNeeds = {}) {
    this.#options = options;
    this.#needs = needs;
    this.#log = needs.logger ?? deviceAiLog;
    this.#runtime = needs.runtime ?? processRuntime(options.sandboxProfilePath);
    this.#allocations = new AllocationLog(options.engine.slots);
    this.client = engineClient({
      reach: () => {
        if (this.#state !== 'ready' || !this.#transport) throw new Error('Engine is not ready');
        return this.#transport;
      },
      info: () => {
        if (!this.#info) throw new Error('Engine is not ready');
        return this.#info;
      },
      onExit: (hear) => {
        this.#exitListeners.add(hear);
        return () => void this.#exitListeners.delete(hear);
      },
    });
  }

  get state(): EngineState {
    return this.#state;
  }

  /** For people who look for the process; requests go through the client. */
  get pid(): number | undefined {
    return this.#pid;
  }

  /** As far as the engine has told; nothing before it runs. */
  get cost(): EngineCost {
    return this.#allocations.cost();
  }

  onState(hear: (state: EngineState) => void): () => void {
    this.#stateListeners.add(hear);
    return () => void this.#stateListeners.delete(hear);
  }

  /** Fails with an `EngineFailure` when there can be no engine. */
  start(): Promise<LxInferClient> {
    if (this.#started) return this.#started;
    const stop = new AbortController();
    const { promise, resolve, reject } = Promise.withResolvers<LxInferClient>();
    promise.catch(() => {}); // Whoever asked hears of it.
    this.#started = promise;
    // The promise settles once: with the first "ready", or with a failure or stop before it. Later
    // restarts call `resolve` again without effect. Both outcomes are handled here, so `ended`
    // itself doesn't reject and `stop` can simply wait for it.
    const ended = this.#keepRunning(stop.signal, () => resolve(this.client)).then(
      () => reject(new Error('Engine stopped')),
      (error) => {
        this.#log.warn('supervisor_failed', {
          code: error instanceof EngineFailure ? error.code : codeOf(error),
        });
        // After an abort the state belongs to `stop`, and an error during the shutdown must not
        // overwrite "stopping".
        if (!stop.signal.aborted) this.#setState('error');
        reject(error);
      },
    );
    this.#run = { ended, stop };
    return promise;
  }

  async stop(): Promise<void> {
    const run = this.#run;
    if (!run) return;
    // Set before the abort: from here on the client refuses requests, and `#tellExit` won't take
    // the coming exit for a crash and go back to "starting".
    this.#setState('stopping');
    run.stop.abort();
    await run.ended;
    // Two calls can wait for the same run. The first to go on clears it, and a new `start` may
    // follow; the second must not wipe that newer run.
    if (this.#run !== run) return;
    // The fields are cleared before "stopped" is told, so a listener that calls `start` at that
    // moment gets a new run.
    this.#run = undefined;
    this.#started = undefined;
    this.#info = undefined;
    this.#setState('stopped');
  }

  /** The program ends only after the engine has. */
  bindAppQuit(program: QuittingProgram): () => void {
    return program.beforeQuit(() => this.stop());
  }

  #setState(state: EngineState): void {
    if (state === this.#state) return;
    this.#state = state;
    this.#log.info('state', { state });
    // The copy keeps listeners that are added during the round out of it, and a listener that
    // throws doesn't keep the others from hearing.
    for (const hear of [...this.#stateListeners]) {
      try {
        hear(state);
      } catch {
        this.#log.warn('state_listener_failed');
      }
    }
  }

  async #keepRunning(stopped: AbortSignal, onReady: () => void): Promise<void> {
    const { engine, binaryPath, seal } = this.#options;
    this.#setState('starting');
    await access(binaryPath).catch((error) => Promise.reject(new EngineFailure('engine-missing', error)));
    await access(engine.modelPath).catch((error) => Promise.reject(new EngineFailure('model-missing', error)));
    // If the first check fails, the set-up is tried once, and its success counts only when a
    // second check confirms it.
    if (seal && !(await seal.check()) && !((await seal.setUp()) && (await seal.check())))
      throw new EngineFailure('unsealed');
    // Kept outside the loop: once the engine has fallen back to "f16", restarts after a crash use
    // "f16" too.
    let { kvType } = engine;
    let hasBeenReady = false;
    const crashes: number[] = [];
    while (!stopped.aborted) {
      await this.#runOnce({ ...engine, kvType }, stopped, () => {
        hasBeenReady = true;
        onReady();
      });
      if (stopped.aborted) return;
      // An engine that ended without ever being ready gets one more try with "f16". With "q8_0"
      // asked for, that makes two launches at most before the failure.
      if (!hasBeenReady) {
        // Not every model and graphics card can do with the small form.
        if (kvType === 'f16') throw new EngineFailure('engine-failed');
        kvType = 'f16';
        continue;
      }
      // With crashes at minutes 0, 2 and 4, a fourth at minute 6 makes four in the window and ends
      // the trying. A fourth at minute 11 finds the first one too old, counts three and restarts.
      // After the first "ready", a launch that doesn't get ready counts as a crash as well.
      const now = Date.now();
      crashes.push(now);
      if (crashes.filter((time) => now - time < CRASHES_WITHIN_MS).length > MOST_CRASHES)
        throw new EngineFailure('engine-failed');
    }
  }

  /** Until the engine has ended, for whatever reason. */
  async #runOnce(capacity: EngineCapacity, stopped: AbortSignal, onReady: () => void): Promise<void> {
    const { userDataPath, binaryPath, sandboxProfilePath } = this.#options;
    const folder = engineFolder(userDataPath);
    const slots = slotFolder(userDataPath);
    await mkdir(slots, { recursive: true, mode: 0o700 });
    // Has to come before `writePidRecord`, which would replace the record that tells of the
    // earlier engine.
    await removeStaleEngine(folder, this.#runtime, this.#log);
    // Copies of slots that were on their way into another.
    for (const name of await readdir(slots))
      if (name.startsWith('fork-')) await removeFile(join(slots, name), this.#log);
    // The random name, such as "e-0123abcd.sock", differs from run to run and goes into the
    // record, so a later start can remove the file if this program can't.
    const socketFile = sandboxProfilePath && `e-${randomBytes(4).toString('hex')}.sock`;
    const place = socketFile ? { socketPath: join(folder, socketFile) } : { port: await freePort() };
    const connection: EngineConnection = { ...place, apiKey: randomBytes(24).toString('base64url') };
    const ownerIdentity = await this.#runtime.identity(process.pid);
    if (!ownerIdentity) throw new Error('This program has no identity');
    const record = { ownerPid: process.pid, ownerIdentity, ...(socketFile && { socketFile }) };
    // The first record names the owner alone, since there is no engine yet. The second, after the
    // launch, adds the engine's pid and identity.
    await writePidRecord(folder, record);
    // An abort during the preparations would go unheard, because the listener is added further
    // down and a signal that has already aborted doesn't call it. Nothing is awaited between this
    // check and that listener, so no abort can fall in between.
    if (stopped.aborted) return removeRecord(folder, this.#log);

    // The cost must come from this run's lines alone, not be mixed with those of the run before.
    this.#allocations.clear();
    const child = this.#runtime.launch(
      binaryPath,
      engineArgs(capacity, connection, slots),
      { slotFolder: slots, ...place },
      { LLAMA_API_KEY: connection.apiKey },
    );
    const { pid } = child;
    // Without a pid the launch itself failed: there is nothing to guard, and `exit` settles
    // through the process's "error" event.
    const release = pid === undefined ? () => {} : this.#runtime.guard(pid);
    const exit = exitOf(child);
    const end = () => void this.#end(child, exit);
    stopped.addEventListener('abort', end, { once: true });
    this.#readLog(child);
    const transport = (this.#needs.transport ?? engineTransport)(connection);
    try {
      const identity = pid !== undefined && (await this.#runtime.identity(pid));
      // Without an identity the record stays as it was, because a pid alone would make it
      // incomplete for the next start.
      if (identity) await writePidRecord(folder, { ...record, pid, identity });
      this.#pid = pid;
      const info = await this.#whenReady(transport, capacity, exit, stopped);
      if (info && !stopped.aborted) {
        this.#info = info;
        this.#transport = transport;
        this.#setState('ready');
        onReady();
        // For a ready engine the method spends its life here, until a crash or a stop.
        await exit;
      }
    } finally {
      // Returns at once if the process has ended. Otherwise it ends an engine that took too long
      // to get ready, or whose start threw an error.
      await this.#end(child, exit);
      stopped.removeEventListener('abort', end);
      // Read before the transport is cleared. Exit listeners hear of engines that had been ready,
      // not of failed starts.
      const wasReady = this.#transport === transport;
      this.#transport = undefined;
      this.#pid = undefined;
      transport.close();
      if (wasReady) this.#tellExit(await exit);
      release();
      // Comes last, after the process has ended. While the engine may still live, the record is
      // what lets a later start find it.
      await removeRecord(folder, this.#log, socketFile);
    }
  }

  /** Nothing when the engine ends before it answers. */
  async #whenReady(
    transport: EngineTransport,
    capacity: EngineCapacity,
    exit: Promise<number | undefined>,
    stopped: AbortSignal,
  ): Promise<EngineInfo | undefined> {
    // A promise can't be asked whether it has settled, so a flag follows `exit`.
    let hasEnded = false;
    void exit.then(() => (hasEnded = true));
    // Worked out while the engine loads the same file.
    const hash = modelSha256(capacity.modelPath);
    // If the engine ends first, nobody waits for the hash any more, and its failure would be an
    // unhandled rejection. Where it is awaited below, the failure still counts.
    hash.catch(() => {});
    const start = Date.now();
    // The pauses grow by half from 25 ms: 37.5, 56.25 and so on, up to 250 ms.
    for (let wait = 25; !hasEnded && !stopped.aborted; wait = Math.min(wait * 1.5, 250)) {
      // Giving up looks like an early end to `#runOnce`, which then ends the process;
      // `#keepRunning` treats it like any run that never got ready.
      if (Date.now() - start > READY_WITHIN_MS) return undefined;
      const isHealthy = await transport.ask('/health').then(
        () => true,
        () => false,
      );
      if (!isHealthy) {
        // Racing with `exit` means a dead engine is noticed without sitting out the pause.
        await Promise.race([sleep(wait), exit]);
        continue;
      }
      const modelHash = await Promise.race([hash, exit.then(() => '')]);
      if (hasEnded) return undefined;
      try {
        return await readEngineInfo(transport, capacity.kvType, modelHash, this.#options.probePromptPath);
      } catch (error) {
        // An engine that is healthy but can't be read fails for good, without a try with "f16". If
        // it ended meanwhile, the loop ends and the run counts as one that never got ready.
        if (!hasEnded) throw new EngineFailure('engine-failed', error);
      }
    }
    return undefined;
  }

  #readLog({ stderr }: ChildProcess): void {
    if (!stderr) return;
    createInterface({ input: stderr }).on('line', (line) => {
      // Lines that don't tell of memory give null and are dropped; what is passed on is the kept
      // form, not the raw line.
      const kept = allocationMetadata(line);
      if (kept === null) return;
      this.#allocations.add(kept);
      this.#needs.allocationLine?.(kept);
    });
  }

  /**
   * Asks with SIGTERM, waits up to `END_WITHIN_MS`, then forces the end with SIGKILL. On a stop it
   * can run twice for one process, from the abort and from the `finally`; both calls wait for the
   * same `exit`.
   */
  async #end({ pid }: ChildProcess, exit: Promise<unknown>): Promise<void> {
    if (pid === undefined) return;
    let hasEnded = false;
    void exit.then(() => (hasEnded = true));
    // Gives the line above its turn, so an `exit` that has already settled sets the flag. Without
    // this a signal would go to a pid that may belong to another process by now.
    await Promise.resolve();
    if (hasEnded) return;
    this.#runtime.kill(pid, 'SIGTERM');
    const waiting = new AbortController();
    await Promise.race([exit, sleep(END_WITHIN_MS, undefined, { signal: waiting.signal }).catch(() => {})]);
    // Cancels the timer when the engine ended in time; the rejection this causes is caught above.
    waiting.abort();
    if (hasEnded) return;
    this.#runtime.kill(pid, 'SIGKILL');
    await exit;
  }

  #tellExit(code?: number): void {
    // During a stop the state is "stopping" already and stays so. After a crash, listeners find
    // "starting" when they hear of the exit.
    if (this.#state === 'ready') this.#setState('starting');
    for (const hear of [...this.#exitListeners]) hear(code);
  }
}

/** Its exit code, unless a signal ended it or it never began. */
function exitOf(process: ChildProcess): Promise<number | undefined> {
  return new Promise((ended) => {
    process.once('exit', (code) => ended(code ?? undefined));
    // "error" can also come from a process that runs, for example when a signal can't be sent.
    // Only without a pid does it mean that there will be no "exit".
    process.once('error', () => {
      if (process.pid === undefined) ended(undefined);
    });
  });
}

/**
 * Port 0 lets the system choose a free one. The server is closed before the number is returned, so
 * that the engine can listen there itself.
 */
async function freePort(): Promise<number> {
  const server = createServer();
  await new Promise<void>((done, failed) => {
    server.once('error', failed);
    server.listen(0, '127.0.0.1', done);
  });
  const { port } = server.address() as { port: number };
  await new Promise((done) => server.close(done));
  return port;
}
