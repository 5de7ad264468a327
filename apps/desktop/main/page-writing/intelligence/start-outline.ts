// The plan of a new document, from what the person asked for.

import type { StartOutline } from '#shared/page/making/writer-ask.ts';
import { oneLine } from '#shared/text/one-line.ts';

const OUTLINE_START_REQUEST_MAX = 2000;
const OUTLINE_START_MAX_SECTIONS = 8;
const LANGUAGE = /^[a-z]{2,3}(?:-[A-Za-z\d]{2,8})?$/;

export function outlineStartInput(request: string, kind: string, language: string): string {
  // Request tags in the person's own text would end the surrounding element early, so each becomes
  // a space. This happens before the cut, which then counts only what is sent.
  const text = request
    .replace(/<\/?request\b[^>]*>/gi, ' ')
    .trim()
    .slice(0, OUTLINE_START_REQUEST_MAX);
  const lang = /^[a-z]{2,3}(?:-[a-z\d]{2,8})?$/i.test(language) ? language : 'en';
  return `<request kind="${kind.replace(/["<>]/g, '')}">${text}</request>\n<language>${lang}</language>`;
}

/** Nothing for an answer without a title or without sections. */
export function readStartOutline(answer: string): StartOutline | undefined {
  let raw: Record<string, unknown>;
  try {
    // Reading from the first brace to the last drops any talk around the JSON. Without a pair of
    // braces the slice is empty, parsing throws, and the answer counts as none.
    raw = JSON.parse(answer.slice(answer.indexOf('{'), answer.lastIndexOf('}') + 1));
  } catch {
    return undefined;
  }
  if (!raw || !Array.isArray(raw.sections)) return undefined;
  const heading = (value: unknown, most: number) => clip(value, most).replace(/^[#\s]+/, '');
  // Sections without a title go before the cut, so they take none of the eight places.
  const sections = raw.sections
    .map((section: Record<string, unknown> | null) => ({
      title: heading(section?.title, 90),
      holds: clip(Array.isArray(section?.holds) ? section.holds.map(String).join('; ') : section?.holds, 160),
    }))
    .filter(({ title }) => title)
    .slice(0, OUTLINE_START_MAX_SECTIONS);
  const title = heading(raw.title, 120);
  if (!title || sections.length === 0) return undefined;
  // An unusable language doesn't spoil the outline; it is passed on as an empty text.
  const lang = typeof raw.lang === 'string' && LANGUAGE.test(raw.lang) ? raw.lang : '';
  return { lang, title, subtitle: clip(raw.subtitle, 140), kicker: clip(raw.kicker, 40), sections };
}

function clip(value: unknown, most: number): string {
  // A title given as the number 2024 is kept as text; objects, null and booleans become empty.
  if (typeof value !== 'string' && typeof value !== 'number') return '';
  return oneLine(String(value)).slice(0, most).trim();
}
