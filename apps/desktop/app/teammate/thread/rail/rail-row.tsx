// One thread in the rail: who, what has happened there last, and whether it waits on the person.
import { Building2, Laptop, Smartphone, Users } from 'lucide-react';
import { memo, type ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import { Av } from '../../summon/people/avatar.tsx';
import type { TeammateThread } from '../view-model/thread.ts';
import type { Attention } from './rail-view.ts';
import { type RailWords, railTime, rowName, subLine } from './rail-words.ts';

/** Texts and numbers alone: a row is drawn anew when one of them has changed. */
export interface RailRowFacts {
  /**
   * Ends up in data-thread-key, the attribute by which ThreadRail follows its rows when their
   * order changes, and is what a click hands to onOpen.
   */
  threadKey: string;
  name: string;
  sub: string;
  attention: Attention['k'] | undefined;
  /** How many asks wait on the person. */
  open: number;
  pinned: boolean;
  isClient: boolean;
  /** Of what has happened last; empty before anything has. */
  time: string;
  face: keyof typeof GLYPHS | 'person';
  /** Of the person, or of the thread. */
  faceId: string;
  avatarUrl: string | null;
  live: boolean;
}

/**
 * Flattens a thread into strings, numbers and booleans, so that the shallow comparison of memo can
 * tell whether a row changed. The words stay out of the result, since useRailWords builds a new
 * object on each render and a row that got it would be drawn every time.
 */
export function rowFacts(
  thread: TeammateThread,
  attention: Attention | undefined,
  words: RailWords,
): RailRowFacts {
  const { key, kind, userId, avatarUrl, online, open, lastAt, pinned, hasLeft } = thread;
  // A lastAt of 0 stands for nothing yet and gives an empty time, where formatting it would give a
  // date in 1970. Comparing pinned and online with true turns a missing flag into false.
  return {
    threadKey: key,
    name: rowName(thread, words),
    sub: subLine(thread, attention, words),
    attention: attention?.k,
    open,
    pinned: pinned === true,
    isClient: kind === 'client' && !hasLeft,
    time: lastAt > 0 ? railTime(lastAt, words.now, words.locale) : '',
    face: faceKind(thread),
    faceId: userId ?? key,
    avatarUrl: avatarUrl ?? null,
    live: online === true,
  };
}

/**
 * Of these props onOpen alone is compared by identity: a new function on each render of the parent
 * would have each row drawn again.
 */
interface RailRowProps extends RailRowFacts {
  isCurrent: boolean;
  /** The Tab key leads to it. */
  isReached: boolean;
  onOpen(key: string): void;
}

export const RailRow = memo(function RailRow(props: RailRowProps): ReactNode {
  const { t } = useTranslation();
  const { threadKey, name, sub, attention, open, pinned, isClient, time } = props;
  const { face, faceId, avatarUrl, live, isCurrent, isReached, onOpen } = props;
  // False for a person, and then Av gets neither kind nor glyph.
  const Glyph = face !== 'person' && GLYPHS[face];
  // Rows with tabIndex -1 are skipped by Tab but can still take focus from code, which moveFocus
  // in ThreadRail needs. The bdi elements keep a name or line written from right to left from
  // reordering what stands beside it.
  return (
    <button
      type="button"
      className="tt-rail-row"
      data-thread-key={threadKey}
      data-pinned={pinned || undefined}
      tabIndex={isReached ? 0 : -1}
      aria-current={isCurrent ? 'page' : undefined}
      onClick={() => onOpen(threadKey)}
    >
      <Av
        name={name}
        id={faceId}
        url={avatarUrl}
        live={live}
        {...(Glyph && { kind: face, glyph: <Glyph size={18} /> })}
      />
      <span className="tt-rail-words">
        <span className="tt-rail-name">
          <bdi>{name}</bdi>
          {isClient && <span className="tt-rail-tag">{t('teammate.conn.ask.clientTag')}</span>}
        </span>
        <span className="tt-rail-sub" data-attention={attention}>
          <bdi>{sub}</bdi>
        </span>
      </span>
      <span className="tt-rail-end">
        {time && <span>{time}</span>}
        {open > 0 && (
          <span className="tt-rail-open">
            <span className="ds-hidden-text">{t('teammate.main.yourTurn')}: </span>
            {t('teammate.thread.rail.badge', { count: open })}
          </span>
        )}
      </span>
    </button>
  );
});

/**
 * The keys are part of the type of face as well, so a kind of thread that faceKind passes through
 * needs an entry here.
 */
const GLYPHS = { team: Users, phone: Smartphone, laptop: Laptop, firm: Building2 };

/**
 * A self thread with an askingDeviceId gets the phone whatever that device is, because only the
 * presence of the id is looked at. Clients are drawn as persons; the other kinds keep their own
 * name.
 */
function faceKind({ kind, askingDeviceId }: TeammateThread): RailRowFacts['face'] {
  if (kind === 'self') return askingDeviceId ? 'phone' : 'laptop';
  return kind === 'client' ? 'person' : kind;
}
