// Pages that an AI run is writing belong to that run: they are neither saved from the editor nor kept as drafts.
import { STREAMING_BANNER_ATTR } from '#shared/page/hygiene/streaming-banner.ts';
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
  const body = /<body\b[^>]*>([\s\S]*?)(?:<\/body\s*>|$)/i.exec(html)?.[1] ?? html;
  const authored = body
    .replace(/<div\b[^>]*data-ai-streaming-banner[\s\S]*?<\/div>/gi, '')
    .replace(/<(script|style|template)\b[\s\S]*?<\/\1\s*>/gi, '')
    .replace(/<!--[\s\S]*?-->/g, '');
  if (/<(?:img|picture|video|audio|iframe|svg|canvas|object|embed)\b/i.test(authored)) return false;
  return authored.replace(/<[^>]*>/g, '').trim() === '';
}

/** Content that an AI run looks after at this moment. */
export function isAiManagedContent(filePath: string, html: string): boolean {
  return genActive(filePath) || isAiGenPlaceholder(html);
}

/** An AI run rewrites the saved page itself, beside the editor. */
export function isPageEditRunning(filePath: string): boolean {
  return aiRunning.get().active && aiTarget.get().path === filePath;
}
