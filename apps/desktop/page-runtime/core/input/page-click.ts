/**
 * What a click on the page does while it is edited. The page's links, controls and players work as they will when it
 * is published; everything else is selected, and the page's scripts don't hear of that click. The first rule that
 * fits decides.
 */
import {
  __EDITOR_MODE_DETECT__,
  __EDITOR_READONLY,
  __LX_LIVE_CANVAS__,
  waitsForTouchEditing,
} from '../frame/frame-state.ts';
import { postToHost, postToHostOr } from '../frame/host-link.ts';
import { elementOf, isOverlayElement } from '../frame/runtime-chrome.ts';
import { __lxHidePencil } from '../hover/edit-pencil.ts';
import { setGesturePhase } from '../hover/gesture-phase.ts';
import { hoverTargetFor } from '../hover/hover-target.ts';
import { cellIn, isPointOnText, onGlyphsInside } from '../hover/words-at-point.ts';
import { findInteractiveElement, pictureTakesClickFrom } from '../hygiene/interactive-elements.ts';
import { getOrAssignElementId } from '../identity/element-ids.ts';
import { tellSelector } from '../identity/told-selectors.ts';
import { clickOnBox, clickWhileWriting } from '../locks/click-policy.ts';
import { pickUpPlayObject } from '../locks/play-edit.ts';
import { playingObjectOf, playOwns } from '../locks/play-objects.ts';
import { clearMultiSelection, toggleMultiSelectedElement } from '../multi-selection/multi-selection.ts';
import { multiSelectedElements, multiSelectMarquee } from '../multi-selection/selected-elements.ts';
import { canvas } from '../neighbours/canvas.ts';
import { documents } from '../neighbours/documents.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { PLACEHOLDER_ATTR } from '../operations/fit-wrappers.ts';
import {
  deselectElement,
  isCanvasSurface,
  selectElementForEdit,
  selectMediaForEdit,
} from '../selection/element-selection.ts';
import { selectedElement, setSelectedElement } from '../selection/selected-element.ts';
import { showSelectionOverlay } from '../selection/selection-chrome.ts';
import {
  describedHtml,
  describeSelected,
  extractAttributes,
  rectOf,
} from '../selection/selection-description.ts';
import { __maybeSurfacePreviewModeHint } from '../teaching/preview-mode-hint.ts';
import { takeClickFlags } from './click-flags.ts';
import { isHashLink, linkAround, maybeLxCommitFork } from './committing-links.ts';
import { objectOfClick } from './document-press.ts';
import { isMediaControlClick } from './media-controls.ts';
import { opensPicker } from './select-picker.ts';

/** A click on a button waits so long for a second one, which edits it instead. */
export const ACTIVATION_DEFER_MS = 260;

export function pageClick(event: MouseEvent): void {
  const target = elementOf(event.target);
  if (!__EDITOR_MODE_DETECT__ || !target || isOverlayElement(target)) return;
  if (__replayingActivation?.contains(target)) return;
  const flags = takeClickFlags(event.timeStamp);
  if (flags.suppressed) {
    swallow(event);
    return;
  }
  if (playOwns(event)) {
    const object = playingObjectOf(target);
    if (object) pickUpPlayObject(object);
    return;
  }
  const link = linkAround(target);
  if (staysWithWriting(target, event)) {
    // A link in the text is followed by its chip; one in a part that cannot be written in works.
    if (link && !link.isContentEditable) followLink(link, event);
    else if (isBeingWritten(target)) swallow(event);
    return;
  }
  // A click that no pointer made comes from a key or from a script of the page: it uses the page, as always.
  if (__EDITOR_READONLY || waitsForTouchEditing() || event.detail === 0) {
    if (link) followLink(link, event);
    return;
  }
  if (flags.ignored) {
    if (link) event.preventDefault();
    return;
  }
  if (event.shiftKey && !link) {
    swallow(event);
    // The browser has selected all words between the two clicks.
    document.getSelection()?.removeAllRanges();
    toggleMultiSelectedElement(hoverTargetFor(target, event.clientX, event.clientY));
    return;
  }
  if (staysWithPage(target, link, event)) return;
  select(target, event);
}

/** Whether the page must not hear a click on this element. Controls, players and cards keep theirs. */
export function shouldNeutralize(target: Element | null): boolean {
  if (!target?.tagName || typeof target.closest !== 'function' || isOverlayElement(target)) return false;
  if (target.closest('.veska-rune-card-body') && target.closest(CARD_CONTROLS)) return false;
  if (target.closest('.veskarune-interactive, video, audio')) return false;
  return findInteractiveElement(target) === null;
}

/** Whether a click sets something off, so that it can be held back and replayed. Fields and links take theirs at once. */
export function isActivationElement(el: Element): boolean {
  if (!el.tagName) return false;
  if (el instanceof HTMLLabelElement) return el.control !== null && isActivationElement(el.control);
  if (el instanceof HTMLInputElement) return /^(button|submit|reset|image)$/.test(el.type);
  return !el.matches('a, select, textarea');
}

/** Holds a click back, in case a second one follows. */
export function __deferActivation(el: HTMLElement): void {
  cancelActivation();
  __deferredActivation = window.setTimeout(() => {
    __deferredActivation = 0;
    if (!el.isConnected) return;
    __replayingActivation = el;
    try {
      el.click();
    } catch {
      // The page's own handler failed; that is the page's affair.
    } finally {
      __replayingActivation = null;
    }
  }, ACTIVATION_DEFER_MS);
}

const CARD_CONTROLS =
  'select, option, input, button, label, a, canvas, .qz-groupby-wrap, .qz-groupby-trigger, .qz-groupby-tag-x';

let __deferredActivation = 0;
let __replayingActivation: Element | null = null;

function cancelActivation(): void {
  clearTimeout(__deferredActivation);
  __deferredActivation = 0;
}

function swallow(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Whether the click belongs to the text that is being written, or to a document whose press has dealt with it. */
function staysWithWriting(target: Element, event: MouseEvent): boolean {
  if (objectOfClick(event)) return true;
  const typing = textEditing.editingElement();
  if (!typing?.isConnected) return false;
  const { clientX: x, clientY: y } = event;
  const box = textEditing.editingRimUnit() ?? typing;
  const isOther = !typing.contains(target);
  const outcome = clickWhileWriting({
    place: placeOf(typing),
    insideBox: box.contains(target),
    onOwnWords: onGlyphsInside(typing, x, y),
    onOtherTextInBox: isOther && (isPointOnText(x, y) || cellIn(box, target) !== null),
    inReachOutside: textEditing.isCaretDocumentMat(target),
  });
  if (outcome === 'keep-caret' && !typing.contains(target)) event.preventDefault();
  return outcome !== 'pass';
}

/** Whether a click would set off something whose words are being written. */
function isBeingWritten(target: Element): boolean {
  const typing = textEditing.editingElement();
  const control = findInteractiveElement(target);
  if (!typing || !control || control.matches('a, input, select, textarea')) return false;
  return control.contains(typing) || (typing.contains(control) && !textEditing.isCaretTextHost(typing));
}

function placeOf(typing: Element): 'flow' | 'slide' | 'block' {
  if (!textEditing.isCaretTextHost(typing)) return 'block';
  return typing.matches('[data-lumivex-box]') ? 'slide' : 'flow';
}

/** Leaves the frame's page where it is: what a link points to is opened by the shell, by another window, or asked about. */
function followLink(link: HTMLAnchorElement, event: MouseEvent): void {
  if (isHashLink(link) || event.defaultPrevented || maybeLxCommitFork(link, event)) return;
  if (/^\s*(javascript|blob|data):/i.test(link.getAttribute('href') ?? '') || link.hasAttribute('download'))
    return;
  event.preventDefault();
  postToHost('link-navigate', link.getAttribute('href') ?? link.href);
}

/** Clicks that use the page instead of editing it. Answers whether this was one. */
function staysWithPage(target: Element, link: HTMLAnchorElement | null, event: MouseEvent): boolean {
  const interactive = findInteractiveElement(target);
  if (interactive && pictureTakesClickFrom(target, interactive)) return false;
  const media = target.closest('video, audio');
  if (media && isMediaControlClick(media, event)) return true;
  if (link) {
    if (!__LX_LIVE_CANVAS__) return false;
    followLink(link, event);
    return true;
  }
  if (!interactive || media) return false;
  if (event.detail >= 2 && interactive instanceof HTMLSelectElement && opensPicker(interactive)) {
    __lxHidePencil();
    selectElementForEdit(interactive);
    return true;
  }
  // Only buttons can wait for a second click: what a page draws itself needs the very click, with its place.
  if (!interactive.matches(BUTTONS) || !isActivationElement(interactive)) return true;
  swallow(event);
  if (event.detail >= 2) {
    cancelActivation();
    __lxHidePencil();
    selectElementForEdit(interactive);
  } else {
    __deferActivation((target instanceof HTMLElement ? target : interactive) as HTMLElement);
  }
  return true;
}

const BUTTONS = 'button, input, summary, label, [role="button"]';

/** Selects what the hover outline has shown. */
function select(target: Element, event: MouseEvent): void {
  __maybeSurfacePreviewModeHint(target);
  if (textEditing.editingElement()) textEditing.stopTextEditing();
  if (shouldNeutralize(target) || target.closest('a, img, video, audio')) swallow(event);
  const { clientX: x, clientY: y } = event;
  const placeholder = target.closest('[data-lumivex-placeholder]');
  const kind = placeholder && documents.mediaPlaceholderKind(placeholder);
  if (kind) {
    documents.fillMediaPlaceholder(placeholder, kind);
    return;
  }
  const media = target.closest('video, audio, [data-veskarune-embed], [data-veskarune-audio]');
  if (media) {
    selectMediaForEdit(media);
    return;
  }
  const box = canvas.coordinateOwnerFor(target);
  if (box && clickBox(box, target, x, y)) return;
  const el = hoverTargetFor(target, x, y);
  if (multiSelectedElements.length && !multiSelectMarquee) clearMultiSelection();
  if (!el || isCanvasSurface(el)) {
    deselectElement();
    return;
  }
  if (el !== selectedElement) selectByClick(el);
}

/** Answers whether the click was the box's. */
function clickBox(box: HTMLElement, target: Element, x: number, y: number): boolean {
  const unit = canvas.contractProfileFor(box)?.selectionUnit;
  const textHost = canvas.boxTextHost(box);
  const cell = cellIn(box, target);
  const outcome = clickOnBox({
    unit,
    onTextInsideBox: isPointOnText(x, y),
    interactive: findInteractiveElement(target) !== null,
    emptyTextBox:
      box.hasAttribute(PLACEHOLDER_ATTR) ||
      (box.matches('[data-lumivex-box]') && !/\S/.test(box.textContent) && !box.querySelector(PICTURES)),
    onWordsOfAnotherText: cell !== null || (textHost === null && onGlyphsInside(box, x, y)),
    alreadySelected: box === selectedElement,
  });
  if (outcome === 'pass') return false;
  if (outcome === 'nothing') return true;
  const opensText = outcome === 'caret-empty-box' || outcome === 'caret-at-words';
  if (opensText && textEditing.openTextAt(cell ?? box, x, y)) return true;
  selectElementForEdit(box);
  return true;
}

const PICTURES = 'img, svg, picture, video, canvas, iframe, audio';

/** The frame shows and the shell hears at once that something is selected; what costs layout follows in a microtask. */
function selectByClick(el: Element): void {
  if (documents.lxOwnsMedia(el)) return;
  setSelectedElement(el);
  textEditing.dropSavedRange();
  setGesturePhase('selected', el);
  __lxHidePencil();
  showSelectionOverlay(el);
  postToHost('element-selected', {
    tagName: el.tagName.toLowerCase(),
    cssSelector: tellSelector(el),
    boundingRect: rectOf(el),
    isStatic: true,
    attributes: extractAttributes(el),
    outerHTML: describedHtml(el),
    veskaruneId: getOrAssignElementId(el),
  });
  queueMicrotask(() => {
    if (el.isConnected) reportFully(el);
  });
}

function reportFully(el: Element): void {
  const failed = (error: unknown) => console.error('[webview] deferred selection payload failed:', error);
  try {
    const description = describeSelected(el);
    description.nearestStaticAncestor = null;
    if (el instanceof HTMLMediaElement && !el.hasAttribute('src')) {
      const source = el.querySelector('source');
      const type = source?.getAttribute('type');
      description.attributes.src = source?.getAttribute('src') ?? '';
      if (type) description.attributes.type ??= type;
    }
    postToHostOr(failed, 'element-selected', description);
  } catch (error) {
    failed(error);
  }
}
