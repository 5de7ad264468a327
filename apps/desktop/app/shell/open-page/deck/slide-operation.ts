// Asks the open deck's frame to change its slides, or to show one.
import type { SlideOperation, SlideOperations } from '#shared/page/slide-operations.ts';
import { readDeckSlideParam } from '../../../core/address/page-address.ts';
import { toEditorFrame } from '../../../editor/frame/frame-target.ts';

export function operateOnSlides<K extends SlideOperation>(
  kind: K,
  index: number,
  value?: SlideOperations[K],
  id?: string,
): void {
  toEditorFrame('rail:op', { rail: 'deck', kind, index, id, value });
}

/** A deck opens at the slide that its address names. */
export function goToAddressedSlide(): void {
  const slide = readDeckSlideParam();
  if (slide) operateOnSlides('goto', slide);
}
