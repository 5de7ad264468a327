// What came of each ask of other people here: whether the person was asked, a rule has kept it for them, or a rule has sent it.
// It is told to them, counted for the day, and what their rules would have done is tried on it.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import { RULES_AREA, RULES_CHANGED } from '#shared/teammate/standing/engine-records.ts';
import type { RuledAsk, RuledFile } from '#shared/teammate/standing/verdict.ts';
import type { AgentCore, StandingOrder } from '../agent-core.ts';
import type { JudgedFile } from '../answering/make-offer.ts';

export interface JournalEntry {
  targetId: string;
  askId: string;
  at: number;
  requesterId: string;
  requester: string;
  /** The file that fits best. */
  ref: string;
  file: RuledFile;
  ask: RuledAsk;
  came: 'asked' | 'held' | 'auto';
  /** The rule that has held or sent it, in its words of that time. */
  ruleId?: string;
  ruleWords?: string;
  /** Of a held one and one that a rule has sent, as the screens are told. "over" is told no more. */
  state: 'held' | 'sent' | 'declined' | 'withdrawn' | 'stopped' | 'wrong' | 'over';
  deliveryIds?: string[];
  downloaded?: boolean;
  /** Sent by a press, */
  byHand?: { at: number; path: string; family?: string | null };
}

export interface AskJournal {
  /** The newest first. */
  entries(): readonly JournalEntry[];
  find(targetId: unknown): JournalEntry | undefined;
  /** `standing` is what sends it without a press. What was known of the same ask is replaced. */
  noteAsk(ask: ReceivedAsk, asker: RuledAsk, best: JudgedFile, standing: StandingOrder | null): Promise<void>;
  /** It wants a number or another value out of a file. Answers how many such asks that person has sent lately, with this one. */
  noteValueAsk(ask: ReceivedAsk): Promise<number>;
  /** A rule would have sent it, and nothing has gone. */
  noteUnsent(targetId: string): Promise<void>;
  change(targetId: string, more: Partial<JournalEntry>): Promise<void>;
}

const MOST = 500;
const KEPT_MS = 90 * 24 * 3600_000;
const LATELY_MS = 7 * 24 * 3600_000;

interface ValueAsk {
  targetId: string;
  requesterId: string;
  at: number;
}

export async function makeAskJournal(core: AgentCore): Promise<AskJournal> {
  const kept = await core.store<{ asks: JournalEntry[]; valueAsks?: ValueAsk[] }>('ask-journal', { asks: [] });
  const entries = () => kept.value.asks;
  const find = (targetId: unknown) => entries().find((entry) => entry.targetId === targetId);

  async function put(asks: JournalEntry[]): Promise<void> {
    const since = Date.now() - KEPT_MS;
    kept.value.asks = asks.filter(({ at }) => at > since).slice(0, MOST);
    await kept.keep();
    core.tell(RULES_AREA, { type: RULES_CHANGED });
  }

  async function change(targetId: string, more: Partial<JournalEntry>): Promise<void> {
    if (!find(targetId)) return;
    await put(entries().map((entry) => (entry.targetId === targetId ? { ...entry, ...more } : entry)));
  }

  return {
    entries,
    find,
    noteAsk({ id: askId, target, requester }, ask, { ref, file, verdict }, standing) {
      const holder = verdict.does === 'hold' ? verdict.by : null;
      const ruleId = standing?.rule ?? holder;
      const entry: JournalEntry = {
        targetId: target.id,
        askId,
        at: find(target.id)?.at ?? Date.now(),
        requesterId: requester.userId,
        requester: requester.displayName,
        ref,
        file,
        ask,
        came: standing ? 'auto' : holder ? 'held' : 'asked',
        state: standing ? 'sent' : 'held',
        ...(ruleId && { ruleId, ruleWords: core.rules.book.find(ruleId)?.words ?? '' }),
      };
      return put([entry, ...entries().filter(({ targetId }) => targetId !== entry.targetId)]);
    },
    async noteValueAsk({ target: { id: targetId }, requester: { userId: requesterId } }) {
      const since = Date.now() - LATELY_MS;
      const lately = (kept.value.valueAsks ?? []).filter(({ at }) => at > since);
      // One that is looked for again counts once.
      if (!lately.some((one) => one.targetId === targetId)) {
        lately.push({ targetId, requesterId, at: Date.now() });
        kept.value.valueAsks = lately.slice(-MOST);
        await kept.keep();
      }
      return lately.filter((one) => one.requesterId === requesterId).length;
    },
    async noteUnsent(targetId) {
      const isStopped = find(targetId)?.state === 'stopped';
      if (!isStopped) await change(targetId, { came: 'asked', state: 'held' });
    },
    change,
  };
}

/** Hears what becomes of the asks that it knows. */
export function followAsks(core: AgentCore, journal: AskJournal): void {
  core.afterSend.add(async ({ ask, deliveryId, path, rule }) => {
    const entry = journal.find(ask.target.id);
    if (!entry) return;
    const deliveryIds = [...new Set([...(entry.deliveryIds ?? []), deliveryId])];
    if (rule !== null) {
      // Its stop came too late.
      const isLate = entry.state === 'stopped';
      return journal.change(entry.targetId, { deliveryIds, ...(isLate && { state: 'sent' }) });
    }
    const byHand = { at: Date.now(), path, ...(path === entry.file.path && { family: entry.file.family }) };
    const came = entry.came === 'held' ? 'held' : 'asked';
    await journal.change(entry.targetId, { deliveryIds, byHand, came, state: 'sent' });
  });
  core.service?.on((event) => {
    if (event.type !== 'update') return;
    const { targetId, status } = event.data;
    const entry = journal.find(targetId);
    if (entry?.came !== 'held' || entry.state !== 'held') return;
    const state =
      status === 'DECLINED' ? 'declined' : status === 'CANCELLED' || status === 'EXPIRED' ? 'over' : null;
    if (state) void journal.change(entry.targetId, { state }).catch(() => {});
  });
}

/** Who asks, as the rules look at it. */
export function ruledAsk(core: AgentCore, ask: ReceivedAsk, autoSendAllowed: boolean): RuledAsk {
  return {
    requesterId: ask.requester.userId,
    workspaceId: ask.workspaceId,
    scope: ask.scope,
    self: ask.requester.userId === core.person.userId,
    connectionId: ask.via === 'connection' ? (ask.connection?.id ?? 'unknown') : null,
    autoSendAllowed,
  };
}
