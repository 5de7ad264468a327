// The ads that have brought people. One of them brings many who never return; of the two messages of another, one is clearly the
// better, and of a third's neither.
import { chancesOf, pick } from './chance-of.ts';
import { DAY_MS, type Day } from './event-days.ts';

export interface Campaign {
  key: string;
  product: 'app' | 'teammate';
  source: 'ads' | 'social' | 'email';
  /** Its first and last day of each quarter, counted from 0. */
  days: readonly [number, number];
  /** How many sign up by it on a day. */
  signups: number;
  /** So many more look at the page and leave. */
  leaving: number;
  /** How keen the keenest are. */
  keenest: number;
  /** The price of a click, in US cents. */
  cents: number;
  ads: readonly { key: string; message: string; share: number }[];
}

export const CAMPAIGNS: readonly Campaign[] = [
  {
    key: 'quiz-night',
    product: 'app',
    source: 'social',
    days: [14, 60],
    signups: 3.4,
    leaving: 34,
    keenest: 0.03,
    cents: 21,
    ads: [
      { key: 'quiz-short', message: 'a quiz in a minute', share: 3 },
      { key: 'quiz-long', message: 'win your quiz night', share: 1 },
    ],
  },
  {
    key: 'plan-a-lesson',
    product: 'app',
    source: 'ads',
    days: [0, 92],
    signups: 0.5,
    leaving: 5,
    keenest: 1,
    cents: 64,
    ads: [{ key: 'lesson', message: 'your next lesson, ready', share: 1 }],
  },
  {
    key: 'find-any-file',
    product: 'teammate',
    source: 'ads',
    days: [0, 92],
    signups: 2.2,
    leaving: 16,
    keenest: 0.7,
    cents: 58,
    ads: [
      { key: 'find-photo', message: 'the photo you mean', share: 5 },
      { key: 'find-desk', message: 'your desk from anywhere', share: 5 },
      { key: 'find-plain', message: '', share: 1 },
    ],
  },
  {
    key: 'small-teams',
    product: 'teammate',
    source: 'email',
    days: [0, 92],
    signups: 1.5,
    leaving: 8,
    keenest: 0.7,
    cents: 35,
    ads: [
      { key: 'team-ask', message: 'ask a colleague’s computer', share: 1 },
      { key: 'team-calm', message: 'no more “can you send me”', share: 1 },
    ],
  },
];

/** Nobody could sign up for the teammate before. */
export const TEAMMATE_SINCE = Date.UTC(2026, 4, 4);

/** Those that run on this day. */
export function campaignsOn({ from }: Day): readonly Campaign[] {
  const { day } = quarterOf(from);
  const runs = ({ product, days: [first, last] }: Campaign) =>
    first <= day && day <= last && (product === 'app' || from >= TEAMMATE_SINCE);
  return CAMPAIGNS.filter(runs);
}

export function campaignNamed(key: string | null): Campaign | undefined {
  return CAMPAIGNS.find((one) => one.key === key);
}

export function adOf({ ads }: Campaign, chance: number): Campaign['ads'][number] {
  return pick(
    ads.map((ad) => [ad, ad.share] as const),
    chance,
  );
}

/** The ad by which this person has come. */
export function adThatBrought(person: string, campaign: Campaign): Campaign['ads'][number] {
  return adOf(campaign, chancesOf('teammate ad', person)());
}

/** Which quarter since 1970 it is, and which day of it. */
export function quarterOf(time: number): { quarter: number; day: number } {
  const date = new Date(time);
  const inYear = Math.floor(date.getUTCMonth() / 3);
  const first = Date.UTC(date.getUTCFullYear(), inYear * 3);
  return { quarter: (date.getUTCFullYear() - 1970) * 4 + inYear, day: Math.floor((time - first) / DAY_MS) };
}
