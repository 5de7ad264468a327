// Makes the page that something begins with out of a design kit: its words are the person's own, and each place that is
// still empty says what belongs there.
import type { SlotHints } from '#shared/page/making/kit-request.ts';
import { detach, elementsIn } from '../page-writing/source/page-tree.ts';
import { fillOutline, type KitFace, simplifyForStart } from './fill-outline.ts';
import {
  kitAssetFolder,
  markDocDesign,
  nameKitDeck,
  rescopeKitAssets,
  startPageless,
  withCaretLines,
} from './kit-markup.ts';
import { cleanDeckWords, cleanOutline, cleanSkHints, MAX_HINT } from './kit-words.ts';
import { reflowDeck } from './reflow-deck.ts';
import {
  changedPage,
  HINT_ATTR,
  roleOf,
  SLOT_ATTR,
  SLOT_ROLE_ATTR,
  setStyle,
  slotsIn,
  withoutRoom,
} from './slots.ts';

export interface KitSeed {
  slug: string;
  revision?: number;
  /** From 2 on, the faces have slots. */
  format?: number;
  /** A page for each kind of document. */
  faces: Record<string, string>;
}

export interface KitStartOptions {
  face: string;
  hints?: unknown;
  outline?: unknown;
  deck?: unknown;
  title?: string;
}

export interface KitStartResult {
  html: string;
  /** How many sections of the outline there were to use. */
  outlined: number | null;
  /** How many slides brought their words. */
  reflowed: number | null;
}

/** On styles that show a kit but are no part of its design. */
export const SK_STYLE_ATTR = 'data-lx-sk-css';

export function kitStartPage(seed: KitSeed, options: KitStartOptions): KitStartResult {
  const { face, title = '' } = options;
  const given = Object.hasOwn(seed.faces, face) ? seed.faces[face] : undefined;
  if (typeof given !== 'string') throw new Error(`the kit has no ${face} face`);
  const outline = kitIsV2(seed) ? cleanOutline(options.outline) : null;
  const deck = cleanDeckWords(options.deck);
  let html = given;
  if (kitIsV2(seed)) {
    const slotted = v2FaceOf(face);
    if (deck) html = reflowDeck(html, deck);
    else {
      html = simplifyForStart(html, slotted);
      if (outline) html = fillOutline(html, outline, slotted);
    }
    html = asStartingPage(html, cleanSkHints(options.hints));
  }
  html = nameKitDeck(rescopeKitAssets(html, kitAssetFolder(seed.slug)), title);
  if (face === 'doc') html = withCaretLines(markDocDesign(startPageless(html), seed.slug));
  return { html, outlined: outline?.sections.length ?? null, reflowed: deck?.slides.length ?? null };
}

export function kitIsV2({ format = 1 }: KitSeed): boolean {
  return format >= 2;
}

export function v2FaceOf(face: string): KitFace {
  return face === 'presentation' ? 'presentation' : 'doc';
}

export function asStartingPage(html: string, hints: SlotHints): string {
  return changedPage(html, (page) => {
    for (const style of elementsIn(page, `style[${SK_STYLE_ATTR}]`)) detach(style);
    for (const slot of slotsIn(page)) {
      const hint = (hints[roleOf(slot)] ?? hints.text ?? '').trim().slice(0, MAX_HINT);
      if (hint && !(HINT_ATTR in slot.attribs)) slot.attribs[HINT_ATTR] = hint;
      slot.attribs['data-lx-slot'] = '';
      delete slot.attribs[SLOT_ATTR];
      delete slot.attribs[SLOT_ROLE_ATTR];
      setStyle(slot, withoutRoom(slot.attribs.style));
    }
    for (const place of elementsIn(page, '[data-lx-sk-media]')) delete place.attribs['data-lx-sk-media'];
  });
}
