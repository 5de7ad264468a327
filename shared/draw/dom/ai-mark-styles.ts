// Puts the stylesheet of Vyr's mark into a document, once.

import { AI_MARK_CSS, AI_MARK_STYLE_ID, type AiMarkOptions, aiMarkMarkup } from '../ai-mark.ts';

let isInOwnDocument = false;

/** Without a document given, the application's own. */
export function ensureAiMarkStyles(into?: Document): void {
  const own = typeof document === 'undefined' ? undefined : document;
  const target = into ?? own;
  if (!target || (target === own && isInOwnDocument)) return;
  if (target === own) isInOwnDocument = true;
  if (target.getElementById(AI_MARK_STYLE_ID)) return;
  const style = target.createElement('style');
  style.id = AI_MARK_STYLE_ID;
  style.textContent = AI_MARK_CSS;
  (target.head ?? target.documentElement).append(style);
}

/** The mark as markup; with `inject` its stylesheet is put into the application's own document first. */
export function aiMarkSvg({ inject = true, ...options }: AiMarkOptions & { inject?: boolean } = {}): string {
  if (inject) ensureAiMarkStyles();
  return aiMarkMarkup(options);
}
