/**
 * What the rail beside a deck does to its slides. Every change is one undo step, and the shell hears each part of it.
 * The last slide of a deck stays.
 */
import { authoredParent } from '#shared/page/dom/authored-tree.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import {
  mirroredBoxes,
  SKIP_ATTR,
  SLIDE_LAYOUTS,
  type SlideOperations,
} from '#shared/page/slide-operations.ts';
import { waitsForTouchEditing } from '../core/frame/frame-state.ts';
import { onHostMessage } from '../core/frame/host-link.ts';
import {
  captureEditorIds,
  getOrAssignElementId,
  reuniqueClonedIdentities,
} from '../core/identity/element-ids.ts';
import { blockedByReadOnly } from '../core/locks/read-only.ts';
import { commitMultiEdit } from '../core/multi-selection/multi-edit.ts';
import { provideCanvas } from '../core/neighbours/canvas.ts';
import { documents } from '../core/neighbours/documents.ts';
import { textEditing } from '../core/neighbours/text-editing.ts';
import { fetchPastedPictures } from '../editing/clipboard/pasted-pictures.ts';
import { placeOf, putIn, takeOut, write } from './container-steps.ts';
import { hydrateNewSlide } from './deck/placeholders.ts';
import { formsIn, holdMovedIds, linkedMedia } from './deck/slide-paste.ts';
import { containersOf, deckGoTo, ON_STAGE_ATTR, refreshDeckShell, resolveDeckShell } from './deck-shell.ts';
import { rebindCopiedConnectors } from './lines/copied-connectors.ts';
import { slidesToPaste } from './pasted-slides.ts';
import { repairSlideMarkers } from './slide-markers.ts';

export function installDeckOperations(): void {
  provideCanvas({ repairSlideMarkers });
  onHostMessage('rail:op', ({ rail, kind, index: shown, id, value }) => {
    // Asks for own keys, so that a name every object inherits, such as "toString", is not taken
    // for an operation.
    if (rail !== 'deck' || !Object.hasOwn(OPERATIONS, kind)) return;
    const slides = deckSlides();
    // An id outweighs the place that the shell sent, which may be out of date. If that slide is
    // gone the place is -1, and the check below ends the operation.
    const index = placeOf(slides, shown, id);
    // Only these two may name the place behind the last slide, where no slide stands yet.
    const addsBehindLast = (kind === 'add' || kind === 'paste') && index === slides.length;
    if (!slides.length || (!slides[index] && !addsBehindLast)) return;
    // Going to a slide changes nothing in the document, so it is allowed in a read-only one.
    if (kind !== 'goto' && blockedByReadOnly()) return;
    // What is being typed belongs to the step before this one.
    textEditing.stopTextEditing();
    // The type of the value is not checked here. Operations that depend on it do so themselves:
    // move tests for a whole number in range, paste and restyle turn it into a string.
    OPERATIONS[kind as keyof SlideOperations](slides, index, value as never);
  });
}

/** Copied slides come behind this one. Answers whether the markup holds any. */
export function pasteSlidesBehind(slide: HTMLElement, markup: string): boolean {
  const slides = deckSlides();
  const index = slides.indexOf(slide);
  if (index < 0 || !markup.includes('data-lumivex-slide') || !slidesToPaste(markup).length) return false;
  // In a read-only document nothing is pasted, yet the answer is still true, as the markup does
  // hold slides.
  if (!blockedByReadOnly()) OPERATIONS.paste(slides, index + 1, markup);
  return true;
}

type Operations = {
  [K in keyof SlideOperations]: (slides: HTMLElement[], index: number, value: SlideOperations[K]) => void;
};

const OPERATIONS: Operations = {
  goto: (slides, index) => stage(slides[index]!),
  add(slides, index, layout) {
    // An unknown layout falls back to the second in the list.
    const { html } = SLIDE_LAYOUTS.find(({ id }) => id === layout) ?? SLIDE_LAYOUTS[1]!;
    // The new slide follows the one before it; at place 0 there is none, so the slide that stands
    // there now serves instead.
    const sibling = slides[index - 1] ?? slides[index]!;
    const isMirrored = getComputedStyle(sibling).direction === 'rtl';
    const [slide] = slidesToPaste(isMirrored ? mirroredBoxes(html) : html);
    hydrateNewSlide(slide!, sibling, slides);
    insert(slides, index, [slide!], 'Add slide');
    writeOn(slide!);
  },
  duplicate(slides, index) {
    const copy = slides[index]!.cloneNode(true) as HTMLElement;
    // The clone still has the ids and the stage mark of its original; insert takes care of both.
    insert(slides, index + 1, [copy], 'Duplicate slide');
    writeOn(copy);
  },
  paste(slides, index, markup) {
    const pasted = slidesToPaste(String(markup ?? ''));
    if (!pasted.length) return;
    insert(slides, index, pasted, 'Paste slides');
    fetchPastedPictures(linkedMedia(pasted));
  },
  delete(slides, index) {
    if (slides.length < 2) return;
    const slide = slides[index]!;
    // The mark and the parent are read before takeOut, which removes the slide from the page.
    const wasShown = slide.hasAttribute(ON_STAGE_ATTR);
    const around = authoredParent(slide)!;
    commitMultiEdit([takeOut(slide)], 'Delete slide', [around], []);
    const left = deckSlides();
    // The slide that moves up into the gap is shown, or the new last one: deleting place 2 of
    // three gives min(2, 1) = 1.
    if (wasShown) stage(left[Math.min(index, left.length - 1)]!);
    else refreshDeckShell();
  },
  move(slides, index, to) {
    if (!Number.isInteger(to) || to < 0 || to >= slides.length || to === index) return;
    const slide = slides[index]!;
    // Taking out and putting in are committed together, so one undo reverses the whole move. The
    // place counts among the other slides only, which is why the moved one is filtered out.
    const steps = [takeOut(slide)];
    steps.push(
      putIn(
        slides.filter((other) => other !== slide),
        to,
        slide,
      ),
    );
    commitMultiEdit(steps, 'Move slide', [authoredParent(slide)!], []);
    // The slide on stage stays there, but its place may have changed, so it is staged again by its
    // new one.
    stage(slides.find((other) => other.hasAttribute(ON_STAGE_ATTR)) ?? slide);
  },
  skip(slides, index, isSkipped) {
    write(slides[index]!, SKIP_ATTR, isSkipped ? '' : null, isSkipped ? 'Hide slide' : 'Show slide');
  },
  restyle(slides, index, look) {
    // An empty look removes the class attribute instead of leaving it blank.
    write(slides[index]!, 'class', String(look ?? '').trim() || null, 'Change look');
  },
};

function deckSlides(): HTMLElement[] {
  const shell = resolveDeckShell();
  // A page without a filmstrip gives an empty list, and with that every rail operation is refused.
  return shell?.shell.navigator === 'filmstrip' ? containersOf(shell) : [];
}

/**
 * The place is looked up in the page as it is now, because lists taken before a change no longer
 * match it.
 */
function stage(slide: HTMLElement): void {
  deckGoTo(deckSlides().indexOf(slide));
}

/** The first of the new slides comes on stage. */
function insert(slides: readonly HTMLElement[], index: number, added: HTMLElement[], label: string): void {
  const now = [...slides];
  const steps = added.map((slide, place) => {
    slide.removeAttribute(ON_STAGE_ATTR);
    // The old ids have to be captured before they are replaced: the copied lines are rebound with
    // their help, once the new ones are there.
    const known = captureEditorIds([slide], ELEMENT_ID_ATTR);
    const giveBackIds = holdMovedIds([slide]);
    reuniqueClonedIdentities(slide);
    giveBackIds();
    rebindCopiedConnectors([slide], known, getOrAssignElementId);
    const step = putIn(now, index + place, slide);
    // Keeps the list in step with the page for the next slide. Pasting X and Y at 1 into "A B"
    // puts X before B; then place 2 is B again, and Y goes between X and B.
    now.splice(index + place, 0, slide);
    return step;
  });
  commitMultiEdit(steps, label, [authoredParent(added[0]!)!], []);
  documents.connectCopiedForms(added.flatMap(formsIn));
  stage(added[0]!);
}

/** Whoever has made a slide and types means its title, or the first words that it has room for. */
function writeOn(slide: HTMLElement): void {
  if (waitsForTouchEditing()) return;
  const lines = [...slide.querySelectorAll<HTMLElement>('h1, h2, h3, p, li')].filter(
    (line) => line.checkVisibility() && !line.closest(NOT_ITS_WORDS),
  );
  // A heading wins even when other text comes before it; without one, the first visible line is
  // taken.
  const line = lines.find(({ localName }) => localName.startsWith('h')) ?? lines[0];
  if (!line) return;
  const { right, bottom } = line.getBoundingClientRect();
  // The point lies one pixel inside the lower right corner, near the end of the text. An empty
  // line needs no more than being opened; in one with words, the caret is then set behind the last
  // of them.
  if (!textEditing.openTextAt(line, right - 1, bottom - 1) || !line.textContent.trim()) return;
  getSelection()?.selectAllChildren(line);
  getSelection()?.collapseToEnd();
}

/**
 * Text inside these does not count as the slide's own words, so typing never starts in a table
 * cell or a form, for example.
 */
const NOT_ITS_WORDS = `table, figure, form, [data-lx-object], [data-lx-shape], [${OVERLAY_ATTR}]`;
