// What travels on the line between a window's page and the main process, one JSON text each.

/** The socket's address on the page's own host. It wants a ticket, or the token of a line that dropped. */
export const LINE_PATH = '/__lx/line';

export type FromPage =
  | { ask: number; channel: string; args: unknown[] }
  | { tell: string; args: unknown[] }
  | { focused: boolean; shown: boolean };

export type ToPage =
  /** Brings a dropped line back; works once. */
  | { token: string }
  | { answer: number; value?: unknown }
  | { answer: number; failure: string }
  | { event: string; args: unknown[] };
