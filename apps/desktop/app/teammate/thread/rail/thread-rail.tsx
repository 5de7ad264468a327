// Whom and what the person can ask: people and computers, below them clients and firms.
import { ChevronRight, ShieldAlert } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useMemo, useRef } from 'react';
import { isLocalContext } from '../../../core/host/host.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';
import { useTeamShare } from '../reach/use-team-share.ts';
import { useFlip } from '../rows/motion/flip.ts';
import type { TeammateThread } from '../view-model/thread.ts';
import './rail.css';
import { fieldLabelKey } from '../answers/field-words.ts';
import { RailRow, rowFacts } from './rail-row.tsx';
import { type Attention, railView, type TopRow, topKey } from './rail-view.ts';
import { type RailWords, topWords } from './rail-words.ts';
import { sharingWords } from './sharing-words.ts';

export interface ThreadRailProps {
  threads: readonly TeammateThread[];
  /** The open thread's key. */
  current: string | null;
  tm: TeammateModel;
  host: Pick<TeammateHost, 'caps'>;
  /** The teammate is all that this window shows. */
  standalone?: boolean;
  /** The name of what was sent for a target, where it is known here. */
  sentName(targetId: string): string | undefined;
  onOpen(key: string): void;
  onOpenYou(section: string): void;
}

export function ThreadRail(props: ThreadRailProps): ReactNode {
  const { threads, current, tm, standalone = false, onOpen, onOpenYou } = props;
  const { t } = useTranslation();
  const { keyWarnings: warnings, deviceNotices: notices } = tm.state;
  const view = useMemo(() => railView(threads, { warnings, notices }), [threads, warnings, notices]);
  const words = useRailWords(props);
  const own = view.chats.find(({ key }) => key === 'self');
  const openTop = (row: TopRow): void => {
    // Whoever has a new key, and no thread, is told of beside the devices.
    if (row.k === 'own-device' && own) onOpen(own.key);
    else onOpenYou('devices');
  };
  // One row takes the Tab key; the arrows lead to the others.
  const all = [...view.chats, ...view.outside];
  const reached = all.some(({ key }) => key === current) ? current : all[0]?.key;
  const list = useRef<HTMLElement>(null);
  useFlip(
    list,
    all.map(({ key }) => key),
    'rail',
    'data-thread-key',
  );
  const rowOf = (thread: TeammateThread): ReactNode => (
    <RailRow
      key={thread.key}
      {...rowFacts(thread, attentionOf(view.attention[thread.key], standalone), words)}
      isCurrent={thread.key === current}
      isReached={thread.key === reached}
      onOpen={onOpen}
    />
  );
  return (
    <nav ref={list} className="tt-rail" aria-label={t('teammate.thread.rail.label')} onKeyDown={moveFocus}>
      {view.top.map((row) => (
        <button key={topKey(row)} type="button" className="tt-rail-top" onClick={() => openTop(row)}>
          <ShieldAlert size={18} aria-hidden="true" />
          <span>{topWords(row, t)}</span>
          <ChevronRight size={16} aria-hidden="true" />
        </button>
      ))}
      {view.chats.map(rowOf)}
      {view.outside.length > 0 && <h3 className="tt-rail-head">{t('teammate.thread.rail.outside')}</h3>}
      {view.outside.map(rowOf)}
    </nav>
  );
}

/** Inside the whole program, devices are told of elsewhere. */
function attentionOf(attention: Attention | undefined, standalone: boolean): Attention | undefined {
  return standalone || attention?.k === 'safety' ? attention : undefined;
}

function useRailWords({ tm, host, sentName }: ThreadRailProps): RailWords {
  const { t, locale } = useTranslation();
  const share = useTeamShare(tm, host);
  const { device, files } = tm.state;
  return {
    t,
    locale,
    now: Date.now(),
    deviceId: device?.id ?? null,
    thisComputer: host.caps.searchesHere,
    // Without a service, nobody asks.
    computerLine: isLocalContext() ? t('teammate.w3.summon.home.entry') : sharingWords(tm, share, t, locale),
    fileName: (deliveryId) => {
      const slot = files[deliveryId];
      if (slot?.state !== 'ready') return undefined;
      const { name, answer } = slot.file;
      // A value came without a file: "Invoice number".
      return answer ? t(fieldLabelKey(answer.items[0].fieldId)) : name || undefined;
    },
    sentName,
  };
}

function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>('.tt-rail-row')];
  const at = rows.indexOf(event.target as HTMLElement);
  const next = { ArrowDown: at + 1, ArrowUp: at - 1, Home: 0, End: rows.length - 1 }[event.key];
  if (at < 0 || next === undefined) return;
  event.preventDefault();
  rows[next]?.focus();
}
