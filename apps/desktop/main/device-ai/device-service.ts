// The text AI of this computer while it runs: the engine with its model, the sessions that share it, and the tasks that answer
// the service's own routes. It starts once, and leaves nothing behind when it stops.
import { access } from 'node:fs/promises';
import { join } from 'node:path';
import type { RoutingManifest } from '#shared/device-ai/routing/manifest.ts';
import { Hearers } from '../../platform/hearers.ts';
import type { PageContext } from '../local-api/reading/page-context.ts';
import { consoleLogger, type DeviceLogger } from './console-logger.ts';
import type { DeviceApi } from './device-api.ts';
import type { LxInferClient } from './engine/connection/engine-client.ts';
import { engineFolder, slotFolder } from './engine/paths.ts';
import { EngineFailure, EngineSupervisor, type EngineSupervisorOptions } from './engine/process/supervisor.ts';
import { DevicePrompts } from './jobs/device-prompts.ts';
import type { DeviceModelSetting } from './model-setting.ts';
import type { DeviceRegistry } from './registry.ts';
import { errorShape } from './routes/streamed-route.ts';
import { taskRoutes } from './routes/task-routes.ts';
import type { DeviceTaskTools, OffersRoutes } from './routes/task-tools.ts';
import { engineSharing } from './scheduling/engine-sharing.ts';
import { clearPrefixSlotCopies, type PrefixStore, prefixStore } from './sessions/prefix-store.ts';
import { SessionManager } from './sessions/session-manager.ts';
import { sessionPool } from './sessions/session-pool.ts';
import type { SessionManaging, SessionPooling } from './sessions/session-types.ts';
import type { ReportedStatus } from './status-holder.ts';

/**
 * What the program hands in. `isLocalOwner` is asked at every post and picks between `api` and
 * `localApi`; `offersRoutes` falls back to `taskRoutes`.
 */
export interface DeviceServiceOptions {
  setting: DeviceModelSetting;
  binaryPath: string;
  promptsRoot: string;
  probePromptPath: string;
  sandboxProfilePath?: string;
  seal?: EngineSupervisorOptions['seal'];
  /** The program's own folder for its settings. */
  userDataPath: string;
  routing: RoutingManifest;
  registry: DeviceRegistry;
  authorName: () => string | null;
  api: DeviceApi;
  localApi: DeviceApi;
  isLocalOwner: (owner: number) => boolean;
  contextProvider: (pagePath: string, local: boolean) => PageContext | null;
  logger?: DeviceLogger;
  reportStatus?: (status: ReportedStatus) => void;
  /** The program's end is tied to the engine's before there is one. */
  beforeEngineStart?: (supervisor: EngineSupervisor) => void;
  offersRoutes?: OffersRoutes;
}

export type ServiceFault = EngineFailure['code'] | 'prompts-missing';

/** What was read of a prompt, and not used for so long, is thrown away. */
const PREFIX_KEEP_MS = 30 * 24 * 3600_000;
/**
 * Limits only how many recent keys are added. Keys in use are kept even when there are more of
 * them.
 */
const PREFIX_KEEP_MAX = 12;
const PREFIX_PRUNE_GRACE_MS = 24 * 3600_000;
const ROUTING_VERSION = 1;

/**
 * Good for one run: `boot`, then `stop`. The mark of having stopped is never taken back, so
 * another run needs a new instance.
 */
export class DeviceService {
  supervisor: EngineSupervisor | null = null;
  manager: SessionManaging | null = null;
  pool: SessionPooling | null = null;
  readonly unregister: (() => void)[] = [];
  readonly log: DeviceLogger;
  readonly core: ReturnType<typeof loggingAdapter>;
  readonly prompts: DevicePrompts;
  /**
   * Not ready without an error means that it hasn't started yet or has stopped; with an error,
   * that it failed.
   */
  state: { ready: boolean; error?: ServiceFault } = { ready: false };
  readonly #options: DeviceServiceOptions;
  readonly #personLeft = new Hearers<[]>();
  /**
   * Looked at between the steps of a start, because `stop` can be called while one of them is
   * waiting.
   */
  #hasStopped = false;

  constructor(options: DeviceServiceOptions) {
    this.#options = options;
    this.log = options.logger ?? consoleLogger('[ai-device]');
    this.core = loggingAdapter(this.log);
    this.prompts = new DevicePrompts(options.promptsRoot, this.core);
  }

  get engine(): LxInferClient | null {
    return this.supervisor?.client ?? null;
  }

  /** Never fails: `state` tells how it went. */
  async boot(): Promise<void> {
    try {
      // Tells that the model is installed but not ready, before the long part begins.
      this.report();
      await this.#start();
      // `stop` has already reported by then, and 'ready' must not be told after it.
      if (this.#hasStopped) return;
      this.state = { ready: true };
      this.report();
    } catch (error) {
      // After a stop, a failing start can be the stop's own doing, so it isn't told as a fault.
      if (!this.#hasStopped) this.#fail(faultOf(error), error);
    }
  }

  report(): void {
    const { ready, error } = this.state;
    const variant = this.#options.setting.variant.id;
    this.#options.reportStatus?.({ installed: true, ready, variant, ...(error && { error }) });
  }

  /** What was kept of the last person's pages goes. */
  forgetPerson(): void {
    this.#personLeft.tell();
  }

  runningJobs(): number {
    return this.manager?.runningJobs() ?? 0;
  }

  async stop(): Promise<void> {
    // Set before anything else, so that an engine error during the shutdown isn't taken for a
    // failure by the state listener.
    this.#hasStopped = true;
    // Routes go before the engine does, so no new request is led to an engine that is ending.
    this.#closeRoutes();
    this.state = { ready: false };
    this.report();
    try {
      await this.supervisor?.stop();
    } catch (error) {
      this.log.warn(`[ai-device] engine stop failed ${errorShape(error)}`);
    }
  }

  /** `used`: what this run works with stays, whatever its age. */
  async pruneStore(
    store: Pick<PrefixStore, 'recent' | 'prune'>,
    used: readonly string[],
    clearedCopies: number,
  ): Promise<void> {
    // Tidying up is no condition for the start: a failure is logged and the start goes on.
    try {
      const keep = new Set(used);
      for (const key of await store.recent(Date.now() - PREFIX_KEEP_MS)) {
        // With 3 used keys, 9 recent ones are added; with 12 or more, none. A recent key that is
        // also used takes no second place.
        if (keep.size >= PREFIX_KEEP_MAX) break;
        keep.add(key);
      }
      const removed = await store.prune(keep, PREFIX_PRUNE_GRACE_MS);
      this.log.info(
        `[ai-device] prefix store kept=${keep.size} removed=${removed} slotCopiesCleared=${clearedCopies}`,
      );
    } catch (error) {
      this.log.warn(`[ai-device] prefix store prune failed ${errorShape(error)}`);
    }
  }

  async #start(): Promise<void> {
    const { setting, userDataPath, promptsRoot, registry, offersRoutes = taskRoutes } = this.#options;
    const { binaryPath, probePromptPath, sandboxProfilePath, seal } = this.#options;
    const { slots, ctxPerSlot, budgetGiB } = setting.variant;
    // Checked before there is an engine, so missing prompts are told as such and no process is
    // started in vain.
    await access(promptsRoot).catch(() => Promise.reject(new PromptsMissing()));
    const clearedCopies = await clearPrefixSlotCopies(slotFolder(userDataPath));
    const supervisor = new EngineSupervisor({
      userDataPath,
      binaryPath,
      probePromptPath,
      sandboxProfilePath,
      seal,
      engine: { modelPath: setting.modelPath, slots, ctxPerSlot, kvType: 'q8_0' },
    });
    // Kept before the start is awaited, so that `stop` can reach an engine that is still starting.
    this.supervisor = supervisor;
    this.#options.beforeEngineStart?.(supervisor);
    // A stop during the waits above found no supervisor to end. Without this return the engine
    // would start after it and keep running.
    if (this.#hasStopped) return;
    const client = await supervisor.start();
    // Hears of failures after the start. One during the start is thrown by `start` and keeps its
    // own code, while one from here is always 'engine-failed'.
    supervisor.onState((state) => {
      if (state === 'error' && !this.#hasStopped) this.#fail('engine-failed');
    });
    const store = prefixStore({
      folder: join(engineFolder(userDataPath), 'prefixes'),
      slotFolder: slotFolder(userDataPath),
      info: () => client.info,
      routingVersion: ROUTING_VERSION,
    });
    const sharing = engineSharing({ supervisor, slots: client.info.slots, budgetGiB });
    const manager = new SessionManager({
      client,
      prefixFiles: store,
      scheduler: sharing.scheduler,
      admission: (bySlots) => sharing.admission(bySlots),
      // The system text follows from the variant alone, whatever the role. Without a variant it is
      // empty.
      rolePrefix: (_role, variant) => ({ system: variant ? this.prompts.system(variant) : '' }),
    });
    this.manager = manager;
    this.pool = sessionPool(manager, client.info.slots);
    // No session has run yet, so there are no keys in use to name.
    await this.pruneStore(store, [], clearedCopies);
    // A stop that came before the manager was set could not dispose of it, so that is made up for
    // here.
    if (this.#hasStopped) return this.#closeRoutes();
    const tools = this.#taskTools(manager, this.pool, () => sharing.scheduler.keystroke(Date.now()));
    // Routes come last, when the manager and pool they work with are in place. Each function that
    // takes one off again is kept for `#closeRoutes`.
    for (const [path, handler] of Object.entries(offersRoutes(tools)))
      this.unregister.push(registry.register(path, handler));
  }

  #taskTools(manager: SessionManaging, pool: SessionPooling, keystroke: () => void): DeviceTaskTools {
    const { api, localApi, isLocalOwner, contextProvider, authorName } = this.#options;
    return {
      manager,
      pool,
      prompts: this.prompts,
      log: this.log,
      isLocalOwner,
      authorName,
      keystroke,
      onPersonLeft: (forget) => void this.#personLeft.add(forget),
      // Chosen anew for each step by its owner, so one set of tools serves both kinds of
      // workspace.
      post: (owner, path, body, signal) => (isLocalOwner(owner) ? localApi : api).post(path, body, signal),
      pageContext: (owner, pagePath) => contextProvider(pagePath, isLocalOwner(owner)),
    };
  }

  #closeRoutes(): void {
    // `splice(0)` empties the list as it hands it over, so closing twice takes no route off twice.
    for (const off of this.unregister.splice(0)) off();
    this.manager?.dispose();
    this.pool?.forget();
  }

  #fail(error: ServiceFault, cause?: unknown): void {
    // Routes are closed before the fault is reported, so whoever hears of it finds none of them
    // left.
    this.#closeRoutes();
    this.state = { ready: false, error };
    this.log.warn(`[ai-device] start failed error=${error} ${cause ? errorShape(cause) : ''}`.trimEnd());
    this.report();
  }
}

class PromptsMissing extends Error {
  override name = 'PromptsMissing';
}

function faultOf(error: unknown): ServiceFault {
  if (error instanceof PromptsMissing) return 'prompts-missing';
  // Engine failures keep their own code. Anything unexpected, such as an error while the routes
  // are made, counts as 'engine-failed'.
  return error instanceof EngineFailure ? error.code : 'engine-failed';
}

/** The log as code that the service shares knows it. */
function loggingAdapter(log: DeviceLogger) {
  // `JSON.stringify` gives undefined for values such as undefined or a function, and `String`
  // steps in there.
  const text = (value: unknown) =>
    typeof value === 'string' ? value : (JSON.stringify(value) ?? String(value));
  return {
    log: (value: unknown) => log.info(text(value)),
    warn: (value: unknown) => log.warn(text(value)),
    error: (value: unknown) => log.error(text(value)),
    debug(value: unknown) {
      // Asked first, so that large values aren't turned into text for a line that nobody sees.
      if (log.isLevelEnabled('debug')) log.debug(text(value));
    },
    // 'log' is no level of the device's logger. Its lines are written as 'info', so it is shown
    // when they are.
    isLevelEnabled: (level: string) => log.isLevelEnabled(level === 'log' ? 'info' : level),
  };
}
