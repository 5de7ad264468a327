// What "all of my photos" finds: a large set of files, of which a page at a time is read. Two of them are kept back.
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { parseRequestV2 } from '#shared/asks/request/parse-request-v2.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { pause } from '../../../core/pause.ts';
import { type DemoGlobals, demoGlobals } from '../services/demo-globals.ts';

/**
 * Makes up a large set of files from their positions alone, without storing any rows. An ask
 * through `first` or `verbs.all` sets the current kind, which `row` needs; `all` also gives out a
 * key, with which `allPage` and `allHas` read that set later. Pages run over the positions that
 * are left once the held ones are taken out.
 */
export interface BigSet {
  /** Whether everything of a kind is asked for. */
  wantsAll(text: string): boolean;
  /** Null for a ref of none of its files. */
  row(ref: string): FindRow | null;
  /** Its first files, for an ask that wants them all. */
  first(text: string): FindRow[];
  verbs: Required<Pick<MineHost, 'all' | 'allPage' | 'allHas'>>;
}

type SetKind = 'image' | 'pdf';

/**
 * Positions and not refs: they stand for big-3 and big-7.
 */
const HELD = new Set([3, 7]);
const SUMMARY_MS = 80;
const FIRST = 20;
const FIRST_PICTURE = 2400;
const DAY_MS = 24 * 3600_000;

export function bigSet({ count = 240, now = Date.now() } = {}, page: DemoGlobals = demoGlobals()): BigSet {
  const kinds = new Map<string, SetKind>();
  let kind: SetKind = 'image';
  let isAsked = false;
  // With a count of 40 this holds 38 positions: 0, 1, 2, 4, 5, 6, 8 and so on to 39.
  const sure = Array.from({ length: count }, (_, at) => at).filter((at) => !HELD.has(at));

  // The same position and kind give the same row each time, so pages, sums and single rows agree.
  // The remainder varies the sizes: position 12 adds 95,028 % 90,000 = 5,028 bytes.
  function rowAt(at: number, of: SetKind): FindRow {
    const isPicture = of === 'image';
    return {
      ref: `big-${at}`,
      name: isPicture ? `IMG_${FIRST_PICTURE + at}.HEIC` : `Invoice ${String(at + 1).padStart(3, '0')}.pdf`,
      folder: isPicture ? 'Pictures/Camera' : 'Documents/Invoices',
      kind: of,
      sizeBytes: (isPicture ? 1_800_000 : 62_000) + ((at * 7919) % 90_000),
      modifiedAt: new Date(now - at * DAY_MS).toISOString(),
      score: 0.9,
    };
  }

  const kindIn = (text: string): SetKind => (/photo|picture|image|selfie/i.test(text) ? 'image' : 'pdf');
  const wantsAll = (text: string) => parseRequestV2(text, { now: new Date(now) }).wantsAll === true;
  return {
    wantsAll,
    row(ref) {
      // A ref of another form becomes -1, which the range check below turns into null.
      const at = /^big-\d+$/.test(ref) ? Number(ref.slice(4)) : -1;
      return isAsked && at >= 0 && at < count ? rowAt(at, kind) : null;
    },
    first(text) {
      isAsked = true;
      kind = kindIn(text);
      return sure.slice(0, FIRST).map((at) => rowAt(at, kind));
    },
    verbs: {
      async all(text, seq) {
        await pause(SUMMARY_MS);
        if (!wantsAll(text)) return null;
        isAsked = true;
        kind = kindIn(text);
        // The tail is the remainder in base 36: 1037 leaves 37, which is "11", so the key is
        // all-1037-mock11.
        const key = `all-${seq}-mock${(seq % 1000).toString(36)}`;
        // Kept for each key, so that an older set still pages as pictures after a later ask for
        // invoices.
        kinds.set(key, kind);
        const bytes = sure.reduce((sum, at) => sum + rowAt(at, kind).sizeBytes!, 0);
        const { length } = sure;
        const facts = { sure: length, possible: 0, held: count - length, bytes, possibleBytes: 0 };
        return { key, ...facts, kinds: { [kind]: length }, complete: true, ms: 12 };
      },
      async allPage(key, which, from, limit) {
        page.__tmAllPages = (page.__tmAllPages ?? 0) + 1;
        const of = kinds.get(key);
        if (!of) return null;
        if (which === 'possible') return { rows: [], total: 0 };
        // `from` counts within `sure`: from 3 with a limit of 2 gives big-4 and big-5.
        return { rows: sure.slice(from, from + limit).map((at) => rowAt(at, of)), total: sure.length };
      },
      async allHas(key, refs) {
        if (!kinds.has(key)) return null;
        // Refs of held files, or past the end, are dropped; only an unknown key gives null.
        return refs.filter((ref) => /^big-\d+$/.test(ref) && sure.includes(Number(ref.slice(4))));
      },
    },
  };
}
