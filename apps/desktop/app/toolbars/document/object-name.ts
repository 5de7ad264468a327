// What the bar calls the object that is selected in a document.
import { ELEMENT_KINDS } from '#shared/page/making/element-kinds.ts';
import type { Selection } from './bar-kind.ts';

/**
 * The names below are translation keys, not words to show.
 */
const KIND = 'toolDialogs.pending.kind.';

/** Blocks that say what they are in their name, class or id. */
const NAMED_BLOCKS: readonly [RegExp, string][] = [
  [/\bquiz\b|\bflash-?cards?\b/i, `${KIND}quiz`],
  [/\bsimulation\b|\bsimulator\b/i, `${KIND}simulation`],
  [/\bgame\b/i, `${KIND}game`],
  [/\btimeline\b|\bdiagram\b|\bflow-?chart\b/i, `${KIND}diagram`],
  [/\bchart\b|\bgraph\b/i, `${KIND}chart`],
];

/**
 * The first rule that fits wins, running from the explicit to the guessed: the element's own mark,
 * then its label, class and id, then its markup. Moving a rule changes names: a form that holds a
 * table is a form only because forms are tested first.
 */
export function docObjectKindKey(selection: Partial<Selection>): string {
  const { attributes = {}, outerHTML: markup = '' } = selection;
  const tag = (selection.tagName ?? '').toLowerCase();
  // Looks for opening tags in any case; the word boundary keeps form from matching a longer name
  // such as format.
  const has = (...tags: string[]) => new RegExp(`<(?:${tags.join('|')})\\b`, 'i').test(markup);
  const own = attributes['data-lx-element'];
  if (own === 'audio')
    return `${KIND}${/narrat|read aloud/i.test(markup.slice(0, 2000)) ? 'narration' : 'audio'}`;
  if (own === 'signature') return 'docbar.kind.signature';
  if (ELEMENT_KINDS.some(({ kind }) => kind === own)) return `${KIND}${own}`;
  const name = [attributes['aria-label'], attributes.class, attributes.id].filter(Boolean).join(' ');
  // The order of the list decides between several hits: "quiz timeline" is a quiz.
  const named = NAMED_BLOCKS.find(([pattern]) => pattern.test(name));
  if (named) return named[1];
  if (markup.includes('assessmentEntry@v1')) return `${KIND}quiz`;
  if (markup.includes('genericResponseEntry@v1') || has('form')) return `${KIND}form`;
  // A selected table is always a table here, but one found inside a block counts only when the
  // block has no controls.
  if (tag === 'table' || (has('table') && !has('input', 'button', 'select', 'textarea'))) return `${KIND}table`;
  if (tag === 'audio' || 'data-veskarune-audio' in attributes || has('audio')) return `${KIND}narration`;
  const isFilm = tag === 'video' || tag === 'iframe' || 'data-veskarune-embed' in attributes;
  if (isFilm || has('video', 'iframe')) return `${KIND}video`;
  if (has('canvas') && /type="range"/i.test(markup)) return `${KIND}simulation`;
  return 'docbar.object';
}
