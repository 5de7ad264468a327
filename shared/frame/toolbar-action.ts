/**
 * One command for the document frame, sent on "toolbar:action" by the bars, menus and tools of the shell,
 * and used inside the frame by whatever runs a command by name.
 */
export interface ToolbarAction {
  command: string;
  /** The command's argument: a plain value, a CSS selector, or JSON text. Left out when there is none. */
  value?: string;
  /** CSS selector of the element or table cell that the command aims at; context menus set it. */
  target?: string;
  /** For cell formats: what the format covers. "block" when missing. */
  scope?: CellScope;
  /** Set only by a sender that waits for an answer ("insertGeneratedBlock"). */
  requestId?: string;
}

export type CellScope = 'block' | 'row' | 'column';

/** A text size for what was chosen when the keyboard left the page, wherever the person has pressed since. */
export const SIZE_WHERE_LEFT = 'fontSizeWhereLeft';

/** Joins the selector and the address in the value of "applyImageSrc". */
export const IMAGE_SRC_SEPARATOR = '\u0000';
