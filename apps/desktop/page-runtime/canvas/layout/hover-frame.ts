/** What the outline under the pointer frames: the thing that a press there would take. */
import type { EditorProfile } from '#shared/page/format/visual-contracts.ts';
import { isPointOnText } from '../../core/hover/words-at-point.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { contractProfileFor } from '../layout-contexts.ts';
import { coordinateOwnerFor } from './coordinate-owner.ts';

export interface HoverFacts {
  /** The unit that a gesture would move. */
  box: Element | null;
  inner: Element | null;
  unit: EditorProfile['selectionUnit'] | 'none';
  boxHoldsInner: boolean;
  innerIsText: boolean;
  onInnerWords: boolean;
}

export function clampToCoordinateBox(
  hit: Element,
  inner: Element | null,
  x?: number,
  y?: number,
): Element | null {
  const box = coordinateOwnerFor(hit);
  const unit = (box && contractProfileFor(box)?.selectionUnit) ?? 'none';
  const boxHoldsInner = box !== null && inner !== null && box !== inner && box.contains(inner);
  const innerIsText =
    boxHoldsInner && unit === 'block' && x !== undefined && y !== undefined && canvas.isTextLeafBlock(inner);
  const onInnerWords = innerIsText && isPointOnText(x!, y!) && inner.contains(hit);
  return hoverFrame({ box, inner, unit, boxHoldsInner, innerIsText, onInnerWords });
}

/** Beside the words of a text in a box, the box is meant. */
export function hoverFrame({ box, inner, boxHoldsInner, onInnerWords }: HoverFacts): Element | null {
  if (!box) return inner;
  return boxHoldsInner && onInnerWords ? inner : box;
}
