/** What the core asks of the AI writing partner in the frame. Until it fills this in, nobody listens. */
import type { SingleContextMenu } from '#shared/frame/element-selection.ts';

export interface AiPartner {
  /** Tells the partner, soon, what a request would now be about. */
  scheduleAiTarget(): void;
  /** Adds the selected part of a text to what a context menu is told. */
  attachAiTextRange(context: SingleContextMenu, target: Element): void;
  /** Opens the menu of blocks at the caret. */
  openInsertMenu(): void;
  /** Ends what is being written into the line for Escape; answers whether there was something. */
  escapeInlineRun(): boolean;
}

export const aiPartner: AiPartner = {
  scheduleAiTarget: () => {},
  attachAiTextRange: () => {},
  openInsertMenu: () => {},
  escapeInlineRun: () => false,
};

export function provideAiPartner(given: Partial<AiPartner>): void {
  Object.assign(aiPartner, given);
}
