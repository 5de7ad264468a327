// What waits to be looked at, and the way there.
import { type ReactNode, useEffect, useState } from 'react';
import type { TriageCounts } from '#shared/service/admin/command-center.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { fmtExact } from '../charts/numbers.ts';
import { sidebarSections } from '../frame/sections.ts';
import { api } from '../requests/api.ts';
import './command-center.css';

const CARDS = [
  { label: 'Open tickets', count: 'open', section: 'tickets' },
  { label: 'Open bugs', count: 'bug', section: 'bugs' },
  { label: 'Support', count: 'support', section: 'support' },
  { label: 'Moderation', count: 'moderation', section: 'moderation' },
] as const;

export type TriageSection = (typeof CARDS)[number]['section'];

export interface TriageRowProps {
  openSection(section: TriageSection): void;
  /** Asks anew whenever it changes. */
  signal: number;
}

export function TriageRow({ openSection, signal }: TriageRowProps): ReactNode {
  const [counts, setCounts] = useState<Partial<TriageCounts> | null>(null);
  const listed = sidebarSections(useStore(session).user ?? {});
  // biome-ignore lint/correctness/useExhaustiveDependencies: the signal says that there may be others.
  useEffect(() => {
    const end = new AbortController();
    api<Partial<TriageCounts>>('GET', '/api/v1/sys-admin/tickets/counts', undefined, end.signal)
      .then((found) => {
        // An answer that can't be read isn't "nothing waits".
        if (!end.signal.aborted) setCounts('open' in found ? found : null);
      })
      // What was there before has just changed.
      .catch(() => !end.signal.aborted && setCounts(null));
    return () => end.abort();
  }, [signal]);
  return (
    <div className="cc-triage">
      {CARDS.map(({ label, count, section }) => (
        <TriageCard
          key={section}
          label={label}
          count={counts && (counts[count] ?? 0)}
          onOpen={listed.includes(section) ? () => openSection(section) : null}
        />
      ))}
    </div>
  );
}

export interface TriageCardProps {
  label: string;
  /** Null while nobody knows. */
  count: number | null;
  /** Null for whoever hasn't the section. */
  onOpen: (() => void) | null;
}

export function TriageCard({ label, count, onOpen }: TriageCardProps): ReactNode {
  const look = { className: 'cc-card', 'data-some': (count ?? 0) > 0 || undefined };
  const content = (
    <>
      <span>{label}</span>
      <strong>{count === null ? '—' : fmtExact(count)}</strong>
    </>
  );
  if (!onOpen) return <div {...look}>{content}</div>;
  return (
    <button type="button" {...look} onClick={onOpen}>
      {content}
      <small>open →</small>
    </button>
  );
}
