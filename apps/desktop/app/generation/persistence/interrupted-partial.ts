// Keeps what there is of a page whose generation was stopped, fit to be opened and marked as unfinished.
import { extractGeneratedHtml } from '#shared/page/generated-html.ts';
import { fallbackUnresolvedMediaMarkers } from '#shared/page/hygiene/media-markers.ts';
import {
  neutralizeUnterminatedTrailingScript,
  stripAiStreamingBanner,
} from '#shared/page/hygiene/reply-leftovers.ts';
import { createLogger } from '../../core/log/logger.ts';

export const GEN_INTERRUPTED_COMMENT = 'lx:generation-interrupted';
export const GEN_INTERRUPTED_MARKER = `<!-- ${GEN_INTERRUPTED_COMMENT} -->`;

const log = createLogger('generation');

/** Writes after the write that is under way, so that this is the page's last. Never fails. `write` is how. */
export async function persistInterruptedPartial(
  inFlight: Promise<unknown> | null,
  filePath: string,
  html: string,
  onWritten?: (page: string) => void,
  write = (path: string, text: string) => window.veskarune.writeFile(path, text),
): Promise<void> {
  const page = filePath ? interruptedPage(html) : '';
  if (!page) return;
  await inFlight?.catch(() => {});
  const answer = await write(filePath, page).catch(() => null);
  if (!answer?.success) return log.warn('[gen-partial] interrupted-partial write failed', answer?.status);
  try {
    onWritten?.(page);
  } catch {
    // The page is kept, whoever shows it.
  }
}

/** Empty when nothing is left of it. */
export function interruptedPage(html: string): string {
  const page = swept(neutralizeUnterminatedTrailingScript(extracted(stripAiStreamingBanner(html))));
  if (!page.trim()) return '';
  // A tag that was cut open would swallow the marker.
  const whole = page.replace(/<[a-z/!][^<>]*$|<$/i, '');
  return page.includes(GEN_INTERRUPTED_COMMENT) ? page : `${whole}\n${GEN_INTERRUPTED_MARKER}`;
}

function extracted(text: string): string {
  try {
    return extractGeneratedHtml(text).html || text;
  } catch {
    log.warn('[gen-partial] extract/sanitize failed — persisting as-is');
    return text;
  }
}

function swept(page: string): string {
  const { html, placeholders, removed } = fallbackUnresolvedMediaMarkers(page);
  if (placeholders + removed === 0) return page;
  log.info('[gen-partial] swept unresolved media markers', placeholders, removed);
  return html;
}
