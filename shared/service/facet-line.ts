// How a search has read a request, in one line: what kind of page it is for whom, in the words that designs are described with.
import { FACET_VOCAB, type FacetAxis, type FacetTag } from './designs.ts';

/**
 * Reads the first line of a search's text, such as "business · adult · minimal · airy · deep blue · white background". Empty
 * when it says too little.
 */
export function readFacetLine(searchText: string): FacetTag[] {
  const [line = ''] = searchText.split(/\r?\n/, 1);
  const parts = line
    .split('·')
    .map((part) => part.trim().toLowerCase())
    .filter(Boolean);
  if (parts.length < AXES.length) return [];
  const tags: FacetTag[] = AXES.map((axis, at) => ({ axis, value: parts[at]! })).filter(({ axis, value }) =>
    isFacet(axis, value),
  );
  if (tags.length < LEAST_KNOWN) return [];
  const others = parts.slice(AXES.length);
  const [palette] = others;
  if (palette && palette.length <= MAX_PALETTE && !palette.endsWith(BACKGROUND)) {
    tags.push({ axis: 'palette', value: palette });
  }
  const value = others
    .find((part) => part.endsWith(BACKGROUND))
    ?.slice(0, -BACKGROUND.length)
    .trimEnd();
  if (isFacet('background', value)) tags.push({ axis: 'background', value });
  return tags;
}

export function isFacet(axis: FacetAxis, value: unknown): value is string {
  return (FACET_VOCAB[axis] as readonly unknown[]).includes(value);
}

const AXES = ['register', 'audience', 'artDirection', 'density'] as const;
const LEAST_KNOWN = 3;
const MAX_PALETTE = 48;
const BACKGROUND = 'background';
