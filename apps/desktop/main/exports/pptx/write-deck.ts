// A captured page as a presentation: the picture of each slide with the page's words on it as texts that can be edited.
import type { ExportLog } from '../window/export-log.ts';
import type { ExportWindowHandle } from '../window/export-window.ts';
import type { CapturedDeck } from './captured-deck.ts';

export interface DeckOptions {
  /** What the page has loaded. */
  fonts: Awaited<ReturnType<ExportWindowHandle['fonts']>>;
  /** A line at the foot of each slide that says what made it. */
  badge: boolean;
  log: ExportLog;
}

export async function writeComposedDeck(_deck: CapturedDeck, _options: DeckOptions): Promise<Uint8Array> {
  throw new Error('This format is not written yet');
}
