// The history of a company as a short timeline: what belongs together is one row.
import type { HistoryEvent, HistoryType } from '#shared/service/growth/kelvora.ts';
import { labelOf } from '../model/labels.ts';
import { say } from '../words/say.ts';

export interface HistoryRow {
  /** The newest of those in this row. */
  event: HistoryEvent;
  line: string;
  /** What kind of event it is, and a detail. */
  sub: string;
  /** So many events are in this row. */
  n: number;
}

const KINDS: Readonly<Partial<Record<HistoryType, string>>> = {
  COMPANY_NAMED: 'Company',
  SNAPSHOT_WRITTEN: 'Snapshot',
  SNAPSHOT_CORRECTED: 'Correction',
  BELIEF_WRITTEN: 'Belief',
  QUESTION_OPENED: 'Question',
  QUESTION_CLOSED: 'Question',
  EXPERIMENT_DESIGNED: 'Experiment',
  EXPERIMENT_MOVED: 'Experiment',
  OBSERVATION_RECORDED: 'Observation',
  SIGNAL_MOVED: 'Belief',
  CONFIDENCE_MOVED: 'Belief',
  DECISION_RECORDED: 'Decision',
};

/** How several new records are called together. */
const PLURALS: Readonly<Partial<Record<HistoryType, string>>> = {
  BELIEF_WRITTEN: 'beliefs written down',
  QUESTION_OPENED: 'questions opened',
  EXPERIMENT_DESIGNED: 'experiments designed',
  OBSERVATION_RECORDED: 'observations recorded',
  DECISION_RECORDED: 'decisions recorded',
};
const CREATED = /^\w+ (?:written down|opened|designed|recorded)\b/i;

export function eventLine({ type, summary }: HistoryEvent): Pick<HistoryRow, 'line' | 'sub'> {
  const kind = KINDS[type] ?? labelOf(type);
  const text = say(summary.replace(/^KELVORA — /, ''));
  const colon = text.lastIndexOf(': ');
  const change = text.slice(colon + 2);
  if (colon > 0 && change.includes('→')) {
    const changed = text.slice(0, colon);
    const [before, after] = [beforeFirst(change), change.slice(change.indexOf('→') + 1).trim()];
    if (before && before === after) return { line: changed, sub: `${kind} · unchanged at ${before}` };
    return { line: change, sub: `${kind} · ${changed}` };
  }
  return { line: text, sub: kind + (/\bkelvora\b/i.test(summary) ? ' · kelvora' : '') };
}

/** Takes the newest event first. Moves of one record in a row are one move, and so are new records of one kind. */
export function historyRows(events: readonly HistoryEvent[]): HistoryRow[] {
  const rows: HistoryRow[] = [];
  for (const event of events) {
    const { line, sub } = eventLine(event);
    if (/·\s*unchanged at /.test(sub)) continue;
    const last = rows.at(-1);
    const isSameKind = last?.event.type === event.type;
    const plural = PLURALS[event.type];
    if (isSameKind && event.entityId && last.event.entityId === event.entityId && isMove(last.line, line)) {
      last.line = `${beforeFirst(line)} → ${last.line.slice(last.line.lastIndexOf('→') + 1).trim()}`;
      last.n++;
    } else if (isSameKind && plural && [line, eventLine(last.event).line].every((one) => CREATED.test(one))) {
      last.n++;
      last.line = `${last.n} ${plural}`;
      last.sub = KINDS[event.type] ?? labelOf(event.type);
    } else rows.push({ event, line, sub, n: 1 });
  }
  return rows;
}

function isMove(...lines: string[]): boolean {
  return lines.every((line) => line.includes('→'));
}

function beforeFirst(change: string): string {
  return change.slice(0, change.indexOf('→')).trim();
}
