// What the first box is told on a phone: its own photos and videos, the newest first, and those that fit what is typed.
import { detectSensitive } from '#shared/asks/sensitive/checks.ts';
import type {
  BoxReading,
  FeedMatch,
  FirstBoxCard,
  FirstBoxHit,
  UnderstoodMine,
} from '#shared/teammate/records/understood.ts';
import { oneLine } from '#shared/text/one-line.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { BoxMine } from '../../onboarding/box/screen/feed.ts';
import { MOST_CARDS } from '../../onboarding/box/screen/use-understood.ts';
import type { PhoneHit, PhoneMediaItem, PhoneMediaStatus } from '../native/photo-records.ts';
import type { PhonePhotos } from '../search/photos-access.ts';
import { runPhotoSearch } from '../section/run-photo-search.ts';
import { cardOf, dayOf, spansOf, whyOf } from './photo-cards.ts';

export interface PhoneFeedOptions {
  photos: Pick<PhonePhotos, 'can' | 'search' | 'status' | 'thumb' | 'understood'>;
  platform: string;
  t: Translate;
  locale: string;
}

const AT_ONCE = 40;
/**
 * As many hits as this are taken to mean that there may be more.
 */
const MOST_FOUND = 200;
/** Among so many of the best hits one is looked for that may be shown. */
const MOST_TRIED = 12;
const TILE_PX = 240;
/** So much of a long text stands before the word that was found. */
const LEAD = 30;
/**
 * Counted from where the snippet starts; the cut at its end may fall inside a word.
 */
const LONGEST_SNIPPET = 160;

/**
 * Builds what the box screen reads from: `since` pages through the library, `match` answers what
 * is typed, and the rest fetch pictures. Both readers make their cards with the same `context`, so
 * a photo that is private in the feed can't come out as the top hit.
 */
export function phoneBox({ photos, platform, t, locale }: PhoneFeedOptions): BoxMine {
  const named = (kind: string, takenAt: number | null) => {
    // Takes the locale as an argument, which hides the outer one, so that the day can be written
    // in the language of the text around it.
    const day = (locale: string) => dayOf(takenAt, locale);
    const key = kind === 'screenshot' || kind === 'video' ? kind : 'photo';
    return { name: t(`teammatePhone.box.kind.${key}`, { day }).trim(), folder: t('teammatePhone.box.folder') };
  };
  const context = {
    // A single finding is enough to make a text private.
    privateText: (text: string) => detectSensitive({}, text).length > 0,
    englishLabels: /^en\b/i.test(locale),
    name: named,
  };
  // No size or "tile" asks for the small picture, any other size for the large one. An empty
  // answer becomes null, so that no data URL without content reaches the screen.
  const pictureOf = async (id: string, size?: string): Promise<string | null> => {
    const picture = await photos.thumb(id, size && size !== 'tile' ? { size: 'large' } : { px: TILE_PX });
    return picture ? `data:image/jpeg;base64,${picture}` : null;
  };
  // The number of the newest `match`. Older searches compare theirs with it to see that they are
  // outdated.
  let latest = 0;

  async function topOf(hits: readonly PhoneHit[], text: string): Promise<FirstBoxHit | null> {
    const best = hits.slice(0, MOST_TRIED);
    if (best.length === 0) return null;
    // One call fetches all candidates. The loop then follows the hits, best first, as the items
    // may come in another order; a hit without its item is passed over.
    const items = await photos.understood({ ids: best.map(({ id }) => id) });
    for (const hit of best) {
      const item = items.find(({ id }) => id === hit.id);
      const card = item && cardOf(item, context);
      if (card && !card.private) return hitOf(hit, item, card, text);
    }
    return null;
  }

  const understood: UnderstoodMine = {
    async since(cursor) {
      // The cursor counts the items already handed out. If the box held 120 cards, a cursor of 100
      // would leave 20 to ask for, and one of 120 none, in which case the library isn't asked at
      // all.
      const max = Math.min(AT_ONCE, MOST_CARDS - cursor);
      const [status, items] = await Promise.all([
        photos.status(),
        max > 0 ? photos.understood({ after: cursor, max }) : [],
      ]);
      // The cursor moves on by what really came, so an empty batch leaves it in place. Private
      // cards are moved within their own batch only.
      return {
        cards: withPrivateBehind(items.map((item) => cardOf(item, context))),
        gone: [],
        cursor: cursor + items.length,
        total: status.total,
        reading: readingOf(status),
      };
    },
    async match(text, seq): Promise<FeedMatch> {
      // Set before anything is awaited, so that a search still running learns at once that a newer
      // one has begun.
      latest = seq;
      const startedAt = performance.now();
      const isAlive = () => latest === seq;
      const how = { photos, query: text, locale, max: MOST_FOUND, platform, lane: null, isAlive };
      // A search may end without a result; that counts as no hits.
      const hits = (await runPhotoSearch(how))?.hits ?? [];
      // An outdated search skips this further trip to the phone. Its answer still carries its
      // `seq`, by which the caller can tell it apart.
      const top = isAlive() ? await topOf(hits, text) : null;
      const ms = Math.round(performance.now() - startedAt);
      const ids = hits.map(({ id }) => id);
      return { seq, ids, found: ids.length, more: ids.length >= MOST_FOUND, ms, top };
    },
  };
  return {
    understood,
    thumbnail: (id, { size } = {}) => pictureOf(id, size),
    picture: (id) => pictureOf(id, 'large'),
    // A phone shows one picture of a video.
    frameTimes: async () => [],
  };
}

/** The last one stands in front. */
function withPrivateBehind(cards: readonly FirstBoxCard[]): FirstBoxCard[] {
  // Private cards come first in the list, and so lie at the back. The sort is stable and makes a
  // new list: a, private b, c becomes b, a, c.
  return cards.toSorted((a, b) => Number(b.private ?? false) - Number(a.private ?? false));
}

function hitOf(
  { id, why, atS }: PhoneHit,
  { text }: PhoneMediaItem,
  card: FirstBoxCard,
  asked: string,
): FirstBoxHit {
  // Brought onto one line before the search, because the spans are positions in this very string.
  const words = oneLine(text);
  const [first = [0, 0]] = spansOf(words, asked);
  // Starts at a whole word, at least `LEAD` characters before the find. For a find at 196 it looks
  // back from 166; with a space at 163, the snippet starts at 164. A find near the beginning, or
  // none, starts at 0.
  const start = first[0] > LEAD ? words.lastIndexOf(' ', first[0] - LEAD) + 1 : 0;
  // Its positions begin at a new zero, so the spans below are looked for again in the snippet and
  // not taken from `words`.
  const snippet = words.slice(start, start + LONGEST_SNIPPET);
  return {
    ref: id,
    card,
    why: whyOf(why),
    ...(atS !== undefined && { atS }),
    snippet,
    spans: spansOf(snippet, asked),
  };
}

/**
 * Everything is counted as pictures, videos included. The phase is set only while the phone is
 * reading and something is left, such as 50 of 132. Both battery reasons become "battery", any
 * other pause "busy".
 */
function readingOf({ total, indexed, reading, paused }: PhoneMediaStatus): BoxReading {
  const none = { read: 0, total: 0 };
  return {
    named: total,
    doc: none,
    picture: { read: indexed, total },
    video: none,
    phase: reading && indexed < total ? 'picture' : null,
    paused: paused ? (paused === 'lowPower' || paused === 'lowBattery' ? 'battery' : 'busy') : null,
  };
}
