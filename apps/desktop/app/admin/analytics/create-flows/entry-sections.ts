// Runs by where they were begun, and by what they make. What can be made is listed also where nobody has asked for it.
import type { ChatStage, EntryRow, RunEntry } from '#shared/service/admin/analytics/create-flows.ts';
import { kindLabel as thingLabel } from '../generations/kinds.ts';
import { ENTRY_LABEL, FLOW_KIND } from './flow-words.ts';

interface Kind {
  kind: string;
  /** "vyr": written together with Vyr. */
  mode: string | null;
}

export const CATALOG: readonly Kind[] = [
  { kind: 'deck', mode: null },
  { kind: 'doc', mode: null },
  { kind: 'doc', mode: 'vyr' },
  { kind: 'page', mode: null },
  { kind: 'sheet', mode: null },
  { kind: 'form', mode: null },
  { kind: 'image', mode: null },
  { kind: 'infographic', mode: null },
  { kind: 'explainer', mode: null },
  { kind: 'project', mode: null },
];

export interface ViewRow extends Record<'started' | 'finished' | 'going', number> {
  key: string;
  label: string;
  /** Where most of the others were left. */
  leave: { key: string; n: number } | null;
}

export interface EntrySection extends Record<'started' | 'finished' | 'going', number> {
  entry: RunEntry;
  title: string;
  rows: ViewRow[];
}

export function entrySections(rows: readonly EntryRow[]): EntrySection[] {
  return (['feed', 'menu', 'chat'] as const).map((entry) => {
    const own = rows.filter((row) => row.entry === entry);
    const kinds = new Map([...CATALOG, ...own].map((kind) => [wordOf(kind), kind]));
    const views = [...kinds].map(([word, kind]) => {
      return viewRow(
        entry,
        kind,
        own.filter((row) => wordOf(row) === word),
      );
    });
    return { entry, title: ENTRY_LABEL[entry], rows: views, ...sums(views) };
  });
}

type Named = Pick<EntryRow, 'kind' | 'mode'>;

/** No mode is no mode, however it is said. */
const wordOf = ({ kind, mode }: Named): string => (mode ? `${kind}:${mode}` : kind);

function viewRow(entry: RunEntry, kind: Named, rows: readonly EntryRow[]): ViewRow {
  const leftAt = new Map<string, number>();
  for (const row of rows)
    for (const [key, n] of Object.entries(row.leftAt ?? {})) leftAt.set(key, (leftAt.get(key) ?? 0) + n);
  return { key: `${entry}:${wordOf(kind)}`, label: kindLabel(kind), ...sums(rows), leave: mostLeave(leftAt) };
}

function sums(rows: readonly { started: number; finished: number; going?: number }[]) {
  const sum = (of: (row: (typeof rows)[number]) => number): number =>
    rows.reduce((all, row) => all + of(row), 0);
  return {
    started: sum((row) => row.started),
    finished: sum((row) => row.finished),
    going: sum(({ going = 0 }) => going),
  };
}

function mostLeave(leftAt: ReadonlyMap<string, number>): ViewRow['leave'] {
  const [most] = [...leftAt].sort((a, b) => b[1] - a[1]);
  return most ? { key: most[0], n: most[1] } : null;
}

export function kindLabel({ kind, mode }: Named): string {
  if (!mode) return thingLabel(kind);
  return `${thingLabel(kind)}, ${mode === 'vyr' ? 'with Vyr' : mode}`;
}

/** How far the runs came that chat began, without those written together with Vyr. Null for a flow that chat doesn't begin. */
export function chatStage(
  flow: string,
  rows: readonly ChatStage[],
): Record<'started' | 'answered' | 'handed', number> | null {
  const kind = Object.hasOwn(FLOW_KIND, flow) ? FLOW_KIND[flow] : undefined;
  const own = rows.filter((row) => row.kind === kind && row.mode !== 'vyr');
  if (own.length === 0) return null;
  const sum = (of: (row: ChatStage) => number): number => own.reduce((all, row) => all + of(row), 0);
  return {
    started: sum(({ started }) => started),
    answered: sum(({ answered }) => answered),
    handed: sum(({ handed }) => handed),
  };
}
