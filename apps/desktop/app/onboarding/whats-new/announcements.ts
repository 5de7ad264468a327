// What people are told once, when the program has learned something: an announcement has a few cards, each with a scene that
// plays what is new and a button that leads there.
import { COACH_IDS } from '../coach/coach-ids.ts';
import type { TryItKind } from './try-it/try-it.ts';

/** `vyr` writes pages here; `answers` can be collected and looked at, too. */
export type Feature = 'chat' | 'video' | 'vyr' | 'answers';
export type Features = Readonly<Partial<Record<Feature, boolean>>>;

export interface Announcement {
  id: string;
  /** Without one of these, nobody is told. */
  requires?: readonly Feature[];
  /** Whoever has seen one of these knows it already. */
  coveredBy?: readonly string[];
  /** Newcomers find it there from the first day. */
  audience?: 'returning';
  cards: readonly NewsCard[];
}

export interface NewsCard {
  /** That of its scene, too. */
  id: string;
  /** Its texts have this in their keys. */
  words: string;
  tryIt: TryItKind;
  /** The id of an announcement that has shown the same. */
  skipIfSeen?: string;
  needs?: Feature;
}

/** The example in an empty chat has shown what a film is. */
export const CHAT_VIDEO_EXAMPLE_ID = 'chat:video-example';

/** Each comes up in a visit of its own, the first ones first. */
export const ANNOUNCEMENTS: readonly Announcement[] = [
  {
    id: 'news:pages',
    audience: 'returning',
    cards: [
      { id: 'edit', words: 'edit', tryIt: 'show-editing', skipIfSeen: COACH_IDS.edit },
      { id: 'collect', words: 'collect', tryIt: 'collect-answers', needs: 'answers' },
      { id: 'analyze', words: 'analyze', tryIt: 'analyze-answers', needs: 'answers' },
      { id: 'present', words: 'present', tryIt: 'present-slides', needs: 'vyr' },
    ],
  },
  {
    id: 'news:chat',
    requires: ['chat'],
    audience: 'returning',
    cards: [
      { id: 'chat-ask', words: 'chatAsk', tryIt: 'chat-ask' },
      { id: 'chat-make', words: 'chatMake', tryIt: 'chat-make', needs: 'vyr' },
      { id: 'chat-files', words: 'chatFiles', tryIt: 'chat-files' },
      { id: 'chat-find', words: 'chatFind', tryIt: 'chat-find' },
    ],
  },
  {
    id: 'news:video',
    requires: ['video'],
    audience: 'returning',
    cards: [
      { id: 'video-make', words: 'videoMake', tryIt: 'video-make' },
      { id: 'video-chat', words: 'videoChat', tryIt: 'video-chat', needs: 'chat' },
      { id: 'video-share', words: 'videoShare', tryIt: 'video-share' },
    ],
  },
];

export const RETURNING_MIN_AGE_MS = 7 * 24 * 3600_000;

export interface NewsReader {
  seen: readonly string[];
  /** As the account has it, such as "2026-05-04T08:00:00.000Z". */
  createdAt?: string | null;
  now: number;
}

/** What somebody has seen stays theirs: whether it is shown again is the gate's question. */
export function isAnnouncementFor(
  announcement: Announcement,
  features: Features,
  reader?: NewsReader | null,
): boolean {
  const { id, requires = [], coveredBy = [], audience } = announcement;
  if (requires.some((feature) => !features[feature])) return false;
  if (!reader || reader.seen.includes(id)) return true;
  if (coveredBy.some((other) => reader.seen.includes(other))) return false;
  const age = reader.now - Date.parse(reader.createdAt ?? '');
  return !(audience === 'returning' && age < RETURNING_MIN_AGE_MS);
}

/** The announcement with the cards that are for this person: there may be none. */
export function cardsFor(announcement: Announcement, seen: unknown, features?: Features | null): Announcement {
  const seenIds: unknown[] = Array.isArray(seen) ? seen : [];
  const cards = announcement.cards.filter(
    ({ skipIfSeen, needs }) =>
      !(skipIfSeen && seenIds.includes(skipIfSeen)) && !(needs && features && !features[needs]),
  );
  return cards.length === announcement.cards.length ? announcement : { ...announcement, cards };
}
