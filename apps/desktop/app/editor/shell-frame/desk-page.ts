// What the bars and tools around an open page are handed of it.
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import type { PageKind } from '#shared/page/format/page-kind.ts';
import type { PageOpening } from '../frame/page-opening.ts';

/** It belongs to one opening of the page: what comes late never lands in another one. */
export interface DeskPage extends Pick<PageOpening, 'isOpen' | 'send'> {
  filePath: string;
  kind: PageKind | null;
  /** A document that is laid out in pages. */
  isPaged: boolean;
  canEdit: boolean;
  /** The page as the person has it now, or as they left it. */
  readText(): string;
  /** Sends a command to the page and gives the keyboard back to it. False when the page isn't open any more. */
  act(command: CommandName, value?: string): boolean;
}
