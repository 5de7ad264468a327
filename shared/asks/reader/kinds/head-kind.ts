// What an ask is after, where it names several things: "the letter about my lease" is a letter, "the lease of the letter
// shop" a lease.

import { matchFamilies } from '../../families/match-families.ts';
import { askTokens } from '../../time/tokens.ts';
import { utilityCompound, weakGenre } from './genre-words.ts';

export interface HeadKind {
  /** The family of the paper that is asked for. */
  headKind?: string;
  headKindText?: string;
  /** What is asked for has no family. */
  headNoun?: string;
}

const noun = (words: string): RegExp => new RegExp(`(?<![\\p{L}\\p{N}])(?:${words})(?![\\p{L}\\p{N}])`, 'iu');

/** Things that speak of a paper and are none. */
export const HEAD_NOUNS: Readonly<Record<string, RegExp>> = {
  letter: noun('letters?|thư|lá thư'),
  email: noun('e-?mails?|messages?|tin nhắn'),
  list: noun('lists?|checklists?|danh sách'),
  note: noun('notes?|reminders?|ghi chú'),
  article: noun('articles?|blog posts?|bài viết|bài báo'),
  book: noun('books?|e-?books?|sách'),
  guide: noun('guides?|instructions?|tutorials?|hướng dẫn'),
  template: noun('templates?|mẫu'),
  question: noun('questions?|quiz|quizzes|câu hỏi'),
  song: noun('songs?|bài hát'),
  folder: noun('folders?|thư mục'),
  app: noun('apps?|websites?|ứng dụng'),
};

const NOUNS = Object.values(HEAD_NOUNS)
  .map(({ source }) => `(?:${source})`)
  .join('|');

/** Such a thing stands before the paper, and a word that leads from one to the other. */
export const UNCATALOGUED_HEAD = new RegExp(
  `(?:${NOUNS})(?:\\s+(?:on|for|of|how to|with|from|to|cho|của)|(?:\\s+[^\\s]{1,40}){0,3}?\\s+(?:about|regarding|concerning|về))(?:\\s+(?:the|a|an|my|our|your|his|her|their|this|that))?\\s*$`,
  'iu',
);

/** What a composed text is after. */
export function headKindOf(text: string): HeadKind {
  const hit = matchFamilies(text)[0];
  const before = hit ? text.slice(0, hit.start) : text;
  if (hit && !UNCATALOGUED_HEAD.test(before)) {
    return {
      headKind: hit.family,
      headKindText: hit.text
        .toLowerCase()
        .replace(/[^\p{L}\p{N}]+/gu, ' ')
        .trim(),
    };
  }
  let best: { id: string; at: number } | undefined;
  for (const [id, pattern] of Object.entries(HEAD_NOUNS)) {
    const at = pattern.exec(before)?.index;
    if (at !== undefined && at < (best?.at ?? Number.POSITIVE_INFINITY)) best = { id, at };
  }
  return best ? { headNoun: best.id } : {};
}

/** The family of the paper that is asked for, by its name or by an everyday word. */
export function genreOf(text: string): string | null {
  const { headKind, headNoun } = headKindOf(text.normalize('NFC'));
  if (headKind) return headKind;
  const tokens = askTokens(text);
  const weak = headNoun ? null : weakGenre(tokens);
  return weak?.family ?? (utilityCompound(tokens) ? 'utility-bill' : null);
}
