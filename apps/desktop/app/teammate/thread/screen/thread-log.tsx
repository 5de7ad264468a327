// The rows of the open thread, its last ones first in sight. They are drawn between the person's letters: a long history holds
// up nobody who types.
import {
  Fragment,
  memo,
  type ReactNode,
  useDeferredValue,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import type { AskDecision } from '#shared/teammate/records/asks.ts';
import { isLocalContext } from '../../../core/host/host.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useStore } from '../../../core/store.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { dayLabel, midnight } from '../../summon/people/day-label.ts';
import { threadExtItems, threadExtVersion } from '../extensions/registry.ts';
import { AnswerTo } from '../rows/answer-to.tsx';
import { useEntrance } from '../rows/motion/entrance.ts';
import { ThreadRow } from '../rows/thread-row.tsx';
import type { ThreadEnv } from '../thread-env.ts';
import { answerWords } from '../view-model/answer-words.ts';
import { itemsOf } from '../view-model/items.ts';
import { recentOf } from '../view-model/recent.ts';
import type { ThreadExtItem, ThreadItem } from '../view-model/thread.ts';
import { follow } from './follow.ts';
import { OwnerWelcome } from './owner-welcome.tsx';

/** How many rows are drawn at first, and with each look further back. */
const SHOWN = 60;
/** In pixels: whoever is so near the end sees what comes. */
const NEAR = 120;

export interface ThreadRows {
  items: (ThreadItem | ThreadExtItem)[];
  hasEarlier: boolean;
  showEarlier(): void;
}

export function ThreadLog(props: { env: ThreadEnv; rows: ThreadRows }): ReactNode {
  const { env, rows } = props;
  const newest = useMemo(() => ({ env, rows }), [env, rows]);
  return <Log {...useDeferredValue(newest)} />;
}

const Log = memo(function Log({ env, rows }: { env: ThreadEnv; rows: ThreadRows }): ReactNode {
  const { t, th, locale } = env;
  const { items, hasEarlier, showEarlier } = rows;
  const entering = useEntrance(
    th.key,
    items.slice(-SHOWN).map(({ key }) => key),
  );
  const log = useFollowing(items);
  const answers = useMemo(() => answerWords(items), [items]);
  const days = daysIn(items, t, locale);
  return (
    <div ref={log} className="tt-log" role="log" aria-label={th.name}>
      {hasEarlier && <Button onClick={showEarlier}>{t('teammate.thread.earlier')}</Button>}
      {items.map((item) => (
        <Fragment key={item.key}>
          {days.has(item.key) && <h3 className="tt-day">{days.get(item.key)}</h3>}
          {answers.has(item.key) && (
            <AnswerTo
              words={answers.get(item.key)!}
              side={item.type === 'sent' || item.type === 'declined' ? 'mine' : 'theirs'}
            />
          )}
          <ThreadRow item={item} env={env} live={entering.get(item.key)} />
        </Fragment>
      ))}
      {th.key === 'self' && !isLocalContext() && <OwnerWelcome {...env} />}
      {items.length === 0 && th.connection?.status !== 'PENDING' && (
        <p className="tt-empty">
          {th.kind === 'self'
            ? t(isLocalContext() ? 'teammate.w3.summon.home.empty' : 'teammate.thread.emptySelf')
            : th.kind === 'firm'
              ? t('teammate.thread.emptyFirm', { name: th.name })
              : t('teammate.thread.emptyLine', { name: th.name })}
        </p>
      )}
    </div>
  );
});

/** What stands above the first row of each day. Whoever has only today sees no day. */
function daysIn(items: ThreadRows['items'], t: Translate, locale: string): ReadonlyMap<string, string> {
  const now = Date.now();
  let before = midnight(now);
  return new Map(
    items.flatMap(({ key, at }) => {
      const day = Math.min(midnight(at), midnight(now));
      const isNew = day !== before;
      before = day;
      return isNew ? [[key, dayLabel(at, locale, t, now)] as const] : [];
    }),
  );
}

/** What is new at the end comes in sight, unless the person reads further up; what is new above moves nothing. */
function useFollowing(items: ThreadRows['items']) {
  const log = useRef<HTMLDivElement>(null);
  const before = useRef({ lastKey: '', firstKey: '', height: 0 });
  const last = items.at(-1);
  const [lastKey, firstKey] = [last?.key ?? '', items[0]?.key ?? ''];
  // biome-ignore lint/correctness/useExhaustiveDependencies: it follows what is first and last.
  useLayoutEffect(() => {
    const place = log.current!;
    const { lastKey: formerLast, firstKey: formerFirst, height } = before.current;
    const toEnd = height - place.scrollTop - place.clientHeight;
    before.current = { lastKey, firstKey, height: place.scrollHeight };
    if (formerLast !== lastKey) {
      const isOwn = last?.type === 'ask-out';
      const hasCome = formerLast && last?.type === 'arrival';
      if (!formerLast || isOwn || toEnd < NEAR) follow(place, hasCome ? lastKey : null, true);
    } else if (formerFirst !== firstKey) {
      place.scrollTop = place.scrollHeight - toEnd - place.clientHeight;
    }
  }, [lastKey, firstKey]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it watches the last row.
  useEffect(() => {
    // A dock that opens or grows takes room at the end, where the ask stands that it is about; and what has come grows as it
    // is opened.
    const place = log.current!;
    const arrivalKey = last?.type === 'arrival' ? lastKey : null;
    let isAtEnd = true;
    let top = Number.POSITIVE_INFINITY;
    const note = (): void => {
      const isNear = place.scrollHeight - place.scrollTop - place.clientHeight < NEAR;
      // What grows while the log moves takes nobody away from its end: only whoever moves it up leaves.
      if (isNear || place.scrollTop < top) isAtEnd = isNear;
      top = place.scrollTop;
    };
    const resized = new ResizeObserver(() => {
      if (isAtEnd) follow(place, arrivalKey, true);
    });
    note();
    resized.observe(place);
    const watchLast = (): void => void (place.lastElementChild && resized.observe(place.lastElementChild));
    watchLast();
    // A row may draw itself later than it is told of.
    const drawn = new MutationObserver(watchLast);
    drawn.observe(place, { childList: true });
    place.addEventListener('scroll', note);
    return () => {
      drawn.disconnect();
      resized.disconnect();
      place.removeEventListener('scroll', note);
    };
  }, [lastKey]);
  return log;
}

/** The last rows, and further back with each `showEarlier`. */
export function useThreadRows(
  { th, tm }: ThreadEnv,
  decidedHere: Readonly<Record<string, AskDecision>>,
): ThreadRows {
  const version = useStore(threadExtVersion);
  const deviceId = tm.state.device?.id ?? null;
  const [most, setMost] = useState(SHOWN);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the areas tell when their items are others.
  return useMemo(() => {
    const now = Date.now();
    const added = threadExtItems(th, { now, deviceId });
    const recent = recentOf(th, most, decidedHere);
    const own = itemsOf(recent, { now, decidedHere, whole: th });
    const items = added.length ? [...own, ...added].sort((a, b) => a.at - b.at) : own;
    return {
      items: items.slice(-most),
      hasEarlier: recent !== th || items.length > most,
      showEarlier: () => setMost(most + SHOWN),
    };
  }, [th, decidedHere, deviceId, version, most]);
}
