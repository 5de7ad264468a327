/**
 * Presses on a slide that pick several boxes: a rectangle drawn from the slide's background, and a press on a grouped box.
 * They are listened for on the window, so that what moves a selection finds it made.
 */
import {
  __EDITOR_MODE_DETECT__,
  __EDITOR_READONLY,
  deckShellOn,
  waitsForTouchEditing,
} from '../../core/frame/frame-state.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { pageElementAt } from '../../core/hover/hover-target.ts';
import { suppressNextClick } from '../../core/input/click-flags.ts';
import { setSlideMarquee } from '../../core/input/interrupted-gestures.ts';
import { isPressed } from '../../core/input/write-at.ts';
import { playOwns } from '../../core/locks/play-objects.ts';
import { clearMultiSelection, setMultiSelectedElements } from '../../core/multi-selection/multi-selection.ts';
import { multiSelectedElements, multiSelectMarquee } from '../../core/multi-selection/selected-elements.ts';
import { canvas, provideCanvas } from '../../core/neighbours/canvas.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';
import { SELECTION_COLOR } from '../../core/selection/chrome-look.ts';
import { deselectElement, selectElementForEdit } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { groupIdOf, groupMembersOf } from '../arranging/groups.ts';
import { coordinateOwnerFor } from '../layout/coordinate-owner.ts';
import { pendingMember, selectGroupOnPress } from './group-press.ts';
import { type MarqueeTracker, maybeBeginSlideMarquee } from './slide-marquee.ts';

export function installSlidePresses(): void {
  provideCanvas({
    endGroupPress(moved) {
      if (moved) isGroupPress = false;
    },
  });
  addEventListener('mousedown', onPress, true);
  addEventListener('mousemove', onMove, true);
  addEventListener('mouseup', onRelease, true);
  addEventListener('click', onClick, true);
  addEventListener('dblclick', onDoubleClick, true);
  // A word that only looks chosen would be typed over. What is chosen by keys is meant.
  addEventListener(
    'selectstart',
    (event) => (marquee || (isGroupPress && isPressed)) && event.preventDefault(),
    true,
  );
  addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape' || !marquee?.end(null)) return;
      endMarquee();
      suppressNextClick();
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    true,
  );
}

const SLIDE = '[data-lumivex-slide]';

let marquee: MarqueeTracker | null = null;
/** The press that is under way was a group's. */
let isGroupPress = false;
/** The press that has just ended picked one of a group: the double click that it makes opens no text. */
let hasReachedIn = false;

function onPress(event: MouseEvent): void {
  isGroupPress = hasReachedIn = false;
  endMarquee();
  const target = elementOf(event.target);
  if (!__EDITOR_MODE_DETECT__ || !deckShellOn || __EDITOR_READONLY || waitsForTouchEditing()) return;
  if (event.button || !target || multiSelectMarquee || canvas.drawCanvas() || playOwns(event)) return;
  if (textEditing.editingElement()?.contains(target)) return;
  isGroupPress = selectGroupOnPress(event, GROUP_TOOLS) === 'group';
  if (isGroupPress) return;
  marquee = maybeBeginSlideMarquee(event, MARQUEE_TOOLS);
  if (marquee) setSlideMarquee(marquee);
}

function onMove(event: MouseEvent): void {
  if (!marquee) return;
  // The release happened where this frame could not hear it.
  if (!(event.buttons & 1)) onRelease(event);
  else if (marquee.move(event)) event.preventDefault();
}

function onRelease(event: MouseEvent): void {
  marquee?.end(event);
  endMarquee();
}

function endMarquee(): void {
  marquee = null;
  setSlideMarquee(null);
}

/** The group, or the one that was reached for, stays selected. */
function onClick(event: MouseEvent): void {
  if (!isGroupPress) return;
  isGroupPress = false;
  event.preventDefault();
  event.stopImmediatePropagation();
  hasReachedIn = pendingMember?.isConnected === true;
  if (!hasReachedIn) return;
  clearMultiSelection(true);
  selectElementForEdit(pendingMember!);
}

function onDoubleClick(event: MouseEvent): void {
  if (!hasReachedIn) return;
  hasReachedIn = false;
  event.preventDefault();
  event.stopImmediatePropagation();
}

const GROUP_TOOLS = {
  busy: () => canvas.enteredGroup() !== null,
  isOverlay: isOverlayElement,
  pageElementAt,
  unitOf: coordinateOwnerFor,
  groupIdOf,
  membersOf: groupMembersOf,
  multi: () => multiSelectedElements,
  selected: () => selectedElement,
  setMulti(members: readonly HTMLElement[]) {
    textEditing.stopTextEditing();
    setMultiSelectedElements(members);
  },
};

const MARQUEE_TOOLS = {
  colour: SELECTION_COLOR,
  backgroundSlideAt(el: Element) {
    const slide = isOverlayElement(el) ? null : el.closest<HTMLElement>(SLIDE);
    return slide && (el === slide || !objectsOn(slide).some((object) => object.contains(el))) ? slide : null;
  },
  current: () =>
    multiSelectedElements.length ? multiSelectedElements : selectedElement ? [selectedElement] : [],
  objectsOn,
  groupOf: (object: Element) => (groupIdOf(object) ? groupMembersOf(object) : [object]),
  swallowNextClick: suppressNextClick,
  select(objects: readonly Element[]) {
    textEditing.stopTextEditing();
    if (objects.length > 1) setMultiSelectedElements(objects);
    else {
      clearMultiSelection();
      if (objects[0]) selectElementForEdit(objects[0]);
      else deselectElement();
    }
  },
};

function objectsOn(slide: HTMLElement): HTMLElement[] {
  return ([...slide.children] as HTMLElement[]).filter(
    (el) => !isOverlayElement(el) && el.offsetParent !== null && coordinateOwnerFor(el) === el,
  );
}
