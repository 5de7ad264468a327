// Cuts markup that is still being written where no element is torn apart.
import { TagReader, VOID_ELEMENTS } from '#shared/page/markup-tags.ts';

export interface TagSpan {
  at: number;
  end: number;
  /** How the tag changes the depth of nesting. */
  delta: 1 | 0 | -1;
}

export function tags(text: string): TagSpan[] {
  const spans: TagSpan[] = [];
  const reader = new TagReader(text);
  while (reader.next()) {
    const { kind, name, start: at, end } = reader;
    const opens = kind === 'open' && !VOID_ELEMENTS.has(name) && text[end - 2] !== '/';
    spans.push({ at, end, delta: kind === 'close' ? -1 : opens ? 1 : 0 });
  }
  return spans;
}

/** Never ends inside a tag, nor inside an element that it opened. It may close elements that were opened before it. */
export function balancedPrefix(text: string): string {
  let open = 0;
  let safe = 0;
  let last = 0;
  for (const { at, end, delta } of tags(text)) {
    if (open === 0) safe = at;
    open = Math.max(0, open + delta);
    last = end;
  }
  if (open > 0) return text.slice(0, safe);
  const begun = text.indexOf('<', last);
  return begun === -1 ? text : text.slice(0, begun);
}

/** From the first tag after which no element is closed that was opened before it. */
export function structuralSuffix(text: string): string {
  let start = text.length;
  // Seen from the end: how many elements are closed from here on without having been opened.
  let unopened = 0;
  for (const { at, delta } of tags(text).reverse()) {
    unopened = Math.max(0, unopened - delta);
    if (unopened === 0) start = at;
  }
  return text.slice(start);
}
