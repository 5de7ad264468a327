// The companion of a window: it hears what the host tells, and says anew what is to be shown, also when only time has passed.

import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import { prefersReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';
import { isNativeShell } from '../../../core/phone/bridge.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { blocksStoreFor } from '../../thread/blocking/blocks-store.ts';
import { wayEvents, webEventToCompanion } from './host-events.ts';
import { openNeed, webOpenNeeds } from './open-needs.ts';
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

/** So long after an ask, it is read who asks. */
const READ_MS = 600;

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

const isOpen = ({ until }: OpenNeed): boolean => until > Date.now();

function companionOf(host: TeammateHost): Shared {
  const companion = new WebCompanion();
  const mine = { asks: new Set<string>() };
  let needs: readonly OpenNeed[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isEnded = false;
  /** Asks that have come or were answered: a list that was read before that is an old one. */
  let changes = 0;
  const decided = new Set<string>();
  /** Asks that were told of, and not read yet. */
  const unread = new Set<string>();
  /** Months of asks, of all teams, are read only where no event has told what is new. */
  let isAllUnread = true;
  let answeredLast: string | null = null;
  /** Some computer of the person looks for what they are asked for. */
  let isLookedFor = host.caps.searchesHere;

  function dispatch(event: CompanionEvent): void {
    if (event.type === 'arrived') answeredLast = event.askId;
    companion.dispatch(event.type === 'arrived' ? { ...event, who: safeWho(event.who) } : event);
  }

  const deviceId = async (): Promise<string> => (await host.ensureDevice()).id;

  async function readAll(): Promise<void> {
    const before = changes;
    const now = await webOpenNeeds(
      {
        workspaces: () => host.workspaces(),
        deviceId,
        received: (workspaceId) => host.received(workspaceId),
      },
      Date.now(),
    );
    if (isEnded || !now) return;
    if (changes !== before) return readAllSoon();
    isAllUnread = false;
    unread.clear();
    know(now);
  }

  async function readNew(): Promise<void> {
    const before = changes;
    const ids = [...unread];
    const [here, ...asks] = await Promise.all([
      deviceId().catch(() => null),
      ...ids.map(async (id) => (await host.askById?.(id, 'received').catch(() => null)) as ReceivedAsk | null),
    ]);
    if (isEnded) return;
    if (changes !== before) return readSoon();
    const read = asks.filter((ask) => ask?.target?.id);
    // Its list knows more.
    if (read.length < ids.length) return readAll();
    unread.clear();
    const told = new Set(read.map((ask) => ask!.target.id));
    const waiting = read.flatMap((ask) => openNeed(ask!, here, Date.now()) ?? []);
    know([...waiting.reverse(), ...needs.filter(({ targetId }) => !told.has(targetId))]);
  }

  function know(now: readonly OpenNeed[]): void {
    needs = now.filter(isOpen);
    const named = needs.map((need) => ({ ...need, who: safeWho(need.who) }));
    companion.dispatch({ type: 'needs', at: Date.now(), needs: named });
  }

  function readSoon(): void {
    clearTimeout(timer);
    timer = setTimeout(() => void (isAllUnread ? readAll() : readNew()), READ_MS);
  }
  function readAllSoon(): void {
    isAllUnread = true;
    // What is being read now may be older than the reason.
    changes++;
    readSoon();
  }

  const off = host.subscribe((event) => {
    const at = Date.now();
    for (const one of [...wayEvents(event, at), ...webEventToCompanion(event, at, mine)]) {
      if (one.type === 'decided') {
        decided.add(one.targetId);
        needs = needs.filter(({ targetId }) => targetId !== one.targetId);
      }
      // What was to be sent couldn't go: its asker waits again.
      if (one.type === 'ask-searched' && decided.delete(one.targetId)) readAllSoon();
      dispatch(one);
      if (one.type === 'decided') changes++;
      if (one.type === 'ask-arrived' && !isLookedFor) {
        companion.dispatch({ at, type: 'ask-searched', targetId: one.targetId, outcome: 'skipped' });
      }
    }
    if (event.type === 'resync') readAllSoon();
    if (event.type !== 'ask') return;
    unread.add(event.askId);
    changes++;
    readSoon();
  });
  // What somebody who was blocked has asked is hidden from then on.
  const offBlocks = blocksStoreFor(host).subscribe(readAllSoon);
  void readAll();
  host.myDevices().then(
    (devices) => {
      isLookedFor ||= devices.some(({ kind }) => kind === 'agent');
    },
    () => {},
  );

  return {
    holds: 0,
    companion,
    async needs() {
      if (!needs.some(isOpen)) await readAll();
      return needs.filter(isOpen);
    },
    answered: () => answeredLast,
    dispatch,
    end() {
      isEnded = true;
      clearTimeout(timer);
      off();
      offBlocks();
      companion.dispose();
    },
  };
}
