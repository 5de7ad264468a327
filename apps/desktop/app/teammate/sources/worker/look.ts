// One look through files that the person has picked for one ask. Their names are held against it first, then what they say.
import { documentUnread } from '#shared/asks/documents/literals/readiness.ts';
import { detectSensitive } from '#shared/asks/sensitive/checks.ts';
import { specForName } from '#shared/files/file-kind.ts';
import type { LookEnd, LookHit, LookView } from '#shared/teammate/records/elsewhere.ts';
import { fitOf, MAYBE, SURE, type Wanted } from './fit.ts';
import { readText } from './read-text.ts';

export interface LookFile {
  name: string;
  folder: string;
  open(): Promise<File>;
}

export interface Look {
  view(): LookView;
  /** Null for what it has never shown: a press may be for the rows of a moment ago. */
  found(ref: string): Found | null;
  /** Nothing more is read. What was found stays. */
  stop(): void;
  end(why: LookEnd): void;
}

export interface Found {
  file: File;
  /** It was read whole, and holds nothing private. Of pictures and films, only the name says something. */
  isHarmless: boolean;
}

interface Seen extends Found {
  hit: LookHit;
  fit: number;
}

const LONGEST_MS = 60_000;
const KEPT_MS = 10 * 60_000;
const MOST = 12;

export interface LookOptions {
  /** The person has chosen each of these files: all are shown, whatever they say. */
  isChosen?: boolean;
}

export function beginLook(files: AsyncIterable<LookFile>, wanted: Wanted, options: LookOptions = {}): Look {
  const begunAt = Date.now();
  const least = options.isChosen ? 0 : MAYBE;
  let seen: Seen[] = [];
  const shownOnce = new Map<string, Seen>();
  let met = 0;
  let ms: number | null = null;
  let over: LookEnd | null = null;
  let unread: LookView['unread'] = 'rest';
  const longest = setTimeout(stop, LONGEST_MS);
  const kept = setTimeout(() => end('timeout'), KEPT_MS);

  function stop(): void {
    ms ??= Date.now() - begunAt;
    clearTimeout(longest);
  }

  function end(why: LookEnd): void {
    if (over) return;
    over = why;
    seen = [];
    shownOnce.clear();
    stop();
    clearTimeout(kept);
  }

  /** By its name alone, or by what it says, too. */
  async function look(one: LookFile, isRead: boolean): Promise<void> {
    // It may have gone meanwhile.
    const file = await one.open().catch(() => null);
    const text = isRead && file ? await readText(file) : null;
    const fit = fitOf(wanted, { ...one, text: text?.text ?? '' });
    if (!file || fit < least || ms !== null) return;
    const isPrivate = detectSensitive({ fileName: one.name }, text?.text ?? '').length > 0;
    const before = seen.find(({ hit }) => hit.name === one.name && hit.folder === one.folder);
    const hit: LookHit = {
      ref: before?.hit.ref ?? crypto.randomUUID(),
      name: one.name,
      folder: one.folder,
      size: file.size,
      mtimeMs: file.lastModified,
      kind: kindOf(one.name),
      ...(isPrivate && { isPrivate: true as const }),
    };
    const isHarmless = !isPrivate && (text?.whole ?? !documentUnread({ name: one.name }));
    seen = [...seen.filter((other) => other !== before), { hit, fit, file, isHarmless }]
      .sort((a, b) => b.fit - a.fit || b.hit.mtimeMs - a.hit.mtimeMs)
      .slice(0, MOST);
    for (const each of seen) shownOnce.set(each.hit.ref, each);
  }

  async function run(): Promise<void> {
    const named: LookFile[] = [];
    const others: LookFile[] = [];
    for await (const one of files) {
      if (ms !== null) return;
      met++;
      const fits = fitOf(wanted, one) >= least;
      (fits ? named : others).push(one);
      if (fits && named.length <= MOST) await look(one, false);
    }
    for (const one of [...named, ...others]) {
      if (ms !== null) return;
      await look(one, true);
    }
  }

  run().then(
    () => {
      // In time.
      if (ms === null) unread = undefined;
      stop();
    },
    () => {
      if (met === 0) unread = 'all';
      stop();
    },
  );

  return {
    view() {
      if (over) return { state: 'ended', hits: [], ended: over };
      const [first, second] = seen;
      const isSure = ms !== null && first && first.fit >= SURE && first.fit > (second?.fit ?? 0);
      return {
        state: ms === null ? 'looking' : 'done',
        hits: seen.map((one) => (isSure && one === first ? { ...one.hit, isSure: true as const } : one.hit)),
        files: met,
        ms: ms ?? Date.now() - begunAt,
        ...(ms !== null && unread && { unread }),
      };
    },
    found: (ref) => shownOnce.get(ref) ?? null,
    stop,
    end,
  };
}

function kindOf(name: string): string {
  const { kind } = specForName(name);
  return kind === 'sheet-data' ? 'sheet' : kind === 'page' ? 'doc' : kind;
}
