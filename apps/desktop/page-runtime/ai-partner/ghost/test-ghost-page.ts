/**
 * For tests: a page in which suggestions are shown by hand, and what is told of them.
 *
 *   const page = openGhostPage('<p>The river^</p>');
 *   page.suggest(' rises in spring.');
 */
import { editingElement } from '../../editing/session/editing-state.ts';
import { startTextEditing } from '../../editing/session/text-session.ts';
import { openPage, type WrittenPage } from '../../editing/written-page.ts';
import { quietParts } from '../asking/quiet-parts.ts';
import { type Autocomplete, type Ghost, newState } from '../asking/state.ts';
import { installHints } from '../hints/install-hints.ts';
import { blockOf, splitAtCaret } from '../reading/caret-text.ts';
import { installGhost } from './install-ghost.ts';
import { blockAtCaret } from './landing.ts';
import { caretIn } from './line-place.ts';

export interface GhostPage extends WrittenPage {
  partner: Autocomplete;
  /** How offers ended, in order: "accepted 12", "dismissed escape". */
  told: string[];
  /**
   * Shows the text at the caret as a model's sentence. Whatever is in `more` overrides those
   * defaults, and the answer is that of show.
   */
  suggest(text: string, more?: Partial<Parameters<Ghost['show']>[0]>): boolean;
  /** The words on screen, line by line. */
  ghost(): string[] | null;
}

/** The placeholders whose making has begun, by what they say. */
export const opened: string[] = [];

export function openGhostPage(inner: string): GhostPage {
  return watched(openPage(inner));
}

/** A slide with these boxes, 800 by 450 pixels. The one with the caret is open. */
export function openGhostSlide(boxes: string): GhostPage {
  // The empty page is opened for its helpers, and its body is then replaced by the slide.
  const page = openPage('');
  document.body.innerHTML = `<main data-lx-visual="presentation@v1"><section data-lumivex-slide data-lumivex-canvas style="position:relative;width:800px;height:450px;font-size:16px">${boxes}</section></main>`;
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    // The first ^ is taken out and the caret put in its place: "Ti^tle" becomes "Title" with the
    // caret at 2. Editing starts before that, so the selection made here is the one that stands.
    // Any later ^ stays as text.
    const offset = text.data.indexOf('^');
    if (offset < 0) continue;
    text.deleteData(offset, 1);
    startTextEditing(text.parentElement!.closest<HTMLElement>('[data-lumivex-box]')!);
    getSelection()!.collapse(text, offset);
    break;
  }
  return watched(page);
}

function watched(page: WrittenPage): GhostPage {
  // One partner serves all pages, because its listeners sit on the document and a second one would
  // handle each input again.
  partner ??= newPartner();
  // Hiding needs the old state to find the marked block and the open offer. The lists are emptied
  // after it, so that what it tells doesn't reach the next test, and in place, because pages hold
  // the same arrays.
  partner.ghost.hide();
  Object.assign(partner.state, newState(), { enabled: true, hasAi: true });
  told.length = 0;
  opened.length = 0;
  return {
    ...page,
    // Marks such as the one for room are left out, so a test compares the page's own markup.
    shown: () => page.shown().replace(/ data-lxp-[\w-]+="[^"]*"/g, ''),
    partner,
    told,
    suggest(text, more = {}) {
      // Needs an open editing session and a caret, both read at the time of the call.
      const node = getSelection()!.anchorNode!;
      const block = blockAtCaret(partner!, blockOf(node, editingElement!));
      const { before } = splitAtCaret(block, getSelection()!.getRangeAt(0));
      return partner!.ghost.show({ block, before, text, mode: 'sentence', ...more });
    },
    ghost() {
      const el = document.querySelector('[data-veskarune-overlay="ac-ghost"]');
      if (!el) return null;
      return [...el.children].map((line) => {
        // Hints and zero-width spaces are taken from a copy, so that looking doesn't change what
        // is drawn.
        const copy = line.cloneNode(true) as Element;
        for (const hint of copy.querySelectorAll('.ac-hint')) hint.remove();
        return copy.textContent.replaceAll('\u200B', '');
      });
    },
  };
}

/** One for the page, as in a frame: it listens for keys. */
let partner: Autocomplete | null = null;
const told: string[] = [];

function newPartner(): Autocomplete {
  const parts = quietParts();
  const made: Autocomplete = {
    host: {
      // Read anew at each call, so it follows the session of whichever page is open.
      editingHost: () => editingElement,
      surfaceOf: (host) => (host.closest('[data-lumivex-slide]') ? 'deck' : 'doc'),
      pagePath: () => 'notes/index.html',
      isComposing: () => false,
      toast: (text) => told.push(`toast ${text}`),
      boxesInserted: () => {},
      blocksInserted: () => {},
      openPending: (block) => opened.push(block.textContent),
      preferenceChanged: (isOn) => told.push(`suggestions ${isOn ? 'on' : 'off'}`),
    },
    state: newState(),
    ...parts,
  };
  let offers = 0;
  Object.assign(made.asking, {
    // Without a typed text it is enough that the caret is in the block; with one, the text before
    // the caret must match exactly.
    atSpot(block: Element, typed?: string) {
      const caret = caretIn(block);
      return caret !== null && (typed === undefined || splitAtCaret(block, caret).before === typed);
    },
  });
  Object.assign(made.asking.recorder, {
    offer: () => ({ id: ++offers }),
    // The count of characters goes before the manner: "accepted" with 12 gives "accepted 12". A
    // count of 0 is dropped like a missing one, leaving the outcome alone.
    settle: (_offer: unknown, how: string, more: { chars?: number; how?: string } = {}) =>
      told.push([how, more.chars ?? more.how].filter(Boolean).join(' ')),
    settleOtherwise: () => told.push('gone'),
  });
  installGhost(made);
  installHints(made);
  // This runs before the page changes, so the typed text has already grown when the selection
  // moves, and typing along isn't taken for a caret that left. Changes the partner makes itself
  // are passed over.
  document.addEventListener(
    'beforeinput',
    (event) => !made.state.applying && made.ghost.typeThrough(event as InputEvent),
    true,
  );
  document.addEventListener('input', () => !made.state.applying && made.ghost.redrawTyped(), true);
  document.addEventListener('selectionchange', () => {
    if (made.state.applying) return;
    const { ghost } = made.state;
    if (ghost && !made.asking.atSpot(ghost.block, ghost.typed)) made.ghost.dismiss(false, 'caret');
    made.hints.syncWait();
  });
  return made;
}
