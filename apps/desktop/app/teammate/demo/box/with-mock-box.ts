// The first box over sample files, as if a computer were reading them just now. Its cards are made by the same rules as those
// of a person's own files.
import type { MineHost } from '#shared/teammate/records/mine.ts';
import type {
  BoxReading,
  FeedAnswer,
  FeedMatch,
  FirstBoxCard,
  FirstBoxHit,
  ReadPlace,
} from '#shared/teammate/records/understood.ts';
import type { IndexedRecord } from '#shared/teammate/understood/understood-of.ts';
import { fold } from '#shared/text/fold.ts';
import { pause } from '../../../core/pause.ts';
import type { BoxEntry } from '../samples/box-entries.ts';
import { CARD_KINDS, readBy } from './reading-pace.ts';

export interface MockBox {
  entries: readonly BoxEntry[];
  /** The person's home folder. */
  home: string;
  /** Entries that read as holding a bank account. */
  flagged?: ReadonlySet<string>;
  /** Whether somebody has looked for faces in the pictures. */
  facesCounted?: boolean;
  /** The system keeps the documents closed. */
  access?: 'denied';
  /** So long after the first look the system still asks whether they may be read. */
  askingMs?: number;
  /** Those that count as read so long after the first look; without it, a few more each moment. */
  read?(entries: readonly BoxEntry[], ms: number): readonly BoxEntry[];
  /** An address; null for an entry that has no picture. */
  picture?(entry: BoxEntry, size: string, atS?: number): Promise<string | null>;
}

interface BoxRecord extends IndexedRecord {
  sensitive: readonly 'bank-account'[];
}

const LOOK_MS = 12;
const MATCH_MS = 18;
const AT_ONCE = 40;
/** The moment of a film that is found, and the pictures that were taken out of it. */
const FILM_S = 13;
const DOCUMENTS = { place: 'documents', name: 'Documents' } as const;

/** The search, with the box beside it. */
export function withMockBox(mine: MineHost, box: MockBox): MineHost {
  const { entries, flagged, picture, facesCounted = true } = box;
  const openedAt = Date.now();
  const cards = new Map<string, { card: FirstBoxCard; seq: number }>();
  const gated = new Map<string, { card: Promise<FirstBoxCard>; isFlagged: boolean }>();
  let understood: Promise<typeof import('#shared/teammate/understood/understood-of.ts')> | undefined;
  let firstLook: number | null = null;
  let last = 0;

  const sinceFirst = () => (firstLook === null ? 0 : Date.now() - firstLook);
  const readNow = () => (firstLook === null ? [] : (box.read ?? readBy)(entries, sinceFirst()));

  function cardOf(entry: BoxEntry): Promise<FirstBoxCard> {
    const isFlagged = flagged?.has(entry.id) ?? false;
    const known = gated.get(entry.id);
    if (known?.isFlagged === isFlagged) return known.card;
    understood ??= import('#shared/teammate/understood/understood-of.ts');
    const card = understood.then(({ understoodOf }): FirstBoxCard => {
      const check = ({ sensitive }: BoxRecord) => ({ sensitive, partial: false, facesCounted });
      const made = understoodOf(recOf(entry, box.home, isFlagged), check);
      return made ?? { id: entry.id, kind: entry.kind, private: true };
    });
    gated.set(entry.id, { card, isFlagged });
    return card;
  }

  function readingNow(): BoxReading {
    const read = readNow();
    const counted = Object.fromEntries(
      CARD_KINDS.map((kind) => {
        const ofKind = (some: readonly BoxEntry[]) => some.filter((entry) => entry.kind === kind).length;
        return [kind, { read: ofKind(read), total: ofKind(entries) }];
      }),
    ) as Pick<BoxReading, (typeof CARD_KINDS)[number]>;
    const phase = CARD_KINDS.find((kind) => counted[kind].read < counted[kind].total) ?? null;
    const reading: BoxReading = { named: entries.length, ...counted, phase };
    const place = (state: string): ReadPlace => ({ state, ...DOCUMENTS });
    if (sinceFirst() < (box.askingMs ?? 0)) {
      return { ...reading, named: 0, access: { asking: place('asking'), denied: [] } };
    }
    return box.access ? { ...reading, access: { asking: null, denied: [place('denied')] } } : reading;
  }

  async function since(cursor: number): Promise<FeedAnswer> {
    firstLook ??= Date.now();
    await pause(LOOK_MS);
    const read = readNow();
    const made = await Promise.all(read.map(cardOf));
    for (const [at, card] of made.entries()) {
      const { id } = read[at]!;
      if (cards.get(id)?.card !== card) cards.set(id, { card, seq: ++last });
    }
    const fresh = [...cards.values()].filter(({ seq }) => seq > cursor).sort((a, b) => a.seq - b.seq);
    const now = fresh.slice(0, AT_ONCE);
    return {
      epoch: openedAt,
      cards: now.map(({ card }) => card),
      gone: [],
      cursor: fresh.length > AT_ONCE ? now.at(-1)!.seq : last,
      total: read.length,
      reading: readingNow(),
      openedAt,
    };
  }

  async function match(text: string, seq: number): Promise<FeedMatch> {
    await pause(MATCH_MS);
    const words = wordsOf(text);
    const hits = readNow()
      .flatMap((entry) => {
        const card = cards.get(entry.id)?.card;
        const score = card && !card.private ? scoreOf(entry, words) : 0;
        return score > 0 ? { entry, card: card!, score } : [];
      })
      .sort((a, b) => b.score - a.score);
    const top = hits[0] ? hitOf(hits[0].entry, hits[0].card, words) : null;
    return { seq, ids: hits.map(({ entry }) => entry.id), found: hits.length, more: false, ms: MATCH_MS, top };
  }

  const pictureOf = async (ref: string, size: string, atS?: number): Promise<string | null> => {
    const entry = entries.find(({ id }) => id === ref);
    return entry && picture ? picture(entry, size, atS) : null;
  };
  return {
    ...mine,
    thumbnail: async (ref, options = {}) =>
      (await pictureOf(ref, options.size ?? 'tile', options.atS)) ?? mine.thumbnail(ref, options),
    picture: async (ref, atS) => (await pictureOf(ref, 'large', atS)) ?? mine.picture?.(ref, atS) ?? null,
    understood: { since, match },
  };
}

/** An entry as the index of a computer has it. */
function recOf(entry: BoxEntry, home: string, isFlagged: boolean): BoxRecord {
  const { id, name, folder, kind, why, seen, text, faces = 0 } = entry;
  const read = why === 'image-text' ? { ocr: { text: seen } } : { caption: seen };
  return {
    id,
    name,
    path: `${home}/${folder}/${name}`,
    root: `${home}/${folder.split('/')[0]}`,
    passages: [],
    sensitive: isFlagged ? ['bank-account'] : [],
    indexedAt: '2026-11-06T00:00:00Z',
    kind: { doc: 'pdf', picture: 'image', video: 'video' }[kind],
    text: kind === 'doc' ? (text ?? seen) : '',
    ...(kind !== 'doc' && { img: { pass: 'B', faces, ...read } }),
    ...(kind === 'video' && { imFrames: [0, FILM_S] }),
  };
}

const wordsOf = (text: string): string[] => fold(text.normalize('NFC')).match(/[\p{L}\p{N}\p{M}]+/gu) ?? [];

/** 0 when one of the words begins none of the entry's. */
function scoreOf({ terms, name, seen, asset }: BoxEntry, words: readonly string[]): number {
  const own = new Set(wordsOf(`${terms} ${name} ${seen}`));
  let score = asset ? 0.1 : 0;
  for (const word of words) {
    if (own.has(word)) score += 2;
    else if ([...own].some((one) => one.startsWith(word))) score++;
    else return 0;
  }
  return words.length > 0 ? score : 0;
}

function hitOf(
  { id, name, seen, why, kind }: BoxEntry,
  card: FirstBoxCard,
  words: readonly string[],
): FirstBoxHit {
  const [said, called] = [fold(seen), fold(name)];
  const spans = words.flatMap((word): [number, number][] => {
    const at = said.indexOf(word);
    return at < 0 ? [] : [[at, at + word.length]];
  });
  return {
    ref: id,
    card,
    why: [words.some((word) => called.includes(word)) ? 'name' : why],
    ...(kind === 'video' && { atS: FILM_S }),
    snippet: seen,
    spans,
  };
}
