// Where elements stand in a page's text, found by their ids. An element that never ends stands nowhere.
import { ELEMENT_ID_ATTR, ELEMENT_ID_PATTERN } from '../element-id.ts';
import { attributeSpans, attributeText, skipElement, TagReader } from '../markup-tags.ts';

export interface ElementRange {
  id: string;
  start: number;
  /** Behind its end tag. */
  end: number;
}

export function elementRange(html: string, id: string): ElementRange | null {
  if (!ELEMENT_ID_PATTERN.test(id)) return null;
  const tags = new TagReader(html);
  while (tags.next()) {
    if (tags.kind !== 'open' || attributeOf(tags, ELEMENT_ID_ATTR) !== id) continue;
    const { start } = tags;
    const end = endOfElement(tags);
    return end === -1 ? null : { id, start, end };
  }
  return null;
}

/** In page order; what lies in another one's range is part of it. */
export function selectionRanges(html: string, ids: readonly string[]): ElementRange[] {
  const found = [...new Set(ids)].flatMap((id) => elementRange(html, id) ?? []);
  const kept: ElementRange[] = [];
  for (const range of found.sort((a, b) => a.start - b.start || b.end - a.end))
    if (range.start >= (kept.at(-1)?.end ?? 0)) kept.push(range);
  return kept;
}

/** Only a value in quotes counts. */
export function attributeOf({ html, nameEnd }: TagReader, name: string): string | null {
  const span = attributeSpans(html, nameEnd).find((one) => one.name === name);
  if (!span) return null;
  return /=\s*["']/.test(html.slice(span.start, span.end)) ? attributeText(html, span) : '';
}

/** The reader stands on the start tag, and moves on behind the element. -1 when it never ends. */
export function endOfElement(tags: TagReader): number {
  return tags.html[tags.end - 2] === '/' ? tags.end : skipElement(tags);
}
