// The service's own AI server, which is played: it takes some seconds to start and to stop, as a real one takes minutes.
import type { InferenceStatus, InferenceTest } from '#shared/service/admin/machines.ts';
import type { World } from '../../serving/area.ts';
import { oneForEach } from '../../serving/one-for-each.ts';

const STARTS_MS = 6000;
const STOPS_MS = 3000;
const MODEL = 'sample-writer-8b';

export class InferenceServer {
  #enabled = true;
  #forceCold = false;
  /** When it was last started or stopped. */
  #changedAt = Date.now() - STARTS_MS;
  /** From when on it was sent calls, or none. The last one that holds for a time counts. */
  readonly #turns: { at: number; isAsked: boolean }[] = [];

  get status(): InferenceStatus {
    const state = this.#state;
    const isRunning = state === 'running';
    return {
      enabled: this.#enabled,
      state,
      mode: 'production',
      serving: isRunning,
      forceCold: this.#forceCold,
      model: MODEL,
      instanceId: 'i-0sample5e4d21',
      instanceType: 'g5.xlarge',
      ...(isRunning && { uptimeSec: Math.floor((Date.now() - this.#changedAt - STARTS_MS) / 1000) }),
    };
  }

  get wasAlwaysAsked(): boolean {
    return this.#turns.length === 0;
  }

  /** Whether calls went to it at that time. They did before anybody has changed that. */
  wasAsked(at: number): boolean {
    return this.#turns.findLast((turn) => turn.at <= at)?.isAsked ?? true;
  }

  /** Answers what it does now, or throws why it can't. */
  start(): string {
    if (this.#state === 'stopping') throw new Error('The server is still stopping. Start it in a moment.');
    if (this.#enabled) return 'The server is on already.';
    this.#turn(true);
    return 'The server is starting.';
  }

  stop(): string {
    if (!this.#enabled) return 'The server is off already.';
    this.#turn(false);
    return 'The server is stopping.';
  }

  forceCold(isForced: boolean): string {
    this.#forceCold = isForced;
    this.#keepTurn();
    return isForced ? 'Calls go to the vendors now.' : 'Calls go to the server again.';
  }

  test(): InferenceTest {
    if (this.#state !== 'running')
      return { ok: false, error: `The server isn’t running: it is ${this.#state}.` };
    return { ok: true, model: MODEL, reply: 'Hello! I am here.', ms: 180 };
  }

  get #state(): string {
    const since = Date.now() - this.#changedAt;
    if (this.#enabled) return since < STARTS_MS ? 'pending' : 'running';
    return since < STOPS_MS ? 'stopping' : 'stopped';
  }

  #turn(isOn: boolean): void {
    this.#enabled = isOn;
    this.#changedAt = Date.now();
    this.#keepTurn();
  }

  #keepTurn(): void {
    const readyAt = this.#enabled ? this.#changedAt + STARTS_MS : 0;
    this.#turns.push({
      at: Math.max(Date.now(), readyAt),
      isAsked: this.#enabled && !this.#forceCold,
    });
  }
}

export const inferenceOf = oneForEach((_: World) => new InferenceServer());
