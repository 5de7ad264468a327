// What a result shows of its file: a film up to its moment, a picture, the first page, or just the words that matched.
import type { FirstBoxHit, UnderstoodCard } from '#shared/teammate/records/understood.ts';
import type { BoxDeck } from '../deck.ts';
import { inked, type Run } from './excerpt.ts';
import type { BoxMine } from './feed.ts';
import { clockText, type Line, resultLine } from './lines.ts';

export interface HeroContent {
  id: string;
  name: string;
  folder: string;
  seen: string;
  kind: 'video' | 'page' | 'picture' | 'text';
  aspect: number;
  picture: string | null;
  /** The card's own small picture, which the flight begins with. */
  grey: string | null;
  frames: HeroFrame[];
  /** Why it was found; without a search, what was understood of it. */
  line: Line | string;
  excerpt: Run[] | null;
}

export interface HeroFrame {
  url: string;
  /** "1:15". */
  at: string;
}

export interface HeroSources {
  deck: BoxDeck;
  thumb(id: string): string | null | Promise<string | null>;
  mine: Pick<BoxMine, 'thumbnail' | 'picture' | 'frameTimes'>;
}

export class NoCard extends Error {
  readonly code = 'NO_CARD';
}

const SECONDS_BEFORE = 4;

/** Fails with "NO_CARD" where there is nothing that may be shown. */
export async function buildHero(
  id: string,
  top: FirstBoxHit | null,
  { deck, thumb, mine }: HeroSources,
): Promise<HeroContent> {
  const card = top ? top.card : deck.cards.find((one) => one.id === id);
  // Of a private file nothing is shown, however well it matches.
  if (!card || card.private) throw new NoCard('no card for this result');
  const moment = typeof top?.atS === 'number' ? top.atS : null;
  const [grey, read] = await Promise.all([quietly(async () => thumb(id)), framesOf(id, card, moment, mine)]);
  const frames = read.length > 1 ? read : [];
  const picture = read.length > 1 ? null : (read[0]?.url ?? (await pictureOf(id, moment, mine)));
  const kind = frames.length > 0 ? 'video' : !picture ? 'text' : card.kind === 'doc' ? 'page' : 'picture';
  return {
    id,
    name: card.name,
    folder: card.folder,
    seen: card.seen,
    kind,
    aspect: kind === 'video' ? 16 / 9 : kind === 'text' ? 16 / 7 : 4 / 3,
    picture,
    grey,
    frames,
    line: top ? resultLine(top) : card.seen,
    excerpt: top?.snippet && top.spans.length > 0 ? inked(top.snippet, top.spans) : null,
  };
}

async function framesOf(
  id: string,
  card: UnderstoodCard,
  moment: number | null,
  mine: HeroSources['mine'],
): Promise<HeroFrame[]> {
  if (card.kind !== 'video' || (moment === null && !mine.frameTimes)) return [];
  const times = mine.frameTimes
    ? ((await quietly(async () => mine.frameTimes!(id, moment))) ?? [])
    : secondsUpTo(moment!);
  const frames = await Promise.all(
    times.map(async (atS) => {
      const url = await quietly(() => mine.thumbnail(id, { atS, size: 'card' }));
      return url ? { url, at: clockText(atS) } : null;
    }),
  );
  return frames.filter((frame) => frame !== null);
}

function secondsUpTo(moment: number): number[] {
  const start = Math.max(0, moment - SECONDS_BEFORE);
  return Array.from({ length: Math.round(moment - start) + 1 }, (_, second) => start + second);
}

function pictureOf(id: string, moment: number | null, mine: HeroSources['mine']): Promise<string | null> {
  return quietly(() =>
    mine.picture ? mine.picture(id, moment ?? undefined) : mine.thumbnail(id, { size: 'card' }),
  );
}

/** What can't be read is left out. */
async function quietly<Result>(read: () => Promise<Result>): Promise<Result | null> {
  try {
    return (await read()) ?? null;
  } catch {
    return null;
  }
}
