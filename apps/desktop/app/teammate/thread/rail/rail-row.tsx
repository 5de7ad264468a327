// One thread in the rail: who, what has happened there last, and whether it waits on the person.
import { Building2, Laptop, Smartphone, Users } from 'lucide-react';
import type { ReactNode } from 'react';
import { Av } from '../../summon/people/avatar.tsx';
import type { TeammateThread } from '../view-model/thread.ts';
import type { Attention } from './rail-view.ts';
import { type RailWords, railTime, rowName, subLine } from './rail-words.ts';

interface RailRowProps {
  thread: TeammateThread;
  attention: Attention | undefined;
  isCurrent: boolean;
  /** The Tab key leads to it. */
  isReached: boolean;
  words: RailWords;
  onOpen(key: string): void;
}

export function RailRow({ thread, attention, isCurrent, isReached, words, onOpen }: RailRowProps): ReactNode {
  const { t, now, locale } = words;
  const { key, kind, open, lastAt, pinned } = thread;
  return (
    <button
      type="button"
      className="tt-rail-row"
      data-thread-key={key}
      data-pinned={pinned || undefined}
      tabIndex={isReached ? 0 : -1}
      aria-current={isCurrent ? 'page' : undefined}
      onClick={() => onOpen(key)}
    >
      <RowFace thread={thread} />
      <span className="tt-rail-words">
        <span className="tt-rail-name">
          <bdi>{rowName(thread, words)}</bdi>
          {kind === 'client' && <span className="tt-rail-tag">{t('teammate.conn.ask.clientTag')}</span>}
        </span>
        <span className="tt-rail-sub" data-attention={attention?.k}>
          <bdi>{subLine(thread, attention, words)}</bdi>
        </span>
      </span>
      <span className="tt-rail-end">
        {lastAt > 0 && <time dateTime={new Date(lastAt).toISOString()}>{railTime(lastAt, now, locale)}</time>}
        {open > 0 && (
          <span className="tt-rail-open">
            <span className="ds-hidden-text">{t('teammate.main.yourTurn')}: </span>
            {t('teammate.thread.rail.badge', { count: open })}
          </span>
        )}
      </span>
    </button>
  );
}

const GLYPHS = { team: Users, phone: Smartphone, laptop: Laptop, firm: Building2 };

function RowFace({ thread }: { thread: TeammateThread }): ReactNode {
  const { key, name, userId, avatarUrl = null, online } = thread;
  const kind = faceKind(thread);
  const Glyph = kind !== 'person' && GLYPHS[kind];
  return (
    <Av
      name={name}
      id={userId ?? key}
      url={avatarUrl}
      live={online === true}
      {...(Glyph && { kind, glyph: <Glyph size={18} /> })}
    />
  );
}

function faceKind({ kind, askingDeviceId }: TeammateThread): keyof typeof GLYPHS | 'person' {
  if (kind === 'self') return askingDeviceId ? 'phone' : 'laptop';
  return kind === 'client' ? 'person' : kind;
}
