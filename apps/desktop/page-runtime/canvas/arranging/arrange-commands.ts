/** The commands that arrange what is selected: groups, layers, lines and distances, mirror images. */
import {
  type AlignMode,
  CANVAS_COMMANDS,
  type ObjectAxis,
  type ZOrderMove,
} from '#shared/frame/canvas-commands.ts';
import { writtenStyle } from '#shared/page/dom/written-style.ts';
import { setMultiSelectedElements } from '../../core/multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { styleStep } from '../../core/operations/style-step.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { isAbsolutelyPositioned } from '../layout/placement-tests.ts';
import { layoutContextFor } from '../layout-contexts.ts';
import { heldEnds, movedAmong } from '../placing/connector-follow.ts';
import { recordGesture, refusesGesture } from '../placing/gesture-step.ts';
import { commitAbsoluteMove, readInlineTransform } from '../placing/move.ts';
import { alignDeltas, type Delta, distributeDeltas, flipScale, type Rectangle, union } from './alignment.ts';
import { groupElements, groupIdOf, groupMembersOf, groupUnitsFor, ungroupElements } from './groups.ts';
import { applyZOrder, isZOrderable } from './stacking.ts';

/**
 * Puts the commands into the shared toolbar dispatcher under their names. Align and distribute
 * both run through `moveBlocks` and differ only in the function that works out the distances.
 */
export function installArrangeCommands(): void {
  registerToolbarCommands({
    [CANVAS_COMMANDS.groupElements]: groupSelected,
    [CANVAS_COMMANDS.ungroupElement]: ungroupSelected,
    [CANVAS_COMMANDS.zOrder]: ({ value }) => restackSelected(value as ZOrderMove),
    [CANVAS_COMMANDS.alignObjects]: ({ value }) =>
      moveBlocks('align', (rects, slide) => alignDeltas(rects, value as AlignMode, slide)),
    [CANVAS_COMMANDS.distributeObjects]: ({ value }) =>
      moveBlocks('distribute', (rects) => distributeDeltas(rects, value as ObjectAxis)),
    [CANVAS_COMMANDS.flipObject]: ({ value }) => flipSelected(value as ObjectAxis),
  });
}

/** Answers whether anything was there to restack. */
export function restackSelected(move: ZOrderMove): boolean {
  // Whoever calls this learns from `false` that nothing was written: either no unit can be
  // stacked, or the gesture was refused.
  const units = groupUnitsFor(selection()).filter(isZOrderable);
  if (!units.length || refusesGesture(...units)) return false;
  applyZOrder(units, move);
  reselect();
  return true;
}

/** What a flip mirrors: a picture or the outline of a shape, never words. */
export function mirroredPartOf(unit: HTMLElement): HTMLElement | SVGElement | null {
  if (unit.matches(PICTURE)) return unit;
  // A line has ends, and is turned by them.
  if (unit.matches('[data-lx-line]')) return null;
  // Pictures and drawings can lie within each other, such as an `img` in a cropped frame. Only the
  // outermost is kept, because mirroring both would turn the inner one back again.
  const parts = [...unit.querySelectorAll<HTMLElement | SVGElement>(`${PICTURE}, svg`)];
  const outer = parts.filter((part) => !parts.some((other) => other !== part && other.contains(part)));
  // The outline of a shape is mirrored even with words beside it, since only the `svg` gets the
  // scale and the words stay readable.
  if (unit.hasAttribute('data-lx-shape')) return outer.find((part) => part.matches('svg')) ?? null;
  // Any other box must hold exactly one such part and no visible character. With two pictures, or
  // a picture and a caption, there is no single thing to mirror, and the answer is null.
  return outer.length === 1 && !/\S/.test(unit.textContent) ? outer[0]! : null;
}

/** The picture that a box frames, cropped or not. */
export function pictureIn(box: Element): HTMLElement | null {
  // A box that is itself a picture frames none, and gives null here, although `mirroredPartOf`
  // would answer with the box.
  const part = box.matches(PICTURE) ? null : mirroredPartOf(box as HTMLElement);
  return part?.matches(PICTURE) ? (part as HTMLElement) : null;
}

const PICTURE = 'img, video, picture, [data-lx-crop]';

function selection(): readonly Element[] {
  // Several selected elements take precedence over the single one; with neither, the list is empty
  // and the commands stop early.
  return multiSelectedElements.length ? multiSelectedElements : selectedElement ? [selectedElement] : [];
}

function groupSelected(): void {
  const elements = selection();
  if (!elements.length || refusesGesture(...elements)) return;
  const first = groupElements(elements);
  // Selects the whole new group, which can be more than was chosen: a box that was already grouped
  // brings its old companions along.
  if (first) setMultiSelectedElements(groupMembersOf(first));
}

function ungroupSelected(): void {
  const units = groupUnitsFor(selection());
  if (!units.length || refusesGesture(...units)) return;
  // Keeps one unit for each group id, so a group is taken apart once. Doing it for every member
  // would go on to the inner groups, which are meant to come back.
  const oneOfEach = new Map(units.map((unit) => [groupIdOf(unit), unit]));
  const members = [...oneOfEach.values()].flatMap(ungroupElements);
  if (members.length) setMultiSelectedElements(members);
}

/** Boxes of one group move as one. Arrows that hold on to a box follow it, and take no part in edges and gaps. */
function moveBlocks(label: string, deltasFor: (rects: Rectangle[], slide: Rectangle) => Delta[]): void {
  const chosen = groupUnitsFor(selection()).filter(isAbsolutelyPositioned);
  const among = movedAmong(chosen);
  const boxes = among.filter((unit) => groupIdOf(unit) || !heldEnds(unit));
  // When only arrows that hold on to something are chosen, they are what is moved.
  const units = boxes.length ? boxes : among;
  const slide = units[0] && layoutContextFor(units[0])?.container;
  if (!slide || refusesGesture(...units)) return;
  // The map keeps the order in which blocks first appear, so `deltas[i]` belongs to `groups[i]`
  // below. A box without a group is its own key, and so a block of its own.
  const blocks = new Map<unknown, HTMLElement[]>();
  for (const unit of units) {
    const key = groupIdOf(unit) ?? unit;
    blocks.set(key, [...(blocks.get(key) ?? []), unit]);
  }
  const groups = [...blocks.values()];
  // A block counts with the rectangle around all its members: two boxes at x 0 to 100 and 300 to
  // 400 are one block 400 wide, and the space between them is not a gap to even out.
  const deltas = deltasFor(
    groups.map((group) => union(group.map(rectangleOf))),
    rectangleOf(slide),
  );
  // Every member goes the way of its block, which keeps their places within it. All steps are
  // gathered into one list, so that one undo takes the whole command back.
  const steps = groups.flatMap((group, i) =>
    group.flatMap((unit) => commitAbsoluteMove(unit, deltas[i]!, readInlineTransform(unit))),
  );
  if (recordGesture(steps, label, units)) reselect();
}

function flipSelected(axis: ObjectAxis): void {
  const units = groupUnitsFor(selection());
  if (!units.length || refusesGesture(...units)) return;
  const steps = units.flatMap((unit) => {
    const part = mirroredPartOf(unit);
    if (!part) return [];
    const { scale } = getComputedStyle(part);
    // The written value comes first; only without one does the computed value count, which may
    // come from a style sheet. `none` becomes the empty text, from which `flipScale` starts at 1.
    const now = writtenStyle(part, 'scale') || (scale === 'none' ? '' : scale);
    return styleStep(part as HTMLElement, 'scale', flipScale(now, axis));
  });
  if (recordGesture(steps, 'flip', units)) reselect();
}

/** Shows the selection where it now is, and tells the shell. */
function reselect(): void {
  if (multiSelectedElements.length) setMultiSelectedElements(multiSelectedElements);
  else if (selectedElement) selectElementForEdit(selectedElement);
}

function rectangleOf(el: Element): Rectangle {
  // Boxes and slide are measured alike, in the window and as drawn, so their differences are right
  // wherever the page is scrolled. A turned box counts with the upright rectangle around it.
  const { left, top, width, height } = el.getBoundingClientRect();
  return { x: left, y: top, w: width, h: height };
}
