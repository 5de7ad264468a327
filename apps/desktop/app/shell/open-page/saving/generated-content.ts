// Pages that an AI run is writing belong to that run: they are neither saved from the editor nor kept as drafts.
import { STREAMING_BANNER_ATTR } from '#shared/page/hygiene/streaming-banner.ts';
import { findEndOf, TagReader } from '#shared/page/markup-tags.ts';
import { aiRunning, aiTarget, genActive } from '../../ai-runs/run-status.ts';

/** The page holds the banner of a run: it was saved before that run had ended. */
export function isBeingWritten(html: string): boolean {
  return html.includes(`<div ${STREAMING_BANNER_ATTR}`);
}

/**
 * The page that stands in for one that is still being written: its body holds the banner of the run, and no words
 * and no media of its own.
 */
export function isAiGenPlaceholder(html: string): boolean {
  if (!html.includes(STREAMING_BANNER_ATTR)) return false;
  const tags = new TagReader(html);
  let isInBody = !/<body[\s>]/i.test(html);
  let at = 0;
  while (tags.next()) {
    if (isInBody && html.slice(at, tags.start).trim()) return false;
    at = tags.end;
    if (tags.name === 'body') {
      if (isInBody && tags.kind === 'close') return true;
      isInBody = true;
    } else if (isInBody && tags.kind === 'open') {
      if (MEDIA.has(tags.name)) return false;
      const isBanner = html.slice(tags.nameEnd, tags.end).includes(STREAMING_BANNER_ATTR);
      if (!isBanner && !UNSEEN.has(tags.name)) continue;
      if (!findEndOf(tags, tags.name)) return false;
      at = tags.end;
    }
  }
  return !isInBody || html.slice(at).trim() === '';
}

const MEDIA = new Set(['img', 'picture', 'video', 'audio', 'iframe', 'svg', 'canvas', 'object', 'embed']);
const UNSEEN = new Set(['script', 'style', 'template']);

/** Content that an AI run looks after at this moment. */
export function isAiManagedContent(filePath: string, html: string): boolean {
  return genActive(filePath) || isAiGenPlaceholder(html);
}

/** An AI run rewrites the saved page itself, beside the editor. */
export function isPageEditRunning(filePath: string): boolean {
  return aiRunning.get().active && aiTarget.get().path === filePath;
}
