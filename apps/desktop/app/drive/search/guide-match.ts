// Help that a search can answer with: where in the drive something is done.

import { fold } from '#shared/text/fold.ts';

export interface Guide {
  /** The destination that it leads to. */
  place: 'trash' | 'recent' | 'starred' | 'shared';
  /** The key of its text. */
  title: string;
  /** Words and phrases in lower case. */
  keywords: readonly string[];
}

export const GUIDES: readonly Guide[] = [
  {
    place: 'trash',
    title: 'search.guide.trash',
    keywords: ['trash', 'deleted', 'bring back', 'restore', 'recover', 'undelete', 'lost page'],
  },
  {
    place: 'recent',
    title: 'search.guide.recent',
    keywords: ['recent', 'last opened', 'opened last', 'worked on'],
  },
  {
    place: 'starred',
    title: 'search.guide.starred',
    keywords: ['starred', 'favourite', 'favorite', 'bookmark'],
  },
  {
    place: 'shared',
    title: 'search.guide.shared',
    keywords: ['shared with me', 'shared files', 'from others'],
  },
];

const HOW_TO = /^(how|where|what|why|which|can i|could i|help)\b/;
const STOP_WORDS = new Set(
  'how the and for can could where what why which does did with from into are was you your help file files page pages'.split(
    ' ',
  ),
);

/** The guides that a query asks for, best first. A question gets them more readily. */
export function matchGuides(query: string, limit = 3): Guide[] {
  const raw = query.trim().toLowerCase();
  if (raw.length < 2) return [];
  const plain = normalised(raw);
  const tokens = (plain.match(/[a-z0-9]+/g) ?? []).filter(
    (token) => token.length >= 3 && !STOP_WORDS.has(token),
  );
  const needed = HOW_TO.test(plain) ? 6 : 10;
  const scoreOf = (keyword: string): number => {
    if (raw.includes(keyword) || plain.includes(keyword)) return 10 + keyword.length;
    const words = keyword.split(' ');
    const meets = (token: string): boolean =>
      words.some((word) => word.startsWith(token) || token.startsWith(word));
    return 3 * tokens.filter(meets).length;
  };
  return GUIDES.map((guide) => ({
    guide,
    score: guide.keywords.reduce((sum, keyword) => sum + scoreOf(keyword), 0),
  }))
    .filter(({ score }) => score >= needed)
    .sort((a, b) => b.score - a.score)
    .slice(0, limit)
    .map(({ guide }) => guide);
}

/** Without accents, marks and doubled blanks. */
function normalised(text: string): string {
  return fold(text)
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();
}
