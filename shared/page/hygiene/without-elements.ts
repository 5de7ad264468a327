// Takes elements out of a page's text, told by their start tags, and leaves every other character as it is.
import { attributeSpans, attributeText, skipElement, TagReader } from '../markup-tags.ts';

export interface WrittenElement {
  /** In lower case. */
  name: string;
  /** An attribute's value as it is written; null when the tag lacks it. */
  attribute(name: string): string | null;
  /** The element from its start tag to its end tag. */
  text(): string;
}

/** An element that never ends loses its start tag alone. */
export function withoutElements(
  html: string,
  isUnwanted: (element: WrittenElement) => boolean,
): { html: string; removed: number } {
  const tags = new TagReader(html);
  let kept = '';
  let from = 0;
  let removed = 0;
  while (tags.next()) {
    if (tags.kind !== 'open' || !isUnwanted(elementAt(tags))) continue;
    const { start, end } = tags;
    removed++;
    kept += html.slice(from, start);
    from = elementEnd(html, start) ?? end;
    while (tags.end < from && tags.next());
  }
  return { html: removed ? kept + html.slice(from) : html, removed };
}

function elementAt({ html, name, start, nameEnd }: TagReader): WrittenElement {
  const spans = attributeSpans(html, nameEnd);
  return {
    name,
    attribute(wanted) {
      const span = spans.find((one) => one.name === wanted);
      return span ? attributeText(html, span) : null;
    },
    text: () => html.slice(start, elementEnd(html, start)),
  };
}

function elementEnd(html: string, start: number): number | undefined {
  const tags = new TagReader(html, start);
  const end = tags.next() ? skipElement(tags) : -1;
  return end === -1 ? undefined : end;
}
