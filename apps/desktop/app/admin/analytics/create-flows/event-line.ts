// One event of a run, in a line.
import type { CreateFlowEvent } from '#shared/service/create-runs.ts';

/**
 * Turns an event into a label and a detail by its type: a card tells its operation and summary, an
 * end tells where and why, and the rest list the fields of their payload.
 */
export interface EventLine {
  label: string;
  detail: string;
}

export function eventLine({
  type,
  kind,
  payload,
}: Pick<CreateFlowEvent, 'type' | 'kind'> & { payload?: object }): EventLine {
  const told = (payload ?? {}) as Record<string, unknown>;
  if (type === 'card') {
    const { op = '', summary } = told;
    return { label: `${kind} · ${textOf(op)}`, detail: typeof summary === 'string' ? summary : '' };
  }
  if (type === 'end') {
    const { step, reason } = told;
    const parts = [`at ${step === undefined || step === null ? '—' : textOf(step)}`];
    if (typeof reason === 'string' && reason) parts.push(`reason: ${reason}`);
    return { label: `ENDED · ${kind}`, detail: parts.join(' · ') };
  }
  // Both stay readable in the replay, where an opened row shows the whole payload.
  const details = Object.entries(told).filter(([name]) => name !== 'v' && name !== 'step');
  return {
    label: `action · ${kind}`,
    detail: details.map(([name, value]) => `${name}: ${textOf(value)}`).join(' · '),
  };
}

/**
 * JSON.stringify gives undefined for a value such as undefined itself, and the ?? makes that an
 * empty text.
 */
const textOf = (value: unknown): string => (typeof value === 'string' ? value : (JSON.stringify(value) ?? ''));
