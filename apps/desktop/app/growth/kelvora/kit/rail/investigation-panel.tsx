// The open question in short, with the ways to read more of it.
import type { ReactNode } from 'react';
import type { Investigation, Signal } from '#shared/service/growth/kelvora.ts';
import { labelOf } from '../../model/labels.ts';
import { chunk } from '../../words/fit-text.ts';
import { daysSince, shortDate } from '../when.ts';
import { KV, Opener } from './rows.tsx';
import { SignalRow } from './signal-row.tsx';

/** The texts that open from here in the work column. */
export type Reading = 'why' | 'blocks' | 'linked';

export interface InvestigationPanelProps {
  inv: Investigation;
  /** Of the belief that the question is about, with the reason for it. */
  signal?: Signal | null;
  note?: string | null;
  evidenceCount: number;
  /** Those at the top rung. */
  hardCount: number;
  linkedCount: number;
  /** Which rows are open; "sig" is that of the signal. */
  open: Readonly<Record<string, boolean>>;
  onToggle(row: string): void;
  reading: Reading | null;
  onRead(reading: Reading): void;
}

export function InvestigationPanel(props: InvestigationPanelProps): ReactNode {
  const { inv, signal, note, evidenceCount, hardCount, linkedCount, open, onToggle, reading, onRead } = props;
  const days = daysSince(inv.createdAt);
  const blocked = inv.blockedDecisions.length;
  const opener = (key: Reading, title: string): ReactNode => (
    <Opener title={title} on={reading === key} onOpen={() => onRead(key)} />
  );
  return (
    <>
      <SignalRow
        signal={signal}
        note={chunk(note).join(' ')}
        open={open.sig ?? false}
        onToggle={() => onToggle('sig')}
      />
      <KV k="Category" v={labelOf(inv.primaryAssumption?.category) || '—'} />
      <KV k="Evidence" v={`${evidenceCount} bearing · ${hardCount} hard`} />
      <KV k="Opened" v={shortDate(inv.createdAt) + (days ? ` · day ${days}` : '')} />
      <KV k="State" v={labelOf(inv.status)} />
      {opener('why', 'Why this question')}
      {blocked > 0 && opener('blocks', `What it blocks · ${blocked}`)}
      {linkedCount > 0 && opener('linked', `Linked · ${linkedCount}`)}
    </>
  );
}
