// The words that a kit is filled with, as they come from outside, made fit: hints for empty places, the plan of a new
// page, and what the slides of a deck say. What can't be read is left out.
import { cleanSectionBlocks, type SectionBlock } from '#shared/device-ai/words/section-blocks.ts';
import {
  DECK_WORDS_LIMITS,
  type DeckSlideWords,
  SLIDE_ROLES,
  type SlotHints,
} from '#shared/page/making/kit-request.ts';
import { normalizeNotes } from '#shared/page/speaker-notes.ts';
import { listIn, objectIn } from '#shared/values/given.ts';

export const ROLES = SLIDE_ROLES;
export const MAX_SLIDES = DECK_WORDS_LIMITS.slides;
export const MAX_TEXTS = DECK_WORDS_LIMITS.texts;
export const MAX_SECTIONS = 30;
export const MAX_HINT = 80;

export interface KitOutline {
  title: string;
  subtitle?: string;
  kicker?: string;
  sections: OutlineSection[];
}

export interface OutlineSection {
  title: string;
  /** What belongs there. */
  holds: string;
  /** What is written there already. */
  blocks?: SectionBlock[];
}

export interface DeckWords {
  slides: DeckSlideWords[];
}

export function cleanSkHints(raw: unknown): SlotHints {
  const given = objectIn(raw);
  const hints: SlotHints = {};
  for (const role of ['title', 'heading', 'text', 'label'] as const) {
    const hint = given[role];
    if (typeof hint !== 'string' || !hint.trim()) continue;
    hints[role] = cut(hint.replace(/[\u0000-\u001f<>"]/g, ''), MAX_HINT);
  }
  return hints;
}

/** Null without a title or without a section. */
export function cleanOutline(raw: unknown): KitOutline | null {
  const given = objectIn(raw);
  const title = line(given.title, 120);
  const sections = listIn(given.sections)
    .map((entry) => {
      const { title, holds, blocks } = objectIn(entry);
      const written = cleanSectionBlocks(blocks);
      return {
        title: line(title, 90),
        holds: hintLine(holds),
        ...(written.length > 0 ? { blocks: written } : {}),
      };
    })
    .filter((section) => section.title)
    .slice(0, MAX_SECTIONS);
  if (!title || sections.length === 0) return null;
  const [subtitle, kicker] = [line(given.subtitle, 140), line(given.kicker, 40)];
  return { title, ...(subtitle && { subtitle }), ...(kicker && { kicker }), sections };
}

/** Null when no slide says anything. */
export function cleanDeckWords(raw: unknown): DeckWords | null {
  const slides = listIn(objectIn(raw).slides)
    .slice(0, MAX_SLIDES)
    .map((entry): DeckSlideWords => {
      const { role, holds, title, kicker, texts, notes, isSkipped } = objectIn(entry);
      const noted = typeof notes === 'string' ? normalizeNotes(notes) : '';
      const [toHold, above] = [hintLine(holds), line(kicker, DECK_WORDS_LIMITS.kicker)];
      return {
        role: ROLES.find((known) => known === role) ?? 'content',
        ...(toHold && { holds: toHold }),
        title: line(title, DECK_WORDS_LIMITS.title),
        ...(above && { kicker: above }),
        texts: listIn(texts).map(textBlock).filter(Boolean).slice(0, MAX_TEXTS),
        ...(noted && { notes: noted }),
        ...(isSkipped === true && { isSkipped }),
      };
    })
    .filter(({ title, texts, holds, notes }) => title || texts.length > 0 || holds || notes);
  return slides.length > 0 ? { slides } : null;
}

function hintLine(value: unknown): string {
  return line(value, DECK_WORDS_LIMITS.holds).replaceAll('"', "'");
}

function line(value: unknown, most: number): string {
  return typeof value === 'string' ? cut(value.replace(/[\s\u0000-\u001f]+/g, ' '), most) : '';
}

/** Its lines stay apart, and none is empty. */
function textBlock(value: unknown): string {
  if (typeof value !== 'string') return '';
  const lines = value.split(/\r\n?|\n/).map((text) => text.replace(/[\s\u0000-\u001f]+/g, ' ').trim());
  return lines.filter(Boolean).join('\n');
}

/** Never through the middle of a character. */
function cut(text: string, most: number): string {
  return text
    .trim()
    .slice(0, most)
    .replace(/[\ud800-\udbff]$/, '')
    .trimEnd();
}
