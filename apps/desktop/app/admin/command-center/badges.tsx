// Small marks and boxes that say how bad something is.
import type { ReactNode } from 'react';
import type { Incident, Severity } from '#shared/service/admin/command-center.ts';
import { fmtExact } from '../charts/numbers.ts';
import { toned } from '../kit/tones.ts';
import './command-center.css';
import { TONE_OF } from './severity.ts';

/** A muted one is over. */
export function SevBadge({ code, muted = false }: { code: Incident['code']; muted?: boolean }): ReactNode {
  // React would write a false data attribute as "false", and a style that asks just for its
  // presence would still match. Undefined leaves it out.
  return (
    <span className="cc-sev" data-code={code} data-muted={muted || undefined}>
      {code}
    </span>
  );
}

export interface RedStatProps {
  label: string;
  value: ReactNode;
  sub: ReactNode;
  severity: Severity;
}

export function RedStat({ label, value, sub, severity }: RedStatProps): ReactNode {
  // With 'ok' the spread gets `false`, which adds nothing, so the box keeps the plain look of its
  // class. CountPill differs: it takes a tone for 'ok' too.
  return (
    <div className="cc-red" {...(severity !== 'ok' && toned(TONE_OF[severity]))}>
      <span>{label}</span>
      <strong>{value}</strong>
      <small>{sub}</small>
    </div>
  );
}

export function CountPill(props: { label: string; value: number; severity: Severity }): ReactNode {
  const { label, value, severity } = props;
  return (
    <div className="cc-count" {...toned(TONE_OF[severity])}>
      <strong>{fmtExact(value)}</strong>
      <span>{label}</span>
    </div>
  );
}

/**
 * Keeps no state of its own: the parent has to change `active` after a click, and aria-pressed
 * tells screen readers which way it stands.
 */
export function IssueChip(props: { label: string; active: boolean; onClick(): void }): ReactNode {
  const { label, active, onClick } = props;
  return (
    <button type="button" className="cc-chip" aria-pressed={active} onClick={onClick}>
      {label}
    </button>
  );
}

/** Whether news comes by itself, or is asked for. */
export function LiveIndicator({ connected }: { connected: boolean }): ReactNode {
  // The tooltip and the word in the mark both follow `connected`, so they have to be changed
  // together.
  const title = connected
    ? 'Realtime channel connected — new events surface instantly'
    : 'Realtime channel offline — falling back to the 5-8s poll';
  return (
    <span className="cc-live" data-live={connected || undefined} title={title}>
      <i aria-hidden="true" />
      {connected ? 'live' : 'polling'}
    </span>
  );
}
