// The linked values that changed last on each page: what each was before its series of changes, and what it is now.

export interface LinkedChange {
  label: string;
  was: string;
  now: string;
  at: number;
}

const RECENT_MS = 10 * 60_000;
const MOST_NOTES = 5;

const notes = new Map<string, LinkedChange[]>();

export function noteLinkedChange(
  filePath: string,
  change: { label?: unknown; was?: unknown; now?: unknown },
  at = Date.now(),
): void {
  const label = cut(change.label, 60);
  const was = cut(change.was, 80);
  const now = cut(change.now, 80);
  if (!filePath || !now || was === now) return;
  const recent = linkedChanges(filePath, at);
  const earlier = label ? recent.find((note) => note.label === label) : undefined;
  const kept = recent.filter((note) => note !== earlier);
  const first = earlier?.was ?? was;
  if (first !== now) kept.push({ label, was: first, now, at });
  notes.set(filePath, kept.slice(-MOST_NOTES));
}

/** The newest last. */
export function linkedChanges(filePath: string, at = Date.now()): LinkedChange[] {
  return (notes.get(filePath) ?? []).filter((note) => at - note.at < RECENT_MS);
}

function cut(value: unknown, length: number): string {
  return typeof value === 'string' ? value.slice(0, length) : '';
}
