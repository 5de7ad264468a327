// What is typed in the panel can also be asked of others. The asks of one press go out one after another; a press that failed
// halfway goes on where it stopped.
import { useCallback, useEffect, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { playHaptic } from '../../companion/sensory/browser-haptics.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { planAsks } from '../people/ask-plan.ts';
import { noteAsked } from '../people/asked-groups.ts';
import type { AskDestination } from '../people/destination.ts';
import { RECENT_MAX, readStore, writeStore } from './asked-store.ts';
import { selfRefusal } from './self-refusal.ts';

export interface SentAsk {
  asks: TeammateAsk[];
  text: string;
  dest: AskDestination;
  at: number;
}

export interface PanelAsk {
  /** True when everybody was asked. */
  ask(words: string, dest: AskDestination, selfWs: string | null): Promise<boolean>;
  /** The last one. It stays until another takes its place. */
  sent: SentAsk | null;
  busy: boolean;
  error: 'noComputer' | 'failed' | null;
}

/** What a press has got done so far. */
interface Press {
  /** The same words to the same people. */
  of: string;
  /**
   * One id for each planned ask, at the same index. They outlive a failed press, so a second try
   * sends an ask again under the id it had the first time.
   */
  ids: string[];
  /**
   * Answers by the index of their ask. After a failure it is filled up to the ask that failed.
   */
  made: TeammateAsk[];
}

const log = createLogger('summon');

/**
 * `ask` sends what `planAsks` makes of the destination and keeps the result in `sent`; `useNewsOf`
 * then replaces the asks in `sent` as the host reports on them. The press in progress lives in
 * refs, so that changing it causes no render and a later call finds it again.
 */
export function usePanelAsk(host: TeammateHost): PanelAsk {
  const [sent, setSent] = useState<SentAsk | null>(null);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<PanelAsk['error']>(null);
  // Set at once, whereas the `busy` state shows up with the next render. A second call before that
  // render is refused by this one.
  const isBusy = useRef(false);
  const press = useRef<Press | null>(null);
  useNewsOf(host, sent, setSent);

  const ask = useCallback(
    async (words: string, dest: AskDestination, selfWs: string | null): Promise<boolean> => {
      const text = words.trim();
      const { asks } = planAsks(dest, selfWs);
      if (!text || isBusy.current || asks.length === 0) return false;
      // The trimmed text and the planned asks make up the key. If a word or a person changes, the
      // key differs and the press starts over with new ids; if nothing changed, the old ids and
      // answers are used again.
      const of = JSON.stringify([text, asks]);
      if (press.current?.of !== of) press.current = { of, ids: asks.map(() => crypto.randomUUID()), made: [] };
      const { ids, made } = press.current;
      isBusy.current = true;
      setBusy(true);
      setError(null);
      try {
        for (const [at, planned] of asks.entries()) {
          // Skips what has been answered. Of three asks where the second failed, `made` holds one:
          // the next press passes over index 0, repeats index 1 with its old id, then goes on to
          // index 2.
          made[at] ??= await host.ask({ ...planned, text, clientRequestId: ids[at] });
        }
        // Without this, the same words to the same people would count as the finished press next
        // time, and nothing would be sent.
        press.current = null;
        const userIds = dest.people.map(({ userId }) => userId);
        remember(userIds);
        setSent({ asks: made, text, dest, at: Date.now() });
        playHaptic('generic');
        log.info('[summon] asked', {
          asks: asks.length,
          people: userIds.length,
          team: dest.team !== null,
          textLen: text.length,
        });
        return true;
      } catch (failure) {
        log.warn('[summon] ask failed', { err: errCode(failure) });
        setError(selfRefusal(failure).kind === 'noComputer' ? 'noComputer' : 'failed');
        return false;
      } finally {
        isBusy.current = false;
        setBusy(false);
      }
    },
    [host],
  );
  return { ask, sent, busy, error };
}

function remember(asked: readonly string[]): void {
  const { groups, recent } = readStore();
  writeStore({
    groups: noteAsked(groups, asked, Date.now()),
    recent: [...new Set([...asked, ...recent])].slice(0, RECENT_MAX),
  });
}

/** Reads the sent asks again whenever something happens to them. */
function useNewsOf(
  host: TeammateHost,
  sent: SentAsk | null,
  setSent: (change: (now: SentAsk | null) => SentAsk | null) => void,
): void {
  // A string rather than an array, because the effect compares by value: rereading puts new
  // objects into `sent`, but the ids stay equal, so the subscription isn't torn down and made
  // again.
  const all = sent?.asks.map(({ id }) => id).join(' ') ?? '';
  useEffect(() => {
    if (!all || !host.askById) return;
    const ids = all.split(' ');
    let isCurrent = true;
    async function reread(): Promise<void> {
      // One failed read doesn't lose the others; an ask without news keeps the record it had.
      const read = await Promise.allSettled(ids.map((id) => host.askById!(id, 'sent')));
      const news = read.flatMap((one) =>
        one.status === 'fulfilled' && one.value ? [one.value as TeammateAsk] : [],
      );
      // The ids may have changed, or the panel gone, while the reads were under way.
      if (!isCurrent) return;
      setSent((now) => {
        const asks = now?.asks.map((ask) => news.find(({ id }) => id === ask.id) ?? ask);
        return now && { ...now, asks: asks! };
      });
    }
    const off = host.subscribe((event) => {
      // An update names its ask and counts if that is one of ours. The types in `NEWS` are taken
      // without looking at an id.
      const isAbout = event.type === 'update' ? ids.includes(event.askId) : NEWS.has(event.type);
      if (isAbout) void reread();
    });
    return () => {
      isCurrent = false;
      off();
    };
  }, [host, all, setSent]);
}

/** They may be about any ask. */
const NEWS: ReadonlySet<string> = new Set(['resync', 'transfer-progress']);
