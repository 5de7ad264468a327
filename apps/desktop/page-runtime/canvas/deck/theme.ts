/**
 * Turns a deck's colours. While the person looks through the themes, the page only shows each one: nothing that is read,
 * written or undone ever sees those colours. A theme that is taken is one undo step, which leaves alone what has got
 * another colour since.
 */
import type { DeckRecolourEntry } from '#shared/page/edit-operation.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { COLOUR_ATTRS, cleanRotation, type HueRotation, recolour } from '#shared/page/hue-rotation.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { onEveryHostMessage, onHostMessage } from '../../core/frame/host-link.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { sendDeckState } from '../../core/frame/shell-settings.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { type DeckShell, resolveDeckShell } from '../deck-shell.ts';

/** Something on the page that carries colours: the text of a style element (`attr` is null), or an attribute. */
export interface ColourCarrier {
  node: Element;
  attr: string | null;
}

/** A carrier with the colours that are its own, and what the last preview has made of them. */
export interface KeptColours extends ColourCarrier {
  own: string;
  shown: string;
}

/** A carrier that a theme has changed. */
export interface RecolourPlace extends ColourCarrier {
  /** The element's id, by which it is found when it has been made anew. */
  id: string | null;
  before: string;
  after: string;
}

export function installDeckTheme(): void {
  onEveryHostMessage((channel) => {
    if (kept && !LEAVES_COLOURS.test(channel)) endDeckThemePreview();
  });
  for (const type of ['pointerdown', 'keydown', 'paste', 'drop']) {
    addEventListener(type, () => kept && endDeckThemePreview(), true);
  }
  onHostMessage('deck:theme-preview', ({ rot }) => {
    const rotation = rot && cleanRotation(rot);
    const deck = deckToRecolour();
    if (!deck || (rot && !rotation)) return;
    if (rotation) previewDeckTheme(rotation);
    else endDeckThemePreview();
    sendDeckState(deck);
  });
  onHostMessage('deck:theme-apply', ({ rot }) => {
    const rotation = cleanRotation(rot);
    const deck = deckToRecolour();
    if (deck && rotation) applyDeckTheme(deck, rotation);
  });
}

/** Shows the page in a rotation of its own colours; null shows those. */
export function previewDeckTheme(rotation: HueRotation | null): void {
  // What is being typed leaves the frame before its colours turn.
  if (!kept) textEditing.stopTextEditing();
  kept ??= pageColourCarriers().map((carrier) => {
    const own = colourOf(carrier);
    return { ...carrier, own, shown: own };
  });
  for (const colours of kept) {
    // Whoever has written there meanwhile, such as a script of the page, is right.
    if (colourOf(colours) !== colours.shown) continue;
    const wanted = recolour(colours.own, rotation);
    if (wanted !== colours.shown) write(colours, wanted);
    colours.shown = wanted;
  }
}

export function endDeckThemePreview(): void {
  previewDeckTheme(null);
  kept = null;
}

/** All that carries colours and belongs to the page; styles first. */
export function pageColourCarriers(): ColourCarrier[] {
  const styles = [...document.querySelectorAll('style')].filter(
    (style) =>
      !APP_STYLE.test(style.id) &&
      !style.getAttributeNames().some((name) => name.startsWith('data-veskarune')) &&
      !isOverlayElement(style),
  );
  const coloured = [...document.querySelectorAll(COLOURED)].filter((el) => !isOverlayElement(el));
  return [
    ...styles.map((node) => ({ node, attr: null })),
    ...coloured.flatMap((node) =>
      COLOUR_ATTRS.filter((attr) => node.hasAttribute(attr)).map((attr) => ({ node, attr })),
    ),
  ];
}

/** What shows other colours now than those that were kept. */
export function recolourPlaces(
  colours: readonly KeptColours[],
  idAttribute = ELEMENT_ID_ATTR,
): RecolourPlace[] {
  return colours
    .map(({ node, attr, own }) => ({
      node,
      attr,
      id: attr && node.getAttribute(idAttribute),
      before: own,
      after: colourOf({ node, attr }),
    }))
    .filter(({ before, after }) => before !== after);
}

/** Puts one side of a theme's changes on the page. Answers how many there were to put. */
export function swapRecolourPlaces(
  places: readonly RecolourPlace[],
  side: 'before' | 'after',
  idAttribute = ELEMENT_ID_ATTR,
  doc: Document = document,
): number {
  return places.filter((place) => {
    const other = side === 'before' ? 'after' : 'before';
    if (!place.node.isConnected && place.id) {
      place.node = doc.querySelector(`[${idAttribute}="${CSS.escape(place.id)}"]`) ?? place.node;
    } else if (!place.node.isConnected && place.attr === null) {
      // A newer version of the page has brought its styles along. They are known by what they say.
      const styles = [...doc.querySelectorAll('style')];
      place.node = styles.find(({ textContent }) => textContent === place[other]) ?? place.node;
    }
    if (!place.node.isConnected || colourOf(place) !== place[other]) return false;
    write(place, place[side]);
    return true;
  }).length;
}

/** The page's own colours, for as long as it shows others. */
let kept: KeptColours[] | null = null;

/** Messages that neither read nor change the page. The pointer lies still in the shell while they come. */
const LEAVES_COLOURS =
  /^(?:deck:theme-|collab:cursors|lock:indicators|stage:reserve|view-zoom:|ai-device:|comment:|set-i18n|doc:insert-menu)/;
const COLOURED = `:is(${COLOUR_ATTRS.map((name) => `[${name}]`).join()}):not(style, script)`;
/** Styles of the app itself that stand in a page. */
const APP_STYLE = /^veskarune/i;

/** Only a deck that can be changed. */
function deckToRecolour(): DeckShell | null {
  const shell = __EDITOR_READONLY ? null : resolveDeckShell();
  return shell?.shell.navigator === 'filmstrip' ? shell : null;
}

function applyDeckTheme(deck: DeckShell, rotation: HueRotation): void {
  previewDeckTheme(rotation);
  const places = recolourPlaces(kept!);
  kept = null;
  const journalId = crypto.randomUUID();
  sendContentChanged(buildCssSelector(deck.root), { machine: true, recolour: rotation, recolourId: journalId });
  if (places.length) {
    const step = { label: 'Theme', rot: rotation, journalId, places } as const;
    undoManager.push({ type: 'deckRecolour', timestamp: Date.now(), ...step } as DeckRecolourEntry);
  }
  sendDeckState(deck);
}

function colourOf({ node, attr }: ColourCarrier): string {
  return (attr === null ? node.textContent : node.getAttribute(attr)) ?? '';
}

function write({ node, attr }: ColourCarrier, value: string): void {
  if (attr === null) node.textContent = value;
  else node.setAttribute(attr, value);
}
