// The companion of a window: it hears what the host tells, and says anew what is to be shown, also when only time has passed.

import { waitingAsks } from '../../../core/asks/waiting-asks.ts';
import { prefersReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';
import { isNativeShell } from '../../../core/phone/bridge.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { blocksStoreFor } from '../../thread/blocking/blocks-store.ts';
import { wayEvents, webEventToCompanion } from './host-events.ts';
import { NeedsReading } from './needs-reading.ts';
import {
  type CompanionEvent,
  type CompanionMemory,
  companionInitial,
  companionReduce,
  type OpenNeed,
} from './reduce.ts';
import { safeWho } from './safe-who.ts';
import { type CompanionView, companionView } from './view.ts';

export class WebCompanion {
  /** How many timers were ever set. */
  timersSet = 0;
  readonly #now: () => number;
  readonly #hearers = new Set<(view: CompanionView) => void>();
  #state: CompanionMemory;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #wakesAt: number | null = null;

  constructor(now: () => number = Date.now) {
    this.#now = now;
    const status = { type: 'status', at: now(), signedIn: true, paused: false } as const;
    this.#state = companionReduce({ ...companionInitial, reducedMotion: prefersReducedMotion() }, status);
  }

  view(): CompanionView {
    return companionView(this.#state, this.#now());
  }

  /** Is told how things stand at once, and of each change until the function that it answers is called. */
  subscribe(hear: (view: CompanionView) => void): () => void {
    this.#hearers.add(hear);
    hear(this.view());
    this.#wake(this.view().nextAt);
    return () => void this.#hearers.delete(hear);
  }

  dispatch(event: CompanionEvent): void {
    const next = companionReduce(this.#state, event);
    if (next === this.#state) return;
    this.#state = next;
    this.#emit();
  }

  dispose(): void {
    clearTimeout(this.#timer);
    this.#wakesAt = null;
    this.#hearers.clear();
  }

  #emit(): void {
    const view = this.view();
    for (const hear of [...this.#hearers]) hear(view);
    this.#wake(view.nextAt);
  }

  #wake(at: number | null): void {
    if (at === this.#wakesAt) return;
    clearTimeout(this.#timer);
    this.#wakesAt = at;
    if (at === null) return;
    this.timersSet++;
    this.#timer = setTimeout(
      () => {
        this.#wakesAt = null;
        this.#emit();
      },
      Math.max(0, at - this.#now()),
    );
  }
}

export interface HeldCompanion {
  companion: WebCompanion;
  /** The asks that wait, the newest first: those that are known, or else what the service says. */
  needs(): Promise<readonly OpenNeed[]>;
  /** The ask for which something has come last. */
  answered(): string | null;
  release(): void;
}

interface Shared extends Omit<HeldCompanion, 'release'> {
  holds: number;
  dispatch(event: CompanionEvent): void;
  end(): void;
}

const shared = new WeakMap<TeammateHost, Shared>();

/** A phone has a mark of its own for it. */
export function isWebOwner(_host: TeammateHost): boolean {
  return !isNativeShell();
}

/** One companion for all screens of a host. It ends when the last of them has let go. */
export function retainWebCompanion(host: TeammateHost): HeldCompanion {
  let held = shared.get(host);
  if (!held) {
    held = companionOf(host);
    shared.set(host, held);
  }
  const { companion, needs, answered } = held;
  held.holds++;
  let isHeld = true;
  return {
    companion,
    needs,
    answered,
    release() {
      if (!isHeld) return;
      isHeld = false;
      if (--held.holds > 0) return;
      shared.delete(host);
      held.end();
    },
  };
}

/** A file has come for an ask. In a browser, no host tells of it. */
export function noteArrived(host: TeammateHost, askId: string | null, who: string | null): void {
  shared.get(host)?.dispatch({ type: 'arrived', at: Date.now(), askId, who });
}

function companionOf(host: TeammateHost): Shared {
  const companion = new WebCompanion();
  const mine = { asks: new Set<string>() };
  const decided = new Set<string>();
  let answeredLast: string | null = null;
  /** Some computer of the person looks for what they are asked for. */
  let isLookedFor = host.caps.searchesHere;
  /** By target: the asks that the person has been told of, or is as soon as they were looked for. */
  const told = new Set<string>();
  const searched = new Set<string>();
  const reading = new NeedsReading(host, (waiting) => {
    const at = Date.now();
    const needs = waiting.map((need) => ({ ...need, who: safeWho(need.who) }));
    companion.dispatch({ type: 'needs', at, needs });
    // They came while the page was loading, or without a line.
    for (const { targetId, askedAt, isPending } of needs) {
      if (told.has(targetId) || !(askedAt > performance.timeOrigin)) continue;
      told.add(targetId);
      if (!isPending || !isLookedFor || searched.has(targetId))
        companion.dispatch({ at, type: 'ask-searched', targetId, outcome: 'skipped' });
    }
  });

  function dispatch(event: CompanionEvent): void {
    if (event.type === 'arrived') answeredLast = event.askId;
    companion.dispatch(event.type === 'arrived' ? { ...event, who: safeWho(event.who) } : event);
  }

  const off = host.subscribe((event) => {
    const at = Date.now();
    for (const one of [...wayEvents(event, at), ...webEventToCompanion(event, at, mine)]) {
      if (one.type === 'decided') {
        decided.add(one.targetId);
        reading.noteDecided(one.targetId);
      }
      // What was to be sent couldn't go: its asker waits again.
      if (one.type === 'ask-searched' && decided.delete(one.targetId)) reading.readAllSoon();
      if (one.type === 'ask-searched') searched.add(one.targetId);
      if (one.type === 'ask-arrived') told.add(one.targetId);
      dispatch(one);
      if (one.type === 'ask-arrived' && !isLookedFor) {
        companion.dispatch({ at, type: 'ask-searched', targetId: one.targetId, outcome: 'skipped' });
      }
    }
    if (event.type === 'resync') reading.readAllSoon();
    if (event.type === 'ask') reading.noteAsk(event.askId);
  });
  // What somebody who was blocked has asked is hidden from then on.
  const offBlocks = blocksStoreFor(host).subscribe(() => reading.readAllSoon());
  host.myDevices().then(
    (devices) => {
      isLookedFor ||= devices.some(({ kind }) => kind === 'agent');
    },
    () => {},
  );

  companion.subscribe(({ badge }) => waitingAsks.set(badge));

  return {
    holds: 0,
    companion,
    needs: () => reading.open(),
    answered: () => answeredLast,
    dispatch,
    end() {
      reading.end();
      off();
      offBlocks();
      companion.dispose();
      waitingAsks.set(0);
    },
  };
}
