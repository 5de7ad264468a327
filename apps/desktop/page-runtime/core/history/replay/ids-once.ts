/**
 * Somebody has put a paragraph back that this person had joined to another one. Who takes the join back makes a paragraph of their
 * own of those words: two with one id would be taken for each other from then on.
 */
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { elementAt, ID_IN_TAG } from '#shared/page/mend-blocks.ts';

/** `html` with a fresh id for what would have the one of an element that stands in it `now`, too. */
export function withIdsOnce(html: string, now: string, freshId: () => string): string {
  const places = new Map<string, number[]>();
  for (const { 1: id, index } of html.matchAll(ID_IN_TAG)) places.set(id!, [...(places.get(id!) ?? []), index]);
  const twins = [...places].filter(([, { length }]) => length > 1);
  const renamed = twins.flatMap(([id, twin]) => {
    const isKnown = (at: number) => now.includes(elementAt(html, html.lastIndexOf('<', at)) ?? id);
    const kept = twin.find(isKnown) ?? twin.at(-1);
    // As others have left it.
    if (now.split(` ${ELEMENT_ID_ATTR}="${id}"`).length > 2) return [];
    return twin.filter((at) => at !== kept).map((at) => ({ at, id }));
  });
  return renamed
    .sort((one, other) => other.at - one.at)
    .reduce(
      (text, { at, id }) => text.slice(0, at) + text.slice(at).replace(`"${id}"`, () => `"${freshId()}"`),
      html,
    );
}
