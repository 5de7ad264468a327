// The two ways to report what doesn't work: of the program, and of a page's own scripts. Whoever draws a door asks first whether
// it leads anywhere.
import { namedOverlay } from '../../core/overlays/named-overlay.ts';

/** For people with an account: the answer goes to its address. */
export const reportBug = namedOverlay('reportBug');

export interface PageInTrouble {
  workspaceId: string;
  /** A drive path. */
  folderPath: string;
  /** Empty where it has none. */
  folderName: string;
  pageAddress: string;
  consoleErrors: readonly string[];
  /** The person may let others into the folder, and it isn't the whole workspace. */
  mayShare: boolean;
}

export const reportPageError = namedOverlay<PageInTrouble>('reportPageError');
