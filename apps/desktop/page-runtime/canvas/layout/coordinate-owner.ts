/** The element whose place a gesture changes: the box around a word, the group around a box, the figure in a document. */
import type { EditorProfile } from '#shared/page/format/visual-contracts.ts';
import { docShellOn } from '../../core/frame/frame-state.ts';
import { isRuntimeWrapper } from '../../core/frame/runtime-chrome.ts';
import { cropBoxOf } from '../../editing/pictures/crop-box.ts';
import { closedDrawingAround, layoutContextFor } from '../layout-contexts.ts';
import { caretObjectFor, insideInteractiveElement } from './document-objects.ts';
import { enteredGroup } from './entered-group.ts';
import { isBlockLevelUnit, isTextContentOfBox, ownsCoordinates } from './placement-tests.ts';

/**
 * Earlier answers win: a member of the entered group, then a document's object, then the outermost
 * group, then a unit chosen by the profile. Null means that no element was found whose place could
 * change.
 */
export function coordinateOwnerFor(pressed: Element): HTMLElement | null {
  const el = closedDrawingAround(pressed) ?? cropBoxOf(pressed) ?? pressed;
  const group = enteredGroup();
  // A press on the group itself falls through to the steps below; anything deeper gives the member
  // that stands directly in the group.
  if (group && group !== el && group.contains(el)) return childAround(el, group);
  const context = layoutContextFor(el);
  if (!context) return null;
  const { profile, container } = context;
  if (docShellOn && profile.selectionUnit === 'caret') {
    return insideInteractiveElement(el, context) ? null : caretObjectFor(el);
  }
  // A slide holds boxes and is none.
  if (!container.contains(el) || el === container || el.matches(profile.container)) return null;
  return outermostGroup(el, container) ?? unitOf(el, container, profile);
}

/** Whether what stands in the element directly is placed by coordinates. */
export function isCoordinateContainer(el: Element): boolean {
  // The first child speaks for all of them, and an element without children answers false.
  const child = el.firstElementChild;
  const context = child && layoutContextFor(child);
  if (context?.container !== el || context.profile.coordinate === 'flow') return false;
  // A deck's root holds slides, which follow one another.
  return !context.markered || el.matches(context.profile.container);
}

/**
 * Climbs to the child of `parent` that holds `el`, which can be `el` itself; null when `parent` is
 * not above it.
 */
function childAround(el: Element, parent: Element): HTMLElement | null {
  let at: Element | null = el;
  while (at && at.parentElement !== parent) at = at.parentElement;
  return at as HTMLElement | null;
}

/**
 * Keeps climbing after a hit, so of nested groups the one nearest the container wins.
 */
function outermostGroup(el: Element, container: Element): HTMLElement | null {
  let outermost: Element | null = null;
  for (let at: Element | null = el; at && at !== container; at = at.parentElement)
    if (at.hasAttribute('data-lx-group')) outermost = at;
  return outermost as HTMLElement | null;
}

function unitOf(el: Element, container: Element, profile: EditorProfile): HTMLElement | null {
  const direct = childAround(el, container);
  if (profile.selectionUnit === 'element') return direct;
  for (let at: Element | null = el; at && at !== container; at = at.parentElement) {
    const inBox = at.parentElement !== container;
    if (isRuntimeWrapper(at) || (inBox && isTextContentOfBox(at))) continue;
    // With the unit 'block', a block inside a box is judged by its parent's coordinates but
    // returned itself. For a span in a p in an absolutely placed div, the span is skipped as words
    // and the p is taken.
    const isInnerBlock = profile.selectionUnit === 'block' && inBox && isBlockLevelUnit(at);
    if (ownsCoordinates(isInnerBlock ? at.parentElement! : at, profile)) return at as HTMLElement;
  }
  // When nothing on the way up holds coordinates, the container's own child is taken.
  return direct;
}
