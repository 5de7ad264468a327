// Makes the sources of a film ready to be loaded: slides, boxes and paragraphs get the names by which the film finds them
// again, and a picture gets a page of its own.
import { createHash } from 'node:crypto';
import { DECK_PLAYER_SRC } from '#shared/motion/video/deck-player-address.ts';
import type { VideoSource } from '#shared/motion/video/inventory.ts';
import { SLIDE_NUMBER_ATTR, VIDEO_ID_ATTR } from '#shared/motion/video/page-routines.ts';
import type { VideoSourceRef } from '#shared/motion/video/storyboard.ts';
import type { VideoWarning } from '#shared/motion/video/video-routes.ts';
import { PRESENTATION_ROOT_SELECTOR } from '#shared/page/format/visual-contracts.ts';
import { NOTES_ATTR } from '#shared/page/speaker-notes.ts';
import { type Element, elementsIn, isEl, parsePage, placeOf } from '../../page-writing/source/page-tree.ts';

/**
 * The source is left out because each PreparedInput carries its own ref beside its warnings.
 */
export type SourceWarning = Omit<VideoWarning, 'sourceId'>;

export interface PreparedInput {
  ref: VideoSourceRef;
  /** What is loaded. */
  prepared: string;
  /** Of the source as it was. */
  digest: string;
  warnings: SourceWarning[];
}

export function prepareInputs(sources: readonly VideoSource[]): PreparedInput[] {
  return sources.map((source) => {
    const { ref } = source;
    // Either sign is enough: the kind of the ref, or an address in place of html. A source with
    // neither html nor picture is prepared as an empty page.
    const isPicture = ref.kind === 'image' || 'imageUrl' in source;
    const raw = isPicture
      ? imagePageHtml('imageUrl' in source ? source.imageUrl : '', ref.name)
      : 'html' in source
        ? source.html
        : '';
    // Hashed before prepareSource adds its names, so a change in the naming leaves the digest
    // alone. For a picture it covers the generated page, thus its address and name but not its
    // bytes.
    const digest = createHash('sha256').update(raw).digest('hex').slice(0, 16);
    if (isPicture) return { ref, prepared: raw, digest, warnings: [] };
    const { html, warnings } = prepareSource(raw);
    return { ref, prepared: html, digest, warnings };
  });
}

export function imagePageHtml(address: string, name: string): string {
  // Name and address come from the source, so both are escaped before they enter the markup. The
  // id a0 can't clash with those of prepareSource, which begin at a1.
  return `<!doctype html>
<html lang="en">
<head><meta charset="utf-8"><title>${escaped(name)}</title>
<style>html, body { margin: 0; background: #101413; } img { display: block; max-width: none; }</style></head>
<body><img ${VIDEO_ID_ATTR}="a0" src="${escaped(address)}" alt="${escaped(name)}"></body>
</html>`;
}

const SLIDES = '[data-lumivex-slide]';
const NAMED = [
  'h1, h2, h3, h4, h5, h6, p, li, blockquote, table, figure, figcaption, img, svg, canvas, math',
  `[data-lumivex-box], [data-lx-anim], ${SLIDES} > *`,
].join(', ');

/** The page stays as it is written, but for a few more attributes. */
export function prepareSource(html: string): { html: string; warnings: SourceWarning[] } {
  const page = parsePage(html);
  const added = new Map<Element, string>();
  // Texts are joined because one element can get both a slide number and an id, as a slide with
  // data-lx-anim does.
  const add = (element: Element, text: string) => added.set(element, (added.get(element) ?? '') + text);
  const [stage] = elementsIn(page, PRESENTATION_ROOT_SELECTOR);
  // Just the first presentation root counts, and a slide nested in another gets no number, so that
  // numbers match the outer slides.
  const slides = (stage ? elementsIn(stage, SLIDES) : []).filter((slide) => !isInside(slide, SLIDE));
  // Slide numbers begin at 0 and include skipped slides; deckRenderCopy looks slides up by them.
  for (const [number, slide] of slides.entries()) add(slide, ` ${SLIDE_NUMBER_ATTR}="${number}"`);
  // The number is taken before notes are passed over, so an element with the notes attribute
  // leaves a gap in the ids.
  for (const [number, element] of elementsIn(page, NAMED).entries()) {
    if (element.attribs[NOTES_ATTR] === undefined) add(element, ` ${VIDEO_ID_ATTR}="a${number + 1}"`);
  }
  // A page with slides gets the deck player once: none is added when its address already occurs in
  // the html.
  const player =
    slides.length && !html.includes(DECK_PLAYER_SRC) ? `<script src="${DECK_PLAYER_SRC}"></script>` : '';
  const warnings = [
    { code: 'film', count: elementsIn(page, 'video').length },
    { code: 'sound', count: elementsIn(page, 'audio').length },
  ] as const;
  return {
    html: withAttributes(html, added) + player,
    warnings: warnings.filter(({ count }) => count > 0),
  };
}

const SLIDE = 'data-lumivex-slide';

function isInside(element: Element, attribute: string): boolean {
  // The walk begins at the parent, so a slide doesn't count as being inside itself.
  for (let at = element.parent; at; at = at.parent)
    if (isEl(at) && at.attribs[attribute] !== undefined) return true;
  return false;
}

/** Writes them at the beginning of each element's tag. What the parser has added stands nowhere and gets none. */
function withAttributes(html: string, added: ReadonlyMap<Element, string>): string {
  const places = [...added].flatMap(([element, text]) => {
    const tag = placeOf(element)?.startTag ?? placeOf(element);
    if (!tag) return [];
    // For "<p class=a>" the match is "<p", so the text goes in two characters after the tag's
    // start. Standing first matters: HTML keeps the first of two equal attributes, so the film's
    // name wins over one already written there.
    const name = /^<[^\s/>]+/.exec(html.slice(tag.startOffset, tag.startOffset + 80))?.[0];
    return name ? [{ at: tag.startOffset + name.length, text }] : [];
  });
  let written = '';
  let copied = 0;
  // Slides were added to the map before the other elements, so its order isn't that of the page.
  // Copying only moves forward and needs the offsets ascending.
  for (const { at, text } of places.sort((one, other) => one.at - other.at)) {
    written += html.slice(copied, at) + text;
    copied = at;
  }
  return written + html.slice(copied);
}

function escaped(text: string): string {
  // One pass over the text, so the ampersands of the new references aren't escaped again.
  return text.replace(/[&<>"]/g, (char) => `&#${char.charCodeAt(0)};`);
}
