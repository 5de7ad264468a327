// What travels on the line between a window's page and the main process, one JSON text each.

/** The socket's address on the page's own host. It wants a ticket, or the token of a line that dropped. */
export const LINE_PATH = '/__lx/line';

export type FromPage =
  | { ask: number; channel: string; args: unknown[] }
  | { tell: string; args: unknown[] }
  | { focused: boolean; shown: boolean }
  /** The page would go, and stays for now. Would its own code also ask the person first? */
  | { leaving: true; asks: boolean }
  /** Nothing of the page is left to save. */
  | { saved: true };

export type ToPage =
  /**
   * Brings a dropped line back; works once. The page of a window that we drive waits with leaving until we know why. The ticket, which
   * is spent by then, tells the page that it is still the same program.
   */
  | { token: string; driven: boolean; ticket: string }
  /** The window is about to close. */
  | { save: true }
  | { answer: number; value?: unknown }
  | { answer: number; failure: string }
  | { event: string; args: unknown[] };
