// The service's own AI server, which is played: it takes some seconds to start and to stop, as a real one takes minutes.
import type { InferenceStatus, InferenceTest } from '#shared/service/admin/machines.ts';
import type { World } from '../../serving/area.ts';
import { oneForEach } from '../../serving/one-for-each.ts';
import { touchedOf } from '../touched.ts';

const STARTS_MS = 6000;
const STOPS_MS = 3000;
const MODEL = 'sample-writer-8b';

interface Switched {
  enabled: boolean;
  forceCold: boolean;
  /** When it was last started or stopped. */
  changedAt: number;
  /** From when on it was sent calls, or none. The last one that holds for a time counts. */
  turns: readonly { at: number; isAsked: boolean }[];
}

export class InferenceServer {
  #is: Switched;
  readonly #keep: (is: Switched) => void;

  /** Goes on as it was when `keep` was called last. */
  constructor(before: Partial<Switched> = {}, keep: (is: Switched) => void = () => {}) {
    this.#is = { enabled: true, forceCold: false, changedAt: Date.now() - STARTS_MS, turns: [], ...before };
    this.#keep = keep;
  }

  get status(): InferenceStatus {
    const { enabled, forceCold, changedAt } = this.#is;
    const state = this.#state;
    const isRunning = state === 'running';
    return {
      enabled,
      state,
      mode: 'production',
      serving: isRunning,
      forceCold,
      model: MODEL,
      instanceId: 'i-0sample5e4d21',
      instanceType: 'g5.xlarge',
      ...(isRunning && { uptimeSec: Math.floor((Date.now() - changedAt - STARTS_MS) / 1000) }),
    };
  }

  /** Before that, all of its calls went to it. */
  get firstTurnAt(): number {
    return this.#is.turns[0]?.at ?? Number.POSITIVE_INFINITY;
  }

  /** Whether calls went to it at that time. */
  wasAsked(at: number): boolean {
    return this.#is.turns.findLast((turn) => turn.at <= at)?.isAsked ?? true;
  }

  /** Answers what it does now, or throws why it can't. */
  start(): string {
    if (this.#state === 'stopping') throw new Error('The server is still stopping. Start it in a moment.');
    if (this.#is.enabled) return 'The server is on already.';
    this.#change({ enabled: true, changedAt: Date.now() });
    return 'The server is starting.';
  }

  stop(): string {
    if (!this.#is.enabled) return 'The server is off already.';
    this.#change({ enabled: false, changedAt: Date.now() });
    return 'The server is stopping.';
  }

  forceCold(isForced: boolean): string {
    this.#change({ forceCold: isForced });
    return isForced ? 'Calls go to the vendors now.' : 'Calls go to the server again.';
  }

  test(): InferenceTest {
    if (this.#state !== 'running')
      return { ok: false, error: `The server isn’t running: it is ${this.#state}.` };
    return { ok: true, model: MODEL, reply: 'Hello! I am here.', ms: 180 };
  }

  get #state(): string {
    const { enabled, changedAt } = this.#is;
    const since = Date.now() - changedAt;
    if (enabled) return since < STARTS_MS ? 'pending' : 'running';
    return since < STOPS_MS ? 'stopping' : 'stopped';
  }

  #change(part: Partial<Switched>): void {
    const is = { ...this.#is, ...part };
    const readyAt = is.enabled ? is.changedAt + STARTS_MS : 0;
    const turn = { at: Math.max(Date.now(), readyAt), isAsked: is.enabled && !is.forceCold };
    const next = { ...is, turns: [...is.turns, turn] };
    this.#keep(next);
    this.#is = next;
  }
}

const KEPT_AS = 'inference/server';

export const inferenceOf = oneForEach((world: World) => {
  const touched = touchedOf(world);
  return new InferenceServer(touched.of(KEPT_AS), (is) => touched.change(KEPT_AS, { ...is }));
});
