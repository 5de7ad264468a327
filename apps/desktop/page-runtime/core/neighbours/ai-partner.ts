/** What the core asks of the AI writing partner in the frame. Until it fills this in, nobody listens. */
import type { SingleContextMenu } from '#shared/frame/element-selection.ts';
import type { ElementKindId } from '#shared/page/making/element-kinds.ts';

export interface AiPartner {
  /** Tells the partner, soon, what a request would now be about. */
  scheduleAiTarget(): void;
  /** Adds the selected part of a text to what a context menu is told. */
  attachAiTextRange(context: SingleContextMenu, target: Element): void;
  /** Opens the menu of blocks at the caret; with a kind, at what makes one. */
  openInsertMenu(kind?: ElementKindId): void;
  /** A still picture of that menu, as a part of the runtime of this kind. */
  insertMenuPicture(overlayKind: string): { el: HTMLElement; rows: HTMLElement[] } | null;
  /** An element was just put into the line: what is typed next stands behind it, not in it. */
  leaveInline(el: Element): void;
  /** Writes the letter of a key behind such an element; answers whether it dealt with the key. */
  escapeInlineRun(event: KeyboardEvent): boolean;
  /** Whether somebody can say how the shapes of a drawing belong together. */
  canAskDiagram(): boolean;
  /** "connect" answers `links` between the shapes, "next" the `label` and `shape` of one more; null when there is none. */
  askDiagram(task: 'connect' | 'next', about: DiagramQuestion): Promise<Record<string, unknown> | null>;
  /** What the shell needs to work on an element. */
  aiEditContextFor(el: Element): unknown;
}

export interface DiagramQuestion {
  shapes: readonly object[];
  links?: readonly { from: string; to: string }[];
  /** The id of the shape that another one would follow. */
  picked?: string;
  /** What the page around the drawing says. */
  text?: string;
}

export const aiPartner: AiPartner = {
  scheduleAiTarget: () => {},
  attachAiTextRange: () => {},
  openInsertMenu: () => {},
  insertMenuPicture: () => null,
  leaveInline: () => {},
  escapeInlineRun: () => false,
  canAskDiagram: () => false,
  askDiagram: async () => null,
  aiEditContextFor: () => null,
};

export function provideAiPartner(given: Partial<AiPartner>): void {
  Object.assign(aiPartner, given);
}
