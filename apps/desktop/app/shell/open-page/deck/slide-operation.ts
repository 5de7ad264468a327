// Asks the open deck's frame to change its slides, or to show one.
import type { SlideOperation, SlideOperations } from '#shared/page/slide-operations.ts';
import { readDeckSlideParam, writeDeckSlideParam } from '../../../core/address/page-address.ts';
import { editorFrame, toEditorFrame } from '../../../editor/frame/frame-target.ts';

export function operateOnSlides<K extends SlideOperation>(
  kind: K,
  index: number,
  value?: SlideOperations[K],
  id?: string,
): void {
  // A page that is still on its way begins at the slide of its address.
  if (kind === 'goto' && !editorFrame()?.isReady) writeDeckSlideParam(index + 1);
  else toEditorFrame('rail:op', { rail: 'deck', kind, index, id, value });
}

/** A deck opens at the slide that its address names. */
export function goToAddressedSlide(): void {
  const slide = readDeckSlideParam();
  if (slide) operateOnSlides('goto', slide);
}
