// What the bars and tools around an open page are handed of it.
import type { PageKind } from '#shared/page/format/page-kind.ts';

export interface DeskPage {
  filePath: string;
  kind: PageKind | null;
  /** A document that is laid out in pages. */
  isPaged: boolean;
  canEdit: boolean;
  /** The page as the person has it now. */
  readText(): string;
  /** Sends a command to the page and gives the keyboard back to it. */
  act(command: string, value?: string): void;
}
